/*
 * Finds the choice that a condition stands for, and the percentage that the fighter's type gives
 * it. The tables of choices and the type's rates share one layout, so a cell's row and column in
 * the one lead to its rate in the other. Rows go by group of situations or, for two of the kinds,
 * by the sub-group in think.sub. AiThink_GetWeight needs a column such as AiThink_FindWeightColumn
 * returns, while AiThink_BuildTotals adds up whole rows, leaving out what the fighter has no means
 * for.
 */
#include "ai/rules/columns.h"

#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "ai/data.h"
#include "ai/record.h"
#include "ai/rules/rates.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "sys/disc_table.h"

#include <algorithm>
#include <iterator>

constexpr i32 kGroups = BtlAiThinkState::kGroups, kSubGroups = BtlAiThinkState::kSubGroups;
constexpr i32 kActs = 24, kAnswerGroups = 20;

DISC_TABLE u8 gAiBasicChoices[kGroups][8]; // the basic choices
DISC_TABLE u8 gAiKind0Choices[kGroups][8]; // the next six by kind
DISC_TABLE u8 gAiKind1Choices[kGroups][8];
DISC_TABLE u8 gAiKind2Choices[kGroups][4];
DISC_TABLE u8 gAiKind3Choices[kAnswerGroups][8];
DISC_TABLE u8 gAiKind4Choices[kGroups][4];
DISC_TABLE u8 gAiKind5Choices[kSubGroups][8];
DISC_TABLE u8 gAiFollowUpCodes[kActs]; // follow-ups

// Codes of the conditions that ask for a choice: the first one's.
constexpr i32 kFirstBasicCode = 35, kFirstCode = 40;

struct ColumnKind {
    const u8 *choices;
    i32 rows, columns;
    bool bySubGroup;
};
// The index is the kind, as in think.column and BtlAiTypeParam::kColumns, so the order must agree
// with both.
static const ColumnKind kKinds[kColumnKinds] = {
    {gAiKind0Choices[0], kGroups, 8, false}, {gAiKind1Choices[0], kGroups, 8, false},
    {gAiKind2Choices[0], kGroups, 4, false}, {gAiKind3Choices[0], kAnswerGroups, 8, true},
    {gAiKind4Choices[0], kGroups, 4, false}, {gAiKind5Choices[0], kSubGroups, 8, true},
};

i32 AiThink_GetGroupClass(BtlAiSituation situation)
{
    using enum BtlAiSituation;
    // The place in this list is the row in the tables by group: kFreeClose is row 0, kSightBlocked
    // row 13. A situation that isn't listed gives 14, which is no row.
    constexpr BtlAiSituation kSituations[kGroups] = {
        kFreeClose,     kFreeMiddle, kFreeFar,         kPoweredClose,  kPoweredMiddle,  kPoweredFar, kBehindTarget,
        kTargetStunned, kTargetHit,  kTargetFallsHard, kTargetDownFar, kTargetDownNear, kSteep,      kSightBlocked};

    return static_cast<i32>(std::ranges::find(kSituations, situation) - kSituations);
}

static i32 findColumn(const u8 *row, i32 columns, i32 value)
{
    const u8 *found = std::find(row, row + columns, value);
    return found == row + columns ? -1 : static_cast<i32>(found - row);
}

// -2 means that there is no group, -1 that the group's row lacks the value. The caller must keep
// group within 0 to kGroups.
i32 AiThink_FindBasicColumn(i32 group, i32 value)
{
    if (group == kGroups)
        return -2;
    return value < 0 ? -1 : findColumn(gAiBasicChoices[group], 8, value);
}

i32 AiThink_FindWeightColumn(const BtlAiSide *side)
{
    const BtlAiThinkState &think = side->think;
    // Codes from 40 up are choices counted from 0, so code 92 is looked up as choice 52. With no
    // group (14), the row check below gives -1.
    if (think.code < kFirstCode || !isBetween(think.column, 0, kColumnKinds - 1))
        return -1;
    const ColumnKind &kind = kKinds[think.column];
    const i32 row = kind.bySubGroup ? think.sub : think.group;
    return isBetween(row, 0, kind.rows - 1)
               ? findColumn(kind.choices + row * kind.columns, kind.columns, think.code - kFirstCode)
               : -1;
}

i32 AiThink_GetSubRate(const BtlAiSide *side, i32 column, i32 table)
{
    const i32 row = side->think.sub;
    // Rows are eight wide: sub 2 and column 3 read the rate at table + 19.
    return isBetween(row, 0, kAnswerGroups - 1) ? BtlAi_GetTypeRate(side, table + 8 * row + column) : 0;
}

i32 AiThink_GetAnswerRate(const BtlAiSide *side, i32 column, i32 table)
{
    return isBetween(side->think.sub, 0, kSubGroups - 1) ? AiThink_GetSubRate(side, column, table) : 0;
}

// Neither think.column nor column is checked here, so both must be valid; a -1 from the search has
// to be dealt with before.
i32 AiThink_GetWeight(const BtlAiSide *side, i32 column, bool byGauge)
{
    const i32 kind = side->think.column, table = BtlAiTypeParam::kColumns[kind];
    // Only kind 5 has four rows. It must be caught before the next test, which it would pass as
    // well and which lets through rows up to 19.
    if (kKinds[kind].rows == kSubGroups)
        return AiThink_GetAnswerRate(side, column, table);
    if (kKinds[kind].bySubGroup)
        return AiThink_GetSubRate(side, column, table);
    return kKinds[kind].columns == 4 ? BtlAi_GetQuadRate(side, side->think.group, column, table, byGauge)
                                     : BtlAi_GetPairRate(side, side->think.group, column, table, byGauge);
}

i32 AiThink_HasMoveKind(const BtlAiSide *side, i32 kind)
{
    const auto &kinds = BtlCharApi_GetMoveTable(side->objId)->oppKind;
    return std::ranges::find(kinds, kind) != std::end(kinds);
}

i32 AiThink_HasSkillKind(const BtlAiSide *side, i32 kind)
{
    const auto &kinds = BtlCharApi_GetSkillTable(side->objId)->oppKind;
    return std::ranges::find(kinds, kind) != std::end(kinds);
}

i32 AiThink_HasAbility(const BtlAiSide *side, u32 bits)
{
    return (BtlCharApi_GetPoweredFeats(side->objId) & bits) != 0;
}

// The value is a choice, that is, a condition's code less 40. 52 to 60 ask for move kinds 0 to 8,
// and 61 to 67 for skill kinds 0 to 6; a value not named here needs nothing. Test the result for
// zero, since choice 0 returns the bare flag bit and not 1.
i32 AiThink_IsCodeUsable(const BtlAiSide *side, i32 value)
{
    constexpr i32 kFirstMove = 52, kLastMove = 60, kFirstSkill = 61, kLastSkill = 67;

    if (isBetween(value, kFirstMove, kLastMove))
        return AiThink_HasMoveKind(side, value - kFirstMove);
    if (isBetween(value, kFirstSkill, kLastSkill))
        return AiThink_HasSkillKind(side, value - kFirstSkill);
    switch (value) {
    case 0:
        return BtlCharApi_GetFeats(side->objId) & BtlParamBlock::kFeatStepIn;
    case 73:
        return AiThink_HasSkillKind(side, 3);
    case 74:
        return AiThink_HasSkillKind(side, 1) || AiThink_HasSkillKind(side, 2);
    case 82:
        return AiThink_HasAbility(side, BtlParamBlock::kPoweredLongRush);
    case 83:
        return AiThink_HasAbility(side, BtlParamBlock::kPoweredFullSmash);
    case 84:
        return AiThink_HasAbility(side, 1 << 5);
    case 85:
        return AiThink_HasAbility(side, BtlParamBlock::kPoweredVanishDash);
    }
    return 1;
}

i32 AiThink_SumRates(const BtlAiSide *side, i32 kind, i32 row, bool onlyUsable)
{
    const i32 columns = kKinds[kind].columns;
    i32 sum = 0;
    // Counts through the table as one long row, so the same number finds the choice and its rate:
    // row 3 of a kind with four columns is 12 to 15.
    for (i32 place = row * columns; place < (row + 1) * columns; place++)
        if (!onlyUsable || AiThink_IsCodeUsable(side, kKinds[kind].choices[place]))
            sum += BtlAi_GetTypeRate(side, BtlAiTypeParam::kColumns[kind] + place);
    return sum;
}

void AiThink_BuildTotals(BtlAiSide *side)
{
    BtlAiThinkState *think = &side->think;
    // The sums are kept in bytes, so a row may not exceed 255. They fit the kit that the fighter
    // has now and must be built again when it changes.
    for (i32 kind = 0; kind < 3; kind++)
        for (i32 group = 0; group < kGroups; group++)
            think->ranges[kind][group] = static_cast<u8>(AiThink_SumRates(side, kind, group, true));
    for (i32 i = 0; i < kSubGroups; i++)
        think->subRange[i] = static_cast<u8>(AiThink_SumRates(side, kAnswerKind, i, true));
}

i32 AiThink_GetActRate(const BtlAiSide *side, i32 code)
{
    // Goes from the end, so if two acts share a code, the later one's rate counts.
    for (i32 act = kActs - 1; act >= 0; act--)
        if (gAiFollowUpCodes[act] + kFirstCode == code)
            return BtlAi_GetTypeRate(side, BtlAiTypeParam::kActs + act);
    return -1;
}
