/*
 * Draws the parts of the battle's gauges and packs them as texture sets. Most pictures are first
 * put into an array by their number, whatever the order of drawing, and then added from first to
 * last, so that number and record agree. Digits and bars are drawn once and get further records
 * that differ in palette. The portraits are cut round and go into sets of their own.
 */
#include "tests/disc/hud/gauges.h"

#include "hud/pictures.h"
#include "tests/disc/hud/drawing.h"
#include "tests/disc/texture.h"

#include <array>
#include <cmath>
#include <map>

namespace {

constexpr Colour kInk = {16, 24, 52}, kPlate = {32, 46, 88}, kPlateLow = {20, 28, 60}, kRim = {226, 190, 110},
                 kWhite = {255, 255, 255}, kGold = {255, 208, 84};

// Shared by the round plate of the panel and the portrait cut to fit it, so both change together.
constexpr float kFaceRadius = 24;

// Bars are drawn in greys and get their colours from palettes. Alpha just below solid keeps one from hiding the next.
constexpr Colour kCover = {255, 0, 0};
constexpr u8 kBarAlpha = 253;

Colour grey(u8 level)
{
    return {level, level, level};
}

// Makes a palette change in which grey 128 stands for the colour itself. Darker greys go towards
// black and lighter ones towards white: 64 is halfway to black, 192 halfway to white. Reading red
// alone is enough for greys. Clear dots stay clear.
std::function<Colour(Colour)> inBarColour(Colour colour)
{
    return [colour](Colour shade) -> Colour {
        if (!shade.a)
            return shade;
        const float level = shade.r / 128.0f;
        Colour result = level < 1 ? mix({0, 0, 0}, colour, level) : mix(colour, kWhite, level - 1);
        result.a = kBarAlpha;
        return result;
    };
}

// What lies over the bar below, and what covers bars.
Colour inShade(Colour shade)
{
    // Greys have equal parts, so full red without green can't be one of them.
    const bool isCover = shade.r == kCover.r && shade.g == 0;
    return isCover ? kCover : Colour{8, 12, 30, static_cast<u8>(shade.a ? 120 : 0)};
}

// Lighter above, darker below, for bars of any height.
void shadeBar(Canvas *picture, i32 left, i32 top, i32 right, i32 bottom)
{
    constexpr u8 kLevels[] = {225, 190, 160, 140, 125, 110, 90};
    constexpr i32 kCount = std::size(kLevels);
    // Spreads the seven levels over the height: 14 rows get two of each, while 5 rows take 225,
    // 190, 160, 125 and 110 and skip the rest. An empty bar never reaches the division.
    for (i32 y = top; y < bottom; y++)
        picture->fill(left, y, right, y + 1, grey(kLevels[(y - top) * kCount / (bottom - top)]));
}

Canvas drawBars()
{
    constexpr i32 kLean = 6, kCellHeight = 17;
    Canvas picture(256, 64);
    shadeBar(&picture, 1, 1, 159, 15);
    picture.fill(0, 48, 160, 64, kCover);
    shadeBar(&picture, 1, 17, 9, 22);
    // A straight bar that just lends its greys, row by row, to the leaning cell below.
    Canvas cell(16, kCellHeight);
    shadeBar(&cell, 0, 0, 16, kCellHeight);
    for (i32 y = 0; y < kCellHeight; y++) {
        // Moves from 22 in the first row to 16 in the last, so the cell, seven dots wide, leans
        // over six.
        const i32 left = 16 + kLean - y * (kLean + 1) / kCellHeight;
        picture.fill(left, 16 + y, left + 7, 17 + y, cell.at(0, static_cast<u32>(y)));
    }
    shadeBar(&picture, 161, 0, 187, 6);
    return picture.fill(192, 0, 218, 6, kCover);
}

void drawTimerPlate(HudDrawing *picture, float top, float bottom)
{
    picture->box(6, top, 58, bottom, 9, kRim).box(7.5f, top + 2, 56.5f, bottom - 2, 8, kPlate, kPlateLow);
}

Canvas drawTimerFrame()
{
    HudDrawing picture(64, 64);
    drawTimerPlate(&picture, 0, 21);
    drawTimerPlate(&picture, 32, 53);
    return picture.finish();
}

// All parts in one colour and a little larger, then again inside: a common rim.
Canvas drawPanel()
{
    HudDrawing picture(256, 128);
    const auto draw = [&picture](float more, Colour top, Colour bottom) {
        picture.box(40 - more, 7 - more, 232 + more, 25 + more, 5 + more, top, bottom);
        picture.box(40 - more, 25 - more, 112 + more, 45 + more, 4 + more, top, bottom);
        picture.disc(122, 36, 11 + more, bottom);
        picture.disc(35, 26, kFaceRadius + more, bottom);
    };
    // The rim must come first: the second pass covers all but its outer 1.6, even where boxes and
    // discs meet.
    draw(1.6f, kRim, kRim);
    draw(0, kPlate, kPlateLow);
    return picture.finish();
}

// Makes a white mask with hard edges: a dot of alpha 101 becomes solid, one of 100 clear.
Canvas solid(const Canvas &picture)
{
    std::vector<Colour> pixels;
    for (const Colour &pixel : picture.pixels())
        pixels.push_back(pixel.a > 100 ? kWhite : Colour{255, 255, 255, 0});
    return Canvas(picture.width(), pixels);
}

Canvas drawSmallFrames()
{
    HudDrawing picture(64, 64);
    picture.box(5, 0.5f, 37, 11.5f, 3, kRim).box(7, 2, 35, 10, 2, kInk); // where the next blast stock fills
    picture.box(26, 12, 48, 22, 0, kWhite);
    picture.box(5, 15.5f, 21, 36.5f, 3, kRim).box(6.3f, 17.5f, 19.7f, 34.5f, 2, kPlate, kInk); // behind a stat
    picture.box(3, 38.5f, 17, 55.5f, 2, kWhite);
    return picture.finish();
}

// In the middle, since the right side turns them over.
HudDrawing statSign()
{
    return HudDrawing(32, 32);
}

Canvas drawSword()
{
    constexpr Colour kBlade = {255, 160, 130};
    // Both dark outlines come before the light parts, or the outline of the guard would cut
    // through the blade.
    return statSign()
        .box(14.3f, 6, 18.7f, 21, 1.5f, kInk)
        .box(11.5f, 14.5f, 21.5f, 18.5f, 1, kInk)
        .box(15.5f, 7, 17.5f, 20, 0.8f, kWhite, kBlade)
        .box(12.5f, 15.5f, 20.5f, 17.5f, 0.5f, kBlade)
        .finish();
}

Canvas drawShield()
{
    constexpr Colour kGreen = {120, 220, 140};
    // As with the sword, dark shapes first, so that no line shows where box and disc join.
    return statSign()
        .box(11.2f, 7.5f, 21.8f, 15, 1.5f, kInk)
        .disc(16.5f, 14.5f, 6.2f, kInk)
        .box(12.3f, 8.7f, 20.7f, 15, 1, kGreen)
        .disc(16.5f, 14.5f, 4.9f, kGreen)
        .finish();
}

Canvas drawLetter(std::u16string_view letter, float size, Colour colour)
{
    // The baseline lies 0.36 of the size below row 14, so signs of different sizes keep about the
    // same middle.
    return statSign().text(16.5f, 14 + size * 0.36f, size, letter, colour, kInk, 1).finish();
}

Canvas drawFlames()
{
    HudDrawing picture(256, 256);
    for (i32 flame = 0; flame < 10; flame++) {
        const float left = static_cast<float>(flame % 4 * 64), top = static_cast<float>(flame / 4 * 64);
        for (i32 i = 0; i < 5; i++) {
            // The remainders scatter the discs the same way at each run. They stay within 0 to 36,
            // so middles lie 14 to 50 into the cell and a radius of 12 can't reach the next one.
            // Flame 1, disc 2 has (23 + 34) % 37 = 20 and so x = 64 + 14 + 20 = 98.
            const float x = left + 14 + static_cast<float>((flame * 23 + i * 17) % 37);
            const float y = top + 14 + static_cast<float>((flame * 31 + i * 13) % 37);
            // Four faint discs on one middle add up, so the light grows denser inwards.
            for (const float radius : {12.0f, 9.0f, 6.0f, 3.0f})
                picture.disc(x, y, radius, {120, 190, 255, 46});
        }
    }
    return picture.finish();
}

Canvas drawLamps()
{
    constexpr Colour kKi = {190, 236, 255}, kPower = {255, 190, 250};
    Canvas picture(64, 64);
    const auto drawCell = [&picture](i32 left, Colour colour) {
        for (i32 y = 0; y < 22; y++) {
            // Leans like the cells of the bars: 7 further right in the first row, 1 in the last.
            // The two rows at either end are fainter.
            const i32 x = left + 7 - y * 7 / 22;
            const bool isEdge = y < 2 || y > 19;
            colour.a = isEdge ? 90 : 225;
            picture.fill(x + 1, y, x + 11, y + 1, colour);
        }
    };
    drawCell(0, kKi);
    drawCell(32, kPower);
    // A faint box with a brighter one inside it, two dots smaller on each side, makes a soft
    // border.
    return picture.box(1, 33, 35, 43, 4, {255, 240, 170, 120}, {255, 240, 170, 120})
        .box(3, 35, 33, 41, 2, {255, 250, 220, 235}, {255, 250, 220, 235});
}

Canvas drawCard()
{
    HudDrawing picture(128, 64);
    picture.box(2, 1, 82, 19.5f, 4, kRim).box(3.4f, 2.6f, 80.6f, 18, 3, kPlate, kPlateLow);
    return picture.disc(102, 14, 5.5f, kRim).disc(102, 14, 4.4f, kPlateLow).finish();
}

Canvas drawCardBars()
{
    Canvas picture(128, 64);
    picture.shade(0, 1, 30, 6, {150, 255, 150}, {50, 170, 80}).shade(64, 1, 94, 5, {255, 240, 150}, {230, 150, 40});
    // The cover is the same red as in the bars, but here the other colours are final.
    picture.fill(0, 16, 32, 32, kCover);
    return picture.fill(70, 24, 72, 30, kWhite).fill(68, 26, 74, 28, kWhite);
}

// Multiplies each part by the tint, so white becomes the tint and the dark border stays dark: 24
// under 224 gives 21. Alpha is kept.
std::function<Colour(Colour)> tinted(Colour tint)
{
    return [tint](Colour colour) -> Colour {
        const auto times = [](u8 a, u8 b) { return static_cast<u8>(a * b / 255); };
        return {times(colour.r, tint.r), times(colour.g, tint.g), times(colour.b, tint.b), colour.a};
    };
}

} // namespace

Bytes writeGaugePictures()
{
    static const std::map<HudBarColour, Colour> kBarColours = {
        {kBarThird, {70, 170, 255}}, {kBarTrail, {250, 70, 60}},  {kBarFirst, {255, 176, 40}},
        {kBarSecond, {80, 210, 90}}, {kBarFifth, {220, 90, 240}},
    };
    // Starts out empty; a number that isn't set would still take up a record, so the later ones
    // keep their places.
    std::array<Texture, kHudPictures> pictures{};
    const auto set = [&pictures](i32 number, const Canvas &picture) {
        pictures[static_cast<std::size_t>(number)] = writeSmallTexture(picture);
    };
    // Ten digits leave the last two cells of the third row free, and the infinity sign stands
    // across both, around x 96.
    const Canvas digits = drawDigits(4, 21, kWhite, kInk).text(96, 89, 34, u"∞", kWhite, kInk).finish(),
                 bars = drawBars(), panel = drawPanel();
    set(kHudDigits, digits);
    pictures[kHudDigits + 1] = writeSmallPalette(digits, tinted({255, 224, 80}));
    pictures[kHudDigits + 2] = writeSmallPalette(digits, tinted({255, 90, 70}));
    set(kHudTimerFrame, drawTimerFrame());
    set(kHudCountLabel, HudDrawing(64, 32).text(32, 20, 12, u"beaten", kGold, kInk).finish());
    set(kHudTimerMark,
        HudDrawing(64, 32).disc(32, 16, 7, kInk).disc(32, 16, 6, kGold).disc(30, 14, 2, kWhite).finish());
    set(kHudPanel, panel);
    set(kHudPanelShape, solid(panel));
    set(kHudBars, bars);
    // Keeps the image and swaps the palette. This works because both are made from the same
    // picture, so the entries must come in the same order.
    pictures[kHudBars].clut = writeSmallPalette(bars, inShade).clut;
    // The bar's colour is also the distance of its record from the first one.
    for (const auto &[number, colour] : kBarColours)
        pictures[static_cast<std::size_t>(i32{kHudBars} + number)] = writeSmallPalette(bars, inBarColour(colour));
    set(kHudBlastDigits, drawDigits(2, 22, kGold, kInk).finish());
    set(kHudBlastGlow, drawDigits(2, 22, kWhite, {255, 240, 180}).finish());
    set(kHudSmallFrames, drawSmallFrames());
    set(kHudFlames, drawFlames());
    set(kHudLamps, drawLamps());
    // Attack, techniques, defence, ki.
    set(kHudStatIcons, drawSword());
    set(kHudStatIcons + 1, drawLetter(u"★", 15, kGold));
    set(kHudStatIcons + 2, drawShield());
    set(kHudStatIcons + 3, drawLetter(u"⚡", 16, {140, 210, 255}));
    set(kHudCard, drawCard());
    set(kHudCardBars, drawCardBars());

    TextureSet textures;
    for (const Texture &picture : pictures)
        textures.add(picture);
    return textures.place().write();
}

// Round on the screen, at the top of a square picture.
static Texture writeFace(const Canvas &portrait, u32 size, i32 top, float radius)
{
    // Dots are wider than tall, so a round face needs fewer across: radius 24 gives 48 rows and 41
    // columns.
    const u32 height = static_cast<u32>(2 * radius), width = height * 6 / 7;
    const i32 left = static_cast<i32>(size - width) / 2;
    std::vector<Colour> pixels = Canvas(size, size).draw(left, top, portrait.resized(width, height)).pixels();
    for (u32 i = 0; i < pixels.size(); i++) {
        // Measures from the middle of each dot to the middle of the circle, and the 7 / 6 below
        // undoes the narrowing. With radius 24 in a picture of 64, the portrait's corner dot at
        // column 11, row 4 is about 33.5 away and becomes clear.
        const float x = static_cast<float>(i % size) + 0.5f - static_cast<float>(size) / 2;
        const float y = static_cast<float>(i / size) + 0.5f - static_cast<float>(top) - radius;
        if (std::hypot(x * 7 / 6, y) > radius)
            pixels[i].a = 0;
    }
    return writePaletteTexture(Canvas(size, pixels));
}

Bytes writeGaugeFaces(const Canvas &portrait)
{
    const Texture face = writeFace(portrait, 64, 4, kFaceRadius);
    // Both records show the same portrait.
    return TextureSet().add(face).add(face).write();
}

Bytes writeCardFace(const Canvas &portrait)
{
    // Radius 14 from row 2 ends at row 30, within the 32 of the picture.
    return TextureSet().add(writeFace(portrait, 32, 2, 14)).write();
}
