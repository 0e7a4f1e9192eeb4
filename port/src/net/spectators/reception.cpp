/*
 * Gets this game into a host's match as a spectator. Spectator_Connect repeats a greeting until a
 * setup has come; meanwhile Reception_Take stores the host's answers in sReception, and the loop
 * reads them there. An accepted setup sets sNet.isConnected and so ends the loop, while a refusal,
 * the match's end or a time limit goes to Match_StartFailed. Spectator_Ask and Spectator_Answer
 * work without that state: one sends a greeting that only asks, the other turns a reply into an
 * answer for its caller.
 */
#include "net/spectators/reception.h"

#include "core/timing.h"
#include "net/link/link.h"
#include "net/lobby_match.h"
#include "net/match/fingerprint.h"
#include "net/match/leave.h"
#include "net/match/match.h"
#include "net/match/receive.h"
#include "net/match/rules.h"
#include "net/match/timing.h"
#include "net/spectators.h"
#include "net/spectators/packets.h"
#include "net/spectators/watching.h"

#include <algorithm>
#include <cstdio>

namespace {

struct Reception {
    bool isToWait;
    u32 refusal; // WatchRefusal
    u32 blanks;  // that the host has
};
Reception sReception;

// The first good setup counts. Greetings repeat every 200 ms, so more than one may come, and a
// later one must not change the seed or the rules of a match that already runs.
void takeSetup(const Datagram &datagram)
{
    if (sNet.isConnected || datagram.length < sizeof(WatchSetupPacket))
        return;
    const auto setup = Packet_Read<WatchSetupPacket>(datagram);
    if (setup.one != 1 || setup.version != kNetVersion) {
        sReception.refusal = static_cast<u32>(WatchRefusal::kOtherVersion);
        return;
    }
    // Compared unsigned, before the cast, so a huge value can't turn into a negative delay: it
    // becomes 2 like the others above the limit.
    sNet.delay = setup.delay <= kMostDelay ? static_cast<i32>(setup.delay) : 2;
    sRules = setup.rules;
    sNet.seed = setup.seed;
    for (i32 seat = 0; seat < 2; seat++) {
        sNet.options[seat] = setup.options[seat];
        sNet.names[seat] = setup.names[seat];
    }
    sReception.blanks = setup.blanks;
    // Ends the loop in Spectator_Connect and lets takeData accept blanks, so it comes after the
    // rest is filled in.
    sNet.isConnected = true;
}

// The texts stand in the order of WatchRefusal, less kNone: 3 (kFull) takes index 2. 0 and numbers
// past the table take the first text.
const char *textOf(u32 refusal)
{
    static constexpr const char *kTexts[] = {
        "The host's game is a different version: watching needs the same release as the host's.",
        "The host's game data are not the same as yours (a modified disc image or mods on one side): you cannot watch "
        "this match.",
        "This match already has as many spectators as it can take (6).",
        "The host does not let anyone watch its matches.",
        "This match cannot be watched (it was not started from the online menus).",
        "That is the address of the player who joined, not of the host: spectators connect to the host.",
        "This match is a lobby's: join the lobby (its code, or its owner's address) to watch it."};
    return kTexts[refusal >= 1 && refusal <= std::size(kTexts) ? refusal - 1 : 0];
}

[[noreturn]] void refuseToWatch(const char *why)
{
    std::fprintf(stderr, "klw: net: spectating: %s\n", why);
    Match_StartFailed(why);
}

void spec_hello_send(NetAddress host, bool onlyAsks)
{
    auto hello = Packet_New<WatchPacket>();
    hello.one = 1;
    hello.version = kNetVersion;
    if (fprint_mine(&hello.fingerprint))
        hello.fingerprintMark = FingerprintPacket::kMark;
    hello.name = Name_Field(PlayerName(Port_NetNameGet()));
    hello.flags = onlyAsks ? WatchPacket::kOnlyAsks : 0;
    NetIo_Send(hello, host);
}

} // namespace

bool Reception_Take(const Datagram &datagram, u32 type)
{
    // A refusal of 0 is raised to 1, since the loop in Spectator_Connect takes 0 for no refusal.
    if (type == kPacketWatchSetup)
        takeSetup(datagram);
    else if (type == kPacketWatchWait)
        sReception.isToWait = true;
    else if (type == kPacketWatchRefusal && datagram.length >= sizeof(WatchRefusalPacket))
        sReception.refusal = std::max(Packet_Read<WatchRefusalPacket>(datagram).value, 1u);
    // Tells whether the type is known, not whether the packet was used: a setup that is too short
    // or too late gives true as well.
    return (type >= kPacketWatchWait && type <= kPacketWatchSetup) || type == kPacketWatchSeat;
}

void Spectator_Connect()
{
    const Stopwatch connecting;
    sReception = {};
    for (Repeat greeting; !sNet.isConnected;) {
        if (greeting.isDue(200))
            spec_hello_send(sNet.peer, false);
        if (!receive())
            net_idle_wait();
        if (sSession) {
            Watching_ShowBanner(sReception.isToWait ? "The host's match has not begun yet. Waiting for it..."
                                                    : "Joining the match as a spectator...");
            if (sNet.end >= kLobbyEnds)
                Match_Gone();
            Watching_LeaveIfAsked(sNet.tick); // the host's match may be minutes away
        }
        if (sReception.refusal)
            refuseToWatch(textOf(sReception.refusal));
        if (Watching_HasEnded())
            refuseToWatch("The match has ended.");
        // Both limits count from the start of connecting; being told to wait doesn't restart the
        // clock.
        if (sReception.isToWait && connecting.reached(120'000))
            refuseToWatch("The host's match did not begin in two minutes.");
        if (!sReception.isToWait && connecting.reached(10'000))
            refuseToWatch(kNoHostToWatch);
    }
    std::fprintf(stderr,
                 "klw: net: spectating \"%s\" vs \"%s\": the host has %u blanks of the match; game speed %d%%\n",
                 sNet.names[0].text, sNet.names[1].text, sReception.blanks, Rules_Speed(sRules));
    sNet.window = 0;
    sNet.connectedFor.restart();
    Names_Show();
    Watching_Start(sReception.blanks);
    if (Lobby_ServesSpectators())
        Spectators_Open();
}

void Spectator_Ask(NetAddress host)
{
    spec_hello_send(host, true);
}

// Sets *refusal for kRefused alone; otherwise the caller's pointer stays as it was.
WatchAnswer Spectator_Answer(const Datagram &datagram, const char **refusal)
{
    switch (Packet_Type(datagram)) {
    case kPacketWatchWait:
        return WatchAnswer::kWait;
    case kPacketWatchSetup:
    case kPacketWatchSeat:
        return WatchAnswer::kMayWatch;
    case kPacketWatchRefusal:
        *refusal = textOf(Packet_Read<WatchRefusalPacket>(datagram).value);
        return WatchAnswer::kRefused;
    }
    return WatchAnswer::kNone;
}
