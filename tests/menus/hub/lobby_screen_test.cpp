// What the lobby's and the tournament's screens make of the player's buttons.
#include "menus/hub/hub.h"
#include "menus/hub/parts.h"
#include "menus/hub/view.h"

#include "main/game_main.h"
#include "menus/screen_texts.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "tests/net/lobby_others.h"
#include "tests/speech/heard.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <utility>

namespace {

// The owner's screen, in front of a lobby that runs.
class LobbyScreen : public LobbyOwnerTest {
protected:
    LobbyScreen()
    {
        setenv("KLW_GS", "none", 1);
        setenv("KLX_RENDER_TEST", "1", 1);
        Game_Init();
        sQv = Heap_New<QvHub>();
        sQv->screen = kHubLobby;
        sQv->lobbyRule = kLobbyFirstAction;
        sQv->lobbyMoveFrom = -1;
        // An empty frame fills sQvLv, so that tests find a valid view of the lobby before their
        // first button.
        frame(0);
    }

    // The lobby does what the frame before asked for.
    void frame(u32 buttons)
    {
        // The view is copied after the lobby's work and before the input, so a button acts on the
        // present state, and its own effect shows a frame later at the earliest.
        work();
        Port_LobbyView(&sQvLv);
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        // The function is looked up anew each frame, so buttons reach whichever screen the one
        // before has opened.
        kHubScreenTable[sQv->screen].input(true);
    }

    void press(std::initializer_list<u32> buttons)
    {
        // Buttons go out one per frame. The empty frames after them let the lobby carry out the
        // last one before a test looks at the result.
        for (const u32 button : buttons)
            frame(button);
        for (i32 i = 0; i < 10; i++) // a window closes in the meantime
            frame(0);
    }

    std::string focus()
    {
        char text[256] = "";
        kHubScreenTable[sQv->screen].focus(text, sizeof text);
        return text;
    }
};

TEST_F(LobbyScreen, TheOwnerMovesAndRemovesWhomHeHasChosen)
{
    join("Ana");
    join("Bob");
    // The owner has place 0, Ana 1 and Bob 2, so two steps down reach Bob.
    press({kGameDown, kGameDown});
    EXPECT_EQ(focus(), "Spectator 1: Bob");
    press({kGameCross});
    EXPECT_EQ(focus(), "Bob: Move");
    press({kGameCross, 0});
    EXPECT_EQ(focus(), "Move to Spectator 1: Bob");
    // The target starts at Bob's own place. One step up makes it Ana's, and the two change places.
    press({kGameUp, kGameCross});
    EXPECT_STREQ(sQvLv.names[1], "Bob");
    EXPECT_STREQ(sQvLv.names[2], "Ana");

    // The cursor has gone along to place 1, so one step down reaches Ana. In her window the second
    // entry removes her.
    press({kGameDown, kGameCross, kGameDown, kGameCross});
    EXPECT_FALSE(sQvLv.isTaken[2]);
    EXPECT_STREQ(sQvLv.names[1], "Bob");
}

TEST_F(LobbyScreen, NobodyTakesTheFateOfSomeoneWhoHasLeft)
{
    join("Ana");
    press({kGameDown, kGameCross, kGameDown});
    EXPECT_EQ(focus(), "Ana: Remove from the Lobby");
    // Ana goes by another way while her window is open. It has to close, or the next press would
    // hit whoever takes her place.
    Port_LobbyDo(kLobbyRemove, 1, 0);
    press({});
    EXPECT_EQ(sQv->lobbyPopup, kNoPopup);
}

TEST_F(LobbyScreen, RulesChangeByTheirRowsAndSayWhenTheyCant)
{
    const i32 time = sQvLv.time;
    press({kGameR1, kGameDown, kGameDown, kGameDown, kGameDown, kGameRight});
    EXPECT_EQ(sQv->lobbyRule, kLobbyTimeRow) << "after the two rows of actions";
    // Right goes through five values and from the last back to the first, so 4 becomes 0.
    EXPECT_EQ(sQvLv.time, (time + 1) % 5);
    EXPECT_EQ(sQv->timeLimit, sQvLv.time) << "for the next lobby";

    // The mode lies two rows above the time.
    press({kGameUp, kGameUp, kGameRight});
    EXPECT_TRUE(sQvLv.isTournament);
    EXPECT_EQ(focus(), "Mode: TOURNAMENT");
    // The owner is alone, so starting is refused with a notice.
    press({kGameStart});
    EXPECT_STREQ(sQv->notice, "PUT AT LEAST TWO PLAYERS IN THE PLAYER PLACES");
}

TEST_F(LobbyScreen, ATournamentIsDrawnDecidedOnTheBracketAndCalledOff)
{
    join("Ana");
    join("Bob");
    sQv->newTournament = 1;
    press({});
    // Start draws the bracket, and the screen changes to it by itself.
    press({kGameStart});
    ASSERT_EQ(sQv->screen, kHubTournament);
    EXPECT_EQ(focus(), "Start Match");
    press({kGameRight});
    EXPECT_EQ(focus(), "Back to the Lobby");
    press({kGameCross});
    ASSERT_EQ(sQv->screen, kHubLobby);

    // The cursor is put straight onto the mode's row, among the rules.
    sQv->lobbyArea = 1;
    sQv->lobbyRule = kLobbyModeRow;
    press({kGameRight});
    // A running tournament isn't dropped at once: the question has "No" chosen, and one step up
    // leads to the other answer.
    EXPECT_EQ(focus(), "Call off the tournament? No");
    press({kGameUp, kGameCross});
    EXPECT_FALSE(sQvLv.isTournament);
    EXPECT_EQ(sQvLv.tournamentState, LobbyView::kNone);
}

TEST_F(LobbyScreen, TheOwnerChoosesWhoHasWonADisputedMatch)
{
    join("Ana");
    sQv->newTournament = 1;
    press({});
    press({kGameStart});
    Bracket &bracket = sLobby.table.bracket;
    // Makes the drawn match a disputed one without playing it: it leaves the place of the next
    // match and becomes the undecided one.
    bracket.undecided = std::exchange(bracket.next, Bracket::kNone);
    press({});
    const std::string winner = sQvLv.entrants[sQvLv.matches[0].sides[1]];
    press({kGameRight});
    EXPECT_EQ(focus(), "Choose the winner: " + winner);
    press({kGameCross});
    // With two entrants the first match is also the final, so its winner is the champion.
    EXPECT_EQ(sQvLv.champion, sQvLv.matches[0].sides[1]);
    EXPECT_EQ(sQvLv.undecidedMatch, -1);
    EXPECT_EQ(focus(), "New Tournament");
}

TEST_F(LobbyScreen, TheListOfActionsWaitsForAMove)
{
    join("Ana");
    press({kGameDown, kGameCross, kGameCross}); // "Move"
    // R1 has no effect while the move is open. Up therefore takes the target from place 1 to 0,
    // and cross puts Ana there.
    press({kGameR1, kGameUp, kGameCross});
    EXPECT_STREQ(sQvLv.names[0], "Ana");
}

TEST_F(LobbyScreen, TheChatLineHasRoomForSixtyCharacters)
{
    Qv_LobbyAction(kLobbyActChat);
    // One press more than fits; the last must change nothing.
    for (i32 i = 0; i < 61; i++)
        frame(kGameCross); // the key "A"
    EXPECT_EQ(std::string(sQv->lobbyChatText), std::string(60, 'A'));
    press({kGameStart});
    EXPECT_FALSE(sQv->lobbyChat);
    // What was sent comes back as the newest of the lobby's news.
    EXPECT_EQ(sQvLv.newsTexts[sQvLv.newsCount - 1], std::string(60, 'A'));
}

TEST_F(LobbyScreen, TheHelpComesBackAfterTheLobbysNews)
{
    join("Ana");
    press({});
    EXPECT_EQ(Qv_GetCaption(), nullptr);
    // The clock is moved on instead of running 600 frames; by then the news is old enough to give
    // way.
    sQv->frame += 600;
    ASSERT_TRUE(Qv_GetCaption());
    EXPECT_STREQ(Qv_GetCaption(), PortText_Line(Qv_Help()));
}

// One step of the cursor over the actions, for an owner or a guest, with or without a tournament.
struct Step {
    bool isOwner, isTournament;
    i32 from, direction, to;
};

// SpeechLog is the first base and so is constructed before LobbyScreen starts the game.
class HeardLobby : SpeechLog, public LobbyScreen {
protected:
    std::string narrate()
    {
        Hub_Narrate();
        // Nothing else moves the frame count on here, so it's done by hand for the next call.
        sQv->frame++;
        return hear();
    }
};

TEST_F(HeardLobby, TellsWhoComesFromAMatchWhereHeIs)
{
    const std::string place = "Lobby. Player 1: Player, owner\n";
    const std::string way = Qv_LobbyWayIn();
    // The way in depends on the machine's network and may be empty, in which case its line is
    // missing.
    EXPECT_EQ(narrate(), place + (way.empty() ? "" : "+ ON YOUR NETWORK: " + way + "\n"));
    // Nothing has changed since, so nothing is said twice.
    EXPECT_EQ(narrate(), "");
    Port_NetSessionEnd();
    EXPECT_EQ(narrate(), "+ " + place) << "after why the match has ended";
}

TEST(LobbyCursor, GoesRoundTheActionsOfItsRole)
{
    // Without a tournament the owner skips row 8, and 9 leads back to 0. Before the bracket is
    // drawn 7 is the last row. A guest stays where he is.
    const Step steps[] = {
        {true, false, 6, 1, 7},  {true, false, 7, 1, 9},  {true, false, 8, 1, 9},   {true, false, 9, 1, 0},
        {true, false, 0, -1, 9}, {true, false, 7, -1, 6}, {true, false, 9, -1, 7},  {true, true, 7, 1, 0},
        {true, true, 0, -1, 7},  {false, false, 7, 1, 7}, {false, false, 8, -1, 8}, {false, true, 7, -1, 7},
    };
    for (const Step &step : steps) {
        // Reset for each step, so that no role or tournament state is left from the one before.
        sQvLv = {};
        sQvLv.isOwner = step.isOwner;
        sQvLv.isTournament = step.isTournament;
        EXPECT_EQ(Qv_LobbyNext(step.from, step.direction), step.to) << step.from << " " << step.direction;
    }
    sQvLv.isOwner = sQvLv.isTournament = sQvLv.tournamentState = 1; // now with the bracket
    EXPECT_EQ(Qv_LobbyNext(8, 1), 9);
}

} // namespace
