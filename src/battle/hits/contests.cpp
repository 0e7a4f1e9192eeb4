// What begins when two fighters meet: clashes, rushes, grabs.
#include "actions/action.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/hits/clash.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/sound_requests.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "objects/nodes.h"
#include "sys/math/vector.h"

#include <algorithm>

// Finds out what starts when fighters come together: a clash, a rush that turns into a grab, or a
// contact that some action has been waiting for. BtlHit_CheckClash and BtlHit_CheckRush try each
// fighter against his current opponent and stop at the first success, while
// BtlHit_CheckProximityAll goes through the pairs in both directions. Outcomes are mostly left on
// the fighters as flags, reactions, freezes and sounds. The order of the tests decides who
// prevails, and tests that spend something or reserve a pair come after those that can refuse for
// free.
static BtlChar *targetOf(const BtlChar *fighter)
{
    return BtlOpp_Get(fighter);
}

// Outside a tag battle everybody can meet. In one, a frozen fighter on either side is enough to
// prevent it.
static bool canMeet(const BtlChar *fighter, const BtlChar *other)
{
    return !TagBattle_Active() || (!BtlChar_IsFrozen(fighter) && !BtlChar_IsFrozen(other) &&
                                   TagBattle_CanInteract(fighter->actor, other->actor));
}

static void freeze(BtlChar *fighter, i32 frames)
{
    fighter->pendingFreeze = frames;
    fighter->pendingFreezeDelay = 0;
}

void BtlHit_IgnoreShots(BtlChar *fighter)
{
    for (const i32 flag : {kFlagIgnoresBlasts, kFlagIgnoresStrikes, kFlagIgnoresRushes})
        BtlChar_SetFlag(fighter, flag);
}

// A vanish clash freezes both for 2 frames, a clash of blows for 6. The effect and the first sound
// belong to a, the fighter whose check found the clash.
static void startClash(BtlChar *a, BtlChar *b, bool isVanish)
{
    constexpr i32 kOwnSound = 79, kItsSound = 75;

    for (BtlChar *fighter : {a, b}) {
        BtlChar_SetFlag(fighter, isVanish ? kFlagVanishClashStarted : kFlagBlowClashStarted);
        freeze(fighter, isVanish ? 2 : 6);
        BtlHit_IgnoreShots(fighter);
    }
    BtlCharSnd_PlayCommon(a, kOwnSound);
    BtlCharSnd_PlayCommon(b, kItsSound);
    if (isVanish)
        BtlChar_SetFxBit(a, kFxVanishClash);
}

static bool clashes(BtlChar *fighter)
{
    BtlChar *other = targetOf(fighter);
    // kFlagFight is asked of this fighter alone; the opponent's own turn in the loop asks it of
    // him.
    if (!canMeet(fighter, other) || !BtlChar_TestFlag(fighter, kFlagFight))
        return false;
    const auto bothHave = [=](i32 own, i32 its) {
        return BtlChar_TestFlag(fighter, own) && BtlChar_TestFlag(other, its);
    };
    const bool blow = bothHave(kFlagBlowClashes, kFlagBlowClashes);
    // True when at least one of them brings kFlagVanishClashes and the other brings either kind.
    const bool vanish = bothHave(kFlagVanishClashes, kFlagVanishClashes) ||
                        bothHave(kFlagBlowClashes, kFlagVanishClashes) ||
                        bothHave(kFlagVanishClashes, kFlagBlowClashes);
    // One of the two being blocked by the other is contact enough.
    if ((!blow && !vanish) || (!BtlMove_IsBlockedByOpponent(fighter) && !BtlMove_IsBlockedByOpponent(other)))
        return false;
    // If both readings fit, a clash of blows is preferred, unless both fighters have
    // kFlagMaxPower, which turns it into a vanish.
    const bool isVanish = !blow || bothHave(kFlagMaxPower, kFlagMaxPower);
    // Asked before anything is set, so a refused pair goes away without flags or freezes.
    if (isVanish && TagBattle_Active() && !TagClash_BeginVanish(fighter->actor, other->actor))
        return false;
    startClash(fighter, other, isVanish);
    return true;
}

// Starts at most one clash per call, trying the lower actors first.
i32 BtlHit_CheckClash()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        if (clashes(BtlChar_Get(actor)))
            return 1;
    return 0;
}

static void setFlags(BtlChar *fighter, i32 first, i32 second)
{
    BtlChar_SetFlag(fighter, first);
    BtlChar_SetFlag(fighter, second);
}

// Aside, to one hand and the other in turn.
static i32 sideStep()
{
    return BtlChar_FrameMod(2) ? kFlagDodgeLeft : kFlagDodgeRight;
}

// Takes one from each stock that has any and reports what was there before. With 2 dodges and 1
// counter dodge, 1 and 0 remain and both results are true.
void BtlHit_SpendDodges(BtlChar *victim, bool *spentAny, bool *spentCounter)
{
    BtlChar::Skills &skills = victim->skills;
    *spentCounter = skills.counterDodgesLeft > 0;
    *spentAny = *spentCounter || skills.dodgesLeft > 0;
    // The comparison is worth 1 or 0, so an empty stock stays at 0.
    skills.dodgesLeft -= skills.dodgesLeft > 0;
    skills.counterDodgesLeft -= skills.counterDodgesLeft > 0;
}

// The victim has to be standing and not be hit from behind; otherwise nothing is changed.
static bool breaksStrike(BtlChar *fighter, BtlChar *other)
{
    constexpr i32 kBreakSound = 68, kOwnVoice = 0, kItsVoice = 17;

    if (!(BtlHit_GetMotionFlags(other) & kMotionStanding) || BtlHit_IsFromBehind(fighter, other))
        return false;
    BtlChar_SetFlag(fighter, kFlagThrowBroken);
    BtlChar_SetFlag(other, kFlagBrokeThrow);
    BtlCharSnd_PlayCommon(other, kBreakSound);
    BtlChar_PlayVoice(fighter, kOwnVoice);
    BtlChar_PlayVoice(other, kItsVoice);
    return true;
}

// The answer to a timed escape: a rush that strikes is broken off, another one is sidestepped.
// Nothing is set when it returns false, so the caller can go on to the stored dodges.
static bool escapes(BtlChar *fighter, BtlChar *other, bool strikes)
{
    if (other->defence.rushEscape <= 0)
        return false;
    if (strikes)
        return breaksStrike(fighter, other);
    if (!(BtlHit_GetMotionFlags(other) & kMotionReady) || BtlChar_TestFlag(other, kFlagNoDodge))
        return false;
    BtlChar_SetFlag(fighter, kFlagRushMissed);
    BtlChar_SetFlag(other, sideStep());
    if (BtlMember_HasAbility(other, kAbilityRushDodgeGivesBlast))
        BtlMember_AddBlast(other, BtlGauge::kBlastStock);
    return true;
}

// Uses up stored dodges and needs no input. All the refusals come before the spending.
static bool dodgesByItself(BtlChar *fighter, BtlChar *other)
{
    bool spentAny, spentCounter;
    if (BtlChar_TestFlag(other, kFlagNoDodge) || !(BtlHit_GetMotionFlags(other) & kMotionReady) ||
        (other->skills.dodgesLeft <= 0 && other->skills.counterDodgesLeft <= 0))
        return false;
    // Remembered before the spending: a last dodge would already read 0 afterwards and the
    // sidestep would be lost.
    const bool hadDodges = other->skills.dodgesLeft > 0;
    BtlHit_SpendDodges(other, &spentAny, &spentCounter);
    BtlChar_SetFlag(fighter, kFlagRushMissed);
    if (hadDodges)
        BtlChar_SetFlag(other, sideStep());
    if (spentCounter)
        BtlChar_SetFlag(other, kFlagDodgeStrikes);
    // The skill slot picks one of two flags, which must be declared next to each other.
    BtlChar_SetFlag(other, kFlagSlotCaption + (other->skills.lastSkillSlot == 1));
    return true;
}

// A rush into a guard repels the one who rushed, but also breaks the guard and costs the victim
// one kKiBar of Ki.
static void guardRush(BtlChar *fighter, BtlChar *other)
{
    constexpr i32 kSound = 66;

    setFlags(fighter, kFlagRepelled, kFlagStopVoice);
    BtlChar_SetFxBit(other, kFxGuardCrush);
    setFlags(other, kFlagGuardCrushed, kFlagLaunchHeading);
    BtlCharSnd_PlayCommon(fighter, kSound);
    // The rush's heading turned by half a circle, so it points back to where the rush came from.
    other->reactYaw = BtlUtil_WrapAngle(fighter->pose.headingYaw + kPi);
    other->reactPitch = 0.0_r;
    // Spent first, because the test for exhaustion looks at what is left.
    BtlMember_SpendKi(other, BtlGauge::kKiBar, 0);
    if (BtlMember_IsKiEmpty(other))
        BtlChar_SetHeldFlag(other, kFlagExhausted);
}

// Guarding helps against a rush from the front that neither strikes nor is marked kUnguardable.
static bool guardsRush(const BtlChar *fighter, const BtlChar *other, u32 flags, bool strikes)
{
    return BtlColl_IsGuarding(other) && !BtlHit_IsFromBehind(fighter, other) &&
           !(flags & BtlSuperBlock::kUnguardable) && !strikes;
}

// Returns true when the grab has begun.
static bool rushes(BtlChar *fighter)
{
    BtlChar *other = targetOf(fighter);
    if (!canMeet(fighter, other) || !BtlChar_TestFlag(fighter, kFlagRushContact) ||
        !BtlMove_IsBlockedByOpponent(fighter))
        return false;
    // The class of the current action also serves as the slot whose flags describe this rush.
    const i32 slot = BtlAct_GetCurrentClass(fighter);
    const u32 flags = BtlSuper_GetFlags(fighter, slot);
    const bool strikes = BtlChar_TestFlag(fighter, kFlagStrikes);
    // A grab that runs into a striking rush loses to it and counts as missed.
    const bool meetsStrike =
        !strikes && BtlChar_TestFlag(other, kFlagRushContact) && BtlChar_TestFlag(other, kFlagStrikes);
    if (BtlHit_GetMotionFlags(other) & kMotionDown || BtlChar_TestFlag(other, kFlagIgnoresFighters) || meetsStrike) {
        BtlChar_SetFlag(fighter, kFlagRushMissed);
        return false;
    }
    // A giant stops a rush as well, unless its flags include kChecksGiants.
    if ((BtlParam_GetBodyType(other) == BtlParamBlock::kGiant && !(flags & BtlSuperBlock::kChecksGiants)) ||
        BtlChar_TestFlag(other, kFlagRepels)) {
        setFlags(fighter, kFlagRushStopped, kFlagStopVoice);
        return false;
    }
    // The timed escape is tried first, so that a player who reacts does not pay with a stored
    // dodge.
    if (BtlChar_IsFree(other) && (escapes(fighter, other, strikes) || dodgesByItself(fighter, other)))
        return false;
    if (guardsRush(fighter, other, flags, strikes)) {
        guardRush(fighter, other);
        return false;
    }
    // Without kFlagFight no throw may begin, and the rush ends as a miss.
    if (BtlChar_TestFlag(fighter, kFlagFight))
        return BtlColl_StartThrow(fighter, other, slot, flags);
    BtlChar_SetFlag(fighter, kFlagRushMissed);
    return false;
}

// Begins at most one grab per call, the lower actors having the first try.
i32 BtlHit_CheckRush()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        if (rushes(BtlChar_Get(actor)))
            return 1;
    return 0;
}

// Measured between the body nodes in three dimensions, so the poses count and not just the
// fighters' positions.
static Real bodyDistance(const BtlChar *fighter, const BtlChar *other)
{
    Vec4 own, its;
    BtlCharApi_GetNodePos(fighter->objectId, kNodeBody, &own);
    BtlCharApi_GetNodePos(other->objectId, kNodeBody, &its);
    return Vec3_Dist(&own, &its);
}

static void checkNear(BtlChar *fighter, const BtlChar *other)
{
    constexpr Real kNearest = 20.0_r, kFarthest = 150.0_r;

    // With both flags set, kFlagNearContact and its longer reach prevail.
    const bool isFar = BtlChar_TestFlag(fighter, kFlagNearContact);
    if (BtlChar_TestFlag(other, kFlagIgnoresFighters) || (!isFar && !BtlChar_TestFlag(fighter, kFlagTouchReach)))
        return;
    const Real height = BtlCharApi_GetHeight(fighter->objectId);
    // Two heights, or five for the far kind, kept within 20 to 150. A height of 18 reaches 36 or
    // 90; a height of 40 would reach 200 in the far case and is cut to 150.
    const Real reach = std::clamp(height * (isFar ? 5.0_r : 2.0_r), kNearest, kFarthest);
    if (bodyDistance(fighter, other) >= reach)
        return;
    BtlChar_SetFlag(fighter, kFlagInReach);
    // The request for the short reach is used up here; kFlagNearContact is left set.
    BtlChar_ClearFlag(fighter, kFlagTouchReach);
}

// Some characters can't be grabbed in some of their costumes and forms.
static bool escapesGrabs(const BtlChar *fighter)
{
    const BtlMember *member = BtlMember_GetActive(fighter);
    // Numbers the looks two per costume, plain and variant: costume 1 with a variant is look 3.
    const i32 look = 2 * member->costume + (member->gauge.variant != 0);
    // Each look has its own bit, counted up from kNotGrabbable. The constant is widened to 64 bits
    // before the shift, so that high looks keep theirs.
    return BtlChar_TestFlag(fighter, kFlagNotGrabbable) ||
           BtlParam_GetFlags(fighter) & u64{BtlParamBlock::kNotGrabbable} << look;
}

// Somebody lying down can be grabbed unless he is on his face; anybody else must not be taken from
// behind.
static bool isOpenToGrab(const BtlChar *fighter, const BtlChar *other)
{
    const u32 motion = BtlHit_GetMotionFlags(other);
    return motion & kMotionDown ? !(motion & kMotionOnFace) : !BtlHit_IsFromBehind(fighter, other);
}

static void checkGrab(BtlChar *fighter, BtlChar *other)
{
    constexpr Real kReach = 100.0_r;
    constexpr i32 kCry = 0;

    // Read before the flags are cleared below, as it also selects the skill that sets the hold
    // time.
    const bool isSecond = BtlChar_TestFlag(fighter, kFlagGrabSkill1);
    if (BtlChar_TestFlag(other, kFlagIgnoresFighters) || (!isSecond && !BtlChar_TestFlag(fighter, kFlagGrabSkill0)))
        return;
    // The request is spent on the first opponent who gets this far, whether or not the grab
    // succeeds.
    BtlChar_ClearFlagRange(fighter, kFlagGrabSkill0, kFlagGrabSkill1);
    // The pair is reserved last, so a grab that fails on distance or position holds no
    // reservation.
    if (escapesGrabs(other) || bodyDistance(fighter, other) > kReach || !isOpenToGrab(fighter, other) ||
        !TagBattle_ReservePair(fighter->actor, other->actor))
        return;
    other->reactBackSide = 0;
    other->skillHoldTimer = BtlSkill_GetFrames(fighter, isSecond);
    other->reactHitYaw = fighter->pose.headingYaw;
    BtlChar_PlayVoice(other, kCry);
    // Somebody already down stays down, others crumple.
    other->reactCode = BtlHit_GetMotionFlags(other) & kMotionDown ? kReactStayDown : kReactCrumple;
    BtlChar_ClearFlag(other, kFlagLockedOn);
}

// Being blocked by the opponent is contact in itself. Otherwise the radii, enlarged by a fifth,
// must overlap: two of 5 touch when less than 12 apart on the ground plane, provided the heights
// fit too.
static bool touches(const BtlChar *fighter, const BtlChar *other)
{
    constexpr Real kSize = 1.2_r;

    if (BtlMove_IsBlockedByOpponent(fighter))
        return true;
    Vec4 way;
    Vec3_Sub(&way, &other->pose.position, &fighter->pose.position);
    const Real gap = BtlUtil_LengthXZ(&way) - kSize * BtlCharApi_GetRadius(fighter->objectId);
    return gap < kSize * BtlCharApi_GetRadius(other->objectId) &&
           way.y > -kSize * BtlCharApi_GetHeight(fighter->objectId) &&
           way.y < kSize * BtlCharApi_GetHeight(other->objectId);
}

static void checkTouch(BtlChar *fighter, const BtlChar *other)
{
    if (BtlChar_TestFlag(other, kFlagIgnoresFighters) || !BtlChar_TestFlag(fighter, kFlagTouches) ||
        !touches(fighter, other))
        return;
    BtlChar_SetFlag(fighter, kFlagInReach);
    // Used up by the first contact, so the same request does not fire again for the next opponent.
    BtlChar_ClearFlag(fighter, kFlagTouches);
}

// Every pair is seen in both orders, (0, 1) and (1, 0), because each check asks what the first
// fighter wants of the second. Allies are left out.
void BtlHit_CheckProximityAll()
{
    for (i32 i = 0; i < gBtlChars->count; i++)
        for (i32 j = 0; j < gBtlChars->count; j++) {
            BtlChar *fighter = BtlChar_Get(i), *other = BtlChar_Get(j);
            if (i == j || (TagBattle_Active() && TagBattle_Allied(i, j)) || !canMeet(fighter, other))
                continue;
            checkNear(fighter, other);
            checkGrab(fighter, other);
            checkTouch(fighter, other);
        }
}
