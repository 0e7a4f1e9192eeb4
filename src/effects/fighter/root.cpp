/*
 * Keeps a tree of tasks for the battle: the root, one task per fighter, one manager per kind, and
 * the effects under the managers. Every level finds its place through gEftChar, whose records hold
 * each fighter's task and the child lists of his managers. Creating a fighter fills in his lists,
 * and killing him clears them and empties his arena, so that he can be created again with other
 * files. The root must set up gEftChar before the first fighter is created, and it drops it before
 * they end.
 */
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/tasks.h"
#include "effects/kind.h"
#include "effects/layers.h"
#include "objects/pool.h"

#include <algorithm>
#include <iterator>

struct EftCharRec {
    Ref<BtlTask> task; // null while his character is exchanged
    Ref<BtlTaskList> kinds[kCharKinds];
};

struct EftCharMgr {
    Ref<BtlTaskList> tasks;
    Ref<EftCharRec> fighters;
};

static Ref<EftCharMgr> gEftChar; // null outside battles

static constexpr i32 kRootPool = 6;

// The first two fighters have pools 7 and 8, later ones every second pool from 10 on: fighter 2
// gets 10, fighter 3 gets 12.
static i32 poolOf(i32 fighter)
{
    return fighter < 2 ? 7 + fighter : 2 * fighter + 6;
}

BtlTaskList *EftChar_GetList(i32 fighter, EftCharKind kind)
{
    return gEftChar ? gEftChar->fighters[fighter].kinds[kind].get() : nullptr;
}

BtlTaskList *EftChar_GetListUnder(i32 fighter, EftCharKind kind, const BtlTaskClass &manager)
{
    BtlTaskList *list = EftChar_GetList(fighter, kind);
    return list && list->owner->taskClass == &manager ? list : nullptr;
}

// Null for a kind that the fighter's files lack.
static const BtlTaskClass *classOf(i32 fighter, i32 kind)
{
    // These numbers lie below kCharKinds but have no name in EftCharKind. The loop in initFighter
    // still passes them.
    constexpr i32 kUnused[] = {6, 8};

    const bool throwsBombs = BtlCharApi_ThrowsBombs(fighter);
    if (kind == kKindKiBlast && BtlCharApi_ThrowsObjects(fighter))
        return &gEftKiObjMgrClass;
    if (kind == kKindChargedKiBlast && throwsBombs)
        return &gEftKiBombMgrClass;
    if ((kind == kKindBlastCharge && throwsBombs) || std::ranges::find(kUnused, kind) != std::end(kUnused))
        return nullptr;
    // The charge in his hand looks like what he fires then.
    const i32 data = kind == kKindBlastCharge ? i32{kKindChargedKiBlast} : kind;
    // The bit is one above the kind: the charged blast, kind 2, tests bit 3. The blast charge,
    // kind 3, tests bit 3 as well, since it depends on the same data.
    if (!BtlScene_TestCharPackBit(fighter, data + 1))
        return nullptr;
    return kind == kKindShock ? &gEftShockMgrClass : &gEftCharSetMgrClass;
}

static void initFighter(BtlTask *task, void *argument)
{
    const i32 fighter = *static_cast<const i32 *>(argument);
    BtlPool_SetCurrent(poolOf(fighter));
    // termFighter gets no argument and reads the fighter's index back from here.
    task->stage = static_cast<u8>(fighter);
    BtlTaskList *managers = BtlTask_CreateChildList(task, kCharKinds, sizeof(Ref<void>));
    for (i32 kind = 0; kind < kCharKinds; kind++) {
        EftCharKindReq request{fighter, static_cast<EftCharKind>(kind)};
        const BtlTask *manager = BtlTaskList_AddTail(managers, classOf(fighter, kind), &request);
        // The manager's init has already run inside the call above and made its child list, so the
        // list can be noted at once.
        gEftChar->fighters[fighter].kinds[kind] = manager ? manager->children.get() : nullptr;
    }
}

// His effects end after this, in an arena that counts as empty.
static void termFighter(BtlTask *task)
{
    // When the whole battle ends, the root has already dropped gEftChar, and only the pool is left
    // to reset.
    if (gEftChar)
        for (Ref<BtlTaskList> &kind : gEftChar->fighters[task->stage].kinds)
            kind = nullptr;
    BtlPool_Reset(poolOf(task->stage));
}

static const BtlTaskClass gEftCharClass = {nullptr, initFighter, termFighter, nullptr, nullptr, nullptr};

void EftChar_Create(i32 fighter)
{
    if (!gEftChar || gEftChar->fighters[fighter].task)
        return;
    gEftChar->fighters[fighter].task = BtlTaskList_AddTail(gEftChar->tasks, &gEftCharClass, &fighter);
}

void EftChar_Kill(i32 fighter)
{
    if (!gEftChar || !gEftChar->fighters[fighter].task)
        return;
    BtlScene_ResetFighter(fighter);
    BtlPool_SetCurrent(poolOf(fighter));
    BtlTask_Kill(gEftChar->fighters[fighter].task);
    // EftChar_Create refuses a fighter whose task is still set, so this has to be cleared before
    // he can come back.
    gEftChar->fighters[fighter].task = nullptr;
}

static void init(BtlTask *task, void *)
{
    const u32 fighters = static_cast<u32>(BtlScene_GetCharCount());
    BtlPool_SetCurrent(kRootPool);
    gEftChar = EftKind_New<EftCharMgr>();
    gEftChar->fighters = EftKind_New<EftCharRec>(fighters);
    gEftChar->tasks = BtlTask_CreateChildList(task, fighters, 0);
    // The records and the task list must exist by now, because initFighter writes into them. The
    // root's own allocations also come first, since each fighter makes his pool the current one.
    for (u32 i = 0; i < fighters; i++)
        EftChar_Create(static_cast<i32>(i));
}

// Before the fighters' own.
static void term(BtlTask *)
{
    gEftChar = nullptr;
    BtlPool_SetCurrent(kRootPool);
    BtlPool_Reset(kRootPool);
}

const BtlTaskClass gEftCharRootClass = {nullptr, init, term, nullptr, nullptr, nullptr};
