// Until battles are built: there is a setup that can be filled, and a battle is over at once without a result.
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "battle/sequence.h"
#include "battle/story_script.h"
#include "battle/tag.h"

#include "sys/math/types.h"

#include <cstring>

#define PENDING __attribute__((weak))

PENDING BattleWork gBattleWork;
PENDING Ref<BtlSeqWork> gBtlSeq;

PENDING i32 Battle_Main(i32)
{
    return 1;
}

PENDING void Battle_ClearWork()
{
    std::memset(static_cast<void *>(&gBattleWork), 0, sizeof gBattleWork);
    BattleSetup_Clear();
}

PENDING BattleWork *Battle_GetWork()
{
    return &gBattleWork;
}

PENDING BattleSetup *Battle_GetSetup()
{
    return &gBattleWork.setup;
}

PENDING BattleResult *Battle_GetResult()
{
    return &gBattleWork.result;
}

PENDING i32 Battle_GetMode()
{
    return gBattleWork.setup.mode;
}

PENDING i32 Battle_IsSplitScreen()
{
    return gBattleWork.setup.splitScreen;
}

PENDING u32 BattleResult_GetFlags()
{
    return gBattleWork.result.flags;
}

PENDING u32 BattleResult_GetReason()
{
    return gBattleWork.result.reason;
}

PENDING i32 BattleReplay_Load(const void *, i32)
{
    return 0;
}

PENDING const void *BattleReplay_GetBuffer(i32 *size)
{
    static u8 image[109480];
    if (size)
        *size = sizeof image;
    return image;
}

PENDING i32 BtlGame_IsReplay()
{
    return 0;
}

PENDING void BattleSetup_Clear()
{
    std::memset(static_cast<void *>(&gBattleWork.setup), 0, sizeof gBattleWork.setup);
    std::memcpy(gBattleWork.setup.magic, "btls", 4);
    gBattleWork.setup.version = 7;
}

PENDING void BattleSetup_SetScript(i32 script)
{
    gBattleWork.setup.storyScript = script + 1;
}

PENDING void BattleSetup_SetRule(i32, i32, i32, i32, i32, i32, i32) {}
PENDING void BattleSetup_SetSide(i32, i32, i32, i32, i32, i32, i32, const u64 *) {}
PENDING void BattleSetup_SetMember(i32, i32, i32, i32, i32, i32, Real, const ItemSet *) {}
PENDING void BattleSetup_Finish() {}

PENDING BattleSetupMember *BattleSide_GetMember(i32 side, i32 index)
{
    return &gBattleWork.setup.sides[side & 1].members[index];
}

PENDING i32 BattleSide_GetMemberCount(i32 side)
{
    return gBattleWork.setup.sides[side & 1].memberCount;
}

PENDING i32 BattleSide_GetMemberChara(i32 side, i32 index)
{
    return BattleSide_GetMember(side, index)->character;
}

PENDING BtlClock *BtlSeq_GetClock()
{
    static BtlClock clock;
    return &clock;
}

PENDING BtlChar *BtlChar_FindBySide(i32)
{
    return nullptr;
}

PENDING BtlChar *BtlChar_FindByObjId(i32)
{
    return nullptr;
}

PENDING i32 BtlCharApi_GetHp(i32)
{
    return 0;
}

PENDING i32 BtlCharApi_GetChara(i32)
{
    return 0;
}

PENDING i32 BtlCharApi_GetCostume(i32)
{
    return 0;
}

PENDING void BtlCharApi_GetPos(i32, Vec4 *out)
{
    *out = {};
}

PENDING void BtlCharApi_GetBasePos(i32, Vec4 *out)
{
    *out = {};
}

PENDING i32 BtlSide_GetKi(i32)
{
    return 0;
}

PENDING i32 TagBattle_Active()
{
    return 0;
}

PENDING i32 TagBattle_Network()
{
    return 0;
}

PENDING i32 TagBattle_Count()
{
    return 0;
}

PENDING i32 TagBattle_Target(i32 actor)
{
    return actor;
}

PENDING i32 TagBattle_Team(i32 actor)
{
    return actor;
}

PENDING i32 TagBattle_ViewActor()
{
    return 0;
}

PENDING i32 TagBattle_SplitViewActor(i32 half)
{
    return half;
}

// A check that cannot run yet has failed.
PENDING i32 BtlAnim_GetId(const BtlChar *)
{
    return -1;
}

PENDING Real BtlAnim_GetFrame(const BtlChar *)
{
    return 0.0_r;
}

PENDING Real BtlAnim_GetLength(const BtlChar *)
{
    return 0.0_r;
}

PENDING Real BtlAnim_GetStep(const BtlChar *)
{
    return 0.0_r;
}

PENDING i32 BtlCharApi_IsChanging(i32)
{
    return 0;
}

PENDING i32 BtlCharApi_IsFrozen(i32)
{
    return 0;
}

PENDING void BtlChar_Place(BtlChar *, const Vec4 *, const Vec4 *, i32) {}
PENDING void BtlChar_SetAiDriven(BtlChar *, i32) {}

PENDING i32 TagBattle_SetTarget(i32, i32)
{
    return 0;
}

PENDING i32 TagBattle_ReservePair(i32, i32)
{
    return 1;
}

PENDING i32 BtlMember_GetChara(const BtlChar *)
{
    return 0;
}

PENDING BtlGauge *BtlMember_GetActiveGauge(BtlChar *)
{
    static BtlGauge gauge;
    return &gauge;
}

PENDING i32 BtlMember_Damage(BtlChar *, i32, u32)
{
    return 0;
}

PENDING i32 Klx_RunRulesRegression()
{
    return 1;
}

PENDING i32 ChrCam_TagRegression()
{
    return 1;
}

PENDING i32 TagClash_SceneStep(i32)
{
    return 1;
}

PENDING i32 TagClash_RunRegression()
{
    return 1;
}

PENDING i32 ClashAnswers_RunRegression()
{
    return 1;
}

PENDING i32 TagBattle_RunTargetAudit()
{
    return 1;
}

PENDING i32 TagBattle_RunCombatAudit()
{
    return 1;
}

PENDING i32 BtlCharApi_GetSoundCount(i32)
{
    return 0;
}

PENDING void BtlCharApi_GetSound(i32, i32, i32 *, i32 *, i32 *) {}

PENDING i32 BtlScript_IsSlotBusy(i32, i32)
{
    return 0;
}
