/*
 * Owns the save record in gSaveData, fills it for a new game, bounds what was read from a card and
 * applies rewards to it. Save_Init has to come first, as the functions without a record parameter
 * work on gSaveData. Defaults are laid over a zeroed record, so a field that is not set there
 * starts at 0.
 */
#include "modes/save/save_data.h"

#include "main/progress.h"
#include "menus/roster.h"
#include "sys/heap.h"
#include "sys/random.h"

#include <algorithm>
#include <cstring>

Ref<SaveData> gSaveData;

namespace {

constexpr u32 kOwnedFromStart = 2;

constexpr u8 kItemOwned = 1;
constexpr u8 kItemUnseen = 2;

constexpr i32 kMaxMoney = 9'999'999;
constexpr i32 kRichMoney = 4'850'000;

constexpr i32 kCharacters = 161;
constexpr u8 kLockedCharacters[] = {7,   8,   9,   10,  24,  38,  54,  69,  70,  71,  72,  75,  76,  97, 110,
                                    120, 145, 149, 150, 151, 152, 153, 154, 155, 156, 157, 158, 159, 160};
constexpr u8 kLockedStages[] = {17, 18, 19, 20, 21, 22, 31, 32};

constexpr u32 kSagaOpen = 3;
constexpr u32 kAllEpisodes = 0xFFFF;

constexpr i32 kButtons[8] = {2, 1, 0, 3, 4, 5, 6, 7};

void unlockCharacters(SaveData *save)
{
    std::ranges::fill(save->charUnlock, 0);
    // Character i is bit i % 64 of word i / 64: number 160 is bit 32 of word 2.
    for (i32 i = 0; i < kCharacters; i++)
        save->charUnlock[i / 64] |= u64{1} << i % 64;
}

void unlockStages(SaveData *save)
{
    save->stageUnlock = ~u64{0};
    save->extraUnlock = ~u32{0};
}

void setRules(SaveData *save)
{
    save->ruleDuelTime = 3;
    save->ruleCpuLevel = 2;
    save->ruleReferee = 2;
    save->ruleTransform1P = 0;
    save->ruleTransform2P = 0;
    save->ruleStageDestruction = 0;
}

void addItem(SaveData *save, u32 item)
{
    // An item that is owned already does not become unseen again. The item must be below kItems,
    // as the index is not checked.
    if (!(save->itemFlags[item] & kItemOwned))
        save->itemFlags[item] |= kItemOwned | kItemUnseen;
}

void dropUnknownItems(ItemSet &set)
{
    // Number 350 is kept here, although the last index of itemFlags is 349.
    std::ranges::replace_if(
        set.items, [](u16 item) { return item > SaveData::kItems; }, u16{0});
}

void emptyStoredCharacters(SaveData *save)
{
    // Zero would be a valid-looking character, so clearing the record is not enough to empty these
    // places.
    for (StoredCharacter &stored : save->storedChars)
        stored.character = StoredCharacter::kEmpty;
}

} // namespace

void Save_Init()
{
    gSaveData = Heap_New<SaveData>();
    Save_SetDefaults(gSaveData);
}

void Save_SetDefaults(SaveData *save)
{
    Progress_ClearSession();
    // Wipes the whole record, so it has to come before the values below.
    std::memset(static_cast<void *>(save), 0, sizeof *save);

    save->sagas[0] = {.flags = kSagaOpen, .episodes = {1, 0, 1}};
    save->storyLevel = 1;
    save->missionOpen = 5;
    save->ubRank = 99;
    setRules(save);

    // Opens all 161 characters and then takes back the 29 locked ones, which leaves 132.
    unlockCharacters(save);
    for (const u8 i : kLockedCharacters)
        save->charUnlock[i / 64] &= ~(u64{1} << i % 64);
    unlockStages(save);
    for (const u8 i : kLockedStages)
        save->stageUnlock &= ~(u64{1} << i);

    const ItemTblEntry *items = ItemTbl_Get();
    for (u32 i = 0; i < SaveData::kItems; i++) {
        if (items[i].classes & kOwnedFromStart)
            addItem(save, i);
    }
    emptyStoredCharacters(save);

    for (auto &buttons : save->buttonMap)
        std::ranges::copy(kButtons, buttons);
    save->optFlags = 7;
    save->musicVolume = 9;
    save->effectVolume = 9;
}

void Save_ResetRules()
{
    setRules(gSaveData);
}

void Save_Repair(SaveData *save)
{
    static constexpr struct {
        i32 SaveData::*value;
        i32 most;
    } kRanges[] = {
        {&SaveData::storyLevel, 2},   {&SaveData::tourPick, 2},    {&SaveData::screenType, 2},
        {&SaveData::tourClock, 23},   {&SaveData::ubRank, 99},     {&SaveData::ruleDuelTime, 4},
        {&SaveData::ruleCpuLevel, 4}, {&SaveData::ruleReferee, 6}, {&SaveData::musicVolume, 9},
        {&SaveData::effectVolume, 9},
    };
    // The lowest value is 0 for all of them: a tourClock of 24 becomes 23, and -1 becomes 0.
    for (const auto &[value, most] : kRanges)
        save->*value = std::clamp(save->*value, 0, most);
    for (CharacterRecord &record : save->charRecords)
        std::ranges::for_each(record.equipment, dropUnknownItems);
    for (StoredCharacter &stored : save->storedChars)
        dropUnknownItems(stored.items);
}

void Save_AddItem(u32 item)
{
    addItem(gSaveData, item);
}

void Save_AddMoney(i32 amount)
{
    // Added in 64 bits, so a large amount cannot overflow before the limit applies: 9,999,000 and
    // 5,000 give 9,999,999. A negative amount takes money away, down to 0.
    const i64 money = i64{gSaveData->money} + amount;
    gSaveData->money = static_cast<i32>(std::clamp<i64>(money, 0, kMaxMoney));
}

void Save_UnlockAll(SaveData *save)
{
    unlockCharacters(save);
    unlockStages(save);
    save->ballFlags |= 0x7F;
    for (u8 &flags : save->itemFlags) {
        flags |= kItemOwned;
        // About half of the items are marked as unseen, by chance; marks that are already there
        // stay.
        if (Rand_Range(100) % 2)
            flags |= kItemUnseen;
    }
    save->money = kRichMoney;
    emptyStoredCharacters(save);
    save->missionOpen = 20;
    save->ubFlags |= 1;
    for (SagaRecord &saga : save->sagas) {
        saga.flags |= kSagaOpen;
        std::ranges::fill(saga.episodes, kAllEpisodes);
    }
}
