// A fighter's parameters as his file holds them, and the getters that all battle code reads them with: in frames,
// radians and units per frame, and with what his character's balance, his abilities and his stat levels change.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

struct BtlParamBlock {
    static constexpr i32 kGiant = 4;      // of bodyType
    static constexpr i32 kNobody = 255;   // as a target or partner
    static constexpr i32 kTransforms = 4; // slots
    static constexpr i32 kFusions = 3;

    enum Trait : u32 {
        kHasBolts = 1 << 2, // in his aura
        kHasManyBolts = 1 << 3,
        kArtificial = 1 << 7, // nobody feels or takes his ki, and he charges only for max power
        kOtherChargeSounds = 1 << 8,
    };
    enum Flag : u32 {
        kAbsorbs = 1 << 1, // blasts, instead of deflecting them
        kStrong = 1 << 2,  // fewer are steady against his blows, and he is steadier himself
        kWeak = 1 << 3,    // the other way round
        kQuietKi = 1 << 4, // no aura, another dash sound, and his burst knocks nobody back
        kStiffNeck = 1 << 5,
        kWeaponInPart2 = 1 << 6,
        kWeaponInPart3 = 1 << 7,
        kFiresWithOneHand = 1 << 8,
        kSlams = 1 << 9, // whom he throws, onto the ground
        kKeepsDry = 1 << 10,
        kBreaksStage = 1 << 11,
        kCannotFly = 1 << 12,
        kBreaksThrows = 1 << 14, // when they can be broken
        kOtherEventSounds = 1 << 15,
        kBreaksDown = 1 << 16, // when he is in danger; nobody grabs him then
        kDashesUpright = 1 << 17,
        kOtherChangeSound = 1 << 18,
        kThrowsAtOnce = 1 << 19,
        kRushesUnseen = 1 << 20,
        kHasOtherPart = 1 << 21, // which an ability shows
        kNotGrabbable = 1 << 24, // in his first costume; a bit for each costume and form follows
    };
    enum Feat : u32 {
        kFeatStepIn = 1 << 0,
        kFeatVanish = 1 << 3,
        kFeatFireMoving = 1 << 4,
        kFeatDeflect = 1 << 5,
        kFeatMashRecovery = 1 << 6,
        kFeatSway = 1 << 7,
        kFeatFinishUp = 1 << 11,
        kFeatFinishDown = 1 << 12,
        kFeatVanishingSmash = 1 << 13,
        kFeatStrikeDashing = 1 << 16,
        kFeatGrab = 1 << 19,
        kFeatFollowUpwards = 1 << 22,
    };
    enum PoweredFeat : u32 {
        kPoweredMomentum = 1 << 0, // of charging: never less than half
        kPoweredVanishDash = 1 << 3,
        kPoweredLongRush = 1 << 4, // without the blows that end it, but weaker on guards
        kPoweredFirm = 1 << 6,
        kPoweredDeflect = 1 << 7, // without a button
        kPoweredStrong = 1 << 8,
        kPoweredFullSmash = 1 << 9,
        kPoweredChainFinish = 1 << 12,
    };

    u16 traitBits;
    i8 bodyType;
    i8 auraKind;
    Real demoHeight;  // of the demo camera for somebody smaller with his face; 1.1 changes nothing
    Real stageRadius; // of what the stage stops; 0: from the model's width
    Real radius;      // 0: the model's
    u32 flags;
    u32 feats;        // what he can do, and
    u32 poweredFeats; // what he can do at max power; attacks count the bits of both from 0 to 63
    u32 unused28[3];
    i32 kiRegenLimit, kiRecoverTo;
    i32 chargeRate, waterChargeRate; // ki a second, as the next two; the second one is for under water
    i32 kiRegenRate, kiRecoverRate;
    u32 unused64;
    i32 blastGainRate; // a second
    i32 recoverKiCost;
    i32 kiDrainRate;                       // a second
    Real maxPowerChargeTime, maxPowerTime; // seconds
    i8 searchType[4];                      // by costume
    u32 unused92;
    Real hitReactScale;
    Real switchGaugeTime;            // seconds
    Real stepCancel, backStepCancel; // progress
    i16 poweredDashChain, poweredVanishChain;
    Real smashChargeRate, topSmashChargeRate; // without and with full momentum
    Real damageTakenScale;
    i16 blastStock, chargedBlastStock; // ki blasts and charged ki blasts in flight
    u8 rushOption[4];
    u8 chainOption[2];
    u8 finishOption[5];
    u8 comboFinishOption[9];
    u8 transformTarget[kTransforms];
    u8 transformCost[kTransforms]; // bars of ki
    u8 transformMotion[kTransforms];
    u8 transformKind[kTransforms];
    u8 unused168[4];
    u8 transformMode; // the slot that the plain input takes
    u8 transformOptions;
    u8 fusionCost[kFusions]; // blast stocks
    u8 fusionKind[kFusions];
    u8 fusionTarget[kFusions];
    u8 fusionExtra[kFusions];
    u8 fusionPartner[kFusions][4];
    u8 unused198;
    u8 guardBreakPct;
    u32 unused200;
    i16 transformExtra[kTransforms];
    u8 transformCostume[kTransforms][4]; // by the costume before
    u32 unused228[7];
};
static_assert(sizeof(BtlParamBlock) == 256);

struct BtlMoveParams {
    // The first three have another one for under water, which follows them.
    enum Speed : i32 {
        kSpeedRun = 0, // or fly level
        kSpeedWalk = 2,
        kSpeedDash = 4,
        kSpeedHomingDash = 6,
        kSpeedFreeDash = 7,
        kSpeedFreeDashVertical = 8,
        kSpeedFastFlight = 9,
        kSpeedStepIn = 10,
        kSpeedStepBack = 11,
        kSpeedStepAside = 12,
        kSpeedJump = 13,
        kSpeedRise = 16,
        kSpeedSink = 17,
        kSpeedVanishStep = 18,
        kSpeedCircleDash = 19,
    };
    enum KiCost : i32 { kCostHomingDash, kCostFreeDash, kCostFastFlight, kCostCircleDash };

    Real speed[20]; // km/h
    Real accel[2];  // km/h a second
    Real liftAngle; // degrees
    Real jumpHeight[2];
    i32 kiCost[4];     // a second
    Real turnRate[3];  // degrees a second
    Real turnAccel[4]; // degrees a second
    Real turnMax[4];   // degrees
    u32 unused160[8];
};
static_assert(sizeof(BtlMoveParams) == 192);

u32 BtlParam_GetTraits(const BtlChar *fighter);
i32 BtlParam_GetBodyType(const BtlChar *fighter);
i32 BtlParam_IsColossus(const BtlChar *fighter); // larger than other giants
i32 BtlParam_GetAuraKind(const BtlChar *fighter);
u32 BtlParam_GetFlags(const BtlChar *fighter);
u32 BtlParam_GetFeats(const BtlChar *fighter);
u32 BtlParam_GetPoweredFeats(const BtlChar *fighter);

// Transformations, in the slots 0 to 3.
i32 Klx_ExtraTransformTarget(const BtlChar *fighter, i32 slot); // one that the disc doesn't know, or -1
i32 BtlParam_GetSlotId(const BtlChar *fighter, i32 slot);       // the character, or kNobody
i32 BtlParam_GetSlotCost(const BtlChar *fighter, i32 slot);
i32 BtlParam_GetSlotMotion(const BtlChar *fighter, i32 slot);
i32 BtlParam_GetSlotKind(const BtlChar *fighter, i32 slot);
i32 BtlParam_GetSlotExtra(const BtlChar *fighter, i32 slot);
i32 BtlParam_CountSlots(const BtlChar *fighter);
i32 BtlParam_GetTransformMode(const BtlChar *fighter);
i32 BtlParam_GetTransformOptions(const BtlChar *fighter);
i32 BtlParam_ResetsVariant(const BtlChar *fighter, i32 slot);

// Fusions, in the slots 0 to 2.
i32 BtlParam_GetFusionTarget(const BtlChar *fighter, i32 slot);
i32 BtlParam_GetFusionKind(const BtlChar *fighter, i32 slot);
i32 BtlParam_GetFusionExtra(const BtlChar *fighter, i32 slot);
i32 BtlParam_GetFusionCost(const BtlChar *fighter, i32 slot);
i32 BtlParam_GetFusionPartner(const BtlChar *fighter, i32 slot, i32 index);

// How he finds an opponent whom he can't see.
i32 BtlParam_GetType(const BtlChar *fighter);
Real BtlParam_GetSearchAngle(const BtlChar *fighter); // radians by which his view widens in each frame
Real BtlParam_GetSearchRange(const BtlChar *fighter); // and units by which it reaches further
i32 BtlParam_SearchesWithDevice(const BtlChar *fighter);

// How many ki blasts and charged ki blasts of his may fly at once.
i32 BtlParam_GetMaxKiBlasts(const BtlChar *fighter);
i32 BtlParam_GetMaxChargedKiBlasts(const BtlChar *fighter);

// Which follow-ups he knows.
i32 BtlParam_GetRushOption(const BtlChar *fighter, i32 index);
i32 BtlParam_GetChainOption(const BtlChar *fighter, i32 index);
i32 BtlParam_GetFinishOption(const BtlChar *fighter, i32 index);
i32 BtlParam_GetComboFinishOption(const BtlChar *fighter, i32 index);

// Ki; rates are per frame.
i32 BtlParam_GetKiRegenLimit(const BtlChar *fighter);
i32 BtlParam_GetKiRecoverTo(const BtlChar *fighter); // the ki with which exhaustion ends
i32 BtlParam_GetKiRegenRate(const BtlChar *fighter);
i32 BtlParam_GetKiRecoverRate(const BtlChar *fighter);
i32 BtlParam_GetChargeRate(const BtlChar *fighter);
i32 BtlParam_GetWaterChargeRate(const BtlChar *fighter);
i32 BtlParam_ScaleKiCharge(const BtlChar *fighter, i32 amount);
i32 BtlParam_GetKiDrainRate(const BtlChar *fighter);
i32 BtlParam_GetRecoverKiCost(const BtlChar *fighter);
i32 BtlParam_GetVanishStepCost(const BtlChar *fighter);
i32 BtlParam_GetVanishBehindCost(const BtlChar *fighter);

// Blast, max power and the switch gauge.
i32 BtlParam_GetBlastGainRate(const BtlChar *fighter);    // a frame
i32 BtlParam_GetMaxPowerGain(const BtlChar *fighter);     // max power that a frame of charging gives
i32 BtlParam_GetMaxPowerDrain(const BtlChar *fighter);    // a frame
Real BtlParam_GetSwitchGaugeTime(const BtlChar *fighter); // seconds that fill the switch gauge

Real BtlParam_GetHitReactScale(const BtlChar *fighter);
Real BtlParam_GetStepCancel(const BtlChar *fighter);
Real BtlParam_GetBackStepCancel(const BtlChar *fighter);
i32 BtlParam_GetPoweredDashChain(const BtlChar *fighter);
i32 BtlParam_GetPoweredVanishChain(const BtlChar *fighter);
Real BtlParam_GetSmashChargeRate(const BtlChar *fighter);    // of a smash, without momentum
Real BtlParam_GetTopSmashChargeRate(const BtlChar *fighter); // and with full momentum
Real BtlParam_GetDamageTakenScale(const BtlChar *fighter);
Real BtlParam_GetGuardBreakScale(const BtlChar *fighter); // how well he breaks guards

// Numbers of common sounds. The last three play one themselves for some fighters, so ask once for each sound.
i32 BtlParam_GetDashSound(const BtlChar *fighter);
i32 BtlParam_GetChargeStartSound(BtlChar *fighter);
i32 BtlParam_GetChargeLoopSound(BtlChar *fighter);
i32 BtlParam_GetMaxPowerSound(BtlChar *fighter);

i32 BtlParam_CanFly(const BtlChar *fighter);

// Movement. The indices are those of the arrays in BtlMoveParams.
Real BtlMoveParam_GetSpeed(const BtlChar *fighter, i32 index);
Real BtlMoveParam_GetAccel(const BtlChar *fighter, i32 index);
Real BtlMoveParam_GetLiftAngle(const BtlChar *fighter);
Real BtlMoveParam_GetHeight(const BtlChar *fighter, i32 index);
i32 BtlMoveParam_GetKiCost(const BtlChar *fighter, i32 index); // a frame
Real BtlMoveParam_GetTurnRate(const BtlChar *fighter, i32 index);
Real BtlMoveParam_GetTurnAccel(const BtlChar *fighter, i32 index);
Real BtlMoveParam_GetTurnMax(const BtlChar *fighter, i32 index);
