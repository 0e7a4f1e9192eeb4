// The translations of the texts in the game's own data: "translations/ui/es.json".
#pragma once

#include "platform/types.h"

#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// The game's texts begin with a byte order mark and end with a zero. Empty when a text does not, or is too long.
std::u16string_view Ui_TextView(const char16_t *text);

struct UiTranslation {
    enum class State {
        kUnknown,
        kKnown,
        kAmbiguous, // different ones in different places
    };

    // Takes in what another place says.
    void add(const char16_t *other);

    State state = State::kUnknown;
    const char16_t *text = nullptr; // null: the original stays
};

// There is one in a run: its translations lie in one place below 4 GB.
class UiCatalog {
public:
    bool read(const std::string &content, const std::string &locale);
    std::string fault; // why it can't be used
    void index();      // once it is read

    bool hasTranslations() const { return arenaUsed_ > 0; }
    bool holds(const char16_t *text) const;

    UiTranslation find(std::u16string_view text) const;
    UiTranslation findLine(const void *table, i32 index, std::u16string_view text) const;

private:
    struct Row {
        std::u16string original;
        const char16_t *translation; // null: the original stays
    };
    struct Table {
        std::vector<const Row *> lines;
        u64 hash = 0;
    };
    struct Hash {
        u64 operator()(std::u16string_view text) const;
    };

    bool addRow(const std::string &id, const std::string &original, const std::string &text);
    bool addToTable(const std::string &id, const Row *row);
    const char16_t *keep(std::u16string_view text);

    std::deque<Row> rows_;
    std::unordered_map<std::string, Table> tables_;
    std::unordered_map<std::u16string_view, UiTranslation, Hash> words_;
    u32 arenaUsed_ = 0; // in characters
};
