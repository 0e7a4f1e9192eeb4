/*
 * Draws shapes, TrueType text and scaled pictures into a row-major array of RGBA pixels in memory.
 * Shapes and letters work out how much of each pixel they cover and pass it to blend, which clips
 * to the picture and lays one colour over another, while stretched fills its result directly.
 * Alpha is kept apart from the colours, not multiplied into them. The first text loads the fonts,
 * which then stay loaded.
 */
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

// After stbtt_InitFont, info_ points into the bytes of data_, so these must stay unchanged for as
// long as info_ is used. A copied Face would still point into the first one's bytes.
class Face {
public:
    explicit Face(const char *path)
    {
        std::ifstream file(path, std::ios::binary);
        data_.assign(std::istreambuf_iterator<char>(file), {});
        // A file that cannot be opened reads as empty. This is tested first, as stbtt_InitFont is
        // not told the length.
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

float lengthOf(float x, float y)
{
    return std::sqrt(x * x + y * y);
}

u8 toByte(float value)
{
    // The cast cuts off, so the added half rounds to the nearest: 127.5 becomes 128. The value
    // must lie from 0 to 255.
    return static_cast<u8>(value + 0.5f);
}

u8 mix(u8 from, u8 to, float part)
{
    return toByte(from + (to - from) * part);
}

} // namespace

Colour mix(Colour from, Colour to, float part)
{
    return {mix(from.r, to.r, part), mix(from.g, to.g, part), mix(from.b, to.b, part), mix(from.a, to.a, part)};
}

void Canvas::blend(i32 x, i32 y, Colour colour, float cover)
{
    // Callers may draw past the edges, and textWidth relies on it.
    if (x < 0 || y < 0 || x >= static_cast<i32>(width_) || y >= static_cast<i32>(height()))
        return;
    Colour &pixel = pixels_[static_cast<u32>(y) * width_ + static_cast<u32>(x)];
    if (cover >= 1 && colour.a == 255) {
        pixel = colour;
        return;
    }
    // Half-covered opaque red on a clear pixel gives above 0.5 and below 0: the colour becomes
    // wholly red, as 0.5 / 0.5 is 1, with a stored alpha of 128. On an opaque pixel alpha stays 1
    // and the colours mix evenly.
    const float above = cover * colour.a / 255, below = pixel.a / 255.0f * (1 - above);
    const float alpha = above + below;
    if (alpha <= 0)
        return;
    pixel = {mix(pixel.r, colour.r, above / alpha), mix(pixel.g, colour.g, above / alpha),
             mix(pixel.b, colour.b, above / alpha), toByte(alpha * 255)};
}

Canvas &Canvas::fill(i32 left, i32 top, i32 right, i32 bottom, Colour colour)
{
    return shade(left, top, right, bottom, colour, colour);
}

Canvas &Canvas::shade(i32 left, i32 top, i32 right, i32 bottom, Colour from, Colour to)
{
    for (i32 y = top; y < bottom; y++) {
        // The last row reaches `to` exactly: five rows get 0, 0.25, 0.5, 0.75 and 1. A single row
        // gets `from`, as the divisor is at least 1.
        const float part = static_cast<float>(y - top) / static_cast<float>(std::max(bottom - top - 1, 1));
        const Colour colour = mix(from, to, part);
        for (i32 x = left; x < right; x++)
            blend(x, y, colour, 1);
    }
    return *this;
}

Canvas &Canvas::disc(float x, float y, float radius, Colour colour)
{
    for (i32 py = static_cast<i32>(y - radius) - 1; py <= y + radius + 1; py++) {
        for (i32 px = static_cast<i32>(x - radius) - 1; px <= x + radius + 1; px++) {
            // The edge fades over one pixel: with a radius of 10, a pixel whose centre is 9.5 away
            // is fully covered, at 10 half and at 10.5 not at all.
            const float distance = lengthOf(px + 0.5f - x, py + 0.5f - y);
            if (distance < radius + 0.5f)
                blend(px, py, colour, std::min(radius - distance + 0.5f, 1.0f));
        }
    }
    return *this;
}

Canvas &Canvas::box(i32 left, i32 top, i32 right, i32 bottom, float radius, Colour from, Colour to)
{
    Canvas shaded(1, static_cast<u32>(bottom - top));
    shaded.shade(0, 0, 1, bottom - top, from, to);
    const float middleX = static_cast<float>(left + right) / 2, middleY = static_cast<float>(top + bottom) / 2;
    // Cover depends on the distance from an inner rectangle, which is the box less the radius on
    // each side. In a box of 20 by 20 with a radius of 4, the outermost centres are 9.5 from the
    // middle, so dx is 3.5 and a straight edge is full; in the corner the distance is 4.95 and
    // nothing is drawn.
    const float halfWidth = static_cast<float>(right - left) / 2 - radius;
    const float halfHeight = static_cast<float>(bottom - top) / 2 - radius;
    for (i32 y = top; y < bottom; y++) {
        for (i32 x = left; x < right; x++) {
            const float dx = std::max(std::abs(x + 0.5f - middleX) - halfWidth, 0.0f);
            const float dy = std::max(std::abs(y + 0.5f - middleY) - halfHeight, 0.0f);
            blend(x, y, shaded.at(0, static_cast<u32>(y - top)),
                  std::clamp(radius - lengthOf(dx, dy) + 0.5f, 0.0f, 1.0f));
        }
    }
    return *this;
}

float Canvas::text(float x, float y, float size, std::u16string_view text, Colour colour, bool bold)
{
    const stbtt_fontinfo *font = face(bold);
    const float scale = stbtt_ScaleForMappingEmToPixels(font, size);
    // Each UTF-16 unit is taken as a whole character, so surrogate pairs do not work, and no
    // kerning is applied.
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
    // The line at -1000 keeps the letters off the picture, so only the pen moves. It starts at 0,
    // and where it ends is the width.
    return Canvas(1, 1).text(0, -1000, size, text, {0, 0, 0, 0}, bold);
}

Canvas &Canvas::title(float x, float y, float size, std::u16string_view text, Colour colour, Colour border, float width)
{
    // Copies 22.5 degrees apart on a circle make the border. The letters come last, to cover its
    // inside.
    constexpr i32 kSteps = 16;
    for (i32 step = 0; step < kSteps; step++) {
        const float angle = 6.2831853f * static_cast<float>(step) / kSteps;
        this->text(x + std::cos(angle) * width, y + std::sin(angle) * width, size, text, border, true);
    }
    this->text(x, y, size, text, colour, true);
    return *this;
}

// Each new pixel is the mean of what it covers.
Canvas Canvas::stretched(u32 x, u32 y, u32 width, u32 height, u32 newWidth, u32 newHeight) const
{
    struct Share {
        u32 at;
        float part;
    };
    // The shares of one new pixel add up to 1. Three pixels made into two have a step of 1.5: the
    // first new one covers pixel 0 and half of pixel 1, with parts of 2/3 and 1/3.
    const auto sharesOf = [](u32 from, u32 size, u32 newSize, u32 index) {
        const float step = static_cast<float>(size) / static_cast<float>(newSize);
        const float begin = static_cast<float>(index) * step, end = begin + step;
        std::vector<Share> shares;
        for (u32 i = static_cast<u32>(begin); i < size && static_cast<float>(i) < end; i++) {
            const float part = std::min(end, static_cast<float>(i + 1)) - std::max(begin, static_cast<float>(i));
            shares.push_back({from + i, part / step});
        }
        return shares;
    };
    std::vector<std::vector<Share>> columns;
    for (u32 column = 0; column < newWidth; column++)
        columns.push_back(sharesOf(x, width, newWidth, column));

    Canvas result(newWidth, newHeight);
    for (u32 row = 0; row < newHeight; row++) {
        const std::vector<Share> rows = sharesOf(y, height, newHeight, row);
        for (u32 column = 0; column < newWidth; column++) {
            float r = 0, g = 0, b = 0, a = 0;
            for (const Share &v : rows) {
                for (const Share &u : columns[column]) {
                    const Colour from = at(u.at, v.at);
                    // Weighting by alpha keeps the colour of clear pixels out: opaque red and
                    // clear black in equal parts stay pure red, with an alpha of 128.
                    const float weight = u.part * v.part * from.a;
                    r += weight * from.r, g += weight * from.g, b += weight * from.b, a += weight;
                }
            }
            if (a > 0)
                result.pixels_[row * newWidth + column] = {toByte(r / a), toByte(g / a), toByte(b / a), toByte(a)};
        }
    }
    return result;
}

Canvas &Canvas::draw(i32 x, i32 y, const Canvas &picture)
{
    for (u32 row = 0; row < picture.height(); row++) {
        for (u32 column = 0; column < picture.width(); column++)
            blend(x + static_cast<i32>(column), y + static_cast<i32>(row), picture.at(column, row), 1);
    }
    return *this;
}
