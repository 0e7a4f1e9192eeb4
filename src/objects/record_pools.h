// What objects take from common pools: nodes, faces and shadows. Null when a pool is empty.
#pragma once

#include "platform/types.h"

struct BtlObjFace;
struct BtlObjNode;
struct ObjShadow;
struct ObjShadowPool;
struct SList;

void BtlObjPool_InitNodes();
BtlObjNode *BtlObjPool_AllocNode();
i32 BtlObjPool_FreeNodes(SList *nodes);
i32 BtlObjPool_CountFreeNodes();

void BtlObjPool_InitFaces();
BtlObjFace *BtlObjPool_AllocFace(); // not cleared
i32 BtlObjPool_FreeFace(BtlObjFace *face);

ObjShadowPool *BtlObjPool_GetShadows();
ObjShadow *BtlObjPool_AllocShadow();
i32 BtlObjPool_FreeShadow(ObjShadow *shadow);
