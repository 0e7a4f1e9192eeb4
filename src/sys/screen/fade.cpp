/*
 * Blends each slot from one colour to another and draws the result as a sprite over the whole
 * screen. Starting a fade stores both ends and their difference and sets a ramp going from 0 to 1;
 * each update then turns the ramp's value into a colour. The state holds the direction plus an
 * ended bit, and updating, drawing and the test for the end all go by it.
 */
#include "sys/screen/fade.h"

#include "sys/disc_table.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "sys/math/vector.h"

#include <cstring>

FadeSlot gFade[3];

// A fade in direction d starts at entry 2 * slot + d and ends at the slot's other one, so slot 1
// in direction 1 runs from entry 3 to entry 2.
DISC_TABLE Vec4 gFadeColors[6];

namespace {

constexpr i32 kIdle = 0;

Real mix(Real delta, Real value, Real from)
{
    return delta * value + from;
}

u32 toByte(Real channel)
{
    return static_cast<u32>(channel) & 0xFF;
}

} // namespace

void Fade_Init()
{
    std::memset(static_cast<void *>(&gFade[0]), 0, sizeof gFade[0]);
    Fade_ResetAll();
}

void Fade_ResetAll()
{
    for (i32 slot = 0; slot < 3; slot++)
        Fade_Reset(slot);
}

void Fade_Reset(i32 slot)
{
    gFade[slot].state = kIdle;
    Ramp_Stop(&gFade[slot].ramp);
}

static void start(i32 slot, i32 direction, const Vec4 &from, Real seconds)
{
    FadeSlot *fade = &gFade[slot];
    fade->state = direction + 1;
    fade->from = from;
    fade->to = gFadeColors[2 * slot + 1 - direction];
    Vec4_Sub(&fade->delta, &fade->to, &fade->from);
    Ramp_Start(&fade->ramp, seconds, 0.0_r, 1.0_r);
    // Sets the colour at once, so that a draw before the next update doesn't show the last fade's.
    FadeSlot_Update(fade);
}

void Fade_Start(i32 slot, i32 direction, Real seconds)
{
    start(slot, direction, gFadeColors[2 * slot + direction], seconds);
}

void Fade_GoOn(i32 slot, i32 direction, Real seconds)
{
    // The slot's own colour goes in by reference; start copies it before its update overwrites it.
    start(slot, direction, gFade[slot].state == kIdle ? gFadeColors[2 * slot] : gFade[slot].color, seconds);
}

i32 Fade_IsDone(i32 slot)
{
    const i32 state = gFade[slot].state;
    return state == kIdle || state & FadeSlot::kEnded;
}

void Fade_UpdateAll()
{
    for (FadeSlot &slot : gFade)
        FadeSlot_Update(&slot);
}

void Fade_DrawScreen()
{
    for (i32 slot = 0; slot < 2; slot++) {
        if (gFade[slot].state != kIdle)
            Fade_DrawRect(&gFade[slot]);
    }
}

void Fade_DrawSlot2()
{
    if (gFade[2].state != kIdle)
        Fade_DrawRect(&gFade[2]);
}

void FadeSlot_Update(FadeSlot *slot)
{
    if (slot->state == kIdle)
        return;
    const Real value = slot->ramp.value;
    slot->color = {mix(slot->delta.x, value, slot->from.x), mix(slot->delta.y, value, slot->from.y),
                   mix(slot->delta.z, value, slot->from.z), mix(slot->delta.w, value, slot->from.w)};
    // The colour above is from before this step, so the ramp's last value reaches it one update
    // after the ended bit is set.
    if (!(slot->state & FadeSlot::kEnded)) {
        if (Ramp_Step(&slot->ramp))
            slot->state |= FadeSlot::kEnded;
        return;
    }
    // A fade that ends transparent takes itself away; one that ends in a colour stays.
    if (static_cast<i32>(slot->color.w) == 0) {
        slot->state = kIdle;
        Ramp_Stop(&slot->ramp);
    }
}

void Fade_DrawRect(const FadeSlot *slot)
{
    const Vec4 &color = slot->color;
    // Red lies in the lowest byte and alpha in the highest: 0, 0, 0, 128 gives 0x80000000.
    const u32 rgba = toByte(color.x) | toByte(color.y) << 8 | toByte(color.z) << 16 | toByte(color.w) << 24;
    u64 *out = Dma_BeginDirect();
    Gfx_PutDefaultEnv(&out);
    Gif_PutRegisters(&out, false,
                     {{kGsTest_1, kGfxDrawAlways},
                      {kGsZbuf_1, kGfxKeepDepth},
                      {kGsPrim, kGfxPlainSprite},
                      {kGsRgbaq, Gif_Rgbaq(rgba)}});
    Gfx_PutScreen(&out, true);
    Dma_EndDirect(out);
}
