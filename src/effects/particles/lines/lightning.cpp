/*
 * Runs lightning emitters as battle tasks and draws their lines. Lines and points come from pools
 * in the manager that the emitters share. step looks up the keys, has new lines emitted until the
 * emitter is stopped, moves the living ones and ends the emitter once it is stopped and none is
 * left. draw takes the points, which are stored about the emitter's axis, into the world and shows
 * a line as dots or as a band.
 */
#include "effects/particles/lines/lightning.h"

#include "cameras/view.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/lines/band.h"
#include "effects/particles/strips.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

static Ref<LightningMgr> gEftZapMgr; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 5, kLines = 20, kPoints = 35;

    gEftZapMgr = EftKind_New<LightningMgr>();
    EftPieces_Init<LightningLine>(&gEftZapMgr->lines, kLines);
    EftPieces_Init<LightningPoint>(&gEftZapMgr->points, kPoints);
    gEftZapMgr->emitters = BtlTask_CreateChildList(task, kEmitters, sizeof(LightningEmitter));
}

static void termManager(BtlTask *)
{
    gEftZapMgr = nullptr;
}

const BtlTaskClass gEftZapMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static void init(BtlTask *task, void *request)
{
    LightningEmitter *emitter = EftEmitter_Begin<LightningEmitter>(task, request);
    const LightningDef &definition = emitter->definition();
    emitter->request.delay = 0; // lightning never waits: the disc's effects count on that
    EftKeys_Start(&emitter->keys, definition.flags & LightningDef::kKeyed, definition.keyTime, definition.middleAt);
}

static void step(LightningEmitter *emitter)
{
    EftPieceEmitter_Fade(emitter);
    // Comes before lines are emitted and moved, so both see the keys of this frame.
    EftKeys_LookUp(&emitter->keys);
    if (!(emitter->flags & EftEmitter::kStopped))
        Lightning_Emit(emitter, gEftZapMgr);
    Lightning_Step(emitter, gEftZapMgr);
    // EftPieceEmitter_TestLife stands first, so it is called at each step whatever the flags say.
    if (EftPieceEmitter_TestLife(emitter) && emitter->flags & EftEmitter::kStopped &&
        emitter->definition().flags & LightningDef::kFadesAtEnd)
        emitter->flags |= LightningEmitter::kLinesFade;
    EftPieceEmitter_Hold(emitter);
    // Ending waits for the last line, as stopping by itself just keeps new ones from being
    // emitted.
    if (emitter->flags & EftEmitter::kStopped && !emitter->pieces.count)
        emitter->flags |= EftEmitter::kEnds;
    emitter->frame++;
    EftKeys_Count(&emitter->keys);
}

static void update(BtlTask *task)
{
    EftPieceEmitter_Update(task, step);
}

static Mtx getPlacing(const LightningEmitter &emitter)
{
    const LightningDef &definition = emitter.definition();
    const EftEmitterReq &request = emitter.request;
    Vec4 aim{}, origin;
    if (definition.mode <= LightningDef::kOnBall)
        Vec3_DirToEuler(&aim, &request.direction);
    if (definition.mode == LightningDef::kOnBall) {
        // Half-turns to radians: a pitch of 0.5 adds a quarter turn.
        aim.x = EftMath_WrapAngle(aim.x + definition.pitch * kPi);
        aim.y = EftMath_WrapAngle(aim.y + definition.yaw * kPi);
    }
    Vec3_ScaleAdd(&origin, &request.direction, &request.position, definition.distance);
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_RotateX(&placing, &placing, aim.x);
    Mtx_RotateY(&placing, &placing, aim.y);
    // Translated after the turns, so the origin isn't turned with the points. On a ball, drawBand
    // takes row[3] of the result as the centre.
    Mtx_Translate(&placing, &placing, &origin);
    return placing;
}

static Vec4 getPosition(const Mtx &placing, const ListNode *point)
{
    Vec4 position;
    Mtx_MulVec4(&position, &placing, &static_cast<const LightningPoint *>(point)->position);
    return position;
}

static void drawDots(const LightningEmitter &emitter, const LightningLine &line, const Mtx &placing, Real width)
{
    constexpr Real kUnit = 16.0_r;

    const LightningDef &definition = emitter.definition();
    const i32 inFront = emitter.request.inFront;
    for (const ListNode *point = line.points.head; point; point = point->next) {
        const Vec4 position = getPosition(placing, point);
        // The two calls take sizes in different units: a width of 0.5 goes to EftGfx_DrawSprite as
        // 8.
        if (definition.flags & LightningDef::kClipped)
            EftPrim_DrawQuadDepth(&position, &line.colour, definition.layer, inFront, emitter.tex0, width, width,
                                  kEftWholeTexture, 0.0_r);
        else
            EftGfx_DrawSprite(&position, &line.colour, definition.layer, inFront, emitter.tex0, width * kUnit,
                              width * kUnit, kEftWholeTexture, 0.0_r);
    }
}

// On a ball, the band stands on its surface.
static void drawBand(const LightningEmitter &emitter, const LightningLine &line, const Mtx &placing, Real width)
{
    const LightningDef &definition = emitter.definition();
    // Seen from the centre, the way across is square to the ball's radius.
    const Vec4 seenFrom = definition.mode == LightningDef::kOnBall ? placing.row[3] : gBtlCamView->eye;
    // Five points give -0.2: s runs backwards from 0 to -0.8 over the four quads.
    const Real part = -1.0_r / Real(line.points.count);
    EftBandQuad segment{{}, {}, line.colour, line.colour, {0.0_r, 0.0_r, part, 1.0_r}};
    Vec4 before{};
    // Needs at least one point, as the head is read without a test; a lone point draws nothing.
    for (const ListNode *point = line.points.head; point->next; point = point->next) {
        const Vec4 from = getPosition(placing, point), to = getPosition(placing, point->next);
        Vec4 side = EftBand_GetSide(from, to, seenFrom);
        const bool isFirst = point == line.points.head;
        // The side may change its sign from one segment to the next, which would swap the two
        // edges, so it is compared with the side used before.
        if (!isFirst && Vec3_Dot(&side, &before) < 0.0_r) // it would twist
            Vec3_Scale(&side, &side, -1.0_r);
        // The old end becomes the new start before it is overwritten, so neighbouring quads share
        // an edge without a gap.
        segment.from = isFirst ? EftBand_GetEdge(from, side, width, width) : segment.to;
        segment.to = EftBand_GetEdge(to, side, width, width);
        ClipVtx corners[4];
        EftBand_GetCorners(corners, segment);
        if (definition.flags & LightningDef::kClipped)
            EftStrip_DrawClippedNearer(corners, definition.layer, emitter.request.inFront, emitter.tex0);
        else
            EftStrip_Draw(corners, definition.layer, emitter.request.inFront, emitter.tex0);
        segment.part.s0 += part;
        segment.part.s1 += part;
        // Kept after the flip, so the next side is compared with the one really drawn.
        before = side;
    }
}

static void draw(BtlTask *task, i32)
{
    const LightningEmitter &emitter = *static_cast<const LightningEmitter *>(task->work.get());
    const auto drawLine = emitter.definition().flags & LightningDef::kIsDots ? drawDots : drawBand;
    const Mtx placing = getPlacing(emitter);
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftPieces_ForEach<LightningLine>(emitter.pieces, [&](const LightningLine *line) {
        // Halved because a band reaches out to both sides: a value of 4 at size 1 gives 2 each
        // way.
        const Real width = line->width.value * 0.5_r * emitter.request.size;
        // Transparent lines and those without width stay in the list and are skipped here.
        if (line->colour.w > 0.0_r && width > 0.0_r)
            drawLine(emitter, *line, placing, width);
    });
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    LightningEmitter *emitter = static_cast<LightningEmitter *>(task->work.get());
    emitter->flags = 0;
    // The manager may be gone before the emitter. Lines go back one by one, since each has its own
    // list of points.
    if (gEftZapMgr)
        EftPieces_ForEach<LightningLine>(emitter->pieces,
                                         [=](LightningLine *line) { Lightning_GiveLine(emitter, gEftZapMgr, line); });
}

static void stop(EftEmitter *emitter)
{
    // Has to come first, as the flag and the hold are tested as it leaves them. While hold is
    // left, the lines don't fade yet.
    EftPieceEmitter_Stop(emitter);
    if (emitter->flags & EftEmitter::kStopped && emitter->request.hold <= 0)
        emitter->flags |= LightningEmitter::kLinesFade;
}

static const EftEmitterClass gEftZapClass = {
    {update, init, term, nullptr, BtlTask_SetDead, draw}, nullptr, nullptr, stop};

BtlTask *EftZap_Create(const EftEmitterReq *request)
{
    return gEftZapMgr ? BtlTaskList_AddTail(gEftZapMgr->emitters, &gEftZapClass, const_cast<EftEmitterReq *>(request))
                      : nullptr;
}
