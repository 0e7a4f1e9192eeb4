/*
 * Drives the online hub without a window: tests put buttons into the pad, call a screen's input
 * function and check the hub's state, its notices, its spoken text or what was drawn. The fixture
 * starts the game and puts a new hub into sQv, which input and drawing code share. Where a look is
 * tested, two drawings of slightly different states are compared, so no expected picture has to be
 * stored. Lobby, room list and chat live in globals of their own, which the tests that need them
 * fill in first.
 */
#include "menus/hub/hub.h"

#include "core/files/build_identity.h"
#include "core/settings.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "main/game_main.h"
#include "main/progress.h"
#include "menus/hub/help/ranked_rules.h"
#include "menus/hub/parts.h"
#include "menus/hub/texts/text.h"
#include "menus/hub/view.h"
#include "menus/hub_typing.h"
#include "menus/port_screen.h"
#include "menus/roster.h"
#include "net/match/match.h"
#include "online/profile.h"
#include "online/update.h"
#include "peer/tag/client.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "tests/places.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "tests/sys/drawn.h"
#include "ui/accessibility.h"

#include <SDL3/SDL_events.h>
#include <SDL3/SDL_timer.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <set>
#include <string>
#include <sys/resource.h>

namespace {

class Hub : public testing::Test {
protected:
    Hub()
    {
        const std::filesystem::path game = kGameProgram;
        // The fonts are looked for beside the game program, since the test program may lie in
        // another folder.
        setenv("KLW_FONTS", (game.parent_path() / "fonts").c_str(), 1);
        setenv("KLW_GS", "none", 1);
        setenv("KLX_RENDER_TEST", "1", 1);
        Game_Init();
        sQv = Heap_New<QvHub>();
    }

    void press(HubInput *input, u32 buttons)
    {
        // Both fields get the buttons, as a screen may read either of them. They stay set until a
        // later call replaces them.
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        input(true);
    }
};

// One step of the cursor: from column and row, by one button, to toColumn and toRow.
struct KeyMove {
    const char *name;
    const HubKeypad *keypad;
    i32 column, row;
    u32 button;
    i32 toColumn, toRow;
};

TEST_F(Hub, TheKeypadsCursorSkipsBlankKeysAndGoesRound)
{
    // Rows 0 to 4 hold keys and row 5 the wide buttons, where the column is that of a button's
    // left end. Going up from column 4 therefore ends at 2, on the button that reaches below
    // column 4. A keypad without buttons goes from row 4 straight back to row 0.
    const KeyMove moves[] = {
        {"to the key below", &kAddressKeypad, 0, 3, kGameDown, 0, 4},
        {"down to a blank key", &kAddressKeypad, 5, 3, kGameDown, 2, 4},
        {"right over the blank keys", &kAddressKeypad, 2, 4, kGameRight, 0, 4},
        {"left over the blank keys", &kAddressKeypad, 0, 4, kGameLeft, 2, 4},
        {"to a wide button", &kAddressKeypad, 2, 4, kGameDown, 0, 5},
        {"to the second row of buttons", &kCodeKeypad, 6, 4, kGameDown, 0, 5},
        {"beside the only button", &kCodeKeypad, 0, 5, kGameRight, 0, 5},
        {"from the last row to the first", &kCodeKeypad, 0, 5, kGameDown, 0, 0},
        {"a room's code needs no address", &kTagCodeKeypad, 6, 4, kGameDown, 6, 0},
        {"right of the last button", &kNameKeypads[0], 7, 5, kGameRight, 0, 5},
        {"left of the last button", &kNameKeypads[0], 7, 5, kGameLeft, 5, 5},
        {"up from the first row", &kNameKeypads[0], 4, 0, kGameUp, 2, 5},
    };
    for (const KeyMove &move : moves) {
        sQv->keyCol = move.column;
        sQv->keyRow = move.row;
        // The arrows work by gameRepeat alone. With nothing newly pressed no key is typed, which
        // is why Qv_PadUpdate has to return 0.
        gPad[0].gamePressed = 0;
        gPad[0].gameRepeat = move.button;
        EXPECT_EQ(Qv_PadUpdate(*move.keypad), 0) << move.name;
        EXPECT_EQ(sQv->keyCol, move.toColumn) << move.name;
        EXPECT_EQ(sQv->keyRow, move.toRow) << move.name;
    }
}

TEST_F(Hub, ReturnPressesTheButtonThatTheArrowsHaveGoneTo)
{
    const auto pressReturn = [this] {
        SDL_Event event{};
        event.type = SDL_EVENT_KEY_DOWN;
        event.key.scancode = SDL_SCANCODE_RETURN;
        event.key.timestamp = SDL_GetTicksNS();
        PortInput_QvoEvent(&event);
        // No pad button is given, so whatever happens comes from the Return key of the event.
        press(HubJoin_Input, 0);
    };
    Qv_OpenCode(0);
    // Nothing has been typed yet, so handing in the code brings up the notice instead of a search.
    pressReturn();
    EXPECT_STREQ(sQv->notice, "A ROOM CODE HAS SIX LETTERS AND NUMBERS");
    sQv->keyRow = 5; // "BY ADDRESS"
    pressReturn();
    EXPECT_EQ(sQv->screen, kHubAddress);
}

TEST_F(Hub, OpensTheCommunityPageOnlyWhenThereIsOne)
{
    const auto heard = [this] {
        testing::internal::CaptureStderr();
        press(HubHome_Input, kGameSquare);
        return testing::internal::GetCapturedStderr();
    };
    // An empty setting and an address that isn't a web page both leave the button without effect.
    for (const char *none : {"", "file:///etc/passwd"}) {
        Port_SettingTextSave("community_page", none);
        EXPECT_EQ(heard(), "") << none;
    }
    Port_SettingTextSave("community_page", "https://localhost");
    EXPECT_EQ(heard(), "klx community: activation verified\n");
}

TEST_F(Hub, TheLongestRankedRulesFitIntoTheirPanel)
{
    constexpr float kTop = 96, kPanelEnd = 318;
    RankedView ranked{};
    // Both optional rules and a penalty of three digits make the text as long as it gets here.
    ranked.streakScoring = ranked.monthlyReset = 1;
    ranked.forfeitPenalty = 100;
    for (const char *language : {"en", "es", "pt"}) {
        setenv("KLX_UI_LANGUAGE_TEST", language, 1);
        // The function returns the height at which its text ends, so it can be compared with the
        // panel's lower edge.
        EXPECT_LT(float(RankedRules_Draw(ranked, Real(kTop))), kPanelEnd) << language;
    }
}

TEST_F(Hub, WhatStandsOnAPageCanBeHeard)
{
    const auto hear = [](void (*focus)(char *, i32)) {
        char text[1024];
        focus(text, sizeof text);
        return std::string(text);
    };
    sQv->rankedPage = 1;
    EXPECT_EQ(hear(HubRanked_Focus), "Global Top: Loading Global Top...");
    sQv->rankedPage = 2;
    EXPECT_NE(hear(HubRanked_Focus).find("Fair play. If you leave a match early"), std::string::npos);
    sRooms = {};
    sRooms.count = 1;
    // The 0 is spoken as "Duel" and the last two numbers as "1/8", while the room's code isn't
    // read out.
    sRooms.rooms[0] = {"ABC234", "anna", 0, 1, 8};
    EXPECT_EQ(hear(HubRoomList_Focus), "anna. Duel  1/8");
}

TEST_F(Hub, ANameKeepsNineteenCharactersOfItsKeypad)
{
    // The ñ arrives as two separate bytes, and both are refused like the other characters that the
    // keypad lacks.
    for (const char c : std::string("~\t@/ñA b")) // only the last three
        Qv_NameAdd(c);
    EXPECT_STREQ(sQv->name, "A b");
    for (i32 i = 0; i < 30; i++)
        Qv_NameAdd('z');
    // Three characters are there already, so 16 of the 30 still fit and the rest are dropped: 3 +
    // 16 = 19.
    EXPECT_EQ(std::string(sQv->name), "A b" + std::string(16, 'z'));
}

TEST_F(Hub, WholeLettersAreDeleted)
{
    std::strcpy(sQv->name, "Jos\xC3\xA9"); // as F1 takes it
    // The length counts bytes: three letters and the two bytes of the é.
    sQv->nameLen = 5;
    // The first call has to take both bytes of the é, or half a character would stay. The fifth
    // finds an empty name and must leave it so.
    for (const char *rest : {"Jos", "Jo", "J", "", ""}) {
        Qv_NameBack();
        EXPECT_STREQ(sQv->name, rest);
    }
}

TEST_F(Hub, StoredSettingsOutOfRangeGiveTheUsualOnes)
{
    // A case stores one setting, reads them all and checks the field that depends on it, whose
    // name may differ from the setting's. Ports show the limits: 1023 and 65536 give 7000, while
    // 1024 is kept.
    const struct {
        const char *setting;
        i32 stored;
        i32 QvHub::*field;
        i32 value;
        i32 usual;
    } cases[] = {
        {"tag_team_size", 5, &QvHub::tagFormat, 1, 2},   {"tag_team_left", 6, &QvHub::teamRight, 2, 2},
        {"tag_team_right", 5, &QvHub::tagFormat, 3, 2},  {"tag_team_cpu", 2, &QvHub::cpuFill, 0, 1},
        {"net_port", 1023, &QvHub::port, 7000, 7000},    {"net_port", 65536, &QvHub::port, 7000, 7000},
        {"net_port", 1024, &QvHub::port, 1024, 7000},    {"net_delay2", 7, &QvHub::inputDelay, -1, -1},
        {"net_speed_host", 99, &QvHub::speed, 114, 114}, {"qvo_spar_foe", 161, &QvHub::sparFoe, 31, 31},
        {"qvo_spar_foe", 160, &QvHub::sparFoe, 0, 31}, // the sample data doesn't have him
    };
    sTagHomeEntry = kSectionHub;
    for (const auto &c : cases) {
        Port_SettingSave(c.setting, c.stored);
        Hub_ReadSettings();
        EXPECT_EQ(sQv->*c.field, c.value) << c.setting << " " << c.stored;
        // Several settings can work on one field, as the sizes of both teams do on tagFormat, so
        // the usual value is put back before the next case.
        Port_SettingSave(c.setting, c.usual);
    }
}

TEST_F(Hub, WhoWaitsTrainsWithAnybodyWhomTheDataHas)
{
    sQv->leaving = 1; // no search is asked for news
    const auto countFighters = [this](u32 button) {
        std::set<i32> seen;
        // Fighters' numbers end at 160, so 161 steps are enough to come round to the start even if
        // none were skipped.
        for (i32 i = 0; i < 161; i++) {
            press(HubWaiting_Input, button);
            EXPECT_TRUE(ChrTbl_IsOnDisc(sQv->sparMe, 0, 0)) << sQv->sparMe;
            seen.insert(sQv->sparMe);
        }
        return seen.size();
    };
    const size_t all = countFighters(kGameRight);
    EXPECT_GT(all, 1u);
    // Both directions have to meet equally many fighters, or one of them would skip somebody.
    EXPECT_EQ(countFighters(kGameLeft), all);
    // These buttons may jump over fighters, so their count is left aside and the check inside the
    // loop does the work.
    countFighters(kGameR1);
    countFighters(kGameL1);
}

TEST_F(Hub, ValuesOfANewLobbyGoRoundWithinTheirRange)
{
    enum Row { kRollback = 4, kPort = 6 };
    sQv->screen = kHubNewLobby;
    sQv->port = 65500;
    sQv->lobbyRow = kPort;
    gPad[0].gameHeld = kGameR1;
    press(HubNewLobby_Input, kGameRight);
    // The larger step with R1 goes past 65535 and lands on the lowest port; what is left of the
    // step isn't carried over.
    EXPECT_EQ(sQv->port, 1024);
    gPad[0].gameHeld = 0;
    press(HubNewLobby_Input, kGameLeft);
    // One step below 1024 comes out at the highest port.
    EXPECT_EQ(sQv->port, 65535);
}

TEST_F(Hub, FormatsAreFilledInWithWhatIsThere)
{
    char text[64];
    Qv_Subst(text, sizeof text, "%d%% of %s, %s and %s: %x", "one", "others", 114);
    // A third %s finds no text of its own and repeats the second. %% becomes a single sign, and
    // the unknown %x is copied as it stands.
    EXPECT_STREQ(text, "114% of one, others and others: %x");
    // Five bytes leave room for four and the terminator. "caf" takes three, and the é would need
    // two, so it's left out whole.
    Qv_Subst(text, 5, "%s", "caf\xC3\xA9s", nullptr, 0);
    EXPECT_STREQ(text, "caf") << "cut in a character";
}

TEST_F(Hub, AVisitLeavesNothingBehind)
{
    // The fixture's own hub is freed first, so that it isn't part of the count that later ones are
    // compared with.
    Heap_Free(sQv);
    const i32 blocks = Heap_CountUsedBlocks(0);
    const TestFolder folder;
    PadTape tape;
    // Triangle comes again and again, with pauses of 40, so the visit finds its way back from
    // wherever it is.
    for (i32 i = 0; i < 10; i++)
        tape.wait(40).press(kPadTriangle);
    setenv("KLW_PAD_PLAY", tape.write(folder / "pads").c_str(), 1);
    for (const i32 screen : {1, 2}) { // the online hub, the tag-team screens
        gPortScreen = screen;
        EXPECT_EQ(PortScreen_Main(), 0);
        EXPECT_EQ(gProgress->step, kStepMainMenu);
        EXPECT_EQ(Heap_CountUsedBlocks(0), blocks) << screen;
    }
    char name[64];
    EXPECT_TRUE(Port_CachedFighterName(0, name, sizeof name)) << "else fighters are picked by their numbers";
}

// They are squeezed into their rooms, but only so far.
TEST_F(Hub, LabelAndValueOfARowCanBothBeRead)
{
    constexpr Real kLabelSize = 0.7_r, kValueSize = 0.68_r, kRoom = 201.0_r; // of the tag-team lists at 4:3
    gPortMenuMode = 1;
    Port_MenuPage(kPageHub);
    const auto drawnWidth = [](const char *text, Real size, Real room) {
        const Real width = Ps_DrawnWidth(text, size);
        // Without this check a missing font would give widths of zero, and the comparison below
        // would pass for nothing.
        EXPECT_GT(width, 0.0_r) << "there is no font";
        // A text is squeezed to its room, but never below kPsNarrowest of its natural width. One
        // that is 300 wide in a room of 100 takes 100 or 300 * kPsNarrowest, whichever is more,
        // and so may still overrun.
        return std::max(std::min(width, room), width * kPsNarrowest);
    };
    const struct {
        const char *label, *value;
    } rows[] = {{"Exact maximum HP", "9999999 HP  [1000000]"}, {"Special-move cinematic cameras", "Disabled"}};
    for (const char *language : {"en", "es", "pt"}) {
        setenv("KLX_UI_LANGUAGE_TEST", language, 1);
        for (const auto &row : rows) {
            const RowRoom rooms = Qv_ShareRoom(row.label, row.value, kLabelSize, kRoom);
            EXPECT_LT(drawnWidth(row.label, kLabelSize, rooms.label) + drawnWidth(row.value, kValueSize, rooms.value),
                      kRoom)
                << language << " " << row.label;
        }
    }
}

TEST_F(Hub, TheRoomChatShowsLongMessagesToTheirEnd)
{
    gPortMenuMode = 1;
    Port_MenuPage(kPageHub);
    sQv->chatOpen = 1;
    const auto drawn = [](const std::string &message) {
        sTagClient.chat = {message};
        Ps_PageSet();
        return drawnBy(TagRoomTexts_Draw);
    };
    std::string message = "Ann:";
    // The text grows by ten bytes a time from 4 to 154, so the two messages drawn below differ
    // only after a long common start. Equal drawings would mean that their ends are cut off.
    while (message.size() < 150)
        message += " and so on";
    EXPECT_NE(drawn(message + " until he won"), drawn(message + " until he lost"));
    // A word without blanks offers no place to break the line, yet it must still be drawn.
    EXPECT_GT(drawn("Ann: " + std::string(150, 'W')).size(), drawn("Ann:").size()) << "a single word";
}

TEST_F(Hub, WhoTypesALongAddressSeesItsEnd)
{
    gPortMenuMode = 1;
    Port_MenuPage(kPageHub);
    const auto drawn = [](const std::string &address) {
        address.copy(sQv->address, sizeof sQv->address - 1);
        sQv->addressLen = static_cast<i32>(address.size());
        Ps_PageSet();
        return drawnBy(AddressTexts_Draw);
    };
    const std::string middle(40, 'm');
    // Addresses that differ in their first letter look the same, because the start has moved out
    // of the field, while a different ending shows.
    EXPECT_EQ(drawn("a" + middle + ".com"), drawn("b" + middle + ".com"));
    EXPECT_NE(drawn("a" + middle + ".com"), drawn("a" + middle + ".org"));
}

TEST_F(Hub, AGroupsWinnerHasAGoldPlateOnItsPage)
{
    sQvLv = {};
    sQvLv.state = LobbyView::kOpen;
    sQvLv.bracketSize = 16;
    // -1 means none here and in the matches below, since 0 is a real seat and a real match.
    sQvLv.nextMatch = sQvLv.currentMatch = sQvLv.undecidedMatch = sQvLv.champion = -1;
    for (i32 seat = 0; seat < 16; seat++)
        sQvLv.bracket[seat] = seat;
    for (LobbyMatch &match : sQvLv.matches)
        match.sides[0] = match.sides[1] = match.winner = -1;
    const auto countGold = [] {
        constexpr u64 kPictures = 0x6A8504001;
        Ps_PageSet();
        // Counts the drawn values that name the gold plate's picture, one for each part of a
        // plate.
        return std::ranges::count(drawnBy(HubTournament_Draw), kPictures + (u64{kPicGold} << 37));
    };
    EXPECT_EQ(countGold(), 0);
    // Sixteen seats play rounds of 8, 4, 2 and 1 matches, so counting from 0, match 12 is the
    // first of the third round.
    constexpr i32 kGroupsLast = 12;
    sQvLv.matches[kGroupsLast].winner = 3;
    EXPECT_EQ(countGold(), 2 * 3) << "his own and the one in the middle, of three parts each";
}

TEST_F(Hub, WhoseRankedRivalCameDuringTrainingCanSearchOn)
{
    // Nothing is expected to answer at this local address, so a search can start without reaching
    // a real server.
    for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
        setenv(server, "127.0.0.1:9", 1); // nobody
    EXPECT_EQ(Port_DataFingerprintNeed(), 1);
    gPortQvoSpar = 1;
    // The 5000 are frames of the earlier search. Without a wish to queue again the sign leaves
    // them without a running search.
    sBackgroundSearch = {kSearchQuick, 0, kHubRanked, 5000, ""};
    PortQvo_SparSign();
    EXPECT_FALSE(Port_LobbyInBackground());
    sNet.wantsRequeue = true; // at the end of the match, which has brought him back here
    PortQvo_SparSign();
    EXPECT_TRUE(Port_LobbyInBackground());
    // The count starts anew and already includes the frame of this call.
    EXPECT_EQ(sBackgroundSearch.frames, 1);
    const auto signWith = [](i32 queue) {
        sBackgroundSearch = {kSearchQuick, queue, kHubRanked, 0, ""};
        return drawnBy(PortQvo_SparSign);
    };
    EXPECT_EQ(signWith(0), signWith(2)) << "what was chosen for quick matches is no matter here";
    EXPECT_NE(Port_LobbyPoll(), kSearchIdle);
    // The search that the sign has started is still running, so it's ended here and kept out of
    // the tests that follow.
    Port_LobbyCancel();
    Port_LobbyBackground(0);
}

TEST_F(Hub, OnlyQuickMatchesHaveARegion)
{
    constexpr i32 kEurope = 3, kAnywhere = 8;
    const auto drawn = [](i32 back, i32 region) {
        sQv->search = {kSearchQuick, 0, back, 0, ""};
        sQv->region = region;
        return drawnBy(SearchingTexts_Draw);
    };
    EXPECT_NE(drawn(kHubQuickMatch, kEurope), drawn(kHubQuickMatch, kAnywhere));
    // A ranked search ignores the region, so a different one must not change a single thing on the
    // screen.
    EXPECT_EQ(drawn(kHubRanked, kEurope), drawn(kHubRanked, kAnywhere));
}

TEST_F(Hub, SaysInThePlayersLanguageThatAnUpdateComesFirst)
{
    setenv("KLW_UPDATE_API", "http://127.0.0.1:9", 1); // nobody
    setenv("KLX_UI_LANGUAGE_TEST", "es", 1);
    Update_SetOnlineRequired(1);
    EXPECT_FALSE(Qv_Vanilla(0));
    EXPECT_STREQ(sQv->notice, "Para jugar en línea hay que actualizar. Vuelve a un menú para descargar y reiniciar.");
}

TEST_F(Hub, WhatNeedsTheNetworkStaysWhereItIsAndSaysSo)
{
    // The fingerprint is asked for while files can still be opened, before the limit below takes
    // that away.
    EXPECT_EQ(Port_DataFingerprintNeed(), 1);
    rlimit usual;
    getrlimit(RLIMIT_NOFILE, &usual);
    // Only the soft limit drops to zero, which makes new sockets fail. The hard limit stays, so
    // the old value can be set again.
    const rlimit noMoreSockets = {0, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &noMoreSockets);
    sQv->screen = kHubQuickMatch;
    Qv_QuickStart();
    // The limit is put back before the checks, so that a failing one doesn't hamper the rest of
    // the program.
    setrlimit(RLIMIT_NOFILE, &usual);
    EXPECT_EQ(sQv->screen, kHubQuickMatch);
    EXPECT_GT(sQv->noticeFrames, 0);
}

} // namespace
