/*
 * Plays music and a row of effects through SDL's disk driver and looks at the samples that it
 * wrote. If a path is given in the environment, the sound is written there at its real speed and
 * not judged.
 */
#include "audio/device.h"
#include "main/game_main.h"
#include "modes/save/save_data.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "tests/run/folder.h"

#include <SDL3/SDL_audio.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <thread>
#include <vector>

namespace {

// The menus' sounds over their music, through the game, the mixer and the device to a file. To keep it:
//     KLEXANE_SOUND=/tmp/mix.raw; then sox -t s16 -r 44100 -c 2 /tmp/mix.raw /tmp/mix.wav
TEST(SoundScene, IsHeard)
{
    const TestFolder folder;
    const char *kept = std::getenv("KLEXANE_SOUND");
    const std::string path = kept ? kept : folder / "mix.raw";
    setenv("SDL_AUDIO_DRIVER", "disk", 1);
    setenv("SDL_AUDIO_DISK_OUTPUT_FILE", path.c_str(), 1);
    // A scale of 0.05 runs the device twenty times as fast, and the pauses shrink alike, from 500
    // to 25 ms.
    setenv("SDL_AUDIO_DISK_TIMESCALE", kept ? "1" : "0.05", 1);
    setenv("KLW_GS", "none", 1);
    setenv("KLW_SOUND", "1", 1);
    const auto pause = std::chrono::milliseconds(kept ? 500 : 25);

    Game_Init();
    gSaveData->effectVolume = gSaveData->musicVolume = 9;
    Bgm_Play(2070);
    constexpr i32 menus = 1, frontEnd = 2;
    Snd_LoadBankFile(frontEnd, 332);
    constexpr i32 effects[][2] = {{menus, 0}, {menus, 1}, {menus, 2}, {menus, 4}, {menus, 5}, {frontEnd, 55}};
    for (const auto &[bank, effect] : effects) {
        std::this_thread::sleep_for(pause);
        EXPECT_GE(Snd_PlaySe(bank, effect), 0);
        Snd_Update();
    }
    std::this_thread::sleep_for(pause);
    Adx_StopAll();
    // The file may be read only after the device is closed, when nothing more is written to it.
    SDL_CloseAudioDevice(Port_AudioDevice());

    if (kept)
        return;

    const std::string mix = folder.read("mix.raw");
    std::vector<i16> samples(mix.size() / sizeof(i16));
    std::memcpy(samples.data(), mix.data(), samples.size() * sizeof(i16));
    const auto [lowest, highest] = std::ranges::minmax(samples);
    // The first bound rules out silence, the second a mix that comes near the 65535 steps of 16
    // bits.
    EXPECT_GT(highest - lowest, 2000);
    EXPECT_LT(highest - lowest, 20000);
}

} // namespace
