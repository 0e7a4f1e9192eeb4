// Rush shots: a short shot that, once it has caught the opponent, makes way for a staged sequence of blows.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/aim.h"
#include "effects/fighter/delayed_sounds.h"
#include "effects/maths.h"
#include "effects/model_object.h"
#include "effects/random.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/kinds.h"
#include "effects/shots/staging.h"
#include "objects/nodes.h"
#include "objects/resources.h"
#include "stages/filters/tint.h"
#include "sys/disc_table.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <iterator>

// Small things that rise around the fighter and fly along with the shot.
struct Debris {
    BtlResFiles modelFiles;
    i32 model; // object
    i32 isPlaced, isFlung;
    Real framesLeft; // until it is flung
    Real size;
    Real bobHeight, bobPhase, bobRate;
    Real rise;
    Vec4 position, offset, rotation, spin;
};

struct Rush : EftShotWork {
    static constexpr i32 kDebris = 7;
    static constexpr u32 kConnected = kFirstOwn;
    static constexpr u32 kHolds = kFirstOwn << 1; // its light, since a frame after that
    static constexpr u32 kHasDebris = kFirstOwn << 2;

    EftRushStaging staging;
    Debris debris[kDebris];
};

static constexpr u32 kRushSize = 2752;
static_assert(sizeof(Rush) <= kRushSize);

DISC_TABLE EftDelaySeEntry gEftRushShotSparkTbl[5];

static constexpr Real kTintSeconds = 0.2_r;

static Rush *workOf(const BtlTask *task)
{
    return static_cast<Rush *>(task->work.get());
}

static const EftRushGroup *groupOf(const BtlTask *task)
{
    return static_cast<const EftRushGroup *>(BtlTask_GetParent(task)->work.get());
}

// With debris, and its light goes on around the opponent.
static bool isStorm(const Rush &rush)
{
    constexpr i16 kStorm = 413;
    return rush.slot->parameters->technique == kStorm;
}

static void initGroup(BtlTask *task, void *slot)
{
    EftRush_InitGroup(EftShotGroup_Init<EftRushGroup>(task, slot, kRushSize), static_cast<EftShotSlot *>(slot));
}

static void init(BtlTask *task, void *slot)
{
    Rush *rush = EftShotKind_Init<Rush>(task, slot);
    EftShotKind_TakeSpeed(rush, 1);
    for (Debris &debris : rush->debris) {
        debris.model = EftObj_Create(&debris.modelFiles, isStorm(*rush) ? groupOf(task)->model.get() : nullptr);
        EftObj_SetVisible(debris.model, 0);
    }
}

static void testConnection(Rush *rush)
{
    const i32 actor = EftShotKind_GetActor(rush);
    if (rush->flags & Rush::kConnected || !BtlCharApi_IsRushConnected(actor))
        return;
    EftEmit_StartMarked(rush->bind, &rush->emitters);
    EftTechEvt_RequestStop(actor);
    StgTint_Start(kTintDark, 0, kTintSeconds);
    rush->flags &= ~Rush::kHits;
    rush->flags |= Rush::kConnected;
}

static Real draw(Real most)
{
    return EftRand_Fraction() * most;
}

static Real drawSpin()
{
    const Real first = draw(1.0_r);
    return (first - draw(1.0_r)) * 0.08_r * kPi;
}

// The order of the draws counts, also that of the one which nobody uses.
static void placeDebris(const Rush &rush, Debris *debris, i32 index)
{
    const Real angle = EftMath_WrapAngle(Real(index) / Real(i32{Rush::kDebris}) * kTwoPi);
    debris->position = rush.nodes.slots[EftEmitNodes::kStart].positions[0];
    const Real distance = rush.emitSize * (draw(4.0_r) + 6.0_r);
    debris->offset = {0.0_r, rush.emitSize * (draw(8.0_r) + 3.0_r), distance, 1.0_r};
    Vec3_RotateY(&debris->offset, &debris->offset, angle);
    debris->rotation.x = draw(kPi);
    debris->rotation.y = draw(kPi);
    debris->spin.x = drawSpin();
    debris->spin.y = drawSpin();
    if (index % 4) {
        draw(4.0_r);
        debris->framesLeft = draw(3.0_r);
    }
    debris->size = index % 2 ? draw(0.25_r) + 0.25_r : draw(0.4_r) + 0.5_r;
    debris->bobHeight = draw(0.2_r) + 0.3_r;
    debris->bobPhase = draw(kPi);
    debris->bobRate = (draw(0.05_r) + 0.05_r) * kPi;
    debris->rise = (draw(0.5_r) + 1.0_r) * 0.2_r;
    debris->isPlaced = 1;
}

static void fling(Debris *debris)
{
    Vec3_Scale(&debris->offset, &debris->offset, 3.0_r);
    debris->spin.x *= draw(0.1_r) + 1.1_r;
    debris->spin.y *= draw(0.1_r) + 1.1_r;
    debris->bobHeight = draw(0.4_r) + 0.4_r;
    debris->bobRate = (draw(0.1_r) + 0.05_r) * kPi;
    debris->isFlung = 1;
}

static void moveDebris(const Rush &rush, Debris *debris, i32 index, bool isLaunched)
{
    if (!isLaunched) {
        if (!debris->isPlaced)
            placeDebris(rush, debris, index);
        debris->offset.y -= debris->rise;
    } else if (debris->framesLeft > 0.0_r) {
        debris->framesLeft -= 1.0_r;
    } else {
        if (!debris->isFlung)
            fling(debris);
        Vec3_Add(&debris->position, &debris->position, &rush.path.velocity);
    }
}

static void showDebris(Debris *debris)
{
    Vec4 place;
    Vec3_Add(&place, &debris->position, &debris->offset);
    place.y += Mathf_Sin(debris->bobPhase) * debris->bobHeight;
    debris->bobPhase = EftMath_WrapAngle(debris->bobPhase + debris->bobRate);
    debris->rotation.x = EftMath_WrapAngle(debris->rotation.x + debris->spin.x);
    debris->rotation.y = EftMath_WrapAngle(debris->rotation.y + debris->spin.y);
    Mtx world;
    Mtx_StoreIdentity(&world);
    Mtx_ScaleDiagUniform(&world, &world, debris->size);
    Mtx_RotateXYZ(&world, &world, &debris->rotation);
    Mtx_Translate(&world, &world, &place);
    EftObj_SetMtx(debris->model, &world);
}

static void updateDebris(BtlTask *task)
{
    Rush *rush = workOf(task);
    if (!(rush->flags & Rush::kHasDebris))
        return;
    const bool isConnected = rush->flags & Rush::kConnected;
    for (i32 i = 0; i < Rush::kDebris; i++) {
        Debris *debris = &rush->debris[i];
        moveDebris(*rush, debris, i, task->stage != kStepWaits);
        if (!isConnected)
            showDebris(debris);
        EftObj_SetVisible(debris->model, !isConnected);
    }
}

// The shot's light is where the blows come from, or whom they meet.
static void stage(BtlTask *task)
{
    Rush *rush = workOf(task);
    const i32 actor = EftShotKind_GetActor(rush), opponent = EftShotKind_GetOpponent(rush);
    rush->path.head = isStorm(*rush) ? EftShot_GetNode(opponent, kNodeBody) : EftShot_GetNode(actor, kNodeMouth);
    EftAim_GetDir(&rush->direction, &rush->nodes.slots[EftEmitNodes::kFire].positions[0], actor);
    EftRush_UpdateBlur(&rush->staging, rush->slot, 32, 64);
    EftRush_UpdateStreaks(&rush->staging, rush->slot);
    EftRush_UpdateFlash(rush->slot, 0);
    if (EftShot_TestBits(opponent, kEventCue3))
        EftDelaySe_Start(actor, gEftRushShotSparkTbl, std::size(gEftRushShotSparkTbl));
}

static void runEmitters(Rush *rush)
{
    if (!isStorm(*rush))
        EftShotKind_RunEmitters(rush);
    else if (rush->flags & Rush::kHolds)
        EftShotKind_RunHoldingEmitters(rush, &rush->path.head);
    else
        EftShotKind_RunEmitters(rush, nullptr, Rush::kTimerRuns);
    if (rush->flags & Rush::kConnected)
        rush->flags |= Rush::kHolds;
}

static void update(BtlTask *task)
{
    Rush *rush = workOf(task);
    if (!EftShotKind_Begin(task))
        return;
    testConnection(rush);
    const bool isConnected = rush->flags & Rush::kConnected;
    if (isConnected)
        EftRush_StartCamera(&rush->staging, groupOf(task), rush->slot);
    if (rush->debris[0].model >= 0 && EftShotKind_TestBits(rush, kEventStart))
        rush->flags |= Rush::kHasDebris;
    EftShotKind_Fly(task);
    updateDebris(task);
    if (isConnected)
        stage(task);
    EftShotKind_TestCancel(rush);
    runEmitters(rush);
    EftShotKind_UpdateSpeed(rush);
    if (rush->flags & Rush::kEnding && !(rush->flags & Rush::kEnded))
        EftRush_StopCamera(&rush->staging, rush->slot);
    if (EftShotKind_UpdateEnd(task))
        EftShotKind_AddHit(task);
}

static void postUpdate(BtlTask *task)
{
    if (EftShotKind_BeginPost(task))
        EftShotKind_TakeStrike(task);
}

static void term(BtlTask *task)
{
    Rush *rush = workOf(task);
    if (rush->flags & Rush::kConnected)
        StgTint_Start(kTintDark, 1, kTintSeconds);
    EftRush_StopStreaks(&rush->staging);
    for (const Debris &debris : rush->debris)
        EftObj_Destroy(debris.model);
    EftShotKind_Term(task);
}

const BtlTaskClass gEftRushShotMgrClass = {
    EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftRushShotClass = {update, init, term, postUpdate, EftShotKind_Reset, nullptr};
