/*
 * Turns the list of sheets into a catalogue of decoded textures with the texts that stand on them.
 * For each sheet, ml_catalog finds the texture file in its archive and then takes either one
 * numbered texture or a strip of wide ones. Texts come from the translation tables, by the sheet's
 * name. If the main menu's item pictures can be made, they are drawn into its second sheet before
 * anything is measured. The first sheet that fails ends the work, with the reason left in MlWork.
 */
#include "text/labels/sheets.h"

#include "core/fnv_hash.h"
#include "gs/memory/swizzle.h"
#include "text/archives/menu_work.h"
#include "text/catalogues/table_file.h"
#include "text/catalogues/translations.h"
#include "text/labels/item_lettering.h"
#include "text/labels/menu_labels.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {

constexpr i32 kMostInStrip = 16, kMostOfSongs = 3;

bool findFile(MlWork *work, const LabelSheet &sheet, MlView *file)
{
    if (!ml_screen(work, sheet.archive, sheet.member, file))
        return false;
    // The outer member is opened before the inner one, and 0 skips a step. "save-confirm-normal"
    // goes through member 35 to member 3.
    for (const i32 member : {sheet.details.outer, sheet.inner}) {
        if (member && !MenuWork_Rest(work, *file, member, file))
            return false;
    }
    return true;
}

i32 ml_add(MlWork *work, MlView file, MlCatalogEntry *entry)
{
    const LabelSheet &sheet = *entry->sheet;
    const char *labels = MenuTranslation_Group(sheet.name);
    if (!labels)
        return ml_fail(work, "translation labels are missing for %s", sheet.name);
    entry->texts = ml_labels(labels);
    MlTexture texture;
    if (ml_texture_palette(work, file, sheet.texture, sheet.texture + sheet.details.palette, &texture) != 1 ||
        texture.width != sheet.width)
        return ml_fail(work, "%s: the texture in the menu archive is not the sheet of labels it should be", sheet.name);
    entry->textures = {texture};
    return 1;
}

std::vector<std::string> copyNames(const char *const *names, i32 count)
{
    return {names, names + count};
}

// Where a copy of the game has the port's own entry in its main menu, it stands in the last row of the second sheet.
// The sheet is known by its pixels, so they must be here what they are there. Returns false when there is no room for
// it.
bool addItem(MlView file, const u8 *picture, std::vector<MlTexture> *sheets)
{
    constexpr i32 kHeight = 128;
    if (!picture || sheets->size() != 2 || sheets->back().height != kHeight)
        return false;
    i32 texture = -1;
    // Counts wide textures until the second. The two sheets checked above came from this file, so
    // the loop finds them and ends.
    for (i32 found = 0, width = 0; found < 2; found += width == kStripWidth)
        ml_entry_width(file, ++texture, &width);
    const u8 *palette = MenuTexture_LargePalette(file, texture);
    if (!palette)
        return false;

    MlTexture &sheet = sheets->back();
    std::vector<u8> indices(kItemWidth * kItemHeight);
    MenuLabels_ItemPixels(picture, palette, indices.data());
    // The last 32 of the 128 rows, starting at pixel 512 * 96.
    u32 *pixel = sheet.pixels + kItemWidth * (kHeight - kItemHeight);
    for (const u8 index : indices)
        std::memcpy(pixel++, palette + 4 * Gs_ClutPlace(index), 4);
    // The pixels have changed, so the hash from decoding no longer fits them.
    sheet.hash = FnvHash_Of(sheet.pixels, 4 * kItemWidth * kHeight);
    return true;
}

i32 addStrip(MlWork *work, MlView file, const MlItemPictures &items, MlCatalogEntry *entry)
{
    const std::string_view name = entry->sheet->name;
    const bool songs = name.starts_with("song");
    if (!ml_strip(work, file, songs ? kMostOfSongs : kMostInStrip, &entry->textures))
        return 0;
    if (songs) {
        entry->texts = copyNames(MenuTranslation_SongNames(), kSongLabels);
    } else if (name == "stage") {
        entry->texts = copyNames(MenuTranslation_StageNames(), kStageLabels);
    } else {
        entry->texts = ml_labels(MenuTranslation_MainOriginal());
        // The comparison serves as index: 0, the normal picture, for "main-5" and 1, the
        // highlighted one, for "main-6". The extra text is added only if the picture was drawn,
        // which keeps texts and rows in step.
        if (addItem(file, items[name == "main-6"].get(), &entry->textures))
            entry->texts.push_back(MenuTranslation_ItemOriginal());
    }
    return 1;
}

} // namespace

std::vector<std::string> ml_labels(const char *list)
{
    std::vector<std::string> labels;
    for (std::string_view rest = list; !rest.empty();)
        labels.emplace_back(TableFile_TakePiece(&rest, '|'));
    return labels;
}

// Finding fewer textures than the limit is no error. The limit counts what the vector already
// holds.
i32 ml_strip(MlWork *work, MlView file, u32 most, std::vector<MlTexture> *textures)
{
    u32 count;
    if (!ml_get32(file, 0, &count))
        return ml_fail(work, "a texture file in a menu archive is cut short");
    for (u32 i = 0; i < count && textures->size() < most; i++) {
        i32 width;
        if (!ml_entry_width(file, static_cast<i32>(i), &width))
            return ml_fail(work, "a texture file in a menu archive has fewer textures than it says");
        if (width != kStripWidth)
            continue;
        MlTexture texture;
        const i32 decoded = ml_texture_palette(work, file, static_cast<i32>(i), static_cast<i32>(i), &texture);
        // A negative result is a failure, while 0 only leaves this texture out.
        if (decoded < 0)
            return 0;
        if (decoded)
            textures->push_back(texture);
    }
    return 1;
}

i32 ml_catalog(MlWork *work, std::vector<MlCatalogEntry> *entries)
{
    // Without them, the main menu's sheets are taken as they are.
    MlItemPictures items;
    // The failure isn't passed on, so its message must not remain either.
    if (!ml_item_pics(work, &items))
        work->message.clear();

    return std::ranges::all_of(Label_Sheets(), [&](const LabelSheet &sheet) {
        // The reference holds only until the next sheet is appended, so it must not be kept beyond
        // this call.
        MlCatalogEntry &entry = entries->emplace_back(MlCatalogEntry{&sheet, {}, {}, sheet.details.metrics});
        MlView file;
        return findFile(work, sheet, &file) &&
               (sheet.texture == kStrip ? addStrip(work, file, items, &entry) : ml_add(work, file, &entry));
    });
}
