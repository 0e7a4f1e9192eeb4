/*
 * Feeds controller records to the pad code and checks the buttons, sticks, repeats and vibration
 * that come out, then the watcher that reports a missing controller. Records go through a file
 * named by an environment variable, and one Pad_Update uses up one frame of it. The watcher tests
 * skip the file and set the status in gPad directly, then count updates.
 */
#include "sys/pads/pad.h"

#include "battle/battle.h"
#include "console/pads.h"
#include "main/progress.h"
#include "sys/heap.h"
#include "sys/pads/pad_watch.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <string>

namespace {

class PadStates : public testing::Test {
protected:
    PadStates()
    {
        Pad_Init();
        Pad_Update(); // reads the profiles
    }

    // What the first controller sends from now on, a record a frame.
    void play(std::initializer_list<PadRecord> records)
    {
        // A frame holds a record for each of two controllers, so a neutral one for the second
        // follows each given one.
        std::string file;
        for (const PadRecord &record : records) {
            for (const PadRecord &r : {record, kNeutralPad})
                file.append(reinterpret_cast<const char *>(&r), sizeof r);
        }
        setenv("KLW_PAD_PLAY", folder.write("pads", file).c_str(), 1);
    }

    static PadRecord pressed(u32 buttons)
    {
        PadRecord record = kNeutralPad;
        // A pressed button is a 0 bit in the record.
        record.buttons = static_cast<u16>(~buttons);
        return record;
    }

    TestFolder folder;
};

TEST_F(PadStates, ReportAPressOnceAndThenRepeatIt)
{
    Pad_SetRepeat(2, 1);
    const PadRecord both = pressed(kPadCross | kPadLeft);
    play({both, both, both, both, both, both, pressed(kPadLeft), pressed(kPadLeft)});
    constexpr u32 kBoth = kGameCross | kGameLeft | kGameDpadLeft;
    constexpr u32 kLeft = kGameLeft | kGameDpadLeft;
    // The press itself counts as the first repeat. With a wait of 2 and an interval of 1 the next
    // ones come in frames 3 and 5. Frame 7 would follow, but cross was let go in frame 6, so it
    // stays 0.
    const u32 repeats[] = {kBoth, 0, 0, kBoth, 0, kBoth, 0, 0};
    for (i32 frame = 0; frame < 8; frame++) {
        Pad_Update();
        EXPECT_EQ(gPad[0].gameHeld, frame < 6 ? kBoth : kLeft);
        EXPECT_EQ(gPad[0].gamePressed, frame == 0 ? kBoth : 0) << frame;
        EXPECT_EQ(gPad[0].gameRepeat, repeats[frame]) << frame;
        EXPECT_EQ(Pad_IsPressed(0, kPadCross), frame == 0);
        EXPECT_EQ(Pad_IsHeld(1, 0xFFFFFF), 0);
    }
}

TEST_F(PadStates, TurnSticksIntoDirectionsAndAnalogValues)
{
    struct Case {
        u8 x, y;
        u32 held;
        double analogX, analogY;
    };
    // The middle is 127.5, the first 50 on each side are dead, and the other 77.5 are spread over
    // 0 to 1. So 178 gives (50.5 - 50) / 77.5, and 224 gives 46.5 / 77.5 = 0.6. A corner such as
    // (0, 255) is longer than 1 and is scaled down to 0.7071 a lane.
    const Case cases[] = {
        {0x80, 0x80, 0, 0, 0},
        {178, 0x80, 0, 0.5 / 77.5, 0},
        {0, 0x80, kPadLeftStickLeft, -1, 0},
        {255, 0x80, kPadLeftStickRight, 1, 0},
        {224, 31, kPadLeftStickUp, 0.6, -0.6}, // neither is larger: the vertical one counts
        {0, 255, kPadLeftStickDown, -0.7071, 0.7071},
    };
    // Needed for the variable only: the real records replace the file under the same name below,
    // before an update reads it.
    play({});
    std::string file;
    for (const Case &c : cases) {
        // The right stick comes before the left one in a record, and stays in the middle here.
        const PadRecord records[] = {{0xFFFF, 0x80, 0x80, c.x, c.y, {}, 0, 0}, kNeutralPad};
        file.append(reinterpret_cast<const char *>(records), sizeof records);
    }
    folder.write("pads", file);
    for (const Case &c : cases) {
        Pad_Update();
        EXPECT_EQ(gPad[0].held, c.held);
        EXPECT_NEAR(static_cast<double>(gPad[0].left.x), c.analogX, 0.001);
        EXPECT_NEAR(static_cast<double>(gPad[0].left.y), c.analogY, 0.001);
        EXPECT_EQ(gPad[0].right.x, 0.0_r);
    }
}

TEST_F(PadStates, AddUpVibrationForOneFrame)
{
    Pad_AddVibration(0, 0, 0.7_r);
    Pad_AddVibration(0, 5, 0.6_r);
    Pad_Update();
    // Both amounts count in the same frame, 1.3 together. Nothing is added before the next update,
    // so it falls to 0.
    EXPECT_EQ(gPad[0].vibration, 127 * 2 + 1);
    Pad_Update();
    EXPECT_EQ(gPad[0].vibration, 0);
}

TEST_F(PadStates, ADigitalOneCountsAsMissing)
{
    play({pressed(kPadCross)});
    // The profile alone makes the controller missing, and its pressed cross must then not reach
    // the game.
    gPad[0].buttonProfile = 0xFFF9;
    Pad_Update();
    EXPECT_EQ(Pad_GetStatus(0), PadState::kMissing);
    EXPECT_EQ(gPad[0].gamePressed, 0u);
}

class PadWatching : public testing::Test {
protected:
    PadWatching()
    {
        Heap_Init();
        Progress_Init();
        PadWatch_Init();
        for (i32 i = 0; i < 10; i++)
            PadWatch_Update();
    }

    // The number of updates until a controller is missed, at most 20.
    static i32 updatesUntilMissed()
    {
        // Runs at most 19 updates, so 20 means that nobody was missed.
        for (i32 i = 1; i < 20; i++) {
            PadWatch_Update();
            if (PadWatch_GetMissing(nullptr))
                return i;
        }
        return 20;
    }
};

TEST_F(PadWatching, MissesTheSecondControllerOnlyInAMatchOfTwo)
{
    gPad[1].status = PadState::kMissing;
    // Port 1 is absent all this time without being reported, since no match needs it yet.
    EXPECT_EQ(updatesUntilMissed(), 20);
    gProgress->step = kStepDuelSelect;
    gProgress->duelOpponent = 1;
    i32 port = -1;
    // One update is enough: the absence has already lasted for the 19 updates above, and the wait
    // doesn't start again with the match.
    EXPECT_EQ(updatesUntilMissed(), 1);
    EXPECT_EQ(PadWatch_GetMissing(&port), 1);
    EXPECT_EQ(port, 1);
    EXPECT_EQ(PadWatch_IsPortMissing(1), 1);
    EXPECT_EQ(PadWatch_IsPortMissing(0), 0);

    // In a battle the battle's own screen decides.
    Battle_GetWork()->running = 1;
    EXPECT_EQ(updatesUntilMissed(), 20);
}

TEST_F(PadWatching, GivesAControllerTimeToComeBack)
{
    gPad[0].status = PadState::kMissing;
    // The wait is the same both ways: eight updates until a controller is missed, and eight until
    // it is accepted again, so the seven below must not clear it.
    EXPECT_EQ(updatesUntilMissed(), 8);
    gPad[0].status = PadState::kConnected;
    for (i32 i = 0; i < 7; i++)
        PadWatch_Update();
    EXPECT_EQ(PadWatch_GetMissing(nullptr), 1);
    PadWatch_Update();
    EXPECT_EQ(PadWatch_GetMissing(nullptr), 0);

    PadWatch_SetEnabled(0);
    gPad[0].status = PadState::kMissing;
    // Switched off, the watcher doesn't report even a controller that stays away.
    EXPECT_EQ(updatesUntilMissed(), 20);
}

} // namespace
