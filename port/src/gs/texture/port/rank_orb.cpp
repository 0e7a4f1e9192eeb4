/*
 * Computes a shiny ball with stars on it, without any source picture. Each pixel averages 16
 * samples: a sample is mapped into a unit disc, shade() lights it as a point on a sphere, and
 * baseColour() chooses between ball and star. The alpha comes out in the GS's range already, so
 * Artwork_ToGsAlpha must not be applied to it.
 */
#include "gs/texture/port/rank_orb.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

constexpr i32 kSide = 128;
constexpr i32 kSubsamples = 4; // along each side of a pixel

struct Place {
    float x, y;
};

// Tips at radius 1 alternate with inner corners at radius 0.45. Rows grow downwards, so the first
// tip points up.
constexpr Place kOutline[] = {
    {0, -1},    {0.264503f, -0.364058f}, {0.951057f, -0.309017f}, {0.427975f, 0.139058f},   {0.587785f, 0.809017f},
    {0, 0.45f}, {-0.587785f, 0.809017f}, {-0.427975f, 0.139058f}, {-0.951057f, -0.309017f}, {-0.264503f, -0.364058f},
};

// Row n - 1 holds the centres for n stars. The unused places are zeros, which would read as a star
// in the middle, so only the first n may be looked at.
constexpr Place kStars[7][7] = {
    {{0, 0}},
    {{-0.25f, -0.23f}, {0.25f, 0.23f}},
    {{0, -0.32f}, {-0.29f, 0.22f}, {0.29f, 0.22f}},
    {{-0.27f, -0.27f}, {0.27f, -0.27f}, {-0.27f, 0.27f}, {0.27f, 0.27f}},
    {{-0.32f, -0.32f}, {0.32f, -0.32f}, {0, 0}, {-0.32f, 0.32f}, {0.32f, 0.32f}},
    {{-0.28f, -0.4f}, {0.28f, -0.4f}, {-0.28f, 0}, {0.28f, 0}, {-0.28f, 0.4f}, {0.28f, 0.4f}},
    {{0, -0.45f}, {-0.39f, -0.23f}, {0.39f, -0.23f}, {0, 0}, {-0.39f, 0.23f}, {0.39f, 0.23f}, {0, 0.45f}},
};

bool isInStar(Place p)
{
    if (std::abs(p.x) > 1 || std::abs(p.y) > 1)
        return false;
    bool inside = false;
    for (std::size_t i = 0; i < std::size(kOutline); i++) {
        const Place a = kOutline[i], b = kOutline[(i + 1) % std::size(kOutline)];
        // Counts the edges that cross the point's row to its right; an odd count means inside. For
        // the centre there is one, at about x = 0.59. Level edges fail the first test, so the
        // division never meets a zero.
        if ((a.y > p.y) != (b.y > p.y) && a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x) > p.x)
            inside = !inside;
    }
    return inside;
}

bool isInStars(Place p, i32 stars)
{
    if (!stars)
        return false;
    const float radius = stars == 1 ? 0.25f : 0.18f;
    return std::ranges::any_of(std::span(kStars[stars - 1], static_cast<u32>(stars)), [=](Place star) {
        // Moves and scales the point instead of the outline: one star has radius 0.25, several
        // have 0.18.
        return isInStar({(p.x - star.x) / radius, (p.y - star.y) / radius});
    });
}

struct Light {
    float r, g, b;
};

Light baseColour(Place p, i32 stars, float light, float rim)
{
    if (!stars)
        return {0.11f * light + 0.13f, 0.26f + 0.15f * light, 0.15f * light + 0.29f};
    if (isInStars(p, stars))
        return {0.12f * light + 0.62f, 0.025f * light + 0.035f, 0.018f};
    return {0.33f * light + 0.67f - 0.19f * rim, 0.53f * light + 0.2f - 0.14f * rim, 0.085f * light + 0.018f};
}

// The sphere at a point of the unit disc.
Light shade(Place p, i32 stars)
{
    // The height of the sphere, 1 in the middle and 0 at the edge. The point must lie inside the
    // disc, or the root would be of a negative number.
    const float z = std::sqrt(1 - p.x * p.x - p.y * p.y);
    const float light = std::clamp(-0.34f * p.x - 0.46f * p.y + 0.82f * z, 0.0f, 1.0f);
    const float rim = (1 - z) * (1 - z) * (1 - z);
    const float dx = p.x + 0.33f, dy = p.y + 0.39f;
    // A highlight up and to the left of the middle, wider than it is high.
    const float shine = std::exp(-(dx * dx / 0.026f + dy * dy / 0.015f));
    const Light base = baseColour(p, stars, light, rim);
    const auto lit = [shine](float channel, float white) {
        return std::clamp(channel * (1 - 0.72f * shine) + white * shine, 0.0f, 1.0f);
    };
    return {lit(base.r, 0.72f), lit(base.g, 0.69f), lit(base.b, 0.4f)};
}

u32 pixelAt(i32 x, i32 y, i32 stars)
{
    Light sum = {};
    float weights = 0;
    const auto toDisc = [](i32 pixel, i32 part) {
        const float place = static_cast<float>(pixel) + (static_cast<float>(part) + 0.5f) / kSubsamples;
        // Dividing by 0.94 leaves a margin: the ball's radius is about 60 of the 64 pixels.
        return (place / kSide * 2 - 1) / 0.94f;
    };
    for (i32 i = 0; i < kSubsamples * kSubsamples; i++) {
        const Place p = {toDisc(x, i % kSubsamples), toDisc(y, i / kSubsamples)};
        const float square = p.x * p.x + p.y * p.y;
        if (square >= 1)
            continue;
        const float edge = std::clamp((1 - std::sqrt(square)) / 0.1f, 0.0f, 1.0f);
        // Fades the outer tenth smoothly: at radius 0.95 the edge is 0.5 and so is the weight.
        const float weight = (3 - 2 * edge) * edge * edge;
        const Light light = shade(p, stars);
        sum = {sum.r + light.r * weight, sum.g + light.g * weight, sum.b + light.b * weight};
        weights += weight;
    }
    // Corners have no sample inside the ball, and the averages below would divide by zero.
    if (weights == 0)
        return 0;
    // Dividing by the weights instead of 16 keeps the edge from darkening; only the alpha falls
    // there. Sixteen full samples give 128.
    const auto channel = [weights](float value) { return static_cast<u32>(value / weights * 255 + 0.5f); };
    const auto alpha = static_cast<u32>(weights / (kSubsamples * kSubsamples) * 128 + 0.5f);
    return channel(sum.r) | channel(sum.g) << 8 | channel(sum.b) << 16 | alpha << 24;
}

} // namespace

// Takes 0 to 7 stars; the number indexes the table unchecked.
Pixels RankOrb_Draw(i32 stars)
{
    Pixels pixels(kSide, kSide);
    for (i32 i = 0; pixels.words && i < kSide * kSide; i++)
        pixels.words[static_cast<u32>(i)] = pixelAt(i % kSide, i / kSide, stars);
    return pixels;
}
