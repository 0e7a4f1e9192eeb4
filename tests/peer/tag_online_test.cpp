// A whole evening in a tag-team room, with all that can happen to its lines.
#include "core/timing.h"
#include "platform/clock.h"
#include "tests/net/players.h"
#include "tests/peer/four_copies.h"
#include "tests/peer/held_line.h"
#include "tests/platform/threads.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>

using namespace std::chrono_literals;
using testing::HasSubstr;

namespace {

TEST_F(FourCopies, FightTwice)
{
    // Guests need the room's code, and firstCode is empty until the host's room is there.
    ASSERT_TRUE(reaches(kRoomOpen, 1));
    HeldLine slowLine(service.lineAddress());
    const std::string code = service.firstCode();
    Copy web(withOtherLips(member(service.webAddress(), code))), slow(member(slowLine.address(), code)),
        gone(member(service.lineAddress(), code));
    guests[0] = &web;
    guests[1] = &slow;
    guests[2] = &gone;
    ASSERT_TRUE(reaches(kRoomSelect, 1));
    ASSERT_TRUE(choose());
    ASSERT_TRUE(reaches(kRoomRunning, 1));

    // The line stands still in a thread of its own while the battle goes on here. The future is
    // declared after slowLine, so it is destroyed first and waits for the thread that uses the
    // line.
    const auto stall = std::async(std::launch::async, [&] { slowLine.hold(1s); });
    EXPECT_TRUE(fight([&] { return stall.wait_for(0s) == std::future_status::ready && service.reports().equal > 3; }));
    gone.kill();
    const u32 battle = room().epoch;
    // A guest has just been killed in battle, so the others have to get into another one without
    // him; the later epoch tells it from the old one.
    ASSERT_TRUE(fight([&] { return room().phase == kRoomRunning && room().epoch > battle; }));
    // The reports of earlier battles are in this count, so only what comes on top of it speaks for
    // the new battle.
    const u32 reports = service.reports().equal;
    EXPECT_TRUE(fight([&] { return service.reports().equal > reports + 10; }));
    EXPECT_EQ(service.reports().different, 0u);

    const std::vector<ProgramRun> runs = {host.kill(), slow.kill(), web.kill()};
    // The order of runs is host, slow, web; the guest killed earlier isn't compared. The lower
    // bound keeps the test from passing with hardly any frames to compare.
    EXPECT_GT(expectSameFrames(runs), 100);
    EXPECT_THAT(runs[0].errors, HasSubstr(" ai=1 "));
    // Both lines are needed: the slow copy must have begun to catch up and also have finished.
    EXPECT_THAT(runs[1].errors, HasSubstr("tag catchup: active=1"));
    EXPECT_THAT(runs[1].errors, HasSubstr("tag catchup: active=0"));
}

TEST(TagGuests, HearWhyTheyAreBackInTheMenu)
{
    RoomService service;
    const TestFolder folder;
    const Copy::Environment two = {{"KLX_TAG_SERVER", service.lineAddress()}, {"KLX_TAG_TEST_MIN_HUMANS", "2"}};
    const auto isIn = [&](i32 phase) { return !service.rooms().empty() && service.rooms()[0].phase == phase; };

    Copy host(two);
    ASSERT_TRUE(comesTrue([&] { return isIn(kRoomOpen); }));
    Copy::Environment own = two;
    own["KLX_TAG_DRAFT_JOIN"] = service.firstCode();
    own["KLW_A11Y_LOG"] = folder / "said";
    const Copy guest(own);
    // The host may only be killed once the guest has got as far as choosing, or the guest would
    // have no lobby to lose.
    ASSERT_TRUE(comesTrue([&] { return folder.read("said").find("Team select") != std::string::npos; }))
        << "phase " << service.rooms()[0].phase << ", " << folder.read("said");
    host.kill();
    EXPECT_TRUE(comesTrue([&] { return folder.read("said").find("The lobby is closed.") != std::string::npos; }));
}

// As long as KLX_MATCH_BLANKS says, over lines that stand still again and again. After each battle they fight again, or
// choose other fighters.
class Evenings : public FourCopies, public testing::WithParamInterface<const char *> {
protected:
    Evenings()
        : FourCopies(&RoomService::lineAddress, {{"KLX_TAG_ONLINE_RESULT_TEST", ""}, // all are healthy
                                                 {"KLX_TAG_QUICK_TEST", ""},
                                                 {"KLX_TAG_RESULT_TEST", GetParam()},
                                                 {"KLX_PAD_STREAM", "hold"}})
    {
        constexpr u32 kBeamsChangeTheStage = 8;
        // The service adds this when a host's opening record arrives, so it counts only for rooms
        // opened afterwards.
        service.battleRules = kBeamsChangeTheStage;
    }

    bool isFighting()
    {
        const TtRoom now = room();
        return now.phase == kRoomRunning &&
               std::ranges::none_of(now.seats, [](const TtSeat &seat) { return seat.hasEnded; });
    }

    // Everybody presses what he wants to in these frames. Between battles nobody does, and guests never press what
    // would lead them out of the room then.
    void press(u32 newFrames)
    {
        // In the order of players_ and held_, whose index 0 is the host's.
        const Copy *copies[] = {&host, guests[0], guests[1], guests[2]};
        const bool isOn = isFighting();
        for (i32 i = 0; i < 4; i++) {
            PadRecord pad = kNeutralPad;
            // Two blanks make a frame, so 3 new frames ask each player for 6 pads. Without a new
            // frame there is still one round: it keeps the pads in a battle and lets go of
            // everything after it.
            for (u32 blank = 0; blank < std::max(2 * newFrames, 1u); blank++) {
                if (isOn && newFrames)
                    pad = players_[i].next();
                else if (isOn)
                    pad = held_[i];
                // A set bit is a button that isn't pressed, so this lets go of both. It holds in
                // battles too, since isOn was asked once before the loop and a battle can end
                // meanwhile.
                if (i)
                    pad.buttons |= kPadCross | kPadStart;
                // A copy is told only of changes, so held_ must always be what it was told last.
                if (std::memcmp(&pad, &held_[i], sizeof pad))
                    copies[i]->hold(pad);
                held_[i] = pad;
            }
        }
    }

    // One line after the other stands still for a while.
    void disturbLines()
    {
        // Only one line is disturbed at a time. Assigning to stall_ while its task runs would wait
        // for that task and stop the whole loop; valid comes first because an empty future must
        // not be asked.
        if (stall_.valid() && stall_.wait_for(0s) != std::future_status::ready)
            return;
        // The line and the time of 0 to 799 ms are drawn here and not in the task, so that only
        // one thread uses random_.
        stall_ = std::async(std::launch::async, [this, line = random_() % 2, time = random_() % 800 * 1ms] {
            std::this_thread::sleep_for(3s);
            lines_[line].hold(time);
        });
    }

    // The coordinator's clock hurries while all follow. Returns how many frames ran.
    u32 fightOn(u32 wanted)
    {
        constexpr u32 kFramesOfAReport = 30, kMostAhead = 150;
        const auto now = [] { return std::chrono::steady_clock::now(); };
        u32 frames = 0, last = 0, epoch = 0, reports = 0;
        for (auto news = now(); frames < wanted && now() < news + 2min; std::this_thread::sleep_for(10ms)) {
            disturbLines();
            const TtRoom current = room();
            // Frames begin anew with a battle but reports are counted over all of them, so each
            // epoch needs its own starting point.
            if (current.epoch != epoch)
                reports = service.reports().equal;
            epoch = current.epoch;
            // When a new battle begins, the frame falls, say from 900 to 0. That counts as no
            // progress instead of wrapping around, and counting goes on from 0.
            const u32 frame = service.frame(), more = frame > last ? frame - last : 0;
            frames += more;
            last = frame;
            press(more);
            if (more)
                news = now();
            for (u32 steps = current.phase == kRoomSelect ? random_() % 10 : 0; steps > 0; steps--)
                guests[random_() % 3]->press(kPadRight);
            if (current.phase != kRoomSelect &&
                frame < (service.reports().equal - reports) * kFramesOfAReport + kMostAhead)
                Clock_Forward(80'000'000);
        }
        return frames;
    }

    // The seed is fixed, so each run draws the same numbers in the same order.
    std::mt19937 random_{1};
    HeldLine lines_[2] = {HeldLine(service.lineAddress()), HeldLine(service.lineAddress())};
    Player players_[4] = {Player(1, false), Player(2, false), Player(3, false), Player(4, false)};
    PadRecord held_[4] = {kNeutralPad, kNeutralPad, kNeutralPad, kNeutralPad};
    // Has to stay below lines_: members are destroyed from the last to the first, and this one
    // waits for its task.
    std::future<void> stall_; // uses the lines
};

TEST_P(Evenings, AreTheSameForAll)
{
    const char *wanted = std::getenv("KLX_MATCH_BLANKS");
    if (!wanted)
        GTEST_SKIP() << "by hand only";
    ASSERT_TRUE(reaches(kRoomOpen, 1));
    const std::string code = service.firstCode();
    Copy web(withOtherLips(member(service.webAddress(), code))), slow(member(lines_[0].address(), code)),
        slower(member(lines_[1].address(), code));
    guests[0] = &web;
    guests[1] = &slow;
    guests[2] = &slower;
    ASSERT_TRUE(reaches(kRoomSelect, 1));

    constexpr u32 kBlanksPerFrame = 2, kEvenings = 2;
    // The wish is for blanks and for both evenings together: 72000 blanks are 36000 frames, 18000
    // for each of the two ways below.
    const u32 frames = fightOn(static_cast<u32>(std::atoi(wanted)) / kBlanksPerFrame / kEvenings);
    const std::vector<ProgramRun> runs = {host.kill(), web.kill(), slow.kill(), slower.kill()};
    const i32 same = expectSameFrames(runs);
    BattleEvents events{};
    events.add(readTrace(runs[0].output));
    std::printf("%u frames ran, %d were the same for all; %d battles, %zu fighters, %d transformations, %d stage "
                "changes, %d menus; %u equal reports\n",
                frames, same, events.battles, events.fighters.size(), events.transformations, events.stageChanges,
                events.menus, service.reports().equal);
    EXPECT_GT(same, static_cast<i32>(frames) / 2) << "entrances aren't traced";
    EXPECT_EQ(service.reports().different, 0u);
    if (HasFailure())
        for (const ProgramRun &run : runs)
            std::fputs(run.errors.c_str(), stderr);
}

// The parameter goes to the copies as KLX_TAG_RESULT_TEST; here its first character only picks the
// name of the test.
INSTANTIATE_TEST_SUITE_P(Of, Evenings, testing::Values("0", "1"), [](const testing::TestParamInfo<const char *> &way) {
    return *way.param == '0' ? "Rematches" : "OtherFighters";
});

} // namespace
