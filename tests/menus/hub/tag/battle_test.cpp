#include "tests/menus/hub/tag/tag_hub.h"
#include "tests/platform/line_server.h"
#include "tests/platform/threads.h"

namespace {

TEST_F(TagHub, ABattleHereStartsWithItsChoicesAndKeepsThem)
{
    enum Row { kMode, kLeftTeam, kRightTeam, kTimeLimit, kDifficulty };
    sTagOfflineMode = kPlayOne;
    sQv->teamLeft = 1;
    sQv->tagRow = kMode;
    press(HubTag_Input, kGameLeft); // two players in one team, which has to hold both
    EXPECT_EQ(sQv->teamLeft, 2);
    sQv->tagRow = kLeftTeam;
    press(HubTag_Input, kGameLeft);
    EXPECT_EQ(sQv->teamLeft, 5) << "never one alone";
    sQv->tagRow = kMode;
    press(HubTag_Input, kGameRight);
    sQv->tagRow = kDifficulty;
    press(HubTag_Input, kGameRight, 3);
    press(HubTag_Input, kGameStart);

    EXPECT_TRUE(sQv->leaving);
    EXPECT_EQ(sQv->exitCode, kHubToTagSelect);
    EXPECT_EQ(Port_TagPhase(), kRoomSelect);
    EXPECT_EQ(Port_TagTeamCount(0), 5);
    EXPECT_EQ(Port_TagTeamCount(1), 3);
    EXPECT_EQ(Port_TagDifficulty(7), 3);
    EXPECT_EQ(Port_Setting("tag_off_left", -1), 5);
    EXPECT_EQ(Port_Setting("tag_off_cpu", -1), 3);
}

TEST_F(TagHub, TwoPlayersNeedTwoPads)
{
    sTagOfflineMode = kPlayTwo;
    gPad[1].status = PadState::kMissing;
    press(HubTag_Input, kGameStart);
    EXPECT_FALSE(sQv->leaving);
    EXPECT_GT(sQv->noticeFrames, 0);
    EXPECT_EQ(Port_TagPhase(), kRoomNone);
}

TEST_F(TagHub, EachSectionKeepsItsTeams)
{
    Qv_TagSection(kSectionOnline);
    sQv->teamLeft = 4;
    sQv->cpuFill = 1;
    Qv_TagSection(kSectionLocal);
    EXPECT_EQ(sQv->teamLeft, 2);
    Qv_TagSection(kSectionOnline);
    EXPECT_EQ(sQv->teamLeft, 4);
    EXPECT_EQ(sQv->cpuFill, 1);
}

TEST_F(TagHub, FormatsWithFixedTeamsHideTheirSizes)
{
    enum Row { kFormat, kLeftTeam, kRightTeam, kTimeLimit };
    sQv->section = kSectionOnline;
    sQv->tagListOpen = 1;
    sQv->tagFormat = 3;
    sQv->tagRow = kFormat;
    press(HubTag_Input, kGameDown);
    EXPECT_EQ(sQv->tagRow, kLeftTeam);
    sQv->tagRow = kFormat;
    press(HubTag_Input, kGameRight); // "2 vs 2"
    EXPECT_EQ(sQv->teamRight, 2);
    press(HubTag_Input, kGameDown);
    EXPECT_EQ(sQv->tagRow, kTimeLimit);
}

class TagRoom : public TagHub {
protected:
    TagRoom()
    {
        Port_TagConnect("");
        Port_TagOpen(2, 0, "Host", 0);
        sQv->screen = kHubTagRoom;
    }
};

TEST_F(TagRoom, ItsHostArrangesBothTeamsAndStarts)
{
    press(HubTagRoom_Input, kGameStart);
    EXPECT_EQ(Port_TagPhase(), kRoomOpen) << "the second team is empty";

    press(HubTagRoom_Input, kGameRight);
    EXPECT_EQ(Port_TagTeam(sQv->roomSlot), 1);
    sQv->cpuDifficulty = 4;
    press(HubTagRoom_Input, kGameCross);
    ASSERT_TRUE(Port_TagCPU(sQv->roomSlot));
    press(HubTagRoom_Input, kGameR1);
    EXPECT_EQ(Port_TagDifficulty(sQv->roomSlot), 0);

    press(HubTagRoom_Input, kGameLeft);
    press(HubTagRoom_Input, kGameCross); // takes himself up...
    press(HubTagRoom_Input, kGameDown);
    press(HubTagRoom_Input, kGameCross); // ...and sits down below
    EXPECT_EQ(Port_TagTeamIndex(Port_TagSeat()), 1);

    press(HubTagRoom_Input, kGameDown);
    EXPECT_TRUE(sQv->roomStartBar);
    press(HubTagRoom_Input, kGameCross);
    press(HubTagRoom_Input, 0);
    EXPECT_EQ(Port_TagPhase(), kRoomSelect);
    EXPECT_EQ(sQv->exitCode, kHubToTagSelect);
}

TEST_F(TagRoom, ItsEndIsToldLaterWhenThePlayerIsOnHisWayToTheFighters)
{
    const LineServer server([](Line &) {}, nullptr, 0);
    ASSERT_TRUE(Port_TagConnect(("127.0.0.1:" + std::to_string(server.port())).c_str()));
    Qv_Leave(kHubToTagSelect);
    EXPECT_TRUE(comesTrue([] {
        HubTagRoom_Input(false);
        return *Port_TagError() || *sQv->notice;
    }));
    Port_TagClose();
    EXPECT_STREQ(Port_TagTakeEnd(), "ZUV URAV connection was lost.");
}

TEST_F(TagRoom, ItsRulesAreLeftWhenItGoesOn)
{
    press(HubTagRoom_Input, kGameSquare);
    ASSERT_EQ(sQv->screen, kHubTagSettings);
    Port_TagClose();
    press(HubTagSettings_Input, 0);
    EXPECT_EQ(sQv->screen, kHubTagRoom);
    EXPECT_FALSE(sTagConfigRoom);
}

} // namespace
