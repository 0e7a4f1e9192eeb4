/*
 * Speaks the item shop: its two plates, the lists for buying and for the collection, item help,
 * the question before a purchase and its outcome. narrateShop takes a snapshot of state, plate,
 * tab, cursor and choice, compares it with the one before and calls at most one of the speakers.
 * These receive whether the state or tab is new, and add the longer facts only then. gSaveData is
 * checked once at the top, and the speakers use it without asking again.
 */
#include "modes/customise/shop.h"

#include "menus/roster.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

namespace {

struct ShopSpeech {
    i32 state = -1, plate = -1, tab = -1, cursor = -1, choice = -1;
};

std::string readName(i32 item)
{
    return Narration_ItemName(gShop->boughtName.table, item);
}

// Money and collection are told on entering the top menu, not on each move between the two plates.
void sayPlate(bool comesBack)
{
    constexpr const char *kPlates[] = {"Buy", "Collection"};
    std::string text = word(kPlates, gShop->plate);
    add_position(&text, gShop->plate, 2);
    if (comesBack) {
        const ShopCollection count = Shop_CountCollection();
        text += phrase(". Money: %d vusk. Collection: %d of %d, %d percent", gSaveData->money, count.owned, count.total,
                       gShop->percent);
    }
    say_item(text);
}

// The order of the checks matters. The collection names only what is owned, so it comes first; in
// the buying list an owned item is told as such and never with a price, and an item that can't be
// bought is left with its bare name.
std::string readItem(i32 item)
{
    const bool isOwned = Save_HasItem(item);
    if (gShop->state == kShopCollects)
        return isOwned ? readName(item) : phrase("Not owned");
    if (isOwned)
        return phrase("%s, owned", readName(item).c_str());
    if (Shop_CanBuy(item))
        return phrase("%s, %d vusk", readName(item).c_str(), static_cast<i32>(ItemTbl_Get()[item].price));
    return readName(item);
}

void sayListed(const ItemList &list, bool isNewTab)
{
    // An empty tab has no item and stays silent, its name included.
    if (const i32 item = ItemList_GetItem(&list); item != ItemList::kNone)
        say_item((isNewTab ? Narration_ItemTab(list) : "") + readItem(item), list.cursors[list.tab],
                 list.counts[list.tab]);
}

void sayQuestion(bool isNew)
{
    constexpr const char *kChoices[] = {"Buy", "Cancel", "Details"};
    const i32 item = ItemList_GetItem(Shop_GetList());
    std::string text;
    // The full question is asked once, when it opens. Moving between the answers speaks just the
    // answer.
    if (isNew && item != ItemList::kNone)
        text = phrase("Buy %s for %d vusk? You have %d. ", readName(item).c_str(),
                      static_cast<i32>(ItemTbl_Get()[item].price), gSaveData->money);
    say_item(text + word(kChoices, gShop->choice), gShop->choice, 3);
}

} // namespace

void narrateShop()
{
    static bool isOpen;
    static ShopSpeech said;
    const ShopWork *shop = gShop;
    if (!shop || !gSaveData) {
        isOpen = false;
        return;
    }
    // Nothing is remembered while a sequence runs, so a change made during it is still told
    // afterwards.
    if (!hasTurn(shop->players[kShopMain], shop->flags & (kScreenChosen | kScreenLeaving)) || shop->sequence)
        return;
    if (!std::exchange(isOpen, true)) {
        Narration_SayHeading(phrase("Item shop"));
        said = {};
    }
    const bool isListed = shop->state == kShopBuys || shop->state == kShopCollects;
    // The comparison serves as an index: list 0 is for buying, list 1 for the collection.
    const ItemList &list = shop->lists[shop->state == kShopCollects];
    // Outside the lists the tab and cursor keep their old values, as the list picked above has no
    // meaning in those states.
    const ShopSpeech now = {shop->state, shop->plate, isListed ? list.tab : said.tab,
                            isListed ? list.cursors[list.tab] : said.cursor, shop->choice};
    const ShopSpeech before = std::exchange(said, now);
    const bool isNew = now.state != before.state;
    if (now.state == kShopTop && (isNew || now.plate != before.plate))
        sayPlate(isNew);
    else if (isListed && (isNew || now.tab != before.tab || now.cursor != before.cursor))
        sayListed(list, isNew || now.tab != before.tab);
    else if (now.state == kShopHelps && isNew)
        say_item(item_help(shop->helpItem));
    else if (now.state == kShopConfirms && (isNew || now.choice != before.choice))
        sayQuestion(isNew);
    else if (now.state == kShopBought && isNew)
        say_item(phrase("Bought %s. %d vusk left. X to go on", readName(shop->boughtItem).c_str(), gSaveData->money));
}
