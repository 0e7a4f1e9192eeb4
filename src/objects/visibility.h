// Which battle objects each view of a frame draws.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct BtlObj;
struct View;

struct BtlObjDrawList {
    Ref<BtlObj> objects[12];
    i32 count;
};

struct BtlObjVisState {
    u32 flags;        // of all objects in all views
    u32 reservedBits; // each stands for a model's row in the alpha table
    i32 viewCount;
    Ref<View> views[2];
    BtlObjDrawList lists[2];
};

BtlObjVisState *BtlObjVis_Get();
void BtlObjVis_Clear();
i32 BtlObjVis_TestFlags(u32 mask);
const BtlObjDrawList *BtlObjVis_GetList(i32 view);
View *BtlObjVis_GetView(i32 view);

// 0 when the bit was reserved already.
i32 BtlObjVis_AllocBit(i32 bit);
void BtlObjVis_FreeBit(i32 bit);
i32 BtlObjVis_AllocFreeBit();

// After the objects' update: once for each view with the view that is current, then once for all.
void BtlObj_UpdateVisibility(i32 view);
void BtlObj_FinishVisibility(i32 split);

// Around the presentation split screen.
void BtlObj_PresentationSplitSave();
void BtlObj_PresentationSplitRestore();
