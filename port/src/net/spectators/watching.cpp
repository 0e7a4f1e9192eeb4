// This game watches a match: it runs it from both players' pads, a little behind them.
#include "net/spectators/watching.h"

#include "core/environment.h"
#include "core/pace.h"
#include "core/timing.h"
#include "gs/interpolation/hold_frame.h"
#include "menus/port_screen.h"
#include "menus/screen_texts.h"
#include "net/link/bad_line.h"
#include "net/link/link.h"
#include "net/lobby.h"
#include "net/lobby_match.h"
#include "net/match/checks.h"
#include "net/match/leave.h"
#include "net/match/match.h"
#include "net/match/receive.h"
#include "net/spectators.h"
#include "net/spectators/reception.h"
#include "ui/overlay.h"
#include "watch/traces/battle_state.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

// The lead starts at 24, grows by 12 when the blanks run out and shrinks by 2 after a quiet while,
// between 18 and 60.
constexpr i32 kUsualLead = 24, kLeastLead = 18, kMostLead = 60; // blanks that he stays behind the host

struct Watching {
    bool hasEnded;
    u32 head; // how many blanks the host has
    // sinceHeard restarts with each packet that reaches Watching_Packet, sincePass with each
    // spec_service. Together they tell a silent host from a pause of this game.
    Stopwatch sinceHeard, sincePass;
    Repeat taken, gaps, banners;

    i32 lead = kUsualLead;
    // The blank at which the lead last changed, and the one at which the distance was last logged.
    u32 leadSince, toldAt;
    bool isThere;   // at the character select
    u32 skipped;    // blanks of the present catching up
    bool isNoticed; // he knows why it has ended

    NoteTable ownNotes;
    u32 compared, differed;
    bool followsAgain;
};
Watching sSpec;
// Watching_Begin leaves it alone; otherwise a match that differs each time would be followed again
// without end.
u32 sSpecResyncs; // in this process

// Other threads ask for these.
std::atomic<i32> sSpecView;
// sSpecSkip lasts for a whole stretch of catching up, sSpecNudge for one blank. Port_NetSpecSkip
// reports both alike.
std::atomic<bool> sSpecSkip, sSpecNudge, sSpecLeaveAsked, sIsWatching, sIsAtEnd;
// -1 while nothing is being caught up.
std::atomic<i32> sCatchUp = -1; // percent
// The first blank that differed. 0 can stand for none because blank 0 is never compared.
std::atomic<u32> sSpecApartAt;

void hideBanner()
{
    Port_UiBanner(nullptr, 0);
}

void spec_ack_send(bool hasGap)
{
    auto packet = Packet_New<WatchTakenPacket>();
    packet.blanks = MatchLog_Length();
    packet.hasGap = hasGap;
    NetIo_Send(packet, sNet.peer);
}

// Outside a lobby a true answer uses up the one retry of this process; in a lobby
// Lobby_SpectatorMayRetry decides and nothing is counted here.
bool followsOnce()
{
    const bool mayRetry = Lobby_Active() ? Lobby_SpectatorMayRetry() : sSpecResyncs == 0;
    if (!mayRetry || !Port_SessionCan() || Port_GetEnv("KLW_SPEC_NORESYNC"))
        return false;
    sSpecResyncs += !Lobby_Active();
    return true;
}

// When the later of both values has come.
void spec_compare(u32 blank)
{
    // Called after either value is stored, so the first call finds one missing and returns. Both
    // sides keep a blank's value once, which makes it count once.
    const std::optional<u64> mine = sSpec.ownNotes.find(blank), hosts = sNotesSure.find(blank);
    if (!mine || !hosts)
        return;
    sSpec.compared++;
    if (*mine == *hosts)
        return;
    sSpec.differed++;
    // Later differences are only counted: after the first, the states are apart anyway, and the
    // player needs one notice.
    if (sSpecApartAt)
        return;
    sSpecApartAt = blank;
    std::fprintf(stderr,
                 "klw: net: spectating: this game differs from the host's at blank %u (this copy %016llx, the host "
                 "%016llx)\n",
                 blank, static_cast<unsigned long long>(*mine), static_cast<unsigned long long>(*hosts));
    sSpec.followsAgain = followsOnce();
    if (sSpec.followsAgain) {
        Port_UiNotice("Spectating: this screen no longer shows the players' fight (desync). Following the match again "
                      "from the start...");
        return;
    }
    Port_UiNotice("Spectating: this screen no longer shows the players' fight (desync). The players' match is not "
                  "affected.");
    if (Lobby_Active() && !Lobby_ServesSpectators()) // others watch through the owner, and his leaving ends the match
        sSpecLeaveAsked = true;
}

void takeNotes(std::span<const u8> bytes)
{
    // A rest shorter than one note is ignored. The notes follow a stream of any length and may lie
    // unaligned, hence the copy.
    for (; bytes.size() >= sizeof(WatchNote); bytes = bytes.subspan(sizeof(WatchNote))) {
        WatchNote note;
        std::memcpy(&note, bytes.data(), sizeof(note));
        // Blank 0 and blanks between the checks have no value to compare with. Packets may repeat
        // a note; the first one stays.
        if (!note.blank || note.blank % kCheckEvery || sNotesSure.find(note.blank))
            continue;
        sNotesSure.keep(note.blank, note.check);
        spec_compare(note.blank);
    }
}

void takeData(const Datagram &datagram)
{
    constexpr u32 kHead = offsetof(WatchDataPacket, content);
    if (!sNet.isConnected || BadLine_Loses() || datagram.length < kHead)
        return;
    const auto packet = Packet_Read<WatchDataPacket>(datagram);
    const std::span<const u8> content(packet.content, std::min<std::size_t>(datagram.length, sizeof(packet)) - kHead);
    // The stream's length is checked before it is subtracted, or the difference could wrap. With
    // 100 bytes of content and a stream of 80, one note of 12 bytes fits and two don't.
    if (packet.noteCount > WatchDataPacket::kMostNotes || packet.streamLength > content.size() ||
        packet.noteCount * sizeof(WatchNote) > content.size() - packet.streamLength)
        return;
    // Packets can arrive out of order, so an older one must not lower the head.
    sSpec.head = std::max(sSpec.head, packet.blanks);
    // Notes are taken even when the stream leaves a gap, as they carry their own blank numbers.
    takeNotes(content.subspan(packet.streamLength, packet.noteCount * sizeof(WatchNote)));
    // A stream may overlap what is there but not leave a hole: with 100 blanks logged, one from 90
    // is decoded, while one from 120 makes this game ask for what follows 100, at most every 50
    // ms.
    if (packet.count && packet.first <= MatchLog_Length())
        MatchLog_Decode(packet.first, packet.count, content.first(packet.streamLength));
    else if (packet.count && sSpec.gaps.isDue(50))
        spec_ack_send(true);
}

void spec_service()
{
    // After nine seconds of loading, for example, checkEnd would otherwise take the silence for a
    // lost connection before the waiting packets were read.
    if (sSpec.sincePass.reached(1'000)) // this game stood still, not the host
        sSpec.sinceHeard.restart();
    sSpec.sincePass.restart();
    receive();
    if (sSpec.taken.isDue(50))
        spec_ack_send(false);
}

// Runs once a blank and also inside waitForHost's loop, where the game itself stands still and
// would notice neither an end nor a wish to leave.
void checkEnd(u32 blank)
{
    if (sNet.end >= kLobbyEnds)
        Match_Gone();
    if (sSpec.hasEnded)
        Match_Ended(Lobby_Active() ? "Back to the lobby." : "The players' match has ended.");
    Watching_LeaveIfAsked(blank);
    if (sSpec.sinceHeard.reached(8'000))
        Match_Ended("The connection to the host was lost.");
    if (sSpec.followsAgain) {
        std::fputs("klw: net: spectating: following the match again from the start\n", stderr);
        Port_NetLeave();
    }
}

void noteOwn(u32 blank)
{
    if (!blank || blank % kCheckEvery || sSpec.ownNotes.find(blank))
        return;
    // A test: from the given blank on, the lowest bit of one check value is flipped, once in this
    // process. With 600 that is blank 608, the next multiple of 32.
    static const char *const apart = Port_GetEnv("KLW_TEST_SPEC_APART");
    static bool isSpoilt;
    const bool spoils = apart && !isSpoilt && blank >= static_cast<u32>(std::atoi(apart));
    isSpoilt |= spoils;
    sSpec.ownNotes.keep(blank, Port_NetDigest() ^ u64{spoils});
    spec_compare(blank);
}

// KLW_SPEC_VIEWS=600:1,1200:2 and KLW_SPEC_LEAVE=1800.
void runTests(u32 blank)
{
    static const char *const views = Port_GetEnv("KLW_SPEC_VIEWS"), *const leave = Port_GetEnv("KLW_SPEC_LEAVE");
    // Each round moves on by at least one character unless the text is at its end, so malformed
    // text can't hold the loop. In 600:1,1200:2 the first round stops at the comma and the step
    // below goes past it.
    for (const char *place = views; place && *place;) {
        char *behind;
        const auto at = static_cast<u32>(std::strtoul(place, &behind, 10));
        const bool isPair = behind != place && *behind == ':';
        const i32 view = isPair ? static_cast<i32>(std::strtoul(behind + 1, &behind, 10) % 3) : 0;
        if (isPair && at == blank) {
            Port_NetSpecViewSet(view);
            std::fprintf(stderr, "klw: net: spectating: view %d from blank %u\n", view, blank);
        }
        place = behind + (*behind != 0);
    }
    if (leave && blank == static_cast<u32>(std::atoi(leave))) {
        std::fprintf(stderr, "klw: net: spectating: leaving at blank %u (KLW_SPEC_LEAVE)\n", blank);
        Port_NetLeave();
    }
}

void arrive(u32 blank)
{
    if (std::exchange(sSpec.isThere, true))
        return;
    std::fprintf(stderr,
                 "klw: net: spectating: at the character select (blank %u), %u ms after connecting; the host has %u "
                 "blanks\n",
                 blank, static_cast<u32>(sNet.connectedFor.ms()), sSpec.head);
    hideBanner();
}

// The banner is hidden only if catching up was on, since another message may be showing otherwise.
void stopCatchingUp()
{
    if (sSpecSkip.exchange(false))
        hideBanner();
    sCatchUp = -1;
}

// Until there are enough blanks to run on for a while.
void waitForHost(u32 blank)
{
    constexpr u32 kStart = 1800; // loading takes both longer
    // Blanks count from 0, so a log of 100 ends with blank 99 and blank 100 has to wait.
    if (blank < MatchLog_Length())
        return;
    // Running dry after the start means that the lead was too small for this line: it goes from 24
    // to 36, 48 and at most 60.
    if (blank > kStart) {
        sSpec.lead = std::min(sSpec.lead + 12, kMostLead);
        sSpec.leadSince = blank;
    }
    stopCatchingUp();
    sIsAtEnd = true;
    // Waiting for the one missing blank would stop the game again at once. At blank 2000 with a
    // lead of 36 it waits for 2036 blanks.
    const u32 wanted = blank + static_cast<u32>(sSpec.lead);
    const Stopwatch waiting;
    Stopwatch sinceGrown;
    bool isTold = false;
    for (u32 length = MatchLog_Length(); length < wanted;) {
        spec_service();
        checkEnd(blank);
        // The exchange stores the new length and gives back the old one, so any growth restarts
        // the 20 seconds.
        if (std::exchange(length, MatchLog_Length()) != MatchLog_Length())
            sinceGrown.restart();
        if (sinceGrown.reached(20'000))
            Match_Ended("Spectating could not catch up. You can watch the next match from the lobby.");
        // Shorter waits pass without a banner or a line in the log.
        if (waiting.reached(250)) {
            isTold = true;
            Watching_ShowBanner("Waiting for the match...");
        }
        // Near the end of a match the full lead may never come. After two seconds it runs on with
        // what there is, if that is all the host is known to have.
        if (waiting.reached(2'000) && length > blank && length >= sSpec.head)
            break;
        Clock_SleepUntil(Clock_Now() + kNsPerMs / 2);
    }
    sIsAtEnd = false;
    Port_PaceNetworkResume(waiting.ns());
    if (!isTold)
        return;
    hideBanner();
    std::fprintf(stderr,
                 "klw: net: spectating: waited %u ms for the host's blanks at blank %u (running %d blanks behind from "
                 "now)\n",
                 static_cast<u32>(waiting.ms()), blank, sSpec.lead);
}

void keepDistance(u32 blank)
{
    constexpr u32 kPatience = 900, kTellEvery = 1800, kFar = 60, kNear = 12, kNudgeEvery = 16;

    // After 900 blanks without a change the lead is tried 2 smaller, so a single bad moment
    // doesn't keep the picture far behind for good.
    if (blank - sSpec.leadSince > kPatience && sSpec.lead > kLeastLead) {
        sSpec.lead -= 2;
        sSpec.leadSince = blank;
    }
    const u32 length = MatchLog_Length(), goal = blank + static_cast<u32>(sSpec.lead);
    // Starting and stopping have different limits, or it would flicker between them. At blank 1000
    // with a lead of 24 the goal is 1024: catching up starts with more than 1084 blanks in the log
    // and stops once the goal reaches the log's end.
    if (sSpecSkip && goal >= length) {
        stopCatchingUp();
        std::fprintf(stderr, "klw: net: spectating: caught up at blank %u (%u blanks run without picture)\n", blank,
                     sSpec.skipped);
    } else if (!sSpecSkip && goal + kFar < length) {
        sSpecSkip = true;
        sSpec.skipped = 0;
        std::fprintf(stderr,
                     "klw: net: spectating: %u blanks behind the host at blank %u: catching up without picture\n",
                     length - blank, blank);
    }
    if (blank - sSpec.toldAt >= kTellEvery) {
        sSpec.toldAt = blank;
        // The head can be lower than the blank; the smaller of both keeps the difference from
        // wrapping.
        std::fprintf(stderr, "klw: net: spectating: blank %u, %u blanks behind the host's latest (lead %d)\n", blank,
                     sSpec.head - std::min(blank, sSpec.head), sSpec.lead);
    }
    // For a small excess, more than 12 blanks beyond the goal, one blank in 16 is hurried instead
    // of hiding the picture for a stretch.
    sSpecNudge = !sSpecSkip && goal + kNear < length && blank % kNudgeEvery == 0;
    if (!sSpecSkip)
        return;
    sSpec.skipped++;
    // Blank 1500 of 6000 gives 25. The product is taken in 64 bits, since a large blank times 100
    // may not fit 32.
    sCatchUp = sSpec.head ? static_cast<i32>(u64{blank} * 100 / sSpec.head) : 0;
    char text[64];
    std::snprintf(text, sizeof(text), PortOnline_Text("Catching up with the match... %d%%"), sCatchUp.load());
    Watching_ShowBanner(text);
}

// Kept outside sSpec so that Watching_Begin doesn't clear it before the host is followed again.
NetAddress sToFollow;

} // namespace

// The chosen view, the count of retries and the host to follow outlast this reset.
void Watching_Begin()
{
    sSpec = {};
    sSpecSkip = sSpecNudge = sSpecLeaveAsked = sIsWatching = sIsAtEnd = false;
    sCatchUp = -1;
    sSpecApartAt = 0;
}

bool Watching_Packet(const Datagram &datagram, u32 type)
{
    // Even a packet of an unknown type shows that the host is there.
    sSpec.sinceHeard.restart();
    if (type == kPacketWatchData)
        takeData(datagram);
    else if (type == kPacketWatchLeaving) // a lobby's last match may still say so when the next one begins
        sSpec.hasEnded |= sNet.isConnected || !Lobby_Active();
    else
        return Reception_Take(datagram, type);
    return true;
}

bool Watching_HasEnded()
{
    return sSpec.hasEnded;
}

// May be called as often as a waiting loop turns: the menu is served each time, the banner and the
// held frame at most every 100 ms.
void Watching_ShowBanner(const char *text)
{
    PortSpecMenu_Wait();
    if (!sSpec.banners.isDue(100))
        return;
    Port_UiBanner(text, 0);
    Gs_HoldFrame();
}

void Watching_LeaveIfAsked(u32 blank)
{
    // The exchange uses the request up, so it is acted on once. isNoticed then keeps
    // Spectator_Leave from telling the player that the match has ended.
    if (!sSpecLeaveAsked.exchange(false))
        return;
    sSpec.isNoticed = true;
    std::fprintf(stderr, "klw: net: spectating: stopped watching at blank %u\n", blank);
    Port_NetLeave();
}

// The head only rises here, as data may already have reported more blanks than the setup did. The
// report that follows tells the host how far the log goes.
void Watching_Start(u32 blanks)
{
    sSpec.head = std::max(sSpec.head, blanks);
    sIsWatching = true;
    spec_ack_send(false);
}

// The order matters: the own check value is taken first, and packets are read before the end is
// checked. While Port_NetWarp holds, nothing is waited for and no distance is kept.
void Spectator_Blank(u32 blank)
{
    noteOwn(blank);
    spec_service();
    runTests(blank);
    checkEnd(blank);
    if (Port_NetWarp())
        return Watching_ShowBanner("Joining the match as a spectator...");
    arrive(blank);
    // A nudge counts for one blank; keepDistance decides anew after any wait.
    sSpecNudge = false;
    waitForHost(blank);
    keepDistance(blank);
}

void Spectator_Told()
{
    sSpec.isNoticed = true;
}

// Past the log's end, which can happen while joining because nobody waits then, the pads are
// neutral.
const PadRecord &Spectator_Input(i32 side)
{
    return sNet.tick < MatchLog_Length() ? MatchLog_Get(sNet.tick).pads[side] : kNeutralPad;
}

void Spectator_Leave()
{
    std::fprintf(stderr, "klw: net: spectating: %u check values compared with the host's, %u differed\n",
                 sSpec.compared, sSpec.differed);
    // Sent three times because a datagram can get lost and nothing confirms this one.
    for (i32 i = 0; i < 3 && sSock.isOpen(); i++)
        NetIo_Send(Packet_New<WatchLeavingPacket>(), sNet.peer);
    Spectators_Close();
    if (!sSpec.isNoticed && !sSpec.followsAgain)
        Port_UiNotice("The players' match has ended.");
    sIsWatching = false;
    // The peer is remembered for Spectator_TakeHost, which hands it out once. In a lobby none is
    // stored.
    if (sSpec.followsAgain && !Lobby_Active())
        sToFollow = sNet.peer;
}

bool Spectator_FollowsAgain()
{
    return sSpec.followsAgain;
}

NetAddress Spectator_TakeHost()
{
    return std::exchange(sToFollow, {});
}

i32 Port_NetSpectating()
{
    return sMode == kSpectator;
}

i32 Port_NetSpecSkip()
{
    return sMode == kSpectator && (sSpecSkip || sSpecNudge);
}

// Only leaves a request, so other threads may call it; the game's own thread acts on it in
// Watching_LeaveIfAsked.
void Port_NetSpecLeave()
{
    sSpecLeaveAsked = true;
}

i32 Port_NetSpecView()
{
    return sSpecView;
}

void Port_NetSpecViewSet(i32 view)
{
    sSpecView = view >= 0 && view <= 2 ? view : 0;
}

// Returns 0 and leaves *out untouched while nothing is watched.
i32 Port_NetSpecStatus(NetSpecStatus *out)
{
    if (!sIsWatching)
        return 0;
    *out = {sCatchUp, sIsAtEnd, static_cast<i32>(sSpecApartAt.load())};
    return 1;
}
