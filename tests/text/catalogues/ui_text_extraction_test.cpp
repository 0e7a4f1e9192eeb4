/*
 * Tests how catalogues of the game's texts are made from the archives of two discs. The fixture
 * points the program at a data folder, where tests write small archives under the names the
 * extraction looks for. American texts give the English catalogue; the European disc's English
 * copy is compared with them before its other languages are used. Files that already exist decide
 * whether anything is written.
 */
#include "text/catalogues/ui_text_extraction.h"

#include "text/catalogues/text_lines.h"

#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/platform/threads.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::string bytes(const Bytes &file)
{
    return {reinterpret_cast<const char *>(file.data()), file.size()};
}

class Extraction : public testing::Test {
protected:
    Extraction() { setenv("KLW_DATA", (folder / "data").c_str(), 1); }

    void writeArchiveFile(const std::string &disc, i32 number, const Bytes &file)
    {
        char name[40];
        std::snprintf(name, sizeof(name), "data/%s/%05d.bin", disc.c_str(), number);
        folder.write(name, bytes(file));
    }

    // Every archive with texts, on both discs. The texts are those of `line`, which is asked for a language from 0
    // (English) on, an archive and a line.
    template <class Line>
    void writeDiscs(Line line)
    {
        // Visits archive 5, then 448 to 478, then 560 to 609. That makes 1 + 31 + 50 = 82 archives
        // of two lines each, the 164 lines that the messages below mention.
        for (i32 number = 5; number < 610; number = number == 5 ? 448 : number == 478 ? 560 : number + 1) {
            const auto table = [&](i32 language) {
                const std::u16string first = line(language, number, 0), second = line(language, number, 1);
                return writeTextTable({first, second});
            };
            writeArchiveFile("zuq3us1", number, table(0));
            for (i32 language = 0; language < 5; language++) {
                // The European disc holds five copies of each block, one block of languages after
                // another. Archive 448 is at 451 in English and at 482 in language 1; archive 609
                // in language 4 is at 609 + 96 + 200 = 905, the highest number.
                const i32 copy = number == 5    ? 5 + language
                                 : number < 479 ? number + 3 + 31 * language
                                                : number + 96 + 50 * language;
                writeArchiveFile("zuq3eu1", copy, table(language));
            }
        }
    }
    std::string catalog(const std::string &locale) { return "texts/translations/ui/" + locale + ".json"; }

    // Must be declared before `texts`, whose initial value is built from it.
    TestFolder folder;
    std::string texts = folder / "texts";
};

TEST_F(Extraction, LinesAreFoundInNestedAndPackedArchives)
{
    const Bytes inner = writeTextTable({u"\uFEFFinner 0", u"\uFEFFinner 1"});
    Bytes loneHalf = writeText(u"\uFEFF?");
    // Replaces the question mark, at byte 2 after the mark, with the second half of a surrogate
    // pair. Such a text isn't valid UTF-16 and must be skipped.
    loneHalf.set(2, u16{0xDC00});
    // Begins with the mark like a text but has no terminating zero, so it must not be read past
    // its end or taken as a line.
    const Bytes noEnd = Bytes().u32s({0x0041FEFF, 0x00410041, 0x00410041, 0x00410041});
    writeArchiveFile("zuq3us1", 448,
                     writeArchive({writeText(u"\uFEFFfirst"), pack(inner), Bytes().zeros(40), loneHalf,
                                   writeText(u"\uFEFF"), noEnd, writeArchive({inner})}));
    writeArchiveFile("zuq3us1", 5, pack(writeTextTable({u"\uFEFFpacked"})));

    std::vector<TextLine> lines;
    EXPECT_FALSE(Text_Collect(folder / "data", TextDisc::kAmerican, &lines)); // most archives are missing
    const std::string archive = "zuq3us1/00448/";
    // A text is numbered by its place from 0, a nested archive by its place from 1. The packed
    // table at place 1 is therefore "2/", and the last entry, at place 6, is "7/" with its inner
    // table as "1/". The last member counts the texts directly in the same table: the outer one
    // has two, "first" and the empty one.
    EXPECT_THAT(lines, ElementsAre(TextLine{"zuq3us1/00005/0", u"packed", 1}, TextLine{archive + "0", u"first", 2},
                                   TextLine{archive + "2/0", u"inner 0", 2}, TextLine{archive + "2/1", u"inner 1", 2},
                                   TextLine{archive + "4", u"", 2}, TextLine{archive + "7/1/0", u"inner 0", 2},
                                   TextLine{archive + "7/1/1", u"inner 1", 2}));
}

TEST_F(Extraction, TheEnglishCatalogueIsMadeOnceInTheBackground)
{
    // An extracted catalogue of an older version is replaced, unlike a file from somebody else.
    folder.write(catalog("en"), R"({"source": "extracted USA game text, version 2"})");
    writeArchiveFile("zuq3us1", 448, writeTextTable({u"\uFEFF\"a\\\t😀", u"\uFEFFñ"}));
    UiText_ExtractOnStartup(texts.c_str());
    const std::string wanted = R"({
  "schema_version": 1,
  "labels_version": 1,
  "translation_version": 1,
  "locale": "en",
  "name": "English",
  "source": "extracted USA game text, version 3",
  "labels": {
    "zuq3us1/00448/0": {"original": "\"a\\\u0009😀", "text": "\"a\\\u0009😀"},
    "zuq3us1/00448/1": {"original": "ñ", "text": "ñ"}
  },
  "labels_count": 2
}
)";
    // The file is written on another thread, so this waits for it. The comparison is repeated
    // below to show the difference if the wait runs out.
    comesTrue([&] { return folder.read(catalog("en")) == wanted; });
    EXPECT_EQ(folder.read(catalog("en")), wanted);
}

TEST_F(Extraction, AnotherEnglishCatalogueIsLeftAlone)
{
    folder.write(catalog("en"), "mine");
    writeArchiveFile("zuq3us1", 448, writeTextTable({u"\uFEFFa"}));
    UiText_ExtractOnStartup(texts.c_str());
    // When nothing should happen there is no event to wait for, so the thread is given a moment in
    // which it could have overwritten the file.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(folder.read(catalog("en")), "mine");
}

std::u16string europeanLine(i32 language, i32 number, i32 line)
{
    const std::u16string text = u"\uFEFFline " + std::u16string(1, static_cast<char16_t>('0' + line));
    return language && number != 5 ? text + static_cast<char16_t>('0' + language) : text;
}

TEST_F(Extraction, TheEuropeanDiscGivesItsLanguages)
{
    char message[300];
    EXPECT_EQ(UiText_EuropeanOnStartup(texts.c_str(), message, sizeof(message)), 0);
    writeDiscs(europeanLine);
    // A line that the European disc words anew counts as the same while its table is as long.
    writeArchiveFile("zuq3eu1", 450 + 3, writeTextTable({u"\uFEFFline 0", u"\uFEFFreworded"}));
    // Here the English copy has three lines against two on the American disc, so places no longer
    // correspond. Together with the two lines of archive 5, which are the same in every language,
    // this leaves 3 of the 164 lines untranslated.
    writeArchiveFile("zuq3eu1", 451 + 3, writeTextTable({u"\uFEFFline 0", u"\uFEFFinserted", u"\uFEFFline 1"}));
    folder.write(catalog("de"), "mine");
    testing::internal::CaptureStderr();
    // Four languages are possible, but the German file already exists and is kept, so three are
    // made.
    EXPECT_EQ(UiText_EuropeanOnStartup(texts.c_str(), message, sizeof(message)), 3);
    EXPECT_STREQ(message, "3 languages made");
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("/ui/es.json, 161 of 164 lines translated\n"));
    EXPECT_THAT(folder.read(catalog("es")),
                HasSubstr(R"("zuq3us1/00609/1": {"original": "line 1", "text": "line 11"})"));
    EXPECT_THAT(folder.read(catalog("it")),
                HasSubstr(R"("zuq3us1/00448/0": {"original": "line 0", "text": "line 04"})"));
    EXPECT_THAT(folder.read(catalog("fr")), HasSubstr("\"name\": \"Français\""));
    EXPECT_EQ(folder.read(catalog("de")), "mine");
    // All catalogues exist by now, so there is nothing to do and the earlier message is cleared.
    EXPECT_EQ(UiText_EuropeanOnStartup(texts.c_str(), message, sizeof(message)), 0);
    EXPECT_STREQ(message, "");
}

TEST_F(Extraction, ADiscThatDoesNotFitGivesNothing)
{
    writeDiscs(europeanLine);
    const std::string root = folder / "data";
    char message[300];
    // Besides the result, checks that a failure leaves no catalogue behind, and returns the
    // message.
    const auto failure = [&] {
        EXPECT_EQ(UiText_EuropeanOnStartup(texts.c_str(), message, sizeof(message)), -1);
        EXPECT_FALSE(folder.has(catalog("es")));
        return std::string(message);
    };
    std::filesystem::remove(root + "/zuq3us1/00470.bin");
    EXPECT_EQ(failure(), "the USA disc's menu archives cannot be read from " + root + "/zuq3us1");

    // Another edition, whose English copy reads differently in more than three lines of ten.
    writeDiscs([](i32, i32 number, i32 line) { return europeanLine(0, number, line); });
    // These are the English copies of archives 448 to 478. Their 31 tables make 62 differing
    // lines, which leaves 102 of 164, or about 62 percent, below the seven in ten that are needed.
    for (i32 number = 451; number < 482; number++)
        writeArchiveFile("zuq3eu1", number, writeTextTable({u"\uFEFFother", u"\uFEFFtexts"}));
    EXPECT_EQ(failure(), "the archives in " + root + "/zuq3eu1 do not match the USA disc's (102 of 164 lines)");

    const std::string incomplete = "the European disc's archives in " + root +
                                   "/zuq3eu1 are incomplete or damaged; import the European disc again to add mode and "
                                   "story text";
    folder.write("data/zuq3eu1/00905.bin", "");
    // The English copies still differ here, so a damaged or missing archive is reported ahead of
    // the mismatch.
    EXPECT_EQ(failure(), incomplete);
    std::filesystem::remove(root + "/zuq3eu1/00905.bin");
    EXPECT_EQ(failure(), incomplete);
}

} // namespace
