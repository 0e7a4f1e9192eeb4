// A whole evening in a tag-team room, with all that can happen to its lines.
#include "tests/peer/four_copies.h"
#include "tests/peer/held_line.h"

#include <gmock/gmock.h>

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

    EXPECT_THAT(host.kill().errors, HasSubstr(" ai=1 "));
    const std::string told = slow.kill().errors;
    EXPECT_THAT(told, HasSubstr("tag catchup: active=1"));
    EXPECT_THAT(told, HasSubstr("tag catchup: active=0"));
}

} // namespace
