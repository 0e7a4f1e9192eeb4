/*
 * Draws a triangle model from a file with its own matrix, tint, texture shift and owner.
 * EftMesh_Init checks the model and sets the defaults, the setters change single fields, and the
 * two draw functions send the triangles through forTriangles. That places the corners in the
 * world, cuts or drops what leaves the view, and hands each remaining triangle to the caller's
 * emit. EftMesh_Draw files them by layer and row, while EftMesh_DrawNow writes them out at once.
 */
#include "effects/mesh.h"

#include "battle/scene.h"
#include "cameras/view.h"
#include "effects/primitives.h"
#include "effects/textures.h"
#include "sys/dma.h"
#include "sys/files/binder.h"
#include "sys/math/clip.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"

#include <algorithm>

// Drawing follows the model's offsets and indices without testing them, so they have to be checked
// here, before the first draw.
static void check(const EftMeshModel *model)
{
    Binder file(model);
    const auto vertices = static_cast<i64>(file.rest<EftMeshModel::Vertex>(model->vertices).size());
    for (const auto &group : file.list<EftMeshModel::Group>(sizeof *model, model->groupCount)) {
        for (const auto &triangle : file.list<EftMeshModel::Triangle>(model->triangles, group.first, group.count)) {
            // There is no lower limit: a negative number passes and means a triangle without
            // texture.
            file.check(triangle.texture < EftMeshModel::kMostTextures);
            for (const i32 vertex : triangle.vertices)
                file.check(vertex, vertices);
        }
    }
    file.need();
}

// Clears everything and then sets the defaults that aren't 0, so it comes before the setters. A
// null model is accepted here, but both draw functions read through it and need a real one unless
// the mesh is hidden.
void EftMesh_Init(EftMesh *mesh, u8 *model)
{
    *mesh = {};
    Mtx_StoreIdentity(&mesh->mtx);
    mesh->model = reinterpret_cast<EftMeshModel *>(model);
    if (model)
        check(mesh->model);
    mesh->uvScale = 1.0_r;
    // 0x80 is the neutral tint, as place divides by 128.
    EftMesh_SetColor(mesh, 0x80, 0x80, 0x80, 0x80);
    EftMesh_SetOwner(mesh, -1, -1);
}

void EftMesh_SetTex(EftMesh *mesh, EftTex *entries)
{
    // Keeps the pointer and no copy, so the entries must live as long as the mesh is drawn.
    mesh->texTable = entries;
}

void EftMesh_SetTexBase(EftMesh *mesh, i32 base)
{
    mesh->texBase = base;
}

void EftMesh_SetMtx(EftMesh *mesh, const Mtx *world)
{
    mesh->mtx = *world;
}

void EftMesh_SetLayer(EftMesh *mesh, i32 layer)
{
    mesh->layer = layer;
}

void EftMesh_SetColor(EftMesh *mesh, u8 r, u8 g, u8 b, u8 a)
{
    const u8 colour[] = {r, g, b, a};
    std::ranges::copy(colour, mesh->color);
}

void EftMesh_SetOwner(EftMesh *mesh, i32 actor, i32 kind)
{
    mesh->ownerActor = actor;
    mesh->ownerKind = kind;
}

static void setFlag(EftMesh *mesh, u32 flag, i32 on)
{
    mesh->flags = on ? mesh->flags | flag : mesh->flags & ~flag;
}

void EftMesh_SetClip(EftMesh *mesh, i32 on)
{
    setFlag(mesh, EftMesh::kClips, on);
}

void EftMesh_SetRepeat(EftMesh *mesh, i32 on)
{
    setFlag(mesh, EftMesh::kRepeats, on);
}

void EftMesh_SetZFlip(EftMesh *mesh, i32 on)
{
    setFlag(mesh, EftMesh::kMirrored, on);
}

void EftMesh_SetZOfs(EftMesh *mesh, i32 rows)
{
    mesh->zOfs = rows;
}

void EftMesh_SetUvOfs(EftMesh *mesh, Real u, Real v)
{
    mesh->uvOffset[0] = u;
    mesh->uvOffset[1] = v;
}

void EftMesh_SetUvScale(EftMesh *mesh, Real scale)
{
    mesh->uvScale = scale;
}

namespace {

struct ScreenTriangle {
    EftScreenVtx a, b, c;
    i32 row;
    const EftTex *texture; // null for none
};

// A tint of 0x40 halves a component and 0xFF nearly doubles it. The texture coordinates are scaled
// before the offset is added, so the offset isn't scaled with them.
ClipVtx place(const EftMesh &mesh, const EftMeshModel::Vertex &vertex)
{
    const auto tint = [&](Real value, i32 part) { return value * (Real(i32{mesh.color[part]}) / 128.0_r); };
    const Vec4 &colour = vertex.colour;
    ClipVtx out;
    Mtx_MulVec4(&out.position, &mesh.mtx, &vertex.position);
    out.texture = {vertex.texture.x * mesh.uvScale + mesh.uvOffset[0],
                   vertex.texture.y * mesh.uvScale + mesh.uvOffset[1], 1.0_r, 0.0_r};
    out.color = {tint(colour.x, 0), tint(colour.y, 1), tint(colour.z, 2), tint(colour.w, 3)};
    return out;
}

// What crosses the view's edges is cut there.
template <class Emit>
void emitClipped(const ClipVtx corners[3], const EftTex *texture, Emit emit)
{
    EftScreenVtx vertices[kMaxClipVertices];
    const i32 count = EftPrim_Clip(vertices, corners);
    // Cutting can leave more than three corners, which are split into a fan around the first: five
    // give 0-1-2, 0-2-3 and 0-3-4. With fewer than three, nothing is sent.
    for (i32 i = 1; i + 1 < count; i++) {
        const EftScreenVtx &a = vertices[0], &b = vertices[i], &c = vertices[i + 1];
        // One corner on the screen is enough to keep a triangle, unlike in emitWhole, where one
        // corner off it is enough to drop it.
        if (!EftPrim_IsOffScreen(a.xyz) || !EftPrim_IsOffScreen(b.xyz) || !EftPrim_IsOffScreen(c.xyz))
            emit(ScreenTriangle{a, b, c, EftPrim_GetRow(a, b, c), texture});
    }
}

// What crosses them is left out.
template <class Emit>
void emitWhole(const ClipVtx corners[3], const EftTex *texture, Emit emit)
{
    EftScreenVtx vertices[3];
    EftPrim_Project(vertices, corners, 3);
    if (std::ranges::none_of(vertices, [](const EftScreenVtx &vertex) { return EftPrim_IsOffScreen(vertex.xyz); }))
        emit(ScreenTriangle{vertices[0], vertices[1], vertices[2], vertices[0].xyz.z / 256, texture});
}

template <class Emit>
void forTriangles(const EftMesh &mesh, Emit emit)
{
    const u8 *model = reinterpret_cast<const u8 *>(mesh.model.get());
    // The offsets in the model count bytes from its start, so they are added before the cast to
    // the element type.
    const auto *triangles = reinterpret_cast<const EftMeshModel::Triangle *>(model + mesh.model->triangles);
    const auto *vertices = reinterpret_cast<const EftMeshModel::Vertex *>(model + mesh.model->vertices);
    // The corners from place are still in the world. The helpers that clip and project aren't
    // handed a matrix, so this one is loaded before the first triangle.
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    for (i32 i = 0; i < mesh.model->groupCount; i++) {
        const EftMeshModel::Group &group = mesh.model->groups[i];
        for (i32 j = group.first; j < group.first + group.count; j++) {
            const EftMeshModel::Triangle &triangle = triangles[j];
            ClipVtx corners[3];
            std::ranges::transform(triangle.vertices, corners,
                                   [&](i32 vertex) { return place(mesh, vertices[vertex]); });
            const bool isTextured = mesh.texTable && triangle.texture >= 0;
            // The base shifts the model's own numbers within the table: texture 2 with base 4
            // takes entry 6.
            const EftTex *texture = isTextured ? mesh.texTable + triangle.texture + mesh.texBase : nullptr;
            if (mesh.flags & EftMesh::kClips)
                emitClipped(corners, texture, emit);
            else
                emitWhole(corners, texture, emit);
        }
    }
}

// One corner with enough alpha keeps the triangle; it is left out when all three are below the
// limit.
bool isSeen(const ScreenTriangle &triangle)
{
    constexpr Real kFaint = 0.1_r;

    return triangle.a.colour.w >= kFaint || triangle.b.colour.w >= kFaint || triangle.c.colour.w >= kFaint;
}

bool isHidden(const EftMesh &mesh)
{
    // A negative kind, the default from EftMesh_Init, means no owner, and such a mesh isn't hidden
    // with anybody's effects.
    return mesh.ownerKind >= 0 && BtlScene_IsEffectHidden(mesh.ownerActor, mesh.ownerKind);
}

} // namespace

void EftMesh_Draw(const EftMesh *mesh)
{
    constexpr i32 kRows = 4096;

    if (isHidden(*mesh))
        return;
    forTriangles(*mesh, [=](const ScreenTriangle &triangle) {
        // Mirroring turns the order round: row 100 becomes 3996. Row 0 becomes 4096, which is out
        // of range for a mesh that isn't cut.
        const i32 depth = mesh->flags & EftMesh::kMirrored ? kRows - triangle.row : triangle.row;
        // The shift by zOfs comes after the depth, and the range test below looks at the depth
        // alone, so a shift doesn't make triangles vanish there.
        const i32 row = depth + mesh->zOfs;
        // What isn't cut is left out when it comes too near.
        const bool hasRow = mesh->flags & EftMesh::kClips || (depth >= 0 && depth < kRows);
        if (!hasRow || !isSeen(triangle))
            return;
        // Goes to the same layer and row as the triangle and is sent before it, so that the
        // setting belongs to its place in the order.
        if (mesh->flags & EftMesh::kRepeats)
            EftPrim_RepeatTexture(mesh->layer, row);
        if (triangle.texture)
            EftPrim_DrawTriangle(triangle.a, triangle.b, triangle.c, mesh->layer, row, triangle.texture->tex0);
        else
            EftPrim_DrawPlainTriangle(triangle.a, triangle.b, triangle.c, kEftPlainTriangle | kEftBlends, mesh->layer,
                                      row);
    });
}

// Triangles go out in the model's order, so layer, zOfs, mirroring and repeating have no effect
// here; clipping still does. Those without a texture are left out, where EftMesh_Draw would draw
// them plain.
void EftMesh_DrawNow(const EftMesh *mesh, i32 blends)
{
    if (isHidden(*mesh))
        return;
    const u64 prim = kEftTriangle | (blends ? kEftBlends : 0);
    forTriangles(*mesh, [=](const ScreenTriangle &triangle) {
        if (triangle.texture && isSeen(triangle))
            Dma_EndDirect(EftPrim_PutTriangle(Dma_BeginDirect(), prim, triangle.texture->tex0, triangle.a, triangle.b,
                                              triangle.c));
    });
}
