/*
 * Plays action handlers one frame at a time through BtlMove_UpdateAction and checks that they come
 * to an end. The play lambda restores the fighter, enters an action and updates him until another
 * action is requested or has begun. The loops do this for each action in kRanges, once for each of
 * four flags.
 */
#include "battle/fighter/movement.h"
#include "tests/actions/acting_fighters.h"

namespace {

using Handlers = ActingFighters;

// Nobody presses a button, and each action gives way to another, whatever became of the blow. Left out are
// those that wait for somebody else, and the slides (47, 48), which need a stage.
TEST_F(Handlers, NoActionHangs)
{
    struct Range {
        i32 first, last;
    };
    // Both ends of a range belong to it.
    constexpr Range kRanges[] = {{kActionIdleOnce, kActionWarpAhead},
                                 {kActionRushTo, kActionCircleDash},
                                 {kActionVanishDash, kActionDownChargedKiBlast},
                                 {kActionGrabDash, kActionStandingThrow},
                                 {kActionSlamThrow, kActionSlamThrow},
                                 {kActionThrowBroken, kActionDragDown},
                                 {kActionStagger, kActionExhausted},
                                 {kActionClashVanish, kActionClashVanish},
                                 {kActionSkill, kActionLastSkill},
                                 {kActionBeam, kActionRushSequence - 1},
                                 {kActionRushCaught, kActionRushLaunchedUp + 2}};
    constexpr i32 kLongest = 700;

    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    other->pose.position.z = 60.0_r;
    // Set before the copy is taken, so that each play starts with a motion in the prepared attack.
    fighter->preparedAttack.motion = 112;
    const BtlChar before = *fighter;
    // A failed ASSERT_EQ only leaves this lambda, so the other actions are still played.
    const auto play = [&](i32 action, i32 result) {
        *fighter = before;
        enter(action);
        ASSERT_EQ(fighter->action, action);
        i32 frames = 0;
        for (; fighter->requestedAction == kNoAction && fighter->action == action && frames < kLongest; frames++) {
            // The flag is set anew before each update, so the result stays in force even if a
            // handler clears it.
            BtlChar_SetHeldFlag(fighter, result);
            BtlMove_UpdateAction(fighter);
        }
        EXPECT_LT(frames, kLongest);
    };
    for (const i32 result : {kFlagFight, kFlagAttackHit, kFlagAttackMissed, kFlagAttackBlocked}) {
        for (const Range &range : kRanges) {
            for (i32 action = range.first; action <= range.last; action++) {
                SCOPED_TRACE(testing::Message() << "action " << action << ", flag " << result);
                play(action, result);
            }
        }
    }
}

} // namespace
