// What the service is told of battles.
#include "battle/sequence.h"
#include "online/ranked_match.h"
#include "online/rooms/state.h"
#include "peer/tag/room.h"
#include "tests/battle/battle_setup.h"
#include "tests/online/played_service.h"
#include "tests/platform/threads.h"

#include <gmock/gmock.h>

namespace {

using nlohmann::json;

constexpr i32 kPreparing = 1, kFighting = 3, kOver = 5;

class Observers : public BattleSetupTest {
protected:
    Observers()
    {
        setUp(0);
        // Static, so that the pointer stays good for as long as a test runs; the destructor takes
        // it back, or later tests would find a sequence that isn't theirs.
        static BtlSeqWork sequence;
        gBtlSeq = &sequence;
        online::state.isActive = true;
        online::state.room = {{"generation", "g-1"}};
    }
    ~Observers() override { gBtlSeq = nullptr; }

    static void observe(i32 battle, i32 result = 0, u32 blank = 0, u32 confirmed = 0)
    {
        // The second name ends in a byte that isn't UTF-8. JSON can't carry it, so the report must
        // show U+FFFD in its place.
        Port_OnlineDuelObserve(battle, result, blank, confirmed, 0, 0xFFFFFFFF, "Ann", "B\xFF");
    }

    json nextReport()
    {
        json report;
        // Each try overwrites report, with null while nothing waits, so after success it holds the
        // payload that was taken. The answer then closes the job.
        EXPECT_TRUE(comesTrue([&] { return !(report = service.take("match_report")).is_null(); }));
        service.answerLast({{"state", "recorded"}});
        return report;
    }

    PlayedService service;
};

TEST_F(Observers, ReportEachBattleOfADuel)
{
    observe(kPreparing);
    observe(kFighting);
    const json start = nextReport();
    EXPECT_EQ(start, json({{"match", "g-1:-1:1"},
                           {"generation", "g-1"},
                           {"mode", "duel"},
                           {"char_a", 10},
                           {"char_b", 11},
                           {"names_a", json::array({"Ann"})},
                           {"names_b", json::array({"B\uFFFD"})}}));

    // A result counts once it has stayed, and both have confirmed it.
    observe(kOver, 2, 90, 90);
    // The result changes from 2 to 1 at blank 100, so 119 is 19 blanks after the change and 120 is
    // 20. The last step here has the blanks but is confirmed only to 101; the call after the loop
    // differs from it by one more confirmed blank.
    for (const auto &[blank, confirmed] : {std::pair(100u, 100u), {119u, 119u}, {120u, 101u}})
        observe(kOver, 1, blank, confirmed);
    observe(kOver, 1, 120, 102);
    const json end = nextReport();
    EXPECT_EQ(end["match"], start["match"]);
    EXPECT_EQ(end["outcome"], 0);

    // Preparing again begins another battle in the same room: the generation stays, and the number
    // at the end of the match goes from 1 to 2.
    observe(kPreparing);
    observe(kFighting);
    EXPECT_EQ(nextReport()["match"], "g-1:-1:2");
}

TEST_F(Observers, LeaveRankedDuelsToTheirOwnReport)
{
    online::state.isRanked = true;
    observe(kFighting);
    EXPECT_EQ(online::state.duelRoster, json({{"char_a", 10}, {"char_b", 11}}));
}

TEST_F(Observers, ReportTeams)
{
    TtRoom room = {};
    room.epoch = 3;
    room.seed = 77;
    // Members 1 to 4 play characters 20 to 23, and the teams alternate 0, 2, 0, 2. Seats 0 and 2
    // thus make side a, seats 1 and 3 side b. The last seat is the computer's, so its peer is
    // reported as 0, not as member 4.
    for (u32 i = 0; i < 4; i++) {
        room.seats[i].member = i + 1;
        room.seats[i].character = static_cast<i32>(i) + 20;
        room.seats[i].team = i % 2 ? 2 : 0;
    }
    room.seats[3].isCpu = 1;
    // Without a generation there is nothing to report, and the same fight seen twice is reported
    // once. Both show in the order of reports: the first one taken is of g-2, and the next one
    // already has the outcome.
    Port_OnlineTagObserve(&room, "{}", kFighting, 0);
    Port_OnlineTagObserve(&room, R"({"generation":"g-2"})", kFighting, 0);
    Port_OnlineTagObserve(&room, R"({"generation":"g-2"})", kFighting, 0);
    EXPECT_EQ(nextReport(), json({{"match", "g-2:tag:3:77"},
                                  {"generation", "g-2"},
                                  {"mode", "tag"},
                                  {"chars_a", {20, 22}},
                                  {"chars_b", {21, 23}},
                                  {"peers_a", {1, 3}},
                                  {"peers_b", {2, 0}},
                                  {"free_for_all", false}}));
    Port_OnlineTagObserve(&room, R"({"generation":"g-2"})", kOver, 2);
    EXPECT_EQ(nextReport()["outcome"], 1);

    room.isFreeForAll = 1;
    // A new epoch makes it another match. The seats keep their teams 0 and 2, yet all four
    // characters must land on side a.
    room.epoch = 4;
    Port_OnlineTagObserve(&room, R"({"generation":"g-2"})", kFighting, 0);
    const json report = nextReport();
    EXPECT_EQ(report["chars_a"].size(), 4);
    EXPECT_EQ(report["chars_b"].size(), 0);
}

} // namespace
