/*
 * Finds the way into somebody else's lobby. The addresses where its owner may be come from a typed
 * place, a known address or the matchmaking service. Join_Tick greets them repeatedly until
 * Join_IsAnswered sees a state or a refusal with the nonce that the greetings carry; whoever sends
 * that state is the owner from then on. sJoin holds one attempt and begin clears it, so candidates
 * have to be set afterwards. Without an answer the attempt fails after 25 seconds.
 */
#include "net/lobby/join.h"

#include "core/environment.h"
#include "net/front.h"
#include "net/lobby/notes.h"
#include "net/lobby/opening.h"
#include "net/lobby/send.h"
#include "net/lobby/state.h"
#include "net/lobby/tournament.h"
#include "net/match/fingerprint.h"
#include "net/matchmaking/found_address.h"
#include "net/net_io.h"
#include "net/relay.h"
#include "net/spectators.h"
#include "net/spectators/packets.h"
#include "platform/name_look_up.h"

#include <algorithm>
#include <cstdio>
#include <random>
#include <utility>

namespace {

struct Join {
    std::vector<HostCandidate> candidates; // where the owner may be
    i32 changes = 0;                       // of the candidates, by the matchmaking service
    bool isByAddress = false;
    NetAddress publicAddress;
    std::optional<NameLookUp> lookUp; // of the owner's address
    Stopwatch since;
    Repeat greeting, probe, answerToPunch;
    i32 foreignAnswers = 0;
    bool toldOfToken = false;
};
Join sJoin;

u32 drawNonce()
{
    std::random_device random;
    // A drawn zero becomes 1, so the nonce is never 0.
    return std::max(random(), 1U);
}

void begin(const std::string &code)
{
    Opening_Begin(LobbyRole::kGuest);
    sLobby.table.code = code;
    sLobby.guest.nonce = drawNonce();
    sJoin = {};
}

void fail(const std::string &message)
{
    Notes_Log("%s", message.c_str());
    lobby_off(message);
}

void greet(NetAddress to)
{
    const LobbyGuest &guest = sLobby.guest;
    auto greeting = Packet_New<GreetingPacket>();
    greeting.lobbyVersion = kLobbyVersion;
    greeting.version = kNetVersion;
    u64 mine;
    if (fprint_mine(&mine)) {
        greeting.dataMark = GreetingPacket::kDataMark;
        greeting.fingerprint = mine;
    }
    greeting.nonce = guest.nonce;
    // Expected_HasCome compares a member's public address with those the service has seen, in case
    // his packets come from another one.
    greeting.publicAddress = Address_Field(sJoin.publicAddress);
    greeting.name = Name_Field(PlayerName(Port_NetNameGet()));
    greeting.token = Rejoin_TokenFor(sLobby.table.code);
    greeting.longClashes = GreetingPacket::kLongClashes;
    greeting.tournaments = GreetingPacket::kTournaments;
    greeting.largeTournaments = GreetingPacket::kLargeTournaments;
    Lobby_Send(greeting, to);
    if (greeting.token.tournament && !std::exchange(sJoin.toldOfToken, true))
        Notes_Log("the greeting carries this game's rejoin token");
}

// The direct ways come first.
void greetAll()
{
    static const bool relayOnly = Port_GetEnv("KLW_RELAY_ONLY") != nullptr;
    for (const HostCandidate &candidate : sJoin.candidates) {
        // Until kOnlyDirectFor has passed, only the direct candidates are greeted, and after it
        // the relays as well. With KLW_RELAY_ONLY set, only relays are greeted, and at once.
        if (candidate.isRelay && (relayOnly || sJoin.since.reached(kOnlyDirectFor)))
            Relay_RoomPeer(sSock, candidate.address);
        else if (candidate.isRelay || relayOnly)
            continue;
        greet(candidate.address);
    }
}

std::vector<HostCandidate> readCandidates(const MatchState &found)
{
    std::vector<HostCandidate> candidates;
    for (i32 i = 0; i < std::min(found.peerAddressCount, MatchState::kMostAddresses); i++) {
        const auto owner = FoundAddress_Read(found.peerAddresses[i]);
        if (!owner || !owner->canBeCalled())
            continue;
        Relay_Permit(sSock, owner->address);
        candidates.push_back({owner->address, owner->isRelay});
    }
    return candidates;
}

void takeCandidates(const MatchState &found)
{
    sJoin.candidates = readCandidates(found);
    // Remembering the service's counter lets askService take each change of the addresses once.
    sJoin.changes = found.peerChanges;
    sJoin.publicAddress = NetAddress_Parse(found.publicAddress).value_or(NetAddress());
    std::string list;
    for (const HostCandidate &candidate : sJoin.candidates)
        list += (candidate.isRelay ? " relay " : " ") + candidate.address.text();
    Notes_Log("the code is a lobby's: joining it (the owner at%s)", list.c_str());
}

void askService()
{
    MatchState found;
    Match_Poll(&found);
    if (found.state == MatchState::kFound && found.isLobby && found.peerChanges != sJoin.changes)
        takeCandidates(found);
}

// Returns whether the address is known.
bool hasAddress()
{
    if (!sJoin.lookUp)
        return true;
    if (!sJoin.lookUp->isOver())
        return false;
    const auto owner = sJoin.lookUp->address();
    // With the look-up gone, later calls return true at once.
    sJoin.lookUp.reset();
    if (!owner) {
        fail("That address is not known.");
        return false;
    }
    sJoin.candidates = {{*owner, false}};
    // The time that the look-up took doesn't count towards the probes or the 25 seconds.
    sJoin.since.restart();
    return true;
}

void giveUp()
{
    const auto relay = std::ranges::find(sJoin.candidates, true, &HostCandidate::isRelay);
    if (Rejoin_TokenFor(sLobby.table.code).tournament)
        Rejoin_Forget("its lobby does not answer");
    std::fprintf(stderr, "klx: lobby: peer connection timed out; candidates=%d relay-active=%d relay-candidate=%d\n",
                 static_cast<i32>(sJoin.candidates.size()), Relay_Active(), relay != sJoin.candidates.end());
    fail(sJoin.isByAddress ? "Nobody answers at this address. Check the address and that your friend's game is waiting."
                           : "The room was found, but the connection to its host timed out.");
}

void noteForeign(NetAddress from)
{
    // The first four are logged, so that repeated answers don't fill the log.
    if (sJoin.foreignAnswers++ < 4)
        Notes_Log("an answer from %s without this member's nonce: not taken", from.text().c_str());
}

void takeRefusal(const RefusalPacket &refusal)
{
    switch (refusal.reason) {
    case LobbyRefusal::kOtherData:
        return fail("The lobby owner's game data are not the same as yours (a modified disc image or mods on one "
                    "side): you cannot join.");
    case LobbyRefusal::kFull:
        return fail("This lobby is full (8 places).");
    // A reason without a text of its own ends up here, also a number that this game doesn't know.
    default:
        return fail("The lobby owner's game is a different version: joining needs the same release.");
    }
}

// A match is there instead of a lobby.
void takeMatch(const Datagram &datagram)
{
    const char *refusal;
    // Only what Spectator_Answer recognises goes on from here; anything else is dropped and the
    // joining continues.
    if (datagram.length < sizeof(WatchRefusalPacket) || Spectator_Answer(datagram, &refusal) == WatchAnswer::kNone)
        return;
    const auto answer = Packet_Read<WatchRefusalPacket>(datagram);
    const bool isOtherVersion =
        answer.header.type == kPacketWatchRefusal && answer.value == static_cast<u32>(WatchRefusal::kOtherVersion);
    fail(isOtherVersion ? "The game at that address is a different version: joining needs the same release."
                        : "There is no lobby at this address, only a match for two. Your friend has to open a lobby.");
}

} // namespace

void Join_At(const LobbyPlace &place)
{
    begin("");
    sJoin.isByAddress = true;
    if (NetIo_Open(0) < 0)
        return fail("No socket could be opened.");
    // A host that can be read as an address gives the candidate at once. A name leaves the list
    // empty until the look-up is over, and hasAddress holds Join_Tick back for so long.
    if (const auto owner = NetAddress_Parse(place.host, place.port))
        sJoin.candidates = {{*owner, false}};
    else
        sJoin.lookUp.emplace(place.host, place.port);
}

// Since isByAddress stays false, no match is looked for at this address, and the host's punches
// are answered.
void Join_At(NetAddress owner)
{
    begin("");
    sJoin.candidates = {{owner, false}};
    Notes_Log("the address is a lobby's: joining it");
}

void Join_Found(const MatchState &found)
{
    begin(found.code);
    takeCandidates(found);
}

// While a name is looked up, or when that has failed, nothing below hasAddress runs. After that
// greetings go out; from 2 seconds on, a joining by address also asks every second for a match,
// and 25 seconds end the attempt.
void Join_Tick()
{
    constexpr u64 kProbesAfter = 2'000, kLongest = 25'000;
    if (!hasAddress())
        return;
    askService();
    if (sJoin.greeting.isDue(kGreetingInterval))
        greetAll();
    if (sJoin.isByAddress && sJoin.since.reached(kProbesAfter) && sJoin.probe.isDue(1000))
        Spectator_Ask(sJoin.candidates[0].address); // maybe there is a match; a player's hello would begin it
    if (sJoin.since.reached(kLongest))
        giveUp();
}

// True only for a state with this attempt's nonce. A refusal with it ends the attempt and still
// gives false, as member_packet has nothing to go on with. Answers with another nonce are noted
// and dropped, so that one meant for an earlier attempt can't decide this one.
bool Join_IsAnswered(const Datagram &datagram, u32 type)
{
    const u32 nonce = sLobby.guest.nonce;
    if (type == kPacketRefusal && datagram.length >= sizeof(RefusalPacket)) {
        const auto refusal = Packet_Read<RefusalPacket>(datagram);
        if (refusal.nonce == nonce)
            takeRefusal(refusal);
        else
            noteForeign(datagram.from);
        return false;
    }
    const auto news = type == kPacketState ? State_Read(datagram) : std::nullopt;
    if (!news)
        return false;
    if (news->nonce != nonce) {
        noteForeign(datagram.from);
        return false;
    }
    // Of several candidates the first to answer counts; member_packet then takes packets from this
    // address only.
    sLobby.guest.owner = datagram.from;
    if (!Match_KeepSession())
        Match_Cancel();
    Notes_Log("in the lobby (%s)", Relay_IsPeer(datagram.from) ? "through the relay" : "the owner answered");
    return true;
}

void Join_TakeOther(const Datagram &datagram, u32 type)
{
    const bool isPunch = type == kPacketPunch && datagram.length == sizeof(PunchPacket) && !sJoin.isByAddress;
    // isDue stands last, so that only a punch from the host uses up the interval.
    if (isPunch && NetIo_HostPunch(datagram.from, sJoin.candidates) && sJoin.answerToPunch.isDue(kGreetingInterval))
        greet(datagram.from);
    // Join_Tick asks a candidate for a match, so only an answer from a candidate's address is
    // looked at.
    if (sJoin.isByAddress && std::ranges::count(sJoin.candidates, datagram.from, &HostCandidate::address))
        takeMatch(datagram);
}
