/*
 * Turns a rule row into setup calls for the battle and side 1, the computer's. Announcer and stage
 * are drawn here from 8 and 35; a random music is passed on as kRandomMusic.
 */
#include "modes/ultimate/missions/rule.h"

#include "battle/setup.h"
#include "menus/select/grids.h"
#include "modes/ultimate/foes.h"

void UbRuleRow_Apply(const UbRuleRow &rule, i32 mode, i32 foes)
{
    constexpr i32 kAnnouncers = 8, kStages = 35;
    const i32 announcer = UbRule_Draw(rule.announcer, kAnnouncers);
    const i32 stage = UbRule_Draw(rule.stage, kStages);
    const i32 music = rule.music == kAny ? kRandomMusic : rule.music;
    BattleSetup_SetRule(0, mode, music, rule.timeLimit, announcer, stage, rule.stageChange != 0);
    BattleSetup_SetSide(1, BattleSide::kCpu, 1, foes, rule.foesChange != 0, 1, 0, nullptr);
}
