/*
 * Spreads the balls of a volley as they leave and steers them to the opponent afterwards.
 * EftVolleyAim_Spread turns a ball's direction by a pitch and a yaw that depend on its type and
 * index, and returns the script for its flight, or -1 for none. The caller keeps that number in
 * the ball and calls EftVolleyAim_Update as it flies: the steps that fit the ball's age change its
 * turn rate, speed or target offset, then it is turned and moved. What lasts between calls is in
 * the VolleyBall, whose age the caller has to count.
 */
#include "effects/shots/kinds/volley_aim.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/aim.h"
#include "effects/maths.h"
#include "objects/nodes.h"
#include "sys/disc_table.h"
#include "sys/math/angles.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>

// What a ball does at an age. A step of kind 0 ends a script.
struct VolleyStep {
    enum Kind : i32 { kEnd, kTurns, kChangesSpeed, kScatters, kTurnsAway, kRises, kPassesBy };

    i32 kind;
    u8 first, last; // frames
    // Their sense hangs on the kind: tenths of the base value at the start and the end for turning
    // and speed, a radius and the odds for scattering, and for passing by a yes or no in a.
    u8 a, b;
};
static_assert(sizeof(VolleyStep) == 8);

DISC_TABLE VolleyStep gEftVolleyAimScripts[2][16];

static Real getDegrees(Real degrees)
{
    return degrees * kPi / 180.0_r;
}

static Real draw(Real most)
{
    return BtlScene_RandRangeF(-most, most);
}

struct Spread {
    Real pitch, yaw, jitter, extraPitch;
};

static Vec4 getWayToOpponent(i32 actor)
{
    Vec4 from, to;
    BtlCharApi_GetBasePos(actor, &from);
    BtlCharApi_GetBasePos(BtlCharApi_GetOpponentObjId(actor), &to);
    Vec3_Sub(&to, &to, &from);
    return to;
}

// Near fighters would slip between the balls.
static Real getWidth(i32 actor)
{
    // Half the width up to a distance of 100, the full one from 500, and in between by the
    // squares: 300 gives 0.5 + 0.5 * 80000 / 240000, about 0.67.
    constexpr Real kNear = 10000.0_r, kFar = 250000.0_r; // squared

    const Vec4 way = getWayToOpponent(actor);
    const Real distance = Vec3_LengthSq(&way);
    if (distance >= kFar)
        return 1.0_r;
    return distance <= kNear ? 0.5_r : 0.5_r + 0.5_r * (distance - kNear) / (kFar - kNear);
}

static Spread getSpread(const VolleySpread &ball, i32 actor)
{
    const auto make = [](Real pitch, Real yaw, Real jitter, Real extraPitch) {
        return Spread{getDegrees(pitch), getDegrees(yaw), getDegrees(jitter), getDegrees(extraPitch)};
    };
    switch (ball.type) {
    case 7:
    case 8:
        return make(10.0_r, 6.25_r, 0.5_r, 0.0_r);
    case 10:
        return make(0.5_r, 0.25_r, 0.02_r, 0.05_r);
    case 12:
        return make(0.5_r, 0.625_r, 0.05_r, 0.05_r);
    default:
        break;
    }
    if (ball.index == 0)
        return make(1.0_r, 1.25_r, 1.0_r, 0.0_r);
    const Real width = getWidth(actor);
    return make(10.0_r * width, 12.5_r * width, 1.0_r, 0.0_r);
}

struct Turn {
    Real yaw, pitch;
};

// Around an ellipse; balls of the two arms fill its halves.
static Turn placeOnEllipse(const VolleySpread &ball, Spread spread)
{
    // Two neighbours in index make a pair at mirrored places, with the same pitch and opposite yaw
    // before the random part. The arm decides which of them comes first.
    const bool isOwnHalf = ball.isRight == ball.index % 2;
    const i32 pair = ball.index / 2;
    Real angle;
    if (ball.type == 4) {
        // With a count of 6 the step is 45 degrees, and the first pair stands at -45 and -135.
        angle = kTwoPi / Real(ball.count + 2) * Real(pair + 1);
        angle = isOwnHalf ? angle - kHalfPi : EftMath_WrapAngle(-kHalfPi - angle);
    } else {
        // With a count of 7 the step is 30 degrees, and the second pair stands at 30 and 150. The
        // lower limit keeps a count of 1 from dividing by zero.
        angle = kPi / Real(std::max(ball.count - 1, 1)) * Real(pair);
        angle = isOwnHalf ? angle : kPi - angle;
    }
    if (ball.type == 6 && pair % 2) {
        spread.yaw *= 0.5_r;
        spread.pitch *= 0.5_r;
    }
    const Real yaw = spread.yaw * Mathf_Cos(angle) + draw(spread.jitter);
    return {yaw, spread.pitch * Mathf_Sin(angle) + draw(getDegrees(1.0_r))};
}

// The yaw is drawn before the pitch.
static Turn getTurn(const VolleySpread &ball, Spread spread)
{
    const Real degree = getDegrees(1.0_r);
    const Real index = Real(ball.index), count = Real(std::max(ball.count, 1));
    switch (ball.type) {
    case 0: {
        const Real yaw = draw(spread.yaw + spread.jitter);
        return {yaw, draw(degree + spread.pitch)};
    }
    case 1: {
        // From one side to the other by index: a yaw of 10 and a count of 5 give -10, -6, -2, 2
        // and 6 before the jitter. Type 11 runs the other way.
        const Real yaw = 2.0_r * spread.yaw * index / count - spread.yaw + draw(spread.jitter);
        return {yaw, draw((degree + spread.pitch) / 2.0_r)};
    }
    case 11: {
        const Real yaw = spread.yaw - 2.0_r * spread.yaw * index / count + draw(spread.jitter);
        return {yaw, draw((degree + spread.pitch) / 2.0_r)};
    }
    case 2: {
        // Balls 0 to 3 get the full spread, 4 to 7 half of it and 8 to 11 a quarter, so the volley
        // closes in on the aim.
        for (i32 four = ball.index / 4; four > 0; four--) {
            spread.yaw *= 0.5_r;
            spread.pitch *= 0.5_r;
        }
        const Real yaw = spread.yaw + draw(spread.jitter);
        return {ball.isRight == ball.index % 2 ? yaw : -yaw, draw(degree + spread.pitch)};
    }
    case 3: {
        const Real angle = draw(kPi);
        const Real yaw = spread.yaw * Mathf_Sin(angle) + draw(spread.jitter);
        return {yaw, spread.pitch * Mathf_Cos(angle) + draw(degree)};
    }
    case 4:
    case 5:
    case 6:
        return placeOnEllipse(ball, spread);
    case 7:
    case 8:
        return {draw(spread.yaw + spread.jitter), ball.type == 7 ? kHalfPi : kHalfPi / 2.0_r};
    case 10: {
        const Real yaw = spread.yaw + spread.jitter;
        return {ball.index % 2 ? -yaw : yaw, draw(spread.pitch + spread.extraPitch)};
    }
    case 12: {
        const Real jitter = ball.index ? BtlScene_RandRangeF(0.0_r, spread.jitter) : 0.0_r;
        // A fan that widens: ball 0 goes straight, 1 one step to a side, 2 and 3 two steps to
        // either side, 4 and 5 three.
        const Real yaw = ball.index ? spread.yaw + spread.yaw * Real(ball.index / 2) + jitter : 0.0_r;
        return {ball.index % 2 ? yaw : -yaw, draw(spread.pitch + spread.extraPitch)};
    }
    default:
        return {0.0_r, 0.0_r};
    }
}

i32 EftVolleyAim_Spread(Vec4 *direction, i32 actor, const VolleySpread &ball)
{
    enum Type : i32 { kUp = 7, kHalfUp = 8, kStraight = 9 };
    constexpr Real kLow = 30.0_r;

    if (ball.type == kStraight)
        return -1;
    Turn turn = getTurn(ball, getSpread(ball, actor));
    if (ball.type == kUp || ball.type == kHalfUp)
        direction->y = 0.0_r;
    // A shooter near the ground would send these into it, so -10 degrees become -4.
    if (turn.pitch < 0.0_r && BtlCharApi_GetAltitude(actor) < kLow)
        turn.pitch *= 0.4_r;
    EftMath_TurnDir(direction, direction, turn.pitch, turn.yaw);
    return ball.type == kUp ? 0 : ball.type == kHalfUp ? 1 : -1;
}

static Vec4 getFlat(Vec4 way, Real length)
{
    way.y = 0.0_r;
    Vec3_Normalize(&way, &way);
    Vec3_Scale(&way, &way, length);
    return way;
}

// Somewhere around the opponent, or on the way to him.
static Vec4 scatterTarget(const VolleyBall &ball, i32 actor, const VolleyStep &step)
{
    const Real a = Real(i32{step.a});
    Vec4 offset{};
    Real radius = a * 0.4_r;
    // The draw is made even for the last ball, which then gets the narrow range whatever comes
    // out. With a at 100 that is 4 to each side, against 40 around the opponent or 100 around a
    // point up to 50 short of him.
    if (BtlScene_RandRange(0, step.b) == 0 || ball.isLast) {
        radius = a * 0.04_r;
    } else if (BtlScene_RandRange(0, step.b / 2) != 0) {
        const Vec4 way = getWayToOpponent(actor);
        const Real distance = std::min(Vec3_Length(&way), a);
        Vec3_Normalize(&offset, &way);
        Vec3_Scale(&offset, &offset, -0.5_r * distance);
        radius = a;
    }
    offset.x += draw(radius);
    offset.y = 0.0_r;
    offset.z += draw(radius);
    return offset;
}

// Returns whether the ball goes on past the opponent.
static bool follow(VolleyBall *ball, i32 actor, const VolleyStep &step, Real speed, Real turnRate)
{
    const Real first = Real(i32{step.first}), a = Real(i32{step.a}), b = Real(i32{step.b});
    // A step of a single frame has no span to divide by, so it takes its end value at once.
    const Real part = ball->age == first ? 1.0_r : (ball->age - first) / (Real(i32{step.last}) - first);
    const auto blend = [=](Real value) {
        // The tenths are of the base value and not of what the ball has now, so frames do not
        // build on each other: a of 5 and b of 20 take a speed of 2 from 1 to 4.
        const Real from = value * a * 0.1_r, to = value * b * 0.1_r;
        return from + (to - from) * part;
    };
    switch (step.kind) {
    case VolleyStep::kTurns:
        ball->turnRate = blend(turnRate);
        break;
    case VolleyStep::kChangesSpeed:
        ball->speed = blend(speed);
        break;
    case VolleyStep::kScatters:
        ball->offset = scatterTarget(*ball, actor, step);
        break;
    case VolleyStep::kTurnsAway:
        ball->offset = getFlat(getWayToOpponent(actor), -1000.0_r);
        break;
    case VolleyStep::kRises: {
        // From where the ball is, 400 towards the vertical axis through the origin. It is added to
        // 1000 from the opponent back towards the shooter and 1000 up.
        const Vec4 inwards = getFlat(ball->position, -400.0_r);
        ball->offset = getFlat(getWayToOpponent(actor), -1000.0_r);
        Vec3_Add(&ball->offset, &ball->offset, &inwards);
        ball->offset.y -= 1000.0_r;
        break;
    }
    case VolleyStep::kPassesBy:
        return step.a != 0;
    default:
        break;
    }
    return false;
}

static void steer(VolleyBall *ball, i32 actor, bool passesBy)
{
    const i32 opponent = BtlCharApi_GetOpponentObjId(actor);
    if (opponent < 0)
        return;
    Vec4 way;
    Real frames;
    BtlCharApi_GetNodePos(opponent, kNodeChest, &way);
    Vec3_Add(&way, &way, &ball->offset);
    EftAim_Lead(&way, &ball->position, actor, ball->speed, &frames);
    Vec3_Sub(&way, &way, &ball->position);
    Vec3_Normalize(&way, &way);
    Vec3_Normalize(&ball->direction, &ball->direction);
    const Real cosine = Vec3_Dot(&way, &ball->direction);
    // A ball that passes by keeps its course once the target is no longer ahead; otherwise it
    // would turn round for him.
    if (!passesBy || cosine > 0.0_r) {
        Vec4 axis;
        Vec3_Cross(&axis, &ball->direction, &way);
        Vec3_Normalize(&axis, &axis);
        // The clamp keeps the arc cosine defined and treats a target behind like one at the side.
        // The smaller of rate and angle is turned, so the ball does not swing past its target.
        const Real angle = Mathf_Acos(std::clamp(cosine, 0.0_r, 1.0_r));
        Vec3_RotateAxis(&ball->direction, &ball->direction, &axis, std::min(ball->turnRate, angle));
        Vec3_Normalize(&ball->direction, &ball->direction);
    }
    Vec3_ScaleAdd(&ball->position, &ball->direction, &ball->position, ball->speed);
    ball->position.w = 1.0_r;
}

void EftVolleyAim_Update(VolleyBall *ball, i32 actor, Real speed, Real turnRate)
{
    bool passesBy = false;
    if (ball->script >= 0) {
        // Steps may overlap: those that cover the age, both ends included, are applied in table
        // order, and a single one that passes by is enough.
        for (const VolleyStep &step : gEftVolleyAimScripts[ball->script]) {
            if (step.kind == VolleyStep::kEnd)
                break;
            if (Real(i32{step.first}) <= ball->age && ball->age <= Real(i32{step.last}))
                passesBy |= follow(ball, actor, step, speed, turnRate);
        }
    }
    steer(ball, actor, passesBy);
}
