/*
 * Prepares battles for tests without the game's own tables. The helpers pass rule, sides and
 * members to the BattleSetup functions, while the fixture's constructor builds what these tests
 * read: the heap first, since the save, the shared resources and the tables are taken from it.
 */
#include "tests/battle/battle_setup.h"

#include "modes/save/save_data.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "tests/disc/archive.h"

#include <cstring>

void setUpTeam(i32 side, i32 control, const std::vector<i32> &characters)
{
    BattleSetup_SetSide(side, control, side, static_cast<i32>(characters.size()), 1, 1, 0, nullptr);
    for (i32 i = 0; const i32 character : characters)
        BattleSetup_SetMember(side, i++, character, 0, 0, 13, 100.0_r, nullptr);
}

void setUpDuel(BattleMode mode)
{
    BattleSetup_SetRule(0, mode, 0, 0, 4, kMole, 0);
    setUpTeam(0, BattleSide::kCpu, {kSailor});
    setUpTeam(1, BattleSide::kCpu, {kCook});
    BattleSetup_Finish();
}

BattleSetupTest::BattleSetupTest()
{
    constexpr std::size_t kFighters = 250, kItems = 350;
    Heap_Init();
    gSaveData = Heap_New<SaveData>();
    gCommonRes = Heap_New<CommonRes>();
    // Two archive entries, fighters then items, are filled with zeros, so a test sets just the
    // fields it needs.
    const Bytes tables =
        writeArchive({Bytes().zeros(kFighters * sizeof(ChrTblEntry)), Bytes().zeros(kItems * sizeof(ItemTblEntry))});
    gCommonRes->commonRoster = Heap_New<u8>(tables.size());
    std::memcpy(gCommonRes->commonRoster, tables.data(), tables.size());
    Battle_ClearWork();
}

void BattleSetupTest::setUp(i32 mode, i32 split)
{
    BattleSetup_SetRule(split, mode, 7, 2, 4, 5, 0);
    for (i32 side = 0; side < 2; side++)
        setUpTeam(side, BattleSide::kHuman, {10 + side});
}

ItemTblEntry *BattleSetupTest::item(i32 number)
{
    // Items are numbered from 1, so item 1 is the first entry.
    return const_cast<ItemTblEntry *>(ItemTbl_Get()) + number - 1;
}
