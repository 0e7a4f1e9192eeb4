// KLX_TAG_FUSION_TEST: two allies fuse and part again. Below 30 the first two fighters are players, and the first one
// invites; from 30 on the computer invites.
#include "actions/action.h"
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/frame.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/fusion_record.h"
#include "core/start/exit.h"
#include "sys/pads/pad.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <algorithm>
#include <cstdio>

namespace {

// A number below 30 without a name here, such as 1, plays the plain fusion with consent and
// parting. 18 is a further variant of kHelpsInClashes.
enum PlayerCase : i32 {
    kNoConsent = 2,
    kTooFar = 3,
    kNoBlast = 4,
    kForGood = 5,
    kIsHurt = 6,
    kIsHealed = 7,
    kHelpsInClashes = 8,
    kPauses = 9,
    kMuchHealth = 10,
    kPartsEarly = 11,
    kRematch = 12,
    kByButtons = 14,
    kWithComputer = 15,
    kTwoPairs = 16,
    kIsBeaten = 17,
    kPartnerSteers = 28,
};
// setUp and watch send everything from kInvitesPlayer on to the computer's half, so these numbers
// must stay above all the player cases.
enum ComputerCase : i32 { kInvitesPlayer = 30, kIsIgnored = 31, kAmongComputers = 32 };

constexpr i32 kFailure = 2;
constexpr i32 kSlots = 3;
constexpr i32 kParts = 75; // ticks after the fusion: the blow before it is over
constexpr i32 kKi = 65000, kBlast = 5 * BtlGauge::kBlastStock;

// Minus one means that something has not happened yet. setUp and watch share this: watch notes
// when the fusion started and became playable, and the presses in setUp are timed from there.
struct {
    bool failed;
    i32 slot = -1;
    bool hasStarted;
    i32 playable = -1; // the tick in which the fusion could first be played
    i32 ticksBeforePause;
    i32 clashes; // that the partner has helped in
    // Of the computer's invitation.
    i32 inviter = -1, ally = -1;
    i32 invitations, invitedAt;
} sTest;

void check(const char *name, bool isRight)
{
    sTest.failed |= !Scene_Report("tag fusion", name, isRight);
}

[[noreturn]] void end()
{
    std::fprintf(stderr, "tag fusion result: %s\n", sTest.failed ? "FAIL" : "PASS");
    Port_Exit(sTest.failed ? kFailure : 0);
}

// What runs as the eighth case has variants of its own.
i32 kindOf(i32 test)
{
    return test == 18 || test == kPartnerSteers ? i32{kHelpsInClashes} : test;
}

// With 100 the shared health is 6000000 of 10000000, and the expected values of checkFused and
// checkParted grow by the same factor.
i32 scaleOf(i32 test)
{
    return test == kMuchHealth ? 100 : 1;
}

bool isCompatible(i32 actor, i32 partner, i32 slot)
{
    constexpr i32 kPartners = 4;

    const BtlChar *fighter = BtlChar_Get(actor);
    // The slot belongs to the one who invites, and the partner is looked up by character. The
    // first entry that matches decides, and then the kind must be 1 or 2.
    const i32 kind = BtlParam_GetFusionKind(fighter, slot), character = BtlMember_GetChara(BtlChar_Get(partner));
    for (i32 i = 0; i < kPartners; i++)
        if (BtlParam_GetFusionPartner(fighter, slot, i) == character)
            return kind == 1 || kind == 2;
    return false;
}

// One that ends by itself, if there is any.
i32 chooseSlot(i32 actor, i32 partner)
{
    i32 chosen = -1;
    // The first compatible slot is taken, and a later one replaces it only if it is of kind 1.
    // With kinds 2, 1, 1 the result is slot 2; without a compatible slot it is -1.
    for (i32 slot = 0; slot < kSlots; slot++)
        if (isCompatible(actor, partner, slot) && (chosen < 0 || BtlParam_GetFusionKind(BtlChar_Get(actor), slot) == 1))
            chosen = slot;
    return chosen;
}

void fill(i32 actor, i32 health, i32 maximum)
{
    BtlChar *fighter = BtlChar_Get(actor);
    BtlGauge *gauge = Scene_Gauge(actor);
    gauge->health = health;
    gauge->maxHealth = maximum;
    gauge->ki = kKi;
    gauge->blast = gauge->maxBlast = kBlast;
    fighter->formChangeAllowed = 1;
    // The queue is emptied before the fighter is set to neutral, so that no technique chosen
    // earlier follows.
    BtlAct_ClearQueue(fighter);
    fighter->action = kActionNeutral;
}

void placeBeside(i32 actor, const Vec4 &place, Real distance)
{
    Vec4 position = place;
    position.x = place.x + distance;
    Scene_Place(actor, position);
}

void preparePlayers(i32 test)
{
    const i32 scale = scaleOf(test);
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        const bool isFirst = actor == 0;
        // The first two add up to 60000 health of at most 100000, which is what checkFused expects
        // of the fused fighter.
        fill(actor, (isFirst ? 25000 : 35000) * scale, (isFirst ? 40000 : 60000) * scale);
        placeBeside(actor, Scene_StartPlace(actor), actor == 1 ? 25.0_r : 0.0_r);
    }
    if (test != kWithComputer)
        return;
    // Both the side and the fighter are told that the computer plays, and checkParted asks both of
    // them again after the parting.
    BattleSide_Get(1)->control = BattleSide::kCpu;
    BtlChar_SetAiDriven(BtlChar_Get(1), 1);
}

void showSlots()
{
    constexpr i32 kPartners = 4;

    const BtlChar *fighter = BtlChar_Get(0);
    for (i32 slot = 0; slot < kSlots; slot++) {
        std::fprintf(stderr,
                     "tag fusion fixture: actor=0 index=%d result=%d sequence=%d cost=%d compatible=%d partners=", slot,
                     BtlParam_GetFusionTarget(fighter, slot), BtlParam_GetFusionKind(fighter, slot),
                     BtlParam_GetFusionCost(fighter, slot), isCompatible(0, 1, slot));
        for (i32 i = 0; i < kPartners; i++)
            std::fprintf(stderr, "%d,", BtlParam_GetFusionPartner(fighter, slot, i));
        std::fputc('\n', stderr);
    }
}

void invitePartner(i32 test)
{
    showSlots();
    sTest.slot = chooseSlot(0, 1);
    check("native_compatible_pair", sTest.slot >= 0);
    // Without a compatible slot there is nothing to play, so the run ends here as failed.
    if (sTest.slot < 0)
        end();
    if (test == kTooFar)
        placeBeside(1, Scene_Position(1), 500.0_r);
    else if (test == kNoBlast)
        Scene_Gauge(0)->blast = 0;
    else if (test == kForGood || test == kRematch)
        sTest.slot = 0;
    // Moves the random sequence on by one step less than the case's number: none for 1, four for
    // 5. The cases thus meet later draws at different points.
    for (i32 i = 1; i < test; i++)
        BtlChar_Rand();
    // With kByButtons the invitation has to come from the pad presses in playWithPlayers.
    if (test != kByButtons)
        TagFusion_Request(0, sTest.slot);
    if (test == kTwoPairs) {
        TagFusion_Request(2, chooseSlot(2, 3));
        check("second_native_pair_invited", sFusion[2].state == TagFusionRecord::kInvites);
    }
}

void pressKeys()
{
    for (i32 actor = 0; actor < 2; actor++) {
        const BtlChar *fighter = BtlChar_Get(actor);
        // A fusion may have exchanged the pads, so the press goes to the port that the fighter has
        // now, with the buttons of his own key settings.
        Scene_Press(fighter->pad == 1, 0,
                    BtlInput_GetKeyMask(fighter, kKeyStrike) | BtlInput_GetKeyMask(fighter, kKeyBlast));
    }
}

void playWithPlayers(i32 test, i32 tick)
{
    constexpr i32 kPrepare = 15, kInvite = 30, kConsent = 50, kLateConsent = 80;

    if (tick == kPrepare)
        preparePlayers(test);
    else if (tick == kInvite)
        invitePartner(test);
    // Has to come before the press of consent further down, which falls in the same tick.
    if (test == kPartnerSteers && tick == kConsent)
        Scene_LetPartnerWin();
    // The buttons are held for 15 ticks but count as newly pressed only in the first, tick 40.
    if (test == kByButtons && tick >= 40 && tick <= 54)
        Scene_Press(0, kPadR3 | kPadRight, tick == 40 ? kPadR3 | kPadRight : 0);
    const i32 consent = test == kByButtons ? kLateConsent : kConsent;
    // Consent is given only to an invitation that still stands. In the cases that are too far away
    // or lack blast there should be none, so no press is made.
    if (tick == consent && test != kNoConsent && sFusion[1].state == TagFusionRecord::kInvites)
        Scene_Press(1, 0, kPadR3);

    const i32 since = sTest.playable < 0 ? -1 : tick - sTest.playable;
    const i32 kind = kindOf(test);
    // The offsets 20 and 24 are those at which checkHelp, called from watch, looks for these
    // presses. They have to be changed together.
    if (kind == kHelpsInClashes && since == 20)
        pressKeys();
    if (kind == kHelpsInClashes && since == 24)
        for (i32 port = 0; port < 2; port++)
            Scene_Press(port, 0, kPadCircle);
    if (test == kPartsEarly && since == 60)
        Scene_Press(BtlChar_Get(0)->pad, kPadL3, kPadR3);
}

bool isNear(i32 value, i32 least, i32 above)
{
    // The tolerance goes one way: a value may have grown by up to `above` but may not be below
    // `least`.
    return value >= least && value <= least + above;
}

// The fused fighter may have room for less than is left.
bool hasPaidOnce(i32 actor)
{
    constexpr i32 kRegained = 3000;

    const BtlGauge &gauge = *Scene_Gauge(actor);
    // The record's blast is what was left after the cost, cut to what the fused fighter can hold.
    // Having paid twice would fall below it, and a refill would lie more than 3000 above it.
    return isNear(gauge.blast, std::min(sFusion[actor].blast, gauge.maxBlast), kRegained);
}

void checkFused(i32 test)
{
    const TagFusionRecord &record = sFusion[0];
    const BtlGauge &gauge = *Scene_Gauge(0);
    const i32 scale = scaleOf(test);
    // The sums of what preparePlayers gave the two: 25000 and 35000 health, 40000 and 60000 at
    // most.
    check("no_free_heal", gauge.health == 60000 * scale && gauge.maxHealth == 100000 * scale);
    std::fprintf(stderr, "tag fusion gauges: blast=%d expected_after_cost=%d ki=%d at_fusion=%d\n", gauge.blast,
                 record.blast, gauge.ki, record.ki);
    check("native_fusion_cost_paid_once", hasPaidOnce(0));
    // Some ki may have come back since the fusion, up to 10000, but the gauge must not be full.
    check("no_ki_refill", gauge.ki < gauge.maxKi && isNear(gauge.ki, record.ki, 10000));
    check("one_native_member", BtlChar_Get(0)->memberCount == 1);
    check("no_friendly_collision", !TagBattle_CanInteract(1, 2));
    check("partner_watches_fusion", sFusion[1].state == TagFusionRecord::kAbsent && sFusion[1].partner == 0);
    const i32 pad = BtlChar_Get(0)->pad;
    if (test != kWithComputer)
        check("random_controller_has_native_pad", (pad == 1) == (record.controller != 0) && pad != BtlChar_Get(1)->pad);
    if (test == kPartnerSteers)
        check("partner_wins_the_random_draw", record.controller == 1 && pad == 1);
}

void checkHelp(i32 since)
{
    BtlChar *fighter = BtlChar_Get(0);
    // Called in each tick, but the action is changed in two of them only and is put back before
    // the battle goes on.
    const i32 action = fighter->action;
    if (since == 20) {
        fighter->action = kActionStruggle;
        check("spectator_beam_input_accepted", TagFusion_ClashExtra(0, kAskPressBlast));
        check("controlling_player_beam_input_accepted", BtlInput_TestAction(fighter, kAskPressBlast, 1));
        fighter->action = kActionClashBlows;
        check("spectator_melee_input_accepted", TagFusion_ClashExtra(0, kAskPressStrike));
        sTest.clashes++;
    } else if (since == 24) {
        fighter->action = kActionClashExchange;
        check("spectator_correct_aerial_button", TagFusion_ClashChoice(0, 0, -1) == 1);
        // Circle is down on both pads and fits choice 0, so choice 1 must not be accepted.
        check("spectator_wrong_aerial_button", TagFusion_ClashChoice(0, 1, -1) != 1);
        sTest.clashes++;
    }
    fighter->action = action;
}

void changeHealth(i32 test)
{
    constexpr u32 kPlain = 507;

    // The fused fighter has 60000, so this leaves 30000 or exactly 0, and healing brings him to
    // 80000. checkParted knows how each of these is shared.
    if (test == kIsHurt || test == kIsBeaten)
        BtlMember_Damage(BtlChar_Get(0), test == kIsHurt ? 30000 : 60000, kPlain);
    else if (test == kIsHealed)
        BtlMember_AddHealth(BtlChar_Get(0), 20000);
}

void checkPause(i32 since)
{
    // The scene's own ticks go on during the pause, so 30 of them pass while the fusion's counter
    // must stand still.
    if (since == 20) {
        sTest.ticksBeforePause = sFusion[0].ticks;
        Scene_SetPaused(true);
    } else if (since == 50) {
        check("pause_freezes_fusion_timer", sFusion[0].ticks == sTest.ticksBeforePause);
        Scene_SetPaused(false);
    }
}

bool areApart(i32 a, i32 b)
{
    return sFusion[a].state == TagFusionRecord::kNone && sFusion[b].state == TagFusionRecord::kNone;
}

bool haveOwnPads()
{
    return BtlChar_Get(0)->pad == 0 && BtlChar_Get(1)->pad == 1;
}

bool isOwnSelf(i32 actor)
{
    // Compares the character with the first member of the fighter's own side, which a fusion
    // replaces with another.
    return BtlMember_GetChara(BtlChar_Get(actor)) == BattleSide_GetMemberChara(actor, 0);
}

[[noreturn]] void checkRematch()
{
    // Restarts in the middle of a fusion that does not end by itself, so everything checked below
    // has to be undone by the restart and not by a parting.
    Battle_Restart();
    check("rematch_clears_fusion_and_pad_ownership", areApart(0, 1) && haveOwnPads());
    check("rematch_restores_both_fighters",
          isOwnSelf(0) && isOwnSelf(1) && Scene_Gauge(0)->health > 0 && Scene_Gauge(1)->health > 0);
    end();
}

void checkParted(i32 test)
{
    // A change is shared like the maximum health, 40 to 60. Of 30000 lost, 12000 fall on the first
    // and 18000 on the second: 25000 becomes 13000 and 35000 becomes 17000. Of 20000 gained they
    // get 8000 and 12000, which makes 33000 and 47000. If no health is left, both have 0.
    constexpr i32 kHealth[] = {25000, 35000}, kHurt[] = {13000, 17000}, kHealed[] = {33000, 47000}, kBeaten[] = {0, 0};

    check("separation_finished", areApart(0, 1));
    check("both_original_slots_and_controllers",
          haveOwnPads() && BtlChar_Get(0)->memberCount == 1 && BtlChar_Get(1)->memberCount == 1);
    const i32 *expected = kHealth;
    if (test == kIsHurt)
        expected = kHurt;
    else if (test == kIsHealed)
        expected = kHealed;
    else if (test == kIsBeaten)
        expected = kBeaten;
    const i32 scale = scaleOf(test);
    check("separation_health_distribution",
          Scene_Gauge(0)->health == expected[0] * scale && Scene_Gauge(1)->health == expected[1] * scale);
    check("both_visible_and_vulnerable", !BtlChar_TestFlag(BtlChar_Get(0), kFlagVanished) &&
                                             !BtlChar_TestFlag(BtlChar_Get(1), kFlagVanished) &&
                                             !BtlChar_TestFlag(BtlChar_Get(1), kFlagIgnoresFighters));
    // Proves that both halves of checkHelp have run, the one at 20 and the one at 24.
    if (kindOf(test) == kHelpsInClashes)
        check("both_clash_inputs_tested", sTest.clashes == 2);
    if (test == kWithComputer)
        check("cpu_partner_control_restored", BattleSide_IsCpu(1) && BtlChar_Get(1)->aiDriven);
    if (test == kTwoPairs)
        check("both_fusions_completed_and_separated", areApart(2, 3) && isOwnSelf(2) && isOwnSelf(3));
}

[[noreturn]] void finishPlayers(i32 test)
{
    // Relies on the three cases without a fusion having neighbouring numbers, from 2 to 4.
    if (test >= kNoConsent && test <= kNoBlast) {
        check("no_unconsented_or_invalid_fusion", areApart(0, 1) && !sTest.hasStarted);
        end();
    }
    check("native_playable", sTest.playable >= 0);
    // A length of 0 marks a fusion without an end, so at the last tick the two must still be
    // fused.
    if (test == kForGood)
        check("native_orrelin_is_permanent", sFusion[0].state == TagFusionRecord::kFused && !sFusion[0].length);
    else
        checkParted(test);
    end();
}

void report(i32 tick)
{
    const BtlGauge &gauge = *Scene_Gauge(0);
    std::fprintf(stderr, "tag fusion fixture: tick=%d state=%d,%d action=%X char=%d hp=%d max=%d\n", tick,
                 sFusion[0].state, sFusion[1].state, static_cast<u32>(BtlChar_Get(0)->action),
                 BtlMember_GetChara(BtlChar_Get(0)), gauge.health, gauge.maxHealth);
}

void watchPlayers(i32 test, i32 tick)
{
    constexpr i32 kReportEvery = 120, kLast = 1101;

    // The start passes quickly, so it is noted when seen. finishPlayers later needs it to tell
    // that no fusion was begun.
    if (sFusion[0].state == TagFusionRecord::kStarts && !sTest.hasStarted) {
        sTest.hasStarted = true;
        check("ally_reserved_without_revival", sFusion[1].state == TagFusionRecord::kAbsent);
    }
    if (sFusion[0].state == TagFusionRecord::kFused && sTest.playable < 0) {
        sTest.playable = tick;
        checkFused(test);
    }
    // Worked out after playable may have been set, so it is 0 in the tick of the fusion itself.
    // The steps below compare it for equality and need a call in each tick.
    const i32 since = sTest.playable < 0 ? -1 : tick - sTest.playable;
    if (since == 10)
        changeHealth(test);
    if (kindOf(test) == kHelpsInClashes)
        checkHelp(since);
    if (test == kPauses)
        checkPause(since);
    if (test == kRematch && since == 30)
        checkRematch();
    if (tick % kReportEvery == 0)
        report(tick);
    if (tick >= kLast)
        finishPlayers(test);
}

void prepareComputers(i32 test)
{
    const Vec4 start = Scene_StartPlace(0);
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        fill(actor, 25000, 40000);
        // Allies stand 25 apart in a row from the start place, and the others begin at 360.
        // Fighter 2 is at 50 as an ally and at 400 as an enemy.
        placeBeside(actor, start, TagBattle_Allied(0, actor) ? Real(25 * actor) : Real(360 + 20 * actor));
    }
    // Fighter 1 stands close by until playWithComputers moves him to 400 in tick 235. No
    // invitation may come before that.
    if (test == kAmongComputers)
        placeBeside(1, start, 38.0_r);
}

void playWithComputers(i32 test, i32 tick)
{
    constexpr i32 kPrepare = 15, kEnemyLeaves = 235;

    if (tick == kPrepare)
        prepareComputers(test);
    if (test == kAmongComputers && tick == kEnemyLeaves)
        placeBeside(1, Scene_StartPlace(0), 400.0_r);
    // The other two cases need no presses: one leaves each invitation unanswered, and in the other
    // the computers settle it among themselves.
    if (test != kInvitesPlayer || sTest.inviter < 0)
        return;
    if (sTest.playable < 0) {
        // Counted from the latest invitation, and after the pause that checkInvitedPlayer makes
        // from 6 to 21.
        if (tick == sTest.invitedAt + 26)
            Scene_Press(0, 0, kPadR3);
        return;
    }
    const i32 since = tick - sTest.playable;
    if (since == 28)
        Scene_Press(0, 0, BtlInput_GetKeyMask(BtlChar_Get(sTest.inviter), kKeyStrike));
    else if (since == kParts)
        Scene_Press(0, kPadL3, kPadR3);
}

void checkInvitation(i32 test, i32 tick, i32 actor)
{
    // kEnemyLeaves repeats the tick of playWithComputers, and both must stay equal.
    constexpr i32 kPause = 360, kEnemyLeaves = 235, kIsInvited = 2;

    const TagFusionRecord &record = sFusion[actor];
    // Saved before it is overwritten, for the cooldown is measured from the previous invitation to
    // this one.
    const i32 before = sTest.invitedAt;
    sTest.inviter = actor;
    sTest.ally = record.partner;
    sTest.invitedAt = tick;
    check("cpu_invites_compatible_nearby_ally", BattleSide_IsCpu(actor) && TagBattle_Allied(actor, record.partner) &&
                                                    isCompatible(actor, record.partner, record.slot));
    if (test == kAmongComputers) {
        check("cpu_waits_until_enemies_are_clear", tick >= kEnemyLeaves && BattleSide_IsCpu(record.partner));
    } else {
        i32 partner = -1, ticks = 0, length = 0;
        const i32 shown = TagFusion_Hud(0, &partner, &ticks, &length);
        // The invitation was found in the tick in which its timer is still full, so the player's
        // display must show the whole wait, too.
        check("human_gets_full_consent_window",
              shown == kIsInvited && partner == actor && ticks == TagFusionRecord::kWait);
    }
    // The first invitation has none before it and is only counted. From the second on, at least
    // 360 ticks must lie between two.
    if (sTest.invitations++)
        check("ignored_invites_obey_cooldown", tick - before >= kPause);
}

void findInvitation(i32 test, i32 tick)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        const TagFusionRecord &record = sFusion[actor];
        // A full timer marks an invitation that has just been made. Since checkInvitation sets
        // invitedAt to the current tick, at most one is taken in each tick.
        const bool isFresh = record.state == TagFusionRecord::kInvites && record.slot >= 0 &&
                             record.ticks == TagFusionRecord::kWait && tick != sTest.invitedAt;
        // Among computers any inviter of team 0 will do. Otherwise the invitation must be meant
        // for player 0.
        if (isFresh && (test == kAmongComputers ? TagBattle_Team(actor) == 0 : record.partner == 0))
            checkInvitation(test, tick, actor);
    }
}

void checkComputerFused(i32 test)
{
    const i32 actor = sTest.inviter;
    const BtlChar *fighter = BtlChar_Get(actor);
    const BtlGauge &gauge = *Scene_Gauge(actor);
    // Both had 25000 of 40000, so the fused fighter has 50000 of 80000.
    check("native_fusion_keeps_hp_and_cost", gauge.health == 50000 && gauge.maxHealth == 80000 && hasPaidOnce(actor));
    const i32 controller = sFusion[actor].controller;
    check("controller_matches_participants",
          test == kAmongComputers
              ? fighter->aiDriven && controller == actor
              : !fighter->aiDriven && fighter->pad == 0 && controller == 0 && TagBattle_ViewActor() == actor);
}

void checkInvitedPlayer(i32 tick)
{
    // Keeps the timer from the tick that pauses to the one that compares, as these are separate
    // calls.
    static i32 ticks;

    const TagFusionRecord &record = sFusion[sTest.inviter];
    if (sTest.playable < 0) {
        const i32 since = tick - sTest.invitedAt;
        if (since == 6) {
            Scene_SetPaused(true);
            ticks = record.ticks;
        } else if (since == 21) {
            check("pause_keeps_invitation_timer", record.ticks == ticks);
            Scene_SetPaused(false);
        }
        return;
    }
    const i32 since = tick - sTest.playable;
    if (since == 28)
        check("human_pad_input_reaches_fused_fighter", BtlChar_Get(sTest.inviter)->input.held & button(kButtonStrike));
    else if (since == kParts + 5)
        check("human_can_manually_separate_cpu_initiated_fusion", record.state >= TagFusionRecord::kSeparates);
}

[[noreturn]] void finishComputers(i32 test)
{
    if (test == kIsIgnored) {
        // More than one invitation is required, since the cooldown between them is checked from
        // the second on.
        check("ignored_invites_never_fuse", !sTest.hasStarted && sTest.playable < 0 && sTest.invitations > 1);
        end();
    }
    check("cpu_initiated_native_fusion", sTest.hasStarted && sTest.playable >= 0);
    if (sTest.inviter >= 0)
        check("cpu_and_ally_return_to_original_slots",
              areApart(sTest.inviter, sTest.ally) && BtlChar_Get(sTest.inviter)->aiDriven &&
                  (BtlChar_Get(sTest.ally)->aiDriven != 0) == (test == kAmongComputers));
    end();
}

void watchComputers(i32 test, i32 tick)
{
    constexpr i32 kLast = 1100, kLeastWait = 26;

    // The search ends with the start of a fusion, so that a later invitation cannot replace the
    // inviter whom the checks below follow.
    if (sTest.playable < 0 && !sTest.hasStarted)
        findInvitation(test, tick);
    if (sTest.inviter >= 0) {
        const i32 state = sFusion[sTest.inviter].state;
        if (state == TagFusionRecord::kStarts && !sTest.hasStarted) {
            sTest.hasStarted = true;
            // The same 26 ticks after which playWithComputers presses the consent. An earlier
            // start would have come without it.
            check("native_start_waits_for_consent", test == kAmongComputers || tick - sTest.invitedAt >= kLeastWait);
        }
        if (state == TagFusionRecord::kFused && sTest.playable < 0) {
            sTest.playable = tick;
            checkComputerFused(test);
        }
        if (test == kInvitesPlayer)
            checkInvitedPlayer(tick);
    }
    if (tick >= kLast)
        finishComputers(test);
}

void setUp(i32 test, i32 tick)
{
    if (test < kInvitesPlayer)
        playWithPlayers(test, tick);
    else
        playWithComputers(test, tick);
}

void watch(i32 test, i32 tick)
{
    if (test < kInvitesPlayer)
        watchPlayers(test, tick);
    else
        watchComputers(test, tick);
}

} // namespace

const TagScene kFusionScene = {"KLX_TAG_FUSION_TEST", true, setUp, watch};
