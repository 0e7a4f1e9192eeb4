/*
 * Checks health bars, ki lamps, stat icons and the gauges of tag battles. The tests change a
 * fighter's gauge or stats, run a number of frames and compare what the display then holds; the
 * health bars are measured in a picture instead. The frame counts are part of what is tested,
 * because values shown follow the fighter's with a delay. The last tests compare the heap's use
 * before and after, to see that the display gives back what it took.
 */
#include "hud/gauges/gauges.h"

#include "battle/fighter/stats.h"
#include "battle/work.h"
#include "hud/hud.h"
#include "sys/heap.h"
#include "sys/math/matrix_stack.h"
#include "tests/hud/hud_scene.h"
#include "tests/sys/drawn.h"

#include <gtest/gtest.h>

namespace {

// Where the sides' health bars lie on the screen.
constexpr u32 kBarLeft = 67, kBarWidth = 160, kBarRow = 20, kScreenRight = 511;

// The sum of red, green and blue, from 0 to 765; the highest byte is left out.
i32 brightness(u32 pixel)
{
    return static_cast<i32>((pixel & 0xFF) + (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF));
}

// The bar below and the empty bar are dark.
u32 litWidth(const Screenshot &picture, i32 side)
{
    constexpr i32 kLit = 400;
    u32 width = 0;
    // The right side's bar is the mirror image, so its columns are counted from the right edge: 67
    // becomes 444.
    for (u32 x = kBarLeft; x < kBarLeft + kBarWidth; x++)
        width += brightness(picture.at(side ? kScreenRight - x : x, kBarRow)) > kLit;
    return width;
}

TEST_F(HudPictures, HealthBarsShowThePartOfTheCurrentBar)
{
    struct Case {
        i32 health;
        u32 width;
    };
    // A bar stands for 10000 health. 25000 leaves 5000 in the current one, half of 160 pixels;
    // 20000 fills its bar exactly, and 10001 has a single point in it.
    for (const auto &[health, width] : {Case{25000, 80}, {20000, 160}, {10001, 0}, {100, 3}, {0, 0}}) {
        gauge(0).health = gauge(1).health = health;
        // Without this, health still falling from the case before would light more of the bar.
        shown(0).hpShown = shown(1).hpShown = 0;
        run();
        const Screenshot picture = look();
        for (i32 side = 0; side < 2; side++)
            EXPECT_NEAR(litWidth(picture, side), width, 3) << health << " on side " << side;
    }
    EXPECT_TRUE(shown(0).faceSet && shown(1).faceSet);
}

TEST_F(HudScene, LostHealthFallsFasterTheMoreItIs)
{
    struct Case {
        i32 lost, frames;
    };
    for (const auto &[lost, frames] : {Case{4000, 40}, {6000, 50}, {12000, 80}, {25000, 125}}) {
        // Full health is shown after one frame, so each case falls from 40000.
        gauge(0).health = 40000;
        run();
        gauge(0).health = 40000 - lost;
        // One frame short of the end the bar must still be falling, and the next one must finish
        // it, so the duration is checked to the frame.
        run(frames - 1);
        EXPECT_GT(shown(0).hpShown, shown(0).hp) << lost;
        run();
        EXPECT_EQ(shown(0).hpShown, shown(0).hp) << lost;
    }
    gauge(0).health = 10000;
    gBattleWork.flags |= BattleWork::kPaused;
    run(10);
    // What the last case left, 40000 - 25000; pausing stops the fall to 10000.
    EXPECT_EQ(shown(0).hpShown, 15000);
}

TEST_F(HudScene, KiLampsFlashForALevelAndPulseWhenFull)
{
    const auto lit = [] {
        u32 lamps = 0;
        for (i32 i = 0; i < 5; i++) {
            const HudSprite *lamp = HudGauge_GetSprite(kKiLamps + i);
            // Lamp i becomes bit i, so 2 is the second lamp alone, 31 all five and 28 the upper
            // three.
            lamps |= u32{!(lamp->flags & HudSprite::kHidden) && lamp->a > 0} << i;
        }
        return lamps;
    };
    // Both sides share the lamps; the second one is drawn last.
    gauge(1).ki = 39999;
    // Long enough for the flash of the level already reached to end.
    run(40);
    EXPECT_EQ(lit(), 0u);
    gauge(1).ki = 40000;
    run(20);
    EXPECT_EQ(lit(), 2u);
    run(20);
    EXPECT_EQ(lit(), 0u);
    gauge(1).ki = 100000;
    run(50);
    EXPECT_EQ(lit(), 31u);
    gauge(1).maxPower = 12000;
    run();
    EXPECT_EQ(lit(), 28u);
}

TEST_F(HudScene, StatIconsFadeOutMoveTogetherAndFadeIn)
{
    BtlChar *fighter = &gBtlChars->fighters[1];
    const auto left = [](i32 icon) { return HudGauge_GetSprite(kIconFrames + icon)->box.left - 52; };
    const auto isSeen = [](i32 icon) { return !(HudGauge_GetSprite(kIconFrames + icon)->flags & HudSprite::kHidden); };
    BtlStat_SetBase(fighter, 0, 0, 5, 0);
    BtlStat_SetBase(fighter, 1, 0, -5, 0);
    run(30);
    EXPECT_TRUE(isSeen(0) && isSeen(2) && !isSeen(1) && !isSeen(3));
    // The second icon stands one place of 17 to the right, until the first has gone.
    EXPECT_EQ(left(2), 17);
    EXPECT_EQ(HudGauge_GetSprite(kIcons)->r, 128);
    EXPECT_EQ(HudGauge_GetSprite(kIcons + 2)->r, 64);

    BtlStat_SetBase(fighter, 0, 0, 0, 0);
    run(3);
    EXPECT_TRUE(isSeen(0));
    EXPECT_LT(HudGauge_GetSprite(kIcons)->a, 128);
    // The stat is back at 0, but the icon keeps its colour while it fades.
    EXPECT_EQ(HudGauge_GetSprite(kIcons)->r, 128);
    EXPECT_EQ(left(2), 17);
    run(8);
    EXPECT_FALSE(isSeen(0));
    EXPECT_GT(left(2), 0);
    EXPECT_LT(left(2), 9); // most of the way comes first
    run(8);
    EXPECT_EQ(left(2), 0);
}

TEST_F(HudScene, TagGaugesKeepTheirOwnStateAndGiveItBack)
{
    gauge(0).health = 30000;
    gauge(1).health = 0;
    run();
    const Ref<HudGaugeWork> main = gHudGauge;
    // Taken before the first tag draw, which allocates the tag gauges' own state; HudGauge_TagTerm
    // has to bring the use back to this.
    const i32 used = Heap_GetUsedSize();
    const auto draw = [](u32 actor) {
        Vu0Cur_LoadIdentity();
        return drawnBy([actor] { HudGauge_TagDraw(actor, 10.0_r, 20.0_r, 0.5_r, 0.5_r, 0, 0); }).size();
    };
    EXPECT_EQ(draw(10), 0u);
    EXPECT_GT(draw(0), 0u);
    EXPECT_GT(draw(1), 0u);
    EXPECT_EQ(gHudGauge, main);
    EXPECT_GT(Heap_GetUsedSize(), used);
    HudGauge_TagTerm();
    EXPECT_EQ(Heap_GetUsedSize(), used);
}

// The main display may show somebody else.
TEST_F(HudScene, TagGaugesShowTheStatsOfTheirOwnFighters)
{
    const auto draw = [] {
        Vu0Cur_LoadIdentity();
        return drawnBy([] { HudGauge_TagDraw(1, 10.0_r, 20.0_r, 0.5_r, 0.5_r, 0, 0); }).size();
    };
    const u64 without = draw();
    BtlStat_SetBase(&gBtlChars->fighters[1], 0, 0, 5, 0);
    // A new icon fades in over several draws, so one draw would be too early to compare.
    for (i32 i = 0; i < 30; i++)
        draw();
    EXPECT_GT(draw(), without);
}

TEST_F(HudScene, EndsWithoutATrace)
{
    // Ends the scene's own display first, so that the measured use contains none.
    Hud_Term();
    EXPECT_FALSE(gHud);
    const i32 used = Heap_GetUsedSize();
    Hud_Init();
    Hud_Reset();
    Hud_Term();
    EXPECT_EQ(Heap_GetUsedSize(), used);
}

} // namespace
