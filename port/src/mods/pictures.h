// The pictures that the mods' scripts have named, by numbers from 1. Nobody decodes them before they are drawn.
#pragma once

#include "platform/types.h"

constexpr i32 kModPictures = 256, kModPicturePath = 400;

// Returns the number, or 0 when there is no room for another.
i32 ModPictures_Add(const char *path);
void ModPictures_Forget(); // with the lock held

// Any thread. The generation changes when all numbers become free.
const char *Mods_ImagePath(i32 picture, char *path, i32 size); // null for a number without a picture
i32 Mods_ImageGen();
