// What the player can do with his day at home: three trainings, a rest, and the full recovery.
#include "menus/screen.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "modes/sim/events/event.h"
#include "sys/random.h"

#include <algorithm>

// Each keeps an outcome, 0 being the worst, from the step that rolls it until showOutcome reads it
// in a later step of the same script.
i32 gSimTrainOutcome0, gSimTrainOutcome1, gSimTrainOutcome2;

namespace {

constexpr i32 kFullHealth = 100;

// The board shows a change point by point, so a damaged file's would take for ever.
void addChange(i32 stat, i32 amount)
{
    SimDay_AddChange(stat, std::clamp(amount, -kFullHealth, kFullHealth));
}

// Row 0 holds the lowest amounts and row 1 the highest, both included. Bounds of 3 and 7 make a
// range of 4, so the draw adds 0 to 4. If the highest lies below the lowest, the range becomes 0
// and the lowest is the result.
i32 drawFrom(const i32 (&bounds)[2][SimTraining::kOutcomes], i32 outcome)
{
    const i32 lowest = bounds[0][outcome], range = std::max(bounds[1][outcome] - lowest, 0);
    return lowest + static_cast<i32>(Rand_Range(static_cast<u32>(range + 1)));
}

template <i32 kind>
i32 roll(SimDayWork *work)
{
    constexpr i32 kBest = SimTraining::kOutcomes - 1;
    // Drawn before the flags are looked at, so a forced outcome uses up a random number too. If
    // both flags are set, the best one wins.
    i32 draw = static_cast<i32>(Rand_Range(101));
    if (work->screen.flags & SimDayWork::kBestTraining)
        return kBest;
    if (work->screen.flags & SimDayWork::kWorstTraining)
        return 0;
    const i32 *chances = work->training[kind].chances[work->streak];
    i32 outcome = 0;
    // Takes each chance off the draw until the rest fits into one. With chances that start 30, 50,
    // a draw of 45 leaves 15 after the first, which is below 50, so the outcome is 1. The best
    // outcome gets whatever is left over, and its own chance isn't read.
    while (outcome < kBest && draw >= chances[outcome])
        draw -= chances[outcome++];
    return outcome;
}

template <i32 kind>
void showOutcome(SimDayWork *work)
{
    constexpr i32 kTexts = 90;
    const SimTraining &training = work->training[kind];
    // The roll step of the same kind must have run before, or this shows the outcome of an earlier
    // training.
    const i32 outcome = (kind == 0 ? gSimTrainOutcome0 : kind == 1 ? gSimTrainOutcome1 : gSimTrainOutcome2);
    work->message = kTexts + outcome;
    addChange(kSimAttack, drawFrom(training.attack, outcome));
    addChange(kSimDefence, drawFrom(training.defence, outcome));
    // Health changes by a fixed amount for the outcome, while attack and defence are drawn from a
    // range.
    addChange(kSimHealth, training.health[outcome]);
}

template <i32 scene>
void showRoom(SimDayWork *work)
{
    work->scene = scene;
    SimDay_Cmd(kSimMonitorOff);
}

void playEffort(SimDayWork *)
{
    constexpr i32 kSoundsOfEffort = 21;
    Screen_PlayEffect(kSoundsOfEffort + static_cast<i32>(Rand_Range(2)));
}

constexpr i32 kTextTraining = 89;
// The outcome is settled before the effort is seen; showOutcome then picks its text and applies
// the changes.
constexpr SimStep kFirstTraining[] = {perform(showRoom<1>), perform(SimEv_RollFirstTraining),
                                      say(kTextTraining, playEffort), say(0, showOutcome<0>), kEnd};
constexpr SimStep kSecondTraining[] = {perform(showRoom<2>), perform(SimEv_RollSecondTraining),
                                       say(kTextTraining, playEffort), say(0, showOutcome<1>), kEnd};
constexpr SimStep kThirdTraining[] = {perform(showRoom<3>), perform(SimEv_RollThirdTraining),
                                      say(kTextTraining, playEffort), say(0, showOutcome<2>), kEnd};

constexpr i32 kBedroom = 10;
// The nap gives back half of the present health plus 5: from 40 it adds 25. The text after that
// takes its price, a point each of attack and defence.
constexpr SimStep kNap[] = {
    perform(showRoom<kBedroom>),
    perform([](SimDayWork *) {}, 24),
    pauseFor(60),
    say(96, [](SimDayWork *) { SimDay_AddChange(kSimHealth, SimDay_GetStat(kSimHealth, 0) / 2 + 5); }),
    say(99,
        [](SimDayWork *) {
            SimDay_AddChange(kSimAttack, -1);
            SimDay_AddChange(kSimDefence, -1);
        }),
    kEnd,
};
// Adds just what is missing, so 35 gets 65 more and full health gets 0. The days to wait for the
// next recovery are set in input.cpp, when the button is chosen.
constexpr SimStep kRecovery[] = {
    perform(showRoom<kBedroom>),
    say(97, [](SimDayWork *) { SimDay_AddChange(kSimHealth, kFullHealth - SimDay_GetStat(kSimHealth, 0)); }),
    kEnd,
};

} // namespace

void SimEv_RollFirstTraining(SimDayWork *work)
{
    gSimTrainOutcome0 = roll<0>(work);
}

void SimEv_RollSecondTraining(SimDayWork *work)
{
    gSimTrainOutcome1 = roll<1>(work);
}

void SimEv_RollThirdTraining(SimDayWork *work)
{
    gSimTrainOutcome2 = roll<2>(work);
}

i32 SimEv_FirstTraining(SimDayWork *work)
{
    return SimScript_Run(work, kFirstTraining);
}

i32 SimEv_SecondTraining(SimDayWork *work)
{
    return SimScript_Run(work, kSecondTraining);
}

i32 SimEv_ThirdTraining(SimDayWork *work)
{
    return SimScript_Run(work, kThirdTraining);
}

i32 SimEv_Nap(SimDayWork *work)
{
    return SimScript_Run(work, kNap);
}

i32 SimEv_Recovery(SimDayWork *work)
{
    return SimScript_Run(work, kRecovery);
}
