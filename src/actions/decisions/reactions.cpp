// What hits make of a fighter, how he gets out of it, and what the story demands.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/utilities.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "core/math/library.h"
#include "sys/math/angles.h"

#include <algorithm>
#include <iterator>

namespace {

struct Reaction {
    enum Repeats : u8 { kAgain, kTumbles }; // what a second one in the same combo does
    enum Deadly : u8 { kAsEver, kCollapses };
    enum Variant : u8 { kNone, kRush, kThrow };

    i16 action;
    Repeats repeats = kAgain;
    Deadly deadly = kAsEver; // for one without health
    u8 stun = 0;             // frames
    Variant variant = kNone; // added to the action
};

constexpr auto kAgain = Reaction::kAgain, kTumbles = Reaction::kTumbles;
constexpr auto kAsEver = Reaction::kAsEver, kCollapses = Reaction::kCollapses;

// By the code that the hit left. The first two are no reactions.
constexpr Reaction kReactions[] = {
    {kNoAction},
    {kNoAction},
    {192, kAgain, kCollapses}, // a hit that he takes without flinching
    {192, kAgain, kCollapses},
    {193, kAgain, kCollapses},
    {194, kTumbles, kCollapses},
    {195, kTumbles, kCollapses},
    {196, kTumbles, kCollapses},
    {197, kTumbles, kCollapses},
    {198, kTumbles, kCollapses},
    {206, kTumbles},
    {205, kTumbles},
    {203, kTumbles},
    {204, kTumbles},
    {218},
    {207},
    {208},
    {213},
    {214},
    {212},
    {184},
    {192},
    {186},
    {211, kAgain, kCollapses, 15},
    {211, kAgain, kCollapses, 30},
    {211, kAgain, kCollapses, 45},
    {224, kAgain, kAsEver, 15},
    {224, kAgain, kAsEver, 30},
    {224, kAgain, kAsEver, 45},
    {305, kAgain, kAsEver, 0, Reaction::kRush},
    {305, kAgain, kAsEver, 0, Reaction::kRush},
    {219},
    {220},
    {221},
    {311, kAgain, kAsEver, 0, Reaction::kRush},
    {199, kTumbles},
    {200, kTumbles},
    {188},
    {209},
    {203},
    {223},
    {308, kAgain, kAsEver, 0, Reaction::kThrow},
    {198, kTumbles, kCollapses},
    {196, kAgain, kCollapses},
    {197, kAgain, kCollapses},
    {198, kTumbles, kCollapses},
    {196, kTumbles, kCollapses},
    {198, kTumbles, kCollapses},
    {198, kAgain, kCollapses},
    {191},
};
static_assert(std::size(kReactions) == BtlChar::kReactions);

constexpr i32 kUnflinching = 2, kCollapse = 15, kTumble = 16; // codes

void count(BtlChar *fighter, i32 code)
{
    constexpr u8 kMost = 100;
    constexpr i32 kTwins[] = {35, 36}; // count as the same

    const bool isTwin = std::ranges::find(kTwins, code) != std::end(kTwins);
    for (i32 i = 0; i < BtlChar::kReactions; i++)
        if (i == code || (isTwin && std::ranges::find(kTwins, i) != std::end(kTwins)))
            fighter->reactCounts[i] = std::min<u8>(fighter->reactCounts[i] + 1, kMost);
}

// He flies the way that the blow went.
void turnToHit(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagLaunchHeading);
    const Real yaw = fighter->reactHitYaw;
    fighter->reactYaw = fighter->reactBackSide ? yaw : BtlUtil_WrapAngle(yaw + kPi);
    fighter->reactPitch = 0.0_r;
}

i32 actionOf(const BtlChar *fighter, const Reaction &reaction)
{
    switch (reaction.variant) {
    case Reaction::kRush:
        return reaction.action + fighter->rush.slot;
    case Reaction::kThrow:
        return reaction.action + fighter->rushSlot;
    default:
        return reaction.action;
    }
}

i32 react(BtlChar *fighter, i32 code)
{
    count(fighter, code);
    if (kReactions[code].repeats == kTumbles && fighter->reactCounts[code] >= 2) {
        turnToHit(fighter);
        code = kTumble;
    }
    if (kReactions[code].deadly == kCollapses && BtlChar_IsDead(fighter)) {
        turnToHit(fighter);
        code = kCollapse;
    }
    const Reaction &reaction = kReactions[code];
    fighter->reactAge[code] = 0;
    if (reaction.stun && fighter->stunFrames <= 0)
        fighter->stunFrames = reaction.stun;
    return actionOf(fighter, reaction);
}

} // namespace

i32 BtlAct_QueueReaction(BtlChar *fighter, i32 code)
{
    if (code == 0 || code == BtlChar::kNoReaction || (code == kUnflinching && !BtlChar_IsDead(fighter)))
        return 0;
    const bool isKnown = static_cast<u32>(code) < std::size(kReactions);
    const i32 action = isKnown ? react(fighter, code) : kActionStagger;
    if (BtlAnim_GetFlags(fighter->animation))
        BtlEvent_Raise(BtlOpp_GetPlayer(fighter), kEventHitInMotion);
    BtlChar_SetFlag(fighter, kFlagStopVoice);
    return BtlDecide_Queue(fighter, {action});
}

i32 BtlAct_CheckRecoveryInput(BtlChar *fighter, i32 usesHeld)
{
    struct Way {
        u32 direction;
        i32 action, turnedAction; // seen from the back, and from the front
    };
    constexpr Way kWays[] = {{kLeft, 226, 227}, {kRight, 227, 226}, {kUp, 229, 228}, {kDown, 228, 229}};

    if (!BtlChar_IsFree(fighter))
        return 0;
    const bool mashes = BtlInput_IsPressed(fighter, kFaceButtons);
    const auto asks = [&](u32 buttons, bool takesHeld) {
        return takesHeld ? BtlInput_IsHeld(fighter, buttons) : BtlInput_IsPressed(fighter, buttons);
    };
    if (BtlChar_TestFlag(fighter, kFlagInWater))
        return asks(kDirections | kFaceButtons, usesHeld) ? BtlDecide_Queue(fighter, {kActionQuickRecovery}) : 0;
    const bool isTurned = Port_fabsf(BtlAct_GetRotYRelCam(fighter)) >= kHalfPi;
    for (const Way &way : kWays)
        if (asks(way.direction, usesHeld || mashes))
            return BtlDecide_Queue(fighter, {isTurned ? way.turnedAction : way.action});
    return mashes ? BtlDecide_Queue(fighter, {kActionGetUp}) : 0;
}

namespace {

// The first of some flags that is up, counted from 0, or -1. It is cleared.
i32 takeFlag(BtlChar *fighter, i32 first, i32 flags)
{
    for (i32 i = 0; i < flags; i++) {
        if (!BtlChar_TestFlag(fighter, first + i))
            continue;
        BtlChar_ClearFlag(fighter, first + i);
        return i;
    }
    return -1;
}

i32 queueForcedChange(BtlChar *fighter)
{
    const i32 form = takeFlag(fighter, kFlagForcedTransform, 4);
    if (form >= 0)
        return BtlAct_QueueTransform(fighter, form);
    const i32 fusion = takeFlag(fighter, kFlagForcedFusion, 3);
    if (fusion >= 0)
        return BtlAct_QueueFusion(fighter, fusion, -1);
    return takeFlag(fighter, kFlagForcedSwitch, 1) >= 0 ? BtlAct_QueueSwitch(fighter) : 0;
}

} // namespace

i32 BtlAct_CheckStoryForced(BtlChar *fighter)
{
    constexpr i32 kPoses = 6;

    if (Battle_GetMode() != kModeStory)
        return 0;
    if (BtlChar_TestFlag(fighter, kFlagScriptMotion))
        return BtlDecide_Queue(fighter, {kActionScriptMotion});
    if (!BtlAct_IsTechniqueId(fighter->action) && queueForcedChange(fighter))
        return 1;
    const i32 pose = takeFlag(fighter, kFlagForcedDash, kPoses);
    return pose >= 0 ? BtlDecide_Queue(fighter, {kActionScriptDash + pose}) : 0;
}
