/*
 * Plays a drawn fight twice, including the scenes around it, and lets each side lose once. Setting
 * the loser's health to 0 ends the fighting, and playTo then steps on until the battle is over.
 */
#include "battle/battle.h"
#include "battle/frame.h"
#include "battle/sequence.h"
#include "cameras/demo_camera.h"
#include "tests/random/random_fight.h"

namespace {

// Nobody skips what is shown before and after a fight.
class RandomScene : public RandomFight {
protected:
    void playTo(BtlSeqWork::State state)
    {
        constexpr i32 kLongest = 4500;

        for (i32 frame = 0; frame < kLongest; frame++) {
            // States are compared by order, so one that has been passed within a step counts as
            // reached.
            if (BtlSeq_GetState() >= state || play(1))
                return;
        }
        FAIL() << "state " << BtlSeq_GetState() << " never ends; a camera " << float(DemoCam_GetTime()) << " of "
               << float(DemoCam_GetLength());
    }
};

TEST_F(RandomScene, DISABLED_OfScenes)
{
    begin({.stage = drawStage(), .first = drawTeam(1), .second = drawTeam(1)});
    for (const i32 loser : {0, 1}) {
        Battle_Restart();
        playTo(BtlSeqWork::kFighting);
        gauge(loser).health = 0;
        playTo(BtlSeqWork::kOver);
    }
}

} // namespace
