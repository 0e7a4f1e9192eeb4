/*
 * Tests the bolts around a fighter by the segments they take from a shared supply and by the
 * pixels they light. Frames must pass between a command and its check, since bolts appear and run
 * out as the scene runs.
 */
#include "effects/aura/bolts.h"

#include "actions/parameters.h"
#include "battle/scene.h"
#include "battle/work.h"
#include "effects/aura/bolt.h"
#include "effects/fighter/aura.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"

#include <algorithm>

namespace {

constexpr i32 kSegments = 200; // of two fighters

class Bolts : public ShotScene {
protected:
    Bolts()
    {
        BtlScene_Init(kLayerEffects);
        lookFrom({20, -16, -45}, {0, -11, 0});
        frame();
    }

    // Counts what is in use by what is missing from the free list: 191 free segments mean 9 in
    // use.
    static i32 countSegments() { return kSegments - EftBolt_GetFreeSegments()->count; }
};

TEST_F(Bolts, ComeInThreesAndVanish)
{
    EXPECT_EQ(countSegments(), 0);
    EftBolt_Enable(0);
    frame();
    EXPECT_GE(countSegments(), 3 * 3);
    EXPECT_LE(countSegments(), 3 * Bolt::kMostSegments);
    frames(2);
    EXPECT_GT(countLitPixels(draw()), 50u);

    EftBolt_Disable(0);
    frames(32);
    EXPECT_EQ(countSegments(), 0);
    EXPECT_EQ(countLitPixels(draw()), 0u);
}

TEST_F(Bolts, AreManyWhileTheAuraFlares)
{
    // Takes the highest count over several frames, because the number changes as bolts come and go
    // and a single frame could fall into a lull.
    const auto countIn = [](i32 count) {
        i32 most = 0;
        while (count--) {
            frame();
            most = std::max(most, countSegments());
        }
        return most;
    };

    EftBolt_Enable(0);
    const i32 usual = countIn(60);
    EftAura_Command(0, kAuraStart);
    frames(20);
    EftAura_Command(0, kAuraFlare);
    EXPECT_GT(countIn(10), usual);
    EXPECT_LE(countIn(200), BoltWork::kBolts * Bolt::kMostSegments);
}

TEST_F(Bolts, BeginAnewAfterAReset)
{
    EftBolt_Enable(0);
    frames(3);
    BtlScene_Reset(kResetAll);
    frame(); // whoever has them by nature gets them now
    EftBolt_Enable(0);
    frames(2);
    EXPECT_GT(countSegments(), 0);
    EftBolt_Disable(0);
    frames(33);
    EXPECT_EQ(countSegments(), 0);
}

TEST_F(Bolts, ComeBackToTheirFighterWhenTheBattleBeginsAnew)
{
    // Set in the fighter's loaded parameters, so it outlasts the resets. Nothing here enables the
    // bolts, so they must come from this trait, and the second round repeats that with bolts
    // already there.
    const_cast<BtlParamBlock *>(BtlObj_Get(0)->files.parameters.get())->traitBits |= BtlParamBlock::kHasBolts;
    for (i32 i = 0; i < 2; i++) {
        BtlScene_Reset(kResetAll);
        frames(3);
        EXPECT_GT(countSegments(), 0);
    }
}

TEST_F(Bolts, StandStillInAPause)
{
    EftBolt_Enable(0);
    frames(3);
    const u32 light = countLitPixels(draw());
    const i32 segments = countSegments();
    gBattleWork.flags |= BattleWork::kPaused;
    // Longer than the 32 frames in which disabled bolts vanish above, so bolts that still aged
    // would show.
    frames(40);
    EXPECT_EQ(countSegments(), segments);
    EXPECT_EQ(countLitPixels(draw()), light);
}

} // namespace
