// Plays the equipment screen of the sample.
#include "modes/customise/equipment.h"

#include "audio/netplay.h"
#include "main/progress.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "modes/customise/customise.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace {

using testing::ElementsAre;

// Rows of the sample's item table.
enum Item : i32 {
    kWoollenGloves = 0, // cost 1
    kBrassLamp = 2,     // cost 1
    kIronGloves = 4,    // cost 2, +10 attack
    kLens = 6,          // cost 3
    kRucksack = 8,      // cost 0
    kCalmTemper = 135,
};

// Opens the screen as the game does and plays it frame by frame. Tests press buttons, or write the
// set and the save directly where the way through the menus does not matter.
class Equipment : public WithClips {
protected:
    Equipment()
    {
        gProgress->step = kStepEvoEquipment;
        Screen_LoadArchive(7, 4);
        EvoZ_Init(kEvoEquipment);
        waitFor([] { return (gEvoZ->player.flags & FlashPlayer::kPad) != 0; });
    }

    // One turn of the screen. The buttons count for this frame alone, since the next call
    // overwrites both fields, so a press is never held by accident. The buffers are reset first
    // because hundreds of frames may follow each other.
    void frame(u32 buttons = 0)
    {
        Dma_ResetBuffers();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        Loaders_Update(&gEvoZ->loaders);
        EvoZ_Update(gEvoZ);
        EvoZ_Draw(gEvoZ);
        EvoZ_UpdateDialog(gEvoZ);
        EvoZ_Input(gEvoZ);
    }

    void press(std::initializer_list<u32> buttons)
    {
        for (const u32 button : buttons) {
            // A button waits until the screen has finished switching; otherwise it would arrive in
            // the middle of the change.
            waitFor([] { return !(gEvoZ->flags & EvoZWork::kSwitching); });
            frame(button);
        }
    }

    template <class Condition>
    void waitFor(Condition isMet)
    {
        // Gives up after 1000 frames, so that a state that never comes fails the test instead of
        // hanging it. The assertion leaves just this function, and the caller goes on.
        for (i32 i = 0; i < 1000 && !isMet(); i++)
            frame();
        ASSERT_TRUE(isMet());
    }

    void sayYes()
    {
        // Gives the dialog forty frames before the answer, which is one step to the left and a
        // confirmation.
        for (i32 i = 0; i < 40; i++)
            frame();
        press({kGameLeft, kGameCross});
        waitFor([] { return gEvoZ->dialogState == kDialogNone; });
    }

    void openSet() { press({kGameCross, kGameCross}); }

    void own(std::initializer_list<i32> items)
    {
        for (const i32 item : items)
            Save_AddItem(static_cast<u32>(item));
    }

    void fill(std::initializer_list<i32> items)
    {
        // A set stores the row plus one, as 0 marks an empty place: the woollen gloves in row 0
        // become 1. Places beyond the given items keep what they had.
        std::ranges::transform(items, EvoZ_GetSet(gEvoZ)->items, [](i32 item) { return static_cast<u16>(item + 1); });
        // The set was written behind the screen's back, so what it derives from the set has to be
        // worked out again.
        EvoZ_RefreshStatus(gEvoZ);
    }

    auto &slots() { return EvoZ_GetSet(gEvoZ)->items; }
    CharacterRecord &record() { return *EvoZ_GetRecord(gEvoZ); }
};

TEST_F(Equipment, WhatIsPutOnChangesTheFighterInBattle)
{
    own({kIronGloves});
    press({kGameRight, kGameCross, kGameRight, kGameCross}); // the second fighter's second set
    // Opens the first place, goes four rows down to row 4, the iron gloves, and confirms.
    press({kGameCross, kGameDown, kGameDown, kGameDown, kGameDown, kGameCross, kGameCross});
    EXPECT_EQ(gSaveData->charRecords[1].equipment[1].items[0], kIronGloves + 1);
    EXPECT_TRUE(gProgress->flags & ProgressRecord::kUnsaved);
    EXPECT_EQ(gEvoZ->state, kEvoZSet);
    EXPECT_FALSE(Item_IsNew(kIronGloves));

    ItemStats stats{};
    u32 abilities[4]{};
    ItemSet_GetStats(&gSaveData->charRecords[1].equipment[1], &stats, abilities, gEvoZ->character);
    // The gloves raise the first of the stats, so the set in the save also counts in battle.
    EXPECT_GT(stats.stats[0], 0);
}

TEST_F(Equipment, OnlyWhatFitsCanBePutOn)
{
    own({kBrassLamp, kIronGloves, kLens});
    const struct {
        std::vector<i32> set;
        i32 slot, item;
        bool fits;
    } cases[] = {
        {{}, 0, kIronGloves, true},
        {{}, 0, kLens, false},                              // the level is 2
        {{}, 0, kIronGloves + 1, false},                    // not his
        {{kWoollenGloves}, 1, kBrassLamp, true},            // 1 + 1
        {{kWoollenGloves}, 1, kIronGloves, false},          // 1 + 2
        {{kWoollenGloves}, 0, kIronGloves, true},           // in its place
        {{kWoollenGloves}, 1, kWoollenGloves, false},       // twice
        {{kWoollenGloves, kBrassLamp}, 2, kRucksack, true}, // costs nothing
    };
    for (const auto &c : cases) {
        // Clears the last case's set, including places that the new one does not fill.
        std::ranges::fill(slots(), u16{0});
        std::ranges::transform(c.set, slots(), [](i32 item) { return static_cast<u16>(item + 1); });
        EvoZ_RefreshStatus(gEvoZ);
        // The item already in the chosen place gives its cost back: the iron gloves at 2 fit in
        // place of the woollen ones, but not beside them.
        gEvoZ->slot = c.slot;
        EXPECT_EQ(EvoZ_CanEquip(gEvoZ, c.item), c.fits) << "item " << c.item << " into slot " << c.slot;
    }
}

TEST_F(Equipment, TakingOffLeavesNoGaps)
{
    openSet();
    fill({kWoollenGloves, kRucksack, kBrassLamp});
    slots()[EvoZWork::kAiSlot] = kCalmTemper + 1;
    press({kGameRight, kGameRight, kGameDown, kGameCross});
    // The lamp moves up into the rucksack's place. The item in kAiSlot, the last of the eight,
    // stays where it is and closes no gap.
    EXPECT_THAT(slots(), ElementsAre(kWoollenGloves + 1, kBrassLamp + 1, 0, 0, 0, 0, 0, kCalmTemper + 1));

    press({kGameRight, kGameCross});
    sayYes();
    // Taking everything off empties kAiSlot too.
    EXPECT_THAT(slots(), testing::Each(0));
    press({kGameCross}); // nothing left
    EXPECT_EQ(gEvoZ->dialogState, kDialogNone);
}

TEST_F(Equipment, TheCursorSkipsPlacesWithoutUse)
{
    openSet();
    press({kGameDown}); // from an empty place
    EXPECT_EQ(gEvoZ->slot, EvoZWork::kAiSlot);
    press({kGameUp});
    EXPECT_EQ(gEvoZ->slot, 0);
    // The costs 1 + 1 use up level 2, so the third place can take nothing more and the cursor
    // passes over it.
    fill({kWoollenGloves, kBrassLamp}); // all of the level
    press({kGameDown, kGameDown});
    EXPECT_EQ(gEvoZ->slot, EvoZWork::kAiSlot);
    press({kGameUp});
    EXPECT_EQ(gEvoZ->slot, 1);
}

TEST_F(Equipment, MoneyBuysLevels)
{
    gSaveData->money = 350;
    press({kGameCross, kGameUp, kGameCross});
    // Two steps to the left reach the hundreds, and one step up makes 100.
    press({kGameLeft, kGameLeft, kGameUp, kGameCross}); // 100
    EXPECT_EQ(gEvoZ->amount, 100);
    sayYes();
    waitFor([] { return gEvoZ->state == kEvoZPurchase; });
    EXPECT_EQ(record().experience, 100);
    EXPECT_EQ(record().levels, 1);
    EXPECT_EQ(gSaveData->money, 250);

    // The cursor is still at the hundreds, so one more step reaches the thousands; the amount
    // stops at the 250 that are left.
    press({kGameLeft, kGameUp, kGameUp}); // thousands: as much as there is
    EXPECT_EQ(gEvoZ->amount, 250);
    press({kGameCross});
    sayYes();
    frame(kGameCross); // skips the rest
    EXPECT_EQ(gSaveData->money, 0);
    // One point costs one unit of money, so 100 + 250 points are now paid in, enough for the
    // second level.
    EXPECT_EQ(record().levels, 2);
    waitFor([] { return gEvoZ->state == kEvoZPurchase; });

    // Sets the highest level directly; the purchase must then refuse to open and leave the menu as
    // it is.
    record().levels = 5;
    press({kGameTriangle, kGameCross});
    EXPECT_EQ(gEvoZ->state, kEvoZMenu) << "nobody gains more than the highest level";
}

} // namespace
