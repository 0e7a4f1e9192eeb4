// Matches from a lobby and back, between copies of the program.
#include "core/input/pad_record.h"
#include "tests/net/bad_network.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <future>
#include <vector>

namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ContainsRegex;
using testing::HasSubstr;

constexpr char kClosed[] = "klw: lobby: The lobby was closed by its owner.";

struct Copy {
    std::string name;
    std::string script;     // KLW_LOBBY_DO
    std::string until;      // it is killed when it has said this
    std::string again = {}; // the script of its second start, if it has one, which ends with the lobby
};

// Both players press the same button again and again, which chooses the first fighters. Then only player 1 fights.
void writePads(const std::string &path)
{
    constexpr i32 kBattle = 2600, kWon = 4300;
    std::ofstream file(path, std::ios::binary);
    for (i32 blank = 0; blank < kWon; blank++) {
        PadRecord pads[2] = {kNeutralPad, kNeutralPad};
        if (blank < kBattle && blank % 40 < 4)
            pads[0].buttons = pads[1].buttons = static_cast<u16>(~kPadCross);
        else if (blank >= kBattle && blank % 8 < 4)
            pads[0].buttons = static_cast<u16>(~kPadTriangle);
        file.write(reinterpret_cast<const char *>(pads), sizeof pads);
    }
}

// The first one owns the lobby, and the others join it in this order.
class LobbyMatch : public testing::Test {
protected:
    std::vector<std::string> play(const std::vector<Copy> &copies, const std::string &lobby = {})
    {
        writePads(folder_ / "pads");
        const u16 port = freePort();
        std::vector<std::future<std::string>> runs;
        for (const Copy &copy : copies) {
            const bool isOwner = runs.empty();
            const std::string place = isOwner ? "lobby:" + std::to_string(port)
                                              : "lobbyjoin:127.0.0.1:" + std::to_string(network_.doorTo(port));
            const std::string own = folder_.write(copy.name + "/name", copy.name);
            ProgramStart start = {.program = kGame,
                                  .environment = {{"KLW_LOBBY", place},
                                                  {"KLW_LOBBY_DO", copy.script},
                                                  {"KLW_NET_NAME", copy.name},
                                                  {"KLW_NET_SCRIPT", folder_ / "pads"},
                                                  {"KLW_DATA", kSampleData},
                                                  {"KLW_SAVES", own + "-saves"},
                                                  {"KLW_SETTINGS", own + "-settings"},
                                                  {"KLW_GS", "none"},
                                                  {"KLX_RENDER_TEST", "1"},
                                                  {"KLW_NOSOUND", "1"},
                                                  {"KLW_MODS_SETTINGS", ""}},
                                  .folder = folder_ / copy.name,
                                  .until = copy.until};
            if (!lobby.empty())
                start.environment[lobby] = "1";
            runs.push_back(std::async(std::launch::async, runOften, start, copy.again));
        }
        std::vector<std::string> said;
        for (auto &run : runs)
            said.push_back(run.get());
        return said;
    }

    static std::string runOften(ProgramStart start, const std::string &again)
    {
        std::string said = runProgram(start).errors;
        start.until = kClosed;
        start.environment["KLW_LOBBY_DO"] = again;
        return again.empty() ? said : said + runProgram(start).errors;
    }

    const TestFolder folder_;
    BadNetwork network_{{.loss = 10, .doubled = 5, .fastest = 1ms, .slowest = 4ms}};
};

constexpr char kInBattle[] = "0:waitmatch|0:waitseq -1|0:waitseq 3|0:ready"; // not in the title's demonstration

// The owner watches. By getting ready one member tells him of the battle, and the other one of the second match.
const std::vector<Copy> kThree = {
    {"Ann", "0:wait 3|0:move 0 2|0:start|0:waitready 1|0:back|0:waitlobby|1:start|0:waitready 2|0:quit", {}},
    {"Bob", kInBattle, kClosed},
    {"Cy", "0:waitmatch|0:waitlobby|0:waitmatch|0:ready", kClosed}};

TEST_F(LobbyMatch, TwoMembersPlayAndComeBack)
{
    const auto said = play(kThree);
    for (const i32 member : {1, 2}) {
        EXPECT_THAT(said[member], HasSubstr("klw: net: Back to the lobby"));
        EXPECT_THAT(said[member], HasSubstr(kClosed));
    }
    // Who hears it first leaves the match, which the other may hear before the owner's reason.
    EXPECT_THAT(said[1] + said[2], HasSubstr("Back to the lobby: The owner went back to the lobby."));
    EXPECT_THAT(said[2], HasSubstr("klw: lobby: match 2: "));
}

TEST_F(LobbyMatch, GoesThroughTheOwnerWhenThePlayersDontReachEachOther)
{
    const auto said = play(kThree, "KLX_LOBBY_TEST_NO_DIRECT");
    EXPECT_THAT(said[1] + said[2], HasSubstr("match 1 using lobby owner after direct peer timeout"));
    EXPECT_THAT(said[1], HasSubstr("klw: lobby: test: ready")) << "in the battle";
    EXPECT_THAT(said[2], HasSubstr("Back to the lobby: The owner went back to the lobby."));
}

TEST_F(LobbyMatch, AKilledPlayerLeavesTheOthersTheirLobby)
{
    const auto said = play({{"Ann", "0:wait 2|0:start|0:waitmatch|0:waitlobby|0:quit", {}},
                            {"Bob", kInBattle, "klw: lobby: test: ready"}});
    EXPECT_THAT(said[0], HasSubstr("The connection to the other player was lost."));
    EXPECT_THAT(said[0], HasSubstr("match 1 is over: back to the lobby"));
    EXPECT_THAT(said[0], HasSubstr("the lobby is closed for everyone"));
}

// Two members play, once they surely have their tokens. Ann watches, and so does the last one, through her.
constexpr char kTournament[] = "0:rule 5 1|0:rule 6 1|0:move 0 2|0:tour|2:next|0:waitmatch|";

TEST_F(LobbyMatch, ATournamentHasAChampion)
{
    const auto said =
        play({{"Ann", std::string("0:wait 4|") + kTournament + "0:waitseq -1|0:waitseq 5|5:back|0:waittour|1:quit", {}},
              {"Bob", "", kClosed},
              {"Cy", "", kClosed},
              {"Dee", "", kClosed}},
             "KLW_TEST_SPEC_APART");
    EXPECT_THAT(said[0], HasSubstr(" is the champion!"));
    for (const i32 member : {1, 2, 3})
        EXPECT_THAT(said[member], HasSubstr("tournament 1: over, 2 entrants, bracket of 2, champion "));
    // Both were told that their games had gone wrong. Only the member may begin anew: the match needs its owner.
    EXPECT_THAT(said,
                Contains(ContainsRegex("[1-9][0-9][0-9] check values compared with the host's, 1 differed")).Times(1));
    EXPECT_THAT(said,
                Contains(ContainsRegex("[1-9][0-9][0-9] check values compared with the host's, 0 differed")).Times(1));
}

// He gets ready when he is back, and the owner starts the match again.
TEST_F(LobbyMatch, AKilledEntrantComesBack)
{
    const std::string thenAgain = "0:waitlobby|0:waitready 1|0:next|0:waitmatch|0:waitseq -1|0:waitseq 3|0:quit";
    const auto said = play({{"Ann", std::string("0:wait 3|") + kTournament + thenAgain, {}},
                            {"Bob", "0:waitmatch|0:waitseq -1|0:waitseq 3", "test: waitseq 3", "0:wait 3|0:ready"},
                            {"Cy", "", kClosed}});
    EXPECT_THAT(said[0], HasSubstr("Bob is back in the tournament"));
    EXPECT_THAT(said[1], HasSubstr("klw: lobby: match 2: "));
}

TEST_F(LobbyMatch, AKilledOwnerLeavesHisMembersTheirGame)
{
    const std::string thenAtHome = "|0:waitseq -1|0:quit";
    const auto said = play({{"Ann", std::string("0:wait 2|0:start|") + kInBattle, "klw: lobby: test: ready"},
                            {"Bob", kInBattle + thenAtHome, {}}});
    EXPECT_THAT(said[1], HasSubstr("The connection to the other player was lost."));
    EXPECT_THAT(said[1], HasSubstr("this game leaves the lobby"));
}

} // namespace
