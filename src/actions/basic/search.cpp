/*
 * A fighter who has lost his opponent brakes and looks around until the opponent lies inside a
 * window of angle and range. An update may widen the window, then tests the opponent against it. A
 * find sets kFlagLockedOn, and the same update then requests the neutral action. The window lives
 * in the fighter's searchAngle and searchRange. Entering the action doesn't touch them; leaving it
 * sets them back, so that the next search starts narrow again.
 */
#include "actions/basic/search.h"

#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"
#include "battle/tag.h"
#include "core/math/library.h"

#include <algorithm>

constexpr i32 kSearches = 382, kBeginsWithDevice = 383; // motions

// Adds one step per call, or 0.6 of a step for a fighter with kArtificial. The result compares the
// angle before and after: with a threshold of 1.5, a step from 1.4 to 1.6 gives 1, and the next
// call gives 0.
i32 BtlAct_GrowSearchWindow(BtlChar *fighter, Real threshold)
{
    constexpr Real kFarthest = 1000000.0_r;

    const bool isHard = BtlOpp_GetTraits(fighter) & BtlParamBlock::kArtificial;
    const Real angle = BtlParam_GetSearchAngle(fighter), range = BtlParam_GetSearchRange(fighter);
    const Real before = fighter->searchAngle;
    fighter->searchAngle = std::min(before + (isHard ? angle * 0.6_r : angle), kPi);
    fighter->searchRange = std::min(fighter->searchRange + (isHard ? range * 0.6_r : range), kFarthest);
    return before < threshold && threshold <= fighter->searchAngle;
}

i32 BtlAct_IsOppInSearchWindow(const BtlChar *fighter)
{
    const Real aside = Port_fabsf(BtlOpp_GetYawFromFacing(fighter));
    if (BtlChar_TestFlag(fighter, kFlagTargetOutOfSight) || aside > fighter->searchAngle)
        return 0;
    // The range shrinks the further aside the opponent is. A searchRange of 500 reaches 500
    // straight ahead, 287.5 at 90 degrees and 75 right behind him.
    const Real range = fighter->searchRange * ((1.0_r - aside / kPi) * 0.85_r + 0.15_r);
    if (BtlOpp_GetDistanceXZ(fighter) >= range)
        return 0;
    return !BtlChar_TestFlag(fighter, kFlagNoSight) ||
           (fighter->animation == kSearches && BtlMember_HasAbility(fighter, kAbilityFindsHidden));
}

static void grow(BtlChar *fighter)
{
    constexpr i32 kVoice = 38;

    if (BtlAct_GrowSearchWindow(fighter, kHalfPi))
        BtlChar_PlayVoice(fighter, kVoice);
}

static void find(BtlChar *fighter)
{
    constexpr i32 kVoice = 39, kSound = 44;

    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
    BtlChar_PlayVoice(fighter, kVoice);
    BtlCharSnd_PlayCommon(fighter, kSound);
    if (!BtlChar_TestFlag(fighter, kFlagNoSight))
        BtlChar_SetFxBit(fighter, kFxSpeedLines);
}

static void search(BtlChar *fighter)
{
    constexpr i32 kNoFocus = -1;

    if (fighter->animation == kSearches) {
        BtlAnim_AdvanceLoop(fighter, 0);
        grow(fighter);
    } else {
        BtlAnim_AdvanceThen(fighter, 1, kSearches, kBlend);
        // The opening motion must be half over before the window widens, but the test below runs
        // from the first update on.
        if (BtlAnim_GetProgress(fighter) > 0.5_r)
            grow(fighter);
    }
    if (BtlAct_IsOppInSearchWindow(fighter) && TagBattle_Focus(fighter->actor) == kNoFocus)
        find(fighter);
    BtlAct_Brake(fighter);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagNoLockOn, kFlagBobs});
    BtlActMove_FindGround(fighter);
    // Has to come after find, whose flag it reads.
    if (BtlChar_TestFlag(fighter, kFlagLockedOn))
        BtlAct_Request(fighter, kActionNeutral);
}

void BtlAct_SearchHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        BtlAnim_Play(fighter, BtlParam_SearchesWithDevice(fighter) ? kBeginsWithDevice : kSearches, kBlend);
        break;
    case kActUpdate:
        search(fighter);
        break;
    case kActDecide:
        BtlDecide_Main(fighter, kMayMoveOn | kMayGuard | kMaySwitch);
        BtlDecide_Attack(fighter, kMayRush | kMaySmash);
        BtlDecide_Common(fighter, kMayCollapse | kMayTire);
        BtlDecide_Follow(fighter);
        break;
    case kActLeave:
        fighter->searchAngle = 0.5_r;
        fighter->searchRange = 500.0_r;
        break;
    }
}
