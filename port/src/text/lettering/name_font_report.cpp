/*
 * Shows how good a freshly built name font is: it logs which letters each style has, puts the
 * disc's names together again to measure how far they are from their rows, and writes sample
 * pictures as PPM files. NameFont_Report goes through the styles, with texts and folder taken from
 * environment variables. It runs while the font's state is still kBuilding, when NameFont_Compose
 * would return null, so compose calls Lettering_Compose directly. Opaque is 128 on the sheets and
 * 255 in composed pictures, and alphas are scaled to match before they are compared or drawn.
 */
#include "text/lettering/name_font_report.h"

#include "platform/file.h"
#include "text/picture.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

namespace {

constexpr const char *kStyleName[kLetteringStyles] = {"stage", "song", "song_lit"};
constexpr i32 kBack[3] = {96, 120, 150};
constexpr i32 kOpaque = 128; // on the sheets

// Owns a composed picture and frees it. The pixels are null when the text couldn't be composed, so
// callers test them before they use the size.
struct ComposedName {
    std::unique_ptr<u8[], Free> pixels;
    i32 width = 0;
    i32 height = 0;
};

ComposedName compose(const NameLettering &font, i32 style, const char *text)
{
    ComposedName picture;
    picture.pixels.reset(Lettering_Compose(&font, style, text, &picture.width, &picture.height));
    return picture;
}

// Writes a picture before a plain background. opaque is the alpha that hides it.
void ppm_write(const std::string &path, const u8 *pixels, i32 width, i32 height, i32 opaque)
{
    std::string content = "P6\n" + std::to_string(width) + " " + std::to_string(height) + "\n255\n";
    for (const u8 *pixel = pixels; pixel != pixels + 4 * width * height; pixel += 4) {
        // Brings alpha to 0 to 255, cut off at the top. With opaque 128, an alpha of 64 becomes
        // 127, and a red of 255 over the background's 96 gives (96 * 128 + 127 * 255) / 255 = 175.
        const i32 alpha = std::min(pixel[3] * 255 / opaque, 255);
        for (i32 i = 0; i < 3; i++)
            content += static_cast<char>((kBack[i] * (255 - alpha) + alpha * pixel[i]) / 255);
    }
    if (!File_Replace(path.c_str(), content))
        std::fprintf(stderr, "klw: name font test: cannot write %s\n", path.c_str());
}

// Collects the characters whose glyph passes the test, in the order of their codes. The range
// starts after the space, so a space is never listed.
template <class Wanted>
std::string characters(const NameFontStyle &style, Wanted wanted)
{
    std::string found;
    for (i32 i = kFirstLetter; i <= kLastLetter; i++) {
        if (wanted(style.glyphs[i]))
            found += static_cast<char>(i);
    }
    return found;
}

// How much the alpha of a composed name differs from that of its row on the sheet, at the shift that fits best.
double difference(const u8 *composed, const u8 *row, i32 height)
{
    // The largest mean that alphas of 0 to 128 can give, so a real fit replaces it or equals it.
    double best = kOpaque;
    for (i32 shift = -1; shift <= 1; shift++) {
        i64 sum = 0;
        for (i32 i = 0; i < kSheetWidth * height; i++) {
            const i32 x = i % kSheetWidth + shift;
            // A column that the shift moves off the picture counts as transparent. It can't be
            // read, because i + shift would then be in a neighbouring row or outside the pixels.
            // Composed alpha is brought to the sheet's scale: 255 becomes 128, and 128 becomes 64.
            const i32 alpha = x < 0 || x >= kSheetWidth ? 0 : composed[4 * (i + shift) + 3] * kOpaque / 255;
            sum += std::abs(alpha - row[4 * i + 3]);
        }
        best = std::min(best, static_cast<double>(sum) / (kSheetWidth * height));
    }
    return best;
}

void compareWithDisc(const NameLettering &font, i32 style, const char *const *names)
{
    const NameFontStyle &letters = font.styles[style];
    double sum = 0, worst = 0;
    i32 count = 0;
    const char *worstName = "";
    for (i32 i = 0; i < letters.nameCount; i++) {
        const ComposedName picture = compose(font, style, names[i]);
        // Names with a missing letter have no picture, and difference walks both pictures with the
        // sheet's width, so another width can't be compared. Such names count neither in the mean
        // nor as the worst.
        if (!picture.pixels || picture.width != kSheetWidth)
            continue;
        const u8 *row = Lettering_Row(&font, style, i, letters.rowHeight);
        const double found = difference(picture.pixels.get(), row, letters.rowHeight);
        sum += found;
        count++;
        if (found > worst) {
            worst = found;
            worstName = names[i];
        }
    }
    std::fprintf(stderr,
                 "klw: name font: %s disc names put together again: mean alpha difference %.3f of 128 per pixel of the "
                 "row, worst %.3f (\"%s\")\n",
                 kStyleName[style], count ? sum / count : 0, worst, worstName);
}

void describe(const NameLettering &font, i32 style, const char *const *names)
{
    const char *name = kStyleName[style];
    const NameFontStyle &letters = font.styles[style];
    // Lent letters are left out, so the number in the log is that of the letters cut from this
    // style's own pictures.
    const std::string own = characters(letters, [](const NameFontGlyph &glyph) { return glyph.pixels && !glyph.lent; });
    std::fprintf(stderr, "klw: name font: %s: %s, %d of %d names cut, %zu characters\n", name,
                 letters.built ? "ok" : "NOT USABLE", letters.namesCut, letters.nameCount, own.size());
    // The lists and the comparison below rely on a finished style.
    if (!letters.built)
        return;
    const auto list = [=](const char *what, const std::string &found) {
        std::fprintf(stderr, "klw: name font: %s %s %s\n", name, what, found.c_str());
    };
    list("has:    ", own);
    list("from the other size:", characters(letters, [](const NameFontGlyph &glyph) { return glyph.lent != 0; }));
    list("missing:", characters(letters, [](const NameFontGlyph &glyph) { return !glyph.pixels; }));
    std::fprintf(
        stderr, "klw: name font: %s outline %d,%d,%d; blank %.2f; cuts of one letter differ by up to %d px in width\n",
        name, letters.outline[0], letters.outline[1], letters.outline[2], letters.spaceWidth, letters.widestSpread);
    compareWithDisc(font, style, names);
}

void drawText(const NameLettering &font, i32 style, const std::string &text, const std::string &folder)
{
    const char *name = kStyleName[style];
    // The picture's alpha goes up to 255, unlike that of the sheets.
    if (const ComposedName picture = compose(font, style, text.c_str()); picture.pixels) {
        const std::string path = folder + "/" + name + ".ppm";
        ppm_write(path, picture.pixels.get(), picture.width, picture.height, 255);
        std::fprintf(stderr, "klw: name font: %s \"%s\" -> %s (%dx%d)\n", name, text.c_str(), path.c_str(),
                     picture.width, picture.height);
        return;
    }
    // Gathers the characters to blame, once for each time they occur in the text.
    std::string missing;
    for (const char character : text) {
        const u8 code = static_cast<u8>(character);
        // The limit is tested first because a byte can be up to 255 and the glyph table has 128
        // places. Each byte of a UTF-8 sequence beyond ASCII therefore counts as missing. A space
        // needs no glyph.
        if (code != ' ' && (code > kLastLetter || !Lettering_Style(&font, style).glyphs[code].pixels))
            missing += character;
    }
    std::fprintf(stderr,
                 "klw: name font: %s \"%s\": not drawn, no letter for: %s (the overlay falls back to plain text)\n",
                 name, text.c_str(), missing.c_str());
}

// One stage name as the disc has it and as it is composed.
void drawDiscName(const NameLettering &font, const char *const *names, i32 number, const std::string &folder)
{
    const NameFontStyle &stages = font.styles[0];
    // Without this check, a number from the environment could ask for a row that the sheets don't
    // have.
    if (!stages.built || number < 0 || number >= stages.nameCount)
        return;
    if (const ComposedName picture = compose(font, 0, names[number]); picture.pixels)
        ppm_write(folder + "/disc_cut.ppm", picture.pixels.get(), picture.width, picture.height, 255);
    // Written even when the name couldn't be composed. The row comes straight from the sheet, so
    // its opaque alpha is 128.
    ppm_write(folder + "/disc_orig.ppm", Lettering_Row(&font, 0, number, stages.rowHeight), kSheetWidth,
              stages.rowHeight, kOpaque);
}

} // namespace

void NameFont_Report(const NameLettering &font, const std::array<const char *const *, kLetteringStyles> &names)
{
    // KLW_NAMEFONT_TEST has to be set, since a string can't be made from null; buildOnce asks for
    // it before it calls.
    const std::string texts = std::getenv("KLW_NAMEFONT_TEST");
    // A bar separates the stage text from the song text: "ABC|DEF" draws ABC as a stage and DEF in
    // both song styles. Without a bar, find gives npos, min turns that into the length, and all
    // styles draw the whole text.
    const std::size_t bar = std::min(texts.find('|'), texts.size());
    const std::string songText = bar < texts.size() ? texts.substr(bar + 1) : texts;
    const char *given = std::getenv("KLW_NAMEFONT_OUT");
    const std::string folder = given ? given : ".";
    for (i32 style = 0; style < kLetteringStyles; style++) {
        describe(font, style, names[style]);
        drawText(font, style, style == 0 ? texts.substr(0, bar) : songText, folder);
    }
    // Counts from 0. Text that isn't a number becomes 0 in atoi and so picks the first name.
    if (const char *number = std::getenv("KLW_NAMEFONT_DISC"))
        drawDiscName(font, names[0], std::atoi(number), folder);
}
