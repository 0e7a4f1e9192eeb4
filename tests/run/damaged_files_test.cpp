// Disc files that a full disk has left empty, or that were cut when they were copied.
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

class DamagedFiles : public testing::Test {
protected:
    DamagedFiles()
    {
        folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n");
        folder.link(kSampleData, "gamedata");
    }

    // Until the title is shown, which needs no player.
    ProgramRun start() const
    {
        return runProgram({.program = kGame,
                           .environment = {{"KLW_DATA", folder / "gamedata"},
                                           {"KLW_SAVES", folder / "saves"},
                                           {"KLW_SETTINGS", folder / "settings"},
                                           {"KLW_GS", "none"},
                                           {"KLW_NOSOUND", "1"}},
                           .folder = folder.path()});
    }

    TestFolder folder;
};

// The common files, a sound bank, and the archives of the first screens and of the title.
constexpr i32 kNeeded[] = {2, 4, 5, 331, 450, 474};

std::string keyOf(i32 file)
{
    char key[32];
    std::snprintf(key, sizeof key, "zuq4us1/%05d.bin", file - 1);
    return key;
}

TEST_F(DamagedFiles, AreNamedWhenTheyAreEmpty)
{
    for (const i32 file : kNeeded) {
        const std::string key = keyOf(file), whole = folder.read("gamedata/" + key);
        folder.write("gamedata/" + key, "");
        const ProgramRun run = start();
        EXPECT_EQ(run.exitCode, 2) << key;
        EXPECT_THAT(run.errors,
                    testing::EndsWith("klw: disc file " + std::to_string(file) + ": it is empty (" + key + ")\n"));
        folder.write("gamedata/" + key, whole);
    }
}

TEST_F(DamagedFiles, AreNamedWhenTheyAreCut)
{
    for (const i32 file : {5, 450, 474}) {
        const std::string key = keyOf(file), whole = folder.read("gamedata/" + key);
        folder.write("gamedata/" + key, whole.substr(0, whole.size() / 10));
        const ProgramRun run = start();
        EXPECT_EQ(run.exitCode, 2) << key;
        EXPECT_THAT(run.errors,
                    testing::EndsWith("klw: disc file " + std::to_string(file) + ": it is damaged (" + key + ")\n"));
        folder.write("gamedata/" + key, whole);
    }
}

} // namespace
