// Evenings in a lobby: friends come, leave, crash, sleep and come back whenever they like, also during matches.
#include "net/lobby/actions.h"
#include "net/lobby/matches.h"
#include "net/lobby/state.h"
#include "net/net_io.h"
#include "tests/net/lobby_others.h"

#include <random>
#include <set>

namespace {

// One of them and his game, which works once a second.
class Friend {
public:
    explicit Friend(const char *name) : name_(name) {}

    u32 id() const { return state_ == kPlays ? id_ : 0; } // 0 while he isn't in the lobby, as far as he knows

    // Away he starts a game, with the random number as its nonce. Asleep he wakes up, whatever the
    // number is. While he plays, the remainder by 3 decides: 0 says goodbye and leaves, 1 vanishes
    // without a word, 2 falls asleep. So 7 is a crash.
    void doSomething(u32 what)
    {
        if (state_ == kAway)
            return start(what);
        if (state_ == kSleeps)
            game_->take(0); // nothing has reached his machine meanwhile
        else if (what % 3 == 0)
            game_->send(Packet_New<GoodbyePacket>());
        constexpr State kNext[] = {kAway, kAway, kSleeps}; // the second one is a crash
        state_ = state_ == kSleeps ? kPlays : kNext[what % 3];
    }

    // Takes all that has arrived and then sends one packet: a greeting until the lobby has given
    // him an id, and a sign of life from then on. If the lobby was closed, the loop ends without
    // sending.
    void work()
    {
        while (state_ == kPlays) {
            const auto datagram = game_->takeNext();
            if (!datagram)
                return id_ ? game_->send(alive_) : game_->send(greeting(name_, nonce_));
            take(*datagram);
        }
    }

private:
    enum State { kAway, kPlays, kSleeps };

    void start(u32 nonce)
    {
        game_.emplace();
        state_ = kPlays;
        nonce_ = nonce;
        id_ = 0;
        alive_ = Packet_New<AlivePacket>();
    }

    void take(const Datagram &datagram)
    {
        // A match that is over clears only match. lastGo stays, so his packets go on naming the
        // last start he has heard of.
        const u32 type = Packet_Type(datagram);
        if (type == kPacketState)
            id_ = State_Read(datagram).value().member;
        else if (type == kPacketGo)
            alive_.match = alive_.lastGo = Packet_Read<GoPacket>(datagram).match;
        else if (type == kPacketMatchOver)
            alive_.match = 0;
        else if (type == kPacketClosed)
            state_ = kAway;
    }

    const char *name_;
    std::optional<Other> game_;
    State state_ = kAway;
    u32 nonce_ = 0, id_ = 0;
    AlivePacket alive_ = {};
};

class LobbyEvenings : public testing::Test {
protected:
    // Each second the friends work first, then the owner's game, in its match or in the lobby. The
    // clock moves on before matches begin or end, and a running one also ends by chance, about
    // once in 30 seconds.
    void pass(i32 seconds)
    {
        for (; seconds > 0; seconds--) {
            for (Friend &each : friends_)
                each.work();
            LobbyMatch_IsInSession() ? play(0) : work();
            Clock_Forward(1000 * kNsPerMs);
            if (NetIo_SessionStarting())
                enterMatch();
            else if (LobbyMatch_IsInSession() && (sNet.end || random_() % 30 == 0))
                endMatch();
        }
    }

    void expectOnePlaceForEach() const
    {
        std::set<std::string> names;
        std::set<u32> ids;
        for (const LobbySeat &seat : sLobby.table.seats) {
            if (!seat.member || seat.member == sLobby.table.owner)
                continue;
            ids.insert(seat.member);
            ASSERT_TRUE(names.insert(seat.name.text).second) << seat.name.text << " has two places";
        }
        // The reverse isn't asked for: a seat may still be held for a friend who has gone.
        for (const Friend &each : friends_)
            ASSERT_TRUE(!each.id() || ids.contains(each.id())) << "somebody doesn't know that he has lost his place";
    }

    // Seeded by default, so the sequence of numbers is the same in each run.
    std::mt19937 random_;
    std::vector<Friend> friends_;
};

TEST_F(LobbyEvenings, EverybodyWhoIsThereHasOnePlace)
{
    constexpr i32 kStart = 5, kSettled = 15; // seconds: a game takes a while to start, and to be recognised
    for (i32 evening = 0; evening < 10; evening++) {
        Opening_Make({});
        friends_.clear();
        for (const char *name : {"Bob", "Cy", "Dee", "Eve", ""})
            friends_.emplace_back(name);
        // A failed ASSERT leaves only the function it stands in, so the loop has to ask for it.
        for (i32 i = 0; i < 100 && !HasFatalFailure(); i++) {
            friends_[random_() % friends_.size()].doSomething(random_());
            pass(kStart);
            LobbyAction_Do(random_() % 10 ? kLobbyStart : kLobbyRemove, static_cast<i32>(random_() % 8), 0);
            pass(static_cast<i32>(random_() % 10));
            // Only every third event is given time to settle and checked, at 0, 3 and so on up to
            // 99. The others run into the next one, so that their effects overlap.
            if (i % 3)
                continue;
            pass(kSettled);
            expectOnePlaceForEach();
        }
        // The next evening opens a new lobby and must not begin within a match.
        if (LobbyMatch_IsInSession())
            endMatch();
    }
}

} // namespace
