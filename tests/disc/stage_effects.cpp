/*
 * Adds effects to a stage by handing ready-made content to a StageWriter. The wall and the sparkle
 * become numbered members of the file, with pictures drawn here pixel by pixel; mist, distance and
 * hot air each become a list of one block in the info member. Each call replaces what was set
 * before under the same number.
 */
#include "tests/disc/stage_effects.h"

#include "stages/filters/fog.h"
#include "stages/filters/haze.h"
#include "stages/stage.h"
#include "tests/disc/texture.h"

#include <cmath>

namespace {

Bytes reals(std::initializer_list<float> values)
{
    Bytes bytes;
    for (const float value : values)
        bytes.put(value);
    return bytes;
}

// A net of light.
Canvas drawNet()
{
    constexpr i32 kSize = 64;
    constexpr Colour kLight = {255, 255, 255, 128};
    Canvas net(kSize, kSize, {160, 160, 160, 24});
    // Lines at 0 and 32, each 3 wide, so the mesh stays even when the picture is repeated.
    for (const i32 line : {0, kSize / 2}) {
        net.fill(line, 0, line + 3, kSize, kLight);
        net.fill(0, line, kSize, line + 3, kLight);
    }
    return net;
}

Canvas drawStar()
{
    constexpr float kSize = 64, kMiddle = kSize / 2;
    std::vector<Colour> pixels;
    for (float y = 0.5f; y < kSize; y++) {
        for (float x = 0.5f; x < kSize; x++) {
            const float dx = std::abs(x - kMiddle) / kMiddle, dy = std::abs(y - kMiddle) / kMiddle;
            // The roots make the light sink quickly away from the axes, which leaves four thin
            // points: at a quarter of the way out on both axes, 1 - 0.5 - 0.5 is already 0.
            // Doubling it below gives full alpha wherever the light is at least a half.
            const float light = std::max(0.f, 1 - std::sqrt(dx) - std::sqrt(dy));
            pixels.push_back({255, 250, 214, static_cast<u8>(128 * std::min(1.f, 2 * light))});
        }
    }
    return {static_cast<u32>(kSize), pixels};
}

} // namespace

void addBoundaryWall(StageWriter *stage, Colour colour)
{
    constexpr float kReach = 100, kHeight = 60, kAlpha = 64, kFalloff = 80, kWidth = 0.4f;
    constexpr float kTextureAngle = 0.05f, kTextureHeight = 20, kScroll = 0.005f, kShimmer = 0.01f;
    stage->member(21, TextureSet().add(writePaletteTexture(drawNet())).write());
    // Three floats from 0 to 255; the colour's alpha is not passed on, as the wall has kAlpha of
    // its own.
    stage->member(22,
                  reals({static_cast<float>(colour.r), static_cast<float>(colour.g), static_cast<float>(colour.b)}));
    // The values are told apart by position alone, so the zeros between them have to stay.
    stage->member(23, reals({kReach, kHeight, 0, 0, 0, kAlpha, kFalloff, kWidth, kTextureAngle, kTextureHeight, 0,
                             kScroll, 0, kShimmer, 0}));
}

void addSparkle(StageWriter *stage)
{
    stage->member(20, TextureSet().add(writePaletteTexture(drawStar())).write());
}

void addMist(StageWriter *stage)
{
    const StgFogBlock mist = {StgFogBlock::kEnabled | StgFogBlock::kKeepsLast, {{0, 0}, {160, 20}, {255, 255}}};
    stage->list(kInfoFog, 1, Bytes().put(mist));
}

void addDistance(StageWriter *stage, Colour colour)
{
    // The strength is the fixed 150; the alpha of the given colour is not used.
    const StgTintBlock tint = {StgTintBlock::kEnabled | StgTintBlock::kKeepsLast,
                               colour.r,
                               colour.g,
                               colour.b,
                               150,
                               {{0, 0}, {200, 60}, {255, 255}}};
    stage->list(kInfoTint, 1, Bytes().put(tint));
}

void addHotAir(StageWriter *stage)
{
    const StgHazeBlock haze = {
        StgHazeBlock::kEnabled, 0x80808080, {{100, 0}, {200, 50}, {255, 200}}, 20, 50, 24, 16, 3, {}, Real(0.2f)};
    stage->list(kInfoHaze, 1, Bytes().put(haze));
}
