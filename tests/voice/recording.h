// A tone for KLX_VOICE_TEST_FILE, which stands in for a microphone.
#pragma once

#include "voice/listening.h"

#include <cmath>
#include <numbers>

// One second of it, as a file.
inline std::string recording(double tone)
{
    constexpr u32 kBytes = kVoiceRate * sizeof(i16);
    struct {
        char riff[4] = {'R', 'I', 'F', 'F'};
        // A RIFF size leaves out the first eight bytes, so of the 44 before the samples 36 count.
        u32 size = 36 + kBytes;
        char kinds[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        u32 formatSize = 16;
        u16 pcm = 1, channels = 1;
        u32 rate = kVoiceRate, bytesPerSecond = kBytes;
        u16 bytesPerSample = sizeof(i16), bits = 16;
        char data[4] = {'d', 'a', 't', 'a'};
        u32 dataSize = kBytes;
        std::array<i16, kVoiceRate> samples = {};
    } file;
    // The struct's memory is the file itself. Padding between the fields would shift all that
    // follows, and this stops the build if there is some.
    static_assert(sizeof file == 44 + kBytes);
    for (i32 i = 0; i < kVoiceRate; i++)
        file.samples[i] = static_cast<i16>(16'000 * std::sin(2 * std::numbers::pi * tone * i / kVoiceRate));
    // The length is given because the bytes contain zeros.
    return {reinterpret_cast<const char *>(&file), sizeof file};
}
