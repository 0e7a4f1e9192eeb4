// Energy that a fighter draws in, with his body or with both hands.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/body.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/set_effect.h"
#include "effects/fighter/slots.h"
#include "objects/nodes.h"

struct AbsorbReq {
    i32 fighter;
    Real scale;
    i32 hand, arm; // nodes; a hand of 0 is the body
};

struct Absorb : EftSetEffect {
    i32 hand, arm;
};
static_assert(sizeof(Absorb) <= 1376);

static Absorb *absorbOf(const BtlTask *task)
{
    return static_cast<Absorb *>(task->work.get());
}

static void place(Absorb *absorb)
{
    constexpr u64 kStartsAgain = 1024;

    if (absorb->hand) {
        BtlCharApi_GetNodePos(absorb->actor, absorb->hand, &absorb->position);
        EftSetEffect_Aim(absorb, absorb->arm, absorb->hand);
        EftSetEffect_Ask(absorb, EftEmitNodes::kFire, kNodeMouth);
        return;
    }
    BtlCharApi_GetNodePos(absorb->actor, kNodeMouth, &absorb->position);
    if (BtlCharApi_ObjTestAttr(absorb->actor, kStartsAgain))
        EftSetEffect_Ask(absorb, EftEmitNodes::kStart, kNodeMouth);
}

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const AbsorbReq *>(argument);
    Absorb *absorb =
        EftSetEffect_Init<Absorb>(task, EftChar_GetBind(task), request->fighter, kEftCharge, request->scale);
    absorb->hand = request->hand;
    absorb->arm = request->arm;
    absorb->direction = {0.0_r, -1.0_r, 0.0_r, 1.0_r};
    place(absorb);
    if (!absorb->hand)
        EftSetEffect_Ask(absorb, EftEmitNodes::kStart, kNodeMouth);
}

static void update(BtlTask *task)
{
    Absorb *absorb = absorbOf(task);
    if (BtlScene_IsEffectStopped(absorb->actor, absorb->effectClass))
        return;
    place(absorb);
    EftSetEffect_Run(absorb);
    if (EftSetEffect_TestEnd(absorb))
        BtlTask_SetDead(task);
}

static void postUpdate(BtlTask *task)
{
    Absorb *absorb = absorbOf(task);
    if (!EftSetEffect_EndFrame(absorb) && absorb->hand)
        absorb->flags |= Absorb::kEnds;
}

static void term(BtlTask *task)
{
    Absorb *absorb = absorbOf(task);
    absorb->flags = 0;
    EftCharSlot_Clear(kSlotAbsorb, absorb->actor, task);
}

static const BtlTaskClass gEftAbsorbClass = {update, init, term, postUpdate, EftSetEffect_Reset, nullptr};

static BtlTask *start(AbsorbReq request)
{
    return BtlTaskList_AddTail(EftChar_GetList(request.fighter, kKindAbsorb), &gEftAbsorbClass, &request);
}

void EftAbsorb_Start(i32 fighter, Real scale)
{
    if (!EftCharSlot_Get(kSlotAbsorb, fighter))
        EftCharSlot_Set(kSlotAbsorb, fighter, start({fighter, scale, 0, 0}));
}

void EftAbsorb_Stop(i32 fighter)
{
    EftCharSlot_Tell(kSlotAbsorb, fighter, Absorb::kEnds);
}

void EftAbsorb_StartHands(i32 fighter, Real scale)
{
    start({fighter, scale, kNodeLeftHand, kNodeLeftElbow});
    start({fighter, scale, kNodeRightHand, kNodeRightElbow});
}
