/*
 * Draws the battle's models in a fixed order: lit models, glow, then shadows, each going through
 * the views and the objects listed for them. The walk over the lists sets object->view before it
 * calls a draw function, and everything below reads light, colour and glow from there. The passes
 * also share the picture's alpha: it is filled before the models and cleared by the shadow pass,
 * so their order matters.
 */
#include "models/draw.h"

#include "battle/emote.h"
#include "cameras/view.h"
#include "gs/placement/placement.h"
#include "models/environment.h"
#include "models/shadow.h"
#include "objects/light.h"
#include "objects/screen_passes.h"
#include "objects/visibility.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"
#include "sys/gfx/vu1_packets.h"
#include "sys/gif.h"
#include "sys/math/matrix_stack.h"

namespace {

void drawObject(BtlObj *object, void (*draw)(BtlObj *))
{
    Real time;
    const i32 emote = object->type == BtlObj::kFighter ? BtlEmote_Pose(object->id, &time) : 0;
    ObjDraw_BeginObject(object);
    if (emote)
        BtlObjEmote_Draw(object, draw, emote, time);
    else
        draw(object);
    ObjDraw_EndObjects();
}

void drawLists(i32 views, u32 flags, void (*draw)(BtlObj *))
{
    for (i32 i = 0; i < views; i++) {
        // A single view isn't applied here, so it has to be in force already.
        if (views > 1)
            View_Apply(BtlObjVis_GetView(i), 1);
        const BtlObjDrawList *list = BtlObjVis_GetList(i);
        for (i32 j = 0; j < list->count; j++) {
            BtlObj *object = list->objects[j];
            object->view = &object->views[i];
            // All bits of flags must be set. With 0, as for the lit models, every listed object
            // passes.
            if ((object->view->flags & flags) == flags)
                drawObject(object, draw);
        }
    }
}

} // namespace

void ObjDraw_BeginObject(const BtlObj *object)
{
    // One is added to both numbers, so that 0 can mean none: character 5 with id 2 gives 0x60 | 3
    // = 0x63.
    const u32 character = static_cast<u32>(object->character + 1) << 4 & 0xFFFFF;
    const u32 id = static_cast<u32>(object->id + 1) & 0xF;
    Port_GsMarker(kMarkerObject | character | id);
}

void ObjDraw_EndObjects()
{
    Port_GsMarker(kMarkerObject);
}

void BtlObjDraw_Draw()
{
    if (!BtlObjVis_TestFlags(BtlObj::kShown))
        return;
    const i32 views = BtlObjVis_Get()->viewCount;
    Gfx_ClearScreen(kGfxAlphaOnly, 0xFF000000);
    BtlObjLight_UploadRamp();
    BtlObjDraw_DrawLists(views);
    BtlObj_BeginDraw();
    if (BtlObjVis_TestFlags(BtlObj::kGlows))
        BtlObjDraw_DrawFadeLists(views);
    BtlObjDraw_DrawShadows(views);
    BtlObjDraw_End();
}

void BtlObjDraw_DrawLists(i32 views)
{
    drawLists(views, 0, BtlObjDraw_DrawModel);
}

void BtlObjDraw_DrawFadeLists(i32 views)
{
    drawLists(views, BtlObj::kGlows, BtlObjDraw_DrawModelFade);
}

void BtlObjDraw_DrawModel(BtlObj *object)
{
    BtlObjViewState *view = object->view;
    const bool isSeenThrough = view->flags & BtlObj::kSeenThrough;
    ObjDraw_UploadTextures(object);
    BtlObjDraw_SetEnv();
    ObjGs_AddTextureEnv();
    ObjDraw_AddClutPass(object, isSeenThrough);
    // The environment is stated again, because the palette pass before it draws into GS memory
    // with settings of its own.
    BtlObjDraw_SetEnv();
    ObjGs_AddTextureEnv();

    // This must precede the seams and the parts: both build their light matrix from the direction
    // that it leaves in view->light.
    const u32 mask = ObjDraw_SetLight(object, view);
    Vu1Pkt_LoadProg0();
    ObjSeam_Transform(object, view);
    ObjDraw_DrawParts(object, view, kDrawLit, 0, mask, isSeenThrough);
    ObjSeam_Draw(object, view);
}

void BtlObjDraw_DrawModelFade(BtlObj *object)
{
    constexpr u64 kBelowAlpha = 0x50004;
    constexpr u64 kDecalWithAlpha = 0xC00000000;
    const ModelHeader *model = object->model;
    const TexRecord *glow = TexSet_Get(object->textures, model->glowTexture);
    if (!glow)
        return;
    Tex_Upload(glow, model->glowImageBlock, model->glowClutBlock);
    Dma_AddTexFlush();
    TexFile_UploadRange(object->textures, model->firstGlow, model->glowCount, model->imageBlock, model->clutBlock);
    Dma_AddTexFlush();
    ObjGs_AddTextureEnv();
    ObjGs_AddFadeEnv();
    // The glow is tested against the depth but doesn't write it; the last call of this function
    // turns writing on again.
    ObjGs_AddZbufBoth(true);

    Vu1Packet *program = Vu1Pkt_LoadProg1();
    Vu0Screen_StoreMtx(&program->matrix(14));
    Vu0Clip_StoreMtx(&program->matrix(18));
    // The blocks are merged in with OR, so the texture's own tex0 must have zeros in both block
    // fields.
    const u64 tex0 = glow->tex0 | static_cast<u64>(model->glowImageBlock) | kDecalWithAlpha |
                     static_cast<u64>(model->glowClutBlock) << 37;
    const u64 reference = static_cast<u64>(i32(object->view->glowAlpha));
    Dma_AddRegisters({{kGsTest_1, kBelowAlpha | reference << 4}, {kGsTex0_2, tex0}, {kGsTexflush, 0}});
    ObjDraw_DrawParts(object, object->view, kDrawGlow, tex0, 0, false);
    ObjGs_AddZbufBoth(false);
}

void BtlObjDraw_End()
{
    BtlObjDraw_SetEnv();
}
