// Each fighter's own camera, which follows him and shows the cuts of his moves.
#pragma once

#include "cameras/shake.h"
#include "core/math/types.h"

struct BtlChar;

struct BtlCamCut {
    static constexpr i32 kTargetNode = 0x40000000;   // in a mark of a node; negative for none
    static constexpr i32 kMidpointNode = 0x20000000; // between the fighter's node and his target's

    // Flags.
    static constexpr u32 kSnapsAtStart = 0x1, kSnaps = 0x2, kSnapsAtEnd = 0x4;
    static constexpr u32 kSlowAtStart = 0x8, kSlow = 0x10, kSlowAtEnd = 0x20;
    static constexpr u32 kPriority = 0x40, kHolds = 0x80, kTurnsSide = 0x100;

    i32 kind; // 0 from the fighter's own table, 1 from the one that all share
    i32 number;
    Vec4 eye, eyeDelta;
    Vec4 center, centerDelta;
    Vec4 look, lookDelta;
    Real yaw, yawDelta;
    Real pitch, pitchDelta;
    Real distance, distanceDelta;
    i32 eyeNode, eyeEndNode, lookNode, lookEndNode; // marks
    i32 framesLeft, frames;
    u32 flags;
};

// A row of a table of cuts.
struct BtlCutRecord {
    // Of build.
    static constexpr u16 kTracksEye = 0x1, kEyeOnTarget = 0x2;
    static constexpr u16 kTracksLook = 0x4, kLookOnTarget = 0x8, kTracksLookEnd = 0x10, kLookEndOnTarget = 0x20;
    static constexpr u16 kBlends = 0x40; // from where the camera is
    static constexpr u16 kEyeBetween = 0x80, kLookBetween = 0x100, kLookEndBetween = 0x200;
    static constexpr u16 kNotTooSmall = 0x400;

    u8 eyeNode, eyeEndNode, lookNode, lookEndNode;
    Real yaw, yawDelta; // degrees
    Real pitch, pitchDelta;
    Real distance, distanceDelta; // body heights
    Real duration;                // seconds
    u16 flags;                    // those of BtlCamCut
    u16 build;
};
static_assert(sizeof(BtlCutRecord) == 36);

struct BtlCharCamera {
    Vec4 eye;
    Vec4 tracedEye; // in front of the stage: what the view uses
    Vec4 rotation;
    Vec4 lookPoint;
    Vec4 reference; // the middle of the fighter's body
    CamShake shake;
    i32 stageBlocked; // the stage lies between the fighter and the eye
    Real hitFraction;
    i32 distanceOption; // 0 near to 2 far
    Real yaw;
    Real yawStep;
    Real sideAngle;
    Real framingYaw;
    Real bob;
    Real rate;
    i32 shakes; // the player's option
    BtlCamCut cut;
};

// In a frame's order.
void ChrCam_StartCut(BtlChar *fighter); // one that was requested
void ChrCam_UpdateDemo(BtlChar *fighter);
void ChrCam_UpdateInput(BtlChar *fighter);
void ChrCam_Update(BtlChar *fighter);

enum BtlCutKind : i32 { kOwnCut, kSharedCut }; // a fighter's own file, and the one for all
void ChrCam_RequestCut(BtlChar *fighter, i32 kind, i32 number);
void ChrCam_SetCut(BtlChar *fighter, const BtlCamCut &cut); // its frames are `frames`
// From where the camera is now, by the cut's deltas, end marks, frames and flags.
void ChrCam_BlendToCut(BtlChar *fighter, const BtlCamCut &cut);
void ChrCam_EndCut(BtlChar *fighter);
i32 ChrCam_IsCutActive(const BtlChar *fighter);

void ChrCam_AddShake(BtlChar *fighter, Real strength, Real time);
