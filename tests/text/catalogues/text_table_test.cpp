/*
 * Checks the translation tables built into the program and the .tsv files they are kept in.
 * Lookups must give the translation or, failing that, the text asked for. Each row of the files
 * must have an English text and two translations with the same directives in the same order.
 */
#include "text/catalogues/text_table.h"

#include "core/files/profile.h"
#include "tests/places.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

TEST(TextTable, FindsTranslationsOrGivesTheTextBack)
{
    EXPECT_STREQ(Texts_Find(kOverlayTexts, "Settings", kSpanish), "Ajustes");
    EXPECT_STREQ(Texts_Find(kOverlayTexts, "Settings", kPortuguese), "Configurações");
    EXPECT_STREQ(Texts_Find(kOverlayTexts, "Settings", kEnglish), "Settings");
    EXPECT_STREQ(Texts_Find(kOverlayTexts, "no such text", kSpanish), "no such text");
}

// What the program fills in, in its order: another one would make it crash in that language only.
static std::string directives(const std::string &text)
{
    // Static, so the pattern is compiled once and not for every cell. "%02d of {name}" gives "%02d
    // {name} ". Flags and widths are part of the match, so they must agree too.
    static const std::regex pattern("%[-+.0-9]*[a-zA-Z%]|\\{[a-z]+\\}");
    std::string found;
    for (std::sregex_iterator i(text.begin(), text.end(), pattern), end; i != end; ++i)
        found += i->str() + ' ';
    return found;
}

TEST(TextTable, TranslationsTakeWhatTheEnglishTextTakes)
{
    const std::filesystem::path folder = std::filesystem::path(kGameProgram).parent_path() / "translations";
    i32 rows = 0;
    for (const auto &entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".tsv")
            continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            if (line.empty() || line.starts_with('#'))
                continue;
            std::vector<std::string> columns;
            std::istringstream parts(line);
            for (std::string part; std::getline(parts, part, '\t');)
                columns.push_back(part);
            // The cells are indexed below, so a wrong count ends the test here. An empty last cell
            // also fails, since getline yields nothing after the final tab.
            ASSERT_EQ(columns.size(), 3U) << entry.path() << ": " << line;
            EXPECT_EQ(directives(columns[0]), directives(columns[1])) << line;
            EXPECT_EQ(directives(columns[0]), directives(columns[2])) << line;
            rows++;
        }
    }
    // Without this the test would pass on a folder with no tables in it.
    EXPECT_GT(rows, 300);
}
