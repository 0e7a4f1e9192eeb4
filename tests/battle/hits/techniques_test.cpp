/*
 * Runs the match rules, the dash and the counter on fighter records set by hand, without playing a
 * battle. The rules are shared state which a match holds until it is ended, so the first test
 * clears them and the counter's fixture begins a match of its own. For the counter, a press is
 * captured first and the attacker's blow is checked against it afterwards.
 */
#include "battle/fighter/input_build.h"
#include "battle/hits/techniques.h"

#include "actions/ids.h"
#include "tests/battle/two_fighters.h"
#include "tests/effects/shots/shot_scene.h"

#include <cstring>

namespace {

TEST(TechniqueRules, OnlyOneSoundMatchAtATime)
{
    // A match left running would have the calls below refused for that reason alone.
    KlwGameplay_EndMatch();
    const KlwRules all = KlwGameplay_MakeRules(0, 0, 2), one = KlwGameplay_MakeRules(1, 0, 0);
    const KlwRules old = {1, 0}, unknown = {2, 4};
    EXPECT_FALSE(KlwGameplay_BeginMatch(&old, 0) || KlwGameplay_BeginMatch(&unknown, 0));
    EXPECT_FALSE(KlwGameplay_BeginMatch(&one, 2) || KlwGameplay_BeginMatch(&all, 3));
    EXPECT_TRUE(KlwGameplay_BeginMatch(&one, 0));
    // Refused because the first match still runs. The next line shows that the attempt didn't
    // replace its rules.
    EXPECT_FALSE(KlwGameplay_BeginMatch(&all, 2));
    EXPECT_TRUE(KlwGameplay_ZCounter2Enabled() && !KlwGameplay_BombardmentEnabled());
    KlwGameplay_EndMatch();
    EXPECT_FALSE(KlwGameplay_ZCounter2Enabled());
}

class Bombardment : public TwoFighters {};

TEST_F(Bombardment, DashesOnWhenTheButtonCameFiveFramesAgo)
{
    constexpr i32 kDashes = 13, kStops = 14;

    for (const i32 frames : {4, 5, 6}) {
        fighter->prevAction = kActionDashChargedKiBlast;
        fighter->animation = 137;
        // The pass before ends with 14 requested, which would hide that five frames request
        // nothing.
        fighter->requestedAnimation = -1;
        BtlChar_SetHeldFlag(fighter, kFlagAnimationEnded);
        KlwBombardment_GetPrevForDashEnter(fighter, 1);

        fighter->animation = kDashes;
        fighter->input.held = button(kButtonBlast);
        fighter->input.buttons.sincePress[kButtonBlast] = static_cast<i8>(frames);
        KlwBombardment_RequestContactStop(fighter, 1);
        EXPECT_EQ(fighter->requestedAnimation, frames == 5 ? -1 : kStops) << frames;
        // For 4 and 6 the stop is requested already, so this call is put to the test by 5 alone:
        // -1 becomes 14.
        KlwBombardment_GetAnimationForDashDecide(fighter, 1);
        EXPECT_EQ(fighter->requestedAnimation, kStops) << "a frame later";
    }
}

class CounterInTime : public ShotScene {
protected:
    CounterInTime()
    {
        constexpr u32 kCounter = kUp | button(kButtonStrike), kStands = 0x1;

        const KlwRules rules = KlwGameplay_MakeRules(1, 0, 0);
        KlwGameplay_BeginMatch(&rules, 0);
        place(1, 10);
        motions[0] = kStands;
        // The table belongs to the fixture, so the pointer is good only while the test object
        // lives.
        gBtlChars->animationFlags = motions;
        defender->action = kActionNeutral;
        defender->animation = 0;
        defender->input.pressed = kCounter;
        defender->defence = {};
    }

    // The defender has left the blow's reach.
    void strikeBehindHim()
    {
        constexpr i32 kFirstBlow = 56; // motion

        // Place, action and counter all differ from what was captured. He was placed at 10 and is
        // now at 400, against a hit size of 30, so a hit can only come from the capture.
        place(1, 400);
        defender->action = kActionMove;
        defender->defence.counter = 3;
        attacker->action = kActionNeutral;
        attacker->animation = kFirstBlow;
        BtlObj *object = BtlObj_Get(0);
        object->animation.hitWindow = 0;
        object->animation.hitNodes = object->animation.hitIsSphere = 1;
        object->animation.hitSize = {30.0_r, 30.0_r, 30.0_r};
        BtlObjHit_BuildVolumes(object);
        KlwZCounter2_BeforeHit(attacker);
    }

    BtlChar *attacker = &gBtlChars->fighters[0], *defender = &gBtlChars->fighters[1];
    u32 motions[BtlObjFiles::kMotions] = {};
};

TEST_F(CounterInTime, MeetsTheBlowWhereItWasPressed)
{
    KlwZCounter2_Capture(defender);
    strikeBehindHim();
    EXPECT_TRUE(BtlChar_TestFlag(defender, kFlagCountered));
    EXPECT_TRUE(BtlChar_TestFlag(attacker, kFlagWindowHit));
}

TEST_F(CounterInTime, HoldsForItsFrameOnly)
{
    KlwZCounter2_Capture(defender);
    // The capture is now one frame old, and neither side may get its flag.
    gBtlChars->frame++;
    strikeBehindHim();
    EXPECT_FALSE(BtlChar_TestFlag(defender, kFlagCountered) || BtlChar_TestFlag(attacker, kFlagWindowHit));
}

TEST_F(CounterInTime, ChangesNothingOfTheFighter)
{
    BtlObj *object = BtlObj_Get(1);
    const BtlChar before = *defender;
    const BtlObj shown = *object;
    // The object holds nodes by pointer, so comparing the object alone would miss a change inside
    // one.
    const BtlObjNode chest = *object->nodes[17];
    KlwZCounter2_Capture(defender);
    EXPECT_EQ(std::memcmp(&before, defender, sizeof before), 0);
    EXPECT_EQ(std::memcmp(&shown, object, sizeof shown), 0);
    EXPECT_EQ(std::memcmp(&chest, object->nodes[17].get(), sizeof chest), 0);
}

} // namespace
