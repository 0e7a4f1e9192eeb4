// Plays the shop of the sample.
#include "modes/customise/shop.h"

#include "audio/netplay.h"
#include "main/progress.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "modes/story/outro.h"
#include "modes/story/story.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <vector>

namespace {

// The sample's fifth item in the table, at a price of 500; the tests own or lack it on purpose, so
// their sums of money depend on this price.
constexpr i32 kIronGloves = 4; // 500

// Drives the shop frame by frame with simulated buttons. The helpers build on each other: press
// and waitFor both run frame, so animations and the guide's lines go on while a test waits.
class Shop : public WithClips {
protected:
    void open()
    {
        Screen_LoadArchive(7, 4);
        Shop_Init(kEvoShop);
        // The shop takes no buttons until its main player raises kPad, so opening ends only there.
        waitFor([] { return (gShop->players[kShopMain].flags & FlashPlayer::kPad) != 0; });
    }

    void frame(u32 buttons = 0)
    {
        // Each simulated frame starts with fresh drawing buffers; otherwise what the many frames
        // of a wait draw would pile up.
        Dma_ResetBuffers();
        Port_AdxTick();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        Shop_Update();
        Shop_UpdateSeq();
        Shop_Draw();
        // A running sequence shuts out the input. It is asked after the update, so a sequence that
        // starts or ends in this frame already counts.
        if (!gShop->sequence)
            Shop_Input();
    }

    void press(std::initializer_list<u32> buttons)
    {
        for (const u32 button : buttons) {
            // A button sent during a sequence would be lost. The banner is the exception: it stays
            // until a button comes, so waiting for its end would never finish.
            waitFor([] { return !gShop->sequence || gShop->sequence == kSeqBannerStays; });
            frame(button);
        }
    }

    template <class Condition>
    void waitFor(Condition isMet)
    {
        // Gives up after 1000 frames. The assertion then ends only this helper, not the test that
        // called it.
        for (i32 i = 0; i < 1000 && !isMet(); i++)
            frame();
        ASSERT_TRUE(isMet());
    }

    static void ownAllBut(std::initializer_list<i32> missing)
    {
        for (i32 item = 0; item < SaveData::kItems; item++)
            Save_AddItem(static_cast<u32>(item));
        // Flags are cleared after everything has been added, so the named items are missing
        // whatever the save data held before.
        for (const i32 item : missing)
            gSaveData->itemFlags[item] = 0;
    }

    // The guide's line number carries more than the kind of line; the remainder by kShopLines
    // leaves the kind, which the tests compare.
    static i32 line() { return gShop->guide.line % kShopLines; }
};

TEST_F(Shop, SellsForTheLastCoinAndNotForLess)
{
    // One coin short of the price of 500.
    gSaveData->money = 499;
    open();
    // The first Cross enters the list, four Downs go from item 0 to item 4, and the last Cross
    // asks about it.
    press({kGameCross, kGameDown, kGameDown, kGameDown, kGameDown, kGameCross});
    EXPECT_EQ(ItemList_GetItem(Shop_GetList()), kIronGloves);
    // Up goes to Yes, as the question doesn't begin there. The refused purchase leaves the
    // question open, so the next attempt needs only Cross.
    press({kGameUp, kGameCross});
    EXPECT_EQ(line(), kShopWantsMore);
    EXPECT_FALSE(Save_HasItem(kIronGloves));

    gSaveData->money = 500;
    press({kGameCross});
    EXPECT_EQ(gShop->state, kShopBought);
    EXPECT_TRUE(Save_HasItem(kIronGloves));
    EXPECT_EQ(gSaveData->money, 0);
    EXPECT_TRUE(gProgress->flags & ProgressRecord::kUnsaved);
    press({kGameCross, kGameCross});
    EXPECT_EQ(line(), kShopRefuses) << "nobody needs it twice";
}

TEST_F(Shop, GivesNothingAway)
{
    // An item may be free of charge only if the shop can't sell it.
    for (i32 item = 0; item < SaveData::kItems; item++)
        EXPECT_TRUE(!Shop_CanBuy(item) || ItemTbl_Get()[item].price > 0) << item;
}

TEST_F(Shop, TheLastItemCompletesTheCollection)
{
    ownAllBut({kIronGloves});
    gSaveData->money = 500;
    open();
    // Owning all but one item is enough to raise the stock when the shop opens.
    EXPECT_EQ(gSaveData->shopStock, 1);
    EXPECT_EQ(gShop->percent, 95);
    // The last Cross dismisses the purchase, which starts the sequence with the banner.
    press({kGameCross, kGameDown, kGameDown, kGameDown, kGameDown, kGameCross, kGameUp, kGameCross, kGameCross});
    waitFor([] { return gShop->sequence == kSeqBannerStays; });
    EXPECT_EQ(line(), kShopCongratulates);
    press({kGameCross});
    waitFor([] { return !gShop->sequence; });
    EXPECT_EQ(gShop->state, kShopTop);
    press({kGameCross});
    EXPECT_EQ(line(), kShopHasNothingNew);

    // The item is taken away again, so the condition for raising the stock is met a second time.
    ownAllBut({kIronGloves});
    Shop_CheckStockLevel();
    EXPECT_EQ(gSaveData->shopStock, 1) << "the stock is raised only once";
}

TEST_F(Shop, TurnsPagesUpToTheLastRow)
{
    open();
    press({kGameCross});
    ItemList *list = Shop_GetList();
    // Ten rows with four in view: the last possible top row is 10 - 4 = 6, where the second R1
    // stops while the cursor goes to row 9.
    list->counts[kTabAll] = 10;
    const auto shown = [list] { return std::pair(list->cursors[kTabAll], list->tops[kTabAll]); };
    press({kGameR1});
    EXPECT_EQ(shown(), std::pair(4, 4));
    press({kGameR1});
    EXPECT_EQ(shown(), std::pair(9, 6));
    // R1 at the end changes nothing. Four Ups lead from row 9 to row 5, and the top follows from 6
    // to 5 to keep the cursor in view.
    press({kGameR1, kGameUp, kGameUp, kGameUp, kGameUp});
    EXPECT_EQ(shown(), std::pair(5, 5));
    press({kGameL1});
    EXPECT_EQ(shown(), std::pair(0, 0));
    // An empty list has no row to move to and no item to ask about, so Cross only brings a
    // refusal.
    list->counts[kTabAll] = 0;
    press({kGameDown, kGameCross});
    EXPECT_EQ(line(), kShopRefuses);
}

// Four of them bring new goods, each once.
TEST_F(Shop, SellsMoreAfterSomeSagas)
{
    constexpr i32 kLevels = 6, kSagas = 8;
    constexpr u32 kForSale = 0x60;
    // The table is changed in place. Item n needs stock level n, so the length of the list tells
    // the level: one item at level 0, two at level 1.
    auto *items = const_cast<ItemTblEntry *>(ItemTbl_Get());
    for (i32 item = 0; item < SaveData::kItems; item++) {
        items[item].classes = item < kLevels ? kForSale : 0;
        items[item].kind = 0;
        items[item].stock = static_cast<u32>(item);
    }
    std::vector<i32> sold;
    // Each saga ends twice; the second round must add nothing.
    for (i32 end = 0; end < 2 * kSagas; end++) {
        gProgress->story.saga = end % kSagas;
        Screen_LoadArchive(kSlotStory, 12);
        HistOutro_Init(2);
        HistOutro_Term();
        Dma_ResetBuffers();
        Screen_LoadArchive(7, 4);
        Shop_Init(kEvoShop);
        sold.push_back(gShop->lists[0].counts[kTabAll]);
        Shop_Term();
        Dma_ResetBuffers();
    }
    // Sagas 1, 4, 5 and 7 lengthen the list, from one item to five. The sixth item would need a
    // fifth raise and never appears.
    EXPECT_EQ(sold, (std::vector<i32>{1, 2, 2, 2, 3, 4, 4, 5, 5, 5, 5, 5, 5, 5, 5, 5}));
}

TEST_F(Shop, WhoeverServesBlinksAndThePasserStaysBehindTheWindow)
{
    constexpr i32 kEyesShut = 40;
    open();
    // The blink counter is set by hand, so a single frame is enough to show the shut eyes on both
    // guide clips.
    gShop->guide.blink = kEyesShut;
    frame();
    for (const char *eyes : {"mc_guide_1_eye", "mc_guide_2_eye"}) {
        const FlashClip &clip = *FlashClipList_FindByName(gShop->players[kShopGuide].clips, eyes);
        EXPECT_TRUE(clip.state & FlashClip::kVisible) << eyes;
        EXPECT_EQ(clip.draw.textureRecord, 1) << eyes;
    }
    EXPECT_TRUE(FlashClipList_FindByName(gShop->players[kShopMain].clips, "mc_ch_passer")->preDraw);
}

} // namespace
