#include "net/spectators.h"

#include "net/match/match.h"
#include "net/spectators/watching.h"
#include "tests/net/players.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <future>
#include <random>

namespace {

using namespace std::chrono_literals;

class MatchLog : public testing::Test {
protected:
    MatchLog() { MatchLog_Clear(); }

    // Pads that change now and then.
    static std::vector<MatchBlank> record(u32 count)
    {
        std::mt19937 random(3);
        std::vector<MatchBlank> blanks(count, {{kNeutralPad, kNeutralPad}});
        for (u32 i = 1; i < count; i++) {
            blanks[i] = blanks[i - 1];
            if (random() % 5 == 0)
                blanks[i].pads[random() % 2].leftX = static_cast<u8>(random());
        }
        return blanks;
    }

    static bool isSame(const MatchBlank &a, const MatchBlank &b) { return !std::memcmp(&a, &b, sizeof a); }
};

TEST_F(MatchLog, ComesBackFromItsPackets)
{
    const std::vector<MatchBlank> match = record(3000);
    std::vector<std::vector<u8>> streams;
    std::vector<u32> counts;
    for (const MatchBlank &blank : match)
        MatchLog_Append(blank);
    for (u32 sent = 0; sent < match.size(); sent += counts.back()) {
        u8 stream[WatchDataPacket::kMostStream];
        const CodedBlanks coded = MatchLog_Encode(sent, stream);
        ASSERT_GT(coded.count, 0u);
        streams.emplace_back(stream, stream + coded.length);
        counts.push_back(coded.count);
    }
    EXPECT_LT(streams.size(), 20u);

    MatchLog_Clear();
    for (std::size_t i = 0, first = 0; i < streams.size(); first += counts[i++]) {
        MatchLog_Decode(static_cast<u32>(first), counts[i], streams[i]);
        MatchLog_Decode(static_cast<u32>(first), counts[i], streams[i]); // twice does no harm
    }
    ASSERT_EQ(MatchLog_Length(), match.size());
    for (u32 i = 0; i < match.size(); i++)
        ASSERT_TRUE(isSame(MatchLog_Get(i), match[i])) << i;
}

TEST_F(MatchLog, TakesOfADamagedStreamWhatComesBefore)
{
    std::vector<u8> whole(37);
    whole[0] = 3;
    const struct {
        std::vector<u8> behind;
        u32 blanks;
    } cases[] = {{{0x81}, 3}, {{0x81, 0}, 3}, {{0x80, 4, 0x80}, 2}, {{1, 0, 0}, 1}, {{0xFF}, 100}};
    for (const auto &c : cases) {
        MatchLog_Clear();
        std::vector<u8> stream = whole;
        stream.insert(stream.end(), c.behind.begin(), c.behind.end());
        MatchLog_Decode(0, 100, stream);
        EXPECT_EQ(MatchLog_Length(), c.blanks);
    }
    for (const u8 first : {0x80, 1, 2, 0}) {
        MatchLog_Clear();
        whole[0] = first;
        MatchLog_Decode(0, 100, whole);
        EXPECT_EQ(MatchLog_Length(), 0u);
    }
}

// He comes when the match is on, and must see the same battle.
TEST(Spectators, SeeWhatThePlayersSee)
{
    const TestFolder folder;
    BadNetwork network({.loss = 10, .doubled = 5, .fastest = 1ms, .slowest = 5ms});
    const TwoCopies copies = {.environment = {{"KLW_NET_SCRIPT", writeFight(folder / "script")},
                                              {"KLW_NET_SESSION", "1"},
                                              {"KLW_NET_ROLLBACK", "8"}},
                              .port = freePort(),
                              .until = "vb    4500 "};
    auto watching = std::async(std::launch::async, [&] {
        return watch(copies, {{"KLW_NET_NAME", "Cid"}}, "check values compared", network);
    });
    const auto [host, joiner] = play(copies, network);
    const NetCopy spectator = watching.get();
    EXPECT_GT(expectSameBattles(host, spectator), 300) << spectator.run.errors;
    EXPECT_TRUE(spectator.said(", 0 differed")) << spectator.run.errors;
    EXPECT_TRUE(joiner.said("1 watching this match, the first Cid")) << joiner.run.errors;
}

} // namespace
