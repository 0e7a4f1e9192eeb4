#include "tests/random/watch.h"

#include "battle/fighter.h"
#include "battle/sequence.h"
#include "effects/fighter/set_effect.h"
#include "effects/fighter/slots.h"
#include "effects/layers.h"
#include "effects/managers.h"
#include "sys/tasks/task.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <map>

static constexpr i32 kFramesPerSecond = 30;
static FightCheck *sChecks;

FightCheck::FightCheck(const char *fault, i32 seconds, Test isSo)
    : fault_(fault), most_(kFramesPerSecond * seconds), isSo_(isSo), next_(sChecks)
{
    sChecks = this;
}

namespace {

constexpr i32 kLongest = 60 * kFramesPerSecond, kLongestShot = 30 * kFramesPerSecond;

// The battle's effects are a tree of tasks: layers, in some of them the fighters, managers, and what these have begun.
// Managers live as long as the battle, and so does all that belongs to the stage.
class TaskWatch {
public:
    void look()
    {
        frame_++;
        for (const BtlTask *scene = gBtlTaskRoot->head; scene; scene = scene->next) {
            for (const BtlTask *layer = scene->children ? scene->children->head.get() : nullptr; layer;
                 layer = layer->next) {
                if (layer->taskClass == &gEftShotMgrClass)
                    walk(layer->children, 2, kLongestShot);
                else if (layer->taskClass == &gEftCharRootClass)
                    walk(layer->children, 2, kLongest);
                else if (layer->taskClass == &gEftLayer3Class)
                    walk(layer->children, 1, kLongest);
            }
        }
        std::erase_if(times_, [this](const auto &entry) { return entry.second.seen != frame_; });
    }

private:
    struct Time {
        i32 first, seen;
    };

    // Some have one effect for each fighter, which may go on as long as he.
    static bool isLasting(const BtlTask *manager)
    {
        static constexpr const BtlTaskClass *kLasting[] = {&gEftAuraMgrClass, &gEftBoltMgrClass, &gEftGlowMgrClass,
                                                           &gEftBladeMgrClass, &gEftGndDustMgrClass};
        return std::ranges::find(kLasting, manager->taskClass.get()) != std::end(kLasting);
    }

    static bool emits(const EftEmitState &state, const BtlTask *emitter)
    {
        return std::ranges::any_of(state.emitters, [=](const auto &hand) {
            return std::ranges::find(hand, emitter, &Ref<BtlTask>::get) != std::end(hand);
        });
    }

    // Some characters have an effect of their own for as long as they fly.
    static bool isForFlight(const BtlTask *task)
    {
        for (i32 fighter = 0; fighter < BtlChar_GetCount(); fighter++) {
            const BtlTask *flight = EftCharSlot_Get(kSlotCharacter, fighter);
            if (!flight)
                continue;
            const auto &effect = *static_cast<const EftPairEffect *>(flight->work.get());
            if (task == flight || emits(effect.emitters, task) || emits(effect.otherEmitters, task))
                return true;
        }
        return false;
    }

    // `above`: how many levels are still to come until what managers have begun.
    void walk(const BtlTaskList *list, i32 above, i32 most)
    {
        for (const BtlTask *task = list ? list->head.get() : nullptr; task; task = task->next) {
            if (above > 0 && !isLasting(task))
                walk(task->children, above - 1, most);
            if (above > 0 || isForFlight(task))
                continue;
            ASSERT_LT(count(task), most) << "an effect never ends; addr2line -ife build/tests/klexane_tests "
                                         << reinterpret_cast<const void *>(task->taskClass->update.address())
                                         << " names it";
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
                << "fighter " << actor << " " << check->fault_ << "; he does " << BtlChar_Get(actor)->action << " at "
                << float(BtlChar_Get(actor)->pose.position.x) << ", " << float(BtlChar_Get(actor)->pose.position.y)
                << ", " << float(BtlChar_Get(actor)->pose.position.z);
        }
    }
}

void FightCheck::forgetAll()
{
    sTasks = TaskWatch();
    for (FightCheck *check = sChecks; check; check = check->next_)
        std::fill(std::begin(check->frames_), std::end(check->frames_), 0);
}
