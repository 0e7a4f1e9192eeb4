#include "menus/select/battle_rules.h"

#include "battle/setup.h"
#include "battle/work.h"
#include "menus/roster.h"
#include "modes/duel/duel.h"
#include "modes/save/save_data.h"
#include "sys/progress.h"

#include <iterator>

namespace {

bool isTraining()
{
    return gProgress->step == kStepTrainingSelect;
}

i32 timeLimit()
{
    constexpr i32 kLimits[] = {1, 2, 3, 4, 0}, kUnknown = 5;
    const u32 rule = static_cast<u32>(gSaveData->ruleDuelTime);
    return rule < std::size(kLimits) ? kLimits[rule] : kUnknown;
}

// The rules of the save data count the other way round: their lowest bit forbids.
i32 isAllowed(i32 rule)
{
    return (rule & 1) ^ 1;
}

i32 mayTransform(i32 side)
{
    return isTraining() || isAllowed(side == 0 ? gSaveData->ruleTransform1P : gSaveData->ruleTransform2P);
}

} // namespace

void DuelRules_SetRule(i32 opponent, i32 stage, i32 music)
{
    Battle_ClearWork();
    if (isTraining())
        BattleSetup_SetRule(0, kModeTraining, music, 0, 1, stage, 0);
    else
        BattleSetup_SetRule(opponent == kDuelAgainstPlayer, kModeFree, music, timeLimit(), gSaveData->ruleReferee,
                            stage, isAllowed(gSaveData->ruleStageDestruction));
}

void DuelRules_SetSide(i32 opponent, i32 side, i32 members)
{
    const bool human = side == 0 ? opponent != kDuelComputers : opponent == kDuelAgainstPlayer;
    BattleSetup_SetSide(side, human ? BattleSide::kHuman : BattleSide::kCpu, side, members, human || mayTransform(side),
                        1, 0, nullptr);
}

i32 DuelRules_GetCpuLevel()
{
    return isTraining() ? -1 : CpuLevel_FromSetting(gSaveData->ruleCpuLevel);
}
