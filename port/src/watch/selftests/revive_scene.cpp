// KLX_TAG_REVIVE_TEST: allies bring a beaten fighter back.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/revive.h"
#include "battle/tag/state.h"
#include "peer/tag_room.h"
#include "sys/pads/pad.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <cstdio>
#include <iterator>

namespace {

// Lays a fighter down at tick 10 and watches how the revival goes on from there. A row of kCases
// says who lies there, where his ally and the enemies stand, what happens at tick 70 and what is
// checked at the end. prepare stores the fallen one in sTest.downed, on which record and nearly
// all the checks depend, so nothing may be checked before it ran. The steps at tick 70 often note
// the progress so far, and the check at the end compares the record with it.
constexpr i32 kHealth = 40000, kKi = 12345, kFailure = 1;
// The 60 ticks between the two leave time for progress to build up before something changes.
constexpr i32 kPrepare = 10, kChange = 70;
constexpr i32 kFallenEnemy = 3;

bool sReviveTestFailed;

// One failure is kept to the end, whatever the later checks say.
void TagRevive_Check(const char *name, bool isRight)
{
    sReviveTestFailed |= !Scene_Report("tag revive", name, isRight);
}

struct {
    i32 downed;
    // Taken at kChange by those steps whose check compares against it.
    i32 progress; // remembered
    i32 kiBefore;
} sTest;

// Swaps the two allies: 2 for 0 and 0 for 2. It fits no other actor; 1 would give 1 again.
i32 helperOf(i32 downed)
{
    return 2 - downed;
}

// Refers to the live record, so two calls can differ once the battle has gone on.
const TagReviveRecord &record()
{
    return sTagRevive[sTest.downed];
}

void moveAway(i32 actor, Real distance)
{
    Vec4 place = Scene_Position(actor);
    place.x = place.x + distance;
    Scene_Place(actor, place);
}

// The usual end: he is back on his feet, once, with what the room gives him.
void checkRevived()
{
    constexpr i32 kPercent = 25;

    const BtlGauge &gauge = *Scene_Gauge(sTest.downed);
    TagRevive_Check("revives_once", record().revives == 1);
    // A quarter of the 40000 he had been filled up to: exactly 10000.
    TagRevive_Check("restores_correct_health", gauge.health == kHealth * kPercent / 100);
    std::fprintf(stderr, "tag revive ki: before=%d after=%d\n", sTest.kiBefore, gauge.ki);
    // He started with 12345, and must not have been filled up.
    TagRevive_Check("no_ki_refill_on_revival", gauge.ki < gauge.maxKi);
    TagRevive_Check("native_getup_finished", BtlChar_IsFree(BtlChar_Get(sTest.downed)));
}

// Asks for some progress as well, since comparing with zero later would prove nothing.
void remember()
{
    sTest.progress = record().progress;
    TagRevive_Check("partial_progress", sTest.progress > 0);
}

// Progress is noted before the helper moves, while he is still at it.
void leave()
{
    remember();
    moveAway(helperOf(sTest.downed), 300.0_r);
}

void checkLeft()
{
    // Up to 8 more than the noted progress is accepted, for help that still counted around the
    // move. After 200, a value of 208 passes and 209 fails, and so does 0.
    TagRevive_Check("leaving_keeps_progress",
                    record().progress > 0 && record().progress <= sTest.progress + 8 && !record().helpers);
}

void pause()
{
    remember();
    Scene_SetPaused(true);
}

// Exact this time: nothing may be added while the battle is paused.
void checkPause()
{
    TagRevive_Check("pause_preserves_progress", record().progress == sTest.progress);
    Scene_SetPaused(false);
}

// Does its own checking at tick 70, both before and after the reset, so its row has no check for
// the end.
void restart()
{
    TagRevive_Check("restart_had_progress", record().progress > 0);
    TagRevive_Reset();
    TagRevive_Check("restart_clears_revival", !record().progress && !record().settled);
}

void checkFalling()
{
    TagRevive_Check("cannot_revive_falling_actor", !record().progress && !record().revives);
}

// One of each team lies there. The second team's is lost.
void checkDisabled()
{
    const TagReviveRecord &enemy = sTagRevive[kFallenEnemy];
    TagRevive_Check("disabled_team_stays_down", !enemy.progress && !Scene_Gauge(kFallenEnemy)->health);
    TagRevive_Check("team2_disabled_independently", record().revives == 1);
}

// Two who help are faster by a quarter than one.
void checkPace()
{
    constexpr i32 kAlone = 4;

    // remember ran one tick earlier, so the difference is the progress of a single tick. One
    // helper gives 4 and two give 5: 5 * 4 == 4 * 5.
    TagRevive_Check("cooperation_speed_1_25", (record().progress - sTest.progress) * 4 == kAlone * 5);
}

// The computer has come to help when an enemy does, too.
void interrupt()
{
    TagRevive_Check("CPU_had_started_rescue", TagRevive_Busy(helperOf(sTest.downed)) && record().progress > 0);
    sTest.progress = record().progress;
    TagJoint_PlaceInBeam(1, 0.1_r, 0.0_r);
}

// The helper must have let go but still know whom he was helping. Unlike in checkLeft progress may
// not fall: after 200, only 200 to 208 will do.
void checkInterrupted()
{
    const i32 helper = helperOf(sTest.downed);
    TagRevive_Check("CPU_retains_interrupted_rescue",
                    !TagRevive_Busy(helper) && sTagRevive[helper].rescueTarget == sTest.downed);
    TagRevive_Check("unsafe_rescue_keeps_progress",
                    record().progress >= sTest.progress && record().progress <= sTest.progress + 8);
}

void checkIdleHelper()
{
    TagRevive_Check("charge_rule_rejects_idle", !record().progress);
}

// The check follows one tick later and wants the very same progress, so even a single tick of help
// after the blow would fail it.
void hurtHelper()
{
    sTest.progress = record().progress;
    BtlMember_Damage(BtlChar_Get(helperOf(sTest.downed)), 100, kDamageUnscaled | kDamageAnyTime);
}

void checkHurtHelper()
{
    TagRevive_Check("damage_interrupts_helper", sTest.progress > 0 && record().progress == sTest.progress);
}

void checkUnsafe()
{
    TagRevive_Check("CPU_rejects_unsafe_rescue", !record().progress && !TagRevive_Busy(helperOf(sTest.downed)));
}

// Where helpers must charge, one who has all his ki holds the button for nothing, and still helps.
void checkCharge()
{
    // By tick 600 the revival may be under way or already over, and either proves that he was
    // helped.
    TagRevive_Check("full_ki_holding_charge_advances_revival", record().progress > 0 || record().revives > 0);
}

// Here the player's own fighter, actor 0, had been down; the view must be his again.
void checkView()
{
    checkRevived();
    TagRevive_Check("revive_restores_local_view", TagBattle_ViewActor() == 0 && !TagBattle_Spectating());
}

// What a technique that has caught somebody still takes.
i32 takeRest(i32 attacker, i32 victim)
{
    BtlChar *fighter = BtlChar_Get(attacker);
    const i32 before = Scene_Gauge(victim)->health;
    // The victim is named by the attacker's target, which therefore has to be set before the
    // update.
    TagBattle_SetTarget(attacker, victim);
    // Emptied first, so that nothing of an earlier technique is mixed with the 200 queued here.
    fighter->queuedDamage = {};
    fighter->queuedDamage.total = fighter->queuedDamage.remaining = 200;
    fighter->queuedDamage.flags = kDamageUnscaled | kDamageExact | kDamageNotHalved | kDamageNoComboScale;
    // Held for just this one update and cleared again, so that later ones don't take it for a
    // technique still going on.
    BtlChar_SetHeldFlag(fighter, kFlagTakeRestOfDamage);
    BtlMembers_UpdateQueuedDamage();
    BtlChar_ClearFlag(fighter, kFlagTakeRestOfDamage);
    return before - Scene_Gauge(victim)->health;
}

void checkBoss()
{
    // Packs two percentages beside the boss bit: 150 for what he deals in the low nine bits, and
    // 50 for what he takes above them. Of 200, he deals 300 and takes 100.
    constexpr u32 kStrongBoss = TagCombat::kBoss | 150 | 50 << 9;

    TagBattle_SetCombat(1, kStrongBoss);
    TagRevive_Check("boss_resists_catch_and_scales_damage", TagBattle_CombatDamage(1, 0, 200) == 300 &&
                                                                TagBattle_CombatDamage(0, 1, 200) == 100 &&
                                                                !TagBattle_ReservePair(0, 1));
    // The same numbers again by way of queued damage, which must not get past the two percentages.
    TagRevive_Check("cinematic_damage_uses_outgoing_modifier", takeRest(1, 0) == 300);
    TagRevive_Check("cinematic_damage_uses_resistance", takeRest(0, 1) == 100);
    TagBattle_SetTarget(0, 3);
    // After the counter, neither cycling nor a direct choice of 3 may turn actor 0 away from 1.
    TagBattle_CounterTarget(0, 1);
    TagBattle_CycleTarget(0);
    TagRevive_Check("counter_preserves_actual_attacker", TagBattle_Target(0) == 1 && !TagBattle_SetTarget(0, 3));
    // Releases that hold before the focus is tested.
    TagBattle_ClearCounterTarget(0);
    TagBattle_ChangeFocus(0, 1);
    TagRevive_Check("ally_focus_keeps_enemy_for_combat", TagBattle_Target(0) == 1);
    TagBattle_FocusEnemy(0);
    TagBattle_ChangeFocus(0, 0);
    TagRevive_Check("unlock_keeps_enemy_for_combat", TagBattle_Target(0) == 1);
    TagBattle_FocusEnemy(0);
}

// One row of the plan. Both functions may be null, and then the test merely runs on to its end.
struct ReviveCase {
    i32 test;
    // Must be 0 or 2, as helperOf knows no others.
    i32 downed;
    bool isNear;      // the helper stands beside him
    void (*change)(); // at kChange; null for nothing
    void (*check)();
    i32 end;
    bool enemiesAreAway = false;
};

constexpr i32 kTwoHelp = 5, kOneOfEach = 8, kInterrupted = 9, kBesideEnemy = 10, kFalls = 12, kCharges = 14;

// The first row also serves unknown test numbers. Rows that end at kChange + 1 measure a single
// tick, so a later end would break their exact comparisons.
constexpr ReviveCase kCases[] = {
    {1, 2, true, nullptr, checkRevived, 600},
    {2, 2, true, leave, checkLeft, 140},
    {3, 2, true, pause, checkPause, 100},
    {4, 2, true, restart, nullptr, 95},
    {kTwoHelp, 2, true, remember, checkPace, kChange + 1, true},
    {6, 2, true, hurtHelper, checkHurtHelper, kChange + 1},
    {7, 0, false, nullptr, checkView, 900, true},
    {kOneOfEach, 2, true, nullptr, checkDisabled, 280, true},
    {kInterrupted, 0, false, interrupt, checkInterrupted, 145, true},
    {kBesideEnemy, 0, false, nullptr, checkUnsafe, 145},
    {11, 2, true, nullptr, checkIdleHelper, 140},
    {kFalls, 2, true, nullptr, checkFalling, 90},
    {13, 2, false, checkBoss, nullptr, 100},
    {kCharges, 0, false, nullptr, checkCharge, 600, true},
};

// An unknown number, such as 99, plays the first row instead of failing.
const ReviveCase &getCase(i32 test)
{
    for (const ReviveCase &entry : kCases)
        if (entry.test == test)
            return entry;
    return kCases[0];
}

void prepare(i32 test)
{
    const ReviveCase &plan = getCase(test);
    // Set before anything else, because setUp, trace and the checks look the fallen fighter up
    // here.
    sTest.downed = plan.downed;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        Scene_Fill(actor, kHealth);
        Scene_Gauge(actor)->ki = test == kCharges ? Scene_Gauge(actor)->maxKi : kKi;
        Vec4 place = Scene_StartPlace(actor);
        // The helper is moved 15 or 60 along x. Others whose index in their team is above 0 go 24
        // the opposite way, except the fallen one, who stays at his start.
        if (actor == helperOf(plan.downed))
            place.x = place.x + (plan.isNear ? 15.0_r : 60.0_r);
        else if (actor != plan.downed && TagBattle_TeamIndex(actor) > 0)
            place.x = place.x - 24.0_r;
        // Pushes enemies further off on the side where they already are. With actor 0 starting at
        // z = 0, one at 40 goes to 290 and one at -40 to -290.
        if (plan.enemiesAreAway && !TagBattle_Allied(0, actor))
            place.z = place.z + (place.z > Scene_StartPlace(0).z ? 250.0_r : -250.0_r);
        Scene_Place(actor, place);
    }
    if (test == kInterrupted) {
        TagJoint_PlaceInBeam(2, -0.25_r, 0.0_r);
    } else if (test == kBesideEnemy) {
        TagJoint_PlaceInBeam(3, 0.7_r, 80.0_r);
        TagJoint_PlaceInBeam(1, 0.0_r, 10.0_r); // last: the other's place depends on it
    }
    BtlChar *fighter = BtlChar_Get(plan.downed);
    sTest.kiBefore = Scene_Gauge(plan.downed)->ki;
    // Only now, as the loop above has filled everybody's health. The requested action is dropped
    // too, or it could replace lying down.
    Scene_Gauge(plan.downed)->health = 0;
    fighter->requestedAction = kNoAction;
    fighter->action = kActionLieDown;
    if (test == kOneOfEach) {
        Scene_Gauge(kFallenEnemy)->health = 0;
        BtlChar_Get(kFallenEnemy)->action = kActionLieDown;
    }
}

void setUp(i32 test, i32 tick)
{
    if (tick == kPrepare)
        prepare(test);
    // Put back on every tick from the first, since the fall would otherwise end and he would lie
    // there to be helped. On tick 10 it overrides the action that prepare has just set.
    if (test == kFalls && tick >= kPrepare)
        BtlChar_Get(sTest.downed)->action = kActionFall;
}

void trace(i32 tick)
{
    std::fprintf(stderr, "tag revive trace: tick=%d action=%X progress=%d helpers=%d settled=%d hp=%d\n", tick,
                 static_cast<u32>(BtlChar_Get(sTest.downed)->action), record().progress, record().helpers,
                 record().settled, Scene_Gauge(sTest.downed)->health);
}

void watch(i32 test, i32 tick)
{
    constexpr i32 kTraceEvery = 60;

    const ReviveCase &plan = getCase(test);
    if (tick % kTraceEvery == 0)
        trace(tick);
    // Happens on that one tick only, and before the end is looked at.
    if (tick == kChange && plan.change)
        plan.change();
    if (tick < plan.end)
        return;
    if (plan.check)
        plan.check();
    Scene_End("tag revive", test, sReviveTestFailed, kFailure);
}

} // namespace

const TagScene kReviveScene = {"KLX_TAG_REVIVE_TEST", true, setUp, watch};
