/*
 * Carries out battle changes that take several calls in a set order: items, hit points,
 * transformations, member changes, forced techniques, results and the end of a talk. The functions
 * keep no state of their own; they work through the battle's control, event and result modules and
 * the shared gBtlScript. Sides are 0 or 1, and !side is the opponent.
 */
#include "battle/script/facade.h"

#include "battle/control.h"
#include "battle/events.h"
#include "battle/fighter/record.h"
#include "battle/result.h"
#include "battle/script/story_work.h"
#include "battle/setup.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "objects/face.h"
#include "objects/table.h"

#include <iterator>

void BtlFacade_SetOutsideFight()
{
    gBattleWork.flags |= BattleWork::kOutsideFight;
}

void BtlFacade_ClearOutsideFight()
{
    gBattleWork.flags &= ~u64{BattleWork::kOutsideFight};
}

void BtlFacade_ClearFixedCamera()
{
    Story_StopCamera(); // a move would fix it again
    DemoCam_ClearFixed();
}

i32 BtlFacade_AreBothInterruptible()
{
    return BtlCtrl_IsInterruptible(0) && BtlCtrl_IsInterruptible(1);
}

void BtlFacade_SetMemberItems(i32 side, i32 member, const i32 items[8])
{
    ItemSet set;
    // Stored ids count from 1, so -1 for an empty slot becomes 0 and id 0 becomes 1.
    for (i32 i = 0; i < 8; i++)
        set.items[i] = static_cast<u16>(items[i] + 1);
    BattleSide_SetMemberItems(side, member, &set);
    // Before a battle the setup record is enough; with fighters present, what was derived from the
    // old items must be loaded again.
    if (!gBtlChars)
        return;
    BtlCtrl_ReloadMemberBonus(side, member);
    BtlCtrl_ReloadMemberAbilities(side, member);
}

void BtlFacade_LowerHp(i32 side, i32 member, Real percent)
{
    // At zero or below, both sides' events are raised before the hit points change.
    if (percent <= 0.0_r) {
        BtlEvent_Raise(side, kEventKnockedOut);
        BtlEvent_Raise(!side, kEventKnockedOutOther);
    }
    BtlCtrl_LowerHp(side, member, percent);
}

static i32 waitFor(i32 hasBegun)
{
    if (hasBegun)
        BtlEvent_SetWaitOff(0);
    return hasBegun;
}

i32 BtlFacade_Transform(i32 side, i32 character)
{
    return waitFor(BtlCtrl_Transform(side, character));
}

i32 BtlFacade_Fuse(i32 side, i32 character)
{
    return waitFor(BtlCtrl_Fuse(side, character));
}

i32 BtlFacade_ChangeMember(i32 side, i32 member)
{
    // When nobody is left who could come, the story's next event for this fall takes its turn.
    return gBtlScript.isFallAnswered[side] = waitFor(BtlCtrl_ChangeMember(side, member));
}

void BtlFacade_ForceTechnique(i32 side, i32 slot)
{
    BtlCtrl_ForceReaction(!side, 0);
    BtlCtrl_UseTechnique(side, slot);
}

void BtlFacade_SetResult(i32 result)
{
    struct Row {
        i32 flags, reason;
    };
    // The result is the row number: 0 gives flags 2 with reason 1, and 3 gives flags 1 with reason
    // 4. Other numbers change nothing.
    constexpr Row kRows[] = {{2, 1}, {1, 1}, {2, 4}, {1, 4}};

    if (result >= 0 && result < static_cast<i32>(std::size(kRows)))
        BattleResult_Set(kRows[result].flags, kRows[result].reason);
}

void BtlFacade_EndTalk(i32 side)
{
    BtlObj *object = BtlObj_Get(BattleSide_GetObjId(side));
    // A mouth in another mode is left as it is, so this may be called repeatedly.
    if (object && BtlObj_GetMouthMode(object) == kMouthTalks)
        BtlObj_SetSubState(object, kMouthFree, -1);
}
