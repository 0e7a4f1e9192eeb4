// Drops, sprays and rings: how they begin, move and fade.
#include "effects/maths.h"
#include "effects/random.h"
#include "stages/water/water.h"
#include "sys/frame_rate.h"
#include "sys/math/game_math.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

// `fade` at which a dissolving piece is gone; drops that do not dissolve count down from kDropEnd
// instead.
static constexpr Real kDropEnd = 128.0_r, kSprayEnd = 96.0_r;

// A range without `more` draws no random number, so a fixed member does not shift the draws after
// it. With a fraction of 0.5, {0.5, 0.4} gives 0.7.
static Real pick(const WaterRange &range)
{
    return range.more == 0.0_r ? range.least : range.least + EftRand_Fraction() * range.more;
}

// The remainder of 0 or 1 chooses one of two exact directions, nothing between: yaw 90 with side
// 30 gives 60 or 120. A side of 0 takes no draw.
static Real pickSide(Real yaw, Real side)
{
    return side == 0.0_r ? yaw : yaw - side + Real(Port_Rand() % 2) * 2.0_r * side;
}

// Yaw 0 points along z and 90 along x, which matches the atan2f(x, z) that getWash() uses for its
// heading.
static Vec4 directionOf(Real yaw)
{
    const Real angle = EftMath_WrapAngle(yaw * kWaterPi / 180.0_r);
    Vec4 direction = {Mathf_SinFast(angle), 0.0_r, Mathf_CosFast(angle), 1.0_r};
    Vec3_Normalize(&direction, &direction);
    return direction;
}

// Heights grow downwards, so a positive pitch gives a negative vertical speed, which is upwards,
// and a positive gravity pulls back down. Speed and gravity arrive already scaled by the strength.
static void begin(WaterDrop *drop, const Vec4 &origin, const Vec4 &direction, Real pitch, Real speed, Real gravity)
{
    constexpr Real kGravity = Real(9.80665f), kGrowthDrag = 5.0_r;

    const Real angle = pitch * kWaterPi / 180.0_r, level = Mathf_CosFast(angle);
    drop->origin = drop->position = origin;
    drop->velocity = {speed * direction.x * level, -speed * Mathf_SinFast(angle), speed * direction.z * level, 0.0_r};
    drop->gravity = gravity * kGravity;
    // Growth loses a fifth each frame, so a growth of 8 adds 8, 6.4, 5.12 and so on, and the size
    // gains at most about 40 in all.
    drop->growthChange = -1.0_r / kGrowthDrag;
}

void EftWaterDrop_Spawn(List *drops, const WaterDropKind &kind, const Vec4 &origin, Real yaw, Real strength)
{
    constexpr u8 kPlain = 128;

    // All random numbers are drawn before the pool is asked, so a full pool uses up as many as a
    // free one and later draws stay the same.
    const Real speed = strength * pick(kind.speed), growth = strength * pick(kind.growth);
    const Real seconds = pick(kind.seconds), pitch = pick(kind.pitch);
    const Vec4 direction = directionOf(pickSide(yaw, kind.side));
    const Real angle = EftRand_Fraction() * 360.0_r;
    WaterDrop *drop = EftPieces_Take<WaterDrop>(&gEftDust->freeDrops, drops);
    if (!drop)
        return;
    begin(drop, origin, direction, pitch, speed, strength * kind.gravity);
    drop->size = 2.0_r * strength;
    drop->growth = growth;
    drop->angle = angle;
    drop->light = kPlain;
    drop->texture = kind.texture;
    drop->dissolves = kind.dissolves;
    // Dissolving drops count up from 0 to kDropEnd, the others down from it to 0, so one step size
    // serves both.
    drop->fade = kind.dissolves ? 0.0_r : kDropEnd;
    drop->fadeStep = kDropEnd / (seconds * Real(kFramesPerSecond));
}

void EftWaterSpray_Spawn(List *sprays, const WaterSprayKind &kind, const Vec4 &origin, Real yaw, Real strength,
                         Real extraLength)
{
    constexpr Real kSpeed = 40.0_r, kGravity = 6.4_r, kRise = 7.0_r, kFadesLonger = 1.6_r;
    constexpr u8 kLight = 140, kTexture = 3;

    const Real size = pick(kind.size), growth = strength * pick(kind.growth);
    const Real seconds = pick(kind.seconds), pitch = pick(kind.pitch), angle = pick(kind.angle);
    const Vec4 direction = directionOf(pickSide(yaw, kind.side));
    WaterSpray *spray = EftPieces_Take<WaterSpray>(&gEftDust->freeSprays, sprays);
    if (!spray)
        return;
    // Adding to y puts the start below the surface, from where the sheet rises. `ahead` moves it
    // outwards and is not scaled by the strength.
    Vec4 start = origin;
    start.y += kRise * strength;
    Vec3_ScaleAdd(&start, &direction, &start, kind.ahead);
    begin(spray, start, direction, pitch, kSpeed * strength, kGravity * strength);
    spray->size = size;
    spray->growth = growth;
    spray->angle = angle;
    spray->delay = kind.delay;
    spray->light = kLight;
    spray->texture = kTexture;
    spray->dissolves = 1;
    // The fade is timed for 1.6 times the seconds that the lean takes, and the lean is not stopped
    // at its end. From 0.8 to 0.65 it has reached 0.56 by then.
    spray->fadeStep = kSprayEnd / (seconds * kFadesLonger * Real(kFramesPerSecond));
    spray->direction = direction;
    spray->lean = kind.leanStart;
    spray->leanStep = (kind.leanEnd - kind.leanStart) / (seconds * Real(kFramesPerSecond));
    spray->length = kind.length + extraLength;
    spray->width = kind.width;
}

void EftWaterRing_Spawn(List *rings, const WaterRingKind &kind, const Vec4 &position, Real strength)
{
    constexpr Real kFadesIn = 0.3_r, kFadesOut = 0.7_r;

    WaterRing *ring = EftPieces_Take<WaterRing>(&gEftDust->freeRings, rings);
    if (!ring)
        return;
    ring->position = position;
    ring->size = strength * kind.size;
    ring->growth = strength * kind.growth;
    ring->growthChange = kind.growthChange;
    ring->delay = kind.delay;
    ring->light = kind.light;
    ring->texture = kind.texture;
    ring->peak = kind.peak;
    // The first 30 percent of the time goes to the rise: 0.42 of 1.4 seconds.
    ring->fadeStep = kind.peak / (kind.seconds * kFadesIn * Real(kFramesPerSecond));
    // A number of frames, not a step. updateRing() divides the peak by it when the fall begins.
    ring->fadeOut = kind.seconds * kFadesOut * Real(kFramesPerSecond);
}

// Counts down before it tests, so a delay of 27 hides the piece for 26 updates and the 27th
// already moves it. A delay of 0 begins at once.
static bool waits(WaterPiece *piece)
{
    if (piece->delay > 0.0_r)
        piece->delay -= 1.0_r;
    piece->isSeen = piece->delay <= 0.0_r;
    return !piece->isSeen;
}

static void grow(WaterPiece *piece)
{
    piece->size += piece->growth;
    piece->growth += piece->growth * piece->growthChange;
}

// The position is worked out anew from the origin and the time, so a change to `position` alone is
// lost in the next frame. Time advances last, which leaves the first step at the start.
static void fly(WaterDrop *drop)
{
    constexpr Real kFrame = Real::fromBits(0x3D088889);

    const Real time = drop->time;
    drop->position.x = drop->origin.x + time * drop->velocity.x;
    drop->position.y = drop->origin.y + time * drop->velocity.y + time * time * drop->gravity;
    drop->position.z = drop->origin.z + time * drop->velocity.z;
    drop->time += kFrame;
}

// These return true at the end.
static bool fade(WaterPiece *piece, Real end)
{
    // `end` matters only to pieces that dissolve; the others end at 0.
    piece->fade += piece->dissolves ? piece->fadeStep : -piece->fadeStep;
    return piece->dissolves ? piece->fade >= end : piece->fade <= 0.0_r;
}

static bool updateDrop(WaterDrop *drop)
{
    fly(drop);
    grow(drop);
    return fade(drop, kDropEnd);
}

static bool updateSpray(WaterSpray *spray)
{
    fly(spray);
    grow(spray);
    spray->lean += spray->leanStep;
    return fade(spray, kSprayEnd);
}

static bool updateRing(WaterRing *ring)
{
    constexpr Real kAbove = 4.0_r;

    // Set in every frame, so rings follow a changing water level and the height they were spawned
    // at does not matter.
    ring->position.y = EftWater_GetLevel() - kAbove;
    grow(ring);
    // A peak of 0 is the state of falling, in which `fadeStep` is taken off instead of added.
    if (ring->peak == 0.0_r)
        return fade(ring, 0.0_r);
    ring->fade += ring->fadeStep;
    if (ring->fade >= ring->peak) {
        ring->fade = ring->peak;
        // Needs the peak, so it must come before the peak is cleared.
        ring->fadeStep = ring->peak / ring->fadeOut;
        ring->peak = 0.0_r;
    }
    return false;
}

// Waiting pieces are neither moved nor given back. The current piece may leave the list during the
// walk, which the loop has to allow.
template <class Piece>
static void update(List *free, List *pieces, bool (*step)(Piece *))
{
    EftPieces_ForEach<Piece>(*pieces, [=](Piece *piece) {
        if (!waits(piece) && step(piece))
            EftPieces_Give(free, pieces, piece);
    });
}

// Pieces that still wait count as left, so a group lives on until its delayed rings have come and
// gone.
i32 EftWaterGroup_Update(WaterGroup *group)
{
    update(&gEftDust->freeDrops, &group->drops, updateDrop);
    update(&gEftDust->freeSprays, &group->sprays, updateSpray);
    update(&gEftDust->freeRings, &group->rings, updateRing);
    return !group->drops.head && !group->sprays.head && !group->rings.head;
}

// Spreads what remains of the fade over about three frames: a dissolving drop at 32 of 128 gets a
// step of 32, a plain one at 60 a step of 20. Waiting pieces start at once.
static void hurry(const List &pieces, Real end)
{
    EftPieces_ForEach<WaterPiece>(pieces, [=](WaterPiece *piece) {
        piece->delay = 0.0_r;
        piece->fadeStep = (piece->dissolves ? end - piece->fade : piece->fade) / kTenthOfSecond;
    });
}

void EftWaterGroup_FadeOut(WaterGroup *group)
{
    // updateGroups() may call this again in each frame. Without the test the steps would be worked
    // out anew from an ever smaller rest, and the end would keep moving away.
    if (group->isFadingOut)
        return;
    group->isFadingOut = 1;
    hurry(group->drops, kDropEnd);
    hurry(group->sprays, kSprayEnd);
    hurry(group->rings, 0.0_r);
    // Otherwise a ring still on its rise would add its new step instead of taking it off.
    EftPieces_ForEach<WaterRing>(group->rings, [](WaterRing *ring) { ring->peak = 0.0_r; });
}
