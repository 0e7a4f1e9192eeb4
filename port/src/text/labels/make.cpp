// Makes the list of labels from the player's disc.
#include "text/catalogues/translations.h"
#include "text/labels/files.h"
#include "text/labels/item_lettering.h"
#include "text/labels/menu_labels.h"

#include <algorithm>
#include <bitset>
#include <cstdio>
#include <cstring>

namespace {

// Counted over all strips together, with a letter found in several of them counting once.
constexpr u32 kFewestLetters = 20;
using LetterSet = std::bitset<kLastLetter + 1>;

// The named rows of a strip as sheets to cut letters from. Returns their names.
std::vector<const char *> fillSheets(const MlCatalogEntry &strip, NameLettering *cutter)
{
    // Rows without a name are left out and the others move up, so name n stands n times the row
    // height down the joined sheets: with rows of 32, name 5 begins at 160. The names returned
    // point into strip.texts and are valid no longer than it is.
    const i32 height = strip.sheet->details.rowHeight;
    std::vector<const char *> names;
    auto text = strip.texts.begin();
    for (const MlTexture &texture : strip.textures) {
        // The texts run on from one texture to the next, while y starts again at 0.
        for (i32 y = 0; y < texture.height && text != strip.texts.end(); y += height, text++) {
            const i32 place = static_cast<i32>(names.size()) * height;
            // When the sheets are full, further names are dropped along with their rows, so names
            // and rows still match.
            if (text->empty() || place / kSheetHeight == kLetteringSheets)
                continue;
            u8 *&sheet = cutter->sheets[0][place / kSheetHeight];
            if (!sheet) {
                sheet = Picture_NewPixels<u8>(kSheetBytes);
                cutter->sheetCounts[0]++;
            }
            // The sheet counts in bytes and the texture in pixels, hence the factor 4 on one side
            // only. A last row cut off by the texture's edge is copied as far as it goes: with a
            // height of 240 and rows of 32, the one at 224 has 16 lines.
            std::memcpy(sheet + 4 * kSheetWidth * (place % kSheetHeight), texture.pixels + kSheetWidth * y,
                        4 * kSheetWidth * std::min(height, texture.height - y));
            names.push_back(text->c_str());
        }
    }
    return names;
}

i32 middleOf(std::vector<i32> values)
{
    // The middle value ignores a single odd letter where an average would not: 20, 21, 21, 30 give
    // 21. The values must not be empty.
    std::ranges::sort(values);
    return values[values.size() / 2];
}

// Letters without round edges or tails say best how large the lettering is.
void learnMetrics(const NameFontStyle &style, LabelMetrics *metrics)
{
    std::vector<i32> heights, baselines;
    for (const char letter : std::string_view("HETILMN")) {
        const NameFontGlyph &glyph = style.glyphs[+letter];
        if (!glyph.pixels)
            continue;
        // Both edges belong to the letter: from 5 to 20 it is 16 high, and its baseline is 21, the
        // first line below it.
        heights.push_back(glyph.coreBottom - glyph.coreTop + 1);
        baselines.push_back(glyph.coreBottom + 1);
    }
    // Without any of these letters the entry keeps the metrics that it had.
    if (heights.empty())
        return;
    metrics->capHeight = middleOf(heights);
    metrics->baseline = middleOf(baselines);
}

// Also tells whether this is the disc that the catalogue describes.
i32 recogniseLetters(MlWork *work, std::vector<MlCatalogEntry> *entries)
{
    LetterSet known;
    for (MlCatalogEntry &entry : *entries) {
        if (entry.sheet->texture != kStrip)
            continue;
        MlCutter cutter;
        const std::vector<const char *> names = fillSheets(entry, &cutter);
        const NameFontStyle &style = cutter.styles[0];
        // A strip that can't be read is passed over; only too few letters in all strips together
        // are a failure.
        if (names.empty() ||
            !style_build(&cutter, 0, names.data(), static_cast<i32>(names.size()), entry.sheet->details.rowHeight))
            continue;
        for (i32 i = kFirstLetter; i <= kLastLetter; i++)
            known[i] = known[i] || style.glyphs[i].pixels;
        learnMetrics(style, &entry.metrics);
    }
    return known.count() >= kFewestLetters || ml_fail(work, "the lettering of the menus was not recognised");
}

i32 addTexts(MlWork *work, std::vector<MlLabel> *labels)
{
    for (MlLabel &label : *labels) {
        const char *text = MenuTranslation_Original(label.id.c_str());
        // One missing text fails the whole list. The original is stored here, and translation
        // happens when the list is loaded.
        if (!text)
            return ml_fail(work, "translation label is missing for %s", label.id.c_str());
        label.row.text = text;
        Label_Colour(&label.row, *label.style);
    }
    return 1;
}

// Returns 0 when the files were written.
i32 make(MlWork *work, const char *dataFolder, const char *labelFolder, i32 anyDisc, std::string *message)
{
    for (i32 file = 0; file < kMlFileCount; file++) {
        if (const i32 result = ml_read_one(work, dataFolder, file, anyDisc))
            return result;
    }
    std::vector<MlCatalogEntry> entries;
    // Has to run before Label_Measure, which uses the metrics learnt from the strips.
    if (!ml_catalog(work, &entries) || !recogniseLetters(work, &entries))
        return -1;
    std::vector<MlLabel> labels = Label_Measure(entries);
    if (!addTexts(work, &labels) || !ml_write(work, labelFolder, labels))
        return -1;
    *message = std::to_string(labels.size()) + " labels";
    return 0;
}

} // namespace

i32 MenuLabels_Make(const char *dataFolder, const char *labelFolder, i32 anyDisc, char *message, i32 size)
try {
    // The texts have to be loaded before addTexts looks up the originals. On failure the message
    // is left as this call leaves it.
    if (!MenuTranslation_Load(labelFolder, message, size))
        return -1;
    MlWork work;
    std::string made;
    const i32 result = make(&work, dataFolder, labelFolder, anyDisc, &made);
    std::snprintf(message, static_cast<u32>(size), "%s", result ? work.message.c_str() : made.c_str());
    return result;
} catch (const std::bad_alloc &) {
    std::snprintf(message, static_cast<u32>(size), "out of memory");
    return -1;
}
