// How fighters move: turning, running, flying, falling, and what stops them.
//
// Y points down. Speeds are units a frame, angles radians.
#pragma once

#include "core/math/types.h"
#include "sys/math/angles.h"

struct BtlChar;

constexpr Real kAnyDirection = Real::fromBits(0xC0C90FDB); // for the contact tests

void BtlMove_UpdateAction(BtlChar *fighter);
void BtlMove_ResetAnimStep(BtlChar *fighter);
void BtlMove_UpdateAnimVoice(BtlChar *fighter);

// What a yaw and a pitch turn towards. Others keep it.
enum BtlYawGoal : i32 {
    kYawStick,
    kYawByStick, // the stick turns him
    kYawTarget,
    kYawFromTarget,
    kYawTarget2,
    kYawKeep = 6,
    kYawCentre,
    kYawFromCentre,
    kYawOfTarget, // where the target looks
};
enum BtlPitchGoal : i32 {
    kPitchByStick,
    kPitchTarget,
    kPitchTargetByStick,
    kPitchTargetSteep,
    kPitchTargetNear,
    kPitchLevel,
    kPitchKeep
};
void BtlMove_TurnYaw(BtlChar *fighter, i32 goal, Real step);
void BtlMove_TurnPitch(BtlChar *fighter, i32 goal, Real step);
void BtlMove_TurnModelYaw(BtlChar *fighter, Real limit, Real fraction); // what is shown follows the heading
void BtlMove_TurnToPoint(BtlChar *fighter, const Vec4 *point, Real yawStep, Real pitchStep);
void BtlMove_SetHeading(BtlChar *fighter, Real yaw, Real pitch);

// A dash at the target, which the stick bends.
void BtlMove_SteerAtOpponent(BtlChar *fighter, Real closing, Real yawRate, Real pitchRate, Real yawLimit,
                             Real pitchLimit, Real turnLimit);

enum BtlDirection : i32 {
    kDirStick,
    kDirStickPitched,
    kDirAhead,
    kDirAheadPitched,
    kDirBack,
    kDirBackPitched,
    kDirLevel, // as now, but level
    kDirKeep
};
void BtlMove_SetDirection(BtlChar *fighter, i32 direction);
void BtlMove_Advance(BtlChar *fighter, Real speed, Real acceleration);
void BtlMove_Step(BtlChar *fighter, i32 yaw, i32 pitch, i32 direction, Real speed, Real acceleration);

// Beside the target at once.
void BtlMove_WarpAheadOfOpponent(BtlChar *fighter, Real frames);
void BtlMove_WarpBehindOpponent(BtlChar *fighter, Real distance);
void BtlMove_WarpInFrontOfOpponent(BtlChar *fighter, Real distance);
void BtlMove_SnapToOpponent(BtlChar *fighter);

// Around the target; 1 when the place is reached.
i32 BtlMove_CircleOpponent(BtlChar *fighter, i32 side, i32 leads, Real angle, Real speed);
void BtlMove_CalcApproachPoint(const BtlChar *fighter, Vec4 *approach, Vec4 *predicted, Real distanceFactor, Real pitch,
                               Real distances, Real frames);
i32 BtlMove_ClipToRadius(Vec4 *out, const Vec4 *inside, const Vec4 *outside, Real radius); // 0: it stays inside
void BtlMove_RequestOrbit(BtlChar *fighter, Real inner, Real outer);
void BtlMove_ApplyOrbit(BtlChar *fighter);

void BtlMove_Fall(BtlChar *fighter);
void BtlMove_ApplyGravity(BtlChar *fighter); // unless he flies
void BtlMove_BrakeVertical(BtlChar *fighter);
void BtlMove_MoveVertical(BtlChar *fighter, Real goal, Real step);
Real BtlMove_CalcVerticalSpeed(Real distance, Real base);
Real BtlMove_CalcJumpSpeed(Real height);
void BtlMove_AimVerticalAtOpponent(BtlChar *fighter, i32 leads);
void BtlMove_BeginRiseToOpponent(BtlChar *fighter);

void BtlMove_SetLeanX(BtlChar *fighter, Real angle);
void BtlMove_SetLeanZ(BtlChar *fighter, Real angle);

// A push that fades. A weaker one changes nothing.
void BtlMove_SetImpulse(BtlChar *fighter, const Vec4 *impulse);
void BtlMove_SetImpulseDir(BtlChar *fighter, const Vec4 *direction, Real size);
void BtlMove_SetImpulseYaw(BtlChar *fighter, Real yaw, Real size);
void BtlMove_ApplyImpulse(BtlChar *fighter);

i32 BtlMove_PushOut(BtlChar *fighter); // fighters don't run through one another
i32 BtlMove_IsBlockedByOpponent(const BtlChar *fighter);
Real BtlMove_GetReach(const BtlChar *fighter); // how far from the stage's centre he gets
void BtlMove_ClampToStage(BtlChar *fighter);
void BtlMove_DeflectAtStageLimit(BtlChar *fighter, i32 reverse);
i32 BtlMove_TestContact(const BtlChar *fighter, i32 isFloor, Real cone);
i32 BtlMove_IsHeadingIntoFloor(const BtlChar *fighter, Real cone);
i32 BtlMove_IsHeadingIntoWall(const BtlChar *fighter, Real cone);

// Shots in the air. Class 0 are plain ones, 1 charged ones.
i32 BtlMove_CanFireBlast(const BtlChar *fighter, i32 kind, i32 *count);
i32 BtlMove_IsBlastIncoming(const BtlChar *fighter, i32 plain, i32 charged, i32 beams, Real frames);
i32 BtlMove_CountOwnBeams(const BtlChar *fighter);

void BtlMove_UpdateHoverOffset(BtlChar *fighter);
void BtlMove_UpdateDefenseTimers(BtlChar *fighter);
