// The authority of a tag-team room, and the records that its members and it exchange.
#include "peer/tag/kernel.h"

#include "tests/hostile/outside.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

// The random test draws its members as kHost + 2 * below(4), which gives these three and 13, whom
// fight doesn't seat.
constexpr u32 kHost = 7, kGuest = 9, kThird = 11;
constexpr u64 kFingerprint = 0x1122334455667788;

template <class Record>
TagCommandRecord plain(const Record &record)
{
    return std::bit_cast<TagCommandRecord>(record);
}

// A room for teams of two, so with four seats. The input delay of 2 means that frames 0 and 1 need
// no input, and that members send from frame 2 on.
TagOpenRecord opening()
{
    auto record = Ttw_New<TagOpenRecord>(kTagOpen, 0);
    record.teamSize = 2;
    record.inputDelay = 2;
    record.fingerprint = kFingerprint;
    std::strcpy(record.name, "Anna");
    return record;
}

TagJoinRecord joining(const char *name, u32 level = TagJoinRecord::kLevel)
{
    auto record = Ttw_New<TagJoinRecord>(kTagJoin, 0);
    record.fingerprint = kFingerprint;
    std::strcpy(record.name, name);
    record.level = level;
    return record;
}

TtOptions options(u32 version)
{
    TtOptions options;
    Tt_OptionsDefault(&options);
    options.version = version;
    if (version == 2)
        std::ranges::fill(options.combat, TagCombat::kUsual);
    return options;
}

// A test plays the members by sending records to one kernel. The helpers take the epoch from the
// room as it stands, so they also work after a rematch or a new choice. fight brings three people
// and the computer into a battle, from which most tests start.
class Kernel : public testing::Test {
protected:
    TtResult command(u32 member, i32 number, i32 a = 0, i32 b = 0, i32 c = -1, u64 value = 0)
    {
        TagCommandRecord record = Ttw_Request(number, kernel.room.epoch);
        record.a = a;
        record.b = b;
        record.c = c;
        record.value = value;
        return Kernel_Command(&kernel, member, record);
    }

    // Everybody accepts, in this order.
    void commands(std::initializer_list<u32> members, i32 number, i32 a = 0, u64 value = 0)
    {
        for (const u32 member : members)
            ASSERT_EQ(command(member, number, a, 0, -1, value), kTtAccepted) << member << " " << number;
    }

    TtResult input(u32 member, u32 frame, u8 button)
    {
        auto record = Ttw_New<TagInputCommand>(kTagInput, kernel.room.epoch);
        record.frame = frame;
        record.input = kTagNeutralInput;
        record.input.buttons[0] = button;
        record.input.special = TagInputRecord::kStart;
        return Kernel_Command(&kernel, member, plain(record));
    }

    // The first button byte of each seat; -1 when the frame isn't complete.
    std::vector<i32> frame()
    {
        // Takes the frame out of the kernel when it is complete. After a -1 nothing is used up, so
        // the next call asks for the same frame again.
        const std::optional<TagCommandRecord> taken = Kernel_TakeFrame(&kernel);
        if (!taken)
            return {-1};
        const auto sent = std::bit_cast<TagInputsRecord>(*taken);
        std::vector<i32> buttons;
        for (i32 seat = 0; seat < Tt_Count(&kernel.room); seat++)
            buttons.push_back(sent.inputs[seat].buttons[0]);
        return buttons;
    }

    TtResult report(u32 member, i32 frame, u32 hash, std::initializer_list<u32> positions = {})
    {
        auto record = Ttw_New<TagSyncRecord>(kTagSyncReport, kernel.room.epoch);
        record.frame = frame;
        record.hash = hash;
        // Without positions, the hashes decide. With them, they are put into the words of actor 1,
        // which is why a mismatch is later found at that actor.
        if (positions.size()) {
            record.detail = kTagPaced;
            record.actors = Tt_Count(&kernel.room);
            std::ranges::copy(positions, record.words[1]);
        }
        return Kernel_Command(&kernel, member, plain(record));
    }

    // The digest 42 is the test's own number. The host names it when the loading begins, and the
    // members name the same one when they have loaded.
    void load()
    {
        commands({kHost}, kTagBeginLoad, 0, 42);
        ready(42);
    }

    // Two rounds with everybody in them, each followed by a command of the host. The guest goes
    // first, as the host need not.
    void ready(u64 digest)
    {
        commands({kGuest, kHost, kThird}, kTagLoaded, 0, digest);
        commands({kHost}, kTagArm);
        commands({kGuest, kHost, kThird}, kTagArmed);
        commands({kHost}, kTagStart);
    }

    // Anna and Ben, Cleo and the computer.
    void fight()
    {
        auto open = opening();
        open.fillsSeats = 1;
        ASSERT_EQ(Kernel_Command(&kernel, kHost, plain(open)), kTtAccepted);
        ASSERT_EQ(Kernel_Command(&kernel, kGuest, plain(joining("Ben"))), kTtAccepted);
        ASSERT_EQ(Kernel_Command(&kernel, kThird, plain(joining("Cleo"))), kTtAccepted);
        commands({kHost}, kTagBeginSelect);
        // The members choose for seats 0 to 2, and then the host once more for the computer's seat
        // 3. Seat 0 is unconfirmed at his first turn, so he names no seat (-1); at his second it
        // is confirmed, and he names 3.
        for (const u32 member : {kHost, kGuest, kThird, kHost})
            ASSERT_EQ(command(member, kTagChooseFighter, 5, 0, member == kHost && isCpuNext() ? 3 : -1), kTtAccepted);
        load();
    }

    bool isCpuNext() const { return kernel.room.seats[0].isConfirmed; }

    TagKernel kernel = {};
};

TEST_F(Kernel, OpensOnlyRoomsThatCanBePlayed)
{
    const struct {
        const char *name;
        void (*change)(TagOpenRecord &);
        TtResult result;
    } cases[] = {
        {"too small", [](TagOpenRecord &open) { open.teamSize = 1; }, kTtInvalid},
        {"no such time", [](TagOpenRecord &open) { open.time = -1; }, kTtInvalid},
        {"a long delay", [](TagOpenRecord &open) { open.inputDelay = 13; }, kTtInvalid},
        {"rules in a quick match", [](TagOpenRecord &open) { open.isQuickMatch = open.battleRules = 1; }, kTtInvalid},
        {"options of a quick match",
         [](TagOpenRecord &open) {
             open.isQuickMatch = 1;
             open.options = options(1);
         },
         kTtInvalid},
        {"unknown options", [](TagOpenRecord &open) { open.options.version = 3; }, kTtInvalid},
        {"a wrong magic", [](TagOpenRecord &open) { open.magic++; }, kTtMismatch},
        {"a quick match", [](TagOpenRecord &open) { open.isQuickMatch = 1; }, kTtAccepted},
        {"a second one", [](TagOpenRecord &) {}, kTtWrongPhase},
    };
    // All cases use the same kernel. The refused ones must leave it without a room, or the quick
    // match would get kTtWrongPhase, as the last case does because of that quick match.
    for (const auto &room : cases) {
        TagOpenRecord open = opening();
        room.change(open);
        EXPECT_EQ(Kernel_Command(&kernel, kHost, plain(open)), room.result) << room.name;
    }
}

TEST_F(Kernel, OnlyWhoKnowsItsRulesJoins)
{
    auto open = opening();
    open.options = options(2);
    EXPECT_EQ(Kernel_Command(&kernel, kGuest, plain(joining("Ben"))), kTtNotFound);
    ASSERT_EQ(Kernel_Command(&kernel, kHost, plain(open)), kTtAccepted);
    // Options of version 2 need a member of level 3; the same join with level 2 is turned away.
    EXPECT_EQ(Kernel_Command(&kernel, kGuest, plain(joining("Ben", 2))), kTtMismatch);
    EXPECT_EQ(Kernel_Command(&kernel, kGuest, plain(joining("Ben", 3))), kTtAccepted);
}

TEST_F(Kernel, FramesNeedEverybodysInput)
{
    fight();
    EXPECT_EQ(frame(), (std::vector<i32>{0, 0, 0, 0})); // the delay's frames
    EXPECT_EQ(frame(), (std::vector<i32>{0, 0, 0, 0}));
    for (const u32 member : {kHost, kGuest})
        EXPECT_EQ(input(member, 2, static_cast<u8>(member)), kTtAccepted);
    EXPECT_EQ(frame(), (std::vector<i32>{-1}));
    EXPECT_EQ(input(kGuest, 2, 1), kTtMismatch); // he has said something else
    EXPECT_EQ(input(kThird, 2, 3), kTtAccepted);
    EXPECT_EQ(frame(), (std::vector<i32>{kHost, kGuest, 3, 0}));
    // Frame 2 is gone, so the next is 3, and the ring has room for kFrames from there. 3 + kFrames
    // lies beyond it. What is too early and what is too late both count as stale.
    EXPECT_EQ(input(kThird, 2, 3), kTtStale);
    EXPECT_EQ(input(kThird, 3 + TtInputRing::kFrames, 3), kTtStale);
    // With pacesInput, frames go on without a member who is late, so the same late input is no
    // longer refused.
    kernel.pacesInput = true;
    EXPECT_EQ(input(kThird, 2, 3), kTtAccepted); // he is only late
    EXPECT_EQ(input(12, 3, 3), kTtNotFound);
}

TEST_F(Kernel, WhoIsLateGoesOnForThreeFramesAndThenStandsStill)
{
    fight();
    kernel.pacesInput = true;
    for (const u32 member : {kHost, kGuest, kThird})
        ASSERT_EQ(input(member, 2, static_cast<u8>(member)), kTtAccepted);
    frame(), frame(), frame();
    for (u32 number = 3; number < 8; number++) {
        ASSERT_EQ(input(kHost, number, 1), kTtAccepted);
        ASSERT_EQ(input(kThird, number, 3), kTtAccepted);
        // The answer is a set of seats as bits: 2 is bit 1, the guest's seat.
        EXPECT_EQ(Kernel_DeadlineFrame(&kernel), 2u);
        const auto sent = std::bit_cast<TagInputsRecord>(*Kernel_TakeFrame(&kernel));
        // Ben's last input was 9 in frame 2. It is repeated in frames 3, 4 and 5; from 6 on he
        // stands still.
        EXPECT_EQ(sent.inputs[1].buttons[0], number < 6 ? kGuest : 0) << number;
        EXPECT_EQ(sent.inputs[1].special, 0); // START was pressed once
        EXPECT_EQ(sent.lateSeats, 2u);
        EXPECT_EQ(sent.pace, kTagPaced);
    }
}

TEST_F(Kernel, ABattleGoesOnWithoutWhoLeaves)
{
    fight();
    frame(), frame();
    EXPECT_EQ(input(kGuest, 2, 2), kTtAccepted);
    EXPECT_EQ(input(kThird, 2, 3), kTtAccepted);
    EXPECT_EQ(command(kGuest, kTagResultOpened), kTtAccepted);
    Kernel_Leave(&kernel, kHost);
    EXPECT_EQ(frame(), (std::vector<i32>{0, 2, 3, 0})); // nobody sends for this frame any more
    EXPECT_EQ(kernel.room.host, kGuest);
    // Ben, the host since Anna left, has opened his result, but Cleo hasn't. So the round isn't
    // over, and his choice has to wait.
    EXPECT_FALSE(Kernel_RoundOver(&kernel));
    EXPECT_EQ(command(kGuest, kTagChoose, kTtRematch), kTtWaiting);
    EXPECT_EQ(command(kThird, kTagResultOpened), kTtAccepted);
    EXPECT_TRUE(Kernel_RoundOver(&kernel)); // with the computer's fighter, who goes with the host

    const TagKernel before = kernel;
    ASSERT_EQ(command(kGuest, kTagChoose, kTtRematch), kTtAccepted);
    const TtSeat &left = kernel.room.seats[0];
    // The computer takes over the seat of who has left, under the old name. It needs a number of
    // its own, as a snapshot with the same member in two seats is refused.
    EXPECT_TRUE(left.isCpu);
    EXPECT_STREQ(left.name, "Anna");
    EXPECT_NE(left.member, kernel.room.seats[3].member);
    EXPECT_EQ(kernel.room.phase, kRoomLoad);
    EXPECT_EQ(kernel.room.loadDigest, Tt_LoadDigest(&kernel.room));
    EXPECT_TRUE(Ttw_Decode(Ttw_Snapshot(kernel.room, kGuest, kTtAccepted, "")));

    kernel = before;
    Kernel_Leave(&kernel, kGuest);
    Kernel_Leave(&kernel, kThird);
    EXPECT_EQ(kernel.room.phase, kRoomEnded);
}

TEST_F(Kernel, ABattleBeginsWithoutWhoLeavesWhileItLoads)
{
    fight();
    commands({kGuest, kHost, kThird}, kTagResultOpened);
    commands({kHost}, kTagChoose, kTtRematch);
    const u64 digest = kernel.room.loadDigest;
    // Anna leaves as the only one who hasn't loaded. The room must not wait for her, and its
    // digest must stay, as the others have loaded with it.
    commands({kGuest, kThird}, kTagLoaded, 0, digest);
    Kernel_Leave(&kernel, kHost);
    EXPECT_TRUE(Ttw_Decode(Ttw_Snapshot(kernel.room, kGuest, kTtAccepted, "")));
    EXPECT_EQ(Tt_LoadDigest(&kernel.room), digest) << "others may still be loading";
    commands({kGuest}, kTagArm); // with the computer's fighter
    commands({kGuest}, kTagArmed);
    // Cleo hasn't armed. Once she is gone, Ben can start without her.
    Kernel_Leave(&kernel, kThird);
    commands({kGuest}, kTagStart);
    frame(), frame();
    EXPECT_EQ(input(kGuest, 2, 2), kTtAccepted);
    EXPECT_EQ(frame(), (std::vector<i32>{0, 2, 0, 0}));
    commands({kGuest}, kTagResultOpened);
    commands({kGuest}, kTagChoose, kTtRematch);
    EXPECT_EQ(Tt_Humans(&kernel.room), 1);
}

TEST_F(Kernel, ChoosingAgainKeepsTheSeats)
{
    fight();
    commands({kGuest, kHost, kThird}, kTagResultOpened);
    EXPECT_EQ(command(kGuest, kTagChoose, kTtSelectAgain), kTtNotAllowed);
    EXPECT_EQ(command(kHost, kTagChoose, 3), kTtInvalid);
    EXPECT_EQ(command(kHost, kTagChoose, kTtSelectAgain), kTtAccepted);
    EXPECT_EQ(kernel.room.phase, kRoomSelect);
    EXPECT_EQ(Tt_Turn(&kernel.room, 0), 0);
}

TEST_F(Kernel, MembersWhoStayApartEndTheRoom)
{
    fight();
    const auto reports = [&](i32 frame, u32 other) {
        EXPECT_EQ(report(kHost, frame, 1), kTtAccepted);
        EXPECT_EQ(report(kGuest, frame, 1), kTtAccepted);
        return report(kThird, frame, other);
    };
    // Five rounds that differ, at frames 30, 60, 90, 120 and 150, are put up with. Cleo sits in
    // seat 2 and reports the hash 2, which is what the comparison names.
    for (i32 frame = 30; frame <= 150; frame += 30)
        EXPECT_EQ(reports(frame, 2), kTtAccepted);
    EXPECT_EQ(kernel.comparison.streak, 5);
    EXPECT_EQ(kernel.comparison.seatB, 2);
    EXPECT_EQ(kernel.comparison.valueB, 2u);
    // One round in which all agree sets the streak back to 0. The next five, from 210 to 330, are
    // accepted again, and the sixth in a row at 360 ends the room.
    EXPECT_EQ(reports(180, 1), kTtAccepted);
    EXPECT_EQ(kernel.comparison.streak, 0);
    for (i32 frame = 210; frame <= 330; frame += 30)
        EXPECT_EQ(reports(frame, 2), kTtAccepted);
    EXPECT_EQ(reports(360, 2), kTtDesynchronised);
    EXPECT_EQ(kernel.room.phase, kRoomEnded);
}

// The host looks at the result already, and says no more of the fight.
TEST_F(Kernel, ThoseWhoStillFightAreCompared)
{
    fight();
    commands({kHost}, kTagResultOpened);
    EXPECT_EQ(report(kGuest, 30, 1), kTtAccepted);
    // Nothing is compared before both who still fight have reported. The host in seat 0 no longer
    // counts, so the first of the pair is seat 1.
    EXPECT_EQ(kernel.comparison.serial, 0u);
    EXPECT_EQ(report(kThird, 30, 2), kTtAccepted);
    EXPECT_EQ(kernel.comparison.kind, kSyncMismatch);
    EXPECT_EQ(kernel.comparison.seatA, 1);
}

TEST_F(Kernel, FightersMayStandALittleApart)
{
    fight();
    const struct {
        std::initializer_list<u32> positions;
        TagSyncKind kind;
    } cases[] = {
        {{100, 0, 2}, kSyncDrift},         {{100, 0, 3}, kSyncMismatch},
        {{98, 0xFFFFFFFE, 0}, kSyncDrift}, {{100, 0, 0, 1}, kSyncMismatch}, // his health
        {{100, 0, 0}, kSyncEqual},
    };
    i32 frame = 0;
    for (const auto &other : cases) {
        // The hashes 1, 2 and 3 all differ, so the positions decide. A distance of 2 in a
        // coordinate is drift and 3 is a mismatch; 0xFFFFFFFE stands for -2, which is 2 away from
        // 0. The word behind the three coordinates gets no such leeway. With equal positions, the
        // hashes no longer matter.
        report(kHost, frame, 1, {100, 0, 0});
        report(kGuest, frame, 2, {100, 0, 0});
        EXPECT_EQ(report(kThird, frame, 3, other.positions), kTtAccepted);
        EXPECT_EQ(kernel.comparison.kind, other.kind) << frame;
        EXPECT_EQ(kernel.comparison.actor, other.kind == kSyncMismatch ? 1 : -1);
        frame += 30;
    }
    EXPECT_EQ(report(kHost, 31, 1), kTtInvalid);
    EXPECT_EQ(report(kHost, 0, 5), kTtAccepted); // long decided
}

TEST_F(Kernel, TakesOverWhatAnotherHasArmed)
{
    auto open = opening();
    // Without a delay, frame 0 needs input already, so the kernel that takes over can be tried at
    // once.
    open.inputDelay = 0;
    ASSERT_EQ(Kernel_Command(&kernel, kHost, plain(open)), kTtAccepted);
    ASSERT_EQ(Kernel_Command(&kernel, kGuest, plain(joining("Ben"))), kTtAccepted);
    commands({kHost}, kTagBeginSelect);
    commands({kHost, kGuest}, kTagChooseFighter, 5);
    commands({kHost}, kTagBeginLoad, 0, Tt_LoadDigest(&kernel.room));
    commands({kHost, kGuest}, kTagLoaded, 0, kernel.room.loadDigest);
    commands({kHost}, kTagArm);
    commands({kHost}, kTagArmed);
    TagKernel other = {};
    const auto snapshot = [&] { return Ttw_Snapshot(kernel.room, kHost, kTtAccepted, "TEAMAB"); };
    EXPECT_FALSE(Kernel_ImportArmed(&other, snapshot()));
    commands({kGuest}, kTagArmed);
    ASSERT_TRUE(Kernel_ImportArmed(&other, snapshot()));
    Kernel_Leave(&kernel, kGuest);
    // command and input work on kernel, so the one that took over goes there. other is now the old
    // room without the guest, which can be taken over as well and has no player in seat 1.
    std::swap(kernel, other);
    ASSERT_TRUE(Kernel_ImportArmed(&other, Ttw_Snapshot(other.room, kHost, kTtAccepted, "TEAMAB")));
    EXPECT_FALSE(Kernel_HasPlayer(&other, 1));
    commands({kHost}, kTagStart);
    EXPECT_EQ(input(kGuest, 0, 1), kTtAccepted);
    EXPECT_EQ(Kernel_DeadlineFrame(&kernel), 1u);
    EXPECT_EQ(frame(), (std::vector<i32>{0, 1}));
    kernel.room.loadDigest++;
    EXPECT_FALSE(Kernel_ImportArmed(&other, snapshot()));
}

TEST_F(Kernel, MembersRebuildTheRoom)
{
    for (const u32 version : {1, 2}) {
        kernel = {};
        auto open = opening();
        open.options = options(version);
        ASSERT_EQ(Kernel_Command(&kernel, kHost, plain(open)), kTtAccepted);
        ASSERT_EQ(Kernel_Command(&kernel, kGuest, plain(joining("Ben"))), kTtAccepted);
        commands({kHost}, kTagBeginSelect);
        // Belongs to the room before the guest's choice. It must not be applied to the news of the
        // room after it, and neither must one with a changed byte.
        const TagCommandRecord older = Ttw_OptionsSnapshot(kernel.room);
        auto choice = Ttw_New<TagChooseRecord>(kTagChooseFighter, kernel.room.epoch);
        choice.character = 5;
        choice.items[7] = kTtLastItem;
        ASSERT_EQ(Kernel_Command(&kernel, kGuest, plain(choice)), kTtAccepted);

        std::optional<TagNews> news = Ttw_Decode(Ttw_Snapshot(kernel.room, kGuest, kTtFull, "TEAMAB"));
        ASSERT_TRUE(news);
        EXPECT_EQ(news->recipient, kGuest);
        EXPECT_EQ(news->result, kTtFull);
        EXPECT_STREQ(news->code, "TEAMAB");
        EXPECT_FALSE(Ttw_ApplyOptions(older, &news->room));
        TagCommandRecord changed = Ttw_OptionsSnapshot(kernel.room);
        changed.name[0] ^= 1;
        EXPECT_FALSE(Ttw_ApplyOptions(changed, &news->room));
        EXPECT_TRUE(Ttw_ApplyOptions(Ttw_OptionsSnapshot(kernel.room), &news->room));
        // The two records together carry the whole room: byte for byte, the member's copy equals
        // the kernel's.
        EXPECT_EQ(std::memcmp(&news->room, &kernel.room, sizeof kernel.room), 0);
    }
}

TEST_F(Kernel, MembersRefuseRoomsThatCannotBe)
{
    fight();
    const struct {
        const char *name;
        void (*change)(TagSnapshotRecord &);
    } cases[] = {
        {"another protocol", [](TagSnapshotRecord &sent) { sent.magic++; }},
        {"an unknown phase", [](TagSnapshotRecord &sent) { sent.phase = 7; }},
        {"seats without a room", [](TagSnapshotRecord &sent) { sent.phase = kRoomNone; }},
        {"too many seats", [](TagSnapshotRecord &sent) { sent.seatCount = 11; }},
        {"no such time", [](TagSnapshotRecord &sent) { sent.time = 5; }},
        {"no such stage", [](TagSnapshotRecord &sent) { sent.stage = 99; }},
        {"no such fighter", [](TagSnapshotRecord &sent) { sent.seats[1].character = -2; }},
        {"no such costume", [](TagSnapshotRecord &sent) { sent.seats[1].costume = 10; }},
        {"armed without a fighter", [](TagSnapshotRecord &sent) { sent.seats[1].character = -1; }},
        {"somebody twice", [](TagSnapshotRecord &sent) { sent.seats[1].member = sent.seats[0].member; }},
        {"a player as the computer", [](TagSnapshotRecord &sent) { sent.seats[1].member |= 0x80000000; }},
        {"a place twice", [](TagSnapshotRecord &sent) { sent.seats[1].flags &= ~(15u << 5); }},
        {"somebody beyond the seats", [](TagSnapshotRecord &sent) { sent.seatCount = 3; }},
        {"no host", [](TagSnapshotRecord &sent) { sent.host = 99; }},
    };
    const auto sent = std::bit_cast<TagSnapshotRecord>(Ttw_Snapshot(kernel.room, kGuest, kTtAccepted, ""));
    // The unchanged record is accepted, so each refusal below comes from the one change.
    ASSERT_TRUE(Ttw_Decode(plain(sent)));
    for (const auto &room : cases) {
        TagSnapshotRecord changed = sent;
        room.change(changed);
        EXPECT_FALSE(Ttw_Decode(plain(changed))) << room.name;
    }
    EXPECT_FALSE(Ttw_Receive(Ttw_Bytes(plain(sent)).substr(1)));
}

// What can arrive: every command with small, large and random values, and sometimes bytes that nobody meant. After
// each, the room must still be one that members accept.
TEST_F(Kernel, SurvivesWhateverMembersSend)
{
    std::mt19937 random(1);
    const auto below = [&](u32 limit) { return random() % limit; };
    const auto value = [&]() -> u32 {
        // About a quarter of the values are fully random, a quarter are 0, -1 or -2, and half lie
        // between 0 and 5, where many of them mean something.
        switch (below(4)) {
        case 0:
            return random();
        case 1:
            return 0 - below(3);
        default:
            return below(6);
        }
    };
    const auto spoil = [&](const TagCommandRecord &record) {
        auto bytes = std::bit_cast<std::array<u8, sizeof record>>(record);
        // Up to 39 bytes are overwritten, about half of them with small values. The first eight
        // stay, so that the record isn't refused for them alone.
        for (u32 i = below(40); i; i--)
            bytes[8 + below(sizeof record - 8)] = static_cast<u8>(below(2) ? random() : below(4));
        return std::bit_cast<TagCommandRecord>(bytes);
    };
    const auto next = [&] {
        // About one in twenty has the epoch before the current one, since !below(20) is 1 only for
        // 0.
        auto record = Ttw_New<TagCommandRecord>(static_cast<i32>(below(28)), kernel.room.epoch - !below(20));
        record.a = static_cast<i32>(value());
        record.b = static_cast<i32>(value());
        record.c = static_cast<i32>(value());
        record.value = below(2) ? 42 : kFingerprint;
        // An opening or a joining made of random values would hardly get in, and the room would
        // stay empty.
        if (record.number == kTagOpen)
            return plain(opening());
        if (record.number == kTagJoin)
            return plain(joining("Ben"));
        // A frame like 31 is refused at once, so the reports keep to multiples of 30, from 0 to
        // 270, unless they are spoiled.
        if (record.number == kTagSyncReport)
            record.a = static_cast<i32>(below(10) * 30);
        return below(4) ? record : spoil(record);
    };

    u32 battles = 0, believed = 0;
    tryHostile(40, [&] {
        kernel = {};
        kernel.pacesInput = below(2);
        if (below(2))
            fight();
        for (i32 i = 0; i < 500; i++) {
            const u32 member = kHost + 2 * below(4);
            Kernel_Command(&kernel, member, next());
            if (!below(100))
                Kernel_Leave(&kernel, member);
            // Fills in for members who are late, so that battles can go on. Whether a frame comes
            // out doesn't matter here.
            Kernel_DeadlineFrame(&kernel);
            Kernel_TakeFrame(&kernel);
            const TagCommandRecord snapshot = Ttw_Snapshot(kernel.room, member, kTtAccepted, "");
            ASSERT_TRUE(Ttw_Decode(snapshot)) << i;
            // Some spoiled snapshots still pass. A member would go on to work with such a room, so
            // these functions must cope with whatever Ttw_Decode lets through.
            if (std::optional<TagNews> news = Ttw_Decode(spoil(snapshot))) {
                believed++;
                Ttw_ApplyOptions(spoil(Ttw_OptionsSnapshot(kernel.room)), &news->room);
                Tt_CancelSelect(&news->room, news->room.host, news->room.epoch);
                Tt_Leave(&news->room, news->room.host);
                Tt_LoadDigest(&news->room);
            }
        }
        battles += kernel.room.phase == kRoomRunning;
    });
    // Makes sure that the random commands got as far as battles and believable snapshots;
    // otherwise the checks above would have had little to look at.
    EXPECT_GT(battles, 0u);
    EXPECT_GT(believed, 0u);
}

} // namespace
