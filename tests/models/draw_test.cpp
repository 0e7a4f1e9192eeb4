/*
 * Draws small ball models through the game's own drawing code and checks the result in two ways.
 * Tests of looks build a ModelScene, change its object, and read pixels from the Screenshot of one
 * frame. Tests of order and of register values catch the packets with drawnBy and look through
 * them instead. The fixture has to start the game before a scene exists, because the scene
 * allocates on the game's heap. The texture test at the end needs no scene and rewrites a few
 * words made by hand.
 */
#include "models/draw.h"

#include "actions/parameters.h"
#include "console/seam.h"
#include "models/textures.h"
#include "objects/screen_passes.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "tests/models/model_scene.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_picture.h"

#include <gtest/gtest.h>

namespace {

// Blue is the highest byte and red the lowest: 0x283CDC is 220, 60, 40, the ground of the scene's
// striped texture, and 0x3CDCFA is 250, 220, 60, its band.
constexpr u32 kGrey = 0x808080, kRed = 0x283CDC, kYellow = 0x3CDCFA;

class ModelDrawing : public testing::Test {
protected:
    ModelDrawing()
    {
        startGameWithPictures();
        BtlObj_InitDraw();
    }

    static Screenshot draw()
    {
        return drawGameFrame([] {
            Gfx_AddDefaultEnv();
            // Covers the whole picture before the objects are drawn, so a pixel that is still
            // kGrey was left alone by the model.
            Dma_AddFillRect(1792, 1824, 512, 448, 0x80000000 | kGrey);
            BtlObjDraw_Draw();
        });
    }
};

TEST_F(ModelDrawing, ABallIsTexturedAndShadedBelow)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12));
    const Screenshot picture = draw();
    EXPECT_EQ(picture.at(256, 160), kRed);
    EXPECT_EQ(picture.at(256, 224), kYellow);
    // From 220, 60, 40 this leaves 130, 0, 0, as green and blue stop at zero instead of wrapping.
    EXPECT_EQ(picture.at(256, 304), 0x000082u); // less 90, 90 and 60
    EXPECT_EQ(picture.at(256, 340), kGrey);
    EXPECT_EQ(picture.at(150, 224), kGrey);
}

TEST_F(ModelDrawing, PartsFollowTheirNodesAndDisappearWithThem)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12).ball(7, {0, 0, 0}, 6));
    // Both balls start at the origin, the small one inside the large one; 25 is more than 12 + 6,
    // so it now stands clear.
    scene.moveNode(7, {25, 0, 0});
    EXPECT_EQ(draw().at(410, 224), kYellow);
    scene.object()->nodes[7]->isShown = 0;
    EXPECT_EQ(draw().at(410, 224), kGrey);
}

TEST_F(ModelDrawing, APaletteTakesTheColoursOfFadesTintsAndFlashes)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12));
    BtlObj *object = scene.object();
    BtlObjFlash flash = {{255.0_r, 255.0_r, 255.0_r, 128.0_r}, 0.0_r, 0.0_r};
    static BtlCharWork *const work = Heap_New<BtlCharWork>();
    object->work = work;
    BtlObjFlash *const kept = &work->flash;

    flash.time = 0.2_r;
    *kept = flash;
    EXPECT_EQ(draw().at(256, 224), 0xFFFFFFu);
    flash.time = 0.4_r; // no flash is stronger than the full colour
    *kept = flash;
    EXPECT_EQ(draw().at(256, 224), 0xFFFFFFu);

    flash.time = 0.0_r;
    // Each channel goes 70/128 of the way and is cut to a whole number: 250 to 252, 220 to 136, 60
    // to 82, which is 0x5288FC.
    flash.fade = 1.0_r; // 70 of 128 parts of 255, 68, 102
    *kept = flash;
    EXPECT_EQ(draw().at(256, 224), 0x5288FCu);

    flash.fade = 0.0_r;
    *kept = flash;
    object->flags |= BtlObj::kTinted;
    object->tint = {0.0_r, 0.0_r, 255.0_r};
    // The tint is added, not mixed in: 255 * 64 / 128 gives 127, or 0x7F, on top of the blue,
    // while red and green stay as they were.
    object->tintStrength = 64.0_r;
    EXPECT_EQ(draw().at(256, 224), 0x3CDCFAu + 0x7F0000u);
}

TEST_F(ModelDrawing, TheFirstOfSeveralLightsCounts)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12));
    const auto blending = [&](u32 lights) {
        scene.object()->view->flags = BtlObj::kShown | lights;
        return valuesOf(drawnBy([&] { ObjDraw_SetLight(scene.object(), scene.object()->view); }), kGsAlpha_2).at(0);
    };
    // The low byte selects the GS blending: 0x62 subtracts the source, scaled by the fixed 0x80
    // that counts as one, and 0x48 adds the source times its alpha. So kFades goes before kBlack,
    // and kBlack before kPlainColour.
    constexpr u64 kTakesAway = 0x8000000062, kAdds = 0x8000000048;
    EXPECT_EQ(blending(BtlObj::kBlack | BtlObj::kFades), kAdds);
    EXPECT_EQ(blending(BtlObj::kBlack | BtlObj::kPlainColour), kTakesAway);
}

TEST_F(ModelDrawing, WhatIsSeenThroughIsColouredByItsNumber)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12));
    static BtlParamBlock *const parameters = Heap_New<BtlParamBlock>();
    parameters->auraKind = 3;
    scene.object()->files.parameters = parameters;
    // kOpaque is set too, yet the grey must show through: kSeenThrough has precedence.
    scene.object()->view->flags = BtlObj::kShown | BtlObj::kOpaque | BtlObj::kSeenThrough;
    const Screenshot picture = draw();
    EXPECT_EQ(picture.at(256, 224), 0x5050AFu); // grey, and 48 of 128 parts red
    EXPECT_EQ(picture.at(256, 340), kGrey);
}

TEST_F(ModelDrawing, TheLastPartIsDrawnWithItsOwnAlpha)
{
    ModelScene scene(ModelWriter().ball(51, {0, 0, 0}, 6).ball(0, {0, 0, 0}, 12));
    BtlObj *object = scene.object();
    const auto calls = [&](bool isSeenThrough) {
        const std::vector<u64> packets =
            drawnBy([&] { ObjDraw_DrawParts(object, object->view, kDrawLit, 0, 0, isSeenThrough); });
        std::vector<u32> meshes;
        // A packet is a row of 128-bit units, two values each. A DMA call tag has its kind and
        // size in the low half and the called address in the high half, so this lists the meshes
        // in drawing order.
        for (std::size_t i = 0; i < packets.size(); i += 2) {
            if ((packets[i] & 0xFFFFFFFF) == 0x50000023)
                meshes.push_back(static_cast<u32>(packets[i] >> 32));
        }
        EXPECT_EQ(valuesOf(packets, kGsFrame_1).size(), isSeenThrough ? 0u : 2u);
        return meshes;
    };
    // The part that stands first in the model is the one expected last in both lists.
    const u32 last = Ref(object->parts->mesh).address(), other = Ref(object->parts->following()->mesh).address();
    EXPECT_EQ(calls(false), (std::vector{other, last}));
    EXPECT_EQ(calls(true), (std::vector{other, last}));
}

// A triangle from the node's place to the corners of a square, and one that leaves the drawing space.
void addSeams(ModelScene *scene)
{
    struct Seams {
        ModelSeams table;
        SeamVertex vertices[4];
        ModelSeamTriangle triangles[2];
    };
    auto *seams = Heap_New<Seams>();
    const float corners[4][2] = {{-10, 0}, {10, 0}, {0, 10}, {0, 5000}};
    for (u32 i = 0; i < 4; i++)
        seams->vertices[i].position = {Real(corners[i][0]), Real(corners[i][1]), 0.0_r, 1.0_r};
    seams->triangles[0] = {{0, 1, 2}, 0, {}};
    seams->triangles[1] = {{0, 1, 3}, 0, {}};
    ModelHeader *model = scene->object()->model;
    // The model's tables are found by their byte distance from its header. The distance is signed,
    // so the seams may lie on either side of it in the heap.
    const auto from = [model](const void *data) {
        return static_cast<i32>(Ref(static_cast<const u8 *>(data)).address() - Ref(model).address());
    };
    seams->table = {4, 2, from(seams->vertices), from(seams->triangles)};
    model->seams = from(&seams->table);
}

TEST_F(ModelDrawing, SeamsLeaveOutWhatTheConsoleCannotDraw)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 1));
    addSeams(&scene);
    const BtlObj *object = scene.object();
    const std::vector<u64> packets = drawnBy([&] {
        ObjSeam_Transform(object, object->view);
        ObjSeam_Draw(object, object->view);
    });
    constexpr u64 kVertices = kGsSt | kGsRgbaq << 4 | kGsXyzf2 << 8;
    std::vector<u64> loops;
    for (std::size_t i = 0; i + 1 < packets.size(); i += 2) {
        // The top four bits of a GIF tag hold the number of registers per loop and the low fifteen
        // the loops, here one for each vertex. Two batches of three are one triangle drawn twice;
        // the one reaching to 5000 adds nothing.
        if (packets[i + 1] == kVertices && packets[i] >> 60 == 3)
            loops.push_back(packets[i] & 0x7FFF);
    }
    EXPECT_EQ(loops, (std::vector<u64>{3, 3}));
    EXPECT_EQ(valuesOf(packets, kGsTex0_1).size(), 1u);
    // 0x3D40 is 15680, the glowImageBlock that ModelScene gives the model.
    EXPECT_EQ(valuesOf(packets, kGsTex0_2)[0] & 0x3FFF, 0x3D40u);
}

TEST(ModelTextures, ArePackedIntoTheirSlot)
{
    Heap_Init();
    constexpr MdlTexPlaces kPlaces = {13440, 15360, 15680, 15616};
    auto *mesh = Heap_New<u32>(32);
    const auto put = [mesh](u32 at, u32 image, u32 clut) {
        mesh[at] = 0x6C058000;
        mesh[at + 5] = image;
        mesh[at + 6] = clut << 5;
    };
    const auto placeOf = [mesh](u32 at) { return std::pair(mesh[at] & 0x3FFF, mesh[at + 1] >> 5 & 0x3FFF); };
    mesh[30] = 0x70000000;

    put(0, 100, 7);
    put(12, 164, 5);
    // The last two arguments cap the lowest image and palette found. With a huge cap the chain's
    // own minimum counts: image 164 lies 64 above 100 and lands on 13440 + 64, palette 7 lies 2
    // above 5 and lands on 15362.
    MdlTex_RebaseChain(1, mesh, kPlaces, 0x7FFFFFFF, 0x7FFFFFFF);
    EXPECT_EQ(placeOf(5), std::pair(13440u, 15362u));
    EXPECT_EQ(placeOf(17), std::pair(13504u, 15360u));
    EXPECT_EQ(placeOf(9), std::pair(15680u, 15616u));

    // The mouths' textures lie among the model's own.
    put(0, 100, 7);
    put(12, 164, 5);
    // The numbers had to be put back, as the first pass replaced them. With a cap of 0 nothing is
    // subtracted: 13440 + 100 and 15360 + 7.
    MdlTex_RebaseChain(1, mesh, kPlaces, 0, 0);
    EXPECT_EQ(placeOf(5), std::pair(13540u, 15367u));
}

} // namespace
