// Replacement pictures for the game's lettering and menu art.
#pragma once

#include "sys/types.h"

u32 MenuLabels_ArtKey();
void MenuLabels_ArtSwap(u8 *pixels, i32 width, i32 height);

// Both pictures are the caller's to free.
i32 MenuLabels_KlxMainItem(const char *dataRoot, const char *name, u8 *images[2]);
i32 MenuLabels_LanguageArtPixels(i32 number, u8 **pixels, i32 *width, i32 *height);
