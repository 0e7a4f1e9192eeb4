// What a victim does against a blow before it lands.
#include "actions/attack_records.h"
#include "actions/parameters.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "battle/hits/hits.h"
#include "battle/sound_requests.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"
#include "core/math/library.h"
#include "objects/object.h"

#include <algorithm>
#include <iterator>

// Of attacks' flags.
constexpr u32 kZCounterDodge = 0x100000, kSideDodge = 0x800000, kIntoAttack = 0x1000000;

// Ids up to and including kLastRush count as rushes, which can be swayed or parried.
constexpr i32 kThrow = 85, kStandingGrab = 86, kLastRush = 10; // attacks

// Compares where the victim faces with where the attacker is heading: less than a quarter turn
// apart means a blow in the back. The difference is wrapped too, so facing 3 and heading -3 give
// about -0.28, not 6, and count as behind.
i32 BtlHit_IsFromBehind(const BtlChar *attacker, const BtlChar *victim)
{
    const Real facing = BtlUtil_WrapAngle(victim->pose.rotation.y + victim->pose.rootRotation.y);
    return Port_fabsf(BtlUtil_WrapAngle(facing - attacker->pose.headingYaw)) < kHalfPi;
}

// Turns a guarding animation, 236 to 247, into the kind that motionGuard reads; 240 gives 1.
// Anything else gives 0, no guard.
i32 BtlColl_GetGuardKind(const BtlChar *fighter)
{
    constexpr i8 kKinds[] = {4, 0, 0, 1, 1, 2, 2, 3, 3, 4, 0, 5};
    constexpr i32 kFirst = 236;

    // Animations below the first become huge as unsigned, so a single comparison covers both ends.
    const u32 place = static_cast<u32>(fighter->animation - kFirst);
    return place < std::size(kKinds) ? kKinds[place] : 0;
}

// These are the animations of kinds 1 to 4. Animation 247, kind 5, guards in motionGuard but does
// not count here.
i32 BtlColl_IsGuarding(const BtlChar *fighter)
{
    const i32 motion = fighter->animation;
    return motion == 236 || (motion >= 239 && motion <= 245);
}

// Tells whether a blow cannot touch the victim at all. A throw asks for kFlagIgnoresThrows in
// place of kFlagIgnoresFighters, so having just the latter does not protect from it.
i32 BtlHit_IsVoid(const BtlChar *attacker, const BtlChar *victim)
{
    const i32 attack = BtlAtk_GetId(attacker);
    const u32 motion = BtlHit_GetMotionFlags(victim);
    if (BtlChar_TestFlag(attacker, kFlagNoSight) ||
        BtlChar_TestFlag(victim, attack == kThrow ? kFlagIgnoresThrows : kFlagIgnoresFighters))
        return 1;
    // A standing grab also fails from behind and on somebody lying on his face.
    return attack == kStandingGrab &&
           (BtlHit_IsFromBehind(attacker, victim) || (motion & kMotionDown && motion & kMotionOnFace));
}

// Just the question, without any effect; sway() acts on it. Giants cannot be swayed, nor can blows
// from behind.
bool BtlHit_Sways(const BtlChar *attacker, const BtlChar *victim)
{
    return BtlChar_TestFlag(victim, kFlagSways) && BtlParam_GetFeats(victim) & BtlParamBlock::kFeatSway &&
           BtlParam_GetBodyType(attacker) != BtlParamBlock::kGiant && !BtlHit_IsFromBehind(attacker, victim) &&
           BtlAtk_GetId(attacker) <= kLastRush;
}

static bool sway(BtlChar *attacker, BtlChar *victim)
{
    constexpr i32 kCost = 2000;

    if (!BtlHit_Sways(attacker, victim))
        return false;
    BtlChar_SetFlag(victim, kFlagSwayed);
    BtlChar_SetFlag(attacker, kFlagWasSwayed);
    // The attacker pays for being swayed, and just while his hit window is 0; in later windows it
    // costs him nothing.
    if (BtlChar_GetObj(attacker)->animation.hitWindow == 0)
        BtlMember_SpendKi(attacker, kCost, 0);
    return true;
}

// During a strike of his own the victim can still dodge, if BtlHit_HasNoWindow holds or the window
// has already hit.
static bool isReadyToDodge(const BtlChar *victim)
{
    const u32 motion = BtlHit_GetMotionFlags(victim);
    return motion & kMotionReady ||
           (motion & kMotionStrikes && (BtlHit_HasNoWindow(victim) || BtlChar_TestFlag(victim, kFlagWindowHit)));
}

// Where the player steers, else some way.
static void chooseDodge(BtlChar *victim, u32 attack)
{
    const bool isSideways = attack & kSideDodge;
    i32 dodge;
    // Back is possible unless the attack demands a side. Right is asked before left, so it wins
    // when both are held.
    if (!isSideways && BtlInput_IsHeld(victim, kDown))
        dodge = kFlagDodgeBack;
    else if (BtlInput_IsHeld(victim, kRight))
        dodge = kFlagDodgeRight;
    else if (BtlInput_IsHeld(victim, kLeft))
        dodge = kFlagDodgeLeft;
    else
        dodge = kFlagDodgeLeft + BtlChar_FrameMod(isSideways ? 2 : 3);
    // Without a direction the choice is an offset from kFlagDodgeLeft, so the dodge flags must
    // follow each other in the order of their declaration.
    BtlChar_SetFlag(victim, dodge);
    if (attack & kIntoAttack)
        BtlChar_SetFlag(victim, kFlagDodgeStays);
}

static void gainBlast(BtlChar *victim)
{
    if (BtlMember_HasAbility(victim, kAbilityDodgeGivesBlast))
        BtlMember_AddBlast(victim, BtlGauge::kBlastStock);
}

// A pressed dodge. An attack with kZCounterDodge turns it into a counter if there is Ki enough;
// otherwise the victim can just go back, whatever he holds.
static void dodgeInTime(BtlChar *victim, u32 attack)
{
    // Half the price is enough to begin: with 6000 Ki the counter goes ahead and the full 10000
    // are charged.
    constexpr i32 kNeeded = 5000, kCost = 10000;

    BtlChar_SetFlag(victim, kFlagDodgePressed);
    if (!(attack & kZCounterDodge)) {
        chooseDodge(victim, attack);
    } else if (BtlMember_HasKi(victim, kNeeded)) {
        BtlChar_SetFlag(victim, kFlagZCounter);
        BtlMember_SpendKi(victim, kCost, 0);
    } else {
        BtlChar_SetFlag(victim, kFlagDodgeBack);
        if (attack & kIntoAttack)
            BtlChar_SetFlag(victim, kFlagDodgeStays);
    }
    // Earned by each of the three outcomes.
    gainBlast(victim);
}

static bool isFirstBlow(const BtlChar *attacker)
{
    return BtlHit_GetHitNo(attacker) == 0;
}

bool BtlHit_IsDodgeInTime(const BtlChar *attacker, const BtlChar *victim)
{
    const u32 attack = BtlAtk_GetFlags(attacker);
    // Worth 1 for attacks with kDodgeCostsMore, so defence.dodge must then be at least 2 instead
    // of 1.
    const i32 late = (attack & BtlAtkRecord::kDodgeCostsMore) != 0;
    return attack & BtlAtkRecord::kCanBeDodged && victim->defence.dodge > late;
}

// Skills let him dodge a few blows.
bool BtlHit_DodgesByHimself(const BtlChar *victim)
{
    return victim->skills.dodgesLeft > 0 || victim->skills.counterDodgesLeft > 0 ||
           BtlChar_TestFlag(victim, kFlagAutoDodges) || BtlChar_TestFlag(victim, kFlagAlwaysDodges);
}

// Spends from both stocks. A counter dodge replaces the step aside, unlike in a rush, where the
// victim may get both.
static void dodgeByHimself(BtlChar *victim, u32 attack)
{
    bool spentAny, spentCounter;
    BtlHit_SpendDodges(victim, &spentAny, &spentCounter);
    if (spentCounter)
        BtlChar_SetFlag(victim, kFlagDodgeStrikes);
    else
        chooseDodge(victim, attack);
    // The caption belongs to a skill that was spent or to kFlagAutoDodges; kFlagAlwaysDodges alone
    // shows none.
    if (spentAny || BtlChar_TestFlag(victim, kFlagAutoDodges))
        BtlChar_SetFlag(victim, kFlagSlotCaption + (victim->skills.lastSkillSlot == 1));
}

// A pressed dodge comes first and saves the stored ones, which come second. Swaying is the last
// resort and does not need the ready state. Returns 1 when the blow is avoided.
i32 BtlHit_CheckDodge(BtlChar *attacker, BtlChar *victim)
{
    if (!BtlChar_IsFree(victim) || BtlChar_TestFlag(victim, kFlagNoDodge))
        return 0;
    const bool isReady = isReadyToDodge(victim);
    // Pressing helps against the first hit of an attack; later hits are left to the stored dodges
    // and the sway.
    if (isReady && BtlHit_IsDodgeInTime(attacker, victim) && isFirstBlow(attacker))
        dodgeInTime(victim, BtlAtk_GetFlags(attacker));
    else if (isReady && BtlHit_DodgesByHimself(victim))
        dodgeByHimself(victim, BtlAtk_GetFlags(attacker));
    else
        return sway(attacker, victim);
    return 1;
}

// A victim who is shooting can take blows marked kCanBeAbsorbed. Nothing is changed here.
i32 BtlHit_CheckArmor(const BtlChar *attacker, const BtlChar *victim)
{
    return BtlHit_GetMotionFlags(victim) & kMotionShoots && BtlAtk_GetFlags(attacker) & BtlAtkRecord::kCanBeAbsorbed;
}

bool BtlHit_Repels(const BtlChar *victim)
{
    return BtlChar_TestFlag(victim, kFlagRepels) || BtlChar_TestFlag(victim, kFlagRepelsSuper);
}

i32 BtlHit_CheckRepel(BtlChar *attacker, const BtlChar *victim)
{
    if (!BtlHit_Repels(victim))
        return 0;
    BtlChar_SetFlag(attacker, kFlagRepelled);
    return 1;
}

// The values before kNoGuard are indices into kGuardEffects, so both must keep the same order.
// BtlHit_CheckGuard relies on kNoGuard being the first value without an entry.
enum GuardType : i32 {
    kPlainGuard,
    kParry,
    kStanceUpwards,
    kStanceDownwards,
    kStanceLevel,
    kCrush,
    kIntoBlast,
    kReversal,
    kCounterGuard,
    kNoGuard, // the blow lands
    // Stops the blow like a guard, but none of the guard's effects are applied.
    kNoEffect,
};

struct GuardEffect {
    i32 attackerEffect;
    i32 attackerFlag, victimFlag; // 0 for none
    // In frames; 0 for the attacker means that neither is frozen.
    i32 attackerFreeze, victimFreeze;
    // Otherwise the victim is pushed half as far.
    bool pushesFully;
};

// One row per GuardType, from kPlainGuard to kCounterGuard.
constexpr GuardEffect kGuardEffects[] = {
    {kFxGuard, 0, 0, 0, 0, true},
    {kFxClash, 0, 0, 0, 0, true},
    {kFxGuard, 0, kFlagGuardedUpwards, 0, 0, true},
    {kFxGuard, 0, kFlagGuardedDownwards, 0, 0, true},
    {kFxGuard, 0, kFlagGuardedLevel, 0, 0, true},
    {0, kFlagCrushedGuard, kFlagGuardCrushed, 0, 0, false},
    {kFxRepelled, kFlagRepelled, kFlagGuardGaveBlast, 0, 0, false},
    {kFxReversal, kFlagRepelled, kFlagGuardKnockedBack, 2, 3, true},
    {kFxRepelled, kFlagRepelled, kFlagCountered, 2, 3, true},
};

static void crushGuard(BtlChar *attacker, BtlChar *victim)
{
    constexpr i32 kMomentum = 50000;

    BtlChar_SetHeldFlag(attacker, kFlagRushSkips);
    // Capped, so repeated crushes cannot go beyond full momentum.
    attacker->chargeMomentum = std::min(attacker->chargeMomentum + kMomentum, BtlChar::kFullMomentum);
    BtlChar_SetFxBit(victim, kFxGuardCrush);
    // Before the test below, which looks at what this blow has left him.
    BtlMember_SpendKi(victim, BtlAtk_GetGuardKiCost(attacker), 0);
    if (BtlMember_IsKiEmpty(victim))
        BtlChar_SetHeldFlag(victim, kFlagExhausted);
}

// The attacker starts one frame later but is frozen for less: with 2 and 3 from the table, delay
// and freeze add up to 3 for both.
static void freezeBoth(BtlChar *attacker, BtlChar *victim, const GuardEffect &effect)
{
    if (!effect.attackerFreeze)
        return;
    attacker->pendingFreeze = effect.attackerFreeze;
    attacker->pendingFreezeDelay = 1;
    victim->pendingFreeze = effect.victimFreeze;
    victim->pendingFreezeDelay = 0;
}

// The victim's camera always shakes, the attacker's just when the attack asks for it. Both
// controllers vibrate at half the power and time.
static void shakeOnGuard(BtlChar *attacker, BtlChar *victim)
{
    const Real power = BtlAtk_GetGuardShakePower(attacker), time = BtlAtk_GetGuardShakeTime(attacker);
    if (BtlAtk_GetFlags(attacker) & BtlAtkRecord::kShakesAttacker)
        ChrCam_AddShake(attacker, power, time);
    ChrCam_AddShake(victim, power, time);
    BtlChar_Vibrate(attacker, power * 0.5_r, time * 0.5_r);
    BtlChar_Vibrate(victim, power * 0.5_r, time * 0.5_r);
}

// Three neighbouring bits of the attack's flags, from 0x10000 to 0x40000, map to three effect bits
// that must be neighbours as well.
void BtlHit_RaiseAttackEffects(BtlChar *attacker)
{
    constexpr u32 kFirstFlag = 0x10000;

    for (i32 i = 0; i < 3; i++)
        if (BtlAtk_GetFlags(attacker) & kFirstFlag << i)
            BtlChar_SetFxBit(attacker, kFxHitAtTarget + i);
}

// Carries out a guard that has been decided. The type must be below kNoGuard, as it indexes the
// table unchecked.
static void applyGuard(BtlChar *attacker, BtlChar *victim, i32 type)
{
    constexpr i32 kReversalVoice = 18, kBlast = BtlGauge::kBlastStock / 2;

    BtlHit_RaiseAttackEffects(attacker);
    BtlChar_ClearFlag(attacker, kFlagRisesToOpponent);
    BtlChar_SetHeldFlag(attacker, kFlagAttackBlocked);
    const GuardEffect &effect = kGuardEffects[type];
    if (effect.attackerEffect)
        BtlChar_SetFxBit(attacker, effect.attackerEffect);
    if (effect.attackerFlag)
        BtlChar_SetFlag(attacker, effect.attackerFlag);
    if (effect.victimFlag)
        BtlChar_SetFlag(victim, effect.victimFlag);
    freezeBoth(attacker, victim, effect);
    if (type == kCrush)
        crushGuard(attacker, victim);
    if (type == kIntoBlast)
        BtlMember_AddBlast(victim, kBlast);
    if (type == kReversal)
        BtlChar_PlayVoice(victim, kReversalVoice);

    const Real push = BtlAtk_GetPushOnGuard(attacker);
    BtlMove_SetImpulseYaw(victim, attacker->pose.headingYaw, effect.pushesFully ? push : push * 0.5_r);
    // Styles 0 and 1 select one of two adjacent flags; any other style sets none.
    const i32 style = BtlAtk_GetGuardFlagSel(attacker);
    if (style == 0 || style == 1)
        BtlChar_SetFlag(victim, kFlagGuarded + style);
    shakeOnGuard(attacker, victim);
}

// Held towards a side, some stances meet a blow of their own kind.
static i32 stanceGuard(const BtlChar *attacker, const BtlChar *victim)
{
    // All three are needed: the stance, an attack that can be guarded by direction, and the guard
    // command still held.
    if (!BtlChar_TestFlag(victim, kFlagGuarding) || !(BtlAtk_GetFlags(attacker) & BtlAtkRecord::kGuardByDirection) ||
        !BtlInput_IsCmdHeld(victim, command(kCmdGuard)))
        return kNoGuard;
    // Level unless a direction is held, and up is asked before down. The attack has its own kind
    // for each of them.
    GuardType type = kStanceLevel;
    i32 kind = BtlAtk_GetGuardKindLevel(attacker);
    if (BtlInput_IsHeld(victim, kUp)) {
        type = kStanceUpwards;
        kind = BtlAtk_GetGuardKindUpwards(attacker);
    } else if (BtlInput_IsHeld(victim, kDown)) {
        type = kStanceDownwards;
        kind = BtlAtk_GetGuardKindDownwards(attacker);
    }
    // Kinds 0 and 2 are met by the stance. The rest give kNoGuard, which sends chooseGuard on to
    // the animation.
    return kind == 0 || kind == 2 ? type : kNoGuard;
}

// The victim's animation decides which of the attack's guard kinds is read, and that kind picks
// the outcome: 1 crushes the guard, 3 lets the blow through.
static i32 motionGuard(const BtlChar *attacker, const BtlChar *victim)
{
    constexpr GuardType kTypes[] = {kPlainGuard, kCrush, kIntoBlast, kNoGuard, kReversal};

    i32 kind;
    switch (BtlColl_GetGuardKind(victim)) {
    case 1:
        kind = BtlAtk_GetGuardKindLevel(attacker);
        break;
    case 2:
        kind = BtlAtk_GetGuardKindUpwards(attacker);
        break;
    case 3:
        kind = BtlAtk_GetGuardKindDownwards(attacker);
        break;
    case 4:
        kind = BtlAtk_GetBestGuardKind(attacker);
        break;
    case 5:
        kind = BtlAtk_GetGuardKindCounter(attacker);
        break;
    default:
        return kNoGuard;
    }
    // Kinds outside the table, negative ones included thanks to the cast, stop the blow without
    // effects.
    return static_cast<u32>(kind) < std::size(kTypes) ? kTypes[kind] : kNoEffect;
}

// Nothing here guards a blow from behind. A rushing victim parries another rush without holding
// anything, and the held stance goes before the animation.
static i32 chooseGuard(const BtlChar *attacker, const BtlChar *victim)
{
    if (BtlHit_IsFromBehind(attacker, victim))
        return kNoGuard;
    if (BtlChar_TestFlag(victim, kFlagRushing) && BtlAtk_GetId(attacker) <= kLastRush)
        return kParry;
    const i32 stance = stanceGuard(attacker, victim);
    return stance != kNoGuard ? stance : motionGuard(attacker, victim);
}

// Needs an attacker whose hit window is 0 and a standing victim whose counter time is still
// running.
bool BtlHit_IsCounterOpen(const BtlChar *attacker, const BtlChar *victim)
{
    return BtlChar_GetObj(attacker)->animation.hitWindow == 0 && BtlHit_GetMotionFlags(victim) & kMotionStanding &&
           victim->defence.counter > 0;
}

// Returns 1 when the blow is stopped. takesChip stays 1 in every case except the counter, even
// when there is no guard.
i32 BtlHit_CheckGuard(BtlChar *attacker, BtlChar *victim, i32 *takesChip)
{
    *takesChip = 1;
    if (!BtlChar_IsFree(victim))
        return 0;
    // Comes before chooseGuard and does not look at the direction, so a counter also works from
    // behind.
    if (BtlHit_IsCounterOpen(attacker, victim)) {
        TagBattle_CounterTarget(victim->actor, attacker->actor);
        applyGuard(attacker, victim, kCounterGuard);
        *takesChip = 0;
        return 1;
    }
    const i32 type = chooseGuard(attacker, victim);
    // Leaves out kNoGuard and kNoEffect, which have no row in the table; the latter still returns
    // 1 below.
    if (type < kNoGuard)
        applyGuard(attacker, victim, type);
    return type != kNoGuard;
}

// isAnswered tells a break the victim timed himself from one that comes from what he is. In the
// second case he gets neither the flag nor the voice.
static i32 breakThrow(BtlChar *attacker, BtlChar *victim, bool isAnswered)
{
    constexpr i32 kSound = 68, kOwnVoice = 0, kItsVoice = 17;

    BtlChar_SetFlag(attacker, kFlagThrowBroken);
    BtlCharSnd_PlayCommon(victim, kSound);
    BtlChar_PlayVoice(attacker, kOwnVoice);
    if (isAnswered) {
        BtlChar_SetFlag(victim, kFlagBrokeThrow);
        BtlChar_PlayVoice(victim, kItsVoice);
    }
    return 1;
}

i32 BtlHit_CheckThrowBreak(BtlChar *attacker, BtlChar *victim)
{
    if (BtlAtk_GetId(attacker) != kThrow)
        return 0;
    // An exhausted victim cannot break a throw, and even a giant does not reach the tests below.
    // Certain characters' throws, and those that drain health or Ki, fail on him instead, without
    // sound or voices.
    if (BtlChar_TestFlag(victim, kFlagExhausted)) {
        const i32 character = BtlMember_GetChara(attacker);
        const bool isBroken = character == 106 || character == 193 || BtlAtk_GetHealthDrain(attacker) > 0 ||
                              BtlAtk_GetKiDrain(attacker) > 0;
        if (isBroken)
            BtlChar_SetFlag(attacker, kFlagThrowBroken);
        return isBroken;
    }
    // These victims break the throw without any input and from any side.
    if (BtlParam_GetBodyType(victim) == BtlParamBlock::kGiant ||
        (BtlParam_GetFlags(victim) & BtlParamBlock::kBreaksThrows &&
         BtlAtk_GetFlags(attacker) & BtlAtkRecord::kThrowCanBeBroken))
        return breakThrow(attacker, victim, false);
    // The timed break: he has to be free, standing and facing the attacker, with throwBreak still
    // above 0.
    const u32 motion = BtlHit_GetMotionFlags(victim);
    if (!BtlChar_IsFree(victim) || motion & kMotionDown || !(motion & kMotionStanding) ||
        BtlHit_IsFromBehind(attacker, victim) || victim->defence.throwBreak <= 0)
        return 0;
    return breakThrow(attacker, victim, true);
}
