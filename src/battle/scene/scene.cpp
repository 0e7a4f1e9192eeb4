/*
 * Builds, runs and tears down the tree of effect tasks. A root task creates one child task for
 * each wanted layer, and the scene's work, shared by all functions here, keeps the tasks by layer.
 * In a frame, the update comes first, then the later pass over hits, then drawing for each view.
 * Initialization must come before all of this, and termination frees the work last, as the reset
 * before it still needs it.
 */
#include "battle/scene.h"

#include "battle/fighter.h"
#include "battle/scene/work.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "effects/camera.h"
#include "effects/clip.h"
#include "effects/fighter/tasks.h"
#include "effects/hits.h"
#include "effects/layers.h"
#include "effects/sprite_animations.h"
#include "effects/textures.h"
#include "objects/pool.h"
#include "stages/effects/surfaces.h"
#include "stages/stage.h"
#include "stages/water/reactions.h"
#include "sys/heap.h"

#include <bit>

Ref<BtlSceneWork> gBtlScene;

static const BtlTaskClass *classOf(BtlSceneLayer layer)
{
    switch (layer) {
    case kLayerEffects:
        return &gEftLayer3Class;
    case kLayerCharacters:
        return &gEftCharRootClass;
    case kLayerShots:
        return &gEftShotMgrClass;
    case kLayerStage:
        return &gEftStageClass;
    default:
        return &gEftBurstLayerClass;
    }
}

static Ref<BtlTask> *taskOf(BtlSceneLayer layer)
{
    // The layer's bit number is its index: kLayerShots is 0x4, so its task is at 2. The argument
    // must be a single bit.
    return &gBtlScene->layers[std::countr_zero(static_cast<u32>(layer))];
}

static void initRoot(BtlTask *task, void *)
{
    // This is the order of the tasks in the list, which differs from the order of the bits that
    // taskOf uses as indices.
    constexpr BtlSceneLayer kOrder[] = {kLayerStage, kLayerShots, kLayerCharacters, kLayerEffects, kLayerBurst};

    // The group is kept because the stage layer is later added to it again on its own.
    gBtlScene->group = BtlTask_CreateChildList(task, BtlSceneWork::kLayers, 0);
    for (const BtlSceneLayer layer : kOrder)
        if (gBtlScene->kinds & layer)
            *taskOf(layer) = BtlTaskList_AddTail(gBtlScene->group, classOf(layer), nullptr);
}

static const BtlTaskClass gBtlSceneRootClass = {nullptr, initRoot, nullptr, nullptr, nullptr, nullptr};

void BtlScene_Init(i32 layers)
{
    gBtlScene = Heap_New<BtlSceneWork>();
    // The root task reads kinds when it is initialized, so this has to be set before that task is
    // added below.
    gBtlScene->kinds = layers ? layers : i32{kLayersAll};
    gBtlScene->fighters = TagBattle_Count();
    gBtlScene->isSingleView = !Battle_IsSplitScreen();
    BtlPool_Init(0);
    EftVram_Init();
    EftHit_Init();
    EftCam_Init();
    EftSprAnim_InitPool();
    gBtlScene->root = BtlTaskList_CreateRoot(1, 0);
    BtlTaskList_AddTail(gBtlScene->root, &gBtlSceneRootClass, nullptr);
}

static void clearRequests()
{
    EftCam_Clear();
    gBtlScene->isStageChangeRequested = 0;
    // A seed of 0 does not get stuck: the next number from it is 4096. Every run of this starts
    // the same sequence again.
    gBtlScene->seed = 0;
}

void BtlScene_Term()
{
    // The reset needs both the root and the work, so it comes before either is gone.
    BtlScene_Reset(kResetAll);
    BtlTaskList_DestroyRoot();
    EftHit_Term();
    EftCam_Term();
    EftVram_Term();
    EftSprAnim_TermPool();
    BtlPool_Term();
    Heap_Free(gBtlScene);
    gBtlScene = nullptr;
}

void BtlScene_Reset(i32 kind)
{
    // Indexed by kind, without a check, so kind must be 0 to 4; kResetRound, for example, selects
    // 0x2000.
    constexpr u32 kTags[] = {0, 0, 0x800, 0x1000, 0x2000};

    clearRequests();
    BtlTaskList_Reset(gBtlScene->root, kTags[kind]);
    if (kind == kResetAll)
        EftHit_Clear();
}

void BtlScene_ResetFighter(i32 fighter)
{
    // In a tag battle the seed and a requested stage change survive, as they are shared with the
    // fighters who go on. Otherwise both are cleared.
    if (TagBattle_Active())
        EftCam_StopFor(fighter); // what others have begun goes on
    else
        clearRequests();
    BtlTaskList_Reset(gBtlScene->root, BtlTask_GetFighterTag(fighter));
}

static void updateScales()
{
    constexpr Real kUsualHeight = Real::fromBits(0x419ACCCC);

    // With the stage layer alone, the fighters are not asked for their heights and the scales stay
    // as they are.
    if (gBtlScene->kinds == kLayerStage)
        return;
    // A fighter who is being changed keeps his last scale until he is ready. Twice the usual
    // height gives a scale of 2.
    for (i32 fighter = 0; fighter < gBtlScene->fighters; fighter++)
        if (BtlCharApi_IsFighter(fighter) && !BtlCharApi_IsChanging(fighter))
            gBtlScene->scales[fighter] = BtlCharApi_GetHeight(fighter) / kUsualHeight;
}

void BtlScene_Update()
{
    EftHit_BeginFrame();
    EftCam_Update();
    // Scales are renewed before the tasks run, so that effects updated in this frame see the
    // current size.
    updateScales();
    BtlTaskList_Update(gBtlScene->root);
    EftHit_ClampToStage();
}

void BtlScene_PostUpdate()
{
    EftHit_UpdateResults();
    BtlTaskList_PostUpdate(gBtlScene->root);
    // The list is fetched after the tasks' later pass, and impacts are spawned once the water has
    // handled its records.
    const EftHitList *list = EftHit_GetList();
    for (i32 i = 0; i < list->count; i++)
        EftWater_UpdateBlast(&list->records[i]);
    EftHit_SpawnImpacts();
}

void BtlScene_Draw(i32 uploads)
{
    // The frame's first view passes uploads and is view 0; a call without them is view 1.
    gBtlScene->view = !uploads;
    if (uploads) {
        EftSurf_BuildPalettes();
        if (BtlStage_IsReady())
            EftVram_UploadAll();
        // This runs even when the stage was not ready and the upload was skipped.
        EftVram_Reset();
    }
    EftGfx_UpdateClipPlanes();
    BtlTaskList_Draw(gBtlScene->root);
}

void BtlScene_SetSingleView(i32 single)
{
    gBtlScene->isSingleView = single;
}

void BtlScene_CreateStageLayer()
{
    Ref<BtlTask> *task = taskOf(kLayerStage);
    // Added at the head, the stage is again the first layer, as initRoot had placed it. An
    // existing task is kept, so a second call does nothing.
    if (!*task)
        *task = BtlTaskList_AddHead(gBtlScene->group, &gEftStageClass, nullptr);
}

void BtlScene_FreeStageLayer()
{
    constexpr i32 kPool = 2;

    Ref<BtlTask> *task = taskOf(kLayerStage);
    BtlPool_SetCurrent(kPool);
    if (*task)
        BtlTask_Kill(*task);
    *task = nullptr;
    // The pool is emptied only after the task in it has been killed.
    BtlPool_Reset(kPool);
}

void BtlScene_CreateChar(i32 fighter)
{
    EftShot_CreateChar(fighter);
    EftChar_Create(fighter);
}

void BtlScene_FreeChar(i32 fighter)
{
    // The reverse of the order in BtlScene_CreateChar.
    EftChar_Kill(fighter);
    EftShot_DestroyChar(fighter);
}

i32 BtlScene_GetCharCount()
{
    return gBtlScene->fighters;
}

Real BtlScene_GetCharScale(i32 fighter)
{
    // A number outside the fighters, such as -1, gets the neutral scale 1.
    return fighter >= 0 && fighter < gBtlScene->fighters ? gBtlScene->scales[fighter] : 1.0_r;
}
