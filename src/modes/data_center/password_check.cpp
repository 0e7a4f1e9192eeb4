/*
 * Decides whether a decoded record is a character that the game allows, and turns an old record
 * into a new one. The checks return at the first broken rule. Those for old records, like the
 * conversion, read the tables that PassChk_Init sets up, while PassChk_IsValid needs only the
 * game's own tables of characters and items. PassChk_ConvertOld uses the character as an index
 * without a check, so PassChk_IsOldValid has to accept the record first.
 */
#include "modes/data_center/password_check.h"

#include "menus/roster.h"
#include "modes/data_center/password.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/heap.h"

#include <algorithm>
#include <iterator>

Ref<PassChkTables> gPassChk;

namespace {

constexpr i32 kHighestLevel = 7;
constexpr i32 kAiSlot = 7; // slots before it hold no AI items
constexpr i32 kNoItem = 999;
constexpr u8 kHighestLevelItem = 3; // a kind

bool fits(const ItemTblEntry &item, u8 characterKind)
{
    if (item.classes & ItemTblEntry::kNeverEquipped)
        return false;
    const bool first = item.classes & ItemTblEntry::kFirstClass, second = item.classes & ItemTblEntry::kSecondClass;
    // An item with both classes or neither suits everyone. One of the first class alone is refused
    // to characters with bit 2 in their kind, one of the second alone to those with bit 1.
    return first == second || !(characterKind & (first ? 2 : 1));
}

// Nothing may stand twice, and no two of a kind may be of one group.
bool clashes(const CharPassRecord &record, i32 slot, const ItemTblEntry *items)
{
    const i32 item = record.slots[slot];
    const ItemTblEntry &entry = items[item - 1];
    for (i32 other = 0; other < kAiSlot + 1; other++) {
        const i32 otherItem = record.slots[other];
        if (other == slot || otherItem < 1 || otherItem > SaveData::kItems)
            continue;
        const ItemTblEntry &otherEntry = items[otherItem - 1];
        const bool isSameGroup = otherEntry.kind == entry.kind && otherEntry.group == entry.group;
        // The same item counts in any slot. Groups are compared only with later slots, which is
        // enough because PassChk_IsValid comes through every slot in turn; the AI slot is left out
        // of that.
        if (otherItem == item || (slot < other && other < kAiSlot && isSameGroup))
            return true;
    }
    return false;
}

// 0 to 5, by the old items' sum.
i32 getPresetClass(i32 sum)
{
    constexpr i32 kLimits[] = {0, 7, 14, 21, 28, 35};
    // Finds the first limit that is not below the sum: 0 gives class 0, 1 to 7 give 1, 8 gives 2
    // and 35 gives 5. A sum above 35 gives 0 again.
    const i32 *limit = std::ranges::lower_bound(kLimits, sum);
    return limit == std::end(kLimits) ? 0 : static_cast<i32>(limit - kLimits);
}

} // namespace

void PassChk_Init(const void *resource)
{
    gPassChk = Heap_New<PassChkTables>();
    gPassChk->oldCharMap = Archive_GetEntry<const i32>(resource, 1);
    gPassChk->oldItemStats = Archive_GetEntry<const u8>(resource, 2);
    gPassChk->presetSets = Archive_GetEntry<const i32>(resource, 3);
    gPassChk->oldItemRules = Archive_GetEntry<const PassChkTables::OldItem>(resource, 4);
    gPassChk->oldCharRules = Archive_GetEntry<const PassChkTables::OldCharacter>(resource, 5);
}

void PassChk_Term()
{
    // Frees only the struct; the tables it points to belong to the resource given to PassChk_Init.
    Heap_Free(gPassChk);
    gPassChk = nullptr;
}

i32 PassChk_IsValid(CharPassRecord *record)
{
    constexpr i32 kLastCharacter = 160;
    // A password has 8 bits for the character, so numbers up to 255 can arrive and must be stopped
    // before the table is read.
    if (record->character > kLastCharacter)
        return 0;
    const ChrTblEntry *character = ChrTbl_Get(record->character);
    const ItemTblEntry *items = ItemTbl_Get();
    i32 capacity = record->levels + character->level;
    if (capacity > kHighestLevel)
        return 0;

    i32 cost = 0;
    for (i32 slot = 0; slot <= kAiSlot; slot++) {
        const i32 item = record->slots[slot];
        if (item == 0) {
            // Items must stand without gaps. Slot 6 is not compared with slot 7, as an AI item may
            // stand alone.
            if (slot < kAiSlot - 1 && record->slots[slot + 1] != 0)
                return 0;
            continue;
        }
        if (item > SaveData::kItems || clashes(*record, slot, items))
            return 0;
        const ItemTblEntry &entry = items[item - 1];
        if ((slot == kAiSlot) != (entry.kind == ItemTblEntry::kAi) || !fits(entry, character->kind))
            return 0;
        // Such an item lifts the capacity to 7 whatever levels were gained. The record is changed
        // at once, even if a later slot gets it refused.
        if (entry.kind == kHighestLevelItem) {
            record->levels = kHighestLevel - character->level;
            capacity = kHighestLevel;
        }
        cost += entry.cost;
    }
    // Compared only after all slots, because the item that lifts the capacity may come last. With
    // a capacity of 6, costs of 3 and 3 pass, but another 1 is too much.
    return capacity >= cost;
}

i32 PassChk_IsOldValid(const OldPassRecord *record)
{
    constexpr i32 kCharacters = 202, kItemCount = 351;
    constexpr i32 kRefused[] = {130, 132};
    constexpr i32 kJudgedAsAnother = 200;
    constexpr i32 kSpecialItem = 163;
    constexpr i32 kWithoutSpecialItem[] = {36, 37, 38, 83, 118, 119};
    constexpr u8 kItemExists = 0x20, kItemRefused = 0x01;

    const i32 id = record->character;
    if (id >= kCharacters || std::ranges::count(kRefused, id))
        return 0;
    // Character 200 is judged by the row of 130, although 130 itself is refused above.
    const PassChkTables::OldCharacter &character = gPassChk->oldCharRules[id == kJudgedAsAnother ? kRefused[0] : id];
    if (!character.exists || record->figures[0] > 2)
        return 0;
    return std::ranges::all_of(record->items, [&](i32 item) {
        if (item == 0)
            return true;
        if (item > kItemCount || (item == kSpecialItem && std::ranges::count(kWithoutSpecialItem, id)))
            return false;
        const PassChkTables::OldItem &rules = gPassChk->oldItemRules[item - 1];
        // The item must exist and not be refused. Class 0 suits everyone; class 3 needs bit 2 of
        // the character's classes.
        return (rules.flags & (kItemExists | kItemRefused)) == kItemExists &&
               (rules.itemClass == 0 || character.itemClasses >> (rules.itemClass - 1) & 1);
    });
}

CharPassRecord *PassChk_ConvertOld(CharPassRecord *out, const OldPassRecord *in)
{
    constexpr i32 kCountedItems = 265, kColumns = 3, kSlots = 7;
    i32 sums[3] = {};
    for (const i32 item : in->items) {
        if (item < 1 || item > kCountedItems)
            continue;
        // The first of an item's four bytes is not used: item 2 adds bytes 5, 6 and 7.
        for (i32 i = 0; i < 3; i++)
            sums[i] += gPassChk->oldItemStats[4 * (item - 1) + 1 + i];
    }
    // The larger of the last two sums picks the column, and a tie takes the third. With a first
    // sum of 10 and column 1, the set begins at (2 * 3 + 1) * 7 = 49.
    const i32 column = sums[2] < sums[1] ? 0 : sums[1] < sums[2] ? 1 : 2;
    const Ref<const i32> preset = gPassChk->presetSets + (getPresetClass(sums[0]) * kColumns + column) * kSlots;

    *out = {};
    out->character = gPassChk->oldCharMap[in->character];
    // Gives as many levels as the new character lacks to reach 7; the old figures play no part.
    out->levels = kHighestLevel - ChrTbl_Get(out->character)->level;
    // Sets count items from 0 and records from 1, hence the added 1. Only seven slots are filled,
    // so the AI slot stays empty.
    for (i32 i = 0; i < kSlots; i++)
        out->slots[i] = preset[i] == kNoItem ? 0 : preset[i] + 1;
    return out;
}
