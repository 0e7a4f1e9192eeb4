/*
 * Keeps a queue of work that other threads fill under a lock, and runs it in order on the thread
 * that calls GameThread_Work.
 */
#include "core/game_thread.h"

#include <deque>
#include <utility>

namespace {

struct Wishes {
    std::mutex lock;
    std::deque<std::function<void()>> work;
};

// Never destroyed, since other threads may outlive main.
Wishes &wishes()
{
    static Wishes &one = *new Wishes;
    return one;
}

std::function<void()> take()
{
    std::lock_guard lock(wishes().lock);
    if (wishes().work.empty())
        return nullptr;
    // Moved out so that it runs without the lock: work may itself call GameThread_Do.
    std::function<void()> work = std::move(wishes().work.front());
    wishes().work.pop_front();
    return work;
}

} // namespace

void GameThread_Do(std::function<void()> work)
{
    std::lock_guard lock(wishes().lock);
    wishes().work.push_back(std::move(work));
}

void GameThread_Work()
{
    // Work added meanwhile runs too. An empty function ends the loop.
    while (const std::function<void()> work = take())
        work();
}
