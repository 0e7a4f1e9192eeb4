// What objects take from common pools: nodes, faces and shadows. Null when a pool is empty.
#pragma once

#include "platform/types.h"

struct BtlObjFace;
struct BtlObjNode;
struct ObjShadow;
struct ObjShadowPool;
struct SList;

void BtlObjPoolE0_Init();
BtlObjNode *BtlObjPoolE0_Alloc();
i32 BtlObjPoolE0_FreeList(SList *nodes);
i32 BtlObjPoolE0_GetFreeCount();

void BtlObjPool70_Init();
BtlObjFace *BtlObjPool70_Alloc(); // not cleared
i32 BtlObjPool70_Free(BtlObjFace *face);

ObjShadowPool *BtlObjPool3_Get();
ObjShadow *BtlObjPool3_Alloc();
i32 BtlObjPool3_Free(ObjShadow *shadow);
