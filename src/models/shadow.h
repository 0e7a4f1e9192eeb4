// Shadows of battle objects: flat on the ground, or as a picture projected onto the stage's triangles below.
#pragma once

#include "objects/object.h"

struct View;

// What a projected shadow is drawn with. The two packets are used in turns: the last frame's may still be read.
struct ObjShadowProjection {
    Ref<u8> packets[2];
    Real distance;
    u8 packet;
    Vec4 target;
    Vec4 light;
    Vec4 scale;
    Mtx lightView;
    Mtx projection;
};
static_assert(sizeof(ObjShadowProjection) == 192);

struct ObjShadow : ListNode {
    static constexpr i32 kTriangles = 128;

    alignas(16) ColTri triangles[kTriangles];
    i32 count;
    Real strength;
    alignas(16) Vec4 light;
    Ref<ObjShadowProjection> projection;
};
static_assert(sizeof(ObjShadow) == 8256);

// Tag-team battles keep their records elsewhere, since these are too few.
struct ObjShadowPool {
    ObjShadow records[5];
    List free;
};
static_assert(sizeof(ObjShadowPool) == 41296);

void ObjShadow_InitPool();
void ObjShadow_TermPool();

// Once a frame for every object: finds the ground below it.
void ObjShadow_Update(BtlObj *object);

void BtlObjDraw_DrawShadows(i32 views);
void ObjShadow_BeginFlat(BtlObj *object);
void ObjShadow_BeginRender(BtlObj *object);
void ObjShadow_Draw(BtlObj *object, const View *view);
void ObjShadow_LoadProg(BtlObj *object, const ObjShadowProjection *projection);
void ObjShadow_ResetEnv();

// Along a light onto the plane normal x point + w + offset = 0.
void ObjShadow_MakePlaneMtx(Mtx *out, const Vec4 *plane, const Vec4 *light, Real offset);
void ObjShadow_MakeProjMtx(ObjShadowProjection *projection);

// The object's box, wider. 1 when its shadow falls straight down.
i32 ObjShadow_GetBox(ColBox *box, const BtlObj *object);

// Ground triangles as the vector unit takes them; the packet's size in words depends on their number only.
void ObjShadow_BuildPacket(void *packet, i32 count, const ColTri *triangles, const Vec4 *colour);
i32 ObjShadow_CalcPacketWords(i32 count);
