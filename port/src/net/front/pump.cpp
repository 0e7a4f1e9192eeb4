// The front's work, once a vertical blank.
#include "net/lobby/pump.h"
#include "core/game_thread.h"
#include "net/front/attempt.h"
#include "net/front/automation.h"
#include "net/front/view.h"
#include "net/spectators.h"
#include "text/cut.h"
#include "ui/overlay.h"

namespace {

bool sIsInBackground; // the player trains meanwhile

Shown<FrontView> sShown;

// The overlay's thread can't read sAttempt, so it gets a complete copy, with the error text in the
// view's own buffer.
void show()
{
    FrontView view = {.search = sAttempt.state, .error = {}, .isRelayed = Port_LobbyRelayed() != 0};
    Text_Copy(view.error, sizeof(view.error), Port_LobbyError());
    sShown.set(view);
}

void followInBackground()
{
    if (sAttempt.state == kSearchSearching || sAttempt.state == kSearchConnecting)
        return;
    // Cleared before the notice and the launch, so that each outcome is announced once.
    sIsInBackground = false;
    if (sAttempt.state == kSearchConnected) {
        Port_UiNotice("Mirovane Talvesh Online: your opponent is here! The match begins.");
        Port_LobbyLaunch();
    } else if (sAttempt.state == kSearchInLobby) {
        Port_UiNotice("The lobby was found. It opens after the training.");
    } else {
        const bool isRefused = sAttempt.state == kSearchRefused;
        Port_UiNotice(isRefused ? Port_LobbyError() : "Mirovane Talvesh Online: the room was closed.");
    }
}

void work()
{
    // Polled first, so that followInBackground judges the state of this blank and not of the last.
    Port_LobbyPoll();
    if (sIsInBackground)
        followInBackground();
    Lobby_Pump();
    // A host to watch goes straight to a session request, and the automation waits for a blank
    // without one.
    if (const NetAddress host = Spectator_TakeHost())
        Port_SessionRequest(kSpectator, host.host().c_str(), host.port);
    else
        FrontAutomation_Run();
}

} // namespace

void Port_LobbyAuto()
{
    // During a session the front rests, but the view is still refreshed, as Port_LobbyRelayed
    // depends on the running session, too.
    if (!Port_NetSession())
        work();
    show();
}

void Port_LobbyBackground(i32 on)
{
    sIsInBackground = on != 0;
}

i32 Port_LobbyInBackground()
{
    return sIsInBackground;
}

FrontView Front_Shown()
{
    return sShown.get();
}
