// Draws the battle's models: fighters and whatever else has one.
#pragma once

#include "objects/object.h"

// All objects of all views, with their glow, the screen passes that belong to them, and their shadows.
void BtlObjDraw_Draw();
void BtlObjDraw_DrawLists(i32 views);
void BtlObjDraw_DrawFadeLists(i32 views);
void BtlObjDraw_DrawModel(BtlObj *object);
void BtlObjDraw_DrawModelFade(BtlObj *object);
void BtlObjDraw_End();

// For the passes that follow: the object's number goes along with what is drawn.
void ObjDraw_BeginObject(const BtlObj *object);
void ObjDraw_EndObjects();

// Which program draws the parts.
enum ObjDrawPass : i32 { kDrawLit, kDrawGlow, kDrawShadow };

void ObjDraw_UploadTextures(const BtlObj *object);
// Colours the model's palettes in GS memory.
void ObjDraw_AddClutPass(const BtlObj *object, bool isSeenThrough);
// Finds the light's direction for the view. Returns the bits of the picture that the model leaves alone.
u32 ObjDraw_SetLight(const BtlObj *object, BtlObjViewState *view);
void ObjDraw_DrawParts(const BtlObj *object, const BtlObjViewState *view, ObjDrawPass pass, u64 tex0, u32 mask,
                       bool isSeenThrough);
void ObjDraw_DrawPartsFlat(const BtlObj *object);

// The triangles between the parts.
void ObjSeam_Transform(const BtlObj *object, const BtlObjViewState *view);
void ObjSeam_Draw(const BtlObj *object, const BtlObjViewState *view);
