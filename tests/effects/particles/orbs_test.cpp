// Balls of light with a tail, and the trails of weapons.
#include "effects/particles/orbs.h"

#include "actions/parameter_pack.h"
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/particles/orbs/orb.h"
#include "objects/object.h"
#include "tests/effects/shots/shot_scene.h"

namespace {

class Orbs : public ShotScene {
protected:
    Orbs()
    {
        BtlScene_Init(kLayerEffects | kLayerShots);
        frame(); // measures the fighters
    }

    // To the right, with his orb above him.
    void fly(BtlTask *orb, i32 count)
    {
        // The tail depends on the fighter's speed as well as on the orb's way, so both are set, to
        // the same 2 per frame. x_ is kept between calls, and a second flight goes on where the
        // first ended.
        BtlChar_Get(0)->pose.forwardSpeed = 2.0_r;
        while (count--) {
            x_ += 2.0_r;
            const Vec4 position = {x_, -15.0_r, 0.0_r, 1.0_r};
            EftOrbTail_SetPos(orb, &position);
            frame();
        }
    }

    static const Orb &workOf(const BtlTask *orb) { return *static_cast<const Orb *>(orb->work.get()); }

private:
    Real x_ = 20.0_r;
};

TEST_F(Orbs, HaveATailWhileTheyFly)
{
    BtlTask *orb = EftOrbTail_Create(0, 0);
    frames(10);
    // An orb that rests leaves neither nodes nor streaks.
    EXPECT_EQ(workOf(orb).nodes.count, 0);
    EXPECT_EQ(workOf(orb).streaks.count, 0);
    fly(orb, 20);
    EXPECT_GE(workOf(orb).nodes.count, 9);
    EXPECT_GT(workOf(orb).streaks.count, 10);
    EXPECT_GT(countLitPixels(draw()), 300u);
    // The orb stops too, as nothing sets its position any more. The tail runs out, but the orb
    // itself stays until it is ended.
    BtlChar_Get(0)->pose.forwardSpeed = 0.0_r;
    frames(30);
    EXPECT_EQ(workOf(orb).streaks.count, 0);
    EXPECT_TRUE(EftOrbTail_IsActive(orb));
}

TEST_F(Orbs, EndWithTheirTailOrAtOnce)
{
    BtlTask *ends = EftOrbTail_Create(0, 9), *killed = EftOrbTail_Create(0, 200);
    // Two orbs are the most at a time, so a third gets none.
    EXPECT_EQ(EftOrbTail_Create(0, 0), nullptr);
    EXPECT_EQ(workOf(ends).mode, 2);
    EXPECT_EQ(workOf(killed).mode, 6);
    fly(ends, 20);
    EftOrbTail_End(ends);
    EftOrbTail_Kill(killed);
    frames(2);
    EXPECT_TRUE(EftOrbTail_IsActive(ends));
    EXPECT_FALSE(EftOrbTail_IsActive(killed));
    frames(30);
    EXPECT_FALSE(EftOrbTail_IsActive(ends));
    // These lists hold what is free. Full counts show that both ways of ending have given back
    // every node and streak.
    EXPECT_EQ(gEftOrbTail->nodes.count, 128);
    EXPECT_EQ(gEftOrbTail->streaks.count, 200);
}

TEST_F(Orbs, BurstIntoSparks)
{
    BtlTask *orb = EftOrbTail_Create(0, 0);
    const Vec4 position = {50.0_r, -15.0_r, 0.0_r, 1.0_r};
    EftOrbTail_SetPos(orb, &position);
    EftOrbTail_Burst(orb);
    frames(4);
    EXPECT_GT(countLitPixels(draw()), 100u);
}

TEST_F(Orbs, ASwungBladeLeavesLight)
{
    constexpr u32 kArmed = 0x40;
    // A copy, so that the flag doesn't reach the loaded parameters. It is static because the
    // fighter still points to it when the test has returned.
    static BtlParamBlock parameters;
    BtlObj *fighter = BtlObj_Get(0);
    parameters = *fighter->files.parameters;
    parameters.flags |= kArmed;
    fighter->files.parameters = &parameters;
    fighter->character = 60;
    const auto swing = [] {
        // Ten steps, from 20 to 74. The picture is taken right after the last one, while the trail
        // is still fresh.
        for (float x = 20; x < 80; x += 6) {
            place(0, x);
            frame();
        }
        return countLitPixels(draw());
    };
    EXPECT_EQ(swing(), 0u);
    // The blade leaves light only while this part's flag is set. The same swing without it, just
    // before, lit nothing.
    fighter->flags |= BtlObj::partFlag(2);
    EXPECT_GT(swing(), 200u);
    fighter->flags &= ~BtlObj::partFlag(2);
    frames(5);
    EXPECT_EQ(countLitPixels(draw()), 0u);
}

} // namespace
