/*
 * Runs the shop screen from setup to teardown and holds the helpers that its input, sequences and
 * drawing call. All state lives in gShop: the movies, the guide, both item lists, and the state
 * and sequence numbers that decide what a frame does. Each frame advances the movies, lets a
 * running sequence check whether its wait is over, and draws. Only after that is the pad read, and
 * only while no sequence runs. So a handler holds the player off by setting gShop->sequence. A
 * fade-out ends the loop.
 */
#include "modes/customise/shop.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"

// Set from Shop_Init to Shop_Term and null outside of them. The shop's functions use it without a
// check.
Ref<ShopWork> gShop;

namespace {

constexpr i32 kVoices = 34523;

constexpr ScreenPicture kPictures[66] = {
    {31, 0}, {31, 2}, {31, 1}, {31, 3}, {2, 0},  {3, 0},  {2, 2},  {2, 1},  {3, 1},  {4, 0},  {5, 0},
    {5, 2},  {5, 1},  {4, 1},  {4, 2},  {},      {},      {},      {},      {},      {13, 4}, {10, 0},
    {11, 0}, {11, 1}, {11, 2}, {12, 0}, {12, 1}, {13, 0}, {13, 2}, {14, 1}, {13, 1}, {13, 3}, {14, 0},
    {16, 0}, {16, 0}, {},      {15, 1}, {15, 0}, {12, 2}, {14, 2}, {24, 1}, {},      {18, 1}, {18, 0},
    {13, 0}, {13, 2}, {14, 1}, {13, 1}, {13, 3}, {14, 0}, {16, 0}, {16, 0}, {},      {15, 1}, {15, 0},
    {11, 0}, {11, 1}, {11, 2}, {24, 1}, {27, 0}, {},      {27, 1}, {28, 0}, {27, 2}, {28, 1}, {14, 3},
};

struct MoviePlace {
    i32 entry, firstPicture;
};
constexpr i32 kGuidePictures = 15;
// In the order of ShopMovie. Each movie counts its pictures from firstPicture on in the shared
// texture array. The guide's begin at 15, where kPictures has five empty places that showGuide
// fills.
constexpr MoviePlace kMovies[kShopMovies] = {{6, 0}, {17, 20}, {19, 41}, {9, kGuidePictures}, {29, 59}, {33, 65}};

constexpr ItemListStyle kBuyStyle = {
    .page = 4,
    .end = 4,
    .firstPlate = 1,
    .tabs = kItemTabs,
    .barFactor = 4.0_r,
    .childrenAdvance = false,
    .window = {0, 512, 134, 278},
    .textBottom = 278,
};
constexpr ItemListStyle kCollectionStyle = {
    .page = 7,
    .end = 7,
    .firstPlate = 1,
    .tabs = kItemTabs,
    .barFactor = 7.28_r,
    .childrenAdvance = true,
    .window = {0, 512, 134, 383},
    .textBottom = 383,
};

// Face 0 puts eyes and mouth into places 3 and 4, face 1 into 1 and 2, and the other pair is set
// to null. drawGuide relies on this, as only the current guide's clips may have pictures.
void showGuide()
{
    constexpr i32 kGuide[] = {7, 8};
    constexpr i32 kEyes = 1, kMouth = 3;
    Ref<TexRecord> *textures = &gShop->textures[kGuidePictures];
    const TexSet *set = Archive_BindTextures(gShop->sprites, kGuide[gShop->face]);
    const bool isFirst = gShop->face == 0;
    textures[0] = TexSet_Get(set, 0);
    textures[1] = isFirst ? nullptr : TexSet_Get(set, kEyes);
    textures[2] = isFirst ? nullptr : TexSet_Get(set, kMouth);
    textures[3] = isFirst ? TexSet_Get(set, kEyes) : nullptr;
    textures[4] = isFirst ? TexSet_Get(set, kMouth) : nullptr;
}

// The collection gets every listed item, the buy list only those sold at the present stock. The
// lists are filled once per visit, so an item bought stays in its row and is drawn dim.
void initLists(const TextTable *names)
{
    ItemList *buy = &gShop->lists[0], *collection = &gShop->lists[1];
    ItemList_Init(buy, &gShop->players[kShopBuyList], &kBuyStyle, names);
    ItemList_Init(collection, &gShop->players[kShopCollection], &kCollectionStyle, names);
    for (i32 item = 0; item < SaveData::kItems; item++) {
        if (!Item_IsListed(item))
            continue;
        ItemList_Add(collection, item, true);
        if (Shop_IsSold(item))
            ItemList_Add(buy, item, true);
    }
    TextBox_Init(&gShop->boughtName, names, 6);
    TextBox_SetDeferred(&gShop->boughtName, 1);
}

// Clears the news flag once the guide has told of the new stock, so that the next visit starts
// with the plain greeting.
void greet()
{
    gShop->flags |= ShopWork::kGreeted;
    u32 &flags = gSaveData->shopFlags;
    Shop_Say(flags & kShopHasNews ? kShopTellsOfStock : kShopGreets);
    flags &= ~kShopHasNews;
}

bool isGreeting()
{
    const i32 line = gShop->guide.line - gShop->face * kShopLines;
    return line == kShopGreets || line == kShopTellsOfStock;
}

} // namespace

i32 Shop_Run(i32 member)
{
    Shop_Init(member);
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        // Read once per frame, so that the update and the input agree. A held frame is still
        // drawn, but nothing moves on in it.
        const bool isHeld = gProgress->flags & ProgressRecord::kInputHeld;
        if (!isHeld) {
            Shop_Update();
            Shop_UpdateSeq();
        }
        Shop_Draw();
        Screen_EndFrame();
        if (isHeld)
            continue;
        if (ColorFade_IsOutDone())
            break;
        // While the screen fades out the voice is lowered step by step, and the pad is no longer
        // read.
        if (ColorFade_IsFadingOut()) {
            Voice_FadeOutStep(0);
            continue;
        }
        if (!(gShop->flags & ShopWork::kGreeted) && Screen_HasCome(gShop->players[kShopMain]))
            greet();
        if (!gShop->sequence)
            Shop_Input();
    }
    // Waits until the GS is done with the last frame, whose pictures lie in memory that Shop_Term
    // frees.
    sceGsSyncPath(0, 0);
    Shop_Term();
    Dma_ResetBuffers();
    return 0;
}

void Shop_Init(i32 member)
{
    gShop = Heap_New<ShopWork>();
    ShopWork *shop = gShop;
    shop->sprites = Screen_Unpack(kSlotCustomise, member);
    u8 *sprites = shop->sprites;
    shop->background = Archive_BindTextures(sprites, 1);
    Screen_BindPictures(sprites, kPictures, 66, shop->textures);
    MenuGuide_Init(&shop->guide, Archive_GetEntry(sprites, 26), kVoices);
    shop->face = static_cast<i32>(Rand_Range(2));
    showGuide();
    for (i32 i = 0; i < kShopMovies; i++) {
        Flash_Create(&shop->players[i], Archive_GetEntry(sprites, kMovies[i].entry),
                     FlashTextures(shop->textures).subspan(kMovies[i].firstPicture));
        Flash_Play(&shop->players[i], 1);
    }
    IconWin_Init(Archive_GetEntry(sprites, 22), Archive_BindTextures(sprites, 20));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 21), Archive_GetEntry<const TextTable>(sprites, 32), 1);
    MsgWin_Open();
    ItemHelp_Init(Archive_GetEntry(sprites, 25));
    // Has to come before initLists: it may raise the stock that Shop_IsSold compares with.
    Shop_CheckStockLevel();
    initLists(Archive_GetEntry<const TextTable>(sprites, 30));
    shop->percent = Shop_GetPercent();
    // Zero would be a real item, which drawGoods would then show as bought.
    shop->boughtItem = ItemList::kNone;
}

void Shop_Term()
{
    ItemHelp_Term();
    MsgWin_Term();
    IconWin_Term();
    // The movies were created from entries within the sprites, so they go first.
    for (FlashPlayer &player : gShop->players)
        Flash_Destroy(&player);
    Heap_Free(gShop->sprites);
    Heap_Free(gShop);
    gShop = nullptr;
}

void Shop_Update()
{
    // When the greeting has been spoken, the guide goes on with what the plate under the cursor is
    // for. That replaces the greeting as the current line, so it happens once. A line said in the
    // meantime, as on opening a list, prevents it.
    if (!gShop->sequence && gShop->flags & ShopWork::kGreeted && isGreeting() && Voice_IsStopped(0))
        Shop_PlayVoice();
    for (FlashPlayer &player : gShop->players)
        Flash_Advance(&player);
}

void Shop_Play(ShopMovie movie, const char *label)
{
    Flash_GotoLabel(&gShop->players[movie], label, 1);
}

// Goes by gShop->plate: plate 0 is the clip "menu_plate_1". To move the cursor, send the off label
// first, then change the plate, then send the on label.
void Shop_SetPlate(const char *label)
{
    Clip_Goto(&gShop->players[kShopMain], nullptr, Clip_Number("menu_plate_%d", gShop->plate + 1).text, label);
}

void Shop_SetChoice(const char *label)
{
    const ClipName plate = Clip_Number("mc_reconfir_plate_%d", gShop->choice + 1);
    Clip_Goto(&gShop->players[kShopConfirm], nullptr, plate.text, label);
}

void Shop_Say(ShopLine line)
{
    MenuGuide_Say(&gShop->guide, gShop->face * kShopLines + line);
}

void Shop_PlayVoice()
{
    Shop_Say(gShop->plate == 0 ? kShopTellsOfItems : kShopTellsOfCollection);
}

// Swaps the pictures at once, and from here on Shop_Say picks the other guide's lines. A line
// already being spoken keeps its old number.
void Shop_SwapGuide()
{
    gShop->face = 1 - gShop->face;
    showGuide();
}

ItemList *Shop_GetList()
{
    return &gShop->lists[gShop->plate];
}
