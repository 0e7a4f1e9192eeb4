// Reads translation catalogues: JSON, as players write it, with the members in any order.
//
// Every function steps over what it reads and returns false when something else stands there. After that the catalogue
// can't be used.
#pragma once

#include "platform/types.h"

#include <string>
#include <string_view>

// Of labels and of the port's texts. Those of the game's own texts are much larger.
inline constexpr i64 kMaxCatalogBytes = 1 << 20;

class CatalogReader {
public:
    // What ends a number or word that is skipped. Catalogues of the game's texts are checked more closely.
    enum class Words { kLoose, kStrict };

    CatalogReader(std::string_view text, Words words) : rest_(text), words_(words) {}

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
    void skipSpace();
    bool hexDigits(u32 *unit);
    bool escape(std::string *text);
    bool skipWord();
    bool skip(i32 depth);

    std::string_view rest_;
    Words words_;
};
