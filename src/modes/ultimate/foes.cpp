/*
 * Reads the tables of foes and names and has an answer for gaps too: nobody, item value 0 or the
 * blank name.
 */
#include "modes/ultimate/foes.h"

#include "sys/files/archive.h"
#include "sys/random.h"

#include <algorithm>

namespace {

constexpr i32 kBlankName = 165;

// The battle's items count from 1, with 0 for none: item 0 becomes 1 and 999 becomes 0.
u16 itemValue(i32 item)
{
    return item == UbFoeRow::kNoItem ? 0 : static_cast<u16>(item + 1);
}

} // namespace

const UbFoeRow &UbFoe_Get(const UbFoeRow *foes, i32 row)
{
    // Static, because the caller gets a reference to it.
    static constexpr UbFoeRow kNobody = {UbFoeRow::kNobody, 0, 0, UbFoeRow::kNoItem, {}};
    const UbFoeRow *found = Archive_FindRow(foes, row);
    return found ? *found : kNobody;
}

ItemSet UbFoe_GetItems(const UbFoeRow &foe)
{
    constexpr i32 kSpecialSlot = 7;
    ItemSet set = {};
    i32 used = 0;
    for (const i32 item : foe.items) {
        // Gaps close up: 4, 999, 9 become 5, 10. Seven items at most leave slot 7 to the special
        // one.
        if (item != UbFoeRow::kNoItem)
            set.items[used++] = itemValue(item);
    }
    set.items[kSpecialSlot] = itemValue(foe.special);
    return set;
}

i32 UbFoe_Count(const UbFoeRow *foes, std::span<const i32> rows)
{
    const auto isNobody = [=](i32 row) { return UbFoe_Get(foes, row).character == UbFoeRow::kNobody; };
    // Somebody after the first nobody isn't counted.
    return static_cast<i32>(std::ranges::find_if(rows, isNobody) - rows.begin());
}

i32 UbRule_Draw(i32 value, i32 count)
{
    return value == kAny ? static_cast<i32>(Rand_Range(static_cast<u32>(count))) : value;
}

TexRecord *UbNames_Get(const void *names, i32 character)
{
    TexRecord *own = Archive_GetTexture(names, character + 1);
    return own ? own : Archive_GetTexture(names, kBlankName);
}
