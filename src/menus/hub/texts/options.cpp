// Screens that are a list of options.
#include "menus/hub/tag/options.h"
#include "menus/hub/texts/text.h"

#include "peer/tag_lobby.h"
#include "text/cut.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr const char *kRoomMenuLabels[] = {"Public Rooms", "Private Rooms"};

void drawList(i32 count, i32 selected, HubOption (*getOption)(i32 row))
{
    for (i32 row = 0; row < count; row++) {
        const HubOption option = getOption(row);
        Qv_TagOptionText(row, selected, option.label, option.value);
    }
}

template <const auto &labels>
HubOption getLabel(i32 row)
{
    return {labels[row]};
}

constexpr HubList kLists[] = {
    {kHubTagCamera, &sTagSettingsRow, 9, HubTagCamera_GetOption},
    {kHubFighterRules, &sTagHealthRow, 8, HubFighterRules_GetOption},
    {kHubRecovery, &sTagRecoveryRow, 9, HubRecovery_GetOption},
    {kHubFusion, &sTagFusionRow, 2, HubFusion_GetOption},
    {kHubBattleRules, &sTagBattleRuleRow, 4, HubBattleRules_GetOption},
    {kHubTagSettings, &sTagSharedCur, 7, HubTagSettings_GetOption},
    {kHubTraining, &sPracticeRow, std::size(kTrainingLabels), getLabel<kTrainingLabels>},
    {kHubTutorial, &sTutorialRow, std::size(kTutorialLabels), getLabel<kTutorialLabels>},
    {kHubAccess, &sPrivacyRow, std::size(kAccessLabels), getLabel<kAccessLabels>},
    {kHubRoomMenu, &sRoomMenuRow, std::size(kRoomMenuLabels), getLabel<kRoomMenuLabels>},
};

void drawRoomOptions()
{
    const RoomRows list = HubTag_GetRoomRows();
    for (i32 i = 0; i < list.count; i++) {
        const HubOption option = HubTag_GetOption(list.rows[i]);
        Qv_TagOptionText(i, list.rows[i] == sQv->tagRow ? i : -1, option.label, option.value);
    }
}

// The plain hub's plates stand at the left.
void drawPlainTexts(i32 place, i32 row, Real top, Real pitch, Real height)
{
    const HubOption option = HubTag_GetOption(row);
    const Real left = Qv_GetWideLeft() + 34.0_r, middle = top + pitch * Real(place) + height * 0.5_r;
    const bool isSelected = row == sQv->tagRow;
    const RowRoom rooms = Qv_ShareRoom(option.label, option.value, 0.6_r, 246.0_r - Qv_GetWideLeft());
    HubText_Draw({.x = left, .middle = middle, .room = rooms.label, .style = isSelected ? kTextLit : kTextPlain},
                 option.label);
    HubText_DrawRaw({.x = 280.0_r,
                     .middle = middle,
                     .room = rooms.value,
                     .style = isSelected ? kTextLit : kTextValue,
                     .align = kAlignRight},
                    option.value);
}

void drawTag()
{
    if (sQv->section == kSectionLocal)
        return drawList(10, sQv->tagRow, HubTag_GetOption);
    if (!Qv_IsPlain())
        return drawRoomOptions();
    if (!sQv->tagListOpen) {
        for (i32 row = 0; row < 3; row++)
            drawPlainTexts(row, row, 110.0_r, 34.0_r, 26.0_r);
        return;
    }
    HubText_DrawHeading(Qv_GetWideLeft() + 24.0_r, 66.0_r, "CREATE MATCH");
    const RoomRows list = HubTag_GetRoomRows();
    for (i32 i = 0; i < list.count; i++)
        drawPlainTexts(i, list.rows[i], 82.0_r, 29.0_r, 23.0_r);
}

const char *whyNoRooms()
{
    if (sRooms.status < 0)
        return "Room list unavailable";
    return sRooms.status > 0 ? "No open rooms right now" : "Looking for open rooms...";
}

HubLine describe(const RoomDirectory::Room &room)
{
    constexpr const char *kKinds[] = {"Duel", "Tournament", "Zuv Urav"};
    HubLine line;
    std::snprintf(line.text, sizeof line.text, "%s  %d/%d", PortText_Line(kKinds[std::clamp(room.kind, 0, 2)]),
                  room.occupancy, room.capacity);
    return line;
}

// Its rows are names that players gave.
void drawRooms()
{
    constexpr i32 kMostRows = 8;
    if (sRooms.count == 0)
        return Qv_TagOptionText(0, -1, whyNoRooms(), "");
    const i32 count = std::min(sRooms.count - sDirectoryTop, kMostRows);
    for (i32 row = 0; row < count; row++) {
        const RoomDirectory::Room &room = sRooms.rooms[sDirectoryTop + row];
        const HubLine value = describe(room);
        PortOnline_Raw(1);
        Qv_TagOptionText(row, sDirectoryRow - sDirectoryTop, room.name, value.text);
        PortOnline_Raw(0);
    }
}

} // namespace

HubList HubList_Get()
{
    constexpr i32 kShort = 7;
    HubList list = *std::ranges::find(kLists, sQv->screen, &HubList::screen);
    const bool isCameraOnly = list.screen == kHubTagCamera && sTagDetailReturn == kHubTagSettings;
    if (isCameraOnly || (list.screen == kHubFighterRules && sTagFighterPage))
        list.count = kShort;
    return list;
}

void HubList_Focus(char *out, i32 size)
{
    const HubList list = HubList_Get();
    HubOption_Say(list.getOption(*list.row), out, size);
}

void HubRoomList_Focus(char *out, i32 size)
{
    if (sRooms.count == 0)
        return void(Ps_Copy(out, whyNoRooms(), size));
    const RoomDirectory::Room &room = sRooms.rooms[sDirectoryRow];
    std::snprintf(out, static_cast<size_t>(size), "%s. %s", room.name, describe(room).text);
}

void OptionTexts_Draw()
{
    if (sQv->screen == kHubTag)
        return drawTag();
    if (sQv->screen == kHubRoomList)
        return drawRooms();
    const HubList list = HubList_Get();
    drawList(list.count, *list.row, list.getOption);
}
