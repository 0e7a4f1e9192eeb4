/*
 * Checks that translation files in a folder replace the game's spoken texts, and that UTF-16 texts
 * become clean UTF-8 for speech. Translations_Load comes first, since both the lookups and the
 * conversion use what it has read.
 */
#include "speech/translations.h"

#include "speech/speech.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// The question marks would show up in the length if the terminator were missing.
std::string convert(const char16_t *text, i32 size = 256)
{
    std::string out(static_cast<std::size_t>(size), '?');
    const i32 length = PortA11y_Utf8(out.data(), size, text);
    EXPECT_EQ(std::string(out.c_str()).size(), length);
    return out.c_str();
}

TEST(SpeechTranslations, PlayersCanCorrectThem)
{
    const TestFolder folder;
    // A key, a tab and the text make a line; the space before one tab spoils that line. A tilde
    // marks a word to replace within texts.
    folder.write("a11y_es.txt", "\xEF\xBB\xBF# comments are left out\r\n"
                                "76813002d9c586bf\tMenu\r\n"         // Main Menu
                                "7920481d4b1557ba\t%s: miembro %d\n" // Member %d: %s
                                "5f2e1e7562d63eba \tno table line\n" // "Member %d: "
                                "af640e4c86024182\tEse\xC3\xB1\n"    // S
                                "~Sr.\tSenor\n~\tnothing\n");
    // This file wins over the first for the same key, and its line needs no line end.
    folder.write("a11y_es_own.txt", "76813002d9c586bf\tMen\xC3\xBA principal");
    Translations_Load(folder / "", "es");

    EXPECT_STREQ(PortA11y_Tr("Main Menu"), "Men\xC3\xBA principal");
    EXPECT_STREQ(PortA11y_TrSense("screen", "Main Menu"), "Men\xC3\xBA principal");
    EXPECT_STREQ(PortA11y_Tr("Member %d: %s"), "Member %d: %s"); // its arguments would be mixed up
    EXPECT_STREQ(PortA11y_Tr("Member %d: "), "Member %d: ");

    EXPECT_EQ(convert(u"\uFEFF  A\n B  "), "A B");
    // "Sr." goes with its dot, "Sr!" matches without one, and "Srs" is another word.
    EXPECT_EQ(convert(u"Sr. Srs, der Sr!"), "Senor Srs, der Senor!");
    EXPECT_EQ(convert(u"S"), "Ese\xC3\xB1");
    // Four bytes fit beside the terminator, but "Ese" and the two-byte letter need five.
    EXPECT_EQ(convert(u"S", 5), "Ese"); // no half characters
    EXPECT_EQ(convert(u"\U0001F600\xD800x"), "\xF0\x9F\x98\x80x");
}

} // namespace
