/*
 * Steers computer fighters to a point by injecting stick and buttons, straight for an assist and
 * around obstacles for a fallen ally. On each call BtlAi_TagRescueInput measures progress, lets
 * choosePoint pick the goal or a waypoint, and turns that into input through steer. The way is
 * kept between calls in sRoutes, one entry per actor, and is cleared when there is no goal or he
 * is in range. Smaller y is higher throughout.
 */
#include "ai/tag.h"

#include "ai/commands/steering.h"
#include "battle/fighter.h"
#include "battle/fighter/input_build.h"
#include "battle/setup.h"
#include "battle/tag/state.h"
#include "core/math/library.h"
#include "stages/navigation.h"
#include "stages/trace.h"
#include "sys/math/vector.h"

struct TagInput {
    u32 buttons;
    BtlAiStick stick;
    Real distance; // on the ground
};

static TagInput steer(i32 actor, const Vec4 &own, const Vec4 &point)
{
    constexpr Real kThere = 3.0_r, kSlow = 12.0_r, kLevel = 5.0_r;

    const Real x = point.x - own.x, z = point.z - own.z;
    TagInput input = {0, {}, Port_sqrtf(x * x + z * z)};
    if (input.distance > kThere) {
        // Full strength from 12 units on, less below: at 6 it is 0.5. Within 3 the stick stays at
        // zero, which also keeps a distance of 0 out of the divisions.
        const Real strength = input.distance < kSlow ? input.distance / kSlow : 1.0_r;
        const BtlAiStick stick = BtlAi_ToStick(BattleSide_GetObjId(actor), x, z);
        input.stick = {strength * (stick.x / input.distance), strength * (stick.y / input.distance)};
    }
    if (point.y < own.y - kLevel)
        input.buttons |= button(kButtonRise);
    if (point.y > own.y + kLevel)
        input.buttons |= button(kButtonSink);
    return input;
}

static void inject(i32 actor, const TagInput &input)
{
    BtlCharApi_SetInjectedInput(BattleSide_GetObjId(actor), input.buttons, input.stick.x, input.stick.y);
}

static Vec4 placeOf(i32 actor)
{
    Vec4 position;
    BtlCharApi_GetBasePos(BattleSide_GetObjId(actor), &position);
    return position;
}

void BtlAi_TagAssistInput(i32 actor, const Vec4 *point)
{
    inject(actor, point ? steer(actor, placeOf(actor), *point) : TagInput{});
}

// The way to an ally who is down.
struct BtlAiRescueRoute {
    // Valid only while viaWaypoint is set.
    Vec4 waypoint;
    Vec4 lastPos;
    i32 sampleFrames;
    i32 started;
    i32 viaWaypoint;
    // Samples at which he had hardly moved; also decides which place findBeside tries first.
    i32 stalls;
    i32 noProgress;
    // The nearest he has come, lowered only by steps of more than 10.
    Real bestDist;
};
static BtlAiRescueRoute sRoutes[kTagActors];

i32 BtlAi_RescueClear(const Vec4 *from, const Vec4 *to)
{
    constexpr Real kAboveGround = 4.0_r;

    Vec4 start = *from, end = *to;
    // Lifts the line by 4 so that the floor under its ends doesn't count as an obstacle.
    start.y -= kAboveGround;
    end.y -= kAboveGround;
    ColSeg way;
    ColSeg_Set(&way, &start, &end);
    return !StgCol_TraceSegment(&way);
}

constexpr Real kWaypointReached = 12.0_r;

static bool findOnPath(BtlAiRescueRoute *route, const Vec4 *from, const Vec4 *goal)
{
    StgNavPath path;
    StgNav_FindPath(from, goal, &path);
    // From the far end, so that the last point in clear reach wins and the bends before it are
    // cut. Points nearer than 12 would count as reached at once.
    for (i32 i = path.count - 1; i >= 0; i--) {
        if (Vec3_Dist(from, &path.points[i]) < kWaypointReached || !BtlAi_RescueClear(from, &path.points[i]))
            continue;
        route->waypoint = path.points[i];
        return true;
    }
    return false;
}

// One of the places beside, above and below him, beginning with another one after every stall.
static bool findBeside(BtlAiRescueRoute *route, const Vec4 *from, const Vec4 *goal)
{
    constexpr i32 kPlaces = 6;
    constexpr Real kSides[kPlaces] = {-48.0_r, 48.0_r, 0.0_r, 0.0_r, -44.0_r, 44.0_r};
    constexpr Real kHeights[kPlaces] = {0.0_r, 0.0_r, -36.0_r, 36.0_r, -36.0_r, 36.0_r};
    constexpr Real kWorst = Real::fromBits(0x60AD78EB), kBlocked = 90.0_r, kLater = 5.0_r;

    const Real x = goal->x - from->x, z = goal->z - from->z, distance = Port_sqrtf(x * x + z * z);
    // With the goal almost straight above or below, x and z give no direction, so the x axis
    // serves and nothing is divided by zero.
    const bool isAbove = distance <= 1.0_r;
    const Real aheadX = isAbove ? 1.0_r : x / distance, aheadZ = isAbove ? 0.0_r : z / distance;
    Real best = kWorst;
    for (i32 i = 0; i < kPlaces; i++) {
        // After one stall the order is 1, 2, 3, 4, 5, 0.
        const i32 place = (i + route->stalls) % kPlaces;
        const Vec4 probe = {from->x - aheadZ * kSides[place], from->y + kHeights[place],
                            from->z + aheadX * kSides[place], 1.0_r};
        if (!BtlAi_RescueClear(from, &probe))
            continue;
        const Real detour = BtlAi_RescueClear(&probe, goal) ? 0.0_r : kBlocked;
        // i counts tries, not places, so early tries are cheaper. A first one that is 60 from the
        // goal but blocked costs 60 + 0 + 90 = 150 and loses to a clear third one with 100 + 10 =
        // 110.
        const Real cost = Vec3_Dist(&probe, goal) + Real(i) * kLater + detour;
        if (cost >= best)
            continue;
        best = cost;
        route->waypoint = probe;
    }
    return best < kWorst;
}

static bool BtlAi_RescueFind(BtlAiRescueRoute *route, const Vec4 *from, const Vec4 *goal)
{
    // After a stall the path isn't asked again, as it may lead to the same spot.
    return (!route->stalls && findOnPath(route, from, goal)) || findBeside(route, from, goal);
}

static void start(BtlAiRescueRoute *route, const Vec4 &own, Real distance)
{
    route->bestDist = distance;
    route->noProgress = 0;
    route->lastPos = own;
    route->sampleFrames = 0;
    route->started = 1;
}

// False when he has come no nearer for five seconds.
static bool measure(BtlAiRescueRoute *route, const Vec4 &own, Real distance)
{
    constexpr Real kProgress = 10.0_r, kStands = 6.0_r;
    constexpr i32 kPatience = 148, kSample = 19;

    if (distance + kProgress < route->bestDist) {
        route->bestDist = distance;
        route->noProgress = 0;
    } else if (route->noProgress++ > kPatience) {
        // The count is compared before it grows, so the 150th call in a row without progress
        // fails.
        return false;
    }
    // 19 calls return here and the 20th takes a sample.
    if (route->sampleFrames++ < kSample)
        return true;
    if (Vec3_Dist(&own, &route->lastPos) < kStands) {
        route->stalls++;
        // Dropping the waypoint makes choosePoint look for another one.
        route->viaWaypoint = 0;
    }
    route->lastPos = own;
    route->sampleFrames = 0;
    return true;
}

// Where he goes next; null when there is no way.
static const Vec4 *choosePoint(BtlAiRescueRoute *route, const Vec4 &own, const Vec4 *goal)
{
    constexpr i32 kMostStalls = 3;

    if (route->viaWaypoint && Vec3_Dist(&own, &route->waypoint) < kWaypointReached) {
        route->viaWaypoint = 0;
        if (BtlAi_RescueClear(&own, goal))
            route->stalls = 0;
    }
    if (route->viaWaypoint)
        return &route->waypoint;
    // After a stall he doesn't head straight for the goal, even along a clear line, until he has
    // reached a waypoint from which the goal is clear.
    if (!route->stalls && BtlAi_RescueClear(&own, goal))
        return goal;
    if (route->stalls > kMostStalls || !BtlAi_RescueFind(route, &own, goal))
        return nullptr;
    route->viaWaypoint = 1;
    return &route->waypoint;
}

i32 BtlAi_TagRescueInput(i32 actor, const Vec4 *goal, i32 inRange, i32 revive)
{
    constexpr Real kDashToWaypoint = 30.0_r, kDashToGoal = 150.0_r;
    constexpr i32 kDashKi = 1000;

    if (actor < 0 || actor >= kTagActors)
        return 0;
    BtlAiRescueRoute *route = &sRoutes[actor];
    if (!goal || inRange) {
        *route = {};
        // In range he stands still and, for a revival, holds the charge button. Without a goal
        // nothing is injected and the result is 0.
        if (goal)
            inject(actor, {revive ? button(kButtonCharge) : 0, {}, {}});
        return goal != nullptr;
    }
    const Vec4 own = placeOf(actor);
    const Real distance = Vec3_Dist(&own, goal);
    if (!route->started)
        start(route, own, distance);
    else if (!measure(route, own, distance))
        return 0;
    const Vec4 *point = choosePoint(route, own, goal);
    if (!point)
        return 0;
    TagInput input = steer(actor, own, *point);
    // This is the distance on the ground, so a goal high overhead causes no dash.
    if (input.distance > (route->viaWaypoint ? kDashToWaypoint : kDashToGoal) && BtlSide_GetKi(actor) > kDashKi &&
        BtlAi_RescueClear(&own, point))
        input.buttons |= button(kButtonDash);
    inject(actor, input);
    return 1;
}
