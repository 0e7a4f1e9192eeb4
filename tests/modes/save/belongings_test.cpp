/*
 * Checks for characters, stages and items alike that a gain reports something new just the first
 * time.
 */
#include "modes/save/belongings.h"

#include "main/game_main.h"
#include "modes/save/save_data.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

TEST(Belongings, AreNewOnceAndOnlyWhatExists)
{
    constexpr struct {
        bool (*gain)(i32);
        bool (*has)(i32);
        i32 count;
    } kKinds[] = {{Save_GainCharacter, Save_HasCharacter, 192},
                  {Save_GainStage, Save_HasStage, 64},
                  {Save_GainItem, Save_HasItem, 350}};
    setenv("KLW_GS", "none", 1);
    Game_Init();
    *gSaveData = {};
    for (const auto &kind : kKinds) {
        // The first and last valid numbers, which would show a limit that is off by one.
        for (const i32 number : {0, kind.count - 1}) {
            EXPECT_FALSE(kind.has(number));
            EXPECT_TRUE(kind.gain(number));
            EXPECT_TRUE(kind.has(number));
            EXPECT_FALSE(kind.gain(number));
        }
        // One step outside on either side must be refused and never count as owned.
        for (const i32 number : {-1, kind.count}) {
            EXPECT_FALSE(kind.gain(number));
            EXPECT_FALSE(kind.has(number));
        }
    }
}

} // namespace
