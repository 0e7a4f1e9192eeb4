// What a test's battle is set up with.
#pragma once

#include "battle/work.h"
#include "menus/roster.h"

#include <gtest/gtest.h>

#include <vector>

// Of the sample: two fighters and a stage.
constexpr i32 kSailor = 0, kCook = 5, kMole = 1;

// A side with these characters.
void setUpTeam(i32 side, i32 control, const std::vector<i32> &characters);

// Two computers, the sailor and the cook.
void setUpDuel(BattleMode mode);

// With a save of its own, and empty tables of fighters and items.
class BattleSetupTest : public testing::Test {
protected:
    BattleSetupTest();

    // Two human sides with one member each.
    static void setUp(i32 mode, i32 split = 0);
    static ItemTblEntry *item(i32 number);
    static BattleSetupMember &member(i32 side) { return Battle_GetSetup()->sides[side].members[0]; }
};
