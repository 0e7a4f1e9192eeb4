/*
 * Checks js_asset on documents that online::parse has read. It has to find a file by its name and
 * pass on only a sound size and digest. For any other document the fields stay empty, whether the
 * text is cut off, nested too deeply or valid JSON of the wrong shape.
 */
#include "online/update/release_files.h"

#include <gtest/gtest.h>

namespace {

TEST(ReleaseFiles, OnlyWholeDigestsCount)
{
    const std::string digest(64, 'A');
    const online::json release = online::parse(
        R"({"assets":[{"name":"other","size":1},{"name":"one","size":12,"digest":"sha256:)" + digest +
        R"(","browser_download_url":"https://x/y"},{"name":"two","size":-3,"digest":"sha512:)" + digest + R"("}]})");
    const UpdateAsset one = js_asset(release, "one"), two = js_asset(release, "two");
    EXPECT_EQ(one.url, "https://x/y");
    EXPECT_EQ(one.size, 12);
    EXPECT_EQ(one.sha256, digest);
    EXPECT_EQ(two.size, 0);
    // This is 2 to the power of 63, one more than a signed 64-bit number can hold. It must not
    // turn negative on the way.
    EXPECT_GT(js_asset(online::parse(R"({"assets":[{"name":"one","size":9223372036854775808}]})"), "one").size, 0);
    EXPECT_EQ(two.sha256, "");
    EXPECT_EQ(js_asset(release, "three").url, "");
}

TEST(ReleaseFiles, CutAndHostileDocumentsHaveNone)
{
    const std::string whole = R"({"assets":[{"name":"one","browser_download_url":"https://x/y"}]})";
    // Without its last brace the text is no valid JSON, so every shorter piece has to give
    // nothing.
    for (std::size_t size = 0; size < whole.size(); size++)
        EXPECT_EQ(js_asset(online::parse(whole.substr(0, size)), "one").url, "") << size;
    // All of these are valid JSON, with the wrong kind of value at the top, as the list, as an
    // entry or as a name.
    for (const char *text : {"[]", "7", R"({"assets":7})", R"({"assets":[7,null,[],{"name":7}]})"})
        EXPECT_EQ(js_asset(online::parse(text), "one").url, "") << text;
    EXPECT_EQ(js_asset(online::parse("{\"assets\":" + std::string(4 << 20, '[')), "one").url, "");
}

} // namespace
