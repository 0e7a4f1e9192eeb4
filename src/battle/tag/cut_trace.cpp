/*
 * Counts for tests how often the fighters outside a technique's scene move or change their action.
 * Begin takes a snapshot of position and action, End compares it with the state by then and adds
 * to the totals, so the fighters' update has to lie between the two calls. When the scene has no
 * owner any more, Begin prints the totals and clears them.
 */
#include "battle/tag/cut_trace.h"

#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "battle/tag/state.h"

#include <cstdio>
#include <cstdlib>

struct Watched {
    bool isOn;
    Vec4 position;
    i32 action;
};

struct CutTrace {
    i32 owner = -1;
    i32 frames = 0, checks = 0, moves = 0;
};

static Watched sWatched[kTagActors];
static CutTrace sCutTrace;

// A test may switch it on while the game runs.
static bool isOn()
{
    return std::getenv("KLX_RENDER_TEST") && std::getenv("KLX_TAG_DEFAULT_TRACE");
}

void TagCutTrace_Begin()
{
    // Comes before the early returns: without a scene, End then finds nobody marked and doesn't
    // compare with an old snapshot.
    for (Watched &watched : sWatched)
        watched.isOn = false;
    if (!isOn())
        return;
    const i32 owner = TagBattle_DefaultCutOwner();
    if (owner < 0) {
        // Clearing puts owner back to -1, so the line is printed once for each scene.
        if (sCutTrace.owner >= 0)
            std::fprintf(stderr, "tag cut audit: released=1 frames=%d actor-checks=%d independent-advances=%d\n",
                         sCutTrace.frames, sCutTrace.checks, sCutTrace.moves);
        sCutTrace = {};
        return;
    }
    sCutTrace.owner = owner;
    sCutTrace.frames++;
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        const BtlChar *fighter = BtlChar_Get(actor);
        if (actor != owner && TagBattle_PairAttacker(actor) < 0)
            sWatched[actor] = {true, fighter->pose.position, fighter->action};
    }
}

void TagCutTrace_End()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        const Watched &watched = sWatched[actor];
        if (!watched.isOn)
            continue;
        const BtlChar *fighter = BtlChar_Get(actor);
        const Vec4 &now = fighter->pose.position, &then = watched.position;
        const bool hasMoved = now.x != then.x || now.y != then.y || now.z != then.z;
        sCutTrace.checks++;
        // Adds one at most, even if a fighter has both moved and changed his action.
        sCutTrace.moves += hasMoved || fighter->action != watched.action;
    }
}
