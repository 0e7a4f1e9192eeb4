// Where a battle object stands, what of it can be hit, and what it hits with.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "sys/collision/obb.h"
#include "sys/collision/shapes.h"

struct BtlObj;
struct BtlObjNode;
struct ModelPart;

struct BtlObjPlacement {
    Vec4 position;
    Vec4 rotation;
    Vec4 root; // of the root node, in the world
    Vec4 usedPosition;
    Vec4 usedRotation; // its y is the model's yaw
    Mtx world, inverse;
    Real scale;
};

// A part of the body that can be hit, in the model's file.
struct BtlBodyPart {
    static constexpr u32 kLast = 1;

    u32 flags;
    i32 node;
    Ref<ModelPart> modelPart;
    Ref<BtlObjNode> instance;
    Vec4 offset;
    ColSphere sphere; // round its centre, in the world
    u32 unused56[2];
    ColObb box;

    // Null after the last one.
    BtlBodyPart *following() { return flags & kLast ? nullptr : this + 1; }
    const BtlBodyPart *following() const { return flags & kLast ? nullptr : this + 1; }
};
static_assert(sizeof(BtlBodyPart) == 464);

struct BtlObjBody {
    Ref<BtlBodyPart> parts;
    ColSphere spheres[2];
    Ref<ColSphere> sphere, previousSphere;
    i32 sphereIndex;
    ColBox partsBox, spheresBox; // round all parts
    i32 partCount;
    Real height, secondHeight, centerHeight, width;
    Real radius;
    Real currentRadius; // where there is too little room for the whole one
    i32 moved;          // placed without a sweep
};

// What a fighter's attack covers in this frame.
struct BtlAttackVolumes {
    static constexpr i32 kMost = 19;

    ColBox bounds;
    ColSphere spheres[kMost];
    ColObb boxes[kMost];
    i32 sphereCount, boxCount;
};

void BtlObjXf_Reset(BtlObj *object);
void BtlObjXf_Update(BtlObj *object); // after a change of position, rotation or scale
void BtlObjXf_SetMtx(BtlObj *object, const Mtx *world);

// Where all nodes are in the world.
void BtlObjPose_CalcMatrices(BtlObj *object);

// Null for codes without a node. Blows name the nodes that hit by these codes.
BtlObjNode *BtlObj_GetNodeByCode(const BtlObj *object, i32 code);

void BtlObjBody_Init(BtlObj *object);
i32 BtlObjBody_Exists(const BtlObj *object);

// What the stage stops (parts 0), or the parts that can be hit.
void BtlObjBody_Update(BtlObj *object, i32 parts);

// The stage collision sweeps the body from its place of a frame ago. After a reset or a warp it doesn't.
void BtlObjBody_BeginFrame(BtlObj *object);
void BtlObjBody_Swap(BtlObjBody *body);
void BtlObjBody_Reset(BtlObj *object);
void BtlObjBody_Warp(BtlObj *object, const Vec4 *position);

void BtlObjHit_BuildVolumes(BtlObj *object);
