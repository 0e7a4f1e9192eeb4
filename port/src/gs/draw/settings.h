// The renderer in use, and the player's picture settings as the draw records follow them. GsGpu_Init fills them. The
// game thread reads some of them too.
#pragma once

#include "gs/backends/backend.h"
#include "platform/types.h"

#include <atomic>

extern const GsBackend *sBackend; // null while none runs

enum GsEffect : i32 {
    kEffectOutline = 1,
    kEffectSeeThrough = 2, // tint of hidden fighters
    kEffectHaze = 4,
    kEffectGlow = 8,
    kEffectDistanceBlur = 16,
    kEffectMovementBlur = 32,
    kEffectWeather = 64,
    kEffectHalfTheWeather = 128,
};
extern std::atomic<i32> gsFxOff; // the GsEffects that are switched off

extern i32 gsGlowPercent;
extern i32 gsGlarePercent;
extern i32 gsSharpBlur; // blurs of render targets stay sharp at high scales
extern i32 sSmooth2d;
extern std::atomic<i32> sHudLayout; // 2 keeps the HUD in the middle of a wide screen
extern i32 sTexPackOn;
