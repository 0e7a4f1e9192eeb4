// The computer's fighters, as the tables of the ultimate modes have them.
#pragma once

#include "battle/setup.h"
#include "platform/types.h"

#include <span>

struct TexRecord;

constexpr i32 kAny = 998; // to be drawn at random

struct UbFoeRow {
    static constexpr i32 kNobody = 999;
    static constexpr i32 kNoItem = 999;

    i32 character;
    i32 costume;
    i32 cpuLevel;
    i32 special; // counted from 0, as the other items
    i32 items[7];
};
static_assert(sizeof(UbFoeRow) == 44);

// Other tables name the rows. One that isn't there is nobody.
const UbFoeRow &UbFoe_Get(const UbFoeRow *foes, i32 row);
ItemSet UbFoe_GetItems(const UbFoeRow &foe);

// How many of a battle's rows are somebody.
i32 UbFoe_Count(const UbFoeRow *foes, std::span<const i32> rows);

// The value, or one of 0 to count - 1 when it is kAny.
i32 UbRule_Draw(i32 value, i32 count);

// From the pictures of the fighters, or of their names. Who has none gets the blank one.
TexRecord *UbNames_Get(const void *names, i32 character);
