/*
 * Runs small placed effects as battle tasks, all drawing on one emitter set that their manager
 * loads when it starts. Creation goes through the manager's child list, where init fills a spark
 * from the request; update then runs the set until its end is found, and the calls from outside
 * change a flag or the position. The manager has to exist before a spark is made, since init takes
 * the address of its bind.
 */
#include "effects/shots/clash_spark.h"

#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/set_effect.h"
#include "effects/managers.h"
#include "sys/math/vector.h"

struct ClashSpark : EftSetEffect {
    // Begins where the base's own bits leave off, so that it can share `flags` with kEnds.
    static constexpr u32 kEnded = kFirstOwn;
};
static_assert(sizeof(ClashSpark) <= 1376);

struct ClashSparkMgr {
    EftEmitBind bind;
    Ref<BtlTaskList> sparks;
};

static Ref<ClashSparkMgr> gEftClashSpark; // null outside battles

static ClashSpark *sparkOf(const BtlTask *task)
{
    return static_cast<ClashSpark *>(task->work.get());
}

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const EftClashSparkReq *>(argument);
    ClashSpark *spark = EftKind_Begin<ClashSpark>(task);
    spark->bind = &gEftClashSpark->bind;
    spark->actor = request->actor;
    spark->effectClass = kEftImpact;
    spark->scale = request->scale;
    spark->position = request->position;
    Vec3_Normalize(&spark->direction, &request->direction);
    spark->direction.w = 1.0_r;
    spark->events = kEventStart;
    EftEmit_InitState(spark->bind, &spark->emitters);
    EftEmit_SetNode(&spark->nodes, EftEmitNodes::kStart, EftEmitNode::kPlace, &spark->position);
}

static void update(BtlTask *task)
{
    ClashSpark *spark = sparkOf(task);
    if (BtlScene_IsEffectStopped(spark->actor, spark->effectClass))
        return;
    EftSetEffect_Run(spark);
    // The end takes two updates: the one that finds it sets kEnded, and the next that isn't held
    // up runs the set once more and then ends the task.
    if (spark->flags & ClashSpark::kEnded)
        BtlTask_SetDead(task);
    else if (EftSetEffect_TestEnd(spark))
        spark->flags |= ClashSpark::kEnded;
}

static void postUpdate(BtlTask *task)
{
    const ClashSpark *spark = sparkOf(task);
    if (!BtlScene_IsEffectStopped(spark->actor, spark->effectClass))
        EftSetEffect_PostUpdate(task);
}

static void term(BtlTask *task)
{
    sparkOf(task)->flags = 0;
}

static const BtlTaskClass gEftClashSparkClass = {update, init, term, postUpdate, EftSetEffect_Reset, nullptr};

static void initManager(BtlTask *task, void *)
{
    constexpr i32 kSetEntry = 616;
    constexpr u32 kSparks = 3;

    gEftClashSpark = EftKind_New<ClashSparkMgr>();
    EftEmit_LoadSet(nullptr, &gEftClashSpark->bind, nullptr, kEmitFromCommonPack, kSetEntry);
    gEftClashSpark->sparks = BtlTask_CreateChildList(task, kSparks, sizeof(ClashSpark));
}

static void updateManager(BtlTask *)
{
    // Once a frame for the bind that the sparks share, not once for each spark.
    EftEmit_BeginFrame(&gEftClashSpark->bind);
}

static void termManager(BtlTask *)
{
    gEftClashSpark = nullptr;
}

const BtlTaskClass gEftClashSparkMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

BtlTask *EftClashSpark_Create(const EftClashSparkReq *request)
{
    // This lives on the stack, so init has to be done with it when the call returns.
    EftClashSparkReq copy = *request;
    return gEftClashSpark ? BtlTaskList_AddTail(gEftClashSpark->sparks, &gEftClashSparkClass, &copy) : nullptr;
}

void EftClashSpark_Stop(BtlTask *task)
{
    if (ClashSpark *spark = EftKind_Get<ClashSpark>(task, gEftClashSparkClass))
        spark->flags |= ClashSpark::kEnds;
}

void EftClashSpark_SetPos(BtlTask *task, const Vec4 *position)
{
    if (ClashSpark *spark = EftKind_Get<ClashSpark>(task, gEftClashSparkClass))
        spark->position = *position;
}
