// Tasks: the battle scene and its effects are trees of pooled nodes, each with a class of callbacks.
//
// A walk never frees what it walks: callbacks mark tasks dead, and the next update or reset walk that meets a dead task
// kills it.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "platform/types.h"

struct BtlTask;

// Every callback may be null.
struct BtlTaskClass {
    Ref<void(BtlTask *)> update;
    Ref<void(BtlTask *, void *arg)> init;
    Ref<void(BtlTask *)> term;
    Ref<void(BtlTask *)> postUpdate;
    Ref<void(BtlTask *)> reset;
    Ref<void(BtlTask *, i32 drawable)> draw;
};
static_assert(sizeof(BtlTaskClass) == 24);

struct BtlTaskList {
    Ref<BtlTask> owner; // null for a root list
    Ref<BtlTask> head;
    Ref<BtlTask> tail;
    Ref<BtlTask> free;
    Ref<BtlTask> nodes;
    Ref<u8> works;
};
static_assert(sizeof(BtlTaskList) == 24);

struct BtlTask {
    static constexpr u8 kDead = 1;
    static constexpr u8 kDrawable = 2;

    u8 flags;
    u8 stage;  // of an effect that goes through several
    u16 index; // in the list's pool
    u32 tag;   // which resets reach the task, and its owner

    // Of an effect that can hit: what became of it, frames since its last hit, and hits so far.
    i16 result; // EftHitResult
    u8 hitSteps;
    u8 hits;
    u32 unused12;

    Vec4 position;
    Ref<BtlTaskList> list;
    Ref<BtlTaskList> children;
    Ref<const BtlTaskClass> taskClass;
    Ref<BtlTask> prev;
    Ref<BtlTask> next;
    Ref<BtlTask> nextFree;
    Ref<void> work;
    u32 unused60;
};
static_assert(sizeof(BtlTask) == 64);

// The list that BtlTaskList_CreateRoot made, and the task whose update runs or ran last.
extern Ref<BtlTaskList> gBtlTaskRoot;
extern Ref<BtlTask> gBtlTaskCur;

// Lists come from the current battle pool. Null when the owner has a child list already, for a count of 0, and when the
// pool is full.
BtlTaskList *BtlTaskList_Create(BtlTask *owner, u32 count, u32 workSize);
void BtlTaskList_Destroy(BtlTaskList *list);
BtlTaskList *BtlTask_CreateChildList(BtlTask *task, u32 count, u32 workSize);
BtlTaskList *BtlTask_CreateChildListCur(u32 count, u32 workSize);
void BtlTask_DestroyChildList(BtlTask *task);

BtlTaskList *BtlTaskList_CreateRoot(u32 count, u32 workSize);
void BtlTaskList_DestroyRoot();
void BtlTaskList_UpdateRoot();
BtlTaskList *BtlTaskList_GetRoot();

// All return null when no node is free.
BtlTask *BtlTaskList_AddHead(BtlTaskList *list, const BtlTaskClass *taskClass, void *arg);
BtlTask *BtlTaskList_AddTail(BtlTaskList *list, const BtlTaskClass *taskClass, void *arg);
BtlTask *BtlTaskList_AddFirst(BtlTaskList *list, const BtlTaskClass *taskClass, void *arg); // into an empty list
BtlTask *BtlTask_AddBefore(BtlTask *task, const BtlTaskClass *taskClass, void *arg);
BtlTask *BtlTask_AddAfter(BtlTask *task, const BtlTaskClass *taskClass, void *arg);
BtlTask *BtlTask_AddBeforeCur(const BtlTaskClass *taskClass, void *arg);
BtlTask *BtlTask_AddAfterCur(const BtlTaskClass *taskClass, void *arg);

// Gives a linked node a new class.
void BtlTask_Init(BtlTask *task, const BtlTaskClass *taskClass, void *arg);

void BtlTask_Kill(BtlTask *task);
void BtlTask_KillCur();
void BtlTaskList_KillAll(BtlTaskList *list);
void BtlTask_SetDead(BtlTask *task);
void BtlTask_SetDeadCur();

void BtlTask_SetTagBits(BtlTask *task, u32 bits);
void BtlTask_SetOwnerTag(BtlTask *task, u32 bits);
void BtlTask_SetPos(BtlTask *task, const Vec4 *position);
BtlTask *BtlTask_GetCurrent();
BtlTask *BtlTask_GetParent(const BtlTask *task);

void BtlTaskList_Update(BtlTaskList *list);
void BtlTaskList_PostUpdate(BtlTaskList *list);
void BtlTaskList_Draw(BtlTaskList *list);

// The tag bit of what belongs to one fighter.
constexpr u32 BtlTask_GetFighterTag(i32 fighter)
{
    return 1u << (20 + fighter);
}

// Mode 0 resets every task, 0x800, 0x1000, 0x2000 and a fighter's only those with that tag bit.
void BtlTaskList_Reset(BtlTaskList *list, u32 mode);
