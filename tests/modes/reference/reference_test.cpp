/*
 * Walks through the character reference: the list of met characters, the costume choice and the
 * model viewer. A test opens the screen with the characters it wants unlocked, then feeds it
 * single frames and watches the state and the character under the cursor.
 */
#include "modes/reference/reference.h"

#include "audio/netplay.h"
#include "menus/screen.h"
#include "menus/viewer/viewer.h"
#include "modes/reference/parts.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class Reference : public WithClips {
protected:
    void open(std::initializer_list<i32> characters)
    {
        constexpr i32 kSlot = 9, kArchive = 15;
        for (u64 &word : gSaveData->charUnlock)
            word = 0;
        // Character 25 is bit 25 of word 0, and 64 would be bit 0 of word 1. The shift needs the
        // 64-bit one, or bits above 31 would be lost.
        for (const i32 character : characters)
            gSaveData->charUnlock[character / 64] |= u64{1} << character % 64;
        Screen_LoadArchive(kSlot, kArchive);
        CharRef_Init(1);
        while (gCharRef->state == kRefIntro)
            press(0);
    }

    // One frame of the screen. Loaders advance first, then either the viewer or the list is drawn,
    // and the state machine runs last, so a change of state is drawn from the next frame on.
    void press(u32 buttons)
    {
        Dma_ResetBuffers();
        Port_AdxTick();
        gPad[0].gamePressed = gPad[0].gameRepeat = gPad[0].gameHeld = buttons;
        Loaders_Update(&gCharRef->loaders);
        if (gCharRef->state == kRefView)
            ChrView_Update();
        else
            CharRef_Draw();
        CharRef_RunState();
    }

    std::vector<i32> move(std::initializer_list<u32> buttons)
    {
        std::vector<i32> seen;
        for (const u32 button : buttons) {
            press(button);
            seen.push_back(CharRef_GetCharacter());
        }
        return seen;
    }
};

TEST_F(Reference, ListsWhomThePlayerHasMet)
{
    open({0, 5, 10, 23, 25, 30});
    EXPECT_EQ(gCharRef->count, 6);
    // Up from the first entry wraps to the last. Right goes four entries on, from index 0 to index
    // 4, which is 25, and the next Right passes the end and lands on the first.
    EXPECT_THAT(move({kGameUp, kGameDown, kGameRight, kGameRight, kGameLeft}), ElementsAre(30, 0, 25, 0, 30));
}

TEST_F(Reference, AnEmptyListCanOnlyBeLeft)
{
    open({});
    // Without entries the character is -1, and Cross must not open anything.
    EXPECT_THAT(move({kGameDown, kGameRight, kGameCross}), ElementsAre(-1, -1, -1));
    EXPECT_EQ(gCharRef->state, kRefList);
    press(kGameTriangle);
    EXPECT_EQ(gCharRef->state, kRefLeaving);
}

TEST_F(Reference, ShowsAModelAndGoesBack)
{
    open({0, 5});
    move({kGameDown, kGameCross, kGameUp, kGameCross, kGameCross});
    EXPECT_EQ(gCharRef->state, kRefViewWait);
    // Loading takes several frames, and the limit lets the test fail instead of hanging when the
    // model never comes.
    for (i32 i = 0; i < 600 && gCharRef->state != kRefView; i++)
        press(0);
    EXPECT_EQ(gCharRef->state, kRefView);
    press(kGameTriangle);
    EXPECT_EQ(gCharRef->state, kRefCostume);
    EXPECT_FALSE(ChrView_IsVisible());
}

} // namespace
