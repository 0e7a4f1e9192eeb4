// What the next attack, form or member shall be.
#include "actions/attack_rows.h"
#include "actions/decisions.h"
#include "actions/ids.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"

#include <algorithm>
#include <iterator>

// Negative rows and rows from kCount up give null, so callers test the pointer instead of the
// number. Follow-ups rely on this, as -1 stands for none.
static const BtlAtkRow *rowOf(i32 row)
{
    return row >= 0 && row < BtlAtkRow::kCount ? gBtlChars->attackRows + row : nullptr;
}

static i32 chooseCut(const BtlChar *fighter, const BtlAtkRow &row)
{
    constexpr u16 kBySide = 0x20; // of attr

    // With a negative second cut there is nothing to choose, and the first is taken even if it is
    // negative itself.
    if (row.secondCut < 0)
        return row.firstCut;
    // With the attr bit set, a side angle below zero takes the first cut; otherwise the frame
    // decides between the two.
    const bool takesFirst = row.attr & kBySide ? fighter->camera.sideAngle < 0.0_r : BtlChar_FrameMod(2) != 0;
    return takesFirst ? row.firstCut : row.secondCut;
}

// The powered attack wins only at max power, with tables of his own, and if he knows it. A powered
// row of -1 fails BtlAct_TestAttackSkill and so falls back to the plain one.
static i32 chooseFollowUp(const BtlChar *fighter, i32 plain, i32 powered)
{
    const bool isPowered = BtlChar_TestFlag(fighter, kFlagMaxPower) && !BtlChar_UsesCommonTables(fighter);
    return isPowered && BtlAct_TestAttackSkill(fighter, powered) ? powered : plain;
}

i32 BtlAct_TestAttackSkill(const BtlChar *fighter, i32 row)
{
    const BtlAtkRow *attack = rowOf(row);
    if (!attack)
        return 0;
    if (attack->skillSel & BtlAtkRow::kAlwaysKnown)
        return 1;
    // Both sets of feats form one number: plain ones in bits 0 to 31, powered ones from bit 32. A
    // skillSel of 35 thus asks for bit 3 of the powered feats.
    const u64 known = BtlParam_GetFeats(fighter) | static_cast<u64>(BtlParam_GetPoweredFeats(fighter)) << 32;
    // The bound is tested first, because shifting a 64-bit value by 64 or more is undefined.
    return attack->skillSel < 64 && known >> attack->skillSel & 1;
}

// Fills only preparedAttack; fighter->attack stays as it is until BtlAct_LatchAttack. An action
// outside the attack table changes nothing, not even lastAttack.
void BtlAct_PrepareAttack(BtlChar *fighter, i32 action)
{
    const BtlAtkRow *row = rowOf(action - kActionAttack);
    if (!row)
        return;
    BtlAtkSetup *attack = &fighter->preparedAttack;
    attack->attr = row->attr;
    attack->motion = static_cast<i16>(row->motion);
    // The second motion lies two after the first: 100 is followed by 102.
    attack->motion2 = static_cast<i16>(row->motionCount >= 2 ? row->motion + 2 : -1);
    attack->parts = std::max(row->motionCount, i8{1});
    attack->leadIn = row->leadIn;
    attack->cut = static_cast<i8>(chooseCut(fighter, *row));
    attack->firstFollow = static_cast<i8>(chooseFollowUp(fighter, row->firstFollow, row->firstPoweredFollow));
    attack->secondFollow = static_cast<i8>(chooseFollowUp(fighter, row->secondFollow, row->secondPoweredFollow));
    // 15 tenths make a step of 1.5; zero or less means the plain step of 1.
    attack->step = row->stepTenths > 0 ? Real(i32{row->stepTenths}) * 0.1_r : 1.0_r;
    attack->cancelAt = row->cancelAt;
    attack->timeToImpact = 0.0_r;
    attack->approach = Unit_Speed(Real(i32{row->approachSpeed}));
    attack->followFlag = 0;
    fighter->lastAttack = action;
}

void BtlAct_ResetAttack(BtlChar *fighter)
{
    BtlAtkSetup *attack = &fighter->preparedAttack;
    *attack = {};
    // After the clearing these would be 0, which is a valid index, so none has to be written as
    // -1.
    attack->motion = attack->motion2 = attack->cut = attack->firstFollow = attack->secondFollow = -1;
    attack->step = attack->cancelAt = 1.0_r;
    attack->timeToImpact = 15.0_r;
}

void BtlAct_LatchAttack(BtlChar *fighter)
{
    fighter->attack = fighter->preparedAttack;
}

// Another model, but his own motions and voice.
static BtlFormRequest modelOnly(i32 character, i32 costume, i32 formWord)
{
    BtlFormRequest request = {};
    request.slot = request.partner = -1;
    request.motions = request.extras = request.voice = request.extra = -1;
    request.chara = character;
    request.costume = costume;
    request.formWord = formWord;
    return request;
}

void BtlAct_SetFormCurrent(BtlChar *fighter)
{
    const BtlMember *member = BtlMember_GetActive(fighter);
    fighter->formRequest = modelOnly(member->character, member->costume, 1);
}

void BtlAct_SetFormRandom(BtlChar *fighter)
{
    struct Look {
        i32 character, costume;
    };
    constexpr Look kLooks[] = {{1, 0}, {13, 2}, {25, 1}, {29, 1}, {24, 0}, {89, 0}};

    // The divisor comes from the array itself, so a look can be added without changing this line.
    const Look &look = kLooks[BtlChar_FrameMod(std::size(kLooks))];
    fighter->formRequest = modelOnly(look.character, look.costume, 0);
}

void BtlAct_PrepareSwitch(BtlChar *fighter)
{
    constexpr i32 kSharedForm = 86; // the character whose motions fit all who use the shared tables

    const i32 index = BtlMember_GetSwitchTarget(fighter);
    const BtlMember *member = BtlMember_Get(fighter, index);
    // Only the motions' models are swapped for the shared character; the request still names the
    // member's own character and costume.
    const i32 model = member->gauge.commonTables ? kSharedForm : member->character;
    fighter->switchRequest = {index, member->character, member->costume, member->gauge.variant, {model, model, model}};
}
