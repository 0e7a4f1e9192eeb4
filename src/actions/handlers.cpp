/*
 * Finds the function that runs an action. The numbers of the actions are divided into ranges, and
 * a table names the handler for the start of each range, so that variants of an action, such as
 * those for several slots or directions, need no rows of their own. The lookup is a binary search,
 * which works only as long as the rows are sorted by number. That is checked when the table is
 * compiled, and nothing here is changed at run time. A handler that serves several ranges has to
 * tell its actions apart by itself.
 */
#include "actions/handlers.h"

#include "actions/ids.h"

#include <algorithm>
#include <iterator>

namespace {

// Each row goes on to the next one's first action.
struct HandlerRow {
    // Lowest action of the range. The end isn't stored: it is one below the first action of the
    // next row, so inserting a row also shortens the range before it.
    i32 first;
    // May be null, which marks a range without a handler, as for action 0. Ranges that lie apart
    // can name the same function.
    BtlActHandler *handler;
};

// The rows follow the numbers of the actions, not their meaning. An action without a row falls to
// the nearest row below it: a new one placed after an existing range silently gets that range's
// handler until it has a row. The rows with + 1 end a range after a single action. The volley
// itself goes to its own handler, and kActionVolley + 1 to the common one for attacks. Without
// that second row it would be run as another volley. When actions are renumbered, such rows must
// be looked at again.
constexpr HandlerRow kHandlers[] = {
    {0, nullptr},
    {kActionEntrance, BtlAct_EntranceHandler}, // the battle's course and the story
    {kActionWinPose, BtlAct_WinPoseHandler},
    {kActionLosePose, BtlAct_LosePoseHandler},
    {kActionScriptMotion, BtlAct_ScriptMotionHandler},
    {kActionScriptDash, BtlAct_ScriptDashHandler},
    {kActionWait, BtlAct_WaitHandler},
    {kActionNeutral, BtlAct_NeutralHandler}, // moving
    {kActionIdleOnce, BtlAct_IdleOnceHandler},
    {kActionMove, BtlAct_MoveHandler},
    {kActionCloseMove, BtlAct_CloseMoveHandler},
    {kActionDash, BtlAct_DashMoveHandler},
    {kActionJump, BtlAct_JumpStartHandler},
    {kActionAirborne, BtlAct_JumpAirHandler},
    {kActionDashJump, BtlAct_JumpStartHandler},
    {kActionDashAirborne, BtlAct_JumpAirHandler},
    {kActionAscend, BtlAct_AscendHandler},
    {kActionDescend, BtlAct_DescendHandler},
    {kActionHop, BtlAct_HopHandler},
    {kActionFastAscend, BtlAct_FastAscendHandler},
    {kActionFastDescend, BtlAct_FastDescendHandler},
    {kActionHomingDash, BtlAct_HomingDashHandler},
    {kActionFreeDash, BtlAct_ZephraDashHandler},
    {kActionStepBack, BtlAct_StepHandler},
    {kActionStepIn, BtlAct_StepInHandler},
    {kActionVanishBack, BtlAct_VanishStepHandler},
    {kActionVanishBehind, BtlAct_VanishBehindHandler},
    {kActionRecoverGround, BtlAct_RecoverHandler},
    {kActionVanishAttack, BtlAct_VanishAttackHandler}, // towards the target, before an attack
    {kActionVanishAttackQuick, BtlAct_VanishAttackQuickHandler},
    {kActionWarpBehind, BtlAct_WarpBehindAttackHandler},
    {kActionWarpAhead, BtlAct_WarpAheadAttackHandler},
    {kActionSlideTo, BtlAct_SlideToAttackHandler},
    {kActionRushTo, BtlAct_RushToAttackHandler},
    {kActionHopBackTo, BtlAct_HopBackAttackHandler},
    {kActionCircleDash, BtlAct_CircleDashHandler},
    {kActionRushDash, BtlAct_RushDashHandler},
    {kActionVanishDash, BtlAct_VanishDashHandler},
    {kActionSearch, BtlAct_SearchHandler}, // stances
    {kActionCharge, BtlAct_ChargeHandler},
    {kActionGuard, BtlAct_GuardHandler},
    {kActionGuardCounter, BtlAct_GuardCounterHandler},
    {kActionTurn, BtlAct_TurnHandler},
    {kActionDeflect, BtlAct_DeflectHandler},
    {kActionReflect, BtlAct_ReflectHandler},
    {kActionAbsorb, BtlAct_AbsorbHandler},
    {kActionFlightStep, BtlAct_FlightStepHandler},
    {kActionFlightStepUp, BtlAct_FlightStepUpHandler},
    {kActionHopBack, BtlAct_HopBackHandler},
    {kActionDodge, BtlAct_DodgeHandler},
    {kActionBurst, BtlAct_BurstHandler},
    {kActionStealGauge, BtlAct_StealGaugeHandler}, // taunt that steals
    {kActionRush, BtlAct_RushHandler},             // attacks
    {kActionRushAuto, BtlAct_RushAutoHandler},
    {kActionRushRapid, BtlAct_RushRapidHandler},
    {kActionSmash, BtlAct_SmashChargeHandler},
    {kActionFullSmash, BtlAct_SmashFullHandler},
    {kActionDashSmash, BtlAct_DashSmashHandler},
    {kActionFlyingKick, BtlAct_FlyingKickHandler},
    {kActionLiftStrike, BtlAct_LiftStrikeHandler},
    {kActionVanishSmash, BtlAct_SmashVanishHandler},
    {kActionRushFinish, BtlAct_RushFinishHandler},
    {kActionFollowStrike, BtlAct_FollowStrikeHandler},
    {kActionRushFinishOdd, BtlAct_RushFinishHandler},
    {kActionCounterStance, BtlAct_CounterStanceHandler},
    {kActionLungeStrike, BtlAct_LungeStrikeHandler},
    {kActionDashStrike, BtlAct_DashStrikeHandler},
    {kActionAttack, BtlAct_AttackHandler}, // those that all fighters share
    {kActionAttackDash, BtlAct_AttackDashHandler},
    {kActionSteepStrike, BtlAct_AttackHandler},
    {kActionVolley, BtlAct_KiVolleyHandler},
    {kActionVolley + 1, BtlAct_AttackHandler},
    {kActionVolleyDash, BtlAct_AttackVolleyDashHandler},
    {kActionVolleyDash + 1, BtlAct_AttackHandler},
    {kActionPursuit, BtlAct_AttackDashHandler},
    {kActionPursuit + 1, BtlAct_AttackHandler},
    {kActionOtherAttackDash, BtlAct_AttackDashHandler},
    {kActionOtherAttackDash + 1, BtlAct_AttackHandler},
    {kActionKiBlast, BtlAct_KiBlastHandler}, // ki blasts
    {kActionChargedKiBlast, BtlAct_ChargedKiBlastHandler},
    {kActionDashKiBlast, BtlAct_DashKiBlastHandler},
    {kActionDashChargedKiBlast, BtlAct_DashChargedKiBlastHandler},
    {kActionDownKiBlast, BtlAct_DownKiBlastHandler},
    {kActionDownChargedKiBlast, BtlAct_DownChargedKiBlastHandler},
    {kActionGrabDash, BtlAct_GrabDash}, // throws
    {kActionThrow, BtlAct_Throw},
    {kActionThrown, BtlAct_Thrown},
    {kActionStandingThrow, BtlAct_Throw},
    {kActionStandingThrown, BtlAct_Thrown},
    {kActionSlamThrow, BtlAct_SlamThrow},
    {kActionSlamThrown, BtlAct_SlamThrown},
    {kActionThrowBroken, BtlAct_HitStaggerHandler},
    {kActionDragDown, BtlAct_DragDown},
    {kActionDraggedDown, BtlAct_DraggedDown},
    {kActionStagger, BtlAct_HitStaggerHandler}, // reactions to hits
    {kActionLaunchedUp, BtlAct_LaunchedUpHandler},
    {kActionGroundBounce, BtlAct_GroundBounceHandler},
    {kActionLaunched, BtlAct_LaunchedHandler},
    {kActionTumble, BtlAct_TumbleHandler},
    {kActionKnockedOut, BtlAct_KnockedOutHandler},
    {kActionStun, BtlAct_StunHandler},
    {kActionKnockBack, BtlAct_KnockBackHandler},
    {kActionBlowAway, BtlAct_BlowAwayHandler},
    {kActionBlowRecover, BtlAct_BlowRecoverHandler},
    {kActionLieDown, BtlAct_LieDownHandler},
    {kActionFall, BtlAct_FallHandler},
    {kActionDown, BtlAct_DownHandler},
    {kActionBlowDown, BtlAct_BlowAwayHandler},
    {kActionAirStun, BtlAct_AirStunHandler},
    {kActionGetUp, BtlAct_GetUpHandler},
    {kActionQuickRecovery, BtlAct_QuickRecoveryHandler},
    {kActionWallCrash, BtlAct_WallCrashHandler},
    {kActionWallBounce, BtlAct_BounceHandler},
    {kActionExhausted, BtlAct_ExhaustedHandler},
    {kActionAwaitsMember, BtlAct_AwaitsMemberHandler},
    {kActionTransform, BtlAct_TransformGathering}, // changes of form and member
    {kActionTransformTurning, BtlAct_TransformTurning},
    {kActionTransformFilmed, BtlAct_TransformFilmed},
    {kActionTransformAbove, BtlAct_TransformAbove},
    {kActionTransformHeavy, BtlAct_TransformHeavy},
    {kActionFusion, BtlAct_Fusion},
    {kActionSwitchLeave, BtlAct_SwitchLeave},
    {kActionSwitchArrive, BtlAct_SwitchArriveWait},
    {kActionSwitchLand, BtlAct_SwitchArriveLand},
    {kActionKoSwitchLoad, BtlAct_KoSwitchLoad},
    {kActionKoSwitchEnter, BtlAct_KoSwitchEnterWait},
    {kActionKoSwitchFlyIn, BtlAct_KoSwitchFlyIn},
    {kActionRoundReset, BtlAct_RoundReset},
    {kActionClashBlows, BtlAct_ClashBlowsHandler}, // clashes
    {kActionClashVanish, BtlAct_ClashVanishHandler},
    {kActionClashExchange, BtlAct_ClashExchangeHandler},
    {kActionSkill, BtlAct_SkillBasic}, // skills
    {kActionSkillTeleport, BtlAct_SkillTeleport},
    {kActionSkillInstant, BtlAct_SkillInstant},
    {kActionChangeBody, BtlAct_ChangeRandomCharaHandler},
    {kActionClashLost, BtlAct_ClashLostHandler},
    {kActionUltimateStart, BtlAct_UltimateStartHandler}, // techniques, for the slots 2 to 4 each
    {kActionBeam, BtlAct_SuperBeamHandler},
    {kActionWarpBeam, BtlAct_SuperWarpBeamHandler},
    {kActionLongBeam, BtlAct_SuperLongBeamHandler},
    {kActionChargeSuper, BtlAct_SuperChargeHandler},
    {kActionRepeatSuper, BtlAct_SuperRepeatHandler},
    {kActionQuickBeam, BtlAct_SuperQuickBeamHandler},
    {kActionQuickLongBeam, BtlAct_SuperQuickLongBeamHandler},
    {kActionRushSuperDash, BtlAct_SuperRushDashHandler},
    {kActionRushSuperStrike, BtlAct_SuperRushStrikeHandler},
    {kActionRushSuperFly, BtlAct_SuperRushFlyHandler},
    {kActionRushSuperFollow, BtlAct_SuperRushFollowHandler},
    {kActionRushSuperFinish, BtlAct_SuperRushFinishHandler},
    {kActionRushSequence, BtlAct_SuperRushSequenceHandler},
    {kActionStruggle, BtlAct_ClashStruggleHandler},
    {kActionRushCaught, BtlAct_SuperRushCaughtHandler},
    {kActionRushLaunchedUp, BtlAct_SuperLaunchedUpHandler},
    {kActionRushSequenceVictim, BtlAct_SuperRushSequenceHandler},
};
// Fails to compile if a row is out of order, since the search could then return the wrong handler
// without a sign. Equal numbers pass this test: of two rows with the same first action, the search
// finds the later one, and the earlier one is never used.
static_assert(std::ranges::is_sorted(kHandlers, {}, &HandlerRow::first));

} // namespace

// Returns null for numbers outside the actions and for the range that starts at 0, so a caller has
// to test the result before he calls it. Any other action gets the handler of the range in which
// it lies, whether or not it is named in the table.
BtlActHandler *BtlAct_GetHandler(i32 action)
{
    // Both limits are needed. The last range has no end of its own, so every number above the
    // actions would get its handler, and a negative one would come before the first row, where
    // there is nothing to step back to.
    if (action < 0 || action >= kActions)
        return nullptr;
    // The search gives the first row that starts above the action, and the row before it is the
    // one that contains it. With rows at 0, 10 and 20, both 10 and 14 find the row at 20 and step
    // back to the one at 10. Action 20 finds the end of the table and steps back to the last row.
    // Because the first row starts at 0, there is always a row to step back to.
    return std::prev(std::ranges::upper_bound(kHandlers, action, {}, &HandlerRow::first))->handler;
}
