// Bursts of thin rays, in the world or on the screen.
#pragma once

#include "core/math/types.h"

struct BtlTask;

struct EftRayCreateRec {
    enum Mode : i32 { kShrinks, kFlickers, kEndsWithTechnique, kEndsWithCamera };

    Vec4 center; // on the screen: pixels from its top left corner
    i32 colour[3];
    i32 alpha;
    Real life; // seconds; 0 for no end
    Real length, width;
    Real offset, offsetSpread; // of the rays' inner ends
    i32 mode;
    i32 rays;  // 1 to 48
    i32 actor; // negative for none
    i32 layer;
    i32 isOnScreen;
    i32 delay, fadeOut; // frames
    i32 endsWhenFaded;
    u32 unused84[3];
};
static_assert(sizeof(EftRayCreateRec) == 96);

BtlTask *EftRay_Create(const EftRayCreateRec *record);
BtlTask *EftRay_StartHit(i32 actor, const Vec4 *point, i32 delay, i32 fadeOut, Real life);
i32 EftRay_IsAlive(BtlTask *rays); // ends those that have faded
void EftRay_SetPos(BtlTask *rays, const Vec4 *position);
void EftRay_Kill(BtlTask *rays); // they fade
void EftRay_SetType(BtlTask *rays, i32 effectClass);
