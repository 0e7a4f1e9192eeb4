// A session from its begin to its end, as the rest of the program sees it.
#include "net/session.h"

#include "core/environment.h"
#include "core/files/memory_card.h"
#include "core/game_thread.h"
#include "core/settings.h"
#include "core/start/exit.h"
#include "net/chat.h"
#include "net/link/link.h"
#include "net/lobby_match.h"
#include "net/match/match.h"
#include "net/match/own_save.h"
#include "net/match/start.h"
#include "net/matchmaking.h"
#include "net/relay.h"
#include "net/spectators.h"

#include <array>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>

std::atomic<i32> sMode = kNotChosen;
std::atomic<i32> sMe;
std::atomic<bool> sSession;
std::atomic<bool> sVoiceAlt;
NextSession sNext;
NetSession sNet;

namespace {

std::atomic<i32> sSessionsEnded;

Shown<std::array<PlayerName, 2>> sShownNames;

void removeCard()
{
    SessionCard_Remove(SessionCard_Folder());
}

} // namespace

void Port_NetChoose()
{
    static constexpr struct {
        NetMode mode;
        const char *variable;
    } kWays[] = {{kHost, "KLW_NET_HOST"}, {kJoiner, "KLW_NET_JOIN"}, {kSpectator, "KLW_NET_SPECTATE"}};
    // The environment decides once; a later call changes nothing, even after a session has put the
    // mode back to offline.
    if (sMode != kNotChosen)
        return;
    sMode = kOffline;
    const char *voices = Port_GetEnv("KLW_NET_VOICE");
    sVoiceAlt = voices && !std::strcmp(voices, "alt");
    for (const auto &way : kWays) {
        if (const char *place = Port_GetEnv(way.variable)) {
            // Set before net_start, which blocks and reads it in pump to choose between a
            // session's handling and a plain start's.
            sSession = Port_GetEnv("KLW_NET_SESSION") != nullptr;
            return net_start(way.mode, place);
        }
    }
}

void Port_NetSessionBegin(i32 role, const char *address, i32 port)
{
    // A static's initialiser runs once, so many sessions register the removal a single time.
    [[maybe_unused]] static const bool isRegistered = (Port_AtExit(removeCard), true);
    session_card_reset();
    sVoiceAlt = own_voice_alt();
    sSession = true;
    const std::string portText = std::to_string(port);
    net_start(static_cast<NetMode>(role), (role == kHost ? portText : address + (":" + portText)).c_str());
    Port_CardFolderSet(SessionCard_Folder().c_str()); // the player's own options are read by now
}

void Port_NetSessionEnd()
{
    sSessionsEnded++;
    sNext.rivalRegion[0] = 0;
    // Asked while sMode still tells a spectator from a player; the next line wipes that. When the
    // lobby keeps the socket, it is left open here.
    const bool keepsSocket = Lobby_SessionEnded(sMode == kSpectator && Spectator_FollowsAgain());
    sMode = kOffline;
    sSession = false;
    sNet.isConnected = false;
    if (!keepsSocket) {
        Match_Cancel();
        // Is handed the socket, so it comes before the close.
        Relay_Close(&sSock);
        sSock.close();
    }
    PortChat_Reset();
    // The folder in use is switched back before the session's card is removed from under it.
    Port_CardFolderSet("");
    removeCard();
}

i32 Port_NetActive()
{
    // The modes of a running match must stand above kOffline in NetMode, as this and
    // Port_NetSession compare by order.
    return sMode > kOffline;
}

i32 Port_NetSession()
{
    return sSession && sMode > kOffline;
}

i32 Port_NetSessionsEnded()
{
    return sSessionsEnded;
}

i32 Port_NetVoiceAlt()
{
    return sVoiceAlt && Port_NetActive();
}

i32 Port_NetFixedStart()
{
    return Port_NetSession() && !Port_GetEnv("KLW_TEST_OWN_START");
}

void Names_Show()
{
    sShownNames.set(std::to_array(sNet.names));
}

// The next session changes the names, so each thread gets copies.
const char *Port_NetName(i32 seat)
{
    // The text returned lasts until the same thread asks for the same seat again. Seats wrap by
    // their lowest bit, and offline the name is empty.
    thread_local PlayerName names[2];
    names[seat & 1] = Port_NetActive() ? sShownNames.get()[seat & 1] : PlayerName();
    return names[seat & 1].text;
}

i32 Port_NetMe()
{
    return sMe;
}

u32 Port_NetSeed()
{
    return sNet.seed;
}

i32 Port_NetOwnCamera()
{
    const u32 camera = own_options().low() & 0xFF;
    return camera <= 2 ? static_cast<i32>(camera) : 0;
}

i32 Port_NetSideOptions(i32 cameraTypes[2], i32 screenShakes[2])
{
    // Both sides' options or none: with one missing, the arrays stay untouched and the caller gets
    // 0.
    if (!Port_NetActive() || !sNet.options[0].isThere() || !sNet.options[1].isThere())
        return 0;
    for (i32 seat = 0; seat < 2; seat++) {
        // The low byte is the camera, the rest the shake. 0x0102 reads as camera 2 with shake on;
        // a camera above 2 becomes 0.
        const u32 camera = sNet.options[seat].low() & 0xFF, shake = sNet.options[seat].low() >> 8;
        cameraTypes[seat] = camera <= 2 ? static_cast<i32>(camera) : 0;
        screenShakes[seat] = shake == 1;
    }
    [[maybe_unused]] static const i32 told =
        std::fputs("klw: net: a battle is set up with each side's own camera type and screen shake\n", stderr);
    return 1;
}

i32 Port_HudSwap()
{
    static const char *const given = Port_GetEnv("KLW_HUD_SWAP");
    static const bool isOwnFirst = Port_Setting("net_hud_own", 1) != 0;
    // A zero or a text without a number doesn't forbid the swap; it leaves the choice to the
    // setting.
    if (given && std::atoi(given))
        return 1;
    return isOwnFirst && Port_NetActive() && sMe == 1;
}

i32 Port_NetView()
{
    static const char *const given = Port_GetEnv("KLW_VIEW");
    static const i32 view = given ? std::atoi(given) : -1;
    // A negative value or none falls through to the mode; 3 gives seat 1.
    if (view >= 0)
        return view & 1;
    if (!Port_NetActive())
        return -1;
    if (sMode != kSpectator)
        return sMe;
    // A spectator's view from 2 up belongs to neither seat and is reported as -1.
    return Port_NetSpecView() < 2 ? Port_NetSpecView() : -1;
}
