/*
 * Restarts a battle in the midst of many situations and checks that nothing of them is left. Each
 * case watches 200 frames of a fresh battle, brings about its situation, restarts and watches 200
 * frames again with the same random numbers. Both courses must agree in state, cameras, actions,
 * gauges and places. A second fixture checks the one thing that is meant to outlast a restart in
 * story mode, the ball that was found.
 */
#include "actions/action.h"
#include "battle/battle.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "cameras/demo_camera.h"
#include "console/console.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "tests/battle/played_battle.h"

#include <ostream>
#include <vector>

namespace {

// What goes on when the battle begins anew.
struct Moment {
    const char *name;
    BattleMode mode;
    // Frames to run from the restart until begin is called.
    i32 frame;
    void (*begin)();
    i32 frames = 20; // that it has lasted then
};

// GoogleTest finds this by the type of its argument and prints the name instead of the bytes of
// the struct.
void PrintTo(const Moment &moment, std::ostream *out)
{
    *out << moment.name;
}

void act(i32 action, i32 itsAction = kNoAction)
{
    BtlAct_Request(&gBtlChars->fighters[0], action);
    BtlAct_Request(&gBtlChars->fighters[1], itsAction);
}

constexpr i32 kOtherStage = 2;

// An empty begin means that the mode and the frame alone bring the situation about. The two stage
// changes differ in how long they last before the restart: 20 frames catch the one, 100 the other.
constexpr Moment kMoments[] = {
    {"StageFlight", kModeFree, 20, [] {}},
    {"Talk", kModeFree, 20, [] { gBtlSeq->state = BtlSeqWork::kIntroTalk; }},
    {"Ready", kModeDemo, 20, [] {}},
    {"StoryScene", kModeStory, 20, [] {}, 150},
    {"Fight", kModeDemo, 300, [] {}},
    {"FilmedScene", kModeDemo, 150, [] { DemoCam_SetFixedPose(&gBtlCam->views[0].eye, &gBtlCam->views[1].eye); }},
    {"Technique", kModeDemo, 150, [] { act(kActionBeam); }},
    {"Transformation", kModeDemo, 150, [] { act(kActionTransform); }},
    {"StageChangeLoading", kModeDemo, 150, [] { BtlLoad_RequestStageChange(kOtherStage); }},
    {"StageChangeShown", kModeDemo, 150, [] { BtlLoad_RequestStageChange(kOtherStage); }, 100},
    {"Struggle", kModeDemo, 150, [] { act(kActionStruggle, kActionStruggle); }},
    {"Throw", kModeDemo, 150, [] { act(kActionThrow, kActionThrown); }},
    {"KnockOut", kModeDemo, 150, [] { gBtlChars->fighters[1].members[0].gauge.health = 0; }},
    {"Pause", kModeDemo, 150, [] { gBattleWork.flags |= BattleWork::kPaused; }},
};

class BattleRestart : public PlayedBattle, public testing::WithParamInterface<Moment> {
protected:
    BattleRestart() : PlayedBattle(GetParam().mode) {}

    // Two numbers for the battle and eleven for each side, 24 in all, compared exactly.
    static std::vector<float> look()
    {
        std::vector<float> seen = {float(gBtlSeq->state), float(DemoCam_IsInUse())};
        for (i32 side = 0; side < 2; side++) {
            const BtlChar &one = *fighter(side);
            const BtlGauge &gauge = one.members[0].gauge;
            for (const i32 number : {one.action, one.animation, gauge.health, gauge.ki, gauge.blast})
                seen.push_back(float(number));
            const Vec4 &place = one.pose.position, &eye = gBtlCam->views[side].eye;
            for (const Real number : {place.x, place.y, place.z, eye.x, eye.y, eye.z})
                seen.push_back(float(number));
        }
        return seen;
    }

    // With the same random numbers each time.
    static std::vector<std::vector<float>> watch()
    {
        constexpr i32 kFrames = 200;
        constexpr u32 kSeed = 7;
        // Chance comes from three generators. If one were left out, the courses could differ
        // without any fault of the restart.
        Port_Srand(kSeed);
        Rand_Seed(kSeed);
        Vu0R_Init(&gPortVu0R, kSeed);
        for (i32 side = 0; side < 2; side++)
            fighter(side)->camera.shakes = 0; // by chance, which eyes that blink take part in
        std::vector<std::vector<float>> course;
        for (i32 i = 0; i < kFrames; i++) {
            run(1);
            course.push_back(look());
        }
        return course;
    }
};

TEST_P(BattleRestart, TakesTheSameCourseAgain)
{
    const std::vector<std::vector<float>> first = watch();
    // The first course has used up 200 frames, so the battle must begin anew for the frames of the
    // moment to count from its start. "Technique" then restarts at 150 + 20 = 170.
    Battle_Restart();
    run(GetParam().frame);
    GetParam().begin();
    run(GetParam().frames);
    Battle_Restart();
    const std::vector<std::vector<float>> second = watch();
    // Stops at the first frame that differs, as those after it would follow from it.
    for (std::size_t i = 0; i < first.size(); i++)
        ASSERT_EQ(second[i], first[i]) << "frame " << i;
}

INSTANTIATE_TEST_SUITE_P(Moments, BattleRestart, testing::ValuesIn(kMoments),
                         [](const auto &info) { return std::string(info.param.name); });

class StoryRestart : public PlayedBattle {
protected:
    StoryRestart() : PlayedBattle(kModeStory) {}
};

TEST_F(StoryRestart, HidesTheFoundBallAgain)
{
    constexpr i32 kBall = 3;

    Battle_GetSetup()->hiddenBall = 0;
    // As if he had found it in this battle. The setup says 0, so the 3 expected there can come
    // from nowhere else.
    Battle_GetResult()->foundItem = kBall;
    Battle_Restart();
    EXPECT_EQ(Battle_GetSetup()->hiddenBall, kBall);
    EXPECT_EQ(Battle_GetResult()->foundItem, 0);
    // The found item is 0 by now, and that must not overwrite the ball in the setup.
    Battle_Restart();
    EXPECT_EQ(Battle_GetSetup()->hiddenBall, kBall) << "though he has not found it this time";
}

} // namespace
