/*
 * Small questions about the battle, its fighters and its stage, answered from the current state
 * without changing it. The battle checks build on one another: a team fight is a team battle in
 * which fighting is going on.
 */
#include "battle/tag/checks.h"

#include "actions/ids.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "stages/trace.h"

bool TagCheck_IsFighting()
{
    return BtlSeq_IsFighting() && !(gBattleWork.flags & (BattleWork::kPaused | BattleWork::kSwapsStage));
}

bool TagCheck_IsTeamBattle()
{
    return TagBattle_Active() && TagBattle_Local() && !TagBattle_FreeForAll();
}

bool TagCheck_IsTeamFight()
{
    return TagCheck_IsTeamBattle() && TagCheck_IsFighting();
}

bool TagCheck_IsActor(i32 actor)
{
    return actor >= 0 && actor < TagBattle_Count();
}

bool TagCheck_IsAvailable(i32 actor)
{
    // The actor's number isn't checked here; TagCheck_IsActor does that.
    return BtlCharApi_GetHp(actor) > 0 && !TagBattle_IsActorLoading(actor) && TagBattle_Pair(actor) < 0;
}

bool TagCheck_HasNothingQueued(const BtlChar *fighter)
{
    return fighter->actionQueue[0] < 0;
}

bool TagCheck_StaysAsHeIs(const BtlChar *fighter)
{
    const i32 requested = fighter->requestedAction;
    // A request for the action he is already in, or for the neutral one, still counts as staying.
    return BtlChar_IsFree(fighter) && !BtlChar_IsFrozen(fighter) && TagCheck_HasNothingQueued(fighter) &&
           (requested < 0 || requested == fighter->action || requested == kActionNeutral);
}

bool TagCheck_IsClear(const Vec4 *from, Real raiseFrom, const Vec4 *to, Real raiseTo)
{
    ColSeg sight;
    ColSeg_Set(&sight, from, to);
    // y grows downwards, so raising a point means subtracting.
    sight.start.y -= raiseFrom;
    sight.end.y -= raiseTo;
    return !StgCol_TraceSegment(&sight);
}

Real TagCheck_DistanceSq(const Vec4 *a, const Vec4 *b)
{
    // Without a square root, so compare it with squared limits: 10 units apart gives 100.
    const Real x = a->x - b->x, y = a->y - b->y, z = a->z - b->z;
    return x * x + y * y + z * z;
}
