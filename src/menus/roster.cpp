/*
 * Looks up fighters and items in two tables of the common archive and combines them with what the
 * save data has gained. Lookups of a fighter go through ChrTbl_Get, which gives an empty entry for
 * a number out of range. Item sets hold item numbers from 1, with 0 for an empty slot, and the
 * functions that walk a set subtract 1 to index the table. ItemSet_Fit also cleans the set it is
 * given, while the bonus and the stats skip unknown items and leave the set alone.
 */
#include "menus/roster.h"

#include "modes/save/save_data.h"
#include "objects/files/character_files.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/files/file.h"

#include <algorithm>
#include <iterator>

namespace {

// The model files follow each other in the order of the fighters: all normal costumes of one, then
// as many alternate ones, then the next fighter.
constexpr i32 kFirstModelFile = 5650;
constexpr i32 kFittedSlots = 7; // the eighth takes no part
constexpr i32 kCpuLevels[] = {0, 6, 13, 21, 29};

// What a save holds may come from anywhere.
bool isUnknown(u16 item)
{
    // Items count from 1, so kItems itself is still a valid number.
    return item > SaveData::kItems;
}

template <class Action>
void eachItem(const ItemSet *set, const ItemTblEntry *items, Action action)
{
    for (const u16 item : set->items) {
        if (item && !isUnknown(item))
            action(item, items[item - 1]);
    }
}

// A bonus counts in steps of five; the last step is only reached from within a point of it.
i32 toStep(i32 bonus)
{
    constexpr i32 kLimit = 20, kHighestStep = 3;
    // The division drops the remainder towards zero: 14 gives 2, 15 gives 3, -4 gives 0. A bonus
    // of 20 would give 4 and is held at 3.
    return std::clamp(std::clamp(bonus, -kLimit, kLimit) / 5, -kHighestStep, kHighestStep);
}

} // namespace

const ChrTblEntry *ChrTbl_Get(i32 character)
{
    // All zero, so an unknown fighter has no costumes, no model files and an empty list of levels,
    // and callers need no check for null.
    static constexpr ChrTblEntry kUnknown{};
    const bool isKnown = 0 <= character && character < kCharacters;
    return isKnown ? Archive_GetEntry<const ChrTblEntry>(gCommonRes->commonRoster, 1) + character : &kUnknown;
}

const ItemTblEntry *ItemTbl_Get()
{
    return Archive_GetEntry<const ItemTblEntry>(gCommonRes->commonRoster, 2);
}

i32 ChrTbl_WrapCostume(i32 character, i32 *costume)
{
    const i32 count = ChrTbl_Get(character)->costumes;
    // An unknown fighter has a count of 0, so his costume becomes 0 too. A negative costume is
    // left as it is.
    if (costume && *costume >= count)
        *costume = 0;
    return count;
}

i32 ChrTbl_GetCost(i32 character)
{
    return ChrTbl_Get(character)->cost;
}

i32 ChrTbl_GetLevel(i32 character, i32 record, i32 custom)
{
    // The record counts within the list that custom chooses, so the same number means different
    // records in the two lists.
    const u16 gained = custom ? gSaveData->storedChars[record].levels : gSaveData->charRecords[record].levels;
    return ChrTbl_Get(character)->level + gained;
}

i32 ChrTbl_GetExp(i32 character, i32 record)
{
    const std::span<const i32> levels = ChrTbl_Get(character)->levels();
    const u16 gained = gSaveData->charRecords[record].levels;
    // The list stops before its first 0. With three levels in it, 0 to 2 gained give an entry, and
    // 3 or more give 0.
    return gained < levels.size() ? levels[gained] : 0;
}

i32 ChrTbl_GetMaxExp(i32 character)
{
    const std::span<const i32> levels = ChrTbl_Get(character)->levels();
    return levels.empty() ? 0 : levels.back();
}

i32 Klx_ModelFile(i32 character, i32 costume, i32 alternateForm)
{
    i32 file = kFirstModelFile + costume;
    // Skips both forms of each fighter before this one. If fighter 0 has 4 model files, his normal
    // ones are 5650 to 5653, his alternate ones 5654 to 5657, and fighter 1 starts at 5658. A
    // number past the table stops at its end.
    for (i32 lower = 0; lower < std::min(character, kCharacters); lower++)
        file += 2 * ChrTbl_Get(lower)->modelFiles();
    if (alternateForm && character < kCharacters)
        file += ChrTbl_Get(character)->modelFiles();
    return file;
}

i32 Klx_CharaFromModelFile(i32 file)
{
    i32 first = kFirstModelFile;
    if (file < first)
        return -1;
    for (i32 character = 0; character < kCharacters; character++) {
        // Now the end of this fighter's files, so the first end above the file tells the owner. A
        // fighter without model files adds nothing and is never the answer.
        first += 2 * ChrTbl_Get(character)->modelFiles();
        if (file < first)
            return character;
    }
    return -1;
}

bool ChrTbl_IsOnDisc(i32 character, i32 costume, i32 alternateForm)
{
    const i32 model = Klx_ModelFile(character, costume, alternateForm);
    // A costume too high can land among the next fighter's files, which the way back from file to
    // fighter reveals. The test for negative numbers comes first because -1 would equal the answer
    // for no fighter.
    return character >= 0 && character == Klx_CharaFromModelFile(model) && File_IsOnDisc(model);
}

i32 ChrTbl_IsRelated(i32 a, i32 b)
{
    constexpr i32 kAlone[] = {79, 109, 128};
    const auto isIn = [](const auto &list, i32 character) {
        return std::find(std::begin(list), std::end(list), character) != std::end(list);
    };
    // Comes before the test for equality, so these fighters aren't even related to themselves.
    if (isIn(kAlone, a) || isIn(kAlone, b))
        return 0;
    const auto names = [&isIn](i32 character, i32 other) {
        // kNobody fills the places of the list that name no one, so it must not count as a match.
        return other != ChrTblEntry::kNobody && isIn(ChrTbl_Get(character)->related, other);
    };
    // It is enough for one of the two to name the other.
    return a == b || names(a, b) || names(b, a);
}

i32 ItemSet_Fit(ItemSet *set, const ItemTblEntry *items, i32 capacity, i32 *out)
{
    // Must come before the loop, which uses the items to index the table. It covers the eighth
    // slot as well.
    std::ranges::replace_if(set->items, isUnknown, u16{0});
    i32 used = 0, kept = 0;
    for (i32 slot = 0; slot < kFittedSlots; slot++) {
        const u16 item = set->items[slot];
        if (!item)
            continue;
        const i32 cost = items[item - 1].cost;
        // The first item too many ends the set, even if a cheaper one follows. With a capacity of
        // 7 and costs of 3, 2, 4 and 1, the third item would make 9, so it and the rest go, 5 is
        // returned and out gets 2 + 7 - 5 = 4.
        if (used + cost > capacity) {
            std::fill(set->items + slot, set->items + kFittedSlots, u16{0});
            break;
        }
        used += cost;
        // Counts slots and not items, so empty slots before the last item kept are included.
        kept = slot + 1;
    }
    if (out)
        *out = kept + capacity - used;
    return used;
}

void ItemSet_GetBonus(const ItemSet *set, const ItemTblEntry *items, ItemBonus *out)
{
    constexpr i32 kMostCapacity = 7;
    *out = {};
    // The stats are summed first and turned into steps once: two items of 3 make 6 and so one
    // step, though each alone would give none.
    eachItem(set, items, [out](i32, const ItemTblEntry &entry) {
        if (entry.kind == ItemTblEntry::kUsesCapacity)
            out->capacity += entry.cost;
        for (i32 i = 0; i < 4; i++)
            out->stats[i] += entry.stats[i];
    });
    out->capacity = std::min(out->capacity, kMostCapacity);
    for (i32 &bonus : out->stats)
        bonus = toStep(bonus);
}

void ItemSet_GetStats(const ItemSet *set, ItemStats *stats, u32 abilities[4], i32 character)
{
    constexpr i32 kFirstAiItem = 135;
    *stats = {};
    std::fill_n(abilities, 4, 0u);
    eachItem(set, ItemTbl_Get(), [=](i32 item, const ItemTblEntry &entry) {
        if (entry.kind == ItemTblEntry::kAi) {
            // Item 137 gives type 2. With several such items the last one in the set decides, and
            // their own stats and abilities don't count.
            stats->aiType = item - kFirstAiItem;
            return;
        }
        for (i32 i = 0; i < 4; i++) {
            stats->stats[i] += entry.stats[i];
            abilities[i] |= entry.abilities[i];
        }
    });
    // A type of 0 counts as no choice, so the fighter's own takes its place. A negative character
    // leaves it at 0.
    if (stats->aiType == 0 && character >= 0)
        stats->aiType = ChrTbl_Get(character)->aiType;
}

i32 ItemTbl_CanEquip(i32 item, i32 character, const ItemTblEntry *items)
{
    const u32 classes = items[item].classes;
    if (classes & ItemTblEntry::kNeverEquipped)
        return 0;
    // Chooses which class bit must be set. An unknown fighter has a kind of 0 and is judged by the
    // second class.
    const bool first = ChrTbl_Get(character)->kind & ChrTblEntry::kItemClass;
    return (classes & (first ? ItemTblEntry::kFirstClass : ItemTblEntry::kSecondClass)) != 0;
}

i32 ItemTbl_GetClass(i32 item, const ItemTblEntry *items)
{
    const u32 classes = items[item].classes;
    // The result is 0 for the first class alone, 1 for both, and 2 for every item without the
    // first.
    if (!(classes & ItemTblEntry::kFirstClass))
        return 2;
    return (classes & ItemTblEntry::kSecondClass) != 0;
}

i32 CpuLevel_FromSetting(i32 setting)
{
    const bool known = 0 <= setting && setting < static_cast<i32>(std::size(kCpuLevels));
    return known ? kCpuLevels[setting] : 0;
}

i32 CpuLevel_ToSetting(i32 level)
{
    // -1 stands for no level and passes through unchanged. Other levels must match exactly: 13
    // gives setting 2, but 14 gives 0.
    if (level == -1)
        return -1;
    const i32 *found = std::find(std::begin(kCpuLevels), std::end(kCpuLevels), level);
    return found == std::end(kCpuLevels) ? 0 : static_cast<i32>(found - kCpuLevels);
}
