/*
 * Manages the sheets and letters of the name font: it finds the rows of names, builds a style from
 * selected rows, and makes letters that a style lacks out of another's. LetteringStyle_BuildRows
 * gathers the rows in an MlCutter, has style_build cut them there and swaps the result in only on
 * success. style_lend measures capitals that both styles have, then redraws each missing letter
 * from the other's alpha in the target's own colours. Sheets and glyph pixels are plain malloc
 * pointers with one owner each, so they are swapped or freed, and never shared between two
 * letterings.
 */
#include "text/lettering/name_lettering.h"

#include "text/disc_names.h"
#include "text/picture.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string_view>
#include <utility>

namespace {

constexpr i32 kStageRowHeight = 64;
// Lent alpha below this becomes 0, which keeps scaling from leaving a faint haze around a letter.
constexpr i32 kFaintestAlpha = 30;
// From this alpha on, a pixel belongs to the core, from which a letter's place and advance are
// measured.
constexpr i32 kCoreAlpha = 128;

// Letters that show how large a style is.
constexpr char kCaps[] = "HIEMTDPR";

// How a style's letters come out of another's.
struct Lending {
    // Target size divided by source size. It stays 0 when the styles have no capital in common,
    // and style_lend then lends nothing.
    float scale = 0;
    float baseline = 0;
    float sourceBaseline = 0;
};

// Compares only letters that both styles cut themselves, as lent ones would just repeat an earlier
// scale. If H has core rows 10 to 39 in the target and 6 to 25 in the source, the heights are 30
// and 20, the scale is 1.5, and the baselines, one row below the core, are 40 and 26.
Lending compareStyles(const NameFontStyle &target, const NameFontStyle &source)
{
    i32 count = 0, height = 0, sourceHeight = 0, foot = 0, sourceFoot = 0;
    for (const char letter : std::string_view(kCaps)) {
        const NameFontGlyph &ours = target.glyphs[+letter], &theirs = source.glyphs[+letter];
        if (!ours.pixels || !theirs.pixels || ours.lent || theirs.lent)
            continue;
        count++;
        height += ours.coreBottom - ours.coreTop + 1;
        sourceHeight += theirs.coreBottom - theirs.coreTop + 1;
        foot += ours.coreBottom + 1;
        sourceFoot += theirs.coreBottom + 1;
    }
    if (!count || !sourceHeight)
        return {};
    const auto average = [=](i32 sum) { return static_cast<float>(sum) / static_cast<float>(count); };
    return {static_cast<float>(height) / static_cast<float>(sourceHeight), average(foot), average(sourceFoot)};
}

float alphaAt(const NameFontGlyph &glyph, i32 x, i32 y)
{
    // Outside its picture a letter is transparent, so samples across the border fade out instead
    // of reading other memory.
    return x < 0 || y < 0 || x >= glyph.width || y >= glyph.height ? 0 : glyph.pixels[4 * (y * glyph.width + x) + 3];
}

// Between four pixels.
float sampleAlpha(const NameFontGlyph &glyph, float x, float y)
{
    // Whole coordinates are the centres of pixels here. At x = 2.25 the result is three quarters
    // of column 2 and one quarter of column 3.
    const i32 left = static_cast<i32>(std::floor(x)), top = static_cast<i32>(std::floor(y));
    return std::lerp(std::lerp(alphaAt(glyph, left, top), alphaAt(glyph, left + 1, top), x - std::floor(x)),
                     std::lerp(alphaAt(glyph, left, top + 1), alphaAt(glyph, left + 1, top + 1), x - std::floor(x)),
                     y - std::floor(y));
}

// The mean of 4 x 4 points in a pixel of the new letter.
i32 lentAlpha(const NameFontGlyph &source, const Lending &lending, i32 x, i32 y)
{
    constexpr i32 kPoints = 4;
    float sum = 0;
    for (i32 i = 0; i < kPoints * kPoints; i++) {
        // The points lie at 0.125, 0.375, 0.625 and 0.875 of the pixel each way; i = 6 gives
        // column 2 and row 1, so x + 0.625 and y + 0.375.
        const float pointX = static_cast<float>(x) + (static_cast<float>(i % kPoints) + 0.5f) / kPoints;
        const float pointY = static_cast<float>(y) + (static_cast<float>(i / kPoints) + 0.5f) / kPoints;
        // Goes back from the target's row to the source's picture: undo the scale, with the
        // baseline as the fixed line vertically, then take off the picture's offset. The last 0.5
        // is there because sampleAlpha counts from pixel centres.
        sum +=
            sampleAlpha(source, pointX / lending.scale - source.xOffset - 0.5f,
                        (pointY - lending.baseline) / lending.scale + lending.sourceBaseline - source.yOffset - 0.5f);
    }
    const i32 alpha = static_cast<i32>(std::lround(sum / (kPoints * kPoints)));
    return alpha < kFaintestAlpha ? 0 : std::min(alpha, 255);
}

void lendGlyph(NameFontStyle *target, const NameFontGlyph &source, const Lending &lending, NameFontGlyph *out)
{
    const float f = lending.scale;
    // Where a source row lands in the target. With scale 1.5 and baselines 40 and 26, row 26 lands
    // on 40 and row 6 on (6 - 26) * 1.5 + 40 = 10.
    const auto rowOf = [&](i32 y) { return (static_cast<float>(y) - lending.sourceBaseline) * f + lending.baseline; };
    const i32 left = static_cast<i32>(std::floor(f * source.xOffset)) - 1;
    const i32 right = static_cast<i32>(std::ceil(f * static_cast<float>(source.xOffset + source.width)));
    // Top and bottom are kept inside the target's row, because lineColours is read by row below
    // and has no entries outside it.
    const i32 top = std::max(0, static_cast<i32>(std::floor(rowOf(source.yOffset))) - 1);
    const i32 bottom =
        std::min(target->rowHeight, static_cast<i32>(std::ceil(rowOf(source.yOffset + source.height))) + 1);
    // Nothing is left to draw, so out stays without pixels and the letter counts as missing.
    if (right <= left || bottom <= top)
        return;

    u8 *pixels = Picture_NewPixels<u8>(4 * (right - left) * (bottom - top));
    // The bounds start inside out, so the first core pixel sets all four, and coreRight < coreLeft
    // afterwards means that there was none.
    i32 coreLeft = right, coreRight = left - 1, coreTop = bottom, coreBottom = top - 1;
    u8 *pixel = pixels;
    for (i32 y = top; y < bottom; y++) {
        for (i32 x = left; x < right; x++, pixel += 4) {
            const i32 alpha = lentAlpha(source, lending, x, y);
            if (!alpha)
                continue;
            for (i32 i = 0; i < 3; i++) {
                // Weak alpha takes the outline's colour and full alpha that of the fill in this
                // row. An outline of 20 and a fill of 220 at alpha 128 give 20 + 200 * 128 / 255 =
                // 120.
                const i32 outline = target->outline[i];
                pixel[i] = static_cast<u8>(outline + (target->lineColours[y][i] - outline) * alpha / 255);
            }
            pixel[3] = static_cast<u8>(alpha);
            if (alpha < kCoreAlpha)
                continue;
            coreLeft = std::min(coreLeft, x);
            coreRight = std::max(coreRight, x);
            coreTop = std::min(coreTop, y);
            coreBottom = std::max(coreBottom, y);
        }
    }
    // A letter without a core has no width to advance by, so it is given up and its pixels are
    // freed here, as out never gets them.
    if (coreRight < coreLeft) {
        std::free(pixels);
        return;
    }
    *out = {
        .pixels = pixels,
        .width = static_cast<i16>(right - left),
        .height = static_cast<i16>(bottom - top),
        .xOffset = static_cast<i16>(left - coreLeft),
        .yOffset = static_cast<i16>(top),
        .advance = static_cast<i16>(coreRight - coreLeft + 1),
        .coreTop = static_cast<i16>(coreTop),
        .coreBottom = static_cast<i16>(coreBottom),
        .lent = 1,
        .leftBearing = source.leftBearing * f,
        .rightBearing = source.rightBearing * f,
    };
}

} // namespace

void Lettering_FreeSheets(NameLettering *lettering, i32 style)
{
    // Goes through all places, not just the counted ones. Each pointer becomes null as it is
    // freed, so a second call does no harm.
    for (u8 *&sheet : lettering->sheets[style])
        std::free(std::exchange(sheet, nullptr));
    lettering->sheetCounts[style] = 0;
}

void LetteringStyle_Clear(NameFontStyle *style)
{
    for (NameFontGlyph &glyph : style->glyphs)
        std::free(glyph.pixels);
    *style = {};
}

void Lettering_Clear(NameLettering *lettering)
{
    for (i32 i = 0; i < kLetteringStyles; i++) {
        Lettering_FreeSheets(lettering, i);
        LetteringStyle_Clear(&lettering->styles[i]);
    }
}

const u8 *Lettering_Row(const NameLettering *lettering, i32 style, i32 name, i32 rowHeight)
{
    // With rows of 64 pixels a sheet has 4, so name 6 is in sheet 1, row 2, at byte 4 * 512 * 64 *
    // 2 = 262144. Nothing is checked here: the caller must ask for a row that is on a stored
    // sheet.
    const i32 rows = kSheetHeight / rowHeight;
    return lettering->sheets[style][name / rows] + 4 * kSheetWidth * rowHeight * (name % rows);
}

const NameFontStyle &Lettering_Style(const NameLettering *lettering, i32 style)
{
    return lettering->styles[style == 2 && !lettering->styles[2].built ? 1 : style];
}

i32 LetteringStyle_BuildRows(NameLettering *lettering, i32 style, const DiscNames &names, i32 rowHeight)
{
    const i32 count = static_cast<i32>(names.names.size());
    const i32 rowsInSheet = kSheetHeight / rowHeight;
    const u32 rowBytes = kSheetBytes / rowsInSheet;
    const i32 stored = lettering->sheetCounts[style] * rowsInSheet;
    // Refuses before anything is allocated: no names, more than the sheets can hold (9 * 4 = 36
    // with rows of 64), or a row beyond the sheets that were read.
    if (!count || count > kLetteringSheets * rowsInSheet ||
        std::ranges::any_of(names.rows, [=](i32 row) { return row >= stored; }))
        return 0;

    MlCutter packed;
    // Rounded up, so 10 names with 4 rows to a sheet take 3 sheets. If an allocation below throws,
    // the destructor of packed frees those made so far.
    packed.sheetCounts[style] = (count + rowsInSheet - 1) / rowsInSheet;
    for (i32 i = 0; i < packed.sheetCounts[style]; i++)
        packed.sheets[style][i] = Picture_NewPixels<u8>(kSheetBytes);
    // Name i moves from row names.rows[i] to row i, because style_build expects the rows in the
    // order of the names.
    for (i32 i = 0; i < count; i++)
        std::memcpy(packed.sheets[style][i / rowsInSheet] + rowBytes * (i % rowsInSheet),
                    Lettering_Row(lettering, style, names.rows[i], rowHeight), rowBytes);

    const i32 built = style_build(&packed, style, names.names.data(), count, rowHeight);
    if (built) {
        // After the swaps, packed holds the old sheets and letters and frees them on return. When
        // building fails, it frees its own instead, and lettering is as it was.
        std::swap(packed.sheets[style], lettering->sheets[style]);
        std::swap(packed.sheetCounts[style], lettering->sheetCounts[style]);
        std::swap(packed.styles[style], lettering->styles[style]);
    }
    return built;
}

i32 klx_stage_style(NameLettering *lettering)
{
    return LetteringStyle_BuildRows(lettering, 0, Disc_StageNames(), kStageRowHeight);
}

void style_lend(NameFontStyle *target, const NameFontStyle *source)
{
    const Lending lending = compareStyles(*target, *source);
    if (lending.scale == 0)
        return;
    for (i32 i = kFirstLetter; i <= kLastLetter; i++) {
        const NameFontGlyph &theirs = source->glyphs[i];
        // Only empty places are filled, since lendGlyph overwrites the pointer without freeing it.
        // Letters that source borrowed itself are skipped, so none is scaled twice.
        if (!target->glyphs[i].pixels && theirs.pixels && !theirs.lent)
            lendGlyph(target, theirs, lending, &target->glyphs[i]);
    }
}
