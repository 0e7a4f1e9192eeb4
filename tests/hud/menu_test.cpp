/*
 * Drives the menus of a battle with pad presses and checks which items they offer, how long they
 * take to close and what result the battle gets. The fixture starts a paused battle and sends
 * presses that last one update; TrainingTest calls the items' functions directly instead. Network
 * mode, rules and pads are globals that the menus read, so tests set them before they begin a
 * menu. Other tests cover the skill lists' script, the result menu of tag battles and the
 * spectator's menu.
 */
#include "battle/tag.h"
#include "battle/tag/result.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "core/input/devices.h"
#include "core/input/mapping.h"
#include "hud/menu/battle_menu.h"
#include "hud/menu/pause_menu.h"
#include "hud/menu/text_list.h"
#include "hud/menu/texts.h"
#include "hud/menu/training.h"
#include "menus/port_screen.h"
#include "net/match/match.h"
#include "net/match/rules.h"
#include "online/rooms/state.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/font/font.h"
#include "sys/pads/pad.h"
#include "tests/gs/recording_backend.h"
#include "tests/sys/game_picture.h"
#include "ui/overlay.h"

#include <SDL3/SDL_events.h>
#include <gtest/gtest.h>

#include <string>

namespace {

class PauseMenuTest : public testing::Test {
protected:
    PauseMenuTest()
    {
        startGameWithPictures();
        gCommonRes->battleMenu = static_cast<u8 *>(File_LoadSync(6, nullptr));
    }
    // The mode is global and would make the next test's battle an online one.
    ~PauseMenuTest() override { sMode = kOffline; }

    static void begin(i32 mode)
    {
        Battle_ClearWork();
        Battle_GetSetup()->mode = mode;
        // The pause menu belongs to a paused battle, and closing it takes this flag away again,
        // which several tests check.
        gBattleWork.flags |= BattleWork::kPaused;
        PauseMenu_Init();
        PauseMenu_Reset();
    }

    // The press is cleared afterwards, so it counts for one update. The result is 0 once the menu
    // has closed.
    static i32 update(u32 pressed, i32 which = 0, i32 pad = 0)
    {
        gPad[pad].gamePressed = gPad[pad].gameRepeat = pressed;
        const i32 stays = PauseMenu_Update(pad, which);
        gPad[pad].gamePressed = gPad[pad].gameRepeat = 0;
        return stays;
    }

    static void wait(i32 which = 0)
    {
        // Enough updates for a menu to finish opening or closing, during which presses may not
        // count.
        for (i32 i = 0; i < 8; i++)
            update(0, which);
    }

    // Finds an item by its result and not by its place, since the items differ between modes. The
    // steps are limited by the item count, so a missing item fails the test and doesn't hang it.
    static void choose(i32 result, i32 which = 0)
    {
        BtlMenuDef *menu = PauseMenu_GetMenu(which);
        for (i32 i = 0; menu->items[menu->cursor].result != result; i++) {
            ASSERT_LT(i, menu->count) << "no item " << result;
            update(kGameDown, which);
        }
        update(kGameCross, which);
        wait(which);
    }

    // Starts a new menu each time, because the items on offer are settled when it begins, and one
    // update lets it take the network mode and the pad into account.
    static std::vector<i32> results(i32 which, i32 pad = 0)
    {
        begin(kModeFree);
        update(0, which, pad);
        std::vector<i32> found;
        const BtlMenuDef *menu = PauseMenu_GetMenu(which);
        for (i32 i = 0; i < menu->count; i++)
            if (!menu->items[i].isDisabled)
                found.push_back(menu->items[i].result);
        return found;
    }
};

TEST_F(PauseMenuTest, AsksBeforeTheBattleEnds)
{
    begin(kModeFree);
    wait();
    choose(kResultMainMenu);
    update(kGameCross); // "no" is lit
    wait();
    EXPECT_FALSE(BattleResult_IsAborted());

    choose(kResultMainMenu);
    // The question opens with "no" lit again, so one step up reaches "yes".
    update(kGameUp);
    update(kGameCross);
    EXPECT_TRUE(BattleResult_IsAborted());
    EXPECT_EQ(BattleResult_GetReason(), 8u);
}

TEST_F(PauseMenuTest, ClosesInSixSteps)
{
    begin(kModeFree);
    wait();
    EXPECT_TRUE(update(kGameStart));
    // After the press, five updates keep the menu and the battle paused; the sixth ends both.
    for (i32 i = 0; i < 5; i++)
        EXPECT_TRUE(update(0)) << i;
    EXPECT_TRUE(gBattleWork.flags & BattleWork::kPaused);
    EXPECT_FALSE(update(0));
    EXPECT_FALSE(gBattleWork.flags & BattleWork::kPaused);
    EXPECT_FALSE(BtlMenu_IsActive());
}

TEST_F(PauseMenuTest, RematchNeedsNoQuestionAndStartDoesNotCloseIt)
{
    begin(kModeFree);
    wait(1);
    // The menu after a fight has nothing to go back to, so Start must leave it open.
    update(kGameStart, 1);
    wait(1);
    EXPECT_EQ(PauseMenu_GetMenu(1)->state, BtlMenuDef::kOpen);
    choose(kResultRematch, 1);
    EXPECT_EQ(BattleResult_GetReason(), BattleResult::kFightAgain);
}

TEST_F(PauseMenuTest, BelongsToAllWhileItsOwnerHasNoController)
{
    constexpr i32 kOwner = 1;
    begin(kModeFree);
    // Presses on pad 0 while the menu belongs to pad 1. update() touches the owner's pad alone, so
    // the other one is set and cleared here.
    const auto otherMoves = [] {
        const i32 before = PauseMenu_GetMenu(0)->cursor;
        gPad[0].gamePressed = kGameDown;
        update(0, 0, kOwner);
        gPad[0].gamePressed = 0;
        return PauseMenu_GetMenu(0)->cursor != before;
    };
    for (i32 i = 0; i < 8; i++)
        update(0, 0, kOwner);
    EXPECT_TRUE(otherMoves());
    sMode = kHost;
    EXPECT_FALSE(otherMoves()) << "the owner plays elsewhere";
    sMode = kOffline;
    // One assigned key counts as a controller, so the menu is the owner's own again.
    PortInput_Keys(kOwner)[0] = SDL_SCANCODE_T;
    EXPECT_FALSE(otherMoves()) << "the owner has a key";
}

TEST_F(PauseMenuTest, HudSwitchClosesItAtOnce)
{
    begin(kModeFree);
    wait();
    BtlMenuDef *menu = PauseMenu_GetMenu(0);
    while (menu->items[menu->cursor].result != kTextHud)
        update(kGameDown);
    // The very update of the press closes the menu, without the steps that Start takes.
    EXPECT_FALSE(update(kGameCross));
    EXPECT_FALSE(gBattleWork.flags & BattleWork::kPaused);
}

TEST_F(PauseMenuTest, OnlineMatchesLeaveTheDisc)
{
    using Results = std::vector<i32>;
    // The numbers are the items' results, in the order of the menu.
    const Results offline = results(1);
    EXPECT_EQ(offline, Results({19, 13, 14, 15, 23, 24}));

    sMode = kHost;
    sSession = true;
    EXPECT_EQ(results(1), Results({19, 13, 15}));
    online::rankedActive = true;
    EXPECT_EQ(results(1), Results({15}));
    EXPECT_EQ(results(0), Results({0, 0, kTextHud, 15}));

    online::rankedActive = false;
    // The owner is now on the second side: pad 1 is offered 14, and pad 0 is not.
    sRules |= 2 << kRulesOwnerSide;
    EXPECT_EQ(results(0, 0), Results({0, 0, kTextHud, 13}));
    EXPECT_EQ(results(0, 1), Results({0, 0, kTextHud, 13, 14}));
    EXPECT_EQ(results(1, 0), Results({19, 13}));
    EXPECT_EQ(results(1, 1), Results({19, 13, 14}));
    sRules |= kRulesOwnerDecides;
    EXPECT_EQ(results(1, 1), Results({14, 29}));

    // Session and rules are still set, but offline they must not matter.
    sMode = kOffline;
    EXPECT_EQ(results(1), offline);
}

TEST_F(PauseMenuTest, MenusWithoutItemsOrPadsStandStill)
{
    begin(kModeFree);
    BtlMenuItem items[2] = {};
    items[0].isDisabled = items[1].isDisabled = 1;
    BtlMenuDef all = BtlMenu_PlainLevel(items, 2), none = BtlMenu_PlainLevel(nullptr, 0);
    // A cursor beyond the two items has to come back to 0 before it is used as an index.
    all.cursor = 7;
    for (BtlMenuDef *menu : {&all, &none}) {
        menu->state = BtlMenuDef::kOpen;
        for (const u32 pressed : {u32{kGameUp}, u32{kGameDown}, u32{kGameCross}}) {
            gPad[0].gamePressed = pressed;
            BtlMenu_Update(1, nullptr, menu, 0);
            // -1 stands for no pad, so nothing may be read from gPad with it.
            BtlMenu_Update(1, nullptr, menu, -1);
        }
        EXPECT_EQ(menu->cursor, 0);
    }
}

TEST_F(PauseMenuTest, EveryKindOfBattleHasItsMenu)
{
    // Counts on the modes being numbered without gaps from kModeFree to kModeDemo.
    for (i32 mode = kModeFree; mode <= kModeDemo; mode++) {
        begin(mode);
        update(0);
        ASSERT_TRUE(PauseMenu_GetMenu(0)) << mode;
        EXPECT_GT(BtlMenu_GetWidth(PauseMenu_GetMenu(0)), 128) << mode;
    }
    begin(kModeMission);
    EXPECT_FALSE(PauseMenu_GetMenu(0));
    // Without a menu there is nothing to wait for, so the first update already says that it has
    // closed.
    EXPECT_FALSE(update(0));
}

TEST_F(PauseMenuTest, SkillListsAreCountedForThePad)
{
    // In the first list, "$" begins a page and "*" an entry; "#" is no entry, and "@" ends the
    // list before d, which leaves a and b on the first of two pages. The second list has an entry
    // before any page, a page 0 that is not counted, and lines for other pads. The rest are cut
    // short, empty or null.
    struct {
        const char16_t *text;
        i32 pages, entries; // of the first page
    } const kLists[] = {
        {u"\xFEFF!F$1A\n!F*000a\n!F#about\n!F*000b\n!F$2B\n!F*000c\n!F@\n!F*000d\n", 2, 2},
        {u"\xFEFF!F*000lost\n!F$0Bad\n!F$4A\r\n!3*000never\r\n!2*000other\r\n!1*000a", 1, 1},
        {u"\xFEFF!F$1A\n!F&999*000a\n!F&12*000b\n!F*", 1, 2},
        {u"\xFEFF", 0, 0},
        {u"", 0, 0},
        {nullptr, 0, 0},
    };
    begin(kModeLesson); // the first type of pad
    for (const auto &list : kLists) {
        BtlMenu_SetScript(reinterpret_cast<const u16 *>(list.text));
        BtlText_CountEntries();
        EXPECT_EQ(gBtlMenu->lists[0].pageCount, list.pages);
        EXPECT_EQ(gBtlMenu->lists[0].pages[0].entries, list.entries);
    }
}

// Two of the icons' characters count as part of a name.
TEST_F(PauseMenuTest, ANameIsNarrowerWhereItWouldReachItsIcons)
{
    constexpr i32 kIcons = 68;
    const std::u16string name = u"Splash of the Deep", list = u"\xFEFF!F$1A\n!F*000" + name + u"\n!F@";
    begin(kModeLesson);
    BtlMenu_SetScript(reinterpret_cast<const u16 *>(list.c_str()));
    BtlText_CountEntries();
    for (const i32 spare : {0, 60}) {
        // Static because 4096 packets of 8 bytes would take 32 KB of the stack.
        static u64 packets[4096];
        u64 *cursor = packets;
        BtlText_DrawList(&cursor, {0, 0, Font_GetWidth(name.c_str()) + kIcons + spare, 200});
        // Font_AllocCmd gives the place for the next command, so the one before it is the last
        // drawn, the name.
        const FontCmd &drawn = Font_AllocCmd()[-1];
        EXPECT_EQ(drawn.scaleX < 1.0_r, spare == 0);
    }
}

TEST_F(PauseMenuTest, EntriesAreFoundThroughAllPages)
{
    begin(kModeFree);
    BtlMenu_SetNameList(
        reinterpret_cast<const u16 *>(u"\xFEFF!F$1A\n!F*012Kick\n!3$2B\n!3&001*000Punch\n!F@\n!F*000no\n"));
    // The text found runs on to the end of the script, so only its beginning is compared.
    EXPECT_TRUE(std::u16string_view(BtlText_FindEntry(0)).starts_with(u"Kick\n"));
    EXPECT_TRUE(std::u16string_view(BtlText_FindEntry(1)).starts_with(u"Punch\n"));
    // The index counts on from page to page, and the entry after "@" is not part of the list.
    EXPECT_FALSE(BtlText_FindEntry(2));
}

TEST(MenuTexts, LettersComeFromUtf8AndOtherBytesStay)
{
    char16_t text[8];
    // Two and three bytes make one letter each. F0 is not followed by the bytes it announces, and
    // C3 is the last one, so both are kept as letters of their own value.
    BtlMenu_Widen(text, 8, "\u00E9\u20AC\xF0x\xC3");
    EXPECT_EQ(std::u16string_view(text), u"\u00E9\u20AC\u00F0x\u00C3");
    // Room for three includes the terminator, so two letters remain.
    BtlMenu_Widen(text, 3, "abcd");
    EXPECT_EQ(std::u16string_view(text), u"ab");
}

TEST_F(PauseMenuTest, TagBattlesEndAsTheirMenuSays)
{
    const auto press = [](u32 button) {
        gPad[0].gamePressed = gPad[0].gameRepeat = button;
        const i32 isDecided = TagBattle_ResultUpdate();
        gPad[0].gamePressed = gPad[0].gameRepeat = 0;
        return isDecided;
    };
    begin(kModeFree);
    DemoCam_Init();
    TagBattle_ResultBegin();
    EXPECT_EQ(std::u16string_view(BtlMenu_GetItemText(kTextTagResult)), u"DRAW");
    // The first 29 updates ignore presses, so a button still held from the fight decides nothing.
    // The 30th counts: here it moves the cursor down and Start then takes that item, while further
    // below Cross takes the first one, another fight.
    for (i32 i = 1; i < 30; i++)
        EXPECT_FALSE(press(kGameCross));
    EXPECT_FALSE(press(kGameDown));
    EXPECT_TRUE(press(kGameStart));
    EXPECT_TRUE(BattleResult_IsAborted());
    EXPECT_EQ(BattleResult_GetReason(), 0u);
    EXPECT_EQ(TagBattle_TakeReturn(), 1);
    EXPECT_FALSE(sTagResultActive);

    TagBattle_ResultBegin();
    for (i32 i = 1; i < 30; i++)
        press(0);
    EXPECT_TRUE(press(kGameCross));
    EXPECT_EQ(BattleResult_GetReason(), BattleResult::kFightAgain);
}

class TrainingTest : public PauseMenuTest {
protected:
    TrainingTest() { begin(kModeTraining); }

    // Calls the item's function as if it had been chosen, so a test needs no way through the menu;
    // several times moves a setting on by as many steps.
    static void set(i32 page, i32 index, i32 times = 1)
    {
        BtlMenuDef *level = Training_Menu() + page;
        const BtlMenuItem &item = level->items[index];
        const BtlMenuCallArgs args = {level, item.result, 0, 0, 1};
        while (times--)
            item.call.get()(&args);
    }

    static u32 filter(i32 actor, u32 buttons)
    {
        // A stick at rest, so that the buttons are the only input.
        u8 stick[2] = {0x7F, 0x7F};
        Training_FilterInput(actor, &buttons, stick);
        return buttons;
    }
};

TEST_F(TrainingTest, ItsRowsStandInTheMiddleOfTheirFrame)
{
    BtlMenuDef *menu = Training_Menu();
    menu->state = BtlMenuDef::kOpen;
    BtlMenu_SetTop(menu);
    BtlMenu_SetActive();
    BtlMenu_DrawAll();
    const FontCmd *rows = Font_AllocCmd(); // as they were drawn
    const i32 height = BtlMenu_GetHeight(menu), top = (448 - height) / 2;
    // The space above the first row must equal the space below the last. A row's y is its upper
    // edge, so the glyph's height is taken off below.
    EXPECT_NEAR(rows[0].y - top, top + height - rows[menu->count - 1].y - Font_GetGlyphHeight(), 1);
}

TEST_F(TrainingTest, RecordsAndRepeats)
{
    set(3, 1);
    // While recording, the player steers the opponent, whose buttons pass unchanged, and his own
    // fighter gets none.
    EXPECT_EQ(Training_ControlledActor(), 1);
    for (const u32 buttons : {0x10u, 0x20u, 0x40u})
        EXPECT_EQ(filter(1, buttons), buttons);
    EXPECT_EQ(filter(0, 0x10), 0u);
    set(3, 2);
    EXPECT_EQ(Training_ControlledActor(), 0);
    // The recording replaces the opponent's own 0x80 and starts over after its three frames, so
    // the fourth is 0x10 again.
    for (const u32 buttons : {0x10u, 0x20u, 0x40u, 0x10u})
        EXPECT_EQ(filter(1, 0x80), buttons);

    set(3, 1);
    // One frame more than a slot holds: the recording ends by itself, keeps 900 frames and gives
    // the player his fighter back.
    for (i32 i = 0; i < 901; i++)
        filter(1, 0x10);
    EXPECT_EQ(Training_ControlledActor(), 0);
    EXPECT_EQ(std::u16string_view(Training_Text(0x7230)), u"Slot 1  900/900");
}

TEST_F(TrainingTest, DelaysOnlyThePlayer)
{
    set(4, 0, 2);
    std::vector<u32> seen;
    for (const u32 buttons : {1u, 2u, 8u, 16u})
        seen.push_back(filter(0, buttons));
    // Two steps of the setting delay by two frames: the first two are empty, then 1 and 2 arrive,
    // while 8 and 16 are still waiting.
    EXPECT_EQ(seen, std::vector<u32>({0, 0, 1, 2}));
    EXPECT_EQ(filter(1, 8), 8u);
}

TEST_F(TrainingTest, OnlyInTraining)
{
    // Changed after the training menu was set up, so its state exists and the mode alone must
    // switch it off.
    Battle_GetSetup()->mode = kModeFree;
    EXPECT_EQ(Training_ControlledActor(), -1);
    EXPECT_EQ(filter(0, 4), 4u);
}

TEST_F(PauseMenuTest, ASpectatorOpensAndClosesAMenuOfHisOwn)
{
    constexpr i32 kQuit = 4, kKeepSearching = 9, kNone = 99;
    begin(kModeFree);
    gPortSpecMenuAsk = 1;
    EXPECT_EQ(PortSpecMenu_Frame(1), 0) << "players have none";
    sMode = kSpectator;
    // The call before has used up the request, though it opened nothing; otherwise the menu would
    // appear here.
    EXPECT_EQ(PortSpecMenu_Frame(1), 0) << "what a player asked for is forgotten";
    const RecordingBackend renderer; // pads are read with one only
    SDL_Event start{};
    start.type = SDL_EVENT_KEY_DOWN;
    start.key.scancode = SDL_SCANCODE_RETURN;
    Devices_Read(0); // presses are noted from the first read on
    SDL_PushEvent(&start);
    for (const i32 isFight : {0, 1}) {
        gPortBtlMenuLive = isFight;
        EXPECT_EQ(PortSpecMenu_Frame(1), 0) << "what he pressed before the fight, too";
        // exchange reads the request and clears it, so the second pass sees only its own.
        EXPECT_EQ(gPortSettingsRequest.exchange(0), !isFight) << "he can leave there until it begins";
    }
    // The same request opens the menu and, made again, closes it; eight frames let either finish.
    for (const i32 isThere : {1, 0}) {
        gPortSpecMenuAsk = 1;
        for (i32 i = 0; i < 8; i++)
            PortSpecMenu_Frame(1);
        EXPECT_EQ(PortSpecMenu_Frame(1), isThere);
    }
    gPortSpecMenuAsk = 1;
    PortSpecMenu_Wait();
    EXPECT_EQ(gPortSettingsRequest.exchange(0), 1) << "so does who waits for the host";
    // The flag alone would show the pause menu, but the mode is still that of a spectator.
    gBattleWork.flags |= BattleWork::kMenuShown;
    EXPECT_TRUE(PauseMenu_IsHidden()) << "the pause menu is the players'";
    EXPECT_EQ(std::u16string(PortSpecMenu_Text(kQuit)), u"Stop Watching");
    EXPECT_EQ(std::u16string(PortSpecMenu_Text(kKeepSearching)), u"Keep Searching");
    EXPECT_EQ(std::u16string(PortSpecMenu_Text(kNone)), u"");
}

} // namespace
