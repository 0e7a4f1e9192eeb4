/*
 * Drives the code that turns input, state and the story's demands into a fighter's queue of
 * actions, and compares that queue with the expected one. The Decisions fixture starts him
 * neutral, locked on and grounded, with full ki and blast and the other fighter at z = 100, so
 * that a test only changes what it is about. The usual path is enter() for the input, a BtlDecide_
 * or BtlAct_ call that fills actionQueue, and queue() to read it. TableAttacks adds rows for the
 * attacks that take their data from a table. A loop that compares queues restores the fighter or
 * clears the queue before each case.
 */
#include "actions/decisions.h"

#include "actions/action.h"
#include "actions/attack_rows.h"
#include "battle/fighter/input_build.h"
#include "battle/setup.h"
#include "battle/work.h"
#include "menus/roster.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "sys/math/angles.h"
#include "tests/battle/two_fighters.h"
#include "tests/disc/archive.h"
#include "tests/sys/game_data.h"

#include <algorithm>
#include <vector>

namespace {

// The input of one frame. Whatever is pressed or new needs no mention under held or commands, as
// enter() adds it there.
struct Input {
    u32 held = 0, pressed = 0, commands = 0, newCommands = 0;
};

constexpr Input kGuardInput = {.commands = command(kCmdGuard)}, kAttackInput = {.commands = command(kCmdRush)},
                kDashInput = {.commands = command(kCmdDash)}, kMoveInput = {.held = kUp};

class Decisions : public TwoFighters {
protected:
    Decisions()
    {
        // queue() takes the first kNoAction for the end, so old entries must be gone before a test
        // reads it.
        BtlAct_ClearQueue(fighter);
        fighter->action = kActionNeutral;
        fighter->formChangeAllowed = 1;
        fighter->dashChainLimit = fighter->vanishChainLimit = 1;
        fighter->members[0].gauge.ki = fighter->members[0].gauge.maxKi;
        fighter->members[0].gauge.blast = fighter->members[0].gauge.maxBlast = 300000;
        other->pose.position = {0.0_r, 0.0_r, 100.0_r, 1.0_r};
        hold({kFlagLockedOn, kFlagGrounded});
        // giveModels stores its roster in gCommonRes, so that object has to exist first.
        gCommonRes = Heap_New<CommonRes>();
        giveModels(4);
    }

    // To the first ten characters.
    static void giveModels(i32 models)
    {
        // The roster is an archive of one file with ten equal entries. Only characters 0 to 9 can
        // be looked up in it, and 9 is the highest that a test here transforms into.
        ChrTblEntry character{};
        character.experience[6] = models;
        Bytes roster;
        for (i32 i = 0; i < 10; i++)
            roster.put(character);
        gCommonRes->commonRoster = static_cast<u8 *>(loadSample(writeArchive({roster})));
    }

    void hold(std::initializer_list<i32> flags)
    {
        for (const i32 flag : flags)
            BtlChar_SetHeldFlag(fighter, flag);
    }

    void enter(const Input &input)
    {
        // All four input fields are overwritten, so nothing of the input before remains. A pressed
        // kLeft, for example, ends up in held as well.
        fighter->input.held = input.held | input.pressed;
        fighter->input.pressed = input.pressed;
        fighter->input.commandHeld = input.commands | input.newCommands;
        fighter->input.commandPressed = input.newCommands;
    }

    std::vector<i32> queue() const
    {
        const auto &entries = fighter->actionQueue;
        // Without any kNoAction the whole array is returned.
        return {std::begin(entries), std::ranges::find(entries, kNoAction)};
    }

    BtlParamBlock &own = parameters[0].parameters;
    BtlGauge &gauge = fighter->members[0].gauge;
};

using Queue = std::vector<i32>;

TEST_F(Decisions, MovementFollowsInputAndState)
{
    // Several neighbours differ in one thing only. A close target turns kActionMove into
    // kActionCloseMove and blocks a dash under kMayDashFar, but not under kMayDash. When a jump
    // and a dash are both asked for and allowed, the jump wins. An empty queue means that the wish
    // was refused, or that he does it already.
    const struct {
        const char *what;
        u32 allowed;
        Input input;
        Queue queue;
        std::vector<i32> flags = {};
        i32 current = kActionNeutral;
    } cases[] = {
        {"nothing is allowed", 0, kGuardInput, {}},
        {"guards", kMayGuard, kGuardInput, {kActionGuard}},
        {"runs", kMayMove, kMoveInput, {kActionMove}},
        {"runs already", kMayMove, kMoveInput, {}, {}, kActionMove},
        {"circles", kMayMove, kMoveInput, {kActionCloseMove}, {kFlagTargetClose}},
        {"dashes from afar", kMayDashFar, kDashInput, {kActionDash}},
        {"has no room to dash", kMayDashFar, kDashInput, {}, {kFlagTargetClose}},
        {"dashes anyway", kMayDash, kDashInput, {kActionDash}, {kFlagTargetClose}},
        {"jumps", kMayJump | kMayDash, {.pressed = button(kButtonRise), .commands = command(kCmdDash)}, {kActionJump}},
        {"doesn't jump in flight", kMayJump | kMayDash, {.pressed = button(kButtonRise)}, {}, {kFlagFlying}},
        {"steps aside", kMayStep, {.newCommands = command(kCmdStep) | command(kCmdToLeft)}, {kActionStepLeft}},
        {"ki charge", kMayCharge, {.held = button(kButtonCharge)}, {kActionCharge}},
        {"no ki charge at max power", kMayCharge, {.held = button(kButtonCharge)}, {}, {kFlagMaxPower}},
        {"rises in flight", kMayAscend, {.held = button(kButtonRise)}, {kActionAscend}, {kFlagFlying}},
        {"is too tired", kMayGuard, kGuardInput, {}, {kFlagExhausted}},
    };
    const BtlChar before = *fighter;
    for (const auto &wish : cases) {
        SCOPED_TRACE(wish.what);
        *fighter = before;
        // The current action counts too: he who is in kActionMove doesn't queue it again.
        fighter->action = wish.current;
        for (const i32 flag : wish.flags)
            hold({flag});
        enter(wish.input);
        // The result is the number of actions queued, zero if there are none.
        EXPECT_EQ(BtlDecide_Main(fighter, wish.allowed), static_cast<i32>(wish.queue.size()));
        EXPECT_EQ(queue(), wish.queue);
    }
}

TEST_F(Decisions, TurnsToTargetBehindHim)
{
    // Half a turn puts the other fighter behind him. The turn goes in front of the guard and
    // counts as an action, hence 2.
    fighter->pose.rotation.y = kPi;
    enter(kGuardInput);
    EXPECT_EQ(BtlDecide_Main(fighter, kMayGuard), 2);
    EXPECT_EQ(queue(), (Queue{kActionTurn, kActionGuard}));
}

TEST_F(Decisions, AttacksFollowInputAndOptions)
{
    constexpr u32 kFinishesUp = 0x800;
    const Input finish = {.held = kUp, .pressed = button(kButtonBlast)}, plain = {.pressed = button(kButtonBlast)};
    // For kMayFinish0 the option holds two things: its lowest bit puts a hop back in front, and
    // the rest picks the finisher. 4 and 5 both stand for finisher 2, 5 with the hop; 10 is
    // finisher 5, kActionRushFinishEven, and 12 lies behind the last. Under kMayFinish1 only 0 and
    // 1 lead to a finish, again without and with the hop.
    const struct {
        const char *what;
        u32 allowed;
        Input input;
        Queue queue;
        u8 option = 0;
    } cases[] = {
        {"rush", kMayRush, kAttackInput, {kActionRush}},
        {"smash upwards",
         kMaySmash,
         {.commands = command(kCmdToUp), .newCommands = command(kCmdSmash)},
         {kActionSmash}},
        {"finish", kMayFinish1, finish, {kActionRushFinish}, 0},
        {"finish after a hop", kMayFinish1, finish, {kActionHopBack, kActionRushFinish}, 1},
        {"doesn't know how", kMayFinish1, finish, {}, 2},
        {"third of the other finishers", kMayFinish0, plain, {kActionRushFinishPlain + 2}, 4},
        {"after a hop", kMayFinish0, plain, {kActionHopBack, kActionRushFinishPlain + 2}, 5},
        {"the one that takes turns", kMayFinish0, plain, {kActionRushFinishEven}, 10},
        {"no such finisher", kMayFinish0, plain, {}, 12},
        {"another charge", kMayGrab, {.newCommands = command(kCmdGrab)}, {kActionGrabDash}},
    };
    // The bit is added to the feats that he has, as the finish upwards is asked for in the same
    // loop as the plain ones.
    own.feats |= kFinishesUp;
    for (const auto &wish : cases) {
        SCOPED_TRACE(wish.what);
        BtlAct_ClearQueue(fighter);
        // With the same option in each entry, it doesn't matter which of them a finisher reads.
        std::ranges::fill(own.finishOption, wish.option);
        enter(wish.input);
        EXPECT_EQ(BtlDecide_Attack(fighter, wish.allowed), static_cast<i32>(wish.queue.size()));
        EXPECT_EQ(queue(), wish.queue);
    }
}

// Gives the battle a table in which only row 1 is filled. Action 113 uses that row, the action
// less 112. The table is a member, so it lives as long as the test that reads it through
// gBtlChars.
class TableAttacks : public Decisions {
protected:
    TableAttacks()
    {
        gBtlChars->attackRows = rows;
        // The initializer of rows has run before this body, so the values stay and the other rows
        // are zero.
        rows[1] = {.approachSpeed = 50,
                   .leadIn = 2,
                   .inputPredicate = 0,
                   .atkRecord = 5,
                   .motionCount = 2,
                   .counterKind = 0,
                   .motion = 59,
                   .cancelAt = 0.6_r,
                   .stepTenths = 5,
                   .firstFollow = 3,
                   .secondFollow = -1,
                   .firstPoweredFollow = 4,
                   .secondPoweredFollow = -1,
                   .firstCut = 7,
                   .secondCut = -1,
                   .skillSel = BtlAtkRow::kAlwaysKnown,
                   .attr = 0x40,
                   .unused22 = {}};
    }

    BtlAtkRow rows[BtlAtkRow::kCount] = {};
};

TEST_F(TableAttacks, PreparesWhatTheRowSays)
{
    // The attack itself comes last, behind the two actions that lead up to it.
    EXPECT_EQ(BtlDecide_QueueAttack(fighter, 113), 3);
    EXPECT_EQ(queue(), (Queue{kActionVanishAttack, kActionWarpBehind, 113}));
    const BtlAtkSetup &attack = fighter->preparedAttack;
    // Two motions make two parts, 59 and 61, and five tenths become a step of 0.5. The follow-up
    // is 3 and not the powered 4, since he isn't at max power.
    EXPECT_EQ(attack.motion, 59);
    EXPECT_EQ(attack.motion2, 61);
    EXPECT_EQ(attack.parts, 2);
    EXPECT_FLOAT_EQ(static_cast<float>(attack.step), 0.5f);
    EXPECT_EQ(attack.cut, 7);
    EXPECT_EQ(attack.firstFollow, 3);
    EXPECT_EQ(attack.secondFollow, -1);
    EXPECT_EQ(fighter->lastAttack, 113);
}

TEST_F(TableAttacks, NeedTheirSkillAndTheirMoment)
{
    // With bit 1 set in both words of feats, a skillSel of 1 and one of 33, which is 32 + 1, are
    // known, while 0 and 64 are not. A counterKind of 2 also wants the target in kActionBlowAway;
    // 0 takes him in the neutral action, and 9 is refused even when he is blown away.
    const struct {
        u8 skillSel, counterKind;
        i32 targetsAction;
        bool isQueued;
    } cases[] = {
        {0, 0, kActionNeutral, false},  {1, 0, kActionNeutral, true},  {33, 0, kActionNeutral, true},
        {64, 0, kActionNeutral, false}, {1, 2, kActionNeutral, false}, {1, 2, kActionBlowAway, true},
        {1, 9, kActionBlowAway, false},
    };
    own.feats = own.poweredFeats = 1 << 1;
    for (const auto &attack : cases) {
        rows[1].skillSel = attack.skillSel;
        rows[1].counterKind = attack.counterKind;
        // Both the present and the previous action are set, so the outcome doesn't hang on which
        // of them is looked at.
        other->action = other->prevAction = attack.targetsAction;
        EXPECT_EQ(BtlDecide_QueueAttack(fighter, 113) > 0, attack.isQueued)
            << i32{attack.skillSel} << " " << i32{attack.counterKind} << " " << attack.targetsAction;
    }
    // 173 is the action of row 61; 174 queues nothing.
    EXPECT_EQ(BtlDecide_QueueAttack(fighter, 174), 0);
}

// At max power another attack follows, if the fighter knows it.
TEST_F(TableAttacks, PoweredFollowUps)
{
    // firstPoweredFollow is 4, so the skillSel of row 4 decides whether that attack may take the
    // place of firstFollow.
    rows[4].skillSel = 64; // nobody knows it
    BtlDecide_QueueAttack(fighter, 113);
    hold({kFlagMaxPower});
    BtlDecide_QueueAttack(fighter, 113);
    // Max power alone isn't enough: the powered follow-up is unknown, so the ordinary one stays.
    EXPECT_EQ(fighter->preparedAttack.firstFollow, 3);
    rows[4].skillSel = BtlAtkRow::kAlwaysKnown;
    // The follow-ups are settled when the attack is queued. A change to the row shows only after
    // another call.
    BtlDecide_QueueAttack(fighter, 113);
    EXPECT_EQ(fighter->preparedAttack.firstFollow, 4);
    EXPECT_EQ(fighter->preparedAttack.secondFollow, -1);
}

TEST_F(Decisions, ReactionsToHits)
{
    // Codes 3 and 9 map to 189 plus the code, 192 and 198. Code 2 queues nothing while he has
    // health and a tumble when he has none, but code 17 blows him away in both cases. Codes 50 and
    // -7 both fall back to a stagger.
    const struct {
        i32 code;
        Queue queue;
        i32 health = 40000;
        i32 stunFrames = 0, stunFramesAfter = 0;
    } cases[] = {
        {1, {}},
        {2, {}},
        {2, {kActionTumble}, 0},
        {3, {192}},
        {9, {198}},
        {9, {kActionTumble}, 0},
        {17, {kActionBlowAway}},
        {17, {kActionBlowAway}, 0},
        {24, {kActionStun}, 40000, 0, 30},
        {24, {kActionStun}, 40000, 7, 7},
        {34, {313}},
        {41, {309}},
        {50, {kActionStagger}},
        {-7, {kActionStagger}},
    };
    fighter->rush.slot = 2;
    fighter->rushSlot = 1;
    // The copy is written back into the same object, so gauge still refers to the fighter's own
    // gauge after each restore.
    const BtlChar before = *fighter;
    for (const auto &hit : cases) {
        SCOPED_TRACE(hit.code);
        *fighter = before;
        gauge.health = hit.health;
        // A stun that is already running keeps its 7 frames; only one that starts from zero is
        // given 30.
        fighter->stunFrames = hit.stunFrames;
        EXPECT_EQ(BtlAct_QueueReaction(fighter, hit.code), static_cast<i32>(hit.queue.size()));
        EXPECT_EQ(queue(), hit.queue);
        EXPECT_EQ(fighter->stunFrames, hit.stunFramesAfter);
    }
}

TEST_F(Decisions, SecondOfTheSameHitsSendsHimOff)
{
    fighter->reactHitYaw = 1.0_r;
    fighter->reactBackSide = 1;
    BtlAct_QueueReaction(fighter, 35);
    EXPECT_EQ(queue(), (Queue{199}));
    // The queue isn't cleared in between and still holds 208 alone, so a reaction replaces what
    // was queued before.
    BtlAct_QueueReaction(fighter, 36); // counts as the same
    EXPECT_EQ(queue(), (Queue{208}));
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagLaunchHeading));
    // The yaw of the hit is taken over unchanged, which is why the bits are compared and not
    // nearby values.
    EXPECT_EQ(fighter->reactYaw.bits(), (1.0_r).bits());
}

TEST_F(Decisions, TechniquesNeedKiAndRoom)
{
    // Asks as if the technique in this slot had just been chosen, and starts with an empty queue
    // so that a refusal shows as one.
    const auto ask = [this](i32 slot) {
        BtlAct_ClearQueue(fighter);
        hold({kFlagSlotUsed + slot});
        BtlAct_CheckTechniqueInput(fighter);
        return queue();
    };
    // Slots 2 and 4 pay kiCost[0] and kiCost[2], the slot less 2.
    parameters[0].techniques.kiCost[0] = parameters[0].techniques.kiCost[2] = 50000;
    const i32 beam = BtlAct_GetTechniqueAction(fighter, 2), ultimate = BtlAct_GetTechniqueAction(fighter, 4);
    EXPECT_EQ(ask(2), (Queue{beam}));
    EXPECT_EQ(ask(4), Queue{}); // only at max power
    // A close target puts a step back in front of the ultimate, which has a start action of its
    // own before the technique.
    hold({kFlagMaxPower, kFlagTargetClose});
    EXPECT_EQ(ask(4), (Queue{kActionStepBack, kActionUltimateStart, ultimate}));
    BtlChar_ClearFlag(fighter, kFlagTargetClose);
    // One ki short of the cost is enough for a refusal.
    gauge.ki = 49999;
    EXPECT_EQ(ask(2), Queue{});
    // The ki covers the cost again, so it is the cooldown that refuses.
    gauge.ki = 50000;
    fighter->techCooldown = 1;
    EXPECT_EQ(ask(2), Queue{});
}

TEST_F(Decisions, TransformationFillsTheRequest)
{
    std::ranges::fill(BattleSide_Get(0)->usableCharacters, ~u64{0});
    // All fields of form 1 are read with index 1. The costume table has a second index, the
    // costume worn now, which is 3.
    own.transformTarget[1] = 9;
    own.transformCost[1] = 1;
    own.transformMotion[1] = 2;
    own.transformExtra[1] = 300;
    own.transformCostume[1][3] = 2;
    fighter->members[0].costume = 3;
    EXPECT_TRUE(BtlAct_CanTransform(fighter, 1, 1, 1));
    EXPECT_EQ(BtlAct_QueueTransform(fighter, 1), 1);
    // transformMotion is added to kActionTransform, so 2 gives the third of these actions.
    EXPECT_EQ(queue(), (Queue{kActionTransform + 2}));
    EXPECT_EQ(fighter->formRequest.chara, 9);
    EXPECT_EQ(fighter->formRequest.costume, 3);
    EXPECT_EQ(fighter->formRequest.partCostume, 2);
    EXPECT_EQ(fighter->formRequest.extra, 302);
    // With four models costume 3 is the last that exists. With three it is out of range and
    // becomes 0, while partCostume is still looked up by the old costume 3 and stays 2.
    giveModels(3);
    BtlAct_QueueTransform(fighter, 1);
    EXPECT_EQ(fighter->formRequest.costume, 0) << "the model behind the form's last is somebody else's";
    EXPECT_EQ(fighter->formRequest.partCostume, 2);

    fighter->formChangeAllowed = 0;
    // The last argument decides whether formChangeAllowed is respected: with 1 the ban holds, with
    // 0 it is passed over.
    EXPECT_FALSE(BtlAct_CanTransform(fighter, 1, 1, 1));
    EXPECT_TRUE(BtlAct_CanTransform(fighter, 1, 1, 0));
    // 19999 ki don't meet a transformCost of 1. The third argument turns this check on, so with 0
    // the same fighter may transform.
    gauge.ki = 19999;
    EXPECT_FALSE(BtlAct_CanTransform(fighter, 1, 1, 0));
    EXPECT_TRUE(BtlAct_CanTransform(fighter, 1, 0, 0));
}

TEST_F(Decisions, FusionNeedsAPartnerWhoStands)
{
    std::ranges::fill(BattleSide_Get(0)->usableCharacters, ~u64{0});
    own.fusionTarget[0] = 2;
    own.fusionKind[0] = 2;
    own.fusionCost[0] = 1;
    // The partner's character stands in the second place of the list, so the search must go past
    // the first.
    own.fusionPartner[0][1] = 8;
    fighter->memberCount = 2;
    BtlMember &partner = fighter->members[1];
    partner.character = 8;
    partner.present = 1;

    i32 found = -1;
    // The partner is there and is the right character, but without health he can't take part; a
    // single point is enough.
    EXPECT_FALSE(BtlAct_CanFuse(fighter, 0, 1, 1, &found));
    partner.gauge.health = 1;
    EXPECT_TRUE(BtlAct_CanFuse(fighter, 0, 1, 1, &found));
    EXPECT_EQ(found, 1);
    // With -1 for the partner, the call finds him by itself. A fusionKind of 2 gives kActionFusion
    // + 1, the kind less one.
    EXPECT_EQ(BtlAct_QueueFusion(fighter, 0, -1), 1);
    EXPECT_EQ(queue(), (Queue{kActionFusion + 1}));
    EXPECT_EQ(fighter->formRequest.partner, 1);

    // Now the fighter himself, member 0, matches the wanted character too. The search must still
    // name member 1, and find nobody once that one is absent.
    fighter->members[0].character = 8;
    EXPECT_TRUE(BtlAct_CanFuse(fighter, 0, 1, 1, &found));
    EXPECT_EQ(found, 1);
    partner.present = 0;
    EXPECT_FALSE(BtlAct_CanFuse(fighter, 0, 1, 1, &found)) << "not with himself";
    EXPECT_EQ(BtlAct_QueueFusion(fighter, 0, -1), 0);
}

// The story's demands: its motions first, then changes, then poses. Each is heard once.
TEST_F(Decisions, StoryDemands)
{
    hold({kFlagForcedTransform, kFlagForcedDash + 2});
    // Outside the story mode the flags are ignored but not used up, as the same two are answered
    // further down.
    EXPECT_FALSE(BtlAct_CheckStoryForced(fighter));
    gBattleWork.setup.mode = kModeStory;
    hold({kFlagScriptMotion});
    BtlAct_CheckStoryForced(fighter);
    EXPECT_EQ(queue(), (Queue{kActionScriptMotion}));
    // The motion's flag is taken away by hand. The two other demands are dropped by the calls that
    // queue them, for no line here clears them.
    BtlChar_ClearFlag(fighter, kFlagScriptMotion);
    BtlAct_CheckStoryForced(fighter);
    EXPECT_EQ(queue(), (Queue{kActionTransform}));
    BtlAct_CheckStoryForced(fighter);
    // kFlagForcedDash + 2 comes out as kActionWait.
    EXPECT_EQ(queue(), (Queue{kActionWait}));
    EXPECT_FALSE(BtlAct_CheckStoryForced(fighter));
}

TEST_F(Decisions, GettingUpTowardsAnEdgeOfTheScreen)
{
    // The direction is that of the screen, so the side depends on where he faces: left gives 226
    // at yaw 0 and 227 after half a turn. Holding up does nothing until a face button is pressed,
    // and a face button without a direction is the plain kActionGetUp.
    const struct {
        Input input;
        Real yaw;
        Queue queue;
    } cases[] = {
        {{.pressed = kLeft}, 0.0_r, {226}},
        {{.pressed = kLeft}, kPi, {227}},
        {{.held = kUp}, 0.0_r, {}},
        {{.held = kUp, .pressed = kFaceButtons}, 0.0_r, {229}},
        {{.pressed = kFaceButtons}, 0.0_r, {kActionGetUp}},
    };
    for (const auto &wish : cases) {
        BtlAct_ClearQueue(fighter);
        fighter->pose.rotation.y = wish.yaw;
        enter(wish.input);
        BtlAct_CheckRecoveryInput(fighter, 0);
        EXPECT_EQ(queue(), wish.queue);
    }
}

} // namespace
