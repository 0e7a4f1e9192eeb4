/*
 * Runs the traces, self-tests and state dumps in a fixed order, all from Port_Trace. In between it
 * tells voice chat and sound where the fighters are, notes when an online game has arrived at its
 * menus, and carries out a waiting request to unlock everything. The fighters' places are gathered
 * anew at each call; the arrival time and the request last from one call to the next.
 */
#include "watch/traces/trace.h"

#include "audio/tag_sound.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "core/host_state.h"
#include "core/math/types.h"
#include "main/progress.h"
#include "menus/select/tag_select.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "peer/voice.h"
#include "ui/overlay.h"
#include "watch/start/start_options.h"
#include "watch/traces/battle.h"
#include "watch/traces/self_tests.h"
#include "watch/traces/state_dump.h"
#include "watch/traces/tag_trace.h"

#include <algorithm>
#include <cstdio>

PORT_GAME_STATE u32 sNetArrivedAt;

namespace {

constexpr i32 kMaxFighters = 10;

enum WorldMode : i32 { kNoWorld, kOnlineDuel, kTagBattle };

// Where the fighters are, for nearby voices and distant sounds.
struct World {
    // These defaults are also what is told outside a battle: no mode and no fighters.
    WorldMode mode = kNoWorld;
    i32 view = 0, secondView = -1;
    i32 count = 0;
    Vec4 positions[kMaxFighters] = {};
    i32 alive[kMaxFighters] = {};
};

World currentWorld()
{
    World world;
    if (!Watch_IsFighting())
        return world;
    if (TagBattle_Active()) {
        world.mode = kTagBattle;
        // Keeps the loop below within the arrays: a count of 12 becomes 10, a negative one 0.
        world.count = std::clamp(TagBattle_Count(), 0, kMaxFighters);
        // Two views exist only on one machine's split screen. Otherwise the second stays -1.
        const bool split = Battle_IsSplitScreen() && !Port_NetActive();
        world.view = split ? TagBattle_SplitViewActor(0) : TagBattle_ViewActor();
        world.secondView = split ? TagBattle_SplitViewActor(1) : -1;
    } else if (Port_NetActive() && !Port_NetSpectating()) { // who watches stands nowhere, and hears all alike
        world.mode = kOnlineDuel;
        world.count = 2;
        world.view = Port_NetView();
    }
    for (i32 i = 0; i < world.count; i++) {
        BtlCharApi_GetBasePos(i, &world.positions[i]);
        world.alive[i] = BtlCharApi_GetHp(i) > 0;
    }
    return world;
}

void tellWorld()
{
    const World world = currentWorld();
    PortVoice_World(world.mode, world.view, world.count, world.positions);
    // Sound takes only a yes or no for tag battles, so an online duel is a no here although its
    // two places are passed along.
    PortAudio_World(world.mode == kTagBattle, world.view, world.secondView, world.count, world.positions, world.alive);
}

void noteOnlineArrival(u32 vblank)
{
    if (!sNetEntered || !gProgress || gProgress->flags & ProgressRecord::kFirstRun)
        return;
    // 0 means not yet, so the first call that gets here sets the time and later ones leave it. The
    // warp below is still asked about at each of them.
    if (sNetArrivedAt == 0)
        sNetArrivedAt = vblank;
    if (Port_NetWarp())
        Port_NetArrived();
}

// It draws random numbers, which the others in an online battle don't. And the player has his own save only when the
// session, or the tag-team draft, is over.
void serveUnlockRequest()
{
    // The exchange takes the request away, so it stands behind the tests for network and draft. A
    // request made during an online battle thus stays and is served after it.
    if (Port_NetActive() || TagBattle_Network() || sTagSelectActive || !gPortUnlockAll.exchange(0) || !gSaveData)
        return;
    Save_UnlockAll(gSaveData);
    gPortUnlockDone = 1;
    std::puts("klw: everything unlocked (Save_UnlockAll)");
    std::fflush(stdout);
}

} // namespace

void Port_Trace(u32 vblank)
{
    SelfTests_Camera();
    SelfTests_Capture(vblank);
    SelfTests_CaptureBattle();
    TagTrace_Owners(vblank);
    tellWorld();
    TagTrace_Actors(vblank);
    SelfTests_Run(vblank);
    StateDump_Log(vblank);
    noteOnlineArrival(vblank);
    serveUnlockRequest();
    StateDump_AtTicks(vblank);
    // This may end the process, and then nothing below it runs for this frame.
    StateDump_AtEnd(vblank);
    SelfTests_LogActions(vblank);
    StateDump_Sequence(vblank);
    StateDump_Battle(vblank);
}
