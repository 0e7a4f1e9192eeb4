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
    kAuraComeBack, // after it has given way to the glow
    kAuraGiveWay,
    kAuraEnd, // at once
};
void EftAura_Command(i32 fighter, i32 command);
void EftAura_SetLevel(i32 fighter, Real level);
i32 EftAura_IsVisible(i32 fighter);
i32 EftAura_IsBurstRising(i32 fighter); // it flares up

// An aura without flames.
enum EftSparksCommand : i32 { kSparksStart, kSparksGetFlames, kSparksEnd };
void EftAura_CommandAlt(i32 fighter, i32 command);

// The flames of fighters 0 and 1, which go on meanwhile.
void EftAura_Show(i32 fighter);
void EftAura_Hide(i32 fighter);

enum EftGlowRequest : i32 { kGlowStart, kGlowFadeOut, kGlowEnd };
void EftGlow_Request(i32 fighter, i32 request);
i32 EftGlow_IsActive(i32 fighter);
