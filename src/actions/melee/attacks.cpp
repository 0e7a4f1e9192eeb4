/*
 * Runs an attack of the shared table from its first motion to its follow-up, and holds steps that
 * other attack handlers reuse. On entry the attack is latched first, and the steps after it read
 * motion, cut and approach from fighter->attack. Each update plays at most two motions and moves
 * him by whether the blow has hit, failed or is still on its way. The decide phase queues a
 * follow-up after a hit and requests it once the motion is past cancelAt. If the motions run out
 * first, BtlAct_RequestAttackEnd picks the action that comes next.
 */
#include "actions/melee/attacks.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/strikes.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"

#include <algorithm>

void BtlAttack_ShowStart(BtlChar *fighter)
{
    if (fighter->attack.attr & kAtkSnapsCamera)
        BtlChar_SetFlag(fighter, kFlagCamSnaps);
    // Lead-ins outside 1 to 3, 0 among them, show nothing.
    if (fighter->attack.leadIn >= 1 && fighter->attack.leadIn <= 3)
        BtlChar_SetFxBit(fighter, kFxAppear);
}

void BtlAttack_ShowCut(BtlChar *fighter)
{
    if (fighter->attack.cut >= 0)
        BtlStrike_ShowCut(fighter, fighter->attack.cut);
}

void BtlAttack_EndCutOnHit(BtlChar *fighter)
{
    if (fighter->attack.attr & kAtkEndsCutOnHit && fighter->attack.cut >= 0 &&
        BtlChar_IsFlagRaised(fighter, kFlagAttackHit))
        ChrCam_EndCut(fighter);
}

void BtlAct_RequestAttackEnd(BtlChar *fighter, const BtlAtkSetup *attack)
{
    // It takes both the attribute and a miss to end in the idle action; a hit ends in neutral even
    // with the attribute set.
    const bool idles = attack->attr & kAtkIdlesAfterMiss && BtlChar_TestFlag(fighter, kFlagAttackMissed);
    BtlAct_Request(fighter, idles ? kActionIdleOnce : kActionNeutral);
}

// The last that he asks for counts.
static void queueFollowUp(BtlChar *fighter, BtlAtkSetup *attack)
{
    // A negative row stands for no follow-up. Rows count from kActionAttack, so row 3 asks for
    // kActionAttack + 3.
    for (const i32 row : {attack->firstFollow, attack->secondFollow})
        if (row >= 0 && BtlDecide_QueueAttack(fighter, kActionAttack + row))
            attack->followFlag = 1;
    // followFlag tells that the queue holds an attack of the table. Each branch below that queues
    // something else must clear it, or the cut would be kept for the wrong action.
    const u32 attr = attack->attr;
    if (attr & kAtkThenDash && BtlDecide_Attack(fighter, kMayFollowDash))
        attack->followFlag = 0;
    if (attr & kAtkThenVanish && BtlDecide_Attack(fighter, kMayFollowVanish))
        attack->followFlag = 0;
    if (attr & kAtkThenRush && BtlDecide_Attack(fighter, kMayRush))
        attack->followFlag = 0;
    if (attr & kAtkThenQuickRush && BtlDecide_Asks(fighter, kAskRush)) {
        BtlAct_SetQueue(fighter, 0, kActionRushRapid);
        attack->followFlag = 0;
    }
    // This mask has two bits, and either of them is enough to try the finish.
    if (attr & kAtkThenFinish && BtlAct_QueueComboFinish(fighter))
        attack->followFlag = 0;
}

void BtlAct_DecideAttackFollow(BtlChar *fighter, BtlAtkSetup *attack)
{
    if (!BtlStrike_HasHit(fighter))
        return;
    queueFollowUp(fighter, attack);
    // The follow-up is queued before this test, so a wish made early in the motion waits until
    // progress is above cancelAt. With cancelAt 0.6, a progress of exactly 0.6 still waits.
    if (BtlChar_TestFlag(fighter, kFlagAttackBlocked) || attack->cancelAt >= BtlAnim_GetProgress(fighter))
        return;
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
    if (attack->followFlag && attack->attr & kAtkKeepsCut)
        BtlChar_SetHeldFlag(fighter, kFlagKeepsCut);
}

// When both attack, the camera shows the one who began later.
static void showCut(BtlChar *fighter)
{
    // The higher frame count began earlier: at frame 12 against 5 he was first and shows no cut. A
    // tie counts as first too.
    const bool isFirst =
        BtlAct_IsAttackId(BtlOpp_GetSeenAction(fighter)) && fighter->actionFrame >= BtlOpp_GetSeenFrame(fighter);
    if (fighter->attack.cut < 0 || isFirst)
        return;
    BtlAttack_ShowCut(fighter);
    BtlChar_SetFlag(fighter, kFlagEndsTargetCut);
}

static void beginAttack(BtlChar *fighter)
{
    BtlAct_LatchAttack(fighter);
    BtlAnim_Play(fighter, fighter->attack.motion, kBlend);
    BtlStrike_Lunge(fighter);
    BtlAct_PlayPickedVoice(fighter);
    BtlAttack_ShowStart(fighter);
    showCut(fighter);
}

static void playMotions(BtlChar *fighter)
{
    constexpr i32 kMotions = 2; // an attack has no more

    const BtlAtkSetup &attack = fighter->attack;
    i32 *index = &fighter->actionLocals[2];
    // The index of the last motion is 0 for one part and 1 for two or more, so an attack with five
    // parts still ends after its second motion.
    if (*index >= std::min<i32>(attack.parts, kMotions) - 1) {
        if (BtlAnim_Advance(fighter, 0))
            BtlAct_RequestAttackEnd(fighter, &attack);
        return;
    }
    BtlAnim_SetStep(fighter, 2.0_r * attack.step);
    *index += BtlAnim_AdvanceThen(fighter, 0, attack.motion2, 0.0_r);
}

static void moveToTarget(BtlChar *fighter)
{
    // An approach below this counts as none, and he brakes instead of being driven forward.
    constexpr Real kStays = Real::fromBits(0x38D1B717); // 0.0001

    const Real approach = fighter->attack.approach;
    // Stopping is not enough by itself, as the move below would set the approach speed again. That
    // is why it gets 0 after a hit.
    if (BtlStrike_HasHit(fighter))
        BtlStrike_Stop(fighter);
    if (BtlStrike_HasFailed(fighter))
        BtlStrike_RunOut(fighter);
    else if (approach < kStays)
        BtlStrike_SlowDown(fighter);
    else
        BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched, BtlStrike_HasHit(fighter) ? 0.0_r : approach,
                    kAtOnce);
}

void BtlAct_AttackHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginAttack(fighter);
    } else if (phase == kActUpdate) {
        // This attack is not charged, so its level is set to full in each update, whatever an
        // earlier charge left there.
        fighter->chargeLevel = 1.0_r;
        playMotions(fighter);
        moveToTarget(fighter);
        BtlAnim_SetHitScale(fighter, 2.0_r);
        BtlChar_SetFlag(fighter, kFlagCamNoDrift);
        BtlChar_SetFxBit(fighter, kFxCharacter);
        BtlAttack_EndCutOnHit(fighter);
    } else if (phase == kActDecide) {
        BtlAct_DecideAttackFollow(fighter, &fighter->attack);
    }
}
