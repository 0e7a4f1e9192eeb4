// What each kind of shot does, from its start to its end.
#include "actions/ids.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/body/flash.h"
#include "effects/hits.h"
#include "effects/rays.h"
#include "effects/shots/blast_objects.h"
#include "effects/shots/manager.h"
#include "effects/shots/skeleton.h"
#include "objects/table.h"
#include "sys/gfx/ordering_table.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"
#include "tests/disc/archive.h"
#include "tests/disc/emitter_set.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/sys/game_data.h"

#include <cmath>
#include <set>

namespace {

// Passed to isHeld(). It does not mean that nothing is left to hit with: a cage raises it as soon
// as its balls are in place, before they strike.
constexpr i32 kShotIsOver = 168;
constexpr i16 kBurst = 407; // technique of a ring shot

class ShotKinds : public ShotScene {
public:
    // The numbers are written straight into the technique's shotKind, so they must not shift. The
    // value 2 is left out. The enum is public because FadingCase, outside the class, names it.
    enum Kind : i8 { kBlast, kVolley, kSweep = 3, kRing, kMulti, kProp, kFollow, kObject, kRush };

protected:
    // Fighter 0 starts his first technique as a shot of another kind.
    void start(Kind kind, i16 technique = 1, i8 balls = 1)
    {
        // Works on a copy, which then becomes the fighter's table. Tests can thus go on changing
        // techniques_ after start(), and the shot sees it. A second start() in the same test
        // copies the table onto itself, so other edits from the round before remain.
        techniques_ = *BtlObj_Get(0)->files.techniques;
        techniques_.shotKind[0] = kind;
        techniques_.id[0] = technique;
        techniques_.hitsPerShot[0] = balls;
        techniques_.hitShape[0] = 0;
        BtlObj_Get(0)->files.techniques = &techniques_;
        BtlScene_Init(kLayerEffects | kLayerShots);
        shoot(kBeam);
        // The task of the shot just fired is the first child of the slot's group. It is looked up
        // again at each start(), as shot_ from an earlier scene is no longer valid.
        const BtlTask *task = EftShot_GetSlot(0, kBeam)->group->children->head;
        shot_ = static_cast<EftShotWork *>(task->work.get());
        const_cast<EftEmitSet *>(shot_->bind->set.get())->ownPhases = 1 << kAtFire;
    }

    // All that his next shots will look like.
    static void giveEmitters(const EmitterSet &set)
    {
        // In a fighter's pack the emitter set comes behind three other entries, which are left
        // empty here. Call this before start(), which already fires a shot with the pack.
        constexpr std::size_t kBeforeSet = 3;

        std::vector<Bytes> pack = set.write();
        pack.insert(pack.begin(), kBeforeSet, {});
        BtlObj_Get(0)->files.shotPacks[kBeam] = static_cast<u8 *>(loadSample(writeArchive(pack)));
    }

    // The pointers lead into the game's own list, so ask again after each frame instead of keeping
    // them.
    static std::vector<const EftHitRec *> hits()
    {
        std::vector<const EftHitRec *> records;
        for (i32 i = 0; i < EftHit_GetList()->count; i++)
            records.push_back(&EftHit_GetList()->records[i]);
        return records;
    }

    // Returns his yaw.
    static Real lookAtOpponentFrom(float x)
    {
        place(0, x);
        // The opponent stands near x = 100: from 0 the fighter looks along +x, from 200 back along
        // -x.
        return BtlChar_Get(0)->pose.rotation.y = x < 100 ? kHalfPi : -kHalfPi;
    }

    static Vec4 opponentBody()
    {
        Vec4 body;
        BtlCharApi_GetNodePos(1, 17, &body);
        return body;
    }

    EftShotWork *shot_ = nullptr;
    BtlSuperBlock techniques_;
};

TEST_F(ShotKinds, AVolleySpreadsAndFindsTheOpponent)
{
    start(kVolley, 1, 5);
    parametersOf(kBeam)->pieces = 5;
    parametersOf(kBeam)->turnRate = 0.1_r;
    frame(kEventStart);
    frame(kEventFire);
    EXPECT_EQ(hits().size(), 5u);
    frames(2);
    std::set<u32> heights;
    // Compares the exact bits, so balls count as spread as soon as their heights differ at all.
    for (const EftHitRec *hit : hits())
        heights.insert(hit->position.y.bits());
    EXPECT_GT(heights.size(), 3u);

    bool hasHit = false;
    for (i32 i = 0; i < 10; i++) {
        frame();
        // Looked up after each frame and remembered, because a ball that has hit soon leaves the
        // list.
        for (const EftHitRec *hit : hits())
            hasHit |= (hit->task->tag & kContactFighter) != 0;
    }
    EXPECT_TRUE(hasHit);
    frames(90);
    EXPECT_TRUE(isHeld(kShotIsOver)) << "once all its balls are gone";
    EXPECT_TRUE(hits().empty());
}

// It swings through the place of the opponent, who stands straight ahead.
TEST_F(ShotKinds, ASweepSwingsThroughTheOpponent)
{
    start(kSweep);
    frame(kEventStart);
    frame(kEventFire);
    frames(2);
    const float first = float(shot_->path.head.z);
    frames(25);
    const float last = float(shot_->path.head.z);
    EXPECT_GT(std::fabs(first), 20);
    // A negative product means that the head has passed from one side of z = 0 to the other.
    EXPECT_LT(first * last, 0) << first << " " << last;
    // The distance from the origin, with z taken as it is because the shot starts on the line z =
    // 0.
    EXPECT_NEAR(std::hypot(float(shot_->path.head.x - shot_->path.origin.x), last), 150, 15);
}

// What it has touched of the stage bursts a moment later.
TEST_F(ShotKinds, ASweepEndsWhenItsShooterIsHit)
{
    place(1, 1000); // far behind the wall around the green
    start(kSweep);
    frame(kEventStart);
    frame(kEventFire);
    frames(5);
    // The shooter falls out of his technique, as he would when hit. The opponent is out of reach,
    // so no contact can be what ends the shot.
    BtlChar_Get(0)->action = kActionNeutral;
    frames(15);
    EXPECT_TRUE(isHeld(kShotIsOver));
}

TEST_F(ShotKinds, AFollowingShotStaysOnTheBody)
{
    start(kFollow);
    frame(kEventStart);
    frame(kEventFire);
    // The fighter moves after he has fired. The hit must turn up at his new place, which is also
    // close enough to touch the opponent.
    place(0, 98);
    frame();
    ASSERT_EQ(hits().size(), 1u);
    EXPECT_NEAR(float(hits()[0]->position.x), 98, 5);
    EXPECT_TRUE(hits()[0]->task->tag & kContactFighter);
    frame();
    EXPECT_TRUE(hits().empty()) << "it hits once";
}

TEST_F(ShotKinds, ACageClosesAroundTheOpponentAndStrikes)
{
    start(kRing, 1, 8);
    parametersOf(kBeam)->turnRate = 0.5_r;
    frame(kEventStart);
    frame(kEventFire);
    EXPECT_EQ(hits().size(), 8u);
    EXPECT_FALSE(isHeld(kShotIsOver));
    frames(15);
    EXPECT_TRUE(isHeld(kShotIsOver)) << "all are there";
    const Vec4 body = opponentBody();
    for (const EftHitRec *hit : hits()) {
        EXPECT_GT(float(Vec3_Dist(&hit->position, &body)), 30);
        EXPECT_LT(float(Vec3_Dist(&hit->position, &body)), 110);
        EXPECT_FALSE(hit->task->tag & kContactFighter);
    }
    // Until this cue the balls only surround him, which is why none of them may have touched him
    // above.
    frame(kEventCue3);
    bool hasHit = false;
    for (i32 i = 0; i < 40 && !hasHit; i++) {
        frame();
        for (const EftHitRec *hit : hits())
            hasHit |= (hit->task->tag & kContactFighter) != 0;
    }
    EXPECT_TRUE(hasHit);
}

// Four rings take 2, 3, 2 and 3 balls of ten; with three balls one of them is empty.
TEST_F(ShotKinds, ACageOfThreeIsReadyToo)
{
    start(kRing, 1, 3);
    frame(kEventStart);
    frame(kEventFire);
    frames(20);
    EXPECT_TRUE(isHeld(kShotIsOver));
    for (const EftHitRec *hit : hits())
        EXPECT_LT(std::fabs(float(hit->position.x)), 300);
}

TEST_F(ShotKinds, ACageOfOneIsAboveTheOpponent)
{
    start(kRing);
    frame(kEventStart);
    frame(kEventFire);
    frames(20);
    ASSERT_EQ(hits().size(), 1u);
    EXPECT_LT(float(hits()[0]->position.y), float(opponentBody().y)) << "y grows downwards";
}

TEST_F(ShotKinds, AnArcEndsAboveTheOpponentAndBurstsThere)
{
    start(kRing, 476, 6);
    // The burst now belongs to the first cue. That cue comes twice: too early, when the single
    // shot is still on its way and stays one, and again above the opponent, when it becomes six
    // balls.
    const_cast<EftEmitSet *>(shot_->bind->set.get())->ownPhases = 1 << kAtCue1;
    frame(kEventStart);
    frame(kEventFire);
    frame(kEventCue1);
    EXPECT_EQ(hits().size(), 1u) << "not before it is there";
    frames(20);
    const Vec4 body = opponentBody();
    EXPECT_NEAR(float(shot_->path.head.x), float(body.x), 1);
    EXPECT_LT(float(shot_->path.head.y), float(body.y) - 140) << "y grows downwards";
    frame(kEventCue1);
    EXPECT_EQ(hits().size(), 6u);
}

// It grows from the moment at which it is fired, until it strikes. Its victim flies away from the shooter.
TEST_F(ShotKinds, ABurstStrikesWhereTheOpponentIs)
{
    for (const float shooter : {0.0f, 200.0f}) {
        const Real yaw = lookAtOpponentFrom(shooter);
        start(kRing, kBurst);
        EftEmitSet *set = const_cast<EftEmitSet *>(shot_->bind->set.get());
        set->width = {};
        // With a width of 0 that grows by 1 a frame, ten frames of waiting and the one of the cue
        // give at least 11. The growth must therefore have begun at the firing and not at the cue.
        set->widthChange = 1.0_r;
        frame(kEventStart);
        frame(kEventFire);
        frames(10);
        EXPECT_TRUE(hits().empty());
        frame(kEventCue1);
        ASSERT_EQ(hits().size(), 1u);
        EXPECT_GE(float(shot_->emitters.width.value), 11);
        // The hit stands still, so its own movement gives no direction. The yaw checked below has
        // to come from where the shooter stands, which is why he tries both sides.
        EXPECT_EQ(float(Vec3_Length(&hits()[0]->velocity)), 0);
        EXPECT_TRUE(hits()[0]->task->tag & kContactFighter);
        EXPECT_NEAR(float(BtlChar_Get(1)->reactHitYaw), float(yaw), 0.1);
        BtlScene_Term();
    }
}

// Also right above the shooter.
TEST_F(ShotKinds, ABurstPushesAsHardInAllDirections)
{
    std::vector<float> pushes;
    for (const float shooter : {0.0f, 100.0f}) {
        place(0, shooter);
        start(kRing, kBurst);
        techniques_.push[0] = 100.0_r;
        BtlPose &victim = BtlChar_Get(1)->pose;
        // Lifts the victim, as y grows downwards. From x = 100 the shooter is then right below
        // him, where the level distance is about 0 and gives no direction. The push must still be
        // as long as the slanting one from x = 0.
        victim.position.y = -100.0_r;
        // Cleared in each round, so that the length measured is that of this one push.
        victim.impulse = {};
        frame(kEventStart);
        frame(kEventFire);
        frame(kEventCue1);
        pushes.push_back(float(Vec3_Length(&victim.impulse)));
        BtlScene_Term();
    }
    EXPECT_GT(pushes[0], 0);
    EXPECT_NEAR(pushes[0], pushes[1], 0.01);
}

TEST_F(ShotKinds, WhatFallsOnTheOpponentThrowsHimAwayFromTheShooter)
{
    constexpr i16 kNarrowArc = 342;
    for (const float shooter : {0.0f, 200.0f}) {
        const Real yaw = lookAtOpponentFrom(shooter);
        start(kRing, kNarrowArc);
        // Read anew in each round, so that the damage of the round before does not count.
        const i32 health = BtlCharApi_GetHp(1);
        frame(kEventStart);
        frame(kEventFire);
        frames(20);
        frame(kEventCue1);
        frames(20);
        EXPECT_LT(BtlCharApi_GetHp(1), health);
        EXPECT_NEAR(float(BtlChar_Get(1)->reactHitYaw), float(yaw), 0.1);
        BtlScene_Term();
    }
}

// What it has met, if anything, and whether it still hits after that.
struct FadingCase {
    const char *name;
    // Bits that the test sets in the hit's tag itself. With 0 the shot has met nothing and is
    // ended by kEventEnd instead.
    u32 contact;
    bool hits;
    ShotKinds::Kind kind = ShotKinds::kBlast;
};
class FadingShot : public ShotKinds, public testing::WithParamInterface<FadingCase> {};

// Whoever comes into its light is hit. Who guards it does so once.
TEST_P(FadingShot, HitsUntilItsLightIsGoneUnlessItWasTaken)
{
    constexpr i32 kFades = 20;
    place(1, 5000);
    start(GetParam().kind, kBurst);
    shot_->slot->parameters->extraHits = 0;
    shot_->endFrames = Real(kFades);
    frame(kEventStart);
    frame(kEventFire);
    // A burst does not strike before this cue. The other kinds get it too, so that one sequence
    // serves them all.
    frame(kEventCue1);
    frame();
    ASSERT_EQ(hits().size(), 1u);
    hits()[0]->task->tag |= GetParam().contact;
    frame(GetParam().contact ? 0 : u32{kEventEnd});
    frame();
    // Two frames have already passed since the contact. A shot that goes on hitting is counted up
    // to about its 20 end frames, and one that was taken stops at about 2. The limit of 40 keeps
    // the loop finite.
    i32 count = 2;
    for (; !hits().empty() && count < 2 * kFades; count++)
        frame();
    EXPECT_NEAR(count, GetParam().hits ? kFades : 2, 1);
}

INSTANTIATE_TEST_SUITE_P(After, FadingShot,
                         testing::Values(FadingCase{"ItsTime", 0, true}, FadingCase{"AWall", kContactStage, true},
                                         FadingCase{"AGuard", kContactGuard, false},
                                         FadingCase{"BeingTakenIn", kContactAbsorbed, false},
                                         FadingCase{"ALostClash", kContactClash, false},
                                         FadingCase{"ALostClashOfASweep", kContactClash, false, ShotKinds::kSweep},
                                         FadingCase{"TheTimeOfASweep", 0, true, ShotKinds::kSweep},
                                         FadingCase{"TheTimeOfABurst", 0, true, ShotKinds::kRing},
                                         FadingCase{"TheTimeOfAFollowingShot", 0, true, ShotKinds::kFollow}),
                         [](const auto &info) { return info.param.name; });

class TakenInShot : public ShotKinds, public testing::WithParamInterface<ShotKinds::Kind> {};

// Even one that goes on gives its ki a single time.
TEST_P(TakenInShot, GivesItsKiOnce)
{
    constexpr i32 kCost = 100;

    place(0, 98);
    start(GetParam());
    techniques_.flags[0] |= BtlSuperBlock::kCanBeAbsorbed;
    techniques_.kiCost[0] = kCost;
    BtlChar *opponent = BtlChar_Get(1);
    opponent->pose.rotation.y = -kHalfPi;
    BtlGauge &gauge = opponent->members[0].gauge;
    // Leaves room above the cost, so that ki given twice would show as 200 instead of being cut
    // off.
    gauge.maxKi = BtlGauge::kMaxKi;
    gauge.ki = 0;
    BtlChar_SetHeldFlag(opponent, kFlagAbsorbs);
    frame(kEventStart);
    frame(kEventFire);
    frames(30);
    EXPECT_EQ(gauge.ki, kCost);
}

INSTANTIATE_TEST_SUITE_P(Kinds, TakenInShot,
                         testing::Values(ShotKinds::kBlast, ShotKinds::kSweep, ShotKinds::kMulti, ShotKinds::kProp,
                                         ShotKinds::kFollow, ShotKinds::kObject, ShotKinds::kRush));

class GuardedShot : public ShotKinds, public testing::WithParamInterface<ShotKinds::Kind> {};

// Also a skill's, which flies on and fades where it is.
TEST_P(GuardedShot, HurtsOnce)
{
    constexpr i32 kDamage = 100, kGuards = 239; // motion

    place(0, 98);
    start(GetParam(), kBurst);
    // Sets the speed in the shot and in its parameters. So slow a shot stays within reach of the
    // guard while it fades, and a second hit would show as more than 100 damage.
    shot_->speed = shot_->slot->parameters->speed = 1.0_r;
    shot_->slot->parameters->kind = EftShotParam::kSkill;
    shot_->slot->parameters->extraHits = 0;
    shot_->endFrames = 20.0_r;
    techniques_.guardDamage[0] = kDamage;
    techniques_.extraHits[0] = 0;
    BtlChar_Get(0)->action = kActionSkill;
    BtlChar *opponent = BtlChar_Get(1);
    opponent->pose.rotation.y = -kHalfPi;
    opponent->animation = kGuards;
    const i32 health = BtlCharApi_GetHp(1);
    frame(kEventStart);
    frame(kEventFire);
    frame(kEventCue1);
    frames(5);
    frame(kEventEnd);
    // Longer than the 20 end frames, so the whole fading lies within the measured time.
    frames(30);
    EXPECT_EQ(BtlCharApi_GetHp(1), health - kDamage);
}

INSTANTIATE_TEST_SUITE_P(Kinds, GuardedShot,
                         testing::Values(ShotKinds::kBlast, ShotKinds::kVolley, ShotKinds::kSweep, ShotKinds::kRing,
                                         ShotKinds::kProp, ShotKinds::kFollow, ShotKinds::kObject, ShotKinds::kRush));

TEST_F(ShotKinds, DiscsFlyOneAfterTheOther)
{
    start(kMulti);
    parametersOf(kBeam)->pieces = 2;
    frame(kEventStart);
    frames(2);
    frame(kEventFire);
    frame();
    EXPECT_EQ(hits().size(), 1u);
    // Each of these events throws one disc, so the second joins the first, which is still flying.
    frame(kEventFire);
    frame();
    EXPECT_EQ(hits().size(), 2u);
    frames(100);
    EXPECT_TRUE(isHeld(kShotIsOver));
}

// The first hit catches him; the second stage is thrown at him and is the one that counts as the last.
TEST_F(ShotKinds, AnObjectTechniqueThrowsASecondTime)
{
    start(kObject, 499);
    frame(kEventStart);
    frame(kEventFire);
    u32 flags = 0;
    for (i32 i = 0; i < 12 && !hits().empty(); i++) {
        // Noted before the frame runs, since the record is gone once the opponent is caught. The
        // loop ends then, or after 12 frames.
        flags = hits()[0]->flags;
        frame();
    }
    EXPECT_TRUE(flags & EftHitRec::kNeverLast);
    EXPECT_TRUE(hits().empty()) << "caught";
    frame(kEventCue1);
    frame(kEventCue2);
    ASSERT_EQ(hits().size(), 1u);
    EXPECT_TRUE(hits()[0]->flags & EftHitRec::kLast);
}

TEST_F(ShotKinds, ARushShotAndAThrownThingFlyToTheOpponent)
{
    for (const Kind kind : {kRush, kProp}) {
        start(kind);
        frame(kEventStart);
        frame(kEventFire);
        ASSERT_EQ(hits().size(), 1u) << i32{kind};
        bool hasHit = false;
        for (i32 i = 0; i < 10; i++) {
            frame();
            // The list may be empty after a hit, so that is asked before the first record is read.
            hasHit |= !hits().empty() && hits()[0]->task->tag & kContactFighter;
        }
        EXPECT_TRUE(hasHit) << i32{kind};
        BtlScene_Term();
    }
}

// Some begin when it has caught the opponent, and outlast it.
TEST_F(ShotKinds, RaysOfAShotLeaveRoomForOthers)
{
    constexpr i32 kMostRays = 4;
    constexpr Vec4 kHere{};

    for (const EftEmitPhase phase : {kAtMarked, kAtCue3}) {
        giveEmitters(EmitterSet(5).addRays(phase, EftEmitRec::kRidesOnShot, 12));
        start(kObject);
        // As many shots as there are places for rays. If each left one ray behind, none would be
        // free and the start below would fail.
        for (i32 i = 0; i < kMostRays; i++) {
            shoot(kBeam);
            frame(kEventStart);
            frame(kEventFire);
            frames(10);
            frame(kEventCue3);
            frame(kEventEnd);
            frames(30);
        }
        EXPECT_TRUE(EftRay_StartHit(0, &kHere, 0, 0, 0.5_r)) << phase;
        BtlScene_Term();
    }
}

// Other rays would follow his shot afterwards.
TEST_F(ShotKinds, RaysOfAFrozenFighterKeepTheirPlace)
{
    constexpr i32 kOthers = 3;
    constexpr Vec4 kHere{};

    giveEmitters(EmitterSet(5).addRays(kAtFire, EftEmitRec::kRidesOnShot, 12));
    place(1, 5000);
    start(kBlast);
    frame(kEventStart);
    frame(kEventFire);
    // While he is frozen his ray keeps its place. That leaves three of the four for others, and a
    // further one is refused. One frame after he thaws the place is free again.
    BtlChar_Get(0)->freezeFrames = 1;
    frames(30);
    for (i32 i = 0; i < kOthers; i++)
        EXPECT_TRUE(EftRay_StartHit(1, &kHere, 0, 1, 10.0_r));
    EXPECT_FALSE(EftRay_StartHit(1, &kHere, 0, 1, 10.0_r));
    BtlChar_Get(0)->freezeFrames = 0;
    frame();
    EXPECT_TRUE(EftRay_StartHit(1, &kHere, 0, 1, 10.0_r));
}

// Although nobody is there to stop it.
TEST_F(ShotKinds, WhatBeginsInAShotsLastFrameEndsAtOnce)
{
    place(1, 5000);
    for (const bool isLast : {false, true}) {
        giveEmitters(EmitterSet(5).addBall(kAtCue1, EftEmitRec::kRidesOnShot, {{255, 255, 255}, 5}));
        start(kBlast);
        frame(kEventStart);
        frame(kEventFire);
        EftShotKind_End(shot_); // at a wall
        // Keeps the ended shot where it is, so that its ball stays in view.
        shot_->path.velocity = {};
        // The first round sends the cue while the shot is still fading, the second in the frame
        // after it is marked as ended. The ball must show in both cases and be gone 20 frames
        // later, although it rides on a shot that no longer guides it.
        while (isLast && !(shot_->flags & EftShotWork::kEnded))
            frame();
        frame(kEventCue1);
        EXPECT_GT(countLitPixels(draw()), 0u);
        frames(20);
        EXPECT_EQ(countLitPixels(draw()), 0u);
        BtlScene_Term();
    }
}

// What he throws is a part of his own figure.
TEST_F(ShotKinds, AFighterHasHisThingAgainAfterAReset)
{
    constexpr i16 kOwnThing = 410;
    const auto isWithout = [] { return BtlObj_Get(0)->flags & BtlObj::partFlag(5); };

    start(kProp, kOwnThing);
    frame(kEventStart);
    EXPECT_FALSE(isWithout());
    frame(kEventFire);
    EXPECT_TRUE(isWithout());
    // The shot is still under way here. The reset has to end it and also give the part back, as no
    // later frame does so.
    BtlScene_Reset(kResetFighter0);
    EXPECT_FALSE(isWithout());
    EXPECT_TRUE(isHeld(kShotIsOver));
}

TEST_F(ShotKinds, OneFlashAtATimeCoversTheScreen)
{
    constexpr EftFlashReq kFlash = {{255.0_r, 255.0_r, 255.0_r, 255.0_r}, 0.5_r, 0.0_r, 1.0_r, 0, 0};

    BtlScene_Init(kLayerEffects);
    const BtlTask *flash = EftFlash_Start(&kFlash);
    ASSERT_TRUE(flash);
    EXPECT_FALSE(EftFlash_Start(&kFlash));
    i32 frames = 0;
    // The task can still be read once it is marked dead. Its place is free only after one more
    // frame, hence the extra frame() before the next flash.
    while (!(flash->flags & BtlTask::kDead) && frames < 100) {
        frame();
        frames++;
    }
    // The times count 30 frames to the unit: 0.5 gives 15 and 1.0 gives 30, while the 0.0 between
    // them still takes one frame.
    EXPECT_EQ(frames, 15 + 1 + 30);
    frame();
    EXPECT_TRUE(EftFlash_Start(&kFlash));
}

} // namespace
