/*
 * Checks the functions that read a release document straight from its text. js_get cuts out the
 * value of a member, js_string decodes such a value if it is a string, and js_asset gathers what
 * the document says about one file. Whatever is absent, cut off or of the wrong kind has to come
 * out as empty or zero.
 */
#include "online/update/release_document.h"

#include <gtest/gtest.h>

namespace {

TEST(ReleaseDocument, MembersAreFoundByTheirWholeName)
{
    // The nested "key" comes first and has to be skipped, and the bracket in quotes must not end
    // the list.
    const std::string document = R"( {"keys": {"key": 1}, "list" : [ {}, "]", [1, 2 ], null ], "key" : "here"} )";
    EXPECT_EQ(js_string(js_get(document, "key")), "here");
    EXPECT_TRUE(js_get(document, "ke").empty());
    EXPECT_TRUE(js_get("{}", "key").empty());
    EXPECT_FALSE(js_string(js_get(document, "list")));
}

TEST(ReleaseDocument, StringsAreDecoded)
{
    // Half of a surrogate pair becomes U+FFFD, and the character after it stays. The last "A" is a
    // literal of its own, or it would count as a digit of \xBD.
    const struct {
        const char *text, *meaning;
    } cases[] = {
        {R"("a\"\\\/\n\t")", "a\"\\/\n\t"},
        {R"("\u0041\u00e9\u20AC")", "A\xC3\xA9\xE2\x82\xAC"},
        {R"("\ud83d\ude00")", "\xF0\x9F\x98\x80"},
        {R"("\udc00!\ud83dx\ud83d\u0041")", "\xEF\xBF\xBD!\xEF\xBF\xBDx\xEF\xBF\xBD"
                                            "A"},
        {R"("cut o)", "cut o"},
        {R"("cut \u12)", "cut \xEF\xBF\xBD"},
        {R"("cut \)", "cut "},
    };
    for (const auto &c : cases)
        EXPECT_EQ(js_string(c.text), c.meaning) << c.text;
}

TEST(ReleaseDocument, CutAndHostileOnesHaveNothing)
{
    // Four million open brackets would exhaust the stack of a reader that calls itself for each
    // level.
    const std::string deep = "{\"a\":" + std::string(4 << 20, '['), document = R"({"a":[1,{"b":"c"}],"key":1})";
    EXPECT_TRUE(js_get(deep, "key").empty());
    // The longest piece ends just before the colon of "key", so the name is there but has no value
    // yet.
    for (std::size_t size = 0; size < document.find("key") + 5; size++)
        EXPECT_TRUE(js_get(std::string_view(document).substr(0, size), "key").empty()) << size;
}

TEST(ReleaseDocument, OnlyWholeDigestsCount)
{
    const std::string digest(64, 'A');
    const std::string document = R"({"assets":[{"name":"other","size":1},{"name":"one","size":12,"digest":"sha256:)" +
                                 digest + R"(","browser_download_url":"https://x/y"},{"name":"two","size":-3,)" +
                                 R"("digest":"sha512:)" + digest + R"("}]})";
    const UpdateAsset one = js_asset(document, "one"), two = js_asset(document, "two");
    EXPECT_EQ(one.url, "https://x/y");
    EXPECT_EQ(one.size, 12);
    EXPECT_EQ(one.sha256, digest);
    // A negative size counts as 0, and a digest of another kind than sha256 as none.
    EXPECT_EQ(two.size, 0);
    EXPECT_EQ(two.sha256, "");
    EXPECT_EQ(js_asset(document, "three").url, "");
}

} // namespace
