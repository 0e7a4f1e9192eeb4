// What the shop draws.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/windows.h"
#include "modes/customise/shop.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "sys/flash/timeline.h"
#include "sys/font/font.h"

#include <initializer_list>
#include <string_view>

namespace {

constexpr i32 kDigit = 32;

// Clip i takes the strip of the text that starts at i * 32, so the third choice of the
// confirmation reads from 64 on.
void drawWords(ShopMovie movie, const char *plate, const char *text, i32 count, i32 width)
{
    constexpr i32 kHeight = 32;
    for (i32 i = 0; i < count; i++)
        Clip_SetText(&gShop->players[movie], Clip_Number(plate, i + 1).text, text, {0, i * kHeight, width, kHeight});
}

void drawNumber(ShopMovie movie, const char *clips, i32 digits, i32 value)
{
    Num_Draw(&gShop->players[movie], clips, 0, digits, value, kDigit, kDigit, kZerosHidden);
}

// Only the disc knows his name.
bool isPasser(std::string_view clip)
{
    return clip.starts_with("mc_ch_") || clip.starts_with("mc_guide_");
}

// Through the shop's window one sees clouds, and somebody who passes by.
void drawWindow()
{
    static constexpr ClipWindow kWindow = {164, 449, 61, 301};
    constexpr i32 kSheet[4] = {0, 0, 512, 128};
    FlashPlayer *player = &gShop->players[kShopMain];
    const FlashClipRef cloud = Clip_Find(player, nullptr, "mc_bg_cloud");
    Clip_SetWindow(player, &cloud, &kWindow);
    // Looked for anew in each frame, by the start of the clip's name. A slot may be empty, so its
    // clip is tested before the name is read.
    for (u16 i = 0; i < player->root->depthCount; i++) {
        const FlashClip *clip = player->root->slots[i].clip;
        const FlashClipRef passer = {clip && isPasser(clip->name) ? clip->index : -1, 0};
        Clip_SetWindow(player, &passer, &kWindow);
    }
    FlashAnim_Scroll(player, &cloud, kSheet, &gShop->clouds, nullptr, -0.142222222_r, 0.0_r);
}

// Takes over only whether the clip is visible and its picture; the place stays the target's own.
void copyLook(FlashPlayer *player, const FlashClipRef &from, const FlashClipRef &to)
{
    const FlashClip &clip = player->clips->clips[from.index];
    Flash_ClipSetFlags(player, &to, kFlashClipVisible, (clip.state & FlashClip::kVisible) != 0);
    Flash_ClipSetTex(player, &to, clip.draw.textureRecord);
}

// Each guide has clips of his own, and only the current one's have pictures. So all may move alike.
void drawGuide()
{
    FlashPlayer *player = &gShop->players[kShopGuide];
    // Has to come first: it sets the first face's clips, which the loop then copies to the others.
    MenuGuide_Animate(&gShop->guide, player, false);
    for (const char *part : {"_eye", "_mouth"}) {
        const FlashClipRef first = Clip_FindFace(player, part);
        // Starts behind the first face and ends at the first number without a clip, so it isn't
        // bound to two guides.
        for (i32 face = 1; Clip_FindFace(player, part, face).index >= 0; face++)
            copyLook(player, first, Clip_FindFace(player, part, face));
    }
}

enum PlatePicture : i32 {
    kPlain = 2,
    kUnknown = 7,
};

// Dim covers both what the player already has and what can't be bought, the same test that makes
// chooseItem refuse.
ItemLook getGoodsLook(i32 item)
{
    return {.plate = kPlain, .isKnown = true, .isDim = !Shop_CanBuy(item), .isNew = false};
}

// An item the player lacks still takes up a row, but with the unknown plate and without its name
// and cost.
ItemLook getCollectedLook(i32 item)
{
    const bool isOwned = Save_HasItem(item);
    return {.plate = isOwned ? kPlain : kUnknown, .isKnown = isOwned, .isDim = false, .isNew = Item_IsNew(item)};
}

void drawGoods()
{
    constexpr i32 kPriceDigits = 7;
    ItemList *list = &gShop->lists[0];
    const i32 item = ItemList_GetItem(list);
    ItemList_Draw(list, getGoodsLook);
    // This plate isn't a row of the list: it shows the last purchase, and stays without an item
    // until there is one.
    ItemPlate_Draw(list->player, "mc_list_plate_6", gShop->boughtItem,
                   {.plate = kPlain, .isKnown = true, .isDim = false, .isNew = false}, &gShop->boughtName);
    drawNumber(kShopBuyList, "mc_shop_num_%d", kPriceDigits,
               item < 0 ? 0 : static_cast<i32>(ItemTbl_Get()[item].price));
}

// Sets up the clips' texts, numbers and pictures, so it has to run before the movies are drawn.
void prepare()
{
    constexpr i32 kMoneyDigits = 7, kPercentDigits = 3;
    drawWords(kShopMain, "menu_plate_%d", "mc_menu_text", 2, 512);
    drawWords(kShopConfirm, "mc_reconfir_plate_%d", "mc_reconfir_text", 3, 256);
    drawNumber(kShopMain, "mc_pay_num_%d", kMoneyDigits, gSaveData->money);
    drawNumber(kShopMain, "mc_item_num_%d", kPercentDigits, gShop->percent);
    drawWindow();
    drawGuide();
    // shownList keeps its value when a list closes, so the list is still filled while it moves
    // out. Before the first one is opened neither is drawn.
    if (gShop->shownList == kShopBuyList)
        drawGoods();
    else if (gShop->shownList == kShopCollection)
        ItemList_Draw(&gShop->lists[1], getCollectedLook);
}

void drawMovies()
{
    // Drawn from back to front, which isn't the order of ShopMovie: the guide stands before both
    // lists.
    for (const ShopMovie movie : {kShopMain, kShopCollection, kShopBuyList, kShopGuide})
        Flash_Draw(&gShop->players[movie]);
}

} // namespace

void Shop_Draw()
{
    Port_MenuPage(kPageShop);
    Screen_DrawBackground(gShop->background);
    prepare();
    IconWin_Draw();
    // The message window is drawn over the movies at the top and under them while the buy list is
    // open. The flag changes only when the list has finished moving.
    const bool isBelow = gShop->flags & ShopWork::kMessageBelow;
    if (!isBelow)
        drawMovies();
    MsgWin_Draw(gShop->guide.line);
    if (isBelow)
        drawMovies();
    // Brings out the text gathered so far, so that the confirmation and the banner cover it.
    Font_FlushAll();
    Flash_Draw(&gShop->players[kShopConfirm]);
    Flash_Draw(&gShop->players[kShopBanner]);
    ItemHelp_Draw(gShop->helpItem);
    Port_MenuPage(0);
}
