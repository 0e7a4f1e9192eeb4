// Which battle objects each view of a frame draws.
#pragma once

#include "sys/ref.h"
#include "sys/types.h"

struct BtlObj;
struct View;

struct BtlObjDrawList {
    Ref<BtlObj> objects[12];
    i32 count;
};

struct BtlObjVisState {
    u32 flags; // of all objects in all views
    u32 reservedBits;
    i32 viewCount;
    Ref<View> views[2];
    BtlObjDrawList lists[2];
};

BtlObjVisState *BtlObjVis_Get();
i32 BtlObjVis_TestFlags(u32 mask);
const BtlObjDrawList *BtlObjVis_GetList(i32 view);
View *BtlObjVis_GetView(i32 view);
