/*
 * Creates, resets and frees the table of all fighters in a battle, and brings each fighter to his
 * start. BtlChar_AllocAll builds the table and calls BtlChar_ResetAll, which wipes the fighters
 * and then binds and resets them one by one. Two lighter resets keep more of a fighter: one after
 * a stage has loaded, one between rounds. All of them work on gBtlChars, so it has to exist before
 * any of them is called and is null again after BtlChar_FreeAll.
 */
#include "battle/fighter/table.h"

#include "actions/action.h"
#include "actions/attack_rows.h"
#include "actions/body_change.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/input.h"
#include "battle/fighter/partner.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/stats.h"
#include "battle/game.h"
#include "battle/hits/techniques.h"
#include "battle/replay.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "battle/work.h"
#include "core/settings.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "objects/object.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/heap.h"

#include <cstring>
#include <iterator>

Ref<BtlCharTable> gBtlChars;

namespace {

// Nothing checks the type: the index has to be that of the entry whose layout T describes.
template <class T>
void bindEntry(Ref<T> *to, i32 index)
{
    *to = reinterpret_cast<T *>(BObjFile_GetEntry(gCommonRes->commonBattle, index));
}

// The table points into the common pack and copies nothing, so the pack has to stay loaded as long
// as the table is used.
void bindCommonPack(BtlCharTable *table)
{
    bindEntry(&table->animationFlags, 3);
    const std::span<u8> cuts = Pack_FindEntry(gCommonRes->commonBattle, 5);
    table->sharedCuts = cuts.data();
    table->sharedCutCount = static_cast<u32>(cuts.size() / sizeof(BtlCutRecord));
    bindEntry(&table->voices, 6);
    bindEntry(&table->gaugeRows, 8);
    table->attackRows = Archive_GetEntry<BtlAtkRow>(gCommonRes->commonBattle, 7);
    table->prompts = Archive_GetEntry<BtlPromptRow>(gCommonRes->commonBattle, 9);
}

// What the player has chosen is kept with the recorded input, so that a replay takes the same course.
void recordTechniques()
{
    // Both bits are cleared first, so that a technique switched off since the last fight doesn't
    // stay on. The other flags are kept.
    u32 *flags = &gBattleReplay.dataFlags;
    *flags &= ~(BattleReplayData::kZCounter2 | BattleReplayData::kBombardment);
    if (Port_Setting("tech_zcounter2", 0))
        *flags |= BattleReplayData::kZCounter2;
    if (Port_Setting("tech_bombardment", 0))
        *flags |= BattleReplayData::kBombardment;
}

void beginTechniques()
{
    // Comes before the early returns, so that an earlier fight's rules don't last into one that
    // has none.
    KlwGameplay_EndMatch();
    if (Port_NetSession() || Port_NetActive() || TagBattle_Active())
        return;
    // In a replay the flags are those of the recording, and the player's present settings aren't
    // read.
    if (!BattleReplay_IsActive())
        recordTechniques();
    const i32 zCounter2 = (gBattleReplay.dataFlags & BattleReplayData::kZCounter2) != 0;
    const i32 bombardment = (gBattleReplay.dataFlags & BattleReplayData::kBombardment) != 0;
    if (!zCounter2 && !bombardment)
        return;
    const KlwRules rules = KlwGameplay_MakeRules(zCounter2, bombardment, 0);
    KlwGameplay_BeginMatch(&rules, 0);
}

// The matrices are made from the sampled pose, so the pose has to come first.
void updateObject(BtlObj *object)
{
    BtlObjAnim_SamplePose(object);
    BtlObjPose_CalcMatrices(object);
}

void standStill(BtlChar *fighter)
{
    BtlAnim_Play(fighter, 0, 0.0_r);
    updateObject(BtlChar_GetObj(fighter));
}

void unfreeze(BtlChar *fighter)
{
    fighter->freezeFrames = fighter->pendingFreeze = fighter->pendingFreezeDelay = 0;
}

// Needs the actor and the pad to be set, as every option is looked up by one of them.
void readOptions(BtlChar *fighter)
{
    const i32 side = fighter->actor;
    fighter->camera.distanceOption = BattleSide_GetCameraType(side);
    fighter->camera.shakes = !BattleSide_IsShakeOff(side);
    // Bit 0 isn't used here: pad 0 has bit 1, pad 1 has bit 2.
    fighter->vibration.enabled = static_cast<i32>(gSaveData->optFlags >> (fighter->pad + 1) & 1);
    fighter->aiDriven = BattleSide_IsCpu(side);
    fighter->memberCount = BattleSide_GetMemberCount(side);
    fighter->activeMember = BattleSide_GetActiveMember(side);
    fighter->formChangeAllowed = BattleSide_GetChangePermission(side);
    fighter->switchOption = BattleSide_GetSwitchOption(side);
}

void readMember(BtlChar *fighter, i32 index)
{
    const BattleSetupMember *setup = BattleSide_GetMember(fighter->actor, index);
    BtlMember *member = BtlMember_Get(fighter, index);
    member->present = 1;
    member->character = setup->character;
    member->costume = setup->costume;
    member->cpuLevel = setup->cpuLevel;
    member->aiType = setup->aiType;
    BtlMember_LoadParams(fighter, index, 1, setup->startHealth, setup->alternateForm);
}

void clearBestCombo(i32 team)
{
    BattleResult *result = BattleResult_GetPtr();
    result->bestComboDamage[team] = 0;
    result->bestComboHits[team] = 0;
}

} // namespace

void BtlChar_AllocAll(i32 count)
{
    const auto fighters = static_cast<u32>(count);
    gBtlChars = Heap_New<BtlCharTable>();
    gBtlChars->fighters = Heap_New<BtlChar>(fighters);
    gBtlChars->oneShots = Heap_New<BtlCharSndRing>(fighters);
    gBtlChars->loops = Heap_New<BtlCharSndRing>(fighters);
    // Has to be set before BtlChar_ResetAll, which takes the number of fighters to wipe and reset
    // from it.
    gBtlChars->count = count;
    bindCommonPack(gBtlChars);

    BtlChar_ResetAll();
    BtlCharSnd_Init();
    beginTechniques();
}

// The table goes last, as the other blocks are reached through it.
void BtlChar_FreeAll()
{
    KlwGameplay_EndMatch();
    Heap_Free(gBtlChars->loops);
    Heap_Free(gBtlChars->oneShots);
    Heap_Free(gBtlChars->fighters);
    Heap_Free(gBtlChars);
    gBtlChars = nullptr;
}

i32 BtlChar_ResetAll()
{
    BtlCharTable *table = gBtlChars;
    KlxBodyChange_Reset();
    TagBattle_ResetCutOwner();
    KlwZCounter2_Reset();
    // Partners are released while the fighters' records are still whole; the memset below wipes
    // what they hold.
    for (i32 i = 0; i < table->count; i++)
        BtlPartner_Release(BtlChar_Get(i));

    // With the seed, all random numbers of the fight begin anew.
    table->frame = table->stageTimer = 0;
    table->seed = table->started = 0;
    table->sounds = {};
    table->clash = {};
    // Whatever isn't set again below starts at 0.
    std::memset(static_cast<void *>(table->fighters.get()), 0, sizeof(BtlChar) * static_cast<u32>(table->count));
    BtlChange_Reset();
    BtlReplay_ResetViewer();

    for (i32 i = 0; i < table->count; i++) {
        BtlChar *fighter = BtlChar_Get(i);
        // Everything below finds the fighter's side, object and options by these numbers, so they
        // come first.
        fighter->actor = fighter->side = i;
        fighter->pad = BattleSide_GetPad(i);
        BtlChar_BindObject(fighter);
        BtlChar_Reset(fighter);
    }
    return table->count;
}

void BtlChar_BindObject(BtlChar *fighter)
{
    constexpr i32 kStageTable = 3; // in the packs of a fighter's techniques
    constexpr i32 kFirstTechnique = 2;

    fighter->objectId = BattleSide_GetObjId(fighter->actor);
    fighter->subAnimation = -1;

    BtlObj *object = BtlChar_GetObj(fighter);
    // Table 0 comes from pack 2, table 1 from pack 3, and so on.
    for (i32 i = 0; i < std::ssize(fighter->stageTables); i++)
        fighter->stageTables[i] = BObjFile_GetEntry(object->files.shotPacks[kFirstTechnique + i], kStageTable);

    BtlChar_ClearFlag(fighter, kFlagExhausted);
    BtlChar_ClearFlagRange(fighter, kFlagKiDrains, kFlagKiDrainPauses);
    BtlChar_ResetObjWork(fighter);
    // Skills and stat modifiers are emptied together, so that no modifier outlives the skill that
    // set it.
    fighter->skills = {};
    BtlStat_Reset(fighter);
    object->work->commonTables = 0;
}

void BtlChar_ResetObjWork(BtlChar *fighter)
{
    BtlObj_InitChains(BtlChar_GetObj(fighter));
}

void BtlChar_Reset(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhaseReset);
    // Has to precede the loop over the members below, as it reads how many there are.
    readOptions(fighter);
    fighter->heldTechSlot = fighter->livePromptSlot = -1;
    BtlInput_Init(fighter);
    BtlAct_ClearQueue(fighter);

    BtlChar_PlaceAtStart(fighter);
    BtlReplay_Rewind(fighter);
    BtlChar_ResetLook(fighter);
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlChar_PoseToObj(fighter, 1);
    standStill(fighter);

    BtlChar_CopyAllBonus(fighter);
    BtlChar_CopyAllAbility(fighter);
    for (i32 i = 0; i < fighter->memberCount; i++)
        readMember(fighter, i);
    // Asks for an ability, so the abilities have to be copied before.
    fighter->switchGauge = BtlMember_HasAbility(fighter, kAbilityFirstSwitchReady) ? BtlChar::kFullSwitchGauge : 0;
    clearBestCombo(TagBattle_Team(fighter->actor));

    BtlObj *object = BtlChar_GetObj(fighter);
    // The normal look is put back first, because BtlChar_ShowCondition only changes to the hurt
    // one and never back.
    object->textures = object->files.normalTextures;
    object->files.eyes = object->files.normalEyes;
    BtlChar_ShowCondition(fighter);
}

void BtlChar_ShowCondition(BtlChar *fighter)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    if (gauge->variant)
        object->flags |= BtlObj::kAlternateParts;
    else
        object->flags &= ~BtlObj::kAlternateParts;
    // Without textures of their own for this state, hurt fighters keep the ones they have.
    if (gauge->danger & BtlGauge::kLooksHurt && object->files.dangerTextures) {
        object->textures = object->files.dangerTextures;
        object->files.eyes = object->files.dangerEyes;
    }
}

i32 BtlChars_OnStageLoaded()
{
    for (i32 i = 0; i < BtlChar_GetCount(); i++)
        BtlChar_OnStageLoaded(BtlChar_Get(i));
    return BtlChar_GetCount();
}

static void endTagScene(BtlChar *fighter)
{
    BtlChar_ClearFlagRange(fighter, kFlagStartStanding, kFlagStartLying);
    BtlChar_ClearFlagRange(fighter, kFlagFreezesAll, kFlagFreezesOthers);
    // The dead and those absent through a fusion stay hidden.
    if (!BtlChar_IsDead(fighter) && !TagFusion_Absent(fighter->actor))
        BtlChar_ClearFlag(fighter, kFlagVanished);
    unfreeze(fighter);
}

// In a tag battle only the dead lie, unless a fusion keeps them away. Elsewhere the motion and
// reaction that the fighter brings along decide.
static bool startsLying(const BtlChar *fighter)
{
    if (TagBattle_Active())
        return BtlChar_IsDead(fighter) && !TagFusion_Absent(fighter->actor);
    return BtlAnim_GetFlags(fighter->animation) & kMotionStagger || fighter->reactCode > kReactNoFlinch;
}

void BtlChar_OnStageLoaded(BtlChar *fighter)
{
    fighter->pose = fighter->previousPose = {};
    BtlChar_PlaceAtStart(fighter);
    BtlChar_ClearFlag(fighter, kFlagFlying);
    BtlChar_SetHeldFlag(fighter, kFlagGrounded);
    // Stops a running vibration but keeps the player's option.
    fighter->vibration = {fighter->vibration.enabled, 0.0_r, 0, 0, 0, 0};
    BtlChar_ResetLook(fighter);
    BtlChar_PoseToObj(fighter, 1);

    if (TagBattle_Active())
        endTagScene(fighter);
    // Has to be asked before the reaction is cleared and animation 0 begins, since the answer
    // depends on both.
    BtlChar_SetHeldFlag(fighter, startsLying(fighter) ? kFlagStartLying : kFlagStartStanding);
    fighter->reactCode = kReactNone;
    if (!BtlCharApi_IsChanging(fighter->objectId)) // who changes goes on, and waits for his motion's end
        BtlAnim_Play(fighter, 0, 0.0_r);
    BtlObj *object = BtlChar_GetObj(fighter);
    updateObject(object);
    // He can't return to where he stood on the old stage, nor may his body come from there through the new one's walls.
    BtlObjBody_Update(object, 0);
    BtlChar_SavePlacement(fighter);
}

// Unlike BtlChar_Reset, this doesn't read the members from the setup again.
void BtlChar_ResetRound(BtlChar *fighter)
{
    constexpr i32 kHealthBetweenOpponents = 10000;

    BtlPartner_Release(fighter);
    BtlChar_ClearFlag(fighter, kFlagFlying);
    BtlChar_SetHeldFlag(fighter, kFlagGrounded);
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlChar_ClearFlag(fighter, kFlagFreezesAll);
    BtlChar_PlaceAtStart(fighter);

    BtlChange_Abandon(fighter->actor);
    // The old action is kept, because BtlStat_Update compares the two to see that a technique has
    // ended.
    fighter->prevAction = fighter->action;
    fighter->action = kActionRoundReset;
    fighter->requestedAction = -1;
    BtlAct_ClearQueue(fighter);
    fighter->reactCode = kReactNone;
    fighter->searchAngle = 0.5_r;
    fighter->searchRange = 500.0_r;
    unfreeze(fighter);
    BtlChar_ResetLook(fighter);
    // In this mode the first fighter meets the next opponent with what health he has left, and
    // 10000 is added to it.
    if (Battle_GetMode() == kModePool && fighter->actor == 0)
        BtlMember_AddHealth(fighter, kHealthBetweenOpponents);
}
