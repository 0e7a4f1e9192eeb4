// The glow: the picture is cut out by its alpha, shrunk in steps, blurred, enlarged in steps and added to itself.
#include "post/kit.h"

#include "gs/placement/placement.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gif.h"

namespace {

// Origin and size are in whole pixels; the sixteenths that vertices need come in with
// GfxPostQuad_Set.
constexpr GfxRect whole(const GfxWorkBuffer &buffer)
{
    return {buffer.origin(), buffer.origin(), buffer.size, buffer.size};
}

// The window of the first of several stripes that fill a buffer.
constexpr GfxRect part(const GfxWorkBuffer &buffer, i32 stripes)
{
    // The size must divide by the stripes without a rest, or a strip at the right stays undrawn. A
    // size of 256 in 16 stripes gives 16 pixels each.
    return {buffer.origin(), buffer.origin(), buffer.size / stripes, buffer.size};
}

// Region clamping takes the last texel, not the size: a width of 256 gives 255. Reads past the
// edge then repeat the edge instead of taking in what lies beside the picture in memory.
constexpr u64 clampTo(i32 width, i32 height)
{
    return Gfx_ClampRegion(0, width - 1, 0, height - 1);
}

// Fills the buffer with black, so that what cutOut leaves out stays dark. It also sets the frame,
// offset, scissor, clamp and filter that cutOut draws with and doesn't set itself, so it must come
// first.
void clearWork256(u64 **out)
{
    // COLCLAMP 1 makes sums stop at 255 instead of wrapping round, which the adding at the end
    // relies on. FBA 0 lets alpha be written as it is, without its top bit forced on.
    Gif_PutRegisters(out, false,
                     {
                         {kGsColclamp, 1},
                         {kGsFba_1, 0},
                         {kGsFba_2, 0},
                         {kGsFrame_1, kWork256.frame()},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsXyoffset_1, kWork256.offset()},
                         {kGsScissor_1, kWork256.scissor()},
                         {kGsClamp_1, clampTo(kScreenWidth, kScreenHeight)},
                         {kGsAlpha_1, kGfxReplace},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsPrim, kGfxPlainSprite},
                         {kGsRgbaq, Gif_Rgbaq(0x80000000)},
                     });
    // Vertices count in sixteenths of a pixel, and one sprite reaches from corner to corner.
    constexpr u32 kFrom = kWork256.origin() * 16, kTo = kFrom + kWork256.size * 16;
    Gif_PutListTag(out, false, 1, {kGsXyz2, kGsXyz2});
    *(*out)++ = Gif_Xyz2(kFrom, kFrom);
    *(*out)++ = Gif_Xyz2(kTo, kTo);
}

// Blends the frame over the black by the frame's own alpha: where that is 0, nothing gets into the
// glow. The 16 stripes of 32 texels take in 512 across.
void cutOut(u64 **out, u32 colour)
{
    // The frame was drawn into a moment ago and is now a texture, hence the flush before it is
    // read.
    Gif_PutRegisters(out, false,
                     {
                         {kGsTexflush, 0},
                         {kGsTex0_1, GfxPost_FrameTexture()},
                         {kGsAlpha_1, kGfxBlend},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(colour)},
                     });
    GfxPost_PutStripes(out, false, {.count = 16, .texels = {0, 0, 32, kScreenHeight}, .pixels = part(kWork256, 16)});
}

// Goes down in two steps, each reading the buffer that the step before has just drawn, so each
// flushes the texture cache first. The first step sets no blend mode or depth test and goes on
// with those of cutOut.
void shrink(u64 **out)
{
    Gif_PutRegisters(out, false,
                     {
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsFrame_1, kWork128.frame()},
                         {kGsXyoffset_1, kWork128.offset()},
                         {kGsScissor_1, kWork128.scissor()},
                         {kGsClamp_1, clampTo(256, 256)},
                         {kGsTexflush, 0},
                         {kGsTex0_1, GfxPost_Texture(kWork256, false)},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    // Eight stripes of 32 texels take in 256 across.
    GfxPost_PutStripes(out, false, {.count = 8, .texels = {0, 0, 32, 256}, .pixels = part(kWork128, 8)});
    Gif_PutRegisters(out, false,
                     {
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsFrame_1, kWork64a.frame()},
                         {kGsXyoffset_1, kWork64a.offset()},
                         {kGsScissor_1, kWork64a.scissor()},
                         {kGsClamp_1, clampTo(128, 128)},
                         {kGsAlpha_1, kGfxBlend},
                         {kGsTexflush, 0},
                         {kGsTex0_1, GfxPost_Texture(kWork128, false)},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    // Both draws cover the same pixels, the second read one texel further right and down, from 1
    // to 129. The clamp set above holds what goes past 127 at the edge.
    for (const i32 from : {0, 1})
        GfxPost_PutStripes(out, false, {.count = 1, .texels = {from, from, 128, 128}, .pixels = whole(kWork64a)});
}

// Both drawing contexts are used, so that a pass needs no more than its sprite: the second draws from the first of the
// two small buffers into the other, the first draws back. Each moves the picture by a texel.
void blur(u64 **out, i32 passes)
{
    // The textures are crossed: each context reads the buffer that the other draws into. The first
    // context's frame, offset and scissor aren't set here, since shrink has left them on kWork64a.
    Gif_PutRegisters(out, false,
                     {
                         {kGsFrame_2, kWork64b.frame()},
                         {kGsZbuf_2, kGfxKeepDepth},
                         {kGsScissor_2, kWork64b.scissor()},
                         {kGsXyoffset_2, kWork64b.offset()},
                         {kGsAlpha_2, kGfxReplace},
                         {kGsTex0_1, GfxPost_Texture(kWork64b, false)},
                         {kGsTex0_2, GfxPost_Texture(kWork64a, false)},
                         {kGsClamp_1, clampTo(64, 64)},
                         {kGsClamp_2, clampTo(64, 64)},
                         {kGsTex1_2, kGfxBilinear},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsAlpha_1, kGfxReplace},
                         {kGsAlpha_2, kGfxReplace},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsTest_2, kGfxDrawAlways},
                     });
    // Bit 9 of PRIM chooses the second set of registers.
    constexpr u64 kSecondContext = 0x200;
    // Rounded up to whole pairs: 5 passes become 6, 10 stay 10. At least one pass must be asked
    // for, as nothing else fills kWork64b, from which enlarge reads.
    for (i32 pass = 0; pass < (passes + 1) / 2 * 2; pass++) {
        // This is the texel offset too, 1 on the way there and 0 on the way back. Texel centres
        // lie at a half, so the bilinear filter mixes neighbours on one side, then on the other,
        // and the picture doesn't wander off.
        const bool there = pass % 2 == 0;
        Gif_PutRegisters(out, false,
                         {{kGsPrim, kGfxBlendSprite | (there ? kSecondContext : 0)}, {kGsRgbaq, Gif_Rgbaq(kGfxPlain)}});
        // The window is kWork64a's in both directions, so kWork64b must have the same origin and
        // size.
        GfxPost_PutStripes(out, false, {.count = 1, .texels = {there, there, 64, 64}, .pixels = whole(kWork64a)});
    }
}

// Goes up again through the two larger buffers, whose earlier contents are no longer needed. The
// colour goes on the first step's sprite alone; if the second had it too, it would count twice.
void enlarge(u64 **out, u32 colour)
{
    // No texture is named: TEX0_1 still holds kWork64b from blur, so a change to the registers
    // there changes what is read here.
    Gif_PutRegisters(out, false,
                     {
                         {kGsFrame_1, kWork128.frame()},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsXyoffset_1, kWork128.offset()},
                         {kGsScissor_1, kWork128.scissor()},
                         {kGsClamp_1, clampTo(64, 64)},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsAlpha_1, kGfxReplace},
                         {kGsRgbaq, Gif_Rgbaq(colour)},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsPrim, kGfxBlendSprite},
                     });
    // With two pixels to a texel, the first pixel's centre lies a quarter of a texel in, which is
    // half of kHalfTexel.
    GfxPost_PutStripes(out, false,
                       {.count = 1, .texels = {0, 0, 64, 64}, .pixels = whole(kWork128), .shift = kHalfTexel / 2});
    Gif_PutRegisters(out, false,
                     {
                         {kGsFrame_1, kWork256.frame()},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsXyoffset_1, kWork256.offset()},
                         {kGsScissor_1, kWork256.scissor()},
                         {kGsClamp_1, clampTo(128, 128)},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsAlpha_1, kGfxReplace},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsTexflush, 0},
                         {kGsTex0_1, GfxPost_Texture(kWork128, false)},
                     });
    GfxPost_PutStripes(out, false,
                       {.count = 4, .texels = {0, 0, 32, 128}, .pixels = part(kWork256, 4), .shift = kHalfTexel});
}

void addToPicture(u64 **out)
{
    // The fixed factor in the upper half of ALPHA is 128, which the GS counts as 1, so the glow is
    // added in full whatever its alpha.
    Gif_PutRegisters(out, false,
                     {
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                         {kGsFrame_1, Gfx_FrameRegister()},
                         {kGsXyoffset_1, kGfxScreenOffset},
                         {kGsScissor_1, kGfxScreenScissor},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsClamp_1, clampTo(256, 256)},
                         {kGsTex0_1, GfxPost_Texture(kWork256, false)},
                         {kGsTexflush, 0},
                         {kGsAlpha_1, 128ull << 32 | kGfxAddFixed},
                         {kGsPrim, kGfxBlendSprite},
                     });
    // Each stripe turns 32 texels into 64 pixels, so the eight cover 512 across.
    GfxPost_PutStripes(out, false,
                       {.count = 8,
                        .texels = {0, 0, 32, 256},
                        .pixels = {kScreenLeft, kScreenTop, 64, kScreenHeight},
                        .shift = kHalfTexel});
    // Sets the depth test and the clamp for the drawing that follows. This is the only list with
    // the end flag; one set earlier would close the packet before the glow is done.
    Gif_PutRegisters(out, true,
                     {
                         {kGsFrame_1, Gfx_FrameRegister()},
                         {kGsXyoffset_1, kGfxScreenOffset},
                         {kGsScissor_1, kGfxScreenScissor},
                         {kGsTest_1, kGfxDrawNearer},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsClamp_1, 0},
                     });
}

} // namespace

// The picture's alpha must be in place before the call, as it decides what glows. The steps can't
// change places: each reads the buffer that the one before has filled and builds on registers it
// left. They share one packet and move the same cursor on.
void GfxPost_DrawGlow(i32 passes, u32 copyColour, u32 addColour)
{
    Port_GsMarker(kMarkerGlowBegin);
    Gfx_AddDefaultEnv();
    u64 *out = Dma_BeginDirect();
    clearWork256(&out);
    cutOut(&out, copyColour);
    shrink(&out);
    blur(&out, passes);
    enlarge(&out, addColour);
    addToPicture(&out);
    Dma_EndDirect(out);
    Port_GsMarker(kMarkerGlowEnd);
}
