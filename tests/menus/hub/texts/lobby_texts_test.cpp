// What the hub says of lobbies and tournaments, whose notes come in English.
#include "menus/hub/help/help.h"
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"
#include "menus/hub/view.h"
#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"
#include "text/catalogues/translations.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {

class LobbyTexts : public testing::Test {
protected:
    LobbyTexts()
    {
        setenv("KLX_RENDER_TEST", "1", 1);
        speak("es");
    }
    static void speak(const char *language) { setenv("KLX_UI_LANGUAGE_TEST", language, 1); }
};

TEST_F(LobbyTexts, NotesAreSaidAnewWithTheirNamesAsTheyAre)
{
    const struct {
        const char *note, *said;
    } cases[] = {
        {"Back won the match", "Back ganó el combate"}, // a name that is also a text
        {"Ana won the match (the owner's choice)", "Ana ganó el combate (elección del dueño)"},
        {"Tournament: 12 entrants", "Torneo: 12 participantes"},
        {"Tournament: 12 entrants!", "Tournament: 12 entrants!"},
        {"Match 3: Ana vs Stop", "Combate 3: Ana vs Stop"},
        {"X won the match won the match", "X won the match ganó el combate"},
        {" won the match", " won the match"},
        {"Back to the lobby: The owner went back to the lobby.", "De vuelta a la sala: El dueño volvió a la sala."},
        {"Back to the lobby: Ana's match ended (their game left it).",
         "De vuelta a la sala: El combate de Ana terminó (su juego lo dejó)."},
    };
    for (const auto &c : cases) {
        char text[128];
        Qv_LobbyLine(text, sizeof text, c.note);
        EXPECT_STREQ(text, c.said);
    }
}

// "%n" in a format would write into the memory.
TEST_F(LobbyTexts, APercentSignIsJustThatInATextWithNothingToFillIn)
{
    const CatalogLabels texts = {{"qvo/1", {"Automatic", "50 % de Auto%n"}},
                                 {"qvo/2", {"Off", "0 % de Auto%n"}},
                                 {"qvo/3", {"%d FRAMES", "%d blancs"}}};
    const TestFolder folder;
    folder.write("translations/labels/en.json", writeCatalog("en", neededLabels()));
    folder.write("translations/port/ca.json", writeCatalog("ca", texts));
    setenv("KLW_MENU_LANG", "ca", 1);
    ASSERT_TRUE(MenuTranslation_Load(folder.path().c_str(), nullptr, 0));
    speak("en");

    static QvHub hub;
    sQv = &hub;
    const auto say = [](i32 row) {
        char text[128];
        sQv->lobbyRow = row;
        HubNewLobby_Focus(text, sizeof text);
        return std::string(text);
    };
    enum Row { kRollback = 4, kDelay, kPort };
    sQv->inputDelay = -1;
    EXPECT_EQ(say(kRollback), "Rollback: 0 % de Auto%n");
    EXPECT_EQ(say(kDelay), "Input Delay: 50 % de Auto%n");
    EXPECT_EQ(say(kPort), "Port: 50 % de Auto%n");
    sQv->inputDelay = 3;
    EXPECT_EQ(say(kDelay), "Input Delay: 3 blancs");
}

TEST_F(LobbyTexts, TheBracketTellsWhoPlaysAndWhoIsMissing)
{
    speak("en");
    sQvLv = {};
    sQvLv.tournamentState = 1;
    sQvLv.bracketSize = 16;
    sQvLv.nextMatch = sQvLv.currentMatch = sQvLv.undecidedMatch = sQvLv.champion = -1;
    for (i32 i = 0; i < 16; i++)
        std::snprintf(sQvLv.entrants[i], sizeof sQvLv.entrants[i], "P%d", i);
    EXPECT_STREQ(BracketHelp_Get(), "Waiting for the next match...");

    sQvLv.matches[8].sides[0] = 1;
    sQvLv.matches[8].sides[1] = 2;
    sQvLv.nextMatch = 8;
    sQvLv.secondsLeft[2] = 30;
    EXPECT_STREQ(BracketHelp_Get(), "Next: P1 vs P2 (Quarterfinal). Waiting for P2 to come back.");
    sQvLv.matches[7] = sQvLv.matches[8];
    sQvLv.currentMatch = 7;
    EXPECT_STREQ(BracketHelp_Get(), "Now: P1 vs P2 (Round of 16).");
    sQvLv.tournamentState = 2;
    sQvLv.champion = 2;
    EXPECT_STREQ(BracketHelp_Get(), "P2 is the champion! Congratulations!");
}

} // namespace
