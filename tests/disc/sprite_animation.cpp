/*
 * Writes a burst of light as three flat layers, a star, a ring and sparkles, and the textures for
 * them. Each layer has two keys, between which it grows and fades. Layers and keys are gathered
 * apart and joined at the end, so both must be added in the same order. The textures are found by
 * number and follow BurstTexture.
 */
#include "tests/disc/sprite_animation.h"

#include "effects/sprite_animations.h"
#include "tests/disc/effects.h"

#include <cmath>

namespace {

enum BurstTexture : u8 { kStar, kQuarterRing, kSparkles };

constexpr u8 kAdds = 1;
constexpr i16 kFrames = 25;

struct Growth {
    float from, to;
};

// It grows, and becomes dark.
void putKeys(Bytes *keys, Colour colour, Growth growth)
{
    constexpr float kKeySize = 5; // the square at a scale of 1

    for (const bool isEnd : {false, true}) {
        // Turns a size into a scale: at a size of 10 the star grows from 4 to 10, which is 0.8 to
        // 2.
        const Real scale = Real((isEnd ? growth.to : growth.from) / kKeySize);
        const auto channel = [](u8 value) { return static_cast<u8>(value / 2); }; // 128 is full light
        EftSprKey key{};
        key.scale = {scale, scale, 1.0_r, 0.0_r};
        key.rotation.z = 9.0_r;
        key.frame = isEnd ? kFrames : 0;
        // Colours are halved, so 255 becomes 127, and stay the same in both keys. The fourth value
        // falls from 128 to 0 and does the fading.
        for (i32 i = 0; i < 4; i++)
            key.colour[i] = i < 3 ? channel((&colour.r)[i]) : isEnd ? 0 : 128;
        keys->put(key);
    }
}

EftSprLayer makeLayer(BurstTexture texture, u32 flags)
{
    EftSprLayer layer{};
    layer.texture = texture;
    layer.drawLayer = kAdds;
    layer.rate = 1;
    layer.keyCount = 2;
    layer.length = kFrames;
    layer.flags = EftSprLayer::kFacesCamera | flags;
    return layer;
}

} // namespace

Bytes writeBurstAnimation(Colour colour, float size)
{
    // The keys begin right behind the head and all layers, so kLayers must match the number of
    // layers put below.
    constexpr u32 kLayers = 3, kKeys = sizeof(EftSprPack) + kLayers * sizeof(EftSprLayer);

    Bytes pack, keys;
    pack.text("V000").cut(4).u8s({kLayers, 0, 0, 0}).put(kKeys).zeros(20);
    pack.put(makeLayer(kStar, EftSprLayer::kSpins));
    putKeys(&keys, colour, {0.4f * size, size});
    pack.put(makeLayer(kQuarterRing, EftSprLayer::kFourfold));
    putKeys(&keys, colour, {0.2f * size, 1.3f * size});
    EftSprLayer sparkles = makeLayer(kSparkles, EftSprLayer::kHasSheet | EftSprLayer::kAnyCell);
    sparkles.on = 1;
    pack.put(sparkles);
    putKeys(&keys, colour, {0.8f * size, 1.1f * size});
    return pack.add(keys);
}

Bytes writeBurstTextures()
{
    const Texture star = paintLight([](float x, float y) {
        // Light falls off with the distance from the middle, and much faster away from the axes,
        // which leaves four rays. Half way out it is 0.5 on an axis, but about 0.02 on a diagonal.
        const float v = 2 * y - 1, rays = std::fabs(x * v);
        return std::fmax(0, 1 - std::hypot(x, v)) / (1 + 60 * rays);
    });
    // The ring's middle lies at the lower right.
    const Texture ring = paintLight([](float x, float y) {
        // Brightest at 0.8 from the corner and dark from about 0.17 to either side. It is a
        // quarter of a ring, and kFourfold makes it whole.
        const float radius = std::hypot((1 - x) / 2, 1 - y);
        return 1 - 6 * std::fabs(radius - 0.8f);
    });
    // In each quarter the dots lie elsewhere.
    const Texture sparkles = paintLight([](float x, float y) {
        float light = 0;
        for (i32 cell = 0; cell < 4; cell++) {
            // A cell is 1 wide but half as high in these units, so dy is doubled below to keep the
            // dots round.
            const float left = static_cast<float>(cell % 2) - 1, top = static_cast<float>(cell / 2) / 2;
            for (i32 i = 0; i < 5; i++) {
                // 1.257 is a fifth of a full turn, so five dots go round the cell's middle; the
                // cell's number turns them a little and changes their distances.
                const float angle = 1.257f * static_cast<float>(i) + 0.4f * static_cast<float>(cell);
                const float distance = 0.2f + 0.04f * static_cast<float>((i + cell) % 4);
                const float dx = x - left - 0.5f - distance * std::cos(angle);
                const float dy = 2 * (y - top - 0.25f) - distance * std::sin(angle);
                light = std::fmax(light, 1 - 18 * std::hypot(dx, dy));
            }
        }
        return light;
    });
    return TextureSet().add(star).add(ring).add(sparkles).write();
}
