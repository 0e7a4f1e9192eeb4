#include "tests/random/watch.h"

#include "battle/fighter.h"
#include "battle/sequence.h"
#include "effects/layers.h"
#include "sys/tasks/task.h"

#include <gtest/gtest.h>

#include <map>

static constexpr i32 kFramesPerSecond = 30;
static FightCheck *sChecks;

FightCheck::FightCheck(const char *fault, i32 seconds, Test isSo)
    : fault_(fault), most_(kFramesPerSecond * seconds), isSo_(isSo), next_(sChecks)
{
    sChecks = this;
}

namespace {

constexpr i32 kLongest = 60 * kFramesPerSecond;

// The battle's effects are a tree of tasks: a layer, in some layers the fighters, their managers, and what these have
// begun. Managers live as long as the battle.
class TaskWatch {
public:
    void look()
    {
        frame_++;
        walk(gBtlTaskRoot, kManagers);
        std::erase_if(times_, [this](const auto &entry) { return entry.second.seen != frame_; });
    }

private:
    static constexpr i32 kManagers = 3;

    struct Time {
        i32 first, seen;
    };

    // `above`: how many levels of a layer with shots or fighters' effects are still to come until those.
    void walk(const BtlTaskList *list, i32 above)
    {
        for (const BtlTask *task = list ? list->head.get() : nullptr; task; task = task->next) {
            const bool hasFighters = task->taskClass == &gEftShotMgrClass || task->taskClass == &gEftCharRootClass;
            if (above == 0)
                ASSERT_LT(count(task), kLongest)
                    << "an effect never ends; addr2line -fe build/tests/klexane_tests "
                    << reinterpret_cast<const void *>(task->taskClass->update.address()) << " names it";
            else
                walk(task->children, hasFighters || above < kManagers ? above - 1 : kManagers);
        }
    }

    // For how many frames it has been there.
    i32 count(const void *what)
    {
        Time &time = times_.try_emplace(what, Time{frame_, frame_}).first->second;
        time.seen = frame_;
        return frame_ - time.first;
    }

    std::map<const void *, Time> times_;
    i32 frame_ = 0;
};

TaskWatch sTasks;

} // namespace

void FightCheck::lookAtAll()
{
    sTasks.look();
    for (FightCheck *check = sChecks; check; check = check->next_) {
        for (i32 actor = 0; actor < BtlChar_GetCount(); actor++) {
            i32 &frames = check->frames_[actor];
            frames = check->isSo_(*BtlChar_Get(actor)) ? frames + 1 : 0;
            ASSERT_LE(frames, check->most_)
                << "fighter " << actor << " " << check->fault_ << "; he does " << BtlChar_Get(actor)->action;
        }
    }
}

void FightCheck::forgetAll()
{
    sTasks = TaskWatch();
    for (FightCheck *check = sChecks; check; check = check->next_)
        std::fill(std::begin(check->frames_), std::end(check->frames_), 0);
}
