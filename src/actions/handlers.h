// The code of every action. `handlers.cpp` says which handler carries out which action; many share one and ask
// BtlAct_GetCurrent. Look for the bodies in the folder that stands above the names.
#pragma once

#include "platform/types.h"

struct BtlChar;

enum BtlActPhase : i32 {
    kActEnter,  // once, when the action begins
    kActUpdate, // in every frame, with the first one
    kActDecide, // in every later frame, before the action may change: queues and requests what follows
    kActLeave,  // once; `requestedAction` is what follows
};

using BtlActHandler = void(BtlChar *fighter, BtlActPhase phase);

BtlActHandler *BtlAct_GetHandler(i32 action); // null for 0 and for what is no action

// basic/: poses of the battle and the story, waiting
extern BtlActHandler BtlAct_EntranceHandler, BtlAct_WinPoseHandler, BtlAct_LosePoseHandler, BtlAct_ScriptMotionHandler,
    BtlAct_ScriptDashHandler;
extern BtlActHandler BtlAct_WaitHandler;

// basic/: stances
extern BtlActHandler BtlAct_SearchHandler, BtlAct_ChargeHandler, BtlAct_GuardHandler;
extern BtlActHandler BtlAct_GuardCounterHandler, BtlAct_TurnHandler, BtlAct_DeflectHandler, BtlAct_ReflectHandler,
    BtlAct_AbsorbHandler, BtlAct_FlightStepHandler, BtlAct_FlightStepUpHandler, BtlAct_HopBackHandler,
    BtlAct_DodgeHandler, BtlAct_BurstHandler, BtlAct_StealGaugeHandler;

// movement/: standing, running, flying, jumping
extern BtlActHandler BtlAct_NeutralHandler, BtlAct_IdleOnceHandler, BtlAct_MoveHandler, BtlAct_CloseMoveHandler,
    BtlAct_DashMoveHandler;
extern BtlActHandler BtlAct_JumpStartHandler, BtlAct_JumpAirHandler, BtlAct_AscendHandler, BtlAct_DescendHandler,
    BtlAct_HopHandler, BtlAct_FastAscendHandler, BtlAct_FastDescendHandler;

// movement/: dashes at the target, steps, recoveries
extern BtlActHandler BtlAct_HomingDashHandler, BtlAct_ZephraDashHandler, BtlAct_CircleDashHandler,
    BtlAct_RushDashHandler, BtlAct_VanishDashHandler;
extern BtlActHandler BtlAct_StepHandler, BtlAct_StepInHandler, BtlAct_VanishStepHandler, BtlAct_VanishBehindHandler,
    BtlAct_RecoverHandler;

// movement/: what leads into attacks
extern BtlActHandler BtlAct_VanishAttackHandler, BtlAct_VanishAttackQuickHandler, BtlAct_WarpBehindAttackHandler,
    BtlAct_WarpAheadAttackHandler, BtlAct_SlideToAttackHandler, BtlAct_RushToAttackHandler, BtlAct_HopBackAttackHandler;

// movement/: ki blasts, clashes
extern BtlActHandler BtlAct_KiVolleyHandler, BtlAct_KiBlastHandler, BtlAct_ChargedKiBlastHandler,
    BtlAct_DashKiBlastHandler, BtlAct_DashChargedKiBlastHandler, BtlAct_DownKiBlastHandler,
    BtlAct_DownChargedKiBlastHandler;
extern BtlActHandler BtlAct_ClashBlowsHandler, BtlAct_ClashVanishHandler, BtlAct_ClashExchangeHandler;

// melee/: rushes, smashes, finishers, attacks from the table
extern BtlActHandler BtlAct_RushHandler, BtlAct_RushAutoHandler, BtlAct_RushRapidHandler;
extern BtlActHandler BtlAct_SmashChargeHandler, BtlAct_SmashFullHandler, BtlAct_DashSmashHandler,
    BtlAct_FlyingKickHandler, BtlAct_LiftStrikeHandler, BtlAct_SmashVanishHandler;
extern BtlActHandler BtlAct_RushFinishHandler, BtlAct_FollowStrikeHandler, BtlAct_CounterStanceHandler,
    BtlAct_LungeStrikeHandler, BtlAct_DashStrikeHandler;
extern BtlActHandler BtlAct_AttackHandler, BtlAct_AttackDashHandler, BtlAct_AttackVolleyDashHandler;

// melee/: reactions to hits
extern BtlActHandler BtlAct_HitStaggerHandler, BtlAct_LaunchedUpHandler, BtlAct_GroundBounceHandler,
    BtlAct_LaunchedHandler, BtlAct_TumbleHandler, BtlAct_KnockBackHandler, BtlAct_BlowAwayHandler,
    BtlAct_BlowRecoverHandler;
extern BtlActHandler BtlAct_KnockedOutHandler, BtlAct_StunHandler, BtlAct_LieDownHandler, BtlAct_FallHandler,
    BtlAct_DownHandler, BtlAct_AirStunHandler, BtlAct_GetUpHandler, BtlAct_QuickRecoveryHandler,
    BtlAct_WallCrashHandler, BtlAct_BounceHandler, BtlAct_ExhaustedHandler, BtlAct_AwaitsMemberHandler;

// super/: throws
extern BtlActHandler BtlAct_GrabDash, BtlAct_Throw, BtlAct_Thrown, BtlAct_SlamThrow, BtlAct_SlamThrown, BtlAct_DragDown,
    BtlAct_DraggedDown;

// super/: skills, techniques
extern BtlActHandler BtlAct_SkillBasic, BtlAct_SkillTeleport, BtlAct_SkillInstant;
extern BtlActHandler BtlAct_UltimateStartHandler;
extern BtlActHandler BtlAct_SuperBeamHandler, BtlAct_SuperWarpBeamHandler, BtlAct_SuperLongBeamHandler,
    BtlAct_SuperChargeHandler, BtlAct_SuperRepeatHandler, BtlAct_SuperQuickBeamHandler,
    BtlAct_SuperQuickLongBeamHandler;
extern BtlActHandler BtlAct_SuperRushDashHandler, BtlAct_SuperRushStrikeHandler, BtlAct_SuperRushFlyHandler,
    BtlAct_SuperRushFollowHandler, BtlAct_SuperRushFinishHandler, BtlAct_SuperRushSequenceHandler,
    BtlAct_SuperRushCaughtHandler;
extern BtlActHandler BtlAct_ClashLostHandler, BtlAct_ClashStruggleHandler, BtlAct_SuperLaunchedUpHandler;

// change/: transformations, fusions, members, bodies
extern BtlActHandler BtlAct_TransformGathering, BtlAct_TransformTurning, BtlAct_TransformFilmed, BtlAct_TransformAbove,
    BtlAct_TransformHeavy, BtlAct_Fusion;
extern BtlActHandler BtlAct_SwitchLeave, BtlAct_SwitchArriveWait, BtlAct_SwitchArriveLand, BtlAct_KoSwitchLoad,
    BtlAct_KoSwitchEnterWait, BtlAct_KoSwitchFlyIn, BtlAct_RoundReset;
extern BtlActHandler BtlAct_ChangeRandomCharaHandler;
