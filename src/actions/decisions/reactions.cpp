// What hits make of a fighter, how he gets out of it, and what the story demands.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/super/records.h"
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

// One row for each reaction code. The later fields let react() swap the row for another one, start
// a stun or shift the action to a technique's slot. Their defaults stand for a plain reaction,
// which is why most rows end after the action.
struct Reaction {
    enum Repeats : u8 { kAgain, kTumbles }; // what a second one in the same combo does
    enum Deadly : u8 { kAsEver, kCollapses };
    enum Variant : u8 { kNone, kRush, kThrow };

    // Repeats the row's own index, so that the order of the table can be checked when it is
    // compiled.
    i32 code;
    i32 action;
    Repeats repeats = kAgain;
    Deadly deadly = kAsEver; // for one without health
    u8 stun = 0;             // frames
    // Says which of the fighter's slot fields actionOf() adds.
    Variant variant = kNone; // added to the action
};

constexpr auto kAgain = Reaction::kAgain, kTumbles = Reaction::kTumbles;
constexpr auto kAsEver = Reaction::kAsEver, kCollapses = Reaction::kCollapses;

// Takes the first slot off in advance, so that the full slot number can be added later. If the
// first slot is 2, slot 2 gives the action itself and slot 3 the one after it.
constexpr i32 kOfSlot0 = -BtlSuperBlock::kFirstSlot; // actions that techniques have for each of their slots

// Indexed directly by the code, so the rows must stand in the order of the codes without a gap. A
// new code needs its row at the same place.
constexpr Reaction kReactions[] = {
    {kReactDefault, kNoAction},
    {kReactNone, kNoAction},
    {kReactNoFlinch, kActionStagger, kAgain, kCollapses}, // only when he has no health left
    {kReactStagger, kActionStagger, kAgain, kCollapses},
    {kReactHeavyStagger, kActionHeavyStagger, kAgain, kCollapses},
    {kReactReel, kActionReel, kTumbles, kCollapses},
    {kReactReel + 1, kActionReel + 1, kTumbles, kCollapses},
    {kReactReel + 2, kActionReel + 2, kTumbles, kCollapses},
    {kReactReel + 3, kActionReel + 3, kTumbles, kCollapses},
    {kReactCrumple, kActionCrumple, kTumbles, kCollapses},
    {kReactLaunch, kActionLaunched, kTumbles},
    {kReactBounce, kActionGroundBounce, kTumbles},
    {kReactLaunchUp, kActionLaunchedUp, kTumbles},
    {kReactLaunchLeaning, kActionLaunchedLeaning, kTumbles},
    {kReactStayDown, kActionDown},
    {kReactTumble, kActionTumble},
    {kReactTurnedTumble, kActionTurnedTumble},
    {kReactBlowAway, kActionBlowAway},
    {kReactSpinAway, kActionSpinAway},
    {kReactKnockBack, kActionKnockBack},
    {kReactThrow, kActionThrown},
    {kReactGrab, kActionStagger},
    {kReactStandingThrow, kActionStandingThrown},
    {kReactStun, kActionStun, kAgain, kCollapses, 15},
    {kReactStun + 1, kActionStun, kAgain, kCollapses, 30},
    {kReactStun + 2, kActionStun, kAgain, kCollapses, 45},
    {kReactAirStun, kActionAirStun, kAgain, kAsEver, 15},
    {kReactAirStun + 1, kActionAirStun, kAgain, kAsEver, 30},
    {kReactAirStun + 2, kActionAirStun, kAgain, kAsEver, 45},
    {kReactCaught, kActionRushCaught + kOfSlot0, kAgain, kAsEver, 0, Reaction::kRush},
    {kReactCaughtLooping, kActionRushCaught + kOfSlot0, kAgain, kAsEver, 0, Reaction::kRush},
    {kReactDropDown, kActionDropDown},
    {kReactHitGround, kActionHitGround},
    {kReactCrash, kActionCrash},
    {kReactRushSequence, kActionRushSequenceVictim + kOfSlot0, kAgain, kAsEver, 0, Reaction::kRush},
    {kReactDaze, kActionDaze, kTumbles},
    {kReactDaze + 1, kActionDaze + 1, kTumbles},
    {kReactSlam, kActionSlamThrown},
    {kReactStiffTumble, kActionStiffTumble},
    {kReactLaunchUpAgain, kActionLaunchedUp},
    {kReactBlowDown, kActionBlowDown},
    {kReactTechniqueLaunch, kActionRushLaunchedUp + kOfSlot0, kAgain, kAsEver, 0, Reaction::kThrow},
    {kReactOther, kActionCrumple, kTumbles, kCollapses},
    {kReactOther + 1, kActionReel + 2, kAgain, kCollapses},
    {kReactOther + 2, kActionReel + 3, kAgain, kCollapses},
    {kReactOther + 3, kActionCrumple, kTumbles, kCollapses},
    {kReactOther + 4, kActionReel + 2, kTumbles, kCollapses},
    {kReactOther + 5, kActionCrumple, kTumbles, kCollapses},
    {kReactOther + 6, kActionCrumple, kAgain, kCollapses},
    {kReactDrag, kActionDraggedDown},
};
static_assert(std::size(kReactions) == kReactCodes);
// The size alone wouldn't reveal two rows that have changed places, and then hits would lead to
// one another's actions.
static_assert([] {
    for (i32 code = 0; code < kReactCodes; code++)
        if (kReactions[code].code != code)
            return false;
    return true;
}());

// Counts up to 100 and stays there, since a u8 that wrapped to 0 would make a repeated hit look
// like the first. The two daze codes raise both of their counters: one of each leaves both at 2,
// which is enough to make the second one a tumble.
void count(BtlChar *fighter, i32 code)
{
    constexpr u8 kMost = 100;
    constexpr i32 kTwins[] = {kReactDaze, kReactDaze + 1}; // count as the same

    const bool isTwin = std::ranges::find(kTwins, code) != std::end(kTwins);
    for (i32 i = 0; i < kReactCodes; i++)
        if (i == code || (isTwin && std::ranges::find(kTwins, i) != std::end(kTwins)))
            fighter->reactCounts[i] = std::min<u8>(fighter->reactCounts[i] + 1, kMost);
}

// He flies the way that the blow went.
void turnToHit(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagLaunchHeading);
    const Real yaw = fighter->reactHitYaw;
    // A hit on the back side keeps its yaw, any other is turned by half a circle and wrapped into
    // range again.
    fighter->reactYaw = fighter->reactBackSide ? yaw : BtlUtil_WrapAngle(yaw + kPi);
    fighter->reactPitch = 0.0_r;
}

// The two variants take their slot from different fields, rush.slot and rushSlot, so a new row
// must name the one that is set for its kind of hit.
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

// Settles the final code in two steps and returns its action. Repetition is looked at before
// death, and the row for a turned tumble doesn't collapse. So a second reel ends in a turned
// tumble even without health, while a first reel without health ends in a plain tumble.
i32 react(BtlChar *fighter, i32 code)
{
    // Comes before the test, so the count includes this hit and 2 means the second one.
    count(fighter, code);
    if (kReactions[code].repeats == kTumbles && fighter->reactCounts[code] >= 2) {
        turnToHit(fighter);
        code = kReactTurnedTumble;
    }
    if (kReactions[code].deadly == kCollapses && BtlChar_IsDead(fighter)) {
        turnToHit(fighter);
        code = kReactTumble;
    }
    const Reaction &reaction = kReactions[code];
    // The age belongs to the code that he ends up with, the count above to the one that came in.
    fighter->reactAge[code] = 0;
    // A running stun is neither prolonged nor shortened: with 5 frames left, a stun of 45 changes
    // nothing.
    if (reaction.stun && fighter->stunFrames <= 0)
        fighter->stunFrames = reaction.stun;
    return actionOf(fighter, reaction);
}

} // namespace

// Returns 0 if the hit leaves him as he is, otherwise 1 with the reaction in the queue. The code
// for no flinch counts only without health, and then its row collapses, so he tumbles.
i32 BtlAct_QueueReaction(BtlChar *fighter, i32 code)
{
    if (code == kReactDefault || code == kReactNone || (code == kReactNoFlinch && !BtlChar_IsDead(fighter)))
        return 0;
    // As unsigned, a negative code becomes a huge one and fails the same test. Unknown codes give
    // a stagger and aren't counted, since they have no counter.
    const bool isKnown = static_cast<u32>(code) < std::size(kReactions);
    const i32 action = isKnown ? react(fighter, code) : kActionStagger;
    if (BtlAnim_GetFlags(fighter->animation))
        BtlEvent_Raise(BtlOpp_GetPlayer(fighter), kEventHitInMotion);
    BtlChar_SetFlag(fighter, kFlagStopVoice);
    return BtlDecide_Queue(fighter, {action});
}

// Looks for a way to get up and returns how many actions it queued. With usesHeld a button that is
// merely held is enough, otherwise it must be pressed anew.
i32 BtlAct_CheckRecoveryInput(BtlChar *fighter, i32 usesHeld)
{
    struct Way {
        u32 direction;
        i32 action, turnedAction; // seen from the back, and from the front
    };
    constexpr Way kWays[] = {{kLeft, kActionRollLeft, kActionRollRight},
                             {kRight, kActionRollRight, kActionRollLeft},
                             {kUp, kActionRollAhead, kActionRollBack},
                             {kDown, kActionRollBack, kActionRollAhead}};

    if (!BtlChar_IsFree(fighter))
        return 0;
    // A face button pressed in this frame makes held directions count as well. Holding left and
    // then pressing one rolls him to the left, and without a direction he simply gets up.
    const bool mashes = BtlInput_IsPressed(fighter, kFaceButtons);
    const auto asks = [&](u32 buttons, bool takesHeld) {
        return takesHeld ? BtlInput_IsHeld(fighter, buttons) : BtlInput_IsPressed(fighter, buttons);
    };
    // In water there are no rolls: every direction and face button leads to the same recovery.
    if (BtlChar_TestFlag(fighter, kFlagInWater))
        return asks(kDirections | kFaceButtons, usesHeld) ? BtlDecide_Queue(fighter, {kActionQuickRecovery}) : 0;
    // From a quarter turn on he is seen from the front, and both axes swap, so that he rolls to
    // where the player points on the screen.
    const bool isTurned = Port_fabsf(BtlAct_GetRotYRelCam(fighter)) >= kHalfPi;
    // The order decides on diagonals: left and up together roll him sideways.
    for (const Way &way : kWays)
        if (asks(way.direction, usesHeld || mashes))
            return BtlDecide_Queue(fighter, {isTurned ? way.turnedAction : way.action});
    return mashes ? BtlDecide_Queue(fighter, {kActionGetUp}) : 0;
}

namespace {

// The first of some flags that is up, counted from 0, or -1. It is cleared.
i32 takeFlag(BtlChar *fighter, i32 first, i32 flags)
{
    // The flags must have consecutive numbers. Just one is taken in each call, and others that are
    // up wait for the next.
    for (i32 i = 0; i < flags; i++) {
        if (!BtlChar_TestFlag(fighter, first + i))
            continue;
        BtlChar_ClearFlag(fighter, first + i);
        return i;
    }
    return -1;
}

// Takes one change at a time: a form first, then a fusion, then a switch. The flag is already
// cleared when the change is queued, so a change that queues nothing isn't tried again.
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
    // This flag isn't cleared here, and as long as it is up, the demands below stay waiting.
    if (BtlChar_TestFlag(fighter, kFlagScriptMotion))
        return BtlDecide_Queue(fighter, {kActionScriptMotion});
    const bool isInTechnique = fighter->action >= kActionUltimateStart; // his own, or one that has caught him
    // While a technique runs, the flags aren't even looked at, so the change isn't lost but comes
    // after it. The 1 only says that something was queued, not how much.
    if (!isInTechnique && queueForcedChange(fighter))
        return 1;
    const i32 pose = takeFlag(fighter, kFlagForcedDash, kPoses);
    return pose >= 0 ? BtlDecide_Queue(fighter, {kActionScriptDash + pose}) : 0;
}
