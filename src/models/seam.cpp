// The triangles between a model's parts.
#include "console/seam.h"
#include "models/draw.h"
#include "models/light.h"
#include "sys/dma.h"
#include "sys/gif.h"
#include "sys/math/vu0.h"

#include <cstring>

namespace {

// Added to the texture base of the second pass, which draws the light.
constexpr u32 kLightBlock = 0x3D40;

// Turns the offsets in a model's data into pointers. They all count from the header, even those
// inside the seam table. The model must have seams, which both users check first.
struct Seams {
    explicit Seams(const BtlObj *object)
        : header(object->model), table(at<ModelSeams>(header->seams)), vertices(at<SeamVertex>(table->vertices)),
          triangles(at<ModelSeamTriangle>(table->triangles))
    {
    }

    template <class T>
    T *at(i32 offset) const
    {
        return reinterpret_cast<T *>(reinterpret_cast<u8 *>(header) + offset);
    }

    // The order of these members matters: they are initialised in it, and each needs those before
    // it.
    ModelHeader *header;
    ModelSeams *table;
    SeamVertex *vertices;
    ModelSeamTriangle *triangles;
};

bool isOutside(const SeamVertex &vertex)
{
    // In a packed XYZF2 this bit of the last word tells the GS not to draw.
    constexpr i32 kNoDraw = 0x8000;
    return vertex.screen.w & kNoDraw;
}

u64 texture(u64 tex0, u32 image, i32 clut)
{
    auto value = std::bit_cast<GsTex0>(tex0);
    // The model's own blocks are relative: base 0x10 with image 0x3D40 gives 0x3D50. Adding to the
    // field keeps a carry out of its neighbours.
    value.base += image;
    value.clutBase += static_cast<u32>(clut);
    value.hasAlpha = 1;
    return std::bit_cast<u64>(value);
}

template <class T>
void put(u64 **out, const T &quadword)
{
    static_assert(sizeof quadword == 16);
    std::memcpy(*out, &quadword, sizeof quadword);
    *out += 2;
}

void drawPass(u64 **out, const Seams &seams, const IVec4 &colour, u64 prim, Vec4 SeamVertex::*coordinates)
{
    constexpr u64 kPrimInTag = 1ull << 46;
    u64 *tag = *out;
    Gif_PutPackedTag(out, true, 0, {kGsSt, kGsRgbaq, kGsXyzf2});
    // The tag is written with a count of 0 and kept at hand, because it isn't known yet how many
    // triangles will be drawn.
    tag[0] |= kPrimInTag | prim << 47;
    for (i32 i = 0; i < seams.table->triangleCount; i++) {
        const u32(&corners)[3] = seams.triangles[i].vertices;
        // There is no clipping: one corner outside drops the whole triangle.
        if (isOutside(seams.vertices[corners[0]]) || isOutside(seams.vertices[corners[1]]) ||
            isOutside(seams.vertices[corners[2]]))
            continue;
        for (const u32 corner : corners) {
            put(out, seams.vertices[corner].*coordinates);
            put(out, colour);
            put(out, seams.vertices[corner].screen);
        }
        // The count sits in the lowest bits and counts vertices: 10 triangles with 2 dropped give
        // 24.
        tag[0] += 3;
    }
}

} // namespace

// Writes the results into the model's own vertices, where ObjSeam_Draw picks them up. Both must
// therefore run for the same object and view before the model is transformed again.
void ObjSeam_Transform(const BtlObj *object, const BtlObjViewState *view)
{
    if (!object->model->seams)
        return;
    SeamMatrices matrices = {};
    ObjLight_MakeMtx(&matrices.model, view);
    matrices.pointScale.w = 0.5_r;
    const Seams seams(object);
    for (i32 i = 0; i < seams.table->vertexCount; i++) {
        SeamVertex *vertex = &seams.vertices[i];
        const i32 index = static_cast<i32>(vertex->node());
        const BtlObjNode *node = BtlObj_GetNode(object, index);
        const ModelPart *part = BtlObj_FindBound(object, index);
        // The casts need the node's data from world on, and the part's pivots, to be laid out as
        // SeamBones and SeamJoints are. Each vertex must name a node that has a part bound to it.
        ObjSeam_TransformVtx(vertex, &matrices, reinterpret_cast<const SeamBones *>(&node->world),
                             reinterpret_cast<const SeamJoints *>(part->pivots));
    }
    Vu0_InitAxisRegs();
}

void ObjSeam_Draw(const BtlObj *object, const BtlObjViewState *view)
{
    const ModelHeader *model = object->model;
    if (!model->seams)
        return;
    constexpr u64 kTriangles = 0x5B, kSecondContext = 0x200;
    const Seams seams(object);
    const IVec4 colour = {i32(view->colour.x), i32(view->colour.y), i32(view->colour.z), 0x80};
    // The first triangle's textures serve for all of them.
    const u64(&tex0)[2] = seams.triangles[0].tex0;

    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(
        &out, true,
        {{kGsTexflush, 0}, {kGsTex0_1, texture(tex0[0], static_cast<u32>(model->imageBlock), model->clutBlock)}});
    drawPass(&out, seams, colour, kTriangles, &SeamVertex::textureTimesQ);
    // The same triangles again for the light, with other coordinates, the second context and the
    // model's other palette.
    Gif_PutRegisters(&out, true, {{kGsTexflush, 0}, {kGsTex0_2, texture(tex0[1], kLightBlock, model->paletteBlock)}});
    drawPass(&out, seams, colour, kTriangles | kSecondContext, &SeamVertex::pointTimesQ);
    Dma_EndDirect(out);
}
