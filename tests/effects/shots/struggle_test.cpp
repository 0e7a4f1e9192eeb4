/*
 * Lets two beams struggle and checks where their heads are held, what is drawn, when it ends and
 * how much room the cameras leave. The fixture builds both hit records by hand and starts the
 * struggle from them, so no shot has to be fired first. The tests then only run frames and ask the
 * struggle for its state.
 */
#include "effects/shots/struggle.h"

#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/hits.h"
#include "effects/shots/manager.h"
#include "sys/tasks/task.h"
#include "tests/effects/shots/shot_scene.h"

namespace {

class Struggles : public ShotScene {
protected:
    // Two beams that have met in the middle; the later fighter's comes first.
    Struggles()
    {
        // Takes the place of begin(), which would make the layer of the shots alone.
        BtlScene_Init(kLayerEffects | kLayerShots | kLayerCharacters);
        heads_ = BtlTaskList_Create(nullptr, 2, 0);
        EftHitRec beams[2]{};
        for (i32 i = 0; i < 2; i++) {
            // Both beams use the same slot of fighter 0, so this sets the same parameters twice.
            parametersOf(kBeam)->size = parametersOf(kBeam)->lastScale = 1.0_r;
            beams[i].owner = i;
            beams[i].origin.x = Real(100 * i);
            beams[i].position.x = 30.0_r;
            beams[i].technique = EftShot_GetSlot(0, kBeam);
            beams[i].task = BtlTaskList_AddTail(heads_, &kHead, nullptr);
        }
        // The origins are 0 and 100 and the beams meet at 30, which gives 30 / 100 = 0.3 of the
        // way.
        meeting_ = float(EftStruggle_Start(&beams[1], &beams[0]));
    }

    float headOf(i32 side) const { return float((side ? heads_->tail : heads_->head)->position.x); }

    float meeting_;

private:
    static constexpr BtlTaskClass kHead{};
    Ref<BtlTaskList> heads_;
};

TEST_F(Struggles, HoldTheHeadsOnBothSidesOfTheirPoint)
{
    EXPECT_FLOAT_EQ(meeting_, 0.3f);
    EXPECT_TRUE(EftStruggle_IsActive());
    frame();
    EXPECT_FLOAT_EQ(headOf(0), 50 - 13);
    EXPECT_FLOAT_EQ(headOf(1), 50 + 13);
}

TEST_F(Struggles, ShineWhereTheBeamsMeet)
{
    frames(3);
    EXPECT_GT(countLitPixels(draw()), 1000u);
}

TEST_F(Struggles, EndWhenAFighterGivesUp)
{
    frames(5); // in which they enter the actions of a struggle
    EXPECT_TRUE(EftStruggle_IsActive());
    frame();
    EXPECT_FALSE(EftStruggle_IsActive());
}

TEST_F(Struggles, TheCamerasLeaveRoomForTheBeams)
{
    frame();
    EXPECT_FLOAT_EQ(float(EftStruggle_GetCamDist(0, 0) / BtlScene_GetCharScale(0)), 25);
    EXPECT_FLOAT_EQ(float(EftStruggle_GetMidDist()), 60);
}

} // namespace
