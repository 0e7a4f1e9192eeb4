// Song and stage names in the game's style, drawn with a font.
#include "text/drawing/label_row.h"
#include "text/fonts/menu_fonts.h"
#include "text/labels/label_list.h"
#include "text/menu_text.h"

namespace {

// For players who keep the game's lettering.
struct AddedFont {
    MenuFace face;
    i32 choice;
};
AddedFont &sAddedName = *new AddedFont{};

// Takes the menu's font when one is chosen, otherwise the first available one that opens. That one
// stays open in sAddedName for the next name.
const MenuFace *nameFace()
{
    if (sText.uses[kMenuFontRole].choice)
        return &sText.uses[kMenuFontRole].face;
    // Choices start at 1, and a null from MenuFonts_Of ends the search.
    for (i32 choice = 1; MenuFonts_Of(choice); choice++) {
        if (!font_available(choice, kMenuFontRole))
            continue;
        if (sAddedName.choice == choice)
            return &sAddedName.face;
        // Set to 0 before the face is written to, so that a failed opening can't leave a choice
        // that vouches for it.
        sAddedName.choice = 0;
        if (font_open(MenuFonts_Of(choice), sText.list.folder, &sAddedName.face)) {
            sAddedName.choice = choice;
            return &sAddedName.face;
        }
    }
    return nullptr;
}

// The row's opaque is 127, the console's 128.
u32 withFullAlpha(u32 pixel)
{
    // 127 becomes 253, 64 becomes 127 and 0 stays 0. Alpha must not be above 128, or the product
    // would no longer fit the top byte.
    return (pixel & 0xFFFFFF) | (pixel >> 24) * 255 / 128 << 24;
}

u8 *menu_text_render_name(const char *text, NameStyle style, i32 scale, i32 *width, i32 *height)
try {
    const std::lock_guard lock(sLock);
    if (LabelList_Get().empty() || !text || scale < 1 || scale > 4 || !width || !height)
        return nullptr;
    // A copy, so setting the text leaves the list's style as it is.
    MenuTextLabel label = LabelList_NameStyle(style);
    label.text = text;
    const MenuFace *face = nameFace();
    MenuTextRow row;
    // The length is in bytes, so letters with accents count more than once.
    if (label.text.empty() || label.text.size() > 255 || !face || !menu_text_row(*face, label, scale, &row))
        return nullptr;

    RgbaPicture picture = Picture_New(label.row_width * scale, label.row_height * scale);
    row_paste({picture.pixels.get(), picture.width, 0, 0, picture.width, picture.height}, row);
    // Runs over the pasted picture, not the row, so that the fill is converted as well.
    for (i32 i = 0; i < picture.width * picture.height; i++)
        picture.pixels[i] = withFullAlpha(picture.pixels[i]);
    return picture.release(width, height);
} catch (const std::bad_alloc &) {
    return nullptr;
}

} // namespace

u8 *MenuText_RenderSong(const char *text, i32 selected, i32 scale, i32 *width, i32 *height)
{
    if (selected < 0 || selected > 1)
        return nullptr;
    return menu_text_render_name(text, selected ? kSelectedSongName : kSongName, scale, width, height);
}

u8 *MenuText_RenderStage(const char *text, i32 scale, i32 *width, i32 *height)
{
    return menu_text_render_name(text, kStageName, scale, width, height);
}
