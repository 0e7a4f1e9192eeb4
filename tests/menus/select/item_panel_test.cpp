/*
 * Drives the item panels of rows 0 and 1 with single presses and reads back the cursor, the
 * filtered items and the visibility. The fixture sets up both rows from the same resource. Presses
 * then go through ItemPanel_Input, which returns 0 while nothing is chosen, the item's number on a
 * filled plate and -1 when the panel is left.
 */
#include "menus/select/item_panel.h"

#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

namespace {

class ItemPanel : public WithClips {
protected:
    ItemPanel()
    {
        const void *select = Archive_GetEntry(Screen_LoadArchive(5, 0), 2);
        const void *resource = Archive_GetEntry(Sprite_Unpack(select, nullptr, nullptr), 53);
        ItemPanel_Init(resource, 0);
        ItemPanel_Init(resource, 1);
    }

    static i32 press(i32 row, u32 buttons)
    {
        PadState pad{};
        pad.gamePressed = pad.gameRepeat = buttons;
        return ItemPanel_Input(row, &pad);
    }
};

// With 3 usable plates the cursor knows 0, 1, 2 and 7: Down from 2 jumps to 7 and from there to 0.
// A count of 12 is more than there are plates, so Up from 7 stops at 6.
TEST_F(ItemPanel, TheCursorMovesOverUsablePlatesAndTheLastOne)
{
    const struct {
        i32 usable, from;
        u32 button;
        i32 to;
    } cases[] = {
        {3, 2, kGameDown, 7}, {3, 7, kGameDown, 0}, {3, 0, kGameUp, 7},  {3, 7, kGameUp, 2},    {3, 1, kGameDown, 2},
        {0, 7, kGameUp, 0},   {0, 0, kGameDown, 7}, {12, 7, kGameUp, 6}, {12, 6, kGameDown, 7},
    };
    for (const auto &c : cases) {
        gItemPanel[0]->usable = c.usable;
        gItemPanel[0]->cursor = c.from;
        EXPECT_EQ(press(0, c.button), 0);
        EXPECT_EQ(gItemPanel[0]->cursor, c.to) << c.usable << " usable, from " << c.from;
    }
}

// The sample's fighters have level 2; item 5 costs 2, the items 1 and 2 cost 1 each.
TEST_F(ItemPanel, ShowsWhatTheFightersLevelAllows)
{
    // A reference into the save, so the later check of stored.items[1] proves that the panel drops
    // items from its own copy. Item 1 uses 1 of 2 levels, and item 5 would make that 3.
    ItemSet &stored = gSaveData->charRecords[3].equipment[1];
    stored = {{1, 5, 2, 0, 0, 0, 0, 136}};
    ItemPanel_SetChara(1, 5, 3, 1, 0);
    const ItemPanelWork &panel = *gItemPanel[1];
    EXPECT_THAT(panel.items.items, testing::ElementsAre(1, 0, 0, 0, 0, 0, 0, 136));
    EXPECT_EQ(stored.items[1], 5);
    EXPECT_EQ(panel.set, 2);
    EXPECT_EQ(panel.used, 1);
    EXPECT_EQ(panel.level, 2);
    EXPECT_EQ(panel.usable, 2);

    EXPECT_EQ(press(1, kGameCross), 1);
    press(1, kGameDown);
    EXPECT_EQ(press(1, kGameCross), 0); // nothing there
    // With two usable plates, Down from plate 1 goes to plate 7, which holds 136.
    press(1, kGameDown);
    EXPECT_EQ(press(1, kGameCross), 136);
}

TEST_F(ItemPanel, ClosesTowardsItsFighterAndHidesWhenThatIsDone)
{
    EXPECT_EQ(press(0, kGameRight), 0);
    EXPECT_EQ(press(0, kGameLeft), -1);
    EXPECT_EQ(press(1, kGameLeft), 0);
    EXPECT_EQ(press(1, kGameRight), -1);

    ItemPanel_Show(0);
    ItemPanel_Update(0);
    ItemPanel_Hide(0);
    i32 frames = 0;
    // The limit of 100 turns a panel that never hides into a failure instead of an endless loop.
    for (; gItemPanel[0]->flags & ItemPanelWork::kShown && frames < 100; frames++)
        ItemPanel_Update(0);
    EXPECT_GT(frames, 1);
    EXPECT_LT(frames, 100);
}

} // namespace
