// The nodes of an object's skeleton: their records, which side they are on, and how fast they move.
#pragma once

#include "core/math/types.h"
#include "platform/types.h"

struct BtlObj;
struct BtlObjNode;

// Those of a body that others ask for.
enum BtlNode : i32 {
    kNodeCenter = 2,
    kNodeBody = 3,
    kNodeLeftKnee = 10,
    kNodeRightKnee = 14,
    kNodeWaist = 16,
    kNodeChest = 17,
    kNodeLeftElbow = 20,
    kNodeLeftHand = 21,
    kNodeLeftFinger = 25,
    kNodeLeftPalm = 31,
    kNodeRightElbow = 34,
    kNodeRightHand = 35,
    kNodeRightPalm = 45,
    kNodeNeck = 46,
    kNodeHead = 47,
    kNodeFace = 48,
    kNodeJaw = 49,
    kNodeMouth = 54,
};

enum BtlObjSide : i32 { kSideRight, kSideLeft, kSideCenter, kSideNone };

i32 BtlObj_GetNodeSide(i32 node);

// In the object's space, and `relative` to node 0 if not 0. The velocity is counted from there.
void BtlObj_SaveNodePositions(BtlObj *object, i32 relative);
void BtlObj_GetNodeVelocity(const BtlObj *object, i32 node, Vec4 *out);
