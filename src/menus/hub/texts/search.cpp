// What is typed to join a room, and how a search goes.
#include "menus/hub/texts/text.h"
#include "menus/hub_typing.h"

#include <cstring>

namespace {

constexpr i32 kRegions = 8, kAnywhere = 8;

// The panel at the left has room for some short lines.
void drawLine(Real middle, const char *english, i32 style = kTextPlain)
{
    HubText_Draw({.x = 95.0_r, .middle = middle, .size = 0.5_r, .room = 156.0_r, .style = style, .align = kAlignCentre},
                 english);
}

void drawRawLine(Real middle, const char *text, Real size, i32 style)
{
    HubText_DrawRaw(
        {.x = 95.0_r, .middle = middle, .size = size, .room = 156.0_r, .style = style, .align = kAlignCentre}, text);
}

// Region names come as they stand in a sentence.
HubLine makeCapitals(const char *text)
{
    HubLine line;
    std::snprintf(line.text, sizeof line.text, "%s", text);
    for (char *at = line.text; *at; at++) {
        const u8 lead = at == line.text ? 0 : static_cast<u8>(at[-1]), letter = static_cast<u8>(*at);
        const bool isAccented = lead == 0xC3 && letter >= 0xA0;
        if (isAccented || (letter >= 'a' && letter <= 'z'))
            *at = static_cast<char>(letter - 0x20);
    }
    return line;
}

void drawArea(i32 region)
{
    constexpr Real kFirst = 150.0_r, kSecond = 168.0_r, kThird = 186.0_r;
    constexpr i32 kUsualSeconds = 40;
    const i32 seconds = Port_LobbyWiden();
    const bool isWide = seconds > 0 && (sQv->search.frames) / 60 >= seconds;
    const bool isNamed = region > 0 && region < kRegions;
    if (sQv->rivalFound && *Port_LobbyRivalRegion()) {
        drawLine(kFirst, "YOUR RIVAL IS FROM");
        drawRawLine(kSecond, makeCapitals(Port_LobbyRivalRegion()).text, 0.56_r, kTextGood);
    } else if (region == kAnywhere || (!isNamed && seconds <= 0)) {
        drawLine(kFirst, "THE SERVICE PAIRS YOU");
        drawLine(kSecond, "WITH THE NEXT RIVAL");
    } else if (isWide) {
        drawLine(kFirst, isNamed ? "NO ONE THERE:" : "NO ONE NEARBY:");
        drawLine(kSecond, "SEARCHING EVERYWHERE");
    } else if (isNamed) {
        drawLine(kFirst, "PLAYERS IN");
        drawLine(kSecond, kRegionNames[region], kTextGood);
        drawRawLine(kThird, HubText_Fill("FIRST, EVERYONE AFTER %d S", seconds > 0 ? seconds : kUsualSeconds).text,
                    0.5_r, kTextPlain);
    } else {
        drawLine(kFirst, "LOOKING FOR A RIVAL");
        drawLine(kSecond, "NEAR YOU FIRST");
    }
}

void drawQuickSearch()
{
    const bool isRanked = sQv->search.back == kHubRanked;
    drawLine(104.0_r, isRanked ? "Ranked" : "QUICK MATCH", kTextHeading);
    drawLine(122.0_r, isRanked || !sQv->search.queue ? "ONE ON ONE" : "TEAMS", kTextValue);
    drawArea(isRanked ? kAnywhere : sQv->region);
    const i32 waiting = isRanked ? 0 : Port_LobbyQueueWaiting(sQv->search.queue);
    if (waiting > 0)
        drawRawLine(224.0_r, HubText_Fill("%d IN THIS QUEUE", waiting).text, 0.5_r, kTextGood);
}

void drawOwnRoom()
{
    const char *code = Port_LobbyCode();
    drawLine(104.0_r, "ROOM CODE", kTextHeading);
    if (*code)
        drawRawLine(134.0_r, code, 1.2_r, kTextValue);
    else
        drawLine(134.0_r, "GETTING A CODE...");
    drawLine(168.0_r, *code ? "GIVE THIS CODE TO" : "ASKING THE");
    drawLine(186.0_r, *code ? "YOUR RIVAL" : "MATCHMAKING SERVICE");
    if (Port_LobbyOther())
        drawLine(224.0_r, "ANOTHER VERSION TRIED", kTextValue);
}

void drawJoining()
{
    drawLine(104.0_r, "JOINING ROOM", kTextHeading);
    drawRawLine(134.0_r, sQv->search.code, 1.0_r, kTextValue);
    drawLine(168.0_r, "LOOKING FOR");
    drawLine(186.0_r, "THE HOST...");
}

void drawCode(Real left)
{
    for (i32 i = 0; i < kRoomCodeLength && i <= sQv->codeLen; i++) {
        const char typed[2] = {sQv->search.code[i], 0};
        const bool isNext = i == sQv->codeLen;
        HubText_DrawRaw({.x = left + 56.0_r + 50.0_r * Real(i),
                         .middle = 86.0_r,
                         .size = 1.0_r,
                         .style = isNext ? kTextLit : kTextValue,
                         .align = kAlignCentre},
                        isNext ? HubText_GetCaret() : typed);
    }
}

} // namespace

void JoinTexts_Draw()
{
    const Real left = Qv_IsPlain() ? 0.0_r : 73.0_r;
    drawCode(left);
    if (sQv->tagJoin)
        Qv_Keypad(left + 23.0_r, 138.0_r, kTagCodeKeypad, 34.0_r);
    else
        Qv_Keypad(left + 23.0_r, 124.0_r, kCodeKeypad, 34.0_r); // it has a row more
}

void AddressTexts_Draw()
{
    const bool showsHint = !sQv->addressLen && std::strcmp(HubText_GetCaret(), "_") != 0;
    if (showsHint)
        HubText_Draw({.x = 40.0_r, .middle = 82.0_r, .size = 0.6_r, .room = 290.0_r, .style = kTextDim},
                     "THE OWNER'S ADDRESS:PORT");
    else
        HubText_DrawTyped({.x = 40.0_r, .middle = 82.0_r, .size = 0.7_r, .room = 290.0_r, .style = kTextValue},
                          sQv->address);
    HubText_Draw({.x = 26.0_r, .middle = 56.0_r, .size = 0.46_r, .room = 320.0_r}, "NO :PORT TYPED: PORT 7000");
    Qv_Keypad(24.0_r, 122.0_r, kAddressKeypad, 31.0_r);
}

void SearchingTexts_Draw()
{
    if (sQv->search.kind == kSearchQuick)
        drawQuickSearch();
    else if (sQv->search.kind == kSearchOwnRoom)
        drawOwnRoom();
    else
        drawJoining();

    TextPlace bottom = {.x = 262.0_r, .middle = 310.0_r, .size = 0.54_r, .room = 158.0_r, .align = kAlignCentre};
    const char *format = sQv->search.kind == kSearchQuick ? "SEARCHING...  %d:%02d" : "WAITING...  %d:%02d";
    if (!sQv->rivalFound)
        return HubText_DrawRaw(bottom, HubText_GetClock(format, sQv->search.frames).text);
    bottom.style = kTextGood;
    HubText_Draw(bottom, "YOUR RIVAL IS HERE!");
}
