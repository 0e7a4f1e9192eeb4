// The session's own socket, with the test as the other player and as a stranger.
#include "core/pace.h"
#include "net/link/link.h"
#include "net/match/arrival.h"
#include "net/match/checks.h"
#include "net/match/choices.h"
#include "net/match/exchange.h"
#include "net/match/fingerprint.h"
#include "net/match/handshake.h"
#include "net/match/inputs.h"
#include "net/match/leave.h"
#include "net/match/match.h"
#include "net/match/own_save.h"
#include "net/match/receive.h"
#include "net/match/rules.h"
#include "net/match/start.h"
#include "net/match/timing.h"
#include "tests/gs/recording_backend.h"
#include "tests/hostile/outside.h"
#include "tests/run/folder.h"

#include <SDL3/SDL_events.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <span>
#include <thread>
#include <vector>

namespace {

constexpr u32 kHere = 0x7F000001;

// Runs one side of a session in this thread, with no game loop. The state is global (sNet, sMode,
// sMe, sSock), so begin() sets it anew, and deliver() sends a packet and has it handled at once. A
// test can therefore check sNet directly after sending. What the session sends back waits in peer_
// until hasAnswer reads it.
class Session : public testing::Test {
protected:
    Session()
    {
        peer_.open(0);
        stranger_.open(0);
        sSock.open(0);
        begin(kHost);
    }

    // May be called again within a test to start over. A joiner knows his host's address before he
    // is connected, while a host without a connection has none until somebody greets him. sNet is
    // cleared first, so whatever a test wants in it must be set after this call. Afterwards the
    // other seat already has blanks 0 to 2, so Inputs_Have gives 3 for it.
    void begin(NetMode mode, bool isConnected = true)
    {
        sMode = mode;
        sMe = mode == kJoiner;
        sNet = {};
        sNet.delay = 2;
        sNet.peer = isConnected || mode == kJoiner ? NetAddress(kHere, peer_.port()) : NetAddress();
        sNet.isConnected = isConnected;
        Checks_Begin();
        Inputs_Begin();
    }

    // Goes through the real socket, so the sender's address is a true one and the session can tell
    // the peer from the stranger.
    static void deliver(const UdpSocket &from, const void *data, u32 length)
    {
        from.send(data, length, {kHere, sSock.port()});
        receive();
    }

    template <class Record>
    void send(const Record &record, u32 length = sizeof(Record)) const
    {
        deliver(peer_, &record, length);
    }

    // Throws away whatever came before the packet it looks for, and everything if there is none.
    // Packets behind the one found stay for the next call.
    bool hasAnswer(u32 type) const
    {
        Datagram datagram;
        while (peer_.receive(&datagram) == UdpSocket::Arrival::kTaken)
            if (Packet_Type(datagram) == type)
                return true;
        return false;
    }

    UdpSocket peer_, stranger_;
};

// Fills all the records whatever the count says, so a test can claim a count that is too high.
InputsPacket inputs(u32 first, u32 count, u16 buttons)
{
    auto packet = Packet_New<InputsPacket>();
    packet.first = first;
    packet.count = count;
    for (PadRecord &pad : packet.records)
        pad.buttons = buttons;
    return packet;
}

TEST_F(Session, TakesOnlyInputsThatFollowOnTheOthers)
{
    const struct {
        // The last column is what Inputs_Have must give after the packet. Starting from 3, a
        // packet from 4 leaves a gap and is refused, while {3, 2} brings it to 5. {3, 4} overlaps
        // and adds blanks 5 and 6 only. 0xFFFFFFF8 plus 16 wraps round to 8 and must not count as
        // following on. Of the 99 claimed from 16, only 16 are taken.
        u32 first, count, have;
    } cases[] = {{4, 5, 3}, {3, 2, 5}, {3, 4, 7}, {5, 2, 7}, {0, 16, 16}, {0xFFFFFFF8, 16, 16}, {16, 99, 32}};
    u16 buttons = 1;
    for (const auto &c : cases) {
        send(inputs(c.first, c.count, buttons++));
        EXPECT_EQ(Inputs_Have(1), c.have) << c.first << " " << c.count;
    }
    // Each packet carries its own number as buttons, so this shows who wrote which blank. The
    // first three were there from the start, the second packet wrote 3 and 4, the third 5 and 6,
    // and the fifth 7. An input once taken is not replaced by a later packet.
    const u16 kept[] = {0xFFFF, 0xFFFF, 0xFFFF, 2, 2, 3, 3, 5};
    for (u32 blank = 0; blank < std::size(kept); blank++)
        EXPECT_EQ(Inputs_Get(1, blank).buttons, kept[blank]) << blank;

    // Who runs far ahead doesn't overwrite what is still needed.
    for (u32 blank = 32; blank < 2 * kBlanksKept; blank += 16)
        send(inputs(blank, 16, 99));
    EXPECT_LT(Inputs_Have(1), kBlanksKept);
    EXPECT_EQ(Inputs_Get(1, 3).buttons, 2);
}

TEST_F(Session, WhoeverIsAheadIsSlowedDown)
{
    // Plays 60 blanks against a rival who is the given number of blanks behind, or ahead if it is
    // negative, and returns how much the pace was shifted in all.
    const auto slowedAhead = [this](i32 blanks) {
        begin(kHost);
        sNet.window = 8;
        Exchange_Begin();
        gPortPaceShiftNs = 0;
        for (u32 blank = 1; blank <= 60; blank++) {
            // The rival's inputs reach up to this blank less the distance: at blank 10 and 3
            // behind, end is 7. At the start end lies below what is already there, for instance -2
            // against 3, and the count is held at 0.
            const i32 have = static_cast<i32>(Inputs_Have(1)), end = static_cast<i32>(blank) - blanks;
            InputsPacket packet = inputs(static_cast<u32>(have), static_cast<u32>(std::max(end - have, 0)), 0);
            std::ranges::fill(packet.records, kNeutralPad);
            // The rival reports the same distance from his side, so the sign is turned round.
            packet.lead = -blanks;
            send(packet);
            Port_NetBeginTick(blank);
        }
        return gPortPaceShiftNs;
    };
    EXPECT_EQ(slowedAhead(-3), 0u);
    EXPECT_EQ(slowedAhead(0), 0u);
    EXPECT_GT(slowedAhead(3), 20 * kNsPerMs);
}

TEST_F(Session, OnlyAHelloConnectsToAHost)
{
    begin(kHost, false);
    send(inputs(3, 4, 1));
    // The short hello only asks whether somebody is there. It gets an answer but must not take the
    // seat.
    auto question = Packet_New<ShortHelloPacket>();
    question.version = kNetVersion;
    question.mark = ShortHelloPacket::kMark;
    send(question);
    EXPECT_FALSE(sNet.isConnected);
    EXPECT_TRUE(hasAnswer(kPacketAnswer));

    auto hello = Packet_New<HelloPacket>();
    hello.version = kNetVersion + 1;
    send(hello);
    EXPECT_FALSE(sNet.isConnected);

    // An older release, which knows neither speeds nor options.
    sRules = Rules_Make(0, 0, 0, 120);
    hello.version = kNetVersion;
    // The name fills its field without a terminating zero and has a line feed in it. What is kept
    // must end properly and contain neither.
    std::fill_n(hello.name.bytes, sizeof(hello.name.bytes), 'x');
    hello.name.bytes[4] = '\n';
    // Cut off before the options, the hello is still accepted. The speed of 120 set above then
    // falls back to 100, as the joiner couldn't follow it.
    send(hello, offsetof(HelloPacket, options));
    EXPECT_TRUE(sNet.isConnected);
    EXPECT_STREQ(sNet.names[1].text, "xxxxxxxxxxxxxxxxxxx");
    EXPECT_EQ(Rules_Speed(sRules), 100);
    EXPECT_TRUE(hasAnswer(kPacketAnswer));
}

// The joiner asks with his own, and can't begin without the host's.
TEST_F(Session, TheHostNamesHisDataAsOftenAsTheJoinerDoes)
{
    auto packet = Packet_New<FingerprintPacket>();
    packet.mark = FingerprintPacket::kMark;
    ASSERT_TRUE(fprint_mine(&packet.fingerprint));
    // An answer may get lost on the way, so the same question must be answered each time and not
    // only the first.
    for (i32 lost = 0; lost < 3; lost++) {
        send(packet);
        EXPECT_TRUE(hasAnswer(kPacketFingerprint));
        EXPECT_EQ(sNet.othersData, OthersData::kSame);
    }
    packet.fingerprint++;
    send(packet);
    EXPECT_EQ(sNet.othersData, OthersData::kDiffer);
}

TEST_F(Session, TheHostPlaysWithTheSeedThatHeIsGiven)
{
    setenv("KLW_NET_SEED", "0x1234", 1);
    for (const NetMode mode : {kHost, kJoiner}) {
        begin(mode, false);
        Choices_Make();
        // The variable is set for both, but a joiner's seed stays 0: he doesn't choose one
        // himself.
        EXPECT_EQ(sNet.seed, mode == kHost ? 0x1234u : 0u);
    }
}

TEST_F(Session, AHostMayAnswerFromAnotherOfHisAddresses)
{
    auto answer = Packet_New<AnswerPacket>();
    answer.terms.version = kNetVersion;
    for (const bool isArranged : {true, false}) {
        begin(kJoiner, false);
        sNet.isHandedOver = isArranged;
        sNet.peer = {0x0A000001, 7000};
        send(answer);
        EXPECT_EQ(sNet.isConnected, !isArranged);
    }
    EXPECT_EQ(sNet.peer, NetAddress(kHere, peer_.port()));
}

TEST_F(Session, EndsAsTheOtherSideSays)
{
    const struct {
        ByeReason reason;
        u32 length;
        i32 end;
    } cases[] = {
        {ByeReason::kQuit, 12, kPeerLeft}, {ByeReason::kApart, 12, kPeerApart}, {ByeReason::kApart, 8, kPeerLeft}};
    auto bye = Packet_New<ByePacket>();
    for (const auto &c : cases) {
        bye.reason = c.reason;
        send(bye, c.length);
        EXPECT_EQ(sNet.end, c.end);
    }
    // An end that the lobby has set stays, even when a whole goodbye follows.
    sNet.end = kLobbyEnds;
    send(bye);
    EXPECT_EQ(sNet.end, kLobbyEnds);
}

// The other side is waiting for it, and stands still until it comes.
TEST_F(Session, WhoArrivesLastSaysSo)
{
    // The other's arrival is known beforehand, so there is nothing to wait for. The own arrival
    // must be sent all the same.
    sNet.theirArrival = 700;
    Arrival_Meet(700);
    EXPECT_TRUE(hasAnswer(kPacketArrival));
}

// The test is the line: it brings answers after some milliseconds, or loses them.
class MeasuredLine : public Session {
protected:
    static constexpr size_t kProbes = 16;
    static constexpr i32 kLost = -1;

    // The trips are used up from the back of the list, so the first entries are the last probes to
    // be answered.
    void measure(const std::vector<i32> &trips)
    {
        begin(kHost);
        sNet.isAdaptive = true;
        sPeer = &peer_;
        sTrips = trips;
        NetTiming_Begin();
        NetTiming_Measure(answer);
        NetTiming_Choose();
    }

private:
    // NetTiming_Measure takes a plain function without an argument, so the peer and the trips are
    // static. Each call answers one probe at most, and time passes only by moving the clock: 40 ms
    // for a trip of 40, or 25 ms for a lost one, which gets no reply. After the last trip the
    // clock jumps 2 seconds, so that the measuring stops waiting for probes that were lost.
    static void answer()
    {
        constexpr i32 kUntilNext = 25, kGivesUp = 2000;
        Datagram datagram;
        if (sTrips.empty() || sPeer->receive(&datagram) != UdpSocket::Arrival::kTaken)
            return;
        const i32 trip = sTrips.back();
        sTrips.pop_back();
        Clock_Forward(static_cast<u64>(trip == kLost ? kUntilNext : trip) * kNsPerMs);
        if (trip != kLost)
            NetTiming_TakeReply(Packet_Read<ProbePacket>(datagram).stamp);
        if (sTrips.empty())
            Clock_Forward(kGivesUp * kNsPerMs);
    }

    static inline const UdpSocket *sPeer;
    static inline std::vector<i32> sTrips;
};

TEST_F(MeasuredLine, SaysHowMuchIsRolledBack)
{
    Port_NetSpeedSet(100);
    // Each line has 16 probes, of which "others" take the second value. Two lost leave the window
    // at the 4 of a steady line and five raise it to 6, while three slow ones of 180 ms raise it
    // to 8. A line with no reply at all gets a delay of 6 instead of 1.
    const struct {
        const char *line;
        i32 trip, other; // milliseconds
        size_t others;
        i32 delay, window; // blanks
    } cases[] = {{"steady", 40, 0, 0, 1, 4},
                 {"loses some", 40, kLost, 2, 1, 4},
                 {"loses many", 40, kLost, 5, 1, 6},
                 {"sometimes slow", 40, 180, 3, 1, 8},
                 {"dead", kLost, 0, 0, 6, 4}};
    for (const auto &c : cases) {
        std::vector<i32> trips(kProbes, c.trip);
        std::fill_n(trips.begin(), c.others, c.other);
        measure(trips);
        EXPECT_EQ(sNet.delay, c.delay) << c.line;
        EXPECT_EQ(sNet.window, c.window) << c.line;
    }
}

// What comes behind a right header is random, or a valid packet with a few wrong bytes.
class Hostile : public Session {
protected:
    struct Packet {
        u32 length;
        u8 bytes[1400];
    };

    // Half the packets are valid ones with three bytes overwritten, the rest random with a length
    // from 0 to 1399. The random ones always get a right magic number and a type below 50, or
    // nearly all would be dropped at the header. The valid ones get such a header in one case of
    // four and otherwise mostly keep their type.
    Packet next()
    {
        Packet packet;
        const bool isChanged = random_() % 2;
        packet.length = isChanged ? valid(&packet) : static_cast<u32>(random_() % sizeof(packet.bytes));
        for (u32 i = isChanged ? 3 : packet.length; i > 0; i--)
            packet.bytes[isChanged ? random_() % sizeof(InputsPacket) : i - 1] = static_cast<u8>(random_());
        const PacketHeader header = {kPacketMagic, static_cast<u32>(random_() % 50)};
        if (!isChanged || random_() % 4 == 0)
            std::memcpy(packet.bytes, &header, sizeof(header));
        return packet;
    }

    // Returns the length, which is the full one in half the cases and otherwise shortened, though
    // at least one byte remains. The inputs begin at the first blank still missing, so an unharmed
    // packet is really taken.
    u32 valid(Packet *packet)
    {
        auto hello = Packet_New<HelloPacket>();
        auto answer = Packet_New<AnswerPacket>();
        auto config = Packet_New<ConfigPacket>();
        hello.version = answer.terms.version = config.terms.version = kNetVersion;
        const InputsPacket moves = inputs(Inputs_Have(Match_OtherSeat()), 16, 0);
        const std::span<const u8> packets[] = {bytesOf(hello), bytesOf(answer), bytesOf(config), bytesOf(moves)};
        const std::span<const u8> chosen = packets[random_() % std::size(packets)];
        std::ranges::copy(chosen, packet->bytes);
        return static_cast<u32>(chosen.size() - random_() % 2 * (random_() % chosen.size()));
    }

    template <class Record>
    static std::span<const u8> bytesOf(const Record &record)
    {
        return {reinterpret_cast<const u8 *>(&record), sizeof(record)};
    }

    // Seeded by default, so a failure comes again in the next run.
    std::mt19937 random_;
};

TEST_F(Hostile, StrangersChangeNothing)
{
    for (const NetMode mode : {kHost, kJoiner}) {
        begin(mode);
        // Taken after begin() and compared byte by byte, so a change to any field of the session
        // is noticed.
        const NetSession before = sNet;
        tryHostile(30'000, [&] {
            const Packet packet = next();
            deliver(stranger_, packet.bytes, packet.length);
        });
        EXPECT_EQ(std::memcmp(&sNet, &before, sizeof(before)), 0);
        EXPECT_EQ(Inputs_Have(Match_OtherSeat()), 3u);
    }
}

TEST_F(Hostile, ThePeerHarmsNobody)
{
    for (const NetMode mode : {kHost, kJoiner}) {
        tryHostile(30'000, [&] {
            // Starts over about once in a hundred packets, connected or not, so the packets also
            // meet the state before a connection and not only what earlier ones have led to.
            if (random_() % 100 == 0)
                begin(mode, random_() % 2);
            const Packet packet = next();
            // The record is the whole array here, and the length says how much of it is sent.
            send(packet.bytes, packet.length);
            sNet.tick++;
            sync_check(sNet.tick, sNet.tick);
        });
        // A name without its terminating zero would run past its field and show up here.
        EXPECT_LT(std::strlen(sNet.names[0].text), sizeof(PlayerName));
        EXPECT_LT(std::strlen(sNet.names[1].text), sizeof(PlayerName));
    }
}

TEST_F(Session, NobodyWaitsForEver)
{
    const u16 nobody = stranger_.port();
    EXPECT_EXIT(
        {
            std::thread([] {
                for (;;) {
                    std::this_thread::sleep_for(std::chrono::milliseconds(10));
                    // Each 10 ms the clock moves a second further, so the two minutes pass in
                    // little more than one second. The thread runs in the child process that
                    // EXPECT_EXIT starts and ends with it.
                    Clock_Forward(1'000 * kNsPerMs);
                }
            }).detach();
            net_start(kJoiner, ("127.0.0.1:" + std::to_string(nobody)).c_str());
        },
        testing::ExitedWithCode(2), "nobody answered in two minutes");
}

TEST_F(Session, WhoWaitsForARivalCanLeave)
{
    EXPECT_EXIT(
        {
            const RecordingBackend renderer; // pads are read with one only
            Port_SessionPoll();              // or the program would have to start again
            sSession = true;
            std::thread([] {
                // The key is pressed again and again, since the thread can't know when the wait
                // for a rival reads the events.
                SDL_Event start{};
                start.type = SDL_EVENT_KEY_DOWN;
                start.key.scancode = SDL_SCANCODE_RETURN;
                for (;;) {
                    Clock_Sleep(10);
                    Clock_Forward(500 * kNsPerMs);
                    SDL_PushEvent(&start);
                }
            }).detach();
            net_start(kHost, "0");
        },
        testing::ExitedWithCode(0), "You left the match");
}

TEST_F(Session, ARivalWhoIsGoneBeforeTheMatchIsSoonGivenUp)
{
    constexpr i32 kStillWaits = 9;
    EXPECT_EXIT(
        {
            std::thread([] {
                for (i32 second = 0; second < 30; second++) {
                    Clock_Sleep(10);
                    Clock_Forward(1'000 * kNsPerMs);
                }
                Clock_Sleep(5'000);
                // The other ways out would leave the test hanging if the session never gave up.
                // After 30 seconds of moved clock and a further pause the child ends with 9, which
                // isn't the expected 2.
                std::_Exit(kStillWaits);
            }).detach();
            Arrival_Meet(700);
        },
        testing::ExitedWithCode(2), "The connection to the other player was lost");
}

TEST(SessionCard, IsRemovedUnlessItWasNamed)
{
    const TestFolder folder;
    // The names of the cards are relative, so the test works inside its own folder. It moves out
    // again at the end, before the folder is removed.
    std::filesystem::current_path(folder.path());
    folder.write("net_session/1/card1/save", "");
    folder.write("net_session/2/card1/save", "");
    folder.write("own/card1/save", "");
    SessionCard_Remove("net_session/1");
    EXPECT_TRUE(!folder.has("net_session/1") && folder.has("net_session/2"));
    // With the last session's card the common folder goes too. While card 2 was there it had to
    // stay.
    SessionCard_Remove("net_session/2");
    EXPECT_FALSE(folder.has("net_session"));
    SessionCard_Remove("own");
    // A folder outside net_session was named by the player, and his save must survive.
    EXPECT_TRUE(folder.has("own/card1/save"));
    std::filesystem::current_path("/");
}

TEST(NetRules, HoldTheSpeed)
{
    Port_NetRulesSet(3, 5, 9);
    i32 kind, variant, timeLimit;
    Port_NetRules(&kind, &variant, &timeLimit);
    // None of the three values set is accepted as it stands: kind and variant become 0 and the
    // time limit 3.
    EXPECT_EQ(std::tie(kind, variant, timeLimit), std::make_tuple(0, 0, 3));
    const struct {
        i32 wanted, speed;
        u32 mark;
    } cases[] = {{250, 200, 0}, {120, 120, kRules120Percent}, {114, 114, 0}, {50, 100, 0}};
    for (const auto &c : cases) {
        Port_NetSpeedSet(c.wanted);
        EXPECT_EQ(Rules_Speed(sRules), c.speed);
        EXPECT_EQ(sRules & kRules120Percent, c.mark);
    }
    // The mark alone, with no speed beside it, has to be read as 120.
    EXPECT_EQ(Rules_Speed(kRules120Percent), 120) << "from releases that know no other";
}

TEST(NetTiming, DelaysAreRoundedToBlanks)
{
    const struct {
        i32 roundTrip, speed;
        DelayColumn column;
        i32 blanks;
    } cases[] = {{16, 100, DelayColumn::kLockstep, 1},          {17, 100, DelayColumn::kLockstep, 1},
                 {16, 100, DelayColumn::kAutomaticRollback, 0}, {100, 100, DelayColumn::kLockstep, 3},
                 {334, 100, DelayColumn::kLockstep, 14},        {333, 200, DelayColumn::kLockstep, 27},
                 {60, 114, DelayColumn::kAutomaticRollback, 2}, {5000, 200, DelayColumn::kFixedRollback, 15}};
    for (const auto &c : cases)
        EXPECT_EQ(NetTiming_DelayFrames(c.roundTrip, c.speed, c.column), c.blanks) << c.roundTrip << " " << c.speed;
}

TEST(NetTiming, AJoinerRefusesSettingsThatCantBe)
{
    auto good = Packet_New<ConfigPacket>();
    good.terms.delay = 2;
    good.terms.window = 8;
    good.medianPing = 30;
    good.highPing = 40;
    good.probes = 1 << 8 | 16;
    EXPECT_TRUE(NetTiming_Accepts(good, sizeof(good)));
    EXPECT_FALSE(NetTiming_Accepts(good, sizeof(good) - 1));
    // Each changes one field of a fresh copy of the good packet, so a refusal can only come from
    // that field. A delay of 31 is refused, as are windows of 3 and 10, a median above the high
    // ping of 40, and a negative one.
    void (*const faults[])(ConfigPacket *) = {
        [](ConfigPacket *config) { config->terms.delay = 31; },  [](ConfigPacket *config) { config->terms.window = 3; },
        [](ConfigPacket *config) { config->terms.window = 10; }, [](ConfigPacket *config) { config->medianPing = 41; },
        [](ConfigPacket *config) { config->medianPing = -1; },   [](ConfigPacket *config) { config->highPing = 5000; },
        [](ConfigPacket *config) { config->probes = 17; },       [](ConfigPacket *config) { config->probes = 0x1110; },
        [](ConfigPacket *config) { config->probes = 0x1010; }};
    for (size_t i = 0; i < std::size(faults); i++) {
        ConfigPacket bad = good;
        faults[i](&bad);
        EXPECT_FALSE(NetTiming_Accepts(bad, sizeof(bad))) << i;
    }
}

} // namespace
