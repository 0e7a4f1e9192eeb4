/*
 * Checks the questions that the HUD asks about a fighter or the battle: which text to show, which
 * button to prompt for, how many opponents are beaten. The answers come from held flags, the
 * button mapping, freeze frames and battle flags, which the tests set directly on the two
 * fighters.
 */
#include "actions/ids.h"
#include "battle/fighter/input_build.h"
#include "hud/queries.h"

#include "battle/fighter.h"
#include "battle/work.h"
#include "sys/pads/pad.h"
#include "tests/battle/two_fighters.h"

#include <set>

namespace {

class HudQueries : public TwoFighters {};

TEST_F(HudQueries, FrozenFightersShowNoTexts)
{
    BtlChar_SetHeldFlag(fighter, kFlagSlotCaption + 2);
    BtlChar_SetHeldFlag(fighter, kFlagSlotCaption);
    BtlChar_SetHeldFlag(fighter, kFlagFirstHit);
    // The text's number is the flag's distance from kFlagSlotCaption. With 2 and 0 both held, the
    // answer is 0.
    EXPECT_EQ(BtlCtrl_GetComboText(0), 0);
    EXPECT_TRUE(BtlCtrl_HitFirst(0));
    fighter->freezeFrames = 5;
    EXPECT_EQ(BtlCtrl_GetComboText(0), -1);
    EXPECT_FALSE(BtlCtrl_HitFirst(0));
    // A side that doesn't exist gets the answer for no text, too.
    EXPECT_EQ(BtlCtrl_GetComboText(7), -1);

    fighter->freezeFrames = 0;
    // The freeze is over, but a change of stage silences the texts just the same.
    gBattleWork.flags |= BattleWork::kSwapsStage;
    EXPECT_FALSE(BtlCtrl_HitFirst(0));
}

TEST_F(HudQueries, TheLastChangePromptCounts)
{
    i32 icon = 0, kind = 0;
    fighter->input.remap[kButtonGuard] = kPadTriangle;
    fighter->input.remap[kButtonSquare] = kPadCross;
    EXPECT_FALSE(BtlCtrl_GetChangePrompt(0, &icon, &kind, nullptr));
    BtlChar_SetHeldFlag(fighter, kFlagMashPrompt);
    EXPECT_TRUE(BtlCtrl_GetChangePrompt(0, &icon, &kind, nullptr));
    EXPECT_EQ(kind, 1);
    // The mash flag is still held, and the exchange prompt takes precedence over it.
    BtlChar_SetHeldFlag(fighter, kFlagExchangePrompt + 3);
    EXPECT_TRUE(BtlCtrl_GetChangePrompt(0, &icon, &kind, nullptr));
    EXPECT_EQ(icon, BtlCharApi_GetButtonIcon(fighter, kButtonSquare));
    EXPECT_EQ(kind, 2);
    // Nobody presses buttons for a fighter the computer plays, so the held flags no longer count.
    fighter->aiDriven = 1;
    EXPECT_FALSE(BtlCtrl_GetChangePrompt(0, &icon, &kind, nullptr));
}

// Whatever key the player has chosen for it.
TEST_F(HudQueries, ABlowClashAsksForTheStrikeButton)
{
    fighter->input.remap[kButtonSquare] = kPadSquare;
    BtlChar_SetHeldFlag(fighter, kFlagDrainsNoGain); // as throws and techniques do, which ask for no presses
    EXPECT_FALSE(BtlCtrl_GetChangePrompt(0, nullptr, nullptr, nullptr));
    BtlChar_SetHeldFlag(fighter, kFlagBlowClash);
    std::set<i32> icons;
    for (const u32 key : {kPadCircle, kPadCross, kPadSquare, kPadTriangle, kPadL1, kPadL2, kPadR1, kPadR2}) {
        // Set anew for each key, so an icon left from the round before can't pass for an answer.
        i32 icon = -1, kind = -1;
        fighter->input.remap[kButtonStrike] = key;
        EXPECT_TRUE(BtlCtrl_GetChangePrompt(0, &icon, &kind, nullptr)) << key;
        EXPECT_EQ(kind, 1);
        icons.insert(icon);
    }
    // Eight keys must give eight icons; two that shared one would leave fewer in the set.
    EXPECT_EQ(icons.size(), 8u);
}

TEST_F(HudQueries, CountsBeatenOpponents)
{
    Battle_GetSetup()->mode = kModePool;
    BattlePool *pool = Battle_GetPool();
    pool->index = 4;
    pool->count = 5;
    other->memberCount = 1;
    other->members[0].present = 1;
    other->members[0].gauge.health = 100;
    // Four came before this one, who still has health.
    EXPECT_EQ(BtlCtrl_CountBeaten(), 4);
    other->members[0].gauge.health = 0;
    // With his health at 0 he counts as well: 4 + 1 = 5.
    EXPECT_EQ(BtlCtrl_CountBeaten(), 5);
    pool->count = 4;
    // The sum is still 5, but no more than the pool holds are counted.
    EXPECT_EQ(BtlCtrl_CountBeaten(), 4);
}

} // namespace
