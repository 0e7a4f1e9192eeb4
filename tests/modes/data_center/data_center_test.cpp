// The data center's screens, as a player goes through them.
#include "modes/data_center/data_center.h"

#include "audio/netplay.h"
#include "battle/replay.h"
#include "battle/work.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/data_center/list.h"
#include "modes/data_center/menu.h"
#include "modes/data_center/password_entry.h"
#include "modes/data_center/replay_menu.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "sys/screen/dialog.h"
#include "tests/menus/clips_fixture.h"
#include "tests/run/folder.h"
#include "ui/accessibility.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// Runs the menu, the list and the password screen through one set of helpers. The overloads of
// press know how each screen spends a frame; the templates pick the right one by the type of the
// work.
class DataCenter : public WithClips {
protected:
    DataCenter()
    {
        constexpr i32 kSlot = 8, kArchive = 11;
        Screen_LoadArchive(kSlot, kArchive);
        // With -1 no plate is remembered, which the menu takes as coming in from outside rather
        // than returning from one of its screens.
        gProgress->dataCenterPlate = -1;
    }

    // The part of a frame that all screens share: it must come before their update, since it sets
    // the buttons that they read.
    static void press(u32 buttons)
    {
        Dma_ResetBuffers();
        Port_AdxTick();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
    }
    static void press(DcMenuWork *menu, u32 buttons)
    {
        press(buttons);
        DcMenu_Update(menu);
        DcMenu_Draw(menu);
        DcMenu_Input(menu);
    }
    static void press(DcPassWork *pass, u32 buttons)
    {
        press(buttons);
        DcPass_Update(pass);
        DcPass_Draw(pass);
        DcPass_Input(pass);
        // Loaders are served after the input, so a load that a button has started can begin in the
        // same frame.
        Loaders_Update(&pass->loaders);
    }
    static void press(DcListWork *list, u32 buttons)
    {
        press(buttons);
        DcList_Update(list);
        DcList_Draw(list);
        DcList_Input(list);
        Loaders_Update(&list->loaders);
    }

    template <class Work>
    static void press(Work *work, std::initializer_list<u32> buttons)
    {
        // Every button gets a frame of its own; a 0 in the list is a frame without buttons.
        for (const u32 button : buttons)
            press(work, button);
    }

    // Lets the animations and the guide come to their end.
    template <class Work>
    static void waitFor(Work *work, i32 state)
    {
        // Stops at the first frame in the wanted state, so it also catches states that pass by
        // themselves. After 1000 frames it reports a failure and the test goes on.
        for (i32 i = 0; i < 1000 && work->state != state; i++)
            press(work, 0);
        EXPECT_EQ(work->state, state);
    }
    template <class Work>
    static void wait(Work *work)
    {
        // For screens that settle without changing their state, where waitFor would have nothing
        // to look for.
        for (i32 i = 0; i < 40; i++)
            press(work, 0);
    }

    // Opens the menu and notes the guide's lines without pressing anything, until count lines have
    // been heard or 5000 frames have gone by.
    static std::vector<i32> listen(i32 count)
    {
        auto *menu = Heap_New<DcMenuWork>();
        DcMenu_Init(menu, kDcMenu);
        std::vector<i32> lines;
        for (i32 i = 0; i < 5000 && static_cast<i32>(lines.size()) < count; i++) {
            press(menu, 0);
            // A line stays for many frames and is noted once; the same line would count again only
            // after another one.
            if (lines.empty() || lines.back() != menu->guide.line)
                lines.push_back(menu->guide.line);
        }
        // The plate is remembered, so the next menu counts as a return unless the test sets -1
        // again.
        gProgress->dataCenterPlate = menu->plate;
        DcMenu_Term(menu);
        return lines;
    }

    template <class Work>
    static void visit(void init(Work *, i32), void term(Work *), i32 member)
    {
        // Measured before the work itself is allocated, so the comparison covers both the work and
        // whatever init and the 40 frames have taken from the heap.
        const i32 free = Heap_GetFreeSize();
        Ref<Work> work = Heap_New<Work>();
        init(work, member);
        wait(work.get());
        term(work);
        Heap_Free(work);
        EXPECT_EQ(Heap_GetFreeSize(), free) << member;
    }

    // Puts the cursor straight onto each letter's key and presses Cross, so typing doesn't depend
    // on how the cursor travels.
    static void type(DcPassWork *pass, const std::string &text)
    {
        for (const char letter : text) {
            for (i32 place = 0; place < 2 * kKeyRows * kKeyColumns; place++) {
                // Counts through both pages row by row: place 0 is the first key of page 0, place
                // kKeyColumns the first key of its second row, and place kKeyRows * kKeyColumns
                // the first key of page 1.
                const DcKeyCursor key = {place / (kKeyRows * kKeyColumns), place / kKeyColumns % kKeyRows,
                                         place % kKeyColumns};
                if (DcKey_Get(key) != letter)
                    continue;
                pass->key = key;
                break;
            }
            // A frame without buttons follows each letter.
            press(pass, {kGameCross, 0});
        }
    }
};

TEST_F(DataCenter, TheGuideKnowsWhoHasBeenThere)
{
    EXPECT_THAT(listen(7), ElementsAre(0, 1, 2, 3, 4, 10, 11));
    gProgress->dataCenterPlate = -1;
    gProgress->dataCenterVisits = 5;
    EXPECT_THAT(listen(4), ElementsAre(5, 6, 10, 11));
    // A remembered plate means a return from a screen, which has a line of its own and no
    // greeting.
    gProgress->dataCenterPlate = 1;
    EXPECT_THAT(listen(1), ElementsAre(22));
}

TEST_F(DataCenter, ScreensLeaveNothingBehind)
{
    // Each screen is opened, run and closed on the same heap; the member passed to init also names
    // the screen in a failure.
    visit(DcMenu_Init, DcMenu_Term, kDcMenu);
    visit(DcList_Init, DcList_Term, kDcList);
    visit(DcPass_Init, DcPass_Term, kDcPasswords);
}

// Of keys that fade out, too.
TEST_F(DataCenter, EveryKeyShowsItsOwnLetter)
{
    auto *pass = Heap_New<DcPassWork>();
    DcPass_Init(pass, kDcPasswords);
    FlashPlayer *keyboard = &pass->players[kPassKeyboard];
    // Finds the clip that shows a key's letter and copies its four texture coordinates: left, top,
    // right and bottom of a cell 32 wide and 40 high.
    const auto cellOf = [=](const char *key) {
        FlashClipRef letter;
        Flash_FindLabel(keyboard, key, "mc_text_input_code_a_on", &letter);
        const i32 *cell = keyboard->clips->clips[letter.index].draw.uv;
        return std::vector(cell, cell + 4);
    };
    press(pass, {0, 0});
    EXPECT_THAT(cellOf("mc_input_code_1_01"), ElementsAre(0, 0, 32, 40));
    // Row 2, key 12: the left edge is 11 * 32 = 352 and the top is 1 * 40 = 40.
    EXPECT_THAT(cellOf("mc_input_code_2_12"), ElementsAre(352, 40, 384, 80));
    EXPECT_THAT(cellOf("mc_input_code_4_10"), ElementsAre(288, 120, 320, 160));
    pass->key.page = 1;
    press(pass, 0);
    // The second page's letters begin four rows lower in the texture, at 4 * 40 = 160; key 5 is at
    // 4 * 32 = 128.
    EXPECT_THAT(cellOf("mc_input_code_1_05"), ElementsAre(128, 160, 160, 200));
    DcPass_Term(pass);
}

// A sailor with two items and one that steers a computer fighter.
constexpr ItemSet kItems = {{1, 2, 0, 0, 0, 0, 0, 136}};

TEST_F(DataCenter, APasswordBringsItsCharacter)
{
    const CharPassRecord sailor = {0, {1, 2, 0, 0, 0, 0, 0, 136}, 5, 0};
    auto *pass = Heap_New<DcPassWork>();
    DcPass_Init(pass, kDcPasswords);
    wait(pass);
    ChrPass_Encode(&sailor);
    std::string mistyped = ChrPass_GetText();
    // The replacement differs from the letter in either case, so the password is wrong for
    // certain.
    mistyped[10] = mistyped[10] == 'B' ? 'C' : 'B';
    type(pass, mistyped);
    press(pass, kGameCross); // the cursor has gone to OK
    EXPECT_EQ(pass->state, kPassWrong);
    press(pass, kGameCross);
    // One Triangle takes back one letter; the text must be empty before the right one is typed.
    for (i32 i = 0; i < kPasswordLength; i++)
        press(pass, kGameTriangle);
    // Read again without a new encoding, as another encoding of the same character would give
    // another text.
    type(pass, ChrPass_GetText());
    press(pass, kGameCross);
    ASSERT_EQ(pass->state, kPassFound);
    wait(pass);
    // Cross goes on to the choice of a slot, Down moves to the second one and Cross stores there,
    // which is why index 1 is filled and index 0 stays empty.
    press(pass, {kGameCross, kGameDown, kGameCross});
    EXPECT_EQ(pass->state, kPassStored);
    EXPECT_TRUE(gProgress->flags & ProgressRecord::kUnsaved);
    const StoredCharacter &stored = gSaveData->storedChars[1];
    EXPECT_EQ(stored.character, 0);
    EXPECT_EQ(stored.levels, 5);
    EXPECT_THAT(stored.items.items, testing::ElementsAreArray(kItems.items));
    EXPECT_EQ(gSaveData->storedChars[0].character, StoredCharacter::kEmpty);
    // After storing, the screen must leave by itself, without a button.
    for (i32 i = 0; i < 1000 && !(pass->flags & DcPassWork::kLeaving); i++)
        press(pass, 0);
    EXPECT_TRUE(pass->flags & DcPassWork::kLeaving);
    DcPass_Term(pass);
}

TEST_F(DataCenter, AStoredCharacterShowsHisPasswordAndCanGo)
{
    // Two neighbouring slots: 4 holds a proper character, 5 one that the game doesn't know.
    gSaveData->storedChars[4] = {kItems, 0, 5, 0, 0};
    gSaveData->storedChars[5] = {{{999}}, 0, 0, 0, 700};
    auto *list = Heap_New<DcListWork>();
    DcList_Init(list, kDcList);
    wait(list);
    // This way leads to slot 5, where Cross must open nothing; one Up then reaches slot 4.
    press(list, {kGameRight, kGameCross, kGameDown, kGameDown, kGameCross});
    EXPECT_EQ(list->state, kListSlots) << "an unknown character is none";
    press(list, {kGameUp, kGameCross});
    ASSERT_EQ(list->state, kListDetails);

    // The set is {1, 2, 0, 0, 0, 0, 0, 136}: the first Down goes from place 0 to 1, the second
    // past the five zeros to place 7.
    press(list, {kGameCross, kGameDown, kGameDown});
    EXPECT_EQ(list->item, 7) << "empty places are skipped";
    press(list, {kGameCross, kGameCross, kGameTriangle, kGameDown, kGameCross});
    EXPECT_EQ(list->state, kListPassword);
    // The password on show is decoded again, which proves that it describes the items of this very
    // slot.
    CharPassRecord record{};
    EXPECT_TRUE(ChrPass_Decode(&record, ChrPass_GetText()));
    EXPECT_THAT(record.slots, testing::ElementsAreArray(kItems.items));

    press(list, {kGameCross, kGameDown, kGameCross});
    wait(list);
    // Cross without moving takes No, so the details come back and the character remains.
    press(list, kGameCross);
    waitFor(list, kListDetails);
    EXPECT_EQ(gSaveData->storedChars[4].character, 0) << "the cursor begins at No";
    // The cursor is still on the same entry, so Cross asks again; Left is what chooses Yes.
    press(list, kGameCross);
    wait(list);
    press(list, {kGameLeft, kGameCross});
    // The notice of the deletion passes without a button and gives way to the slots, so both
    // states are awaited in turn.
    waitFor(list, kListDeleted);
    waitFor(list, kListSlots);
    EXPECT_EQ(gSaveData->storedChars[4].character, StoredCharacter::kEmpty);
    EXPECT_TRUE(gProgress->flags & ProgressRecord::kUnsaved);
    DcList_Term(list);
}

// Adds a recorded battle and a memory card in a folder of its own. The replay screen keeps its
// work in gReplayMenu, so its helpers take no work pointer.
class ReplayMenu : public DataCenter {
protected:
    ReplayMenu()
    {
        setenv("KLW_SAVES", saves.path().c_str(), 1);
        BattleSetup_Clear();
        BattleSetup *battle = Battle_GetSetup();
        battle->sides[0].memberCount = battle->sides[1].memberCount = 1;
        // Fighter 5 marks the recorded battle; the test changes the setup later and sees by this
        // number whether the replay has brought it back.
        battle->sides[1].members[0].character = 5;
        BattleReplay_Begin(battle);
    }

    // Returns the step that follows, or -1 while the menu is open.
    static i32 play(u32 buttons)
    {
        i32 step = -1;
        press(buttons);
        ReplayMenu_Update();
        ReplayMenu_Draw();
        // Once the menu leaves, neither its input nor the card is served any more.
        if (ReplayMenu_CheckLeave(&step))
            return step;
        ReplayMenu_Input();
        ReplayMenu_WatchCard();
        return -1;
    }

    static void open(bool saving)
    {
        gProgress->replayFlags = saving ? ProgressRecord::kReplayWaits : 0;
        ReplayMenu_Init(kDcReplays);
        // The card is read over several frames, and until kScanned is set the slots aren't known.
        for (i32 i = 0; i < 1000 && !(gReplayMenu->flags & ReplayMenuWork::kScanned); i++)
            play(0);
        play(0);
    }

    // Confirms the slot and says yes to the question.
    static i32 confirm()
    {
        play(kGameCross);
        // The question opens some frames after Cross, and its dialog must have choices before Left
        // can pick Yes.
        for (i32 i = 0; i < 200 && !(Dialog_IsOpen() && gDialog->choices); i++)
            play(0);
        play(kGameLeft);
        i32 step = play(kGameCross);
        // Saving or loading takes many frames; the loop ends with the step that follows, or with
        // -1 after 3000 frames. The menu is closed either way.
        for (i32 i = 0; i < 3000 && step < 0; i++)
            step = play(0);
        ReplayMenu_Term();
        return step;
    }

    TestFolder saves;
};

TEST_F(ReplayMenu, AreSavedAfterABattleAndWatchedLater)
{
    gProgress->duelKind = 1;
    open(true);
    play(kGameDown);
    EXPECT_EQ(confirm(), kStepDuelTeamSelect);
    EXPECT_EQ(gProgress->replayCursor, 1);

    // Another fighter takes the place of number 5, so finding 5 at the end can only come from the
    // replay.
    Battle_GetSetup()->sides[1].members[0].character = 10;
    // Back to the first slot, which is empty because the replay went into the second.
    gProgress->replayCursor = 0;
    open(false);
    play(kGameCross);
    EXPECT_EQ(gReplayMenu->state, kReplayIdle) << "the slot is empty";
    play(kGameDown);
    EXPECT_TRUE(gReplayMenu->flags & ReplayMenuWork::kHasReplay);
    EXPECT_EQ(confirm(), 1);
    EXPECT_TRUE(BattleReplay_IsLoaded());
    EXPECT_EQ(Battle_GetSetup()->sides[1].members[0].character, 5);
    char name[64];
    EXPECT_TRUE(Port_CachedFighterName(5, name, sizeof name)) << "replays are told apart by their fighters' names";
}

} // namespace
