/*
 * Answers two questions about a fighter's contact with the stage, from the polygon in his object's
 * work and from his flags, without changing him.
 */
#include "actions/melee/surfaces.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "objects/object.h"

bool BtlSurface_IsElastic(const BtlChar *fighter)
{
    constexpr u32 kElastic = 0x40;

    const BtlCharWork *work = BtlChar_GetObj(fighter)->work;
    // The bit is looked at only when there is work; without it the answer is no.
    return work && work->stagePolygon.attributes & kElastic;
}

bool BtlSurface_IsHeldUp(const BtlChar *fighter)
{
    // Being held at the floor counts only on a ring stage, the floor limit on every stage.
    const bool isAtLimit = BtlChar_TestFlag(fighter, kFlagAtFloorLimit) ||
                           (BtlChar_IsRingStage() && BtlChar_TestFlag(fighter, kFlagHeldAtFloor));
    return isAtLimit && !BtlChar_IsDead(fighter);
}
