/*
 * Answers from the save data whether a character, stage or item is owned, and marks new ones.
 * Numbers out of range count as not owned and can't be gained. A gain returns true only if it was
 * new.
 */
#include "modes/save/belongings.h"

#include "modes/save/save_data.h"

namespace {

constexpr i32 kBits = 64;
constexpr i32 kCharacters = 8 * sizeof(SaveData::charUnlock), kStages = 8 * sizeof(SaveData::stageUnlock);

bool isNumber(i32 number, i32 count)
{
    return 0 <= number && number < count;
}

} // namespace

bool Save_HasCharacter(i32 character)
{
    // The range test comes first, so -1 never reaches the array. Character 70 is bit 6 of word 1.
    return isNumber(character, kCharacters) && gSaveData->charUnlock[character / kBits] >> character % kBits & 1;
}

bool Save_HasStage(i32 stage)
{
    return isNumber(stage, kStages) && gSaveData->stageUnlock >> stage & 1;
}

bool Save_HasItem(i32 item)
{
    return isNumber(item, SaveData::kItems) && gSaveData->itemFlags[item] & 1;
}

bool Save_GainCharacter(i32 character)
{
    if (!isNumber(character, kCharacters) || Save_HasCharacter(character))
        return false;
    // The 1 must be 64 bits wide, as the shift goes up to 63.
    gSaveData->charUnlock[character / kBits] |= u64{1} << character % kBits;
    return true;
}

bool Save_GainStage(i32 stage)
{
    if (!isNumber(stage, kStages) || Save_HasStage(stage))
        return false;
    gSaveData->stageUnlock |= u64{1} << stage;
    return true;
}

bool Save_GainItem(i32 item)
{
    if (!isNumber(item, SaveData::kItems) || Save_HasItem(item))
        return false;
    Save_AddItem(static_cast<u32>(item));
    return true;
}
