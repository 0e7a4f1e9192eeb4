// Reads translation catalogues: JSON, as players write it, with the members in any order.
//
// Every function steps over what it reads and returns false when something else stands there. After that the catalogue
// can't be used.
#pragma once

#include "platform/text_mark.h"
#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

// Of labels and of the port's texts. Those of the game's own texts are much larger.
inline constexpr i64 kMaxCatalogBytes = 1 << 20;
inline constexpr const char *kUnreadableCatalog = "it can't be opened, or is larger than 1 MiB";

// The whole file, unless it is larger. One that isn't UTF-8 can be used, but is reported: it loses letters.
std::optional<std::string> Catalog_ReadFile(const std::string &path, i64 mostBytes);

class CatalogReader {
public:
    // What ends a number or word that is skipped. Catalogues of the game's texts are checked more closely.
    enum class Words { kLoose, kStrict };

    CatalogReader(std::string_view text, Words words) : text_(Text_SkipMark(text)), rest_(text_), words_(words) {}

    // Reads all of a catalogue, and calls label(id) for each label. Returns why it can't be used, empty when it can.
    template <class Label>
    std::string catalog(const std::string &locale, Label label)
    {
        bool hasLabels = false, versionFits = false, localeFits = false;
        const bool isRead = object([&](const std::string &name) {
            if (name == "labels")
                return hasLabels = object(label);
            if (name == "schema_version")
                return versionFits = schemaVersion() || refuse("\"schema_version\" isn't 1");
            if (std::string text; name == "locale")
                return localeFits = string(&text) && (text == locale || refuse("\"locale\" isn't \"" + locale + "\""));
            return skip();
        });
        if (!isRead || !atEnd())
            return fault();
        return !versionFits  ? "it has no \"schema_version\""
               : !localeFits ? "it has no \"locale\""
               : !hasLabels  ? "it has no \"labels\""
                             : "";
    }

    // For what can be read but not used: gives the reason, and returns false.
    bool refuse(const std::string &reason);

    bool take(char wanted);
    bool string(std::string *text);
    bool number(i32 *value); // 0 or more
    bool skip();

    // The one version there is, 1.
    bool schemaVersion();

    // Whether only white space is left.
    bool atEnd();

    // Calls member(name) for each member, which reads its value.
    template <class Member>
    bool object(Member member)
    {
        if (!take('{'))
            return false;
        if (take('}'))
            return true;
        do {
            std::string name;
            if (!string(&name) || !take(':') || !member(name))
                return false;
        } while (take(','));
        return take('}');
    }

private:
    std::string fault(); // that ended the reading
    void skipSpace();
    bool hexDigits(u32 *unit);
    bool escape(std::string *text);
    bool skipWord();
    bool skip(i32 depth);

    std::string_view text_, rest_;
    Words words_;
    std::string refusal_;
};
