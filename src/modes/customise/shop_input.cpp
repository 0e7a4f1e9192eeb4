// What the player does in the shop.
#include "core/environment.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/windows.h"
#include "modes/customise/shop.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"

#include <initializer_list>

namespace {

constexpr const char *kOn = "fl_on_start", *kOff = "fl_off_start", *kOk = "fl_ok";
constexpr i32 kComplete = 100; // percent
constexpr i32 kChoices = 3;

// Leaves the state as it is, so the player stays where he was and can choose again.
void refuse(ShopLine line)
{
    Shop_Say(line);
    Screen_PlaySound(kScreenRefused);
}

// The list, the guide and the main movie get the same label together. hasListMoved depends on
// that, as it waits for a signal from the guide's movie.
void moveItemList(const char *label)
{
    for (const ShopMovie movie : {kShopBuyList, kShopGuide, kShopMain})
        Shop_Play(movie, label);
}

void openItems()
{
    moveItemList("fl_list_in");
    // Keeps the pad unread until the list has arrived. The sequence then also toggles
    // kMessageBelow, which puts the message window behind the plates.
    gShop->sequence = kSeqListMoves;
    gShop->shownList = kShopBuyList;
    ItemList_Light(Shop_GetList(), true);
    Shop_Say(kShopShowsItems);
    gShop->state = kShopBuys;
    Screen_PlaySound(kScreenConfirm);
}

// Unlike the buy list this starts no sequence, so input goes on in the next frame. The message
// window is closed here and opened again by closeCollection.
void openCollection()
{
    Shop_Play(kShopMain, "fl_list_in");
    Shop_Play(kShopCollection, "fl_list_in");
    Shop_Play(kShopGuide, "fl_out");
    MsgWin_Close();
    gShop->shownList = kShopCollection;
    ItemList_Light(Shop_GetList(), true);
    gShop->state = kShopCollects;
    Screen_PlaySound(kScreenConfirm);
}

void openPlate()
{
    if (gShop->plate == 1)
        return openCollection();
    Shop_SetPlate(kOk);
    // The full collection is tested first, as the shop is then sold out as well and the guide has
    // a line of its own for it. Both refusals stay at the top.
    if (gShop->percent == kComplete)
        refuse(kShopHasNothingNew);
    else if (Shop_IsSoldOut())
        refuse(kShopSoldOut);
    else
        openItems();
}

void inputTop(const PadState &pad)
{
    constexpr i32 kIdleFrames = 3600;
    // Any handled button leaves the count at zero; only a frame without one stores it back. After
    // 3600 such frames in a row the guides change places, and the count starts anew.
    const i32 idleFrames = gShop->idleFrames + 1;
    gShop->idleFrames = 0;
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        Shop_SetPlate(kOff);
        // With two plates, up and down come to the same.
        gShop->plate = 1 - gShop->plate;
        Shop_SetPlate(kOn);
        Shop_PlayVoice();
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameCross) {
        openPlate();
    } else if (pad.gamePressed & kGameTriangle) {
        Shop_Say(kShopSaysGoodbye);
        gShop->sequence = kSeqSaysGoodbye;
        Screen_PlaySound(kScreenCancel);
    } else if (idleFrames == kIdleFrames) {
        Shop_Play(kShopGuide, "fl_out");
        gShop->sequence = kSeqGuideGoes;
    } else {
        gShop->idleFrames = idleFrames;
    }
}

void chooseItem(ItemList *list)
{
    const i32 item = ItemList_GetItem(list);
    ItemList_SendRow(list, kOk);
    // An empty tab gives kNone, which is -1. It has to be ruled out before Shop_CanBuy uses the
    // item as an index.
    if (item < 0 || !Shop_CanBuy(item))
        return refuse(kShopRefuses);
    // The cursor starts on cancel, so pressing cross twice doesn't buy.
    gShop->choice = 1;
    Shop_SetChoice(kOn);
    Shop_Play(kShopConfirm, "fl_window_in");
    Shop_Say(kShopAsks);
    gShop->state = kShopConfirms;
    Screen_PlaySound(kScreenConfirm);
}

void inputItems(const PadState &pad)
{
    ItemList *list = Shop_GetList();
    if (ItemList_Input(list, &pad))
        return;
    if (pad.gamePressed & kGameCross)
        return chooseItem(list);
    if (!(pad.gamePressed & kGameTriangle))
        return;
    // The state is the top one at once, but the sequence keeps the pad unread until the list is
    // gone. It toggles kMessageBelow back, too.
    Shop_CloseItems();
    gShop->sequence = kSeqListMoves;
    Shop_Say(kShopWelcomesBack);
    Screen_PlaySound(kScreenCancel);
}

void openHelp(i32 item)
{
    ItemHelp_Open();
    // Has to be stored before the state is overwritten. inputHelp goes back to it: the
    // confirmation or the collection.
    gShop->returnState = gShop->state;
    gShop->helpItem = item;
    gShop->state = kShopHelps;
    Screen_PlaySound(kScreenConfirm);
}

void closeCollection(ItemList *list)
{
    Shop_Play(kShopCollection, "fl_list_out");
    Shop_Play(kShopGuide, "fl_in");
    Shop_Play(kShopMain, "fl_list_out");
    MsgWin_Open();
    ItemList_Light(list, false);
    Shop_Say(kShopWelcomesBack);
    gShop->state = kShopTop;
    Screen_PlaySound(kScreenCancel);
}

void inputCollection(const PadState &pad)
{
    ItemList *list = Shop_GetList();
    if (ItemList_Input(list, &pad))
        return;
    if (pad.gamePressed & kGameTriangle)
        return closeCollection(list);
    if (!(pad.gamePressed & kGameCross))
        return;
    const i32 item = ItemList_GetItem(list);
    ItemList_SendRow(list, kOk);
    if (!Save_HasItem(item))
        return Screen_PlaySound(kScreenRefused);
    // Takes the mark for new items off the row, which getCollectedLook asks for in each frame.
    Item_SetSeen(item);
    openHelp(item);
}

void inputHelp(const PadState &pad)
{
    if (!(pad.gamePressed & (kGameCross | kGameTriangle)))
        return;
    ItemHelp_Close();
    gShop->state = gShop->returnState;
    // The row or choice that opened the help was left with the "fl_ok" look, so it is lit again
    // here.
    if (gShop->state == kShopConfirms)
        Shop_SetChoice(kOn);
    else
        ItemList_Light(Shop_GetList(), true);
    Screen_PlaySound(kScreenCancel);
}

// `look` is what the choice is left with: kOk when cancel was chosen, kOff when triangle closed
// the window.
void closeConfirmation(const char *look)
{
    Shop_Play(kShopConfirm, "fl_window_out");
    Shop_SetChoice(look);
    gShop->state = kShopBuys;
    Screen_PlaySound(kScreenCancel);
}

void buy(i32 item)
{
    // The exact price is enough: 500 in hand buys an item for 500 and leaves 0. If it is refused,
    // the window stays open.
    if (static_cast<u32>(gSaveData->money) < ItemTbl_Get()[item].price)
        return refuse(kShopWantsMore);
    Shop_SetChoice(kOk);
    Shop_Play(kShopBuyList, "fl_get_in");
    Shop_Play(kShopConfirm, "fl_window_out");
    // Also updates the bought item and the percentage. The list's extra plate and inputBought use
    // them from here on.
    Shop_Buy(item);
    gShop->state = kShopBought;
    Screen_PlaySound(kScreenConfirm);
}

void confirmChoice()
{
    // The list takes no input while the window is open, so this is still the item that chooseItem
    // let through.
    const i32 item = ItemList_GetItem(Shop_GetList());
    if (gShop->choice == 0)
        return buy(item);
    if (gShop->choice == 1)
        return closeConfirmation(kOk);
    Shop_SetChoice(kOk);
    openHelp(item);
}

void inputConfirmation(const PadState &pad)
{
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        Shop_SetChoice(kOff);
        // Up adds 2 instead of taking 1 away, so the sum never gets negative: from 0 up gives 2 %
        // 3 = 2, from 2 down gives 3 % 3 = 0.
        gShop->choice = (gShop->choice + (pad.gameRepeat & kGameUp ? kChoices - 1 : 1)) % kChoices;
        Shop_SetChoice(kOn);
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameCross) {
        confirmChoice();
    } else if (pad.gamePressed & kGameTriangle) {
        closeConfirmation(kOff);
    }
}

void inputBought(const PadState &)
{
    if (!Screen_IsConfirmed())
        return;
    // The item that completes the collection starts the sequence with the banner, which closes the
    // list at its end. Until then the state set below has no effect, as a sequence keeps
    // Shop_Input from being called.
    if (gShop->percent == kComplete)
        gShop->sequence = kSeqItemGoes;
    else
        Shop_Say(kShopThanks);
    Shop_Play(kShopBuyList, "fl_get_out");
    gShop->state = kShopBuys;
}

// With the variable set, each input at the top counts as cross on the first plate. It writes to
// the pad itself, so it has to run before the handler reads it.
void openListForTest()
{
    if (!Port_GetTestEnv("KLX_SHOP_LIST_TEST"))
        return;
    gShop->plate = 0;
    gPad[0].gamePressed = kGameCross;
}

} // namespace

void Shop_Input()
{
    if (!(gShop->players[kShopMain].flags & FlashPlayer::kPad))
        return;
    // The first plate is lit only now, when the main movie lets the pad in, and only once per
    // visit.
    if (!(gShop->flags & ShopWork::kPlateLit)) {
        gShop->flags |= ShopWork::kPlateLit;
        Shop_SetPlate(kOn);
    }
    if (gShop->state == kShopTop)
        openListForTest();
    // Indexed by ShopState, so the order has to follow that enum.
    constexpr void (*kInput[])(const PadState &) = {inputTop,  inputItems,        inputCollection,
                                                    inputHelp, inputConfirmation, inputBought};
    kInput[gShop->state](gPad[0]);
}

// Starts no sequence and leaves kMessageBelow alone. Each caller has to put the layers back:
// inputItems through kSeqListMoves, the end of the banner by clearing the flag.
void Shop_CloseItems()
{
    moveItemList("fl_list_out");
    ItemList_Light(&gShop->lists[0], false);
    gShop->state = kShopTop;
}
