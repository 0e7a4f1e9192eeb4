/*
 * Paints the pictures of moving air from formulas and puts them, with the numbers that steer them,
 * into members and lists of a stage's file. A painter hands paint() a function from place to
 * colour, veil() turns a thickness into alpha, and a TextureSet gathers the finished pictures into
 * one member. Clouds also need a mesh, and vents a table of places. addVents() calls addVapour()
 * itself, so a stage with vents needs no second call.
 */
#include "tests/disc/stage_weather.h"

#include "stages/effects/geysers.h"
#include "stages/effects/scroll.h"
#include "stages/effects/smoke.h"
#include "stages/effects/steam.h"
#include "stages/effects/weather.h"
#include "tests/disc/effect_mesh.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr u8 kOpaque = 128;

u8 level(float part, float most)
{
    // The clamp lets the formulas overshoot on both sides: with a most of 128, a part of -0.3
    // gives 0, 0.5 gives 64 and 1.4 gives 128. Without it such floats might not fit a u8.
    return static_cast<u8>(std::clamp(part, 0.f, 1.f) * most);
}

Colour veil(Colour colour, float thickness)
{
    return {colour.r, colour.g, colour.b, level(thickness, kOpaque)};
}

// The places of a picture run from -1 to 1.
Texture paint(const std::function<Colour(float x, float y)> &look)
{
    // Colours are taken at the middles of pixels: the first is at 0.5 / 32 - 1 = -0.984 and the
    // last at 0.984, so the picture is even about its centre.
    constexpr i32 kSize = 64;
    std::vector<Colour> pixels;
    for (i32 y = 0; y < kSize; y++) {
        for (i32 x = 0; x < kSize; x++)
            pixels.push_back(look((static_cast<float>(x) + 0.5f) / (kSize / 2) - 1,
                                  (static_cast<float>(y) + 0.5f) / (kSize / 2) - 1));
    }
    return writePaletteTexture({kSize, pixels});
}

Texture paintPuff(float phase)
{
    return paint([=](float x, float y) {
        // Five lobes move the edge between 0.62 and 0.88, inside the picture. The 5 has to be a
        // whole number, or a seam would show where atan2 jumps from pi to -pi.
        const float angle = std::atan2(y, x), edge = 0.75f + 0.13f * std::sin(5 * angle + phase);
        return veil({255, 255, 255}, 0.8f * (1 - std::hypot(x, y) / edge));
    });
}

// Repeats from top to bottom.
Texture paintWater()
{
    return paint([](float x, float y) {
        // Top and bottom are 2 apart, so kPi * y and 2 * kPi * y go through whole turns and the
        // streaks meet. The sides fade out instead.
        const float streaks = std::sin(17 * x + 1.5f * std::sin(kPi * y)) * std::sin(9 * x + 2 * kPi * y);
        return veil(mix({120, 180, 230}, {255, 255, 255}, std::max(streaks, 0.f)), 1.4f * (1 - x * x));
    });
}

float bubbleAt(float x, float y)
{
    // The cube of the radius makes a bright rim about a thin film of 0.1. The highlight lies up
    // and to the left and ends 0.2 from its middle, where 1 - 5 * light reaches 0.
    const float radius = std::hypot(x, y), light = std::hypot(x + 0.35f, y + 0.4f);
    return radius > 0.95f ? 0 : std::max(radius * radius * radius, 1 - 5 * light) + 0.1f;
}

Texture paintBubble()
{
    return paint([](float x, float y) { return veil({225, 245, 255}, bubbleAt(x, y)); });
}

Texture paintFoam(float turn)
{
    return paint([=](float x, float y) {
        float thickness = 0;
        for (i32 i = 0; i < 7; i++) {
            const float size = 0.16f + 0.04f * static_cast<float>(i % 4), angle = turn + 2.4f * static_cast<float>(i);
            const float away = 0.1f * static_cast<float>(i);
            thickness =
                std::max(thickness, bubbleAt((x - away * std::cos(angle)) / size, (y - away * std::sin(angle)) / size));
        }
        return veil({225, 245, 255}, thickness);
    });
}

Texture paintBolt(float phase)
{
    return paint([=](float x, float y) {
        // Zigzags of two sizes.
        const auto zigzag = [](float t) { return std::abs(t - 2 * std::floor(t / 2) - 1) - 0.5f; };
        const float away = std::abs(x - 0.5f * zigzag(2.2f * y + phase) - 0.14f * zigzag(9 * y + 2 * phase));
        // Thickness falls off with the distance from the line: fully opaque up to about 0.024, and
        // gone from 0.57, where 0.06 / 0.6 - 0.1 is 0.
        return veil(mix({150, 160, 255}, {255, 255, 255}, 1 - 12 * away), 0.06f / (away + 0.03f) - 0.1f);
    });
}

Texture paintFlash(float phase)
{
    return paint([=](float x, float y) {
        const float clouds = 0.8f + 0.2f * std::sin(7 * x + phase) * std::sin(5 * y + 2 * phase);
        return veil({170, 180, 255}, 0.6f * clouds * (1 - std::hypot(x, y)));
    });
}

Texture paintPetal(Colour colour, float turn)
{
    return paint([=](float x, float y) {
        const float across = x * std::cos(turn) - y * std::sin(turn), along = x * std::sin(turn) + y * std::cos(turn);
        const float width = 0.7f * std::sqrt(std::max(1 - along * along, 0.f)) * (0.75f - 0.25f * along);
        return veil(mix(colour, {255, 255, 255}, 0.3f - 0.3f * along), 6 * (width - std::abs(across)));
    });
}

// Repeats in both directions.
Texture paintClouds(Colour colour)
{
    return paint([=](float x, float y) {
        // The picture's width of 2 is one whole turn of u and v, and the sines multiply them by
        // whole numbers, so opposite edges meet. Where the sum is negative, the sky stays clear.
        const float u = kPi * x, v = kPi * y;
        const float cover = std::sin(u + std::sin(v)) + std::sin(v + 2 * std::sin(u)) + 0.5f * std::sin(3 * u + v) +
                            0.4f * std::sin(4 * v - 2 * u);
        return veil(colour, 0.45f * cover);
    });
}

// Level, and thinner towards its edges.
Bytes writeCloudSheet()
{
    constexpr i32 kSquares = 12;
    constexpr float kHeight = -230, kReach = 950;
    std::vector<EftMeshModel::Triangle> triangles;
    std::vector<EftMeshModel::Vertex> vertices;
    for (i32 z = 0; z <= kSquares; z++) {
        for (i32 x = 0; x <= kSquares; x++) {
            const float u = static_cast<float>(x) / kSquares, v = static_cast<float>(z) / kSquares;
            const float east = 2 * u - 1, north = 2 * v - 1;
            // Opaque up to 0.15 from the middle and clear from 0.92, so the straight border of the
            // sheet, at 1 and beyond, can't be seen.
            const float alpha = std::clamp(1.2f - 1.3f * std::hypot(east, north), 0.f, 1.f) * kOpaque;
            vertices.push_back({{Real(east * kReach), Real(kHeight), Real(north * kReach), Real(1.f)},
                                {Real(128.f), Real(128.f), Real(128.f), Real(alpha)},
                                {Real(u), Real(v), Real(1.f), Real(0.f)}});
            if (x == kSquares || z == kSquares)
                continue;
            // Corners are numbered row by row, 13 to a row: x = 2, z = 1 gives 15 and next 28,
            // thus triangles 15, 16, 28 and 28, 16, 29, which turn the same way.
            const i32 corner = z * (kSquares + 1) + x, next = corner + kSquares + 1;
            triangles.push_back({{corner, corner + 1, next}, 0});
            triangles.push_back({{next, corner + 1, next + 1}, 0});
        }
    }
    return writeEffectMesh(triangles, vertices);
}

// Heights and depths are stored the other way round.
Vec3 stored(const ModelPoint &place)
{
    return {Real(place.x), Real(-place.y), Real(-place.z)};
}

} // namespace

void addPetals(StageWriter *stage)
{
    StgWeather weather{};
    weather.wind = {Real(0.35f), Real(-0.12f), Real(0.1f)};
    weather.size = Real(1.2f);
    weather.state = StgWeather::kEnabled;
    weather.count = 30;
    stage->list(kInfoWeather, 1, Bytes().put(weather));
    TextureSet pictures;
    for (const float turn : {0.5f, 1.8f, 2.9f, 4.1f, 5.6f})
        pictures.add(paintPetal({250, 150, 190}, turn));
    stage->member(11, pictures.write());
}

void addClouds(StageWriter *stage, Colour colour)
{
    constexpr u32 kRepeat = 5, kSpeed = 25, kDirection = 30;
    stage->member(6, TextureSet().add(paintClouds(colour)).write());
    stage->member(7, Bytes().u32s({kRepeat, 0, kSpeed, kDirection}).add(writeCloudSheet()));
}

void addThunderstorm(StageWriter *stage)
{
    TextureSet pictures;
    for (const float phase : {0.2f, 1.1f, 1.7f})
        pictures.add(paintBolt(phase));
    for (const float phase : {0.f, 2.f, 4.f})
        pictures.add(paintFlash(phase));
    stage->member(14, pictures.write());
}

void addBubbles(TextureSet *pictures)
{
    // Appends to the caller's set and leaves the writing to the caller, so these four can follow
    // other pictures, as records 5 to 8 do in addVapour().
    pictures->add(paintBubble()).add(paintBubble()).add(paintFoam(0)).add(paintFoam(1));
}

void addVapour(StageWriter *stage)
{
    TextureSet pictures;
    pictures.add(paintPuff(1)).add(paintWater()).add(paintPuff(2)).add(paintPuff(3)).add(paintBubble());
    addBubbles(&pictures);
    stage->member(18, pictures.write());
}

void addVents(StageWriter *stage, const StageVents &vents, Colour smoke, Colour sun)
{
    constexpr u32 kGeysers = 1, kSmoke = 2, kSteam = 4;
    Bytes places;
    for (const ModelPoint &place : vents.geysers)
        places.put(
            StgGeyserPlace{stored(place), Real(9.f), Real(130.f), Real(0.03f), 150, 30, 90, {220, 235, 255, 100}, {}});
    for (const ModelPoint &place : vents.smoke)
        places.put(StgSmokePlace{stored(place),
                                 Real(0.97f),
                                 Real(2.0f),
                                 Real(1.2f),
                                 70,
                                 3,
                                 {smoke.r, smoke.g, smoke.b, 90},
                                 {sun.r, sun.g, sun.b, 0},
                                 {}});
    for (const ModelPoint &place : vents.steam)
        places.put(StgSteamPlace{stored(place), Real(1.6f), Real(0.03f), Real(2.2f), 24, {110, 120, 128, 40}, {}});

    constexpr u32 kHead = 32, kPlace = 48;
    const auto count = [](const std::vector<ModelPoint> &kind) { return static_cast<u32>(kind.size()); };
    // kPlace has to be the size of the three kinds of record alike. Two geysers and one smoke put
    // smoke at 32 + 96 = 128 and steam at 176. A kind without places still gets an offset, with a
    // count of 0.
    const u32 smokeAt = kHead + kPlace * count(vents.geysers), steamAt = smokeAt + kPlace * count(vents.smoke);
    Bytes bytes;
    // Four bytes of name and seven words make the 32 of kHead.
    bytes.text("MEF0").cut(4).u32s(
        {0, count(vents.geysers), kHead, count(vents.smoke), smokeAt, count(vents.steam), steamAt});
    stage->member(19, bytes.add(places));
    // A bit for each kind that has places: geysers and steam give 1 | 4 = 5.
    stage->list(kInfoFlags, 1,
                Bytes().u32s({(vents.geysers.empty() ? 0 : kGeysers) | (vents.smoke.empty() ? 0 : kSmoke) |
                              (vents.steam.empty() ? 0 : kSteam)}));
    addVapour(stage);
}
