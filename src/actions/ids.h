// The numbers of the actions. Where one stands for several, it is the first of them.
#pragma once

#include "platform/types.h"

enum BtlAction : i32 {
    kNoAction = -1, // in requests and queues

    // Of the battle's course and the story.
    kActionEntrance = 1,
    kActionWinPose = 2,
    kActionLosePose = 3,
    kActionScriptMotion = 4,
    kActionScriptDash = 5, // 6: meets attacks by vanishing
    kActionWait = 7,       // four

    kActionNeutral = 11,
    kActionIdleOnce = 12,
    kActionMove = 13,
    kActionCloseMove = 14, // beside the target
    kActionDash = 15,
    kActionJump = 16,
    kActionAirborne = 17,
    kActionDashJump = 18,
    kActionDashAirborne = 19,
    kActionAscend = 20,
    kActionDescend = 21,
    kActionHop = 22, // of those who can't fly
    kActionFastAscend = 23,
    kActionFastDescend = 24,

    kActionHomingDash = 25,
    kActionFreeDash = 26,
    kActionStepBack = 27,
    kActionStepLeft = 28,
    kActionStepRight = 29,
    kActionStepIn = 30, // two
    kActionVanishBack = 32,
    kActionVanishLeft = 33,
    kActionVanishRight = 34,
    kActionVanishIn = 35,
    kActionVanishBehind = 36,
    kActionRecoverGround = 37,
    kActionRecoverAir = 39,
    kActionRecoverToTarget = 40,
    kActionRecoverFromWall = 41,
    kActionRecoverWallToTarget = 42,

    // Bring him to the target, before an attack.
    kActionVanishAttack = 43,
    kActionVanishAttackQuick = 44,
    kActionWarpBehind = 45,
    kActionWarpAhead = 46,
    kActionSlideTo = 47, // two
    kActionRushTo = 49,
    kActionHopBackTo = 50,

    kActionCircleDash = 51,
    kActionRushDash = 52,
    kActionVanishDash = 53,

    kActionSearch = 54,
    kActionCharge = 55,
    kActionGuard = 56,
    kActionGuardCounter = 57,
    kActionTurn = 58,    // to a target behind him
    kActionDeflect = 59, // blasts
    kActionReflect = 60,
    kActionAbsorb = 61,
    kActionFlightStep = 62,
    kActionFlightStepUp = 63,
    kActionHopBack = 64,
    kActionDodge = 65,
    kActionBurst = 66,
    kActionStealGauge = 67,

    kActionRush = 68,
    kActionRushAuto = 69,
    kActionRushRapid = 70,
    kActionSmash = 71, // upwards
    kActionSmashDown = 72,
    kActionSmashLeft = 73,
    kActionSmashRight = 74,
    kActionSmashAhead = 75,
    kActionSmashLate = 76, // in a long rush
    kActionFullSmash = 77, // upwards
    kActionFullSmashDown = 78,
    kActionFullSmashLeft = 79,
    kActionFullSmashRight = 80,
    kActionFullSmashAhead = 81,
    kActionFullSmashLate = 82,
    kActionDashSmash = 83, // to the left
    kActionDashSmashRight = 84,
    kActionDashSmashUp = 85,
    kActionDashSmashDown = 86,
    kActionDashSmashAhead = 87,
    kActionFlyingKick = 88,
    kActionLiftStrike = 89,
    kActionVanishSmash = 90, // to the left
    kActionVanishSmashRight = 91,
    kActionVanishSmashUp = 92,
    kActionVanishSmashDown = 93,
    kActionRushFinish = 94, // upwards
    kActionRushFinishDown = 95,
    kActionRushFinishPlain = 96, // three
    kActionFollowStrike = 99,
    kActionRushFinishOdd = 100, // takes turns with the next one
    kActionRushFinishEven = 101,
    kActionRushFinishBurst = 102,
    kActionCounterStance = 103, // awaits a blow, and answers it
    kActionComboCounterStance = 104,
    kActionStepCounterStance = 105,
    kActionLungeStrike = 106,
    kActionDashStrike = 107, // to the left
    kActionDashStrikeRight = 108,
    kActionDashStrikeUp = 109,
    kActionDashStrikeDown = 110,
    kActionDashStrikeAhead = 111,

    // 62 from the table that all fighters share, mostly named after what they follow. The other one is what he does
    // when he can't do the first.
    kActionAttack = 112,
    kActionAfterFinishDownOther = kActionAttack,
    kActionAfterFinishCharged = 115,
    kActionAfterFinishPlainOther = 116,
    kActionAfterKickOther = 119,
    kActionAfterDodge = 121,
    kActionAfterDodgeOnRing = 122,
    kActionAfterFifthBlow = 123, // two: for a low target and for a high one
    kActionAfterFinishPlain = 126,
    kActionAfterFinishDown = 128,
    kActionAfterFinishLast = 130,
    kActionAfterFinishEven = 132,
    kActionAfterFinishOdd = 133,
    kActionAfterKick = 135,
    kActionEvasionAttack = 137, // four
    kActionAfterStepIn = 141,   // three
    kActionAfterCircleDash = 144,
    kActionAttackDash = 146,
    kActionSteepStrike = 147, // two
    kActionVolley = 149,
    kActionAfterFinishChargedOther = 150,
    kActionVolleyDash = 153,
    kActionPursuit = 155,
    kActionAfterRushDash = 156,
    kActionAfterQuickRush = 157,
    kActionAfterCounter = 158, // four
    kActionAfterLunge = 162,
    kActionFlatStrike = 163, // two
    kActionOtherAttackDash = 171,
    kActionAfterPoweredRush = 172,
    kActionLastAttack = 173,

    kActionKiBlast = 174,
    kActionChargedKiBlast = 175,
    kActionDashKiBlast = 176,
    kActionDashChargedKiBlast = 177,
    kActionDownKiBlast = 178,
    kActionDownChargedKiBlast = 179,

    kActionGrabDash = 180,
    kActionSteeredGrab = 181,
    kActionStandingGrab = 182,
    kActionThrow = 183,
    kActionThrown = 184,
    kActionStandingThrow = 185,
    kActionStandingThrown = 186,
    kActionSlamThrow = 187,
    kActionSlamThrown = 188,
    kActionThrowBroken = 189,
    kActionDragDown = 190,
    kActionDraggedDown = 191,

    // What hits make of him.
    kActionStagger = 192,
    kActionHeavyStagger = 193,
    kActionReel = 194, // four, of one motion each
    kActionCrumple = 198,
    kActionDaze = 199, // two
    kActionGuardCrushed = 201,
    kActionRecoil = 202,
    kActionLaunchedUp = 203,
    kActionLaunchedLeaning = 204,
    kActionGroundBounce = 205,
    kActionLaunched = 206,
    kActionTumble = 207,
    kActionTurnedTumble = 208,
    kActionStiffTumble = 209,
    kActionKnockedOut = 210,
    kActionStun = 211,
    kActionKnockBack = 212,
    kActionBlowAway = 213,
    kActionSpinAway = 214,
    kActionBlowRecover = 215,
    kActionLieDown = 216,
    kActionFall = 217,
    kActionDown = 218,
    kActionDropDown = 219,
    kActionHitGround = 220,
    kActionCrash = 221,
    kActionSlammedDown = 222,
    kActionBlowDown = 223,
    kActionAirStun = 224,
    kActionGetUp = 225,
    kActionRollLeft = 226,
    kActionRollRight = 227,
    kActionRollBack = 228,
    kActionRollAhead = 229,
    kActionQuickRecovery = 230,
    kActionWallCrash = 231,
    kActionWallBounce = 232,
    kActionFighterBump = 233,
    kActionExhausted = 234,
    kActionAwaitsMember = 235,

    kActionTransform = 236,
    kActionTransformTurning = 237,
    kActionTransformFilmed = 238,
    kActionTransformAbove = 239,
    kActionTransformHeavy = 240,
    kActionFusion = 241, // two
    kActionSwitchLeave = 243,
    kActionSwitchArrive = 244,
    kActionSwitchLand = 245,
    kActionKoSwitchLoad = 246,
    kActionKoSwitchEnter = 247,
    kActionKoSwitchFlyIn = 248,
    kActionRoundReset = 249,

    kActionClashBlows = 250,
    kActionClashVanish = 251,
    kActionClashExchange = 252,

    kActionSkill = 253, // two of each sequence
    kActionSkillTeleport = 255,
    kActionSkillInstant = 257,
    kActionLastSkill = 258,
    kActionChangeBody = 259,
    kActionClashLost = 260,

    // Of techniques. From the second on there are three of each, for the slots 2 to 4.
    kActionUltimateStart = 261,
    kActionBeam = 262,
    kActionWarpBeam = 265,
    kActionLongBeam = 268,
    kActionChargeSuper = 271,
    kActionRepeatSuper = 274,
    kActionQuickBeam = 277,
    kActionQuickLongBeam = 280,
    kActionRushSuperDash = 283,
    kActionRushSuperStraight = 286,
    kActionRushSuperStrike = 289,
    kActionRushSuperFly = 292,
    kActionRushSuperFollow = 295,
    kActionRushSuperFinish = 298,
    kActionRushSequence = 301,
    kActionStruggle = 304,
    kActionLastTechnique = 306,
    kActionRushCaught = 307,
    kActionRushLaunchedUp = 310,
    kActionRushSequenceVictim = 313,

    kActions = 316
};
