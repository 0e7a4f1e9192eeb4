/*
 * Draws the tag display's texts and simple shapes on a page 512 units wide. Shapes end as
 * rectangles and quads of the 2D kit: a ring is made of strokes, a stroke is a thin quad, and a
 * key puts ring or strokes and a text together. Nothing is kept between calls; the one setting
 * changed here is the kit's text alignment, which TagHud_Key puts back.
 */
#include "hud/tag/drawing.h"

#include "battle/sequence.h"
#include "core/input/mapping.h"
#include "core/math/library.h"
#include "sys/math/angles.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

// Shorter lengths count as zero, so that nothing is divided by them.
static constexpr Real kNothing = 0.001_r;

// With a margin of 32, x 0 goes to 32, 256 stays at 256 and 512 goes to 480. y isn't changed.
PsPoint TagHud_Place(Real x, Real y)
{
    const Real left = Ps_Left();
    return {left + (512.0_r - 2.0_r * left) * x / 512.0_r, y};
}

// Takes the right margin to be as wide as the left, as TagHud_Place does.
Real TagHud_Right()
{
    return 512.0_r - Ps_Left();
}

void TagHud_Text(Real x, Real y, const char *text, Real size, Real maxWidth, u32 colour)
{
    constexpr u32 kOutline = Ps_Rgba(3, 10, 17, 128), kShadow = Ps_Rgba(0, 0, 0, 80);
    constexpr Real kShadowWidth = 0.7_r;
    Ps_TextExOuter(x, y, text, size, maxWidth, {colour, colour, kOutline}, kShadow, kShadowWidth);
}

void TagHud_Time(Real x, Real y, Real size, Real maxWidth)
{
    // Stays when the time left is negative; 0 and above are written over it.
    char text[16] = "∞";
    const i32 seconds = BtlSeq_GetTimeLeft();
    if (seconds >= 0)
        std::snprintf(text, sizeof text, "%d", seconds);
    TagHud_Text(x, y, text, size, maxWidth, kTagHudText);
}

// Names outside the table come back unchanged. The result may be the caller's own characters, so
// name must end in a zero and live as long as the result is used.
const char *TagHud_NameOnPad(i32 pad, std::string_view name)
{
    constexpr const char *kNames[][2] = {{"L1", "LB"}, {"L2", "LT"}, {"L3", "LS"},
                                         {"R1", "RB"}, {"R2", "RT"}, {"R3", "RS"}};
    for (const auto &[console, xbox] : kNames)
        if (name == console)
            return PortInput_XboxGlyphs(pad) ? xbox : console;
    return name.data();
}

// x and y are the middle of the key, not a corner.
void TagHud_Key(Real x, Real y, const char *name, i32 isCircular, u32 colour)
{
    constexpr Real kRadius = 7.0_r, kHalfWidth = 8.0_r, kLine = 0.7_r;
    constexpr u32 kFilling = Ps_Rgba(8, 19, 28, 120);

    if (isCircular) {
        TagHud_Ring({x, y}, kRadius, 16, kLine, colour);
        Ps_Rect({x - 2.5_r, y + 8.5_r, x + 2.5_r, y + 10.0_r}, colour, colour);
    } else {
        // A shoulder button is cut at its upper corners.
        const PsPoint corners[] = {{x - 5.0_r, y - kRadius},
                                   {x + 5.0_r, y - kRadius},
                                   {x + kHalfWidth, y + kRadius},
                                   {x - kHalfWidth, y + kRadius}};
        // The outline goes round the corners, but a quad is a strip, so the last two change
        // places.
        const PsPoint strip[4] = {corners[0], corners[1], corners[3], corners[2]};
        constexpr u32 kFillings[4] = {kFilling, kFilling, kFilling, kFilling};
        Ps_Quad(strip, kFillings);
        for (i32 i = 0; i < 4; i++)
            TagHud_Stroke(corners[i], corners[(i + 1) % 4], kLine, colour);
    }
    // Callers may have set another alignment for their own texts, so it is kept and put back.
    const i32 align = Ps_AlignNow();
    Ps_Align(1);
    // The label follows the controller of pad 0, whoever the key is shown for.
    TagHud_Text(x, y - 4.5_r, TagHud_NameOnPad(0, name), 0.32_r, 14.0_r, colour);
    Ps_Align(align);
}

// The empty bar is drawn at full width first and the filled part over it. A fraction above 1 is
// cut to 1, and at 0 or below only the empty bar is seen.
void TagHud_Fill(Real x, Real y, Real width, Real height, Real fraction, u32 colour)
{
    constexpr u32 kEmpty = Ps_Rgba(72, 91, 102, 85);
    Ps_Rect({x, y, x + width, y + height}, kEmpty, kEmpty);
    if (fraction > 0.0_r)
        Ps_Rect({x, y, x + width * std::min(fraction, 1.0_r), y + height}, colour, colour);
}

void TagHud_Stroke(PsPoint from, PsPoint to, Real width, u32 colour)
{
    const Real dx = to.x - from.x, dy = to.y - from.y;
    const Real length = Port_sqrtf(dx * dx + dy * dy);
    if (length < kNothing)
        return;
    // Dividing by the length here gives side a length of half the width. From (0, 0) to (10, 0)
    // with width 2, half is 0.1 and side is (0, 1), so the corners lie 1 above and 1 below the
    // line.
    const Real half = width * 0.5_r / length;
    const PsPoint side = {-dy * half, dx * half};
    const PsPoint corners[4] = {{from.x + side.x, from.y + side.y},
                                {from.x - side.x, from.y - side.y},
                                {to.x + side.x, to.y + side.y},
                                {to.x - side.x, to.y - side.y}};
    const u32 colours[4] = {colour, colour, colour, colour};
    Ps_Quad(corners, colours);
}

// kPsNarrow squeezes x to make up for the page's proportions. The last stroke ends at a full turn,
// which is the first point again, so the ring closes.
void TagHud_Ring(PsPoint centre, Real radius, i32 segments, Real width, u32 colour)
{
    const auto rim = [=](i32 i) {
        const Real angle = Real(i) * kTwoPi / Real(segments);
        return PsPoint{centre.x + radius * kPsNarrow * Port_cosf(angle), centre.y + radius * Port_sinf(angle)};
    };
    for (i32 i = 0; i < segments; i++)
        TagHud_Stroke(rim(i), rim(i + 1), width, colour);
}

void TagHud_Arrow(Real x, Real y, Real dx, Real dy, Real size, u32 colour)
{
    constexpr Real kBack = -0.65_r;

    // The direction is taken out of the narrowed page before its length is measured; corner
    // narrows the finished shape again, so the arrow keeps its form in every direction.
    dx /= kPsNarrow;
    const Real length = Port_sqrtf(dx * dx + dy * dy);
    // Without a direction the arrow points down.
    const PsPoint along = length < kNothing ? PsPoint{0.0_r, 1.0_r} : PsPoint{dx / length, dy / length};
    const auto corner = [=](Real forward, Real across) {
        return PsPoint{x + size * (along.x * forward - along.y * across) * kPsNarrow,
                       y + size * (along.y * forward + along.x * across)};
    };
    // The tip is given twice, so the strip's first triangle is empty and the second is the arrow.
    // The tip lies size away from (x, y), the back corners 0.65 of it behind and to either side.
    const PsPoint corners[4] = {corner(1.0_r, 0.0_r), corner(1.0_r, 0.0_r), corner(kBack, kBack),
                                corner(kBack, -kBack)};
    const u32 colours[4] = {colour, colour, colour, colour};
    Ps_Quad(corners, colours);
}
