// The game's sound effects on a device that plays nowhere, and only as much as the test asks for.
#pragma once

#include "audio/device.h"
#include "audio/mixer.h"
#include "modes/save/save_data.h"
#include "sound/sound.h"
#include "sys/heap.h"
#include "tests/disc/sound_bank.h"

#include <SDL3/SDL_audio.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

struct Stereo {
    i16 left, right;
    bool operator==(const Stereo &) const = default;
};

class EffectsTest : public testing::Test {
protected:
    EffectsTest()
    {
        setenv("SDL_AUDIO_DRIVER", "dummy", 1);
        setenv("KLW_SOUND", "1", 1);
        setenv("KLW_SE_GAIN", "100", 1); // what is heard is what the bank holds
        SDL_PauseAudioDevice(Port_AudioDevice());
        Heap_Init();
        gSaveData = Heap_New<SaveData>();
        gSaveData->effectVolume = 9;
        Snd_Init();
    }

    static SndBankImage *place(const Bytes &bank)
    {
        void *image = Heap_Alloc(static_cast<i32>(bank.size()), 64, 0, kHeapAnyRegion);
        std::memcpy(image, bank.data(), bank.size());
        return static_cast<SndBankImage *>(image);
    }

    static void load(i32 flags, const Bytes &bank)
    {
        SndBankImage *image = place(bank);
        Snd_LoadBank(flags, image, 1);
        Heap_Free(image);
    }

    // The next frames of the mix.
    static std::vector<Stereo> hear(i32 frames)
    {
        const SDL_AudioSpec spec = {SDL_AUDIO_S16LE, 2, kMixRate};
        SDL_AudioStream *stream = SDL_CreateAudioStream(&spec, &spec);
        std::vector<Stereo> heard(frames);
        const int bytes = frames * static_cast<int>(sizeof(Stereo));
        mix(nullptr, stream, bytes, bytes);
        EXPECT_EQ(SDL_GetAudioStreamData(stream, heard.data(), bytes), bytes);
        SDL_DestroyAudioStream(stream);
        return heard;
    }

    // How many of the next frames sound, up to the last one that does.
    static i32 countSounding(i32 frames)
    {
        const std::vector<Stereo> heard = hear(frames);
        while (frames > 0 && heard[frames - 1] == Stereo{})
            frames--;
        return frames;
    }
};
