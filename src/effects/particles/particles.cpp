// Keyframed particles: sparks, embers, rings of light, gathering ki.
#include "console/console.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/emitter.h"
#include "effects/particles/particle.h"
#include "effects/random.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

static Ref<EftEmitterMgr> gEftPtcl; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 60, kParticles = 500;

    gEftPtcl = EftEmitters_Init<PtclEmitter, Particle>(task, kEmitters, kParticles);
}

static void termManager(BtlTask *)
{
    gEftPtcl = nullptr;
}

const BtlTaskClass gEftPtclMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static void startSheet(PtclEmitter *emitter, const PtclDef &definition)
{
    const i32 frames = definition.columns * definition.rows;
    if (!(definition.flags & PtclDef::kHasSheet) || frames <= 1)
        return;
    emitter->sheetFrames = frames;
    emitter->sheetTime = std::max(definition.frameTime * Real(frames) * 30.0_r, Real(frames));
}

static void init(BtlTask *task, void *request)
{
    PtclEmitter *emitter = EftKind_Begin<PtclEmitter>(task);
    emitter->request = *static_cast<const EftEmitterReq *>(request);
    const PtclDef &definition = emitter->definition();
    if (definition.colouring == PtclDef::kChanges ||
        (definition.colouring == PtclDef::kSomeChange && !(Port_Rand() & 1)))
        emitter->flags |= PtclEmitter::kBlends;
    emitter->lifeLeft = emitter->request.life * 30.0_r;
    EftKeys_Start(&emitter->keys, definition.flags & PtclDef::kKeyed, definition.keyTime, definition.middleAt);
    EftMath_MtxFromAim(&emitter->aim, &emitter->request.direction);
    emitter->coneTurn = EftMath_WrapAngle((EftKeys_Get(emitter->keys, definition.coneTurn) +
                                           EftKeys_Get(emitter->keys, definition.extraConeTurn) * EftRand_Fraction()) *
                                          kPi);
    const auto pickAngle = [](Real base, Real extra) {
        return EftMath_WrapAngle((base + extra * EftRand_Fraction()) * kPi);
    };
    for (i32 i = 0; i < 3; i++) {
        const auto &turn = definition.shapeTurns[i];
        emitter->shapeAngles[i] = pickAngle(turn.start, turn.extraStart);
        emitter->shapeTurns[i] = pickAngle(turn.turn, turn.extraTurn);
    }
    startSheet(emitter, definition);
}

static void stop(PtclEmitter *emitter)
{
    emitter->flags |= PtclEmitter::kStopping;
    if (emitter->request.fade > 0)
        emitter->flags |= PtclEmitter::kLingers;
}

static void testEnd(PtclEmitter *emitter)
{
    if (!(emitter->flags & PtclEmitter::kStopping) || emitter->request.hold > 0)
        return;
    const bool isOver =
        emitter->flags & PtclEmitter::kLingers ? --emitter->request.fade <= 0 : !emitter->particles.count;
    if (isOver)
        emitter->flags |= PtclEmitter::kEnds;
}

static void step(PtclEmitter *emitter)
{
    EftEmitterReq *request = &emitter->request;
    if (emitter->untilNext > 0.0_r)
        emitter->untilNext -= 1.0_r;
    else if (!(emitter->flags & PtclEmitter::kStopping) || request->hold > 0 || request->fade > 0)
        Ptcl_Emit(emitter, &gEftPtcl->free);
    Ptcl_Step(emitter, &gEftPtcl->free);
    EftKeys_Advance(&emitter->keys);
    if (request->life <= 0.0_r)
        return;
    emitter->lifeLeft -= 1.0_r;
    if (emitter->lifeLeft <= 0.0_r)
        stop(emitter);
}

static void update(BtlTask *task)
{
    PtclEmitter *emitter = static_cast<PtclEmitter *>(task->work.get());
    EftEmitterReq *request = &emitter->request;
    if (!BtlScene_IsEffectStopped(request->actor, request->effectClass)) {
        testEnd(emitter);
        if (request->delay > 0)
            request->delay--;
        else
            step(emitter);
        if (emitter->flags & PtclEmitter::kStopping && request->hold > 0)
            request->hold--;
    }
    if (emitter->flags & PtclEmitter::kEnds) {
        BtlTask_SetDead(task);
        return;
    }
    EftEmitter_KeepTexture(emitter);
}

static void draw(BtlTask *task, i32)
{
    EftEmitters_Draw(task, Ptcl_Draw);
}

static void term(BtlTask *task)
{
    PtclEmitter *emitter = static_cast<PtclEmitter *>(task->work.get());
    emitter->flags = 0;
    if (gEftPtcl)
        EftPieces_GiveAll(&gEftPtcl->free, &emitter->particles);
}

static const BtlTaskClass gEftPtclClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static PtclEmitter *get(const BtlTask *emitter)
{
    return EftKind_Get<PtclEmitter>(emitter, gEftPtclClass);
}

BtlTask *EftPtcl_Create(const EftEmitterReq *request)
{
    return EftEmitters_Start(gEftPtcl, gEftPtclClass, request);
}

i32 EftPtcl_IsAlive(const BtlTask *task)
{
    return get(task) != nullptr;
}

void EftPtcl_Stop(BtlTask *task)
{
    if (PtclEmitter *emitter = get(task))
        stop(emitter);
}

void EftPtcl_Kill(BtlTask *task)
{
    if (PtclEmitter *emitter = get(task))
        emitter->flags |= PtclEmitter::kEnds;
}

void EftPtcl_SetPos(BtlTask *task, const Vec4 *position)
{
    if (PtclEmitter *emitter = get(task))
        Vec3_Copy(&emitter->request.position, position);
}

void EftPtcl_Warp(BtlTask *task, const Vec4 *position)
{
    PtclEmitter *emitter = get(task);
    if (!emitter)
        return;
    Vec3_Copy(&emitter->request.position, position);
    EftPieces_ForEach<Particle>(emitter->particles, [=](Particle *particle) { Ptcl_Place(*emitter, particle); });
}

void EftPtcl_SetDir(BtlTask *task, const Vec4 *direction)
{
    PtclEmitter *emitter = get(task);
    if (!emitter)
        return;
    Vec3_Normalize(&emitter->request.direction, direction);
    EftMath_MtxFromAim(&emitter->aim, &emitter->request.direction);
}

void EftPtcl_SetSize(BtlTask *task, Real size)
{
    if (PtclEmitter *emitter = get(task))
        emitter->request.size = size;
}

void EftPtcl_SetStopDelay(BtlTask *task, i32 frames)
{
    if (PtclEmitter *emitter = get(task))
        emitter->request.hold = frames;
}
