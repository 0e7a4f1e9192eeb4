/*
 * Poses one object at a chosen motion and frame and checks what follows from it: the places of its
 * nodes, the attack's spheres, the body's sphere and that of the frame before, and drawing that
 * must leave the pose as it was. `show` runs the steps in order, from the sampled pose through the
 * matrices to the volumes, and the tests read what these leave in the object.
 */
#include "battle/work.h"
#include "objects/animation/clip.h"
#include "objects/animation/emote_clips.h"
#include "sys/math/vector.h"
#include "tests/objects/object_scene.h"

#include <cstring>

namespace {

constexpr i32 kRoot = 0, kHandRight = 35, kHead = 47;

class Bodies : public ObjectScene {
protected:
    Vec4 placeOf(i32 node) const { return BtlObj_GetNode(object, node)->world.row[3]; }
    void show(i32 motion, float frame)
    {
        BtlObjAnim_Play(object, 0, motion, 1);
        // Both are set, so the motion stands at this frame and hasn't moved there from another.
        object->animation.frame = object->animation.previousFrame = Real(frame);
        BtlObjAnim_SamplePose(object);
        BtlObjAnim_UpdateEvents(object);
        BtlObjXf_Update(object);
        BtlObjPose_CalcMatrices(object);
        BtlObjHit_BuildVolumes(object);
    }

    BtlObj *object = create(0, 0);
};

TEST_F(Bodies, StandWhereTheyArePlaced)
{
    object->placement.position = {100.0_r, 5.0_r, 0.0_r, 1.0_r};
    show(0, 0);
    EXPECT_EQ(placeOf(kRoot).x, 100.0_r);
    // Up is -y: the head of someone placed at 5 is near 5 - 15.6 = -10.6.
    EXPECT_NEAR(static_cast<float>(placeOf(kHead).y), 5 - 15.6f, 1);
    EXPECT_EQ(object->placement.root.y, 5.0_r);
}

TEST_F(Bodies, StrikeAhead)
{
    constexpr i32 kStand = 0, kCross = 56;
    show(kStand, 0);
    EXPECT_EQ(object->work->attack.sphereCount, 0);
    show(kCross, 16);
    ASSERT_EQ(object->work->attack.sphereCount, 1);
    EXPECT_GT(static_cast<float>(placeOf(kHandRight).z), 4); // a fighter without a turn looks to +z
    EXPECT_GT(static_cast<float>(object->work->attack.bounds.max.z), 11);
    EXPECT_TRUE(ColBox_Overlaps(&object->work->attack.bounds, &object->body.partsBox));
}

TEST_F(Bodies, RememberWhereTheyWere)
{
    BtlObjBody *body = &object->body;
    // `BtlObjBody_BeginFrame` has to come before the move, since it keeps the old centre: after
    // moves to 10 and 20 the spheres are at 20 and 10.
    const auto moveTo = [&](Real x) {
        BtlObjBody_BeginFrame(object);
        object->placement.position.x = x;
        show(0, 0);
        BtlObjBody_Update(object, 0);
    };
    moveTo(10.0_r);
    moveTo(20.0_r);
    EXPECT_EQ(body->sphere->center.x, 20.0_r);
    EXPECT_EQ(body->previousSphere->center.x, 10.0_r);
    EXPECT_EQ(body->sphere->radius, 4.0_r);

    // In a pause nothing is kept, or the old centre would become 20 here.
    gBattleWork.flags |= BattleWork::kPaused;
    BtlObjBody_BeginFrame(object);
    EXPECT_EQ(body->previousSphere->center.x, 10.0_r);
    gBattleWork.flags = 0;

    const Vec4 place = {50.0_r, 0.0_r, 0.0_r, 1.0_r};
    // A warp moves both spheres, so no path from 20 to 50 is left between them.
    BtlObjBody_Warp(object, &place);
    EXPECT_EQ(body->sphere->center.x, 50.0_r);
    EXPECT_EQ(body->previousSphere->center.x, 50.0_r);
    EXPECT_TRUE(body->moved);
}

TEST_F(Bodies, StrikePosesOnlyWhileTheyAreDrawn)
{
    // Static, so that the lambda can write to it without a capture.
    static Vec4 drawn;
    show(0, 0);
    const Vec4 before = placeOf(kHandRight);
    const auto draw = [](BtlObj *o) { drawn = BtlObj_GetNode(o, kHandRight)->world.row[3]; };
    for (i32 emote = 1; emote <= kEmotes; emote++) {
        const auto *clip = reinterpret_cast<const BtlMotion *>(kBattleEmotes[static_cast<std::size_t>(emote - 1)]);
        BtlObjEmote_Draw(object, draw, emote, Real(i32{clip->length}) * 1.5_r);
        EXPECT_GT(static_cast<float>(Vec3_Dist(&drawn, &before)), 0.5f) << emote;
        const Vec4 after = placeOf(kHandRight);
        EXPECT_EQ(std::memcmp(&after, &before, sizeof after), 0);
    }
    BtlObjEmote_Draw(object, draw, 1, 0.0_r);
    EXPECT_LT(static_cast<float>(Vec3_Dist(&drawn, &before)), 0.01f); // it begins where he stands
}

} // namespace
