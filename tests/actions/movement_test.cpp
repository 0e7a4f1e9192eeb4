/*
 * Checks the actions around a fight's blows: finding the opponent, shooting, dodging, guarding,
 * clashing, dashing, flying in and exchanging bodies. Most tests write input and pose into the
 * fighter, call a handler for one phase at a time and read the motion, action or count it leaves.
 * Handlers keep progress in the fighter between calls, so tables of cases reset those fields where
 * a row could disturb the next. The exchange of bodies also goes through global state and needs
 * its steps in a fixed order.
 */
#include "actions/basic/search.h"
#include "actions/body_change.h"
#include "actions/movement/lead_ins.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "tests/actions/acting_fighters.h"
#include "tests/disc/archive.h"
#include "tests/sys/game_data.h"

#include <algorithm>
#include <vector>

namespace {

class Movement : public ActingFighters {
protected:
    // Enters the same action several times in a row. The first entry follows kActionNeutral and
    // the later ones follow the action itself, which is how a handler can tell a chain from a
    // fresh start. Every call therefore begins a new chain.
    std::vector<i32> motionsOf(BtlActHandler *handler, i32 action, i32 times)
    {
        std::vector<i32> motions;
        fighter->prevAction = kActionNeutral;
        for (; times--; fighter->prevAction = action) {
            handler(fighter, kActEnter);
            motions.push_back(fighter->animation);
        }
        return motions;
    }
};

TEST_F(Movement, AttacksAreMeasured)
{
    BtlAtkSetup attack = {};
    attack.motion = 112;
    attack.motion2 = 113;
    // The times fit a first motion of 10 and a second of 20, with step speeding up the second: at
    // step 2 that is 10 + 20 / 2 = 20. Five parts count as two.
    const struct {
        i8 parts;
        float step, time;
    } cases[] = {{0, 1, 0}, {1, 1, 10}, {2, 1, 30}, {2, 2, 20}, {5, 1, 30}};
    for (const auto &measured : cases) {
        SCOPED_TRACE(measured.time);
        attack.parts = measured.parts;
        attack.step = Real(measured.step);
        Real time = 0.0_r;
        // The time goes back in with the next call, so the last call returns what the earlier ones
        // added up.
        for (i32 frame = 0; frame < 4; frame++)
            time = BtlAct_PlayAttackPart(fighter, &attack, frame, time);
        EXPECT_EQ(static_cast<float>(time), measured.time);
    }
}

TEST_F(Movement, SearchFindsWhoIsNearOrAhead)
{
    // The place 250, 250 lies 45 degrees to the side, about 0.785 in radians: outside 0.5 but
    // inside 1. An angle of 3.2 is more than half a turn and takes in what is behind, yet there
    // the reach ends between 74 and 76 instead of near 500.
    const struct {
        float x, z, angle;
        bool isFound;
    } cases[] = {{0, 499, 0.5f, true}, {0, 501, 0.5f, false}, {250, 250, 0.5f, false},
                 {250, 250, 1, true},  {0, -74, 3.2f, true},  {0, -76, 3.2f, false}};
    for (const auto &place : cases) {
        SCOPED_TRACE(place.x + place.z);
        other->pose.position = {Real(place.x), 0.0_r, Real(place.z), 1.0_r};
        fighter->searchAngle = Real(place.angle);
        fighter->searchRange = 500.0_r;
        EXPECT_EQ(BtlAct_IsOppInSearchWindow(fighter), place.isFound);
    }
}

TEST_F(Movement, HandsAndSwaysTakeTurns)
{
    EXPECT_EQ(motionsOf(BtlAct_KiBlastHandler, kActionKiBlast, 4), (std::vector<i32>{113, 114, 113, 114}));
    // The first shot still comes from 113; from then on the hand stays the same instead of
    // changing back.
    parameters[0].parameters.flags |= BtlParamBlock::kFiresWithOneHand;
    EXPECT_EQ(motionsOf(BtlAct_KiBlastHandler, kActionKiBlast, 3), (std::vector<i32>{113, 114, 114}));
    EXPECT_EQ(motionsOf(BtlAct_DodgeHandler, kActionDodge, 4), (std::vector<i32>{403, 404, 405, 403}));
    // The chain before ended on 403, so 404 would be next; coming from neutral starts over at 403.
    EXPECT_EQ(motionsOf(BtlAct_DodgeHandler, kActionDodge, 1), (std::vector<i32>{403}));
}

TEST_F(Movement, ShotsAndBlowsLeaveTimeForTheNext)
{
    const struct {
        i32 action, leastFrames;
    } cases[] = {{kActionKiBlast, 5}, {kActionRush, 8}};
    for (const auto &first : cases) {
        SCOPED_TRACE(first.action);
        enter(first.action);
        i32 waited = 0;
        for (i32 frame = 0; frame < 60 && fighter->requestedAction == kNoAction; frame++) {
            BtlMove_UpdateAction(fighter);
            // Adds one for a frame spent in motion 0 or 38, the two counted here as waiting.
            waited += fighter->animation == 0 || fighter->animation == 38;
        }
        EXPECT_EQ(fighter->requestedAction, kActionNeutral);
        EXPECT_GE(waited, first.leastFrames);
    }
}

TEST_F(Movement, GuardChangesItsHeightInTheThirdFrame)
{
    fighter->input.commandHeld = command(kCmdGuard);
    enter(kActionGuard);
    EXPECT_EQ(fighter->animation, 239);
    fighter->input.held = kUp;
    i32 frames = 0;
    // The call that asks for the new motion is counted too, so two decisions pass without a
    // change.
    for (; fighter->requestedAnimation == -1 && frames < 10; frames++)
        BtlAct_GuardHandler(fighter, kActDecide);
    EXPECT_EQ(frames, 3);
    EXPECT_EQ(fighter->requestedAnimation, 241);
}

// Without a press there is a point now and then, by the fighter's abilities.
TEST_F(Movement, BlowsScore)
{
    // Fifteen points in 60 frames are one in every four. Abilities 104 to 106 make them rarer,
    // while 18 to 20 keep the fifteen and add points of their own.
    const struct {
        i32 ability; // -1 for none
        i32 points;  // in 60 frames
    } cases[] = {{-1, 15}, {104, 12}, {105, 8}, {106, 3}, {20, 15 + 12}, {19, 15 + 6}, {18, 15 + 4}};
    for (const auto &fight : cases) {
        SCOPED_TRACE(fight.ability);
        takeAbilities(fighter);
        if (fight.ability >= 0)
            giveAbility(fighter, fight.ability);
        BtlAct_ClashBlowsHandler(fighter, kActEnter);
        // The handler is called directly, so the loop itself has to move actionFrame on; the
        // points depend on it.
        for (fighter->actionFrame = 0; fighter->actionFrame < 60; fighter->actionFrame++)
            BtlAct_ClashBlowsHandler(fighter, kActUpdate);
        EXPECT_EQ(fighter->clashCount, fight.points);
    }
}

TEST_F(Movement, ExchangesTakeOneAnswer)
{
    // An answer of -1 means none yet and -2 a wrong one; a right one is the frame of the press,
    // here 5. Direction 1 wants the cross, and both buttons at once are wrong. After direction 0 a
    // press with the circle in it is passed over whole, even if the cross is right.
    const struct {
        i32 previous;
        u32 pressed;
        i32 answer;
    } cases[] = {
        {-1, 0, -1},
        {-1, button(kButtonCross), 5},
        {-1, button(kButtonCircle), -2},
        {-1, button(kButtonCross) | button(kButtonCircle), -2},
        {0, button(kButtonCircle), -1}, // it was meant for the exchange before
        {0, button(kButtonCross) | button(kButtonCircle), -1},
        {0, button(kButtonTriangle), -2},
    };
    for (const auto &press : cases) {
        SCOPED_TRACE(press.pressed);
        gBtlChars->clash.exchange.direction = 1;
        gBtlChars->clash.exchange.previousDirection = press.previous;
        fighter->input.pressed = press.pressed;
        BtlAct_ClashExchangeHandler(fighter, kActEnter);
        fighter->actionFrame = 5;
        BtlAct_ClashExchangeHandler(fighter, kActUpdate);
        EXPECT_EQ(fighter->exchangeAnswer, press.answer);
    }
}

TEST_F(Movement, TauntsWearOff)
{
    std::vector<i32> gains;
    fighter->members[0].gauge.maxBlast = 100000;
    for (i32 i = 0; i < 3; i++) {
        // Starts from an empty gauge so that the maximum can't cut a gain short.
        const i32 before = fighter->members[0].gauge.blast = 0;
        enter(kActionStealGauge);
        while (fighter->requestedAction == kNoAction)
            BtlMove_UpdateAction(fighter);
        gains.push_back(fighter->members[0].gauge.blast - before);
    }
    // The nth taunt gives 50000 / n, with the fraction cut off: 50000 / 3 is 16666.
    EXPECT_EQ(gains, (std::vector<i32>{50000, 25000, 16666}));
}

// He wants to fly on, but something holds him.
TEST_F(Movement, DashesThatGetNowhereEnd)
{
    constexpr i32 kFlies = 25, kEnds = 26;

    const struct {
        BtlActHandler *dash;
        i32 frames;
    } cases[] = {{BtlAct_HomingDashHandler, 16}, {BtlAct_ZephraDashHandler, 16}, {BtlAct_CircleDashHandler, 6}};
    // With a lock and plenty of ki, the lack of headway is what is left to end the dash.
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlMember_GetActiveGauge(fighter)->ki = 100000;
    // This is the speed he means to have. What he really covers is in pose.frameMovement, which
    // the next test sets to keep its dashes from counting as stuck.
    fighter->pose.velocity.z = 20.0_r;
    for (const auto &row : cases) {
        // Frames without headway counted by the dash before would make this one end too soon.
        std::ranges::fill(fighter->actionLocals, 0);
        fighter->requestedAnimation = -1;
        i32 frames = 0;
        for (fighter->animation = kFlies; fighter->requestedAnimation != kEnds && frames < 100; frames++)
            row.dash(fighter, kActDecide);
        EXPECT_EQ(frames, row.frames);
    }
}

TEST_F(Movement, DashesEndWithoutHealth)
{
    constexpr i32 kFlies = 25, kEnds = 26;

    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlMember_GetActiveGauge(fighter)->ki = 100000;
    fighter->pose.frameMovement.z = 20.0_r;
    for (const i32 health : {1, 0}) {
        BtlMember_GetActiveGauge(fighter)->health = health;
        for (BtlActHandler *dash : {BtlAct_HomingDashHandler, BtlAct_ZephraDashHandler, BtlAct_CircleDashHandler}) {
            fighter->animation = kFlies;
            fighter->requestedAnimation = -1;
            dash(fighter, kActDecide);
            EXPECT_EQ(fighter->requestedAnimation == kEnds, health == 0);
        }
    }
}

// A stage without ground holds him at its lowest height.
TEST_F(Movement, WhoComesInLandsWhereverHeIsHeld)
{
    constexpr i32 kFliesIn = 25, kLands = 45;

    BtlChar_ClearFlag(fighter, kFlagGrounded);
    for (const i32 held : {kFlagGrounded, kFlagTouchesStage, kFlagHeldAtFloor}) {
        fighter->animation = kFliesIn;
        fighter->requestedAnimation = -1;
        // Nothing holds him yet, so he must fly on; after that any one of the three flags is
        // enough to land him.
        BtlAct_KoSwitchFlyIn(fighter, kActDecide);
        EXPECT_EQ(fighter->requestedAnimation, -1);
        BtlChar_SetFlag(fighter, held);
        BtlAct_KoSwitchFlyIn(fighter, kActDecide);
        EXPECT_EQ(fighter->requestedAnimation, kLands) << held;
        BtlChar_ClearFlag(fighter, held);
    }
}

TEST_F(Movement, BodiesAreExchanged)
{
    gCommonRes = Heap_New<CommonRes>();
    gCommonRes->commonBattle = static_cast<u8 *>(loadSample(writeArchive({Bytes()})));
    BtlMember &own = fighter->members[0], &its = other->members[0];
    its.character = 2;
    its.gauge.health = 7000;
    its.gauge.maxHealth = 30000;
    own.gauge.ki = 12345;
    // An exchange with himself is not taken up.
    KlxBodyChange_Queue(0, 0);
    EXPECT_FALSE(KlxBodyChange_Active(0));
    KlxBodyChange_Queue(0, 1);
    // The exchange stays queued while he is busy and is asked for by the first update that finds
    // him neutral.
    fighter->action = kActionRushSequence; // it isn't over yet
    KlxBodyChange_Update();
    EXPECT_EQ(fighter->requestedAction, kNoAction);
    fighter->action = kActionNeutral;
    KlxBodyChange_Update();
    EXPECT_EQ(fighter->requestedAction, kActionChangeBody);

    for (BtlChar *each : {fighter, other}) {
        BtlAct_Request(each, kActionFall); // he comes all the same
        BtlAct_CheckForced(each);
        EXPECT_EQ(each->requestedAction, kActionChangeBody);
        // Takes the step from request to running action by hand, as no action update runs here.
        each->action = kActionChangeBody;
        each->requestedAction = kNoAction;
        KlxBodyChange_Action(each, kActEnter);
    }
    // Each goes through the same order: ask for the change, let it load, take the new model,
    // finish. SetLoaded stands in for the end of the loading, without which the later steps would
    // have nothing to go on.
    for (BtlChar *each : {fighter, other}) {
        KlxBodyChange_Action(each, kActUpdate);
        BtlChange_Update();
        BtlChange_SetLoaded();
        KlxBodyChange_Action(each, kActUpdate);
        EXPECT_TRUE(KlxBodyChange_OnModelLoaded(each));
        KlxBodyChange_Action(each, kActUpdate);
        BtlChange_Update();
        KlxBodyChange_Action(each, kActUpdate);
        EXPECT_EQ(each->requestedAction,
                  each == fighter ? kNoAction : kActionNeutral); // the first waits for the second
    }
    // Character, health and maximum health change places, while ki stays with the fighter: 12345
    // is still his own.
    EXPECT_EQ(own.character, 2);
    EXPECT_EQ(own.gauge.health, 7000);
    EXPECT_EQ(own.gauge.maxHealth, 30000);
    EXPECT_EQ(own.gauge.ki, 12345);
    EXPECT_EQ(its.character, 0);
    EXPECT_EQ(its.gauge.health, 40000);

    // Both must leave and one more update must run before the exchange counts as over.
    KlxBodyChange_Action(fighter, kActLeave);
    KlxBodyChange_Action(other, kActLeave);
    KlxBodyChange_Update();
    EXPECT_FALSE(KlxBodyChange_Active(0));
}

} // namespace
