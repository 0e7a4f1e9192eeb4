/*
 * Notes on a fighter which kinds of action he has used, as bits, and in how many frames his blow
 * will land. A table maps ranges of action numbers to bits. Added bits pile up until
 * BtlColl_ClearActionBits empties them, along with the frame estimate.
 */
#include "actions/ids.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/hits/responses.h"

#include <algorithm>
#include <iterator>

// Covers count action numbers in a row, starting at first; they all share the one bit.
struct ActionBit {
    i16 bit;
    i16 first;
    i16 count = 1;
};

// The first row that fits is used, so ranges shouldn't overlap. A bit may have several rows, as 43
// does, but must stay below 64.
static constexpr ActionBit kActionBits[] = {
    {0, kActionAfterFinishDownOther},
    {1, kActionAfterFinishCharged},
    {2, kActionAfterFinishPlainOther},
    {3, kActionAfterKickOther},
    {4, kActionAfterFinishPlain},
    {5, kActionAfterFinishDown},
    {6, kActionAfterFinishLast},
    {7, kActionHomingDash},
    {8, kActionVanishSmash, 4},
    {9, kActionRush},
    {10, kActionSmash, 6},
    {11, kActionDashSmash, 5},
    {12, kActionKiBlast},
    {13, kActionChargedKiBlast},
    {14, kActionDashKiBlast},
    {15, kActionDashChargedKiBlast},
    {16, kActionDownKiBlast},
    {17, kActionDownChargedKiBlast},
    {18, kActionRushFinish},
    {19, kActionRushFinishDown},
    {20, kActionRushFinishPlain},
    {21, kActionRushFinishPlain + 1},
    {22, kActionRushFinishPlain + 2},
    {23, kActionFollowStrike},
    {24, kActionRushFinishBurst},
    {25, kActionRushFinishOdd, 2},
    {26, kActionGrabDash},
    {27, kActionAfterFifthBlow, 2},
    {28, kActionPursuit},
    {29, kActionAfterCircleDash},
    {30, kActionStandingGrab},
    {31, kActionAfterFinishEven, 2},
    {32, kActionVolleyDash},
    {33, kActionSteepStrike},
    {34, kActionAfterFinishChargedOther},
    {35, kActionRushDash},
    {36, kActionAfterLunge},
    {37, kActionDashStrike, 5},
    {41, kActionRecoverGround},
    {42, kActionRecoverGround + 1},
    {43, kActionRecoverToTarget},
    {43, kActionRecoverWallToTarget},
    {44, kActionBlowRecover},
    {45, kActionVanishBehind},
    {46, kActionBurst},
};

void BtlColl_ClearActionBits(BtlChar *fighter)
{
    fighter->actionBits = 0;
    // Stands for no estimate.
    fighter->framesToReach = -1;
}

void BtlColl_AddActionBit(BtlChar *fighter, i32 action)
{
    const auto row = std::ranges::find_if(
        kActionBits, [=](const ActionBit &row) { return action >= row.first && action < row.first + row.count; });
    // An action without a row changes nothing. The 1 has to be 64 bits wide, since the bits go
    // beyond 31.
    if (row != std::end(kActionBits))
        fighter->actionBits |= u64{1} << row->bit;
}

void BtlColl_SetFramesToReach(BtlChar *fighter, Real fraction)
{
    constexpr Real kStands = 0.01_r, kAlmostOne = Real::fromBits(0x3F7D70A3);

    // Animation frames until the given fraction of its length, where the blow lands.
    const Real left = fraction * BtlAnim_GetLength(fighter) - BtlAnim_GetFrame(fighter);
    const Real step = BtlAnim_GetStep(fighter);
    // If that point has passed or the animation stands, the earlier value stays.
    if (left > 0.0_r && step >= kStands)
        fighter->framesToReach = static_cast<i32>(left / step + kAlmostOne);
}
