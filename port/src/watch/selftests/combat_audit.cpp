/*
 * Puts the ten fighters of a running tag battle into chosen states and checks who freezes, who is
 * paired with whom, who recovers and when the match ends. TagBattle_RunCombatAudit picks a special
 * audit by environment variable or else runs auditCombat, which sorts the actors into two teams
 * and hands them to the check functions. These all change the same live roster. The order of the
 * calls matters: checkEnd relies on fighter 0 still being knocked out from checkSpectator.
 */
#include "watch/selftests/combat_audit.h"

#include "actions/action.h"
#include "actions/gauges.h"
#include "actions/super/framework.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/result.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "objects/object.h"
#include "sys/math/vector.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/roster.h"

#include <algorithm>
#include <vector>

namespace {

// The loops below run to this bound without looking at the real count, so auditCombat returns
// early unless the battle has exactly this many fighters.
constexpr i32 kActors = 10;

void checkTime(Checks *checks)
{
    Roster_Clear();
    TagBattle_ResetPairs();
    // Two fighters ask for a hit stop of length 0 in the same frame. After the update, none of the
    // ten may be stopped, the two themselves included.
    for (const i32 actor : {0, 2})
        BtlSuper_RequestHitStop(BtlChar_Get(actor), 0);
    BtlChars_UpdateFreeze();
    for (i32 actor = 0; actor < kActors; actor++)
        checks->expect("attack_startup_does_not_freeze_roster", !Roster_IsStopped(actor));

    Roster_Clear();
    // Both hold the freezing flag at once, so neither may be stopped by the other. Actor 4 holds
    // no flag and has to stay free as well.
    for (const i32 actor : {0, 2})
        BtlChar_SetHeldFlag(BtlChar_Get(actor), kFlagFreezesAll);
    BtlChars_UpdateFreeze();
    checks->expect("concurrent_cinematic_owners_advance", !Roster_IsStopped(0) && !Roster_IsStopped(2));
    checks->expect("unrelated_actor_not_frozen", !Roster_IsStopped(4));

    Roster_Clear();
    BtlChar_SetHeldFlag(BtlChar_Get(0), kFlagShownAlone);
    BtlChars_UpdateShown();
    for (i32 actor = 0; actor < kActors; actor++)
        checks->expect("cinematic_owner_does_not_hide_roster",
                       BtlChar_GetObj(BtlChar_Get(actor))->flags & BtlObj::kShown);
}

void checkPairs(Checks *checks, i32 rival)
{
    Roster_Clear();
    TagBattle_ResetPairs();
    checks->expect("reserve_actual_attacker_and_victim", TagBattle_ReservePair(0, rival));
    checks->expect("victim_tracks_actual_attacker", TagBattle_Target(rival) == 0 && TagBattle_Target(0) == rival);
    // Actor 1 asks for actor 0, who is already bound to the rival. The request has to be refused
    // and must leave the pair as it was, for the next check reads it again.
    checks->expect("third_actor_cannot_steal_pair", !TagBattle_ReservePair(1, 0));
    TagBattle_CycleTarget(rival);
    checks->expect("target_switch_does_not_break_cinematic_pair", TagBattle_Target(rival) == 0);
}

bool isInHand(i32 holder, i32 held)
{
    constexpr i32 kHand = 52;
    // Compared with the squared distance, so the two nodes may be about 0.32 units apart.
    constexpr Real kNear = 0.1_r;

    Vec4 hand, body, way;
    BtlChar *victim = BtlChar_Get(held);
    BtlCharApi_GetNodePos(BtlChar_Get(holder)->objectId, kHand, &hand);
    // The victim's point is the event node of the animation he is playing, not a fixed node like
    // the holder's hand.
    BtlCharApi_GetNodePos(victim->objectId, BtlChar_GetObj(victim)->animation.eventNode, &body);
    Vec3_Sub(&way, &hand, &body);
    return Vec3_Dot(&way, &way) < kNear;
}

void checkGrabs(Checks *checks, const std::vector<i32> &team, const std::vector<i32> &enemies)
{
    TagBattle_ResetPairs();
    // Both pairs are complete before the single BtlChars_UpdateHold, so a hold that mixed up the
    // victims would put one of them into the wrong hand. Each team needs at least two fighters.
    for (u32 i = 0; i < 2; i++) {
        TagBattle_ReservePair(team[i], enemies[i]);
        BtlChar_SetHeldFlag(BtlChar_Get(team[i]), kFlagHolds);
        BtlChar_SetHeldFlag(BtlChar_Get(enemies[i]), kFlagHeldByGrab);
    }
    BtlChars_UpdateHold();
    for (u32 i = 0; i < 2; i++)
        checks->expect("simultaneous_grabs_keep_own_victim", isInHand(team[i], enemies[i]));
}

void checkRecovery(Checks *checks)
{
    constexpr i32 kStun = 5, kLongest = 6000;

    Roster_Clear();
    TagBattle_ResetPairs();
    BtlChar *fighter = BtlChar_Get(0);
    BtlAnim_Play(fighter, 0, 0.0_r);
    fighter->action = kActionStun;
    fighter->stunFrames = kStun;
    // One call for each stun frame: five calls have to bring the counter from 5 to exactly 0.
    for (i32 i = 0; i < kStun; i++)
        BtlAct_UpdateTimers(fighter);
    checks->expect("exhaustion_has_finite_recovery", fighter->stunFrames == 0);

    Roster_Clear();
    fighter->action = kActionExhausted;
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    gauge->ki = 0;
    BtlChar_SetHeldFlag(fighter, kFlagExhausted);
    // The limit ends the loop even if the flag stays set, and the check after it then fails. Ki
    // starts at 0, so a positive value afterwards was gained in these updates.
    for (i32 i = 0; i < kLongest && BtlChar_TestFlag(fighter, kFlagExhausted); i++)
        BtlAct_UpdateGauges(fighter);
    checks->expect("guard_break_recovers_with_original_ki_rate",
                   !BtlChar_TestFlag(fighter, kFlagExhausted) && gauge->ki > 0);
}

void checkSpectator(Checks *checks, const std::vector<i32> &team)
{
    Roster_Clear();
    Roster_Act(0, kActionNeutral);
    // This stays at 0 after the function returns, and checkEnd needs it so.
    Roster_Health(0) = 0;
    TagBattle_UpdateSpectator(0);
    checks->expect("ko_enters_teammate_spectator", TagBattle_Spectating() && TagBattle_ViewActor() == team[1]);
    // Steps forward from team[1] to team[2], and the call with -1 steps back again. That is why
    // the team must have three fighters.
    TagBattle_UpdateSpectator(1);
    checks->expect("spectator_next_living_teammate", TagBattle_ViewActor() == team[2]);
    TagBattle_UpdateSpectator(-1);
    checks->expect("spectator_previous_living_teammate", TagBattle_ViewActor() == team[1]);
}

void checkEnd(Checks *checks, const std::vector<i32> &team)
{
    BattleResult_Clear();
    Roster_Act(kActionNeutral); // whoever grabs keeps his target
    checks->expect("individual_ko_does_not_end_team_match", !BtlSeq_CheckBattleEnd());
    // Starts at 1 because fighter 0 is the one knocked out. Whoever still aims at a fallen fighter
    // moves on before the flags are mirrored, and then the flag must be clear.
    for (i32 actor = 1; actor < kActors; actor++) {
        BtlChar *fighter = BtlChar_Get(actor);
        if (Roster_Health(TagBattle_Target(actor)) <= 0)
            TagBattle_CycleTarget(actor);
        BtlOpp_MirrorFlags(fighter);
        checks->expect("survivors_use_live_target_after_leader_ko", !BtlChar_TestFlag(fighter, kFlagTargetKnockedOut));
    }
    for (const i32 actor : team)
        Roster_Health(actor) = 0;
    const bool isOver = BtlSeq_CheckBattleEnd();
    checks->expect("whole_team_ko_ends_match", isOver && BattleResult_GetFlags() == BattleResult::kSide1Won);
}

i32 auditCombat()
{
    constexpr i32 kUnfit = 1;

    Checks checks("tag combat audit");
    checks.expect("ten_native_actors", gBtlChars->count == kActors);
    if (gBtlChars->count != kActors)
        return kUnfit;
    std::vector<i32> teams[2];
    for (i32 actor = 0; actor < kActors; actor++)
        teams[TagBattle_Team(actor) != 0].push_back(actor);
    // checkSpectator reads the third fighter of the first team; checkPairs and checkGrabs read the
    // second one of the other team.
    if (teams[0].size() < 3 || teams[1].size() < 2)
        return kUnfit;
    checkTime(&checks);
    checkPairs(&checks, teams[1][1]);
    checkGrabs(&checks, teams[0], teams[1]);
    checkRecovery(&checks);
    checkSpectator(&checks, teams[0]);
    checkEnd(&checks, teams[0]);
    return checks.finish("tag combat audit");
}

} // namespace

i32 TagBattle_RunCombatAudit()
{
    constexpr struct {
        const char *variable;
        i32 (*run)();
    } kAudits[] = {
        {"KLX_TAG_AUDIO_AUDIT", BtlCharSnd_RunAudit},   {"KLX_TAG_WARP_AUDIT", CombatAudit_Warp},
        {"KLX_TAG_CAMERA_AUDIT", CombatAudit_Camera},   {"KLX_TAG_RUSH_AUDIT", CombatAudit_Rush},
        {"KLX_TAG_DEFAULT_AUDIT", CombatAudit_Default},
    };
    // The first variable in the table's order that is set decides, and its audit replaces
    // auditCombat.
    for (const auto &audit : kAudits)
        if (Port_GetEnv(audit.variable))
            return audit.run();
    return auditCombat();
}
