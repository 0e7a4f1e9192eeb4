// Two copies of the program that meet by the online service, and fight.
#include "tests/net/players.h"
#include "tests/net/stun_server.h"
#include "tests/online/online_service.h"
#include "tests/platform/threads.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using nlohmann::json;

struct OnlineMeeting {
    const char *name, *host, *joiner;
    const char *command; // of the one who opens the room
    const char *until;
};

class OnlineCopies : public testing::Test {
protected:
    // Both copies run in the same environment: the three STUN variables name one local server, and
    // the certificate lets the copies accept the TLS of service_. The joiner is held back until
    // the service has recorded the host's command, so that there is a room to join or a queue to
    // meet in.
    std::pair<NetCopy, NetCopy> meet(const OnlineMeeting &meeting)
    {
        return play({.environment = {{"KLW_STUN_FIRST", stun_.place()},
                                     {"KLW_STUN_SECOND", stun_.place()},
                                     {"KLW_STUN_OTHER", stun_.place()},
                                     {"KLW_ONLINE_WORKER", service_.url()},
                                     {"CURL_CA_BUNDLE", service_.certificate()},
                                     {"KLX_SIGNAL_SESSION_DIR", service_.accounts() / ""},
                                     {"KLX_SIGNAL_DIAGNOSTICS", "1"},
                                     {"KLW_NET_SCRIPT", writeFight(folder_ / "script")}},
                     .host = {{"KLW_LOBBY", meeting.host}, {"KLW_LOBBY_DO", "0:wait 2|0:quit"}},
                     .joiner = {{"KLW_LOBBY", meeting.joiner}},
                     .joinerWaits = [&] { comesTrue([&] { return !service_.asked(meeting.command).empty(); }); },
                     .until = meeting.until},
                    network_);
    }

    OnlineService service_;

private:
    const TestFolder folder_;
    BadNetwork network_;
    StunServer stun_;
};

class OnlineMeetings : public OnlineCopies, public testing::WithParamInterface<OnlineMeeting> {};

TEST_P(OnlineMeetings, LeadToAMatch)
{
    const auto [host, joiner] = meet(GetParam());
    EXPECT_GT(expectSameBattles(host, joiner), 100) << host.run.errors << joiner.run.errors;

    // The room lives on through the match, or nobody would tell of it.
    std::set<std::string> players;
    std::set<json> reports;
    for (const OnlineQuestion &report : service_.asked("match_report")) {
        players.insert(report.player);
        reports.insert(report.arguments);
    }
    // Sets drop repetitions, so a copy that reports twice still counts as one player. Two players
    // with equal arguments give 2 and 1; a difference in a single field would make it 2 and 2.
    EXPECT_EQ(players.size(), 2);
    EXPECT_EQ(reports.size(), 1) << "both say the same";
}

constexpr char kTold[] = "event=reply consumer=5"; // of the match

// The joiner's code is fixed before the room exists, so ByCode relies on the service giving ABC234
// to the room that the host opens. In ByQueue both copies do the same, and the second starts once
// the first has asked for "queue".
constexpr OnlineMeeting kOnlineMeetings[] = {
    {"ByCode", "host", "join:ABC234", "create", kTold},
    {"ByQueue", "quick:S", "quick:S", "queue", kTold},
};

// The names become part of the test names, as in LeadToAMatch/ByCode, so they must be unique and
// hold no spaces.
INSTANTIATE_TEST_SUITE_P(Ways, OnlineMeetings, testing::ValuesIn(kOnlineMeetings),
                         [](const testing::TestParamInfo<OnlineMeeting> &way) { return way.param.name; });

TEST_F(OnlineCopies, FindALobbyByItsCode)
{
    const auto [host, joiner] = meet({"", "lobby", "join:ABC234", "create", "The lobby was closed by its owner."});
    EXPECT_TRUE(joiner.said("The lobby was closed by its owner.")) << joiner.run.errors;
    const std::string owner = service_.asked("create").at(0).player;
    const std::vector<OnlineQuestion> leaving = service_.asked("leave");
    // Only what the player who sent "create" asked is counted; a "leave" from the joiner doesn't
    // help to reach 2.
    EXPECT_EQ(std::ranges::count(leaving, owner, &OnlineQuestion::player), 2) << "the service still has his room";
}

} // namespace
