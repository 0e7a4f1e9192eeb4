// Four copies of the game in a tag-team room without a server: the online service only brings them together.
#include "tests/net/stun_server.h"
#include "tests/online/online_service.h"
#include "tests/peer/copy.h"
#include "tests/platform/threads.h"

#include <gmock/gmock.h>

#include <regex>
#include <set>

namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

constexpr auto kPress = 40ms; // the game needs about as long for one

class PeerRooms : public testing::Test {
protected:
    void start(const std::string &name, Copy::Environment own = {})
    {
        std::filesystem::create_directories(folder / name);
        own.insert({{"KLW_ONLINE_WORKER", service.url()},
                    {"SSL_CERT_FILE", service.certificate()},
                    {"KLX_SIGNAL_SESSION_DIR", folder / name},
                    {"KLX_LINK_ADDRESS", "127.0.0.1"},
                    {"KLW_STUN_FIRST", stun.place()},
                    {"KLW_STUN_SECOND", stun.place()},
                    {"KLW_STUN_OTHER", stun.place()}});
        players[name] = std::make_unique<Copy>(own);
    }

    // Only he keeps the room at the service. Each copy has stored its account.
    std::string host()
    {
        const auto leases = service.asked("lease");
        for (const auto &[name, player] : players)
            for (const auto &file : std::filesystem::recursive_directory_iterator(folder / name))
                if (std::stringstream text; !leases.empty() && file.is_regular_file()) {
                    text << std::ifstream(file.path()).rdbuf();
                    if (text.str().find(leases[0].player) != std::string::npos)
                        return name;
                }
        return "";
    }

    // As the service hears of it.
    bool fightsIn(u32 epoch)
    {
        const std::string battle = ":tag:" + std::to_string(epoch) + ":";
        return std::ranges::any_of(service.asked("match_report"), [&](const OnlineQuestion &report) {
            return report.arguments.at("match").get<std::string>().find(battle) != std::string::npos;
        });
    }

    // The second fighter of each team must be another one than the first.
    bool choose()
    {
        return comesTrue([this] {
            for (const std::string first = host(); const auto &[name, player] : players)
                if (!first.empty() && name != first)
                    player->press(kPadRight);
            std::this_thread::sleep_for(kPress);
            return fightsIn(1);
        });
    }

    // The host doesn't run, since his stick could choose something else in the menu after the battle. There, the cross
    // is a rematch for him, and a guest leaves with it.
    bool fight(const std::function<bool()> &event, const std::string &crossed = "")
    {
        constexpr PadButton kStrikes[] = {kPadSquare, kPadCircle, kPadSquare};
        const std::string still = host();
        return comesTrue([&] {
            moment++;
            for (u32 habit = 0; const auto &[name, player] : players) {
                const PadButton strike = kStrikes[(moment / 8 + habit++) % std::size(kStrikes)];
                player->press(name == crossed ? kPadCross : strike, name != still && moment % 50 < 30);
            }
            std::this_thread::sleep_for(kPress);
            return event();
        });
    }

    // For those who are still there.
    void expectSameBattles()
    {
        static const std::regex kLine("tag hash: (epoch=\\d+ frame=\\d+) hash=(\\w+)");
        std::map<std::string, std::set<std::string>> hashes; // by their battle and frame
        for (const auto &[name, player] : players) {
            const std::string told = player->kill().errors;
            EXPECT_THAT(told, HasSubstr("the computer plays actor "));
            for (std::sregex_iterator line(told.begin(), told.end(), kLine), end; line != end; ++line)
                hashes[(*line)[1]].insert((*line)[2]);
        }
        EXPECT_GT(hashes.size(), 5u);
        for (const auto &[frame, found] : hashes)
            EXPECT_EQ(found.size(), 1u) << frame;
    }

    OnlineService service;
    StunServer stun;
    const TestFolder folder;
    std::map<std::string, std::unique_ptr<Copy>> players;
    u32 moment = 0;
};

TEST_F(PeerRooms, PlayOnWhenSomebodyIsKilled)
{
    start("host");
    ASSERT_TRUE(comesTrue([this] { return !service.asked("lease").empty(); }));
    for (const char *guest : {"first", "second", "third"})
        start(guest, {{"KLX_TAG_DRAFT_JOIN", "ABC234"}});
    ASSERT_TRUE(choose());
    constexpr u32 kInBattle = 25; // before anybody can be beaten
    ASSERT_TRUE(fight([this] { return moment == kInBattle; }));
    players.erase("third");
    EXPECT_TRUE(fight([this] { return fightsIn(2); }));
    expectSameBattles();
}

TEST_F(PeerRooms, OfAQueuePlayOnWhenSomebodyLeaves)
{
    const Copy::Environment any = {{"KLX_TAG_QUICK_TEST", "1"}, {"KLX_TAG_RESULT_TEST", "h"}};
    for (const char *player : {"first", "second", "third", "fourth"})
        start(player, any);
    ASSERT_TRUE(choose());
    const std::string leaver = host() == "first" ? "second" : "first";
    const auto hasLeft = [this] {
        return std::ranges::any_of(service.asked("leave"),
                                   [](const OnlineQuestion &leave) { return leave.arguments.contains("generation"); });
    };
    ASSERT_TRUE(fight(hasLeft, leaver));
    players.erase(leaver);
    EXPECT_TRUE(fight([this] { return fightsIn(2); }, host()));
    expectSameBattles();
}

TEST_F(PeerRooms, HearThatTheirHostHasEndedHisGame)
{
    start("host", {{"KLX_TAG_TEST_MIN_HUMANS", "2"}, {"KLX_TAG_STICK_AUDIT", "1"}}); // which ends it in the battle
    ASSERT_TRUE(comesTrue([this] { return !service.asked("lease").empty(); }));
    start("guest", {{"KLX_TAG_DRAFT_JOIN", "ABC234"}, {"KLW_A11Y_LOG", folder / "said"}});
    ASSERT_TRUE(choose());
    EXPECT_TRUE(comesTrue([&] { return folder.read("said").find("The lobby is closed.") != std::string::npos; }));
}

} // namespace
