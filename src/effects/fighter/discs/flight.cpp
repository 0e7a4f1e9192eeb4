// How discs grow, fly and turn.
#include "battle/fighter.h"
#include "core/math/library.h"
#include "effects/aim.h"
#include "effects/fighter/discs/disc.h"
#include "effects/maths.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>

// Carries a disc from the hand to the end of its flight. EftDisc_Step runs once a frame: grow
// while kHeld is set, fly while kFlies is set, then place, which builds the mesh's matrix from
// what the two have left in the disc. Position, direction and size live in the disc's own request,
// and each step changes them there. Homing and banking need a lock on the opponent; without one
// the disc goes straight on. The flight ends by raising kDies when flown reaches flightFrames.
static Vec4 getOpponentNode(i32 actor, i32 node)
{
    Vec4 position;
    BtlCharApi_GetNodePos(BtlCharApi_GetOpponentObjId(actor), node, &position);
    return position;
}

// How much of its time is over, or left.
static Real getPart(Real frames, Real all)
{
    // Clamped, so a count that has run past its end or below zero still gives 0 to 1.
    return std::clamp(frames / all, 0.0_r, 1.0_r);
}

// Only the state changes; direction, speed and frame counts are used as they stand. Step tests
// kFlies after grow, so a disc launched there flies in the same frame.
void EftDisc_Launch(Disc *disc)
{
    disc->flags &= ~Disc::kHeld;
    disc->flags |= Disc::kFlies;
}

static void stayInHand(Disc *disc)
{
    const i32 actor = disc->request.owner;
    Vec4 arm, hand;
    BtlCharApi_GetNodePos(actor, disc->request.isLeftHand ? kNodeLeftElbow : kNodeRightElbow, &arm);
    BtlCharApi_GetNodePos(actor, disc->request.isLeftHand ? kNodeLeftHand : kNodeRightHand, &hand);
    const Vec4 way = EftMath_GetDirection(arm, hand);
    // Three units per bodyScale beyond the hand, on the line from the elbow.
    Vec3_ScaleAdd(&disc->request.position, &way, &hand, 3.0_r * disc->bodyScale);
    // It bobs by one unit up and down, once in 50 frames.
    disc->request.position.y += Mathf_Cos(EftMath_WrapAngle(disc->age * 0.04_r * kPi));
}

static void grow(Disc *disc)
{
    // Tested before the division, so growFrames of 0 gives a whole disc at once.
    const bool isGrown = disc->age >= disc->growFrames;
    disc->scale = isGrown ? 1.0_r : getPart(disc->age, disc->growFrames);
    disc->alpha = disc->scale * kDiscAlpha;
    stayInHand(disc);
    // A held disc stays at full size until it is thrown or released.
    if (isGrown && disc->request.type == DiscReq::kThrown)
        EftDisc_Launch(disc);
}

static void home(DiscReq *disc)
{
    constexpr Real kMostFrames = 15.0_r;

    Vec4 direction;
    Vec3_Normalize(&direction, &disc->direction);
    // Stored before the early returns, so that a step is as long as speed even when nothing is
    // homed on.
    disc->direction = direction;
    if (!BtlCharApi_IsLockedOn(disc->owner))
        return;
    Real frames;
    Vec4 target = getOpponentNode(disc->owner, kNodeChest);
    EftAim_Lead(&target, &disc->position, disc->owner, disc->speed, &frames);
    frames = std::min(frames, kMostFrames);
    const Vec4 way = EftMath_GetDirection(disc->position, target);
    const Real cosine = Vec3_Dot(&way, &direction);
    // A target beside or behind the disc is given up for this frame.
    if (cosine <= 0.0_r)
        return;
    // Rounding can lift the cosine above 1, where the arc cosine has no value.
    Real angle = Mathf_Acos(std::min(cosine, 1.0_r));
    // The turn is spread over half the frames left: 0.6 at 10 frames gives 0.12 a frame, before
    // turnRate limits it.
    if (frames > 2.0_r)
        angle /= frames * 0.5_r;
    Vec4 axis;
    Vec3_Cross(&axis, &direction, &way);
    // Read before the axis is normalised, while its length is still the sine of the angle. With
    // pitchDamping 1.5 an x of 0.4 gives 0.6, which leaves 40 percent of the turn.
    const Real climb = disc->pitchDamping * axis.x;
    const Real damping = std::min(std::max(climb, -climb), 1.0_r);
    Vec3_Normalize(&axis, &axis);
    Vec3_RotateAxis(&direction, &direction, &axis, std::min(disc->turnRate, angle) * (1.0_r - damping));
    Vec3_Normalize(&disc->direction, &direction);
}

// It leans into its curves.
static void bank(Disc *disc)
{
    const Real kMost = kPi / 4.0_r;

    if (!BtlCharApi_IsLockedOn(disc->request.owner))
        return;
    const Vec4 &direction = disc->request.direction;
    const Vec4 way = EftMath_GetDirection(disc->request.position, getOpponentNode(disc->request.owner, kNodeBody));
    if (Vec3_Dot(&direction, &way) < 0.0_r)
        return;
    // The height part of the cross product: the sine of the sideways angle for level vectors.
    // About 0.21 already reaches the limit of 45 degrees.
    const Real turn = direction.z * way.x - direction.x * way.z;
    disc->bank = std::clamp(turn * kPi * 1.2_r, -kMost, kMost);
}

static void move(Disc *disc)
{
    DiscReq *request = &disc->request;
    home(request);
    // The hit positions trail the disc by one step. In the first frame both are the chest; in the
    // second they span from the chest to where the first step ended.
    if (disc->flags & Disc::kHasFlown) {
        disc->previousHitPosition = disc->hitPosition;
        disc->hitPosition = request->position;
    } else {
        BtlCharApi_GetNodePos(request->owner, kNodeChest, &disc->hitPosition);
        disc->previousHitPosition = disc->hitPosition;
    }
    Vec3_ScaleAdd(&request->position, &request->direction, &request->position, request->speed);
    disc->flags |= Disc::kHasFlown;
}

static void fly(Disc *disc)
{
    move(disc);
    if (!EftDisc_StartsHeld(disc))
        disc->alpha = disc->age < disc->growFrames ? getPart(disc->age, disc->growFrames) * kDiscAlpha : kDiscAlpha;
    // Overrides the alpha set above. With 30 frames of flight and 9 of fading it begins at flown
    // 21.
    if (disc->flown >= disc->flightFrames - disc->fadeFrames) {
        disc->alpha = getPart(disc->fade, disc->fadeFrames) * kDiscAlpha;
        disc->fade -= 1.0_r;
    }
    if (EftDisc_StartsHeld(disc)) {
        if (disc->spinUp > 0.0_r) {
            // The factors multiply up, so the phase shrinks faster than evenly: 4 frames of 4 give
            // 1, 0.75, 0.5 and 0.25, together 0.09.
            disc->spinPhase *= getPart(disc->spinUp, disc->spinUpFrames);
            disc->spinUp -= 1.0_r;
        }
        bank(disc);
    }
    disc->flown += 1.0_r;
    if (disc->flown >= disc->flightFrames)
        disc->flags |= Disc::kDies;
}

static void place(Disc *disc)
{
    // Minus the sum: the angle jumps between two values, and that is what makes it flicker.
    if (EftDisc_StartsHeld(disc))
        disc->spinY = EftMath_WrapAngle(-(disc->spinY + disc->spinSpeed));
    else
        disc->spinX = EftMath_WrapAngle(disc->spinX + disc->spinSpeed);

    const Vec4 &direction = disc->request.direction;
    Mtx world;
    Vu0Cur_LoadIdentity();
    // Size and spin come first, then the lean, then the flight direction, and the position last,
    // so that no turn swings the disc around the world's origin.
    Vu0Cur_ScaleDiagUniform(disc->request.size * disc->bodyScale * disc->scale);
    Vu0Cur_RotateY(disc->spinY);
    Vu0Cur_RotateX(disc->spinX);
    Vu0Cur_RotateZ(EftMath_WrapAngle(disc->bank + disc->spinPhase));
    // A held disc stays level. In flight the arc sine relies on the unit direction that home has
    // stored.
    Vu0Cur_RotateX(disc->flags & Disc::kFlies ? EftMath_WrapAngle(Mathf_Asin(-direction.y)) : 0.0_r);
    Vu0Cur_RotateY(EftMath_WrapAngle(Port_atan2f(direction.x, direction.z)));
    Vu0Cur_Translate(&disc->request.position);
    Vu0Cur_StoreMtx(&world);
    EftMesh_SetMtx(&disc->mesh, &world);
}

void EftDisc_Step(Disc *disc)
{
    if (disc->flags & Disc::kHeld)
        grow(disc);
    if (disc->flags & Disc::kFlies)
        fly(disc);
    place(disc);
    disc->age += 1.0_r;
}
