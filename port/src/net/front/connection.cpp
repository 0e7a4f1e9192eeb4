// Both sides greet each other until one hears the other.
#include "core/environment.h"
#include "net/front.h"
#include "net/front/attempt.h"
#include "net/link/link.h"
#include "net/lobby/requests.h"
#include "net/match/fingerprint.h"
#include "net/relay.h"
#include "net/spectators.h"
#include "online/discovery.h"

#include <algorithm>
#include <cstdio>

namespace {

// From lobbies, to strangers who expected a match.
constexpr u32 kPacketLobbyHere = kPacketFirstOfLobby + 10;

// A name's address comes later.
bool hasAddress()
{
    // Without a look-up there is nothing to wait for: the address was given as such, or this is a
    // host who waits to be greeted.
    if (!sAttempt.lookUp)
        return true;
    if (!sAttempt.lookUp->isOver())
        return false;
    const auto address = sAttempt.lookUp->address();
    sAttempt.lookUp.reset();
    // The time limit counts from the first greeting, not from the start of a slow look-up.
    sAttempt.since.restart();
    if (address)
        sAttempt.candidates = {{*address, false}};
    else
        Attempt_Fail(kSearchNotStarted);
    return address.has_value();
}

// Each mode has its own greeting: a spectator asks to watch, a host sends a punch, and a joiner
// says hello. The joiner's fingerprint goes out ahead of the hello, because a host who takes the
// hello is connected and stops reading here.
void greet(NetAddress to)
{
    if (sAttempt.mode == kSpectator)
        return Spectator_Ask(to);
    if (sAttempt.mode == kHost)
        return NetIo_Send(Packet_New<PunchPacket>(), to);
    auto hello = Packet_New<ShortHelloPacket>();
    hello.version = kNetVersion;
    hello.mark = ShortHelloPacket::kMark;
    fprint_send(to);
    NetIo_Send(hello, to);
}

// The direct ways come first.
void greetAll()
{
    // With KLW_RELAY_ONLY and the service, relays are greeted at once and direct addresses not at
    // all. Otherwise direct ones are greeted from the start and relays join them after
    // kOnlyDirectFor, 3 seconds.
    const bool relayOnly = Port_GetEnv("KLW_RELAY_ONLY") && sAttempt.usesService;
    for (const HostCandidate &candidate : sAttempt.candidates)
        if (candidate.isRelay ? relayOnly || sAttempt.since.reached(kOnlyDirectFor) : !relayOnly)
            greet(candidate.address);
    if (sAttempt.usesService && sAttempt.mode == kHost)
        NetIo_WatchService();
}

void connectTo(NetAddress peer)
{
    const auto isRelay = [peer](const HostCandidate &candidate) {
        return candidate.isRelay && candidate.address == peer;
    };
    // Through the service the answer may come from a port nobody listed, so its sender counts.
    // Otherwise the address that the player gave is kept.
    sAttempt.met = sAttempt.usesService ? peer : sAttempt.candidates[0].address;
    sNext.isRelayed = std::ranges::any_of(sAttempt.candidates, isRelay);
    sAttempt.state = kSearchConnected;
}

template <class Record>
bool isOtherVersion(const Datagram &datagram)
{
    // The length is tested first, so that a datagram too short for the version counts as another
    // version and isn't read.
    return datagram.length < sizeof(ShortAnswerPacket) || Packet_Read<Record>(datagram).version != kNetVersion;
}

void takeHello(const Datagram &datagram)
{
    if (isOtherVersion<ShortHelloPacket>(datagram)) {
        // The state stays as it is: a host notes the stranger for Port_LobbyOther and goes on
        // waiting for somebody who fits.
        sAttempt.isOtherVersionThere = true;
        return;
    }
    auto answer = Packet_New<ShortAnswerPacket>();
    answer.version = kNetVersion;
    fprint_send(datagram.from);
    // Datagrams can get lost, and after this the host is connected and answers no further hello
    // from here, so the answer goes out three times.
    for (i32 i = 0; i < 3; i++)
        NetIo_Send(answer, datagram.from);
    if (sAttempt.usesService) {
        // The session gets the address from which the hello really came, which may differ from
        // what the service had listed.
        sNext.punches[0] = datagram.from;
        sNext.isRelayed = Relay_IsPeer(datagram.from);
    }
    sAttempt.state = kSearchConnected;
}

void takeAnswer(const Datagram &datagram)
{
    if (isOtherVersion<ShortAnswerPacket>(datagram))
        sAttempt.state = kSearchOtherVersion;
    else
        connectTo(datagram.from);
}

void takeFingerprint(const Datagram &datagram)
{
    if (datagram.length < sizeof(FingerprintPacket) || !fprint_differs(Packet_Read<FingerprintPacket>(datagram)))
        return;
    // The host stops after this, so he sends his own fingerprint first; from it the joiner can see
    // the difference, too, instead of waiting for an answer.
    if (sAttempt.mode == kHost)
        fprint_send(datagram.from);
    Attempt_Fail(kSearchRefused, "Your game data and the other player's are not the same (a modified disc image or "
                                 "mods on one side): an online match needs the same on both.");
}

void takePunch(const Datagram &datagram)
{
    // The reply has a timer of its own, so punches that arrive in quick succession cause at most
    // one greeting per interval.
    if (sAttempt.usesService && NetIo_HostPunch(datagram.from, sAttempt.candidates) &&
        sAttempt.punchReply.isDue(kGreetingInterval))
        greet(datagram.from);
}

void takeLobby(const Datagram &datagram)
{
    // Whoever came through the service expects a match, not a lobby. Without it there is exactly
    // one candidate by now, and the sender must equal it, port included.
    if (sAttempt.usesService || datagram.from != sAttempt.candidates[0].address)
        return;
    sAttempt.state = kSearchInLobby;
    Lobby_JoinAddress(datagram.from);
}

void takeWatchAnswer(const Datagram &datagram)
{
    const char *refusal = nullptr;
    switch (Spectator_Answer(datagram, &refusal)) {
    case WatchAnswer::kNone:
        return;
    case WatchAnswer::kWait:
        // Still connecting, but checkTime no longer gives up: the match to watch may begin much
        // later.
        sAttempt.mustWait = true;
        return;
    case WatchAnswer::kMayWatch:
        return connectTo(datagram.from);
    case WatchAnswer::kRefused:
        Attempt_Fail(kSearchRefused, refusal);
    }
}

// What each mode listens to. A type without a row for the present mode is dropped by take. Both
// ends of a range belong to it, so types between kPacketWatchWait and kPacketWatchSeat reach
// takeWatchAnswer as well.
constexpr struct {
    NetMode mode;
    u32 firstType, lastType;
    void (*take)(const Datagram &datagram);
} kHandlers[] = {
    {kHost, kPacketHello, kPacketHello, takeHello},
    {kHost, kPacketFingerprint, kPacketFingerprint, takeFingerprint},
    {kHost, kPacketWatch, kPacketWatch, Spectators_AnswerEarly},
    {kJoiner, kPacketAnswer, kPacketAnswer, takeAnswer},
    {kJoiner, kPacketFingerprint, kPacketFingerprint, takeFingerprint},
    {kJoiner, kPacketPunch, kPacketPunch, takePunch},
    {kJoiner, kPacketLobbyHere, kPacketLobbyHere, takeLobby},
    {kSpectator, kPacketWatchWait, kPacketWatchSeat, takeWatchAnswer},
    {kSpectator, kPacketLobbyHere, kPacketLobbyHere, takeLobby},
};

// A host doesn't always know where the other's router lets him out. But only who was found can end the search.
bool isExpected(NetAddress address, u32 type)
{
    // A host found by the service takes a hello from any address, but a fingerprint just from a
    // known one, since a differing fingerprint makes the attempt fail.
    const bool mayBeAnybody = sAttempt.mode == kHost && (!sAttempt.usesService || type != kPacketFingerprint);
    return mayBeAnybody || Candidates_Have(address);
}

void take(const Datagram &datagram)
{
    const u32 type = Packet_Type(datagram);
    const auto *handler = std::ranges::find_if(kHandlers, [type](const auto &each) {
        return each.mode == sAttempt.mode && type >= each.firstType && type <= each.lastType;
    });
    if (handler != std::end(kHandlers) && isExpected(datagram.from, type))
        handler->take(datagram);
}

void giveUp()
{
    // The counters are atomic and can't be passed to a variadic function as they are, hence the
    // conversion to what the format expects.
    const auto count = [](const std::atomic<u32> &datagrams) { return static_cast<i32>(datagrams); };
    std::fprintf(stderr,
                 "klx: connect: timed out; role=%d candidates=%d relay-active=%d relay-candidate=%d packets-out=%d "
                 "packets-in=%d send-errors=%d\n",
                 sAttempt.mode, static_cast<i32>(sAttempt.candidates.size()), Relay_Active(),
                 std::ranges::count(sAttempt.candidates, true, &HostCandidate::isRelay) > 0, count(sTraffic.out),
                 count(sTraffic.in), count(sTraffic.outFailed));
    Attempt_Fail(kSearchUnreachable);
}

// Players who know each other's address wait for each other as long as they like.
void checkTime()
{
    constexpr u64 kLongestByService = 24'000, kLongestByAddress = 10'000;
    const bool watches = sAttempt.mode == kSpectator;
    // After 24 seconds by the service any mode fails here. By address the limit of 10 seconds
    // matters to spectators alone; hosts and joiners pass both branches below and go on.
    if (sAttempt.mustWait || !sAttempt.since.reached(sAttempt.usesService ? kLongestByService : kLongestByAddress))
        return;
    if (watches)
        Attempt_Fail(kSearchRefused, kNoHostToWatch);
    else if (sAttempt.usesService)
        giveUp();
}

} // namespace

void Connection_Follow()
{
    // While the service uses the socket, reading here could take its replies away.
    if (sAttempt.usesService && Match_SocketBusy())
        return;
    // If the others have left, Candidates_Update has set the state back to searching, and the next
    // Port_LobbyPoll continues with Search_Follow.
    if (sAttempt.usesService ? !Candidates_Update() : !hasAddress())
        return;
    if (sAttempt.greeting.isDue(kGreetingInterval))
        greetAll();
    Attempt_Read(take);
    // Being connected isn't final with the service: if KlxDiscovery_Meet says no, the search
    // resumes before Port_LobbyLaunch can see the state.
    if (sAttempt.usesService && sAttempt.state == kSearchConnected && !KlxDiscovery_Meet())
        sAttempt.state = kSearchSearching;
    if (sAttempt.state == kSearchConnecting)
        checkTime();
}
