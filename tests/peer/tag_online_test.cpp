// A whole evening in a tag-team room, with all that can happen to its lines.
#include "core/timing.h"
#include "tests/peer/four_copies.h"
#include "tests/peer/held_line.h"
#include "tests/platform/threads.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>
#include <random>

using namespace std::chrono_literals;
using testing::HasSubstr;

namespace {

TEST_F(FourCopies, FightTwice)
{
    ASSERT_TRUE(reaches(kRoomOpen, 1));
    HeldLine slowLine(service.lineAddress());
    const std::string code = service.firstCode();
    Copy web(member(service.webAddress(), code)), slow(member(slowLine.address(), code)),
        gone(member(service.lineAddress(), code));
    guests[0] = &web;
    guests[1] = &slow;
    guests[2] = &gone;
    ASSERT_TRUE(reaches(kRoomSelect, 1));
    ASSERT_TRUE(choose());
    ASSERT_TRUE(reaches(kRoomRunning, 1));

    const auto stall = std::async(std::launch::async, [&] { slowLine.hold(1s); });
    EXPECT_TRUE(fight([&] { return stall.wait_for(0s) == std::future_status::ready && service.reports().equal > 3; }));
    gone.kill();
    const u32 battle = room().epoch;
    ASSERT_TRUE(fight([&] { return room().phase == kRoomRunning && room().epoch > battle; }));
    const u32 reports = service.reports().equal;
    EXPECT_TRUE(fight([&] { return service.reports().equal > reports + 10; }));
    EXPECT_EQ(service.reports().different, 0u);

    const std::vector<ProgramRun> runs = {host.kill(), slow.kill(), web.kill()};
    EXPECT_GT(expectSameFrames(runs), 100);
    EXPECT_THAT(runs[0].errors, HasSubstr(" ai=1 "));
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
    ASSERT_TRUE(comesTrue([&] { return isIn(kRoomOpen); }, 60s));
    Copy::Environment own = two;
    own["KLX_TAG_DRAFT_JOIN"] = service.firstCode();
    own["KLW_A11Y_LOG"] = folder / "said";
    const Copy guest(own);
    ASSERT_TRUE(comesTrue([&] { return folder.read("said").find("Team select") != std::string::npos; }, 60s));
    host.kill();
    EXPECT_TRUE(comesTrue([&] { return folder.read("said").find("The lobby is closed.") != std::string::npos; }, 60s));
}

// As many battles as fit into KLX_MATCH_BLANKS, over lines that stand still again and again.
TEST_F(FourCopies, FightOnAndOn)
{
    const char *wanted = std::getenv("KLX_MATCH_BLANKS");
    if (!wanted)
        GTEST_SKIP() << "by hand only";
    ASSERT_TRUE(reaches(kRoomOpen, 1));
    HeldLine lines[2] = {HeldLine(service.lineAddress()), HeldLine(service.lineAddress())};
    const std::string code = service.firstCode();
    Copy web(member(service.webAddress(), code)), slow(member(lines[0].address(), code)),
        slower(member(lines[1].address(), code));
    guests[0] = &web;
    guests[1] = &slow;
    guests[2] = &slower;
    ASSERT_TRUE(reaches(kRoomSelect, 1));
    ASSERT_TRUE(choose());
    ASSERT_TRUE(reaches(kRoomRunning, 1));

    std::mt19937 random(1);
    i32 frames = 0;
    for (u32 last = 0; frames * 2 < std::atoi(wanted) && !HasFailure();) {
        HeldLine &line = lines[random() % 2];
        const auto stall = std::async(std::launch::async, [&, time = random() % 800 * 1ms] { line.hold(time); });
        const Stopwatch turn;
        EXPECT_TRUE(fight([&] {
            const u32 now = service.frame();
            frames += static_cast<i32>(now > last ? now - last : 0);
            last = now;
            return turn.reached(5'000) && stall.wait_for(0s) == std::future_status::ready;
        }));
    }
    const u32 battles = room().epoch;
    const i32 same = expectSameFrames({host.kill(), web.kill(), slow.kill(), slower.kill()});
    std::printf("%d frames ran, %d were the same for all; %u battles\n", frames, same, battles);
    EXPECT_EQ(service.reports().different, 0u);
}

} // namespace
