/*
 * Checks the lookups on fighters, items and item sets against two small tables built in memory.
 * The fixture packs the fighter table first and the item table second into one archive and hangs a
 * heap copy of it on gCommonRes. Its tests then read the tables through the game's own accessors,
 * and the save data through gSaveData. The expected numbers follow from the few entries that the
 * two writers fill in by hand, so a change there moves the results below. The CPU level test at
 * the end works without the fixture.
 */
#include "menus/roster.h"

#include "modes/save/save_data.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "tests/disc/archive.h"

#include <gmock/gmock.h>

#include <cstring>

namespace {

using testing::ElementsAre;

// The second stat is the negative of the first, so a sum that mixes up the columns shows: 19 and
// 20 must give 39 and -39.
ItemTblEntry item(u8 kind, u8 cost, i16 stat, u32 classes = 0, u32 ability = 0)
{
    return {kind, 0, 0, cost, 0, 0, {stat, static_cast<i16>(-stat), 0, 0}, classes, {ability, 0, 0, 0}};
}

class Roster : public testing::Test {
protected:
    Roster()
    {
        // The heap has to be there first, as the three allocations after it come from it.
        Heap_Init();
        gCommonRes = Heap_New<CommonRes>();
        gSaveData = Heap_New<SaveData>();
        const Bytes tables = writeArchive({writeFighters(), writeItems()});
        // The archive is a local that ends with the constructor, so the resource needs a copy of
        // its own.
        gCommonRes->commonRoster = Heap_New<u8>(tables.size());
        std::memcpy(gCommonRes->commonRoster, tables.data(), tables.size());
    }

    static Bytes writeFighters()
    {
        std::vector<ChrTblEntry> fighters(250);
        // Zero is a fighter's number too, so unused places must be marked as nobody.
        for (ChrTblEntry &fighter : fighters)
            std::ranges::fill(fighter.related, ChrTblEntry::kNobody);
        ChrTblEntry &one = fighters[1];
        one.aiType = 4;
        one.kind = ChrTblEntry::kItemClass;
        one.costumes = 3;
        one.level = 2;
        // The place before it stays empty, so a search must not end at the first nobody.
        one.related[1] = 7;
        // The zero ends the list: the highest threshold is 200, and the 400 behind it must not
        // count.
        const i32 thresholds[] = {100, 200, 0, 400};
        std::ranges::copy(thresholds, one.experience);
        // The seventh value is a number of model files and no threshold. With six thresholds of 5
        // before it, the maximum must be 5 and not 9.
        fighters[3].experience[6] = 9;
        std::fill_n(fighters[3].experience, 6, 5);
        Bytes table;
        for (const ChrTblEntry &fighter : fighters)
            table.put(fighter);
        return table;
    }

    // Number 1 comes first.
    static Bytes writeItems()
    {
        Bytes table;
        for (i32 i = 1; i <= 350; i++) {
            if (i == 1)
                table.put(item(ItemTblEntry::kUsesCapacity, 3, 19, 0x08, 1));
            else if (i == 2)
                table.put(item(0, 2, 20, 0x10, 4));
            else if (i == 3)
                table.put(item(0, 5, -30, 0x18 | 0x04));
            else
                table.put(item(i >= 136 ? ItemTblEntry::kAi : 0, 1, 0, 0x18));
        }
        return table;
    }
};

TEST_F(Roster, NumbersTheModelsOfAllFormsOfAllCharacters)
{
    auto *fighters = const_cast<ChrTblEntry *>(ChrTbl_Get(0));
    // Each count stands for pairs of files, numbered from 5650 on. Fighter 0 has 5650 to 5653,
    // fighter 1 has 5654 to 5659, fighter 2 has 5660 and 5661, fighter 3 the next two. The others
    // have a count of zero, so 5664 is nobody's.
    for (const i32 files : {2, 3, 1, 1})
        (fighters++)->experience[6] = files;
    EXPECT_EQ(Klx_ModelFile(0, 1, 1), 5650 + 2 + 1);
    EXPECT_EQ(Klx_ModelFile(2, 0, 0), 5660);
    EXPECT_EQ(Klx_ModelFile(2, 0, 1), 5661);
    EXPECT_EQ(Klx_CharaFromModelFile(5661), 2);
    EXPECT_EQ(Klx_CharaFromModelFile(5662), 3);
    for (const i32 nobodys : {0, 5649, 5664})
        EXPECT_EQ(Klx_CharaFromModelFile(nobodys), -1);
}

TEST_F(Roster, TellsWhoIsWhose)
{
    const struct {
        // Fighter 7 lists nobody, so the pair 7 and 1 is only found by looking into the entry of 1
        // as well. An equal number isn't enough either, as 79 shows.
        i32 a, b, related;
    } cases[] = {{5, 5, 1}, {1, 7, 1}, {7, 1, 1}, {1, 8, 0}, {79, 79, 0}, {109, 1, 0}};
    for (const auto &c : cases)
        EXPECT_EQ(ChrTbl_IsRelated(c.a, c.b), c.related) << c.a << " " << c.b;
}

TEST_F(Roster, ReadsFighters)
{
    // Fighter 1 has three costumes, 0 to 2, so 3 wraps to 0. The count is what comes back.
    i32 costume = 3;
    EXPECT_EQ(ChrTbl_WrapCostume(1, &costume), 3);
    EXPECT_EQ(costume, 0);
    gSaveData->charRecords[4].levels = 3;
    gSaveData->storedChars[4].levels = 5;
    // The table's level 2 is added to the record's: 2 + 3 from the character records, 2 + 5 from
    // the stored characters.
    EXPECT_EQ(ChrTbl_GetLevel(1, 4, 0), 5);
    EXPECT_EQ(ChrTbl_GetLevel(1, 4, 1), 7);
    EXPECT_EQ(ChrTbl_GetExp(1, 4), 0); // behind the last threshold
    EXPECT_EQ(ChrTbl_GetMaxExp(1), 200);
    EXPECT_EQ(ChrTbl_GetMaxExp(2), 0);
    EXPECT_EQ(ChrTbl_GetMaxExp(3), 5);
}

TEST_F(Roster, TakesOffWhatDoesNotFit)
{
    // Items 1, 2 and 3 cost 3, 2 and 5. With room for 9 the third goes and 5 are used. With room
    // for 2 the first fails, and item 2 goes as well although it alone would fit.
    const struct {
        i32 capacity, used, out;
        ItemSet kept;
    } cases[] = {
        {10, 10, 4, {{1, 0, 2, 3, 0, 0, 0, 9}}}, // four slots, and nothing left
        {9, 5, 7, {{1, 0, 2, 0, 0, 0, 0, 9}}},
        {2, 0, 2, {{0, 0, 0, 0, 0, 0, 0, 9}}}, // the eighth slot stays
    };
    for (const auto &c : cases) {
        ItemSet set = {{1, 351, 2, 3, 0, 0, 65535, 9}}; // two that don't exist
        i32 out = -1;
        EXPECT_EQ(ItemSet_Fit(&set, ItemTbl_Get(), c.capacity, &out), c.used);
        EXPECT_THAT(set.items, testing::ElementsAreArray(c.kept.items)) << c.capacity;
        EXPECT_EQ(out, c.out);
    }
}

TEST_F(Roster, AddsUpWhatItemsGive)
{
    ItemBonus bonus;
    const struct {
        u16 item;
        i32 step;
    } steps[] = {{1, 3}, {2, 3}, {3, -3}, {4, 0}};
    // The same bonus is passed each time, so item 4 also shows that old values are cleared. The
    // stats 19 and 20 both make 3 steps.
    for (const auto &s : steps) {
        const ItemSet set = {{0, 0, 0, 0, 0, 0, 0, s.item}};
        ItemSet_GetBonus(&set, ItemTbl_Get(), &bonus);
        EXPECT_EQ(bonus.stats[0], s.step) << s.item;
    }
    // Three times cost 3 makes nine, which is cut to 7. Item 2 isn't of the kind that uses
    // capacity, so its cost stays out.
    const ItemSet full = {{1, 1, 1, 2}};
    ItemSet_GetBonus(&full, ItemTbl_Get(), &bonus);
    EXPECT_EQ(bonus.capacity, 7); // of nine

    ItemStats stats;
    u32 abilities[4];
    // AI items begin at 136, so 150 gives type 15. Item 351 doesn't exist and adds nothing.
    // Without an AI item the type is that of fighter 1.
    const ItemSet withAi = {{1, 140, 2, 150, 351}};
    ItemSet_GetStats(&withAi, &stats, abilities, 1);
    EXPECT_THAT(stats.stats, ElementsAre(39, -39, 0, 0));
    EXPECT_EQ(abilities[0], 5u);
    EXPECT_EQ(stats.aiType, 15); // the later one's
    const ItemSet none = {};
    ItemSet_GetStats(&none, &stats, abilities, 1);
    EXPECT_EQ(stats.aiType, 4);
}

TEST_F(Roster, KnowsWhoMayEquipWhat)
{
    // Items count from zero here, so index 0 is item 1. Index 2 has both class bits and is still
    // refused to fighter 1, because 0x04 is set too.
    const ItemTblEntry *items = ItemTbl_Get();
    const i32 both = 4;
    EXPECT_THAT((std::vector{ItemTbl_CanEquip(0, 1, items), ItemTbl_CanEquip(0, 2, items)}), ElementsAre(1, 0));
    EXPECT_THAT((std::vector{ItemTbl_CanEquip(1, 1, items), ItemTbl_CanEquip(1, 2, items)}), ElementsAre(0, 1));
    EXPECT_EQ(ItemTbl_CanEquip(2, 1, items), 0);
    EXPECT_THAT((std::vector{ItemTbl_GetClass(0, items), ItemTbl_GetClass(1, items), ItemTbl_GetClass(both, items)}),
                ElementsAre(0, 2, 1));
}

TEST(CpuLevel, GoesThereAndBack)
{
    for (i32 setting = 0; setting < 5; setting++)
        EXPECT_EQ(CpuLevel_ToSetting(CpuLevel_FromSetting(setting)), setting);
    // A setting behind the last gives level 0, and an unknown level gives setting 0, but -1 comes
    // back as it is.
    EXPECT_THAT(
        (std::vector{CpuLevel_FromSetting(3), CpuLevel_FromSetting(5), CpuLevel_ToSetting(-1), CpuLevel_ToSetting(30)}),
        ElementsAre(21, 0, -1, 0));
}

} // namespace
