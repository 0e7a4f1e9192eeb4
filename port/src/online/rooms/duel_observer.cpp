// Tells the service who fought a duel, and who won it.
#include "battle/sequence.h"
#include "online/ranked_match.h"
#include "online/rooms/state.h"
#include "watch/traces/battle_state.h"

using namespace online;

namespace {

// The generation and seed say which duel this is, and round tells its battles apart.
// Port_OnlineDuelObserve moves it from not fighting through fighting to finished.
struct FollowedDuel {
    std::string generation;
    u32 seed = 0;
    i32 round = 0; // battles so far
    bool isFighting = false, isFinished = false;
    i32 result = 0;
    u32 resultBlank = 0; // since when it is this
    std::string match = {};

    // Leaves round alone, so that the next battle of the same duel gets another match name.
    void forgetBattle()
    {
        isFighting = isFinished = false;
        result = 0;
    }
};
// Lives on the heap and isn't deleted, so no destructor runs on it at exit.
FollowedDuel &sDuel = *new FollowedDuel;

json charactersOf(u32 side)
{
    constexpr i32 kMost = 7;
    i32 characters[kMost];
    const i32 count = Port_BattleRoster(side, characters, kMost);
    return json(std::vector<i32>(characters, characters + count));
}

json rosterOf(const json &first, const json &second)
{
    if (first.size() == 1 && second.size() == 1)
        return {{"char_a", first[0]}, {"char_b", second[0]}};
    return {{"chars_a", first}, {"chars_b", second}};
}

void reportFight(const char *firstName, const char *secondName)
{
    const json first = charactersOf(0), second = charactersOf(1);
    // Returns before isFighting is set, so a roster that isn't complete yet is tried again at the
    // next call.
    if (first.empty() || second.empty() || !validCharacters(first) || !validCharacters(second))
        return;
    sDuel.isFighting = true;
    json report = rosterOf(first, second);
    // Ranked play just leaves the roster in the shared state. Neither a match name nor a result is
    // sent from here.
    if (state.isRanked) {
        state.duelRoster = report;
        return;
    }
    sDuel.round++;
    // The seed is written as a signed number: generation g, seed 4'294'967'295 and the first
    // battle give "g:-1:1".
    sDuel.match =
        sDuel.generation + ":" + std::to_string(static_cast<i32>(sDuel.seed)) + ":" + std::to_string(sDuel.round);
    report.update({{"match", sDuel.match},
                   {"generation", sDuel.generation},
                   {"mode", "duel"},
                   {"names_a", {firstName ? firstName : ""}},
                   {"names_b", {secondName ? secondName : ""}}});
    queueCharacters(report);
}

// A result may still change, and so may the past of a battle that both haven't confirmed.
void reportResult(i32 result, u32 blank, u32 confirmed)
{
    constexpr u32 kSettled = 20, kConfirmed = 2;
    if (result != sDuel.result) {
        sDuel.result = result;
        // The wait starts again with each change. A result that changes at blank 1000 is sent once
        // blank has reached 1020 and confirmed 1002.
        sDuel.resultBlank = blank;
    } else if (blank >= sDuel.resultBlank + kSettled && confirmed >= sDuel.resultBlank + kConfirmed) {
        finishCharacters(sDuel.match, result);
        sDuel.isFinished = true;
    }
}

} // namespace

void Port_OnlineDuelObserve(i32 battle, i32 result, u32 blank, u32 confirmed, i32 isSkipped, u32 seed,
                            const char *firstName, const char *secondName)
{
    if (isSkipped)
        return;
    const std::lock_guard guard(lock);
    if (!state.isActive || state.room.is_null())
        return;
    // Another room or seed starts a new record, with round back at 0.
    if (text(state.room, "generation") != sDuel.generation || seed != sDuel.seed)
        sDuel = {.generation = text(state.room, "generation"), .seed = seed};
    // A finished battle is forgotten when the states before the fight come round again, so a
    // rematch with the same seed is reported as the next round.
    if (battle < 0 || (battle < BtlSeqWork::kFighting && sDuel.isFinished))
        sDuel.forgetBattle();
    else if (battle == BtlSeqWork::kFighting && !sDuel.isFighting)
        reportFight(firstName, secondName);
    else if (battle > BtlSeqWork::kFighting && !state.isRanked && sDuel.isFighting)
        reportResult(result, blank, confirmed);
}
