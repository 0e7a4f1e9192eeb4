// What a battle is set up with: a save, and tables of fighters and items.
#pragma once

#include "battle/work.h"
#include "menus/roster.h"

#include <gtest/gtest.h>

class BattleSetupTest : public testing::Test {
protected:
    BattleSetupTest();

    // Two human sides with one member each.
    static void setUp(i32 mode, i32 split = 0);
    static ItemTblEntry *item(i32 number);
    static BattleSetupMember &member(i32 side) { return Battle_GetSetup()->sides[side].members[0]; }
};
