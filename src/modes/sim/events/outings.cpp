// Meetings: somebody comes by, and gives, takes or sells something.
#include "modes/sim/events/outings.h"

#include "main/progress.h"
#include "modes/save/save_data.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "sys/random.h"

#include <algorithm>

// Both ends can be drawn: 0 and 2 give a range of 3. highest must not be below lowest, or the
// difference, cast to unsigned, becomes huge.
i32 drawBetween(i32 lowest, i32 highest)
{
    return lowest + static_cast<i32>(Rand_Range(static_cast<u32>(highest - lowest + 1)));
}

void changeBoth(i32 attack, i32 defence)
{
    SimDay_AddChange(kSimAttack, attack);
    SimDay_AddChange(kSimDefence, defence);
}

// Takes part/whole of his present health, multiplied first so that the fraction isn't lost: 75
// with 1 and 2 gives 37. The division rounds down, so as long as part is below whole, the last
// point of health is never taken.
void loseHealth(i32 part, i32 whole)
{
    SimDay_AddChange(kSimHealth, -(SimDay_GetStat(kSimHealth, 0) * part / whole));
}

// Queues just what is missing: 30 for a health of 70, and 0 at 100.
void refillHealth(SimDayWork *)
{
    constexpr i32 kFull = 100;
    SimDay_AddChange(kSimHealth, kFull - SimDay_GetStat(kSimHealth, 0));
}

void sendVisitorOut(SimDayWork *)
{
    SimDay_Cmd(kSimVisitorOut);
}

void letVisitorIn(SimDayWork *)
{
    SimDay_Cmd(kSimVisitorIn);
}

// For scripts whose visitor is already gone or never came; the others use kFatigue, which sends
// him out first.
const SimStep kTired[] = {
    say(99,
        [](SimDayWork *) {
            // Drawn on a line of its own, as C++ leaves open which argument of a call is evaluated
            // first. This way attack always gets the first draw.
            const i32 attack = drawBetween(0, 2);
            changeBoth(-attack, -drawBetween(0, 2));
        }),
    kEnd,
};
const SimStep kFatigue[] = {perform(sendVisitorOut), go(kTired)};

i32 SimEv_Nothing(SimDayWork *work)
{
    static constexpr SimStep kNothing[] = {say(100), go(kTired)};
    return SimOuting_Run(work, {0, SimOuting::kNobody, 0, kNothing});
}

namespace {

void findPoints(SimDayWork *)
{
    const auto days = static_cast<u32>(gProgress->sim.simDay);
    // The later the day, the more there may be: on day 10 it is 100 to 1000, in steps of 100.
    SimDay_AddChange(kSimScore, 100 + 100 * static_cast<i32>(Rand_Range(days)));
}

void giveItem(SimDayWork *)
{
    SimDay_GiveItem();
}

constexpr SimStep kTreasure[] = {say(102, findPoints), go(kFatigue)};
// The visitor leaves after either answer. The answer stays in work, so unless can still test it
// after that step. Both ways then end in kTired, not kFatigue, which would send him out twice.
constexpr SimStep kPresent[] = {ask(104), perform(sendVisitorOut), unless(kTired), say(105, giveItem), go(kTired)};

} // namespace

i32 SimEv_Treasure(SimDayWork *work)
{
    return SimOuting_Run(work, {SimOuting::kAnywhere, 11, 101, kTreasure});
}

i32 SimEv_Present(SimDayWork *work)
{
    return SimOuting_Run(work, {SimOuting::kAnywhere, 10, 103, kPresent});
}

// The healer.
namespace {

// The gain is a fifth of the health he has, not of a full one: 60 gives 12, and less than 5 gives
// nothing.
constexpr SimStep kCure[] = {
    say(107),
    say(108, [](SimDayWork *) { SimDay_AddChange(kSimHealth, SimDay_GetStat(kSimHealth, 0) / 5); }),
    kOwnSteps,
};
constexpr SimStep kOnlyCured[] = {say(110), go(kFatigue)};

template <bool attack, bool defence>
void strengthen(SimDayWork *)
{
    if (attack)
        SimDay_AddChange(kSimAttack, drawBetween(1, 5));
    if (defence)
        SimDay_AddChange(kSimDefence, drawBetween(1, 5));
}

// The three endings that strengthen him stop here without fatigue, unlike kOnlyCured, which could
// otherwise take back part of the gain.
constexpr SimStep kStronger[] = {say(109, strengthen<true, false>), say(110), kEnd};
constexpr SimStep kTougher[] = {say(109, strengthen<false, true>), say(110), kEnd};
constexpr SimStep kBetter[] = {say(109, strengthen<true, true>), say(110), kEnd};

// Costs 5 to 20 percent of his present health: with 50 left, a draw of 7 takes 3, as 3.5 is
// rounded down.
constexpr SimStep kRoughCure[] = {
    say(111),
    say(112),
    say(113, [](SimDayWork *) { loseHealth(drawBetween(5, 20), 100); }),
    say(102, [](SimDayWork *) { SimDay_AddChange(kSimScore, drawBetween(1000, 5000)); }),
    say(114),
    go(kFatigue),
};

// The false leaves out the surprise. SimEv_RoughCure has the same scene, visitor and greeting but
// keeps it, so that display is what tells the two apart before the healer's next text.
i32 meetHealer(SimDayWork *work, const SimStep *own)
{
    return SimOuting_Run(work, {0, 7, 106, kCure, own, false});
}

} // namespace

i32 SimEv_Cure(SimDayWork *work)
{
    return meetHealer(work, kOnlyCured);
}

i32 SimEv_CureAndAttack(SimDayWork *work)
{
    return meetHealer(work, kStronger);
}

i32 SimEv_CureAndDefence(SimDayWork *work)
{
    return meetHealer(work, kTougher);
}

i32 SimEv_CureAndBoth(SimDayWork *work)
{
    return meetHealer(work, kBetter);
}

i32 SimEv_RoughCure(SimDayWork *work)
{
    return SimOuting_Run(work, {0, 7, 106, kRoughCure});
}

// The peddler: what is in his box shows only when it is paid.
namespace {

constexpr SimStep kNotBought[] = {say(119), go(kFatigue)};
// If the score is too low, pay shows its own text first and then goes to kNotBought, like a
// refusal. After payment, kOwnSteps opens the box that the handler chose.
constexpr SimStep kBox[] = {
    say(116), ask(117), unless(kNotBought), pay(118, 10000, kNotBought), say(120, nullptr, 29), kOwnSteps,
};

constexpr SimStep kBoxEmpty[] = {say(121, nullptr, 34), say(122), go(kFatigue)};
// With the price of 10000 already paid, the net gain is 20000.
constexpr SimStep kBoxPoints[] = {say(129, nullptr, 31), say(102, change<kSimScore, 30000>), say(125), go(kFatigue)};
constexpr SimStep kBoxStrength[] = {say(126, nullptr, 31), say(127, [](SimDayWork *) { changeBoth(5, 5); }), say(125),
                                    kEnd};
constexpr SimStep kBoxItemLeft[] = {say(125), go(kFatigue)};
// Turning the item down only skips its text and the gift; the price isn't given back.
constexpr SimStep kBoxItem[] = {say(128, nullptr, 31), ask(104), unless(kBoxItemLeft), say(105, giveItem),
                                go(kBoxItemLeft)};

// Counts in gSaveData and not in gProgress->sim. At 20 the count stays, though the box is still
// paid for and its texts still appear.
void openMissions(SimDayWork *)
{
    constexpr i32 kPages = 20;
    gSaveData->missionOpen = std::min(gSaveData->missionOpen + 1, kPages);
}

constexpr SimStep kBoxMissions[] = {say(123, nullptr, 31), say(124, openMissions), say(125), go(kFatigue)};

i32 meetPeddler(SimDayWork *work, const SimStep *own)
{
    return SimOuting_Run(work, {4, 6, 115, kBox, own});
}

} // namespace

i32 SimEv_BoxEmpty(SimDayWork *work)
{
    return meetPeddler(work, kBoxEmpty);
}

i32 SimEv_BoxPoints(SimDayWork *work)
{
    return meetPeddler(work, kBoxPoints);
}

i32 SimEv_BoxStrength(SimDayWork *work)
{
    return meetPeddler(work, kBoxStrength);
}

i32 SimEv_BoxItem(SimDayWork *work)
{
    return meetPeddler(work, kBoxItem);
}

i32 SimEv_BoxMissions(SimDayWork *work)
{
    return meetPeddler(work, kBoxMissions);
}

// A friend invites him.
namespace {

// Unlike the chats, a dinner fills up his health and ends without fatigue.
constexpr SimStep kDinner[] = {say(131), say(132, refillHealth), say(133), kEnd};

template <i32 text>
constexpr SimStep kChat[] = {say(text), say(102, change<kSimScore, 300>), say(133), go(kFatigue)};

i32 meetFriend(SimDayWork *work, const SimStep *script)
{
    return SimOuting_Run(work, {5, 5, 130, script});
}

} // namespace

i32 SimEv_Dinner(SimDayWork *work)
{
    return meetFriend(work, kDinner);
}

i32 SimEv_FirstChat(SimDayWork *work)
{
    return meetFriend(work, kChat<134>);
}

i32 SimEv_SecondChat(SimDayWork *work)
{
    return meetFriend(work, kChat<135>);
}

i32 SimEv_ThirdChat(SimDayWork *work)
{
    return meetFriend(work, kChat<136>);
}

i32 SimEv_FourthChat(SimDayWork *work)
{
    return meetFriend(work, kChat<137>);
}

// A charm that decides how every training of the block turns out.
namespace {

constexpr SimStep kNoCharm[] = {say(141), go(kFatigue)};
// Both charms share the greeting, the question and the price, so which one it is shows only after
// paying.
constexpr SimStep kCharm[] = {
    say(139), ask(140), unless(kNoCharm), pay(142, 20000, kNoCharm), kOwnSteps,
};

// Clears one flag as it sets the other, so a later charm replaces an earlier one and the two are
// never on together.
template <u32 on, u32 off>
void enchant(SimDayWork *work)
{
    work->screen.flags = (work->screen.flags & ~off) | on;
}

constexpr u32 kBest = SimDayWork::kBestTraining, kWorst = SimDayWork::kWorstTraining;
constexpr SimStep kLuck[] = {say(143, enchant<kBest, kWorst>, 31), say(144), go(kFatigue)};
constexpr SimStep kBadLuck[] = {say(145, enchant<kWorst, kBest>, 31), say(144), go(kFatigue)};

} // namespace

i32 SimEv_LuckCharm(SimDayWork *work)
{
    return SimOuting_Run(work, {6, 8, 138, kCharm, kLuck});
}

i32 SimEv_BadLuckCharm(SimDayWork *work)
{
    return SimOuting_Run(work, {6, 8, 138, kCharm, kBadLuck});
}

// Beggars and thieves.
namespace {

constexpr SimStep kHelped[] = {say(181), say(182, change<kSimScore, 1000>), go(kFatigue)};
constexpr i32 kVisitorLeaves = 30; // frames
// The first visitor is sent out and given 30 calls to leave before work->visitor changes to the
// one who comes in next. It ends without fatigue; the loss is 5 points of defence.
constexpr SimStep kTricked[] = {
    say(177),
    perform(sendVisitorOut),
    pauseFor(kVisitorLeaves),
    perform([](SimDayWork *work) {
        work->visitor = 2;
        SimDay_Cmd(kSimVisitorIn);
    }),
    say(178),
    say(179, change<kSimDefence, -5>),
    say(180),
    kEnd,
};
// A yes passes unless and goes on to the trick, and a no jumps to kHelped. kNoTricks swaps the
// two, with the same question, so the player can't know which answer is the good one.
constexpr SimStep kYesTricks[] = {ask(176), unless(kHelped), go(kTricked)};
constexpr SimStep kNoTricks[] = {ask(176), unless(kTricked), go(kHelped)};

constexpr SimStep kRobbedOfItem[] = {say(208, [](SimDayWork *) { SimDay_TakeItem(); }), say(210), go(kFatigue)};
// Sends the visitor out itself, since it doesn't end in kFatigue.
constexpr SimStep kNothingToRob[] = {say(179, change<kSimDefence, -5>), say(180), perform(sendVisitorOut), kEnd};
constexpr SimStep kRobbedOfPoints[] = {
    say(209, [](SimDayWork *) { SimDay_AddChange(kSimScore, -(SimDay_GetStat(kSimScore, 0) / 10)); }), say(210),
    go(kFatigue)};

// Takes an item if he has one, otherwise a tenth of the score, and defence only if he has neither.
// A score of 1234 loses 123, and one below 10 loses nothing. The step counter has already moved on
// when this runs, so the 0 stands and the next call begins the chosen script.
void rob(SimDayWork *work)
{
    work->script = SimDay_CountItems() ? kRobbedOfItem : gProgress->sim.simScore ? kRobbedOfPoints : kNothingToRob;
    work->step = 0;
}

// Needs no kEnd, because rob always puts another script in its place. A step added after it would
// never run.
constexpr SimStep kRobber[] = {say(206), say(207), perform(rob)};
constexpr SimStep kSponsor[] = {say(211), say(212), say(213, change<kSimScore, 5000>), say(214), go(kFatigue)};

} // namespace

i32 SimEv_TrickedIfYes(SimDayWork *work)
{
    return SimOuting_Run(work, {6, 3, 175, kYesTricks});
}

i32 SimEv_TrickedIfNo(SimDayWork *work)
{
    return SimOuting_Run(work, {6, 3, 175, kNoTricks});
}

i32 SimEv_Robber(SimDayWork *work)
{
    // Fields are named here so that own and isSurprise, which lie before sound, keep their
    // defaults.
    return SimOuting_Run(work, {.scene = 2, .visitor = 2, .greeting = 175, .script = kRobber, .sound = 35});
}

i32 SimEv_Sponsor(SimDayWork *work)
{
    return SimOuting_Run(work, {7, 3, 175, kSponsor});
}
