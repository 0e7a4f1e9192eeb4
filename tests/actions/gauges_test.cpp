/*
 * Steps BtlAct_UpdateGauges and BtlAct_UpdateTimers frame by frame and checks what becomes of ki,
 * blast, health, max power and the counters. The Gauges fixture replaces the animation flags with
 * a table of zeros, so ki doesn't come back until a test sets bits in motions[0]. Tests write
 * their starting values straight into gauge, own and the fighter, then update him. Rates are given
 * by the second, and a second is 30 updates.
 */
#include "actions/gauges.h"

#include "actions/ids.h"
#include "battle/abilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input_build.h"
#include "battle/work.h"
#include "objects/files.h"
#include "tests/battle/two_fighters.h"

#include <algorithm>
#include <vector>

namespace {

class Gauges : public TwoFighters {
protected:
    Gauges()
    {
        gBtlChars->animationFlags = motions;
        fighter->action = kActionNeutral;
    }

    void updateFor(i32 frames)
    {
        for (i32 i = 0; i < frames; i++)
            BtlAct_UpdateGauges(fighter);
    }

    BtlParamBlock &own = parameters[0].parameters;
    BtlGauge &gauge = fighter->members[0].gauge;
    u32 motions[BtlObjFiles::kMotions] = {};
};

TEST_F(Gauges, KiComesBackInRestingMotions)
{
    gauge.ki = 0;
    updateFor(1);
    EXPECT_EQ(gauge.ki, 0);
    motions[0] = kMotionRegainsKi;
    // The 30 frames of a second must add up to the whole rate, with nothing lost to rounding.
    updateFor(30);
    EXPECT_EQ(gauge.ki, own.kiRegenRate);
}

TEST_F(Gauges, AbilitiesChangeWhatASecondGives)
{
    // The numbers are the gains of one second. KiRegen1 makes 3600 of 3000, and KiRegen2 beside it
    // only brings 3900; KiRegen3 adds a flat 20000. The two abilities that lessen blast act one
    // upon the other: half of 30000 is 15000, and four fifths of that are 12000.
    const struct {
        std::vector<i32> abilities;
        i32 ki, blast, health;
    } cases[] = {
        {{}, 3000, 30000, 0},
        {{kAbilityKiRegen1}, 3600, 30000, 0},
        {{kAbilityKiRegen2, kAbilityKiRegen1}, 3900, 30000, 0},
        {{kAbilityKiRegen3}, 23000, 30000, 0},
        {{kAbilityKiRegenExtra, kAbilityKiRegen1}, 3900, 30000, 0},
        {{kAbilityMoreBlastGain}, 3000, 36000, 0},
        {{kAbilityHalfBlastGain}, 3000, 15000, 0},
        {{kAbilityLessBlastGain, kAbilityHalfBlastGain}, 3000, 12000, 0},
        {{kAbilityHeals1}, 3000, 30000, 50},
        {{kAbilityHeals2, kAbilityHeals1}, 3000, 30000, 100},
        {{kAbilityWaterHeals}, 3000, 30000, 0}, // on land
    };
    motions[0] = kMotionRegainsKi | kMotionGainsBlast;
    own.kiRegenRate = 3000;
    own.blastGainRate = 30000;
    gauge.maxBlast = 300000;
    for (const auto &each : cases) {
        // The abilities of the case before must be gone: kAbilityMoreBlastGain left in place would
        // turn the 15000 of the next case into 18000.
        setAbilities(fighter, each.abilities);
        gauge.ki = gauge.blast = 0;
        gauge.health = 15000;
        updateFor(30);
        // The difference of the pointers is the index of the case that failed.
        EXPECT_EQ(gauge.ki, each.ki) << &each - cases;
        EXPECT_EQ(gauge.blast, each.blast) << &each - cases;
        EXPECT_EQ(gauge.health, 15000 + each.health) << &each - cases;
    }
}

TEST_F(Gauges, MashingEndsExhaustionSooner)
{
    const auto framesToRecover = [this] {
        i32 frames = 0;
        gauge.ki = 0;
        BtlChar_SetHeldFlag(fighter, kFlagExhausted);
        // The loop relies on the update to clear the flag once he has recovered.
        for (; BtlChar_TestFlag(fighter, kFlagExhausted); frames++)
            BtlAct_UpdateGauges(fighter);
        return frames;
    };
    motions[0] = kMotionRegainsKi;
    const i32 frames = framesToRecover();
    fighter->input.pressed = kFaceButtons;
    // Mashing makes it four times as fast. Frames are whole, so a quarter that was rounded up can
    // be off by as much as 3 when multiplied by 4.
    EXPECT_NEAR(frames, 4 * framesToRecover(), 3);
}

TEST_F(Gauges, MaxPowerRunsOut)
{
    gauge.maxPower = BtlGauge::kMaxPower;
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    // Two seconds are 60 frames: after 59 the flag still stands, and the next one ends it.
    own.maxPowerTime = 2.0_r;
    updateFor(59);
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagMaxPower));
    updateFor(1);
    EXPECT_FALSE(BtlChar_TestFlag(fighter, kFlagMaxPower));
}

TEST_F(Gauges, RageTakesKiInEachFrame)
{
    gauge.ki = 1000;
    // This drain is by the frame and not by the second: 1000 - 3 * 100 leaves 700.
    fighter->skills.kiDrainPerFrame = 100;
    BtlChar_SetHeldFlag(fighter, kFlagKiDrains);
    updateFor(3);
    EXPECT_EQ(gauge.ki, 700);
}

TEST_F(Gauges, AbilitiesStretchOrShortenMaxPower)
{
    // What one frame takes when max power lasts 20 seconds, or 600 frames. The long one loses a
    // third of what the short one does, cut from 33.3 to 33.
    const struct {
        i32 ability, drain;
    } cases[] = {{kAbilityLongMaxPower, 33}, {kAbilityShortMaxPower, 100}};
    own.maxPowerTime = 20.0_r;
    for (const auto &[ability, drain] : cases) {
        setAbilities(fighter, {ability});
        gauge.maxPower = BtlGauge::kMaxPower;
        BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
        updateFor(1);
        EXPECT_EQ(BtlGauge::kMaxPower - gauge.maxPower, drain);
    }
}

// The reserve heals the bar that it has begun, and never more than it can have.
TEST_F(Gauges, ReserveHealsItsBar)
{
    // A bar is 10000 wide. From 25000 he heals to 30000 and stops there, and at 30000 nothing is
    // left to heal. With 33000 the maximum of 35000 comes before the end of the bar, and one with
    // no health gets none back.
    const struct {
        i32 health, maximum, healed;
    } cases[] = {{25000, 40000, 30000}, {30000, 40000, 30000}, {33000, 35000, 35000}, {0, 40000, 0}};
    fighter->memberCount = 2;
    BtlMember &reserve = fighter->members[1];
    reserve.present = 1;
    for (const auto &member : cases) {
        reserve.gauge.health = member.health;
        reserve.gauge.maxHealth = member.maximum;
        // A whole minute, long enough to show that healing stops at the limit.
        updateFor(60 * 30);
        EXPECT_EQ(reserve.gauge.health, member.healed);
    }
}

TEST_F(Gauges, AbilitiesHelpTheReserve)
{
    // Each ability triples its own gain and leaves the other alone: 100 health and 1000 ki in a
    // second are the ordinary amounts.
    const struct {
        i32 ability, health, ki;
    } cases[] = {{kAbilityReserveHeals, 300, 1000}, {kAbilityReserveKi, 100, 3000}};
    fighter->memberCount = 2;
    BtlMember &reserve = fighter->members[1];
    reserve.present = 1;
    reserve.gauge.maxHealth = 40000;
    reserve.gauge.maxKi = BtlGauge::kMaxKi;
    for (const auto &each : cases) {
        std::ranges::fill(reserve.abilities, 0U);
        // The abilities are bits in words of 32: number 37, for example, would be bit 5 of word 1.
        // They are set on the reserve himself and not on the fighter who is out.
        reserve.abilities[each.ability / 32] = 1U << each.ability % 32;
        reserve.gauge.health = 25000;
        reserve.gauge.ki = 0;
        updateFor(30);
        EXPECT_EQ(reserve.gauge.health, 25000 + each.health);
        EXPECT_EQ(reserve.gauge.ki, each.ki);
    }
}

TEST_F(Gauges, SwitchGaugeFillsInItsTime)
{
    gBattleWork.setup.sides[0].switchOption = 1;
    // Zero seconds must not be divided by; the gauge is then simply full. Over 10 seconds a frame
    // gives 333.3, and the 301st frame makes up for what rounding leaves over. The gauge stops at
    // exactly 100000.
    for (const Real seconds : {10.0_r, 0.0_r}) {
        fighter->switchGauge = 0;
        own.switchGaugeTime = seconds;
        updateFor(301);
        EXPECT_EQ(fighter->switchGauge, 100000);
    }
}

TEST_F(Gauges, MomentumFadesToItsFloor)
{
    fighter->chargeMomentum = 1000;
    fighter->momentumFloor = 500;
    fighter->momentumFloorTimer = 100;
    // Two frames are enough to fall by 500, and the floor holds while its timer runs.
    updateFor(2);
    EXPECT_EQ(fighter->chargeMomentum, 500);
}

// Nothing moves outside the fight and while a scene stops the others.
TEST_F(Gauges, StandStillInScenes)
{
    motions[0] = kMotionRegainsKi;
    for (const i32 flag : {kFlagFreezesAll, kFlagFreezesOthers, kFlagChangesForm}) {
        gauge.ki = 0;
        BtlChar_SetHeldFlag(fighter, flag);
        updateFor(1);
        EXPECT_EQ(gauge.ki, 0) << flag;
        // Without this the next flag would be tested with the former one still set.
        BtlChar_ClearFlag(fighter, flag);
    }
}

class Timers : public Gauges {};

// A frame takes 1 from the stun, or 4 while buttons are mashed: 8, 7, 3. The last step would lead
// to -1 and stops at 0.
TEST_F(Timers, MashingEndsAStunSooner)
{
    motions[0] = kMotionRegainsKi;
    fighter->stunFrames = 8;
    BtlAct_UpdateTimers(fighter);
    EXPECT_EQ(fighter->stunFrames, 7);
    fighter->input.pressed = kFaceButtons;
    BtlAct_UpdateTimers(fighter);
    EXPECT_EQ(fighter->stunFrames, 3);
    BtlAct_UpdateTimers(fighter);
    EXPECT_EQ(fighter->stunFrames, 0);
}

TEST_F(Timers, CountEvasionsInARow)
{
    // Only the start of an evasion counts, so the second 137 changes nothing. Actions 43 and 45
    // neither add to the row nor break it, which lets 140 bring it to 2. The neutral action ends
    // it.
    const struct {
        i32 action, starts, count;
    } steps[] = {{137, 1, 1}, {137, 0, 1}, {43, 1, 1}, {45, 1, 1}, {140, 1, 2}, {kActionNeutral, 1, 0}};
    for (const auto &step : steps) {
        fighter->action = step.action;
        BtlChar_ClearFlag(fighter, kFlagActionStarted);
        if (step.starts)
            BtlChar_SetHeldFlag(fighter, kFlagActionStarted);
        BtlAct_UpdateTimers(fighter);
        EXPECT_EQ(fighter->evadeCount, step.count) << step.action;
    }
}

} // namespace
