/*
 * Lets a self-test place fighters, stop their AI, fill their gauges and read their actions.
 * Callers pass an actor number, which is turned into the fighter on every call, so no pointer is
 * kept between frames.
 */
#include "watch/traces/puppets.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/placement.h"
#include "battle/member.h"
#include "battle/tag.h"
#include "core/math/types.h"
#include "stages/stage.h"

#include <cstdlib>

i32 numberIn(const char *text, i32 fallback)
{
    // Only an unset variable gives the fallback; text without a number gives 0.
    return text ? std::atoi(text) : fallback;
}

i32 Puppets_Count()
{
    return TagBattle_Active() ? TagBattle_Count() : 2;
}

void Puppets_Place(i32 actor, Real x, Real y, Real z, Real yaw)
{
    const Vec4 position = {x, y, z, 1.0_r}, rotation = {0.0_r, yaw, 0.0_r, 0.0_r};
    // The zone is looked up from the new position, so fighter and zone agree after the move.
    BtlChar_Place(BtlChar_FindBySide(actor), &position, &rotation, BtlStage_FindZoneNear(-1, &position));
}

void Puppets_StopAi(i32 actor)
{
    BtlChar_SetAiDriven(BtlChar_FindBySide(actor), 0);
}

void Puppets_StopAllAi()
{
    for (i32 actor = 0; actor < Puppets_Count(); actor++)
        Puppets_StopAi(actor);
}

void Puppets_FillGauge(i32 actor)
{
    BtlGauge *gauge = BtlMember_GetActiveGauge(BtlChar_FindBySide(actor));
    gauge->ki = gauge->maxKi;
    gauge->blast = gauge->maxBlast;
}

i32 Puppets_Action(i32 actor)
{
    return BtlAct_GetCurrent(BtlChar_FindBySide(actor));
}
