// Hair and cloth: chains of nodes that swing behind the model.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct BtlObj;

// In the model's file: which nodes hang in chains of either kind, and how. Angles are degrees.
struct ObjChainDefinition {
    static constexpr i32 kSlotsA = 16, kSlotsB = 8;

    u8 nodesA[kSlotsA];                                  // 0 for none
    Real axisX[kSlotsA], axisY[kSlotsA], axisZ[kSlotsA]; // where it hangs to; y and z are used negated
    u8 twistReference[kSlotsA];
    i16 twistOffset[kSlotsA];
    u8 twistLimit[kSlotsA]; // 0 for none
    Real inertia[kSlotsA], inertiaBlend[kSlotsA];
    i8 breezeSpeed[kSlotsA];
    i16 breezePhase[kSlotsA];
    u8 swayLimit[kSlotsA];
    Real swayScale[kSlotsA];
    Real turn[kSlotsA]; // the part of the way that it takes in a frame
    u8 mostAngle[kSlotsA];
    Real restPull[kSlotsA];
    Real lift[kSlotsA];
    u8 follow[kSlotsA]; // percent

    u8 nodesB[kSlotsB];
    i8 restAngleB[kSlotsB];
    Real liftB[kSlotsB];
    Real swayScaleB[kSlotsB];
    i8 lowerLimitB[kSlotsB], upperLimitB[kSlotsB];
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

struct ObjChainA : ObjChainLink { // turns freely
    Vec4 inertia;
};

struct ObjChainB : ObjChainLink { // swings about one axis
    Quat parentRotation;          // a frame ago
};

struct BtlObjChains {
    static constexpr i32 kMostA = 16, kMostB = 8;

    ObjChainA a[kMostA];
    i32 countA;
    ObjChainB b[kMostB];
    i32 countB;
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
