// Plays the fighter select of the sample, up to the battle that it prepares.
#include "menus/select/fighter_select.h"

#include "battle/setup.h"
#include "core/files/content.h"
#include "core/input/mapping.h"
#include "main/game_main.h"
#include "modes/duel/duel.h"
#include "modes/save/save_data.h"
#include "peer/tag/client.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "ui/name_strips.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

using testing::AnyOf;
using testing::ElementsAre;

// The captain is the second form in the sailor's cell, so the face loaded for that cell is the
// sailor's while the captain fights.
constexpr i32 kSailor = 0, kCook = 5, kCaptain = 32;

class FighterSelect : public testing::Test {
protected:
    FighterSelect()
    {
        // The variables and a first, empty tape are in place before Game_Init, so the game starts
        // without sound and keeps its saves in the test's folder.
        setenv("KLW_GS", "none", 1);
        setenv("KLW_NOSOUND", "1", 1);
        setenv("KLW_SAVES", folder.path().c_str(), 1);
        setenv("KLW_PAD_PLAY", (folder / "pads").c_str(), 1);
        PadTape().write(folder / "pads");
        Game_Init();
        Screen_LoadArchive(5, 0);
        gProgress->step = kStepDuelSelect;
    }

    // Each button has the time that menus need for a reel to roll.
    i32 run(std::initializer_list<PadButton> buttons)
    {
        // Replaces the empty tape from the constructor. The result is 1 when a battle was prepared
        // and 0 when the player backed out.
        PadTape tape;
        tape.wait(60);
        for (const PadButton button : buttons)
            tape.press(button).wait(24);
        tape.write(folder / "pads");
        return CharSel_Run(2);
    }

    // Members are built before the constructor's body runs, which already needs the path.
    TestFolder folder;
};

std::vector<i32> itemsOf(i32 side)
{
    // Looks at the first three slots only, which is as many as the test fills.
    const ItemSet &items = BattleSide_GetMember(side, 0)->items;
    return {items.items, items.items + 3};
}

TEST_F(FighterSelect, TheBattleIsTheOneThatWasChosen)
{
    // Plate 0 is the one without items, so two steps down reach plate 2, which is the set at index
    // 1. The set is taken from the record of the cell's fighter, 0, although his second form goes
    // to fight.
    gSaveData->charRecords[0].equipment[1] = {{3, 7, 11}};
    // A fighter with forms takes four crosses, for cell, form, plate and a last confirmation; one
    // without forms takes three. A changed number of steps would shift the meaning of all the
    // buttons behind it.
    const i32 result = run({kPadCross, kPadRight, kPadCross,            // the first cell's second form
                            kPadDown,  kPadDown,  kPadCross, kPadCross, // with his second item set
                            kPadCross, kPadCross, kPadCross,            // the other side's first choice, without items
                            kPadRight, kPadLeft,  kPadLeft,             // to the music
                            kPadCross, kPadDown,  kPadDown,  kPadCross, // the third song
                            kPadRight, kPadRight, kPadCross});          // the second stage
    EXPECT_EQ(result, 1);
    EXPECT_FALSE(gUiStageChoice) << "other menus show who watches";
    EXPECT_EQ(BattleSide_GetMemberChara(0, 0), kCaptain);
    EXPECT_EQ(BattleSide_GetMemberChara(1, 0), kCook);
    EXPECT_THAT(itemsOf(0), ElementsAre(3, 7, 11));
    EXPECT_THAT(itemsOf(1), ElementsAre(0, 0, 0));
    EXPECT_FALSE(BattleSide_IsCpu(0));
    EXPECT_TRUE(BattleSide_IsCpu(1));
    EXPECT_EQ(Battle_GetStage(), 2);
    EXPECT_EQ(Battle_GetBgm(), 2);
    EXPECT_EQ(Battle_GetMode(), kModeFree);

    // The cursors come back from gProgress, where the run has left them.
    CharSel_Init(2); // the next visit begins there
    EXPECT_EQ(gCharSel->picks[0].form, 1);
    EXPECT_EQ(gCharSel->picks[0].plate, 2);
    EXPECT_EQ(gCharSel->loaders.faces[0].fighter, kSailor); // the form's cell
    EXPECT_EQ(gCharSel->loaders.faces[1].fighter, kCook);
    EXPECT_EQ(gCharSel->stage.stage, 2);
    EXPECT_EQ(StagePicker_DrawMusic(&gCharSel->stage), 2);
    CharSel_Term();
}

TEST_F(FighterSelect, BackLeadsFromTheSecondFighterToTheFirstAndOut)
{
    // The three ways back go from the forms to the grid and then out, so the result is 0.
    EXPECT_EQ(run({kPadCross, kPadCross, kPadCross, kPadCross, // side 0 has chosen
                   kPadTriangle,                               // the pad goes back to his forms
                   kPadTriangle, kPadTriangle}),
              0);
}

TEST_F(FighterSelect, ChanceChoosesWhatCanBeFoughtWith)
{
    // With everything unlocked, the random choice draws from the largest set.
    Save_UnlockAll(gSaveData);
    CharSel_Init(2);
    FighterPicker &picker = gCharSel->sides[0];
    i32 random = 0;
    // Has no end of its own and relies on the grid holding a random cell. The grid is built once
    // just to find it, since the run below starts from stored cursors.
    while (picker.cells[random].id != GridCell::kRandom)
        random++;
    CharSel_Term();

    for (auto &team : gProgress->teams) {
        // A row has seven cells: index 45 would be column 3 in row 6.
        team[0].column = random % 7;
        team[0].row = random / 7;
    }
    gProgress->stageCell = 9; // any stage
    gProgress->music = kRandomMusic;
    // The random cell has no forms, so each side takes three crosses, and the seventh takes the
    // stage.
    EXPECT_EQ(run({kPadCross, kPadCross, kPadCross, kPadCross, kPadCross, kPadCross, kPadCross}), 1);
    for (i32 side = 0; side < 2; side++)
        EXPECT_LE(BattleSide_GetMemberChara(side, 0), 160);
    // A drawn stage must be one that can be played on, not the cell's own number.
    EXPECT_THAT(Battle_GetStage(), AnyOf(1, 2, 4, 5, 6, 16, 25, 27, 29));
    EXPECT_LT(Battle_GetBgm(), kRandomMusic);
    // The cursor stays on the random cell, so the next visit offers chance again and not the stage
    // that was drawn.
    EXPECT_EQ(gProgress->stageCell, 9);
}

std::vector<i32> listMusic()
{
    // Builds the stages and songs anew from the pack in gCharSel, so a test can change the pack
    // between two calls. CharSel_Init must have run before.
    DuelScreen_InitStages(gCharSel);
    const StagePicker &stage = gCharSel->stage;
    return {stage.music.get(), stage.music + stage.musicCount};
}

// So the list of a disc may be, which ends with its last song.
TEST_F(FighterSelect, TheCountOfSongsIncludesTheListsHead)
{
    constexpr u32 kEntry = 56, kHeadWords = 4;
    const std::vector<i32> songs = {7, 3, 5, 1, 2};
    CharSel_Init(2);
    u32 *pack = reinterpret_cast<u32 *>(gCharSel->pack.get());
    // The pack begins with byte offsets, while the pointer counts words, hence the division.
    u32 *list = pack + pack[kEntry] / sizeof(u32);
    const u32 words = kHeadWords + static_cast<u32>(songs.size());
    // The next entry's offset is the end of this list: 4 + 5 words, 36 bytes behind its start.
    pack[kEntry + 1] = pack[kEntry] + words * sizeof(u32);
    // The exact count is 9. The larger ones must stop at the entry's end and give the same five
    // songs.
    for (const u32 count : {words, words + 1, 0x7FFFFFFFu}) {
        *list = count;
        // Written again for each count, so that no round depends on what the one before has left.
        std::ranges::copy(songs, list + kHeadWords);
        EXPECT_THAT(listMusic(), ElementsAre(7, 3, 5, 1, 2, kRandomMusic)) << count;
    }
    // Counts smaller than the head, or negative when read as signed, leave no songs. Only the
    // random entry remains.
    for (const u32 count : {0u, 3u, 0x80000000u, 0xFFFFFFFFu}) {
        *list = count;
        EXPECT_THAT(listMusic(), ElementsAre(kRandomMusic)) << count;
    }
    CharSel_Term();
}

// The others in a room don't have what a player has added.
TEST_F(FighterSelect, AddedSongsAreForThisMachineOnly)
{
    gPortSongCount = 1;
    gPortSongOffsets[0] = 256;
    CharSel_Init(2);
    EXPECT_THAT(listMusic(), testing::Contains(256));
    // The list is built a second time after the switch, as the first one still holds the added
    // song.
    sTagClient.isNetwork = true;
    TagClient_Show();
    EXPECT_THAT(listMusic(), testing::Not(testing::Contains(256)));
    CharSel_Term();
}

// Two players at once, frame by frame.
class TwoPlayers : public FighterSelect {
protected:
    TwoPlayers()
    {
        // Must be set before CharSel_Init, which sets the screen up for the kind of opponent.
        gProgress->duelOpponent = kDuelAgainstPlayer;
        CharSel_Init(2);
        // Runs frames without buttons until the opening lets the pads through; a press before that
        // would be lost.
        while (!(gCharSel->player.flags & FlashPlayer::kPad))
            press(0, 0);
    }

    // Plays one frame. The input comes last, so what a press changes is seen by the update of the
    // next call. That is why some tests add a frame without buttons before they look.
    void press(u32 first, u32 second)
    {
        Dma_ResetBuffers();
        Loaders_Update(&gCharSel->loaders);
        CharSel_Update();
        CharSel_Draw();
        // Both fields are set, as in the first frame of a press, so each call counts as a new one.
        gPad[0].gamePressed = gPad[0].gameRepeat = first;
        gPad[1].gamePressed = gPad[1].gameRepeat = second;
        CharSel_Input(&result);
    }

    i32 state(i32 side) { return gCharSel->sides[side].state; }

    // Has its value before the constructor's body, whose frames already hand it to CharSel_Input.
    i32 result = 1;
};

TEST_F(TwoPlayers, PickTogetherAndGoBackTogether)
{
    press(kGameCross, kGameCross); // forms, and the other one's plates
    EXPECT_EQ(state(0), kPickerForms);
    EXPECT_EQ(state(1), kPickerPlates);
    // The panel belongs to an item set, so the cursor first leaves plate 0, which has none.
    press(0, kGameDown);
    press(0, kGameLeft);
    EXPECT_EQ(state(1), kPickerItems);
    press(kGameCross, 0); // the panel covers this side
    EXPECT_EQ(state(0), kPickerForms);
    press(0, kGameTriangle);
    EXPECT_EQ(state(1), kPickerPlates);

    // Side 0 is still at its forms and needs three crosses, side 1 is at its plates and needs two.
    for (i32 i = 0; i < 3; i++)
        press(kGameCross, i < 2 ? u32{kGameCross} : 0);
    EXPECT_EQ(state(0), kPickerDone);
    EXPECT_EQ(state(1), kPickerDone);
    press(0, 0);
    EXPECT_TRUE(gCharSel->stage.open);
    // One player's triangle takes both sides back. Side 1 has a fighter without forms and so lands
    // in the grid.
    press(kGameTriangle, 0);
    EXPECT_FALSE(gCharSel->stage.open);
    EXPECT_EQ(state(0), kPickerForms);
    EXPECT_EQ(state(1), kPickerGrid);
}

// Online a random fighter is shown for a while, also where one player picks for both sides.
TEST_F(TwoPlayers, TheStagesOpenAfterBothSidesWereShown)
{
    gCharSel->playMode = kDuelAgainstComputer;
    gCharSel->sides[0].state = gCharSel->sides[1].state = kPickerDone;
    gCharSel->activeSide = 1;
    // The wait is on side 0 while side 1 is the active one, so both have to be looked at. Three
    // frames pass before the stages open.
    gCharSel->holdFrames[0] = 3;
    press(0, 0);
    EXPECT_FALSE(gCharSel->stage.open);
    press(0, 0);
    press(0, 0);
    EXPECT_TRUE(gCharSel->stage.open);
}

TEST_F(TwoPlayers, TheSecondOneChoosesTheStageWhenTheFirstHasNoController)
{
    StagePicker_Open(&gCharSel->stage);
    const i32 before = gCharSel->stage.stage;
    press(0, kGameRight);
    EXPECT_EQ(gCharSel->stage.stage, before);
    // A player without any mapped key counts as one without a controller. Only then does the
    // second pad move the cursor.
    std::fill_n(PortInput_Keys(0), kActionCount, 0);
    press(0, kGameRight);
    EXPECT_NE(gCharSel->stage.stage, before);
}

// Else the overlay would write over them who watches the match.
TEST_F(TwoPlayers, TheStagesHaveTheirCornerAsLongAsTheyAreShown)
{
    gCharSel->sides[0].state = gCharSel->sides[1].state = kPickerDone;
    // The stages open in this frame, but the flag follows one frame later.
    press(0, 0);
    EXPECT_FALSE(gUiStageChoice);
    press(0, 0);
    EXPECT_TRUE(gUiStageChoice);
    press(kGameTriangle, 0);
    press(0, 0);
    EXPECT_TRUE(gUiStageChoice) << "they are still on their way out";
    // Enough frames for the closing animation to end.
    for (i32 i = 0; i < 60; i++)
        press(0, 0);
    EXPECT_FALSE(gUiStageChoice);
}

TEST_F(TwoPlayers, CellsBehindTheRecordsHaveNoItems)
{
    FighterPicker &picker = gCharSel->sides[1];
    picker.state = kPickerPlates;
    picker.pick->plate = 1;
    // One row further than the last that holds a record: n / 7 + 1 rows of seven are more than n
    // cells. Row 0 below shows that the same button opens the panel where a record exists.
    picker.pick->row = SaveData::kCharacterSlots / GridCell::kColumns + 1;
    press(0, kGameLeft);
    EXPECT_EQ(state(1), kPickerPlates);
    picker.pick->row = 0;
    press(0, kGameLeft);
    EXPECT_EQ(state(1), kPickerItems);
}

// The stored stage is a cell and the expected one is a stage's number: cell 3 holds stage 6, and
// the first cell holds stage 1.
struct Stored {
    i32 column, row, stageCell;
    i32 firstColumn, firstStage; // where the cursors begin
};

TEST_F(FighterSelect, StoredCursorsThatFitNoMoreBeginAnew)
{
    const Stored cases[] = {
        {1, 0, 3, 1, 6},    // as it was
        {2, 0, -1, 0, 1},   // a fighter who is locked, and no stage
        {3, 20, 500, 0, 1}, // behind both grids
        {-5, 0, 12, 0, 1},  // before the grid, and an empty place
    };
    for (const Stored &stored : cases) {
        TeamPick &from = gProgress->teams[0][0];
        // Clears what the round before may have stored, so each case depends on its own values.
        from = {};
        from.column = stored.column;
        from.row = stored.row;
        from.plate = 2;
        gProgress->stageCell = stored.stageCell;
        CharSel_Init(2);
        const TeamPick &pick = gCharSel->picks[0];
        EXPECT_EQ(pick.column, stored.firstColumn);
        EXPECT_EQ(pick.row, 0);
        // The plate belongs to the stored fighter and is dropped with him when the cursor begins
        // anew.
        EXPECT_EQ(pick.plate, stored.firstColumn ? 2 : 0);
        EXPECT_EQ(gCharSel->stage.stage, stored.firstStage);
        CharSel_Term();
    }
}

// Compares the pixels: the records before them hold addresses.
bool shows(const MenuPicture &picture, i32 file)
{
    constexpr u32 kPixels = 1024, kSize = 65536;
    MenuPicture fresh;
    // Loads the file afresh into a picture of the same room, so that the two layouts match byte
    // for byte.
    MenuPicture_Init(&fresh, picture.room);
    MenuPicture_Load(&fresh, file);
    const bool same = std::memcmp(fresh.unpacked + kPixels, picture.unpacked + kPixels, kSize) == 0;
    MenuPicture_Term(&fresh);
    return same;
}

TEST_F(FighterSelect, QuickMovesEndWithTheLastPictures)
{
    SelectLoaders loaders;
    Ref<TexRecord> slots[2];
    Loaders_Init(&loaders, 2, true);
    FacePicture_Load(&loaders, 0, kSailor, &slots[0]);
    FacePicture_Load(&loaders, 1, kCook, &slots[1]);
    StagePicture_Load(&loaders, 1);
    // Whatever is asked for when, one reading must not spoil the other.
    for (i32 pause = 0; pause < 8; pause++) {
        // Left, right and stage all differ from the round before, so a picture left over from it
        // would be noticed.
        const i32 left = pause % 2 ? kSailor : kCaptain, right = pause % 2 ? kCaptain : kCook, stage = 1 + pause % 2;
        // Asks for the other stage first. After 0 to 7 frames the faces come in between, and only
        // then the wanted stage, so requests meet a reading at different points.
        StagePicture_Request(&loaders, 3 - stage);
        for (i32 i = 0; i < pause; i++)
            Loaders_Update(&loaders);
        // Side 0 is first asked for the wrong face and corrected one frame later; the last request
        // has to win.
        FacePicture_Request(&loaders, 0, right);
        Loaders_Update(&loaders);
        FacePicture_Request(&loaders, 1, right);
        FacePicture_Request(&loaders, 0, left);
        Loaders_Update(&loaders);
        StagePicture_Request(&loaders, stage);
        i32 frames = 0;
        // Makes at least eleven updates even if the loaders look idle at once, so a late request
        // can still begin. The upper bound turns a loader that hangs into a failed test.
        do
            Loaders_Update(&loaders);
        while ((!Loaders_AreIdle(&loaders) || frames < 10) && ++frames < 10000);
        ASSERT_TRUE(Loaders_AreIdle(&loaders)) << pause;
        EXPECT_TRUE(shows(loaders.faces[0].picture, kFirstFace + left)) << pause;
        EXPECT_TRUE(shows(loaders.faces[1].picture, kFirstFace + right)) << pause;
        EXPECT_TRUE(shows(loaders.stage.picture, kFirstStagePicture + stage)) << pause;
        EXPECT_TRUE(loaders.stage.flags & kPictureLoaded);
    }
    Loaders_Term(&loaders);
}

} // namespace
