// The hub's plates and pictures. Places are on the kit's page; a screen's own layer slides in from the left.
#include "menus/hub/tag/options.h"
#include "menus/hub/view.h"

#include "menus/hub_typing.h"
#include "menus/windows.h"

#include <algorithm>

namespace {

struct Rows {
    i32 count;
    i32 *cursor;
    Real top, pitch;
};

void drawPanel(Real x0, Real y0, Real x1, Real y1)
{
    Ps_Panel(kPicPanel, {x0, y0, x1, y1}, kOpaque);
}

void drawHosts(i32 picture, Real x, Real height)
{
    // A y of 350 makes Qv_Hosts work out the place from the height.
    Qv_Hosts(picture, x, 350.0_r, height);
}

// A loop of small pictures on one sheet.
void drawRadar()
{
    constexpr i32 kCells = 11, kPictures = 118;
    // Five pictures in 24 frames. Picture 13 is in column 2 of row 1, both counted from 0.
    const i32 picture = 5 * sQv->frame / 24 % kPictures;
    const Real cell = 1.0_r / Real(kCells);
    const Real u = Real(picture % kCells) * cell, v = Real(picture / kCells) * cell;
    Ps_Sprite(kPicRadar, {183.38_r, 69.55_r, 344.92_r, 281.73_r}, {u, v, u + cell, v + cell}, kPsNeutral, kOpaque);
}

void drawDataCheck()
{
    drawPanel(60.0_r, 96.0_r, 452.0_r, 316.0_r);
    Qv_Hosts(kPicHostsPuzzled, 404.0_r, 120.0_r, 92.0_r);
    Ps_Pill(kPicGold, {206.0_r, 282.0_r, 306.0_r, 306.0_r}, kOpaque);
}

// Behind the screens that have no plates for every text.
void drawTagBackdrop()
{
    const i32 screen = sQv->screen;
    // The range check relies on the order of the screens from kHubTagCamera to kHubTagSettings.
    if (Qv_IsPlain() || screen == kHubTag || (screen >= kHubTagCamera && screen <= kHubTagSettings))
        return;
    const u32 colour = Ps_Rgba(9, 15, 24, kDimmed);
    Ps_Rect({Ps_Left(), 66.0_r, 512.0_r - Ps_Left(), 326.0_r}, colour, colour);
}

void drawTitlePlate()
{
    if (!Qv_IsPlain())
        return;
    const Real shift = Qv_GetPlateShift();
    drawPanel(300.0_r + shift, 10.0_r, 504.0_r + shift, 44.0_r);
}

} // namespace

void HubNewLobby_Draw()
{
    drawHosts(kPicHostsArmsCrossed, 408.0_r, 250.0_r);
    Qv_DrawRowsAt(8, sQv->lobbyRow, 78.0_r, 29.0_r);
}

void HubJoin_Draw()
{
    const Real left = Qv_IsPlain() ? 0.0_r : 73.0_r;
    drawHosts(kPicHostsPuzzled, 432.0_r, 200.0_r);
    for (i32 i = 0; i < kRoomCodeLength; i++) {
        const Real x = left + 34.0_r + 50.0_r * Real(i);
        // The lit box is the one for the next character; with a full code none is lit.
        Ps_Pill(i == sQv->codeLen ? kPicSelected : kPicBar, {x, 68.0_r, x + 44.0_r, 104.0_r}, kOpaque);
    }
    drawPanel(left + 14.0_r, 112.0_r, left + 352.0_r, sQv->tagJoin ? 324.0_r : 348.0_r);
}

void HubSearching_Draw()
{
    if (sQv->rivalFound)
        drawHosts(kPicHostsCheer, 426.0_r, 180.0_r);
    else
        drawHosts(kPicHostsBinoculars, 434.0_r, 210.0_r);
    drawRadar();
    drawPanel(10.0_r, 84.0_r, 180.0_r, 246.0_r);
    drawPanel(176.0_r, 292.0_r, 348.0_r, 328.0_r);
}

void HubProfile_Draw()
{
    drawHosts(kPicHostsThumbsUp, 408.0_r, 250.0_r);
    Qv_DrawRowsAt(1, sQv->profileRow, 110.0_r, 34.0_r);
    drawPanel(14.0_r, 162.0_r, 300.0_r, 290.0_r);
}

void HubQuickMatch_Draw()
{
    drawHosts(kPicHostsWave, 404.0_r, 240.0_r);
    Qv_DrawRowsAt(3, sQv->quickRow, 110.0_r, 34.0_r);
    drawPanel(14.0_r, 230.0_r, 300.0_r, 330.0_r);
}

void HubWaiting_Draw()
{
    drawHosts(kPicHostsCheer, 406.0_r, 200.0_r);
    Qv_DrawRowsAt(3, sQv->waitRow, 110.0_r, 34.0_r);
    drawPanel(14.0_r, 230.0_r, 300.0_r, 326.0_r);
}

void HubAddress_Draw()
{
    drawHosts(kPicHostsPuzzled, 432.0_r, 200.0_r);
    Ps_Pill(kPicBar, {24.0_r, 66.0_r, 342.0_r, 98.0_r}, kOpaque);
    drawPanel(14.0_r, 110.0_r, 352.0_r, 324.0_r);
}

void HubRanked_Draw()
{
    drawHosts(kPicHostsArmsCrossed, 408.0_r, 250.0_r);
    // Pages other than 0 are one large panel; page 0 has a panel above and three rows on another
    // below.
    if (sQv->rankedPage)
        return drawPanel(14.0_r, 62.0_r, 300.0_r, 318.0_r);
    drawPanel(14.0_r, 62.0_r, 300.0_r, 174.0_r);
    drawPanel(14.0_r, 182.0_r, 300.0_r, 304.0_r);
    for (i32 row = 0; row < 3; row++) {
        const Real y = 196.0_r + 34.0_r * Real(row);
        Ps_Pill(row == sQv->rankedRow ? kPicSelected : kPicBar, {24.0_r, y, 290.0_r, y + 26.0_r}, kOpaque);
    }
}

void HubRoomList_Draw()
{
    constexpr i32 kMostRows = 8;
    // Counted from the scrolled top: 12 rooms with the top at 6 leave 6 plates. With nothing left
    // there is still one plate, and none selected.
    const i32 count = sRooms.count - sDirectoryTop;
    if (count <= 0)
        Qv_TagOptionsPlate(-1, 1);
    else
        Qv_TagOptionsPlate(sDirectoryRow - sDirectoryTop, std::min(count, kMostRows));
}

void HubList_Draw()
{
    const HubList list = HubList_Get();
    Qv_TagOptionsPlate(*list.row, list.count);
}

// Paints back to front. Qv_PageIn sets the shift for the screen's own layer, and it is taken back
// before the title plate and the message, which stay in place while the screen slides in. A screen
// may have no layer. The data check's window comes last, so that it lies over the message.
void Qv_Draw()
{
    Qv_PageIn();
    drawTagBackdrop();
    if (HubPainter *layer = kHubScreenTable[sQv->screen].draw)
        layer();
    Ps_SetShift(0.0_r);
    drawTitlePlate();
    MsgWin_PortDrawStringHd(nullptr);
    Qv_DrawHelpCaption();
    if (sQv->screen == kHubDataCheck)
        drawDataCheck();
}

Real Qv_GetPlateShift()
{
    return sQv->screen == kHubTag || sQv->screen == kHubTagRoom ? -Qv_GetWideLeft() : 0.0_r;
}

// Fast at first, then slowing down: -160 at frame 0, -20 at frame 8, and 0 from frame 16 on, as
// the ratio is held at 1.
Real Qv_GetSlide()
{
    const Real left = 1.0_r - std::min(Real(sQv->screenFrames) / 16.0_r, 1.0_r);
    return -160.0_r * left * left * left;
}

void Qv_PageIn()
{
    const i32 screen = sQv->screen;
    // The home screen moves its rows and presenters by Qv_GetSlide itself; a shift here would be
    // added to that.
    const bool isStill = screen == kHubHome || screen == kHubName || screen == kHubDataCheck;
    Ps_SetShift(Qv_IsPlain() && !isStill ? Qv_GetSlide() : 0.0_r);
}

// The presenters breathe. Below, their feet are hidden behind the message.
void Qv_Hosts(i32 picture, Real x, Real y, Real height)
{
    constexpr i32 kPeriod = 90;
    if (!Qv_IsPlain())
        return;
    const i32 phase = sQv->frame % kPeriod;
    // Goes from 0 to 1 and back in 90 frames, which moves the presenters between one unit above
    // and one below y.
    const Real bob = Real(2 * std::min(phase, kPeriod - phase)) / Real(kPeriod);
    // A y from 300 on asks for this pose and is replaced. It is worked out before the height
    // grows: a height of 250 gives y 476 and becomes 300.
    if (y >= 300.0_r) {
        y = 326.0_r + 0.6_r * height;
        height = 1.2_r * height;
    }
    Ps_Stand(picture, x, y + 2.0_r * bob - 1.0_r, height, kOpaque);
}

void Qv_DrawRowsAt(i32 count, i32 selected, Real top, Real pitch)
{
    // Three rows from 110 at a pitch of 34 get a panel from 96 to 218. A selected number outside
    // the rows lights none.
    drawPanel(14.0_r, top - 14.0_r, 300.0_r, top + pitch * Real(count) + 6.0_r);
    for (i32 row = 0; row < count; row++) {
        const Real y = top + pitch * Real(row);
        if (row != selected) {
            Ps_Pill(kPicBar, {24.0_r, y, 290.0_r, y + 26.0_r}, kOpaque);
            continue;
        }
        Ps_Pill(kPicSelected, {20.0_r, y - 2.0_r, 294.0_r, y + 28.0_r}, kOpaque);
        Ps_Button(kHubSides, 278.0_r, y + 13.0_r, 20.0_r);
    }
}
