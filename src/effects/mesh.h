// Small coloured triangle meshes that shots and stages draw with the effects.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct EftTex;

struct EftMeshModel {
    static constexpr i32 kMostTextures = 32;

    struct Group {
        i32 count;
        u32 unused4;
        i32 first; // triangle
        u32 unused12;
    };

    struct Triangle {
        i32 vertices[3];
        i32 texture; // negative for none
    };

    struct Vertex {
        Vec4 position;
        Vec4 colour; // 128 leaves the mesh's
        Vec4 texture;
    };

    u32 unused0;
    i32 groupCount;
    u32 triangles, vertices; // in bytes from here
    Group groups[];
};
static_assert(sizeof(EftMeshModel::Vertex) == 48 && sizeof(EftMeshModel) == 16);

struct EftMesh {
    static constexpr u32 kRepeats = 1, kMirrored = 4, kClips = 8;

    Mtx mtx;
    u8 color[4];          // 128 for full
    i32 layer;            // as in effects/primitives.h
    Ref<EftTex> texTable; // null for none
    Real uvOffset[2];
    Real uvScale;
    i32 texBase; // texture 0 of the triangles
    u32 flags;
    i32 zOfs;      // rows nearer
    i32 ownerKind; // when BtlScene_IsEffectHidden hides it; -1 for never
    i32 ownerActor;
    Ref<EftMeshModel> model;
};

void EftMesh_Init(EftMesh *mesh, u8 *model);
void EftMesh_SetTex(EftMesh *mesh, EftTex *entries); // of a texture set
void EftMesh_SetTexBase(EftMesh *mesh, i32 base);
void EftMesh_SetMtx(EftMesh *mesh, const Mtx *world);
void EftMesh_SetLayer(EftMesh *mesh, i32 layer);
void EftMesh_SetColor(EftMesh *mesh, u8 r, u8 g, u8 b, u8 a);
void EftMesh_SetOwner(EftMesh *mesh, i32 actor, i32 kind);
void EftMesh_SetClip(EftMesh *mesh, i32 on);
void EftMesh_SetRepeat(EftMesh *mesh, i32 on);
void EftMesh_SetZFlip(EftMesh *mesh, i32 on);
void EftMesh_SetZOfs(EftMesh *mesh, i32 rows);
void EftMesh_SetUvOfs(EftMesh *mesh, Real u, Real v);
void EftMesh_SetUvScale(EftMesh *mesh, Real scale);

void EftMesh_Draw(const EftMesh *mesh);                // into the ordering table
void EftMesh_DrawNow(const EftMesh *mesh, i32 blends); // before it
