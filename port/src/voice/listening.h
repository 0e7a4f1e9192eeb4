// One peer's voice: what came of it, in its order, 20 ms at a time.
#pragma once

#include "platform/types.h"

#include <array>
#include <deque>
#include <memory>
#include <span>
#include <string>
#include <string_view>

struct OpusDecoder;

inline constexpr i32 kVoiceRate = 16'000;
inline constexpr i32 kVoiceSamples = 320; // 20 ms: one frame, one packet
inline constexpr std::size_t kLongestVoicePacket = 512;

using VoiceSamples = std::array<i16, kVoiceSamples>;

// Says when two frames have to become one: once too much has waited for half a second, and then every fifth of one.
class VoiceHurry {
public:
    bool isDue(bool isLate);

private:
    i32 late_ = 0; // frames in a row
};
VoiceSamples Voice_Merge(const VoiceSamples &first, const VoiceSamples &second); // one fades into the other

class VoiceListening {
public:
    // False when it comes too late, or again.
    bool receive(u16 number, std::string_view packet, u64 arrivedAt);
    void forget(); // what waits
    void end();    // he is cut off: forgets it, too, and fades away

    // For each 20 ms. Nothing when there is nothing to hear.
    std::span<const i16> play(u64 now);
    bool isSpeaking(u64 now) const;

    float gain() const { return gain_; }
    float follow(float gain); // smoothly; returns how loud he is now

private:
    struct Packet {
        u16 number;
        std::string bytes;
        u64 arrivedAt;
    };

    bool isUseless(const Packet &packet, u64 now) const;
    std::span<const i16> next(u64 now);
    Packet take();
    std::span<const i16> conceal();
    std::span<i16> decode(std::string_view packet);

    struct Close {
        void operator()(OpusDecoder *decoder) const;
    };
    std::unique_ptr<OpusDecoder, Close> decoder_;
    std::deque<Packet> waiting_;
    VoiceSamples samples_ = {};
    bool hasStarted_ = false;
    u16 last_ = 0;          // played
    u64 lastArrivedAt_ = 0; // when that had come
    VoiceHurry hurry_;
    i32 concealed_ = 0;   // since then
    bool isFaded_ = true; // what was heard last ended in silence, and nothing more is made up
    u64 startsAt_ = 0;    // 0: it's quiet, and the next packet waits for some more
    u64 loudAt_ = 0;
    float gain_ = 1;
};
