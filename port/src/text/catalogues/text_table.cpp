/*
 * Finds the built-in translation of an English text. Each of the two tables gets a hash index on
 * the first call of Texts_Find(), which is never changed afterwards.
 */
#include "text/catalogues/text_table.h"

#include "core/files/profile.h"

#include <span>
#include <string_view>
#include <unordered_map>

namespace {

struct Row {
    const char *english, *spanish, *portuguese;
};

constexpr Row kOverlayRows[] = {
#include "overlay_texts.inc"
};

constexpr Row kScreenRows[] = {
#include "screens_texts.inc"
};

using Index = std::unordered_map<std::string_view, const Row *>;

// Never freed: threads may ask while the process ends.
const Index &newIndex(std::span<const Row> rows)
{
    auto *index = new Index;
    // The index holds pointers to the rows, which have to be static. Of rows with the same English
    // text the first counts.
    for (const Row &row : rows)
        index->emplace(row.english, &row);
    return *index;
}

} // namespace

const char *Texts_Find(PortTextTable table, const char *english, i32 language)
{
    static const Index &overlay = newIndex(kOverlayRows);
    static const Index &screens = newIndex(kScreenRows);
    if (!english || language == kEnglish)
        return english;
    const Index &index = table == kOverlayTexts ? overlay : screens;
    const auto found = index.find(english);
    if (found == index.end())
        return english;
    // Whatever is neither English nor Spanish gets Portuguese.
    return language == kSpanish ? found->second->spanish : found->second->portuguese;
}
