/*
 * Makes an even stream of 20 ms pieces from one peer's packets, which may come late, twice, in
 * disorder or not at all. receive() sorts them into a short queue; play() drops what is too old,
 * waits until a little is buffered, and lets next() decode, conceal or merge. The pieces it
 * returns lie in samples_ and last until the next call. No lock is taken here, so callers must not
 * receive and play at the same time.
 */
#include "voice/listening.h"

#include <opus.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr std::size_t kMostWaiting = 8;
constexpr u64 kBuffered = 40, kLate = 65, kTooOld = 180, kPause = 1'000; // milliseconds
constexpr i32 kMostConcealed = 2;
constexpr float kLoud = 0.008F;
constexpr u64 kLoudLasts = 249;

// Numbers wrap.
bool isNewer(u16 number, u16 than)
{
    // The difference is read as a signed 16-bit number: 2 comes after 65534, as it is 4 ahead.
    return static_cast<i16>(number - than) > 0;
}

float loudness(std::span<const i16> samples)
{
    float sum = 0;
    for (const i16 sample : samples)
        sum += std::abs(sample / 32768.0F);
    return samples.empty() ? 0 : sum / static_cast<float>(samples.size());
}

void fade(std::span<i16> samples, float from, float to)
{
    for (std::size_t i = 0; i < samples.size(); i++) {
        const float part = static_cast<float>(i) / static_cast<float>(samples.size());
        samples[i] = static_cast<i16>(static_cast<float>(samples[i]) * std::lerp(from, to, part));
    }
}

} // namespace

bool VoiceHurry::isDue(bool isLate)
{
    constexpr i32 kPatience = 25, kPause = 10;
    late_ = isLate ? late_ + 1 : 0;
    // The 26th late frame in a row is the first that is due. That leaves 16, so the next is due 10
    // frames later. One frame in time sets the count to 0.
    if (late_ <= kPatience)
        return false;
    late_ -= kPause;
    return true;
}

VoiceSamples Voice_Merge(const VoiceSamples &first, const VoiceSamples &second)
{
    VoiceSamples merged;
    // The weights move from the first to the second: at 0 only the first is heard, at 160 half of
    // each.
    for (i32 i = 0; i < kVoiceSamples; i++)
        merged[i] = static_cast<i16>((first[i] * (kVoiceSamples - i) + second[i] * i) / kVoiceSamples);
    return merged;
}

void VoiceListening::Close::operator()(OpusDecoder *decoder) const
{
    opus_decoder_destroy(decoder);
}

bool VoiceListening::receive(u16 number, std::string_view packet, u64 arrivedAt)
{
    // Who was quiet for so long may have started his program anew, and counts from the beginning.
    if (arrivedAt > lastArrivedAt_ + kPause)
        hasStarted_ = false;
    if (hasStarted_ && !isNewer(number, last_))
        return false;
    // A stranger's numbers can go in a circle, so they are never sorted: each goes before the first newer one.
    const auto place =
        std::ranges::find_if(waiting_, [=](const Packet &other) { return !isNewer(number, other.number); });
    // The search stops at the first packet that isn't older, so an equal number can only be found
    // here.
    if (place != waiting_.end() && place->number == number)
        return false;
    waiting_.insert(place, {number, std::string(packet), arrivedAt});
    if (waiting_.size() > kMostWaiting)
        waiting_.pop_front();
    return true;
}

void VoiceListening::end()
{
    // isFaded_ and startsAt_ stay as they are. If the voice was sounding, play() finds the queue
    // empty and conceals until it has faded. Without hasStarted_, any number is accepted next.
    waiting_.clear();
    hasStarted_ = false;
}

void VoiceListening::forget()
{
    end();
    isFaded_ = true;
    startsAt_ = 0;
}

std::span<i16> VoiceListening::decode(std::string_view packet)
{
    if (!decoder_)
        decoder_.reset(opus_decoder_create(kVoiceRate, 1, nullptr));
    if (!decoder_)
        return {};
    // Opus takes null as a lost packet and makes up 20 ms from what it decoded before. On an error
    // its count is negative, and the result is empty.
    const auto *bytes = packet.empty() ? nullptr : reinterpret_cast<const u8 *>(packet.data());
    const i32 count =
        opus_decode(decoder_.get(), bytes, static_cast<i32>(packet.size()), samples_.data(), kVoiceSamples, 0);
    return std::span(samples_).first(std::max(count, 0));
}

bool VoiceListening::isUseless(const Packet &packet, u64 now) const
{
    return packet.arrivedAt + kTooOld < now || (hasStarted_ && !isNewer(packet.number, last_));
}

// The last one fades away: nobody knows whether more will come.
std::span<const i16> VoiceListening::conceal()
{
    const std::span<i16> samples = decode({});
    isFaded_ = ++concealed_ == kMostConcealed;
    if (isFaded_)
        fade(samples, 1, 0);
    return samples;
}

VoiceListening::Packet VoiceListening::take()
{
    Packet packet = std::move(waiting_.front());
    waiting_.pop_front();
    last_ = packet.number;
    lastArrivedAt_ = packet.arrivedAt;
    return packet;
}

std::span<const i16> VoiceListening::next(u64 now)
{
    if (waiting_.empty()) {
        if (!isFaded_)
            return conceal();
        startsAt_ = 0;
        return {};
    }
    // A lost packet is concealed in its own time, or the voice would jump there. But when so many wait that the next
    // one pushes another out, each would make room for more losses.
    const i32 lost = static_cast<u16>(waiting_.front().number - last_ - 1);
    // With 10 played and 13 waiting, 2 are lost, and two calls conceal them before 13 is played.
    // More losses aren't all made up, since the second concealed piece sets isFaded_.
    if (!isFaded_ && concealed_ < lost && waiting_.size() < kMostWaiting)
        return conceal();

    const Packet packet = take();
    hasStarted_ = true;
    concealed_ = 0;
    const std::span<i16> samples = decode(packet.bytes);
    // After silence the voice comes back smoothly, or it would begin with a click.
    if (std::exchange(isFaded_, false))
        fade(samples, 0, 1);
    // isDue() has to be asked for each decoded packet, even when nothing else waits, because it
    // counts late ones in a row.
    if (!hurry_.isDue(now - packet.arrivedAt > kLate) || waiting_.empty())
        return samples;
    // A copy, since decode() overwrites samples_.
    const VoiceSamples first = samples_;
    decode(take().bytes);
    samples_ = Voice_Merge(first, samples_);
    return samples_;
}

std::span<const i16> VoiceListening::play(u64 now)
{
    while (!waiting_.empty() && isUseless(waiting_.front(), now))
        waiting_.pop_front();
    // A packet found at 1000 is played from 1040 on. The start then stays until next() finds the
    // voice faded and nothing waiting, so the buffer is filled once for each stretch of speech.
    if (!startsAt_ && !waiting_.empty())
        startsAt_ = now + kBuffered;
    if (!startsAt_ || now < startsAt_)
        return {};
    const std::span<const i16> samples = next(now);
    if (loudness(samples) > kLoud)
        loudAt_ = now;
    return samples;
}

bool VoiceListening::isSpeaking(u64 now) const
{
    return loudAt_ && now - loudAt_ <= kLoudLasts;
}

float VoiceListening::follow(float gain)
{
    constexpr float kStep = 0.12F, kClose = 0.0005F;
    // Each call covers 12% of what is left: from 1 towards 0 it gives 0.88, then 0.774. Very near
    // the goal it jumps there, or it would never arrive.
    gain_ += (gain - gain_) * kStep;
    if (std::abs(gain - gain_) < kClose)
        gain_ = gain;
    return gain_;
}
