/*
 * Checks that the second way of fetching keeps the same rules as the first: certificates, size
 * limits, no redirects and no half-written files. The server answers the first request after each
 * reset of isSecond_ with 503 and serves the later ones by their path, so whatever arrives has
 * come the second way.
 */
#include "online/fetch.h"

#include "tests/platform/web_server.h"

#include <gtest/gtest.h>

#include <atomic>

namespace {

// Refuses each address at first, so that the second way has to be taken.
class SecondWay : public testing::Test {
protected:
    void serve(WebClient &client)
    {
        const std::string &path = client.request().path;
        // The exchange marks the first request and tells it apart in one step, even if requests
        // come on several threads.
        if (!isSecond_.exchange(true))
            client.answer(503, "busy");
        else if (path == "/moved")
            client.answer(302, "", "Location: " + elsewhere_.url() + "\r\n");
        else if (path != "/endless")
            client.answer(200, std::string(1000, 'x'));
        else if (client.write("HTTP/1.1 200 OK\r\n\r\n"))
            while (client.write(std::string(100'000, 'x'))) {
            }
    }

    std::optional<std::string> get(const std::string &path, i64 limit = 1000)
    {
        isSecond_ = false;
        return http_get(server_.url(path), limit);
    }

    const TestCertificate certificate_;
    std::atomic<bool> isSecond_;
    // Declared before server_, whose handler uses it, and so destroyed after it.
    WebServer elsewhere_{[](WebClient &client) { client.answer(200, "open"); }};
    WebServer server_{[this](WebClient &client) { serve(client); }, &certificate_};
};

TEST_F(SecondWay, IsAsCarefulAsTheFirst)
{
    EXPECT_FALSE(get("/text")) << "without the certificate";
    certificate_.trust();
    EXPECT_EQ(get("/text"), std::string(1000, 'x'));
    // The text has 1000 bytes: a limit of 1000 lets it through, 999 doesn't.
    EXPECT_FALSE(get("/text", 999));
    EXPECT_FALSE(get("/endless"));
    EXPECT_FALSE(get("/moved"));
    EXPECT_TRUE(elsewhere_.requests().empty());
    // Request 0 got the 503, request 1 is the second way's.
    EXPECT_EQ(server_.requests().at(1).headers.at("user-agent"), "Klexane");
}

TEST_F(SecondWay, AFileIsThereWholeOrNotAtAll)
{
    certificate_.trust();
    const TestFolder folder;
    EXPECT_TRUE(Http_GetFile(server_.url("/file"), folder / "file", 1000));
    EXPECT_EQ(folder.read("file"), std::string(1000, 'x'));
    // Http_GetFile doesn't go through get, which would reset this.
    isSecond_ = false;
    EXPECT_FALSE(Http_GetFile(server_.url("/endless"), folder / "file", 1000));
    // The whole file from before is gone too, so a failure never leaves old content that looks
    // new.
    EXPECT_FALSE(folder.has("file"));
}

TEST(Fetch, OnlyWebAddressesAreAsked)
{
    const TestFolder folder;
    const std::string file = folder.write("file", "secret");
    // The curl program would take -K for the option that names a configuration file, so an address
    // must not pass as an option.
    for (const std::string &address : {"file://" + file, "-K" + file, std::string("ftp://127.0.0.1/")})
        EXPECT_FALSE(http_get(address, 1000)) << address;
}

} // namespace
