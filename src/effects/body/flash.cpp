#include "effects/body/flash.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/scene.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "effects/primitives.h"
#include "sys/math/vector.h"

#include <algorithm>

// Flashes can wait for the last blows of a rush.
enum RushState : i32 { kNoRush, kRushRuns, kRushIsOver };

struct FlashMgr {
    // Of rush, for each of the two whom the flash concerns: he is in its last blows, and these are seen.
    static constexpr u32 kFinishes[] = {1 << 0, 1 << 1};
    static constexpr u32 kIsSeen[] = {1 << 2, 1 << 3};

    Ref<BtlTaskList> flashes;
    u32 rush;
    RushState rushState;
};

struct Flash {
    enum Step : u8 { kFadesIn, kHolds, kFadesOut };

    EftFlashReq request;
    i32 loser;              // of the clash that it belongs to; -1 for none
    Real frames, allFrames; // of the step: those left, and all
    Real level;             // 0 for the full colour
    i32 heldFrames;
};
static_assert(sizeof(Flash) <= 80);

static Ref<FlashMgr> gEftFlash; // null outside battles

static Flash *flashOf(const BtlTask *task)
{
    return static_cast<Flash *>(task->work.get());
}

static void beginStep(BtlTask *task, Flash::Step step, Real seconds)
{
    task->stage = step;
    flashOf(task)->frames = flashOf(task)->allFrames = seconds * 30.0_r;
}

static void init(BtlTask *task, void *request)
{
    *flashOf(task) = {*static_cast<const EftFlashReq *>(request), -1, 0.0_r, 0.0_r, 1.0_r, 0};
    beginStep(task, Flash::kFadesIn, flashOf(task)->request.fadeIn);
    gEftFlash->rush = 0;
    gEftFlash->rushState = kNoRush;
}

// Counts a frame of the step down. Returns whether it is over.
static bool pass(Flash *flash)
{
    flash->frames = std::max(flash->frames - 1.0_r, 0.0_r);
    return flash->frames <= 0.0_r;
}

static Real getPartLeft(const Flash &flash)
{
    return flash.allFrames > 0.0_r ? flash.frames / flash.allFrames : 0.0_r;
}

static bool isHeldBack(const Flash &flash)
{
    if (flash.request.endsWithRush)
        return false;
    const bool waitsForLoser = flash.loser >= 0 && !BtlCharApi_GetVariant(flash.loser);
    return gEftFlash->rushState == kRushRuns || waitsForLoser;
}

static void hold(BtlTask *task)
{
    constexpr i32 kMostFrames = 180;

    Flash *flash = flashOf(task);
    const bool endsEarly = flash->request.endsWithRush && gEftFlash->rushState == kRushIsOver;
    const bool isOver = endsEarly || (!isHeldBack(*flash) && pass(flash));
    if (++flash->heldFrames >= kMostFrames || isOver)
        beginStep(task, Flash::kFadesOut, flash->request.fadeOut);
}

static void update(BtlTask *task)
{
    Flash *flash = flashOf(task);
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    switch (task->stage) {
    case Flash::kFadesIn: {
        const bool isOver = pass(flash);
        flash->level = getPartLeft(*flash);
        if (isOver)
            beginStep(task, Flash::kHolds, flash->request.hold);
        break;
    }
    case Flash::kHolds:
        hold(task);
        break;
    default:
        if (pass(flash))
            BtlTask_SetDead(task);
        flash->level = 1.0_r - getPartLeft(*flash);
        break;
    }
}

// In a team battle the others fight on meanwhile.
static bool concernsViewer(i32 actor)
{
    const bool isWhole = BtlScene_IsSingleView();
    if (!TagBattle_Active() || (Battle_IsSplitScreen() && isWhole))
        return true;
    const BtlChar *fighter = BtlChar_FindByObjId(actor);
    const i32 seen =
        isWhole ? TagBattle_CameraActor(TagBattle_ViewActor()) : TagBattle_SplitViewActor(BtlScene_IsSecondView());
    return fighter && (seen == fighter->actor || seen == TagBattle_Target(fighter->actor));
}

static void draw(BtlTask *task, i32)
{
    constexpr Vec4 kClear = {255.0_r, 255.0_r, 255.0_r, 0.0_r};

    if (!concernsViewer(flashOf(task)->request.actor))
        return;
    Vec4 colour;
    Vec4_Lerp(&colour, &kClear, &flashOf(task)->request.colour, flashOf(task)->level);
    EftPrim_DrawScreen(colour);
}

static const BtlTaskClass gEftFlashClass = {update, init, nullptr, nullptr, BtlTask_SetDead, draw};

BtlTask *EftFlash_Start(const EftFlashReq *request)
{
    EftFlashReq copy = *request;
    return gEftFlash ? BtlTaskList_AddTail(gEftFlash->flashes, &gEftFlashClass, &copy) : nullptr;
}

static void initManager(BtlTask *task, void *)
{
    gEftFlash = EftKind_New<FlashMgr>();
    gEftFlash->flashes = BtlTask_CreateChildList(task, 1, sizeof(Flash));
}

static void testClash(i32 fighter)
{
    if (!BtlCharApi_HasJustLostClash(fighter))
        return;
    const EftFlashReq lost = {{255.0_r, 255.0_r, 255.0_r, 128.0_r}, 0.5_r, 1.0_r, 0.5_r, 0, fighter};
    if (BtlTask *flash = EftFlash_Start(&lost))
        flashOf(flash)->loser = fighter;
}

// Whoever is outside such a rush makes the one before him forgotten.
static u32 followRush(u32 rush, i32 fighter, i32 side)
{
    const i32 phase = BtlCharApi_IsInRushSequence(fighter) ? BtlCharApi_GetRushFinishPhase(fighter) : -1;
    if (phase < 0)
        return 0;
    if (phase == 1)
        return rush | FlashMgr::kFinishes[side];
    return phase == 2 ? rush | FlashMgr::kIsSeen[side] : rush;
}

static RushState getRushState(u32 *rush, const i32 (&fighters)[2])
{
    constexpr u32 kBothFinish = FlashMgr::kFinishes[0] | FlashMgr::kFinishes[1];
    constexpr u32 kBothAreSeen = FlashMgr::kIsSeen[0] | FlashMgr::kIsSeen[1];

    const u32 finishes = *rush & kBothFinish;
    if (!finishes)
        return kNoRush;
    if (finishes != kBothFinish)
        return BtlCharApi_IsMotionNew(fighters[finishes == FlashMgr::kFinishes[1]]) ? kRushIsOver : kRushRuns;
    for (i32 side = 0; side < 2; side++)
        if (BtlCharApi_IsMotionNew(fighters[side]))
            *rush |= FlashMgr::kIsSeen[side];
    return (*rush & kBothAreSeen) == kBothAreSeen ? kRushIsOver : kRushRuns;
}

static void updateManager(BtlTask *)
{
    const i32 count = BtlScene_GetCharCount();
    for (i32 i = 0; i < count; i++)
        testClash(i);
    if (!gEftFlash->flashes->head)
        return;
    const i32 actor = flashOf(gEftFlash->flashes->head)->request.actor;
    const i32 opponent = BtlCharApi_GetOpponentObjId(actor);
    const i32 fighters[] = {std::min(actor, opponent), std::max(actor, opponent)};
    for (i32 side = 0; side < 2; side++)
        gEftFlash->rush = followRush(gEftFlash->rush, fighters[side], side);
    gEftFlash->rushState = getRushState(&gEftFlash->rush, fighters);
}

static void termManager(BtlTask *)
{
    gEftFlash = nullptr;
}

const BtlTaskClass gEftFlashMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};
