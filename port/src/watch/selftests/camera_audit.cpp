/*
 * Drives fighters through staged actions and checks whom they are paired with, whose camera they
 * see, who is stopped and who takes damage. CombatAudit_Camera runs the parts in a fixed order on
 * one shared battle, and a failed expectation is counted without ending the run. Some parts call
 * begin() for a clean start, while others build on the actions, pairs and targets that the part
 * before has left. Fighters 0 to 3 have to exist, with 1 and 3 serving as targets of 0.
 */
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/tag.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/combat_audit.h"
#include "watch/selftests/roster.h"

#include <vector>

namespace {

void begin()
{
    Roster_Clear();
    Roster_Act(kActionNeutral);
    TagBattle_ResetPairs();
}

void updatePairs(i32 frames)
{
    while (frames-- > 0)
        TagBattle_UpdatePairs();
}

bool isPaired(i32 a, i32 b)
{
    return TagBattle_Pair(a) == b && TagBattle_Pair(b) == a;
}

// Tries to lock on and tells whether that was admitted, not whether the lock was on before. An
// admitted lock stays set afterwards.
bool isLockedOn(BtlChar *fighter)
{
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    return BtlChar_TestFlag(fighter, kFlagLockedOn);
}

void checkFocus(Checks *checks)
{
    constexpr i32 kFrames = 120;

    BtlChar *fighter = BtlChar_Get(0);
    TagBattle_ChangeFocus(0, 0);
    // Goes through four ways to set the flag, the regular update, the held flag, the plain flag
    // and the toggle, and wants it clear at the end of each of the 120 rounds.
    for (i32 i = 0; i < kFrames; i++) {
        BtlChar_UpdateLockOn(fighter);
        BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
        BtlChar_SetFlag(fighter, kFlagLockedOn);
        BtlChar_ToggleHeldFlag(fighter, kFlagLockedOn);
        checks->expect("free_focus_rejects_every_lock_on_writer", !BtlChar_TestFlag(fighter, kFlagLockedOn));
    }
    TagBattle_ChangeFocus(0, 1);
    checks->expect("ally_focus_does_not_reacquire_enemy", !isLockedOn(fighter));
    TagBattle_FocusEnemy(0);
    checks->expect("enemy_focus_restores_normal_lock_on", isLockedOn(fighter));
}

void checkGrab(Checks *checks)
{
    constexpr i32 kLong = 18, kGrace = 7;

    Roster_Act(0, kActionGrabDash);
    const i32 target = TagBattle_Target(0);
    // Both ways to change the target are tried during the approach: cycling must leave it as it
    // was, and choosing fighter 3 must be refused.
    TagBattle_CycleTarget(0);
    checks->expect("grab_approach_keeps_original_target", TagBattle_Target(0) == target && !TagBattle_SetTarget(0, 3));
    TagBattle_ReservePair(0, 1);
    // 18 updates are well beyond the 7 after which the pair has to be gone further down, so a pair
    // that survives them is held by the action and not by the grace period.
    updatePairs(kLong);
    checks->expect("grab_approach_retains_pair_until_contact", isPaired(0, 1));
    Roster_Act(0, kActionThrow);
    Roster_Act(1, kActionDraggedDown);
    updatePairs(kLong);
    checks->expect("grab_contact_retains_actual_victim", isPaired(0, 1));
    // Fighter 1 is still being dragged down here. The pair must go although the victim's action
    // goes on, since nobody holds him any more.
    Roster_Act(0, kActionNeutral);
    updatePairs(kGrace);
    checks->expect("orphaned_victim_does_not_keep_pair_locked", TagBattle_Pair(0) < 0 && TagBattle_Pair(1) < 0);
}

void checkTransformations(Checks *checks)
{
    begin();
    // Takes every value from the first action to the last, so an action added between the two in
    // the enumeration is tested as well.
    for (i32 action = kActionTransform; action <= kActionKoSwitchFlyIn; action++) {
        Roster_Act(0, action);
        BtlChar_SetHeldFlag(BtlChar_Get(0), kFlagFreezesAll);
        BtlChars_UpdateFreeze();
        checks->expect("transformation_keeps_every_other_fighter_active", TagBattle_Preparing(0));
        for (i32 actor = 1; actor < gBtlChars->count; actor++)
            checks->expect("transformation_does_not_freeze_opponents", !Roster_IsStopped(actor));
    }
}

// The technique of fighter 0 makes him the default owner of cuts, yet everybody, he included,
// keeps his own camera and nobody is stopped.
void checkPreparation(Checks *checks)
{
    begin();
    Roster_StartTechnique(0, kActionUltimateStart);
    checks->expect("shared_preparation_owner", TagBattle_DefaultCutOwner() == 0);
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        checks->expect("preparation_camera_remains_private", TagBattle_CameraActor(actor) == actor);
        checks->expect("preparation_keeps_outsiders_active", !Roster_IsStopped(actor));
    }
}

// Leaves fighters 0 and 1 paired at the end, which checkRelease needs.
void checkImpact(Checks *checks)
{
    begin();
    TagBattle_ReservePair(0, 1);
    Roster_Act(0, kActionRushSequence + 1);
    Roster_Act(1, kActionRushSequenceVictim + 1);
    BtlChars_UpdateFreeze();
    checks->expect("impact_has_no_global_owner", TagBattle_DefaultCutOwner() < 0);
    checks->expect("attacker_and_victim_share_attacker_camera",
                   TagBattle_CameraActor(0) == 0 && TagBattle_CameraActor(1) == 0);
    checks->expect("victim_cannot_replace_attacker_camera", !TagBattle_CutVisible(1, 0) && !TagBattle_CutVisible(1, 1));
    for (i32 actor = 2; actor < gBtlChars->count; actor++) {
        checks->expect("outsider_keeps_own_camera", TagBattle_CameraActor(actor) == actor);
        checks->expect("outsider_keeps_control", !Roster_IsStopped(actor));
    }

    // A second technique starts while the first pair is still in its sequence. Fighters 0 and 1
    // must keep sharing the camera of 0, and fighter 3, who has no part in either, must keep his
    // own.
    Roster_StartTechnique(2, kActionUltimateStart);
    checks->expect("second_preparation_preserves_existing_pair", TagBattle_CameraActor(0) == 0 &&
                                                                     TagBattle_CameraActor(1) == 0 &&
                                                                     !Roster_IsStopped(0) && !Roster_IsStopped(1));
    checks->expect("second_preparation_keeps_free_fighters_independent",
                   TagBattle_CameraActor(3) == 3 && !Roster_IsStopped(3));
}

// Has to follow checkImpact directly. A call of begin() would reset the pairs itself and leave
// nothing to release; here the pair must run out by itself within 7 updates. That fighter 1
// remains the damage target is what checkDamage relies on next.
void checkRelease(Checks *checks)
{
    constexpr i32 kGrace = 7;

    Roster_Clear();
    Roster_Act(kActionNeutral);
    updatePairs(kGrace);
    BtlChars_UpdateFreeze();
    checks->expect("released_pair_and_camera", TagBattle_Pair(0) < 0 && TagBattle_CameraActor(1) == 1);
    checks->expect("damage_destination_survives_pair_release", TagBattle_DamageTarget(0) == 1);
}

// What a technique will still take goes to whom it hit, whoever is the target now.
void checkDamage(Checks *checks)
{
    constexpr i32 kDamage = 500;

    // Fighter 3 becomes the target while the kept damage target is still 1, so the two differ and
    // the loss of health shows which of them was used.
    TagBattle_SetTarget(0, 3);
    // Health of all actors before the damage, indexed by actor.
    std::vector<i32> health;
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        health.push_back(Roster_Health(actor));
    BtlChar *fighter = BtlChar_Get(0);
    fighter->queuedDamage = {};
    fighter->queuedDamage.total = fighter->queuedDamage.remaining = kDamage;
    fighter->queuedDamage.flags = kDamageNotHalved;
    BtlChar_SetHeldFlag(fighter, kFlagTakeRestOfDamage);
    BtlMembers_UpdateQueuedDamage();
    checks->expect("retarget_cannot_redirect_pending_damage", Roster_Health(1) < health[1]);
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        if (actor != 1)
            checks->expect("pending_damage_never_hits_other_actors",
                           Roster_Health(actor) == health[static_cast<u32>(actor)]);
    checks->expect("damage_lock_cleared_after_flush", TagBattle_DamageTarget(0) < 0);
}

void checkProjectile(Checks *checks)
{
    // No pair is reserved for the beam. Fighter 3 must be unpaired with his own camera during the
    // action, and still have that camera one update after fighter 2 is neutral again.
    Roster_Act(2, kActionBeam + 2);
    checks->expect("projectile_impact_keeps_victim_view",
                   TagBattle_CameraActor(3) == 3 && TagBattle_CameraActor(0) == 0 && TagBattle_Pair(3) < 0);
    Roster_Act(2, kActionNeutral);
    updatePairs(1);
    checks->expect("projectile_camera_released", TagBattle_CameraActor(3) == 3);
}

} // namespace

i32 CombatAudit_Camera()
{
    Checks checks("tag combat audit");
    begin();
    checkFocus(&checks);
    checkGrab(&checks);
    checkTransformations(&checks);
    checkPreparation(&checks);
    checkImpact(&checks);
    checkRelease(&checks);
    checkDamage(&checks);
    checkProjectile(&checks);
    return checks.finish("tag camera audit");
}
