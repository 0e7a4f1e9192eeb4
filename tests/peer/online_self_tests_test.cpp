// The game's own checks of battles that two machines play together.
#include "tests/peer/copy.h"
#include "tests/peer/room_service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

using testing::Each;
using testing::HasSubstr;

namespace {

// Two copies of the game play one battle, and environment variables tell them how. run() starts
// the host, waits until the service knows a room code, starts the guest with that code and returns
// what both wrote to their error output, where the tests look for result lines.
class OnlineSelfTests : public testing::Test {
protected:
    Copy::Environment member(const Copy::Environment &test, const std::string &code) const
    {
        // insert() leaves keys alone that are already there, so what a test sets itself wins over
        // these defaults.
        Copy::Environment own = test;
        own.insert({{"KLX_TAG_SERVER", service.lineAddress()},
                    {"KLX_LINK_ADDRESS", "127.0.0.1"},
                    {"KLX_TAG_CPU_TEST", "1"},
                    {"KLX_TAG_TEST_MIN_HUMANS", "2"},
                    {"KLX_TAG_LONG_VIDEO", "1"}, // with these fighters, and no time limit
                    {"KLX_TAG_TEST_ROSTER", "5,0,114,10"},
                    {"KLX_TEST_STAGE", "1"},
                    {"KLX_TAG_ONLINE_RESULT_TEST", ""},
                    {"KLX_TAG_RESULT_TEST", ""}});
        if (!code.empty())
            own["KLX_TAG_DRAFT_JOIN"] = code;
        return own;
    }

    // Two copies fight until they end. Returns what they have said.
    std::vector<std::string> run(const Copy::Environment &test)
    {
        service.followsInputs = true;
        // As coop_scene.cpp wants them.
        const std::string rules = folder_.write("settings", "tag_hp11_max=60000\ntag_combat11=287894\n"
                                                            "tag_fusion_seconds=60\ntag_revive_team1=1\n"
                                                            "tag_revive_seconds=5\n");
        Copy::Environment hosts = member(test, "");
        // run() names this file to the host but not to the guest.
        hosts["KLW_SETTINGS"] = rules;
        Copy host(hosts);
        // An ASSERT can't stand in a function that returns a value. If no code comes, the test is
        // marked as failed, but the guest still starts, without a code to join with.
        EXPECT_TRUE(comesTrue([this] { return !service.firstCode().empty(); }));
        Copy guest(member(test, service.firstCode()));
        const bool haveEnded = comesTrue([&] { return host.hasEnded() && guest.hasEnded(); });
        std::vector<std::string> said;
        for (Copy *copy : {&host, &guest}) {
            // Unless both have ended, both are killed, so that their output can still be shown and
            // returned. The host comes first: said[0] is his, said[1] the guest's.
            const ProgramRun run = haveEnded ? copy->getRun() : copy->kill();
            EXPECT_EQ(run.exitCode, 0) << run.errors;
            said.push_back(run.errors);
        }
        return said;
    }

    RoomService service;

private:
    const TestFolder folder_;
};

class PlayersOfATeam : public OnlineSelfTests, public testing::WithParamInterface<const char *> {};

TEST_P(PlayersOfATeam, ActTogether)
{
    EXPECT_THAT(run({{"KLX_TAG_COOP_TEST", GetParam()}}), Each(HasSubstr("tag online coop result: PASS")));
}

// A joint attack, a fusion that the host steers, a revival, a fusion that the guest steers, and cameras.
INSTANTIATE_TEST_SUITE_P(Case, PlayersOfATeam, testing::Values("1", "2", "3", "4", "5"),
                         [](const auto &test) { return std::string(test.param); });

// Gives whole lines in their order, so that two results can be compared as sequences. Without a
// match the result is empty.
std::vector<std::string> linesWith(const std::string &text, const std::string &piece)
{
    std::vector<std::string> found;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
        if (line.find(piece) != line.npos)
            found.push_back(line);
    return found;
}

TEST_F(OnlineSelfTests, RulesAndInputAreTheSameForAll)
{
    // Separate bits, which add up to 2 + 8 + 16 = 26. The service gets this number, and both
    // copies get it as the text "26".
    constexpr u32 kReferee = 2, kDestroysStages = 8, kNoFormsInFirstTeam = 16;
    constexpr u32 kRules = kReferee | kDestroysStages | kNoFormsInFirstTeam;
    service.battleRules = kRules;
    const std::vector<std::string> said = run(
        {{"KLX_TAG_NET_RULE_TEST", std::to_string(kRules)}, {"KLX_TAG_INPUT_AUDIT", "1"}, {"KLX_TAG_HIT_REPRO", "2"}});
    EXPECT_THAT(said, Each(HasSubstr("tag net rules result: PASS")));
    EXPECT_THAT(said, Each(HasSubstr("hit online repro: recovered")));
    const std::vector<std::string> inputs = linesWith(said[0], "tag delivered input");
    // Two empty lists would also be equal, so the comparison below means something only with
    // enough lines.
    EXPECT_GT(inputs.size(), 900u);
    EXPECT_EQ(inputs, linesWith(said[1], "tag delivered input"));
}

} // namespace
