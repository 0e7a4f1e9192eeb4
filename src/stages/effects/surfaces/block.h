// The surfaces in a stage's file, and what goes on with them.
//
// Those that shine have pictures of their normals: each frame, two palettes turn these into light and shine, and the
// surface is drawn with one after the other.
#pragma once

#include "effects/textures.h"
#include "sys/math/clip.h"
#include "sys/tasks/task.h"

struct SurfLook {
    Vec4 colour; // 128 for full
    Vec4 ambient;
    Vec4 light;
    Real shine;
    i32 speed; // frames of normals in as many frames as there are
    Real fadeDistance;
    u32 unused60;
};
static_assert(sizeof(SurfLook) == 64);

struct SurfMesh {
    static constexpr u32 kAdds = 0x8;
    static constexpr u32 kHidden = 0x60;
    static constexpr u32 kWaves = 0x80, kPulses = 0x100;
    static constexpr u32 kOnlyNear = 0x200;
    static constexpr u32 kUnsorted = 0x400; // drawn before everything that is sorted by depth
    static constexpr u32 kShines = 0x800;

    bool changesNormals() const { return (flags & (kWaves | kPulses | kShines)) == kShines; }

    i32 image;
    i32 count;
    u32 triangles; // of three vertices each, bytes from the set
    Real sSpeed, tSpeed;
    Real s, t; // of waves, s is the phase
    i32 rowBias;
    u32 flags;
    u32 unused36[3];
    Vec4 min, max;
    Vec4 center;
};
static_assert(sizeof(SurfMesh) == 96);

struct SurfSet {
    static constexpr i32 kVersion = 4;

    u32 unused0;
    i32 version;
    u32 unused8[2];
    i32 imageCount;
    u32 images; // TexRecord, whose offsets are bytes from the set, too
    i32 meshCount;
    u32 meshes;
};
static_assert(sizeof(SurfSet) == 32);

struct SurfBlock {
    SurfLook look;
    SurfSet set;
};

struct EftSurf {
    static constexpr i32 kImages = 34;

    Ref<SurfSet> set;
    Ref<SurfMesh> meshes;
    i32 meshCount;
    i32 imageCount;
    EftTex images[kImages];

    // Of those that shine.
    SurfLook look;
    EftTexSet<kImages> normals; // and, at the end, two textures for each of the palettes
    i32 frames;                 // of normals; 0 when nothing shines
    i32 frame;
    Real progress; // to the next one
    i32 buffer;
    i32 hasPalettes; // for this frame
};

extern Ref<EftSurf> gEftSurf; // null on stages without surfaces

// The textures at the end of the normals, for the current buffer.
enum SurfPalette : i32 { kSurfLight, kSurfShine, kSurfPalettes };
EftTex *EftSurf_GetPalette(SurfPalette palette);

void EftSurf_LoadLight(const SurfLook &look);
void EftSurf_StepLight();
void EftSurf_Draw(BtlTask *, i32);
