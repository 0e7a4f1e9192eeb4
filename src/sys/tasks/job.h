// Background jobs: long loads that run a step a frame, one job after the other.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

// The head of every job; its owner's fields follow.
struct Job {
    u32 unused;
    Ref<i32(Job *)> step; // returns 1 when the job is finished
};
static_assert(sizeof(Job) == 8);

void Job_Init();
void Job_Clear();
void Job_Destroy();

// Returns 1 when no other job was queued. The job's first step then ran at once; its result is not looked at, so a job
// that finishes in its first step runs it again.
i32 Job_Push(Job *job);

// Runs the first job's next step. Returns 0 when no job is queued.
i32 Job_Run();
i32 Job_GetCount();
