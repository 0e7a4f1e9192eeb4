// A fighter who becomes somebody else: a transformation, a fusion, the next member of his team.
#include "battle/load.h"
#include "battle/load/jobs.h"

#include "ai/manager.h"
#include "audio/tag_sound.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/table.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "menus/roster.h"
#include "objects/animation.h"
#include "objects/files/character_files.h"
#include "objects/resources.h"
#include "objects/table.h"
#include "sound/sound.h"
#include "sys/files/common.h"
#include "sys/files/file.h"

namespace {

constexpr i32 kNobody = -1;

// Such a job changes the model alone: the fighter keeps his scene character, his AI state and his
// face, and the steps below skip those parts.
i32 isModelOnly(const BtlJob *job)
{
    return job->motions < 0 && job->extras < 0 && job->voice < 0;
}

// A negative character gives kKeep instead of a file number. A job with motions but no extras
// therefore asks for one new file and passes kKeep for the other.
i32 fileOf(i32 first, i32 character)
{
    return character < 0 ? BtlResFile::kKeep : first + character;
}

void requestFiles(const BtlJob *job)
{
    const i32 slot = BattleSide_GetModelSlot(job->actor);
    const i32 model = Klx_ModelFile(job->character, job->costume, job->alternateForm);
    // Here both are negative, and kNone is passed where fileOf would give kKeep.
    if (isModelOnly(job))
        BtlRes_Reload(slot, model, BtlResFile::kNone, BtlResFile::kNone);
    else
        BtlRes_Reload(slot, model, fileOf(kFirstMotionFile, job->motions), fileOf(kFirstExtraFile, job->extras));
}

// A player's own voices may be missing or too large. The battle goes on without them, and takes the same steps: the
// other online may have all of his.
void requestVoices(i32 character)
{
    *reinterpret_cast<SndBankImage *>(gCommonRes->voiceBank.get()) = {};
    // The header was cleared just before, so when no file arrives the buffer doesn't go on showing
    // the header of an earlier bank.
    File_TryRequest(TagBattle_VoiceBank(character), gCommonRes->voiceBank);
}

// Members who take turns have their faces already.
i32 isSwitchingMembers(i32 actor)
{
    const i32 object = BattleSide_GetObjId(actor);
    return BtlCharApi_IsChanging(object) && !BtlCharApi_IsChangingForm(object);
}

// Picks the team member whose face the job loads. A restart takes member 0, with whom the fight
// begins; otherwise it is the active one.
i32 chooseFaceMember(const BtlJob *job)
{
    if (isModelOnly(job) || isSwitchingMembers(job->actor))
        return kNobody;
    return job->isRestart ? 0 : BtlCtrl_GetActiveMember(job->actor);
}

BtlStepResult request(BtlJob *job)
{
    requestFiles(job);
    if (job->voice >= 0)
        requestVoices(job->voice);
    job->faceMember = chooseFaceMember(job);
    // The new face goes into the second buffer. The first keeps the face from the start of the
    // battle, to which BtlLoad_Reload returns.
    if (job->faceMember != kNobody)
        BtlLoad_RequestFace(job->actor, job->character,
                            BattleSide_GetMember(job->actor, job->faceMember)->secondFaceBuffer);
    // While this is set BtlLoad_IsBusy holds, and requests for another stage are refused. The take
    // step clears it.
    gBattleWork.flags |= BattleWork::kLoadsFighter;
    return kStepDone;
}

BtlStepResult waitForFiles(BtlJob *job)
{
    if (BtlLoad_WaitForFiles(job) == kStepWaits)
        return kStepWaits;
    // A restart doesn't come from a change request, so there is nobody to notify.
    if (!job->isRestart)
        BtlChange_NotifyLoaded();
    return kStepDone;
}

void takeVoices(const BtlJob *job)
{
    // In a tag battle the voices go by actor and file number. Otherwise the two sides have a bank
    // each: even actors use bank 2 with flag 16, odd ones bank 3 with flag 32.
    if (TagBattle_Active())
        Port_SeActorFile(job->actor, TagBattle_VoiceBank(job->voice));
    else
        Snd_ReloadBank(BtlLoad_GetBankFlag(kVoicesBank + (job->actor & 1)),
                       reinterpret_cast<SndBankImage *>(gCommonRes->voiceBank.get()), 1);
}

void takeModel(const BtlJob *job)
{
    const i32 object = BattleSide_GetObjId(job->actor);
    BtlObj_Rebind(object, BattleSide_GetModelSlot(job->actor));
    if (job->isRestart)
        BtlObjAnim_PlayAuto(BtlObj_Get(object), 0, 2);
    else
        BtlChars_OnModelLoaded(job->actor);
}

void takeFace(const BtlJob *job)
{
    BattleSetupMember *member = BattleSide_GetMember(job->actor, job->faceMember);
    BtlLoad_BindFace(member->secondFaceBuffer);
    member->facePicture = member->secondFaceBuffer;
}

// Undoes a change that was only a model. startChange has already set the new form on the side, so
// the form is set back to that of the active member.
void drop(const BtlJob *job)
{
    BtlRes_DropReload();
    const BtlMember *member = BtlMember_GetActive(BtlChar_Get(job->actor));
    BattleSide_SetForm(job->actor, member->character, member->costume, member->gauge.variant);
}

BtlStepResult take(BtlJob *job)
{
    const bool isAbandoned = !job->isRestart && BtlChange_IsAbandoned();
    // The files are there, but the swap waits until the change is ready for it or has been
    // abandoned. A restart waits for neither.
    if (!job->isRestart && !isAbandoned && !BtlChange_IsReady())
        return kStepWaits;
    if (isAbandoned)
        BtlChange_SetDone(job->actor);
    gBattleWork.flags &= ~u64{BattleWork::kLoadsFighter};
    // Only a change of model can be dropped. For any other, startChange has already freed the
    // scene character, so even an abandoned change goes through to BtlScene_CreateChar.
    if (isAbandoned && isModelOnly(job)) {
        drop(job);
        return kStepDone;
    }
    // The reload is committed before takeModel binds the object to the slot again.
    BtlRes_CommitReload();
    if (job->voice >= 0)
        takeVoices(job);
    takeModel(job);
    if (!isModelOnly(job)) {
        BtlAiMgr_ResetSide(job->actor);
        BtlScene_CreateChar(job->actor);
    }
    if (job->faceMember != kNobody)
        takeFace(job);
    return kStepDone;
}

void startChange(BtlJob *job, i32 actor)
{
    job->step = BtlLoad_StepChara;
    job->actor = actor;
    // The arguments come first, since isModelOnly decides by them whether the scene character is
    // freed.
    BtlChange_GetArgs(&job->character, &job->costume, &job->alternateForm, &job->motions, &job->extras, &job->voice,
                      nullptr);
    if (!isModelOnly(job))
        BtlScene_FreeChar(actor);
    BattleSide_SetForm(actor, job->character, job->costume, job->alternateForm);
    Job_Push(job);
    BtlChange_NotifyTaken();
}

} // namespace

i32 BtlLoad_StepChara(Job *job)
{
    // Each step ends its frame, so a change needs at least three calls, and more while files or
    // the fighter are waited for.
    static constexpr BtlLoadStep *kSteps[] = {request, waitForFiles, take};
    return BtlJob_RunSteps(static_cast<BtlJob *>(job), kSteps);
}

void BtlLoad_PollCharaRequest()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        if (!BtlChange_IsFighterPending(actor))
            continue;
        // Without a free job the request waits.
        if (BtlJob *job = BtlJob_Alloc())
            startChange(job, actor);
    }
}

void BtlLoad_RestoreFighter(i32 actor)
{
    BattleSide *side = BattleSide_Get(actor);
    BtlJob *job = BtlJob_Alloc();
    job->step = BtlLoad_StepChara;
    job->actor = actor;
    job->isRestart = 1;
    // Motions, extras and voice are set as well, so the job isn't taken for a change of model and
    // brings back the whole fighter. BtlLoad_Reload has emptied the pool before, which is why the
    // allocation isn't tested.
    job->character = job->motions = job->extras = job->voice = side->startCharacter;
    job->costume = side->startCostume;
    job->alternateForm = side->startAlternateForm;
    BattleSide_SetForm(actor, job->character, job->costume, job->alternateForm);
    BtlScene_FreeChar(actor);
    Job_Push(job);
}
