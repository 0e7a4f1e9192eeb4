/*
 * Takes a battle back to its beginning, or gives back what its loading holds. A restart first ends
 * the running jobs, then queues new ones for the stage and for fighters whose form has changed,
 * and runs them to the end before it returns. The jobs share gCommonRes, gBattleWork.flags and the
 * job pool, so these are tidied before new jobs are queued.
 */
#include "battle/load.h"

#include "battle/load/jobs.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "objects/resources.h"
#include "objects/table.h"
#include "sound/sound.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/screen/loading.h"
#include "sys/tasks/script.h"

namespace {

template <class T>
void release(Ref<T> *block)
{
    Heap_Free(*block);
    *block = nullptr;
}

// Gives up the loads that run. What they have replaced already counts as changed.
void abandonJobs()
{
    // Stage -1 differs from the start stage, so BtlLoad_RequestStageReload doesn't refuse the
    // reload as a stage that the battle is on already.
    constexpr i32 kNoStage = -1, kNoCharacter = -1;

    // Requests may still be writing into buffers that are freed below, so they have to finish
    // first.
    while (!File_UpdateRequests())
        ;
    BtlRes_CommitReload();
    for (const BtlJob &job : BtlJob_GetPool()->jobs) {
        if (!job.isTaken)
            continue;
        if (job.step == BtlLoad_StepObject)
            BtlRes_Free(job.resource);
        else if (job.step == BtlLoad_StepChara)
            BattleSide_SetChara(job.actor, kNoCharacter);
        else
            Battle_SetStage(kNoStage);
    }
    BtlLoad_FreeTransition();
    BtlLoad_FreeSoundBanks();
    gBattleWork.flags &= ~u64{BattleWork::kSwapsStage};
    // Queued jobs are entries of the pool, so the queue is emptied before the pool is cleared.
    Job_Clear();
    BtlJob_InitPool();
}

void eachMember(void (*function)(BattleSetupMember *))
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        for (BattleSetupMember &member : BattleSide_Get(actor)->members)
            function(&member);
    }
}

} // namespace

void BtlLoad_Reload()
{
    abandonJobs();
    BtlLoad_RequestStageReload(Battle_GetStartStage());
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        if (BattleSide_IsFormChanged(actor))
            BtlLoad_RestoreFighter(actor);
        else
            BtlObj_Rebind(BattleSide_GetObjId(actor), BattleSide_GetModelSlot(actor));
    }
    if (Job_GetCount())
        Load_RunBlocking();
    // This comes after the jobs, because takeFace in a restart job points facePicture at the
    // second buffer.
    eachMember([](BattleSetupMember *member) { member->facePicture = member->firstFaceBuffer; });
}

void BtlLoad_FreeAll()
{
    CommonRes *common = gCommonRes;
    if (common->storyScript) {
        Gsc_UnloadFile(Battle_GetEventWork()->scriptFile);
        release(&common->storyScript);
    }
    eachMember([](BattleSetupMember *member) {
        release(&member->firstFaceBuffer);
        release(&member->secondFaceBuffer);
        member->facePicture = nullptr;
    });
    release(&common->voiceBank);
    release(&common->battleMenu);
    release(&common->stage);
    BtlLoad_FreeTransition();
    BtlLoad_FreeSoundBanks();
    gBattleWork.flags &= ~u64{BattleWork::kSwapsStage};
    Snd_Reset();
    for (i32 bank = 0; bank < kBattleBanks; bank++)
        Snd_UnloadBank(BtlLoad_GetBankFlag(bank));
}
