// Plates of the tag-team screens: lists of options, and the room with its two teams.
#include "menus/hub/tag/options.h"
#include "menus/hub/view.h"

#include "gs/placement/aspect.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr i32 kOwnTeamSizes = 2; // formats from here on have rows for the teams' sizes

// The edges of the whole panel, the height of one row, and the distance from one row's top to the
// next.
struct OptionList {
    Real left, right;
    Real height, pitch;
};

constexpr Real kListTop = 78.0_r;

// Plates and texts both take their geometry from here, so a change moves them together.
OptionList getOptionList()
{
    const bool isPlain = Qv_IsPlain();
    const Real start = Ps_Left() + 18.0_r;
    const Real left = isPlain ? std::max(start, -54.0_r) : start;
    // The part in brackets is the visible width. With Ps_Left() at 0, 49% of 512 is about 251,
    // which the clamp raises to 260.
    const Real width = std::clamp((512.0_r - 2.0_r * Ps_Left()) * 0.49_r, 260.0_r, 340.0_r);
    // Long lists need the tighter rows: ten local rows end the panel at 80 + 23 + 9 * 24 = 319,
    // where the roomier pitch would take it to 343.5.
    const bool isLong =
        sQv->screen == kHubTag && (sQv->section == kSectionLocal || (!isPlain && sQv->tagFormat >= kOwnTeamSizes));
    // The plain layout mirrors its left edge, so the list is centred: 18 on the left gives 494 on
    // the right.
    const Real right = isPlain ? 512.0_r - left : left + width;
    if (isLong)
        return {left, right, 23.0_r, 24.0_r};
    return {left, right, 25.0_r, 26.5_r};
}

void drawPlainRows(const RoomRows &list, Real top, Real pitch, Real height)
{
    const Real left = Qv_GetWideLeft() + 22.0_r;
    for (i32 i = 0; i < list.count; i++) {
        const Real y = top + pitch * Real(i);
        // The selection is compared with the row's number, not its place in the list, so the right
        // row lights up even when the list leaves some out.
        Ps_Pill(list.rows[i] == sQv->tagRow ? kPicSelected : kPicBar, {left, y, 292.0_r, y + height}, kOpaque);
    }
}

void drawPlainMenu()
{
    const Real left = Qv_GetWideLeft() + 14.0_r;
    if (!sQv->tagListOpen) {
        Ps_Panel(kPicPanel, {left, 96.0_r, 300.0_r, 222.0_r}, kOpaque);
        return drawPlainRows({{0, 1, 2}, 3}, 110.0_r, 34.0_r, 26.0_r);
    }
    Ps_Panel(kPicPanel, {left, 78.0_r, 300.0_r, sQv->tagFormat < kOwnTeamSizes ? 321.0_r : 347.0_r}, kOpaque);
    drawPlainRows(HubTag_GetRoomRows(), 82.0_r, 29.0_r, 23.0_r);
}

void drawRoomOptions()
{
    const RoomRows list = HubTag_GetRoomRows();
    // If the selected row is not listed, find returns the end and the index equals the count,
    // which matches no row, so none is highlighted.
    const i32 *selected = std::find(list.rows, list.rows + list.count, sQv->tagRow);
    Qv_TagOptionsPlate(static_cast<i32>(selected - list.rows), list.count);
}

void drawSeat(i32 seat, Real left, Real pitch)
{
    const i32 team = Port_TagTeam(seat);
    // Each team counts its own rows from the top, so seats of both teams can share a height.
    const Real y = pitch * Real(Port_TagTeamIndex(seat)) + 116.0_r;
    const bool isSelected = seat == sQv->roomSlot && !sQv->roomStartBar;
    const i32 plate = isSelected ? kPicSelected : seat == sQv->roomMove ? kPicGold : kPicBar;
    // The second team's box is the first one's mirrored about the middle of the 512 units: 243
    // becomes 269, and left + 21 becomes 491 - left.
    const PsBox box = team == 0 ? PsBox{left + 21.0_r, y, 243.0_r, y + pitch - 8.0_r}
                                : PsBox{269.0_r, y, 491.0_r - left, y + pitch - 8.0_r};
    Ps_Pill(plate, box, *Port_TagPlayerName(seat) ? kOpaque : kDimmed);
}

void drawStartBar(Real left, Real bottom)
{
    // With a code to show, the bar moves to the right of its panel. Without one it is centred, as
    // its two edges add up to 512.
    const bool hasCode = std::strcmp(Port_TagCode(), "LOCAL0") != 0;
    if (hasCode)
        Ps_Panel(kPicPanel, {left + 14.0_r, bottom + 9.0_r, 282.0_r, bottom + 47.0_r}, kOpaque);
    Ps_Pill(
        sQv->roomStartBar ? kPicSelected : kPicBar,
        {hasCode ? 292.0_r : left + 152.0_r, bottom + 14.0_r, (hasCode ? 498.0_r : 360.0_r) - left, bottom + 43.0_r},
        Port_TagCanStart() ? kOpaque : kDimmed);
}

} // namespace

Real Qv_GetWideLeft()
{
    return Port_MenusWide() ? Ps_Left() : 0.0_r;
}

Real Qv_TagDetailRight()
{
    return getOptionList().right;
}

void Qv_TagOptionsPlate(i32 selected, i32 count)
{
    const OptionList list = getOptionList();
    // The panel ends 2 units below the last row.
    Ps_Panel(kPicPanel, {list.left, 74.0_r, list.right, 80.0_r + list.height + list.pitch * Real(count - 1)}, kOpaque);
    for (i32 row = 0; row < count; row++) {
        const Real y = kListTop + list.pitch * Real(row);
        Ps_Pill(row == selected ? kPicSelected : kPicBar, {list.left + 10.0_r, y, list.right - 10.0_r, y + list.height},
                kOpaque);
    }
}

// Splits a row between label and value, with a gap of 8. Text wider than its share is meant to be
// narrowed, down to kPsNarrowest of its drawn width.
RowRoom Qv_ShareRoom(const char *label, const char *value, Real size, Real room)
{
    constexpr Real kLabelShare = 0.57_r, kGap = 8.0_r;
    if (!*value)
        return {room, 0.0_r};
    const Real labelWidth = Ps_DrawnWidth(label, size), valueWidth = Ps_DrawnWidth(value, size);
    const Real shared = room - kGap;
    // The label asks for its own width, up to 57% of the room, or for more if the value leaves it.
    // In a room of 200 with a label of 150 and a value of 60, it gets max(114, 192 - 60) = 132.
    const Real wanted = std::max(std::min(labelWidth, room * kLabelShare), shared - valueWidth);
    const Real least = labelWidth * kPsNarrowest, most = shared - valueWidth * kPsNarrowest;
    // The inner max keeps the clamp's bounds in order, which std::clamp requires. When both texts
    // don't fit even at their narrowest, the label keeps its least width and the value takes the
    // rest, at least 1.
    const Real labelRoom = std::clamp(wanted, least, std::max(least, most));
    return {labelRoom, std::max(shared - labelRoom, 1.0_r)};
}

void Qv_TagOptionText(i32 row, i32 selected, const char *label, const char *value)
{
    constexpr Real kLabelSize = 0.7_r, kValueSize = 0.68_r;
    const OptionList list = getOptionList();
    const Real middle = kListTop + list.pitch * Real(row) + (list.height < 25.0_r ? 12.0_r : 13.0_r);
    const RowRoom rooms = Qv_ShareRoom(label, value, kLabelSize, list.right - list.left - 59.0_r);
    const bool isSelected = row == selected;
    Ps_Text(list.left + 26.0_r, Ps_TextTop(middle, kLabelSize), label, kLabelSize, rooms.label,
            isSelected ? kTextLit : kTextPlain);
    Ps_Align(2);
    Ps_Text(list.right - 26.0_r, Ps_TextTop(middle, kValueSize), value, kValueSize, rooms.value,
            isSelected ? kTextLit : kTextValue);
    // The alignment stays in force for later texts, so it has to be put back.
    Ps_Align(0);
}

void HubTag_Draw()
{
    // Comes before the check for the plain layout, so the local section has its ten rows in both
    // layouts.
    if (sQv->section == kSectionLocal)
        return Qv_TagOptionsPlate(sQv->tagRow, 10);
    if (!Qv_IsPlain())
        return drawRoomOptions();
    Qv_Hosts(kPicHostsArmsCrossed, 408.0_r - Qv_GetWideLeft(), 350.0_r, 250.0_r);
    drawPlainMenu();
}

void HubTagRoom_Draw()
{
    const Real left = Qv_GetWideLeft(), right = 512.0_r - left;
    if (sQv->quickHumans > 0 && Port_TagPhase() < kRoomSelect)
        return Ps_Panel(kPicPanel, {left + 14.0_r, 108.0_r, right - 14.0_r, 246.0_r}, kOpaque);
    if (sQv->chatOpen) {
        Ps_Panel(kPicPanel, {28.0_r, 94.0_r, 484.0_r, 322.0_r}, kOpaque);
        return Ps_Pill(kPicBar, {40.0_r, 276.0_r, 472.0_r, 305.0_r}, kOpaque);
    }
    // Both panels are as tall as the larger team needs, so the teams stay level.
    const i32 most = std::max(Port_TagTeamSlots(0), Port_TagTeamSlots(1));
    const Real pitch = most < 4 ? 34.0_r : 30.0_r, bottom = pitch * Real(most) + 116.0_r;
    Ps_Panel(kPicPanel, {left + 14.0_r, 78.0_r, 250.0_r, bottom + 1.0_r}, kOpaque);
    Ps_Panel(kPicPanel, {262.0_r, 78.0_r, right - 14.0_r, bottom + 1.0_r}, kOpaque);
    for (i32 seat = 0; seat < Port_TagSlots(); seat++)
        drawSeat(seat, left, pitch);
    // The bar is left out where it would not fit. Five slots a team give a bottom of 266, and 314
    // fits; six give 296, and 344 does not.
    if (bottom + 48.0_r <= 320.0_r)
        drawStartBar(left, bottom);
}
