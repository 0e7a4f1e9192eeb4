// Draws the lettering in the game's textures anew.
#include "text/drawing/label_rows.h"
#include "text/drawing/position_help.h"
#include "text/drawing/texture_probe.h"
#include "text/fonts/menu_fonts.h"
#include "text/labels/label_list.h"
#include "text/menu_text.h"

#include <algorithm>
#include <optional>

namespace {

// Alpha up to this counts as empty, so that faint edges don't widen a box.
constexpr u32 kBarelyVisible = 4;

struct Box {
    i32 left, top, right, bottom; // the last ones belong to it

    i32 width() const { return right - left + 1; }
    i32 height() const { return bottom - top + 1; }
};

std::optional<Box> visibleBox(const u32 *pixels, i32 stride, i32 width, i32 height)
{
    // The box starts inside out, and the first visible pixel replaces all four sides. right stays
    // at -1 when there is none.
    Box box = {width, height, -1, -1};
    for (i32 y = 0; y < height; y++) {
        for (i32 x = 0; x < width; x++) {
            if (pixels[y * stride + x] >> 24 <= kBarelyVisible)
                continue;
            box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x), std::max(box.bottom, y)};
        }
    }
    return box.right < 0 ? std::nullopt : std::optional(box);
}

// The place on the way from first to last that belongs to the i-th of count.
i32 spread(i32 first, i32 last, i32 i, i32 count)
{
    // Both ends are met exactly: from 10 to 20 with a count of 5 gives 10, 12, 15, 17 and 20. A
    // count of 1 takes first, as the division would be by zero.
    return count > 1 ? first + i * (last - first) / (count - 1) : first;
}

// The battle moves and cuts its lettering to the pixel, so the new one has to fill exactly the place of the old.
void fitToOld(const std::optional<Box> &old, i32 scale, u32 fill, const PixelRect &row)
{
    const std::optional<Box> drawn = visibleBox(row.line(0), row.stride, row.width, row.height);
    if (!old || !drawn)
        return;
    // Source and target lie in the same rectangle, so the stretching reads from a copy while the
    // rectangle itself is set back to the fill.
    std::vector<u32> copy;
    for (i32 y = 0; y < row.height; y++) {
        copy.insert(copy.end(), row.line(y), row.line(y) + row.width);
        std::fill_n(row.line(y), row.width, fill);
    }
    // The old box is in the texture's own pixels: columns 5 to 14 at a scale of 2 become 20
    // columns that start at 10. Each takes the nearest drawn pixel towards the start, without
    // mixing.
    const i32 width = old->width() * scale, height = old->height() * scale;
    for (i32 j = 0; j < height; j++) {
        const u32 *from = &copy[static_cast<u32>(spread(drawn->top, drawn->bottom, j, height) * row.width)];
        u32 *to = row.line(old->top * scale + j) + old->left * scale;
        for (i32 i = 0; i < width; i++)
            to[i] = from[spread(drawn->left, drawn->right, i, width)];
    }
}

bool hasFont(const MenuTextLabel &label)
{
    return sText.uses[label.font_face ? kBattleFontRole : kMenuFontRole].choice != 0;
}

// Returns false when the row can't be drawn; the old lettering stays then.
bool drawLabel(const u32 *old, u32 index, i32 scale, const RgbaPicture &picture)
{
    const std::shared_ptr<const MenuTextRow> row = LabelRows_Get(index, scale);
    if (!row)
        return false;
    const MenuTextLabel &label = LabelList_Get()[index];
    const PixelRect target = {picture.pixels.get(), picture.width,           scale * label.x,
                              scale * label.y,      scale * label.row_width, scale * label.row_height};
    row_paste(target, *row);
    // The old letters are measured in the texture before enlarging, so this place is without the
    // scale. Labels of other heights, and those of the menu, keep the layout they were drawn with.
    if (label.font_face && (label.row_height == 32 || label.row_height == 64))
        fitToOld(visibleBox(old + label.y * label.width + label.x, label.width, label.row_width, label.row_height),
                 scale, row->fill, target);
    return true;
}

RgbaPicture redraw(const u8 *pixels, i32 width, i32 height, i32 scale)
{
    // Size and sampled hash come first; the hash of all pixels is taken only for a texture that
    // passes both.
    if (!LabelList_IsSize(width, height) || !label_could_be(pixels, width, height, false))
        return {};
    const u64 hash = texture_hash(pixels, width, height);
    const u32 *old = reinterpret_cast<const u32 *>(pixels);
    const std::vector<MenuTextLabel> &labels = LabelList_Get();
    RgbaPicture picture;
    i32 drawn = 0;
    for (u32 i = 0; i < labels.size(); i++) {
        const MenuTextLabel &label = labels[i];
        if (label.hash != hash || label.width != width || label.height != height || !hasFont(label))
            continue;
        // Made at the first matching label, so that a texture without one costs no memory. Further
        // labels of the same texture draw into the same picture.
        if (!picture.pixels)
            picture = Picture_MakeEnlarged(old, width, height, scale);
        drawn += drawLabel(old, i, scale, picture);
    }
    // An empty picture, when no label could be drawn, makes MenuText_Render return null.
    return drawn ? std::move(picture) : RgbaPicture{};
}

} // namespace

i32 MenuText_RasterScale(i32 scale)
{
    return std::clamp(scale, 2, 4);
}

u8 *MenuText_Render(const u8 *pixels, i32 width, i32 height, i32 paletted, i32 rasterScale, i32 *outWidth,
                    i32 *outHeight)
try {
    // Looked at before the lock so that nobody waits in vain, and again behind it, since the
    // setting may change in between.
    if (!MenuFonts_DrawLabels() || !paletted)
        return nullptr;
    const std::lock_guard lock(sLock);
    if (!MenuFonts_DrawLabels() || LabelList_Get().empty() || rasterScale < 1 || rasterScale > 4 || !pixels ||
        !outWidth || !outHeight)
        return nullptr;
    // The help texture goes first; the labels are searched only when it gave no pixels.
    RgbaPicture picture = position_help_ptbr(pixels, width, height, rasterScale);
    if (!picture.pixels)
        picture = redraw(pixels, width, height, rasterScale);
    return picture.pixels ? picture.release(outWidth, outHeight) : nullptr;
} catch (const std::bad_alloc &) {
    return nullptr;
}
