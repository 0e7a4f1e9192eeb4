/*
 * Holds the steps that the hub's screens share, acting for the most part on the one state sQv.
 * Notices and update messages are copied there with the number of frames they stay, and leaving is
 * a flag, an exit code and a started fade. Screens should be changed through Qv_SetMode, which
 * also switches text input and clears what belongs to the old screen.
 */
#include "menus/hub/hub.h"

#include "core/environment.h"
#include "core/settings.h"
#include "menus/hub_typing.h"
#include "menus/screen.h"
#include "menus/screen_texts.h"
#include "net/session.h"
#include "online/profile.h"
#include "sys/pads/pad.h"
#include "text/cut.h"
#include "ui/accessibility.h"

#include <cstdio>
#include <cstring>

bool Qv_IsPlain()
{
    return sTagHomeEntry == kSectionHub;
}

bool Qv_IsTesting()
{
    return Port_GetEnv("KLX_RENDER_TEST") != nullptr;
}

bool Qv_UsesService()
{
    return (Qv_IsPlain() || sQv->section == kSectionOnline) && !Qv_IsTesting();
}

bool Qv_Pressed(u32 gameButtons)
{
    return gPad[0].gamePressed & gameButtons;
}

void Qv_Notice(const char *text)
{
    constexpr i32 kNoticeFrames = 150;
    Text_Copy(sQv->notice, sizeof sQv->notice, PortText_Line(text));
    sQv->noticeFrames = kNoticeFrames;
}

void Qv_Refuse(const char *why)
{
    Screen_PlaySound(kScreenCancel);
    Qv_Notice(why);
}

void Qv_Say(const char *text)
{
    constexpr i32 kUpdateFrames = 600;
    Text_Copy(sQv->updateText, sizeof sQv->updateText, PortText_Line(text));
    // An empty text takes the message away at once.
    sQv->updateFrames = *text ? kUpdateFrames : 0;
}

void Qv_Leave(i32 exitCode)
{
    sQv->leaving = 1;
    sQv->exitCode = exitCode;
    Screen_FadeOut();
}

void Qv_SetTyping(i32 on)
{
    sQv->typing = on;
    PortQvo_TextMode(on);
}

void Qv_SetMode(i32 screen)
{
    // Done before the early return, so typing is switched even when the screen stays the same.
    Qv_SetTyping(screen == kHubJoin || screen == kHubName || screen == kHubAddress);
    if (screen == sQv->screen)
        return;
    if (sQv->screen == kHubHome)
        PortQvo_CommunityBounds(0, 0, 0, 0, 0);
    sQv->screenFrames = 0;
    if (screen == kHubTagRoom)
        sQv->noticeFrames = sQv->notice[0] = 0;
    sQv->screen = screen;
}

void Qv_OpenName(i32 isRequired)
{
    const char *name = Port_NetNameGet();
    // Where a name is required, the default one does not count as chosen and the field starts
    // empty.
    const bool startsEmpty = isRequired && std::strcmp(name, "Player") == 0;
    Text_Copy(sQv->name, sizeof sQv->name, startsEmpty ? "" : name);
    sQv->nameLen = Ps_Len(sQv->name);
    sQv->nickRequired = isRequired;
    sQv->nickPending = 0;
    sQv->keyCol = sQv->keyRow = 0;
    Qv_SetMode(kHubName);
}

i32 Qv_NicknameCanPlay()
{
    const i32 state = sQv->nickState;
    if (Qv_IsTesting() || state == kNicknameReady || state == kNicknameDisabled || state == kNicknameOptional)
        return 1;
    // A failed check is started again, but this call still refuses; the player has to try once
    // more.
    if (state == kNicknameError) {
        Port_OnlineNicknameBegin();
        Qv_Notice("Could not verify your nickname. Try again.");
    } else {
        Qv_Notice("Checking your online nickname...");
    }
    return 0;
}

void Qv_OpenPrivacy(i32 back, i32 isTournament)
{
    sPrivacyBack = back;
    sPrivacyTournament = isTournament;
    sPrivacyRow = 0;
    Qv_SetMode(kHubAccess);
    Screen_PlaySound(kScreenConfirm);
}

void Qv_SaveLobbySettings()
{
    Port_SettingSave("qvo_battle", sQv->battle);
    Port_SettingSave("qvo_time", sQv->timeLimit);
    Port_SettingSave("net_speed_host", sQv->speed);
    Port_SettingSave("net_port", sQv->port);
    Port_SettingSave("net_delay2", sQv->inputDelay);
    Port_SettingSave("net_rollback2", sQv->rollback);
    Port_SettingsWrite();
}

i32 Qv_ReadSetting(const char *name, i32 fallback, i32 low, i32 high)
{
    const i32 value = Port_Setting(name, fallback);
    // A value out of range gives the fallback, not the nearest limit: 12 in a range of 0 to 10
    // with a fallback of 3 gives 3.
    return value < low || value > high ? fallback : value;
}

void Qv_FighterName(char *out, i32 size, i32 character)
{
    if (!Port_CachedFighterName(static_cast<u32>(character), out, size))
        std::snprintf(out, static_cast<size_t>(size), "%d", character);
}

// Fills in a translated format: the first %s takes first, later ones take others, and %d takes the
// number. "%s - %s (%d)" with A, B and 3 gives "A - B (3)".
void Qv_Subst(char *out, i32 size, const char *format, const char *first, const char *others, i32 number)
{
    char figures[12];
    std::snprintf(figures, sizeof figures, "%d", number);
    char filled[512];
    size_t used = 0;
    const auto append = [&](std::string_view piece) {
        // One byte is kept for the terminator, and a piece that does not fit is cut.
        const std::string_view fitting = Text_Fit(piece, sizeof filled - 1 - used);
        std::memcpy(filled + used, fitting.data(), fitting.size());
        used += fitting.size();
    };
    for (const char *at = PortText_Line(format); *at; at++) {
        const char kind = *at == '%' ? at[1] : 0;
        if (kind == 's') {
            append(first ? first : "");
            first = others;
        } else if (kind == 'd') {
            append(figures);
        } else {
            append({at, 1});
        }
        // Steps over the second character of %s, %d and %%; for %% the single sign has just been
        // appended. Another letter after a percent sign stays as it is.
        at += kind == 's' || kind == 'd' || kind == '%';
    }
    filled[used] = 0;
    // Built in a buffer of its own first, so out may be one of the given texts.
    Text_Copy(out, static_cast<size_t>(size), filled);
}
