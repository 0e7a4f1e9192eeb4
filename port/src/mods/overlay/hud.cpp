// Draws what the mods have published over the game's picture.
#include "gs/draw/effects.h"
#include "mods/overlay/canvas.h"
#include "ui/overlay/pictures.h"

#include <algorithm>
#include <cmath>

constexpr i32 kMostClips = 32;

// So many whole pictures may lie over the game's: more would slow it down. The item that goes beyond and all later ones
// are left out.
constexpr float kMostPictures = 8;

// The state that the items change as they are taken in order: anchors move the canvas's origin,
// clips stack up on the draw list. ModsUi_Draw builds it anew each time, so nothing a mod leaves
// open reaches the next picture.
struct HudFrame {
    HudCanvas canvas;
    ImVec2 base; // the origin without an anchor
    ImVec2 topLeft, bottomRight;
    bool isDrawing = true; // not for an anchor that doesn't show
    i32 clips = 0;
};

static void anchor(HudFrame *frame, const HudItem &item)
{
    float x = 0, y = 0;
    frame->isDrawing = Port_TagRenderAllyAnchor(item.ref, item.index, &x, &y);
    HudCanvas *canvas = &frame->canvas;
    // Back to the base first, or a second anchor would add to the one before.
    canvas->origin = frame->base;
    // Moves the origin so that the item's own x and y land on the anchor, which comes as a
    // fraction of the picture. With a width of 640, an x of 0.5 and an item.x of 20 it moves by
    // 300 units, and what is drawn at 20 shows at 320.
    canvas->origin = canvas->place(canvas->hud->width * x - item.x, kHudHeight * y - item.y);
}

static void unanchor(HudFrame *frame)
{
    frame->canvas.origin = frame->base;
    frame->isDrawing = true;
}

static void clip(HudFrame *frame, const HudItem &item)
{
    // A clip that isn't pushed isn't counted either, so that `clips` tells how many may be popped.
    if (frame->clips == kMostClips)
        return;
    const ImVec2 from = frame->canvas.place(item.x, item.y), to = frame->canvas.place(item.x + item.a, item.y + item.b);
    const ImVec2 low = {std::max(from.x, frame->topLeft.x), std::max(from.y, frame->topLeft.y)};
    const ImVec2 high = {std::min(to.x, frame->bottomRight.x), std::min(to.y, frame->bottomRight.y)};
    // `true` intersects it with the clip around it: an inner clip can only narrow an outer one.
    frame->canvas.list->PushClipRect(low, high, true);
    frame->clips++;
}

static void unclip(HudFrame *frame)
{
    // One pop too many would take away the clip to the game's picture, which ModsUi_Draw has
    // pushed.
    if (!frame->clips)
        return;
    frame->canvas.list->PopClipRect();
    frame->clips--;
}

static void drawPoints(const HudCanvas &canvas, const HudItem &item)
{
    // A line's vertices, four of each point, must be fewer than 65536.
    constexpr u32 kMostPoints = HudDrawList::kPoints - 1;

    static ImVec2 points[kMostPoints];
    const u32 count = std::min(item.count, kMostPoints);
    // Nothing is drawn unless the whole range that the item names lies within the published
    // points, even if `count` was cut.
    if (count < 2 || item.start + item.count > static_cast<u32>(canvas.hud->pointsUsed))
        return;
    std::transform(canvas.hud->points + item.start, canvas.hud->points + item.start + count, points,
                   [&](HudPoint point) { return canvas.place(point); });
    const ImU32 colour = toImGui(item.colour);
    // A path has no place of its own: its item.x is the line's thickness.
    if (item.kind == HudItem::kPoly)
        canvas.list->AddConvexPolyFilled(points, static_cast<i32>(count), colour);
    else
        canvas.list->AddPolyline(points, static_cast<i32>(count), colour,
                                 item.flags & HudItem::kClosed ? ImDrawFlags_Closed : ImDrawFlags_None,
                                 canvas.length(item.x));
}

static void drawItem(const HudCanvas &canvas, const HudItem &item)
{
    ImDrawList *list = canvas.list;
    // Here `a` and `b` are a size. A line takes them as its end point instead, a circle as radius
    // and thickness.
    const ImVec2 from = canvas.place(item.x, item.y), to = canvas.place(item.x + item.a, item.y + item.b);
    const ImU32 colour = toImGui(item.colour);
    switch (item.kind) {
    case HudItem::kRect:
        return list->AddRect(from, to, colour, item.p[1] * canvas.scale, 0, canvas.length(item.p[0]));
    case HudItem::kFill:
        return list->AddRectFilled(from, to, colour, std::max(item.p[0], 0.0f) * canvas.scale);
    case HudItem::kLine:
        return list->AddLine(from, canvas.place(item.a, item.b), colour, canvas.length(item.p[0]));
    case HudItem::kCircle:
        return list->AddCircle(from, item.a * canvas.scale, colour, 0, canvas.length(item.b));
    case HudItem::kDisc:
        return list->AddCircleFilled(from, item.a * canvas.scale, colour);
    // The four colours go clockwise from the top left corner.
    case HudItem::kGradient:
        return list->AddRectFilledMultiColor(from, to, colour, toImGui(item.colour2), toImGui(item.colour3),
                                             toImGui(item.colour4));
    case HudItem::kPoly:
    case HudItem::kPath:
        return drawPoints(canvas, item);
    case HudItem::kText:
        return HudText_Draw(canvas, item);
    case HudItem::kImage:
        return HudPicture_Draw(canvas, item);
    case HudItem::kPortrait:
        return HudPortrait_Draw(canvas, item);
    case HudItem::kBand:
        return HudBand_Draw(canvas, item);
    case HudItem::kGlow:
        return HudGlow_Draw(canvas, item);
    default:
        return;
    }
}

static void take(HudFrame *frame, const HudItem &item)
{
    // Anchors come before the test of isDrawing, since only they can end the hiding. While an
    // anchor is hidden, clips and unclips are skipped along with the drawing.
    if (item.kind == HudItem::kActorAnchor)
        anchor(frame, item);
    else if (item.kind == HudItem::kUnanchor)
        unanchor(frame);
    else if (!frame->isDrawing)
        return;
    else if (item.kind == HudItem::kClip)
        clip(frame, item);
    else if (item.kind == HudItem::kUnclip)
        unclip(frame);
    else
        drawItem(frame->canvas, item);
}

// What the triangles from this index on cost the graphics card, in pixels.
static float costFrom(const ImDrawList &list, u32 first)
{
    constexpr float kLeast = 20; // of a triangle

    float cost = 0;
    // An item may have opened several commands, by a clip or another texture. The walk goes back
    // from the last one to the one in which the item's first index lies.
    for (i32 n = list.CmdBuffer.Size; n-- > 0;) {
        const ImDrawCmd &command = list.CmdBuffer[n];
        const ImVec4 &clip = command.ClipRect;
        // Pixels outside the clip aren't filled, so its area is the most a triangle can cost. It
        // mustn't fall below kLeast, as std::clamp needs its bounds in order.
        const float most = std::max((clip.z - clip.x) * (clip.w - clip.y), kLeast);
        const auto corner = [&](u32 i) {
            return list.VtxBuffer[static_cast<i32>(command.VtxOffset + list.IdxBuffer[static_cast<i32>(i)])].pos;
        };
        for (u32 i = std::max(first, command.IdxOffset); i < command.IdxOffset + command.ElemCount; i += 3) {
            const ImVec2 a = corner(i), b = corner(i + 1), c = corner(i + 2);
            // Half the cross product of two sides: corners at (0, 0), (10, 0) and (0, 10) give 50
            // pixels. A triangle of one pixel is counted as 20.
            const float area = std::fabs((b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)) / 2;
            cost += std::clamp(area, kLeast, most);
        }
        if (command.IdxOffset <= first)
            break;
    }
    return cost;
}

static void leaveOut(ImDrawList *list, i32 first)
{
    const auto drawn = static_cast<i32>(list->CmdBuffer.back().ElemCount);
    // PrimUnreserve takes indices from the last command only, so no more than that one holds may
    // go. The vertices stay in the buffer without an index that uses them.
    list->PrimUnreserve(std::min(list->IdxBuffer.Size - first, drawn), 0);
    list->PrimReserve(0, 0); // moves the place of the next index back
}

void ModsUi_Draw()
{
    static HudDrawList hud;
    const GamePicture game = Overlay_GamePicture();
    if (!game || !Mods_HudRead(&hud))
        return;
    HudPictures_Begin();
    HudPortraits_Begin();
    const float scale = game.height / kHudHeight;
    // The height sets the scale, and the width is centred: 600 units at a scale of 2 in a picture
    // 1280 wide leave 40 pixels on either side.
    const ImVec2 base = {(game.width - hud.width * scale) / 2 + game.x, game.y};
    ImDrawList *list = ImGui::GetBackgroundDrawList();
    HudFrame frame{{&hud, list, scale, base}, base, {game.x, game.y}, {game.right(), game.bottom()}};
    list->PushClipRect(frame.topLeft, frame.bottomRight);
    // In pixels: a picture of 1280 by 720 gives room for 7372800. The cost of an item is known
    // only after it is drawn, so the one that goes beyond is taken back.
    float room = kMostPictures * game.width * game.height;
    for (i32 i = 0; i < hud.itemCount && room > 0; i++) {
        const i32 first = list->IdxBuffer.Size;
        take(&frame, hud.items[i]);
        room -= costFrom(*list, static_cast<u32>(first));
        if (room < 0)
            leaveOut(list, first);
    }
    // Clips that a mod left open must go first, or the last PopClipRect would remove one of them
    // instead of the picture's.
    while (frame.clips)
        unclip(&frame);
    list->PopClipRect();
}
