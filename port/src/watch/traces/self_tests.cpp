/*
 * Runs tests inside a live fight, each switched on by an environment variable and held back until
 * the fight has lasted long enough. SelfTests_Run is meant to be called over and over: scenes
 * advance a step per call, while a check runs once when due and ends the process with its verdict.
 * If several are wanted, the order in SelfTests_Run settles which one gets to end it first.
 */
#include "watch/traces/self_tests.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/member.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "net/session.h"
#include "peer/tag_lobby.h"
#include "watch/selftests/camera_checks.h"
#include "watch/traces/battle.h"
#include "watch/traces/scenes.h"

#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace {

constexpr i32 kPass = 0;
constexpr i32 kFail = 3;

struct Check {
    const char *variable;
    bool renderTest; // only together with KLX_RENDER_TEST
    bool offline;    // not in an online session
    // The fight has to be past this tick: 149 means tick 150 at the earliest, and -1 means as soon
    // as the fight goes on.
    i32 ticks;       // of the fight, after which it runs
    // Returns 0 when all is well; any other number becomes the exit code kFail.
    i32 (*failures)();
};

bool isDue(const Check &check)
{
    // The two lookups differ in whether KLX_RENDER_TEST is needed as well.
    const bool wanted = check.renderTest ? Port_GetTestEnv(check.variable) : Port_GetEnv(check.variable);
    return wanted && Watch_IsFighting(check.ticks) && (!check.offline || !Port_NetSession());
}

void run(const Check &check)
{
    if (isDue(check))
        Port_Exit(check.failures() ? kFail : kPass);
}

constexpr Check kRules = {"KLX_TEST_RULES", false, true, 149, Klx_RunRulesRegression};
constexpr Check kClashes[] = {
    {"KLX_TAG_CLASH_REGRESSION", false, false, 149, TagClash_RunRegression},
    {"KLX_CLASH_ANSWER_TEST", true, false, 59, ClashAnswers_RunRegression},
};
constexpr Check kAudits[] = {
    {"KLX_TAG_STICK_AUDIT", true, false, 59, TagBattle_RunTargetAudit},
    {"KLX_TAG_COMBAT_AUDIT", false, false, 59, TagBattle_RunCombatAudit},
    {"KLX_ONLINE_CAMERA_REGRESSION", true, false, -1, OnlineCamera_RunRegression},
};

BtlGauge *gaugeOf(i32 actor)
{
    return BtlMember_GetActiveGauge(BtlChar_FindBySide(actor));
}

// KLX_HUD_TEST: gauges that show each state of the HUD's bars.
void setHudGauges()
{
    constexpr i32 kSweep[] = {50000, 48000, 45000, 42000, 40000, 35000, 30000, 20000, 10000, 5000};
    if (!Port_GetEnv("KLX_HUD_TEST") || !Watch_IsFighting() || Port_NetSession())
        return;
    const char *health = Port_GetTestEnv("KLX_TEST_HEALTH");
    BtlGauge *first = gaugeOf(0), *second = gaugeOf(1);
    // Written again on every call, so damage or spent ki does not change the picture for long.
    first->health = 42000;
    first->ki = first->blast = 0;
    second->health = health ? std::atoi(health) : 5000;
    second->ki = 60000;
    second->blast = 400000;
    // Each value holds for 90 ticks: tick 200 gives index 2, so 45000, and tick 900 starts over at
    // 50000.
    if (Port_GetTestEnv("KLX_HEALTH_SWEEP"))
        first->health = second->health = kSweep[Watch_BattleTicks() / 90 % std::size(kSweep)];
}

void stepClashScene()
{
    const char *scene = Port_GetTestEnv("KLX_TAG_CLASH_SCENE_TEST");
    if (!scene || !Watch_IsFighting(179) || Port_NetSession())
        return;
    const i32 code = TagClash_SceneStep(std::atoi(scene));
    // A negative code means that the scene is still playing; from 0 up it is the exit code.
    if (code >= 0)
        Port_Exit(code);
}

// A mission counts as playable when both sides have come into the fight and it goes on.
void checkMission()
{
    static bool started;
    const char *mission = Port_GetTestEnv("KLX_MISSION_TEST");
    if (!mission || !Watch_IsFighting())
        return;
    // The health check happens once, on the first call that finds the fight going on; the second
    // verdict waits for tick 60.
    if (!std::exchange(started, true)) {
        const i32 first = BtlCharApi_GetHp(0), second = BtlCharApi_GetHp(1);
        const bool alive = first > 0 && second > 0;
        std::printf("mission-start index=%s hp=%d,%d %s\n", mission, first, second, alive ? "PASS" : "FAIL");
        if (!alive)
            Port_Exit(kFail);
    }
    if (Watch_IsFighting(59)) {
        std::printf("mission-play index=%s tick=%d PASS\n", mission, Watch_BattleTicks());
        Port_Exit(kPass);
    }
}

void finishFight()
{
    if (!Port_GetTestEnv("KLX_TAG_TEST_FINISH") || !Watch_IsFighting(179))
        return;
    // Takes the odd actors only: with six fighters 1, 3 and 5 drop to zero and 0, 2 and 4 stay as
    // they are.
    for (i32 actor = 1; actor < TagBattle_Count(); actor += 2)
        gaugeOf(actor)->health = 0;
}

void loseStoryBattle()
{
    constexpr u32 kKnockOut = 961;
    static bool done;
    // The flag comes last in the condition, so it is not used up before the fight has reached tick
    // 180.
    if (!Port_GetTestEnv("KLX_STORY_LOSS_TEST") || !Watch_IsFighting(179) || std::exchange(done, true))
        return;
    // Goes through the damage routine instead of clearing the gauge as finishFight does. The
    // process runs on, so what follows the loss can be watched.
    BtlMember_Damage(BtlChar_FindBySide(0), 1'000'000, kKnockOut);
    std::puts("story-loss damage injected with KO events");
}

void checkStoryBattle()
{
    const char *script = Port_GetEnv("KLX_STORY_BATTLE_TEST");
    // The continue test needs the battle to go on, so it keeps this check from ending the process.
    if (!script || Port_GetEnv("KLX_STORY_CONTINUE_TEST") || !Watch_IsFighting(59))
        return;
    std::printf("story-play script=%s state=3 tick=%d PASS\n", script, Watch_BattleTicks());
    Port_Exit(kPass);
}

} // namespace

void SelfTests_Camera()
{
    run({"KLX_TEST_CAMERA_GEOMETRY", true, false, 149, ChrCam_TagRegression});
}

void SelfTests_CaptureBattle()
{
    constexpr i32 kFrame = 120, kPicture = 93;
    static bool isTaken;
    if (Port_GetTestEnv("KLX_TAG_OFFLINE_BATTLE_CAPTURE") && Watch_IsFighting(kFrame - 1) &&
        !std::exchange(isTaken, true))
        Port_TagUiCapture(kPicture);
}

void SelfTests_Capture(u32 vblank)
{
    constexpr i32 kPictures = 60;
    constexpr u32 kInterval = 12;
    static i32 taken;
    // At most 60 pictures, one on every twelfth vertical blank, starting after tick 139: in an
    // unbroken fight the first and the last are 59 * 12 = 708 blanks apart.
    if (!Port_GetTestEnv("KLX_TEST_CAPTURE_ATTACK") || !Watch_IsFighting(139) || vblank % kInterval != 0 ||
        taken == kPictures)
        return;
    taken++;
    Port_TagCapture();
}

void SelfTests_Run(u32 vblank)
{
    TransformScene_Step(vblank);
    setHudGauges();
    WallScene_Step();
    run(kRules);
    stepClashScene();
    for (const Check &check : kClashes)
        run(check);
    checkMission();
    for (const Check &check : kAudits)
        run(check);
    finishFight();
    loseStoryBattle();
    checkStoryBattle();
    TechniqueScene_Step(vblank);
}

void SelfTests_LogActions(u32 vblank)
{
    static i32 previous[2] = {-1, -1};
    if (!Port_GetTestEnv("KLX_TAUNT_AUDIT") || !Watch_IsFighting())
        return;
    for (i32 actor = 0; actor < 2; actor++) {
        const BtlChar *fighter = BtlChar_FindBySide(actor);
        const i32 action = BtlAct_GetCurrent(fighter);
        // The new action is stored on every call but printed only when it differs. The start value
        // -1 lets the first action show up too.
        if (std::exchange(previous[actor], action) != action)
            std::fprintf(stderr, "KLX action audit: vb=%u actor=%d action=%X animation=%X\n", vblank, actor, action,
                         BtlAnim_GetId(fighter));
    }
}
