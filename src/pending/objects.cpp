// Until battle objects and cameras are built: their records are there, but nothing fills them.
#include "battle/emote.h"
#include "objects/camera.h"
#include "objects/face.h"
#include "objects/light.h"
#include "objects/pool.h"
#include "objects/table.h"
#include "objects/visibility.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "sys/math/matrix_stack.h"
#include "sys/model/shadow.h"

#define PENDING __attribute__((weak))

PENDING BtlPool *BtlPool_GetCurrent()
{
    return nullptr;
}

PENDING void *BtlPool_Alloc(BtlPool *, u32 size)
{
    return Heap_Alloc(static_cast<i32>(size), 32, 0, kHeapAnyRegion);
}

PENDING void BtlPool_Free(BtlPool *, void *address)
{
    Heap_Free(address);
}

PENDING Ref<View> gBtlCamView;
PENDING Ref<BtlCamWork> gBtlCam;

PENDING void View_Apply(View *view, i32)
{
    Vu0Screen_LoadMtx(&view->worldToScreen);
    Vu0Clip_LoadMtx(&view->worldToClip);
    gBtlCamView = view;
}

PENDING i32 DemoCam_IsActive()
{
    return 0;
}

PENDING void BtlObj_RebuildTable() {}

PENDING List *BtlObj_GetUsedList()
{
    static List list;
    return &list;
}

PENDING BtlObjNode *BtlObj_GetNode(const BtlObj *object, i32 node)
{
    return object->nodes[node];
}

PENDING ModelPart *BtlObj_FindBound(const BtlObj *object, i32 node)
{
    ModelPart *part = object->parts;
    while (part->node != node) {
        if (part->isLast)
            return nullptr;
        part = part->following();
    }
    return part;
}

PENDING i32 BtlObjFade_Get(const BtlObj *object, Real *amount)
{
    *amount = object->flash ? object->flash->fade : 0.0_r;
    return *amount != 0.0_r;
}

PENDING i32 BtlObjFlash_GetColor(const BtlObj *object, Vec4 *colour, Real *strength)
{
    if (!object->flash)
        return 0;
    *colour = object->flash->colour;
    *strength = object->flash->time / 0.2_r * colour->w / 128.0_r;
    return object->flash->time > 0.0_r;
}

PENDING i32 BtlObj_GetSubState(const BtlObj *)
{
    return -1;
}

PENDING const TexRecord *BtlObj_GetFaceTexture(const BtlObj *)
{
    return nullptr;
}

PENDING void BtlObjEmote_Draw(BtlObj *object, void (*draw)(BtlObj *), i32, Real)
{
    draw(object);
}

PENDING i32 BtlEmote_Pose(i32, Real *)
{
    return 0;
}

PENDING ObjShadowPool *BtlObjPool3_Get()
{
    static ObjShadowPool pool;
    return &pool;
}

PENDING BtlObjLight *BtlObjLight_Get()
{
    static BtlObjLight light;
    return &light;
}

PENDING void BtlObjLight_GetDir(Vec4 *out)
{
    *out = BtlObjLight_Get()->direction;
}

PENDING void BtlObjLight_GetHalf(Vec4 *out)
{
    *out = BtlObjLight_Get()->half;
}

PENDING void BtlObjLight_GetColor(Vec4 *out)
{
    *out = BtlObjLight_Get()->colour;
}

PENDING void BtlObjLight_FindRes0()
{
    constexpr i32 kLightBlock = 15680;
    if (const TexSet *textures = BtlObjLight_Get()->textures)
        TexFile_UploadOne(textures, 0, kLightBlock, -1);
}

PENDING void BtlObjLight_FindRes1(i32 block)
{
    if (const TexSet *textures = BtlObjLight_Get()->textures)
        TexFile_UploadOne(textures, 1, block, -1);
}

PENDING BtlObjVisState *BtlObjVis_Get()
{
    static BtlObjVisState state;
    return &state;
}

PENDING i32 BtlObjVis_TestFlags(u32 mask)
{
    return (BtlObjVis_Get()->flags & mask) != 0;
}

PENDING const BtlObjDrawList *BtlObjVis_GetList(i32 view)
{
    return &BtlObjVis_Get()->lists[view];
}

PENDING View *BtlObjVis_GetView(i32 view)
{
    return BtlObjVis_Get()->views[view];
}
