#include "sys/font/glyph.h"

#include "sys/files/file.h"
#include "sys/font/font.h"
#include "sys/gfx/texture_set.h"

#include <algorithm>

Ref<FontSlot> gFontSlots;
i32 gFontLineHeight;
i32 gFontGlyphGap;

namespace {

template <class T>
void bind(Ref<T> *field, const FontFile *font)
{
    *field = Ref<T>::at(field->address() + Ref(font).address());
}

// Whether everything that a bound font names is there.
bool isSound(const FontFile *font)
{
    const u32 start = Ref(font).address(), room = File_GetRoom(font);
    const auto holds = [=](u32 address, u64 size) { return address >= start && address - start + size <= room; };
    const TexRecord *texture = font->texture;
    return holds(font->texture.address(), sizeof *texture) && font->glyphCount >= 0 &&
           holds(font->glyphs.address(), static_cast<u64>(font->glyphCount) * sizeof(FontGlyph)) &&
           Tex_IsThere(font, room, texture->imageOffset, texture->imageSize) &&
           Tex_IsThere(font, room, texture->clutOffset, texture->clutSize);
}

} // namespace

void Font_SetFont(i32 index, FontFile *font)
{
    constexpr i32 kFirstImage = 0x2A08, kFirstClut = 0x2A00, kBlocksPerSlot = 520;

    if (font->texture.address() < Ref(font).address()) {
        bind(&font->texture, font);
        bind(&font->glyphs, font);
    }
    if (!isSound(font))
        File_Refuse(font);
    TexRecord *texture = font->texture;
    u8 *start = reinterpret_cast<u8 *>(font);
    texture->image = start + texture->imageOffset;
    texture->clut = start + texture->clutOffset;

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
    return glyph ? command->spacing + gFontGlyphGap + i32(command->scaleX * Real(glyph->width)) : 0;
}
