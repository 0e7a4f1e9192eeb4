// Ki that gathers around a fighter, and the glow of his rushes. Both can burst once.
#include "effects/fighter/charge.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/body.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/set_effect.h"
#include "effects/fighter/slots.h"
#include "objects/nodes.h"
#include "stages/filters/warp.h"
#include "sys/math/vector.h"

struct Charge : EftSetEffect {
    // kBursts is the request, set from outside through the slot; kHasBurst remembers that it was
    // carried out.
    static constexpr u32 kBursts = kFirstOwn, kHasBurst = kFirstOwn << 1;

    // Tells gathered ki from a rush burst, which share this class: it decides whether a burst
    // makes a ripple and which slot is freed at the end.
    EftCharSlot slot;
    i32 node;
};
static_assert(sizeof(Charge) <= 1376);

struct ChargeReq {
    EftCharSlot slot;
    i32 fighter;
    i32 node;
    Real scale;
    Vec4 direction;
};

static Charge *chargeOf(const BtlTask *task)
{
    return static_cast<Charge *>(task->work.get());
}

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const ChargeReq *>(argument);
    Charge *charge =
        EftSetEffect_Init<Charge>(task, EftChar_GetBind(task), request->fighter, kEftCharge, request->scale);
    charge->slot = request->slot;
    charge->node = request->node;
    charge->direction = request->direction;
    BtlCharApi_GetNodePos(charge->actor, charge->node, &charge->position);
    EftSetEffect_Ask(charge, EftEmitNodes::kStart, charge->node);
}

// The burst adds the fire emitters to the effect, which itself goes on until it is told to end.
static void burst(Charge *charge)
{
    // kBursts is not cleared, so without this flag the burst would be repeated at each update.
    charge->flags |= Charge::kHasBurst;
    EftSetEffect_Ask(charge, EftEmitNodes::kFire, charge->node);
    // Only gathered ki bends the picture; a rush burst is done here.
    if (charge->slot != kSlotCharge)
        return;
    const ScrWarpReq ripple{charge->actor, charge->position, 0.8_r, 10.0_r, 50.0_r, 10.0_r, 0.5_r};
    ScrWarp_Spawn(&ripple);
}

static void update(BtlTask *task)
{
    Charge *charge = chargeOf(task);
    if (BtlScene_IsEffectStopped(charge->actor, charge->effectClass))
        return;
    BtlCharApi_GetNodePos(charge->actor, charge->node, &charge->position);
    // A request that comes while the effect is stopped is not lost: the flag waits for the next
    // update that runs. The position is already this frame's, so the ripple starts where the node
    // is now, and the fire emitters are asked for before the run below.
    if (charge->flags & Charge::kBursts && !(charge->flags & Charge::kHasBurst))
        burst(charge);
    EftSetEffect_Run(charge);
    if (EftSetEffect_TestEnd(charge))
        BtlTask_SetDead(task);
}

static void term(BtlTask *task)
{
    Charge *charge = chargeOf(task);
    charge->flags = 0;
    EftCharSlot_Clear(charge->slot, charge->actor, task);
}

static const BtlTaskClass gEftChargeClass = {update, init, term, EftSetEffect_PostUpdate, EftSetEffect_Reset, nullptr};

// Fills the slot without looking whether it is taken. A caller that must not start twice tests it
// first, as EftCharge_Start does.
static void start(EftCharKind kind, ChargeReq request)
{
    EftCharSlot_Set(request.slot, request.fighter,
                    BtlTaskList_AddTail(EftChar_GetList(request.fighter, kind), &gEftChargeClass, &request));
}

void EftCharge_Start(i32 fighter)
{
    if (!EftCharSlot_Get(kSlotCharge, fighter))
        start(kKindCharge,
              {kSlotCharge, fighter, kNodeBody, EftChar_GetBodyScale(fighter), {0.0_r, -1.0_r, 0.0_r, 1.0_r}});
}

void EftCharge_Stop(i32 fighter)
{
    // Only sets a flag; the task lives on until EftSetEffect_TestEnd reports the end.
    EftCharSlot_Tell(kSlotCharge, fighter, Charge::kEnds);
}

void EftCharge_Burst(i32 fighter)
{
    EftCharSlot_Tell(kSlotCharge, fighter, Charge::kBursts);
}

i32 EftCharge_IsActive(i32 fighter)
{
    // The slot is filled until the task's term, so this is still 1 for the time between
    // EftCharge_Stop and the real end.
    return EftCharSlot_Get(kSlotCharge, fighter) != nullptr;
}

void EftRushBurst_Start(const EftRushBurstReq *request)
{
    ChargeReq charge{kSlotRushBurst, request->actor, request->node, request->scale, {}};
    Vec3_Normalize(&charge.direction, &request->direction);
    // The direction was normalized as three components, so w is set here to the same 1 that
    // EftCharge_Start passes.
    charge.direction.w = 1.0_r;
    start(kKindRushBurst, charge);
}

void EftRushBurst_Explode(i32 fighter)
{
    EftCharSlot_Tell(kSlotRushBurst, fighter, Charge::kBursts);
}

void EftRushBurst_Stop(i32 fighter)
{
    EftCharSlot_Tell(kSlotRushBurst, fighter, Charge::kEnds);
}
