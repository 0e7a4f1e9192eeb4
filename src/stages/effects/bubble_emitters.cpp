/*
 * Makes the bubbles of three sources and hands each to EftBubble_Add: single ones along a
 * fighter's limbs, a cloud round one who plunges in, and stray ones before the camera. Sizes and
 * speeds of rise of a fighter's bubbles grow with his height, where a height of 20 gives a scale
 * of 1. Heights grow downwards, so a negative rise goes up.
 */
#include "battle/fighter.h"
#include "cameras/view.h"
#include "console/console.h"
#include "core/math/library.h"
#include "effects/maths.h"
#include "effects/random.h"
#include "stages/effects/bubbles.h"
#include "sys/disc_table.h"
#include "sys/frame_rate.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

DISC_TABLE i32 gEftBubbleNodes[20][2]; // the ends of a fighter's limbs; every fourth is a place only

// A range that may also run downwards.
static Real pick(Real base, Real range)
{
    // With -0.05 for both, the result runs from -0.05 to -0.1.
    return EftRand_Fraction() * range + base;
}

// What all bubbles of fighters have in common.
static BubbleStart makeBubble(const Vec4 &position, i32 view)
{
    // What is not set stays zero. A bubble without a fade keeps its alpha and ends only at the
    // surface or with its view.
    BubbleStart bubble{};
    bubble.position = position;
    // Takes an eighth of the velocity away in each frame, while the rise grows by a sixth.
    bubble.drag = 1.0_r / -8.0_r;
    bubble.riseGrowth = 1.0_r / 6.0_r;
    bubble.view = view;
    return bubble;
}

static Vec4 pickVelocity(const Vec4 &direction)
{
    Vec4 velocity;
    Vec3_Scale(&velocity, &direction, pick(0.7_r, 0.3_r));
    return velocity;
}

static void addToBody(const Vec4 &position, const Vec4 &direction, Real scale, i32 view)
{
    BubbleStart bubble = makeBubble(position, view);
    bubble.size = pick(0.4_r, 0.4_r) * scale;
    bubble.radius = pick(0.1_r, 0.2_r) * scale;
    bubble.rise = pick(-0.05_r, -0.05_r) * scale;
    bubble.alpha = 128.0_r;
    // Reaches zero after 0.6 to 1 second, whatever the frame rate.
    bubble.fade = -bubble.alpha / (pick(0.6_r, 0.4_r) * Real(kFramesPerSecond));
    bubble.velocity = pickVelocity(direction);
    bubble.phase = pick(0.0_r, kPi);
    bubble.phaseSpeed = 0.25_r;
    bubble.angle = pick(-kPi, kTwoPi);
    bubble.texture = BubbleStart::kSmall;
    EftBubble_Add(bubble);
}

void EftBubble_EmitBody(i32 actor, i32 rarity, i32 view)
{
    // A quarter of his height, but at least 6, so a small fighter has fewer places: a height of 20
    // would give 5 and gets 6.
    const Real height = BtlCharApi_GetHeight(actor), spacing = std::max(height * 0.25_r, 6.0_r);
    Vec4 direction;
    BtlCharApi_GetDir(actor, &direction);
    i32 number = 0;
    for (const i32(&nodes)[2] : gEftBubbleNodes) {
        Vec4 place, end, step;
        BtlCharApi_GetNodePos(actor, nodes[0], &place);
        BtlCharApi_GetNodePos(actor, nodes[1], &end);
        Vec3_Sub(&step, &end, &place);
        // The fourth, eighth and so on are single places, so their second node does not add any. A
        // limb cut in three is tried at its start, a third and two thirds of the way, not at its
        // end.
        const i32 count = number++ % 4 == 3 ? 1 : EftMath_CountPieces(Vec3_Length(&step), spacing);
        Vec3_Div(&step, &step, Real(count));
        for (i32 i = 0; i < count; i++) {
            // A chance of one in `rarity` at each place, so `rarity` must not be zero.
            if (Port_Rand() % rarity == 0)
                addToBody(place, direction, height * 0.05_r, view);
            Vec3_Add(&place, &place, &step);
        }
    }
}

static Vec4 pickDirection()
{
    const Real angle = pick(0.0_r, kTwoPi);
    // A unit vector in an upright circle, then turned about the vertical, so it can point
    // anywhere.
    Vec4 direction = {Port_sinf(angle), Port_cosf(angle), 0.0_r, 0.0_r};
    Vec3_RotateY(&direction, &direction, EftMath_WrapAngle(pick(0.0_r, kTwoPi)));
    return direction;
}

void EftBubble_EmitBurst(i32 actor, i32 count)
{
    const Real scale = BtlCharApi_GetHeight(actor) * 0.05_r;
    Vec4 position, direction;
    BtlCharApi_GetPos(actor, &position);
    BtlCharApi_GetDir(actor, &direction);
    while (count-- > 0) {
        BubbleStart bubble = makeBubble(position, BubbleStart::kAllViews);
        bubble.size = pick(3.0_r, 4.5_r) * scale;
        bubble.rise = pick(-0.2_r, -0.2_r) * scale;
        bubble.radius = pick(0.3_r, 0.5_r) * scale;
        const Real spread = pick(0.0_r, 10.0_r) * scale;
        const Vec4 way = pickDirection();
        // The random way only sets where the bubble starts, up to 10 times the scale from the
        // fighter; its velocity follows the direction he faces.
        Vec3_ScaleAdd(&bubble.position, &way, &position, spread);
        bubble.velocity = pickVelocity(direction);
        bubble.angle = pick(-kPi, kTwoPi);
        bubble.phase = pick(0.0_r, kPi);
        bubble.phaseSpeed = 0.5_r;
        bubble.alpha = 112.0_r;
        // Three in four take the first foam.
        bubble.texture = Port_Rand() & 3 ? BubbleStart::kFoam : BubbleStart::kOtherFoam;
        EftBubble_Add(bubble);
    }
}

void EftBubble_EmitCamera(const View &view)
{
    // From -15 to 15 in steps of 0.015.
    const auto aside = [] { return Real(Port_Rand() % 2001 - 1000) * 0.015_r; };

    Mtx camera;
    Mtx_InverseRT(&camera, &view.view);
    BubbleStart bubble{};
    Vec4 &position = bubble.position;
    // The inverse view has the camera's axes in its first rows and its place in row 3. The bubble
    // starts 10 along the third axis and 20 lower, so that it rises through the picture.
    Vec3_ScaleAdd(&position, &camera.row[2], &camera.row[3], 10.0_r);
    position.y += 20.0_r;
    Vec3_ScaleAdd(&position, &camera.row[0], &position, aside());
    Vec3_ScaleAdd(&position, &camera.row[1], &position, aside());
    const bool isLarge = Port_Rand() % 6 == 0;
    bubble.size = isLarge ? pick(1.5_r, 1.5_r) : pick(0.15_r, 0.15_r);
    bubble.texture = isLarge ? BubbleStart::kLarge : BubbleStart::kSmall;
    bubble.alpha = 128.0_r;
    bubble.rise = -0.3_r;
    bubble.phase = pick(0.0_r, kPi);
    bubble.phaseSpeed = 0.25_r;
    bubble.radius = 0.1_r;
    EftBubble_Add(bubble);
}
