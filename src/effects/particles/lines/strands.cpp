#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/lines/strand.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

static Ref<EftEmitterMgr> gEftChain; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 10, kNodes = 500;

    gEftChain = EftEmitters_Init<StrandEmitter, StrandNode>(task, kEmitters, kNodes);
}

static void termManager(BtlTask *)
{
    gEftChain = nullptr;
}

const BtlTaskClass gEftChainMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static void init(BtlTask *task, void *request)
{
    constexpr i32 kFewestNodes = 3, kMostNodes = 7;

    StrandEmitter *emitter = EftEmitter_Begin<StrandEmitter>(task, request);
    emitter->request.fade = 0; // each strand fades by itself
    const StrandDef &definition = emitter->definition();
    EftKeys_Start(&emitter->keys, definition.flags & StrandDef::kKeyed, definition.keyTime, definition.middleAt);
    EftMath_MtxFromAim(&emitter->aim, &emitter->request.direction);
    emitter->nodes = std::clamp(emitter->request.count, kFewestNodes, kMostNodes);
    for (i32 arm = 0; arm < StrandEmitter::kArms; arm++) {
        emitter->armPitch[arm] = arm & 1 ? kPi : 0.0_r;
        emitter->armYaw[arm] = arm & 2 ? kPi : 0.0_r;
    }
}

static void step(StrandEmitter *emitter)
{
    if (!(emitter->flags & EftEmitter::kStopped) || emitter->request.hold > 0) {
        if (emitter->untilNext > 0.0_r)
            emitter->untilNext -= 1.0_r;
        else
            Strand_Emit(emitter, &gEftChain->free);
    }
    Strand_StepAll(emitter, &gEftChain->free);
    EftKeys_Advance(&emitter->keys);
    emitter->frame++;
    EftEmitter_TestLife(emitter);
}

static bool hasStrands(const StrandEmitter &emitter)
{
    return std::any_of(std::begin(emitter.strands), std::end(emitter.strands),
                       [](const Strand &strand) { return strand.flags != 0; });
}

static void testEnd(StrandEmitter *emitter)
{
    if (!(emitter->flags & EftEmitter::kStopped))
        return;
    if (emitter->request.hold > 0)
        emitter->request.hold--;
    if (emitter->request.hold <= 0 && !hasStrands(*emitter))
        emitter->flags |= EftEmitter::kEnds;
}

static void update(BtlTask *task)
{
    StrandEmitter *emitter = static_cast<StrandEmitter *>(task->work.get());
    EftEmitterReq *request = &emitter->request;
    if (!BtlScene_IsEffectStopped(request->actor, request->effectClass)) {
        if (request->delay > 0)
            request->delay--;
        else
            step(emitter);
        testEnd(emitter);
    }
    if (emitter->flags & EftEmitter::kEnds)
        BtlTask_SetDead(task);
    else
        EftEmitter_KeepTexture(emitter);
}

static void draw(BtlTask *task, i32)
{
    EftEmitters_Draw(task, Strand_DrawAll);
}

static void term(BtlTask *task)
{
    StrandEmitter *emitter = static_cast<StrandEmitter *>(task->work.get());
    emitter->flags = 0;
    if (!gEftChain)
        return;
    for (Strand &strand : emitter->strands)
        EftPieces_GiveAll(&gEftChain->free, &strand.nodes);
}

static const BtlTaskClass gEftChainClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static StrandEmitter *get(const BtlTask *emitter)
{
    return EftKind_Get<StrandEmitter>(emitter, gEftChainClass);
}

BtlTask *EftChain_Create(const EftEmitterReq *request)
{
    return EftEmitters_Start(gEftChain, gEftChainClass, request);
}

i32 EftChain_IsAlive(const BtlTask *task)
{
    return get(task) != nullptr;
}

void EftChain_Stop(BtlTask *task)
{
    if (StrandEmitter *emitter = get(task))
        emitter->flags |= EftEmitter::kStopped;
}

void EftChain_Kill(BtlTask *task)
{
    if (StrandEmitter *emitter = get(task))
        emitter->flags |= EftEmitter::kEnds;
}

void EftChain_SetPos(BtlTask *task, const Vec4 *position)
{
    if (StrandEmitter *emitter = get(task))
        Vec3_Copy(&emitter->request.position, position);
}

// Strands always hang on the emitter.
void EftChain_Warp(BtlTask *task, const Vec4 *position)
{
    EftChain_SetPos(task, position);
}

void EftChain_SetDir(BtlTask *task, const Vec4 *direction)
{
    StrandEmitter *emitter = get(task);
    if (!emitter)
        return;
    Vec3_Copy(&emitter->request.direction, direction);
    EftMath_MtxFromAim(&emitter->aim, direction);
}

void EftChain_SetSize(BtlTask *task, Real size)
{
    if (StrandEmitter *emitter = get(task))
        emitter->request.size = size;
}

void EftChain_SetHold(BtlTask *task, i32 frames)
{
    if (StrandEmitter *emitter = get(task))
        emitter->request.hold = frames;
}
