#include "tests/battle/battle_setup.h"

#include "modes/save/save_data.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "tests/disc/archive.h"

#include <cstring>

BattleSetupTest::BattleSetupTest()
{
    constexpr std::size_t kFighters = 250, kItems = 350;
    Heap_Init();
    gSaveData = Heap_New<SaveData>();
    gCommonRes = Heap_New<CommonRes>();
    const Bytes tables =
        writeArchive({Bytes().zeros(kFighters * sizeof(ChrTblEntry)), Bytes().zeros(kItems * sizeof(ItemTblEntry))});
    gCommonRes->commonRoster = Heap_New<u8>(tables.size());
    std::memcpy(gCommonRes->commonRoster, tables.data(), tables.size());
    Battle_ClearWork();
}

void BattleSetupTest::setUp(i32 mode, i32 split)
{
    BattleSetup_SetRule(split, mode, 7, 2, 4, 5, 0);
    for (i32 side = 0; side < 2; side++) {
        BattleSetup_SetSide(side, BattleSide::kHuman, side, 1, 1, 1, 0, nullptr);
        BattleSetup_SetMember(side, 0, 10 + side, 0, 0, 13, 100.0_r, nullptr);
    }
}

ItemTblEntry *BattleSetupTest::item(i32 number)
{
    return const_cast<ItemTblEntry *>(ItemTbl_Get()) + number - 1;
}
