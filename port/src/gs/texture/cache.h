// The texture cache: back-end textures decoded from GS memory, kept as long as the memory behind them is unchanged.
//
// Everything here belongs to the thread that builds the draw records.
#pragma once

#include "gs/backends/backend.h"
#include "platform/types.h"

enum GsTexKind : i32 {
    kTexDecoded = 0,
    kTexPack = 1,      // image of a texture pack
    kTexMenuLabel = 2, // menu lettering, drawn anew
    kTexFontSheet = 3, // font sheet, its glyphs drawn anew
};

struct GsTexCacheEntry {
    u64 tex0; // without the bits that load the palette
    u64 texa;
    u32 key; // of the content
    GsTexture handle;
    u32 lastFrame;
    i32 kind;
    i32 battleText;
    i32 gsWidth, gsHeight; // in the game's texels
    i32 width, height;     // of the uploaded image
    u64 bytes;
    i32 alphaMax;
    i32 packIndex; // image of a pack that was not ready yet, or -1
    i32 packAlpha;
    float avgColour[3]; // weighted by alpha, 0 to 1
};

extern i32 gsTexCount;
extern u64 sTextureBytes; // of all entries

// Set while textures of the model pass are fetched that a mod's look shades like a drawing.
extern i32 sToonWanted;

// The texture for TEX0 of a context (0 or 1); gsWhite when none can be made.
GsTexture texture_get(i32 context);

// The entry that texture_get answered with last, or null.
GsTexCacheEntry *TextureCache_Last();

// GS memory was replaced as a whole: the textures stay, but no draw may rely on having seen the memory before.
void TextureCache_MemoryReplaced();

// Destroys what was not used lately when the cache is above its budget; called before a display list.
void TextureCache_Trim();
