/*
 * Walks the menu archives of one disc and gathers the UTF-16 texts in them. Text_Collect() goes
 * through fixed ranges of archive numbers and hands each file to collect(), which descends through
 * tables and packed members until textIn() recognises a text. The ids use the American archive
 * numbers whichever disc is read, so copies can be matched by id.
 */
#include "text/catalogues/text_lines.h"

#include "platform/file.h"
#include "text/archives/menu_archive.h"
#include "text/unicode.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <optional>

namespace {

constexpr i64 kMaxArchiveBytes = 16 << 20;
constexpr u32 kMinArchiveBytes = 12; // a full disk leaves files without a byte
// Bounds the recursion: nested tables and packed data each use up a level.
constexpr i32 kDeepest = 7;

// The archives that hold texts, as the American disc numbers them. The European one keeps the copies of a range
// together, one language after the other.
struct ArchiveRange {
    i32 first;
    i32 count;
    i32 european;
};
constexpr ArchiveRange kTextFiles[] = {{5, 1, 5}, {448, 31, 451}, {560, 50, 656}};

MlView viewOf(const auto &bytes)
{
    return {reinterpret_cast<const u8 *>(bytes.data()), bytes.size()};
}

// Texts are told from other members by the mark at their start.
std::optional<std::u16string> textIn(MlView member)
{
    if (member.size < 4 || member.data[0] != 0xFF || member.data[1] != 0xFE)
        return std::nullopt;
    // Copied, because the bytes may not be aligned for 16-bit units. An odd last byte is dropped.
    std::u16string units(member.size / 2, 0);
    std::memcpy(units.data(), member.data, units.size() * 2);
    const std::size_t end = units.find(u'\0');
    if (end == units.npos)
        return std::nullopt;
    // Starts behind the mark. Looking one unit past a high half stays in bounds, because
    // units[end] is the zero.
    for (std::size_t i = 1; i < end; i++) {
        if (Utf16_IsLow(units[i]) || (Utf16_IsHigh(units[i]) && !Utf16_IsLow(units[++i])))
            return std::nullopt;
    }
    return units.substr(1, end - 1);
}

void collect(MlView view, const std::string &id, i32 depth, std::vector<TextLine> *lines)
{
    if (depth == kDeepest)
        return;
    const i32 count = ml_table_count(view);
    if (count == 0) {
        // No table of its own, so it may be packed. Unpacking adds a depth but no part to the id.
        if (const auto content = MenuArchive_Unpack(view))
            collect(viewOf(*content), id, depth + 1, lines);
        return;
    }

    // Decoded before the loop below, as each line carries the number of texts in its table.
    std::vector<std::optional<std::u16string>> texts(count);
    for (i32 i = 0; i < count; i++)
        texts[i] = textIn(ml_part(view, i + 1));
    const auto tableSize = std::ranges::count_if(texts, [](const auto &text) { return text.has_value(); });

    for (i32 i = 0; i < count; i++) {
        const MlView member = ml_part(view, i + 1);
        // Members on the way count from 1, texts from 0: a text in part 1 ends in "/0", a table
        // there goes on as "/1".
        const std::string memberId = id + "/" + std::to_string(i + 1);
        if (texts[i])
            lines->push_back({id + "/" + std::to_string(i), std::move(*texts[i]), static_cast<i32>(tableSize)});
        else if (ml_table_count(member))
            collect(member, memberId, depth + 1, lines);
        else if (const auto content = MenuArchive_Unpack(member))
            collect(viewOf(*content), memberId, depth + 1, lines);
    }
}

std::string archiveName(i32 number)
{
    char name[16];
    std::snprintf(name, sizeof(name), "%05d", number);
    return name;
}

} // namespace

bool Text_Collect(const std::string &dataRoot, TextDisc disc, std::vector<TextLine> *lines)
{
    const i32 copy = static_cast<i32>(disc) - static_cast<i32>(TextDisc::kEnglish);
    bool complete = true;
    for (const ArchiveRange &range : kTextFiles) {
        for (i32 i = 0; i < range.count; i++) {
            const std::string name = archiveName(range.first + i);
            // German is copy 2: for 448 it reads 451 + 2 * 31 = 513, "/zuq3eu1/00513.bin", under
            // the id "zuq3us1/00448".
            const std::string path =
                dataRoot + (disc == TextDisc::kAmerican
                                ? "/zuq3us1/" + name
                                : "/zuq3eu1/" + archiveName(range.european + copy * range.count + i));
            const std::optional<std::string> content = File_ReadWhole((path + ".bin").c_str(), kMaxArchiveBytes);
            const bool isThere = content && content->size() >= kMinArchiveBytes;
            complete &= isThere;
            if (isThere)
                collect(viewOf(*content), "zuq3us1/" + name, 0, lines);
        }
    }
    return complete;
}
