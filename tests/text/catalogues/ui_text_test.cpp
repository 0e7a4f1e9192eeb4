/*
 * Tests the translation of the game's UTF-16 texts while it runs. Each test writes a Spanish
 * catalogue, loads it and asks for texts either by content alone or together with the table they
 * stand in. Texts carry a byte order mark in memory but not in the catalogue, and one without the
 * mark is left as it is. Where no single translation can be told, the text comes back unchanged.
 */
#include "text/catalogues/ui_text.h"

#include "tests/disc/archive.h"
#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using namespace std::string_literals;

class UiText : public testing::Test {
protected:
    i32 load(const std::string &content)
    {
        folder.write("translations/ui/es.json", content);
        return UiText_Load(folder.path().c_str(), "es");
    }
    i32 load(const CatalogLabels &labels) { return load(writeCatalog("es", labels)); }

    TestFolder folder;
};

// Copies the result into a string for comparison. A null pointer can't become a string, so the
// tests for null call the function itself.
std::u16string translated(const std::u16string &text)
{
    return UiText_TranslateString(text.c_str());
}

std::u16string translatedLine(const Bytes &table, i32 index, const std::u16string &text)
{
    return UiText_TranslateLine(table.data(), index, text.c_str());
}

TEST_F(UiText, ATextIsTranslatedByItsContent)
{
    ASSERT_EQ(load({{"a/0", {"Yes", "Sí"}},
                    {"a/1", {"😀 \"x\"\n", "ñ😀"}},
                    {"a/2", {"Stay", ""}},
                    {"b/0", {"Fall", "Otoño"}},
                    {"b/1", {"Fall", "Caída"}}}),
              1);
    EXPECT_EQ(translated(u"\uFEFFYes"), u"\uFEFFSí");
    EXPECT_EQ(translated(u"\uFEFF😀 \"x\"\n"), u"\uFEFFñ😀");
    EXPECT_EQ(translated(u"Yes"), u"Yes");
    EXPECT_EQ(translated(u"\uFEFFNo"), u"\uFEFFNo");
    // "Fall" has two different translations and the content alone can't decide between them, so it
    // stays English.
    EXPECT_EQ(translated(u"\uFEFFFall"), u"\uFEFFFall");
    EXPECT_EQ(UiText_TranslateString(nullptr), nullptr);

    const char16_t *yes = UiText_TranslateString(u"\uFEFFYes");
    // A text that is already translated gives back the same pointer, so translating twice does no
    // harm.
    EXPECT_EQ(UiText_TranslateString(yes), yes);
    // The address of a translation must fit into 32 bits.
    EXPECT_LT(reinterpret_cast<u64>(yes), 1ull << 32);
    const char16_t *stay = u"\uFEFFStay";
    EXPECT_EQ(UiText_TranslateString(stay), stay);
}

TEST_F(UiText, ATableTellsWhichTranslationOfALineIsMeant)
{
    ASSERT_EQ(load({{"seasons/0", {"Spring", "Primavera"}},
                    {"seasons/1", {"Fall", "Otoño"}},
                    {"moves/0", {"Fall", "Caída"}},
                    {"moves/1", {"Rise", "Subida"}},
                    {"left/0", {"Row", "Fila"}},
                    {"right/0", {"Row", "Remar"}},
                    {"gap/1", {"Gap", "Hueco"}}}),
              1);
    const Bytes seasons = writeTextTable({u"\uFEFFSpring", u"\uFEFFFall"});
    const Bytes moves = writeTextTable({u"\uFEFFFall", u"\uFEFFRise"});
    // No table of the catalogue has these two lines in this order. "Rise" is still translated
    // because it has only one meaning, while "Fall" remains ambiguous.
    const Bytes other = writeTextTable({u"\uFEFFRise", u"\uFEFFFall"});
    EXPECT_EQ(translatedLine(seasons, 1, u"\uFEFFFall"), u"\uFEFFOtoño");
    EXPECT_EQ(translatedLine(moves, 0, u"\uFEFFFall"), u"\uFEFFCaída");
    EXPECT_EQ(translatedLine(other, 0, u"\uFEFFRise"), u"\uFEFFSubida");
    EXPECT_EQ(translatedLine(other, 1, u"\uFEFFFall"), u"\uFEFFFall");
    // Two catalogue tables match this one and disagree, so not even the table settles it.
    EXPECT_EQ(translatedLine(writeTextTable({u"\uFEFFRow"}), 0, u"\uFEFFRow"), u"\uFEFFRow");
    EXPECT_EQ(translatedLine(writeArchive({writeText(u"unmarked"), writeText(u"\uFEFFGap")}), 1, u"\uFEFFGap"),
              u"\uFEFFHueco");
    // A negative index gives the text back without a search. An index past the end, 2 in a table
    // of two, still finds the translation by content.
    EXPECT_EQ(translatedLine(seasons, -1, u"\uFEFFRise"), u"\uFEFFRise");
    EXPECT_EQ(translatedLine(seasons, 2, u"\uFEFFRise"), u"\uFEFFSubida");
    EXPECT_EQ(UiText_TranslateLine(nullptr, 0, nullptr), nullptr);
}

TEST_F(UiText, AMisspelledLineIsMendedInAnyCase)
{
    // Works before any catalogue is loaded, and afterwards with one that doesn't have the line.
    EXPECT_EQ(translated(u"\uFEFFLa Barrara a Superar"), u"\uFEFFLa Barrera a Superar");
    ASSERT_EQ(load({{"a/0", {"Yes", "Sí"}}}), 1);
    EXPECT_EQ(translated(u"\uFEFFLa Barrara a Superar"), u"\uFEFFLa Barrera a Superar");
}

TEST_F(UiText, ACatalogueWithoutTranslationsLoadsNothing)
{
    // Rows whose text is empty or equal to the original translate nothing, but the file is valid
    // and the result is 1. A missing file or a locale that isn't a plain code gives 0.
    EXPECT_EQ(load({{"a/0", {"Yes", "Yes"}}, {"a/1", {"No", ""}}}), 1);
    EXPECT_EQ(translated(u"\uFEFFYes"), u"\uFEFFYes");
    EXPECT_EQ(UiText_Load(folder.path().c_str(), "fr"), 0);
    EXPECT_EQ(UiText_Load(folder.path().c_str(), "../es"), 0);
}

TEST_F(UiText, ABadCatalogueIsRefusedWithAReason)
{
    const std::string head = R"({"schema_version": 1, "locale": "es", "labels": {)";
    // Unlike writeCatalog, this escapes nothing, so broken bytes and JSON escapes reach the file
    // just as they are given.
    const auto row = [](const std::string &id, const std::string &original, const std::string &text = "x") {
        return '"' + id + R"(": {"original": ")" + original + R"(", "text": ")" + text + "\"}";
    };
    // The cases go from the frame of the file to its ids, then to encoding and length. An id needs
    // a table name and a line number below 16384, and may occur once. The byte sequences are an
    // overlong form, a surrogate, a value above U+10FFFF and a character cut short. An original of
    // 4095 letters or a text of 4096 is one too long.
    const std::string bad[] = {
        "{}",
        head + "}}",
        head + row("a/0", "b") + "}} x",
        head + row("a/0", "b") + ", " + row("a/0", "c") + "}}",
        head + row("a", "b") + "}}",
        head + row("/0", "b") + "}}",
        head + row("a/", "b") + "}}",
        head + row("a/0x", "b") + "}}",
        head + row("a/-1", "b") + "}}",
        head + row("a/16384", "b") + "}}",
        head + row("a/0", R"(b\uFEFF)") + "}}",
        head + row("a/0", "\xC0\xAF") + "}}",
        head + row("a/0", "\xED\xA0\x80") + "}}",
        head + row("a/0", "\xF4\x90\x80\x80") + "}}",
        head + row("a/0", "\xE2\x82") + "}}",
        head + row("a/0", "b", "\xFF") + "}}",
        head + row("a/0", std::string(4095, 'a')) + "}}",
        head + row("a/0", "b", std::string(4096, 'a')) + "}}",
    };
    for (const std::string &content : bad) {
        testing::internal::CaptureStderr();
        EXPECT_EQ(load(content), 0) << content.substr(0, 100);
        // The second "klw: " begins the line with the reason, so a refusal without one fails.
        EXPECT_THAT(testing::internal::GetCapturedStderr(),
                    testing::StartsWith("klw: invalid UI translation catalog: " + folder / "translations/ui/es.json" +
                                        "\nklw: "));
    }
    testing::internal::CaptureStderr();
    load(head + row("a/0", "year", "a\xF1o") + "}}");
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("a/0 isn't UTF-8"));
    // The longest row that is accepted: 4094 letters in the original and 4095 in the text.
    EXPECT_EQ(load(head + row("a/0", std::string(4094, 'a'), std::string(4095, 'b')) + "}}"), 1);
    EXPECT_EQ(translated(u"\uFEFF" + std::u16string(4094, 'a')), u"\uFEFF" + std::u16string(4095, 'b'));
}

} // namespace
