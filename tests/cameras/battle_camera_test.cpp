// What a player sees of his fighter, and how the stick answers to it.
#include "cameras/battle_camera.h"

#include "actions/action.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "stages/trace.h"
#include "sys/math/vector.h"
#include "tests/battle/played_fight.h"
#include "watch/selftests/scene_tools.h"

#include <cmath>

namespace {

// Measures places and movements along the camera's axes instead of the world's, so that the tests
// can speak of right and ahead as the player does.
class BattleCamera : public PlayedFight {
protected:
    struct Seen {
        float right, ahead;
    };
    // The dot products give the part of the way along each axis. Negative values mean left of the
    // camera and behind it.
    static Seen see(const Vec4 &way)
    {
        const Vec4 right = gBtlCamView->right(), forward = gBtlCamView->forward();
        return {float(Vec3_Dot(&way, &right)), float(Vec3_Dot(&way, &forward))};
    }
    static Seen see(i32 actor)
    {
        Vec4 way;
        Vec3_Sub(&way, &fighter(actor)->pose.position, &gBtlCamView->eye);
        return see(way);
    }
};

TEST_F(BattleCamera, StandsBehindHimAndShowsBoth)
{
    constexpr float kStepsBehind = 18, kPictureEdge = 256.0F / 433;
    begin();
    for (const float distance : {12.0F, 60.0F, 200.0F}) {
        standApart(distance);
        // Gives the camera time to settle after the fighters were moved.
        play(60);
        const Seen own = see(0), its = see(1);
        EXPECT_GT(own.ahead, kStepsBehind) << distance;
        // The opponent must be farther from the camera, which puts the player's own fighter
        // between them in depth.
        EXPECT_GT(its.ahead, own.ahead) << distance;
        // Sideways distance divided by depth tells how far from the middle something appears. The
        // limit is about 0.59: at depth 100 a fighter may be 59 to the side.
        for (const Seen &each : {own, its})
            EXPECT_LT(std::abs(each.right) / each.ahead, kPictureEdge) << distance;
    }
}

TEST_F(BattleCamera, StaysBeforeWhatStandsBehindHim)
{
    begin();
    // The opponent stands at the greater z, so the camera's place behind the fighter is towards
    // smaller z.
    Scene_Place(1, {126.0_r, 0.0_r, 200.0_r, 1.0_r});
    Scene_Place(0, {126.0_r, 0.0_r, 127.0_r, 1.0_r}); // a column where the camera would stand
    play(60);
    const ColSeg sight = {fighter(0)->camera.lookPoint, gBtlCamView->eye};
    EXPECT_FALSE(StgCol_TraceSegment(&sight));
}

TEST_F(BattleCamera, TheStickMovesHimAsThePictureShows)
{
    const struct {
        const char *name;
        Pad pad;
        float right, ahead;
    } cases[] = {
        {"stick right", {0, 1, 0}, 1, 0}, {"stick left", {0, -1, 0}, -1, 0}, {"stick up", {0, 0, -1}, 0, 1},
        {"stick down", {0, 0, 1}, 0, -1}, {"right", kPadRight, 1, 0},        {"left", kPadLeft, -1, 0},
    };
    begin();
    for (const auto &each : cases) {
        standApart(100);
        play(30);
        const Vec4 start = fighter(0)->pose.position;
        play(10, each.pad);
        Vec4 way;
        Vec3_Sub(&way, &fighter(0)->pose.position, &start);
        const Seen moved = see(way);
        // Counts just the part of the movement in the expected direction. For stick left, a move
        // of 8 to the left and 1 ahead gives 8, which passes; a move to the right gives a negative
        // number.
        EXPECT_GT(moved.right * each.right + moved.ahead * each.ahead, 5) << each.name;
    }
}

// Other things lie behind the table.
TEST_F(BattleCamera, ShowsOnlyCutsThatThereAre)
{
    begin();
    play(1);
    const auto isShown = [&](i32 kind, i32 number) {
        // Ends the cut of the call before, whose remaining frames would otherwise pass for those
        // of the requested one.
        ChrCam_EndCut(fighter(0));
        ChrCam_RequestCut(fighter(0), kind, number);
        ChrCam_StartCut(fighter(0));
        return fighter(0)->camera.cut.framesLeft > 0;
    };
    // Shared cuts run from 0 to 34, so the numbers try both ends and what lies just outside.
    for (const i32 number : {0, 33, 34, 35, 42, -1})
        EXPECT_EQ(isShown(kSharedCut, number), 0 <= number && number < 35) << number;
    EXPECT_TRUE(isShown(kOwnCut, 0));
    EXPECT_FALSE(isShown(kOwnCut, 10000)) << "his file ends before";
}

// The other one is hidden meanwhile: his half of a split screen would be empty.
TEST_F(BattleCamera, AScenesFighterHasTheWholeScreen)
{
    constexpr i32 kMost = 300;
    for (const i32 scene :
         {+kActionSwitchLeave, +kActionTransform, +kActionBeam, +kActionUltimateStart, +kActionFullSmash}) {
        begin({.split = 1, .first = {kSailor, kCook}, .second = {kCook}});
        play(30);
        BtlAct_PrepareSwitch(fighter(0));
        BtlAct_SetFormCurrent(fighter(0));
        BtlAct_Request(fighter(0), scene);
        i32 frames = 0;
        for (i32 i = 0; i < kMost; i++) {
            play(1);
            // Frames before and after the scene's lone part don't count; the view is checked just
            // while the flag is set.
            if (!BtlChar_TestFlag(fighter(0), kFlagShownAlone))
                continue;
            frames++;
            ASSERT_EQ(BtlCam_GetPriorityView(), 0) << "action " << fighter(0)->action << ", frame " << frames;
        }
        // Without this, a scene that didn't set the flag would pass with nothing checked.
        EXPECT_GT(frames, 0) << scene;
    }
}

} // namespace
