/*
 * Starts a whole battle without pictures and plays it frame by frame, running the jobs before each
 * frame. The environment is set first, as the game is started right after it.
 */
#include "tests/battle/played_battle.h"

#include "battle/frame.h"
#include "battle/work.h"
#include "main/game_main.h"
#include "sys/tasks/job.h"

#include <cstdlib>

PlayedBattle::PlayedBattle(BattleMode mode, const char *fighters)
{
    setenv("KLW_GS", "none", 1);
    if (fighters)
        setenv("KLX_TAG_ACTOR_TEST", fighters, 1);
    Game_Init();
    Battle_ClearWork();
    if (mode == kModeStory)
        BattleSetup_SetScript(0); // which says who fights
    else
        setUpDuel(mode);
    Battle_Init();
}

void PlayedBattle::run(i32 frames)
{
    for (i32 i = 0; i < frames; i++) {
        Job_Run();
        Battle_RunFrame();
    }
}
