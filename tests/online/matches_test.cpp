// What the service is told of matches. The test is the service, and steps the thread that tells.
#include "core/start/exit.h"
#include "core/timing.h"
#include "net/match/match.h"
#include "online/matches/ranked_watches.h"
#include "online/matches/watcher.h"
#include "online/ranked_match.h"
#include "tests/online/played_service.h"

using namespace online;

namespace {

constexpr i32 kBefore = 1, kFighting = 3, kEnded = 4;
// These are bits and can be combined: both winners together are 3, a draw, and an aborted match
// may still name a winner.
constexpr i32 kFirstWins = 1, kSecondWins = 2, kAborted = 8;

class Matches : public testing::Test {
protected:
    PlayedService service;

    // Without its thread, the watcher moves only when a test calls step, so what is due can be
    // checked second by second.
    Matches()
    {
        Port_RankedShutdown(); // its thread doesn't begin
        enter("g1", true);
    }

    // Replaces the whole state, so nothing of the last room is left in it. The watches and the
    // service's questions are kept elsewhere and go on, which lets a test follow several matches.
    static void enter(const char *generation, bool isRanked)
    {
        state = DiscoveryState();
        state.isActive = true;
        state.isRanked = isRanked;
        state.isQuick = !isRanked;
        state.content = "00000000000000c0";
        state.request = {{"ruleset", "solo"}};
        state.room = {{"generation", generation}};
        state.duelRoster = {{"char_a", 3}, {"char_b", 5}};
    }

    // Time moves first, then one round of the watcher runs under the lock it needs. With 0 seconds
    // it only takes in answers and does what is already due.
    static void step(u64 seconds = 0)
    {
        Clock_Forward(seconds * 1'000 * kNsPerMs);
        const std::lock_guard guard(lock);
        watchStep();
    }

    // The same blank is given twice, which means that nothing lags behind and the result is
    // certain. Each call moves on by one, so a result repeated over several calls counts as
    // lasting.
    void observe(i32 battle, i32 result = 0, i32 quitter = -1)
    {
        Port_RankedObserve(battle, result, blank, blank, 0, quitter);
        blank++;
    }

    void observeFor(i32 blanks, i32 battle, i32 result, i32 quitter = -1)
    {
        for (i32 i = 0; i < blanks; i++)
            observe(battle, result, quitter);
    }

    // What the match watcher says next, with what is asked of it.
    json beat() { return service.take("ranked_heartbeat"); }

    // Puts the state and both numbers into one value for a single comparison. They stay 0 if there
    // is no settlement.
    static std::pair<i32, std::pair<i32, i32>> settlement()
    {
        i32 total = 0, change = 0;
        const i32 state = Port_RankedTakeSettlement(&total, &change);
        return {state, {total, change}};
    }

    u32 blank = 100;
};

TEST_F(Matches, ReportTheirSettledOutcomeOnce)
{
    observe(kFighting);
    observeFor(15, kEnded, kFirstWins);
    // The match ended 35 blanks ago, but the count starts again with the new winner. Its 20 blanks
    // are one short of the 21 with which the other tests get a report.
    observeFor(20, kEnded, kSecondWins);
    EXPECT_TRUE(service.take("ranked_report").is_null()) << "the outcome has just changed";
    // Either of these would be the missing twenty-first blank. The first doesn't count because the
    // confirmed blank is 25 behind, the second because its fifth argument is 1.
    Port_RankedObserve(kEnded, kSecondWins, blank, blank - 25, 0, -1);
    Port_RankedObserve(kEnded, kSecondWins, blank, blank, 1, -1);
    EXPECT_TRUE(service.take("ranked_report").is_null()) << "it may still change";
    observeFor(40, kEnded, kSecondWins);
    EXPECT_EQ(service.take("ranked_report"),
              json({{"match", "g1"},
                    {"outcome", 1},
                    // Of KLX-RANKED-V1|g1|00000000000000c0|solo|1
                    {"digest", "eba17c5d5befc2deccd20a2c9eccd219d74bc9c23d4478b1f5424c78de956fa0"},
                    {"char_a", 3},
                    {"char_b", 5}}));
    EXPECT_TRUE(service.take("ranked_report").is_null());
    EXPECT_EQ(Port_RankedResult(nullptr, nullptr), kRankedReported);
}

TEST_F(Matches, ShowWhatTheReportWasWorth)
{
    // Numbers from the service are cut to whole ones and kept within 100,000 either way: 16.7
    // becomes 16, and -1e9 becomes -100,000. Without a usable state both are 0.
    const struct {
        json answer;
        i32 state, rating, delta;
    } cases[] = {
        {{{"state", "applied"}, {"rating", 1016}, {"delta", 16.7}}, kRankedApplied, 1016, 16},
        {{{"state", "already_applied"}, {"rating", 200'000}, {"delta", -1e9}}, kRankedApplied, 100'000, -100'000},
        {{{"state", "applied"}, {"under_review", true}}, kRankedUnderReview, 0, 0},
        {{{"state", "disputed"}}, kRankedRefused, 0, 0},
        {{{"error", "BAD_REQUEST"}}, kRankedRefused, 0, 0},
    };
    for (const auto &[answer, expected, rating, delta] : cases) {
        enter("g1", true);
        observe(kFighting);
        observeFor(21, kEnded, kFirstWins);
        // These two errors pass, so the report has to be repeated, but not at once: the next
        // observation brings nothing, the one three seconds later does. Any other error is final,
        // as the last case shows.
        for (const char *passing : {"RATE_LIMITED", "SIGNALING_UNAVAILABLE"}) {
            service.answer("ranked_report", {{"error", passing}});
            observe(kEnded, kFirstWins);
            EXPECT_TRUE(service.take("ranked_report").is_null());
            Clock_Forward(3'000 * kNsPerMs);
            observe(kEnded, kFirstWins);
        }
        service.answer("ranked_report", answer);
        // The answer is taken in even though the next battle is already being prepared.
        observe(kBefore);
        i32 total, change;
        EXPECT_EQ(Port_RankedResult(&total, &change), expected) << answer;
        EXPECT_EQ(total, rating);
        EXPECT_EQ(change, delta);
    }
}

TEST_F(Matches, TellThatBothPlayersAreThere)
{
    observe(kFighting);
    step();
    EXPECT_EQ(beat(), json({{"match", "g1"}, {"char_a", 3}, {"char_b", 5}, {"peer_gone", false}}));
    // Unanswered, the message is repeated after 25 seconds: nothing at 24, the next one at 25.
    step(24);
    EXPECT_TRUE(beat().is_null());
    step(1); // without an answer
    EXPECT_FALSE(beat().is_null());
    service.answerLast({{"state", "waiting"}});
    // Takes in the answer without letting time pass, so the five seconds until the next message
    // begin here: nothing after four, one after five.
    step(0);
    step(4);
    EXPECT_TRUE(beat().is_null());
    step(1);
    EXPECT_FALSE(beat().is_null());

    observeFor(21, kEnded, kFirstWins);
    step(121);
    // Takes and answers what is still due, so that a message left over from before can't be
    // mistaken for a new one below.
    while (!beat().is_null())
        service.answerLast({{"state", "waiting"}});
    step(121);
    EXPECT_TRUE(beat().is_null()) << "two minutes after the match nobody cares";
}

TEST_F(Matches, AreForfeitedByWhoeverQuits)
{
    observe(kFighting);
    step();
    // The heartbeat is answered first, so that the only job left later is the one under test.
    service.answer("ranked_heartbeat", {{"state", "waiting"}});
    step();
    // Nobody is named as the quitter, so the abort alone forfeits nothing and the heartbeats go
    // on.
    observeFor(100, kEnded, kAborted);
    step(5);
    EXPECT_FALSE(beat().is_null()) << "nobody knows who quit";
    service.answerLast({{"state", "waiting"}});
    step();
    observeFor(100, kEnded, kAborted, 1);
    step();
    EXPECT_EQ(service.take("ranked_forfeit"),
              json({{"match", "g1"}, {"char_a", 3}, {"char_b", 5}, {"reason", "local_quit"}}));
    // More blanks, a lost connection and the end of the room's watch could each cause another
    // message. The forfeit is already on its way, so none may follow.
    observeFor(100, kEnded, kAborted, 1);
    Port_RankedDisconnected(0);
    finishRoomWatch();
    step();
    EXPECT_TRUE(signalling::state.jobs.empty()) << "it is told once";

    EXPECT_EQ(settlement().first, 0);
    service.answerLast({{"state", "applied"}, {"rating", 980}, {"delta", -20}});
    step();
    EXPECT_EQ(settlement(), std::pair(1, std::pair(980, -20)));
    // Once the match is settled, its heartbeats end as well.
    step(60);
    EXPECT_TRUE(signalling::state.jobs.empty());
}

TEST_F(Matches, AreSettledWhenTheRivalIsGone)
{
    observe(kFighting);
    step();
    service.answer("ranked_heartbeat", {{"state", "waiting"}});
    step();
    Port_RankedDisconnected(1);
    step();
    EXPECT_EQ(beat()["peer_gone"], true);
    // A change of 1.5 isn't a whole number, so the answer is not taken for a settlement, although
    // its state is applied.
    service.answerLast({{"state", "applied"}, {"rating", 1016}, {"delta", 1.5}});
    step();
    EXPECT_EQ(settlement().first, 0) << "that is no settlement";

    // Five settlements come in before any is fetched. Four are kept and the oldest, that of g2,
    // gives way, so reading begins with 3.
    for (const char *generation : {"g2", "g3", "g4", "g5", "g6"}) {
        enter(generation, true);
        observe(kFighting);
        step();
        const i32 number = generation[1] - '0';
        service.answer("ranked_heartbeat",
                       {{"state", "applied"}, {"rating", number}, {"delta", -number}, {"under_review", number == 6}});
        step();
        Port_RankedDisconnected(1);
    }
    for (const i32 number : {3, 4, 5, 6}) {
        // The first number is 1 for a settlement that was applied and 2 for one under review, here
        // only that of g6.
        EXPECT_EQ(settlement(), std::pair(number == 6 ? 2 : 1, std::pair(number, -number)));
        EXPECT_EQ(settlement().first, 0) << "one after the other";
        // The next settlement is given out only after two seconds, so that each can be seen for a
        // while.
        Clock_Forward(2'000 * kNsPerMs);
    }
    EXPECT_EQ(settlement().first, 0);
}

// Who leaves a match, or loses the connection, ends his session.
TEST_F(Matches, TellWhetherTheRivalVanished)
{
    // The rival is gone if nothing comes from him or if he says that he leaves. If he has lost
    // this side he is still there, and if this side leaves he has done nothing.
    const struct {
        const char *what;
        ByeReason why, heard;
        EndCode end;
        bool isRivalLost;
    } cases[] = {
        {"nothing comes from him", ByeReason::kLost, ByeReason::kNone, kGoesOn, true},
        {"he has left", ByeReason::kNone, ByeReason::kLeft, kPeerLeft, true},
        {"he has lost this side", ByeReason::kNone, ByeReason::kLost, kPeerLeft, false},
        {"this side leaves", ByeReason::kNone, ByeReason::kNone, kGoesOn, false},
    };
    observe(kFighting);
    for (const auto &c : cases) {
        // EXPECT_EXIT runs this in a process of its own, so the changed session and the exit don't
        // touch the next case.
        const auto leave = [&] {
            sNet.byeWhy = c.why;
            sNet.byeHeard = c.heard;
            sNet.end = c.end;
            Port_SessionPoll(); // from now on the program goes on without the session
            // The watcher's last step is done while the program ends. The message goes to the
            // error output because that is where EXPECT_EXIT looks; the dot in its pattern stands
            // for the quotation mark.
            Port_AtExit([] {
                step();
                std::fputs(PlayedService().take("ranked_heartbeat").dump().c_str(), stderr);
            });
            Port_NetLeave();
        };
        EXPECT_EXIT(leave(), testing::ExitedWithCode(0), c.isRivalLost ? "peer_gone.:true" : "peer_gone.:false")
            << c.what;
    }
}

TEST_F(Matches, OfFriendsSayNothingOfTheRankedOneBefore)
{
    observe(kFighting);
    // The ranked room is over before the connection breaks, so the loss belongs to what came after
    // it and must not be told of g1.
    KlxDiscovery_End(state.session);
    Port_RankedDisconnected(1);
    step();
    EXPECT_EQ(beat()["peer_gone"], false);
}

TEST_F(Matches, AreWatchedUpToFour)
{
    // Six entries but five matches, since g1 comes twice. The fifth finds no place, and the
    // repeated g1 must not take a second one.
    for (const char *generation : {"g1", "g2", "g3", "g4", "g5", "g1"}) {
        enter(generation, true);
        observe(kFighting);
    }
    step();
    i32 watched = 0;
    while (!beat().is_null())
        watched++;
    EXPECT_EQ(watched, 4);
}

TEST_F(Matches, KnowWhatTheRivalIsWorth)
{
    state.room["members"] = {{{"name", "Bob"}, {"role", "spectator"}, {"rating", 5u}},
                             {{"name", "Bob"}, {"role", "player"}, {"rating", 12.5}},
                             {{"name", "Bob"}, {"role", "player"}, {"rating", 250'000u}},
                             "Cid",
                             {{"name", "Dan"}, {"role", "player"}, {"rating", 0u}}};
    // The first Bob is a spectator and the second has no whole number, so the third counts,
    // limited to 100,000. Entries that aren't objects, such as Cid, are passed over.
    EXPECT_EQ(Port_RankedRivalPoints("Bob"), 100'000);
    // 0 is a real value here; -1 means that nothing is known.
    EXPECT_EQ(Port_RankedRivalPoints("Dan"), 0);
    EXPECT_EQ(Port_RankedRivalPoints("Cid"), -1);
    EXPECT_EQ(Port_RankedRivalPoints(""), -1);
    state.isRanked = false;
    EXPECT_EQ(Port_RankedRivalPoints("Bob"), -1);
}

class Rocks : public Matches {
protected:
    // Anything but 0 means that the match has a rock to be found. The end of a battle sets it
    // back.
    Rocks() { rankedRockSeed = 7; }

    // Both blanks are the same, so the find is certain at once.
    void find(i32 event) { Port_RankedObserveRock(kFighting, event, blank, blank); }
};

TEST_F(Rocks, AreProvedOnceBothHaveSeenIt)
{
    // The last number is the blank up to which both sides agree. Event 40 gives way to 41 before
    // it is proved. Event 41 is seen at blank 105 while only 104 is agreed, and is proved by the
    // next call, which reaches 105. Event 42 no longer changes what is told.
    Port_RankedObserveRock(kFighting, 40, 100, 99);
    Port_RankedObserveRock(kFighting, 41, 105, 104);
    step();
    EXPECT_TRUE(service.take("ranked_rock").is_null());
    Port_RankedObserveRock(kFighting, 41, 106, 105);
    Port_RankedObserveRock(kFighting, 42, 107, 107);
    step();
    EXPECT_EQ(service.take("ranked_rock"), json({{"match", "g1"}, {"event", 41}}));
    service.answerLast({{"state", "waiting"}});
    step();
    // Waiting is no final answer, so the event is told again three seconds later. BAD_ROCK_EVENT
    // is final, and even a minute brings no repetition.
    step(3);
    EXPECT_FALSE(service.take("ranked_rock").is_null());
    step(20);
    service.answer("ranked_rock", {{"error", "BAD_ROCK_EVENT"}});
    step();
    step(60);
    EXPECT_TRUE(service.take("ranked_rock").is_null());
}

TEST_F(Rocks, OfUnrankedMatchesCountElsewhere)
{
    enter("g1", false);
    find(40);
    step();
    EXPECT_FALSE(service.take("quick_rock").is_null());
    state.isQuick = false;
    // Forgets the find from above, so that silence here is due to the kind of room and not to a
    // rock already told.
    state.rocks = {};
    find(41);
    step();
    EXPECT_TRUE(service.take("quick_rock").is_null()) << "a room among friends has none";
}

TEST_F(Rocks, EndWithTheBattle)
{
    Port_RankedObserveRock(kEnded, 0, blank, blank);
    EXPECT_TRUE(rankedRockSeed);
    // The seed outlasts the end of the battle and is cleared when the next one is prepared, so an
    // event that comes with that call isn't counted.
    Port_RankedObserveRock(kBefore, 40, blank, blank);
    EXPECT_FALSE(rankedRockSeed);
    step();
    EXPECT_TRUE(service.take("ranked_rock").is_null());
}

class MatchReports : public Matches {
protected:
    const json fight = {{"match", "g1:5:1"}, {"char_a", 3}, {"char_b", 5}};

    json report() { return service.take("match_report"); }
};

TEST_F(MatchReports, NameTheFightersThenTheWinner)
{
    queueCharacters(fight);
    // The same match a second time adds no second report.
    queueCharacters(fight);
    step();
    EXPECT_EQ(report(), fight);
    // No result, an aborted match and an unknown match change nothing. Both winners together make
    // a draw, which is outcome 2, and the winner named after it comes too late to replace it.
    finishCharacters("g1:5:1", 0);
    finishCharacters("g1:5:1", kFirstWins | kAborted);
    finishCharacters("g2:5:1", kFirstWins);
    finishCharacters("g1:5:1", kFirstWins | kSecondWins);
    finishCharacters("g1:5:1", kFirstWins);
    // This answers the report that named only the fighters. It must not end the one with the
    // outcome, which has been prepared in the meantime.
    service.answerLast({{"state", "recorded"}});
    step();
    json finished = fight;
    finished["outcome"] = 2;
    finished["digest"] =
        "904080f634f7a6ecf17e8b29d428a9a5146efe891849da269951915d523327fe"; // of KLX-ONLINE-V1|g1:5:1|2
    EXPECT_EQ(report(), finished) << "the old report's answer isn't for this one";
    service.answerLast({{"state", "recorded"}});
    step();
    // A match that has been recorded can't be opened again, however long one waits.
    queueCharacters(fight);
    step(20);
    EXPECT_TRUE(report().is_null());
}

TEST_F(MatchReports, AreRepeatedUntilTheServiceIsContent)
{
    queueCharacters(fight);
    step();
    EXPECT_FALSE(report().is_null());
    // Without an answer the report is repeated after 15 seconds, after RATE_LIMITED already after
    // three.
    step(15);
    EXPECT_FALSE(report().is_null());
    service.answerLast({{"error", "RATE_LIMITED"}});
    step();
    step(3);
    // This answer is final: the winner that is named afterwards isn't reported any more.
    service.answer("match_report", {{"state", "characters_disputed"}});
    step();
    finishCharacters("g1:5:1", kFirstWins);
    step(15);
    EXPECT_TRUE(report().is_null());

    queueCharacters(fight);
    step(120);
    EXPECT_TRUE(report().is_null()) << "too late";
}

TEST_F(MatchReports, OfManyMatchesTheNewestCount)
{
    // Sixteen reports are kept. The seventeenth pushes out the oldest, match 0, so match 1 is told
    // first.
    for (i32 i = 0; i < 17; i++)
        queueCharacters({{"match", std::to_string(i)}});
    step();
    EXPECT_EQ(report()["match"], "1");
}

TEST_F(MatchReports, NeedCharactersThatExist)
{
    // A list may have up to ten characters, or none, and each is a whole number from 0 to 511. The
    // largest unsigned number has to be refused before it is narrowed to a smaller type.
    const std::pair<json, bool> cases[] = {{json::array(), true},        {{0, 511}, true},
                                           {json::array_t(10, 1), true}, {json::array_t(11, 1), false},
                                           {json::array({512}), false},  {json::array({-1}), false},
                                           {json::array({1.5}), false},  {json::array({~0ull}), false},
                                           {json::object(), false}};
    for (const auto &[value, isValid] : cases)
        EXPECT_EQ(validCharacters(value), isValid) << value;
}

} // namespace
