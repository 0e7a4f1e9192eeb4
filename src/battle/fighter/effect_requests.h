// The effects that a fighter asks for in a frame: actions raise bits, and what shows them compares the bits with those
// of the frame before.
#pragma once

#include "platform/types.h"

struct BtlChar;

enum BtlFxBit : i32 {
    kFxTransform = 0,
    kFxTransformFlash = 1,
    kFxTransformEnd = 2,
    kFxBlack = 3,
    kFxPowerUp = 4,
    kFxPowerUpEnd = 5,
    kFxShock = 6,
    kFxCharge = 7, // as long as it is raised, like others with a beginning and an end
    kFxChargeBurst = 8,
    kFxBlurRises = 9,
    kFxBlurFull = 10,
    kFxBodyTrails = 11,
    kFxVanish = 12,
    kFxAppear = 13,
    kFxVanishIntoDash = 14,
    kFxDark = 16,
    kFxDarkByMotion = 17,
    kFxDarkStage = 18,
    kFxAura = 19,
    kFxAuraEnd = 20,
    kFxSpeedLines = 21,
    kFxHeldCharge = 23,
    kFxRays = 24,
    kFxWake = 25,
    kFxStunned = 26,
    kFxHit = 27,
    kFxGuard = 28,
    kFxFlash = 29,
    kFxFlashAgain = 30, // every fourth frame; two
    kFxGuardCrush = 32,
    kFxRepelled = 33,
    kFxClash = 34,
    kFxReversal = 36,
    kFxHitAtTarget = 37, // three heights
    kFxRushBurst = 40,
    kFxRushBurstExplodes = 41,
    kFxRushBurstEnd = 42,
    kFxFootImpact = 43,
    kFxVanishClash = 44,
    kFxBlowClash = 45,
    kFxDeflects = 46,
    kFxFirstGround = 47,
    kFxSlides = 48,
    kFxTurns = 49,
    kFxSteps = 50,
    kFxDashes = 51,
    kFxDustBurst = 52,
    kFxLands = 53,
    kFxChargeDust = 54,
    kFxLastGround = kFxChargeDust,
    kFxAbsorbHands = 55,
    kFxAbsorbs = 56,
    kFxCharacter = 58, // of some characters
    kFxCharacterEnd = 59,
    kFxShot = 60, // of the five slots
};

void BtlChar_SetFxBit(BtlChar *fighter, i32 bit);
void BtlChar_ClearFxBit(BtlChar *fighter, i32 bit);
i32 BtlChar_TestFxBit(const BtlChar *fighter, i32 bit);
i32 BtlChar_TestPrevFxBit(const BtlChar *fighter, i32 bit);
i32 BtlChar_IsFxBitNew(const BtlChar *fighter, i32 bit);
i32 BtlChar_IsFxBitEnded(const BtlChar *fighter, i32 bit);

// In a frame's order.
void BtlFx_UpdateObjEvents(BtlChar *fighter);
void BtlFx_UpdateAll(BtlChar *fighter);
void BtlFx_UpdateRoster();
void BtlFx_UpdateAfterHits(BtlChar *fighter);
void BtlFx_UpdatePostScene(BtlChar *fighter);
void BtlFx_UpdateLate(BtlChar *fighter);
