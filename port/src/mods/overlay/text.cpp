/*
 * Draws a HUD text item in layers: a shadow, an outline and then the letters, in one colour or
 * shaded from top to bottom. HudText_Draw copies the text, findPlace settles font, size and
 * position, and lean finally slants all the vertices that were added. The ends of each text stay
 * in sTextL and sTextR, so items that continue a text depend on the order of drawing.
 */
#include "mods/overlay/canvas.h"
#include "ui/overlay/pictures.h"
#include "ui/overlay/state.h"

#include <cmath>
#include <cstring>
#include <imgui_internal.h>
#include <numbers>

static constexpr float kBaseline = 0.78f; // from the top, of the height

// The ends of the last text, for one that goes on there.
static float sTextL, sTextR;

// The extent belongs to the size, so a change of one needs the other measured again. The text
// points into HudText_Draw's buffer and is valid only during that call.
struct TextPlace {
    ImFont *font;
    const char *text;
    float size;
    ImVec2 extent, at;
};

static float findLeft(const HudCanvas &canvas, const HudItem &item, float width)
{
    // For a text that goes on from the last one, item.x is the gap and not a position. Going on
    // after it wins if both flags are set.
    if (item.flags & HudItem::kAfter)
        return sTextR + item.x * canvas.scale;
    if (item.flags & HudItem::kBefore)
        return sTextL - item.x * canvas.scale - width;
    // The share of the width that lies left of the point: a width of 80 moves the text by 0, 40 or
    // 80. The align value must be 0 to 2.
    const float shares[] = {0, 0.5f, 1};
    return canvas.place(item.x, item.y).x - width * shares[item.align];
}

static TextPlace findPlace(const HudCanvas &canvas, const HudItem &item, const char *text)
{
    const bool isPlain = item.font == HudItem::kUiFont || !Ui_FontBold();
    TextPlace place{isPlain ? ImGui::GetFont() : Ui_FontBold(), text, item.a * canvas.scale, {}, {}};
    place.extent = Ui_TextSize(place.font, place.size, text);
    const float room = item.p[2] * canvas.scale;
    // A text that is too wide shrinks to fit: size 20 with a width of 125 and room for 100 becomes
    // 16. A room of 0 means no limit.
    if (room > 0 && place.extent.x > room) {
        place.size *= room / place.extent.x;
        place.extent = Ui_TextSize(place.font, place.size, text);
    }
    place.at = {findLeft(canvas, item, place.extent.x), canvas.place(item.x, item.y).y};
    if (item.flags & HudItem::kBaseline)
        place.at.y -= kBaseline * place.extent.y;
    return place;
}

static void draw(const HudCanvas &canvas, const TextPlace &place, float x, float y, ImU32 colour)
{
    if (colour & IM_COL32_A_MASK)
        Ui_Text(canvas.list, place.font, place.size, {place.at.x + x, place.at.y + y}, colour, place.text);
}

static void drawOutline(const HudCanvas &canvas, const TextPlace &place, const HudItem &item)
{
    // The copies stand in a circle, 22.5 degrees apart. They overlap, so a translucent outline
    // grows denser there.
    constexpr i32 kCopies = 16;

    const float distance = item.b > 0 ? item.b * canvas.scale : canvas.scale;
    for (i32 i = 0; i < kCopies; i++) {
        const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / kCopies;
        draw(canvas, place, distance * std::cos(angle), distance * std::sin(angle), toImGui(item.colour2));
    }
}

// White letters, which then take their colours from top to bottom.
static void drawShaded(const HudCanvas &canvas, const TextPlace &place, const HudItem &item)
{
    const i32 first = canvas.list->VtxBuffer.Size;
    // Sets red, green and blue to full but keeps the alpha, which the shading keeps as well. The
    // alpha of colour4 thus has no effect.
    draw(canvas, place, 0, 0, toImGui(item.colour) | ~IM_COL32_A_MASK);
    ImGui::ShadeVertsLinearColorGradientKeepAlpha(
        canvas.list, first, canvas.list->VtxBuffer.Size, {place.at.x, place.at.y + 0.25f * place.extent.y},
        {place.at.x, place.at.y + 0.8f * place.extent.y}, toImGui(item.colour), toImGui(item.colour4));
}

static void lean(const HudCanvas &canvas, const TextPlace &place, i32 first, float slant)
{
    const float baseline = place.at.y + kBaseline * place.extent.y;
    for (i32 i = first; i < canvas.list->VtxBuffer.Size; i++) {
        ImVec2 *vertex = &canvas.list->VtxBuffer[i].pos;
        // Points on the baseline stay. With a slant of 0.2, a point 20 above it moves 4 to the
        // right, and one 5 below it moves 1 to the left.
        vertex->x -= (vertex->y - baseline) * slant;
    }
}

void HudText_Draw(const HudCanvas &canvas, const HudItem &item)
{
    char text[1025];
    // One byte is left for the final zero. A text that is turned down leaves the ends of the one
    // before in place.
    if (item.count >= sizeof(text) || item.start + item.count > static_cast<u32>(canvas.hud->textUsed))
        return;
    std::memcpy(text, canvas.hud->text + item.start, item.count);
    text[item.count] = 0;

    const TextPlace place = findPlace(canvas, item, text);
    sTextL = place.at.x;
    sTextR = place.at.x + place.extent.x;
    const i32 first = canvas.list->VtxBuffer.Size;
    draw(canvas, place, item.p[0] * canvas.scale, item.p[1] * canvas.scale, toImGui(item.colour3));
    if (item.colour2 & 0xFF)
        drawOutline(canvas, place, item);
    if (item.flags & HudItem::kBottomColour)
        drawShaded(canvas, place, item);
    else
        draw(canvas, place, 0, 0, toImGui(item.colour));
    lean(canvas, place, first, item.p[3]);
}
