// What the hub says of lobbies and tournaments, whose notes come in English.
#include "menus/hub/help/help.h"
#include "menus/hub/hub.h"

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
