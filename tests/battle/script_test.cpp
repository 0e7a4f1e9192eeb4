#include "battle/script/commands.h"
#include "battle/script/story.h"
#include "battle/script/story_work.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/heap.h"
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

    u32 load(const ScriptFile &script) { return Gsc_LoadFile(loadSample(script.write())); }
};

TEST_F(StoryScript, DoesWhatACommandSaysOnce)
{
    constexpr i32 kSetStatus = 14;
    gCommonRes = Heap_New<CommonRes>();
    gCommonRes->commonRoster = static_cast<u8 *>(File_LoadSync(4, nullptr)); // items
    ScriptFile script;
    script.action(-1).command(kSetStatus).option('F', {1});
    fighter->members[0].gauge.ki = 0;
    Gsc_RunAction(load(script), -1);
    EXPECT_EQ(fighter->members[0].gauge.ki, BtlGauge::kKiBar);
}

TEST_F(StoryScript, KnowsBeforeWhatAnEventChanges)
{
    constexpr i32 kBattle = 8, kOther = 0x8000, kChangeMember = 17, kFuse = 23, kMaxPower = 24;
    ScriptFile script;
    script.action(10000).command(kBattle, {kOther | kChangeMember, 0}).command(kBattle, {kOther | kMaxPower, 0});
    script.action(10030).command(kBattle, {kFuse, 0});
    BtlScript_ScanEvents(load(script));
    EXPECT_EQ(gBtlScript.events[0], kEventExists | kEventSide | kEventChangesMember);
    EXPECT_EQ(gBtlScript.events[30], kEventExists | 2 | kEventChangesForm);
    EXPECT_EQ(gBtlScript.events[1], 0);
}

} // namespace
