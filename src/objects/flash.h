// Battle objects flash for a moment, and fade while they are drawn in a colour.
#pragma once

#include "core/math/types.h"

struct BtlObj;

struct BtlObjFlash {
    Vec4 colour; // w is the strength
    Real time;
    Real fade;
};

// Null for objects that can't.
BtlObjFlash *BtlObjFlash_Get(const BtlObj *object);
void BtlObjFlash_Reset(BtlObj *object);

enum BtlFlashKind : i32 { kFlashWhite = 1, kFlashBright = 2 }; // others are yellow
i32 BtlObjFlash_Start(BtlObj *object, i32 kind);

void BtlObjFlash_Step(BtlObj *object);
void BtlObjFade_Step(BtlObj *object);

// 1 while it runs.
i32 BtlObjFlash_GetColor(const BtlObj *object, Vec4 *colour, Real *strength);
i32 BtlObjFade_Get(const BtlObj *object, Real *amount);
