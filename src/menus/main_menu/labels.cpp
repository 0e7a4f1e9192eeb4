// The plate labels of the modes that only the port has: pictures of its own, in the place of the game's.
#include "gs/placement/placement.h"
#include "menus/main_menu/parts.h"
#include "sys/flash/timeline.h"
#include "sys/gfx/port_kit.h"

#include <algorithm>

namespace {

enum LabelPicture : i32 {
    kOnlineOff = 54,
    kOnlineOn = 55,
    kTagOff = 56,
    kTagOn = 57,
    kTagEmblem = 59,
};

constexpr Real kWidth = 512.0_r, kHeight = 32.0_r;

MainMenuLabel labelOf(void *argument)
{
    return static_cast<MainMenuLabel>(reinterpret_cast<std::uintptr_t>(argument));
}

// A place in the clip's own units, which grow with it. In a wide picture, plates stand at an edge.
PsBox placeIn(const FlashDrawState *clip, const PsBox &box)
{
    const FlashMatrix &m = clip->matrix;
    const Real x = Port_MenuPartNow() == kPartRightEdge ? m.tx - Ps_Left() : m.tx + Ps_Left(), y = m.ty;
    return {x + box.x0 * m.a, y + box.y0 * m.d, x + box.x1 * m.a, y + box.y1 * m.d};
}

} // namespace

void PortMainMenu_DrawLabel(i32 picture, const FlashDrawState *clip, const PsBox &box)
{
    Ps_PageSet();
    Ps_SetShift(0.0_r);
    const i32 alpha = std::clamp(i32(clip->colour.multiply[3] * 128.0_r) + clip->colour.add[3], 0, 128);
    Ps_Sprite(picture, placeIn(clip, box), kPsWhole, PortMainMenu_LabelTint(clip), alpha);
}

void PortMainMenu_OnlineLabel(void *label, FlashDrawState *clip)
{
    // The longest name fills its plate, so it can only grow upwards.
    const Real width = kWidth * 0.9_r / Port_MenuReadableScale();
    PortMainMenu_DrawLabel(labelOf(label) == kLabelOn ? kOnlineOn : kOnlineOff, clip, {0.0_r, 0.0_r, width, kHeight});
}

void PortMainMenu_TagSprite(void *label, FlashDrawState *clip)
{
    // An emblem beside the text takes the icon's place.
    if (labelOf(label) == kLabelIcons)
        return;
    PortMainMenu_DrawLabel(kTagEmblem, clip, {-35.0_r, -3.0_r, -3.8_r, 31.0_r});
    PortMainMenu_DrawLabel(labelOf(label) == kLabelOn ? kTagOn : kTagOff, clip, {0.0_r, 0.0_r, kWidth, kHeight});
}

u32 PortMainMenu_LabelTint(const FlashDrawState *clip)
{
    constexpr Real kFull = 128.0_r;
    i32 rgb[3];
    for (i32 i = 0; i < 3; i++)
        rgb[i] = std::clamp(i32(clip->colour.multiply[i] * kFull) + clip->colour.add[i], 0, 255);
    return Ps_Rgba(rgb[0], rgb[1], rgb[2], 0);
}
