// The contents of motion clips: tracks, events and what hits.
#pragma once

#include "objects/animation.h"

#include <span>

// A track's keys follow it. Rotations are packed; without places, their frames stand behind them all.
struct MotionTrack {
    static constexpr u16 kOnlyTurns = 1;
    static constexpr u32 kTurnSize = 10; // with its frame

    u16 flags;
    u16 count;
};

struct MotionKey {
    Vec3 position;
    i32 frame;
    u8 rotation[8];
};
static_assert(sizeof(MotionKey) == 24);

// In the space of the node that hits: a sphere with the first size as its radius, or half a box.
struct MotionHit {
    Vec3 center;
    u32 unused12;
    Vec3 size;
};
static_assert(sizeof(MotionHit) == 28);

// Null for a node without one.
const MotionTrack *MotionClip_GetTrack(const BtlMotion *clip, i32 node);

// Empty for a node that only turns.
std::span<MotionKey> MotionClip_GetKeys(BtlMotion *clip, i32 node);

std::span<BtlMotionEvent> MotionClip_GetEvents(BtlMotion *clip);
const MotionHit *MotionClip_GetHit(const BtlMotion *clip, const BtlMotionEvent &event);

// Takes out tracks and events that aren't sound, since players replace the disc's clips.
void MotionClip_DropDamage(BtlMotion *clip, u32 size);

// Moves a clip's places from the body that it was made for to another one. Its own clips fit already, but those that
// all fighters share are made for a common body.
enum MotionSource { kFromReference, kFromDonor, kFromCommon };
void BtlObjAnim_Retarget(BtlMotion *clip, const BtlObj *object, const BtlObj *donor, MotionSource source);
