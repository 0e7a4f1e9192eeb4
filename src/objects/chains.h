// Hair and cloth: chains of nodes that swing behind the model.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct BtlObj;

// In the model's file: which nodes hang in chains of either kind, and how. Angles are degrees.
struct ObjChainDefinition {
    static constexpr i32 kFreeSlots = 16, kHingedSlots = 8;

    u8 freeNodes[kFreeSlots];                                     // 0 for none
    Real axisX[kFreeSlots], axisY[kFreeSlots], axisZ[kFreeSlots]; // where it hangs to; y and z are used negated
    u8 twistReference[kFreeSlots];
    i16 twistOffset[kFreeSlots];
    u8 twistLimit[kFreeSlots]; // 0 for none
    Real inertia[kFreeSlots], inertiaBlend[kFreeSlots];
    i8 breezeSpeed[kFreeSlots];
    i16 breezePhase[kFreeSlots];
    u8 swayLimit[kFreeSlots];
    Real swayScale[kFreeSlots];
    Real turn[kFreeSlots]; // the part of the way that it takes in a frame
    u8 mostAngle[kFreeSlots];
    Real restPull[kFreeSlots];
    Real lift[kFreeSlots];
    u8 follow[kFreeSlots]; // percent

    u8 hingedNodes[kHingedSlots];
    i8 hingedRestAngle[kHingedSlots];
    Real hingedLift[kHingedSlots];
    Real hingedSwayScale[kHingedSlots];
    i8 hingedLowerLimit[kHingedSlots], hingedUpperLimit[kHingedSlots];
};
static_assert(sizeof(ObjChainDefinition) == 848);

// One node of a chain.
struct ObjChainLink {
    Quat rotation;
    u8 slot; // in the model's definition; 255 for none
    u8 node;
    u8 depth; // 0 where the chain begins
    Ref<ObjChainLink> parent;
    Real breeze[3];
    Real sway[3];
};

struct ObjFreeChain : ObjChainLink { // turns freely
    Vec4 inertia;
};

struct ObjHingedChain : ObjChainLink { // swings about one axis
    Quat parentRotation;               // a frame ago
};

struct BtlObjChains {
    static constexpr i32 kMostFree = 16, kMostHinged = 8;

    ObjFreeChain free[kMostFree];
    i32 freeCount;
    ObjHingedChain hinged[kMostHinged];
    i32 hingedCount;
    Vec4 move; // the fighter's movement
    Vec4 push;
    Real sway;
    Real chaos;
    u32 isPushed;
};

void BtlObj_InitChains(BtlObj *object);
void BtlObj_UpdateChains(BtlObj *object);

void BtlObj_SetMoveVec(BtlObj *object, const Vec4 *movement);

// Both die away by themselves, and grow no further than the limit.
void BtlObj_AddPush(BtlObj *object, const Vec4 *push, Real limit);
void BtlObj_AddSway(BtlObj *object, Real amount, Real limit);

// The next number of a sequence between 0 and 1 that each object has for itself.
Real BtlObj_ChaosRand(BtlObj *object);
