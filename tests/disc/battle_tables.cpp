#include "tests/disc/battle_tables.h"

#include "actions/attack_rows.h"
#include "battle/fighter/record.h"
#include "objects/files.h"

namespace {

constexpr i32 kCharacters = 250;

template <class T>
Bytes repeated(const T &row, i32 count)
{
    Bytes rows;
    for (i32 i = 0; i < count; i++)
        rows.put(row);
    return rows;
}

} // namespace

Bytes writeMotionFlags()
{
    constexpr u32 kKiRegenerates = 0x10000, kBlastGrows = 0x20000; // the fighter rests
    constexpr u32 kMayEvade = 1, kLiesDown = 0x800;
    constexpr struct {
        i32 first, last;
        u32 flags;
    } kFlags[] = {
        {0, 1, kKiRegenerates | kBlastGrows | kMayEvade},   // he stands, and
        {38, 39, kKiRegenerates | kBlastGrows | kMayEvade}, // hovers
        {183, 183, kKiRegenerates},
        {212, 212, kKiRegenerates},
        {202, 207, kLiesDown},
        {210, 211, kKiRegenerates | kLiesDown},
        {213, 216, kLiesDown},
    };

    Bytes flags = repeated(u32{0}, BtlObjFiles::kMotions);
    for (const auto &range : kFlags) {
        for (i32 motion = range.first; motion <= range.last; motion++)
            flags.set(4 * static_cast<u32>(motion), range.flags);
    }
    return flags;
}

Bytes writeVoiceTable()
{
    return repeated(BtlVoiceRow{0, 1, 1.0_r}, BtlChar::kVoices);
}

// All are single blows with the motions of the rush.
Bytes writeAttackRows()
{
    constexpr i32 kRushMotion = 55, kRushMotions = 10;
    constexpr i32 kFirstRecord = 101; // of the fighters' attacks; these are the last ones

    BtlAtkRow row{};
    row.approachSpeed = 60;
    row.motionCount = 1;
    row.cancelAt = 0.6_r;
    row.followA = row.followB = row.poweredFollowA = row.poweredFollowB = -1;
    row.cutA = row.cutB = -1;
    row.skillSel = BtlAtkRow::kAlwaysKnown;

    Bytes rows;
    for (i32 i = 0; i < BtlAtkRow::kCount; i++) {
        row.atkRecord = static_cast<u8>(kFirstRecord + i);
        row.motion = static_cast<u16>(kRushMotion + i % kRushMotions);
        rows.put(row);
    }
    return rows;
}

Bytes writeGaugeRows()
{
    return repeated(BtlGaugeRow{40000, 60000, 0, 3}, kCharacters);
}

Bytes writePromptRows()
{
    constexpr u8 kButton = 2;
    Bytes rows;
    for (u8 direction = 0; direction < 4; direction++)
        rows.put(BtlPromptRow{{kButton, kButton}, direction, {}});
    return rows;
}
