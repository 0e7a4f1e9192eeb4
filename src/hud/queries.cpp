/*
 * Answers the display's questions about the battle, by looking up the fighter of a side and
 * turning his flags, pad and technique slots into plain numbers. Signs that should start something
 * once go through findMoving, which finds nobody while the fighter stands still; other states are
 * read directly. The functions for change, technique and switch prompts serve only fighters led by
 * people, and fill their results only when they return 1. Technique prompts are split by layout,
 * so for one fighter at most one of those two functions answers. BtlCtrl_SetCpuLevel goes the
 * other way and writes to the fighter.
 */
#include "hud/queries.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/ids.h"
#include "actions/super/records.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/fighter/input_ids.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "battle/queries/query.h"
#include "battle/sequence.h"
#include "hud/prompts.h"
#include "main/progress.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <bit>
#include <iterator>

namespace {

constexpr i32 kAlternativeLayout = 1; // of the buttons; it has prompts of its own

constexpr i32 kFirstTechnique = 2, kLastTechnique = 4;

// Unlike testMoving, this also reports the flag while the fighter stands still.
i32 testFlag(i32 side, i32 flag)
{
    return BtlQuery_Side(side, BtlChar_TestFlag, flag);
}

// While he does, his flags for one frame stay up, and what they start would start again and again.
i32 standsStill(const BtlChar *fighter)
{
    // A frozen fighter stands still alone, but a pause or a change of stage holds both sides.
    return BtlChar_IsFrozen(fighter) || gBattleWork.flags & (BattleWork::kPaused | BattleWork::kSwapsStage);
}

const BtlChar *findMoving(i32 side)
{
    const BtlChar *fighter = BtlChar_FindBySide(side);
    return fighter && !standsStill(fighter) ? fighter : nullptr;
}

i32 testMoving(i32 side, i32 flag)
{
    const BtlChar *fighter = findMoving(side);
    return fighter && BtlChar_TestFlag(fighter, flag);
}

i32 isRaised(i32 side, i32 flag)
{
    const BtlChar *fighter = findMoving(side);
    return fighter && BtlChar_IsFlagRaised(fighter, flag);
}

// The groups are 0 for attack, 1 for defence, 2 for speed and 3 for technique.
i32 getStatMod(i32 side, i32 group)
{
    return BtlQuery_Side(side, BtlStat_GetMod, group);
}

i32 layoutOf(const BtlChar *fighter)
{
    return BtlChar_GetPad(fighter)->lastStatus;
}

// Callers may pass null for a result they don't need.
template <class T>
void put(T *out, T value)
{
    if (out)
        *out = value;
}

// Prompts are for people.
const BtlChar *findPlayer(i32 side)
{
    const BtlChar *fighter = BtlChar_FindBySide(side);
    return fighter && !fighter->aiDriven ? fighter : nullptr;
}

// -1 for none.
i32 iconOf(const BtlChar *fighter, i32 button)
{
    constexpr i32 kFirstShoulder = 8, kShoulders = 4; // bits of the pad

    // The lowest bit of the player's own assignment decides: bit 10 gives 10 - 8 = 2, so icon
    // 1002, which is L1. With no bit set the count is the width of the type, which lies beyond the
    // shoulders and leads to the ordinary icon.
    const i32 shoulder = std::countr_zero(fighter->input.remap[button]) - kFirstShoulder;
    return shoulder >= 0 && shoulder < kShoulders ? kShoulderIcons + shoulder
                                                  : BtlCharApi_GetButtonIcon(fighter, button);
}

// A technique that takes the place of the one that runs, while it may.
bool offersSwitch(const BtlChar *fighter)
{
    // Slots 0 and 1 are skills, so only slots from 2 up can be offered here.
    return fighter->livePromptSlot >= kFirstTechnique && !BtlChar_TestFlag(fighter, kFlagPromptHeld) &&
           !BtlChar_TestFlag(fighter, kFlagSuperUsed);
}

} // namespace

BtlObj *BtlCtrl_GetObj(i32 side)
{
    return BtlQuery_Side(side, BtlChar_GetObj);
}

i32 BtlCtrl_StandsStill(i32 side)
{
    return BtlQuery_Side(side, standsStill);
}

i32 BtlCtrl_GetNewDamage(i32 side)
{
    // The side is the one that deals the damage, but the number is kept with its opponent. So it
    // is the opponent who must not stand still.
    const BtlChar *target = BtlQuery_Side(side, BtlOpp_Get);
    return target && !standsStill(target) ? target->combo.newDamage : 0;
}

i32 BtlCtrl_GetComboText(i32 side)
{
    constexpr i32 kSlots = 5;

    // The captions' flags follow one another, and the lowest slot whose flag is up wins.
    for (i32 slot = 0; slot < kSlots; slot++)
        if (testMoving(side, kFlagSlotCaption + slot))
            return slot;
    return -1;
}

i32 BtlCtrl_GetClashCount(i32 side)
{
    return BtlQuery_Side(side, &BtlChar::clashCount);
}

i32 BtlCtrl_IsMaxPowerNew(i32 side)
{
    return isRaised(side, kFlagMaxPower);
}

i32 BtlCtrl_TestFlag71(i32 side)
{
    return testMoving(side, kFlagCounterHit);
}

i32 BtlCtrl_IsLockOnNew(i32 side)
{
    // Outside the fight itself a new lock-on isn't reported.
    return BtlSeq_GetState() == BtlSeqWork::kFighting && isRaised(side, kFlagLockedOn);
}

i32 BtlCtrl_HitFirst(i32 side)
{
    return testMoving(side, kFlagFirstHit);
}

i32 BtlCtrl_IsPromptAnswered(i32 side)
{
    return isRaised(side, kFlagPromptAnswered);
}

i32 BtlCtrl_IsPromptAccepted(i32 side)
{
    return isRaised(side, kFlagPromptAccepted);
}

i32 BtlCtrl_IsDead(i32 side)
{
    return BtlQuery_Side(side, BtlChar_IsDead);
}

i32 BtlCtrl_IsModelNew(i32 side)
{
    return testFlag(side, kFlagModelReplaced);
}

i32 BtlCtrl_IsSwitching(i32 side)
{
    const BtlChar *fighter = BtlChar_FindBySide(side);
    const i32 action = fighter ? BtlAct_GetCurrent(fighter) : -1;
    // Relies on the switch actions being numbered in a row, from the first leaving to the last
    // flying in.
    return action >= kActionSwitchLeave && action <= kActionKoSwitchFlyIn;
}

i32 BtlCtrl_ChosePreviousMember(i32 side)
{
    return testFlag(side, kFlagPreviousMember);
}

i32 BtlCtrl_ChoseNextMember(i32 side)
{
    return testFlag(side, kFlagNextMember);
}

// This and BtlCtrl_MustMash divide the layouts between them, so at most one of them holds for a
// fighter.
i32 BtlCtrl_MustMashAlt(i32 side)
{
    const BtlChar *fighter = BtlChar_FindBySide(side);
    return fighter && layoutOf(fighter) == kAlternativeLayout && BtlChar_TestFlag(fighter, kFlagMustMash);
}

i32 BtlCtrl_MustMash(i32 side, i32 *layout)
{
    const BtlChar *fighter = BtlChar_FindBySide(side);
    if (!fighter || layoutOf(fighter) == kAlternativeLayout)
        return 0;
    // The layout is filled in even when the flag is down and the result is 0.
    put(layout, layoutOf(fighter));
    return BtlChar_TestFlag(fighter, kFlagMustMash);
}

i32 BtlCtrl_GetAttackMod(i32 side)
{
    return getStatMod(side, 0);
}

i32 BtlCtrl_GetDefenceMod(i32 side)
{
    return getStatMod(side, 1);
}

i32 BtlCtrl_GetSpeedMod(i32 side)
{
    return getStatMod(side, 2);
}

i32 BtlCtrl_GetTechniqueMod(i32 side)
{
    return getStatMod(side, 3);
}

i32 BtlCtrl_GetChangePrompt(i32 side, i32 *icon, i32 *kind, i32 *layout)
{
    // The last one that holds counts.
    constexpr struct {
        i32 flag, button, kind;
    } kPrompts[] = {
        {kFlagBlowClash, kButtonStrike, 1},          {kFlagMashPrompt, kButtonGuard, 1},
        {kFlagStrugglePrompt, kButtonBlast, 1},      {kFlagExchangePrompt, kButtonCircle, 2},
        {kFlagExchangePrompt + 1, kButtonCross, 2},  {kFlagExchangePrompt + 2, kButtonTriangle, 2},
        {kFlagExchangePrompt + 3, kButtonSquare, 2},
    };

    const BtlChar *fighter = findPlayer(side);
    if (!fighter)
        return 0;
    i32 shownIcon = -1, shownKind = -1;
    // With kFlagBlowClash and the last exchange flag both up, the square button with kind 2 is
    // shown. The order of the table is thus an order of rank, and a new entry has to be put in at
    // its place.
    for (const auto &prompt : kPrompts) {
        if (!BtlChar_TestFlag(fighter, prompt.flag))
            continue;
        shownIcon = iconOf(fighter, prompt.button);
        shownKind = prompt.kind;
    }
    // If the flag that counts has no icon, there is no prompt, even when an earlier flag had one.
    if (shownIcon < 0)
        return 0;
    put(icon, shownIcon);
    put(kind, shownKind);
    put(layout, layoutOf(fighter));
    return 1;
}

i32 BtlCtrl_GetTechPromptAlt(i32 side, i32 *row, i32 *buttons, i32 *slot)
{
    constexpr i32 kOtherPrompts[] = {kFlagMashPrompt,         kFlagStrugglePrompt,     kFlagExchangePrompt,
                                     kFlagExchangePrompt + 1, kFlagExchangePrompt + 2, kFlagExchangePrompt + 3,
                                     kFlagNoTechniquePrompt};
    constexpr i32 kMostButtons = 3;

    const BtlChar *fighter = findPlayer(side);
    if (!fighter || layoutOf(fighter) != kAlternativeLayout)
        return 0;
    // Any of these prompts or the ban on technique prompts takes precedence.
    if (std::any_of(std::begin(kOtherPrompts), std::end(kOtherPrompts),
                    [=](i32 flag) { return BtlChar_TestFlag(fighter, flag); }))
        return 0;

    // Without a technique held, the prompt is about switching to the live one; otherwise it is
    // about the one that is held.
    const bool isSwitch = fighter->heldTechSlot < kFirstTechnique;
    const i32 shown = isSwitch ? fighter->livePromptSlot : fighter->heldTechSlot;
    // The cooldown belongs to the last branch only: it hides a held technique, but not a switch.
    // Past this line the slot is at least kFirstTechnique in both cases.
    if (isSwitch ? !offersSwitch(fighter) : !BtlAct_CanUseTechnique(fighter, shown) || fighter->techCooldown > 0)
        return 0;
    // The row keeps two numbers: index 0 for a technique that is held, 1 for a switch.
    const i32 count = BtlSuper_GetPromptRow(fighter, shown)->buttons[isSwitch];
    put(row, BtlSuper_GetPromptRowIndex(fighter, shown));
    // More than three buttons are reported as 0, but the prompt still counts as there.
    put(buttons, count <= kMostButtons ? count : 0);
    put(slot, shown);
    return 1;
}

i32 BtlCtrl_GetSwitchPrompt(i32 side, i32 icons[2], i32 *count, i32 *kind, i32 *layout, i32 *slot)
{
    constexpr i32 kDirections = 4;

    // The counterpart of BtlCtrl_GetTechPromptAlt for the other layouts. It covers only the
    // switch, so a held technique ends it.
    const BtlChar *fighter = findPlayer(side);
    if (!fighter || layoutOf(fighter) == kAlternativeLayout || fighter->heldTechSlot >= kFirstTechnique ||
        !offersSwitch(fighter))
        return 0;

    i32 shown[2], number = 0, shownKind = 0;
    const auto add = [&](i32 button) { shown[number++] = iconOf(fighter, button); };
    const i32 direction = BtlSuper_GetPromptRow(fighter, fighter->livePromptSlot)->direction;
    // Charging comes before repeating, and both replace the direction and strike. A direction of 4
    // or more adds nothing, so the function can return 1 with a count of 0.
    if (BtlChar_TestFlag(fighter, kFlagChargePrompt)) {
        add(kButtonBlast);
        shownKind = 2;
    } else if (BtlChar_TestFlag(fighter, kFlagRepeatPrompt)) {
        add(kButtonBlast);
        shownKind = 1;
    } else if (direction < kDirections) {
        // Needs the four direction buttons to be numbered in a row, in the same order as the
        // directions.
        add(kButtonUp + direction);
        add(kButtonStrike);
    }
    // One button without an icon hides the whole prompt, as half an input would mislead.
    if (std::any_of(shown, shown + number, [](i32 icon) { return icon < 0; }))
        return 0;
    put(count, number);
    put(kind, shownKind);
    put(layout, layoutOf(fighter));
    put(slot, fighter->livePromptSlot);
    // Writes only as many icons as the count says, up to two; the rest of the caller's array stays
    // as it was.
    if (icons)
        std::copy_n(shown, number, icons);
    return 1;
}

i32 BtlCtrl_TestProgressFrameBit()
{
    constexpr i32 kBits = 64;

    const BtlChar *fighter = BtlChar_FindBySide(0);
    // The remainder is taken first, then the shift, then the lowest bit: lesson 70 reads bit 6.
    return Battle_GetMode() == kModeLesson && gProgress && fighter &&
           fighter->frameBits >> gProgress->lesson % kBits & 1;
}

i32 BtlCtrl_CountBeaten()
{
    const BtlChar *opponent = BtlChar_FindBySide(1);
    if (Battle_GetMode() != kModePool || !opponent)
        return 0;
    const BattlePool *pool = Battle_GetPool();
    // The opponent now fighting counts as soon as none of his members is alive. At index 3 of 5
    // the result is 3 until then and 4 after it, and it never passes the pool's count.
    return std::min(pool->index + !BtlMember_CountAlive(opponent), pool->count);
}

i32 BtlCtrl_CanUseTechnique(i32 actor, i32 slot)
{
    const BtlChar *fighter = BtlChar_FindBySide(actor);
    if (!fighter || slot < 0 || slot > kLastTechnique)
        return 0;
    // Slots 0 and 1 are asked as skills, 2 to 4 as techniques.
    return slot < kFirstTechnique ? BtlAct_CanUseSkill(fighter, slot) : BtlAct_CanUseTechnique(fighter, slot);
}

void BtlCtrl_SetCpuLevel(i32 actor, i32 level)
{
    BtlChar *fighter = BtlChar_FindBySide(actor);
    // Sets the level for the whole team, not only the member who fights now. The test for a
    // fighter is part of the loop's condition, so an empty side does nothing.
    for (i32 i = 0; fighter && i < fighter->memberCount; i++)
        fighter->members[i].cpuLevel = level;
}

i32 BtlCtrl_UsesCommonTables(i32 actor)
{
    return BtlQuery_Side(actor, BtlChar_UsesCommonTables);
}
