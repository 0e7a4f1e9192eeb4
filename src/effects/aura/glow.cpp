/*
 * Runs one glow for each fighter as a child task of a manager, which owns the shared textures, the
 * pool of blades and the tables for their shape and direction. EftGlow_Request starts, fades out
 * or ends a glow, and does nothing while gEftGlow is null. Each update reads the fighter again;
 * unless the battle is paused it also records how he is turned, emits blades, moves the level and
 * steps the blades. When a fade-out brings the level to 0 or an end is requested, kEnds makes the
 * update kill the task, and term gives its blades back to the pool.
 */
#include "effects/aura/glow.h"

#include "battle/fighter.h"
#include "battle/work.h"
#include "cameras/view.h"
#include "effects/fighter/aura.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "effects/textures.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

struct GlowMgr : GlowTables {
    EftTexSet<32> textures, secondTextures;
    Ref<BtlTaskList> glows;
};

static Ref<GlowMgr> gEftGlow; // null outside battles
Ref<const GlowCfg> gEftGlowCfg;

GlowTables *EftGlow_GetTables()
{
    return gEftGlow;
}

// Special types share their picture, two palettes and their colours.
static i32 getPalette(const GlowWork &glow, i32 variant)
{
    return glow.isSpecial() ? GlowWork::kFirstSpecial + variant : glow.type;
}

u64 EftGlow_GetTexture(const GlowWork &glow, i32 variant)
{
    return gEftGlow->textures.entries[getPalette(glow, variant)].tex0;
}

u64 EftGlow_GetSecondTexture()
{
    return gEftGlow->secondTextures.entries[0].tex0;
}

static void keepTextures(const GlowWork &glow)
{
    EftTexSet<32> *first = &gEftGlow->textures, *second = &gEftGlow->secondTextures;
    // Ordinary types share the picture of entry 0 and differ by palette alone.
    const EftTex *image = &first->entries[glow.isSpecial() ? GlowWork::kFirstSpecial : 0];
    for (i32 variant = 0; variant < glow.variants(); variant++) {
        const i32 palette = getPalette(glow, variant);
        EftTexSet_KeepOne(first, palette, image, &first->entries[palette]);
    }
    // Several glows may come here in one update; the count set below lets only the first of them
    // keep the picture.
    if (!second->kept)
        EftTexSet_Keep(second, 1, 0);
    second->kept = 1;
}

// Lies between -1 and 1 with values near 0 the likeliest: 0.75 and 0.25 give 0.5. Two separate
// declarations fix the order of the draws, which a single subtraction would leave open.
static Real drawBothWays()
{
    const Real plus = EftRand_Fraction(), minus = EftRand_Fraction();
    return plus - minus;
}

Vec4 EftGlow_DrawOffset()
{
    const Vec3 &range = gEftGlowCfg->offset;
    const Real x = range.x * drawBothWays(), y = range.y * drawBothWays();
    return {x, y, range.z, 1.0_r};
}

// Runs at every update, even in a pause, so a change of aura type shows at once. Types outside 0
// to 10 fall back to 0, which keeps the index into colours in range.
static void readFighter(GlowWork *glow)
{
    constexpr i32 kLastType = 10;

    const i32 type = BtlCharApi_GetAuraType(glow->fighter);
    glow->type = type < 0 || type > kLastType ? 0 : type;
    glow->colours = glow->isSpecial() ? &gEftGlowCfg->specialColours[0] : &gEftGlowCfg->colours[glow->type];
    glow->bodyScale = EftAura_GetBodyScale(glow->fighter);
}

static void readNodes(GlowWork *glow)
{
    for (i32 i = 0; i < GlowCfg::kRings; i++)
        BtlCharApi_GetNodePos(glow->fighter, gEftGlowCfg->rings[i].node, &glow->nodes[i]);
}

// Along his body in a rush, else as he faces and moves.
static Mtx getFrame(const GlowWork &glow)
{
    Mtx frame;
    Vec4 direction, rotation;
    if (glow.movement == GlowWork::kRushes) {
        Vec4 center, head;
        BtlCharApi_GetNodePos(glow.fighter, kNodeBody, &center);
        BtlCharApi_GetNodePos(glow.fighter, kNodeNeck, &head);
        direction = EftMath_GetDirection(head, center);
        EftMath_MtxFromAim(&frame, &direction);
        return frame;
    }
    BtlCharApi_GetDir(glow.fighter, &direction);
    // y points down, so -1 tips the frame upwards for a rise and 1 downwards for a fall. A level
    // direction of length 1 with no fall speed gets y = -1 in a rise, about -0.71 once normalized,
    // and so a pitch of -45 degrees.
    if (glow.isFast())
        direction.y += BtlCharApi_GetFallSpeed(glow.fighter) + (glow.movement == GlowWork::kRises ? -1.0_r : 1.0_r);
    // Keeps y between -1 and 1, as the arcsine below needs.
    Vec3_Normalize(&direction, &direction);
    BtlCharApi_GetRot(glow.fighter, &rotation);
    Mtx_StoreIdentity(&frame);
    Mtx_RotateX(&frame, &frame, Mathf_Asin(direction.y));
    Mtx_RotateY(&frame, &frame, EftMath_WrapAngle(rotation.y + kPi));
    return frame;
}

// Also restarts a glow that is still running: the new flags drop a fade-out or an end, while
// blades already in the list stay there. movement has to be set before getFrame, which reads it.
static void begin(GlowWork *glow)
{
    glow->flags = kEftAlive;
    glow->movement = BtlCharApi_GetActionFxKind(glow->fighter);
    glow->ringParts = glow->liveParts = 0;
    glow->level = 0.0_r;
    glow->offset = EftGlow_DrawOffset();
    readNodes(glow);
    // Fills the whole history, so that no blade can meet a frame that was not set.
    std::ranges::fill(glow->frames, getFrame(*glow));
}

// Moves the level by equal steps: with a fadeIn of 10 it takes ten updates from 0 to 1. Reaching 0
// on the way out is what ends the glow.
static void fade(GlowWork *glow)
{
    if (!(glow->flags & GlowWork::kFadesOut)) {
        glow->level = std::min(glow->level + 1.0_r / gEftGlowCfg->fadeIn, 1.0_r);
        return;
    }
    glow->level = std::max(glow->level - 1.0_r / gEftGlowCfg->fadeOut, 0.0_r);
    if (glow->level <= 0.0_r)
        glow->flags |= GlowWork::kEnds;
}

static void step(GlowWork *glow)
{
    readNodes(glow);
    if (!(glow->flags & GlowWork::kFadesOut))
        glow->frames[0] = getFrame(*glow);
    // The ranges overlap, so the copy has to run from the back. With a new frame N, the history N
    // B C D E becomes N N B C D. In a fade-out frames[0] stays as it is, and the older ones fill
    // up with it.
    std::copy_backward(glow->frames, glow->frames + GlowWork::kFrames - 1, glow->frames + GlowWork::kFrames);
    EftGlow_Emit(glow);
    fade(glow);
}

static GlowWork *glowOf(const BtlTask *task)
{
    return static_cast<GlowWork *>(task->work.get());
}

static void init(BtlTask *task, void *fighter)
{
    GlowWork *glow = EftKind_Begin<GlowWork>(task);
    // The index is copied, since the pointer leads to a parameter of start that is gone once start
    // returns.
    glow->fighter = *static_cast<const i32 *>(fighter);
    readFighter(glow);
    begin(glow);
}

static void update(BtlTask *task)
{
    GlowWork *glow = glowOf(task);
    readFighter(glow);
    if (!(gBattleWork.flags & BattleWork::kPaused)) {
        step(glow);
        EftGlow_StepParts(glow);
    }
    // Stands outside the pause test, so a requested end still works in a pause and a living glow
    // keeps its textures.
    if (glow->flags & GlowWork::kEnds)
        BtlTask_SetDead(task);
    else
        keepTextures(*glow);
}

static void draw(BtlTask *task, i32)
{
    const GlowWork &glow = *glowOf(task);
    // Leaves before the push, so that push and pop stay balanced.
    if (BtlCharApi_IsHidden(glow.fighter))
        return;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftGlow_DrawParts(glow, EftAura_GetOpacity(glow.fighter, BtlScene_IsCharInView(glow.fighter)));
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    GlowWork *glow = glowOf(task);
    glow->flags = 0;
    // If the manager has ended first there is no pool left to give to. Otherwise blades not
    // returned would be lost to the other glows.
    if (gEftGlow)
        EftPieces_GiveAll(&gEftGlow->freeParts, &glow->parts);
}

static const BtlTaskClass gEftGlowClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static void buildShape(Vec4 *shape)
{
    Vec4 points[std::size(gEftGlowCfg->shapePoints)];
    std::ranges::transform(gEftGlowCfg->shapePoints, points, [](Vec4 point) {
        Vec3_Scale(&point, &point, gEftGlowCfg->shapeScale);
        return point;
    });
    // Even entries start at a control point and odd ones lie half a step on: entry 7 uses points
    // from 3 at 0.5. The last start is 9, which leaves points 9 to 12 of the 13.
    for (i32 i = 0; i < GlowTables::kCount; i++)
        EftMath_Spline3(&shape[i], &points[i / 2], i % 2 ? 0.5_r : 0.0_r);
}

// From nearly straight up over forwards to a little down: y points down.
static void buildDirections(Vec4 *directions)
{
    // Must hold exactly kCount parts, as the loop writes one direction for each.
    static constexpr u32 kParts[] = {0x00000000, 0x3DAAAAAB, 0x3E2AAAAB, 0x3E800000, 0x3EAAAAAB, 0x3ED55555, 0x3F000000,
                                     0x3F092492, 0x3F124925, 0x3F1B6DB7, 0x3F249249, 0x3F2DB6DC, 0x3F36DB6E, 0x3F400000,
                                     0x3F492492, 0x3F524924, 0x3F5B6DB7, 0x3F649249, 0x3F6DB6DC, 0x3F76DB6E};

    for (const u32 part : kParts) {
        // Part 0 gives 20 degrees, so y is about -0.94 and z about 0.34; a part of 1 would give
        // 115 degrees.
        const Real angle = (Real::fromBits(part) * 95.0_r + 20.0_r) * kPi / 180.0_r;
        *directions = {0.0_r, -Mathf_Cos(angle), Mathf_Sin(angle), 1.0_r};
        Vec3_Normalize(directions, directions);
        directions++->w = 1.0_r;
    }
}

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kParts = 35; // for each fighter, but all share them
    constexpr i32 kParameters = 7, kSecondTextures = 8, kTextures = 9;

    const u32 fighters = static_cast<u32>(BtlScene_GetCharCount());
    gEftGlow = EftKind_New<GlowMgr>();
    // Two fighters share 70 blades, so one glow can use up most of them and spawning must cope
    // with an empty pool.
    EftPieces_Init<GlowPart>(&gEftGlow->freeParts, kParts * fighters);
    EftTexSet_Load(&gEftGlow->textures, BtlScene_GetCommonEntry(kTextures));
    EftTexSet_Load(&gEftGlow->secondTextures, BtlScene_GetCommonEntry(kSecondTextures));
    // Has to come before buildShape, which reads its points from here.
    gEftGlowCfg = EftAura_GetParameters<GlowCfg>(kParameters);
    buildShape(gEftGlow->shape);
    buildDirections(gEftGlow->directions);
    gEftGlow->glows = BtlTask_CreateChildList(task, fighters, sizeof(GlowWork));
}

static void updateManager(BtlTask *)
{
    // Counted anew in each update by the keepTextures calls of the glows that go on.
    gEftGlow->textures.kept = gEftGlow->secondTextures.kept = 0;
}

static void termManager(BtlTask *)
{
    gEftGlow = nullptr;
}

const BtlTaskClass gEftGlowMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

static GlowWork *find(i32 fighter)
{
    return gEftGlow ? EftAura_FindOf<GlowWork>(gEftGlow->glows, fighter) : nullptr;
}

// Reuses the fighter's glow if he has one, so he never gets two. The caller has made sure that
// gEftGlow is not null.
static void start(i32 fighter)
{
    if (GlowWork *glow = find(fighter))
        begin(glow);
    else
        BtlTaskList_AddTail(gEftGlow->glows, &gEftGlowClass, &fighter);
}

static void fadeOut(GlowWork *glow)
{
    // A repeated request must not set the level back to 1, or the fade might never finish.
    if (glow->flags & GlowWork::kFadesOut)
        return;
    glow->flags |= GlowWork::kFadesOut;
    glow->level = 1.0_r;
    // Late blades run through the rings downwards, so they begin at the last.
    glow->ring = GlowCfg::kRings - 1;
}

void EftGlow_Request(i32 fighter, i32 request)
{
    if (!gEftGlow)
        return;
    if (request == kGlowStart)
        start(fighter);
    else if (!EftGlow_IsActive(fighter))
        return;
    else if (request == kGlowFadeOut)
        fadeOut(find(fighter));
    else if (request == kGlowEnd)
        find(fighter)->flags |= GlowWork::kEnds;
}

// A glow that fades out still counts as active; term clears the flag.
i32 EftGlow_IsActive(i32 fighter)
{
    const GlowWork *glow = find(fighter);
    return glow && glow->flags & kEftAlive;
}
