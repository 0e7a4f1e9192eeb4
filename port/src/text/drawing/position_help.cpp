/*
 * Replaces two lines of one 512 by 256 texture with Portuguese text in the menu's font.
 * position_help_ptbr knows the texture by its hash, enlarges it, and has draw_line wipe each old
 * line and blend a new row over it. The fonts and the kept hash are shared, so it runs under the
 * lock that MenuText_Render takes.
 */
#include "text/drawing/position_help.h"

#include "core/environment.h"
#include "text/drawing/label_row.h"
#include "text/drawing/texture_probe.h"
#include "text/fonts/menu_fonts.h"
#include "text/menu_text.h"

#include <algorithm>

u64 gPositionHelpHash;

namespace {

constexpr i32 kWidth = 512, kHeight = 256;
constexpr i32 kLeft = 116, kLineWidth = 330, kLineHeight = 42;
constexpr i32 kBackground = 450; // a column without letters

// Here y is the top of a line in the texture's own pixels. At a height of 42 the lines cover 86 to
// 127 and 134 to 175, so wiping one leaves the other alone.
constexpr struct {
    const char *text;
    i32 y;
} kLines[] = {{"Posição da tela", 86}, {"Restaurar padrão", 134}};

MenuTextLabel lineLabel(const char *text)
{
    MenuTextLabel label{};
    label.row_width = kLineWidth;
    label.row_height = kLineHeight;
    label.cap_height = 21;
    label.baseline = 31;
    label.margin = 4;
    label.width_milli = 1000;
    label.top = 0xFFFFFF;
    label.bottom = 0xE7EEEE;
    label.outline = label.outline_bottom = 0x101919;
    label.outline_milli = 1300;
    label.shadow = kSoftShadow;
    label.text = text;
    return label;
}

// With the console's alpha, of which 128 is opaque.
u32 blend(u32 above, u32 below)
{
    // Without the cap, rest would wrap round below zero. Half alpha, 64, with 200 over an opaque
    // 100 gives a colour of 150 and an alpha of 128.
    const u32 alpha = std::min(above >> 24, 128u), rest = 128 - alpha;
    u32 mixed = (alpha + rest * (below >> 24) / 128) << 24;
    for (u32 shift = 0; shift < 24; shift += 8)
        mixed |= ((above >> shift & 0xFF) * alpha + (below >> shift & 0xFF) * rest + 64) / 128 << shift;
    return mixed;
}

bool draw_line(const u32 *old, const char *text, i32 y, i32 scale, const RgbaPicture &picture)
{
    MenuTextRow row;
    if (!menu_text_row(sText.uses[kMenuFontRole].face, lineLabel(text), scale, &row))
        return false;
    const PixelRect target = {picture.pixels.get(), picture.width,      scale * kLeft, scale * y,
                              scale * kLineWidth,   scale * kLineHeight};
    // Wipes the old letters line by line with the colour that column 450 has at the same height,
    // which keeps a background that changes from top to bottom.
    for (i32 j = 0; j < target.height; j++)
        std::fill_n(target.line(j), target.width, old[(y + j / scale) * kWidth + kBackground]);
    for (i32 j = 0; j < row.height; j++)
        for (i32 i = 0; i < row.width; i++) {
            u32 &pixel = target.line(row.y + j)[row.x + i];
            pixel = blend(row.pixels[static_cast<u32>(j * row.width + i)], pixel);
        }
    return true;
}

} // namespace

RgbaPicture position_help_ptbr(const u8 *pixels, i32 width, i32 height, i32 scale)
{
    if (!Port_GetEnv("KLX_PTBR_ROOT") || !sText.uses[kMenuFontRole].choice || width != kWidth || height != kHeight ||
        !gPositionHelpHash || texture_hash(pixels, width, height) != gPositionHelpHash)
        return {};
    const u32 *old = reinterpret_cast<const u32 *>(pixels);
    RgbaPicture picture = Picture_MakeEnlarged(old, width, height, scale);
    // One failed line gives up the whole picture, so the two languages never stand side by side.
    for (const auto &[text, y] : kLines)
        if (!draw_line(old, text, y, scale, picture))
            return {};
    return picture;
}
