// The stage's boundary: the game makes its mesh anew in each tick, and hands it over.
#include "gs/interpolation/wall.h"

#include "tests/gs/gif_packet.h"
#include "tests/gs/interpolation/smooth_motion.h"

#include <gmock/gmock.h>

#include <cstring>

namespace {

// A square patch of the wall, ahead of the camera at `x`.
struct Patch {
    WallVertex vertices[kWallVertices] = {};
    WallQuad quads[1] = {{{0, 1, 2, 3}, {}}};

    Patch(float x, float texture)
    {
        constexpr Real kFull = 128.0_r;
        for (i32 i = 0; i < 4; i++) {
            const auto right = static_cast<float>(i % 2), down = static_cast<float>(i / 2);
            vertices[i].position = {Real(x + 2 * right), Real(4 - 2 * down), Real(6.0f), 1.0_r};
            vertices[i].texture = {Real(texture + right), Real(down), 1.0_r, 0.0_r};
            vertices[i].colour = {kFull, kFull, kFull, kFull};
        }
    }
};

class Wall : public SmoothMotion {
protected:
    Wall() { gsInterp = 1; }

    struct Shown {
        u32 count;
        float left, right, firstS;
    };

    // Draws the patch as the game does, and tells what the tick's first picture shows of it.
    Shown draw(const Camera &camera, const Patch &patch, i32 culled = 0)
    {
        Mtx view;
        float matrix[16];
        camera.matrix(matrix);
        std::memcpy(static_cast<void *>(&view), matrix, sizeof view);
        const Vec4 eye = {Real(camera.position.x), Real(camera.position.y), Real(camera.position.z), 1.0_r};
        Port_WallMesh(this, 0, culled, &view, &eye, patch.vertices, 1, patch.quads, 0);
        return shownIn(tick(camera, [](Stage &stage) {
            stage.floor();
            stage.box({2, 0, -2}, 0, 0x80E02020);
            stage.box({3, 0, 4}, 0, 0x80E020E0);
            // Where the game puts it doesn't matter, only how far away it is.
            GifPacket packet;
            packet.reg(kGsPrim, kGsTriangle | 1ull << 32).colour(0x80808080, 0.1f).st(0, 0);
            packet.vertex(0, 0).vertex(10, 0).vertex(0, 10).send();
        }));
    }

    static Shown shownIn(const RecordedFrame &frame)
    {
        const GsDraw *wall = nullptr;
        for (const GsDraw &draw : frame.draws)
            wall = draw.wall ? &draw : wall;
        Shown shown = {wall->count, 1e9f, -1e9f, frame.verts[wall->first].s / frame.verts[wall->first].q};
        for (u32 i = wall->first; i < wall->first + wall->count; i++) {
            shown.left = std::min(shown.left, frame.verts[i].x);
            shown.right = std::max(shown.right, frame.verts[i].x);
        }
        return shown;
    }
};

constexpr Camera kCamera = {{0, 2, -9}};

// On the screen: 400 pixels at distance 1.
float screenX(float x)
{
    return 256 + 400 * x / 15;
}

TEST_F(Wall, LiesBetweenItsMeshes)
{
    draw(kCamera, Patch(-2, 0.95f));
    const Shown between = draw(kCamera, Patch(-1, 0.05f));
    EXPECT_EQ(between.count, 6u);
    EXPECT_NEAR(between.left, screenX(-1.5f), 0.01f);
    EXPECT_NEAR(between.right, screenX(0.5f), 0.01f);
    EXPECT_NEAR(between.firstS, 0, 1e-4f); // half way from 0.95 through 1 to 1.05

    const Shown now = shownIn(backend.frames.back());
    EXPECT_EQ(now.count, 6u);
    EXPECT_NEAR(now.left, screenX(-1), 0.01f);
}

TEST_F(Wall, ShowsNothingOutsideTheScreenOrFromBehind)
{
    const auto isEmpty = [](const Shown &shown) { return shown.left == shown.right; };
    draw(kCamera, Patch(40, 0));
    EXPECT_TRUE(isEmpty(draw(kCamera, Patch(40, 0))));

    const Patch away(-1, 0);
    Patch facing = away;
    std::swap(facing.quads[0].corners[1], facing.quads[0].corners[2]);
    EXPECT_TRUE(isEmpty(draw(kCamera, away, 1)));
    EXPECT_FALSE(isEmpty(draw(kCamera, facing, 1)));
}

TEST_F(Wall, IsCutWhereTheGamesWallBegins)
{
    Patch patch(-1, 0);
    patch.vertices[0].position.z = patch.vertices[2].position.z = Real(-5.0f); // nearer than 10
    draw(kCamera, patch);
    const Shown shown = draw(kCamera, patch);
    EXPECT_NEAR(shown.left, 256 + 400 * 0.0909f / 10, 0.1f); // where the patch is 10 away
    EXPECT_NEAR(shown.right, screenX(1), 0.1f);
}

} // namespace
