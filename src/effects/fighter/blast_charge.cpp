// The ki blast that grows in a fighter's hand.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/charge.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/set_effect.h"

struct BlastCharge : EftSetEffect {
    // The second step of ending: kEnds asks for the end, kEnded says that the emitters have had
    // their last run.
    static constexpr u32 kEnded = kFirstOwn;

    i32 node;
};
static_assert(sizeof(BlastCharge) <= 1408);

static BlastCharge *chargeOf(const BtlTask *task)
{
    return static_cast<BlastCharge *>(task->work.get());
}

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const EftHeldReq *>(argument);
    BlastCharge *charge = EftSetEffect_Init<BlastCharge>(task, EftChar_GetBind(task), request->actor, kEftKiBlast,
                                                         EftChar_GetBodyScale(request->actor));
    charge->node = request->node;
    charge->direction = request->aim;
    BtlCharApi_GetNodePos(charge->actor, charge->node, &charge->position);
    EftSetEffect_Ask(charge, EftEmitNodes::kStart, charge->node);
}

// Follows the hand and watches the charging only while the effect is not stopped, but the ending
// below goes on even then.
static void update(BtlTask *task)
{
    BlastCharge *charge = chargeOf(task);
    if (!BtlScene_IsEffectStopped(charge->actor, charge->effectClass)) {
        BtlCharApi_GetNodePos(charge->actor, charge->node, &charge->position);
        EftSetEffect_Run(charge);
        if (!BtlCharApi_IsChargingKiBlast(charge->actor))
            charge->flags |= BlastCharge::kEnds;
    }
    // Ending takes two updates. When charging ceases, kEnds is set and the emitters run once more
    // so that they see it; the next update finds kEnded and removes the task. Testing kEnded first
    // is what keeps that second run from repeating.
    if (charge->flags & BlastCharge::kEnded) {
        BtlTask_SetDead(task);
    } else if (charge->flags & BlastCharge::kEnds) {
        EftSetEffect_Run(charge);
        charge->flags |= BlastCharge::kEnded;
    }
}

static const BtlTaskClass gEftBlastChargeClass = {update,          init,   nullptr, EftSetEffect_PostUpdate,
                                                  BtlTask_SetDead, nullptr};

void EftBlastCharge_Start(const EftHeldReq *request)
{
    // The copy lives only until this function returns, so init takes over the fields it needs and
    // keeps no pointer to it.
    EftHeldReq copy = *request;
    BtlTaskList_AddTail(EftChar_GetList(request->actor, kKindBlastCharge), &gEftBlastChargeClass, &copy);
}
