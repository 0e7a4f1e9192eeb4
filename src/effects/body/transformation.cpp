// The light in which a fighter changes his form. It gathers about him; then a flash hides the change, and what follows
// comes out of the flash.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/set_effect.h"
#include "effects/fighter/transform.h"
#include "effects/managers.h"
#include "objects/animation.h"
#include "objects/nodes.h"
#include "stages/effects/stage_effects.h"
#include "stages/filters/tint.h"
#include "stages/filters/warp.h"
#include "sys/math/vector.h"

#include <iterator>

// Kinds of transformations. The first group begins at once, the others wait for events of the fighter's motion.
enum TransformKind : i32 { kPartner1 = 2, kPartner2, kFlashesTwice, kShowsPicture, kFollowsMotion };

struct Transformation : EftSetEffect {
    static constexpr u32 kMayFlash = kFirstOwn, kIsBright = kFirstOwn << 1, kHasPlace = kFirstOwn << 2,
                         kPictureIsOn = kFirstOwn << 3, kStaysAtMouth = kFirstOwn << 4;
    enum Stage : u8 { kGathers, kFlashes, kIsDone };

    i32 kind;
    i32 flashFrame;
};

struct TransformMgr {
    static constexpr i32 kLooks = 8;

    EftEmitBind looks[kLooks];
    Ref<BtlTaskList> effects;
    Ref<BtlTask> current; // null for none; one that only fades doesn't count
};

struct TransformReq {
    i32 fighter;
    i32 kind;
};

static Ref<TransformMgr> gEftTransform; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr i32 kEntries[TransformMgr::kLooks] = {402, 426, 448, 449, 459, 486, 508, 535};
    constexpr u32 kEffects = 2;

    gEftTransform = EftKind_New<TransformMgr>();
    for (i32 i = 0; i < TransformMgr::kLooks; i++)
        EftEmit_LoadSet(nullptr, &gEftTransform->looks[i], nullptr, kEmitFromCommonPack, kEntries[i]);
    gEftTransform->effects = BtlTask_CreateChildList(task, kEffects, sizeof(Transformation));
}

static void updateManager(BtlTask *)
{
    for (EftEmitBind &look : gEftTransform->looks)
        EftEmit_BeginFrame(&look);
}

static void termManager(BtlTask *)
{
    for (EftEmitBind &look : gEftTransform->looks)
        EftEmit_FreeSet(&look);
    gEftTransform = nullptr;
}

const BtlTaskClass gEftTransformMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

static Transformation *effectOf(const BtlTask *task)
{
    return static_cast<Transformation *>(task->work.get());
}

static void init(BtlTask *task, void *argument)
{
    constexpr i32 kLookOf[] = {0, 1, 1, 1, 1, 2, 3, 4, 5, 6, 7};

    const auto &[fighter, kind] = *static_cast<const TransformReq *>(argument);
    auto *effect = EftSetEffect_Init<Transformation>(task, &gEftTransform->looks[kLookOf[kind]], fighter,
                                                     kEftTransformation, EftChar_GetBodyScale(fighter));
    effect->kind = kind;
    effect->direction = {0.0_r, -1.0_r, 0.0_r, 1.0_r};
    BtlCharApi_GetNodePos(fighter, kNodeBody, &effect->position);
    if (kind < kPartner1 || kind > kFollowsMotion)
        EftSetEffect_Ask(effect, EftEmitNodes::kStart, kNodeBody);
}

// Two fighters do it together, and one of their motions says when.
static void waitForPlace(Transformation *effect, EftEmitNodes::Slot slot)
{
    if (effect->flags & Transformation::kHasPlace)
        return;
    for (const i32 object : {effect->actor, BtlCharApi_GetPartnerObjId(effect->actor)}) {
        if (!BtlCharApi_ObjTestAttr(object, BtlMotionEvent::kCue1))
            continue;
        effect->flags |= Transformation::kHasPlace;
        BtlCharApi_GetNodePos(object, kNodeMouth, &effect->position);
        EftSetEffect_AskHere(effect, slot);
        return;
    }
}

static void switchPicture(Transformation *effect)
{
    if (BtlCharApi_ObjTestAttr(effect->actor, BtlMotionEvent::kCue3))
        effect->flags ^= Transformation::kPictureIsOn;
    BtlCharApi_GetNodePos(effect->actor, kNodeMouth, &effect->position);
}

static void shootFrom(Transformation *effect, i32 node)
{
    Mtx placing;
    BtlCharApi_GetNodeMtx(effect->actor, node, &placing);
    Vec3_Scale(&effect->direction, &placing.row[2], -1.0_r);
    Vec3_Normalize(&effect->direction, &effect->direction);
    effect->direction.w = 1.0_r;
    effect->flags |= Transformation::kStaysAtMouth;
}

static void followMotion(Transformation *effect)
{
    struct Cue {
        u64 event;
        EftEmitNodes::Slot slot;
        i32 node; // -1: the event names it
    };
    static constexpr Cue kCues[] = {{BtlMotionEvent::kBegins, EftEmitNodes::kStart, -1},
                                    {BtlMotionEvent::kFires, EftEmitNodes::kFire, -1},
                                    {BtlMotionEvent::kCue1, EftEmitNodes::kCue1, kNodeNeck},
                                    {BtlMotionEvent::kCue2, EftEmitNodes::kCue2, -1}};

    for (const Cue &cue : kCues) {
        if (!BtlCharApi_ObjTestAttr(effect->actor, cue.event))
            continue;
        const i32 node = cue.node < 0 ? BtlCharApi_ObjGetAttrKind(effect->actor, cue.event) : cue.node;
        EftSetEffect_Ask(effect, cue.slot, node);
        if (cue.slot == EftEmitNodes::kFire)
            shootFrom(effect, node);
    }
    if (effect->flags & Transformation::kStaysAtMouth)
        BtlCharApi_GetNodePos(effect->actor, kNodeMouth, &effect->position);
}

static void place(Transformation *effect)
{
    switch (effect->kind) {
    case kPartner1:
        waitForPlace(effect, EftEmitNodes::kCue1);
        break;
    case kPartner2:
        waitForPlace(effect, EftEmitNodes::kCue2);
        break;
    case kShowsPicture:
        switchPicture(effect);
        break;
    case kFollowsMotion:
        followMotion(effect);
        break;
    default:
        BtlCharApi_GetNodePos(effect->actor, kNodeBody, &effect->position);
        break;
    }
}

static void brighten(Transformation *effect)
{
    if (effect->kind == kFlashesTwice)
        EftSetEffect_Ask(effect, EftEmitNodes::kCue1, kNodeBody);
    else if (effect->kind == kFollowsMotion)
        EftEmit_KillAll(effect->bind, &effect->emitters);
    EftStage_SetDrawOn(0);
    StgTint_Start(kTintWhite, 0, 0.0_r);
    BtlCharApi_ObjSetBlack(effect->actor);
    effect->flags |= Transformation::kIsBright;
}

static void darken(Transformation *effect)
{
    StgTint_Start(kTintWhite, 1, 0.0_r);
    BtlCharApi_ObjClearBlack(effect->actor);
    ScrWarpReq ripple{effect->actor, {}, 0.6_r, 10.0_r, 50.0_r, 10.0_r, 0.4_r};
    BtlCharApi_GetNodePos(effect->actor, kNodeBody, &ripple.position);
    for (i32 i = 0; i < 2; i++)
        ScrWarp_Spawn(&ripple);
    effect->flags &= ~Transformation::kIsBright;
}

static void flash(BtlTask *task, Transformation *effect)
{
    constexpr i32 kFlashFrames = 10;

    if (task->stage == Transformation::kGathers && effect->flags & Transformation::kMayFlash) {
        brighten(effect);
        task->stage = Transformation::kFlashes;
    } else if (task->stage == Transformation::kFlashes && ++effect->flashFrame > kFlashFrames) {
        darken(effect);
        EftSetEffect_Ask(effect, EftEmitNodes::kFire, kNodeBody);
        task->stage = Transformation::kIsDone;
    }
}

static void update(BtlTask *task)
{
    Transformation *effect = effectOf(task);
    if (!BtlScene_IsEffectStopped(effect->actor, effect->effectClass)) {
        place(effect);
        flash(task, effect);
        EftSetEffect_Run(effect);
        if (EftSetEffect_TestEnd(effect))
            BtlTask_SetDead(task);
    }
    if (effect->kind == kShowsPicture)
        EftStage_UpdateSprite();
}

static void draw(BtlTask *task, i32)
{
    const Transformation *effect = effectOf(task);
    if (effect->flags & Transformation::kPictureIsOn)
        EftStage_DrawSprite(&effect->position);
}

static void term(BtlTask *task)
{
    Transformation *effect = effectOf(task);
    if (effect->flags & Transformation::kIsBright)
        darken(effect);
    EftStage_SetDrawOn(1);
    effect->flags = 0;
    if (gEftTransform && gEftTransform->current == task)
        gEftTransform->current = nullptr;
}

static const BtlTaskClass gEftTransformClass = {
    update, init, term, EftSetEffect_PostUpdate, EftSetEffect_Reset, draw,
};

static Transformation *getCurrent()
{
    return gEftTransform && gEftTransform->current ? effectOf(gEftTransform->current) : nullptr;
}

void EftTransform_Start(i32 fighter, i32 set)
{
    TransformReq request{fighter, set};
    if (gEftTransform && !getCurrent())
        gEftTransform->current = BtlTaskList_AddTail(gEftTransform->effects, &gEftTransformClass, &request);
}

i32 EftTransform_OwnedBy(i32 fighter)
{
    const Transformation *effect = getCurrent();
    return effect && effect->actor == fighter;
}

void EftTransform_Flash()
{
    if (Transformation *effect = getCurrent())
        effect->flags |= Transformation::kMayFlash;
}

void EftTransform_End()
{
    Transformation *effect = getCurrent();
    if (!effect)
        return;
    effect->flags |= Transformation::kEnds;
    gEftTransform->current = nullptr;
}
