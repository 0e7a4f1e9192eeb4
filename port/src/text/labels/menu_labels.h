// Lettering of the game's menus, found and made from the player's own disc data.
//
// Functions that fill a message leave a short text for the player in it, whatever they return.
#pragma once

#include "platform/types.h"

// Finds the labels in the menus' textures and writes the label files of labelFolder. Returns 0 when they were written.
// With anyDisc the data may be of another edition than the known one.
i32 MenuLabels_Make(const char *dataFolder, const char *labelFolder, i32 anyDisc, char *message, i32 size);

// Loads the menu pictures of one of the European disc's languages (1 Spanish, 2 German, 3 French, 4 Italian). Returns
// their number or -1.
i32 MenuLabels_Art(const char *dataFolder, i32 bank, char *message, i32 size);
u32 MenuLabels_ArtKey();

// Puts the loaded picture in place of the game's. Returns 0 when there is none for it.
i32 MenuLabels_ArtSwap(u8 *pixels, i32 width, i32 height);

// The lettering of a main menu entry that the disc lacks, normal and highlighted, as RGBA pictures of 512 x 32. Both
// are the caller's to free. The first makes the port's own entry, the second any name in the style of the KLX disc.
i32 MenuLabels_MainItem(const char *dataFolder, u8 *images[2]);
i32 MenuLabels_KlxMainItem(const char *dataRoot, const char *name, u8 *images[2]);

// Such a picture as indices into the palette of an 8-bit menu texture.
void MenuLabels_ItemPixels(const u8 *picture, const u8 *palette, u8 *indices);

// The pictures of the European disc's language selection, 512 to 514; the caller frees the pixels.
i32 MenuLabels_LanguageArtAvailable();
i32 MenuLabels_LanguageArtPixels(i32 number, u8 **pixels, i32 *width, i32 *height);
