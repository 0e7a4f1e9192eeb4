#include "actions/ids.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/hits/responses.h"

#include <algorithm>
#include <iterator>

struct ActionBits {
    i16 first, last;
    i16 bit;
};

static constexpr ActionBits kActionBits[] = {
    {25, 25, 7},    {36, 36, 45},   {37, 37, 41},   {38, 38, 42},   {40, 40, 43},   {42, 42, 43},   {52, 52, 35},
    {66, 66, 46},   {68, 68, 9},    {71, 76, 10},   {83, 87, 11},   {90, 93, 8},    {94, 94, 18},   {95, 95, 19},
    {96, 96, 20},   {97, 97, 21},   {98, 98, 22},   {99, 99, 23},   {100, 101, 25}, {102, 102, 24}, {107, 111, 37},
    {112, 112, 0},  {115, 115, 1},  {116, 116, 2},  {119, 119, 3},  {123, 124, 27}, {126, 126, 4},  {128, 128, 5},
    {130, 130, 6},  {132, 133, 31}, {144, 144, 29}, {147, 147, 33}, {150, 150, 34}, {153, 153, 32}, {155, 155, 28},
    {162, 162, 36}, {174, 174, 12}, {175, 175, 13}, {176, 176, 14}, {177, 177, 15}, {178, 178, 16}, {179, 179, 17},
    {180, 180, 26}, {182, 182, 30}, {215, 215, 44},
};

void BtlColl_ClearActionBits(BtlChar *fighter)
{
    fighter->actionBits = 0;
    fighter->framesToReach = -1;
}

void BtlColl_AddActionBit(BtlChar *fighter, i32 action)
{
    const auto row = std::ranges::find_if(
        kActionBits, [=](const ActionBits &bits) { return action >= bits.first && action <= bits.last; });
    if (row != std::end(kActionBits))
        fighter->actionBits |= u64{1} << row->bit;
}

void BtlColl_SetFramesToReach(BtlChar *fighter, Real fraction)
{
    constexpr Real kStands = 0.01_r, kAlmostOne = Real::fromBits(0x3F7D70A3);

    const Real left = fraction * BtlAnim_GetLength(fighter) - BtlAnim_GetFrame(fighter);
    const Real step = BtlAnim_GetStep(fighter);
    if (left > 0.0_r && step >= kStands)
        fighter->framesToReach = static_cast<i32>(left / step + kAlmostOne);
}
