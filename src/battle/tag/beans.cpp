/*
 * Keeps a count of healing beans for each actor and spends them during the fight. The reset fills
 * the counts from the room's setting, and the update then goes through the actors in each tick. A
 * human eats by a button while holding another, the computer by its health; either way one bean
 * fills the active gauge.
 */
#include "battle/tag/beans.h"

#include "battle/fighter.h"
#include "battle/member.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/pads.h"
#include "core/environment.h"
#include "peer/tag_room.h"
#include "sys/pads/pad.h"

#include <cstdio>
#include <cstring>

u8 sTagBeans[10];

void TagBeans_Reset()
{
    // memset writes the same number into each byte, which works only as long as the counts are
    // single bytes.
    std::memset(sTagBeans, Port_TagOfflineBeans(), sizeof sTagBeans);
}

static bool playerEats(i32 actor)
{
    constexpr u32 kBeanCommand = 1 << 23;

    const PadState *pad = TagBattle_CommandPad(actor);
    if (!(pad->held & kPadL2) || !(pad->pressed & kPadSelect))
        return false;
    if (TagBattle_Network())
        TagOnline_Consume(TagFusion_InputActor(actor), kBeanCommand);
    return true;
}

static void update(i32 actor)
{
    if (!sTagBeans[actor])
        return;
    const TagHealthRule *rule = TagBattle_HealthRule(actor);
    if (rule && rule->isFrozen)
        return;

    BtlChar *fighter = BtlChar_Get(actor);
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    const i32 missing = gauge->maxHealth - gauge->health;
    // Neither a beaten fighter nor one in full health uses up a bean.
    if (gauge->health <= 0 || missing <= 0)
        return;
    // The computer waits for a quarter or less: with a maximum of 10000 it eats at 2500, but not
    // at 2501.
    const bool eats =
        BattleSide_GetControl(actor) == BattleSide::kHuman ? playerEats(actor) : gauge->health <= gauge->maxHealth / 4;
    if (!eats)
        return;

    BtlMember_AddHealth(fighter, missing);
    sTagBeans[actor]--;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "tag offline: healed actor=%d, beans=%d\n", actor, sTagBeans[actor]);
}

void TagBeans_Update()
{
    if (!Port_TagOfflineBeans() || !TagCheck_IsFighting())
        return;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        update(actor);
}
