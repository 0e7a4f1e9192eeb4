// A fighter's aura and glow.
#pragma once

#include "core/real.h"
#include "platform/types.h"

enum EftAuraCommand : i32 {
    kAuraStart, // or again
    kAuraFadeOut,
    kAuraFlare,
    kAuraFlareEnd,
    kAuraBurst,
    kAuraLook1, // of powering up
    kAuraLook2,
    kAuraEnd, // at once
};
void EftAura_Command(i32 fighter, i32 command);
void EftAura_SetLevel(i32 fighter, Real level);

enum EftGlowRequest : i32 { kGlowStart, kGlowFadeOut, kGlowEnd };
void EftGlow_Request(i32 fighter, i32 request);
