/*
 * Feeds CatalogReader short texts and checks what it accepts, from single strings and numbers up
 * to a whole catalogue. A reader moves through its text as values are taken, and atEnd tells
 * whether all of it was used. Of the texts to skip, loose and strict reading differ on just one, a
 * list with an empty place. catalog returns the fault as text, empty when there is none.
 */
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
    // 2147483648 is one more than an i32 holds.
    for (const char *json : {"-1", "+1", "2147483648", "x", ""}) {
        i32 value;
        EXPECT_FALSE(CatalogReader(json, CatalogReader::Words::kLoose).number(&value)) << json;
    }
    i32 value;
    // The largest i32 is still accepted, and the comma behind it does no harm.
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
    // The limit is 18 levels, and a plain value counts as one: 17 brackets around a 1 fit, while
    // 18 fit when empty but not around a 1.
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

// What happens to whoever writes one by hand.
TEST(CatalogReader, SaysWhatIsWrongWithACatalogue)
{
    const std::string head = "{\r\n\"schema_version\": 1,\r\n\"locale\": \"ca\",\r\n\"labels\": {\r\n";
    const struct {
        std::string catalog, fault;
    } cases[] = {
        {head + "\"a\": 1,\r\n\"b\": 2}}\r\n", ""},
        {"\xEF\xBB\xBF" + head + "}}", ""},
        {head + "\"a\": 1\r\n\"b\": 2}}", "line 6: can't be read from here on: \"b\": 2}}"},
        {head + "\"a\": 1,\r\n}}", "line 6: can't be read from here on: }}"},
        {head + "\"a\": \"open\r\n}}", "line 5: it ends too early"},
        {head + "\"a\": 1", "line 5: it ends too early"},
        {head + "\"a\": 1,\r\n\"x\": 2}}", "line 6: x can't be used"},
        {"{\"schema_version\": 2}", "line 1: \"schema_version\" isn't 1"},
        {"{\"schema_version\": 1,\n\"locale\": \"es\"}", "line 2: \"locale\" isn't \"ca\""},
        {"{}", "it has no \"schema_version\""},
        {"{\"schema_version\": 1}", "it has no \"locale\""},
        {"{\"schema_version\": 1, \"locale\": \"ca\"}", "it has no \"labels\""},
    };
    for (const auto &c : cases) {
        CatalogReader in(c.catalog, CatalogReader::Words::kLoose);
        // The callback has to take the label's value itself, so it skips before it refuses x; the
        // refusal then gets the line number in front.
        EXPECT_EQ(in.catalog("ca",
                             [&](const std::string &id) {
                                 return in.skip() && (id != "x" || in.refuse(id + " can't be used"));
                             }),
                  c.fault)
            << c.catalog;
    }
}

} // namespace
