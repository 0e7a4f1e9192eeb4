/*
 * Flies balls: shots that follow a path, carry emitters and perhaps a model, and add hit records
 * while they can hit. EftBlastObj_Create puts a task on the manager's list, and init fills the
 * Ball from the request. update moves it, tests for its end, places the model and runs the
 * emitters before it adds the hit; postUpdate then reads the result and may hold the ball or stop
 * it. Owners steer it through setters, many of which only switch a bit of `flags` for the next
 * update to read. Ending takes two updates, first with kStops and then with kDies.
 */
#include "effects/shots/blast_objects.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/aim.h"
#include "effects/effect_class.h"
#include "effects/hits.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/model_object.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/manager.h"
#include "effects/shots/skeleton.h"
#include "objects/nodes.h"
#include "objects/resources.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

struct Ball {
    // Of flags, besides kEftAlive.
    static constexpr u32 kStops = 1 << 1;
    static constexpr u32 kDies = 1 << 2;
    static constexpr u32 kMet = 1 << 3; // something, at which it stays
    // Stands still, though its life goes on counting.
    static constexpr u32 kFrozen = 1 << 4;
    static constexpr u32 kNoHit = 1 << 5;
    static constexpr u32 kHeld = 1 << 6;
    static constexpr u32 kPlaced = 1 << 7; // by its owner, in each frame
    static constexpr u32 kTimed = 1 << 8;
    static constexpr u32 kLast = 1 << 9;
    static constexpr u32 kAnimated = 1 << 10; // its model comes to life before it flies
    static constexpr u32 kReleased = 1 << 11;

    struct Look {
        i32 phase, node;
    };
    // In the order in which they play. The values are also the animation numbers given to
    // EftObj_PlayAnim and the index into kModes.
    enum Clip : i32 { kNone = -1, kAppears, kWaits, kLeaves, kSetsOut, kFlies };

    u32 flags;
    Ref<EftShotSlot> slot;
    Ref<EftEmitBind> bind;
    Look looks[2];
    i32 lookCount;
    EftEmitNodes nodes;
    EftEmitState emitters;
    EftShotPath path;
    Vec4 direction, target;
    Real size, speed;
    Real framesLeft;
    Real delay; // frames before it moves
    BtlResFiles modelFiles;
    i32 model; // object; -1 for none
    i32 clip;
};

static constexpr u32 kBallSize = 1568;
static_assert(sizeof(Ball) <= kBallSize);

static Ref<BtlTaskList> gEftBlastObjList; // null outside battles

static Ball *ballOf(const BtlTask *task)
{
    return static_cast<Ball *>(task->work.get());
}

static i32 actorOf(const Ball &ball)
{
    return ball.slot->request.actor;
}

static Real getSize(const BlastObjReq &request)
{
    constexpr i16 kDoubled = 338;
    constexpr i32 kByCharacter = 101;

    const bool isDoubled = request.slot->parameters->technique == kDoubled &&
                           BtlCharApi_GetChara(request.slot->request.actor) == kByCharacter;
    return isDoubled ? request.size * 2.0_r : request.size;
}

// Its own moment has its node at once; the others get theirs as they come.
static void setNode(Ball *ball, i32 node)
{
    constexpr EftEmitNodes::Slot kSlots[] = {EftEmitNodes::kStart, EftEmitNodes::kFire, EftEmitNodes::kCue1,
                                             EftEmitNodes::kCue2, EftEmitNodes::kCue3};

    if (node < 0 || node >= static_cast<i32>(std::size(kSlots)))
        return;
    EftEmitNode *place = &ball->nodes.slots[kSlots[node]];
    // Takes the event bits to lie in the same order as the slots, starting at kEventStart.
    place->nodes[0] = EftShot_GetAttrKind(actorOf(*ball), u32{kEventStart} << kSlots[node]);
    BtlCharApi_GetNodePos(actorOf(*ball), place->nodes[0], &place->positions[0]);
}

static void init(BtlTask *task, void *argument)
{
    const BlastObjReq &request = *static_cast<const BlastObjReq *>(argument);
    Ball *ball = EftKind_Begin<Ball>(task);
    ball->slot = request.slot;
    ball->bind = request.bind;
    ball->looks[0] = {request.phase, request.node};
    ball->lookCount = 1;
    ball->nodes = *request.nodes;
    setNode(ball, request.node);
    // A life of 2 gives 60 frames. With 0 the flag stays off and the ball flies until something
    // else stops it.
    if (request.life > 0.0_r)
        ball->flags |= Ball::kTimed;
    ball->framesLeft = request.life * 30.0_r;
    ball->size = getSize(request);
    ball->speed = request.speed;
    ball->direction = request.direction;
    ball->path.origin = ball->path.head = request.position;
    // The tail starts at the chest and move leaves it there during the delay, so a hit added in
    // that time covers the stretch from the chest to the starting point.
    BtlCharApi_GetNodePos(actorOf(*ball), kNodeChest, &ball->path.tail);
    // Goes with direction and speed as they are now; move renews it only for a ball that homes.
    Vec3_Scale(&ball->path.velocity, &ball->direction, ball->speed);
    ball->delay = 1.0_r;
    EftEmit_InitState(ball->bind, &ball->emitters);
    ball->clip = Ball::kNone;
    ball->model = EftObj_Create(&ball->modelFiles, request.model);
    // Hidden until updateModel has given it a matrix.
    EftObj_SetVisible(ball->model, 0);
    EftShot_TagTask(task, actorOf(*ball));
}

static void move(Ball *ball)
{
    const EftShotParam &parameters = *ball->slot->parameters;
    const bool stays = parameters.flags & EftShotParam::kStays || ball->flags & (Ball::kMet | Ball::kFrozen);
    // Comes before the other cases, so a frozen or placed ball uses up its delay too. The 1 from
    // init makes a ball rest for its first update.
    if (ball->delay > 0.0_r) {
        ball->delay -= 1.0_r;
        return;
    }
    if (stays)
        return;
    // The path of this update runs from the old head to the new one, so a fast ball doesn't skip
    // what lies between.
    ball->path.tail = ball->path.head;
    if (ball->flags & Ball::kPlaced) {
        ball->path.head = ball->target;
        return;
    }
    if (parameters.turnRate > 0.0_r) {
        EftAim_Home(&ball->direction, &ball->path.head, &ball->direction, actorOf(*ball), ball->speed,
                    parameters.turnRate);
        Vec3_Scale(&ball->path.velocity, &ball->direction, ball->speed);
    }
    Vec3_Add(&ball->path.head, &ball->path.head, &ball->path.velocity);
}

static void testStop(Ball *ball)
{
    if (ball->flags & Ball::kTimed) {
        ball->framesLeft -= 1.0_r;
        if (ball->framesLeft <= 0.0_r)
            ball->flags |= Ball::kStops;
    }
    if (EftShot_TestBits(actorOf(*ball), kEventCancel))
        ball->flags |= Ball::kStops;
}

static bool isClipOver(const Ball &ball)
{
    // The first call leaves kNone at once. kWaits lasts until the fire event, and kFlies never
    // ends, which keeps animate from counting past the last clip.
    switch (ball.clip) {
    case Ball::kNone:
        return true;
    case Ball::kWaits:
        return ball.flags & Ball::kReleased;
    case Ball::kFlies:
        return false;
    default:
        return !EftObj_IsAnimPlaying(ball.model);
    }
}

static void animate(Ball *ball)
{
    constexpr i32 kOnce = 1, kInALoop = 2;
    constexpr i32 kModes[] = {kOnce, kInALoop, kOnce, kOnce, kInALoop}; // by clip

    if (!isClipOver(*ball))
        return;
    ball->clip++;
    // An owner may have set kNoHit and kFrozen for the time before. The clips lift them, hits
    // first and movement one clip later.
    if (ball->clip == Ball::kLeaves)
        ball->flags &= ~Ball::kNoHit;
    if (ball->clip == Ball::kSetsOut)
        ball->flags &= ~Ball::kFrozen;
    EftObj_PlayAnim(ball->model, ball->clip, kModes[ball->clip]);
}

// Models that come to life stand on their feet.
static Real getHeight(const Ball &ball)
{
    switch (ball.slot->parameters->technique) {
    case 622:
        return ball.size * 5.5_r;
    case 623:
        return ball.size * 7.0_r;
    default:
        return 5.5_r;
    }
}

static void updateModel(Ball *ball)
{
    if (ball->model < 0)
        return;
    const bool isAnimated = ball->flags & Ball::kAnimated;
    if (isAnimated)
        animate(ball);
    const bool isFrozen = ball->flags & Ball::kFrozen;
    // Needs a unit direction, or the arcsine leaves its range.
    const Real pitch = EftMath_WrapAngle(Mathf_Asin(ball->direction.y));
    // With half a turn added, a direction along -z gives a yaw of 0: that is where the unturned
    // model looks.
    const Real yaw = EftMath_WrapAngle(Port_atan2f(ball->direction.x, ball->direction.z) + kPi);
    Vec4 place = ball->path.head;
    Mtx world;
    Mtx_StoreIdentity(&world);
    Mtx_ScaleDiagUniform(&world, &world, ball->size);
    // A model that comes to life gets no pitch while it is frozen, so it stands upright wherever
    // the ball points.
    if (isAnimated && !isFrozen)
        Mtx_RotateX(&world, &world, pitch);
    Mtx_RotateY(&world, &world, yaw);
    if (!isAnimated)
        Mtx_RotateX(&world, &world, pitch);
    if (isAnimated && !isFrozen) {
        Vec4 feet = {0.0_r, getHeight(*ball), 0.0_r, 1.0_r};
        Mtx_MulVec4(&feet, &world, &feet);
        Vec3_Add(&place, &place, &feet);
    }
    Mtx_Translate(&world, &world, &place);
    EftObj_SetMtx(ball->model, &world);
    EftObj_SetVisible(ball->model, 1);
}

// An emitter belongs to the ball if its phase fits one of the looks and it either has that look's
// node or rides on the shot.
static bool looksLike(const Ball &ball, const EftEmitRec &record)
{
    return std::any_of(ball.looks, ball.looks + ball.lookCount, [&](const Ball::Look &look) {
        return look.phase == record.startPhase && (look.node == record.node || record.node == EftEmitRec::kRidesOnShot);
    });
}

static void runEmitters(Ball *ball)
{
    const u32 events = EftTechEvt_GetEvents(actorOf(*ball));
    const EftEmitRun run{ball->bind,      &ball->emitters, &ball->nodes,
                         ball->path.head, ball->direction, actorOf(*ball),
                         kEftShot,        ball->size,      (ball->flags & Ball::kDies) != 0};
    EftEmit_ForEach(ball->bind, [&](i32 type, i32 i) {
        if (looksLike(*ball, *EftEmit_GetRecord(ball->bind, type, i)))
            EftEmit_Run(run, type, i, events, ball->flags & Ball::kStops, 0);
    });
}

static void addHit(BtlTask *task, Ball *ball)
{
    // Comes first because the hit's size below uses this width: size 2 at width 1.5 gives 3.
    EftEmit_UpdateTrailWidth(ball->bind, &ball->emitters);
    u32 flags = 0;
    if (ball->flags & Ball::kHeld)
        flags |= EftHitRec::kNeverMeetsFighters;
    if (ball->flags & Ball::kLast)
        flags |= EftHitRec::kLast;
    EftShot_AddHit(task, ball->slot,
                   {ball->path, ball->size * ball->emitters.width.value, ball->slot->parameters->hitShape,
                    ball->path.origin, flags});
}

static void update(BtlTask *task)
{
    Ball *ball = ballOf(task);
    // While the fighter is stopped, life, delay and clips stand still with him, and no hit is
    // added.
    if (BtlScene_IsCharStopped(actorOf(*ball)))
        return;
    // The event is kept in a flag because the model may still be appearing when it comes.
    if (ball->flags & Ball::kAnimated && EftShot_TestBits(actorOf(*ball), kEventFire))
        ball->flags |= Ball::kReleased;
    EftEmit_UpdateNodes(ball->slot, &ball->nodes);
    move(ball);
    testStop(ball);
    updateModel(ball);
    runEmitters(ball);
    // The emitters have run by now, so they see kStops in one update and kDies in the next, before
    // the task ends. A ball that is stopping adds no more hits.
    if (ball->flags & Ball::kDies)
        BtlTask_SetDead(task);
    else if (ball->flags & Ball::kStops)
        ball->flags |= Ball::kDies;
    else if (!(ball->flags & Ball::kNoHit))
        addHit(task, ball);
}

static void postUpdate(BtlTask *task)
{
    Ball *ball = ballOf(task);
    if (BtlScene_IsCharStopped(actorOf(*ball)))
        return;
    EftEmit_UpdateAlive(ball->bind, &ball->emitters);
    // The contact's position replaces the head. Nothing clears kMet, so move leaves the ball there
    // until it ends.
    if (task->result & kHitHolds) {
        Vec3_Copy(&ball->path.head, &task->position);
        ball->flags |= Ball::kMet;
    }
    if (task->result >= kHitStopped || task->tag & kContactOutside) // a skill's would fly on for ever
        ball->flags |= Ball::kStops;
}

static void reset(BtlTask *task)
{
    // The emitters go at once here, without the two runs of an ordinary stop.
    EftEmit_KillAll(ballOf(task)->bind, &ballOf(task)->emitters);
    BtlTask_SetDead(task);
}

static void term(BtlTask *task)
{
    EftObj_Destroy(ballOf(task)->model);
    ballOf(task)->flags = 0;
}

static const BtlTaskClass gEftBlastObjClass = {update, init, term, postUpdate, reset, nullptr};

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kBalls = 60;

    gEftBlastObjList = BtlTask_CreateChildList(task, kBalls, kBallSize);
}

static void termManager(BtlTask *)
{
    gEftBlastObjList = nullptr;
}

const BtlTaskClass gEftBlastObjMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

const BlastMoment *EftBlastObj_FindMoment(i32 actor)
{
    // The order decides when several events come in one frame: the first in the table wins. It is
    // static because the caller gets a pointer into it.
    static constexpr BlastMoment kMoments[] = {{kEventStart, kAtStart, 0},
                                               {kEventFire, kAtFire, 1},
                                               {kEventCue1, kAtCue1, 2},
                                               {kEventCue2, kAtCue2, 3},
                                               {kEventCue3, kAtCue3, 4}};

    const auto *moment =
        std::ranges::find_if(kMoments, [actor](const BlastMoment &m) { return EftShot_TestBits(actor, m.event); });
    return moment == std::end(kMoments) ? nullptr : moment;
}

BtlTask *EftBlastObj_Create(const BlastObjReq *request)
{
    // The list takes a pointer that isn't const, hence the copy. It can go afterwards, as init
    // moves what it needs into the Ball.
    BlastObjReq copy = *request;
    return gEftBlastObjList ? BtlTaskList_AddTail(gEftBlastObjList, &gEftBlastObjClass, &copy) : nullptr;
}

static Ball *find(const BtlTask *handle)
{
    return EftKind_Get<Ball>(handle, gEftBlastObjClass);
}

static void setFlag(const BtlTask *handle, u32 flag, i32 on = 1)
{
    if (Ball *ball = find(handle))
        ball->flags = on ? ball->flags | flag : ball->flags & ~flag;
}

i32 EftBlastObj_IsAlive(const BtlTask *handle)
{
    return find(handle) != nullptr;
}

void EftBlastObj_Stop(BtlTask *handle)
{
    setFlag(handle, Ball::kStops);
}

void EftBlastObj_SetSel(BtlTask *handle, i32 index, i32 phase, i32 node)
{
    Ball *ball = find(handle);
    if (!ball)
        return;
    // `index` must be 0 or 1, as `looks` has two places. Setting 1 makes the count 2; setting 0
    // replaces the look from init and leaves the count.
    ball->looks[index] = {phase, node};
    ball->lookCount = std::max(ball->lookCount, index + 1);
}

void EftBlastObj_SetTarget(BtlTask *handle, i32 on, const Vec4 *position)
{
    // The target stays until it is changed, so a ball that gets no new one rests at the last. Once
    // this is turned off, it flies on from there with its velocity.
    setFlag(handle, Ball::kPlaced, on);
    if (Ball *ball = find(handle); ball && on)
        ball->target = *position;
}

// Lasts only while the ball is delayed or stays where it is; otherwise move overwrites the tail
// with the head before the hit is added.
void EftBlastObj_SetPrevPos(BtlTask *handle, const Vec4 *position)
{
    if (Ball *ball = find(handle))
        ball->path.tail = *position;
}

void EftBlastObj_SetDir(BtlTask *handle, const Vec4 *direction)
{
    if (Ball *ball = find(handle))
        ball->direction = *direction;
}

void EftBlastObj_SetFrozen(BtlTask *handle, i32 on)
{
    setFlag(handle, Ball::kFrozen, on);
}

void EftBlastObj_SetNoHit(BtlTask *handle, i32 on)
{
    setFlag(handle, Ball::kNoHit, on);
}

void EftBlastObj_SetHeld(BtlTask *handle, i32 on)
{
    setFlag(handle, Ball::kHeld, on);
}

void EftBlastObj_SetModelAnim(BtlTask *handle, i32 on)
{
    setFlag(handle, Ball::kAnimated, on);
}

void EftBlastObj_MarkLast(BtlTask *handle)
{
    setFlag(handle, Ball::kLast);
}

// Given before the first update, this replaces the one frame from init; 0 then lets the ball move
// at once.
void EftBlastObj_SetDelay(BtlTask *handle, Real frames)
{
    if (Ball *ball = find(handle))
        ball->delay = frames;
}
