/*
 * Searches and changes a menu's tree of levels, in which an item may lead to a level below.
 * Lookups by result share one depth-first search, find, and the getters and setters build on it.
 * The cursor functions work on a single level, while BtlMenu_ResetLevels goes down through the
 * whole tree. The tree must not contain a loop, or these walks would not end.
 */
#include "hud/menu/tree.h"

#include <span>

namespace {

// Both are set, or both null when nothing was found.
struct Place {
    BtlMenuDef *level;
    BtlMenuItem *item;
};

std::span<BtlMenuItem> itemsOf(const BtlMenuDef *level)
{
    return {level->items.get(), static_cast<std::size_t>(level->count)};
}

// Tests an item, then all that lies below it, then its neighbour. If a result occurs twice, the
// first in that order is taken.
template <class Test>
Place find(BtlMenuDef *level, Test test)
{
    for (BtlMenuItem &item : itemsOf(level)) {
        if (test(item))
            return {level, &item};
        if (!item.subMenu)
            continue;
        const Place below = find(item.subMenu.get(), test);
        if (below.item)
            return below;
    }
    return {nullptr, nullptr};
}

Place findResult(BtlMenuDef *level, i32 result)
{
    return find(level, [=](const BtlMenuItem &item) { return item.result == result; });
}

// A missing item reads as 0, just like a field that is 0.
i32 get(BtlMenuDef *level, i32 result, i32 BtlMenuItem::*field)
{
    const BtlMenuItem *item = BtlMenu_FindItem(level, result);
    return item ? item->*field : 0;
}

void set(BtlMenuDef *level, i32 result, i32 BtlMenuItem::*field, i32 value)
{
    if (BtlMenuItem *item = BtlMenu_FindItem(level, result))
        item->*field = value;
}

} // namespace

// The level refers to the caller's items, which must outlive it and may still be filled in
// afterwards.
BtlMenuDef BtlMenu_PlainLevel(BtlMenuItem *items, i32 count)
{
    BtlMenuDef level{};
    level.items = items;
    level.count = count;
    level.scale = 1.0_r;
    level.borderX = 14;
    level.borderY = 18;
    // 0 would mean that the first item is open.
    level.openItem = -1;
    return level;
}

// The first item speaks for the whole level; an empty level is of no kind.
static bool isOfKind(const BtlMenuDef *level, i32 kind)
{
    return level->count > 0 && level->items->kind == kind;
}

i32 BtlMenu_IsSkillList(const BtlMenuDef *level)
{
    return isOfKind(level, BtlMenuItem::kSkillList);
}

i32 BtlMenu_IsControls(const BtlMenuDef *level)
{
    return isOfKind(level, BtlMenuItem::kControls);
}

// Null also when the open item has no level below it.
BtlMenuDef *BtlMenu_GetOpenSub(const BtlMenuDef *level)
{
    const bool isItem = level->openItem >= 0 && level->openItem < level->count;
    return isItem ? level->items[level->openItem].subMenu.get() : nullptr;
}

i32 BtlMenu_HasOpenSub(const BtlMenuDef *level)
{
    return BtlMenu_GetOpenSub(level) != nullptr;
}

// Asks only the level that holds the item, not whether the levels above it are open.
i32 BtlMenu_IsSubOpen(BtlMenuDef *level, i32 result)
{
    const Place place = findResult(level, result);
    return place.item && place.item->subMenu && BtlMenu_HasOpenSub(place.level) &&
           place.level->items[place.level->openItem].result == result;
}

BtlMenuItem *BtlMenu_FindItem(BtlMenuDef *level, i32 result)
{
    return findResult(level, result).item;
}

BtlMenuDef *BtlMenu_FindOwner(BtlMenuDef *level, i32 result)
{
    return findResult(level, result).level;
}

i32 BtlMenu_GetValue(BtlMenuDef *level, i32 result)
{
    return get(level, result, &BtlMenuItem::value);
}

i32 BtlMenu_GetPicked(BtlMenuDef *level, i32 result)
{
    return get(level, result, &BtlMenuItem::isPicked);
}

void BtlMenu_SetValue(BtlMenuDef *level, i32 result, i32 value)
{
    set(level, result, &BtlMenuItem::value, value);
}

void BtlMenu_SetPicked(BtlMenuDef *level, i32 result, i32 isPicked)
{
    set(level, result, &BtlMenuItem::isPicked, isPicked);
}

void BtlMenu_SetDisabled(BtlMenuDef *level, i32 result, i32 isDisabled)
{
    set(level, result, &BtlMenuItem::isDisabled, isDisabled);
}

BtlMenuItem *BtlMenu_FindResult(BtlMenuDef *top)
{
    const Place picked =
        find(top, [](const BtlMenuItem &item) { return item.kind == BtlMenuItem::kResult && item.isPicked; });
    // For a pick in a lower level the answer is the top level's item under the cursor, not the
    // picked item itself.
    return picked.level == top || !picked.item ? picked.item : top->items + top->cursor;
}

// Adding the count lets a step of -1 from 0 reach the last item: with four, (0 - 1 + 4) % 4 = 3.
// The loop ends after one round, so a level with all items disabled can't hang it.
void BtlMenu_MoveCursor(BtlMenuDef *level, i32 step)
{
    for (i32 i = 0; i < level->count; i++) {
        level->cursor = (level->cursor + step + level->count) % level->count;
        if (!level->items[level->cursor].isDisabled)
            return;
    }
}

// A cursor beyond either end comes in at the other, then moves forward past disabled items.
void BtlMenu_FixCursor(BtlMenuDef *level)
{
    if (level->count <= 0)
        return;
    if (level->cursor < 0)
        level->cursor = level->count - 1;
    else if (level->cursor >= level->count)
        level->cursor = 0;
    if (level->items[level->cursor].isDisabled)
        BtlMenu_MoveCursor(level, 1);
}

// Clears picks and values in all levels below too, but leaves isDisabled as it was set.
void BtlMenu_ResetLevels(BtlMenuDef *level)
{
    level->openItem = -1;
    level->cursor = 0;
    level->state = BtlMenuDef::kOpens;
    for (BtlMenuItem &item : itemsOf(level)) {
        item.isPending = item.value = item.isPicked = 0;
        if (item.subMenu)
            BtlMenu_ResetLevels(item.subMenu);
    }
}
