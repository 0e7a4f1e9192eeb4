/*
 * Init resets the flare table together with its texture reference, while Clear empties the eight
 * flares and leaves the reference alone.
 */
#include "post/lens.h"

#include "core/math/types.h"
#include "core/ref.h"

struct TexSet;

struct GfxLens {
    struct Flare {
        Vec4 position;
        i32 counter; // 0 for none
    };

    Flare flares[8];
    Ref<TexSet> textures;
};

GfxLens gGfxLens;

void GfxLens_Init()
{
    gGfxLens = {};
}

void GfxLens_Clear()
{
    for (GfxLens::Flare &flare : gGfxLens.flares)
        flare = {};
}

void GfxLens_DrawFull() {}
