/*
 * Holds the difficulty of the three games by rank and the steps they share. Cards and shuffle hand
 * their table of phases to SimGame_Run in every frame, which carries out the current phase and
 * goes on when it is over; rocks keeps its own switch and uses just the helpers. The phase and its
 * counter are kept in gSimDay between frames. SimGame_Begin swaps the board's music for applause,
 * and SimGame_RestoreMusic must follow at the end to bring it back.
 */
#include "modes/sim/games/games.h"

#include "menus/screen.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "sound/stream.h"

const SimGameRow gSimCardRanks[5] = {
    {5, 3, 1000, 5, -5}, {6, 3, 3000, 5, -5}, {7, 3, 5000, 5, -5}, {7, 2, 8000, 5, -5}, {7, 2, 10000, 5, -5},
};
const SimGameRow gSimRockRanks[5] = {
    {1, 0, 1000, 5, -5}, {2, 0, 3000, 5, -5}, {3, 1, 5000, 5, -5}, {4, 1, 8000, 5, -5}, {4, 2, 10000, 5, -5},
};
// Here speed is an index into the three speeds of shuffle.cpp, so it must stay within 0 to 2.
const SimGameRow gSimTiboRanks[5] = {
    {5, 0, 1000, 5, -5}, {5, 1, 3000, 5, -5}, {8, 1, 5000, 5, -5}, {8, 2, 8000, 5, -5}, {10, 2, 10000, 5, -5},
};

namespace {

constexpr i32 kStream = 0;

} // namespace

void SimGame_Begin(i32 message, i32 command)
{
    constexpr i32 kApplause = 350;
    StreamSe_PlayDefault(kStream, kApplause);
    Bgm_Stop();
    gSimDay->message = message;
    SimDay_Cmd(command);
}

void SimGame_RestoreMusic()
{
    StreamSe_Stop(kStream);
    SimDay_PlayBgm();
}

void SimGame_ShowOutcome(i32 wonCommand, bool won)
{
    constexpr i32 kSoundWon = 31, kSoundLost = 32;
    // A game's closing commands follow one another: won, lost, outcome told, gone. Their order
    // must be kept, since they are reached by adding to the first.
    SimDay_Cmd(won ? wonCommand : wonCommand + 1);
    Screen_PlayEffect(won ? kSoundWon : kSoundLost);
}

void SimGame_End(i32 wonCommand)
{
    SimGame_RestoreMusic();
    SimDay_Cmd(wonCommand + 2);
}

bool SimGame_Run(i32 player, std::span<const SimGamePhase> phases)
{
    constexpr i32 kSoundLeaving = 60;
    SimDayWork *work = gSimDay;
    const FlashPlayer *movie = SimDay_GetPlayer(player);
    const SimGamePhase &phase = phases[static_cast<size_t>(work->phase)];
    // A play function comes before a trigger, and a trigger before frames; a phase that sets more
    // than one has the others ignored.
    const bool isOver = phase.play      ? phase.play()
                        : phase.trigger ? (movie->triggers & phase.trigger) != 0
                                        : ++work->counter >= phase.frames;
    if (isOver) {
        if (phase.then)
            phase.then();
        // After the last phase this is one past the table, so phase must be back at 0 before a
        // game is run again.
        work->phase++;
        work->counter = 0;
        if (&phase == &phases.back())
            return true;
    }
    if (movie->sounds & 1)
        Screen_PlayEffect(kSoundLeaving);
    return false;
}
