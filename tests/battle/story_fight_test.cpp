// What the events of a story do to a fight, and what they leave of it.
#include "actions/action.h"
#include "actions/ids.h"
#include "battle/control.h"
#include "battle/events.h"
#include "battle/frame.h"
#include "battle/result.h"
#include "battle/script/commands.h"
#include "battle/script/facade.h"
#include "battle/script/story.h"
#include "battle/script/story_work.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "hud/hud.h"
#include "hud/node.h"
#include "sound/stream.h"
#include "sys/screen/fade.h"
#include "tests/battle/played_fight.h"
#include "tests/disc/script.h"
#include "tests/disc/story_commands.h"
#include "tests/sys/game_data.h"

#include <cstring>
#include <functional>

namespace {

// Takes a trigger's place where the event or line is to come without anything having to happen
// first.
constexpr i32 kAtOnce = 0xFFFF;
constexpr i32 kFirst = 10000, kSecond = 10001, kThird = 10002; // events

// Appends to whichever action the script is at and returns the same script, so calls can wrap a
// chain. The inner chain is written first: wait(script.command(A), 1).command(B) gives A, the
// wait, then B.
ScriptFile &wait(ScriptFile &script, float seconds)
{
    return script.command(kWait, {number(seconds)});
}

// The fight begins with this event.
ScriptFile &beginWith(ScriptFile &script)
{
    // Action -1 gets nothing but the trigger for kFirst. The script is left at kFirst, so what the
    // caller chains next belongs to that event.
    script.action(-1).command(kSetTriggers).option('a', {kAtOnce, kFirst});
    return script.action(kFirst);
}

// A test writes a script, hands it to tell(), which puts it in the place of the sample's own and
// restarts the battle, and then lets frames pass with play() or playUntil() while it looks at
// gBtlScript, the fighters and the result.
class StoryFight : public PlayedFight {
protected:
    // In a fight of the sample's story, against two who stand still.
    void tell(const ScriptFile &script)
    {
        // The sample's story has to run first, because the steps below replace the file that it
        // has loaded.
        begin({.script = 0});
        // With human control, the two do nothing but what the pads or the script tell them. The
        // second member, with 100 health, is there for scripts that call him in.
        for (i32 side = 0; side < 2; side++) {
            BattleSide *team = BattleSide_Get(side);
            team->control = BattleSide::kHuman;
            team->pad = side;
            team->memberCount = 2;
            team->members[1].character = kSailor;
            team->members[1].startHealth = 100.0_r;
        }
        u32 *file = &Battle_GetEventWork()->scriptFile;
        // Unloaded while the handle is still known, since the next line overwrites it.
        Gsc_UnloadFile(*file);
        *file = Gsc_LoadFile(loadSample(script.write()));
        // The events must be scanned from the new file before the restart, so that the battle
        // begins with this script's triggers and not with those of the sample.
        BtlScript_ScanEvents(*file);
        Battle_Restart();
        skipToFight();
    }

    // Brings the opponent down with a real blow, so that the fall takes the same way as in a
    // fight. Square is held for 2 of every 8 frames, which makes separate presses, 12 at most
    // within 90 frames. Whether he has fallen is left for the caller to check.
    void knockOut()
    {
        gauge(1).health = 1;
        standApart(8);
        for (i32 i = 0; i < 90 && gauge(1).health > 0; i++)
            play(1, i % 8 < 2 ? kPadSquare : 0);
    }

    // The condition is looked at before each frame, so one that holds already costs no frame, and
    // once more after the loop, so what the last frame or the end of the battle has brought still
    // counts. A small limit makes it a test of promptness: with 2, it has to hold after two frames
    // at the latest.
    bool playUntil(const std::function<bool()> &happens, i32 most = 600)
    {
        for (i32 frame = 0; frame < most && !happens(); frame++)
            if (play(1)) // the battle is over
                break;
        return happens();
    }
};

TEST_F(StoryFight, TheSamplesOpponentIsReadToo)
{
    // Plays the sample's own script instead of one from tell(), as it is the sample's data that is
    // tested here.
    begin({.script = 0});
    ASSERT_TRUE(playUntil([] { return BtlScript_IsTextShown() != 0; }));
    EXPECT_GT(gBtlScript.windows[gBtlScript.window].y, 0) << "nobody has set this window up";
}

// A scene that changes all it can, and puts nothing back before its end.
class RichScene : public StoryFight {
protected:
    // Used for both x and z. The test compares x with it to see whether the scene's placing was
    // carried out.
    static constexpr i32 kPlace = 30;

    // Camera, shake, hiding, aura, motion and text all start in the first second. The placing
    // comes after that second, and the scene ends half a second later. A dodge replaces the event
    // by kSecond, which merely waits, so nothing in the script itself undoes what the scene has
    // done.
    static ScriptFile write()
    {
        ScriptFile script;
        beginWith(script)
            .command(kSetTriggers)
            .option('a', {kEventDodge, kSecond})
            .command(kBeginScene)
            .command(kSetCamera, {number(-85), number(-35), number(-35), 0, 0, 0})
            .command(kMoveCamera)
            .option('l', {number(8), number(-60), number(-20), number(5), 0, 0, 0})
            .command(kShakeCamera, {number(1)})
            .option('l')
            .command(kHide, {0})
            .command(kSwitchAuraOn, {kOpponent})
            .command(kPlayMotion, {kOpponent, 10})
            .option('l', {1})
            .command(kTalk, {0, 0});
        // The placing stands behind a wait on purpose: an interruption within the first second
        // shows whether a command that was still to come is carried out or dropped.
        wait(script, 1).command(kPlaceFighter, {0, number(kPlace), 0, number(kPlace), 0, 0, 0});
        wait(script, 0.5F).command(kEndScene).command(kEndEvent);
        wait(script.action(kSecond), 0.5F);
        return script;
    }

    // Looks at each thing that write() touches, for both fighters, and expects it as in a fight
    // without a scene.
    static void expectPlainFight()
    {
        EXPECT_FALSE(DemoCam_IsFixed() || gBtlScript.move.runs);
        EXPECT_EQ(gBtlScript.shake, 0.0_r);
        EXPECT_FALSE(BtlScript_IsTextShown());
        EXPECT_TRUE(Voice_IsStopped(0));
        EXPECT_EQ(gHud->timerRoot->y, 0);
        for (i32 actor = 0; actor < 2; actor++) {
            EXPECT_EQ(fighter(actor)->action, kActionNeutral);
            // The flags are checked as a range, so this relies on the order of their ids. A flag
            // inserted between the two ends is checked as well.
            for (i32 flag = kFlagScriptMotion; flag <= kFlagChargeBurst; flag++)
                EXPECT_FALSE(BtlChar_TestFlag(fighter(actor), flag)) << flag;
        }
    }
};

TEST_F(RichScene, LeavesNothingBehindHoweverItEnds)
{
    constexpr i32 kSlidesIn = 40, kLineIsGone = 150; // frames
    // The frame is counted from when kFirst is first seen running, and frames is how long things
    // may take to settle after the interruption. START has to carry out the placing that it skips,
    // so isPlaced is true there, while a replacing event drops it.
    const struct {
        const char *name;
        i32 frame;
        std::function<void()> happen;
        i32 frames;
        bool isPlaced;
    } cases[] = {
        {"it goes on", 10, [] {}, kLineIsGone, true},
        {"START at once", 0, [&] { press(kPadStart); }, kSlidesIn, true},
        {"START", 10, [&] { press(kPadStart); }, kSlidesIn, true},
        {"another event", 10, [] { BtlEvent_Raise(0, kEventDodge); }, kSlidesIn, false},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        // Each case loads the script and restarts the battle, so nothing that one case leaves can
        // help or harm the next.
        tell(write());
        ASSERT_TRUE(playUntil([] { return gBtlScript.action == kFirst; }));
        play(each.frame);
        each.happen();
        play(each.frames);
        expectPlainFight();
        // Compared both ways: a fighter who was placed although another event took over fails just
        // as one who was not placed after START.
        EXPECT_EQ(fighter(0)->pose.position.x == Real(kPlace), each.isPlaced);
    }
}

TEST_F(StoryFight, WhatAReplacedEventHasDarkenedBrightens)
{
    ScriptFile script;
    // The fade takes 0.1 seconds and the wait 0.5, so the picture is fully dark by the time
    // kSecond is armed.
    wait(beginWith(script).command(kFadeOut, {number(0.1F)}), 0.5F)
        .command(kSetTriggers)
        .option('a', {kAtOnce, kSecond});
    // Keeps kFirst unfinished, so that kSecond replaces it instead of following it.
    wait(script, 1);
    wait(script.action(kSecond), 1);
    tell(script);
    ASSERT_TRUE(playUntil([] { return gBtlScript.action == kSecond; }));
    // In the frame of the change, the layer still has the full value of the dark colour. This
    // proves that there was something to brighten, without which the check after 20 frames would
    // mean little.
    EXPECT_EQ(gFade[0].color.w, gFadeColors[1].w);
    play(20);
    EXPECT_EQ(gFade[0].state, 0);
}

// The one who falls while an event talks has fallen for the triggers that it arms, too; once, not again and again.
TEST_F(StoryFight, AFallDuringAnEventIsAnswered)
{
    // In the second case only the flag is set and no event is raised, so the script has to notice
    // the state itself when it arms the trigger.
    const struct {
        const char *name;
        i32 trigger;
        std::function<void()> fall;
    } cases[] = {
        {"knocked out", kEventKnockedOutOther, [&] { knockOut(); }},
        {"out of the ring", kOpponent | kEventRingOut, [] { BtlChar_SetHeldFlag(fighter(1), kFlagRingOut); }},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        ScriptFile script;
        // The trigger is armed 4 seconds into the event, long after the fall, so no trigger is
        // there yet when he falls.
        wait(beginWith(script), 4).command(kSetTriggers).option('a', {each.trigger, kSecond});
        // kSecond listens for the same trigger as kFirst did. Were the one fall answered again,
        // kThird would start and set a result.
        script.action(kSecond).command(kSetTriggers).option('a', {each.trigger, kThird});
        script.action(kThird).command(kSetResult, {1});
        tell(script);
        play(5);
        each.fall();
        // The fall alone must not cut the event short: its wait goes on until the trigger is
        // armed.
        EXPECT_EQ(gBtlScript.action, kFirst);
        EXPECT_TRUE(playUntil([] { return gBtlScript.action == kSecond; }));
        play(120);
        EXPECT_EQ(gBtlScript.action, kSecond);
        // At most one and not exactly one, because the same check serves for the ring-out too.
        EXPECT_LE(BattleResult_GetPtr()->knockOuts, 1);
    }
}

// As it would have been answered without the event: by the trigger that comes last.
TEST_F(StoryFight, AFallOfBothDuringAnEventIsOneDefeat)
{
    ScriptFile script;
    // Both triggers match as soon as they are armed. The one for the player's own fall comes last,
    // so kThird has to win and give result 0, not kSecond with result 1.
    wait(beginWith(script), 1)
        .command(kSetTriggers)
        .option('a', {kEventKnockedOutOther, kSecond})
        .option('a', {kEventKnockedOut, kThird});
    script.action(kSecond).command(kSetResult, {1});
    script.action(kThird).command(kSetResult, {0});
    tell(script);
    play(5);
    // Both are emptied between the same two frames, so neither falls before the other.
    gauge(0).health = gauge(1).health = 0;
    EXPECT_TRUE(playUntil([] { return BattleResult_HasWinner() != 0; }));
    EXPECT_EQ(gBtlScript.action, kThird);
}

TEST_F(StoryFight, AFallIsAnsweredByTheNextMember)
{
    constexpr i32 kCallsSecond = 17;
    ScriptFile script;
    // The first fall comes before this trigger exists. Half a second after arming it, the same
    // event calls the next member, and that has to count as the answer to the fall.
    wait(beginWith(script), 4).command(kSetTriggers).option('a', {kEventKnockedOutOther, kSecond});
    wait(script, 0.5F).command(kBattle, {kOpponent | kCallsSecond, 0});
    script.action(kSecond).command(kSetResult, {1});
    tell(script);
    knockOut();
    // Health above 0 again shows that the next member has come.
    EXPECT_TRUE(playUntil([] { return gauge(1).health > 0; }));
    play(60);
    EXPECT_FALSE(BattleResult_HasWinner());
    // A new fall, this time with the trigger armed: it must not have been used up by the first
    // one.
    knockOut();
    EXPECT_TRUE(playUntil([] { return BattleResult_HasWinner() != 0; }));
}

TEST_F(StoryFight, AFallOfTheLastOneIsAnsweredByTheNextEvent)
{
    constexpr i32 kCallsSecond = 17;
    ScriptFile script;
    beginWith(script).command(kSetTriggers).option('a', {kEventKnockedOutOther, kSecond});
    script.action(kSecond).command(kBattle, {kOpponent | kCallsSecond, 0});
    // Armed after the call for a member. As that call cannot be met, the fall that led here is
    // still open, and this trigger has to answer it.
    script.command(kSetTriggers).option('a', {kEventKnockedOutOther, kThird});
    script.action(kThird).command(kSetResult, {1});
    tell(script);
    play(5);
    // Leaves the opponent's side without anybody to come in after the next fall.
    fighter(1)->members[1].gauge.health = 0;
    knockOut();
    EXPECT_TRUE(playUntil([] { return gBtlScript.action == kThird; }));
}

// Whether the opponent's technique begins when the next member is asked for or just after it.
TEST_F(StoryFight, ARingOutIsAnsweredOnceThoughATechniqueBegins)
{
    constexpr i32 kCallsSecond = 17, kTechnique = 2;
    // These counts lie on both sides of the moment when the technique begins. If the timing of its
    // start changes, they have to be adjusted, or both passes test the same side.
    for (const i32 frames : {8, 9}) {
        SCOPED_TRACE(frames);
        ScriptFile script;
        beginWith(script).command(kSetTriggers).option('a', {kOpponent | kEventRingOut, kSecond});
        script.action(kSecond).command(kBattle, {kOpponent | kCallsSecond, 0});
        // Waits for the very trigger that has started kSecond, so a ring-out that counts twice
        // would show as kThird.
        script.command(kSetTriggers).option('a', {kOpponent | kEventRingOut, kThird}).action(kThird);
        tell(script);
        play(5);
        standApart(40);
        BtlCtrl_UseTechnique(0, kTechnique);
        play(frames);
        BtlChar_SetHeldFlag(fighter(1), kFlagRingOut);
        BtlEvent_Raise(1, kEventRingOut); // in the same frame, as he would
        EXPECT_TRUE(playUntil([] { return fighter(1)->activeMember == 1; }));
        EXPECT_EQ(gBtlScript.action, kSecond);
    }
}

TEST_F(StoryFight, WhoIsCaughtOutsideTheRingMakesWayAfterwards)
{
    constexpr i32 kCallsSecond = 17, kCatches = 3;
    ScriptFile script;
    beginWith(script).command(kSetTriggers).option('a', {kOpponent | kEventRingOut, kSecond});
    // The 2 seconds before the call leave time for the technique below to catch him while he is
    // already out of the ring.
    wait(script.action(kSecond), 2).command(kBattle, {kOpponent | kCallsSecond, 0});
    script.command(kSetTriggers).option('a', {kEventKnockedOutOther, kThird}).action(kThird);
    tell(script);
    play(5);
    standApart(40);
    // He is out because he left the ring, not for want of health, so the technique meets somebody
    // with plenty left.
    gauge(1).health = 5000;
    BtlChar_SetHeldFlag(fighter(1), kFlagRingOut);
    play(12);
    BtlCtrl_UseTechnique(0, kCatches);
    EXPECT_TRUE(playUntil([] { return fighter(1)->action == kActionRushSequenceVictim + 1; }));
    EXPECT_TRUE(playUntil([] { return fighter(1)->action == kActionSwitchLeave; }));
    EXPECT_EQ(fighter(0)->action, kActionNeutral);
    // His gauge is emptied when he leaves, although it was set to 5000 above. That must not pass
    // for a knock-out, which kThird is waiting for.
    EXPECT_EQ(fighter(1)->members[0].gauge.health, 0);
    EXPECT_TRUE(playUntil([] { return fighter(1)->activeMember == 1; }));
    EXPECT_EQ(gBtlScript.action, kSecond) << "one fall has counted twice";
}

TEST_F(StoryFight, ASceneBeginsAsSoonAsTheNextStageIsThere)
{
    constexpr i32 kChangesStage = 3;
    const auto isSwapped = [] { return (gBattleWork.flags & BattleWork::kSwapsStage) != 0; };
    ScriptFile script;
    wait(beginWith(script).command(kBattle, {kChangesStage, 0}), 3).command(kBeginScene);
    wait(script, 1);
    tell(script);
    ASSERT_TRUE(playUntil(isSwapped));
    // Stops at whichever comes first. If the scene began during the swap, isSwapped() would still
    // be true and the next check would fail.
    ASSERT_TRUE(playUntil([&] { return !isSwapped() || gBtlScript.isInScene; }));
    EXPECT_FALSE(isSwapped());
    // Two frames are enough only if the event's 3 seconds have run on during the swap instead of
    // starting after it.
    EXPECT_TRUE(playUntil([] { return gBtlScript.isInScene != 0; }, 2));
}

TEST_F(StoryFight, WhoIsToBeHitWaitsUntilTheOtherHasGotUp)
{
    constexpr i32 kTechnique = 2;
    // An empty action -1 arms no trigger, so no event gets in the way of the forced technique.
    tell(ScriptFile().action(-1));
    BtlChar_SetFlag(fighter(1), kFlagStartLying);
    play(5);
    BtlFacade_ForceTechnique(1, kTechnique);
    play(1);
    // Fighter 0 is held in kActionWait while the other gets up. Once he is let go, the technique
    // must have begun already, which the next line checks.
    EXPECT_TRUE(playUntil([] { return fighter(0)->action != kActionWait; }));
    EXPECT_TRUE(BtlAct_IsTechniqueId(fighter(1)->action));
}

TEST_F(StoryFight, PlaysEachMotionThatItWaitsFor)
{
    constexpr i32 kNext = 25;
    ScriptFile script;
    // The second motion can show only after the wait for the first has ended, and its own wait has
    // to keep kStopMotions from coming at once.
    beginWith(script).command(kPlayMotion, {0, 10}).option('w').command(kPlayMotion, {0, kNext}).option('w');
    script.command(kStopMotions);
    tell(script);
    EXPECT_TRUE(playUntil([] { return fighter(0)->animation == kNext; }));
}

TEST_F(StoryFight, ItsVictoryLetsLinesEnd)
{
    ScriptFile script;
    beginWith(script).command(kSetTriggers).option('v', {kAtOnce, 0}).option('v', {kAtOnce, 1});
    script.command(kSetResult, {1});
    tell(script);
    EXPECT_TRUE(playUntil([] { return gBtlScript.line == 1; }));
}

TEST_F(StoryFight, ItsVictoryGoesOnAfterAChange)
{
    constexpr i32 kCallsSecond = 17;
    ScriptFile script;
    // The result is set before kSecond is armed and the next member called, so the victory is
    // already due when the change of members begins.
    beginWith(script).command(kBeginScene).command(kEndScene).command(kEndEvent).command(kSetResult, {1});
    script.command(kSetTriggers).option('a', {kAtOnce, kSecond}).command(kBattle, {kCallsSecond, 0});
    wait(script.action(kSecond), 1);
    tell(script);
    EXPECT_TRUE(playUntil([] { return gBtlScript.action == kSecond; }));
}

TEST_F(StoryFight, ItsVictoryEndsWithTheScript)
{
    ScriptFile script;
    beginWith(script).command(kBeginScene).command(kEndScene).command(kEndEvent).command(kSetResult, {1});
    // The talk is the script's last command and comes half a second after the result, so the
    // victory has to wait for a text that is not there yet.
    wait(script, 0.5F).command(kTalk, {0, 0});
    tell(script);
    ASSERT_TRUE(playUntil([] { return BtlSeq_GetState() == BtlSeqWork::kWinTalk; }));
    ASSERT_TRUE(playUntil([] { return BtlScript_IsTextShown() != 0; }, 20));
    EXPECT_TRUE(playUntil([] { return !BtlScript_IsTextShown(); }));
    EXPECT_TRUE(Voice_IsStopped(0));
    // With the text gone and the voice stopped nothing is left to wait for, hence the limit of two
    // frames.
    EXPECT_TRUE(playUntil([] { return BtlSeq_GetState() == BtlSeqWork::kOver; }, 2));
}

TEST_F(StoryFight, ItsVictoryIsOverWhenItIsSkipped)
{
    ScriptFile script;
    beginWith(script).command(kSetResult, {1}).command(kBeginScene);
    script.command(kFadeOut, {0}).command(kFadeOut, {0}).option('W');
    wait(script, 0.2F).command(kTalk, {0, 0}).option('w').command(kBattle, {2, 0});
    tell(script);
    ASSERT_TRUE(playUntil([] { return BtlSeq_GetState() == BtlSeqWork::kWinTalk; }));
    play(3);
    // The value at the moment of the skip is the floor for all that follows.
    Real darkness = gFade[0].color.w;
    press(kPadStart);
    EXPECT_EQ(BtlSeq_GetState(), BtlSeqWork::kOver);
    // Runs until play() reports the end of the battle, because neither a text nor a brighter
    // picture may flash up in the last frames either.
    for (bool isOver = false; !isOver;) {
        isOver = play(1);
        EXPECT_FALSE(BtlScript_IsTextShown());
        EXPECT_GE(gFade[0].color.w, darkness);
        // Each frame sets the floor for the next: 0.5 followed by 0.7 passes, but 0.7 followed by
        // 0.6 fails.
        darkness = gFade[0].color.w;
    }
    EXPECT_EQ(gFade[1].state, 0);
}

TEST_F(StoryFight, KeepsItsRule)
{
    ScriptFile script;
    beginWith(script).command(kSetRule, {2, 0, 0, 4, 0});
    tell(script);
    // A copy, not a pointer, taken before the event has had its frames. Otherwise the setup would
    // be compared with itself.
    const BattleSetup setup = *Battle_GetSetup();
    play(5);
    // Compares the whole struct, so a field that is added later is covered too.
    EXPECT_EQ(std::memcmp(Battle_GetSetup(), &setup, sizeof setup), 0);
    Battle_Restart();
    skipToFight();
}

// Each of these could stop a story for good, or change how it begins the next time.
TEST_F(StoryFight, GoesOnWhateverCrossesItsEvents)
{
    constexpr i32 kHelper = 20, kCallsSecond = 17, kItem = 3;
    const auto areBothFree = [] {
        return fighter(0)->action == kActionNeutral && fighter(1)->action == kActionNeutral;
    };
    // The write function continues kFirst, happen does what crosses it and may play frames itself,
    // and goesOn has to come true within playUntil()'s 600 frames. Where happen is empty, the
    // script alone brings the trouble about.
    const struct {
        const char *name;
        std::function<void(ScriptFile &)> write;
        std::function<void()> happen;
        std::function<bool()> goesOn;
    } cases[] = {
        {"an event replaces one that waits for an action",
         [](ScriptFile &script) {
             // The event waits for the helper when the dodge replaces it. Afterwards no task may
             // be left over, neither the one that waited nor the helper.
             script.command(kSetTriggers).option('a', {kEventDodge, kSecond}).startAndWait(kHelper);
             wait(script.action(kHelper), 1).command(kPlayMotion, {0, 10}).option('l');
             wait(script.action(kSecond), 2);
         },
         [&] {
             ASSERT_TRUE(playUntil([] { return gBtlScript.action == kFirst; }));
             BtlEvent_Raise(0, kEventDodge);
         },
         [&] { return !Gsc_GetTaskCount() && areBothFree(); }},
        {"both fall at once, and others come",
         [](ScriptFile &script) {
             // One event takes all health from both and calls the next member on both sides, so
             // each change has to get through although the other side is changing too.
             script.command(kSetStatus0).option('h', {0}).command(kSetStatus1).option('h', {0});
             script.command(kBattle, {kCallsSecond, 0}).command(kBattle, {kOpponent | kCallsSecond, 0});
         },
         [] {}, [&] { return fighter(0)->activeMember == 1 && fighter(1)->activeMember == 1 && areBothFree(); }},
        {"START skips where he was to stand while the next member flies in",
         [](ScriptFile &script) {
             script.command(kSetStatus1).option('h', {0}).command(kBattle, {kOpponent | kCallsSecond, 0});
             // Given while the next member is still on his way. START then skips the wait of 5
             // seconds, and both must still end up free to act.
             script.command(kPlaceFighter, {kOpponent, 0, number(-20), 0, 0, 0, 0});
             wait(script, 5).command(kStopMotions);
         },
         [&] {
             ASSERT_TRUE(playUntil([] { return fighter(1)->action == kActionKoSwitchFlyIn; }));
             press(kPadStart);
         },
         [&] { return fighter(1)->activeMember == 1 && areBothFree(); }},
        {"he leaves the ring while a scene waits for his button",
         [](ScriptFile &script) {
             script.command(kSetTriggers).option('a', {kEventDodge, kSecond}).option('a', {kEventRingOut, kThird});
             script.action(kSecond).command(kBeginScene).command(kEndScene).command(kEndEvent);
             script.action(kThird).command(kSetResult, {2});
         },
         [&] {
             // Five frames for kFirst to arm its triggers, and five more below for the scene to
             // begin before he is out.
             play(5);
             BtlEvent_Raise(0, kEventDodge);
             play(5);
             BtlChar_SetHeldFlag(fighter(0), kFlagRingOut);
         },
         [] { return BattleResult_HasWinner() != 0; }},
        {"the victory comes before what triggers wait for",
         [](ScriptFile &script) {
             // Nobody dodges in this case, so the trigger is still armed when the result is set,
             // and it must not hold up the end.
             script.command(kSetTriggers).option('a', {kEventDodge, kSecond}).command(kBeginScene).command(kEndScene);
             script.command(kSetResult, {1}).action(kSecond);
         },
         [] {}, [] { return BtlSeq_GetState() == BtlSeqWork::kOver; }},
        {"another action stops the motion that it waits for",
         [](ScriptFile &script) {
             // The helper runs beside the event and stops the motions after 0.1 seconds, while the
             // event still waits for its own. That wait has to end all the same.
             script.start(kHelper).command(kPlayMotion, {0, 10}).option('w');
             script.action(kHelper).command(kWait, {number(0.1F)}).command(kStopMotions);
         },
         [&] { ASSERT_TRUE(playUntil([] { return gBtlScript.action == kFirst; })); },
         [] { return !Gsc_GetTaskCount(); }},
        {"the winner still plays a motion",
         [](ScriptFile &script) {
             script.command(kPlayMotion, {0, 10}).option('l', {1}).command(kSetResult, {1});
         },
         [] {}, [] { return BtlSeq_GetState() == BtlSeqWork::kOver; }},
        {"the opponent has got an item, and the fight begins again",
         [](ScriptFile &script) { script.command(kSetStatus1).option('0', {kItem}); },
         [&] {
             // The slot holds the command's number plus one, so item 3 is kept as 4, and 0 stands
             // for an empty slot, which is what the restart has to leave.
             ASSERT_TRUE(playUntil([] { return BattleSide_GetMember(1, 0)->items.items[0] == kItem + 1; }));
             Battle_Restart();
         },
         [] { return BattleSide_GetMember(1, 0)->items.items[0] == 0; }},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        ScriptFile script;
        each.write(beginWith(script));
        tell(script);
        each.happen();
        EXPECT_TRUE(playUntil(each.goesOn));
    }
}

TEST_F(StoryFight, GoesOnWithoutTextsAndLips)
{
    // A story for which the sample has neither texts nor lips, so both loads below come back with
    // nothing.
    constexpr i32 kUnwritten = 100;
    ScriptFile script;
    script.action(-1).command(kSetStory, {kUnwritten}).command(kLoadTexts).command(kLoadLips);
    // The talk has nothing to show, but its wait still has to end, or kSetResult would not be
    // reached.
    script.command(kTalk, {0, 0}).option('w').command(kSetResult, {1});
    tell(script);
    EXPECT_TRUE(playUntil([] { return BattleResult_HasWinner() != 0; }));
}

} // namespace
