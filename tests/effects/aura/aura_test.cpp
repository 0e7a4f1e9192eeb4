/*
 * Tests the auras and glows of fighters in a running scene. Each test gives commands, lets frames
 * pass and then checks the effect's own data, the pixels that a drawn picture lights, or both.
 * Flames, sparks and glow blades come from shared pools, so the free counts after an effect's end
 * show whether it gave everything back.
 */
#include "effects/aura/aura.h"

#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/work.h"
#include "effects/aura/glow.h"
#include "effects/fighter/aura.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"

#include <algorithm>

namespace {

class Auras : public ShotScene {
protected:
    Auras()
    {
        BtlChar_Get(0)->action = kActionNeutral;
        BtlScene_Init(kLayerEffects);
        lookFrom({20, -16, -45}, {0, -11, 0});
        frame();
    }

    static u32 countLight() { return countLitPixels(draw()); }

    static void start(i32 fighter = 0)
    {
        EftAura_Command(fighter, kAuraStart);
        EftAura_SetLevel(fighter, 1.0_r);
    }
};

TEST_F(Auras, BurnWhileTheyAreAskedForAndThenFadeAway)
{
    EXPECT_EQ(countLight(), 0u);
    for (i32 i = 0; i < 30; i++) {
        // Asking again before each frame must not hold the aura at its beginning: after 30 frames
        // it has to be steady.
        start();
        frame();
    }
    EXPECT_GT(countLight(), 1000u);
    EXPECT_EQ(EftAura_Find(0)->fade, EftAuraWork::kSteady);
    EXPECT_FALSE(EftAura_IsVisible(1));

    EftAura_Command(0, kAuraFadeOut);
    const i32 fadeOut = static_cast<i32>(gEftAuraPrm->fadeOut);
    // Stops one frame short of the fade's length, where the aura must still be visible. The three
    // frames after the loop carry it past the end, although it was asked for all along.
    for (i32 i = 0; i < fadeOut - 1; i++) {
        start(); // too late
        frame();
    }
    EXPECT_TRUE(EftAura_IsVisible(0));
    frames(3);
    EXPECT_FALSE(EftAura_Find(0));
    // A node that the ended aura had kept would be missing from these counts.
    EXPECT_EQ(EftAura_GetPool()->flames.count, 2 * 50);
    EXPECT_EQ(EftAura_GetPool()->sparks.count, 2 * 18);
}

TEST_F(Auras, KeepTheirNumberOfFlames)
{
    start();
    frame();
    EXPECT_GE(EftAura_Find(0)->flames.count, EftAuraPrm::kFlameNodes);
    EXPECT_EQ(EftAura_Find(0)->sparks.count, EftAuraPrm::kSparkNodes);
    for (i32 i = 0; i < 200; i++) {
        frame();
        ASSERT_GE(EftAura_Find(0)->flames.count, EftAuraPrm::kFlameNodes);
        ASSERT_LE(EftAura_Find(0)->flames.count, 50);
    }
    EXPECT_EQ(EftAura_Find(0)->sparks.count, EftAuraPrm::kSparkNodes);
}

TEST_F(Auras, OfDamagedDataHaveOneFlameAtANode)
{
    // Changes the loaded parameters themselves, and does so before the start, so that the aura is
    // built from them. Without spacing there must still be one spark for each node.
    auto *parameters = const_cast<EftAuraPrm *>(gEftAuraPrm.get());
    parameters->flameSpacing = parameters->sparkSpacing = 0.0_r;
    parameters->flameNodes[2].partner = parameters->sparkNodes[2].partner = 47;
    start();
    frame();
    EXPECT_EQ(EftAura_Find(0)->sparks.count, EftAuraPrm::kSparkNodes);
}

TEST_F(Auras, FlareUpBurstAndGrowAgain)
{
    start();
    frames(40);
    // The later amounts of light are measured against this one, so the test needs no fixed
    // brightness. With 4000 calm pixels, the flare must light more than 5000, and the burst must
    // leave fewer than 1000.
    const u32 calm = countLight();
    EftAura_Command(0, kAuraFlare);
    frame();
    EXPECT_TRUE(EftAura_IsBurstRising(0));
    frames(40);
    const u32 flaring = countLight();
    EXPECT_GT(flaring, calm * 5 / 4);

    EftAura_Command(0, kAuraBurst);
    // The wait comes from the parameters, so the light is measured when the burst has just fallen,
    // before the aura grows back.
    frames(static_cast<i32>(gEftAuraPrm->peakFrames + gEftAuraPrm->alpha.fallFrames));
    EXPECT_LT(countLight(), calm / 4);
    frames(60);
    EXPECT_GT(countLight(), calm / 2);
    EXPECT_EQ(EftAura_Find(0)->burst, EftAuraWork::kCalm);
}

TEST_F(Auras, StandStillInAPause)
{
    start();
    frames(20);
    const u32 light = countLight();
    // A copy, since the position is read from the list again after the pause and compared with
    // this one.
    const Vec4 place = static_cast<const EftAuraFlame *>(EftAura_Find(0)->flames.tail.get())->position;
    gBattleWork.flags |= BattleWork::kPaused;
    frames(10);
    EXPECT_EQ(static_cast<const EftAuraFlame *>(EftAura_Find(0)->flames.tail.get())->position.y, place.y);
    EXPECT_EQ(countLight(), light);
}

TEST_F(Auras, OfSparksAloneHaveNoFlamesAndOnlyEndWhenAsked)
{
    EftAura_CommandAlt(0, kSparksStart);
    frames(30);
    // An ordinary fade-out must not touch an aura of sparks alone: it still exists 30 frames
    // later, and goes only with the command for its own end.
    EftAura_Command(0, kAuraFadeOut);
    frames(30);
    ASSERT_TRUE(EftAura_Find(0));
    EXPECT_EQ(countLight(), 0u);
    EftAura_CommandAlt(0, kSparksGetFlames);
    frames(40); // until new flames have replaced those without size
    EXPECT_GT(countLight(), 0u);
    EftAura_CommandAlt(0, kSparksEnd);
    frames(2);
    EXPECT_FALSE(EftAura_Find(0));
}

TEST_F(Auras, GiveWayToTheGlow)
{
    start();
    frames(30);
    EftGlow_Request(0, kGlowStart);
    EXPECT_TRUE(EftGlow_IsActive(0));
    // No frame has passed since the request, so this shows that the glow hides the aura at once.
    EXPECT_EQ(countLight(), 0u); // it has no blades yet
    frames(20);
    EXPECT_GT(countLight(), 1000u);
    EftGlow_Request(0, kGlowFadeOut);
    frames(static_cast<i32>(gEftGlowCfg->fadeOut) + 2);
    EXPECT_FALSE(EftGlow_IsActive(0));
    EXPECT_EQ(EftGlow_GetTables()->freeParts.count, 70);
    // The aura was never ended, only hidden, so its light is back without another start.
    EXPECT_GT(countLight(), 1000u);
}

TEST_F(Auras, AllGlowsShareTheirBlades)
{
    EftGlow_Request(0, kGlowStart);
    EftGlow_Request(1, kGlowStart);
    // Begins at the full number and keeps the lowest count seen in any frame. Reaching 0 means
    // that the two glows together use up the supply.
    i32 fewest = 70;
    for (i32 i = 0; i < 40; i++) {
        frame();
        fewest = std::min(fewest, EftGlow_GetTables()->freeParts.count);
    }
    EXPECT_EQ(fewest, 0);
    EftGlow_Request(0, kGlowEnd);
    EftGlow_Request(1, kGlowEnd);
    frames(2);
    EXPECT_EQ(EftGlow_GetTables()->freeParts.count, 70);
}

} // namespace
