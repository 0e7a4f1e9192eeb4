// Techniques stop the others' time while their scene is shown. So do hard blows, for a moment.
#include "actions/action.h"
#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "battle/tag/cut_trace.h"

#include <algorithm>

// The default owner lasts from frame to frame while he is preparing. The shared one is chosen anew
// in each BtlChars_UpdateFreeze.
static i32 sDefaultCutOwner = -1, sSharedCutOwner = -1;

i32 TagBattle_DefaultCutOwner()
{
    return sDefaultCutOwner;
}

i32 TagBattle_SharedCutOwner()
{
    return sSharedCutOwner;
}

void TagBattle_ResetCutOwner()
{
    sDefaultCutOwner = sSharedCutOwner = -1;
}

static void chooseDefaultCutOwner()
{
    if (!TagBattle_Active()) {
        sDefaultCutOwner = -1;
        return;
    }
    // Whoever has the cut keeps it while he prepares, even if a lower actor number starts later.
    if (sDefaultCutOwner >= 0 && sDefaultCutOwner < gBtlChars->count && TagBattle_Preparing(sDefaultCutOwner))
        return;
    sDefaultCutOwner = -1;
    // Counts down without stopping, so the lowest number remains: with 1 and 3 preparing, 1 gets
    // it.
    for (i32 actor = gBtlChars->count - 1; actor >= 0; actor--)
        if (TagBattle_Preparing(actor))
            sDefaultCutOwner = actor;
}

// 2 stops all others, 1 all but those who are exempt.
static i32 freezeLevel(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagFreezesAll) ? 2 : BtlChar_TestFlag(fighter, kFlagFreezesOthers) != 0;
}

static void askToFreeze(BtlChar *fighter, i32 frames)
{
    // Replaces a request that is still waiting. With 0 frames it withdraws it.
    fighter->pendingFreeze = frames;
    fighter->pendingFreezeDelay = 0;
}

// Of two who stop all others, one moves: the first, unless the second is changing his form already. His change would
// wait for him, and the first for that change.
static i32 chooseWhoMoves()
{
    const i32 changer = BtlChange_GetPlayer();
    if (changer >= 0 && freezeLevel(BtlChar_Get(changer)) == 2)
        return changer;
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        if (freezeLevel(BtlChar_Get(actor)) == 2)
            return actor;
    return -1;
}

static void freezeOthers(i32 level)
{
    const i32 only = level == 2 ? chooseWhoMoves() : -1;
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        BtlChar *fighter = BtlChar_Get(actor);
        // At level 2 neither an exemption nor a freeze of one's own helps: only the chosen one
        // moves.
        const bool moves =
            level == 2 ? actor == only : freezeLevel(fighter) || BtlChar_TestFlag(fighter, kFlagFreezeExempt);
        // One frame for whoever stops, 0 for whoever moves. The request is renewed each frame
        // while the flag stands, so the freeze ends soon after it.
        askToFreeze(fighter, !moves);
    }
}

// In a tag-team battle only whom the technique is meant for.
static void freezeTargets()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        const i32 target = TagBattle_Target(actor);
        // Two who aim at each other and both freeze leave each other alone. One who is still
        // preparing stops nobody until he has a pair.
        if (!freezeLevel(BtlChar_Get(actor)) || target < 0 || target >= gBtlChars->count ||
            freezeLevel(BtlChar_Get(target)) || (TagBattle_Preparing(actor) && TagBattle_Pair(actor) < 0))
            continue;
        askToFreeze(BtlChar_Get(target), 1);
    }
}

static void countFreeze(BtlChar *fighter)
{
    // While there is a default cut, attackers of a pair are thawed and lose waiting requests.
    if (sDefaultCutOwner >= 0 && TagBattle_PairAttacker(fighter->actor) >= 0)
        fighter->freezeFrames = fighter->pendingFreeze = fighter->pendingFreezeDelay = 0;
    // Counted down before the request is taken up, so a request for 1 lasts through this frame. A
    // delay of 2 lets two calls pass and takes effect on the third, replacing what was left.
    if (fighter->freezeFrames > 0)
        fighter->freezeFrames--;
    if (!fighter->pendingFreeze)
        return;
    if (fighter->pendingFreezeDelay > 0) {
        fighter->pendingFreezeDelay--;
        return;
    }
    fighter->freezeFrames = fighter->pendingFreeze;
    fighter->pendingFreeze = 0;
}

static bool stopsEverybody(i32 owner)
{
    i32 stopped = 0;
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        // Those without health do not count. If nobody else remains, the answer is no.
        if (actor == owner || BtlMember_IsHealthEmpty(BtlChar_Get(actor)))
            continue;
        if (!BtlChar_IsFrozen(BtlChar_Get(actor)))
            return false;
        stopped++;
    }
    return stopped > 0;
}

static i32 chooseSharedCutOwner()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        const BtlChar *fighter = BtlChar_Get(actor);
        // Relies on the form-changing and switching actions being numbered in one run.
        const bool changesForm = fighter->action >= kActionTransform && fighter->action <= kActionKoSwitchFlyIn;
        if (freezeLevel(fighter) && !changesForm && stopsEverybody(actor))
            return actor;
    }
    return -1;
}

void BtlChars_UpdateFreeze()
{
    chooseDefaultCutOwner();
    sSharedCutOwner = -1;
    i32 level = 0;
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        level = std::max(level, freezeLevel(BtlChar_Get(actor)));
    if (level && TagBattle_Active())
        freezeTargets();
    else if (level)
        freezeOthers(level);
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        countFreeze(BtlChar_Get(actor));
    // Must follow the counting, since it asks who is frozen now.
    if (level && TagBattle_Active())
        sSharedCutOwner = chooseSharedCutOwner();
    TagCutTrace_Begin();
}
