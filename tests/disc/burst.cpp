/*
 * Builds the pack of the burst from nothing but formulas and one ground picture. The camera, the
 * globe's model and the effect pictures are each written as a block of bytes, and writeBurst joins
 * them in that order. Camera and model hold offsets into their own block, computed before anything
 * is put out, so the order of the puts has to match the constants.
 */
#include "tests/disc/burst.h"

#include "cameras/demo_camera.h"
#include "stages/effects/burst/model.h"
#include "tests/disc/archive.h"
#include "tests/disc/effects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// Comes closer for as long as the burst lasts.
Bytes writeCamera()
{
    constexpr float kFrames = 300;
    constexpr i32 kDepth = 2, kKeys = 2;
    // Layout: the record, a starting value of four bytes for each output, one channel, two keys.
    constexpr u32 kInitial = sizeof(CamAnim), kChannel = kInitial + CamAnim::kOutputs * 4,
                  kFirstKey = kChannel + sizeof(CamAnim::Channel);
    CamAnim animation{};
    animation.channels = Ref<CamAnim::Channel>::at(kChannel);
    animation.channelCount = 1;
    animation.length = Real(kFrames);
    animation.initial = Ref<Real>::at(kInitial);
    // The first key stays at time 0 with -190, the second has -130 at frame 300, so the depth
    // changes by 60. The other outputs have no channel, only their zero as a starting value.
    CamAnim::Key far{}, near{};
    far.value = Real(-190.f);
    near.time = Real(kFrames);
    near.value = Real(-130.f);
    return Bytes()
        .put(animation)
        .zeros(CamAnim::kOutputs * 4)
        .put(CamAnim::Channel{kDepth, Ref<CamAnim::Key>::at(kFirstKey), kKeys, 0})
        .put(far)
        .put(near);
}

// A grid of 13 by 21 vertices. The last column repeats the place of the first, so that the texture
// can run on to its end instead of jumping back at the seam.
struct Globe {
    static constexpr i32 kRings = 12, kSides = 20;
    static constexpr float kRadius = 46;

    std::vector<BurstVertex> vertices;
    std::vector<BurstTriangle> triangles;
};

// Twelve bits of fraction in 16 bits: 1.0 becomes 4096, and the value must stay from -8 to just
// under 8.
i16 fixed(float value)
{
    return static_cast<i16>(value * 4096);
}

// Each corner has its texel and how much light it gets from above.
void addTriangle(Globe *globe, std::initializer_list<i32> corners)
{
    constexpr float kRepeats = 3;
    constexpr i32 kRow = Globe::kSides + 1;
    BurstTriangle triangle{};
    for (i32 i = 0; i < 3; i++) {
        // Undoes the numbering of buildGlobe: corner 22 is ring 1, side 1, as a row has 21
        // vertices.
        const i32 corner = corners.begin()[i], ring = corner / kRow, side = corner % kRow;
        triangle.corners[i] = static_cast<i16>(corner);
        triangle.texture[i][0] = fixed(kRepeats * static_cast<float>(side) / Globe::kSides);
        triangle.texture[i][1] = fixed(kRepeats * static_cast<float>(ring) / Globe::kRings);
        // Falls from 150 at the top to 60 at the bottom; ring 6 gets 105.
        const auto light = static_cast<u8>(150 - 90 * ring / Globe::kRings);
        const u8 colour[4] = {light, light, light, 128};
        std::copy_n(colour, 4, triangle.colours[i]);
    }
    globe->triangles.push_back(triangle);
}

// Divides by the scale to fit the fixed-point range: 46 is too large, while 46 * 1.04 / 16 is
// about 3. The part's record carries the same scale.
Globe buildGlobe(float scale)
{
    Globe globe;
    for (i32 ring = 0; ring <= Globe::kRings; ring++) {
        const float down = kPi * static_cast<float>(ring) / Globe::kRings;
        for (i32 side = 0; side <= Globe::kSides; side++) {
            const float round = 2 * kPi * static_cast<float>(side) / Globe::kSides;
            // Changes the radius by up to 4 percent. Both sines come back to 0 at the seam and the
            // poles, so the surface stays closed there.
            const float bump = 1 + 0.04f * std::sin(3 * round) * std::sin(5 * down);
            const float radius = Globe::kRadius * bump / scale;
            globe.vertices.push_back({fixed(radius * std::sin(down) * std::sin(round)), fixed(-radius * std::cos(down)),
                                      fixed(-radius * std::sin(down) * std::cos(round))});
            // The last ring and the last column only close the grid; no cell begins there.
            if (ring == Globe::kRings || side == Globe::kSides)
                continue;
            // The cell at corner 0 becomes the triangles 0, 1, 21 and 21, 1, 22.
            const i32 corner = ring * (Globe::kSides + 1) + side, below = corner + Globe::kSides + 1;
            addTriangle(&globe, {corner, corner + 1, below});
            addTriangle(&globe, {below, corner + 1, below + 1});
        }
    }
    return globe;
}

Bytes writeModel(const Canvas &ground)
{
    constexpr float kScale = 16;
    constexpr u32 kPart = sizeof(BurstModel), kTexture = kPart + sizeof(BurstPart),
                  kVertices = kTexture + sizeof(TexRecord);
    const Globe globe = buildGlobe(kScale);
    const u32 triangles = kVertices + static_cast<u32>(globe.vertices.size() * sizeof(BurstVertex));
    const u32 end = triangles + static_cast<u32>(globe.triangles.size() * sizeof(BurstTriangle));
    Texture texture = writePaletteTexture(ground);
    // Rounds up to a multiple of 16, as align does below: an end of 100 gives 112. Both must
    // agree, and the record must have its offsets before it is put.
    texture.record.imageOffset = (end + 15) / 16 * 16;
    texture.record.clutOffset = texture.record.imageOffset + texture.image.size();

    Bytes model;
    model.put(BurstModel{0, 1, kPart, 1, kTexture, 0});
    model.put(BurstPart{BurstPart::kGlows, 0, kVertices, triangles, Real(kScale),
                        static_cast<i16>(globe.triangles.size()), 0});
    model.put(texture.record);
    for (const BurstVertex &vertex : globe.vertices)
        model.put(vertex);
    for (const BurstTriangle &triangle : globe.triangles)
        model.put(triangle);
    return model.align(16).add(texture.image).add(texture.clut);
}

// The console's order: flash, lens ring, one that nothing uses, puff, glow, spark, cracks.
Bytes writePictures()
{
    // The limit at 0 matters: a negative base with the power 1.5 would give no number.
    const auto glow = [](float x, float y) { return std::pow(std::max(0.f, 1 - std::hypot(x, 2 * y - 1)), 1.5f); };
    const auto ring = [](float x, float y) { return 1 - 8 * std::abs(std::hypot(x, 2 * y - 1) - 0.8f); };
    const auto spark = [](float x, float y) { return 1.3f - std::sqrt(std::abs(x)) - std::sqrt(std::abs(2 * y - 1)); };
    // Bright where the two waves cancel out. Both run through a full period across the picture, so
    // opposite edges match.
    const auto cracks = [](float x, float y) {
        const float u = kPi * x, v = 2 * kPi * y;
        return 1 - 2.5f * std::abs(std::sin(u + std::sin(v)) + std::sin(v + 1.5f * std::sin(u)));
    };
    // The empty entry keeps the later pictures at their numbers.
    TextureSet set;
    set.add(paintLight(glow)).add(paintLight(ring)).addEmpty().add(paintLight(glow)).add(paintLight(glow));
    return set.add(paintLight(spark)).add(paintLight(cracks)).write();
}

} // namespace

Bytes writeBurst(const Canvas &ground)
{
    return writeArchive({writeCamera(), writeModel(ground), writePictures()});
}
