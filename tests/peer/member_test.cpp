// A member of a room that another machine coordinates. The test is that machine.
#include "battle/tag.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/result.h"
#include "battle/tag/state.h"
#include "console/console.h"
#include "core/settings.h"
#include "modes/save/save_data.h"
#include "online/json.h"
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"
#include "platform/process.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "tests/hostile/outside.h"
#include "voice/state.h"

#include <SDL3/SDL_filesystem.h>
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>

namespace {

constexpr u32 kOwn = 1, kOther = 2;
constexpr u64 kSecond = 1'000'000'000;

// A line without a network. What the client sends is kept in sent, and it receives what the test
// has put into arriving, oldest first.
class Way : public TagTransport {
public:
    void send(const TagCommandRecord &record) override { sent.push_back(record); }
    std::optional<TagArrival> receive() override
    {
        if (arriving.empty())
            return std::nullopt;
        const TagArrival next = arriving.front();
        arriving.pop_front();
        return next;
    }
    // Nothing would ever wake the client here, as the test runs on the same thread.
    void wait() override {}
    std::string description() const override { return room; }
    void fallBehind() override { hasFallenBehind = true; }

    std::string room; // of the online service
    std::vector<TagCommandRecord> sent;
    std::deque<TagArrival> arriving;
    // Static, because the test reads it after the client has failed and the transport may be gone.
    static inline bool hasFallenBehind; // it ends with that
};

// The test holds the coordinator's room and changes it directly. The client learns of a change
// only when tell() or tellRoom() sends it, so the two may differ on purpose in between.
class Member : public testing::Test {
protected:
    Member()
    {
        connect();
        Tt_Open(&room, kOwn, "Anna", 2, 0);
        Tt_Join(&room, kOther, "Ben", 0);
        Tt_OptionsDefault(&room.options);
        room.options.version = 2;
        std::ranges::fill(room.options.combat, TagCombat::kUsual);
        // The hash covers the options, so it must be taken after the last change to them.
        room.optionsHash = Tt_OptionsHash(&room);
    }

    // Gives the client a fresh line, as if it had just connected. The client owns the transport
    // and way only points to it, so way is good until the client lets go of it. Tests call this
    // again to start over after a failure.
    void connect()
    {
        Port_TagClose();
        auto transport = std::make_unique<Way>();
        way = transport.get();
        sTagClient.transport = std::move(transport);
        sTagClient.isNetwork = true;
        TagClient_Show();
    }

    // Every kind of record has the size of a TagCommandRecord, or the cast wouldn't compile. The
    // poll makes the client deal with the record at once. The milliseconds say when it arrived,
    // which is what the ping is measured by.
    template <class Record>
    void tell(const Record &record, u64 milliseconds = Clock_Now() / kNsPerMs)
    {
        way->arriving.push_back({.record = std::bit_cast<TagCommandRecord>(record), .milliseconds = milliseconds});
        Port_TagPoll();
    }

    // The options must go first: a snapshot whose options the client hasn't seen ends the room, as
    // SaysWhyARoomHasFailed shows. A serial makes the snapshot the answer to the command that was
    // sent with it, and 0 makes it news that nobody asked for.
    void tellRoom(u32 serial = 0, u64 milliseconds = Clock_Now() / kNsPerMs)
    {
        TagCommandRecord snapshot = Ttw_Snapshot(room, kOwn, kTtAccepted, "TEAMAB");
        snapshot.serial = serial;
        tell(Ttw_OptionsSnapshot(room));
        tell(snapshot, milliseconds);
    }

    // Begins a battle with a new epoch, which the inputs and frames must carry. What was sent
    // before is forgotten, so that a test sees only what the battle sends.
    void fight(bool isPaced = true)
    {
        room.phase = kRoomRunning;
        room.epoch++;
        tellRoom();
        sTagClient.isPaced = isPaced;
        way->sent.clear();
    }

    // A frame in which nobody does anything. Late is passed on as lateSeats, by which a member
    // learns that its inputs came too late.
    TagInputsRecord frame(u32 number, u32 late = 0) const
    {
        auto record = Ttw_New<TagInputsRecord>(kTagInputs, room.epoch);
        record.frame = number;
        std::ranges::fill(record.inputs, kTagNeutralInput);
        record.pace = kTagPaced;
        record.lateSeats = late;
        return record;
    }

    std::vector<TagInputCommand> sentInputs() const
    {
        std::vector<TagInputCommand> inputs;
        for (const TagCommandRecord &record : way->sent)
            if (record.number == kTagInput)
                inputs.push_back(std::bit_cast<TagInputCommand>(record));
        return inputs;
    }

    // Sends the input for one frame as the battle would. Only the first byte of the buttons is
    // used.
    void press(u32 number, u8 button, u8 special = 0)
    {
        TagInputRecord input = kTagNeutralInput;
        input.buttons[0] = button;
        input.special = special;
        EXPECT_TRUE(Port_TagSendInput(number, &input));
    }

    Way *way;
    TtRoom room;
};

TEST_F(Member, PingIsTheShortestOfTheNewestEight)
{
    const struct {
        // The 60 comes second, so it is among the newest eight up to the ninth answer. With the
        // tenth they are 70, 90, 65, 75, 85, 95, 100 and 100, and the shortest is 65. The answer
        // after twelve seconds doesn't change that.
        i32 time, ping;
    } answers[] = {{80, 80}, {60, 60}, {70, 60},  {90, 60},  {65, 60},    {75, 60},
                   {85, 60}, {95, 60}, {100, 60}, {100, 65}, {12'000, 65}};
    EXPECT_EQ(Port_TagPing(), -1);
    for (const auto &answer : answers) {
        // After a second the next poll sends a kTagKeepAlive, whose serial the answer must repeat.
        Clock_Forward(kSecond);
        Port_TagPoll();
        const u32 serial = way->sent.back().serial;
        ASSERT_EQ(way->sent.back().number, kTagKeepAlive);
        // Counted from the time that the client itself has noted for this command, so the ping is
        // exact however long the test takes.
        tellRoom(serial, sTagClient.sent[serial % kTagCommandsKept].milliseconds + static_cast<u64>(answer.time));
        EXPECT_EQ(Port_TagPing(), answer.ping) << answer.time;
    }
}

TEST_F(Member, SendsAnInputForEveryFrame)
{
    fight();
    press(9, 1, TagInputRecord::kStart);
    press(9, 2); // the battle has come no further, but the press must not be lost
    press(13, 4);
    // Frame 9 goes out with the first press. Frames 10 to 12 repeat its button but not its start,
    // which would otherwise be pressed again. Frame 13 has its own 4 and the 2 that was kept from
    // the second press, together 6.
    const struct {
        u8 button, special;
    } expected[] = {{1, 1}, {1, 0}, {1, 0}, {1, 0}, {6, 0}};
    const std::vector<TagInputCommand> sent = sentInputs();
    ASSERT_EQ(sent.size(), std::size(expected));
    for (u32 i = 0; i < sent.size(); i++) {
        EXPECT_EQ(sent[i].frame, 9 + i);
        EXPECT_EQ(sent[i].input.buttons[0], expected[i].button) << i;
        EXPECT_EQ(sent[i].input.special, expected[i].special) << i;
    }
}

TEST_F(Member, SendsEarlierWhileItsInputsAreLate)
{
    fight();
    u32 number = 0;
    // Each frame is taken as soon as it has come, so nothing gathers and the delay depends only on
    // the ping and the late frames.
    const auto delayAfter = [&](i32 frames, u32 late) {
        for (; frames; frames--, number++) {
            press(number, 0);
            tell(frame(number, late));
            TagInputRecord records[kTtSeats];
            EXPECT_TRUE(Port_TagTakeFrame(records));
        }
        return Port_TagDelay();
    };
    sTagClient.ping.add(200); // four frames there, and one for a line that isn't steady
    EXPECT_EQ(delayAfter(1, 0), 5);
    EXPECT_EQ(delayAfter(1, 1), 6);
    // A longer delay can't help inputs that are already under way, so seven more late frames don't
    // raise it. The eighth does.
    EXPECT_EQ(delayAfter(7, 1), 6); // they were sent before
    EXPECT_EQ(delayAfter(1, 1), 7);
    // The delay falls much more slowly than it rises: it takes 342 frames in time to lose one.
    EXPECT_EQ(delayAfter(341, 0), 7);
    EXPECT_EQ(delayAfter(1, 0), 6);
}

TEST_F(Member, CatchesUpWithFramesThatHaveGathered)
{
    fight();
    for (u32 number = 0; number < 6; number++) {
        // Asked before each frame arrives, so with none to five waiting. Five are not enough to
        // begin.
        EXPECT_FALSE(Port_TagCatchup());
        tell(frame(number));
    }
    TagInputRecord records[kTtSeats];
    // It begins with six waiting and goes on until two are left. After the first frame is taken
    // five remain, and it still hurries, though five alone didn't start it. Two limits keep it
    // from switching to and fro.
    for (const i32 catchesUp : {1, 1, 1, 0, 0, 0}) {
        EXPECT_TRUE(Port_TagTakeFrame(records));
        EXPECT_EQ(Port_TagCatchup(), catchesUp);
    }
    EXPECT_FALSE(Port_TagTakeFrame(records));
}

TEST_F(Member, LooksAtTheResultWhileOthersFight)
{
    fight();
    sTagResultActive = 1;
    // One frame more than the ring holds. If the steps didn't take frames while the result is
    // shown, the last one would end the room with "fell too far behind".
    for (u32 number = 0; number <= TtInputRing::kFrames; number++) {
        tell(frame(number));
        EXPECT_EQ(TagOnline_Step(), TagOnlineStep::kGo);
    }
    // A global that other tests see too.
    sTagResultActive = 0;
    EXPECT_STREQ(Port_TagError(), "");
    EXPECT_FALSE(Port_TagCatchup());
}

TEST_F(Member, PlaysAgainstTheComputerWithoutTheLine)
{
    Tt_Leave(&room, kOther);
    Tt_FillCPU(&room, kOwn, room.epoch, 1);
    // The first two frames come before any input can count, so they are neutral, and the press for
    // frame 2 appears in the third.
    room.inputDelay = 2;
    fight();
    press(2, 5);
    TagInputRecord records[kTtSeats];
    for (const u8 button : {0, 0, 5}) {
        ASSERT_TRUE(Port_TagTakeFrame(records));
        EXPECT_EQ(records[0].buttons[0], button);
    }
    // Frame 3 has no input yet. Without the line it is the player's own input that lets the battle
    // go on.
    EXPECT_FALSE(Port_TagTakeFrame(records));
    EXPECT_TRUE(sentInputs().empty());
    EXPECT_TRUE(Port_TagLocalBattle());
    // This frame must neither enter the local battle nor end the room.
    tell(frame(0)); // the coordinator has a battle of its own
    EXPECT_EQ(Port_TagPhase(), kRoomRunning);
}

// The first line of the report that this test has left beside its program.
std::string takeReport()
{
    const std::filesystem::path folder = std::string(SDL_GetBasePath()) + "qvo/logs";
    // The process number is part of the name, so tests that run side by side don't take each
    // other's reports.
    const std::string end = "-" + std::to_string(Process_Id()) + ".txt";
    std::string line;
    for (const auto &file : std::filesystem::directory_iterator(folder)) {
        if (!file.path().string().ends_with(end))
            continue;
        std::getline(std::ifstream(file.path()), line);
        // Removed at once, so that the next case can't read an old report. The stream was a
        // temporary and is closed by now.
        std::filesystem::remove(file.path());
    }
    return line;
}

TEST_F(Member, SaysWhyARoomHasFailed)
{
    const struct {
        const char *reason;
        std::function<void()> event;
    } cases[] = {
        {"Incompatible ZUV URAV server.", [&] { tell(TagCommandRecord{}); }},
        {"This ZUV URAV room needs the same updated test build on every client.",
         [&] {
             room.options = {};
             room.optionsHash = 0;
             tellRoom();
         }},
        {"Shared ZUV URAV settings are missing or incompatible.",
         [&] { tell(Ttw_Snapshot(room, kOwn, kTtAccepted, "")); }},
        {"ZUV URAV server stopped responding.",
         [&] {
             // 21 steps of half a second are 10.5 seconds of silence, and the client polls in each
             // of them.
             for (i32 i = 0; i < 21; i++) {
                 Clock_Forward(kSecond / 2);
                 Port_TagPoll();
             }
         }},
        {"Unexpected ZUV URAV input epoch.",
         [&] {
             fight();
             // The frame belongs to a battle that the client hasn't been told of.
             room.epoch++;
             tell(frame(0));
         }},
        {"This client fell too far behind the battle. The other players can continue.",
         [&] {
             fight();
             // The ring has places for the frames 0 to kFrames - 1 while none is taken, so this is
             // the first that doesn't fit.
             tell(frame(TtInputRing::kFrames));
         }},
        {"This client fell too far behind the battle.",
         [&] {
             fight();
             // With a description of the service's room the text no longer says that the others
             // can continue.
             way->room = "{}"; // it runs here
             tell(frame(TtInputRing::kFrames));
         }},
        {"Invalid ZUV URAV input frame.",
         [&] {
             fight();
             tell(frame(3));
             // The same frame again with another input for seat 1. What has come for a frame may
             // not change, as others may have played it already.
             TagInputsRecord other = frame(3);
             other.inputs[1].stickX = 0;
             tell(other);
         }},
    };
    // Some cases change the room, so each begins with a copy of the first.
    const TtRoom first = room;
    for (const auto &failure : cases) {
        connect();
        room = first;
        Way::hasFallenBehind = false;
        failure.event();
        EXPECT_STREQ(Port_TagError(), failure.reason);
        EXPECT_EQ(Way::hasFallenBehind, std::string_view(failure.reason).starts_with("This client fell"));
        // The first reason must stand, since later failures are often only its consequences.
        TagClient_Fail("Something that comes later.");
        Port_TagPoll();
        EXPECT_STREQ(Port_TagError(), failure.reason);
        EXPECT_EQ(Port_TagPhase(), kRoomEnded);
        EXPECT_TRUE(Port_TagNetwork());
        // Once the room has ended the client still counts as a network room but takes no more
        // inputs.
        EXPECT_FALSE(Port_TagSendInput(0, &kTagNeutralInput));
        EXPECT_EQ(takeReport(), "reason=" + std::string(failure.reason));
    }
}

// It is compared with the others'.
TEST_F(Member, SaysWhichFrameItsReportIsOf)
{
    fight();
    // The desynchronised snapshot says nothing of the frame. The report has it from the last hash
    // that was sent, here that of frame 60.
    Port_TagHash(60, 1);
    tell(Ttw_OptionsSnapshot(room));
    tell(Ttw_Snapshot(room, kOwn, kTtDesynchronised, ""));
    EXPECT_EQ(takeReport(), "local-last-sent epoch=" + std::to_string(room.epoch) + " frame=60");
}

TEST_F(Member, GivesUpAQuickMatchThatHasLostAPlayer)
{
    const struct {
        // Two teams of two need four players. Before the match is complete, one may go: 3 becomes
        // 2 without an error. Once there were four, or the selection has begun, an open room with
        // fewer than four ends the search, even if the number is still the 3 it was.
        i32 players, phase, left;
        const char *reason;
    } cases[] = {{3, kRoomOpen, 2, ""},
                 {4, kRoomSelect, 4, ""},
                 {4, kRoomSelect, 3, "A player has left. Search for another match."},
                 {4, kRoomOpen, 3, "A player has left. Search for another match."},
                 {3, kRoomSelect, 3, "A player has left. Search for another match."}};
    Port_TagModeOptions(0, 1);
    const auto tellPlayers = [this](i32 count, i32 phase) {
        room.phase = phase;
        // Seat 0 stays with kOwn. A count of 3 puts members 2 and 3 into seats 1 and 2 and empties
        // seat 3.
        for (i32 seat = 1; seat < 4; seat++)
            room.seats[seat].member = seat < count ? kOwn + static_cast<u32>(seat) : 0;
        tellRoom();
    };
    for (const auto &event : cases) {
        connect();
        tellPlayers(event.players, event.phase);
        tellPlayers(event.left, kRoomOpen);
        EXPECT_STREQ(Port_TagError(), event.reason) << event.players;
    }
}

TEST_F(Member, LoadingIsNoSilence)
{
    tellRoom();
    // One leap without a poll, as when loading holds up the program. Only silence that the client
    // has listened to counts, so these 20 seconds do no harm where 10.5 polled ones end the room.
    Clock_Forward(20 * kSecond);
    Port_TagPoll();
    EXPECT_STREQ(Port_TagError(), "");
}

TEST_F(Member, ShowsWhatHasBecomeOfItsCommands)
{
    const struct {
        i32 phase, result;
        // A result without a text of its own, such as 11, gets the general one. An accepted answer
        // clears the error of the one before.
        const char *text;
    } answers[] = {{kRoomOpen, kTtFull, "This room is full."},
                   {kRoomOpen, 11, "ZUV URAV request rejected."},
                   {kRoomOpen, kTtAccepted, ""},
                   {kRoomEnded, kTtAccepted, "The lobby is closed."}};
    for (const auto &answer : answers) {
        room.phase = answer.phase;
        tell(Ttw_OptionsSnapshot(room));
        tell(Ttw_Snapshot(room, kOwn, static_cast<TtResult>(answer.result), ""));
        EXPECT_STREQ(Port_TagError(), answer.text);
    }
    // The line often breaks after a room has closed. The reason that came first is the one to
    // show.
    TagClient_Fail("The line broke.");
    EXPECT_STREQ(Port_TagError(), "The lobby is closed.");

    connect();
    tell(Ttw_OptionsSnapshot(room));
    // The phase is still kRoomEnded from the last answer, but this result says more than "The
    // lobby is closed."
    tell(Ttw_Snapshot(room, kOwn, kTtHostTooSlow, ""));
    TagClient_Fail("The line broke.");
    EXPECT_STREQ(Port_TagError(), "The host's computer was too slow: the room was closed.");
}

TEST_F(Member, ReadsThatItComesToARoomWhichFights)
{
    room.phase = kRoomEnded; // as it is for strangers

    for (const bool isAnswer : {true, false}) { // a host among the players lets others in by himself
        connect();
        TagClient_Send(Ttw_New<TagJoinRecord>(kTagJoin, 0));
        // The snapshot goes to a third member, who isn't in the room, and shows it as ended. The
        // result must win over the phase, or he would read that the lobby is closed.
        TagCommandRecord refusal = Ttw_Snapshot(room, kOther + 1, kTtWrongPhase, "TEAMAB");
        // Serial 0 is no answer to the join, and yet the text must be the same.
        refusal.serial = isAnswer ? way->sent.back().serial : 0;
        tell(Ttw_OptionsSnapshot(room));
        tell(refusal);
        EXPECT_STREQ(Port_TagError(), "This Zuv Urav room has already started. Ask the host to return to the lobby.");
    }
}

TEST_F(Member, StillKnowsWhyItsRoomEndedWhenTheBattleHasClosedIt)
{
    tellRoom();
    Port_TagClose();
    EXPECT_STREQ(Port_TagTakeEnd(), "") << "left by the player";
    // This fails and sets an error, but there was no room that could have ended.
    EXPECT_FALSE(Port_TagJoinCode("wrong!"));
    Port_TagClose();
    EXPECT_STREQ(Port_TagTakeEnd(), "") << "he was in none";

    connect();
    tellRoom();
    TagClient_Fail("The line broke.");
    Port_TagClose();
    // A second close finds no room and must not wipe out the reason. It is handed over once and is
    // then gone.
    Port_TagClose();
    EXPECT_STREQ(Port_TagTakeEnd(), "The line broke.");
    EXPECT_STREQ(Port_TagTakeEnd(), "");
}

TEST_F(Member, ShowsTheNewestLinesOfThoseWhoAreThere)
{
    tellRoom();
    auto chat = Ttw_New<TagChatRecord>(kTagChat, room.epoch);
    // Member 3 isn't in the room, so seven of the eight lines count. Six are kept: Anna's first
    // has gone and Ben's is now the oldest. His line break is shown as a question mark.
    for (const u32 member : {kOwn, kOther, 3u, kOwn, kOwn, kOwn, kOwn, kOwn}) {
        chat.member = member;
        std::strcpy(chat.text, member == kOther ? "hi\n" : "hello");
        tell(chat);
    }
    EXPECT_EQ(Port_TagChatCount(), 6);
    EXPECT_STREQ(Port_TagChatLine(0), "Ben: hi?");
    EXPECT_STREQ(Port_TagChatLine(5), "Anna: hello");
    EXPECT_STREQ(Port_TagChatLine(6), "");
}

// The last result's effects have run on for each player as long as he has looked at it.
TEST_F(Member, BeginsEveryBattleWithTheRoomsRandomNumbers)
{
    // Draws from each of the three functions, since a battle that leaves one of them unseeded
    // would run apart from the others'.
    const auto draw = [] { return std::tuple(Port_Rand(), Rand_Next(), Rand_Float01().bits()); };
    sTagLocal = 1;
    fight();
    TagOnline_Reset();
    const auto first = draw();
    // The draws above have moved the numbers on, and the reset must bring them back to the same
    // start.
    TagOnline_Reset();
    EXPECT_EQ(draw(), first);
    sTagLocal = 0;
}

TEST_F(Member, LoadsTheStageThatItHasJustChosen)
{
    room.battleRules = 1;
    room.phase = kRoomSelect;
    tellRoom();
    Port_TagArena(7, 2);
    Port_TagCommand(kTagBeginLoad, 0, 0);
    // The client was never told of stage 7 by the coordinator. Its digest must have it all the
    // same, because that is the stage it is about to load.
    room.stage = 7;
    EXPECT_EQ(way->sent.back().value, Tt_LoadDigest(&room));
}

TEST_F(Member, NoticesThatItsStageCameTooLate)
{
    room.phase = kRoomSelect;
    tellRoom();
    Port_TagCommand(kTagBeginLoad, 0, 0);
    EXPECT_FALSE(Port_TagLoadRefused());
    TagCommandRecord refusal = Ttw_Snapshot(room, kOwn, kTtStale, "");
    refusal.serial = way->sent.back().serial;
    // Put into the queue without a poll, so that the client finds the refusal and the accepted
    // snapshot in one go. The later one must not hide the earlier.
    way->arriving.push_back({.record = refusal, .milliseconds = 0});
    tellRoom(); // and other news at the same time
    EXPECT_TRUE(Port_TagLoadRefused());
    // A new attempt forgets the old refusal.
    Port_TagCommand(kTagBeginLoad, 0, 0);
    EXPECT_FALSE(Port_TagLoadRefused());
}

// Some coordinators let the host begin with fighters whom others have changed.
TEST_F(Member, LeavesABattleThatItCantLoad)
{
    room.phase = kRoomLoad;
    tellRoom();
    Port_TagCommand(kTagLoaded, 0, 0);
    // As the answer to kTagLoaded a mismatch ends the room, unlike kTtStale for kTagBeginLoad,
    // after which the member can try again.
    TagCommandRecord refusal = Ttw_Snapshot(room, kOwn, kTtMismatch, "");
    refusal.serial = way->sent.back().serial;
    tell(refusal);
    EXPECT_EQ(Port_TagPhase(), kRoomEnded);
    EXPECT_STREQ(Port_TagError(), "The room setup or base game data does not match.");
    // The failure has left a report, which a later test would otherwise take for its own.
    takeReport();
}

TEST_F(Member, FightsOnlyWithWhatItsDiscHas)
{
    // The heap must be there before anything is made on it, and the roster before a fighter can be
    // looked up.
    Heap_Init();
    gSaveData = Heap_New<SaveData>();
    gCommonRes = Heap_New<CommonRes>();
    gCommonRes->commonRoster = static_cast<u8 *>(File_LoadSync(4, nullptr));
    ASSERT_EQ(Tt_BeginSelect(&room, kOwn, room.epoch), kTtAccepted);
    const struct {
        u32 stage;
        i32 fighter;
        // Stage 60 and fighter 400 each spoil a choice that is otherwise good, so both are looked
        // at.
        i32 canFight;
    } cases[] = {{2, 5, 1}, {60, 5, 0}, {2, 400, 0}};
    for (const auto &choice : cases) {
        room.stage = choice.stage;
        for (i32 seat = 0; seat < 2; seat++) {
            room.seats[seat].character = choice.fighter;
            room.seats[seat].isConfirmed = 1;
        }
        tellRoom();
        EXPECT_EQ(TagBattle_ConfigureLocal(), choice.canFight) << choice.stage << " " << choice.fighter;
    }
}

TEST_F(Member, TalksToAllPlayersWhereverTheySit)
{
    way->room = R"({"generation": "00000001-89ab-4def-8123-456789abcdef", "self": 1, "members": []})";
    // Ben moves from seat 1 to seat 3. The voice must name him by his new seat, and the player
    // himself isn't among the peers.
    Tt_MovePlayer(&room, kOwn, room.epoch, 1, 3);
    tellRoom();
    const nlohmann::json hello = online::parse(gVoice.wishes.session.hello);
    EXPECT_EQ(hello["peers"], nlohmann::json({{{"id", kOther}, {"seat", 3}, {"team", 1}, {"name", "Ben"}}}));
}

TEST_F(Member, ChangesTheRulesForAll)
{
    tellRoom();
    // The newest command, read as a change of the options.
    const auto sent = [&] { return std::bit_cast<TagSetOptionsRecord>(way->sent.back()).options; };
    EXPECT_EQ(Port_TagSharedOption("tag_revive_seconds", 7), 10);
    // A value that the rules don't allow is refused before anything is sent, while 12 goes out.
    EXPECT_FALSE(Port_TagSharedSave("tag_revive_seconds", 4));
    EXPECT_TRUE(Port_TagSharedSave("tag_revive_seconds", 12));
    EXPECT_EQ(sent().named[7], 12u);
    EXPECT_FALSE(Port_TagSharedSave("tag_revive_seconds", 13)); // until the room has answered
    EXPECT_FALSE(Port_TagCanStart());
    // The test answers as the coordinator would, with the options that were sent and their new
    // hash. Only then does the client use the 12 and let the host start.
    room.options = sent();
    room.optionsHash = Tt_OptionsHash(&room);
    tellRoom();
    EXPECT_EQ(Port_TagOption("tag_revive_seconds", 7), 12);
    EXPECT_TRUE(Port_TagCanStart());

    // Two numbers in one: the low nine bits hold 200 and the bits above them 50, which makes
    // 25800.
    constexpr i32 kStrong = 200 | 50 << 9;
    EXPECT_EQ(Port_TagSharedCombat(1, 2, kStrong, 1), static_cast<i32>(TagCombat::kUsual)); // nobody is there
    EXPECT_EQ(Port_TagSharedCombat(1, 1, kStrong, 1), kStrong);
    EXPECT_EQ(sent().combat[3], static_cast<u32>(kStrong));
}

TEST_F(Member, OpensRoomsByThePlayersRules)
{
    const auto opened = [&] { return std::bit_cast<TagOpenRecord>(way->sent.back()); };
    Port_TagModeOptions(1, 1);
    Port_TagOpen(5, 4, "Anna", 7);
    // With these mode options the room keeps its own rules: the 5 that was asked for becomes 3,
    // and the player's settings aren't sent.
    EXPECT_EQ(opened().teamSize, 3);
    EXPECT_EQ(opened().options.version, 1u);
    EXPECT_EQ(opened().options.named[kTagItems], 0u);

    Port_TagModeOptions(0, 0);
    Port_SettingSave("tag_hp12_scale", 5);
    // The places alternate between the teams, so the second of the left team is 2 and the second
    // of the right is 3. This one goes to combat[3], and 25 is the part above the low nine bits.
    Port_SettingSave("tag_combat22", 100 | 25 << 9);
    Port_TagInitialTeams(2, 3);
    Port_TagOpen(5, 4, "Anna", 7);
    EXPECT_EQ(opened().options.version, 2u);
    EXPECT_EQ(opened().options.health[2].scale, 5u); // the second of the left team
    EXPECT_EQ(TagCombat::taken(opened().options.combat[3]), 25u);

    // The teams of 2 and 3 follow in a command of their own once the room is there. Until it is
    // answered the room can't start.
    tellRoom();
    EXPECT_EQ(way->sent.back().number, kTagSetTeams);
    EXPECT_EQ(way->sent.back().b, 3);
    EXPECT_FALSE(Port_TagCanStart());
}

TEST_F(Member, RefusesWhatLeadsToNoRoom)
{
    const std::string far = "https://" + std::string(380, 'a');
    const struct {
        std::string address;
        const char *error;
    } addresses[] = {
        {"127.0.0.1", "Set a ZUV URAV server (IPv4:port) first."},
        {"127.0.0.1:0", "Invalid ZUV URAV server address."},
        {"localhost:7000", "Invalid ZUV URAV server address."},
        {far, "ZUV URAV endpoint is too long."},
    };
    for (const auto &[address, error] : addresses) {
        EXPECT_FALSE(Port_TagConnect(address.c_str()));
        EXPECT_STREQ(Port_TagError(), error);
        EXPECT_FALSE(Port_TagNetwork());
    }

    constexpr const char *kCharacters =
        "Use the six characters shown in the Zuv Urav lobby. Room codes do not contain I, O, 0 or 1.";
    const struct {
        // Too long or no code at all gets the short text. Five letters, or a 1 among six
        // characters, get the one that explains the codes.
        const char *code, *error;
    } codes[] = {{"ABCDEFG", "Enter a six-character room code."},
                 {nullptr, "Enter a six-character room code."},
                 {"ABC1EF", kCharacters},
                 {"ABCDE", kCharacters}};
    for (const auto &[code, error] : codes) {
        EXPECT_FALSE(Port_TagJoinCode(code));
        EXPECT_STREQ(Port_TagError(), error);
    }
}

// Coordinators are other players' machines, too.
TEST_F(Member, SurvivesWhateverCoordinatorsSend)
{
    Outside outside;
    // Changes up to seven bytes, and in more than half of the calls none, so that many records
    // still get through. The first eight bytes stay as they are. Half of the new values are below
    // 4, which pass for a seat or a phase more easily than any byte would.
    const auto spoil = [&](const auto &record) {
        auto bytes = std::bit_cast<std::array<u8, sizeof(TagCommandRecord)>>(record);
        for (u32 i = outside.below(2) * outside.below(8); i; i--)
            bytes[8 + outside.below(sizeof bytes - 8)] =
                static_cast<u8>(outside.below(2) ? outside.below(256) : outside.below(4));
        return std::bit_cast<TagCommandRecord>(bytes);
    };
    u32 number = 0, taken = 0;
    const auto next = [&] {
        // Five of eight records are frames in their order, so that battles go on between the other
        // news.
        switch (outside.below(8)) {
        case 0:
            return spoil(Ttw_OptionsSnapshot(room));
        case 1:
            return spoil(Ttw_Snapshot(room, kOwn, static_cast<TtResult>(outside.below(12)), "TEAMAB"));
        case 2:
            return spoil(Ttw_Request(static_cast<i32>(outside.below(40)), room.epoch));
        default:
            return spoil(frame(number++, outside.below(1024)));
        }
    };
    tryHostile(5'000, [&] {
        // Most spoiled records that matter end the room. A new one is opened then, and now and
        // then without cause, and its frames count from 0 again.
        if (!sTagClient.transport || !outside.below(500)) {
            connect();
            room.stage = outside.below(99);
            fight(outside.below(2));
            number = 0;
        }
        tell(next());
        Port_TagSendInput(number, &kTagNeutralInput);
        TagInputRecord records[kTtSeats];
        taken += Port_TagTakeFrame(records) != 0;
        // What the menus and the battle would read after each record, for every seat, whatever the
        // record has put there.
        for (i32 seat = 0; seat < kTtSeats; seat++) {
            i32 health[5];
            Port_TagActorHealth(seat, health);
            Port_TagPlayerItems(seat);
            ASSERT_LT(std::strlen(Port_TagPlayerName(seat)), 20u);
        }
        ASSERT_LE(Port_TagChatCount(), 6);
    });
    // If no frame had ever been taken, the records would have been refused too early for the test
    // to mean anything.
    EXPECT_GT(taken, 0u);
    takeReport();
}

} // namespace
