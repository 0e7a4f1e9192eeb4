/*
 * Treats each row of a texture as a ramp from dark to light and redraws it in two shades with a
 * short transition. LookFilter_Apply takes a row's shades from its own texels, stretches the row
 * to at least 256 pixels and shades it after stretching, so the edge can be finer than a source
 * texel. Rows don't affect each other.
 */
#include "gs/texture/look_filter.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using Colour = std::array<float, 3>;

Colour colourOf(u32 pixel)
{
    return {static_cast<float>(pixel & 0xFF), static_cast<float>(pixel >> 8 & 0xFF),
            static_cast<float>(pixel >> 16 & 0xFF)};
}

float luminance(const Colour &c)
{
    return c[0] * 0.3f + c[1] * 0.59f + c[2] * 0.11f;
}

float mean(const Colour &c)
{
    return (c[0] + c[1] + c[2]) / 3;
}

// What a row of a light ramp runs between.
struct Shades {
    float darkest, contrast;
    Colour shadow, light;
};

Shades shadesOf(const u32 *row, i32 width)
{
    static constexpr Colour kCool = {0.84f, 0.84f, 1.1f};
    float lowest = 1e9f, highest = -1e9f;
    Colour low{}, high{};
    for (i32 x = 0; x < width; x++) {
        const Colour colour = colourOf(row[x]);
        const float l = luminance(colour);
        if (l < lowest) {
            lowest = l;
            low = colour;
        }
        if (l > highest) {
            highest = l;
            high = colour;
        }
    }
    Colour middle;
    // The shadow starts from a colour 38% of the way from the darkest to the brightest. Greys of
    // 40 and 240 give 116, which kCool turns into about 97, 97 and 128; the light stays at 240.
    for (u32 ch = 0; ch < 3; ch++)
        middle[ch] = low[ch] + (high[ch] - low[ch]) * 0.38f;

    Shades shades{lowest, highest - lowest, {}, {}};
    for (u32 ch = 0; ch < 3; ch++) {
        shades.shadow[ch] = ((middle[ch] - mean(middle)) * 1.15f + mean(middle)) * kCool[ch];
        shades.light[ch] = (high[ch] - mean(high)) * 1.12f + mean(high);
    }
    return shades;
}

// How much of the light shade a pixel gets: nothing or all, with a narrow band between.
float lit(const Shades &shades, const Colour &colour)
{
    // A nearly flat row has no edge to find, and a contrast of 0 would divide by zero below.
    if (shades.contrast <= 4)
        return 0.6238426f;
    const float t = (luminance(colour) - shades.darkest) / shades.contrast;
    // Nothing up to t = 0.36, all from 0.6, and a smooth curve between: t = 0.48 gives u = 0.5 and
    // half the light.
    const float u = std::clamp((t - 0.36f) / 0.24f, 0.0f, 1.0f);
    return (3 - 2 * u) * u * u;
}

u32 resample(const u32 *row, i32 width, float x)
{
    // Floor and not a cast, so that part stays between 0 and 1 even left of the first texel, where
    // both neighbours are clamped to that texel.
    const float start = std::floor(x);
    const float part = x - start;
    const i32 left = static_cast<i32>(start);
    const u32 a = row[std::clamp(left, 0, width - 1)];
    const u32 b = row[std::clamp(left + 1, 0, width - 1)];
    u32 pixel = 0;
    for (u32 shift = 0; shift < 32; shift += 8) {
        const float from = static_cast<float>(a >> shift & 0xFF);
        const float to = static_cast<float>(b >> shift & 0xFF);
        pixel |= static_cast<u32>(from + (to - from) * part + 0.5f) << shift;
    }
    return pixel;
}

u32 shade(const Shades &shades, u32 pixel, float strength)
{
    const Colour in = colourOf(pixel);
    const float m = lit(shades, in);
    u32 out = pixel & 0xFF000000;
    for (u32 ch = 0; ch < 3; ch++) {
        // The added saturation and the cool tint can leave the range of a byte, which would spill
        // into the next channel.
        const float shaded = std::clamp(shades.shadow[ch] + (shades.light[ch] - shades.shadow[ch]) * m, 0.0f, 255.0f);
        out |= static_cast<u32>(in[ch] + (shaded - in[ch]) * strength + 0.5f) << ch * 8;
    }
    return out;
}

} // namespace

i32 LookFilter_Width(i32 width)
{
    return std::max(width, 256);
}

void LookFilter_Apply(const u32 *pixels, i32 width, i32 height, i32 strength, u32 *out)
{
    const i32 outWidth = LookFilter_Width(width);
    const float part = static_cast<float>(strength) / 100;
    for (i32 y = 0; y < height; y++, pixels += width) {
        const Shades shades = shadesOf(pixels, width);
        for (i32 column = 0; column < outWidth; column++) {
            // Pixel centres are mapped to texel centres. From 64 to 256, column 3 lands at 0.375,
            // three eighths of the way from texel 0 to texel 1.
            const float x =
                (static_cast<float>(column) + 0.5f) * static_cast<float>(width) / static_cast<float>(outWidth);
            *out++ = shade(shades, resample(pixels, width, x - 0.5f), part);
        }
    }
}
