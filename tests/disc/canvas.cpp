#include "tests/disc/canvas.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>

#define STB_TRUETYPE_IMPLEMENTATION
#define STBTT_STATIC
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_truetype.h>
#pragma GCC diagnostic pop

namespace {

class Face {
public:
    explicit Face(const char *path)
    {
        std::ifstream file(path, std::ios::binary);
        data_.assign(std::istreambuf_iterator<char>(file), {});
        if (data_.empty() || !stbtt_InitFont(&info_, reinterpret_cast<const u8 *>(data_.data()), 0)) {
            std::fprintf(stderr, "disc: no font at %s\n", path);
            std::exit(1);
        }
    }
    const stbtt_fontinfo *info() const { return &info_; }

private:
    std::vector<char> data_;
    stbtt_fontinfo info_;
};

const stbtt_fontinfo *face(bool bold)
{
    static const Face plain("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
    static const Face heavy("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf");
    return (bold ? heavy : plain).info();
}

u8 mix(u8 from, u8 to, float part)
{
    return static_cast<u8>(std::lround(from + (to - from) * part));
}

} // namespace

void Canvas::blend(i32 x, i32 y, Colour colour, float cover)
{
    if (x < 0 || y < 0 || x >= static_cast<i32>(width_) || y >= static_cast<i32>(height()))
        return;
    Colour &pixel = pixels_[static_cast<u32>(y) * width_ + static_cast<u32>(x)];
    const float above = cover * colour.a / 255, below = pixel.a / 255.0f * (1 - above);
    const float alpha = above + below;
    if (alpha <= 0)
        return;
    pixel = {mix(pixel.r, colour.r, above / alpha), mix(pixel.g, colour.g, above / alpha),
             mix(pixel.b, colour.b, above / alpha), static_cast<u8>(std::lround(alpha * 255))};
}

Canvas &Canvas::fill(i32 left, i32 top, i32 right, i32 bottom, Colour colour)
{
    return shade(left, top, right, bottom, colour, colour);
}

Canvas &Canvas::shade(i32 left, i32 top, i32 right, i32 bottom, Colour from, Colour to)
{
    for (i32 y = top; y < bottom; y++) {
        const float part = static_cast<float>(y - top) / static_cast<float>(std::max(bottom - top - 1, 1));
        const Colour colour = {mix(from.r, to.r, part), mix(from.g, to.g, part), mix(from.b, to.b, part),
                               mix(from.a, to.a, part)};
        for (i32 x = left; x < right; x++)
            blend(x, y, colour, 1);
    }
    return *this;
}

Canvas &Canvas::disc(float x, float y, float radius, Colour colour)
{
    for (i32 py = static_cast<i32>(y - radius) - 1; py <= y + radius + 1; py++) {
        for (i32 px = static_cast<i32>(x - radius) - 1; px <= x + radius + 1; px++) {
            const float distance = std::hypot(px + 0.5f - x, py + 0.5f - y);
            blend(px, py, colour, std::clamp(radius - distance + 0.5f, 0.0f, 1.0f));
        }
    }
    return *this;
}

float Canvas::text(float x, float y, float size, std::u16string_view text, Colour colour, bool bold)
{
    const stbtt_fontinfo *font = face(bold);
    const float scale = stbtt_ScaleForMappingEmToPixels(font, size);
    for (const char16_t code : text) {
        i32 width = 0, height = 0, left = 0, top = 0, advance = 0, bearing = 0;
        const float shift = x - std::floor(x);
        u8 *glyph = stbtt_GetCodepointBitmapSubpixel(font, scale, scale, shift, 0, code, &width, &height, &left, &top);
        for (i32 i = 0; i < width * height; i++)
            blend(static_cast<i32>(std::floor(x)) + left + i % width, static_cast<i32>(y) + top + i / width, colour,
                  glyph[i] / 255.0f);
        stbtt_FreeBitmap(glyph, nullptr);
        stbtt_GetCodepointHMetrics(font, code, &advance, &bearing);
        x += static_cast<float>(advance) * scale;
    }
    return x;
}

float Canvas::textWidth(float size, std::u16string_view text, bool bold)
{
    return Canvas(1, 1).text(0, -1000, size, text, {0, 0, 0, 0}, bold);
}

Canvas Canvas::stretched(u32 x, u32 y, u32 width, u32 height, u32 newWidth, u32 newHeight) const
{
    Canvas result(newWidth, newHeight);
    for (u32 row = 0; row < newHeight; row++) {
        for (u32 column = 0; column < newWidth; column++)
            result.pixels_[row * newWidth + column] = at(x + column * width / newWidth, y + row * height / newHeight);
    }
    return result;
}
