// Fighters who become somebody else in the middle of a battle, whatever comes between.
#include "actions/action.h"
#include "actions/body_change.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/super/records.h"
#include "actions/utilities.h"
#include "ai/manager.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/partner.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/work.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "sound/sound.h"
#include "sys/tasks/job.h"
#include "tests/battle/played_battle.h"
#include "tests/battle/played_fight.h"
#include "watch/selftests/scene_tools.h"

#include <functional>

namespace {

// The four fighters stand still.
class Changes : public PlayedBattle {
protected:
    Changes() : PlayedBattle(kModeDemo, "4")
    {
        constexpr i32 kFightBegins = 100;
        run(kFightBegins);
        // Without the computer's decisions, a fighter does just what a test requests.
        for (i32 actor = 0; actor < 4; actor++)
            BtlChar_SetAiDriven(fighter(actor), 0);
        run(30);
    }

    static void giveSacrifice(i32 actor)
    {
        // The flag is written into the loaded files themselves, so it marks the technique for as
        // long as they stay loaded.
        const BtlSuperBlock *techniques = BtlChar_GetObj(fighter(actor))->files.techniques;
        const_cast<BtlSuperBlock *>(techniques)->flags[0] |= BtlSuperBlock::kSacrifice;
    }
};

// The first two fighters load their new files over the old ones, the others beside them.
TEST_F(Changes, WhoIsInterruptedKeepsHisFormAndNobodyWaitsForHim)
{
    for (const i32 actor : {0, 2}) {
        giveSacrifice(actor);
        // The beam is broken off after 1 to 11 frames, so the interruption meets different stages
        // of the loading.
        for (i32 frames = 1; frames < 12; frames++) {
            SCOPED_TRACE(frames);
            BtlAct_Request(fighter(actor), kActionBeam);
            run(frames);
            BtlAct_Request(fighter(actor), kActionNeutral);
            run(10);
            // An abandoned change must leave nothing behind: time runs, the form is the old one
            // and no loading is marked as under way.
            EXPECT_FALSE(BtlChars_IsTimeStopped());
            EXPECT_FALSE(BattleSide_IsFormChanged(actor));
            EXPECT_EQ(gBattleWork.flags & (BattleWork::kLoadsFighter | BattleWork::kLoadsObject), 0u);
        }
    }
}

TEST_F(Changes, BodiesAreExchangedThoughBothAreBusy)
{
    constexpr i32 kMost = 100;

    KlxBodyChange_Queue(0, 1);
    // One frame lets the queued exchange begin before both are thrown into other actions.
    run(1);
    BtlAct_Request(fighter(0), kActionTumble);
    BtlAct_Request(fighter(1), kActionFall);
    // The limit makes an exchange that hangs fail the test instead of running for ever.
    for (i32 i = 0; i < kMost && KlxBodyChange_Active(0); i++)
        run(1);
    EXPECT_FALSE(KlxBodyChange_Active(0));
    EXPECT_EQ(fighter(0)->members[0].character, kCook);
    EXPECT_EQ(fighter(1)->members[0].character, kSailor);
    EXPECT_FALSE(BtlChars_IsTimeStopped());
}

class ExchangedBodies : public PlayedFight {
protected:
    static float heightOfBody(i32 actor)
    {
        Vec4 place;
        BtlCharApi_GetNodePos(fighter(actor)->objectId, kNodeBody, &place);
        // Measured from the fighter's own place, so it doesn't matter where he stands.
        return float(fighter(actor)->pose.position.y - place.y);
    }
};

// Their motions come along, which were made for them.
TEST_F(ExchangedBodies, StandAsHighAsBefore)
{
    constexpr i32 kCabinBoy = 147, kShipwright = 61, kMost = 200;
    constexpr float kBreath = 0.5f;

    begin({.first = {kCabinBoy}, .second = {kShipwright}});
    const float small = heightOfBody(0), large = heightOfBody(1);
    KlxBodyChange_Queue(0, 1);
    play(kMost);
    ASSERT_EQ(fighter(0)->members[0].character, kShipwright);
    // Crosswise: fighter 0 now has the shipwright's body and must stand as high as fighter 1 did
    // before.
    EXPECT_NEAR(heightOfBody(0), large, kBreath);
    EXPECT_NEAR(heightOfBody(1), small, kBreath);
}

class TwoChanges : public PlayedBattle {};

TEST_F(TwoChanges, ThatBeginTogetherComeOneAfterTheOther)
{
    constexpr i32 kFightBegins = 150, kKinds = 5, kMost = 1200;

    run(kFightBegins);
    for (i32 actor = 0; actor < 2; actor++)
        BtlChar_SetAiDriven(fighter(actor), 0);
    // The kinds of change have actions in a row, from kActionTransform to kActionTransform + 4.
    const auto changes = [](i32 actor) {
        const i32 action = fighter(actor)->action;
        return action >= kActionTransform && action < kActionTransform + kKinds;
    };
    // Counts through the 25 pairs of kinds: pair 7 gives fighter 0 kind 7 % 5 = 2 and fighter 1
    // kind 7 / 5 = 1.
    for (i32 pair = 0; pair < kKinds * kKinds; pair++) {
        SCOPED_TRACE(pair);
        for (i32 actor = 0; actor < 2; actor++) {
            BtlAct_Request(fighter(actor), kActionTransform + (actor ? pair / kKinds : pair % kKinds));
            fighter(actor)->formRequest.chara = actor ? kCook : kSailor;
        }
        run(2);
        // Neither request may be dropped because the other fighter changes too.
        EXPECT_TRUE(changes(0));
        EXPECT_TRUE(changes(1));
        for (i32 i = 0; i < kMost && (changes(0) || changes(1)); i++)
            run(1);
        EXPECT_FALSE(changes(0));
        EXPECT_FALSE(changes(1));
        // Stopped time would spoil the rounds that follow, so the test ends here.
        ASSERT_FALSE(BtlChars_IsTimeStopped());
        run(30);
    }
}

class VoicelessChanges : public PlayedBattle {
protected:
    // Drives one change by hand: request, update and poll queue the loading, then each step is one
    // run of the jobs until none is left. Marking the change done and updating once more finishes
    // it, so that the next call starts afresh.
    static i32 countSteps(i32 voice)
    {
        BtlChange_RequestChara(0, kCook, 0, 0, kCook, kCook, voice);
        BtlChange_Update();
        BtlLoad_PollCharaRequest();
        i32 steps = 0;
        for (; Job_GetCount(); steps++) {
            Job_Run();
            BtlChange_SetReady(0);
        }
        BtlChange_SetDone(0);
        BtlChange_Update();
        return steps;
    }
};

// The other online may have all voices.
TEST_F(VoicelessChanges, TakeTheSameSteps)
{
    constexpr i32 kNobody = 200;

    const SndBank &voices = gSndMgr->banks[4];
    const i32 steps = countSteps(kCook);
    // Guards the comparison: two changes that load nothing would take equally many steps.
    EXPECT_GT(steps, 4);
    EXPECT_GT(voices.bodySize, 0);
    // Two games online must stay in step, so a voice that can't be found may cost neither more nor
    // fewer steps than one that can.
    EXPECT_EQ(countSteps(kNobody), steps);
    // The bank was emptied, not left with the voice of the change before.
    EXPECT_EQ(voices.bodySize, 0);
    EXPECT_EQ(countSteps(kCook), steps);
    EXPECT_GT(voices.bodySize, 0);
}

class StageChanges : public PlayedFight {};

TEST_F(StageChanges, LetEverybodyChangeOnAndFightWhereTheNewStageBegins)
{
    constexpr i32 kBaker = 114, kFused = 73, kRing = 4, kForATime = 2;

    // begin starts a change, and the stage is changed the given number of frames after action is
    // reached.
    const struct {
        const char *name;
        std::function<void()> begin;
        i32 action, frames; // until the stage changes
        i32 character;      // who he is at the end
    } cases[] = {
        {"his form",
         [] {
             BtlAct_Request(fighter(0), kActionTransform);
             fighter(0)->formRequest.chara = kSailor;
         },
         kActionTransform, 50, kSailor},
        {"with an ally",
         [] {
             BtlAct_QueueFusion(fighter(0), kForATime, -1);
             BtlDecide_Follow(fighter(0));
         },
         kActionFusion, 0, kFused},
        {"with the other member",
         [] {
             BtlAct_PrepareSwitch(fighter(0));
             BtlAct_Request(fighter(0), kActionSwitchLeave);
         },
         kActionSwitchLeave, 0, kBaker},
        {"with the next one", [] { gauge(0).health = 0; }, kActionKoSwitchLoad, 0, kBaker},
        {"with the next one, who comes", [] { gauge(0).health = 0; }, kActionKoSwitchEnter, 0, kBaker},
    };
    for (const auto &change : cases) {
        SCOPED_TRACE(change.name);
        begin({.first = {kCook, kBaker}});
        gauge(0).blast = gauge(0).maxBlast;
        Scene_Place(0, {250.0_r, 0.0_r, 200.0_r, 1.0_r}); // on the new stage, outside the ring
        change.begin();
        ASSERT_GE(playUntil(change.action), 0);
        play(change.frames);
        ASSERT_TRUE(BtlLoad_RequestStageChange(kRing));
        EXPECT_GE(playUntil(kActionNeutral), 0);
        EXPECT_EQ(BtlMember_GetChara(fighter(0)), change.character);
        // He was put at 250, 0, 200 before, so finding him at the start place shows that the new
        // stage moved him.
        EXPECT_EQ(Scene_Position(0).x, Scene_StartPlace(0).x);
        EXPECT_EQ(Scene_Position(0).y, Scene_StartPlace(0).y);
        EXPECT_EQ(Scene_Position(0).z, Scene_StartPlace(0).z);
    }
}

class PlayedFusion : public PlayedFight {};

// The baker has fewer costumes than this.
TEST_F(PlayedFusion, ShowsThePartnerWhateverTheMemberWears)
{
    constexpr i32 kBaker = 114, kSlot = 0, kMember = 1, kMost = 300;

    begin({.first = {kCook, kBaker}});
    fighter(0)->members[kMember].costume = 2;
    BtlAct_QueueFusion(fighter(0), kSlot, kMember);
    // The fusion was just queued; following the decision sets it going.
    BtlDecide_Follow(fighter(0));
    for (i32 i = 0; i < kMost && !BtlPartner_GetObj(fighter(0)); i++)
        play(1);
    // Must end the test, as the next line reads through the pointer.
    ASSERT_TRUE(BtlPartner_GetObj(fighter(0)));
    EXPECT_EQ(BtlPartner_GetObj(fighter(0))->character, kBaker);
}

class Practice : public PlayedBattle {
protected:
    Practice() : PlayedBattle(kModeTraining) {}
};

// The pause menu's choice is his, not his form's.
TEST_F(Practice, TheOpponentFightsOnInHisNewForm)
{
    constexpr i32 kFightBegins = 150, kChosenLevel = 13, kMost = 1200;

    run(kFightBegins);
    BtlAiMgr_SetLevel(1, kChosenLevel);
    // Otherwise the computer could replace the requested change with an action of its own.
    BtlChar_SetAiDriven(fighter(1), 0);
    BtlAct_Request(fighter(1), kActionTransform);
    fighter(1)->formRequest.chara = kSailor;
    run(2);
    ASSERT_EQ(fighter(1)->action, kActionTransform);
    for (i32 i = 0; i < kMost && fighter(1)->action == kActionTransform; i++)
        run(1);
    EXPECT_EQ(fighter(1)->members[0].character, kSailor);
    EXPECT_EQ(BtlAiMgr_GetLevel(1), kChosenLevel);

    // The restart undoes the form but must keep the chosen level: cook again, still 13.
    Battle_Restart();
    run(kFightBegins);
    EXPECT_EQ(fighter(1)->members[0].character, kCook);
    EXPECT_EQ(BtlAiMgr_GetLevel(1), kChosenLevel);
}

} // namespace
