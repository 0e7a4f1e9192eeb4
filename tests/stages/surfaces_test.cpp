/*
 * Checks how a stage's water is drawn and how it flows, on a small stage written in memory.
 * writeSea makes the bytes, begin loads them, starts the scene and places the camera, and look
 * runs one update and counts lit pixels. The tests judge the picture by such counts or by single
 * pixels, and read gEftSurf for the state that moves. Bytes that a test wants to change must be
 * changed before begin, which hands them to the loader.
 */
#include "stages/effects/surfaces/block.h"

#include "battle/scene.h"
#include "battle/work.h"
#include "stages/model.h"
#include "sys/files/common.h"
#include "tests/disc/lake.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"

namespace {

// Nothing but water.
Bytes writeSea(i32 frames, float reach = 400)
{
    StageWriter stage;
    stage.texture(Canvas(64, 64));
    addLake(&stage, {.height = 0, .reach = reach, .shore = 66, .sun = {0, -1, 0}});
    // The count is just tested for zero: 8 leaves the lake as addLake wrote it, while 0 gives
    // member 10 nothing but 64 zero bytes.
    if (!frames)
        stage.member(10, Bytes().zeros(64));
    return stage.write({1, {}, {}, {}, {0, -1, 0}});
}

class Surfaces : public ShotScene {
protected:
    static void begin(const Bytes &stage)
    {
        loadStageFile(stage);
        StgModel_InitStage();
        BtlScene_Init(kLayerStage);
        lookFrom({0, -60, -200}, {0, 0, 0});
    }

    static u32 look()
    {
        BtlScene_Update();
        return countLitPixels(draw());
    }
};

TEST_F(Surfaces, WaterShinesAndFlowsUntilAPause)
{
    begin(writeSea(8));
    EXPECT_GT(look(), 20000u);
    // A reference into the live work, so foam.s shows the new value after each update, while
    // before keeps a copy.
    const SurfMesh &foam = gEftSurf->meshes[1];
    const Real before = foam.s;
    for (i32 i = 0; i < 40; i++)
        BtlScene_Update();
    EXPECT_GT(foam.s, before);
    EXPECT_NE(gEftSurf->frame, 0);

    gBattleWork.flags |= BattleWork::kPaused;
    // Copied after the flag is set and before another update, so that any movement in the ten
    // updates that follow is one made in the pause.
    const Real now = foam.s;
    const i32 frame = gEftSurf->frame;
    EXPECT_GT(look(), 20000u);
    for (i32 i = 0; i < 9; i++)
        BtlScene_Update();
    EXPECT_EQ(foam.s, now);
    EXPECT_EQ(gEftSurf->frame, frame);
}

TEST_F(Surfaces, LargeTrianglesReachFromTheCameraToTheHorizon)
{
    // Rows are sampled at 5, 15, 25 and so on, so 165 must be black and 175 lit across the width.
    // Row 190, just under the horizon, is then checked at every column: a gap or a wrongly cut
    // triangle there would show as a bright pixel.
    constexpr u32 kHorizon = 170, kShines = kHorizon + 20, kDull = 80;
    begin(writeSea(8, 6000));
    lookFrom({130, -60, -200}, {30, -30, 0});
    BtlScene_Update();
    const Screenshot picture = draw();
    for (u32 y = 5; y < Screenshot::kHeight; y += 10) {
        for (u32 x = 0; x < Screenshot::kWidth; x += 16)
            EXPECT_EQ((picture.at(x, y) & 0xFFFFFF) != 0, y > kHorizon) << x << " " << y;
    }
    for (u32 x = 0; x < Screenshot::kWidth; x++)
        EXPECT_LT(picture.at(x, kShines) >> 8 & 0xFF, kDull) << "the view's edges cut triangles there: " << x;
}

TEST_F(Surfaces, StayInTheirHalfOfASharedScreen)
{
    begin(writeSea(8));
    BtlScene_Update();
    View *view = lookFrom({0, -60, -200}, {0, 0, 0});
    // The layout changes the view that lookFrom has set up, so its matrices must be worked out
    // again before drawing.
    View_InitLayout(view, kViewRightHalf);
    View_UpdateMatrices(view, &view->eye);
    const Screenshot picture = draw();
    for (u32 x = 4; x < Screenshot::kWidth; x += 8)
        EXPECT_EQ((picture.at(x, 300) & 0xFFFFFF) != 0, x >= Screenshot::kWidth / 2) << x;
}

TEST_F(Surfaces, WithoutPicturesOfItsNormalsNothingShines)
{
    begin(writeSea(0));
    const u32 foam = look();
    EXPECT_GT(foam, 0u);
    // Full water exceeds 20000 in the other tests, so staying below means that the shine is
    // missing while the foam is still drawn.
    EXPECT_LT(foam, 20000u);
}

// Where the first mesh stands in a file.
std::size_t findWater(const Bytes &file)
{
    // The file starts with a table of 4-byte offsets. Entry 13, at byte 52, leads to the surfaces,
    // where one SurfLook and one SurfSet stand before the first mesh.
    constexpr i32 kSurfaces = 13;
    u32 member;
    std::memcpy(&member, file.data() + 4 * kSurfaces, sizeof member);
    return member + sizeof(SurfLook) + sizeof(SurfSet);
}

TEST_F(Surfaces, AFileWithoutItsTrianglesEndsTheProgram)
{
    Bytes file = writeSea(8);
    file.set(findWater(file) + offsetof(SurfMesh, count), 0x7FFFFFF);
    // EXPECT_EXIT runs begin in a child process, so the exit with code 2 doesn't end the other
    // tests.
    EXPECT_EXIT(begin(file), testing::ExitedWithCode(2), "");
}

TEST_F(Surfaces, WhatShinesNeedsNoImageOfItsOwn)
{
    Bytes file = writeSea(8);
    // Must pass the same bound as untouched water, so an image of -1 may cost nothing of the
    // shine.
    file.set(findWater(file) + offsetof(SurfMesh, image), i32{-1});
    begin(file);
    EXPECT_GT(look(), 20000u);
}

} // namespace
