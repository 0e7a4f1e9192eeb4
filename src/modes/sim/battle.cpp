/*
 * Turns the current day's block into a full battle setup: rule, rival, costumes, items and health.
 * The block's row names the rival, or leaves the fighter to a random draw from a pool. The chosen
 * fighter is kept in gSimDay so that the portrait request can use it afterwards.
 */
#include "modes/sim/battle.h"

#include "battle/work.h"
#include "main/progress.h"
#include "menus/roster.h"
#include "modes/sim/day.h"
#include "modes/ultimate/foes.h"
#include "sys/random.h"

#include <algorithm>

namespace {

i32 pickRival(i32 day)
{
    constexpr i32 kPoolSize = 16;
    const i32 block = day / kSimBlock;
    const i32 *pool = gSimDay->rivalPools + kPoolSize * (block == 5 ? 2 : block == 3 ? 1 : 0);
    // An empty first slot means the block has no pool of its own, so the first pool serves.
    if (*pool == UbFoeRow::kNobody)
        pool = gSimDay->rivalPools;
    const auto count = static_cast<u32>(std::find(pool, pool + kPoolSize, UbFoeRow::kNobody) - pool);
    return count ? pool[Rand_Range(count)] : 0;
}

ItemSet equipPlayer()
{
    // Attack 12 becomes item 208 and defence 12 item 284.
    constexpr i32 kAttackItems = 196, kDefenceItems = 272; // one for each point
    const SimProgress &sim = gProgress->sim;
    ItemSet set = {{static_cast<u16>(kAttackItems + sim.simAttack), static_cast<u16>(kDefenceItems + sim.simDefence)}};
    for (i32 i = 0; i < 3; i++)
        set.items[2 + i] = static_cast<u16>(SimDay_GetCarriedItem(i) + 1);
    return set;
}

} // namespace

void SimDay_SetupBattle()
{
    const SimProgress &sim = gProgress->sim;
    const SimBattleRow &row = gSimDay->battles[sim.simDay / kSimBlock];
    const UbFoeRow &rival = UbFoe_Get(gSimDay->rivals, row.rival);
    const TeamPick &player = gProgress->teams[0][0];
    Battle_ClearWork();
    UbRuleRow_Apply(row.rule, kModeRanking, 1);
    const i32 character = rival.character == kAny ? pickRival(sim.simDay) : rival.character;
    i32 costume = rival.costume;
    // The same fighter in the same costume would look alike: costume 0 becomes 1, and 1 or 2
    // becomes 0, before wrapping.
    if (character == player.fighter && costume == player.costume) {
        costume = costume == 0;
        ChrTbl_WrapCostume(character, &costume);
    }
    gSimDay->rival = character;

    BattleSetup_SetSide(0, BattleSide::kHuman, 0, 1, 1, 1, 0, nullptr);
    const ItemSet items = equipPlayer(), rivalItems = UbFoe_GetItems(rival);
    BattleSetup_SetMember(0, 0, player.fighter, player.costume, 0, 0, Real(sim.simHealth), &items);
    BattleSetup_SetMember(1, 0, character, costume, 0, rival.cpuLevel, 100.0_r, &rivalItems);
    BattleSetup_FinishEx(1);
}
