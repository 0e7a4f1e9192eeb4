// Rules of fighting that were wrong once, asked of the fighters of a running battle.
#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/record.h"
#include "battle/hits/hits.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "effects/textures.h"
#include "hud/queries.h"
#include "menus/select/grids.h"
#include "objects/object.h"
#include "stages/file/info.h"
#include "stages/stage.h"
#include "watch/selftests/checks.h"

namespace {

// Puts fighters 0 and 1 into a chosen state, calls the game's own rule functions directly and
// compares what they answer. Klx_RunRulesRegression hands one Rules object through all the checks;
// it prints a line for each question and counts the failures, which become the result. The checks
// write to live gauges, flags, inputs and records and restore only part of them, so the battle
// isn't fit to be played on afterwards. Each check sets what it depends on before it asks.
class Rules {
public:
    // A wrong answer is counted but stops nothing, so one run shows all that fail.
    void expect(const char *check, bool isRight, i32 value)
    {
        std::printf("klx-rule: %s %s value=%d\n", verdictOf(isRight), check, value);
        checks_++;
        failures_ += !isRight;
    }
    // Prints the value that was found; the expected one appears only in the code.
    void expectValue(const char *check, i32 value, i32 expected) { expect(check, value == expected, value); }

    // Zero means that everything passed.
    i32 finish() const
    {
        std::printf("klx-rule: RESULT checks=%d failures=%d\n", checks_, failures_);
        return failures_;
    }

private:
    i32 checks_ = 0, failures_ = 0;
};

// Belongs to the member who is active now, so it should be fetched anew after a change of member.
BtlGauge *gaugeOf(BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter);
}

// Whether the fighter can change into the form of a slot now.
bool checkTransformation(Rules *rules, BtlChar *fighter, i32 slot)
{
    constexpr i32 kNeedsMoon = 3;

    const BtlParamBlock &parameters = *BtlChar_GetObj(fighter)->files.parameters;
    const i32 cost = BtlParam_GetSlotCost(fighter, slot), extra = BtlParam_GetSlotExtra(fighter, slot);
    // The record counts in bars, the rule in ki: with 20000 to a bar, a cost of 2 must come out as
    // 40000.
    rules->expectValue("transformation_ki_cost", cost, parameters.transformCost[slot] * BtlGauge::kKiBar);
    rules->expectValue("signed_extended_form_record", extra, parameters.transformExtra[slot]);
    // An empty slot must be refused. It returns false, so it isn't counted as a form he can take.
    if (BtlParam_GetSlotId(fighter, slot) == BtlParamBlock::kNobody) {
        const i32 allowed = BtlAct_CanTransform(fighter, slot, 1, 1);
        rules->expectValue("undefined_form_rejected", allowed, 0);
        return false;
    }
    // Forms of this kind are left out of the questions below and of the count, though their cost
    // has been checked.
    if (BtlParam_GetSlotKind(fighter, slot) == kNeedsMoon)
        return false;

    BtlGauge *gauge = gaugeOf(fighter);
    // Everything else that could forbid the change is put right first, so that ki alone decides.
    // Blast is at zero to show that none is needed.
    gauge->ki = BtlGauge::kMaxKi;
    gauge->blast = 0;
    fighter->formChangeAllowed = 1;
    BtlChar_ClearFlag(fighter, kFlagTargetInTechnique);
    rules->expectValue("transform_with_ki_and_zero_blast", BtlAct_CanTransform(fighter, slot, 1, 1), 1);
    // One ki too few must be refused: 39999 for a form that costs 40000. A form that costs nothing
    // can't be short of ki, so it skips this.
    if (cost > 0) {
        gauge->ki = cost - 1;
        rules->expectValue("transform_insufficient_ki", BtlAct_CanTransform(fighter, slot, 1, 1), 0);
    }
    // Filled up again, as the question before may have left him one ki short.
    gauge->ki = BtlGauge::kMaxKi;
    BtlAct_QueueTransform(fighter, slot);
    // The new form's costume depends on the one he wears now, by way of the table in his
    // parameters.
    rules->expectValue("mapped_target_costume", fighter->formRequest.partCostume,
                       parameters.transformCostume[slot][BtlMember_GetActive(fighter)->costume]);
    // Only the request was of interest. Left in the queue it could still be carried out, and the
    // next slot would not start from an empty one.
    BtlAct_ClearQueue(fighter);
    return true;
}

void checkTransformations(Rules *rules, BtlChar *fighter)
{
    constexpr i32 kLastCharacter = 249;

    // The sum depends on who is fighting, so it is printed for information and not checked.
    i32 eligible = 0;
    for (i32 slot = 0; slot < BtlParamBlock::kTransforms; slot++)
        eligible += checkTransformation(rules, fighter, slot);
    std::printf("klx-rule: INFO eligible_transformations=%d\n", eligible);
    rules->expectValue("extended_roster_target", BattleSide_IsCharaUsable(0, kLastCharacter), 1);
}

void checkPrice(Rules *rules, BtlChar *fighter)
{
    constexpr i32 kBlast = 3 * BtlGauge::kBlastStock;

    BtlGauge *gauge = gaugeOf(fighter);
    gauge->ki = 80000;
    gauge->blast = kBlast;
    // This flag decides which gauge pays, so it is cleared for the first price and set for the
    // second.
    BtlChar_ClearFlag(fighter, kFlagMaxPower);
    Klx_SpendTransformKi(fighter, BtlGauge::kKiBar);
    // One bar of 20000 from 80000 leaves 60000, and the three stocks of blast stay untouched.
    rules->expectValue("transform_drains_ki", gauge->ki, 60000);
    rules->expectValue("transform_keeps_blast", gauge->blast, kBlast);
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    gauge->maxPower = BtlGauge::kMaxPower;
    Klx_SpendTransformKi(fighter, BtlGauge::kKiBar);
    // With the flag set the price comes out of maxPower, of which 24000 must be left from a full
    // gauge.
    rules->expectValue("powered_transform_fraction", gauge->maxPower, 24000);
    BtlChar_ClearFlag(fighter, kFlagMaxPower);
}

void checkDefence(Rules *rules, BtlChar *fighter)
{
    constexpr i32 kRested = -30;

    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlChar_ClearFlag(fighter, kFlagDodgePressed);
    BtlChar_ClearFlag(fighter, kFlagFliesFromThrow);
    BtlDefenceWindows *windows = &fighter->defence;
    // Well below zero, so that a positive window afterwards can only come from the update that
    // follows.
    windows->dodge = windows->guard = windows->counter = kRested;
    fighter->input.commandPressed = command(kCmdGuard);
    fighter->input.pressed = kUp | button(kButtonStrike);
    BtlMove_UpdateDefenseTimers(fighter);
    rules->expectValue("klx_guard_window", windows->guard, 1);
    rules->expectValue("klx_z_counter_window", windows->counter, 3);
    // Back to rest, or the 1 from the first update would still be there. The input is unchanged;
    // only the flag makes the window 2 instead of 1.
    windows->guard = kRested;
    BtlChar_SetHeldFlag(fighter, kFlagFliesFromThrow);
    BtlMove_UpdateDefenseTimers(fighter);
    rules->expectValue("klx_enhanced_guard_window", windows->guard, 2);
    BtlChar_ClearFlag(fighter, kFlagFliesFromThrow);
    // The buttons are let go again so that later checks don't find them pressed.
    fighter->input.commandPressed = fighter->input.pressed = 0;
}

void checkReward(Rules *rules, BtlChar *fighter)
{
    constexpr i32 kRewarded = 2; // stat group
    constexpr i32 kKi[][2] = {
        {10000, 30000}, {80000, BtlGauge::kMaxKi}, {90000, BtlGauge::kMaxKi}, {BtlGauge::kMaxKi, BtlGauge::kMaxKi}};

    BtlGauge *gauge = gaugeOf(fighter);
    // A pointer, so that the level read after the handler is the new one.
    const i32 *level = &BtlMember_GetActive(fighter)->statLevels[kRewarded];
    const i32 before = *level;
    // Empty, with a known upper limit: one bar must bring him to exactly 20000.
    gauge->ki = 0;
    gauge->maxKi = BtlGauge::kMaxKi;
    BtlAct_GuardCounterHandler(fighter, kActEnter);
    rules->expectValue("z_counter_one_ki_bar_from_empty", gauge->ki, 20000);
    rules->expectValue("z_counter_reward", *level, before + 1);
    // The bar is added to what he has and capped: 10000 becomes 30000, while 90000 would become
    // 110000 and stops at kMaxKi. Whoever is full stays full.
    for (const auto [ki, expected] : kKi) {
        gauge->ki = ki;
        BtlAct_GuardCounterHandler(fighter, kActEnter);
        rules->expectValue("z_counter_additive_ki_capped", gauge->ki, expected);
    }

    // Set by hand so that there is something to lift; being thrown must take it away as soon as
    // the action is entered.
    BtlChar_SetHeldFlag(fighter, kFlagNoWayOut);
    BtlAct_Thrown(fighter, kActEnter);
    rules->expectValue("throw_recovery_unlocked", BtlChar_TestFlag(fighter, kFlagNoWayOut), 0);
}

void checkAerialClash(Rules *rules, BtlChar *fighter, BtlChar *opponent)
{
    // Sets the count directly instead of playing the exchanges. Both fighters lose the flag of a
    // started clash first, so what is read afterwards comes from this call alone.
    const auto evade = [=](i32 count) {
        for (BtlChar *each : {fighter, opponent})
            BtlChar_ClearFlag(each, kFlagVanishClashStarted);
        fighter->evadeCount = count;
        BtlChar_SetFlag(fighter, kFlagZCounter);
        BtlAct_CheckForced(fighter);
    };
    // The limit from both sides: two exchanges must not start a clash, and three must start it for
    // both fighters, though only one of them was asked.
    evade(2);
    rules->expectValue("aerial_clash_requires_third_exchange", BtlChar_TestFlag(fighter, kFlagVanishClashStarted), 0);
    evade(3);
    const i32 own = BtlChar_TestFlag(fighter, kFlagVanishClashStarted);
    rules->expectValue("aerial_clash_after_third_exchange", own, 1);
    const i32 its = BtlChar_TestFlag(opponent, kFlagVanishClashStarted);
    rules->expectValue("aerial_clash_both_participants", its, 1);
    // Neither may go into the later checks with a clash begun.
    for (BtlChar *each : {fighter, opponent})
        BtlChar_ClearFlag(each, kFlagVanishClashStarted);
    BtlChar_ClearFlag(fighter, kFlagZCounter);
}

void checkStageChange(Rules *rules)
{
    constexpr i32 kNowhere = -1;

    StgIdentity *identity = StgInfo_Get<StgIdentity>(kInfoIdentity);
    // The identity belongs to the stage that is loaded, so its target is kept here and put back at
    // the end.
    const i8 before = identity->changeTarget;
    // The values are stored in eight bits with a sign: 98 still fits, and -1 for nowhere must come
    // back as -1 and not as 255.
    for (const i32 stage : {3, 15, 98, kNowhere}) {
        identity->changeTarget = static_cast<i8>(stage);
        rules->expectValue("klx_stage_transition_destination", BtlStage_GetChangeTarget(), stage);
    }
    identity->changeTarget = before;
}

// Of the places in the stage menu one is kept free, and those that players add lie behind it.
void checkStageMenu(Rules *rules)
{
    constexpr i32 kPlaces[kStageColumns] = {36, 37, 38, 39, 98};
    constexpr i32 kReserved = 2, kFirstAdded = 3, kLastAdded = 4;

    // Starts on the place kept free, index 2 with map 38. One step to the right must reach index 3
    // with map 39, the first that was added.
    i32 column = kReserved;
    rules->expectValue("reserved_map_38", StgGrid_IsSelectable(kPlaces, kReserved), 0);
    rules->expectValue("map_39_selectable", StgGrid_IsSelectable(kPlaces, kFirstAdded), 1);
    rules->expectValue("map_98_selectable", StgGrid_IsSelectable(kPlaces, kLastAdded), 1);
    StgGrid_MoveRight(kPlaces, &column, 0);
    rules->expectValue("cursor_reaches_custom_map", column, kFirstAdded);
}

void checkFlight(Rules *rules, BtlChar *fighter)
{
    constexpr i32 kAfterHit = 15, kRises = 43, kSinks = 44;

    // The action has already run for 15 frames when he enters the ascent, and still the animation
    // must be the rising one at once, without another before it.
    fighter->actionFrame = kAfterHit;
    BtlAct_AscendHandler(fighter, kActEnter);
    rules->expectValue("ascend_after_hit_has_no_recovery_startup", BtlAnim_GetId(fighter), kRises);
    BtlAct_DescendHandler(fighter, kActEnter);
    rules->expectValue("descend_after_hit_has_no_recovery_startup", BtlAnim_GetId(fighter), kSinks);
}

// A blow goes past somebody who vanishes.
void checkVanish(Rules *rules, BtlChar *fighter, BtlChar *opponent)
{
    // Both results are cleared before the blow is tested, so the second call can't pass on what
    // the first one left.
    const auto strike = [=] {
        BtlChar_ClearFlag(fighter, kFlagAttackMissed);
        BtlChar_ClearFlag(fighter, kFlagWindowHit);
        BtlHit_TestHit(fighter);
    };
    fighter->action = kActionAttack;
    // The attack is prepared and latched before its id is asked for, since the record found with
    // that id is the one changed below.
    BtlAct_PrepareAttack(fighter, kActionAttack);
    BtlAct_LatchAttack(fighter);
    const auto *record = BtlAtk_GetRecordOf(fighter, BtlAtk_GetId(fighter));
    const_cast<BtlAtkRecord *>(record)->flags |= BtlAtkRecord::kHitsAllAround; // the process ends with this test
    BtlChar_SetFlags(fighter, {kFlagInReach, kFlagNoSight});
    // While the opponent dodges back the blow counts as dealt with, yet the attacker isn't marked
    // as having missed. Once that flag is gone, the same blow must mark him.
    BtlChar_SetFlag(opponent, kFlagDodgeBack);
    strike();
    rules->expectValue("vanish_exit_hit_processed", BtlChar_TestFlag(fighter, kFlagWindowHit), 1);
    rules->expectValue("vanish_exit_attacker_not_stunned", BtlChar_TestFlag(fighter, kFlagAttackMissed), 0);
    BtlChar_ClearFlag(opponent, kFlagDodgeBack);
    strike();
    rules->expectValue("ordinary_avoid_keeps_reaction", BtlChar_TestFlag(fighter, kFlagAttackMissed), 1);
    // Ends the attack that was set by hand, so the prompts are asked of a fighter at rest.
    fighter->action = kActionNeutral;
}

void checkPrompts(Rules *rules, BtlChar *fighter)
{
    BtlChar_SetAiDriven(fighter, 0);
    // Clears all prompts in this range, up to three beyond kFlagExchangePrompt, so that none left
    // over is answered in place of the one set here.
    BtlChar_ClearFlagRange(fighter, kFlagMashPrompt, kFlagExchangePrompt + 3);
    BtlChar_SetFlag(fighter, kFlagBlowClash);
    // Neither is a value that the checks accept, so an answer that fills in nothing is noticed.
    i32 icon = -1, kind = -1;
    rules->expectValue("punch_clash_prompt_visible", BtlCtrl_GetChangePrompt(0, &icon, &kind, nullptr), 1);
    // Compared with the icon of the button as configured, not with a fixed number, so the check
    // holds for any layout.
    rules->expectValue("punch_clash_uses_configured_button", icon, BtlCharApi_GetButtonIcon(fighter, kButtonStrike));
    rules->expectValue("punch_clash_prompt_style", kind, 1);
    // One prompt at a time: with both set, the answer wouldn't tell which of them it was for.
    BtlChar_ClearFlag(fighter, kFlagBlowClash);
    BtlChar_SetFlag(fighter, kFlagStrugglePrompt);
    // icon and kind still hold the earlier answer. The icon has to change from the strike button's
    // to the blast button's, while the style stays 1.
    const i32 isShown = BtlCtrl_GetChangePrompt(0, &icon, &kind, nullptr);
    rules->expect("beam_clash_prompt_preserved",
                  isShown && kind == 1 && icon == BtlCharApi_GetButtonIcon(fighter, kButtonBlast), icon);
}

} // namespace

// Needs a running battle with at least two fighters. checkVanish changes an attack record for
// good, so a new check that strikes should come before it. The result is the number of failures.
i32 Klx_RunRulesRegression()
{
    Rules rules;
    BtlChar *fighter = BtlChar_Get(0), *opponent = BtlChar_Get(1);
    checkTransformations(&rules, fighter);
    checkPrice(&rules, fighter);
    checkDefence(&rules, fighter);
    checkReward(&rules, fighter);
    checkStageMenu(&rules);
    checkAerialClash(&rules, fighter, opponent);
    checkStageChange(&rules);
    checkFlight(&rules, fighter);
    checkVanish(&rules, fighter, opponent);
    checkPrompts(&rules, fighter);
    rules.expectValue("effect_queue_200_and_reuse", Klx_TestEffectUploadQueue(), 0);
    return rules.finish();
}
