/*
 * Plays the selections of a single fighter and of a team as lists of buttons, one frame for each.
 * solo() and team() share play() and differ only in the functions they hand to it. The progress
 * decides which rules hold, so a test sets step, members and costLimit before the Init call. Picks
 * are then read from the global selection objects; two tests look at the talk and at the sounds
 * instead.
 */
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/select/solo.h"
#include "modes/ultimate/select/team.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"
#include "tests/menus/played_sounds.h"

#include <gmock/gmock.h>

#include <initializer_list>

namespace {

constexpr i32 kMember = 4;
constexpr i32 kMissionFighters = 15, kSimFighter = 21; // progress steps

class UltimateSelects : public WithClips {
protected:
    UltimateSelects()
    {
        Screen_LoadArchive(kSlotUltimate, kUbArchive);
        gProgress->step = kMissionFighters;
    }

    void solo(std::initializer_list<u32> buttons) { play(buttons, SoloSel_Update, SoloSel_Draw, SoloSel_Input); }
    void team(std::initializer_list<u32> buttons) { play(buttons, UbTeamSel_Update, UbTeamSel_Draw, UbTeamSel_Input); }

    i32 result = 1;

private:
    // Input is called in each frame whether somebody talks or not, so no button of the list is
    // held back. The same result is passed on through all calls of a test.
    void play(std::initializer_list<u32> buttons, void (*update)(), void (*draw)(), void (*input)(i32 *))
    {
        for (const u32 button : buttons) {
            Dma_ResetBuffers();
            update();
            draw();
            gPad[0].gamePressed = gPad[0].gameRepeat = button;
            input(&result);
        }
    }
};

TEST_F(UltimateSelects, AFighterTakesAlongTheItemsOfHisPlate)
{
    constexpr i32 kCell = 4;
    // Only this plate of this fighter gets an item, so 33 in the pick shows that both the cell and
    // the plate were the right ones.
    gSaveData->charRecords[kCell].equipment[1].items[0] = 33;
    SoloSel_Init(kMember);
    // Three steps right end on column 4 because the closed cell is skipped. The rest opens the
    // fighter, goes down to the plate and confirms.
    solo({kGameRight, kGameRight, kGameRight, kGameCross, kGameDown, kGameDown, kGameCross, kGameCross});
    const TeamPick &pick = gSoloSel->pick;
    EXPECT_EQ(pick.column, kCell) << "past the closed cell";
    EXPECT_EQ(pick.fighter, gSoloSel->picker.cells[kCell].id);
    EXPECT_EQ(pick.items.items[0], 33);
    EXPECT_TRUE(gSoloSel->select.finished);
}

TEST_F(UltimateSelects, TheSimKnowsNeitherFormsNorItems)
{
    // Set before SoloSel_Init, in place of the fixture's step. One cross then leads straight to
    // the plates, and down doesn't move away from plate 0.
    gProgress->step = kSimFighter;
    SoloSel_Init(kMember);
    solo({kGameCross, kGameDown});
    EXPECT_EQ(gSoloSel->picker.state, kPickerPlates);
    EXPECT_EQ(gSoloSel->pick.plate, 0);
}

// The sailor and the captain cost 3, the acrobat 4. The limit is 10.
TEST_F(UltimateSelects, ATeamKeepsToItsPlacesAndItsLimit)
{
    gProgress->ub.members = 3;
    // This is the number of a limit and not the limit: 1 stands for 10.
    gProgress->ub.costLimit = 1;
    UbTeamSel_Init(kMember);
    TeamSide &side = gUbTeamSel->side;
    team({kGameCross, kGameCross, kGameCross, kGameCross}); // he has two forms
    EXPECT_EQ(side.memberCount, 1);
    team({kGameCross, kGameCross, kGameCross});
    EXPECT_EQ(side.picker.state, kPickerForms) << "he is in the team already";
    // The triangle goes back from the forms to the grid. The second member costs 4, and 3 + 4 = 7.
    team({kGameTriangle, kGameRight, kGameRight, kGameRight, kGameCross, kGameCross, kGameCross});
    EXPECT_EQ(side.memberCount, 2);
    EXPECT_EQ(side.cost, 7);
    // Another 4 would make 11, so the picker doesn't leave the grid.
    team({kGameCross, kGameRight, kGameRight, kGameCross});
    EXPECT_EQ(side.picker.state, kPickerGrid) << "too expensive";
    // A fighter for 3 fits exactly: 7 + 3 = 10.
    team({kGameLeft, kGameLeft, kGameCross, kGameRight, kGameCross, kGameCross, kGameCross});
    EXPECT_EQ(side.cost, 10);
    // The third member fills the last of the three places, and the cursor moves on to the finish.
    EXPECT_EQ(side.slot, kTeamFinish);
    team({kGameLeft});
    EXPECT_EQ(side.slot, 2) << "the places behind are closed";
    team({kGameRight, kGameCross});
    EXPECT_TRUE(gUbTeamSel->select.finished);
}

TEST_F(UltimateSelects, TheFarewellCanBeReadUntilThePictureIsGone)
{
    constexpr i32 kFarewell = 55;
    SoloSel_Init(kMember);
    UbTalk &talk = gSoloSel->select.screen.talk;
    // Step 1 shows the farewell and leads to step 2, which has no line and leads to 0, the end.
    constexpr UbTalkStep kSteps[] = {{1, kFarewell, 2}, {2, UbTalk::kNoLine, 0}, {}};
    talk.step = 1;
    gPad[0].gamePressed = kGameCross;
    // The cross stays pressed, so each update may go a step further, from 1 to 2 to 0. The third
    // finds the talk over and must not take the line away.
    for (i32 frame = 0; frame < 3; frame++)
        UbTalk_Update(&talk, kSteps, nullptr);
    EXPECT_EQ(talk.step, 0);
    // A step with kNoLine leaves the last line standing.
    EXPECT_EQ(talk.line, kFarewell);
}

TEST_F(UltimateSelects, TheWayToTheItemsSoundsLikeAStep)
{
    SoloSel_Init(kMember);
    solo({kGameRight, kGameRight, kGameRight, kGameCross, kGameDown});
    // Only the last step right is listened to; the presses that lead to the plate are made before.
    EXPECT_EQ(soundsOf([this] { solo({kGameRight}); }), (PlayedSounds{{2, 4}, {1, 0}}));
    EXPECT_EQ(gSoloSel->picker.state, kPickerItems);
}

} // namespace
