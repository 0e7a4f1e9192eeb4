// The lobby's owner and its members, each with the test as the others.
#include "net/lobby/actions.h"
#include "net/lobby/join.h"
#include "net/lobby/matches.h"
#include "net/lobby/opening.h"
#include "net/lobby/owner.h"
#include "net/lobby/pump.h"
#include "net/lobby/state.h"
#include "net/lobby/view.h"
#include "net/lobby_match.h"
#include "net/lobby_notes.h"
#include "net/match/fingerprint.h"
#include "net/match/leave.h"
#include "net/match/receive.h"
#include "net/matchmaking.h"
#include "net/net_io.h"
#include "net/spectators/packets.h"
#include "tests/hostile/outside.h"
#include "tests/net/lobby_others.h"
#include "tests/net/match_service.h"
#include "tests/net/stun_server.h"
#include "tests/platform/threads.h"
#include "text/format.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <functional>
#include <list>
#include <random>

namespace {

// Each case spoils one thing in a greeting that would otherwise be good. The refusal repeats the
// nonce, 77, so that the asker knows which greeting it answers. One of 59 bytes gets no answer at
// all, while 60 bytes are enough to be let in.
TEST_F(LobbyOwnerTest, LetsInOnlyThoseWhoCanPlay)
{
    const struct {
        const char *what;
        void (*change)(GreetingPacket *);
        u32 length;
        LobbyRefusal answer;
    } cases[] = {
        {"other lobbies", [](GreetingPacket *packet) { packet->lobbyVersion++; }, 92, LobbyRefusal::kOtherVersion},
        {"other release", [](GreetingPacket *packet) { packet->version++; }, 92, LobbyRefusal::kOtherVersion},
        {"other data", [](GreetingPacket *packet) { packet->fingerprint++; }, 92, LobbyRefusal::kOtherData},
        {"unknown data", [](GreetingPacket *packet) { packet->dataMark = 0; }, 92, LobbyRefusal::kOtherData},
        {"cut off", [](GreetingPacket *) {}, 59, LobbyRefusal::kNone},
    };
    for (const auto &c : cases) {
        const Other other;
        GreetingPacket packet = greeting("Eve", 77);
        c.change(&packet);
        other.send(&packet, c.length);
        work();
        const auto refusal = other.take<RefusalPacket>();
        EXPECT_EQ(refusal.has_value(), c.answer != LobbyRefusal::kNone) << c.what;
        if (refusal) {
            EXPECT_EQ(std::tie(refusal->reason, refusal->nonce), std::make_tuple(c.answer, 77u)) << c.what;
        }
    }
    EXPECT_EQ(countSeats(), 1);

    const Other old; // an older release, which sends less
    // The empty name is shown as "Player". He gets seat 1, next to the owner, because none of
    // those before him has taken one.
    const GreetingPacket packet = greeting("", 78);
    old.send(&packet, 60);
    work();
    EXPECT_TRUE(old.take<StatePacket>());
    EXPECT_STREQ(look().names[1], "Player");
}

// The length of the greeting alone decides here: 84 bytes stand for 8 seats, 88 for 22 and 92 for
// 34.
TEST_F(LobbyOwnerTest, KnowsReleasesByTheirGreetings)
{
    const std::pair<u32, i32> cases[] = {{84, 8}, {88, 22}, {92, 34}}; // what they send, and the seats they know
    u32 nonce = 0;
    for (const auto &[length, seats] : cases) {
        // The nonce serves as index as well: the first guest has nonce 1 and is members[1], behind
        // the owner. It also has to differ, since the same name with the same nonce would count as
        // one guest on two ways.
        const GreetingPacket packet = greeting("Ana", ++nonce);
        const Other &other = others_.emplace_back();
        other.send(&packet, length);
        work();
        EXPECT_EQ(sLobby.owner.members[nonce].knownSeats, seats);
    }
}

// The owner holds one of the eight places, so seven guests fill the lobby. They all greet with
// nonce 5 and still get a place each, because their names differ.
TEST_F(LobbyOwnerTest, HasEightPlaces)
{
    for (const char *name : {"B", "C", "D", "E", "F", "G", "H"})
        EXPECT_EQ(join(name).take<StatePacket>()->nonce, 5u);
    const auto refusal = join("I").take<RefusalPacket>();
    ASSERT_TRUE(refusal);
    EXPECT_EQ(refusal->reason, LobbyRefusal::kFull);

    auto goodbye = Packet_New<GoodbyePacket>();
    // B goes, which frees seat 1. The one who was refused may greet again from the same socket and
    // gets just that seat.
    others_.front().send(goodbye);
    EXPECT_EQ(countSeats(), 7);
    others_.back().send(greeting("I"));
    EXPECT_EQ(countSeats(), 8);
    EXPECT_STREQ(look().names[1], "I");
}

// Text beyond the size of the field is cut off, and length says how much was copied. The number
// lets the owner tell a repeated packet from a new line.
MemberChatPacket chat(u32 number, std::string_view text)
{
    auto packet = Packet_New<MemberChatPacket>();
    packet.number = number;
    packet.length = static_cast<u32>(text.copy(packet.text, sizeof(packet.text)));
    return packet;
}

// They have cancelled before the owner's answer came, or are nobody at all.
TEST_F(LobbyOwnerTest, GuestsWhoNeverSpeakLeaveTheirPlaces)
{
    auto alive = Packet_New<AlivePacket>();
    // Bob speaks after 20 seconds and Cid never does. Cid still has his place then, but has lost
    // it 5 seconds later. Bob, who has spoken once, keeps his through 600 seconds more and loses
    // it only after another 3,000, so silence is judged far more mildly once a guest has been
    // heard.
    const Other &bob = join("Bob");
    join("Cid");
    Clock_Forward(20'000 * kNsPerMs);
    bob.send(alive);
    EXPECT_EQ(countSeats(), 3);
    Clock_Forward(5'000 * kNsPerMs);
    EXPECT_EQ(countSeats(), 2);
    EXPECT_EQ(others_.back().take<ClosedPacket>().value().reason, ClosedPacket::kLost) << "he may still be there";
    EXPECT_FALSE(bob.take<ClosedPacket>());
    Clock_Forward(600'000 * kNsPerMs);
    EXPECT_EQ(countSeats(), 2) << "a machine may sleep";
    Clock_Forward(3'000'000 * kNsPerMs);
    EXPECT_EQ(countSeats(), 1);
    EXPECT_TRUE(bob.take<ClosedPacket>()) << "which reaches no sleeping machine";
    bob.send(alive);
    work();
    // takeNext() looks at the very next packet of whatever type; the take() before it has emptied
    // the queue, so this one answers what Bob has just sent.
    EXPECT_EQ(Packet_Read<ClosedPacket>(bob.takeNext().value()).reason, ClosedPacket::kLost) << "now it is awake";
    // Only the header this time, which is shorter than a whole AlivePacket and gets no answer.
    bob.send(alive.header);
    work();
    EXPECT_FALSE(bob.takeNext()) << "a stranger gets little for what was sent in his name";
}

TEST_F(LobbyOwnerTest, AGameThatWasStartedAnewTakesItsOldPlace)
{
    const Other &bob = join("Bob");
    bob.send(chat(9, "before"));
    // The same socket with another nonce is a new game in the old place, so the number of seats
    // stays at 2.
    bob.send(greeting("Bob", 6));
    work();
    EXPECT_EQ(bob.take<StatePacket>()->nonce, 6u);
    EXPECT_EQ(countSeats(), 2);
    // The new game counts its lines from 1 again. The owner has to forget that 9 was the last
    // number, or this line would pass for an old one.
    bob.send(chat(1, "after"));
    work();
    EXPECT_STREQ(look().chatTexts[1], "after");
}

// His game has crashed, and comes back at another port of the same machine.
TEST_F(LobbyOwnerTest, WhoComesBackTakesHisFormerPlace)
{
    const auto alive = Packet_New<AlivePacket>();
    const Other &bob = join("Bob"), &cy = join("Cy"), again, other;
    // Both guests are heard before the clock moves, so their silence starts with this step and is
    // as long as the time given.
    const auto forward = [&](u64 milliseconds) {
        bob.send(alive);
        cy.send(alive);
        work();
        Clock_Forward(milliseconds * kNsPerMs);
    };
    forward(9'000);
    // With the 60 ms of countSeats() Bob has been silent for 9,060 ms, which is too short to give
    // his place away. The newcomer gets no seat of his own yet either, as he might be Bob.
    other.send(greeting("Bob", 6)); // somebody else of this name
    EXPECT_EQ(countSeats(), 3) << "Bob's game may only be loading";
    EXPECT_FALSE(bob.take<ClosedPacket>());
    // Now that Bob has spoken, the newcomer must be somebody else, and the same greeting gets a
    // fourth seat.
    bob.send(alive);
    other.send(greeting("Bob", 6));
    EXPECT_EQ(countSeats(), 4);
    other.send(Packet_New<GoodbyePacket>());
    EXPECT_EQ(countSeats(), 3);
    // This time Bob's silence reaches 10,060 ms, and whoever greets with his name from the same
    // machine takes over his place. Cy speaks again in between, so that Bob alone is silent.
    forward(10'000);
    cy.send(alive);
    again.send(greeting("Bob", 7));
    EXPECT_EQ(countSeats(), 3);
    // Members are numbered from 1, the owner. The first guest is 2, and his successor keeps that
    // number along with the seat.
    EXPECT_EQ(again.take<StatePacket>().value().member, 2u);
    EXPECT_STREQ(look().names[1], "Bob");
    bob.send(alive);
    work();
    EXPECT_TRUE(bob.take<ClosedPacket>()) << "should he still be there";
}

// The count is 2 in both rounds, but for different reasons. After 9,060 ms the newcomer is still
// kept waiting; after 10,120 ms he replaces the silent guest, which only the member number 2 at
// the end shows.
TEST_F(LobbyOwnerTest, SoDoesWhoNeverTypedAName)
{
    const Other again;
    join("").send(Packet_New<AlivePacket>());
    work();
    for (const u64 silence : {9'000, 1'000}) {
        Clock_Forward(silence * kNsPerMs);
        again.send(greeting("", 6));
        EXPECT_EQ(countSeats(), 2);
    }
    EXPECT_EQ(again.take<StatePacket>().value().member, 2u);
}

// A player has to have been heard within the last 10 seconds. Exactly 10,000 ms are too long,
// since the action is called directly and no pump adds to the time; 9,000 ms are fine. The start
// that fails comes first, because the other one leaves a session starting.
TEST_F(LobbyOwnerTest, NoMatchBeginsWithWhoDoesntAnswer)
{
    const Other &bob = join("Bob");
    for (const u64 silence : {10'000, 9'000}) {
        bob.send(Packet_New<AlivePacket>());
        work();
        Clock_Forward(silence * kNsPerMs);
        LobbyAction_Do(kLobbyStart, 0, 0);
        EXPECT_EQ(NetIo_SessionStarting(), silence < 10'000);
        EXPECT_EQ(sLobby.table.note, silence < 10'000 ? "Match 1: Player vs Bob" : "Bob does not answer");
    }
}

TEST_F(LobbyOwnerTest, WhoComesOnTwoWaysHasOnePlace)
{
    // The second socket greets with the same name and the same nonce, 5, which makes it another
    // way to the same guest and not a new one.
    const Other &bob = join("Bob"), again;
    again.send(greeting("Bob"));
    work();
    EXPECT_TRUE(again.take<StatePacket>()) << "maybe no answer reaches him on the first way";
    EXPECT_EQ(countSeats(), 2);
    for (const Other *way : {&bob, &again}) {
        // The lines are numbered 1 and 2 across both ways, as one game would count them, so
        // neither passes for a repetition of the other.
        way->send(chat(way == &bob ? 1 : 2, "here"));
        work();
        Clock_Forward(1000 * kNsPerMs);
        work();
        EXPECT_TRUE(way->take<StatePacket>()) << "he stays with the one on which he speaks";
    }
    EXPECT_EQ(look().chatCount, 2);
    LobbyAction_Do(kLobbyLeave, 0, 0);
    EXPECT_TRUE(again.take<ClosedPacket>()) << "the one on which he hears";
}

// For a moment the new game looks like a second Bob: its nonce is 6, and the old one was heard too
// recently to be replaced. When the same nonce comes from Bob's old address as well, both entries
// turn out to be one guest, and the owner keeps one of them.
TEST_F(LobbyOwnerTest, WhoComesBackOnTwoWaysLeavesNoFormerSelf)
{
    const Other &bob = join("Bob"), again;
    again.send(greeting("Bob", 6)); // nobody can know yet that it is he
    work();
    EXPECT_EQ(countSeats(), 3);
    bob.send(greeting("Bob", 6));
    work();
    EXPECT_EQ(countSeats(), 2);
}

TEST_F(LobbyOwnerTest, HandsOnWhatMembersSay)
{
    // The control character in the name and the line break in the text each arrive as a question
    // mark, so that neither can upset what is drawn.
    const Other &bob = join("B\x01ob"), &cy = join("Cy");
    MemberChatPacket tooLong = chat(3, "lies");
    tooLong.length = 161;
    const MemberChatPacket said = chat(1, "hi\nthere");
    bob.send(&said, 28);
    work();
    const auto heard = cy.take<OwnerChatPacket>();
    ASSERT_TRUE(heard);
    EXPECT_EQ(std::string(heard->text, heard->length), "hi?there");
    EXPECT_STREQ(PlayerName(heard->name).text, "B?ob");

    bob.send(said);                    // once more
    bob.send(tooLong);                 // more than there may be
    // Six bytes fewer than the packet that was accepted, while its length still promises eight
    // characters.
    bob.send(&said, 22);               // more than there is
    Other().send(chat(8, "stranger")); // not a member
    work();
    EXPECT_EQ(look().chatCount, 1);
}

// The seat the owner moves to before the start, and what follows for everybody. Seat 0 hosts, seat
// 1 joins, and from seat 2 on they watch.
struct SeatCase {
    const char *name;
    i32 ownersSeat;
    // As bits 24 to 27 of the rules carry it: 1 and 2 for the two players' seats, 3 when the owner
    // only watches.
    u32 ownersSide;
    NetMode roles[2]; // Bob's and Cy's
};
class LobbyGo : public LobbyOwnerTest, public testing::WithParamInterface<SeatCase> {};

TEST_P(LobbyGo, TellsEachWhereToPlay)
{
    const SeatCase &seats = GetParam();
    const Other &bob = join("Bob"), &cy = join("Cy");
    LobbyAction_Do(kLobbyMove, 0, seats.ownersSeat);
    LobbyAction_Do(kLobbyStart, 0, 0);
    const auto toBob = bob.take<GoPacket>(), toCy = cy.take<GoPacket>();
    ASSERT_TRUE(toBob && toCy);
    EXPECT_EQ(toBob->role, static_cast<u32>(seats.roles[0]));
    EXPECT_EQ(toCy->role, static_cast<u32>(seats.roles[1]));
    EXPECT_EQ(toBob->rules >> 24 & 15, seats.ownersSide);
    EXPECT_EQ(std::make_pair(toBob->window, toBob->delay), std::make_pair(kAutomatic, kAutomatic));
    EXPECT_TRUE(NetIo_SessionStarting());

    // When the guests play each other, each of them needs the address of the other. When the owner
    // plays, these entries stay empty.
    const bool ownerPlays = seats.ownersSeat < 2;
    const NetAddress nobody;
    EXPECT_EQ(NetAddress(toBob->addresses[0]), ownerPlays ? nobody : cy.address());
    EXPECT_EQ(NetAddress(toCy->addresses[2]), ownerPlays ? nobody : bob.address());
    // Cy's member number, as the owner is 1 and Bob 2. With the owner in the match Bob gets 0
    // instead.
    EXPECT_EQ(toBob->rival, ownerPlays ? 0u : 3u);
}

// A move swaps two seats. From owner, Bob, Cy a move to seat 1 gives Bob, owner, Cy, and Bob
// hosts. A move to seat 2 gives Cy, Bob, owner, so that Cy hosts and Bob joins.
constexpr SeatCase kSeatCases[] = {
    {"OwnerHosts", 0, 1, {kJoiner, kSpectator}},
    {"OwnerJoins", 1, 2, {kHost, kSpectator}},
    {"OwnerWatches", 2, 3, {kJoiner, kHost}},
};
INSTANTIATE_TEST_SUITE_P(Seats, LobbyGo, testing::ValuesIn(kSeatCases),
                         [](const testing::TestParamInfo<SeatCase> &seats) { return seats.param.name; });

// Bob and Cy play, and the owner watches.
class LobbyMatchOwner : public LobbyOwnerTest {
protected:
    // After the swap Cy sits on seat 0, Bob on seat 1 and the owner on seat 2. The tests begin
    // inside match 1, so they have to use play() and not work() until endMatch().
    LobbyMatchOwner() : bob_(join("Bob")), cy_(join("Cy"))
    {
        LobbyAction_Do(kLobbyMove, 0, 2);
        LobbyAction_Do(kLobbyStart, 0, 0);
        enterMatch();
    }

    // What a guest's game says about itself: the match it is in, 0 for none, and the last start it
    // has heard of. alive(0) therefore means that it knows of match 1 and is no longer in it,
    // while alive(0, 0) comes from before it knew.
    static AlivePacket alive(u32 match, u32 lastGo = 1)
    {
        auto packet = Packet_New<AlivePacket>();
        packet.lastGo = lastGo;
        packet.match = match;
        return packet;
    }

    // The order matters: members are initialised as they are declared, so Bob joins first and
    // becomes member 2, and Cy becomes 3.
    const Other &bob_, &cy_;
};

TEST_F(LobbyMatchOwner, EndsTheMatchWhenAPlayerHasLeftIt)
{
    // Empties Cy's queue, whatever is in it, so that a GoPacket found later has to be a repeated
    // one.
    cy_.take(0);
    bob_.send(alive(1));
    play(600);
    EXPECT_TRUE(cy_.take<GoPacket>()) << "he hasn't answered yet";
    // Match 0 alone must not end anything. Only together with lastGo 1 does it show that Bob's
    // game has been in the match and left it.
    bob_.send(alive(0, 0)); // from before the match, but late
    play(100);
    EXPECT_EQ(sNet.end, kGoesOn);
    bob_.send(alive(0));
    play(100);
    EXPECT_EQ(sNet.end, kLobbyEnds);
    EXPECT_STREQ(sNet.endNote, "Bob's match ended (their game left it).");
    // This is what tells the members that the match is over, so it has to come before the session
    // is declared ended.
    Lobby_SessionLeaving();
    const auto over = cy_.take<MatchOverPacket>().value();
    EXPECT_EQ(over.match, 1u);
    EXPECT_STREQ(over.note, sNet.endNote);
    EXPECT_TRUE(Lobby_SessionEnded(false));
}

// The owner's game follows it to the end of the match, which may be what the owner has chosen himself.
TEST_F(LobbyMatchOwner, LetsHisOwnMatchEndByItselfWhenHisRivalsGameIsThereFirst)
{
    bob_.send(alive(1));
    play(0);
    // The session has already found its own reason to end. Bob's packet, which would otherwise set
    // kLobbyEnds, must not replace it.
    sNet.end = kPeerLeft;
    bob_.send(alive(0));
    play(100);
    EXPECT_EQ(sNet.end, kPeerLeft);
}

// Dee comes and goes while the others play. The lobby notes it, but the note must not travel to Cy
// as the reason why the match ended, so his packet has an empty one.
TEST_F(LobbyMatchOwner, WhoLeavesWithoutPlayingIsNoReasonWhyTheMatchEnds)
{
    const Other dee;
    dee.send(greeting("Dee", 7));
    play(0);
    dee.send(Packet_New<GoodbyePacket>());
    play(0);
    EXPECT_EQ(sLobby.table.note, "Dee left the lobby");
    endMatch();
    EXPECT_STREQ(cy_.take<MatchOverPacket>()->note, "");
}

// The owner's own session knows it first.
TEST_F(LobbyMatchOwner, EverybodyHearsWhyTheMatchBreaksOff)
{
    constexpr char kBack[] = "Back to the lobby.", kGone[] = "Bob's match ended (their game left it).";
    const struct {
        const char *what;
        NetMode mode;
        EndCode end;
        u64 silence; // Bob's
        // In this order: what the owner's session would say by itself, what Cy is told in his
        // MatchOverPacket, and what the owner sees in the end.
        const char *notice, *told, *shown;
    } cases[] = {
        {"watched to its end", kSpectator, kGoesOn, 1'000, kBack, "", kBack},
        {"one of those whom the owner watches is gone", kSpectator, kGoesOn, 6'000, kBack, kGone, kGone},
        {"the rival's game was closed", kHost, kPeerLeft, 0, kBack, kGone, kGone},
        {"the rival's game has crashed", kHost, kGoesOn, 6'000, kNoticeLost, kGone, kGone},
        {"the two games differ", kHost, kPeerApart, 0, kNoticeApart, kNoticeApart, kNoticeApart},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        // The first case uses the match that the fixture has started. Each case ends its match, so
        // the later ones have to start another.
        if (!LobbyMatch_IsInSession()) {
            LobbyAction_Do(kLobbyStart, 0, 0);
            enterMatch();
        }
        // Bob is heard right before the clock moves and Cy right after it, so the silence is Bob's
        // alone. One second of it means nothing; after six he counts as gone.
        bob_.send(Packet_New<AlivePacket>());
        play(0);
        Clock_Forward(c.silence * kNsPerMs);
        cy_.send(Packet_New<AlivePacket>());
        play(0);
        sMode = c.mode;
        sNet.end = c.end;
        // In this fixture seat 0 belongs to Cy. An owner who hosts would sit there himself, so Cy
        // is taken off the list of players and Bob remains as the rival.
        if (c.mode == kHost)
            sLobby.owner.players[0] = 0; // not Cy
        EXPECT_STREQ(Lobby_SessionBreaksOff(c.notice), c.shown);
        Lobby_SessionLeaving();
        EXPECT_STREQ(cy_.take<MatchOverPacket>().value().note, c.told);
        endMatch();
    }
}

// A greeting with a new nonce from a player's address is as good as leaving: a game that has just
// started can't be in the match any more.
TEST_F(LobbyMatchOwner, EndsTheMatchWhenAPlayerHasStartedHisGameAnew)
{
    bob_.send(greeting("Bob", 6));
    play(100);
    EXPECT_STREQ(sNet.endNote, "Bob's match ended (their game left it).");
}

// His game has crashed, which ended the match.
TEST_F(LobbyMatchOwner, APlayerWhoComesBackAfterTheMatchTakesHisFormerPlace)
{
    // The silence counts on across the end of the match. At the first greeting it is 6,120 ms, too
    // short to take Bob's place; at the second it is 10,180 ms, and the newcomer becomes member 2.
    const Other again;
    bob_.send(alive(1));
    play(0);
    play(6'000);
    endMatch();
    again.send(greeting("Bob", 6));
    EXPECT_EQ(countSeats(), 3);
    Clock_Forward(4'000 * kNsPerMs);
    again.send(greeting("Bob", 6));
    EXPECT_EQ(countSeats(), 3);
    EXPECT_EQ(again.take<StatePacket>().value().member, 2u);
}

TEST_F(LobbyMatchOwner, EndsTheMatchWhenThePlayersDontMeet)
{
    bob_.send(alive(1));
    cy_.send(alive(1));
    // Nothing happens at 39 seconds, and at 41 the owner gives up. Both packets are read after the
    // clock has moved, so neither player has been silent for more than 2 seconds at the end, and
    // the note doesn't call one of them gone.
    play(39'000);
    EXPECT_EQ(sNet.end, kGoesOn);
    play(2'000);
    EXPECT_STREQ(sNet.endNote, "The two players could not connect to each other.");
}

TEST_F(LobbyMatchOwner, HandsOnOnlyWhatThePlayersSendEachOther)
{
    // The bytes in front of the inner packet plus one PunchPacket, so the unused rest of the field
    // is not sent.
    constexpr u32 kBob = 2, kCy = 3, kLength = offsetof(RoutedPacket, packet) + sizeof(PunchPacket);
    const Other stranger;
    // Only the first case is right in everything. The others have, in this order, the wrong match,
    // a receiver who doesn't play, a sender who gives Cy's number as his own, a routed packet
    // inside a routed one, and a sender who is no member.
    const struct {
        const Other &sender;
        u32 from, to, match, innerType;
        bool arrives;
    } cases[] = {
        {bob_, kBob, kCy, 1, kPacketPunch, true},   {bob_, kBob, kCy, 2, kPacketPunch, false},
        {bob_, kBob, 1, 1, kPacketPunch, false},    {bob_, kCy, kBob, 1, kPacketPunch, false},
        {bob_, kBob, kCy, 1, kPacketRouted, false}, {stranger, kBob, kCy, 1, kPacketPunch, false},
    };
    for (const auto &c : cases) {
        auto packet = Packet_New<RoutedPacket>();
        packet.match = c.match;
        packet.from = c.from;
        packet.to = c.to;
        const PacketHeader inner = {kPacketMagic, c.innerType};
        std::memcpy(packet.packet, &inner, sizeof(inner));
        c.sender.send(&packet, kLength);
        play(0);
        // take() empties Cy's queue, so one case can't be mistaken for the next.
        EXPECT_EQ(cy_.take(kPacketRouted).has_value(), c.arrives) << &c - cases;
    }
}

// Each rule wraps around at both ends: a step back from mode 0 leads to 4, and a step on from
// speed 150 leads to 100.
TEST_F(LobbyOwnerTest, ChangesRulesInRings)
{
    const struct {
        LobbyRule rule;
        i32 direction;
        i32 LobbyView::*field;
        i32 before, after;
    } cases[] = {
        {kRuleMode, -1, &LobbyView::mode, 0, 4},          {kRuleTime, 1, &LobbyView::time, 4, 0},
        {kRuleSpeed, 1, &LobbyView::speed, 114, 120},     {kRuleSpeed, 1, &LobbyView::speed, 150, 100},
        {kRuleSpeed, -1, &LobbyView::speed, 100, 150},    {kRuleRollback, 1, &LobbyView::rollback, 8, 10},
        {kRuleRollback, -1, &LobbyView::rollback, 0, 10}, {kRuleDelay, -1, &LobbyView::delay, 0, 7},
    };
    for (const auto &c : cases) {
        LobbyView is = {};
        // Speed is the one rule here for which 0 is no possible value.
        is.speed = 114;
        is.*c.field = c.before;
        sLobby.table.rules = Rules_From(is.mode, is.time, is.speed, is.rollback, is.delay);
        LobbyAction_Do(kLobbyChangeRule, c.rule, c.direction);
        work();
        EXPECT_EQ(look().*c.field, c.after) << c.rule << " " << c.before;
    }
    // What lies outside its range becomes the standard value and not the nearest one: mode 7 turns
    // into 2, speed 99 into 114. The delay of 3 would be possible, but falls to 0 along with the
    // impossible rollback of 12; next to a valid rollback of 10 it stays.
    const LobbyRules odd = Rules_From(7, -1, 99, 12, 3);
    EXPECT_EQ(std::tie(odd.mode, odd.time, odd.speed, odd.rollback, odd.delay), std::make_tuple(2, 3, 114, 10, 0));
    EXPECT_EQ(Rules_From(0, 0, 114, 10, 3).delay, 3) << "automatic rollback leaves the choice";
}

TEST_F(LobbyOwnerTest, SendsHomeWhomTheOwnerRemoves)
{
    const Other &bob = join("Bob");
    // Before the first seat, the owner's own, an empty one, and a number too high for this lobby:
    // none of them may change anything.
    for (const i32 seat : {-1, 0, 2, 34}) // nobody, and the owner himself
        LobbyAction_Do(kLobbyRemove, seat, 0);
    EXPECT_EQ(countSeats(), 2);
    LobbyAction_Do(kLobbyRemove, 1, 0);
    EXPECT_EQ(bob.take<ClosedPacket>()->reason, ClosedPacket::kRemoved);
    EXPECT_EQ(countSeats(), 1);
}

// The two questions get different answers. The short one with its mark is told that a lobby is
// here; the plain HelloPacket gets a ShortAnswerPacket with version 0.
TEST_F(LobbyOwnerTest, TellsStrangersThatALobbyIsHere)
{
    const Other other;
    auto question = Packet_New<ShortHelloPacket>();
    question.mark = ShortHelloPacket::kMark;
    other.send(question);
    work();
    EXPECT_TRUE(other.take<LobbyHerePacket>());
    other.send(Packet_New<HelloPacket>());
    work();
    EXPECT_EQ(other.take<ShortAnswerPacket>()->version, 0u);
}

// This game is the member, and the test its owner.
class LobbyMemberTest : public testing::Test {
protected:
    // The joining game chooses its nonce itself, so it has to be read from the greeting. The
    // owner's answers count only if they repeat it.
    LobbyMemberTest()
    {
        Join_At({"127.0.0.1", owner_.address().port});
        work();
        nonce_ = owner_.take<GreetingPacket>().value().nonce;
    }

    // A state that lets this game in: the owner is member 1 on the first seat, this game member 2
    // on the second. The number orders the states and goes into the note as well, so that a test
    // can see which one was taken.
    StatePacket state(u32 number) const
    {
        auto packet = Packet_New<StatePacket>();
        packet.number = number;
        packet.member = 2;
        packet.owner = 1;
        packet.nonce = nonce_;
        packet.seats[0].member = 1;
        packet.seats[1].member = 2;
        packet.names[0] = Name_Field(PlayerName("Ann"));
        packet.noteNumber = number;
        std::string_view("note " + std::to_string(number)).copy(packet.note, sizeof(packet.note));
        return packet;
    }

    void tell(const StatePacket &packet) const
    {
        owner_.send(&packet, StatePacket::length(8));
        work();
    }

    // The state has to come before the GoPacket, since this game is not in the lobby until it has
    // read one.
    void watchMatch() const
    {
        tell(state(1));
        auto go = Packet_New<GoPacket>();
        go.match = 1;
        go.role = kSpectator;
        owner_.send(go);
        work();
        ASSERT_TRUE(NetIo_SessionStarting());
        enterMatch();
    }

    Other owner_;
    u32 nonce_;
};

// Neither the right address with a wrong nonce nor the right nonce from another address is enough.
// The stranger's state has the higher number, and still the note of the first one stays.
TEST_F(LobbyMemberTest, OnlyTheOwnerItselfLetsItIn)
{
    StatePacket wrong = state(1);
    wrong.nonce++;
    tell(wrong);
    EXPECT_EQ(look().state, LobbyView::kOpening);
    tell(state(1));
    EXPECT_EQ(look().state, LobbyView::kOpen);
    EXPECT_EQ(look().seat, 1);

    const StatePacket strangers = state(2);
    Other().send(&strangers, StatePacket::length(8));
    work();
    EXPECT_STREQ(look().note, "note 1");
}

// A state that is slightly older is a latecomer: 1995 and 1001 are dropped after 2000. One that is
// 1,000 behind is taken for an owner who counts anew, so 1000 is accepted and 1003 follows it as
// usual.
TEST_F(LobbyMemberTest, TakesNoOlderState)
{
    const std::pair<u32, const char *> states[] = {
        {2000, "note 2000"}, {1995, "note 2000"}, {1001, "note 2000"}, {1000, "note 1000"}, {1003, "note 1003"}};
    for (const auto &[number, note] : states) {
        tell(state(number));
        EXPECT_STREQ(look().note, note);
    }
}

TEST_F(LobbyMemberTest, ReadsWhyItIsNotIn)
{
    const std::pair<LobbyRefusal, const char *> answers[] = {
        {LobbyRefusal::kFull, "This lobby is full (8 places)."},
        {LobbyRefusal::kOtherVersion,
         "The lobby owner's game is a different version: joining needs the same release."}};
    for (const auto &[reason, text] : answers) {
        auto refusal = Packet_New<RefusalPacket>();
        refusal.reason = reason;
        refusal.nonce = nonce_;
        owner_.send(refusal);
        work();
        EXPECT_EQ(look().state, LobbyView::kEnded);
        EXPECT_STREQ(look().message, text);
        // A refusal ends the attempt, so each round joins again and has to read the new nonce.
        Join_At({"127.0.0.1", owner_.address().port});
        work();
        nonce_ = owner_.take<GreetingPacket>().value().nonce;
    }
    // The last attempt of the loop is left without an answer, which ends it within 25 seconds.
    Clock_Forward(25'000 * kNsPerMs);
    work();
    EXPECT_STREQ(look().message,
                 "Nobody answers at this address. Check the address and that your friend's game is waiting.");
    LobbyAction_Do(kLobbyDismiss, 0, 0);
    work();
    EXPECT_EQ(look().state, LobbyView::kNothing);
}

// Who waits for a match there must neither be taken for another release nor begin a match with nobody.
TEST_F(LobbyMemberTest, FindsAMatchInsteadOfALobby)
{
    const std::pair<WatchRefusal, const char *> answers[] = {
        {WatchRefusal::kNone,
         "There is no lobby at this address, only a match for two. Your friend has to open a lobby."},
        {WatchRefusal::kNotAllowed,
         "There is no lobby at this address, only a match for two. Your friend has to open a lobby."},
        {WatchRefusal::kOtherVersion,
         "The game at that address is a different version: joining needs the same release."}};
    for (const auto &[refusal, text] : answers) {
        Join_At({"127.0.0.1", owner_.address().port});
        Clock_Forward(2'000 * kNsPerMs);
        work();
        // take() also throws away the greetings that have come so far, so the queue is empty
        // before the third second.
        EXPECT_FALSE(owner_.take(kPacketHello));
        Clock_Forward(1'000 * kNsPerMs);
        work();
        const auto question = owner_.take(kPacketWatch);
        ASSERT_TRUE(question);
        EXPECT_EQ(question->length, sizeof(WatchPacket));
        auto refused = Packet_New<WatchRefusalPacket>();
        refused.value = static_cast<u32>(refusal);
        auto waits = Packet_New<WatchWaitPacket>();
        waits.value = 1;
        // kNone stands for a game that would let others watch, so it answers with a wait instead
        // of a refusal. To somebody looking for a lobby both mean the same: there is only a match
        // for two.
        refusal == WatchRefusal::kNone ? owner_.send(waits) : owner_.send(refused);
        work();
        EXPECT_STREQ(look().message, text);
    }
}

TEST_F(LobbyMemberTest, ALostLobbySaysSo)
{
    const std::pair<ClosedPacket::Reason, const char *> reasons[] = {
        {ClosedPacket::kRemoved, "The lobby's owner removed you from the lobby."},
        {ClosedPacket::kLost, "The connection to the lobby's owner was lost: the lobby is closed."},
        {ClosedPacket::kByOwner, "The lobby was closed by its owner."},
    };
    // Each reason needs a lobby of its own, because the packet ends the membership and closes the
    // socket.
    for (const auto &[reason, text] : reasons) {
        Join_At({"127.0.0.1", owner_.address().port});
        work();
        nonce_ = owner_.take<GreetingPacket>().value().nonce;
        tell(state(1));
        auto closed = Packet_New<ClosedPacket>();
        closed.reason = reason;
        owner_.send(closed);
        work();
        EXPECT_STREQ(look().message, text);
        EXPECT_FALSE(sSock.isOpen());
    }
}

// The match goes on without the lobby, so the loss is only remembered at first: the view still
// says kOpen, and the message appears once the match has ended.
TEST_F(LobbyMemberTest, ALobbyLostDuringAMatchSaysSoAfterwards)
{
    watchMatch();
    auto closed = Packet_New<ClosedPacket>();
    closed.reason = ClosedPacket::kByOwner;
    owner_.send(closed);
    play(20);
    EXPECT_EQ(look().state, LobbyView::kOpen);
    endMatch();
    EXPECT_STREQ(look().message, "The lobby was closed by its owner.");
}

// Whatever said that this one is over got lost.
TEST_F(LobbyMemberTest, TheNextMatchIsNoReasonWhyOneEnded)
{
    // This game is in match 1. A state in which match 2 is on proves that match 1 is over, but its
    // note is about match 2 and must not be shown as the reason.
    watchMatch();
    StatePacket next = state(2);
    next.match = 2;
    next.isMatchOn = 1;
    Text_Format(kNoteMatch, 2, "Ann", "Bob").copy(next.note, sizeof(next.note));
    owner_.send(&next, StatePacket::length(8));
    play(20);
    EXPECT_EQ(sNet.end, kLobbyEnds);
    EXPECT_STREQ(sNet.endNote, "Back to the lobby.");
}

TEST_F(LobbyMemberTest, ReadsWhyAMatchEndedOnlyIfANoteSaysSo)
{
    // A start and an arrival explain nothing; a departure does. The third note begins with the
    // word "Match" because of a player's name, so the beginning of a note is not enough to tell a
    // start.
    const std::pair<const char *, const char *> cases[] = {
        {"Match 1: Ann vs Bob", "Back to the lobby."},
        {"Eve joined the lobby", "Back to the lobby."},
        {"Match Point left the lobby", "Back to the lobby: Match Point left the lobby"},
        {"Bob left the lobby", "Back to the lobby: Bob left the lobby"}};
    watchMatch();
    // watchMatch() has used number 1. Each state needs a higher one, or it would be dropped as
    // old.
    u32 number = 1;
    for (const auto &[note, shown] : cases) {
        // Undoes the end that the case before has brought about, so that this one has to bring it
        // about again.
        sNet.end = kGoesOn;
        StatePacket over = state(++number);
        over.match = 1;
        // copy() writes no terminator but returns the length, which is the place where the 0
        // belongs.
        over.note[std::string_view(note).copy(over.note, sizeof(over.note))] = 0;
        owner_.send(&over, StatePacket::length(8));
        play(20);
        EXPECT_STREQ(sNet.endNote, shown);
    }
}

TEST_F(LobbyMemberTest, LeavingIsTold)
{
    tell(state(1));
    // The request is carried out by the pump in work(), which also sends the goodbye.
    Port_LobbyDo(kLobbyLeave, 0, 0);
    work();
    EXPECT_EQ(owner_.take<GoodbyePacket>()->member, 2u);
    EXPECT_EQ(look().state, LobbyView::kNothing);
}

// A room of the matchmaking service.
class LobbyByCode : public testing::Test {
protected:
    // Both servers are members and thus already running here, so their places are known. The
    // variables have to be set before a test opens its lobby.
    LobbyByCode()
    {
        for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
            setenv(server, stun_.place().c_str(), 1);
        setenv("KLW_MATCH_URL", service_.url().c_str(), 1);
    }
    // Runs before the members are destroyed, so the matchmaking is cancelled while its servers
    // still exist.
    ~LobbyByCode() override { Match_Cancel(); }

    // The servers answer in their own time, so one pump is not enough. The pump belongs to the
    // condition, because the lobby gets no further without it.
    static bool reaches(LobbyView::State wanted)
    {
        return comesTrue([wanted] {
            Lobby_Pump();
            view_update();
            return look().state == wanted;
        });
    }

    StunServer stun_;
    MatchService service_;
};

// The lobby counts as open only when the service has given it a code, which has six characters.
// The request has to say that the room is for a lobby.
TEST_F(LobbyByCode, IsOpenWhenItHasOne)
{
    Opening_Make({.byCode = true, .port = 0, .rules = {}, .isListed = false, .isPublicTournament = false});
    EXPECT_EQ(look().state, LobbyView::kOpening);
    ASSERT_TRUE(reaches(LobbyView::kOpen));
    EXPECT_EQ(std::string(look().code).size(), 6u);
    EXPECT_TRUE(service_.asked("host").at(0).at("lobby"));
}

TEST_F(LobbyByCode, GoesOnByAddressWhenTheServiceForgetsIt)
{
    Opening_Make({.byCode = true, .port = 0, .rules = {}, .isListed = false, .isPublicTournament = false});
    ASSERT_TRUE(reaches(LobbyView::kOpen));
    service_.answerWith("poll", R"({"error":"no room"})");
    // Each try moves the clock by 4 seconds, so that the next poll falls due and finds that the
    // room is gone. The lobby loses only its code; it stays open and can be reached at its port.
    EXPECT_TRUE(comesTrue([] {
        Clock_Forward(4'000 * kNsPerMs);
        Lobby_Pump();
        view_update();
        return !*look().code;
    }));
    EXPECT_EQ(look().state, LobbyView::kOpen);
    EXPECT_GT(look().port, 0);
}

// Without a room there is no lobby by code, so it ends with a message instead of waiting on.
TEST_F(LobbyByCode, SaysWhyItGetsNone)
{
    service_.answerWith("host", R"({"error":"build key"})");
    Opening_Make({.byCode = true, .port = 0, .rules = {}, .isListed = false, .isPublicTournament = false});
    ASSERT_TRUE(reaches(LobbyView::kEnded));
    EXPECT_STRNE(look().message, "");
}

// Nothing is pumped while the 17 lines come in, so they pile up. The newest one is lost and not
// the oldest: the last line that arrives is "15", the sixteenth.
TEST(LobbyRequests, AreLostBeyondSixteen)
{
    Opening_Make({});
    for (i32 i = 0; i < 17; i++)
        Port_LobbySay(std::to_string(i).c_str());
    work();
    EXPECT_EQ(look().chatCount, 16);
    EXPECT_STREQ(look().chatTexts[15], "15");
}

// A tournament's lobby as a member with a release reads it.
TEST(LobbyState, HasAsManySeatsAsTheMemberKnows)
{
    Opening_Make({});
    LobbyTable &table = sLobby.table;
    table.rules.isTournament = true;
    table.places = 34;
    // The last seats of a lobby with 8, 22 and 34 places. A member who knows 22 seats reads the
    // first two of them and finds 0 on the third.
    for (const i32 seat : {7, 21, 33})
        table.seats[seat] = {.member = static_cast<u32>(100 + seat), .isReady = true, .name = PlayerName("Last")};
    for (const i32 seats : {8, 22, 34}) {
        LobbyMember member;
        member.id = 9;
        member.knownSeats = seats;
        StatePacket packet;
        Datagram datagram;
        // The length that comes back depends on the seats the member knows, and only that much is
        // copied.
        datagram.length = State_Write(member, &packet);
        std::memcpy(datagram.bytes, &packet, datagram.length);
        const auto news = State_Read(datagram);
        ASSERT_TRUE(news);
        for (const i32 seat : {7, 21, 33})
            EXPECT_EQ(news->table.seats[seat].member, seat < seats ? table.seats[seat].member : 0u);
    }
}

// The slots behind the last entrant stay empty, which makes byes. Entrant 1 has won the first
// match and is marked as out as well, so that one bracket covers a result and a flag.
Bracket makeBracket(i32 size, i32 entrants)
{
    Bracket bracket = {.state = LobbyView::kRuns, .number = 3, .seed = 4, .size = size, .entrantCount = entrants};
    for (i32 i = 0; i < size; i++)
        bracket.slots[i] = i < entrants ? i : Bracket::kNone;
    for (i32 i = 0; i < entrants; i++)
        bracket.entrants[i] = {
            .member = static_cast<u32>(i + 1), .name = PlayerName("E"), .isOut = i == 1, .secondsLeft = i};
    bracket.matches[0] = {.winner = 1, .result = Bracket::kPlayed};
    bracket.next = 1;
    return bracket;
}

void expectSame(const Bracket &one, const Bracket &other)
{
    EXPECT_EQ(std::tie(one.state, one.number, one.size, one.entrantCount, one.next, one.champion),
              std::tie(other.state, other.number, other.size, other.entrantCount, other.next, other.champion));
    // A knockout has one match fewer than it has places: 7 for a size of 8. The sides follow from
    // the slots and the earlier winners, so comparing them compares both.
    for (i32 match = 0; match < one.size - 1; match++)
        for (const i32 side : {0, 1})
            EXPECT_EQ(one.side(match, side), other.side(match, side)) << match;
    EXPECT_EQ(one.entrants[1].isOut, other.entrants[1].isOut);
    EXPECT_EQ(one.entrants[1].secondsLeft, other.entrants[1].secondsLeft);
}

TEST(LobbyBracket, ArrivesAsItWas)
{
    SmallBracketField field = {};
    const Bracket small = makeBracket(8, 5);
    Bracket_Write(small, &field);
    const auto read = Bracket_Read(field);
    ASSERT_TRUE(read);
    expectSame(*read, small);
    // Five entrants fill slots 0 to 4, and match 2 takes slots 4 and 5, so its second side is
    // empty. Matches 0 to 3 are the first round; match 4 opens the second with the winner of match
    // 0.
    EXPECT_EQ(small.side(2, 1), Bracket::kNobody) << "a bye";
    EXPECT_EQ(small.side(4, 0), 1) << "who won the first match";

    // Sixteen entrants also reach a member who doesn't know the large form; the 32 are sent to one
    // who does.
    for (const auto &[size, entrants, knowsLarge] : {std::tuple(16, 16, false), std::tuple(32, 32, true)}) {
        const Bracket large = makeBracket(size, entrants);
        const auto news = Bracket_Read(Bracket_Write({.state = 8, .capacity = entrants, .bracket = large}, knowsLarge));
        ASSERT_TRUE(news);
        expectSame(news->bracket, large);
    }
}

// Whoever reads a bracket uses its numbers as places in its lists.
bool isSound(const Bracket &bracket)
{
    const auto isIn = [](i32 end) { return [end](i32 number) { return number >= Bracket::kNone && number < end; }; };
    const auto isEntrant = isIn(bracket.entrantCount), isMatch = isIn(bracket.size - 1);
    return bracket.entrantCount <= bracket.size && bracket.size <= kLobbyEntrants && isEntrant(bracket.champion) &&
           std::ranges::all_of(bracket.slots, isEntrant) &&
           std::ranges::all_of(bracket.matches, isEntrant, &Bracket::Match::winner) &&
           std::ranges::all_of(std::array{bracket.next, bracket.current, bracket.undecided}, isMatch);
}

TEST(LobbyBracket, HoldsOnlyNumbersThatCanBe)
{
    SmallBracketField field = {};
    Bracket_Write(makeBracket(8, 5), &field);
    const Datagram large = Bracket_Write({.state = 1, .capacity = 32, .bracket = makeBracket(32, 20)}, true);
    // Without a seed of its own the generator gives the same numbers in each run, so a failure can
    // be repeated.
    std::mt19937 random;
    const auto change = [&random](auto *bytes, u32 length) {
        for (i32 i = 0; i < 4; i++)
            reinterpret_cast<u8 *>(bytes)[random() % length] = static_cast<u8>(random());
    };
    u32 small = 0, others = 0;
    tryHostile(5'000, [&] {
        SmallBracketField changedField = field;
        change(&changedField, sizeof changedField);
        Datagram changedLarge = large;
        change(changedLarge.bytes, large.length);
        const auto one = Bracket_Read(changedField);
        const auto other = Bracket_Read(changedLarge);
        // To reject the bytes is as good as to read them; only a bracket that was accepted has to
        // hold together.
        ASSERT_TRUE((!one || isSound(*one)) && (!other || isSound(other->bracket)));
        small += one.has_value();
        others += other.has_value();
    });
    // If all changed packets were turned away, the loop would have checked nothing, so some of
    // both kinds must have been read.
    EXPECT_TRUE(small && others) << small << " " << others;
}

// Whatever comes behind a right header, be it random or a packet of the lobby with a few wrong bytes, from members and
// strangers.
class LobbyHostile : public testing::Test {
protected:
    void attack(const Other &sender)
    {
        u8 packet[2200];
        const bool isChanged = random_() % 2 && !known_.empty();
        u32 length = random_() % sizeof(packet);
        if (isChanged) {
            const Datagram &datagram = known_[random_() % known_.size()];
            // Cuts off nothing, half of a random part or all of it. With 100 bytes and a random
            // part of 60 that leaves 100, 70 or 40, and at least one byte always remains.
            length = datagram.length - random_() % 3 * (random_() % datagram.length) / 2;
            std::copy_n(datagram.bytes, datagram.length, packet);
            // The 8 bytes of the header stay whole, so that the packet gets as far as the code for
            // its type.
            for (i32 i = 0; i < 4; i++)
                packet[8 + random_() % (datagram.length - 8)] = static_cast<u8>(random_());
        } else {
            // The reference matters: a copy of the generator would leave random_ where it was, and
            // its numbers would come again.
            std::generate_n(packet, length, std::ref(random_));
            const PacketHeader header = {kPacketMagic, anyType()};
            std::memcpy(packet, &header, sizeof(header));
        }
        sender.send(packet, length);
    }

    // What closes the lobby would leave little to try.
    u32 anyType()
    {
        // Of the packets that would close the lobby, 49 in 50 become a StatePacket.
        const u32 type = random_() % 46;
        return type == kPacketClosed && random_() % 50 ? kPacketState : type;
    }

    void playTournament()
    {
        // kLobbyStart is listed twice, so that two actions in five try to begin a match.
        constexpr LobbyAction kActions[] = {kLobbyDraw, kLobbyStart, kLobbyStart, kLobbyChooseWinner, kLobbyCallOff};
        if (LobbyMatch_IsInSession())
            endMatch();
        LobbyAction_Do(kActions[random_() % std::size(kActions)], 0, 0);
        if (NetIo_SessionStarting())
            enterMatch();
    }

    template <class Record>
    void know(const Record &record)
    {
        Datagram &datagram = known_.emplace_back();
        datagram.length = sizeof(record);
        std::memcpy(datagram.bytes, &record, sizeof(record));
    }

    std::mt19937 random_;
    std::vector<Datagram> known_;
};

TEST_F(LobbyHostile, NobodyHarmsTheOwner)
{
    Opening_Make({});
    std::list<Other> others(12);
    // Good packets, of which attack() changes a few bytes; these get further than random ones.
    know(greeting("Eve"));
    know(Packet_New<AlivePacket>());
    know(chat(0xFFFFFF, "chat"));
    know(Packet_New<RoutedPacket>());
    LobbyAction_Do(kLobbyChangeRule, kRuleTournament, 1);
    tryHostile(1'000, [&] {
        if (random_() % 10 == 0)
            playTournament();
        for (const Other &other : others) {
            if (random_() % 50 == 0)
                other.send(greeting("Eve", random_()));
            attack(other);
        }
        // While a match is on, its own receive() reads the socket, so play() has to come first.
        if (LobbyMatch_IsInSession())
            play(60);
        work();
        ASSERT_EQ(sLobbyRole, LobbyRole::kOwner);
        // The owner and the twelve others; nothing they send may create further members.
        ASSERT_LE(std::ranges::count(look().isTaken, 1), 13);
    });
}

TEST_F(LobbyHostile, TheOwnerHarmsNoMember)
{
    const Other owner;
    auto tournament = Packet_New<StatePacket>();
    tournament.member = 2;
    Bracket_Write(makeBracket(8, 5), &tournament.bracket);
    know(tournament);
    know(Packet_New<OwnerChatPacket>());
    for (const bool knowsLarge : {false, true})
        known_.push_back(Bracket_Write({.state = 0, .capacity = 20, .bracket = makeBracket(32, 20)}, knowsLarge));
    know(Packet_New<TokenPacket>());
    // Joins with a good state first, since only a member reads most of what follows. The state has
    // to repeat the nonce of the greeting that has just come.
    const auto join = [&] {
        Join_At({"127.0.0.1", owner.address().port});
        work();
        auto state = Packet_New<StatePacket>();
        state.member = 2;
        state.nonce = owner.take<GreetingPacket>().value().nonce;
        owner.send(state);
        work();
        ASSERT_EQ(look().state, LobbyView::kOpen);
    };
    u32 number = 0, small = 0, large = 0;
    const auto attackNext = [&] {
        // All recordings get the next number, right behind their headers.
        number++;
        for (Datagram &datagram : known_) // what is older than the last one doesn't count
            std::memcpy(datagram.bytes + sizeof(PacketHeader), &number, sizeof(number));
        attack(owner);
    };
    tryHostile(1'000, [&] {
        if (sLobbyRole == LobbyRole::kNone || random_() % 10 == 0)
            join();
        // Stops as soon as one of the packets has started a match, as the lobby is then about to
        // hand over.
        for (i32 i = 0; i < 20 && !NetIo_SessionStarting(); i++)
            attackNext();
        work();
        if (NetIo_SessionStarting()) { // he may send it anywhere
            sNext.hasBeenHandedOver = false;
            // Dropping the role makes the next round join anew.
            sLobbyRole = LobbyRole::kNone;
        }
        const LobbyView view = look();
        ASSERT_TRUE(view.mode >= 0 && view.mode < 5 && view.time >= 0 && view.time < 5 && view.places <= kLobbySeats);
        // Without entrants the bound is 1, so the 0 of an empty view passes.
        ASSERT_LT(view.champion, std::max(view.entrantCount, 1));
        // Only the small recording has 5 entrants and only the large ones have 20, so these counts
        // show that brackets of both forms got through.
        small += view.entrantCount == 5;
        large += view.entrantCount == 20;
    });
    EXPECT_TRUE(small && large) << small << " " << large;
}

} // namespace
