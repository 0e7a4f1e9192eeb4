/*
 * Makes a cue of two rising tones by calculation and adds it to the mix. Port_SeTagCue leaves a
 * direction in an atomic; the next mixTagCue takes it and restarts the cue. The position and pan
 * belong to the mixer alone, so they need no lock.
 */
#include "audio/tag_cue.h"

#include "audio/mixer.h"
#include "audio/volume.h"
#include "core/environment.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <numbers>

namespace {

constexpr i32 kToneFrames = 1488;
constexpr i32 kSecondTone = 2112; // where it begins
// The second tone ends at 2112 + 1488 = 3600, and silence fills the rest.
constexpr i32 kCueFrames = 4320;
constexpr float kLoudness = 22000;
constexpr float kSideways = 0.22f;

constexpr i32 kNoRequest = 0;
constexpr i32 kCentre = 2; // 1 left, 3 right
std::atomic<i32> sRequest = kNoRequest;

// The mixer's own.
i32 sFrame = kCueFrames;
float sPan;

float toneAt(i32 frame)
{
    const bool second = frame >= kSecondTone;
    const i32 since = second ? frame - kSecondTone : frame;
    if (since >= kToneFrames)
        return 0;
    const float part = static_cast<float>(since) / kToneFrames;
    // Rises over the first tenth, then falls as a square: halfway through, a quarter is left.
    const float envelope = part < 0.1f ? part * 10 : (1 - part) * (1 - part);
    const float frequency = part * 220 + (second ? 1620 : 1040);
    // The frequency grows while it is multiplied by the time, so the pitch heard climbs by 440 Hz,
    // twice the 220 above: from 1040 to 1480 in the first tone.
    const float turns = frequency * static_cast<float>(since) / kMixRate;
    return envelope * std::sin(turns * 2 * std::numbers::pi_v<float>) * (second ? 0.7f : 1.0f);
}

} // namespace

void Port_SeTagCue(i32 direction)
{
    if (!stream_ready())
        return;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "tag radar cue: direction=%d\n", direction);
    // Gives 1, 2 or 3, which leaves 0 free for no request. A newer request replaces one not yet
    // taken.
    sRequest = kCentre + (direction > 0) - (direction < 0);
}

void mixTagCue(float *out, i32 frames)
{
    if (const i32 request = sRequest.exchange(kNoRequest)) {
        sFrame = 0;
        sPan = static_cast<float>(request - kCentre);
        if (Port_GetEnv("KLX_RENDER_TEST"))
            std::fprintf(stderr, "tag radar cue: mixed at %d Hz, pan=%d\n", kMixRate, request - kCentre);
    }
    const float amplitude = se_gain() * static_cast<float>(gPortSePercent) / 100 * kLoudness;
    // Fully to the right, the left side gets 0.78 and the right 1.22.
    const float left = (1 - sPan * kSideways) * amplitude;
    const float right = (1 + sPan * kSideways) * amplitude;
    // An idle cue stands at kCueFrames, so the loop adds nothing.
    const i32 end = std::min(sFrame + frames, kCueFrames);
    for (; sFrame < end; sFrame++) {
        const float tone = toneAt(sFrame);
        *out++ += left * tone;
        *out++ += right * tone;
    }
}
