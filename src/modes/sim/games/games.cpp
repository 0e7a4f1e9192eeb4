#include "modes/sim/games/games.h"

#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "sound/sound.h"
#include "sound/stream.h"

const SimGameRow gSimTrain0[5] = {
    {5, 3, 1000, 5, -5}, {6, 3, 3000, 5, -5}, {7, 3, 5000, 5, -5}, {7, 2, 8000, 5, -5}, {7, 2, 10000, 5, -5},
};
const SimGameRow gSimTrain1[5] = {
    {1, 0, 1000, 5, -5}, {2, 0, 3000, 5, -5}, {3, 1, 5000, 5, -5}, {4, 1, 8000, 5, -5}, {4, 2, 10000, 5, -5},
};
const SimGameRow gSimTrain2[5] = {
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
    SimDay_Cmd(won ? wonCommand : wonCommand + 1);
    SimGame_PlaySound(won ? kSoundWon : kSoundLost);
}

void SimGame_PlaySound(i32 sound)
{
    constexpr i32 kFrontEndSounds = 2;
    Snd_PlaySe(kFrontEndSounds, sound);
}

void SimGame_NextPhase(SimDayWork *work)
{
    work->phase++;
    work->counter = 0;
}
