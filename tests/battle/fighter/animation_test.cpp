/*
 * Switches on a part of the fighter's model and plays two motions: the part stays through one
 * started with `BtlAnim_PlayKeep` and goes with one started by `BtlAnim_Play`.
 */
#include "battle/fighter/animation.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/battle/two_fighters.h"

using MovingFighter = TwoFighters;

TEST_F(MovingFighter, PutsHisWeaponAwayWithTheMotion)
{
    constexpr i32 kStands = 0, kHovers = 38;
    BtlObj *object = BtlObj_Get(0);
    object->flags |= BtlObj::partFlag(2);
    BtlAnim_PlayKeep(fighter, kHovers, 0.0_r);
    EXPECT_TRUE(object->flags & BtlObj::partFlag(2)) << "that motion goes on";
    BtlAnim_Play(fighter, kStands, 0.0_r);
    EXPECT_FALSE(object->flags & BtlObj::partFlag(2));
}
