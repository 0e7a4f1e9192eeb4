/*
 * Works out which melee blows land in a frame. BtlBodyHit_Update tests attack volumes against the
 * target's body and notes touches as bits in both fighters' work, which BtlColl_Update goes by
 * later. That pass first renews each fighter's window state, stops if a clash or rush takes over,
 * then tests each attacker, settles trades and applies what is left. Between these steps
 * `hitTarget` carries the result: the victim's actor, or -1 for no blow. kFlagWindowHit keeps one
 * hit window from being tested again after it has met its victim.
 */
#include "actions/attack_records.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/hits/hits.h"
#include "battle/hits/techniques.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"
#include "core/math/library.h"
#include "objects/object.h"
#include "sys/math/angles.h"

u32 BtlHit_GetMotionFlags(const BtlChar *fighter)
{
    return BtlAnim_GetFlags(fighter->animation);
}

static i32 hitWindow(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->animation.hitWindow;
}

// Windows are numbered downwards once they have passed.
bool BtlHit_HasNoWindow(const BtlChar *fighter)
{
    const BtlObjAnim &animation = BtlChar_GetObj(fighter)->animation;
    // With two windows the value is -3 once both are over. A motion without windows matches at -1.
    return animation.hitWindow == -1 - animation.hitWindowCount;
}

bool BtlHit_HasStruck(const BtlChar *fighter)
{
    // A motion without any window also passes BtlHit_HasNoWindow, so the opening events are
    // counted to tell the two apart.
    return BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kOpensHit, 0, kEventCount) > 0 &&
           BtlHit_HasNoWindow(fighter);
}

static bool touchesBody(const BtlChar *fighter)
{
    // Bits 24 to 27, one for each team or actor that he touches. Bits 28 to 31, for those who
    // touch him, are left out.
    constexpr u32 kAnyTeam = 0xF << 24;

    const BtlCharWork *work = BtlChar_GetObj(fighter)->work;
    return work && work->contact & kAnyTeam;
}

i32 BtlHit_GetHitNo(const BtlChar *fighter)
{
    // A touch goes by the window that is open now; mere reach goes by the count that
    // BtlHit_TestHit keeps.
    if (touchesBody(fighter))
        return hitWindow(fighter);
    return BtlChar_TestFlag(fighter, kFlagInReach) ? fighter->hitFrameNo : -1;
}

// Compares this frame's window with the last one, so `prevHitWindow` may be overwritten only at
// the end.
static void beginFrame(BtlChar *fighter)
{
    fighter->reactCode = kReactNone;
    if (BtlChar_TestFlag(fighter, kFlagAnimationStarted))
        BtlChar_ClearFlag(fighter, kFlagWindowHit);
    const i32 window = hitWindow(fighter);
    const bool hasEnded = window < 0 && fighter->prevHitWindow >= 0;
    // A miss counts after the last window, not between two of them, and not when a new animation
    // cut the old one short. This has to come before the flag is cleared below, or a blow that met
    // its victim would count as a miss, too.
    if (hasEnded && !BtlChar_TestFlag(fighter, kFlagWindowHit) && !BtlChar_TestFlag(fighter, kFlagAnimationStarted) &&
        BtlHit_HasNoWindow(fighter))
        BtlChar_SetHeldFlag(fighter, kFlagAttackMissed);
    // A change of window makes him able to strike again. While the same window stays open the flag
    // is kept, so a window of ten frames still gets one hit.
    if (window < 0 || window != fighter->prevHitWindow)
        BtlChar_ClearFlag(fighter, kFlagWindowHit);
    fighter->prevHitWindow = window;
}

// Any single overlap is enough, spheres being tried before boxes. The contact data is discarded,
// and an empty list of parts gives 0.
i32 BtlBodyHit_TestVolumes(const BtlCharWork *attacker, const BtlBodyPart *parts)
{
    Vec4 normal, point;
    Real depth;
    const BtlAttackVolumes &attack = attacker->attack;
    for (i32 i = 0; i < attack.sphereCount; i++)
        for (const BtlBodyPart *part = parts; part; part = part->following())
            if (ColSphere_ContactObb(&attack.spheres[i], &part->box, &normal, &point, &depth))
                return 1;
    for (i32 i = 0; i < attack.boxCount; i++)
        for (const BtlBodyPart *part = parts; part; part = part->following())
            if (ColObb_Overlaps(&attack.boxes[i], &part->box))
                return 1;
    return 0;
}

// Has to stay within 0 to 3: testBodies gives each direction four bits, and a larger number would
// spill out of its range.
static i32 teamBit(const BtlChar *fighter)
{
    return TagBattle_Active() ? TagBattle_Team(fighter->actor) : fighter->actor;
}

static void testBodies(const BtlChar *attacker, const BtlChar *victim)
{
    constexpr i32 kTouches = 24, kIsTouched = 28;

    BtlObj *own = BtlChar_GetObj(attacker), *its = BtlChar_GetObj(victim);
    // The bounding boxes are compared before the single volumes, which spares the nested loops for
    // fighters who are far apart.
    if (own->animation.hitWindow < 0 || !own->work || !its->work || !its->body.parts ||
        !ColBox_Overlaps(&own->work->attack.bounds, &its->body.partsBox) ||
        !BtlBodyHit_TestVolumes(own->work, its->body.parts))
        return;
    // In a battle without teams, actor 0 touching actor 1 sets bit 25 in his own work and bit 28
    // in the other's.
    own->work->contact |= 1u << (kTouches + teamBit(victim));
    its->work->contact |= 1u << (kIsTouched + teamBit(attacker));
}

void BtlBodyHit_Update()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        testBodies(BtlChar_Get(actor), BtlChar_Get(TagBattle_Target(actor)));
}

void BtlColl_UpdateFrozen(BtlChar *fighter)
{
    fighter->hitTarget = -1;
}

static bool canTest(const BtlChar *attacker)
{
    if (TagBattle_Active() &&
        (BtlChar_IsFrozen(attacker) || !TagBattle_CanInteract(attacker->actor, TagBattle_Target(attacker->actor))))
        return false;
    // A window that has met its victim is used up, and without an attack id there is no record to
    // strike with.
    return !BtlChar_TestFlag(attacker, kFlagWindowHit) && BtlAtk_GetId(attacker) >= 0;
}

bool BtlHit_IsAimed(const BtlChar *attacker)
{
    return BtlAtk_GetFlags(attacker) & BtlAtkRecord::kHitsAllAround ||
           Port_fabsf(BtlOpp_GetYawFromFacing(attacker)) < kHalfPi;
}

static void testAgainst(BtlChar *attacker, BtlChar *victim)
{
    constexpr u32 kChipFlags = kDamageGuarded | kDamageNoHit;

    // Set before the victim's answers are asked, so a blow that is dodged or guarded uses up its
    // window as well.
    BtlChar_SetHeldFlag(attacker, kFlagWindowHit);
    // The first check that returns 1 ends the chain, and the later ones aren't run. Their order
    // thus decides which defence wins.
    if (BtlHit_IsVoid(attacker, victim) || BtlHit_CheckDodge(attacker, victim) || BtlHit_CheckArmor(attacker, victim) ||
        BtlHit_CheckRepel(attacker, victim)) {
        if (!BtlChar_TestFlag(victim, kFlagDodgeBack))
            BtlChar_SetHeldFlag(attacker, kFlagAttackMissed);
        return;
    }
    i32 takesChip;
    // `takesChip` is read only after the guard has held; the chip damage then goes out at once,
    // without a `hitTarget`.
    if (BtlHit_CheckGuard(attacker, victim, &takesChip)) {
        if (takesChip)
            BtlHit_Damage(attacker, victim, BtlAtk_GetGuardDamage(attacker), kChipFlags);
        return;
    }
    // After a broken throw `hitTarget` stays at the -1 that BtlColl_Update gave it, so the blow
    // isn't applied.
    if (!BtlHit_CheckThrowBreak(attacker, victim))
        attacker->hitTarget = victim->actor;
}

void BtlHit_TestHit(BtlChar *attacker)
{
    // Has to come before canTest: when the counter holds it sets kFlagWindowHit, and canTest then
    // turns the blow away.
    if (KlwGameplay_ZCounter2Enabled())
        KlwZCounter2_BeforeHit(attacker);
    if (!canTest(attacker))
        return;
    const bool isInReach = BtlChar_TestFlag(attacker, kFlagInReach);
    if ((isInReach || touchesBody(attacker)) && BtlHit_IsAimed(attacker))
        testAgainst(attacker, BtlOpp_Get(attacker));
    // Counts up after the test, so BtlHit_GetHitNo still gives the current number while the blow
    // is being judged. Frames in reach count even if he isn't aimed at his target.
    attacker->hitFrameNo += isInReach;
}

static void endInTie(BtlChar *fighter)
{
    fighter->hitTarget = -1;
    BtlChar_SetFxBit(fighter, kFxClash);
    ChrCam_AddShake(fighter, 2.0_r, 0.3_r);
    BtlChar_Vibrate(fighter, 1.0_r, 0.1_r);
    BtlChar_SetHeldFlag(fighter, kFlagAttackBlocked);
}

// Of two who hit each other the stronger blow lands.
static void resolveTrades()
{
    for (i32 i = 0; i < gBtlChars->count; i++) {
        BtlChar *a = BtlChar_Get(i);
        // Looking only at higher actors meets each pair once and also skips -1.
        BtlChar *b = a->hitTarget > i ? BtlChar_Get(a->hitTarget) : nullptr;
        if (!b || b->hitTarget != i)
            continue;
        const i32 own = BtlAtk_GetPriority(a), its = BtlAtk_GetPriority(b);
        // With priorities 3 and 2 the second fighter loses his target and the first one's blow
        // lands. With equal ones neither lands.
        if (own == its) {
            endInTie(a);
            endInTie(b);
        } else {
            (own > its ? b : a)->hitTarget = -1;
        }
    }
}

void BtlColl_Update()
{
    const i32 count = gBtlChars->count;
    for (i32 actor = 0; actor < count; actor++)
        beginFrame(BtlChar_Get(actor));
    if (BtlHit_CheckClash() || BtlHit_CheckRush())
        return;
    BtlHit_CheckProximityAll();
    for (i32 actor = 0; actor < count; actor++) {
        BtlChar *fighter = BtlChar_Get(actor);
        fighter->hitTarget = -1;
        BtlHit_TestHit(fighter);
    }
    // Blows are applied only after everyone has been tested. Otherwise the first fighter's hit
    // would already change the second before their blows could be compared.
    resolveTrades();
    for (i32 actor = 0; actor < count; actor++)
        BtlHit_ApplyHit(BtlChar_Get(actor));
}
