#include "platform/links/peer_link.h"

#include "platform/udp_socket.h"
#include "tests/hostile/outside.h"
#include "tests/net/bad_network.h"
#include "tests/platform/threads.h"

#include <cstring>
#include <deque>
#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <mutex>
#include <set>

using namespace std::chrono_literals;

namespace {

const LinkChannelKind kControl = {"control", true, true}, kInputs = {"inputs", false, false};

// Where it stands in a candidate.
std::size_t portOf(const std::string &candidate)
{
    constexpr char kHere[] = " 127.0.0.1 ";
    return candidate.find(kHere) + std::strlen(kHere);
}

// Two ends, which the test tells what each says of itself.
class PeerLinks : public testing::Test {
protected:
    enum End { kHost, kGuest };

    PeerLinks() { setenv("KLX_LINK_ADDRESS", "127.0.0.1", 1); }
    ~PeerLinks() override
    {
        host.reset();
        guest.reset();
    }

    void open(std::optional<u32> voice = {})
    {
        guest = std::make_unique<PeerLink>(LinkSetup{.makesOffer = false, .voice = voice}, listenerOf(kGuest));
        host = std::make_unique<PeerLink>(LinkSetup{.makesOffer = true, .voice = voice}, listenerOf(kHost));
    }

    // The end's next event of this kind; those before it are gone.
    std::optional<LinkEvent> next(End end, LinkEvent::Kind kind, std::chrono::milliseconds patience = kPatience)
    {
        std::optional<LinkEvent> found;
        const auto isThere = [&] {
            passOn();
            std::deque<LinkEvent> &events = seen[end];
            while (!found && !events.empty()) {
                if (events.front().kind == kind)
                    found = std::move(events.front());
                events.pop_front();
            }
            return found.has_value();
        };
        comesTrue(isThere, patience);
        return found;
    }

    std::function<std::string(std::string)> describeAs = [](std::string text) { return text; };
    std::function<std::string(std::string)> reachAt = describeAs; // what the other end hears of a candidate
    std::unique_ptr<PeerLink> host, guest;

private:
    std::function<void(LinkEvent)> listenerOf(End end)
    {
        return [this, end](LinkEvent event) {
            const std::scoped_lock hold(lock_);
            arrived_.emplace_back(end, std::move(event));
        };
    }

    void passOn()
    {
        std::vector<std::pair<End, LinkEvent>> events;
        {
            const std::scoped_lock hold(lock_);
            events.swap(arrived_);
        }
        for (auto &[end, event] : events) {
            PeerLink *const other = end == kHost ? guest.get() : host.get();
            if (event.kind == LinkEvent::kDescription)
                EXPECT_TRUE(other->describe(describeAs(event.bytes)));
            else if (event.kind == LinkEvent::kCandidate && other)
                other->addCandidate(reachAt(event.bytes));
            seen[end].push_back(std::move(event));
        }
    }

    std::mutex lock_;
    std::vector<std::pair<End, LinkEvent>> arrived_;
    std::deque<LinkEvent> seen[2];
};

TEST_F(PeerLinks, ChannelsCarryWhatTheirKindSays)
{
    open();
    const i32 control = host->openChannel("Room", kControl), inputs = host->openChannel("Inputs", kInputs);
    std::map<std::string, i32> offered;
    for (i32 i = 0; i < 2; i++) {
        const auto channel = next(kGuest, LinkEvent::kChannel);
        ASSERT_TRUE(channel);
        const auto kind = guest->kindOf(channel->channel);
        EXPECT_EQ(*kind, kind->isOrdered ? kControl : kInputs);
        offered[kind->protocol] = channel->channel;
        guest->accept(channel->channel);
    }
    ASSERT_TRUE(next(kHost, LinkEvent::kChannelOpen) && next(kHost, LinkEvent::kChannelOpen));
    EXPECT_STREQ(host->route(), "direct");

    ASSERT_TRUE(host->send(control, "first") && host->send(control, "second"));
    EXPECT_EQ(next(kGuest, LinkEvent::kMessage)->bytes, "first");
    EXPECT_EQ(next(kGuest, LinkEvent::kMessage)->bytes, "second");
    ASSERT_TRUE(guest->send(offered["inputs"], std::string(528, 'x')));
    const auto back = next(kHost, LinkEvent::kMessage);
    EXPECT_EQ(back->channel, inputs);
    EXPECT_EQ(back->bytes.size(), 528u);
}

TEST_F(PeerLinks, MessagesWaitUntilTheirChannelIsAccepted)
{
    open();
    const i32 channel = host->openChannel("Room", kControl);
    const auto offered = next(kGuest, LinkEvent::kChannel);
    ASSERT_TRUE(offered);
    EXPECT_FALSE(host->send(channel, "too early")); // nobody has taken the channel yet
    guest->accept(offered->channel);
    ASSERT_TRUE(next(kHost, LinkEvent::kChannelOpen));
    ASSERT_TRUE(host->send(channel, "hello"));
    EXPECT_EQ(next(kGuest, LinkEvent::kMessage)->bytes, "hello");
}

TEST_F(PeerLinks, ACloseReachesTheOtherEndAtOnce)
{
    open();
    host->openChannel("Room", kControl);
    ASSERT_TRUE(next(kGuest, LinkEvent::kChannel));
    host = nullptr;
    EXPECT_TRUE(next(kGuest, LinkEvent::kEnded, 3s));
}

class PeerLinksOnABadNetwork : public PeerLinks {
protected:
    explicit PeerLinksOnABadNetwork(const BadNetworkLine &line = {}) : network(line) {}

    i32 openChannel(const LinkChannelKind &kind)
    {
        reachAt = [this](std::string candidate) {
            const std::size_t port = portOf(candidate), end = candidate.find(' ', port);
            const u16 door = network.doorTo(static_cast<u16>(std::atoi(candidate.c_str() + port)));
            return candidate.replace(port, end - port, std::to_string(door));
        };
        open();
        const i32 channel = host->openChannel("Room", kind);
        guest->accept(next(kGuest, LinkEvent::kChannel)->channel);
        EXPECT_TRUE(next(kHost, LinkEvent::kChannelOpen));
        return channel;
    }

    BadNetwork network;
};

// Somebody else in the house loads a film. What a battle sends still fits through.
TEST_F(PeerLinksOnABadNetwork, KeepUpWhenItBecomesSlower)
{
    const i32 channel = openChannel(kInputs);
    network.delay(100ms);
    for (i32 frame = 0; frame < 80; frame++) {
        for (i32 i = 0; i < 3; i++)
            ASSERT_TRUE(host->send(channel, std::string(528, 'x'))) << frame;
        std::this_thread::sleep_for(29ms);
    }
}

class PeerLinksOverTheAir : public PeerLinksOnABadNetwork {
protected:
    PeerLinksOverTheAir() : PeerLinksOnABadNetwork({.loss = 10, .fastest = 10ms, .slowest = 90ms}) {}
};

// What gets lost holds up nothing else. Each frame goes out three times, as a battle sends them.
TEST_F(PeerLinksOverTheAir, BringFramesInTime)
{
    constexpr i32 kFrames = 200;
    constexpr auto kPeriod = 29ms, kUseful = 250ms;

    const i32 channel = openChannel(kInputs);
    std::map<i32, std::chrono::steady_clock::time_point> sent;
    std::set<i32> inTime;
    const auto hear = [&](std::chrono::milliseconds patience) {
        const auto until = std::chrono::steady_clock::now() + patience;
        while (std::chrono::steady_clock::now() < until)
            if (const auto message = next(kGuest, LinkEvent::kMessage, 1ms)) {
                const i32 frame = std::atoi(message->bytes.c_str());
                if (std::chrono::steady_clock::now() - sent[frame] < kUseful)
                    inTime.insert(frame);
            }
    };
    for (i32 frame = 0; frame < kFrames; frame++) {
        sent[frame] = std::chrono::steady_clock::now();
        for (i32 newest = std::max(frame - 2, 0); newest <= frame; newest++)
            host->send(channel, std::to_string(newest) + std::string(520, ' '));
        hear(kPeriod);
    }
    hear(kUseful);
    EXPECT_GE(inTime.size(), kFrames * 95u / 100);
}

TEST_F(PeerLinksOnABadNetwork, OutliveSecondsWithoutIt)
{
    const i32 channel = openChannel(kControl);
    network.cut(true);
    ASSERT_TRUE(host->send(channel, "still here"));
    std::this_thread::sleep_for(8s); // the libraries have clocks of their own
    network.cut(false);
    EXPECT_TRUE(next(kGuest, LinkEvent::kMessage));
}

TEST_F(PeerLinks, VoicesAreHeardWithoutChannels)
{
    open(7);
    ASSERT_TRUE(next(kGuest, LinkEvent::kConnected) && next(kHost, LinkEvent::kConnected));
    const std::string packet("\x80\x6F\0\1\0\0\0\1\0\0\0\7sound", 17);
    EXPECT_TRUE(comesTrue([&] {
        host->sendVoice(packet);
        const auto heard = next(kGuest, LinkEvent::kVoice, 0s);
        return heard && heard->bytes == packet;
    }));
}

TEST_F(PeerLinks, AnotherCertificateThanTheDescribedOneEndsTheLink)
{
    describeAs = [](std::string text) {
        const std::size_t at = text.find("sha-256 ") + 8;
        text[at] = text[at] == 'A' ? 'B' : 'A';
        return text;
    };
    open();
    EXPECT_TRUE(next(kHost, LinkEvent::kEnded));
}

TEST_F(PeerLinks, OneEndDescribesItselfOnce)
{
    open();
    ASSERT_TRUE(next(kGuest, LinkEvent::kConnected));
    EXPECT_FALSE(guest->describe(next(kHost, LinkEvent::kDescription)->bytes));
    PeerLink other({.makesOffer = false}, [](const LinkEvent &) {});
    EXPECT_FALSE(other.describe("v=0\r\n"));
}

// Others say anything of themselves, and strangers send to the link's port what it has sent them. It doesn't end.
TEST_F(PeerLinks, SurviveWhateverComes)
{
    open();
    const i32 channel = host->openChannel("Room", kControl);
    const std::string description = next(kHost, LinkEvent::kDescription)->bytes;
    const std::string candidate = next(kHost, LinkEvent::kCandidate)->bytes;
    guest->accept(next(kGuest, LinkEvent::kChannel)->channel);
    ASSERT_TRUE(next(kHost, LinkEvent::kChannelOpen));

    const std::size_t port = portOf(candidate);
    const NetAddress place = {0x7F000001, static_cast<u16>(std::atoi(candidate.c_str() + port))};
    UdpSocket stranger;
    ASSERT_TRUE(stranger.open(0));
    std::string ofStranger = candidate;
    ofStranger.replace(port, candidate.find(' ', port) - port, std::to_string(stranger.port()));

    std::unique_ptr<PeerLink> other;
    const auto meet = [&](const std::string &said) {
        other = std::make_unique<PeerLink>(LinkSetup{.makesOffer = false}, [](const LinkEvent &) {});
        other->describe(said);
        other->addCandidate(ofStranger);
    };
    Datagram datagram;
    const auto hear = [&] { return stranger.receive(&datagram) == UdpSocket::Arrival::kTaken; };
    meet(description);
    ASSERT_TRUE(comesTrue(hear));

    Outside outside;
    std::vector<std::string> known = {"\x16\xFE\xFD a greeting",
                                      "\x80\x6F a voice",
                                      {reinterpret_cast<const char *>(datagram.bytes), datagram.length}};
    tryHostile(500, [&] {
        if (!outside.below(20)) { // which also keeps the strangers from flooding it
            ASSERT_TRUE(host->send(channel, "still here") && next(kGuest, LinkEvent::kMessage));
        }
        if (!outside.below(100))
            meet(outside.change(description));
        other->addCandidate(outside.change(ofStranger));
        while (known.size() < 100 && hear())
            known.emplace_back(reinterpret_cast<const char *>(datagram.bytes), datagram.length);
        const std::string bytes = outside.change(outside.any(known));
        for (const NetAddress to : {place, datagram.from})
            stranger.send(bytes.data(), static_cast<u32>(bytes.size()), to);
    });
}

} // namespace
