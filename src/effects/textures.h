// The memory for effects' textures: in each frame, those that will be drawn are reserved and then sent.
//
// Reserve in an update or post-update. What is reserved twice is sent once.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/gfx/texture_set.h"

struct EftTex {
    u64 tex0; // to draw with, in the frame for which it was reserved
    Ref<TexRecord> record;
};
static_assert(sizeof(EftTex) == 16);

// The textures of a pack. Sets have room for 4, 8, 16, 32 or 34.
template <u32 kMost>
struct EftTexSet {
    EftTex entries[kMost];
    i32 count;
    u32 kept; // a bit for each texture that is reserved in this frame; the set's owner clears it before
};

void EftVram_Init();
void EftVram_Term();
void EftVram_UploadAll();
void EftVram_Reset();

// Return TEX0 with the place in GS memory, or 0 when there is no room. `alpha` 1 takes the texture's; `function` is
// TEX0's, 0 to multiply by the colour.
u64 EftVram_AddTex(const EftTex *texture, i32 alpha, i32 function);
u64 EftVram_AddImage(const EftTex *texture, i32 alpha, i32 function);
u32 EftVram_AddClut(const EftTex *texture); // only the palette's place
u64 EftVram_AddPair(const EftTex *image, const EftTex *clut);

constexpr u64 EftVram_ClutBits(u32 clut)
{
    return u64{clut} << 37;
}

// How most kinds draw: with a picture and a palette that may come from two textures. Reserved once a frame, and kept in
// entry `index` of a set.
u64 EftVram_Keep(EftTex *entries, u32 *kept, i32 index, const EftTex *image, const EftTex *clut);

template <u32 kMost>
u64 EftTexSet_KeepOne(EftTexSet<kMost> *set, i32 index, const EftTex *image, const EftTex *clut)
{
    return EftVram_Keep(set->entries, &set->kept, index, image, clut);
}

// Binds a pack in place; null for an empty set. Textures over the most are left out.
i32 EftTexSet_Bind(EftTex *entries, i32 most, u8 *pack);

template <u32 kMost>
void EftTexSet_Load(EftTexSet<kMost> *set, u8 *pack)
{
    *set = {};
    set->count = EftTexSet_Bind(set->entries, kMost, pack);
}

// Reserves all of a set.
template <u32 kMost>
void EftTexSet_Keep(EftTexSet<kMost> *set, i32 alpha, i32 function)
{
    for (i32 i = 0; i < set->count; i++)
        set->entries[i].tex0 = EftVram_AddTex(&set->entries[i], alpha, function);
}

i32 Klx_TestEffectUploadQueue(); // returns the number of failures
