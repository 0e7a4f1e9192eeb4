/*
 * Puts one enemy at a time nearest to fighter 0 and checks that the choice of target falls on that
 * one.
 */
#include "ai/targets.h"

#include "actions/ids.h"
#include "ai/manager.h"
#include "battle/tag.h"
#include "tests/battle/played_battle.h"

namespace {

class TeamTargets : public PlayedBattle {
protected:
    TeamTargets() : PlayedBattle(kModeDemo, "4") {}
};

TEST_F(TeamTargets, AreTheNearestEnemies)
{
    constexpr i32 kChoices = 90; // frames between them
    run(1);
    fighter(0)->action = kActionNeutral;
    for (i32 near = 0, time = 1; near < TagBattle_Count(); near++) {
        if (TagBattle_Allied(0, near))
            continue;
        for (i32 other = 1; other < TagBattle_Count(); other++)
            fighter(other)->pose.position.x = fighter(0)->pose.position.x + (other == near ? 50.0_r : 1000.0_r);
        // The counter starts at 1, so the choices happen at frames 90, 180 and so on, multiples of
        // the interval.
        gBtlAi->frame = kChoices * time++;
        TagAi_PickTarget(0);
        EXPECT_EQ(TagBattle_Target(0), near);
    }
}

} // namespace
