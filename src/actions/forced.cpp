// What others, the battle and the story make a fighter do.
#include "actions/action.h"
#include "actions/body_change.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/clash.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"

struct ForcedAction {
    i32 flag;
    i32 action;
};

// The last one counts.
static void requestByFlags(BtlChar *fighter, std::initializer_list<ForcedAction> forced)
{
    // The flags stay up, so the same request is made again in every frame until something else
    // clears them.
    for (const ForcedAction &entry : forced)
        if (BtlChar_TestFlag(fighter, entry.flag))
            BtlAct_Request(fighter, entry.action);
}

// Following comes second, because it requests whatever is at the head of the queue at that moment.
static void requestAttack(BtlChar *fighter, i32 attack)
{
    BtlDecide_QueueAttack(fighter, attack);
    BtlDecide_Follow(fighter);
}

static void forceDodges(BtlChar *fighter)
{
    if (!BtlChar_IsFree(fighter))
        return;
    requestByFlags(fighter, {{kFlagDodgeLeft, kActionVanishLeft},
                             {kFlagDodgeRight, kActionVanishRight},
                             {kFlagDodgeBack, kActionVanishBack}});
    // Comes after the vanishing steps, so the attack wins if both are demanded in one frame.
    if (BtlChar_TestFlag(fighter, kFlagDodgeStrikes))
        requestAttack(fighter, BtlChar_IsRingStage() ? kActionAfterDodgeOnRing : kActionAfterDodge);
}

// Two who keep dodging one another's attacks end in a clash.
static void forceEvasion(BtlChar *fighter)
{
    constexpr i32 kEvasionsBeforeClash = 3;

    if (!BtlChar_TestFlag(fighter, kFlagZCounter))
        return;
    // The attack is requested in any case. If a clash begins below, its flag leads to a later
    // request in the same check, which replaces this one.
    requestAttack(fighter, BtlAct_GetEvasionAttack(fighter));
    const bool isTag = TagBattle_Active();
    // Outside of tag battles only actor 0 may start the clash, always against actor 1, so the pair
    // can't start it from both sides. His own count must have reached 3.
    if (fighter->evadeCount < kEvasionsBeforeClash || (!isTag && fighter->actor != 0))
        return;
    const i32 target = isTag ? TagBattle_Target(fighter->actor) : 1;
    if (!TagClash_BeginVanish(fighter->actor, target))
        return;
    BtlChar_SetFlag(fighter, kFlagVanishClashStarted);
    BtlChar_SetFlag(BtlChar_Get(target), kFlagVanishClashStarted);
}

static void forceStruggle(BtlChar *fighter)
{
    // With the slot added, slot 2 gives kActionStruggle itself and slot 3 the action after it.
    constexpr i32 kFirstStruggle = kActionStruggle - 2; // counted by the technique's slot

    if (BtlChar_TestFlag(fighter, kFlagStruggles))
        BtlAct_Request(fighter, kFirstStruggle + BtlAct_GetCurrentClass(fighter));
}

static void requestOnce(BtlChar *fighter, ForcedAction forced)
{
    if (!BtlChar_TestFlag(fighter, forced.flag))
        return;
    // Cleared along with the request, since otherwise the action would start over in the next
    // frame.
    BtlChar_ClearFlag(fighter, forced.flag);
    BtlAct_Request(fighter, forced.action);
}

// Two who exchange their bodies, or who part after a fusion, need one another. Whatever he does in the frame in which
// it begins, he comes.
static void forceBodyChange(BtlChar *fighter)
{
    const bool isAwaited = TagFusion_Separating(fighter->actor) || KlxBodyChange_HasBegun(fighter->actor);
    // Without the test for the action he would request it again in each frame of the wait and
    // never get past its start.
    if (isAwaited && fighter->action != kActionChangeBody && BtlChar_TestFlag(fighter, kFlagFight))
        BtlAct_Request(fighter, kActionChangeBody);
}

// Goes through all demands from the weakest to the strongest. A later request replaces an earlier
// one, so the order of the calls is their order of precedence, and moving one changes who wins.
// While holdForced is set nothing is read, and the flags that are cleared here stay up.
void BtlAct_CheckForced(BtlChar *fighter)
{
    if (fighter->holdForced)
        return;
    // Action 0 has no handler, so he is given one to stand in. It comes first, so that any demand
    // below outranks it.
    if (!fighter->action)
        BtlAct_Request(fighter, kActionNeutral);
    forceDodges(fighter);
    forceEvasion(fighter);
    const bool absorbs = BtlParam_GetFlags(fighter) & BtlParamBlock::kAbsorbs;
    requestByFlags(fighter, {{kFlagGuardCrushed, kActionGuardCrushed},
                             {kFlagRepelled, kActionRecoil},
                             {kFlagGuardedUpwards, kActionGuard},
                             {kFlagGuardedDownwards, kActionGuard},
                             {kFlagGuardedLevel, kActionGuard},
                             {kFlagCountered, kActionGuardCounter},
                             {kFlagTimedDeflect, absorbs ? kActionAbsorb : kActionDeflect},
                             {kFlagBrokeThrow, kActionThrowBroken}});
    // A reaction outranks dodges and guards, but not the clashes and struggles below. It is queued
    // anew on each call with a code that causes one.
    if (BtlAct_QueueReaction(fighter, fighter->reactCode))
        BtlDecide_Follow(fighter);
    requestByFlags(fighter, {{kFlagDragsDown, kActionDragDown},
                             {kFlagBlowClashStarted, kActionClashBlows},
                             {kFlagVanishClashStarted, kActionClashVanish}});
    forceStruggle(fighter);
    requestOnce(fighter, {kFlagLostClash, kActionClashLost});
    requestByFlags(fighter, {{kFlagSwayed, kActionDodge}, {kFlagWasSwayed, kActionRushAuto}});
    forceBodyChange(fighter);
    // Standing and lying are demands for a single start, so their flags are used up, unlike those
    // of the poses that follow.
    requestOnce(fighter, {kFlagStartStanding, kActionNeutral});
    requestOnce(fighter, {kFlagStartLying, kActionLieDown});
    requestByFlags(
        fighter, {{kFlagEntrance, kActionEntrance}, {kFlagWinPose, kActionWinPose}, {kFlagLosePose, kActionLosePose}});
    // The story comes last and so overrides even a hit taken in the same frame.
    if (BtlAct_CheckStoryForced(fighter))
        BtlDecide_Follow(fighter);
}
