// KLX_TAG_DAMAGE_TEST: a technique hits an enemy, and then the other ally can strike him, too.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

// Any number not listed here plays the second technique, since shoot takes slot 3 for whatever is
// neither a skill, kNothing nor kFirstTechnique.
enum Case : i32 { kFirstSkill = 2, kNothing = 3, kFirstTechnique = 4, kSecondSkill = 5 };

constexpr i32 kVictim = 1, kFailure = 3;

bool sDamageFailed, sMeleeHit;
// Kept by setUp for TagDamage_TestHit, which is not told the tick.
i32 sDamageTick;
// The victim's health just before the blow. It parts the two damages: what is missing from full
// health came earlier, and what is lost after it belongs to the melee.
i32 sHealthBeforeMelee;

void TagDamage_Check(const char *name, bool isRight)
{
    sDamageFailed |= !Scene_Report("tag damage", name, isRight);
}

i32 numberOf(const char *variable, i32 fallback)
{
    const char *text = Port_GetEnv(variable);
    // Text that does not begin with a number gives 0 and not the fallback.
    return text ? std::atoi(text) : fallback;
}

i32 meleeTick()
{
    return numberOf("KLX_DAMAGE_MELEE_TICK", 240);
}

// Any value but 2 means fighter 0. The two allies are 0 and 2, so otherAlly gets the second one as
// 2 minus this.
i32 shooter()
{
    return numberOf("KLX_DAMAGE_SHOOTER", 0) == 2 ? 2 : 0;
}

i32 otherAlly()
{
    return 2 - shooter();
}

void prepare()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        Scene_Fill(actor, kSceneHealth);
    const Vec4 centre = Scene_StartPlace(0);
    Vec4 enemy = centre, ally = centre;
    enemy.z = enemy.z + 35.0_r;
    // The other ally waits 120 to the side until strike brings him to the victim.
    ally.x = ally.x + 120.0_r;
    Scene_Place(shooter(), centre);
    Scene_Place(kVictim, enemy);
    Scene_Place(otherAlly(), ally);
    Scene_MakeHuman(2, 1); // the computer would choose targets of its own
    TagBattle_SetTarget(0, kVictim);
    TagBattle_SetTarget(2, kVictim);
    TagBattle_SetTarget(kVictim, 0);
}

void describe(const BtlChar *fighter)
{
    for (i32 slot = 2; slot <= 4; slot++)
        std::fprintf(stderr, "tag damage technique: slot=%d id=%d type=%d cost=%d\n", slot,
                     BtlSuper_GetId(fighter, slot), BtlSuper_GetType(fighter, slot), BtlSuper_GetKiCost(fighter, slot));
    for (i32 slot = 0; slot < 2; slot++)
        std::fprintf(stderr, "tag damage skill: slot=%d cost=%d\n", slot, BtlSkill_GetBlastCost(fighter, slot));
}

void shoot(i32 test)
{
    BtlChar *fighter = BtlChar_Get(shooter());
    describe(fighter);
    // Without a technique the later blow still comes, so this case shows the melee by itself.
    if (test == kNothing)
        return;
    if (test == kFirstSkill || test == kSecondSkill) {
        // The comparison gives 0 or 1, which is both the skill's slot and its distance from
        // kActionSkill.
        const i32 slot = test == kSecondSkill, action = kActionSkill + slot;
        BtlAct_Request(fighter, action);
        TagDamage_Check("skill_admitted", BtlAct_GetRequested(fighter) == action);
        return;
    }
    TagDamage_Check("technique_queued", BtlAct_QueueTechnique(fighter, test == kFirstTechnique ? 2 : 3));
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

void strike()
{
    const BtlChar *victim = BtlChar_Get(kVictim);
    sHealthBeforeMelee = Scene_Gauge(kVictim)->health;
    // By now the technique must be over for the victim: he has to be open to strikes again before
    // the ally's blow begins.
    TagDamage_Check("victim_recovers_collision", !BtlChar_TestFlag(victim, kFlagIgnoresStrikes));
    Vec4 place = Scene_Position(kVictim);
    // Measured from where the victim stands now, as the technique may have moved him.
    place.x = place.x + 14.0_r;
    Scene_Place(otherAlly(), place);
    BtlAct_Request(BtlChar_Get(otherAlly()), kActionFullSmashLate);
}

void setUp(i32 test, i32 tick)
{
    // The steps are exclusive, so a melee tick set from outside has to differ from 10 and 30, or
    // the blow is left out.
    sDamageTick = tick;
    if (tick == 10)
        prepare();
    else if (tick == 30)
        shoot(test);
    else if (tick == meleeTick())
        strike();
}

void trace(i32 tick)
{
    for (i32 actor = 0; actor < 3; actor++) {
        const BtlChar *fighter = BtlChar_Get(actor);
        const Vec4 place = Scene_Position(actor);
        std::fprintf(stderr, "tag damage trace: tick=%d actor=%d action=%X hp=%d visible=%d pos=%.1f,%.1f,%.1f\n", tick,
                     actor, static_cast<u32>(fighter->action), Scene_Gauge(actor)->health,
                     !BtlChar_TestFlag(fighter, kFlagVanished), double(place.x), double(place.y), double(place.z));
    }
}

void watch(i32 test, i32 tick)
{
    constexpr i32 kTraceEvery = 15;

    if (tick % kTraceEvery == 0)
        trace(tick);
    // Gives the blow 160 ticks to land. With the default of 240 this is exactly 400, and a later
    // blow moves the end with it.
    if (tick < std::max(400, meleeTick() + 160))
        return;
    if (test != kNothing && test != kFirstSkill && test != kSecondSkill)
        TagDamage_Check("technique_hit_victim", sHealthBeforeMelee < kSceneHealth);
    // A reported hit is not enough, and neither is lost health: both must be there.
    TagDamage_Check("other_ally_melee_deals_damage", sMeleeHit && Scene_Gauge(kVictim)->health < sHealthBeforeMelee);
    TagDamage_Check("victim_remains_visible", !BtlChar_TestFlag(BtlChar_Get(kVictim), kFlagVanished));
    Scene_End("tag damage", test, sDamageFailed, kFailure);
}

} // namespace

const TagScene kDamageScene = {"KLX_TAG_DAMAGE_TEST", true, setUp, watch};

void TagDamage_TestHit(i32 attacker, i32 victim)
{
    // Counts a hit only while this scene runs, from the tick of the blow on, and only by the ally
    // who did not shoot. A late hit of the technique itself is thus left out.
    if (!Port_GetTestEnv(kDamageScene.variable) || sDamageTick < meleeTick() || victim != kVictim ||
        attacker != otherAlly())
        return;
    sMeleeHit = true;
    std::fprintf(stderr, "tag damage confirmed melee: tick=%d attacker=%d victim=%d hp=%d\n", sDamageTick, attacker,
                 victim, Scene_Gauge(victim)->health);
}
