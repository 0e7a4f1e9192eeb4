/*
 * Builds translation catalogues from the player's disc data and writes them as JSON.
 * UiText_ExtractOnStartup() collects the American lines on a detached thread and gives each line
 * as its own translation. UiText_EuropeanOnStartup() works on the caller's thread and pairs
 * American lines with European ones by id. Both ask needsMaking() first, which goes by the source
 * named near the start of an existing file. The European path reads all five languages and
 * compares the discs before it writes its first file.
 */
#include "text/catalogues/ui_text_extraction.h"

#include "core/files/host_files.h"
#include "platform/file.h"
#include "text/catalogues/catalog_folder.h"
#include "text/catalogues/text_lines.h"
#include "text/unicode.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <map>
#include <system_error>
#include <thread>
#include <unordered_map>

namespace {

// What a catalogue says about where it comes from.
struct Source {
    std::string_view name;
    // Has to begin with ", version ", which needsMaking() looks for behind the name. Changing the
    // number makes catalogues with another one be made again.
    std::string_view version;
    bool wasWithoutVersion; // in the first version of the program

    std::string text() const { return std::string(name) + std::string(version); }
};
constexpr Source kExtracted = {"extracted USA game text", ", version 3", true};
constexpr Source kEuropean = {"European disc", ", version 1", false};

struct DiscLanguage {
    const char *locale;
    const char *name;
    TextDisc disc;
};
constexpr DiscLanguage kUtEuLanguages[] = {
    {"es", "Español", TextDisc::kSpanish},
    {"de", "Deutsch", TextDisc::kGerman},
    {"fr", "Français", TextDisc::kFrench},
    {"it", "Italiano", TextDisc::kItalian},
};

constinit std::atomic<bool> sUtStarted;

std::string jsonString(std::u16string_view text)
{
    std::string out = "\"";
    for (std::size_t i = 0; i < text.size(); i++) {
        u32 character = text[i];
        // UTF-8 has no surrogates, so a pair is joined into one character before it is appended.
        if (Utf16_IsHigh(character))
            character = Utf16_Join(character, text[++i]);
        if (character < ' ') {
            char escape[8];
            std::snprintf(escape, sizeof(escape), "\\u%04x", character);
            out += escape;
            continue;
        }
        if (character == '"' || character == '\\')
            out += '\\';
        Utf8_Append(&out, character);
    }
    return out + '"';
}

// The text of a catalogue, as it is put together.
class CatalogText {
public:
    // The source has to stay near the start, since needsMaking() reads no more than 511 bytes.
    // Locale and name are put in unescaped, so they must hold no quotes or backslashes.
    CatalogText(const std::string &locale, const std::string &name, const Source &source)
        : text_("{\n" + member("schema_version", "1") + member("labels_version", "1") +
                member("translation_version", "1") + member("locale", '"' + locale + '"') +
                member("name", '"' + name + '"') + member("source", '"' + source.text() + '"') + "  \"labels\": {\n")
    {
    }

    void add(const std::string &id, std::u16string_view original, std::u16string_view text)
    {
        // The comma goes before each entry but the first, so none is left hanging at the end.
        text_ += (count_++ ? ",\n    \"" : "    \"") + id + "\": {\"original\": " + jsonString(original) +
                 ", \"text\": " + jsonString(text) + "}";
    }

    i32 count() const { return count_; }
    // The number of labels is known only at the end, so it follows them. text_ itself stays open.
    std::string finished() const { return text_ + "\n  },\n  \"labels_count\": " + std::to_string(count_) + "\n}\n"; }

private:
    static std::string member(const std::string &name, const std::string &value)
    {
        return "  \"" + name + "\": " + value + ",\n";
    }

    std::string text_;
    i32 count_ = 0;
};

// Whether a catalogue is missing or was made by an older version of the program. Others are left alone.
bool needsMaking(const std::string &path, const Source &source)
{
    std::FILE *file = File_Open(path.c_str(), "rb");
    if (!file)
        return !File_IsTaken(path.c_str());
    char start[511];
    const std::string_view head(start, std::fread(start, 1, sizeof(start), file));
    std::fclose(file);

    // The pattern has no closing quote, so it also finds the beginning of a longer source. Callers
    // add the quote where the end matters.
    const auto says = [&](const std::string &text) { return head.find("\"source\": \"" + text) != head.npos; };
    const std::string name(source.name);
    // With version 1 current, "European disc, version 0" is made again, while a source with
    // another name is not. The closing quote keeps version 30 from passing for version 3. A bare
    // name counts as old only where wasWithoutVersion is set.
    return (says(name + ", version ") && !says(source.text() + '"')) || (source.wasWithoutVersion && says(name + '"'));
}

bool makeFolder(const std::string &catalog)
{
    std::error_code error;
    // A folder that exists already is no error.
    std::filesystem::create_directories(std::filesystem::path(catalog).parent_path(), error);
    return !error;
}

// What can't be made now, the next start makes.
void extract(const std::string &dataRoot, const std::string &path)
try {
    // Running out of memory is caught below, because an exception that leaves a thread ends the
    // program.
    std::vector<TextLine> lines;
    Text_Collect(dataRoot, TextDisc::kAmerican, &lines);
    CatalogText catalog("en", "English", kExtracted);
    // Text and original are the same here, so UiCatalog keeps no translation for these rows until
    // someone changes one.
    for (const TextLine &line : lines)
        catalog.add(line.id, line.text, line.text);
    // Another copy of the program may have been faster.
    if (catalog.count() && needsMaking(path, kExtracted))
        File_Replace(path.c_str(), catalog.finished());
} catch (const std::bad_alloc &) {
}

// The lines of one language of the European disc, by id.
struct EuropeanTexts {
    std::vector<TextLine> lines;
    // Keys and values point into lines, which must not change once this is filled.
    std::unordered_map<std::string_view, const TextLine *> byId;

    bool collect(const std::string &dataRoot, TextDisc disc)
    {
        if (!Text_Collect(dataRoot, disc, &lines) || lines.empty())
            return false;
        // When an id occurs twice, the first line keeps it.
        for (const TextLine &line : lines)
            byId.emplace(line.id, &line);
        return true;
    }
    const TextLine *find(const std::string &id) const
    {
        const auto found = byId.find(id);
        return found == byId.end() ? nullptr : found->second;
    }
};

// The translation of an American line, or null. The English of both discs tells whether they mean the same place.
const TextLine *translationOf(const TextLine &line, const EuropeanTexts &english, const EuropeanTexts &texts)
{
    const TextLine *same = english.find(line.id);
    // Where the English differs between the discs, an equal tableSize is enough to accept the
    // line.
    const bool matches = same && (same->text == line.text || same->tableSize == line.tableSize);
    // Still null when this language lacks the id.
    return matches ? texts.find(line.id) : nullptr;
}

bool writeLanguage(const std::string &path, const DiscLanguage &language, const std::vector<TextLine> &american,
                   const EuropeanTexts &english, const EuropeanTexts &texts)
{
    CatalogText catalog(language.locale, language.name, kEuropean);
    i32 translated = 0;
    for (const TextLine &line : american) {
        const TextLine *translation = translationOf(line, english, texts);
        // A line without a counterpart keeps its American text, so the catalogue has every
        // American line.
        const std::u16string &text = translation ? translation->text : line.text;
        // Counts lines whose text really differs, not those that merely have a counterpart.
        translated += text != line.text;
        catalog.add(line.id, line.text, text);
    }
    if (!makeFolder(path) || !File_Replace(path.c_str(), catalog.finished()))
        return false;
    std::fprintf(stderr, "klw: European disc: %s, %d of %d lines translated\n", path.c_str(), translated,
                 catalog.count());
    return true;
}

// Returns what went wrong, or nothing. The languages are those that need making.
std::string makeLanguages(const std::string &folder, const std::vector<DiscLanguage> &languages)
{
    const std::string root = Port_FileRoot();
    std::vector<TextLine> american;
    if (!Text_Collect(root, TextDisc::kAmerican, &american) || american.empty())
        return "the USA disc's menu archives cannot be read from " + root + "/zuq3us1";

    const std::string european = root + "/zuq3eu1";
    std::map<TextDisc, EuropeanTexts> texts;
    for (const TextDisc disc :
         {TextDisc::kEnglish, TextDisc::kSpanish, TextDisc::kGerman, TextDisc::kFrench, TextDisc::kItalian}) {
        // Every language must be readable, even when only one needs making, and English is needed
        // for the comparison.
        if (!texts[disc].collect(root, disc))
            return "the European disc's archives in " + european +
                   " are incomplete or damaged; import the European disc again to add mode and story text";
    }

    const EuropeanTexts &english = texts[TextDisc::kEnglish];
    const auto matching = std::ranges::count_if(american, [&](const TextLine &line) {
        const TextLine *same = english.find(line.id);
        return same && same->text == line.text;
    });
    // At least 70 percent must agree, reckoned in whole numbers: of 1000 lines, 700 pass (7000 is
    // not below 7000) and 699 fail.
    if (matching * 10 < std::ssize(american) * 7)
        return "the archives in " + european + " do not match the USA disc's (" + std::to_string(matching) + " of " +
               std::to_string(american.size()) + " lines)";

    for (const DiscLanguage &language : languages) {
        const std::string path = Catalog_Path(folder, CatalogKind::kUi, language.locale);
        // Languages written before a failure stay, and needsMaking() passes over them at the next
        // start.
        if (!writeLanguage(path, language, american, english, texts[language.disc]))
            return path + " cannot be written";
    }
    return "";
}

} // namespace

void UiText_ExtractOnStartup(const char *folder)
{
    // A null folder is tested first, so such a call doesn't use up the single start.
    if (!folder || sUtStarted.exchange(true))
        return;
    const std::string path = Catalog_Path(folder, CatalogKind::kUi, "en");
    if (!makeFolder(path) || !needsMaking(path, kExtracted))
        return;
    try {
        // The thread gets its own copies of both strings, as this function returns while it may
        // still run.
        std::thread(extract, std::string(Port_FileRoot()), path).detach();
    } catch (const std::system_error &) {
        // As above.
    }
}

i32 UiText_EuropeanOnStartup(const char *folder, char *message, i32 size)
try {
    // Emptied first, so the message is a valid text on the returns with 0 as well.
    std::snprintf(message, size, "%s", "");
    if (!folder || !File_Exists((Port_FileRoot() + std::string("/zuq3eu1/00005.bin")).c_str()))
        return 0;
    std::vector<DiscLanguage> languages;
    std::ranges::copy_if(kUtEuLanguages, std::back_inserter(languages), [=](const DiscLanguage &language) {
        return needsMaking(Catalog_Path(folder, CatalogKind::kUi, language.locale), kEuropean);
    });
    if (languages.empty())
        return 0;

    const std::string error = makeLanguages(folder, languages);
    const i32 count = static_cast<i32>(languages.size());
    if (error.empty())
        std::snprintf(message, size, "%d languages made", count);
    else
        std::snprintf(message, size, "%s", error.c_str());
    // An error gives -1 even when some of the languages were already written.
    return error.empty() ? count : -1;
} catch (const std::bad_alloc &) {
    std::snprintf(message, size, "out of memory");
    return -1;
}
