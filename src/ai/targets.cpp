/*
 * Measures the line of sight between an actor and his target and, in team battles, decides whom he
 * fights next. TagAi_UpdateSight leaves distance and flags in the shared gBtlAi, where they hold
 * for the actor measured last. TagAi_PickTarget first asks whether he may change now, then scores
 * the living opponents within his reach and switches to the one with the lowest score.
 */
#include "ai/targets.h"

#include "actions/action.h"
#include "ai/commands/sequence.h"
#include "ai/data.h"
#include "ai/manager.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "battle/tag/state.h"
#include "cameras/cut_camera.h"
#include "core/environment.h"
#include "stages/trace.h"
#include "sys/math/vector.h"

#include <cstdio>

i32 sTagTargetSince[kTagActors];

static Vec4 getMiddle(i32 actor)
{
    Vec4 position;
    BtlCharApi_GetPos(actor, &position);
    position.y -= BtlCharApi_GetHeight(actor) * 0.5_r;
    return position;
}

void TagAi_UpdateSight(i32 actor)
{
    const i32 target = TagBattle_Target(actor);
    ColSeg sight;
    const Vec4 own = getMiddle(actor), its = getMiddle(target);
    gBtlAi->sightDistance = Vec3_Dist(&own, &its);
    if (TagBattle_Active())
        gBtlAi->radiusSum = BtlCharApi_GetRadius(actor) + BtlCharApi_GetRadius(target);
    gBtlAi->sightFlags = 0;
    ColSeg_Set(&sight, &own, &its);
    if (!StgCol_TraceSegment(&sight))
        return;
    gBtlAi->sightFlags = BtlAiMgrBlock::kSightBlocked;
    // StgCol_GetHit is read right after the trace it belongs to; another trace in between could
    // replace the hit.
    if (StgCol_GetHit()->object != -1)
        gBtlAi->sightFlags |= BtlAiMgrBlock::kSightBlockedByObject;
}

static bool mayChange(i32 actor, i32 old)
{
    constexpr i32 kInterval = 90, kStep = 17; // so that not all of them choose in the same frame
    constexpr i32 kFirstFree = kActionNeutral, kLastFree = kActionStepBack;

    // Each actor's turn comes every 90 frames, shifted by 17: actor 1 at frames 73 and 163, actor
    // 2 at 56. A dead target lifts the wait, but not the conditions below.
    if ((actor * kStep + gBtlAi->frame) % kInterval && BtlCharApi_GetHp(old) > 0)
        return false;
    const BtlChar *fighter = BtlChar_Get(actor);
    return isBetween(BtlAct_GetCurrent(fighter), kFirstFree, kLastFree) && !ChrCam_IsCutActive(fighter);
}

static i32 countOtherAttackers(i32 actor, i32 target)
{
    i32 count = 0;
    for (i32 ally = 0; ally < TagBattle_Count(); ally++)
        count += ally != actor && TagBattle_Allied(actor, ally) && BtlCharApi_GetHp(ally) > 0 &&
                 TagBattle_Target(ally) == target;
    return count;
}

// The lower the better: squared distances.
static Real rate(i32 actor, i32 target, i32 old)
{
    constexpr Real kAttacker = 90000.0_r, kKept = 22500.0_r, kLongKept = 160000.0_r;
    constexpr i32 kLong = 240;

    Vec4 own, its;
    BtlCharApi_GetPos(actor, &own);
    BtlCharApi_GetPos(target, &its);
    const Real x = its.x - own.x, y = its.y - own.y, z = its.z - own.z;
    // Each other attacker weighs like 300 units of distance, since 300 squared is 90000.
    Real score = x * x + y * y + z * z + Real(countOtherAttackers(actor, target)) * kAttacker;
    if (target != old)
        return score;
    // At first the old target is favoured: 200 units away he scores 40000 - 22500 = 17500 and
    // beats a new one at 140 with 19600. After more than 240 frames he scores 177500 and loses.
    score -= kKept;
    return gBtlAi->frame - sTagTargetSince[actor] > kLong ? score + kLongKept : score;
}

static i32 chooseTarget(i32 actor, i32 old)
{
    constexpr Real kWorst = Real::fromBits(0x7149F2C9);
    constexpr i32 kRotation = 180; // of who is looked at first

    Real best = kWorst;
    // He stays with the old target when nobody qualifies.
    i32 choice = old;
    for (i32 i = 0; i < TagBattle_Count(); i++) {
        // Equal scores go to the one looked at first, so the starting place moves on by one every
        // 180 frames.
        const i32 other = (actor + gBtlAi->frame / kRotation + i) % TagBattle_Count();
        if (TagBattle_Allied(actor, other) || BtlCharApi_GetHp(other) <= 0 || !TagBattle_CanInteract(actor, other))
            continue;
        const Real score = rate(actor, other, old);
        if (score < best) {
            best = score;
            choice = other;
        }
    }
    return choice;
}

void TagAi_PickTarget(i32 actor)
{
    if (BtlCharApi_GetHp(actor) <= 0 || TagBattle_Pair(actor) >= 0)
        return;
    const i32 frame = gBtlAi->frame, old = TagBattle_Target(actor);
    if (frame <= 1)
        sTagTargetSince[actor] = frame;
    if (!mayChange(actor, old))
        return;
    const i32 choice = chooseTarget(actor, old);
    if (choice == old || !TagBattle_SetTarget(actor, choice))
        return;
    sTagTargetSince[actor] = frame;
    // Commands begun against the old target must not run on against the new one.
    BtlAiSeq_Reset(&BtlAi_ActorWork(actor)->seq);
    if (Port_GetTestEnv("KLX_TAG_TARGET_TRACE"))
        std::fprintf(stderr, "tag target: frame=%d actor=%d old=%d target=%d alive=%d\n", frame, actor, old, choice,
                     BtlCharApi_GetHp(choice));
}
