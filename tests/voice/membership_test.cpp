// Players of one voice room, all in this process. The test is their voice thread.
#include "voice/membership.h"

#include "core/timing.h"
#include "tests/platform/threads.h"
#include "tests/voice/voice_relay.h"
#include "voice/frame.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using nlohmann::json;

namespace {

// Keeps the links on this machine and sends questions about the outer address to a port of it, so
// that no outside server is needed.
void useLoopback()
{
    setenv("KLX_LINK_ADDRESS", "127.0.0.1", 1);
    for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND"})
        setenv(server, "127.0.0.1:9", 1);
}

struct Player {
    Player(const std::string &url, i32 seat, const std::string &key = std::string(64, 'a'))
    {
        // The wishes must be complete before begin(), since the membership works from them.
        // Players share the key unless a test gives another.
        wishes.options.isEnabled = 1;
        wishes.session = {.kind = kTagVoice, .seat = seat, .url = url, .key = key, .name = "Ann"};
        membership.begin();
    }
    ~Player() { membership.end(); } // before its links go

    // The only other one.
    VoicePeer &peer() { return room.peers[0]; }

    VoiceWishes wishes;
    VoiceRoom room;
    // Refers to the two members above and so has to be declared after them.
    VoiceMembership membership{room, wishes};
};

class VoiceRooms : public testing::Test {
protected:
    VoiceRooms() { useLoopback(); }

    template <typename Condition>
    bool reach(Condition condition, std::chrono::milliseconds limit = kPatience)
    {
        // Both players share this one thread, and neither gets on without the other, so each try
        // updates both before it looks at the condition.
        return comesTrue(
            [&] {
                for (Player *player : {&ann, &bob})
                    player->membership.update();
                return condition();
            },
            limit);
    }

    bool areLinked()
    {
        return reach([&] { return ann.peer().isConnected && bob.peer().isConnected; });
    }

    // Ann speaks, and Bob hears it.
    bool isHeard()
    {
        const u32 before = gVoice.state.receivedDirect;
        // Each try sends a new frame under the next number, so it cannot pass for a repetition.
        // The counter belongs to the whole process, hence the comparison with its value from
        // before.
        return reach([&] {
            const VoiceFrame frame = {.self = ann.room.self, .number = ++number, .time = 0, .packet = "sound"};
            ann.peer().link->sendVoice(VoiceFrame_ForPeer(frame));
            return gVoice.state.receivedDirect > before;
        });
    }

    VoiceRelay relay;
    // The order of these members matters: the server hands its clients to relay and gives url,
    // which the players need. They are destroyed the other way round, players first.
    WebServer server{[this](WebClient &client) { relay.serve(client); }};
    const std::string url = server.url("/v3/voice/tag/ABC234");
    Player ann{url, 0}, bob{url, 1};
    u16 number = 0;
};

TEST_F(VoiceRooms, DirectVoicesGoOnWithoutTheRelay)
{
    ASSERT_TRUE(areLinked());
    EXPECT_TRUE(isHeard());
    relay.cut();
    // Both must have noticed the loss, or the next frame would prove nothing about the time
    // without a relay.
    ASSERT_TRUE(reach([&] { return !ann.room.relay && !bob.room.relay; }));
    EXPECT_TRUE(isHeard());

    Clock_Forward(2'000 * kNsPerMs);                             // the pause before both try again
    ASSERT_TRUE(reach([&] { return !ann.peer().isConnected; })); // the new connection brings new links
    ASSERT_TRUE(areLinked());
    EXPECT_TRUE(isHeard());
}

TEST_F(VoiceRooms, MutedOnesStayMutedInANewSession)
{
    ASSERT_TRUE(reach([&] { return ann.peer().id != 0; }));
    EXPECT_FALSE(ann.peer().isMuted);
    // Only the wish is changed here. The peer is looked at after begin() has started a new
    // session, into which the wish must be carried.
    ann.wishes.muted = {ann.peer().id};
    ann.membership.begin();
    ASSERT_TRUE(reach([&] { return ann.peer().id != 0; }));
    EXPECT_TRUE(ann.peer().isMuted);
}

TEST_F(VoiceRooms, NobodyGetsInWithoutTheKey)
{
    // Ann and Bob account for two requests. The third shows that the stranger has really knocked,
    // as his relay is also null before he tries.
    ASSERT_TRUE(reach([&] { return ann.peer().id && bob.peer().id; }));
    Player other(url, 2, std::string(64, 'b'));
    EXPECT_TRUE(reach([&] {
        other.membership.update();
        return !other.room.relay && server.requests().size() == 3;
    }));
    EXPECT_EQ(other.room.self, 0u);
    // Ann's second place stays empty, so she never hears of him.
    EXPECT_EQ(ann.room.peers[1].id, 0u);
}

// Two players in a room of the services. Signals between them take half a second each way.
class VoiceLinkSignals : public testing::Test {
protected:
    struct Signal {
        u32 from, to;
        json signal;
    };
    // One side of a link without a membership: the test itself carries the signals. What an end
    // wants to send is put into the common list with sender and receiver.
    struct End {
        End(u32 self, std::vector<Signal> &signals)
            : links(room, [=, &signals](u32 peer, json signal) {
                  signals.push_back({self, peer, std::move(signal)});
              })
        {
            room.self = self;
            links.begin({.key = "generation", .meeting = VoiceSession::kInRoom});
            // The ends are 1 and 2, so 3 - self is the other one.
            room.peers[0].id = 3 - self;
            links.open(room.peers[0]);
        }
        VoiceRoom room;
        VoiceLinks links;
    };

    VoiceLinkSignals()
    {
        useLoopback();
        // Built in place, because the links refer to the room beside them and must not be moved
        // away from it.
        ends[0].emplace(1, onTheirWay);
        ends[1].emplace(2, onTheirWay);
    }

    void speak()
    {
        for (std::optional<End> &end : ends) {
            // An empty place stands for a program that has ended.
            if (!end)
                continue;
            end->links.listen();
            end->links.mend();
        }
    }

    bool areLinked()
    {
        speak();
        if (!onTheirWay.empty()) {
            std::this_thread::sleep_for(10ms); // what else is to be said at this moment
            Clock_Forward(500 * kNsPerMs);
        }
        // The list is emptied before delivery, so answers given during it wait for the next round
        // and take their own half second.
        for (Signal &sent : std::exchange(onTheirWay, {})) {
            // The services carry the type beside the body, so it is taken out of the signal and
            // passed as "kind".
            const std::string kind = sent.signal["type"];
            sent.signal.erase("type");
            ends[sent.to - 1]->links.takeServicesSignal({{"from", sent.from}, {"kind", kind}, {"body", sent.signal}});
        }
        return ends[0]->room.peers[0].isConnected && ends[1]->room.peers[0].isConnected;
    }

    bool becomeLinked()
    {
        return comesTrue([this] { return areLinked(); }, 3s);
    }

    // The ends keep a reference to this list, so it is declared first and outlives them.
    std::vector<Signal> onTheirWay;
    std::optional<End> ends[2];
};

TEST_F(VoiceLinkSignals, ComeLateAndStillMakeALink)
{
    EXPECT_TRUE(becomeLinked());
    // The first revision was enough: signals that are merely slow must not make the link start
    // over.
    EXPECT_EQ(ends[0]->room.peers[0].revision, 1u);
}

TEST_F(VoiceLinkSignals, AreSoonRepeatedWhenTheFirstCameBeforeTheOtherPlayer)
{
    ASSERT_TRUE(comesTrue([this] {
        speak();
        return !onTheirWay.empty();
    }));
    EXPECT_EQ(onTheirWay[0].signal["type"], "offer");
    // The offer is lost, as if nobody had been there to take it. One second later it must be made
    // again.
    onTheirWay.clear();
    Clock_Forward(1'000 * kNsPerMs);
    EXPECT_TRUE(becomeLinked());
}

TEST_F(VoiceLinkSignals, CountFromTheBeginningWhenAProgramHasStartedAnew)
{
    ASSERT_TRUE(becomeLinked());
    Clock_Forward(5'000 * kNsPerMs);
    ends[0].reset();
    // Only the remaining end speaks now, until it notices by itself that the other has gone.
    ASSERT_TRUE(comesTrue([this] {
        speak();
        return !ends[1]->room.peers[0].isConnected;
    }));
    // Drops what was meant for the program that ended, so that the new one does not receive it.
    onTheirWay.clear();
    // The new end counts its revisions from the start, while the other still remembers the earlier
    // link. It must exist before becomeLinked(), which uses both ends.
    ends[0].emplace(1, onTheirWay);
    EXPECT_TRUE(becomeLinked());
}

} // namespace
