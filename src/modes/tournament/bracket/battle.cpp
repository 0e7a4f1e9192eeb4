// The battle of a match.
#include "battle/setup.h"
#include "battle/work.h"
#include "modes/save/save_data.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/random.h"

#include <algorithm>
#include <span>

namespace {

// Below zero, so that setRule can tell them from the number of a real stage.
constexpr i32 kRandomStage = -1, kRandomStageOfSecond = -2;
constexpr i32 kRandomMusic = -1, kFirstMusic = 8, kMusicCount = 9;
constexpr i32 kNoTimeLimit = 0;

struct Rules {
    i32 music, announcer;
    i32 stage, championStage;
};
constexpr Rules kRules[kTournaments] = {
    {18, 4, 4, 27},
    {kRandomMusic, 5, kRandomStage, kRandomStage},
    {kRandomMusic, 6, 28, 6},
    {kRandomMusic, 2, kRandomStage, kRandomStage},
    {kRandomMusic, 3, kRandomStageOfSecond, kRandomStageOfSecond},
};

// In this one, wounds don't heal before the next match.
constexpr i32 kHardTournament = 2;
constexpr Real kFullHealth = 100.0_r, kRecovery = 20.0_r;

constexpr u8 kStages[] = {0, 1, 5, 9, 10, 11, 12, 14, 15, 17, 19, 20, 21, 22, 23, 24, 25, 26, 29, 30, 31, 32, 33};
constexpr u8 kSecondStages[] = {2, 3, 7, 8, 13, 16, 18, 34};

bool isHuman(const BracketEntrant *entrant)
{
    return entrant->flags & BracketEntrant::kHuman;
}

ItemSet itemsOf(const BracketBattle &battle)
{
    ItemSet set;
    // The set's numbers are one above those in the battle data. The cast back to 16 bits turns
    // 0xFFFF into 0.
    std::transform(battle.items, battle.items + 8, set.items, [](u16 item) { return static_cast<u16>(item + 1); });
    return set;
}

// Wounds carry over for a human in the hard tournament, from the second round on. He gets 20 back
// between matches: 35 becomes 55, while 90 stops at 100.
Real healthOf(const BracketWork *bracket, const BracketEntrant *entrant)
{
    if (gProgress->tournament.tournament != kHardTournament || bracket->round == 0 || !isHuman(entrant))
        return kFullHealth;
    return std::min(entrant->health + kRecovery, kFullHealth);
}

void setSide(const BracketWork *bracket, i32 side, const BracketEntrant *entrant)
{
    // The row for difficulty and round gives the level for humans and CPU fighters alike, but its
    // items go to the CPU alone.
    const BracketBattle &battle = bracket->battles->battles[gProgress->tournament.difficulty][bracket->round];
    const ItemSet items = isHuman(entrant) ? entrant->items : itemsOf(battle);
    BattleSetup_SetSide(side, isHuman(entrant) ? BattleSide::kHuman : BattleSide::kCpu, side, 1, 1, 1, 0, nullptr);
    BattleSetup_SetMember(side, 0, entrant->fighter, entrant->costume, 0, battle.level, healthOf(bracket, entrant),
                          &items);
}

void setRule(const BracketWork *bracket, bool split)
{
    const Rules &rules = kRules[gProgress->tournament.tournament];
    // A random choice is one of the nine numbers from 8 to 16.
    const i32 music =
        rules.music == kRandomMusic ? kFirstMusic + static_cast<i32>(Rand_Range(kMusicCount)) : rules.music;
    i32 stage = bracket->round == kChampionRound ? rules.championStage : rules.stage;
    // Both markers are below zero, and only the second asks for the other list.
    if (stage < 0)
        stage = Bracket_PickStage(stage == kRandomStageOfSecond);
    BattleSetup_SetRule(split, kModeTournament, music, kNoTimeLimit, rules.announcer, stage, 1);
}

} // namespace

// A human is always on the first side, since he has the first pad.
void Bracket_SetupBattle(BracketWork *bracket)
{
    const BracketEntrant *first = Bracket_GetEntrant(bracket, 0), *second = Bracket_GetEntrant(bracket, 1);
    const bool bothHuman = isHuman(first) && isHuman(second);
    // Swaps just the local pointers. The entrants keep their slots in the match, so the side in
    // the battle can differ from the slot in the bracket.
    if (!isHuman(first))
        std::swap(first, second);
    Battle_ClearWork();
    setRule(bracket, bothHuman);
    setSide(bracket, 0, first);
    setSide(bracket, 1, second);
    BattleSetup_Finish();
}

i32 Bracket_PickStage(i32 secondList)
{
    const std::span<const u8> list = secondList ? std::span<const u8>(kSecondStages) : std::span<const u8>(kStages);
    // Sized for the longer list, so the unlocked stages of either one fit.
    u8 open[std::size(kStages)];
    const u8 *end =
        std::copy_if(list.begin(), list.end(), open, [](u8 stage) { return gSaveData->stageUnlock >> stage & 1; });
    // With no stage of the list unlocked, stage 0 is taken, and Rand_Range is not called with an
    // empty range.
    return end == open ? 0 : open[Rand_Range(static_cast<u32>(end - open))];
}
