/*
 * Finds the fighters of the running battle and answers short questions about their state. The two
 * searches return null without a battle, whereas the count and the access by index read the
 * battle's data directly and need one to be running.
 */
#include "battle/fighter.h"

#include "battle/fighter/record.h"
#include "battle/hits/techniques.h"
#include "objects/table.h"
#include "sys/pads/pad.h"

// Takes the field to compare as a member pointer; if several fighters match, the lowest index
// wins.
static BtlChar *findFighter(i32 BtlChar::*key, i32 value)
{
    if (!gBtlChars)
        return nullptr;
    for (i32 i = 0; i < gBtlChars->count; i++) {
        BtlChar *fighter = BtlChar_Get(i);
        if (fighter->*key == value)
            return fighter;
    }
    return nullptr;
}

i32 BtlChar_GetCount()
{
    return gBtlChars->count;
}

BtlChar *BtlChar_Get(i32 actor)
{
    return gBtlChars->fighters + actor;
}

BtlChar *BtlChar_FindBySide(i32 side)
{
    return findFighter(&BtlChar::side, side);
}

BtlChar *BtlChar_FindByObjId(i32 id)
{
    return findFighter(&BtlChar::objectId, id);
}

BtlObj *BtlChar_GetObj(const BtlChar *fighter)
{
    // An override model goes before the object registered under his id, and the animation code
    // reaches its data through here too.
    BtlObj *shown = KlwZCounter2_ModelOverride(fighter);
    return shown ? shown : BtlObj_Get(fighter->objectId);
}

const BtlPose *BtlChar_GetPos(const BtlChar *fighter)
{
    return &fighter->pose;
}

PadState *BtlChar_GetPad(const BtlChar *fighter)
{
    return &gPad[fighter->pad];
}

i32 BtlChar_IsFrozen(const BtlChar *fighter)
{
    return fighter->freezeFrames > 0;
}

i32 BtlChar_IsDead(const BtlChar *fighter)
{
    return BtlMember_IsHealthEmpty(fighter);
}

i32 BtlChar_IsFree(const BtlChar *fighter)
{
    // Freeze frames don't count here; they have their own query.
    return !BtlChar_IsDead(fighter) && !BtlChar_TestFlag(fighter, kFlagExhausted) && fighter->stunFrames <= 0;
}

i32 BtlChar_UsesCommonTables(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->commonTables != 0;
}

void BtlChar_SetAiDriven(BtlChar *fighter, i32 on)
{
    fighter->aiDriven = on;
}
