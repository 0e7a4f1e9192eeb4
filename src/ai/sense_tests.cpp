/*
 * Tells what a fighter can notice about himself, his target and what is coming at him. Most tests
 * join a look at the battle with isOpen, which reads side->note to see whether this was answered
 * already. Some also look at the command sequence, so that an answer under way doesn't set itself
 * off again. The tests for bursts, transformations, fusions and switches change the side: they
 * clear notes or count a wait down, so calling them an extra time has an effect.
 */
#include "actions/parameters.h"
#include "ai/commands/sequence.h"
#include "ai/data.h"
#include "ai/manager.h"
#include "ai/rules/rates.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "battle/queries/blasts.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

static i32 targetOf(const BtlAiSide *side)
{
    return TagBattle_Target(side->objId);
}

static i32 targetClass(const BtlAiSide *side)
{
    return BtlAi_GetMotionClass(targetOf(side));
}

// A bit set in note means that this was already answered, which closes the matter until the bit is
// cleared.
static bool isOpen(const BtlAiSide *side, BtlAiNote answer)
{
    return !(side->note & answer);
}

// Behind his target.
static bool isBehind(i32 actor)
{
    const i32 target = TagBattle_Target(actor);
    Vec4 own, its, rotation;
    BtlCharApi_GetPos(actor, &own);
    BtlCharApi_GetPos(target, &its);
    BtlCharApi_GetRot(target, &rotation);
    // Only the turn about the vertical axis counts, and heights are left out, so a target above or
    // below doesn't change the answer.
    Vec4 facing = {Port_sinf(rotation.y), 0.0_r, Port_cosf(rotation.y), 0.0_r};
    Vec4 way = {its.x - own.x, 0.0_r, its.z - own.z, 0.0_r};
    Vec3_Normalize(&facing, &facing);
    Vec3_Normalize(&way, &way);
    // Positive when the target looks away from the actor. A target at z 0 that faces +z, with the
    // actor at z -5, gives 1. Exactly beside it gives 0, which isn't behind.
    return Vec3_Dot(&facing, &way) > 0.0_r;
}

bool BtlAiSense_IsBehindOpponent(const BtlAiSide *side)
{
    return isBehind(side->objId);
}

bool BtlAiSense_IsOpponentBehind(const BtlAiSide *side)
{
    // The same test with the roles swapped: the opponent is the actor, measured against whomever
    // he has as his target.
    return isBehind(targetOf(side));
}

bool BtlAiSense_IsSteep(const BtlAiSide *side)
{
    constexpr Real kNear = 30.0_r, kAngle = 0.7_r;

    Vec4 own, target;
    BtlCharApi_GetPos(side->objId, &own);
    BtlCharApi_GetPos(targetOf(side), &target);
    const Real distance = Vec3_Dist(&own, &target);
    // The height is set against the straight distance, so the angle stays below about 0.79 even
    // right overhead. 0.7 is reached when the height makes up about 0.84 of the distance.
    return distance >= kNear && Port_fabsf(Port_atan2f(target.y - own.y, distance)) >= kAngle;
}

bool BtlAiSense_Prompted(const BtlAiSide *side)
{
    return BtlCharApi_GetPromptButtons(side->objId) && isOpen(side, kAnsweredPrompt);
}

i32 BtlAiSense_GetApproach(const BtlAiSide *side)
{
    if (side->seq.bottom() != kCommandApproach)
        return 0;
    const Real distance = gBtlAi->sightDistance;
    // 2 in the nearer half of the approach, but not yet within ranges[1]. With an approach of 40
    // and a range of 10, a distance of 15 gives 2, while 25 and 8 give 1.
    return distance < side->approachDistance * 0.5_r && distance > side->ranges[1] ? 2 : 1;
}

bool BtlAiSense_TargetStrikes(const BtlAiSide *side)
{
    constexpr i32 kFirstAttack = 13, kLastStrike = 17, kLastAttack = 23;

    // Doesn't count while he is in an attack himself, or when the opponent is behind him.
    return BtlAi_Sees(side, BtlAiSituation::kClose) &&
           !isBetween(BtlAi_GetMotionClass(side->objId), kFirstAttack, kLastAttack) &&
           !BtlAiSense_IsOpponentBehind(side) && isBetween(targetClass(side), kFirstAttack, kLastStrike) &&
           BtlCharApi_HasNoBlowLeft(side->objId) && isOpen(side, kAnsweredStrike);
}

bool BtlAiSense_TargetChargesSmash(const BtlAiSide *side)
{
    return BtlAi_Sees(side, BtlAiSituation::kClose) && isSmashClass(targetClass(side)) && isOpen(side, kAnsweredSmash);
}

static Real getProgress(const BtlAiSide *side)
{
    return BtlCharApi_GetTechniqueProgress(targetOf(side));
}

// One to three frames before it hits.
static bool hitsSoon(const BtlAiSide *side)
{
    const Real progress = getProgress(side);
    return progress >= 1.0_r && progress < 3.0_r;
}

bool BtlAiSense_TechniqueComes(const BtlAiSide *side)
{
    if (!isOpen(side, kAnsweredTechnique))
        return false;
    // A known kind of technique is noticed in the last frames before it hits. Without one, only
    // progress from 0 to 1 counts, which leaves out negative values.
    if (BtlCharApi_GetOppSkillKind(side->objId))
        return targetClass(side) == kClassTechnique && hitsSoon(side);
    const Real progress = getProgress(side);
    return progress >= 0.0_r && progress <= 1.0_r;
}

bool BtlAiSense_AttackComes(const BtlAiSide *side)
{
    constexpr i32 kTechnique = 2, kTechniqueOfSkill = 3; // what comes

    if (!BtlCharApi_IsGuardRested(side->objId) || !isOpen(side, kAnsweredAttack))
        return false;
    const i32 target = targetOf(side);
    switch (BtlCharApi_GetOppSkillKind(side->objId)) {
    case 1:
    case 2:
    case 5:
        // These kinds count as near once the target's speed, taken as one frame's way, and his own
        // radius cover the distance between them.
        return BtlCharApi_GetRadius(side->objId) + BtlCharApi_GetSpeed(target) >= gBtlAi->sightDistance;
    case 3:
    case 4:
    case 6:
        return BtlCharApi_FindIncomingBlast(side->objId, kTechnique) != -1;
    }
    // Without a technique or a move of the opponent's, only a blast on its way can be what comes,
    // and -1 means that there is none.
    if (!BtlCharApi_GetOppMoveKind(side->objId))
        return BtlCharApi_FindIncomingBlast(side->objId, kTechniqueOfSkill) != -1;
    return BtlCharApi_GetAttackAttr(target) & 1 && hitsSoon(side);
}

bool BtlAiSense_MayVanish(const BtlAiSide *side)
{
    constexpr i32 kVanishBehind = 45;

    return BtlAi_May(side, kVanishBehind) && isOpen(side, kAnsweredVanish);
}

bool BtlAiSense_RushGuarded(const BtlAiSide *side)
{
    constexpr i32 kAnswer = 71; // a command

    return BtlAi_GetMotionClass(side->objId) == kClassGuard &&
           BtlAi_GetRushBlow(BtlCharApi_GetMotion(targetOf(side))) >= 0 && side->seq.top() != kAnswer &&
           BtlCharApi_HasGuarded(side->objId);
}

bool BtlAiSense_MayCounter(const BtlAiSide *side)
{
    // -1 has to be ruled out by itself, because it would pass the test for 1 or less.
    const Real progress = getProgress(side);
    return BtlCharApi_GetOppSkillKind(side->objId) && progress != -1.0_r && progress <= 1.0_r &&
           isOpen(side, kAnsweredEarly) && !BtlCharApi_HasTriedCounter(side->objId);
}

bool BtlAiSense_TargetBeam(const BtlAiSide *side)
{
    return isBetween(BtlCharApi_GetOppSkillKind(side->objId), 1, 2) && isOpen(side, kAnsweredBeam);
}

bool BtlAiSense_TargetKind3(const BtlAiSide *side)
{
    return BtlCharApi_GetOppSkillKind(side->objId) == 3 && isOpen(side, kAnsweredKind3);
}

bool BtlAiSense_TargetKind0(const BtlAiSide *side)
{
    return BtlCharApi_GetOppSkillKind(side->objId) == 0 && isOpen(side, kAnsweredKind0);
}

bool BtlAiSense_MayAbsorb(const BtlAiSide *side)
{
    return BtlCharApi_IsOppSkillAbsorbable(side->objId) &&
           BtlCharApi_GetParamFlags(side->objId) & BtlParamBlock::kAbsorbs;
}

bool BtlAiSense_MayBurst(BtlAiSide *side)
{
    constexpr i32 kBurst = 46;
    constexpr i32 kAnswer = 92; // a command

    const i32 target = targetOf(side);
    // When the rush from behind is over, the passed chance is forgotten, so the next rush offers a
    // new one.
    if (!BtlSide_IsPoweredUp(target) || !BtlAiSense_IsOpponentBehind(side) || !isRushClass(targetClass(side))) {
        side->note &= ~kNoteBurstPassed;
        return false;
    }
    if (!BtlAi_May(side, kBurst) || side->note & kNoteBurstPassed)
        return false;
    // A burst seen during this motion isn't answered. Once the target goes on to another motion,
    // the notes are cleared and the test goes on.
    if (side->note & kSawBurst) {
        if (BtlCharApi_GetMotion(target) == side->notedMotion)
            return false;
        side->note &= ~(kNoteBurstPassed | kSawBurst);
    }
    return side->seq.bottom() != kAnswer;
}

bool BtlAiSense_TargetBehind(const BtlAiSide *side)
{
    constexpr i32 kAnswers[] = {6, 80, 92}; // commands

    // The listed commands keep him from starting over while one of them is at the bottom of the
    // sequence.
    return gBtlAi->sightDistance <= side->ranges[1] && BtlAiSense_IsOpponentBehind(side) &&
           std::ranges::find(kAnswers, side->seq.bottom()) == std::end(kAnswers);
}

bool BtlAiSense_MayRecover(const BtlAiSide *side)
{
    constexpr i32 kRecoveries = 41; // four bits; only the first one

    // The four bits must be exactly 1: bit 41 set and bits 42 to 44 clear. He must also have noted
    // the recovery.
    return (BtlCharApi_GetActionBits(side->objId) >> kRecoveries & 15) == 1 && side->note & kSawRecovery;
}

bool BtlAiSense_Staggers(const BtlAiSide *side)
{
    constexpr i32 kStagger = 6;
    constexpr i32 kAnswer = 80; // a command

    return BtlAi_GetMotionClass(side->objId) == kStagger && side->seq.bottom() != kAnswer;
}

// The last command counts even when it is over.
static BtlAiState stateOf(const BtlAiSide *side, bool isSo, i32 answer)
{
    // Three answers: it isn't so, it is so and unanswered, or it is so and the first entry already
    // holds the answering command.
    return !isSo ? kNotSo : side->seq.entries[0].command == answer ? kAnswersIt : kIsSo;
}

BtlAiState BtlAiSense_Stunned(const BtlAiSide *side)
{
    constexpr i32 kAnswer = 81;

    return stateOf(side, BtlCharApi_GetStunTimer(side->objId), kAnswer);
}

BtlAiState BtlAiSense_Exhausted(const BtlAiSide *side)
{
    constexpr i32 kAnswer = 82;

    return stateOf(side, BtlCharApi_IsExhausted(side->objId), kAnswer);
}

static Real getHealth(const BtlAiSide *side)
{
    return Real(BtlCharApi_GetHp(side->objId)) / Real(BtlCharApi_GetHpMax(side->objId));
}

constexpr i32 kFormPause = 600;

// Counts down to the frame in which a change comes into question again.
static bool isTime(i32 *wait)
{
    // A wait of 600 answers false 599 times and true on the next call. From then on it stays at -1
    // and is true each time, until somebody sets it again. A wait of 0 is true at once.
    const i32 before = *wait;
    *wait = before > 1 ? before - 1 : -1;
    return before <= 1;
}

static bool wantsTransformation(BtlAiSide *side)
{
    if (BtlCharApi_IsChangingForm(side->objId)) {
        // Starts the pause anew for as long as the change lasts, so the count begins when it is
        // over.
        side->transformWait = kFormPause;
        return false;
    }
    const i32 threshold = BtlAi_GetFighterRate(side, BtlAiFighterParam::kFormThreshold);
    // The wait is tested first so that it runs down whatever his health. With a threshold of 40,
    // he wants to change at 40 percent health or less.
    return isTime(&side->transformWait) && getHealth(side) * 100.0_r <= Real(threshold);
}

bool BtlAiSense_MayTransform(BtlAiSide *side)
{
    // A story word skips both the wait and the health, and the wait doesn't run down in that call.
    if (!BtlCharApi_GetStoryWord(side->objId) && !wantsTransformation(side))
        return false;
    const i32 cost = BtlCharApi_GetTransformCost(side->objId);
    // A cost of 0 means no transformation here, however much blast he has.
    return BtlCharApi_CanTransform(side->objId) && cost && BtlSide_GetBlast(side->objId) >= cost;
}

bool BtlAiSense_MayFuse(BtlAiSide *side)
{
    constexpr i32 kEarlier = 20; // than transformations

    if (BtlCharApi_IsChangingForm(side->objId)) {
        side->fusionWait = kFormPause;
        return false;
    }
    const i32 threshold = BtlAi_GetFighterRate(side, BtlAiFighterParam::kFormThreshold) + kEarlier;
    // The wait stands still while he can't fuse, since that is tested before it. A form threshold
    // of 40 lets him fuse from 60 percent health down.
    return BtlCharApi_CanFuse(side->objId) && isTime(&side->fusionWait) && getHealth(side) * 100.0_r <= Real(threshold);
}

bool BtlAiSense_MaySwitch(BtlAiSide *side)
{
    // The wait runs down only in calls where he isn't powered up and could switch.
    if (BtlSide_IsPoweredUp(side->objId) || !BtlCharApi_CanSwitch(side->objId) || !isTime(&side->switchWait))
        return false;
    // Lost health gives up to 70 points and spent ki up to 30. Half his health and a quarter of
    // his ki give 35 + 22 = 57, which is enough for a threshold of 57 or less.
    const i32 hurt = static_cast<i32>((1.0_r - getHealth(side)) * 70.0_r);
    const i32 spent =
        static_cast<i32>((Real(BtlCharApi_GetKi(side->objId)) / -Real(BtlGauge::kMaxKi) + 1.0_r) * 30.0_r);
    return hurt + spent >= BtlAi_GetTypeRate(side, BtlAiTypeParam::kSwitchThreshold);
}

bool BtlAiSense_TargetArmoured(const BtlAiSide *side)
{
    return BtlCharApi_GetArmorBreakLevel(side->objId) > 3;
}

bool BtlAiSense_TargetGiant(const BtlAiSide *side)
{
    constexpr i32 kGiant = 4;

    return BtlCharApi_GetBodyType(targetOf(side)) == kGiant;
}
