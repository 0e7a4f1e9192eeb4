// KLX_TAG_ASSIST_TEST: joint attacks of two allies, and who is hit by a beam that flies past others.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "core/math/library.h"
#include "core/start/exit.h"
#include "sys/pads/pad.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <algorithm>
#include <cstdio>

namespace {

// The numbers choose the case and their order matters: from 14 on, exactly four fighters are
// needed. A case without a name, such as 13, goes the common way through finish, where both allies
// must have attacked.
enum Case : i32 {
    kLeaves = 6,
    kPauses = 7,
    kRestarts = 11,
    kTenActors = 12,
    kFirstOfFour = 14,
    kPlayerAmongEnemies = 15,
    kBeamThroughAlly = 16,
    kBeamPastEnemy = 17,
    kTwoPlayers = 18,
    kWave = 19,
};

constexpr i32 kFailure = 3, kUnfit = 2;
// Ticks of the scene: everybody is placed at 10, the leader asks or shoots at 30, and a second
// player answers at 40.
constexpr i32 kReady = 10, kAsks = 30, kAnswers = 40;

bool sJointTestFailed;

void TagJoint_Check(const char *name, bool isRight)
{
    // A failure sticks, so the remaining checks still run and report before finish hands the
    // result to Scene_End.
    sJointTestFailed |= !Scene_Report("tag joint", name, isRight);
}

// What one tick leaves for later ones. Index 0 is the leader, actor 0, and index 1 his partner; ki
// and costs are taken at tick 30, before anybody pays.
struct {
    i32 partner, target;
    i32 ki[2], costs[2]; // of leader and partner
    bool started[2];     // their techniques
    bool asked;          // in the last tick
    bool launched;
    i32 waitBeforePause;
    bool playerRecruited;
} sTest;

bool isBeamCase(i32 test)
{
    return test == kBeamThroughAlly || test == kBeamPastEnemy || test == kWave;
}

bool asksForAttack(i32 test)
{
    // Case 14 presses nothing either, yet finish expects a joint attack from it.
    return (test < kFirstOfFour && test != kTenActors) || test == kTwoPlayers;
}

i32 findPartner()
{
    // Starts at 1 because actor 0 is the leader himself; the ally with the lowest number is taken.
    for (i32 actor = 1; actor < TagBattle_Count(); actor++)
        if (TagBattle_Allied(0, actor))
            return actor;
    return -1;
}

void placeInBeam(i32 test)
{
    if (test == kWave) {
        TagJoint_PlaceInBeam(2, 0.04_r, 10.0_r);
        TagJoint_PlaceInBeam(3, 0.08_r, -14.0_r);
        TagJoint_PlaceInBeam(1, 0.16_r, 0.0_r); // last: the others' places depend on it
        return;
    }
    TagJoint_PlaceInBeam(2, 0.25_r, 0.0_r);
    // In case 17 the last value moves actor 3 so far aside that checkBeam expects him unharmed;
    // with 0 it expects a hit.
    TagJoint_PlaceInBeam(3, 0.55_r, test == kBeamPastEnemy ? 240.0_r : 0.0_r);
}

// Those of one team stand beside each other; with ten fighters, each pair has a place of its own.
void place(i32 test, i32 actor)
{
    // With ten fighters actor 5 is in pair 2 and moves by 140 in x and 60 in z, as does actor 4.
    // With fewer, actors 2 and up move by 24 in x only.
    Vec4 position = Scene_StartPlace(actor);
    if (test == kTenActors) {
        position.x = position.x + Real(70 * (actor / 2));
        position.z = position.z + Real(30 * (actor / 2));
    } else if (actor >= 2) {
        position.x = position.x + 24.0_r;
    }
    Scene_Place(actor, position);
}

void hurtSome()
{
    // Must follow the filling in prepare. Health below a lowered maximum shows whether anything
    // refills it, and actor 4 must still be down when checkTen looks.
    BtlGauge *own = Scene_Gauge(0);
    own->maxHealth = 40000;
    own->health = 35000;
    Scene_Gauge(4)->health = 0;
}

void prepare(i32 test)
{
    constexpr i32 kWeak = 50000, kWeakCase = 13;

    // These cases name actors 0 to 3 directly, so another number of fighters ends the run with 2
    // before anything is placed.
    if (test >= kFirstOfFour && TagBattle_Count() != 4) {
        std::fputs("tag joint fixture: cases 14..19 require exactly four actor slots\n", stderr);
        Port_Exit(kUnfit);
    }
    sTest.partner = findPartner();
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        Scene_Fill(actor, test == kWeakCase ? kWeak : kSceneHealth);
        place(test, actor);
    }
    // Comes after the loop, which would otherwise move the fighters out of the beam again.
    if (isBeamCase(test))
        placeInBeam(test);
    if (test == kTenActors) {
        TagJoint_Check("ten_independent_actors", TagBattle_Count() == 10);
        // The check above only records a failure; the count is tested again because hurtSome
        // reaches for actor 4.
        if (TagBattle_Count() == 10)
            hurtSome();
    }
    if (test == kPlayerAmongEnemies)
        Scene_MakeHuman(3, 1);
    if (test == kTwoPlayers) {
        TagJoint_Check("cooperative_human_teams", !BattleSide_IsCpu(0) && !BattleSide_IsCpu(sTest.partner));
        TagJoint_Check("two_native_controllers", BtlChar_Get(0)->pad == 0 && BtlChar_Get(sTest.partner)->pad == 1);
    }
}

void describe(i32 test)
{
    i32 slots[2], moves[2];
    for (i32 i = 0; i < 2; i++) {
        const i32 actor = i ? sTest.partner : 0;
        const BtlChar *fighter = BtlChar_Get(actor);
        slots[i] = TagAssist_Technique(actor);
        // Without a technique the slot is negative: the move is printed as -1 and the cost is 0,
        // so hasPaid then expects no payment.
        moves[i] = slots[i] < 0 ? -1 : BtlSuper_GetId(fighter, slots[i]);
        sTest.costs[i] = slots[i] < 0 ? 0 : BtlSuper_GetKiCost(fighter, slots[i]);
        sTest.ki[i] = Scene_Gauge(actor)->ki;
    }
    std::fprintf(stderr, "tag joint fixture: case=%d partner=%d slots=%d,%d moves=%d,%d ki=%d,%d costs=%d,%d\n", test,
                 sTest.partner, slots[0], slots[1], moves[0], moves[1], sTest.ki[0], sTest.ki[1], sTest.costs[0],
                 sTest.costs[1]);
}

void shoot(i32 test)
{
    const i32 slot = test == kWave ? 3 : 2;
    // The leader fires by himself here, without the assist. Actor 1 is made the target first, and
    // checkBeam later expects him to be hit and still selected.
    TagBattle_SetTarget(0, 1);
    TagJoint_Check(test == kWave ? "native_wave_queued" : "native_beam_queued",
                   BtlAct_QueueTechnique(BtlChar_Get(0), slot));
    BtlAct_Request(BtlChar_Get(0), BtlAct_GetQueued(BtlChar_Get(0)));
}

void begin(i32 test)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        BtlChar_SetHeldFlag(BtlChar_Get(actor), kFlagLockedOn);
    sTest.target = TagBattle_Target(0);
    // Has to come before shoot, so that the recorded ki is what the leader had before his
    // technique.
    describe(test);
    if (isBeamCase(test))
        shoot(test);
}

void setUp(i32 test, i32 tick)
{
    constexpr i32 kLastHeld = 36;

    if (tick == kReady)
        prepare(test);
    else if (tick == kAsks)
        begin(test);
    // L2 and R3 are held from tick 30 to 36, but R3 counts as newly pressed only at 30, so this is
    // one request and not seven.
    if (asksForAttack(test) && tick >= kAsks && tick <= kLastHeld)
        Scene_Press(0, kPadL2 | kPadR3, tick == kAsks ? kPadR3 + 0u : 0);
    if (test == kTwoPlayers && tick == kAnswers)
        Scene_Press(1, 0, kPadR3);
    // Five ticks before the request the partner is moved 900 away in x, so no joint attack may
    // come of it and R3 must stay an ordinary button.
    if (test == kLeaves && tick == 25) {
        Vec4 away = Scene_Position(sTest.partner);
        away.x = away.x + 900.0_r;
        away.z = away.z - 100.0_r;
        Scene_Place(sTest.partner, away);
    }
    // Four ticks after the request an invitation is under way, so the reset has something to
    // clear.
    if (test == kRestarts && tick == 34) {
        TagAssist_Reset();
        TagJoint_Check("restart_clears_joint_state", !TagAssist_Busy(0) && !TagAssist_Busy(sTest.partner));
    }
}

void checkPause(i32 tick)
{
    // The pause lasts from tick 35 to 136, and the scene's ticks go on meanwhile. The wait must be
    // the same afterwards; it must also be above zero, or an invitation that had already run out
    // would pass.
    if (tick == 35) {
        sTest.waitBeforePause = sTagAssist[0].wait;
        Scene_SetPaused(true);
    } else if (tick == 136) {
        TagJoint_Check("pause_keeps_invitation_time",
                       sTest.waitBeforePause > 0 && sTagAssist[0].wait == sTest.waitBeforePause);
        Scene_SetPaused(false);
    }
}

// The computer's partner has gone to where the leader's beam doesn't meet him.
void checkFormation()
{
    constexpr Real kBesideBeam = 15.0_r, kNear = 120.0_r;

    const Vec4 leader = Scene_Position(0), target = Scene_Position(1), helper = Scene_Position(sTest.partner);
    const Real x = target.x - leader.x, z = target.z - leader.z, length = Port_sqrtf(x * x + z * z);
    const Real besideX = helper.x - leader.x, besideZ = helper.z - leader.z;
    // Projects the helper onto the line from leader to target: ahead is the distance along it,
    // aside the distance across it. With the leader at (0, 0), the target at (100, 0) and the
    // helper at (-30, 20), ahead is -30 and aside -20. He is behind, more than 15 off the line,
    // and 1300 is below 120 squared, so all three checks pass.
    const Real ahead = (x * besideX + z * besideZ) / length, aside = (z * besideX - x * besideZ) / length;
    TagJoint_Check("helper_behind_leader", ahead < 0.0_r);
    TagJoint_Check("helper_outside_beam", Port_fabsf(aside) > kBesideBeam);
    TagJoint_Check("helper_near_leader", ahead * ahead + aside * aside < kNear * kNear);
}

void watchAttack(i32 test)
{
    // The formation is checked when the launch window opens right after a tick with a running
    // wait. The old value of asked is therefore used before it is renewed below. With two players
    // the partner is no computer's, so his place isn't judged.
    const bool launches = sTagAssist[0].launchWindow > 0;
    if (launches && sTest.asked && test != kTwoPlayers)
        checkFormation();
    sTest.asked = sTagAssist[0].wait > 0;
    sTest.launched |= launches;
    sTest.playerRecruited |= test == kPlayerAmongEnemies && TagAssist_Busy(3);
    // Collected over all ticks, since a technique is over again by the time checkAttack asks for
    // it.
    for (i32 i = 0; i < 2; i++)
        sTest.started[i] |= BtlAct_IsTechniqueId(BtlChar_Get(i ? sTest.partner : 0)->action);
}

// Ki is read only at the end, so up to 1000 regained since is allowed. From 20000 with a cost of
// 6000, at most 15000 may be left.
bool hasPaid(i32 which)
{
    constexpr i32 kRegained = 1000;

    const i32 ki = Scene_Gauge(which ? sTest.partner : 0)->ki;
    return ki <= sTest.ki[which] - sTest.costs[which] + kRegained;
}

void checkAttack()
{
    TagJoint_Check("both_native_actions_started", sTest.started[0] && sTest.started[1]);
    TagJoint_Check("leader_native_ki_cost", hasPaid(0));
    TagJoint_Check("ally_native_ki_cost", hasPaid(1));
    TagJoint_Check("native_attack_dealt_damage", Scene_Gauge(sTest.target)->health < kSceneHealth);
    TagJoint_Check("actors_alive_after_attack", Scene_Gauge(0)->health > 0 && Scene_Gauge(sTest.partner)->health > 0);
    TagJoint_Check("returned_from_techniques", !BtlAct_IsTechniqueId(BtlChar_Get(0)->action) &&
                                                   !BtlAct_IsTechniqueId(BtlChar_Get(sTest.partner)->action));
}

void checkNoAttack()
{
    // The launch is remembered from every watched tick, while the cooldown is read only now, at
    // the end.
    TagJoint_Check("no_launch_or_cooldown", !sTest.launched && !sTagAssist[0].cooldown);
    TagJoint_Check("no_ki_deducted", Scene_Gauge(0)->ki >= sTest.ki[0]);
}

void checkBeam(i32 test)
{
    // Printed before the checks, so a failed one can be read beside the health of all four.
    for (i32 actor = 0; actor < 4; actor++)
        std::fprintf(stderr, "tag beam health: actor=%d hp=%d\n", actor, Scene_Gauge(actor)->health);
    const auto isHurt = [](i32 actor) { return Scene_Gauge(actor)->health < kSceneHealth; };
    TagJoint_Check("locked_enemy_hit", isHurt(1));
    if (test == kBeamPastEnemy)
        TagJoint_Check("enemy_outside_beam_unharmed", !isHurt(3));
    else
        TagJoint_Check("unlocked_enemy_hit", isHurt(3));
    TagJoint_Check("ally_in_beam_unharmed", !isHurt(2));
    TagJoint_Check("owner_unharmed", !isHurt(0));
    TagJoint_Check("beam_keeps_selected_target", TagBattle_Target(0) == 1);
}

void checkTen()
{
    TagJoint_Check("own_partial_health_preserved",
                   Scene_Gauge(0)->health == 35000 && Scene_Gauge(0)->maxHealth == 40000);
    // Switches to the last of the ten, to show that a target far down the list is kept.
    TagBattle_SetTarget(0, 9);
    TagJoint_Check("target_switch_persists", TagBattle_Target(0) == 9);
    TagJoint_Check("ko_ally_remains_ko", Scene_Gauge(4)->health == 0);
}

void finish(i32 test)
{
    if (isBeamCase(test)) {
        checkBeam(test);
    } else if (test == kTenActors) {
        checkTen();
    } else if (test == kPlayerAmongEnemies) {
        TagJoint_Check("CPU_does_not_recruit_human", !sTest.playerRecruited);
        TagJoint_Check("human_keeps_control", !BattleSide_IsCpu(3) && BtlChar_Get(3)->pad == 1);
    } else if (test == kLeaves || test == kRestarts) {
        checkNoAttack();
    } else {
        checkAttack();
    }
    Scene_End("tag joint", test, sJointTestFailed, kFailure);
}

i32 lastTick(i32 test)
{
    // Where no attack is expected, 135 ticks are enough. The pause case must stay among the long
    // ones, because its pause ends only at tick 136.
    if (test == kTenActors || test == kLeaves || test == kRestarts)
        return 135;
    return test == kPlayerAmongEnemies || isBeamCase(test) ? 330 : 840;
}

void watch(i32 test, i32 tick)
{
    // setUp presses the buttons in this same tick, so the request must have been handled between
    // setUp and watch.
    if (tick == kAsks && asksForAttack(test) && test != kLeaves)
        TagJoint_Check("request_admission", sTagAssist[0].wait > 0 && sTagAssist[0].partner == sTest.partner);
    // The button that asks belongs to the tag layer until it is let go; one that can't ask is the fighter's.
    const bool seesButton = gPad[0].held & kPadR3;
    // One tick after the press R3 is still held. The fighter may see it only in case 6, where the
    // partner is too far away to be asked.
    if (tick == kAsks + 1 && asksForAttack(test))
        TagJoint_Check(test == kLeaves ? "ordinary_R3_preserved" : "owned_R3_still_consumed",
                       seesButton == (test == kLeaves));
    if (test == kPauses)
        checkPause(tick);
    if (tick > kAsks)
        watchAttack(test);
    if (tick >= lastTick(test))
        finish(test);
}

} // namespace

const TagScene kJointScene = {"KLX_TAG_ASSIST_TEST", true, setUp, watch, kPlayerAmongEnemies};
