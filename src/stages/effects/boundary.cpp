// The wall round the arena. Each fighter who comes near sees the part of it that is before him.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/kind.h"
#include "effects/maths.h"
#include "effects/textures.h"
#include "gs/interpolation/wall.h"
#include "gs/snapshots.h"
#include "objects/nodes.h"
#include "stages/effects/drawing.h"
#include "stages/effects/kinds.h"
#include "stages/effects/stage_effects.h"
#include "stages/file/binding.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/clip.h"
#include "sys/math/vector.h"

#include <algorithm>

// As the stage's file has it.
struct BoundLook {
    // Divides in nearnessOf, so it must not be zero.
    Real reach; // how far away a fighter sees it
    Real height;
    u32 unused8;
    Real extraRadius; // over that of the fighters' circle
    u32 unused16;
    Real alpha;
    Real falloff;         // from his own point to where nothing is seen
    Real width;           // in radians
    Real uAngle, vHeight; // that a texture covers
    u32 unused40;
    Real uScroll, vScroll; // in a frame
    Real shimmer;          // turns in a frame
    i32 layer;
};
// The struct is laid straight over the file's bytes, so the unused words have to stay to keep the
// later fields in place.
static_assert(sizeof(BoundLook) == 60);

// Shared by the walls of all fighters. updateManager clears hasTextures, and the first wall seen
// afterwards sets it, so the textures are kept once however many walls show.
struct BoundMgr {
    i32 hasTextures; // in this frame
    Ref<const BoundLook> look;
    Ref<const Vec3> colour;
    EftTexSet<32> textures;
};

// One fighter's piece of wall. update rebuilds the vertices and quads, and draw only reads them.
struct Bound {
    i32 fighter;
    i32 isSeen;
    Real u, v, phase;
    WallVertex vertices[kWallVertices];
    WallQuad quads[kWallQuads];
};

static Ref<BoundMgr> gEftBoundMgr;

static constexpr i32 kColumns = 6, kRows = 4;
// 6 by 4 vertices make 24, with 5 by 3 quads, 15, between them; the sizes of the shared wall types
// must agree.
static_assert(kColumns * kRows == kWallVertices && (kColumns - 1) * (kRows - 1) == kWallQuads);

// Angle 0 lies towards +z, which matches the atan2f(x, z) in build.
static Vec4 onWall(Real radius, Real angle, Real height)
{
    return {radius * Port_sinf(angle), height, radius * Port_cosf(angle), 1.0_r};
}

// Takes off one turn at most, which is enough while the value was no more than 1 and the step is
// no more than 1.
static Real wrapOnce(Real value)
{
    return value > 1.0_r ? value - 1.0_r : value;
}

static void scroll(Bound *bound, const BoundLook &look)
{
    bound->u = wrapOnce(bound->u + look.uScroll);
    bound->v = wrapOnce(bound->v + look.vScroll);
    bound->phase = EftMath_WrapAngle(bound->phase + look.shimmer * kTwoPi);
}

// 1 at the wall, 0 where it begins to show.
static Real nearnessOf(const Bound *bound, const BoundLook &look, const Vec4 &body, const Vec4 &wall)
{
    const Real x = wall.x - body.x, z = wall.z - body.z;
    // Measured over the ground from the fighter's edge, not his middle. With a reach of 100 and 25
    // left to the wall this gives 0.75; beyond the reach it is negative, which build takes as
    // unseen.
    const Real distance = Port_sqrtf(x * x + z * z) - BtlCharApi_GetRadius(bound->fighter);
    return (look.reach - std::max(distance, 0.0_r)) / look.reach;
}

static void placeVertices(Bound *bound, const BoundLook &look, const Vec4 &middle, Real radius, Real angle,
                          Real nearness)
{
    const Vec3 &colour = *gEftBoundMgr->colour;
    // Swings between 1 and 2, twice in each turn of the phase because of the absolute value.
    const Real glow = 1.0_r + Port_fabsf(Port_cosf(bound->phase));
    for (i32 i = 0; i < kWallVertices; i++) {
        // Vertex 8 is column 2 of row 1, so across is 0.4 and down is a third.
        const Real across = Real(i % kColumns) / Real(kColumns - 1), down = Real(i / kColumns) / Real(kRows - 1);
        const Real side = angle + (across - 0.5_r) * look.width;
        WallVertex *vertex = &bound->vertices[i];
        vertex->position = onWall(radius, side, middle.y + (down - 0.5_r) * look.height);
        // Taken from the angle and height on the wall itself, not from the grid, so the pattern
        // stays put while the grid slides along with the fighter.
        vertex->texture = {bound->u + side / look.uAngle, bound->v + vertex->position.y / look.vHeight, 1.0_r, 0.0_r};
        // Full at the point of the wall nearest to him and gone at the falloff, which hides the
        // grid's edges when it is shorter than they are far.
        const Real part = 1.0_r - Vec3_Dist(&vertex->position, &middle) / look.falloff;
        const Real alpha = std::clamp(part, 0.0_r, 1.0_r) * nearness * look.alpha * glow;
        vertex->colour = {colour.x, colour.y, colour.z, std::min(alpha, 255.0_r)};
    }
}

static void placeQuads(Bound *bound)
{
    for (i32 i = 0; i < kWallQuads; i++) {
        // Skips the last column of each row, which starts no quad: quad 5 begins at vertex 6 and
        // has corners 6, 7, 12 and 13.
        const i32 first = i + i / (kColumns - 1);
        WallQuad *quad = &bound->quads[i];
        *quad = {{first, first + 1, first + kColumns, first + kColumns + 1}, {}};
        const auto corner = [&](i32 number) { return &bound->vertices[quad->corners[number]].position; };
        Vec4 across, down;
        // This is the diagonal, not the side, but the cross product with across comes out the
        // same. The normal points in towards the arena's middle, which draw relies on to leave out
        // quads seen from behind.
        Vec3_Sub(&down, corner(2), corner(1));
        Vec3_Sub(&across, corner(1), corner(0));
        Vec3_Cross(&quad->normal, &down, &across);
        Vec3_Normalize(&quad->normal, &quad->normal);
    }
}

static void build(Bound *bound, const BoundLook &look)
{
    Vec4 body;
    BtlCharApi_GetNodePos(bound->fighter, kNodeBody, &body);
    const Real radius = BtlStage_GetInnerRadius() + look.extraRadius;
    const Real angle = Port_atan2f(body.x, body.z);
    const Vec4 middle = onWall(radius, angle, body.y);
    const Real nearness = nearnessOf(bound, look, body, middle);
    // When this fails the old vertices are left as they were, so whoever reads them must ask
    // isSeen first.
    bound->isSeen =
        nearness > 0.0_r && !BtlCharApi_IsInTechnique(bound->fighter) && !BtlCharApi_IsRushConnected(bound->fighter);
    if (!bound->isSeen)
        return;
    placeVertices(bound, look, middle, radius, angle, nearness);
    placeQuads(bound);
}

static void init(BtlTask *task, void *fighter)
{
    Bound *bound = static_cast<Bound *>(task->work.get());
    *bound = {};
    // The argument points to the loop counter of initManager, so the number is copied and not the
    // pointer.
    bound->fighter = *static_cast<const i32 *>(fighter);
}

static void update(BtlTask *task)
{
    Bound *bound = static_cast<Bound *>(task->work.get());
    // Only the pattern rests while time is stopped; the wall is still rebuilt from where the
    // fighter is.
    if (!BtlScene_IsTimeStopped())
        scroll(bound, *gEftBoundMgr->look);
    build(bound, *gEftBoundMgr->look);
    if (bound->isSeen && !gEftBoundMgr->hasTextures) {
        EftTexSet_Keep(&gEftBoundMgr->textures, 1, 0);
        gEftBoundMgr->hasTextures = 1;
    }
}

static void drawTriangle(const Bound *bound, i32 a, i32 b, i32 c)
{
    constexpr Real kFurther = 2.0_r;

    ClipVtx triangle[3];
    const Vec4 &first = bound->vertices[a].texture;
    // The whole part of the first corner's coordinates is taken from all three corners, so the
    // triangle is not torn: 7.3, 7.8 and 8.1 become 0.3, 0.8 and 1.1. A repeating texture looks
    // the same, and the numbers stay small.
    const Real u = Real(i32(first.x)), v = Real(i32(first.y));
    for (i32 i = 0; i < 3; i++) {
        const WallVertex &vertex = bound->vertices[i == 0 ? a : i == 1 ? b : c];
        triangle[i] = {vertex.position, vertex.texture, vertex.colour};
        triangle[i].texture.x -= u;
        triangle[i].texture.y -= v;
    }
    Port_BoundaryBegin();
    EftGfx_DrawPolyScaledZ(triangle, gEftBoundMgr->look->layer, 0, 0, gEftBoundMgr->textures.entries[0].tex0, kFurther);
    Port_BoundaryEnd();
}

static bool isHidden(i32 fighter)
{
    // While he is locked on, a rush by either side hides the wall, though build asks only about
    // his own.
    const i32 opponent = BtlCharApi_GetOpponentObjId(fighter);
    return BtlCharApi_IsHidden(fighter) || (BtlCharApi_IsLockedOn(fighter) && (BtlCharApi_IsRushConnected(fighter) ||
                                                                               BtlCharApi_IsRushConnected(opponent)));
}

// Only from inside.
static void draw(BtlTask *task, i32)
{
    const Bound *bound = static_cast<Bound *>(task->work.get());
    if (!bound->isSeen || !EftStage_IsDrawOn() || isHidden(bound->fighter))
        return;
    const View *view = gBtlCamView;
    Port_WallMesh(bound, BtlScene_IsSecondView(), 1, &view->worldToScreen, &view->eye, bound->vertices, kWallQuads,
                  bound->quads, gEftBoundMgr->textures.entries[0].tex0);
    EftStage_DrawInView([=] {
        for (const WallQuad &quad : bound->quads) {
            const i32 *corner = quad.corners;
            Vec4 way;
            Vec3_Sub(&way, &bound->vertices[corner[1]].position, &view->eye);
            // The normal faces inwards, so a product of zero or more means that the eye is behind
            // the quad or level with it.
            if (Vec3_Dot(&quad.normal, &way) >= 0.0_r)
                continue;
            // The two triangles share the edge from corner 1 to corner 2.
            drawTriangle(bound, corner[0], corner[1], corner[2]);
            drawTriangle(bound, corner[2], corner[1], corner[3]);
        }
    });
}

static const BtlTaskClass gEftBoundClass = {update, init, nullptr, nullptr, nullptr, draw};

static void initManager(BtlTask *task, void *)
{
    constexpr i32 kTextures = 21, kColour = 22, kLook = 23;

    gEftBoundMgr = EftKind_New<BoundMgr>();
    // The colour and the look stay in the stage's file and are not copied, so the file must
    // outlive the walls.
    gEftBoundMgr->colour = reinterpret_cast<const Vec3 *>(StgFile_GetMember(kColour));
    gEftBoundMgr->look = reinterpret_cast<const BoundLook *>(StgFile_GetMember(kLook));
    EftTexSet_Load(&gEftBoundMgr->textures, StgFile_GetMember(kTextures));
    const i32 fighters = BtlScene_GetCharCount();
    // The manager's fields are filled before this, since the walls read them as soon as they
    // update.
    BtlTaskList *bounds = BtlTask_CreateChildList(task, static_cast<u32>(fighters), sizeof(Bound));
    for (i32 fighter = 0; fighter < fighters; fighter++)
        BtlTaskList_AddTail(bounds, &gEftBoundClass, &fighter);
}

static void updateManager(BtlTask *)
{
    gEftBoundMgr->hasTextures = 0;
}

const BtlTaskClass gEftBoundMgrClass = {updateManager, initManager, nullptr, nullptr, nullptr, nullptr};
