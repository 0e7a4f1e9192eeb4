// What moves in a stage's air, on the sample's greens at different times of the day.
#include "battle/scene.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "console/console.h"
#include "gs/draw/settings.h"
#include "net/match/match.h"
#include "stages/effects/kinds.h"
#include "stages/effects/scroll.h"
#include "stages/effects/stage_effects.h"
#include "stages/file/info.h"
#include "stages/model.h"
#include "stages/water/reactions.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"
#include "sys/heap.h"
#include "tests/disc/stage_weather.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"
#include "tests/sys/game_picture.h"

#include <gmock/gmock.h>

namespace {

// The values are the file numbers that enter passes to File_LoadSync and File_GetSize, so a
// changed one loads another stage.
enum Green : i32 { kNoon = 1552, kEvening = 1525, kNight = 1529 };

// Counts the pixels whose value isn't zero. One index runs over the whole picture: the remainder
// by kWidth is the column and the quotient the row, so i = kWidth is the first pixel of row 1.
u32 countSeen(const Screenshot &picture)
{
    u32 seen = 0;
    for (u32 i = 0; i < Screenshot::kWidth * Screenshot::kHeight; i++)
        seen += picture.at(i % Screenshot::kWidth, i / Screenshot::kWidth) != 0;
    return seen;
}

class StageWeather : public ShotScene {
protected:
    // The init calls aren't given the file, so its pointer and size must stand in gCommonRes
    // before StgModel_InitStage, and the stage must be ready before BtlScene_Init starts the scene
    // on it.
    static void enter(Green green)
    {
        gCommonRes->stage = static_cast<u8 *>(File_LoadSync(green, nullptr));
        gCommonRes->stageSize = File_GetSize(green);
        StgModel_InitStage();
        BtlScene_Init(kLayerStage);
    }

    // Time moves on with each call, so two calls in a row count different frames.
    static u32 seenAfter(i32 count)
    {
        frames(count);
        return countSeen(draw());
    }
};

struct Sight {
    const char *name;
    Green green;
    ModelPoint from, to;
    i32 frames;
    // An exclusive bound: with 100, a picture of exactly 100 pixels fails. It holds before the
    // effects are switched off and again after they are back on.
    u32 least; // pixels
    bool staysOn;
};

std::ostream &operator<<(std::ostream &out, const Sight &sight)
{
    return out << sight.name;
}

class StageSights : public StageWeather, public testing::WithParamInterface<Sight> {};

TEST_P(StageSights, AreSeenWhileTheStagesEffectsAreOn)
{
    const Sight &sight = GetParam();
    enter(sight.green);
    lookFrom(sight.from, sight.to);
    EXPECT_GT(seenAfter(sight.frames), sight.least);
    EftStage_SetDrawOn(0);
    // Compares two truths, not amounts: where staysOn is false not one pixel may be left after a
    // single frame, where it is true one is enough.
    EXPECT_EQ(seenAfter(1) > 0, sight.staysOn);
    EftStage_SetDrawOn(1);
    EXPECT_GT(seenAfter(1), sight.least);
}

// The geyser gets 185 frames because it doesn't blow from the start; the other rows need 30 at
// most. Rain is the row that must still be seen with the stage's effects off.
constexpr Sight kSights[] = {
    {"Petals", kNoon, {0, -30, 0}, {0, -30, 100}, 5, 100, false},
    {"Smoke", kEvening, {-150, -180, 400}, {-150, -200, 520}, 5, 1000, false},
    {"Steam", kEvening, {225, -20, 40}, {225, -20, 215}, 30, 300, false},
    {"Geyser", kEvening, {250, -50, 30}, {250, -50, 190}, 185, 5000, false},
    {"Rain", kNight, {0, -30, 0}, {0, -30, 100}, 5, 500, true},
};
// The names become parts of test names, so each must be unique and hold just letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(All, StageSights, testing::ValuesIn(kSights),
                         [](const auto &sight) { return std::string(sight.param.name); });

class ManyVents : public StageWeather {
protected:
    // Where each kind stands on the x axis. They are 1000 apart so that a camera at one group's x,
    // looking straight ahead, has that group before it.
    static constexpr float kGeysers = -1000, kSmoke = 0, kSteam = 1000;

    // Stops short of BtlScene_Init, which begin calls, so that a test can first choose the kind of
    // battle.
    ManyVents()
    {
        // A hundred vents in the very same place, which makes 300 over the three kinds.
        const auto at = [](float x) { return std::vector<ModelPoint>(100, {x, 0, 200}); };
        StageWriter stage;
        stage.texture(Canvas(64, 64));
        addVapour(&stage);
        addVents(&stage, {at(kGeysers), at(kSmoke), at(kSteam)}, {200, 200, 200}, {255, 255, 255});
        loadStageFile(stage.write({1, {}, {}, {}, {0, -1, 0}}));
        StgModel_InitStage();
    }

    // Returns what BtlScene_Init alone writes to stderr. The capture starts right before it, so
    // messages from loading the stage in the constructor don't count.
    static std::string begin()
    {
        testing::internal::CaptureStderr();
        BtlScene_Init(kLayerStage);
        return testing::internal::GetCapturedStderr();
    }
};

TEST_F(ManyVents, OfEachKindRiseInTeamBattlesAsThereIsMemoryFor)
{
    // Has to be set before begin, as the vents are given their memory while the scene starts.
    sTagLocal = 1;
    // Just the end of the message is fixed, so the number of vents that found room may change
    // without breaking the test.
    EXPECT_THAT(begin(), testing::HasSubstr("of 200 vents"));
    frames(185); // all geysers have begun
    for (const float x : {kGeysers, kSmoke, kSteam}) {
        lookFrom({x, -50, 0}, {x, -50, 200});
        EXPECT_GT(countSeen(draw()), 500u) << x;
    }
}

TEST_F(ManyVents, AllRiseInADuel)
{
    // An empty text means that no vent was reported as left out. sTagLocal isn't touched here,
    // unlike in the test above.
    EXPECT_EQ(begin(), "");
}

TEST_F(StageWeather, CloudsSlideOverTheSkyButNotInAPause)
{
    // Each call updates the scene once and then draws the scrolling layer alone on a cleared
    // screen, so two calls show it one update apart and nothing else can account for a difference.
    const auto look = [] {
        BtlScene_Update();
        return drawGameFrame([] {
            Gfx_ClearScreen(0, 0x80000000);
            Gfx_AddDefaultEnv();
            EftStageScroll_Draw();
        });
    };
    enter(kNoon);
    lookFrom({0, -20, 0}, {0, -60, 100});
    const Screenshot first = look();
    EXPECT_GT(countSeen(first), 20000u);
    EXPECT_GT(first.difference(look(), 0), 0.01);
    gBattleWork.flags |= BattleWork::kPaused;
    // Taken anew after the flag is set: the earlier pictures come from before the pause and would
    // differ anyway.
    const Screenshot paused = look();
    EXPECT_EQ(paused.difference(look(), 0), 0);
}

TEST_F(StageWeather, PetalsFollowTheCameraAndCanBeSwitchedOff)
{
    enter(kNoon);
    lookFrom({0, -30, 0}, {0, -30, 100});
    frames(2);
    // Elsewhere and facing the other way, so petals left around the first view wouldn't be in
    // sight. Ten frames must be enough for them to gather here.
    lookFrom({300, -30, 0}, {300, -30, -100});
    EXPECT_GT(seenAfter(10), 100u);
    gsFxOff = kEffectWeather;
    EXPECT_EQ(seenAfter(1), 0u);
}

// Not even inside the vents: it would come out all at once.
TEST_F(StageWeather, NothingRisesInAPause)
{
    enter(kEvening);
    lookFrom({230, -50, 0}, {230, -50, 200}); // a geyser, its smoke and steam
    frames(185);
    gBattleWork.flags |= BattleWork::kPaused;
    // Drawn with the flag already set but before more frames run, so the 40 paused frames are all
    // that lies between the two pictures.
    const Screenshot before = draw();
    frames(40);
    EXPECT_EQ(draw().difference(before, 0), 0);
}

TEST_F(StageWeather, BubblesRiseFromWhoPlungesInAndBeforeACameraUnderWater)
{
    enter(kEvening);
    // Written through the pointer, so the loaded stage itself gets water. Heights grow downwards:
    // with the surface at -60, an eye at -90 is above it and one at -40 is 20 below.
    auto *identity = StgInfo_Get<StgIdentity>(kInfoIdentity);
    identity->flags = StgIdentity::kHasWater;
    identity->waterLevel = -60.0_r;
    lookFrom({0, -90, 100}, {0, -30, 0});
    EXPECT_EQ(seenAfter(1), 0u);
    // Returns 1 when a burst starts and 0 while the fighter's last one is still rising; after the
    // 100 frames below it can start again.
    EXPECT_EQ(EftBubble_StartBurst(0), 1);
    EXPECT_EQ(EftBubble_StartBurst(0), 0) << "the first one isn't over";
    EXPECT_GT(seenAfter(3), 1000u);
    EXPECT_EQ(seenAfter(100), 0u) << "all have reached the surface";
    EXPECT_EQ(EftBubble_StartBurst(0), 1);

    // Lets the second burst end first, so that the bubbles counted below must come from the camera
    // under water.
    frames(100);
    gBtlCam = Heap_New<BtlCamWork>();
    gBtlCam->current = &gBtlCam->views[1];
    gBtlCam->views[0].view.eye.y = -90.0_r; // his opponent's is above it
    lookFrom({0, -40, 100}, {0, -40, 0});
    EXPECT_GT(seenAfter(100), 10u);

    sMode = kHost;
    // An unchanged random state shows that the update made no bubble from it. In a match the
    // number would be drawn on one machine and not on the other, and the two would part.
    const u64 numbers = gPortRandNext;
    gEftBubbleClass.update(nullptr);
    EXPECT_EQ(gPortRandNext, numbers) << "the other player's camera may be above it";
    sMode = kOffline;

    // The level stays at -60 and the eye goes far below it, so the cleared flag alone must keep
    // bubbles away. The loop looks at every tenth of 200 frames.
    identity->flags = 0;
    lookFrom({0, 60, 100}, {0, 60, 0});
    for (i32 i = 0; i < 20; i++)
        EXPECT_EQ(seenAfter(10), 0u) << "a valley may lie as low, and be dry";
}

} // namespace
