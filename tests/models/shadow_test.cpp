/*
 * Checks the two kinds of shadow, flat and projected on ground triangles, together with the search
 * for that ground, the pool of shadow records and the packets. The fixture hangs a ball over the
 * ground and gives its object a record; the pool must be set up before that record is taken.
 * Drawing tests compare pixels with the grey background, the others read the records or the packet
 * words. Flags decide which kind is drawn, and kCastsShadow whether there is one at all.
 */
#include "models/shadow.h"

#include "battle/battle.h"
#include "models/draw.h"
#include "objects/record_pools.h"
#include "objects/screen_passes.h"
#include "objects/work.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "tests/models/model_scene.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_picture.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr u32 kGrey = 0x808080;

class Shadows : public testing::Test {
protected:
    Shadows()
    {
        startGameWithPictures();
        BtlObj_InitDraw();
        scene = new ModelScene(ModelWriter().ball(0, {0, 0, 0}, 12));
        ObjShadow_InitPool();
        // Y points down: the ball of radius 12 now ends at -4, just above the ground at 0.
        scene->moveNode(0, {0, -16, 0});
        scene->look({0, -40, -60}, {0, 0, 0});
        object()->shadow = BtlObjPool_AllocShadow();
    }
    BtlObj *object() { return scene->object(); }

    void setFlags(u32 flags) { object()->flags = BtlObj::kShown | BtlObj::kPlainColour | flags; }

    Screenshot draw()
    {
        return drawGameFrame([] {
            Gfx_AddDefaultEnv();
            Dma_AddFillRect(1792, 1824, 512, 448, 0x80000000 | kGrey);
            BtlObjDraw_DrawShadows(1);
        });
    }

    // The ground below the object, in two triangles.
    void addGround()
    {
        const auto point = [](float x, float z) { return Vec4{Real(x), 0.0_r, Real(z), 1.0_r}; };
        const Vec4 up = {0.0_r, -1.0_r, 0.0_r, 0.0_r};
        ObjShadow *shadow = object()->shadow;
        // The two triangles share the diagonal from (-40, -40) to (40, 40) and together make a
        // square of 80 by 80.
        shadow->triangles[0] = {{point(-40, -40), point(40, -40), point(40, 40)}, up};
        shadow->triangles[1] = {{point(-40, -40), point(-40, 40), point(40, 40)}, up};
        shadow->count = 2;
        shadow->strength = 1.0_r;
        shadow->light = {0.0_r, -1.0_r, 0.0_r, 1.0_r};
    }

    ModelScene *scene;
};

TEST_F(Shadows, FallFlatOnTheGround)
{
    setFlags(BtlObj::kFlatShadow);
    EXPECT_EQ(draw().at(256, 224), kGrey); // it casts none at all
    setFlags(BtlObj::kFlatShadow | BtlObj::kCastsShadow);
    const Screenshot picture = draw();
    // The exact shade does not matter here, just that something darkened or changed the grey.
    EXPECT_NE(picture.at(256, 210), kGrey);
    EXPECT_EQ(picture.at(256, 100), kGrey);
    EXPECT_EQ(picture.at(256, 300), kGrey);
}

TEST_F(Shadows, AreProjectedOnTheTrianglesBelow)
{
    setFlags(BtlObj::kProjectedShadow | BtlObj::kCastsShadow);
    EXPECT_EQ(draw().at(256, 232), kGrey); // no ground yet
    addGround();
    const Screenshot picture = draw();
    EXPECT_NE(picture.at(256, 232), kGrey);
    EXPECT_EQ(picture.at(256, 160), kGrey);
    EXPECT_EQ(picture.at(150, 232), kGrey);

    // With both kinds there is only the flat one.
    setFlags(BtlObj::kProjectedShadow | BtlObj::kFlatShadow | BtlObj::kCastsShadow);
    BtlObjLight_Get()->half = {0.0_r, 1.0_r, 0.0_r, 1.0_r};
    // Without triangles the projected kind draws nothing, as the first check showed, so a changed
    // pixel must come from the flat one.
    object()->shadow->count = 0;
    EXPECT_NE(draw().at(256, 232), kGrey);
}

TEST_F(Shadows, KeepTheirGroundWhileTheBattleIsPaused)
{
    setFlags(BtlObj::kProjectedShadow);
    addGround();
    const u8 packet = object()->shadow->projection->packet;
    Battle_GetWork()->flags = BattleWork::kPaused;
    // While paused, the two triangles stay; the next update searches afresh, drops them and moves
    // on to another packet.
    ObjShadow_Update(object());
    EXPECT_EQ(object()->shadow->count, 2);
    Battle_GetWork()->flags = 0;
    ObjShadow_Update(object());
    EXPECT_EQ(object()->shadow->count, 0);
    EXPECT_NE(object()->shadow->projection->packet, packet);

    object()->shadow = nullptr; // the pool has fewer records than there are objects
    // The test passes if this returns; there is no record to compare.
    ObjShadow_Update(object());
}

TEST_F(Shadows, SearchTheGroundRoundTheObject)
{
    struct Case {
        i32 split;
        float height;
        i32 fallsDown;
        float half;
    };
    object()->bounds = {{-10.0_r, -20.0_r, -10.0_r}, {10.0_r, 0.0_r, 10.0_r}};
    // A height of 50 still counts as near the ground and 51 as falling. The box reaches 13 beyond
    // the bounds in the first case and 1 in the second, and a split screen takes the small one at
    // every height tried.
    for (const Case &c : {Case{0, 18, 0, 23}, Case{0, 50, 0, 23}, Case{0, 51, 1, 11}, Case{1, 18, 1, 11}}) {
        Battle_GetSetup()->splitScreen = c.split;
        object()->body.height = Real(c.height);
        ColBox box;
        EXPECT_EQ(ObjShadow_GetBox(&box, object()), c.fallsDown);
        EXPECT_NEAR(static_cast<float>(box.max.x), c.half, 0.001f);
        EXPECT_EQ(box.min.y, -20.0_r);
    }
}

TEST(ShadowPool, GivesItsMemoryBack)
{
    Heap_Init();
    gBtlObjWork = Heap_New<BtlObjWork>();
    // Measured after the work is allocated, so that only the pool's own memory is compared.
    const i32 before = Heap_GetUsedSize();
    ObjShadow_InitPool();
    EXPECT_EQ(BtlObjPool_GetShadows()->free.count, 5);
    ObjShadow_TermPool();
    EXPECT_EQ(Heap_GetUsedSize(), before);
}

TEST(ShadowPacket, HoldsSeventeenTrianglesInABatch)
{
    Heap_Init();
    const struct {
        i32 triangles, batches;
    } cases[] = {{0, 0}, {1, 1}, {17, 1}, {18, 2}, {128, 8}};
    // The batches are the count divided by 17 and rounded up: 18 needs 2, and 128 needs 8 because
    // 7 * 17 is 119.
    static const ColTri triangles[128] = {};
    const Vec4 colour = {};
    for (const auto &c : cases) {
        const i32 size = ObjShadow_CalcPacketWords(c.triangles);
        auto *packet = Heap_New<u32>(static_cast<u32>(size));
        ObjShadow_BuildPacket(packet, c.triangles, triangles, &colour);
        EXPECT_EQ(std::count(packet, packet + size, 0x17000000u), c.batches + 1) << c.triangles;
        // The size is in words, four to a quadword. The first tag counts neither itself nor the
        // closing quadword, hence the 2.
        EXPECT_EQ(packet[0], 0x60000000u + static_cast<u32>(size) / 4 - 2);
        EXPECT_EQ(packet[size - 4], 0x70000000u);
    }
}

} // namespace
