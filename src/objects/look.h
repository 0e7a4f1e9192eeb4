// How an object is shown: its colours, and which of its model's parts.
#pragma once

#include "platform/types.h"

struct BtlObj;

void BtlObj_InitFlags(BtlObj *object);

// A row of the tint table. A set below 0 is the model's own.
void BtlObj_SetColorPreset(BtlObj *object, i32 row, i32 set);

// Several may ask for different modes; the most important one shows. Mode 7 ends them all.
void BtlObj_SetColorMode(BtlObj *object, i32 mode, i32 on);
i32 BtlObj_GetColorMode(const BtlObj *object);

// Group 0 is the whole object, 1 to 4 are its switchable parts, 5 puts them back as they were at first.
void BtlObj_SetPartVisible(BtlObj *object, i32 group, i32 on);
i32 BtlObj_IsPartVisible(const BtlObj *object, i32 group);
i32 BtlObj_IsNodeShown(const BtlObj *object, i32 node);

// Added to the alpha of all materials, 0 to 127.
void BtlObj_SetAlphaBias(BtlObj *object, i32 bias);
