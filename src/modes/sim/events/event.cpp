/*
 * Chooses the event of a day and runs it a piece at a time. SimDay_PickEvent has to come first, as
 * it clears the place in the script, which stays in gSimDay between calls. SimEvent_Run then calls
 * the event's handler again and again until it returns 1. An outing's handler goes through
 * SimOuting_Run, which plays an opening and then leaves each call to SimScript_Run. While script
 * is null the opening is still on, and step counts its stages; afterwards step counts within the
 * script.
 */
#include "modes/sim/events/event.h"

#include "menus/screen.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "sys/random.h"

#include <algorithm>

// The order matters to pickEvent: 0 to 2 are cursors of the training menu, 3 and 4 are its
// constants, and from 5 on each entry has a row in the weight table. SimEv_Treasure, at 6, is row
// 1.
SimEventHandler *const gSimEvent[kSimEvents] = {
    SimEv_FirstTraining,  SimEv_SecondTraining, SimEv_ThirdTraining, SimEv_Nap,       SimEv_Recovery,
    SimEv_Nothing,        SimEv_Treasure,       SimEv_Present,       SimEv_Cure,      SimEv_CureAndAttack,
    SimEv_CureAndDefence, SimEv_CureAndBoth,    SimEv_RoughCure,     SimEv_BoxEmpty,  SimEv_BoxPoints,
    SimEv_BoxStrength,    SimEv_BoxItem,        SimEv_BoxMissions,   SimEv_Dinner,    SimEv_FirstChat,
    SimEv_SecondChat,     SimEv_ThirdChat,      SimEv_FourthChat,    SimEv_LuckCharm, SimEv_BadLuckCharm,
    SimEv_MasterTreats,   SimEv_MasterExhausts, SimEv_MasterTeaches, SimEv_Cards,     SimEv_Journey,
    SimEv_TrickedIfYes,   SimEv_TrickedIfNo,    SimEv_Rocks,         SimEv_Chamber,   SimEv_Shuffle,
    SimEv_Robber,         SimEv_Sponsor,
};

namespace {

constexpr i32 kTextTooPoor = 215;

void jump(SimDayWork *work, const SimStep *script)
{
    work->script = script;
    work->step = work->counter = work->phase = 0;
}

void showText(SimDayWork *work, i32 message)
{
    work->message = message;
    work->screen.flags |= SimDayWork::kTextWaits;
}

void sayText(SimDayWork *work, const SimStep &step)
{
    showText(work, step.message);
    if (step.action)
        step.action(work);
    if (SimDay_NextChange() >= 0)
        SimDay_Cmd(kSimShowChange);
}

void payPrice(SimDayWork *work, const SimStep &step)
{
    if (SimDay_GetStat(kSimScore, 0) < step.value) {
        showText(work, kTextTooPoor);
        return jump(work, step.other);
    }
    // Queued before sayText, whose check for waiting changes then finds the charge. A score equal
    // to the price is enough.
    SimDay_AddChange(kSimScore, -step.value);
    sayText(work, step);
}

void ask(SimDayWork *work, const SimStep &step)
{
    work->message = step.message;
    SimDay_Cmd(kSimQuestionIn);
}

// Returns true when the step is done.
bool runLongStep(SimDayWork *work, const SimStep &step)
{
    if (step.kind == kSimStepWait)
        return ++work->counter >= step.value;
    const SimGameTurn turn = step.game(work);
    // A lost game returns false as well: jump has set step to 0, and the caller's step++ would
    // skip the first step of the other script.
    if (turn == kSimLost)
        jump(work, step.other);
    return turn == kSimWon;
}

i32 end(SimDayWork *work)
{
    work->message = SimDayWork::kNone;
    return 1;
}

// Adds up one column of weights until the sum passes the draw. With weights 100, 0 and 156, a draw
// of 120 passes row 0, can't stop at row 1, and stops at row 2, where the sum is 256: event 7. If
// the column adds up to no more than the draw, the result is kSimEvents, which SimEvent_Run treats
// as over at once.
i32 pickOuting()
{
    constexpr i32 kColumns = 5, kRows = 32;
    const i32 draw = static_cast<i32>(Rand_Range(256));
    i32 sum = 0;
    for (i32 row = 0; row < kRows; row++) {
        const i32 weight = gSimDay->eventWeights[row * kColumns + gSimDay->weightColumn];
        sum += weight;
        if (weight && draw < sum)
            return kSimFirstOuting + row;
    }
    return kSimEvents;
}

i32 pickEvent()
{
    constexpr i32 kResting = 3, kRecovery = 4;
    switch (gSimDay->cursors[kSimAction]) {
    case kSimTrain:
        return gSimDay->cursors[kSimTraining];
    case kSimGoOut:
        return pickOuting();
    case kSimRest:
        return kResting;
    default:
        return kRecovery;
    }
}

void changeScene(SimDayWork *work, i32 scene, i32 visitor)
{
    work->scene = scene;
    work->visitor = visitor;
    SimDay_Cmd(kSimMonitorOff);
}

} // namespace

i32 SimScript_Run(SimDayWork *work, const SimStep *script, const SimStep *own)
{
    if (!work->script)
        jump(work, script);
    const SimStep &step = work->script[work->step];
    if (step.kind == kSimStepWait || step.kind == kSimStepPlay) {
        if (runLongStep(work, step)) {
            work->step++;
            work->counter = work->phase = 0;
        }
        return 0;
    }
    // Long steps have returned above, so a sound plays once and not on every call of a wait.
    if (step.sound)
        Screen_PlayEffect(step.sound);
    // Moves on before the step acts, since jump and some actions set step to 0 themselves. Moving
    // on afterwards would skip the first step of their script.
    work->step++;
    switch (step.kind) {
    case kSimStepSay:
        sayText(work, step);
        return 0;
    case kSimStepAsk:
        ask(work, step);
        return 0;
    case kSimStepUnless:
        if (!work->answer)
            jump(work, step.other);
        return 0;
    case kSimStepPay:
        payPrice(work, step);
        return 0;
    case kSimStepDo:
        step.action(work);
        return 0;
    case kSimStepGo:
        jump(work, step.other);
        return 0;
    case kSimStepOwn:
        // A script with this step needs own: a null script would count as not begun, and the event
        // would start over.
        jump(work, own);
        return 0;
    default:
        return end(work);
    }
}

i32 SimOuting_Run(SimDayWork *work, const SimOuting &outing)
{
    constexpr i32 kRoad = 11, kTextOnTheWay = 98, kSoundOnTheWay = 23, kScenes = 12;
    if (work->script)
        return SimScript_Run(work, outing.script, outing.own);
    switch (work->step++) {
    case 0:
        changeScene(work, kRoad, work->visitor);
        break;
    case 1:
        showText(work, kTextOnTheWay);
        Screen_PlayEffect(kSoundOnTheWay);
        // With nobody to meet, the surprise, the second scene and the greeting are all left out.
        if (outing.visitor == SimOuting::kNobody)
            jump(work, outing.script);
        break;
    case 2:
        if (outing.isSurprise)
            SimDay_Cmd(kSimSurprise);
        break;
    case 3:
        changeScene(work, outing.scene == SimOuting::kAnywhere ? static_cast<i32>(Rand_Range(kScenes)) : outing.scene,
                    outing.visitor);
        break;
    default:
        SimDay_Cmd(kSimVisitorIn);
        showText(work, outing.greeting);
        if (outing.sound)
            Screen_PlayEffect(outing.sound);
        jump(work, outing.script);
        break;
    }
    return 0;
}

i32 SimEvent_Run(SimDayWork *work, i32 event, i32)
{
    return event < kSimEvents ? gSimEvent[event](work) : 1;
}

void SimDay_PickEvent()
{
    constexpr i32 kLongestStreak = 2;
    SimDayWork *work = gSimDay;
    work->event = pickEvent();
    work->step = work->counter = work->phase = 0;
    work->script = nullptr;
    work->answer = 0;
    // The first day of an event gives 0, and the same event on the following days gives 1, 2 and 2
    // again. Compared before lastEvent is overwritten.
    work->streak = work->event == work->lastEvent ? std::min(work->streak + 1, kLongestStreak) : 0;
    work->lastEvent = work->event;
    work->cursors[kSimEvent] = 0;
    work->message = SimDayWork::kNone;
}
