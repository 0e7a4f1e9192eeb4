/*
 * Runs the emitters of strands as battle tasks, which share one manager's pool of nodes. In each
 * step an emitter may emit, then steps its strands, its keys and its life; drawing only reads the
 * result. Once stopped, it lives on until its hold has run out and its last strand is gone.
 */
#include "cameras/view.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/lines/strand.h"
#include "sys/math/angles.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

static Ref<EftPieceMgr> gEftChain; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 10, kNodes = 500;

    gEftChain = EftPieceMgr_New<StrandEmitter, StrandNode>(task, kEmitters, kNodes);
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
    emitter->fadeFrames = 0; // each strand fades by itself
    const StrandDef &definition = emitter->definition();
    EftKeys_Start(&emitter->keys, definition.flags & StrandDef::kKeyed, definition.keyTime, definition.middleAt);
    EftMath_MtxFromAim(&emitter->aim, &emitter->request.direction);
    // A request for 0 nodes gets 3, and one for 12 gets 7.
    emitter->nodes = std::clamp(emitter->request.count, kFewestNodes, kMostNodes);
    for (i32 arm = 0; arm < StrandEmitter::kArms; arm++) {
        // Bit 0 of the arm turns its pitch by half a circle and bit 1 its yaw: arm 1 has only the
        // pitch turned, arm 2 only the yaw, arm 3 both.
        emitter->armPitch[arm] = arm & 1 ? kPi : 0.0_r;
        emitter->armYaw[arm] = arm & 2 ? kPi : 0.0_r;
    }
}

static void step(StrandEmitter *emitter)
{
    // A hold keeps a stopped emitter emitting. Emission comes before Strand_StepAll, so new
    // strands need not wait a frame for their first step.
    if (!(emitter->flags & EftEmitter::kStopped) || emitter->request.hold > 0) {
        if (emitter->untilNext > 0.0_r)
            emitter->untilNext -= 1.0_r;
        else
            Strand_Emit(emitter, &gEftChain->free);
    }
    Strand_StepAll(emitter, &gEftChain->free);
    EftKeys_Advance(&emitter->keys);
    emitter->frame++;
    EftPieceEmitter_TestLife(emitter);
}

static bool hasStrands(const StrandEmitter &emitter)
{
    return std::any_of(std::begin(emitter.strands), std::end(emitter.strands),
                       [](const Strand &strand) { return strand.flags != 0; });
}

static void testEnd(StrandEmitter *emitter)
{
    // The hold counts down only after the stop. A hold of 2 reaches 0 in the second call, which
    // can already end the emitter if no strand has flags left.
    if (!(emitter->flags & EftEmitter::kStopped))
        return;
    if (emitter->request.hold > 0)
        emitter->request.hold--;
    if (emitter->request.hold <= 0 && !hasStrands(*emitter))
        emitter->flags |= EftEmitter::kEnds;
}

static void update(BtlTask *task)
{
    if (EftEmitter_Run(task, step, testEnd))
        EftEmitter_KeepTexture(static_cast<EftEmitter *>(task->work.get()));
}

static void draw(BtlTask *task, i32)
{
    const StrandEmitter &emitter = *static_cast<const StrandEmitter *>(task->work.get());
    if (EftEmitter_IsHidden(emitter))
        return;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    Strand_DrawAll(emitter);
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    StrandEmitter *emitter = static_cast<StrandEmitter *>(task->work.get());
    emitter->flags = 0;
    // Without the manager there is no free list to give the nodes to.
    if (!gEftChain)
        return;
    for (Strand &strand : emitter->strands)
        EftPieces_GiveAll(&gEftChain->free, &strand.nodes);
}

static void turn(EftEmitter *emitter)
{
    // The aim is a matrix made from the direction, so it has to be rebuilt whenever the direction
    // changes.
    EftMath_MtxFromAim(&static_cast<StrandEmitter *>(emitter)->aim, &emitter->request.direction);
}

static const EftEmitterClass gEftChainClass = {{update, init, term, nullptr, BtlTask_SetDead, draw}, turn};

BtlTask *EftChain_Create(const EftEmitterReq *request)
{
    return gEftChain ? BtlTaskList_AddTail(gEftChain->emitters, &gEftChainClass, const_cast<EftEmitterReq *>(request))
                     : nullptr;
}
