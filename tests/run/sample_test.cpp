// What the sample data offers, each of it once: its fighters, its stages and the music of its menus.
#include "sys/files/file.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <iterator>

namespace {

using testing::HasSubstr;
using testing::Not;

// A character counts as present when the file of its pack exists in the sample data. The numbers
// come out in rising order.
std::vector<i32> listFighters()
{
    constexpr i32 kFirstPack = 4150, kCharacters = 250;
    std::vector<i32> fighters;
    for (i32 character = 0; character < kCharacters; character++) {
        const DiscPlace place = File_GetPlace(kFirstPack + character);
        char file[32];
        // Partition 1 and index 42, for example, give "/zuq4us1/00042.bin".
        std::snprintf(file, sizeof(file), "/zuq4us%d/%05d.bin", place.partition, place.index);
        if (std::filesystem::exists(kSampleData + file))
            fighters.push_back(character);
    }
    return fighters;
}

TEST(Sample, EveryFighterAndEveryStageHasABattle)
{
    constexpr i32 kStages[] = {1, 2, 4, 5, 6, 16, 25, 27, 29};
    const std::vector<i32> fighters = listFighters();
    const std::size_t count = fighters.size();
    // Two fighters for each stage are needed for every stage to get its turn: 18 fighters make
    // nine battles, one on each of the nine stages.
    ASSERT_GE(count, 2 * std::size(kStages));
    for (std::size_t i = 0; i < count; i += 2) {
        // With an odd number the last fighter meets the first: of 19, the one at 18 is paired with
        // the one at 19 % 19 = 0.
        const std::string pair[] = {std::to_string(fighters[i]), std::to_string(fighters[(i + 1) % count])};
        // The stage changes with each pair and starts again after the last: the pair at 18 is the
        // tenth, and 9 % 9 leads back to stage 1.
        const std::string stage = std::to_string(kStages[i / 2 % std::size(kStages)]);
        // No last words are given here, so the program is left to end by itself, within the usual
        // limit.
        const ProgramRun run = runProgram({.program = kGame,
                                           .environment = {{"KLW_DATA", kSampleData},
                                                           {"KLW_GS", "none"},
                                                           {"KLW_NOSOUND", "1"},
                                                           {"KLW_DEMO", "1"},
                                                           {"KLX_RENDER_TEST", "1"},
                                                           {"KLW_CHARA", pair[0]},
                                                           {"KLX_TEST_OPP_CHARA", pair[1]},
                                                           {"KLX_TEST_STAGE", stage}}});
        EXPECT_THAT(run.output, HasSubstr("klw: battle finished"))
            << pair[0] << " against " << pair[1] << " on stage " << stage << ": " << run.errors;
        EXPECT_THAT(run.errors, Not(HasSubstr("file not found")));
    }
}

TEST(Sample, EveryMenuHasItsMusic)
{
    const TestFolder folder;
    const std::string settings = folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n");
    // Steps that menus begin with.
    for (const i32 step : {1, 4, 6, 13, 14, 18, 20, 23, 24, 33, 34, 35, 38, 39, 44, 48, 53, 60, 62, 70, 80}) {
        // The run ends at the first thing that player 0 reports, whatever it is. A report other
        // than a start thus shows up at once, and only silence lasts until the limit. The dummy
        // driver lets the sound run on a machine without a sound device.
        const ProgramRun run = runProgram({.program = kGame,
                                           .environment = {{"KLW_DATA", kSampleData},
                                                           {"KLW_SAVES", folder / "saves"},
                                                           {"KLW_SETTINGS", settings},
                                                           {"KLW_GS", "none"},
                                                           {"KLX_TEST_MODE", std::to_string(step)},
                                                           {"KLW_SOUND", "1"},
                                                           {"KLW_SND_VERBOSE", "1"},
                                                           {"SDL_AUDIO_DRIVER", "dummy"}},
                                           .until = "adx: player 0: "});
        EXPECT_THAT(run.errors, HasSubstr("adx: player 0: start")) << "step " << step;
    }
}

} // namespace
