// Texts of the game, as a voice should read them.
#include "speech/narration/narration.h"
#include "sys/memory.h"
#include "text/catalogues/ui_text.h"
#include "text/unicode.h"

#include <algorithm>

namespace {

const char16_t *findLine(const TextTable *table, i32 line)
{
    constexpr i32 kMostLines = 4096;
    constexpr u32 kMostBytes = 0x200000, kFlags = 3;
    if (line < 0 || line >= std::min(countLines(table), kMostLines))
        return nullptr;
    const auto *start = reinterpret_cast<const u8 *>(table);
    const u32 offset = Mem_ReadU32(start + 4 + 4 * line);
    if (offset < 4 || offset >= kMostBytes)
        return nullptr;
    const auto *text = reinterpret_cast<const char16_t *>(start + (offset & ~kFlags));
    return *text == kByteOrderMark ? UiText_TranslateLine(table, line, text) : nullptr;
}

// What a text shows as the picture of a button. Directions can stand together.
std::string readButtons(std::string_view codes)
{
    constexpr std::string_view kCodes = "XOTSUDLR";
    constexpr const char *kButtons[] = {"X", "circle", "triangle", "square", "up", "down", "left", "right"};
    std::string text;
    for (const char code : codes) {
        const std::size_t button = kCodes.find(code);
        text += (text.empty() ? "" : " ") +
                (button == kCodes.npos ? std::string(1, code) : word(kButtons, static_cast<i32>(button)));
    }
    return text;
}

// Of the tags in a text, a voice reads only the buttons. <seq=...> has a list for each type of controller.
std::string readTag(std::string_view tag)
{
    if (!tag.starts_with("pad=") && !tag.starts_with("seq="))
        return "";
    tag.remove_prefix(4);
    return readButtons(tag.substr(0, tag.find(',')));
}

std::string readTags(std::string text)
{
    constexpr std::size_t kName = 3;
    for (std::size_t start = text.find('<'); start != text.npos; start = text.find('<', start + 1)) {
        const std::size_t end = text.find('>', start);
        if (end == text.npos)
            break;
        const std::string_view tag = std::string_view(text).substr(start + 1, end - start - 1);
        if (tag.size() != kName && (tag.size() < kName || tag[kName] != '='))
            continue;
        text.replace(start, end - start + 1, readTag(tag));
    }
    return text;
}

} // namespace

// A text table begins with the number of its lines, and the offset of each follows. A damaged one can't have more than
// there is room for before the first text.
i32 countLines(const TextTable *table)
{
    if (!table)
        return 0;
    const u32 lines = Mem_ReadU32(table), firstText = Mem_ReadU32(reinterpret_cast<const u8 *>(table) + 4);
    return firstText < 4 ? 0 : static_cast<i32>(std::min(lines, firstText / 4 - 1));
}

std::string spoken(const char16_t *text)
{
    char line[4096];
    return text && PortA11y_Utf8(line, sizeof(line), text) ? readTags(line) : "";
}

std::string text_line(const TextTable *table, i32 entry)
{
    return spoken(findLine(table, entry));
}
