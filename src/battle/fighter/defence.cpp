// When a fighter's timed defences are open, and how he hovers.
#include "actions/parameters.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/input.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "core/math/library.h"

#include <algorithm>

// A window opens for a few frames when its button comes after a long enough rest. Then it has to rest again.
struct DefenceWindow {
    // The value the counter starts from. It then falls by one per update, through 0, down to rest,
    // and stays there.
    i32 open;
    i32 rest; // below 0
};

static bool isRested(const DefenceWindow &window, i32 counter)
{
    return counter <= window.rest;
}

// One that every press sends back to rest.
static i32 countStrict(const DefenceWindow &window, i32 counter, bool isPressed)
{
    // With {3, -30}, a press at rest gives 3, and 33 updates without a press lead back to -30. A
    // press on the way closes an open window and sets -1, so 29 quiet updates have to follow.
    if (isRested(window, counter))
        return isPressed ? window.open : window.rest;
    return isPressed ? -1 : counter - 1;
}

// Steps every counter by one, so it belongs in each frame once. Dodge, guard, rush escape and
// counter punish early presses through countStrict; for deflect and throw break a press before the
// rest is over changes nothing.
void BtlMove_UpdateDefenseTimers(BtlChar *fighter)
{
    constexpr i32 kAnswersCounter = 57;
    constexpr DefenceWindow kDodgeWindow = {3, -30}, kCounterWindow = {3, -30}, kDeflectWindow = {5, -15},
                            kThrowBreakWindow = {5, -30};

    BtlDefenceWindows *windows = &fighter->defence;
    const bool isLong = BtlChar_TestFlag(fighter, kFlagFliesFromThrow);
    const DefenceWindow guard = {isLong ? 2 : 1, -30}, rushEscape = {isLong ? 4 : 2, -30};
    const bool defends = BtlInput_TestAction(fighter, kAskDefend, 1) && BtlChar_TestFlag(fighter, kFlagLockedOn);

    // A dodge press needs no rest. Guard and rush escape are set to rested here, so the counts
    // below open them in the same call if he defends.
    if (BtlChar_TestFlag(fighter, kFlagDodgePressed)) {
        windows->guard = windows->rushEscape = guard.rest;
        windows->dodge = defends ? kDodgeWindow.open : kDodgeWindow.rest;
    } else {
        // Must be read before the count changes the value. During a reaction, a dodge that was not
        // rested jumps straight to rest and is ready for the next press.
        const bool wasRested = isRested(kDodgeWindow, windows->dodge);
        windows->dodge = countStrict(kDodgeWindow, windows->dodge, defends);
        if (!wasRested && fighter->reactCode != kReactNone)
            windows->dodge = kDodgeWindow.rest;
    }
    windows->guard = countStrict(guard, windows->guard, defends);
    windows->rushEscape = countStrict(rushEscape, windows->rushEscape, defends);

    // Looks at the counter as the last update left it, before it is stepped below.
    if (windows->counter <= 0 && !BtlChar_TestFlag(fighter, kFlagCountered) && fighter->action != kAnswersCounter)
        TagBattle_ClearCounterTarget(fighter->actor);
    windows->counter = countStrict(kCounterWindow, windows->counter, BtlInput_TestAction(fighter, kAskCounter, 1));

    const u32 moves = BtlParam_GetFeats(fighter);
    if (!isRested(kDeflectWindow, windows->deflect))
        windows->deflect--;
    else if (BtlInput_TestAction(fighter, kAskDeflect, 1) && moves & BtlParamBlock::kFeatDeflect)
        windows->deflect = kDeflectWindow.open;
    if (!isRested(kThrowBreakWindow, windows->throwBreak))
        windows->throwBreak--;
    else if (defends)
        windows->throwBreak = kThrowBreakWindow.open;
    // Without the feat it stays at -1. With it, a press sets -15, and 16 updates later it has
    // climbed to 1, where it stops.
    if (!(moves & BtlParamBlock::kFeatVanish))
        windows->repress = -1;
    else
        windows->repress = defends ? kDeflectWindow.rest : std::min(windows->repress, 0) + 1;

    // Comes after the guard count, which would otherwise overwrite it.
    if (BtlChar_TestFlag(fighter, kFlagDodgedTechnique) && BtlMember_HasAbility(fighter, kAbilityDodgesRest))
        windows->guard = 1;
}

void BtlMove_UpdateHoverOffset(BtlChar *fighter)
{
    // The step is pi / 30, so one full bob takes 60 updates.
    constexpr Real kStep = Real(0.10471974f), kHeight = 2.0_r, kShake = 0.5_r;

    BtlPose *pose = &fighter->pose;
    pose->offset = {};
    // Handled before the return for a loading model, so that a restart asked for meanwhile isn't
    // lost.
    if (BtlChar_TestFlag(fighter, kFlagRestartsBob))
        pose->hoverPhase = 0.0_r;
    if (BtlChar_TestFlag(fighter, kFlagModelLoading))
        return;
    Real phase = pose->hoverPhase;
    if (BtlChar_TestFlag(fighter, kFlagFlying) && BtlChar_TestFlag(fighter, kFlagBobs)) {
        phase += kStep;
        if (phase > kPi)
            phase -= kTwoPi;
    } else { // back to the middle the short way
        // The sine of pi - phase equals that of phase, so the height doesn't jump: 2.5 becomes
        // about 0.64 and then runs down to 0.
        if (phase > kHalfPi)
            phase = kPi - phase;
        else if (phase < -kHalfPi)
            phase = -kPi - phase;
        phase = phase > 0.0_r ? std::max(phase - kStep, 0.0_r) : std::min(phase + kStep, 0.0_r);
    }
    pose->hoverPhase = phase;
    pose->offset.y = kHeight * Port_sinf(phase);
    if (fighter->shakeTimer <= 0)
        return;
    // The side changes with the timer's lowest bit, giving 0.25 one way and 0.25 the other as the
    // timer counts. The timer itself is not changed here.
    const Real shake = (fighter->shakeTimer & 1 ? 0.5_r : -0.5_r) * kShake;
    pose->offset.x = -shake * Port_cosf(pose->headingYaw);
    pose->offset.z = shake * Port_sinf(pose->headingYaw);
}
