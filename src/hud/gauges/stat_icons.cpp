// Icons of changed stats. Those that end fade out, the others move together, then new ones fade in.
#include "core/math/library.h"
#include "hud/gauges/gauges.h"
#include "hud/gauges/record.h"
#include "hud/hud.h"
#include "hud/pictures.h"
#include "ui/panels.h"

#include <algorithm>

namespace {

constexpr i32 kIconCount = 4, kIconStep = 17;
constexpr i32 kSolid = 128;

// A change passes through these from top to bottom, leaving out phases with nothing to do, and
// ends in kIdle. kChanged and the two kBegins states only wait for the next call of enter, which
// starts the ramp of the phase after them.
enum State : i32 {
    kIdle = HudStatIconsState::kIdle,
    kChanged = HudStatIconsState::kChanged,
    kFadesOut,
    kBeginsSlide,
    kSlides,
    kBeginsFadeIn,
    kFadesIn,
};

// Fading icons have lost their inside already, where the aura would shine.
void place(i32 icon, i32 x, i32 alpha)
{
    HudSprite *picture = HudGauge_GetSprite(kIcons + icon);
    HudSprite *frame = HudGauge_GetSprite(kIconFrames + icon);
    HudSprite *shape = HudGauge_GetSprite(kIconShapes + icon);
    const bool isPositive = HudGauge_GetSide()->icons.positive >> icon & 1;
    const i32 brightness = isPositive ? 128 : 64;

    HudSprite_InitTex(picture, gHudGauge->texSet, kHudStatIcons + icon, 0);
    HudSprite_Move(picture, x - 54, 14);
    HudSprite_SetColor(picture, brightness, brightness, brightness, alpha);
    HudSprite_InitPart(frame, kHudSmallFrames, 0, {0, 26, 0, 15}, {0, 26, 15, 37});
    HudSprite_Move(frame, x + 52, 45);
    HudSprite_SetColor(frame, 128, 128, 128, alpha);
    HudSprite_InitPart(shape, kHudSmallFrames, 0, {3, 23, 1, 14}, {0, 20, 37, 57});
    HudSprite_Move(shape, x + 52, 45);

    HudSprite_Show(picture, alpha);
    HudSprite_Show(frame, alpha);
    HudSprite_Show(shape, alpha == kSolid);
}

void begin(HudStatIconsState *icons, State state, Real seconds, Real from, Real to)
{
    icons->state = state;
    Ramp_Start(&icons->ramp, seconds, from, to);
}

void enter(HudStatIconsState *icons)
{
    // An icon that is in both sets neither goes nor comes; it can only slide.
    const bool someGo = icons->previous & ~icons->shown, someCome = icons->shown & ~icons->previous;
    if (icons->state == kChanged && someGo)
        begin(icons, kFadesOut, 0.2_r, 1.0_r, 0.0_r);
    else if (icons->state == kBeginsSlide || (icons->state == kChanged && someCome))
        begin(icons, kSlides, 0.3_r, 0.0_r, 1.0_r);
    else if (icons->state == kBeginsFadeIn)
        begin(icons, kFadesIn, 0.2_r, 0.0_r, 1.0_r);
    else if (icons->state == kChanged)
        icons->state = kIdle;
}

// Called when a phase's ramp has arrived. After a fade-out the slide follows even if no icon
// remains; a fade-in follows only if there are new icons.
void leave(HudStatIconsState *icons)
{
    if (icons->state == kFadesOut)
        icons->state = kBeginsSlide;
    else if (icons->state == kSlides && icons->shown & ~icons->previous)
        icons->state = kBeginsFadeIn;
    else
        icons->state = kIdle;
}

i32 easeOut(const Ramp *ramp, i32 from, i32 to)
{
    // Fast at first, then slowing down: half-way through the ramp the part is 1 - 0.5 cubed =
    // 0.875, so an icon going from 34 to 17 is already at 19.
    const Real part = 1.0_r - Port_powf(1.0_r - ramp->value, 3.0_r);
    return i32(part * Real(to - from) + Real(from));
}

void placeAll(const HudStatIconsState *icons)
{
    // Serves both fades, because the ramp runs from 1 to 0 for those that end and from 0 to 1 for
    // new ones.
    const i32 fading = HudRamp_GetAlpha(&icons->ramp);
    for (i32 i = 0; i < kIconCount; i++) {
        const bool isShown = icons->shown >> i & 1, wasShown = icons->previous >> i & 1;
        const i32 x = icons->x[i], previousX = icons->previousX[i];
        // While old icons fade, all stay at their previous places and new ones are hidden. In the
        // slide only icons of both sets are visible. enter has already turned the waiting states
        // into phases, so the last branch is for kIdle.
        if (icons->state == kFadesOut)
            place(i, previousX, !wasShown ? 0 : isShown ? kSolid : fading);
        else if (icons->state == kSlides)
            place(i, easeOut(&icons->ramp, previousX, x), isShown && wasShown ? kSolid : 0);
        else if (icons->state == kFadesIn)
            place(i, x, !isShown ? 0 : wasShown ? kSolid : fading);
        else
            place(i, x, isShown ? kSolid : 0);
    }
}

} // namespace

void HudGauge_SetStatIcons(i32 side, u32 shown, u32 positive)
{
    if (!HudGauge_IsTag())
        Port_HudFeed(kFeedStatIcons, static_cast<u32>(side), static_cast<i32>(shown), static_cast<i32>(positive));
    HudStatIconsState *icons = &gHudGauge->sides[side].icons;
    // One that ends keeps its brightness while it fades.
    const u32 bright = (shown & positive) | (~shown & icons->previous & icons->positive);
    // Fed repeatedly with the same stats, this must not restart the animation. Say icons 0 and 1
    // were bright and 1 has ended: bright still holds bit 1 from previous, equals the stored bits,
    // and the call returns.
    if (shown == icons->shown && bright == icons->positive)
        return;
    // previous has to be taken before shown is overwritten. The bright bits are then worked out
    // again, as they depend on the new previous.
    icons->previous = icons->shown;
    icons->positive = (shown & positive) | (~shown & icons->previous & icons->positive);
    icons->shown = shown;
    icons->state = kChanged;
    // Shown icons close up without gaps: with icons 1 and 3 shown, they get 0 and 17. A change in
    // the middle of an animation starts from the places the last one was heading for.
    i32 x = 0;
    for (i32 i = 0; i < kIconCount; i++) {
        icons->previousX[i] = icons->x[i];
        icons->x[i] = x;
        x += shown >> i & 1 ? kIconStep : 0;
    }
}

void HudGauge_UpdateStatIcons(HudNode *)
{
    HudStatIconsState *icons = &HudGauge_GetSide()->icons;
    enter(icons);
    const bool isDone = icons->state != kIdle && !Hud_IsPaused() && Ramp_Step(&icons->ramp);
    placeAll(icons);
    // Only after placing, so that the ramp's final value is still drawn in the phase it belongs
    // to.
    if (isDone)
        leave(icons);
}
