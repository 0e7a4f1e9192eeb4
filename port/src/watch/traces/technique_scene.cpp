// Has a fighter use one of its techniques, alone or together with an ally, and waits until everybody has recovered.
#include "watch/traces/scenes.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "watch/traces/battle.h"
#include "watch/traces/puppets.h"

#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

constexpr i32 kNobody = -1;
// This and kRequestAt count battle ticks, unlike the limits below. Contact is arranged before the
// request is due, which leaves time for both to settle in place.
constexpr i32 kContactFrom = 99;
constexpr i32 kRequestAt = 150;

// Vertical blanks from the request on.
constexpr u32 kShortest = 180;
// Beyond this the scene ends, whatever the fighters are doing.
constexpr u32 kLongest = 1800;
constexpr u32 kReportInterval = 120;
// How long the scene goes on after recovery when camera owners are traced. At one trace every 30
// vertical blanks that gives about four more.
constexpr u32 kWatchOwners = 120;

// Who does what, read from the environment anew at each step. It holds no progress; that is in
// Scene.
struct Cast {
    i32 actor, target;
    i32 support; // kNobody without one
    i32 slot, supportSlot;
    i32 action; // in place of the slot's, 0 none
    bool renderTest;
};

// How far the scene has come, kept from step to step. It starts out all zero, and nothing sets it
// back, so a process plays one scene.
struct Scene {
    bool requested;
    bool seen; // the technique has begun
    bool arranged;
    u32 begin;
    u32 recovered; // 0 not yet
};
Scene sScene;

Cast readCast(const char *slot)
{
    Cast cast{};
    cast.renderTest = Port_GetEnv("KLX_RENDER_TEST");
    cast.actor = numberIn(Port_GetEnv("KLX_TEST_TECH_ACTOR"), 0);
    // The default target is the neighbour in the pair: 0 gets 1, 1 gets 0, 2 gets 3.
    cast.target = numberIn(Port_GetEnv("KLX_TEST_TARGET"), cast.actor ^ 1);
    cast.slot = numberIn(slot, 0);
    cast.supportSlot = numberIn(Port_GetEnv("KLX_TEST_SUPPORT_TECH"), cast.slot);
    const char *support = Port_GetTestEnv("KLX_TEST_SUPPORT_ACTOR");
    const bool together = Port_GetEnv("KLX_TEST_TECH_SIMULTANEOUS");
    // By default actor 0 is helped by 2, and anybody else by 0.
    cast.support = together ? numberIn(support, cast.actor == 0 ? 2 : 0) : kNobody;
    const char *action = Port_GetTestEnv("KLX_TEST_ACTION");
    // Base 0 takes both notations, so 0x1f and 31 are the same action. A result of 0 leaves the
    // choice to the slot.
    cast.action = action ? static_cast<i32>(std::strtol(action, nullptr, 0)) : 0;
    return cast;
}

// Skills, techniques and what they do to others.
bool isSpecial(i32 action)
{
    // Relies on the order of the action ids: whatever stands at or behind kActionSkill counts.
    return action >= kActionSkill;
}

bool isThrow(i32 action)
{
    return action >= kActionGrabDash && action <= kActionDraggedDown;
}

// Runs at each step until the technique is requested, so the fighters are put back if they drift.
// The neutral action is requested in the first of these steps only.
void arrangeContact(const Cast &cast)
{
    const bool first = !std::exchange(sScene.arranged, true);
    for (i32 i = 0; i < Puppets_Count(); i++) {
        // Everybody is first lined up at the side, 40 apart in depth: actor 0 at 350, actor 2 at
        // 430. The actor and the target are then moved out of this line, so their placing must
        // come after the loop.
        Puppets_Place(i, 350.0_r, -150.0_r, Real(350 + 40 * i), 0.0_r);
        Puppets_StopAi(i);
        if (first)
            BtlAct_Request(BtlChar_FindBySide(i), kActionNeutral);
    }
    // The target stands at the origin, so this is the gap between the two: 800 for a beam, 40
    // otherwise.
    const Real distance = Port_GetEnv("KLX_TEST_BEAM_SCENE") ? -800.0_r : -40.0_r;
    Puppets_Place(cast.actor, 0.0_r, -150.0_r, distance, 0.0_r);
    Puppets_Place(cast.target, 0.0_r, -150.0_r, 0.0_r, 3.1415927_r);
    TagBattle_SetTarget(cast.actor, cast.target);
    TagBattle_SetTarget(cast.target, cast.actor);
}

void stopAi(const Cast &cast)
{
    const bool contact = Port_GetEnv("KLX_TEST_CONTACT");
    // In a rush scene without contact the others keep their AI from the start. With contact they
    // are held while the places are arranged, and let go after the request if
    // KLX_TEST_OUTSIDERS_AI is set. The actor and the target are stopped in either case.
    const bool othersFight =
        Port_GetEnv("KLX_TAG_RUSH_SCENE") && (!contact || (sScene.requested && Port_GetEnv("KLX_TEST_OUTSIDERS_AI")));
    for (i32 i = 0; i < Puppets_Count(); i++) {
        if (!othersFight || i == cast.actor || i == cast.target)
            Puppets_StopAi(i);
    }
}

void requestTechnique(i32 actor, i32 action)
{
    Puppets_FillGauge(actor);
    BtlAct_Request(BtlChar_FindBySide(actor), action);
}

void begin(const Cast &cast, u32 vblank)
{
    sScene.requested = true;
    sScene.begin = vblank;
    // An action given by number goes before the one that belongs to the slot.
    const i32 action = cast.action ? cast.action : BtlAct_GetTechniqueAction(BtlChar_FindBySide(cast.actor), cast.slot);
    requestTechnique(cast.actor, action);
    if (Port_GetEnv("KLX_TAG_RUSH_SCENE")) {
        TagBattle_SetTarget(2, 3);
        TagBattle_SetTarget(3, 2);
    }
    // The pairs are reserved before the supporter's request, and by fixed numbers: 0 with 1, and 2
    // with 3.
    if (cast.support != kNobody) {
        TagBattle_ReservePair(0, 1);
        TagBattle_ReservePair(2, 3);
        requestTechnique(cast.support, BtlAct_GetTechniqueAction(BtlChar_FindBySide(cast.support), cast.supportSlot));
        std::printf("klx: concurrent tech start actors=%d,%d slot=%d\n", cast.actor, cast.support, cast.slot);
    }
    std::printf("klx: requested tech actor=%d\n", cast.actor);
    std::printf("klx: tech start slot=%d action=%x tick=%d vb=%u\n", cast.slot, action, Watch_BattleTicks(), vblank);
}

void report(const Cast &cast, u32 vblank)
{
    const BtlChar *fighter = BtlChar_FindBySide(cast.actor), *opponent = BtlChar_FindBySide(cast.target);
    std::printf("klx: tech state actor=%d freeze=%d loading=%d anim-frame=%.2f/%.2f step=%.3f\n", cast.actor,
                BtlCharApi_IsFrozen(cast.actor), BtlCharApi_IsChanging(cast.actor),
                static_cast<double>(BtlAnim_GetFrame(fighter)), static_cast<double>(BtlAnim_GetLength(fighter)),
                static_cast<double>(BtlAnim_GetStep(fighter)));
    std::printf("klx: tech trace vb=%u tick=%d action=%x anim=%x opponent=%x/%x\n", vblank, Watch_BattleTicks(),
                BtlAct_GetCurrent(fighter), BtlAnim_GetId(fighter), BtlAct_GetCurrent(opponent),
                BtlAnim_GetId(opponent));
}

// Doesn't return, so watch() needs no mark for a finished scene.
[[noreturn]] void end(const Cast &cast, i32 code)
{
    std::printf("klx: tech end action=%x tick=%d\n", Puppets_Action(cast.actor), Watch_BattleTicks());
    if (code == 0 && cast.support != kNobody)
        std::puts("klx: concurrent tech complete actors=0,2");
    Port_Exit(code);
}

void watch(const Cast &cast, u32 vblank)
{
    const u32 elapsed = vblank - sScene.begin;
    const i32 action = Puppets_Action(cast.actor);
    // Without a supporter the actor's own action stands in, and the checks below then ask about
    // him alone.
    const i32 supportAction = cast.support == kNobody ? action : Puppets_Action(cast.support);
    if (elapsed % kReportInterval == 0)
        report(cast, vblank);
    // Stays set once the technique was seen. Without it the actor, still idle just after the
    // request, would pass for recovered. An action given by number is recognised as a throw, one
    // from a slot by the range from kActionBeam up to, but without, kActionRushSuperFollow.
    sScene.seen |= cast.action ? isThrow(action) : action >= kActionBeam && action < kActionRushSuperFollow;

    const bool changing = BtlCharApi_IsChanging(cast.actor) || BtlCharApi_IsChanging(cast.target);
    const bool neutral = !isSpecial(action) && !isSpecial(supportAction) && !(cast.action && isThrow(action));
    if (sScene.seen && !changing && elapsed > kShortest && neutral) {
        // Only the first recovery is noted. Noted at vertical blank 1000 with owners traced, the
        // scene ends at the first neutral step from 1120 on; without that trace it ends at once.
        if (sScene.recovered == 0) {
            sScene.recovered = vblank;
            std::printf("klx: tech recovered vb=%u\n", vblank);
        }
        if (!Port_GetEnv("KLX_TAG_OWNERSHIP_TEST") || vblank - sScene.recovered >= kWatchOwners)
            end(cast, 0);
    }
    // Code 3 tells that somebody was still in a special action when time ran out.
    if (elapsed > kLongest)
        end(cast, isSpecial(action) || isSpecial(supportAction) ? 3 : 0);
}

} // namespace

void TechniqueScene_Step(u32 vblank)
{
    const char *slot = Port_GetEnv("KLX_TEST_TECH");
    if (!slot || !Watch_IsFighting())
        return;
    const Cast cast = readCast(slot);
    // Outside a render test nobody is moved and no AI is stopped. The contact is arranged before
    // stopAi(), and no longer once the request is made.
    if (cast.renderTest) {
        if (Port_GetEnv("KLX_TEST_CONTACT") && Watch_IsFighting(kContactFrom) && !sScene.requested)
            arrangeContact(cast);
        stopAi(cast);
    }
    // The request and the first look at it fall into different steps, as begin() sets the flag
    // that leads here.
    if (sScene.requested)
        watch(cast, vblank);
    else if (Watch_BattleTicks() >= kRequestAt)
        begin(cast, vblank);
}
