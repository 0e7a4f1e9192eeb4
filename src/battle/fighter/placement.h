// Where fighters are put, where they look, and where they were at some points of the frame.
#pragma once

#include "core/math/types.h"

struct BtlChar;

void BtlChar_Place(BtlChar *fighter, const Vec4 *position, const Vec4 *rotation, i32 zone);
void BtlChar_PlaceAtStart(BtlChar *fighter);

// Carry out what flags have asked for.
void BtlChar_PlaceRestart(BtlChar *fighter);
void BtlChar_PlaceCenter(BtlChar *fighter);
void BtlChar_PlaceRelative(BtlChar *fighter);
void BtlChar_PlaceOnPath(BtlChar *fighter);
void BtlChar_PlaceCenterHigh(BtlChar *fighter);
void BtlChar_PlaceSaved(BtlChar *fighter);
void BtlChar_PlaceWarp(BtlChar *fighter); // by the story's script, in its scenes
void BtlChar_PlaceAsScripted(BtlChar *fighter);

// Where a technique stands on this stage, the fighter's own or his target's.
void BtlChar_RequestPlaceRelative(BtlChar *fighter, i32 slot, i32 entry, i32 own);
void BtlChar_RequestPlaceOnPath(BtlChar *fighter);
void BtlChar_SavePlacement(BtlChar *fighter);
void BtlChar_SetSavedPlacement(BtlChar *fighter, const Vec4 *position, const Vec4 *rotation, const Vec4 *warp,
                               i32 grounded, i32 flying);
void BtlChar_SetWarp(BtlChar *fighter, const Vec4 *warp); // his body goes there without touching what lies between
void BtlChar_ResetWarp(BtlChar *fighter);

Real BtlChar_GetSpacing(const BtlChar *fighter, i32 type); // how near is near

void BtlChar_ObjToPose(BtlChar *fighter);
void BtlChar_PoseToObj(BtlChar *fighter, i32 mayBegin); // 1: before a new motion's pose is known
void BtlChar_ApplyRootYaw(BtlChar *fighter);
void BtlChar_UpdateLean(BtlChar *fighter);
void BtlChars_UpdateHold(); // fighters who hold one another come together

void BtlChar_ResetLook(BtlChar *fighter);
void BtlChar_SetLookEnabled(BtlChar *fighter, i32 enabled);
void BtlChar_UpdateLookOffset(BtlChar *fighter);
void BtlChar_UpdateHead(BtlChar *fighter);

// Slots: 0 the frame's start, 1 motion, 2 push-out, 3 stage, 4 ground, 5 the frame's end, 6 the latest. One that wasn't
// taken in this frame answers with what is now.
void BtlChars_Snapshot(i32 slot);
void BtlChar_ClearSnapshots(BtlChar *fighter);
void BtlChar_GetSnapPos(const BtlChar *fighter, Vec4 *out, i32 slot);
void BtlChar_GetSnapRot(const BtlChar *fighter, Vec4 *out, i32 slot);
void BtlChar_GetSnapDelta(const BtlChar *fighter, Vec4 *out, i32 from, i32 to);
void BtlChar_GetMoveSince(const BtlChar *fighter, Vec4 *out, i32 slot);
