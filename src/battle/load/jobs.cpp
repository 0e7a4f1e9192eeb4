/*
 * Hands out background jobs from a fixed pool and moves them through their lists of steps. A
 * caller takes an entry, sets its step function and pushes it to the queue; that function passes
 * its list to BtlJob_RunSteps, which keeps its place in the job and frees the entry at the end.
 */
#include "battle/load/jobs.h"

#include "battle/work.h"
#include "sys/files/file.h"

#include <algorithm>
#include <iterator>

namespace {

BtlJobPool sPool;

} // namespace

BtlJobPool *BtlJob_GetPool()
{
    return &sPool;
}

void BtlJob_InitPool()
{
    sPool = {};
}

BtlJob *BtlJob_Alloc()
{
    for (BtlJob &job : sPool.jobs) {
        if (job.isTaken)
            continue;
        // Clearing the entry puts position at 0 and drops what its last user left.
        job = {};
        job.isTaken = 1;
        return &job;
    }
    return nullptr;
}

i32 BtlJob_Free(BtlJob *job)
{
    if (!job)
        return 0;
    job->isTaken = 0;
    return 1;
}

i32 BtlJob_GetFreeCount()
{
    return static_cast<i32>(
        std::count_if(std::begin(sPool.jobs), std::end(sPool.jobs), [](const BtlJob &job) { return !job.isTaken; }));
}

i32 BtlJob_RunSteps(BtlJob *job, std::span<BtlLoadStep *const> steps)
{
    for (;;) {
        const BtlStepResult result = steps[static_cast<size_t>(job->position)](job);
        if (result == kStepWaits)
            return 0;
        job->position++;
        // Tested before the result, so a last step that returns kStepDoneAtOnce doesn't run past
        // the list.
        if (job->position == std::ssize(steps))
            return BtlJob_Free(job);
        if (result == kStepDone)
            return 0;
    }
}

BtlStepResult BtlLoad_WaitForFiles(BtlJob *)
{
    return File_UpdateRequests() ? kStepDone : kStepWaits;
}

i32 BtlLoad_IsPaused()
{
    return (gBattleWork.flags & BattleWork::kPaused) != 0;
}

i32 BtlLoad_IsBusy()
{
    constexpr u64 kLoads = BattleWork::kLoadsFighter | BattleWork::kLoadsObject | BattleWork::kSwapsStage;
    return (gBattleWork.flags & kLoads) != 0;
}
