/*
 * Swaps the game's texts for those of a loaded catalogue. UiText_Load() reads and indexes the
 * catalogue before it publishes the pointer, so lookups on other threads don't see it half made.
 * UiText_TranslateLine() asks for the line within its table first and falls back on
 * UiText_TranslateString() when the table is unknown.
 */
#include "text/catalogues/ui_text.h"

#include "platform/file.h"
#include "text/catalogues/catalog_folder.h"
#include "text/catalogues/ui_catalog.h"

#include <atomic>
#include <cstdio>
#include <memory>

namespace {

constexpr i64 kMaxBytes = 32 << 20;

// Never freed: the game may hold texts of it to its end.
constinit std::atomic<const UiCatalog *> sCatalog;

// Mends a misspelling in the game's Spanish texts.
const char16_t *mended(const char16_t *text)
{
    return text && std::u16string_view(text) == u"\uFEFFLa Barrara a Superar" ? u"\uFEFFLa Barrera a Superar" : text;
}

} // namespace

i32 UiText_Load(const char *folder, const char *locale)
{
    const std::string path = Catalog_Path(folder, CatalogKind::kUi, locale);
    const std::optional<std::string> content =
        Catalog_IsLocale(locale) ? File_ReadWhole(path.c_str(), kMaxBytes) : std::nullopt;
    if (!content || content->empty())
        return 0;

    auto catalog = std::make_unique<UiCatalog>();
    if (!catalog->read(*content, locale)) {
        std::fprintf(stderr, "klw: invalid UI translation catalog: %s\nklw: %s\n", path.c_str(),
                     catalog->fault.c_str());
        return 0;
    }
    // A catalogue without translations counts as loaded but isn't published, which spares the
    // lookups.
    if (catalog->hasTranslations()) {
        catalog->index();
        sCatalog = catalog.release();
    }
    return 1;
}

const char16_t *UiText_TranslateString(const char16_t *text)
{
    const UiCatalog *catalog = sCatalog;
    if (!catalog)
        return mended(text);
    const std::u16string_view view = Ui_TextView(text);
    // A text in the arena is a translation already and must not be translated again.
    if (view.empty() || catalog->holds(text))
        return text;
    const UiTranslation found = catalog->find(view);
    return mended(found.state == UiTranslation::State::kKnown && found.text ? found.text : text);
}

const char16_t *UiText_TranslateLine(const void *table, i32 index, const char16_t *line)
{
    const UiCatalog *catalog = sCatalog;
    if (!catalog || !table || index < 0)
        return mended(line);
    const UiTranslation found = catalog->findLine(table, index, Ui_TextView(line));
    if (found.state == UiTranslation::State::kUnknown)
        return UiText_TranslateString(line);
    // Tables with equal content disagree about this line. A search by content would find the same
    // conflict, so the original stays.
    if (found.state == UiTranslation::State::kAmbiguous)
        return line;
    return mended(found.text ? found.text : line);
}
