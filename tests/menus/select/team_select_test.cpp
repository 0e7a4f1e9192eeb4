// Plays the team select of the sample.
#include "menus/select/team_select.h"

#include "battle/setup.h"
#include "menus/roster.h"
#include "menus/select/tag_select.h"
#include "menus/windows.h"
#include "modes/duel/duel.h"
#include "modes/save/save_data.h"
#include "peer/tag_lobby.h"
#include "sys/dma.h"
#include "sys/gfx/texture_set.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// Runs the screen by hand, one frame for each press. The helpers build on each other: open waits
// until the pads count, take picks a fighter, and add starts from a team plate and ends in take.
class TeamSelect : public WithClips {
protected:
    // Kept apart from open, because TeamSel_Run sets the screen up itself and needs no more than
    // the save, the archive and the progress record.
    static void prepare(i32 opponent, i32 kind, i32 level = 0)
    {
        Save_UnlockAll(gSaveData);
        Screen_LoadArchive(5, 0);
        gProgress->step = kStepDuelTeamSelect;
        gProgress->duelOpponent = opponent;
        gProgress->duelKind = kind;
        gProgress->duelPoints = level;
    }

    void open(i32 opponent, i32 kind, i32 level = 0)
    {
        prepare(opponent, kind, level);
        TeamSel_Init(2);
        // Empty frames until the animation raises kPad. The presses of the tests start from that
        // point.
        while (!(gTeamSel->player.flags & FlashPlayer::kPad))
            press(0);
    }

    // Input comes last, so a test sees its effect on the state at once, while TeamSel_Update and
    // TeamSel_Draw meet it in the next frame. Both pads are written each time, which also clears
    // the button of the frame before.
    void press(u32 buttons, i32 pad = 0)
    {
        Dma_ResetBuffers();
        Loaders_Update(&gTeamSel->loaders);
        TeamSel_Update();
        TeamSel_Draw();
        gPad[0].gamePressed = gPad[0].gameRepeat = pad == 0 ? buttons : 0;
        gPad[1].gamePressed = gPad[1].gameRepeat = pad == 1 ? buttons : 0;
        TeamSel_Input(&result);
    }

    // The fighter under the cursor, without items, in his first costume.
    void take(i32 pad = 0)
    {
        // With two players pad 1 reaches side 1 while activeSide is 0. A single pad passes 0 and
        // reaches whichever side activeSide names.
        TeamSide &side = gTeamSel->sides[gTeamSel->activeSide + pad];
        // The number of presses isn't fixed: Cross is repeated until the picker has come to its
        // plates. The check of side.state ends the loop when the side is no longer picking.
        while (side.state == kTeamPicks && side.picker.state != kPickerPlates)
            press(kGameCross, pad);
        press(kGameCross, pad);
        press(kGameCross, pad);
    }

    // From the team plate on.
    void add(i32 steps, i32 pad = 0)
    {
        // Cross opens the picker for the slot under the cursor. A new member's cursor begins at
        // the first cell, so steps is also the index of the cell that is taken.
        press(kGameCross, pad);
        for (i32 i = 0; i < steps; i++)
            press(kGameRight, pad);
        take(pad);
    }

    // Reads the first memberCount picks in the order of their slots, so a gap left by a removed
    // member would show.
    std::vector<i32> members(i32 side)
    {
        std::vector<i32> fighters;
        for (i32 i = 0; i < gTeamSel->sides[side].memberCount; i++)
            fighters.push_back(gTeamSel->sides[side].picks[i].fighter);
        return fighters;
    }

    // Begins at 1, so a 0 can only have been written by TeamSel_Input, which does so when the
    // screen is left.
    i32 result = 1;
};

TEST_F(TeamSelect, BuildsATeamOfFiveAndChangesIt)
{
    open(kDuelAgainstPlayer, kDuelTeams);
    TeamSide &side = gTeamSel->sides[0];
    take();
    EXPECT_EQ(side.state, kTeamPlate);
    // The first member came from cell 0 and member i comes from cell i, since nobody may join
    // twice.
    for (i32 i = 1; i < kTeamSize; i++)
        add(i);
    EXPECT_EQ(side.slot, kTeamFinish);
    const std::vector<i32> team = members(0);
    ASSERT_EQ(team.size(), 5u);

    // From the finish Right goes round to slot 0, and the next Right reaches slot 1.
    press(kGameRight);
    EXPECT_EQ(side.slot, 0);
    press(kGameRight);
    press(kGameTriangle); // the second one leaves
    EXPECT_THAT(members(0), ElementsAre(team[0], team[2], team[3], team[4]));
    EXPECT_EQ(side.slot, 1);

    press(kGameCross); // another fighter for the second place, or rather not
    press(kGameRight);
    // Triangle closes the picker without a choice, and the member who held the slot stays.
    press(kGameTriangle);
    EXPECT_THAT(members(0), ElementsAre(team[0], team[2], team[3], team[4]));

    // Left from slot 1 to 0, then round to the finish.
    press(kGameLeft);
    press(kGameLeft);
    EXPECT_EQ(side.slot, kTeamFinish);
    press(kGameCross);
    EXPECT_EQ(side.state, kTeamReady);
    EXPECT_FALSE(gTeamSel->flags & TeamSelWork::kMapOpen); // the other player still picks
    // A team of one is enough: Right leads from the free slot 1 to the finish and Cross confirms
    // it.
    take(1);
    press(kGameRight, 1);
    press(kGameCross, 1);
    // Input made the second side ready at the end of the last frame, so one more frame lets
    // TeamSel_Update act on it.
    press(0);
    EXPECT_TRUE(gTeamSel->flags & TeamSelWork::kMapOpen);
}

TEST_F(TeamSelect, NobodyJoinsTwiceOrAboveTheLimit)
{
    open(kDuelAgainstComputer, kDuelPoints, 0);
    TeamSide &side = gTeamSel->sides[0];
    take();
    const i32 first = side.picks[0].fighter, cost = ChrTbl_GetCost(first);
    EXPECT_EQ(side.cost, cost);
    EXPECT_EQ(side.costLimit, 10);
    // Taken is meant for each side by itself: the same fighter is still free for side 1.
    EXPECT_FALSE(TeamSel_IsCharaFree(0, first));
    EXPECT_TRUE(TeamSel_IsCharaFree(1, first));

    // The member already there uses up all but 2 of the limit, so the Cross on the next cell is
    // refused and the picker stays on its grid.
    side.costLimit = cost + 2; // nobody is so cheap
    press(kGameCross);
    press(kGameRight);
    press(kGameCross);
    EXPECT_EQ(side.picker.state, kPickerGrid);

    // Triangle leaves the picker, and Left goes from the free slot 1 back to the member in slot 0.
    press(kGameTriangle);
    press(kGameLeft);
    EXPECT_EQ(side.slot, 0);
    press(kGameCross); // his own cost doesn't count while he is changed
    EXPECT_EQ(side.cost, 0);
    // Backing out counts the old member again, so the sum returns from 0 to his cost.
    press(kGameTriangle);
    EXPECT_EQ(side.cost, cost);
}

TEST_F(TeamSelect, ASinglePadMakesBothTeamsAndComesBack)
{
    open(kDuelAgainstComputer, kDuelTeams);
    take();
    press(kGameRight);
    press(kGameCross);
    EXPECT_EQ(gTeamSel->activeSide, 1);
    // Each Triangle takes back one step: first the change to side 1, then the only member, and
    // with the team empty the screen itself, which sets result to 0.
    press(kGameTriangle);
    EXPECT_EQ(gTeamSel->activeSide, 0);
    EXPECT_EQ(gTeamSel->sides[0].state, kTeamPlate);
    press(kGameTriangle);
    EXPECT_TRUE(members(0).empty());
    EXPECT_EQ(result, 1);
    press(kGameTriangle);
    EXPECT_EQ(result, 0);
}

TEST_F(TeamSelect, TheMusicListHasALegendOfItsOwn)
{
    open(kDuelAgainstPlayer, kDuelTeams);
    for (const i32 pad : {0, 1}) {
        take(pad);
        press(kGameRight, pad);
        press(kGameCross, pad);
    }
    // Kept from before the list opens, as the legend is expected to be the record right after this
    // one.
    const Ref<TexRecord> before = gIconWin->textures[4];
    for (i32 i = 0; i < 60; i++) // the stages come in
        press(0);
    press(kGameLeft);
    press(kGameCross);
    ASSERT_TRUE(gTeamSel->stage.listOpen);
    EXPECT_EQ(gIconWin->textures[4], before + 1);
}

TEST_F(TeamSelect, MirrorsARoomAndLeavesOneWithUnknownFighters)
{
    open(kDuelAgainstPlayer, kDuelTeams);
    ASSERT_TRUE(Port_TagStartOffline(kPlayOne, 2, 2, 4, 1, 0, 0)); // the first team chooses first
    // Set by hand, since TeamSel_TagSetRoster is called here without TeamSel_TagRun.
    sTagSelectActive = 1;
    sTagDraftSeat = sTagPage[0] = sTagPage[1] = -1;
    TeamSel_TagSetRoster();
    EXPECT_TRUE(members(0).empty());
    // The same fighter twice: a room allows what the screen refuses otherwise, so 10 shows up in
    // both slots and still counts as free.
    Port_TagChoiceItems(10, 0, nullptr);
    Port_TagChoiceItems(10, 0, nullptr);
    TeamSel_TagSetRoster();
    EXPECT_THAT(members(0), ElementsAre(10, 10));
    // Two members fill the slots 0 and 1, and the cursor waits on the next one.
    EXPECT_EQ(gTeamSel->sides[0].slot, 2);
    EXPECT_TRUE(TeamSel_IsCharaFree(0, 10));

    gTeamSel->sides[0].state = kTeamPicks; // and then it is the others' turn again
    TeamSel_TagSetRoster();
    EXPECT_EQ(gTeamSel->sides[0].state, kTeamPlate);

    // A fighter the roster doesn't know can't be shown, so the room is left and its phase falls
    // back to kRoomNone.
    Port_TagChoiceItems(11, 0, nullptr); // not in the sample
    TeamSel_TagSetRoster();
    EXPECT_EQ(Port_TagPhase(), kRoomNone);
}

// The pads are played, so the screen runs as in the game.
TEST_F(TeamSelect, TheBattleHoldsWhatWasChosen)
{
    prepare(kDuelAgainstComputer, kDuelTeams);
    const ItemSet items = {{1, 9}};
    // Record 1 belongs to the fighter of the second cell, number 5 below. His first set holds item
    // 9, which has to arrive in the battle.
    gSaveData->charRecords[1].equipment[0] = items;
    PadTape tape;
    // Waits 4 frames after each button, so that the screen has time to follow before the next one.
    // The name hides the fixture's press, which would run frames by itself.
    const auto press = [&tape](std::initializer_list<PadButton> buttons) {
        for (const PadButton button : buttons)
            tape.press(button).wait(4);
    };
    tape.wait(30);
    // Right to cell 1, Cross to take it, Down to plate 1 with the first items, then Cross for the
    // plate and for the costume.
    press({kPadRight, kPadCross, kPadDown, kPadCross, kPadCross});             // the second cell, with his first items
    press({kPadCross, kPadRight, kPadRight, kPadCross, kPadCross, kPadCross}); // the third one, without
    press({kPadRight, kPadCross});
    press({kPadCross, kPadCross, kPadCross, kPadRight, kPadCross}); // a single opponent
    press({kPadRight, kPadCross});                                  // the second stage
    // Has to outlive TeamSel_Run, because the tape is a file in this folder. The 200 empty frames
    // at the end leave time for the screen to close.
    const TestFolder folder;
    setenv("KLW_PAD_PLAY", tape.wait(200).write(folder / "pads").c_str(), 1);

    ASSERT_EQ(TeamSel_Run(2), 1);
    EXPECT_EQ(BattleSide_GetMemberCount(0), 2);
    EXPECT_EQ(BattleSide_GetMemberChara(0, 0), 5);
    EXPECT_THAT(BattleSide_GetMember(0, 0)->items.items, testing::ElementsAreArray(items.items));
    EXPECT_EQ(BattleSide_GetMemberChara(0, 1), 10);
    EXPECT_THAT(BattleSide_GetMember(0, 1)->items.items, testing::Each(0));
    EXPECT_EQ(BattleSide_GetMemberCount(1), 1);
    EXPECT_EQ(BattleSide_Get(1)->control, BattleSide::kCpu);
    EXPECT_EQ(Battle_GetStage(), 2);

    // The pick remembers column 1 and plate 1 from the tape, but its fighter is -1 and doesn't
    // count as a member.
    TeamSel_Init(2); // the next visit keeps the cursors, but no team
    const TeamSide &side = gTeamSel->sides[0];
    EXPECT_EQ(side.memberCount, 0);
    EXPECT_EQ(side.picks[0].column, 1);
    EXPECT_EQ(side.picks[0].plate, 1);
    EXPECT_EQ(side.picks[0].fighter, -1);
    EXPECT_EQ(gTeamSel->stage.stage, 2);
    TeamSel_Term();
}

} // namespace
