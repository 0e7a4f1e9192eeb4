// A stream player from the inside. See adx.h for what the game does with it.
#pragma once

#include "audio/adx.h"
#include "audio/adx/time_stretch.h"
#include "audio/adx/track.h"
#include "audio/netplay.h"

#include <SDL3/SDL_audio.h>

#include <atomic>

struct PortAdxPlayer {
    // A player has a stream and its track while it plays the game's format, and a sound while it plays another. Only
    // stop() frees them: when the process ends, SDL's sound thread still uses them.
    SDL_AudioStream *stream;
    AdxTrack *track;
    TimeStretch *stretch;
    PortMaSound *sound;
    char path[512];          // what it was last asked to play, whether or not it can; empty when it was told to stop
    std::atomic<i32> status; // SDL's sound thread finds the end
    i32 paused;
    float fighterGain; // what distance leaves of a fighter's sound, changing smoothly
    std::atomic<i32> volume;
    i32 pan[2];

    i32 number() const;
    bool isFighters() const;
    i32 fighter() const;
    bool isFightersVoice() const;
    bool isSounding() const; // it hasn't come to its end

    void start(const char *file);
    void stop();
    void setPause(bool pause);
    void setPan(i32 channel, i32 value);
    ChannelMix mix() const;
    float player_gain() const;
    void apply_volume();

private:
    static void feed(void *player, SDL_AudioStream *stream, int additional, int total);
    StereoFrames nextFrames();
    void put_pcm(StereoFrames frames);
    bool startSound(i32 loop);
    bool startStream(std::string file, bool isSong);
};
extern PortAdxPlayer sPlayers[kAdxPlayers];
extern i32 gPortAdxCount; // how many of them the game has taken
