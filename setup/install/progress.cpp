/*
 * Holds a queue of lines between the threads that report and the one that takes them, with a
 * cancel flag and a step counter. Lines leave in the order they came. The lock guards the queue;
 * the flag is atomic instead.
 */
#include "setup/install/progress.h"

#include <atomic>
#include <deque>
#include <mutex>

namespace {

std::mutex sLock;
std::deque<std::string> sLines;
std::atomic<bool> sCancelled;
i32 sStep, sSteps;

} // namespace

void Progress_Say(const std::string &line)
{
    const std::lock_guard lock(sLock);
    sLines.push_back(line);
}

void Progress_BeginStep(const std::string &name)
{
    Progress_Say("@step " + std::to_string(++sStep) + " " + std::to_string(sSteps) + " " + name);
}

void Progress_RepeatStep(const std::string &name)
{
    // Progress_BeginStep counts up again, so step 2 of 5 is announced once more as 2.
    sStep--;
    Progress_BeginStep(name);
}

void check_cancel()
{
    if (sCancelled)
        throw Stop{"INSTALL_CANCELLED"};
}

void Progress_Begin(i32 steps)
{
    sStep = 0;
    sSteps = steps;
}

void Progress_SetCancelled(bool isCancelled)
{
    sCancelled = isCancelled;
}

bool Progress_Take(std::string *line)
{
    const std::lock_guard lock(sLock);
    if (sLines.empty())
        return false;
    *line = std::move(sLines.front());
    sLines.pop_front();
    return true;
}

void Progress_Clear()
{
    const std::lock_guard lock(sLock);
    sLines.clear();
}
