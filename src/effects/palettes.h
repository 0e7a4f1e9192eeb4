// Palettes that light a texture: an entry of the first one is a normal, (r, g, b) - 128.
#pragma once

#include "core/math/types.h"
#include "sys/gfx/texture_set.h"

struct EftClut {
    static constexpr u32 kEntries = 256;

    TexColour entries[kEntries];
};

// Both add to what is there.
void EftGfx_LightClutDiffuse(EftClut *out, const EftClut *normals, const Vec4 *light, u32 r, u32 g, u32 b);
void EftGfx_LightClutSpecular(EftClut *out, const EftClut *normals, const Mtx *camera, const Mtx *surface,
                              const Vec4 *eye, Real strength);

void EftGfx_LerpClut(EftClut *out, const EftClut *a, const EftClut *b, Real t);
