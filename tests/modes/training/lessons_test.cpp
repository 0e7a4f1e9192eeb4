// What the sample's lessons ask for, done as they say.
#include "hud/queries.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/training/training.h"
#include "sys/files/archive.h"
#include "tests/battle/played_fight.h"

#include <algorithm>
#include <iterator>

namespace {

// Takes the list of lessons from the training archive and then fights in the battle they ask for.
// The list is copied, because gTrain is only there between Train_Init and Train_Term.
class Lessons : public PlayedFight {
protected:
    static constexpr i32 kPlaces = 38;

    Lessons()
    {
        constexpr i32 kSlot = 6, kArchive = 13, kEntry = 22;
        Screen_LoadArchive(kSlot, kArchive);
        Train_Init(1);
        std::copy_n(Archive_GetEntry<const TrainLesson>(gTrain->sprites, kEntry), kPlaces, lessons);
        Train_Term();
    }

    struct Step {
        u32 player;
        i32 frames = 0; // none: he presses again and again, until he does something else
        u32 opponent = 0;
    };

    // Whether the battle says in one of the frames that the task is done.
    bool isDone(const Step &step)
    {
        constexpr i32 kMost = 80;
        const i32 action = fighter(0)->action;
        bool is = false;
        for (i32 i = 0; i < (step.frames ? step.frames : kMost); i++) {
            // A step without frames ends as soon as the fighter's action differs from the one he
            // began with, or after 80 frames if it never does.
            if (!step.frames && fighter(0)->action != action)
                break;
            // Without a fixed length the buttons are held for two frames and released for two, so
            // the game sees new presses instead of one long one.
            play(1, step.frames || i % 4 < 2 ? step.player : 0, step.opponent);
            is |= BtlCtrl_TestProgressFrameBit() != 0;
        }
        return is;
    }

    TrainLesson lessons[kPlaces];
};

TEST_F(Lessons, CanAllBeFinished)
{
    constexpr u32 kHit = kPadSquare, kFollow = kPadCross, kShoot = kPadTriangle, kGuard = kPadCircle;
    const struct {
        i32 place;
        float distance;
        std::vector<Step> steps;
    } kTasks[] = {
        {5, 10, {{kHit, 40}, {kFollow}, {kHit}, {0, 40}}},
        {15, 100, {{0, 20, kPadL2}, {0, 3, kPadL2 | kShoot}, {0, 34}, {kGuard, 2}, {0, 40}}},
        {20, 10, {{kHit, 40}, {kFollow}, {kHit | kPadUp}, {kShoot}, {0, 40}}},
        {25, 10, {{0, 20, kHit}, {0, 6}, {kGuard, 2}, {0, 40}}},
    };
    for (i32 place = 0; place < kPlaces; place++) {
        if (!(lessons[place].flags & TrainLesson::kGoal))
            continue;
        SCOPED_TRACE(place);
        const auto *task = std::ranges::find(kTasks, place, [](const auto &one) { return one.place; });
        // A lesson with a goal but no entry in kTasks fails here, so a new one cannot go untested.
        ASSERT_NE(task, std::end(kTasks));
        begin({.mode = kModeLesson, .first = {lessons[place].player}, .second = {lessons[place].computer}});
        gProgress->lesson = place;
        for (i32 actor = 0; actor < 2; actor++)
            gauge(actor).ki = gauge(actor).maxKi;
        standApart(task->distance);
        play(40);
        // The steps are played in order up to the first that reports success. The last entries
        // without buttons give a late success 40 more frames to show.
        EXPECT_TRUE(std::ranges::any_of(task->steps, [this](const Step &step) { return isDone(step); }));
    }
}

} // namespace
