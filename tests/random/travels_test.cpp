/*
 * Plays drawn fights that keep moving from stage to stage, between teams of computers or with
 * drawn presses. watch() calls prepareFrame before each frame, which asks for the next stage.
 */
#include "battle/frame.h"
#include "battle/scene.h"
#include "tests/random/random_fight.h"

namespace {

class RandomTravel : public RandomFight {
protected:
    void prepareFrame(i32 frame) override
    {
        // With 100 frames on a stage it asks in frames 99, 199 and so on, not in frame 0.
        if (frame % framesOnStage_ == framesOnStage_ - 1)
            BtlScene_RequestStageChange();
    }

    i32 framesOnStage_ = draw_.between(100, 600);
};

TEST_F(RandomTravel, DISABLED_OfTeamsWhoTravel)
{
    beginTeams(kPlayComputers, draw_.between(1, 5), draw_.between(1, 5));
    watch(false);
}

TEST_F(RandomTravel, DISABLED_OfTravellers)
{
    const bool presses = draw_.chance(50);
    begin({.stage = drawStage(),
           .stageChange = 1,
           .split = draw_.between(0, 1),
           .first = drawTeam(5),
           .second = drawTeam(5),
           .control = presses ? BattleSide::kHuman : BattleSide::kCpu});
    watch(presses);
    Battle_Restart(); // on the first stage
    skipToFight();
    // Counts its frames from 0 again and so draws the same presses as the first time.
    watch(presses);
}

} // namespace
