/*
 * Runs one vertical blank of the game. Port_VBlank settles the net state first, because the wait,
 * the drawing and the counters depend on it, then waits and shows the frame. The counters advance
 * before the tick calls at the end, which are given the new number, and the installed handler
 * comes last. sceGsSyncV and ADXM_WaitVsync both lead here, so a call to either is a whole blank.
 */
#include "console/vblank.h"

#include "audio/netplay.h"
#include "console/pads.h"
#include "core/environment.h"
#include "core/game_thread.h"
#include "core/host_state.h"
#include "core/pace.h"
#include "gs/interpolation/pacing.h"
#include "gs/lag_log.h"
#include "gs/thread/render_thread.h"
#include "net/rollback.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "ui/accessibility.h"
#include "ui/mods.h"
#include "ui/panels.h"
#include "watch/traces/trace.h"

#include <cstdio>
#include <utility>

namespace {

constexpr i32 kTagBattleSpeed = 1140;
constexpr i32 kMaxLateOwed = 2;

// The budget of the interpolation pump before the wait.
constexpr i32 kPumpUntilDeadline = -1;

PORT_GAME_STATE VsyncHandler sVsyncHandler;

enum class Wait { kNo, kYes, kOwed };

Wait decideWait(bool gpu, bool catchingUp)
{
    if (Port_TagCatchup()) {
        Pace_Restart();
        return Wait::kNo;
    }
    const bool paced = gpu || Port_GetEnv("KLW_PACED");
    if (!paced || Port_GetEnv("KLW_UNCAPPED") || catchingUp)
        return Wait::kNo;
    // With 0 or 1 in sLateOwed the blank returns at once and the count goes up; at 2 it waits
    // here.
    if (Port_LateInput() && !Port_NetSession() && sLateOwed < kMaxLateOwed) {
        sLateOwed++;
        return Wait::kOwed;
    }
    return Wait::kYes;
}

// KLW_PAD_TABLE: what both pads gave, 36 bytes a vertical blank.
void writePadTable()
{
    // Opened at the first blank and kept for the run. The flush after each record keeps what was
    // written if the program dies.
    static std::FILE *const table = [] {
        const char *path = Port_GetEnv("KLW_PAD_TABLE");
        return path ? std::fopen(path, "wb") : nullptr;
    }();
    if (table) {
        std::fwrite(sPadLast, sizeof(sPadLast), 1, table);
        std::fflush(table);
    }
}

} // namespace

void Port_VBlank()
{
    Port_LagMark('W');
    Port_SessionPoll();
    Port_NetChoose();
    GameThread_Work();
    Port_LobbyAuto();

    const bool warp = Port_NetWarp() != 0;
    const bool resim = Port_NetResim() != 0;
    const bool skip = resim || Port_NetSpecSkip();
    // Without a session or a skip the flag keeps its value.
    if (skip || Port_NetSession())
        gPortResim = warp || skip;

    const bool gpu = GsGpu_Enabled() != 0;
    const bool shown = gpu && !warp && !skip;
    const Wait wait = decideWait(gpu, warp || skip);
    if (wait != Wait::kOwed) {
        if (shown)
            GsGpu_InterpPump(kPumpUntilDeadline, 0);
        if (wait == Wait::kYes)
            vblank_wait();
    }
    // An owed blank skips the pump and the wait above, but is still flushed.
    if (shown)
        GsGpu_InterpFlush();

    PortA11y_GameTick();
    PortPanels_GameTick();
    PortMods_GameTick();
    writePadTable();
    Port_LagMark('V');

    gPortVBlanks++;
    // Blanks that are simulated again count only in gPortVBlanks.
    if (!gPortResim)
        gPortLiveBlanks++;

    Port_NetBeginTick(static_cast<u32>(gPortVBlanks));
    Port_AdxTick();
    Port_SyncTest(gPortVBlanks);
    Port_Trace(gPortVBlanks);
    if (sVsyncHandler)
        sVsyncHandler(0);
}

i32 sceGsSyncV(i32)
{
    Port_VBlank();
    return 0;
}

VsyncHandler sceGsSyncVCallback(VsyncHandler handler)
{
    return std::exchange(sVsyncHandler, handler);
}

i32 ADXM_WaitVsync()
{
    Port_VBlank();
    return 0;
}

i32 Port_SpeedMilli()
{
    // The tag battle's speed wins even within a session. Otherwise a game speed of 100 gives 1000.
    if (Port_TagBattleRenderActive())
        return kTagBattleSpeed;
    if (Port_NetSession() || Port_NetActive())
        return Port_NetSpeedMilli();
    return Port_GameSpeed() * 10;
}
