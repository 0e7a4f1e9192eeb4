// What moves how between two ticks.
#include "gs/draw/effects.h"
#include "gs/interpolation/statistics.h"
#include "gs/window/video.h"
#include "tests/gs/gif_packet.h"
#include "tests/gs/interpolation/smooth_motion.h"

#include <gmock/gmock.h>

#include <cmath>
#include <span>

using testing::FloatNear;
using testing::Pointwise;

namespace {

// Half way between these two is position (-0.5, 2, -9) with a turn of 0.05, which tests below use
// as the expected camera.
constexpr Camera kHere = {{-1, 2, -9}};
constexpr Camera kThere = {{0, 2, -9}, 0.1f};

// A still background. Tests draw it first, so that what they examine comes last in the frame,
// where lastSprite() and blocks.back() look.
void scenery(Stage &stage)
{
    stage.floor();
    stage.box({2, 0, -2}, 0, 0x80E02020);
    stage.box({3, 0, 4}, 0, 0x80E020E0);
}

struct Sprite {
    // A sprite is recorded as two triangles.
    static constexpr u32 kVertices = 6;
    float x, y;
};

// The place of the 2D art that was drawn last.
Sprite lastSprite(const RecordedFrame &frame)
{
    // The frame needs at least six vertices, because this subtraction is unsigned and would wrap,
    // and the sprite must be the last thing drawn.
    const GsDrawVertex &corner = frame.verts[frame.verts.size() - Sprite::kVertices];
    return {corner.x, corner.y};
}

TEST_F(SmoothMotion, FlatArtMovesOnlyWhenItIsTheSame)
{
    struct Case {
        float from, to, shown;
    };
    constexpr Case kCases[] = {
        {100, 104, 102}, // between
        {100, 110, 110}, // too far to be the same
    };
    for (const auto [from, to, shown] : kCases) {
        const auto draw = [](float x) {
            return [x](Stage &stage) {
                scenery(stage);
                stage.sprite(x, 50, 16, 16, 0x80FFFFFF);
            };
        };
        tick(kHere, draw(from));
        // The result of tick() is the picture half way, and the last recorded frame is the real
        // one. The earlier tick only provides the place to start from.
        EXPECT_FLOAT_EQ(lastSprite(tick(kHere, draw(to))).x, shown) << to;
        EXPECT_FLOAT_EQ(lastSprite(backend.frames.back()).x, to);
    }
}

TEST_F(SmoothMotion, TheHudStaysInItsPlace)
{
    const auto draw = [](float x) {
        return [x](Stage &stage) {
            scenery(stage);
            // The marker has to come before the sprite it holds in place. Without it the same step
            // of 4 pixels would show the sprite at 102, as in the test above.
            GifPacket().reg(kGsMarker, 16).send(); // a health bar's place
            stage.sprite(x, 50, 16, 16, 0x80FFFFFF);
        };
    };
    tick(kHere, draw(100));
    EXPECT_FLOAT_EQ(lastSprite(tick(kHere, draw(104))).x, 104);
}

TEST_F(SmoothMotion, EffectsKeepTheirPlaceInTheWorldWhileTheCameraMoves)
{
    const auto draw = [](Stage &stage) {
        scenery(stage);
        // The particles lie at depths from 2 to 6, so the moving camera shifts each by a different
        // amount on the screen and one common shift can't pass.
        for (i32 i = 0; i < 5; i++)
            stage.particle({static_cast<float>(i - 3), 2.5f, static_cast<float>(i + 2)}, 0.4f, 0x8000FFFF);
    };
    tick(kHere, draw);
    const RecordedFrame between = tick(kThere, draw);

    // What a camera half way sees.
    gsInterp = 0;
    const RecordedFrame expected = tick({{-0.5f, 2, -9}, 0.05f}, draw);
    // Must stop the test on a mismatch, since the loop indexes both lists by the size of one.
    ASSERT_EQ(between.verts.size(), expected.verts.size());
    for (std::size_t i = 0; i < expected.verts.size(); i++) {
        EXPECT_NEAR(between.verts[i].x, expected.verts[i].x, 0.2f) << i;
        EXPECT_NEAR(between.verts[i].y, expected.verts[i].y, 0.2f) << i;
        EXPECT_NEAR(between.verts[i].z, expected.verts[i].z, 1e-4f) << i;
    }
}

TEST_F(SmoothMotion, EffectsThatFlyAreFoundAgain)
{
    const auto draw = [](float time) {
        return [time](Stage &stage) {
            scenery(stage);
            // Particles stand 2 apart and move by 0.5 both across and up. Each ends 0.71 from its
            // own old place and at least 1.58 from another's.
            for (i32 i = 0; i < 3; i++)
                stage.particle({static_cast<float>(2 * i - 3) + time, 3 + time, 2}, 0.4f, 0x8000FFFF);
        };
    };
    tick(kHere, draw(0));
    const RecordedFrame between = tick(kHere, draw(0.5f));
    gsInterp = 0;
    // The camera is still and the depth constant, so movement on the screen is even and half way
    // equals the scene at time 0.25.
    const RecordedFrame expected = tick(kHere, draw(0.25f));
    for (std::size_t i = 0; i < expected.verts.size(); i++)
        EXPECT_NEAR(between.verts[i].x, expected.verts[i].x, 0.2f) << i;
}

// Its quads are drawn by their depth, so each of them looks for its own way.
TEST_F(SmoothMotion, ARibbonThatGrowsStaysWhole)
{
    static constexpr i32 kOrder[] = {0, 2, 4, 1, 3, 5};
    constexpr float kLength = 40;
    const auto draw = [](float x, std::size_t quads) {
        return [=](Stage &stage) {
            scenery(stage);
            // Five quads leave out number 5, the far end, so the second tick adds a quad there
            // that has no earlier place.
            for (const i32 quad : std::span(kOrder).first(quads)) {
                const float left = x + kLength * static_cast<float>(quad);
                GifPacket packet;
                packet.reg(kGsPrim, kGsTriangleStrip);
                for (const float end : {left, left + kLength})
                    packet.vertex(end, 100).vertex(end, 116);
                packet.send();
            }
        };
    };
    tick(kHere, draw(100, 5));
    const RecordedFrame between = tick(kHere, draw(112, 6));
    const GsDrawVertex *grown = between.verts.data() + between.verts.size() - 6;
    // The old quads are half way from 100 to 112, so they end at 106 + 200 = 306. Starting the new
    // quad at its final 312 would leave a gap of 6 pixels.
    EXPECT_FLOAT_EQ(grown[0].x, 106 + 5 * kLength) << "where the others end";
    // The free end has nothing to join, so it is already at its final place, 352.
    EXPECT_FLOAT_EQ(grown[5].x, 112 + 6 * kLength);
}

// The halves of a thin quad are taken for each other. What grows out of them must not be squeezed to where they meet.
TEST_F(SmoothMotion, ABeamKeepsItsWidthWhereItGrows)
{
    const auto strip = [](std::initializer_list<std::pair<float, float>> corners) {
        GifPacket packet;
        packet.reg(kGsPrim, kGsTriangleStrip);
        for (const auto &[x, y] : corners)
            packet.vertex(x, y);
        packet.send();
    };
    const auto draw = [&](float top, bool hasGrown) {
        return [=](Stage &stage) {
            const float bottom = top + 8;
            scenery(stage);
            // This triangle and the one after the sprite share an edge and together make a quad 4
            // wide and 8 high.
            strip({{100, top}, {100, bottom}, {104, top}});
            stage.sprite(300, 50, 16, 16, 0x80FFFFFF);
            strip({{100, bottom}, {104, top}, {104, bottom}});
            if (hasGrown)
                strip({{200, top}, {200, bottom}, {104, top}, {104, bottom}});
        };
    };
    tick(kHere, draw(100, false));
    // The beam moves down by 12, more than its height, so its new top at 112 lies below its old
    // bottom at 108.
    const RecordedFrame between = tick(kHere, draw(112, true));
    const GsDrawVertex *grown = between.verts.data() + between.verts.size() - 6;
    // Both corners are at x = 104, where the new part meets the old quad. Their distance is the
    // full height of the beam.
    EXPECT_FLOAT_EQ(grown[5].y - grown[2].y, 8);
}

// A texture that changes in each tick makes another kind of piece each time.
TEST_F(SmoothMotion, AnimatedTexturesDoNotHideWhatMoves)
{
    const auto draw = [](u32 page, float x) {
        return [page, x](Stage &stage) {
            scenery(stage);
            // The texture is 64 by 64, as both sizes are given as the power 6, and its buffer is
            // 64 pixels wide.
            const u64 tex0 = u64{page} * kGsBlocksPerPage | 1ull << 14 | 6ull << 26 | 6ull << 30 | 1ull << 34;
            // Bit 4 turns texturing on and bit 8 selects UV, which texel() writes. The registers
            // keep their values for the next packet.
            GifPacket().reg(kGsTex0_1, tex0).reg(kGsPrim, kGsSprite | 1 << 4 | 1 << 8).send();
            GifPacket().texel(0, 0).vertex(x, 50).texel(16, 16).vertex(x + 16, 66).send();
        };
    };
    tick(kHere, draw(400, 100));
    EXPECT_FLOAT_EQ(lastSprite(tick(kHere, draw(401, 104))).x, 102);
}

// The game builds the sky around the camera in each tick.
TEST_F(SmoothMotion, TheSkyKeepsItsPlaceBesideTheCamera)
{
    const auto draw = [](Point camera) {
        return [camera](Stage &stage) {
            scenery(stage);
            GifPacket().reg(kGsTest_1, 0x30000).send(); // drawn behind everything
            stage.sky(camera);
        };
    };
    constexpr Camera kMoved = {{0, 2.5f, -8.5f}};
    tick(kHere, draw(kHere.position));
    const GsVuBlock between = tick(kMoved, draw(kMoved.position)).blocks.back();
    // A reference into the recorded frames, so no further tick may run while it is in use.
    const GsVuBlock &now = backend.frames.back().blocks.back();
    EXPECT_EQ(gInterp.followed, 1u);
    // Words 40 to 55 are the camera's matrix. The sky was built around the new camera, so even the
    // picture half way must show it through that one and not through a blend.
    for (u32 i = 40; i < 56; i++)
        EXPECT_NEAR(between.word[i], now.word[i], 1e-5f * std::abs(now.word[i]) + 0.1f) << i;
}

TEST_F(SmoothMotion, ModelsTurnAndWalk)
{
    const auto draw = [](float x, float turn) {
        return [x, turn](Stage &stage) {
            scenery(stage);
            stage.box({x, 0, 0}, turn, 0x802020E0);
        };
    };
    tick(kHere, draw(0, 0));
    const GsVuBlock between = tick(kThere, draw(1, 0.6f)).blocks.back();
    EXPECT_FLOAT_EQ(between.word[12], 0.5f);
    // Half of the turn of 0.6 gives cos(0.3) = 0.955. Averaging the two matrices would give 0.913
    // and a smaller box.
    EXPECT_NEAR(between.word[0], std::cos(0.3f), 1e-6f);
    EXPECT_NEAR(between.word[2], -std::sin(0.3f), 1e-6f);
    EXPECT_FLOAT_EQ(backend.frames.back().blocks.back().word[12], 1);

    float camera[16];
    Camera{{-0.5f, 2, -9}, 0.05f}.matrix(camera);
    EXPECT_THAT(std::vector(between.word + 40, between.word + 56),
                Pointwise(testing::Truly([](const auto &pair) {
                              // The tolerance grows with the element, and the added 1000 allows an
                              // error of 0.01 where the expected value is near zero.
                              return std::abs(std::get<0>(pair) - std::get<1>(pair)) <=
                                     1e-5f * (std::abs(std::get<1>(pair)) + 1000);
                          }),
                          camera));
}

// As in a quick blow. Each is nearer to where the other one was.
TEST_F(SmoothMotion, ArmsThatPassEachOtherStayTheSameArms)
{
    const auto draw = [](float left, float right) {
        return [left, right](Stage &stage) {
            scenery(stage);
            stage.box({left, 0, 0}, 0, 0x802020E0);
            // Apart from its place, only the last argument sets this box apart from the first.
            stage.box({right, 0, 0}, 0, 0x802020E0, true);
        };
    };
    tick(kHere, draw(0, 1));
    const std::vector<GsVuBlock> between = tick(kThere, draw(1, 0)).blocks;
    // Matching by the nearest place would pair each box with the other's old one and leave them
    // standing at 1 and 0. Crossing properly, both are at 0.5.
    EXPECT_FLOAT_EQ(between[between.size() - 1].word[12], 0.5f);
    EXPECT_FLOAT_EQ(between[between.size() - 2].word[12], 0.5f);
}

TEST_F(SmoothMotion, NothingLiesBetweenTwoShots)
{
    struct Case {
        const char *what;
        Camera camera;
        u32 cuts, through;
    };
    // The first camera only turns, by 1.2 radians. The second goes from z = -9 to -7.5 and so
    // passes the wall at -8, which counts separately from a cut.
    constexpr Case kCases[] = {
        {"turned about", {{-1, 2, -9}, 1.2f}, 1, 0},
        {"through a wall", {{-1, 2, -7.5f}}, 0, 1},
    };
    const auto draw = [](Stage &stage) {
        scenery(stage);
        stage.wall(-8);
    };
    for (const Case &c : kCases) {
        gInterpCuts = gInterpThrough = gInterpShown = 0;
        tick(kHere, draw);
        // Going back to kHere from the previous case's camera can itself be counted, so the
        // counters start again just before the move under test.
        gInterpCuts = gInterpThrough = gInterpShown = 0;
        const RecordedFrame first = tick(c.camera, draw);
        EXPECT_EQ(gInterpShown, 0u) << c.what;
        EXPECT_EQ(gInterpCuts, c.cuts) << c.what;
        EXPECT_EQ(gInterpThrough, c.through) << c.what;
        float camera[16];
        c.camera.matrix(camera);
        // Compared exactly, since the first picture must already have the new camera with nothing
        // blended in.
        EXPECT_EQ(std::vector(first.blocks[0].word + 40, first.blocks[0].word + 56), std::vector(camera, camera + 16));
    }
}

} // namespace
