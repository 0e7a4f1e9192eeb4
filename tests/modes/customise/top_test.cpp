/*
 * Runs the top menu of the evolution mode with simulated buttons and checks the guide's lines, the
 * plate under the cursor and the exit. Opening a menu writes the starting plate into the progress
 * record, then runs frames until the greeting is over. From there each frame updates, draws and
 * reads input, in this order.
 */
#include "modes/customise/top.h"

#include "audio/netplay.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

namespace {

class EvoTop : public WithClips {
protected:
    EvoTop() { Screen_LoadArchive(7, 4); }

    void open(i32 plate)
    {
        gProgress->evoPlate = plate;
        EvoTop_Init(&top, kEvoMenu);
        while (!(top.flags & EvoTopWork::kGreeted))
            frame();
    }

    void frame(u32 buttons = 0)
    {
        Dma_ResetBuffers();
        Port_AdxTick();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        EvoTop_Update(&top);
        EvoTop_Draw(&top);
        EvoTop_Input(&top);
    }

    static EvoTopWork top;
};
EvoTopWork EvoTop::top;

TEST_F(EvoTop, GreetsOnceAndRemembersThePlate)
{
    open(-1);
    EXPECT_EQ(top.guide.line, 0);
    // Up from the first plate wraps round to plate 2, the last one.
    frame(kGameUp);
    EXPECT_EQ(top.plate, 2);
    EvoTop_Term(&top);
    open(1);
    EXPECT_EQ(top.guide.line, 2);
    frame(kGameCross);
    EXPECT_EQ(top.exitCode, kEvoToShop);
}

TEST_F(EvoTop, ExplainsLineByLine)
{
    open(2);
    frame(kGameCross);
    for (i32 line = 4; line <= 16; line++) {
        EXPECT_EQ(top.guide.line, line);
        frame(kGameCross);
    }
    EXPECT_EQ(top.guide.line, 3);
    EXPECT_FALSE(top.flags & EvoTopWork::kExplaining);
}

TEST_F(EvoTop, AsksAgainAfterEachLongWait)
{
    open(0);
    for (i32 i = 0; i < 2; i++) {
        top.guide.line = 1;
        top.idleFrames = 3599;
        frame();
        EXPECT_EQ(top.guide.line, 17);
        Voice_Stop(0);
        frame();
        EXPECT_EQ(top.idleFrames, 0);
    }
}

} // namespace
