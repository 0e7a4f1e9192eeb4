/*
 * Keeps a queue of job pointers and steps only the first one per call, taking it out once its step
 * returns 1.
 */
#include "sys/tasks/job.h"

#include "sys/containers/queue.h"
#include "sys/heap.h"

#include <cstdio>

namespace {

// A tag-team battle of ten fighters reloads up to eight of them at a time.
constexpr i32 kCapacity = 16;

Ref<Queue> sQueue;

} // namespace

void Job_Init()
{
    sQueue = Heap_New<Queue>();
    Queue_Init(sQueue, kCapacity);
}

void Job_Clear()
{
    Queue_Clear(sQueue);
}

void Job_Destroy()
{
    Queue_Destroy(sQueue);
    Heap_Free(sQueue);
    sQueue = nullptr;
}

i32 Job_Push(Job *job)
{
    if (!Queue_Push(sQueue, job)) {
        std::fprintf(stderr, "klw: no room for another background job\n");
        return 0;
    }
    if (Job_GetCount() != 1)
        return 0;
    job->step(job);
    return 1;
}

i32 Job_Run()
{
    auto *job = static_cast<Job *>(Queue_Peek(sQueue));
    if (!job)
        return 0;
    // Popped after the step, so a job that is pushed from within it finds the count above 1 and
    // doesn't start there.
    if (job->step(job) == 1)
        Queue_Pop(sQueue);
    return 1;
}

i32 Job_GetCount()
{
    return Queue_Count(sQueue);
}
