/*
 * Chooses the menu language of the run, loads its catalogues once and answers lookups from them.
 * MenuTranslation_Load() fills a Language under sLock and then publishes it through the atomic
 * sLanguage. From then on it is only read, so the getters take no lock; before that they have
 * nothing to give. The prompt functions work from the environment and the saved setting, and a
 * choice they save counts only for a load that comes later.
 */
#include "text/catalogues/translations.h"

#include "core/settings.h"
#include "net/session.h"
#include "platform/file.h"
#include "text/catalogues/catalog_folder.h"
#include "text/catalogues/port_catalog.h"
#include "text/catalogues/ui_text.h"
#include "text/catalogues/ui_text_extraction.h"
#include "text/disc_names.h"
#include "text/labels/label_catalog.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>

namespace {

constexpr i32 kMostLanguages = 256;
constexpr const char *kEnglish = "en";

// Not changed once sLanguage points to it; the getters return pointers into it.
struct Language {
    std::string locale;
    LabelCatalog labels;
    PortCatalog port;
};

// Never freed: threads may still ask when the program ends.
constinit std::atomic<const Language *> sLanguage;

constinit std::mutex sLock; // held while a language is loaded
// Keeps the prompt away for the rest of the run, even with "language_prompt_always".
constinit std::atomic<bool> sBootChoiceMade;

std::string savedLocale(const char *fallback)
{
    // As long as the field it is compared with in MenuTranslation_ShouldPrompt(): 15 bytes and the
    // zero.
    char locale[sizeof(MenuLanguageOption::locale)];
    Port_SettingText("menu_lang", fallback, locale, sizeof(locale));
    return locale;
}

std::string wantedLocale()
{
    const char *locale = std::getenv("KLW_MENU_LANG");
    return locale && *locale ? locale : savedLocale(kEnglish);
}

// One that is there but can't be used is reported.
template <class Catalog>
bool readCatalog(const std::string &path, const std::string &locale, Catalog *catalog)
{
    const bool isRead = catalog->read(path, locale);
    if (!isRead && File_IsTaken(path.c_str()))
        std::fprintf(stderr, "klw: %s is not a valid catalog and is left out: %s\n", path.c_str(),
                     catalog->fault.c_str());
    return isRead;
}

// Leaves the path that was tried last. A language without labels of its own takes the English ones.
bool readLabels(const std::string &folder, Language *language, std::string *path)
{
    *path = Catalog_Path(folder, CatalogKind::kLabels, language->locale);
    if (readCatalog(*path, language->locale, &language->labels))
        return true;
    const auto has = [&](CatalogKind kind) {
        return File_Exists(Catalog_Path(folder, kind, language->locale).c_str());
    };
    // Only a language with a catalogue of another kind may borrow the English labels. A code
    // without any has nothing to show, and English has nothing to fall back on.
    if (language->locale == kEnglish || (!has(CatalogKind::kPort) && !has(CatalogKind::kUi)))
        return false;
    *path = Catalog_Path(folder, CatalogKind::kLabels, kEnglish);
    // The failed attempt may have left labels behind.
    language->labels = {};
    return readCatalog(*path, kEnglish, &language->labels);
}

bool readPortTexts(const std::string &folder, const std::string &locale, PortCatalog *catalog)
{
    // The Brazilian texts belong to data that is updated with the program, so an older copy must not hide them.
    if (const std::string shipped = Catalog_ShippedFolder(); locale == "pt-BR" && !shipped.empty()) {
        // Read without readCatalog(), so a failure here is silent and the copy in the folder is
        // tried.
        if (catalog->read(shipped + "/port/pt-BR.json", locale))
            return true;
    }
    return readCatalog(Catalog_Path(folder, CatalogKind::kPort, locale), locale, catalog);
}

i32 fail(const std::string &reason, char *message, i32 size)
{
    if (message)
        std::snprintf(message, size, "%s", reason.c_str());
    return 0;
}

void loadPortTexts(const std::string &folder, Language *language)
{
    // Read for each language, since its keyed texts fill the gaps. Lines are not filled: one
    // without a translation stays null.
    PortCatalog english;
    const bool hasEnglish = readPortTexts(folder, kEnglish, &english);
    if (language->locale != kEnglish) {
        PortCatalog own;
        // A catalogue that fails halfway keeps what it read, so only a complete one is moved in.
        if (readPortTexts(folder, language->locale, &own))
            language->port = std::move(own);
        if (const i32 lines = language->port.lineCount())
            std::fprintf(stderr, "klw: %d lines of the online menus in %s\n", lines, language->locale.c_str());
    }
    if (hasEnglish)
        language->port.fillTexts(english);
}

} // namespace

i32 MenuTranslation_Available(MenuLanguageOption *options, i32 capacity)
{
    return MenuTranslation_List(Catalog_UsualFolder().c_str(), options, capacity);
}

i32 MenuTranslation_List(const char *folder, MenuLanguageOption *options, i32 capacity)
{
    if (!folder || !*folder || !options || capacity <= 0 || !Catalog_PrepareFolder(folder))
        return 0;
    UiText_ExtractOnStartup(folder);
    return Catalog_ListLanguages(folder, options, capacity);
}

i32 MenuTranslation_ShouldPrompt(const MenuLanguageOption *options, i32 count)
{
    const char *given = std::getenv("KLW_MENU_LANG");
    if (count <= 1 || !options || (given && *given) || Port_NetSession() || sBootChoiceMade)
        return 0;
    // Nobody is there to answer.
    for (const char *name : {"KLW_NET_SESSION", "KLW_PAD_PLAY", "KLW_PAD_TABLE", "KLW_SYNCTEST"}) {
        // Being set is enough here, even to an empty value.
        if (std::getenv(name))
            return 0;
    }
    if (Port_Setting("language_prompt_always", 0))
        return 1;
    const std::string saved = savedLocale("");
    // With nothing saved, or a saved language that isn't in the list, no option matches and the
    // player is asked.
    return std::none_of(options, options + count,
                        [&](const MenuLanguageOption &option) { return option.locale == saved; });
}

i32 MenuTranslation_BootPending()
{
    const auto options = std::make_unique<MenuLanguageOption[]>(kMostLanguages);
    // The list is filled while the arguments are evaluated, before the function reads it.
    return MenuTranslation_ShouldPrompt(options.get(), MenuTranslation_Available(options.get(), kMostLanguages));
}

void MenuTranslation_SaveChoice(const char *locale)
{
    if (!locale || !*locale)
        return;
    Port_SettingTextSave("menu_lang", locale);
    sBootChoiceMade = true;
    Port_SettingsWrite();
}

i32 MenuTranslation_Load(const char *folder, char *message, i32 size)
try {
    // A second thread waits here and then finds the language loaded, whatever folder it asked for.
    const std::lock_guard lock(sLock);
    if (sLanguage)
        return 1;
    auto language = std::make_unique<Language>();
    language->locale = wantedLocale();
    // The code becomes part of file names, so it is checked before a path is built.
    if (!Catalog_IsLocale(language->locale))
        return fail("invalid menu language code", message, size);
    if (!folder || !*folder)
        return fail("", message, size);
    if (!Catalog_PrepareFolder(folder))
        return fail(std::string(folder) + " can't be written to", message, size);
    // path names the file tried last, which can be the English one.
    if (std::string path; !readLabels(folder, language.get(), &path))
        return fail(path + " is missing or is not a valid label catalog", message, size);
    // After readLabels(), which may reset the labels.
    language->labels.name(Disc_StageNames(), Disc_SongNames());

    UiText_Load(folder, language->locale.c_str());
    loadPortTexts(folder, language.get());
    // Has to come last: from here on other threads read the language without a lock.
    sLanguage = language.release();
    return 1;
} catch (const std::bad_alloc &) {
    // By now the lock is released and the unfinished language freed, so a later call can try
    // again.
    return fail("out of memory", message, size);
}

i32 MenuTranslation_Ensure()
{
    // Takes no lock once a language is loaded. After a failure the next call tries everything
    // again.
    return sLanguage || MenuTranslation_Load(Catalog_UsualFolder().c_str(), nullptr, 0);
}

const char *MenuTranslation_Locale()
{
    // Loaded once into a local, so the test and the use see the same pointer. The getters below do
    // the same.
    const Language *language = sLanguage;
    return language ? language->locale.c_str() : nullptr;
}

const char *MenuTranslation_Text(const char *id)
{
    const Language *language = sLanguage;
    return language ? language->labels.text(id) : nullptr;
}

const char *MenuTranslation_Original(const char *id)
{
    const Language *language = sLanguage;
    return language ? language->labels.original(id) : nullptr;
}

const char *MenuTranslation_Group(const char *name)
{
    const Language *language = sLanguage;
    return language ? language->labels.group(name) : nullptr;
}

const char *const *MenuTranslation_StageNames()
{
    const Language *language = sLanguage;
    return language ? language->labels.stages.data() : nullptr;
}

const char *const *MenuTranslation_SongNames()
{
    const Language *language = sLanguage;
    return language ? language->labels.songs.data() : nullptr;
}

const char *MenuTranslation_Main()
{
    const Language *language = sLanguage;
    // Null only before a load; afterwards an empty list is an empty string.
    return language ? language->labels.mainMenu.entries.c_str() : nullptr;
}

const char *MenuTranslation_MainOriginal()
{
    const Language *language = sLanguage;
    return language ? language->labels.mainMenuOriginal.entries.c_str() : nullptr;
}

const char *MenuTranslation_Item()
{
    const Language *language = sLanguage;
    return language ? language->labels.mainMenu.added.c_str() : nullptr;
}

const char *MenuTranslation_ItemOriginal()
{
    const Language *language = sLanguage;
    return language ? language->labels.mainMenuOriginal.added.c_str() : nullptr;
}

const char *MenuTranslation_PortText(const char *key)
{
    const Language *language = sLanguage;
    return language && key ? language->port.text(key) : nullptr;
}

const char *MenuTranslation_Line(const char *line)
{
    const Language *language = sLanguage;
    return language && line ? language->port.line(line) : nullptr;
}

i32 Port_TrLine(const char *line, char *out, i32 size)
{
    const char *translation = out && size > 0 ? MenuTranslation_Line(line) : nullptr;
    if (!translation)
        return 0;
    // A longer translation is cut to size - 1 bytes, and still counts as copied.
    std::snprintf(out, size, "%s", translation);
    return 1;
}

i32 MenuTranslation_NativeLabelsPath(char *path, i32 size)
{
    const std::string shipped = Catalog_ShippedFolder();
    // snprintf() returns the length it needed, so a path that doesn't fit gives 0. Whether the
    // file exists isn't checked.
    return std::getenv("KLX_PTBR_ROOT") && !shipped.empty() &&
           std::snprintf(path, size, "%s/labels/pt-BR-native.tsv", shipped.c_str()) < size;
}
