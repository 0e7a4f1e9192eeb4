// The tables of fighters and items, and what follows from the items that a fighter carries.
#pragma once

#include "battle/setup.h"
#include "core/real.h"
#include "platform/types.h"

#include <algorithm>
#include <iterator>
#include <span>

struct ChrTblEntry {
    static constexpr u8 kItemClass = 0x01; // which of the two class bits of an item counts
    static constexpr u8 kNobody = 255;

    i32 aiType;
    u32 unused4;
    u8 kind;
    u8 unused9;
    u16 costumes;
    u16 cost;
    u16 level;
    i32 experience[7]; // for each level gained; 0 ends the list. The last one only counts the model files.
    u8 related[4];
    Real viewHeight;
    Real viewDistance;
    Real nearestDistance;

    i32 modelFiles() const { return static_cast<u16>(experience[6]); }
    std::span<const i32> levels() const { return {experience, std::find(experience, std::end(experience) - 1, 0)}; }
};
static_assert(sizeof(ChrTblEntry) == 60);

struct ItemTblEntry {
    static constexpr u8 kUsesCapacity = 1;
    static constexpr u8 kAi = 2;

    // In the classes.
    static constexpr u32 kNeverEquipped = 0x01 | 0x04;
    static constexpr u32 kFirstClass = 0x08;
    static constexpr u32 kSecondClass = 0x10;

    u8 kind;
    u8 group;
    u8 picture; // of its details: 0 to 3
    u8 cost;
    u32 price;
    u32 stock; // the level that the shop needs to sell it
    i16 stats[4];
    u32 classes;
    u32 abilities[4];
};
static_assert(sizeof(ItemTblEntry) == 40);

struct ItemBonus {
    i32 capacity;
    i32 stats[4];
};

struct ItemStats {
    i32 stats[4];
    i32 aiType;
};

const ChrTblEntry *ChrTbl_Get(i32 character);
const ItemTblEntry *ItemTbl_Get();

// Returns the number of costumes. A costume past them becomes the first.
i32 ChrTbl_WrapCostume(i32 character, i32 *costume);
i32 ChrTbl_GetCost(i32 character);
i32 ChrTbl_GetLevel(i32 character, i32 record, i32 custom);
i32 ChrTbl_GetExp(i32 character, i32 record);
i32 ChrTbl_GetMaxExp(i32 character);

// The disc file of a fighter's model, one for each costume, in his normal or in his alternate form; and whose file it
// is, -1 when it is no fighter's.
i32 Klx_ModelFile(i32 character, i32 costume, i32 alternateForm);
i32 Klx_CharaFromModelFile(i32 file);

// Whether the costume is the character's own and the data has it: the sample data has few fighters. A list that isn't
// made from the disc's offers only these.
bool ChrTbl_IsOnDisc(i32 character, i32 costume, i32 alternateForm);

// 1 when a team may not have both.
i32 ChrTbl_IsRelated(i32 a, i32 b);

// Empties the slots that don't fit and returns the capacity used. `out`, if any, gets the number of the last slot kept
// plus the capacity left.
i32 ItemSet_Fit(ItemSet *set, const ItemTblEntry *items, i32 capacity, i32 *out);
void ItemSet_GetBonus(const ItemSet *set, const ItemTblEntry *items, ItemBonus *out);
void ItemSet_GetStats(const ItemSet *set, ItemStats *stats, u32 abilities[4], i32 character);

// Here items are counted from 0.
i32 ItemTbl_CanEquip(i32 item, i32 character, const ItemTblEntry *items);
i32 ItemTbl_GetClass(i32 item, const ItemTblEntry *items);

i32 CpuLevel_FromSetting(i32 setting);
i32 CpuLevel_ToSetting(i32 level);
