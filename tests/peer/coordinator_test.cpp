// What a coordinator sends to the members of his room, and when.
#include "peer/tag/coordinator.h"

#include "core/timing.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <vector>

namespace {

constexpr u32 kHost = 1, kGuest = 2;

// Derives from the coordinator itself, so tests can call take, tick, leave and findSilent directly
// and look into kernel_. Nothing goes over a network: send files each record under its recipient.
// By the end of the constructor the host has opened a room and one guest has joined.
class Coordinator : public testing::Test, protected TagCoordinator {
protected:
    Coordinator() : TagCoordinator("TEAMAB")
    {
        auto open = Ttw_New<TagOpenRecord>(kTagOpen, 0);
        open.teamSize = 2;
        Tt_OptionsDefault(&open.options);
        take(kHost, std::bit_cast<TagCommandRecord>(open));
        auto join = Ttw_New<TagJoinRecord>(kTagJoin, 0);
        join.level = TagJoinRecord::kLevel;
        take(kGuest, std::bit_cast<TagCommandRecord>(join));
    }

    void command(u32 member, i32 number, i32 a = 0)
    {
        // Taking the epoch from the room as it is now lets the same helper serve any stage.
        TagCommandRecord record = Ttw_Request(number, kernel_.room.epoch);
        record.a = a;
        // Loading commands must name the battle they mean, so the digest is that of the present
        // room.
        if (number == kTagBeginLoad || number == kTagLoaded)
            record.value = Tt_LoadDigest(&kernel_.room);
        // A recognisable number: the tests look for 77 to tell the answer to a command from news
        // about somebody else's.
        record.serial = 77;
        take(member, record);
    }

    void fight()
    {
        // The host alone begins the selection; each later step is given by both members before the
        // next one starts.
        command(kHost, kTagBeginSelect);
        constexpr i32 kSteps[] = {kTagChooseFighter, kTagBeginLoad, kTagLoaded, kTagArm, kTagArmed, kTagStart};
        for (const i32 step : kSteps)
            for (const u32 member : {kHost, kGuest})
                command(member, step);
        // A failed ASSERT ends only this helper, not the test that called it.
        ASSERT_EQ(kernel_.room.phase, kRoomRunning);
        sent.clear();
    }

    void send(u32 member, const TagCommandRecord &record) override { sent[member].push_back(record); }

    // Moves the clock and ticks once, then counts whatever the guest was sent in that tick.
    // Records from before are dropped, so successive calls don't add up.
    std::size_t framesAfter(u64 milliseconds)
    {
        sent.clear();
        Clock_Forward(milliseconds * kNsPerMs);
        tick();
        return sent[kGuest].size();
    }

    std::map<u32, std::vector<TagCommandRecord>> sent;
};

TEST_F(Coordinator, TellsEverybodyOfChangesAndTheRulesFirst)
{
    // Forgets what opening and joining had sent.
    sent.clear();
    command(kHost, kTagBeginSelect);
    for (const u32 member : {kHost, kGuest}) {
        ASSERT_EQ(sent[member].size(), 2u);
        std::optional<TagNews> news = Ttw_Decode(sent[member][1]);
        ASSERT_TRUE(news);
        // The rules are the first record and the news the second, so the rules can be applied to
        // the room that the news brings.
        EXPECT_TRUE(Ttw_ApplyOptions(sent[member][0], &news->room));
        EXPECT_EQ(news->recipient, member);
        // Only the one who gave the command finds its serial in the news; for the other it is 0.
        EXPECT_EQ(news->serial, member == kHost ? 77u : 0u);
    }
    sent.clear();
    command(kGuest, kTagCancelSelect);
    EXPECT_EQ(Ttw_Decode(sent[kGuest].at(1))->result, kTtNotAllowed);
    command(kGuest, kTagKeepAlive);
    // Each answer is two records, so the news of the second command has index 3.
    EXPECT_EQ(Ttw_Decode(sent[kGuest].at(3))->serial, 77u);
    // Neither a refused command nor a sign of life concerns the others.
    EXPECT_FALSE(sent.contains(kHost));
}

TEST_F(Coordinator, SendsFramesAtTheirPace)
{
    fight();
    command(kGuest, kTagInput);
    // The host's input is still missing, so no frame can be complete.
    EXPECT_EQ(framesAfter(0), 0u);
    command(kHost, kTagInput);
    EXPECT_EQ(framesAfter(0), 1u);
    EXPECT_EQ(framesAfter(59), 2u);
    // A whole second releases only four frames at once. One more follows in the next tick, and
    // then none until time passes.
    EXPECT_EQ(framesAfter(1000), 4u); // he himself was held up
    EXPECT_EQ(framesAfter(0), 1u);
    EXPECT_EQ(framesAfter(0), 0u);
    for (const u32 member : {kGuest, kHost})
        command(member, kTagResultOpened);
    // An input that arrives after both have opened the result must not set frames going again.
    command(kHost, kTagInput); // took a slower way
    EXPECT_EQ(framesAfter(100), 0u);
}

TEST_F(Coordinator, LoadsOnlyTheBattleThatAllHaveChosen)
{
    command(kHost, kTagBeginSelect);
    command(kHost, kTagChooseFighter);
    command(kGuest, kTagChooseFighter);
    TagCommandRecord load = Ttw_Request(kTagBeginLoad, kernel_.room.epoch);
    // The digest is taken here, before the guest changes his choice, and is therefore out of date
    // when the host sends it.
    load.value = Tt_LoadDigest(&kernel_.room);
    command(kGuest, kTagChooseFighter, -1);
    command(kGuest, kTagChooseFighter, 5);
    sent.clear();
    take(kHost, load);
    EXPECT_EQ(Ttw_Decode(sent[kHost].at(1))->result, kTtStale);
    EXPECT_EQ(kernel_.room.phase, kRoomSelect);
    // The same command with a fresh digest is accepted.
    command(kHost, kTagBeginLoad);
    EXPECT_EQ(kernel_.room.phase, kRoomLoad);
}

TEST_F(Coordinator, GoesOnWithoutAGameThatStandsStill)
{
    constexpr u64 kMinute = 60'000 * kNsPerMs;

    // Both passes start from this copy of the room, once still open and once in battle.
    const TagKernel open = kernel_;
    for (const bool isFighting : {false, true}) {
        kernel_ = open;
        if (isFighting)
            fight();
        // One nanosecond short of a minute is not yet silence. Both then report, which starts the
        // minute anew.
        Clock_Forward(kMinute - 1);
        command(kHost, kTagKeepAlive);
        command(kGuest, kTagKeepAlive);
        EXPECT_EQ(findSilent(), 0u);
        Clock_Forward(kMinute);
        // Only the host reports this time, so the guest has been silent for the full minute.
        command(kHost, kTagKeepAlive);
        ASSERT_EQ(findSilent(), kGuest);
        leave(kGuest);
        EXPECT_EQ(findSilent(), 0u);
        sent.clear();
        // Somebody who has left still gets an answer, and it says that the room has ended for him.
        command(kGuest, kTagKeepAlive);
        EXPECT_EQ(Ttw_Decode(sent[kGuest].at(1))->room.phase, kRoomEnded);
        command(kHost, kTagKeepAlive);
        // For the host the room stays in the phase it was in.
        EXPECT_EQ(Ttw_Decode(sent[kHost].at(1))->room.phase, isFighting ? kRoomRunning : kRoomOpen);
    }
}

TEST_F(Coordinator, WaitsForNobodyWhoNeverFinishesLoading)
{
    constexpr u64 kLongestLoad = 120'000 * kNsPerMs;

    command(kHost, kTagBeginSelect);
    for (const i32 step : std::initializer_list<i32>{kTagChooseFighter, kTagBeginLoad})
        for (const u32 member : {kHost, kGuest})
            command(member, step);
    ASSERT_EQ(kernel_.room.phase, kRoomLoad);
    command(kHost, kTagLoaded);
    // Both give signs of life after each wait, so findSilent can't name the guest for silence,
    // only for the load he never finishes.
    const auto wait = [this](u64 time) {
        Clock_Forward(time);
        command(kHost, kTagKeepAlive);
        command(kGuest, kTagKeepAlive);
        return findSilent();
    };
    EXPECT_EQ(wait(kLongestLoad / 2), 0u);
    // Two halves make up the full 120 seconds.
    EXPECT_EQ(wait(kLongestLoad / 2), kGuest);
    leave(kGuest);
    EXPECT_EQ(kernel_.room.phase, kRoomLoad) << "the others go on";
}

// What one guest says goes to all others.
TEST_F(Coordinator, AGuestWhoTalksWithoutEndHarmsNobody)
{
    constexpr i32 kMany = 500;
    constexpr std::size_t kMostAnswers = 80;

    auto chat = Ttw_New<TagChatRecord>(kTagChat, 0);
    const struct {
        const char *name;
        std::function<void()> say;
        std::size_t heard; // by the host, within a second
    } cases[] = {
        {"chat", [&] { take(kGuest, std::bit_cast<TagCommandRecord>(chat)); }, 3},
        {"another magic",
         [&] {
             // The lambda shares chat with the first case and leaves it altered, so the proper
             // chat has to be tried before this one.
             chat.magic++;
             take(kGuest, std::bit_cast<TagCommandRecord>(chat));
         },
         0},
        {"signs of life", [&] { command(kGuest, kTagKeepAlive); }, 0},
        {"the same fighter", [&] { command(kGuest, kTagChooseFighter, 5); }, 2},
        {"another fighter each time", [&, i = 0]() mutable { command(kGuest, kTagChooseFighter, i++ % 2 ? 5 : -1); },
         20},
    };
    // Fighters can be chosen only from here on.
    command(kHost, kTagBeginSelect);
    for (const auto &c : cases) {
        // Gives each case a fresh second, so that what the previous one used up doesn't count
        // against it. The clock stands still during the 500 repeats.
        Clock_Forward(1'000 * kNsPerMs);
        sent.clear();
        for (i32 i = 0; i < kMany; i++)
            c.say();
        // The same fighter 500 times is a single change, heard as two records: the rules and the
        // news.
        EXPECT_EQ(sent[kHost].size(), c.heard) << c.name;
        EXPECT_LE(sent[kGuest].size(), kMostAnswers) << c.name << ": all share the host's line";
    }
}

// His game waits until it hears what has become of a command.
TEST_F(Coordinator, WhoeverIsTooFastIsToldAndGoesOn)
{
    constexpr i32 kMany = 30;

    command(kHost, kTagBeginSelect);
    command(kHost, kTagChooseFighter);
    // The last round has i = 29 and chooses -1. By then he has been too fast, yet he must still
    // get an answer with his serial.
    for (i32 i = 0; i < kMany; i++)
        command(kGuest, kTagChooseFighter, i % 2 ? -1 : 5);
    const std::optional<TagNews> news = Ttw_Decode(sent[kGuest].back());
    EXPECT_EQ(news->result, kTtStale);
    EXPECT_EQ(news->serial, 77u);
    // After a second's pause his commands count again.
    Clock_Forward(1'000 * kNsPerMs);
    command(kGuest, kTagChooseFighter, 5);
    command(kHost, kTagBeginLoad);
    // No time passes between these repeats and his kTagArmed below, so they must not cost him that
    // step.
    for (i32 i = 0; i < kMany; i++)
        command(kGuest, kTagLoaded);
    for (const i32 step : {kTagLoaded, kTagArm, kTagArmed})
        command(kHost, step);
    command(kGuest, kTagArmed);
    command(kHost, kTagStart);
    EXPECT_EQ(kernel_.room.phase, kRoomRunning);
}

TEST_F(Coordinator, BeginsWithoutAHostWhoHasGone)
{
    fight();
    command(kGuest, kTagInput);
    leave(kHost);
    // With the host gone, the guest's input alone completes the frame.
    EXPECT_EQ(framesAfter(0), 1u);
    leave(kGuest);
    // Nobody is left to send to.
    EXPECT_EQ(framesAfter(100), 0u);
}

} // namespace
