// Readers of what services and other players send, one by one.
#include "tests/hostile/outside.h"

#include "net/lobby_notes.h"
#include "net/matchmaking/service.h"
#include "net/relay.h"
#include "net/relay/allocation.h"
#include "net/relay/record.h"
#include "online/relay_offer.h"
#include "online/release_key.h"
#include "online/route_policy.h"
#include "online/update/release_files.h"
#include "peer/ice_servers.h"
#include "platform/archive.h"
#include "platform/links/channels.h"
#include "platform/links/description.h"
#include "platform/links/secure_line.h"
#include "platform/web_socket_frames.h"
#include "tests/online/route_document.h"
#include "voice/frame.h"
#include "voice/listening.h"

#include <zip.h>

#include <cstring>
#include <ctime>
#include <deque>
#include <mutex>
#include <usrsctp.h>

namespace {

using nlohmann::json;
using Samples = std::vector<std::string>;

// For steps that are cheap; tests that build whole connections in each step ask for far fewer.
constexpr i32 kTimes = 5'000;

class HostileReaders : public testing::Test {
protected:
    // Everything that a reader has found is looked at, so that a sanitizer sees what lies outside of the text.
    template <typename Bytes>
    static void use(const Bytes &bytes)
    {
        // Being volatile, it keeps the compiler from dropping the reads.
        static volatile u32 sum;
        for (const auto byte : bytes)
            sum = sum + static_cast<u8>(byte);
    }

    // Made anew for each test, so a test gets the same inputs whether it runs alone or after
    // others.
    Outside outside;
};

TEST_F(HostileReaders, RelayServers)
{
    const NetAddress server = {0x7F000001, 3478}, peer = {0x01020304, 7000};
    // Stun_TakeLogin may change it, so later steps go on with what earlier answers left. The
    // samples are signed before that.
    StunLogin login;
    login.realm = "klx";
    login.nonce = "12345678";
    login.isKnown = true;
    // In the error field, the bytes 4 and 1 are code 401, followed by the reason. The length of 6
    // is needed because the text begins with zeros.
    const StunMessage messages[] = {
        StunMessage(StunType::kAllocated).add(StunField::kRelayed, peer).add(StunField::kLifetime, 600u),
        StunMessage(StunType::kBindingAnswer).add(StunField::kXorMappedAddress, peer).sign(login),
        StunMessage(StunType::kAllocateError).add(StunField::kError, std::string_view("\0\0\4\1no", 6)).sign(login),
        StunMessage(StunType::kData).add(StunField::kPeer, peer).add(StunField::kData, "klw data for the game"),
    };
    // Channel data as TURN frames it: channel 0x4000 or 0x4001, a length of 4, then the data.
    Samples samples = {std::string("\x40\0\0\4data", 8), std::string("\x40\1\0\4data", 8)};
    for (const StunMessage &message : messages)
        samples.emplace_back(message.bytes().begin(), message.bytes().end());

    UdpSocket socket;
    ASSERT_TRUE(socket.open(0));
    tryHostile(kTimes, [&] {
        // About once in 100 steps a new relay takes the place of the one that earlier datagrams
        // have worked on.
        if (!outside.below(100)) {
            const auto relay = std::make_shared<Relay>();
            relay->server = server;
            Relay_FinishRoom(relay);
            Relay_RoomPeer(socket, peer);
        }
        const std::string bytes = outside.change(outside.any(samples));
        // It claims to come from the relay's own address. The length is limited to what the array
        // holds, since a changed sample has no fixed size.
        Datagram datagram = {.from = server,
                             .length = static_cast<u32>(std::min<std::size_t>(bytes.size(), Datagram::kRoom)),
                             .bytes = {}};
        std::copy_n(bytes.begin(), datagram.length, datagram.bytes);
        // Its own memory has the right size for sanitizers.
        const std::vector<u8> exact(bytes.begin(), bytes.end());
        if (const std::optional<StunAnswer> answer = StunAnswer::read(exact)) {
            answer->forEachField([](u16, std::string_view value) { use(value); });
            use(answer->error().reason);
            // Only the reading matters here; there is no right address to expect from changed
            // bytes.
            answer->address(StunField::kPeer);
            answer->address(StunField::kMappedAddress);
            Stun_TakeLogin(*answer, &login);
        }
        Relay_Unwrap(&datagram);
        // Unwrapping may take a header off but must never claim more than came in.
        ASSERT_LE(datagram.length, bytes.size());
    });
}

TEST_F(HostileReaders, LobbyNotes)
{
    const Samples samples = {"Match 3: Ana vs Bob", "Ana's match ended (their game left it).",
                             "Tournament: 12 entrants"};
    u32 known = 0;
    tryHostile(kTimes, [&] {
        const auto note = LobbyNote_Read(outside.change(outside.any(samples)));
        if (!note)
            return;
        known++;
        // Each name is a fixed array and has to end within it, or whoever reads it as a text would
        // run on.
        for (const auto &name : note->names)
            ASSERT_TRUE(std::memchr(name, 0, sizeof name));
    });
    // Without a single note that was understood, the check of the names would have proved nothing.
    EXPECT_GT(known, 0u);
}

TEST_F(HostileReaders, WebSocketFrames)
{
    // The first sample holds a whole text, then a message in two parts with a ping between them.
    // The second and fourth give their lengths in 2 and 8 bytes: 0x7E announces 256, 0x7F
    // announces 4. The third closes with code 1000, and its literal is split because the b of
    // "bye" would otherwise count as a hex digit.
    const Samples samples = {std::string("\x81\5hello\x02\1a\x89\4sign\x80\1b", 20),
                             std::string("\x82\x7E\1\0", 4) + std::string(256, 'x'),
                             std::string("\x88\5\3\xE8"
                                         "bye",
                                         7),
                             std::string("\x82\x7F\0\0\0\0\0\0\0\4long", 14)};
    // Above the 256 bytes of the largest sample, so valid messages pass, yet damaged lengths can
    // ask for far more.
    constexpr std::size_t kLongest = 600;
    tryHostile(kTimes, [&] {
        // One reader gets five inputs in a row, so what a damaged frame leaves behind meets the
        // next one.
        WebSocketReader reader(kLongest);
        for (i32 i = 0; i < 5; i++) {
            const std::string bytes = outside.change(outside.any(samples));
            // Cuts anywhere, also within a header, and asks for messages before the rest has come.
            const std::size_t half = outside.below(static_cast<u32>(bytes.size()) + 1);
            reader.add(bytes.data(), half);
            while (const auto content = reader.next())
                ASSERT_LE(content->bytes.size(), kLongest);
            reader.add(bytes.data() + half, bytes.size() - half);
        }
    });
}

TEST_F(HostileReaders, Descriptions)
{
    const LinkDescription end = {"user", "a password", "AB:CD", "actpass", "0"};
    const Samples samples = {end.write({}), end.write(7)};
    tryHostile(kTimes, [&] {
        // What was accepted is written out again, so values that got through have to stand that
        // too.
        if (const auto read = LinkDescription::read(outside.change(outside.any(samples))))
            use(read->write({}));
    });
}

// What the other end of a link says through it.
class HostileChannels : public HostileReaders, public LinkChannelsOwner {
protected:
    // There is no other end, so whatever the channels send is dropped.
    void transmit(std::string_view) override {}
    // Events wait in the queue, so accept and refuse are called after arrived has returned and not
    // from within it.
    void report(LinkEvent event) override { events.push_back(std::move(event)); }

    std::deque<LinkEvent> events;
};

TEST_F(HostileChannels, AreOpenedAndUsed)
{
    // The first two ask for a channel: type 3, kind, priority, reliability and the lengths of
    // label and protocol. So 0, 1, 0, 4 means the label "l" and the protocol "inpu", while the
    // second has no label. A 2 alone is the answer that a channel is open.
    const Samples samples = {std::string("\3\x81\0\0\0\0\0\0\0\1\0\4linpu", 17),
                             std::string("\3\0\0\0\0\0\0\0\0\0\0\1c", 13), "\2", "a message"};
    std::unique_ptr<LinkChannels> channels;
    u32 opened = 0, heard = 0;
    tryHostile(kTimes, [&] {
        if (!outside.below(50))
            channels = nullptr;
        if (!channels) {
            channels = std::make_unique<LinkChannels>(*this);
            channels->open("own", {"control", true, true});
        }
        // Only 20 streams, so that requests meet numbers in use and messages meet open channels.
        // In WebRTC, 50 marks the messages that open channels, and 51 and 53 mark texts and bytes.
        channels->arrived(static_cast<u16>(outside.below(20)), 50 + outside.below(5),
                          outside.change(outside.any(samples)));
        for (; !events.empty(); events.pop_front()) {
            const LinkEvent &event = events.front();
            // Most channels are accepted, as messages are to be heard too; the refused ones test
            // the other way.
            if (event.kind == LinkEvent::kChannel)
                outside.below(4) ? channels->accept(event.channel) : channels->refuse(event.channel);
            opened += event.kind == LinkEvent::kChannelOpen;
            heard += event.kind == LinkEvent::kMessage;
        }
    });
    // Shows that the changes left enough intact to get past the opening.
    EXPECT_TRUE(opened && heard) << opened << " " << heard;
}

// An end of an association. What it sends waits until the test passes it on.
struct AssociationEnd : LinkChannelsOwner {
    void transmit(std::string_view packet) override
    {
        const std::lock_guard guard(lock);
        packets.emplace_back(packet);
    }
    void report(LinkEvent event) override
    {
        const std::lock_guard guard(lock);
        events.push_back(std::move(event));
    }
    // Moves the first thing out under the lock and lets go of it before returning. The caller's
    // work on it may lead back to transmit or report, which would wait forever for a lock still
    // held.
    template <class Thing>
    std::optional<Thing> take(std::deque<Thing> &waiting)
    {
        const std::lock_guard guard(lock);
        if (waiting.empty())
            return std::nullopt;
        Thing first = std::move(waiting.front());
        waiting.pop_front();
        return first;
    }

    std::mutex lock;
    std::deque<std::string> packets;
    std::deque<LinkEvent> events;
    // Declared last and so destroyed first: the lock and the queues still exist if it calls its
    // owner while it ends.
    LinkChannels channels{*this};
};

TEST_F(HostileReaders, Associations)
{
    u32 heard = 0;
    tryHostile(50, [&] {
        const std::shared_ptr<AssociationEnd> ends[] = {std::make_shared<AssociationEnd>(),
                                                        std::make_shared<AssociationEnd>()};
        // The pointer handed over leads to the channels but shares ownership of the whole end, so
        // the queues live as long as the channels are in use. Only the first end gets true.
        for (const auto &end : ends)
            end->channels.connect({end, &end->channels}, end == ends[0]);
        // With this, usrsctp no longer checks the checksum, at which nearly every changed packet
        // would otherwise be dropped before its content is read.
        usrsctp_enable_crc32c_offload(); // whoever attacks knows how to make a checksum
        const i32 channel = ends[0]->channels.open("Room", {"control", true, true});
        // Each round carries what both ends have waiting, so the rounds serve the handshake first
        // and the messages later.
        for (i32 i = 0; i < 40; i++) {
            ends[0]->channels.send(channel, "hello");
            for (u32 from = 0; from < 2; from++) {
                AssociationEnd &to = *ends[1 - from];
                while (const auto packet = ends[from]->take(ends[from]->packets)) {
                    // The first four rounds stay undamaged so that the association can come about.
                    // After that a changed copy goes ahead of one packet in four.
                    if (i > 3 && !outside.below(4))
                        to.channels.take(outside.change(*packet));
                    // The true packet follows in any case, so the association can go on unless the
                    // damaged one has broken it.
                    to.channels.take(*packet);
                }
                while (const auto event = to.take(to.events)) {
                    if (event->kind == LinkEvent::kChannel)
                        to.channels.accept(event->channel);
                    heard += event->kind == LinkEvent::kMessage;
                }
            }
        }
        for (const auto &end : ends)
            end->channels.close();
    });
    // At least one message has to arrive, or the changes would have met only handshakes.
    EXPECT_GT(heard, 0u);
}

// One end gets the other's datagrams with changes, and some of them as they are.
TEST_F(HostileReaders, SecureLines)
{
    tryHostile(30, [&] {
        // Declared before the lines, whose callbacks refer to them, so they still exist while the
        // lines are destroyed.
        std::deque<std::string> forFirst, forSecond;
        SecureLine first([&](std::string_view datagram) { forSecond.emplace_back(datagram); });
        SecureLine second([&](std::string_view datagram) { forFirst.emplace_back(datagram); });
        // Each end gets the fingerprint that it has to find at the other. Exactly one is given
        // true, as one side has to begin the handshake.
        second.start(first.fingerprint(), false);
        first.start(second.fingerprint(), true);
        // Ends as soon as both queues are empty; the 40 stops two ends that keep answering each
        // other.
        for (i32 i = 0; i < 40 && !(forFirst.empty() && forSecond.empty()); i++)
            for (const auto &[line, datagrams] : {std::pair(&first, &forFirst), std::pair(&second, &forSecond)}) {
                if (datagrams->empty())
                    continue;
                // Copied, because pop_front destroys the original and the line may add to the
                // queues while it takes the datagram.
                const std::string datagram = datagrams->front();
                datagrams->pop_front();
                if (!outside.below(3))
                    line->take(outside.change(datagram));
                if (line->take(datagram) == SecureLine::kSecure) {
                    line->write("plain");
                    // The voice is locked first and changed afterwards, so the damage is in the
                    // locked packet. Its first two bytes read as RTP version 2 and payload type
                    // 111.
                    line->unlockVoice(outside.change(line->lockVoice("\x80\x6F voice of a player").value_or("")));
                }
                while (const auto plain = line->read())
                    use(*plain);
            }
    });
}

TEST_F(HostileReaders, OffersOfServers)
{
    const json turn = {{"state", "ready"},   {"hostname", "relay.example"}, {"udp_port", 3478},
                       {"username", "user"}, {"credential", "secret"},      {"expires_at", std::time(nullptr) + 3'000}};
    // The addresses come in both forms, as a list and as a single text, and with or without port
    // and transport.
    const json list = {{{"urls", {"turn:relay.example:3478?transport=udp", "turn:[::1]:1"}},
                        {"username", "user"},
                        {"credential", "secret"}},
                       {{"urls", "turn:relay.example"}, {"username", "user"}, {"credential", "secret"}}};
    tryHostile(kTimes, [&] {
        const auto offer = online::readRelayOffer(outside.change(turn));
        // Replacements include a text of 5,000 characters, which must lead to a refusal and not to
        // an offer.
        ASSERT_TRUE(!offer || offer->host.size() + offer->user.size() + offer->password.size() < 600);
        for (const LinkServer &server : Ice_Servers({Service::kStunFirst}, outside.change(list)))
            ASSERT_FALSE(server.host.empty());
    });
}

// The signature is right: whoever has the key can still make mistakes.
TEST_F(HostileReaders, RoutePolicies)
{
    // Its key has to be known before the first document is read, or none would be accepted.
    const ReleaseSigner signer;
    signer.makeKnown();
    const json terms = RoutePolicy_Terms(3, "primary");
    u32 accepted = 0;
    // Fewer steps, as each one signs a document anew.
    tryHostile(kTimes / 5, [&] {
        klxroute::Policy policy;
        // Half of the changes keep valid JSON with wrong values, which reach the checks of the
        // terms; the others damage the text itself.
        const std::string payload = outside.below(2) ? outside.change(terms).dump() : outside.change(terms.dump());
        const std::string document =
            online::compact({{"payload", payload}, {"signature", signer.sign("KLX-ONLINE-ROUTE-V1\n" + payload)}});
        // One document in four is also changed after signing, which reaches the outer format and
        // the check of the signature.
        accepted += klxroute::decode(outside.below(4) ? document : outside.change(document),
                                     static_cast<u64>(std::time(nullptr)), {}, &policy);
        // Holds for refused documents too: a policy must not be left with a project outside of the
        // two.
        ASSERT_TRUE(policy.project == 0 || policy.project == 1);
    });
    EXPECT_GT(accepted, 0u);
}

TEST_F(HostileReaders, Releases)
{
    const std::string document =
        R"({"tag_name":"v0.1.39.6-R3","body":"Fixes \u00e9 \ud83d\ude00\n","assets":[{"name":"other"},)"
        R"({"name":"one","size":12,"digest":"sha256:)" +
        std::string(64, 'a') + R"(","browser_download_url":"https://x/y"}]})";
    const ReleaseSigner signer;
    signer.makeKnown();
    // Made for the exact text, so a single other byte has to spoil it.
    const std::string signature = signer.sign(document);
    u32 accepted = 0;
    tryHostile(kTimes, [&] {
        const std::string changed = outside.change(document);
        const json release = online::parse(changed);
        use(online::text(release, "body"));
        use(js_asset(release, "one").url);
        UpdateVer_Parse(outside.change(std::string("0.1.39.6-R3")));
        // Here the text stays and the signature varies: three in four are right, which is what
        // lets the count below rise.
        accepted += ReleaseKey_HasSigned(document, outside.below(4) ? outside.change(signature) : signature);
        // The other way round: the right signature must fail for every text but the one it was
        // made for.
        ASSERT_TRUE(changed == document || !ReleaseKey_HasSigned(changed, signature));
    });
    EXPECT_GT(accepted, 0u);
}

TEST_F(HostileReaders, Archives)
{
    zip_error_t error;
    zip_source_t *const buffer = zip_source_buffer_create(nullptr, 0, 0, &error);
    // The writer takes over one reference and gives it up on closing; this second one keeps the
    // finished archive readable.
    zip_source_keep(buffer);
    zip_t *const writer = zip_open_from_source(buffer, ZIP_TRUNCATE, &error);
    // libzip only refers to this memory and reads it when the archive is closed, so it has to live
    // until then.
    const std::string text(3'000, 'a');
    for (const char *const name : {"Klexane/Klexane", "Klexane/translations/de.tsv"})
        zip_file_add(writer, name, zip_source_buffer(writer, text.data(), text.size(), 0), 0);
    zip_dir_add(writer, "Klexane/saves", 0);
    ASSERT_EQ(zip_close(writer), 0);
    zip_source_open(buffer);
    std::string sample(4'096, 0);
    // Shortened to what was read, so that the changes hit the archive and not zeros behind it.
    sample.resize(static_cast<std::size_t>(zip_source_read(buffer, sample.data(), sample.size())));
    zip_source_free(buffer);

    u32 unpacked = 0;
    tryHostile(kTimes, [&] {
        const std::string bytes = outside.change(sample);
        const Archive archive = Archive::inMemory(bytes);
        // The count comes from the damaged archive, so an entry may be missing although its number
        // is below it. It is unpacked only if it can be described.
        for (u32 i = 0; archive.isOpen() && i < archive.count(); i++)
            if (archive.entry(i))
                unpacked += archive.unpack(i).has_value();
    });
    EXPECT_GT(unpacked, 0u);
}

TEST_F(HostileReaders, Voices)
{
    const VoiceFrame frame = {.self = 2, .number = 7, .time = 960, .packet = "\x48 some bytes of a voice"};
    // The third sample begins with 0xB2, which in an RTP header means version 2 with padding, an
    // extension and two further sources. Its last byte is a padding length of 1.
    const Samples samples = {VoiceFrame_ForRelay(frame, 3), VoiceFrame_ForPeer(frame),
                             "\xB2" + VoiceFrame_ForPeer(frame).substr(1) + std::string("\0\0\0\2 more\1", 10)};
    VoiceListening listening;
    u64 time = 1'000;
    u16 number = 0;
    u32 heard = 0;
    tryHostile(kTimes, [&] {
        const std::string bytes = outside.change(outside.any(samples));
        // Both readers get every sample, including those that were made for the other one.
        for (const auto &read : {VoiceFrame_FromRelay(bytes), VoiceFrame_FromPeer(bytes)})
            if (read)
                listening.receive(outside.below(2) ? read->number : ++number, read->packet, time);
        // Time moves on by 20 with each step, whether or not a frame came, so gaps are played too.
        heard += !listening.play(time += 20).empty();
    });
    EXPECT_GT(heard, 0u);
}

TEST_F(HostileReaders, MatchmakingAnswers)
{
    // An address is either plain or has "relay=" before it, and the watchers are lists within a
    // list, so changes also hit the nesting.
    const std::string answer =
        R"({"code":"ABC234","key":"k","now":1800000000,"widen":2,"region":"EU","peer":{"name":"Bob","addrs":["1.2.3.4:7000",)"
        R"("relay=1.2.3.4:7000"]},"watchers":[["1.2.3.4:7000"],["5.6.7.8:1"]],"error":"build key","why":"time"})";
    tryHostile(kTimes, [&] {
        const std::string changed = outside.change(answer);
        // Empty for each answer, so the count checked below comes from this answer alone.
        MatchState state = {};
        json_peer(changed, &state);
        ASSERT_LE(state.peerAddressCount, MatchState::kMostAddresses);
        const auto watchers = json_watchers(changed);
        // No list at all is a fair result, but one that is returned has to keep to the limit.
        ASSERT_TRUE(!watchers || watchers->size() <= static_cast<std::size_t>(kMostMatchWatchers));
        Json_Number(changed, "widen");
        clock_learn(changed);
        // The same answer is read for every kind of question, whether or not its error fits the
        // question.
        for (const MatchQuestion question : {kAskHost, kAskQuick, kAskJoin, kAskWatch})
            use(Match_Refusal(question, changed));
    });
}

} // namespace
