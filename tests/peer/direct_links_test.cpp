// Four copies whose battles need no coordinator, as long as their host is there.
#include "tests/peer/four_copies.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

class DirectCopies : public FourCopies {
protected:
    DirectCopies() : FourCopies(&RoomService::webAddress) {}

    bool hasReports(u32 more)
    {
        // Counted from the moment of the call, so reports from earlier stages can't satisfy a
        // later check.
        const u32 before = service.reports().equal;
        return fight([&] { return service.reports().equal >= before + more; });
    }
};

TEST_F(DirectCopies, FightTwiceWithoutTheServiceAndGoOnWithoutTheirHost)
{
    ASSERT_TRUE(reaches(kRoomOpen, 1));
    const Copy::Environment joins = member(service.webAddress(), service.firstCode());
    Copy first(joins), second(joins), third(joins);
    // The copies are registered before the first step that needs their players' buttons.
    guests[0] = &first;
    guests[1] = &second;
    guests[2] = &third;
    ASSERT_TRUE(reaches(kRoomSelect, 1));
    ASSERT_TRUE(choose());
    ASSERT_TRUE(reaches(kRoomRunning, 1));
    EXPECT_TRUE(service.isDirect());
    EXPECT_TRUE(hasReports(3));
    // The second epoch is the second battle, which must become direct again by itself.
    ASSERT_TRUE(fight([&] { return room().phase == kRoomRunning && room().epoch == 2; }));
    EXPECT_TRUE(service.isDirect());
    EXPECT_TRUE(hasReports(3));

    // Even without links the battle stays the host's; the service must not take over yet.
    service.giveUpLinks();
    EXPECT_TRUE(hasReports(3));
    EXPECT_TRUE(service.isDirect());

    // What a copy has written can be read only once it has ended, hence the kill.
    EXPECT_THAT(host.kill().errors, HasSubstr("tag direct: committed epoch=2"));
    // Now the service has to take over from the dead host.
    EXPECT_TRUE(comes([&] { return !service.isDirect(); }));
    EXPECT_TRUE(hasReports(5));
    EXPECT_EQ(service.reports().different, 0u);
    EXPECT_THAT(first.kill().errors, HasSubstr("same host retained"));
}

} // namespace
