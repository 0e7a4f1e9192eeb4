// The game's random numbers. They are part of the game state: peers and replays draw the same ones.
//
// There are three sources, and each helper keeps to its own: the twister, the console's standard library and the vector
// unit's random register.
#pragma once

#include "core/real.h"
#include "platform/types.h"

// Seeds the twister from the start-up seed.
void Rand_Init();
void Rand_Seed(u32 seed);
void Rand_SeedByArray(const u32 *words, i32 count);

u32 Rand_Next();

// The twister's steps on a state of one's own.
constexpr i32 kTwisterWords = 624;
extern u32 gRandState[kTwisterWords]; // the game's
extern i32 gRandIndex;                // of the next word
void Twister_SeedByArray(u32 *state, const u32 *words, i32 count);
u32 Twister_Temper(u32 word);

// 0 to n - 1, from the twister; 0 for n = 0.
u32 Rand_Range(u32 n);

// Both bounds included, in either order, from the console's standard library.
i32 Rand_IntRange(i32 a, i32 b);

// From the vector unit's random register.
Real Rand_FloatRange(Real a, Real b);

i32 Rand_Libc();

// Puts another set of all three sources in their place, and the next time the first one back.
void Rand_SwapForPictures();
