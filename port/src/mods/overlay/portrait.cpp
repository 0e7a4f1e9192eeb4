/*
 * Draws a character's art in one of three ways: a part that the item names, the head, or a face
 * with soft edges on a mesh. HudPortraits_Begin copies the state of the panels, and the items that
 * follow look up their member in that copy. The texture holds kArtBands pictures one below the
 * other, so a height v within one of them is read at (v + band) / kBands.
 */
#include "mods/overlay/canvas.h"
#include "ui/overlay/mesh.h"
#include "ui/panels/art.h"

#include <algorithm>
#include <cmath>

static constexpr float kBands = kArtBands;

static PortPanelsState sPanels;
static PortPanelsTagState sTag;
static bool sHasPanels, sHasTag;

void HudPortraits_Begin()
{
    sHasPanels = PortPanels_Read(&sPanels) && sPanels.valid;
    sHasTag = PortPanels_TagRead(&sTag);
}

static const PortPanelsMember *findMember(const HudItem &item)
{
    if (!sHasPanels || item.ref < 0)
        return nullptr;
    // 0 and 1 are the two sides, where a negative index means the side's current member. From 2 on
    // it is an actor: 5 is actor 3. The result points into the copies and holds until the next
    // HudPortraits_Begin.
    if (item.ref < 2) {
        const PortPanelsSide &side = sPanels.sides[item.ref];
        const i32 member = item.index < 0 ? side.member : item.index;
        return member >= 0 && member < kPanelMembers ? &side.members[member] : nullptr;
    }
    const i32 actor = item.ref - 2;
    return sHasTag && actor < sTag.actorCount && sTag.actors[actor].isFilled ? &sTag.actors[actor].member : nullptr;
}

// Where two pictures meet, or a picture and nothing, none of them ends at a line.
static float fadeAt(const HudItem &item, float x, float y)
{
    constexpr float kEdge = 8;

    const auto &[left, top, right, bottom] = item.p;
    const auto &[centreX, centreY, inner, outer] = item.fade;
    float factor = 1;
    // Without a ring between the radii there is no round fade, and no division by zero. With 10
    // and 30, a distance of 20 is halfway.
    if (inner < outer)
        factor -= smooth((std::hypot(x - centreX, y - centreY) - inner) / (outer - inner));
    const float edge = std::min({x - left, right - x, y - top, bottom - y});
    return factor * smooth(edge / kEdge);
}

// The face point lies at the item's place; the art is `a` wide and twice as high.
static void drawFace(const HudCanvas &canvas, const HudItem &item, const FightPanelsArt &art, i32 band)
{
    // The fade is worked out at the vertices only and blended between them, so the cells must be
    // small.
    constexpr i32 kCells = 24;

    const bool isFlipped = item.flags & HudItem::kFlip;
    // A flipped face is mirrored when u is read below, so its point has to be mirrored as well to
    // stay at the item's place.
    const float faceX = isFlipped ? 1 - art.faceX / kPortraitWidth : art.faceX / kPortraitWidth;
    const ImU32 tint = toImGui(item.colour);
    canvas.list->PushTexture(art.texture);
    drawMesh(canvas.list, kCells + 1, kCells + 1, [&](i32 column, i32 row) {
        const float x = std::lerp(item.p[0], item.p[2], static_cast<float>(column) / kCells);
        const float y = std::lerp(item.p[1], item.p[3], static_cast<float>(row) / kCells);
        const float u = (x - item.x) / item.a + faceX;
        const float v = (y - item.y) / (2 * item.a) + art.faceY / kPortraitHeight;
        // Vertices beyond the art become transparent, and their coordinates are clamped so that no
        // neighbouring band shows.
        const bool isInside = u >= 0 && u <= 1 && v >= 0 && v <= 1;
        const float shownU = std::clamp(isFlipped ? 1 - u : u, 0.0f, 1.0f);
        return MeshVertex{canvas.place(x, y),
                          {shownU, (std::clamp(v, 0.0f, 1.0f) + static_cast<float>(band)) / kBands},
                          withAlpha(tint, isInside ? fadeAt(item, x, y) : 0)};
    });
    canvas.list->PopTexture();
}

struct ArtPart {
    ImVec2 from, to;
};

static ArtPart headOf(const HudItem &item, const FightPanelsArt &art)
{
    const float half = (item.p[0] > 0 ? item.p[0] : 1) * art.headSize / 2;
    // The cut has the shape of the item, so the head isn't stretched: with a half width of 75, an
    // item of 40 by 20 gets a half height of 37.5.
    const float height = item.a > 0 && item.b > 0 ? half * item.b / item.a : half;
    const float x = art.headX + art.headSize / 2, y = art.headY + art.headSize / 2;
    return {{(x - half) / kPortraitWidth, (y - height) / kPortraitHeight},
            {(x + half) / kPortraitWidth, (y + height) / kPortraitHeight}};
}

void HudPortrait_Draw(const HudCanvas &canvas, const HudItem &item)
{
    const PortPanelsMember *member = findMember(item);
    FightPanelsArt art{};
    if (!member || !member->present || !FightPanels_Art(member->portrait, member->character, member->costume, &art))
        return;
    const i32 band = std::clamp(item.band, 0, kArtBands - 1);
    if (item.flags & HudItem::kFace) {
        // drawFace divides by the width.
        if (item.a > 0)
            drawFace(canvas, item, art, band);
        return;
    }
    ArtPart part = {{item.p[0], item.p[1]}, {item.p[2], item.p[3]}};
    if (item.flags & HudItem::kHead)
        part = headOf(item, art);
    if (item.flags & HudItem::kFlip)
        std::swap(part.from.x, part.to.x);
    // Clamped before the band is added: a head's cut that starts at -0.1 would otherwise reach
    // into the band above.
    for (float *v : {&part.from.y, &part.to.y})
        *v = (std::clamp(*v, 0.0f, 1.0f) + static_cast<float>(band)) / kBands;
    canvas.list->AddImage(art.texture, canvas.place(item.x, item.y), canvas.place(item.x + item.a, item.y + item.b),
                          part.from, part.to, toImGui(item.colour));
}
