// What the matchmaking service gets to see: signatures, and requests by the curl program.
#include "core/version.h"
#include "net/matchmaking/service.h"
#include "net/matchmaking/signing.h"
#include "tests/net/match_service.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>

#include <ctime>

namespace {

using testing::HasSubstr;

// The signed text joins with bars what Sign_Request takes, in the same order: method, path,
// release, time and, for the body, 64 hex digits, the length of a SHA-256 digest.
TEST(SignedRequests, TheSelfTestShowsWhatIsSigned)
{
    const ProgramRun run =
        runProgram({.program = kGame, .environment = {{"KLW_SIGN_TEST", "1"}, {"KLW_DATA", kSampleData}}});
    EXPECT_EQ(run.exitCode, 0);
    // Both digests are another implementation's.
    EXPECT_EQ(
        run.output,
        "sign: sha256(abc) ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad\n"
        "sign: text "
        "KLW-SIGN-1|POST|/v1/quick|134|1791900000|893a2fd1a953d800df5c609bc8c208c5a5b9f4340eacb491fe2fb301fc7ee1c4\n"
        "sign: dummy key d1c97d1db7a03674d138c0abce6f54537dd4cff7793857b3865d5c4c07ff3db2\n"
        "sign: build key none\n");
}

TEST(SignedRequests, TheSelfTestAsksOnlyAServiceOnThisMachine)
{
    MatchService service;
    const std::pair<std::string, i32> services[] = {
        {service.url(), 0}, {"http://127.0.0.1.example.invalid", 1}, {"https://match.invalid", 1}, {"", 1}};
    for (const auto &[address, exitCode] : services) {
        const ProgramRun run = runProgram(
            {.program = kGame,
             .environment = {{"KLW_DATA", kSampleData}, {"KLW_SIGN_TEST", "post"}, {"KLW_MATCH_URL", address}}});
        EXPECT_EQ(run.exitCode, exitCode) << address;
        EXPECT_THAT(run.output, HasSubstr(exitCode ? "does not name this computer, nothing sent\n"
                                                   : "sign: post {\"latest\":139,"));
    }
    // Refused addresses must not lead to a request, so the service has heard from the first run
    // alone.
    EXPECT_EQ(service.asked("hello").size(), 1u);
}

TEST(SignedRequests, AWrongClockIsSetRightOnce)
{
    constexpr i64 kServiceTime = 1'900'000'000;
    gSigningKey = "key";
    // The server refuses with its own time until a request is signed within a minute of it. Both
    // answers are 403, so only the text "right" shows that the second request carried the
    // service's time. This needs a machine whose own clock is at least a minute away from
    // 1900000000.
    WebServer server([](WebClient &client) {
        const WebRequest &request = client.request();
        const i64 time = std::stoll(request.headers.at("x-klw-time"));
        const bool isRight = std::abs(time - kServiceTime) < 60;
        const auto signature = Sign_Request("POST", "/v1/hello", kRelease, time, request.body);
        EXPECT_EQ(request.headers.at("x-klw-sign"), signature);
        EXPECT_EQ(request.headers.at("x-klw-release"), std::to_string(kRelease));
        client.answer(403, isRight ? "right" : "{\"error\":\"build key\",\"why\":\"time\",\"now\":1900000000}");
    });
    setenv("KLW_MATCH_URL", server.url().c_str(), 1);
    EXPECT_EQ(http_post("hello", "{}"), "right");
    EXPECT_EQ(server.requests().size(), 2u);
    EXPECT_EQ(Match_Refusal(kAskQuick, "{\"error\":\"build key\",\"why\":\"time\"}"),
              "This computer's clock is wrong: set its date and time, then try again.");
}

TEST(MatchRequests, TheCurlProgramAsksWhenTheLibraryGetsNothing)
{
    // The library gets an empty body, the curl program its own body back. To curl "-d @x" could
    // look like an option with a file name, so the echo shows that it went through as plain text.
    WebServer server([](WebClient &client) {
        const bool isProgram = client.request().headers.at("user-agent").starts_with("curl/");
        client.answer(200, isProgram ? client.request().body : "");
    });
    setenv("KLW_MATCH_URL", server.url().c_str(), 1);
    EXPECT_EQ(http_post("host", "{\"name\":\"-d @x\"}"), "{\"name\":\"-d @x\"}");
    EXPECT_EQ(server.requests().size(), 2u);
}

TEST(MatchRequests, OnlyTheCurlProgramAsksWhenItIsWanted)
{
    MatchService service;
    setenv("KLW_MATCH_URL", service.url().c_str(), 1);
    setenv("KLW_MATCH_CURL", "1", 1);
    EXPECT_THAT(http_post("hello", "{\"rel\":139}"), HasSubstr("\"latest\":139"));
    // This service answers the library just as well, so a second question would mean that both had
    // asked.
    EXPECT_EQ(service.asked("hello").size(), 1u);
}

} // namespace
