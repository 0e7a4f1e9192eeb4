/*
 * Checks what the game shows of nickname, room directory and ranking as the service's answers come
 * in. Except in two tests, a PlayedService stands in for the service: looking at a view or
 * refreshing it queues a command, the test takes and answers it, and the next look works the
 * answer in. That is why many calls here look at a state without using it. When something is asked
 * again depends on the clock, which the tests move by wait.
 */
#include "online/profile.h"

#include "core/timing.h"
#include "net/lobby.h"
#include "net/matchmaking.h"
#include "online/discovery.h"
#include "tests/online/online_service.h"
#include "tests/online/played_service.h"
#include "tests/platform/threads.h"

namespace {

using nlohmann::json;

// Moves the program's clock on instead of sleeping, so that the intervals between questions cost
// the tests no time.
void wait(u64 seconds)
{
    Clock_Forward(seconds * 1'000 * kNsPerMs);
}

class Nickname : public testing::Test {
protected:
    PlayedService service;
    char name[20];

    // This is more than a look: it also takes in an answer that has come and asks the service when
    // it is time to.
    i32 state() { return Port_OnlineNicknameView(name); }
};

TEST_F(Nickname, ShowsWhatTheServiceSays)
{
    // A name must fit into 20 bytes with its terminator. Nineteen characters just do; twenty are
    // an error and aren't cut. A service that doesn't know the command, BAD_REQUEST, counts as one
    // without nicknames, while a failure inside it is an error.
    const struct {
        json answer;
        i32 state;
    } cases[] = {
        {{{"state", "ready"}, {"name", "Ann"}}, kNicknameReady},
        {{{"state", "ready"}, {"name", "nineteen characters"}}, kNicknameReady},
        {{{"state", "ready"}, {"name", "the twenty character"}}, kNicknameError},
        {{{"state", "ready"}}, kNicknameError},
        {{{"state", "required"}}, kNicknameRequired},
        {{{"state", "optional"}}, kNicknameOptional},
        {{{"state", "disabled"}}, kNicknameDisabled},
        {{{"error", "BAD_REQUEST"}}, kNicknameDisabled},
        {{{"error", "INTERNAL_ERROR"}}, kNicknameError},
    };
    for (const auto &[answer, expected] : cases) {
        // Forgets the answer of the case before; otherwise the state would be known already and no
        // new question would wait to be answered.
        Port_OnlineNicknameBegin();
        EXPECT_EQ(state(), kNicknameUnknown);
        service.answer("nickname_get", answer);
        EXPECT_EQ(state(), expected) << answer;
        EXPECT_TRUE(expected != kNicknameReady || name == answer["name"]);
    }
}

TEST_F(Nickname, IsThePlayersOwnWhileTheServiceIsAway)
{
    state();
    signalling::state.status = -1;
    service.answer("nickname_get", {{"error", "SIGNALING_UNAVAILABLE"}});
    EXPECT_EQ(state(), kNicknameDisabled);
    // The question is repeated after 30 seconds, so a service that comes back gets its say, and
    // the nickname becomes required after all.
    wait(30);
    state();
    signalling::state.status = 1;
    service.answer("nickname_get", {{"state", "required"}});
    EXPECT_EQ(state(), kNicknameRequired);
}

TEST_F(Nickname, IsReservedByTheService)
{
    state();
    EXPECT_FALSE(Port_OnlineNicknameSubmit("Ann")) << "an answer is on its way";
    service.answer("nickname_get", {{"state", "required"}});
    state();
    EXPECT_FALSE(Port_OnlineNicknameSubmit(""));

    const struct {
        const char *error;
        i32 state;
    } refusals[] = {
        {"NICKNAME_TAKEN", kNicknameTaken}, {"INVALID_NICKNAME", kNicknameInvalid}, {"BAD_REQUEST", kNicknameError}};
    for (const auto &[error, expected] : refusals) {
        ASSERT_TRUE(Port_OnlineNicknameSubmit("Bob"));
        // Beginning again mustn't drop a name that is on its way: the state stays at submitting,
        // and the refusal still arrives.
        Port_OnlineNicknameBegin();
        EXPECT_EQ(state(), kNicknameSubmitting);
        service.answer("nickname_set", {{"error", error}});
        EXPECT_EQ(state(), expected);
    }
    // The stray byte goes out as U+FFFD, in UTF-8 EF BF BD. What is shown afterwards is the name
    // from the service's answer, not the one typed.
    ASSERT_TRUE(Port_OnlineNicknameSubmit("An\xffn"));
    EXPECT_EQ(service.take("nickname_set"), json({{"name", "An\xEF\xBF\xBDn"}}));
    service.answerLast({{"state", "ready"}, {"name", "Ann"}});
    EXPECT_EQ(state(), kNicknameReady);
    EXPECT_STREQ(name, "Ann");
}

TEST_F(Nickname, IsAskedForAgainUntilItIsKnown)
{
    state();
    service.answer("nickname_get", {{"state", "optional"}});
    state();
    // The answer is fresh, so looking again asks nothing. Thirty seconds later the next look does.
    EXPECT_TRUE(service.take("nickname_get").is_null());
    wait(30);
    state();
    EXPECT_FALSE(service.take("nickname_get").is_null());
    wait(45); // without an answer
    EXPECT_EQ(state(), kNicknameError);
    // The question was given up after 45 seconds, so its late answer must change nothing. Another
    // 15 seconds on, a new question is asked, and its answer counts.
    service.answerLast({{"state", "ready"}, {"name", "Late"}});
    EXPECT_EQ(state(), kNicknameError);
    wait(15);
    state();
    service.answer("nickname_get", {{"state", "ready"}, {"name", "Ann"}});
    EXPECT_EQ(state(), kNicknameReady);
}

TEST(RoomDirectory, ListsWhatCanBeJoined)
{
    const json good = {{"code", "ABC234"}, {"name", "Ann"}, {"capacity", 8}, {"occupancy", 1}, {"kind", 2}};
    const std::pair<const char *, json> faults[] = {{"code", "ABC23"}, {"name", ""},      {"capacity", 41},
                                                    {"capacity", 1},   {"occupancy", 0},  {"occupancy", 8},
                                                    {"kind", 3},       {"occupancy", -1}, {"name", nullptr}};
    // Eleven entries: a number, the good room, and nine copies with one fault each. Just the good
    // one may be listed. With a capacity of 8, an occupancy of 8 is a fault because the room is
    // full, and 0 because nobody is in it.
    json rooms = {7, good};
    for (const auto &[key, value] : faults) {
        rooms.push_back(good);
        rooms.back()[key] = value;
    }

    PlayedService service;
    static RoomDirectory shown;
    const auto look = [] { KlxDiscovery_Directory(-7, 0x1234, ~0ull, &shown); };
    look();
    EXPECT_EQ(shown.status, 0);
    // The wire number is written as it is, minus sign included. The other two become 16
    // hexadecimal digits with leading zeros, so 0x1234 is sent as 0000000000001234.
    EXPECT_EQ(service.take("public_rooms"),
              json({{"wire", "klx-duel--7"}, {"content", "0000000000001234"}, {"tag_content", "ffffffffffffffff"}}));
    service.answerLast({{"rooms", rooms}});
    look();
    EXPECT_EQ(shown.status, 1);
    ASSERT_EQ(shown.count, 1);
    EXPECT_STREQ(shown.rooms[0].code, "ABC234");
    EXPECT_STREQ(shown.rooms[0].name, "Ann");
    EXPECT_EQ(shown.rooms[0].capacity, 8);
    EXPECT_EQ(shown.rooms[0].occupancy, 1);
    EXPECT_EQ(shown.rooms[0].kind, 2);

    // A list is kept for 12 seconds, however often it is looked at.
    EXPECT_TRUE(service.take("public_rooms").is_null());
    wait(12);
    look();
    // More rooms than the directory has space for are cut off at kMaxRooms, so 45 good ones can't
    // write past its end.
    service.answer("public_rooms", {{"rooms", json::array_t(45, good)}});
    look();
    EXPECT_EQ(shown.count, RoomDirectory::kMaxRooms);
    wait(12);
    look();
    service.answer("public_rooms", {{"error", "RATE_LIMITED"}});
    look();
    EXPECT_EQ(shown.status, -1);
    // A failed question also empties the list; the rooms of the last good answer aren't shown on.
    EXPECT_EQ(shown.count, 0);
}

class Ranking : public testing::Test {
protected:
    PlayedService service;

    RankedView view()
    {
        RankedView view;
        Port_RankedView(&view);
        return view;
    }

    static json players(i32 count)
    {
        // The first entry isn't an object and must be skipped, so count is the number of rows that
        // remain. Ratings fall from 2000 by one a row.
        json list = json::array({"nobody"});
        for (i32 i = 0; i < count; i++)
            list.push_back({{"name", "P" + std::to_string(i)}, {"rating", 2'000 - i}});
        return list;
    }

    void showBoard(i32 count)
    {
        // The board is asked for every ten minutes at most, so without this wait the second call
        // would find no command to answer. The last look works the answer in before the test reads
        // the top ten.
        wait(600);
        Port_RankedRefresh(0);
        service.answer("ranked_top", {{"entries", players(count)}});
        view();
    }
};

TEST_F(Ranking, ShowsThePlayersSeason)
{
    EXPECT_EQ(view().state, 0);
    Port_RankedRefresh(1);
    // Values out of range are brought to the nearest bound: the rating to 100000, the wins to 0,
    // the balls to 7, the penalty to 100. The season is cut to 39 characters.
    service.answer("ranked_status", {{"enabled", true},
                                     {"season", std::string(50, 's')},
                                     {"rating", 250'000},
                                     {"wins", -5},
                                     {"losses", 7},
                                     {"scoring", "streak"},
                                     {"zephra_balls", 9},
                                     {"monthly_reset", true},
                                     {"forfeit_penalty", 150}});
    const RankedView shown = view();
    EXPECT_EQ(shown.state, 1);
    EXPECT_EQ(shown.season, std::string(39, 's'));
    EXPECT_EQ(shown.rating, 100'000);
    EXPECT_EQ(shown.wins, 0);
    EXPECT_EQ(shown.losses, 7);
    EXPECT_EQ(shown.zephraBalls, 7);
    EXPECT_EQ(shown.forfeitPenalty, 100);
    EXPECT_TRUE(shown.streakScoring && shown.monthlyReset);

    wait(15);
    Port_RankedRefresh(1);
    // The text "true" isn't a truth value, so the whole answer counts as an error.
    service.answer("ranked_status", {{"enabled", "true"}});
    EXPECT_EQ(view().state, -1);
}

TEST_F(Ranking, ShowsTheLeaderboardInPages)
{
    RankedEntry top[10];
    EXPECT_EQ(Port_RankedTopTen(top), -2);
    const struct {
        i32 players, pages, onLast;
    } cases[] = {{0, 1, 0}, {5, 1, 5}, {6, 2, 1}, {101, 20, 5}, {11, 3, 1}};
    // A page has five rows: 11 players make 3 pages, the last with one row, P10, since 5 * (3 - 1)
    // is 10. Of 101 players 100 are kept, which makes 20 full pages.
    for (const auto &[count, pages, onLast] : cases) {
        showBoard(count);
        EXPECT_EQ(Port_RankedTopTen(top), std::min(count, 10));
        Port_RankedPage(0);
        Port_RankedPage(-1);
        EXPECT_EQ(view().page, 0);
        // Far more steps than there are pages, to show that paging stops at the last one.
        for (i32 i = 0; i < 30; i++)
            Port_RankedPage(5);
        const RankedView last = view();
        EXPECT_EQ(last.pages, pages);
        EXPECT_EQ(last.page, pages - 1);
        EXPECT_EQ(last.pageEntries, onLast);
        const std::string first = last.pageRows[0].name;
        EXPECT_EQ(first, onLast ? "P" + std::to_string(5 * (pages - 1)) : "");
        // The row behind the last entry must be blank, or a name from a longer board would still
        // be there. A full page has no such row, so it isn't read.
        EXPECT_TRUE(onLast == 5 || !*last.pageRows[onLast].name);
    }
    showBoard(2);
    EXPECT_EQ(view().page, 0) << "the old page is behind the end";
}

TEST_F(Ranking, BeginsAnewWithEachSeason)
{
    const auto status = [](const char *season) { return json{{"enabled", true}, {"season", season}}; };
    Port_RankedRefresh(1);
    service.answer("ranked_status", status("s1"));
    service.answer("ranked_top", {{"season", "s1"}, {"entries", players(3)}});
    EXPECT_EQ(view().pageEntries, 3);
    wait(15);
    Port_RankedRefresh(1);
    EXPECT_TRUE(service.take("ranked_top").is_null()) << "it is asked for every ten minutes";
    // Another season in the status clears the board at once, though its ten minutes aren't over,
    // and the next refresh asks for a new one.
    service.answer("ranked_status", status("s2"));
    EXPECT_EQ(view().boardState, 0);
    EXPECT_EQ(view().pageEntries, 0);

    Port_RankedRefresh(1);
    service.answer("ranked_top", {{"season", "s1"}, {"entries", players(3)}});
    EXPECT_EQ(view().boardState, 0) << "of the old season";
    Port_RankedRefresh(1);
    service.answer("ranked_status", status("s2"));
    service.answer("ranked_top", {{"season", "s1"}, {"entries", players(3)}});
    Port_RankedRefresh(1);
    // After a second board of the old season, the question isn't repeated with each refresh but
    // only after 15 seconds.
    EXPECT_TRUE(signalling::state.jobs.empty()) << "asked in every blank, it wouldn't know better";
    wait(15);
    Port_RankedRefresh(1);
    service.answer("ranked_status", status("s2"));
    service.answer("ranked_top", {{"season", "s2"}, {"entries", players(1)}});
    EXPECT_EQ(view().pageEntries, 1);
}

TEST(OnlineProfile, NeedsNoNicknameWhereNobodyRunsTheService)
{
    EXPECT_EQ(Port_OnlineNicknameView(nullptr), kNicknameDisabled);
}

TEST(OnlineProfile, ComesFromTheService)
{
    OnlineService service;
    static RoomDirectory rooms;
    KlxDiscovery_CreatePrivacy(1, 0);
    ASSERT_TRUE(KlxDiscovery_Begin(1, kMatchLobby, 7, 8, "Ann", nullptr, R"(["127.0.0.1:7000"])", nullptr));
    // Here the real client talks to OnlineService, so answers take a while and each state is
    // polled for. The directory is static so that these lambdas can use it without a capture.
    ASSERT_TRUE(comesTrue([] {
        DiscoveryStatus status;
        return KlxDiscovery_Poll(1, &status) && status.state == DiscoveryStatus::kInRoom;
    }));
    ASSERT_TRUE(comesTrue([] {
        KlxDiscovery_Directory(7, 8, 9, &rooms);
        return rooms.count == 1;
    }));
    EXPECT_STREQ(rooms.rooms[0].name, "Ann");
    EXPECT_TRUE(comesTrue([] { return Port_OnlineNicknameView(nullptr) == kNicknameRequired; }));
    EXPECT_TRUE(Port_OnlineNicknameSubmit("Ann"));
    EXPECT_TRUE(comesTrue([] { return Port_OnlineNicknameView(nullptr) == kNicknameReady; }));
}

TEST(OnlineProfile, SaysWhenNobodyTakesAQuestion)
{
    PlayedService service;
    // Fills the queue until a command is refused. Each view must then report an error at once
    // rather than wait for an answer to a question that was never queued.
    while (KlxSignal_Command(kSignalMatch, 1, "match_report", "{}")) {
    }
    static RoomDirectory rooms;
    RankedView ranking;
    Port_RankedRefresh(1);
    Port_RankedView(&ranking);
    KlxDiscovery_Directory(1, 1, 1, &rooms);
    EXPECT_EQ(ranking.state, -1);
    EXPECT_EQ(ranking.boardState, -1);
    EXPECT_EQ(rooms.status, -1);
    EXPECT_EQ(Port_OnlineNicknameView(nullptr), kNicknameError);
    EXPECT_FALSE(Port_OnlineNicknameSubmit("Ann"));

    // With the queue empty again, 15 seconds are enough for the ranking to recover by itself.
    while (!service.take("match_report").is_null()) {
    }
    wait(15);
    Port_RankedRefresh(1);
    service.answer("ranked_status", {{"enabled", true}});
    Port_RankedView(&ranking);
    EXPECT_EQ(ranking.state, 1);
}

TEST(OnlineProfile, ForgetsWhatAnotherServiceSaid)
{
    setenv("KLX_ONLINE_BACKEND", "supabase", 1);
    PlayedService service;
    RankedView ranking;
    Port_RankedRefresh(1);
    service.answer("ranked_status", {{"enabled", true}, {"rating", 1'000}, {"season", "s1"}});
    service.answer("ranked_top", {{"entries", {{{"name", "Ann"}}}}});
    Port_OnlineNicknameView(nullptr);
    service.answer("nickname_get", {{"state", "ready"}, {"name", "Ann"}});
    EXPECT_EQ(Port_OnlineNicknameView(nullptr), kNicknameReady);

    // Kept from before the switch, to answer later in the name of the project that is no longer in
    // use.
    const char *const old = KlxSignal_Project();
    signalling::state.publishedProject = 1;
    EXPECT_EQ(Port_OnlineNicknameView(nullptr), kNicknameUnknown);
    Port_RankedView(&ranking);
    EXPECT_EQ(ranking.state, 0);
    EXPECT_EQ(ranking.rating, 0);
    EXPECT_STREQ(ranking.season, "");
    // The nickname and the player's season belong to one project and are forgotten; the board's
    // single entry stays.
    EXPECT_EQ(ranking.pageEntries, 1);

    service.take("nickname_get");
    // The same question is answered twice. The answer marked with the old project is dropped, and
    // the second, which takes the current project by default, is accepted.
    service.answerLast({{"state", "required"}}, old);
    EXPECT_EQ(Port_OnlineNicknameView(nullptr), kNicknameUnknown);
    service.answerLast({{"state", "required"}});
    EXPECT_EQ(Port_OnlineNicknameView(nullptr), kNicknameRequired);
}

} // namespace
