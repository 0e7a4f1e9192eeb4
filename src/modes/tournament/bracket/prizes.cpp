// What a tournament by invitation brings.
#include "modes/save/save_data.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/random.h"

#include <algorithm>

namespace {

enum WindowKind : i32 {
    kWindowFighter = 0,
    kWindowStage = 1,
    kWindowItem = 2,
    kWindowMoney = 6,
    kWindowBall = 9,
};

void add(BracketWork *bracket, i32 kind, i32 value)
{
    bracket->prizes[bracket->prizeCount++] = {kind, value};
}

// Returns false when the bit was set already.
bool setBit(u64 *bits, i32 bit)
{
    constexpr i32 kWord = 64;
    u64 *word = bits + bit / kWord;
    const u64 mask = 1ull << bit % kWord;
    const bool isNew = !(*word & mask);
    *word |= mask;
    return isNew;
}

void giveMoney(BracketWork *bracket, i32 amount)
{
    if (amount < 0)
        return;
    Save_AddMoney(amount);
    add(bracket, kWindowMoney, amount);
}

void giveItem(BracketWork *bracket, i32 item)
{
    if (item < 0 || gSaveData->itemFlags[item] & 1)
        return;
    Save_AddItem(static_cast<u32>(item));
    add(bracket, kWindowItem, item);
}

void giveFighter(BracketWork *bracket, i32 fighter)
{
    if (fighter >= 0 && setBit(gSaveData->charUnlock, fighter))
        add(bracket, kWindowFighter, fighter);
}

void giveStage(BracketWork *bracket, i32 stage)
{
    if (stage >= 0 && setBit(&gSaveData->stageUnlock, stage))
        add(bracket, kWindowStage, stage);
}

} // namespace

void Bracket_GivePrizes(BracketWork *bracket, i32 runnerUp)
{
    const TournamentProgress &played = gProgress->tournament;
    const auto prize = [&](TourPrize kind) {
        return bracket->prizeTable->tournaments[played.tournament].prizes[kind][played.difficulty];
    };
    bracket->prizeCount = bracket->prizesShown = 0;
    if (runnerUp) {
        giveMoney(bracket, prize(kPrizeRunnerUpMoney));
    } else {
        giveMoney(bracket, prize(kPrizeWinnerMoney));
        giveItem(bracket, prize(kPrizeItem));
        giveFighter(bracket, prize(kPrizeFighter));
        giveFighter(bracket, prize(kPrizeSecondFighter));
        giveStage(bracket, prize(kPrizeStage));
    }
    const i32 ball = Bracket_DrawZephraBall(played.tournament, played.difficulty, runnerUp);
    if (ball < 0)
        return;
    gSaveData->ballFlags |= 1u << ball;
    add(bracket, kWindowBall, ball);
}

i32 Bracket_DrawZephraBall(i32 tournament, i32 difficulty, i32 runnerUp)
{
    constexpr i32 kBalls = 7, kHardest = 4;
    constexpr u32 kChances[2][2][3] = {{{20, 30, 40}, {5, 10, 15}}, {{40, 50, 60}, {15, 20, 25}}}; // in percent
    i32 missing[kBalls], count = 0;
    for (i32 ball = 0; ball < kBalls; ball++) {
        if (!(gSaveData->ballFlags >> ball & 1))
            missing[count++] = ball;
    }
    if (count == 0 || Rand_Range(100) >= kChances[tournament == kHardest][runnerUp != 0][difficulty])
        return -1;
    return missing[Rand_Range(static_cast<u32>(count))];
}
