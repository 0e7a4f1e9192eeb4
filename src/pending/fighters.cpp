// Until fighters, objects, effects and stages are built.
#include "actions/action.h"
#include "effects/detection.h"
#include "objects/pool.h"
#include "objects/table.h"
#include "objects/view.h"
#include "stages/cross_fade.h"
#include "stages/stage.h"
#include "sys/heap.h"

#define PENDING __attribute__((weak))

PENDING i32 BtlAct_GetCurrent(const BtlChar *)
{
    return 0;
}

PENDING void BtlAct_Request(BtlChar *, i32) {}

PENDING i32 BtlAct_GetTechniqueAction(const BtlChar *, i32 slot)
{
    return 260 + slot;
}

PENDING i32 BtlParam_GetSlotId(const BtlChar *, i32)
{
    return 255;
}

PENDING i32 BtlAct_CanTransform(BtlChar *, i32, i32, i32)
{
    return 0;
}

PENDING void BtlAct_QueueTransform(BtlChar *, i32) {}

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

PENDING i32 BtlStage_IsReady()
{
    return 0;
}

PENDING i32 BtlStage_FindZoneNear(i32, const Vec4 *)
{
    return -1;
}

PENDING Real BtlStage_GetInnerRadius()
{
    return 0.0_r;
}

PENDING void BtlObj_RebuildTable() {}
PENDING void EftDet_TagImpactForget(BtlTask *) {}
PENDING void ScrXfade_RequestCapture() {}
PENDING void ScrXfade_Start(i32, Real) {}
