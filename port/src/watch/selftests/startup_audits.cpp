// What a technique that begins does to those whom it doesn't concern: nothing.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/combat_audit.h"
#include "watch/selftests/roster.h"

// Starts one rush by actor 0 on a cleared roster and asks who gets to see its camera. Actor 1 is
// the victim when isPaired is set; everyone from actor 2 on is a bystander who must neither see it
// nor stop.
static void auditRush(Checks *checks, i32 action, bool isPaired)
{
    Roster_Clear();
    TagBattle_ResetPairs();
    Roster_Act(0, action);
    // The pair and the victim's action are in place before the technique starts, so the start
    // already finds the two in contact.
    if (isPaired) {
        TagBattle_ReservePair(0, 1);
        Roster_Act(1, kActionRushSequenceVictim + 1);
    }
    Roster_StartTechnique(0, action);
    checks->expect("rush_never_requests_global_owner", TagBattle_DefaultCutOwner() < 0);
    checks->expect("attacker_sees_own_camera", TagBattle_CutVisible(0, 0));
    // The negations make both sides plain truth values, so this holds when actor 1 sees the cut
    // exactly if he is paired. Unpaired, both sides are true only while he doesn't see it.
    checks->expect("victim_camera_only_after_contact", !TagBattle_CutVisible(0, 1) == !isPaired);
    for (i32 actor = 2; actor < gBtlChars->count; actor++) {
        checks->expect("bystander_camera_is_private", !TagBattle_CutVisible(0, actor));
        checks->expect("bystander_keeps_simulating", !Roster_IsStopped(actor));
    }
    if (isPaired)
        checks->expect("victim_cannot_replace_attacker_camera", !TagBattle_CutVisible(1, 0));
}

// The dash is tried without a victim, the sequence and the finish with one. Last comes an
// ultimate's start that leads into a rush.
i32 CombatAudit_Rush()
{
    Checks checks("tag combat audit");
    auditRush(&checks, kActionRushSuperDash + 1, false);
    auditRush(&checks, kActionRushSequence + 1, true);
    auditRush(&checks, kActionRushSuperFinish + 1, true);

    Roster_Clear();
    TagBattle_ResetPairs();
    // The rush waiting in slot 0 is what sets this apart from the same start action in
    // CombatAudit_Default, so it has to be queued before the technique starts.
    BtlAct_SetQueue(BtlChar_Get(0), 0, kActionRushSuperDash + 2);
    Roster_StartTechnique(0, kActionUltimateStart);
    checks.expect("ultimate_rush_prelude_is_private",
                  !TagBattle_Preparing(0) && TagBattle_DefaultCutOwner() < 0 && !TagBattle_CutVisible(0, 1));
    for (i32 actor = 1; actor < gBtlChars->count; actor++)
        checks.expect("ultimate_rush_prelude_keeps_others_active", !Roster_IsStopped(actor));
    return checks.finish("tag rush audit");
}

// The steps share one roster and build on each other up to the next Roster_Clear: one startup, a
// second on top of it, the release, then a throw and the clashes.
i32 CombatAudit_Default()
{
    Checks checks("tag combat audit");
    Roster_Clear();
    Roster_Act(0);
    Roster_StartTechnique(0, kActionUltimateStart);
    checks.expect("startup_owner_advances", !Roster_IsStopped(0));
    for (i32 actor = 1; actor < gBtlChars->count; actor++) {
        checks.expect("startup_does_not_freeze_outsiders", !Roster_IsStopped(actor));
        checks.expect("startup_does_not_stop_outsider_effects",
                      !BtlScene_IsEffectStopped(BtlChar_Get(actor)->objectId, 0));
    }
    // Actor 0's startup is still on when actor 2 begins his. The flag that asks for a freeze is
    // set by hand and only takes effect through BtlChars_UpdateFreeze, after which neither may
    // have stopped the other.
    Roster_Act(2, kActionUltimateStart);
    BtlChar_SetHeldFlag(BtlChar_Get(2), kFlagFreezesAll);
    BtlChars_UpdateFreeze();
    checks.expect("simultaneous_startups_both_advance", !Roster_IsStopped(0) && !Roster_IsStopped(2));

    // No frames pass here: one update after the roster is cleared must be enough to let everybody
    // go.
    Roster_Clear();
    Roster_Act(0);
    BtlChars_UpdateFreeze();
    checks.expect("cinematic_stop_releases_without_a_timer", TagBattle_DefaultCutOwner() < 0);
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        checks.expect("all_actors_can_resume", !Roster_IsStopped(actor));

    // A throw raises the same freeze flag, yet it may neither take the cut for all nor stop actor
    // 2, who has no part in it.
    Roster_Act(0, kActionThrow);
    BtlChar_SetHeldFlag(BtlChar_Get(0), kFlagFreezesAll);
    BtlChars_UpdateFreeze();
    checks.expect("throw_does_not_stop_an_unrelated_actor", TagBattle_DefaultCutOwner() < 0 && !Roster_IsStopped(2));
    for (const i32 action : {kActionStruggle, kActionClashBlows, kActionClashExchange}) {
        Roster_Act(0, action);
        checks.expect("clash_keeps_external_effect_framing", !BtlCharApi_IsCamShown(BtlChar_Get(0)->objectId));
    }
    return checks.finish("tag combat audit");
}

// Compares exactly and leaves w out.
static bool isZero(const Vec4 &v)
{
    return v.x == 0.0_r && v.y == 0.0_r && v.z == 0.0_r;
}

// The target has a speed but is held by freezeFrames, so predictions of his movement must come out
// as zero until he is released.
i32 CombatAudit_Warp()
{
    constexpr Real kSpeed = 80.0_r, kNear = 900.0_r, kBehind = 10.0_r;

    Checks checks("tag combat audit");
    BtlChar *fighter = BtlChar_Get(0), *target = BtlChar_Get(TagBattle_Target(0));
    target->pose.velocity = target->pose.frameMovement = {kSpeed, 0.0_r, kSpeed, 0.0_r};
    target->freezeFrames = 2;
    Vec4 movement, own, its;
    BtlOpp_GetLastMove(fighter, &movement);
    checks.expect("held_target_has_no_predicted_delta", isZero(movement));
    BtlOpp_GetVelocity(fighter, &movement);
    checks.expect("held_target_has_no_predicted_velocity", isZero(movement));

    // The limit is a squared distance on the ground: 900 means within 30 units. A warp to 10
    // behind him gives about 100, whereas adding the speed of 80 on both axes would put the
    // fighter over 100 units away.
    BtlMove_WarpBehindOpponent(fighter, kBehind);
    own = fighter->pose.position;
    BtlCharApi_GetBasePos(target->objectId, &its);
    const Real x = own.x - its.x, z = own.z - its.z;
    checks.expect("back_kick_warp_stays_next_to_held_victim", x * x + z * z < kNear);

    // The speed was never changed, so once the hold is lifted the prediction must give the full 80
    // on x and z again.
    target->freezeFrames = 0;
    BtlOpp_GetLastMove(fighter, &movement);
    checks.expect("moving_target_keeps_original_prediction", movement.x == kSpeed && movement.z == kSpeed);
    return checks.finish("tag warp audit");
}
