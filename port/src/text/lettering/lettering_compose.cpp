// Writes a text with the letters of a style, and draws the outline and the shadow around them anew.
#include "text/lettering/name_lettering.h"
#include "text/picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <vector>

namespace {

// Spaces aren't counted.
constexpr u32 kMaxLetters = 128;
constexpr i32 kStageMargin = 24; // what a stage name leaves free of its picture
constexpr i32 kSongMargin = 16;
// Far enough for outlineOf, where a fully covered pixel no longer reaches others 4 away.
constexpr i32 kOutlineWidth = 4;
constexpr i32 kShadowRadius = 5;
constexpr i32 kShadowX = 4;
constexpr i32 kShadowY = 3;
constexpr float kOpaque = 253.0078125f;

// x is where the letter's core begins, counted from the core of the first letter. The glyph
// belongs to the style, which must outlive this.
struct PlacedLetter {
    const NameFontGlyph *glyph;
    float x;
};

struct Line {
    std::vector<PlacedLetter> letters; // none when one is missing
    float width = 0;
};

// Spaces are only counted until the next letter comes, so those before the first letter and after
// the last add nothing. The width ends with the core of the last letter.
Line layOut(const NameFontStyle &style, const char *text)
{
    Line line;
    i32 spaces = 0;
    for (; *text; text++) {
        if (*text == ' ') {
            spaces++;
            continue;
        }
        // Without the cast a byte above 127 could become a negative index.
        const u32 character = static_cast<u8>(*text);
        if (character > kLastLetter || !style.glyphs[character].pixels || line.letters.size() == kMaxLetters)
            return {};
        const NameFontGlyph &glyph = style.glyphs[character];
        float x = 0;
        if (!line.letters.empty()) {
            const auto [last, lastX] = line.letters.back();
            // A letter at 10 with advance 8 and right bearing 1, then one space of 6 and a left
            // bearing of 1, puts the next at 26.
            x = lastX + last->advance + static_cast<float>(spaces) * style.spaceWidth + last->rightBearing +
                glyph.leftBearing;
        }
        line.letters.push_back({&glyph, x});
        line.width = x + glyph.advance;
        spaces = 0;
    }
    return line;
}

// The picture while it is drawn: how much of each pixel is covered, and with which colour.
struct Canvas {
    Canvas(i32 width, i32 height) : width(width), height(height), cover(width * height), colours(width * height) {}

    void paste(const NameFontGlyph &glyph, i32 left)
    {
        const u8 *pixel = glyph.pixels;
        for (i32 y = glyph.yOffset; y < glyph.yOffset + glyph.height; y++) {
            // The source pointer moves on in the loop's head, so pixels beyond the picture's edge
            // are skipped without shifting the rest.
            for (i32 x = left; x < left + glyph.width; x++, pixel += 4) {
                if (x < 0 || x >= width || y < 0 || y >= height)
                    continue;
                const float alpha = pixel[3] / 255.0f;
                // Where letters overlap, the stronger pixel wins with its colour; covers aren't
                // added up.
                if (alpha > cover[y * width + x]) {
                    cover[y * width + x] = alpha;
                    colours[y * width + x] = {pixel[0], pixel[1], pixel[2]};
                }
            }
        }
    }

    i32 width;
    i32 height;
    std::vector<float> cover;
    std::vector<std::array<u8, 3>> colours;
};

// How much of each pixel the letters and a seam around them cover.
std::vector<float> outlineOf(const Canvas &canvas)
{
    // Low enough that pixels far from all letters still end at 0 after the 3 is added below.
    std::vector<float> field(canvas.cover.size(), -100);
    for (i32 y = 0; y < canvas.height; y++) {
        for (i32 x = 0; x < canvas.width; x++) {
            const float cover = canvas.cover[y * canvas.width + x];
            if (cover <= 0)
                continue;
            for (i32 dy = std::max(-kOutlineWidth, -y); dy <= std::min(kOutlineWidth, canvas.height - 1 - y); dy++) {
                for (i32 dx = std::max(-kOutlineWidth, -x); dx <= std::min(kOutlineWidth, canvas.width - 1 - x); dx++) {
                    float &near = field[(y + dy) * canvas.width + x + dx];
                    // A full pixel gives 1 - distance, and with the 3 added below the seam is
                    // solid up to distance 3, about 0.4 at 3 across and 2 down, and gone at 4.
                    near = std::max(near, cover - std::sqrt(static_cast<float>(dx * dx + dy * dy)));
                }
            }
        }
    }
    for (float &value : field)
        value = std::clamp(value + 3, 0.0f, 1.0f);
    return field;
}

// How much a pixel spreads to those at each distance, to both sides together a little less than 1.
std::array<float, kShadowRadius + 1> shadowWeights()
{
    // The sum runs over a wider radius than the weights that are kept, which is why these don't
    // quite reach 1.
    constexpr i32 kWholeRadius = 8;
    const auto weight = [](i32 i) { return std::exp(static_cast<float>(-i * i) / 3.125f); };
    float sum = 0;
    for (i32 i = -kWholeRadius; i <= kWholeRadius; i++)
        sum += weight(i);
    std::array<float, kShadowRadius + 1> weights;
    for (i32 i = 0; i <= kShadowRadius; i++)
        weights[i] = weight(i) / sum;
    return weights;
}

// Blurs a plane along one direction, in which neighbours lie `step` apart and lines are `length` long.
std::vector<float> blurred(const std::vector<float> &plane, i32 step, i32 length)
{
    const std::array<float, kShadowRadius + 1> weights = shadowWeights();
    std::vector<float> out(plane.size());
    for (i32 at = 0; at < static_cast<i32>(plane.size()); at++) {
        // The place within the line. In a picture 100 wide, pixel 205 is at 5 along its row (step
        // 1) and at 2 down its column (step 100).
        const i32 place = at / step % length;
        // Cut off at the ends of the line, so that nothing blurs over from the next row.
        for (i32 i = std::max(-kShadowRadius, -place); i <= std::min(kShadowRadius, length - 1 - place); i++)
            out[at] += plane[at + i * step] * weights[std::abs(i)];
    }
    return out;
}

// The blurred letters, to the right and below.
std::vector<float> shadowOf(const Canvas &canvas)
{
    // Rows first and then columns, which gives the same as blurring in both directions at once,
    // with far fewer steps.
    const std::vector<float> soft = blurred(blurred(canvas.cover, 1, canvas.width), canvas.width, canvas.height);
    std::vector<float> shadow(soft.size());
    // The strip at the top and left stays without shadow, as its source would lie outside the
    // picture.
    for (i32 y = kShadowY; y < canvas.height; y++) {
        for (i32 x = kShadowX; x < canvas.width; x++)
            shadow[y * canvas.width + x] = std::min(soft[(y - kShadowY) * canvas.width + x - kShadowX], 1.0f);
    }
    return shadow;
}

// Lays letters and outline over a black shadow and returns new pixels of four bytes each. A pixel
// that a letter covers even slightly takes the letter's colour, not a mixture with the outline's.
u8 *finish(const Canvas &canvas, const u8 (&outlineColour)[3])
{
    const std::vector<float> outline = outlineOf(canvas);
    const std::vector<float> shadow = shadowOf(canvas);
    u8 *picture = Picture_NewPixels<u8>(4 * canvas.cover.size());
    for (u32 i = 0; i < canvas.cover.size(); i++) {
        u8 *pixel = picture + 4 * i;
        // Outline 0.5 over shadow 0.5 covers 0.75. The colour's share is then 0.5 / 0.75, so a
        // channel of 150 becomes 100, and alpha becomes 190.
        const float whole = outline[i] + (1 - outline[i]) * shadow[i];
        for (i32 channel = 0; channel < 3; channel++) {
            const i32 colour = canvas.cover[i] > 0 ? canvas.colours[i][channel] : outlineColour[channel];
            // Where nothing covers the pixel, the colour stays whole and the division by zero is
            // avoided.
            const float share = whole > 0 ? outline[i] / whole : 1;
            pixel[channel] = static_cast<u8>(std::lround(static_cast<float>(colour) * share));
        }
        pixel[3] = static_cast<u8>(std::lround(whole * kOpaque));
    }
    return picture;
}

} // namespace

// Returns a new picture for the caller, or null when the style isn't built, the text has no
// letters or one of them is missing. Width and height are set only along with a picture.
u8 *Lettering_Compose(const NameLettering *lettering, i32 style, const char *text, i32 *width, i32 *height)
{
    if (style < 0 || style >= kLetteringStyles || !text)
        return nullptr;
    const NameFontStyle &letters = Lettering_Style(lettering, style);
    const Line line = letters.built ? layOut(letters, text) : Line();
    if (line.letters.empty())
        return nullptr;

    float shift = letters.leftMargin;
    // Style 0 is centred, so its margin is for both sides together; the others begin at the left
    // margin and need room only behind the text.
    const float end = style == 0 ? line.width + kStageMargin : line.width + shift + kSongMargin;
    // Long texts widen the picture, but it never gets narrower than a sheet.
    const i32 columns = std::max(static_cast<i32>(end), kSheetWidth);
    // The centre was measured on a sheet, so half of any extra width is added. In a picture as
    // wide as a sheet, a centre of 200 and a line of 120 begin at 140.
    if (style == 0)
        shift = static_cast<float>((columns - kSheetWidth) / 2) + letters.centre - line.width / 2;

    Canvas canvas(columns, letters.rowHeight);
    for (const auto &[glyph, x] : line.letters)
        canvas.paste(*glyph, static_cast<i32>(std::floor(x + shift + 0.5f)) + glyph->xOffset);
    *width = canvas.width;
    *height = canvas.height;
    return finish(canvas, letters.outline);
}
