/*
 * Covers the screen with one blended sprite whose alpha follows a level between clear and opaque.
 * A start call sets colour, direction and step, ColorFade_Update moves the level once per call,
 * and ColorFade_Draw shows it. The done states last until the next start.
 */
#include "sys/screen/color_fade.h"

#include "menus/voice.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"

#include <algorithm>

namespace {

constexpr i32 kOpaque = 128;

enum FadeState : u32 {
    kFadingIn = 1,
    kFadingOut = 2,
    kInDone = 4,
    kOutDone = 8,
};

struct ColorFade {
    u32 state;
    u8 r, g, b, a;
    i32 level;
    i32 step;
};
static_assert(sizeof(ColorFade) == 16);

ColorFade gColorFade;

} // namespace

// `frames` must be 1 to 128, since 0 divides by zero and more gives a step of 0. With 30 the step
// is 4: the level reaches 0 after 32 updates, and the 33rd reports the end.
void ColorFade_StartIn(u8 r, u8 g, u8 b, i32 frames)
{
    gColorFade = {kFadingIn, r, g, b, 0, kOpaque, kOpaque / frames};
    LipSync_Clear();
}

void ColorFade_StartOut(u8 r, u8 g, u8 b, i32 frames)
{
    gColorFade = {kFadingOut, r, g, b, 0, 0, kOpaque / frames};
}

void ColorFade_Update()
{
    ColorFade &fade = gColorFade;
    if (fade.state & kFadingIn) {
        if (fade.level <= 0)
            fade.state = kInDone;
        else
            fade.level -= fade.step;
    } else if (fade.state & kFadingOut) {
        // The level runs one step past opaque, to 132 for a step of 4, before the state turns to
        // done; drawing clamps it to 128.
        if (fade.level < fade.step + kOpaque)
            fade.level += fade.step;
        else
            fade.state = kOutDone;
    }
}

void ColorFade_Draw()
{
    ColorFade &fade = gColorFade;
    fade.a = static_cast<u8>(std::clamp(fade.level, 0, kOpaque));
    if (fade.level <= 0)
        return;
    Gfx_AddDefaultEnv();
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true, {{kGsAlpha_1, kGfxBlend}, {kGsTest_1, kGfxDrawAlways}});
    // The four words below must keep the order of the registers named here.
    Gif_PutListTag(&out, true, 1, {kGsPrim, kGsRgbaq, kGsXyz2, kGsXyz2});
    *out++ = kGfxPlainSprite;
    *out++ = static_cast<u32>(fade.r | fade.g << 8 | fade.b << 16 | fade.a << 24);
    *out++ = Gif_Xyz2(kScreenX, kScreenY);
    *out++ = Gif_Xyz2(kScreenX + kScreenWidth * 16, kScreenY + kScreenHeight * 16);
    Dma_EndDirect(out);
}

i32 ColorFade_IsFadingIn()
{
    return (gColorFade.state & kFadingIn) != 0;
}

i32 ColorFade_IsFadingOut()
{
    return (gColorFade.state & kFadingOut) != 0;
}

i32 ColorFade_IsInDone()
{
    return (gColorFade.state & kInDone) != 0;
}

i32 ColorFade_IsOutDone()
{
    return (gColorFade.state & kOutDone) != 0;
}
