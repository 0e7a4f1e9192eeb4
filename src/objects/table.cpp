/*
 * Owns the work of the battle objects and gives out their ids from a fixed set of slots, linked in
 * a free and a used list. Creation moves a slot to the used list, rebuilds the id table from that
 * list and builds the model in the object that the table now points to. Destruction gives the slot
 * back but leaves the table's entry until the next rebuild. BtlObj_Init has to come first, since
 * the lists and the resources live in gBtlObjWork.
 */
#include "objects/table.h"

#include "battle/tag.h"
#include "core/environment.h"
#include "menus/roster.h"
#include "objects/model_instance.h"
#include "objects/record_pools.h"
#include "objects/screen_passes.h"
#include "objects/work.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

Ref<BtlObjWork> gBtlObjWork;
static Ref<BtlObj> gBtlObjTbl[kBtlObjects];

// In tag-team battles every fighter has his own; the first two have theirs in the work.
static Ref<BtlCharWork> gTagCharaWork[kBtlObjects - 2];

namespace {

template <class T>
T *allocCleared()
{
    void *block = Heap_Alloc(sizeof(T), 64, 0, kHeapAnyRegion);
    return static_cast<T *>(std::memset(block, 0, sizeof(T)));
}

BtlObjSlot *usedSlot(i32 id)
{
    for (ListNode *node = gBtlObjWork->usedSlots.head; node; node = node->next) {
        if (static_cast<BtlObjSlot *>(node)->id == id)
            return static_cast<BtlObjSlot *>(node);
    }
    return nullptr;
}

void clearTable()
{
    std::ranges::fill(gBtlObjTbl, nullptr);
}

// Slots are queued in rising order and taken from the front, while freed ones go to the back.
// After 0, 1 and 2 are created and 1 is destroyed, the next id is therefore 3, not 1.
void initTable()
{
    BtlObjWork *work = gBtlObjWork;
    work->animationStep = 2.0_r;
    for (i32 id = 0; id < kBtlObjects; id++) {
        work->slots[id].id = id;
        List_PushBack(&work->freeSlots, &work->slots[id]);
    }
}

i32 allocId()
{
    auto *slot = static_cast<BtlObjSlot *>(List_PopFront(&gBtlObjWork->freeSlots));
    if (!slot)
        return -1;
    List_PushBack(&gBtlObjWork->usedSlots, slot);
    // BtlObj_Create reads the table right after this, so the new slot must already be in it.
    BtlObj_RebuildTable();
    return slot->id;
}

i32 freeId(i32 id)
{
    BtlObjSlot *slot = usedSlot(id);
    // Also catches a second destroy of the same id, for which the table may still hold a pointer.
    if (!slot)
        return 0;
    List_Remove(&gBtlObjWork->usedSlots, slot);
    List_PushBack(&gBtlObjWork->freeSlots, slot);
    return 1;
}

// The old model goes first, so an object for which this returns false has lost it.
bool build(BtlObj *object, i32 id, i32 type, const BtlResFiles *files, i32 active)
{
    BtlObjMdl_Destroy(object);
    if (!files || !BtlObjMdl_Create(type, object, files))
        return false;
    object->isActive = active;
    object->id = id;
    object->character = Klx_CharaFromModelFile(files->model.id);
    BtlObj_InitChains(object);
    return true;
}

// Needs the id that build has set.
void attachWork(BtlObj *object)
{
    object->work = BtlObj_GetCharaWork(object->id);
    BtlObjFlash_Reset(object);
}

} // namespace

void BtlObj_Init(i32 fixedSlots)
{
    gBtlObjWork = allocCleared<BtlObjWork>();
    BtlRes_Init(fixedSlots);
    initTable();
    BtlObjPool_InitNodes();
    BtlObjPool_InitFaces();
    ObjShadow_InitPool();
    BtlObjLight_Init();
    BtlObjVis_Clear();
    BtlObj_InitDraw();
}

void BtlObj_Term()
{
    Klx_FreeCharaPacks();
    BtlObj_TermDraw();
    // The resource slots lie inside the work, so their files must be freed before the work is.
    BtlRes_Term();
    ObjShadow_TermPool();
    Heap_Free(gBtlObjWork);
    gBtlObjWork = nullptr;
    clearTable();
    for (Ref<BtlCharWork> &work : gTagCharaWork) {
        Heap_Free(work);
        work = nullptr;
    }
}

i32 BtlObj_Create(i32 type, const BtlResFiles *files, i32 active)
{
    const i32 id = allocId();
    if (id < 0)
        return -1;
    BtlObj *object = gBtlObjTbl[id];
    if (!build(object, id, type, files, active)) {
        freeId(id);
        // Takes out the entry that allocId has just made.
        BtlObj_RebuildTable();
        return -1;
    }
    if (Port_GetEnv("KLX_VFX_TRACE"))
        std::printf("klx-vfx object-create id=%d type=%d file=%x flags=%x active=%d\n", id, type,
                    static_cast<u32>(files->model.id), object->flags, active);
    if (type == BtlObj::kFighter)
        attachWork(object);
    return id;
}

i32 BtlObj_CreateChara(i32 key)
{
    return BtlObj_Create(BtlObj::kFighter, BtlRes_GetSlot(key), 1);
}

// The object keeps its id and its place in the lists; only its contents are made again.
void BtlObj_Rebind(i32 id, i32 key)
{
    BtlObj *object = BtlObj_Get(id);
    if (object && build(object, id, BtlObj::kFighter, BtlRes_GetSlot(key), 1))
        attachWork(object);
}

i32 BtlObj_Destroy(i32 id)
{
    BtlObj *object = BtlObj_Get(id);
    if (!object || !freeId(id))
        return 0;
    BtlObjMdl_Destroy(object);
    return 1;
}

BtlObj *BtlObj_Get(i32 id)
{
    return 0 <= id && id < kBtlObjects ? gBtlObjTbl[id].get() : nullptr;
}

i32 BtlObj_GetCount()
{
    return gBtlObjWork->usedSlots.count;
}

List *BtlObj_GetUsedList()
{
    return &gBtlObjWork->usedSlots;
}

void BtlObj_RebuildTable()
{
    if (!gBtlObjWork)
        return;
    clearTable();
    for (ListNode *node = gBtlObjWork->usedSlots.head; node; node = node->next) {
        auto *slot = static_cast<BtlObjSlot *>(node);
        gBtlObjTbl[slot->id] = &slot->object;
    }
}

// The id must not be negative. From 2 on the record is made at first use, id 5 taking place 3, and
// is kept until BtlObj_Term, so a later object with the same id gets the same record.
BtlCharWork *BtlObj_GetCharaWork(i32 id)
{
    if (id < 2)
        return &gBtlObjWork->characters[id];
    if (!TagBattle_Active())
        return nullptr;
    Ref<BtlCharWork> &work = gTagCharaWork[id - 2];
    if (!work)
        work = allocCleared<BtlCharWork>();
    return work;
}

void BtlObj_SetDefaultStep(Real step)
{
    gBtlObjWork->animationStep = step;
}

Real BtlObj_GetDefaultStep()
{
    return gBtlObjWork->animationStep;
}
