// What his actions cost a player: ki, blast stock, max power and health.
#include "actions/action.h"
#include "tests/battle/played_fight.h"

#include <algorithm>
#include <initializer_list>

namespace {

constexpr u32 kDash = kPadCross, kGuard = kPadCircle, kBlast = kPadTriangle, kCharge = kPadL2, kTransform = kPadR3;
constexpr i32 kStock = BtlGauge::kBlastStock;

// The first player's. No ki comes back by itself.
class Costs : public PlayedFight {
protected:
    // Sets `own`, which points nowhere before, so each test calls this first. With both rates at
    // zero, what is missing from a gauge later on is the price of the action.
    void begin(const Rules &rules = {})
    {
        PlayedFight::begin(rules);
        own = &parameters(0);
        own->parameters.kiRegenRate = own->parameters.blastGainRate = 0;
        standApart(200);
        play(30);
    }

    // The flag and its gauge change together: on with a full gauge, off with an empty one. One
    // without the other would be a state of half a max power.
    void setMaxPower(bool isOn)
    {
        BtlChar_HoldFlag(fighter(0), kFlagMaxPower, isOn);
        gauge(0).maxPower = isOn ? BtlGauge::kMaxPower : 0;
    }

    // Returns the action that follows, and waits for its end.
    i32 act(const Pad &pad, i32 frames = 2)
    {
        // The blows of earlier rows add up within one fight, so the opponent gets full health back
        // before he can fall.
        gauge(1).health = gauge(1).maxHealth;
        play(frames, pad);
        // With the buttons up again, the press has time to become an action before it is read. The
        // charged ki blast, held for 20 frames, is read after its release too.
        play(3);
        const i32 action = fighter(0)->action;
        EXPECT_GE(playUntil(kActionNeutral), 0);
        return action;
    }

    BtlParamPack *own;
};

TEST_F(Costs, AttacksAndSkillsTakeTheirPrice)
{
    // Prices are tested at their edges: 2000 ki pays for a ki blast and 1999 doesn't. Max power
    // makes the plain blast free, but a technique still takes 50000 - 40000 = 10000. The second
    // skill takes two stocks, 250000 - 200000 = 50000, and gives 50000 ki.
    const struct {
        const char *name;
        u32 pressed;
        i32 frames;
        bool atMaxPower;
        i32 ki, blast; // before
        i32 action;    // neutral: he can't
        i32 kiLeft, blastLeft;
    } cases[] = {
        {"ki blast", kBlast, 2, false, 2000, 0, kActionKiBlast, 0, 0},
        {"ki blast without ki", kBlast, 2, false, 1999, 0, kActionNeutral, 1999, 0},
        {"ki blast at max power", kBlast, 2, true, 50000, 0, kActionKiBlast, 50000, 0},
        {"charged ki blast", kBlast, 20, false, 50000, 0, kActionChargedKiBlast, 45000, 0},
        {"technique", kCharge | kBlast, 2, false, 50000, 0, kActionBeam, 10000, 0},
        {"technique without ki", kCharge | kBlast, 2, false, 39999, 0, kActionNeutral, 39999, 0},
        {"technique at max power", kCharge | kBlast, 2, true, 50000, 0, kActionBeam, 10000, 0},
        {"ultimate", kCharge | kBlast | kPadDown, 2, false, 100000, 0, kActionNeutral, 100000, 0},
        {"ultimate at max power", kCharge | kBlast | kPadDown, 2, true, 100000, 0, kActionUltimateStart, 40000, 0},
        {"skill", kCharge | kGuard, 2, false, 50000, 250000, kActionSkill, 50000, 150000},
        {"skill without stock", kCharge | kGuard, 2, false, 50000, kStock - 1, kActionNeutral, 50000, kStock - 1},
        {"second skill", kCharge | kGuard | kPadUp, 2, false, 50000, 250000, kActionSkill + 1, 100000, 50000},
    };
    begin();
    // Kind 0 is the plain blast and costs 2000. The others cost 5000, which the charged row shows
    // as 50000 - 5000 = 45000.
    for (i32 kind = 0; kind < BtlKiBlastRecord::kCount; kind++)
        own->kiBlasts[kind].kiCost = kind ? 5000 : 2000;
    // In the order of the slots: the technique without a direction, the one the rows don't use,
    // and the ultimate, which leaves 100000 - 60000 = 40000.
    std::ranges::copy(std::initializer_list<i32>{40000, 50000, 60000}, own->techniques.kiCost);
    // Counted in whole stocks, not in points of the blast gauge.
    std::ranges::copy(std::initializer_list<i8>{1, 2}, own->skills.blastCost);
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        setMaxPower(each.atMaxPower);
        gauge(0).ki = each.ki;
        gauge(0).blast = each.blast;
        EXPECT_EQ(act(each.pressed, each.frames), each.action);
        EXPECT_EQ(gauge(0).ki, each.kiLeft);
        EXPECT_NEAR(gauge(0).blast, each.blastLeft, 2000); // it always grows a little
        // Max power must not reach into the next row, where it would make blasts free and let
        // ultimates begin.
        setMaxPower(false);
        play(60);
    }
}

TEST_F(Costs, TechniquesNeedAPause)
{
    begin();
    // The pause outlasts the beam, so the second try right after it fails. Another 60 frames are
    // enough for the third.
    own->techniques.cooldown[0] = 2.0_r;
    for (const bool begins : {true, false, true}) {
        // Ki is full at each try, so only the pause can be the reason for a refusal.
        gauge(0).ki = BtlGauge::kMaxKi;
        EXPECT_EQ(act(kCharge | kBlast), begins ? kActionBeam : kActionNeutral);
        if (!begins)
            play(60);
    }
}

TEST_F(Costs, ASacrificeIsMadeOnce)
{
    begin();
    own->techniques.flags[0] |= BtlSuperBlock::kSacrifice;
    // Both tries are in one fight and start with full ki and the same health. The 60 frames
    // between them leave the earlier sacrifice as the reason why the second is refused and his
    // health stays at 40000.
    for (const bool begins : {true, false}) {
        gauge(0).ki = BtlGauge::kMaxKi;
        gauge(0).health = 40000;
        EXPECT_EQ(act(kCharge | kBlast), begins ? kActionBeam : kActionNeutral);
        EXPECT_EQ(gauge(0).health, begins ? 1 : 40000);
        play(60);
    }
}

// 30000 ki in a second, then the 30000 of max power in two.
TEST_F(Costs, ChargingGivesKiAndMaxPowerForAStock)
{
    begin();
    // The battle counts 30 frames a second, so this gives 30000 / 30 = 1000 ki a frame. Max power
    // grows by 30000 / (2 * 30) = 500 a frame.
    own->parameters.chargeRate = 30000;
    own->parameters.maxPowerChargeTime = 2.0_r;
    gauge(0).ki = 0;
    gauge(0).blast = 0;
    // Charging takes some frames to begin. The loop stops at the first gain, so that the 99 frames
    // after it end exactly at 100000.
    for (i32 i = 0; i < 60 && gauge(0).ki == 0; i++)
        play(1, kCharge);
    EXPECT_EQ(gauge(0).ki, 1000);
    play(99, kCharge);
    EXPECT_EQ(gauge(0).ki, 100000);
    play(30, kCharge);
    EXPECT_EQ(gauge(0).maxPower, 0) << "without a stock";

    // Two stocks, so that the one left at the end shows that just one was taken.
    gauge(0).blast = 2 * kStock;
    play(59, kCharge);
    // At 29500 of 30000 he has paid nothing yet. The stock goes with the last frame, when max
    // power begins.
    EXPECT_EQ(gauge(0).maxPower, 59 * 500);
    EXPECT_EQ(gauge(0).blast, 2 * kStock);
    play(1, kCharge);
    EXPECT_TRUE(BtlChar_TestFlag(fighter(0), kFlagMaxPower));
    EXPECT_EQ(gauge(0).blast, kStock);
}

TEST_F(Costs, FastDashesCostKiUntilThereIsNone)
{
    // The buttons are tapped, released and pressed again, and `held` stays down during the dash.
    // `cost` is the price of one frame: 6000 / 30 = 200 for the free dash.
    const struct {
        const char *name;
        u32 tapped, pressed, held;
        i32 action, cost;
    } cases[] = {
        {"to the target", kCharge, kCharge | kDash, 0, kActionHomingDash, 100},
        {"freely", kCharge, kCharge | kDash | kPadUp, kPadUp, kActionFreeDash, 200},
        {"up", kPadR1, kPadR1, kPadR1, kActionFastAscend, 300},
        {"down", kPadR2, kPadR2, kPadR2, kActionFastDescend, 300},
    };
    begin();
    // Rising and sinking share the third price, 9000 / 30 = 300. The fourth would show as 400,
    // which no row expects.
    std::ranges::copy(std::initializer_list<i32>{3000, 6000, 9000, 12000}, own->moves.kiCost);
    std::ranges::fill(own->moves.speed, 40.0_r);
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        standApart(400);
        play(30, kPadR1); // high enough to sink
        play(10);
        gauge(0).ki = 90000;
        play(2, each.tapped);
        play(2);
        play(2, each.pressed);
        // The first loss of ki tells that the dash has begun. Its start-up frames would otherwise
        // spoil the count below.
        for (i32 i = 0; i < 60 && gauge(0).ki == 90000; i++)
            play(1, each.held);
        EXPECT_EQ(fighter(0)->action, each.action);
        // Enough for ten frames. Nine of them leave the price of one, and he still dashes; the
        // tenth empties the gauge.
        gauge(0).ki = 10 * each.cost;
        play(9, each.held);
        EXPECT_EQ(gauge(0).ki, each.cost);
        EXPECT_EQ(fighter(0)->action, each.action);
        EXPECT_GE(playUntil(kActionNeutral, {}, 60), 0);
        EXPECT_EQ(gauge(0).ki, 0);
    }
}

TEST_F(Costs, TransformingTakesKiOrMaxPower)
{
    constexpr i32 kCaptain = 32;
    // A cost of 3 is 60000 ki, so 59999 is too little. At max power the ki stays, and 18000 of the
    // 30000 max power are taken instead, which leaves 12000.
    const struct {
        bool atMaxPower;
        i32 ki, action, kiLeft, maxPowerLeft;
    } cases[] = {
        {false, 59999, kActionNeutral, 59999, 0},
        {false, 60000, kActionTransform, 0, 0},
        {true, 70000, kActionTransform, 70000, 12000},
    };
    for (const auto &each : cases) {
        // A new fight for each row, since after a transformation he is no longer the sailor whom
        // the next row expects.
        begin();
        own->parameters.transformTarget[0] = kCaptain;
        own->parameters.transformCost[0] = 3;
        setMaxPower(each.atMaxPower);
        gauge(0).ki = each.ki;
        gauge(0).health = 12345;
        EXPECT_EQ(act(kTransform), each.action);
        EXPECT_EQ(BtlMember_GetChara(fighter(0)), each.action == kActionTransform ? kCaptain : kSailor);
        EXPECT_NEAR(gauge(0).ki, each.kiLeft, 500); // the captain recovers already
        EXPECT_NEAR(gauge(0).maxPower, each.maxPowerLeft, 500);
        EXPECT_EQ(gauge(0).health, 12345);
    }
}

TEST_F(Costs, FusingTakesBlastStock)
{
    constexpr i32 kBaker = 114, kMiller = 73;
    // The partner has to be in the team: the baker stands behind the cook, and the two become the
    // miller.
    begin({.first = {kCook, kBaker}});
    own->parameters.fusionTarget[0] = kMiller;
    own->parameters.fusionPartner[0][0] = kBaker;
    // In stocks: two of the three go, and about one is left.
    own->parameters.fusionCost[0] = 2;
    own->parameters.fusionKind[0] = 1;
    gauge(0).blast = 3 * kStock;
    EXPECT_EQ(act(kTransform | kPadLeft, 16), kActionFusion);
    EXPECT_EQ(fighter(0)->formRequest.extra, kBaker) << "who dances with him";
    EXPECT_EQ(BtlMember_GetChara(fighter(0)), kMiller);
    EXPECT_NEAR(gauge(0).blast, kStock, 2000);
}

// Their situations are rare, so they are asked for directly.
TEST_F(Costs, OtherMovesTakeTheirPrice)
{
    // `ki` is taken once and `kiOfFrame` in each frame that the move lasts. The prices of the
    // vanishes and of breaking free aren't set by this test; the others follow from the parameters
    // below.
    const struct {
        const char *name;
        i32 before, action;
        u32 held;
        i32 ki, kiOfFrame, health;
    } cases[] = {
        {"vanishes out of a rush", kActionRush, kActionVanishLeft, 0, 10000, 0, 0},
        {"vanishes behind the target", kActionNeutral, kActionVanishBehind, 0, 20000, 0, 0},
        {"recovers from a fall", kActionNeutral, kActionRecoverGround, 0, 7000, 0, 0},
        {"breaks free", kActionNeutral, kActionBurst, 0, 0, 0, 8000},
        {"waits for a blow to answer", kActionNeutral, kActionCounterStance, kGuard, 0, 300, 0},
        {"dashes into a smash", kActionNeutral, kActionDashSmashAhead, kPadSquare, 0, 100, 0},
    };
    begin();
    own->parameters.recoverKiCost = 7000;
    // 9000 / 30 = 300 a frame for the stance, and 3000 / 30 = 100 for the dash into a smash.
    own->parameters.kiDrainRate = 9000;
    own->moves.kiCost[0] = 3000;
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        standApart(200);
        gauge(0).health = 40000;
        gauge(0).ki = 60000;
        // One frame in the earlier action comes first, because the way he vanishes out of a rush
        // has another price than the one from a neutral stand.
        BtlAct_Request(fighter(0), each.before);
        play(1, each.held);
        BtlAct_Request(fighter(0), each.action);
        play(5, each.held);
        // How many of the five frames have cost something isn't fixed, so moves with a running
        // price are measured from here, over three frames: 900 ki for the stance.
        const i32 ki = gauge(0).ki;
        if (!each.kiOfFrame) {
            EXPECT_EQ(ki, 60000 - each.ki);
        }
        play(3, each.held);
        EXPECT_EQ(gauge(0).ki, ki - 3 * each.kiOfFrame);
        EXPECT_EQ(gauge(0).health, 40000 - each.health);
        // The next row needs him neutral, so the test stops here if he doesn't get there.
        ASSERT_GE(playUntil(kActionNeutral), 0);
    }
}

TEST_F(Costs, TauntsTakeLessEachTime)
{
    // One fight for both taunts, since the count of them has to last. The first gives 50000 and
    // takes 40000 ki; the second gives 25000 and takes 20000.
    begin();
    for (const i32 time : {1, 2}) {
        gauge(0).blast = 0;
        gauge(1).ki = 90000;
        EXPECT_EQ(act(kPadL1 | kGuard), kActionStealGauge);
        EXPECT_NEAR(gauge(0).blast, 50000 / time, 2000);
        EXPECT_EQ(gauge(1).ki, 90000 - 40000 / time);
    }
}

} // namespace
