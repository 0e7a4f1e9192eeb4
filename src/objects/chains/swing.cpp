/*
 * Works out the forces that free and hinged chains have in common and writes the finished
 * rotations to the skeleton. A step function gets the drag first, because the breeze takes it as
 * input, and moves the phases on before it asks for the breeze. Chain_SetRotation ends the step
 * and hands its matrix to the links below. Movement, push, sway and the random sequence belong to
 * the object and are shared by its links.
 */
#include "objects/chains/swing.h"

#include "actions/units.h"
#include "battle/fighter/util.h"
#include "core/math/library.h"
#include "objects/nodes.h"
#include "stages/stage.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

namespace {

Vec4 stageBreeze()
{
    constexpr Real kNone = 0.001_r, kShare = 0.2_r;
    Vec4 wind;
    BtlStage_GetLightDir(&wind); // it blows from where the light comes
    // Only the direction of the vector counts; w gives the strength. A w of 5 makes a breeze of
    // length 1.
    const Real length = Vec3_Length(&wind), strength = wind.w;
    if (length <= kNone)
        return {};
    Vec3_Div(&wind, &wind, length);
    Vec3_Scale(&wind, &wind, strength);
    Vec3_Scale(&wind, &wind, kShare);
    wind.w = 0.0_r;
    return wind;
}

Real gust(const Real (&phases)[3], Real offset)
{
    // A wave runs from 0 to twice its size, so the three add up to between 0 and 1 and the breeze
    // doesn't reverse.
    const auto wave = [&](i32 i, Real size) { return Port_sinf(offset + phases[i]) * size + size; };
    return wave(0, 0.25_r) + wave(1, 0.125_r) + wave(2, 0.125_r);
}

} // namespace

ChainPace::ChainPace(const BtlObj *object)
    : step(object->flags & BtlObj::kFastChains ? 2.0_r : 1.0_r),
      rate(object->flags & BtlObj::kFastChains ? 0.5_r : 1.0_r)
{
}

Vec4 Chain_GetDrag(const BtlObj *object, const ObjChainLink *link, Real share)
{
    constexpr Real kMost = Real::fromBits(0x42392F67), kMostFast = Real::fromBits(0x41B92F67);
    const Real factor = ChainPace(object).step * share;
    Vec4 drag;
    Vec3_Scale(&drag, &object->chains.move, factor);
    // Links further down feel the object's movement alone; what the node itself does reaches them
    // through the parent's matrix.
    if (!link->depth) {
        Vec4 velocity;
        BtlObj_GetNodeVelocity(object, link->node, &velocity);
        Mtx_MulVec4(&velocity, &object->placement.world, &velocity);
        Vec3_ScaleAdd(&drag, &velocity, &drag, factor);
    }
    drag.w = 0.0_r;
    // About 46.3, or half of it for fast chains. With a share of 0.2 a movement of 300 gives 60,
    // which counts as a jump and drags nothing.
    const Real most = object->flags & BtlObj::kFastChains ? kMostFast : kMost;
    return Vec3_Length(&drag) > most ? Vec4{} : drag;
}

Vec4 Chain_GetBreeze(const BtlObj *object, const ObjChainLink *link, Real offset, const Vec4 &drag, const Mtx &toParent,
                     const Vec4 &rest)
{
    Vec4 breeze = stageBreeze(), part, sway;
    Vec3_Scale(&breeze, &breeze, gust(link->breeze, offset));
    // The callers later subtract the whole drag as well, so at a step of 1 it weighs one and a
    // half times.
    Vec3_Scale(&part, &drag, ChainPace(object).step * 0.5_r);
    Vec3_Sub(&breeze, &breeze, &part);
    Vec3_Add(&breeze, &breeze, &object->chains.push);
    Vec3_Scale(&sway, &rest, object->chains.sway);
    Mtx_MulVec4(&sway, &toParent, &sway);
    Vec3_Add(&breeze, &breeze, &sway);
    breeze.w = 0.0_r;
    return breeze;
}

void Chain_AdvanceBreeze(const BtlObj *object, ObjChainLink *link, Real speed)
{
    constexpr Real kSpeeds[] = {0.1_r, 0.23_r, 0.27_r}, kLag = 0.9_r;
    const Real rate = ChainPace(object).rate;
    // A lower link ignores the speed and trails its parent by 0.9, so the parent must have been
    // advanced first.
    for (i32 i = 0; i < 3; i++)
        link->breeze[i] = BtlUtil_WrapAngle(link->parent ? link->parent->breeze[i] - kLag
                                                         : link->breeze[i] + rate * (speed + kSpeeds[i]));
}

void Chain_Turn(const BtlObj *object, Vec4 *breeze, Real across, Real upright)
{
    const BtlObjNode *hips = object->nodes[kNodeBody];
    const Vec4 axis = hips ? hips->world.row[0] : Vec4{1.0_r, 0.0_r, 0.0_r, 0.0_r};
    Vec3_RotateAxis(breeze, breeze, &axis, across);
    Vec3_RotateY(breeze, breeze, upright);
}

void Chain_SetRotation(BtlObj *object, ObjChainLink *link, const Quat &rotation, const Mtx *parent, Mtx *out)
{
    BtlObjNode *node = object->nodes[link->node];
    node->rotation = link->rotation = rotation;
    node->flags &= ~1u;
    Mtx turn;
    Quat_ToMtx(&turn, &rotation);
    // The link's own offset is not part of this matrix; the links below use it for directions.
    Mtx_Mul(out, parent, &turn);
}

Real Chain_NextSway(BtlObj *object, i32 angle)
{
    constexpr Real kPaces[] = {0.9_r, 0.7_r, 1.3_r};
    // The first angle gains 0.9 to 1.2, for example. The call also moves the object's sequence on,
    // so the order of calls shapes the motion.
    return BtlObj_ChaosRand(object) * 0.3_r + kPaces[angle];
}

Real Chain_Limit(Real value, Real limit)
{
    // The limit must not be negative, or the two bounds change places.
    return value < -limit ? -limit : value > limit ? limit : value;
}

Real Chain_Radians(i32 degrees)
{
    return Unit_Radians(Real(degrees));
}
