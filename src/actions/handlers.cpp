#include "actions/handlers.h"

#include "actions/ids.h"

#include <algorithm>
#include <iterator>

namespace {

// Each row goes on to the next one's first action.
struct HandlerRow {
    i32 first;
    BtlActHandler *handler;
};

constexpr HandlerRow kHandlers[] = {
    {0, nullptr},
    {1, BtlAct_EntranceHandler}, // the battle's course and the story
    {2, BtlAct_WinPoseHandler},
    {3, BtlAct_LosePoseHandler},
    {4, BtlAct_ScriptMotionHandler},
    {5, BtlAct_ScriptDashHandler},
    {7, BtlAct_WaitHandler},
    {11, BtlAct_NeutralHandler}, // moving
    {12, BtlAct_IdleOnceHandler},
    {13, BtlAct_MoveHandler},
    {14, BtlAct_CloseMoveHandler},
    {15, BtlAct_DashMoveHandler},
    {16, BtlAct_JumpStartHandler},
    {17, BtlAct_JumpAirHandler},
    {18, BtlAct_JumpStartHandler},
    {19, BtlAct_JumpAirHandler},
    {20, BtlAct_AscendHandler},
    {21, BtlAct_DescendHandler},
    {22, BtlAct_HopHandler},
    {23, BtlAct_FastAscendHandler},
    {24, BtlAct_FastDescendHandler},
    {25, BtlAct_HomingDashHandler},
    {26, BtlAct_ZephraDashHandler},
    {27, BtlAct_StepHandler},
    {30, BtlAct_StepInHandler},
    {32, BtlAct_VanishStepHandler},
    {36, BtlAct_VanishBehindHandler},
    {37, BtlAct_RecoverHandler},
    {43, BtlAct_VanishAttackHandler}, // towards the target, before an attack
    {44, BtlAct_VanishAttackQuickHandler},
    {45, BtlAct_WarpBehindAttackHandler},
    {46, BtlAct_WarpAheadAttackHandler},
    {47, BtlAct_SlideToAttackHandler},
    {49, BtlAct_RushToAttackHandler},
    {50, BtlAct_HopBackAttackHandler},
    {51, BtlAct_CircleDashHandler},
    {52, BtlAct_RushDashHandler},
    {53, BtlAct_VanishDashHandler},
    {54, BtlAct_SearchHandler}, // stances
    {55, BtlAct_ChargeHandler},
    {56, BtlAct_GuardHandler},
    {57, BtlAct_GuardCounterHandler},
    {58, BtlAct_TurnHandler},
    {59, BtlAct_DeflectHandler},
    {60, BtlAct_ReflectHandler},
    {61, BtlAct_AbsorbHandler},
    {62, BtlAct_FlightStepHandler},
    {63, BtlAct_FlightStepUpHandler},
    {64, BtlAct_HopBackHandler},
    {65, BtlAct_DodgeHandler},
    {66, BtlAct_BurstHandler},
    {67, BtlAct_StealGaugeHandler}, // taunt that steals
    {68, BtlAct_RushHandler},       // attacks
    {69, BtlAct_RushAutoHandler},
    {70, BtlAct_RushRapidHandler},
    {71, BtlAct_SmashChargeHandler},
    {77, BtlAct_SmashFullHandler},
    {83, BtlAct_DashSmashHandler},
    {88, BtlAct_FlyingKickHandler},
    {89, BtlAct_LiftStrikeHandler},
    {90, BtlAct_SmashVanishHandler},
    {94, BtlAct_RushFinishHandler},
    {99, BtlAct_FollowStrikeHandler},
    {100, BtlAct_RushFinishHandler},
    {103, BtlAct_ChainHandler},
    {106, BtlAct_LungeStrikeHandler},
    {107, BtlAct_DashStrikeHandler},
    {112, BtlAct_AttackHandler}, // those that all fighters share
    {146, BtlAct_AttackDashHandler},
    {147, BtlAct_AttackHandler},
    {149, BtlAct_KiVolleyHandler},
    {150, BtlAct_AttackHandler},
    {153, BtlAct_AttackVolleyDashHandler},
    {154, BtlAct_AttackHandler},
    {155, BtlAct_AttackDashHandler},
    {156, BtlAct_AttackHandler},
    {171, BtlAct_AttackDashHandler},
    {172, BtlAct_AttackHandler},
    {174, BtlAct_KiBlastHandler}, // ki blasts
    {175, BtlAct_ChargedKiBlastHandler},
    {176, BtlAct_DashKiBlastHandler},
    {177, BtlAct_DashChargedKiBlastHandler},
    {178, BtlAct_DownKiBlastHandler},
    {179, BtlAct_DownChargedKiBlastHandler},
    {180, BtlAct_GrabDash}, // throws
    {183, BtlAct_Throw},
    {184, BtlAct_Thrown},
    {185, BtlAct_Throw},
    {186, BtlAct_Thrown},
    {187, BtlAct_SlamThrow},
    {188, BtlAct_SlamThrown},
    {189, BtlAct_HitStaggerHandler},
    {190, BtlAct_DragDown},
    {191, BtlAct_DraggedDown},
    {192, BtlAct_HitStaggerHandler}, // reactions to hits
    {203, BtlAct_LaunchedUpHandler},
    {205, BtlAct_GroundBounceHandler},
    {206, BtlAct_LaunchedHandler},
    {207, BtlAct_TumbleHandler},
    {210, BtlAct_KnockedOutHandler},
    {211, BtlAct_StunHandler},
    {212, BtlAct_KnockBackHandler},
    {213, BtlAct_BlowAwayHandler},
    {215, BtlAct_BlowRecoverHandler},
    {216, BtlAct_LieDownHandler},
    {217, BtlAct_FallHandler},
    {218, BtlAct_DownHandler},
    {223, BtlAct_BlowAwayHandler},
    {224, BtlAct_AirStunHandler},
    {225, BtlAct_GetUpHandler},
    {230, BtlAct_QuickRecoveryHandler},
    {231, BtlAct_WallCrashHandler},
    {232, BtlAct_BounceHandler},
    {234, BtlAct_ExhaustedHandler},
    {235, BtlAct_AwaitsMemberHandler},
    {236, BtlAct_TransformA}, // changes of form and member
    {237, BtlAct_TransformB},
    {238, BtlAct_TransformC},
    {239, BtlAct_TransformD},
    {240, BtlAct_TransformE},
    {241, BtlAct_Fusion},
    {243, BtlAct_SwitchLeave},
    {244, BtlAct_SwitchArriveWait},
    {245, BtlAct_SwitchArriveLand},
    {246, BtlAct_KoSwitchLoad},
    {247, BtlAct_KoSwitchEnterWait},
    {248, BtlAct_KoSwitchFlyIn},
    {249, BtlAct_RoundReset},
    {250, BtlAct_ClashBlowsHandler}, // clashes
    {251, BtlAct_ClashVanishHandler},
    {252, BtlAct_ClashExchangeHandler},
    {253, BtlAct_SkillBasic}, // skills
    {255, BtlAct_SkillTeleport},
    {257, BtlAct_SkillInstant},
    {259, BtlAct_ChangeRandomCharaHandler},
    {260, BtlAct_ClashLostHandler},
    {261, BtlAct_UltimateStartHandler}, // techniques, for the slots 2 to 4 each
    {262, BtlAct_SuperBeamHandler},
    {265, BtlAct_SuperWarpBeamHandler},
    {268, BtlAct_SuperLongBeamHandler},
    {271, BtlAct_SuperChargeHandler},
    {274, BtlAct_SuperRepeatHandler},
    {277, BtlAct_SuperQuickBeamHandler},
    {280, BtlAct_SuperQuickLongBeamHandler},
    {283, BtlAct_SuperRushDashHandler},
    {289, BtlAct_SuperRushStrikeHandler},
    {292, BtlAct_SuperRushFlyHandler},
    {295, BtlAct_SuperRushFollowHandler},
    {298, BtlAct_SuperRushFinishHandler},
    {301, BtlAct_SuperRushSequenceHandler},
    {304, BtlAct_ClashStruggleHandler},
    {307, BtlAct_SuperRushCaughtHandler},
    {310, BtlAct_SuperLaunchedUpHandler},
    {313, BtlAct_SuperRushSequenceHandler},
};
static_assert(std::ranges::is_sorted(kHandlers, {}, &HandlerRow::first));

} // namespace

BtlActHandler *BtlAct_GetHandler(i32 action)
{
    if (action < 0 || action >= kActions)
        return nullptr;
    return std::prev(std::ranges::upper_bound(kHandlers, action, {}, &HandlerRow::first))->handler;
}
