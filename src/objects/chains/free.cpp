// Chains that turn freely, such as long hair.
#include "battle/fighter/util.h"
#include "core/math/library.h"
#include "objects/chains/swing.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

Vec4 restAxis(const ObjChainDefinition &d, i32 slot)
{
    Vec4 axis = {d.axisX[slot], -d.axisY[slot], -d.axisZ[slot], 0.0_r};
    // An axis of almost no length stays as it is, since dividing by that length would blow it up.
    if (Vec3_Length(&axis) > 0.001_r)
        Vec3_Normalize(&axis, &axis);
    return axis;
}

void sway(BtlObj *object, ObjFreeChain *link, Real strength)
{
    const Real rate = ChainPace(object).rate;
    for (i32 i = 0; i < 3; i++) {
        // A lower link trails its parent by a quarter turn, so the sway runs down the chain as a
        // wave. Parents are stepped first, so this reads their angle of the same update. The
        // object's random sequence moves on for the first link alone.
        if (link->parent)
            link->sway[i] = BtlUtil_WrapAngle(link->parent->sway[i] - kHalfPi);
        else
            link->sway[i] = BtlUtil_WrapAngle(link->sway[i] + rate * (strength * 0.1_r) * Chain_NextSway(object, i));
    }
}

Vec4 breeze(BtlObj *object, const ObjChainDefinition &d, ObjFreeChain *link, const Vec4 &drag, const Mtx &toParent,
            const Vec4 &axis)
{
    const BtlObjChains &chains = object->chains;
    const i32 slot = link->slot;
    Chain_AdvanceBreeze(object, link, Chain_Radians(d.breezeSpeed[slot]));
    Vec4 breeze = Chain_GetBreeze(object, link, Chain_Radians(d.breezePhase[slot]), drag, toParent, axis);

    // With a movement of length 10, a step of 1, no push and no sway, the strength is 10. A sway
    // scale of 1 then gives a size of 1 radian, which the slot's limit in degrees cuts down below.
    const Real strength =
        ChainPace(object).step * Vec3_Length(&chains.move) + 3.0_r * Vec3_Length(&chains.push) + 3.0_r * chains.sway;
    sway(object, link, strength);
    const Real size = d.swayScale[slot] * strength * 0.1_r, limit = Chain_Radians(d.swayLimit[slot]);
    const Real across = size * (Port_sinf(link->sway[0]) * 0.5_r + Port_sinf(link->sway[1]) * 0.5_r);
    Chain_Turn(object, &breeze, Chain_Limit(across, limit), Chain_Limit(size * Port_sinf(link->sway[2]), limit));
    return breeze;
}

// In the parent's space.
Vec4 forceOn(BtlObj *object, const ObjChainDefinition &d, ObjFreeChain *link, const Mtx &toParent, const Vec4 &axis)
{
    const i32 slot = link->slot;
    const Vec4 drag = Chain_GetDrag(object, link, 0.2_r);
    Vec4 force = breeze(object, d, link, drag, toParent, axis);
    Vec3_Sub(&force, &force, &drag);
    // The inertia is kept in the link from one update to the next and mixes the present drag with
    // the earlier ones.
    Vec4_Lerp(&link->inertia, &drag, &link->inertia, d.inertiaBlend[slot]);
    Vec3_ScaleAdd(&force, &link->inertia, &force, d.inertia[slot]);
    // With w at 0 the matrix turns the force without moving it. The lift goes in before the change
    // of space because it points up in the world; the pull to rest goes in after it because the
    // axis belongs to the parent's space.
    force.w = 0.0_r;
    force.y += d.lift[slot];
    Mtx_MulVec4(&force, &toParent, &force);
    Vec3_ScaleAdd(&force, &axis, &force, d.restPull[slot]);
    return force;
}

Quat turnTowards(const ObjChainDefinition &d, const ObjFreeChain *link, const Vec4 &axis, const Vec4 &force)
{
    constexpr Real kOpposite = -0.9999_r; // beyond it only rounding says where to turn

    const i32 slot = link->slot;
    const Real strength = Vec3_Length(&force);
    Quat turn;
    Quat_SetIdentity(&turn);
    // Too weak a force has no usable direction, so the target is then the rest pose.
    if (strength > 0.0001_r) {
        Vec4 direction;
        Vec3_Div(&direction, &force, strength);
        if (Vec3_Dot(&axis, &direction) > kOpposite)
            Quat_FromVectors(&turn, &axis, &direction, d.turn[slot]);
        else
            turn = link->rotation;
    }
    Real part = 0.5_r;
    if (d.follow[slot]) {
        const Real follow = Real(i32{d.follow[slot]}) * 0.01_r;
        // The stronger the force, the quicker the link follows it. With follow at 50 and a
        // strength of 2 the part is 0.25 + 0.05 = 0.3; a strength of 10 reaches the upper bound of
        // 0.5. The lower bound keeps a slow link from stopping altogether.
        part = std::clamp((1.0_r - follow) * 0.5_r + follow * strength * 0.05_r, 0.05_r, 0.5_r);
    }
    Quat_Slerp(&turn, &link->rotation, &turn, part);
    // The angle is limited after the blend, so the bound holds for the rotation that is returned.
    Quat_LimitAngle(&turn, &turn, Chain_Radians(d.mostAngle[slot]));
    return turn;
}

// How far it is twisted about its own axis.
Real twistOf(const Quat &turn, const Vec4 &axis, i32 reference)
{
    // Three directions square to the rest axis: its cross products with x, y and z. The result is
    // the angle from the chosen one to the axis that the rotation turns about, with its sign taken
    // from the side of the rest axis. A reference above 2 counts as 2.
    const Vec4 references[] = {
        {0.0_r, axis.z, -axis.y, 0.0_r}, {-axis.z, 0.0_r, axis.x, 0.0_r}, {axis.y, -axis.x, 0.0_r, 0.0_r}};
    const Vec4 about = {turn.x, turn.y, turn.z, 0.0_r};
    Quat between;
    Quat_FromVectors(&between, &references[std::min(reference, 2)], &about, 1.0_r);
    const Vec4 direction = {between.x, between.y, between.z, 0.0_r};
    const Real angle = Quat_GetAngle(&between);
    return Vec3_Dot(&axis, &direction) < 0.0_r ? -angle : angle;
}

void limitTwist(const ObjChainDefinition &d, i32 slot, const Vec4 &axis, Quat *turn)
{
    if (!d.twistLimit[slot])
        return;
    // A larger limit leaves less room: 30 degrees allow a twist of up to 150 to either side.
    const Real most = kPi - Chain_Radians(d.twistLimit[slot]);
    const Real twist =
        BtlUtil_WrapAngle(Chain_Radians(d.twistOffset[slot]) + twistOf(*turn, axis, d.twistReference[slot]));
    if (Port_fabsf(twist) <= most)
        return;
    // A twist of 170 degrees where 150 are allowed gives -20 to turn back. The cosine of that,
    // about 0.94, also shortens the turn, down to none at a quarter turn.
    const Real back = (twist > 0.0_r ? most : -most) - twist, cosine = Port_cosf(back);
    if (cosine <= 0.0_r) {
        Quat_SetIdentity(turn);
        return;
    }
    Quat untwist;
    Quat_FromAxisAngle(&untwist, axis.x, axis.y, axis.z, back);
    Quat_ConjugateBy(turn, turn, &untwist);
    if (turn->w < 0.0_r) // of a turn's two forms only the other keeps its length in what follows
        *turn = {-turn->x, -turn->y, -turn->z, -turn->w};
    Quat_SlerpIdentity(turn, turn, cosine);
}

} // namespace

void BObjChain_StepFree(BtlObj *object, ObjFreeChain *link, const Mtx *parent, Mtx *out)
{
    // No null check is needed here as long as links exist only after BtlObj_InitChains has found a
    // definition of full size. The file must stay loaded while they are stepped.
    const auto &d = *reinterpret_cast<const ObjChainDefinition *>(object->files.chains.get());
    const Vec4 axis = restAxis(d, link->slot);
    Mtx toParent;
    Mtx_InverseRT(&toParent, parent);
    const Vec4 force = forceOn(object, d, link, toParent, axis);
    Quat turn = turnTowards(d, link, axis, force);
    limitTwist(d, link->slot, axis, &turn);
    Chain_SetRotation(object, link, turn, parent, out);
}
