// Plays the tag-team draft of rooms on this machine.
#include "menus/select/tag_select.h"

#include "battle/tag.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/tag/draft.h"
#include "modes/save/save_data.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

namespace {

// The program asks for these once, so they come first.
struct PlaysAlone {
    PlaysAlone()
    {
        setenv("KLX_TAG_DRAFT_TEST", "1", 1);
        setenv("KLX_TAG_LOCAL_TEST", "1", 1);
    }
};

// Bases are constructed in the order they are listed, so both variables are set before WithClips
// starts. The suite mixes TEST_P and TEST_F; a TEST_F has no parameter and must not call GetParam.
class TagSelect : PlaysAlone, public WithClips, public testing::WithParamInterface<i32> {
protected:
    TagSelect()
    {
        Screen_LoadArchive(5, 0);
        gSaveData->money = 123;
        // Marks in the progress record. The draft overwrites nothing for good if 2 and 7 are still
        // there after its run.
        gProgress->duelKind = 2;
        gProgress->teams[1][3].fighter = 7;
    }
};

TEST_P(TagSelect, EverySeatPicksAndTheHostChoosesTheStage)
{
    ASSERT_TRUE(Port_TagStartOffline(GetParam(), 2, 3, 4, 1, 0, 0));
    // Copied before the run, so the comparison of bytes below finds a change anywhere in the save.
    const SaveData save = *gSaveData;
    EXPECT_EQ(TeamSel_TagRun(2), 1);
    for (i32 seat = 0; seat < 5; seat++) {
        EXPECT_TRUE(Port_TagConfirmed(seat)) << seat;
        EXPECT_GE(Port_TagPlayerChara(seat), 0) << seat;
    }
    EXPECT_EQ(std::memcmp(gSaveData, &save, sizeof save), 0) << "what the draft unlocked is open no longer";
    EXPECT_EQ(gProgress->duelKind, 2);
    EXPECT_EQ(gProgress->teams[1][3].fighter, 7);
}
// The end of a Range is exclusive, hence the + 1 that brings in kPlayTogether.
INSTANTIATE_TEST_SUITE_P(AllModes, TagSelect, testing::Range<i32>(kPlayOne, kPlayTogether + 1));

TEST_F(TagSelect, TheFirstPlayerPicksForTheSecondWhoHasNoController)
{
    ASSERT_TRUE(Port_TagStartOffline(kPlayTwo, 2, 2, 4, 1, 0, 0));
    for (const i32 seat : {0, 1}) {
        gTagDraft.seat = seat;
        gTagDraft.isActive = 1;
        // The button is on the first pad for both seats. For seat 1 it has to move to gPad[1] and
        // vanish from gPad[0], or one press would count for two players.
        gPad[0].gamePressed = kGameCross;
        TagDraft_HandleButtons();
        EXPECT_EQ(gPad[seat].gamePressed, kGameCross);
        EXPECT_EQ(gPad[!seat].gamePressed, 0u);
    }
}

TEST_F(TagSelect, NeedsARoomThatChooses)
{
    // No room was started here, so the run ends with 0 where a finished draft gives 1.
    EXPECT_EQ(TeamSel_TagRun(2), 0);
}

} // namespace
