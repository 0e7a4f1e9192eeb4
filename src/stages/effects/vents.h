// Smoke, steam and geysers rise at places that a stage's file lists. Each kind has a manager with a list of them, and
// takes its texture from the same pack.
#pragma once

#include "effects/kind.h"
#include "effects/textures.h"
#include "stages/file/binding.h"

#include <cstdio>

struct EftVentMgr {
    Ref<BtlTaskList> vents;
    EftTexSet<8> textures;
};

// The memory that so many vents need.
template <class Vent>
u64 EftVents_GetSize(i32 vents)
{
    return static_cast<u32>(vents) * u64{sizeof(Vent) + sizeof(BtlTask)};
}

// How many of `wanted` vents the stage's arena has memory for. The vents that are created after them want some, too:
// when there isn't enough, all kinds get the same share.
inline u32 EftVents_CountRoom(i32 wanted, u64 size, u64 later)
{
    constexpr u32 kForOthers = 32768;

    const u32 room = BtlPool_GetRoom(BtlPool_GetCurrent());
    const u64 forVents = room > kForOthers ? room - kForOthers : 0;
    const u32 vents = static_cast<u32>(wanted);
    if (size + later <= forVents)
        return vents;
    const u32 most = static_cast<u32>(vents * forVents / (size + later));
    std::fprintf(stderr, "klw: stage: memory for %u of %d vents\n", most, wanted);
    return most;
}

// For a manager's Init. `later` is what the kinds after this one want.
template <class Vent>
EftVentMgr *EftVents_Create(BtlTask *manager, i32 wanted, u64 later)
{
    constexpr i32 kTextures = 18;

    auto *vents = EftKind_New<EftVentMgr>();
    const u32 room = EftVents_CountRoom(wanted, EftVents_GetSize<Vent>(wanted), later);
    vents->vents = BtlTask_CreateChildList(manager, room, sizeof(Vent));
    EftTexSet_Load(&vents->textures, StgFile_GetMember(kTextures));
    return vents;
}

// For its Update, with the kind's texture.
inline void EftVents_Keep(EftVentMgr *vents, i32 texture)
{
    EftTex *entry = &vents->textures.entries[texture];
    if (vents->vents && vents->vents->head)
        entry->tex0 = EftVram_AddTex(entry, 1, 0);
}
