/*
 * Follows shots through their whole life: charge, firing, flight, contact, end and cancel. A test
 * calls begin(), asks for a shot with shoot(), and then feeds events to frame(), whose result
 * tells what the shots themselves have seen. Hits are read from the global hit list, and the held
 * flags of fighter 0 tell how far a shot has come. Frame counts matter here, because a shot's
 * times are checked to the very frame.
 */
#include "actions/ids.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/fighter/table.h"
#include "battle/scene.h"
#include "effects/hits.h"
#include "effects/shots/manager.h"
#include "effects/shots/skeleton.h"
#include "objects/table.h"
#include "sys/math/vector.h"
#include "sys/tasks/task.h"
#include "tests/effects/shots/shot_scene.h"

namespace {

constexpr i32 kChargeMayEnd = 167, kShotIsOver = 168;

using Shots = ShotScene;

i32 countHits()
{
    return EftHit_GetList()->count;
}

TEST_F(Shots, ABeamFliesToTheOpponentAndStaysOnHim)
{
    begin();
    shoot(kBeam);
    frame(kEventStart);
    EXPECT_EQ(countHits(), 0);
    frame(kEventFire);
    ASSERT_EQ(countHits(), 1);
    // A reference into the list, so the later reads see the hit move; the values to compare with
    // are copied into floats.
    const EftHitRec &hit = EftHit_GetList()->records[0];
    const float hand = float(hit.position.x);
    frames(3);
    // Three frames carry it 40 further, thus three more bring it near the opponent, who stands at
    // 100.
    EXPECT_NEAR(float(hit.position.x) - hand, 40, 1);
    EXPECT_FALSE(hit.task->tag & kContactFighter);
    frames(3);
    EXPECT_TRUE(hit.task->tag & kContactFighter);
    const float contact = float(hit.position.x);
    frames(5);
    EXPECT_NEAR(float(hit.position.x), contact, 10) << "it hits again";

    EXPECT_FALSE(isHeld(kShotIsOver));
    frames(30);
    EXPECT_TRUE(isHeld(kShotIsOver));
    EXPECT_EQ(countHits(), 0);
}

TEST_F(Shots, ChargeAndShotLastAsLongAsTheyShould)
{
    begin();
    shoot(kBeam, 1);
    frame(kEventStart);
    // With the start frame these make 24 frames without the flag; the next one brings it.
    frames(23);
    EXPECT_FALSE(isHeld(kChargeMayEnd));
    frame();
    EXPECT_TRUE(isHeld(kChargeMayEnd));

    frame(kEventFire);
    // A shot of one second ends in the 29th frame after the one that fires it, which makes 30
    // frames with the firing itself.
    EXPECT_FALSE(frames(28) & kEventEnd);
    EXPECT_TRUE(frame() & kEventEnd);
}

TEST_F(Shots, OthersCanStopAndProlongAShot)
{
    begin();
    shoot(kBeam, 1);
    frame(kEventStart | kEventFire);
    frames(20);
    // Without the restart, the end would come within the next 20 frames: 20 + 20 is well beyond
    // the 29 that a shot of one second lasts after firing.
    EftTechEvt_RequestRestart(0);
    EXPECT_FALSE(frames(20) & kEventEnd);
    EftTechEvt_RequestStop(0);
    EXPECT_FALSE(frames(60) & kEventEnd);
}

TEST_F(Shots, ACancelEndsAShotAtOnce)
{
    begin();
    shoot(kBeam);
    frame(kEventStart);
    frame(kEventFire);
    BtlChar_Get(0)->action = kActionNeutral;
    EXPECT_TRUE(frame() & kEventCancel);
    frames(2);
    EXPECT_TRUE(isHeld(kShotIsOver));
}

class SkillShots : public ShotScene {
protected:
    static constexpr i32 kSkill = 0; // slot

    SkillShots()
    {
        BtlObjFiles *files = &BtlObj_Get(0)->files;
        // The slot borrows the beam's pack. This has to happen before begin(), which makes the
        // tasks.
        files->shotPacks[kSkill] = files->shotPacks[kBeam];
        BtlChar_Get(0)->action = kActionSkill;
        begin();
        // An entry is the frame in which its event comes, counted from 0, and -1 stands for none.
        // Fire is at 10 and the end at 20.
        constexpr i16 kFrames[] = {-1, 10, 20, -1, -1, -1};
        std::ranges::copy(kFrames, parametersOf(kSkill)->eventFrames);
        shoot(kSkill);
    }
};

TEST_F(SkillShots, AreFiredAtTheirOwnFrames)
{
    // These are frames 0 to 9. The next is frame 10, which fires; nine more lead up to frame 20,
    // which ends it.
    EXPECT_EQ(frames(10), 0u);
    // The motion's own kEventEnd must not show up in the result, as a skill goes by its table of
    // frames.
    EXPECT_EQ(frame(kEventEnd), u32{kEventFire});
    EXPECT_EQ(frames(9), 0u);
    EXPECT_EQ(frame(), u32{kEventEnd});
}

// They have left him already.
TEST_F(SkillShots, MayFadeWhenTheFighterIsHit)
{
    // Static, since the global fighter table keeps pointing at it after the body of the test is
    // done.
    static u32 motions[BtlObjFiles::kMotions];
    std::ranges::fill(motions, kMotionStagger);
    // Enough to pass frame 10, so the shots are out when the action changes.
    frames(12);
    gBtlChars->animationFlags = motions;
    BtlChar_Get(0)->action = kActionNeutral;
    EXPECT_EQ(frame(), u32{kEventEnd} | u32{kEventCancel});
}

TEST_F(Shots, NothingComesOfWhatAFighterHasNot)
{
    begin();
    BtlChar_Get(0)->action = kActionNeutral;
    frame();
    for (const i32 slot : {0, 5, 6, -1})
        shoot(slot);
    EXPECT_EQ(EftShot_GetCurSlot(0), -1);
    parametersOf(kBeam)->shotKind = 77; // the group is a blast's
    shoot(kBeam);
    EXPECT_EQ(EftShot_GetCurSlot(0), -1);
}

// One of the ways in which techniques move: it waits before the opponent until his motion says that it has hit him.
TEST_F(Shots, ATechniqueHoldsItsLightBeforeTheOpponent)
{
    constexpr i32 kTechniqueShot = 2, kRush = 5, kBody = 17;
    constexpr u8 kFromTarget = 1;
    constexpr float kDistance = 60;

    // A copy, so that the sample's own techniques stay as they are; the fighter's files point to
    // it from before begin().
    BtlSuperBlock techniques = *BtlObj_Get(0)->files.techniques;
    techniques.shotKind[0] = kTechniqueShot;
    techniques.hitDirKind[0] = kRush;
    BtlObj_Get(0)->files.techniques = &techniques;
    begin();
    shoot(kBeam);
    // The shot's task is the first in the first child list of its group. It exists only after
    // shoot(), so the set can't be changed earlier.
    const auto *shot = static_cast<const EftShotWork *>(EftShot_GetSlot(0, kBeam)->group->children->head->work.get());
    auto *set = const_cast<EftEmitSet *>(shot->bind->set.get());
    set->flags = EftEmitSet::kMoves;
    set->movement = kFromTarget;
    set->holdDistance = Real(kDistance);

    // Measures from the opponent's body to the head of the shot's path, afresh at each call,
    // because both move.
    const auto getDistance = [shot] {
        Vec4 body;
        BtlCharApi_GetNodePos(1, kBody, &body);
        return float(Vec3_Dist(&body, &shot->path.head));
    };
    frame(kEventStart);
    EXPECT_GT(getDistance(), 80) << "in the hand";
    frame(kEventFire);
    frames(3);
    EXPECT_NEAR(getDistance(), kDistance, 0.1);
    // The opponent steps back by 50 and the distance stays 60, so the light follows him instead of
    // keeping its place.
    place(1, 150);
    frame();
    EXPECT_NEAR(getDistance(), kDistance, 0.1);
    // The cue comes from the opponent's motion, not from that of the fighter who shoots. After it
    // the light is no longer held at 60 and closes in.
    frame(0, kEventCue3);
    place(1, 100);
    frame();
    EXPECT_LT(getDistance(), 30);
    frame(kEventEnd);
    frames(2);
    EXPECT_TRUE(isHeld(kShotIsOver));
}

TEST_F(Shots, AFighterGoesAndComesWithHisShots)
{
    begin();
    shoot(kBeam);
    frame(kEventStart);
    frame(kEventFire);
    BtlScene_FreeChar(0);
    EXPECT_EQ(frame() & kEventEnd, 0u);
    EXPECT_EQ(countHits(), 0);
    shoot(kBeam, 1);
    // The 60 are the two seconds of the first request at 30 frames each; had this one for a single
    // second been taken, they would have changed.
    EXPECT_EQ(parametersOf(kBeam)->shotTime, 60) << "he isn't back yet";
    BtlScene_CreateChar(0);
    shoot(kBeam);
    frame(kEventStart);
    frame(kEventFire);
    EXPECT_EQ(countHits(), 1);
}

} // namespace
