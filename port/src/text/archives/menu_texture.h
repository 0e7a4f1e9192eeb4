// Decodes the menus' pictures without running the game.
//
// A texture file holds uploads to graphics memory and, for each texture, the registers to read it back with. So the
// upload is laid out as the console's graphics chip would, and the texture read from there.
#pragma once

#include "text/archives/menu_archive.h"

struct MlWork;

struct MlTexture {
    u32 *pixels; // the job's
    i32 width;
    i32 height;
    u64 hash;
};

// A texture in the colours of another one of its file, or in its own. Returns 0 when it isn't one of the menus' kind,
// -1, with the job's message set, when the file is damaged.
i32 ml_texture_palette(MlWork *work, MlView file, i32 texture, i32 palette, MlTexture *out);

// Returns 0, and leaves out as it is, when there is no such texture.
i32 ml_entry_width(MlView file, i32 texture, i32 *out);

// The 256 colours of a texture, as graphics memory holds them, or null.
const u8 *MenuTexture_LargePalette(MlView file, i32 texture);

// Whether this can be a texture file. Otherwise it may be an archive.
i32 ml_is_texture_file(MlView view);
