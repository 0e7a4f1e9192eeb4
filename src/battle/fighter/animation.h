// The motions that a fighter plays: a main one, and one on a sub layer that can replace it in part.
//
// Actions ask for a motion; the frame's later steps carry the request out.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

// Of the motions' flags.
constexpr u32 kMotionStanding = 0x31;  // any of them: he stands free enough for a counter
constexpr u32 kMotionReady = 0xB1;     // or to dodge
constexpr u32 kMotionNoRootX = 0x2;    // and a rush may go on
constexpr u32 kMotionBlastsWait = 0x4; // ki blasts aren't refilled
constexpr u32 kMotionDrains = 0x8;
constexpr u32 kMotionStagger = 0x10; // only some skills break out of it
constexpr u32 kMotionCharges = 0x100;
constexpr u32 kMotionShoots = 0x200;
constexpr u32 kMotionDown = 0x800;
constexpr u32 kMotionLies = 0x1000;
constexpr u32 kMotionFalls = 0x2000;
constexpr u32 kMotionBlownAway = 0x4000;
constexpr u32 kMotionOnFace = 0x8000;
constexpr u32 kMotionRegainsKi = 0x10000;
constexpr u32 kMotionGainsBlast = 0x20000;
constexpr u32 kMotionStrikes = 0x200000;
constexpr u32 kMotionPaired = 0x20000000; // the opponent's model brings it
constexpr u32 kMotionNoRoot = 0x40000000;
constexpr u32 kMotionRebased = 0x80000000;
u32 BtlAnim_GetFlags(i32 motion);

constexpr Real kBlend = 0.15_r; // seconds, between most motions

// At once. Blends are in seconds.
void BtlAnim_Play(BtlChar *fighter, i32 motion, Real blend);
void BtlAnim_PlayKeep(BtlChar *fighter, i32 motion, Real blend); // from the frame that the old one has reached
void BtlAnim_PlaySub(BtlChar *fighter, i32 motion);
void BtlAnim_SubToMain(BtlChar *fighter);

void BtlAnim_Request(BtlChar *fighter, i32 motion, Real blend);
void BtlAnim_RequestKeep(BtlChar *fighter, i32 motion, Real blend);
void BtlAnim_RequestSubToMain(BtlChar *fighter);
void BtlAnim_SetBlend(BtlChar *fighter, Real blend);
void BtlAnim_SetNoBlend(BtlChar *fighter);
void BtlAnim_FlushRequest(BtlChar *fighter);
void BtlAnim_FlushRequestKeep(BtlChar *fighter);
void BtlAnim_FlushSubToMain(BtlChar *fighter);
void BtlAnim_ApplyBlend(BtlChar *fighter);

void BtlAnim_SetSubWeight(BtlChar *fighter, Real weight);
void BtlAnim_SetStep(BtlChar *fighter, Real step);
void BtlAnim_SetDuration(BtlChar *fighter, Real seconds);
void BtlAnim_SetHitScale(BtlChar *fighter, Real scale); // of what his blows hit with, in this frame
Real BtlAnim_GetHitScale(const BtlChar *fighter);
void BtlAnim_SetRate(BtlChar *fighter, Real rate); // how far the motion carries him
void BtlAnim_JumpToEnd(BtlChar *fighter);
void BtlAnim_EnableHandle(BtlChar *fighter); // the motion doesn't carry him at all

i32 BtlAnim_GetId(const BtlChar *fighter);
i32 BtlAnim_GetNextId(const BtlChar *fighter); // requested, or -1
i32 BtlAnim_GetPrevId(const BtlChar *fighter);
Real BtlAnim_GetFrame(const BtlChar *fighter);
Real BtlAnim_GetLength(const BtlChar *fighter);
Real BtlAnim_GetStep(const BtlChar *fighter);
Real BtlAnim_GetProgress(const BtlChar *fighter); // 0 to 1
i32 BtlAnim_IsNew(const BtlChar *fighter);
i32 BtlAnim_WasNew(const BtlChar *fighter);
i32 BtlAnim_TestAttr(const BtlChar *fighter, u64 mask); // an event of this frame

// With `waits` the frame stands still while a cross-fade runs. The first and the last return 1 at the motion's end, the
// loop whether it has moved.
i32 BtlAnim_Advance(BtlChar *fighter, i32 waits);
i32 BtlAnim_AdvanceLoop(BtlChar *fighter, i32 waits);
i32 BtlAnim_AdvanceThen(BtlChar *fighter, i32 waits, i32 next, Real blend);

// Whether the last step went past a point or through a range. Ratios count from 0 to 1.
i32 BtlAnim_PassedRatio(const BtlChar *fighter, Real ratio);
i32 BtlAnim_PassedFrame(const BtlChar *fighter, Real frame);
i32 BtlAnim_InRatioRange(const BtlChar *fighter, Real low, Real high);
i32 BtlAnim_InFrameRange(const BtlChar *fighter, Real low, Real high);
