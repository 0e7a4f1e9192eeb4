// Contests of several pairs at the same time: each has its own, and nobody else is touched.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/hits/clash.h"
#include "battle/hits/tag_exchange.h"
#include "battle/tag.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/roster.h"

#include <algorithm>

namespace {

constexpr i32 kActors = 10;
// Two pairs, 0 against 5 and 6 against 7. The first has seats that aren't neighbours, so code that
// takes the next seat for the opponent fails.
constexpr i32 kFighting[] = {0, 5, 6, 7};

bool has(i32 actor, i32 flag)
{
    return BtlChar_TestFlag(BtlChar_Get(actor), flag);
}

bool hasOnly(i32 actor, i32 flag, i32 other)
{
    return has(actor, flag) && !has(actor, other);
}

// Clears what an earlier part may have left: contests, pairs, the count of each fighter and the
// flags that the coming part will look at. Facing the pairs comes last, after everybody is
// neutral.
void begin(i32 firstFlag, i32 lastFlag)
{
    TagClash_Reset();
    TagBattle_ResetPairs();
    gBtlChars->clash.state = 0;
    Roster_Act(kActionNeutral);
    for (i32 actor = 0; actor < kActors; actor++) {
        BtlChar_ClearFlagRange(BtlChar_Get(actor), firstFlag, lastFlag);
        BtlChar_Get(actor)->clashCount = 0;
    }
    Roster_Face(0, 5);
    Roster_Face(6, 7);
}

void actAll(i32 action)
{
    for (const i32 actor : kFighting)
        Roster_Act(actor, action);
}

bool checkBlows()
{
    constexpr i32 kFrames = 80;

    begin(kFlagWonBlows, kFlagLostBlows);
    actAll(kActionClashBlows);
    // The other two stay at 0, so 0 beats 5 and 7 beats 6. The winner sits in the lower seat of
    // one pair and in the higher seat of the other, which rules out a result that depends on the
    // seat.
    BtlChar_Get(0)->clashCount = 30;
    BtlChar_Get(7)->clashCount = 40;
    bool isRight = TagBattle_Target(0) == 5 && TagBattle_Target(5) == 0;
    for (i32 i = 0; i < kFrames; i++)
        BtlClash_Update();
    for (const i32 winner : {0, 7})
        isRight &= hasOnly(winner, kFlagWonBlows, kFlagLostBlows);
    for (const i32 loser : {5, 6})
        isRight &= hasOnly(loser, kFlagLostBlows, kFlagWonBlows);
    for (i32 actor = 1; actor <= 4; actor++)
        isRight &= !Roster_HasAny(actor, {kFlagWonBlows, kFlagLostBlows});
    std::printf("tag clash regression: independent pairs 0/5 and 6/7, winners and bystanders %s\n", verdictOf(isRight));
    return isRight;
}

// Opens both exchanges and leaves them running for the next steps. Fighters 0 and 5 must share one
// record, with 0 on side 0 and 5 on side 1, while fighter 6 has a different one that he owns.
bool startExchanges()
{
    const bool areAdmitted = TagClash_BeginVanish(0, 5) && TagClash_BeginVanish(6, 7);
    actAll(kActionClashVanish);
    TagClash_UpdateExchanges();
    return areAdmitted && TagClash_ExchangeSide(0) == 0 && TagClash_ExchangeSide(5) == 1 &&
           TagClash_GetExchange(0) == TagClash_GetExchange(5) && TagClash_GetExchange(6) != TagClash_GetExchange(0) &&
           sTagExchanges[6].owner == 6;
}

// Hands in an answer as if the player had given it: the flag marks it as present, and the points
// are what he has before it is scored.
void answer(i32 actor, i32 choice, i32 points)
{
    BtlChar *fighter = BtlChar_Get(actor);
    fighter->exchangeAnswer = choice;
    fighter->clashCount = points;
    BtlChar_SetFlag(fighter, kFlagExchangeAnswered);
}

// The seventh exchange decides.
bool decideExchanges()
{
    constexpr i32 kRight = 2, kWrong = -2, kLast = 6;

    actAll(kActionClashExchange);
    for (const i32 winner : {0, 7})
        answer(winner, kRight, 4);
    for (const i32 loser : {5, 6})
        answer(loser, kWrong, 1);
    // With six exchanges counted, the next update plays the seventh and must set the count to 7.
    for (const i32 owner : {0, 6})
        TagClash_GetExchange(owner)->count = kLast;
    TagClash_UpdateExchanges();
    // Fighter 2 belongs to neither pair, so he may neither interact with 0 nor reserve 5.
    bool isRight = !TagBattle_CanInteract(2, 0) && !TagBattle_ReservePair(2, 5);
    for (const i32 winner : {0, 7})
        isRight &= has(winner, kFlagWonExchange);
    for (const i32 loser : {5, 6})
        isRight &= has(loser, kFlagLostExchange);
    for (const i32 owner : {0, 6})
        isRight &= TagClash_GetExchange(owner)->count == kLast + 1;
    for (const i32 actor : {1, 2, 3, 4, 8, 9})
        isRight &= !Roster_HasAny(actor, {kFlagWonExchange, kFlagLostExchange});
    return isRight;
}

// Puts fighter 5 in the middle of a running exchange, flying, vanished and without an answer, and
// then lets his opponent turn to a grab. One update must give up the record and the pair, request
// the neutral action for 5 and clear his flags, including the defeat from the step before. The
// exchange of 6 and 7 has to survive for the next step.
bool interruptExchange()
{
    constexpr i32 kNoAnswer = -1;

    BtlChar *left = BtlChar_Get(5);
    sTagExchanges[0].state = TagExchange::kRuns;
    left->exchangeAnswer = kNoAnswer;
    BtlChar_SetHeldFlag(left, kFlagFlying);
    BtlChar_SetFlag(left, kFlagVanished);
    Roster_Act(0, kActionGrabDash);
    TagClash_UpdateExchanges();
    return sTagExchanges[5].owner < 0 && TagBattle_Pair(5) < 0 && BtlAct_GetRequested(left) == kActionNeutral &&
           !Roster_HasAny(5, {kFlagVanished, kFlagFlying, kFlagWonExchange, kFlagLostExchange});
}

bool endLongExchange()
{
    constexpr i32 kLongest = 1200;

    // Looked at before the timeout, this shows that the interruption of the other pair has left
    // fighter 2 and the exchange of 6 and 7 alone.
    const bool wasRight = BtlChar_Get(2)->action == kActionNeutral && sTagExchanges[7].owner == 6;
    // Sets the clock to the limit instead of running 1200 updates; the next update must then
    // release both seats and the pair.
    sTagExchanges[6].ticks = kLongest;
    TagClash_UpdateExchanges();
    return wasRight && sTagExchanges[6].owner < 0 && sTagExchanges[7].owner < 0 && TagBattle_Pair(6) < 0;
}

bool checkExchanges()
{
    begin(kFlagExchangeAnswered, kFlagLostExchange);
    // The list is evaluated from left to right and in full, even after a failure. The order
    // matters, as each step goes on with the exchanges that the one before has left.
    const bool steps[] = {startExchanges(), decideExchanges(), interruptExchange(), endLongExchange()};
    const bool isRight = std::ranges::all_of(steps, [](bool step) { return step; });
    TagClash_Reset();
    TagBattle_ResetPairs();
    std::printf("tag aerial clash regression: separate contexts, nonadjacent seats, outsider protection, interruption "
                "and timeout %s\n",
                verdictOf(isRight));
    return isRight;
}

bool checkBeams()
{
    constexpr i32 kAdmission = 6;

    BtlChar *first = BtlChar_Get(6), *second = BtlChar_Get(7);
    for (const i32 actor : {6, 7})
        Roster_Act(actor, kActionRepeatSuper);
    bool isRight = TagClash_BeginBeam(second->objectId, first->objectId);
    isRight &= TagBattle_Pair(6) == 7 && TagBattle_Pair(0) < 0;
    // Fighter 6 gets the action, but 7 merely the flag, so the contest is caught halfway through
    // its start. Within six updates the pair must dissolve, with 7 losing the flag and 6 being
    // told to leave; fighter 0 must not get that signal.
    Roster_Act(6, kActionStruggle);
    BtlChar_SetHeldFlag(second, kFlagStruggles);
    for (i32 i = 0; i < kAdmission; i++)
        BtlClash_Update();
    isRight &= TagBattle_Pair(6) < 0 && TagBattle_Pair(7) < 0 && !has(7, kFlagStruggles);
    isRight &= has(6, kFlagLeaveStruggle) && !has(0, kFlagLeaveStruggle);
    std::printf("tag beam regression: noninitial seats, isolation and interrupted admission %s\n", verdictOf(isRight));
    return isRight;
}

struct Answers {
    i32 answers[2]; // frames; -1 none, -2 a wrong one
    // Points of both fighters before and after the answers are scored.
    i32 before[2], after[2];
};

// Plays the deciding exchange once with the given answers and compares points and flags. In the
// case {-2, 8} with 3 points each, the wrong answer earns nothing and the other one a point, so 3
// to 4 makes fighter 1 the winner.
bool scores(const Answers &test)
{
    constexpr i32 kRuns = 10, kLast = 6;

    BtlChar *fighters[] = {BtlChar_Get(0), BtlChar_Get(1)};
    for (i32 i = 0; i < 2; i++) {
        BtlChar *fighter = fighters[i];
        fighter->action = kActionClashExchange;
        BtlChar_SetAiDriven(fighter, 0);
        BtlChar_ClearFlagRange(fighter, kFlagWonExchange, kFlagLostExchange);
        answer(i, test.answers[i], test.before[i]);
    }
    BtlExchange *exchange = &gBtlChars->clash.exchange;
    exchange->count = kLast;
    BtlClash_UpdateExchange(kRuns, exchange, fighters[0], fighters[1]);
    // A lead above 0 means fighter 1, otherwise 0. With 4 to 4 the lead is 0, and both fighters
    // must have the flag of a winner.
    const i32 lead = test.after[1] - test.after[0], winner = lead > 0;
    return fighters[0]->clashCount == test.after[0] && fighters[1]->clashCount == test.after[1] &&
           has(winner, kFlagWonExchange) && has(1 - winner, lead ? kFlagLostExchange : kFlagWonExchange);
}

} // namespace

// Gives 0 or 1, not the number of failed parts. All three run even if the first fails, but a
// battle without exactly ten actors fails at once.
i32 TagClash_RunRegression()
{
    constexpr i32 kFailed = 1;

    if (TagBattle_Count() != kActors)
        return kFailed;
    const bool parts[] = {checkBlows(), checkExchanges(), checkBeams()};
    return std::ranges::all_of(parts, [](bool part) { return part; }) ? 0 : kFailed;
}

i32 ClashAnswers_RunRegression()
{
    // Six of the cases form pairs with the two answers swapped, so that neither the seat nor the
    // order of arrival can decide unnoticed. The remaining one has no right answer and leaves the
    // points at 3 to 3.
    constexpr Answers kCases[] = {
        {{2, 9}, {3, 3}, {4, 4}},   {{9, 2}, {3, 3}, {4, 4}},  {{-2, 8}, {3, 3}, {3, 4}}, {{8, -2}, {3, 3}, {4, 3}},
        {{-1, -2}, {3, 3}, {3, 3}}, {{12, 2}, {5, 2}, {6, 3}}, {{2, 12}, {5, 2}, {6, 3}},
    };
    i32 failures = 0;
    for (const Answers &test : kCases)
        failures += !scores(test);
    std::printf("clash answers regression: seven scoring/arrival-order/error/tie cases %s\n", verdictOf(!failures));
    return failures;
}
