/*
 * Ends a session, tells the other side why, and leads this player to wherever he goes next. A lost
 * line, a goodbye from the rival and a failed start all pass through Match_StartFailed(), which
 * shows the notice and leaves by Port_NetLeave() if the menus began the session. The reason in
 * sNet.byeWhy must be set before that: leaving judges the ranked result by it and sends it in the
 * goodbye. Whoever sets it first wins.
 */
#include "net/match/leave.h"

#include "core/start/exit.h"
#include "gs/thread/render_thread.h"
#include "menus/port_screen.h"
#include "net/chat.h"
#include "net/link/link.h"
#include "net/lobby.h"
#include "net/lobby_match.h"
#include "net/match/checks.h"
#include "net/match/relaunch.h"
#include "net/spectators.h"
#include "online/ranked_match.h"
#include "peer/voice.h"
#include "ui/overlay.h"

#include <cstdio>

namespace {

// Atomic because the exit handler may run on another thread while the game thread is leaving. The
// exchange lets just one of them send.
std::atomic<bool> sByeSent;

void sayBye(ByeReason usual)
{
    // The exchange stands last, so the goodbye isn't marked as sent while there is nobody to send
    // it to.
    if (!Match_IsPlaying() || !sNet.isConnected || sByeSent.exchange(true))
        return;
    auto bye = Packet_New<ByePacket>();
    bye.reason = sNet.byeWhy == ByeReason::kNone ? usual : sNet.byeWhy;
    // Nothing confirms a goodbye and a datagram can get lost, hence three of them.
    for (i32 i = 0; i < 3; i++)
        NetIo_Send(bye, sNet.peer);
}

// The window may have been closed, which ends the program on another thread while the game goes on.
void bye_at_exit()
{
    if (!Match_IsPlaying() || !sNet.isConnected || sByeSent)
        return;
    sayBye(ByeReason::kQuit);
    std::fputs("klw: net: the program ends: the other player is told\n", stderr);
}

const char *whyGone()
{
    if (sNet.end >= kLobbyEnds)
        return sNet.endNote[0] ? sNet.endNote : "Back to the lobby.";
    if (sNet.end == kPeerLeft && Lobby_Active() && sNet.byeHeard != ByeReason::kQuit)
        return "Back to the lobby.";
    // The notice is worked out before Match_Ended() begins, so kLeft is in place before that would
    // put kLost there.
    if (sNet.byeWhy == ByeReason::kNone)
        sNet.byeWhy = ByeReason::kLeft;
    if (sNet.end == kPeerApart)
        return kNoticeApart;
    if (sNet.byeHeard == ByeReason::kQuit)
        return "The other player's game was closed: the match has ended.";
    if (sNet.byeHeard == ByeReason::kLost)
        return "The other player's game lost contact with yours (a connection problem on one side or between you): the "
               "match has ended.";
    return "The other player left the match.";
}

} // namespace

void Match_Ended(const char *notice)
{
    if (sNet.byeWhy == ByeReason::kNone)
        sNet.byeWhy = ByeReason::kLost;
    Gs_NetworkWait(0);
    std::fprintf(stderr, "klw: net: %s (blank %u)\n", notice, sNet.tick);
    Match_StartFailed(notice);
}

void Match_Gone()
{
    Match_Ended(whyGone());
}

void Match_StartFailed(const char *notice)
{
    char shown[512];
    Qv_LobbyLine(shown, sizeof shown, Lobby_SessionBreaksOff(notice));
    Port_UiNotice(shown);
    Spectator_Told();
    if (sSession)
        Port_NetLeave();
    Port_Exit(kExitNoMatch);
}

void Port_NetLeave()
{
    // The rival counts as lost if this side lost contact, or if he left for a reason other than
    // lost contact. If he closes his game, kPeerLeft with kQuit gives true; if his goodbye says
    // kLost and this side's reason is kLeft, it gives false.
    const bool isRivalLost =
        sNet.byeWhy == ByeReason::kLost || (sNet.end == kPeerLeft && sNet.byeHeard != ByeReason::kLost);
    Port_RankedDisconnected(isRivalLost);
    PortVoice_Leave(kDuelVoice, Lobby_Active() ? VoiceEnd::kOfMatch : VoiceEnd::kOfBoth);
    std::fputs("klw: net: the session has ended\n", stderr);
    Lobby_SessionLeaving();
    if (sChecks.apartAt) {
        std::fprintf(stderr, "klw: net: the two games differed from blank %u on (%u comparisons differed)\n",
                     sChecks.apartAt, sChecks.apartCount);
    }
    PortChat_Reset();
    Port_UiBanner(nullptr, 0);

    if (sMode == kSpectator)
        Spectator_Leave();
    else if (sNet.isConnected)
        Spectators_Close();
    sayBye(ByeReason::kLeft);

    if (!Port_SessionCan())
        Match_Relaunch(kOffline, "", 0);
    if (Port_SessionAsked())
        Port_SessionReturn();
    Port_Exit(0);
}

void Match_TakeBye(const Datagram &datagram)
{
    // An end that the lobby has set stands, and a goodbye that comes later doesn't replace its
    // note.
    if (sNet.end >= kLobbyEnds)
        return;
    sNet.byeHeard = Packet_Read<ByePacket>(datagram).reason;
    sNet.end = sNet.byeHeard == ByeReason::kApart ? kPeerApart : kPeerLeft;
}

void Bye_Begin()
{
    sByeSent = false;
    // Runs with each session, but the static registers the exit handler only once in the program's
    // life.
    [[maybe_unused]] static const bool registered = (Port_AtExit(bye_at_exit), true);
}
