#include "battle/tag/frame.h"

#include "actions/ids.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/beans.h"
#include "battle/tag/fusion.h"
#include "battle/tag/relay.h"
#include "stages/trace.h"
#include "sys/pads/pad.h"
#include "watch/selftests/tag_scenes.h"

bool TagFrame_IsFighting()
{
    return BtlSeq_IsFighting() && !(gBattleWork.flags & (BattleWork::kPaused | BattleWork::kSwapsStage));
}

bool TagFrame_IsTeamBattle()
{
    return TagBattle_Active() && TagBattle_Local() && !TagBattle_FreeForAll();
}

bool TagFrame_IsTeamFight()
{
    return TagFrame_IsTeamBattle() && TagFrame_IsFighting();
}

bool TagFrame_IsActor(i32 actor)
{
    return actor >= 0 && actor < TagBattle_Count();
}

bool TagFrame_IsAvailable(i32 actor)
{
    return BtlCharApi_GetHp(actor) > 0 && !TagBattle_IsActorLoading(actor) && TagBattle_Pair(actor) < 0;
}

bool TagFrame_HasNothingQueued(const BtlChar *fighter)
{
    return fighter->actionQueue[0] < 0;
}

bool TagFrame_StaysAsHeIs(const BtlChar *fighter)
{
    const i32 requested = fighter->requestedAction;
    return BtlChar_IsFree(fighter) && !BtlChar_IsFrozen(fighter) && TagFrame_HasNothingQueued(fighter) &&
           (requested < 0 || requested == fighter->action || requested == kActionNeutral);
}

bool TagFrame_IsClear(const Vec4 *from, Real raiseFrom, const Vec4 *to, Real raiseTo)
{
    ColSeg sight;
    ColSeg_Set(&sight, from, to);
    sight.start.y -= raiseFrom;
    sight.end.y -= raiseTo;
    return !StgCol_TraceSegment(&sight);
}

Real TagFrame_DistanceSq(const Vec4 *a, const Vec4 *b)
{
    const Real x = a->x - b->x, y = a->y - b->y, z = a->z - b->z;
    return x * x + y * y + z * z;
}

i32 TagFrame_SpectatorDirection(const PadState *pad)
{
    if (pad->gamePressed & (kGameRight | kGameR1))
        return 1;
    return pad->gamePressed & (kGameLeft | kGameL1) ? -1 : 0;
}

static Real orbitSpeed(Real stick)
{
    return stick > 0.15_r || stick < -0.15_r ? stick : 0.0_r;
}

static void updateSplitSpectators()
{
    if (!Battle_IsSplitScreen() || TagBattle_Network())
        return;
    const bool canMove = TagFrame_IsFighting();
    for (i32 row = 0; row < 2; row++) {
        const PadState *pad = &gPad[row];
        if (canMove)
            TagBattle_UpdateSplitSpectator(row, TagFrame_SpectatorDirection(pad), orbitSpeed(pad->right.x),
                                           orbitSpeed(pad->right.y));
        else
            TagBattle_UpdateSplitSpectator(row, 0, 0.0_r, 0.0_r);
    }
}

// Nobody keeps fighting against one who is out.
static void leaveBeatenTargets()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (BtlCharApi_GetHp(TagBattle_Target(actor)) <= 0)
            TagBattle_CycleTarget(actor);
}

void TagFrame_Update()
{
    TagScenes_SetUp();
    TagBattle_UpdatePairs();
    if (!TagBattle_Network())
        TagBattle_UpdateSpectator(TagFrame_SpectatorDirection(&gPad[0]));
    TagBeans_Update();
    updateSplitSpectators();
    TagFusion_ReadPads();
    TagRelay_ReadPads();
    TagAssist_ReadPads();
    leaveBeatenTargets();
}
