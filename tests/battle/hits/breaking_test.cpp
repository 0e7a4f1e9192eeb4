// Fighters who are hurled into what stands on the stage.
#include "battle/fighter.h"
#include "battle/hits/responses.h"
#include "objects/object.h"
#include "stages/breakables/breakables.h"
#include "tests/battle/played_fight.h"
#include "tests/battle/two_fighters.h"

namespace {

TEST_F(PlayedFight, WhoIsBlownAwayBreaksWhatHeMeets)
{
    constexpr i8 kBlowsAway = 17;
    constexpr i32 kRock = 8; // far behind the second fighter
    begin();
    // Every blow gets the reaction, so the press below hurls him whichever one it brings out.
    for (BtlAtkRecord &attack : parameters(0).attacks)
        attack.reaction = kBlowsAway;
    standApart(10);
    press(kPadSquare);
    // Ends as soon as the rock breaks, so 60 frames are a limit and not a wait.
    for (i32 i = 0; i < 60 && !BtlStage_IsObjBroken(kRock); i++)
        play(1);
    EXPECT_TRUE(BtlStage_IsObjBroken(kRock));
}

TEST_F(TwoFighters, FloorsHurtWhoIsHurledThroughThem)
{
    // The damages add up, 200 + 600 + 1000 = 1800, and count just for a fighter who is hurled.
    const struct {
        bool isHurled;
        u32 contact;
        i32 damage;
    } cases[] = {
        {true, BtlCharWork::kBrokeLight, 200},
        {true, BtlCharWork::kBrokeMiddle, 600},
        {true, BtlCharWork::kBrokeHeavy, 1000},
        {true, BtlCharWork::kBrokeLight | BtlCharWork::kBrokeMiddle | BtlCharWork::kBrokeHeavy, 1800},
        {false, BtlCharWork::kBrokeHeavy, 0},
    };
    // A reference, so it shows the health after the call, while the copy taken in the loop keeps
    // the one before. Health isn't refilled between rows.
    const BtlGauge &gauge = fighter->members[0].gauge;
    for (const auto &[isHurled, contact, damage] : cases) {
        SCOPED_TRACE(contact);
        const i32 health = gauge.health;
        fighter->combo = {}; // a long one would hurt less
        // Cleared first, or the flag of the row before would reach the last row, where nobody is
        // hurled.
        BtlChar_ClearFlag(fighter, kFlagImpactBreaksStage);
        if (isHurled)
            BtlChar_SetFlag(fighter, kFlagImpactBreaksStage);
        BtlChar_GetObj(fighter)->work->contact = BtlCharWork::kBrokeObject | contact;
        BtlColl_UpdateGround(fighter);
        EXPECT_EQ(health - gauge.health, damage);
    }
}

} // namespace
