#include "audio/device.h"

#include "core/environment.h"
#include "core/pace.h"
#include "gs/chain.h"
#include "gs/thread/render_thread.h"

#include <SDL3/SDL.h>

#include <atomic>
#include <cstdio>
#include <mutex>

namespace {

std::atomic<SDL_AudioDeviceID> sDevice;
bool sTried;

// The game is past its start when it has ended this many frames: if there is a renderer, it runs by then.
constexpr u32 kStartFrames = 2;

// KLX_TAG_AUDIO_FILE: all that is heard, as the device plays it.
void klx_record_audio(void *, const SDL_AudioSpec *spec, float *samples, int bytes)
{
    static std::FILE *const file = [spec] {
        std::FILE *opened = std::fopen(Port_GetEnv("KLX_TAG_AUDIO_FILE"), "wb");
        std::fprintf(stderr, "tag audio capture: first-ms=%llu blank=%u rate=%d channels=%d format=f32\n",
                     static_cast<unsigned long long>(SDL_GetTicks()), static_cast<u32>(gPortVBlanks), spec->freq,
                     spec->channels);
        return opened;
    }();
    if (file) {
        std::fwrite(samples, 1, bytes, file);
        std::fflush(file);
    }
}

// Tests and tools run without the renderer, and silently unless they ask for sound.
bool isWanted()
{
    return (GsGpu_Enabled() || Port_GetEnv("KLW_SOUND")) && !Port_GetEnv("KLW_NOSOUND");
}

// SDL turns signals into events, which only the window's loop takes: without it nothing could end the program.
void leaveSignals()
{
    if (!GsGpu_Enabled())
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
}

SDL_AudioDeviceID device()
{
    leaveSignals();
    if (!isWanted() || !Port_StartAudio())
        return 0;

    const SDL_AudioDeviceID opened = SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, nullptr);
    if (!opened) {
        std::fprintf(stderr, "klw: no sound device: %s\n", SDL_GetError());
        return 0;
    }
    if (Port_GetTestEnv("KLX_TAG_AUDIO_FILE"))
        SDL_SetAudioPostmixCallback(opened, klx_record_audio, nullptr);
    SDL_ResumeAudioDevice(opened);
    std::fprintf(stderr, "klw: sound: %s\n", SDL_GetCurrentAudioDriver());
    return opened;
}

} // namespace

bool Port_StartAudio()
{
    static constinit std::mutex sStarting;
    const std::lock_guard oneAtATime(sStarting);
    if (SDL_WasInit(SDL_INIT_AUDIO))
        return true;
    leaveSignals();
    return SDL_InitSubSystem(SDL_INIT_AUDIO);
}

u32 Port_AudioDevice()
{
    const bool starting = !GsGpu_Enabled() && !Port_GetEnv("KLW_SOUND") && gGsFrame <= kStartFrames;
    if (!sTried && !starting) {
        sTried = true;
        sDevice = device();
    }
    return sDevice;
}

u32 Port_AudioPeekDevice()
{
    return sDevice;
}
