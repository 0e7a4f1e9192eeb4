// A fighter's techniques: two in the slots 2 and 3 and the ultimate in slot 4. Slots 0 and 1 are his skills.
#pragma once

#include "core/math/types.h"

struct BtlChar;
struct BtlPromptRow;

struct BtlSuperBlock {
    static constexpr i32 kFirstSlot = 2, kSlots = 3;
    static constexpr i32 kUltimate = 4;

    // Of moreFlags.
    static constexpr u32 kHits = 1 << 0;
    static constexpr u32 kKeepsTurning = 1 << 11;
    static constexpr u32 kNoRecoil = 1 << 24;
    static constexpr u32 kKnockOutFalls = 1 << 25; // the victim takes action 235
    static constexpr u32 kShakesOnFire = 1 << 26;
    static constexpr u32 kShakesWhileHeld = 1 << 27;
    static constexpr u32 kShakesAllNear = 1 << 28;
    static constexpr u32 kEndsAttackerAura = 1 << 29;
    static constexpr u32 kEndsVictimAura = 1 << 30;
    static constexpr u32 kKeepsStageBright = 1u << 31;
    // Of flags.
    static constexpr u32 kUnguardable = 1 << 0;
    static constexpr u32 kUnguardableCharged = 1 << 1;
    static constexpr u32 kCanBeAbsorbed = 1 << 2;
    static constexpr u32 kDrainsNoGain = 1 << 3;
    static constexpr u32 kAbilityTakesOne = 1 << 4; // targets with that ability take 1 damage
    static constexpr u32 kSkipsSounds = 1 << 5 | 1 << 6;
    static constexpr u32 kNoStepBefore = 1 << 9;
    static constexpr u32 kPerhapsNoDamage = 1 << 10; // of the whole sequence: in half of the cases 1
    static constexpr u32 kPlacesAtFirstStep = 1 << 11;
    static constexpr u32 kNoPitch = 1 << 12;
    static constexpr u32 kSacrifice = 1 << 13;
    static constexpr u32 kEndsInFall = 1 << 14;
    static constexpr u32 kRage = 1 << 15; // another colour, and more damage while a skill drains his ki
    static constexpr u32 kPairedOption = 1 << 16;
    static constexpr u32 kCameraAims = 1 << 18;
    static constexpr u32 kVictimChangesForm = 1 << 19;
    static constexpr u32 kHoldsThroughFinish = 1 << 20;
    static constexpr u32 kTakesFacing = 1 << 21;
    static constexpr u32 kThrowAngles = 1 << 22;
    static constexpr u32 kCaughtTurns = 1 << 23;
    static constexpr u32 kNoSequenceDamage = 1 << 24;
    static constexpr u32 kPutsDownAtEnd = 1 << 26;
    static constexpr u32 kChecksGiants = 1 << 27;
    static constexpr u32 kReleaseFlag = 1 << 28;
    static constexpr u32 kQuietDamage = 1 << 29;
    static constexpr u32 kPartnerLikeUser = 1 << 30; // his costume and form
    static constexpr u32 kNoLean = 1u << 31;

    enum Type : i32 {
        kBeam,
        kLongBeam,
        kChargeBeam,
        kRepeatedShots,
        kSteeredDash,
        kSteeredDash2,
        kStraightDash,
        kBeamToFinish,
        kFlyingRush,
        kWarpBeam,
        kRushStrike,
    };

    u32 moreFlags[kSlots], flags[kSlots];
    i16 id[kSlots];
    i16 power[kSlots]; // in struggles, and against dodges
    Real shotTime[kSlots];
    Real shotFrames[kSlots];   // that a technique shot's blast flies
    Real beamPower[kSlots];    // where two beams meet
    Real hitScale[kSlots];     // of the push
    Real shotSpeed[kSlots];    // km/h
    Real shotTurnRate[kSlots]; // degrees a second
    u32 sizeBits[kSlots];      // the bits of a float: the size
    Real stageImpactScale[kSlots], fighterImpactScale[kSlots];
    i8 extraByte[kSlots]; // kind of the hits' effects
    i8 shots[kSlots], hitsPerShot[kSlots];
    i8 hitShape[kSlots];  // 0 spheres, 1 capsules
    i8 extraHits[kSlots]; // of each shot, after the first
    i8 hitInterval[kSlots];
    i8 stageImpact[kSlots], fighterImpact[kSlots];
    i8 eventNodes[6][kSlots]; // of the body
    i8 streaks[8][kSlots];    // by step
    u8 unused210[2];
    Real streakAngles[8][kSlots]; // degrees
    i8 streakParam[kSlots];
    u8 unused311;
    i8 shotKind[kSlots];
    i8 hitDirKind[kSlots];
    i8 type[kSlots];
    i8 react[kSlots], reactAlt[kSlots];
    i8 reactWhenDown[kSlots], reactAltWhenDown[kSlots]; // against somebody who is down
    i8 landingKind[kSlots];
    i8 guardKind[kSlots];
    i8 hitSound[2][kSlots]; // by the contact's kind
    i8 stepCount[kSlots];   // of the rush sequence
    i8 blurStart[kSlots], blurStop[kSlots];
    i8 effectByte[kSlots];
    i8 oppKind[kSlots];  // as the opponent's computer sees it
    i8 lastStep[kSlots]; // at which the victim changes form; negative: the sequence's last
    u8 unused363;
    Real push[kSlots], guardPush[kSlots]; // km/h
    i32 damage[kSlots], guardDamage[kSlots];
    i32 kiCost[kSlots];
    i32 recoilDamage[kSlots];
    i32 drain[kSlots];
    Real cooldown[kSlots], chargeLimit[kSlots]; // seconds
    Real chargeScale[kSlots];                   // of the damage, at full charge
    Real throwYaw[kSlots], throwPitch[kSlots];  // degrees
    Real rushSpeed[kSlots];                     // km/h
    u8 throwCostume[kSlots][4];                 // the partner's, by the user's costume
    Real shotStep[kSlots];                      // of a technique shot, each frame
    i8 loadWaitStep[kSlots];
    i8 effectStepLimit[kSlots];
    i8 partnerValue[kSlots];
    i8 promptRow[kSlots];
    Real finishCutStart[kSlots], finishCutEnd[kSlots]; // seconds
    i16 throwChara[4][kSlots];                         // the partner, by the user's costume; negative: none
};
static_assert(sizeof(BtlSuperBlock) == 604);

u32 BtlSuper_GetMoreFlags(const BtlChar *fighter, i32 slot);
u32 BtlSuper_GetFlags(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetId(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetType(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetPower(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetHitKind(const BtlChar *fighter, i32 slot); // extraByte
i32 BtlSuper_GetOppKind(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetKiCost(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetCooldownFrames(const BtlChar *fighter, i32 slot);

// The shots.
Real BtlSuper_GetShotTime(const BtlChar *fighter, i32 slot); // seconds
Real BtlSuper_GetShotSpeed(const BtlChar *fighter, i32 slot);
Real BtlSuper_GetShotTurnRate(const BtlChar *fighter, i32 slot);
u32 BtlSuper_GetShotSizeBits(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetShots(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetHitsPerShot(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetRepeatsPerHit(const BtlChar *fighter, i32 slot); // how often each of those hits
i32 BtlSuper_GetHitCount(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetChargeLimitFrames(const BtlChar *fighter, i32 slot);
Real BtlSuper_GetChargeScale(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetReleaseDelayFrames(const BtlChar *fighter, i32 slot);

// The hits.
i32 BtlSuper_GetHitDirKind(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetReact(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetReactAlt(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetReactDown(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetReactAltDown(const BtlChar *fighter, i32 slot);
i32 BtlSuper_IsThrow(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetGuardKind(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetHitSound(const BtlChar *fighter, i32 slot, i32 contact);
Real BtlSuper_GetPush(const BtlChar *fighter, i32 slot);
Real BtlSuper_GetGuardPush(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetBaseDamage(const BtlChar *fighter, i32 slot, i32 whole); // else of one hit
i32 BtlSuper_GetBaseGuardDamage(const BtlChar *fighter, i32 slot, i32 whole);
i32 BtlSuper_GetDamage(const BtlChar *fighter, i32 slot, i32 guarded, i32 whole);
i32 BtlSuper_GetRecoilDamage(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetDrain(const BtlChar *fighter, i32 slot);

// Rush sequences.
Real BtlSuper_GetRushSpeed(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetStepCount(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetLastStep(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetLandingKind(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetLoadWaitStep(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetEffectStepLimit(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetPartnerValue(const BtlChar *fighter, i32 slot);
Real BtlSuper_GetThrowYaw(const BtlChar *fighter, i32 slot);
Real BtlSuper_GetThrowPitch(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetFinishCutStart(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetFinishCutEnd(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetThrowChara(const BtlChar *fighter, i32 slot); // the partner
i32 BtlSuper_GetThrowCostume(const BtlChar *fighter, i32 slot);
i32 BtlSuper_GetThrowVariant(const BtlChar *fighter, i32 slot); // his form
// Where the sequence stands on this stage; without a table nothing is written.
void BtlSuper_GetStagePlacement(const BtlChar *fighter, i32 slot, i32 entry, Vec4 *position, Vec4 *rotation);

i32 BtlSuper_GetPromptRowIndex(const BtlChar *fighter, i32 slot);
const BtlPromptRow *BtlSuper_GetPromptRow(const BtlChar *fighter, i32 slot);
