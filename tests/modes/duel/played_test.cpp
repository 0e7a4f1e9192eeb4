// Battles from the duel menu, and where their result menu leads.
#include "tests/run/heard_game.h"

namespace {

// Rows of the result menu, counted from the top, and so the number of Downs that lead there.
constexpr i32 kRematch = 0, kSaveReplay = 4, kWatchReplay = 5;

// Plays by ear: each hear waits for a spoken text before the next buttons, so the script needs no
// frame counts.
class PlayedDuel : public HeardGame {
protected:
    PlayedDuel() : HeardGame("38") {}

    // Starts in the duel menu and ends with the fight; number is how many Downs lead to the plate.
    static LivePad &fight(LivePad &pad, const char *plate, i32 number)
    {
        pad.hear("Duel").press(kPadDown, number).hear(plate).press(kPadCross).hear("Single Battle").press(kPadCross);
        pad.hear("Player 1: Sailor").press(kPadCross, 4).hear("Player 2: Cook").press(kPadCross, 3);
        return pad.hear("Stage and music").press(kPadCross).hear("gauges on screen").hear("Fight over");
    }

    static LivePad &choose(LivePad &pad, i32 item)
    {
        pad.press(kPadDown, item).press(kPadCross);
        // A rematch starts at once. The other entries ask first, and Up moves to Yes.
        if (item != kRematch)
            pad.hear("Are you sure?").press(kPadUp).press(kPadCross);
        return pad;
    }
};

TEST_F(PlayedDuel, IsFoughtAgainThenWatchedThenLeft)
{
    play([](LivePad &pad) {
        pad.hear("Duel").press(kPadCross).hear("Single Battle").press(kPadCross).hear("Player 1: Sailor");
        pad.press(kPadCross, 4).hear("Player 2: Cook").press(kPadTriangle).hear("Player 1: Sailor");
        // Triangle steps back one choice at a time; three of them lead from the second player to
        // the duel menu, where fight begins.
        pad.press(kPadCross, 3).hear("Player 2: Cook").press(kPadTriangle, 3);
        fight(pad, "1P vs CPU", 0);
        choose(pad, kRematch).hear("gauges on screen").hear("Fight over");
        choose(pad, kWatchReplay).hear("gauges on screen").hear("Fight over");
        pad.press(kPadDown, 3).press(kPadCross).hear("Are you sure?").press(kPadUp).press(kPadCross).hear("Duel");
    });
}

TEST_F(PlayedDuel, OfTwoComputersCanBeSaved)
{
    play([](LivePad &pad) {
        // The first slot is free in the new folder, so Cross goes straight to the question.
        choose(fight(pad, "CPU vs CPU", 2), kSaveReplay).hear("Replay 1 of 7: empty").press(kPadCross);
        pad.hear("Save the replay").press(kPadLeft).press(kPadCross).hear("The replay is saved");
        pad.hear("Character select").press(kPadTriangle).hear("Duel");
    });
}

} // namespace
