#include "modes/wish/wishes.h"

#include "menus/roster.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"

#include <iterator>

namespace {

enum GetWinKind : i32 { kGotCharacter = 0, kGotStage = 1, kGotItem = 2, kGotMoney = 6 };

u64 bitOf(i32 id)
{
    return u64{1} << (id - 1) % 64;
}

u64 &wordOf(const QorinWishRow &wish)
{
    return wish.type == kWishStage ? gSaveData->stageUnlock : gSaveData->charUnlock[(wish.id - 1) / 64];
}

} // namespace

bool Qorin_IsOwned(const QorinWishRow &wish)
{
    if (wish.type == kWishMoney)
        return false;
    if (wish.type == kWishItem)
        return gSaveData->itemFlags[wish.id - 1] & 1;
    return wordOf(wish) & bitOf(wish.id);
}

void Qorin_Grant(const QorinWishRow &wish)
{
    if (wish.type == kWishMoney)
        Save_AddMoney(wish.id);
    else if (wish.type == kWishItem)
        Save_AddItem(static_cast<u32>(wish.id - 1));
    else
        wordOf(wish) |= bitOf(wish.id);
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
    return {kItemCells[kind < std::size(kItemCells) ? kind : 1], 0, kSize, kSize};
}

i32 Qorin_GrantCompanion(const QorinWishRow &wish)
{
    constexpr i32 kFirst = 160;
    constexpr QorinWishRow kSecond = {kFirst + 1, kWishCharacter};
    if (wish.type != kWishCharacter || wish.id != kFirst || Qorin_IsOwned(kSecond))
        return 0;
    Qorin_Grant(kSecond);
    Qorin_ShowGranted(kSecond);
    GetWin_Next();
    return 1;
}
