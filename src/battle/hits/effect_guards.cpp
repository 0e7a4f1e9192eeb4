// Guarding against blasts, the shots of skills and those of techniques.
#include "actions/ki_blasts.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "battle/events.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/hits/technique_hit.h"
#include "cameras/cut_camera.h"

// Lets a guarding fighter take reduced harm from blasts, skill shots and techniques.
// BtlColl_TryGuard sorts the hit by kind and hands it to one of three handlers, which return 0
// when the guard doesn't hold and 1 when the hit is dealt with. A handler tests stance, side and
// the attack's flags before it changes anything, then applies damage with the shared chip flags,
// marks the guard, pushes and shakes. BtlColl_TakeRecoil also serves techniques that land
// unguarded.
constexpr u32 kChipFlags = kDamageGuarded | kDamageNoHit;

// Melee has one more stance.
static bool hasStance(const BtlChar *fighter)
{
    constexpr i32 kMeleeOnly = 5;

    const i32 kind = BtlColl_GetGuardKind(fighter);
    return kind && kind != kMeleeOnly;
}

static void shake(BtlChar *fighter, Real power, Real time)
{
    ChrCam_AddShake(fighter, power, time);
    BtlChar_Vibrate(fighter, 1.0_r, time);
}

static i32 guardBlast(BtlChar *fighter, const EftHitRec *hit)
{
    Vec4 direction;
    const Real yaw = BtlColl_GetHitDir(fighter, hit, &direction);
    // Facing along the hit's direction means it comes from behind, where a guard doesn't help. The
    // blast pointer is tested before its flags are read.
    if (!hasStance(fighter) || !hit->blast || BtlChar_TestFlag(fighter, kFlagIgnoresBlasts) ||
        BtlKiBlast_GetFlagsOfHit(hit) & BtlKiBlastRecord::kUnguardable || BtlColl_IsFacing(fighter, yaw))
        return 0;
    i32 damage = BtlKiBlast_GetGuardDamageOfHit(hit);
    // A volley shares one damage value among its shots: 900 over 3 shots is 300 each. The test
    // also keeps a volley of 0 from dividing.
    if (hit->blast->volley > 1)
        damage /= hit->blast->volley;
    BtlHit_Damage(BtlColl_GetOwner(hit), fighter, damage, kChipFlags);
    BtlChar_SetFlag(fighter, kFlagGuarded);
    BtlColl_PlayBlastSound(hit);
    BtlMove_SetImpulseDir(fighter, &direction, BtlKiBlast_GetGuardPushOfHit(hit));
    shake(fighter, 3.0_r, 0.1_r);
    return 1;
}

static i32 guardStrike(BtlChar *fighter, const EftHitRec *hit)
{
    constexpr u32 kUnguardable = 0x200000;

    const BtlChar *owner = BtlColl_GetOwner(hit);
    const i32 slot = BtlColl_GetSlot(hit);
    Vec4 direction;
    const Real yaw = BtlColl_GetHitDir(fighter, hit, &direction);
    if (!hasStance(fighter) || BtlChar_TestFlag(fighter, kFlagIgnoresStrikes) || BtlColl_IsFacing(fighter, yaw) ||
        BtlSkill_GetFlags(owner, slot) & kUnguardable)
        return 0;
    BtlHit_Damage(owner, fighter, BtlSkill_GetGuardDamage(owner, slot, 0), kChipFlags);
    BtlChar_SetFlag(fighter, kFlagGuarded);
    BtlColl_PlayHitSound(fighter, hit, BtlSkill_GetHitSound(owner, slot));
    BtlMove_SetImpulseDir(fighter, &direction, BtlSkill_GetGuardPush(owner, slot));
    shake(fighter, 3.0_r, 0.2_r);
    return 1;
}

void BtlColl_TakeRecoil(BtlChar *owner, i32 slot)
{
    constexpr u32 kFlags = kDamageUnscaled | kDamageExact | kDamageNoHit | kDamageQuiet | kDamageSpares;

    const i32 damage = BtlSuper_GetRecoilDamage(owner, slot);
    // The combo flag goes up only if the damage call reports more than zero, not merely because
    // the technique has recoil.
    if (damage > 0 && BtlMember_Damage(owner, damage, kFlags) > 0)
        BtlChar_SetFlag(owner, kFlagInCombo);
}

// Nobody can throw a giant, and one technique does nothing to those without a measure for it.
static bool cannotCatch(const BtlChar *fighter, const BtlChar *owner, i32 slot)
{
    constexpr i32 kNeedsMeasure = 725;
    constexpr Real kNone = 0.001_r;

    const i32 reaction = BtlSuper_GetReact(owner, slot);
    const bool catches = reaction == kReactCaught || reaction == kReactCaughtLooping || reaction == kReactRushSequence;
    // Only reactions that seize the target count here, and kChecksGiants exempts a technique from
    // the rule.
    if (catches && BtlParam_GetBodyType(fighter) == BtlParamBlock::kGiant &&
        !(BtlSuper_GetFlags(owner, slot) & BtlSuperBlock::kChecksGiants))
        return true;
    return BtlSuper_GetId(owner, slot) == kNeedsMeasure && BtlParam_GetGuardBreakScale(fighter) < kNone;
}

static bool isUnguardable(const BtlChar *owner, i32 slot)
{
    constexpr i32 kChargeType = 0x2;
    constexpr Real kFull = 0.9999_r;

    const u32 flags = BtlSuper_GetFlags(owner, slot);
    // The second way needs all three: the charge bit in the type, the flag and a full charge. The
    // limit lies just under 1 so that rounding can't spoil a full charge.
    return flags & BtlSuperBlock::kUnguardable ||
           (BtlSuper_GetType(owner, slot) & kChargeType && flags & BtlSuperBlock::kUnguardableCharged &&
            owner->techCharge >= kFull);
}

static i32 guardRush(BtlChar *fighter, const EftHitRec *hit)
{
    BtlChar *owner = BtlColl_GetOwner(hit);
    const i32 slot = BtlColl_GetSlot(hit);
    const i32 sound = BtlSuper_GetHitSound(owner, slot, BtlColl_IsLastBlow(hit));
    Vec4 direction;
    const Real yaw = BtlColl_GetHitDir(fighter, hit, &direction);
    if (BtlChar_TestFlag(fighter, kFlagIgnoresRushes))
        return 0;
    // Asked before the stance, so it protects a fighter who isn't guarding as well. The hit counts
    // as dealt with, but only its sound is played: no damage, recoil or event.
    if (cannotCatch(fighter, owner, slot)) {
        BtlColl_PlayHitSound(fighter, hit, sound);
        return 1;
    }
    if (!hasStance(fighter) || BtlColl_IsFacing(fighter, yaw) || isUnguardable(owner, slot))
        return 0;
    BtlHit_Damage(owner, fighter, BtlSuper_GetDamage(owner, slot, 1, 0), kChipFlags);
    BtlColl_TakeRecoil(owner, slot);
    const i32 kind = BtlSuper_GetGuardKind(owner, slot);
    // Kinds 0 and 1 select kFlagGuarded or the flag after it. Any other kind sets neither, though
    // the damage still applies.
    if (kind == 0 || kind == 1)
        BtlChar_SetFlag(fighter, kFlagGuarded + kind);
    BtlColl_PlayHitSound(fighter, hit, sound);
    // Earlier blows don't push, so the guarding fighter isn't driven away by them before the last
    // one.
    if (BtlColl_IsLastBlow(hit))
        BtlMove_SetImpulseDir(fighter, &direction, BtlSuper_GetGuardPush(owner, slot));
    shake(fighter, 5.0_r, 0.3_r);
    // Events are counted from the first technique slot, so that slot raises the base event and the
    // next one the event after it.
    BtlEvent_Raise(fighter->actor, kEventGuardedTechnique + slot - BtlSuperBlock::kFirstSlot);
    return 1;
}

i32 BtlColl_TryGuard(i32 objectId, const EftHitRec *hit)
{
    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0;
    // Comes before the sorting, so a repelling fighter stops every kind of hit without chip damage
    // or a push.
    if (BtlChar_TestFlag(fighter, kFlagRepels))
        return 1;
    if (!hit->isTechnique)
        return guardBlast(fighter, hit);
    const i32 slot = BtlColl_GetSlot(hit);
    if (BtlColl_IsTechniqueSlot(slot))
        return guardRush(fighter, hit);
    return BtlColl_IsSkillSlot(slot) ? guardStrike(fighter, hit) : 0;
}
