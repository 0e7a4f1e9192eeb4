#include "menus/hub/parts.h"
#include "menus/hub/tag/room.h"
#include "peer/tag/client.h"
#include "tests/menus/hub/tag/tag_hub.h"
#include "tests/speech/heard.h"

#include <cstring>

namespace {

class HeardRoom : SpeechLog, public TagHub {
protected:
    HeardRoom()
    {
        Port_TagConnect("");
        Port_TagOpen(2, 0, "Anna", 0);
        std::strcpy(sTagClient.code, "TEAMAB");
        TagRoom_Enter();
        sQv->screen = kHubTagRoom;
    }

    std::string after(u32 button)
    {
        press(HubTagRoom_Input, button);
        Hub_Narrate();
        sQv->frame++;
        return hear();
    }

    static void say(const char *line)
    {
        sTagClient.chat.push_back(line);
        sTagClient.chatTotal++;
    }
};

TEST_F(HeardRoom, TellsItsHostWhereHeIs)
{
    EXPECT_EQ(after(0), "Zuv Urav Room. Zuv Urav Room, 1 of 4 fighters\n+ TEAM 1, 1: Anna\n+ ROOM CODE: T E A M A B\n");
    EXPECT_EQ(after(0), "");
    const struct {
        u32 button;
        const char *heard;
    } steps[] = {
        {kGameRight, "TEAM 2, 1: empty\n"},
        {kGameCross, "Zuv Urav Room, 2 of 4 fighters\n+ TEAM 2, 1: CPU 01, Very easy\n"},
        {kGameR1, "TEAM 2, 1: CPU 01, Easy\n"},
        {kGameLeft, "TEAM 1, 1: Anna\n"},
        {kGameCross, "Move to TEAM 1, 1: Anna\n"},
        {kGameDown, "Move to TEAM 1, 2: empty\n"},
        {kGameCross, "TEAM 1, 2: Anna\n"},
        {kGameDown, "Choose Fighters\n"},
    };
    for (const auto &step : steps)
        EXPECT_EQ(after(step.button), step.heard);
}

TEST_F(HeardRoom, SaysWhatIsRefusedOnceEachTime)
{
    after(0);
    for (i32 i = 0; i < 2; i++) {
        EXPECT_FALSE(Port_TagMovePlayer(0, 9)); // there is no such seat
        EXPECT_EQ(after(0), "+ Cannot apply room action (6).\n") << i;
        sQv->noticeFrames = 0;
        EXPECT_EQ(after(0), "") << i;
    }
}

TEST_F(HeardRoom, ReadsOutTheChatOnce)
{
    after(0);
    say("Ben: hi");
    say("Cleo: hello");
    EXPECT_EQ(after(0), "+ Ben: hi\n+ Cleo: hello\n");
    EXPECT_EQ(after(0), "");
    sQv->screen = kHubTagSettings;
    Hub_Narrate();
    say("Ben: still there?");
    Hub_Narrate();
    sQv->screen = kHubTagRoom;
    EXPECT_NE(after(0).find("+ Ben: still there?\n"), std::string::npos);
}

} // namespace
