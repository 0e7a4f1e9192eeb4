// The online service answers what nobody has asked for, and passes on what other players made up.
#include "tests/hostile/outside.h"

#include "core/timing.h"
#include "net/lobby.h"
#include "net/lobby/tournament.h"
#include "net/matchmaking.h"
#include "online/discovery.h"
#include "online/matches/watcher.h"
#include "online/profile.h"
#include "online/ranked_match.h"
#include "online/rooms/state.h"
#include "online/signalling/identity.h"
#include "peer/tag/p2p/session.h"
#include "platform/links/description.h"
#include "tests/online/played_service.h"
#include "tests/run/folder.h"
#include "voice/membership.h"
#include "voice/session.h"

#include <ctime>

namespace {

using nlohmann::json;

// Rooms and signals share this one generation, so an unchanged signal belongs to an unchanged
// room. It is 36 characters long, the length that the file test below demands of a user id, and it
// serves as the user id there.
constexpr char kGeneration[] = "01234567-89ab-cdef-0123-456789abcdef";

// The room as one member sees it: self 1 makes the reader the host, self 2 the guest, and the
// member list stays the same. Only the voice answer passes another wire.
json roomFor(u32 self, const char *wire = "klx-p2p-2")
{
    return {{"room", "t1"},
            {"generation", kGeneration},
            {"code", "ABC234"},
            {"wire", wire},
            {"mode", "duel"},
            {"host", 1},
            {"self", self},
            {"members",
             {{{"peer", 1}, {"name", "Ann"}, {"role", "player"}, {"rating", 7}},
              {{"peer", 2}, {"name", "Bob"}, {"role", "player"}},
              {{"peer", 3}, {"name", "Cid"}, {"role", "spectator"}}}},
            {"udp", {{{"peer", 2}, {"addresses", {"1.2.3.4:7000", "[5.6.7.8]:9"}}}}},
            {"ranked_rock_seed", 5},
            {"quick_rock_seed", 5}};
}

// Signals go from 1 to 2, so they are meant for the client that the "join" and "get" answers have
// made peer 2.
json signalOf(const char *channel, const char *kind, const json &body)
{
    return {{"generation", kGeneration}, {"from", 1}, {"to", 2}, {"channel", channel}, {"kind", kind}, {"body", body}};
}

// Offers and answers use the same body, for tag and for voice. HarmsNoVoices adds the "type" that
// a relayed offer carries inside.
json description()
{
    return {{"sdp", LinkDescription{"user", "a password of ICE", "AB:CD", "actpass", "0"}.write({})}, {"revision", 1}};
}

// The tests call the client's functions and then serve(), which plays the service on the same
// thread. The client thus meets well-formed answers, answers to other questions, spoiled ones and
// silence, all in one run.
class HostileService : public testing::Test {
protected:
    HostileService()
    {
        setenv("KLX_LINK_ADDRESS", "127.0.0.1", 1);
        // The servers are set to the local machine, so that no lookup has to leave it.
        for (const char *const server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
            setenv(server, "127.0.0.1:9", 1);
        Port_RankedShutdown(); // its thread doesn't begin
    }

    // Each command gets an answer, or none, and now and then there are news.
    void serve()
    {
        // The filter accepts any job, so the loop empties the queue, including jobs that are added
        // while it answers.
        while (const auto job = signalling::takeJob([](const signalling::Job &) { return true; })) {
            const auto usual = answers.find(job->command);
            // A command missing from the table gets some other command's answer. A known one does
            // too when below(3) gives 0, which tests whether the client checks the shape of what
            // it receives.
            const json &answer =
                usual != answers.end() && outside.below(3) ? usual->second : outside.any(answers).second;
            // On 0 the job is already taken but gets no reply, so whoever asked has to cope with
            // waiting in vain.
            if (outside.below(10))
                signalling::emitReply(*job, KlxSignal_Project(), outside.change(answer));
        }
        // Signals come without a job, whatever the client is doing at the moment, even before it
        // has entered a room.
        if (!outside.below(3))
            signalling::emitEvent("klx.signal", outside.change(outside.any(signals)));
        if (!outside.below(10))
            signalling::emitEvent(outside.below(2) ? "klx.room" : "klx.ready",
                                  outside.change(outside.any(answers).second));
        // Up to 2,999 ms pass on the game's clock without real waiting, so that timeouts and
        // repeated requests get their turn.
        Clock_Forward(outside.below(3'000) * kNsPerMs);
    }

    // One well-formed answer for each command, which outside.change() then spoils. They have to be
    // right to begin with: the counters at the end of the tests stay at 0 if no answer is ever
    // accepted.
    const std::map<std::string, json> answers = {
        {"create", roomFor(1)},
        {"join", roomFor(2)},
        {"get", roomFor(2)},
        {"queue", {{"state", "waiting"}}},
        {"ranked_queue", roomFor(1)},
        {"voice", roomFor(1, kVoiceDirectWire)},
        {"leave", {{"error", "RATE_LIMITED"}}},
        {"signal", {{"state", "sent"}}},
        {"get_signals", {{"signals", {signalOf("tag", "offer", description())}}, {"cursor", 3}}},
        {"turn_credentials",
         {{"state", "ready"},
          {"hostname", "127.0.0.1"},
          {"udp_port", 9},
          {"username", "user"},
          {"credential", "secret"},
          {"expires_at", std::time(nullptr) + 1'000'000}}},
        {"counts", {{"S", 1}, {"F6", 2}}},
        {"public_rooms",
         {{"rooms", {{{"code", "ABC234"}, {"name", "Ann"}, {"capacity", 4}, {"occupancy", 2}, {"kind", 1}}}}}},
        {"nickname_get", {{"state", "ready"}, {"name", "Ann"}}},
        {"ranked_status", {{"enabled", true}, {"season", "one"}, {"rating", 9}, {"scoring", "streak"}}},
        {"ranked_top", {{"season", "one"}, {"entries", {{{"name", "Ann"}, {"rating", 9}, {"wins", 3}}}}}},
        {"ranked_report", {{"state", "applied"}, {"rating", 9}, {"delta", -3}}},
        {"ranked_heartbeat", {{"state", "applied"}, {"rating", 9}, {"delta", 3}, {"under_review", true}}},
        {"ranked_rock", {{"state", "applied"}, {"stars", 3}, {"finder", "Ann"}}},
        {"match_report", {{"state", "recorded"}}},
    };
    // Valid signals of the three channels. Those for tag and voice cover offer, answer and
    // candidate, so that they can arrive in the wrong order, twice, or for a link that doesn't
    // exist.
    const std::vector<json> signals = {
        signalOf("duel", "udp", {{"addresses", {"1.2.3.4:7000", "[5.6.7.8]:9"}}, {"nonce", "n"}}),
        signalOf("tag", "offer", description()),
        signalOf("tag", "answer", description()),
        signalOf("tag", "candidate", {{"candidate", kCandidate}, {"mid", "0"}}),
        signalOf("voice", "offer", description()),
        signalOf("voice", "answer", description()),
        signalOf("voice", "candidate", {{"candidate", kCandidate}, {"mid", "voice"}, {"revision", 1}}),
        signalOf("voice", "restart", json::object()),
    };
    // Declared after its use in signals, which works because default member initialisers see the
    // whole class.
    static constexpr char kCandidate[] = "candidate:1 1 UDP 2015363327 127.0.0.1 9 typ host";

    PlayedService service;
    Outside outside;
};

// Keeps one search going through spoiled answers and replaces it when it fails. The count at the
// end shows that peers were still found, as a client that refuses everything would pass the other
// checks.
TEST_F(HostileService, HarmsNoSearch)
{
    // Goes up with each Begin, so a new search can be told from the one just ended. Until the
    // first Begin the calls below use 0, a session that was not begun.
    u32 session = 0;
    DiscoveryStatus status = {};
    i32 met = 0;
    tryHostile(2'000, [&] {
        // A negative state means that the search has failed and needs a successor. The draw also
        // cuts off searches that are still running.
        if (!outside.below(30) || status.state < 0) {
            KlxDiscovery_End(session);
            Port_RankedSearch(outside.below(2));
            const i32 mode = 1 + static_cast<i32>(outside.below(5));
            ASSERT_TRUE(KlxDiscovery_Begin(++session, mode, 7, 0xABC, "Ann", "ABC234", R"(["1.2.3.4:7000"])", "D10"));
        }
        serve();
        // The relay's address is reported only after the credentials were handed over, as the real
        // caller would have nothing to connect with before.
        RelayCredentials credentials;
        if (KlxDiscovery_TakeTurn(session, &credentials))
            KlxDiscovery_TurnReady(session, "[5.6.7.8]:9");
        KlxDiscovery_Poll(session, &status);
        i32 counts[5];
        KlxDiscovery_Counts(7, 0xABC, counts);
        // The service may list any number of addresses, but the status has room for
        // kMostAddresses.
        ASSERT_LE(status.peerAddressCount, DiscoveryStatus::kMostAddresses);
        met += status.state == DiscoveryStatus::kPeerKnown;
    });
    EXPECT_GT(met, 0);
}

TEST_F(HostileService, HarmsNoRankedMatch)
{
    // Runs on through all rounds and is not reset with the match, so observations don't go back in
    // time.
    u32 blank = 100;
    i32 settled = 0;
    tryHostile(3'000, [&] {
        // Starts another match now and then; between two starts the rounds go on with the same
        // one.
        if (!outside.below(100)) {
            online::state = online::DiscoveryState();
            online::state.isActive = online::state.isRanked = true;
            online::state.room = roomFor(1);
            // The counter grows by 25 a round, so no two of these rooms have the same generation
            // and a result can't be mistaken for an earlier match's.
            online::state.room["generation"] = std::to_string(blank);
            online::rankedRockSeed = 5;
        }
        const i32 battle = static_cast<i32>(3 + outside.below(2));
        for (i32 i = 0; i < 25; i++, blank++) {
            Port_RankedObserve(battle, battle == 4, blank, blank, 0, -1);
            Port_RankedObserveRock(battle, 9, blank, blank);
        }
        serve();
        {
            // The constructor kept the ranked thread from beginning, so the test takes its step,
            // under the lock. The inner scope releases it before the Port_ calls that follow.
            const std::lock_guard guard(online::lock);
            online::watchStep();
        }
        i32 total, change;
        // Adds at most 1 a round; the result is not asked for when a settlement was there to take.
        settled += Port_RankedTakeSettlement(&total, &change) || Port_RankedResult(&total, &change) > 1;
        Port_RankedRivalPoints("Bob");
    });
    EXPECT_GT(settled, 0);
}

TEST_F(HostileService, HarmsNoProfile)
{
    i32 rows = 0;
    tryHostile(3'000, [&] {
        RoomDirectory rooms;
        // Called before serve(), so the rooms it fills in come from answers of earlier rounds.
        KlxDiscovery_Directory(7, 1, 2, &rooms);
        Port_RankedRefresh(1);
        // Pages -1, 0 and 1: before the first, the first and the one after.
        Port_RankedPage(static_cast<i32>(outside.below(3)) - 1);
        serve();
        // Twenty seconds on top of what serve() lets pass, so that waits between two requests can
        // run out from round to round.
        Clock_Forward(20'000 * kNsPerMs);
        char name[20];
        Port_OnlineNicknameView(name);
        RankedView view;
        Port_RankedView(&view);
        // The entry count comes from the service's list, while the view has kRows rows. A larger
        // or negative count would lead its readers outside them.
        ASSERT_TRUE(view.pageEntries >= 0 && view.pageEntries <= RankedView::kRows);
        ASSERT_LE(rooms.count, RoomDirectory::kMaxRooms);
        rows += view.pageEntries + rooms.count;
    });
    EXPECT_GT(rows, 0);
}

TEST_F(HostileService, HarmsNoRoomForTeams)
{
    i32 entered = 0;
    tryHostile(20, [&] {
        p2p::Mailbox mailbox;
        // Holds on to the mailbox, so it is declared after it and goes first.
        p2p::Session session(mailbox);
        auto open = Ttw_New<TagOpenRecord>(kTagOpen, 0);
        open.teamSize = 5;
        open.isQuickMatch = outside.below(2);
        Tt_OptionsDefault(&open.options);
        // Half the rounds join and half open a room. The bit_cast gives both commands one type and
        // compiles only if the records are equally large.
        mailbox.put(outside.below(2) ? Ttw_Request(kTagJoin, 0) : std::bit_cast<TagCommandRecord>(open));
        for (i32 i = 0; i < 40 && !mailbox.failure; i++) {
            // The pass comes first, so that serve() finds the requests it made; their answers are
            // seen in the next pass.
            session.pass();
            serve();
        }
        entered += !mailbox.description().empty();
    });
    EXPECT_GT(entered, 0);
}

TEST_F(HostileService, HarmsNoVoices)
{
    // What a relay says goes the same way.
    json offer = description();
    offer["type"] = "offer";
    const json relayed[] = {
        {{"type", "hello"},
         {"self", 2},
         {"seat", 1},
         {"host", true},
         {"peers", {{{"id", 1}, {"seat", 0}, {"team", 1}, {"name", "Ann"}}, {{"id", 3}, {"seat", 2}}}},
         {"iceServers", {{{"urls", "turn:127.0.0.1:9"}, {"username", "u"}, {"credential", "c"}}}}},
        {{"type", "signal"}, {"from", 1}, {"signal", offer}}};
    i32 met = 0;
    tryHostile(5, [&] {
        VoiceWishes wishes;
        wishes.options.isEnabled = 1;
        wishes.session = {.kind = kDuelVoice, .name = "Ann", .meeting = VoiceSession::kByKey, .duelRoom = "d"};
        // Code reached from the membership or the events may change the shared wishes, so they
        // start out equal to the local ones.
        gVoice.wishes = wishes;
        gVoice.wishes.options.isEnabled = 0; // the test is the voice thread
        VoiceRoom room;
        VoiceMembership membership(room, wishes);
        membership.begin();
        for (i32 i = 0; i < 40; i++) {
            // The message stays in the wishes until another replaces it, so several updates may
            // see the same one.
            if (!outside.below(4))
                wishes.session.hello = outside.change(outside.any(relayed)).dump();
            membership.update();
            serve();
            // The service's news can change the shared wishes. Only the session is copied, since
            // isEnabled is 0 over there and would switch the voices off; taking over the count
            // keeps one change from starting the membership twice.
            if (gVoice.wishes.changes == wishes.changes)
                continue;
            wishes.changes = gVoice.wishes.changes;
            wishes.session = gVoice.wishes.session;
            membership.begin();
        }
        met += room.self != 0;
        membership.end();
    });
    EXPECT_GT(met, 0);
}

// Files that another program may have changed, or another copy of the game left behind.
TEST(HostileFiles, AreLeftOrRead)
{
    const TestFolder folder;
    // Both paths lead into the test's folder, so the player's own files are neither read nor
    // overwritten.
    setenv("KLW_SETTINGS", (folder / "settings").c_str(), 1);
    setenv("KLX_SIGNAL_SESSION_DIR", (folder / "network").c_str(), 1);
    // The fourth line, 3, is the tournament that the check below looks for; the time is the
    // present one, so that an unchanged token is not too old.
    const std::string token =
        "klw lobby rejoin 1\n" + std::to_string(std::time(nullptr)) + "\nABC234\n3\n" + std::string(32, 'a') + "\n";
    const json account = {{"refresh_token", "secret"}, {"user_id", kGeneration}};
    const json session = {{"access_token", "a"}, {"refresh_token", "r"}, {"user", {{"id", kGeneration}}}};
    Outside outside;
    u32 tokens = 0, accounts = 0;
    tryHostile(60, [&] {
        folder.write("lobby_rejoin.txt", outside.change(token));
        Rejoin_Load();
        tokens += Rejoin_TokenFor("ABC234").tournament == 3;
        // Drops the token, so that the next round can't count this one again when its own file is
        // refused.
        Rejoin_Forget("test");

        // Changed twice: first the values inside valid JSON, then the written text, which may no
        // longer be JSON.
        folder.write("network/player-0.json", outside.change(outside.change(account).dump()));
        signalling::Identity identity;
        // A file that can't be read must not cost the player his slot; he gets one without a user
        // id.
        ASSERT_TRUE(signalling::identitySlotFor(identity, "player"));
        ASSERT_TRUE(identity.userId.empty() || identity.userId.size() == 36);
        accounts += !identity.userId.empty();
        signalling::storeSession(identity, outside.change(session), 1);
    });
    EXPECT_TRUE(tokens && accounts);
    setenv("KLW_SETTINGS", "", 1);
}

} // namespace
