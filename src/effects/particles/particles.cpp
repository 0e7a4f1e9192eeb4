// Keyframed particles: sparks, embers, rings of light, gathering ki.
#include "cameras/view.h"
#include "console/console.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/particle.h"
#include "effects/particles/pieces.h"
#include "effects/random.h"
#include "sys/math/angles.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

static Ref<EftPieceMgr> gEftPtcl; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 60, kParticles = 500;

    // All emitters share these particles, so a few busy ones can use them up; Ptcl_Emit() then
    // sends out fewer or none.
    gEftPtcl = EftPieceMgr_New<PtclEmitter, Particle>(task, kEmitters, kParticles);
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
    // A page lasts at least one frame: 8 pages of 0.05 seconds take 12 frames, but of 0.01 seconds
    // 8 rather than 2.4. It also gives turnPage() a divisor above zero.
    emitter->sheetTime = std::max(definition.frameTime * Real(frames) * 30.0_r, Real(frames));
}

static void init(BtlTask *task, void *request)
{
    PtclEmitter *emitter = EftEmitter_Begin<PtclEmitter>(task, request);
    const PtclDef &definition = emitter->definition();
    // Decided once for the emitter, so its particles either all change colour or all keep the one
    // they start with.
    if (definition.colouring == PtclDef::kChanges ||
        (definition.colouring == PtclDef::kSomeChange && !(Port_Rand() & 1)))
        emitter->flags |= PtclEmitter::kBlends;
    EftKeys_Start(&emitter->keys, definition.flags & PtclDef::kKeyed, definition.keyTime, definition.middleAt);
    EftMath_MtxFromAim(&emitter->aim, &emitter->request.direction);
    emitter->coneTurn = EftMath_WrapAngle((EftKeys_Get(emitter->keys, definition.coneTurn) +
                                           EftKeys_Get(emitter->keys, definition.extraConeTurn) * EftRand_Fraction()) *
                                          kPi);
    const auto pickAngle = [](Real base, Real extra) {
        return EftMath_WrapAngle((base + extra * EftRand_Fraction()) * kPi);
    };
    // The turns are picked once and stay for the emitter's life, while that of the cone is picked
    // anew after each particle.
    for (i32 i = 0; i < 3; i++) {
        const auto &turn = definition.shapeTurns[i];
        emitter->shapeAngles[i] = pickAngle(turn.start, turn.extraStart);
        emitter->shapeTurns[i] = pickAngle(turn.turn, turn.extraTurn);
    }
    startSheet(emitter, definition);
}

// Once stopped and past its hold, an emitter with a fade ends when that runs out, even with
// particles left; a fade of 3 ends at the third call. Without a fade it waits for its last
// particle.
static void testEnd(PtclEmitter *emitter)
{
    if (!(emitter->flags & PtclEmitter::kStopped) || emitter->request.hold > 0)
        return;
    const bool isOver = emitter->request.fade > 0 ? --emitter->request.fade <= 0 : !emitter->particles.count;
    if (isOver)
        emitter->flags |= PtclEmitter::kEnds;
}

// New particles go through Ptcl_Step() in the same frame, which gives them position and size, and
// the keys advance after both. A frame that sends out doesn't count down, so an interval of 3
// frames gives a burst every fourth frame.
static void step(PtclEmitter *emitter)
{
    const EftEmitterReq &request = emitter->request;
    if (emitter->untilNext > 0.0_r)
        emitter->untilNext -= 1.0_r;
    else if (!(emitter->flags & PtclEmitter::kStopped) || request.hold > 0 || request.fade > 0)
        Ptcl_Emit(emitter, &gEftPtcl->free);
    Ptcl_Step(emitter, &gEftPtcl->free);
    EftKeys_Advance(&emitter->keys);
    EftEmitter_Age(emitter);
}

static void update(BtlTask *task)
{
    PtclEmitter *emitter = static_cast<PtclEmitter *>(task->work.get());
    EftEmitterReq *request = &emitter->request;
    if (!BtlScene_IsEffectStopped(request->actor, request->effectClass)) {
        // Runs during the delay too, so an emitter that is stopped before it begins can end
        // without a step.
        testEnd(emitter);
        if (request->delay > 0)
            request->delay--;
        else
            step(emitter);
        if (emitter->flags & PtclEmitter::kStopped && request->hold > 0)
            request->hold--;
    }
    // Outside the condition above, so an emitter marked as ended goes even while the scene stands
    // still.
    if (emitter->flags & PtclEmitter::kEnds)
        BtlTask_SetDead(task);
    else
        EftEmitter_KeepTexture(emitter);
}

static void draw(BtlTask *task, i32)
{
    const PtclEmitter &emitter = *static_cast<const PtclEmitter *>(task->work.get());
    if (EftEmitter_IsHidden(emitter))
        return;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    Ptcl_Draw(emitter);
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    PtclEmitter *emitter = static_cast<PtclEmitter *>(task->work.get());
    emitter->flags = 0;
    // After termManager() there is no free list to return them to.
    if (gEftPtcl)
        EftPieces_GiveAll(&gEftPtcl->free, &emitter->particles);
}

// Rebuilds aim, which is derived from the direction. Particles already out keep their own way and
// drift.
static void turn(EftEmitter *emitter)
{
    Vec4 *direction = &emitter->request.direction;
    Vec3_Normalize(direction, direction);
    EftMath_MtxFromAim(&static_cast<PtclEmitter *>(emitter)->aim, direction);
}

// Brings particles that follow the emitter to its position without waiting for their next step;
// detached ones stay.
static void warp(EftEmitter *task)
{
    const PtclEmitter &emitter = *static_cast<const PtclEmitter *>(task);
    EftPieces_ForEach<Particle>(emitter.particles, [&](Particle *particle) { Ptcl_Place(emitter, particle); });
}

static const EftEmitterClass gEftPtclClass = {{update, init, term, nullptr, BtlTask_SetDead, draw}, turn, warp};

BtlTask *EftPtcl_Create(const EftEmitterReq *request)
{
    return gEftPtcl ? BtlTaskList_AddTail(gEftPtcl->emitters, &gEftPtclClass, const_cast<EftEmitterReq *>(request))
                    : nullptr;
}
