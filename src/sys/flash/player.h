// The player of the 2D animations that menus and HUD are made of.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

#include <span>

struct FlashClip;
struct FlashClipList;
struct FlashPlayer;
struct FlashShapePool;
struct FlashTimeline;
struct TexRecord;

// Nine numbers, row by row: a point (x, y) maps to (a x + c y + tx, b x + d y + ty).
struct FlashMatrix {
    Real a, b, tx;
    Real c, d, ty;
    Real bottom[3];
};
static_assert(sizeof(FlashMatrix) == 36);

// Multipliers and addends of red, green, blue and alpha.
struct FlashCxform {
    Real multiply[4];
    i16 add[4];
};
static_assert(sizeof(FlashCxform) == 24);

// The animation signals its owner through flags and bits that describe the last advance only.
struct FlashPlayer {
    static constexpr u32 kPlaying = 0x1;
    static constexpr u32 kPad = 0x2;
    static constexpr u32 kHidden = 0x4;
    static constexpr u32 kEnded = 0x8;

    Ref<const u8> records;
    Ref<Ref<TexRecord>> textures;
    u32 flags;
    u32 triggers;
    u32 sounds;
    i32 stepCount;
    i32 offsetX, offsetY;
    Ref<FlashTimeline> root;
    Ref<FlashClipList> clips;
    Ref<FlashShapePool> shapes;
};
static_assert(sizeof(FlashPlayer) == 44);

// One for each bitmap of the file. Those without are not shown.
using FlashTextures = std::span<Ref<TexRecord>>;

void Flash_Create(FlashPlayer *player, const void *file, FlashTextures textures);
void Flash_Destroy(FlashPlayer *player);
void Flash_Play(FlashPlayer *player, i32 stepCount);
void Flash_Stop(FlashPlayer *player);
void Flash_SetOffset(FlashPlayer *player, i32 x, i32 y);
void Flash_SetFlag(FlashPlayer *player, u32 bits, i32 on);
void Flash_Reset(FlashPlayer *player, i32 keepClips);
void Flash_Advance(FlashPlayer *player);
void Flash_Draw(FlashPlayer *player);
void Flash_GotoLabel(FlashPlayer *player, const char *label, i32 fromStart);
void Flash_StepFrames(FlashPlayer *player, i32 count);
