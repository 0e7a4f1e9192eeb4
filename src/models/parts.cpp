// The parts of a model, lit and drawn by the second vector unit.
#include "cameras/view.h"
#include "models/draw.h"
#include "models/environment.h"
#include "models/light.h"
#include "objects/face.h"
#include "sys/disc_table.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/vu1_packets.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <cstring>

// Of the light's layer.
DISC_TABLE Vec4 gObjLightColor;

namespace {

// The part on the first node changes its mesh with the mouth; the one on the second is held back
// until all others are drawn.
constexpr i32 kMouthNode = 48, kLastNode = 51;

// What all programs need of a part.
void setBones(Vu1Packet *packet, const BtlObjNode *node, const ModelPart *part)
{
    // The packet is counted in quadwords and a matrix takes four, so world fills 0 to 3, parent 4
    // to 7, and the pivots follow at 8 and 9.
    packet->matrix(0) = node->world;
    packet->matrix(4) = node->parent;
    packet->data[8] = part->pivots[0];
    packet->data[9] = part->pivots[1];
}

void setScreen(Vu1Packet *packet)
{
    Vu0Screen_StoreMtx(&packet->matrix(14));
    Vu0Clip_StoreMtx(&packet->matrix(18));
}

const void *meshOf(const BtlObj *object, const ModelPart *part)
{
    // A negative shape means the part's own mesh. Any other is used as an index as it is, so it
    // must lie within the object's mouths.
    const i32 shape = part->node == kMouthNode ? BtlObj_GetSubState(object) : -1;
    return shape < 0 ? part->mesh : object->mouths[shape].get();
}

void drawLit(const BtlObj *object, const BtlObjViewState *view, const ModelPart *part, const BtlObjNode *node)
{
    Vu1Packet *packet = Vu1Pkt_CallProg0(meshOf(object, part));
    setBones(packet, node, part);
    ObjLight_MakeMtx(&packet->matrix(10), view);
    setScreen(packet);
    packet->data[22] = view->colour;
    packet->data[23] = gObjLightColor;
}

// Turns what faces the camera to the middle of the glow's texture.
Mtx facing()
{
    // The camera must not look straight along y: the cross product with this vector would be zero
    // and give no right.
    const Vec4 down = {0.0_r, -1.0_r, 0.0_r, 0.0_r};
    const Vec4 forward = gBtlCamView->forward();
    Vec4 right, up;
    Vec3_Cross(&right, &forward, &down);
    Vec3_Normalize(&right, &right);
    Vec3_Cross(&up, &right, &forward);
    Vec3_Normalize(&up, &up);
    const Vec4 origin = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    Mtx result;
    Mtx_SetRows(&result, &right, &up, &forward, &origin);
    // The rows lead from the camera to the world. The inverse leads back, and with the origin at
    // zero it is a pure rotation.
    Mtx_InverseRT(&result, &result);
    return result;
}

void drawGlow(const BtlObjViewState *view, const ModelPart *part, const BtlObjNode *node, u64 tex0)
{
    Vu1Packet *packet = Vu1Pkt_CallProg1(part);
    setBones(packet, node, part);
    Mtx world = node->world;
    // Only directions are turned into the camera's space, so the node's position must not count.
    Mtx_ClearTrans(&world);
    const Mtx toCamera = facing();
    Mtx_Mul(&packet->matrix(10), &toCamera, &world);
    setScreen(packet);
    packet->data[22] = {128.0_r, 128.0_r, 128.0_r, view->glowAlpha};
    packet->data[23] = {128.0_r, 128.0_r, 128.0_r, 128.0_r};
    // A value and the number of its register form one quadword. It is copied as bytes, since
    // storing it as Reals would change the bits.
    const u64 texture[2] = {tex0, kGsTex0_2};
    std::memcpy(static_cast<void *>(&packet->data[26]), texture, sizeof texture);
}

void drawShadow(const BtlObjViewState *view, const ModelPart *part, const BtlObjNode *node)
{
    Vu1Packet *packet = Vu1Pkt_CallProg2(part);
    setBones(packet, node, part);
    // The matrices for this program are not set here. The shadow code puts them at 11 and 15 when
    // it loads the program, right behind this colour.
    packet->data[10] = view->shadowColour;
    packet->data[10].w = 128.0_r;
}

} // namespace

void ObjDraw_DrawParts(const BtlObj *object, const BtlObjViewState *view, ObjDrawPass pass, u64 tex0, u32 mask,
                       bool isSeenThrough)
{
    const ModelPart *last = nullptr;
    for (ModelPart *part = object->parts; part; part = part->following()) {
        // A part without a mesh, or whose node is missing or hidden, is left out of every pass.
        const BtlObjNode *node = part->hasMesh ? BtlObj_GetNode(object, part->node) : nullptr;
        if (!node || !node->isShown)
            continue;
        if (pass == kDrawShadow)
            drawShadow(view, part, node);
        else if (pass == kDrawGlow && part->flags & ModelPart::kGlows)
            drawGlow(view, part, node, tex0);
        else if (pass == kDrawLit && part->node == kLastNode)
            last = part;
        else if (pass == kDrawLit)
            drawLit(object, view, part, node);
    }
    // Only the lit pass ever sets last, so glow and shadow end here.
    if (!last)
        return;
    // This part blends over the finished rest of the model. When the object is seen through, the
    // environment from ObjDraw_SetLight stays in force instead.
    if (!isSeenThrough)
        ObjGs_AddFrameMaskOpaque(mask);
    drawLit(object, view, last, BtlObj_GetNode(object, kLastNode));
    if (!isSeenThrough)
        ObjGs_AddFrameMaskBlend(mask);
}

void ObjDraw_DrawPartsFlat(const BtlObj *object)
{
    // The caller must have set object->view. The shadow pass uses neither tex0 nor the mask.
    ObjDraw_DrawParts(object, object->view, kDrawShadow, 0, 0, false);
}
