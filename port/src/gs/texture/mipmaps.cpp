/*
 * Uploads a picture either alone or with a chain of halved copies, each made from the one before.
 * Pixels own their words until upload releases them to the back end level by level. A lack of
 * memory shortens the chain and a lack of slots drops it, but a failed upload gives up the whole
 * texture.
 */
#include "gs/texture/mipmaps.h"

#include "gs/draw/settings.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

namespace {

// Enough to bring a side of 2048 down to 1.
constexpr std::size_t kMostLevels = 12;

// The mean of four texels. What can't be seen doesn't colour the rest.
u32 mean(const u32 (&texels)[4])
{
    u32 alpha = 0;
    for (const u32 texel : texels)
        alpha += texel >> 24;
    u32 out = (alpha + 2) / 4 << 24;
    // A red texel with alpha 128 beside three with alpha 0 stays full red and gets alpha 32. If
    // all four have alpha 0 they count equally, which also avoids dividing by zero.
    for (const u32 shift : {0, 8, 16}) {
        u32 sum = 0;
        for (const u32 texel : texels)
            sum += (texel >> shift & 0xFF) * (alpha ? texel >> 24 : 1);
        out |= sum / (alpha ? alpha : 4) << shift;
    }
    return out;
}

Pixels halve(const Pixels &from)
{
    Pixels half(std::max(from.width / 2, 1), std::max(from.height / 2, 1));
    if (!half.words)
        return half;
    u32 *out = half.words.get();
    for (i32 y = 0; y < half.height; y++) {
        const u32 *upper = &from.words[static_cast<u32>(y * 2 * from.width)];
        // Sides are halved downwards, so the limit only matters for a side of 1, where the same
        // row or column counts twice.
        const u32 *lower = &from.words[static_cast<u32>(std::min(y * 2 + 1, from.height - 1) * from.width)];
        for (i32 x = 0; x < half.width; x++) {
            const i32 left = x * 2, right = std::min(left + 1, from.width - 1);
            *out++ = mean({upper[left], upper[right], lower[left], lower[right]});
        }
    }
    return half;
}

GsTexture upload(std::span<Pixels> levels)
{
    const auto width = static_cast<u32>(levels[0].width), height = static_cast<u32>(levels[0].height);
    const GsTexture texture = sBackend->tex_create(width, height, 0, static_cast<int>(levels.size()));
    for (std::size_t i = 0; texture && i < levels.size(); i++) {
        const u32 bytes = levels[i].count() * 4;
        // The words are given away whether or not the call succeeds. Levels that aren't reached
        // are still freed by their own Pixels.
        if (!sBackend->tex_upload(texture, static_cast<int>(i), static_cast<u32>(levels[i].width),
                                  static_cast<u32>(levels[i].height), 0, levels[i].words.release(), bytes)) {
            sBackend->tex_destroy(texture);
            return 0;
        }
    }
    return texture;
}

} // namespace

GsTexture Mipmaps_UploadPlain(Pixels pixels)
{
    return pixels.words ? upload({&pixels, 1}) : 0;
}

GsTexture qvo_upload(Pixels pixels)
{
    if (!pixels.words)
        return 0;
    std::vector<Pixels> levels;
    levels.push_back(std::move(pixels));
    while (levels.size() < kMostLevels && levels.back().count() > 1) {
        Pixels next = halve(levels.back());
        if (!next.words)
            break;
        levels.push_back(std::move(next));
    }
    const bool fits = sBackend->slots() >= static_cast<int>(levels.size());
    return upload(std::span(levels).first(fits ? levels.size() : 1));
}
