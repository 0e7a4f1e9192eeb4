/*
 * Draws a round map of the living fighters, centred on the viewer and turned with the camera.
 * TagHud_Radar first asks for the camera's ground axes and draws nothing at all without them; then
 * comes the disc, and over it the blips in the order of the fighters' numbers.
 */
#include "battle/fighter.h"
#include "battle/tag.h"
#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "hud/tag/drawing.h"
#include "hud/tag/pieces.h"
#include "hud/tag/places.h"

namespace {

constexpr Real kRadius = 29.0_r;

// In the corner, unless the player has given it another place: it is then where the options' radar was.
PsPoint centre()
{
    if (!TagHud_IsMoved(kTagHudRadar))
        return {TagHud_Right() - 39.0_r, 43.0_r};
    const TagHudRect place = TagHud_GetPlace(kTagHudRadar);
    return {place.x + 41.0_r, place.y + 61.0_r};
}

void drawDisc()
{
    constexpr u32 kGround = Ps_Rgba(4, 37, 17, 101), kRim = Ps_Rgba(221, 244, 218, 128);
    constexpr u32 kGrid = Ps_Rgba(109, 205, 122, 40);

    const PsPoint c = centre();
    Ps_Disc(c.x, c.y, kRadius, kGround, kGround);
    for (i32 line = -2; line <= 2; line++) {
        // Lines lie a third of the radius apart and are cut to the chord: two steps out, at 19.3,
        // half a line is about 21.6 long. A third step would have no length.
        const Real at = Real(line) * kRadius / 3.0_r;
        const Real half = Port_sqrtf(kRadius * kRadius - at * at);
        TagHud_Stroke({c.x - half * kPsNarrow, c.y + at}, {c.x + half * kPsNarrow, c.y + at}, 0.4_r, kGrid);
        TagHud_Stroke({c.x + at * kPsNarrow, c.y - half}, {c.x + at * kPsNarrow, c.y + half}, 0.4_r, kGrid);
    }
    TagHud_Ring(c, kRadius, 32, 0.8_r, kRim);
}

u32 colourOf(i32 actor, i32 viewer)
{
    const bool isAlly = TagBattle_Allied(viewer, actor);
    // The viewer is tested first, so his own colour wins even over that of the focused fighter.
    if (actor == viewer)
        return Ps_Rgba(245, 249, 224, 128);
    if (actor == TagHud_GetFocused(viewer))
        return isAlly ? Ps_Rgba(170, 244, 255, 128) : Ps_Rgba(255, 223, 80, 128);
    return isAlly ? Ps_Rgba(69, 211, 246, 128) : Ps_Rgba(249, 104, 78, 128);
}

void drawBlip(i32 actor, i32 viewer, const Vec4 &axes)
{
    constexpr Real kScale = 0.045_r, kFarthest = 26.0_r;

    Vec4 from, to;
    BtlCharApi_GetBasePos(viewer, &from);
    BtlCharApi_GetBasePos(actor, &to);
    const Real dx = to.x - from.x, dz = to.z - from.z;
    // The axes hold right in x and y, forward in z and w. Forward is negated, as y grows downwards
    // on the page.
    Real across = (dx * axes.x + dz * axes.y) * kScale, along = (dx * axes.z + dz * axes.w) * -kScale;
    const Real length = Port_sqrtf(across * across + along * along);
    // Farther fighters stay on a ring of 26 in their true direction: 1000 units away makes 45,
    // which shrinks to 26.
    if (length > kFarthest) {
        across *= kFarthest / length;
        along *= kFarthest / length;
    }
    const PsPoint c = centre();
    TagHud_Arrow(c.x + across * kPsNarrow, c.y + along, 0.0_r, -1.0_r, actor == viewer ? 2.7_r : 2.1_r,
                 colourOf(actor, viewer));
}

} // namespace

void TagHud_Radar(i32 viewer)
{
    Vec4 axes; // the picture's right and forward, on the ground
    if (!TagBattle_HudCamera(&axes))
        return;
    drawDisc();
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (BtlCharApi_GetHp(actor) > 0)
            drawBlip(actor, viewer, axes);
}
