/*
 * Turns a wish, which is a type with an id, into a question or a change to what the player owns,
 * and into the window and icon that show it. Types serve as indexes into small tables, so rows
 * must have passed Qorin_IsSound first. Ids count from 1 while the save functions count from 0;
 * for money the id is the amount.
 */
#include "modes/wish/wishes.h"

#include "menus/roster.h"
#include "menus/windows.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"

#include <iterator>

bool Qorin_IsSound(const QorinWishRow &wish)
{
    constexpr i32 kLast[] = {SaveData::kItems, 8 * sizeof(SaveData::stageUnlock), 8 * sizeof(SaveData::charUnlock)};
    if (wish.type < kWishItem || wish.type > kWishMoney)
        return false;
    return wish.type == kWishMoney || (0 < wish.id && wish.id <= kLast[wish.type]);
}

bool Qorin_IsOwned(const QorinWishRow &wish)
{
    constexpr bool (*kOwns[])(i32) = {Save_HasItem, Save_HasStage, Save_HasCharacter};
    // Money is tested first, as the table has no entry for it.
    return wish.type != kWishMoney && kOwns[wish.type](wish.id - 1);
}

void Qorin_Grant(const QorinWishRow &wish)
{
    constexpr bool (*kGain[])(i32) = {Save_GainItem, Save_GainStage, Save_GainCharacter};
    if (wish.type == kWishMoney)
        Save_AddMoney(wish.id);
    else
        kGain[wish.type](wish.id - 1);
}

void Qorin_ShowGranted(const QorinWishRow &wish)
{
    constexpr i32 kKinds[] = {kGotItem, kGotStage, kGotCharacter, kGotMoney};
    GetWin_Setup(kKinds[wish.type], wish.type == kWishMoney ? wish.id : wish.id - 1);
}

ClipCell Qorin_GetIcon(const QorinWishRow &wish, const ItemTblEntry *items)
{
    constexpr i32 kSize = 64;
    constexpr ClipCell kCells[] = {{}, {64, 64, kSize, kSize}, {0, 64, kSize, kSize}, {0, 0, kSize, kSize}};
    constexpr i32 kItemCells[] = {192, 128, 64}; // by their kind
    if (wish.type != kWishItem)
        return kCells[wish.type];
    const u8 kind = items[wish.id - 1].kind;
    // A kind beyond the table gets the middle cell, at 128.
    return {kItemCells[kind < std::size(kItemCells) ? kind : 1], 0, kSize, kSize};
}

i32 Qorin_GrantCompanion(const QorinWishRow &wish)
{
    constexpr i32 kFirst = 160;
    constexpr QorinWishRow kSecond = {kFirst + 1, kWishCharacter};
    // Wish id 160 brings 161 along, unless that one is owned already; the second call thus returns
    // 0.
    if (wish.type != kWishCharacter || wish.id != kFirst || Qorin_IsOwned(kSecond))
        return 0;
    Qorin_Grant(kSecond);
    Qorin_ShowGranted(kSecond);
    GetWin_Next();
    return 1;
}
