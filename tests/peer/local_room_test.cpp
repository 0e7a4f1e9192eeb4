// Rooms on this machine, as the menus open them and battles ask about them.
#include "peer/tag_lobby.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// One digit for each seat, its team, in the order of the seats. Two against two gives "0101", and
// without a room the text is empty.
std::string teams()
{
    std::string found;
    for (i32 seat = 0; seat < Port_TagCapacity(); seat++)
        found += std::to_string(Port_TagTeam(seat));
    return found;
}

TEST(LocalRoom, SeatsPlayersAndTheComputer)
{
    const struct {
        i32 mode, left, right;
        const char *teams; // empty: refused
        i32 recorded;
        // The first of each team sit in seats 0 and 1, then come the rest of the left team and the
        // rest of the right: five against five is "0100001111". In kPlayTogether both players are
        // on the left, "0011", so a left team of one is refused. The room then counts as kPlayTwo.
        const char *second; // seat's name
    } kRooms[] = {
        {kPlayOne, 2, 2, "0101", kPlayOne, "CPU 02"},
        {kPlayTwo, 1, 1, "01", kPlayTwo, "Player 2"},
        {kPlayComputers, 5, 5, "0100001111", kPlayComputers, "CPU 02"},
        {kPlayTogether, 2, 2, "0011", kPlayTwo, "Player 2"},
        {kPlayTogether, 2, 1, "001", kPlayTwo, "Player 2"},
        {kPlayTogether, 1, 2, "", kPlayNone, ""},
        {kPlayTogether + 1, 2, 2, "", kPlayNone, ""},
        {kPlayOne, 6, 2, "", kPlayNone, ""},
    };
    for (const auto &room : kRooms) {
        // Without this a refused row would still show the room of the row before.
        Port_TagClose();
        EXPECT_EQ(Port_TagStartOffline(room.mode, room.left, room.right, 4, 1, 0, 3), *room.teams != 0);
        EXPECT_EQ(teams(), room.teams);
        EXPECT_EQ(Port_TagOfflineMode(), room.recorded);
        // One human is counted in every room that opens, even where seat 1 is "Player 2".
        EXPECT_EQ(Port_TagHumans(), *room.teams != 0);
        EXPECT_STREQ(Port_TagPlayerName(1), room.second);
    }
}

TEST(LocalRoom, LetsTheHostChooseForEverybody)
{
    ASSERT_TRUE(Port_TagStartTraining());
    std::string order;
    // The limit of ten ends the loop if a choice doesn't move the draft on. The left team's seats
    // 0 and 2 come first, then 1 and 3.
    for (i32 seat = Port_TagDraftSeat(); seat >= 0 && order.size() < 10; seat = Port_TagDraftSeat()) {
        order += std::to_string(seat);
        Port_TagChoiceItems(5, 0, nullptr);
    }
    EXPECT_EQ(order, "0213");
    // Taking back one seat makes it the next to choose, while reselecting starts again from seat
    // 0.
    EXPECT_TRUE(Port_TagWithdrawSeat(2));
    EXPECT_EQ(Port_TagDraftSeat(), 2);
    EXPECT_TRUE(Port_TagReselect());
    EXPECT_EQ(Port_TagDraftSeat(), 0);
    EXPECT_TRUE(Port_TagOfflineTraining());
}

TEST(LocalRoom, SaysWhatItCannotDo)
{
    ASSERT_TRUE(Port_TagStartOffline(kPlayOne, 2, 2, 0, 1, 0, 0));
    // A refused action leaves the phase as it was. The next one that succeeds also clears the
    // error.
    Port_TagCommand(kTagArm, 0, 0);
    EXPECT_STREQ(Port_TagError(), "Cannot apply room action (1).");
    EXPECT_EQ(Port_TagPhase(), kRoomSelect);
    Port_TagCommand(kTagCancelSelect, 0, 0);
    EXPECT_STREQ(Port_TagError(), "");
    EXPECT_EQ(Port_TagPhase(), kRoomOpen);
}

TEST(LocalRoom, OpenedWithoutAServerFollowsTheOnlineRules)
{
    ASSERT_TRUE(Port_TagConnect(""));
    Port_TagCPUOptions(1, 4);
    Port_TagOpen(3, 1, "Anna", 0);
    // Only Anna has come, yet six are counted, three for each team.
    EXPECT_EQ(Port_TagCount(), 6);
    EXPECT_TRUE(Port_TagCanStart());
    EXPECT_EQ(Port_TagOfflineMode(), 0);
    EXPECT_TRUE(Port_TagOfflineCustom());
    EXPECT_EQ(Port_TagOfflineBeans(), 0);
    // A new room replaces the open one without a close between them, and nothing of the custom
    // room may remain.
    ASSERT_TRUE(Port_TagStartOffline(kPlayOne, 2, 2, 0, 1, 0, 3));
    EXPECT_FALSE(Port_TagOfflineCustom());
    EXPECT_EQ(Port_TagOfflineBeans(), 3);
}

} // namespace
