/*
 * Draws the stage's moving surfaces one triangle at a time. EftSurf_Draw works out what holds for
 * the whole frame, sets the drawing registers, and goes through the meshes; those in sight have
 * their triangles copied, slid, swayed or lit according to their flags, then clipped and drawn.
 * Surfaces that shine are drawn twice, with the textures from EftSurf_GetPalette. beginDraw and
 * endDraw belong together, since the registers between them do not suit solid things.
 */
#include "stages/effects/drawing.h"
#include "stages/effects/stage_effects.h"
#include "stages/effects/surfaces/block.h"
#include "stages/filters/tint.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <bit>

namespace {

struct Scene {
    Vec4 eye; // at the water's surface
    Real brightness;
    Vec4 litColour;
    // Kept as a square to be compared with Vec3_DistSq without a root.
    Real fadeDistance; // squared
};

struct Triangle {
    ClipVtx vertices[3];
    Real shine[3];
};

void beginDraw()
{
    View_Apply(gBtlCamView, 1); // the second context may have drawn elsewhere
    // Depth is tested but not written, so surfaces do not hide what is drawn after them. Clamping
    // is 0, which repeats the texture: sliding coordinates run past its edge. The second context
    // adds instead of blending and serves the shine; it is pointed at the current frame here.
    Dma_AddRegisters({{kGsAlpha_1, kGfxBlend},
                      {kGsTex1_1, kGfxBilinear},
                      {kGsTest_1, kGfxDrawNearer},
                      {kGsClamp_1, 0},
                      {kGsZbuf_1, kGfxKeepDepth},
                      {kGsColclamp, 1},
                      {kGsAlpha_2, kGfxAdd},
                      {kGsTex1_2, kGfxBilinear},
                      {kGsTest_2, kGfxDrawNearer},
                      {kGsClamp_2, 0},
                      {kGsZbuf_2, kGfxKeepDepth},
                      {kGsFrame_2, Gfx_FrameRegister()},
                      {kGsXyoffset_2, kGfxScreenOffset}});
}

// Brings back depth writing, clamping and plain blending in both contexts for whatever draws next.
void endDraw()
{
    Dma_AddRegisters({{kGsAlpha_1, kGfxBlend},
                      {kGsTex1_1, kGfxBilinear},
                      {kGsTest_1, kGfxDrawNear},
                      {kGsClamp_1, kGfxClampBoth},
                      {kGsZbuf_1, kGfxWriteDepth},
                      {kGsColclamp, 1},
                      {kGsAlpha_2, kGfxBlend},
                      {kGsTex1_2, kGfxBilinear},
                      {kGsTest_2, kGfxDrawNear},
                      {kGsClamp_2, kGfxClampBoth},
                      {kGsZbuf_2, kGfxWriteDepth}});
}

// Where a corner lies, seen from the view's part of the screen.
u32 getSide(const Vec4 &corner)
{
    constexpr u32 kBehind = 0x10, kBefore = 0x20;

    const View *view = gBtlCamView;
    IVec4 point;
    Vu0Cur_ProjectInt(&point, &corner);
    // The place on the screen means nothing for a point behind the eye, so no edges are noted for
    // it.
    if (point.z < 0)
        return kBehind;
    const i32 x = point.x - kScreenLeft, y = point.y - kScreenTop;
    // The bits are 1 for left, 2 for right, 4 for above and 8 for below: a corner in front, off
    // the left and above, gives 0x25.
    return kBefore | u32{x < view->scissorMinX} | u32{x > view->scissorMaxX + 1} << 1 |
           u32{y < view->scissorMinY} << 2 | u32{y > view->scissorMaxY + 1} << 3;
}

// Not when all corners lie off the same edge.
bool isBoxVisible(const Vec4 &min, const Vec4 &max)
{
    constexpr u32 kInside = 0x20, kBothSides = 0x30, kEdges = 0xF;

    u32 sides = 0;
    for (i32 i = 0; i < 8; i++) {
        const u32 side = getSide({i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z, 1.0_r});
        if (side == kInside)
            return true;
        sides |= side;
    }
    // No corner is inside, but the box may still cross the view. It counts as visible when it
    // reaches from behind the eye to before it, or when more than one edge is involved: left and
    // right give 0x23 and pass, all left gives 0x21 and fails. Doubtful cases are drawn, and
    // clipping settles them.
    return (sides & kBothSides) == kBothSides || std::popcount(sides & kEdges) > 1;
}

// Cut at the view's edges.
void draw(const SurfMesh &mesh, const ClipVtx triangle[3], u64 tex0, i32 layer, bool isSecondPass)
{
    const u64 prim = kEftTriangle | kEftBlends | (isSecondPass ? kEftContext2 : 0);
    EftScreenVtx points[kMaxClipVertices];
    const i32 count = EftPrim_Clip(points, triangle);
    // Cutting can leave more than three points, which are drawn as a fan round the first: five
    // give 0-1-2, 0-2-3 and 0-3-4. Fewer than three give nothing.
    for (i32 i = 1; i + 1 < count; i++) {
        const EftScreenVtx &a = points[0], &b = points[i], &c = points[i + 1];
        // Unsorted meshes go out at once, in the order of the file. The others are sorted by
        // depth, which rowBias shifts for the whole mesh.
        if (mesh.flags & SurfMesh::kUnsorted)
            Dma_EndDirect(EftPrim_PutTriangle(Dma_BeginDirect(), prim, tex0, a, b, c));
        else
            EftPrim_DrawTriangle(a, b, c, layer, (a.xyz.z >> 8) - mesh.rowBias, tex0);
    }
}

// The light first, then the shine, which fades with the distance.
void drawLit(const SurfMesh &mesh, Triangle triangle)
{
    constexpr Real kSeen = 0.01_r;

    const bool shines = std::ranges::any_of(triangle.shine, [=](Real part) { return part > kSeen; });
    // Under a dark tint, a sorted triangle without visible shine is left out entirely, its light
    // included.
    if (!shines && !(mesh.flags & SurfMesh::kUnsorted) && StgTint_IsOn(kTintDark))
        return;
    draw(mesh, triangle.vertices, EftSurf_GetPalette(kSurfLight)->tex0, 0, false);
    if (!shines)
        return;
    // Changes the function's own copy, and only after the light has been drawn with the full
    // alpha.
    for (i32 i = 0; i < 3; i++)
        triangle.vertices[i].color.w *= triangle.shine[i];
    draw(mesh, triangle.vertices, EftSurf_GetPalette(kSurfShine)->tex0, 1, true);
}

void drawTriangle(const SurfMesh &mesh, const Triangle &triangle)
{
    if (mesh.flags & SurfMesh::kShines)
        drawLit(mesh, triangle);
    else
        draw(mesh, triangle.vertices, gEftSurf->images[mesh.image].tex0, mesh.flags & SurfMesh::kAdds ? 1 : 0, false);
}

void light(const Scene &scene, Triangle *triangle, i32 corner)
{
    ClipVtx *vertex = &triangle->vertices[corner];
    const Real distance = std::min(Vec3_DistSq(&scene.eye, &vertex->position), scene.fadeDistance);
    // Read before the colour is replaced, so that the vertex keeps its own share of alpha.
    const Real alpha = vertex->color.w * scene.litColour.w;
    vertex->color = scene.litColour;
    vertex->color.w = alpha;
    // Falls with the square of the distance: with a fade distance of 100, a corner 50 away has 1 -
    // 2500 / 10000 = 0.75, and one at 100 or beyond has 0.
    triangle->shine[corner] = std::clamp(1.0_r - distance / scene.fadeDistance, 0.0_r, 1.0_r);
}

void wave(const SurfMesh &mesh, ClipVtx *vertex)
{
    const Real sway = Mathf_Sin(mesh.s) * 0.05_r;
    // The two halves of the texture sway in opposite directions, by 0.05 at most. The half is
    // chosen before t is added, so a vertex stays in its half while the texture slides.
    vertex->texture.x += vertex->texture.y < 0.5_r ? sway : -sway;
    vertex->texture.y += mesh.t;
}

Triangle getTriangle(const Scene &scene, const SurfMesh &mesh, const ClipVtx source[3], Real alpha)
{
    // Works on a copy, as the vertices in the file are the starting point of each frame. The shine
    // starts at 1, which remains for a mesh that both waves and shines, because waves are asked
    // for first.
    Triangle triangle = {{}, {1.0_r, 1.0_r, 1.0_r}};
    for (i32 i = 0; i < 3; i++) {
        ClipVtx *vertex = &triangle.vertices[i];
        *vertex = source[i];
        vertex->position.w = vertex->texture.z = vertex->texture.w = 1.0_r;
        if (mesh.flags & SurfMesh::kWaves) {
            wave(mesh, vertex);
        } else if (mesh.flags & SurfMesh::kShines) {
            light(scene, &triangle, i);
        } else {
            vertex->texture.x += mesh.s;
            vertex->texture.y += mesh.t;
            // Only here does the fading with distance reach the colour; for the other two kinds it
            // just decides whether drawMesh goes on.
            vertex->color.w *= alpha;
        }
        Vec3_Scale(&vertex->color, &vertex->color, scene.brightness);
    }
    return triangle;
}

// 0 for those that are too far away.
Real getAlpha(const Scene &scene, const SurfMesh &mesh)
{
    constexpr Real kFades = 40000.0_r, kRange = 120000.0_r; // squared distances

    if (!(mesh.flags & SurfMesh::kOnlyNear))
        return 1.0_r;
    // Full up to 200 away and gone from 400, whose square is 160000. At 300 it is 1 - 50000 /
    // 120000, about 0.58.
    return std::clamp(1.0_r - (Vec3_DistSq(&scene.eye, &mesh.center) - kFades) / kRange, 0.0_r, 1.0_r);
}

void drawMesh(const Scene &scene, const SurfMesh &mesh)
{
    // Shining meshes need the normals; the others need an image number within those loaded, since
    // drawTriangle uses it as an index without a further test.
    const bool hasTextures = mesh.flags & SurfMesh::kShines ? gEftSurf->frames > 0 : mesh.image < gEftSurf->imageCount;
    const Real alpha = getAlpha(scene, mesh);
    // The box comes last, as it may have to project eight corners.
    if (mesh.flags & SurfMesh::kHidden || !hasTextures || alpha == 0.0_r || !isBoxVisible(mesh.min, mesh.max))
        return;
    const u8 *base = reinterpret_cast<const u8 *>(gEftSurf->set.get());
    const auto *vertices = reinterpret_cast<const ClipVtx *>(base + mesh.triangles);
    for (i32 i = 0; i < mesh.count; i++)
        drawTriangle(mesh, getTriangle(scene, mesh, vertices + 3 * i, alpha));
}

Scene getScene()
{
    constexpr Real kFull = 128.0_r;

    const SurfLook &look = gEftSurf->look;
    Scene scene = {gBtlCamView->eye, EftStage_GetTintScale(), {}, look.fadeDistance * look.fadeDistance};
    // Puts the eye at the water's level, so the camera's height does not count in the distances.
    // The 0 is there in case the call leaves it as it is.
    scene.eye.y = 0.0_r;
    BtlStage_GetWaterLevel(&scene.eye.y);
    Vec3_Scale(&scene.litColour, &look.colour, scene.brightness);
    // Turned into a factor, as light multiplies the vertex's alpha by it: 128 gives 1, 64 gives
    // 0.5.
    scene.litColour.w = look.colour.w / kFull;
    return scene;
}

} // namespace

void EftSurf_Draw(BtlTask *, i32)
{
    if (!EftStage_IsSeen())
        return;
    const Scene scene = getScene();
    beginDraw();
    EftStage_DrawInView([&] {
        const SurfMesh *meshes = gEftSurf->meshes;
        std::for_each_n(meshes, gEftSurf->meshCount, [&](const SurfMesh &mesh) { drawMesh(scene, mesh); });
    });
    endDraw();
}
