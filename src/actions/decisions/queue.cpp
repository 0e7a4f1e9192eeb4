/*
 * Turns questions about a fighter's input into entries of his action queue. Asks puts one question
 * to the input. Choose, ChooseSlot and Offer go through lists of such questions, and Queue writes
 * the chosen actions from index 0 on. First runs whole decisions in order, where a count of 0
 * means that the next one gets its chance. Nothing is requested before Follow, so callers must
 * queue first and follow afterwards.
 */
#include "actions/decisions/queue.h"

#include "actions/action.h"
#include "battle/fighter/input.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/hits/responses.h"
#include "core/math/library.h"

i32 BtlDecide_Queue(BtlChar *fighter, std::initializer_list<i32> actions)
{
    i32 count = 0;
    for (const i32 action : actions)
        BtlAct_SetQueue(fighter, count++, action);
    return count;
}

void BtlDecide_Follow(BtlChar *fighter)
{
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

i32 BtlDecide_QueueFacing(BtlChar *fighter, i32 action)
{
    constexpr Real kBehind = 1.7_r;

    // In radians 1.7 is about 97 degrees, so a target just past his side, at 1.6, needs no turn,
    // while one at 1.8 does.
    const bool turns =
        BtlChar_TestFlag(fighter, kFlagLockedOn) && Port_fabsf(BtlOpp_GetYawFromFacing(fighter)) > kBehind;
    return turns ? BtlDecide_Queue(fighter, {kActionTurn, action}) : BtlDecide_Queue(fighter, {action});
}

i32 BtlDecide_Asks(BtlChar *fighter, BtlAsk ask)
{
    return BtlInput_TestAction(fighter, ask, 1);
}

i32 BtlDecide_Choose(BtlChar *fighter, std::initializer_list<BtlChoice> choices)
{
    for (const BtlChoice &choice : choices)
        if (BtlDecide_Asks(fighter, choice.ask))
            return BtlDecide_Queue(fighter, {choice.action});
    return 0;
}

i32 BtlDecide_Offer(BtlChar *fighter, i32 offered, std::initializer_list<BtlChoice> choices)
{
    BtlColl_AddActionBit(fighter, offered);
    return BtlDecide_Choose(fighter, choices);
}

i32 BtlDecide_ChooseSlot(BtlChar *fighter, std::initializer_list<BtlSlotChoice> choices)
{
    i32 slot = -1;
    for (const BtlSlotChoice &choice : choices)
        if (BtlDecide_Asks(fighter, choice.ask))
            slot = choice.slot;
    return slot;
}

i32 BtlDecide_First(BtlChar *fighter, u32 allowed, std::span<const BtlDecision> decisions)
{
    for (const BtlDecision &decision : decisions) {
        // A decision whose mask shares no bit with the allowed ones counts as 0 and isn't run.
        const i32 count = decision.mask & allowed ? decision.decide(fighter, allowed) : 0;
        if (count > 0)
            return count;
    }
    return 0;
}
