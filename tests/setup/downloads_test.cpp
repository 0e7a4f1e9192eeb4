#include "platform/file.h"
#include "setup/install/downloads.h"
#include "tests/places.h"
#include "tests/setup/lines.h"
#include "tests/setup/pack_service.h"
#include "tests/setup/raised.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

constexpr char kSpanishPack[] = "spanish-w93rev2.klxlang";

std::string publishedFile(const std::string &name)
{
    return File_ReadWhole((std::string(kReleaseFolder) + "/" + name).c_str()).value();
}

class Downloads : public testing::Test {
protected:
    Downloads() { beginRun(); }
    bool isCacheEmpty() const { return std::filesystem::is_empty(folder / "qvo/setup/cache"); }

    PackService &service = PackService::start();
    const TestFolder folder;
    const std::string root = folder.path() / "";
};

TEST_F(Downloads, APackIsLoadedOnceAndMustBeRight)
{
    const std::string path = download_language(root, false);
    EXPECT_EQ(File_ReadWhole(path.c_str()), publishedFile(kSpanishPack));
    const std::vector<std::string> lines = takeLines();
    EXPECT_THAT(std::vector(lines.begin(), lines.begin() + 3),
                ElementsAre("@package 0", "@activity download", "@package 0"));
    EXPECT_THAT(std::vector(lines.end() - 3, lines.end()),
                ElementsAre("@activity verify-package", "@package 65", "@package 65"));
    EXPECT_THAT(service.takeRequests(), ElementsAre(kSpanishPack));

    EXPECT_EQ(download_language(root, false), path);
    EXPECT_THAT(service.takeRequests(), IsEmpty());

    std::string damaged = publishedFile(kSpanishPack);
    damaged[100]++;
    ASSERT_TRUE(File_Replace(path.c_str(), damaged));
    EXPECT_EQ(download_language(root, false), path);
    EXPECT_EQ(File_ReadWhole(path.c_str()), publishedFile(kSpanishPack));
}

TEST_F(Downloads, AFailureLeavesNothingBehind)
{
    const std::string right = publishedFile(kSpanishPack);
    const struct {
        PackService::Answer answer;
        std::string reason;
    } cases[] = {
        {[](WebClient &client) { client.answer(404, ""); }, "PUBLIC_DOWNLOAD_FAILED: curl: (22) "},
        {[&](WebClient &client) { client.answer(200, right.substr(1)); }, "PUBLIC_DOWNLOAD_FAILED"},
        {[&](WebClient &client) { client.answer(200, std::string(right.size(), 'x')); }, "LANGUAGE_VERIFY_FAILED"},
        {[](WebClient &client) { client.answer(302, "", "Location: http://127.0.0.1:1/\r\n"); },
         "PUBLIC_DOWNLOAD_FAILED: curl: (1) "},
        {[](WebClient &client) { // without an end
             client.write("HTTP/1.1 200 OK\r\n\r\n");
             while (client.write(std::string(1 << 20, 'x'))) {
             }
         },
         "PUBLIC_DOWNLOAD_FAILED"},
    };
    for (const auto &c : cases) {
        service.answer(kSpanishPack, c.answer);
        EXPECT_THAT(reasonOf([this] { download_language(root, false); }), StartsWith(c.reason));
        EXPECT_TRUE(isCacheEmpty()) << c.reason;
    }
    const std::string path = getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    EXPECT_EQ(reasonOf([this] { download_language(root, false); }), "PUBLIC_DOWNLOAD_TOOL_MISSING");
    setenv("PATH", path.c_str(), 1);
}

TEST_F(Downloads, CancellingEndsTheDownloader)
{
    service.answer(kSpanishPack, [](WebClient &client) {
        client.write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
        Progress_SetCancelled(true);
        client.read(); // until the other side has gone
        Progress_SetCancelled(false);
    });
    EXPECT_EQ(reasonOf([this] { download_language(root, false); }), "INSTALL_CANCELLED");
    EXPECT_TRUE(isCacheEmpty());
}

TEST_F(Downloads, TexturesComeInTwoPieces)
{
    const std::string second = kTexturePieces[1].name;
    service.answer(second, [](WebClient &client) { client.answer(200, std::string(kTexturePieces[1].size, 'x')); });
    EXPECT_EQ(reasonOf([this] { download_optional(root, false); }), "LANGUAGE_VERIFY_FAILED");
    EXPECT_TRUE(isCacheEmpty());

    service.answer(second, {});
    takeLines();
    const std::string path = download_optional(root, false);
    EXPECT_EQ(File_ReadWhole(path.c_str()), publishedFile(kTexturePieces[0].name) + publishedFile(second));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "qvo/setup/cache"), {}), 1);

    // The bar goes on from piece to piece.
    i32 percent = 0;
    for (const std::string &line : takeLines()) {
        if (!line.starts_with("@package "))
            continue;
        const i32 next = std::stoi(line.substr(std::strlen("@package ")));
        EXPECT_GE(next, percent);
        percent = next;
    }
    EXPECT_EQ(percent, 65);
}

} // namespace
