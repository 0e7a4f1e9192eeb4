// Technique shots: a look that moves by a rule of its emitter set, fires balls at its moments, and stages the rush that
// has caught the opponent.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/aim.h"
#include "effects/fighter/aura.h"
#include "effects/fighter/delayed_sounds.h"
#include "effects/ground_dust.h"
#include "effects/maths.h"
#include "effects/model_object.h"
#include "effects/particles/orbs.h"
#include "effects/shots/blast_objects.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/kinds.h"
#include "effects/shots/staging.h"
#include "objects/nodes.h"
#include "objects/resources.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// A stopped ball keeps its place until its task has ended; isStopped sees to it that it is told to
// stop only once.
struct TechBall {
    Ref<BtlTask> task; // null for a free place
    i32 isStopped;
    Real age;
};

struct TechShot : EftShotWork {
    static constexpr u32 kConnected = kFirstOwn;
    static constexpr u32 kAims = kFirstOwn << 1;
    static constexpr u32 kAimsAtHand = kFirstOwn << 2; // his own, where he holds the target
    static constexpr u32 kGrows = kFirstOwn << 3;
    static constexpr u32 kShowsModel = kFirstOwn << 4;

    i32 firingNode;
    // The straight movement uses it as a mere done mark, the one from the target as one of its
    // three stages.
    i32 move; // how far the movement has come
    // Taken at cue 2 and held, so what starts there does not follow the head afterwards.
    Vec4 muzzle, muzzleDirection;
    TechBall balls[14];
    EftRushStaging staging;
    Ref<BtlTask> aura;
    BtlResFiles modelFiles;
    i32 model; // object
};

static constexpr u32 kTechSize = 2304;
static_assert(sizeof(TechShot) <= kTechSize);

// Of EftEmitSet::techniqueFlags.
enum TechFlag : u8 {
    kMuzzle = 1 << 0, // what starts at cue 2 comes from the mouth
    kTracks = 1 << 1,
    kStartsAtCue1 = 1 << 2,
    kWaitsForCue1 = 1 << 3,
    kFollowsMouth = 1 << 4,
    kFiresBalls = 1 << 5,
    kAimsAnew = 1 << 6,
};

static TechShot *workOf(const BtlTask *task)
{
    return static_cast<TechShot *>(task->work.get());
}

static const EftRushGroup *groupOf(const BtlTask *task)
{
    return static_cast<const EftRushGroup *>(BtlTask_GetParent(task)->work.get());
}

static bool has(const TechShot &shot, TechFlag flag)
{
    return shot.bind->set->techniqueFlags & flag;
}

// Where the mouth points, and where it is.
static Vec4 getMouth(i32 actor, Vec4 *position)
{
    Mtx mouth;
    BtlCharApi_GetNodeMtx(actor, kNodeMouth, &mouth);
    *position = mouth.row[3];
    Vec4 direction;
    // The mouth faces against the third axis of its node.
    Vec3_Scale(&direction, &mouth.row[2], -1.0_r);
    Vec3_Normalize(&direction, &direction);
    return direction;
}

static void initGroup(BtlTask *task, void *slot)
{
    EftRush_InitGroup(EftShotGroup_Init<EftRushGroup>(task, slot, kTechSize), static_cast<EftShotSlot *>(slot));
}

static bool moves(const TechShot &shot)
{
    return shot.bind->set->flags & EftEmitSet::kMoves;
}

enum Movement : u8 { kStraight, kFromTarget, kAimed };

static void init(BtlTask *task, void *slot)
{
    TechShot *shot = EftShotKind_Init<TechShot>(task, slot);
    shot->speed = shot->slot->parameters->step;
    // The set's movement counts only together with kMoves, so that is asked first.
    if (moves(*shot) && shot->bind->set->movement == kAimed)
        shot->flags |= TechShot::kAims;
    shot->model = -1;
    if (u8 *model = groupOf(task)->model) {
        shot->model = EftObj_Create(&shot->modelFiles, model);
        // Hidden until updateModel sees cue 1. The object belongs to this shot, and term destroys
        // it.
        EftObj_SetVisible(shot->model, 0);
    }
}

// Besides the direction in `out` it sets the path's velocity, even when `out` is not the shot's
// own direction. Two of the aims start from path.head, so that has to be in place before. An aim
// without a case leaves `out` as it was, and the velocity is then made from that.
static void calcDirection(TechShot *shot, Vec4 *out)
{
    enum Aim : u8 { kToOpponent, kFromHead, kLockOn, kAlongRightArm, kAlongLeftArm, kMouthAim };

    const i32 actor = EftShotKind_GetActor(shot);
    Vec4 unused;
    switch (shot->bind->set->aim) {
    case kToOpponent:
        *out = EftMath_GetDirection(shot->path.head, EftShot_GetNode(EftShotKind_GetOpponent(shot), kNodeBody));
        break;
    case kFromHead:
        *out = EftMath_GetDirection(EftShot_GetNode(actor, kNodeNeck),
                                    EftShot_GetNode(EftShotKind_GetOpponent(shot), kNodeBody));
        break;
    case kLockOn:
        EftAim_GetDir(out, &shot->path.head, actor);
        break;
    case kAlongRightArm:
        *out = EftMath_GetDirection(EftShot_GetNode(actor, kNodeRightElbow), EftShot_GetNode(actor, kNodeRightHand));
        break;
    case kAlongLeftArm:
        *out = EftMath_GetDirection(EftShot_GetNode(actor, kNodeLeftElbow), EftShot_GetNode(actor, kNodeLeftHand));
        break;
    case kMouthAim:
        *out = getMouth(actor, &unused);
        break;
    default:
        break;
    }
    Vec3_Scale(&shot->path.velocity, out, shot->speed);
}

static void testGrip(TechShot *shot)
{
    // Nothing takes the flag back, so a single update with cue 1 is enough to keep the look in the
    // grip.
    if (shot->flags & TechShot::kAims && EftShotKind_TestBits(shot, kEventCue1))
        shot->flags |= TechShot::kAimsAtHand;
}

// This may run twice for one shot: at the start event, after which it waits, and again at the fire
// event, which places it anew and takes a new direction. Origin, head and tail fall together so
// that the path begins with no length, and the head must be set before calcDirection reads it.
static void start(BtlTask *task, u32 event, u8 step)
{
    TechShot *shot = workOf(task);
    const i32 actor = EftShotKind_GetActor(shot);
    shot->firingNode = shot->flags & TechShot::kAims ? i32{kNodeLeftHand} : EftShot_GetAttrKind(actor, event);
    shot->path.origin = shot->path.head = shot->path.tail = EftShot_GetNode(actor, shot->firingNode);
    calcDirection(shot, &shot->direction);
    testGrip(shot);
    shot->flags |= TechShot::kStarted;
    task->stage = step;
}

// The start event is asked first and leads into waiting. With the fire event or cue 1 the shot
// flies at once, and as update goes on to updateStep, its first move falls in the same update.
static void testStart(BtlTask *task)
{
    const TechShot *shot = workOf(task);
    if (EftShotKind_TestBits(shot, kEventStart))
        start(task, kEventStart, kStepWaits);
    else if (EftShotKind_TestBits(shot, kEventFire))
        start(task, kEventFire, kStepFlies);
    else if (has(*shot, kStartsAtCue1) && EftShotKind_TestBits(shot, kEventCue1))
        start(task, kEventCue1, kStepFlies);
}

static void moveOn(TechShot *shot)
{
    shot->path.tail = shot->path.head;
    Vec3_Add(&shot->path.head, &shot->path.head, &shot->path.velocity);
}

static void moveStraight(TechShot *shot)
{
    if (shot->move)
        return;
    moveOn(shot);
    // moveOn has already kept the old head as the tail, so the tail still trails by one update
    // although the step itself is thrown away.
    if (has(*shot, kTracks))
        shot->path.head = EftShot_GetNode(EftShotKind_GetOpponent(shot), kNodeBody);
    shot->move = EftShot_TestBits(EftShotKind_GetOpponent(shot), kEventCue3);
}

// In front of the opponent, on the side of the shooter.
static Vec4 getHoldPoint(const TechShot &shot)
{
    const Vec4 opponent = EftShot_GetNode(EftShotKind_GetOpponent(&shot), kNodeChest);
    const Vec4 way = EftMath_GetDirection(opponent, EftShot_GetNode(EftShotKind_GetActor(&shot), kNodeChest));
    Vec4 point;
    // With the opponent at 0, the shooter at 100 and a hold distance of 20 this gives 20.
    Vec3_ScaleAdd(&point, &way, &opponent, shot.bind->set->holdDistance);
    return point;
}

// It flies along its velocity, then holds before the opponent until his cue 3. Without
// kWaitsForCue1 the flight lasts a single update. Once it is over, this leaves the head where it
// was last put.
static void moveFromTarget(TechShot *shot)
{
    enum Move : i32 { kFlies, kHolds, kIsOver };

    if (shot->move == kFlies) {
        moveOn(shot);
        if (has(*shot, kWaitsForCue1) && !EftShotKind_TestBits(shot, kEventCue1))
            return;
        shot->path.head = getHoldPoint(*shot);
        shot->move = kHolds;
    } else if (shot->move == kHolds) {
        shot->path.head = getHoldPoint(*shot);
        if (EftShotKind_TestBits(shot, kEventCue2))
            shot->flags |= TechShot::kGrows;
        // From a size of 1.0 it takes 20 updates to reach the limit. The flag stays set, so the
        // growth goes on when cue 2 has passed.
        if (shot->flags & TechShot::kGrows)
            shot->emitSize = std::min(shot->emitSize + 0.05_r, 2.0_r);
        if (EftShot_TestBits(EftShotKind_GetOpponent(shot), kEventCue3))
            shot->move = kIsOver;
    }
}

// The head does not fly here but is set anew on a line from the firing hand. With the opponent's
// body 200 away it lies 230 out, thus 30 beyond him; in the grip it lies at a fixed distance
// towards the shooter's own palm.
static void moveAimed(TechShot *shot)
{
    constexpr i16 kShortGrip = 692;
    constexpr Real kGripDistance = 30.0_r, kShortGripDistance = 17.999998_r;

    const i32 actor = EftShotKind_GetActor(shot);
    // Asked before the target is chosen, so the grip counts from the very update of cue 1.
    testGrip(shot);
    const Vec4 from = EftShot_GetNode(actor, shot->firingNode);
    shot->path.tail = shot->path.head;
    Vec4 to;
    Real distance = shot->slot->parameters->technique == kShortGrip ? kShortGripDistance : kGripDistance;
    if (shot->flags & TechShot::kAimsAtHand) {
        to = EftShot_GetNode(actor, kNodeLeftPalm);
    } else {
        to = EftShot_GetNode(EftShotKind_GetOpponent(shot), kNodeBody);
        distance = Vec3_Dist(&to, &from) + 30.0_r;
    }
    shot->direction = EftMath_GetDirection(from, to);
    Vec3_ScaleAdd(&shot->path.head, &shot->direction, &from, distance);
}

static void move(TechShot *shot)
{
    if (!moves(*shot))
        return;
    switch (shot->bind->set->movement) {
    case kStraight:
        moveStraight(shot);
        break;
    case kFromTarget:
        moveFromTarget(shot);
        break;
    case kAimed:
        moveAimed(shot);
        break;
    default:
        break;
    }
}

// A shot that has waited spends one more update in kStepLeaves, at the place where start put it,
// and moves from the one after. Only kStepFlies tests for the end, so a waiting shot is not ended
// from here.
static void updateStep(BtlTask *task)
{
    TechShot *shot = workOf(task);
    switch (task->stage) {
    case kStepWaits:
        if (EftShotKind_TestBits(shot, kEventFire))
            start(task, kEventFire, kStepLeaves);
        break;
    case kStepLeaves:
        task->stage = kStepFlies;
        break;
    case kStepFlies:
        move(shot);
        EftShotKind_TestEnd(task);
        break;
    default:
        break;
    }
}

// Cue 5 makes the tail, cue 6 bursts and drops it; clearing the reference lets a later cue 5 make
// another. One that is still there when the shot goes is left to term.
static void updateAura(TechShot *shot)
{
    const i32 actor = EftShotKind_GetActor(shot);
    if (EftShotKind_TestBits(shot, kEventCue5) && !shot->aura) {
        shot->aura = EftOrbTail_Create(actor, BtlCharApi_GetAuraType(actor));
        EftOrbTail_Burst(shot->aura);
        EftGlow_Request(actor, kGlowStart);
    }
    if (!shot->aura)
        return;
    const Vec4 left = EftShot_GetNode(actor, kNodeLeftKnee), right = EftShot_GetNode(actor, kNodeRightKnee);
    Vec4 middle;
    Vec4_Lerp(&middle, &left, &right, 0.5_r);
    EftOrbTail_SetPos(shot->aura, &middle);
    if (EftShotKind_TestBits(shot, kEventCue6)) {
        EftOrbTail_Burst(shot->aura);
        EftOrbTail_Kill(shot->aura);
        shot->aura = nullptr;
        EftGlow_Request(actor, kGlowFadeOut);
    }
}

static void updateDust(const TechShot &shot)
{
    const i32 opponent = EftShotKind_GetOpponent(&shot);
    if (!(shot.slot->parameters->flags & EftShotParam::kRaisesDust) || !EftShot_TestBits(opponent, kEventFire))
        return;
    const Vec4 position = EftShot_GetNode(opponent, kNodeBody);
    EftGndDust_SpawnLandingScaled(EftShotKind_GetActor(&shot), &position, 1.0_r,
                                  BtlCharApi_GetHeight(opponent) * 0.03_r);
}

static void updateModel(TechShot *shot)
{
    if (shot->model < 0)
        return;
    if (EftShotKind_TestBits(shot, kEventCue1))
        shot->flags |= TechShot::kShowsModel;
    // Asked after cue 1, so the model stays hidden when both come in one update.
    if (EftShotKind_TestBits(shot, kEventCue2))
        shot->flags &= ~TechShot::kShowsModel;
    const bool isShown = shot->flags & TechShot::kShowsModel;
    EftObj_SetVisible(shot->model, isShown);
    if (!isShown)
        return;
    const Vec4 place = EftShot_GetNode(EftShotKind_GetActor(shot), kNodeMouth);
    // The direction has to be of unit length for the arc sine. For (1, 0, 0) the pitch is 0 and
    // the yaw a quarter turn.
    const Vec4 turn = {EftMath_WrapAngle(Mathf_Asin(shot->direction.y)),
                       EftMath_WrapAngle(Port_atan2f(shot->direction.x, shot->direction.z)), 0.0_r, 0.0_r};
    Mtx world;
    Mtx_StoreIdentity(&world);
    Mtx_ScaleDiagUniform(&world, &world, shot->emitSize);
    Mtx_RotateZXYTranslate(&world, &world, &turn, &place);
    EftObj_SetMtx(shot->model, &world);
}

// It runs after updateStep, so the mouth, where the set asks for it, wins over the place that the
// movement chose. The mouth is taken before the new aim, which may start from it, and the aim
// before updateModel, which reads the direction. The muzzle is stored here too, ahead of the balls
// and emitters that use it in the same update.
static void updateConnected(BtlTask *task)
{
    constexpr EftDelaySeEntry kBlows[] = {{71, 0}, {71, 3}, {71, 10}, {71, 14}, {71, 21}};
    constexpr i16 kShortFlash = 636;

    TechShot *shot = workOf(task);
    const EftShotSlot *slot = shot->slot;
    const i32 actor = EftShotKind_GetActor(shot);
    EftRush_StartCamera(&shot->staging, groupOf(task), slot);
    if (has(*shot, kFollowsMouth))
        shot->path.head = EftShot_GetNode(actor, kNodeMouth);
    if (has(*shot, kAimsAnew))
        calcDirection(shot, &shot->direction);
    EftRush_UpdateFlash(slot, slot->parameters->technique == kShortFlash);
    if (EftShot_TestBits(EftShotKind_GetOpponent(shot), kEventCue3))
        EftDelaySe_Start(actor, kBlows, std::size(kBlows));
    EftRush_UpdateBlur(&shot->staging, slot, 8, 32);
    EftRush_UpdateStreaks(&shot->staging, slot);
    updateAura(shot);
    updateDust(*shot);
    if (has(*shot, kMuzzle) && EftShotKind_TestBits(shot, kEventCue2))
        shot->muzzleDirection = getMouth(actor, &shot->muzzle);
    updateModel(shot);
}

// The balls of one moment share a single request, so they start alike. Only the fire phase can
// give more than one: shots of 0 or 1 give one ball, 5 give five. When all 14 places are taken the
// rest are dropped.
static void fireBalls(TechShot *shot, const BlastMoment &moment, const Vec4 &direction, Real size, Real speed)
{
    const i32 actor = EftShotKind_GetActor(shot);
    const bool isMuzzle = moment.phase == kAtCue2 && has(*shot, kMuzzle);
    BlastObjReq request{};
    request.slot = shot->slot;
    request.bind = shot->bind;
    request.nodes = &shot->nodes;
    request.position = isMuzzle ? shot->muzzle : EftShot_GetNode(actor, EftShot_GetAttrKind(actor, moment.event));
    request.direction = isMuzzle ? shot->muzzleDirection : direction;
    request.phase = moment.phase;
    request.node = moment.node;
    request.size = size;
    request.speed = speed;
    const i32 count = moment.phase == kAtFire ? std::max<i32>(shot->slot->parameters->shots, 1) : 1;
    for (i32 i = 0; i < count; i++) {
        TechBall *ball = std::ranges::find(shot->balls, nullptr, [](const TechBall &b) { return b.task.get(); });
        if (ball == std::end(shot->balls))
            return;
        *ball = {EftBlastObj_Create(&request), 0, 0.0_r};
        EftBlastObj_SetNoHit(ball->task, 1);
        EftBlastObj_SetFrozen(ball->task, isMuzzle);
    }
}

static void testBurst(TechShot *shot)
{
    const BlastMoment *moment = EftBlastObj_FindMoment(EftShotKind_GetActor(shot));
    if (!moment)
        return;
    // Zeroed because an aim without a case does not write it. The call comes before the phase
    // test, so the shot's velocity is renewed at each moment, even at one that fires nothing.
    Vec4 direction{};
    calcDirection(shot, &direction);
    // One bit for each phase: a value of 5 lets phases 0 and 2 through.
    if (!(shot->bind->set->ownPhases >> moment->phase & 1))
        return;
    // When cue 3 comes with the fire event the ball is larger and slower: a size of 1.0 and a
    // speed of 10 become 1.2 and 8.
    const bool isStrong = moment->event == kEventFire && EftShotKind_TestBits(shot, kEventCue3);
    fireBalls(shot, *moment, direction, isStrong ? shot->emitSize * 1.2_r : shot->emitSize,
              isStrong ? shot->speed * 0.8_r : shot->speed);
}

static bool updateBalls(TechShot *shot)
{
    if (!has(*shot, kFiresBalls))
        return false;
    testBurst(shot);
    for (TechBall &ball : shot->balls) {
        if (!ball.task || ball.isStopped)
            continue;
        if (has(*shot, kFollowsMouth))
            EftBlastObj_SetTarget(ball.task, 1, &shot->path.head);
        // The age is tested before it is counted up: with a blast life of 2 the ball is stopped
        // two updates after the one that fired it. A shot that is ending stops it whatever its
        // age.
        ball.isStopped = ball.age >= shot->slot->parameters->blastLife || shot->flags & TechShot::kEnding;
        ball.age += 1.0_r;
        if (ball.isStopped)
            EftBlastObj_Stop(ball.task);
    }
    return EftBlastObj_ForgetEnded(shot->balls);
}

static void runEmitters(TechShot *shot)
{
    const i32 actor = EftShotKind_GetActor(shot);
    const u32 events = EftTechEvt_GetEvents(actor);
    const EftEmitRun run = EftShotKind_GetRun(shot, shot->path.head);
    // Two runs are made, alike but for place and direction: with kMuzzle, records that start at
    // cue 2 use the stored mouth, the others the shot's head.
    EftEmitRun muzzle = run;
    muzzle.position = shot->muzzle;
    muzzle.direction = shot->muzzleDirection;
    EftEmit_ForEach(shot->bind, [&](i32 type, i32 i) {
        if (has(*shot, kFiresBalls) && EftEmit_IsPartDeferred(shot->bind, type, i))
            return;
        const bool isMuzzle = has(*shot, kMuzzle) && EftEmit_GetRecord(shot->bind, type, i)->startPhase == kAtCue2;
        EftEmit_Run(isMuzzle ? muzzle : run, type, i, events, shot->flags & TechShot::kEnding,
                    shot->flags & TechShot::kFastEnd);
    });
}

static void update(BtlTask *task)
{
    TechShot *shot = workOf(task);
    const i32 actor = EftShotKind_GetActor(shot);
    // While the fighter is stopped nothing below runs, so the movement and the ages of the balls
    // stand still with him.
    if (BtlScene_IsCharStopped(actor))
        return;
    if (BtlCharApi_IsRushConnected(actor))
        shot->flags |= TechShot::kConnected;
    EftEmit_UpdateNodes(shot->slot, &shot->nodes);
    if (!(shot->flags & TechShot::kStarted))
        testStart(task);
    if (shot->flags & TechShot::kStarted)
        updateStep(task);
    if (shot->flags & TechShot::kConnected)
        updateConnected(task);
    const bool hasBalls = updateBalls(shot);
    EftShotKind_TestCancel(shot);
    runEmitters(shot);
    if (shot->flags & TechShot::kEnded) {
        // The ending takes at least two updates: one stops the camera and sets kEnded, and a later
        // one removes the task once no ball is left.
        if (!hasBalls)
            BtlTask_SetDead(task);
    } else if (shot->flags & TechShot::kEnding) {
        EftRush_StopCamera(&shot->staging, shot->slot);
        shot->flags |= TechShot::kEnded;
    }
}

static void postUpdate(BtlTask *task)
{
    if (EftShotKind_BeginPost(task))
        EftBlastObj_ForgetEnded(workOf(task)->balls);
}

static void term(BtlTask *task)
{
    TechShot *shot = workOf(task);
    const i32 actor = EftShotKind_GetActor(shot);
    if (shot->model >= 0)
        EftObj_Destroy(shot->model);
    EftRush_StopStreaks(&shot->staging);
    // An aura is still here only when no cue 6 has taken it away; it goes without the last burst.
    if (shot->aura) {
        EftOrbTail_Kill(shot->aura);
        EftGlow_Request(actor, kGlowEnd);
    }
    BtlCharApi_SetBeamFired(actor);
}

const BtlTaskClass gEftShotTechMgrClass = {
    EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftShotTechClass = {update, init, term, postUpdate, BtlTask_SetDead, nullptr};
