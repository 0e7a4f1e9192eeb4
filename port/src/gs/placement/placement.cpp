/*
 * Keeps track of the menu page being drawn and turns the place of its pieces into markers, which
 * are added to the same data as the drawing and so hold for what follows them. Port_MenuPage
 * enters or leaves a page and sets its default part; Port_MenuPart and the calls built on it
 * change the part and send a marker only when it differs. The functions for clips send nothing:
 * they answer from the current page and part, so the page has to be announced before its clips are
 * asked about.
 */
#include "gs/placement/placement.h"

#include "core/environment.h"
#include "core/host_state.h"
#include "gs/placement/aspect.h"
#include "gs/placement/clip_rules.h"
#include "gs/registers.h"
#include "sys/dma.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <set>
#include <string>
#include <string_view>
#include <utility>

namespace {

// Screens up to 9 begin in the middle and the modes as a whole page, except for these.
struct ScreenPart {
    i32 screen;
    i32 part;
};
constexpr ScreenPart kDefaultParts[] = {
    {kPageNone, kPartNone},
    {kPageTitle, kPartUnclipped},
    {kPageMainMenu, kPartLeft},
    {kPageFighters, kPartPanel},
    {kPageStorySagas, kPartFullScreen},
    {kPageStoryResult, kPartLeftEdge},
    {kPageTraining, kPartFullScreen},
    {kPageTournament, kPartTopEdge},
    {kPageBracket, kPartPanel},
    {kPageEquipment, kPartPanel},
    {kPageShop, kPartTopBand},
    {kPageCustomise, kPartFullScreen},
    {kPageDialog, kPartPanel},
    {kPageStill, kPartUnclipped},
    {kPageHub, kPartFullScreen},
    {kPageReferenceDetails, kPartTopEdgeColumn},
    {kPageStoryReward, kPartPanel},
    {kPageWishes, kPartPanel},
};

// Wide pictures of this shape leave room for larger lettering.
constexpr i32 kReadableFrom = 2000;
constexpr i32 kMaxPages = 8;
constexpr size_t kMaxLoggedClips = 512;

PORT_GAME_STATE i32 sMenuScreen;
PORT_GAME_STATE i32 sPageStack[kMaxPages];
PORT_GAME_STATE i32 sPageDepth;
PORT_GAME_STATE std::atomic<i32> sUpdateMenuScreen; // also read where the pictures are shown
PORT_GAME_STATE i32 sMoveDraw;                      // drawn frames of menus
PORT_GAME_STATE i32 sMenuPart = kPartNone;
PORT_GAME_STATE i32 sFillPrev = kPartNone;
PORT_GAME_STATE i32 sMenuFreeNow;
PORT_GAME_STATE i32 sMenuMovie;
PORT_GAME_STATE i32 sDuelSettings;
PORT_GAME_STATE i32 sMenuScene3D;

// A clip that moves is drawn freely, so that it is not cut at an edge it passes.
struct MovingClip {
    static constexpr i32 kNeverMoved = -1000;

    char name[48];
    i32 screen; // 0 a free slot
    i32 x;
    i32 lastSeen;
    i32 lastMoved;
};
PORT_GAME_STATE MovingClip sMoveClip[128];

i32 defaultPart(i32 screen)
{
    const auto *known = std::ranges::find(kDefaultParts, screen, &ScreenPart::screen);
    if (known != std::end(kDefaultParts))
        return known->part;
    return screen < 10 ? kPartMiddle : kPartWholePage;
}

u32 markerOf(i32 part)
{
    switch (part) {
    case kPartNone:
        return kMarkerPartNone;
    case kPartFooterOff:
        return kMarkerFooterOff;
    case kPartFooterOn:
        return kMarkerFooterOn;
    case kPartHalves:
        return kMarkerHalves;
    case kPartTopEdgeColumn:
        return kMarkerTopEdgeColumn;
    case kPartTopEdgeRight:
        return kMarkerTopEdgeRight;
    case kPartPanelShifted:
        return kMarkerPanelShifted;
    case kPartLeftEdgeRaised:
        return kMarkerLeftEdgeRaised;
    default:
        // Parts 0 to 10 have their markers in the same order, so kPartPanel, 4, gives 34 + 4 = 38.
        // From 11 on the sum would meet codes with another meaning, such as 45 for kMarkerFreeOn,
        // so those parts need a case above.
        return kMarkerMiddle + part;
    }
}

void sendPart(i32 part)
{
    Port_GsMarker(markerOf(part));
    if (part != kPartNone && sMenuScreen == kPageDuel)
        Port_GsMarker(kMarkerDuelMenu);
}

// Menus on a picture that is wide enough for more than the console showed.
bool hasRoom()
{
    // 2000 means twice as wide as high: 16:9, at 1777, has no room in this sense, while 21:9, at
    // 2333, has.
    return sMenuScreen != kPageNone && Port_MenusWide() && Port_PageAspectMilli() >= kReadableFrom;
}

bool logsClips()
{
    // Asked once and then kept. Only whether the variable is set counts, not its value.
    static const bool logs = Port_GetEnv("KLW_CLIP_LOG");
    return logs;
}

void logClip(const char *name, i32 x, i32 top)
{
    static std::set<std::string> logged;
    const std::string key = std::to_string(sMenuScreen) + ' ' + std::to_string(sMenuMovie) + ' ' + name;
    // The size is tested before the insert, so the set stops growing at its limit. x is not in the
    // key, so a clip is logged only with the first x it had.
    if (logged.size() < kMaxLoggedClips && logged.insert(key).second)
        std::fprintf(stderr, "klw: menu clip %s%s x %d\n", key.c_str(), top ? " (top)" : "", x);
}

} // namespace

void Port_GsMarker(u32 code)
{
    // One register write in a list block of its own.
    const struct {
        u64 dmaTag = 0x10000002;
        u32 vifFlush = 0x10000000;
        u32 vifDirect = 0x50000002;
        u64 gifTag = 0x1000000000008001;
        u64 gifRegisters = kGsAd;
        u64 value;
        u64 address = kGsMarker;
    } packet = {.value = code};
    // 16 bytes for the DMA tag with its two VIF words, then two quadwords of 16 for the GIF tag
    // and the register write. A field more or less would no longer match the lengths in the tags.
    static_assert(sizeof(packet) == 48);
    Dma_AddData(&packet, sizeof(packet));
}

// Pages may be nested. From no menu, page 16 stores 0 and becomes current; page 50 within it
// stores 16. The next call with 0 brings back 16, and the one after it 0. A page that is returned
// to gets its default part again, not the one it had when it was left.
void Port_MenuPage(i32 screen)
{
    if (screen == kPageNone) {
        if (sPageDepth == 0) {
            sMenuScreen = kPageNone;
            Port_MenuPart(kPartNone);
            return;
        }
        screen = sPageStack[--sPageDepth];
    } else {
        // Only the outermost page counts as a drawn frame, so a dialog over a menu does not
        // advance the clock of the moving clips a second time.
        if (sPageDepth == 0) {
            sMoveDraw++;
            sUpdateMenuScreen = screen;
        }
        if (screen == sMenuScreen)
            return;
        if (sPageDepth < kMaxPages)
            sPageStack[sPageDepth++] = sMenuScreen;
    }
    // Has to come before the part is set, because sendPart looks at the page to decide on the duel
    // menu's marker.
    sMenuScreen = screen;
    Port_MenuPart(defaultPart(screen));
}

// The last outermost page. It keeps its value after the menus have ended.
i32 Port_UpdateMenuScreen()
{
    return sUpdateMenuScreen;
}

i32 Port_MenuPart(i32 part)
{
    const i32 previous = std::exchange(sMenuPart, part);
    if (part != previous)
        sendPart(part);
    return previous;
}

i32 Port_MenuPartNow()
{
    return sMenuPart;
}

// There is one place for the part to return to, so on and off have to alternate: a second on would
// store kPartFullScreen.
void Port_MenuFill(i32 on)
{
    if (on)
        sFillPrev = Port_MenuPart(kPartFullScreen);
    else
        Port_MenuPart(sFillPrev);
}

i32 Port_MenuFooter(i32 on)
{
    return sMenuScreen == kPageNone ? kPartNone : Port_MenuPart(on ? kPartFooterOn : kPartFooterOff);
}

i32 Port_MenuFree(i32 on)
{
    const i32 previous = std::exchange(sMenuFreeNow, on);
    if (on != previous)
        Port_GsMarker(on ? kMarkerFreeOn : kMarkerFreeOff);
    return previous;
}

void Port_MenuMovie(i32 code)
{
    sMenuMovie = code;
    // 0 is the panel, odd codes are the left edge and the other even ones the right: 3 goes left,
    // 4 goes right.
    if (sMenuScreen == kPageFighters)
        Port_MenuPart(code == 0 ? kPartPanel : code % 2 ? kPartLeftEdge : kPartRightEdge);
}

void Port_MenuDuelSettings(i32 open)
{
    sDuelSettings = open;
}

i32 Port_MenuScene3D(i32 on)
{
    const i32 shown = on != 0;
    if (std::exchange(sMenuScene3D, shown) != shown)
        gPortMenuMode = !shown;
    return shown;
}

i32 Port_MenuMessageX()
{
    return 0;
}

i32 Port_MenuClipPart(const char *name, i32 x, i32 top, i32 hasFace)
{
    if (sMenuPart == kPartFooterOff || sMenuPart == kPartFooterOn || sMenuScreen == kPageNone)
        return kClipKeepsPart;
    if (logsClips())
        logClip(name, x, top);

    const i32 part = ClipRules_Find(sMenuScreen, {name, x, top != 0, hasFace != 0}, sDuelSettings != 0);
    if (sMenuScreen == kPageTitle)
        return part;
    if (part == kClipKeepsPart && top && sMenuScreen == kPageDuel)
        return kPartWholePage;
    return part == kPartLeft ? kPartLeftEdge : part == kPartRight ? kPartRightEdge : part;
}

i32 Port_MenuClipPlace(i32 minX, i32 maxX)
{
    if (logsClips())
        std::fprintf(stderr, "klw: menu clip measured %d..%d\n", minX, maxX);
    if (maxX < minX || (minX < 2 && maxX > 510))
        return kClipKeepsPart;
    if (minX <= 15 && maxX < 496)
        return kPartLeftEdge;
    if (maxX > 496 && minX > 16)
        return kPartRightEdge;
    // By the third of the screen in which the middle lies.
    const i32 sum = minX + maxX;
    // The sum is twice the middle, so it is compared with the doubled thirds of a width of 512,
    // about 341 and 683. A clip from 200 to 300 gives 500 and stays in the middle; one from 10 to
    // 496 fits neither edge test above and, with 506, stays there too.
    if (sum <= 341)
        return kPartLeftEdge;
    return sum < 684 ? kPartMiddle : kPartRightEdge;
}

// Answers 1 in the frame in which x changed and in the next one. A clip at 100 in frame 50 and at
// 104 from frame 51 on counts as moving in 51 and 52, and no longer in 53. A first sighting is not
// a movement.
i32 Port_MenuClipMoving(const char *name, i32 x, i32 top)
{
    if (sMenuScreen == kPageNone || !top)
        return 0;
    // Cut to 47 characters, as it is stored, so that a long name finds its slot again and the slot
    // keeps its closing zero.
    const std::string_view known = std::string_view(name).substr(0, sizeof(MovingClip::name) - 1);
    auto *clip = std::ranges::find_if(
        sMoveClip, [&](const MovingClip &slot) { return slot.screen == sMenuScreen && slot.name == known; });
    if (clip == std::end(sMoveClip)) {
        // A free slot is taken first; when there is none, the clip that has gone unseen the
        // longest gives up its own.
        clip = std::ranges::find(sMoveClip, kPageNone, &MovingClip::screen);
        if (clip == std::end(sMoveClip))
            clip = std::ranges::min_element(sMoveClip, {}, &MovingClip::lastSeen);
        *clip = {.name = {}, .screen = sMenuScreen, .x = x, .lastSeen = 0, .lastMoved = MovingClip::kNeverMoved};
        known.copy(clip->name, known.size());
    }
    if (std::exchange(clip->x, x) != x)
        clip->lastMoved = sMoveDraw;
    clip->lastSeen = sMoveDraw;
    return sMoveDraw - clip->lastMoved < 2;
}

Real Port_MenuLabelScale(const char *name)
{
    constexpr std::string_view kLettering[] = {"mc_menu_text_", "mc_mode_text_", "mc_level_text_",
                                               "mc_battle_set_text_"};
    const bool lettering = std::ranges::any_of(
        kLettering, [&](std::string_view start) { return std::string_view(name).starts_with(start); });
    return lettering && hasRoom() ? 1.25_r : 1.0_r;
}

Real Port_MenuReadableScale()
{
    return hasRoom() ? 1.25_r : 1.0_r;
}
