/*
 * Checks the rules for a team member's gauges: damage at once or queued, ki, the choice of whom to
 * change to, and the values a member starts with. The tests write health, flags and abilities
 * straight into the records of two fighters and call one function at a time. Queued damage is kept
 * with the fighter who deals it and taken from the other one's member.
 */
#include "battle/member.h"

#include "battle/abilities.h"
#include "battle/work.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/battle/two_fighters.h"

#include <numeric>
#include <vector>

namespace {

class Members : public TwoFighters {
protected:
    // Points to the member who is active when the fixture is built, and doesn't follow a later
    // change.
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);

    // Sets the number of members and their health and nothing else. The active member and the
    // switch target stay as they were.
    void makeTeam(std::initializer_list<i32> health)
    {
        fighter->memberCount = 0;
        for (const i32 value : health)
            fighter->members[fighter->memberCount++].gauge.health = value;
    }
};

// Unscaled damage goes up to the next ten, 1234 to 1240, but 9 stays 9. With four earlier hits
// 1000 is still whole; the fifth takes off 30, or 20 with the ability for long combos. At 21
// earlier hits the least is reached, 500 or 700, and 60 give no less.
TEST_F(Members, DamageShrinksWithTheComboAndIsRoundedUp)
{
    const struct {
        i32 amount, earlierHits;
        u32 flags;
        i32 lost, lostToLongCombos;
    } cases[] = {
        {1234, 0, kDamageUnscaled, 1240, 1240},
        {9, 0, kDamageUnscaled, 9, 9},
        {1234, 0, kDamageExact, 1234, 1234},
        {1000, 4, 0, 1000, 1000},
        {1000, 5, 0, 970, 980},
        {1000, 21, 0, 500, 700},
        {1000, 60, 0, 500, 700},
        {1000, 60, kDamageNoComboScale, 1000, 1000},
    };
    for (const auto &hit : cases) {
        for (const bool isLongCombo : {false, true}) {
            // The ability counts on the side that strikes, not on the one whose gauge is read.
            takeAbilities(other);
            if (isLongCombo)
                giveAbility(other, kAbilityLongCombos);
            // Each call takes health and adds a hit to the combo, so both are put back for the
            // next one.
            gauge->health = gauge->maxHealth;
            fighter->combo = {};
            fighter->combo.hits = hit.earlierHits;
            EXPECT_EQ(BtlMember_Damage(fighter, hit.amount, hit.flags), isLongCombo ? hit.lostToLongCombos : hit.lost)
                << hit.amount << ' ' << hit.earlierHits;
            EXPECT_EQ(fighter->combo.hits, hit.earlierHits + 1);
        }
    }
}

TEST_F(Members, OnlyABlowInTheFightKnocksOut)
{
    gauge->health = 500;
    // Leaves 1 of 500. The calls up to the knockout find that last point and must not take it.
    EXPECT_EQ(BtlMember_Damage(fighter, 800, kDamageGuarded), 499);
    EXPECT_EQ(BtlMember_Damage(fighter, 800, kDamageSpares), 0);

    BtlChar_ClearFlag(fighter, kFlagFight);
    EXPECT_EQ(BtlMember_Damage(fighter, 800, 0), 0);
    // Set again so that the next call is held back by the lesson mode alone.
    BtlChar_SetHeldFlag(fighter, kFlagFight);
    Battle_GetSetup()->mode = kModeLesson;
    EXPECT_EQ(BtlMember_Damage(fighter, 800, 0), 0);

    Battle_GetSetup()->mode = kModeFree;
    // All three are filled to show that the knockout empties them along with the last point of
    // health.
    gauge->ki = gauge->blast = fighter->stunFrames = 50;
    EXPECT_EQ(BtlMember_Damage(fighter, 800, 0), 1);
    EXPECT_EQ(gauge->ki + gauge->blast + fighter->stunFrames, 0);
    EXPECT_EQ(BtlMember_Damage(fighter, 800, kDamageGuarded | kDamageCountsAlways), 0);
    EXPECT_EQ(gauge->health, 0); // a blow that spares doesn't wake him up
}

TEST_F(Members, QueuedDamageLandsWithTheEventsOfTheMotion)
{
    BtlObjAnim *animation = &BtlObj_Get(0)->animation;
    // The mask stays set throughout. The count below decides whether the event is active.
    animation->activeMasks[0] = 1ull << 33;
    BtlQueuedDamage *queued = &fighter->queuedDamage;
    queued->remaining = 700;
    queued->perHit = 200;
    queued->hitsLeft = 3;
    queued->flags = kDamageUnscaled;
    // Two events take 200 each, and the last takes the 300 that remain rather than its 200. The
    // fourth finds nothing left.
    for (const i32 lost : {200, 400, 700, 700}) {
        animation->activeCount = 1;
        BtlMembers_UpdateQueuedDamage();
        // An update without the event lies between two of them, so each pass brings a new one.
        animation->activeCount = 0;
        BtlMembers_UpdateQueuedDamage();
        EXPECT_EQ(other->members[0].gauge.health, 40000 - lost);
    }
}

TEST_F(Members, WhatIsQueuedLandsAtTheEndOfATechnique)
{
    BtlQueuedDamage *queued = &fighter->queuedDamage;
    queued->remaining = 700;
    queued->hitsLeft = 3;
    queued->flags = kDamageUnscaled;
    // Neither an event nor the flag is there yet, so the damage has to wait.
    BtlMembers_UpdateQueuedDamage();
    EXPECT_EQ(other->members[0].gauge.health, 40000);
    BtlChar_SetFlag(fighter, kFlagTakeRestOfDamage);
    BtlMembers_UpdateQueuedDamage();
    // The second update shows that the 700 are taken once.
    BtlMembers_UpdateQueuedDamage();
    EXPECT_EQ(other->members[0].gauge.health, 39300);
    EXPECT_EQ(queued->hitsLeft, 0);
}

TEST_F(Members, KiIsFreeAtMaxPower)
{
    gauge->ki = 90000;
    // Returns what didn't fit: 90000 and 30000 make 120000, which is 20000 over the limit.
    EXPECT_EQ(BtlMember_AddKi(fighter, 30000), 20000);
    EXPECT_EQ(gauge->ki, 100000);

    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    gauge->maxPower = 30000;
    BtlMember_SpendKi(fighter, 40000, 0);
    EXPECT_EQ(gauge->ki, 100000);
    Klx_SpendTransformKi(fighter, 40000);
    // The 40000 cost 12000 of max power here, three tenths, and leave the ki itself alone.
    EXPECT_EQ(gauge->maxPower, 18000);
    // With 1 as the last argument the ki isn't spared, and both gauges end empty.
    EXPECT_EQ(BtlMember_SpendKi(fighter, 140000, 1), 1);
    EXPECT_EQ(gauge->ki + gauge->maxPower, 0);
}

// With members 0, 2 and 4 alive and 0 active, the choice goes 2, 4 and round to 2 again. Asking
// for the dead member 1 fails but still moves the target, to the next one who can come.
TEST_F(Members, TheDeadAndTheActiveAreNotChosenForAChange)
{
    makeTeam({100, 0, 100, 0, 100});
    EXPECT_EQ(BtlMember_GetSwitchTarget(fighter), 2);
    BtlMember_NextSwitchTarget(fighter);
    EXPECT_EQ(fighter->switchTarget, 4);
    BtlMember_NextSwitchTarget(fighter);
    EXPECT_EQ(fighter->switchTarget, 2);
    BtlMember_PrevSwitchTarget(fighter);
    EXPECT_EQ(fighter->switchTarget, 4);
    EXPECT_FALSE(BtlMember_SetSwitchTarget(fighter, 1));
    EXPECT_EQ(fighter->switchTarget, 2);
    EXPECT_TRUE(BtlMember_SetSwitchTarget(fighter, 4));

    makeTeam({100, 0});
    // The target was 4, which this team of two doesn't have. With nobody to change to, the answer
    // is the active member himself.
    fighter->switchTarget = 0;
    EXPECT_EQ(BtlMember_GetSwitchTarget(fighter), 0);
}

TEST_F(Members, ANewMemberTakesTheFirstFreePlace)
{
    BattleSetupMember setup{};
    setup.startHealth = 50.0_r;
    std::iota(std::begin(setup.statBonuses), std::end(setup.statBonuses), 1);
    setup.abilities[0] = u32{1} << kAbilityStartFullKi;
    makeTeam({0, 100, 0});
    fighter->activeMember = 1;
    // Places 0 and 2 are both free, having no health, and the lower one is taken.
    EXPECT_EQ(BtlMember_Replace(fighter, &setup), 0);
    const BtlMember &member = fighter->members[0];
    EXPECT_EQ(member.gauge.health, member.gauge.maxHealth / 2);
    EXPECT_EQ(member.gauge.ki, BtlGauge::kMaxKi);
    // Levels are shifted by one against the bonuses 1, 2, 3 and so on: level 0 is bonus 1, which
    // holds 2, and level 6 is bonus 7, which holds 8.
    EXPECT_EQ(member.statLevels[0], 2); // the first bonus is no level
    EXPECT_EQ(member.statLevels[6], 8);

    makeTeam({1, 1, 1, 1, 1});
    EXPECT_EQ(BtlMember_Replace(fighter, &setup), -1);
}

TEST_F(Members, AbilitiesChangeTheStart)
{
    const struct {
        std::vector<i32> abilities;
        i32 ki, blast, health;
    } cases[] = {
        {{}, 50000, 0, 40000},
        {{kAbilityStartKi1}, 70000, 0, 40000},
        {{kAbilityStartKi2, kAbilityStartKi1}, 90000, 0, 40000},
        {{kAbilityStartFullKi}, 100000, 0, 40000},
        {{kAbilityStartNoKi, kAbilityStartFullKi}, 0, 0, 40000},
        {{kAbilityHalfBlastGain}, 50000, 300000, 40000}, // but it begins full
        {{kAbilityHealth1}, 50000, 0, 50000},
        {{kAbilityHealth3, kAbilityHealth1}, 50000, 0, 70000},
        {{kAbilityHealth2, kAbilityLessHealth3}, 50000, 0, 30000},
    };
    // A row of its own gives the cases a known start of 40000 health and 50000 ki. Where abilities
    // disagree, starting without ki wins over starting with full ki.
    BtlGaugeRow row = {40000, 50000, 0, 3};
    gBtlChars->gaugeRows = &row;
    for (const auto &each : cases) {
        setAbilities(fighter, each.abilities);
        BtlMember_LoadParams(fighter, 0, 1, 100.0_r, 0);
        EXPECT_EQ(gauge->ki, each.ki) << &each - cases;
        EXPECT_EQ(gauge->blast, each.blast) << &each - cases;
        EXPECT_EQ(gauge->health, each.health) << &each - cases;
    }
}

TEST_F(Members, NobodyHasLessThanTenThousandHealth)
{
    giveAbility(fighter, kAbilityLessHealth3);
    BtlMember_LoadParams(fighter, 0, 1, 100.0_r, 0);
    // Maximum health stops at this floor, however much the ability would take away.
    EXPECT_EQ(gauge->maxHealth, 10000);
}

} // namespace
