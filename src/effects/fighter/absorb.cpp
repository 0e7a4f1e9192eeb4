// Energy that a fighter draws in, with his body or with both hands.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/body.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/set_effect.h"
#include "effects/fighter/slots.h"
#include "objects/animation.h"
#include "objects/nodes.h"

struct AbsorbReq {
    i32 fighter;
    Real scale;
    i32 usesHands;
};

// With usesHands the base effect sits at the left hand and its second half at the right; otherwise
// only the first half is run, at the mouth.
struct Absorb : EftPairEffect {
    i32 usesHands;
};
static_assert(sizeof(Absorb) <= 2144);

static Absorb *absorbOf(const BtlTask *task)
{
    return static_cast<Absorb *>(task->work.get());
}

static void placeAtHands(Absorb *absorb)
{
    // The aim is written to direction, so the right hand's result has to be copied to
    // otherDirection before the left hand's overwrites it. In another order both hands would share
    // one direction.
    EftSetEffect_Aim(absorb, kNodeRightElbow, kNodeRightHand);
    absorb->otherDirection = absorb->direction;
    EftSetEffect_Aim(absorb, kNodeLeftElbow, kNodeLeftHand);
    BtlCharApi_GetNodePos(absorb->actor, kNodeLeftHand, &absorb->position);
    BtlCharApi_GetNodePos(absorb->actor, kNodeRightHand, &absorb->otherPosition);
    EftSetEffect_Ask(absorb, EftEmitNodes::kFire, kNodeMouth);
}

// Runs once in init and then at each update that is not stopped, so the effect follows the moving
// nodes.
static void place(Absorb *absorb)
{
    if (absorb->usesHands) {
        placeAtHands(absorb);
        return;
    }
    BtlCharApi_GetNodePos(absorb->actor, kNodeMouth, &absorb->position);
    // The body form asks for its start emitters again whenever the motion raises this event.
    if (BtlCharApi_ObjTestAttr(absorb->actor, BtlMotionEvent::kFires))
        EftSetEffect_Ask(absorb, EftEmitNodes::kStart, kNodeMouth);
}

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const AbsorbReq *>(argument);
    Absorb *absorb =
        EftPairEffect_Init<Absorb>(task, EftChar_GetBind(task), request->fighter, kEftCharge, request->scale);
    // Has to be set before place, which chooses between the two forms by it.
    absorb->usesHands = request->usesHands;
    // Only the body form keeps this direction; placeAtHands replaces it at once.
    absorb->direction = {0.0_r, -1.0_r, 0.0_r, 1.0_r};
    place(absorb);
    if (!absorb->usesHands)
        EftSetEffect_Ask(absorb, EftEmitNodes::kStart, kNodeMouth);
}

static void update(BtlTask *task)
{
    Absorb *absorb = absorbOf(task);
    // A stopped effect does not test its end either, so one told to end waits until time goes on.
    if (BtlScene_IsEffectStopped(absorb->actor, absorb->effectClass))
        return;
    place(absorb);
    EftSetEffect_Run(absorb);
    if (absorb->usesHands)
        EftPairEffect_RunOther(absorb);
    if (EftSetEffect_TestEnd(absorb))
        BtlTask_SetDead(task);
}

static void postUpdate(BtlTask *task)
{
    Absorb *absorb = absorbOf(task);
    // The hand form is in no slot and cannot be told to stop, so it ends itself once nothing of it
    // is left alive. The body form goes on until EftAbsorb_Stop.
    if (!EftPairEffect_EndFrame(absorb) && absorb->usesHands)
        absorb->flags |= Absorb::kEnds;
}

static void term(BtlTask *task)
{
    Absorb *absorb = absorbOf(task);
    absorb->flags = 0;
    EftCharSlot_Clear(kSlotAbsorb, absorb->actor, task);
}

static const BtlTaskClass gEftAbsorbClass = {update, init, term, postUpdate, EftPairEffect_Reset, nullptr};

static BtlTask *start(AbsorbReq request)
{
    return BtlTaskList_AddTail(EftChar_GetList(request.fighter, kKindAbsorb), &gEftAbsorbClass, &request);
}

void EftAbsorb_Start(i32 fighter, Real scale)
{
    // While one is running a second start is ignored, and the first keeps its scale.
    if (!EftCharSlot_Get(kSlotAbsorb, fighter))
        EftCharSlot_Set(kSlotAbsorb, fighter, start({fighter, scale, 0}));
}

void EftAbsorb_Stop(i32 fighter)
{
    EftCharSlot_Tell(kSlotAbsorb, fighter, Absorb::kEnds);
}

void EftAbsorb_StartHands(i32 fighter, Real scale)
{
    start({fighter, scale, 1});
}
