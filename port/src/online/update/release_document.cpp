/*
 * Finds single values in a JSON text without building a tree. js_get and js_asset walk through
 * members in order, with js_skip to pass over the values that aren't wanted, and js_string decodes
 * a string only when asked. A position is a view that begins at a value and runs on to the end of
 * the document, so the caller must keep the document's text alive. Where the walk can't go on, the
 * result is empty; no error is reported.
 */
#include "online/update/release_document.h"

#include <charconv>

namespace {

using Text = std::string_view;

constexpr i32 kDeepest = 64; // whoever nests deeper wants to fill the stack

constexpr u32 kUnreadable = 0xFFFD;

void skipSpace(Text *text)
{
    text->remove_prefix(std::min(text->find_first_not_of(" \t\n\r"), text->size()));
}

// With the space around it.
bool take(Text *text, char sign)
{
    skipSpace(text);
    if (!text->starts_with(sign))
        return false;
    text->remove_prefix(1);
    skipSpace(text);
    return true;
}

bool skipString(Text *text)
{
    // Starts behind the opening quote. The character after a backslash is jumped over, so an
    // escaped quote doesn't end the string.
    for (std::size_t i = 1; i < text->size(); i++) {
        if ((*text)[i] == '\\') {
            i++;
        } else if ((*text)[i] == '"') {
            text->remove_prefix(i + 1);
            return true;
        }
    }
    return false;
}

bool js_skip(Text *text, i32 depth = 0);

bool skipMembers(Text *text, i32 depth)
{
    const bool isObject = text->front() == '{';
    const char end = isObject ? '}' : ']';
    text->remove_prefix(1);
    if (take(text, end))
        return true;
    do {
        if (isObject && !(js_skip(text, depth) && take(text, ':')))
            return false;
        if (!js_skip(text, depth))
            return false;
    } while (take(text, ','));
    return take(text, end);
}

bool js_skip(Text *text, i32 depth)
{
    skipSpace(text);
    // Compared as an unsigned byte, since the bytes of UTF-8 letters can be negative as char and
    // would fail here.
    if (text->empty() || static_cast<u8>(text->front()) < ' ')
        return false;
    if (text->front() == '"')
        return skipString(text);
    // The outermost value has depth 0, so 64 levels pass and the 65th fails.
    if (text->front() == '{' || text->front() == '[')
        return depth < kDeepest && skipMembers(text, depth + 1);
    // Numbers, true, false and null aren't checked, only passed over up to the next separator.
    text->remove_prefix(std::min(text->find_first_of(" \t\n\r,}]"), text->size()));
    return true;
}

// Takes the four digits of an escape.
u32 hex4(Text *text)
{
    constexpr std::size_t kDigits = 4;
    // A cut-off escape empties the text, which ends the loop in js_string.
    if (text->size() < kDigits) {
        *text = {};
        return kUnreadable;
    }
    u32 unit = 0;
    std::from_chars(text->data(), text->data() + kDigits, unit, 16);
    text->remove_prefix(kDigits);
    return unit;
}

// Characters beyond the first 65,536 are written as two escapes.
u32 readCharacter(Text *text)
{
    const u32 first = hex4(text);
    if (first < 0xD800 || first > 0xDFFF)
        return first;
    if (first > 0xDBFF || !text->starts_with("\\u"))
        return kUnreadable;
    // Works on a copy: if the second escape isn't a low half, it stays in the text and is read as
    // a character of its own.
    Text rest = text->substr(2);
    const u32 second = hex4(&rest);
    if (second < 0xDC00 || second > 0xDFFF)
        return kUnreadable;
    *text = rest;
    // D83D and DE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
    return 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00);
}

// Writes UTF-8: the first byte tells the length, and each further one carries six bits. 0x20AC
// becomes E2 82 AC.
void append(std::string *out, u32 character)
{
    const auto more = [&](u32 shift) { *out += static_cast<char>(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80) {
        *out += static_cast<char>(character);
    } else if (character < 0x800) {
        *out += static_cast<char>(0xC0 | character >> 6);
        more(0);
    } else if (character < 0x10000) {
        *out += static_cast<char>(0xE0 | character >> 12);
        more(6);
        more(0);
    } else {
        *out += static_cast<char>(0xF0 | character >> 18);
        more(12);
        more(6);
        more(0);
    }
}

void appendEscape(std::string *out, Text *text)
{
    constexpr Text kLetters = "bfnrt", kMeanings = "\b\f\n\r\t";
    if (text->empty())
        return;
    const char letter = text->front();
    text->remove_prefix(1);
    if (letter == 'u')
        return append(out, readCharacter(text));
    // A quote, slash or backslash isn't among the letters and stands for itself.
    const std::size_t which = kLetters.find(letter);
    *out += which == kLetters.npos ? letter : kMeanings[which];
}

UpdateAsset readAsset(Text object)
{
    constexpr Text kPrefix = "sha256:";
    constexpr std::size_t kDigits = 64;
    UpdateAsset asset;
    asset.url = js_string(js_get(object, "browser_download_url")).value_or("");
    // The view runs on past the number; from_chars stops at the first character that isn't a
    // digit. A size that is missing or too large for the type leaves 0.
    const Text size = js_get(object, "size");
    std::from_chars(size.data(), size.data() + size.size(), asset.size);
    asset.size = std::max(asset.size, i64{0});
    const std::string digest = js_string(js_get(object, "digest")).value_or("");
    if (digest.size() == kPrefix.size() + kDigits && digest.starts_with(kPrefix))
        asset.sha256 = digest.substr(kPrefix.size());
    return asset;
}

} // namespace

std::string_view js_get(std::string_view object, std::string_view key)
{
    if (!take(&object, '{'))
        return {};
    do {
        const Text start = object;
        if (!object.starts_with('"') || !skipString(&object))
            return {};
        // With "size": 12} this is 11 - 5 - 2 = 4 letters. The name isn't decoded, so one written
        // with escapes doesn't match its plain key.
        const Text name = start.substr(1, start.size() - object.size() - 2);
        if (!take(&object, ':'))
            return {};
        if (name == key)
            return object;
    } while (js_skip(&object) && take(&object, ','));
    return {};
}

std::optional<std::string> js_string(std::string_view text)
{
    if (!text.starts_with('"'))
        return std::nullopt;
    text.remove_prefix(1);
    std::string out;
    while (!text.empty() && text.front() != '"') {
        const char letter = text.front();
        text.remove_prefix(1);
        if (letter == '\\')
            appendEscape(&out, &text);
        else
            out += letter;
    }
    return out;
}

UpdateAsset js_asset(std::string_view document, std::string_view name)
{
    Text assets = js_get(document, "assets");
    if (!take(&assets, '['))
        return {};
    do {
        // An element that is no object or has no name gives nothing, which equals no string, and
        // the search goes on.
        if (js_string(js_get(assets, "name")) == name)
            return readAsset(assets);
    } while (js_skip(&assets) && take(&assets, ','));
    return {};
}
