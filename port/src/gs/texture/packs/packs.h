// Texture packs: the player's own pictures in place of the game's textures, found by a hash of the texture.
#pragma once

#include "gs/backends/backend.h"
#include "platform/types.h"

struct GsTexCacheEntry;

constexpr i32 kPackLevels = 14;

struct TexPackImage {
    void *block; // one allocation with all levels
    u32 width, height;
    i32 format; // as tex_create takes it
    i32 levels;
    const u8 *level[kPackLevels];
    u32 size[kPackLevels];
};

// Finds all files of the packs. They are read when they are needed.
void TexPack_Init();
i32 TexPack_Count();

// The replacement's number or -1. width and height are the game's. alphaMax: the largest alpha that the texture uses.
i32 TexPack_Lookup(u32 tbp0, u32 tbw, u32 psm, u32 width, u32 height, u32 tcc, u32 cbp, u32 cpsm, i32 *alphaMax);

// 1 with the picture, 0 while it is being loaded, -1 when it can't be. The pixels stay until the next call.
i32 TexPack_Get(i32 index, TexPackImage *image);

// 1 when this frame can still upload the picture.
i32 pack_budget_take(const TexPackImage &image);
GsTexture pack_texture(const TexPackImage &image);
u64 Packs_Bytes(const TexPackImage &image);

// For a cached texture whose replacement was still being loaded.
void pack_arrived(GsTexCacheEntry *entry);
