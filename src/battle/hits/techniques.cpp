/*
 * Keeps the rules of the current match and steers the dash that one of them changes.
 * KlwGameplay_BeginMatch checks and copies the rules, and the two questions answer from that copy
 * until KlwGameplay_EndMatch clears it. The bombardment functions share one slot of the fighter's
 * action locals: entering the dash arms it, contact turns armed into firing, and the dash's
 * decision uses that up.
 */
#include "battle/hits/techniques.h"

#include "actions/action.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"

constexpr u32 kVersion = 2;
constexpr u32 kAll = KlwRules::kZCounter2 | KlwRules::kBombardment;

struct Match {
    i32 isActive;
    i32 mode;
    KlwRules rules = {kVersion, 0};
};
static Match sMatch;

KlwRules KlwGameplay_MakeRules(i32 zCounter2, i32 bombardment, i32 mode)
{
    const u32 bits = (zCounter2 ? KlwRules::kZCounter2 : 0) | (bombardment ? KlwRules::kBombardment : 0);
    // Mode 2 turns both on, whatever the first two arguments say.
    return {kVersion, mode == 2 ? kAll : bits};
}

i32 KlwGameplay_BeginMatch(const KlwRules *rules, i32 mode)
{
    // A running match isn't replaced; it has to be ended first. Since kAll is 3, the comparison
    // refuses any bit beyond the two known ones.
    if (mode < 0 || mode > 2 || !rules || sMatch.isActive || rules->version != kVersion || rules->bits > kAll ||
        (mode == 2 && rules->bits != kAll))
        return 0;
    KlwZCounter2_Reset();
    sMatch = {1, mode, *rules};
    return 1;
}

void KlwGameplay_EndMatch()
{
    sMatch = {};
    KlwZCounter2_Reset();
}

i32 KlwGameplay_ZCounter2Enabled()
{
    return sMatch.isActive && sMatch.rules.bits & KlwRules::kZCounter2;
}

i32 KlwGameplay_BombardmentEnabled()
{
    return sMatch.isActive && sMatch.rules.bits & KlwRules::kBombardment;
}

// In the dash's own work.
enum Bombardment { kIdle, kArmed, kFires };
constexpr i32 kState = 2;

constexpr i32 kDashes = 13, kStops = 14; // motions

i32 KlwBombardment_GetPrevForDashEnter(BtlChar *fighter, i32 on)
{
    const i32 previous = BtlAct_GetPrev(fighter), motion = BtlAnim_GetId(fighter);
    const bool isRelease = motion == 134 || motion == 137 || motion == 140;
    const bool isArmed =
        on && previous == kActionDashChargedKiBlast && isRelease && BtlChar_TestFlag(fighter, kFlagAnimationEnded);
    // Written even when `on` is 0, so that nothing an earlier action left in this slot is taken
    // for an armed dash.
    fighter->actionLocals[kState] = isArmed ? kArmed : kIdle;
    return previous;
}

void KlwBombardment_RequestContactStop(BtlChar *fighter, i32 on)
{
    constexpr u32 kOthers = button(kButtonStrike) | button(kButtonCharge);
    constexpr i32 kFrames = 5;

    i32 *state = &fighter->actionLocals[kState];
    // The blast button must have been pressed exactly five frames ago and still be held; a frame
    // more or less stops the dash as usual.
    const bool goesOn = on && *state == kArmed && !BtlInput_IsHeld(fighter, kOthers) &&
                        BtlInput_IsHeld(fighter, button(kButtonBlast)) &&
                        BtlInput_GetFramesSincePress(fighter, kButtonBlast) == kFrames;
    *state = goesOn ? kFires : kIdle;
    if (!goesOn)
        BtlAnim_Request(fighter, kStops, kBlend);
}

i32 KlwBombardment_GetAnimationForDashDecide(BtlChar *fighter, i32 on)
{
    i32 *state = &fighter->actionLocals[kState];
    const i32 motion = BtlAnim_GetId(fighter);
    // The stop that contact put off is requested here. The motion returned was read before, so the
    // caller still decides by the dash.
    if (on && *state == kFires && motion == kDashes)
        BtlAnim_Request(fighter, kStops, kBlend);
    if (!on || *state == kFires)
        *state = kIdle;
    return motion;
}
