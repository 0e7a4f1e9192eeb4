/*
 * Plays music files through one shared miniaudio engine, hands out 16-bit samples from lossless
 * copies, works out lengths in vertical blanks and draws random tracks. The engine comes up at the
 * first PortMa_Start. A sound made there reads from the decoder stored beside it, so both live in
 * one heap object that the caller owns until PortMa_Stop. The PortPcm functions need just a
 * decoder and leave the engine alone.
 */
#include "audio/music.h"

#include "core/environment.h"
#include "core/start/exit.h"
#include "platform/file.h"

#include <SDL3/SDL.h>
#include <miniaudio/miniaudio.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <span>
#include <string_view>

struct PortMaSound {
    ma_decoder decoder;
    ma_sound sound;
    bool loops;
};

struct PortPcmDecoder {
    ma_decoder decoder;
};

namespace {

ma_engine sEngine;
std::atomic<bool> sMono;

// Added songs are mastered more quietly than the game's music.
float native_lift()
{
    // Read once, at the first use. Text that is no number gives 0 from atof and so falls back to
    // 1.5, as do values above 16.
    static const float lift = [] {
        const char *wanted = Port_GetEnv("KLW_MA_GAIN");
        const double gain = wanted ? std::atof(wanted) : 0;
        return gain > 0 && gain <= 16 ? static_cast<float>(gain) : 1.5f;
    }();
    return lift;
}

void engine_stop()
{
    ma_engine_stop(&sEngine);
}

bool engine()
{
    // The static runs this once, so a failure is remembered too: later calls return false without
    // trying the device again.
    static const bool runs = [] {
        if (ma_engine_init(nullptr, &sEngine) != MA_SUCCESS) {
            std::fputs("klw: sound: no miniaudio device\n", stderr);
            return false;
        }
        Port_AtExit(engine_stop);
        std::fprintf(stderr, "klw: sound: miniaudio %s (%u Hz), gain x%.2f\n", ma_version_string(),
                     ma_engine_get_sample_rate(&sEngine), native_lift());
        return true;
    }();
    return runs;
}

bool ends_in(std::string_view path, std::string_view ext)
{
    // The extension comes without its dot and in lower case. For "a.mp3" the character at 5 - 3 -
    // 1 = 1 must be the dot; a path with no room for one fails first, which keeps the index in
    // range.
    if (path.size() <= ext.size() || path[path.size() - ext.size() - 1] != '.')
        return false;
    return std::ranges::equal(path.substr(path.size() - ext.size()), ext,
                              [](char a, char b) { return (a >= 'A' && a <= 'Z' ? a - 'A' + 'a' : a) == b; });
}

} // namespace

i32 PortMa_Format(const char *path)
{
    if (ends_in(path, "mp3") || ends_in(path, "wav") || ends_in(path, "flac"))
        return 1;
    std::FILE *file = File_Open(path, "rb");
    if (!file)
        return 0;
    std::array<char, 4> start{};
    const std::size_t read = std::fread(start.data(), 1, start.size(), file);
    std::fclose(file);
    // Made from the bytes actually read, so a file shorter than four bytes can't match on the
    // zeros that fill the array.
    const std::string_view text(start.data(), read);
    // An MPEG audio frame begins with eleven set bits: 0xFF, then the top three bits of the next
    // byte.
    const bool isMpegFrame = read >= 2 && static_cast<u8>(start[0]) == 0xFF && static_cast<u8>(start[1]) >= 0xE0;
    return text == "RIFF" || text == "fLaC" || text.starts_with("ID3") || isMpegFrame;
}

PortMaSound *PortMa_Start(const char *path, i32 loop)
{
    if (!engine())
        return nullptr;

    auto sound = std::make_unique<PortMaSound>();
    // Zero and the unknown format keep what the file has. One channel makes the decoder mix down,
    // which is why a change of sMono doesn't reach sounds that were already opened.
    const ma_decoder_config config = ma_decoder_config_init(ma_format_unknown, sMono ? 1 : 0, 0);
    if (ma_decoder_init_file(path, &config, &sound->decoder) != MA_SUCCESS) {
        std::fprintf(stderr, "klw: miniaudio: cannot read %s\n", path);
        return nullptr;
    }
    // The sound keeps a pointer to the decoder, so the struct must not be copied or moved from
    // here on.
    if (ma_sound_init_from_data_source(&sEngine, &sound->decoder, 0, nullptr, &sound->sound) != MA_SUCCESS) {
        std::fprintf(stderr, "klw: miniaudio: cannot play %s\n", path);
        ma_decoder_uninit(&sound->decoder);
        return nullptr;
    }
    sound->loops = loop != 0;
    ma_sound_set_looping(&sound->sound, sound->loops);
    // Must come before the start, or the first samples would be heard at full volume.
    ma_sound_set_volume(&sound->sound, 0);
    ma_sound_start(&sound->sound);
    return sound.release();
}

void PortMa_Stop(PortMaSound *sound)
{
    if (!sound)
        return;
    // The sound goes first: until then the engine's thread may still read from the decoder.
    ma_sound_uninit(&sound->sound);
    ma_decoder_uninit(&sound->decoder);
    delete sound;
}

void PortMa_SetVolume(PortMaSound *sound, float gain)
{
    ma_sound_set_volume(&sound->sound, std::max(native_lift() * gain, 0.0f));
}

void PortMa_SetPan(PortMaSound *sound, i32 pan0, i32 pan1)
{
    constexpr i32 automatic = -128;
    // A pan of -128 counts as the centre. The two pans add up, and 30 is fully to one side: 15 and
    // -128 give 0.5, 20 and 20 are clamped to 1.
    const i32 pan = (pan0 == automatic ? 0 : pan0) + (pan1 == automatic ? 0 : pan1);
    ma_sound_set_pan(&sound->sound, std::clamp(pan / 30.0f, -1.0f, 1.0f));
}

void PortMa_Pause(PortMaSound *sound, i32 pause)
{
    // Stopping keeps the position, so a later start goes on from there.
    if (pause)
        ma_sound_stop(&sound->sound);
    else if (!PortMa_AtEnd(sound)) // it would begin again
        ma_sound_start(&sound->sound);
}

i32 PortMa_AtEnd(PortMaSound *sound)
{
    return !sound || (!sound->loops && ma_sound_at_end(&sound->sound));
}

i32 PortMa_Blanks(const char *path)
{
    ma_decoder decoder;
    if (ma_decoder_init_file(path, nullptr, &decoder) != MA_SUCCESS)
        return 0;
    ma_uint64 frames = 0;
    ma_decoder_get_length_in_pcm_frames(&decoder, &frames);
    // Taken before the decoder is released.
    const u32 rate = decoder.outputSampleRate;
    ma_decoder_uninit(&decoder);
    return Music_GetBlanks(frames, rate);
}

i32 Music_GetBlanks(u64 samples, u64 rate)
{
    // Blanks come at 60000 / 1001 a second. The quotient is rounded up and one is added: 48000
    // samples at 48000 Hz are 59.94 blanks, so 60, and the result is 61. No samples at a valid
    // rate give 1.
    const u64 divisor = rate * 1001;
    return divisor ? static_cast<i32>((samples * 60000 + divisor - 1) / divisor + 1) : 0;
}

void PortMa_SetMono(i32 mono)
{
    sMono = mono != 0;
}

PortPcmDecoder *PortPcm_Open(const char *path, i32 channels, i32 rate, u32 frames)
{
    auto copy = std::make_unique<PortPcmDecoder>();
    // Samples are converted to the 16 bits that PortPcm_Read writes. Channels and rate stay the
    // file's own, or the comparison below would test the request instead of the file.
    const ma_decoder_config config = ma_decoder_config_init(ma_format_s16, 0, 0);
    if (ma_decoder_init_file(path, &config, &copy->decoder) != MA_SUCCESS)
        return nullptr;
    ma_uint64 length = 0;
    ma_decoder_get_length_in_pcm_frames(&copy->decoder, &length);
    if (static_cast<i32>(copy->decoder.outputChannels) != channels ||
        static_cast<i32>(copy->decoder.outputSampleRate) != rate || length != frames) {
        ma_decoder_uninit(&copy->decoder);
        return nullptr;
    }
    return copy.release();
}

u32 PortPcm_Read(PortPcmDecoder *decoder, i16 *out, u32 frames)
{
    // Stays below the wanted number at the end of the file, and 0 once nothing is left.
    ma_uint64 read = 0;
    ma_decoder_read_pcm_frames(&decoder->decoder, out, frames, &read);
    return static_cast<u32>(read);
}

i32 PortPcm_Seek(PortPcmDecoder *decoder, u32 frame)
{
    return ma_decoder_seek_to_pcm_frame(&decoder->decoder, frame) == MA_SUCCESS;
}

void PortPcm_Close(PortPcmDecoder *decoder)
{
    if (!decoder)
        return;
    ma_decoder_uninit(&decoder->decoder);
    delete decoder;
}

i32 PortSongs_SelectorTrack(const i32 *tracks, i32 count)
{
    constexpr i32 battleThemes[] = {8, 9, 10, 11, 12, 13, 14, 15, 16};
    const std::span list = count > 0 ? std::span(tracks, count) : std::span<const i32>(battleThemes);
    const auto size = static_cast<i32>(list.size());

    static Uint64 random = SDL_GetPerformanceCounter();
    static i32 previous = -1;
    // Equals size when the previous track isn't in this list, as at the first call; then the whole
    // list is open to the draw.
    const auto last = static_cast<i32>(std::ranges::find(list, previous) - list.begin());
    i32 next;
    if (last < size && size > 1) {
        // Draws from one place fewer and steps over the last one. With four tracks and last = 1,
        // the draws 0, 1 and 2 become 0, 2 and 3, all equally likely. A list of one track has to
        // repeat it.
        next = SDL_rand_r(&random, size - 1);
        next += next >= last;
    } else {
        next = SDL_rand_r(&random, size);
    }
    previous = list[next];
    if (Port_GetEnv("KLW_BGM_DEBUG"))
        SDL_Log("Selector soundtrack: %d", previous);
    return previous;
}
