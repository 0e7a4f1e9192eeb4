// Ring shots: many balls that gather before they strike. They hover as a cage around a fighter, or burst out of a light
// that has flown above the opponent. A last kind strikes him where he is.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/hits.h"
#include "effects/maths.h"
#include "effects/shots/blast_objects.h"
#include "effects/shots/kinds.h"
#include "effects/shots/skeleton.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

struct CageBall {
    Ref<BtlTask> task; // null for a free place
    i32 index;
    Vec4 place; // in the cage
    Vec4 way;   // there
    Real frame, frames;
    Real bobPhase;
};

struct RingShot : EftShotWork {
    static constexpr u32 kHasFired = kFirstOwn;
    static constexpr u32 kStrikes = kFirstOwn << 1; // the cage
    static constexpr u32 kReady = kFirstOwn << 2;   // cage, arc or burst: the fighter may go on
    static constexpr u32 kInArc = kFirstOwn << 3;

    enum Mode : i32 { kCageAroundOpponent, kCageAroundShooter, kArc, kBurst };

    Mode mode;
    Vec4 arc[4]; // start, above the middle, and twice the end
    Real arcFrame;
    CageBall balls[20];
    i32 made, total;
};

static constexpr u32 kRingShotSize = 3776;
static_assert(sizeof(RingShot) <= kRingShotSize);

static constexpr i16 kNarrowArc = 342;

static RingShot *workOf(const BtlTask *task)
{
    return static_cast<RingShot *>(task->work.get());
}

static bool isCage(const RingShot &shot)
{
    return shot.mode == RingShot::kCageAroundOpponent || shot.mode == RingShot::kCageAroundShooter;
}

static RingShot::Mode getMode(i16 technique)
{
    switch (technique) {
    case kNarrowArc:
    case 476:
    case 748:
        return RingShot::kArc;
    case 397:
        return RingShot::kCageAroundShooter;
    case 407:
    case 408:
    case 512:
    case 676:
        return RingShot::kBurst;
    default:
        return RingShot::kCageAroundOpponent;
    }
}

static void initGroup(BtlTask *task, void *slot)
{
    EftShotGroup_Init<EftShotGroup>(task, slot, kRingShotSize);
}

static void init(BtlTask *task, void *slot)
{
    RingShot *shot = EftShotKind_Init<RingShot>(task, slot);
    const EftShotParam &parameters = *shot->slot->parameters;
    shot->mode = getMode(parameters.technique);
    shot->total = parameters.pieces * parameters.shots;
}

static void launch(BtlTask *task)
{
    RingShot *shot = workOf(task);
    const Vec4 origin = isCage(*shot) ? EftShot_GetNode(EftShotKind_GetActor(shot), kNodeChest)
                                      : shot->nodes.slots[EftEmitNodes::kFire].positions[0];
    EftShotKind_LaunchFrom(task, &origin);
    if (shot->mode == RingShot::kBurst)
        shot->path.velocity = {}; // it stays where it strikes
}

static void stay(BtlTask *task)
{
    RingShot *shot = workOf(task);
    if (!(shot->flags & RingShot::kPinned))
        shot->path.tail = shot->path.head;
}

static void letFighterGoOn(RingShot *shot)
{
    BtlCharApi_SetBeamFired(EftShotKind_GetActor(shot));
    shot->flags |= RingShot::kReady;
}

// A cage has two rings above its middle and two below: a small one far off and a wide one near it.
struct Band {
    Real turn;          // of the ball, as a part of a full one
    Real width, height; // of its ring
};

static Band getBand(i32 index, i32 total, Real smallWidth, Real wideHeight)
{
    const i32 half = total / 2;
    const i32 small = std::max(static_cast<i32>(Real(half) * 0.4_r), 1);
    const i32 isLower = index >= std::max(half, small), inHalf = index - (isLower ? half : 0);
    const Real side = isLower ? -1.0_r : 1.0_r;
    if (inHalf < small)
        return {Real(inHalf + isLower) / Real(small), smallWidth, side * 2.0_r};
    // With three balls there is no wide ring, but the last ball.
    const i32 wide = half - small;
    const Real turn = wide > 0 ? Real(inHalf - small + isLower) / Real(wide) : 0.0_r;
    return {turn, 1.0_r, side * wideHeight};
}

static Vec4 getBobbed(const CageBall &ball)
{
    Vec4 place = ball.place;
    place.y += Mathf_Sin(ball.bobPhase) * 10.0_r;
    return place;
}

static void placeInCage(const RingShot &shot, CageBall *ball)
{
    const bool isAroundOpponent = shot.mode == RingShot::kCageAroundOpponent;
    const i32 inside = isAroundOpponent ? EftShotKind_GetOpponent(&shot) : EftShotKind_GetActor(&shot);
    const Real scale = std::max(BtlScene_GetCharScale(inside), 0.7_r);
    const Real radius = isAroundOpponent ? 70.0_r : 30.0_r, height = isAroundOpponent ? -35.0_r : -15.0_r;
    const bool isPole = !isAroundOpponent && static_cast<i32>(Real(shot.total / 2) * 0.4_r) < 2;
    const Band band = getBand(ball->index, shot.total, isPole ? 0.0_r : 0.5_r, isAroundOpponent ? 0.7_r : 1.0_r);
    const Vec4 center = EftShot_GetNode(inside, kNodeChest);
    Vec4 offset = {0.0_r, 0.0_r, -1.0_r, 1.0_r};
    Vec3_RotateY(&offset, &offset, EftMath_WrapAngle(band.turn * kTwoPi));
    Vec3_RotateY(&offset, &offset, Port_atan2f(center.x - shot.path.origin.x, center.z - shot.path.origin.z));
    offset = {offset.x * scale * radius * band.width, scale * height * band.height,
              offset.z * scale * radius * band.width, 0.0_r};
    Vec3_Add(&ball->place, &center, &offset);
    ball->bobPhase = BtlScene_RandF() * kPi;
    const Vec4 first = getBobbed(*ball);
    Vec3_Sub(&ball->way, &first, &shot.path.origin);
    ball->frames = std::max(Vec3_Length(&ball->way) / shot.slot->parameters->speed, isAroundOpponent ? 10.0_r : 1.0_r);
}

// Balls of a burst go straight at the opponent or around that way.
static Vec4 getBurstDirection(const RingShot &shot, i32 index, i32 count)
{
    const Real width = BtlScene_RandF() * 0.35_r + 0.15_r;
    const Vec4 way = EftMath_GetDirection(shot.path.head, EftShot_GetNode(EftShotKind_GetOpponent(&shot), kNodeChest));
    if (index == count - 1 || index % 3 == 0)
        return way;
    const Real aside = shot.slot->parameters->technique == kNarrowArc ? width * 0.25_r : width;
    const Vec4 angles = {Mathf_Asin(-way.y), Port_atan2f(way.x, way.z),
                         EftMath_WrapAngle(Real(index) / Real(count) * kTwoPi), 0.0_r};
    Vec4 direction = {0.0_r, aside, 1.0_r - aside, 0.0_r};
    Vec4_RotateEuler(&direction, &angles, &direction);
    Vec3_Normalize(&direction, &direction);
    return direction;
}

static BtlTask *createBall(const RingShot &shot, i32 index, i32 count)
{
    BlastObjReq request{};
    request.slot = shot.slot;
    request.bind = shot.bind;
    request.nodes = &shot.nodes;
    request.size = shot.emitSize;
    request.speed = shot.speed;
    if (isCage(shot)) {
        request.position = shot.nodes.slots[EftEmitNodes::kFire].positions[0];
        request.direction = shot.direction;
        request.phase = kAtFire;
        request.node = 1;
    } else {
        request.position = shot.path.head;
        request.direction = getBurstDirection(shot, index, count);
        request.phase = kAtCue1;
        request.node = 3;
        request.life = Real(shot.slot->parameters->shotTime) / 30.0_r;
    }
    return EftBlastObj_Create(&request);
}

static void fireBalls(RingShot *shot)
{
    const i32 count = std::max<i32>(shot->slot->parameters->shots, 1);
    for (i32 i = 0; i < count; i++) {
        CageBall *ball = std::ranges::find(shot->balls, nullptr, [](const CageBall &b) { return b.task.get(); });
        if (ball == std::end(shot->balls))
            break;
        *ball = {};
        ball->index = shot->made;
        if (isCage(*shot))
            placeInCage(*shot, ball);
        ball->task = createBall(*shot, i, count);
        if (isCage(*shot)) {
            EftBlastObj_SetHeld(ball->task, 1);
        } else {
            EftBlastObj_SetDelay(ball->task, Real(i) * 3.0_r);
            EftBlastObj_SetPrevPos(ball->task, &shot->path.head);
        }
        if (isCage(*shot) ? shot->made == 0 : i == count - 1)
            EftBlastObj_MarkLast(ball->task);
        shot->made++;
        shot->flags |= RingShot::kHasFired;
    }
    EftTechEvt_RequestRestart(EftShotKind_GetActor(shot));
}

static void hover(CageBall *ball)
{
    constexpr Real kRate = Real::fromBits(0x3E4104F9);

    const Vec4 place = getBobbed(*ball);
    ball->bobPhase = EftMath_WrapAngle(ball->bobPhase + kRate);
    EftBlastObj_SetTarget(ball->task, 1, &place);
}

static void flyToCage(const RingShot &shot, CageBall *ball)
{
    Vec4 position;
    Vec3_ScaleAdd(&position, &ball->way, &shot.path.origin, std::min(ball->frame / ball->frames, 1.0_r));
    EftBlastObj_SetTarget(ball->task, 1, &position);
}

static void fillCage(RingShot *shot)
{
    if (shot->bind->set->ownPhases >> kAtFire & 1 && EftShotKind_TestBits(shot, kEventFire))
        fireBalls(shot);
    bool isFull = shot->made >= shot->total;
    for (CageBall &ball : shot->balls) {
        if (!EftBlastObj_IsAlive(ball.task))
            continue;
        const bool isThere = ball.frame > ball.frames;
        if (isThere)
            hover(&ball);
        else
            flyToCage(*shot, &ball);
        isFull = isFull && isThere;
        ball.frame += 1.0_r;
    }
    if (!isFull)
        return;
    for (const CageBall &ball : shot->balls)
        EftBlastObj_SetHeld(ball.task, 0);
    letFighterGoOn(shot);
}

static void strike(RingShot *shot)
{
    const Vec4 target = EftShot_GetNode(EftShotKind_GetOpponent(shot), kNodeChest);
    for (const CageBall &ball : shot->balls) {
        const Vec4 direction = EftMath_GetDirection(ball.place, target);
        EftBlastObj_SetTarget(ball.task, 0, nullptr);
        EftBlastObj_SetDir(ball.task, &direction);
        EftBlastObj_SetDelay(ball.task, Real(20 - ball.index) * 0.75_r);
    }
    shot->flags |= RingShot::kStrikes;
}

static void updateCage(RingShot *shot)
{
    if (!(shot->flags & RingShot::kReady)) {
        fillCage(shot);
        return;
    }
    if (!(shot->flags & RingShot::kStrikes))
        std::ranges::for_each(shot->balls, [](CageBall &ball) { hover(&ball); });
    if (EftShotKind_TestBits(shot, kEventCue3))
        strike(shot);
}

static void startArc(RingShot *shot)
{
    const i32 opponent = EftShotKind_GetOpponent(shot);
    const Real scale = std::max(BtlScene_GetCharScale(opponent), 0.6_r);
    Vec4 end = EftShot_GetNode(opponent, kNodeChest), middle;
    Vec3_Sub(&middle, &end, &shot->path.origin);
    Vec3_ScaleAdd(&middle, &middle, &shot->path.origin, 0.5_r);
    middle.y -= scale * 10.0_r + 40.0_r;
    middle.w = 1.0_r;
    end.y -= scale * 25.0_r + 145.0_r;
    shot->arc[0] = shot->path.origin;
    shot->arc[1] = middle;
    shot->arc[2] = shot->arc[3] = end;
    shot->flags |= RingShot::kInArc;
}

static void flyArc(RingShot *shot)
{
    constexpr Real kHalf = 9.0_r, kFrames = 20.0_r;

    if (EftShotKind_TestBits(shot, kEventFire))
        startArc(shot);
    if (!(shot->flags & RingShot::kInArc))
        return;
    const Real frame = std::min(shot->arcFrame, 2.0_r * kHalf);
    if (frame < kHalf)
        EftMath_Spline3(&shot->path.head, &shot->arc[0], frame / kHalf);
    else
        EftMath_Spline3(&shot->path.head, &shot->arc[1], (frame - kHalf) / kHalf);
    shot->arcFrame += 1.0_r;
    if (shot->arcFrame >= kFrames)
        letFighterGoOn(shot);
}

static void updateArc(RingShot *shot)
{
    if (!(shot->flags & RingShot::kReady)) {
        flyArc(shot);
        return;
    }
    if (shot->flags & RingShot::kHasFired || !EftShotKind_TestBits(shot, kEventCue1))
        return;
    const i32 opponent = EftShotKind_GetOpponent(shot);
    if (shot->slot->parameters->technique == kNarrowArc && opponent >= 0) {
        const Vec4 body = EftShot_GetNode(opponent, kNodeChest);
        shot->path.head.x = body.x;
        shot->path.head.z = body.z;
    }
    fireBalls(shot);
}

static void updateBurst(RingShot *shot)
{
    if (shot->flags & RingShot::kReady || !EftShotKind_TestBits(shot, kEventCue1))
        return;
    shot->path.head = shot->path.tail = EftShot_GetNode(EftShotKind_GetOpponent(shot), kNodeBody);
    letFighterGoOn(shot);
}

// Who was interrupted never sends them off.
static void testCage(RingShot *shot)
{
    const bool waits = isCage(*shot) && !(shot->flags & RingShot::kStrikes);
    if (waits && !EftTechEvt_IsWatched(EftShotKind_GetActor(shot)))
        std::ranges::for_each(shot->balls, [](const CageBall &ball) { EftBlastObj_Stop(ball.task); });
}

// Returns whether a ball is left.
static bool updateBalls(RingShot *shot)
{
    if (shot->mode == RingShot::kArc)
        updateArc(shot);
    else if (shot->mode == RingShot::kBurst)
        updateBurst(shot);
    else
        updateCage(shot);
    return EftBlastObj_ForgetEnded(shot->balls);
}

// The light of an arc hits no fighters until it has burst. A burst grows from the fire event on, and hits once it is
// there.
static void addHit(BtlTask *task, RingShot *shot)
{
    const bool isReady = shot->flags & RingShot::kReady;
    if (shot->mode == RingShot::kBurst && isReady)
        EftShotKind_AddHit(task);
    else if (shot->mode == RingShot::kBurst)
        EftEmit_UpdateTrailWidth(shot->bind, &shot->emitters);
    else if (shot->mode == RingShot::kArc && !isReady)
        EftShotKind_AddHit(task, EftHitRec::kNeverMeetsFighters);
}

static void update(BtlTask *task)
{
    RingShot *shot = workOf(task);
    if (!EftShotKind_Begin(task))
        return;
    EftShotKind_Fly(task, {launch, stay});
    const bool hasBalls = updateBalls(shot);
    if (!hasBalls && shot->flags & RingShot::kHasFired)
        EftShotKind_End(shot);
    EftShotKind_TestCancel(shot);
    testCage(shot);
    EftShotKind_RunEmitters(shot, EftEmit_IsPartDeferred);
    if (EftShotKind_UpdateFadingEnd(task, hasBalls))
        addHit(task, shot);
}

static void postUpdate(BtlTask *task)
{
    if (!EftShotKind_BeginPost(task))
        return;
    EftBlastObj_ForgetEnded(workOf(task)->balls);
    EftShotKind_TakeResult(task);
}

static void term(BtlTask *task)
{
    const RingShot *shot = workOf(task);
    const i32 actor = EftShotKind_GetActor(shot);
    if (!(shot->flags & RingShot::kReady))
        BtlCharApi_SetBeamFired(actor);
    if (shot->slot->parameters->kind != EftShotParam::kSkill)
        BtlCharApi_SetSecondShotEnded(actor);
}

const BtlTaskClass gEftRingShotMgrClass = {
    EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftRingShotClass = {update, init, term, postUpdate, EftShotKind_Reset, nullptr};
