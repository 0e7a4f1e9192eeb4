// The attacks that all fighters share: what brings them to the target, how they strike, and what follows.
#include "actions/attack_records.h"
#include "actions/attack_rows.h"
#include "actions/melee/attacks.h"
#include "tests/disc/other_disc.h"

namespace {

constexpr i32 kNone = -1;

// Only later rows follow, so that a combo ends.
i32 drawFollowUp(ThemeDraw &d, i32 row)
{
    return row + 1 == BtlAtkRow::kCount || d.chance(40) ? kNone : d.between(row + 1, BtlAtkRow::kCount - 1);
}

void drawBlow(ThemeDraw &d, BtlAtkRow *attack, i32 row)
{
    constexpr i32 kFirstStrike = 55, kLastStrike = 110; // motions; the second one is the next but one
    constexpr i32 kFirstRecord = 87, kCuts = 30;        // throws have the records before it
    constexpr u32 kCutsBySide = 0x20;
    constexpr u32 kAttributes = kAtkThenDash | kAtkThenVanish | kAtkThenRush | kAtkThenQuickRush | kAtkThenFinish |
                                kAtkKeepsCut | kAtkEndsCutOnHit | kAtkSnapsCamera | kAtkIdlesAfterMiss | kCutsBySide;

    d.set(&attack->approachSpeed, d.chance(30) ? 0 : d.between(10, 255));
    d.set(&attack->leadIn, d.chance(50) ? 0 : d.between(1, 9));
    d.set(&attack->inputPredicate, d.between(0, 9));
    d.set(&attack->atkRecord, d.between(kFirstRecord, BtlAtkRecord::kCount - 1));
    d.set(&attack->motionCount, d.between(0, 2));
    d.set(&attack->counterKind, d.chance(80) ? 0 : d.between(1, 8));
    d.set(&attack->motion, d.between(kFirstStrike, kLastStrike));
    d.set(&attack->cancelAt, d.between(0.f, 1.f));
    d.set(&attack->stepTenths, d.chance(50) ? 0 : d.between(5, 30));
    for (i8 *next :
         {&attack->firstFollow, &attack->secondFollow, &attack->firstPoweredFollow, &attack->secondPoweredFollow})
        d.set(next, drawFollowUp(d, row));
    for (i8 *cut : {&attack->firstCut, &attack->secondCut})
        d.set(cut, d.chance(60) ? kNone : d.between(0, kCuts));
    d.set(&attack->skillSel, d.chance(50) ? i32{BtlAtkRow::kAlwaysKnown} : d.between(0, 63));
    d.set(&attack->attr, d.flags(d.flags(kAttributes)));
}

void drawBlows(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kBattlePack = 2, kRows = 7;

    auto *rows = disc.record<BtlAtkRow>(kBattlePack, kRows);
    for (i32 row = 0; row < BtlAtkRow::kCount; row++)
        drawBlow(d, &rows[row], row);
}

const DiscTheme blows("blows", drawBlows);

} // namespace
