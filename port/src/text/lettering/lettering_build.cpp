// Makes a font out of the letters that were cut from finished names.
#include "text/lettering/colour_counter.h"
#include "text/lettering/lettering_cut.h"
#include "text/lettering/name_lettering.h"
#include "text/picture.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

constexpr i32 kOutlineAlpha = 120;
constexpr i32 kInkAlpha = 100;
// Once this many are known, findOutline passes over new colours, but those already known go on
// being counted.
constexpr u32 kMaxColours = 4096;
constexpr i32 kFaintestLine = 40;
constexpr i32 kFaintestInk = 30;
// For all names of a style together, not for one name.
constexpr u32 kMaxLetters = 1024;
constexpr i32 kKerningPasses = 40;

// Two letters that stand side by side in a name.
struct Neighbours {
    i32 left;
    i32 right;
    bool apart; // with a space between them
    // The clear columns between the cores of the two, measured without their soft edges.
    float gap;
};

// Makes the font of one style in a single run. The pictures first give the outline's colour and
// the strength of each line, then every name is cut into letters, and from all cuts together come
// the glyphs and the spacing. Results go straight into the caller's style, and `built` is set only
// when all steps went well.
class StyleBuilder {
public:
    StyleBuilder(const NameLettering &lettering, i32 style, std::span<const char *const> names, NameFontStyle *out)
        : lettering_(lettering), kind_(style), names_(names), style_(*out)
    {
    }

    bool build()
    {
        // The order matters: measureLines needs the outline's colour to tell ink, and cutNames
        // divides by the line strengths that measureLines leaves.
        if (!findOutline() || !measureLines() || !cutNames())
            return false;
        chooseGlyphs();
        measureSpacing();
        style_.built = 1;
        return true;
    }

private:
    // The pixels of one name, four bytes each, over the sheet's whole width. Index / 4 /
    // kSheetWidth is thus the line within the name.
    std::span<const u8> row(i32 name) const
    {
        return {Lettering_Row(&lettering_, kind_, name, style_.rowHeight), 4u * kSheetWidth * style_.rowHeight};
    }

    // The outline's colour is the one that most pixels have.
    bool findOutline()
    {
        ColourCounter colours(kMaxColours);
        for (i32 name = 0; name < style_.nameCount; name++) {
            const std::span<const u8> pixels = row(name);
            for (std::size_t i = 0; i < pixels.size(); i += 4) {
                if (pixels[i + 3] >= kOutlineAlpha)
                    colours.add(pixels[i] | pixels[i + 1] << 8 | pixels[i + 2] << 16);
            }
        }
        const std::optional<u32> outline = colours.mostFrequent();
        if (!outline)
            return false;
        // Takes the packing above apart again, lowest byte first: 0x302010 gives 0x10, 0x20, 0x30.
        for (i32 i = 0; i < 3; i++)
            style_.outline[i] = static_cast<u8>(*outline >> 8 * i);
        return true;
    }

    // Ink is how far the brightest channel stands above the outline's colour. With an outline of
    // 20, 20, 20, a pixel of 60, 200, 10 has ink 180. Pixels darker than the outline or too
    // transparent have 0.
    i32 inkOf(const u8 *pixel) const
    {
        i32 ink = 0;
        for (i32 i = 0; i < 3 && pixel[3] >= kInkAlpha; i++)
            ink = std::max(ink, pixel[i] - style_.outline[i]);
        return ink;
    }

    // The fill's colour changes from the top of the letters to their foot.
    bool measureLines()
    {
        for (i32 name = 0; name < style_.nameCount; name++) {
            const std::span<const u8> pixels = row(name);
            for (std::size_t i = 0; i < pixels.size(); i += 4) {
                const std::size_t y = i / 4 / kSheetWidth;
                // Each line keeps its strongest ink over all names, and the colour of that pixel
                // as the fill. rowHeight must not exceed the number of lineColours, as y indexes
                // both arrays.
                if (const i32 ink = inkOf(&pixels[i]); ink > lineInk_[y]) {
                    lineInk_[y] = ink;
                    std::memcpy(style_.lineColours[y], &pixels[i], 3);
                }
            }
        }

        const auto end = lineInk_.begin() + style_.rowHeight;
        const i32 strongest = *std::max_element(lineInk_.begin(), end);
        // Letters that hardly differ from their outline can't be cut, so the style is given up.
        if (strongest < kFaintestLine)
            return false;
        // At least 70% of the strongest: with a strongest ink of 200, lines from 140 on are clear.
        const auto isClear = [=](i32 ink) { return ink * 10 >= strongest * 7; };
        const i32 first = static_cast<i32>(std::find_if(lineInk_.begin(), end, isClear) - lineInk_.begin());
        i32 last = style_.rowHeight - 1;
        // Stops at the latest at the strongest line, which is clear itself.
        while (!isClear(lineInk_[last]))
            last--;
        for (i32 y = 0; y < style_.rowHeight; y++) {
            // Lines above the first clear one and below the last take over the values of that
            // line, since only soft edges reach them. Clear lines at both ends are copied onto
            // themselves, so the source is never changed before it is used.
            const i32 source = std::clamp(y, first, last);
            lineInk_[y] = lineInk_[source];
            std::memcpy(style_.lineColours[y], style_.lineColours[source], 3);
        }
        return true;
    }

    InkRow inkOfRow(std::span<const u8> pixels) const
    {
        InkRow row(pixels.size() / 4);
        for (std::size_t i = 0; i < row.size(); i++) {
            const i32 ink = inkOf(&pixels[4 * i]);
            // Scaled by its line, so that a dark foot counts as much as a bright top: ink 90 in a
            // line of 180 gives 127. A pixel with ink implies a line strength above 0, so the
            // division never meets zero.
            const i32 scaled = ink ? std::min(ink * 255 / lineInk_[i / kSheetWidth], 255) : 0;
            // Faint remains become 0, and letters don't grow into pixels without ink.
            row[i] = static_cast<u8>(scaled < kFaintestInk ? 0 : scaled);
        }
        return row;
    }

    bool cutNames()
    {
        for (const char *name : names_) {
            // namesCut is also the number of the name at hand. After a failure it stays at the
            // name that couldn't be cut, which reportName prints.
            const std::span<const u8> pixels = row(style_.namesCut);
            NameCut cut = Lettering_CutName(name, pixels, inkOfRow(pixels));
            const auto isLetter = [](const CutLetter &letter) {
                return letter.character >= kFirstLetter && letter.character <= kLastLetter;
            };
            // One bad name fails the whole style. Characters outside the range are refused because
            // they later index the glyphs.
            if (!cut.matches || !std::ranges::all_of(cut.letters, isLetter)) {
                if (std::getenv("KLW_NAMEFONT_TEST"))
                    reportName(name, cut);
                return false;
            }
            if (letters_.size() + cut.letters.size() > kMaxLetters)
                return false;
            style_.namesCut++;
            // A name of spaces alone over an empty picture matches with no letters, and addName
            // needs at least one.
            if (!cut.letters.empty())
                addName(std::move(cut.letters));
        }
        return true;
    }

    // Shows the pieces of the last threshold that was tried. Those with the same root were joined
    // into one letter.
    void reportName(const char *name, const NameCut &cut) const
    {
        const i32 letters = static_cast<i32>(std::strlen(name) - std::count(name, name + std::strlen(name), ' '));
        std::fprintf(stderr, "klw: name font: style %d name %d \"%s\": %d letters in the picture, %d in the table\n",
                     kind_, style_.namesCut, name, cut.found, letters);
        for (u32 i = 0; i < cut.pieces.size(); i++) {
            const auto &[root, area, box] = cut.pieces[i];
            std::fprintf(stderr, "   piece %u: x %d..%d y %d..%d area %d root %d\n", i, box.left, box.right, box.top,
                         box.bottom, area, root);
        }
    }

    void addName(std::vector<CutLetter> letters)
    {
        for (u32 i = 1; i < letters.size(); i++) {
            // A core that ends at column 20 and one that begins at 24 leave a gap of 3.
            const CutLetter &left = letters[i - 1], &right = letters[i];
            neighbours_.push_back({left.character, right.character, right.afterSpace,
                                   static_cast<float>(right.core.left - left.core.right - 1)});
        }
        const float start = static_cast<float>(letters.front().core.left);
        starts_.push_back(start);
        // The 1 counts the last column in full: a name from column 10 to 19 has its centre at 15.
        // The letters are moved away only after this.
        centres_.push_back((start + 1 + static_cast<float>(letters.back().core.right)) / 2);
        std::ranges::move(letters, std::back_inserter(letters_));
    }

    // Each character gets the first of its cuts that is as wide as most of them.
    void chooseGlyphs()
    {
        for (i32 character = kFirstLetter; character <= kLastLetter; character++) {
            std::vector<i32> widths;
            for (const CutLetter &letter : letters_) {
                if (letter.character == character)
                    widths.push_back(coreWidth(letter));
            }
            // A character that occurs in no name gets no pixels, and layOut then refuses texts
            // that contain it.
            if (widths.empty())
                continue;
            std::ranges::sort(widths);
            style_.widestSpread = std::max(style_.widestSpread, widths.back() - widths.front());
            // The upper median: of the widths 9, 9, 10 and 12 it is 10. It is always the width of
            // a real cut, so the search below can't come back empty.
            const i32 usual = widths[widths.size() / 2];
            keepGlyph(*std::ranges::find_if(letters_, [=](const CutLetter &letter) {
                return letter.character == character && coreWidth(letter) == usual;
            }));
        }
    }

    static i32 coreWidth(const CutLetter &letter) { return letter.core.right - letter.core.left + 1; }

    void keepGlyph(const CutLetter &letter)
    {
        const auto [left, top, right, bottom] = letter.full;
        // The glyph gets its own copy, as the cuts go away with the builder.
        u8 *pixels = Picture_NewPixels<u8>(letter.pixels.size());
        std::ranges::copy(letter.pixels, pixels);
        style_.glyphs[letter.character] = {
            .pixels = pixels,
            .width = static_cast<i16>(right - left + 1),
            .height = static_cast<i16>(bottom - top + 1),
            .xOffset = static_cast<i16>(left - letter.core.left),
            .yOffset = static_cast<i16>(top),
            .advance = static_cast<i16>(coreWidth(letter)),
            .coreTop = static_cast<i16>(letter.core.top),
            .coreBottom = static_cast<i16>(letter.core.bottom),
            .lent = 0,
            .leftBearing = 0,
            .rightBearing = 0,
        };
    }

    // Splits the gaps between letters into what each of the two adds.
    void measureSpacing()
    {
        // A gap is taken as the right bearing of the left letter plus the left bearing of the
        // right one, with the space's width added where there is one. Pairs within words settle
        // the bearings, and only then can the space be measured.
        std::vector<float> gaps;
        for (const Neighbours &pair : neighbours_) {
            if (!pair.apart)
                gaps.push_back(pair.gap);
        }
        const float usual = median(gaps);
        for (NameFontGlyph &glyph : style_.glyphs)
            glyph.leftBearing = glyph.rightBearing = usual / 2;
        // The two sides depend on each other, so they are settled in turn, each from the other's
        // newest values, until the passes run out.
        for (i32 pass = 0; pass < kKerningPasses; pass++) {
            settleBearings(&NameFontGlyph::rightBearing, &Neighbours::left, &NameFontGlyph::leftBearing,
                           &Neighbours::right, usual);
            settleBearings(&NameFontGlyph::leftBearing, &Neighbours::right, &NameFontGlyph::rightBearing,
                           &Neighbours::left, usual);
        }

        std::vector<float> spaces;
        for (const Neighbours &pair : neighbours_) {
            // What the bearings don't explain is the space: a gap of 14 between bearings of 1 and
            // 2 leaves 11.
            if (pair.apart)
                spaces.push_back(pair.gap - style_.glyphs[pair.left].rightBearing -
                                 style_.glyphs[pair.right].leftBearing);
        }
        // Without a space in any name, three usual gaps stand in for it.
        style_.spaceWidth = spaces.empty() ? 3 * usual : median(spaces);
        style_.leftMargin = median(starts_);
        style_.centre = median(centres_);
    }

    // Gives every letter the bearing that fits best with those of its neighbours on one side.
    void settleBearings(float NameFontGlyph::*bearing, i32 Neighbours::*letter, float NameFontGlyph::*otherBearing,
                        i32 Neighbours::*other, float usual)
    {
        std::array<float, std::size(NameFontStyle{}.glyphs)> sums;
        std::array<i32, sums.size()> counts{};
        // Half the usual gap counts as one more pair, hence the 1 in the divisor below. It holds
        // rare letters near the usual value and avoids a division by zero. With a usual gap of 2,
        // a letter with one pair of gap 5 beside a bearing of 1 gets (1 + 4) / 2 = 2.5.
        sums.fill(usual / 2);
        for (const Neighbours &pair : neighbours_) {
            if (pair.apart)
                continue;
            sums[pair.*letter] += pair.gap - style_.glyphs[pair.*other].*otherBearing;
            counts[pair.*letter]++;
        }
        for (u32 i = 0; i < sums.size(); i++)
            style_.glyphs[i].*bearing = sums[i] / static_cast<float>(counts[i] + 1);
    }

    // 0 without values.
    static float median(std::vector<float> values)
    {
        if (values.empty())
            return 0;
        std::ranges::sort(values);
        // Both places are the same for an odd count; for an even one the two middle values are
        // averaged, so 2, 3, 5, 9 gives 4.
        return (values[values.size() / 2] + values[(values.size() - 1) / 2]) / 2;
    }

    const NameLettering &lettering_;
    const i32 kind_;
    const std::span<const char *const> names_;
    NameFontStyle &style_;
    // The strongest ink of each line, and after measureLines the value that stands for full ink
    // there.
    std::array<i32, std::size(NameFontStyle{}.lineColours)> lineInk_{};
    std::vector<CutLetter> letters_;
    std::vector<Neighbours> neighbours_;
    // The first core column of each name, from which the left margin comes.
    std::vector<float> starts_;
    std::vector<float> centres_;
};

} // namespace

// Builds the font of one style from `count` names, in the order in which they stand on the sheets.
// Returns 0 when that fails. rowHeight must be above 0.
i32 style_build(NameLettering *lettering, i32 style, const char *const *names, i32 count, i32 rowHeight)
{
    NameFontStyle &out = lettering->styles[style];
    // Clearing comes before the two values are set, and also before the check, so a refused style
    // doesn't keep an earlier font.
    LetteringStyle_Clear(&out);
    out.rowHeight = rowHeight;
    out.nameCount = count;
    // Rows don't run over from one sheet to the next: two sheets with room for 8 whole rows each
    // hold 16 names.
    if (count > lettering->sheetCounts[style] * (kSheetHeight / rowHeight))
        return 0;
    return StyleBuilder(*lettering, style, {names, static_cast<std::size_t>(count)}, &out).build();
}
