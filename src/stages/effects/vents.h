// Smoke, steam and geysers rise at places that a stage's file lists. Each kind has a manager with a list of them, and
// takes its texture from the same pack.
#pragma once

#include "effects/kind.h"
#include "effects/textures.h"
#include "stages/file/binding.h"

#include <algorithm>
#include <cstdio>

struct EftVentMgr {
    Ref<BtlTaskList> vents;
    EftTexSet<8> textures;
};

// How many of `wanted` vents the stage's arena has memory for. The kinds that are created after them need some, too.
inline u32 EftVents_CountRoom(i32 wanted, u32 size)
{
    constexpr u32 kForOthers = 32768;

    const u32 room = BtlPool_GetRoom(BtlPool_GetCurrent());
    const u32 most = room > kForOthers ? (room - kForOthers) / (size + static_cast<u32>(sizeof(BtlTask))) : 0;
    if (static_cast<u32>(wanted) > most)
        std::fprintf(stderr, "klw: stage: memory for %u of %d vents\n", most, wanted);
    return std::min(static_cast<u32>(wanted), most);
}

// For a manager's Init.
template <class Vent>
EftVentMgr *EftVents_Create(BtlTask *manager, i32 wanted)
{
    constexpr i32 kTextures = 18;

    auto *vents = EftKind_New<EftVentMgr>();
    vents->vents = BtlTask_CreateChildList(manager, EftVents_CountRoom(wanted, sizeof(Vent)), sizeof(Vent));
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
