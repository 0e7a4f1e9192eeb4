/*
 * Writes the foes in one block for each strength, each block in the order of sampleFighters(),
 * with a single row of the caller's choice at the end. foeRow does the same sum as the loops in
 * writeFoes, so the two must change together.
 */
#include "tests/disc/sample/foes.h"

#include "modes/ultimate/foes.h"
#include "tests/disc/fighters/fighter.h"

#include <algorithm>

i32 foeRow(i32 fighter, i32 strength)
{
    const i32 fighters = static_cast<i32>(sampleFighters().size());
    return strength * fighters + fighter % fighters;
}

i32 lastFoeRow()
{
    // The strengths end at 4, so 5 points just past the last block: with 27 fighters that is row
    // 135.
    return foeRow(0, kFoeStrengths);
}

Bytes writeFoes(i32 lastCharacter)
{
    constexpr i32 kLevelStep = 2;
    Bytes rows;
    const auto put = [&rows](i32 character, i32 strength) {
        UbFoeRow row = {character, 0, strength * kLevelStep, UbFoeRow::kNoItem, {}};
        std::ranges::fill(row.items, UbFoeRow::kNoItem);
        rows.put(row);
    };
    for (i32 strength = 0; strength < kFoeStrengths; strength++) {
        for (const Fighter &fighter : sampleFighters())
            put(fighter.character, strength);
    }
    put(lastCharacter, 0);
    return rows;
}
