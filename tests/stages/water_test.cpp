/*
 * Checks what disturbs a lake: splashes, the wakes of fighters, shots through the surface and the
 * trails of beams. The tests call the water's functions directly, let time pass with run and then
 * read the lists in gEftDust. Sprays, drops and rings come from fixed pools, so a test can see
 * both that something was started and that its parts were given back. Heights grow downwards, so a
 * smaller y is higher above the water.
 */
#include "stages/water/water.h"

#include "battle/load.h"
#include "battle/scene.h"
#include "battle/work.h"
#include "effects/hits.h"
#include "stages/effects/stage_effects.h"
#include "stages/model.h"
#include "stages/water/reactions.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"

namespace {

// The height of the lake's surface; shots and beams below are placed relative to it.
constexpr float kSurface = 6;

// The sample's lake, with two fighters on its island.
class Water : public ShotScene {
protected:
    // The scene starts before the lake is there, so the stage is changed as in a running battle:
    // the swap begins before gCommonRes gets the new file, and the effects are recreated once the
    // new model is ready.
    Water()
    {
        constexpr i32 kLake = 1528;
        BtlScene_Init(kLayerStage);
        BtlLoad_BeginStageSwap();
        gCommonRes->stage = static_cast<u8 *>(File_LoadSync(kLake, nullptr));
        gCommonRes->stageSize = File_GetSize(kLake);
        StgModel_InitStage();
        EftStage_Recreate();
        lookFrom({0, -30, -260}, {0, 0, -150});
    }

    static void run(i32 frames)
    {
        for (i32 i = 0; i < frames; i++) {
            BtlScene_Update();
            BtlScene_PostUpdate();
        }
    }

    // Counts the parts that belong to no splash, which is how wakes show up.
    static i32 countLoose()
    {
        const WaterGroup &loose = gEftDust->loose;
        return loose.drops.count + loose.sprays.count + loose.rings.count;
    }

    // A shot that moves from one height to another in this frame.
    static void fly(float from, float to, u32 contacts = 0)
    {
        static BtlTask task;
        static ColSphere sphere;
        // The task is static and keeps its values between calls, so it is cleared to keep one
        // shot's contacts out of the next.
        task = {};
        task.tag = contacts;
        task.position = {Real(0.f), Real(to), Real(-150.f), Real(1.f)};
        sphere.radius = Real(5.f);
        EftHitRec record{};
        record.task = &task;
        record.shapeNow = &sphere;
        record.position = task.position;
        record.previousPosition = {Real(0.f), Real(from), Real(-140.f), Real(1.f)};
        record.backDist = Real(30.f);
        EftWater_UpdateBlast(&record);
        // The record isn't moved between the two calls, so both see the same crossing and a plain
        // shot splashes twice.
        EftWater_UpdateBlast(&record);
    }
};

TEST_F(Water, ASplashRisesIsSeenAndEnds)
{
    const Vec4 place = {Real(0.f), Real(-40.f), Real(-150.f), Real(1.f)};
    run(1);
    const Screenshot calm = draw();
    EXPECT_TRUE(EftWater_AddSplashAt(&place, Real(0.7f)));
    ASSERT_EQ(gEftDust->splashes.count, 1);
    run(12);
    const Screenshot splash = draw();
    u32 changed = 0;
    for (u32 i = 0; i < Screenshot::kWidth * Screenshot::kHeight; i++)
        changed += calm.at(i % Screenshot::kWidth, i / Screenshot::kWidth) !=
                   splash.at(i % Screenshot::kWidth, i / Screenshot::kWidth);
    EXPECT_GT(changed, 1000u);

    gBattleWork.flags |= BattleWork::kPaused;
    // Longer than the 12 and 70 frames in which the splash otherwise ends, so that it is still
    // there can be due to the pause alone.
    run(100);
    EXPECT_EQ(gEftDust->splashes.count, 1) << "in a pause";
    // Inverted as 64 bits: a narrower unsigned mask would be filled up with zeros and clear the
    // upper flags too.
    gBattleWork.flags &= ~u64{BattleWork::kPaused};
    run(70);
    EXPECT_EQ(gEftDust->splashes.count, 0);
    // All the parts must be back in their pools, or later splashes would run short.
    EXPECT_EQ(gEftDust->freeSprays.count, 30);
    EXPECT_EQ(gEftDust->freeDrops.count, 60);
    EXPECT_EQ(gEftDust->freeRings.count, 30);
}

TEST_F(Water, OnlyTheNewestSplashesFindRoom)
{
    const Vec4 place = {Real(0.f), Real(0.f), Real(-150.f), Real(1.f)};
    // Two more than there is room for. The ten that remain hold all 30 sprays, three for each on
    // average, and the pool must be full again once they end.
    for (i32 i = 0; i < 12; i++)
        EftWater_AddSplashAt(&place, Real(1.f));
    EXPECT_EQ(gEftDust->splashes.count, 10);
    EXPECT_EQ(gEftDust->freeSprays.count, 0);
    run(100);
    EXPECT_EQ(gEftDust->freeSprays.count, 30);
}

TEST_F(Water, AWakeFollowsAFighterUntilItStops)
{
    // The second argument is 0 while the wake goes on and 1 to stop it. Stopping adds nothing new
    // but leaves the six parts already there to fade.
    EftWater_SetWake(1, 0);
    EftWater_UpdateWakes();
    EXPECT_EQ(countLoose(), 5); // two sprays, two drops and a ring
    EftWater_UpdateWakes();
    EXPECT_EQ(countLoose(), 6);
    EftWater_SetWake(1, 1);
    EftWater_UpdateWakes();
    EXPECT_EQ(countLoose(), 6);
    // Neither 10 nor -1 is a fighter's number; both calls must be harmless and leave no wake
    // behind.
    EftWater_SetWake(10, 0);
    EftWater_SetWake(-1, 0);
    run(60);
    EXPECT_EQ(countLoose(), 0);
}

TEST_F(Water, ShotsSplashWhereTheyCrossTheSurface)
{
    struct Case {
        float from, to;
        u32 contacts;
        i32 splashes;
    };
    // With the surface at 6, the first shot goes from -3 to 15 and crosses it, while the third
    // ends at 3 and stays above. Contact with the stage prevents the splash, and contact with a
    // fighter makes a single one.
    constexpr Case kCases[] = {
        {kSurface - 9, kSurface + 9, 0, 2}, // the test's shot does so twice
        {kSurface + 9, kSurface - 9, 0, 2},
        {kSurface - 9, kSurface - 3, 0, 0},
        {kSurface - 9, kSurface + 9, kContactStage, 0},
        {kSurface - 9, kSurface + 9, kContactFighter, 1}, // where it hit him, and once
    };
    for (const Case &shot : kCases) {
        fly(shot.from, shot.to, shot.contacts);
        EXPECT_EQ(gEftDust->splashes.count, shot.splashes) << shot.from << " to " << shot.to;
        // Lets the splashes end, since the next row expects its count to start from none.
        run(100);
    }
}

TEST_F(Water, ABeamAlongTheSurfaceLeavesFiveTrails)
{
    EftHitRec record{};
    record.position = {Real(0.f), Real(kSurface), Real(-150.f), Real(1.f)};
    record.previousPosition = {Real(20.f), Real(kSurface), Real(-150.f), Real(1.f)};
    // Both ends of the beam's path lie at the height of the surface, so nothing crosses it. Six
    // trails may exist for a moment; the updates then bring them down to five.
    for (i32 i = 0; i < 6; i++)
        EftWater_AddBlastTrail(0, &record);
    EXPECT_EQ(gEftDust->trails.count, 6);
    run(5);
    EXPECT_EQ(gEftDust->trails.count, 5);
    run(60);
    EXPECT_EQ(gEftDust->trails.count, 0);
}

} // namespace
