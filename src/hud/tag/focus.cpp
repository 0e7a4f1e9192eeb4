/*
 * Marks the fighter that a viewer's camera is on. TagHud_Focus picks the fighter and the colour,
 * and draw projects a point on his body. If that point is in the picture he gets two rings and a
 * plate with health and name, otherwise an arrow near the edge that points his way. Places are
 * worked out anew on each call.
 */
#include "battle/fighter.h"
#include "battle/tag.h"
#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "hud/tag/drawing.h"
#include "hud/tag/pieces.h"
#include "menus/screen_texts.h"
#include "ui/panels.h"

#include <algorithm>

namespace {

constexpr i32 kTheEnemy = -1; // a free camera has none

void drawArrow(const Vec4 &point, const Vec4 &shown, bool isInFront, u32 colour)
{
    constexpr Real kNothing = 0.001_r;

    const PsPoint place = TagHud_Place(shown.x, shown.y);
    Real offset[2] = {place.x - 256.0_r, place.y - 224.0_r};
    // The projected offset is no use as it stands when the point isn't in front, so
    // TagBattle_HudRear gets it to correct, along with the point in the world.
    if (!isInFront)
        TagBattle_HudRear(&point, offset);
    // Dividing by the larger share brings the arrow onto a frame about the middle, also from
    // inside it. With the right edge at 480 the frame's half width is 210: an offset of (420, 77)
    // gives 2, and the arrow stands at (466, 262.5). An offset of nearly nothing has no direction
    // and gets no arrow.
    const Real part = std::max(Port_fabsf(offset[0]) / (TagHud_Right() - 270.0_r), Port_fabsf(offset[1]) / 154.0_r);
    if (part >= kNothing)
        TagHud_Arrow(256.0_r + offset[0] / part, 224.0_r + offset[1] / part, offset[0], offset[1], 6.0_r, colour);
}

void drawPlate(i32 actor, const Vec4 &head)
{
    constexpr u32 kPlate = Ps_Rgba(16, 23, 33, 117), kHealth = Ps_Rgba(116, 235, 83, 128);

    Vec4 shown;
    if (!TagBattle_HudProject(&head, &shown))
        return;
    const PsPoint place = TagHud_Place(shown.x, shown.y);
    // 65 from each margin leaves room for half the longest name, 58, and 23 from the top for the
    // name 15 above the bar.
    const Real x = std::clamp(place.x, Ps_Left() + 65.0_r, TagHud_Right() - 65.0_r), y = std::max(place.y, 23.0_r);
    Ps_Rect({x - 30.0_r, y - 1.0_r, x + 30.0_r, y + 4.0_r}, kPlate, kPlate);
    TagHud_Fill(x - 29.0_r, y, 58.0_r, 3.0_r, Real(BtlCharApi_GetHp(actor)) / Real(BtlCharApi_GetHpMax(actor)),
                kHealth);

    char name[64];
    // Without a name the bar stands alone. The return comes before the two settings below, so
    // neither is left switched.
    if (!Port_TagActorName(actor, name, sizeof name))
        return;
    PortOnline_Raw(1);
    Ps_Align(1);
    TagHud_Text(x, y - 15.0_r, name, 0.48_r, 116.0_r, kTagHudText);
    Ps_Align(0);
    PortOnline_Raw(0);
}

// Draws nothing for a fighter whose head can't be had.
void draw(i32 actor, u32 colour)
{
    constexpr Real kDown = Real::fromBits(0x3F0F5C28); // from his head to the ground

    Vec4 head, base, shown, ground;
    if (!TagBattle_HudHead(actor, &head))
        return;
    BtlCharApi_GetBasePos(actor, &base);
    // Goes about 0.56 of the way, so a head at 10 over a base at 0 gives 4.4.
    const auto between = [=](Real from, Real to) { return from + (to - from) * kDown; };
    const Vec4 point = {between(head.x, base.x), between(head.y, base.y), between(head.z, base.z), 1.0_r};
    const bool isInFront = TagBattle_HudProject(&point, &shown);
    const PsPoint place = TagHud_Place(shown.x, shown.y);
    if (!isInFront || !TagHud_IsBetween(place.x, Ps_Left(), TagHud_Right()) ||
        !TagHud_IsBetween(place.y, 0.0_r, 448.0_r)) {
        drawArrow(point, shown, isInFront, colour);
        return;
    }

    // The ring grows with the fighter's size in the picture, measured from the point to his base:
    // 2 units give 8, raised to 10, and 40 give 46, cut to 32. If the base can't be projected, 16
    // has to do.
    const Real radius = TagBattle_HudProject(&base, &ground)
                            ? std::clamp(Port_fabsf(ground.y - shown.y) + 6.0_r, 10.0_r, 32.0_r)
                            : 16.0_r;
    TagHud_Ring(place, radius, 32, 1.45_r, colour);
    TagHud_Ring(place, radius + 3.0_r, 32, 0.55_r, colour);
    drawPlate(actor, head);
}

} // namespace

// Any negative focus gives the target, even where TagHud_Focus marks nobody, as for a beaten
// target.
i32 TagHud_GetFocused(i32 viewer)
{
    const i32 ally = TagBattle_Focus(viewer);
    return ally >= 0 ? ally : TagBattle_Target(viewer);
}

// An enemy loses his mark once his health is 0; a fighter in focus by number keeps his.
void TagHud_Focus(i32 viewer)
{
    const i32 focus = TagBattle_Focus(viewer), target = TagBattle_Target(viewer);
    if (focus >= 0)
        draw(focus, Ps_Rgba(113, 228, 255, 128));
    else if (focus == kTheEnemy && BtlCharApi_GetHp(target) > 0)
        draw(target, Ps_Rgba(255, 214, 100, 128));
}
