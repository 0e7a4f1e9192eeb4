/*
 * Holds the balance adjustments of single characters and hands them out by character number. A
 * short list names only the characters that differ, and the compiler unfolds it into a table with
 * one row per number, so that a lookup is plain indexing. Fighters reach their row through the
 * character of their object; the melee damage in attack_records.cpp is scaled that way. The rows
 * are constant and shared by all fighters of the same character.
 */
#include "actions/balance.h"

#include "battle/fighter.h"
#include "objects/object.h"

#include <array>

namespace {

// One row for each value a u8 can have, so no `character` in the list below can index past the
// table.
constexpr i32 kCharacters = 256;

// One character's differences. Fields that an entry doesn't name keep the defaults of
// KlxBalanceRow.
struct Change {
    u8 character;
    KlxBalanceRow row;
};
// The fields of an entry must be named in the order in which KlxBalanceRow declares them, or it
// doesn't compile. A list in braces is filled from the front, so a value for the second place
// needs the first written out: {0, 5395} for character 4 sets the second to 5395. The percentages
// are added to 100 where they are used for melee damage: character 21 has 15, so 200 damage
// becomes 230. Each character should stand here once, because a second entry would replace the
// first completely.
constexpr Change kChanges[] = {
    {1, {.skillStocks = {1}}},
    {4, {.superDamage = {0, 5395}, .kiBlasts = 6}},
    {5, {.kiBlasts = 8}},
    {6, {.kiBlasts = 8}},
    {9, {.superDamage = {0, 5625}}},
    {11, {.superDamage = {0, 6640}}},
    {16, {.superDamage = {7000, 7500}, .blastGainDamping = 5}},
    {20, {.kiBlasts = 4}},
    {21, {.meleePercent = 15}},
    {31, {.superDamage = {6225}, .kiBlasts = 8}},
    {32, {.kiBlasts = 8}},
    {33, {.kiBlasts = 8}},
    {34, {.superDamage = {0, 8000}, .skillStocks = {1}, .kiBlasts = 8}},
    {35, {.kiBlasts = 8}},
    {36, {.kiBlasts = 8}},
    {37, {.superDamage = {6500, 6640}, .superKiBars = {2}, .skillStocks = {2}, .kiBlasts = 8, .startKiBars = 5}},
    {39, {.superDamage = {0, 5810}}},
    {40, {.superDamage = {0, 6225}}},
    {43, {.health = 1}},
    {46, {.superDamage = {5810}, .superKiBars = {2}}},
    {51, {.superDamage = {6225, 5810}}},
    {52, {.superDamage = {0, 5810}, .kiBlasts = 8, .chargedKiBlasts = 2}},
    {54, {.superPercent = {10, 10, 10}, .meleePercent = 10}},
    {62, {.superDamage = {6225}, .superKiBars = {0, 4}}},
    {63, {.health = 1}},
    {64, {.superKiBars = {3}, .superPercent = {15}, .startKiBars = 4, .kiRegenBars = 4}},
    {66, {.superDamage = {5810}}},
    {67, {.health = 1}},
    {68, {.skillStocks = {1}, .kiBlasts = 10}},
    {69, {.dropsStrong = 1}},
    {70, {.superDamage = {6225, 6640}, .superKiBars = {3}, .skillStocks = {1}, .kiBlasts = 8}},
    {71, {.kiRegenBars = 4}},
    {72, {.superDamage = {0, 8000}, .kiBlasts = 8}},
    {73, {.superDamage = {6225}, .superKiBars = {0, 3}, .skillStocks = {4}}},
    {74, {.superDamage = {0, 8500}}},
    {75, {.superDamage = {6225}, .superKiBars = {0, 2}, .skillStocks = {3}}},
    {76, {.superKiBars = {0, 2}, .recoversFaster = 1}},
    {77, {.superDamage = {6225}, .skillStocks = {1}}},
    {78, {.superDamage = {6225}, .startKiBars = 4}},
    {79, {.superDamage = {6225, 5810}}},
    {80, {.kiRegenBars = 4, .health = 1}},
    {82, {.superDamage = {0, 6640}, .superKiBars = {2}}},
    {83, {.health = 1}},
    {84, {.health = 1}},
    {85, {.superDamage = {6640}, .superKiBars = {0, 2}}},
    {87, {.health = 1}},
    {89, {.superDamage = {6225}, .superKiBars = {0, 2}}},
    {90, {.plainKiBlastDamage = 1}},
    {91, {.superKiBars = {2}, .health = 1}},
    {93, {.superKiBars = {2}}},
    {94, {.kiRegenBars = 3}},
    {95, {.protectionPercent = 15}},
    {96, {.superDamage = {0, 6225}, .superKiBars = {0, 3}}},
    {97, {.superKiBars = {2}}},
    {99, {.superDamage = {6225}}},
    {100, {.skillStocks = {1}, .health = 1}},
    {101, {.superDamage = {6225, 5810}, .skillStocks = {1}}},
    {102, {.skillStocks = {1}}},
    {103, {.kiRegenBars = 5}},
    {107, {.superDamage = {6225, 6640}, .superKiBars = {2}, .skillStocks = {2}, .kiRegenBars = 3}},
    {109, {.skillStocks = {0, 1}}},
    {112, {.health = 1}},
    {113, {.kiBlasts = 8, .protectionPercent = 10}},
    {114, {.superKiBars = {2}}},
    {116, {.superDamage = {0, 6225}, .kiBlasts = 8}},
    {120, {.health = 1}},
    {121, {.superDamage = {6225}}},
    {122, {.kiBlasts = 8, .meleePercent = 10}},
    {123, {.superKiBars = {2}}},
    {125, {.skillStocks = {1}}},
    {126, {.superDamage = {6225}}},
    {127, {.superKiBars = {2}, .skillStocks = {0, 1}}},
    {130, {.skillStocks = {1}}},
    {134, {.superDamage = {0, 8000}, .skillStocks = {1}}},
    {136, {.superDamage = {6225}}},
    {137, {.skillStocks = {1}}},
    {138, {.superDamage = {6640}, .superKiBars = {0, 2}, .skillStocks = {3}}},
    {139, {.kiBlasts = 8}},
    {140, {.superDamage = {6225}, .skillStocks = {1}}},
    {141, {.superDamage = {6225}}},
    {142, {.superDamage = {6225}}},
    {144, {.skillStocks = {1}}},
    {146, {.superDamage = {6225}}},
    {148, {.superDamage = {5810, 6225}, .superKiBars = {2}, .startKiBars = 3}},
    {149, {.superDamage = {0, 6640}}},
    {150, {.skillStocks = {1}}},
    {151, {.superDamage = {6225}, .skillStocks = {1}}},
    {152, {.skillStocks = {1}}},
    {153, {.skillStocks = {1}}},
    {154, {.skillStocks = {1}, .kiBlasts = 8}},
    {157, {.kiRegenBars = 4}},
    {158, {.superDamage = {7000, 7500}}},
    {159, {.superDamage = {6225}}},
    {160, {.kiBlasts = 8}},
    {166, {.superDamage = {6225, 5810}}},
    {167, {.superDamage = {6225, 5810}, .recoversFaster = 1}},
    {174, {.superDamage = {5810}, .startKiBars = 5}},
    {175, {.superDamage = {5810, 7470}}},
    {180, {.superDamage = {0, 5810}}},
    {181, {.superDamage = {6225}, .flies = 1}},
    {183, {.health = 1}},
    {185, {.superDamage = {7500}, .superKiBars = {3}, .kiRegenBars = 5}},
    {186, {.superDamage = {0, 5810}}},
    {187, {.superDamage = {6225, 5810}}},
    {188, {.superDamage = {0, 6640}}},
    {190, {.superDamage = {8000}}},
    {193, {.superDamage = {6225, 7000}, .skillStocks = {0, 1}, .startKiBars = 5, .plainKiBlastDamage = 1}},
    {197, {.superDamage = {5810}}},
    {198, {.superDamage = {6225, 5810}, .kiBlasts = 8}},
    {199, {.superDamage = {6225, 5810}, .skillStocks = {1}, .kiBlasts = 8}},
    {200, {.superDamage = {6640, 6640}, .health = 1}},
    {206, {.superDamage = {5810}}},
    {207, {.skillStocks = {1}}},
    {208, {.superDamage = {0, 8000}, .skillStocks = {1}, .kiBlasts = 8}},
    {209, {.superDamage = {0, 8500}}},
    {210, {.superDamage = {6225}, .superKiBars = {3}, .skillStocks = {1}}},
    {212, {.superDamage = {0, 5810}, .skillStocks = {1}, .startKiBars = 5, .health = 1, .recoversFaster = 1}},
    {213, {.superKiBars = {0, 2}, .skillStocks = {1}, .startKiBars = 5, .health = 1, .recoversFaster = 1}},
    {214, {.superDamage = {7000, 7500}}},
    {215, {.superDamage = {7500}, .superKiBars = {2}}},
    {217, {.skillStocks = {1}}},
    {218, {.superDamage = {5810, 6640}, .kiBlasts = 8}},
    {219, {.superDamage = {6640}, .kiBlasts = 8}},
    {220, {.superKiBars = {3}, .superPercent = {25}, .startKiBars = 4, .kiRegenBars = 4}},
    {221, {.superKiBars = {0, 2}, .kiBlasts = 8, .chargedKiBlasts = 4}},
    {222, {.superDamage = {6225, 6640}, .superKiBars = {0, 4}, .kiBlasts = 6, .plainKiBlastDamage = 1}},
    {223, {.superDamage = {6225, 6640}}},
    {226, {.superDamage = {0, 6225}, .superKiBars = {0, 2}}},
    {227, {.protectionPercent = -10, .blastStocks = 4}},
    {228, {.superDamage = {6640, 7000}, .superKiBars = {0, 2}, .blastStocks = 4}},
};

// Runs in the compiler, since its result initialises a constexpr table; whatever is added here has
// to be possible in a constant expression.
constexpr std::array<KlxBalanceRow, kCharacters> byCharacter()
{
    // The empty braces give every row its defaults first, which is all that characters without an
    // entry ever get.
    std::array<KlxBalanceRow, kCharacters> rules{};
    // Copies the whole row and doesn't merge fields, so the later of two entries with the same
    // number would win.
    for (const Change &change : kChanges)
        rules[change.character] = change.row;
    return rules;
}

} // namespace

// Never returns null, so callers can read a field without a test, as scaledDamage does with
// meleePercent.
const KlxBalanceRow *KlxBalance_Rule(i32 character)
{
    // Static, so that the returned pointer stays valid after the call and every call reads the
    // same table.
    static constexpr std::array<KlxBalanceRow, kCharacters> rules = byCharacter();
    // Negative numbers become huge through the cast and end, like those from 256 on, at row 255.
    // That row has only defaults because the list has no entry for 255; adding one would give its
    // changes to every number out of range.
    return &rules[static_cast<u32>(character) < kCharacters ? character : kCharacters - 1];
}

// Reads the character from the object at each call, so the row follows if the object's character
// changes. The fighter must have an object.
const KlxBalanceRow *KlxBalance_RuleOf(const BtlChar *fighter)
{
    return KlxBalance_Rule(BtlChar_GetObj(fighter)->character);
}

// Passes the field on as it stands: 1 for characters 76, 167, 212 and 213, and the default of
// KlxBalanceRow for the others.
i32 KlxBalance_FasterRecovery(const BtlChar *fighter)
{
    return KlxBalance_RuleOf(fighter)->recoversFaster;
}
