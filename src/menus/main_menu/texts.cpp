// The main menu's texts for the modes that only the port has.
#include "core/files/profile.h"
#include "menus/main_menu/parts.h"
#include "menus/port_screen.h"
#include "menus/text_box.h"
#include "sys/heap.h"
#include "sys/memory.h"
#include "text/catalogues/translations.h"
#include "text/unicode.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

constexpr const char16_t *kOnlineDescriptions[] = {
    u"\uFEFFFight with faraway friends\nand other players.",
    u"\uFEFFCompete with players\nfrom faraway places!",
    u"\uFEFFMy family and a friend's\nfamily can compete!",
    u"\uFEFFCompete with players\nfrom around the world.\nAmazing!",
};

const char16_t *lineOf(const TextTable *table, i32 line)
{
    const i32 description = line - kOnlineMessages;
    const bool online = 0 <= description && description < static_cast<i32>(std::size(kOnlineDescriptions));
    return online ? kOnlineDescriptions[description] : TextTable_GetLine(table, line);
}

u32 sizeOf(const char16_t *text)
{
    const size_t letters = std::char_traits<char16_t>::length(text) + 1;
    return Mem_Align4Up(static_cast<u32>(letters * sizeof(char16_t)));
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
        if (length >= kLineLength && space) {
            *space = u'\n';
            length = static_cast<i32>(text - space);
            space = nullptr;
        }
    }
}

} // namespace

const TextTable *MainMenu_BuildMessages(const TextTable *table)
{
    constexpr u32 kFewest = kOnlineMessages + std::size(kOnlineDescriptions), kMost = 256;
    const u32 count = Mem_ReadU32(table);
    if (!Port_GameProfileEnglish() || count < kFewest || count > kMost)
        return table;

    const i32 lines = static_cast<i32>(count);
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
        offset += sizeOf(line);
    }
    return reinterpret_cast<const TextTable *>(copy);
}

const char16_t *MainMenu_GetTagText()
{
    constexpr const char *kText = "Build two teams for simultaneous battles with players and CPU fighters.";
    constexpr i32 kLongest = 253;
    static char16_t sText[kLongest + 2];

    char translated[512];
    const bool known = Port_TrLine(kText, translated, sizeof(translated));
    std::string_view text = known ? translated : PortOnline_Text(kText);
    char16_t *out = sText;
    *out++ = kByteOrderMark;
    while (!text.empty() && out < sText + 1 + kLongest) {
        const i32 letter = Utf8_TakeLetter(&text);
        if (letter > 0 && letter < 0x10000)
            *out++ = static_cast<char16_t>(letter);
    }
    *out = 0;
    wrapLines(sText + 1);
    return sText;
}
