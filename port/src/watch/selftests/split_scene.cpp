// KLX_TAG_SPLIT_SPECTATOR_TEST: two players share the screen, and one of them is beaten.
#include "actions/action.h"
#include "actions/decisions.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "core/start/exit.h"
#include "peer/tag_room.h"
#include "sys/pads/pad.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

namespace {

constexpr i32 kHealth = 40000, kFailure = 1;

// Once set it stays set, and finish() turns it into the exit code.
bool sSpectatorFailed;
// Views noted at one tick to be compared at a later one. The first is taken anew at ticks 46, 66
// and 76, the second only at tick 20.
i32 sFirstView, sSecondView;

void TagSpectator_Check(const char *name, bool isRight)
{
    sSpectatorFailed |= !Scene_Report("tag spectator", name, isRight);
}

// Where allies may help, the first player is brought back before the end.
bool isRevived()
{
    return Port_TagOption("tag_revive_team1", 0) == 1;
}

// An ally is beside him, and no enemy is near.
void bringHelp()
{
    // Actor 2 stands 15 units from the beaten player on x; all the enemies share one spot 300
    // units further on z. Other allies stay where they are.
    Vec4 place = Scene_Position(0);
    place.x = place.x + 15.0_r;
    Scene_Fill(2, kHealth); // which ends his technique
    Scene_Place(2, place);
    place.z = place.z + 300.0_r;
    for (i32 actor = 1; actor < TagBattle_Count(); actor++)
        if (!TagBattle_Allied(0, actor))
            Scene_Place(actor, place);
}

// Queues the technique of slot 2 and then requests whatever action the queue holds, so the action
// number needn't be known here.
void startTechnique(i32 actor)
{
    constexpr i32 kSlot = 2;

    BtlChar *fighter = BtlChar_Get(actor);
    BtlAct_QueueTechnique(fighter, kSlot);
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

// The pairs are reset first because both checks look at what the reset leaves: the first player
// viewing his own body, no orbit on either half, and pads 0 and 1 with actors 0 and 1.
[[noreturn]] void finish()
{
    Real yaw, pitch;
    TagBattle_ResetPairs();
    TagSpectator_Check("reset_clears_spectator_choices",
                       TagBattle_SplitViewActor(0) == 0 && !TagBattle_SplitOrbit(0, &yaw, &pitch));
    TagSpectator_Check("native_pad_and_orbit_reset",
                       BtlChar_Get(0)->pad == 0 && BtlChar_Get(1)->pad == 1 && !TagBattle_SplitOrbit(1, &yaw, &pitch));
    std::fprintf(stderr, "tag spectator result: %s\n", verdictOf(!sSpectatorFailed));
    Port_Exit(sSpectatorFailed ? kFailure : 0);
}

// With fewer, the team would be beaten.
bool hasOtherAllies()
{
    // Four itself is too few: the small roster of case 1 skips both the KO at tick 44 and its
    // check at tick 46.
    return TagBattle_Count() > 4;
}

// Case 1 expects four fighters, any other case ten. They stand in a row 40 units apart, so actor 3
// is 120 from the start. The first player is beaten after the loop, because Scene_Fill would
// refill his health and ask for the neutral action.
void prepare(i32 test)
{
    constexpr i32 kFew = 4, kMany = 10;

    TagSpectator_Check("local_two_player", Port_TagOfflineMode() == kPlayTwo && Battle_IsSplitScreen());
    TagSpectator_Check("requested_roster", TagBattle_Count() == (test == 1 ? kFew : kMany));
    const Vec4 start = Scene_StartPlace(0);
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        Scene_Fill(actor, kHealth);
        Vec4 place = start;
        place.x = place.x + Real(40 * actor);
        Scene_Place(actor, place);
    }
    Scene_Gauge(0)->health = 0;
    BtlAct_Request(BtlChar_Get(0), kActionLieDown);
}

// The timetable of inputs that watch() checks against. The pads are cleared before each call, so a
// press lasts one tick. The press at tick 50 falls between the pause set at 48 and its release at
// 52, and the KO at 44 hits whichever fighter the first player is viewing.
void setUp(i32 test, i32 tick)
{
    constexpr Real kTurn = 0.85_r;

    if (tick == 10)
        prepare(test);
    else if (tick == 28 || tick == 50 || tick == 60)
        Scene_Press(0, 0, kPadR1);
    else if (tick == 34)
        Scene_Press(1, 0, kPadR1);
    else if (tick == 44 && hasOtherAllies())
        Scene_Gauge(TagBattle_SplitViewActor(0))->health = 0;
    // If tick 66 still found him viewing an ally, one step back should bring him to his own body,
    // which the turn from tick 70 needs.
    if (tick == 68 && sFirstView != 0)
        Scene_Press(0, 0, kPadL1);
    // Scene_ClearPads leaves the sticks alone, so they are centred here each tick. The turn must
    // come after this, or it would be wiped out.
    for (PadState &pad : gPad)
        pad.right = {0.0_r, 0.0_r};
    if (tick >= 70 && tick <= 74)
        gPad[0].right.x = kTurn;
}

// Each step is looked at in the frame in which it was made.
void watch(i32, i32 tick)
{
    Real yaw, pitch;
    switch (tick) {
    case 20:
        TagSpectator_Check("own_body_on_ko", TagBattle_SplitSpectating(0) && TagBattle_SplitViewActor(0) == 0);
        // The second player is still alive; this view is the yardstick for ticks 34, 60 and 90.
        sSecondView = TagBattle_SplitViewActor(1);
        break;
    case 28:
        TagSpectator_Check("cycles_to_living_ally",
                           TagBattle_SplitViewActor(0) != 0 && TagBattle_Allied(0, TagBattle_SplitViewActor(0)));
        break;
    case 34:
        TagSpectator_Check("live_second_pad_keeps_view", TagBattle_SplitViewActor(1) == sSecondView);
        break;
    case 46:
        if (hasOtherAllies())
            TagSpectator_Check("fallen_viewed_ally_returns_to_own_body", TagBattle_SplitViewActor(0) == 0);
        // Noted after the fall, for comparison during the pause and after the next switch. The
        // others then get their health back, so that this switch has living allies to go to.
        sFirstView = TagBattle_SplitViewActor(0);
        for (i32 actor = 1; actor < TagBattle_Count(); actor++)
            Scene_Gauge(actor)->health = kHealth;
        break;
    case 48:
        Scene_SetPaused(true);
        break;
    case 50:
        TagSpectator_Check("pause_ignores_switch", TagBattle_SplitViewActor(0) == sFirstView);
        break;
    case 52:
        Scene_SetPaused(false);
        break;
    case 60:
        TagSpectator_Check("return_and_independent_second_pad",
                           TagBattle_SplitViewActor(0) != sFirstView && TagBattle_SplitViewActor(1) == sSecondView);
        break;
    case 66: // only his own body can be looked at from all sides
        sFirstView = TagBattle_SplitViewActor(0);
        break;
    case 74:
        TagSpectator_Check("first_pad_rotates_own_render_camera", TagBattle_SplitOrbit(0, &yaw, &pitch));
        TagSpectator_Check("second_camera_remains_independent", !TagBattle_SplitOrbit(1, &yaw, &pitch));
        break;
    // The views are noted just before the technique starts. Tick 90 also asks whether actor 2 is
    // still in a technique, since unchanged views would prove nothing without one.
    case 76:
        sFirstView = TagBattle_SplitViewActor(0);
        startTechnique(2);
        break;
    case 90:
        TagSpectator_Check("cinematic_preserves_split_views", BtlAct_IsTechniqueId(BtlChar_Get(2)->action) &&
                                                                  TagBattle_SplitViewActor(0) == sFirstView &&
                                                                  TagBattle_SplitViewActor(1) == sSecondView);
        break;
    // Without revival the run ends here, as finish() doesn't return. Otherwise the help is set up
    // once and the battle has until tick 300 to bring him back.
    case 105:
        if (!isRevived())
            finish();
        bringHelp();
        break;
    case 300:
        TagSpectator_Check("native_revival_restores_own_view", Scene_Gauge(0)->health > 0 &&
                                                                   !TagBattle_SplitSpectating(0) &&
                                                                   TagBattle_SplitViewActor(0) == 0);
        finish();
    default:
        break;
    }
}

} // namespace

const TagScene kSplitScene = {"KLX_TAG_SPLIT_SPECTATOR_TEST", true, setUp, watch};
