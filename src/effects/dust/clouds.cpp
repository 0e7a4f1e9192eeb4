// Clouds that fighters, their shots and breaking objects leave.
#include "battle/fighter.h"
#include "console/console.h"
#include "effects/dust/dust.h"
#include "effects/maths.h"
#include "effects/random.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/game_math.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>

// The world's y grows downwards, so what rises loses y.
static constexpr Vec4 kUp = {0.0_r, -1.0_r, 0.0_r, 0.0_r};
static constexpr Real kThirdOfTurn = 2.0944_r;

// A level direction of length 1; an angle of 0 points along z. Callers add to a random first angle
// and can pass a full turn, hence the wrapping.
static Vec4 away(Real angle)
{
    const Real wrapped = EftMath_WrapAngle(angle);
    return {Mathf_Sin(wrapped), 0.0_r, Mathf_Cos(wrapped), 0.0_r};
}

static Real anyAngle()
{
    return kTwoPi * EftRand_Fraction();
}

static Vec4 beside(const Dust &dust, const Vec4 &direction, Real height)
{
    constexpr Real kDistance = 2.0_r;

    Vec4 position = dust.request.position;
    Vec3_ScaleAdd(&position, &direction, &position, kDistance);
    position.y -= height;
    return position;
}

// If the pool has room, each piece takes eight random numbers: three for the direction, three for
// the distance, one for the speed and one for the spin in Dust_Add. Another order or number here
// changes what later draws get.
void Dust_BeginPuff(Dust *dust)
{
    constexpr i32 kPieces = 4;

    const DustDebris &debris = Dust_GetDebris();
    const Real near = dust->request.scale * debris.near, far = dust->request.scale * debris.far;
    // The lift is the negative speed range, so a positive range makes the pieces sink until the
    // drag balances it; with a range of 0 they fly straight.
    DustPieceStart piece = {.drag = 0.9_r,
                            .lift = -debris.speedRange,
                            .widthGrowth = 0.01_r,
                            .heightGrowth = 0.01_r,
                            .unit = debris.unit,
                            .life = 30,
                            .fade = 30};
    for (i32 i = 0; i < kPieces; i++) {
        for (Real Vec4::*axis : {&Vec4::x, &Vec4::y, &Vec4::z})
            piece.direction.*axis = Rand_Float01() * 2.0_r - 1.0_r;
        Vec3_Normalize(&piece.direction, &piece.direction);
        piece.position = dust->request.position;
        // Each axis draws its own distance. With near 17, far 40 and a scale of 1, a random 0.5
        // gives 17 + 11.5 = 28.5 times the direction.
        for (Real Vec4::*axis : {&Vec4::x, &Vec4::y, &Vec4::z})
            piece.position.*axis += piece.direction.*axis * (near + Rand_Float01() * (far - near));
        piece.speed = debris.speed + debris.speedRange * Rand_Float01();
        Dust_Add(dust, piece);
    }
}

struct BodyLine {
    i32 from, to; // nodes; -1 for none
    bool isLimb;  // short ones raise nothing
};

static void addBodyPiece(Dust *dust, const Vec4 &position, const Vec4 &middle, Real height)
{
    // The fight draws the same numbers: those that nothing needs are drawn, too.
    Port_Rand();
    const Real size = height + 1.5_r * EftRand_Fraction();
    Port_Rand();
    const i32 life = static_cast<i32>((0.7_r + 0.5_r * EftRand_Fraction()) * 30.0_r);
    Port_Rand();
    const Real angle = anyAngle();
    Vec4 direction;
    Vec3_Sub(&direction, &position, &middle);
    const Real scale = dust->request.scale;
    Dust_Add(dust, {.position = position,
                    .direction = direction,
                    .speed = 1.5_r,
                    .picksSpeed = 1,
                    .drag = 0.8_r,
                    .lift = 0.01_r * scale,
                    .width = size,
                    .height = size,
                    .widthGrowth = 0.1_r,
                    .heightGrowth = 0.1_r,
                    .unit = 20.0_r,
                    .angle = angle,
                    .spin = 0.2_r,
                    .life = life,
                    .fade = 5});
}

// A line without a second node gives one piece. On a long line the pieces start at the first node
// and stop one step short of the second: with a count of 3, they lie at 0, 1/3 and 2/3 of the way.
static void addBodyLine(Dust *dust, const BodyLine &line, const Vec4 &middle, Real height)
{
    const i32 actor = dust->request.actor;
    Vec4 position, step{};
    BtlCharApi_GetNodePos(actor, line.from, &position);
    i32 count = 1;
    if (line.to >= 0) {
        BtlCharApi_GetNodePos(actor, line.to, &step);
        Vec3_Sub(&step, &step, &position);
        const Real length = Vec3_Length(&step);
        const bool isLong = height < length;
        if (!isLong && line.isLimb)
            return;
        count = EftMath_CountPieces(length, height);
        // A short line that is no limb keeps its pieces at the first node.
        Vec3_Scale(&step, &step, isLong ? 1.0_r / Real(count) : 0.0_r);
    }
    for (i32 i = 0; i < count; i++) {
        addBodyPiece(dust, position, middle, height);
        Vec3_Add(&position, &position, &step);
    }
}

// Works from the fighter's nodes; the request's position is not read.
void Dust_BeginBurst(Dust *dust)
{
    constexpr i32 kNone = -1;
    // Nodes 21 and 35 also stand alone, and so get a piece that the limbs ending there do not put
    // at their last node.
    constexpr BodyLine kBody[] = {{3, kNone, false},  {11, 8, false},    {15, 12, false}, {21, kNone, false},
                                  {35, kNone, false}, {18, 21, true},    {32, 35, true},  {8, 18, true},
                                  {12, 32, true},     {48, kNone, false}};

    const i32 actor = dust->request.actor;
    // This is both the least size of a piece and the length above which a line is long: 10 for a
    // fighter 40 high, 6 for one of 24 or less.
    const Real height = std::max(BtlCharApi_GetHeight(actor) * 0.25_r, 6.0_r);
    Vec4 middle;
    BtlCharApi_GetNodePos(actor, kNodeBody, &middle);
    for (const BodyLine &line : kBody)
        addBodyLine(dust, line, middle, height);
}

static void addCurtains(Dust *dust)
{
    const Real first = anyAngle();
    for (i32 i = 0; i < 3; i++) {
        const Vec4 out = away(first + Real(i) * kThirdOfTurn);
        Vec4 direction;
        Vec3_Lerp(&direction, &kUp, &out, 0.6_r + 0.2_r * EftRand_Fraction());
        // The curtains have no speed and stay where they are. Their height gains 1, then 0.7, then
        // 0.49, and so nears 6 + 1 / 0.3 = 9.33.
        Dust_Add(dust, {.position = beside(*dust, out, 0.0_r),
                        .direction = direction,
                        .width = 5.0_r,
                        .height = 6.0_r,
                        .heightGrowth = 1.0_r,
                        .growthDrag = 0.7_r,
                        .life = 30,
                        .fade = 10,
                        .flags = DustPieceStart::kUpright});
    }
}

// Asks for twelve pieces: three curtains, eight puffs 45 degrees apart and one that rises in the
// middle.
void Dust_BeginLanding(Dust *dust)
{
    constexpr i32 kRing = 8;

    addCurtains(dust);
    const Real scale = dust->request.scale;
    DustPieceStart piece = {.drag = 0.8_r, .growthDrag = scale * 0.7_r, .unit = 350.0_r, .spin = 0.3_r};
    const Real first = anyAngle();
    for (i32 i = 0; i < kRing; i++) {
        piece.direction = away(first + Real(i) * (kPi / 4.0_r));
        piece.position = beside(*dust, piece.direction, 3.0_r);
        // With a drag of 0.8 before each move, a puff drifts outwards by less than 7.8 * 4 = 31.2
        // times the scale.
        piece.speed = scale * 7.8_r;
        piece.life = 30 + Port_Rand() % 10;
        piece.fade = 10 + Port_Rand() % 5;
        piece.lift = scale * (0.07_r + 0.01_r * EftRand_Fraction());
        piece.angle = anyAngle();
        Dust_Add(dust, piece);
    }
    // The last piece reuses the start of the ring's eighth, and so has its life and fade.
    piece.position = dust->request.position;
    piece.direction = kUp;
    piece.speed = scale * 0.8_r;
    piece.lift = scale * (0.03_r + 0.01_r * EftRand_Fraction());
    piece.angle = anyAngle();
    Dust_Add(dust, piece);
}

// Two puffs a third of a turn apart, from a random first angle, start up to 3 units above the
// spot.
void Dust_BeginImpact(Dust *dust)
{
    const Real scale = dust->request.scale;
    DustPieceStart piece = {
        .speed = scale * 0.3_r, .drag = 0.8_r, .widthGrowth = 0.05_r, .heightGrowth = 0.05_r, .spin = 0.3_r};
    const Real first = anyAngle();
    for (i32 i = 0; i < 2; i++) {
        piece.direction = away(first + Real(i) * kThirdOfTurn);
        piece.position = beside(*dust, piece.direction, 3.0_r * EftRand_Fraction());
        piece.life = 15 + Port_Rand() % 5;
        piece.fade = 5 + Port_Rand() % 5;
        piece.angle = anyAngle();
        piece.lift = scale * (0.005_r + 0.005_r * EftRand_Fraction());
        piece.unit = Real(25 + Port_Rand() % 10);
        Dust_Add(dust, piece);
    }
}
