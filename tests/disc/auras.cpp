/*
 * Fills the parameter records of auras and glows with constants and paints the pictures that go
 * with them. Each of the two look writers starts from an empty record, lets helpers and its own
 * assignments fill it, and puts out the whole struct as bytes, so the struct's layout is that of
 * the data. Both draw on the same colours, quad, picture corners and node numbers. The two picture
 * writers stand apart: each hands paintLight a formula for brightness and returns a written
 * texture set.
 */
#include "tests/disc/auras.h"

#include "effects/aura/glow.h"
#include "effects/aura/parameters.h"
#include "tests/disc/effects.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

// Nodes of the skeleton.
enum Node : i32 {
    kNone = -1,
    kHips = 3,
    kLeftKnee = 10,
    kLeftFoot = 11,
    kRightKnee = 14,
    kRightFoot = 15,
    kChest = 17,
    kLeftElbow = 20,
    kLeftHand = 21,
    kRightElbow = 34,
    kRightHand = 35,
    kHead = 47,
};

// By a fighter's type. He fades in and out in the fourth.
constexpr Vec4 kColours[] = {
    {140.0_r, 90.0_r, 20.0_r, 80.0_r},  {40.0_r, 75.0_r, 140.0_r, 80.0_r},   {140.0_r, 40.0_r, 30.0_r, 80.0_r},
    {140.0_r, 120.0_r, 60.0_r, 80.0_r}, {45.0_r, 120.0_r, 50.0_r, 80.0_r},   {100.0_r, 50.0_r, 140.0_r, 80.0_r},
    {50.0_r, 120.0_r, 120.0_r, 80.0_r}, {115.0_r, 115.0_r, 120.0_r, 80.0_r}, {140.0_r, 70.0_r, 20.0_r, 80.0_r},
};

// A quad that stands on its lower side, and the picture on it.
constexpr Vec4 kStanding[4] = {{-1.0_r, 0.0_r, 0.0_r, 1.0_r},
                               {1.0_r, 0.0_r, 0.0_r, 1.0_r},
                               {-1.0_r, 0.0_r, 1.0_r, 1.0_r},
                               {1.0_r, 0.0_r, 1.0_r, 1.0_r}};
// Corners come in the order of kStanding, and v = 0 goes to those at z = 1. The second set swaps u
// = 0 and u = 1, which mirrors the picture.
constexpr Vec4 kPicture[2][4] = {{{0.0_r, 1.0_r, 1.0_r, 0.0_r},
                                  {1.0_r, 1.0_r, 1.0_r, 0.0_r},
                                  {0.0_r, 0.0_r, 1.0_r, 0.0_r},
                                  {1.0_r, 0.0_r, 1.0_r, 0.0_r}},
                                 {{1.0_r, 1.0_r, 1.0_r, 0.0_r},
                                  {0.0_r, 1.0_r, 1.0_r, 0.0_r},
                                  {1.0_r, 0.0_r, 1.0_r, 0.0_r},
                                  {0.0_r, 0.0_r, 1.0_r, 0.0_r}}};

// The source alone sets the length, so the target needs at least as many elements; a longer one
// keeps the rest as it was.
template <class To, class From>
void copy(To &to, const From &from)
{
    std::copy(std::begin(from), std::end(from), std::begin(to));
}

// One colour serves the flame and four entries in each of the three groups, so every group must
// have room for four.
EftAuraColorSet makeColours(const Vec4 &colour)
{
    EftAuraColorSet set;
    set.flame = colour;
    for (Vec4 *group : {set.extraFlames, set.sparks, set.sparksAlone})
        std::fill_n(group, 4, colour);
    return set;
}

// Expects a record that the caller has initialised: members not set here keep the value they had.
void setFlames(EftAuraPrm *look)
{
    constexpr EftSpread kSame = {1.0_r, 0.0_r};

    look->endPart = look->growPart = 0.3_r;
    look->startDistance = -3.0_r;
    look->rise = -1.0_r;
    look->flameSpacing = 3.5_r;
    look->nearestWeight = 0.5_r;
    look->flameLife = {18.0_r, 10.0_r};
    look->shortFlameLife = 10.0_r;
    look->flameFadeIn = 5.0_r;
    look->flameFadeOut = 8.0_r;
    look->flameSpeed = 0.1_r;
    look->risingSpeed = 0.15_r;
    std::ranges::fill(look->flameSpeeds, kSame);
    // The array is a temporary that ends with the statement, so its values have to be copied out
    // and no pointer to it kept.
    copy(look->stretches, (const Real[]){2.5_r, 4.5_r, 4.5_r, 2.0_r});
    copy(look->sizes, (const Real[]){5.0_r, 12.0_r, 14.0_r, 9.0_r});
    look->risingStretch = look->peakStretch = 1.2_r;
    look->risingSize = 1.5_r;
    look->peakSize = 2.0_r;
    // These are neutral factors. Left at zero, a factor would wipe out whatever it multiplies.
    for (auto &factors : look->stretchFactors)
        std::ranges::fill(factors, 1.0_r);
    look->sizeFactor = look->specialSizeFactor = 1.0_r;
    std::ranges::fill(look->stretchSpreads, EftAuraPrm::BySpeed{{0.7_r, 0.3_r}, 0.0_r});
    std::ranges::fill(look->tips, EftAuraPrm::BySpeed{kSame, 0.0_r});
    std::ranges::fill(look->courses, EftAuraPrm::Course{{}, {}, {0.35_r, 0.0_r}, 0.0_r, 0.0_r});
    for (Real *alphas : {look->alphas, look->calmAlphas})
        std::fill_n(alphas, 2, 1.0_r);
    look->risingAlpha = 1.0_r;
    for (auto &shapes : look->shapes)
        for (auto &shape : shapes)
            copy(shape, kStanding);
    // Index 0 of each pair gets the plain picture and index 1 the mirrored one.
    for (auto &pictures : look->textures)
        for (i32 i = 0; i < 2; i++)
            copy(pictures[i], kPicture[i]);
}

void setNodes(EftAuraPrm *look)
{
    // Each pair leads from a node to its neighbour towards the trunk, or up the trunk to the head.
    // There are ten, and the loop below reads kFlameNodes of them, so that constant can't exceed
    // ten.
    constexpr EftAuraPrm::SparkNode kBurning[] = {
        {kLeftFoot, kLeftKnee},  {kRightFoot, kRightKnee}, {kLeftKnee, kHips},   {kRightKnee, kHips},
        {kHips, kChest},         {kChest, kHead},          {kLeftElbow, kChest}, {kRightElbow, kChest},
        {kLeftHand, kLeftElbow}, {kRightHand, kRightElbow}};
    constexpr i32 kBody[] = {kHips, kChest, kLeftKnee, kRightKnee, kLeftElbow, kRightElbow, kHead};

    for (i32 i = 0; i < EftAuraPrm::kFlameNodes; i++)
        look->flameNodes[i] = {kBurning[i].node, kBurning[i].partner, kNone};
    copy(look->bodyNodes, kBody);
    // Sparks take the flames' nodes in turn: the remainder brings entry kFlameNodes back to the
    // left foot, so there may be more spark nodes than pairs.
    for (i32 i = 0; i < EftAuraPrm::kSparkNodes; i++)
        look->sparkNodes[i] = {kBurning[i % EftAuraPrm::kFlameNodes].node, kNone};
}

void setSparks(EftAuraPrm *look)
{
    look->sparkFadeIn = look->sparkFadeOut = 8.0_r;
    look->sparkLife = look->shortSparkLife = {30.0_r, 0.0_r};
    look->sparkSpacing = 100.0_r;
    look->sparkSpin = 0.1_r;
    look->sparkDamping = 1.0_r;
    for (auto &looks : look->sparkLooks)
        std::ranges::fill(looks, EftAuraPrm::SparkLook{0.2_r, 0.3_r});
    look->risingSparkSpin = look->risingSparkSpeed = 2.0_r;
}

void setRings(GlowCfg *look)
{
    // One node for each ring, with the chest in it twice. The table has ten entries, which is the
    // most that kRings may be.
    constexpr i32 kNodes[] = {kHead,  kChest,     kHips,     kRightElbow, kLeftElbow,
                              kChest, kRightKnee, kLeftKnee, kRightFoot,  kLeftFoot};
    constexpr GlowCfg::Factors kSame = {1.0_r, 1.0_r, 1.0_r, 1.0_r};

    for (i32 i = 0; i < GlowCfg::kRings; i++)
        look->rings[i] = {kNodes[i], 0, kSame};
    std::ranges::fill(look->fastRings, kSame);
}

} // namespace

Bytes writeAuraLook()
{
    EftAuraPrm look{};
    setFlames(&look);
    setNodes(&look);
    setSparks(&look);
    look.fadeIn = look.fadeOut = 15.0_r;
    look.peakFrames = 10.0_r;
    look.size = look.alpha = {10.0_r, 10.0_r};
    std::ranges::transform(kColours, look.colours, makeColours);
    // Takes colours from the front of the table, one for each special set, so there can't be more
    // of those than the nine colours.
    std::ranges::transform(kColours, kColours + std::size(look.specialColours), look.specialColours, makeColours);
    return Bytes().put(look);
}

Bytes writeGlowLook()
{
    constexpr EftSpread kSame = {1.0_r, 0.0_r};
    constexpr GlowCfg::BladeClass kBlade = {kSame, {1.2_r, 0.6_r}, {0.8_r, 0.4_r}, kSame, {0.6_r, 0.3_r}, {}, {}};
    const auto makeGlow = [](const Vec4 &colour) { return GlowCfg::Colours{colour, {colour, colour, colour, colour}}; };

    GlowCfg look{};
    look.growPart = 0.3_r;
    look.phaseFrames = 4.0_r;
    look.shapeHeight = 1.0_r;
    look.drift = {-1.8_r, 0.0_r}; // up
    look.driftOfMovement = -0.5_r;
    look.life = {8.0_r, 6.0_r};
    copy(look.widths, (const Real[]){1.4_r, 2.8_r, 1.0_r});
    copy(look.lengths, (const Real[]){3.0_r, 8.0_r, 11.0_r});
    look.specialWidth = look.specialLength = 1.0_r;
    look.firstWidth = look.singleWidth = look.secondWidth = 1.0_r;
    look.singleLength = 1.0_r;
    look.secondLength = 0.7_r;
    std::ranges::fill(look.classes, kBlade);
    look.shapeScale = 1.0_r;
    look.fadeIn = look.fadeOut = 4.0_r;
    std::ranges::fill(look.shapePoints, Vec4{0.0_r, -1.0_r, 0.0_r, 1.0_r});
    // Both indexes share the same upright quad; only the pictures differ, and those of index 1 are
    // mirrored.
    for (i32 i = 0; i < 2; i++) {
        copy(look.quads[i], kStanding);
        copy(look.secondTextures[i], kPicture[i]);
        for (auto &picture : look.textures[i])
            copy(picture, kPicture[i]);
    }
    setRings(&look);
    std::ranges::transform(kColours, look.colours, makeGlow);
    std::ranges::transform(kColours, kColours + std::size(look.specialColours), look.specialColours, makeGlow);
    return Bytes().put(look);
}

Bytes writeFlames()
{
    constexpr i32 kPalettes = 14;

    const Texture flame = paintLight([](float x, float y) {
        // The sway shrinks to nothing at y = 1, the foot of the flame, so only the upper part
        // leans.
        const float bend = 0.18f * std::sin(5 * y + 1) * (1 - y);
        // Zero at the tip, about 0.64 at its widest near y = 0.77, and 0.57 at the foot.
        const float width = 0.9f * std::pow(y, 0.8f) * std::sqrt(std::max(1.25f - y, 0.0f) * 1.6f);
        // 1 on the bent middle line, 0 at the flame's width from it, negative beyond. The lower
        // limit of 0.01 prevents a division by zero at the tip, where the width is 0.
        const float edge = 1 - std::abs(x - bend) / std::max(width, 0.01f);
        // The last factor fades the foot over the lowest fifth: y = 0.9 gives 0.5 and y = 1 gives
        // 0, so the flame has no hard lower edge.
        return 1.6f * edge * std::fmin(1, 5 * (1 - y));
    });
    TextureSet set;
    // The flame is painted once and added fourteen times, so all entries look the same.
    for (i32 i = 0; i < kPalettes; i++)
        set.add(flame);
    return set.write();
}

Bytes writeAuraSparks()
{
    // 2 * y - 1 stretches y from 0..1 to -1..1 like x, which makes the spot round: 1 in the
    // centre, 0 at the edge.
    return TextureSet().add(paintLight([](float x, float y) { return 1 - std::hypot(x, 2 * y - 1); })).write();
}
