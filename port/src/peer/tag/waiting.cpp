// What the game does while it waits for the other members.
#include "core/game_thread.h"
#include "core/pace.h"
#include "gs/thread/render_thread.h"
#include "net/session.h"
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"
#include "ui/overlay.h"

#include <optional>
#include <utility>

// Whoever mashes START to skip the opening must have read first that it leads out.
constexpr u64 kLong = 10'000, kRead = 2'000;

static std::optional<Stopwatch> sWait;
static bool sHasBanner;

static void yield()
{
    constexpr u64 kWithoutRoom = 4 * kNsPerMs;

    if (sTagClient.transport)
        sTagClient.transport->wait();
    else
        Clock_SleepUntil(Clock_Now() + kWithoutRoom);
}

void Port_TagWait(i32 phase, i32 menuOpen, i32 menuEntry, i32 showsBanner)
{
    constexpr u64 kShort = 33; // every frame waits a little, and its picture comes in time

    if (!sWait)
        sWait.emplace();
    Port_TagMenuSet(menuOpen, menuEntry);
    if (menuOpen || !showsBanner) {
        Port_TagWaitClear();
    } else {
        const bool isLong = sWait->reached(kLong);
        if (phase >= kRoomRunning)
            Port_UiBanner(isLong ? "ZUV URAV ONLINE\nWaiting for players...\nSTART: leave"
                                 : "ZUV URAV ONLINE\nWaiting for players...",
                          0);
        else
            Port_UiBanner(isLong ? "ZUV URAV ONLINE\nConnecting players...\nSTART: leave"
                                 : "ZUV URAV ONLINE\nConnecting players...",
                          0);
        sHasBanner = true;
    }
    if (sWait->reached(kShort))
        Gs_NetworkWait(1);
    GameThread_Work();
    yield();
}

i32 Port_TagWaitCanEnd()
{
    return sHasBanner && sWait && sWait->reached(kLong + kRead);
}

void Port_TagWaitClear()
{
    if (std::exchange(sHasBanner, false))
        Port_UiBanner(nullptr, 0);
}

void Port_TagWaitResumed()
{
    Gs_NetworkWait(0);
    if (!sWait)
        return;
    const u64 waited = sWait->ns();
    sWait.reset();
    gPortNetWaitNs += waited;
    Port_PaceNetworkResume(waited);
}
