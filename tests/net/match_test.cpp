// Whole matches between two copies of the program.
#include "tests/net/match_service.h"
#include "tests/net/players.h"
#include "tests/net/relay_server.h"
#include "tests/net/two_copies.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <regex>

namespace {

using namespace std::chrono_literals;

// Nothing paces the games, so a short delay is many blanks long.
constexpr BadNetworkLine kBad = {
    .loss = 20, .doubled = 5, .fastest = 1ms, .slowest = 5ms, .silence = 100ms, .hasStranger = true};

// The name becomes part of the test's name, so it may hold only letters, digits and underscores.
struct MatchWay {
    const char *name;
    const char *until;
    std::map<std::string, std::string> environment;
};

class Match : public testing::TestWithParam<MatchWay> {};

// The environment of each way goes to both copies, and the same script with it. The script is
// added here because its path is known only once the folder exists.
TEST_P(Match, IsTheSameForBothOverABadLine)
{
    const TestFolder folder;
    BadNetwork network(kBad);
    TwoCopies copies = {.environment = GetParam().environment, .until = GetParam().until};
    copies.environment["KLW_NET_SCRIPT"] = writeFight(folder / "script");
    const auto [host, joiner] = play(copies, network);
    // The result is the number of blanks found the same in both. The lower limit keeps a match
    // that broke off early from passing.
    EXPECT_GT(expectSameBattles(host, joiner), 1000) << host.run.errors << joiner.run.errors;
}

// A player who has chosen to see battles in another way than the usual one, and has another edition.
TwoCopies::Environment ownView(const TestFolder &folder, const std::string &mod)
{
    // Only the joiner gets this: other data, a changed camera setting and one mod. The battles
    // must still come out the same as the host's, so nothing of the view may reach into them.
    return {{"KLW_DATA", linkOtherLips(folder)},
            {"KLW_SETTINGS", folder.write("settings", "special_move_cameras=0\n")},
            {"KLW_MODS_SETTINGS", folder.write("mods", mod + "=1\n")}};
}

TEST(WholeMatch, HasEverythingAndIsTheSameForBoth)
{
    const TestFolder folder;
    BadNetwork network(kBad);
    const auto [host, joiner] = play({.environment = {{"KLW_NET_SESSION", "1"},
                                                      {"KLW_NET_ROLLBACK", "8"},
                                                      {"KLW_NET_SCRIPT", writeEverything(folder / "script")}},
                                      .joiner = ownView(folder, "modern_camera"),
                                      .until = "vb    7000 ",
                                      .limit = std::chrono::minutes(3)},
                                     network);
    EXPECT_GT(expectSameBattles(host, joiner), 4000) << host.run.errors << joiner.run.errors;
    BattleEvents events{};
    // Counting the host's blanks is enough, since the joiner's have just been compared with them.
    // The limits below show that the script really got to battles, menus, stage changes and
    // transformations, so that the comparison covers them.
    events.add(host.blanks);
    EXPECT_GE(events.battles, 2);
    EXPECT_GE(events.menus, 1);
    EXPECT_GE(events.stageChanges, 1);
    EXPECT_GE(events.transformations, 1);
}

// KLX_MATCH_BLANKS plays for so many blanks of battles, one match after the other, and others with KLX_MATCH_SEED.
TEST(LongMatches, AreTheSameForBoth)
{
    // Without the variable the test is skipped, as its length is up to whoever runs it.
    const char *wanted = std::getenv("KLX_MATCH_BLANKS");
    if (!wanted)
        GTEST_SKIP() << "by hand only";
    i32 blanks = 0;
    BattleEvents events{};
    constexpr const char *kRules[] = {"0x100", "0x101", "0x102"}; // single battles, teams, teams by points
    constexpr const char *kViews[] = {"modern_camera", "split_screen"};
    const char *first = std::getenv("KLX_MATCH_SEED");
    // The seed picks everything about a match, so a failed one can be played again by giving its
    // number as KLX_MATCH_SEED. Seed 1 gives teams, rollback 8, delay 8, a plain fight and
    // split_screen; seed 4 gives teams again, but rollback 0, delay 4 and modern_camera. The
    // script with everything comes at seeds 3, 9, 15 and so on, which are also multiples of three
    // and so have single battles. The loop ends after the match that reaches the wanted blanks, or
    // at the first failure.
    for (u32 seed = first ? static_cast<u32>(std::atoi(first)) : 1; blanks < std::atoi(wanted) && !HasFailure();
         seed++) {
        const TestFolder folder;
        BadNetwork network(kBad, seed);
        const std::string script = folder / "script";
        const auto [host, joiner] = play(
            {.environment = {{"KLW_NET_SESSION", "1"},
                             {"KLW_NET_RULES", kRules[seed % 3]},
                             {"KLW_NET_ROLLBACK", seed % 4 ? "8" : "0"},
                             {"KLW_NET_DELAY", seed % 2 ? "8" : "4"},
                             {"KLW_NET_SCRIPT", seed % 6 == 3 ? writeEverything(script) : writeFight(script, seed)}},
             .joiner = ownView(folder, kViews[seed % 2]),
             .until = "vb   20000 ",
             .limit = std::chrono::minutes(10)},
            network);
        const i32 same = expectSameBattles(host, joiner);
        EXPECT_TRUE(host.said("both at the character select"));
        events.add(host.blanks);
        std::printf("match %u: %d blanks; until now %d battles, %zu fighters, %d transformations, %d stage changes, %d "
                    "menus\n",
                    seed, same, events.battles, events.fighters.size(), events.transformations, events.stageChanges,
                    events.menus);
        // Flushed after each match, so that progress shows during a long run even when the output
        // goes to a file.
        std::fflush(stdout);
        blanks += same;
        if (HasFailure())
            std::fputs((host.run.errors + joiner.run.errors).c_str(), stderr);
    }
}

// Asked as the online menus ask, the two find each other and play, with their services on this machine.
struct Meeting {
    const char *name, *host, *joiner; // in which # is a free port
    bool isRelayed;
};

class Meetings : public testing::TestWithParam<Meeting> {};

TEST_P(Meetings, LeadToAMatch)
{
    const Meeting &meeting = GetParam();
    // One port serves both copies: with 7001 the first meeting becomes "direct:7001" for the host
    // and "direct:localhost:7001" for the joiner.
    const std::string port = std::to_string(freePort());
    const TestFolder folder;
    BadNetwork network;
    StunServer stun;
    RelayServer relay;
    MatchService service;
    // The service offers the relay in every meeting, the direct ones too, so those must do without
    // it by themselves.
    service.setRelay(relay.place());
    TwoCopies copies = {.environment = {{"KLW_STUN_FIRST", stun.place()},
                                        {"KLW_STUN_SECOND", stun.place()},
                                        {"KLW_STUN_OTHER", stun.place()},
                                        {"KLW_MATCH_URL", service.url()},
                                        {"KLW_NET_SCRIPT", writeFight(folder / "script")}},
                        .host = {{"KLW_LOBBY", std::regex_replace(meeting.host, std::regex("#"), port)}},
                        .joiner = {{"KLW_LOBBY", std::regex_replace(meeting.joiner, std::regex("#"), port)}},
                        .until = "vb    2700 "};
    if (meeting.isRelayed)
        copies.environment["KLW_RELAY_ONLY"] = "1";
    const auto [host, joiner] = play(copies, network);
    EXPECT_GT(expectSameBattles(host, joiner), 100) << host.run.errors << joiner.run.errors;
    const std::string way = meeting.isRelayed ? "(through the relay)" : "(directly)";
    EXPECT_TRUE(host.said("the other player is there " + way)) << host.run.errors;
    EXPECT_TRUE(joiner.said("the other player is there " + way)) << joiner.run.errors;
    // The comparison works both ways: a relayed match must send more than 100 packets through the
    // relay, a direct one at most 100.
    EXPECT_EQ(relay.indications + relay.channelPackets > 100, meeting.isRelayed);
}

// ABC234 is the code MatchService gives its first room, and it holds a join back until that room
// is open, so the copies may start in either order. With "quick:S" on both sides, whoever asks
// first opens the room and the other enters it.
constexpr Meeting kMeetings[] = {
    {"ByAddress", "direct:#", "direct:localhost:#", false},
    {"ByCode", "host", "join:ABC234", false},
    {"ByQueue", "quick:S", "quick:S", false},
    {"ThroughTheRelay", "host", "join:ABC234", true},
};

INSTANTIATE_TEST_SUITE_P(Ways, Meetings, testing::ValuesIn(kMeetings),
                         [](const testing::TestParamInfo<Meeting> &way) { return way.param.name; });

// The host's match ends, and the joiner reads why and is back in his own game.
void expectWayBack(const std::string &leaveAfter, const std::string &killedAt, const char *notice)
{
    const TestFolder folder;
    BadNetwork network;
    const std::string pads = PadTape().wait(1000).write(folder / "pads");
    TwoCopies copies = {.environment = {{"KLW_NET_SCRIPT", writeFight(folder / "script")}, {"KLW_PAD_PLAY", pads}},
                        .host = {{"KLW_SESSION_LEAVE", leaveAfter}},
                        .isInProgram = true,
                        .until = killedAt,
                        .joinerUntil = "the recorded input has ended"};
    const auto [host, joiner] = play(copies, network);
    EXPECT_TRUE(joiner.said(notice)) << joiner.run.errors;
    EXPECT_TRUE(joiner.said("the recorded input has ended")) << joiner.run.errors;
}

// It says no goodbye.
TEST(MatchEnd, AfterTheOtherGameWasKilledThePlayersOwnGoesOn)
{
    expectWayBack("0", "vb    2700 ", "The connection to the other player was lost.");
}

TEST(MatchEnd, AfterTheOtherHasLeftThePlayersOwnGoesOn)
{
    // The host leaves after 2700 and then runs on to the end of his own pads. So the joiner must
    // hear of the leaving itself and not of a lost connection, as in the test above.
    expectWayBack("2700", "the recorded input has ended", "The other player left the match.");
}

// The host goes back from the choice of fighters, which ends the match in both games.
TEST(MatchEnd, NobodyIsLeftWhoGoesBackWithTheOther)
{
    constexpr char kEnd[] = "the session has ended";
    const TestFolder folder;
    BadNetwork network;
    PadTape tape;
    // After the first wait come 20 presses with a wait of 60 after each, 1200 in all, so the test
    // does not hang on the exact moment at which the choice of fighters takes one.
    tape.wait(1800);
    for (i32 i = 0; i < 20; i++)
        tape.press(kPadTriangle).wait(60);
    const auto [host, joiner] = play({.environment = {{"KLW_NET_ROLLBACK", "8"},
                                                      {"KLW_NET_SESSION", "1"},
                                                      {"KLW_NET_SCRIPT", tape.write(folder / "script")}},
                                      .until = kEnd},
                                     network);
    // Both games must report the end of the session, and neither may put it down to the other
    // player's leaving, since they went back together.
    for (const NetCopy *copy : {&host, &joiner}) {
        EXPECT_TRUE(copy->said(kEnd)) << copy->run.errors;
        EXPECT_FALSE(copy->said("The other player left the match.")) << copy->run.errors;
    }
}

// The number is right-aligned over eight places, and the spaces must fit: four before 2000, but
// three before the 20000 of LongMatches.
constexpr char kDemoEnds[] = "vb    2000 ", kFightEnds[] = "vb    6000 ";
// The ways called waiting leave KLW_NET_ROLLBACK unset; the others set it to 8 or to auto.
const MatchWay kWays[] = {
    {"PlainWaiting", kDemoEnds, {{"KLW_DEMO", "1"}}},
    {"PlainRollback", kDemoEnds, {{"KLW_DEMO", "1"}, {"KLW_NET_ROLLBACK", "8"}}},
    {"MenuWaiting", kFightEnds, {{"KLW_NET_SESSION", "1"}}},
    {"MenuRollback", kFightEnds, {{"KLW_NET_SESSION", "1"}, {"KLW_NET_ROLLBACK", "8"}}},
    {"MenuAdaptive", kFightEnds, {{"KLW_NET_SESSION", "1"}, {"KLW_NET_ROLLBACK", "auto"}, {"KLW_NET_DELAY", "auto"}}},
};

INSTANTIATE_TEST_SUITE_P(Ways, Match, testing::ValuesIn(kWays),
                         [](const testing::TestParamInfo<MatchWay> &way) { return way.param.name; });

} // namespace
