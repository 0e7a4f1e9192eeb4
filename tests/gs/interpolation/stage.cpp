/*
 * Records a small 3D scene into the GS's lists, one frame for each Stage. The constructor works
 * out the matrix from world to screen, starts the lists and paints a background. After that the
 * drawing methods append to the lists in the order they are called: scenery and boxes as vector
 * unit draws that carry the matrix, particles and sprites as packets with finished screen
 * coordinates. end() closes the chain, so nothing may be drawn after it.
 */
#include "tests/gs/interpolation/stage.h"

#include "gs/chain.h"
#include "gs/draw/primitives.h"
#include "gs/draw/records.h"
#include "tests/gs/gif_packet.h"

#include <cmath>
#include <cstring>
#include <vector>

namespace {

struct Clip {
    float x, y, z, w;
};

// Points are row vectors, so each result takes one column of the matrix, and the last row is the
// translation.
Clip project(const float m[16], const Point &p)
{
    const auto column = [&](u32 i) { return p.x * m[i] + p.y * m[4 + i] + p.z * m[8 + i] + m[12 + i]; };
    return {column(0), column(1), column(2), column(3)};
}

GsVuVertex vertex(const Point &p, u32 rgba)
{
    // Channels stay in the range 0 to 255 as floats: 0x80E02020 becomes 32, 32, 224, 128.
    const auto channel = [rgba](u32 shift) { return static_cast<float>(rgba >> shift & 0xFF); };
    return {{{p.x, p.y, p.z, 1}, {channel(0), channel(8), channel(16), channel(24)}, {0, 0, 1, 0}}};
}

} // namespace

void Camera::matrix(float out[16]) const
{
    constexpr float kFocal = 400, kDepth = 4e6f;
    constexpr float kMiddleX = GifPacket::kOffset + 256, kMiddleY = GifPacket::kOffset + 224;
    const float right[3] = {std::cos(yaw), 0, -std::sin(yaw)}, forward[3] = {std::sin(yaw), 0, std::cos(yaw)};
    const float at[3] = {position.x, position.y, position.z};
    std::memset(out, 0, 16 * sizeof(float));
    // Clip z is the same for every point, so after the division depth is 4,000,000 / distance:
    // 400,000 at 10 units. Nearer points get greater values.
    out[14] = kDepth;
    for (u32 axis = 0; axis < 3; axis++) {
        const float up = axis == 1;
        float *row = out + axis * 4;
        // The middle of the screen is multiplied by the distance here because the division by w
        // takes it out again. A point one unit to the right at distance 10 lands 400 / 10 = 40
        // pixels right of the middle.
        row[0] = right[axis] * kFocal + forward[axis] * kMiddleX;
        row[1] = -up * kFocal + forward[axis] * kMiddleY;
        row[3] = forward[axis];
        // Moves the camera to the origin. Column 2 of these rows is zero, so the depth constant in
        // out[14] survives.
        for (u32 i = 0; i < 4; i++)
            out[12 + i] -= at[axis] * row[i];
    }
}

Stage::Stage(const Camera &camera)
{
    camera.matrix(view_);
    GsGpu_ListStart();
    GifPacket().target(0).reg(kGsAlpha_1, 0x44).send();
    // The background goes out before the test register is set, so that setting applies only to
    // what is drawn later.
    sprite(0, 0, 512, 448, 0x80604020);
    GifPacket().reg(kGsTest_1, 0x50000).send();
}

void Stage::scenery(const Point (&corners)[4], u32 rgba)
{
    GsVuVertex vertices[4];
    for (u32 i = 0; i < 4; i++)
        vertices[i] = vertex(corners[i], rgba);
    GifPacket().reg(kGsPrim, kGsTriangleStrip | 1 << 3).send();
    GsGpu_DrawVu4(0, vertices, 4, view_);
}

void Stage::floor()
{
    for (i32 z = -10; z < 10; z += 2) {
        for (i32 x = -10; x < 10; x += 2) {
            const auto x0 = static_cast<float>(x), z0 = static_cast<float>(z);
            // x and z are even, so half their sum steps by one from tile to tile. A negative odd
            // sum leaves -1, which still picks the darker colour.
            scenery({{x0, 0, z0}, {x0 + 2, 0, z0}, {x0, 0, z0 + 2}, {x0 + 2, 0, z0 + 2}},
                    (x + z) / 2 % 2 ? 0x80305030 : 0x80608060);
        }
    }
}

void Stage::wall(float z)
{
    scenery({{-10, 0, z}, {10, 0, z}, {-10, 5, z}, {10, 5, z}}, 0x80204080);
}

void Stage::sky(Point camera)
{
    // The corners are relative to the camera, so the square keeps its distance of 90 however far
    // the camera travels.
    const auto [x, y, z] = camera;
    scenery({{x - 90, y, z + 90}, {x + 90, y, z + 90}, {x - 90, y + 90, z + 90}, {x + 90, y + 90, z + 90}}, 0x80804000);
}

void Stage::box(Point place, float turn, u32 rgba, bool mirrored)
{
    // Rows of four floats: two bone matrices from row 0, the view matrix from row 14, the colour
    // in row 22. Both bones are alike, so it makes no difference which one a vertex follows.
    float memory[24 * 4] = {};
    for (float *bone : {memory, memory + 16}) {
        bone[0] = bone[10] = std::cos(turn);
        bone[2] = -std::sin(turn);
        bone[8] = std::sin(turn);
        bone[5] = bone[15] = 1;
        bone[12] = place.x;
        bone[13] = place.y;
        bone[14] = place.z;
    }
    std::memcpy(memory + 14 * 4, view_, sizeof view_);
    for (u32 i = 0; i < 4; i++)
        memory[22 * 4 + i] = static_cast<float>(rgba >> (8 * i) & 0xFF);

    constexpr float kHeight = 2;
    // A negative width runs the ring the other way round, which flips the winding of the sides.
    const float width = mirrored ? -0.5f : 0.5f;
    const Point ring[] = {{-width, 0, -0.2f}, {width, 0, -0.2f}, {width, 0, 0.2f}, {-width, 0, 0.2f}};
    std::vector<GsVuVertex> vertices;
    // The fifth step repeats the first corner to close the strip: ten vertices for four sides,
    // without top or bottom.
    for (u32 i = 0; i < 5; i++) {
        const Point &low = ring[i % 4];
        vertices.push_back(vertex(low, 0));
        vertices.push_back(vertex({low.x, kHeight, low.z}, 0));
    }
    GifPacket().reg(kGsPrim, kGsTriangleStrip | 1 << 3).send();
    GsGpu_DrawVu0(0, 0, vertices.data(), static_cast<i32>(vertices.size()), memory);
}

void Stage::particle(Point place, float size, u32 rgba)
{
    const Clip clip = project(view_, place);
    const float x = clip.x / clip.w - GifPacket::kOffset, y = clip.y / clip.w - GifPacket::kOffset;
    // 400 is the focal length in Camera::matrix and has to match it. A size of 0.4 at distance 10
    // gives a half width of 8 pixels.
    const float half = size / 2 * 400 / clip.w, q = 1 / clip.w;
    const u32 z = static_cast<u32>(clip.z / clip.w);
    GifPacket packet;
    packet.reg(kGsPrim, kGsTriangleStrip).colour(rgba, q);
    for (const float down : {-half, half}) {
        for (const float right : {-half, half})
            packet.st(0, 0).vertex(x + right, y + down, z);
    }
    packet.send();
}

void Stage::sprite(float x, float y, float width, float height, u32 rgba)
{
    GifPacket().reg(kGsPrim, kGsSprite).colour(rgba).vertex(x, y).vertex(x + width, y + height).send();
}

void Stage::end()
{
    chain_end();
}
