/*
 * Lets scripts direct the fighters by actor index. Many calls only leave a request on the fighter,
 * a flag and sometimes a few fields, and its effect shows later in his action or pose, which the
 * question functions read. Gauges change at once: a reserve member's is written directly, while
 * additions for the active one go through BtlMember. Forced moves get any gauge they need filled
 * first and then go through force, which sets the flag and ends exhaustion and stun.
 */
#include "battle/control.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/partner.h"
#include "battle/fighter/record.h"
#include "battle/hits/hits.h"

#include <algorithm>

void BtlCtrl_StartEntrance(i32 actor)
{
    BtlChar_SetFlag(BtlChar_Get(actor), kFlagEntrance);
}

void BtlCtrl_EndEntrance(i32 actor)
{
    BtlChar_SetFlag(BtlChar_Get(actor), kFlagEntranceEnd);
}

void BtlCtrl_StartWinPose(i32 actor)
{
    BtlChar_SetFlag(BtlChar_Get(actor), kFlagWinPose);
}

void BtlCtrl_StartLosePose(i32 actor)
{
    BtlChar_SetFlag(BtlChar_Get(actor), kFlagLosePose);
}

// Asks for the current action, not the flag, so it is false until the pose has really begun.
i32 BtlCtrl_IsInEndPose(i32 actor)
{
    const i32 action = BtlAct_GetCurrent(BtlChar_Get(actor));
    return action == kActionWinPose || action == kActionLosePose;
}

i32 BtlCtrl_IsPoseReached(i32 actor)
{
    constexpr i32 kEntrance = 385, kWin = 387, kLose = 388;

    const BtlChar *fighter = BtlChar_Get(actor);
    const i32 motion = BtlAnim_GetId(fighter);
    // Entrance and win motions count as soon as they play, the losing one only when it has ended.
    return motion == kEntrance || motion == kWin || (motion == kLose && BtlChar_TestFlag(fighter, kFlagAnimationEnded));
}

void BtlCtrl_PlayMotion(i32 actor, i32 motion, i32 loop, i32 frame)
{
    BtlChar *fighter = BtlChar_Get(actor);
    fighter->scriptMotion = motion;
    fighter->scriptMotionFrame = frame;
    fighter->scriptLoopMode = loop;
    BtlChar_SetHeldFlag(fighter, kFlagScriptMotion);
}

i32 BtlCtrl_IsMotionPlaying(i32 actor)
{
    const BtlChar *fighter = BtlChar_Get(actor);
    if (BtlChar_TestFlag(fighter, kFlagScriptMotion))
        return 1; // it begins when he is free, and what has ended is the one before
    if (!BtlCtrl_IsInScriptMotion(actor))
        return 0; // another action of the script has stopped it
    // Loop mode 1 lasts until something stops it, other modes until the animation ends.
    return fighter->scriptLoopMode == 1 || !BtlChar_TestFlag(fighter, kFlagAnimationEnded);
}

void BtlCtrl_StopMotion(i32 actor)
{
    // Both are needed: clearing the first flag drops a motion that still waits, and the second
    // asks a running one to stop.
    BtlChar *fighter = BtlChar_Get(actor);
    BtlChar_ClearFlag(fighter, kFlagScriptMotion);
    BtlChar_SetFlag(fighter, kFlagStopScriptMotion);
}

// Leaves a request. BtlCtrl_GetPos reads the pose, so it gives the old place until the request has
// been carried out.
void BtlCtrl_SetPos(i32 actor, const Vec4 *position)
{
    BtlChar *fighter = BtlChar_Get(actor);
    fighter->scriptPosition = *position;
    BtlChar_SetHeldFlag(fighter, kFlagScriptPosition);
}

void BtlCtrl_SetRot(i32 actor, const Vec4 *rotation)
{
    BtlChar *fighter = BtlChar_Get(actor);
    fighter->scriptRotation = *rotation;
    BtlChar_SetHeldFlag(fighter, kFlagScriptRotation);
}

void BtlCtrl_GetPos(i32 actor, Vec4 *out)
{
    *out = BtlChar_Get(actor)->pose.position;
}

void BtlCtrl_GetRot(i32 actor, Vec4 *out)
{
    *out = BtlChar_Get(actor)->pose.rotation;
}

i32 BtlCtrl_IsInScriptMotion(i32 actor)
{
    return BtlAct_GetCurrent(BtlChar_Get(actor)) == kActionScriptMotion;
}

// Sets one flag and clears its opposite, so that the aura isn't asked to be on and off at once.
static void switchFlags(i32 actor, i32 on, i32 off)
{
    BtlChar *fighter = BtlChar_Get(actor);
    BtlChar_SetHeldFlag(fighter, on);
    BtlChar_ClearFlag(fighter, off);
}

void BtlCtrl_SetAuraOn(i32 actor)
{
    switchFlags(actor, kFlagAuraOn, kFlagAuraOff);
}

void BtlCtrl_SetAuraOff(i32 actor)
{
    switchFlags(actor, kFlagAuraOff, kFlagAuraOn);
}

void BtlCtrl_SetChargeFx(i32 actor, i32 on)
{
    BtlChar_HoldFlag(BtlChar_Get(actor), kFlagChargeEffect, on);
}

void BtlCtrl_BurstChargeFx(i32 actor)
{
    BtlChar_SetHeldFlag(BtlChar_Get(actor), kFlagChargeBurst);
}

void BtlCtrl_SetHidden(i32 actor)
{
    BtlChar_SetHeldFlag(BtlChar_Get(actor), kFlagScriptHidden);
}

void BtlCtrl_ClearHidden(i32 actor)
{
    BtlChar_ClearFlag(BtlChar_Get(actor), kFlagScriptHidden);
}

void BtlCtrl_SetScriptControl(i32 actor)
{
    BtlChar_SetHeldFlag(BtlChar_Get(actor), kFlagScriptControl);
}

void BtlCtrl_ClearScriptControl(i32 actor)
{
    BtlChar_ClearFlag(BtlChar_Get(actor), kFlagScriptControl);
}

static void reload(i32 actor, i32 firstFlag, i32 member)
{
    // The members' flags lie side by side from firstFlag on. A member out of range would hit some
    // other flag, so he is ignored.
    if (member >= 0 && member < BtlChar::kMembers)
        BtlChar_SetHeldFlag(BtlChar_Get(actor), firstFlag + member);
}

void BtlCtrl_ReloadMemberBonus(i32 actor, i32 member)
{
    reload(actor, kFlagReloadStats, member);
}

void BtlCtrl_ReloadMemberAbilities(i32 actor, i32 member)
{
    reload(actor, kFlagReloadAbilities, member);
}

// Null for a member out of range, such as -1, so each caller tests the result before using it.
static BtlGauge *findGauge(i32 actor, i32 member)
{
    return member >= 0 && member < BtlChar::kMembers ? BtlMember_GetGauge(BtlChar_Get(actor), member) : nullptr;
}

// Brings a value up to least and leaves a higher one alone, but most wins: with 50 and 100, 30
// becomes 50, 80 stays and 120 becomes 100.
static void raise(i32 *value, i32 least, i32 most)
{
    *value = std::min(std::max(*value, least), most);
}

// Cuts a value down to most, but not below 0: with 50, 80 becomes 50 and 30 stays.
static void lower(i32 *value, i32 most)
{
    *value = std::max(std::min(*value, most), 0);
}

static i32 percentOf(Real percent, i32 amount)
{
    // Rounds toward zero: 1.5 percent of 50 is 0.75 and gives 0.
    return static_cast<i32>(percent * Real(amount) * 0.01_r);
}

void BtlCtrl_AddHp(i32 actor, i32 member, Real percent)
{
    constexpr u32 kFlags = kDamageUnscaled | kDamageExact | kDamageNoHit | kDamageQuiet | kDamageSpares;

    BtlChar *fighter = BtlChar_Get(actor);
    BtlGauge *gauge = findGauge(actor, member);
    if (!gauge)
        return;
    // Healing is a share of the healing maximum, damage a share of full health. With a maximum of
    // 40000, -25 percent takes 10000, so a reserve member with 8000 ends at 0.
    const i32 most = percent > 0.0_r ? BtlMember_HealingMaximum(fighter, member) : gauge->maxHealth;
    const i32 amount = percentOf(percent, most);
    if (member != fighter->activeMember)
        gauge->health = std::clamp(gauge->health + amount, 0, gauge->maxHealth);
    else if (amount < 0)
        BtlMember_Damage(fighter, -amount, kFlags);
    else
        BtlMember_AddHealth(fighter, amount);
}

void BtlCtrl_RaiseHp(i32 actor, i32 member, Real percent)
{
    BtlGauge *gauge = findGauge(actor, member);
    if (!gauge)
        return;
    // 1 percent of 50 rounds to 0, so a positive percent asks for at least 1.
    raise(&gauge->health, std::max(percentOf(percent, gauge->maxHealth), i32{percent > 0.0_r}), gauge->maxHealth);
}

void BtlCtrl_LowerHp(i32 actor, i32 member, Real percent)
{
    BtlGauge *gauge = findGauge(actor, member);
    if (!gauge)
        return;
    // The floor of 1 keeps a small positive percent from killing by rounding; 0 percent does bring
    // health to 0.
    lower(&gauge->health, std::max(percentOf(percent, gauge->maxHealth), i32{percent > 0.0_r}));
}

static i32 unitsOf(Real count, i32 unit)
{
    // Scripts count in bars or stocks, fractions included: 1.5 bars are one and a half times
    // kKiBar.
    return static_cast<i32>(count * Real(unit));
}

// A negative count takes ki away. BtlMember_DrainKi expects the amount as a positive number, hence
// the minus sign; a reserve member's gauge is clamped here instead.
void BtlCtrl_AddKi(i32 actor, i32 member, Real bars)
{
    BtlChar *fighter = BtlChar_Get(actor);
    BtlGauge *gauge = findGauge(actor, member);
    const i32 amount = unitsOf(bars, BtlGauge::kKiBar);
    if (!gauge)
        return;
    if (member != fighter->activeMember)
        gauge->ki = std::clamp(gauge->ki + amount, 0, gauge->maxKi);
    else if (amount < 0)
        BtlMember_DrainKi(fighter, -amount);
    else
        BtlMember_AddKi(fighter, amount);
}

void BtlCtrl_AddBlast(i32 actor, i32 member, Real stocks)
{
    BtlChar *fighter = BtlChar_Get(actor);
    BtlGauge *gauge = findGauge(actor, member);
    const i32 amount = unitsOf(stocks, BtlGauge::kBlastStock);
    if (!gauge)
        return;
    if (member != fighter->activeMember)
        gauge->blast = std::clamp(gauge->blast + amount, 0, gauge->maxBlast);
    else if (amount < 0)
        BtlMember_SubBlast(fighter, -amount);
    else
        BtlMember_AddBlast(fighter, amount);
}

void BtlCtrl_RaiseKi(i32 actor, i32 member, Real bars)
{
    if (BtlGauge *gauge = findGauge(actor, member))
        raise(&gauge->ki, unitsOf(bars, BtlGauge::kKiBar), gauge->maxKi);
}

void BtlCtrl_LowerKi(i32 actor, i32 member, Real bars)
{
    if (BtlGauge *gauge = findGauge(actor, member))
        lower(&gauge->ki, unitsOf(bars, BtlGauge::kKiBar));
}

void BtlCtrl_RaiseBlast(i32 actor, i32 member, Real stocks)
{
    if (BtlGauge *gauge = findGauge(actor, member))
        raise(&gauge->blast, unitsOf(stocks, BtlGauge::kBlastStock), gauge->maxBlast);
}

void BtlCtrl_LowerBlast(i32 actor, i32 member, Real stocks)
{
    if (BtlGauge *gauge = findGauge(actor, member))
        lower(&gauge->blast, unitsOf(stocks, BtlGauge::kBlastStock));
}

void BtlCtrl_SetMaxPower(i32 actor, i32 on)
{
    BtlChar *fighter = BtlChar_Get(actor);
    // Off removes the flag alone and leaves ki and the max power gauge as they are.
    if (!on) {
        BtlChar_ClearFlag(fighter, kFlagMaxPower);
        return;
    }
    BtlMember_AddKi(fighter, BtlGauge::kMaxKi);
    BtlMember_AddMaxPower(fighter, BtlGauge::kMaxPower);
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
}

// Nothing keeps him from what the flag asks.
static i32 force(BtlChar *fighter, i32 flag)
{
    BtlChar_SetHeldFlag(fighter, flag);
    // Exhaustion and stun would hold him back, so both end here.
    BtlChar_ClearFlag(fighter, kFlagExhausted);
    fighter->stunFrames = 0;
    return 1;
}

i32 BtlCtrl_Transform(i32 actor, i32 character)
{
    BtlChar *fighter = BtlChar_Get(actor);
    i32 slot = 0;
    // Stops at kTransforms when no slot leads to this character. The bound is tested first, so no
    // slot beyond the last is read.
    while (slot < BtlParamBlock::kTransforms && BtlParam_GetSlotId(fighter, slot) != character)
        slot++;
    if (slot == BtlParamBlock::kTransforms || !BtlAct_CanTransform(fighter, slot, 0, 0))
        return 0;
    BtlGauge *gauge = BtlMember_GetGauge(fighter, fighter->activeMember);
    // Tops ki up to the cost and leaves a higher amount alone; the cost itself isn't taken here.
    raise(&gauge->ki, BtlParam_GetSlotCost(fighter, slot), gauge->maxKi);
    return force(fighter, kFlagForcedTransform + slot);
}

i32 BtlCtrl_Fuse(i32 actor, i32 character)
{
    BtlChar *fighter = BtlChar_Get(actor);
    // BtlAct_CanFuse fills in the partner. Should he stay -1, findGauge gives null and only the
    // active member is healed.
    i32 slot = 0, partner = -1;
    while (slot < BtlParamBlock::kFusions && BtlParam_GetFusionTarget(fighter, slot) != character)
        slot++;
    if (slot == BtlParamBlock::kFusions || !BtlAct_CanFuse(fighter, slot, 0, 0, &partner))
        return 0;
    BtlGauge *gauge = BtlMember_GetGauge(fighter, fighter->activeMember);
    raise(&gauge->blast, BtlParam_GetFusionCost(fighter, slot), gauge->maxBlast);
    gauge->health = gauge->maxHealth;
    if (BtlGauge *other = findGauge(actor, partner))
        other->health = other->maxHealth;
    return force(fighter, kFlagForcedFusion + slot);
}

i32 BtlCtrl_ChangeMember(i32 actor, i32 member)
{
    BtlChar *fighter = BtlChar_Get(actor);
    const bool isDead = BtlChar_IsDead(fighter), hasFallen = isDead || BtlChar_TestFlag(fighter, kFlagRingOut);
    // The living besides himself: 3 alive including him give 3 - 1 = 2; if he is dead, the 2
    // others give 2 - 0 = 2.
    const i32 others = BtlMember_CountAlive(fighter) - !isDead;
    // Someone fallen needs only another living member. One who still fights must be sent for a
    // different one and be allowed to switch.
    const bool canChange = hasFallen ? others > 0 : member != fighter->activeMember && BtlAct_CanSwitch(fighter, 0, 0);
    // After an earlier change, the one whom a story sends for somebody fallen may be himself. Then the next one comes.
    if (!canChange || (!BtlMember_SetSwitchTarget(fighter, member) && !hasFallen))
        return 0;
    // The dead take a flag of their own and skip force, so stun and switch gauge stay as they
    // were.
    if (isDead) {
        BtlChar_SetHeldFlag(fighter, kFlagChangeAfterKo);
        return 1;
    }
    // A fighter out of the ring but alive also comes here. The full gauge spares him the wait
    // before a switch.
    fighter->switchGauge = BtlChar::kFullSwitchGauge;
    return force(fighter, kFlagForcedSwitch);
}

static void fillForSkill(BtlChar *fighter, i32 slot)
{
    BtlGauge *gauge = BtlMember_GetGauge(fighter, fighter->activeMember);
    raise(&gauge->blast, BtlSkill_GetBlastCost(fighter, slot), gauge->maxBlast);
    if (BtlSkill_GetFlags(fighter, slot) & BtlSkillBlock::kNeedsLockOn)
        BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
}

static void fillForTechnique(BtlChar *fighter, i32 slot)
{
    BtlGauge *gauge = BtlMember_GetGauge(fighter, fighter->activeMember);
    raise(&gauge->ki, BtlSuper_GetKiCost(fighter, slot), gauge->maxKi);
    // The ultimate goes beyond the fill above: it gets the max power flag, a full max power gauge
    // and all of his ki, whatever it costs.
    if (slot == BtlSuperBlock::kUltimate) {
        BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
        gauge->maxPower = BtlGauge::kMaxPower;
        gauge->ki = gauge->maxKi;
    }
    BtlChar_SetHeldFlag(fighter, kFlagSuperUsed);
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
}

i32 BtlCtrl_UseTechnique(i32 actor, i32 slot)
{
    if (slot < 0 || slot > BtlSuperBlock::kUltimate)
        return 0;
    BtlChar *fighter = BtlChar_Get(actor);
    // Slots below kFirstSlot are skills paid from the blast gauge; from there up to and including
    // kUltimate they are techniques paid with ki.
    if (slot < BtlSuperBlock::kFirstSlot)
        fillForSkill(fighter, slot);
    else
        fillForTechnique(fighter, slot);
    BtlChar_SetHeldFlag(fighter, kFlagSlotUsed + slot);
    fighter->techCooldown = 0;
    return force(fighter, kFlagTechUsed);
}

i32 BtlCtrl_ForceDash(i32 actor, i32 kind)
{
    return force(BtlChar_Get(actor), kind == 1 ? kFlagForcedVanishDash : kFlagForcedDash);
}

i32 BtlCtrl_ForceReaction(i32 actor, i32 reaction)
{
    constexpr i32 kReactions = 4;

    // A number outside 0 to 3 stops before force, so nothing on the fighter changes.
    return reaction >= 0 && reaction < kReactions && force(BtlChar_Get(actor), kFlagForcedReaction + reaction);
}

i32 BtlCtrl_CanAct(i32 actor)
{
    const BtlChar *fighter = BtlChar_Get(actor);
    // These come before the action is looked at: even one who stands in neutral can't act while
    // stunned or while his target grabs or performs a technique.
    if (BtlChar_IsFrozen(fighter) || fighter->stunFrames > 0 || fighter->reactCode > kReactNoFlinch ||
        BtlChar_TestFlag(fighter, kFlagTargetInTechnique) || BtlChar_TestFlag(fighter, kFlagTargetGrabs))
        return 0;
    const i32 action = BtlAct_GetCurrent(fighter);
    if (action == kActionNeutral || action == kActionMove || action == kActionCloseMove || action == kActionSearch)
        return 1;
    // A dead fighter who lies or waits for a member counts as ready, so a script can go on to
    // BtlCtrl_ChangeMember.
    return BtlChar_IsDead(fighter) && (action == kActionLieDown || action == kActionAwaitsMember);
}

i32 BtlCtrl_IsInterruptible(i32 actor)
{
    struct Range {
        i32 first, last;
    };
    // Both ends belong to a range. 189, 192 to 235 and 259 lie in the gaps and can be interrupted.
    constexpr Range kFirm[] = {{183, 188}, {190, 191}, {236, 252}, {253, 258}, {260, 315}};

    const i32 action = BtlAct_GetCurrent(BtlChar_Get(actor));
    return std::ranges::none_of(kFirm,
                                [=](const Range &range) { return action >= range.first && action <= range.last; });
}

i32 BtlCtrl_IsActiveDead(i32 actor)
{
    return BtlChar_IsDead(BtlChar_Get(actor));
}

i32 BtlCtrl_IsTeamDead(i32 actor)
{
    const BtlChar *fighter = BtlChar_Get(actor);
    // Looks at the first memberCount entries only, reserves included; a single one with health
    // above 0 makes the answer 0.
    return std::none_of(fighter->members, fighter->members + fighter->memberCount,
                        [](const BtlMember &member) { return member.gauge.health > 0; });
}

i32 BtlCtrl_IsOutOfRing(i32 actor)
{
    return BtlChar_TestFlag(BtlChar_Get(actor), kFlagRingOut);
}

i32 BtlCtrl_GetActiveMember(i32 actor)
{
    return gBtlChars ? BtlChar_Get(actor)->activeMember : 0; // a script may ask before there are fighters
}

void BtlCtrl_AttachPartner(i32 actor, i32 resource, i32 objectId)
{
    BtlPartner_Attach(BtlChar_Get(actor), resource, objectId);
}
