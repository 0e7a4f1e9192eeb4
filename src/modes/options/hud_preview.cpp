// What the editor of the tag team's HUD shows: a still battle, and the blocks as they look there.
#include "core/math/library.h"
#include "modes/options/hud_editor.h"
#include "sys/gfx/port_kit.h"

#include <cstdio>

namespace {

constexpr i32 kPreview = 20, kFaces = 21; // pictures of the kit
constexpr u32 kHealth = Ps_Rgba(122, 246, 95, 128), kHealthBelow = Ps_Rgba(29, 128, 36, 128);

void rect(Real x0, Real y0, Real x1, Real y1, u32 top, u32 bottom)
{
    Ps_Rect({x0, y0, x1, y1}, top, bottom);
}

// The faces stand side by side.
void drawFace(i32 face, const PsBox &box)
{
    // Each face is a tenth of the picture's width, so face 3 spans 0.3 to 0.4 and the index has to
    // stay within 0 to 9.
    constexpr Real kShare = 0.1_r;
    Ps_Sprite(kFaces, box, {Real(face) * kShare, 0.0_r, Real(face + 1) * kShare, 1.0_r}, kPsNeutral, 128);
}

// Puts the alignment back to 0, so that one text's setting doesn't carry over to the next.
void drawText(Real x, Real y, const char *text, Real size, Real width, i32 scheme, i32 align)
{
    Ps_Align(align);
    Ps_Text(x, y, text, size, width, scheme);
    Ps_Align(0);
}

void drawAllies(Real x, Real y)
{
    constexpr i32 kRows = 4;
    constexpr u32 kBand = Ps_Rgba(27, 48, 61, 104), kBandBelow = Ps_Rgba(8, 19, 30, 80);
    constexpr u32 kEnergy = Ps_Rgba(110, 237, 255, 128), kEnergyBelow = Ps_Rgba(22, 115, 162, 128);
    drawText(x + 3.0_r, y, "ALLIES", 0.43_r, 90.0_r, 3, 0);
    for (i32 row = 0; row < kRows; row++) {
        // Rows are 32 apart and their bands 27 high, which leaves a gap of 5. The last one, row 3,
        // starts at y + 114 and ends at y + 141.
        const Real top = y + 18.0_r + 32.0_r * Real(row);
        char name[16];
        std::snprintf(name, sizeof name, "CPU %02d", row + 2);
        rect(x, top, x + 104.0_r, top + 27.0_r, kBand, kBandBelow);
        drawFace(row + 1, {x + 1.0_r, top - 1.0_r, x + 27.0_r, top + 28.0_r});
        drawText(x + 30.0_r, top + 1.0_r, name, 0.48_r, 66.0_r, 0, 0);
        rect(x + 30.0_r, top + 15.0_r, x + 97.0_r, top + 19.0_r, kHealth, kHealthBelow);
        rect(x + 30.0_r, top + 22.0_r, x + 87.0_r, top + 23.0_r, kEnergy, kEnergyBelow);
    }
}

// Target n is n * 28 to the right of the first, and its face is 26 wide, so the faces are 2 apart.
void drawTargets(Real x, Real y)
{
    constexpr i32 kTargets = 4, kFirstFace = 5;
    constexpr u32 kEmpty = Ps_Rgba(17, 37, 43, 128), kMark = Ps_Rgba(255, 213, 91, 128);
    drawText(x + 140.0_r, y, "TARGET 01", 0.46_r, 140.0_r, 1, 2);
    for (i32 target = 0; target < kTargets; target++) {
        const Real left = x + 28.0_r * Real(target), bar = left + 2.0_r;
        drawFace(kFirstFace + target, {left, y + 16.0_r, left + 26.0_r, y + 45.0_r});
        rect(bar, y + 47.0_r, left + 24.0_r, y + 50.0_r, kEmpty, kEmpty);
        // Drawn over the empty bar, whose uncovered end shows the lost health. Each further target
        // loses 3 of the full 22, so the last one keeps 13.
        rect(bar, y + 47.0_r, left + 24.0_r - 3.0_r * Real(target), y + 50.0_r, kHealth, kHealthBelow);
    }
    // Underlines the first target as the chosen one: its face spans x to x + 26, the mark x + 3 to
    // x + 23.
    rect(x + 3.0_r, y + 53.0_r, x + 23.0_r, y + 54.5_r, kMark, kMark);
}

void drawGrid(Real x, Real y)
{
    constexpr i32 kLines = 5;
    constexpr Real kStep = 6.0_r, kRadiusSquared = 1225.0_r;
    for (i32 line = -kLines; line <= kLines; line++) {
        // Half the length of a chord in a circle of radius 35, so the lines end on a round edge.
        // The middle line gets 35, the outermost, at 30, about 18. Lines times step must not
        // exceed 35, or the root would be taken of a negative number.
        const Real at = kStep * Real(line), half = Port_sqrtf(kRadiusSquared - at * at);
        const Real thick = line ? 0.17_r : 0.27_r;
        const u32 colour = Ps_Rgba(70, 165, 47, line ? 36 : 50);
        // Only distances across are scaled by kPsNarrow; those up and down are used as they are.
        rect(x - kPsNarrow * half, y + at - thick, x + kPsNarrow * half, y + at + thick, colour, colour);
        rect(x + kPsNarrow * (at - thick), y - half, x + kPsNarrow * (at + thick), y + half, colour, colour);
    }
}

void drawDial(Real x, Real y)
{
    struct Disc {
        Real x, y, radius;
        u32 centre, rim;
    };
    constexpr u32 kShadow = Ps_Rgba(31, 42, 37, 128), kRing = Ps_Rgba(255, 255, 247, 128);
    constexpr u32 kFace = Ps_Rgba(21, 47, 25, 128);
    // Painted in this order, each later disc of the dial covering the middle of the one before, so
    // that only rims remain visible. The order and the falling radii belong together. The small
    // first disc is the knob on top.
    constexpr Disc kDiscs[] = {
        {0.0_r, -47.0_r, 6.5_r, Ps_Rgba(255, 255, 249, 128), Ps_Rgba(144, 158, 153, 128)},
        {0.8_r, 1.5_r, 41.0_r, kShadow, kShadow},
        {0.0_r, 0.0_r, 40.5_r, Ps_Rgba(224, 230, 226, 128), Ps_Rgba(96, 110, 103, 128)},
        {0.0_r, -0.6_r, 38.8_r, kRing, kRing},
        {0.0_r, 0.0_r, 37.5_r, kFace, kFace},
        {0.0_r, 0.0_r, 36.2_r, Ps_Rgba(1, 103, 6, 128), Ps_Rgba(0, 17, 2, 128)},
    };
    // Comes before the discs, so that the dial covers its lower end and the knob its upper one.
    rect(x - 4.285_r, y - 47.0_r, x + 4.285_r, y - 36.0_r, Ps_Rgba(236, 239, 234, 128), Ps_Rgba(105, 118, 116, 128));
    for (const Disc &disc : kDiscs)
        Ps_Disc(x + disc.x, y + disc.y, disc.radius, disc.centre, disc.rim);
}

void drawFighters(Real x, Real y)
{
    constexpr i32 kDots = 9, kAllies = 4;
    constexpr u32 kAlly = Ps_Rgba(104, 230, 255, 128), kEnemy = Ps_Rgba(255, 118, 94, 128);
    for (i32 dot = 0; dot < kDots; dot++) {
        const u32 colour = dot < kAllies ? kAlly : kEnemy;
        // Remainder and quotient by 3 lay the dots out in three rows of three round the centre.
        // Dot 0 is at the upper left, and dot 4 falls on the centre, where the arrow is drawn over
        // it.
        Ps_Disc(x + kPsNarrow * 17.0_r * Real(dot % 3 - 1), y + 18.0_r * Real(dot / 3 - 1), 1.7_r, colour, colour);
    }
    TrRadarArrow(x, y, 0.0_r, -1.0_r, 3.4_r, Ps_Rgba(239, 43, 29, 128));
}

void drawRadar(Real left, Real top)
{
    constexpr u32 kEdge = Ps_Rgba(211, 31, 24, 128);
    constexpr Real kArrow = 2.2_r, kAcross = 27.8525_r, kDown = 32.5_r;
    // The centre of the dial within the block. The knob reaches 47 + 6.5 = 53.5 above it and so
    // begins 7.5 below the block's top.
    const Real x = left + 41.0_r, y = top + 61.0_r;
    drawDial(x, y);
    drawGrid(x, y);
    // The four arrows at the edge point inwards. With y growing downwards, a direction of 0, 1 at
    // the top points down to the centre.
    TrRadarArrow(x, y - kDown, 0.0_r, 1.0_r, kArrow, kEdge);
    TrRadarArrow(x, y + kDown, 0.0_r, -1.0_r, kArrow, kEdge);
    TrRadarArrow(x - kAcross, y, 1.0_r, 0.0_r, kArrow, kEdge);
    TrRadarArrow(x + kAcross, y, -1.0_r, 0.0_r, kArrow, kEdge);
    drawFighters(x, y);
    drawText(x, top + 109.0_r, "L3 CHANGE TARGET", 0.39_r, 116.0_r, 0, 1);
}

void drawScore(Real x, Real y)
{
    drawText(x + 40.0_r, y, "ZUV URAV", 0.44_r, 80.0_r, 1, 1);
    drawText(x + 40.0_r, y + 13.0_r, "5 : 5", 0.54_r, 64.0_r, 0, 1);
}

} // namespace

void TagHudPreview_DrawBattle()
{
    const Real left = Ps_Left();
    // Leaves the same margin on both sides of the 512 wide page. A negative left edge widens the
    // picture: -40 would make it run to 552.
    Ps_Sprite(kPreview, {left, 0.0_r, 512.0_r - left, 448.0_r}, kPsWhole, kPsNeutral, 128);
}

void TagHudPreview_DrawBlock(i32 block, const TagHudRect &place)
{
    // In the order of the block numbers, as are the names in the editor. A block without an entry
    // would have a null pointer here, and drawing it would crash.
    constexpr void (*kDraw[kTagHudBlocks])(Real x, Real y) = {drawAllies, drawTargets, drawRadar, drawScore};
    // Only the corner of the place is used; the blocks are drawn at a fixed size whatever its
    // width and height. The index isn't checked, so it must be below kTagHudBlocks.
    kDraw[block](place.x, place.y);
}

void TrRadarArrow(Real x, Real y, Real dx, Real dy, Real size, u32 colour)
{
    constexpr Real kNothing = 0.001_r, kBack = -0.7_r;
    const Real length = Port_sqrtf(dx * dx + dy * dy);
    // The direction needn't have length 1. One close to zero points up instead, which avoids a
    // division by zero.
    const PsPoint along = length < kNothing ? PsPoint{0.0_r, -1.0_r} : PsPoint{dx / length, dy / length};
    const auto corner = [=](Real forward, Real across) {
        return PsPoint{x + kPsNarrow * size * (along.x * forward - along.y * across),
                       y + size * (along.y * forward + along.x * across)};
    };
    const PsPoint last = corner(kBack, kBack);
    // The last corner is given twice, which turns the quad into a triangle.
    const PsPoint corners[4] = {corner(1.0_r, 0.0_r), corner(kBack, -kBack), last, last};
    const u32 colours[4] = {colour, colour, colour, colour};
    Ps_Quad(corners, colours);
}
