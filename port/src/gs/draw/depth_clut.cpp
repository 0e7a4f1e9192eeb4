/*
 * Turns a sprite that reads the depth buffer through a palette into one record for the back end.
 * drawDepthClut drops the effects that are left out, has paletteTexture find or make a texture of
 * the 256 colours, and appends the record unless it repeats the last one. The textures stay in
 * sCluts from frame to frame and are found by their colours. When a target, a texture or room for
 * the record is lacking, the sprite is simply not drawn.
 */
#include "gs/draw/depth_clut.h"

#include "core/fnv_hash.h"
#include "gs/chain.h"
#include "gs/draw/markers.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/draw/state.h"
#include "gs/draw/utilities.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "gs/texture/decode.h"

#include <cstdlib>
#include <cstring>

namespace {

constexpr u32 kColours = 256;
constexpr u32 kPaletteBytes = kColours * 4;

// Palettes that the game uses for effects which the renderer has its own passes for, or which can be switched off.
constexpr u32 kOutlinePalette = 16012;
constexpr u32 kSeeThroughPalette = 16020;

constexpr u32 kColourBits = 0xFFFFFF;

struct Clut {
    u32 hash;
    u32 lastFrame;
    GsTexture texture;
    u32 colours[kColours];
};
// An entry is in use while its texture is not 0. The hash only speeds up the search; the stored
// colours decide.
Clut sCluts[64];

bool isLeftOut(GsTex0 tex0, GsFrame frame)
{
    const bool isHaze = gsDepthByteIsFog && frame.mask != kColourBits;
    return (isHaze && gsFxOff & kEffectHaze) || tex0.clutBase == kOutlinePalette ||
           (tex0.clutBase == kSeeThroughPalette && gsFxOff & kEffectSeeThrough);
}

u32 readPalette(u32 base, u32 *colours)
{
    Texture_ReadPalette(base, kGsCt32, 8, colours);
    u32 hash = kFnv32Start;
    for (u32 i = 0; i < kColours; i++)
        hash = FnvHash_AddWord(hash, colours[i]);
    return hash;
}

// An empty entry, or the one that was not used for the longest time.
Clut *replaceable()
{
    Clut *oldest = &sCluts[0];
    for (Clut &clut : sCluts) {
        if (!clut.texture)
            return &clut;
        if (clut.lastFrame < oldest->lastFrame)
            oldest = &clut;
    }
    return oldest;
}

GsTexture makeTexture(const u32 *colours)
{
    const GsTexture texture = sBackend->tex_create(kColours, 1, 0, 1);
    if (!texture)
        return 0;
    void *pixels = std::malloc(kPaletteBytes);
    if (pixels)
        std::memcpy(pixels, colours, kPaletteBytes);
    // A texture that did not get its pixels is destroyed again, so the caller receives a filled
    // one or 0.
    if (pixels && sBackend->tex_upload(texture, 0, kColours, 1, 0, pixels, kPaletteBytes))
        return texture;
    sBackend->tex_destroy(texture);
    return 0;
}

GsTexture paletteTexture(u32 base)
{
    u32 colours[kColours];
    // Read anew for each sprite, because the game can write other colours to the same base. Equal
    // palettes at two bases share one texture.
    const u32 hash = readPalette(base, colours);
    for (Clut &clut : sCluts) {
        if (clut.texture && clut.hash == hash && std::memcmp(clut.colours, colours, kPaletteBytes) == 0) {
            // Marks the entry as used in this frame, which keeps it from being replaced before the
            // frame ends.
            clut.lastFrame = gGsFrame;
            return clut.texture;
        }
    }

    // If even the oldest entry was used in this frame, all 64 were, and the new palette gets no
    // texture.
    Clut *clut = replaceable();
    // Draws of this frame still need a palette that they were recorded with.
    if (sBackend->slots() < 1 || (clut->texture && clut->lastFrame == gGsFrame))
        return 0;
    if (clut->texture)
        sBackend->tex_destroy(clut->texture);
    // After a failure this is 0, so the entry counts as empty and can be taken again.
    clut->texture = makeTexture(colours);
    clut->hash = hash;
    clut->lastFrame = gGsFrame;
    std::memcpy(clut->colours, colours, kPaletteBytes);
    return clut->texture;
}

bool repeatsLast(const GsDraw &pass)
{
    if (!gsDrawCount)
        return false;
    // The records hold no vertices of the sprite, so several sprites with the same setup would
    // repeat one pass. Scissor, alphaRef and fix are not compared.
    const GsDraw &last = gsDraws[gsDrawCount - 1];
    return last.native == kDrawDepthClut && last.texture == pass.texture && last.target == pass.target &&
           last.pipeline == pass.pipeline && last.nativeArg == pass.nativeArg;
}

} // namespace

void drawDepthClut(i32 context)
{
    if (gsDrawCount >= kMaxDraws)
        return;
    const auto frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    const auto tex0 = std::bit_cast<GsTex0>(gGs.tex0[context]);
    const i32 target = GsDraw_TargetGet(frame.page, 0);
    if (target < 0 || isLeftOut(tex0, frame))
        return;

    GsDraw pass{};
    pass.texture = paletteTexture(tex0.clutBase);
    if (!pass.texture)
        return;
    pass.object = sPresentationObject;
    pass.native = kDrawDepthClut;
    pass.nativeArg = !gsDepthByteIsFog;
    pass.target = target;
    pass.pipeline = pipeline_get(context, kTriangles, kKeyProgramDepthClut, 0);
    pass.alphaRef = depthMaximum(context);
    // The GS counts 128 as one, so a fix of 64 becomes 0.5.
    pass.fix = static_cast<float>(std::bit_cast<GsAlpha>(gGs.alpha[context]).fix) / 128;
    scissorRect(context, gsScale, pass.scissor);
    if (!repeatsLast(pass))
        gsDraws[gsDrawCount++] = pass;
}
