/*
 * Checks what a fighter works out about his opponent: how soon they meet, where the other one is,
 * which action he shows and what state he is in. The tests set poses, phases and gauges of the two
 * fixture fighters by hand and play no frames. The last test calls BtlOpp_MirrorFlags twice, since
 * the opponent's state reaches the fighter's flags by that call.
 */
#include "battle/fighter/opponent.h"

#include "tests/battle/two_fighters.h"

namespace {

class Opponent : public TwoFighters {};

TEST_F(Opponent, TheClosingTimeCountsBothMovements)
{
    const Real kNever = 10000000.0_r;
    const struct {
        // 100 apart, 5 against -5 closes 10 a frame, hence 10 frames. The last row gives kNever
        // although the gap shrinks by 4, because the fighter himself backs away.
        Real distance, own, his, time;
    } cases[] = {
        {0.0_r, 5.0_r, 0.0_r, 0.0_r},    {100.0_r, 5.0_r, 0.0_r, 20.0_r},   {100.0_r, 5.0_r, -5.0_r, 10.0_r},
        {100.0_r, 5.0_r, 6.0_r, kNever}, {100.0_r, -5.0_r, -9.0_r, kNever},
    };
    for (const auto &chase : cases) {
        other->pose.position.z = chase.distance;
        fighter->pose.frameMovement.z = chase.own;
        other->pose.frameMovement.z = chase.his;
        EXPECT_NEAR(float(BtlOpp_GetClosingTime(fighter)), float(chase.time), 0.001) << &chase - cases;
    }
}

TEST_F(Opponent, AtTheSameSpotThereIsNoDirection)
{
    EXPECT_EQ(BtlOpp_GetYaw(fighter), 0.0_r);
    EXPECT_EQ(BtlOpp_GetPitch(fighter), 0.0_r);
    other->pose.position = {10.0_r, -10.0_r, 0.0_r, 1.0_r}; // up and to his left
    EXPECT_NEAR(float(BtlOpp_GetYaw(fighter)), 1.5708, 0.001);
    EXPECT_NEAR(float(BtlOpp_GetPitch(fighter)), 0.7854, 0.001);
}

TEST_F(Opponent, HisActionIsSeenAfterBothHaveActed)
{
    other->prevAction = 11;
    other->action = 68;
    fighter->flags.phase = kPhaseAction;
    other->flags.phase = kPhasePartner;
    // The other is a phase ahead, so his 68 is withheld and the previous 11 is seen.
    EXPECT_EQ(BtlOpp_GetSeenAction(fighter), 11);
    fighter->flags.phase = kPhasePartner;
    EXPECT_EQ(BtlOpp_GetSeenAction(fighter), 68);
}

TEST_F(Opponent, HisSituationIsRenewedInEveryFrame)
{
    BtlChar_SetHeldFlag(other, kFlagVanished);
    BtlOpp_MirrorFlags(fighter);
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagTargetAway));
    BtlChar_ClearFlag(other, kFlagVanished);
    other->members[0].gauge.health = 0;
    BtlOpp_MirrorFlags(fighter);
    EXPECT_FALSE(BtlChar_TestFlag(fighter, kFlagTargetAway));
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagTargetKnockedOut));
}

} // namespace
