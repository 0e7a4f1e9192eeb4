// Two members of a room whose service is played by the test.
#include "peer/tag/direct/transport.h"

#include "online/digest.h"
#include "tests/hostile/outside.h"
#include "tests/platform/threads.h"
#include "tests/platform/web_server.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace std::chrono_literals;

namespace {

using online::json;

// Single digits, as serve takes the member from the last character of his ticket. Their sum finds
// the other one: kHost + kGuest - member is 3 - 1 = 2 for the host and 3 - 2 = 1 for the guest.
constexpr u32 kHost = 1, kGuest = 2, kEpoch = 5;
const std::string kGeneration = "0123456789abcdef";

// Plays a kernel up to the point where both members have armed, and gives the host's snapshot of
// it. The answers to the commands aren't looked at, so each step is simply sent for both, also
// where one of them would do.
TagCommandRecord armedRoom()
{
    TagKernel kernel = {};
    auto open = Ttw_New<TagOpenRecord>(kTagOpen, 0);
    open.teamSize = 2;
    Tt_OptionsDefault(&open.options);
    Kernel_Command(&kernel, kHost, std::bit_cast<TagCommandRecord>(open));
    auto join = Ttw_New<TagJoinRecord>(kTagJoin, 0);
    join.level = TagJoinRecord::kLevel;
    Kernel_Command(&kernel, kGuest, std::bit_cast<TagCommandRecord>(join));
    for (const i32 step : {i32{kTagBeginSelect}, i32{kTagChooseFighter}, i32{kTagBeginLoad}, i32{kTagLoaded},
                           i32{kTagArm}, i32{kTagArmed}})
        for (const u32 member : {kHost, kGuest}) {
            TagCommandRecord record = Ttw_Request(step, kernel.room.epoch);
            if (step == kTagBeginLoad || step == kTagLoaded)
                record.value = Tt_LoadDigest(&kernel.room);
            Kernel_Command(&kernel, member, record);
        }
    // The tests speak of kEpoch, so the room gets it in place of its own. The digest is computed
    // after that: a room whose loadDigest isn't the one of its contents can't be taken over.
    kernel.room.epoch = kEpoch;
    kernel.room.loadDigest = Tt_LoadDigest(&kernel.room);
    return Ttw_Snapshot(kernel.room, kHost, kTtAccepted, "TEAMAB");
}

// Two sessions with real links to each other, and a service on this machine that records what they
// say. A test speaks as the service with tell, asks with hears what a member has said, and reads
// the frames of his game with take.
class DirectSessions : public testing::Test {
protected:
    DirectSessions() : server([this](WebClient &client) { serve(client); })
    {
        setenv("KLX_LINK_ADDRESS", "127.0.0.1", 1);
        for (const u32 member : {kHost, kGuest})
            sessions[member] = std::make_unique<direct::Session>(
                direct::Entry{server.url("/"), "TEAMAB", std::string(63, '0') + std::to_string(member), member}, [] {});
    }
    // The server is declared last and so destroyed first. The sessions have to end before that, as
    // serve stays in its loop while a member's connection lasts.
    ~DirectSessions() override { sessions.clear(); }

    // Both ends of each link are here: signals and frames go to the other member.
    void serve(WebClient &client)
    {
        EXPECT_EQ(client.request().path, "/v4/taglink/TEAMAB");
        const u32 member = static_cast<u32>(client.request().headers.at("authorization").back() - '0');
        client.acceptSocket();
        {
            // Held just for the entry: with the lock kept through the loop below, the other
            // member's thread could not pass anything on.
            const std::lock_guard guard(lock);
            ways[member] = &client;
        }
        while (const std::optional<WebClient::Message> message = client.receive())
            pass(member, *message);
        const std::lock_guard guard(lock);
        ways.erase(member);
    }

    // Frames are counted, and go on only while passesFrames is set. Texts are kept for hears, and
    // signals among them go on to the other member with the sender's number. What comes while the
    // other one isn't connected isn't sent later.
    void pass(u32 member, const WebClient::Message &message)
    {
        const std::lock_guard guard(lock);
        const auto other = ways.find(kHost + kGuest - member);
        if (message.isBinary) {
            frames[member]++;
            if (other != ways.end() && passesFrames)
                other->second->send(message.bytes, true);
            return;
        }
        json told = online::parse(message.bytes);
        said[member].push_back(told);
        if (told["type"] != "signal" || other == ways.end())
            return;
        told["from"] = member;
        other->second->send(told.dump());
    }

    // The type and version replace what the content has, but insert leaves keys alone that are
    // already there. So a test can give a wrong epoch or generation and still get the other
    // standard field. The member must be connected, or at throws.
    void tell(u32 member, const char *type, json content = json::object())
    {
        content.update({{"type", type}, {"version", 1}});
        content.insert(standard.begin(), standard.end());
        const std::lock_guard guard(lock);
        ways.at(member)->send(content.dump());
    }

    // What the member has said of this type since the last question.
    std::optional<json> hears(u32 member, const std::string &type, std::chrono::milliseconds patience = kPatience)
    {
        std::optional<json> found;
        comesTrue(
            [&] {
                const std::lock_guard guard(lock);
                std::deque<json> &all = said[member];
                // Messages of other types are dropped on the way, and the search stops behind the
                // first match. After a question for "ready", an earlier "ping" is gone, but a
                // second "ready" is still there.
                while (!found && !all.empty()) {
                    if (all.front()["type"] == type)
                        found = all.front();
                    all.pop_front();
                }
                return found.has_value();
            },
            patience);
        return found;
    }

    // Introduces the two once both connections stand, since tell needs them. A failed ASSERT
    // leaves just this method, so a caller who can't go on without it has to check for that.
    void greet()
    {
        ASSERT_TRUE(comesTrue([this] {
            const std::lock_guard guard(lock);
            return ways.size() == 2;
        }));
        for (const u32 member : {kGuest, kHost}) // whose offer needs somebody who knows him
            tell(member, "hello", {{"self", member}, {"host", kHost}, {"peers", {{{"id", kHost + kGuest - member}}}}});
    }

    // Brings both into a direct battle with hello, prepare and commit, and awaits the members'
    // answers in between. The host's ping of 0 shows that he has begun; after a cancel it is -1.
    void begin()
    {
        greet();
        // Without a time for the way through the service, the guest can't tell that the links are
        // quicker, and doesn't get ready.
        for (auto &[member, session] : sessions)
            session->mail.roomPing = 1'000;
        ASSERT_TRUE(hears(kHost, "ready") && hears(kGuest, "ready"));
        const TagCommandRecord room = armedRoom();
        const std::string digest = UpdSha256_Hex(Ttw_Bytes(room));
        for (const u32 member : {kHost, kGuest}) {
            tell(member, "prepare", {{"snapshot", Upd_HexText(&room, sizeof room)}, {"digest", digest}});
            ASSERT_TRUE(hears(member, "prepared"));
            tell(member, "commit", {{"digest", std::string(64, '0')}}); // of something else
        }
        for (const u32 member : {kHost, kGuest})
            tell(member, "commit", {{"digest", digest}});
        ASSERT_TRUE(comesTrue([&] { return sessions[kHost]->mail.ping == 0; }));
        // The only input of the battle. The guest sends none, and the frames must come
        // nevertheless.
        sessions[kHost]->mail.send(Ttw_Request(kTagInput, kEpoch));
    }

    // The numbers of the next frames that the member's game gets.
    std::vector<u32> take(u32 member, std::size_t count)
    {
        // Everything that waits is read, so there can be more numbers than count, and fewer when
        // the patience ends first. Whoever goes on from here needs the last number, not count.
        std::vector<u32> numbers;
        comesTrue([&] {
            while (const std::optional<TagArrival> arrival = sessions[member]->mail.read())
                numbers.push_back(TagSentFrames::numberOf(arrival->record));
            return numbers.size() >= count;
        });
        return numbers;
    }

    static void expectInOrder(const std::vector<u32> &numbers, u32 first)
    {
        ASSERT_FALSE(numbers.empty());
        for (const u32 number : numbers)
            EXPECT_EQ(number, first++);
    }

    json standard = {{"epoch", kEpoch}, {"generation", kGeneration}};
    std::mutex lock; // guards what the service knows
    std::map<u32, WebClient *> ways;
    std::map<u32, std::deque<json>> said;
    std::map<u32, i32> frames;
    bool passesFrames = true;
    std::map<u32, std::unique_ptr<direct::Session>> sessions;
    WebServer server; // its threads use the rest
};

TEST_F(DirectSessions, LinksCarryABattleWithoutTheServiceAndTheServiceWithoutLinks)
{
    // The service swallows all frames now, so those that the guest gets can only have come over
    // the link.
    passesFrames = false;
    ASSERT_NO_FATAL_FAILURE(begin());
    const std::vector<u32> direct = take(kGuest, 5);
    ASSERT_NO_FATAL_FAILURE(expectInOrder(direct, 0));
    expectInOrder(take(kHost, 5), 0);

    {
        const std::lock_guard guard(lock);
        passesFrames = true;
    }
    // Nobody reads during this pause. What comes meanwhile has to be there afterwards, since the
    // guest's numbers must go on right behind direct.back().
    std::this_thread::sleep_for(50ms);
    tell(kHost, "relay");
    expectInOrder(take(kGuest, 10), direct.back() + 1);

    tell(kHost, "cancel");
    EXPECT_TRUE(comesTrue([&] { return sessions[kHost]->mail.ping == -1; }));
    EXPECT_FALSE(sessions[kGuest]->mail.hasFailed);
}

TEST_F(DirectSessions, AreOnlyReadyWhenLinksAreQuickerThanTheService)
{
    greet();
    EXPECT_TRUE(hears(kHost, "ready"));
    // Time alone must not make the guest ready: he still lacks a roomPing to compare the link
    // with.
    Clock_Forward(500 * kNsPerMs);
    EXPECT_FALSE(hears(kGuest, "ready", 100ms));
    sessions[kGuest]->mail.roomPing = 1'000;
    const std::optional<json> ready = hears(kGuest, "ready");
    ASSERT_TRUE(ready);
    EXPECT_EQ((*ready)["peers"][0]["id"], kHost);
    EXPECT_EQ((*ready)["generation"], kGeneration);
}

TEST_F(DirectSessions, HearNothingThatIsNotForThem)
{
    ASSERT_TRUE(hears(kHost, "ping"));
    const json hello = {{"self", kHost}, {"host", kHost}, {"peers", {{{"id", kGuest}}}}};
    const struct {
        const char *name;
        json change;
    } cases[] = {
        {"another member", {{"self", kGuest}}},
        {"no host", {{"host", 0}}},
        {"15 digits", {{"generation", "123456789abcdef"}}},
        {"no digits", {{"generation", "0123456789abcdeg"}}},
        {"a negative epoch", {{"epoch", -1}}},
    };
    for (const auto &bad : cases) {
        json message = hello;
        message.update(bad.change);
        tell(kHost, "hello", message);
    }
    // One wait for all five cases, as a single accepted hello would bring a signal. The good hello
    // afterwards shows that the silence came from the changes.
    EXPECT_FALSE(hears(kHost, "signal", 300ms));
    tell(kHost, "hello", hello);
    EXPECT_TRUE(hears(kHost, "signal"));

    const TagCommandRecord room = armedRoom();
    tell(kHost, "prepare", {{"snapshot", Upd_HexText(&room, sizeof room)}, {"digest", std::string(64, 'a')}});
    EXPECT_FALSE(hears(kHost, "prepared", 100ms));
}

TEST(HostedBattle, KeepsWhatItsServiceMisses)
{
    std::vector<u32> streamed;
    direct::HostedBattle battle(
        [](const TagCommandRecord &) {},
        [&](const TagCommandRecord &frame) { streamed.push_back(TagSentFrames::numberOf(frame)); });
    const auto run = [&](i32 frames) {
        for (const u32 end = battle.nextFrame() + static_cast<u32>(frames); battle.nextFrame() < end; battle.tick())
            Clock_Forward(29 * kNsPerMs);
    };
    ASSERT_TRUE(battle.prepare(armedRoom()) && battle.start());
    battle.stream(0);
    battle.take(kHost, Ttw_Request(kTagInput, kEpoch));
    run(3);
    EXPECT_EQ(streamed, (std::vector<u32>{0, 1, 2}));

    battle.stopStream(); // and comes back soon
    run(20);
    EXPECT_EQ(streamed.size(), 3u);
    // At least 20 frames are missing from number 3 on, but one resend brings at most 16: 3 + 16 =
    // 19. Another one right after it brings nothing, and 250 ms later the rest follows.
    battle.stream(3);
    battle.resend();
    EXPECT_EQ(streamed.size(), 19u);
    battle.resend();
    EXPECT_EQ(streamed.size(), 19u);
    Clock_Forward(250 * kNsPerMs);
    battle.resend();
    run(1);
    EXPECT_EQ(streamed.back(), battle.nextFrame() - 1);
    EXPECT_EQ(streamed.size(), battle.nextFrame());

    battle.stopStream(); // for too long
    run(600);
    battle.stream(static_cast<u32>(streamed.size()));
    // The gap is only found when resend looks for frames that are no longer there. The battle
    // keeps 512, so with nextFrame at 624 the oldest is 112. findGap tells it once, and is empty
    // after that.
    EXPECT_FALSE(battle.findGap());
    battle.resend();
    const std::optional<u32> first = battle.findGap();
    ASSERT_TRUE(first);
    EXPECT_EQ(*first, battle.nextFrame() - 512);
    EXPECT_FALSE(battle.findGap());
    run(30);
    battle.stream(*first); // still there, although newer ones have come
    battle.resend();
    EXPECT_EQ(streamed.back(), *first + 15);
}

TEST_F(DirectSessions, SurviveWhateverTheServiceSays)
{
    greet();
    const std::string snapshot(Ttw_Bytes(armedRoom()));
    const json messages[] = {
        {{"type", "hello"},
         {"self", kGuest},
         {"host", kHost},
         {"nextFrame", 3},
         {"active", true},
         {"peers", {{{"id", kHost}}, {{"id", 3}}}},
         {"iceServers", {{{"urls", "turn:127.0.0.1:9"}, {"username", "u"}, {"credential", "c"}}}}},
        {{"type", "signal"}, {"from", kHost}, {"signal", {{"type", "offer"}, {"sdp", "a=ice-ufrag:u\na=ice-pwd:p\n"}}}},
        {{"type", "prepare"},
         {"snapshot", Upd_HexText(snapshot.data(), snapshot.size())},
         {"digest", UpdSha256_Hex(snapshot)}},
        {{"type", "commit"}, {"digest", UpdSha256_Hex(snapshot)}},
        {{"type", "resume-ack"}, {"nextFrame", 0}},
        {{"type", "relay"}},
        {{"type", "cancel"}},
    };
    Outside outside;
    const auto frameFrom = [&](u32 sender) {
        // kGeneration read as a hexadecimal number, with its lower half first: 89abcdef, then
        // 01234567.
        constexpr TagLinkMark kMark = {0x314B4C54, {0x89ABCDEF, 0x01234567}}; // of the generation
        constexpr i32 kNumbers[] = {kTagInput, kTagInputs, kTagLinkPing, kTagLinkEcho};
        TagLinkFrame frame = {.mark = kMark, .sender = sender, .record = Ttw_Request(outside.any(kNumbers), kEpoch)};
        frame.record.a = static_cast<i32>(outside.below(20)) - 1;
        frame.record.b = static_cast<i32>(outside.below(20)) - 1;
        return std::string(TagLink_Bytes(frame));
    };
    tryHostile(100, [&] {
        // Each message is completed first and changed only then, so that much of it can still fit.
        // self is set to the receiver, as a hello for somebody else is ignored.
        json message = outside.any(messages);
        message["version"] = 1;
        message.insert(standard.begin(), standard.end());
        const u32 member = outside.below(2) ? kHost : kGuest;
        if (message.contains("self"))
            message["self"] = member;
        const std::string text = outside.change(message).dump();
        const std::lock_guard guard(lock);
        if (const auto way = ways.find(member); way != ways.end()) {
            way->second->send(text);
            way->second->send(outside.change(frameFrom(kHost + kGuest - member)), true);
        }
    });
    // Both still listen.
    for (const u32 member : {kHost, kGuest})
        ASSERT_TRUE(comesTrue([&] {
            const std::lock_guard guard(lock);
            return ways.contains(member);
        }));
    greet();
    EXPECT_TRUE(hears(kHost, "ping") && hears(kGuest, "ping"));
}

TEST(HostedBattle, EndsWhenAllHaveSeenItsEnd)
{
    direct::HostedBattle battle([](const TagCommandRecord &) {}, [](const TagCommandRecord &) {});
    ASSERT_TRUE(battle.prepare(armedRoom()) && battle.start());
    battle.take(kHost, Ttw_Request(kTagInput, kEpoch));
    battle.tick();
    TtRoom room = Ttw_Decode(armedRoom())->room;
    // With one seat still in the battle, a tick after 200 ms brings four frames. When both have
    // ended, the same tick brings none.
    for (const u32 frames : {4u, 0u}) {
        room.seats[0].hasEnded = 1;
        room.seats[1].hasEnded = frames == 0;
        battle.follow(room);
        const u32 before = battle.nextFrame();
        Clock_Forward(200 * kNsPerMs);
        battle.tick();
        EXPECT_EQ(battle.nextFrame() - before, frames);
    }
}

TEST(DirectTransport, LinksWithTheNewestTicketOnceNoBattleNeedsTheOldOne)
{
    WebServer server([](WebClient &client) {
        const auto send = [&](const auto &record) {
            client.send(Ttw_Bytes(std::bit_cast<TagCommandRecord>(record)), true);
        };
        const auto sendSettings = [&](u32 isDirect) {
            auto settings = Ttw_New<TagTransportRecord>(kTagTransport, kEpoch);
            settings.abilities = TagTransportRecord::kKnowsDirectLinks;
            settings.isDirect = isDirect;
            settings.directEpoch = kEpoch;
            send(settings);
        };
        const auto sendTicket = [&](char digit) {
            auto ticket = Ttw_New<TagTicketRecord>(kTagDirectTicket, kEpoch);
            std::ranges::fill(ticket.ticket, digit);
            send(ticket);
        };
        if (client.acceptSocket() && client.request().path == "/v2/room/TEAMAB") {
            // Two tickets come before the direct battle and one during it. The member should link
            // with 2, the newer of the first two, and keep 3 until the battle is no longer direct.
            send(armedRoom());
            sendSettings(0);
            sendTicket('1');
            sendTicket('2');
            sendSettings(1);
            sendTicket('3');
            // Holds the direct battle until the member says something, which the test does with
            // its keep-alive. Only then do the settings end it.
            client.receive();
            sendSettings(0);
        }
        while (client.receive())
            continue;
    });
    TagDirect member(server.url());
    member.enter("TEAMAB");
    const auto linksWith = [&](char digit, std::chrono::milliseconds patience = kPatience) {
        return comesTrue(
            [&] {
                member.receive();
                return std::ranges::any_of(server.requests(), [digit](const WebRequest &request) {
                    const auto bearer = request.headers.find("authorization");
                    return bearer != request.headers.end() && bearer->second == "Bearer " + std::string(64, digit);
                });
            },
            patience);
    };
    EXPECT_TRUE(linksWith('2'));
    EXPECT_TRUE(comesTrue([&] {
        member.receive();
        return member.isDirect();
    }));
    EXPECT_FALSE(linksWith('3', 100ms));
    member.send(Ttw_Request(kTagKeepAlive, kEpoch));
    EXPECT_TRUE(linksWith('3'));
}

TEST(DirectMail, BringsEachFrameOnceAndFailsWhenOneIsLost)
{
    const auto frame = [](u32 number, u32 late = 0) {
        auto record = Ttw_New<TagInputsRecord>(kTagInputs, kEpoch);
        record.frame = number;
        record.lateSeats = late;
        return std::bit_cast<TagCommandRecord>(record);
    };
    direct::Mail mail([] {});
    // The repeated 700 is dropped. 188 is 700 - 512 and takes the place of 700, as the mail
    // remembers frames by their number modulo 512, while 701 has a place of its own.
    for (const u32 number : {700u, 700u, 188u, 701u})
        mail.deliver(frame(number), 1);
    for (const u32 number : {700u, 188u, 701u})
        EXPECT_EQ(TagSentFrames::numberOf(mail.read()->record), number);
    EXPECT_FALSE(mail.read());
    EXPECT_TRUE(mail.knows(frame(701)));
    EXPECT_FALSE(mail.knows(frame(700))); // 188 has its place
    EXPECT_FALSE(mail.hasFailed);
    // The same number with other contents can't be a repetition, so the mail fails.
    mail.deliver(frame(701, 1), 1);
    EXPECT_TRUE(mail.hasFailed);

    direct::Mail inputs([] {}), frames([] {});
    for (i32 i = 0; i < 512; i++)
        EXPECT_TRUE(inputs.send(frame(0)));
    // The 513th doesn't fit. The middle part takes the waiting inputs out, and the last one shows
    // that this doesn't make up for the lost one.
    EXPECT_FALSE(inputs.send(frame(0)) || inputs.takeInputs().empty() || inputs.send(frame(0)));
    for (u32 i = 0; i < 1024; i++)
        frames.deliver(frame(i), 1);
    EXPECT_FALSE(frames.hasFailed);
    frames.deliver(frame(1024), 1);
    EXPECT_TRUE(frames.hasFailed);
}

} // namespace
