// Fighters who are hurled into what stands on the stage.
#include "stages/breakables/breakables.h"
#include "tests/battle/played_fight.h"

namespace {

TEST_F(PlayedFight, WhoIsBlownAwayBreaksWhatHeMeets)
{
    constexpr i8 kBlowsAway = 17;
    constexpr i32 kRock = 8; // far behind the second fighter
    begin();
    for (BtlAtkRecord &attack : parameters(0).attacks)
        attack.reaction = kBlowsAway;
    standApart(10);
    press(kPadSquare);
    for (i32 i = 0; i < 60 && !BtlStage_IsObjBroken(kRock); i++)
        play(1);
    EXPECT_TRUE(BtlStage_IsObjBroken(kRock));
}

} // namespace
