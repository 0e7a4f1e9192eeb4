// A second model beside a fighter: his partner in a technique, the figure of a fusion.
#include "battle/load.h"
#include "battle/load/jobs.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "core/environment.h"
#include "menus/roster.h"
#include "objects/resources.h"
#include "objects/table.h"

#include <cstdio>

namespace {

// Numbers from 256 up bypass the character table: 256 becomes file 3356.
i32 modelFile(const BtlJob *job)
{
    constexpr i32 kFirstOther = 256, kOtherModels = 3100; // no fighters
    if (job->character >= kFirstOther)
        return job->character + kOtherModels;
    // Some dress like their fighter or his partner, and may have fewer costumes.
    const bool hasCostume = job->costume < ChrTbl_Get(job->character)->modelFiles();
    // With three model files the costumes 0 to 2 are valid, and costume 3 falls back to 0.
    return Klx_ModelFile(job->character, hasCostume ? job->costume : 0, job->alternateForm);
}

BtlStepResult request(BtlJob *job)
{
    gBattleWork.flags |= BattleWork::kLoadsObject;
    // The slot number stays in the job, since create, drop and abandonJobs need it to find or free
    // the model.
    job->resource = BtlRes_Request(0, modelFile(job), BtlResFile::kNone, BtlResFile::kNone);
    return kStepDone;
}

BtlStepResult waitForFiles(BtlJob *job)
{
    if (BtlLoad_WaitForFiles(job) == kStepWaits)
        return kStepWaits;
    BtlChange_NotifyLoaded();
    return kStepDone;
}

// Frees the model and reports the request as done, so that the fighter doesn't wait for an object
// that won't come.
void drop(const BtlJob *job)
{
    BtlRes_Free(job->resource);
    BtlChange_SetDone(job->actor);
}

void create(const BtlJob *job)
{
    const BtlResSlot *slot = BtlRes_GetSlot(job->resource);
    // A missing slot and a failed creation both end as -1, and the model is then dropped. On
    // success the slot number goes to the fighter together with the object.
    const i32 object = slot ? BtlObj_Create(job->objectType, slot, 1) : -1;
    if (object < 0)
        drop(job);
    else
        BtlCtrl_AttachPartner(job->actor, job->resource, object);
}

BtlStepResult take(BtlJob *job)
{
    // The pause is tested first, so even an abandoned request is cleared up only after it.
    if (BtlLoad_IsPaused())
        return kStepWaits;
    if (BtlChange_IsAbandoned()) {
        // The variable only switches on this message; the model is dropped either way.
        if (Port_GetEnv("KLX_RENDER_TEST"))
            std::printf("tag loader: cancelled interrupted auxiliary actor=%d action=%x\n", job->actor,
                        static_cast<u32>(BtlAct_GetCurrent(BtlChar_Get(job->actor))));
        drop(job);
    } else if (BtlChange_IsReady()) {
        create(job);
    } else {
        return kStepWaits;
    }
    // Reached whether the object was created or dropped, so BtlLoad_IsBusy doesn't stay true for a
    // request that has ended.
    gBattleWork.flags &= ~u64{BattleWork::kLoadsObject};
    return kStepDone;
}

} // namespace

i32 BtlLoad_StepObject(Job *job)
{
    static constexpr BtlLoadStep *kSteps[] = {request, waitForFiles, take};
    return BtlJob_RunSteps(static_cast<BtlJob *>(job), kSteps);
}

void BtlLoad_PollObjectRequest()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        if (!BtlChange_IsObjectPending(actor))
            continue;
        // Without a free job the request waits.
        BtlJob *job = BtlJob_Alloc();
        // No later actor could get a job either, so the loop ends here.
        if (!job)
            return;
        job->step = BtlLoad_StepObject;
        job->actor = actor;
        // Motions, extras and voice aren't asked for. They stay 0 from the allocation, and the
        // steps here don't read them.
        BtlChange_GetArgs(&job->character, &job->costume, &job->alternateForm, nullptr, nullptr, nullptr,
                          &job->objectType);
        Job_Push(job);
        BtlChange_NotifyTaken();
    }
}
