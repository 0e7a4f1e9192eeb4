/*
 * Plays technique actions on two fighters without a whole battle around them. A test edits the
 * first fighter's technique record, enters an action and advances it with BtlMove_UpdateAction,
 * one call per frame, then looks at the motion, the queued damage or the next requested action.
 * Some tests call a handler or a damage function directly instead. The damage of a rush has an
 * order to keep: its steps are measured first, then the throw starts, then the damage is set up
 * from what was measured.
 */
#include "actions/handlers.h"
#include "actions/super/framework.h"
#include "actions/super/throws.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input_build.h"
#include "battle/hits/responses.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/actions/acting_fighters.h"
#include "tests/disc/byte_pairs.h"
#include "tests/sys/game_data.h"

#include <algorithm>

namespace {

constexpr i32 kFirst = BtlSuperBlock::kFirstSlot;

class TechniqueActions : public ActingFighters {
protected:
    // Types and drains are cleared so that a test sees just the ones it sets itself. Both flags
    // belong to the ordinary state of a fight with a target.
    TechniqueActions()
    {
        std::ranges::fill(block.type, i8{0});
        std::ranges::fill(block.drain, 0);
        BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
        BtlChar_SetHeldFlag(fighter, kFlagFight);
    }

    // Until the motion changes; the motions of these fighters last 20 frames.
    i32 framesOf(i32 motion)
    {
        // The first loop waits for the motion to begin, the second counts from 0 how long it
        // stays. A motion that never comes gives 0, and one that never ends gives 400 instead of
        // hanging the test.
        i32 frames = 0;
        for (; fighter->animation != motion && frames < 400; frames++)
            BtlMove_UpdateAction(fighter);
        for (frames = 0; fighter->animation == motion && frames < 400; frames++)
            BtlMove_UpdateAction(fighter);
        return frames;
    }

    BtlSuperBlock &block = parameters[0].techniques;
};

// Nothing draws shots here, so nobody says that one has ended.
TEST_F(TechniqueActions, BeamsGoOnWithoutTheirShot)
{
    enter(kActionBeam);
    // The motion itself lasts 20 frames, so 151 shows a wait that runs out. The charge has to be
    // asked about before the hold, since the calls follow one running action.
    EXPECT_EQ(framesOf(BtlSuper_GetMotion(kFirst, kSuperCharge)), 151);
    EXPECT_EQ(framesOf(BtlSuper_GetMotion(kFirst, kSuperHold)), 151);
}

TEST_F(TechniqueActions, AChargedBeamIsFullAtHalfItsTime)
{
    block.chargeLimit[0] = 2.0_r;
    enter(kActionChargeSuper);
    i32 frames = 0, fullAt = 0;
    while (fighter->animation != BtlSuper_GetMotion(kFirst, kSuperFire) && frames < 200) {
        BtlMove_UpdateAction(fighter);
        // Frames count while the charge motion shows, not during the way into it. The limit of 2.0
        // comes to 60 of them, and the charge reaches 1.0 at the 30th.
        frames += fighter->animation == BtlSuper_GetMotion(kFirst, kSuperCharge);
        if (!fullAt && fighter->techCharge >= 1.0_r)
            fullAt = frames;
    }
    EXPECT_EQ(fullAt, 30);
    EXPECT_EQ(frames, 60);
}

TEST_F(TechniqueActions, ADashEndsAfterItsTime)
{
    block.shotTime[0] = 1.0_r;
    block.rushSpeed[0] = 300.0_r;
    // Too far away to be reached: even at 300 a frame, 32 frames cover 9600. So it is the time of
    // 1.0, about 30 frames, that ends the dash.
    other->pose.position.z = 100000.0_r;
    fighter->pose.frameMovement.z = 20.0_r;
    enter(kActionRushSuperStraight);
    const i32 frames = framesOf(BtlSuper_GetMotion(kFirst, kSuperHold));
    EXPECT_GE(frames, 30);
    EXPECT_LE(frames, 32);
}

TEST_F(TechniqueActions, ACatchTakesItsDamageBitByBit)
{
    const struct {
        i32 damage, hits;
        i32 total, perHit;
    } cases[] = {{1234, 10, 1240, 90}, {300000, 0, 300000, 15000}};
    // The total is rounded up to a ten, 1234 to 1240. The share fits a division by the hits plus
    // five: 1240 / 15 is 82.7, rounded up to 90. Ten such hits take 900 and leave a rest. Without
    // hits the share still gets a value and hitsLeft stays 0.
    for (const auto &catching : cases) {
        SCOPED_TRACE(catching.damage);
        block.damage[0] = catching.damage;
        block.extraHits[0] = 0;
        fighter->rush = {};
        // Written by hand here in place of measuring the steps.
        fighter->rushMeasure.hitEvents = catching.hits;
        BtlSuper_SetupRushDamage(fighter, kFirst, 0);
        EXPECT_EQ(fighter->queuedDamage.total, catching.total);
        EXPECT_EQ(fighter->queuedDamage.perHit, catching.perHit);
        EXPECT_EQ(fighter->queuedDamage.hitsLeft, catching.hits);
    }
}

// What he has counted on his way to the victim is still there when he has caught him.
TEST_F(TechniqueActions, ACatchIsMeasuredBefore)
{
    constexpr i32 kSteps = 2;

    Bytes clip;
    // The 5 is the number of events that follow, each 16 bytes long: the event, its frame and
    // padding. Adding an event means raising it.
    clip.zeros(sizeof(BtlMotion)).set(1, u8{5}).set(2, u16{60});
    const struct {
        u64 event;
        u16 frame;
    } events[] = {{BtlMotionEvent::kHurts, 4},
                  {BtlMotionEvent::kHurts, 8},
                  {BtlMotionEvent::kDrainBegins, 10},
                  {BtlMotionEvent::kHurts, 12},
                  {BtlMotionEvent::kDrainEnds, 30}};
    for (const auto &event : events)
        clip.put(event.event).put(event.frame).put(u16{0}).put(u32{0});
    // All motions share this clip, so each step brings the same three blows, whichever motion it
    // plays.
    std::ranges::fill(BtlObj_Get(fighter->objectId)->files.motions,
                      static_cast<BtlMotion *>(loadSample(packAsItIs(clip.zeros(64)))));
    block.stepCount[0] = kSteps;
    block.damage[0] = 1234;
    block.extraHits[0] = 0;
    block.drain[0] = 3000;
    // Measuring is called again and again while a form loads, and for steps past the count.
    // Neither may add anything: if all three calls counted, the two steps would give 18 hits
    // instead of 6.
    for (i32 step = 0; step < 10; step++) {
        for (const i32 formLoads : {1, 1, 0}) {
            gBtlChars->change.busy = formLoads;
            BtlSuper_MeasureRushStep(fighter, kFirst, step);
        }
    }
    fighter->reactCode = other->reactCode = kReactNone;
    ASSERT_TRUE(BtlColl_StartThrow(fighter, other, kFirst, 0));
    EXPECT_TRUE(BtlChar_TestFlag(other, kFlagIgnoresRushes));
    EXPECT_FALSE(BtlChar_TestFlag(other, kFlagIgnoresFighters)); // an ally may still strike
    BtlSuper_SetupRushDamage(fighter, kFirst, 0);

    // A reference, so the checks after the second setup see the new values.
    const BtlQueuedDamage &queued = fighter->queuedDamage;
    EXPECT_EQ(queued.hitsLeft, 3 * kSteps);
    EXPECT_EQ(queued.perHit, 120); // 1240 / 11
    EXPECT_EQ(queued.drainStart, 10);
    EXPECT_EQ(queued.drainEnd, 30);
    EXPECT_EQ(queued.healthDrainStep, 301);

    // The blow that ends a rush is one motion.
    BtlAnim_Play(fighter, BtlSuper_GetMotion(kFirst, kSuperFinish), 0.0_r);
    // With 1 as the last argument the playing motion is what counts, so the finish has to be
    // started first. It brings its own three blows, not the six of the steps.
    BtlSuper_SetupRushDamage(fighter, kFirst, 1);
    EXPECT_EQ(queued.hitsLeft, 3);
    EXPECT_EQ(queued.drainStart, 10);
}

TEST_F(TechniqueActions, StrugglesBeginWithThePowerOfTheTechnique)
{
    const struct {
        std::vector<i32> abilities;
        i32 points;
    } cases[] = {{{}, 10}, {{19}, 16}, {{19, 106}, 6}};
    block.power[0] = 200;
    for (const auto &struggle : cases) {
        setAbilities(fighter, struggle.abilities);
        enter(kActionStruggle);
        EXPECT_EQ(fighter->strugglePoints, struggle.points);
        // The request takes effect with the next update, and leaving the struggle must clear the
        // points.
        BtlAct_Request(fighter, kActionNeutral);
        BtlMove_UpdateAction(fighter);
        EXPECT_EQ(fighter->strugglePoints, 0);
    }
}

// He may begin some frames after his attacker, who has then taken his new form or his partner already. A partner for
// whom no step waits, or whom none would show, never comes.
TEST_F(TechniqueActions, AVictimLeavesTheSequenceAfterHisAttacker)
{
    // A waitStep of -1 is a case of its own, a partner for whom no step waits, so having no
    // partner needs another number.
    constexpr i32 kLate = 4, kNoPartner = -2, kNever = -1;

    const struct {
        i32 steps, waitStep, victimChangesAt;
    } cases[] = {{2, kNoPartner, kNever},
                 {2, -1, kNever},
                 {2, 0, kNever},
                 {2, 1, kNever},
                 {2, 7, kNever},
                 {3, 1, 0},
                 {3, 1, 1},
                 {3, 1, 2},
                 {4, 2, 0},
                 {3, 7, 2}};
    for (const auto &sequence : cases) {
        SCOPED_TRACE(testing::Message() << sequence.waitStep << " " << sequence.victimChangesAt);
        const bool hasPartner = sequence.waitStep != kNoPartner;
        BtlRushState rush{};
        rush.slot = kFirst;
        rush.stepCount = sequence.steps;
        rush.attacker = fighter->actor;
        rush.victim = other->actor;
        rush.attackerChangesForm = !hasPartner;
        rush.victimChangesForm = sequence.victimChangesAt != kNever;
        rush.partnerChara = hasPartner ? 0 : -1;
        rush.loadWaitStep = sequence.waitStep;
        // The victim's change of form also ends the sequence: with three steps and a change at 0,
        // the first step is the last.
        rush.lastStep = sequence.victimChangesAt;
        fighter->rush = other->rush = rush;
        // The partner belongs to the attacker, so the victim's copy of the state names none.
        other->rush.partnerChara = -1;
        BtlAct_Request(fighter, kActionRushSequence);
        for (i32 frame = 0; frame < 200; frame++) {
            if (frame == kLate)
                BtlAct_Request(other, kActionRushSequenceVictim);
            // The attacker moves first in each frame, and by the victim's first update he has
            // already had four of his own.
            for (BtlChar *each : {fighter, other}) {
                BtlChar_ClearFlag(each, kFlagAnimationStarted);
                BtlMove_UpdateAction(each);
            }
            BtlChange_Update();
            // Nothing is really loaded here, so the test reports it as done. Otherwise whoever
            // waits for a form or a partner would wait through all 200 frames.
            if (!BtlChange_IsLoaded())
                BtlChange_SetLoaded();
        }
        EXPECT_FALSE(BtlCharApi_IsInRushSequence(fighter->objectId));
        EXPECT_FALSE(BtlCharApi_IsInRushSequence(other->objectId));
        EXPECT_FALSE(BtlChars_IsTimeStopped());
    }
}

// The ground takes 500 from whoever is dragged into it.
TEST_F(TechniqueActions, WhoDiesAtTheGroundDoesNotGetUp)
{
    // 400 is used up by the 500 and ends in a fall, while 4000 leaves 3500 and he recovers.
    for (const i32 health : {400, 4000}) {
        fighter->members[0].gauge.health = health;
        BtlChar_SetFlag(fighter, kFlagTargetAtFloorLimit);
        BtlAct_DraggedDown(fighter, kActDecide);
        EXPECT_EQ(fighter->requestedAction, health > 500 ? kActionQuickRecovery : kActionFall);
    }
}

// With the hand of a thrower who has let go, the victim falls.
TEST_F(TechniqueActions, AThrownFighterAlwaysComesFree)
{
    for (i32 reaction = 0; reaction < kReactCodes; reaction++) {
        SCOPED_TRACE(reaction);
        // Emptied for each reaction, so nothing of the previous throw is left.
        fighter->thrown = {};
        fighter->thrown.reaction = reaction;
        enter(kActionThrown);
        i32 frames = 0;
        for (; fighter->requestedAction == kNoAction && frames < 100; frames++)
            BtlMove_UpdateAction(fighter);
        EXPECT_LT(frames, 100);
    }
}

// There is one cut for either side, however many fight.
TEST_F(TechniqueActions, ALostStruggleIsSeenFromTheLosersSide)
{
    for (i32 actor = 0; actor < 10; actor++) {
        fighter->actor = actor;
        BtlAct_ClashLostHandler(fighter, kActEnter);
        // Even actors get cut 33 and odd ones 34, so actor 7 has the same cut as actor 1.
        EXPECT_EQ(fighter->camera.cut.number, 33 + actor % 2);
    }
}

} // namespace
