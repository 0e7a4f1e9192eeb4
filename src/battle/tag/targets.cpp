/*
 * Decides whom each actor faces. TagBattle_Target asks for a pair first, then for a counter
 * target, then for the chosen target, and falls back on the first enemy. Cycling and picking by
 * direction both end in TagBattle_SetTarget, which refuses while the actor is paired, grabbing or
 * bound to a counter target. A counter target holds until it is cleared or all targets are reset.
 */
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/tag/checks.h"
#include "battle/tag/directions.h"
#include "battle/tag/state.h"
#include "core/environment.h"
#include "core/math/library.h"

#include <cstdio>

i32 sTagTargets[kTagActors] = {1, 0, 3, 2, 5, 4, 7, 6, 9, 8};
static i32 sTagCounterTarget[kTagActors] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1};

static bool isEnemy(i32 actor, i32 other)
{
    // The range check comes first, since parity would give a team even to an actor who doesn't
    // exist.
    return TagCheck_IsActor(other) && !TagBattle_Allied(actor, other);
}

static bool isFighting(i32 actor)
{
    return !TagBattle_IsActorLoading(actor) && BtlCharApi_GetHp(actor) > 0;
}

void TagBattle_ResetTargets()
{
    for (i32 &target : sTagCounterTarget)
        target = -1;
    // Online, whoever looks at a result for longer may have another target by then.
    for (i32 actor = 0; TagBattle_Network() && actor < sTagActors; actor++)
        sTagTargets[actor] = TagBattle_FirstEnemy(actor);
}

bool TagBattle_HasCounterTarget(i32 actor)
{
    return sTagCounterTarget[actor] >= 0;
}

// Teams of the same size face each other pairwise.
i32 TagBattle_FirstEnemy(i32 actor)
{
    // The enemies are counted first, so that a larger team can wrap around a smaller one.
    i32 enemies = 0;
    for (i32 other = 0; other < sTagActors; other++)
        enemies += isEnemy(actor, other);
    // Also keeps the remainder below from dividing by zero.
    if (!enemies)
        return actor ^ 1;
    // The third of a team facing two enemies has place 2 % 2 = 0 and shares the first enemy.
    i32 place = TagBattle_TeamIndex(actor) % enemies;
    i32 enemy = 0;
    // The place drops only at an enemy, as the right side isn't evaluated for others. With teams
    // 0, 1, 0, 1, actor 2 has place 1: he passes 0, uses up his place at 1, passes himself and
    // stops at 3. The place is below the number of enemies, so the search ends within the actors.
    while (!isEnemy(actor, enemy) || place-- > 0)
        enemy++;
    return enemy;
}

static i32 chosenTarget(i32 actor)
{
    if (sTagCounterTarget[actor] >= 0)
        return sTagCounterTarget[actor];
    // A target who has become an ally or left the range is replaced; a beaten one is kept until
    // something picks another.
    return isEnemy(actor, sTagTargets[actor]) ? sTagTargets[actor] : TagBattle_FirstEnemy(actor);
}

i32 TagBattle_Target(i32 actor)
{
    if (!TagBattle_Active() || !TagCheck_IsActor(actor))
        return actor ^ 1;
    return TagBattle_Pair(actor) >= 0 ? TagBattle_Pair(actor) : chosenTarget(actor);
}

static bool isGrabbing(i32 actor)
{
    const i32 action = BtlAct_GetCurrent(BtlChar_Get(actor));
    // Relies on the grab actions lying together in the enumeration between these two.
    return action >= kActionGrabDash && action <= kActionDraggedDown;
}

bool TagBattle_IsUnpaired(i32 actor)
{
    return TagBattle_Active() && TagCheck_IsActor(actor) && TagBattle_Pair(actor) < 0;
}

// Returns 1 when the target is taken and 0 when it is refused, leaving the old one.
i32 TagBattle_SetTarget(i32 actor, i32 target)
{
    if (!TagBattle_IsUnpaired(actor) || !isEnemy(actor, target) || !isFighting(target) || isGrabbing(actor) ||
        sTagCounterTarget[actor] >= 0)
        return 0;
    sTagTargets[actor] = target;
    return 1;
}

void TagBattle_CycleTarget(i32 actor)
{
    if (!TagBattle_IsUnpaired(actor) || isGrabbing(actor))
        return;
    const i32 old = chosenTarget(actor);
    // Begins after the present target and tries that one last. Under a counter target SetTarget
    // refuses, so the cycle changes nothing.
    for (i32 step = 1; step <= sTagActors; step++) {
        const i32 next = (old + step) % sTagActors;
        if (!isEnemy(actor, next) || !isFighting(next))
            continue;
        TagBattle_SetTarget(actor, next);
        if (actor == 0 && BtlCharApi_GetHp(old) <= 0 && Port_GetTestEnv("KLX_TAG_KO_TEST"))
            std::fprintf(stderr, "tag auto target: actor=0 old=%d target=%d\n", old, next);
        return;
    }
}

void TagBattle_CounterTarget(i32 actor, i32 striker)
{
    if (!TagBattle_DevCombatActive() || !TagCheck_IsActor(actor) || !isEnemy(actor, striker))
        return;
    // Written to both, so the striker remains the chosen target after the counter target is
    // cleared.
    sTagCounterTarget[actor] = sTagTargets[actor] = striker;
}

void TagBattle_ClearCounterTarget(i32 actor)
{
    if (TagCheck_IsActor(actor))
        sTagCounterTarget[actor] = -1;
}

// Where a point lies on a fighter's screen, seen from another: to the right and up.
static void screenOffset(i32 actor, const Vec4 &from, const Vec4 &to, Real *right, Real *up)
{
    Vec4 eye, rotation;
    BtlCharApi_GetCamPose(actor, &eye, &rotation);
    // Turns the difference into the camera's axes without perspective. With no rotation, right is
    // x and up is -y: a smaller y is higher.
    const Real x = to.x - from.x, y = to.y - from.y, z = to.z - from.z;
    const Real sinYaw = Port_sinf(rotation.y), cosYaw = Port_cosf(rotation.y);
    *right = cosYaw * x - sinYaw * z;
    *up = Port_sinf(rotation.x) * (sinYaw * x + cosYaw * z) - Port_cosf(rotation.x) * y;
}

// Finds the best fitting actor in a direction on the screen, measured from the reference and not
// from the actor himself. Returns -1 when nobody fits.
i32 TagBattle_DirectionalTarget(i32 actor, i32 direction, bool ally, i32 reference)
{
    constexpr Real kWidest = 0.25_r; // 60 degrees off
    constexpr Real kPerDistance = 0.00000001_r;

    if (!TagBattle_IsUnpaired(actor) || direction < kTagUp || direction > kTagRight)
        return -1;
    Vec4 from, to;
    BtlCharApi_GetBasePos(reference, &from);
    i32 best = -1;
    Real bestScore = -1.0_r;
    for (i32 other = 0; other < sTagActors; other++) {
        const bool fits =
            ally ? TagBattle_AllyFocusAvailable(actor, other) : isEnemy(actor, other) && isFighting(other);
        if (other == reference || !fits)
            continue;
        Real right, up;
        BtlCharApi_GetBasePos(other, &to);
        screenOffset(actor, from, to, &right, &up);
        // The order has to match the direction constants from kTagUp to kTagRight.
        const Real along[] = {up, -up, -right, right};
        const Real s = along[direction - kTagUp], distance = right * right + up * up;
        // Drops whoever lies the other way, because squaring below loses the sign, and whoever is
        // too close to divide by.
        if (s <= 0.01_r || distance < 0.0001_r)
            continue;
        // The squared cosine of the angle off the direction. An offset of 3 right and 4 up gives 9
        // / 25 = 0.36 for right and 0.64 for up; both pass 0.25.
        const Real alignment = s * s / distance;
        // The distance is squared and weighs little: 1000 units cost 0.01, which favours the
        // nearer of two in nearly the same line.
        const Real score = alignment - kPerDistance * distance;
        if (alignment < kWidest || score <= bestScore)
            continue;
        bestScore = score;
        best = other;
    }
    return best;
}

i32 TagBattle_TargetDirection(i32 actor, i32 direction)
{
    // Measured from the present target, so repeated presses move on from enemy to enemy.
    const i32 target = TagBattle_DirectionalTarget(actor, direction, false, TagBattle_Target(actor));
    return target >= 0 && TagBattle_SetTarget(actor, target);
}
