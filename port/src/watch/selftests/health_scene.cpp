// KLX_TAG_HEALTH_TEST: what the room's rules make of everybody's health. It only prints; a reader compares.
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "core/start/exit.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <algorithm>
#include <cstdio>

// What his character has without the room's rule.
static i32 baseMaximum(const BtlChar *fighter)
{
    // Loading parameters writes into the record it is given, so it works on a copy; the copy is
    // overwritten whole on each call and carries nothing over.
    static BtlChar plain;

    plain = *fighter;
    plain.actor = -1;
    const i32 member = plain.activeMember;
    BtlMember_LoadParams(&plain, member, 1, 100.0_r, 0);
    return plain.members[member].gauge.maxHealth;
}

// Works on the live gauge and puts nothing back, so the changed values stay until the process
// ends.
static void auditActor(i32 actor)
{
    constexpr i32 kAmount = 100, kFailure = 3;

    BtlChar *fighter = BtlChar_Get(actor);
    BtlGauge *gauge = Scene_Gauge(actor);
    const i32 health = gauge->health, maximum = gauge->maxHealth;
    BtlMember_LoadParams(fighter, fighter->activeMember, 0, 100.0_r, gauge->variant);
    // Holds only if both health and maximum come through a second loading unchanged.
    const bool isRetained = gauge->health == health && gauge->maxHealth == maximum;

    // A rule may lower the ceiling for healing but not lift it above the character's own;
    // otherwise the run ends with 3 before this actor's line is printed.
    const TagHealthRule *rule = TagBattle_HealthRule(actor);
    if (rule && baseMaximum(fighter) < BtlMember_HealingMaximum(fighter, fighter->activeMember))
        Port_Exit(kFailure);
    const i32 beforeHealing = gauge->health;
    // The test itself skips healing under a frozen rule, so healed=0 is then decided here.
    // Otherwise 39950 of 40000 gains 50, not 100.
    if (!rule || !rule->isFrozen)
        gauge->health = std::min(gauge->health + kAmount, gauge->maxHealth);
    const i32 beforeDamage = gauge->health;
    BtlMember_Damage(fighter, kAmount, kDamageAnyTime | kDamageSpares);
    std::fprintf(stderr, "tag health: actor=%d hp=%d max=%d retained=%d healed=%d damage=%d healing-base=%d\n", actor,
                 health, maximum, isRetained, beforeDamage - beforeHealing, beforeDamage - gauge->health,
                 BtlMember_HealingMaximum(fighter, fighter->activeMember));
}

static void auditSpectator()
{
    const auto watch = [](i32 direction) {
        TagBattle_UpdateSpectator(direction);
        return TagBattle_ViewActor();
    };
    i32 *health = &Scene_Gauge(0)->health;
    const i32 before = *health;
    *health = 0;
    // Initializers run from left to right, so the spectator state is read after the update with
    // zero health.
    const i32 downed = watch(0), isSpectator = TagBattle_Spectating();
    const i32 teammate = watch(1), back = watch(-1);
    *health = before;
    // With the health restored, one more update is needed before live= can tell whether watching
    // has ended.
    watch(0);
    std::fprintf(stderr, "tag health: spectator=%d downed=%d teammate=%d back=%d live=%d\n", isSpectator, downed,
                 teammate, back, !TagBattle_Spectating());
}

static void TagHealth_TestAudit(i32, i32)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        auditActor(actor);
    auditSpectator();
    Port_Exit(0);
}

const TagScene kHealthScene = {"KLX_TAG_HEALTH_TEST", false, [](i32, i32) {}, TagHealth_TestAudit};
