/*
 * Checks the queue of jobs that Job_Run works through one step at a time. A CountingJob counts the
 * calls of its step and reports itself finished once stepsLeft is down to 0. Each test sets up the
 * heap and the queue anew.
 */
#include "sys/tasks/job.h"

#include "sys/heap.h"

#include <gtest/gtest.h>

namespace {

struct CountingJob : Job {
    i32 stepsLeft;
    i32 steps;
};

i32 countDown(Job *job)
{
    auto *counting = static_cast<CountingJob *>(job);
    counting->steps++;
    return --counting->stepsLeft <= 0;
}

CountingJob jobOf(i32 steps)
{
    CountingJob job = {};
    job.step = countDown;
    job.stepsLeft = steps;
    return job;
}

class Jobs : public testing::Test {
protected:
    Jobs()
    {
        Heap_Init();
        Job_Init();
    }
};

TEST_F(Jobs, RunOneAfterTheOther)
{
    CountingJob first = jobOf(3);
    CountingJob second = jobOf(1);
    // A push onto the empty queue takes the job's first step at once and returns 1; behind another
    // job it only queues and returns 0.
    EXPECT_EQ(Job_Push(&first), 1);
    EXPECT_EQ(first.steps, 1);
    EXPECT_EQ(Job_Push(&second), 0);
    EXPECT_EQ(second.steps, 0);

    Job_Run();
    Job_Run();
    EXPECT_EQ(Job_GetCount(), 1);
    EXPECT_EQ(second.steps, 0);
    EXPECT_EQ(Job_Run(), 1);
    EXPECT_EQ(Job_Run(), 0);
    EXPECT_EQ(second.steps, 1);
}

TEST_F(Jobs, AFirstStepThatFinishesRunsAgain)
{
    // What the step returns during the push is not acted on: stepsLeft goes to 0, the job stays
    // queued, and Job_Run steps it again to -1.
    CountingJob job = jobOf(1);
    Job_Push(&job);
    EXPECT_EQ(Job_GetCount(), 1);
    Job_Run();
    EXPECT_EQ(job.steps, 2);
    EXPECT_EQ(Job_GetCount(), 0);
}

// Ten fighters reload up to eight of their number at once; a dropped job would be waited for without end.
TEST_F(Jobs, HaveRoomForAWholeTagTeam)
{
    CountingJob jobs[8];
    for (CountingJob &job : jobs) {
        job = jobOf(2);
        Job_Push(&job);
    }
    EXPECT_EQ(Job_GetCount(), 8);
    while (Job_Run())
        ;
    for (const CountingJob &job : jobs)
        EXPECT_EQ(job.steps, 2);

    CountingJob many = jobOf(1);
    while (Job_GetCount() < 15)
        Job_Push(&many);
    testing::internal::CaptureStderr();
    // A push that only queues returns 0 as well, so the message on stderr is what tells that this
    // one, with 15 waiting, was refused.
    EXPECT_EQ(Job_Push(&many), 0);
    EXPECT_NE(testing::internal::GetCapturedStderr(), "");
}

} // namespace
