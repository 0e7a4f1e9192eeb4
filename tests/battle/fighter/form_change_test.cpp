/*
 * Sets up a request, gives the fighter the action that waits for a model and reports the model as
 * loaded. The action then decides whether he transforms, fuses or changes with a team member, and
 * the tests check what becomes of health, stock, levels and max power.
 */
#include "battle/fighter/table.h"

#include "battle/abilities.h"
#include "tests/battle/two_fighters.h"

namespace {

enum Action : i32 { kTransforms = 236, kFuses = 241, kChangesMember = 243 };

class FormChange : public TwoFighters {
protected:
    FormChange()
    {
        fighter->formRequest.chara = 7;
        fighter->formRequest.costume = 1;
        fighter->formRequest.partner = 1;
    }

    void load(Action action)
    {
        // The action has to be set first, since the loaded model alone doesn't say what it is for.
        fighter->action = action;
        BtlChars_OnModelLoaded(0);
    }

    BtlMember *member = BtlMember_GetActive(fighter);
    BtlGauge *gauge = &member->gauge;
};

TEST_F(FormChange, ATransformationKeepsTheShareOfHealth)
{
    BtlGaugeRow rows[250]{};
    rows[7] = {20000, 0, 0, 2};
    rows[43] = {90000, 0, 0, 2};
    gBtlChars->gaugeRows = rows;
    // Into 7 he keeps his share: 10000 of 40000 become 5000 of 20000. Into and out of 43 it is
    // 10000 more or less: 10000 becomes 20000, and 15000 becomes 5000. Nobody falls by changing,
    // so 5000 - 10000 ends at 1.
    const struct {
        i32 from, to, before, after;
    } cases[] = {
        {0, 7, 10000, 5000},  {0, 7, 1, 1},     {0, 43, 10000, 20000}, // the large form has a bar more
        {43, 7, 15000, 5000}, {43, 7, 5000, 1},
    };
    for (const auto &change : cases) {
        member->character = change.from;
        gauge->health = change.before;
        // Set again for each row, because the change before has replaced it.
        gauge->maxHealth = 40000;
        gauge->blast = 300000;
        fighter->formRequest.chara = change.to;
        load(kTransforms);
        EXPECT_EQ(gauge->health, change.after) << &change - cases;
        EXPECT_EQ(gauge->blast, 200000);
        EXPECT_EQ(member->character, change.to);
    }
    EXPECT_EQ(gauge->maxHealth, 20000);
}

TEST_F(FormChange, AFusionIsTheSumOfBoth)
{
    BtlMember *partner = BtlMember_Get(fighter, 1);
    partner->present = 1;
    partner->gauge.health = 20000;
    partner->gauge.maxHealth = 30000;
    partner->abilities[3] = 5;
    // Levels are added but kept between -20 and 40: 30 + 30 gives 40, and -15 - 15 gives -20.
    member->statLevels[0] = partner->statLevels[0] = 30;
    member->statLevels[1] = partner->statLevels[1] = -15;
    parameters[0].parameters.transformOptions = 8;

    load(kFuses);
    EXPECT_EQ(gauge->health, 60000);
    EXPECT_EQ(gauge->maxHealth, 70000);
    EXPECT_EQ(member->statLevels[0], 40);
    EXPECT_EQ(member->statLevels[1], -20);
    EXPECT_EQ(member->abilities[3], 5u);
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagMaxPower));
    EXPECT_FALSE(partner->present || partner->gauge.health);

    // Loading the parameters anew must not bring back the maximum of one fighter alone.
    BtlMember_LoadParams(fighter, 0, 0, 100.0_r, 0);
    EXPECT_EQ(gauge->maxHealth, 70000);
}

TEST_F(FormChange, TheNextMemberComesInAsHisItemsSay)
{
    // Abilities are bits in words of 32, so numbers from 64 on are in the third word.
    constexpr u32 kPowered = u32{1} << (kAbilityEntersAtMaxPower - 64);
    fighter->memberCount = 2;
    fighter->members[1].gauge.health = 100;
    fighter->switchRequest.member = 1;
    fighter->members[1].abilities[2] = kPowered;
    fighter->switchGauge = 1000;
    load(kChangesMember);
    EXPECT_EQ(fighter->switchGauge, 0) << "it fills anew before the next change";
    EXPECT_EQ(fighter->activeMember, 1);
    EXPECT_EQ(fighter->switchTarget, 0);
    EXPECT_EQ(fighter->members[1].gauge.maxPower, BtlGauge::kMaxPower);

    // The first member lacks the ability, so the max power of the one who leaves must not stay
    // with him.
    fighter->switchRequest.member = 0;
    load(kChangesMember);
    EXPECT_FALSE(BtlChar_TestFlag(fighter, kFlagMaxPower));
}

} // namespace
