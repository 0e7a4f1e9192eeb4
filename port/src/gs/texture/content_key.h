// What a texture in GS memory is told apart by: its registers, and hashes of the memory behind it.
#pragma once

#include "gs/registers.h"
#include "platform/types.h"

struct GsTexRequest {
    u64 word; // TEX0 without the bits that load the palette
    GsTex0 tex0;
    i32 width, height; // 1024 at most
    i32 bits;          // of a texel
    bool paletted;
    bool brazilian;  // a menu picture that the Brazilian data may replace
    bool sharedFont; // lettering that the profile picker shows in its own font
    i32 rasterScale; // for lettering that is drawn anew
    i32 shading;     // strength of a mod's look, 0 when it doesn't apply
    u32 key;
};

// Valid until the next call. Options that change the key, like a font, count from the next frame on.
const GsTexRequest &ContentKey_Describe(i32 context);

// After a rollback, generations of pages may stand for other contents than before.
void ContentKey_Forget();
