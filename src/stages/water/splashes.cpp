// What falls into the water or flies out of it.
#include "battle/fighter.h"
#include "core/math/library.h"
#include "effects/random.h"
#include "stages/water/reactions.h"
#include "stages/water/water.h"

// How many pieces each part of a splash gets, and so the angle between them.
struct SplashCounts {
    i32 crown, innerCrown, drops, highDrops;
};
// A full splash asks for 11 sprays, 5 drops and 4 rings. With 30 sprays in the pool, a third one
// at the same time finds only 8 left.
static constexpr SplashCounts kSplash = {7, 4, 3, 2}, kSmallSplash = {4, 3, 2, 2};

// Calls with directions at equal distances.
template <class Spawn>
static void spread(Real first, i32 count, Spawn spawn)
{
    // Four pieces from 30 go to 30, 120, 210 and 300 degrees. Sums above 360 are fine, since the
    // spawn functions wrap the angle.
    const Real step = 360.0_r / Real(count);
    for (i32 i = 0; i < count; i++)
        spawn(first + step * Real(i));
}

static Real pickDirection()
{
    return EftRand_Fraction() * 360.0_r;
}

static void splash(const Vec4 &place, const SplashCounts &counts, Real size)
{
    // Members left out are 0: the sheets start without size and grow, and `side` stays unused
    // because spread() already sets the directions.
    constexpr WaterSprayKind kCrown = {.growth = {5.6_r, 2.4_r},
                                       .seconds = {0.5_r, 0.4_r},
                                       .pitch = {62.5_r, 12.5_r},
                                       .leanStart = 0.8_r,
                                       .leanEnd = 0.65_r,
                                       .length = 1.0_r,
                                       .width = 1.2_r};
    constexpr WaterSprayKind kInnerCrown = {.growth = {6.0_r, 4.0_r},
                                            .seconds = {0.8_r, 0.4_r},
                                            .pitch = {72.5_r, 12.5_r},
                                            .leanStart = 0.9_r,
                                            .leanEnd = 0.75_r,
                                            .ahead = 2.0_r,
                                            .length = 1.2_r,
                                            .width = 0.7_r,
                                            .delay = kTenthOfSecond};
    constexpr WaterDropKind kDrop = {.speed = {110.0_r, 40.0_r},
                                     .growth = {8.0_r, 4.0_r},
                                     .seconds = {0.9_r, 0.5_r},
                                     .pitch = {72.0_r, 10.0_r},
                                     .gravity = 11.0_r,
                                     .texture = 4,
                                     .dissolves = 1};
    constexpr WaterDropKind kHighDrop = {.speed = {55.0_r},
                                         .growth = {8.0_r, 4.0_r},
                                         .seconds = {1.4_r, 0.6_r},
                                         .pitch = {75.0_r, 10.0_r},
                                         .gravity = 3.5_r,
                                         .texture = 1};
    // A 24th of the growth is lost in each frame, far less than the first ring's quarter, so these
    // rings spread for longer.
    constexpr Real kSlower = Real(-0.041666668f);
    // The last two wait 27 and 15 frames and follow the first ones outwards; until they are done
    // the group stays in use.
    constexpr WaterRingKind kRings[] = {{5.0_r, 12.0_r, -0.25_r, 0.0_r, 128, 0, 96.0_r, 1.4_r},
                                        {8.0_r, 6.0_r, kSlower, 0.0_r, 255, 2, 112.0_r, 1.5_r},
                                        {10.0_r, 4.0_r, kSlower, 27.0_r, 255, 2, 96.0_r, 1.2_r},
                                        {10.0_r, 4.0_r, kSlower, 15.0_r, 255, 2, 88.0_r, 1.2_r}};

    WaterGroup *group = EftWater_AddGroup(kWaterSplash);
    if (!group)
        return;
    // Each helper returns the function that spread() calls with a yaw. The kind is held by
    // reference, so the result must not outlive this call; place, size and group are copied.
    const auto addSpray = [&](const WaterSprayKind &kind, Real extraLength) {
        return [=, &kind](Real yaw) { EftWaterSpray_Spawn(&group->sprays, kind, place, yaw, size, extraLength); };
    };
    const auto addDrop = [&](const WaterDropKind &kind) {
        return [=, &kind](Real yaw) { EftWaterDrop_Spawn(&group->drops, kind, place, yaw, size); };
    };
    // Separate declarations fix the order of the two draws. Both crowns share the extra length,
    // but each set of pieces starts at a direction of its own.
    const Real first = pickDirection(), extraLength = EftRand_Fraction() * 0.2_r;
    spread(first, counts.crown, addSpray(kCrown, extraLength));
    spread(pickDirection(), counts.innerCrown, addSpray(kInnerCrown, extraLength));
    spread(pickDirection(), counts.drops, addDrop(kDrop));
    spread(pickDirection(), counts.highDrops, addDrop(kHighDrop));
    for (const WaterRingKind &ring : kRings)
        EftWaterRing_Spawn(&group->rings, ring, place, size);
}

void EftWater_AddSplashFor(i32 actor, const Vec4 *position, i32 kind, Real strength)
{
    if (EftWater_IsOff())
        return;
    // The root flattens strong impacts: a strength of 16 gives 1.32, one of 64 only 2.64. The sign
    // is dropped first, so rising and falling count alike.
    const Real size = Port_sqrtf(Port_fabsf(strength)) * 0.33_r;
    // A height of 20 leaves the size as it is. Shots ignore this factor, so their splashes do not
    // depend on who fired.
    const Real bodySize = BtlCharApi_GetHeight(actor) * 0.05_r;
    const Vec4 place = EftWater_GetSurface(*position);
    switch (kind) {
    case kSplashOfFighter:
        splash(place, kSplash, size * bodySize);
        break;
    case kSplashOfShot:
        splash(place, kSmallSplash, size * 0.8_r);
        break;
    case kSplashOfBeam:
        splash(place, kSplash, size * bodySize * 1.2_r);
        break;
    }
}

i32 EftWater_AddSplashAt(const Vec4 *position, Real size)
{
    if (EftWater_IsOff())
        return 0;
    splash(EftWater_GetSurface(*position), kSplash, size);
    // Tells that the water is on, not that a splash was seen: with no free group splash() returns
    // without adding one.
    return 1;
}
