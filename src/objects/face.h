// Eyes and mouths of battle objects.
#pragma once

#include "sys/types.h"

struct BtlObj;
struct TexRecord;

// The mesh of the mouth's shape, or -1 for the model's own.
i32 BtlObj_GetSubState(const BtlObj *object);

// What the face shows in this frame; null for the model's own texture.
const TexRecord *BtlObj_GetFaceTexture(const BtlObj *object);
