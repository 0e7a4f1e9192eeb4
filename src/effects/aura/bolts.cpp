/*
 * Owns what the bolts of all fighters share and runs one task for each fighter who has them. The
 * manager task sets up the segment list, the textures, the parameter table and the list of fighter
 * tasks; EftBolt_Enable adds a task to that list and EftBolt_Disable only asks it to stop. A
 * stopped task spawns nothing more but goes on until its bolts and flashes are gone. The accessors
 * read the pool without a check, so they may be called only between the manager's init and term.
 */
#include "effects/aura/bolts.h"

#include "battle/fighter.h"
#include "battle/work.h"
#include "cameras/view.h"
#include "effects/aura/bolt.h"
#include "effects/aura/look.h"
#include "effects/managers.h"
#include "effects/particles/pieces.h"
#include "effects/textures.h"
#include "sys/math/matrix_stack.h"

#include <algorithm>

struct BoltTable {
    BoltRow rows[BoltRow::kRows];
};

struct BoltMgr {
    List freeSegments;
    EftTexSet<32> textures, flashTextures;
    Ref<const BoltTable> table;
    Ref<BtlTaskList> fighters;
};

static Ref<BoltMgr> gEftBoltPool; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kSegments = 100; // for each fighter
    constexpr i32 kTable = 4, kTextures = 5, kFlashTextures = 6;

    const u32 fighters = static_cast<u32>(BtlScene_GetCharCount());
    // The pool comes first since the rest is stored in it. Its segments form a single list: two
    // fighters share 200, and neither has a fixed 100.
    gEftBoltPool = EftKind_New<BoltMgr>();
    EftPieces_Init<BoltSegment>(&gEftBoltPool->freeSegments, kSegments * fighters);
    EftTexSet_Load(&gEftBoltPool->textures, BtlScene_GetCommonEntry(kTextures));
    EftTexSet_Load(&gEftBoltPool->flashTextures, BtlScene_GetCommonEntry(kFlashTextures));
    gEftBoltPool->table = EftAura_GetParameters<BoltTable>(kTable);
    gEftBoltPool->fighters = BtlTask_CreateChildList(task, fighters, sizeof(BoltWork));
}

static void updateManager(BtlTask *)
{
    // Each running fighter task asks for the textures again through keepTextures(), paused or not.
    gEftBoltPool->textures.kept = gEftBoltPool->flashTextures.kept = 0;
}

static void termManager(BtlTask *)
{
    gEftBoltPool = nullptr;
}

const BtlTaskClass gEftBoltMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

const BoltRow &EftBolt_GetRow(i32 row)
{
    return gEftBoltPool->table->rows[row];
}

List *EftBolt_GetFreeSegments()
{
    return &gEftBoltPool->freeSegments;
}

u64 EftBolt_GetTexture()
{
    return gEftBoltPool->textures.entries[0].tex0;
}

u64 EftBolt_GetFlashTexture()
{
    return gEftBoltPool->flashTextures.entries[0].tex0;
}

static void keepTextures()
{
    for (EftTexSet<32> *textures : {&gEftBoltPool->textures, &gEftBoltPool->flashTextures})
        EftTexSet_KeepOne(textures, 0, &textures->entries[0], &textures->entries[0]);
}

static BoltWork *workOf(const BtlTask *task)
{
    return static_cast<BoltWork *>(task->work.get());
}

static void readFighter(BoltWork *work)
{
    work->traits = BtlCharApi_ObjGetTraits(work->fighter);
    work->bodyScale = EftAura_GetBodyScale(work->fighter);
}

static void init(BtlTask *task, void *fighter)
{
    BoltWork *work = EftKind_Begin<BoltWork>(task);
    // The argument points to the parameter of EftBolt_Enable, so the number is copied and the
    // pointer not kept.
    work->fighter = *static_cast<const i32 *>(fighter);
    readFighter(work);
}

// Bolts that are over count too, as their segments haven't been given back yet.
i32 EftBolt_IsAny(const BoltWork &work)
{
    return std::ranges::any_of(work.bolts, [](const Bolt &bolt) { return bolt.state != Bolt::kFree; });
}

static bool isOver(const BoltWork &work)
{
    return work.flags & BoltWork::kStops && !EftBolt_IsAny(work) &&
           std::ranges::none_of(work.flashes, [](const BoltFlash &flash) { return flash.isOn; });
}

static void update(BtlTask *task)
{
    BoltWork *work = workOf(task);
    // The stored traits and scale were read from the old model, so a new one makes them stale.
    if (BtlCharApi_IsModelNew(work->fighter))
        readFighter(work);
    // A pause stops spawning, movement and ageing, while the textures are still kept for drawing.
    if (!(gBattleWork.flags & BattleWork::kPaused)) {
        if (!(work->flags & BoltWork::kStops))
            EftBolt_Spawn(work);
        EftBolt_UpdateAll(work);
        EftBolt_UpdateFlashes(work);
        if (isOver(*work)) {
            BtlTask_SetDead(task);
            return;
        }
    }
    keepTextures();
}

static void draw(BtlTask *task, i32)
{
    const BoltWork &work = *workOf(task);
    if (BtlCharApi_IsHidden(work.fighter))
        return;
    const Real opacity = EftAura_GetOpacity(work.fighter, BtlScene_IsCharInView(work.fighter));
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftBolt_DrawAll(work, opacity);
    EftBolt_DrawFlashes(work, opacity);
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    // The manager may have ended first, and the free list with it. Otherwise segments still held
    // go back, or the shared list would run short for later bolts.
    if (!gEftBoltPool)
        return;
    for (Bolt &bolt : workOf(task)->bolts)
        EftPieces_GiveAll(&gEftBoltPool->freeSegments, &bolt.segments);
}

// His next ones may begin before these are gone.
static void reset(BtlTask *task)
{
    // With -1 in its place, find() no longer matches this task to the fighter, so EftBolt_Enable
    // can add a new one at once.
    workOf(task)->fighter = -1;
    BtlTask_SetDead(task);
}

static const BtlTaskClass gEftBoltTaskClass = {update, init, term, nullptr, reset, draw};

static BoltWork *find(i32 fighter)
{
    return gEftBoltPool ? EftAura_FindOf<BoltWork>(gEftBoltPool->fighters, fighter) : nullptr;
}

void EftBolt_Enable(i32 fighter)
{
    if (gEftBoltPool && !find(fighter))
        BtlTaskList_AddTail(gEftBoltPool->fighters, &gEftBoltTaskClass, &fighter);
}

void EftBolt_Disable(i32 fighter)
{
    if (BoltWork *work = find(fighter))
        work->flags |= BoltWork::kStops;
}
