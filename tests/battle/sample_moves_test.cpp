// The sample's fighters know all that a player's pad can ask for.
#include "actions/ids.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/result.h"
#include "battle/sequence.h"
#include "effects/shots/manager.h"
#include "stages/stage.h"
#include "sys/pads/pad.h"
#include "sys/tasks/task.h"
#include "tests/battle/played_fight.h"
#include "watch/selftests/scene_tools.h"

#include <cmath>
#include <set>

namespace {

constexpr i32 kNeutral = kActionNeutral;
constexpr i32 kGymnast = 10; // vanishes as he dashes, where others strike harder
constexpr u32 kStrike = kPadSquare, kBlast = kPadTriangle, kGuard = kPadCircle, kDash = kPadCross;

// Buttons held for some frames and then released for the wait. The defaults make 2 + 6 = 8 frames.
// With a wait of 0 the next press follows without a gap, so buttons that both share stay down.
struct Press {
    u32 buttons;
    i32 frames = 2, wait = 6;
};
constexpr Press kBlow = {kStrike};

struct Move {
    const char *name;
    float distance;
    std::vector<Press> presses;
    std::vector<i32> actions; // of both fighters, among others
    i32 character = 0;
    bool isAtMaxPower = false;
};

// A move without the last two values is done by character 0 without maximum power. Some pairs
// differ in little but the time a button is held: the blast out of a dash takes 4 frames, the
// charged one 40.
const Move kMoves[] = {
    {"a step in, and back again", 25, {{kDash}, {kGuard}}, {kActionStepIn, kActionStepCounterStance}},
    {"vanishing towards him", 10, {kBlow, kBlow, {kGuard | kPadUp, 4}}, {kActionVanishIn}},
    {"vanishing away", 10, {kBlow, kBlow, {kGuard | kPadDown, 4}}, {kActionVanishBack}},
    {"vanishing to the left", 10, {kBlow, kBlow, {kGuard | kPadLeft, 4}}, {kActionVanishLeft}},
    {"vanishing to the right", 10, {kBlow, kBlow, {kGuard | kPadRight, 4}}, {kActionVanishRight}},
    {"a vanishing dash", 200, {{kGuard | kPadUp, 4}}, {kActionVanishDash}, kGymnast, true},
    {"a throw into the ground",
     40,
     {{kDash, 2, 2}, {kDash, 2, 120}},
     {kActionSlamThrow, kActionSlamThrown, kActionSlammedDown},
     kGymnast},

    {"a finisher upwards", 10, {kBlow, kBlow, {kBlast | kPadUp, 4, 30}}, {kActionRushFinish, kActionLaunched}},
    {"a finisher down, and one more",
     10,
     {kBlow, kBlow, {kBlast | kPadDown, 4, 20}, {kBlast | kPadUp, 4}},
     {kActionRushFinishDown, kActionGroundBounce, kActionAfterFinishDown}},
    {"a finisher ahead, and one more",
     10,
     {kBlow, kBlow, kBlow, kBlow, {kBlast, 4, 25}, {kBlast, 2, 30}},
     {kActionRushFinishPlain + 2, kActionAfterFinishLast}},
    {"a rush that goes on, and a smash after it",
     10,
     {kBlow, kBlow, {kBlast, 4, 14}, {kStrike, 2, 2}, {kStrike, 2, 2}, {kStrike, 80, 30}},
     {kActionRushFinishPlain, kActionSmashLate, kActionFullSmashLate},
     0,
     true},

    {"more than a full smash", 10, {{kStrike, 60, 30}}, {kActionSmashAhead, kActionFullSmashAhead}, 0, true},
    {"the same upwards", 10, {{kStrike | kPadUp, 60, 30}}, {kActionSmash, kActionFullSmash}, 0, true},
    {"the same down", 10, {{kStrike | kPadDown, 60, 30}}, {kActionSmashDown, kActionFullSmashDown}, 0, true},
    {"the same to the left", 10, {{kStrike | kPadLeft, 60, 30}}, {kActionFullSmashLeft}, 0, true},
    {"the same to the right", 10, {{kStrike | kPadRight, 60, 30}}, {kActionFullSmashRight}, 0, true},

    {"a blast out of a dash", 380, {{kDash, 10, 0}, {kDash | kBlast, 4}}, {kActionDashKiBlast}},
    {"a charged one", 380, {{kDash, 10, 0}, {kDash | kBlast, 40}}, {kActionDashChargedKiBlast}},
    {"a blast out of a jump",
     100,
     {{kPadR1, 2, 10}, {kGuard, 2, 3}, {kBlast, 4}},
     {kActionFlightStepUp, kActionDownKiBlast}},
    {"a charged one out of a jump", 100, {{kPadR1, 2, 10}, {kGuard, 2, 3}, {kBlast, 20}}, {kActionDownChargedKiBlast}},
};

class SampleMoves : public PlayedFight {
protected:
    // Begins a new fight with full gauges, so that no move fails for want of ki and nothing is
    // left over from the move before.
    void prepare(i32 character, float distance, bool isAtMaxPower)
    {
        begin({.first = {character}, .second = {kCook}});
        for (i32 actor = 0; actor < 2; actor++) {
            gauge(actor).ki = gauge(actor).maxKi;
            gauge(actor).blast = gauge(actor).maxBlast;
        }
        if (isAtMaxPower) {
            // Holding the button powers him up. Both must be back in neutral before the move
            // starts, or its first press could fall into another action. The wait ends after 300
            // frames at the latest.
            play(130, kPadL2);
            for (i32 i = 0; i < 300 && (fighter(0)->action != kNeutral || fighter(1)->action != kNeutral); i++)
                play(1);
        }
        // Comes after the powering up, so the distance holds whatever the fighters did meanwhile.
        // The frame after it lets the game take the new places in.
        standApart(distance);
        play(1);
    }

    // What the fighters do meanwhile.
    std::set<i32> perform(const std::vector<Press> &presses)
    {
        std::set<i32> actions;
        for (const auto &[buttons, frames, wait] : presses) {
            // A press of {kBlast, 4, 30} runs 34 frames, with the button down in the first 4.
            for (i32 frame = 0; frame < frames + wait; frame++) {
                play(1, frame < frames ? buttons : 0);
                // Looked at after every single frame, so that an action lasting one frame is
                // caught too. The set doesn't tell who did it or in which order.
                actions.insert({fighter(0)->action, fighter(1)->action});
            }
        }
        return actions;
    }

    float between() const
    {
        const Vec4 &first = fighter(0)->pose.position, &second = fighter(1)->pose.position;
        // Measured along the ground: a difference in height doesn't count.
        return std::hypot(float(first.x - second.x), float(first.z - second.z));
    }
};

TEST_F(SampleMoves, AllArePlayable)
{
    for (const Move &move : kMoves) {
        prepare(move.character, move.distance, move.isAtMaxPower);
        const std::set<i32> actions = perform(move.presses);
        // All actions of a move must occur, but others may come between them, and a missing one
        // doesn't keep the remaining moves from being tried.
        for (const i32 action : move.actions)
            EXPECT_TRUE(actions.contains(action)) << move.name << " isn't action " << action;
    }
}

TEST_F(SampleMoves, AQuickSecondTapIsNoSmash)
{
    prepare(0, 10, false);
    // Two frames down, five up and one down again. The second tap is still held when the command
    // is asked for, and it must not pass for the held strike of a smash.
    play(2, kStrike);
    play(5);
    play(1, kStrike);
    EXPECT_FALSE(BtlInput_IsCmdHeld(fighter(0), command(kCmdSmash)));
}

struct Throw {
    i32 character;
    float distance;
    std::vector<Press> presses;
    i32 action;
    bool isOverhead; // the victim flies over the thrower, not away from him
};
const Throw kThrows[] = {{kSailor, 40, {{kDash, 2, 2}, {kDash, 2, 80}}, kActionThrow, false},
                         {kCook, 10, {{kBlast | kPadUp, 4, 80}}, kActionStandingThrow, true}};

TEST_F(SampleMoves, ThrowsHurlTheirVictimsFarAway)
{
    for (const auto &[character, distance, presses, action, isOverhead] : kThrows) {
        prepare(character, distance, false);
        // Kept from before the throw. The victim stands at the greater z, so ending below this
        // value means that he flew over the thrower.
        const float z = float(fighter(0)->pose.position.z);
        EXPECT_TRUE(perform(presses).contains(action)) << character;
        EXPECT_LT(gauge(1).health, gauge(1).maxHealth) << character;
        // The throws start 40 and 10 apart. For the shorter one this shows that the victim was
        // hurled and not just dropped.
        EXPECT_GT(between(), 30) << character;
        EXPECT_EQ(float(fighter(1)->pose.position.z) < z, isOverhead) << character;
    }
}

// Whichever way the two stand there.
TEST_F(SampleMoves, ThrowsNearTheBorderLeadToTheMiddle)
{
    for (const auto &[character, distance, presses, action, isOverhead] : kThrows) {
        // The flag also serves as the index of the fighter at the border. If false, fighter 0
        // stands there and looks inwards. If true, it is his victim, and fighter 0 looks outwards
        // from further in.
        for (const bool looksOut : {false, true}) {
            prepare(character, distance, false);
            const float border = float(BtlStage_GetInnerRadius()) - 60;
            Scene_Place(looksOut, {0.0_r, 0.0_r, Real(border), 1.0_r});
            Scene_Place(!looksOut, {0.0_r, 0.0_r, Real(border - distance), 1.0_r});
            // He was placed while the other still stood elsewhere, so he is put on the same spot
            // again to turn him the right way.
            Scene_Place(looksOut, Scene_Position(looksOut)); // towards the other
            play(1);
            EXPECT_TRUE(perform(presses).contains(action)) << character;
            // The inner of the two started at border - distance, and the victim must end more than
            // 30 further in. With a distance of 40 that is below border - 70.
            EXPECT_LT(float(fighter(1)->pose.position.z), border - distance - 30) << character << looksOut;
        }
    }
}

// What the one loses the other gains, while he holds him.
TEST_F(SampleMoves, ThrowsDrain)
{
    constexpr i32 kHealth = 3000, kPlainThrow = 85;

    prepare(kSailor, 40, false);
    parameters(0).attacks[kPlainThrow].healthDrain = kHealth;
    // A known amount to start from: 10000 and the drain of 3000 must give exactly 13000.
    gauge(0).health = 10000;
    EXPECT_TRUE(perform({{kDash, 2, 2}, {kDash, 2, 80}}).contains(kActionThrow));
    EXPECT_EQ(gauge(0).health, 10000 + kHealth);

    prepare(kCook, 10, false);
    // Starts from nothing, so all the ki he has afterwards was gained meanwhile. The victim's
    // gauge was filled by prepare, so a loss shows as less than the maximum.
    gauge(0).ki = 0;
    EXPECT_TRUE(perform({{kBlast | kPadUp, 4, 80}}).contains(kActionStandingThrow));
    EXPECT_GE(gauge(0).ki, BtlGauge::kKiBar);
    EXPECT_LT(gauge(1).ki, gauge(1).maxKi);
}

TEST_F(SampleMoves, ABeamHitsAsHardFromAfar)
{
    std::set<i32> left;
    for (const float distance : {100.0f, 900.0f}) {
        prepare(kSailor, distance, false);
        EXPECT_TRUE(perform({{kPadL2 | kBlast, 2, 120}}).contains(kActionBeam));
        // Two beams that missed would leave equal health as well, so each has to hit.
        EXPECT_LT(gauge(1).health, gauge(1).maxHealth);
        left.insert(gauge(1).health);
    }
    // A set keeps equal values once, so a single entry means that both distances cost the same
    // health.
    EXPECT_EQ(left.size(), 1u);
}

TEST_F(SampleMoves, DiscsThatNobodyAbsorbsEndLikeOthers)
{
    constexpr i32 kThrowsDiscs = 23, kUltimate = 4, kTimes = 3; // there is room for two

    prepare(kThrowsDiscs, 200, true);
    const EftShotSlot *slot = EftShot_GetSlot(0, kUltimate);
    slot->parameters->flags |= EftShotParam::kNoAbsorb;
    // If the discs of earlier throws kept their places, the third throw would find none free.
    for (i32 time = 0; time < kTimes; time++) {
        // All within one fight, so what a throw uses up is given back before the next.
        gauge(0).ki = gauge(0).maxKi;
        gauge(0).maxPower = BtlGauge::kMaxPower;
        BtlChar_SetHeldFlag(fighter(0), kFlagMaxPower);
        EXPECT_TRUE(perform({{kPadL2 | kBlast | kPadDown, 2, 400}}).contains(kActionUltimateStart)) << time;
        // After the 402 frames of the throw no shot may be left in the group.
        EXPECT_FALSE(slot->group->children->head) << time;
    }
}

TEST_F(SampleMoves, MashingEndsAFlight)
{
    prepare(0, 10, false);
    play(50, kStrike);
    play(26);
    // The victim's button is down in every other frame, as each tap needs a release before it.
    // That makes at most 20 taps in 40 frames.
    for (i32 i = 0; i < 20 && fighter(1)->action != kActionBlowRecover; i++) {
        play(1, {}, kStrike);
        play(1);
    }
    EXPECT_EQ(fighter(1)->action, kActionBlowRecover);
}

// Two stages have one. Beyond its edge, only a blow downwards brings somebody to the ground.
TEST_F(SampleMoves, WhoLeavesTheRingHasLost)
{
    for (const i32 stage : {4, 27}) {
        begin({.stage = stage});
        play(60);
        EXPECT_TRUE(BtlSeq_IsFighting()) << stage;
        // Both are put beyond the edge, 10 apart, at the same height.
        Scene_Place(0, {0.0_r, -14.0_r, 195.0_r, 1.0_r});
        Scene_Place(1, {0.0_r, -14.0_r, 205.0_r, 1.0_r});
        Scene_Place(0, Scene_Position(0)); // towards him
        play(60);
        EXPECT_TRUE(BtlSeq_IsFighting()) << stage << ": he hovers";
        // The blow down sends the victim to the ground, and the loop then gives him up to 300
        // frames to land there.
        play(50, kStrike | kPadDown);
        for (i32 i = 0; i < 300 && BtlSeq_IsFighting(); i++)
            play(1);
        // Compared as a whole, so no other flag may be set beside the victory.
        EXPECT_EQ(BattleResult_GetFlags(), BattleResult::kSide0Won) << stage;
        EXPECT_EQ(BattleResult_GetReason(), BattleResult::kRingOut) << stage;
    }
}

} // namespace
