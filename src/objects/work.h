// Everything that battle objects are made of, in one block of the game's heap.
#pragma once

#include "models/shadow.h"
#include "objects/light.h"
#include "objects/object.h"
#include "objects/table.h"
#include "objects/visibility.h"

struct BtlObjWork {
    static constexpr i32 kNodes = 512, kFaces = 4;

    BtlObjSlot slots[kBtlObjects];
    List freeSlots, usedSlots;
    BtlCharWork characters[2]; // of the objects 0 and 1
    Real animationStep;
    BtlObjNode nodes[kNodes];
    SList freeNodes;
    BtlObjFace faces[kFaces];
    SList freeFaces;
    ObjShadowPool shadows;
    BtlObjLight light;
    BtlObjVisState visibility;
    BtlResWork resources;
};

extern Ref<BtlObjWork> gBtlObjWork; // null outside
