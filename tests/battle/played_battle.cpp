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

void PlayedBattle::setUpDuel(BattleMode mode)
{
    BattleSetup_SetRule(0, mode, 0, 0, 4, kMole, 0);
    for (i32 side = 0; side < 2; side++) {
        BattleSetup_SetSide(side, BattleSide::kCpu, side, 1, 1, 1, 0, nullptr);
        BattleSetup_SetMember(side, 0, side ? kCook : kSailor, 0, 0, 13, 100.0_r, nullptr);
    }
    BattleSetup_Finish();
}

void PlayedBattle::run(i32 frames)
{
    for (i32 i = 0; i < frames; i++) {
        Job_Run();
        Battle_RunFrame();
    }
}
