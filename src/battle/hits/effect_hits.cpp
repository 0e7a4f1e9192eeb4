// What blasts and the shots of skills and techniques do to those whom they hit.
#include "actions/action.h"
#include "actions/ki_blasts.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "battle/abilities.h"
#include "battle/events.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/table.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/hits/technique_hit.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"
#include "core/math/library.h"
#include "objects/object.h"

// Applies hits that land: reaction, push, damage, sound, shaking and events. BtlColl_Hit sends
// each hit to the handler for blasts, skills or techniques, and a result of 1 makes it raise the
// owner's first hit. The handlers first pick a reaction from the fighter's motion, then fill the
// react fields through push, and where he is to be launched call launch after it, since push
// clears the heading. Techniques carry their data in a RushHit, and landRush chooses between a
// catch, a throw, standing firm and the full blow.
static void showHurtLook(BtlChar *fighter)
{
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // Without danger, or without textures to show it, the gauge isn't marked and the look stays as
    // it is.
    if (!gauge->danger || !BtlChar_GetObj(fighter)->files.dangerTextures)
        return;
    gauge->danger |= BtlGauge::kLooksHurt;
    BtlChar_ShowCondition(fighter);
}

static void lockOn(BtlChar *fighter)
{
    if (!BtlChar_TestFlag(fighter, kFlagDropLockOn))
        BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
}

// Starts a fresh reaction. It zeroes the heading, so launch must come after it; blasts never call
// launch and keep the zero heading.
static void push(BtlChar *fighter, i32 reaction, Real yaw, bool isFromBehind)
{
    fighter->reactCode = reaction;
    fighter->reactStrength = 0.0_r;
    fighter->reactHitYaw = yaw;
    fighter->reactBackSide = isFromBehind;
    fighter->reactYaw = fighter->reactPitch = 0.0_r;
}

// Away from what hit him.
static void launch(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagLaunchHeading);
    // Relies on the yaw and side that push has just stored. Struck from behind, he flies along the
    // hit's yaw; from the front, half a turn is added and wrapped.
    fighter->reactYaw = fighter->reactBackSide ? fighter->reactHitYaw : BtlUtil_WrapAngle(fighter->reactHitYaw + kPi);
    fighter->reactPitch = 0.0_r;
}

static i32 chooseBlastReaction(const BtlChar *fighter, const BtlChar *owner, const EftHitRec *hit)
{
    const u32 motion = BtlHit_GetMotionFlags(fighter);
    // The order sets the priority: armour beats everything, then being blown away, lying down and
    // shooting. Steadiness is asked last, so it can't help a fighter in one of those motions.
    if (fighter->skills.armourTimer > 0)
        return kReactNoFlinch;
    if (motion & kMotionBlownAway || BtlAct_GetCurrent(fighter) == kActionBlowDown)
        return BtlKiBlast_GetReactBlownAwayOfHit(hit);
    if (motion & kMotionDown)
        return BtlKiBlast_GetReactDownOfHit(hit);
    if (motion & kMotionShoots)
        return BtlKiBlast_GetReactShootingOfHit(hit);
    const bool canBeStood = BtlKiBlast_GetFlagsOfHit(hit) & BtlKiBlastRecord::kArmourHelps;
    // Charging alone lets him stand only as long as he hasn't been struck; steadiness to shots
    // doesn't ask for that.
    if (canBeStood && (BtlHit_GetSteadiness(owner, fighter, kAbilitySteadyToShots) > 0 ||
                       (motion & kMotionCharges && !BtlHit_HasStruck(fighter))))
        return kReactNoFlinch;
    return BtlKiBlast_GetReactOfHit(hit);
}

static i32 hitByBlast(BtlChar *fighter, const EftHitRec *hit)
{
    constexpr i32 kStandingFrames = 3, kHurtVoice = 0, kFirstCharged = 1, kLastCharged = 3;

    if (!hit->blast || BtlChar_TestFlag(fighter, kFlagIgnoresBlasts))
        return 0;
    // A fighter in the middle of a technique swallows the blast: it counts as a hit for the
    // caller, but brings no damage, reaction or sound.
    if (BtlAct_IsTechniqueId(BtlAct_GetCurrent(fighter)))
        return 1;
    const BtlChar *owner = BtlColl_GetOwner(hit);
    const i32 reaction = chooseBlastReaction(fighter, owner, hit);
    // A boss, like anyone who doesn't flinch, only shakes for 3 frames. He isn't pushed and gives
    // no voice, but the damage below still reaches him.
    if (reaction == kReactNoFlinch || TagBattle_Boss(fighter->actor)) {
        fighter->reactCode = kReactNoFlinch;
        fighter->shakeTimer = kStandingFrames;
    } else {
        Vec4 direction;
        const Real yaw = BtlColl_GetHitDir(fighter, hit, &direction);
        push(fighter, reaction, yaw, BtlColl_IsFacing(fighter, yaw));
        BtlMove_SetImpulseDir(fighter, &direction, BtlKiBlast_GetPushOfHit(hit));
        BtlChar_PlayVoice(fighter, kHurtVoice);
    }
    BtlChar_SetFxBit(fighter, kFxFlash);
    BtlColl_PlayBlastSound(hit);
    i32 damage = BtlKiBlast_GetDamageOfHit(hit);
    // Each shot of a volley deals its share, as in guardBlast: 1200 over 4 shots is 300 each.
    // Values of 0 and 1 leave the damage whole.
    if (hit->blast->volley > 1)
        damage /= hit->blast->volley;
    BtlHit_Damage(owner, fighter, damage, 0);
    showHurtLook(fighter);
    ChrCam_AddShake(fighter, 3.0_r, 0.1_r);
    BtlChar_Vibrate(fighter, 1.0_r, 0.1_r);
    if (hit->blast->record >= kFirstCharged && hit->blast->record <= kLastCharged)
        BtlEvent_Raise(owner->actor, kEventHitChargedKiBlast);
    lockOn(fighter);
    return 1;
}

// What needs its owner to look at his target misses when he turns away.
static bool isAimed(const BtlChar *owner, bool needsAim)
{
    // Up to a quarter turn to either side still counts: 80 degrees off hits, 100 misses.
    return !needsAim || Port_fabsf(BtlOpp_GetYawFromFacing(owner)) <= kHalfPi;
}

static void stun(BtlChar *fighter, const BtlChar *owner, i32 frames)
{
    // Halving comes first and both abilities can apply: 60 frames become 30, then 45. With the
    // long one alone, 60 become 90. Odd counts lose their half frame.
    if (BtlMember_HasAbility(fighter, kAbilityShortStuns))
        frames /= 2;
    if (BtlMember_HasAbility(owner, kAbilityLongStuns))
        frames += frames / 2;
    fighter->stunFrames = frames;
}

static i32 hitByStrike(BtlChar *fighter, const EftHitRec *hit)
{
    constexpr i32 kHitsAnyway = 4;

    BtlChar *owner = BtlColl_GetOwner(hit);
    const i32 slot = BtlColl_GetSlot(hit);
    if (BtlChar_TestFlag(fighter, kFlagIgnoresStrikes) ||
        !isAimed(owner, BtlSkill_GetHitDirKind(owner, slot) != kHitsAnyway))
        return 0;
    const bool isDown = BtlHit_GetMotionFlags(fighter) & kMotionDown;
    i32 reaction = isDown ? BtlSkill_GetReactDown(owner, slot) : BtlSkill_GetReact(owner, slot);
    // Tested before boss and armour replace the reaction, so a skill that does nothing to a
    // fighter in this motion deals no damage to them either.
    if (reaction == kReactNone)
        return 0;
    if (TagBattle_Boss(fighter->actor) || fighter->skills.armourTimer > 0)
        reaction = kReactNoFlinch;
    else if (reaction == kReactDefault)
        reaction = kReactStagger;

    Vec4 direction;
    const Real yaw = BtlColl_GetHitDir(fighter, hit, &direction);
    // Written for every reaction, since a fighter who doesn't flinch skips push below but still
    // needs a current code, yaw and side.
    fighter->reactCode = reaction;
    fighter->reactHitYaw = yaw;
    fighter->reactBackSide = BtlColl_IsFacing(fighter, yaw);
    if (reaction != kReactNoFlinch) {
        push(fighter, reaction, yaw, fighter->reactBackSide);
        launch(fighter);
        BtlMove_SetImpulseDir(fighter, &direction, BtlSkill_GetPush(owner, slot));
        // The stun reactions form a range that ends just before kReactCaught, so their order in
        // the enumeration matters here.
        if (reaction >= kReactStun && reaction < kReactCaught)
            stun(fighter, owner, BtlSkill_GetFrames(owner, slot));
    }
    BtlChar_SetFxBit(fighter, kFxFlash);
    BtlColl_PlayHitSound(fighter, hit, BtlSkill_GetHitSound(owner, slot));
    // Each skill slot has its own damage bit: slot 0 uses the first, slot 2 the one two places
    // higher.
    BtlHit_Damage(owner, fighter, BtlSkill_GetDamage(owner, slot, 0), kDamageFirstSkill << slot);
    ChrCam_AddShake(fighter, 3.0_r, 0.2_r);
    BtlChar_Vibrate(fighter, 1.0_r, 0.2_r);
    BtlEvent_Raise(owner->actor, kEventHitBySlot + slot);
    return 1;
}

// What one blow of a technique needs on its way through the helpers. hitByRush builds it with
// empty results, then fills in the reaction, yaw and direction before landRush reads them. It owns
// none of what it points to and lives only for that call.
struct RushHit {
    BtlChar *fighter, *owner;
    const EftHitRec *hit;
    i32 slot;
    i32 reaction;
    Real yaw;
    Vec4 direction;
};

static void takeRushDamage(const RushHit &rush)
{
    constexpr Real kNear = 100.0_r, kFar = 1500.0_r, kRumbleFar = 1000.0_r;

    BtlChar_SetFxBit(rush.fighter, kFxFlash);
    BtlColl_PlayHitSound(rush.fighter, rush.hit,
                         BtlSuper_GetHitSound(rush.owner, rush.slot, BtlColl_IsLastBlow(rush.hit)));
    const i32 kind = rush.slot - BtlSuperBlock::kFirstSlot;
    // The bit is counted from the first technique slot, unlike skills, which shift by the slot
    // itself. Combo scaling is turned off for techniques.
    BtlHit_Damage(rush.owner, rush.fighter, BtlSuper_GetDamage(rush.owner, rush.slot, 0, 0),
                  kDamageNoComboScale | kDamageFirstTechnique << kind);
    BtlCharApi_ShakeCamsNear(&rush.hit->position, kNear, kFar, 5.0_r, 0.3_r);
    BtlCharApi_RumbleNear(&rush.hit->position, kNear, kRumbleFar, 1.0_r, 0.3_r);
}

static void standRush(const RushHit &rush)
{
    rush.fighter->reactBackSide = BtlColl_IsFacing(rush.fighter, rush.yaw);
    rush.fighter->reactHitYaw = rush.yaw;
    rush.fighter->reactCode = kReactNoFlinch;
    takeRushDamage(rush);
    // Whoever stands firm makes the owner pay recoil for a technique of any type, while takeRush
    // asks it of flying rushes only.
    BtlColl_TakeRecoil(rush.owner, rush.slot);
}

static void loseLockOn(const RushHit &rush)
{
    constexpr Real kTechniqueTime = 2.0_r, kUltimateTime = 5.0_r;

    // Below the ultimate the stage timer gets 2 and the lock-on stays. The ultimate adds 5 and may
    // break the lock, unless the target is close.
    if (rush.slot != BtlSuperBlock::kUltimate) {
        BtlChar_AddStageTimer(kTechniqueTime);
        return;
    }
    BtlChar_AddStageTimer(kUltimateTime);
    if (rush.reaction != kReactRushSequence && !BtlChar_TestFlag(rush.fighter, kFlagTargetClose))
        BtlChar_ClearFlag(rush.fighter, kFlagLockedOn);
}

static void takeRush(const RushHit &rush)
{
    BtlChar *fighter = rush.fighter;
    push(fighter, rush.reaction, rush.yaw, BtlColl_IsFacing(fighter, rush.yaw));
    fighter->rushSlot = rush.slot;
    launch(fighter);
    // Only the last blow pushes, so the earlier ones don't carry him out of reach of those to
    // come.
    if (BtlColl_IsLastBlow(rush.hit))
        BtlMove_SetImpulseDir(fighter, &rush.direction, BtlSuper_GetPush(rush.owner, rush.slot));
    takeRushDamage(rush);
    showHurtLook(fighter);
    BtlChar_SetHeldFlag(fighter, kFlagNoWayOut);
    BtlChar_SetHeldFlag(fighter, kFlagNoGetUp);
    const i32 type = BtlSuper_GetType(rush.owner, rush.slot);
    if (type == BtlSuperBlock::kBeamToFinish) {
        // Cleared before the new pair is reserved, so that no older catch is mixed up with this
        // one.
        rush.owner->rush = {}; // he holds nobody, whomever he may have caught before
        TagBattle_ReservePair(rush.owner->actor, fighter->actor);
        BtlChar_SetFlag(rush.owner, kFlagRushLanded);
    } else if (type == BtlSuperBlock::kFlyingRush) {
        BtlColl_TakeRecoil(rush.owner, rush.slot);
    }
    // Takes away the count that dodge reads as being in time, so a fighter just struck can't use
    // it against the next blow.
    fighter->defence.guard = 0;
    loseLockOn(rush);
}

static i32 getRushReaction(const RushHit &rush)
{
    const bool isDown = BtlHit_GetMotionFlags(rush.fighter) & kMotionDown;
    // The last blow has reactions of its own, again split by whether he is lying down.
    if (BtlColl_IsLastBlow(rush.hit))
        return isDown ? BtlSuper_GetReactAltDown(rush.owner, rush.slot) : BtlSuper_GetReactAlt(rush.owner, rush.slot);
    return isDown ? BtlSuper_GetReactDown(rush.owner, rush.slot) : BtlSuper_GetReact(rush.owner, rush.slot);
}

// Returns whether the blow has landed.
static bool landRush(const RushHit &rush)
{
    const bool catches = rush.reaction == kReactCaught || rush.reaction == kReactCaughtLooping;
    if (TagBattle_Boss(rush.fighter->actor)) {
        // A boss can't be seized, so such a blow fails outright, without damage or an event. Other
        // blows hit him, but he stands.
        if (catches || BtlSuper_IsThrow(rush.owner, rush.slot))
            return false;
        standRush(rush);
        return true;
    }
    // Catches and throws come before the armour test, so armour doesn't save anyone from them.
    // They may still fail, and their result is passed on.
    if (catches)
        return BtlColl_StartRushCatch(rush.fighter, rush.owner, rush.hit, rush.reaction, rush.yaw);
    if (rush.reaction == kReactRushSequence)
        return BtlColl_StartThrow(rush.owner, rush.fighter, rush.slot, BtlSuper_GetFlags(rush.owner, rush.slot));
    if (rush.reaction == kReactNoFlinch || rush.fighter->skills.armourTimer > 0)
        standRush(rush);
    else
        takeRush(rush);
    return true;
}

static i32 hitByRush(BtlChar *fighter, const EftHitRec *hit)
{
    RushHit rush{fighter, BtlColl_GetOwner(hit), hit, BtlColl_GetSlot(hit), 0, {}, {}};
    const i32 directionKind = BtlSuper_GetHitDirKind(rush.owner, rush.slot);
    // Direction kinds 0 and 2 depend on where the owner is looking; the others hit wherever he has
    // turned.
    if (BtlChar_TestFlag(fighter, kFlagIgnoresRushes) || !isAimed(rush.owner, directionKind == 0 || directionKind == 2))
        return 0;
    rush.reaction = getRushReaction(rush);
    if (rush.reaction == kReactNone)
        return 0;
    // Techniques tumble by default, where skills only stagger.
    if (rush.reaction == kReactDefault)
        rush.reaction = kReactTumble;
    rush.yaw = BtlColl_GetHitDir(fighter, hit, &rush.direction);
    if (!landRush(rush))
        return 0;
    // Raised only after landRush agrees, so a failed catch or throw isn't reported as a hit.
    BtlEvent_Raise(rush.owner->actor, kEventHitBySlot + rush.slot);
    return 1;
}

i32 BtlColl_Hit(i32 objectId, const EftHitRec *hit)
{
    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0;
    const i32 slot = BtlColl_GetSlot(hit);
    i32 hasHit = 0;
    if (!hit->isTechnique)
        hasHit = hitByBlast(fighter, hit);
    else if (BtlColl_IsTechniqueSlot(slot))
        hasHit = hitByRush(fighter, hit);
    else if (BtlColl_IsSkillSlot(slot))
        hasHit = hitByStrike(fighter, hit);
    // Depends on the handler's result alone, so a blast swallowed during a technique counts too. A
    // technique hit whose slot is of neither kind leaves 0 and raises nothing.
    if (hasHit)
        BtlChar_RaiseFirstHit(BtlColl_GetOwner(hit));
    return hasHit;
}
