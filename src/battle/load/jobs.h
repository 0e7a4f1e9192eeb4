// The battle's background jobs, and the steps that they are made of.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/tasks/job.h"

#include <span>

struct BtlJob : Job {
    i32 isTaken;
    i32 position; // the next step

    i32 actor;
    i32 isRestart; // a fighter goes back to what he was
    i32 character, costume, alternateForm;
    i32 motions, extras, voice; // the characters whose files are loaded; negative for none
    i32 faceMember;             // whose face is loaded, too; negative for nobody's
    i32 objectType;
    i32 resource; // the object's, -1 for none
};

struct BtlJobPool {
    // As many as wait in the queue. A restart needs one for each of ten fighters and one for the stage.
    BtlJob jobs[16];
};

BtlJobPool *BtlJob_GetPool();
void BtlJob_InitPool();
BtlJob *BtlJob_Alloc(); // null when all are taken
i32 BtlJob_Free(BtlJob *job);
i32 BtlJob_GetFreeCount();

// A job runs a step each frame, again and again until the step is done.
enum BtlStepResult { kStepWaits, kStepDone, kStepDoneAtOnce }; // the last: the next one runs in the same frame
using BtlLoadStep = BtlStepResult(BtlJob *job);

// Returns 1, and frees the job, after the last step.
i32 BtlJob_RunSteps(BtlJob *job, std::span<BtlLoadStep *const> steps);

i32 BtlLoad_StepInitial(Job *job);
i32 BtlLoad_StepChara(Job *job);
i32 BtlLoad_StepObject(Job *job);
i32 BtlLoad_StepStageChange(Job *job);
i32 BtlLoad_StepStageReload(Job *job);

// Steps, and parts of steps, that several jobs have.
BtlStepResult BtlLoad_WaitForFiles(BtlJob *job);
i32 BtlLoad_IsPaused();
i32 BtlLoad_IsBusy(); // a fighter, an object or a stage is being loaded
void BtlLoad_RequestFace(i32 actor, i32 character, u8 *buffer);
void BtlLoad_BindFace(u8 *face);
void BtlLoad_RequestStage(i32 stage);

// The banks of a battle: common, stage, voices of the two sides. Their files pass through the common resources.
enum BtlSoundBank { kCommonBank, kStageBank, kVoicesBank, kBattleBanks = 4 };
constexpr i32 BtlLoad_GetBankFlag(i32 bank)
{
    return 4 << bank;
}
void BtlLoad_RequestStageBank(i32 stage);
void BtlLoad_FreeSoundBanks();
void BtlLoad_FreeTransition();

// Back to the character that he began as.
void BtlLoad_RestoreFighter(i32 actor);
