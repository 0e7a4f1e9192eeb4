/*
 * Holds one language's translations of the game's texts and looks them up by content. read() turns
 * each catalogue row into UTF-16, keeps translations that differ from their original in a static
 * arena, and files the row under its table and line number. index() must follow a successful
 * read(), as the table hashes and the word map are filled there. find() goes by a text alone,
 * while findLine() hashes a whole game table to tell equal lines in different places apart. Map
 * keys and table lines point into rows_, a deque, so rows must not move.
 */
#include "text/catalogues/ui_catalog.h"

#include "core/fnv_hash.h"
#include "sys/files/archive.h"
#include "text/catalogues/catalog_reader.h"
#include "text/unicode.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <utility>

namespace {

constexpr u32 kMaxRows = 65536;
constexpr u32 kMaxTables = 1024;
constexpr i32 kMaxLines = 16384;
constexpr u32 kMaxTextBytes = 12288;
constexpr u32 kMaxTextUnits = 4096; // with the mark and the zero

// In the program and not on the heap: the game keeps four-byte addresses of its texts.
constexpr u32 kArenaSize = 0x800000;
char16_t sArena[kArenaSize];

constexpr u64 kTextSeed = 0x14650FB0739D0383;

u64 hashByte(u64 hash, u32 byte)
{
    return FnvHash_Add(hash, byte & 0xFF);
}

// With the zero at the end, so that the lines of a table can be told apart.
u64 hashText(u64 hash, std::u16string_view text)
{
    for (const char16_t unit : text)
        hash = hashByte(hashByte(hash, unit), unit >> 8);
    return hashByte(hashByte(hash, 0), 0);
}

// Calls line(i) for each line. Returns 0 when one of them is missing: then the table can't be recognised.
template <class Line>
u64 hashTable(i32 count, Line line)
{
    u64 hash = kTextSeed;
    // The count goes in first, lowest byte first, so tables of different length start from
    // different hashes.
    for (u32 shift = 0; shift < 32; shift += 8)
        hash = hashByte(hash, static_cast<u32>(count) >> shift);
    for (i32 i = 0; i < count; i++) {
        const std::u16string_view text = line(i);
        if (text.empty())
            return 0;
        hash = hashText(hash, text);
    }
    return hash;
}

// The text as the game has its own: with the mark at its start. Empty when it can't be that.
std::u16string gameText(std::string_view text)
{
    if (text.size() > kMaxTextBytes)
        return {};
    std::u16string units(1, kByteOrderMark);
    while (!text.empty()) {
        // A zero inside would end the text early for the game, and a negative result means damaged
        // UTF-8. Either refuses the whole text.
        const i32 character = Utf8_Take(&text);
        if (character <= 0 || character == kByteOrderMark)
            return {};
        // Characters above 0xFFFF become two units: 0x1F600 gives 0xD7C0 + 0x7D = 0xD83D, then
        // 0xDC00 | 0x200 = 0xDE00.
        if (character > 0xFFFF)
            units += static_cast<char16_t>(0xD7C0 + (character >> 10));
        units += static_cast<char16_t>(character > 0xFFFF ? 0xDC00 | (character & 0x3FF) : character);
    }
    return units.size() <= kMaxTextUnits ? units : std::u16string();
}

} // namespace

std::u16string_view Ui_TextView(const char16_t *text)
{
    if (!text || *text != kByteOrderMark)
        return {};
    // The search is bounded, so a text without a zero isn't read beyond the limit. The view keeps
    // the mark, as the catalogue's originals do, so both hash and compare alike.
    const char16_t *end = std::find(text, text + kMaxTextUnits, u'\0');
    return end != text + kMaxTextUnits ? std::u16string_view(text, end) : std::u16string_view();
}

void UiTranslation::add(const char16_t *other)
{
    const auto view = [](const char16_t *shown) { return shown ? std::u16string_view(shown) : std::u16string_view(); };
    // The first place sets the text. Later ones are compared by content, not by address, and a
    // null differs from a kept translation. Once ambiguous it stays so, with the first text still
    // in place: look at state before text.
    if (state == State::kUnknown)
        *this = {.state = State::kKnown, .text = other};
    else if (view(text) != view(other))
        state = State::kAmbiguous;
}

u64 UiCatalog::Hash::operator()(std::u16string_view text) const
{
    return hashText(kTextSeed, text);
}

bool UiCatalog::read(const std::string &content, const std::string &locale)
{
    CatalogReader in(content, CatalogReader::Words::kStrict);
    const auto readRow = [&](const std::string &id) {
        std::optional<std::string> original, text;
        const bool read = in.object([&](const std::string &name) {
            if (name == "original")
                return in.string(&original.emplace());
            if (name == "text")
                return in.string(&text.emplace());
            return in.skip();
        });
        if (!read || (original && text && addRow(id, *original, *text)))
            return read;
        // Damage is looked for only once the row is refused, to choose the message.
        const bool isDamaged = original && text && Utf8_FindDamage(*original + *text) != text->npos;
        return in.refuse(id + (isDamaged ? " isn't UTF-8" : " can't be used"));
    };

    fault = in.catalog(locale, readRow);
    if (fault.empty() && rows_.empty())
        fault = "it has no labels";
    return fault.empty();
}

bool UiCatalog::addRow(const std::string &id, const std::string &original, const std::string &text)
{
    if (rows_.size() == kMaxRows)
        return false;
    Row &row = rows_.emplace_back(gameText(original), nullptr);
    if (Ui_TextView(row.original.c_str()).empty())
        return false;
    // An empty or unchanged translation takes no room in the arena, so a catalogue with nothing
    // else has no translations.
    if (!text.empty() && text != original) {
        row.translation = keep(gameText(text));
        if (!row.translation)
            return false;
    }
    return addToTable(id, &row);
}

// An id is that of the table and the number of the line: "zuq3us1/00448/3".
bool UiCatalog::addToTable(const std::string &id, const Row *row)
{
    const std::size_t slash = id.rfind('/');
    if (slash == id.npos || slash == 0)
        return false;
    const char *end = id.data() + id.size();
    i32 line;
    const auto number = std::from_chars(id.data() + slash + 1, end, line);
    if (number.ec != std::errc() || number.ptr != end || line < 0 || line >= kMaxLines)
        return false;

    Table &table = tables_[id.substr(0, slash)];
    if (tables_.size() > kMaxTables)
        return false;
    // Lines may come in any order. Gaps stay null, and index() then gives the table the hash 0.
    if (line >= static_cast<i32>(table.lines.size()))
        table.lines.resize(line + 1);
    // A line that is already taken makes the id a duplicate, which is refused.
    return !std::exchange(table.lines[line], row);
}

// Null when there is no room, or no text.
const char16_t *UiCatalog::keep(std::u16string_view text)
{
    // The zero needs room as well: with 10 characters left, 9 fit.
    if (text.empty() || text.size() >= kArenaSize - arenaUsed_)
        return nullptr;
    char16_t *place = sArena + arenaUsed_;
    std::ranges::copy(text, place);
    place[text.size()] = 0;
    arenaUsed_ += text.size() + 1;
    return place;
}

void UiCatalog::index()
{
    for (auto &[name, table] : tables_) {
        table.hash = hashTable(static_cast<i32>(table.lines.size()), [&lines = table.lines](i32 i) {
            return lines[i] ? std::u16string_view(lines[i]->original) : std::u16string_view();
        });
    }
    // Rows with the same original meet in one entry, which turns ambiguous when their translations
    // differ.
    for (const Row &row : rows_)
        words_[row.original].add(row.translation);
}

bool UiCatalog::holds(const char16_t *text) const
{
    return text >= sArena && text < sArena + arenaUsed_;
}

UiTranslation UiCatalog::find(std::u16string_view text) const
{
    const auto found = words_.find(text);
    return found == words_.end() ? UiTranslation() : found->second;
}

UiTranslation UiCatalog::findLine(const void *table, i32 index, std::u16string_view text) const
{
    const i32 count = static_cast<i32>(Mem_ReadU32(table));
    // index must not be negative here; UiText_TranslateLine() sees to that.
    if (count < 1 || count > kMaxLines || index >= count)
        return {};
    const u64 hash = hashTable(count, [=](i32 i) { return Ui_TextView(Archive_GetEntry<char16_t>(table, i + 1)); });

    UiTranslation found;
    for (const auto &[name, known] : tables_) {
        // A hash of 0 stands for an incomplete table and matches nothing. Past this test the known
        // table has no null lines, so lines[index] can be followed.
        if (hash && known.hash == hash && known.lines.size() == static_cast<u32>(count) &&
            known.lines[index]->original == text)
            found.add(known.lines[index]->translation);
    }
    return found;
}
