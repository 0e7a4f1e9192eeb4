// What is heard in a battle besides the fighters' voices.
#include "tests/disc/sample.h"
#include "tests/disc/sound_bank.h"

#include <cmath>
#include <numbers>

namespace {

constexpr i32 kRate = 11025;

// A tone that falls while it fades, in a burst of noise.
struct Blow {
    i32 effect;
    float frequency;
    float noise; // its share
    float length;
};

constexpr Blow kBlows[] = {
    {2, 230, 0.6f, 0.12f},  {3, 190, 0.6f, 0.14f},   // light hits
    {4, 640, 0.15f, 0.1f},  {5, 540, 0.15f, 0.12f},  // on a guard
    {9, 110, 0.7f, 0.32f},  {10, 90, 0.7f, 0.38f},   // heavy hits
    {15, 880, 0.3f, 0.25f}, {16, 60, 0.8f, 0.6f},    // a blast, fired and bursting
    {32, 1300, 0.5f, 0.2f}, {37, 130, 0.75f, 0.22f}, // vanishing, landing
};

Samples playBlow(const Blow &blow)
{
    constexpr float kLoudest = 24000, kSmoothing = 0.4f;

    Samples samples(static_cast<std::size_t>(blow.length * kRate));
    u32 random = 1;
    float noise = 0, turns = 0;
    for (std::size_t i = 0; i < samples.size(); i++) {
        const float left = 1 - static_cast<float>(i) / static_cast<float>(samples.size());
        random = random * 1664525 + 1013904223;
        noise += (static_cast<float>(random >> 16) / 32768 - 1 - noise) * kSmoothing;
        turns += blow.frequency * (0.4f + 0.6f * left) / kRate;
        const float tone = std::sin(2 * std::numbers::pi_v<float> * turns);
        samples[i] = static_cast<i16>(std::lerp(tone, noise, blow.noise) * left * left * kLoudest);
    }
    return samples;
}

// Ki that gathers: a hum that swells. All of it fits a whole number of times into a second, so the loop has no seam.
Samples playCharge(i32 rate)
{
    constexpr float kLoudness = 7000;

    Samples samples(static_cast<std::size_t>(rate));
    for (std::size_t i = 0; i < samples.size(); i++) {
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(rate);
        const float swell = 1 + 0.3f * std::sin(9 * turn);
        samples[i] = static_cast<i16>(kLoudness * swell * (std::sin(130 * turn) + 0.5f * std::sin(196 * turn)));
    }
    return samples;
}

Bytes writeBattleSounds()
{
    constexpr i32 kCharge = 22, kChargeRate = 11200; // whole blocks

    SoundBank bank;
    bank.add(kCharge, {.samples = playCharge(kChargeRate), .rate = kChargeRate, .loops = true});
    for (const Blow &blow : kBlows)
        bank.add(blow.effect, {playBlow(blow), kRate});
    return bank.write();
}

const SampleFile battleSounds(330, writeBattleSounds);

} // namespace
