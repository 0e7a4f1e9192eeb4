// The light of a battle. All its models are lit by it.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct TexSet;

struct BtlObjLight {
    Vec4 direction;
    Vec4 half; // between the direction and straight down
    Vec4 colour;
    Ref<TexSet> textures; // how bright a surface is at each angle
};

void BtlObjLight_Init();
BtlObjLight *BtlObjLight_Get();
void BtlObjLight_SetDir(const Vec4 *direction);
void BtlObjLight_SetColor(const Vec4 *colour);
void BtlObjLight_GetDir(Vec4 *out);
void BtlObjLight_GetHalf(Vec4 *out);
void BtlObjLight_GetColor(Vec4 *out);

// Upload the light's first texture to its place, and its second one to a block.
void BtlObjLight_UploadRamp();
void BtlObjLight_UploadBlack(i32 block);
