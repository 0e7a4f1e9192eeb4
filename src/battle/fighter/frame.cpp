/*
 * Takes the fighters through a frame in passes: a step runs for one fighter after another before
 * the next step starts, so later passes can rely on where everybody stands by then. Position lives
 * twice, in the fighter's pose and in his object, and the steps copy it one way or the other as
 * they change it. Numbered snapshots between the passes let later code measure how far a given
 * pass moved somebody. Pausing and swapping the stage cut most entry points short, and frozen
 * fighters are skipped by most steps. The entry points must run in the order sample, input, main,
 * post-scene, end.
 */
#include "battle/fighter/frame.h"

#include "actions/body_change.h"
#include "actions/parameters.h"
#include "battle/abilities.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/partner.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/stats.h"
#include "battle/fighter/table.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "battle/game.h"
#include "battle/hits/clash.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/scene.h"
#include "battle/sequence.h"
#include "battle/sound_requests.h"
#include "battle/tag.h"
#include "battle/tag/cut_trace.h"
#include "battle/tag/fusion.h"
#include "cameras/cut_camera.h"
#include "objects/files/character_files.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "stages/ground.h"
#include "stages/trace.h"
#include "sys/heap.h"
#include "sys/math/vector.h"

#include <algorithm>

static bool isPaused()
{
    return gBattleWork.flags & BattleWork::kPaused;
}

static bool swapsStage()
{
    return gBattleWork.flags & BattleWork::kSwapsStage;
}

template <class Step>
static void forAll(Step step)
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        step(&gBtlChars->fighters[actor]);
}

// The heap is checked after each step under a number that says whose it was.
static void forAwake(void (*step)(BtlChar *), i32 check = 0)
{
    // Whether a fighter is frozen is asked right before his own step. The heap check runs for
    // frozen ones too, and a check of 0 turns it off: 120 with actor 1 reports as 121.
    forAll([=](BtlChar *fighter) {
        if (!BtlChar_IsFrozen(fighter))
            step(fighter);
        if (check)
            Heap_TagCheck(check + fighter->actor);
    });
}

// Moves the object to where the fighter is, with the matrices of its nodes.
static void poseObject(BtlChar *fighter)
{
    // The object has to be placed first, as the matrices are worked out from it.
    BtlChar_PoseToObj(fighter, 0);
    BtlObjPose_CalcMatrices(BtlChar_GetObj(fighter));
}

static void showFighter(BtlChar *fighter, bool isShown)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    object->flags = isShown ? object->flags | BtlObj::kShown : object->flags & ~BtlObj::kShown;
}

i32 BtlChars_CheckStart()
{
    const i32 state = BtlSeq_GetState();
    if (state != BtlSeqWork::kReady && state != BtlSeqWork::kFighting)
        return 0;
    // Read before the flag is set below, so 1 is returned once per start and later calls return 0.
    const bool begins = !gBtlChars->started && Battle_GetMode() != kModeStory; // a story sets up its fighters itself
    if (begins)
        BtlChar_ResetAll();
    // Set in a story as well, although nobody was reset: the frame counter and the breaking of the
    // stage wait for it.
    gBtlChars->started = 1;
    return begins;
}

void BtlChars_SampleInput()
{
    if (isPaused() || swapsStage())
        return;
    forAll([](BtlChar *fighter) {
        // A frozen fighter keeps his last record. One who is absent through fusion is still
        // sampled, and BtlChar_BeginFrame makes the same exception, so his input stays current.
        if (BtlChar_IsFrozen(fighter) && !TagFusion_Absent(fighter->actor))
            return;
        BtlChar_SetStage(fighter, kPhaseInput);
        BtlInput_Sample(fighter);
    });
}

static void countFrame()
{
    constexpr i32 kFrames = 1 << 30;

    // While time is stopped the counter and the stage timer stand still, except in a tag-team
    // battle, where they go on.
    if (!gBtlChars->started || (BtlChars_IsTimeStopped() && !TagBattle_Active()))
        return;
    // The mask works because kFrames is a power of two: after 1073741823 comes 0, and the counter
    // does not turn negative.
    gBtlChars->frame = (gBtlChars->frame + 1) & (kFrames - 1);
    gBtlChars->stageTimer = std::max(gBtlChars->stageTimer - 1, 0);
}

static void BtlChars_CheckRoundReset()
{
    constexpr i32 kFightersEffects = 4;

    bool restarts = false;
    // One fighter's request restarts the round for all. All flags are read before the first reset,
    // which could otherwise disturb the answer.
    forAll([&](BtlChar *fighter) { restarts |= BtlChar_TestFlag(fighter, kFlagRestartRound) != 0; });
    if (!restarts)
        return;
    forAll(BtlChar_ResetRound);
    KlxBodyChange_Reset();
    BtlScene_Reset(kFightersEffects);
}

// How often dashes and vanishing smashes may follow one another.
static void updateChainLimits(BtlChar *fighter)
{
    // The two abilities do not add up: the stronger gives 2 whether or not the weaker is there,
    // the weaker alone gives 1. A powered fighter with a chain of 3 and the weaker ability gets 3
    // + 1 = 4, an unpowered one without either gets 1.
    const auto bonus = [fighter](i32 two, i32 one) {
        return BtlMember_HasAbility(fighter, two) ? 2 : BtlMember_HasAbility(fighter, one) != 0;
    };
    const bool isPowered = BtlChar_TestFlag(fighter, kFlagMaxPower);
    fighter->dashChainLimit =
        (isPowered ? BtlParam_GetPoweredDashChain(fighter) : 1) + bonus(kAbilityDashChain2, kAbilityDashChain1);
    fighter->vanishChainLimit =
        (isPowered ? BtlParam_GetPoweredVanishChain(fighter) : 1) + bonus(kAbilityVanishChain2, kAbilityVanishChain1);
}

// Scripts may have changed the members' items.
static void reloadMembers(BtlChar *fighter)
{
    // The member number is added to the flag number, so the reload flags must stay consecutive, in
    // the members' order. Each is cleared once it is served, and a frozen fighter's requests wait
    // until he thaws.
    for (i32 member = 0; member < BtlChar::kMembers; member++) {
        if (BtlChar_TestFlag(fighter, kFlagReloadStats + member)) {
            BtlChar_CopyMemberBonus(fighter, member);
            BtlChar_ClearFlag(fighter, kFlagReloadStats + member);
        }
        if (BtlChar_TestFlag(fighter, kFlagReloadAbilities + member)) {
            BtlChar_CopyMemberAbility(fighter, member);
            BtlChar_ClearFlag(fighter, kFlagReloadAbilities + member);
        }
    }
}

static void BtlChar_BeginFrame(BtlChar *fighter)
{
    // Called for frozen fighters too, because one who is absent through fusion must still take in
    // the input that was sampled for him.
    if (BtlChar_IsFrozen(fighter)) {
        if (TagFusion_Absent(fighter->actor))
            BtlInput_Update(fighter);
        return;
    }
    BtlChar_SetStage(fighter, kPhaseBegin);
    // Has to come before the object is read back, or the previous pose would already be the new
    // one.
    fighter->previousPose = fighter->pose;
    BtlChar_ObjToPose(fighter);
    // Zeroed after the object is read, so that the lean starts from nothing whatever the read left
    // there.
    fighter->pose.leanX = fighter->pose.leanZ = 0.0_r;
    BtlChar_ClearSnapshots(fighter);
    // The last frame's action and animation are kept here, before BtlChar_UpdateMotion can change
    // them.
    fighter->prevAction = fighter->action;
    fighter->prevActionFrame = fighter->actionFrame;
    fighter->prevAnimation = fighter->animation;
    BtlAnim_SetHitScale(fighter, 1.0_r);
    BtlAnim_SetRate(fighter, 1.0_r);
    fighter->combo.newHit = fighter->combo.newDamage = 0;
    BtlChar_SetLookEnabled(fighter, 0);
    BtlChar_TickVoiceTimers(fighter);
    BtlColl_ClearActionBits(fighter);
    // Copied before they are cleared: later steps collect this frame's bits from zero and can
    // compare them with the last frame's.
    std::ranges::copy(fighter->effectBits, fighter->previousEffectBits);
    std::ranges::fill(fighter->effectBits, u8{0});
    updateChainLimits(fighter);
    fighter->frameBits = 0;
    fighter->heldTechSlot = fighter->livePromptSlot = -1;
    BtlInput_Update(fighter);
    reloadMembers(fighter);
}

void BtlChar_UpdateLockOn(BtlChar *fighter)
{
    // Somebody who is close stays so a little longer: ask before the flag goes.
    const bool isClose = BtlOpp_GetDistance(fighter) < BtlChar_GetSpacing(fighter, 0);
    BtlChar_ClearFlag(fighter, kFlagTargetClose);
    // Losing sight, a request to drop or a focus elsewhere ends the lock. The further conditions
    // below only keep it from being renewed here and do not clear it.
    const bool isLost = BtlChar_TestFlag(fighter, kFlagDropLockOn) || BtlChar_TestFlag(fighter, kFlagTargetOutOfSight);
    const bool looksElsewhere = TagBattle_Focus(fighter->actor) != -1;
    if (isLost || looksElsewhere)
        BtlChar_ClearFlag(fighter, kFlagLockedOn);
    if (isLost || looksElsewhere || BtlChar_TestFlag(fighter, kFlagNoLockOn) || fighter->reactCode > kReactNoFlinch ||
        !isClose)
        return;
    BtlChar_SetHeldFlag(fighter, kFlagTargetClose);
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
}

static void BtlChar_UpdateSeqFlags(BtlChar *fighter)
{
    // Indexed by the state of the sequence: the first two states count as intro, the last three as
    // finish. State 3, for example, raises kFlagFight.
    constexpr i32 kFlags[] = {kFlagIntro, kFlagIntro, kFlagReady, kFlagFight, kFlagFinish, kFlagFinish, kFlagFinish};

    // Clears everything from intro to finish, so these flags must stay next to each other. A state
    // outside the table leaves them all down.
    BtlChar_ClearFlagRange(fighter, kFlagIntro, kFlagFinish);
    const i32 state = BtlSeq_GetState();
    if (state >= 0 && state < BtlSeqWork::kStates)
        BtlChar_SetHeldFlag(fighter, kFlags[state]);
    BtlChar_UpdateLockOn(fighter);

    // The flag must be brought up to date before it is asked whether it dropped. The chains are
    // then set up again once the model has arrived.
    BtlChar_HoldFlag(fighter, kFlagModelLoading, TagBattle_IsActorLoading(fighter->actor));
    if (BtlChar_IsFlagDropped(fighter, kFlagModelLoading))
        BtlObj_InitChains(BtlChar_GetObj(fighter));
    if (!BtlChar_TestFlag(fighter, kFlagTargetInTechnique))
        BtlChar_ClearFlag(fighter, kFlagDodgedTechnique);
}

// Both of a pair see the same.
static void updateSightFlag(BtlChar *fighter)
{
    // The lower actor number comes first, so actors 0 and 1 both trace from 0 to 1. Tracing in
    // opposite directions could give the two different answers.
    const auto [first, second] = std::minmax({fighter->actor, BtlOpp_GetPlayer(fighter)});
    Vec4 from, to;
    BtlCharApi_GetNodePos(BtlChar_Get(first)->objectId, kNodeHead, &from);
    BtlCharApi_GetNodePos(BtlChar_Get(second)->objectId, kNodeHead, &to);
    ColSeg sight;
    ColSeg_Set(&sight, &from, &to);
    BtlChar_HoldFlag(fighter, kFlagNoSight, StgCol_TraceSegment(&sight));
}

void BtlChars_UpdateInput()
{
    if (isPaused())
        return;
    if (swapsStage()) {
        // BtlChars_EndFrame returns early during a swap, so nothing there shows the fighters again
        // until the swap is over.
        forAll([](BtlChar *fighter) { showFighter(fighter, false); });
        return;
    }
    countFrame();
    BtlChars_CheckRoundReset();
    // Must come before BtlChar_BeginFrame, which asks who is frozen. It goes by the freeze flags
    // as the last frame left them.
    BtlChars_UpdateFreeze();
    BtlCharSnd_ClearRequests();
    forAll(BtlChar_BeginFrame);
    // The starting point for this frame's movement, taken once everybody's pose has been read from
    // his object.
    BtlChars_Snapshot(0);
    forAll(updateSightFlag);
    forAwake(BtlChar_UpdateSeqFlags);
}

static void BtlChar_UpdateMotion(BtlChar *fighter)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    BtlMove_UpdateAction(fighter);
    // Saved before the object is placed and animated, while the nodes still have their old
    // positions.
    BtlObj_SaveNodePositions(object, BtlChar_TestFlag(fighter, kFlagAnimationStarted));
    BtlChar_PlaceRestart(fighter);
    BtlChar_PlaceCenter(fighter);
    BtlChar_PlaceRelative(fighter);
    BtlChar_PlaceOnPath(fighter);
    BtlChar_PlaceCenterHigh(fighter);
    BtlChar_PlaceSaved(fighter);
    BtlChar_PlaceWarp(fighter);
    // The placements above have settled the pose by now. The object must receive it before the
    // animation is sampled and the matrices are worked out.
    BtlChar_PoseToObj(fighter, 1);
    BtlObjAnim_SamplePose(object);
    BtlObjAnim_UpdateEvents(object);
    BtlChar_UpdateLean(fighter);
    BtlFx_UpdateObjEvents(fighter);
    BtlObjPose_CalcMatrices(object);
    // Brings back what the animation did to the object, so that the next passes start from it.
    BtlChar_ObjToPose(fighter);
    BtlChar_UpdateLookOffset(fighter);
}

static void updatePartner(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhasePartner);
    BtlOpp_MirrorFlags(fighter);
    BtlPartner_Update(fighter);
}

static void pushOut(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhasePushOut);
    BtlMove_PushOut(fighter);
    BtlMove_ApplyOrbit(fighter);
    poseObject(fighter);
    BtlChar_ObjToPose(fighter);
}

static void collideWithStage(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhaseStage);
    BtlMove_ClampToStage(fighter);
    poseObject(fighter);
    BtlObj *object = BtlChar_GetObj(fighter);
    // A warp moves the object's body first and is then passed on to the stage collision, which
    // treats such a frame differently.
    const bool warps = BtlChar_TestFlag(fighter, kFlagWarps);
    if (warps)
        BtlObjBody_Warp(object, &fighter->warp);
    // Nobody breaks the stage before the fight has started, or while his model is loading or
    // changing.
    const bool breaks =
        gBtlChars->started && !TagBattle_IsActorLoading(fighter->actor) && !BtlCharApi_IsChanging(fighter->objectId);
    StgCol_UpdateFighter(object, !warps, breaks);
    StgGround_UpdateFighter(object);
    // The collision moved the object, not the pose. Without this the ground pass would put the
    // object back where it was.
    BtlChar_ObjToPose(fighter);
}

static void updateGround(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhaseGround);
    BtlColl_UpdateGround(fighter);
    poseObject(fighter);
}

static void BtlChar_UpdateCamera(BtlChar *fighter)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    // The tags rise by ten with each check, so side 1 reports 201, 211 and so on up to 271, and a
    // damaged heap points to the step before it.
    i32 check = 200 + fighter->side;
    const auto checkHeap = [&check] {
        Heap_TagCheck(check);
        check += 10;
    };
    ChrCam_StartCut(fighter);
    checkHeap();
    ChrCam_UpdateDemo(fighter);
    checkHeap();
    ChrCam_UpdateInput(fighter);
    checkHeap();
    BtlObj_SetMoveVec(object, &fighter->pose.velocity);
    BtlObj_UpdateChains(object);
    checkHeap();
    BtlChar_UpdateHead(fighter);
    checkHeap();
    // Chains and head have moved nodes since the last calculation. The effects and hit volumes
    // below need the new matrices.
    BtlObjPose_CalcMatrices(object);
    checkHeap();
    BtlFx_UpdateAll(fighter);
    checkHeap();
    BtlObjHit_BuildVolumes(object);
    checkHeap();
}

// With two fighters, blows wait until both can move.
static void BtlChars_UpdateCollision()
{
    bool isAnyFrozen = false;
    forAll([&](BtlChar *fighter) { isAnyFrozen |= BtlChar_IsFrozen(fighter) != 0; });
    // In a tag-team battle the full collision runs even when somebody is frozen, or one pair's
    // technique would hold up the others' blows.
    if (isAnyFrozen && !TagBattle_Active()) {
        forAll(BtlColl_UpdateFrozen);
        return;
    }
    BtlBodyHit_Update();
    BtlColl_Update();
}

static void updateAfterHits(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhaseHits);
    BtlPartner_UpdateEvents(fighter);
    BtlFx_UpdateAfterHits(fighter);
}

void BtlChars_UpdateMain()
{
    if (isPaused() || swapsStage())
        return;
    forAwake(BtlChar_UpdateMotion, 100);
    forAwake(updatePartner, 110);
    BtlChars_UpdateHold();
    // The snapshot numbers carry meaning: 1 follows motion and holds, 2 pushing apart, 3 the
    // stage, 4 the ground. BtlChar_EndFrame and updateCarried measure between them, so a moved
    // pass changes their results.
    BtlChars_Snapshot(1);
    forAwake(pushOut, 120);
    BtlChars_Snapshot(2);
    forAwake(collideWithStage, 130);
    BtlChars_Snapshot(3);
    forAwake(updateGround, 140);
    BtlChars_Snapshot(4);
    forAwake(BtlChar_UpdateCamera, 150);
    BtlReplay_UpdateViewer();
    BtlFx_UpdateRoster();
    BtlMembers_UpdateQueuedDamage();
    // Needs the hit volumes that BtlChar_UpdateCamera built, hence the place after that pass.
    BtlChars_UpdateCollision();
    forAwake(updateAfterHits, 160);
    BtlClash_Update();
}

static void updateDanger(BtlChar *fighter)
{
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // Exactly two bars of health still count as enough. Only the low-health bit is cleared, while
    // nothing at all is shown.
    if (gauge->health >= 2 * BtlGauge::kHealthBar) {
        gauge->danger &= ~BtlGauge::kLowHealth;
        gauge->dangerShown = 0;
        return;
    }
    gauge->danger |= BtlGauge::kLowHealth;
    const bool isHidden = BtlParam_GetTraits(fighter) & BtlParamBlock::kArtificial || fighter->skills.steadyTimer > 0 ||
                          fighter->skills.armourTimer > 0 || BtlChar_TestFlag(fighter, kFlagMaxPower);
    // The danger itself stays recorded for those who hide it. Only what is shown becomes 0.
    gauge->dangerShown = isHidden ? 0 : gauge->danger;
}

// Whoever holds another is moved along with him.
static void updateCarried(BtlChar *fighter)
{
    BtlChar *holder = BtlChar_Get(TagBattle_Target(fighter->actor));
    if (BtlChar_TestFlag(fighter, kFlagHeldByGrab)) {
        // From snapshot 1 to 4: how far pushing apart, the stage and the ground moved the held
        // fighter after his own motion.
        BtlChar_GetSnapDelta(fighter, &holder->carryVector, 1, 4);
        if (BtlChar_TestFlag(fighter, kFlagHidden))
            holder->carryVector = {};
    } else if (!TagBattle_Active()) {
        holder->carryVector = {};
    }
}

static void BtlChar_PostScene(BtlChar *fighter)
{
    BtlChar_ObjToPose(fighter);
    ChrCam_Update(fighter);
    BtlFx_UpdatePostScene(fighter);
    updateDanger(fighter);
    updateCarried(fighter);
}

void BtlChars_PostScene()
{
    if (isPaused() || swapsStage())
        return;
    if (TagBattle_Active())
        forAll([](BtlChar *fighter) { fighter->carryVector = {}; });
    forAwake(BtlChar_PostScene);
}

static void BtlChar_UpdateLate(BtlChar *fighter)
{
    constexpr i32 kSharedFormBonus = 246;

    BtlFx_UpdateLate(fighter);
    BtlChar_StopVoiceOnFlag(fighter);
    BtlCharSnd_PlayTechSounds(fighter);
    BtlMove_UpdateAnimVoice(fighter);
    // Frame modifiers last for one frame, so the bonus below has to be set again each time, after
    // this.
    BtlStat_ClearFrameMods(fighter);
    const BtlMember *member = BtlMember_GetActive(fighter);
    const BtlObj *object = BtlChar_GetObj(fighter);
    const bool isShared = member->gauge.commonTables;
    // Another's body brings its own motions. Those that all share come when he changes with a member and back.
    if (object->work)
        object->work->commonTables = isShared && object->resources->motion.id != kFirstMotionFile + member->character;
    for (i32 group = 0; isShared && group < 4; group++)
        BtlStat_SetFrameMod(fighter, group, kSharedFormBonus, 1);
}

// A fighter whose scene is shown alone hides the others.
void BtlChars_UpdateShown()
{
    const BtlChar *alone = nullptr;
    if (!TagBattle_Active())
        forAll([&](BtlChar *fighter) {
            // Where several ask to be alone, the lowest actor number wins. If that one is hidden
            // himself, nobody is shown.
            if (!alone && BtlChar_TestFlag(fighter, kFlagShownAlone))
                alone = fighter;
        });
    forAll([=](BtlChar *fighter) {
        const bool isHidden = BtlChar_TestFlag(fighter, kFlagHidden) || BtlChar_TestFlag(fighter, kFlagVanished);
        showFighter(fighter, !isHidden && (!alone || alone == fighter));
    });
}

static void BtlChar_EndFrame(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhaseEnd);
    if (BtlChar_TestFlag(fighter, kFlagUnmeasured)) {
        fighter->pose.velocity = fighter->pose.frameMovement = {};
    } else {
        // Velocity runs from snapshot 0 to 1 and so leaves out later corrections by pushing, stage
        // and ground. The frame's movement, measured since snapshot 0, includes them.
        BtlChar_GetSnapDelta(fighter, &fighter->pose.velocity, 0, 1);
        BtlChar_GetMoveSince(fighter, &fighter->pose.frameMovement, 0);
    }
    BtlChar_RaiseEvents(fighter);
    BtlChar_UpdateVibration(fighter);
    BtlChar_SetStage(fighter, kPhaseDone);
}

void BtlChars_EndFrame()
{
    if (swapsStage())
        return;
    if (!isPaused())
        KlxBodyChange_Update();
    // Runs during a pause too, unlike the rest of this function.
    BtlChange_Update();
    if (isPaused())
        return;
    forAwake(BtlChar_UpdateLate);
    BtlChars_UpdateShown();
    // Comes after the late step so that sounds requested there are still heard this frame.
    // BtlChars_UpdateInput clears the requests at the start of the next.
    BtlCharSnd_PlayRequests();
    forAwake(BtlChar_EndFrame);
    BtlChars_Snapshot(5);
    TagCutTrace_End();
}
