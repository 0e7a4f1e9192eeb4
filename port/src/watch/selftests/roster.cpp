/*
 * Writes fighters' state directly instead of playing towards it: flags, actions, targets and
 * health. A test usually clears everybody first and then sets up what it needs, since clearing
 * undoes flags and hit stops.
 */
#include "watch/selftests/roster.h"

#include "actions/super/framework.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/tag.h"

#include <algorithm>

void Roster_Clear()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        BtlChar *fighter = BtlChar_Get(actor);
        // Takes the flags for fighting and lock-on away too, so they have to be set again
        // afterwards.
        BtlChar_ClearFlagRange(fighter, 0, BtlCharFlags::kCount - 1);
        fighter->freezeFrames = fighter->pendingFreeze = fighter->pendingFreezeDelay = 0;
        BtlChar_SetHeldFlag(fighter, kFlagFight);
        BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    }
}

void Roster_Act(i32 action)
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        Roster_Act(actor, action);
}

void Roster_Act(i32 actor, i32 action)
{
    BtlChar_Get(actor)->action = action;
}

void Roster_StartTechnique(i32 actor, i32 action)
{
    Roster_Act(actor, action);
    // The freeze is updated right here, so Roster_IsStopped can be asked without a battle frame in
    // between.
    BtlSuper_RequestHitStop(BtlChar_Get(actor), 0);
    BtlChars_UpdateFreeze();
}

void Roster_Face(i32 a, i32 b)
{
    TagBattle_SetTarget(a, b);
    TagBattle_SetTarget(b, a);
}

bool Roster_IsStopped(i32 actor)
{
    return BtlChar_Get(actor)->freezeFrames != 0;
}

bool Roster_HasAny(i32 actor, std::initializer_list<i32> flags)
{
    return std::ranges::any_of(flags, [=](i32 flag) { return BtlChar_TestFlag(BtlChar_Get(actor), flag); });
}

// A reference into the active member's gauge: assigning to it changes his health.
i32 &Roster_Health(i32 actor)
{
    return BtlMember_GetActiveGauge(BtlChar_Get(actor))->health;
}
