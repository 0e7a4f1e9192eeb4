/*
 * Reads JSON piece by piece from the front of a text, for catalogues that people edit by hand. The
 * methods share rest_, the part not yet read, and shorten it as they go. After a failure it stands
 * near the trouble, and fault works out the line from how much has been read. A reader that has
 * failed should therefore be asked for its fault before anything else is read.
 */
#include "text/catalogues/catalog_reader.h"

#include "platform/file.h"
#include "text/cut.h"
#include "text/unicode.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cstdio>

namespace {

constexpr std::string_view kSpace = " \t\n\r";
constexpr i32 kDeepestSkip = 16;

} // namespace

std::optional<std::string> Catalog_ReadFile(const std::string &path, i64 mostBytes)
{
    std::optional<std::string> content = File_ReadWhole(path.c_str(), mostBytes);
    // Damaged text is reported but still returned, so one wrong byte doesn't cost the whole
    // catalogue.
    const std::size_t damage = content ? Utf8_FindDamage(*content) : std::string::npos;
    if (damage != std::string::npos)
        std::fprintf(stderr, "klw: %s isn't UTF-8 (line %td): its accented letters are lost\n", path.c_str(),
                     1 + std::count(content->data(), content->data() + damage, '\n'));
    return content;
}

// Returns false so that a caller can refuse and return in one step. The reason then takes the
// place of fault's own guess.
bool CatalogReader::refuse(const std::string &reason)
{
    refusal_ = reason;
    return false;
}

std::string CatalogReader::fault()
{
    constexpr std::size_t kShown = 40;
    const std::string_view read = text_.substr(0, text_.size() - rest_.size());
    const std::string line = "line " + std::to_string(1 + std::ranges::count(read, '\n')) + ": ";
    if (!refusal_.empty())
        return line + refusal_;
    const std::string_view next = Text_Fit(rest_.substr(0, rest_.find_first_of("\r\n")), kShown);
    return line + (next.empty() ? "it ends too early" : "can't be read from here on: " + std::string(next));
}

void CatalogReader::skipSpace()
{
    // When only space is left, the search gives npos, which the minimum turns into the whole rest.
    rest_.remove_prefix(std::min(rest_.find_first_not_of(kSpace), rest_.size()));
}

// Space before the character is dropped even when another one follows, so a failed take can be
// followed by a try for something else.
bool CatalogReader::take(char wanted)
{
    skipSpace();
    if (!rest_.starts_with(wanted))
        return false;
    rest_.remove_prefix(1);
    return true;
}

bool CatalogReader::atEnd()
{
    skipSpace();
    return rest_.empty();
}

bool CatalogReader::hexDigits(u32 *unit)
{
    constexpr std::size_t kDigits = 4;
    if (rest_.size() < kDigits)
        return false;
    const char *end = rest_.data() + kDigits;
    // Stops at the first character that isn't a hex digit: "12G4" ends after two and is refused.
    if (std::from_chars(rest_.data(), end, *unit, 16).ptr != end)
        return false;
    rest_.remove_prefix(kDigits);
    return true;
}

// The part of an escape that follows the backslash.
bool CatalogReader::escape(std::string *text)
{
    // Both texts go in step: the letter at a place here has its meaning at the same place below.
    constexpr std::string_view kLetters = "\"\\/bfnrt";
    constexpr std::string_view kMeanings = "\"\\/\b\f\n\r\t";
    if (rest_.empty())
        return false;
    const char letter = rest_.front();
    rest_.remove_prefix(1);
    if (const std::size_t place = kLetters.find(letter); place != kLetters.npos) {
        *text += kMeanings[place];
        return true;
    }

    u32 character;
    // A zero would end the text early wherever it is copied as a C string, as the language's name
    // is. A low surrogate can't come first.
    if (letter != 'u' || !hexDigits(&character) || character == 0 || Utf16_IsLow(character))
        return false;
    // Characters beyond 16 bits are written as two escapes: d83d followed by de00 gives U+1F600.
    if (Utf16_IsHigh(character)) {
        if (!rest_.starts_with("\\u"))
            return false;
        rest_.remove_prefix(2);
        u32 low;
        if (!hexDigits(&low) || !Utf16_IsLow(low))
            return false;
        character = Utf16_Join(character, low);
    }
    Utf8_Append(text, character);
    return true;
}

bool CatalogReader::string(std::string *text)
{
    text->clear();
    if (!take('"'))
        return false;
    while (!rest_.empty()) {
        const char next = rest_.front();
        // A line break inside a string is refused, so a forgotten closing quote is noticed on its
        // own line. Without the cast, bytes of accented letters could be negative and be refused
        // too.
        if (static_cast<u8>(next) < ' ')
            return false;
        rest_.remove_prefix(1);
        if (next == '"')
            return true;
        if (next != '\\')
            *text += next;
        else if (!escape(text))
            return false;
    }
    return false;
}

bool CatalogReader::number(i32 *value)
{
    skipSpace();
    // from_chars would accept the sign. A number too large for an i32 also fails, and leaves the
    // value as it was.
    if (rest_.starts_with('-'))
        return false;
    const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), *value);
    rest_.remove_prefix(end - rest_.data());
    return error == std::errc();
}

bool CatalogReader::schemaVersion()
{
    // Looks at one character only: of "12" it would leave the "2" unread.
    return take('1');
}

// Passes over a number, true, false or null without checking which it is. Strict refuses an empty
// word, loose lets it pass, so "[1,]" can be skipped only loosely.
bool CatalogReader::skipWord()
{
    const bool strict = words_ == Words::kStrict;
    const std::size_t length = std::min(rest_.find_first_of(strict ? ",]} \n\r" : ",]} \n"), rest_.size());
    rest_.remove_prefix(length);
    return length > 0 || !strict;
}

bool CatalogReader::skip()
{
    return skip(0);
}

bool CatalogReader::skip(i32 depth)
{
    skipSpace();
    std::string unused;
    if (rest_.starts_with('"'))
        return string(&unused);
    const bool inObject = rest_.starts_with('{');
    if (!inObject && !rest_.starts_with('['))
        return skipWord();

    rest_.remove_prefix(1);
    const char end = inObject ? '}' : ']';
    // Handled before the loop, which expects at least one member.
    if (take(end))
        return true;
    // Bounds the recursion, so that a text of nothing but brackets can't exhaust the stack.
    if (depth > kDeepestSkip)
        return false;
    do {
        if (inObject && (!string(&unused) || !take(':')))
            return false;
        if (!skip(depth + 1))
            return false;
    } while (take(','));
    return take(end);
}
