/*
 * Tests step_test, which starts the game in the given folder, lets it play a demo fight and judges
 * the result by its output. A shell script stands in the game's place, so each test decides what
 * is printed, how the program ends and whether it ends at all. play() returns the reason for a
 * stop, or "" if the fight finished, and log() reads what the step has recorded.
 */
#include "platform/clock.h"
#include "setup/install/self_test.h"
#include "tests/run/folder.h"
#include "tests/setup/raised.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

namespace {

using testing::HasSubstr;

// A folder with a script in the game's place.
class SelfTest : public testing::Test {
protected:
    std::string play(const std::string &script)
    {
        const std::string game = folder.write("Klexane", "#!/bin/sh\n" + script + "\n");
        // Without the right to execute it, the script couldn't be started as a program.
        std::filesystem::permissions(game, std::filesystem::perms::owner_all);
        return reasonOf([this] { step_test(folder.path() / "", folder / "gamedata/languages/es/"); });
    }
    std::string log() const { return folder.read("net_session/setup/install.log"); }

    TestFolder folder;
};

std::string failure(const std::string &lastLine)
{
    return "The game's demo fight did not finish. Its last line was:\n" + lastLine +
           "\nThe full output is in net_session/setup/install.log.";
}

TEST_F(SelfTest, TheGamePlaysForItself)
{
    // Set here to show that the step doesn't pass it on: the script prints nothing for it.
    setenv("KLW_REPLAY", "1", 1);
    // The line about the battle decides, even on the error output, and an exit code of 3 is no
    // failure.
    EXPECT_EQ(play("pwd; echo \"$KLW_DEMO,$KLW_SETTINGS,$KLW_GS,$KLW_REPLAY\"; echo $KLW_DATA $KLW_SAVES; "
                   "echo klw: battle finished >&2; exit 3"),
              "");
    const std::string root = folder.path() / "";
    // The shell's pwd gives the folder without symbolic links, hence canonical; the other paths
    // appear as they were handed over.
    EXPECT_EQ(log(), std::filesystem::canonical(folder.path()).string() + "\n1,,none,\n" + root +
                         "gamedata/languages/es/ " + root +
                         "gamedata/.selftest\nklw: battle finished\n\n[setup] the game exited with code 3 "
                         "(0x00000003)\n");
}

TEST_F(SelfTest, AFightWithoutAnEndIsAFailure)
{
    // Must not be taken for a crash of this run: the first case expects the line with the exit
    // code, not this text.
    folder.write("klw_crash.txt", "an old crash\n");
    // Signals and the shell's codes are reported as Windows codes: SEGV becomes 0xC0000005, which
    // is -1073741819 as a signed number, and 127 becomes 0xC0000135. When the game leaves a crash
    // file, its last line that isn't blank is quoted, without the carriage return.
    const struct {
        const char *script, *lastLine;
    } cases[] = {
        {"echo no; exit 2", "[setup] the game exited with code 2 (0x00000002)"},
        {"kill -SEGV $$", "[setup] the game exited with code -1073741819 (0xC0000005) (crashed: bad memory access)"},
        {"exit 127",
         "[setup] the game exited with code -1073741515 (0xC0000135) (a DLL the program needs was not found)"},
        {"printf 'address 5\\r\\n\\n' > klw_crash.txt; exit 1", "address 5"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(play(c.script), failure(c.lastLine)) << c.script;
    EXPECT_THAT(log(), HasSubstr("[setup] klw_crash.txt:\naddress 5"));
    std::filesystem::remove(folder / "Klexane");
    EXPECT_EQ(reasonOf([this] { step_test(folder.path() / "", ""); }),
              "The game could not be started: No such file or directory");
}

TEST_F(SelfTest, AGameThatNeverEndsIsEnded)
{
    // Moves the clock only once the script runs, so that the five minutes pass during the game and
    // not before its start. Nobody has to wait for them.
    std::thread clock([this] {
        while (!folder.has("started"))
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        Clock_Forward(5 * 60 * 1'000'000'000ull);
    });
    // With exec, sleep takes the shell's place, so ending the process ends sleep too. The code -9
    // stands for SIGKILL.
    EXPECT_EQ(play("touch started; exec sleep 1000"),
              failure("[setup] the game exited with code -9 (0xFFFFFFF7) (it went on for more than 5 minutes)"));
    // The thread uses the fixture's folder, and destroying a thread that wasn't joined would end
    // the whole program.
    clock.join();
}

} // namespace
