/*
 * Shakes the pads of human players. Requests leave a strength and remaining frames in the
 * fighter's vibration record, and BtlChar_UpdateVibration, due once a frame, turns them into a
 * waving level for the strong motor and an on-off signal for the small one. It then counts both
 * times down.
 */
#include "battle/fighter/vibration.h"

#include "actions/units.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/replay.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "console/pads.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"
#include "sys/pads/pad.h"

#include <algorithm>

void BtlChar_SetVibration(BtlChar *fighter, Real strength, Real seconds)
{
    BtlVibration *vibration = &fighter->vibration;
    strength = std::min(strength, 1.0_r);
    // While one runs, an equal or weaker request is dropped even if it would last longer. A
    // stronger one replaces strength and time, and so may also end sooner.
    if (vibration->strongFrames > 0 && vibration->strength >= strength)
        return;
    vibration->strength = strength;
    vibration->strongFrames = Unit_Frames(seconds);
}

void BtlChar_SetSmallVibration(BtlChar *fighter, Real seconds)
{
    BtlVibration *vibration = &fighter->vibration;
    // There is no strength to compare here, so the longer time wins.
    vibration->weakFrames = std::max(vibration->weakFrames, Unit_Frames(seconds));
}

void BtlChar_Vibrate(BtlChar *fighter, Real strength, Real seconds)
{
    BtlChar_SetVibration(fighter, strength, seconds);
    BtlChar_SetSmallVibration(fighter, seconds);
}

void BtlCharApi_RumbleNear(const Vec4 *position, Real nearDistance, Real farDistance, Real strength, Real seconds)
{
    if (!gBtlChars)
        return;
    for (i32 i = 0; i < BtlChar_GetCount(); i++) {
        BtlChar *fighter = BtlChar_Get(i);
        const Real distance = Vec3_Dist(&fighter->pose.position, position);
        // With near 10 and far 30, distance 20 gives 0.5, distance 5 is cut from 1.25 to 1, and 40
        // gives -0.5 and is skipped. The two distances must differ.
        const Real share = std::min(1.0_r - (distance - nearDistance) / (farDistance - nearDistance), 1.0_r);
        if (share < 0.0_r)
            continue;
        // The share weakens the shaking and shortens it as well.
        BtlChar_SetVibration(fighter, strength * share, seconds * share);
        if (share > 0.5_r)
            BtlChar_SetSmallVibration(fighter, seconds * share);
    }
}

// Between half and full strength, in waves of five frames.
static Real nextLevel(BtlVibration *vibration)
{
    if (vibration->strongFrames < 1) {
        vibration->phase = 0;
        return 0.0_r;
    }
    // The phase advances by a fifth of a turn each frame. It starts from 0 after every rest, so
    // the first frame has 0.75 of the strength and the second about 0.99.
    const Real wave = Mathf_Sin(Real(vibration->phase++) * Real(37.699111f) / 30.0_r);
    return vibration->strength * (0.5_r + 0.5_r * (0.5_r + 0.5_r * wave));
}

// On and off in turn.
static i32 nextSmallMotor(BtlVibration *vibration)
{
    // Counts from 1, and odd counts are on, so even a single frame is felt.
    vibration->weakToggle = vibration->weakFrames < 1 ? 0 : vibration->weakToggle + 1;
    return vibration->weakToggle & 1;
}

// In a networked tag-team battle everybody's fighter has pad 0.
static i32 isHisPad(const BtlChar *fighter)
{
    return !TagBattle_Network() || TagFusion_Controller(fighter->actor) == TagBattle_LocalActor();
}

void BtlChar_UpdateVibration(BtlChar *fighter)
{
    BtlVibration *vibration = &fighter->vibration;
    if (!vibration->enabled || (BattleReplay_IsActive() && !Port_RumbleTest()) || fighter->aiDriven) {
        // Clearing the times keeps an old request from starting up later, once vibration is
        // allowed again.
        vibration->strongFrames = vibration->weakFrames = 0;
        return;
    }

    // Both levels are taken before the countdown, so a request of one frame still gets its frame.
    // They advance even if the pad isn't his, in step with the times.
    const Real level = nextLevel(vibration);
    const i32 smallMotor = nextSmallMotor(vibration);
    if (isHisPad(fighter))
        Pad_AddVibration(fighter->pad, smallMotor, level);
    vibration->strongFrames = std::max(vibration->strongFrames - 1, 0);
    vibration->weakFrames = std::max(vibration->weakFrames - 1, 0);
}
