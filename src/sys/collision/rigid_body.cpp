/*
 * Moves rigid bodies by gathering forces and then stepping them forward in time. Contacts, gravity
 * and Rigid_AddForceAt only add to force and torque; Rigid_Step turns the sums into velocity and
 * spin, clears them, and then moves position and orientation. Levers are measured from center, so
 * Rigid_UpdateCenter has to run after a movement and before forces are added at a point. bodySpin
 * is the spin that lasts: each step works out spin from it, so a change to spin alone is lost.
 */
#include "sys/collision/rigid_body.h"

#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <initializer_list>

namespace {

constexpr Vec4 kOrigin = {0.0_r, 0.0_r, 0.0_r, 1.0_r};

void add(Vec4 *sum, const Vec3 &v)
{
    *sum = withW(xyz(*sum) + v, sum->w);
}

void addForce(RigidBody *b, const Vec3 &lever, const Vec3 &force)
{
    add(&b->force, force);
    add(&b->torque, cross(lever, force));
}

void copyRotation(Mtx *out, const Mtx *m)
{
    for (i32 i = 0; i < 3; i++)
        Vec3_Copy(&out->row[i], &m->row[i]);
}

// How a torque about the body's axes changes its spin.
Vec3 Rigid_EulerAccel(const RigidBody *b, const Vec3 &torque)
{
    // Euler's equations in the body's own axes. With the equal inertias that Rigid_Init sets, the
    // products of spin drop out and torque / inertia remains.
    const Vec3 i = xyz(b->inertia), w = xyz(b->bodySpin);
    return {(torque.x + (i.y - i.z) * w.y * w.z) / i.x, (torque.y + (i.z - i.x) * w.z * w.x) / i.y,
            (torque.z + (i.x - i.y) * w.x * w.y) / i.z};
}

void Rigid_Integrate(RigidBody *b, Real seconds)
{
    constexpr Real kSpinKept = 0.999_r;
    add(&b->velocity, xyz(b->force) * (seconds / b->mass));
    Vec4 torque = {};
    // The torque was gathered about the world's axes, but the inertia holds for the body's, so it
    // is turned into those first.
    Mat3_MulVecCols(&torque, &b->torque, &b->orientation);
    // The factor trims only what this step adds, not the spin already there.
    add(&b->bodySpin, Rigid_EulerAccel(b, xyz(torque)) * seconds * kSpinKept);
    Mat3_MulVecRows(&b->spin, &b->bodySpin, &b->orientation);
    b->forceSum += Port_sqrtf(dot(xyz(b->force), xyz(b->force)));
    b->force = b->torque = kOrigin;
}

// Multiplies the components that are smaller than limit.
void calm(Vec4 *spin, Real limit, Real factor)
{
    for (Real *component : {&spin->x, &spin->y, &spin->z}) {
        if (Port_fabsf(*component) < limit)
            *component *= factor;
    }
}

} // namespace

void Rigid_Init(RigidBody *b, u32 value, Real radius, Real density)
{
    constexpr Real kVolume = 2.35619449_r;
    *b = {};
    b->state = 1;
    b->value = value;
    b->centerOffset = kOrigin;
    b->mass = density * (radius * (radius * (radius * kVolume)));
    const Real q = radius * (radius * b->mass);
    // (q + q) / 5 is the inertia of a solid ball; 20 times that makes the body slow to take up
    // spin. Mass 5 and radius 1 give 2 * 20 = 40.
    const Real inertia = (q + q) / 5.0_r * 20.0_r;
    b->inertia = {inertia, inertia, inertia, 1.0_r};
    ColSphere_Set(&b->sphere, &kOrigin, radius);
    b->stageSphere = b->sphere;
}

void Rigid_SetTransform(RigidBody *b, const Vec4 *position, const Mtx *orientation)
{
    // The previous placing is set too, so that the jump does not count as movement. The speeds are
    // cleared below, so Rigid_SetVelocity has to come afterwards.
    b->position = b->previousPosition = *position;
    b->orientation = b->previousOrientation = *orientation;
    b->velocity = b->spin = b->bodySpin = b->force = b->torque = kOrigin;
    b->moved = 0.0_r;
}

void Rigid_SetVelocity(RigidBody *b, const Vec4 *velocity, const Vec4 *spin)
{
    Vec3_Copy(&b->velocity, velocity);
    const Vec4 upright = {0.0_r, spin->y, 0.0_r, 1.0_r};
    Vec4 turned = {}, fromSpin = {}, fromUpright = {};
    Mat3_MulVecRows(&turned, spin, &b->orientation);
    Mat3_MulVecCols(&fromSpin, &turned, &b->orientation);
    Mat3_MulVecCols(&fromUpright, &upright, &b->orientation);
    b->bodySpin = withW(xyz(b->bodySpin) - xyz(fromSpin) + xyz(fromUpright), b->bodySpin.w);
}

void Rigid_GetMatrix(Mtx *out, const RigidBody *b)
{
    Mtx_StoreIdentity(out);
    copyRotation(out, &b->orientation);
    Vec3_Copy(&out->row[3], &b->position);
}

void Rigid_BeginFrame(RigidBody *b)
{
    b->previousState = b->state;
    b->previousPosition = b->position;
    b->previousOrientation = b->orientation;
    // previousState still has the upper bits: 0x0301 stays whole there and becomes 0x01 here.
    b->state &= 0xFF;
    b->frameValue = 0;
}

void Rigid_UpdateCenter(RigidBody *b)
{
    Mat3_MulVecRows(&b->center, &b->centerOffset, &b->orientation);
    add(&b->center, xyz(b->position));
}

void Rigid_SyncSpheres(RigidBody *b)
{
    b->stageSphere.center = b->sphere.center = b->position;
}

void Rigid_AddForceAt(RigidBody *b, const Vec4 *point, const Vec4 *force)
{
    addForce(b, xyz(*point) - xyz(b->center), xyz(*force));
}

void Rigid_AddGravity(RigidBody *b)
{
    constexpr Real kGravity = 9.8_r; // y grows downwards
    b->force.y += b->mass * kGravity;
}

void Rigid_AddContact(RigidBody *b, const Vec4 *point, const Vec4 *normal, Real elasticity, Real friction, Real depth)
{
    constexpr Real kStiffness = Real::fromBits(0x4312FFFF), kSpeedFactor = -19.6_r, kFriction = -0.9_r;
    const Vec3 n = xyz(*normal), lever = xyz(*point) - xyz(b->center);
    const Vec3 speed = cross(xyz(b->spin), lever) + xyz(b->velocity);
    const Real towards = dot(speed, n);
    // A spring on the depth plus a brake on the speed. towards is negative while the body runs
    // into the stage, so below an elasticity of 1 the brake adds to the push then, and takes from
    // it when the body leaves.
    const Real push = depth * (b->mass * kStiffness) + (1.0_r - elasticity) * kSpeedFactor * b->mass * towards;
    // A contact may push the body off, but not pull it back.
    if (push < 0.0_r)
        return;
    addForce(b, lever, n * push);
    // The argument only switches friction on; its force is 0.9 of the push, against the slide.
    if (friction > 0.0_r) {
        Vec4 slide = withW(speed - n * towards, 0.0_r);
        Vec3_Normalize(&slide, &slide);
        addForce(b, lever, xyz(slide) * (push * kFriction));
    }
}

void Rigid_Damp(RigidBody *b, Real part)
{
    // Acts on bodySpin because Rigid_Step would overwrite a damped spin.
    for (Vec4 *speed : {&b->velocity, &b->bodySpin})
        *speed = withW(xyz(*speed) - xyz(*speed) * part, speed->w);
}

void Rigid_Step(RigidBody *b, Real seconds)
{
    Rigid_Integrate(b, seconds);
    add(&b->position, xyz(b->velocity) * seconds);

    const Vec4 turn = withW(xyz(b->spin) * seconds, 0.0_r);
    Mtx change = {};
    Mat3_SetSkew(&change, &turn);
    // Each axis moves by the cross product of turn and itself, which also stretches it: 0.1 about
    // z takes (1, 0, 0) to (1, 0.1, 0), of length 1.005. Without the last call such errors would
    // add up.
    Mat3_Mul(&change, &b->orientation, &change);
    Mat3_Add(&b->orientation, &b->orientation, &change);
    Mat3_Orthonormalize(&b->orientation);
}

i32 Rigid_CheckRest(RigidBody *b)
{
    b->moved = Vec3_Dist(&b->position, &b->previousPosition);
    // Taken before the calming, so the test below judges the spin that the steps left.
    const Real spin = Port_fabsf(b->spin.x) + Port_fabsf(b->spin.y) + Port_fabsf(b->spin.z);
    calm(&b->spin, 0.1_r, 0.2_r);
    calm(&b->bodySpin, 0.1_r, 0.2_r);
    // Small components are hit a second time: 0.05 became 0.01 above and is 0.007 after this.
    calm(&b->spin, 0.15_r, 0.7_r);
    calm(&b->bodySpin, 0.25_r, 0.7_r);
    if (b->moved > 0.015_r || spin >= 0.2_r)
        return 0;
    b->position = b->previousPosition;
    b->orientation = b->previousOrientation;
    return 1;
}
