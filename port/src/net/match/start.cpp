/*
 * Brings two copies of the game to a match that can run. net_start clears the state of the last
 * match, takes over or opens the socket, and then loops: calls go out at intervals while pump
 * takes in packets, and the loops watch sNet for what has changed. The host measures the line and
 * sends its terms; the joiner sends its data fingerprint and takes those terms over. A spectator
 * leaves this path once the socket and the address are known. The steps after a Match_StartFailed
 * count on its not returning.
 */
#include "net/match/start.h"

#include "console/pads.h"
#include "core/environment.h"
#include "core/files/build_identity.h"
#include "core/input/release.h"
#include "gs/interpolation/hold_frame.h"
#include "net/chat.h"
#include "net/link/bad_line.h"
#include "net/link/link.h"
#include "net/lobby.h"
#include "net/lobby_match.h"
#include "net/match/banner.h"
#include "net/match/checks.h"
#include "net/match/choices.h"
#include "net/match/exchange.h"
#include "net/match/figures.h"
#include "net/match/fingerprint.h"
#include "net/match/handshake.h"
#include "net/match/inputs.h"
#include "net/match/leave.h"
#include "net/match/receive.h"
#include "net/match/rules.h"
#include "net/match/timing.h"
#include "net/match/voice_key.h"
#include "net/matchmaking.h"
#include "net/net_io.h"
#include "net/rollback.h"
#include "net/spectators.h"
#include "platform/name_look_up.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr u64 kLongestSearch = 120'000;

void log(const char *format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::fputs("klw: net: ", stderr);
    std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
    va_end(arguments);
}

void requireData()
{
    if (Port_DataFingerprintNeed() == 1)
        return;
    log("no match without this game's data: %s", Port_DataFingerprintText());
    Match_StartFailed(Port_DataFingerprintText());
}

void openSocket()
{
    // What the program itself put into sNext wins; the environment only fills what is empty, as in
    // a copy that was just started.
    if (const char *port = Port_GetEnv("KLW_NET_LOCALPORT"); port && !sNext.localPort)
        sNext.localPort = static_cast<u16>(std::atoi(port));
    if (const char *punch = Port_GetEnv("KLW_NET_PUNCH"); punch && !sNext.punches[0])
        sNext.punches[0] = NetAddress_Parse(punch).value_or(NetAddress());

    // Noted before the move, which takes the socket out of sNext. From here on the flag keeps
    // hostAt and joinAt from opening another.
    sNet.isHandedOver = sNext.socket.isOpen();
    if (sNet.isHandedOver)
        Match_MoveSocket(&sNext.socket, &sSock);
}

void hostAt(const char *port)
{
    if (!sNet.isHandedOver && !sSock.open(static_cast<u16>(std::atoi(port)))) {
        log("cannot use port %s", port);
        Match_StartFailed("This port is in use. Choose another one.");
    }
    log("hosting on port %s (player 1), waiting for the other player...", port);
}

// A name is looked up while the window stays alive.
std::optional<NetAddress> find(const std::string &host, u16 port)
{
    if (const auto address = NetAddress_Parse(host, port))
        return address;
    const NameLookUp answer(host, port);
    while (!answer.isOver()) {
        Gs_HoldFrame();
        net_idle_wait();
    }
    return answer.address();
}

void joinAt(const std::string &place)
{
    // The last colon splits, so the host part may hold colons itself: a:b:7000 gives a:b and port
    // 7000.
    const size_t colon = place.rfind(':');
    if (colon == place.npos) {
        log("KLW_NET_JOIN wants <address>:<port>");
        Match_StartFailed("That address is not known.");
    }
    const std::string host = place.substr(0, colon);
    const auto address = find(host, static_cast<u16>(std::atoi(place.c_str() + colon + 1)));
    if (!address) {
        log("unknown address %s", host.c_str());
        Match_StartFailed("That address is not known.");
    }
    sNet.peer = *address;
    if (!sNet.isHandedOver && !sSock.open(sNext.localPort)) {
        log("cannot use port %u", sNext.localPort);
        Match_StartFailed("This port is in use. Choose another one.");
    }
    if (Lobby_Active())
        log(sMode == kJoiner ? "joining the lobby's match (player 2)..."
                             : "watching the lobby's match (a spectator)...");
    else if (sNext.localPort)
        log(sMode == kJoiner ? "joining the host found by the matchmaking service (player 2)..."
                             : "watching the match of the host found by the matchmaking service (a spectator)...");
    else
        log(sMode == kJoiner ? "joining %s (player 2)..." : "watching the match of %s (a spectator)...", place.c_str());
}

// Takes what has come, and keeps the window alive meanwhile.
void pump()
{
    const bool any = receive();
    // Only a session shows the banner and holds the picture here. An end at kLobbyEnds or above
    // takes effect after that frame.
    if (sSession) {
        session_banner();
        Gs_HoldFrame();
        if (sNet.end >= kLobbyEnds)
            Match_Gone();
    }
    if (sNet.isOtherVersion) {
        log("the other player's game is another version; both need the same release");
        Match_StartFailed("The other player's game is a different version.");
    }
    // Waits only when nothing came, so packets that queue up are taken without a pause between
    // them.
    if (!any)
        net_idle_wait();
}

void callOther()
{
    if (sMode == kJoiner) {
        Handshake_Greet(sNet.peer);
        if (sNext.otherAddress)
            Handshake_Greet(sNext.otherAddress);
        return;
    }
    // The host sends nothing but punches, to the addresses it was given, so that its own router
    // lets the joiner's packets in. Without any address it just waits.
    for (const NetAddress punch : sNext.punches)
        if (punch)
            NetIo_Send(Packet_New<PunchPacket>(), punch);
}

// What is pressed now must neither wait for the screen that follows nor reach it.
bool wantsToLeave()
{
    PadRecord pad = kNeutralPad;
    Port_PadRead(0, &pad);
    // A cleared bit means pressed, so a set Start bit is a button at rest. The pad starts as
    // neutral, so that a read that fills nothing in doesn't count as a press.
    if (pad.buttons & kPadStart || !Banner_OffersToLeave())
        return false;
    PortInput_Swallow();
    PortInput_SwallowKeys();
    return true;
}

void leave()
{
    if (Lobby_ServesSpectators()) // its owner: nobody plays without him
        Port_LobbyDo(kLobbyBack, 0, 0);
    else
        NetIo_End(kLobbyEnds, Lobby_Active() ? nullptr : "You left the match.");
}

void connect()
{
    const Stopwatch searching;
    // Calls are repeated every 100 milliseconds, since a single packet may be lost; pump takes in
    // the answer that ends the loop.
    for (Repeat calling; !sNet.isConnected;) {
        if (calling.isDue(100))
            callOther();
        if (wantsToLeave())
            leave();
        pump();
        if (searching.reached(kLongestSearch)) {
            log("nobody answered in two minutes");
            Match_StartFailed("Nobody answered in two minutes.");
        }
    }
}

// Sends until it is done or the time is over.
template <class Done, class Send>
void repeat(u64 milliseconds, Done done, Send send)
{
    // Doesn't tell how it ended: it returns when done or out of time, and the caller has to test
    // again. done is asked before each send, so nothing more goes out once it holds.
    const Stopwatch trying;
    for (Repeat sending; !done() && !trying.reached(milliseconds);) {
        if (sending.isDue(50))
            send();
        pump();
    }
}

bool knowsOthersData()
{
    return sNet.othersData != OthersData::kUnknown || !fp_required();
}

void agree()
{
    // The host is done when its config was taken, the joiner when a config has set its terms.
    const auto hasTiming = [] { return sMode == kHost ? sNet.isConfigTaken : sNet.terms == NetSession::kFromConfig; };
    const auto isAgreed = [&] { return hasTiming() && knowsOthersData(); };
    if (sMode == kHost) {
        NetTiming_Measure(pump);
        NetTiming_Choose();
        repeat(4'000, isAgreed, Handshake_SendConfig);
    } else {
        // Must outlast the host, who may measure for up to 1750 milliseconds and then send for
        // 4000: 5750 in all, under these 6000.
        repeat(6'000, isAgreed, [] { fprint_send(sNet.peer); });
    }
    // Without adaptive timing a config that never came is no failure, and the match goes on with
    // the values already set.
    if (sNet.isAdaptive && !hasTiming()) {
        std::fputs("klx: net: adaptive timing setup did not finish\n", stderr);
        Match_StartFailed("Could not agree on connection settings. Try joining again.");
    }
}

// The joiner plays as the host says, unless he wanted something else.
void takeHostsTiming()
{
    sNet.terms = NetSession::kFromConfig; // whatever still comes changes nothing
    // The cast turns a negative delay into a huge number, so one comparison checks both ends. A
    // delay fixed by the environment stays.
    if (!Choices_Fixed("KLW_NET_DELAY") && static_cast<u32>(sNet.hostDelay) <= kMostDelay)
        sNet.delay = sNet.hostDelay;
    // A window asked for in advance stays too, and a copy that can't roll back uses 0 whatever the
    // host sent.
    if (!Choices_Fixed("KLW_NET_ROLLBACK") && sNext.window < 0 && static_cast<u32>(sNet.hostWindow) <= kMostWindow)
        sNet.window = Port_RollCan() ? sNet.hostWindow : 0;
}

void logAdaptiveTiming()
{
    NetTimingQuality quality;
    if (Port_NetTimingStats(&quality)) {
        std::fprintf(stderr,
                     "klx: net: adaptive timing: rtt_p50_ms=%d rtt_p90_ms=%d missed=%d/%d delay=%d rollback=%d\n",
                     quality.medianPing, quality.highPing, quality.missed, quality.sent, sNet.delay, sNet.window);
    }
}

void requireSameData()
{
    // Data known to differ stops the match even where no fingerprint is required; unknown data
    // stops it only where one is.
    if (sNet.othersData == OthersData::kDiffer) {
        Match_StartFailed(
            "Your game data and the other player's are not the same (a modified disc image or mods on one "
            "side): an online match needs the same on both.");
    }
    if (!knowsOthersData()) {
        log("the other player's game sent no gameplay fingerprint: no match (an older release)");
        Match_StartFailed("The other player's game did not say which game data it has (release 0.1.37, or it was still "
                          "checking its data): both need 0.1.38 or newer.");
    }
}

void logMatch()
{
    const char *how = !sNet.isHandedOver ? "" : Port_LobbyRelayed() ? " through the relay" : " directly";
    log("connected%s; input delay %d blanks, %s", how, sNet.delay, sNet.window ? "rollback" : "waiting for each other");
    log("game speed %d%%", Rules_Speed(sRules));
    const u32 one = sNet.options[0].low(), two = sNet.options[1].low();
    if (sNet.options[0].isThere() && sNet.options[1].isThere()) {
        log("each player's own options: player 1 camera %u shake %u, player 2 camera %u shake %u", one & 0xFF, one >> 8,
            two & 0xFF, two >> 8);
    } else {
        log("the other copy does not send its player's options (0.1.25 or earlier): both sides use the defaults");
    }
    if (sNet.window)
        log("rollback of up to %d blanks", sNet.window);
}

void begin(NetMode mode)
{
    sMode = mode;
    // sNext isn't cleared along with it, as it holds the port, the addresses and the socket
    // prepared for this very session.
    sNet = {};
    sHeard = {};
    sMe = mode == kJoiner;
    sNext.hasBeenHandedOver = false;
    // Copies the emptied names, so that other threads stop seeing the last match's.
    Names_Show();
    Banner_Forget();
    VoiceKey_Forget();
    PortChat_Reset();
    Checks_Begin();
    Exchange_Begin();
    Figures_Begin();
    NetTiming_Begin();
    Spectators_Begin();
    BadLine_Begin();
    Bye_Begin();
}

} // namespace

void net_start(NetMode mode, const char *place)
{
    begin(mode);
    // Must follow begin, whose reset of sNet would wipe isHandedOver.
    openSocket();
    requireData();
    Choices_Make();
    if (mode == kHost)
        hostAt(place);
    else
        joinAt(place);
    if (mode == kSpectator)
        return Spectator_Connect();

    connect();
    agree();
    if (mode == kJoiner)
        takeHostsTiming();
    // Comes after takeHostsTiming, so the delay and window it prints are the final ones.
    logAdaptiveTiming();
    requireSameData();
    Inputs_Begin();
    sNet.connectedFor.restart();
    if (mode == kHost || Lobby_ServesSpectators())
        Spectators_Open();
    Names_Show();
    logMatch();
    Port_TestSlow(kSlowSessionStart);
}
