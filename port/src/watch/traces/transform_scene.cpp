// Transforms a fighter through one of its slots, or through several in turn, and checks what comes out.
#include "watch/traces/scenes.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/ids.h"
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "net/session.h"
#include "watch/traces/battle.h"
#include "watch/traces/puppets.h"

#include <cstdio>

namespace {

constexpr i32 kNoTarget = 255;
constexpr i32 kSlots = 4;
constexpr u32 kShortest = 180; // vertical blanks from the request to a verdict
constexpr u32 kLongest = 1500;
constexpr i32 kUnavailable = 4;

// The first three describe the transformation under way and are replaced by each begin(). The
// count of those passed is carried over.
struct Scene {
    bool started;
    u32 begin;
    i32 target;
    i32 passed;
};
Scene sScene;

// The first transformation takes the wanted slot. After a pass it is the lowest slot that is
// filled and can be used now, since the new character has slots of its own. If none is left the
// wanted one comes back, and begin() tests it again.
i32 nextSlot(BtlChar *fighter, i32 wanted)
{
    for (i32 slot = 0; slot < kSlots && sScene.passed > 0; slot++) {
        if (BtlParam_GetSlotId(fighter, slot) != kNoTarget && BtlAct_CanTransform(fighter, slot, 1, 1))
            return slot;
    }
    return wanted;
}

void begin(i32 actor, i32 wantedSlot, u32 vblank)
{
    BtlChar *fighter = BtlChar_FindBySide(actor);
    // The gauge is filled before any slot is asked whether it can be used.
    Puppets_FillGauge(actor);
    const i32 source = BtlMember_GetChara(fighter);
    const i32 slot = nextSlot(fighter, wantedSlot);
    const i32 target = BtlParam_GetSlotId(fighter, slot);
    // Port_Exit doesn't return, so nothing is queued for a slot without a target.
    if (target == kNoTarget || !BtlAct_CanTransform(fighter, slot, 1, 1)) {
        std::printf("klx-transform: unavailable source=%d slot=%d target=%d\n", source, slot, target);
        Port_Exit(kUnavailable);
    }
    std::printf("klx-transform: begin source=%d slot=%d target=%d\n", source, slot, target);
    // The queue must be filled first, because the action requested next is read back from it.
    BtlAct_QueueTransform(fighter, slot);
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
    sScene = {true, vblank, target, sScene.passed};
}

void judge(i32 actor, u32 elapsed)
{
    const i32 model = BtlCharApi_GetChara(actor), character = BtlMember_GetChara(BtlChar_FindBySide(actor));
    const i32 action = Puppets_Action(actor), target = sScene.target;
    const bool transforming = action >= kActionTransform && action < kActionFusion;
    // Both the model and the member's character must have become the target, and the action must
    // be over. The earliest pass is 181 vertical blanks after the request.
    if (elapsed > kShortest && model == target && character == target && !transforming) {
        std::printf("klx-transform: PASS target=%d model=%d action=%x elapsed=%u\n", target, model, action, elapsed);
        // Lets the next step begin another transformation. With KLX_TEST_TRANSFORM_STEPS at 3, the
        // first two passes lead back to begin() and the third ends the process with 0.
        sScene.started = false;
        if (++sScene.passed >= numberIn(Port_GetEnv("KLX_TEST_TRANSFORM_STEPS"), 1))
            Port_Exit(0);
    } else if (elapsed > kLongest) {
        std::printf("klx-transform: FAIL target=%d actual=%d model=%d action=%x\n", target, character, model, action);
        Port_Exit(3);
    }
}

} // namespace

void TransformScene_Step(u32 vblank)
{
    const char *slot = Port_GetEnv("KLX_TEST_TRANSFORM");
    if (!slot || !Watch_IsFighting() || Port_NetSession())
        return;
    const i32 actor = numberIn(Port_GetEnv("KLX_TEST_TECH_ACTOR"), 0);
    // Done at each step, also before the first transformation begins.
    if (Port_GetEnv("KLX_RENDER_TEST"))
        Puppets_StopAllAi();
    if (sScene.started)
        judge(actor, vblank - sScene.begin);
    else if (Watch_IsFighting(149))
        begin(actor, numberIn(slot, 0), vblank);
}
