// A whole battle of the sample's fighters, frame by frame.
#pragma once

#include "battle/fighter/record.h"
#include "battle/setup.h"

#include <gtest/gtest.h>

class PlayedBattle : public testing::Test {
protected:
    static constexpr i32 kSailor = 0, kCook = 5; // the two sides; in larger battles they come again
    static constexpr i32 kMole = 1;              // the stage

    explicit PlayedBattle(BattleMode mode = kModeDemo, const char *fighters = nullptr); // two; a story has its own

    static void run(i32 frames);
    static BtlChar *fighter(i32 actor) { return &gBtlChars->fighters[actor]; }

private:
    static void setUpDuel(BattleMode mode);
};
