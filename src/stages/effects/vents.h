// Smoke, steam and geysers rise at places that a stage's file lists. Each kind has a manager with a list of them, and
// takes its texture from the same pack.
#pragma once

#include "effects/kind.h"
#include "effects/textures.h"
#include "stages/file/binding.h"

struct EftVentMgr {
    Ref<BtlTaskList> vents;
    EftTexSet<8> textures;
};

// For a manager's Init.
template <class Vent>
EftVentMgr *EftVents_Create(BtlTask *manager, i32 most)
{
    constexpr i32 kTextures = 18;

    auto *vents = EftKind_New<EftVentMgr>();
    vents->vents = BtlTask_CreateChildList(manager, static_cast<u32>(most), sizeof(Vent));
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
