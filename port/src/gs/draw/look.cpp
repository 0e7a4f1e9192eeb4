/*
 * Applies the mods' energy settings to the vertices of a draw and gathers lights from the draws
 * that glow. applyLook first measures a light from the unchanged vertices, then strengthens their
 * colours in place. addLight joins a light to one close by or stores it in sLights, which starts
 * empty with the first light of each frame. The grade pass takes the lights from there.
 */
#include "gs/draw/look.h"

#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/records.h"
#include "gs/draw/state.h"
#include "gs/registers.h"
#include "gs/texture/cache.h"
#include "ui/mods.h"

#include <algorithm>
#include <cmath>

GsLight sLights[kMaxLights];
i32 sLightCount;
u32 sLightFrame;

namespace {

constexpr float kWidestLight = 900; // wider ones are flashes over the whole picture
constexpr float kSmallestRadius = 2;
constexpr float kFullStrengthRadius = 160;
constexpr float kFaintest = 0.02f;
constexpr float kSameDepth = 0.02f;

bool shines(const GsDraw &record, i32 context)
{
    const auto prim = std::bit_cast<GsPrim>(gGs.prim);
    const auto alpha = std::bit_cast<GsAlpha>(gGs.alpha[context]);
    // Source times a factor plus what is already there: this blend can only brighten, which marks
    // a glow. Draws outside the main frame buffer or textured from a render target give no light.
    const bool adds = prim.blend && alpha.a == 0 && alpha.b == 2 && alpha.d == 1;
    return adds && prim.textured && !record.texIsTarget && gsTargets[record.target].base == gGsMainFbp;
}

GsLight lightOf(const GsDraw &record, i32 context, const GsDrawVertex *vertices, i32 count)
{
    // The first vertex is read before the loop, so count has to be at least 1.
    float left = vertices[0].x, right = left, top = vertices[0].y, bottom = top;
    GsLight light{};
    for (i32 i = 0; i < count; i++) {
        const GsDrawVertex &v = vertices[i];
        left = std::min(left, v.x);
        right = std::max(right, v.x);
        top = std::min(top, v.y);
        bottom = std::max(bottom, v.y);
        // An alpha of 128 counts as 1 and the weight stops at 2. Four white vertices with alpha
        // 128 add up to 1 in each channel.
        const float weight = std::min(2.0f, static_cast<float>(v.a) / 128) / 255 / static_cast<float>(count);
        light.red += static_cast<float>(v.r) * weight;
        light.green += static_cast<float>(v.g) * weight;
        light.blue += static_cast<float>(v.b) * weight;
        light.depth += v.z / static_cast<float>(count);
    }
    // The empty light has radius 0, which applyLook turns away.
    if (right - left >= kWidestLight)
        return {};
    light.depth *= depthMaximum(context) / 65536;

    const GsTexCacheEntry *texture = TextureCache_Last();
    // The average colour is used only if the texture looked up last is the one of this draw;
    // otherwise the vertex colours stand alone.
    if (texture && texture->handle == record.texture) {
        light.red *= texture->avgColour[0];
        light.green *= texture->avgColour[1];
        light.blue *= texture->avgColour[2];
    }
    light.x = (left + right) / 2;
    light.y = (top + bottom) / 2;
    light.radius = std::max(right - left, bottom - top) / 2;
    const float brightness = (light.red + light.green + light.blue) * 2 / 3;
    // White at full weight has brightness 2, so a radius of 160 gives 320. A larger radius adds no
    // more strength.
    light.strength = brightness * std::min(light.radius, kFullStrengthRadius);
    return light;
}

bool isPartOf(const GsLight &light, const GsLight &other)
{
    // Radii of 10 and 20 join when the centres are less than 18 apart. The depths must be close
    // too, so that a light far behind another stays separate.
    const float reach = 0.6f * (light.radius + other.radius);
    return std::hypot(light.x - other.x, light.y - other.y) < reach &&
           std::fabs(light.depth - other.depth) < kSameDepth;
}

void merge(GsLight *into, const GsLight &light)
{
    // The new circle spans both boxes: with radius 10 at x 0 and at x 10, the sides are -10 and
    // 20, which gives centre 5 and radius 15 if the heights agree.
    const float left = std::min(into->x - into->radius, light.x - light.radius);
    const float right = std::max(into->x + into->radius, light.x + light.radius);
    const float top = std::min(into->y - into->radius, light.y - light.radius);
    const float bottom = std::max(into->y + into->radius, light.y + light.radius);
    const float strength = into->strength + light.strength;
    // Colour and depth lean to the stronger light: strengths 3 and 1 give a share of 0.25. The sum
    // is never zero, as applyLook lets in only lights above kFaintest.
    const float share = light.strength / strength;
    *into = {.x = (left + right) / 2,
             .y = (top + bottom) / 2,
             .radius = std::max(right - left, bottom - top) / 2,
             .depth = std::lerp(into->depth, light.depth, share),
             .red = std::lerp(into->red, light.red, share),
             .green = std::lerp(into->green, light.green, share),
             .blue = std::lerp(into->blue, light.blue, share),
             .strength = strength};
}

void addLight(const GsLight &light)
{
    if (sLightFrame != gGsFrame) {
        sLightFrame = gGsFrame;
        sLightCount = 0;
    }
    // Joins the first light that fits; the grown light is not compared with the rest again.
    for (i32 i = 0; i < sLightCount; i++)
        if (isPartOf(light, sLights[i]))
            return merge(&sLights[i], light);
    if (sLightCount < kMaxLights) {
        sLights[sLightCount++] = light;
        return;
    }
    // All places are taken here, and the weakest light gives way only to a stronger one.
    GsLight *weakest = std::min_element(sLights, sLights + kMaxLights,
                                        [](const GsLight &a, const GsLight &b) { return a.strength < b.strength; });
    if (weakest->strength < light.strength)
        *weakest = light;
}

u8 strengthen(u8 channel, float mean, float energy)
{
    // Moves the channel away from the mean, then brightens it. With energy 1 and a mean of 100, 60
    // becomes 46 and then 71, while 200 becomes 235 and then stops at 255. The clamp comes before
    // the cast, since larger values do not fit a u8.
    const float saturated = (static_cast<float>(channel) - mean) * (1 + 0.35f * energy) + mean;
    return static_cast<u8>(std::clamp(saturated * (1 + 0.55f * energy), 0.0f, 255.0f));
}

} // namespace

void applyLook(const GsDraw &record, i32 context, GsDrawVertex *vertices, i32 count)
{
    const ModsLook *look = Mods_Look();
    // Measured before the loop below changes the colours, so the energy setting does not make the
    // lights stronger.
    if (look->energyLight >= 1 && shines(record, context)) {
        const GsLight light = lightOf(record, context, vertices, count);
        if (light.radius >= kSmallestRadius && light.strength > kFaintest)
            addLight(light);
    }
    if (look->energy < 1)
        return;
    const float energy = static_cast<float>(look->energy) / 100;
    for (i32 i = 0; i < count; i++) {
        GsDrawVertex &v = vertices[i];
        // Taken before the first channel is overwritten, so that all three move away from the same
        // mean.
        const float mean = static_cast<float>(v.r + v.g + v.b) / 3;
        v.r = strengthen(v.r, mean, energy);
        v.g = strengthen(v.g, mean, energy);
        v.b = strengthen(v.b, mean, energy);
    }
}
