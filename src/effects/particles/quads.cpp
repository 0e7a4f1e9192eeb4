// Keyframed quads: squares that fly out and turn about all axes, for flashes, shards and rings.
#include "cameras/view.h"
#include "effects/managers.h"
#include "effects/particles/pieces.h"
#include "effects/particles/quad.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

static Ref<EftPieceMgr> gEftQuadMgr; // null outside battles

// Up to 30 emitters share one pool of 200 quads, so a busy emitter can leave the others without.
static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 30, kQuads = 200;

    gEftQuadMgr = EftPieceMgr_New<QuadEmitter, Quad>(task, kEmitters, kQuads);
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
    // The direction is made a unit vector before Quad_PlaceAll() builds the aim from it; turn()
    // does the same after a change.
    Vec3_Normalize(&emitter->request.direction, &emitter->request.direction);
    const QuadDef &definition = emitter->definition();
    // Quad_StepAll() takes columns other than zero as the sign of a sheet, so both numbers are set
    // together. A sheet of 1 by 6 is used as 1 by 4.
    if (definition.columns > 1 || definition.rows > 1) {
        emitter->columns = std::clamp(i32{definition.columns}, 1, kMostPages);
        emitter->rows = std::clamp(i32{definition.rows}, 1, kMostPages);
    }
    EftKeys_Start(&emitter->keys, definition.flags & QuadDef::kKeyed, definition.keyTime, definition.middleAt);
}

// The keys are looked up before anything is born, and the frame is counted after all quads have
// moved, so births and steps see the same moment. A stopped emitter bears no more quads but keeps
// stepping the living ones, and ends once the last is gone.
static void step(QuadEmitter *emitter)
{
    EftPieceEmitter_Fade(emitter);
    EftKeys_LookUp(&emitter->keys);
    if (!(emitter->flags & EftEmitter::kStopped))
        Quad_Emit(emitter, &gEftQuadMgr->free);
    Quad_StepAll(emitter, &gEftQuadMgr->free);
    emitter->frame++;
    EftKeys_Count(&emitter->keys);
    EftPieceEmitter_TestLife(emitter);
    EftPieceEmitter_Hold(emitter);
    if (emitter->flags & EftEmitter::kStopped && !emitter->pieces.count)
        emitter->flags |= EftEmitter::kEnds;
}

static void update(BtlTask *task)
{
    EftPieceEmitter_Update<QuadEmitter, 8>(task, step);
}

static void draw(BtlTask *task, i32)
{
    const QuadEmitter &emitter = *static_cast<const QuadEmitter *>(task->work.get());
    if (EftEmitter_IsHidden(emitter))
        return;
    Vu0Cur_Push();
    // The corners are already in world space, so this matrix is all they need.
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    Quad_DrawAll(emitter);
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    QuadEmitter *emitter = static_cast<QuadEmitter *>(task->work.get());
    emitter->flags = 0;
    // The manager may have ended first. Then there is no free list left to take the quads back.
    if (gEftQuadMgr)
        EftPieces_GiveAll(&gEftQuadMgr->free, &emitter->pieces);
}

static void turn(EftEmitter *emitter)
{
    Vec3_Normalize(&emitter->request.direction, &emitter->request.direction);
}

// Works out the corners again at once, so that quads bound to the emitter don't show at the old
// place until the next step.
static void warp(EftEmitter *emitter)
{
    Quad_PlaceAll(*static_cast<QuadEmitter *>(emitter));
}

static const EftEmitterClass gEftQuadClass = {
    {update, init, term, nullptr, BtlTask_SetDead, draw}, turn, warp, EftPieceEmitter_Stop};

// Returns null when there is no manager, so callers must be ready for that.
BtlTask *EftQuad_Create(const EftEmitterReq *request)
{
    return gEftQuadMgr
               ? BtlTaskList_AddTail(gEftQuadMgr->emitters, &gEftQuadClass, const_cast<EftEmitterReq *>(request))
               : nullptr;
}
