// What happens on a day of the Sim. An event is a script whose steps run one by one: the board calls it again when the
// player has read a text, answered a question, or seen a change.
#pragma once

#include "modes/sim/games/games.h"
#include "platform/types.h"

struct SimDayWork;

using SimAction = void(SimDayWork *work);

enum SimStepKind : i32 {
    kSimStepEnd,
    kSimStepSay,
    kSimStepAsk,
    kSimStepUnless, // goes to the other script if the answer was no
    kSimStepPay,    // goes there if the player can't
    kSimStepDo,
    kSimStepWait,
    kSimStepPlay, // goes there if he loses
    kSimStepGo,
    kSimStepOwn, // goes on with what only this event has
};

struct SimStep {
    SimStepKind kind = kSimStepEnd;
    i32 message = 0;
    i32 sound = 0;
    i32 value = 0; // a price or a number of frames
    SimAction *action = nullptr;
    const SimStep *other = nullptr;
    SimGameTurn (*game)(SimDayWork *work) = nullptr;
};

// The action may queue changes, which show with the text.
constexpr SimStep say(i32 message, SimAction *action = nullptr, i32 sound = 0)
{
    return {.kind = kSimStepSay, .message = message, .sound = sound, .action = action};
}

constexpr SimStep ask(i32 message)
{
    return {.kind = kSimStepAsk, .message = message};
}

constexpr SimStep unless(const SimStep *other)
{
    return {.kind = kSimStepUnless, .other = other};
}

constexpr SimStep pay(i32 message, i32 price, const SimStep *other)
{
    return {.kind = kSimStepPay, .message = message, .value = price, .other = other};
}

constexpr SimStep perform(SimAction *action, i32 sound = 0)
{
    return {.kind = kSimStepDo, .sound = sound, .action = action};
}

constexpr SimStep pauseFor(i32 frames)
{
    return {.kind = kSimStepWait, .value = frames};
}

constexpr SimStep play(SimGameTurn (*game)(SimDayWork *work), const SimStep *other)
{
    return {.kind = kSimStepPlay, .other = other, .game = game};
}

constexpr SimStep go(const SimStep *other)
{
    return {.kind = kSimStepGo, .other = other};
}

constexpr SimStep kOwnSteps = {.kind = kSimStepOwn};
constexpr SimStep kEnd = {};

// An event outside: the monitor shows where it happens and who comes.
struct SimOuting {
    static constexpr i32 kAnywhere = -1;
    static constexpr i32 kNobody = -1;

    i32 scene, visitor;
    i32 greeting; // the visitor's first text
    const SimStep *script;
    const SimStep *own = nullptr;
    bool isSurprise = true;
    i32 sound = 0; // of the greeting
};

// Each returns 1 when the event is over.
i32 SimScript_Run(SimDayWork *work, const SimStep *script, const SimStep *own = nullptr);
i32 SimOuting_Run(SimDayWork *work, const SimOuting &outing);
i32 SimEvent_Run(SimDayWork *work, i32 event, i32);

// From what the player chose on the board.
void SimDay_PickEvent();

// The outcome of a training, 0 the worst to 5.
void SimEv_RollFirstTraining(SimDayWork *work);
void SimEv_RollSecondTraining(SimDayWork *work);
void SimEv_RollThirdTraining(SimDayWork *work);
extern i32 gSimTrainOutcome0, gSimTrainOutcome1, gSimTrainOutcome2;

using SimEventHandler = i32(SimDayWork *work);
constexpr i32 kSimEvents = 37, kSimFirstOuting = 5;
extern SimEventHandler *const gSimEvent[kSimEvents];

SimEventHandler SimEv_FirstTraining, SimEv_SecondTraining, SimEv_ThirdTraining, SimEv_Nap, SimEv_Recovery,
    SimEv_Nothing, SimEv_Treasure, SimEv_Present, SimEv_Cure, SimEv_CureAndAttack, SimEv_CureAndDefence,
    SimEv_CureAndBoth, SimEv_RoughCure, SimEv_BoxEmpty, SimEv_BoxPoints, SimEv_BoxStrength, SimEv_BoxItem,
    SimEv_BoxMissions, SimEv_Dinner, SimEv_FirstChat, SimEv_SecondChat, SimEv_ThirdChat, SimEv_FourthChat,
    SimEv_LuckCharm, SimEv_BadLuckCharm, SimEv_MasterTreats, SimEv_MasterExhausts, SimEv_MasterTeaches, SimEv_Cards,
    SimEv_Journey, SimEv_TrickedIfYes, SimEv_TrickedIfNo, SimEv_Rocks, SimEv_Chamber, SimEv_Shuffle, SimEv_Robber,
    SimEv_Sponsor;
