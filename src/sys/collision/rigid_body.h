// Rigid bodies: the debris that is knocked about a stage.
//
// Each frame: Rigid_BeginFrame; for each small step Rigid_UpdateCenter, Rigid_SyncSpheres, the contacts with the stage,
// Rigid_AddGravity, Rigid_Damp and Rigid_Step; at last Rigid_CheckRest.
#pragma once

#include "sys/collision/shapes.h"

struct RigidBody {
    u32 state; // only the low byte outlasts a frame
    u32 previousState;
    Real mass;
    u32 unused;
    Vec4 inertia;
    Vec4 centerOffset;
    Vec4 center;
    Vec4 position;
    Mtx orientation; // rows 0 to 2 are the body's axes
    Vec4 velocity;
    Vec4 spin; // about the world's axes
    Vec4 force;
    Vec4 torque;
    Vec4 bodySpin; // about its own axes
    u32 value;     // the owner's
    Vec4 previousPosition;
    Mtx previousOrientation;
    Real moved;
    ColSphere stageSphere;
    ColSphere sphere;
    u64 frameValue;
    Real forceSum;
    u8 reserved[172];
};
static_assert(sizeof(RigidBody) == 544);

void Rigid_Init(RigidBody *b, u32 value, Real radius, Real density);
void Rigid_SetTransform(RigidBody *b, const Vec4 *position, const Mtx *orientation);
void Rigid_SetVelocity(RigidBody *b, const Vec4 *velocity, const Vec4 *spin);
void Rigid_GetMatrix(Mtx *out, const RigidBody *b);

void Rigid_BeginFrame(RigidBody *b);
void Rigid_UpdateCenter(RigidBody *b);
void Rigid_SyncSpheres(RigidBody *b);

// Forces act in the next Rigid_Step.
void Rigid_AddForceAt(RigidBody *b, const Vec4 *point, const Vec4 *force);
void Rigid_AddGravity(RigidBody *b);
// The normal points away from the stage. An elasticity of 1 gives back all speed.
void Rigid_AddContact(RigidBody *b, const Vec4 *point, const Vec4 *normal, Real elasticity, Real friction, Real depth);
void Rigid_Damp(RigidBody *b, Real part);
void Rigid_Step(RigidBody *b, Real seconds);

// Returns 1, and undoes the frame's movement, when the body has as good as come to rest.
i32 Rigid_CheckRest(RigidBody *b);

// Rows 0 to 2 and lanes x, y and z of matrices, computed as the FPU does; the rest is neither read nor written.
void Mat3_MulVecCols(Vec4 *out, const Vec4 *v, const Mtx *m); // m x v
void Mat3_MulVecRows(Vec4 *out, const Vec4 *v, const Mtx *m); // v x m
void Mat3_Mul(Mtx *out, const Mtx *a, const Mtx *b);
void Mat3_Add(Mtx *out, const Mtx *a, const Mtx *b);
void Mat3_SetSkew(Mtx *m, const Vec4 *v);
void Mat3_Orthonormalize(Mtx *m);
