/*
 * Runs the effects that are drawn over a stage's picture and checks either the pixels of a
 * finished frame or the register values that were sent for it. StagePasses sets up the game, the
 * cameras and a bare stage; a test then puts a block of settings into the stage, has the effect
 * load it and draws. Glare, blur and water carry something over from frame to frame, so the order
 * and number of draws in their tests matter. StagePassesOnACard looks at the edges of the picture,
 * with a whole and a split screen.
 */
#include "battle/battle.h"
#include "battle/scene.h"
#include "battle/scene/work.h"
#include "cameras/battle_camera.h"
#include "gs/draw/settings.h"
#include "post/depth_fog.h"
#include "post/depth_tint.h"
#include "post/glare.h"
#include "post/kit.h"
#include "post/pan_blur.h"
#include "post/water.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "tests/stages/bare_stage.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_picture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

namespace {

constexpr u32 kGrey = 0x808080;

// Bars from near to far over a grey picture.
void drawBars()
{
    // A greater depth is nearer on the GS. Bar i covers the columns from 128 * i to 128 * i + 127,
    // so columns 60, 190, 320 and 450 in the tests lie in bars 0 to 3.
    constexpr u32 kDepths[4] = {0x100000, 0xFFFF, 0x8000, 0};
    Gfx_AddDefaultEnv();
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true, {{kGsPrim, kGsSprite}, {kGsRgbaq, Gif_Rgbaq(0x80000000 | kGrey)}});
    // Four times two corners, the eight values that follow. Positions are in sixteenths of a
    // pixel, hence the factor 16.
    Gif_PutListTag(&out, true, 4, {kGsXyz2, kGsXyz2});
    for (u32 i = 0; i < 4; i++) {
        const u64 depth = u64{kDepths[i]} << 32;
        *out++ = depth | Gif_Xyz2(kScreenX + i * 128 * 16, kScreenY);
        *out++ = depth | Gif_Xyz2(kScreenX + (i + 1) * 128 * 16, kScreenY + 448 * 16);
    }
    Dma_EndDirect(out);
}

class StagePasses : public testing::Test {
protected:
    // The game must be started before anything is taken from its heap. The stage is optional for
    // the same reason: a plain member would be built before this body runs.
    explicit StagePasses(bool onCard = false)
    {
        startGameWithPictures(onCard);
        gBtlScene = Heap_New<BtlSceneWork>();
        gBtlCam = Heap_New<BtlCamWork>();
        for (BtlCamView &view : gBtlCam->views)
            Mtx_StoreIdentity(&view.view.view);
        gBtlCamView = &gBtlCam->views[0].view;
        gBtlCamView->scissorMaxX = 511;
        gBtlCamView->scissorMaxY = 447;
        stage.emplace();
    }

    static void moveCamera(i32 camera, float x, float y, float z)
    {
        // A view matrix moves the world against the camera, so a camera at a height of 50 is
        // stored as -50. That is enough as long as the view doesn't turn, as the constructor
        // leaves it.
        gBtlCam->views[camera].view.view.row[3] = {Real(-x), Real(-y), Real(-z), 1.0_r};
    }

    std::optional<BareStage> stage;
};

TEST_F(StagePasses, ATintColoursWhatIsFarAway)
{
    // The stage keeps the address, not a copy: flags changed further down take effect with the
    // next StgDepthTint_LoadParams, without another set.
    static StgTintBlock tint = {StgTintBlock::kEnabled, 255, 0, 0, 255, {{0, 0}, {128, 128}, {255, 255}}};
    stage->set(kInfoTint, &tint);
    GfxDepthFog_Init(16000);
    StgDepthTint_Init(15968);
    const auto draw = [] {
        drawBars();
        GfxDepthFog_Draw();
        StgDepthTint_Draw();
    };
    StgDepthTint_LoadParams();
    const Screenshot blended = drawGameFrame(draw);
    EXPECT_EQ(blended.at(60, 200), kGrey);
    EXPECT_EQ(blended.at(190, 200), kGrey);
    // Half way along the curve, red goes half way from 0x80 to 0xFF, which is about 0xC0. The
    // farthest bar takes on the tint completely and loses its green and blue.
    EXPECT_NEAR(static_cast<i32>(blended.at(320, 200) & 0xFF), 0xC0, 2);
    EXPECT_EQ(blended.at(450, 200), 0x0000FFu);

    tint.flags |= StgTintBlock::kAdds | StgTintBlock::kKeepsLast;
    StgDepthTint_LoadParams();
    const Screenshot added = drawGameFrame(draw);
    // Compares the whole colour, so the tolerance of 2 is for red alone: one step of green would
    // already be a difference of 256.
    EXPECT_NEAR(static_cast<i32>(added.at(320, 200)), static_cast<i32>(kGrey + 0x40), 2);
    EXPECT_EQ(added.at(450, 200), kGrey);

    // Under water the second set holds, which this stage doesn't have.
    stage->setWater(-10.0_r);
    EXPECT_TRUE(drawnBy(StgDepthTint_Draw).empty());
    // The water is as high as before, but with a split screen the tint is drawn again.
    Battle_GetSetup()->splitScreen = 1;
    EXPECT_FALSE(drawnBy(StgDepthTint_Draw).empty());
}

// The colour that a glare adds, which is the only one without alpha.
i32 glareStrength()
{
    // One call stands for one frame: the strength moves on first, then it is read from what is
    // drawn. Zero means that no such colour was sent.
    StgGlare_Update();
    for (const u64 colour : valuesOf(drawnBy(StgGlare_Draw), kGsRgbaq)) {
        if ((colour & 0xFF000000) == 0 && colour & 0xFF)
            return static_cast<i32>(colour & 0xFF);
    }
    return 0;
}

TEST_F(StagePasses, TheEyeGetsUsedToAGlare)
{
    StgGlare_Init(16008);
    StgGlare_LoadParams();
    EXPECT_EQ(glareStrength(), 0);

    static StgGlareBlock steady = {StgGlareBlock::kEnabled, 32, 100, 80, 4, 64};
    stage->set(kInfoGlare, &steady);
    StgGlare_LoadParams();
    EXPECT_EQ(glareStrength(), 100);

    static StgGlareBlock sun = {3, 32, 100, 80, 60, 64};
    // Loading without a block and resetting lets the next glare start afresh instead of from the
    // steady one's 100. A bare nullptr doesn't tell the template its type, so it is named.
    stage->set<StgGlareBlock>(kInfoGlare, nullptr);
    StgGlare_LoadParams();
    StgGlare_Reset();
    stage->set(kInfoGlare, &sun);
    StgGlare_LoadParams();
    Mtx screen;
    Mtx_StoreIdentity(&screen);
    // With an identity matrix the light's coordinates stay as they are, and the sign of z alone
    // decides whether it is in front.
    Vu0Screen_LoadMtx(&screen);
    stage->setLight({2000.0_r, 2000.0_r, 10.0_r, 1.0_r});
    std::vector<i32> seen;
    for (i32 i = 0; i < 6; i++)
        seen.push_back(glareStrength());
    stage->setLight({2000.0_r, 2000.0_r, -10.0_r, 1.0_r}); // behind the camera
    for (i32 i = 0; i < 22; i++)
        seen.push_back(glareStrength());
    stage->setLight({2000.0_r, 2000.0_r, 10.0_r, 1.0_r});
    seen.push_back(glareStrength());
    // Entries 0 to 5 are in front, 6 to 27 behind, 28 in front again. The strength overshoots to
    // 100, settles at 80 and then falls by 1 in a frame. After 22 frames that would be 58, but it
    // stops at 60; the light's return adds 32.
    EXPECT_EQ((std::vector<i32>{seen.begin(), seen.begin() + 8}), (std::vector<i32>{64, 96, 100, 80, 80, 80, 79, 78}));
    EXPECT_EQ(seen[27], 60);
    EXPECT_EQ(seen[28], 92);
}

TEST_F(StagePasses, SwingingTheCameraBlursTheScenery)
{
    StgPanBlur_Init(16024);
    float x = 100;
    const auto isBlurred = [&](float speed) {
        // Each question is also a frame: the camera moves on by speed before the blur is drawn,
        // even when the answer is no.
        moveCamera(0, x += speed, 0, 100);
        return valuesOf(drawnBy(StgPanBlur_Draw), kGsTexflush).size() > 0;
    };
    const auto framesOfBlur = [&](float speed) {
        // Twelve fast frames give each count the same strong blur to start from. A result of 30 is
        // the limit of the loop and means that the blur didn't end.
        for (i32 i = 0; i < 12; i++)
            isBlurred(5);
        i32 frames = 0;
        while (frames < 30 && isBlurred(speed))
            frames++;
        return frames;
    };
    // The view is still at the origin, so this first step is a leap to (100, 0, 100) and its
    // answer says nothing.
    isBlurred(0); // from nowhere to the camera's first place
    EXPECT_FALSE(isBlurred(0));
    EXPECT_TRUE(isBlurred(2));
    EXPECT_EQ(framesOfBlur(0), 6);
    EXPECT_EQ(framesOfBlur(3), 6);
    EXPECT_EQ(framesOfBlur(4), 30);

    Battle_GetWork()->flags = BattleWork::kPaused;
    // The camera stands still, but the blur left from the swing before stays while the battle is
    // paused.
    EXPECT_TRUE(isBlurred(0));
    Battle_GetWork()->flags = 0;
    gBtlCam->current = &gBtlCam->views[1];
    EXPECT_FALSE(isBlurred(5)) << "a replay shows the other fighter's";
    gBtlCam->current = &gBtlCam->views[0];
    gsFxOff = kEffectMovementBlur;
    EXPECT_FALSE(isBlurred(5));
}

TEST_F(StagePasses, UnderWaterThePictureRipples)
{
    static StgWaterBlock water = {StgWaterBlock::kEnabled, 0x80FF8040};
    stage->set(kInfoWaterColour, &water);
    stage->setWater(0.0_r);
    GfxWater_Init();
    GfxWater_LoadStageColor();
    moveCamera(0, 0, 50, 0);

    stage->setWater(50.0_r);
    EXPECT_TRUE(drawnBy(GfxWater_Draw).empty());
    // Heights grow downwards: a camera at 50 is under water whose surface is at 49, but not when
    // both are at 50.
    stage->setWater(49.0_r);
    const std::vector<u64> first = drawnBy(GfxWater_Draw), second = drawnBy(GfxWater_Draw);
    EXPECT_EQ(std::ranges::count(valuesOf(first, kGsRgbaq), Gif_Rgbaq(0x80FF8040)), 5);
    EXPECT_NE(first, second);
    Battle_GetWork()->flags = BattleWork::kPaused;
    // The ripples differ from one frame to the next, but a pause holds them as they were drawn
    // last.
    EXPECT_EQ(drawnBy(GfxWater_Draw), second);

    // In halves of the screen, only the second camera is under water.
    Battle_GetSetup()->splitScreen = 1;
    moveCamera(0, 0, 0, 0);
    moveCamera(1, 0, 50, 0);
    const std::vector<u64> scissors = valuesOf(drawnBy(GfxWater_Draw), kGsScissor_1);
    // Starts at column 257 and is 255 wide, so it ends at the right edge, 512.
    EXPECT_EQ(scissors[2], Gfx_Scissor(257, 0, 255, 448)); // beside the line between them

    // Online, each player sees his half alone.
    BtlScene_SetSingleView(1);
    EXPECT_TRUE(drawnBy(GfxWater_Draw).empty());

    static StgWaterBlock off = {};
    stage->set(kInfoWaterColour, &off);
    EXPECT_TRUE(drawnBy(GfxWater_Draw).empty());
}

TEST_F(StagePasses, ATintOfTheWholeScreenCutsItsColour)
{
    const Vec4 colour = {127.9_r, 1.0_r, 0.0_r, 64.0_r};
    const Screenshot picture = drawGameFrame([&] { GfxPost_DrawTintRect(kGfxReplace, &colour); });
    // Fractions are cut, not rounded: 127.9 becomes 0x7F. Two opposite corners show that the
    // rectangle covers the screen.
    EXPECT_EQ(picture.at(0, 0), 0x00017Fu);
    EXPECT_EQ(picture.at(511, 447), 0x00017Fu);
}

class StagePassesOnACard : public StagePasses, public testing::WithParamInterface<i32> {
protected:
    StagePassesOnACard() : StagePasses(true)
    {
        Battle_GetSetup()->splitScreen = GetParam();
    }

    // The camera is under water and swings.
    static Screenshot drawAfter(void (*pass)())
    {
        // Kept between calls, so that the camera moves by 5 in each frame. Both cameras move, as a
        // split screen shows both.
        static float x = 100;
        x += 5;
        moveCamera(0, x, 50, 100);
        moveCamera(1, x, 50, 100);
        return drawGameFrame([pass] {
            // On a single even grey a shifted copy looks like the picture itself, so a pixel that
            // differs shows that something else got in.
            Gfx_ClearScreen(0, 0x80000000 | kGrey);
            GfxDepthFog_Draw();
            pass();
        });
    }

    static u32 changedPixels(const Screenshot &picture)
    {
        u32 changed = 0;
        for (u32 y = 0; y < Screenshot::kHeight; y++) {
            for (u32 x = 0; x < Screenshot::kWidth; x++)
                changed += picture.at(x, y) != kGrey;
        }
        return changed;
    }
};

INSTANTIATE_TEST_SUITE_P(Screen, StagePassesOnACard, testing::Values(0, 1),
                         [](const auto &info) { return info.param ? "Split" : "Whole"; });

// Both draw a copy of the picture over it, which must not show what lies beside the copy.
TEST_P(StagePassesOnACard, AnEvenPictureStaysEvenUpToItsEdges)
{
    static StgWaterBlock water = {StgWaterBlock::kEnabled, 0x80808080};
    stage->set(kInfoWaterColour, &water);
    stage->setWater(0.0_r);
    GfxDepthFog_Init(16000);
    GfxWater_Init();
    GfxWater_LoadStageColor();
    StgPanBlur_Init(16024);
    EXPECT_EQ(changedPixels(drawAfter(GfxWater_Draw)), 0u);
    for (i32 i = 0; i < 12; i++) // until the blur is strong
        drawAfter(StgPanBlur_Draw);
    EXPECT_EQ(changedPixels(drawAfter(StgPanBlur_Draw)), 0u);
}

} // namespace
