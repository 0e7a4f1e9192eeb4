// The two fighters beside the game's picture.
#include "ui/panels.h"

#include "net/session.h"
#include "ui/overlay/mesh.h"
#include "ui/panels/art.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace {

// Its outer edge is the one away from the game's picture. Going by outerEdge and outward lets most
// of the drawing serve both sides without a branch.
struct Panel {
    ImVec2 from, to;
    bool isRight;

    float width() const { return to.x - from.x; }
    float height() const { return to.y - from.y; }
    float outerEdge() const { return isRight ? to.x : from.x; }
    float outward() const { return isRight ? 1 : -1; }
};

// What a panel shows, and since when. Times are in seconds.
struct PanelMember {
    u32 key; // 0: nobody
    double changedAt;
};

// The last battle is kept after its end, because the panels go on showing it while they fade out.
// The early endedAt keeps that fade from running before there was any battle.
struct {
    bool isShown; // the battle was there in the last picture
    double shownAt, endedAt = -10;
    PortPanelsState battle; // as it was last
    PanelMember members[2];
} sPanels;

// How strong the panels are; nothing when the battle is over.
std::optional<float> readBattle(double now)
{
    constexpr double kFadeIn = 0.35, kFadeOut = 0.45;
    // Read into a copy of its own, so that a failed read can't spoil the battle that is fading
    // out.
    static PortPanelsState battle;
    if (PortPanels_Read(&battle) && battle.valid) {
        if (!sPanels.isShown) {
            sPanels.isShown = true;
            sPanels.shownAt = now;
            // Forgets who was shown, so that arrivalOf dates the first members from the start of
            // this battle.
            std::ranges::fill(sPanels.members, PanelMember());
        }
        sPanels.battle = battle;
        return static_cast<float>(std::min((now - sPanels.shownAt) / kFadeIn, 1.0));
    }
    // Only the first picture without the battle sets the time; setting it each time would hold the
    // fade at its start.
    if (sPanels.isShown)
        sPanels.endedAt = now;
    sPanels.isShown = false;
    // Falls from 1 to 0 in 0.45 seconds; from then on there is nothing to draw.
    const double left = 1 - (now - sPanels.endedAt) / kFadeOut;
    return left > 0 ? std::optional(static_cast<float>(left)) : std::nullopt;
}

// From 1 to 0, ever more slowly.
float restOf(double since, double duration)
{
    // Times before the start count as 0, so a delayed movement waits at 1. Halfway through, the
    // rest is 0.5 cubed, 0.125.
    const auto left = static_cast<float>(1 - std::clamp(since / duration, 0.0, 1.0));
    return left * left * left;
}

i32 faded(i32 alpha, float factor)
{
    // The factor may be above 1; the result is limited to what fits a colour channel.
    return std::clamp(static_cast<i32>(static_cast<float>(alpha) * factor), 0, 255);
}

ImU32 shade(const float (&colour)[3], float light, i32 alpha)
{
    const auto channel = [&](u32 i) { return std::clamp(static_cast<i32>(colour[i] * light * 255), 0, 255); };
    return IM_COL32(channel(0), channel(1), channel(2), alpha);
}

// The same number for the same ray, 0 to 1.
float scatter(i32 seed)
{
    // Depends on the seed alone, so each ray keeps its shape from picture to picture instead of
    // flickering.
    const float value = std::sin(static_cast<float>(seed) * 12.9898F) * 43758.547F;
    return value - std::floor(value);
}

void drawRays(ImDrawList *list, const Panel &panel, ImVec2 centre, const float (&colour)[3], float alpha)
{
    constexpr i32 kRays = 26;
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    // A full turn takes about 157 seconds. The remainder is taken in double, before the
    // conversion, so that the movement stays even when the program has run for long.
    const auto turned = static_cast<float>(std::fmod(ImGui::GetTime() * 0.04, static_cast<double>(kTurn)));
    const auto at = [&](float angle, float radius) {
        const float length = radius * panel.height();
        return ImVec2(centre.x + std::cos(angle) * length, centre.y + std::sin(angle) * length);
    };
    float light[3];
    std::ranges::transform(colour, light, [](float part) { return std::lerp(part, 1.0F, 0.55F); });
    for (i32 i = 0; i < kRays; i++) {
        const float angle = kTurn * static_cast<float>(i) / kRays + turned + 0.12F * scatter(i);
        const float half = 0.03F * scatter(i + 7) + 0.025F;
        // Faint on purpose, about 9 to 25 of 255, as neighbouring rays overlap.
        const auto strength = static_cast<i32>((scatter(i + 3) * 0.65F + 0.35F) * 26);
        // The rays reach 1.6 panel heights from the centre, far over the edges; the clip rectangle
        // of drawPanel cuts them.
        list->AddTriangleFilled(at(angle, 0.05F), at(angle - half, 1.6F), at(angle + half, 1.6F),
                                shade(light, 1, faded(strength, alpha)));
    }
}

void drawBackground(ImDrawList *list, const Panel &panel, ImVec2 centre, const float (&colour)[3], float alpha)
{
    const i32 opaque = faded(255, alpha);
    const ImU32 bright = shade(colour, 0.58F, opaque), dark = shade(colour, 0.08F, opaque);
    // The colours go clockwise from the upper left corner, so this one is bright above and dark
    // below.
    list->AddRectFilledMultiColor(panel.from, panel.to, bright, bright, dark, dark);
    drawRays(list, panel, centre, colour, alpha);

    const ImU32 outer = IM_COL32(0, 0, 0, faded(130, alpha)), inner = IM_COL32_BLACK_TRANS;
    // A shadow over the outer 45 percent of the width. The corners' order is fixed, so the two
    // sides need different calls.
    const float edge = panel.outerEdge(), end = edge - panel.outward() * 0.45F * panel.width();
    if (panel.isRight)
        list->AddRectFilledMultiColor({end, panel.from.y}, panel.to, inner, outer, outer, inner);
    else
        list->AddRectFilledMultiColor(panel.from, {end, panel.to.y}, outer, inner, inner, outer);
}

// How much of a portrait is left at this place: the product of a fade at each of the four edges.
// The distance is a share of the width, from 0 at the outer edge to 1 at the inner; in a right
// panel from 0 to 100, x = 90 gives 0.1.
float panelFade(const Panel &panel, ImVec2 at)
{
    const float fromOuter = (panel.outerEdge() - at.x) * panel.outward() / panel.width();
    const float fromTop = (at.y - panel.from.y) / panel.height();
    return smooth(fromOuter / 0.2F) * smooth((1 - fromOuter) / 0.16F) * smooth((1 - fromTop) / 0.12F) *
           smooth(fromTop / 0.1F);
}

void art_faded(ImDrawList *list, const Panel &panel, const Art &art, ArtBand band, ImVec2 from, ImVec2 to, ImU32 colour)
{
    constexpr i32 kColumns = 12, kRows = 24;
    constexpr float kHeight = kPortraitHeight;
    const u32 alpha = colour >> IM_COL32_A_SHIFT;
    list->PushTexture(art.texture);
    // A plain image has one tint for all of it, so the portrait is drawn as a grid whose points
    // each carry their own alpha.
    drawMesh(list, kColumns + 1, kRows + 1, [&](i32 column, i32 row) {
        const float u = static_cast<float>(column) / kColumns, v = static_cast<float>(row) / kRows;
        const ImVec2 at(std::lerp(from.x, to.x, u), std::lerp(from.y, to.y, v));
        // The portrait's own upper and lower ends fade too, so that they don't show as hard lines
        // when they lie inside the panel.
        const float fade = panelFade(panel, at) * smooth(v / 0.16F) * smooth((0.98F - v) / 0.36F);
        // Stays half a pixel inside the band, or smoothing would mix in the edge of the next one.
        // The top of the grey band is read at one height plus 0.5.
        const float texel = static_cast<float>(band) * kHeight + std::lerp(0.5F, kHeight - 0.5F, v);
        return MeshVertex{at,
                          {u, texel / (kHeight * static_cast<float>(kArtBands))},
                          (colour & ~IM_COL32_A_MASK) | static_cast<ImU32>(static_cast<float>(alpha) * fade)
                                                            << IM_COL32_A_SHIFT};
    });
    list->PopTexture();
}

void drawPortrait(ImDrawList *list, const Panel &panel, const Art &art, const PortPanelsMember &member, ImVec2 centre,
                  float scale, i32 opacity, float alpha)
{
    const ImVec2 face = face_point(art, member.character);
    // Moves the picture so that its face, not its middle, lies on the centre.
    const ImVec2 from(centre.x - face.x * scale, centre.y - face.y * scale);
    const ImVec2 to(from.x + kPortraitWidth * scale, from.y + kPortraitHeight * scale);
    const float shadow = 0.006F * panel.height(), aside = shadow * panel.outward();
    // The shadow is the outline band tinted black, a little outward and down. It comes first, so
    // that the portrait covers it.
    art_faded(list, panel, art, kArtOutline, {from.x + aside, from.y + shadow}, {to.x + aside, to.y + shadow},
              IM_COL32(0, 0, 0, faded(opacity * 100 / 255, alpha)));
    const i32 strength = faded(opacity, alpha);
    // A fighter without health is shown in grey; one whose maximum isn't known is not taken for
    // beaten.
    if (member.maxHealth > 0 && member.health < 1)
        art_faded(list, panel, art, kArtGrey, from, to, IM_COL32(150, 150, 160, strength));
    else
        art_faded(list, panel, art, kArtColour, from, to, IM_COL32(255, 255, 255, strength));
}

// When this member came into the panel.
double arrivalOf(PanelMember *shown, i32 member, i32 character, double now)
{
    // Member and character together, so a change of either counts as an arrival. The 1 keeps
    // member 0 with character 0 apart from nobody; member 2 with character 5 gives 0x20006.
    const u32 key = static_cast<u32>(member) << 16 | static_cast<u32>(character + 1);
    if (shown->key != key)
        shown->changedAt = shown->key ? now : sPanels.shownAt;
    shown->key = key;
    return shown->changedAt;
}

void drawPanel(ImDrawList *list, const Panel &panel, const PortPanelsSide &side, float alpha)
{
    constexpr double kSlideAfter = 0.05, kSlide = 0.55, kChange = 0.35;
    constexpr float kGold[] = {0.85F, 0.55F, 0.15F};
    // The member is used as an index below, so a side without a valid one is left out.
    if (!side.present || side.member < 0 || side.member >= kPanelMembers)
        return;
    const PortPanelsMember &member = side.members[side.member];
    const double now = ImGui::GetTime();
    const Art *art = art_get(member.portrait, now);
    const auto &colour = art ? art->look.colour : kGold;
    // Remembered by panel, not by side, so swapping the sides counts as a change when the fighters
    // differ.
    const double changed = now - arrivalOf(&sPanels.members[panel.isRight], side.member, member.character, now);
    const float slideRest = restOf(now - sPanels.shownAt - kSlideAfter, kSlide), changeRest = restOf(changed, kChange);

    const float width = panel.width(), scale = 0.78F * panel.height() / kPortraitHeight;
    // Measured from the inner edge outward. At rest it is half the width; at the start of the
    // slide it adds the panel's width and half the portrait's, which puts the fighter beyond the
    // outer edge. A change of member starts 0.7 widths out.
    const float offset = (kPortraitWidth / 2 * scale + width) * slideRest + 0.7F * width * changeRest + 0.5F * width;
    const ImVec2 centre(panel.isRight ? panel.from.x + offset : panel.to.x - offset,
                        panel.from.y + 0.26F * panel.height());

    list->PushClipRect(panel.from, panel.to, true);
    drawBackground(list, panel, centre, colour, alpha);
    // Full strength is reached when a third of the slide is left.
    if (art)
        drawPortrait(list, panel, *art, member, centre, scale, faded(255, 1.5F * (1 - slideRest)), alpha);
    // A white flash over the whole panel that dies away with the change.
    if (changed < kChange)
        list->AddRectFilled(panel.from, panel.to,
                            IM_COL32(255, 255, 255, faded(static_cast<i32>(changeRest * 170), alpha)));
    // Half the line's thickness inside the edge, so that the clip rectangle doesn't cut it.
    const float edge = panel.outerEdge() - 1.5F * panel.outward();
    list->AddLine({edge, panel.from.y}, {edge, panel.to.y}, IM_COL32(214, 164, 62, faded(255, alpha)), 3);
    list->PopClipRect();
}

} // namespace

i32 FightPanels_Draw(ImDrawList *list, float left, float right, float top, float bottom, float outer, float inner)
{
    constexpr float kNarrowest = 8;
    // Comes before the test of the width, so the times of the battle are kept up even while there
    // is no room for panels.
    const std::optional<float> alpha = readBattle(ImGui::GetTime());
    if (!alpha || outer - inner < kNarrowest)
        return 0;
    const Panel panels[] = {{{left - outer, top}, {left - inner, bottom}, false},
                            {{right + inner, top}, {right + outer, bottom}, true}};
    // Made 0 or 1, so that the exclusive or below yields a valid index: with 1, the right panel
    // shows side 0 and the left one side 1.
    const i32 swap = Port_HudSwap() != 0;
    for (const Panel &panel : panels)
        drawPanel(list, panel, sPanels.battle.sides[panel.isRight ^ swap], *alpha);
    return 1;
}
