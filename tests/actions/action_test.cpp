/*
 * Tests how a fighter's next action is chosen and started. A request is only stored until
 * BtlAct_Update, which makes the change, restarts the frame count and drops the head of the queue.
 * Further tests cover the limits of the queue, the flags and reactions that force an action, and
 * the slot of each kind of action.
 */
#include "actions/action.h"

#include "battle/fighter/animation.h"
#include "tests/battle/two_fighters.h"

#include <algorithm>
#include <vector>

namespace {

// The poses of the battle's course serve as actions that stay until somebody asks for another.
class Actions : public TwoFighters {
protected:
    // Starts each test with an empty queue and no request, so that a change can come only from
    // what the test sets.
    Actions()
    {
        BtlAct_ClearQueue(fighter);
        fighter->action = kActionEntrance;
        fighter->requestedAction = kNoAction;
        fighter->reactCode = kReactNone;
    }
};

TEST_F(Actions, ChangeAtTheNextUpdate)
{
    BtlAct_Request(fighter, kActionLosePose);
    BtlAct_Request(fighter, kActionWinPose);
    // A later request replaces an earlier one, but kNoAction does not withdraw it: the win pose
    // stays requested.
    BtlAct_Request(fighter, kNoAction);
    fighter->actionLocals[3] = 5;
    fighter->chargeLevel = 1.0_r;
    BtlAct_Update(fighter);
    EXPECT_EQ(fighter->action, kActionWinPose);
    EXPECT_EQ(fighter->requestedAction, kNoAction);
    // The update that starts an action also counts its first frame, hence 1 and not 0.
    EXPECT_EQ(fighter->actionFrame, 1);
    EXPECT_EQ(fighter->actionLocals[3], 0);
    EXPECT_EQ(fighter->chargeLevel.bits(), 0u);
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagActionStarted));

    BtlAct_Update(fighter);
    EXPECT_EQ(fighter->actionFrame, 2);
    EXPECT_FALSE(BtlChar_TestFlag(fighter, kFlagActionStarted));
    BtlAct_Request(fighter, kActionWinPose); // again from its start
    BtlAct_Update(fighter);
    EXPECT_EQ(fighter->actionFrame, 1);
}

TEST_F(Actions, FollowOneAnotherInTheQueue)
{
    const i32 chain[] = {kActionWinPose, kActionLosePose, kActionEntrance};
    for (i32 i = 0; i < 3; i++)
        BtlAct_SetQueue(fighter, i, chain[i]);
    for (const i32 action : chain) {
        // BtlAct_GetQueued only reads the head. The change made by the update removes it, so the
        // next round finds the next entry.
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
        BtlAct_Update(fighter);
        EXPECT_EQ(fighter->action, action);
    }
    EXPECT_FALSE(BtlAct_HasQueued(fighter));
}

TEST_F(Actions, EveryChangeDropsTheHead)
{
    BtlAct_SetQueue(fighter, 0, kActionRush);
    BtlAct_SetQueue(fighter, 1, kActionGuard);
    // The win pose is forced by a flag and does not come from the queue, yet kActionRush is
    // dropped as if it had been played.
    BtlChar_SetFlag(fighter, kFlagWinPose);
    BtlAct_Update(fighter);
    EXPECT_EQ(fighter->action, kActionWinPose);
    EXPECT_EQ(BtlAct_GetQueued(fighter), kActionGuard);
}

TEST_F(Actions, QueueEndsAtTheLastEntry)
{
    // The queue has four entries, so the fifth round writes to an index past its end and must have
    // no effect.
    for (i32 i = 0; i < 5; i++)
        BtlAct_SetQueue(fighter, i, kActionRush + i);
    // Setting kNoAction leaves the queue as it was. Setting a real action at 1 keeps entry 0 and
    // empties those behind it, 2 and 3.
    BtlAct_SetQueue(fighter, 0, kNoAction);
    EXPECT_EQ(fighter->actionQueue[3], kActionRush + 3);
    BtlAct_SetQueue(fighter, 1, kActionGuard);
    EXPECT_TRUE(std::ranges::equal(fighter->actionQueue, std::vector<i32>{kActionRush, kActionGuard, -1, -1}));
}

// Rows below win over those above.
TEST_F(Actions, ForcedByOthers)
{
    const struct {
        std::vector<i32> flags;
        i32 reaction, current, requested;
        i32 flagAfter = 0; // that is heard only once
    } cases[] = {
        {{}, 1, kActionEntrance, kNoAction},
        {{}, 1, 0, kActionNeutral},
        {{kFlagDodgeLeft}, 1, 0, kActionVanishLeft},
        {{kFlagDodgeLeft, kFlagGuardCrushed}, 1, kActionGuard, kActionGuardCrushed},
        {{kFlagGuardCrushed}, 4, kActionGuard, 193},
        {{kFlagBlowClashStarted}, 4, kActionNeutral, kActionClashBlows},
        {{kFlagStruggles}, 1, kActionBeam + 1, kActionStruggle + 1},
        {{kFlagStruggles}, 1, kActionNeutral, kActionRushSequence},
        {{kFlagLostClash}, 1, kActionStruggle, kActionClashLost, kFlagLostClash},
        {{kFlagStartStanding, kFlagWinPose}, 1, kActionNeutral, kActionWinPose, kFlagStartStanding},
    };
    // Each row starts from this copy, so flags and requests of one row do not reach the next.
    const BtlChar before = *fighter;
    for (const auto &forced : cases) {
        SCOPED_TRACE(forced.requested);
        *fighter = before;
        fighter->action = forced.current;
        fighter->reactCode = forced.reaction;
        for (const i32 flag : forced.flags)
            BtlChar_SetHeldFlag(fighter, flag);
        // Taken with the row's flags set but before the check, which may clear some. The second
        // run thus sees the same state, and holdForced alone must keep it from requesting
        // anything.
        const BtlChar start = *fighter;
        BtlAct_CheckForced(fighter);
        EXPECT_EQ(fighter->requestedAction, forced.requested);
        EXPECT_FALSE(forced.flagAfter && BtlChar_TestFlag(fighter, forced.flagAfter));

        *fighter = start;
        fighter->holdForced = 1;
        BtlAct_CheckForced(fighter);
        EXPECT_EQ(fighter->requestedAction, kNoAction);
    }
}

TEST_F(Actions, SlotsOfSkillsAndTechniques)
{
    // The values sit at the edges of the ranges: the first and last skill give 0 and 1, and
    // kActions, one past the last action, gives -1 like actions without a slot.
    const struct {
        i32 action, slot;
    } cases[] = {{kActionClashExchange, -1}, {kActionSkill, 0},         {kActionLastSkill, 1},
                 {kActionChangeBody, -1},    {kActionUltimateStart, 4}, {kActionBeam, 2},
                 {kActionLastTechnique, 4},  {kActions - 1, 4},         {kActions, -1}};
    for (const auto &known : cases)
        EXPECT_EQ(BtlAct_GetIdClass(known.action), known.slot) << known.action;
}

} // namespace
