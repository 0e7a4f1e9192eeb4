/*
 * Registers shots by hand, lets the hit code judge them and reads the outcome from the task's
 * result, hits and tag and from the fighters. A frame is EftHit_BeginFrame, then fly for each
 * shot, then finishFrame, and flyAlone does this for a single shot. No scene moves anything: a
 * shot is where fly puts it and a fighter where place puts him. Since a shot's task outlives the
 * frame, flying the same shot again continues its count of hits.
 */
#include "effects/hits.h"

#include "actions/ids.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/flags.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/table.h"
#include "battle/scene.h"
#include "battle/scene/work.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "effects/detection.h"
#include "effects/ki_request.h"
#include "effects/shots/slot.h"
#include "objects/pool.h"
#include "stages/breakables/breakables.h"
#include "sys/heap.h"
#include "sys/tasks/task.h"
#include "tests/battle/battle_setup.h"
#include "tests/disc/fighters/parameters.h"
#include "tests/stages/stage_scene.h"

#include <cmath>

namespace {

// An empty class, so these tasks do nothing by themselves and just carry position, result, hits
// and contacts.
constexpr BtlTaskClass kShot{};

// Holds the data of both kinds of shot, of which fly uses one. The hit record keeps pointers into
// it, so a shot has to stay where it is as long as its record is used.
struct Shot {
    Ref<BtlTask> task;
    EftKiReq blast;
    EftShotParam parameters;
    EftShotSlot slot;
};

class Hits : public StageScene {
protected:
    explicit Hits(i32 fighters = 2)
    {
        sTagActors = fighters;
        BtlPool_Init(0);
        BtlPool_SetCurrent(1);
        EftHit_Init();
        tasks_ = BtlTaskList_Create(nullptr, 8, 0);
        addFighters(fighters);
        // Fighter 0 stands far from the paths most shots take, and fighter 1 on the x axis at 60.
        place(0, {0.0_r, 0.0_r, -200.0_r, 1.0_r});
        place(1, {60.0_r, 0.0_r, 0.0_r, 1.0_r});
    }

    static void place(i32 fighter, const Vec4 &position)
    {
        BtlObj *object = BtlObj_Get(fighter);
        // Does for a placed fighter what a running frame would do. The body comes last because it
        // is built from the matrices, and these from the sampled pose at the new position.
        BtlObjAnim_PlayAuto(object, 0, 2);
        object->placement.position = position;
        BtlObjXf_Update(object);
        BtlObjAnim_SamplePose(object);
        BtlObjPose_CalcMatrices(object);
        BtlObjBody_Update(object, 1);
        // The fighter keeps a position of his own besides that of his object, and both have to
        // agree.
        BtlChar_Get(fighter)->pose.position = position;
    }

    static i32 healthOf(i32 fighter) { return BtlCharApi_GetHp(fighter); }

    Shot makeBlast(i32 owner, i32 strength = 0)
    {
        Shot shot{};
        shot.task = BtlTaskList_AddTail(tasks_, &kShot, nullptr);
        shot.blast.owner = static_cast<i16>(owner);
        shot.blast.strength = strength;
        return shot;
    }

    Shot makeBeam(i32 owner, i32 extraHits = 0)
    {
        Shot shot = makeBlast(owner);
        shot.slot.request.actor = owner;
        shot.slot.request.slot = 2;
        // This kind makes fly register the shot as a technique. Extra hits are those beyond the
        // first.
        shot.parameters.kind = EftShotParam::kTechnique;
        shot.parameters.extraHits = static_cast<i8>(extraHits);
        shot.parameters.hitScale = 0.1_r;
        return shot;
    }

    // Registers a shot that has flown from one place to another in this frame.
    static void fly(Shot *shot, const Vec4 &from, const Vec4 &to)
    {
        EftHitRec *record = EftHit_GetNew();
        record->position = to;
        record->previousPosition = from;
        record->task = shot->task;
        if (shot->parameters.kind == EftShotParam::kTechnique) {
            // Linked here and not in makeBeam, which returns the shot by value: a pointer set
            // there could be left pointing at the old place.
            shot->slot.parameters = &shot->parameters;
            record->technique = &shot->slot;
        } else {
            record->blast = &shot->blast;
        }
        // One sphere at each end of the way, so that something thin between them is met too. The
        // current place is handed over first and the earlier one second.
        ColSphere *now = EftHitArena_AllocSphere(), *before = EftHitArena_AllocSphere();
        ColSphere_Set(now, &to, 2.0_r);
        ColSphere_Set(before, &from, 2.0_r);
        EftHit_SetShapeSpheres(record, now, before);
        EftHit_Add(record);
    }

    static void finishFrame()
    {
        // The stage comes first and cuts a shot's way short where it meets a wall. Otherwise
        // detection would reach a fighter who stands behind it.
        EftHit_ClampToStage();
        EftDet_Update();
        EftHit_UpdateResults();
        EftHit_SpawnImpacts();
    }

    static i32 flyAlone(Shot *shot, const Vec4 &from, const Vec4 &to)
    {
        EftHit_BeginFrame();
        fly(shot, from, to);
        finishFrame();
        return shot->task->result;
    }

private:
    static void addFighters(i32 count)
    {
        for (i32 side = 0; side < count; side++) {
            setUpTeam(side, BattleSide::kHuman, {kSailor});
            BattleSide_SetObjId(side, create(side, 0)->id);
        }
        // The fighters are allocated once all the objects exist and each side knows the id of its
        // own.
        BtlChar_AllocAll(count);
        for (i32 fighter = 0; fighter < count; fighter++)
            BtlChar_SetHeldFlag(BtlChar_Get(fighter), kFlagFight);
    }

    Ref<BtlTaskList> tasks_;
};

Vec4 at(float x, float y, float z)
{
    return {Real(x), Real(y), Real(z), 1.0_r};
}

// The first shot goes from x = 0 to 20 and the second from 30 to 10, so they cross within one
// frame. Equal strengths end both, a beam beats even a blast of strength 3, and shots of one
// fighter ignore each other.
TEST_F(Hits, TheWeakerOfTwoShotsEnds)
{
    struct Case {
        Shot first, second;
        i32 firstResult, secondResult;
    } cases[] = {
        {makeBlast(0, 1), makeBlast(1, 1), kHitStopped, kHitStopped},
        {makeBlast(0, 2), makeBlast(1, 1), kHitNothing, kHitStopped},
        {makeBlast(0, 3), makeBeam(1), kHitStopped, kHitNothing},
        {makeBlast(0, 1), makeBlast(0, 2), kHitNothing, kHitNothing}, // of one fighter
    };
    for (Case &c : cases) {
        EftHit_BeginFrame();
        fly(&c.first, at(0, -10, 0), at(20, -10, 0));
        fly(&c.second, at(30, -10, 0), at(10, -10, 0));
        finishFrame();
        EXPECT_EQ(c.first.task->result, c.firstResult) << &c - cases;
        EXPECT_EQ(c.second.task->result, c.secondResult) << &c - cases;
    }
}

TEST_F(Hits, TheStageStopsAShotWhereItMeetsIt)
{
    Shot shot = makeBlast(0);
    EXPECT_EQ(flyAlone(&shot, at(0, -10, 0), at(20, -10, 0)), kHitNothing);
    // Up is negative y, so this way leads from above the ground to below it. The shot is put back
    // to where it met the ground, at y = 0.
    EXPECT_EQ(flyAlone(&shot, at(20, -10, 0), at(20, 10, 0)), kHitEnded);
    EXPECT_NEAR(float(shot.task->position.y), 0, 0.5);
    EXPECT_TRUE(shot.task->tag & kContactShown);

    Shot far = makeBlast(0);
    EXPECT_EQ(flyAlone(&far, at(390, -10, 0), at(410, -10, 0)), kHitEnded) << "outside the fighters' circle";
    // The way from 390 to 410 is cut at 400, where the shot ends.
    EXPECT_NEAR(float(far.task->position.x), 400, 0.01);
}

TEST_F(Hits, ATechniqueBreaksAColumnAndFliesOn)
{
    constexpr i32 kColumn = 0; // at 110, 110

    Shot blast = makeBlast(0), beam = makeBeam(0);
    // The blast goes first, while the column still stands, and ends there without breaking it. The
    // beam then takes the same way and isn't stopped.
    EXPECT_EQ(flyAlone(&blast, at(90, -20, 110), at(120, -20, 110)), kHitEnded);
    EXPECT_FALSE(BtlStage_IsObjBroken(kColumn));
    EXPECT_EQ(flyAlone(&beam, at(90, -20, 110), at(120, -20, 110)), kHitNothing);
    EXPECT_TRUE(BtlStage_IsObjBroken(kColumn));
}

// While the stage is exchanged nothing registers, but some shots fly on and ask for shapes.
TEST_F(Hits, ShapesNeverRunOutOfTheirRoom)
{
    Shot shot = makeBlast(0);
    flyAlone(&shot, at(0, -10, 0), at(20, -10, 0));
    gBattleWork.flags |= BattleWork::kPaused;
    const auto *first = reinterpret_cast<u8 *>(EftHitArena_AllocSphere());
    // No frame begins between these requests, so the room has to be handed out again. Each shape
    // must end within 6144 bytes of the first.
    for (i32 frame = 0; frame < 1000; frame++) {
        const auto *shape = reinterpret_cast<u8 *>(EftHitArena_AllocBox());
        EXPECT_LE(shape + sizeof(ColCapsule) - first, 6144);
    }
    EftHit_BeginFrame();
    EXPECT_EQ(EftHit_GetList()->count, 1) << "the last frame's records stay";
}

TEST_F(Hits, ABlastHurtsTheOpponentOnce)
{
    const i32 health = healthOf(1);
    ASSERT_GT(health, 0);
    Shot wide = makeBlast(0), own = makeBlast(1), shot = makeBlast(0);
    // Passes 30 units beside the opponent. The next one goes right through him, but is his own.
    EXPECT_EQ(flyAlone(&wide, at(30, -10, 30), at(90, -10, 30)), kHitNothing);
    EXPECT_EQ(flyAlone(&own, at(30, -10, 0), at(90, -10, 0)), kHitNothing);
    EXPECT_EQ(flyAlone(&shot, at(30, -10, 0), at(90, -10, 0)), kHitStopped);
    EXPECT_LT(healthOf(1), health);
    // The shot is put back to the surface of the body, a little before its centre at 60.
    EXPECT_LT(float(shot.task->position.x), 60);
    EXPECT_GT(float(shot.task->position.x), 50);

    const i32 left = healthOf(1);
    // The task has already hit, so a second flight through him costs no more health.
    flyAlone(&shot, at(30, -10, 0), at(90, -10, 0));
    EXPECT_EQ(healthOf(1), left);
}

TEST_F(Hits, WhatStandsBeforeHimProtectsAFighter)
{
    place(1, at(130, 0, 110)); // behind the column
    const i32 health = healthOf(1);
    Shot shot = makeBlast(0);
    // The way crosses the column at 110 before the fighter at 130. The result is that of the
    // stage, kHitEnded, and not kHitStopped.
    EXPECT_EQ(flyAlone(&shot, at(90, -10, 110), at(150, -10, 110)), kHitEnded);
    EXPECT_EQ(healthOf(1), health);
}

TEST_F(Hits, ABeamHitsAsOftenAsItMay)
{
    constexpr i32 kExtraHits = 3;

    Shot beam = makeBeam(0, kExtraHits);
    beam.parameters.hitInterval = 2;
    std::vector<i32> results;
    while (results.size() < 20 && (results.empty() || results.back() == kHitRepeats))
        results.push_back(flyAlone(&beam, at(30, -10, 0), at(90, -10, 0)));
    // With an interval of 2 the beam hits in frames 1, 3, 5 and 7. The first six results let it go
    // on, and the fourth hit, the first plus three extra, ends it.
    EXPECT_EQ(results, (std::vector<i32>{1, 1, 1, 1, 1, 1, kHitEnded}));
    EXPECT_EQ(beam.task->hits, kExtraHits + 1);
}

// What stays in place isn't on its way to anybody, and nobody waits for it.
TEST_F(Hits, OnlySomeAreInTheAir)
{
    const struct {
        const char *name;
        i32 slot;
        u32 flags;
        i32 own, incoming;
    } cases[] = {{"beam", 2, 0, 1, 1}, {"skill", 1, 0, 1, 0}, {"stays in place", 2, EftShotParam::kNoAbsorb, 0, 0}};
    for (const auto &row : cases) {
        Shot beam = makeBeam(0);
        beam.slot.request.slot = row.slot;
        beam.parameters.flags = row.flags;
        // The frame isn't finished here: both questions are answered from the shots registered so
        // far. The short way ends well before fighter 1.
        EftHit_BeginFrame();
        fly(&beam, at(0, 0, 0), at(10, 0, 0));
        EXPECT_EQ(BtlMove_CountOwnBeams(BtlChar_Get(0)), row.own) << row.name;
        EXPECT_EQ(BtlMove_IsBlastIncoming(BtlChar_Get(1), 1, 1, 1, 10.0_r), row.incoming) << row.name;
    }
}

// Two against two, the enemies one behind the other.
class TagHits : public Hits {
protected:
    // Fighters 0 and 2 are partners against 1 and 3. The partner stands off the line of fire, on
    // which 3 comes first at 50 and 1 behind him at 75.
    TagHits() : Hits(4)
    {
        place(1, at(75, 0, 0));
        place(2, at(0, 0, 200));
        place(3, at(50, 0, 0));
    }

    void shoot(Shot *shot) { result = flyAlone(shot, at(30, -10, 0), at(100, -10, 0)); }

    i32 result = kHitNothing;
};

TEST_F(TagHits, ABlastStopsAtTheNearestEnemy)
{
    const i32 first = healthOf(3), second = healthOf(1);
    Shot shot = makeBlast(0);
    shoot(&shot);
    EXPECT_EQ(result, kHitStopped);
    EXPECT_LT(healthOf(3), first);
    EXPECT_EQ(healthOf(1), second);
    // Asked about fighter 1, who wasn't struck, it names 3, who was.
    EXPECT_EQ(EftDet_TagHitTarget(0, 1), 3);
}

TEST_F(TagHits, ABeamCountsItsHitsForEachEnemy)
{
    Shot beam = makeBeam(0, 2);
    beam.parameters.hitInterval = 1;
    shoot(&beam);
    EXPECT_EQ(result, kHitRepeats);
    EXPECT_EQ(EftDet_TagHitTarget(0, 1), 1);
    EXPECT_EQ(EftDet_TagHitTarget(0, 3), 3);
    // Two enemies struck in one frame count as one hit of the task.
    EXPECT_EQ(beam.task->hits, 1);

    // With 3 out of the way, two more frames bring fighter 1 to his three hits, and the beam ends.
    // If the hits on both were added up, it would end a frame earlier.
    place(3, at(50, 0, 300));
    shoot(&beam);
    shoot(&beam);
    EXPECT_EQ(result, kHitEnded);
    EXPECT_EQ(beam.task->hits, 3);
}

// Not away from whomever they look at.
TEST_F(TagHits, SkillsThrowTheirVictimsAwayFromTheOwner)
{
    place(2, at(200, 0, 0));
    // Fighter 3 now looks along x at 2, so a throw judged by his own view would be a quarter turn
    // off. From the owner at (0, -200) to him at (50, 0) the yaw is atan2(50, 200), about 0.245.
    TagBattle_SetTarget(3, 2);
    BtlChar_Get(0)->pose.rotation.y = BtlOpp_GetYaw(BtlChar_Get(0));
    Shot strike = makeBeam(0);
    strike.slot.request.slot = 0;
    shoot(&strike);
    EXPECT_TRUE(strike.task->tag & kContactFighter);
    EXPECT_NEAR(float(BtlChar_Get(3)->reactHitYaw), std::atan2(50, 200), 0.01);
}

// Of two whom a beam strikes, the owner's target meets its last consequence. So does whom it strikes later.
TEST_F(TagHits, ABeamChangesItsTargetsForm)
{
    BtlParamPack pack = makeFighterParameters(0);
    pack.techniques.flags[0] |= BtlSuperBlock::kVictimChangesForm;
    // The object keeps a pointer to the local pack, which has to last until the end of the test.
    BtlObj_Get(0)->files.techniques = &pack.techniques;
    BtlChar_Get(0)->action = kActionBeam;
    // Made by hand for the calls of BtlScene_CheckStageChange below, as no scene is running.
    gBtlSeq = Heap_New<BtlSeqWork>();
    gBtlSeq->state = BtlSeqWork::kFighting;
    gBtlScene = Heap_New<BtlSceneWork>();
    TagBattle_SetTarget(0, 3);

    Shot beam = makeBeam(0, 2);
    shoot(&beam);
    // The flag is set by hand after the frame, so the beam counts as being at its last hit
    // although it has more left.
    EftHit_GetList()->records[0].flags |= EftHitRec::kLast;
    BtlScene_CheckStageChange();
    EXPECT_TRUE(BtlChar_TestFlag(BtlChar_Get(3), kFlagLostClash));
    // He was struck by the same beam in the same frame, but isn't the target.
    EXPECT_FALSE(BtlChar_TestFlag(BtlChar_Get(1), kFlagLostClash));

    // The target is out of reach now, so fighter 1 is the one struck and meets the consequence in
    // his turn.
    place(3, at(50, 0, 300));
    shoot(&beam);
    EftHit_GetList()->records[0].flags |= EftHitRec::kLast;
    BtlScene_CheckStageChange();
    EXPECT_TRUE(BtlChar_TestFlag(BtlChar_Get(1), kFlagLostClash));

    // Cleared so that a second change would be noticed when the same beam strikes him again.
    BtlChar_ClearFlag(BtlChar_Get(1), kFlagLostClash);
    shoot(&beam);
    EftHit_GetList()->records[0].flags |= EftHitRec::kLast;
    BtlScene_CheckStageChange();
    EXPECT_FALSE(BtlChar_TestFlag(BtlChar_Get(1), kFlagLostClash)) << "once for each";
}

} // namespace
