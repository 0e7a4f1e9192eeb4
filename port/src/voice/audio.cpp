/*
 * Carries voice between SDL's audio streams and the caller in blocks of VoiceSamples, one
 * VoiceAudio for each direction. open picks a device and starts its stream, read or write moves
 * the blocks, and close drops the stream together with its counters. Both directions fight delay
 * by discarding blocks when too many wait and by merging two into one when hurry_ says so. An SDL
 * error in either closes the stream.
 */
#include "voice/audio.h"

#include "audio/device.h"
#include "core/environment.h"
#include "peer/voice.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <vector>

namespace {

// What waits longer has piled up while a thread or the device stood still. It would stay as delay.
constexpr i32 kMostWaiting = 6 * sizeof(VoiceSamples), kMostInPauses = 3 * sizeof(VoiceSamples) / 2;

constexpr std::size_t kStoredName = 63;

std::vector<std::pair<u32, std::string>> listDevices(bool isInput)
{
    std::vector<std::pair<u32, std::string>> found;
    int count = 0;
    SDL_AudioDeviceID *devices = isInput ? SDL_GetAudioRecordingDevices(&count) : SDL_GetAudioPlaybackDevices(&count);
    for (int i = 0; devices && i < count; i++) {
        // Devices without a name are left out, as a stored name could not find them. A null list
        // skips the loop, and SDL_free accepts it.
        if (const char *name = SDL_GetAudioDeviceName(devices[i]))
            found.emplace_back(devices[i], name);
    }
    SDL_free(devices);
    return found;
}

bool isNamed(std::string name, std::string_view stored)
{
    if (name == stored)
        return true;
    // Also matches the stored form, which is cut to 63 bytes and has single quotes for double
    // ones: Mic "A" is found by Mic 'A'.
    name.resize(std::min(name.size(), kStoredName));
    std::ranges::replace(name, '"', '\'');
    return name == stored;
}

} // namespace

u32 Voice_FindDevice(std::span<const std::pair<u32, std::string>> devices, std::string_view name)
{
    const auto isWanted = [=](const auto &device) { return isNamed(device.second, name); };
    const auto found = std::ranges::find_if(devices, isWanted);
    // Two devices that match give 0, which open treats as no device, so the wrong one is not
    // opened by chance.
    return std::ranges::count_if(devices, isWanted) == 1 ? found->first : 0;
}

void VoiceAudio::Close::operator()(SDL_AudioStream *stream) const
{
    SDL_DestroyAudioStream(stream);
}

u32 VoiceAudio::device(const std::string &name) const
{
    // An empty name means the system's default. A name that isn't found gives 0 and does not fall
    // back to it.
    if (name.empty())
        return isInput_ ? SDL_AUDIO_DEVICE_DEFAULT_RECORDING : SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK;
    return Voice_FindDevice(listDevices(isInput_), name);
}

void VoiceAudio::open(const std::string &name)
{
    // Comes first, so the early returns below leave no earlier stream running.
    close();
    if ((isInput_ && name == kNoMicrophoneName) || Port_GetTestEnv("KLX_VOICE_AUDIO_FAIL"))
        return;
    const char *driver = Port_GetTestEnv("SDL_AUDIO_DRIVER");
    if (driver && std::string_view(driver) == "dummy") {
        isSimulated_ = !isInput_;
        return;
    }
    const SDL_AudioSpec format = {SDL_AUDIO_S16, 1, kVoiceRate};
    const u32 chosen = Port_StartAudio() ? device(name) : 0;
    if (chosen)
        stream_.reset(SDL_OpenAudioDeviceStream(chosen, &format, nullptr, nullptr));
    if (stream_)
        SDL_ResumeAudioStreamDevice(stream_.get());
}

void VoiceAudio::close()
{
    stream_.reset();
    held_.reset();
    isSimulated_ = false;
    written_ = 0;
}

bool VoiceAudio::read(VoiceSamples &samples, bool isPause)
{
    constexpr i32 kSize = sizeof(VoiceSamples);
    const i32 most = isPause ? kMostInPauses : kMostWaiting;
    i32 waiting = SDL_GetAudioStreamAvailable(stream_.get());
    i32 taken = 0;
    // Reads over the same buffer until few enough wait, so the oldest blocks are lost. With 8
    // waiting and a limit of 6, two are dropped and the third is returned. Less than a whole block
    // reads nothing and returns false.
    for (; waiting >= kSize && taken >= 0; waiting -= kSize) {
        taken = SDL_GetAudioStreamData(stream_.get(), samples.data(), kSize);
        if (waiting <= most)
            break;
    }
    if (waiting < 0 || taken < 0)
        close();
    // waiting still counts the block just taken, so two blocks mean that another whole one is
    // there to merge.
    if (taken == kSize && hurry_.isDue(waiting >= 2 * kSize)) {
        const VoiceSamples first = samples;
        SDL_GetAudioStreamData(stream_.get(), samples.data(), kSize);
        samples = Voice_Merge(first, samples);
    }
    return taken == kSize;
}

void VoiceAudio::write(const VoiceSamples &samples)
{
    // A silent block is dropped at a much shorter queue than speech, so the backlog shrinks where
    // nobody hears it.
    const bool isPause = samples == VoiceSamples{};
    const i32 queued = SDL_GetAudioStreamQueued(stream_.get());
    if (queued >= (isPause ? kMostInPauses : kMostWaiting))
        return;
    if (!held_ && hurry_.isDue(queued >= kMostInPauses)) {
        // Waits for the next call, which merges both and queues one block for two.
        held_ = samples;
        return;
    }
    const VoiceSamples next = held_ ? Voice_Merge(*held_, samples) : samples;
    held_.reset();
    if (!SDL_PutAudioStreamData(stream_.get(), next.data(), sizeof(next)))
        return close();
    written_ += kVoiceSamples;
}

u32 VoiceAudio::played() const
{
    // The queue is counted in bytes of 16-bit samples: 4800 written with 1920 bytes queued gives
    // 3840 played.
    return stream_ ? written_ - SDL_GetAudioStreamQueued(stream_.get()) / sizeof(i16) : 0;
}
