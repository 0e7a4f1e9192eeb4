/*
 * Fades four full-screen colours in and out, two under the scene and two over it. A start sets
 * both ends of a fade and its ramp, the update moves the ramps, and drawing mixes the colour from
 * the ramp's value. A fade out ends in kHasFadedOut, which still counts as on until a release
 * turns the tint off. Drawing the back also records the dark colour, so whoever asks for it gets
 * that of the last draw.
 */
#include "stages/filters/tint.h"

#include "battle/work.h"
#include "post/kit.h"
#include "stages/stage.h"
#include "sys/gfx/registers.h"
#include "sys/math/colour.h"
#include "sys/ramp.h"

#include <algorithm>
#include <iterator>

struct StgTint {
    enum State : i32 { kOff, kFadesIn, kFadesOut, kHasFadedOut };

    Vec4 from, to;
    Ramp ramp; // from 0 to 1
    i32 state;
};

StgTint gStgTint[4];
IVec4 gStgTintDarkColor;

namespace {

struct Colours {
    Vec4 clear, full;
};
// In the order of StgTintKind, since a tint's number is the index.
constexpr Colours kColours[] = {
    {{0.0_r, 0.0_r, 0.0_r, 0.0_r}, {0.0_r, 0.0_r, 0.0_r, 100.0_r}},
    {{255.0_r, 255.0_r, 255.0_r, 0.0_r}, {255.0_r, 255.0_r, 255.0_r, 128.0_r}},
    {{255.0_r, 255.0_r, 255.0_r, 0.0_r}, {255.0_r, 255.0_r, 255.0_r, 128.0_r}},
    {{0.0_r, 0.0_r, 0.0_r, 128.0_r}, {0.0_r, 0.0_r, 0.0_r, 0.0_r}}, // the black one is there until it fades "in"
};
static_assert(std::size(kColours) == std::size(gStgTint));

Colours coloursOf(i32 tint)
{
    // A stage can replace the dark pair alone: four bytes for the clear colour, then four for the
    // full one.
    const u8 *stage = BtlStage_GetTintColours();
    if (tint != kTintDark || !stage)
        return kColours[tint];
    return {Colour_FromBytes(stage), Colour_FromBytes(stage + 4)};
}

i32 checked(i32 tint)
{
    // A number out of range, such as -1 or 4, means the dark tint, so no index leaves the arrays.
    return tint >= 0 && tint < static_cast<i32>(std::size(gStgTint)) ? tint : i32{kTintDark};
}

Vec4 colourOf(const StgTint &tint)
{
    const auto mix = [&](Real from, Real to) { return from + tint.ramp.value * (to - from); };
    return {mix(tint.from.x, tint.to.x), mix(tint.from.y, tint.to.y), mix(tint.from.z, tint.to.z),
            mix(tint.from.w, tint.to.w)};
}

} // namespace

void StgTint_Init()
{
    std::ranges::fill(gStgTint, StgTint{});
    StgTint_Reset();
}

void StgTint_Reset()
{
    for (StgTint &tint : gStgTint) {
        tint.state = StgTint::kOff;
        Ramp_Stop(&tint.ramp);
    }
}

void StgTint_Start(i32 number, i32 fadesOut, Real seconds)
{
    number = checked(number);
    StgTint &tint = gStgTint[number];
    const i32 state = fadesOut ? StgTint::kFadesOut : StgTint::kFadesIn;
    // Repeating a start doesn't begin the fade again. A fade out needs a fade in before it: a tint
    // that is off or has faded out ignores it.
    if (tint.state == state || (fadesOut && tint.state != StgTint::kFadesIn))
        return;
    const Colours colours = coloursOf(number);
    // A turn in mid-fade goes on from the colour of that moment: white halfway in has alpha 64, so
    // its fade out runs from 64 to 0.
    tint.from = tint.state == StgTint::kOff ? colours.clear : colourOf(tint);
    tint.to = fadesOut ? colours.clear : colours.full;
    tint.state = state;
    Ramp_Start(&tint.ramp, seconds, 0.0_r, 1.0_r);
}

i32 StgTint_IsOn(i32 tint)
{
    return gStgTint[checked(tint)].state != StgTint::kOff;
}

void StgTint_GetDarkColor(IVec4 *out)
{
    *out = gStgTintDarkColor;
}

void StgTint_Update()
{
    const bool isPaused = gBattleWork.flags & BattleWork::kPaused;
    for (StgTint &tint : gStgTint) {
        if (tint.state == StgTint::kOff || (isPaused && &tint != &gStgTint[kTintFrontBlack]))
            continue;
        if (Ramp_Step(&tint.ramp) && tint.state == StgTint::kFadesOut) {
            tint.state = StgTint::kHasFadedOut;
            Ramp_Stop(&tint.ramp);
        }
    }
}

void StgTint_DrawBack()
{
    // Cleared first, so that the last frame's colour doesn't outlive the tint.
    gStgTintDarkColor = {};
    for (const i32 tint : {kTintDark, kTintWhite}) {
        if (!StgTint_IsOn(tint))
            continue;
        const Vec4 colour = colourOf(gStgTint[tint]);
        GfxPost_DrawTintRect(kGfxBlend, &colour);
        if (tint == kTintDark)
            gStgTintDarkColor = {i32(colour.x), i32(colour.y), i32(colour.z), i32(colour.w)};
    }
}

// Also when it is off: a picture that has gone black stays so until the next start.
void StgTint_DrawFront()
{
    constexpr Real kNothing = 0.001_r;
    for (const i32 tint : {kTintFrontBlack, kTintFrontWhite}) {
        const Vec4 colour = colourOf(gStgTint[tint]);
        if (colour.w > kNothing)
            GfxPost_DrawTintRect(kGfxBlend, &colour);
    }
}

void StgTint_Release()
{
    for (StgTint &tint : gStgTint) {
        if (tint.state == StgTint::kHasFadedOut)
            tint.state = StgTint::kOff;
    }
}
