// How fighters get rid of shots and blasts before they hit: by dodging, turning them back, or taking in their ki.
#include "actions/action.h"
#include "actions/ki_blasts.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/utilities.h"
#include "battle/events.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/hits/technique_hit.h"
#include "battle/sound_requests.h"
#include "core/math/library.h"
#include "sys/math/vector.h"

// Decides whether a fighter escapes a shot, turns it back or takes in its ki. Each entry point
// looks the fighter up by object id and returns 1 if its answer applies, or 0 if it doesn't or
// there is no such fighter. Deflecting and reflecting share canBeTurned, and turnBack leaves the
// new direction in the fighter's effects and raises the event. Deflecting and absorbing both read
// a timed guard through isTimed, and the kAbsorbs parameter decides which of them the press
// serves.
static bool isFromBehind(const BtlChar *fighter, const EftHitRec *hit)
{
    return BtlColl_IsFacing(fighter, BtlColl_GetHitDir(fighter, hit, nullptr));
}

// A rush that flies on can't be stopped by something weaker.
static bool fliesThrough(const BtlChar *fighter, const EftHitRec *hit)
{
    const i32 own = BtlAct_GetCurrentClass(fighter);
    // A tie goes to the rush: power 3 flies on through strength 3 but not through strength 4.
    return BtlColl_IsTechniqueSlot(own) && BtlSuper_GetType(fighter, own) == BtlSuperBlock::kFlyingRush &&
           BtlSuper_GetPower(fighter, own) >= hit->strength;
}

static bool isDodgeable(const EftHitRec *hit, i32 slot)
{
    constexpr u32 kCanBeDodged = 0x400000;

    // Techniques pass whatever their flags are, while a skill needs this bit among its own.
    return BtlColl_IsTechniqueSlot(slot) || BtlSkill_GetFlags(BtlColl_GetOwner(hit), slot) & kCanBeDodged;
}

static void stepAside(BtlChar *fighter)
{
    constexpr u32 kLeft = 0x40, kRight = 0x80;
    constexpr i32 kVoice = 31;

    // The frame picks a side when neither direction is held. With both held, right wins because it
    // is tested first.
    i32 dodge = BtlChar_FrameMod(2) ? kFlagDodgeRight : kFlagDodgeLeft;
    if (BtlInput_IsHeld(fighter, kRight))
        dodge = kFlagDodgeRight;
    else if (BtlInput_IsHeld(fighter, kLeft))
        dodge = kFlagDodgeLeft;
    BtlChar_SetFlag(fighter, dodge);
    BtlChar_PlayVoice(fighter, kVoice);
}

// Once for each technique.
static void gainBlastByDodge(BtlChar *fighter, bool isInTime)
{
    if (isInTime && !BtlChar_TestFlag(fighter, kFlagDodgedTechnique))
        BtlMember_AddBlast(fighter, BtlGauge::kBlastStock);
    // Set even if the dodge wasn't in time, so while it holds, a later timely dodge of a technique
    // gains no blast stock.
    BtlChar_SetHeldFlag(fighter, kFlagDodgedTechnique);
}

static i32 dodge(BtlChar *fighter, i32 slot)
{
    const bool isInTime = fighter->defence.guard >= 1;
    bool isBySkill = false;
    // Only a dodge without a guard count calls SpendDodges, so a timely one never costs the
    // fighter any.
    if (!isInTime) {
        bool spentAny, spentCounter;
        BtlHit_SpendDodges(fighter, &spentAny, &spentCounter);
        isBySkill = BtlChar_TestFlag(fighter, kFlagAutoDodges) || spentAny;
        if (!isBySkill && !BtlChar_TestFlag(fighter, kFlagAlwaysDodges))
            return 0;
    }
    stepAside(fighter);
    if (BtlColl_IsTechniqueSlot(slot))
        gainBlastByDodge(fighter, isInTime);
    // The two caption flags are neighbours: the base flag serves unless the last skill slot is 1,
    // which takes the next one.
    if (isBySkill)
        BtlChar_SetFlag(fighter, kFlagSlotCaption + (fighter->skills.lastSkillSlot == 1));
    return 1;
}

i32 BtlColl_TryDodge(i32 objectId, const EftHitRec *hit)
{
    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0;
    // Both states let the hit pass without a sidestep or a voice, and they win over kFlagNoDodge
    // because they are tested first.
    if (BtlChar_IsFrozen(fighter) || BtlChar_TestFlag(fighter, kFlagStruggles))
        return 1;
    if (BtlChar_TestFlag(fighter, kFlagNoDodge))
        return 0;
    if (fliesThrough(fighter, hit))
        return 1;
    if (!hit->isTechnique)
        return BtlChar_TestFlag(fighter, kFlagIgnoresBlasts);
    const i32 slot = BtlColl_GetSlot(hit);
    if (!BtlColl_IsSkillSlot(slot) && !BtlColl_IsTechniqueSlot(slot))
        return 0;
    if (BtlChar_TestFlag(fighter, BtlColl_IsSkillSlot(slot) ? kFlagIgnoresStrikes : kFlagIgnoresRushes))
        return 1;
    // Ignoring a hit needs no readiness, but a real dodge does. Once the hit count is above 0 the
    // rest can't be dodged.
    if (!isDodgeable(hit, slot) || !BtlChar_IsFree(fighter) || !(BtlHit_GetMotionFlags(fighter) & kMotionReady) ||
        EftHit_GetHitCount(hit) > 0)
        return 0;
    return dodge(fighter, slot);
}

// Blasts that can be turned back at all.
static bool canBeTurned(const BtlChar *fighter, const EftHitRec *hit)
{
    // The fighter and the blast are tested before anything reads them. Callers may therefore pass
    // a failed lookup, and deflectsByStance may read the blast's record afterwards.
    return fighter && !hit->isTechnique && !hit->noAbsorb && hit->blast &&
           !(BtlKiBlast_GetFlagsOfHit(hit) & BtlKiBlastRecord::kCannotBeTurned) && BtlChar_IsFree(fighter);
}

static void playDeflection(BtlChar *fighter, const EftHitRec *hit, i32 usual)
{
    constexpr i32 kHeavyEven = 13, kHeavyOdd = 12;

    i32 sound = usual;
    if (BtlColl_IsBlastHeavy(hit))
        sound = BtlChar_FrameMod(2) ? kHeavyOdd : kHeavyEven;
    BtlCharSnd_PlayCommon(fighter, sound);
}

static void turnBack(BtlChar *fighter, const EftHitRec *hit)
{
    constexpr i32 kVoice = 11;
    constexpr Real kStands = 0.001_r;

    BtlChar_PlayVoice(fighter, kVoice);
    Vec4 *away = &fighter->effects.deflectDirection;
    const Real speed = Vec3_Length(&hit->velocity);
    // A shot that hardly moves has no direction to reverse, and dividing by its speed would blow
    // up. The fighter's own facing is used instead: yaw 0 gives (0, 0, 1).
    if (speed < kStands) {
        const Real yaw = fighter->pose.rotation.y;
        Vec4_Set(away, Port_sinf(yaw), 0.0_r, Port_cosf(yaw), 0.0_r);
    } else {
        // Reverses the velocity and brings it to length 1: at (0, 0, -20) the speed is 20, the
        // factor -0.05 and the result (0, 0, 1).
        Vec4_Scale(away, &hit->velocity, -1.0_r / speed);
    }
    BtlChar_SetFxBit(fighter, kFxDeflects);
    BtlEvent_Raise(fighter->actor, kEventDeflected);
}

// By pressing guard in time.
static bool isTimed(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagGuarding) && fighter->defence.deflect > 0;
}

static bool deflectsByStance(const BtlChar *fighter, const EftHitRec *hit)
{
    const i32 kind = hit->blast->record;
    const bool isBall = kind == kKiBlast || kind == kDashKiBlast || kind == kDownKiBlast;
    return BtlChar_TestFlag(fighter, isBall ? kFlagDeflectsBalls : kFlagDeflectsOthers);
}

i32 BtlColl_TryDeflect(i32 objectId, const EftHitRec *hit)
{
    constexpr i32 kSound = 19, kBlastGain = 5000;

    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!canBeTurned(fighter, hit))
        return 0;
    // This skill works from behind too, so it comes before that test. It only plays the sound and
    // stops the blast: nothing is turned back and no blast stock is gained.
    if (!BtlChar_TestFlag(fighter, kFlagReflects) && !BtlChar_TestFlag(fighter, kFlagAbsorbs) &&
        BtlAct_TestPoweredSkill(fighter, BtlParamBlock::kPoweredDeflect)) {
        playDeflection(fighter, hit, kSound);
        return 1;
    }
    if (isFromBehind(fighter, hit))
        return 0;
    // Fighters with kAbsorbs use the same timed press in BtlColl_TryAbsorb, so here they can
    // deflect by stance only.
    const bool inTime = isTimed(fighter) && !(BtlParam_GetFlags(fighter) & BtlParamBlock::kAbsorbs);
    if (!inTime && !deflectsByStance(fighter, hit))
        return 0;
    playDeflection(fighter, hit, kSound);
    turnBack(fighter, hit);
    BtlMember_AddBlast(fighter, kBlastGain);
    if (inTime)
        BtlChar_SetFlag(fighter, kFlagTimedDeflect);
    return 1;
}

i32 BtlColl_TryReflect(i32 objectId, const EftHitRec *hit)
{
    constexpr i32 kSound = 20;

    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!canBeTurned(fighter, hit) || !BtlChar_TestFlag(fighter, kFlagReflects) || isFromBehind(fighter, hit))
        return 0;
    playDeflection(fighter, hit, kSound);
    turnBack(fighter, hit);
    return 1;
}

// The ki of what can be absorbed, or -1.
static i32 getKi(const EftHitRec *hit)
{
    constexpr i32 kBlastFactor = 3;

    if (!hit->isTechnique) {
        const bool isAbsorbable =
            !(BtlKiBlast_GetFlagsOfHit(hit) & BtlKiBlastRecord::kCannotBeTurned) && !BtlColl_IsBlastHeavy(hit);
        // Blasts give back more than they cost: a cost of 500 yields 1500 ki.
        return isAbsorbable ? kBlastFactor * BtlKiBlast_GetKiCostOfHit(hit) : -1;
    }
    const i32 slot = BtlColl_GetSlot(hit);
    if (slot < BtlSuperBlock::kFirstSlot)
        return -1;
    // Zero isn't a refusal: a hit from these slots is still absorbed, but brings no ki.
    if (slot > BtlSuperBlock::kUltimate)
        return 0;
    const BtlChar *owner = BtlColl_GetOwner(hit);
    if (!(BtlSuper_GetFlags(owner, slot) & BtlSuperBlock::kCanBeAbsorbed))
        return -1;
    const i32 hits = BtlSuper_GetShots(owner, slot) * BtlSuper_GetHitsPerShot(owner, slot);
    const i32 cost = BtlSuper_GetKiCost(owner, slot);
    // Each hit yields its share, so a cost of 30000 over 2 shots of 5 hits gives 3000 apiece. A
    // count of 0 or 1 takes the whole cost and avoids dividing by zero.
    return hits > 1 ? cost / hits : cost;
}

i32 BtlColl_TryAbsorb(i32 objectId, const EftHitRec *hit)
{
    constexpr i32 kSound = 55;

    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter || hit->noAbsorb || (!hit->isTechnique && !hit->blast))
        return 0;
    const bool byStance = BtlChar_TestFlag(fighter, kFlagAbsorbs);
    // A timed press absorbs blasts only; techniques need the stance.
    const bool inTime = isTimed(fighter) && BtlParam_GetFlags(fighter) & BtlParamBlock::kAbsorbs && !hit->isTechnique;
    if ((!byStance && !inTime) || !BtlChar_IsFree(fighter) || isFromBehind(fighter, hit))
        return 0;
    const i32 ki = getKi(hit);
    if (ki < 0)
        return 0;
    BtlCharSnd_PlayCommon(fighter, kSound);
    // Max power rises by the same share of its range as the ki is of kMaxKi, so a tenth gives a
    // tenth. The product is formed in 64 bits because it could overflow 32.
    if (BtlMember_AddKi(fighter, ki) > 0 && !BtlChar_TestFlag(fighter, kFlagMaxPower))
        BtlMember_AddMaxPower(fighter, static_cast<i32>(i64{ki} * BtlGauge::kMaxPower / BtlGauge::kMaxKi));
    BtlChar_SetFxBit(fighter, kFxAbsorbHands);
    if (!byStance)
        BtlChar_SetFlag(fighter, kFlagTimedDeflect);
    return 1;
}
