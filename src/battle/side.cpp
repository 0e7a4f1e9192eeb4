/*
 * Answers for whatever fighter a side has, reading his gauges, flags and members and changing
 * nothing. Most getters hand a field or a function to BtlQuery_Side; those about members look the
 * fighter up themselves and test for null. The combo getters go by way of his target, because the
 * counters of a combo are kept on the one who is struck.
 */
#include "battle/side.h"

#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/queries/query.h"
#include "battle/work.h"

i32 BtlSide_GetHp(i32 side)
{
    return BtlQuery_Side(side, &BtlGauge::health);
}

i32 BtlSide_GetKi(i32 side)
{
    return BtlQuery_Side(side, &BtlGauge::ki);
}

i32 BtlSide_GetBlast(i32 side)
{
    return BtlQuery_Side(side, &BtlGauge::blast);
}

i32 BtlSide_GetBlastMax(i32 side)
{
    return BtlQuery_Side(side, &BtlGauge::maxBlast);
}

i32 BtlSide_GetMaxPower(i32 side)
{
    return BtlQuery_Side(side, &BtlGauge::maxPower);
}

i32 BtlSide_GetSwitchGauge(i32 side)
{
    return BtlQuery_Side(side, &BtlChar::switchGauge);
}

i32 BtlSide_GetActiveMember(i32 side)
{
    const BtlChar *fighter = BtlChar_FindBySide(side);
    return fighter ? fighter->activeMember : -1;
}

i32 BtlSide_CountAlive(i32 side)
{
    const BtlChar *fighter = BtlChar_FindBySide(side);
    return fighter ? BtlMember_CountAlive(fighter) : -1;
}

// Needs two living members: with a count of 1 the answer is -1 and BtlMember_GetSwitchTarget isn't
// asked.
i32 BtlSide_GetSwitchTarget(i32 side)
{
    BtlChar *fighter = BtlChar_FindBySide(side);
    return fighter && BtlMember_CountAlive(fighter) > 1 ? BtlMember_GetSwitchTarget(fighter) : -1;
}

static i32 getTargetGauge(i32 side, i32 BtlGauge::*field)
{
    const i32 member = BtlSide_GetSwitchTarget(side);
    // A member of 0 or above proves that the side has a fighter, so the second lookup goes without
    // a null test.
    return member >= 0 ? BtlMember_GetGauge(BtlChar_FindBySide(side), member)->*field : 0;
}

i32 BtlSide_GetSwitchTargetHp(i32 side)
{
    return getTargetGauge(side, &BtlGauge::health);
}

i32 BtlSide_GetSwitchTargetHpMax(i32 side)
{
    return getTargetGauge(side, &BtlGauge::maxHealth);
}

i32 BtlSide_GetKiRecoverTo(i32 side)
{
    return BtlQuery_Side(side, BtlParam_GetKiRecoverTo);
}

i32 BtlSide_IsPoweredUp(i32 side)
{
    return BtlQuery_Side(side, BtlChar_TestFlag, kFlagMaxPower);
}

i32 BtlSide_IsExhausted(i32 side)
{
    return BtlQuery_Side(side, BtlChar_TestFlag, kFlagExhausted);
}

i32 BtlSide_GetComboHits(i32 side)
{
    const BtlChar *target = BtlQuery_Side(side, BtlOpp_Get);
    return target ? target->combo.hits : 0;
}

i32 BtlSide_GetComboDamage(i32 side)
{
    const BtlChar *target = BtlQuery_Side(side, BtlOpp_Get);
    if (!target)
        return 0;
    // The flag is read from the struck fighter, not from the side's own. Without a target the
    // answer was 0 already.
    return BtlChar_TestFlag(target, kFlagBlowClash) ? -1 : target->combo.damage;
}

i32 BtlSide_IsComboShown(i32 side)
{
    const BtlChar *target = BtlQuery_Side(side, BtlOpp_Get);
    return target && target->combo.showFrames > 0;
}

i32 BtlSide_IsComboHitNew(i32 side)
{
    const BtlChar *target = BtlQuery_Side(side, BtlOpp_Get);
    return target && !BtlChar_IsFrozen(target) && !(gBattleWork.flags & BattleWork::kSwapsStage) &&
           target->combo.newHit;
}
