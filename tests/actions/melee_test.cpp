/*
 * Puts one fighter through melee actions and checks what they leave behind: motions, flags, charge
 * values and the action or motion asked for next. Some tests call a handler directly with
 * kActEnter, kActDecide or kActUpdate; others start with enter and let BtlMove_UpdateAction carry
 * the action on. Input, attack data and results such as a hit are written into the fighters by
 * hand, so no blow has to land for real.
 */
#include "actions/attack_rows.h"
#include "actions/handlers.h"
#include "actions/melee/attacks.h"
#include "actions/melee/charge.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "objects/object.h"
#include "tests/actions/acting_fighters.h"

#include <algorithm>
#include <vector>

namespace {

class Melee : public ActingFighters {
protected:
    // Enters the rush once per blow with no update between, so the list shows how the handler
    // moves on by itself. It carries on from rushStep, which a test must reset to start over. The
    // count must not be negative, since the loop ends at zero.
    std::vector<i32> rush(i32 blows)
    {
        std::vector<i32> motions;
        while (blows--) {
            BtlAct_RushHandler(fighter, kActEnter);
            motions.push_back(fighter->animation);
        }
        return motions;
    }

    BtlParamBlock &own = parameters[0].parameters;
};

TEST_F(Melee, RushGoesThroughItsBlows)
{
    // Ten blows make a round, so the eleventh is the first again.
    EXPECT_EQ(rush(11), (std::vector<i32>{55, 56, 57, 58, 59, 60, 61, 62, 63, 64, 55}));

    // Together with max power this gives a round of eight: 59 and 64 are left out, and the ninth
    // blow is 55 again.
    own.poweredFeats = BtlParamBlock::kPoweredLongRush;
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    fighter->rushStep = 0;
    EXPECT_EQ(rush(9), (std::vector<i32>{55, 56, 57, 58, 60, 61, 62, 63, 55}));

    // In the powered round 60 stands at index 4, two past the step set here. One blow uses the
    // flag up.
    fighter->rushStep = 2;
    BtlChar_SetHeldFlag(fighter, kFlagRushSkips);
    EXPECT_EQ(rush(1), std::vector<i32>{60});
    EXPECT_FALSE(BtlChar_TestFlag(fighter, kFlagRushSkips));
}

TEST_F(Melee, ChargingTakesItsTime)
{
    // The numbers fit a rate that rises from slow to fast with momentum up to 100000: 60000
    // between 1 and 2 gives 1.6, and 23 / 1.6 is 14.4, so 15 frames. A slow rate of 0.01 takes no
    // longer than 1 does.
    const struct {
        float slow, fast;
        i32 momentum, frames;
    } cases[] = {{1, 2, 0, 23}, {2, 2, 0, 12}, {0.01f, 2, 0, 23}, {0, 2, 100000, 12}, {1, 2, 60000, 15}};
    for (const auto &rate : cases) {
        SCOPED_TRACE(rate.frames);
        own.smashChargeRate = Real(rate.slow);
        own.topSmashChargeRate = Real(rate.fast);
        fighter->chargeMomentum = rate.momentum;
        fighter->chargeFill = 0.0_r;
        // Starts at 1 because the call that reports a full charge ends the loop before it is
        // counted.
        i32 frames = 1;
        while (!BtlAct_StepCharge(fighter) && frames < 100)
            frames++;
        EXPECT_EQ(frames, rate.frames);
    }
}

// The release counts by the frame in which it comes.
TEST_F(Melee, SmashIsPerfectAtTheRightMoment)
{
    constexpr i32 kBlow = 82;

    const struct {
        i32 chargedFrames, fullFrames;
        bool isPerfect, isFull;
    } cases[] = {{5, 0, false, false}, {0, 1, true, true}, {0, 2, false, true}};
    own.smashChargeRate = own.topSmashChargeRate = 1.0_r;
    for (const auto &release : cases) {
        SCOPED_TRACE(release.fullFrames);
        // Letting go is a command of its own, kCmdNoStrike. It is still set from the row before
        // and must be cleared, or the next charge would begin already released.
        fighter->input.commandHeld = 0;
        enter(kActionSmash);
        // A row waits for one of the two counters; the limit for the other is 0 and met from the
        // start.
        while (fighter->fullChargeFrames < release.fullFrames || fighter->actionFrame < release.chargedFrames)
            BtlMove_UpdateAction(fighter);
        fighter->input.commandHeld = command(kCmdNoStrike);
        BtlMove_UpdateAction(fighter);
        EXPECT_EQ(BtlChar_TestFlag(fighter, kFlagPerfectRelease), release.isPerfect);
        for (i32 i = 0; i < 12 && fighter->animation != kBlow; i++)
            BtlMove_UpdateAction(fighter);
        EXPECT_EQ(fighter->animation, kBlow);
        EXPECT_EQ(fighter->chargeLevel == 1.0_r, release.isFull);
    }
}

// A target who is blown away soon meets a wall or the ground.
TEST_F(Melee, WhatIsQueuedFollowsADashSmash)
{
    constexpr i32 kBlow = 103;

    for (const i32 seen : {kActionBlowAway + 0, kActionWallCrash + 0, kActionLieDown + 0}) {
        fighter->action = kActionDashSmash;
        fighter->requestedAction = kNoAction;
        BtlAnim_Play(fighter, kBlow, 0.0_r);
        // The handler is asked at the end of the blow, with the hit already flagged, when the
        // queued action is due.
        BtlAnim_JumpToEnd(fighter);
        other->action = other->prevAction = seen;
        BtlChar_SetHeldFlag(fighter, kFlagAttackHit);
        BtlAct_SetQueue(fighter, 0, kActionHomingDash);
        BtlAct_DashSmashHandler(fighter, kActDecide);
        EXPECT_EQ(fighter->requestedAction, kActionHomingDash) << seen;
    }
}

// From ten degrees on its blow counts as a steep one.
TEST_F(Melee, ABurstIsFollowedByTheWayItsVictimFlies)
{
    constexpr i32 kBlow = 134, kBurstEnd = 412;

    own.feats = 1; // what all attacks ask for here
    for (const i16 pitch : {9, 10}) {
        parameters[0].attacks[kBlow].launchPitch = pitch;
        fighter->action = kActionRushFinishBurst;
        BtlAnim_Play(fighter, kBurstEnd, 0.0_r);
        BtlChar_SetHeldFlag(fighter, kFlagAttackHit);
        BtlAct_RushFinishHandler(fighter, kActDecide);
        // The follow-up goes into the queue and not into requestedAction.
        EXPECT_EQ(fighter->actionQueue[0], pitch < 10 ? kActionFlatStrike : kActionSteepStrike);
    }
}

TEST_F(Melee, SharedAttacksEnd)
{
    // Idling once takes both the attribute and a miss; after a hit the same attribute leads to
    // neutral. Two parts end on motion2.
    const struct {
        i8 parts;
        u32 attr;
        i32 result, lastMotion, next;
    } cases[] = {
        {1, 0, kFlagAttackMissed, 112, kActionNeutral},
        {1, kAtkIdlesAfterMiss, kFlagAttackMissed, 112, kActionIdleOnce},
        {1, kAtkIdlesAfterMiss, kFlagAttackHit, 112, kActionNeutral},
        {2, 0, kFlagAttackHit, 113, kActionNeutral},
        {5, 0, kFlagAttackHit, 113, kActionNeutral}, // there is room for two
    };
    for (const auto &attack : cases) {
        SCOPED_TRACE(attack.next);
        fighter->preparedAttack.motion = 112;
        fighter->preparedAttack.motion2 = 113;
        fighter->preparedAttack.parts = attack.parts;
        fighter->preparedAttack.attr = attack.attr;
        enter(kActionAttack);
        BtlChar_SetHeldFlag(fighter, attack.result);
        for (i32 i = 0; i < 60 && fighter->requestedAction == kNoAction; i++)
            BtlMove_UpdateAction(fighter);
        EXPECT_EQ(fighter->requestedAction, attack.next);
        EXPECT_EQ(fighter->animation, attack.lastMotion);
    }
}

TEST_F(Melee, DashesTouchTheirTarget)
{
    constexpr i32 kRuns = 25, kStops = 26;

    fighter->pose.forwardSpeed = 8.0_r;
    fighter->animation = 407;
    i32 frames = 0;
    for (; fighter->requestedAnimation == -1 && frames < 100; frames++)
        BtlAct_AttackDashHandler(fighter, kActDecide);
    EXPECT_EQ(frames, 21);
    // Compared by bits, since the speed must be exactly half of the 8 it began with.
    EXPECT_EQ(fighter->pose.forwardSpeed.bits(), (4.0_r).bits());

    // Each touch clears the flag, which comes back in the third frame.
    fighter->animation = kRuns;
    fighter->requestedAnimation = -1;
    std::ranges::fill(fighter->actionLocals, 0);
    i32 touches = 0;
    for (frames = 0; fighter->requestedAnimation == -1 && frames < 100; frames++) {
        // Frames 0, 3, 6 and 9 count as touches; the dash asks for its stop before frame 12 would
        // bring a fifth.
        if (frames % 3 == 0) {
            touches++;
            BtlChar_ClearFlag(fighter, kFlagTouches);
        }
        BtlAct_AttackVolleyDashHandler(fighter, kActDecide);
        EXPECT_EQ(BtlChar_TestFlag(fighter, kFlagTouches), frames % 3 == 2);
    }
    EXPECT_EQ(touches, 4);
    EXPECT_EQ(fighter->requestedAnimation, kStops);
}

// Whoever was hit from the front flies backwards.
TEST_F(Melee, TheBlownAwayBumpIntoWhoStandsInTheirWay)
{
    // These are numbers of flags, not of motions.
    constexpr i32 kPushed = 94, kPushedAside = 95;

    BtlChar_SetHeldFlag(fighter, kPushed);
    BtlChar_SetHeldFlag(fighter, kPushedAside);
    for (const bool fliesAhead : {false, true})
        for (const bool isAhead : {false, true}) {
            fighter->requestedAction = kNoAction;
            BtlChar_HoldFlag(fighter, kFlagFallsOnFace, fliesAhead);
            other->pose.position.z = isAhead ? 10.0_r : -10.0_r;
            BtlAct_BlowAwayHandler(fighter, kActDecide);
            // He bumps when the other stands on the side he flies to, be it ahead or behind.
            EXPECT_EQ(fighter->requestedAction == kActionFighterBump, fliesAhead == isAhead) << fliesAhead << isAhead;
        }
}

TEST_F(Melee, ABlowWhoseMotionHasNoFramesIsFullyCharged)
{
    BtlChar_GetObj(fighter)->mainLayer.length = 0.0_r;
    EXPECT_EQ(BtlAct_SetChargeFromAnim(fighter), 1.0_r);
}

TEST_F(Melee, StaggersVary)
{
    std::vector<i32> motions;
    for (i32 i = 0; i < 4; i++) {
        fighter->action = kActionStagger;
        BtlAct_HitStaggerHandler(fighter, kActEnter);
        motions.push_back(fighter->animation);
    }
    // The order is left open; sorting shows that four entries give four different motions.
    std::ranges::sort(motions);
    EXPECT_EQ(motions, (std::vector<i32>{158, 159, 160, 161}));

    fighter->reactCode = kReactStagger;
    fighter->reactBackSide = 1;
    BtlAct_HitStaggerHandler(fighter, kActEnter);
    EXPECT_GE(fighter->animation, 162);
}

TEST_F(Melee, TheWeakMustMashToGetUp)
{
    fighter->members[0].gauge.dangerShown = 1;
    enter(kActionLieDown);
    fighter->mashOut = 4;
    fighter->input.held = kUp;
    fighter->input.pressed = kFaceButtons;
    i32 presses = 0;
    for (; fighter->action == kActionLieDown && presses < 20; presses++) {
        BtlAct_LieDownHandler(fighter, kActDecide);
        // Leaves before the count goes up, so presses is the number of full rounds before the
        // request: four, and the fifth decision asks to get up.
        if (fighter->requestedAction != kNoAction)
            break;
        BtlAct_LieDownHandler(fighter, kActUpdate);
    }
    EXPECT_EQ(presses, 4);
    EXPECT_GE(fighter->requestedAction, kActionGetUp);
}

} // namespace
