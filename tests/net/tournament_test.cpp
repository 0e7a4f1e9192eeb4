// A lobby's tournaments: Ann owns it, and Bob and Cy play.
#include "net/lobby/actions.h"
#include "net/lobby/owner.h"
#include "net/lobby/tournament.h"
#include "net/lobby_match.h"
#include "net/net_io.h"
#include "tests/net/lobby_others.h"
#include "tests/run/folder.h"

#include <cstdlib>
#include <ctime>

namespace {

// The bracket has the next power of two of slots, and the byes take the odd ones from 1 on: 5
// entrants fill 8 slots but for 1, 3 and 5. So no pair is made of two byes.
TEST(LobbyDraw, SpreadsItsByes)
{
    const struct {
        i32 entrants, size;
        std::vector<i32> byes;
    } cases[] = {{2, 2, {}}, {3, 4, {1}}, {5, 8, {1, 3, 5}}, {8, 8, {}}, {9, 16, {1, 3, 5, 7, 9, 11, 13}}};
    for (const auto &c : cases) {
        Bracket bracket = {.entrantCount = c.entrants};
        Bracket_Draw(&bracket, 1);
        std::vector<i32> byes, entrants;
        // A bye adds its slot's number, the others the entrant they hold. Sorted, the entrants
        // must read 0, 1, 2 and so on: none drawn twice or left out.
        for (i32 slot = 0; slot < bracket.size; slot++)
            (bracket.slots[slot] == Bracket::kNone ? byes : entrants)
                .push_back(bracket.slots[slot] == Bracket::kNone ? slot : bracket.slots[slot]);
        std::ranges::sort(entrants);
        EXPECT_EQ(bracket.size, c.size);
        EXPECT_EQ(byes, c.byes);
        for (i32 i = 0; i < c.entrants; i++)
            EXPECT_EQ(entrants.at(static_cast<size_t>(i)), i);
    }
}

// The members' games draw nothing, but older releases must agree with what they are told.
TEST(LobbyDraw, FollowsFromItsSeed)
{
    // Seed 0 must draw just as 0x9E3779B9 does.
    const std::pair<u32, std::vector<i32>> draws[] = {
        {1, {2, 4, 5, 7, 0, 6, 3, 1}}, {0, {6, 5, 0, 3, 7, 2, 4, 1}}, {0x9E3779B9, {6, 5, 0, 3, 7, 2, 4, 1}}};
    for (const auto &[seed, order] : draws) {
        Bracket bracket = {.entrantCount = 8};
        Bracket_Draw(&bracket, seed);
        EXPECT_EQ(std::vector<i32>(bracket.slots, bracket.slots + 8), order) << seed;
    }
}

// Plays one of each size, and ends the program if it doesn't work.
TEST(LobbyReview, ShowsATournament)
{
    setenv("KLX_RENDER_TEST", "1", 1);
    Port_LobbyReviewFixture(5);
    const LobbyView view = look();
    EXPECT_EQ(std::tie(view.tournamentState, view.entrantCount, view.bracketSize, view.isOwner),
              std::make_tuple(LobbyView::kRuns, 5, 8, 1));
    EXPECT_EQ(sLobbyRole, LobbyRole::kNone);
}

class LobbyTournament : public LobbyOwnerTest {
protected:
    // With capacity 2 only seats 0 and 1 play. Ann moves from seat 0 to 2, so that Bob and Cy are
    // the two whom the draw finds; it has to come after the move.
    LobbyTournament() : bob_(join("Bob")), cy_(join("Cy"))
    {
        LobbyAction_Do(kLobbyChangeRule, kRuleTournament, 1);
        LobbyAction_Do(kLobbyChangeRule, kRuleCapacity, 1); // from 32 to 2
        LobbyAction_Do(kLobbyMove, 0, 2);
        LobbyAction_Do(kLobbyDraw, 0, 0);
        work();
    }

    // The alive packets must be taken in by `work` before the start is asked for. A failed ASSERT
    // leaves only this helper, and the test goes on.
    void startMatch()
    {
        for (const Other *player : {&bob_, &cy_}) // who is silent plays no match
            player->send(Packet_New<AlivePacket>());
        work();
        LobbyAction_Do(kLobbyStart, 0, 0);
        ASSERT_TRUE(NetIo_SessionStarting());
        enterMatch();
    }

    // Sends one side's result as his game would, with the current match's number in all three
    // places. The draw may put either player on side 0, so `players` tells which member that is: 1
    // is Bob, otherwise it is Cy.
    void report(i32 side, LobbyResult result) const
    {
        auto alive = Packet_New<AlivePacket>();
        alive.lastGo = alive.match = alive.resultMatch = sLobby.table.match;
        alive.result = static_cast<u32>(result);
        (sLobby.owner.players[side] == 1 ? bob_ : cy_).send(alive);
        play(100);
    }

    static std::string champion()
    {
        const LobbyView view = look();
        return view.champion < 0 ? "" : view.entrants[view.champion];
    }

    static GreetingPacket greetingWith(const TokenPacket &token)
    {
        GreetingPacket packet = greeting("Bob", 9);
        packet.token = {token.tournament, token.token};
        return packet;
    }

    // Bob has to be declared first: members are initialised in this order, so he joins as member 1
    // and Cy as member 2, and the tests use these numbers.
    const Other &bob_, &cy_;
};

// Two equal results decide the match, and two that differ or name nobody have it played again.
// With one result missing the owner waits: nothing has happened after 19'000, but after 21'000 the
// match has ended without a winner.
TEST_F(LobbyTournament, IsDecidedByBothPlayers)
{
    using enum LobbyResult;
    const struct {
        LobbyResult results[2];
        u64 wait;
        i32 winner; // side, or -1
        const char *note;
    } cases[] = {
        {{kFirstWon, kFirstWon}, 0, 0, ""},
        {{kSecondWon, kSecondWon}, 0, 1, ""},
        {{kNobodyWon, kNobodyWon}, 0, -1, "No winner: the match will be played again."},
        {{kSecondWon, kNobodyWon}, 0, -1, "The players' results differ: the match will be played again."},
        {{kSecondWon, kNone}, 19'000, -1, ""},
        {{kSecondWon, kNone}, 21'000, -1, "Only one player's result came: the match will be played again."},
    };
    for (const auto &c : cases) {
        LobbyAction_Do(kLobbyDraw, 0, 0); // once the last one is over
        startMatch();
        const LobbySeat *players = sLobby.table.seats;
        report(0, c.results[0]);
        report(1, c.results[1]);
        play(c.wait);
        EXPECT_STREQ(sNet.end == kLobbyEnds ? sNet.endNote : "", c.note);
        endMatch();
        EXPECT_EQ(champion(), c.winner < 0 ? "" : players[c.winner].name.text) << &c - cases;
        // In the case of 19'000 the match is ended before the owner has a note of its own, so the
        // players are told the general one.
        const std::string again = *c.note ? c.note : "The match will be played again.";
        EXPECT_EQ(bob_.take<MatchOverPacket>()->note, c.winner < 0 ? again : champion() + " is the champion!");
        EXPECT_EQ(look().nextMatch, c.winner < 0 ? 0 : -1);
    }
}

TEST_F(LobbyTournament, AsksTheOwnerWhenThePlayersDisagreeTwice)
{
    using enum LobbyResult;
    // The first disagreement only brings a replay: the second round still sees -1, and the choice
    // made before it has no effect. The second one leaves match 0 to the owner, who can start
    // nothing until he has chosen.
    for (const auto &[one, other] : {std::pair(kFirstWon, kSecondWon), std::pair(kSecondWon, kFirstWon)}) {
        LobbyAction_Do(kLobbyChooseWinner, 1, 0);
        EXPECT_EQ(look().undecidedMatch, -1);
        startMatch();
        report(0, one);
        report(1, other);
        endMatch();
    }
    EXPECT_STREQ(sNet.endNote, "The two games disagree on this match: the owner chooses the winner.");
    EXPECT_EQ(look().undecidedMatch, 0);
    LobbyAction_Do(kLobbyStart, 0, 0);
    EXPECT_FALSE(NetIo_SessionStarting());
    LobbyAction_Do(kLobbyChooseWinner, 1, 0);
    work();
    EXPECT_EQ(champion(), look().names[1]);
    EXPECT_EQ(look().matches[0].result, Bracket::kOwnersChoice);
}

TEST_F(LobbyTournament, IsWonByWhoeverStays)
{
    startMatch();
    bob_.send(Packet_New<GoodbyePacket>());
    play(100);
    EXPECT_EQ(sNet.end, kLobbyEnds);
    endMatch();
    EXPECT_EQ(champion(), "Cy");
    EXPECT_EQ(look().matches[0].result, Bracket::kWalkover);
}

// A wrong token must not disturb the running match. The right one shows that Bob's old game is
// gone: the match ends, and after it his new address has the same seat.
TEST_F(LobbyTournament, LetsAKilledGameBackIn)
{
    const TokenPacket token = bob_.take<TokenPacket>().value();
    EXPECT_EQ(token.kind, TokenPacket::kKeep);
    startMatch();
    const i32 seat = Owner_SeatOf(1);

    const Other thief, bobAgain;
    // The thief's token differs from Bob's in one byte. He is told to forget it, and the match
    // goes on.
    TokenPacket wrong = token;
    wrong.token[0]++;
    thief.send(greetingWith(wrong));
    play(1100);
    EXPECT_EQ(thief.take<TokenPacket>()->kind, TokenPacket::kForget);
    EXPECT_EQ(sNet.end, kGoesOn);

    bobAgain.send(greetingWith(token));
    play(100);
    EXPECT_FALSE(bobAgain.take<GoPacket>()) << "this match is over";
    EXPECT_STREQ(sNet.endNote, "Bob lost the connection: the place is held for 90 s");
    endMatch();
    EXPECT_FALSE(Owner_MemberAt(bob_.address()));
    EXPECT_EQ(Owner_SeatOf(Owner_IndexOf(*Owner_MemberAt(bobAgain.address()))), seat);

    const Other late;
    late.send(greetingWith(token)); // which has done its work
    work();
    EXPECT_TRUE(Owner_MemberAt(bobAgain.address()));
    startMatch();
    EXPECT_TRUE(bobAgain.take<GoPacket>());
}

// They share a machine, which has lost its power.
TEST_F(LobbyTournament, TellsNamesakesApartByTheirTokens)
{
    // Cy's member gets Bob's name, so the name in the greeting fits both. Cy's token must lead to
    // a place and leave Bob's alone.
    sLobby.owner.members[2].name = PlayerName("Bob");
    const TokenPacket token = cy_.take<TokenPacket>().value();
    Clock_Forward(20'000 * kNsPerMs);
    const Other again;
    again.send(greetingWith(token));
    work();
    EXPECT_TRUE(Owner_MemberAt(again.address()));
    EXPECT_TRUE(Owner_MemberAt(bob_.address()));
}

TEST_F(LobbyTournament, GivesNoNamesakeAPlaceWithoutItsToken)
{
    bob_.send(Packet_New<AlivePacket>());
    work();
    Clock_Forward(20'000 * kNsPerMs);
    const Other namesake;
    namesake.send(greeting("Bob", 9));
    work();
    ASSERT_TRUE(Owner_MemberAt(namesake.address()));
    EXPECT_FALSE(namesake.take<TokenPacket>());
    EXPECT_TRUE(Owner_MemberAt(bob_.address()));
}

// No place would be free for him.
TEST_F(LobbyTournament, KnowsWhoWatchedItByHisName)
{
    // Only `dan` is a reference here; `again` and `other` are new players. Dan's silence frees no
    // place for Eve, but his own name brings him back.
    const Other &dan = join("Dan"), again, other;
    dan.send(Packet_New<AlivePacket>());
    work();
    Clock_Forward(20'000 * kNsPerMs);
    other.send(greeting("Eve", 8));
    work();
    EXPECT_EQ(other.take<RefusalPacket>()->reason, LobbyRefusal::kFull);
    again.send(greeting("Dan", 9));
    work();
    EXPECT_TRUE(Owner_MemberAt(again.address()));
}

TEST_F(LobbyTournament, HoldsAPlaceForNinetySeconds)
{
    const auto wait = [&](u64 seconds) {
        Clock_Forward(seconds * 1000 * kNsPerMs);
        cy_.send(Packet_New<AlivePacket>());
        work();
        work();
    };
    bob_.send(Packet_New<AlivePacket>());
    work();
    // The 3601 s before the loss is seen cost Bob nothing of his 90. After 88 more there is still
    // no champion, and the last 2 use them up.
    wait(3599);
    wait(2);
    // `compare` gives 0 for equal names, so this is 1 if the second entrant is Bob and 0 if the
    // first one is.
    const i32 bob = !std::string_view(look().entrants[1]).compare("Bob");
    EXPECT_EQ(look().secondsLeft[bob], 90);
    LobbyAction_Do(kLobbyStart, 0, 0);
    EXPECT_FALSE(NetIo_SessionStarting()) << "he isn't here";
    wait(88);
    EXPECT_EQ(champion(), "");
    wait(2);
    EXPECT_EQ(champion(), "Cy");
}

TEST_F(LobbyOwnerTest, ATournamentKeepsItsMembersPlaces)
{
    const auto change = [](LobbyRule rule, i32 direction) {
        LobbyAction_Do(kLobbyChangeRule, rule, direction);
        work();
        return std::make_pair(look().isTournament, look().playerPlaces);
    };
    join("Bob");
    EXPECT_EQ(change(kRuleTournament, 1), std::make_pair(1, 32));
    LobbyAction_Do(kLobbyMove, 1, 10);
    EXPECT_EQ(change(kRuleTournament, 1), std::make_pair(1, 32)) << "he sits beyond versus' places";
    EXPECT_EQ(change(kRuleCapacity, 1), std::make_pair(1, 32)) << "and beyond a small tournament's";
    EXPECT_EQ(change(kRuleCapacity, -1), std::make_pair(1, 31));
    // The places go round through the 31 values from 2 to 32. 2^31 is 2 more than a multiple of
    // 31, so this step down from 31 ends at 29.
    EXPECT_EQ(change(kRuleCapacity, INT32_MIN), std::make_pair(1, 29)) << "as a script may say";
    LobbyAction_Do(kLobbyMove, 10, 1);
    sLobby.owner.members[1].knownSeats = 8;
    EXPECT_EQ(change(kRuleTournament, 1), std::make_pair(0, 2));
    EXPECT_EQ(change(kRuleTournament, 1), std::make_pair(1, 8)) << "his game knows no more";
    EXPECT_EQ(change(kRuleCapacity, 1), std::make_pair(1, 2));
    EXPECT_EQ(change(kRuleTournament, 1), std::make_pair(0, 2));
    sLobby.owner.members[1].knownSeats = 34;
    LobbyAction_Do(kLobbyMove, 1, 7);
    EXPECT_EQ(change(kRuleTournament, 1), std::make_pair(1, 6)) << "with a place for him";
}

// `folder_` exists before the constructor's body reads it, and the destructor's body runs before
// it goes, so the setting is taken back while the folder object still exists.
class RejoinFile : public testing::Test {
protected:
    RejoinFile() { setenv("KLW_SETTINGS", (folder_ / "settings").c_str(), 1); }
    ~RejoinFile() override { setenv("KLW_SETTINGS", "", 1); }

    const TestFolder folder_;
    const std::string name_ = "lobby_rejoin.txt";
};

TEST_F(RejoinFile, KeepsTheTokenForTheNextStart)
{
    auto packet = Packet_New<TokenPacket>();
    packet.kind = TokenPacket::kKeep;
    packet.tournament = 3;
    packet.token = {1, 0xAB};
    std::string_view("ABC234").copy(packet.code, sizeof(packet.code));
    Rejoin_Take(packet);
    // The file ends with the code, the tournament and the token's 16 bytes as 32 hex digits: 1 and
    // 0xAB give 01ab, then zeros.
    const std::string file = folder_.read(name_);
    EXPECT_TRUE(file.ends_with("\nABC234\n3\n01ab0000000000000000000000000000\n")) << file;

    Rejoin_Forget("test");
    EXPECT_FALSE(folder_.has(name_));
    EXPECT_FALSE(Rejoin_TokenFor("ABC234").tournament);
    folder_.write(name_, file);
    Rejoin_Load();
    EXPECT_EQ(Rejoin_TokenFor("ABC234").bytes, packet.token);
    EXPECT_FALSE(Rejoin_TokenFor("").tournament) << "another lobby";
    packet.code[0] = 0;
    Rejoin_Take(packet);
    EXPECT_EQ(Rejoin_TokenFor("").tournament, 3) << "by its address, now that the service has forgotten the code";
    packet.kind = TokenPacket::kForget;
    Rejoin_Take(packet);
    EXPECT_FALSE(folder_.has(name_));
}

TEST_F(RejoinFile, IsRemovedWhenItIsOfNoUse)
{
    const std::string title = "klw lobby rejoin 1\n", digits(32, 'a');
    const auto aged = [&](i64 age) {
        return title + std::to_string(std::time(nullptr) - age) + "\n-\n5\n" + digits + "\n";
    };
    // A file counts for less than an hour: 3590 s leave some slack for a slow run, 3600 s are too
    // old, and a time 60 s ahead is refused too. `substr(18)` cuts the title just before its line
    // break, so only the number in it changes, and `size() - 3` is the last digit but one.
    const struct {
        std::string content;
        bool isTaken;
    } cases[] = {{aged(3590), true},
                 {aged(3600), false},
                 {aged(-60), false},
                 {"", false},
                 {title + "1\n", false},
                 {"klw lobby rejoin 2" + aged(0).substr(18), false},
                 {aged(0).replace(aged(0).size() - 3, 1, "x"), false},
                 {aged(0) + std::string(5000, ' '), false}};
    for (const auto &c : cases) {
        // Otherwise the token of the case before could still answer for a refused file.
        Rejoin_Forget("test");
        folder_.write(name_, c.content);
        Rejoin_Load();
        EXPECT_EQ(Rejoin_TokenFor("").tournament, c.isTaken ? 5u : 0u) << c.content;
        EXPECT_EQ(folder_.has(name_), c.isTaken) << c.content;
    }
}

} // namespace
