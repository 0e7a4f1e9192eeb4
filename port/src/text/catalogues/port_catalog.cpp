/*
 * Loads translations from a JSON catalogue and answers lookups by a fixed key or by the English
 * line itself. read() clears the object and lets CatalogReader drive the parsing; each label goes
 * to takeLine() or takeText() by the prefix of its id. Keyed texts land in an array that runs
 * parallel to kPortText, lines in a map of bounded size. Lookups return pointers into these
 * strings, so the catalogue must stay unchanged while they are in use.
 */
#include "text/catalogues/port_catalog.h"

#include "text/catalogues/catalog_reader.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <vector>

namespace {

struct PortText {
    const char *key;
    const char *english;
};

// A row's index is also its index in texts_. With fewer than kPortTexts rows the last ones would
// have null keys, which the lookups below can't compare.
constexpr PortText kPortText[kPortTexts] = {
    {"quit/confirm", "Close the game?\nUnsaved progress will be lost."},
    {"net/connecting", "Connecting to your rival..."},
    {"net/rival_here", "Your rival \"{name}\" is here! The match begins."},
    {"net/lobby_joined", "You are in the lobby. Its screen opens from the main menu (Mirovane Talvesh Online)."},
    {"net/rival_from", "Your rival \"{name}\" from {region} is here! The match begins."},
    {"net/round_trip", "Round trip: ~{ms} ms"},
    {"region/NA", "North America"},
    {"region/SA", "South America"},
    {"region/EU", "Europe"},
    {"region/ME", "the Middle East"},
    {"region/AF", "Africa"},
    {"region/AS", "Asia"},
    {"region/OC", "Oceania"},
    {"update/available", "Update {version} available. Downloading automatically."},
    {"update/downloading", "Downloading update {version}: {percent}%"},
    {"update/ready", "Update {version} verified. It will install at the main menu."},
    {"update/done", "Updated to {version}."},
    {"update/online_off", "An update is being installed: online play is off until the game restarts."},
};

constexpr std::string_view kLinePrefix = "qvo/";
// Begins with kLinePrefix too, so read() has to test it before that one.
constexpr std::string_view kIgnoredPrefix = "qvo/wrap-fix/";
constexpr u32 kMaxLength = 1023;
constexpr u32 kMaxLines = 2048;

// One of the places where printf fills something in, such as "%+5.1d": its width and precision, and its type.
struct Directive {
    // In "%+5.1d" these are "5.1" and "d"; the flags are dropped. Both view the scanned text,
    // which has to outlive them.
    std::string_view numbers, type;
};

struct Directives {
    std::vector<Directive> list;
    bool lonePercent = false; // one that begins no directive
};

Directives directivesOf(std::string_view text)
{
    constexpr std::string_view kTypes = "dsuxX";
    Directives found;
    for (std::size_t i = 0; (i = text.find('%', i)) != text.npos;) {
        if (text.substr(i).starts_with("%%")) {
            i += 2;
            continue;
        }
        // npos is cut down to the text's size, since substr() would throw on it; a percent sign at
        // the very end then has an empty type.
        const std::size_t numbers = std::min(text.find_first_not_of("-+#", i + 1), text.size());
        i = std::min(text.find_first_not_of("-+#0123456789.", numbers), text.size());
        // "%ld" has the type "ld". In "50% off" the type would be a space, so that percent sign is
        // a lone one.
        const std::string_view type = text.substr(i, text.substr(i).starts_with('l') ? 2 : 1);
        if (type.empty() || kTypes.find(type.back()) == kTypes.npos)
            found.lonePercent = true;
        else
            found.list.push_back({text.substr(numbers, i - numbers), type});
    }
    return found;
}

// Whether the translation may go wherever the English line goes, also to printf. A width of its own could ask for more
// than the memory holds.
bool keepsDirectives(const std::string &english, const std::string &text)
{
    // English "%3d" accepts "%3d" or "%d", but neither "%9d" nor "%ld", which takes an argument of
    // another type.
    const auto fits = [](const Directive &own, const Directive &wanted) {
        return own.type == wanted.type && (own.numbers.empty() || own.numbers == wanted.numbers);
    };
    const Directives wanted = directivesOf(english);
    const Directives found = directivesOf(text);
    if (wanted.list.empty() || wanted.lonePercent)
        return found.list.empty(); // the line is no format, and a percent sign just that
    // printf takes its arguments by position, so number and order have to agree as well: "%d: %s"
    // can't replace "%s: %d".
    return std::ranges::equal(found.list, wanted.list, fits) && !found.lonePercent;
}

// Whether the {parts} that the port fills in are all there, in any order.
bool keepsNames(const std::string &english, const std::string &text)
{
    constexpr std::size_t kLongestName = 63;
    for (std::size_t start = 0; (start = english.find('{', start)) != english.npos; start++) {
        const std::size_t end = english.find('}', start);
        // A brace with no partner within 63 bytes counts as plain text and ends the check.
        if (end == english.npos || end - start > kLongestName)
            return true;
        if (text.find(english.substr(start, end + 1 - start)) == text.npos)
            return false;
    }
    return true;
}

} // namespace

bool PortCatalog::read(const std::string &path, const std::string &locale)
{
    *this = {};
    const std::optional<std::string> content = Catalog_ReadFile(path, kMaxCatalogBytes);
    if (!content) {
        fault = kUnreadableCatalog;
        return false;
    }

    CatalogReader in(*content, CatalogReader::Words::kLoose);
    const auto readLabel = [&](const std::string &id) {
        // The members come in any order, so both are gathered before either is judged. Unset means
        // missing, which differs from an empty string.
        std::optional<std::string> english, text;
        const bool read = in.object([&](const std::string &name) {
            if (name == "original")
                return in.string(&english.emplace());
            if (name == "text")
                return in.string(&text.emplace());
            return in.skip();
        });
        if (!read)
            return false;
        if (!english || !text)
            return in.refuse(id + " needs \"original\" and \"text\"");
        // Returning true passes over this label alone; false would end the reading of the whole
        // catalogue.
        if (text->empty() || text->size() > kMaxLength || id.starts_with(kIgnoredPrefix))
            return true;
        if (id.starts_with(kLinePrefix))
            takeLine(*english, *text);
        else
            takeText(id, *english, *text);
        return true;
    };

    fault = in.catalog(locale, readLabel);
    return fault.empty();
}

void PortCatalog::takeLine(const std::string &english, const std::string &text)
{
    // Nothing is stored for an unchanged line, so it adds no entry and line() has no translation
    // to give.
    if (english.empty() || text == english)
        return;
    if (!keepsDirectives(english, text) || !keepsNames(english, text)) {
        std::fprintf(stderr, "klw: translation of \"%s\" not used: it has to keep the %%d, %%s and {name} parts\n",
                     english.c_str());
        return;
    }
    // A repeated line replaces the earlier translation, even when the map is full.
    if (const auto known = lines_.find(english); known != lines_.end())
        known->second = text;
    else if (lines_.size() < kMaxLines)
        lines_.emplace(english, text);
}

void PortCatalog::takeText(const std::string &key, const std::string &english, const std::string &text)
{
    for (i32 i = 0; i < kPortTexts; i++) {
        if (key != kPortText[i].key)
            continue;
        // A catalogue written for another wording of the English text must not supply this one, so
        // the comparison is exact.
        if (english == kPortText[i].english)
            texts_[i] = text;
        else
            std::fprintf(stderr, "klw: translation of %s not used: its \"original\" isn't the English text\n",
                         key.c_str());
    }
}

// Lines aren't taken over, and an empty string counts as missing.
void PortCatalog::fillTexts(const PortCatalog &other)
{
    for (i32 i = 0; i < kPortTexts; i++) {
        if (texts_[i].empty())
            texts_[i] = other.texts_[i];
    }
}

const char *PortCatalog::text(const char *key) const
{
    for (i32 i = 0; i < kPortTexts; i++) {
        if (!std::strcmp(key, kPortText[i].key))
            return texts_[i].empty() ? nullptr : texts_[i].c_str();
    }
    return nullptr;
}

const char *PortCatalog::line(std::string_view english) const
{
    // Hash and std::equal_to<> are transparent, so the view is looked up without building a
    // string.
    const auto found = lines_.find(english);
    return found == lines_.end() ? nullptr : found->second.c_str();
}
