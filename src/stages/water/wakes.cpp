// Behind fighters who rush along the surface, and behind beams that skim it.
#include "battle/fighter.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "effects/hits.h"
#include "stages/water/reactions.h"
#include "stages/water/water.h"
#include "sys/math/vector.h"

#include <initializer_list>

// What one step of a wake or trail passes to its pieces: a point on the surface, the heading and a
// strength that includes the body's size.
struct Wash {
    Vec4 place;
    Real heading; // degrees
    Real strength;
};

// Degrees between the heading and the sprays on either side.
static constexpr Real kAside = 60.0_r;

// `side` decides who picks the direction: with 0 the caller's yaw is used as it is, with kAside
// each spray goes to one side by chance.
static constexpr WaterSprayKind sprayOfWake(Real leanEnd, Real side)
{
    return {.size = {1.0_r, 3.0_r},
            .growth = {5.0_r, 3.0_r},
            .seconds = {0.3_r, 0.2_r},
            .pitch = {50.0_r, 10.0_r},
            .angle = {0.0_r, 360.0_r},
            .side = side,
            .leanStart = 0.8_r,
            .leanEnd = leanEnd,
            .length = 1.0_r,
            .width = 1.5_r};
}

// `movement` is that of a frame.
static Wash getWash(i32 object, const Vec4 &position, const Vec4 &direction, const Vec4 &movement)
{
    constexpr Real kSlow = 0.9_r;

    // Vertical movement makes no wake, so height is left out before the length is taken.
    const Vec4 flat = {movement.x, 0.0_r, movement.z, 0.0_r};
    const Real speed = 0.26_r * Port_sqrtf(Vec3_Length(&flat));
    // Slow movement is weakened further, with a jump at the limit: a length of 16 gives 1.04 and
    // stays, one of 9 gives 0.78 and becomes 0.507.
    const Real strength = speed < kSlow ? speed * 0.65_r : speed;
    return {EftWater_GetSurface(position), Port_atan2f(direction.x, direction.z) * 180.0_r / kWaterPi,
            strength * (BtlCharApi_GetHeight(object) * 0.05_r)};
}

static void putBothSides(WaterGroup *group, const Wash &wash)
{
    constexpr WaterSprayKind kSpray = sprayOfWake(0.6_r, 0.0_r);
    constexpr WaterDropKind kDrop = {.speed = {90.0_r},
                                     .growth = {6.5_r, 3.5_r},
                                     .seconds = {0.4_r, 0.2_r},
                                     .pitch = {60.0_r, 10.0_r},
                                     .side = 30.0_r,
                                     .gravity = 9.0_r,
                                     .texture = 4,
                                     .dissolves = 1};
    constexpr WaterDropKind kHighDrop = {.speed = {55.0_r},
                                         .growth = {6.5_r, 3.5_r},
                                         .seconds = {0.6_r, 0.3_r},
                                         .pitch = {70.0_r, 10.0_r},
                                         .gravity = 3.5_r,
                                         .texture = 1};

    // The spray's own `side` is 0, so one sheet goes to exactly 60 degrees on each side.
    for (const Real side : {-kAside, kAside})
        EftWaterSpray_Spawn(&group->sprays, kSpray, wash.place, wash.heading + side, wash.strength);
    // The first kind swings 30 degrees to one side by chance; the high drop keeps to the heading.
    for (const WaterDropKind *kind : {&kDrop, &kHighDrop})
        EftWaterDrop_Spawn(&group->drops, *kind, wash.place, wash.heading, wash.strength);
}

static void putRing(WaterGroup *group, const Wash &wash)
{
    // Starts with no size and waits a tenth of a second, so the ring opens behind whoever made it.
    constexpr WaterRingKind kRing = {0.0_r, 10.0_r, Real(-0.041666668f), kTenthOfSecond, 255, 2, 112.0_r, 0.6_r};

    EftWaterRing_Spawn(&group->rings, kRing, wash.place, wash.strength);
}

static void step(i32 object, WaterWake *wake)
{
    constexpr WaterSprayKind kOneSide = sprayOfWake(0.5_r, kAside);

    Vec4 position, direction, movement;
    BtlCharApi_GetPos(object, &position);
    BtlCharApi_GetDir(object, &direction);
    // Direction times speed stands for the movement of one frame, the same measure that a beam's
    // trail gets from its two positions.
    Vec3_Scale(&movement, &direction, BtlCharApi_GetSpeed(object));
    const Wash wash = getWash(object, position, direction, movement);
    WaterGroup *loose = &gEftDust->loose;
    // Even steps put sheets on both sides and add drops, odd ones a single sheet. Rings come with
    // every third step, so of steps 0 to 5 they are at 0 and 3. A new wake begins with everything
    // at once.
    if (wake->steps % 2)
        EftWaterSpray_Spawn(&loose->sprays, kOneSide, wash.place, wash.heading, wash.strength);
    else
        putBothSides(loose, wash);
    if (wake->steps % 3 == 0)
        putRing(loose, wash);
    wake->steps++;
}

// A count outside 2 to 10 falls back to 2, which keeps every index within `wakes`.
static i32 countWakes()
{
    const i32 fighters = TagBattle_Count();
    return fighters >= 2 && fighters <= EftWater::kWakes ? fighters : 2;
}

// Reads gEftDust without a test, so it may run only while the water exists.
void EftWater_UpdateWakes()
{
    for (i32 object = 0; object < countWakes(); object++)
        if (gEftDust->wakes[object].isOn)
            step(object, &gEftDust->wakes[object]);
}

void EftWater_SetWake(i32 actor, i32 off)
{
    if (EftWater_IsOff() || actor < 0 || actor >= countWakes())
        return;
    WaterWake *wake = &gEftDust->wakes[actor];
    // Equal values mean a change, as the two have opposite senses. Asking again for the present
    // state does nothing, so the steps run on; a change restarts them at 0. `off` has to be 0 or 1
    // for this.
    if (wake->isOn == off)
        *wake = {!off, 0};
}

void EftWater_AddBlastTrail(i32 actor, const EftHitRec *record)
{
    // Each step takes a group of its own, not the loose pieces, so that updateGroups() can hurry
    // the old steps of a long trail one by one.
    WaterGroup *group = EftWater_IsOff() ? nullptr : EftWater_AddGroup(kWaterTrail);
    if (!group)
        return;
    Vec4 movement, direction;
    Vec3_Sub(&movement, &record->position, &record->previousPosition);
    Vec3_Normalize(&direction, &movement);
    const Wash wash = getWash(actor, record->position, direction, movement);
    putBothSides(group, wash);
    putRing(group, wash);
}
