#include "text/catalogues/catalog_reader.h"

#include <gtest/gtest.h>

namespace {

TEST(CatalogReader, StringsFollowJsonsRules)
{
    struct Case {
        const char *json;
        const char *text; // null: not a string
    };
    const Case cases[] = {
        {" \r\n\t\"plain ñ\"", "plain ñ"},
        {R"("\"\\\/\b\f\n\r\t")", "\"\\/\b\f\n\r\t"},
        {R"("\u0041\u00f1\u20AC")", "Añ€"},
        {R"("\ud83d\uDE00")", "😀"},
        {R"("\u0000")", nullptr},
        {R"("\ude00")", nullptr},
        {R"("\ud83d")", nullptr},
        {R"("\ud83d\u0041")", nullptr},
        {R"("\u12g4")", nullptr},
        {R"("\u123)", nullptr},
        {R"("\x")", nullptr},
        {"\"a\tb\"", nullptr},
        {R"("open)", nullptr},
        {R"("open\)", nullptr},
        {"word", nullptr},
    };
    for (const Case &c : cases) {
        CatalogReader in(c.json, CatalogReader::Words::kLoose);
        std::string text;
        ASSERT_EQ(in.string(&text), c.text != nullptr) << c.json;
        if (c.text) {
            EXPECT_EQ(text, c.text);
            EXPECT_TRUE(in.atEnd());
        }
    }
}

TEST(CatalogReader, NumbersHaveNoSignAndFit)
{
    for (const char *json : {"-1", "+1", "2147483648", "x", ""}) {
        i32 value;
        EXPECT_FALSE(CatalogReader(json, CatalogReader::Words::kLoose).number(&value)) << json;
    }
    i32 value;
    EXPECT_TRUE(CatalogReader(" 2147483647,", CatalogReader::Words::kLoose).number(&value));
    EXPECT_EQ(value, INT32_MAX);
}

std::string nested(i32 levels, const std::string &inside)
{
    return std::string(levels, '[') + inside + std::string(levels, ']');
}

TEST(CatalogReader, SkipsWhatItDoesNotKnow)
{
    struct Case {
        std::string json;
        bool skipped;
        bool skippedStrictly;
    };
    const Case cases[] = {
        {R"({"a": [1, true, {"b": "]"}], "c": {}})", true, true},
        {nested(17, "1"), true, true},
        {nested(18, ""), true, true},
        {nested(18, "1"), false, false},
        {"[1,,2]", true, false},
        {"[1 2]", false, false},
        {R"({"a" 1})", false, false},
        {R"({1: 1})", false, false},
        {"[1", false, false},
    };
    for (const Case &c : cases) {
        CatalogReader loose(c.json, CatalogReader::Words::kLoose);
        EXPECT_EQ(loose.skip() && loose.atEnd(), c.skipped) << c.json;
        CatalogReader strict(c.json, CatalogReader::Words::kStrict);
        EXPECT_EQ(strict.skip() && strict.atEnd(), c.skippedStrictly) << c.json;
    }
}

} // namespace
