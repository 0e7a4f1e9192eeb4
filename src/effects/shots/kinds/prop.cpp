// Shots that throw a thing. The fighter holds it up from the start on, or it appears when he throws it.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/effect_class.h"
#include "effects/hits.h"
#include "effects/maths.h"
#include "effects/model_object.h"
#include "effects/shots/kinds.h"
#include "effects/shots/manager.h"
#include "effects/shots/skeleton.h"
#include "objects/resources.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

struct PropGroup : EftShotGroup {
    Ref<u8> model;
};

struct PropLook {
    static constexpr u32 kIsHeldUp = 1, kTurnsRound = 2, kBobs = 4;

    i16 technique;
    u32 flags;
    Real heldSize, size;
};

struct Prop : EftShotWork {
    static constexpr u32 kVisible = kFirstOwn;
    static constexpr u32 kHeld = kFirstOwn << 1;
    static constexpr u32 kThrown = kFirstOwn << 2;
    static constexpr u32 kWaits = kFirstOwn << 3; // for the end of his motion

    PropLook look;
    BtlResFiles modelFiles;
    i32 model; // object; -1 for none
    Vec4 position, offset;
    Real bobHeight, bobPhase, bobRate;
};

static constexpr u32 kPropSize = 1584;
static_assert(sizeof(Prop) <= kPropSize);

// He throws what he wears, and has it again after the shot.
static constexpr i16 kOwnThing = 410;

static Prop *workOf(const BtlTask *task)
{
    return static_cast<Prop *>(task->work.get());
}

static bool isOwnThing(const Prop &prop)
{
    return prop.slot->parameters->technique == kOwnThing;
}

static void initGroup(BtlTask *task, void *argument)
{
    constexpr i32 kModel = 1;

    const auto *slot = static_cast<const EftShotSlot *>(argument);
    PropGroup *group = EftShotGroup_Init<PropGroup>(task, argument, kPropSize);
    group->model = BtlScene_GetPackEntry(slot->pack, kModel);
    if (slot->parameters->technique == kOwnThing)
        group->model = BtlScene_GetPackEntry(group->model, BtlCharApi_GetCostume(slot->fighter) + 1);
}

static PropLook getLook(i16 technique)
{
    constexpr PropLook kLooks[] = {
        {357, PropLook::kIsHeldUp | PropLook::kBobs, 0.4_r, 1.0_r},
        {358, PropLook::kIsHeldUp, 0.6_r, 1.0_r},
        {kOwnThing, PropLook::kTurnsRound, 1.0_r, 1.0_r},
        {503, PropLook::kIsHeldUp, 1.0_r, 1.0_r},
        {504, PropLook::kTurnsRound, 3.0_r, 1.0_r},
        {505, PropLook::kTurnsRound, 2.0_r, 1.0_r},
        {705, PropLook::kIsHeldUp | PropLook::kTurnsRound, 1.0_r, 5.0_r},
    };

    const PropLook *look = std::ranges::find(kLooks, technique, &PropLook::technique);
    return look == std::end(kLooks) ? PropLook{} : *look;
}

static void init(BtlTask *task, void *slot)
{
    Prop *prop = EftShotKind_Init<Prop>(task, slot);
    EftShotKind_TakeSpeed(prop, 0);
    prop->look = getLook(prop->slot->parameters->technique);
    if (prop->look.flags & PropLook::kBobs) {
        prop->bobRate = (BtlScene_RandF() * 0.1_r + 0.05_r) * kPi;
        prop->bobHeight = BtlScene_RandF() * 0.4_r + 0.4_r;
    }
    prop->model =
        EftObj_Create(&prop->modelFiles, static_cast<const PropGroup *>(BtlTask_GetParent(task)->work.get())->model);
    EftObj_SetVisible(prop->model, 0);
}

static void launch(BtlTask *task)
{
    EftShotKind_Launch(task);
    if (isOwnThing(*workOf(task)))
        BtlCharApi_ObjSetPart5(EftShotKind_GetActor(workOf(task)), 1);
}

static void testHold(Prop *prop)
{
    const bool isHeldUp = prop->look.flags & PropLook::kIsHeldUp;
    if (EftShotKind_TestBits(prop, kEventStart))
        prop->flags |= isHeldUp ? Prop::kHeld | Prop::kVisible : Prop::kHeld;
    if (EftShotKind_TestBits(prop, kEventFire)) {
        prop->flags &= ~Prop::kHeld;
        prop->flags |= isHeldUp ? Prop::kThrown : Prop::kThrown | Prop::kVisible;
    }
    if (prop->flags & Prop::kEnding)
        prop->flags &= ~Prop::kVisible;
}

static void updateProp(Prop *prop)
{
    testHold(prop);
    if (prop->flags & Prop::kThrown) {
        prop->position = prop->path.head;
    } else if (prop->flags & Prop::kHeld) {
        prop->position = prop->nodes.slots[EftEmitNodes::kStart].positions[0];
        prop->bobPhase += prop->bobRate;
        prop->offset.y += Mathf_Cos(prop->bobPhase) * prop->bobHeight;
    }
    if (!(prop->flags & Prop::kVisible))
        return;
    Mtx world;
    Mtx_StoreIdentity(&world);
    Mtx_ScaleDiagUniform(&world, &world, prop->flags & Prop::kThrown ? prop->look.size : prop->look.heldSize);
    if (prop->look.flags & PropLook::kTurnsRound)
        Mtx_RotateY(&world, &world, kPi);
    Mtx_RotateX(&world, &world, EftMath_WrapAngle(Mathf_Asin(-prop->direction.y)));
    Mtx_RotateY(&world, &world, EftMath_WrapAngle(Port_atan2f(prop->direction.x, prop->direction.z)));
    Mtx_Translate(&world, &world, &prop->offset);
    Mtx_Translate(&world, &world, &prop->position);
    EftObj_SetMtx(prop->model, &world);
}

// He gets his thing back only after the motion that shows him without it, which a hit can cut off.
static bool waitsForFighter(Prop *prop)
{
    const bool isOver =
        prop->flags & Prop::kEnding && (prop->flags & Prop::kFastEnd || prop->endTimer + 1.0_r >= prop->endFrames);
    if (!isOwnThing(*prop) || !isOver || prop->flags & Prop::kEnded)
        return false;
    const i32 actor = EftShotKind_GetActor(prop);
    if (prop->flags & Prop::kWaits)
        return BtlCharApi_ObjShowsPart3(actor) && (BtlCharApi_IsInTechnique(actor) || BtlCharApi_IsInSkill(actor));
    prop->flags |= Prop::kWaits;
    if (prop->slot->parameters->kind != EftShotParam::kSkill)
        BtlCharApi_SetBeamFired(actor);
    return true;
}

static void update(BtlTask *task)
{
    Prop *prop = workOf(task);
    if (!EftShotKind_Begin(task))
        return;
    EftShot_PlayFireSound(prop->slot);
    EftShotKind_Fly(task, {launch});
    EftShotKind_TestCancel(prop);
    EftShotKind_RunEmitters(prop);
    updateProp(prop);
    EftShotKind_UpdateBlur(prop, &prop->direction);
    if (waitsForFighter(prop))
        return;
    if (EftShotKind_UpdateEnd(task))
        EftShotKind_AddHit(task);
}

static void postUpdate(BtlTask *task)
{
    Prop *prop = workOf(task);
    const bool isVisible =
        prop->flags & Prop::kVisible && !BtlScene_IsEffectHidden(EftShotKind_GetActor(prop), kEftShot);
    EftObj_SetVisible(prop->model, isVisible);
    if (!EftShotKind_BeginPost(task))
        return;
    if (task->tag & kContactFighter)
        EftEmit_StartMarked(prop->bind, &prop->emitters);
    EftShotKind_TakeResult(task);
}

static void term(BtlTask *task)
{
    const Prop *prop = workOf(task);
    EftObj_Destroy(prop->model);
    if (isOwnThing(*prop))
        BtlCharApi_ObjSetPart5(EftShotKind_GetActor(prop), 0);
    if (!(prop->flags & Prop::kWaits)) // else the fighter knows already
        EftShotKind_Term(task);
}

const BtlTaskClass gEftPropShotMgrClass = {
    EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftPropShotClass = {update, init, term, postUpdate, EftShotKind_Reset, nullptr};
