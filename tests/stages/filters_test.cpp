/*
 * Runs the filters that lie over a stage's picture (tints, fog, hot air, blur, ripples and the
 * cross fade) on a stage and camera made by hand. Some tests read the register values a filter
 * sends, others compare finished pictures with and without it. The filters keep their state in
 * globals, so a test first sets the stage's lists and the battle's mode, then resets or starts a
 * filter, and then draws frame by frame, since drawing or updating also moves time on.
 */
#include "stages/filters/filters.h"

#include "battle/scene.h"
#include "battle/scene/work.h"
#include "battle/setup.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "effects/shots/skeleton.h"
#include "net/match/match.h"
#include "post/depth_fog.h"
#include "stages/effects/stage_effects.h"
#include "stages/filters/blur.h"
#include "stages/filters/cross_fade.h"
#include "stages/filters/fog.h"
#include "stages/filters/haze.h"
#include "stages/filters/tint.h"
#include "stages/filters/warp.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/heap.h"
#include "sys/math/game_math.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "tests/stages/bare_stage.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_picture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

namespace {

constexpr u32 kGrey = 0x808080, kRed = 0x0000FF, kBlue = 0xFF0000;

// A place in the world is one on the screen.
class Filters : public testing::Test {
protected:
    explicit Filters(bool onCard = false)
    {
        // The game has to be started before anything below, as its heap holds the scene, the
        // camera and the stage.
        startGameWithPictures(onCard);
        gBtlScene = Heap_New<BtlSceneWork>();
        gBtlCam = Heap_New<BtlCamWork>();
        gBtlCam->current = gBtlCam->views;
        for (BtlCamView &view : gBtlCam->views) {
            Mtx_StoreIdentity(&view.view.view);
            Mtx_StoreIdentity(&view.view.worldToScreen);
        }
        gBtlCamView = &gBtlCam->views[0].view;
        Vu0Screen_LoadMtx(&gBtlCamView->worldToScreen);
        stage.emplace();
        // BareStage makes no limits, so they are added here.
        gBtlStage->limits = Heap_New<StgLimits>();
        gBtlStage->limits->top = -300.0_r;
        StgFx_Init();
    }

    static void split() { Battle_GetSetup()->splitScreen = 1; }

    // Gives a true value when the ripple was accepted. As the matrices are identities, x and y are
    // places on the screen.
    static i32 ripple(i32 actor, float x, float y, float seconds)
    {
        const ScrWarpReq request = {actor, {Real(x), Real(y), 10.0_r, 1.0_r}, Real(seconds), 10.0_r, 50.0_r, 5.0_r,
                                    0.5_r};
        return ScrWarp_Spawn(&request);
    }

    // Optional because a plain member would be built before the constructor's body has started the
    // game, and BareStage needs the heap.
    std::optional<BareStage> stage;
};

// How strong the tint over everything is after a frame.
i32 frontAlpha()
{
    StgTint_Update();
    const std::vector<u64> colours = valuesOf(drawnBy(StgTint_DrawFront), kGsRgbaq);
    StgTint_Release();
    // Alpha lies in bits 24 to 31 of the colour. A frame that sends no colour gives 0 as well, the
    // same as a fully black one, so a 0 needs a second check of whether the tint is on.
    return colours.empty() ? 0 : static_cast<i32>(colours[0] >> 24 & 0xFF);
}

// Returns the alpha of the last frame. The count must not be negative, or the loop would not stop
// at 0.
i32 alphaAfter(i32 frames)
{
    i32 alpha = 0;
    while (frames--)
        alpha = frontAlpha();
    return alpha;
}

TEST_F(Filters, APictureThatHasGoneBlackStaysBlack)
{
    StgTint_Start(kTintFrontBlack, 0, 1.0_r);
    // A second has 30 frames, and 128 leaves the picture as it is: 128 * 29 / 30 is 123 after the
    // first frame, 128 * 28 / 30 is 119 after the second.
    EXPECT_EQ(frontAlpha(), 123);
    gBattleWork.flags = BattleWork::kPaused;
    EXPECT_EQ(frontAlpha(), 119) << "also in a pause";
    // These 28 frames and the two above make up the full second.
    EXPECT_EQ(alphaAfter(28), 0);
    // Tells a black that is held from a frame in which nothing was drawn, which would also give 0.
    EXPECT_TRUE(StgTint_IsOn(kTintFrontBlack));
    StgTint_Start(kTintFrontBlack, 1, 0.5_r);
    // Half a second is 15 frames, after which the picture is back at full brightness and the tint
    // ends by itself.
    EXPECT_EQ(alphaAfter(15), 128);
    EXPECT_FALSE(StgTint_IsOn(kTintFrontBlack));
    EXPECT_EQ(frontAlpha(), 128);
}

// Moves the dark tint on by one frame and returns how strong it is, 0 being none. The packets of
// the draw are not looked at.
i32 darkness()
{
    StgTint_Update();
    drawnBy(StgTint_DrawBack);
    StgTint_Release();
    IVec4 colour;
    StgTint_GetDarkColor(&colour);
    return colour.w;
}

TEST_F(Filters, ADarkStageTurnsBackFromWhereItIs)
{
    static u8 colours[8] = {0, 0, 0, 0, 0, 0, 60, 60};
    // The list keeps only the address of the colours, so they have to outlive the frames that use
    // them.
    stage->set(kInfoTintColours, colours);
    StgTint_Start(kTintDark, 1, 1.0_r);
    EXPECT_EQ(darkness(), 0) << "there is nothing to fade out";
    StgTint_Start(kTintDark, 0, 1.0_r);
    for (i32 i = 0; i < 14; i++)
        darkness();
    // The fifteenth of 30 frames, so about halfway to the 60 in the list.
    EXPECT_EQ(darkness(), 29);
    // The scale matches 1 - 29 / 100.
    EXPECT_FLOAT_EQ(float(EftStage_GetTintScale()), 0.71f);
    gBattleWork.flags = BattleWork::kPaused;
    // Unlike the black in front, this tint waits while the battle is paused.
    EXPECT_EQ(darkness(), 29);
    gBattleWork.flags = 0;
    StgTint_Start(kTintDark, 1, 1.0_r);
    // Fading out goes on from 29 and not from the full 60, so the stage doesn't jump to its
    // darkest first.
    EXPECT_EQ(darkness(), 28);
    for (i32 i = 0; i < 30; i++)
        darkness();
    EXPECT_FALSE(StgTint_IsOn(kTintDark));
}

// Thin stripes, on the left near and on the right far away.
void drawStripes()
{
    // Stripes this thin change many pixels as soon as a filter shifts or softens them even
    // slightly.
    constexpr u32 kStripe = 2;
    Gfx_AddDefaultEnv();
    u64 *out = Dma_BeginDirect();
    for (u32 i = 0; i < 512 / kStripe; i++) {
        // Depth fills the upper half of the vertex, and a larger value is nearer. With 256
        // stripes, the first 128 are near, so the border lies at column 256.
        const u64 depth = u64{i < 256 / kStripe ? 0x100000u : 0x10u} << 32;
        Gif_PutRegisters(&out, true, {{kGsPrim, kGsSprite}, {kGsRgbaq, Gif_Rgbaq(i % 2 ? 0x80000000 : 0x80FFFFFF)}});
        // Two vertices follow for each sprite, its upper left and lower right corners, in
        // sixteenths of a pixel.
        Gif_PutListTag(&out, true, 1, {kGsXyz2, kGsXyz2});
        *out++ = depth | Gif_Xyz2(kScreenX + i * kStripe * 16, kScreenY);
        *out++ = depth | Gif_Xyz2(kScreenX + (i + 1) * kStripe * 16, kScreenY + 448 * 16);
    }
    Dma_EndDirect(out);
}

// Counts the pixels that differ in the columns from left up to, but not including, right.
u32 changes(const Screenshot &a, const Screenshot &b, u32 left, u32 right)
{
    u32 changed = 0;
    for (u32 y = 0; y < Screenshot::kHeight; y++) {
        for (u32 x = left; x < right; x++)
            changed += a.at(x, y) != b.at(x, y);
    }
    return changed;
}

class FiltersOnACard : public Filters {
protected:
    FiltersOnACard() : Filters(true) {}

    // The same stripes are drawn twice, once plain and once with the filter, which runs after
    // GfxDepthFog_Draw.
    static void expectOnlyFarChanges(void (*filter)())
    {
        const Screenshot plain = drawGameFrame(drawStripes);
        const Screenshot filtered = drawGameFrame([=] {
            drawStripes();
            GfxDepthFog_Draw();
            filter();
        });
        // The 16 columns on either side of the border at 256 are left out, since a softened edge
        // may reach across it.
        EXPECT_EQ(changes(plain, filtered, 0, 240), 0u);
        EXPECT_GT(changes(plain, filtered, 272, 512), 10000u);
    }
};

TEST_F(FiltersOnACard, FogSoftensAndHotAirBendsOnlyWhatIsFarAway)
{
    // The strength is 0 up to 100 and rises to 255 at 200, so the near half has to stay as it is.
    static StgFogBlock fog = {StgFogBlock::kEnabled, {{0, 0}, {100, 0}, {200, 255}}};
    stage->set(kInfoFog, &fog);
    static StgHazeBlock haze = {
        StgHazeBlock::kEnabled, kGfxPlain, {{0, 0}, {100, 0}, {200, 255}}, 20, 50, 100, 100, 1, {}, 1.0_r};
    stage->set(kInfoHaze, &haze);
    // The lists are put in place before the reset, here and in the tests below.
    StgFx_Reset();
    expectOnlyFarChanges(StgFog_Draw);
    expectOnlyFarChanges(StgHaze_DrawAll);
}

// Each has a colour of its own.
constexpr u32 kSquare = 32;
void drawSquares()
{
    Gfx_AddDefaultEnv();
    u64 *out = Dma_BeginDirect();
    for (u32 y = 0; y < Screenshot::kHeight; y += kSquare) {
        // Red holds half of x and green half of y, so that both fit into a byte. The square at
        // (64, 96) has red 32 and green 48.
        for (u32 x = 0; x < Screenshot::kWidth; x += kSquare)
            Gif_PutRegisters(&out, true,
                             {{kGsPrim, kGsSprite},
                              {kGsRgbaq, Gif_Rgbaq(0x80000000 | y / 2 << 8 | x / 2)},
                              {kGsXyz2, Gif_Xyz2(kScreenX + x * 16, kScreenY + y * 16)},
                              {kGsXyz2, Gif_Xyz2(kScreenX + (x + kSquare) * 16, kScreenY + (y + kSquare) * 16)}});
    }
    Dma_EndDirect(out);
}

TEST_F(FiltersOnACard, FogAndHotAirCopyEachPartToItsOwnPlace)
{
    static StgFogBlock fog = {StgFogBlock::kEnabled, {{0, 255}, {100, 255}, {200, 255}}};
    // The strength is full at every distance, but the two values that are 100 in the test above
    // are 0 here, so hot air copies without bending.
    static StgHazeBlock haze = {
        StgHazeBlock::kEnabled, kGfxPlain, {{0, 255}, {100, 255}, {200, 255}}, 20, 50, 0, 0, 1, {}, 1.0_r};
    stage->set(kInfoFog, &fog);
    stage->set(kInfoHaze, &haze);
    StgFx_Reset();
    const auto expectSquares = [](void (*filter)()) {
        const Screenshot picture = drawGameFrame([=] {
            drawSquares();
            GfxDepthFog_Draw();
            filter();
        });
        // Only the middle of each square is looked at, so softened borders don't matter.
        for (u32 y = kSquare / 2; y < Screenshot::kHeight; y += kSquare) {
            for (u32 x = kSquare / 2; x < Screenshot::kWidth; x += kSquare) {
                const u32 seen = picture.at(x, y);
                // At x = 80 the square begins at 64, so red should be 32. Neighbouring squares
                // differ by 16, far more than the 4 allowed, so a part copied to the wrong place
                // is noticed.
                ASSERT_NEAR(seen & 0xFF, (x - kSquare / 2) / 2, 4) << x << ", " << y;
                ASSERT_NEAR(seen >> 8 & 0xFF, (y - kSquare / 2) / 2, 4) << x << ", " << y;
            }
        }
    };
    expectSquares(StgFog_Draw);
    expectSquares(StgHaze_DrawAll);
    // Hot air is drawn again with two views, where each half has to copy from itself.
    split();
    expectSquares(StgHaze_DrawAll);
}

// The parameter chooses between one view and a split screen, so the same checks run on both.
class EvenPicture : public FiltersOnACard, public testing::WithParamInterface<i32> {
protected:
    EvenPicture()
    {
        if (GetParam())
            split();
    }

    // Copies of an even grey are the same grey wherever they are taken from inside the picture.
    // Each pixel of another colour therefore came from beside it, or was blended wrongly.
    static u32 changedBy(void (*filter)())
    {
        const Screenshot picture = drawGameFrame([=] {
            Gfx_ClearScreen(0, 0x80000000 | kGrey);
            GfxDepthFog_Draw();
            filter();
        });
        u32 changed = 0;
        for (u32 i = 0; i < Screenshot::kWidth * Screenshot::kHeight; i++)
            changed += picture.at(i % Screenshot::kWidth, i / Screenshot::kWidth) != kGrey;
        return changed;
    }
};

INSTANTIATE_TEST_SUITE_P(Screen, EvenPicture, testing::Values(0, 1),
                         [](const auto &info) { return info.param ? "Split" : "Whole"; });

// All of them draw copies over the picture, which must not show what lies beside them.
TEST_P(EvenPicture, StaysEvenUpToItsEdges)
{
    static StgFogBlock everywhere = {StgFogBlock::kEnabled, {{0, 255}, {100, 255}, {200, 255}}};
    stage->set(kInfoFog, &everywhere);
    StgFx_Reset();
    EXPECT_EQ(changedBy(StgFog_Draw), 0u);
    EXPECT_EQ(changedBy(StgHaze_DrawAll), 0u);
    // Both views get a blur in all four colours, so that the split screen has something to draw in
    // each half.
    for (i32 view = 0; view < 2; view++) {
        const Vec4 direction = {0.6_r, 0.5_r, 0.5_r, 0.0_r};
        StgBlur_SetScale(view, 2.0_r, 2.0_r, 2.0_r);
        StgBlur_SetCenter(view, &direction, 1);
        for (i32 colour = 0; colour < 4; colour++)
            StgBlur_SetColor(view, colour, 128, 128, 128, 128);
    }
    EXPECT_EQ(changedBy(StgBlur_DrawAll), 0u);
    // The ripples lie near the left edge, the middle and the right edge, and near the top and the
    // bottom, where their copies are most likely to reach out of the picture.
    for (const float x : {1800.f, 2040.f, 2290.f}) {
        ripple(0, x, 1840, 5);
        ripple(1, x, 2260, 5);
    }
    // Ripples spread with time, so several frames are checked. They last five seconds, or 150
    // frames, and are all still running.
    for (i32 i = 0; i < 8; i++)
        EXPECT_EQ(changedBy(ScrWarp_Update), 0u) << i;
}

TEST_F(FiltersOnACard, TheLineBetweenTwoHalvesStaysStraight)
{
    // The line covers columns 255 and 256, as the right end is not included.
    constexpr u32 kLeft = 255, kRight = 257;

    split();
    const auto draw = [](void (*filter)()) {
        return drawGameFrame([=] {
            Gfx_ClearScreen(0, 0x80000000 | kGrey);
            u64 *out = Dma_BeginDirect();
            Gif_PutRegisters(&out, true,
                             {{kGsPrim, kGsSprite},
                              {kGsRgbaq, Gif_Rgbaq(0x80000000)},
                              {kGsXyz2, Gif_Xyz2(kScreenX + kLeft * 16, kScreenY)},
                              {kGsXyz2, Gif_Xyz2(kScreenX + kRight * 16, kScreenY + 448 * 16)}});
            Dma_EndDirect(out);
            GfxDepthFog_Draw();
            filter();
        });
    };
    // The empty filter keeps everything else the same, GfxDepthFog_Draw too, so a difference comes
    // from the filter alone.
    const Screenshot plain = draw([] {});
    // Makes sure that the black line is there at all; otherwise the comparisons would pass on an
    // even picture.
    EXPECT_EQ(plain.at(kLeft, 100), 0u);
    for (i32 i = 0; i < 5; i++)
        EXPECT_EQ(changes(plain, draw(StgHaze_DrawAll), 0, 512), 0u);
    // One ripple on each side of the middle, close enough for both to reach the line.
    ripple(0, 2040, 2000, 5);
    ripple(1, 2060, 2100, 5);
    for (i32 i = 0; i < 8; i++)
        EXPECT_EQ(changes(plain, draw(ScrWarp_Update), 0, 512), 0u) << i;
}

TEST_F(Filters, HotAirWandersAndRestsInAPause)
{
    static StgHazeBlock haze = {
        StgHazeBlock::kEnabled, kGfxPlain, {{0, 0}, {100, 0}, {200, 255}}, 20, 50, 100, 100, 3, {}, 0.5_r};
    stage->set(kInfoHaze, &haze);
    StgFx_Reset();
    // The two draws happen in this order, so the second one is a frame later than the first.
    const std::vector<u64> first = drawnBy(StgHaze_DrawAll), second = drawnBy(StgHaze_DrawAll);
    EXPECT_NE(first, second);
    gBattleWork.flags = BattleWork::kPaused;
    // The packets match the last frame before the pause, so the movement stands still and does not
    // start over.
    EXPECT_EQ(drawnBy(StgHaze_DrawAll), second);
    gBattleWork.flags = 0;

    // What a file must not ask for.
    for (const u8 columns : {0, 1, 3, 255}) {
        // The stage holds the address of this block, so the changes reach it without another
        // set(). Nothing is compared: the draws only have to come to an end.
        haze.columns = haze.rows = columns;
        haze.interval = 0;
        split();
        StgFx_Reset();
        drawnBy(StgHaze_DrawAll);
    }
}

TEST_F(Filters, ATeamBattleBlursForWhomOneWatches)
{
    constexpr i32 kDashes = 3;

    sTagLocal = 1;
    TagBattle_ResetPairs();
    // The blur belongs to fighter 3, so it shows only while the view is on him.
    StgBlur_SetColor(kDashes, 2, 128, 128, 128, 64);
    for (const i32 watched : {0, kDashes}) {
        sTagTestView = watched;
        EXPECT_EQ(drawnBy(StgBlur_DrawAll).empty(), watched != kDashes);
    }
}

TEST_F(Filters, HalvesShowOnlyWhatTheirOwnFightersCause)
{
    split();
    sTagLocal = 1;
    TagBattle_ResetPairs();
    for (i32 fighter = 0; fighter < 3; fighter++) {
        // Clears the ripple of the fighter before, which would otherwise be drawn in this round
        // too.
        ScrWarp_Reset();
        EXPECT_TRUE(ripple(fighter, 2000, 2000, 1));
        // The third fighter's ripple is accepted but belongs to neither half, so nothing is drawn
        // for it.
        EXPECT_EQ(drawnBy(ScrWarp_Update).empty(), fighter == 2);
        // BtlScene_IsCharInView asks for the scene's current view, so the loop counts with that
        // field itself.
        for (gBtlScene->view = 0; gBtlScene->view < 2; gBtlScene->view++)
            EXPECT_EQ(BtlScene_IsCharInView(fighter), fighter == gBtlScene->view);
    }
}

TEST_F(Filters, AShotBlursOnlyWhileItShould)
{
    // These live outside the loop because the call changes them through pointers: the second round
    // ends what the first has begun.
    i32 isOn = 0;
    Real strength = 0.0_r;
    Vec4 direction = {0.0_r, 0.0_r, 1.0_r, 0.0_r};
    StgBlur_SetColor(0, 2, 128, 128, 128, 64); // his dash
    for (const i32 stops : {0, 1}) {
        EftShot_UpdateBlur({0, 0, stops, 32, 64}, &isOn, &strength, &direction);
        // Once the shot stops its blur, the colour set for the dash is not drawn either.
        EXPECT_EQ(drawnBy(StgBlur_DrawAll).empty(), stops != 0);
    }
}

TEST_F(Filters, ABlurStreaksAwayFromItsCentre)
{
    EXPECT_TRUE(drawnBy(StgBlur_DrawAll).empty());
    // The colours go to view 1, which doesn't exist until the screen is split, so nothing may be
    // drawn yet.
    StgBlur_SetColor(1, 3, 128, 128, 128, 128);
    StgBlur_SetColor(1, 2, 128, 128, 128, 64);
    EXPECT_TRUE(drawnBy(StgBlur_DrawAll).empty()) << "the other view's";

    split();
    const std::vector<u64> packets = drawnBy(StgBlur_DrawAll);
    const std::vector<u64> frames = valuesOf(packets, kGsFrame_1), scissors = valuesOf(packets, kGsScissor_1);
    // The register holds the buffer's width in units of 64 pixels from bit 16 on, so 4 means 256
    // pixels, half a screen.
    EXPECT_EQ(std::ranges::count(frames, 4 << 16 | 364), 2) << "three passes end in the second buffer";
    // The right half begins at 257 and is 255 wide, ending at 512. Column 256 stays free for the
    // line between the halves.
    EXPECT_NE(std::ranges::find(scissors, Gfx_Scissor(257, 0, 255, 448)), scissors.end());
}

TEST_F(Filters, RipplesRunOutAndNeverBeginBehindTheCamera)
{
    // Draws until a frame is empty and returns how many were not. The limit of 100 turns a ripple
    // that doesn't end into a failed check instead of a test that hangs.
    const auto framesOfRipple = [] {
        i32 frames = 0;
        while (frames < 100 && !drawnBy(ScrWarp_Update).empty())
            frames++;
        return frames;
    };
    EXPECT_EQ(framesOfRipple(), 0);
    ASSERT_TRUE(ripple(0, 2000, 2000, 0.5f));
    // Half a second is 15 frames, and the fifteenth is already empty.
    EXPECT_EQ(framesOfRipple(), 14);
    // This place lies left of the picture, so the ripple does not show even for one frame.
    ripple(0, 1700, 2000, 0.5f);
    EXPECT_EQ(framesOfRipple(), 0);
    sMode = kHost;
    // Two players online must draw the same random numbers, but may hold different numbers of
    // ripples. Starting one, or being refused, must therefore leave the generator as it was.
    const u32 numbers = gPortVu0R.bits();
    for (i32 i = 0; i < 10; i++)
        EXPECT_TRUE(ripple(0, 2000, 2000, 0.5f));
    // Ten ripples are the most at one time; the eleventh is refused.
    EXPECT_FALSE(ripple(0, 2000, 2000, 0.5f));
    EXPECT_EQ(gPortVu0R.bits(), numbers) << "the other player may see fewer";
    sMode = kOffline;
    // The reset removes all ten at once, long before their time is over.
    StgFx_Reset();
    EXPECT_EQ(framesOfRipple(), 0);
}

Screenshot drawOverlayOn(u32 colour)
{
    return drawGameFrame([=] {
        Gfx_ClearScreen(0, 0x80000000 | colour);
        StgFx_DrawOverlay();
    });
}

TEST_F(Filters, TheLastPictureFadesOutOverTheNextOne)
{
    const i32 room = Heap_GetFreeSize();
    // The red picture has to be drawn before the capture is asked for, as it is the one that fades
    // out over the blue.
    drawOverlayOn(kRed);
    ScrXfade_RequestCapture();
    ScrXfade_Start(1, 1.0_r);
    const Screenshot first = drawOverlayOn(kBlue);
    // After one of 30 frames, 123 of 128 parts are still red, about 245, and 5 are blue, about 9.
    // The rows are the top, the bottom and both sides of the middle, so a copy made in pieces
    // would show a gap.
    for (const u32 y : {0, 223, 224, 447}) {
        EXPECT_NEAR(static_cast<i32>(first.at(300, y) & 0xFF), 255 * 123 / 128, 2) << y;
        EXPECT_NEAR(static_cast<i32>(first.at(300, y) >> 16), 255 * 5 / 128, 2) << y;
    }
    EXPECT_TRUE(ScrXfade_IsActive());
    for (i32 i = 0; i < 28; i++)
        drawOverlayOn(kBlue);
    // 29 frames have been drawn; the thirtieth shows only blue and ends the fade.
    EXPECT_TRUE(ScrXfade_IsActive());
    EXPECT_EQ(drawOverlayOn(kBlue).at(300, 200), kBlue);
    EXPECT_FALSE(ScrXfade_IsActive());
    // The captured picture is given back when the fade ends.
    EXPECT_EQ(Heap_GetFreeSize(), room);

    // Without a picture, and without memory for one.
    ScrXfade_Start(0, 1.0_r);
    EXPECT_EQ(drawOverlayOn(kBlue).at(300, 200), kBlue);
    // Each round takes all but about 450000 bytes of the largest free block, until no block larger
    // than 500000 is left.
    while (Heap_GetLargestFree() > 500000)
        Heap_Alloc(Heap_GetLargestFree() - 450000, 32, 0, 0);
    ScrXfade_Start(1, 1.0_r);
    EXPECT_EQ(drawOverlayOn(kBlue).at(300, 200), kBlue);
    // A fade that gets no memory for its picture is dropped, and the next picture shows at once.
    EXPECT_FALSE(ScrXfade_IsActive());
}

TEST_F(Filters, NothingIsDrawnWhileTheStageIsExchanged)
{
    // The tint gives the passes something to draw, so that empty packets can only come from the
    // switch.
    StgTint_Start(kTintFrontBlack, 0, 1.0_r);
    StgFx_SetDisabled(1);
    for (void (*pass)() : {StgFx_DrawPre, StgFx_DrawPreNoCheck, StgFx_DrawPost, StgFx_DrawOverlay})
        EXPECT_TRUE(drawnBy(pass).empty());
    // The reset also lifts the switch, as the next check shows.
    StgFx_Reset();
    EXPECT_FALSE(drawnBy(StgFx_DrawPre).empty());
}

} // namespace
