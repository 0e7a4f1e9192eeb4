/*
 * Takes a session from its start-up to the character select. During the start-up each blank gets
 * idle pads and nobody is waited for, though inputs and checks still travel. Then Arrival_Meet
 * holds the game there, telling the other side its blank until his has come. Equal blanks let the
 * match begin, different ones end the session.
 */
#include "net/match/arrival.h"

#include "gs/interpolation/hold_frame.h"
#include "net/link/link.h"
#include "net/match/banner.h"
#include "net/match/checks.h"
#include "net/match/inputs.h"
#include "net/match/leave.h"
#include "net/match/match.h"
#include "net/match/receive.h"
#include "ui/overlay.h"

#include <cstdio>

namespace {

constexpr u64 kLongestMeeting = 60'000, kLongestSilence = 15'000;

void send(bool isReply)
{
    auto packet = Packet_New<ArrivalPacket>();
    packet.blank = sNet.myArrival;
    packet.isReply = isReply;
    send_to_peer(packet);
}

// While he is on his way he sends his inputs, unless he loads something.
bool isRivalGone(const Stopwatch &waiting)
{
    // Silence alone counts only after 15 s at the meeting, so a gap that began before this side
    // arrived doesn't end it at once. After 60 s it is over even if packets still come.
    const bool isSilent = Clock_Now() - sHeard.lastNs >= kLongestSilence * kNsPerMs;
    return waiting.reached(kLongestMeeting) || (isSilent && waiting.reached(kLongestSilence));
}

void showRival()
{
    session_banner();
    Gs_HoldFrame();
}

} // namespace

void Arrival_Warp(u32 blank)
{
    Inputs_FillIdle(blank + static_cast<u32>(sNet.delay));
    if (blank % kCheckEvery == 0) {
        Checks_Note(blank);
        // The pads of this blank are idle and can't be corrected later, so it is passed as
        // confirmed too.
        sync_check(blank, blank);
    }
    // Static because the function is entered anew each blank, and a local one would forget when it
    // last sent.
    static Repeat sending;
    if (sending.isDue(100))
        send_inputs();
    receive();
    if (sNet.end)
        Match_Gone();
    showRival();
}

// The blank must not be 0: both arrival fields use 0 for "not there yet".
void Arrival_Meet(u32 blank)
{
    sNet.myArrival = blank;
    Repeat sending;
    const Stopwatch waiting;
    do { // the other side waits for this one's, even when his is here
        if (sending.isDue(50))
            send(false);
        if (!receive())
            net_idle_wait();
        if (sNet.end)
            Match_Gone();
        if (isRivalGone(waiting)) {
            sNet.byeWhy = ByeReason::kLost;
            Match_Ended(kNoticeLost);
        }
        showRival();
    } while (!sNet.theirArrival);
    sNet.haveMet = true;
    showRival();
    Port_UiBanner(nullptr, 2500);
    std::fprintf(stderr, "klw: net: both at the character select (blank %u), %u ms after connecting\n", blank,
                 static_cast<u32>(sNet.connectedFor.ms()));
    if (sNet.theirArrival == blank)
        return;
    std::fprintf(stderr, "klw: net: the other copy reached the character select at blank %u\n", sNet.theirArrival);
    sNet.byeWhy = ByeReason::kApart;
    Match_Ended(kNoticeApart);
}

void Match_TakeArrival(const Datagram &datagram)
{
    const auto packet = Packet_Read<ArrivalPacket>(datagram);
    sNet.theirArrival = packet.blank;
    // Only a first message is answered, or the two sides would answer each other without end. The
    // answer helps a rival who still waits after this side has left its loop.
    if (!packet.isReply && sNet.myArrival)
        send(true);
}

void Port_NetArrived()
{
    sNet.hasArrived = true;
    std::fprintf(stderr, "klw: net: the start-up is over at blank %u, %u ms after connecting: the character select\n",
                 sNet.tick, static_cast<u32>(sNet.connectedFor.ms()));
}

i32 Port_NetWarp()
{
    return sSession && sMode > kOffline && !sNet.hasArrived;
}
