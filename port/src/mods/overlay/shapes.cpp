/*
 * Turns two kinds of HUD item, a band between two edges and a round glow, into meshes on the
 * canvas's draw list. Each draw function gives drawMesh a grid size and a callback, which computes
 * the vertex for a column and row. Points pass through canvas.place and lengths are multiplied by
 * canvas.scale. Soft edges come from outer vertices with an alpha of 0.
 */
#include "mods/overlay/canvas.h"
#include "ui/overlay/mesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// A pixel long, from one place away from the other.
static ImVec2 awayFrom(ImVec2 other, ImVec2 place)
{
    // Two points in the same place have no direction. The zero vector then leaves the vertex where
    // it is and avoids a division by zero.
    const ImVec2 way = {place.x - other.x, place.y - other.y};
    const float length = std::hypot(way.x, way.y);
    return length > 0 ? ImVec2{way.x / length, way.y / length} : ImVec2{};
}

// Between two edges. A rim of one pixel that fades out smooths them and the ends.
void HudBand_Draw(const HudCanvas &canvas, const HudItem &item)
{
    enum Row : i32 { kTopRim, kTop, kBottom, kBottomRim, kRows };

    const HudDrawList &hud = *canvas.hud;
    const auto count = static_cast<i32>(item.count);
    const u32 first = static_cast<u32>(item.ref);
    // An item holds count top points and then count bottom points, and its colours are laid out
    // the same way. Both runs must lie within the used part of the lists. A band needs two points
    // because the ends take their direction from a neighbour.
    if (count < 2 || count > 4096 || item.start + 2 * item.count > static_cast<u32>(hud.pointsUsed) ||
        first + 2 * item.count > static_cast<u32>(hud.coloursUsed))
        return;
    const HudPoint *tops = hud.points + item.start, *bottoms = tops + count;
    const u32 *colours = hud.colours + first;
    const ImVec2 start = awayFrom(canvas.place(tops[1]), canvas.place(tops[0]));
    const ImVec2 end = awayFrom(canvas.place(tops[count - 2]), canvas.place(tops[count - 1]));
    const ImVec2 white = ImGui::GetFontTexUvWhitePixel();
    drawMesh(canvas.list, count + 2, kRows, [&](i32 column, i32 row) {
        // The two extra columns repeat the end points. With count 3, columns 0 to 4 use points 0,
        // 0, 1, 2, 2, and the first and last are then moved outwards.
        const i32 i = std::clamp(column - 1, 0, count - 1);
        const ImVec2 top = canvas.place(tops[i]), bottom = canvas.place(bottoms[i]);
        const bool isTop = row <= kTop;
        ImVec2 at = isTop ? top : bottom;
        const auto move = [&](ImVec2 way) { at = {at.x + way.x, at.y + way.y}; };
        const bool isRim = row == kTopRim || row == kBottomRim;
        if (isRim)
            move(isTop ? awayFrom(bottom, top) : awayFrom(top, bottom));
        if (column == 0)
            move(start);
        if (column == count + 1)
            move(end);
        const ImU32 colour = toImGui(colours[isTop ? i : count + i]);
        return MeshVertex{at, white, withAlpha(colour, isRim || column == 0 || column == count + 1 ? 0 : 1)};
    });
}

void HudGlow_Draw(const HudCanvas &canvas, const HudItem &item)
{
    constexpr i32 kSegments = 48;
    constexpr float kRings[] = {0, 0.45f, 1};

    const ImVec2 centre = canvas.place(item.x, item.y), white = ImGui::GetFontTexUvWhitePixel();
    const ImU32 colours[] = {toImGui(item.colour), toImGui(item.colour2), withAlpha(toImGui(item.colour2), 0)};
    // The last column lies at the full turn, on top of the first, and closes the circle. Column 12
    // of 48 is a quarter turn.
    drawMesh(canvas.list, kSegments + 1, 3, [&](i32 column, i32 ring) {
        const float angle = static_cast<float>(column) * 2 * std::numbers::pi_v<float> / kSegments;
        const float radius = kRings[ring] * item.a * canvas.scale;
        return MeshVertex{
            {centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)}, white, colours[ring]};
    });
}
