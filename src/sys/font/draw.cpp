/*
 * Turns a range of queued commands into GS sprites. Font_DrawCommands uploads the fonts and runs
 * the begin callbacks, then opens a packet and hands it the commands in queue order. Each command
 * gets its own scissor and sprite list, and drawCommand chooses by kind how its characters are
 * read. Strings, numbers and single characters all end in Font_DrawGlyph, which writes shadows and
 * glyph through a shared cursor and returns the pen's advance.
 */
#include "sys/font/draw.h"

#include "core/host_state.h"
#include "gs/placement/placement.h"
#include "sys/dma.h"
#include "sys/font/font.h"
#include "sys/font/glyph.h"
#include "sys/font/tags.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"
#include "text/menu_text.h"
#include "text/unicode.h"

#include <bitset>
#include <cstdio>
#include <string>

namespace {

// Must match both what putSprite writes and the register list in putCommand, because the sprite
// count is the written length divided by this.
constexpr u32 kValuesPerSprite = 6;

struct Box {
    i32 left, top, right, bottom;

    Box moved(i32 dx, i32 dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }
};

bool isInClip(const Box &box, const FontClip &clip)
{
    return clip.x0 < box.right && box.left < clip.x1 && clip.y0 < box.bottom && box.top < clip.y1;
}

// GS positions count sixteenths of a pixel, hence the factor 16. The depth goes in the upper half
// of the value.
u64 corner(i32 x, i32 y)
{
    constexpr u64 kNearest = 0x0FFFFFF0;
    return kNearest << 32 | Gif_Xyz2(static_cast<u32>(kScreenX + x * 16), static_cast<u32>(kScreenY + y * 16));
}

struct GlyphPicture {
    u64 tex0;
    u64 uv0, uv1;
};

void putSprite(u64 **cursor, const FontCmd *command, const GlyphPicture &picture, const Box &box, u32 colour)
{
    // A sprite that only overlaps the clip is kept and cut by the scissor, but one partly outside
    // the GS range is dropped whole. The cursor then stays put, so the count in putCommand remains
    // right.
    if (!isInClip(box, command->clip) || !Font_IsInGsRange(box.left, box.top, box.right, box.bottom))
        return;
    u64 *out = *cursor;
    *out++ = picture.tex0;
    *out++ = Gif_Rgbaq(colour);
    *out++ = picture.uv0;
    *out++ = corner(box.left, box.top);
    *out++ = picture.uv1;
    *out++ = corner(box.right, box.bottom);
    *cursor = out;
}

GlyphPicture pictureOf(const FontSlot *slot, const FontGlyph *glyph)
{
    // Texture coordinates also have four fraction bits, and the 8 aims at the middle of a texel: u
    // 3 gives 56, v 2 gives 40.
    const auto uv = [](u32 u, u32 v) { return u64{v * 16 + 8} << 16 | (u * 16 + 8); };
    // The two bits choose one of four palettes in a row from the slot's first: low 1 and high 1
    // give 3.
    const i32 palette = glyph->paletteLow | glyph->paletteHigh << 1;
    return {
        slot->font->texture->tex0 | Tex_Places(slot->image, slot->clut + palette),
        uv(glyph->u, glyph->v),
        uv(glyph->u + glyph->width, glyph->v + glyph->height),
    };
}

void putShadows(u64 **cursor, const FontCmd *command, const GlyphPicture &picture, const Box &box)
{
    const i32 sx = command->shadowX, sy = command->shadowY;
    const auto put = [&](const Box &shadow) { putSprite(cursor, command, picture, shadow, command->shadowColour); };
    switch (command->shadowMode) {
    case 1:
        put(box.moved(sx, sy));
        break;
    // Eight copies around the glyph form an outline, at nine sprites a character with the glyph
    // itself.
    case 2: {
        const i32 moves[8][2] = {{sx, sy}, {-sx, sy}, {sx, -sy}, {-sx, -sy}, {sx, 0}, {-sx, 0}, {0, sy}, {0, -sy}};
        for (const auto &move : moves)
            put(box.moved(move[0], move[1]));
        break;
    }
    // An outline from four stretched copies: left, right, top and bottom. With offsets of 1, the
    // box 10, 20, 18, 36 gives 9, 19, 17, 37 as its left copy.
    case 3:
        put({box.left - sx, box.top - sy, box.right - sx, box.bottom + sy});
        put({box.left + sx, box.top - sy, box.right + sx, box.bottom + sy});
        put({box.left - sx, box.top - sy, box.right + sx, box.bottom - sy});
        put({box.left - sx, box.top + sy, box.right + sx, box.bottom + sy});
        break;
    default:
        break;
    }
}

i32 aligned(const FontCmd *command, i32 x, i32 width)
{
    if (command->align == kFontRight)
        return x - width;
    return command->align == kFontCentre ? x - width / 2 : x;
}

// Stops at the line's end, so each line is aligned by its own width. The widths add up as
// Font_DrawGlyph moves the pen.
i32 measureLine(const FontCmd *command, u32 at)
{
    i32 width = 0;
    for (u32 code = Font_ReadChar(command->kind, at); code && !Font_IsNewline(code);
         code = Font_ReadChar(command->kind, at)) {
        width += Font_MeasureChar(command, code);
        at += Font_CharSize(command->kind);
    }
    return width;
}

void drawString(u64 **cursor, FontCmd *command)
{
    // The tag callback gets the live command, which it may change, and this copy of how it was
    // queued.
    const FontCmd queued = *command;
    u32 at = command->text;
    i32 x = aligned(command, command->x, measureLine(command, at));
    i32 y = command->y;
    for (;;) {
        // Runs before every character is read. The callback can move the pen and the reading
        // position, so the address is taken back from it.
        if (command->kind == kFontText && command->tag) {
            const char16_t *position = Ref<const char16_t>::at(at);
            command->tag.get()(cursor, command, &queued, &x, &y, &position, command->iconBase, 1);
            at = Ref(position).address();
        }
        const u32 code = Font_ReadChar(command->kind, at);
        at += Font_CharSize(command->kind);
        if (code == 0)
            return;
        if (!Font_IsNewline(code)) {
            x += Font_DrawGlyph(cursor, command, x, y, code);
            continue;
        }
        if (command->flags & FontStyle::kFirstLineOnly)
            return;
        // The address is already past the newline, so this measures the line to come. Codes 10 and
        // 13 each break a line by themselves.
        x = aligned(command, command->lineX, measureLine(command, at));
        y += Font_LineStep(command);
    }
}

void drawNumber(u64 **cursor, const FontCmd *command)
{
    i32 width = 0;
    for (i32 i = 0; i < command->digits; i++)
        width += Font_MeasureChar(command, Font_DigitAt(command, i));
    i32 x = aligned(command, command->x, width);
    for (i32 i = 0; i < command->digits; i++)
        x += Font_DrawGlyph(cursor, command, x, command->y, Font_DigitAt(command, i));
}

void drawCommand(u64 **cursor, FontCmd *command)
{
    if (command->kind == kFontNumber)
        return drawNumber(cursor, command);
    if (command->kind == kFontText || command->kind == kFontAscii)
        return drawString(cursor, command);
    // For single characters the text field holds the code itself, not an address.
    const i32 x = aligned(command, command->x, Font_MeasureChar(command, command->text));
    Font_DrawCharNow(cursor, command, x, command->y, command->text);
}

u64 *beginPacket()
{
    u64 *out = Dma_BeginDirect();
    Gfx_PutDefaultEnv(&out);
    // Set again in every packet, since a change of menu part comes between two of them.
    Gif_PutRegisters(&out, true,
                     {
                         {kGsClamp_1, 0},
                         {kGsTest_1, 0},
                         {kGsTexa, 0x8000008080},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsPrim, kGfxBlendSprite},
                     });
    return out;
}

void putCommand(u64 **cursor, FontCmd *command)
{
    const FontClip &clip = command->clip;
    // Clip ends are exclusive and scissor ends inclusive: 512 becomes 511. The cast keeps the
    // result within its 16 bits of the register.
    const auto last = [](u16 end) { return u64{static_cast<u16>(end - 1)}; };
    const u64 scissor = u64{clip.x0} | last(clip.x1) << 16 | u64{clip.y0} << 32 | last(clip.y1) << 48;
    Gif_PutRegisters(cursor, true, {{kGsScissor_1, scissor}});

    // How many sprites there are is known only afterwards.
    u64 *tag = *cursor;
    // The count starts at 0 so that the real one can be ORed in after drawing. Whatever writes
    // through the cursor in between must write whole sprites.
    Gif_PutListTag(cursor, true, 0, {kGsTex0_1, kGsRgbaq, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    const u64 *sprites = *cursor;
    drawCommand(cursor, command);
    *tag |= static_cast<u64>(*cursor - sprites) / kValuesPerSprite;
}

void uploadFonts()
{
    for (i32 i = 0; i < kFontSlots; i++) {
        const FontSlot &slot = gFontSlots[i];
        if (!slot.font)
            continue;
        MenuText_RegisterGlyphs(slot.image, slot.clut, slot.font->glyphs, slot.font->glyphCount, slot.lineHeight);
        Tex_Upload(slot.font->texture, slot.image, slot.clut);
    }
}

void reportMissing(u32 code)
{
    PORT_HOST_STATE static std::bitset<0x10000> sReported;
    // The size test has to come before the lookup in the set. A code's bit is never cleared, so it
    // is reported once.
    if (code == kByteOrderMark || code >= sReported.size() || sReported[code])
        return;
    sReported.set(code);
    std::string letter;
    Utf8_Append(&letter, code);
    std::fprintf(stderr, "klw: the game's font has no \"%s\" (U+%04X): it is left out of texts\n", letter.c_str(),
                 code);
}

} // namespace

bool Font_IsInGsRange(i32 left, i32 top, i32 right, i32 bottom)
{
    return left >= -1791 && top >= -1823 && right <= 2303 && bottom <= 2271;
}

u32 Font_DigitAt(const FontCmd *command, i32 index)
{
    // With 3 digits the power's argument runs 3, 2, 1. The remainder drops all higher digits.
    return '0' + static_cast<u32>(static_cast<i32>(command->text) / Font_Pow10(command->digits - index) % 10);
}

i32 Font_LineStep(const FontCmd *command)
{
    // The extra line spacing is scaled along with the height, unlike the spacing between
    // characters.
    return i32(command->scaleY * Real(command->lineSpacing + gFontLineHeight));
}

i32 Font_DrawGlyph(u64 **cursor, const FontCmd *command, i32 x, i32 y, u32 code)
{
    const FontSlot *slot;
    const FontGlyph *glyph = Font_FindGlyph(code, &slot);
    if (!glyph) {
        reportMissing(code);
        return 0;
    }
    const GlyphPicture picture = pictureOf(slot, glyph);
    const i32 width = i32(command->scaleX * Real(glyph->width));
    const i32 height = i32(command->scaleY * Real(glyph->height));
    const Box box = {x, y, x + width, y + height};
    // Shadows go first so that the glyph covers them.
    putShadows(cursor, command, picture, box);
    putSprite(cursor, command, picture, box, command->colour);
    return command->spacing + gFontGlyphGap + width;
}

i32 Font_DrawCharNow(u64 **cursor, const FontCmd *command, i32 x, i32 y, u32 code)
{
    return code == 0 || Font_IsNewline(code) ? 0 : Font_DrawGlyph(cursor, command, x, y, code);
}

void Font_DrawCommands(FontCmd *commands, i32 first, i32 end)
{
    constexpr i32 kFirstIconBase = 0x3838;

    uploadFonts();
    FontIcon_StartFlush();
    i32 base = kFirstIconBase;
    // Each callback returns how much it takes from the base: after one that returns 0x40, the next
    // starts at 0x3878. All bases are settled before the packet opens.
    for (i32 i = first; i < end; i++) {
        if (!commands[i].begin)
            continue;
        commands[i].iconBase = base;
        base += commands[i].begin.get()(base);
    }

    const i32 partBefore = Port_MenuPartNow();
    i32 part = partBefore;
    u64 *out = beginPacket();
    for (i32 i = first; i < end; i++) {
        const i32 wanted = Font_CmdPart(i);
        // A negative part means no wish, and the command stays in the current one. The packet must
        // be closed before the part changes.
        if (wanted >= 0 && wanted != part) {
            Dma_EndDirect(out);
            Port_MenuPart(wanted);
            part = wanted;
            out = beginPacket();
        }
        putCommand(&out, commands + i);
    }
    // The battle behind a result menu is drawn after its texts, and not cut like them.
    Gif_PutRegisters(&out, true, {{kGsScissor_1, kGfxScreenScissor}});
    Dma_EndDirect(out);
    if (part != partBefore)
        Port_MenuPart(partBefore);
}
