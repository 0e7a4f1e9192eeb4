// KLX_TAG_RELAY_TEST: allies strike a reeling enemy on to one another, and end it with their beams.
#include "actions/action.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/relay.h"
#include "sys/pads/pad.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <algorithm>
#include <cstdio>

namespace {

// Plays a short relay between the leader, actor 0, and the helper, actor 2, with actor 1 as the
// one they strike. setUp places the three at tick 10, asks for the opening blow at tick 25 and
// from then on presses the button while the relay takes it. watch gathers what it sees in sTest,
// and at tick 660 finish turns that into checks. The test number picks a variation, and the case
// for rules ends at tick 25, before a blow is struck.
enum Case : i32 { kNoKi = 3, kPauses = 4, kNoHelper = 5, kRules = 6, kSecondPlayer = 7, kOtherBuild = 8 };

constexpr i32 kVictim = 1, kHelper = 2, kFailure = 3;

bool sRelayTestFailed;

// A failure sticks: the flag is only ever or-ed, so later checks that succeed can't clear it
// before Scene_End reads it.
void TagRelay_Check(const char *name, bool isRight)
{
    sRelayTestFailed |= !Scene_Report("tag relay", name, isRight);
}

struct {
    i32 links; // the most that were seen
    i32 strikes;
    bool fired[2]; // leader and helper
    // Refreshed at the end of watchBeams, so that during a call it still holds the ki of the call
    // before.
    i32 ki[2];     // before they did
    i32 timerBeforePause;
} sTest;

// Reading the timer also raises sTest.links, which finish relies on. Without a relay to show, the
// result is 0.
i32 timerOf(i32 actor)
{
    i32 partner = -1, links = 0, timer = 0;
    const i32 shown = TagRelay_Hud(actor, &partner, &links, &timer);
    sTest.links = std::max(sTest.links, links);
    return shown ? timer : 0;
}

void prepare(i32 test)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        Scene_Fill(actor, kSceneHealth);
    const Vec4 from = Scene_StartPlace(0), to = Scene_StartPlace(1);
    // Measures along z from the leader's start towards the enemy's. With the leader at 0 and the
    // enemy's start at 100 the victim stands at 35 and the helper at 85; with it at -100 they
    // stand at -35 and -85. The helper is thus 50 behind the victim, on the side to which he is
    // struck.
    const auto along = [&](Real distance) {
        Vec4 place = from;
        place.z = to.z > from.z ? from.z + distance : from.z - distance;
        return place;
    };
    Scene_Place(0, from);
    Scene_Place(kVictim, along(35.0_r));
    Scene_Place(kHelper, along(85.0_r));
    TagBattle_SetTarget(0, kVictim);
    TagBattle_SetTarget(kHelper, kVictim);
    TagBattle_SetTarget(kVictim, 0);
    if (test == kSecondPlayer)
        Scene_MakeHuman(kHelper, 1);
}

// What must not begin or change a relay.
[[noreturn]] void checkRules()
{
    constexpr i32 kReeling = kActionBlowAway;

    // The first three checks must leave no relay behind, as they share actor 0 and nothing is
    // reset between them.
    TagRelay_Hit(0, kVictim, kReactStagger, kActionNeutral);
    TagRelay_Check("ordinary_hit_does_not_start_chain", !TagRelay_Engaged(0));
    TagRelay_Hit(0, kHelper, kReactBlowAway, kReeling);
    TagRelay_Check("friendly_hit_does_not_start_chain", !TagRelay_Engaged(0));
    TagRelay_Check("guard_and_armor_not_converted",
                   TagRelay_Reaction(0, kVictim, kReactNone, kReeling) == kReactNone &&
                       TagRelay_Reaction(0, kVictim, kReactNoFlinch, kReeling) == kReactNoFlinch);
    // A hit that does count comes last, so that the reset has something to clear. hadRelay keeps
    // the check from passing when no relay had begun at all.
    TagRelay_Hit(0, kVictim, kReactBlowAway, kReeling);
    const bool hadRelay = TagRelay_Engaged(0);
    TagRelay_Reset();
    TagRelay_Check("restart_clears_all_cues", hadRelay && !TagRelay_Engaged(0) && TagRelay_TakeAction(0) < 0);
    Scene_End("tag relay", kRules, sRelayTestFailed, kFailure);
}

void strikeFirst(i32 test)
{
    for (const i32 actor : {0, kHelper})
        std::fprintf(stderr, "tag relay fixture: actor=%d beam=%d type=%d cost=%d\n", actor, TagRelay_FirstBeam(actor),
                     BtlSuper_GetType(BtlChar_Get(actor), 2), BtlSuper_GetKiCost(BtlChar_Get(actor), 2));
    if (test == kRules)
        checkRules();
    // This case records a failure and ends here, before the opening blow.
    if (test == kOtherBuild) {
        TagRelay_Check("requires_normal_test_build", false);
        Scene_End("tag relay", test, sRelayTestFailed, kFailure);
    }
    BtlAct_Request(BtlChar_Get(0), kActionFullSmashLate);
}

void setUp(i32 test, i32 tick)
{
    constexpr i32 kStrikes = 25;

    // The helper of kNoHelper becomes a human's one tick after the blow was asked for. Nothing
    // below presses a button for him in that case, so the chain must stay without links.
    if (tick == 10)
        prepare(test);
    else if (tick == kStrikes)
        strikeFirst(test);
    else if (tick == kStrikes + 1 && test == kNoHelper)
        Scene_MakeHuman(kHelper, 1);
    // Up to and including the tick of the opening blow no button is pressed.
    if (tick <= kStrikes)
        return;
    // Repeated each tick, as ki that was regained would otherwise pay for a beam. Whoever has less
    // than a bar keeps what he has.
    if (test == kNoKi)
        for (const i32 actor : {0, kHelper})
            Scene_Gauge(actor)->ki = std::min(Scene_Gauge(actor)->ki, BtlGauge::kKiBar);
    // Pressed only while the relay would accept it, so the test doesn't depend on fixed ticks for
    // the later blows.
    if (TagRelay_Eligible(0, kVictim))
        Scene_Press(0, 0, kPadCross);
    if (test == kSecondPlayer && TagRelay_Eligible(kHelper, kVictim))
        Scene_Press(1, 0, kPadCross);
}

// The timer is read before the pause begins and again 30 ticks later, before it ends. A timer of
// 12 at tick 60 must still be 12 at tick 90.
void checkPause(i32 tick)
{
    if (tick == 60) {
        sTest.timerBeforePause = timerOf(0);
        Scene_SetPaused(true);
    } else if (tick == 90) {
        TagRelay_Check("pause_freezes_window", timerOf(0) == sTest.timerBeforePause);
        Scene_SetPaused(false);
    }
}

void trace(i32 tick)
{
    std::fprintf(stderr, "tag relay trace: tick=%d actions=%X,%X,%X links=%d timer=%d hp=%d\n", tick,
                 static_cast<u32>(BtlChar_Get(0)->action), static_cast<u32>(BtlChar_Get(kVictim)->action),
                 static_cast<u32>(BtlChar_Get(kHelper)->action), sTest.links, timerOf(0), Scene_Gauge(kVictim)->health);
}

void finish(i32 test)
{
    constexpr i32 kFull = 3;

    // prepare filled the victim up to kSceneHealth, so anything below it was taken by the blows.
    TagRelay_Check("native_melee_dealt_damage", Scene_Gauge(kVictim)->health < kSceneHealth);
    if (test == kNoHelper) {
        TagRelay_Check("no_helper_no_links", sTest.links == 0);
    } else {
        TagRelay_Check("three_real_alternating_launches", sTest.links >= kFull);
        const bool haveFired = sTest.fired[0] && sTest.fired[1];
        // setUp held both at one bar at most, and here neither may have fired; in the other cases
        // with a helper both must have.
        if (test == kNoKi)
            TagRelay_Check("no_ki_no_finisher", !sTest.fired[0] && !sTest.fired[1]);
        else
            TagRelay_Check("both_first_beams_started", haveFired);
    }
    Scene_End("tag relay", test, sRelayTestFailed, kFailure);
}

// Their first techniques cost them what they always do.
void watchBeams()
{
    // Allowance for ki that comes back between two calls. At a cost of 40000, someone who had
    // 70000 may now have 31000 at most.
    constexpr i32 kRegained = 1000;
    constexpr const char *kChecks[] = {"leader_first_native_move_cost", "helper_first_native_move_cost"};

    for (i32 i = 0; i < 2; i++) {
        const BtlChar *fighter = BtlChar_Get(i ? kHelper : 0);
        const i32 ki = Scene_Gauge(fighter->actor)->ki;
        const bool fires = BtlAct_GetCurrentClass(fighter) == BtlSuperBlock::kFirstSlot;
        // Checked once per fighter, on the call that first sees his technique; fired then stays
        // set and keeps later calls out.
        if (fires && !sTest.fired[i])
            TagRelay_Check(kChecks[i], ki <= sTest.ki[i] - BtlSuper_GetKiCost(fighter, 2) + kRegained);
        sTest.fired[i] |= fires;
        sTest.ki[i] = ki;
    }
}

void watch(i32 test, i32 tick)
{
    constexpr i32 kTraceEvery = 30, kLast = 660;

    // Called for the links it records; the timer itself isn't needed here.
    timerOf(0);
    if (test == kPauses)
        checkPause(tick);
    // Runs on each call, not just when a beam is due, because the cost is judged against the ki of
    // the call before.
    watchBeams();
    if (tick % kTraceEvery == 0)
        trace(tick);
    if (tick >= kLast)
        finish(test);
}

} // namespace

const TagScene kRelayScene = {"KLX_TAG_RELAY_TEST", true, setUp, watch};
