// The main menu's texts for the modes that only the port has.
#include "core/files/profile.h"
#include "menus/main_menu/main_menu.h"
#include "menus/main_menu/parts.h"
#include "menus/port_screen.h"
#include "menus/text_box.h"
#include "sys/heap.h"
#include "sys/memory.h"
#include "text/catalogues/translations.h"
#include "text/unicode.h"

#include <string>
#include <string_view>
#include <vector>

namespace {

constexpr const char *kOnlineDescriptions[kGuides] = {
    "Fight with faraway friends\nand other players.",
    "Compete with players\nfrom faraway places!",
    "My family and a friend's\nfamily can compete!",
    "Compete with players\nfrom around the world.\nAmazing!",
};

// In the player's language, and marked as the game's own texts are.
std::u16string translate(const char *english)
{
    char translated[512];
    const bool known = Port_TrLine(english, translated, sizeof(translated));
    std::string_view text = known ? translated : PortOnline_Text(english);
    std::u16string out(1, kByteOrderMark);
    while (!text.empty()) {
        const i32 letter = Utf8_Take(&text);
        if (letter == '\n' || (letter >= ' ' && letter < 0x10000))
            out += static_cast<char16_t>(letter);
    }
    return out;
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
    constexpr u32 kFewest = kOnlineMessages + kGuides, kMost = 256;
    const u32 count = Mem_ReadU32(table);
    if (!Port_GameProfileEnglish() || count < kFewest || count > kMost)
        return table;

    std::vector<u32> head = {count};
    std::u16string texts;
    for (i32 line = 0; line < static_cast<i32>(count); line++) {
        head.push_back(static_cast<u32>(4 * (count + 1) + 2 * texts.size()));
        const i32 guide = line - kOnlineMessages;
        if (0 <= guide && guide < kGuides)
            texts += translate(kOnlineDescriptions[guide]);
        else
            texts += TextTable_GetLine(table, line);
        texts.append(2 - texts.size() % 2, 0); // each begins at a multiple of four bytes
    }
    const u32 headSize = static_cast<u32>(4 * head.size()), textSize = static_cast<u32>(2 * texts.size());
    auto *copy = static_cast<u8 *>(Heap_Alloc(static_cast<i32>(headSize + textSize), 32, 0, kHeapAnyRegion));
    if (!copy)
        return table;
    std::memcpy(copy, head.data(), headSize);
    std::memcpy(copy + headSize, texts.data(), textSize);
    return reinterpret_cast<const TextTable *>(copy);
}

const char16_t *MainMenu_GetTagText()
{
    constexpr const char *kText = "Build two teams for simultaneous battles with players and CPU fighters.";
    constexpr i32 kLongest = 253;
    static char16_t sText[kLongest + 2];

    std::u16string text = translate(kText).substr(0, kLongest + 1);
    wrapLines(text.data() + 1);
    sText[text.copy(sText, text.size())] = 0;
    return sText;
}
