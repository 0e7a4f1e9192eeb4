// The shop: items for money, and the collection of all that the player has. Two guides take turns behind the counter.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/guide.h"
#include "menus/text_box.h"
#include "modes/customise/customise.h"
#include "modes/customise/item_list.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

enum ShopMovie : i32 {
    kShopMain,
    kShopBuyList,
    kShopCollection,
    kShopGuide,
    kShopConfirm,
    kShopBanner,
    kShopMovies,
};

enum ShopState : i32 {
    kShopTop = 0,
    kShopBuys = 1,
    kShopCollects = 2,
    kShopHelps = 3,
    kShopConfirms = 4,
    kShopBought = 5,
};

// What the player has to wait for.
enum ShopSequence : i32 {
    kSeqNone,
    kSeqGuideGoes,
    kSeqGuideSaysFarewell,
    kSeqGuideComes,
    kSeqSaysGoodbye, // to the player
    kSeqItemGoes,    // the last one that was missing
    kSeqBannerComes,
    kSeqBannerStays,
    kSeqBannerGoes,
    kSeqListMoves,
};

enum ShopLine : i32 {
    kShopGreets = 0,
    kShopTellsOfItems = 1,
    kShopTellsOfStock = 2, // a greeting, too
    kShopTellsOfCollection = 3,
    kShopWelcomesBack = 4,
    kShopShowsItems = 5,
    kShopAsks = 6,
    kShopThanks = 7,
    kShopWantsMore = 8,
    kShopCongratulates = 9,
    kShopSoldOut = 10,
    kShopRefuses = 11,
    kShopHasNothingNew = 12,
    kShopHandsOver = 13,
    kShopSaysGoodbye = 14,
    kShopLines,
};

// In the save's flags of the shop.
constexpr u32 kShopHasNews = 0x01;
constexpr u32 kShopStockRaised = 0x02;

struct ShopWork {
    static constexpr u32 kPlateLit = 0x04;
    static constexpr u32 kGreeted = 0x08;
    static constexpr u32 kMessageBelow = 0x80; // the message window lies below the plates

    Ref<u8> sprites;
    FlashPlayer players[kShopMovies];
    Ref<const TexSet> background;
    Ref<TexRecord> textures[66];
    u32 flags;
    i32 state;
    i32 sequence;
    i32 plate;       // 0 items to buy, 1 the collection
    i32 choice;      // before a purchase: 0 buy, 1 cancel, 2 help
    i32 returnState; // behind the help
    i32 shownList;   // kShopBuyList or kShopCollection once one was opened
    i32 helpItem;
    i32 boughtItem;
    i32 idleFrames;
    i32 percent; // of the collection
    i32 face;    // which guide
    MenuGuide guide;
    Real clouds;
    ItemList lists[2]; // to buy, the collection
    TextBox boughtName;
};
extern Ref<ShopWork> gShop;

i32 Shop_Run(i32 member); // always 0
void Shop_Init(i32 member);
void Shop_Term();
void Shop_Update();
void Shop_UpdateSeq();
void Shop_Draw();
void Shop_Input();

void Shop_CloseItems();

void Shop_Play(ShopMovie movie, const char *label);
void Shop_SetPlate(const char *label);  // the one under the cursor
void Shop_SetChoice(const char *label); // before a purchase
void Shop_Say(ShopLine line);
void Shop_PlayVoice(); // what the plate is for
void Shop_SwapGuide();

ItemList *Shop_GetList(); // the plate's

// What the collection lacks by one item raises the stock, once.
void Shop_CheckStockLevel();
struct ShopCollection {
    i32 total, owned;
};
ShopCollection Shop_CountCollection();
i32 Shop_GetPercent();
i32 Shop_IsSold(i32 item); // at the current stock
i32 Shop_IsSoldOut();
i32 Shop_CanBuy(i32 item);
void Shop_Buy(i32 item);
