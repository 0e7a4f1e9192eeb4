/*
 * Keeps the blocks of the tag display movable. The settings hold a block's rounded distance from
 * its first place; TagHud_GetPlace adds it back and pushes the result inside the page, and
 * TagHud_SavePlace takes the difference again. Block numbers index the tables directly, so they
 * must stay from 0 to kTagHudBlocks - 1.
 */
#include "hud/tag/places.h"

#include "core/settings.h"
#include "sys/gfx/port_kit.h"

namespace {

struct Keys {
    const char *x, *y;
};
constexpr Keys sTagHudKeys[kTagHudBlocks] = {
    {"tag_hud_allies_x", "tag_hud_allies_y"},
    {"tag_hud_targets_x", "tag_hud_targets_y"},
    {"tag_hud_radar_x", "tag_hud_radar_y"},
    {"tag_hud_score_x", "tag_hud_score_y"},
};

// The conversion drops the fraction, so half a unit is added away from zero first: 2.5 gives 3 and
// -2.5 gives -3.
i32 round(Real value)
{
    return i32(value < 0.0_r ? value - 0.5_r : value + 0.5_r);
}

} // namespace

TagHudRect TagHud_GetFirstPlace(i32 block)
{
    const Real left = Ps_Left(), right = 512.0_r - left;
    const TagHudRect places[kTagHudBlocks] = {
        {left + 12.0_r, 257.0_r, 105.0_r, 142.0_r},
        {right - 152.0_r, 210.0_r, 140.0_r, 58.0_r},
        {right - 94.0_r, 286.0_r, 82.0_r, 132.0_r},
        {216.0_r, 75.0_r, 80.0_r, 32.0_r},
    };
    return places[block];
}

TagHudRect TagHud_GetPlace(i32 block)
{
    TagHudRect rect = TagHud_GetFirstPlace(block);
    rect.x += Real(Port_Setting(sTagHudKeys[block].x, 0));
    rect.y += Real(Port_Setting(sTagHudKeys[block].y, 0));
    TagHud_KeepInside(&rect);
    return rect;
}

bool TagHud_IsMoved(i32 block)
{
    return Port_Setting(sTagHudKeys[block].x, 0) || Port_Setting(sTagHudKeys[block].y, 0);
}

// The right and bottom edges are tested last and win over the left and top ones. A block 58 high
// put at 400 would end at 458, so it goes up to 364.
void TagHud_KeepInside(TagHudRect *rect)
{
    constexpr Real kTop = 70.0_r, kBottom = 422.0_r;
    const Real left = Ps_Left() + 6.0_r, right = 506.0_r - Ps_Left();
    if (rect->x < left)
        rect->x = left;
    if (rect->x + rect->width > right)
        rect->x = right - rect->width;
    if (rect->y < kTop)
        rect->y = kTop;
    if (rect->y + rect->height > kBottom)
        rect->y = kBottom - rect->height;
}

void TagHud_SavePlace(i32 block, const TagHudRect &rect)
{
    const TagHudRect first = TagHud_GetFirstPlace(block);
    Port_SettingSave(sTagHudKeys[block].x, round(rect.x - first.x));
    Port_SettingSave(sTagHudKeys[block].y, round(rect.y - first.y));
}
