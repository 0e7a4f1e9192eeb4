// Whom the screen shows: the local player's fighter, and whoever he watches once he is beaten.
#include "audio/tag_cue.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/tag/directions.h"
#include "battle/tag/fusion.h"
#include "battle/tag/state.h"
#include "core/environment.h"
#include "peer/tag_room.h"
#include "ui/mods.h"

#include <cstdio>

// What one half of a split screen shows: the watched actor, and the angles by which its player has
// turned the camera around his own beaten fighter.
struct SplitView {
    i32 actor;
    Real yaw, pitch;
};

static i32 sTagViewActor;
static SplitView sTagSplitView[2] = {{0, 0.0_r, 0.0_r}, {1, 0.0_r, 0.0_r}};

void TagBattle_ResetViews()
{
    // Takes the local actor as it is now, so that one has to be set before.
    sTagViewActor = sTagLocalActor;
    for (i32 half = 0; half < 2; half++)
        sTagSplitView[half] = {half, 0.0_r, 0.0_r};
}

i32 TagBattle_ViewActor()
{
    if (!TagBattle_Active())
        return 0;
    // A test's view goes before the player's own. Either is then mapped through fusion, so a
    // merged actor shows as the body he is in.
    return TagFusion_ViewActor(sTagTestView >= 0 ? sTagTestView : sTagViewActor);
}

// A player in a room of his own goes on with his fighter, not with the screen.
static bool staysWithFighter()
{
    return Port_TagOfflineMode() == kPlayOne || Port_TagNetwork();
}

i32 TagBattle_Spectating()
{
    const i32 mode = Port_TagOfflineMode();
    const i32 local = sTagLocalActor;
    // Comes before the health check: a fighter who is absent but still under his own control
    // doesn't count as beaten.
    if (staysWithFighter() && TagFusion_Absent(local) && TagFusion_Controller(local) == local)
        return 0;
    if (!TagBattle_Active() || mode == kPlayTwo)
        return 0;
    if (mode == kPlayComputers)
        return 1;
    // When playing alone against the room, being beaten is enough. In the remaining modes the view
    // must also have moved to someone else.
    return BtlCharApi_GetHp(local) <= 0 && (mode == kPlayOne || TagBattle_ViewActor() != local);
}

static bool canWatch(i32 actor)
{
    // Without teams to keep to, or with computers only, everyone may be watched; otherwise just
    // allies.
    const bool seesAll = Port_TagOfflineMode() == kPlayComputers || TagBattle_FreeForAll();
    if (!seesAll && !TagBattle_Allied(sTagLocalActor, actor))
        return false;
    // The local fighter stays a choice after his defeat when the player goes on with him.
    return BtlCharApi_GetHp(actor) > 0 || (staysWithFighter() && actor == sTagLocalActor);
}

// Goes once around all actors and comes back to the start last, so the present one is kept if
// nobody else fits. Backwards it adds sTagActors - step, which keeps the remainder from going
// negative: from 0 among four it tries 3, 2, 1, 0.
static i32 stepView(i32 from, i32 direction)
{
    for (i32 step = 1; step <= sTagActors; step++) {
        const i32 actor = (from + (direction > 0 ? step : sTagActors - step)) % sTagActors;
        if (canWatch(actor))
            return actor;
    }
    return from;
}

static void watch(i32 actor, i32 direction)
{
    const i32 old = sTagViewActor;
    // Staying with the same actor plays no cue.
    if (actor == old)
        return;
    sTagViewActor = actor;
    Port_SeTagCue(direction);
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "tag spectator: from=%d viewing=%d alive=%d\n", old, actor, BtlCharApi_GetHp(actor) > 0);
}

void TagBattle_UpdateSpectator(i32 direction)
{
    const i32 mode = Port_TagOfflineMode();
    if (!TagBattle_Active() || mode == kPlayTwo)
        return;
    sTagViewActor = TagFusion_ViewActor(sTagViewActor); // whoever merges is watched in the other's body
    const i32 local = sTagLocalActor, fused = TagFusion_ViewActor(local);
    // While the local fighter is merged the view is tied to the shared body, and the direction is
    // ignored.
    if (mode != kPlayComputers && fused != local) {
        sTagViewActor = fused;
        return;
    }
    // A living local fighter takes the view back, for instance after a revival.
    if (mode != kPlayComputers && BtlCharApi_GetHp(local) > 0) {
        sTagViewActor = local;
        return;
    }
    if (direction) {
        watch(stepView(sTagViewActor, direction), direction);
        return;
    }
    // Without input the view stays as long as the watched fighter lives.
    if (BtlCharApi_GetHp(sTagViewActor) > 0)
        return;
    if (staysWithFighter())
        sTagViewActor = local;
    else
        watch(stepView(sTagViewActor, 1), 1);
}

// The half is also the actor's number: the left half belongs to actor 0, the right to actor 1.
i32 TagBattle_SplitSpectating(i32 half)
{
    return TagBattle_Active() && Port_TagOfflineMode() == kPlayTwo && !TagFusion_Absent(half) &&
           BtlCharApi_GetHp(half) <= 0;
}

static bool isOtherMate(i32 half, i32 actor)
{
    return !TagBattle_FreeForAll() && actor != half && TagBattle_Allied(half, actor) && !TagFusion_Absent(actor) &&
           BtlCharApi_GetHp(actor) > 0;
}

// The stored actor is checked again at each call. Once he is beaten, absent or no longer an ally,
// the half falls back to its own fighter.
i32 TagBattle_SplitViewActor(i32 half)
{
    if (Port_PresentationSplitDrawing(-1))
        return Port_PresentationSplitActor(half);
    const i32 watched = TagFusion_ViewActor(sTagSplitView[half].actor);
    return TagBattle_SplitSpectating(half) && isOtherMate(half, watched) ? watched : TagFusion_ViewActor(half);
}

static void stepSplitView(i32 half, i32 direction)
{
    const i32 from = TagBattle_SplitViewActor(half);
    // Stops one short of the full circle, so with nobody else to show nothing changes and no cue
    // sounds. The half's own fighter is a stop on the way although he is beaten.
    for (i32 step = 1; step < sTagActors; step++) {
        const i32 actor = (from + (direction > 0 ? step : sTagActors - step)) % sTagActors;
        if (actor != half && !isOtherMate(half, actor))
            continue;
        Port_SeTagCue(direction);
        sTagSplitView[half].actor = actor;
        return;
    }
}

void TagBattle_UpdateSplitSpectator(i32 half, i32 direction, Real x, Real y)
{
    constexpr Real kYawSpeed = 0.055_r, kPitchSpeed = 0.035_r, kSteepest = 0.65_r;

    SplitView *view = &sTagSplitView[half];
    // Whoever is back in the fight loses his turned camera, so the next defeat begins straight.
    if (!TagBattle_SplitSpectating(half)) {
        *view = {half, 0.0_r, 0.0_r};
        return;
    }
    if (direction)
        stepSplitView(half, direction);
    else
        view->actor = TagBattle_SplitViewActor(half);
    // Turning works around one's own fighter; the angles are kept while a mate is watched.
    if (view->actor != half)
        return;
    view->yaw = BtlUtil_WrapAngle(view->yaw + x * kYawSpeed);
    view->pitch = BtlUtil_ClampF(view->pitch + y * kPitchSpeed, -kSteepest, kSteepest);
}

// Fills both angles in any case, but returns 0 while they are zero or a mate is shown, and the
// camera then keeps its usual pose.
i32 TagBattle_SplitOrbit(i32 half, Real *yaw, Real *pitch)
{
    const SplitView &view = sTagSplitView[half];
    *yaw = view.yaw;
    *pitch = view.pitch;
    return TagBattle_SplitSpectating(half) && TagBattle_SplitViewActor(half) == half &&
           (view.yaw != 0.0_r || view.pitch != 0.0_r);
}
