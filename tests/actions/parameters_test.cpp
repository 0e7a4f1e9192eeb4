/*
 * Checks how values from a parameter pack become the numbers the fight works with. A test changes
 * the pack, the character, the costume or the abilities and reads the result through a getter.
 * Many rates are given per second and come out per frame, at 30 frames a second, and several
 * results are held to a lowest or highest value. The first test guards the layout of the pack
 * itself, on which the others rest.
 */
#include "actions/parameters.h"

#include "battle/abilities.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/battle/two_fighters.h"

#include <cstddef>

namespace {

class Parameters : public TwoFighters {
protected:
    // These refer to the fixture's own data, so a write through them changes what the getters
    // read, as long as the fighter still uses this pack.
    BtlParamBlock &block = parameters[0].parameters;
    BtlMoveParams &moves = parameters[0].moves;
    BtlMember &member = fighter->members[0];
};

TEST_F(Parameters, LieWhereTheDiscHasThem)
{
    // A field that is added or resized moves those behind it. The moves, for example, take 9664 -
    // 9472 = 192 bytes, so a larger BtlMoveParams would push talks and the blocks after it out of
    // place.
    const struct {
        std::size_t offset, expected;
    } fields[] = {
        {offsetof(BtlParamPack, attacks), 256},
        {offsetof(BtlParamPack, kiBlasts), 8768},
        {offsetof(BtlParamPack, moves), 9472},
        {offsetof(BtlParamPack, talks), 9664},
        {offsetof(BtlParamPack, techniques), 10704},
        {offsetof(BtlParamPack, skills), 11344},
        {offsetof(BtlParamPack, computer), 11600},
        {offsetof(BtlParamPack, cuts), 12112},
        {offsetof(BtlParamBlock, kiRegenLimit), 40},
        {offsetof(BtlParamBlock, searchType), 88},
        {offsetof(BtlParamBlock, poweredDashChain), 112},
        {offsetof(BtlParamBlock, rushOption), 132},
        {offsetof(BtlParamBlock, transformTarget), 152},
        {offsetof(BtlParamBlock, fusionPartner), 186},
        {offsetof(BtlParamBlock, transformCostume), 212},
        {offsetof(BtlMoveParams, kiCost), 100},
        {offsetof(BtlMoveParams, turnMax), 144},
        {offsetof(BtlAtkRecord, pushOnHit), 18},
        {offsetof(BtlAtkRecord, reactionSub), 32},
        {offsetof(BtlAtkRecord, armourBreak), 44},
        {offsetof(BtlKiBlastRecord, react), 36},
        {offsetof(BtlSuperBlock, shotSpeed), 84},
        {offsetof(BtlSuperBlock, extraByte), 144},
        {offsetof(BtlSuperBlock, streakAngles), 212},
        {offsetof(BtlSuperBlock, shotKind), 312},
        {offsetof(BtlSuperBlock, hitSound), 339},
        {offsetof(BtlSuperBlock, oppKind), 357},
        {offsetof(BtlSuperBlock, damage), 388},
        {offsetof(BtlSuperBlock, throwCostume), 520},
        {offsetof(BtlSuperBlock, finishCutStart), 556},
        {offsetof(BtlSkillBlock, hitDirKind), 98},
        {offsetof(BtlSkillBlock, hitPush), 116},
        {offsetof(BtlSkillBlock, blastCost), 148},
        {offsetof(BtlSkillBlock, momentumFloor), 192},
    };
    for (const auto &field : fields)
        EXPECT_EQ(field.offset, field.expected);
}

TEST_F(Parameters, KiBlastsMayFlyByBalanceAndAbility)
{
    // An ability takes its number off the pack's count, but a count above zero stays at 1 or more:
    // 2 - 3 gives 1. Zero and below are not raised. Character 4 does not go by the 0 in the pack.
    const struct {
        i32 character, own, ability, count;
    } cases[] = {
        {0, 5, -1, 5},
        {0, 5, kAbilityFewerKiBlasts2, 3},
        {0, 2, kAbilityFewerKiBlasts3, 1},
        {0, 0, kAbilityFewerKiBlasts3, -3}, // he shoots none
        {0, -1, -1, -1},
        {4, 0, kAbilityFewerKiBlasts1, 5},
    };
    for (const auto &[character, own, ability, count] : cases) {
        setCharacter(fighter, character);
        block.blastStock = static_cast<i16>(own);
        takeAbilities(fighter);
        if (ability >= 0)
            giveAbility(fighter, ability);
        EXPECT_EQ(BtlParam_GetMaxKiBlasts(fighter), count) << character << ' ' << own << ' ' << ability;
    }
}

TEST_F(Parameters, KiRegeneratesUpToAFullGaugeAtMost)
{
    EXPECT_EQ(BtlParam_GetKiRegenLimit(fighter), 40000);
    giveAbility(fighter, kAbilityKiRegenLimit2);
    EXPECT_EQ(BtlParam_GetKiRegenLimit(fighter), 80000);
    // Both abilities are held by now; together they stop at 100000, the full gauge.
    giveAbility(fighter, kAbilityKiRegenLimit3);
    EXPECT_EQ(BtlParam_GetKiRegenLimit(fighter), 100000);

    EXPECT_EQ(BtlParam_GetKiRegenRate(fighter), 100);
    // Spread over 30 frames 29 is less than 1 and is cut to 0. Character 64 gets 125 whatever the
    // pack says.
    block.kiRegenRate = 29;
    EXPECT_EQ(BtlParam_GetKiRegenRate(fighter), 0);
    setCharacter(fighter, 64);
    EXPECT_EQ(BtlParam_GetKiRegenRate(fighter), 125);
}

TEST_F(Parameters, ChargingGivesAtLeastALittle)
{
    EXPECT_EQ(BtlParam_GetChargeRate(fighter), 666);
    giveAbility(fighter, kAbilitySlowCharge1);
    // The rate per frame is cut to a whole number first: 666 x 0.8 = 532.8, so 532.
    EXPECT_EQ(BtlParam_GetChargeRate(fighter), 532);
    giveAbility(fighter, kAbilitySlowCharge3);
    giveAbility(fighter, kAbilityFastCharge);
    EXPECT_EQ(BtlParam_GetChargeRate(fighter), 332);
    // Over 30 frames this takes off 500, more than the 332 that are left, so the lowest rate of
    // 200 holds.
    fighter->chargeBonus = -15000;
    EXPECT_EQ(BtlParam_GetChargeRate(fighter), 200);
}

TEST_F(Parameters, BlastGainIsDampedForOneCharacter)
{
    block.blastGainRate = 30000;
    EXPECT_EQ(BtlParam_GetBlastGainRate(fighter), 1000);
    setCharacter(fighter, 19);
    EXPECT_EQ(BtlParam_GetBlastGainRate(fighter), 323); // 1000 x 100000 / 310000, rounded
    // Even with nothing in the pack this character gains a little. The 19 below is a rate, the one
    // above a character's number.
    block.blastGainRate = 0;
    EXPECT_EQ(BtlParam_GetBlastGainRate(fighter), 19);
}

TEST_F(Parameters, MaxPowerMayTakeNoTimeAtAll)
{
    EXPECT_EQ(BtlParam_GetMaxPowerGain(fighter), 500);
    EXPECT_EQ(BtlParam_GetMaxPowerDrain(fighter), 50);
    // A time of 0 gives the whole 30000 in one frame. At the rates above the same amount takes 60
    // frames to fill and 600 to drain.
    block.maxPowerChargeTime = block.maxPowerTime = {};
    EXPECT_EQ(BtlParam_GetMaxPowerGain(fighter), 30000);
    EXPECT_EQ(BtlParam_GetMaxPowerDrain(fighter), 30000);
}

TEST_F(Parameters, SomeTransformIntoWhatTheDiscDoesNotKnow)
{
    constexpr i32 kSmallHealth = 12000;
    // Character 3 has two more targets while his health is from 1 to 12000; at 12001 or at 0 the
    // slot leads nowhere, shown by 255 with no cost or kind. From 64 and 220 the way back to 3 is
    // free. Characters 76 and 151 may keep their number and change in kind, depending on the
    // costume; 151 in costume 2 gets the same 32 as the first row.
    const struct {
        i32 character, slot, health, costume, target, cost, kind;
    } cases[] = {
        {0, 0, 40000, 0, 32, 60000, 1},
        {3, 2, kSmallHealth, 0, 220, 60000, 1},
        {3, 3, kSmallHealth, 0, 64, 60000, 1},
        {3, 2, kSmallHealth + 1, 0, 255, 0, 0},
        {3, 2, 0, 0, 255, 0, 0},
        {64, 0, 40000, 0, 3, 0, 0},
        {220, 3, 40000, 0, 3, 0, 0},
        {76, 0, 40000, 1, 76, 60000, 10},
        {151, 0, 40000, 0, 151, 60000, 8},
        {151, 0, 40000, 2, 32, 60000, 1},
    };
    for (const auto &[character, slot, health, costume, target, cost, kind] : cases) {
        setCharacter(fighter, character);
        member.gauge.health = health;
        member.costume = costume;
        EXPECT_EQ(BtlParam_GetSlotId(fighter, slot), target) << character << ' ' << slot;
        EXPECT_EQ(BtlParam_GetSlotCost(fighter, slot), cost) << character << ' ' << slot;
        EXPECT_EQ(BtlParam_GetSlotKind(fighter, slot), kind) << character << ' ' << slot;
    }
}

TEST_F(Parameters, AnotherLookSearchesDifferently)
{
    // A variant turns type 2 into 7 and 4 into 8; the other types shown stay as they are. The pack
    // has a type per costume, hence index 1 for costume 1.
    const struct {
        i8 own;
        i32 variant, effective;
    } cases[] = {{0, 1, 0}, {2, 0, 2}, {2, 1, 7}, {4, 1, 8}, {9, 1, 9}, {11, 0, 11}};
    for (const auto &search : cases) {
        block.searchType[1] = search.own;
        member.costume = 1;
        member.gauge.variant = search.variant;
        // As an i8 the type would be printed as a character, not as a number.
        EXPECT_EQ(BtlParam_GetType(fighter), search.effective) << i32{search.own};
    }
    // A type past the table must give a range of zero instead of a read beyond its end.
    block.searchType[1] = 100; // no row
    EXPECT_EQ(BtlParam_GetSearchRange(fighter), Real{});
}

TEST_F(Parameters, SpeedsAreInUnitsPerFrame)
{
    moves.speed[0] = moves.speed[4] = 10.0_r;
    fighter->pose.dashBoost = 2.0_r;
    // The 10 is in km/h and comes out as 10 / 10.8, about 0.926 a frame. The boost doubles speed 4
    // but leaves speed 0 alone.
    EXPECT_EQ(BtlMoveParam_GetSpeed(fighter, 0).bits(), 0x3F6D0979u);
    EXPECT_EQ(BtlMoveParam_GetSpeed(fighter, 4).bits(), 0x3FED0979u);
    moves.speed[0] = 5000.0_r;
    // The 5000 is held to 400, and 400 / 10.8 is about 37.04.
    EXPECT_EQ(BtlMoveParam_GetSpeed(fighter, 0).bits(), 0x421425ECu); // 400 km/h

    moves.kiCost[0] = moves.kiCost[3] = 3000;
    giveAbility(fighter, kAbilityFreeDash);
    giveAbility(fighter, kAbilityCheapCircleDash);
    EXPECT_EQ(BtlMoveParam_GetKiCost(fighter, 0), 0);
    // Per frame 3000 is 100, and the ability halves it.
    EXPECT_EQ(BtlMoveParam_GetKiCost(fighter, 3), 50);
}

TEST_F(Parameters, AFighterWithoutAPackCanBeBeatenButNotHang)
{
    const BtlParamPack *pack = BtlParam_GetEmptyPack(9);
    // From here on the fighter reads the empty pack, so block and moves no longer reach him.
    BtlObj_Get(0)->files.parameters = &pack->parameters;
    BtlObj_Get(0)->files.moves = &pack->moves;
    EXPECT_EQ(BtlParam_CountSlots(fighter), 0);
    EXPECT_EQ(BtlParam_GetFusionTarget(fighter, 0), BtlParamBlock::kNobody);
    EXPECT_EQ(BtlParam_GetDamageTakenScale(fighter), 1.0_r);
    // A rate of zero would leave a smash charging without end.
    EXPECT_GT(BtlParam_GetSmashChargeRate(fighter), Real{});
    EXPECT_EQ(BtlParam_GetMaxPowerDrain(fighter), 30000);
}

} // namespace
