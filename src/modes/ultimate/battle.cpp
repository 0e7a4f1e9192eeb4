/*
 * Turns the player's picks in the progress record into side 0 and finishes the battle setup, so
 * the other side has to be set before.
 */
#include "modes/ultimate/battle.h"

#include "battle/setup.h"
#include "main/progress.h"

#include <algorithm>

void Ub_SetupTeam()
{
    // 0 becomes 1 and 7 becomes 5, the most a team can have.
    const i32 members = std::clamp(gProgress->ub.members, 1, kMostMembers);
    BattleSetup_SetSide(0, BattleSide::kHuman, 0, members, 1, 1, 0, nullptr);
    for (i32 i = 0; i < members; i++) {
        const TeamPick &pick = gProgress->teams[0][i];
        BattleSetup_SetMember(0, i, pick.fighter, pick.costume, 0, 0, 100.0_r, &pick.items);
    }
    BattleSetup_Finish();
}

void Ub_SetupSolo()
{
    const TeamPick &pick = gProgress->teams[0][0];
    BattleSetup_SetMember(0, 0, pick.fighter, pick.costume, 0, 0, 100.0_r, &pick.items);
    BattleSetup_Finish();
}
