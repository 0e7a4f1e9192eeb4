/*
 * Keeps the Mersenne Twister's state and index, and wraps them and the console's two other
 * generators in helpers. Seeding fills the words and sets the index to the end, so the next
 * Rand_Next first renews the state and then tempers one word per call. Since all draws share this
 * state, an added, dropped or reordered call changes every later number from that source.
 */
#include "sys/random.h"

#include "console/console.h"
#include "sys/math/game_math.h"

#include <algorithm>
#include <utility>

namespace {

constexpr i32 kWords = kTwisterWords;
constexpr i32 kShift = 397;
constexpr i32 kRenewed = kWords - kShift;
// Above kWords, so the one test in Rand_Next catches both a spent state and one without a seed.
constexpr i32 kNeverSeeded = kWords + 1;
constexpr u32 kDefaultSeed = 5489;
constexpr u32 gRandMag01[2] = {0, 0x9908B0DF};

} // namespace

u32 gRandState[kWords];
i32 gRandIndex = kNeverSeeded;

namespace {

u32 fold(u32 word)
{
    return word ^ (word >> 30);
}

void seedTwister(u32 *state, u32 seed)
{
    state[0] = seed;
    for (i32 i = 1; i < kWords; i++)
        state[i] = 1812433253 * fold(state[i - 1]) + i;
}

u32 twist(u32 high, u32 low, u32 shifted)
{
    const u32 y = (high & 0x80000000) | (low & 0x7FFFFFFF);
    return shifted ^ (y >> 1) ^ gRandMag01[y & 1];
}

// A full Mersenne Twister renews all its words here. The game's leaves words 227 to 622 as they were seeded, and peers
// and replays count on it.
void renew()
{
    if (gRandIndex == kNeverSeeded)
        Rand_Seed(kDefaultSeed);
    // The highest word read is 226 + 397 = 623, so this loop needs no wrap-around.
    for (i32 i = 0; i < kRenewed; i++)
        gRandState[i] = twist(gRandState[i], gRandState[i + 1], gRandState[i + kShift]);
    gRandState[kWords - 1] = twist(gRandState[kWords - 1], gRandState[0], gRandState[kShift - 1]);
    gRandIndex = 0;
}

} // namespace

void Rand_Init()
{
    Port_Srand(Port_StartSeed());
    u32 words[4];
    for (u32 &word : words)
        word = Port_Rand();
    Rand_SeedByArray(words, 4);
}

void Rand_Seed(u32 seed)
{
    seedTwister(gRandState, seed);
    gRandIndex = kWords;
}

void Rand_SeedByArray(const u32 *words, i32 count)
{
    Twister_SeedByArray(gRandState, words, count);
    gRandIndex = kWords;
}

// `count` must be at least 1, as it divides. With 4 words the first pass runs 624 times and uses
// each word 156 times.
void Twister_SeedByArray(u32 *state, const u32 *words, i32 count)
{
    seedTwister(state, 19650218);
    i32 i = 1;
    const auto mix = [state, &i](u32 factor, u32 added) {
        state[i] = (state[i] ^ fold(state[i - 1]) * factor) + added;
        if (++i == kWords) {
            state[0] = state[kWords - 1];
            i = 1;
        }
    };
    for (i32 k = 0; k < std::max(kWords, count); k++)
        mix(1664525, words[k % count] + k % count);
    for (i32 k = 1; k < kWords; k++)
        mix(1566083941, -i);
    state[0] = 0x80000000;
}

u32 Twister_Temper(u32 y)
{
    y ^= y >> 11;
    y ^= (y << 7) & 0x9D2C5680;
    y ^= (y << 15) & 0xEFC60000;
    return y ^ (y >> 18);
}

u32 Rand_Next()
{
    if (gRandIndex >= kWords)
        renew();
    return Twister_Temper(gRandState[gRandIndex++]);
}

// For n = 0 nothing is drawn, so the twister doesn't advance.
u32 Rand_Range(u32 n)
{
    return n ? Rand_Next() % n : 0;
}

i32 Rand_IntRange(i32 a, i32 b)
{
    if (a == b)
        return b;
    const auto [low, high] = std::minmax(a, b);
    // The width is taken in 64 bits, so even the full range of i32 doesn't overflow. Bounds 5 and
    // 2 give 2 plus a remainder of division by 4.
    return static_cast<i32>(low + Port_Rand() % (i64{high} - low + 1));
}

Real Rand_FloatRange(Real a, Real b)
{
    if (a == b)
        return b;
    const Real low = a < b ? a : b;
    const Real high = a < b ? b : a;
    return low + (high - low) * Rand_Float01();
}

i32 Rand_Libc()
{
    return Port_Rand();
}

// State and index must change places together. The other set starts unseeded, so its first twister
// draw seeds it with kDefaultSeed.
void Rand_SwapForPictures()
{
    static u64 libc;
    static u32 state[kWords];
    static i32 index = kNeverSeeded;
    static Real vector = 1.0_r;
    std::swap(gPortRandNext, libc);
    std::swap(gRandState, state);
    std::swap(gRandIndex, index);
    std::swap(gPortVu0R, vector);
}
