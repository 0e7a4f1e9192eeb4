/*
 * Follows the root of a motion into the place and heading of a fighter. place() puts him at x 100,
 * where his motion begins; step() then writes the pose to the object, moves the root node,
 * rebuilds the matrices and reads the pose back. That order matters, as the matrices have to
 * contain the new root before BtlChar_ObjToPose runs.
 */
#include "battle/fighter/placement.h"
#include "battle/hits/hits.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/battle/two_fighters.h"

class CarriedFighter : public TwoFighters {
protected:
    void place(const Vec4 &rotation)
    {
        const Vec4 start = {100.0_r, 0.0_r, 0.0_r, 1.0_r};
        fighter->playbackRate = 1.0_r;
        BtlObj_Get(0)->body.spheres[0].radius = 4.0_r;
        BtlChar_Place(fighter, &start, &rotation, 0);
        BtlChar_ObjToPose(fighter);
    }

    // A frame in which the motion has its root so far ahead of where it began.
    float step(float ahead)
    {
        BtlObj *object = BtlObj_Get(0);
        BtlChar_PoseToObj(fighter, 1);
        object->nodes[0]->position = {0.0_r, 0.0_r, Real(-ahead), 1.0_r}; // models look backwards
        object->nodes[0]->rotation.w = 1.0_r;
        BtlObjPose_CalcMatrices(object);
        BtlChar_ObjToPose(fighter);
        return float(fighter->pose.position.x);
    }
};

TEST_F(CarriedFighter, GoesWhereHisMotionsTakeHim)
{
    // A quarter turn about y makes ahead mean +x, so step() can return x alone.
    place({0.0_r, 1.5707963_r, 0.0_r, 0.0_r});
    EXPECT_FLOAT_EQ(float(fighter->pose.position.x), 100);

    EXPECT_NEAR(step(0), 100, 0.01);
    EXPECT_NEAR(step(3), 103, 0.01);
    EXPECT_NEAR(step(5), 105, 0.01);
    EXPECT_NEAR(step(5), 105, 0.01) << "he stands when the motion does";
    // Without this flag the root's drop from 5 to 0 would look like a walk back to 100.
    BtlChar_SetFlag(fighter, kFlagAnimationStarted);
    EXPECT_NEAR(step(0), 105, 0.01) << "the next motion begins where the last one ended";
}

TEST_F(CarriedFighter, StaysWhereAStoryTiltsHim)
{
    place({0.5_r, 1.5707963_r, 0.2_r, 0.0_r});
    // No fixed place is expected here; the repeats are held against the first step, so drift would
    // show.
    const float first = step(5);
    EXPECT_NEAR(step(5), first, 0.01);
    EXPECT_NEAR(step(5), first, 0.01);
}

TEST_F(CarriedFighter, ShowsHisBackWhenAMotionTurnsHim)
{
    EXPECT_TRUE(BtlHit_IsFromBehind(other, fighter)) << "both look the same way";
    BtlObj_Get(0)->nodes[0]->rotation = {0.0_r, 1.0_r, 0.0_r, 0.0_r};
    BtlChar_ObjToPose(fighter);
    EXPECT_FALSE(BtlHit_IsFromBehind(other, fighter));
}
