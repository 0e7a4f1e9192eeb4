// What the computer sees of the battle. Its rules ask for these situations.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlAiSide;

// Bits of the situation word.
enum class BtlAiSituation : i16 {
    // Lies outside the word: BtlAi_Sees answers false for it.
    kNone = -1,
    // The values are shift counts into a 64-bit word, not masks.
    kInFight = 1,
    kBeforeFight = 2,
    kNotLockedOn = 3,
    // These three must keep adjacent places in this order, as must the free and powered ones
    // below, since BtlAiSense_Derived copies all three with one shift. Just one of them is set in
    // a pass.
    kClose = 4,
    kMiddle = 5,
    kFar = 6,
    // Set whenever BtlAiSense_Derived runs, so missing while BtlAiSense_IsBusy holds.
    kFreeClose = 7, // the same while nothing needs an answer, and the next three with max power
    kFreeMiddle = 8,
    kFreeFar = 9,
    kPoweredClose = 10,
    kPoweredMiddle = 11,
    kPoweredFar = 12,
    kNotBehindTarget = 13,
    kBehindTarget = 14,
    kPoweredUp = 15,
    kTargetStunned = 16,
    kTargetHit = 17,
    kTargetFallsHard = 18,
    kTargetDownFar = 19,
    kTargetDownNear = 20,
    kClashesBlows = 21,
    kClashesBeams = 22,
    kSteep = 23, // the way to the target
    kSightBlocked = 24,
    kMayFollowUp = 25,
    kDashes = 26,
    kPrompted = 27,
    // This and the next three come from BtlAiSense_Reactions and are missing while he is busy,
    // exhausted or stunned. kAttackComes comes from BtlAiSense_Basic and is there even then.
    kTargetStrikes = 28,
    kTargetChargesSmash = 29,
    kBlastComes = 30,
    kTechniqueComes = 31,
    kAttackComes = 32,
    kMayVanish = 33,
    kRushGuarded = 34,
    kMayCounter = 35,
    kTargetBeam = 36, // by how the disc sorts techniques
    kTargetKind3 = 37,
    kTargetKind0 = 38,
    kMayAbsorb = 39,
    kMayBurst = 40,
    kTargetBehind = 41,
    kFallen = 42,
    kMayRecover = 43,
    kHit = 44,
    kMayGetUp = 45,
    kMayRecoverAir = 46,
    kMayRecoverToTarget = 47,
    kHitHard = 48,
    kStaggers = 49,
    kStunned = 50,
    kExhausted = 51,
    // One of these four is set in each pass, by the share of full ki: 100, 60 and 20 percent are
    // the least for the first three.
    kKiFull = 52,
    kKiHigh = 53,
    kKiMiddle = 54,
    kKiLow = 55,
    kMayTransform = 56,
    kMayFuse = 57,
    kMaySwitch = 58,
    kMarked = 59,
    kTargetArmoured = 60,
    kTargetGiant = 61,
    kKind3WhileApproaching = 62,
    // The highest place that a u64 has, so nothing can be added after it.
    kApproached = 63,
};

bool BtlAi_Sees(const BtlAiSide *side, BtlAiSituation situation);

// What his action allows, by its bit (battle/hits/action_bits.cpp).
bool BtlAi_May(const BtlAiSide *side, i32 bit);

void BtlAi_NoteOpponent(BtlAiSide *side, u32 notes); // and what he does now

// Needs TagAi_UpdateSight to have run for this fight first, as it reads the distance and flags
// left in gBtlAi.
void BtlAiSense_Update(BtlAiSide *side);
void BtlAiSense_Basic(BtlAiSide *side);
void BtlAiSense_Reactions(BtlAiSide *side);
void BtlAiSense_Derived(BtlAiSide *side);
// Not a plain question: it winds or counts down busyFrames.
bool BtlAiSense_IsBusy(BtlAiSide *side);
void BtlAiSense_NoteOppState(BtlAiSide *side);

bool BtlAiSense_IsBehindOpponent(const BtlAiSide *side);
bool BtlAiSense_IsOpponentBehind(const BtlAiSide *side);
bool BtlAiSense_IsSteep(const BtlAiSide *side);
bool BtlAiSense_Prompted(const BtlAiSide *side);
i32 BtlAiSense_GetApproach(const BtlAiSide *side); // 0 doesn't approach, 1 does, 2 has come half the way

// The situations.
bool BtlAiSense_TargetStrikes(const BtlAiSide *side);
bool BtlAiSense_TargetChargesSmash(const BtlAiSide *side);
bool BtlAiSense_TechniqueComes(const BtlAiSide *side);
bool BtlAiSense_AttackComes(const BtlAiSide *side);
bool BtlAiSense_MayVanish(const BtlAiSide *side);
bool BtlAiSense_RushGuarded(const BtlAiSide *side);
bool BtlAiSense_MayCounter(const BtlAiSide *side);
bool BtlAiSense_TargetBeam(const BtlAiSide *side);
bool BtlAiSense_TargetKind3(const BtlAiSide *side);
bool BtlAiSense_TargetKind0(const BtlAiSide *side);
bool BtlAiSense_MayAbsorb(const BtlAiSide *side);
bool BtlAiSense_MayBurst(BtlAiSide *side);
bool BtlAiSense_TargetBehind(const BtlAiSide *side);
bool BtlAiSense_MayRecover(const BtlAiSide *side);
bool BtlAiSense_Staggers(const BtlAiSide *side);
// kNotSo is 0, so a plain test catches both others: each ends BtlAiSense_Reactions, but only kIsSo
// sets the bit.
enum BtlAiState : i32 { kNotSo, kAnswersIt, kIsSo };
BtlAiState BtlAiSense_Stunned(const BtlAiSide *side);
BtlAiState BtlAiSense_Exhausted(const BtlAiSide *side);
bool BtlAiSense_MayTransform(BtlAiSide *side);
bool BtlAiSense_MayFuse(BtlAiSide *side);
bool BtlAiSense_MaySwitch(BtlAiSide *side);
bool BtlAiSense_TargetArmoured(const BtlAiSide *side);
bool BtlAiSense_TargetGiant(const BtlAiSide *side);
