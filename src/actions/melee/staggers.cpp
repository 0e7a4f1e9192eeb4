// Hits that leave a fighter on his feet.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/melee/reactions.h"
#include "actions/melee/strikes.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"

namespace {

constexpr i32 kRecoverFrames = 15; // after a stagger: flight begins with a recovery

struct Stagger {
    i32 front, back; // motions, the first of their variants
    i32 variants = 1;
    bool variesFromBehind = true;
};

// From kActionStagger on.
constexpr Stagger kStaggers[] = {
    {158, 162, 4},        {166, 170, 4}, {179, 177}, {180, 177}, {176, 177}, {178, 177},
    {181, 177, 2, false}, {224, 224},    {225, 225}, {184, 184}, {223, 223},
};
// Kept apart from the table because kActionThrowBroken is told by its own id and not by its
// distance from kActionStagger.
constexpr Stagger kBrokenThrow = {156, 156};

// The action's distance from kActionStagger picks the row, so the rows must stay in the order of
// the action ids. With kActionStagger + 6 the row is {181, 177, 2, false}: variant 1 gives 182 for
// the first motion, but plain 177 for the second, which doesn't vary.
i32 chooseMotion(BtlChar *fighter)
{
    const bool isThrow = fighter->action == kActionThrowBroken;
    // Apart from the broken throw, the action must lie between kActionStagger and kActionStagger +
    // 10, as the table has eleven rows and the index goes unchecked.
    const Stagger &stagger = isThrow ? kBrokenThrow : kStaggers[fighter->action - kActionStagger];
    const i32 variant = BtlReact_NextVariant(fighter, stagger.variants);
    if (!BtlAct_IsAirMotion(fighter, 1))
        return stagger.front + variant;
    return stagger.variesFromBehind ? stagger.back + variant : stagger.back;
}

void begin(BtlChar *fighter, i32 motion)
{
    BtlAnim_Play(fighter, motion, 0.0_r);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
}

// Shared by both handlers. The end of the animation is what lets him go; until then he is braked
// toward a speed of 0 and counts as guarding.
void update(BtlChar *fighter)
{
    if (BtlAnim_Advance(fighter, 0))
        BtlAct_Request(fighter, BtlAct_GetIdleFollowUp(fighter));
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlReact_SetFlags(fighter);
    BtlChar_SetFlag(fighter, kFlagGuarding);
}

void decide(BtlChar *fighter)
{
    // A queued action has to wait for the animation's end, while the ways out below are tried in
    // every decide phase. The burst also needs the target close by.
    if (BtlChar_TestFlag(fighter, kFlagAnimationEnded))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
    if (BtlChar_TestFlag(fighter, kFlagTargetClose))
        BtlReact_Decide(fighter, kMayBurst);
    BtlReact_Decide(fighter, kMayVanishBehind | kMaySkill);
}

} // namespace

void BtlAct_HitStaggerHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        begin(fighter, chooseMotion(fighter));
        break;
    case kActUpdate:
        update(fighter);
        // Tested after update, so that the speed is the one he has once this frame's move is done.
        if (BtlChar_TestFlag(fighter, kFlagGrounded) && fighter->pose.forwardSpeed > Unit_Speed(20.0_r))
            BtlChar_SetFxBit(fighter, kFxSteps);
        break;
    case kActDecide:
        decide(fighter);
        break;
    case kActLeave:
        BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
        fighter->recoverWindow = kRecoverFrames;
        break;
    }
}

// The longer ones, which mashing shortens.
void BtlAct_LaunchedUpHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kRate = 6; // word of the action's work
    constexpr i32 kFront = 174, kBack = 175;

    const bool isSecond = fighter->action != kActionLaunchedUp;
    switch (phase) {
    case kActEnter:
        begin(fighter, BtlAct_IsAirMotion(fighter, 1) ? kBack : kFront);
        // The rate lives in the action's work because BtlReact_UpdateMashRate gets its address
        // every frame and has to find the last value there.
        fighter->actionReals[kRate] = 2.0_r;
        break;
    case kActUpdate:
        BtlReact_UpdateMashRate(fighter, &fighter->actionReals[kRate], !isSecond);
        update(fighter);
        if (isSecond) {
            // The lean fades as the animation goes on: at half its progress a lean of -kHalfPi is
            // down to -kPi / 4, and at the end he is upright. Only the second launch leans.
            const Real lean = BtlAct_IsAirMotion(fighter, 0) ? kPi / 4.0_r : -kHalfPi;
            BtlMove_SetLeanX(fighter, lean * (1.0_r - BtlAnim_GetProgress(fighter)));
        }
        break;
    case kActDecide:
        // Unlike decide, this neither asks whether the target is close nor takes up what is
        // queued.
        BtlReact_Decide(fighter, kMayBurst);
        BtlReact_Decide(fighter, kMaySkill);
        break;
    case kActLeave:
        fighter->recoverWindow = kRecoverFrames;
        break;
    }
}
