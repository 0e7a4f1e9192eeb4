// Another stage in the middle of a battle, and the first one again when it begins anew.
#include "battle/load.h"
#include "battle/load/jobs.h"

#include "battle/fighter/table.h"
#include "battle/work.h"
#include "sound/sound.h"
#include "stages/effects/burst.h"
#include "stages/effects/stage_effects.h"
#include "stages/filters/filters.h"
#include "stages/model.h"
#include "stages/navigation.h"
#include "stages/stage.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/screen/fade.h"

namespace {

constexpr i32 kDiscStages = 99; // those above are the player's own
constexpr Real kFadeSeconds = 1.0_r;

BtlStepResult beginSwap(BtlJob *)
{
    // From here to endSwap BtlLoad_IsBusy refuses further stage requests.
    gBattleWork.flags |= BattleWork::kSwapsStage;
    return kStepDone;
}

BtlStepResult requestTransition(BtlJob *)
{
    constexpr i32 kFirstTransition = 443;
    gCommonRes->stageTransition = static_cast<u8 *>(File_TryRequest(kFirstTransition + BtlStage_GetTransition()));
    // The old stage is taken down before requestStage, which reads the new one into the same
    // buffer.
    BtlLoad_BeginStageSwap();
    return kStepDone;
}

BtlStepResult startBurst(BtlJob *)
{
    if (BtlLoad_IsPaused())
        return kStepWaits;
    if (EftBurst_Start()) // the request began to cover the picture, and the burst shall be seen
        Fade_GoOn(kFadeStage, kFadeToPicture, kFadeSeconds);
    return kStepDone;
}

// push has already set the new stage, so Battle_GetStage gives the one to load.
BtlStepResult requestStage(BtlJob *)
{
    BtlLoad_RequestStage(Battle_GetStage());
    BtlLoad_RequestStageBank(Battle_GetStage());
    return kStepDone;
}

// The wait covers the stage file as well as its bank, for requestStage asked for both. Later steps
// can therefore rely on the stage being in its buffer.
BtlStepResult takeStageBank(BtlJob *job)
{
    if (BtlLoad_WaitForFiles(job) == kStepWaits)
        return kStepWaits;
    Snd_ReloadBank(BtlLoad_GetBankFlag(kStageBank), gCommonRes->soundBanks[kStageBank], 1);
    BtlLoad_FreeSoundBanks();
    return kStepDone;
}

// Lets fadeOut run in the frame in which the files are found complete.
BtlStepResult takeStageBankAndGoOn(BtlJob *job)
{
    return takeStageBank(job) == kStepWaits ? kStepWaits : kStepDoneAtOnce;
}

BtlStepResult fadeOut(BtlJob *)
{
    if (BtlLoad_IsPaused() || EftBurst_IsBusy())
        return kStepWaits;
    Fade_GoOn(kFadeStage, kFadeToColour, kFadeSeconds); // without a burst it is still covered
    return kStepDone;
}

// The burst is ended only when the picture is fully covered, so that its end isn't seen.
BtlStepResult endBurst(BtlJob *)
{
    if (!Fade_IsDone(kFadeStage))
        return kStepWaits;
    EftBurst_End();
    return kStepDone;
}

BtlStepResult endSwap(BtlJob *)
{
    if (BtlLoad_IsPaused())
        return kStepWaits;
    gBattleWork.flags &= ~u64{BattleWork::kSwapsStage};
    BtlLoad_EndStageSwap();
    BtlLoad_FreeTransition();
    return kStepDone;
}

// Comes after endSwap, so the picture returns only when the new stage has been set up.
BtlStepResult fadeIn(BtlJob *)
{
    Fade_Start(kFadeStage, kFadeToPicture, kFadeSeconds);
    return kStepDone;
}

BtlStepResult requestFirstStage(BtlJob *job)
{
    BtlLoad_BeginStageSwap();
    return requestStage(job);
}

// The job that goes to a stage, or null when that can't be now.
BtlJob *allocStageJob(i32 stage)
{
    // The allocation comes last, so a refusal takes nothing from the pool. A full pool also gives
    // null.
    return BtlLoad_IsBusy() || stage == Battle_GetStage() ? nullptr : BtlJob_Alloc();
}

i32 push(BtlJob *job, i32 stage, i32 (*step)(Job *))
{
    job->step = step;
    // Set at once, not when the job first runs, so a second request for the same stage is refused
    // even before beginSwap has raised its flag.
    Battle_SetStage(stage);
    Job_Push(job);
    return 1;
}

} // namespace

i32 BtlLoad_StepStageChange(Job *job)
{
    static constexpr BtlLoadStep *kSteps[] = {
        beginSwap,  requestTransition, BtlLoad_WaitForFiles,
        startBurst, requestStage,      takeStageBankAndGoOn,
        fadeOut,    endBurst,          endSwap,
        fadeIn,
    };
    return BtlJob_RunSteps(static_cast<BtlJob *>(job), kSteps);
}

i32 BtlLoad_StepStageReload(Job *job)
{
    // The reload has no transition, burst or fade of its own. It shares the steps that raise the
    // flag, take the bank and set up the stage.
    static constexpr BtlLoadStep *kSteps[] = {beginSwap, requestFirstStage, takeStageBank, endSwap};
    return BtlJob_RunSteps(static_cast<BtlJob *>(job), kSteps);
}

i32 BtlLoad_RequestStageChange(i32 stage)
{
    // A negative number is refused here, because allocStageJob would only compare it with the
    // current stage.
    BtlJob *job = stage < 0 ? nullptr : allocStageJob(stage);
    if (!job)
        return 0;
    push(job, stage, BtlLoad_StepStageChange);
    // Starts only once the request is accepted; a refused one would leave the picture covered with
    // no job to uncover it.
    Fade_Start(kFadeStage, kFadeToColour, kFadeSeconds);
    return 1;
}

i32 BtlLoad_RequestStageReload(i32 stage)
{
    BtlJob *job = allocStageJob(stage);
    return job ? push(job, stage, BtlLoad_StepStageReload) : 0;
}

void BtlLoad_BeginStageSwap()
{
    EftStage_ResetAll();
    BtlStage_Term();
    StgFx_SetDisabled(1);
}

// Sets up the stage that now lies in the buffer. The model comes first, and the fighters,
// navigation and effects are brought over to it afterwards.
void BtlLoad_EndStageSwap()
{
    StgModel_InitStage();
    BtlChars_OnStageLoaded();
    StgNav_Rebind();
    EftStage_Recreate();
    StgFx_Reset();
}

// Stage 10 is file 1533, or 1632 on a split screen. Stage 99 is the first added one, file 196608,
// and has the same file for both.
i32 BtlLoad_GetStageFile(i32 stage)
{
    constexpr i32 kFirstStage = 1523, kFirstSplitStage = 1622, kFirstAdded = 196509;
    if (stage >= kDiscStages)
        return kFirstAdded + stage;
    return (Battle_IsSplitScreen() ? kFirstSplitStage : kFirstStage) + stage;
}

void BtlLoad_RequestStage(i32 stage)
{
    File_Request(BtlLoad_GetStageFile(stage), gCommonRes->stage);
}

void BtlLoad_RequestStageBank(i32 stage)
{
    constexpr i32 kFirstBank = 1424;
    // Added stages have no bank of their own and use that of stage 0: stage 10 gives 1434, stage
    // 120 gives 1424.
    const i32 file = kFirstBank + (stage < kDiscStages ? stage : 0);
    gCommonRes->soundBanks[kStageBank] = static_cast<SndBankImage *>(File_TryRequest(file));
}

void BtlLoad_FreeTransition()
{
    Heap_Free(gCommonRes->stageTransition);
    // Cleared because a restart, the end of a swap and BtlLoad_FreeAll each call this on the same
    // pointer.
    gCommonRes->stageTransition = nullptr;
}
