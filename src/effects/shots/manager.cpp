/*
 * Builds a task for each fighter with groups for those of his slots that have an effect pack, and
 * adds shots to these groups on request. A request is checked against slot and group, copied into
 * the slot and its parameters, starts the technique's events and last adds the shot's task. The
 * code shares gEftShot, which init must have made before a fighter is created. What a fighter's
 * task allocates goes to an arena of his own, which is emptied when that task ends.
 */
#include "effects/shots/manager.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/environment.h"
#include "effects/fighter/tasks.h"
#include "effects/kind.h"
#include "effects/layers.h"
#include "effects/shots/events.h"
#include "effects/shots/kinds.h"
#include "objects/animation.h"
#include "objects/pool.h"
#include "sys/tasks/task.h"

#include <cstdio>
#include <initializer_list>

static constexpr i32 kManagerPool = 3;

Ref<EftShotMgr> gEftShot;

// Fighters 0 and 1 have arenas 4 and 5. After them it goes in steps of two: 2 gets 9 and 3 gets
// 11.
static i32 poolOf(i32 fighter)
{
    return fighter < 2 ? 4 + fighter : 5 + 2 * fighter;
}

void EftShot_SetCharPool(i32 fighter)
{
    BtlPool_SetCurrent(poolOf(fighter));
}

void EftShot_TagTask(BtlTask *task, i32 actor)
{
    BtlTask_SetOwnerTag(task, (actor ? 0x1000 : 0x800) | BtlTask_GetFighterTag(actor));
}

bool EftShot_IsTraced()
{
    return Port_GetEnv("KLX_VFX_TRACE");
}

static void createGroup(i32 fighter, EftShotSlot *slot)
{
    slot->fighter = fighter;
    slot->group = BtlTaskList_AddTail(gEftShot->fighters[fighter].groups,
                                      EftShot_GetClasses(slot->parameters->shotKind).group, slot);
}

static void initFighter(BtlTask *task, void *arg)
{
    constexpr u32 kGroupSize = 8192;

    // The argument points to a local of EftShot_CreateChar and is gone once that returns, so the
    // number is kept in stage, where termFighter finds it.
    const i32 fighter = *static_cast<const i32 *>(arg);
    EftShotChar *shots = &gEftShot->fighters[fighter];
    task->stage = static_cast<u8>(fighter);
    EftShot_SetCharPool(fighter);
    shots->groups = BtlTask_CreateChildList(task, EftShotSlot::kSlots, kGroupSize);
    for (i32 i = 0; i < EftShotSlot::kSlots; i++) {
        EftShotSlot *slot = &shots->slots[i];
        *slot = {};
        slot->parameters = &shots->parameters[i];
        slot->pack = BtlCharApi_GetPlayerShotPack(fighter, i);
        // A slot without a pack still gets parameters, those of an empty one, but no group, and
        // EftShot_Request turns it away.
        EftShot_BuildParam(fighter, i, slot->parameters, !slot->pack);
        if (slot->pack)
            createGroup(fighter, slot);
    }
}

// Nothing may allocate from the arena until the tasks below have ended, too.
static void termFighter(BtlTask *task)
{
    BtlPool_Reset(poolOf(task->stage));
}

// Goes over the fighters of the whole battle, not just the one whose task runs it; a repeat in the
// same frame only writes -1 again.
static void updateFighter(BtlTask *)
{
    for (i32 i = 0; i < gEftShot->fighterCount; i++)
        if (!BtlCharApi_IsInTechnique(i) && !BtlCharApi_IsInSkill(i))
            gEftShot->fighters[i].currentSlot = -1;
}

static const BtlTaskClass gEftShotCharClass = {updateFighter, initFighter, termFighter, nullptr, nullptr, nullptr};

void EftShot_CreateChar(i32 fighter)
{
    Ref<BtlTask> *task = &gEftShot->fighters[fighter].task;
    if (!*task)
        *task = BtlTaskList_AddTail(gEftShot->tasks, &gEftShotCharClass, &fighter);
}

// The pointer becomes null at the end because EftShot_CreateChar does nothing while it is set.
void EftShot_DestroyChar(i32 fighter)
{
    Ref<BtlTask> *task = &gEftShot->fighters[fighter].task;
    if (!*task)
        return;
    BtlScene_ResetFighter(fighter);
    EftShot_SetCharPool(fighter);
    BtlTask_Kill(*task);
    *task = nullptr;
}

static void init(BtlTask *task, void *)
{
    BtlPool_SetCurrent(kManagerPool);
    gEftShot = EftKind_New<EftShotMgr>();
    gEftShot->fighterCount = BtlScene_GetCharCount();
    gEftShot->fighters = EftKind_New<EftShotChar>(static_cast<u32>(gEftShot->fighterCount));
    gEftShot->tasks = BtlTask_CreateChildList(task, static_cast<u32>(gEftShot->fighterCount) + 1, 0);
    // First, so that all shots see the events of the same frame.
    BtlTaskList_AddTail(gEftShot->tasks, &gEftTechEvtClass, nullptr);
    for (i32 i = 0; i < gEftShot->fighterCount; i++)
        EftShot_CreateChar(i);
}

static void term(BtlTask *)
{
    // Cleared first, so that EftShot_GetSlot already returns null when the arenas are emptied.
    gEftShot = nullptr;
    for (const i32 pool : {kManagerPool, poolOf(0), poolOf(1)})
        BtlPool_Reset(pool);
}

const BtlTaskClass gEftShotMgrClass = {nullptr, init, term, nullptr, nullptr, nullptr};

EftShotSlot *EftShot_GetSlot(i32 fighter, i32 slot)
{
    if (!gEftShot || fighter < 0 || fighter >= gEftShot->fighterCount || slot < 0 || slot >= EftShotSlot::kSlots)
        return nullptr;
    return &gEftShot->fighters[fighter].slots[slot];
}

// Checks nothing, unlike EftShot_GetSlot: gEftShot must exist and the number must be in range.
i32 EftShot_GetCurSlot(i32 fighter)
{
    return gEftShot->fighters[fighter].currentSlot;
}

// Frames that a charge takes at least.
static i32 getLeadTime(const EftShotParam &shot)
{
    constexpr i32 kRush = 5;

    // Attack kind 5 shortens the lead to 23 frames for techniques only; a skill of that kind keeps
    // 25.
    if (shot.kind != EftShotParam::kUltimate)
        return shot.kind == EftShotParam::kTechnique && shot.attackKind == kRush ? 23 : 25;
    switch (shot.technique) {
    case 656:
        return 0;
    case 616:
        return 20;
    default:
        return shot.attackKind == kRush ? 23 : 38;
    }
}

// A group outlives neither its fighter's task nor a change of the slot's kind.
static bool isReady(const EftShotSlot &slot, const EftShotClasses &classes)
{
    const BtlTask *group = slot.group;
    return classes.shot && group && group->children && !(group->flags & BtlTask::kDead) &&
           group->taskClass == classes.group && group->list == gEftShot->fighters[slot.fighter].groups;
}

void EftShot_Request(const EftShotReq *request)
{
    constexpr i32 kSkillFrames = 60;

    EftShotSlot *slot = EftShot_GetSlot(request->actor, request->slot);
    if (!slot)
        return;
    if (!slot->pack) {
        if (EftShot_IsTraced())
            std::printf("tag shot: missing pack actor=%d slot=%d\n", request->actor, request->slot);
        return;
    }
    const EftShotClasses classes = EftShot_GetClasses(slot->parameters->shotKind);
    if (!isReady(*slot, classes))
        return;

    // The slot must be filled before the shot's task is added, since EftShotKind_Setup reads
    // actor, speed and size from it. The parameters belong to the slot, not to one shot: a shot
    // still in flight keeps the speed it copied at its setup but homes with the new turn rate.
    slot->request = *request;
    slot->startWord = 0;
    EftShotParam *shot = slot->parameters;
    // A skill gets 60 frames whatever the request says; otherwise 2.5 seconds become 75 frames.
    shot->shotTime = shot->kind == EftShotParam::kSkill ? kSkillFrames : EftShot_GetFrames(request->shotTime);
    shot->speed = request->speed;
    shot->turnRate = request->turnRate;
    gEftShot->fighters[request->actor].currentSlot = request->slot;
    EftTechEvt_Start(slot, getLeadTime(*shot), shot->shotTime);
    const BtlTask *task = BtlTaskList_AddTail(slot->group->children, classes.shot, slot);
    if (EftShot_IsTraced())
        std::printf("tag shot: actor=%d slot=%d group=1 instance=%d\n", request->actor, request->slot, task != nullptr);
}

void EftShot_PlayFireSound(const EftShotSlot *slot)
{
    constexpr i16 kSilentStart = 39;

    const i32 actor = slot->request.actor;
    if (slot->parameters->kind != EftShotParam::kSkill)
        return;
    const u32 events = EftTechEvt_GetEvents(actor);
    // At most one sound a frame: the motion's own event goes before fire, and fire before start.
    if (BtlCharApi_ObjTestAttr(actor, BtlMotionEvent::kSounds << 2))
        BtlCharApi_PlayTechniqueSound(actor, 2);
    else if (events & kEventFire)
        BtlCharApi_PlayTechniqueSound(actor, 1);
    else if (events & kEventStart && slot->parameters->technique != kSilentStart)
        BtlCharApi_PlayTechniqueSound(actor, 0);
}
