#include "menus/hub/tag/options.h"
#include "menus/hub/tag/room.h"
#include "menus/hub/texts/text.h"

#include "peer/tag_lobby.h"
#include "text/cut.h"

#include <algorithm>
#include <vector>

namespace {

constexpr Real kFirstSeat = 116.0_r;

void drawWaiting()
{
    const TextPlace place = {.x = 256.0_r, .middle = 164.0_r, .size = 0.8_r, .room = 440.0_r, .align = kAlignCentre};
    HubText_Draw(place, Port_TagPhase() == kRoomNone ? "Searching for players..." : "Connecting players...");
    TextPlace time = place;
    time.middle = 196.0_r;
    time.style = kTextValue;
    HubText_DrawRaw(time, HubText_GetClock("%d:%02d", sQv->screenFrames).text);
}

// A long message takes several rows.
void drawMessages()
{
    constexpr i32 kMostRows = 8;
    constexpr Real kSize = 0.5_r, kRoom = 424.0_r;
    std::vector<HubLine> rows;
    for (i32 i = 0; i < Port_TagChatCount(); i++) {
        static WrappedText message;
        HubText_Wrap(&message, Port_TagChatLine(i), kSize, kRoom, WrappedText::kMost);
        for (i32 row = 0; row < message.count; row++)
            Text_Copy(rows.emplace_back().text, sizeof(HubLine::text), message.lines[row]);
    }
    const i32 count = static_cast<i32>(rows.size()), first = std::max(count - kMostRows, 0);
    for (i32 i = first; i < count; i++)
        HubText_DrawRaw({.x = 44.0_r, .middle = 132.0_r + 18.0_r * Real(i - first), .size = kSize, .room = kRoom},
                        rows[i].text);
}

void drawChat()
{
    HubText_Draw({.x = 256.0_r, .middle = 110.0_r, .room = 420.0_r, .style = kTextHeading, .align = kAlignCentre},
                 "ROOM CHAT");
    drawMessages();

    const TextPlace line = {.x = 54.0_r, .middle = 290.0_r, .size = 0.54_r, .room = 400.0_r, .style = kTextDim};
    if (sQv->chatLen)
        HubText_DrawTyped({.x = 54.0_r, .middle = 290.0_r, .size = 0.54_r, .room = 400.0_r}, sQv->chatText);
    else
        HubText_Draw(line, "Type a message...");
    HubText_Draw({.x = 256.0_r, .middle = 313.0_r, .size = 0.46_r, .room = 420.0_r, .align = kAlignCentre},
                 "Enter to send. Esc to close.");
}

void drawTeam(i32 team, Real left, Real right)
{
    constexpr const char *kTeams[] = {"TEAM 1", "TEAM 2"};
    const i32 count = Port_TagTeamCount(team);
    HubText_Draw({.x = left, .middle = 97.0_r, .room = 110.0_r, .style = kTextHeading},
                 Port_TagFreeForAll() ? "FIGHTERS" : kTeams[team]);
    HubText_DrawRaw({.x = right, .middle = 97.0_r, .size = 0.5_r, .room = 100.0_r, .align = kAlignRight},
                    HubText_Fill(count == 1 ? "%d fighter" : "%d fighters", count).text);
}

void drawSeat(i32 seat, Real left, Real right, Real middle)
{
    const bool isSelected = seat == sQv->roomSlot && !sQv->roomStartBar;
    const char *name = Port_TagPlayerName(seat);
    TextPlace place = {.x = left, .middle = middle, .room = right - left};
    place.style = isSelected ? kTextLit : *name ? kTextPlain : kTextDim;
    if (!Port_TagCPU(seat))
        return *name ? HubText_DrawRaw(place, name) : HubText_Draw(place, "Empty");

    place.room *= 0.5_r;
    HubText_DrawRaw(place, HubText_Fill("CPU %02d", Port_TagTeamIndex(seat) + 1).text);
    place.x = right;
    place.align = kAlignRight;
    place.style = isSelected ? kTextLit : kTextValue;
    HubText_Draw(place, kDifficultyNames[std::clamp(Port_TagDifficulty(seat), 0, 4)]);
}

void drawStartBar(Real left, Real middle)
{
    const bool isOnline = TagRoom_IsOnline();
    if (isOnline) {
        HubText_Draw({.x = left + 28.0_r, .middle = middle, .room = 120.0_r, .style = kTextHeading}, "ROOM CODE");
        HubText_DrawRaw(
            {.x = 268.0_r, .middle = middle, .size = 0.9_r, .room = 110.0_r, .style = kTextValue, .align = kAlignRight},
            Port_TagCode());
    }
    const Real barLeft = isOnline ? 292.0_r : left + 152.0_r, barRight = (isOnline ? 498.0_r : 360.0_r) - left;
    HubText_Draw({.x = (barLeft + barRight) * 0.5_r,
                  .middle = middle,
                  .room = barRight - barLeft - 40.0_r,
                  .style = sQv->roomStartBar ? kTextLit : kTextPlain,
                  .align = kAlignCentre},
                 Port_TagHost() ? "Choose Fighters" : "Waiting for host");
}

} // namespace

void TagRoomTexts_Draw()
{
    if (sQv->quickHumans && Port_TagPhase() < kRoomSelect)
        return drawWaiting();
    if (sQv->chatOpen)
        return drawChat();

    const Real left = Qv_GetWideLeft(), right = 512.0_r - left;
    const i32 most = std::max(Port_TagTeamSlots(0), Port_TagTeamSlots(1));
    const Real pitch = most < 4 ? 34.0_r : 30.0_r;
    drawTeam(0, left + 30.0_r, 238.0_r);
    drawTeam(1, 278.0_r, right - 30.0_r);
    for (i32 seat = 0; seat < Port_TagSlots(); seat++) {
        const Real middle = kFirstSeat + pitch * Real(Port_TagTeamIndex(seat)) + (pitch - 8.0_r) * 0.5_r;
        if (Port_TagTeam(seat))
            drawSeat(seat, 285.0_r, right - 37.0_r, middle);
        else
            drawSeat(seat, left + 37.0_r, 227.0_r, middle);
    }
    drawStartBar(left, kFirstSeat + pitch * Real(most) + 28.5_r);
}
