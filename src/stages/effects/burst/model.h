// What bursts: a model that reddens from its middle outwards, under a picture that glows on it.
#pragma once

#include "core/real.h"
#include "platform/types.h"

// Offsets are bytes from the model.
struct BurstModel {
    u32 unused0;
    i32 partCount;
    u32 parts;
    i32 textureCount;
    u32 textures; // TexRecord, whose offsets are bytes from the model, too
    u32 unused20;
};
static_assert(sizeof(BurstModel) == 24);

struct BurstPart {
    static constexpr u32 kGlows = 0x800;

    u32 flags;
    i32 texture;
    u32 vertices, triangles;
    Real scale;
    i16 triangleCount;
    u16 unused22;
};
static_assert(sizeof(BurstPart) == 24);

// In 4096ths.
struct BurstVertex {
    i16 x, y, z;
};

struct BurstTriangle {
    i16 corners[3];
    i16 texture[3][2];
    u8 colours[3][4];
};
static_assert(sizeof(BurstTriangle) == 30);

bool EftBurst_BindModel(BurstModel *model); // false for a damaged one
void EftBurst_DrawModel();
