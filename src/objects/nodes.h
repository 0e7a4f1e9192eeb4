// The nodes of an object's skeleton: their records, which side they are on, and how fast they move.
#pragma once

#include "core/math/types.h"
#include "platform/types.h"

struct BtlObj;
struct BtlObjNode;

enum BtlObjSide : i32 { kSideRight, kSideLeft, kSideCenter, kSideNone };

i32 BtlObj_HasNode(const BtlObj *object, i32 node);
i32 BtlObj_GetNodeSide(i32 node);

// In the object's space, and `relative` to node 0 if not 0. The velocity is counted from there.
void BtlObj_SaveNodePositions(BtlObj *object, i32 relative);
void BtlObj_GetNodeVelocity(const BtlObj *object, i32 node, Vec4 *out);
