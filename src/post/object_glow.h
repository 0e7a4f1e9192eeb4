// Lets battle objects glow, each of their materials by its own strength.
#pragma once

#include "platform/types.h"

void ObjGlow_Init();
void ObjGlow_Term();

// By the numbers that the models write into the picture's alpha; 128 is full.
void ObjGlow_SetAlphaTable(const u8 table[256]);
void ObjGlow_Draw();
