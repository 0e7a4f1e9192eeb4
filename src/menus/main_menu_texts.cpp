// The main menu's texts for the modes that only the port has.
#include "core/files/profile.h"
#include "menus/main_menu_parts.h"
#include "menus/port_screen.h"
#include "menus/text_box.h"
#include "sys/heap.h"
#include "sys/memory.h"
#include "text/translations.h"

#include <algorithm>
#include <string>

namespace {

constexpr char16_t kByteOrderMark = 0xFEFF;

// The index is the guide's number, since the menu asks for line kOnlineMessages plus guide.
constexpr const char16_t *kOnlineDescriptions[] = {
    u"\uFEFFFight with faraway friends\nand other players.",
    u"\uFEFFCompete with players\nfrom faraway places!",
    u"\uFEFFMy family and yours\ncan compete here!",
    u"\uFEFFCompete with players\nfrom around the world.\nAmazing!",
};

// Both passes of MainMenu_BuildMessages get their lines here, so the sizes that are added up match
// the texts that are copied.
const char16_t *lineOf(const TextTable *table, i32 line)
{
    const i32 description = line - kOnlineMessages;
    const bool online = 0 <= description && description < static_cast<i32>(std::size(kOnlineDescriptions));
    return online ? kOnlineDescriptions[description] : TextTable_GetLine(table, line);
}

// Counts the closing zero and rounds up to 4 bytes: four letters need 10 bytes and take 12.
u32 sizeOf(const char16_t *text)
{
    const size_t letters = std::char_traits<char16_t>::length(text) + 1;
    return Mem_Align4Up(static_cast<u32>(letters * sizeof(char16_t)));
}

// Reads one code of up to three bytes. Longer ones have no 16-bit form.
char16_t readUtf8(const u8 **text)
{
    const u8 *at = *text;
    // The closing zero is no following byte, so a code cut off at the end of the text is never
    // read past it.
    const auto follows = [at](i32 i) { return (at[i] & 0xC0) == 0x80; };
    if (at[0] >= 0xE0 && at[0] < 0xF0 && follows(1) && follows(2)) {
        *text += 3;
        // For example, E2 82 AC gives 0x2000, 0x80 and 0x2C, together 0x20AC.
        return static_cast<char16_t>((at[0] & 0x0F) << 12 | (at[1] & 0x3F) << 6 | (at[2] & 0x3F));
    }
    if (at[0] >= 0xC0 && at[0] < 0xE0 && follows(1)) {
        *text += 2;
        return static_cast<char16_t>((at[0] & 0x1F) << 6 | (at[1] & 0x3F));
    }
    *text += 1;
    // Only one byte is taken here, so a four-byte code becomes four question marks.
    return at[0] < 0x80 ? at[0] : u'?';
}

void wrapLines(char16_t *text)
{
    constexpr i32 kLineLength = 32;
    char16_t *space = nullptr;
    i32 length = 0;
    for (; *text; text++) {
        length++;
        if (*text == u'\n') {
            length = 0;
            space = nullptr;
        } else if (*text == u' ') {
            space = text;
        }
        // A line is broken at its last space once it reaches 32 letters, which leaves at most 31.
        // The space itself becomes the break, so the text never grows. A word without a space
        // before it stays whole and runs over.
        if (length >= kLineLength && space) {
            *space = u'\n';
            // Letters after the new break already belong to the next line: with the space at 28
            // and the text at 31, it has 3.
            length = static_cast<i32>(text - space);
            space = nullptr;
        }
    }
}

} // namespace

// Returns either the given table itself or a new heap block, so whoever frees the result must tell
// the two apart.
const TextTable *MainMenu_BuildMessages(const TextTable *table)
{
    // The online lines are replaced, not appended, so the table must already reach past the last
    // of them.
    constexpr u32 kFewest = kOnlineMessages + std::size(kOnlineDescriptions), kMost = 256;
    const u32 count = Mem_ReadU32(table);
    if (!Port_GameProfileEnglish() || count < kFewest || count > kMost)
        return table;

    const i32 lines = static_cast<i32>(count);
    // The table starts with the count and one offset per line, each 4 bytes: with 100 lines the
    // first text is at byte 404.
    u32 size = 4 * (count + 1);
    for (i32 i = 0; i < lines; i++)
        size += sizeOf(lineOf(table, i));
    auto *copy = static_cast<u8 *>(Heap_Alloc(static_cast<i32>(size), 32, 0, kHeapAnyRegion));
    if (!copy)
        return table;

    std::memcpy(copy, &count, 4);
    u32 offset = 4 * (count + 1);
    for (i32 i = 0; i < lines; i++) {
        const char16_t *line = lineOf(table, i);
        std::memcpy(copy + 4 * (i + 1), &offset, 4);
        std::memcpy(copy + offset, line, (std::char_traits<char16_t>::length(line) + 1) * sizeof(char16_t));
        // Offsets count from the start of the table and move on by the rounded size, which keeps
        // each line aligned to 4 bytes.
        offset += sizeOf(line);
    }
    return reinterpret_cast<const TextTable *>(copy);
}

// The text is built anew in one static buffer, so each call overwrites the last result.
const char16_t *MainMenu_GetTagText()
{
    constexpr const char *kText = "Build two teams for simultaneous battles with players and CPU fighters.";
    constexpr i32 kLongest = 253;
    // Room for the mark, 253 letters and the closing zero.
    static char16_t sText[kLongest + 2];

    char translated[512];
    const bool known = Port_TrLine(kText, translated, sizeof(translated));
    const u8 *from = reinterpret_cast<const u8 *>(known ? translated : PortOnline_Text(kText));
    char16_t *out = sText;
    *out++ = kByteOrderMark;
    while (*from && out < sText + 1 + kLongest)
        *out++ = readUtf8(&from);
    *out = 0;
    // The mark is skipped, as it would count as a letter of the first line.
    wrapLines(sText + 1);
    return sText;
}
