// What a stunned fighter sees about his head.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/body.h"
#include "effects/fighter/set_effect.h"
#include "effects/fighter/slots.h"
#include "effects/managers.h"
#include "objects/nodes.h"

#include <algorithm>

static constexpr i32 kMostFighters = 10;

struct StunMgr {
    EftEmitBind look;
    Ref<BtlTaskList> effects;
};

static Ref<StunMgr> gEftBodyFx; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr i32 kLook = 575;

    gEftBodyFx = EftKind_New<StunMgr>();
    EftEmit_LoadSet(nullptr, &gEftBodyFx->look, nullptr, kEmitFromCommonPack, kLook);
    const i32 fighters = std::clamp(BtlScene_GetCharCount(), 2, kMostFighters);
    gEftBodyFx->effects = BtlTask_CreateChildList(task, static_cast<u32>(fighters) + 1, sizeof(EftSetEffect));
}

static void updateManager(BtlTask *)
{
    EftEmit_BeginFrame(&gEftBodyFx->look);
}

static void termManager(BtlTask *)
{
    EftEmit_FreeSet(&gEftBodyFx->look);
    gEftBodyFx = nullptr;
}

const BtlTaskClass gEftBodyFxMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

static EftSetEffect *effectOf(const BtlTask *task)
{
    return static_cast<EftSetEffect *>(task->work.get());
}

static void place(EftSetEffect *effect)
{
    BtlCharApi_GetNodePos(effect->actor, kNodeBody, &effect->position);
    EftSetEffect_Aim(effect, kNodeBody, kNodeNeck);
}

static void init(BtlTask *task, void *argument)
{
    constexpr Real kSmallest = 0.5_r;

    const i32 fighter = *static_cast<const i32 *>(argument);
    EftSetEffect *effect = EftSetEffect_Init<EftSetEffect>(task, &gEftBodyFx->look, fighter, kEftStun,
                                                           std::max(BtlScene_GetCharScale(fighter), kSmallest));
    place(effect);
    EftSetEffect_Ask(effect, EftEmitNodes::kStart, kNodeBody);
}

static void update(BtlTask *task)
{
    EftSetEffect *effect = effectOf(task);
    if (BtlScene_IsEffectStopped(effect->actor, effect->effectClass))
        return;
    place(effect);
    EftSetEffect_Run(effect);
    if (EftSetEffect_TestEnd(effect))
        BtlTask_SetDead(task);
}

static void term(BtlTask *task)
{
    effectOf(task)->flags = 0;
    EftCharSlot_Clear(kSlotStun, effectOf(task)->actor, task);
}

static const BtlTaskClass gEftBodyFxClass = {update, init, term, EftSetEffect_PostUpdate, EftSetEffect_Reset, nullptr};

void EftBodyFx_Start(i32 fighter, i32 kind, Real)
{
    if (!gEftBodyFx || fighter >= kMostFighters || kind != 0 || EftCharSlot_Get(kSlotStun, fighter))
        return;
    EftCharSlot_Set(kSlotStun, fighter, BtlTaskList_AddTail(gEftBodyFx->effects, &gEftBodyFxClass, &fighter));
}

void EftBodyFx_Stop(i32 fighter)
{
    EftCharSlot_Tell(kSlotStun, fighter, EftSetEffect::kEnds);
}
