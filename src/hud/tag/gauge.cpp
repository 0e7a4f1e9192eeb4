/*
 * Draws a fighter's gauge at a place on the tag page and adds texts that the gauge can't show
 * itself. The gauge takes converted coordinates, while the texts take those of the page.
 */
#include "battle/fighter.h"
#include "gs/placement/placement.h"
#include "hud/gauges/gauges.h"
#include "hud/tag/drawing.h"
#include "hud/tag/pieces.h"

#include <cstdio>

// The gauge has lamps for so much health. What is above stands beside it.
static void writeHealth(i32 actor, Real x, Real y, Real scale, Real side)
{
    const i32 most = BtlCharApi_GetHpMax(actor);
    if (most <= kHudMostHealth)
        return;
    const i32 health = BtlCharApi_GetHp(actor);
    char text[32];
    std::snprintf(text, sizeof text, "%d / %d", health, most);
    TagHud_Text(x + side * 63.0_r * scale, y + 68.0_r * scale, text, 0.42_r, 140.0_r * scale, kTagHudText);
    // Rounds up, so a bar that is only partly full still counts: one point over a full bar gives
    // 2, and 0 health gives 0.
    std::snprintf(text, sizeof text, "%d", (health + BtlGauge::kHealthBar - 1) / BtlGauge::kHealthBar);
    TagHud_Text(x + side * 210.0_r * scale, y + 22.0_r * scale, text, 0.42_r, 30.0_r, kTagHudText);
}

void TagHud_NativeGauge(i32 actor, Real x, Real y, Real scale, i32 isCompact, i32 isRightAligned)
{
    constexpr u32 kBeaten = Ps_Rgba(255, 110, 84, 128);

    // The difference of two converted places is the length of one page unit, free of the page's
    // offset.
    const Real unitX = Ps_X(1.0_r) - Ps_X(0.0_r), unitY = Ps_Y(1.0_r) - Ps_Y(0.0_r);
    HudGauge_TagDraw(static_cast<u32>(actor), Ps_X(x), Ps_Y(y), scale * unitX * kPsNarrow, scale * unitY, isCompact,
                     isRightAligned);

    // Mirrors the offsets for a gauge on the right; the alignment set below changes with it.
    const Real side = isRightAligned ? -1.0_r : 1.0_r;
    Port_GsMarker(kMarkerHudGauges);
    Ps_Align(isRightAligned ? 2 : 0);
    if (!isCompact)
        writeHealth(actor, x, y, scale, side);
    // Also written on a compact gauge, and its offsets don't follow the scale.
    if (BtlCharApi_GetHp(actor) <= 0)
        TagHud_Text(x + side * 5.0_r, y + 10.0_r, "KO", 0.58_r, 0.0_r, kBeaten);
    Ps_Align(0);
    Port_GsMarker(kMarkerHudGauges + 1);
    Port_GsMarker(kMarkerPartNone);
}
