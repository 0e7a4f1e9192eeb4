/*
 * Keeps the player's folder of translation catalogues and lists the languages in it.
 * Catalog_PrepareFolder makes the folder, moves catalogues there from older places and then copies
 * in those of the program that the player lacks. Catalog_ListLanguages walks the three kinds of
 * catalogue and reads from each just enough to describe its language. A file counts as a catalogue
 * only if its name is a locale followed by the extension, and it is listed only if its content
 * names the same locale.
 */
#include "text/catalogues/catalog_folder.h"

#include "core/files/host_files.h"
#include "platform/file.h"
#include "platform/process.h"
#include "text/catalogues/catalog_reader.h"
#include "text/catalogues/translations.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <tuple>
#include <vector>

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kExtension = ".json";
// Sorts a language that gives no order behind those that do.
constexpr i32 kNoOrder = INT32_MAX;

// Catalogues of the game's texts are large, so what the list needs stands at their start.
constexpr std::size_t kHeaderBytes = 4096;

// In the order of CatalogKind, whose values index this.
constexpr const char *kKindFolders[] = {"labels", "ui", "port"};

const char *kindFolder(CatalogKind kind)
{
    return kKindFolders[static_cast<i32>(kind)];
}

// The answer comes from looking at the folder afterwards, because create_directories also returns
// false when the folder was there already.
bool makeFolder(const std::string &path)
{
    std::error_code error;
    fs::create_directories(path, error);
    return fs::is_directory(path, error);
}

// Only for names that end in the extension: "es.json" gives "es". With a shorter name the length
// would wrap.
std::string localeOf(const std::string &fileName)
{
    return fileName.substr(0, fileName.size() - kExtension.size());
}

// The names of the catalogues in a folder.
std::vector<std::string> catalogsIn(const std::string &folder)
{
    std::vector<std::string> names;
    std::error_code error, ignored;
    // A folder that doesn't exist sets the error at once and gives an empty list. The names are
    // gathered before anyone moves or copies files, so the walk isn't disturbed by that.
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (name.ends_with(kExtension) && Catalog_IsLocale(localeOf(name)) && entry->is_regular_file(ignored))
            names.push_back(name);
    }
    // Folders are walked in no particular order; sorting makes the result the same each time.
    std::ranges::sort(names);
    return names;
}

// A catalogue whose name is taken at the new place stays where it is, and so does one that can't
// be renamed.
void moveOldCatalogs(const std::string &from, const std::string &to)
{
    for (const std::string &name : catalogsIn(from)) {
        std::error_code error;
        if (!File_IsTaken((to + name).c_str()))
            fs::rename(from + name, to + name, error);
    }
}

// Never replaces a catalogue that the player has, even when the program's is newer. The folder is
// made only once there is something to put into it.
void copyNewCatalogs(const std::string &from, const std::string &to)
{
    for (const std::string &name : catalogsIn(from)) {
        if (File_IsTaken((to + name).c_str()) || !makeFolder(to))
            continue;
        if (const std::optional<std::string> content = File_ReadWhole((from + name).c_str()))
            File_Replace((to + name).c_str(), *content);
    }
}

// What a catalogue says about its language, up to its labels.
struct Header {
    std::string name;
    i32 order = kNoOrder;
    bool versionFits = false;
    bool localeFits = false;
    bool hasLabels = false;

    bool describes(MenuLanguageOption *option, const std::string &locale) const
    {
        if (!versionFits || !localeFits || !hasLabels || name.empty())
            return false;
        *option = {.locale = {}, .name = {}, .order = order};
        // The caller's buffers must hold both. A locale has at most 3 + 1 + 3 characters by
        // Catalog_IsLocale, and readMember has measured the name.
        std::strcpy(option->locale, locale.c_str());
        std::strcpy(option->name, name.c_str());
        return true;
    }
};

// Reads a member other than the labels.
bool readMember(CatalogReader *in, const std::string &member, const std::string &locale, Header *header)
{
    std::string text;
    if (member == "name") {
        if (!in->string(&text))
            return false;
        // An empty or overlong name doesn't stop the reading, but the name stays unset and
        // describes then refuses the catalogue.
        if (!text.empty() && text.size() < sizeof(MenuLanguageOption::name))
            header->name = text;
        return true;
    }
    // A wrong locale or version returns false, which ends the reading early.
    if (member == "locale")
        return header->localeFits = in->string(&text) && text == locale;
    if (member == "schema_version")
        return header->versionFits = in->schemaVersion();
    if (member == "order")
        return in->number(&header->order);
    return in->skip();
}

// Reads the catalogue to its end, so its members may come in any order, but an error anywhere in
// it keeps the language off the list.
bool readOption(const std::string &path, const std::string &locale, MenuLanguageOption *option)
{
    const std::optional<std::string> content = File_ReadWhole(path.c_str(), kMaxCatalogBytes);
    if (!content)
        return false;
    CatalogReader in(*content, CatalogReader::Words::kLoose);
    Header header;
    const bool read = in.object([&](const std::string &member) {
        if (member == "labels")
            return header.hasLabels = in.skip();
        return readMember(&in, member, locale, &header);
    });
    return read && in.atEnd() && header.describes(option, locale);
}

// Sees only the start, so the name, locale and version must come before the labels, and the labels
// must open within the first 4096 bytes.
bool readHeader(const std::string &path, const std::string &locale, MenuLanguageOption *option)
{
    std::FILE *file = File_Open(path.c_str(), "rb");
    if (!file)
        return false;
    char start[kHeaderBytes];
    const std::size_t length = std::fread(start, 1, sizeof(start), file);
    std::fclose(file);

    CatalogReader in({start, length}, CatalogReader::Words::kLoose);
    Header header;
    // The result is ignored: even a good catalogue ends with false at its labels. What the header
    // has gathered by then decides.
    in.object([&](const std::string &member) {
        if (member != "labels")
            return readMember(&in, member, locale, &header);
        header.hasLabels = in.take('{');
        return false; // the rest is not looked at
    });
    return header.describes(option, locale);
}

} // namespace

std::string Catalog_UsualFolder()
{
    // A variable that is set but empty counts as not set.
    const char *folder = std::getenv("KLW_MENU_FONT");
    return folder && *folder ? folder : Port_FileRoot() + std::string("/game-text");
}

std::string Catalog_ShippedFolder()
{
    // The first place with an English labels catalogue wins: those relative to the current
    // directory come before those beside the program.
    std::vector<std::string> places = {"port/translations", "translations"};
    if (char program[1023]; Process_ProgramPath(program, sizeof(program))) {
        const std::string folder = fs::path(program).parent_path();
        places.push_back(folder + "/translations");
        places.push_back(folder + "/../translations");
    }
    const auto found = std::ranges::find_if(
        places, [](const std::string &place) { return File_Exists((place + "/labels/en.json").c_str()); });
    return found == places.end() ? "" : *found;
}

std::string Catalog_Path(const std::string &folder, CatalogKind kind, const std::string &locale)
{
    return folder + "/translations/" + kindFolder(kind) + "/" + locale + std::string(kExtension);
}

// One or two codes of 2 or 3 letters, the first in lower case. "pt-BR" splits into "pt" and "BR";
// "pt-" and "es-419" are refused. As neither dots nor slashes pass, a locale can be put into a
// path as it is.
bool Catalog_IsLocale(const std::string &locale)
{
    const std::string language = locale.substr(0, locale.find('-'));
    const auto isLower = [](char letter) { return letter >= 'a' && letter <= 'z'; };
    // Setting this bit turns "B", 0x42, into "b", 0x62, and turns no other character into a
    // letter.
    const auto isLetter = [&](char letter) { return isLower(static_cast<char>(letter | 0x20)); };
    const auto isCode = [](const std::string &code, auto &&fits) {
        return (code.size() == 2 || code.size() == 3) && std::ranges::all_of(code, fits);
    };
    return isCode(language, isLower) &&
           (language.size() == locale.size() || isCode(locale.substr(language.size() + 1), isLetter));
}

bool Catalog_PrepareFolder(const std::string &folder)
{
    const std::string translations = folder + "/translations/";
    const std::string labels = translations + kindFolder(CatalogKind::kLabels) + "/";
    if (!makeFolder(labels))
        return false;
    // Older places come first: once a copy from the program had taken the name, the player's own
    // catalogue would no longer be moved. Of two old ones with the same name, the one under
    // translations wins.
    moveOldCatalogs(translations, labels);
    moveOldCatalogs(folder + "/", labels);

    const std::string shipped = Catalog_ShippedFolder();
    if (!shipped.empty()) {
        // Failed copies don't change the result; only the labels folder is required.
        for (const char *kind : kKindFolders)
            copyNewCatalogs(shipped + "/" + kind + "/", translations + kind + "/");
    }
    return true;
}

i32 Catalog_ListLanguages(const std::string &folder, MenuLanguageOption *options, i32 capacity)
{
    i32 count = 0;
    for (const CatalogKind kind : {CatalogKind::kLabels, CatalogKind::kUi, CatalogKind::kPort}) {
        for (const std::string &name : catalogsIn(folder + "/translations/" + kindFolder(kind))) {
            const std::string locale = localeOf(name);
            // The first kind with a readable catalogue describes the language. One that can't be
            // read isn't counted, so a later kind can still supply it.
            const bool listed = std::any_of(options, options + count,
                                            [&](const MenuLanguageOption &option) { return option.locale == locale; });
            // When the list is full, the rest is left out before sorting, so the languages' own
            // order has no say in which are dropped.
            if (listed || count == capacity)
                continue;
            const auto read = kind == CatalogKind::kUi ? readHeader : readOption;
            count += read(Catalog_Path(folder, kind, locale), locale, &options[count]);
        }
    }
    // Locales are listed once each, so as the last key they settle every tie.
    std::sort(options, options + count, [](const MenuLanguageOption &a, const MenuLanguageOption &b) {
        const auto key = [](const MenuLanguageOption &option) {
            return std::tuple(option.order, std::string_view(option.name), std::string_view(option.locale));
        };
        return key(a) < key(b);
    });
    return count;
}
