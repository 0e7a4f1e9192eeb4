/*
 * Queues GS register writes that turn the frame's alpha into a stencil. One drawing context writes
 * stamps into the alpha, and the other draws only where the test on them passes, or adds light by
 * their strength. Registers ending in _1 belong to context 0 and those in _2 to context 1. Each
 * Begin needs its End, which returns to the state of HudGfx_SetEnv.
 */
#include "hud/passes.h"

#include "hud/sprites.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"

namespace {

// TEST: by the frame's alpha, which a stamp raises to 128 and more, and by the alpha of what is drawn.
constexpr u64 kOutsideStamps = kGfxDrawAlways | 1 << 14;
// Bit 14 turns on the test of the frame's top alpha bit, and bit 15 asks for it to be set; with
// bit 14 alone it must be clear.
constexpr u64 kInsideStamps = kGfxDrawAlways | 3 << 14;
constexpr u64 kWhatIsVisible = kGfxDrawAlways | 0xF;
// Passes alpha 127 and more: 0x7F is the reference, and the low bits choose greater or equal.
constexpr u64 kWhatIsSolid = kGfxDrawAlways | 0x7FB;
constexpr u64 kWhatIsThere = kGfxDrawAlways | 0x301B;

// ALPHA: source * the frame's alpha + frame.
constexpr u64 kAddByStamp = 0x58;

} // namespace

// Both contexts start alike. COLCLAMP 1 makes added light stop at full brightness, where it would
// otherwise wrap round to dark.
void HudGfx_SetEnv()
{
    Dma_AddRegisters({{kGsFrame_1, Gfx_FrameRegister()},
                      {kGsFrame_2, Gfx_FrameRegister()},
                      {kGsZbuf_1, kGfxKeepDepth},
                      {kGsZbuf_2, kGfxKeepDepth},
                      {kGsXyoffset_1, kGfxScreenOffset},
                      {kGsXyoffset_2, kGfxScreenOffset},
                      {kGsScissor_1, kGfxScreenScissor},
                      {kGsScissor_2, kGfxScreenScissor},
                      {kGsAlpha_1, kGfxBlend},
                      {kGsAlpha_2, kGfxBlend},
                      {kGsTest_1, kGfxDrawAlways},
                      {kGsTest_2, kGfxDrawAlways},
                      {kGsTex1_1, kGfxBilinear},
                      {kGsTex1_2, kGfxBilinear},
                      {kGsFba_1, 0},
                      {kGsFba_2, 0},
                      {kGsClamp_1, 0},
                      {kGsClamp_2, 0},
                      {kGsColclamp, 1},
                      {kGsPrmodecont, 1}});
}

void HudGfx_ClearAlpha()
{
    u64 *out = Dma_BeginDirect();
    // Depth writes are on for this one screen only; the second packet turns them off again for the
    // sprites that follow.
    Gif_PutRegisters(&out, false, {{kGsRgbaq, Gif_Rgbaq(0)}, {kGsZbuf_1, kGfxWriteDepth}, {kGsPrim, kGfxPlainSprite}});
    Gfx_PutScreen(&out, true);
    Gif_PutRegisters(&out, false, {{kGsRgbaq, Gif_Rgbaq(kGfxPlain)}, {kGsZbuf_1, kGfxKeepDepth}});
    Dma_EndDirect(out);
}

// FBA sets the top alpha bit in whatever context 1 writes, so even a cover pixel of alpha 1
// becomes a stamp.
void HudGauge_GsBeginMask()
{
    Dma_AddRegisters({{kGsTest_1, kOutsideStamps},
                      {kGsFrame_2, Gfx_FrameRegister(kGfxAlphaOnly)},
                      {kGsFba_2, 1},
                      {kGsTest_2, kWhatIsVisible}});
}

void HudGauge_GsEndMask()
{
    Dma_AddRegisters(
        {{kGsTest_1, kGfxDrawAlways}, {kGsFrame_2, Gfx_FrameRegister()}, {kGsFba_2, 0}, {kGsTest_2, kGfxDrawAlways}});
}

// FBA_2 keeps the stamps alive under the light; without it, a layer of low alpha would clear them
// for the next one.
void HudGauge_GsBeginGlow()
{
    Dma_AddRegisters({{kGsAlpha_2, kGfxAdd},
                      {kGsTest_2, kInsideStamps},
                      {kGsTest_1, kWhatIsSolid},
                      {kGsFrame_1, Gfx_FrameRegister(kGfxAlphaOnly)},
                      {kGsFba_1, 1},
                      {kGsFba_2, 1}});
}

void HudGauge_GsEndGlow()
{
    Dma_AddRegisters({{kGsFrame_2, Gfx_FrameRegister()},
                      {kGsAlpha_2, kGfxBlend},
                      {kGsFrame_1, Gfx_FrameRegister()},
                      {kGsFba_1, 0},
                      {kGsFba_2, 0},
                      {kGsTest_2, kGfxDrawAlways},
                      {kGsTest_1, kGfxDrawAlways}});
}

// Context 0 has no alpha test here, so the whole rectangle of the mask stamps.
void HudNotice_GsBeginMask()
{
    Dma_AddRegisters({{kGsFba_1, 1}, {kGsFrame_1, Gfx_FrameRegister(kGfxAlphaOnly)}, {kGsTest_2, kInsideStamps}});
}

void HudNotice_GsEndMask()
{
    Dma_AddRegisters({{kGsFba_1, 0}, {kGsFrame_1, Gfx_FrameRegister()}, {kGsTest_2, kGfxDrawAlways}});
}

// The letters' own alpha is stored without FBA, so the light is graded: 64 adds half of it, 128
// all. Context 1 writes only colours, or it would overwrite that alpha.
void HudNotice_GsBeginAddAlpha()
{
    Dma_AddRegisters({{kGsTest_1, kWhatIsThere},
                      {kGsFrame_1, Gfx_FrameRegister(kGfxAlphaOnly)},
                      {kGsFrame_2, Gfx_FrameRegister(kGfxColourOnly)},
                      {kGsAlpha_2, kAddByStamp}});
}

void HudNotice_GsEndAddAlpha()
{
    Dma_AddRegisters({{kGsTest_1, kGfxDrawAlways},
                      {kGsFrame_1, Gfx_FrameRegister()},
                      {kGsFrame_2, Gfx_FrameRegister()},
                      {kGsAlpha_2, kGfxBlend}});
}

// The alpha is cleared first, as old stamps would leave holes in the picture. The cover must come
// before the picture, which is tested against its stamps.
void HudGfx_DrawCovered(const HudSprite *picture, const HudSprite *cover, const TexSet *set)
{
    HudSprite_DrawAlphaClear(picture);
    HudGfx_CallBegin(HudGauge_GsBeginMask);
    HudSprite_Draw(cover, set, kHudStamp);
    HudSprite_Draw(picture, set, kHudPaint);
    HudGfx_CallEnd(HudGauge_GsEndMask);
}
