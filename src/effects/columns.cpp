/*
 * Turns a request into short vertical lines that stand in rings, along a fighter's body and in a
 * column at his hips. A request waits in one of two slots; each update runs it for one of its five
 * frames, which may take lines from a shared pool, and then steps the lines. Those whose time is
 * up go back to the pool, and drawing shows those whose delay has run out. The manager exists from
 * init to term, and without it a start does nothing.
 */
#include "effects/columns.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/work.h"
#include "cameras/view.h"
#include "console/console.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "effects/particles/strips.h"
#include "effects/random.h"
#include "effects/textures.h"
#include "objects/nodes.h"
#include "sys/disc_table.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// Rings of lines, along a way.
struct Rings {
    Real spacing;
    Real length, radius; // of a line, of a ring
    i32 lines;
};

struct BodyPart {
    static constexpr i32 kNoMore = 4;

    i32 node, otherNode; // negative: one ring at the first
    Rings rings;
};
// Read up to the first kNoMore entry, or to the end if there is none.
DISC_TABLE BodyPart gEftShotFxSegs[23];

struct ColumnPart {
    Real from, to; // fractions of its height; negative: one ring where it begins
    Rings rings;
};
DISC_TABLE ColumnPart gEftShotFxRows[6];

// What lines do. Sizes are in twentieths of the fighter's height.
struct LineKind {
    Real life; // seconds
    Real radius, length;
    Real growth, growthChange; // a frame; the change is a part of it
    i32 fadesIn;               // or out
    i32 waits;                 // for the next frame
};
static constexpr LineKind kAroundBody = {0.1_r, 1.5_r, 2.0_r, 0.0_r, 0.0_r, 0, 1};
static constexpr LineKind kShootsOut = {0.12_r, 1.2_r, 2.0_r, 7.0_r, -0.1_r, 0, 0};
static constexpr LineKind kDrawsIn = {0.1_r, 1.2_r, 10.0_r, -7.0_r, -0.125_r, 1, 0};

struct ColumnLine : ListNode {
    Vec4 base, offset; // the offset is in the camera's space
    Real nearer;       // to the camera
    Real length, growth, growthChange;
    Real alpha, alphaChange;
    Real life; // frames
    i32 delay;
};
static_assert(sizeof(ColumnLine) <= 96);

struct ColumnRequest {
    i32 actor;
    i32 type;
    i32 frame; // from 1; 0 while it is free
};

struct ColumnMgr {
    EftTexSet<4> textures;
    ColumnRequest requests[2];
    List free, lines;
};

static Ref<ColumnMgr> gEftShotFx; // null outside battles

static void init(BtlTask *, void *)
{
    constexpr u32 kLines = 200;
    constexpr i32 kTextures = 567;

    gEftShotFx = EftKind_New<ColumnMgr>();
    EftPieces_Init<ColumnLine>(&gEftShotFx->free, kLines);
    EftTexSet_Load(&gEftShotFx->textures, BtlScene_GetCommonEntry(kTextures));
}

static void term(BtlTask *)
{
    gEftShotFx = nullptr;
}

// The kind's twentieths are multiplied by the ring's own factor, plus a random part of up to 1 for
// the length and 0.5 for the radius.
static void addLine(const Vec4 &center, const Rings &rings, const LineKind &kind, Real unit, Real angle, i32 delay)
{
    constexpr Real kNearer = 5.0_r;

    // Drawn also for a line that finds no room: the game's next random numbers depend on that.
    const Real length = kind.length * (rings.length + EftRand_Fraction()) * unit;
    const Real radius = kind.radius * unit * (rings.radius + EftRand_Fraction() * 0.5_r);
    const Real alpha = Real(96 - Port_Rand() % 16);
    ColumnLine *line = EftPieces_Take<ColumnLine>(&gEftShotFx->free, &gEftShotFx->lines);
    if (!line)
        return;
    line->base = center;
    line->length = length;
    line->offset = {Mathf_Sin(angle) * radius, Mathf_Cos(angle) * radius, 0.0_r, 0.0_r};
    line->nearer = kNearer * unit;
    line->growth = kind.growth * unit;
    line->growthChange = kind.growthChange;
    // A kind's 0.12 seconds are 3.6 frames; step takes off one at a time, so such a line goes at
    // its fourth step.
    line->life = kind.life * 30.0_r;
    line->alpha = kind.fadesIn ? 0.0_r : alpha;
    line->alphaChange = (kind.fadesIn ? alpha : -alpha) / line->life;
    // The longer wait counts: body lines asked for with delays of 0 and 1 both get 1 and start
    // together.
    line->delay = std::max(delay, kind.waits);
}

static void addRings(const Vec4 &from, const Vec4 &to, const Rings &rings, const LineKind &kind, Real unit, i32 delay)
{
    constexpr i32 kMost = 1000; // far more than there are lines

    const Real distance = Vec3_Dist(&from, &to);
    // A way of 10 with a spacing of 4 gives 10 / 4 + 1 = 3.5, so 3 rings, 3.33 apart. The first
    // stands at the start and none at the end. A way no longer than the spacing gives one ring.
    const i32 count =
        distance > rings.spacing ? std::min(static_cast<i32>(distance / rings.spacing + 1.0_r), kMost) : 1;
    Vec4 step, center = from;
    Vec3_Sub(&step, &to, &from);
    Vec3_Div(&step, &step, Real(count));
    for (i32 i = 0; i < count; i++) {
        // One random turn for the whole ring, so its lines stay evenly spread while the rings
        // differ from one another.
        const Real turn = EftRand_Fraction() * kTwoPi;
        for (i32 line = 0; line < rings.lines; line++)
            addLine(center, rings, kind, unit, EftMath_WrapAngle(turn + kTwoPi * Real(line) / Real(rings.lines)),
                    delay);
        Vec3_Add(&center, &center, &step);
    }
}

static Real getUnit(i32 actor)
{
    return BtlCharApi_GetHeight(actor) * 0.05_r;
}

static void addBodyLines(i32 actor, i32 delay)
{
    for (const BodyPart &part : gEftShotFxSegs) {
        if (part.node == BodyPart::kNoMore)
            return;
        Vec4 from, to;
        BtlCharApi_GetNodePos(actor, part.node, &from);
        to = from;
        if (part.otherNode >= 0)
            BtlCharApi_GetNodePos(actor, part.otherNode, &to);
        addRings(from, to, part.rings, kAroundBody, getUnit(actor), delay);
    }
}

static void addColumn(i32 actor, const LineKind &kind)
{
    // The column is half as high as the fighter and has its middle at the hips. As y grows
    // downwards, a fraction of 0 is its top: for a fighter 40 high, 10 above the hips, and 1 is 10
    // below.
    const Real height = BtlCharApi_GetHeight(actor) * 0.5_r;
    Vec4 hips;
    BtlCharApi_GetNodePos(actor, kNodeBody, &hips);
    for (const ColumnPart &part : gEftShotFxRows) {
        Vec4 from = hips, to = hips;
        from.y += height * (part.from - 0.5_r);
        to.y += height * ((part.to < 0.0_r ? part.from : part.to) - 0.5_r);
        addRings(from, to, part.rings, kind, getUnit(actor), 0);
    }
}

// What happens in which of a request's frames.
struct Sequence {
    i32 firstBodyLines, lastBodyLines;
    i32 column;
    const LineKind *columnKind; // null: four times the lines around the body, one after the other
};
static constexpr Sequence kSequences[] = {
    {1, 2, 2, &kShootsOut}, {3, 5, 1, &kDrawsIn}, {1, 1, 0, nullptr}, {3, 3, 0, nullptr}};
static constexpr i32 kSequenceFrames = 5;

static void run(ColumnRequest *request)
{
    constexpr i32 kLargeTimes = 4;

    const Sequence &sequence = kSequences[request->type];
    const i32 frame = request->frame;
    if (frame >= sequence.firstBodyLines && frame <= sequence.lastBodyLines)
        for (i32 delay = 0; delay < (sequence.columnKind ? 1 : kLargeTimes); delay++)
            addBodyLines(request->actor, delay);
    // Frames count from 1, so a column of 0 never matches and the null kind of those types is not
    // read here.
    if (frame == sequence.column)
        addColumn(request->actor, *sequence.columnKind);
    // Each type holds its slot for all five frames, even where nothing more is to come.
    request->frame = frame < kSequenceFrames ? frame + 1 : 0;
}

static void step(ColumnLine *line)
{
    constexpr Real kMostAlpha = 96.0_r;

    // A line added with a delay of 1 loses it in the same update, without moving; one with 0 takes
    // its first step there.
    if (line->delay > 0) {
        line->delay--;
        return;
    }
    line->life -= 1.0_r;
    line->length += line->growth;
    // The change works on the growth of the moment, which weakens but keeps its sign: 7 becomes
    // 6.3, then 5.67; -7 becomes -6.125.
    line->growth += line->growth * line->growthChange;
    line->alpha = std::clamp(line->alpha + line->alphaChange, 0.0_r, kMostAlpha);
    if (line->life <= 0.0_r)
        EftPieces_Give(&gEftShotFx->free, &gEftShotFx->lines, line);
}

static void update(BtlTask *)
{
    if (Battle_GetWork()->flags & BattleWork::kPaused)
        return;
    for (ColumnRequest &request : gEftShotFx->requests)
        if (request.frame)
            run(&request);
    EftPieces_ForEach<ColumnLine>(gEftShotFx->lines, step);
}

static void postUpdate(BtlTask *)
{
    if (gEftShotFx->lines.count)
        EftTexSet_Keep(&gEftShotFx->textures, 1, 0);
}

static void drawLine(const ColumnLine &line, const Mtx &facing)
{
    constexpr Vec4 kDown = {0.0_r, 1.0_r, 0.0_r, 0.0_r};
    constexpr Real kWidth = 0.3_r;

    Vec4 top, offset;
    // Brings the line from its ring's centre a quarter of the fighter's height towards the eye,
    // then adds the offset turned with the camera, so that the ring faces the viewer wherever he
    // stands.
    Vec3_Sub(&top, &gBtlCamView->eye, &line.base);
    Vec3_Normalize(&top, &top);
    Vec3_ScaleAdd(&top, &top, &line.base, line.nearer);
    Mtx_MulVec3(&offset, &facing, &line.offset);
    Vec3_Add(&top, &top, &offset);
    // The strip runs downwards from here, so going up by half the length centres it.
    top.y -= line.length * 0.5_r;
    ClipVtx corners[4];
    EftStrip_Place(corners, top, kDown, kWidth * 0.5_r, line.length, {0.0_r, 0.0_r, 0.0_r, line.alpha},
                   kEftWholeTexture);
    EftStrip_Draw(corners, 0, 0, gEftShotFx->textures.entries[0].tex0);
}

static void draw(BtlTask *, i32)
{
    const Mtx facing = EftPrim_GetFacing();
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftPieces_ForEach<ColumnLine>(gEftShotFx->lines, [&](const ColumnLine *line) {
        if (!line->delay)
            drawLine(*line, facing);
    });
    Vu0Cur_Pop();
}

const BtlTaskClass gEftShotFxClass = {update, init, term, postUpdate, nullptr, draw};

void EftShotFx_Start(i32 objectId, i32 type)
{
    if (!gEftShotFx || type < 0 || type >= static_cast<i32>(std::size(kSequences)))
        return;
    for (ColumnRequest &request : gEftShotFx->requests) {
        if (request.frame)
            continue;
        request = {objectId, type, 1};
        return;
    }
}
