// The mixer of sound effects: 48 voices decode blocks of sound memory and add up to one stream on the audio device.
//
// It runs on SDL's audio thread. Whoever changes voices, banks or sound memory holds a MixerLock meanwhile.
#pragma once

#include "audio/bank.h"

struct SDL_AudioStream;

inline constexpr i32 kMixRate = 48000;

// The console's sample memory. Saved states hold it, as they hold what the game knows of the banks in it.
inline constexpr u32 kSoundMemorySize = 0x200000;
extern u8 *const sSpu;

struct PortSeVoice {
    static constexpr i32 kBlockSamples = 28;

    i32 active;
    i32 bank;   // the slot that the command named, also when a fighter's own bank plays
    i32 effect; // as the command has it
    i32 handle;
    i32 owner; // the tag-team fighter whom the handle is bound to, or -1
    i32 loop;
    float fighterGain;
    BankPart data;      // from the next block on
    BankPart loopStart; // the same where the loop begins, once that was played
    i32 history[2];
    i16 samples[1 + kBlockSamples]; // the decoded block behind the last sample of the one before
    i32 available;
    double position; // in samples
    double step;
    float left, right;
    float release; // falls from 1 to 0 while the voice is releasing
    i32 releasing;
    i32 serial; // counts the starts
};
extern PortSeVoice sVoices[48];

// Ends all effects of these banks at once.
inline constexpr u32 kAllBanks = 255;
void Mixer_Silence(u32 banks);

class MixerLock {
public:
    MixerLock();
    ~MixerLock();
    MixerLock(const MixerLock &) = delete;
    MixerLock &operator=(const MixerLock &) = delete;
};

// Makes the mixer's stream as soon as there is an audio device. Without one this returns 0, and nothing is heard.
i32 stream_ready();

// How loud effects are beside the streams.
float se_gain();

// SDL asks for more sound: the stream's callback.
void mix(void *, SDL_AudioStream *stream, int additional, int total);
