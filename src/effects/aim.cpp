/*
 * Works out the directions of shots: towards the opponent while the actor is locked on, else along
 * his facing. EftAim_GetDir and EftAim_GetDirKeep choose a direction, and EftAim_Home bends one
 * frame by frame, with EftAim_Lead telling it where to aim.
 */
#include "effects/aim.h"

#include "battle/fighter.h"
#include "battle/queries/blasts.h"
#include "core/math/library.h"
#include "effects/shots/slot.h"
#include "objects/nodes.h"
#include "sys/math/vector.h"

#include <algorithm>

static Vec4 getFacing(i32 actor)
{
    Vec4 rotation;
    BtlCharApi_GetRot(actor, &rotation);
    // A rotation of 0 looks along positive z.
    return {Port_sinf(rotation.y), 0.0_r, Port_cosf(rotation.y), 0.0_r};
}

void EftAim_GetDir(Vec4 *out, const Vec4 *from, i32 actor)
{
    if (BtlCharApi_IsLockedOn(actor))
        BtlCharApi_CalcAimDir45(actor, from, out);
    else
        *out = getFacing(actor);
    Vec3_Normalize(out, out);
}

static Vec4 getKeptAim(EftShotSlot *slot, const Vec4 *from, i32 actor)
{
    // The first aim is stored in the slot and marked in startWord, so later shots of the slot
    // ignore where the opponent has gone.
    if (slot->startWord & EftShotSlot::kAimKept)
        return slot->keptAim;
    Vec4 aim;
    BtlCharApi_CalcAimDir45(actor, from, &aim);
    if (slot->parameters->keepsAim) {
        slot->keptAim = aim;
        slot->startWord |= EftShotSlot::kAimKept;
    }
    return aim;
}

void EftAim_GetDirKeep(EftShotSlot *slot, Vec4 *out, const Vec4 *from, i32 actor)
{
    constexpr Real kSixtyDegrees = 0.5_r;

    const Vec4 facing = getFacing(actor);
    const i32 isLockedOn = BtlCharApi_IsLockedOn(actor);
    if (isLockedOn && !slot)
        return;
    *out = facing;
    if (!isLockedOn)
        return;
    Vec4 aim = getKeptAim(slot, from, actor);
    Vec3_Normalize(&aim, &aim);
    const Vec4 flat = {aim.x, 0.0_r, aim.z, 0.0_r};
    // `flat` isn't normalized again, so steepness counts too: an aim straight ahead but 70 degrees
    // up has a flat length of 0.34 and falls back to the facing.
    if (Vec3_Dot(&flat, &facing) >= kSixtyDegrees)
        *out = aim;
}

void EftAim_Lead(Vec4 *target, const Vec4 *position, i32 actor, Real speed, Real *frames)
{
    constexpr Real kMostFrames = 15.0_r;

    Vec4 move;
    BtlCharApi_GetFrameMove(BtlCharApi_GetOpponentObjId(actor), &move);
    *frames = Vec3_Dist(target, position) / speed;
    // A way of 60 at speed 3 takes 20 frames, which are cut to 15, so 7.5 frames of movement are
    // added. The speed must not be 0.
    Vec3_ScaleAdd(target, &move, target, std::min(*frames, kMostFrames) * 0.5_r);
}

void EftAim_Home(Vec4 *out, const Vec4 *position, const Vec4 *direction, i32 actor, Real speed, Real maxTurn)
{
    Vec4 ahead;
    Vec3_Normalize(&ahead, direction);
    *out = ahead;
    if (!BtlCharApi_IsLockedOn(actor))
        return;
    Real frames;
    Vec4 way;
    BtlCharApi_GetNodePos(BtlCharApi_GetOpponentObjId(actor), kNodeChest, &way);
    EftAim_Lead(&way, position, actor, speed, &frames);
    Vec3_Sub(&way, &way, position);
    Vec3_Normalize(&way, &way);
    const Real cosine = Vec3_Dot(&way, &ahead);
    // An opponent beside or behind the shot no longer turns it.
    if (cosine <= 0.0_r)
        return;
    Real angle = Port_acosf(std::min(cosine, 1.0_r));
    // Spreads the turn over half of the remaining flight: 0.5 radians with 20 frames left gives
    // 0.05 now, before maxTurn limits it.
    if (frames > 2.0_r)
        angle /= frames * 0.5_r;
    Vec4 axis;
    Vec3_Cross(&axis, &ahead, &way);
    Vec3_Normalize(&axis, &axis);
    Vec3_RotateAxis(out, &ahead, &axis, std::min(angle, maxTurn));
    Vec3_Normalize(out, out);
}
