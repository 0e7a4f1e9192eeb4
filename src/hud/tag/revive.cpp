/*
 * Shows how far beaten fighters are on their way back. An ally of the viewer gets a ring of light
 * around his body, built in the battle's space and projected piece by piece, and a plate with
 * seconds and a bar at his head; a fighter's own revival is one text with a bar. TagRevive_Hud
 * supplies the progress and decides whether anything is shown.
 */
#include "battle/fighter.h"
#include "battle/tag.h"
#include "battle/tag/revive.h"
#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "hud/tag/drawing.h"
#include "hud/tag/pieces.h"
#include "menus/screen_texts.h"
#include "sys/math/angles.h"

#include <algorithm>
#include <cstdio>

namespace {

bool findOnPage(const Vec4 &point, PsPoint *place)
{
    // Corners may lie this far outside the page, so a ring that is partly out of view keeps its
    // visible pieces.
    constexpr Real kAround = 1024.0_r;

    Vec4 shown;
    if (!TagBattle_HudProject(&point, &shown))
        return false;
    *place = TagHud_Place(shown.x, shown.y);
    return TagHud_IsBetween(place->x, Ps_Left() - kAround, 512.0_r + kAround - Ps_Left()) &&
           TagHud_IsBetween(place->y, -kAround, 448.0_r + kAround);
}

void drawCircle(i32 downed)
{
    constexpr i32 kSegments = 24;

    Vec4 base;
    BtlCharApi_GetBasePos(downed, &base);
    // A fighter 40 high gets a wall of 22; one of 60 would get 33 and is held at 30.
    const Real height = std::clamp(BtlCharApi_GetHeight(downed) * 0.55_r, 6.0_r, 30.0_r);
    const i32 opacity = TagRevive_Opacity() * 128;
    // Opacity counts in hundredths: 100 has become 12800 here, so the edge gets 128 and the wall
    // 64.
    const u32 wall = Ps_Rgba(81, 245, 137, opacity / 200), edge = Ps_Rgba(105, 252, 159, opacity / 100);
    const auto rim = [&](i32 i, Real above) {
        const Real angle = Real(i) * kTwoPi / Real(kSegments), radius = TagRevive_Radius();
        return Vec4{base.x + radius * Port_cosf(angle), base.y - above, base.z + radius * Port_sinf(angle), 1.0_r};
    };
    for (i32 i = 0; i < kSegments; i++) {
        PsPoint corners[4];
        if (!findOnPage(rim(i, height), &corners[0]) || !findOnPage(rim(i + 1, height), &corners[1]) ||
            !findOnPage(rim(i, 0.0_r), &corners[2]) || !findOnPage(rim(i + 1, 0.0_r), &corners[3]))
            continue;
        const u32 colours[4] = {wall, wall, wall, wall};
        Ps_Quad(corners, colours);
        TagHud_Stroke(corners[0], corners[1], 0.75_r, edge);
    }
}

i32 secondsLeft(i32 progress, i32 ticks, i32 helpers)
{
    // Progress made in a second: 120 for one helper or none, 150 for two, 180 for three. The
    // division rounds up, so with two helpers 600 left reads 4 and 601 reads 5.
    const i32 rate = helpers ? 30 * helpers + 90 : 120;
    return (ticks - progress - 1 + rate) / rate;
}

void drawPlate(i32 downed, i32 seconds, Real part)
{
    constexpr u32 kPlate = Ps_Rgba(7, 19, 29, 100);

    Vec4 head, shown;
    if (!TagBattle_HudHead(downed, &head) || !TagBattle_HudProject(&head, &shown))
        return;
    const Real x = TagHud_Place(shown.x, shown.y).x, y = shown.y - 18.0_r;
    if (!TagHud_IsBetween(x, Ps_Left() + 48.0_r, 464.0_r - Ps_Left()) || !TagHud_IsBetween(y, 58.0_r, 430.0_r))
        return;
    Ps_Rect({x - 36.0_r, y - 8.0_r, x + 36.0_r, y + 8.0_r}, kPlate, kPlate);
    char text[64];
    std::snprintf(text, sizeof text, "%s  %ds", PortOnline_Text("Revive"), seconds);
    // The alignment stays in force for later texts, so it is put back afterwards.
    Ps_Align(1);
    TagHud_Text(x, y - 7.0_r, text, 0.4_r, 68.0_r, kTagHudText);
    Ps_Align(0);
    TagHud_Fill(x - 33.0_r, y + 4.0_r, 66.0_r, 2.5_r, part, kTagHudHealth);
}

} // namespace

void TagHud_ReviveLine(i32 actor, Real x, Real y)
{
    i32 progress, ticks, helpers;
    if (!TagRevive_Hud(actor, &progress, &ticks, &helpers))
        return;
    TagHud_Text(x, y, "Revive", 0.42_r, 64.0_r, kTagHudText);
    TagHud_Fill(x, y + 14.0_r, 64.0_r, 3.0_r, Real(progress) / Real(ticks), kTagHudHealth);
}

void TagHud_ReviveCircles(i32 viewer)
{
    for (i32 ally = 0; ally < TagBattle_Count(); ally++) {
        i32 progress, ticks, helpers;
        // TagRevive_Hud comes last: the three values are filled by it and read only when it
        // agrees.
        if (ally == viewer || !TagBattle_Allied(viewer, ally) || !TagRevive_Hud(ally, &progress, &ticks, &helpers))
            continue;
        drawCircle(ally);
        drawPlate(ally, secondsLeft(progress, ticks, helpers), Real(progress) / Real(ticks));
    }
}
