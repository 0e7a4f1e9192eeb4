/*
 * Keeps the fonts in their slots and finds glyphs for measuring and drawing. Font_SetFont must
 * have bound a file before its glyphs can be searched, and it also sets the line height and glyph
 * gap that all slots share.
 */
#include "sys/font/glyph.h"

#include "sys/files/binder.h"
#include "sys/font/font.h"
#include "sys/gfx/texture_set.h"

#include <algorithm>

Ref<FontSlot> gFontSlots;
i32 gFontLineHeight;
i32 gFontGlyphGap;

void Font_SetFont(i32 index, FontFile *font)
{
    // Each slot's palettes lie 8 blocks before its image: slot 0 has 0x2A00 and 0x2A08, slot 1
    // 0x2C08 and 0x2C10.
    constexpr i32 kFirstImage = 0x2A08, kFirstClut = 0x2A00, kBlocksPerSlot = 520;
    // Null leaves the slot's present font in place.
    if (!font)
        return;

    Binder file(font);
    file.list(&font->glyphs, font->glyphCount);
    if (TexRecord *texture = file.one(&font->texture))
        Tex_Bind(&file, texture, 1);
    file.need();

    FontSlot *slot = gFontSlots + index;
    slot->font = font;
    slot->image = kFirstImage + kBlocksPerSlot * index;
    slot->clut = kFirstClut + kBlocksPerSlot * index;
    slot->value = font->slotValue;
    slot->lineHeight = font->lineHeight;
    gFontLineHeight = font->lineHeight;
    gFontGlyphGap = 0;
}

const FontGlyph *Font_SearchGlyph(const FontSlot *slot, u32 code)
{
    const FontGlyph *first = slot->font->glyphs, *last = first + slot->font->glyphCount;
    const FontGlyph *found =
        std::lower_bound(first, last, code, [](const FontGlyph &glyph, u32 wanted) { return glyph.code < wanted; });
    // The search yields the first code not below the wanted one, which may be a different code or
    // the end.
    return found != last && found->code == code ? found : nullptr;
}

const FontGlyph *Font_FindGlyph(u32 code, const FontSlot **slot)
{
    constexpr u32 kNoBreakSpace = 160;
    for (i32 i = 0; i < kFontSlots; i++) {
        const FontSlot *candidate = gFontSlots + i;
        if (!candidate->font)
            continue;
        if (const FontGlyph *glyph = Font_SearchGlyph(candidate, code)) {
            *slot = candidate;
            return glyph;
        }
    }
    // Recurses once at most, as a space is not 160. On failure the slot is left unset.
    return code == kNoBreakSpace ? Font_FindGlyph(' ', slot) : nullptr;
}

u32 Font_ReadChar(u32 kind, u32 address)
{
    return Font_CharSize(kind) == 1 ? *Ref<const u8>::at(address).get() : *Ref<const char16_t>::at(address).get();
}

i32 Font_MeasureChar(const FontCmd *command, u32 code)
{
    const FontSlot *slot;
    const FontGlyph *glyph = Font_FindGlyph(code, &slot);
    // Must equal what Font_DrawGlyph returns, or aligned lines shift.
    return glyph ? command->spacing + gFontGlyphGap + i32(command->scaleX * Real(glyph->width)) : 0;
}
