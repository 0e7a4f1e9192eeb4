/*
 * Finds tags in a text while it is being drawn and carries them out. FontTag_Handle works at the
 * current position: findTag chooses the entry, and its handler draws or recolours through the
 * pointers in TagCall and moves the position to the closing ">", which is then stepped over. If
 * the position ends up elsewhere, handling stops and the characters there are left to be drawn as
 * text. FontTag_Init must have paired the disc's names with the handlers first.
 */
#include "sys/font/tags.h"

#include "sys/disc_table.h"
#include "sys/font/draw.h"
#include "sys/font/font.h"
#include "sys/font/icon_tables.h"

namespace {

// The pointers lead to the caller's own pen, position and output, so what a handler changes holds
// for the rest of the text.
struct TagCall {
    u64 **cursor;
    FontCmd *command;
    const FontCmd *queued;
    i32 *penX;
    i32 *penY;
    const char16_t **position;
    i32 iconBase;
    i32 nameLength;

    // Past "<", the name and what follows it.
    const char16_t *argument() const { return *position + nameLength + 2; }
    i32 padType() const { return *static_cast<const i32 *>(command->tagArgument.get()); }
};
using TagHandler = void(const TagCall &call);

} // namespace

struct FontTagEntry {
    Ref<const char16_t> name;
    u16 nameLength;
    u16 unused;
    Ref<TagHandler> handler;
    u32 kind; // 1: an argument follows
};
static_assert(sizeof(FontTagEntry) == 16);

constexpr i32 kTags = 4;
DISC_TABLE FontTagEntry gFontTags[kTags];
DISC_TABLE char16_t gFontTagNames[kTags][8];
DISC_TABLE char16_t gFontColorKeyword[3];

namespace {

i32 iconOffset(i32 largest, i32 size)
{
    // Centres a smaller icon on the largest, and sizes other than 64 sit six units higher: 32
    // beside 64 gives 16 - 6 = 10.
    return (largest - size) / 2 - (size == 64 ? 0 : 6);
}

// Draws the icons of a code list. In a sequence they move one after another and share its period.
void drawIcons(const TagCall &call, const char16_t *codes, bool sequence)
{
    const i32 type = call.padType();
    const i32 largest = FontIcon_GetMaxSize(codes, type);
    const i32 total = FontIcon_GetTotalLength(codes, type);
    i32 start = 0;
    while (const FontIconEntry *entry = FontIcon_Find(codes, type)) {
        const FontIconDef *icon = entry->icon;
        const i32 length = FontIcon_GetAnimLength(entry);
        // With lengths 20 and 30 a sequence has the period 50 and its icons start at 0 and 20.
        // Otherwise each icon repeats by its own length.
        const i32 frame = FontIcon_GetFrame(0, icon, sequence ? total : length, sequence ? start : 0);
        const i32 y = *call.penY + iconOffset(largest, icon->cellSize);
        // Icons take colour2, so a colour tag does not tint them.
        FontIcon_PutSprite(call.cursor, icon, frame, *call.penX, y, entry->scale, call.command->colour2, call.iconBase);
        *call.penX += call.command->spacing + i32(entry->scale * Real(icon->advance));
        start += length;
        codes += entry->sequence->count;
    }
}

void FontTag_Pad(const TagCall &call)
{
    char16_t codes[kFontIconCodes + 1];
    const char16_t *position = call.argument();
    FontTag_CopyArg(&position, codes, kFontIconCodes, '>');
    *call.position = position;
    drawIcons(call, codes, false);
}

// One list of codes for each type of controller.
void FontTag_PadSequence(const TagCall &call)
{
    char16_t lists[kFontPadTypes][kFontIconCodes + 1];
    const char16_t *position = call.argument();
    // All four lists are read although one is drawn, since the end of the tag lies behind the
    // last.
    for (i32 type = 0; type < kFontPadTypes; type++) {
        const bool last = type == kFontPadTypes - 1;
        FontTag_CopyArg(&position, lists[type], kFontIconCodes, last ? '>' : ',');
        if (!last && *position == ',')
            position++;
    }
    *call.position = position;
    drawIcons(call, lists[call.padType()], true);
}

// Lower-case letters are refused. The zero that ends a text gives -1 too, which keeps
// FontTag_Color from reading past it.
i32 hexDigit(char16_t code)
{
    if (code >= '0' && code <= '9')
        return code - '0';
    return code >= 'A' && code <= 'F' ? code - 'A' + 10 : -1;
}

void FontTag_Color(const TagCall &call)
{
    constexpr i32 kKeywordLength = 3, kDigits = 8;
    const char16_t *argument = call.argument();
    if (FontTag_Match(argument, gFontColorKeyword, kKeywordLength)) {
        // The queued command still has the colour the text began with, however many colour tags
        // came since.
        call.command->colour = call.queued->colour;
        *call.position = argument + kKeywordLength;
        return;
    }
    u32 argb = 0;
    for (i32 i = 0; i < kDigits; i++) {
        const i32 digit = hexDigit(argument[i]);
        // The position is still on "<", so the whole tag appears as text.
        if (digit < 0)
            return;
        argb = argb << 4 | static_cast<u32>(digit);
    }
    const auto byte = [argb](i32 shift) { return static_cast<i32>(argb >> shift & 0xFF); };
    // The digits give alpha, red, green and blue in this order: 80FF0000 is packed as 0x800000FF.
    call.command->colour = Font_PackColour(byte(16), byte(8), byte(0), byte(24));
    *call.position = argument + kDigits;
}

void FontTag_Ub0(const TagCall &call)
{
    constexpr u32 kGlyph = 0xFF10;
    *call.position += 1 + call.nameLength;
    *call.penX += Font_DrawCharNow(call.cursor, call.command, *call.penX, *call.penY, kGlyph);
}

// The tag that begins at "<", with its name and what must follow it.
const FontTagEntry *findTag(const char16_t *text)
{
    for (const FontTagEntry &entry : gFontTags) {
        if (!FontTag_Match(text + 1, entry.name, entry.nameLength))
            continue;
        // The first name that matches decides. If the wrong character follows it, no later entry
        // is tried.
        return text[1 + entry.nameLength] == (entry.kind == 1 ? '=' : '>') ? &entry : nullptr;
    }
    return nullptr;
}

} // namespace

void FontTag_Init()
{
    // The order has to be that of the names on the disc, because name lengths and kinds are not
    // set here.
    TagHandler *const handlers[kTags] = {FontTag_PadSequence, FontTag_Pad, FontTag_Color, FontTag_Ub0};
    for (i32 i = 0; i < kTags; i++) {
        gFontTags[i].name = gFontTagNames[i];
        gFontTags[i].handler = handlers[i];
    }
}

void FontTag_Handle(u64 **cursor, FontCmd *command, const FontCmd *queued, i32 *penX, i32 *penY,
                    const char16_t **position, i32 iconBase, i32)
{
    // Tags may stand side by side, so this goes on until something else is at the position.
    while (**position == '<') {
        const FontTagEntry *entry = findTag(*position);
        if (!entry)
            return;
        entry->handler.get()({cursor, command, queued, penX, penY, position, iconBase, entry->nameLength});
        if (**position != '>')
            return;
        ++*position;
    }
}

bool FontTag_Match(const char16_t *text, const char16_t *name, i32 count)
{
    for (i32 i = 0; i < count; i++) {
        if (text[i] == 0 || text[i] != name[i])
            return false;
    }
    return true;
}

// A text may end inside a tag.
bool FontTag_CopyArg(const char16_t **position, char16_t *out, i32 count, char16_t terminator)
{
    i32 copied = 0;
    // Stops on the terminator, not behind it. The output needs room for count codes and a closing
    // zero.
    for (; copied < count && **position && **position != terminator; ++*position)
        out[copied++] = **position;
    out[copied] = 0;
    return copied == count;
}

// No closing zero is written, so the output must already hold one. Codes keep only their low byte.
void FontTag_ToAscii(const char16_t *text, char *out, i32 count)
{
    for (i32 i = 0; i < count && text[i]; i++)
        out[i] = static_cast<char>(text[i]);
}
