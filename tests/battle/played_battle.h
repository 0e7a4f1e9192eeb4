// A whole battle between computers, frame by frame. Players have played_fight.h.
#pragma once

#include "battle/fighter/record.h"
#include "tests/battle/battle_setup.h"

#include <gtest/gtest.h>

class PlayedBattle : public testing::Test {
protected:
    // Two fighters, who come again in larger battles. A story has its own.
    explicit PlayedBattle(BattleMode mode = kModeDemo, const char *fighters = nullptr);

    static void run(i32 frames);
    static BtlChar *fighter(i32 actor) { return &gBtlChars->fighters[actor]; }
};
