/*
 * Turns a pair of rates, one for the lowest level and one for the highest, into the percentage for
 * the side's level. Rates of groups go through getGroupRate, which scales both ends by max power
 * or ki first and goes by level last. BtlAi_GetPairRate also reads think.code, so the condition
 * under test must be set before it is called.
 */
#include "ai/rules/rates.h"

#include "ai/record.h"
#include "ai/rules/conditions.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "sys/random.h"

#include <algorithm>

// Level 0 gives lowest and level 29 gives highest: level 10 between 20 and 78 gives 20 + 58 / 29 *
// 10 = 40. A negative level counts as 0. The 0.01 keeps a product that lands just under a whole
// number from losing one in the cast.
i32 BtlAi_ScaleByLevel(i32 level, i32 lowest, i32 highest)
{
    constexpr Real kHighest = 29.0_r;

    return lowest + static_cast<i32>(Real(highest - lowest) / kHighest * Real(std::max(level, 0)) + 0.01_r);
}

i32 BtlAi_GetTypeRate(const BtlAiSide *side, i32 place)
{
    const auto &rates = BtlAi_GetTypeParam(side)->rates;
    return BtlAi_ScaleByLevel(side->level, rates[0][place], rates[1][place]);
}

i32 BtlAi_GetFighterRate(const BtlAiSide *side, i32 place)
{
    const auto &rates = side->param->rates;
    return BtlAi_ScaleByLevel(side->level, rates[0][place], rates[1][place]);
}

static i32 scaled(Real factor, i32 rate)
{
    return static_cast<i32>(factor * Real(rate));
}

void BtlAi_ScaleByGauge(const BtlAiSide *side, i32 *lowest, i32 *highest)
{
    const Real threshold = Real(BtlAi_GetTypeRate(side, BtlAiTypeParam::kPowerThreshold));
    const Real power = Real(BtlCharApi_GetMaxPower(side->objId)) / Real(BtlGauge::kMaxPower) * 100.0_r;
    if (power <= threshold)
        return;
    // Falls from 1 at the threshold to 0 at full power: threshold 60 and power 80 give 0.5. With
    // power at 100 or less, a threshold of 100 has returned above, so this can't divide by zero.
    const Real factor = 1.0_r - (power - threshold) / (100.0_r - threshold);
    *lowest = scaled(factor, *lowest);
    *highest = scaled(factor, *highest);
}

Real BtlAi_GetLowGaugeFactor(const BtlAiSide *side)
{
    const Real ki = Real(BtlCharApi_GetKi(side->objId)) / Real(BtlGauge::kMaxKi) * 100.0_r;
    if (ki >= 40.0_r)
        return 1.0_r;
    const i32 place = ki < 20.0_r ? BtlAiTypeParam::kVeryLowKi : BtlAiTypeParam::kLowKi;
    // The rate is in tenths, so 15 gives a factor of 1.5.
    return Real(BtlAi_GetTypeRate(side, place)) * 0.1_r;
}

static i32 getGroupRate(const BtlAiSide *side, i32 place, bool byGauge, bool byKi)
{
    const auto &rates = BtlAi_GetTypeParam(side)->rates;
    i32 lowest = rates[0][place], highest = rates[1][place];
    if (byGauge)
        BtlAi_ScaleByGauge(side, &lowest, &highest);
    if (byKi) {
        const Real factor = BtlAi_GetLowGaugeFactor(side);
        lowest = scaled(factor, lowest);
        highest = scaled(factor, highest);
    }
    return BtlAi_ScaleByLevel(side->level, lowest, highest);
}

static bool isGroup(i32 group)
{
    return isBetween(group, 0, BtlAiThinkState::kGroups - 1);
}

i32 BtlAi_GetPairRate(const BtlAiSide *side, i32 group, i32 column, i32 table, bool byGauge)
{
    const bool byKi = BtlAi_GetConditionSlot(side->think.code) == kSlotSparesKi;
    // Eight places to a group: group 2, column 3 is place table + 19. A group out of range has a
    // rate of 0.
    return isGroup(group) ? getGroupRate(side, table + 8 * group + column, byGauge, byKi) : 0;
}

i32 BtlAi_GetQuadRate(const BtlAiSide *side, i32 group, i32 column, i32 table, bool byGauge)
{
    return isGroup(group) ? getGroupRate(side, table + 4 * group + column, byGauge, false) : 0;
}

i32 BtlAi_GetLevelRow(i32 level)
{
    constexpr i32 kLevels = 6; // share a row

    return std::clamp(level / kLevels, 0, kLevelRows - 1);
}

i32 BtlAi_Roll()
{
    return static_cast<i32>(Rand_Range(100));
}
