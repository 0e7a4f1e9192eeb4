// Through the hub with a pad, by what a blind player hears.
#include "tests/run/heard_game.h"

namespace {

class PlayedHub : public HeardGame {
protected:
    PlayedHub() : HeardGame("4") {}
};

TEST_F(PlayedHub, LeadsFromTheMainMenuAndBackFromAllThatNeedsTheNetwork)
{
    const std::string refused = "THE NETWORK COULD NOT BE OPENED ON THIS PC", home = "Mirovane Talvesh Online. ";
    play([&](LivePad &pad) {
        pad.hear("Main Menu").press(kPadDown, 5).press(kPadCross).hear(home + "Create Match");
        pad.press(kPadUp, 2).press(kPadCross).hear("Quick Match. Search").press(kPadCross);
        pad.hear("Searching").hear("THE CONNECTION WAS REFUSED"); // there is no service
        pad.press(kPadTriangle).hear(home + "Quick Match");
        pad.press(kPadDown, 3).press(kPadCross).hear("Public Rooms. Public Rooms").press(kPadCross);
        pad.hear("Room list unavailable").press(kPadTriangle).hear("Public Rooms. Public Rooms");
        pad.press(kPadDown).press(kPadCross).hear("Join. A").press(kPadStart);
        pad.hear("A ROOM CODE HAS SIX LETTERS AND NUMBERS").press(kPadUp).hear("BY ADDRESS").press(kPadCross);
        pad.hear("Join by Address. 1").press(kPadTriangle).hear("Join. ").press(kPadTriangle);
        pad.hear("Public Rooms. Private Rooms").press(kPadTriangle).hear(home + "Public Rooms");
        pad.press(kPadDown, 2).press(kPadCross).hear("Room Access. By Code");
        pad.press(kPadTriangle).hear(home + "Tournament").press(kPadTriangle).hear("Main Menu");
    });
}

TEST_F(PlayedHub, OpensALobbyByAddressWithoutAnyService)
{
    play([](LivePad &pad) {
        pad.hear("Main Menu").press(kPadDown, 5).press(kPadCross).hear("Create Match").press(kPadCross);
        pad.hear("New Lobby. Create Room").press(kPadDown).press(kPadRight).hear("By Address").press(kPadStart);
        pad.hear("Player 1: Player, owner").press(kPadStart).hear("TWO PLAYERS ARE NEEDED");
        pad.press(kPadTriangle).hear("Close the lobby? No").press(kPadUp).press(kPadCross).hear("Create Match");
    });
}

TEST_F(PlayedHub, TakesBackWhoLeavesTheChoiceOfFighters)
{
    play([](LivePad &pad) {
        pad.hear("Main Menu").press(kPadDown, 4).press(kPadCross).hear("Zuv Urav. Mode: Singleplayer");
        pad.hear("Choose solo play").press(kPadRight).hear("Mode: Two-player");
        pad.press(kPadLeft).hear("Mode: Singleplayer").press(kPadStart).hear("Team select");
        pad.hear("Team 1: Member 1: Sailor").press(kPadCross, 4).hear("Member 2: Sailor").press(kPadCross, 4);
        pad.hear("Team 2: Member 1: Sailor").press(kPadTriangle).hear("Team 1: Member 2: Sailor");
        pad.press(kPadTriangle).hear("Member 1: Sailor");
        pad.press(kPadTriangle).hear("Zuv Urav. Mode").press(kPadTriangle).hear("Main Menu");
    });
}

} // namespace
