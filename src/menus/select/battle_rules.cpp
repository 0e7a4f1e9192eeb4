/*
 * Turns the duel rules of the save data and the chosen teams into a battle setup. It clears the
 * battle's work, sets the rule, then both sides, then each member, and finishes the setup.
 * Training uses fixed rules in place of most saved ones.
 */
#include "menus/select/battle_rules.h"

#include "battle/setup.h"
#include "battle/work.h"
#include "main/progress.h"
#include "menus/roster.h"
#include "modes/duel/duel.h"
#include "modes/save/save_data.h"

#include <iterator>

namespace {

bool isTraining()
{
    return gProgress->step == kStepTrainingSelect;
}

i32 timeLimit()
{
    constexpr i32 kLimits[] = {1, 2, 3, 4, 0}, kUnknown = 5;
    // As an unsigned number a negative rule becomes huge, so one comparison catches both ends.
    // Rule 0 gives 1, rule 3 gives 4, rule 4 gives 0, and anything else 5.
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

void setRule(i32 opponent, i32 stage, i32 music)
{
    if (isTraining())
        return BattleSetup_SetRule(0, kModeTraining, music, 0, 1, stage, 0);
    BattleSetup_SetRule(opponent == kDuelAgainstPlayer, kModeFree, music, timeLimit(), gSaveData->ruleReferee, stage,
                        isAllowed(gSaveData->ruleStageDestruction));
}

void setSide(i32 opponent, i32 side, i32 members)
{
    const bool human = side == 0 ? opponent != kDuelComputers : opponent == kDuelAgainstPlayer;
    // The saved rule for transforming matters only to a side that the computer plays, since a
    // human side may always do it.
    BattleSetup_SetSide(side, human ? BattleSide::kHuman : BattleSide::kCpu, side, members, human || mayTransform(side),
                        1, 0, nullptr);
}

} // namespace

void DuelRules_SetUpBattle(i32 opponent, i32 stage, i32 music, const TeamPick *const (&teams)[2],
                           const i32 (&members)[2])
{
    constexpr Real kFullHealth = 100.0_r;
    // Training passes -1 for no level. The level goes to all members, those of human sides
    // included.
    const i32 cpuLevel = isTraining() ? -1 : CpuLevel_FromSetting(gSaveData->ruleCpuLevel);
    Battle_ClearWork();
    setRule(opponent, stage, music);
    for (i32 side = 0; side < 2; side++)
        setSide(opponent, side, members[side]);
    for (i32 side = 0; side < 2; side++) {
        for (i32 slot = 0; slot < members[side]; slot++) {
            const TeamPick &pick = teams[side][slot];
            BattleSetup_SetMember(side, slot, pick.fighter, pick.costume, 0, cpuLevel, kFullHealth, &pick.items);
        }
    }
    BattleSetup_Finish();
}
