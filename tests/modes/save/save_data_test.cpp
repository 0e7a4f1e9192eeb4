/*
 * Checks the rules that keep the save data consistent: what a new game owns, how money and items
 * are added, how damaged values are repaired and what unlocking everything means. The tests work
 * directly on gSaveData after Game_Init, without a memory card.
 */
#include "modes/save/save_data.h"

#include "main/game_main.h"
#include "menus/roster.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace {

class Saves : public testing::Test {
protected:
    Saves()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
    }

    static i32 countCharacters()
    {
        return std::popcount(gSaveData->charUnlock[0]) + std::popcount(gSaveData->charUnlock[1]) +
               std::popcount(gSaveData->charUnlock[2]);
    }
    // Words of 64 bits: character 148 is bit 20 of word 2.
    static bool hasCharacter(i32 i) { return gSaveData->charUnlock[i / 64] >> i % 64 & 1; }
};

TEST_F(Saves, ANewGameOwnsWhatTheItemTableSays)
{
    auto *items = Archive_GetEntry<ItemTblEntry>(gCommonRes->commonRoster, 2);
    // Runs through all four combinations of the two low bits. Only items with bit 1 set, classes 2
    // and 3, are owned from the start, with flags 3.
    for (i32 i = 0; i < SaveData::kItems; i++)
        items[i].classes = i % 4;
    gSaveData->money = 5;
    Save_SetDefaults(gSaveData);
    for (i32 i = 0; i < SaveData::kItems; i++)
        EXPECT_EQ(gSaveData->itemFlags[i], i % 4 >= 2 ? 3 : 0) << i;
    EXPECT_EQ(gSaveData->money, 0);
    EXPECT_EQ(countCharacters(), 132);
    EXPECT_TRUE(hasCharacter(148));
    EXPECT_FALSE(hasCharacter(149));
    // The zeros are bits 17 to 22, 31 and 32, so eight of the 64 stages start locked.
    EXPECT_EQ(gSaveData->stageUnlock, 0xFFFFFFFE7F81FFFF);
    EXPECT_EQ(gSaveData->storedChars[13].character, StoredCharacter::kEmpty);
}

TEST_F(Saves, MoneyStaysInItsRange)
{
    const struct {
        i32 money, amount, result;
    } cases[] = {
        {7, 10'000'000, 9'999'999}, {0, -1, 0}, {300, -500, 0}, {300, -100, 200}, {9'999'999, 0x7FFFFFFF, 9'999'999}};
    for (const auto &c : cases) {
        gSaveData->money = c.money;
        Save_AddMoney(c.amount);
        EXPECT_EQ(gSaveData->money, c.result) << c.money << " " << c.amount;
    }
}

TEST_F(Saves, AnItemIsNewOnlyOnce)
{
    u8 &item = gSaveData->itemFlags[349];
    item = 0;
    Save_AddItem(349);
    EXPECT_EQ(item, 3);
    // An item whose flags are already 1 is owned, and adding it again must not turn it back into a
    // new one with 3.
    item = 1;
    Save_AddItem(349);
    EXPECT_EQ(item, 1);
}

TEST_F(Saves, ADamagedOneChoosesNothingThatIsNotThere)
{
    ItemSet &equipment = gSaveData->charRecords[96].equipment[2], &stored = gSaveData->storedChars[13].items;
    // Equipment holds the item's number plus one, with 0 for an empty place. So 350 is the last
    // item, 349, and stays, while 351 names none and is cleared.
    equipment.items[7] = stored.items[0] = 351;
    equipment.items[6] = 350;
    gSaveData->storyLevel = -1;
    gSaveData->screenType = 9;
    // Far above both limits. Values out of range go to the nearest end, as -1 becomes 0 for the
    // story level.
    gSaveData->tourClock = gSaveData->ubRank = 1 << 20;
    Save_Repair(gSaveData);
    EXPECT_EQ(equipment.items[7], 0);
    EXPECT_EQ(equipment.items[6], 350);
    EXPECT_EQ(stored.items[0], 0);
    EXPECT_EQ(gSaveData->storyLevel, 0);
    EXPECT_EQ(gSaveData->screenType, 2);
    EXPECT_EQ(gSaveData->tourClock, 23);
    EXPECT_EQ(gSaveData->ubRank, 99);
}

TEST_F(Saves, EverythingCanBeUnlocked)
{
    gSaveData->storedChars[3].character = 8;
    std::ranges::fill(gSaveData->itemFlags, 0);
    Save_UnlockAll(gSaveData);
    EXPECT_EQ(countCharacters(), 161);
    EXPECT_EQ(gSaveData->stageUnlock, ~u64{0});
    EXPECT_EQ(gSaveData->money, 4'850'000);
    EXPECT_EQ(gSaveData->storedChars[3].character, StoredCharacter::kEmpty);
    const auto unseen = std::ranges::count(gSaveData->itemFlags, 3);
    // Both counts together make up all items, so none is left at 0. How they split is only checked
    // roughly.
    EXPECT_EQ(unseen + std::ranges::count(gSaveData->itemFlags, 1), SaveData::kItems);
    EXPECT_GT(unseen, 100);
    EXPECT_LT(unseen, 250);
}

} // namespace
