// Rooms without a server, with the test as the online service and as the other members.
#include "peer/tag/p2p/session.h"

#include "tests/online/played_service.h"
#include "tests/platform/threads.h"

namespace {

using nlohmann::json;

// The rooms and signals of these tests all carry this one, and the last test expects it back when
// the session leaves its room.
constexpr char kGeneration[] = "01234567-89ab-cdef-0123-456789abcdef";

// The test stands on all sides of one session. It puts the player's commands into the mailbox,
// answers the session's questions to the service, emits the events that the service would push,
// and plays another member with links of its own. After such a step it calls pass(), in which the
// session takes up what has come.
class PeerSession : public testing::Test {
protected:
    PeerSession()
    {
        // The members, and so the session, are made before this body runs. These settings
        // therefore reach only what reads the environment later.
        setenv("KLX_LINK_ADDRESS", "127.0.0.1", 1);
        for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
            setenv(server, "127.0.0.1:9", 1);
    }

    // The host is always member 1, so a self of 1 makes the player the host and 2 makes him a
    // guest. Member 2 is called "P2", which a test looks for in the host's snapshot.
    static json room(u32 self, const std::vector<u32> &members)
    {
        json list = json::array();
        for (const u32 member : members)
            list.push_back({{"peer", member}, {"name", "P" + std::to_string(member)}});
        return {{"room", "t1"},   {"generation", kGeneration}, {"code", "ABC234"}, {"host", 1}, {"self", self},
                {"members", list}};
    }

    void play(const TagCommandRecord &record)
    {
        mailbox.put(record);
        session->pass();
    }

    void open()
    {
        // Two teams of 5 have places for the ten members whom the first test announces.
        auto record = Ttw_New<TagOpenRecord>(kTagOpen, 0);
        record.teamSize = 5;
        Tt_OptionsDefault(&record.options);
        play(std::bit_cast<TagCommandRecord>(record));
        service.answer("create", room(1, {1}));
        // The first pass, in play(), asks the service, and this one takes in its answer. Before
        // that there is no room.
        session->pass();
    }

    // Leaves the question to the service unanswered, since the tests differ in what comes next.
    void queue()
    {
        auto record = Ttw_New<TagOpenRecord>(kTagOpen, 0);
        record.teamSize = 2;
        record.isQuickMatch = 1;
        play(std::bit_cast<TagCommandRecord>(record));
    }

    void join()
    {
        play(Ttw_Request(kTagJoin, 0));
        service.answer("join", room(2, {1, 2}));
        session->pass();
        // No pass follows here. The callers' next one takes in this answer.
        service.answer("turn_credentials", {{"state", "disabled"}});
    }

    // Whether the service is asked to pass something on to him.
    bool calls(u32 member)
    {
        // Takes one signal per try and answers it, also when it is for somebody else. Such a
        // signal is gone afterwards, so a later call can't find it again.
        return comesTrue([&] {
            session->pass();
            const json signal = service.take("signal");
            if (!signal.is_null())
                service.answerLast({{"state", "sent"}});
            return !signal.is_null() && signal["to"] == member;
        });
    }

    // The other end of a link that the test makes, until this has come true.
    bool withPeer(TagLinks &links, u32 self, u32 peer, const std::function<bool()> &event)
    {
        // Each round lets the session work, carries its signals to the test's links, and carries
        // the news of those links back as events of the service. The event is checked last, when
        // the round's records are already in heard. The session must still exist.
        return comesTrue([&] {
            session->pass();
            for (json signal; !(signal = service.take("signal")).is_null();) {
                service.answerLast({{"state", "sent"}});
                const json &body = signal["body"];
                // An offer or answer has its text under "sdp", a candidate under "candidate".
                // Whichever is there is passed on.
                links.signal(peer, {signal["kind"], body.value("sdp", body.value("candidate", ""))});
            }
            // Other news, such as the end of a link, is dropped here. A test that waits for it
            // must read the links itself.
            while (const std::optional<TagLinkNews> news = links.next()) {
                const auto &[kind, text, media] = news->signal;
                const json body = kind == "candidate" ? json{{"candidate", text}, {"mid", media}} : json{{"sdp", text}};
                if (news->kind == TagLinkNews::kSignal)
                    signalling::emitEvent("klx.signal", {{"generation", kGeneration},
                                                         {"from", self},
                                                         {"to", peer},
                                                         {"channel", "tag"},
                                                         {"kind", kind},
                                                         {"body", body}});
                else if (news->kind == TagLinkNews::kRecord)
                    heard.push_back(news->record);
            }
            return event();
        });
    }

    // Finds the first such record, not the latest. The pointer goes into a vector that grows in
    // withPeer(), so copy the record if it is needed after that.
    const TagCommandRecord *find(i32 number) const
    {
        const auto found = std::ranges::find(heard, number, &TagCommandRecord::number);
        return found == heard.end() ? nullptr : &*found;
    }

    // The player's room gets a guest, who has heard the hello.
    void visit(TagLinks &guest)
    {
        // The room must be open before the event can add member 2 to it. The guest makes no offer,
        // as that is the session's part here. A failed ASSERT leaves only this method, which is
        // why the tests call it within ASSERT_NO_FATAL_FAILURE.
        open();
        signalling::emitEvent("klx.room", room(1, {1, 2}));
        session->pass();
        service.answer("turn_credentials", {{"state", "disabled"}});
        guest.setMark(mark, 2);
        guest.open(1, {.makesOffer = false});
        ASSERT_TRUE(withPeer(guest, 2, 1, [this] { return find(p2p::kHello); }));
    }

    // The order of the channels counts: isOpen() is asked for them by index, 0 for control and 1
    // for input. The tests declare the wake before the links, so it outlives them.
    static TagLinks makeLinks(TagWake &wake)
    {
        return {{{"Any", {"klx-room-control-v1", true, true}}, {"Any", {"klx-tag-input-v1", false, false}}}, wake};
    }

    // The session works with the mailbox and is declared after it, so it is destroyed first. It is
    // held by pointer because some tests end it early, to see what it does then.
    PlayedService service;
    p2p::Mailbox mailbox;
    std::unique_ptr<p2p::Session> session = std::make_unique<p2p::Session>(mailbox);
    // The last two numbers are the first sixteen digits of kGeneration, so change them together.
    const TagLinkMark mark{0x32504C4B, {0x01234567, 0x89ABCDEF}};
    std::vector<TagCommandRecord> heard; // by the peer
};

// Ten members fill the room, and nobody's link ever stands. When nine of them are replaced by
// three others, the session must still be able to call the newest one, 13.
TEST_F(PeerSession, FreesThePlacesOfThoseWhoGoBeforeTheirLinkStands)
{
    open();
    ASSERT_TRUE(mailbox.isOpen);
    signalling::emitEvent("klx.room", room(1, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    session->pass();
    service.answer("turn_credentials", {{"state", "disabled"}});
    ASSERT_TRUE(calls(10));
    signalling::emitEvent("klx.room", room(1, {1, 11, 12, 13}));
    EXPECT_TRUE(calls(13));
    signalling::emitEvent("klx.room", room(1, {1}));
    session->pass();
    // Takes away the questions from before, so that one found after the clock has moved must be
    // new.
    while (!service.take("get_signals").is_null())
        ;
    Clock_Forward(30'000 * kNsPerMs);
    session->pass();
    EXPECT_TRUE(service.take("get_signals").is_null()) << "nobody is awaited";
    EXPECT_FALSE(mailbox.failure);
}

// The guest gets no snapshot of the room until he has sent the hello back with a set to 1. A
// request that he sends before that doesn't change this.
TEST_F(PeerSession, AHostAdmitsWhoeverKnowsItsRules)
{
    TagWake wake;
    TagLinks guest = makeLinks(wake);
    ASSERT_NO_FATAL_FAILURE(visit(guest));
    EXPECT_FALSE(find(kTagSnapshot));
    guest.send(1, p2p::kControl, Ttw_Request(kTagKeepAlive, 1)); // not heard yet
    // A copy, since heard grows while the test goes on.
    TagCommandRecord answer = *find(p2p::kHello);
    EXPECT_EQ(answer.b, 2);
    answer.a = 1;
    guest.send(1, p2p::kControl, answer);
    ASSERT_TRUE(withPeer(guest, 2, 1, [this] { return find(kTagSnapshot); }));
    EXPECT_STREQ(Ttw_Decode(*find(kTagSnapshot))->room.seats[1].name, "P2");

    guest.close(1);
    // Empties the mailbox and looks at the newest snapshot of this round. If none has come, the
    // answer is no and the next round tries again.
    const auto isAlone = [this] {
        std::optional<TagNews> news;
        while (const std::optional<TagArrival> arrival = mailbox.receive())
            if (arrival->record.number == kTagSnapshot)
                news = Ttw_Decode(arrival->record);
        return news && Tt_Humans(&news->room) == 1;
    };
    EXPECT_TRUE(withPeer(guest, 2, 1, isAlone));
}

// The parameter says whether the mailbox is told to fail before the session ends, which must
// change the result that the guest hears.
class PeerHostGoes : public PeerSession, public testing::WithParamInterface<bool> {};

TEST_P(PeerHostGoes, AndClosesHisRoom)
{
    TagWake wake;
    TagLinks guest = makeLinks(wake);
    ASSERT_NO_FATAL_FAILURE(visit(guest));
    TagCommandRecord answer = *find(p2p::kHello);
    answer.a = 1;
    guest.send(1, p2p::kControl, answer);
    ASSERT_TRUE(withPeer(guest, 2, 1, [this] { return find(kTagSnapshot); }));
    const bool isTooSlow = GetParam();
    if (isTooSlow)
        mailbox.fail();
    // From here on withPeer() can't be used, because it calls the session. The loop below reads
    // the guest's links directly.
    session = nullptr;
    std::optional<TagNews> last;
    EXPECT_TRUE(comesTrue([&] {
        const std::optional<TagLinkNews> news = guest.next();
        if (news && news->record.number == kTagSnapshot)
            last = Ttw_Decode(news->record);
        return news && news->kind == TagLinkNews::kEnded;
    }));
    // The last snapshot has to arrive before the link ends. If none did, value() throws and the
    // test fails.
    EXPECT_EQ(last.value().room.phase, kRoomEnded);
    EXPECT_EQ(last.value().result, isTooSlow ? kTtHostTooSlow : kTtAccepted);
}
INSTANTIATE_TEST_SUITE_P(Why, PeerHostGoes, testing::Bool(), [](const testing::TestParamInfo<bool> &isTooSlow) {
    return isTooSlow.param ? "SinceHisMachineIsTooSlow" : "OfHisOwnWill";
});

// The guest sends 1000 requests a round until his link is gone. The mailbox must show no failure,
// so the host's own room goes on.
TEST_F(PeerSession, AFloodCostsItsSenderHisLinkAlone)
{
    TagWake wake;
    TagLinks guest = makeLinks(wake);
    ASSERT_NO_FATAL_FAILURE(visit(guest));
    EXPECT_TRUE(withPeer(guest, 2, 1, [&] {
        for (i32 i = 0; i < 1000; i++)
            guest.send(1, p2p::kControl, Ttw_Request(kTagKeepAlive, 1));
        return !guest.has(1);
    }));
    EXPECT_FALSE(mailbox.failure);
}

// The guest sends 300 inputs, 50 a round and thus in six rounds, which must not cost him his link.
TEST_F(PeerSession, WhatALineHasHeldBackIsNoFlood)
{
    constexpr i32 kHeldBack = 300, kAtOnce = 50;
    constexpr u32 kLast = 9;

    TagWake wake;
    TagLinks guest = makeLinks(wake);
    ASSERT_NO_FATAL_FAILURE(visit(guest));
    TagCommandRecord record = *find(p2p::kHello);
    record.a = 1;
    guest.send(1, p2p::kControl, record);
    ASSERT_TRUE(withPeer(guest, 2, 1, [this] { return find(kTagSnapshot); }));
    i32 sent = 0;
    Repeat asks;
    EXPECT_TRUE(withPeer(guest, 2, 1, [&] {
        for (i32 i = 0; i < kAtOnce && sent < kHeldBack; i++, sent++)
            guest.send(1, p2p::kControl, Ttw_Request(kTagInput, 1));
        record = Ttw_Request(kTagKeepAlive, 1);
        record.serial = kLast;
        if (sent == kHeldBack && asks.isDue(100))
            guest.send(1, p2p::kControl, record);
        // Stops at a lost link too, instead of waiting in vain. The check after it tells the two
        // endings apart. The serial 9 shows that the session has answered a request sent after all
        // 300 inputs.
        return !guest.has(1) || std::ranges::find(heard, kLast, &TagCommandRecord::serial) != heard.end();
    }));
    EXPECT_TRUE(guest.has(1));
}

// The player is the guest here, and the test is his host, who makes the offer and sends snapshots
// and frames.
TEST_F(PeerSession, AGuestPutsFramesInOrderAndAsksForLostOnes)
{
    join();
    TagWake wake;
    TagLinks host = makeLinks(wake);
    host.setMark(mark, 1);
    host.open(2, {.makesOffer = true});
    // Both channels are needed: snapshots go over control, frames over the other one.
    ASSERT_TRUE(withPeer(host, 1, 2, [&] { return host.isOpen(2, 0) && host.isOpen(2, 1); }));
    TtRoom room = {};
    Tt_Open(&room, 1, "Ann", 2, 0);
    Tt_Join(&room, 2, "Ben", 0);
    room.phase = kRoomRunning;
    const auto sendFrame = [&](u32 number) {
        auto frame = Ttw_New<TagInputsRecord>(kTagInputs, room.epoch);
        frame.frame = number;
        host.send(2, p2p::kInputs, std::bit_cast<TagCommandRecord>(frame));
    };
    host.send(2, p2p::kControl, Ttw_Snapshot(room, 3, kTtAccepted, "ABC234")); // for somebody else
    host.send(2, p2p::kControl, Ttw_Snapshot(room, 2, kTtAccepted, "ABC234"));
    ASSERT_TRUE(withPeer(host, 1, 2, [this] { return mailbox.isOpen.load(); }));
    // The snapshot for member 3 was sent first, yet the first one in the mailbox is for member 2.
    // The other was not passed on.
    EXPECT_EQ(Ttw_Decode(mailbox.receive()->record)->recipient, 2u);
    // Frame 0 is held back. The guest must ask for it by its number, and must not give 1 and 2 to
    // the game before it.
    sendFrame(2);
    sendFrame(1);
    ASSERT_TRUE(withPeer(host, 1, 2, [this] { return find(p2p::kMissing); }));
    EXPECT_EQ(find(p2p::kMissing)->a, 0);
    EXPECT_FALSE(mailbox.receive());
    sendFrame(0);
    ASSERT_TRUE(withPeer(host, 1, 2, [this] { return mailbox.received() == 3; }));
    for (u32 number = 0; number < 3; number++)
        EXPECT_EQ(std::bit_cast<TagInputsRecord>(mailbox.receive()->record).frame, number);

    // For a guest the loss of this link is a failure, while a host merely loses a member.
    host.close(2);
    EXPECT_TRUE(withPeer(host, 1, 2, [this] { return mailbox.failure.load(); }));
}

// His game loads something and doesn't look.
TEST_F(PeerSession, WhatWaitsForTheGameStaysLittle)
{
    // Uses the mailbox without the session's help. Each tell() gives a pair, options and snapshot,
    // with a new revision. The 2000 pairs of the loop and the refusal must shrink to one pair. The
    // frame then parts it from the last two pairs, which become one.
    TtRoom room = {};
    Tt_Open(&room, 1, "Ann", 2, 0);
    const auto tell = [&](TtResult result) {
        room.revision++;
        mailbox.give(Ttw_OptionsSnapshot(room), 0);
        mailbox.give(Ttw_Snapshot(room, 1, result, "ABC234"), 0);
    };
    for (i32 i = 0; i < 2000; i++) {
        tell(kTtAccepted);
        mailbox.give(Ttw_Request(kTagChat, 0), 0);
    }
    tell(kTtFull);
    mailbox.give(Ttw_Request(kTagInputs, 0), 0);
    tell(kTtAccepted);
    tell(kTtAccepted);
    EXPECT_FALSE(mailbox.failure);
    std::vector<i32> got;
    u32 last = 0;
    while (const std::optional<TagArrival> arrival = mailbox.receive()) {
        // Chat is left out, so the test says nothing about how much of it stays.
        if (arrival->record.number != kTagChat)
            got.push_back(arrival->record.number);
        if (arrival->record.number == kTagSnapshot)
            last = Ttw_Decode(arrival->record)->room.revision;
    }
    // The refusal, which also says how the room is, and what came after the frame.
    EXPECT_EQ(got, (std::vector<i32>{kTagSharedOptions, kTagSnapshot, kTagInputs, kTagSharedOptions, kTagSnapshot}));
    EXPECT_EQ(last, room.revision);
}

// Another guest sends signals that nobody wants. The host's offer still counts.
TEST_F(PeerSession, AGuestCantKeepOthersOut)
{
    // The room has members 1 and 2, while the 300 signals come from a 3 who isn't in it. Passing
    // after each one lets the session deal with them one by one.
    join();
    const auto signal = [](u32 from, const std::string &kind, const json &body) {
        signalling::emitEvent("klx.signal", {{"generation", kGeneration},
                                             {"from", from},
                                             {"to", 2},
                                             {"channel", "tag"},
                                             {"kind", kind},
                                             {"body", body}});
    };
    for (i32 i = 0; i < 300; i++) {
        signal(3, "candidate", {{"candidate", "candidate:1"}, {"mid", "0"}});
        session->pass();
    }
    TagWake wake;
    TagLinks host = makeLinks(wake);
    host.setMark(mark, 1);
    host.open(2, {.makesOffer = true});
    EXPECT_TRUE(withPeer(host, 1, 2, [&] { return host.isOpen(2, 0); }));
}

// The host holds what he doesn't know the sender of yet.
TEST(PeerSignals, ThatNobodyTakesStayFew)
{
    constexpr u32 kHost = 1, kPatient = 2, kFlooder = 3, kStrangers = 2'000;
    p2p::Signals signals;
    signals.enter(kGeneration, kHost);
    const auto receive = [&](u32 from) {
        signals.receive({{"generation", kGeneration},
                         {"from", from},
                         {"to", kHost},
                         {"channel", "tag"},
                         {"kind", "offer"},
                         {"body", {{"sdp", "v=0"}}}});
    };
    // Returning false means that the signal isn't taken. It stays held, so the senders can be
    // listed again and again, oldest first.
    const auto senders = [&] {
        std::vector<u32> senders;
        signals.deliver([&](u32 from, const TagLinkSignal &) {
            senders.push_back(from);
            return false;
        });
        return senders;
    };
    receive(kPatient);
    for (i32 i = 0; i < 1'000; i++)
        receive(kFlooder);
    EXPECT_EQ(senders().front(), kPatient) << "one sender can't push others out";
    // The strangers are numbers 4 to 2003. At most 400 signals may remain, and 2003 must be the
    // last of them, so older ones have to give way to new ones.
    for (u32 i = 1; i <= kStrangers; i++)
        receive(kFlooder + i);
    EXPECT_LE(senders().size(), 400u);
    EXPECT_EQ(senders().back(), kFlooder + kStrangers) << "what has just come may be a member's";
}

// The service's error code has to reach the player as a sentence, by way of the mailbox's failure.
TEST_F(PeerSession, TellsWhyARoomCantBeEntered)
{
    play(Ttw_Request(kTagJoin, 0));
    service.answer("join", {{"error", "ROOM_FULL"}});
    session->pass();
    EXPECT_STREQ(mailbox.failure, "This Zuv Urav room is full.");
}

// The room's event comes while the question about the queue is still open. That the session then
// asks for credentials shows that it has entered the room.
TEST_F(PeerSession, AQueueCanEndBeforeTheServiceAnswers)
{
    queue();
    signalling::emitEvent("klx.room", room(2, {1, 2}));
    session->pass();
    EXPECT_FALSE(service.take("turn_credentials").is_null());
}

// Each round answers that the player must wait and moves the clock on by a minute, after which the
// session has to ask again. A team size of 2 gives "2v2" and a capacity of 2 * 2 = 4.
TEST_F(PeerSession, WaitsInAQueueAsLongAsItTakes)
{
    queue();
    for (i32 minute = 0; minute < 3; minute++) {
        const json request = service.take("queue");
        EXPECT_EQ(request["rules"], "2v2-114");
        EXPECT_EQ(request["capacity"], 4);
        service.answerLast({{"state", "waiting"}});
        // Takes in the answer before the clock moves, so that the next pass can ask anew.
        session->pass();
        Clock_Forward(60'000 * kNsPerMs);
        session->pass();
    }
    signalling::emitEvent("klx.room", room(1, {1, 2}));
    session->pass();
    EXPECT_TRUE(mailbox.isOpen);
    session = nullptr;
    // Two questions in this order: the first without arguments, the second for the room with its
    // generation.
    EXPECT_EQ(service.take("leave"), json::object());
    EXPECT_EQ(service.take("leave")["generation"], kGeneration);
}

} // namespace
