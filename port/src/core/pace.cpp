/*
 * Holds the game to its speed by sleeping until deadlines that lie one vertical blank apart.
 * vblank_wait takes the next one from sPaceNext, sleeps if it still lies ahead and stores the one
 * after it; a deadline of 0, or one too far off, starts a new schedule at the present moment. The
 * queries and Port_PaceNetworkResume work on the same deadline. The speed and late input choices
 * are read from the settings on first use and kept here.
 */
#include "core/pace.h"

#include "core/environment.h"
#include "core/host_state.h"
#include "core/settings.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

PORT_GAME_STATE std::atomic<i32> gPortVBlanks;
PORT_HOST_STATE i32 gPortResim;
PORT_HOST_STATE std::atomic<i32> gPortLiveBlanks;
PORT_HOST_STATE u64 gPortSleptNs;
PORT_HOST_STATE u32 gPortPaceShiftNs;
PORT_HOST_STATE i32 sLateOwed;
PORT_HOST_STATE u8 sPaceSlack;

namespace {

// 59.94 vertical blanks a second at speed 1000.
constexpr u64 kBlankNsTimesSpeed = 16'683'350'000;

// A deadline further away than this belongs to a schedule that was interrupted.
constexpr i64 kScheduleReach = 99'999'999;

// The next deadline, 0 without a schedule. The interpolation reads it on the render thread.
PORT_HOST_STATE std::atomic<u64> sPaceNext;

// The player's choices, -1 until they are first asked for. The overlay sets them on the render thread.
PORT_HOST_STATE std::atomic<i32> sSpeedPercent{-1};
PORT_HOST_STATE std::atomic<i32> sLateOn{-1};

// The way vertical blanks really fell, printed once a second.
struct PaceStatistics {
    u64 shortest = ~u64{0};
    u64 longest = 0;
    i32 late = 0;
    i32 newGrids = 0;
    i32 count = 0;
};
PORT_HOST_STATE PaceStatistics sPace;
PORT_HOST_STATE u64 sPacePrev;

void countPace()
{
    const u64 now = Clock_Now();
    if (sPacePrev) {
        sPace.shortest = std::min(sPace.shortest, now - sPacePrev);
        sPace.longest = std::max(sPace.longest, now - sPacePrev);
    }
    sPacePrev = now;
    if (++sPace.count < 60)
        return;

    if (Port_GetEnv("KLW_GS_VERBOSE")) {
        // In hundredths of a millisecond: 16,683,350 ns become 1668, printed as 16.68.
        const auto shortest = static_cast<u32>(sPace.shortest / 10'000),
                   longest = static_cast<u32>(sPace.longest / 10'000);
        std::fprintf(stderr,
                     "pace: 60 vertical blanks: %u.%02u to %u.%02u ms apart, %u reached late (not waited for), "
                     "%u new grids\n",
                     shortest / 100, shortest % 100, longest / 100, longest % 100, sPace.late, sPace.newGrids);
    }
    sPace = {};
}

} // namespace

void Pace_Restart()
{
    sLateOwed = 0;
    sPaceNext = 0;
}

void vblank_wait()
{
    const u64 now = Clock_Now();
    u64 deadline = sPaceNext;
    if (deadline)
        deadline += gPortPaceShiftNs;
    // Cleared even without a schedule, so a shift never carries over into a new one.
    gPortPaceShiftNs = 0;

    const auto ahead = static_cast<i64>(deadline - now);
    // Up to just under 0.1 s behind, nearly six blanks at normal speed, the schedule is kept and
    // caught up with; beyond that it begins anew.
    if (!deadline || ahead < -kScheduleReach || ahead > kScheduleReach) {
        deadline = now;
        sPace.newGrids++;
    } else if (ahead <= 0) {
        // The missed deadline still counts: at normal speed, after a frame 5 ms late the next
        // deadline is 11.68 ms away, so the time is made up.
        sPace.late++;
        sPaceSlack = 0;
    } else {
        Clock_SleepUntil(deadline);
        gPortSleptNs += Clock_Now() - now;
        sPaceSlack = 1;
    }
    // From deadline to deadline, so that waking up late never adds up.
    sPaceNext = deadline + Port_BlankNs();
    countPace();
}

u64 Port_BlankNs()
{
    // 16,683,350 ns at speed 1000, half of that at 2000.
    return kBlankNsTimesSpeed / Port_SpeedMilli();
}

i32 Port_GameSpeed()
{
    if (sSpeedPercent < 0)
        sSpeedPercent = std::clamp(Port_Setting("game_speed", 100), 50, 200);
    return sSpeedPercent;
}

void Port_GameSpeedSet(i32 percent)
{
    percent = std::clamp(percent, 50, 200);
    if (percent == sSpeedPercent)
        return;
    sSpeedPercent = percent;
    Port_SettingSave("game_speed", percent);
}

i32 Port_LateInput()
{
    if (sLateOn < 0) {
        // The environment goes before the saved option, until Port_LateInputSet overrides both.
        const char *wanted = Port_GetEnv("KLW_LATE_INPUT");
        sLateOn = (wanted ? std::atoi(wanted) : Port_Setting("late_input", 0)) != 0;
    }
    return sLateOn;
}

void Port_LateInputSet(i32 on)
{
    sLateOn = on != 0;
    Port_SettingSave("late_input", on != 0);
    Port_SettingsWrite();
}

i32 Port_VBlankUsLeft()
{
    const u64 deadline = sPaceNext;
    const auto ahead = static_cast<i64>(deadline - Clock_Now());
    return deadline && ahead > 0 && ahead <= kScheduleReach ? static_cast<i32>(ahead / 1000) : 0;
}

i32 Port_PaceBehindUs()
{
    const u64 deadline = sPaceNext;
    const auto behind = static_cast<i64>(Clock_Now() - deadline);
    return deadline && behind > 0 && behind <= kScheduleReach ? static_cast<i32>(behind / 1000) : 0;
}

void Port_PaceNetworkResume(u64 ns)
{
    const u64 deadline = sPaceNext;
    const u64 now = Clock_Now();
    // Only lateness is forgiven, and no more than the standstill: 30 ms behind after a stall of 10
    // leaves 20, after one of 50 the deadline is now.
    if (deadline && now > deadline)
        sPaceNext = deadline + std::min(ns, now - deadline);
    gPortSleptNs += ns;
}
