// What a tournament by invitation brings.
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/random.h"

// Adds a tournament's prizes to the save data and lists them in the work, from where the ending
// scenes show them one after another. A runner-up gets money and perhaps a ball, the winner also
// the item, fighters and stage. The ball is drawn by chance from those the player still lacks.
void Bracket_GivePrizes(BracketWork *bracket, i32 runnerUp)
{
    const TournamentProgress &played = gProgress->tournament;
    const auto prize = [&](TourPrize kind) {
        return bracket->prizeTable->tournaments[played.tournament].prizes[kind][played.difficulty];
    };
    GetWinList *prizes = &bracket->prizes;
    *prizes = {};
    const i32 money = prize(runnerUp ? kPrizeRunnerUpMoney : kPrizeWinnerMoney);
    // A negative amount means no money prize, and none is listed.
    if (money >= 0) {
        Save_AddMoney(money);
        GetWinList_Add(prizes, kGotMoney, money);
    }
    if (!runnerUp) {
        GetWinList_Give(prizes, kGotItem, prize(kPrizeItem));
        GetWinList_Give(prizes, kGotCharacter, prize(kPrizeFighter));
        GetWinList_Give(prizes, kGotCharacter, prize(kPrizeSecondFighter));
        GetWinList_Give(prizes, kGotStage, prize(kPrizeStage));
    }
    const i32 ball = Bracket_DrawZephraBall(played.tournament, played.difficulty, runnerUp);
    if (ball < 0)
        return;
    gSaveData->ballFlags |= 1u << ball;
    GetWinList_Add(prizes, kGotBall, ball);
}

i32 Bracket_DrawZephraBall(i32 tournament, i32 difficulty, i32 runnerUp)
{
    constexpr i32 kBalls = 7, kHardest = 4;
    // By tournament, place and difficulty: a runner-up of tournament 4 on difficulty 1 has 20
    // percent, the winner there 50.
    constexpr u32 kChances[2][2][3] = {{{20, 30, 40}, {5, 10, 15}}, {{40, 50, 60}, {15, 20, 25}}}; // in percent
    i32 missing[kBalls], count = 0;
    for (i32 ball = 0; ball < kBalls; ball++) {
        if (!(gSaveData->ballFlags >> ball & 1))
            missing[count++] = ball;
    }
    // With all seven balls owned there is nothing to draw from.
    if (count == 0 || Rand_Range(100) >= kChances[tournament == kHardest][runnerUp != 0][difficulty])
        return -1;
    return missing[Rand_Range(static_cast<u32>(count))];
}
