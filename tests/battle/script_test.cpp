/*
 * Writes small scripts, loads them as if they came from the disc and checks what their commands
 * do. Some run at once through Gsc_RunAction, with two fighters or before there are any. Others
 * are started as a task in a running battle, which is then stepped until the task ends. The scan
 * for events is tested too: it must know what an event will change before that event runs.
 */
#include "battle/script/commands.h"
#include "battle/script/story.h"
#include "battle/script/story_work.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "cameras/demo_camera.h"
#include "sound/stream.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "tests/battle/played_battle.h"
#include "tests/battle/played_fight.h"
#include "tests/battle/two_fighters.h"
#include "tests/disc/script.h"
#include "tests/sys/game_data.h"

namespace {

class StoryScript : public TwoFighters {
protected:
    StoryScript()
    {
        Gsc_InitDefault(gBtlScriptCommands);
        BtlScript_Init();
    }

    // Gives back the handle by which the script is run or scanned.
    u32 load(const ScriptFile &script) { return Gsc_LoadFile(loadSample(script.write())); }
};

TEST_F(StoryScript, DoesWhatACommandSaysOnce)
{
    constexpr i32 kSetStatus = 14;
    gCommonRes = Heap_New<CommonRes>();
    gCommonRes->commonRoster = static_cast<u8 *>(File_LoadSync(4, nullptr)); // items
    ScriptFile script;
    script.action(-1).command(kSetStatus).option('F', {1});
    // Starts at 0, so the one bar expected below tells that the command took effect once: a second
    // time would make it two.
    fighter->members[0].gauge.ki = 0;
    Gsc_RunAction(load(script), -1);
    EXPECT_EQ(fighter->members[0].gauge.ki, BtlGauge::kKiBar);
}

// The one that sets a battle up runs before there is one.
TEST_F(StoryScript, SteersNobodyBeforeTheBattle)
{
    constexpr i32 kSetStatus = 15, kItem = 12;
    constexpr i32 kSteer[] = {5, 1201, 7, 8, 9, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 37, 38, 39, 40, 41, 46};

    gCommonRes = Heap_New<CommonRes>();
    gCommonRes->commonRoster = static_cast<u8 *>(File_LoadSync(4, nullptr));
    ScriptFile script;
    script.action(-1).command(kSetStatus).option('l', {3}).option('h', {-50}).option('H', {5}).option('0', {kItem});
    // Seven zeros each, so that the commands find arguments to read.
    for (const i32 command : kSteer)
        script.command(static_cast<u32>(command), {0, 0, 0, 0, 0, 0, 0});
    const u32 handle = load(script);
    // There are no fighters now, so a command that reached for one would go through a null
    // pointer.
    gBtlChars = nullptr;
    Gsc_RunAction(handle, -1);
    // The setup keeps items one higher than the script names them, so 12 becomes 13, and 0 is left
    // to mean an empty place.
    EXPECT_EQ(BattleSide_GetMember(1, 0)->items.items[0], kItem + 1);
}

TEST_F(StoryScript, KnowsBeforeWhatAnEventChanges)
{
    constexpr i32 kBattle = 8, kOther = 0x8000, kChangeMember = 17, kFuse = 23, kMaxPower = 24;
    ScriptFile script;
    script.action(10000).command(kBattle, {kOther | kChangeMember, 0}).command(kBattle, {kOther | kMaxPower, 0});
    script.action(10030).command(kBattle, {kFuse, 0});
    script.action(10002).start(1201).start(kBattle); // numbers of actions, not of commands
    BtlScript_ScanEvents(load(script));
    // The index is the action's number less 10000, so 10030 fills entry 30. Nothing defines 10001,
    // and entry 1 stays 0.
    EXPECT_EQ(gBtlScript.events[0], kEventExists | kEventSide | kEventChangesMember);
    EXPECT_EQ(gBtlScript.events[30], kEventExists | 2 | kEventChangesForm);
    EXPECT_EQ(gBtlScript.events[1], 0);
    EXPECT_EQ(gBtlScript.events[2], kEventExists);
}

class PlayedScript : public PlayedBattle {
protected:
    // Frames until an action has ended.
    static i32 measure(const ScriptFile &script)
    {
        // A script that never ends gives this number, which the upper limit in the test then
        // catches.
        constexpr i32 kMost = 300;
        const u32 task = Gsc_StartMain(Gsc_LoadFile(loadSample(script.write())));
        i32 frames = 0;
        for (; Gsc_IsTaskAlive(task) && frames < kMost; frames++)
            run(1);
        return frames;
    }
};

TEST_F(PlayedScript, WaitsUntilTheMusicIsSilent)
{
    constexpr i32 kStopMusic = 43;
    // A frame must pass before the music can be expected to play.
    run(1);
    ASSERT_FALSE(Bgm_IsStopped());
    ScriptFile script;
    script.action(-1).command(kStopMusic).option('w');
    const i32 frames = measure(script);
    // The lower limit shows that the script did wait, the upper one that the wait came to an end.
    EXPECT_GT(frames, 3);
    EXPECT_LT(frames, 12);
    EXPECT_FALSE(Bgm_IsStopped()) << "it loops";
}

TEST_F(PlayedFight, ASkippedOpeningLeavesNothingOfItsScene)
{
    EXPECT_LT(begin({.script = 0}), 150);
    // Skipping must end the event, release the camera and take the text away, or they would reach
    // into the fight.
    EXPECT_FALSE(BtlScript_IsEventRunning());
    EXPECT_FALSE(DemoCam_IsFixed());
    EXPECT_FALSE(BtlScript_IsTextShown());
}

} // namespace
