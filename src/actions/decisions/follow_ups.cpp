// Actions that follow from where and what a fighter is.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"

#include <iterator>

// Picks the action that follows when a fighter lands, goes down, evades, chains, idles or recovers
// from a floor or wall. The plain getters turn state into an action number, while the chain, idle
// and recovery functions also queue through BtlDecide, and the first two of these read the result
// back with BtlAct_GetQueued. A landing kind outside the table, negative ones included because of
// the unsigned cast, gives kActionTumble.
i32 BtlAct_GetLandingAction(i32 landingKind)
{
    constexpr i32 kLandings[] = {kActionLieDown,  kActionFall,   kActionTumble,    kActionTurnedTumble,
                                 kActionBlowAway, kActionTumble, kActionKnockBack, kActionDropDown};

    return static_cast<u32>(landingKind) < std::size(kLandings) ? kLandings[landingKind] : kActionTumble;
}

i32 BtlAct_GetDownAction(const BtlChar *fighter)
{
    return fighter->stunFrames > 0 ? kActionAirStun : kActionLieDown;
}

i32 BtlAct_GetEvasionAttack(const BtlChar *fighter)
{
    constexpr i32 kAttacks = 3;
    constexpr i32 kLow = kActionEvasionAttack + 2, kHigh = kActionEvasionAttack + 3;

    // Both fighters' evade counts rotate the attack together: 2 and 2 make 4, remainder 1, so
    // kActionEvasionAttack.
    switch ((fighter->evadeCount + BtlOpp_GetEvadeCount(fighter)) % kAttacks) {
    case 0:
        return BtlAct_GetHeightRatio(fighter) > 0.5_r ? kHigh : kLow;
    case 1:
        return kActionEvasionAttack;
    default:
        return kActionEvasionAttack + 1;
    }
}

i32 BtlAct_GetChainAction(BtlChar *fighter, i32 chainKind)
{
    constexpr i32 kAttacks = 4;

    const bool isAttack = chainKind >= 1 && chainKind <= kAttacks;
    // The range test comes first, so kind 3 tries kActionAfterCounter + 2, while kind 5 queues
    // nothing and gets the lunge.
    const bool isQueued = isAttack && BtlDecide_QueueAttack(fighter, kActionAfterCounter + chainKind - 1);
    return isQueued ? BtlAct_GetQueued(fighter) : kActionLungeStrike;
}

i32 BtlAct_GetIdleFollowUp(BtlChar *fighter)
{
    // Queued first, as the fallback if neither decision below queues anything.
    BtlDecide_Queue(fighter, {kActionNeutral});
    BtlDecide_Main(fighter, kMayGuard);
    BtlDecide_Common(fighter, kMayFall | kMayCollapse | kMayTire | kMayStagger);
    return BtlAct_GetQueued(fighter);
}

i32 BtlAct_GetAscendAction(const BtlChar *fighter)
{
    return BtlParam_CanFly(fighter) ? kActionAscend : kActionHop;
}

i32 BtlAct_GetDescendAction(const BtlChar *fighter)
{
    // Water counts here but not in BtlAct_GetAscendAction, so a non-flier in water descends yet
    // hops.
    const bool floats = BtlParam_CanFly(fighter) || BtlChar_TestFlag(fighter, kFlagInWater);
    return floats ? kActionDescend : kActionAirborne;
}

static i32 queueRecovery(BtlChar *fighter, i32 plain, i32 toTarget)
{
    // This flag wins over kFlagRecoversToTarget and ignores the lock-on.
    if (BtlChar_TestFlag(fighter, kFlagRecovers))
        return BtlDecide_Queue(fighter, {plain});
    if (!BtlChar_TestFlag(fighter, kFlagRecoversToTarget))
        return 0;
    return BtlDecide_Queue(fighter, {BtlChar_TestFlag(fighter, kFlagLockedOn) ? toTarget : plain});
}

i32 BtlAct_QueueFloorRecovery(BtlChar *fighter)
{
    return queueRecovery(fighter, BtlParam_CanFly(fighter) ? kActionRecoverAir : kActionRecoverGround,
                         kActionRecoverToTarget);
}

i32 BtlAct_QueueWallRecovery(BtlChar *fighter)
{
    return queueRecovery(fighter, kActionRecoverFromWall, kActionRecoverWallToTarget);
}
