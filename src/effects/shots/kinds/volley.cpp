// Volleys: bursts of balls from the hands, each of which finds its own way to the opponent.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/maths.h"
#include "effects/shots/blast_objects.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/kinds.h"
#include "effects/shots/kinds/volley_aim.h"
#include "effects/shots/skeleton.h"
#include "objects/animation.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"

#include <algorithm>

struct VolleyGroup : EftShotGroup {
    Ref<u8> model; // of its balls; null for none
};

struct Volley : EftShotWork {
    static constexpr u32 kBothHands = kFirstOwn;
    static constexpr u32 kCreatures = kFirstOwn << 1; // out of the mouth, that come to life

    Vec4 aim; // of its balls; its own light may point elsewhere
    // A free place has a null task. When all 30 are taken, further balls are dropped and not
    // counted.
    VolleyBall balls[30];
    i32 ballCount; // so far,
    // Held against the number of pieces to tell when the volley is complete.
    i32 shots;     // and of these at the fire event
};

static constexpr u32 kVolleySize = 5072;
static_assert(sizeof(Volley) <= kVolleySize);

static Volley *workOf(const BtlTask *task)
{
    return static_cast<Volley *>(task->work.get());
}

static void initGroup(BtlTask *task, void *argument)
{
    constexpr i32 kModel = 1;

    const auto *slot = static_cast<const EftShotSlot *>(argument);
    VolleyGroup *group = EftShotGroup_Init<VolleyGroup>(task, argument, kVolleySize);
    if (slot->parameters->flags & EftShotParam::kHasModel)
        group->model = BtlScene_GetPackEntry(slot->pack, kModel);
}

static void init(BtlTask *task, void *slot)
{
    enum Technique : i16 { kFromBothHands = 454, kCreature = 622, kBigCreature = 623 };

    Volley *volley = EftShotKind_Init<Volley>(task, slot);
    const i16 technique = volley->slot->parameters->technique;
    if (technique == kFromBothHands)
        volley->flags |= Volley::kBothHands;
    if (technique == kCreature || technique == kBigCreature)
        volley->flags |= Volley::kCreatures;
}

static void takeAim(Volley *volley)
{
    enum Aim : u8 { kUp = 7, kHalfUp = 8 };

    // The balls keep the aim as it was; only the volley's own direction is turned below. Up is
    // negative y here.
    volley->aim = volley->direction;
    if (volley->bind->set->aimKind == kUp)
        volley->direction = {0.0_r, -1.0_r, 0.0_r, 0.0_r};
    if (volley->bind->set->aimKind == kHalfUp)
        EftMath_TurnDir(&volley->direction, &volley->direction, kHalfPi / 2.0_r, 0.0_r);
}

static void launch(BtlTask *task)
{
    EftShotKind_Launch(task);
    takeAim(workOf(task));
}

// Handed to EftShotKind_Fly beside launch. Where the parameters ask for it, each fire event
// launches again, so that later bursts need not keep the first aim.
static void aimAnew(BtlTask *task)
{
    const Volley *volley = workOf(task);
    if (volley->slot->parameters->flags & EftShotParam::kAimsAnew && EftShotKind_TestBits(volley, kEventFire))
        launch(task);
}

static VolleyBall *takeBall(Volley *volley)
{
    VolleyBall *free = nullptr;
    for (VolleyBall &ball : volley->balls)
        if (!ball.task)
            free = &ball; // the last one
    // Emptied before it is used again, so that neither the age nor the offset of the last ball
    // carries over. The result is null when no place is free.
    if (free)
        *free = {};
    return free;
}

// Where the ball leaves his body; `turn` counts those of this moment.
static void place(const Volley &volley, VolleyBall *ball, i32 turn)
{
    constexpr i32 kInARow = 11;

    const i32 actor = EftShotKind_GetActor(&volley);
    ball->direction = volley.aim;
    ball->position = volley.nodes.slots[EftEmitNodes::kFire].positions[0];
    if (volley.flags & Volley::kCreatures) {
        ball->position = EftShot_GetNode(actor, kNodeMouth);
        // Only the turned direction is wanted here; this type has no script to keep.
        EftVolleyAim_Spread(&ball->direction, actor, {kInARow, 0, volley.ballCount, volley.slot->parameters->pieces});
    }
    if (volley.flags & Volley::kBothHands)
        ball->position = EftShot_GetNode(actor, turn == 0 ? kNodeLeftPalm : kNodeRightPalm);
}

static void aim(const Volley &volley, VolleyBall *ball)
{
    constexpr i32 kRightArm = 32;

    const EftShotParam &parameters = *volley.slot->parameters;
    const i32 node = volley.nodes.slots[EftEmitNodes::kFire].nodes[0];
    // The mark lets updateBalls steer this ball. Balls from both hands and those of other moments
    // do not get it, and their positions are not touched there.
    ball->isAimed = 1;
    ball->speed = parameters.speed;
    ball->turnRate = parameters.turnRate;
    // The spread turns the direction that place has set, so it has to come after it.
    ball->script = EftVolleyAim_Spread(
        &ball->direction, EftShotKind_GetActor(&volley),
        {volley.bind->set->aimKind, node >= kRightArm && node <= kNodeRightPalm, volley.ballCount, parameters.pieces});
}

static BtlTask *createBall(BtlTask *task, const VolleyBall &ball, const BlastMoment &moment)
{
    const Volley *volley = workOf(task);
    BlastObjReq request{};
    request.slot = volley->slot;
    request.bind = volley->bind;
    request.nodes = &volley->nodes;
    request.position = ball.position;
    request.direction = ball.direction;
    request.phase = moment.phase;
    request.node = moment.node;
    // A shotTime of 60 gives a life of 2. Other phases keep the 0 of the empty request.
    if (moment.phase == kAtFire)
        request.life = Real(volley->slot->parameters->shotTime) / 30.0_r;
    request.size = volley->emitSize;
    request.speed = volley->speed;
    request.model = static_cast<const VolleyGroup *>(BtlTask_GetParent(task)->work.get())->model;
    return EftBlastObj_Create(&request);
}

// The request copies place and direction, so both are settled before the ball is created. The
// count goes up only at the end, as it serves until then as the index of this ball, 0 for the
// first.
static void fireBall(BtlTask *task, const BlastMoment &moment, i32 turn)
{
    Volley *volley = workOf(task);
    VolleyBall *ball = takeBall(volley);
    if (!ball)
        return;
    const bool isShot = moment.phase == kAtFire;
    const u64 fireMarks = EftShot_AttrMaskFromBits(kEventFire);
    // With both hands each ball counts as a last one. Otherwise it does when no further fire event
    // is to come, which can hold for several balls of one burst.
    ball->isLast = volley->flags & Volley::kBothHands ||
                   BtlCharApi_ObjQueryEvent(EftShotKind_GetActor(volley), fireMarks, kEventsToCome) <= 0;
    place(*volley, ball, turn);
    if (isShot && !(volley->flags & Volley::kBothHands))
        aim(*volley, ball);
    ball->task = createBall(task, *ball, moment);
    if (volley->flags & Volley::kCreatures) {
        EftBlastObj_SetSel(ball->task, 1, kAtCue3, 4);
        EftBlastObj_SetModelAnim(ball->task, 1);
        // The count is not raised yet: of 5 pieces the ball with index 4 is the last.
        if (volley->ballCount >= volley->slot->parameters->pieces - 1)
            EftBlastObj_MarkLast(ball->task);
    }
    if (isShot && ball->isLast)
        EftBlastObj_MarkLast(ball->task);
    EftBlastObj_SetNoHit(ball->task, !isShot);
    EftBlastObj_SetFrozen(ball->task, !isShot);
    volley->ballCount++;
    volley->shots += isShot;
}

static void testBurst(BtlTask *task)
{
    const Volley *volley = workOf(task);
    const i32 actor = EftShotKind_GetActor(volley);
    const BlastMoment *moment = EftBlastObj_FindMoment(actor);
    if (!moment)
        return;
    const bool isShot = moment->phase == kAtFire;
    // Asked for at each fire moment, even when the set has no ball of its own for it and the
    // function leaves below.
    if (isShot)
        EftTechEvt_RequestRestart(actor);
    if (!(volley->bind->set->ownPhases >> moment->phase & 1))
        return;
    // A value of 0 still fires one ball.
    const i32 count = isShot ? std::max<i32>(volley->slot->parameters->shots, 1) : 1;
    for (i32 i = 0; i < count; i++)
        fireBall(task, *moment, i);
}

static bool updateBalls(BtlTask *task)
{
    Volley *volley = workOf(task);
    // New balls come first, so they are steered in the same update at age 0, from which the frames
    // of the scripts count.
    testBurst(task);
    for (VolleyBall &ball : volley->balls) {
        if (!EftBlastObj_IsAlive(ball.task))
            continue;
        if (ball.isAimed) {
            EftVolleyAim_Update(&ball, EftShotKind_GetActor(volley), volley->speed, volley->slot->parameters->turnRate);
            // The steering moves only the record; this hands the new position on to the ball's
            // object.
            EftBlastObj_SetTarget(ball.task, 1, &ball.position);
        }
        if (volley->flags & Volley::kEnding)
            EftBlastObj_Stop(ball.task);
        ball.age += 1.0_r;
    }
    return EftBlastObj_ForgetEnded(volley->balls);
}

// The balls look like these themselves.
static i32 isOfCreatures(const EftEmitBind *bind, i32 type, i32 record)
{
    return EftEmit_IsPartDeferred(bind, type, record) || EftEmit_GetRecord(bind, type, record)->startPhase == kAtCue3;
}

static void update(BtlTask *task)
{
    Volley *volley = workOf(task);
    // Read before EftShotKind_Begin, as the flag may be set once that returns.
    const bool isNew = !(volley->flags & Volley::kStarted);
    if (!EftShotKind_Begin(task))
        return;
    if (isNew)
        takeAim(volley);
    EftShotKind_Fly(task, {launch, aimAnew});
    const bool hasBalls = updateBalls(task);
    // The shots must all be out and gone. With 20 pieces and 5 balls a burst that takes four
    // bursts; the test of ballCount keeps a volley that has yet to fire from ending here even if
    // pieces is 0.
    if (!hasBalls && volley->ballCount > 0 && volley->shots >= volley->slot->parameters->pieces)
        EftShotKind_End(volley);
    EftShotKind_TestCancel(volley);
    EftShotKind_RunEmitters(volley, volley->flags & Volley::kCreatures ? isOfCreatures : EftEmit_IsPartDeferred);
    EftShotKind_UpdateEnd(task, hasBalls);
}

static void postUpdate(BtlTask *task)
{
    if (EftShotKind_BeginPost(task))
        EftBlastObj_ForgetEnded(workOf(task)->balls);
}

const BtlTaskClass gEftVolleyGroupClass = {
    EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftVolleyClass = {update, init, EftShotKind_Term, postUpdate, EftShotKind_Reset, nullptr};
