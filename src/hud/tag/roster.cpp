// The display of tag-team battles, for one view or for two halves.
#include "battle/tag/hud.h"

#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/tag/drawing.h"
#include "hud/tag/pieces.h"
#include "hud/tag/places.h"
#include "peer/tag_room.h"
#include "ui/panels.h"

#include <algorithm>

namespace {

constexpr i32 kMostMarkers = 4;
constexpr Real kMargin = 8.0_r;

bool showsTime()
{
    return gHud->showFlags & HudWork::kTimer;
}

void drawAllies(i32 viewer)
{
    constexpr Real kLowest = 400.0_r, kStep = 39.0_r;

    // Where the player has moved them from.
    const TagHudRect first = TagHud_GetFirstPlace(kTagHudAllies), place = TagHud_GetPlace(kTagHudAllies);
    // Only the shift from the first place is used; the column has its own start, at the margin and
    // at 400.
    const Real x = Ps_Left() + kMargin + place.x - first.x, lowest = kLowest + place.y - first.y;
    i32 allies[10], count = 0;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (actor != viewer && TagBattle_Allied(viewer, actor) && !TagFusion_Absent(actor))
            allies[count++] = actor;
    // Stacked upwards, with the last ally at the bottom: three of them stand at 322, 361 and 400.
    for (i32 i = 0; i < count; i++)
        TagHud_NativeGauge(allies[i], x, lowest - kStep * Real(count - 1 - i), 0.48_r, 1, 0);
}

void drawWholeView()
{
    const i32 viewer = TagBattle_ViewActor();
    const Real left = Ps_Left() + kMargin;
    TagHud_NativeGauge(viewer, left, kMargin, 0.86_r, 0, 0);
    drawAllies(viewer);
    TagHud_Radar(viewer);
    if (showsTime()) {
        Ps_Align(2);
        TagHud_Time(TagHud_Right() - 75.0_r, 9.0_r, 1.03_r, 55.0_r);
        Ps_Align(0);
    }
    // Gauges, radar and time do not depend on a running fight; what follows does.
    if (!BtlSeq_IsFighting())
        return;
    TagHud_Focus(viewer);
    // A spectator is offered nothing for the fighter he watches. Only when his own fighter is
    // absent in a fusion does he get that fighter's prompt.
    const i32 local = TagBattle_LocalActor();
    if (!TagBattle_Spectating())
        TagHud_Assist(viewer, left);
    else if (TagFusion_Absent(local))
        TagHud_Assist(local, left);
    TagHud_ReviveCircles(viewer);
}

// What one half has marked so far: row is 0 for the left half and 1 for the right, and the first
// count entries of places are in use.
struct Markers {
    i32 row;
    i32 shown; // the row's fighter
    i32 count;
    PsPoint places[kMostMarkers];
};

bool hasRoom(const Markers &markers, PsPoint anchor)
{
    // Keeps markers on their own half, with 60 units free about the middle.
    const Real least = markers.row ? 286.0_r : Ps_Left() + 30.0_r;
    const Real most = markers.row ? TagHud_Right() - 30.0_r : 226.0_r;
    // A full array is refused first. Two markers collide only if they are near both ways: 50
    // across and 20 down is too close, 50 across and 30 down is not.
    return markers.count < kMostMarkers && TagHud_IsBetween(anchor.x, least, most) &&
           TagHud_IsBetween(anchor.y, 76.0_r, 310.0_r) &&
           std::none_of(markers.places, markers.places + markers.count, [=](PsPoint other) {
               return Port_fabsf(anchor.x - other.x) < 61.0_r && Port_fabsf(anchor.y - other.y) < 28.0_r;
           });
}

void drawMarker(Markers *markers, i32 ally)
{
    constexpr Real kAbove = 24.0_r, kParts = 100000.0_r;

    Vec4 shown;
    if (!TagBattle_HudAllyProject(markers->row, ally, &shown))
        return;
    PsPoint anchor = TagHud_Place(shown.x, shown.y);
    anchor.y -= kAbove;
    if (!hasRoom(*markers, anchor))
        return;
    // Noted so that later allies keep clear. Fighters come in the order of their numbers, so the
    // lower number wins a contested place.
    markers->places[markers->count++] = anchor;

    // The renderer and the overlay follow him between the game's pictures.
    const Real x = (anchor.x - Ps_Left()) / (512.0_r - 2.0_r * Ps_Left()), y = anchor.y / 448.0_r;
    // Y takes the lowest 11 bits, x the 12 above; the half follows in bit 23 and the ally from bit
    // 24. The middle of the page gives x 2047 and y 1023. Both shares must lie between 0 and 1, or
    // they spill into other fields.
    const u32 place = static_cast<u32>(i32(x * 4095.0_r)) << 11 | static_cast<u32>(i32(y * 2047.0_r));
    Port_GsMarker(kMarkerTagAnchor | static_cast<u32>(ally) << 24 | static_cast<u32>(markers->row) << 23 | place);
    Port_TagAllyHudFeed(static_cast<u32>(markers->row), markers->shown, static_cast<u32>(ally),
                        static_cast<u32>(i32(x * kParts)), static_cast<u32>(i32(y * kParts)));
    TagHud_NativeGauge(ally, anchor.x - 28.0_r, anchor.y, 0.28_r, 1, 0);
}

void drawMarkers(i32 row, i32 shown)
{
    // In kPlayTwo a half judges allies from the fighter it shows; otherwise both halves use the
    // one viewer, who gets no marker either.
    const i32 viewer = Port_TagOfflineMode() == kPlayTwo ? shown : TagBattle_ViewActor();
    Markers markers = {row, shown, 0, {}};
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (actor != viewer && actor != shown && TagBattle_Allied(viewer, actor) && !TagFusion_Absent(actor) &&
            BtlCharApi_GetHp(actor) > 0)
            drawMarker(&markers, actor);
}

void drawWatching(i32 row, i32 shown, Real x)
{
    // A half's own fighter has the same number as the half, so equal numbers mean that no ally is
    // being watched.
    TagHud_Text(x, 250.0_r, shown == row ? "Right stick: rotate camera" : "Watching an ally", 0.46_r, 140.0_r,
                kTagHudText);
    TagHud_Key(x + 8.0_r, 276.0_r, "L1", 0, kTagHudText);
    TagHud_Key(x + 27.0_r, 276.0_r, "R1", 0, kTagHudText);
    TagHud_Text(x + 40.0_r, 270.0_r, "Switch fighter", 0.42_r, 100.0_r, kTagHudText);
    // For the half's own fighter, not the one being watched.
    TagHud_ReviveLine(row, x, 288.0_r);
}

void drawHalf(i32 row)
{
    constexpr Real kPanelWidth = 146.0_r;

    const i32 shown = TagBattle_SplitViewActor(row);
    const Real left = Ps_Left() + kMargin, right = TagHud_Right() - kMargin;
    TagHud_NativeGauge(shown, row ? right : left, kMargin, 0.6_r, 0, row);
    if (!BtlSeq_IsFighting())
        return;
    drawMarkers(row, shown);
    // The prompt's panel is 146 wide, so in the right half it ends at the margin.
    const Real x = row ? right - kPanelWidth : left;
    if (TagBattle_SplitSpectating(row))
        drawWatching(row, shown, x);
    else
        TagHud_Assist(shown, x);
}

void drawSplitTime()
{
    Port_GsMarker(kMarkerHudTimer);
    Ps_Align(1);
    TagHud_Time(256.0_r, kMargin, 0.92_r, 60.0_r);
    Ps_Align(0);
    Port_GsMarker(kMarkerHudTimer + 1);
}

} // namespace

void TagBattle_DrawRoster()
{
    // Both resets come before the return below, so that no anchor of an earlier picture outlives
    // the display.
    Port_TagAllyHudReset();
    Port_GsMarker(kMarkerTagAnchorReset);
    if (!TagBattle_Active() || !(gHud->showFlags & HudWork::kGauges) || gBattleWork.flags & BattleWork::kSwapsStage)
        return;
    Port_GsMarker(kMarkerPartNone);
    Ps_PageSet();
    if (!Battle_IsSplitScreen()) {
        drawWholeView();
        return;
    }
    drawHalf(0);
    drawHalf(1);
    if (showsTime())
        drawSplitTime();
}
