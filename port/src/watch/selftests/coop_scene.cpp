// KLX_TAG_COOP_TEST: players of two machines have seats 0 and 2, in one team, and play the same script. Every machine
// checks what comes of it. The host's settings file must have kHostRules; the guests' must not.
#include "watch/selftests/coop_scene.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/pads.h"
#include "battle/tag/revive.h"
#include "core/start/exit.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <cstdio>
#include <cstring>

namespace {

// kFusionOfGuest plays the script of kFusion through kindOf, but there the ally must win control
// of the fused fighter.
enum Case : i32 { kJointAttack = 1, kFusion, kRevival, kFusionOfGuest, kCameras };

constexpr i32 kAlly = 2, kEnemy = 1;
// Frames of TagOnline_GetFrame. The fighters are placed at 500, and the earliest press of the
// script comes at 600.
constexpr u32 kPrepare = 500, kActs = 600;

// Each value differs from 0, the fallback that checkRules passes to Port_TagOption, so an option
// that did not arrive cannot look right.
constexpr struct {
    const char *key;
    i32 value;
} kHostRules[] = {{"tag_fusion_seconds", 60}, {"tag_revive_team1", 1}, {"tag_revive_seconds", 5}};
// Of the first fighter of team 1: tag_hp11_max=60000 and tag_combat11=287894, a boss who deals 150 percent and
// takes 50.
constexpr i32 kHostHealth = 60000;

bool sCoopAuditFailed;

// The flags are set by watch in the frame where something happens and stay set, since the states
// behind them have passed by the time checkEnd reads them.
struct {
    bool launched, fused, hasHelped;
    i32 target; // before the camera was unlocked
} sTest;

void TagCoop_Check(const char *name, bool isRight)
{
    sCoopAuditFailed |= !isRight;
    std::fprintf(stderr, "tag online coop check: %s=%s seat=%d\n", name, verdictOf(isRight), Port_TagSeat());
}

// What a seat's player presses, from one frame to another. Slow lines can lose some frames of it, so it takes longer
// than it must, and what has to be a new press is one again and again.
struct Press {
    // A press covers the frames from `from` up to but not including `until`. Commands and target
    // are bits that are merged with those of other rows.
    i32 test, seat;
    u32 from, until;
    u8 commands, target = 0;
    u32 buttons = 0;
    bool isRepeated = false;
};

constexpr u8 kR3 = TagInputRecord::kR3, kL2 = TagInputRecord::kL2, kL3 = TagInputRecord::kL3,
             kSelect = TagInputRecord::kSelect;
// L3 has the lowest bit of the target byte and the direction begins one bit above it: 4 << 1 is 8.
// selectionMethod uses 0x10 and 0x20, so all of them can be merged without touching each other.
constexpr u8 kPressesL3 = 1, kToTheRight = 4 << 1;
constexpr u32 kHelp = button(kButtonBlast) | button(kButtonStrike) | button(kButtonCircle);

// Rows of one seat may overlap: in the joint attack seat 0 holds L2 while R3 is pressed again and
// again. The ally's R3 from frame 610 answers the invitation that inviteAlly makes at 600. The
// windows of kCameras end a few frames before the frames that checkCameras reads, so a change here
// needs one there.
constexpr Press kPresses[] = {
    {kJointAttack, 0, 600, 690, kL2},
    {kJointAttack, 0, 600, 690, kR3, 0, 0, true},
    {kJointAttack, kAlly, 610, 700, kR3, 0, 0, true},
    {kFusion, kAlly, 610, 690, kR3, 0, 0, true},
    {kFusion, 0, 1000, 1040, 0, 0, kHelp, true},
    {kFusion, kAlly, 1000, 1040, 0, 0, kHelp, true},
    {kFusion, 0, 1050, 1200, kL3},
    {kFusion, 0, 1050, 1200, kR3, 0, 0, true},
    {kFusion, kAlly, 1050, 1200, kL3},
    {kFusion, kAlly, 1050, 1200, kR3, 0, 0, true},
    {kCameras, 0, 600, 612, kSelect},
    {kCameras, 0, 620, 632, kSelect},
    {kCameras, 0, 640, 650, 0, kToTheRight},
    {kCameras, 0, 655, 667, kSelect},
    {kCameras, 0, 675, 680, 0, kPressesL3},
    {kCameras, 0, 690, 695, 0, kPressesL3},
};

bool isDown(const Press &press, u32 frame)
{
    // Must be a power of two, as it is tested as a single bit. A press from 610 is down in 610 to
    // 613, up in 614 to 617 and down again from 618.
    constexpr u32 kFrames = 4; // that a repeated press lasts, and those until the next one

    return press.from <= frame && frame < press.until && !(press.isRepeated && (frame - press.from) & kFrames);
}

// The player's setting, with what else than L3 he selects targets.
u8 selectionMethod(u32 frame)
{
    constexpr u8 kDpad = 0x10, kStick = 0x20;

    // The L3 press of frames 675 to 679 falls into the time of the D-pad, and that of 690 to 694
    // into the time of the stick.
    if (frame < 665)
        return 0;
    return frame < 685 ? kDpad : kStick;
}

i32 kindOf(i32 test)
{
    return test == kFusionOfGuest ? i32{kFusion} : test;
}

void checkRules()
{
    TagCoop_Check("human_allies_in_independent_seats", !BattleSide_IsCpu(0) && !BattleSide_IsCpu(kAlly) &&
                                                           TagBattle_Allied(0, kAlly) &&
                                                           TagBattle_LocalActor() == Port_TagSeat());
    TagCoop_Check("host_health_reaches_guest", Scene_Gauge(0)->maxHealth == kHostHealth);
    bool areShared = true;
    for (const auto &[key, value] : kHostRules)
        areShared &= Port_TagOption(key, 0) == value;
    TagCoop_Check("host_gameplay_options", areShared);
    TagCoop_Check("host_boss_rules_reach_guest", TagBattle_Boss(0) && !TagBattle_Boss(kAlly));
    // Worked with a blow of 200: the boss deals 150 percent, which is 300, and takes 50 percent,
    // which is 100. His ally has no such rule and deals the plain 200.
    TagCoop_Check("independent_damage_and_resistance", TagBattle_CombatDamage(0, kEnemy, 200) == 300 &&
                                                           TagBattle_CombatDamage(kEnemy, 0, 200) == 100 &&
                                                           TagBattle_CombatDamage(kAlly, kEnemy, 200) == 200);
}

void prepare(i32 test)
{
    constexpr Real kBeside = 25.0_r, kFar = 100.0_r;

    // Comes before Scene_Fill, so that the host's maximum health is read before the scene sets up
    // the gauges.
    checkRules();
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        Scene_Fill(actor, kSceneHealth);
        Vec4 place = Scene_StartPlace(actor);
        if (TagBattle_TeamIndex(actor))
            place.x = place.x + kBeside;
        // In all cases but the joint attack the enemies stand 100 farther off. One who is not the
        // first of his team is thus 125 from his start place.
        if (test != kJointAttack && !TagBattle_Allied(0, actor))
            place.x = place.x + kFar;
        Scene_Place(actor, place);
        BtlChar_SetHeldFlag(BtlChar_Get(actor), kFlagLockedOn);
    }
    if (test != kRevival)
        return;
    // Fighter 0 lies on the ground without health. The pending request is cleared along with it,
    // so that no earlier one takes the place of the action set here. The script has no presses for
    // this case.
    Scene_Gauge(0)->health = 0;
    BtlChar_Get(0)->requestedAction = kNoAction;
    BtlChar_Get(0)->action = kActionLieDown;
}

void inviteAlly()
{
    constexpr i32 kLastSlot = 2; // the first one's fusion is for good
    // Tries slots 2, 1 and 0 and stops as soon as fighter 0 is busy, so slot 0 is used only if
    // neither of the others was accepted.
    for (i32 slot = kLastSlot; slot >= 0 && !TagFusion_Busy(0); slot--)
        TagFusion_Request(0, slot);
    TagCoop_Check("native_fusion_request",
                  sFusion[0].state == TagFusionRecord::kInvites && sFusion[0].partner == kAlly);
}

// Who has merged into the other, or whose body the other steers.
i32 helper()
{
    // The controller counts only once the two are fused, and watch calls this only after that.
    return sFusion[0].controller == kAlly ? 0 : kAlly;
}

void checkHelp(i32 test)
{
    // Set first, so that watch does not come here again while the buttons are still down.
    sTest.hasHelped = true;
    const TagFusionRecord &record = sFusion[0];
    BtlChar *fighter = BtlChar_Get(0);
    // The checks below put the fighter into three clashes in turn without playing them. The real
    // action is put back at the end, or the battle would go on from the last pretended one.
    const i32 action = fighter->action;
    const bool isMapped = record.state == TagFusionRecord::kFused && TagFusion_InputActor(0) == record.controller;
    TagCoop_Check("fused_controller_input_mapping", isMapped && (test != kFusionOfGuest || record.controller == kAlly));
    fighter->action = kActionStruggle;
    TagCoop_Check("spectator_shared_beam_input", TagFusion_ClashExtra(0, kAskPressBlast));
    fighter->action = kActionClashBlows;
    TagCoop_Check("spectator_shared_melee_input", TagFusion_ClashExtra(0, kAskPressStrike));
    fighter->action = kActionClashExchange;
    // The held circle button has to match choice 0 and give 1. For choice 1 the result must be the
    // -1 that was passed in.
    TagCoop_Check("spectator_shared_aerial_input",
                  TagFusion_ClashChoice(0, 0, -1) == 1 && TagFusion_ClashChoice(0, 1, -1) == -1);
    fighter->action = action;
}

void checkCameras(u32 frame)
{
    enum CameraMode : i32 { kOnEnemy, kOnAlly, kFree };

    const i32 mode = TagBattle_CameraMode(0), target = TagBattle_Target(0);
    if (frame == 619) { // each time just before the next press, so that the last one has arrived
        TagCoop_Check("delivered_input_focuses_ally", mode == kOnAlly && TagBattle_Focus(0) == kAlly);
    } else if (frame == 639) {
        TagCoop_Check("delivered_input_unlocks_camera", mode == kFree);
        // Noted while the camera is free. The press to the right follows at 640, and the target
        // must still be the same at 654.
        sTest.target = target;
    } else if (frame == 654) {
        TagCoop_Check("free_camera_ignores_target_switch", target == sTest.target);
    } else if (frame == 674) {
        TagCoop_Check("select_restores_enemy_camera", mode == kOnEnemy);
        // Noted again, as the comparisons at 689 and 699 both go back to this target, each after
        // an L3 press that must not change it.
        sTest.target = target;
    } else if (frame == 689) {
        TagCoop_Check("dpad_selection_disables_l3", target == sTest.target);
    } else if (frame == 699) {
        TagCoop_Check("right_stick_selection_disables_l3", target == sTest.target);
    }
}

void checkEnd(i32 test)
{
    // kCameras has no branch here, since its checks are made along the way.
    if (test == kJointAttack)
        TagCoop_Check("native_joint_launch", sTest.launched && Scene_Gauge(kEnemy)->health < kSceneHealth);
    else if (kindOf(test) == kFusion)
        TagCoop_Check("native_fusion_and_separation", sTest.hasHelped && !TagFusion_Busy(0) && !TagFusion_Busy(kAlly));
    else if (test == kRevival)
        TagCoop_Check("human_revives_human", sTagRevive[0].revives == 1 && Scene_Gauge(0)->health > 0);
}

void setUp(i32 test, i32)
{
    // Steps follow the frame counter of the online battle and not the tick passed in, so that the
    // machines change the same things in the same frame.
    const u32 frame = TagOnline_GetFrame();
    if (frame == kPrepare)
        prepare(test);
    else if (frame == kActs && kindOf(test) == kFusion)
        inviteAlly();
    // Repeated in each frame while the invitation stands, because the frame in which the ally's
    // consent arrives is not fixed.
    if (test == kFusionOfGuest && sFusion[0].state == TagFusionRecord::kInvites)
        Scene_LetPartnerWin();
}

void watch(i32 test, i32)
{
    constexpr u32 kLast = 1450, kLastOfCameras = 700;
    constexpr i32 kFailure = 3;

    const u32 frame = TagOnline_GetFrame();
    // Both launch windows must be open in the same frame; one after the other does not count.
    sTest.launched |= sTagAssist[0].launchWindow > 0 && sTagAssist[kAlly].launchWindow > 0;
    sTest.fused |= sFusion[0].state == TagFusionRecord::kFused;
    if (sTest.fused && !sTest.hasHelped && TagBattle_SourcePressed(helper()) & kHelp)
        checkHelp(test);
    if (test == kCameras)
        checkCameras(frame);
    // The last camera check is at 699, so that case can end at 700. The others need the time until
    // after the parting, which is pressed from 1050 on.
    if (frame < (test == kCameras ? kLastOfCameras : kLast))
        return;
    checkEnd(test);
    std::fprintf(stderr, "tag online coop result: %s seat=%d\n", verdictOf(!sCoopAuditFailed), Port_TagSeat());
    Port_Exit(sCoopAuditFailed ? kFailure : 0);
}

} // namespace

TagInputRecord CoopScene_Play(i32 test, u32 frame)
{
    TagInputRecord record = kTagNeutralInput;
    if (test == kCameras)
        record.target = selectionMethod(frame);
    for (const Press &press : kPresses) {
        if (press.test != kindOf(test) || press.seat != Port_TagSeat() || !isDown(press, frame))
            continue;
        record.commands |= press.commands;
        record.target |= press.target;
        // Buttons are copied whole and not merged, so of two rows that are down together the later
        // one with buttons wins. Rows without buttons leave the record's bytes alone.
        if (press.buttons)
            std::memcpy(record.buttons, &press.buttons, sizeof record.buttons);
    }
    return record;
}

const TagScene kCoopScene = {"KLX_TAG_COOP_TEST", true, setUp, watch};
