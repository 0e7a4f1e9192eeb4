// What the running battle asks its setup.
#include "battle/setup.h"

#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "battle/work.h"
#include "sys/disc_table.h"
#include "ui/mods.h"

DISC_TABLE i16 gBattleTimeLimits[kBattleTimeLimits]; // seconds

i32 Battle_GetMode()
{
    return Battle_GetSetup()->mode;
}

i32 Battle_GetBgm()
{
    return Battle_GetSetup()->music;
}

i32 Battle_GetTimeLimit()
{
    return gBattleTimeLimits[Battle_GetSetup()->timeLimit];
}

i32 Battle_IsTimeLimitOff()
{
    return Battle_GetSetup()->timeLimit == 0;
}

i32 Battle_GetAnnouncer()
{
    return Battle_GetSetup()->announcer;
}

i32 Battle_AllowsStageChange()
{
    return Battle_GetSetup()->stageChange;
}

i32 Battle_GetStartStage()
{
    return Battle_GetSetup()->startStage;
}

i32 Battle_GetStage()
{
    return Battle_GetSetup()->stage;
}

void Battle_SetStage(i32 stage)
{
    Battle_GetSetup()->stage = stage;
}

i32 Battle_IsStageChanged()
{
    return Battle_GetStage() != Battle_GetStartStage();
}

void Battle_ResetStage()
{
    Battle_SetStage(Battle_GetStartStage());
}

i32 Battle_GetScript()
{
    return Battle_GetSetup()->storyScript - 1;
}

i32 Battle_GetExtraOption()
{
    return Battle_GetSetup()->extraOption;
}

i32 Battle_IsSplitScreen()
{
    return Port_PresentationSplitDrawing(-1) || Battle_GetSetup()->splitScreen == 1;
}

i32 Battle_GetHumanSide()
{
    for (i32 side = 0; side < 2; side++) {
        if (BattleSide_GetControl(side) == BattleSide::kHuman)
            return side;
    }
    return -1;
}

BattleSide *BattleSide_Get(i32 side)
{
    return side < 2 ? &Battle_GetSetup()->sides[side] : TagBattle_ExtraSide(side);
}

i32 BattleSide_GetCameraType(i32 side)
{
    return Battle_GetSetup()->cameraTypes[side & 1];
}

i32 BattleSide_IsShakeOff(i32 side)
{
    return Battle_GetSetup()->screenShakes[side & 1];
}

i32 BattleSide_GetActiveMember(i32 side)
{
    return BattleSide_Get(side)->activeMember;
}

i32 BattleSide_GetMemberCount(i32 side)
{
    return BattleSide_Get(side)->memberCount;
}

BattleSetupMember *BattleSide_GetMember(i32 side, i32 index)
{
    return &BattleSide_Get(side)->members[index];
}

i32 BattleSide_GetMemberChara(i32 side, i32 index)
{
    return BattleSide_GetMember(side, index)->character;
}

i32 BattleSide_GetMemberCostume(i32 side, i32 index)
{
    return BattleSide_GetMember(side, index)->costume;
}

i32 BattleSide_GetMemberVariant(i32 side, i32 index)
{
    return BattleSide_GetMember(side, index)->alternateForm;
}

void BattleSide_SetMemberItems(i32 side, i32 index, const ItemSet *items)
{
    if (!items)
        return;
    BattleSetupMember *member = BattleSide_GetMember(side, index);
    member->items = *items;
    BtlMember_ApplyItems(member);
}

i32 BattleSide_GetStartChara(i32 side)
{
    return BattleSide_Get(side)->startCharacter;
}

i32 BattleSide_GetStartCostume(i32 side)
{
    return BattleSide_Get(side)->startCostume;
}

i32 BattleSide_GetStartVariant(i32 side)
{
    return BattleSide_Get(side)->startAlternateForm;
}

i32 BattleSide_GetChara(i32 side)
{
    return BattleSide_Get(side)->character;
}

void BattleSide_SetChara(i32 side, i32 character)
{
    BattleSide_Get(side)->character = character;
}

void BattleSide_SetForm(i32 side, i32 character, i32 costume, i32 alternateForm)
{
    BattleSide *of = BattleSide_Get(side);
    of->character = character;
    of->costume = costume;
    of->alternateForm = alternateForm;
}

i32 BattleSide_IsCharaChanged(i32 side)
{
    const BattleSide *of = BattleSide_Get(side);
    return of->character != of->startCharacter;
}

i32 BattleSide_IsFormChanged(i32 side)
{
    const BattleSide *of = BattleSide_Get(side);
    return of->character != of->startCharacter || of->costume != of->startCostume ||
           of->alternateForm != of->startAlternateForm;
}

void BattleSide_ResetChara(i32 side)
{
    BattleSide_SetChara(side, BattleSide_GetStartChara(side));
}

i32 BattleSide_GetObjId(i32 side)
{
    return BattleSide_Get(side)->objectId;
}

void BattleSide_SetObjId(i32 side, i32 id)
{
    BattleSide_Get(side)->objectId = id;
}

i32 BattleSide_GetModelSlot(i32 side)
{
    return BattleSide_Get(side)->modelSlot;
}

void BattleSide_SetModelSlot(i32 side, i32 slot)
{
    BattleSide_Get(side)->modelSlot = slot;
}

i32 BattleSide_GetPad(i32 side)
{
    return TagFusion_Pad(side, BattleSide_Get(side)->pad);
}

i32 BattleSide_GetControl(i32 side)
{
    return BattleSide_Get(side)->control;
}

i32 BattleSide_IsCpu(i32 side)
{
    return BattleSide_GetControl(side) == BattleSide::kCpu;
}

i32 BattleSide_GetChangePermission(i32 side)
{
    return BattleSide_Get(side)->changePermission;
}

i32 BattleSide_GetSwitchOption(i32 side)
{
    return BattleSide_Get(side)->switchOption;
}

i32 BattleSide_IsCharaUsable(i32 side, i32 character)
{
    constexpr i32 kFirstFree = 165, kFreeEnd = 250; // nothing to unlock
    if (character >= kFirstFree && character < kFreeEnd)
        return 1;
    return BattleSide_Get(side)->usableCharacters[character / 64] >> character % 64 & 1;
}
