// The own voice: from the microphone to packets.
#pragma once

#include "voice/audio.h"
#include "voice/state.h"

#include <optional>

struct OpusEncoder;

// 20 ms of it.
struct VoiceSpoken {
    bool isSent = false;
    bool isSpeaking = false; // loudly enough to be seen
    float level = 0;         // 0 to 1
    std::string packet = {};
};

// Decides what is sent.
class VoiceGate {
public:
    VoiceSpoken judge(const VoiceOptions &options, bool isHeld, float level, u64 now);

private:
    u64 loudAt_ = 0;
};

class VoiceTalking {
public:
    VoiceTalking(); // loads the recording that stands in for the microphone in a test

    bool open(const std::string &microphone); // false: nothing can be encoded
    void close();
    bool isOpen() const { return encoder_ != nullptr; }
    bool hasMicrophone() const;

    VoiceSpoken talk(const VoiceWishes &wishes, u64 now);

private:
    bool read(VoiceSamples &samples);
    bool isHeld(const VoiceWishes &wishes, u64 now) const;
    std::string encode(const VoiceSamples &samples);

    struct Close {
        void operator()(OpusEncoder *encoder) const;
    };
    std::unique_ptr<OpusEncoder, Close> encoder_;
    VoiceAudio microphone_{true};
    VoiceGate gate_;
    bool isTalking_ = false;

    std::optional<std::vector<i16>> recording_;
    bool playsRecording_ = false;
    std::size_t position_ = 0;
    u64 closedAt_ = 0;
};
