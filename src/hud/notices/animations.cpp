/*
 * Shapes the sprites for each frame of a banner and holds the tables that chain these animations.
 * HudNotice_Update passes a step's ramp value to the step's function, which works from that value
 * or, through follow(), from the last few. A step's from and to give the direction, so one
 * function can serve for coming and going: openLine opens with 0 to 1 and closes with 1 to 0. What
 * setMask does shows only in notices with isMasked.
 */
#include "hud/notices/animations.h"

#include "core/math/library.h"
#include "hud/notices/record.h"
#include "sys/math/angles.h"
#include "sys/math/trigonometry.h"

#include <algorithm>

namespace {

constexpr i32 kWidth = 512, kLineHeight = 4;
constexpr Real kFull = 128.0_r;

// Bends a straight ramp so that it moves slowly near 0 and fast near 1: 0.5 gives 0.125.
Real cube(Real value)
{
    return Port_powf(value, 3.0_r);
}

void setMask(i32 width, i32 height)
{
    HudSprite *mask = HudNotice_GetSprite(kMask);
    HudSprite_SetRect(mask, 0, width, 0, height);
    HudSprite_Center(mask);
}

void fade(HudSprite *sprite, Real alpha, Real size)
{
    HudSprite_Scale(sprite, size, size);
    HudSprite_SetColor(sprite, 128, 128, 128, i32(alpha));
}

// A line grows over the screen, and opens while it turns.
void growLine(Real v)
{
    setMask(i32(v * 480.0_r + 32.0_r), kLineHeight);
}

// Ends 128 high after half a turn, where a centred rectangle looks level again.
void turnOpen(Real v)
{
    setMask(kWidth, i32(v * 124.0_r + 4.0_r));
    gHudNotice->maskRot = v * -kPi;
}

Real sizeOfBurst(Real v)
{
    return (1.0_r - cube(v)) * 0.5_r + 1.0_r;
}

// Echoes fly apart while v falls to 0, and come together while it rises.
void burst(Real v)
{
    struct Offset {
        i32 x, y;
    };
    constexpr Offset kOffsets[kNoticeEchoes] = {{40, -70},  {190, -40}, {190, 40}, {90, 90},   {-109, -61}, {-160, -20},
                                                {-210, 10}, {-170, 60}, {30, -60}, {160, -30}, {-150, 30},  {-100, 60}};
    const Real together = cube(v), apart = 1.0_r - together;
    fade(HudNotice_PlaceBanner(kBanner), together * kFull, sizeOfBurst(v));
    for (i32 i = 0; i < kNoticeEchoes; i++) {
        HudSprite *echo = HudNotice_PlaceBanner(kEcho + i);
        HudSprite_Move(echo, i32(apart * Real(kOffsets[i].x)), i32(apart * Real(kOffsets[i].y)));
        // Runs from 0 to 5 and back to 0 over the twelve echoes. Each unit holds an echo's alpha
        // back by 1/30 of the ramp: with v = 0.5 and late = 3, near is 0.4 and the alpha 4.
        const i32 late = i < kNoticeEchoes / 2 ? i : kNoticeEchoes - 1 - i;
        const Real near = std::clamp(v + Real(late) / -30.0_r, 0.0_r, 1.0_r);
        HudSprite_SetColor(echo, 128, 128, 128, i32(cube(near) * 64.0_r));
        // At 1 the copies lie exactly on the banner, so they are hidden.
        HudSprite_Show(echo, v != 1.0_r);
    }
}

// Together with the mask that has opened around the banner.
void burstInMask(Real v)
{
    const Real size = sizeOfBurst(v);
    burst(v);
    setMask(kWidth, kNoticeHeight);
    // The mask grows by the banner's factor, so that its edge doesn't cut into the letters as they
    // swell.
    HudSprite_Scale(HudNotice_GetSprite(kMask), size, size);
}

void closeMask(Real v)
{
    setMask(kWidth, i32(v * 64.0_r));
}

// The banner follows a value, and its echoes do the same some frames later.
void follow(Real value, i32 echoes, void (*look)(HudSprite *sprite, Real value, bool isEcho))
{
    Real *history = gHudNotice->history;
    // Makes history[i] the value of i frames ago. It copies from the back because the ranges
    // overlap, and with 8 places there may be 7 echoes at most.
    std::copy_backward(history, history + echoes, history + echoes + 1);
    history[0] = value;
    look(HudNotice_PlaceBanner(kBanner), value, false);
    for (i32 i = 1; i <= echoes; i++) {
        HudSprite *echo = HudNotice_PlaceBanner(kEcho + i - 1);
        look(echo, history[i], true);
        HudSprite_Show(echo, history[i] != value);
    }
    // Falls to 0 once the last echo repeats the banner's value; a step with waitsForEchoes is held
    // until then.
    gHudNotice->lag = history[echoes] != value;
}

// Uses the ramp's value of the frame before, not its argument. Over the first two steps of kPulse,
// 0 to 0.5 and 0.5 to 1, the sine rises to 1 and falls back, so the size goes from 1 to 1.4 and
// back to 1.
void swell(Real)
{
    constexpr i32 kEchoes = 3;
    follow(Mathf_Sin(gHudNotice->before * kPi), kEchoes, [](HudSprite *sprite, Real value, bool isEcho) {
        const Real alpha = std::clamp(gHudNotice->before * 256.0_r, 0.0_r, isEcho ? 48.0_r : kFull);
        fade(sprite, alpha, value * 0.4_r + 1.0_r);
    });
}

// Runs from 1 to 0: the size falls from 2 to 1 while the alpha rises to 128. Seven echoes use up
// the whole history.
void shrinkIntoPlace(Real v)
{
    constexpr i32 kEchoes = 7;
    follow(v, kEchoes, [](HudSprite *sprite, Real value, bool) {
        const Real there = cube(1.0_r - value);
        fade(sprite, there * kFull, (1.0_r - there) + 1.0_r);
    });
}

void growAway(Real v)
{
    const Real there = cube(v);
    fade(HudNotice_PlaceBanner(kBanner), there * kFull, (1.0_r - there) * 0.3_r + 1.0_r);
}

// A line slides in, opens, and later closes and slides out.
void slideLineIn(Real v)
{
    setMask(kWidth, kLineHeight);
    HudSprite_Move(HudNotice_GetSprite(kMask), i32((1.0_r - v) * Real(-kWidth)), 0);
}

void openLine(Real v)
{
    setMask(kWidth, i32(v * 60.0_r + 4.0_r));
}

void slideLineOut(Real v)
{
    setMask(kWidth, kLineHeight);
    HudSprite_Move(HudNotice_GetSprite(kMask), i32(v * Real(kWidth)), 0);
}

// Borrows the first echo's slot, which is drawn outside the mask, while the banner itself stays in
// place.
void growEcho(Real v)
{
    const Real there = cube(v);
    fade(HudNotice_PlaceBanner(kEcho), there * kFull, (1.0_r - there) + 1.0_r);
}

void spinIn(Real v)
{
    const Real away = cube(v);
    Real angle = away * 1.5_r * kTwoPi;
    // Brings the one and a half turns down to pi at most: 3 pi becomes pi. The angle isn't
    // negative here, so one direction is enough.
    while (angle > kPi)
        angle -= kTwoPi;
    HudNode_SetRot(&gHudNotice->nodes[kBannerNode], angle);
    fade(HudNotice_PlaceBanner(kBanner), (1.0_r - away) * kFull, away + 1.0_r);
}

void growOut(Real v)
{
    const Real there = cube(v);
    fade(HudNotice_PlaceBanner(kBanner), there * kFull, 2.0_r - there);
}

void placeAbove(Real away)
{
    HudSprite *banner = HudNotice_PlaceBanner(kBanner);
    HudSprite_Move(banner, 0, i32(away * -100.0_r));
    HudSprite_SetColor(banner, 128, 128, 128, i32((1.0_r - away) * kFull));
}

void drop(Real v)
{
    placeAbove(Mathf_Sin(v * kHalfPi));
}

// Rises by 10 pixels at v = 0.5, with the alpha down to 115, and comes back.
void bounce(Real v)
{
    placeAbove(Mathf_Sin(v * kPi) * 0.1_r);
}

// From the size that it has already.
void shrinkOn(Real v)
{
    // Works on the sprite as the last step left it, where HudNotice_PlaceBanner would set it up
    // anew.
    const Real there = cube(v);
    fade(HudNotice_GetSprite(kBanner), there * kFull, there * 0.5_r + 0.5_r);
}

constexpr HudNoticeStep kReady[] = {
    {0.2_r, 0.0_r, 1.0_r, growLine},
    {0.36_r, 0.0_r, 1.0_r, turnOpen},
    {1.1_r, 1.0_r, 0.0_r, nullptr},
    {0.43_r, 1.0_r, 0.0_r, burstInMask},
};
// The banner stands still in the steps with a light, which HudNotice_Update moves. A leaving light
// must run from 1 to 0, since both its place and its strength follow the ramp.
constexpr HudNoticeStep kFight[] = {
    {0.43_r, 0.0_r, 1.0_r, burst},
    {0.4_r, 0.0_r, 1.0_r, nullptr, kLightEnters},
    {0.45_r, 0.0_r, 1.0_r, nullptr, kLightShakes},
    {0.2_r, 1.0_r, 0.0_r, nullptr, kLightLeaves},
    {0.2_r, 1.0_r, 0.0_r, closeMask},
};
constexpr HudNoticeStep kPulse[] = {
    {0.15_r, 0.0_r, 0.5_r, swell},
    {0.4_r, 0.5_r, 1.0_r, swell, kNoLight, true},
    {0.2_r, 0.0_r, 1.0_r, nullptr, kLightEnters},
    {0.55_r, 0.0_r, 1.0_r, nullptr, kLightShakes},
    {0.4_r, 1.0_r, 0.0_r, nullptr, kLightLeaves},
    {0.2_r, 1.0_r, 0.0_r, closeMask},
};
constexpr HudNoticeStep kBand[] = {
    {0.24_r, 0.0_r, 1.0_r, slideLineIn},  {0.24_r, 0.0_r, 1.0_r, openLine}, {0.25_r, 0.0_r, 1.0_r, nullptr},
    {0.64_r, 1.0_r, 0.0_r, growEcho},     {0.6_r, 1.0_r, 0.0_r, nullptr},   {0.24_r, 1.0_r, 0.0_r, openLine},
    {0.24_r, 0.0_r, 1.0_r, slideLineOut},
};
constexpr HudNoticeStep kSpin[] = {
    {0.83_r, 1.0_r, 0.0_r, spinIn},
    {1.0_r, 0.0_r, 1.0_r, nullptr},
    {0.23_r, 1.0_r, 0.0_r, growOut},
};
constexpr HudNoticeStep kWin[] = {
    {0.93_r, 1.0_r, 0.0_r, shrinkIntoPlace, kNoLight, true},
    {0.35_r, 0.0_r, 1.0_r, nullptr, kLightEnters},
    {0.8_r, 1.0_r, 0.0_r, nullptr, kLightShakes},
    {0.35_r, 1.0_r, 0.0_r, nullptr, kLightLeaves},
    {0.3_r, 1.0_r, 0.0_r, nullptr},
    {0.3_r, 1.0_r, 0.0_r, growAway},
};
constexpr HudNoticeStep kLoss[] = {
    {0.4_r, 1.0_r, 0.0_r, drop},
    {0.36_r, 0.0_r, 1.0_r, bounce},
    {1.73_r, 1.0_r, 0.0_r, nullptr},
    {0.4_r, 1.0_r, 0.0_r, shrinkOn},
};

constexpr i32 kWhole = HudNotice::kWhole, kMiddle = 224, kLow = 352;

} // namespace

// The index is the number given to HudNotice_Show. Entries 3 and 8 share picture 3, and 4 and 5
// share picture 4, with a row each. Pictures 5 and 6 must match kWinPicture and kLossPicture,
// between which HudNotice_PlaceBanner chooses.
const HudNotice kHudNotice[kHudNotices] = {
    {0, kWhole, kMiddle, 0, true, {}, kReady},
    {1, kWhole, kMiddle, 1, true, {192, 112, 96}, kFight},
    {2, kWhole, kMiddle, 2, true, {255, 96, 96}, kPulse},
    {3, 1, kMiddle, 3, true, {}, kBand},
    {4, 0, kMiddle, 4, false, {}, kSpin},
    {4, 1, kMiddle, 5, false, {}, kSpin},
    {5, kWhole, kLow, HudNotice::kNoVoice, false, {192, 112, 96}, kWin},
    {6, kWhole, kLow, HudNotice::kNoVoice, false, {}, kLoss},
    {3, 0, kMiddle, HudNotice::kAnyVoice, true, {}, kBand},
};
