// Modes in this process, with recorded pads, and battles that have just ended.
#pragma once

#include "battle/result.h"
#include "main/game_main.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"

#include <gtest/gtest.h>

#include <cstdlib>

class PlayedModes : public testing::Test {
protected:
    // The environment has to be complete before Game_Init. The folder is a member, so it already
    // exists when its path is used here.
    explicit PlayedModes(const PadTape &pads)
    {
        setenv("KLW_GS", "none", 1);
        setenv("KLW_NOSOUND", "1", 1);
        setenv("KLW_SAVES", folder.path().c_str(), 1);
        setenv("KLW_PAD_PLAY", pads.write(folder / "pads").c_str(), 1);
        Game_Init();
    }

    static void endBattle(u32 outcome, Real health)
    {
        // The result is shared by the whole process, so what an earlier battle left is removed
        // before the new outcome goes in.
        BattleResult_Clear();
        BattleResult_Set(outcome, BattleResult::kKo);
        BattleResult_GetPtr()->teamHealth[0] = health;
    }

    TestFolder folder;
};
