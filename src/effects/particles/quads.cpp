// Keyframed quads: squares that fly out and turn about all axes, for flashes, shards and rings.
#include "effects/managers.h"
#include "effects/particles/quad.h"
#include "sys/math/vector.h"

#include <algorithm>

static Ref<EftEmitterMgr> gEftQuadMgr; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 30, kQuads = 200;

    gEftQuadMgr = EftEmitters_Init<QuadEmitter, Quad>(task, kEmitters, kQuads);
}

static void termManager(BtlTask *)
{
    gEftQuadMgr = nullptr;
}

const BtlTaskClass gEftQuadMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static void init(BtlTask *task, void *request)
{
    constexpr i32 kMostPages = 4; // a row and a column

    QuadEmitter *emitter = EftEmitter_Begin<QuadEmitter>(task, request);
    Vec3_Normalize(&emitter->request.direction, &emitter->request.direction);
    const QuadDef &definition = emitter->definition();
    if (definition.columns > 1 || definition.rows > 1) {
        emitter->columns = std::clamp(i32{definition.columns}, 1, kMostPages);
        emitter->rows = std::clamp(i32{definition.rows}, 1, kMostPages);
    }
    EftKeys_Start(&emitter->keys, definition.flags & QuadDef::kKeyed, definition.keyTime, definition.middleAt);
}

static void step(QuadEmitter *emitter)
{
    EftEmitter_Fade(emitter);
    EftKeys_LookUp(&emitter->keys);
    if (!(emitter->flags & EftEmitter::kStopped))
        Quad_Emit(emitter, &gEftQuadMgr->free);
    Quad_StepAll(emitter, &gEftQuadMgr->free);
    EftEmitter_EndStep(emitter);
}

static void update(BtlTask *task)
{
    EftEmitter_Update<QuadEmitter, 8>(task, step);
}

static void draw(BtlTask *task, i32)
{
    EftEmitters_Draw(task, Quad_DrawAll);
}

static void term(BtlTask *task)
{
    QuadEmitter *emitter = static_cast<QuadEmitter *>(task->work.get());
    emitter->flags = 0;
    if (gEftQuadMgr)
        EftPieces_GiveAll(&gEftQuadMgr->free, &emitter->pieces);
}

static const BtlTaskClass gEftQuadClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static QuadEmitter *get(const BtlTask *emitter)
{
    return EftKind_Get<QuadEmitter>(emitter, gEftQuadClass);
}

BtlTask *EftQuad_Create(const EftEmitterReq *request)
{
    return EftEmitters_Start(gEftQuadMgr, gEftQuadClass, request);
}

i32 EftQuad_IsAlive(const BtlTask *task)
{
    return get(task) != nullptr;
}

void EftQuad_Stop(BtlTask *task)
{
    if (QuadEmitter *emitter = get(task))
        EftEmitter_Stop(emitter);
}

void EftQuad_Kill(BtlTask *task)
{
    if (QuadEmitter *emitter = get(task))
        emitter->flags |= EftEmitter::kEnds;
}

void EftQuad_SetPos(BtlTask *task, const Vec4 *position)
{
    if (QuadEmitter *emitter = get(task))
        Vec3_Copy(&emitter->request.position, position);
}

void EftQuad_Warp(BtlTask *task, const Vec4 *position)
{
    QuadEmitter *emitter = get(task);
    if (!emitter)
        return;
    Vec3_Copy(&emitter->request.position, position);
    Quad_PlaceAll(*emitter);
}

void EftQuad_SetDir(BtlTask *task, const Vec4 *direction)
{
    if (QuadEmitter *emitter = get(task))
        Vec3_Normalize(&emitter->request.direction, direction);
}

void EftQuad_SetSize(BtlTask *task, Real size)
{
    if (QuadEmitter *emitter = get(task))
        emitter->request.size = size;
}

void EftQuad_SetStopDelay(BtlTask *task, i32 frames)
{
    if (QuadEmitter *emitter = get(task))
        emitter->request.hold = frames;
}
