// Chains that swing about one axis, such as the tails of a coat.
#include "battle/fighter/util.h"
#include "core/math/library.h"
#include "objects/chains/swing.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

// Neighbours in a chain swing against each other.
void sway(BtlObj *object, ObjHingedChain *link, Real strength)
{
    const Real rate = ChainPace(object).rate;
    for (i32 i = 0; i < 3; i++) {
        const Real pace = Chain_NextSway(object, i);
        const Real way = link->depth & 1 ? rate * strength * pace : -(strength * pace);
        link->sway[i] = BtlUtil_WrapAngle(link->sway[i] + way);
    }
}

// In the parent's space.
Vec4 forceOn(BtlObj *object, const ObjChainDefinition &d, ObjHingedChain *link, const Mtx &toParent, const Vec4 &rest)
{
    // Radians, about 0.52 and 0.087, or 30 and 5 degrees. Unlike those of free chains, these
    // bounds are the same for all slots.
    constexpr Real kMostAcross = Real::fromBits(0x3F060A91), kMostUpright = Real::fromBits(0x3DB2B8C1);
    const BtlObjChains &chains = object->chains;
    const Vec4 drag = Chain_GetDrag(object, link, 0.3_r);
    Chain_AdvanceBreeze(object, link, 0.0_r);
    Vec4 force = Chain_GetBreeze(object, link, 0.0_r, drag, toParent, rest);

    const Real strength = 2.0_r * Vec3_Length(&chains.move) * ChainPace(object).step +
                          4.0_r * Vec3_Length(&chains.push) + 4.0_r * chains.sway;
    sway(object, link, strength * 0.1_r);
    // The mean of two sines lies between -1 and 1, so the size is the furthest that the force can
    // be turned before the bounds apply.
    const Real size = d.hingedSwayScale[link->slot] * strength * 0.5_r;
    const Real across = size * (Port_sinf(link->sway[0]) * 0.5_r + Port_sinf(link->sway[1]) * 0.5_r);
    Chain_Turn(object, &force, Chain_Limit(across, kMostAcross),
               Chain_Limit(size * Port_sinf(link->sway[2]), kMostUpright));

    Vec3_Sub(&force, &force, &drag);
    // With w at 0 the matrix turns the force and doesn't move it. The lift is added before that,
    // while up still means the world's y.
    force.w = 0.0_r;
    force.y += d.hingedLift[link->slot];
    Mtx_MulVec4(&force, &toParent, &force);
    return force;
}

Vec4 turned(const Vec4 &direction, const Quat &turn)
{
    // A vector is turned by conjugating it as a quaternion without a real part.
    const Quat pure = {direction.x, direction.y, direction.z, 0.0_r};
    Quat result;
    Quat_ConjugateBy(&result, &pure, &turn);
    return {result.x, result.y, result.z, 0.0_r};
}

Vec4 swingTowards(const ObjHingedChain *link, const Vec4 &rest, const Vec4 &force)
{
    const Real strength = Vec3_Length(&force);
    // Without a noticeable force the link heads back to its rest direction.
    Vec4 target = rest;
    if (strength > 0.0001_r)
        Vec3_Div(&target, &force, strength);
    const Vec4 now = turned(rest, link->rotation);
    Quat turn;
    // It goes a fifth of the way at a strength of 1, half from 2.5 on, and a tenth at 0.5 or less,
    // so even an idle link drifts back to rest.
    Quat_FromVectors(&turn, &now, &target, std::clamp(strength * 0.2_r, 0.1_r, 0.5_r));
    return turned(now, turn);
}

// It stays behind when its parent turns.
void lag(ObjHingedChain *link, const Mtx *parent, Vec4 *direction)
{
    Quat now, back;
    Quat_FromMtx(&now, parent);
    Quat_Inverse(&back, &now);
    // This carries a direction from the parent's space of the last update into that of this one,
    // so the link keeps pointing where it did in the world. The parent's present rotation is
    // stored after its old value has been used.
    Quat_Mul(&back, &back, &link->parentRotation);
    *direction = turned(*direction, back);
    link->parentRotation = now;
}

void limit(const ObjChainDefinition &d, i32 slot, Vec4 *direction)
{
    const Real lower = Chain_Radians(d.hingedLowerLimit[slot]), upper = Chain_Radians(d.hingedUpperLimit[slot]);
    // Measured in the yz plane from y towards z, as the rest direction is built in
    // BObjChain_StepHinged. With rest at 20 degrees, an upper limit of 30 and the link at 70, the
    // angle is 50 and it is turned back by 20.
    const Real angle =
        BtlUtil_WrapAngle(Port_atan2f(direction->z, direction->y) - Chain_Radians(d.hingedRestAngle[slot]));
    if (angle < lower)
        Vec3_RotateX(direction, direction, lower - angle);
    else if (angle > upper)
        Vec3_RotateX(direction, direction, upper - angle);
    // Holds the link close to the plane of its hinge. Cutting x changes the length, hence the
    // normalizing below.
    direction->x = Chain_Limit(direction->x, Port_sinf(0.1_r));
    Vec3_Normalize(direction, direction);
}

} // namespace

void BObjChain_StepHinged(BtlObj *object, ObjHingedChain *link, const Mtx *parent, Mtx *out)
{
    const auto &d = *reinterpret_cast<const ObjChainDefinition *>(object->files.chains.get());
    const Real angle = Chain_Radians(d.hingedRestAngle[link->slot]);
    const Vec4 rest = {0.0_r, Port_cosf(angle), Port_sinf(angle), 0.0_r};
    Mtx toParent;
    Mtx_InverseRT(&toParent, parent);
    const Vec4 force = forceOn(object, d, link, toParent, rest);
    // The swing starts from the last update's rotation and the lag shifts its result. The limits
    // come last, so that neither of the two can carry the link past them.
    Vec4 direction = swingTowards(link, rest, force);
    lag(link, parent, &direction);
    limit(d, link->slot, &direction);
    Quat turn;
    Quat_FromVectors(&turn, &rest, &direction, 1.0_r);
    Chain_SetRotation(object, link, turn, parent, out);
}
