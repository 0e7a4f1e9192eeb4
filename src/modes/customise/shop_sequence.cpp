// What the player waits for in the shop.
#include "menus/screen.h"
#include "modes/customise/shop.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"

namespace {

bool hasSignal(ShopMovie movie, i32 trigger)
{
    return gShop->players[movie].triggers >> trigger & 1;
}

bool hasGuideMoved()
{
    return hasSignal(kShopGuide, 0);
}

// The guide's movie tells this, not the list's: moveItemList sends both off with the same label.
bool hasListMoved()
{
    return hasSignal(kShopGuide, 1);
}

bool hasItemGone()
{
    return hasSignal(kShopBuyList, 0);
}

bool hasBannerMoved()
{
    return hasSignal(kShopBanner, 1);
}

bool isSilent()
{
    return Voice_IsStopped(0);
}

// Triangle plays its sound here, as Shop_Input doesn't run during a sequence.
bool isSilentOrSkipped()
{
    if (isSilent() || Screen_IsConfirmed())
        return true;
    const bool cancels = gPad[0].gamePressed & kGameTriangle;
    if (cancels)
        Screen_PlaySound(kScreenCancel);
    return cancels;
}

template <ShopLine line>
void say()
{
    Shop_Say(line);
}

void changeGuide()
{
    constexpr i32 kSteps = 35;
    Screen_PlayEffect(kSteps);
    Shop_SwapGuide();
    Shop_Play(kShopGuide, "fl_in");
}

void leave()
{
    Screen_FadeOut();
    Shop_Play(kShopMain, "fl_out");
}

void showBanner()
{
    Shop_Play(kShopBanner, "fl_font_complete_in");
}

void hideBanner()
{
    Shop_Play(kShopBanner, "fl_font_complete_out");
}

void closeItems()
{
    Shop_CloseItems();
    // Cleared, not toggled: no kSeqListMoves follows here that would swap the layers.
    gShop->flags &= ~ShopWork::kMessageBelow;
}

void swapLayers()
{
    gShop->flags ^= ShopWork::kMessageBelow;
}

// One step: isOver is asked each frame, and once it holds, `then` runs a single time and `next`
// takes over.
struct Wait {
    bool (*isOver)();
    void (*then)();
    ShopSequence next;
};
// Indexed by ShopSequence, so the order has to match. A completed collection runs from
// kSeqItemGoes through the three banner steps to kSeqNone, which lets the player move again.
constexpr Wait kWaits[] = {
    {},
    {hasGuideMoved, say<kShopHandsOver>, kSeqGuideSaysFarewell}, // the guide goes
    {isSilent, changeGuide, kSeqGuideComes},
    {hasGuideMoved, say<kShopGreets>, kSeqNone},
    {isSilentOrSkipped, leave, kSeqNone},
    {hasItemGone, showBanner, kSeqBannerComes},
    {hasBannerMoved, say<kShopCongratulates>, kSeqBannerStays},
    {Screen_IsConfirmed, hideBanner, kSeqBannerGoes},
    {hasBannerMoved, closeItems, kSeqNone},
    {hasListMoved, swapLayers, kSeqNone},
};

} // namespace

void Shop_UpdateSeq()
{
    const Wait &wait = kWaits[gShop->sequence];
    // The entry of kSeqNone has no functions, so it has to be caught before isOver is called.
    if (!gShop->sequence || !wait.isOver())
        return;
    wait.then();
    gShop->sequence = wait.next;
}
