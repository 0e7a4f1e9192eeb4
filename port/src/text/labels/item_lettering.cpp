/*
 * Makes two pictures of a menu entry, plain and highlighted, from letters found in the game's own
 * textures, and can turn such a picture into palette indices. All steps share one cutter:
 * ml_cutter_sheets fills it with sheets, learnLetters builds three styles from them, and
 * ItemLettering_Compose sets the text with a style. Sheets have to be there before a style is
 * built, and styles before anything is composed.
 */
#include "text/labels/item_lettering.h"

#include "gs/memory/swizzle.h"
#include "text/catalogues/translations.h"
#include "text/disc_names.h"
#include "text/labels/menu_labels.h"
#include "text/labels/sheets.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {

constexpr i32 kStageRows = 64, kMenuRows = 32;
constexpr i32 kStageSheets = 9, kMenuSheets = 2;

i32 learnStageNames(MlCutter *cutter)
{
    // The two lists run in step: a stage without a name is left out of both, and those after it
    // keep their own row numbers.
    std::vector<const char *> names;
    std::vector<i32> rows;
    for (i32 row = 0; row < kStageLabels; row++) {
        if (const char *name = MenuTranslation_StageNames()[row]; *name) {
            names.push_back(name);
            rows.push_back(row);
        }
    }
    return LetteringStyle_BuildRows(cutter, kStageLetters, {names, rows}, kStageRows);
}

i32 learnLetters(MlWork *work, const char *entries, MlCutter *cutter)
{
    MlView selection, menu;
    if (!ml_screen(work, 448, 2, &selection) || !ml_screen(work, 449, 2, &menu) ||
        ml_cutter_sheets(work, selection, 6, cutter, kStageLetters, kStageSheets) != kStageSheets ||
        ml_cutter_sheets(work, menu, 5, cutter, kPlainLetters, kMenuSheets) != kMenuSheets ||
        ml_cutter_sheets(work, menu, 6, cutter, kLitLetters, kMenuSheets) != kMenuSheets)
        return 0;

    // The names only point into these strings, so texts has to live until both menu styles are
    // built.
    const std::vector<std::string> texts = ml_labels(entries);
    std::vector<const char *> names(texts.size());
    std::ranges::transform(texts, names.begin(), &std::string::c_str);
    const i32 count = static_cast<i32>(names.size());
    if (!learnStageNames(cutter) || !style_build(cutter, kPlainLetters, names.data(), count, kMenuRows) ||
        !style_build(cutter, kLitLetters, names.data(), count, kMenuRows))
        return 0;
    // Lending comes last because it works on finished styles: the one that borrows and the stage
    // letters.
    style_lend(&cutter->styles[kPlainLetters], &cutter->styles[kStageLetters]);
    style_lend(&cutter->styles[kLitLetters], &cutter->styles[kStageLetters]);
    return 1;
}

// The alpha counts most: a wrong edge is seen before a wrong colour.
i32 difference(const u8 *colour, i32 alpha, const u8 *other)
{
    i32 colours = 0;
    for (i32 i = 0; i < 3; i++)
        colours += (colour[i] - other[i]) * (colour[i] - other[i]);
    const i32 otherAlpha = other[3];
    // Colours weigh by the smaller alpha, so they count for nothing when either pixel is
    // transparent. With both alphas at 128, one channel that is off by 10 costs 100, while an
    // alpha that is off by 3 costs 144.
    return 16 * (alpha - otherAlpha) * (alpha - otherAlpha) + std::min(alpha, otherAlpha) * colours / 128;
}

i32 itemMissing(const char *reason)
{
    std::fprintf(stderr, "klw: main menu: the lettering of the PC's item was not made from the disc (%s)\n", reason);
    return 0;
}

} // namespace

i32 ml_cutter_sheets(MlWork *work, MlView archive, i32 member, NameLettering *cutter, i32 style, u32 most)
{
    MlView file;
    std::vector<MlTexture> textures;
    if (!MenuWork_Rest(work, archive, member, &file))
        return 0;
    ml_strip(work, file, most, &textures);
    // A reference into the cutter: another call for the same style appends to its sheets, and the
    // result is the number it has by then.
    i32 &count = cutter->sheetCounts[style];
    for (const MlTexture &texture : textures) {
        // A sheet has room for kSheetHeight rows, and the memcpy below would run past its end with
        // more.
        if (texture.height > kSheetHeight)
            continue;
        u8 *sheet = cutter->sheets[style][count++] = Picture_NewPixels<u8>(kSheetBytes);
        std::memcpy(sheet, texture.pixels, 4 * kSheetWidth * texture.height);
    }
    return count;
}

// The style has to be kPlainLetters or kLitLetters, as its distance from kPlainLetters is the
// place in the pair, 0 or 1. A failure clears both pictures, even one that an earlier call has
// made.
i32 ItemLettering_Compose(const NameLettering &cutter, i32 style, const char *text, MlItemPictures *pictures)
{
    i32 width = 0, height = 0;
    auto &picture = (*pictures)[style - kPlainLetters];
    picture.reset(Lettering_Compose(&cutter, style, text, &width, &height));
    if (picture && width == kItemWidth && height == kItemHeight)
        return 1;
    *pictures = {};
    return 0;
}

i32 ml_item_pics(MlWork *work, MlItemPictures *pictures)
{
    MlCutter cutter;
    if (!MenuTranslation_Ensure() || !learnLetters(work, MenuTranslation_MainOriginal(), &cutter))
        return 0;
    const char *item = MenuTranslation_ItemOriginal();
    return ItemLettering_Compose(cutter, kPlainLetters, item, pictures) &&
           ItemLettering_Compose(cutter, kLitLetters, item, pictures);
}

i32 MenuLabels_MainItem(const char *dataFolder, u8 *images[2])
try {
    MlWork work;
    MlItemPictures pictures;
    const auto read = [&](i32 file) { return ml_read_one(&work, dataFolder, file, 0) == 0; };
    if (!std::ranges::all_of(kItemArchives, read) || !ml_item_pics(&work, &pictures))
        return itemMissing(work.message.empty() ? "its letters were not recognised" : work.message.c_str());
    // Only a complete pair gets here. The caller owns the pixels from now on; after a failure,
    // images is untouched.
    std::ranges::transform(pictures, images, [](auto &picture) { return picture.release(); });
    return 1;
} catch (const std::bad_alloc &) {
    return itemMissing("out of memory");
}

void MenuLabels_ItemPixels(const u8 *picture, const u8 *palette, u8 *indices)
{
    constexpr u32 kColours = 256;
    for (i32 i = 0; i < kItemWidth * kItemHeight; i++, picture += 4) {
        // Rounds 0..255 to 0..128, the scale on which the palette's alpha is compared: 255 gives
        // 128, and 127 gives 64.
        const i32 alpha = (picture[3] * 128 + 127) / 255;
        u32 nearest = 0;
        i32 least = INT32_MAX;
        for (u32 place = 0; place < kColours; place++) {
            const i32 score = difference(picture, alpha, palette + 4 * place);
            if (score < least) {
                least = score;
                nearest = place;
            }
        }
        // Of equally near colours the first has won. The pixel gets what Gs_ClutPlace makes of the
        // colour's place, not the place itself.
        indices[i] = static_cast<u8>(Gs_ClutPlace(nearest));
    }
}
