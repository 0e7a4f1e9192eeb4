// The match of this game is sent to those who watch it.
#include "core/environment.h"
#include "core/settings.h"
#include "core/timing.h"
#include "net/link/link.h"
#include "net/lobby.h"
#include "net/lobby_match.h"
#include "net/match/checks.h"
#include "net/match/fingerprint.h"
#include "net/match/inputs.h"
#include "net/match/match.h"
#include "net/match/rules.h"
#include "net/spectators.h"
#include "net/spectators/match_log.h"
#include "net/spectators/watching.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <vector>

// Check values by blank. Spectators_Note fills it, writeNotes passes them on to the spectators,
// and Spectators_Begin empties it.
NoteTable sNotesSure;

namespace {

// One place in the audience. Blanks below taken are confirmed, those from taken up to sent are on
// their way, and the log from sent onwards is still to go out. When something got lost, sent falls
// back to taken.
struct Spectator {
    bool isThere;
    bool hasAnswered; // before that, anybody may have greeted in his name, and he gets nothing but the setup
    NetAddress address;
    PlayerName name;
    u32 taken; // blanks that he has, as he says
    u32 sent;
    u32 nextNote;
    Stopwatch sinceHeard, sinceProgress, sinceRewound, sinceSent, sinceJoined;
};
std::array<Spectator, kMostSpectators> sWatch;
bool sIsOpen;
u32 sTurn;

std::vector<PlayerName> sWatchers; // their names
std::mutex sWatchersLock;          // the overlay shows them
bool sIsListNew;
Repeat sListing, sPasses;
Stopwatch sSincePass;

i32 numberOf(const Spectator &spectator)
{
    // Computed from the position in sWatch, so it needs a reference to the element itself and not
    // to a copy.
    return static_cast<i32>(&spectator - sWatch.data()) + 1;
}

bool serves()
{
    return sMode == kHost || Lobby_ServesSpectators();
}

void spec_list_make()
{
    // The names are copied under the lock, so other threads can show them without touching sWatch.
    // Marking the list as new lets sendList skip its two-second wait.
    const std::lock_guard lock(sWatchersLock);
    sWatchers.clear();
    for (const Spectator &spectator : sWatch)
        if (spectator.isThere)
            sWatchers.push_back(spectator.name);
    sIsListNew = true;
}

void drop(Spectator *spectator, const char *why)
{
    std::fprintf(stderr, "klw: net: spectator %d (%s) %s\n", numberOf(*spectator), spectator->name.text, why);
    // Frees the place without telling the spectator. The other fields stay until seat() clears
    // them for the next one.
    spectator->isThere = false;
    spec_list_make();
}

Spectator *find(NetAddress address)
{
    const auto found =
        std::ranges::find_if(sWatch, [&](const Spectator &s) { return s.isThere && s.address == address; });
    return found == sWatch.end() ? nullptr : &*found;
}

Spectator *findFree()
{
    const auto found = std::ranges::find(sWatch, false, &Spectator::isThere);
    return found == sWatch.end() ? nullptr : &*found;
}

template <class Packet>
void answer(NetAddress to, u32 value)
{
    auto packet = Packet_New<Packet>();
    packet.value = value;
    NetIo_Send(packet, to);
}

void refuse(NetAddress to, WatchRefusal why)
{
    answer<WatchRefusalPacket>(to, static_cast<u32>(why));
}

WatchRefusal spec_check(const Datagram &datagram)
{
    if (datagram.length < WatchPacket::kLeast)
        return WatchRefusal::kOtherVersion;
    const auto hello = Packet_Read<WatchPacket>(datagram);
    if (hello.one != 1 || hello.version != kNetVersion)
        return WatchRefusal::kOtherVersion;
    u64 mine;
    const bool tells = hello.fingerprintMark == FingerprintPacket::kMark;
    // A greeting with a fingerprint is refused only when this game knows its own and the two
    // differ. One without is refused only when fingerprints are required.
    if (tells ? fprint_mine(&mine) && mine != hello.fingerprint : fp_required())
        return WatchRefusal::kOtherData;
    return Spectators_Allowed() ? WatchRefusal::kNone : WatchRefusal::kNotAllowed;
}

// The first reason that applies is the one told. Version and data come before the session and the
// lobby, so a game that doesn't fit learns that first.
WatchRefusal judge(const Datagram &hello)
{
    if (!serves())
        return WatchRefusal::kNotTheHost;
    if (const WatchRefusal refusal = spec_check(hello); refusal != WatchRefusal::kNone)
        return refusal;
    if (!sSession)
        return WatchRefusal::kNotFromMenus;
    return Lobby_Active() && !Lobby_MaySpectate(hello.from) ? WatchRefusal::kOfLobby : WatchRefusal::kNone;
}

void spec_setup_send(NetAddress to)
{
    auto setup = Packet_New<WatchSetupPacket>();
    setup.one = setup.unused36 = 1;
    setup.version = kNetVersion;
    setup.delay = static_cast<u32>(sNet.delay);
    setup.rules = sRules;
    setup.seed = sNet.seed;
    setup.blanks = MatchLog_Length();
    for (i32 seat = 0; seat < 2; seat++) {
        setup.options[seat] = sNet.options[seat];
        setup.names[seat] = Name_Field(sNet.names[seat]);
    }
    NetIo_Send(setup, to);
}

void seat(Spectator *spectator, const Datagram &datagram)
{
    *spectator = {};
    // The place was just cleared, so the match is sent from blank 0, and nothing but the setup
    // goes out until hasAnswered is set.
    spectator->isThere = true;
    spectator->address = datagram.from;
    spectator->name = Packet_Read<WatchPacket>(datagram).name;
    std::fprintf(stderr, "klw: net: spectator %d (%s) is watching from blank 0 of %u\n", numberOf(*spectator),
                 spectator->name.text, MatchLog_Length());
    spec_list_make();
}

void takeHello(const Datagram &datagram)
{
    if (Lobby_Active() && !Lobby_IsMember(datagram.from))
        return Lobby_Stranger(datagram, kPacketWatch);
    if (const WatchRefusal refusal = judge(datagram); refusal != WatchRefusal::kNone)
        return refuse(datagram.from, refusal);
    // Before the match is open he is told to wait and gets no place yet.
    if (!sIsOpen)
        return answer<WatchWaitPacket>(datagram.from, 1);
    Spectator *known = find(datagram.from), *place = known ? known : findFree();
    if (!place)
        return refuse(datagram.from, WatchRefusal::kFull);
    // Somebody who only asks learns that there is room, but the place isn't held for him.
    if (Packet_Read<WatchPacket>(datagram).flags & WatchPacket::kOnlyAsks)
        return answer<WatchSeatPacket>(datagram.from, 1);
    // A repeated greeting from one without blanks probably means that the setup got lost. He keeps
    // his place and is sent the setup again.
    if (known && !known->taken)
        known->sinceHeard.restart();
    else
        seat(place, datagram); // one who has blanks and greets again has begun anew, and needs the first ones
    spec_setup_send(datagram.from);
}

void goBack(Spectator *spectator)
{
    spectator->sent = spectator->taken;
    // Rounded down to a multiple of kCheckEvery, as check values are numbered in such steps. Those
    // belonging to the repeated blanks are thereby sent again too.
    spectator->nextNote = spectator->taken / kCheckEvery * kCheckEvery;
    spectator->sinceRewound.restart();
}

void takeTaken(Spectator *spectator, const Datagram &datagram)
{
    if (datagram.length < sizeof(WatchTakenPacket))
        return;
    spectator->hasAnswered = true;
    const auto packet = Packet_Read<WatchTakenPacket>(datagram);
    // Takes only progress that is possible. With 100 taken and a log of 300, a late packet saying
    // 80 and one saying 400 change nothing, while 120 counts.
    if (packet.blanks > spectator->taken && packet.blanks <= MatchLog_Length()) {
        spectator->taken = packet.blanks;
        spectator->sinceProgress.restart();
    }
    // After a rewind a confirmation may still come for blanks sent earlier. Back at 100 and told
    // of 140, sending goes on at 140 rather than repeating 40 blanks.
    if (spectator->sent < spectator->taken)
        spectator->sent = spectator->taken;
    else if (packet.hasGap && spectator->taken < spectator->sent && spectator->sinceRewound.reached(150))
        goBack(spectator);
}

void takeOfSpectator(const Datagram &datagram, u32 type)
{
    Spectator *spectator = serves() ? find(datagram.from) : nullptr;
    if (!spectator)
        return;
    spectator->sinceHeard.restart();
    if (type == kPacketWatchLeaving)
        drop(spectator, "left");
    else
        takeTaken(spectator, datagram);
}

// Who watches, as the host tells the other player.
void takeWatchers(const Datagram &datagram)
{
    // The host listens to this only in a lobby, where the other player may have spectators of his
    // own.
    const bool isAwaited = sMode == kJoiner || (sMode == kHost && Lobby_Active());
    if (!isAwaited || !sNet.isConnected || datagram.from != sNet.peer ||
        datagram.length < offsetof(WatchersPacket, names))
        return;
    const auto packet = Packet_Read<WatchersPacket>(datagram);
    // How many names really arrived. The count in the packet may claim more, so the smallest of
    // the three numbers keeps the copy within the received bytes and the array.
    const auto came = static_cast<u32>((datagram.length - offsetof(WatchersPacket, names)) / sizeof(NameField));
    const u32 count = std::min({packet.count, came, kMostSpectators});

    const std::lock_guard lock(sWatchersLock);
    const std::size_t before = sWatchers.size();
    sWatchers.assign(packet.names, packet.names + count);
    if (count != before) {
        std::fprintf(stderr, "klw: net: %u watching this match%s%s\n", count, count ? ", the first " : "",
                     count ? sWatchers[0].text : "");
    }
}

void appendBlanks()
{
    if (sMode == kSpectator)
        return; // he gets them whole
    // A blank is complete only when both sides' inputs are there: with 120 and 117 the log ends
    // after blank 116. Inputs are kept for kBlanksKept blanks, so older ones can't be read any
    // more.
    const u32 have = std::min(Inputs_Have(0), Inputs_Have(1));
    for (u32 blank = MatchLog_Length(); blank < have && have - blank < kBlanksKept; blank++)
        if (!MatchLog_Append({{Inputs_Get(0, blank), Inputs_Get(1, blank)}}))
            return;
}

// The check values of the blanks that he has been sent. Returns how many.
u32 writeNotes(Spectator *spectator, u32 first, u8 *out)
{
    u32 count = 0;
    u32 &next = spectator->nextNote;
    // Starts at kCheckEvery at the earliest, so blank 0 has no note, and skips those that lie
    // before the packet's own stretch.
    next = std::max({next, first / kCheckEvery * kCheckEvery, kCheckEvery});
    for (; next < spectator->sent && count < WatchDataPacket::kMostNotes; next += kCheckEvery) {
        const std::optional<u64> check = sNotesSure.find(next);
        // The value isn't certain yet. Stopping here leaves nextNote in place, so a later packet
        // carries it and the order is kept.
        if (!check)
            break;
        const WatchNote note = {next, *check};
        // The notes follow a stream of any length, so their place may not be aligned for a direct
        // write.
        std::memcpy(out + count++ * sizeof(note), &note, sizeof(note));
    }
    return count;
}

void spec_data(Spectator *spectator)
{
    auto packet = Packet_New<WatchDataPacket>();
    const CodedBlanks coded = MatchLog_Encode(spectator->sent, packet.content);
    packet.first = spectator->sent;
    packet.count = coded.count;
    packet.blanks = MatchLog_Length();
    packet.streamLength = coded.length;
    // Has to come before writeNotes, which goes as far as sent and so can include notes for the
    // blanks in this very packet.
    spectator->sent += coded.count;
    packet.noteCount = writeNotes(spectator, packet.first, packet.content + coded.length);
    spectator->sinceSent.restart();
    // Only the used part of the content is sent. With no new blanks the packet still tells the
    // log's length and any notes that have become certain.
    const auto length = offsetof(WatchDataPacket, content) + coded.length + packet.noteCount * sizeof(WatchNote);
    NetIo_Send(&packet, static_cast<u32>(length), spectator->address);
}

// The budget is what may be sent to those who are far behind.
void serve(Spectator *spectator, i32 *budget)
{
    constexpr u32 kMinute = 3600, kFarBehind = 240;

    // Comes before the check for an answer, so a place taken by a mere greeting is free again
    // after eight seconds.
    if (spectator->sinceHeard.reached(8'000))
        return drop(spectator, "stopped answering: no longer sent the match");
    if (!spectator->hasAnswered)
        return;
    // During his first minute he may be further behind, because someone who comes late has the
    // whole match to catch up on.
    if (spectator->sinceJoined.reached(60'000) && MatchLog_Length() - spectator->taken > kMinute)
        return drop(spectator, "does not keep up (a minute behind): no longer sent the match");
    // Covers the case where no gap is reported, such as when the last packets were lost: after
    // half a second without progress, everything unconfirmed is sent again, at most twice a
    // second.
    if (spectator->taken < spectator->sent && spectator->sinceProgress.reached(500) &&
        spectator->sinceRewound.reached(500))
        goBack(spectator);

    const auto behind = [&] { return MatchLog_Length() - spectator->sent; };
    // One who is far behind gets packets as long as the shared budget lasts. The others get one
    // every 30 ms while there is something new, and otherwise one every 500 ms as a sign of life.
    if (behind() > kFarBehind) {
        for (; *budget && behind(); --*budget)
            spec_data(spectator);
    } else if (spectator->sinceSent.reached(behind() ? 30 : 500)) {
        spec_data(spectator);
    }
}

// Only of those who are sent the match from here: the other player's list never goes back to him.
void sendList()
{
    const bool isWatched = std::ranges::any_of(sWatch, &Spectator::isThere);
    // A new list goes out at once, even an empty one. While somebody watches it is repeated every
    // two seconds, since a packet can get lost.
    if (!Match_IsPlaying() || !sNet.isConnected || (!sIsListNew && (!isWatched || !sListing.isDue(2'000))))
        return;
    sIsListNew = false;
    auto packet = Packet_New<WatchersPacket>();
    packet.count = static_cast<u32>(sWatchers.size());
    std::ranges::transform(sWatchers, packet.names, Name_Field);
    NetIo_Send(&packet, static_cast<u32>(offsetof(WatchersPacket, names) + packet.count * sizeof(NameField)),
               sNet.peer);
}

} // namespace

void Spectators_Begin()
{
    // Nothing of the last session may remain: places, log and check values all count from blank 0
    // of the new match.
    sWatch = {};
    sIsOpen = sIsListNew = false;
    MatchLog_Clear();
    sNotesSure.clear();
    Watching_Begin();
    const std::lock_guard lock(sWatchersLock);
    sWatchers.clear();
}

void Spectators_Open()
{
    sIsOpen = true;
}

void Spectators_Close()
{
    for (Spectator &spectator : sWatch) {
        // Sent twice, as nobody confirms it and one packet may get lost.
        for (i32 i = 0; i < 2 && spectator.isThere; i++)
            NetIo_Send(Packet_New<WatchLeavingPacket>(), spectator.address);
        spectator.isThere = false;
    }
    sIsOpen = false;
}

bool Spectators_Packet(const Datagram &datagram, u32 type)
{
    // A spectator's packets from his host go to the watching side. Those of others go on only if
    // he serves spectators himself in a lobby.
    if (sMode == kSpectator && datagram.from == sNet.peer)
        return Watching_Packet(datagram, type);
    if (sMode == kSpectator && !Lobby_ServesSpectators())
        return false;
    if (type == kPacketWatch)
        takeHello(datagram);
    else if (type == kPacketWatchers)
        takeWatchers(datagram);
    else if (type == kPacketWatchTaken || type == kPacketWatchLeaving)
        takeOfSpectator(datagram, type);
    return false;
}

void Spectators_Service()
{
    if (!sIsOpen || !serves() || !sPasses.isDue(16))
        return;
    // After a second without a pass the waiting packets haven't been looked at either, so all the
    // silence clocks start again before serve() can drop anyone.
    if (sSincePass.reached(1'000)) // this game stood still, and nobody is to blame
        for (Spectator &spectator : sWatch)
            spectator.sinceHeard.restart();
    sSincePass.restart();

    // Before serving, so that the newest blanks go out in this same pass.
    appendBlanks();
    if (sNet.isHandedOver)
        NetIo_WatchService();
    i32 budget = 2;
    sTurn++;
    // The first place moves on by one with each pass. Otherwise those at the front could use up
    // the two packets of the budget every time, and those behind them would never catch up.
    for (u32 i = 0; i < kMostSpectators; i++)
        if (Spectator &spectator = sWatch[(sTurn + i) % kMostSpectators]; spectator.isThere)
            serve(&spectator, &budget);
    sendList();
}

void Spectators_Note(u32 blank, u64 check)
{
    sNotesSure.keep(blank, check);
}

bool Spectators_Allowed()
{
    // A lobby match comes first, then the environment variable, and last the setting, which allows
    // spectators unless it is turned off.
    if (Lobby_InMatch())
        return true;
    if (const char *wanted = Port_GetEnv("KLW_NET_SPECTATORS"))
        return std::atoi(wanted) != 0;
    return Port_Setting("net_spectators", 1) != 0;
}

void Spectators_AnswerEarly(const Datagram &hello)
{
    // Before a match there is no session or lobby place to judge, so only version, data and
    // permission are checked.
    const WatchRefusal refusal = spec_check(hello);
    if (refusal == WatchRefusal::kNone)
        answer<WatchWaitPacket>(hello.from, 1);
    else
        refuse(hello.from, refusal);
}

i32 Port_NetWatchers()
{
    const std::lock_guard lock(sWatchersLock);
    return Match_IsPlaying() ? static_cast<i32>(sWatchers.size()) : 0;
}

const char *Port_NetWatcher(i32 index)
{
    // The caller gets a pointer after the lock is released, so it must not point into sWatchers.
    // This copy lasts until the same thread asks again; an index out of range gives an empty name.
    thread_local PlayerName name;
    const std::lock_guard lock(sWatchersLock);
    const bool isThere = index >= 0 && static_cast<std::size_t>(index) < sWatchers.size();
    name = isThere ? sWatchers[index] : PlayerName();
    return name.text;
}
