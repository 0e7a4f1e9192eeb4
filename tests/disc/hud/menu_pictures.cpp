/*
 * Draws the pictures of the battle menu and packs them into one TextureSet. Small helpers each
 * return a finished Canvas, and writeMenuPictures adds these one after another. The calls pass no
 * name or number, so their order is what tells the pictures apart. Palettes made from the bar's
 * picture by tinted follow at the end, and place() comes last before write().
 */
#include "hud/menu/drawing.h"
#include "tests/disc/hud/drawing.h"
#include "tests/disc/hud/menu.h"
#include "tests/disc/texture.h"

#include <string>

namespace {

constexpr Colour kWhite = {255, 255, 255}, kInk = {28, 60, 110}, kGold = {255, 208, 84};

Canvas drawHeadings()
{
    constexpr std::u16string_view kHeadings[] = {u"Pause", u"Fight Over", u"Really?", u"Opponent", u"Controls"};
    HudDrawing drawing(256, 256);
    for (float line = 25; const std::u16string_view heading : kHeadings) {
        drawing.text(128, line, 23, heading, kGold, kInk, 2);
        line += 32;
    }
    return drawing.finish();
}

// The upper left quarter; the rest is its mirror image. So the box goes on past the picture's edges.
Canvas drawCorner(u32 width, u32 height, float radius, Colour border, Colour top, Colour bottom)
{
    constexpr float kBorder = 3;
    // The far sides lie one radius outside, so their rounded corners are cut off and the mirrored
    // quarters join in straight edges.
    const float right = static_cast<float>(width) + radius, end = static_cast<float>(height) + radius;
    return HudDrawing(width, height)
        .box(0, 0, right, end, radius, border)
        .box(kBorder, kBorder, right, end, radius - kBorder, top, bottom)
        .finish();
}

Canvas drawStrip(Colour from, Colour to)
{
    return HudDrawing(512, 32).box(2, 2, 414, 29, 8, from, to).finish();
}

Canvas drawPageIcon(std::u16string_view sign)
{
    return HudDrawing(512, 32).disc(15, 16, 12, kWhite).text(15, 23, 19, sign, kInk, kWhite, 0).finish();
}

// In the middle of 32 x 32, with room for a neighbour.
Canvas drawCost(Colour colour, i32 number)
{
    // There is room for a single digit, so number must stay within 0 to 9.
    const std::u16string digit(1, static_cast<char16_t>('0' + number));
    return HudDrawing(64, 32)
        .disc(16, 18, 9, kInk)
        .disc(16, 18, 8, colour)
        .text(16, 24, 15, digit, kWhite, kInk)
        .finish();
}

// Multiplies channel by channel and keeps alpha. White becomes the tint itself, and a grey of 232
// with a tint of 214 gives 232 * 214 / 255 = 194. Pages 0, 3 and 6 share a tint.
Colour tinted(Colour colour, i32 page)
{
    constexpr Colour kPages[] = {{214, 108, 40}, {56, 124, 204}, {62, 142, 66}};
    const Colour tint = kPages[page % 3];
    const auto mixed = [](u8 a, u8 b) { return static_cast<u8>(a * b / 255); };
    return {mixed(colour.r, tint.r), mixed(colour.g, tint.g), mixed(colour.b, tint.b), colour.a};
}

} // namespace

Bytes writeMenuPictures()
{
    constexpr Colour kDeep = {10, 26, 58, 236}, kLight = {22, 52, 100, 236};
    constexpr i32 kPages = 9;

    TextureSet set;
    set.addSmall(drawHeadings());
    set.addSmall(drawCorner(256, 256, 16, kWhite, kLight, kDeep));
    set.addSmall(drawCorner(256, 256, 16, kGold, kLight, kDeep));

    // Tabs and bar take each other's palettes, so they share their picture.
    const Canvas bar = drawCorner(256, 64, 8, kWhite, {232, 232, 232}, {190, 190, 190});
    set.addSmall(bar).addSmall(bar);
    // The box ends at 140, below the picture's 128, so only the upper end is rounded.
    set.addSmall(HudDrawing(64, 128).box(0, 0, 9, 140, 4, kInk).finish());
    set.addSmall(HudDrawing(64, 128).box(0, 0, 5, 140, 2, kGold).finish());

    set.addSmall(drawPageIcon(u"★"));
    // Signs 1 to 8 follow the star, which makes nine, as many as kPages.
    for (char16_t page = '1'; page <= '8'; page++)
        set.addSmall(drawPageIcon({&page, 1}));
    set.addSmall(drawStrip({60, 112, 176}, {44, 88, 148}));
    set.addSmall(drawStrip({168, 80, 24}, {132, 54, 16}));
    set.addEmpty();
    set.addSmall(HudDrawing(64, 32).text(16, 26, 20, u"★", kGold, kInk).finish());
    for (i32 number = 1; number <= 9; number++)
        set.addSmall(drawCost({66, 150, 226}, number));
    for (i32 number = 1; number <= 9; number++)
        set.addSmall(drawCost({226, 168, 40}, number));
    for (i32 page = 0; page < kPages; page++)
        set.add(writeSmallPalette(bar, [=](Colour colour) { return tinted(colour, page); }));
    return set.place().write();
}
