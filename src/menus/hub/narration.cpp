// The hub for players who hear it: its title, where the cursor is, what is typed, and notices.
#include "menus/hub/hub.h"
#include "menus/hub/parts.h"
#include "menus/hub/tag/room.h"
#include "menus/hub/view.h"

#include "menus/screen_texts.h"
#include "net/session.h"
#include "peer/tag_lobby.h"
#include "speech/speech.h"
#include "text/cut.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

namespace {

constexpr i32 kTextSize = 1024; // some pages are read out

i32 sSpokenScreen;
i32 sSessionsEnded; // goes back with the game, so it differs after a match
char sSpokenFocus[kTextSize], sSpokenTyped[64], sSpokenWayIn[64];
i32 sSpokenNews, sSpokenRoomLines;
char sSpokenSeat[kTextSize];
char sCaption[512];
i32 sCaptionFrames; // that it has been there

const char *getTyped()
{
    switch (sQv->screen) {
    case kHubJoin:
        return sQv->search.code;
    case kHubName:
        return sQv->name;
    case kHubLobby:
        return sQv->lobbyChat ? sQv->lobbyChatText : "";
    default:
        return "";
    }
}

void append(char *out, const char *text)
{
    const size_t used = std::strlen(out);
    Text_Copy(out + used, kTextSize - used, text);
}

void describeTyped(char *out, const char *typed)
{
    const bool isCode = sQv->screen == kHubJoin;
    Ps_Copy(out, isCode ? "Code: " : sQv->screen == kHubLobby ? "Chat: " : "Name: ", kTextSize);
    if (!*typed)
        Ps_Cat(out, "empty", kTextSize);
    if (!isCode)
        return append(out, typed);
    for (; *typed; typed++) {
        const char letter[] = {*typed, typed[1] ? ' ' : '\0', 0};
        append(out, letter);
    }
}

// Returns whether there were any.
bool speakChanges(const char *focus, const char *typed, bool interrupts)
{
    char text[kTextSize] = "";
    if (sQv->screen != sSpokenScreen) {
        Ps_Copy(text, kHubScreenTable[sQv->screen].title, kTextSize);
    } else if (sQv->typing && std::strcmp(typed, sSpokenTyped) != 0) {
        describeTyped(text, typed);
    }
    if (sQv->screen != sSpokenScreen || std::strcmp(focus, sSpokenFocus) != 0) {
        append(text, *text && *focus ? ". " : "");
        append(text, focus);
    }
    if (*text)
        PortA11y_Say(text, interrupts);
    return *text;
}

// In a tag-team room the focus is the whole room.
void speakSeat(bool interrupts)
{
    char seat[kTextSize] = "";
    if (sQv->screen == kHubTagRoom && sQv->chatOpen)
        Ps_Copy(seat, "ROOM CHAT", kTextSize);
    else if (sQv->screen == kHubTagRoom)
        TagRoom_SayCursor(seat, kTextSize);
    if (*seat && std::strcmp(seat, sSpokenSeat) != 0)
        PortA11y_Say(seat, interrupts);
    Text_Copy(sSpokenSeat, sizeof sSpokenSeat, seat);
}

// The text in the message window, once the player has stopped there.
void speakCaption()
{
    constexpr i32 kSettled = 30;
    const char *caption = Qv_GetCaption();
    if (!caption) // he hears the lobby's news, and not the same help after them
        return;
    if (std::strcmp(caption, sCaption) != 0) {
        Text_Copy(sCaption, sizeof sCaption, caption);
        sCaptionFrames = 0;
    } else if (++sCaptionFrames == kSettled) {
        PortA11y_Say(sCaption, 0);
    }
}

void speakLine(const char *name, const char *line)
{
    char text[kTextSize];
    if (*name)
        std::snprintf(text, sizeof text, "%s: %s", name, line);
    else
        Qv_LobbyLine(text, kTextSize, line);
    PortA11y_Say(text, 0);
}

// The lobby's news that have come since the player was here. Each lobby counts its own.
void speakNews()
{
    if (sQvLv.state != LobbyView::kOpen)
        sSpokenNews = 0;
    else if (sQv->screen == kHubLobby) {
        const i32 count = std::min(sQvLv.newsTotal - sSpokenNews, sQvLv.newsCount);
        for (i32 i = sQvLv.newsCount - count; i < sQvLv.newsCount; i++)
            speakLine(sQvLv.newsNames[i], sQvLv.newsTexts[i]);
        sSpokenNews = sQvLv.newsTotal;
    }
}

void speakRoomChat()
{
    const i32 total = Port_TagChatTotal(), count = Port_TagChatCount();
    if (total < sSpokenRoomLines) // another room
        sSpokenRoomLines = 0;
    if (sQv->screen != kHubTagRoom)
        return;
    for (i32 line = std::max(count - (total - sSpokenRoomLines), 0); line < count; line++)
        PortA11y_Say(Port_TagChatLine(line), 0);
    sSpokenRoomLines = total;
}

// The owner tells the others how to come, so he hears it as soon as it is there.
void speakWayIn()
{
    const bool isOwnLobby = sQv->screen == kHubLobby && sQvLv.state == LobbyView::kOpen && sQvLv.isOwner;
    const bool isOwnRoom = sQv->screen == kHubTagRoom && !sQv->quickHumans && Port_TagHost() && TagRoom_IsOnline();
    const char *way = isOwnLobby ? Qv_LobbyWayIn() : isOwnRoom ? Port_TagCode() : "";
    if (std::strcmp(way, sSpokenWayIn) == 0)
        return;
    Text_Copy(sSpokenWayIn, sizeof sSpokenWayIn, way);
    const bool isCode = isOwnRoom || *sQvLv.code;
    const std::string name = PortText_Line(isOwnRoom ? "ROOM CODE" : isCode ? "LOBBY CODE" : "ON YOUR NETWORK");
    if (*way)
        PortA11y_Say((name + ": " + (isCode ? Qv_Spell(way) : way)).c_str(), 0);
}

} // namespace

std::string Qv_Spell(const char *code)
{
    std::string letters;
    for (const char *at = code; *at; at++)
        letters += at == code ? std::string(1, *at) : std::string{' ', *at};
    return letters;
}

void Hub_Narrate()
{
    constexpr i32 kNoScreen = -1, kNewNotice = 150;
    const i32 ended = Port_NetSessionsEnded();
    const bool isBack = std::exchange(sSessionsEnded, ended) != ended; // and hears why before he hears where he is
    if (sQv->frame == 0 || isBack) {
        sSpokenScreen = kNoScreen;
        sCaption[0] = sSpokenSeat[0] = 0;
    }

    char focus[kTextSize] = "";
    kHubScreenTable[sQv->screen].focus(focus, kTextSize);
    const char *typed = getTyped();
    const bool hasSpoken = speakChanges(focus, typed, !isBack);
    speakSeat(!hasSpoken);
    sSpokenScreen = sQv->screen;
    Text_Copy(sSpokenFocus, sizeof sSpokenFocus, focus);
    Text_Copy(sSpokenTyped, sizeof sSpokenTyped, typed);

    if (sQv->noticeFrames == kNewNotice)
        PortA11y_Say(sQv->notice, 0);
    speakCaption();
    speakNews();
    speakRoomChat();
    speakWayIn();
}
