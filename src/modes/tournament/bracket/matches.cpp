// Who meets whom, and who goes on.
#include "battle/result.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/random.h"

#include <algorithm>

namespace {

// Runs the knockout from a fixed table of sixteen matches, which says where a winner goes next.
// Computer matches are decided by chance and their winners moved on at once, while a human's match
// takes its result from the battle and its winner is moved on separately. Rounds have to be
// settled in order, because a later match has no real entrants until winners have been sent to it.
constexpr u16 kToFirst = BracketMatch::kWinnerIsFirst, kToSecond = BracketMatch::kWinnerIsSecond;
constexpr u16 kLast = BracketMatch::kLastOfRound;

// The winner of match 0 becomes the first of match 8, the winner of match 1 its second. Match 14
// sends its winner to the second slot of match 15, where the champion already has the first.
constexpr BracketMatch kMatches[kBracketMatches] = {
    {kToFirst, {0, 1}, 8, 16, 0, 0, 0},
    {kToSecond, {2, 3}, 8, 17, 0, 0, 0},
    {kToFirst, {4, 5}, 9, 18, 0, 1, 0},
    {kToSecond, {6, 7}, 9, 19, 0, 2, 0},
    {kToFirst, {8, 9}, 10, 20, 0, 3, 0},
    {kToSecond, {10, 11}, 10, 21, 0, 4, 0},
    {kToFirst, {12, 13}, 11, 22, 0, 5, 0},
    {kToSecond | kLast, {14, 15}, 11, 23, 0, 5, 0},
    {kToFirst, {}, 12, 24, 1, 0, 1},
    {kToSecond, {}, 12, 25, 1, 6, 1},
    {kToFirst, {}, 13, 26, 1, 7, 1},
    {kToSecond | kLast, {}, 13, 27, 1, 5, 1},
    {kToFirst, {}, 14, 28, 2, 8, 2},
    {kToSecond | kLast, {}, 14, 29, 2, 9, 2},
    {kToSecond | kLast, {}, 15, 31, 3, 10, 3},
    {BracketMatch::kAgainstChampion | kLast, {kBracketPlaces, 0}, 0, 32, 4, 11, 4},
};

bool isHuman(const BracketWork *bracket, const BracketMatch &match, i32 slot)
{
    return bracket->entrants[match.entrants[slot]].flags & BracketEntrant::kHuman;
}

bool isForHumans(const BracketWork *bracket, const BracketMatch &match)
{
    return isHuman(bracket, match, 0) || isHuman(bracket, match, 1);
}

// The first side of a battle is the first human's.
i32 findWinner(const BracketWork *bracket, const BracketMatch &match)
{
    const u32 result = BattleResult_GetFlags();
    // A battle's side is not a match's slot: a human in slot 1 who meets a computer fighter fought
    // as side 0, so a win for side 0 gives slot 1.
    const i32 firstSide = isHuman(bracket, match, 0) ? 0 : 1;
    if (result & BattleResult::kSide0Won)
        return firstSide;
    if (result & BattleResult::kSide1Won)
        return 1 - firstSide;
    // When neither side has won, a human loses to a computer fighter, and between two humans slot
    // 0 goes on.
    const bool againstCpu = !isHuman(bracket, match, 1 - firstSide);
    return againstCpu ? 1 - firstSide : 0;
}

} // namespace

void Bracket_InitMatches(BracketWork *bracket)
{
    std::copy_n(kMatches, kBracketMatches, bracket->matches);
}

BracketEntrant *Bracket_GetEntrant(BracketWork *bracket, i32 slot)
{
    return bracket->entrants + bracket->matches[bracket->match].entrants[slot];
}

// The loser stays in the tournament until the picture has shown that he is out.
void Bracket_ApplyResult(BracketWork *bracket)
{
    BracketMatch &match = bracket->matches[bracket->match];
    bracket->winnerSlot = findWinner(bracket, match);
    BracketEntrant *winner = Bracket_GetEntrant(bracket, bracket->winnerSlot);
    BracketEntrant *loser = Bracket_GetEntrant(bracket, 1 - bracket->winnerSlot);
    // Health is kept by side, so the slot is turned back into one.
    const i32 side = isHuman(bracket, match, 0) ? bracket->winnerSlot : 1 - bracket->winnerSlot;
    winner->health = BattleResult_GetPtr()->teamHealth[side];

    const u16 before = loser->flags;
    // Beaten only for the question that follows; afterwards he gets his old flags back without
    // kFighting.
    loser->flags |= BracketEntrant::kBeaten;
    if (Bracket_IsPlayerOut(bracket))
        bracket->flags |= BracketWork::kPlayersOut;
    loser->flags = before & static_cast<u16>(~BracketEntrant::kFighting);
    winner->flags &= static_cast<u16>(~BracketEntrant::kFighting);
    match.flags |= BracketMatch::kPlayed;
}

i32 Bracket_IsPlayerOut(const BracketWork *bracket)
{
    return std::none_of(bracket->entrants, bracket->entrants + kBracketEntrants, [](const BracketEntrant &entrant) {
        return (entrant.flags & (BracketEntrant::kHuman | BracketEntrant::kBeaten)) == BracketEntrant::kHuman;
    });
}

// Those of the current round.
void Bracket_PlayCpuMatches(BracketWork *bracket)
{
    i32 round = 0;
    for (BracketMatch &match : bracket->matches) {
        if (!isForHumans(bracket, match))
            Bracket_PlayCpuMatch(bracket, &match);
        // Counts the rounds passed. In round 1 the count is still 0 at match 7, so the loop goes
        // on, and it is 1 at match 11, where the loop ends.
        if (match.flags & BracketMatch::kLastOfRound && round++ == bracket->round)
            return;
    }
}

void Bracket_PlayCpuMatch(BracketWork *bracket, BracketMatch *match)
{
    if (match->flags & BracketMatch::kPlayed)
        return;
    const i32 winner = static_cast<i32>(Rand_Range(2));
    bracket->entrants[match->entrants[1 - winner]].flags |= BracketEntrant::kBeaten;
    bracket->entrants[match->entrants[winner]].position = match->winnerPosition;
    Bracket_MoveWinner(bracket, match, winner);
    match->flags |= BracketMatch::kPlayed;
}

void Bracket_MoveWinner(BracketWork *bracket, const BracketMatch *match, i32 slot)
{
    // The champion's match has neither flag and its next is 0, so without this test its winner
    // would be written into match 0.
    if (match->flags & (kToFirst | kToSecond))
        bracket->matches[match->next].entrants[match->flags & kToFirst ? 0 : 1] = match->entrants[slot];
}

// Stays at the current match if it has a human. One has to lie there or later, for nothing else
// ends the loop.
void Bracket_FindHumanMatch(BracketWork *bracket)
{
    while (!isForHumans(bracket, bracket->matches[bracket->match]))
        bracket->match++;
}

void Bracket_NextMatch(BracketWork *bracket)
{
    do {
        // Asks about the match being left. A human who won match 2 is next in match 9, and passing
        // match 7 on the way ends the round, so the guide has new lines to say.
        if (bracket->matches[bracket->match].flags & BracketMatch::kLastOfRound) {
            gProgress->flags &= ~ProgressRecord::kTournamentTalked;
            bracket->round++;
            bracket->sequence = kTalkRound;
        }
        bracket->match++;
    } while (!isForHumans(bracket, bracket->matches[bracket->match]));
}
