// Bodies and models of the battle's objects, by their ids. Ids without an object get neutral answers.
#pragma once

#include "core/math/types.h"

i32 BtlCharApi_GetChara(i32 objectId);
Real BtlCharApi_GetHeight(i32 objectId);
Real BtlCharApi_GetSecondHeight(i32 objectId);
Real BtlCharApi_GetCenterHeight(i32 objectId);
Real BtlCharApi_GetWidth(i32 objectId);
Real BtlCharApi_GetRadius(i32 objectId);
void BtlCharApi_GetBodyPos(i32 objectId, Vec4 *out); // the body's middle

// Nodes of the skeleton. One that the model lacks stands where the object does.
void BtlCharApi_GetNodePos(i32 objectId, i32 node, Vec4 *out);
void BtlCharApi_GetNodeLocalPos(i32 objectId, i32 node, Vec4 *out); // in the space of the node above
void BtlCharApi_GetNodeMtx(i32 objectId, i32 node, Mtx *out);
void BtlCharApi_GetNodeParentMtx(i32 objectId, i32 node, Mtx *out);
void BtlCharApi_GetNodeRot(i32 objectId, i32 node, Vec4 *out); // its movement
void BtlCharApi_GetNodeQuat(i32 objectId, i32 node, Quat *out);
Real BtlCharApi_GetPartScale(i32 objectId, i32 node);

// What is shown.
Real BtlCharApi_ObjExistsF(i32 objectId); // 1 or 0
i32 BtlCharApi_IsHidden(i32 objectId);
i32 BtlCharApi_ObjShowsPart2(i32 objectId);
i32 BtlCharApi_ObjShowsPart3(i32 objectId);
i32 BtlCharApi_ObjShowsPart5(i32 objectId);
i32 BtlCharApi_ObjIsSeenThrough(i32 objectId);
void BtlCharApi_ObjSetPart5(i32 objectId, i32 on);
void BtlCharApi_ObjClearBlack(i32 objectId); // black
void BtlCharApi_ObjSetBlack(i32 objectId);
i32 BtlCharApi_HasWeaponOut(i32 objectId);

// Sways hair and cloth.
void BtlCharApi_ObjPushYaw(i32 objectId, Real yaw, Real speed, Real limit);
void BtlCharApi_ObjPushDir(i32 objectId, const Vec4 *direction, Real speed, Real limit);

// Events of the motion that it plays, by their masks.
i32 BtlCharApi_ObjTestAttr(i32 objectId, u64 mask);
u32 BtlCharApi_ObjGetAttrValue(i32 objectId, u64 mask);
i32 BtlCharApi_ObjGetAttrKind(i32 objectId, u64 mask); // the node that the event names
i32 BtlCharApi_ObjQueryEvent(i32 objectId, u64 mask, i32 query);
Real BtlCharApi_ObjGetFrame(i32 objectId);
Real BtlCharApi_ObjGetStep(i32 objectId);
i32 BtlCharApi_HasNoBlowLeft(i32 objectId); // no blow is open or to come
i32 BtlCharApi_HasBlowLeft(i32 objectId);   // one is

// Parameters.
u32 BtlCharApi_ObjGetTraits(i32 objectId);
u32 BtlCharApi_ObjGetParamFlags(i32 objectId);
i32 BtlCharApi_ThrowsObjects(i32 objectId);
i32 BtlCharApi_ThrowsBombs(i32 objectId);
i32 BtlCharApi_GetAuraType(i32 objectId);

// Files with effects.
u8 *BtlCharApi_GetPlayerEffectPack(i32 actor);         // of the fighter
u8 *BtlCharApi_GetPlayerShotPack(i32 actor, i32 slot); // of a skill's or technique's shots
