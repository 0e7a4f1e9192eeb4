// A battle model as its file holds it: a header, and parts that each hang on a node of the skeleton.
#pragma once

#include "core/math/types.h"

struct ModelHeader {
    static constexpr u32 kGlows = 1;
    static constexpr u32 kFirstParts = 1 << 16, kSecondParts = 1 << 17, kThirdParts = 1 << 18; // which can be switched
    static constexpr u32 kJaw = 3 << 22;                                                       // its kind; 0 for none
    static constexpr u32 kSecondColour = 1 << 24;
    static constexpr u32 kBound = 1u << 31; // the game has made the file's data ready

    u8 unnamed0[12];
    u32 flags;
    Real fadeStart, fadeEnd;
    Real height, secondHeight, centerHeight, width;
    i32 visibilityBit;
    u8 alphas[16];
    u8 unnamed60[16];

    // Textures by their numbers in the model's set.
    u8 faceTexture;
    u8 glowTexture;
    u8 firstTexture, textureCount;
    u8 firstPalette, paletteCount; // of the light
    u8 firstGlow, glowCount;
    u8 plainTexture;
    u8 unnamed85[3];

    // Places in GS memory.
    i32 imageBlock, clutBlock, paletteBlock;
    i32 glowImageBlock, glowClutBlock;

    // In bytes from the header.
    i32 parts;
    i32 seams; // 0 for none
    Real proportion;
};
static_assert(sizeof(ModelHeader) == 120);

// The parts follow one another; they are also the nodes of the skeleton.
struct ModelPart {
    static constexpr u8 kGlows = 1;

    i32 next; // in bytes from this part
    u16 pops;
    u16 isLast;
    u16 hasMesh;
    u16 node;
    u8 flags;
    u8 unused13[3];
    Vec4 pivots[2]; // of the part's node and of the one above it
    Vec4 rest;
    Vec4 boxCenter;
    Vec3 boxHalf;
    Real scale;
    u8 mesh[]; // what its vector unit program draws

    // Null after the last one.
    ModelPart *following()
    {
        return isLast ? nullptr : reinterpret_cast<ModelPart *>(reinterpret_cast<u8 *>(this) + next);
    }
};
static_assert(sizeof(ModelPart) == 96);

// Triangles that close the gaps between parts. Offsets count from the model's header.
struct ModelSeams {
    i32 vertexCount;
    i32 triangleCount;
    i32 vertices;
    i32 triangles;
};

struct ModelSeamTriangle {
    u32 vertices[3];
    u32 unused12;
    u64 tex0[2]; // of the picture and of the light; only the first triangle's count
};
static_assert(sizeof(ModelSeamTriangle) == 32);
