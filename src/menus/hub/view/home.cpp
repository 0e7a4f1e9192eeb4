/*
 * Draws the home screen: the presenters, a panel at the right edge and a staircase of rows whose
 * highlight glides. The rows and the presenters come in from opposite sides by means of
 * Qv_GetSlide, while the side panel stands still. sQv->homeGlow keeps the highlight's height from
 * one frame to the next, so HubHome_Draw changes it as it draws. The community button is
 * independent of this and also reports its bounds to PortQvo_CommunityBounds.
 */
#include "menus/hub/parts.h"
#include "menus/hub/view.h"

#include "menus/hub_typing.h"

#include <algorithm>

namespace {

constexpr i32 kRows = 8;
constexpr Real kFirstRow = 68.0_r, kPitch = 24.5_r;

void drawPlate(i32 picture, Real x0, Real x1, Real top, i32 alpha)
{
    Ps_Pill(picture, {x0, top, x1, top + 14.0_r}, alpha);
}

// The leaderboard's, with its first three and the others, and how many are online.
void drawSidePanel(Real left)
{
    constexpr i32 kFirst = 117, kOthers = 96;
    Ps_Panel(kPicPanel, {left, 59.0_r, left + 154.0_r, 265.0_r}, kOpaque);
    Ps_Pill(kPicSelected, {left + 5.0_r, 64.0_r, left + 149.0_r, 87.0_r}, kOpaque);
    const Real x0 = left + 6.0_r, x1 = left + 148.0_r;
    for (i32 i = 0; i < 3; i++)
        drawPlate(kPicBar, x0, x1, 108.0_r + 15.0_r * Real(i), kFirst);
    for (i32 i = 0; i < 7; i++)
        drawPlate(kPicSteel, x0, x1, 153.0_r + 15.0_r * Real(i), kOthers);
    Ps_Pill(kPicSteel, {x0, 268.0_r, x1, 288.0_r}, kOpaque);
}

// A staircase of plates, over which the highlight glides to its row.
void drawRows()
{
    const Real slide = Qv_GetSlide(), left = slide - 30.0_r;
    // From 270 for the first row to 224.5 for the last, once slid in.
    const auto rightOf = [=](i32 row) { return slide + 270.0_r - 6.5_r * Real(row); };
    Real &glow = sQv->homeGlow;
    // Goes 35 percent of the way each time: from row 0 to row 1 the first step is 68 to 76.575.
    glow += (kFirstRow + kPitch * Real(sQv->homeRow) - glow) * 0.35_r;
    for (i32 row = 0; row < kRows; row++) {
        const Real y = kFirstRow + kPitch * Real(row);
        if (row != sQv->homeRow)
            Ps_Pill(kPicBar, {left, y, rightOf(row), y + 24.0_r}, kOpaque);
    }
    Ps_Pill(kPicSelected, {left, glow - 3.0_r, rightOf(sQv->homeRow) + 22.0_r, glow + 27.0_r}, kOpaque);
}

} // namespace

void HubHome_Draw()
{
    const Real side = 512.0_r - Ps_Left() - 159.0_r;
    // The slide is negative, so the presenters start 96 further right and move in.
    const Real hosts = std::min(side - 36.0_r, 396.0_r) - 0.6_r * Qv_GetSlide();
    Qv_Hosts(kPicHostsWave, hosts, 350.0_r, side < 390.0_r ? 196.0_r : 262.0_r);
    drawSidePanel(side);
    drawRows();
}

void Hub_DrawCommunityButton(bool isOpen)
{
    constexpr const char *kLabel = "Join our Discord Server!";
    constexpr Real kMiddle = 426.0_r, kLineY = 430.75_r, kLetters = 18.25_r, kRoom = 180.0_r;

    // Shrinks a label wider than 180 but enlarges none: a width of 240 gives 0.675. The lower
    // limit of 1 keeps the division from zero.
    const Real size = 0.9_r * std::min(kRoom / std::max(Ps_MsgWidth(kLabel, 0.9_r), 1.0_r), 1.0_r);
    const Real right = 512.0_r - Ps_Left() - 22.0_r, text = right - Ps_MsgWidth(kLabel, size);
    const Real icon = text - 14.0_r, button = icon - 22.0_r;

    Ps_Disc(icon, kMiddle, 11.0_r, Ps_Rgba(20, 28, 52, 112), Ps_Rgba(10, 16, 34, 96));
    Ps_Disc(icon, kMiddle, 9.5_r, Ps_Rgba(96, 168, 216, 128), Ps_Rgba(44, 96, 160, 128));
    Ps_Disc(icon - 2.0_r, kMiddle - 4.0_r, 3.5_r, Ps_Rgba(236, 250, 255, 72), Ps_Rgba(236, 250, 255, 0));
    Ps_Icon(kPicCommunity, icon, kMiddle, 13.0_r, kOpaque);
    // A smaller size moves the top down, so the letters keep their line above the underline at
    // 436.
    Ps_Msg(text, kLineY - size * kLetters, kLabel, size, kOpaque);
    const u32 line = Ps_Rgba(120, 200, 240, 96), faded = Ps_Rgba(120, 200, 240, 0);
    const PsPoint corners[4] = {{text, 436.0_r}, {right, 436.0_r}, {text, 437.5_r}, {right, 437.5_r}};
    const u32 colours[4] = {line, faded, line, faded};
    Ps_Quad(corners, colours);
    Ps_Button(kHubSquare, button, kMiddle, 19.0_r);

    PortQvo_CommunityBounds(isOpen, float(Ps_X(button - 10.0_r)), float(Ps_Y(414.0_r)), float(Ps_X(right)),
                            float(Ps_Y(438.0_r)));
    Ps_PromptsDrawAt(button - 18.0_r);
}
