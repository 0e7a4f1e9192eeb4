// The tasks of one fighter's effects.
#pragma once

#include "platform/types.h"

void EftShot_CreateChar(i32 fighter);
void EftShot_DestroyChar(i32 fighter);
void EftChar_Create(i32 fighter);
void EftChar_Kill(i32 fighter);
