// What the shop sells, and how much of it the player has.
#include "main/progress.h"
#include "menus/roster.h"
#include "modes/customise/shop.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"

#include <algorithm>

namespace {

constexpr u32 kForSale = 0x20; // in an item's class word

} // namespace

ShopCollection Shop_CountCollection()
{
    constexpr u32 kNotCounted = 0x100;
    ShopCollection count{};
    for (i32 item = 0; item < SaveData::kItems; item++) {
        if (!Item_IsListed(item) || ItemTbl_Get()[item].classes & kNotCounted)
            continue;
        count.total++;
        count.owned += Save_HasItem(item);
    }
    return count;
}

void Shop_CheckStockLevel()
{
    constexpr u32 kHighest = 5;
    constexpr u32 kCounted = 0x40, kCountBits = 0x145;
    i32 missing = 0; // of all kinds, also of those that no list shows
    for (i32 item = 0; item < SaveData::kItems; item++)
        missing += (ItemTbl_Get()[item].classes & kCountBits) == kCounted && !Save_HasItem(item);
    // Anything but one missing item leaves the stock alone, and the saved flag keeps it from
    // rising twice.
    if (gSaveData->shopFlags & kShopStockRaised || missing != 1)
        return;
    // Stock 4 becomes 5, and 5 stays 5.
    gSaveData->shopStock = static_cast<i32>(std::min(static_cast<u32>(gSaveData->shopStock) + 1, kHighest));
    gSaveData->shopFlags |= kShopHasNews | kShopStockRaised;
}

i32 Shop_GetPercent()
{
    const ShopCollection count = Shop_CountCollection();
    if (count.owned == 0)
        return 0;
    // Cut down, not rounded: 199 of 200 give 99, so 100 means that nothing is missing. At least 1
    // shows as soon as one item counts: 1 of 300 would be 0. Returning early for none also avoids
    // a division by a total of zero.
    return std::max(1, i32(Real(count.owned) / Real(count.total) * 100.0_r));
}

i32 Shop_IsSold(i32 item)
{
    const ItemTblEntry &entry = ItemTbl_Get()[item];
    return entry.classes & kForSale && entry.stock <= static_cast<u32>(gSaveData->shopStock);
}

i32 Shop_IsSoldOut()
{
    const ItemList &list = gShop->lists[0];
    // Holds for an empty list, too.
    return std::all_of(list.rows[kTabAll], list.rows[kTabAll] + list.counts[kTabAll], Save_HasItem);
}

i32 Shop_CanBuy(i32 item)
{
    constexpr u32 kNever = 0x01 | 0x04;
    // The bit for sale has to be set and both of kNever clear: 0x20 passes, 0x21 doesn't.
    return !Save_HasItem(item) && (ItemTbl_Get()[item].classes & (kNever | kForSale)) == kForSale;
}

// Checks neither money nor ownership; the callers have done so. The item is added before the
// percentage is counted, so that it is included.
void Shop_Buy(i32 item)
{
    Save_AddItem(static_cast<u32>(item));
    gSaveData->money -= static_cast<i32>(ItemTbl_Get()[item].price);
    gProgress->flags |= ProgressRecord::kUnsaved;
    gShop->boughtItem = item;
    gShop->percent = Shop_GetPercent();
}
