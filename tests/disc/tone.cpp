/*
 * Computes melodies and steady tones as 16-bit samples. Notes are summed as floats first and
 * scaled once the loudest moment is known, while a sine has a known height and is written
 * directly.
 */
#include "tests/disc/tone.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float kLoudest = 32000;
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// The higher partials of a bell die first.
float bellAt(const Note &note, float time)
{
    constexpr float attack = 0.004f;
    // Falls from 1 to 0 over the note. The caller passes only times within the note, so the power
    // below never gets a negative base.
    const float left = 1 - time / note.length;
    float sum = 0;
    for (i32 partial = 1; partial <= 3; partial++) {
        const auto number = static_cast<float>(partial);
        // Halfway through a note, the partials weigh 1/4, 1/64 and 1/576.
        sum += std::sin(kTurn * note.frequency * number * time) * std::pow(left, 2 * number) / (number * number);
    }
    return sum * std::min(time / attack, 1.0f) * note.volume;
}

} // namespace

Samples playNotes(const std::vector<Note> &notes, i32 rate, float volume)
{
    float end = 0;
    for (const Note &note : notes)
        end = std::max(end, note.start + note.length);

    std::vector<float> sum(static_cast<std::size_t>(end * static_cast<float>(rate)));
    float peak = 0;
    for (std::size_t i = 0; i < sum.size(); i++) {
        const float time = static_cast<float>(i) / static_cast<float>(rate);
        for (const Note &note : notes) {
            if (time >= note.start && time < note.start + note.length)
                sum[i] += bellAt(note, time - note.start);
        }
        peak = std::max(peak, std::abs(sum[i]));
    }

    Samples samples(sum.size());
    // Dividing by the peak makes the volume independent of how many notes overlap: at 0.7 the
    // loudest sample is 22400.
    std::ranges::transform(sum, samples.begin(),
                           [=](float v) { return static_cast<i16>(v / peak * kLoudest * volume); });
    return samples;
}

Samples playSine(float frequency, float seconds, i32 rate, float volume)
{
    // 100 Hz for 0.256 seconds is 25.6 periods, so 26 are made, which take 2080 samples at a rate
    // of 8000.
    const float periods = std::round(frequency * seconds);
    Samples samples(static_cast<std::size_t>(std::round(periods * static_cast<float>(rate) / frequency)));
    for (std::size_t i = 0; i < samples.size(); i++) {
        const float part = static_cast<float>(i) / static_cast<float>(samples.size());
        samples[i] = static_cast<i16>(std::sin(kTurn * std::fmod(part * periods, 1.0f)) * kLoudest * volume);
    }
    return samples;
}
