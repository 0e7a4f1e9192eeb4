/*
 * Places pictures, plates and coloured shapes on a page of 512 x 448 and writes them to the DMA
 * buffer at once, so later calls lie on top. Ps_PageSet works out where the page sits on the
 * screen, and Ps_X and Ps_Y apply that to everything given in page units; the functions with
 * Screen in their names take screen places instead. Shift and alignment are kept until they are
 * set again. At the end are the steps that turn the first pad's input into cursor moves.
 */
#include "sys/gfx/port_kit.h"

#include "core/math/library.h"
#include "gs/placement/aspect.h"
#include "sound/sound.h"
#include "sys/dma.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

// The page's corner and size in screen units. Until Ps_PageSet runs, the page fills the screen.
Real sPsPx = 0.0_r, sPsPy = 0.0_r;
Real sPsPw = 512.0_r, sPsPh = 448.0_r;
Real sPsShift = 0.0_r;
i32 sPsAlign;

struct PictureSize {
    // The border is in the picture's own pixels: the part at its edges that Ps_Pill and Ps_Panel
    // don't stretch.
    u16 width, height, border;
};
// Indexed by picture number without a check, so the size functions, plates and panels take only 0
// to 37. Ps_Sprite doesn't look here and can draw other numbers.
constexpr PictureSize sQvoSize[] = {
    {1280, 720, 0}, {722, 728, 0},   {727, 710, 0},   {630, 709, 0},   {511, 655, 0},  {636, 698, 0},   {693, 637, 0},
    {684, 711, 0},  {1280, 107, 54}, {1273, 100, 50}, {1273, 204, 73}, {465, 224, 49}, {306, 81, 40},   {306, 75, 38},
    {256, 256, 0},  {256, 256, 0},   {256, 256, 0},   {422, 256, 0},   {256, 256, 0},  {289, 120, 0},   {1280, 720, 0},
    {640, 64, 0},   {160, 100, 50},  {160, 107, 54},  {2420, 2728, 0}, {1672, 941, 0}, {1254, 1254, 0}, {2168, 725, 0},
    {512, 128, 0},  {512, 128, 0},   {512, 128, 0},   {2168, 725, 0},  {512, 512, 0},  {64, 64, 0},     {64, 64, 0},
    {64, 64, 0},    {64, 64, 0},     {64, 64, 0},
};

Real border(i32 picture)
{
    return Real(sQvoSize[picture].border);
}

// The GS counts in sixteenths of a pixel, so places between pixels survive.
u64 screenXyz(Real x, Real y)
{
    constexpr Real kSixteen = 16.0_r;
    return Gif_Xyz2(static_cast<u32>(i32(x * kSixteen) + kScreenX), static_cast<u32>(i32(y * kSixteen) + kScreenY));
}

PsBox toScreen(const PsBox &page)
{
    return {Ps_X(page.x0), Ps_Y(page.y0), Ps_X(page.x1), Ps_Y(page.y1)};
}

} // namespace

// The screen is stretched over the display, so the page shrinks in one direction to keep its
// shape. At 16:9 it is about 384 wide and starts at 64; at 5:4 it is 420 high and starts at 14.
// Call it again when the display's shape changes.
void Ps_PageSet()
{
    const Real aspect = Real(Port_PageAspectMilli()) / 1000.0_r;
    sPsPw = 512.0_r;
    sPsPh = 448.0_r;
    if (aspect < 1.3333333_r)
        sPsPh = aspect * 448.0_r / 1.3333333_r;
    else
        sPsPw = 682.66663_r / aspect;
    sPsPx = (512.0_r - sPsPw) * 0.5_r;
    sPsPy = (448.0_r - sPsPh) * 0.5_r;
}

void Ps_SetShift(Real shift)
{
    // In page units, and for x only: Ps_X adds it before scaling.
    sPsShift = shift;
}

void Ps_Align(i32 align)
{
    sPsAlign = align;
}

i32 Ps_AlignNow()
{
    return sPsAlign;
}

Real Ps_X(Real x)
{
    constexpr Real kPart = Real::fromBits(0x3B000000); // 1/512
    return sPsPx + (x + sPsShift) * sPsPw * kPart;
}

Real Ps_Y(Real y)
{
    return sPsPy + y * sPsPh / 448.0_r;
}

// The page x of the screen's left edge, with no shift: 0 at 4:3, about -85 at 16:9, where there is
// room beside the page.
Real Ps_Left()
{
    return sPsPx * -512.0_r / sPsPw;
}

u32 Ps_Uv(Real fraction)
{
    // Texture coordinates count 1024 texels in sixteenths and have 14 bits. A half gives 8192; a
    // whole would be 16384, one too many, and is held at 0x3FFF.
    return static_cast<u32>(std::clamp(i32(fraction * 1024.0_r * 16.0_r), 0, 0x3FFF));
}

// The renderer finds the picture by the texture word: a format that the console does not have, and the picture's
// number where a palette's place would stand.
void Ps_SpriteScreenFiltered(i32 picture, const PsBox &screen, const PsBox &uv, u32 colour, i32 alpha, bool filter)
{
    constexpr u64 kAtlas = 0x6A8504001;
    // An empty or reversed box draws nothing, so a picture can be mirrored only through its uv
    // box.
    if (screen.y1 <= screen.y0 || screen.x1 <= screen.x0 || alpha <= 0)
        return;
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {{kGsAlpha_1, kGfxBlend},
                      {kGsTex1_1, filter ? kGfxBilinear : 0x61},
                      {kGsTest_1, kGfxDrawAlways},
                      {kGsClamp_1, kGfxClampBoth}});
    // The kGsAd slot gets a zero. With it the list has eight words, which are four whole
    // quadwords.
    Gif_PutListTag(&out, true, 1, {kGsRgbaq, kGsAd, kGsTex0_1, kGsPrim, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    *out++ = static_cast<u32>(std::min(alpha, 128)) << 24 | (colour & 0xFFFFFF);
    *out++ = 0;
    *out++ = kAtlas + (static_cast<u64>(picture & 0x3FFF) << 37);
    *out++ = kGfxBlendSprite;
    *out++ = Ps_Uv(uv.x0) | Ps_Uv(uv.y0) << 16;
    *out++ = screenXyz(screen.x0, screen.y0);
    *out++ = Ps_Uv(uv.x1) | Ps_Uv(uv.y1) << 16;
    *out++ = screenXyz(screen.x1, screen.y1);
    Dma_EndDirect(out);
}

void Ps_SpriteScreen(i32 picture, const PsBox &screen, const PsBox &uv, u32 colour, i32 alpha)
{
    Ps_SpriteScreenFiltered(picture, screen, uv, colour, alpha, true);
}

void Ps_Sprite(i32 picture, const PsBox &page, const PsBox &uv, u32 colour, i32 alpha)
{
    Ps_SpriteScreen(picture, toScreen(page), uv, colour, alpha);
}

Real Ps_PicW(i32 picture)
{
    return Real(sQvoSize[picture].width);
}

Real Ps_PicH(i32 picture)
{
    return Real(sQvoSize[picture].height);
}

Real Ps_WidthAt(i32 picture, Real height)
{
    // A square picture 20 high is 17.14 wide in page units, which looks square on the display.
    return height * Ps_PicW(picture) / Ps_PicH(picture) * kPsNarrow;
}

// x is the middle of the picture and y its lower edge.
void Ps_Stand(i32 picture, Real x, Real y, Real height, i32 alpha)
{
    const Real half = Ps_WidthAt(picture, height) * 0.5_r;
    Ps_Sprite(picture, {x - half, y - height, x + half, y}, kPsWhole, kPsNeutral, alpha);
}

void Ps_Icon(i32 picture, Real x, Real y, Real height, i32 alpha)
{
    // Here y is the middle, so the lower edge is half the height further down.
    Ps_Stand(picture, x, y + height * 0.5_r, height, alpha);
}

// A plate with round ends. Two of them have a short form for boxes that are hardly wider than tall.
void Ps_Pill(i32 picture, const PsBox &box, i32 alpha)
{
    constexpr i32 kPlate = 8, kShortPlate = 23, kBar = 9, kShortBar = 22;
    const Real height = box.y1 - box.y0, width = box.x1 - box.x0;
    // The short pictures are stretched whole. A box 40 high gets one when it is less than 100
    // wide.
    if ((picture == kPlate || picture == kBar) && width < height * 2.5_r)
        return Ps_Sprite(picture == kPlate ? kShortPlate : kShortBar, box, kPsWhole, kPsNeutral, alpha);

    // The ends keep their form and only the middle is stretched. Picture 8 in a box 40 high has
    // ends 40 * 54 / 107 * 0.857 = 17.3 wide, taken from the outer 54 of its 1280 pixels.
    const Real part = border(picture) / Ps_PicW(picture);
    Real cap = height * border(picture) / Ps_PicH(picture) * kPsNarrow;
    // Ends that don't fit share the width equally, which leaves nothing for the middle.
    if (cap + cap > width)
        cap = width * 0.5_r;
    const Real left = box.x0 + cap, right = box.x1 - cap, farPart = 1.0_r - part;
    Ps_Sprite(picture, {box.x0, box.y0, left, box.y1}, {0.0_r, 0.0_r, part, 1.0_r}, kPsNeutral, alpha);
    Ps_SpriteScreenFiltered(picture, toScreen({left, box.y0, right, box.y1}), {part, 0.0_r, farPart, 1.0_r}, kPsNeutral,
                            alpha, right - left >= height * 4.0_r);
    Ps_Sprite(picture, {right, box.y0, box.x1, box.y1}, {farPart, 0.0_r, 1.0_r, 1.0_r}, kPsNeutral, alpha);
}

// Draws nine parts: corners of fixed size, edges stretched one way and the middle both ways.
void Ps_Panel(i32 picture, const PsBox &box, i32 alpha)
{
    // Low boxes get smaller corners. Picture 10 has 73 * 0.22 = 16.06, but in a box 40 high only
    // 13.6, so that upper and lower corners never meet.
    const Real tall = std::min(border(picture) * 0.22_r, (box.y1 - box.y0) * 0.34_r);
    const Real wide = tall * kPsNarrow;
    const Real u = border(picture) / Ps_PicW(picture), v = border(picture) / Ps_PicH(picture);
    const Real xs[4] = {box.x0, box.x0 + wide, box.x1 - wide, box.x1};
    const Real ys[4] = {box.y0, box.y0 + tall, box.y1 - tall, box.y1};
    const Real us[4] = {0.0_r, u, 1.0_r - u, 1.0_r};
    const Real vs[4] = {0.0_r, v, 1.0_r - v, 1.0_r};
    for (i32 row = 0; row < 3; row++) {
        for (i32 column = 0; column < 3; column++)
            Ps_Sprite(picture, {xs[column], ys[row], xs[column + 1], ys[row + 1]},
                      {us[column], vs[row], us[column + 1], vs[row + 1]}, kPsNeutral, alpha);
    }
}

// The corners go in a zigzag: two along one edge, then two along the opposite edge in the same
// direction, as in Ps_Rect. The scissor is opened to the whole screen and stays so.
void Ps_ScreenQuad(const PsPoint corners[4], const u32 colours[4])
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(
        &out, false,
        {{kGsScissor_1, kGfxScreenScissor}, {kGsAlpha_1, kGfxBlend}, {kGsTest_1, kGfxDrawAlways}, {kGsPrim, 0x4C}});
    Gif_PutListTag(&out, true, 4, {kGsRgbaq, kGsXyz2});
    for (i32 i = 0; i < 4; i++) {
        *out++ = Gif_Rgbaq(colours[i]);
        *out++ = screenXyz(corners[i].x, corners[i].y);
    }
    Dma_EndDirect(out);
}

void Ps_Quad(const PsPoint corners[4], const u32 colours[4])
{
    PsPoint screen[4];
    std::transform(corners, corners + 4, screen, [](const PsPoint &p) { return PsPoint{Ps_X(p.x), Ps_Y(p.y)}; });
    Ps_ScreenQuad(screen, colours);
}

void Ps_Rect(const PsBox &box, u32 top, u32 bottom)
{
    const PsPoint corners[4] = {{box.x0, box.y0}, {box.x1, box.y0}, {box.x0, box.y1}, {box.x1, box.y1}};
    const u32 colours[4] = {top, top, bottom, bottom};
    Ps_Quad(corners, colours);
}

void Ps_Disc(Real x, Real y, Real radius, u32 centre, u32 edge)
{
    constexpr i32 kParts = 32;
    const auto rim = [=](i32 i) {
        const Real angle = Real(i) * 6.2831850_r * 0.03125_r;
        return PsPoint{x + radius * kPsNarrow * Port_cosf(angle), y + radius * Port_sinf(angle)};
    };
    const u32 colours[4] = {centre, centre, edge, edge};
    for (i32 i = 0; i < kParts; i++) {
        // The first two corners are both the centre, so each quad shrinks to a single wedge from
        // there to the rim.
        const PsPoint corners[4] = {{x, y}, {x, y}, rim(i), rim(i + 1)};
        Ps_Quad(corners, colours);
    }
}

// Mixes red, green and blue separately and leaves the top byte 0, so alpha has to come from
// elsewhere. Halfway from 0x00 to 0x80 is 0x40. The part should be from 0 to 1: beyond that a
// channel can wrap.
u32 Ps_Mix(u32 from, u32 to, Real part)
{
    u32 mixed = 0;
    for (i32 shift = 0; shift < 24; shift += 8) {
        const i32 a = static_cast<i32>(from >> shift & 0xFF), b = static_cast<i32>(to >> shift & 0xFF);
        mixed |= static_cast<u32>(i32(Real(a) + part * Real(b - a)) & 0xFF) << shift;
    }
    return mixed;
}

// Adding the count first keeps the remainder from going negative: up from 0 in a list of 5 gives
// 4. The count must be above 0, and with a single entry there is neither a move nor a sound.
i32 Ps_Move(i32 *cursor, i32 count)
{
    const i32 before = *cursor;
    *cursor = (before + Ps_Down() + count) % count;
    if (*cursor == before)
        return 0;
    Snd_PlaySe(kSndMenus, kScreenMove);
    return 1;
}

i32 Ps_Down()
{
    constexpr u32 kDown = kGameDown | kGameDpadDown, kUp = kGameUp | kGameDpadUp;
    const u32 mask = gPad[0].gameRepeat;
    // Down wins when both directions are set.
    if (mask & kDown)
        return 1;
    return mask & kUp ? -1 : 0;
}

i32 Ps_Side()
{
    constexpr u32 kRight = kGameRight | kGameDpadRight, kLeft = kGameLeft | kGameDpadLeft;
    const u32 mask = gPad[0].gameRepeat;
    if (mask & kRight)
        return 1;
    return mask & kLeft ? -1 : 0;
}
