/*
 * Checks which ki blast record a fighter's state selects, and how damage, push, cost and reaction
 * follow from the record, the character and his abilities. Tests write into the records of
 * parameters directly and then ask the BtlKiBlast_ functions.
 */
#include "actions/ki_blasts.h"

#include "battle/abilities.h"
#include "effects/hits.h"
#include "effects/ki_request.h"
#include "tests/battle/two_fighters.h"

namespace {

class KiBlasts : public TwoFighters {
protected:
    BtlKiBlastRecord *records = parameters[0].kiBlasts;
};

TEST_F(KiBlasts, AreOfAKindByMotionAndCharge)
{
    // Motion 113 is a volley or a single blast depending on the action. Motion 125 goes up a kind
    // at a charge of 0.3 and again at 0.9, while 124 stays at the lowest even when fully charged.
    const struct {
        i32 action, motion;
        Real charge;
        i32 kind;
    } cases[] = {
        {149, 113, {}, kKiBlastVolley},
        {174, 113, {}, kKiBlast},
        {175, 124, 1.0_r, kChargedKiBlast},
        {175, 125, 0.29_r, kChargedKiBlast},
        {175, 125, 0.3_r, kChargedKiBlast + 1},
        {175, 125, 0.9_r, kChargedKiBlast + 2},
        {177, 140, 0.9_r, kDashChargedKiBlast + 2},
        {179, 143, 0.5_r, kDownChargedKiBlast + 1},
        {11, 0, {}, -1},
    };
    for (const auto &blast : cases) {
        fighter->action = blast.action;
        fighter->animation = blast.motion;
        fighter->blastChargeLevel = blast.charge;
        EXPECT_EQ(BtlKiBlast_GetCurrentKind(fighter), blast.kind) << blast.motion;
    }
}

TEST_F(KiBlasts, ShotsShareDamageAndPush)
{
    setCharacter(fighter, 90); // without the bonus that others have
    records[0].damage = 1000;
    records[0].shots = 3;
    // 1000 becomes 700 for this character, and a third of it is cut to 233. Zero shots leave the
    // 700 undivided.
    EXPECT_EQ(BtlKiBlast_GetDamageOf(fighter, kKiBlast), 233);
    const Real third = BtlKiBlast_GetPushOf(fighter, kKiBlast);
    records[0].shots = 0;
    EXPECT_EQ(BtlKiBlast_GetDamageOf(fighter, kKiBlast), 700);
    EXPECT_EQ(third, BtlKiBlast_GetPushOf(fighter, kKiBlast) / 3.0_r);
}

TEST_F(KiBlasts, DamageDependsOnCharacterKindAndAbility)
{
    // The base of 1000 gives 1050 for a plain blast, and the ability halves that to 525.
    // Characters scale the 1050 again: 0.3 for 224 gives 315, 1.1 for 54 gives 1155, and 0.85 for
    // 28 gives 892.5, cut to 892.
    const struct {
        i32 character, kind, ability, damage;
    } cases[] = {
        {0, kKiBlast, -1, 1050},      {0, kDashKiBlast, -1, 1800},
        {0, kKiBlastVolley, -1, 750}, {0, kKiBlast, kAbilityWeakKiBlasts, 525},
        {224, kKiBlast, -1, 315},     {54, kKiBlast, -1, 1155},
        {28, kKiBlast, -1, 892},
    };
    for (const auto &[character, kind, ability, damage] : cases) {
        setCharacter(fighter, character);
        takeAbilities(fighter);
        if (ability >= 0)
            giveAbility(fighter, ability);
        EXPECT_EQ(BtlKiBlast_ScaleDamageByAbility(fighter, 1000, kind), damage) << character << ' ' << kind;
    }
}

TEST_F(KiBlasts, CostsAreHalvedAfterTheyWereDoubled)
{
    giveAbility(fighter, kAbilityCheapKiBlasts);
    EXPECT_EQ(BtlKiBlast_ScaleKiByAbility(fighter, 1001), 500);
    giveAbility(fighter, kAbilityDearKiBlasts);
    // The order shows in an odd cost: 1001 doubled and halved is 1001 again, but halved first it
    // would be 500 and then 1000.
    EXPECT_EQ(BtlKiBlast_ScaleKiByAbility(fighter, 1001), 1001);
}

TEST_F(KiBlasts, ABlastThatWasTurnedBelongsToItsNewOwner)
{
    EftKiReq request{};
    request.owner = 1;
    request.record = kChargedKiBlast + 1;
    EftHitRec hit{};
    EXPECT_EQ(BtlKiBlast_GetOfHit(&hit), nullptr);
    hit.blast = &request;
    BtlChar *shooter;
    i32 kind;
    // The owner in the request picks the parameters, and its record picks the blast. Both out
    // arguments may be left out, as in the calls around this one.
    EXPECT_EQ(BtlKiBlast_GetOfHit(&hit, &shooter, &kind), &parameters[1].kiBlasts[2]);
    EXPECT_EQ(shooter, other);
    EXPECT_EQ(kind, 2);

    parameters[1].kiBlasts[2].react = kReactReel;
    EXPECT_EQ(BtlKiBlast_GetReactOfHit(&hit), 5);
    EXPECT_EQ(BtlKiBlast_GetReactDownOfHit(&hit), 5);
    // The ability that counts is that of the blast's owner.
    giveAbility(other, kAbilityStunningKiBlasts);
    EXPECT_EQ(BtlKiBlast_GetReactOfHit(&hit), 23);
    EXPECT_EQ(BtlKiBlast_GetReactDownOfHit(&hit), 27);
    EXPECT_EQ(BtlKiBlast_GetReactOf(other, kKiBlast), 3);
}

} // namespace
