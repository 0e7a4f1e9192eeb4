/*
 * Runs trees of tasks whose nodes come from fixed arrays. Creating a list takes its nodes and work
 * blocks from the current battle pool and chains the nodes through nextFree. Adding a task pops a
 * node, links it and runs its class's init; killing one unlinks it, runs term, kills its children
 * and pushes the node back for reuse. The update walk runs a task before its children and sets
 * gBtlTaskCur, on which the calls ending in Cur depend.
 */
#include "sys/tasks/task.h"

#include "effects/detection.h"
#include "objects/pool.h"

#include <cstring>

Ref<BtlTaskList> gBtlTaskRoot;
Ref<BtlTask> gBtlTaskCur;

namespace {

// Leaves kDead (1) and kDrawable (2) clear, so a new task is alive but is not drawn before its
// first update.
constexpr u8 kNewFlags = 0xFC;

template <class T>
T *poolAlloc(u32 count)
{
    return static_cast<T *>(BtlPool_Alloc(BtlPool_GetCurrent(), count * sizeof(T)));
}

// A killed node keeps its list, prev and next, so those do not show that it is out. What tells is
// whether the list's head or the node before still points to it.
bool isLinked(const BtlTask *task)
{
    return task->list->head == task || (task->prev && task->prev->next == task);
}

void unlink(BtlTask *task)
{
    // The node keeps its own links: the walk that runs its update reads the next task afterwards.
    BtlTaskList *list = task->list;
    (list->head == task ? list->head : task->prev->next) = task->next;
    (list->tail == task ? list->tail : task->next->prev) = task->prev;
}

BtlTask *add(BtlTaskList *list, BtlTask *prev, BtlTask *next, const BtlTaskClass *taskClass, void *arg)
{
    BtlTask *task = list->free;
    if (!task)
        return nullptr;
    list->free = task->nextFree;
    task->nextFree = nullptr;
    task->prev = prev;
    task->next = next;
    (prev ? prev->next : list->head) = task;
    (next ? next->prev : list->tail) = task;
    EftDet_TagImpactForget(task);
    // Init comes last, when the node is linked and has its list, so the callback can already add
    // neighbours or a child list.
    BtlTask_Init(task, taskClass, arg);
    return task;
}

void killChildren(BtlTask *task)
{
    BtlTaskList_Destroy(task->children);
    task->children = nullptr;
}

} // namespace

BtlTaskList *BtlTaskList_Create(BtlTask *owner, u32 count, u32 workSize)
{
    if ((owner && owner->children) || count == 0)
        return nullptr;
    auto *list = poolAlloc<BtlTaskList>(1);
    // Rounded up to a multiple of 4, so 10 becomes 12 and each block starts 12 bytes after the one
    // before. A size of 0 stays 0 and leaves every work pointer null.
    workSize = (workSize + 3) & ~3u;
    *list = {};
    list->nodes = poolAlloc<BtlTask>(count);
    if (workSize)
        list->works = poolAlloc<u8>(count * workSize);
    list->owner = owner;
    list->free = list->nodes;
    for (u32 i = 0; i < count; i++) {
        BtlTask *task = list->nodes + i;
        std::memset(static_cast<void *>(task), 0, sizeof *task);
        task->index = static_cast<u16>(i);
        task->list = list;
        // Neither this loop nor add clears the work block. A reused node still has the last task's
        // data there, so init has to set what the task reads.
        if (workSize)
            task->work = list->works + i * workSize;
        // Chained in array order; the last node keeps its null, which ends the free chain.
        if (i + 1 < count)
            task->nextFree = task + 1;
    }
    return list;
}

void BtlTaskList_Destroy(BtlTaskList *list)
{
    if (list)
        BtlTaskList_KillAll(list);
}

BtlTaskList *BtlTask_CreateChildList(BtlTask *task, u32 count, u32 workSize)
{
    if (!task)
        return nullptr;
    BtlTaskList *list = BtlTaskList_Create(task, count, workSize);
    if (list)
        task->children = list;
    return list;
}

BtlTaskList *BtlTask_CreateChildListCur(u32 count, u32 workSize)
{
    return BtlTask_CreateChildList(gBtlTaskCur, count, workSize);
}

void BtlTask_DestroyChildList(BtlTask *task)
{
    killChildren(task);
}

BtlTaskList *BtlTaskList_CreateRoot(u32 count, u32 workSize)
{
    gBtlTaskRoot = BtlTaskList_Create(nullptr, count, workSize);
    return gBtlTaskRoot;
}

void BtlTaskList_DestroyRoot()
{
    BtlTaskList_Destroy(gBtlTaskRoot);
    gBtlTaskRoot = nullptr;
}

void BtlTaskList_UpdateRoot()
{
    BtlTaskList_Update(gBtlTaskRoot);
}

BtlTaskList *BtlTaskList_GetRoot()
{
    return gBtlTaskRoot;
}

BtlTask *BtlTaskList_AddHead(BtlTaskList *list, const BtlTaskClass *taskClass, void *arg)
{
    return list && taskClass ? add(list, nullptr, list->head, taskClass, arg) : nullptr;
}

BtlTask *BtlTaskList_AddTail(BtlTaskList *list, const BtlTaskClass *taskClass, void *arg)
{
    return list && taskClass ? add(list, list->tail, nullptr, taskClass, arg) : nullptr;
}

BtlTask *BtlTaskList_AddFirst(BtlTaskList *list, const BtlTaskClass *taskClass, void *arg)
{
    return BtlTaskList_AddHead(list, taskClass, arg);
}

BtlTask *BtlTask_AddBefore(BtlTask *task, const BtlTaskClass *taskClass, void *arg)
{
    return task && taskClass && isLinked(task) ? add(task->list, task->prev, task, taskClass, arg) : nullptr;
}

BtlTask *BtlTask_AddAfter(BtlTask *task, const BtlTaskClass *taskClass, void *arg)
{
    return task && taskClass && isLinked(task) ? add(task->list, task, task->next, taskClass, arg) : nullptr;
}

BtlTask *BtlTask_AddBeforeCur(const BtlTaskClass *taskClass, void *arg)
{
    return BtlTask_AddBefore(gBtlTaskCur, taskClass, arg);
}

BtlTask *BtlTask_AddAfterCur(const BtlTaskClass *taskClass, void *arg)
{
    return BtlTask_AddAfter(gBtlTaskCur, taskClass, arg);
}

void BtlTask_Init(BtlTask *task, const BtlTaskClass *taskClass, void *arg)
{
    // This also lifts a dead mark: a task that gives itself a new class during its update lives
    // on.
    task->flags = kNewFlags;
    task->stage = 0;
    task->tag = 0;
    task->result = 0;
    task->hitSteps = task->hits = 0;
    task->position = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    task->children = nullptr;
    task->taskClass = taskClass;
    if (taskClass->init)
        taskClass->init(task, arg);
}

void BtlTask_Kill(BtlTask *task)
{
    if (!isLinked(task))
        return;
    // Unlinking first makes a second kill from within term return at once. Term still finds the
    // children, which die after it, and a task that term adds cannot take this node, as it is not
    // free until the end.
    unlink(task);
    if (task->taskClass->term)
        task->taskClass->term(task);
    killChildren(task);
    task->nextFree = task->list->free;
    task->list->free = task;
}

void BtlTask_KillCur()
{
    BtlTask_Kill(gBtlTaskCur);
}

void BtlTaskList_KillAll(BtlTaskList *list)
{
    // Taking the head anew each round also catches tasks that a term callback adds.
    while (list->head)
        BtlTask_Kill(list->head);
}

void BtlTask_SetDead(BtlTask *task)
{
    task->flags |= BtlTask::kDead;
}

void BtlTask_SetDeadCur()
{
    BtlTask_SetDead(gBtlTaskCur);
}

void BtlTask_SetTagBits(BtlTask *task, u32 bits)
{
    task->tag |= bits;
}

void BtlTask_SetOwnerTag(BtlTask *task, u32 bits)
{
    task->tag |= bits;
}

void BtlTask_SetPos(BtlTask *task, const Vec4 *position)
{
    task->position = *position;
}

BtlTask *BtlTask_GetCurrent()
{
    return gBtlTaskCur;
}

BtlTask *BtlTask_GetParent(const BtlTask *task)
{
    return task->list->owner;
}

void BtlTaskList_Update(BtlTaskList *list)
{
    for (BtlTask *task = list->head; task;) {
        // Held from before the call, since update may give the node another class; the test of
        // draw below goes by the class that ran.
        const BtlTaskClass *taskClass = task->taskClass;
        if (taskClass->update) {
            gBtlTaskCur = task;
            taskClass->update(task);
            if (taskClass->draw)
                task->flags |= BtlTask::kDrawable;
        }
        // Read after update, so a task added right behind this one still runs in this walk, while
        // one added in front waits for the next. A task that killed itself keeps its next, and the
        // walk goes on from there.
        BtlTask *next = task->next;
        if (task->flags & BtlTask::kDead)
            BtlTask_Kill(task);
        else if (task->children)
            BtlTaskList_Update(task->children);
        task = next;
    }
}

void BtlTaskList_PostUpdate(BtlTaskList *list)
{
    // A dead task still gets its own callback here, but its children are passed over. The draw
    // walk does the same.
    for (BtlTask *task = list->head; task;) {
        if (task->taskClass->postUpdate)
            task->taskClass->postUpdate(task);
        BtlTask *next = task->next;
        if (!(task->flags & BtlTask::kDead) && task->children)
            BtlTaskList_PostUpdate(task->children);
        task = next;
    }
}

void BtlTaskList_Draw(BtlTaskList *list)
{
    for (BtlTask *task = list->head; task;) {
        // The masked bit itself goes to the callback, so it receives 2, not 1.
        const i32 drawable = task->flags & BtlTask::kDrawable;
        if (task->taskClass->draw && drawable)
            task->taskClass->draw(task, drawable);
        BtlTask *next = task->next;
        if (!(task->flags & BtlTask::kDead) && task->children)
            BtlTaskList_Draw(task->children);
        task = next;
    }
}

void BtlTaskList_Reset(BtlTaskList *list, u32 mode)
{
    // Another mode, such as 0x400, resets nothing, but the walk still kills the dead. Fighter 0
    // has 0x100000, the lowest of the fighters' tags.
    const bool isSelection = mode == 0x800 || mode == 0x1000 || mode == 0x2000 || mode >= BtlTask_GetFighterTag(0);
    for (BtlTask *task = list->head, *next; task; task = next) {
        next = task->next;
        // The next task was read before the reset callback, which may have killed it. Such a node
        // fails this test, and its kept next leads on.
        if (!isLinked(task))
            continue;
        if ((mode == 0 || (isSelection && task->tag & mode)) && task->taskClass->reset)
            task->taskClass->reset(task);
        if (!isLinked(task))
            continue;
        // The children are walked even when the task's own tag did not match, as theirs may.
        if (task->flags & BtlTask::kDead)
            BtlTask_Kill(task);
        else if (task->children)
            BtlTaskList_Reset(task->children, mode);
    }
}
