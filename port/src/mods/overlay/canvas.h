// Where the mods' drawing goes, and its pieces that need more than a call of the overlay's library.
#pragma once

#include "mods/draw_list.h"

#include <imgui.h>

struct HudCanvas {
    const HudDrawList *hud;
    ImDrawList *list;
    float scale; // pixels of a unit
    ImVec2 origin;

    ImVec2 place(float x, float y) const { return {origin.x + x * scale, origin.y + y * scale}; }
    ImVec2 place(HudPoint point) const { return place(point.x, point.y); }
    float length(float wish) const { return wish > 0 ? wish * scale : 1; } // of a line's thickness
};

inline ImU32 toImGui(u32 colour)
{
    return __builtin_bswap32(colour);
}

inline ImU32 withAlpha(ImU32 colour, float factor)
{
    const float alpha = static_cast<float>(colour >> IM_COL32_A_SHIFT) * factor;
    return (colour & ~IM_COL32_A_MASK) | static_cast<ImU32>(alpha + 0.5f) << IM_COL32_A_SHIFT;
}

void HudText_Draw(const HudCanvas &canvas, const HudItem &item);
void HudBand_Draw(const HudCanvas &canvas, const HudItem &item);
void HudGlow_Draw(const HudCanvas &canvas, const HudItem &item);

void HudPictures_Begin(); // before a picture's first item
void HudPicture_Draw(const HudCanvas &canvas, const HudItem &item);

void HudPortraits_Begin();
void HudPortrait_Draw(const HudCanvas &canvas, const HudItem &item);
