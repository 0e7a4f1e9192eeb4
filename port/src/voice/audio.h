// A microphone or a loudspeaker for voices, with SDL.
#pragma once

#include "voice/listening.h"

#include <optional>

struct SDL_AudioStream;

// The device with this name, as the settings keep it: cut, and without some signs. 0 when none has it, or several do.
u32 Voice_FindDevice(std::span<const std::pair<u32, std::string>> devices, std::string_view name);

class VoiceAudio {
public:
    explicit VoiceAudio(bool isInput) : isInput_(isInput) {}

    void open(const std::string &name); // empty: the system's own
    void close();
    bool isOpen() const { return stream_ != nullptr; }
    bool isSimulated() const { return isSimulated_; } // nothing sounds, but a test shall believe it

    // False: 20 ms aren't there yet. Delay can only be made good in a pause, when nobody misses what is left out.
    bool read(VoiceSamples &samples, bool isPause);
    void write(const VoiceSamples &samples);
    u32 played() const; // samples

private:
    u32 device(const std::string &name) const;

    struct Close {
        void operator()(SDL_AudioStream *stream) const;
    };
    const bool isInput_;
    bool isSimulated_ = false;
    std::unique_ptr<SDL_AudioStream, Close> stream_; // with its device
    u32 written_ = 0;
    VoiceHurry hurry_;
    std::optional<VoiceSamples> held_; // becomes one with the next
};
