/*
 * Moves an object's chains and checks that they trail, settle, keep their size and stay within
 * bounds. The chains keep their state between calls, so the order of the steps matters within a
 * test.
 */
#include "objects/chains/swing.h"
#include "objects/nodes.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"
#include "tests/objects/object_scene.h"

namespace {

constexpr i32 kAcrobat = 25, kScarfEnd = 73;

class Chains : public ObjectScene {
protected:
    // Where the scarf's end hangs, counted from where it is tied, after it came to rest.
    Vec4 hang(const Vec4 &movement)
    {
        // 60 frames let the scarf settle. The matrices are worked out twice in each: first for the
        // pose that the chains start from, then again so that the nodes show where the chains now
        // are.
        for (i32 frame = 0; frame < 60; frame++) {
            BtlObjAnim_SamplePose(object);
            BtlObj_SetMoveVec(object, &movement);
            BtlObjPose_CalcMatrices(object);
            BtlObj_SaveNodePositions(object, 0);
            BtlObj_UpdateChains(object);
            BtlObjPose_CalcMatrices(object);
        }
        Vec4 way;
        Vec3_Sub(&way, &BtlObj_GetNode(object, kScarfEnd)->world.row[3], &BtlObj_GetNode(object, 71)->world.row[3]);
        return way;
    }

    BtlObj *object = create(0, kAcrobat);
};

TEST_F(Chains, FlyBehindWhoMoves)
{
    BtlObjAnim_Play(object, 0, 0, 1);
    ASSERT_EQ(object->chains.freeCount, 3);
    // Evaluated in this order: the run starts from the scarf at rest, and the third call shows
    // that it falls back.
    const Vec4 still = hang({}), running = hang({0.0_r, 0.0_r, 8.0_r, 0.0_r});
    EXPECT_LT(static_cast<float>(running.z), static_cast<float>(still.z) - 0.3f); // he looks to +z
    const Vec4 again = hang({});
    EXPECT_NEAR(static_cast<float>(again.z), static_cast<float>(still.z), 0.6f);
}

// Upright hair, more or less straight against its weight.
TEST_F(Chains, HairKeepsItsSizeWhateverPullsIt)
{
    auto *definition = reinterpret_cast<ObjChainDefinition *>(object->files.chains.get());
    definition->axisY[0] = definition->lift[0] = 1.0_r;
    definition->axisZ[0] = 0.0_r;
    definition->restPull[0] = 0.2_r;
    definition->mostAngle[0] = 180;
    ObjFreeChain *hair = &object->chains.free[0];
    Mtx head, turned;
    Mtx_StoreIdentity(&head);
    // The lean grows only to 0.03 beside an `axisY` of 1. So close to the opposite direction the
    // axis to turn about almost vanishes, and a rotation built from it could lose its length of 1.
    for (i32 lean = 0; lean < 3000; lean++) {
        definition->axisX[0] = Real(static_cast<float>(lean) * 1e-5f);
        BObjChain_StepFree(object, hair, &head, &turned);
        EXPECT_NEAR(static_cast<float>(Quat_Length(&hair->rotation)), 1, 0.01) << lean;
    }
}

TEST_F(Chains, PushesEndByThemselves)
{
    const Vec4 push = {3.0_r, 0.0_r, 0.0_r, 0.0_r};
    BtlObj_AddPush(object, &push, 0.0_r);
    EXPECT_EQ(object->chains.push.x, 0.0_r);
    BtlObj_AddPush(object, &push, 5.0_r);
    // 3 + 3 is held at the limit of 5, and a sway of 4 at 2. The first update leaves the sway
    // whole; after the second both have lost 15 %: 5 became 4.25 and 2 became 1.7.
    BtlObj_AddPush(object, &push, 5.0_r);
    BtlObj_AddSway(object, 4.0_r, 2.0_r);
    EXPECT_NEAR(static_cast<float>(object->chains.push.x), 5, 1e-5);
    BtlObj_UpdateChains(object);
    EXPECT_EQ(object->chains.sway, 2.0_r);
    BtlObj_UpdateChains(object);
    EXPECT_NEAR(static_cast<float>(object->chains.push.x), 4.25, 1e-4);
    EXPECT_NEAR(static_cast<float>(object->chains.sway), 1.7, 1e-4);
}

TEST_F(Chains, ChaosStaysInBounds)
{
    Real last = 0.0_r;
    for (i32 i = 0; i < 1000; i++) {
        const Real next = BtlObj_ChaosRand(object);
        // Also catches a sequence that is stuck on one value.
        ASSERT_TRUE(next > 0.0_r && next < 1.0_r && next != last) << i;
        last = next;
    }
}

} // namespace
