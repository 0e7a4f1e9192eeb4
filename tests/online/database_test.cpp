/*
 * These tests run the signalling client against a test service that records the questions it gets
 * and answers, ignores or cuts them off as told. Commands go out through send or ask, their
 * answers come back by consumer and number, and pushed events are read with next. Time passes only
 * as the tests forward the clock, so rests, repeats and the look for a new policy happen at known
 * moments. Forwarding is therefore usually preceded by a wait until the client has got far enough,
 * since it works on its own in the meantime.
 */
#include "core/version.h"
#include "online/route_policy.h"
#include "online/update.h"
#include "tests/online/route_document.h"
#include "tests/online/signalling_client.h"

#include <gmock/gmock.h>

namespace {

using nlohmann::json;
using testing::ElementsAre;

// Clock_Forward counts nanoseconds, so 61 * kSecond is 61,000 times kNsPerMs.
constexpr u64 kSecond = 1000 * kNsPerMs;

const json kDuel = {{"mode", "duel"}, {"name", "Ann"}};
const json kUnavailable = {{"error", "SIGNALING_UNAVAILABLE"}};
const json kExpired = {{"error", "ROOM_ROUTE_EXPIRED"}};

class DatabaseSignalling : public Signalling {
protected:
    // The environment and the key have to be set before the test body sends its first command.
    // Policies are signed with this key, so without it none of them would be accepted.
    DatabaseSignalling()
    {
        setenv("KLX_ONLINE_BACKEND", "supabase", 1);
        ReleaseSigner().makeKnown();
    }
    // A policy can require an update, and that state lives outside the fixture. Left standing, it
    // would have the next test's commands refused with UPDATE_REQUIRED.
    ~DatabaseSignalling() override { Update_SetOnlineRequired(0); }

    // Another player of that project. Returns his token.
    std::string guest(const std::string &project) const
    {
        return post("/auth/v1/signup", json::object(), "", project)["access_token"];
    }
    // Goes straight to the service with the other player's own token, past the client under test,
    // so nothing here shows up in its list of waiting commands.
    json askAs(const std::string &token, const std::string &project, const char *command, const json &arguments) const
    {
        return post("/rest/v1/rpc/klx_api", {{"p_op", command}, {"p_args", arguments}}, token, project);
    }

    void offer(const std::string &policy) { service_.answerWith(kPolicyName, {json::parse(policy)}); }

    // The program looks for it once a minute.
    void publish(const json &terms)
    {
        // The offer has to stand before the clock moves, or the client would fetch the old policy
        // and not look again for another minute.
        offer(RoutePolicy_Document(terms));
        Clock_Forward(61 * kSecond);
    }

    // The channel, after the service has ignored it.
    void joinAtLast()
    {
        ASSERT_TRUE(isAsked("phx_join"));
        // The service is put right before time passes, so the attempt after this one succeeds. The
        // one already ignored stays without an answer and is given up within 11 seconds, which
        // shows as status -1. Only then does the second jump count towards the next attempt.
        service_.answerAsUsual("phx_join");
        Clock_Forward(11 * kSecond);
        ASSERT_TRUE(comesTrue([] { return KlxSignal_Status() == -1; }));
        Clock_Forward(31 * kSecond);
    }

    static json waitInQueue(i32 consumer = kSignalRooms) { return ask(consumer, "queue", kDuel)["state"]; }

    // Leaves out whatever is no command, such as the fetching of the policy, so that the order of
    // commands can be compared exactly. The start is the size of names() taken before the step
    // that is examined.
    std::vector<std::string> namesSince(std::size_t start)
    {
        const std::vector<std::string> all = names();
        std::vector<std::string> commands;
        for (std::size_t i = start; i < all.size(); i++) {
            if (kOnlineAnswers.contains(all[i]))
                commands.push_back(all[i]);
        }
        return commands;
    }
};

TEST_F(DatabaseSignalling, TwoPlayersMeetAndHearOfEachOther)
{
    ASSERT_TRUE(isConnected());
    const json room = ask(kSignalRooms, "create", {{"name", "Ann"}, {"mode", "duel"}, {"capacity", 8}});
    EXPECT_EQ(room["self"], 1);

    // Bob has to sign up with the project the client is using, since each project has its own
    // rooms.
    const std::string bob = guest("primary");
    EXPECT_EQ(askAs(bob, "primary", "join", {{"code", room["code"]}, {"name", "Bob"}})["self"], 2);
    // Ann's client didn't ask for this; the service pushes it because Bob has joined. The list
    // counts from 0 and the players from 1, so members[1] is player 2.
    const json pushed = next(kSignalRooms);
    EXPECT_EQ(pushed["event"], "klx.room");
    EXPECT_EQ(pushed["body"]["members"][1]["name"], "Bob");
    // Bob doesn't say who he is. The 2 that Ann receives as sender has to come from his token.
    askAs(bob, "primary", "signal", {{"generation", room["generation"]}, {"to", 1}, {"channel", "duel"}});
    EXPECT_EQ(next(kSignalRooms)["body"]["from"], 2);
    EXPECT_EQ(KlxSignal_Status(), 1);
}

TEST_F(DatabaseSignalling, EveryCommandReachesTheService)
{
    ASSERT_TRUE(isConnected());
    constexpr i32 kConsumers[] = {kSignalRooms, kSignalPresence, kSignalProfile, kSignalMatch};
    for (const auto &[command, answer] : kOnlineAnswers) {
        // Tries the consumers in turn until one may give this command. A refusal must not reach
        // the service, or the count of questions below would be more than one.
        const auto consumer = std::ranges::find_if(kConsumers, [&](i32 each) {
            return ask(each, command.c_str(), {{"active", true}}) != "refused";
        });
        ASSERT_NE(consumer, std::end(kConsumers)) << command;
        const std::vector<OnlineQuestion> questions = service_.asked(command);
        ASSERT_EQ(questions.size(), 1) << command;
        EXPECT_EQ(questions[0].project, "primary");
        // Only the commands that need admission carry the description of the client; the others
        // must come without it.
        EXPECT_EQ(questions[0].arguments.contains("_client"), klxroute::admission(command)) << command;
    }
    // Epoch 1 holds as long as no other policy has been published; ANewPolicyMovesWhoWaits sees it
    // become 2.
    const json client = {{"version", kOwnVersion}, {"capability", 1}, {"epoch", 1}};
    EXPECT_EQ(service_.asked("create").at(0).arguments["_client"], client);
}

TEST_F(DatabaseSignalling, WhoMustHearOfTheRoomWaitsForTheChannel)
{
    service_.ignore("phx_join");
    send(kSignalTagTeam, 1, "create");
    send(kSignalRooms, 2, "signal", {{"channel", "duel"}, {"kind", "chat"}});
    send(kSignalVoice, 3, "voice");
    // The same command as above, but of kind udp, isn't held back. It gets its answer at once, and
    // as there is no room yet, that is an error.
    EXPECT_EQ(ask(kSignalRooms, "signal", {{"channel", "duel"}, {"kind", "udp"}})["error"], "ROOM_NOT_FOUND");
    EXPECT_EQ(ask(kSignalRooms, "create")["self"], 1);
    // The number in front is the consumer, not the number of the command: the rooms are 0, the tag
    // team 1 and voice 2. The rooms' own create isn't in the list, for it was answered without the
    // channel.
    EXPECT_THAT(waiting(), ElementsAre("1 create", "0 signal", "2 voice"));
    joinAtLast();
    EXPECT_TRUE(comesTrue([] { return waiting().empty(); }));
}

TEST_F(DatabaseSignalling, CommandsForAnotherRoomOrProjectAreRefused)
{
    service_.ignore("phx_join");
    const json room = ask(kSignalRooms, "create", kDuel);
    send(kSignalVoice, 1, "voice");
    // The voice command is still waiting for the channel when its room is given up. The release
    // has to be seen to take effect before the channel comes, or the command might go out for the
    // old room after all.
    KlxSignal_ReleaseRoom(room["generation"].get<std::string>().c_str());
    ASSERT_TRUE(comesTrue([] { return signalling::heldGeneration().empty(); }));
    joinAtLast();
    EXPECT_EQ(answerTo(kSignalVoice, 1), kExpired);
    // Six characters beginning with 0 are refused as expired. With one character less the same
    // beginning gets the ordinary ROOM_NOT_FOUND.
    EXPECT_EQ(ask(kSignalRooms, "join", {{"code", "0ABCDE"}}), kExpired);
    EXPECT_EQ(ask(kSignalRooms, "join", {{"code", "0ABCD"}})["error"], "ROOM_NOT_FOUND");
}

TEST_F(DatabaseSignalling, AfterAFailureItRests)
{
    service_.answerWith("counts", {json::object(), 500});
    EXPECT_EQ(ask(kSignalRooms, "counts"), kUnavailable);
    // This fails without a question to the service, as the count below shows: after a failure all
    // is refused until the rest is over.
    EXPECT_EQ(ask(kSignalRooms, "lease"), kUnavailable);
    EXPECT_EQ(service_.asked("lease").size(), 0);
    Clock_Forward(2 * kSecond);
    service_.answerWith("counts", {json::object(), 429});
    EXPECT_EQ(ask(kSignalRooms, "counts")["error"], "RATE_LIMITED");
    // The first rest was over after two seconds. The second failure in a row doubles it, so after
    // two seconds lease is still refused and after four it is answered.
    Clock_Forward(2 * kSecond);
    EXPECT_EQ(ask(kSignalRooms, "lease"), kUnavailable) << "the second time it rests for four seconds";
    Clock_Forward(2 * kSecond);
    EXPECT_EQ(ask(kSignalRooms, "lease"), json::object());

    // For this command a 404 means that the service doesn't offer it, which is an answer and no
    // failure.
    service_.answerWith("turn_credentials", {json::object(), 404});
    EXPECT_EQ(ask(kSignalRooms, "turn_credentials")["state"], "disabled");
    // No time passes between this failure and the lease below, which is answered nevertheless. So
    // a failure of turn_credentials starts no rest for the other commands.
    service_.answerWith("turn_credentials", {json::object(), 500});
    EXPECT_EQ(ask(kSignalRooms, "turn_credentials"), kUnavailable);
    service_.refuseTokens();
    EXPECT_EQ(ask(kSignalRooms, "lease"), json::object()) << "it should have signed in again";
}

TEST_F(DatabaseSignalling, WithoutAServiceItSaysSoAtOnce)
{
    // The certificate of the test service can't be verified any more, so the connection fails
    // before a question is sent and names() stays empty.
    unsetenv("CURL_CA_BUNDLE");
    EXPECT_EQ(ask(kSignalRooms, "queue", kDuel), kUnavailable) << "nobody vouches for the service";
    EXPECT_EQ(ask(kSignalRooms, "queue", kDuel), kUnavailable);
    EXPECT_EQ(KlxSignal_Status(), -1);
    EXPECT_THAT(names(), ElementsAre());
}

TEST_F(DatabaseSignalling, ASearchThatGotNoAnswerDoesNotHoldUpTheNextOne)
{
    EXPECT_EQ(ask(kSignalRooms, "lease"), json::object());
    // The connection is cut after the question, so the client can't know whether the service has
    // put him into the queue. It has to leave before it may search again.
    service_.answerWith("queue", {nullptr, OnlineReply::kCut});
    EXPECT_EQ(ask(kSignalRooms, "queue", kDuel), kUnavailable);
    service_.answerAsUsual("queue");
    service_.answerWith("leave", {json::object(), 500});
    send(kSignalRooms, 1, "leave");
    send(kSignalRooms, 2, "queue", kDuel);
    // The cut search made it rest for two seconds, which three are enough to end. The leave then
    // fails too and the rest grows to four, for which the five seconds below are enough. Meanwhile
    // both commands stay in the list, the search behind the leave.
    Clock_Forward(3 * kSecond);
    ASSERT_TRUE(isAsked("leave"));
    service_.answerAsUsual("leave");
    ASSERT_TRUE(comesTrue([] { return waiting().size() == 2; })) << testing::PrintToString(waiting());
    Clock_Forward(5 * kSecond);
    EXPECT_EQ(answerTo(kSignalRooms, 2)["state"], "waiting");
}

TEST_F(DatabaseSignalling, LeavingTheOldRoomComesBeforeTheNewOne)
{
    EXPECT_EQ(ask(kSignalRooms, "lease"), json::object());
    service_.answerWith("queue", {nullptr, OnlineReply::kCut});
    EXPECT_EQ(ask(kSignalRooms, "queue", kDuel), kUnavailable);
    Clock_Forward(2 * kSecond);
    // This refusal comes as a regular answer with an error in it, not as a failed request. The old
    // place still isn't given up, so create may not go out yet.
    service_.answerWith("leave", {{{"error", "RATE_LIMITED"}}});
    send(kSignalRooms, 1, "leave");
    ASSERT_TRUE(isAsked("leave"));
    EXPECT_EQ(ask(kSignalRooms, "create", kDuel), kUnavailable);
    service_.answerAsUsual("leave");
    Clock_Forward(3 * kSecond);
    EXPECT_EQ(ask(kSignalRooms, "create", kDuel)["self"], 1);
    // The second leave is the client's own repetition; the test has sent only one.
    EXPECT_EQ(service_.asked("leave").size(), 2);
}

TEST_F(DatabaseSignalling, AnAnswerThatNobodyWantsAnyMoreIsUndone)
{
    std::promise<void> answer;
    // The answer is held back until the promise is kept, so that the listener can go while the
    // question is on its way.
    service_.answerWith("queue", {{{"state", "waiting"}}, 200, answer.get_future()});
    send(kSignalRooms, 1, "queue", kDuel);
    ASSERT_TRUE(isAsked("queue"));
    // The service will still say that he waits in the queue. As nobody listens any more, the
    // client has to take that back with cancel, or others would be matched with someone who isn't
    // there.
    KlxSignal_Listen(kSignalRooms, 0);
    answer.set_value();
    EXPECT_TRUE(isAsked("cancel"));
}

TEST_F(DatabaseSignalling, WhoEndsTheProgramIsFoundByNobody)
{
    ASSERT_EQ(waitInQueue(), "waiting");
    restart();
    // Had the restart not taken the first player out of the queue, the guest would be matched with
    // him instead of waiting.
    EXPECT_EQ(askAs(guest("primary"), "primary", "queue", kDuel)["state"], "waiting");
    const std::size_t left = service_.asked("leave").size();
    service_.ignore("queue");
    send(kSignalRooms, 1, "queue", kDuel);
    // The third search counting the first player's and the guest's. It has to have arrived, for
    // only then may the service have put him into the queue without the client knowing.
    ASSERT_TRUE(isAsked("queue", 3));
    restart();
    EXPECT_GT(service_.asked("leave").size(), left) << "the answer was still on its way";
}

TEST_F(DatabaseSignalling, ARoomIsFoundWithoutTheChannel)
{
    service_.ignore("phx_join");
    ASSERT_EQ(waitInQueue(), "waiting");
    askAs(guest("primary"), "primary", "queue", kDuel);
    // Without the channel nothing can be pushed, so the client has to ask again by itself. He
    // waited first and is therefore player 1.
    Clock_Forward(2 * kSecond);
    const json room = next(kSignalRooms);
    EXPECT_EQ(room["event"], "klx.room");
    EXPECT_EQ(room["body"]["self"], 1);
}

TEST_F(DatabaseSignalling, TheChannelIsKeptAlive)
{
    ASSERT_TRUE(isConnected());
    Clock_Forward(21 * kSecond);
    EXPECT_TRUE(isAsked("heartbeat"));
    // After an hour a new token goes out over the channel that is already there: the count below
    // still finds a single phx_join.
    Clock_Forward(3600 * kSecond);
    EXPECT_TRUE(isAsked("access_token"));
    service_.cutConnections();
    ASSERT_TRUE(comesTrue([] { return KlxSignal_Status() == -1; }));
    // Being cut off must not lead to a new attempt at once; it comes only after the clock has
    // moved.
    EXPECT_EQ(service_.asked("phx_join").size(), 1);
    Clock_Forward(2 * kSecond);
    EXPECT_EQ(next(kSignalRooms)["event"], "klx.ready");
}

TEST_F(DatabaseSignalling, ANewPolicyMovesWhoWaits)
{
    ASSERT_TRUE(isConnected());
    ASSERT_EQ(waitInQueue(), "waiting");
    const std::size_t start = names().size();
    const json room = {{"room", "r"}, {"generation", "g"}, {"code", "ABC234"}};
    // The renewed search finds a room at once. It is the client's own command, so its answer has
    // to reach the rooms as an event.
    service_.answerWith("queue", {room});
    publish(RoutePolicy_Terms(2, "primary"));
    const json message = next(kSignalRooms);
    EXPECT_EQ(message["event"], "klx.room") << "the search doesn't know the command's number any more";
    EXPECT_EQ(message["body"], room);
    // Within the same project he is taken out of the old queue before he is entered again under
    // the new epoch. The other order would remove the new entry.
    EXPECT_THAT(namesSince(start), ElementsAre("cancel", "leave", "queue"));
    EXPECT_EQ(service_.asked("queue").at(1).arguments["_client"]["epoch"], 2);
}

TEST_F(DatabaseSignalling, WhoHasLeftIsNotMoved)
{
    ASSERT_EQ(waitInQueue(), "waiting");
    EXPECT_EQ(ask(kSignalRooms, "leave")["state"], "left");
    const std::string first = KlxSignal_Project();
    publish(RoutePolicy_Terms(2, "secondary"));
    EXPECT_TRUE(comesTrue([&] { return KlxSignal_Project() != first; }));
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    EXPECT_EQ(service_.asked("counts").at(0).project, "secondary");
    // Only the search from before the policy: having left, he must not be put into the queue of
    // the new project.
    EXPECT_EQ(service_.asked("queue").size(), 1);
}

TEST_F(DatabaseSignalling, TheOtherProjectTakesOver)
{
    ASSERT_TRUE(isConnected());
    // The room is found for the tag team, which has to listen or it would not be told.
    KlxSignal_Listen(kSignalTagTeam, 1);
    ASSERT_EQ(waitInQueue(kSignalTagTeam), "waiting");
    const std::string first = KlxSignal_Project();
    const std::size_t start = names().size();
    publish(RoutePolicy_Terms(2, "secondary"));
    ASSERT_TRUE(isAsked("queue", 2));
    // Unlike a new epoch of the same project, a move to another one begins with the search there,
    // without a cancel or leave before it.
    EXPECT_THAT(namesSince(start), ElementsAre("queue"));
    EXPECT_EQ(service_.asked("queue").at(1).project, "secondary");
    EXPECT_NE(KlxSignal_Project(), first);

    ASSERT_TRUE(isAsked("phx_join", 2));
    const json room = askAs(guest("secondary"), "secondary", "queue", kDuel);
    EXPECT_EQ(room["self"], 2);
    json message;
    // Other events may come before the room. The loop also ends when nothing comes, so a failure
    // shows as a failed expectation and not as a test that hangs.
    do
        message = next(kSignalTagTeam);
    while (message["event"] != "klx.room" && message["event"] != "nothing came");
    EXPECT_EQ(message["body"]["self"], 1);
    EXPECT_EQ(ask(kSignalRooms, "leave")["state"], "left");
    EXPECT_EQ(ask(kSignalRooms, "join", {{"code", room["code"]}})["error"], "ROOM_NOT_FOUND");
}

TEST_F(DatabaseSignalling, ARoomIsFinishedWhereItBegan)
{
    ASSERT_TRUE(isConnected());
    ask(kSignalRooms, "create", kDuel);
    publish(RoutePolicy_Terms(2, "secondary"));
    // Once the file is there, the new policy has been accepted. The room still has to be answered
    // by its own project, and only the create after leaving goes to the other.
    ASSERT_TRUE(comesTrue([&] { return folder_.has("network/online-route.json"); }));
    EXPECT_EQ(ask(kSignalRooms, "get")["self"], 1);
    EXPECT_EQ(ask(kSignalRooms, "leave")["state"], "left");
    ask(kSignalRooms, "create", kDuel);
    EXPECT_EQ(service_.asked("create").at(1).project, "secondary");
}

TEST_F(DatabaseSignalling, WhoCannotLeaveTheOldQueueWaits)
{
    ASSERT_EQ(waitInQueue(), "waiting");
    // The service says that he is still waiting, so he isn't out of the old queue and must not
    // enter a second one.
    service_.answerWith("cancel", {{{"state", "waiting"}}});
    publish(RoutePolicy_Terms(2, "primary"));
    ASSERT_TRUE(isAsked("cancel"));
    send(kSignalRooms, 1, "queue", kDuel);
    // Only the search is held back; other commands are answered in the meantime.
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    EXPECT_THAT(waiting(), ElementsAre("0 queue"));
    Clock_Forward(3605 * kSecond);
    EXPECT_EQ(answerTo(kSignalRooms, 1)["state"], "waiting");
}

TEST_F(DatabaseSignalling, ClosingDoesNotWaitForThePolicy)
{
    service_.ignore(kPolicyName);
    send(kSignalRooms, 1, "counts");
    ASSERT_TRUE(isAsked(kPolicyName));
    // Measures real time, since the clock of the program doesn't move here. The question has
    // arrived and will not be answered, so a close that waited for it would take too long.
    const Stopwatch time;
    KlxSignal_Close();
    EXPECT_LT(time.ms(), 5000);
}

TEST_F(DatabaseSignalling, OnlyASignedPolicyCounts)
{
    json terms = RoutePolicy_Terms(2, "secondary");
    // The same terms signed with another key. They have no effect: the room is created in the
    // primary project and nothing is saved.
    offer(RoutePolicy_Document(terms.dump(), ReleaseSigner(8)));
    EXPECT_EQ(ask(kSignalRooms, "create")["self"], 1);
    EXPECT_FALSE(folder_.has("network/online-route.json"));
    EXPECT_EQ(service_.asked("create").at(0).project, "primary");
    // A room holds on to its project, so it is given up before the next policy comes.
    ask(kSignalRooms, "leave");

    terms["require_update"] = true;
    terms["minimum"] = "9.0";
    publish(terms);
    ASSERT_TRUE(comesTrue(Update_OnlineRequired));
    const json refusal = {{"error", "UPDATE_REQUIRED"}, {"minimum", "9.0"}};
    EXPECT_EQ(ask(kSignalRooms, "create"), refusal);
    // The service stops offering these terms, so the refusal after the restart can only come from
    // what the client has kept.
    service_.answerAsUsual(kPolicyName);
    restart();
    EXPECT_EQ(ask(kSignalRooms, "create"), refusal) << "the policy should have been kept";
}

TEST_F(DatabaseSignalling, SurvivesWhateverTheServiceSays)
{
    hearNonsense();
}

} // namespace
