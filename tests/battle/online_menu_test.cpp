// A player of an online team battle opens his menu. The test is the room, which sends each frame when it wants to.
#include "battle/frame.h"
#include "battle/tag/lockstep.h"
#include "battle/work.h"
#include "peer/tag/client.h"
#include "sys/tasks/job.h"
#include "tests/battle/played_fight.h"

#include <cstdlib>

namespace {

// Filled by Line::send, and kept until another input is sent.
TagInputRecord sSent; // the newest

// Stands in for the network: it keeps the input that the game sends and never delivers anything.
// What arrives is put into the ring by step().
class Line : public TagTransport {
public:
    void send(const TagCommandRecord &record) override
    {
        if (record.number == kTagInput)
            sSent = std::bit_cast<TagInputCommand>(record).input;
    }
    std::optional<TagArrival> receive() override { return std::nullopt; }
    void wait() override {}
};

// Has to stay the first base of the fixture. Bases are built in order, and PlayedFight starts the
// game in its constructor.
struct TwoTeams {
    TwoTeams() { setenv("KLX_TAG_ACTOR_TEST", "4", 1); } // before the game reads it
};

class OnlineMenu : TwoTeams, public PlayedFight {
protected:
    OnlineMenu()
    {
        constexpr u32 kOwn = 1, kOther = 2;

        begin();
        Tt_Open(&sTagClient.room, kOwn, "Anna", 2, 0);
        Tt_Join(&sTagClient.room, kOther, "Ben", 0);
        sTagClient.room.phase = kRoomRunning;
        sTagClient.member = kOwn;
        sTagClient.transport = std::make_unique<Line>();
        sTagClient.isNetwork = true;
        TagClient_Show();
        TagOnline_Reset();
        // Comes after both players are in the room, since their count gives the number of seats.
        Tt_InputsReset(&sTagClient.inputs, sTagClient.room.epoch, Tt_Count(&sTagClient.room));
    }

    static void step(u32 buttons, bool isFrameHere = true)
    {
        TtInputRing *ring = &sTagClient.inputs;
        // A frame can go ahead once each seat has its input. They are all neutral, so what the
        // player sends never comes back to move his fighter.
        for (i32 seat = 0; isFrameHere && seat < ring->seatCount; seat++)
            Tt_InputPut(ring, ring->epoch, seat, ring->next, kTagNeutralInput);
        hold(buttons);
        if (TagOnline_Step() != TagOnlineStep::kGo)
            return;
        Job_Run();
        Battle_RunFrame();
    }

    static void press(u32 button, i32 wait)
    {
        step(button);
        for (; wait; wait--)
            step(0);
    }
};

TEST_F(OnlineMenu, TheButtonThatHidesTheHudDoesNotDash)
{
    const auto sends = [](u32 buttons) {
        step(buttons);
        return (sSent.commands & TagInputRecord::kCross) != 0;
    };
    EXPECT_TRUE(sends(kPadCross));
    press(kPadStart, 20);
    press(kPadDown, 2);
    press(kPadDown, 2);
    ASSERT_TRUE(gBattleWork.flags & BattleWork::kMenuShown);
    // The menu has to bear waiting: the button goes down while no frame can run and is still down
    // when one can.
    step(0, false); // the frame is late
    step(kPadCross, false);
    step(kPadCross);
    ASSERT_FALSE(gBattleWork.flags & BattleWork::kMenuShown);
    // The press that closed the menu is still held. It must be let go before the button counts for
    // the fight again.
    for (i32 i = 0; i < 5; i++)
        EXPECT_FALSE(sends(kPadCross)) << i;
    EXPECT_FALSE(sends(0));
    EXPECT_TRUE(sends(kPadCross));
}

} // namespace
