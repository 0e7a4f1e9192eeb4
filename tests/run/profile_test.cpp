/*
 * Starts installed copies of the program and checks which language set they take: by the settings,
 * by a given data folder, by the picker or by what the setup left behind. The answer is read from
 * the profile line among the errors, from the settings file or from the log of what was spoken.
 * The program changes the folder it runs in, so every test makes its own installation. The last
 * test is about the music tool that a start sets going.
 */
#include "tests/platform/threads.h"
#include "tests/run/installation.h"
#include "tests/run/pad_tape.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>

namespace {

using testing::HasSubstr;

constexpr const char *kInstalled = ".installed-klx-w93rev2";

// The Spanish set is the same sample data once more, so its contents don't tell which set was
// chosen. Only the profile line does.
void addSpanishSet(const Installation &installation)
{
    installation.folder.link(kSampleData, "gamedata/languages/es");
    installation.folder.write(std::string("gamedata/languages/es/") + kInstalled, "");
}

std::string profileLine(const char *name, const std::string &folder)
{
    // The line break at the end matters: without it, "data=gamedata" would also be found in
    // "data=gamedata/languages/es".
    return std::string("klx: game profile=") + name + " data=" + folder + "\n";
}

TEST(Profile, TheSettingsChooseAmongTheInstalledSets)
{
    // Each row writes the two files that decide, the player's wish and what is allowed, and names
    // the set that must come out. A wish that can't be met is no error: in the third row no
    // Portuguese set is installed, and the program starts in English.
    const struct {
        const char *name, *settings, *allowed, *profile, *data;
    } cases[] = {
        {"the folder's own set", "", "3", "English", "gamedata"},
        {"Spanish", "game_language=\"es\"\n", "3", "Spanish", "gamedata/languages/es"},
        {"Portuguese that isn't there", "game_language=\"pt-BR\"\n", "7", "English", "gamedata"},
        {"only Spanish allowed", "game_language=\"en\"\n", "1", "Spanish", "gamedata/languages/es"},
        {"nonsense allows the usual", "game_language=\"en\"\n", "9", "English", "gamedata"},
    };
    // A new installation for each row keeps the files of one row from deciding the next.
    for (const auto &c : cases) {
        const Installation installation;
        addSpanishSet(installation);
        installation.folder.write("qvo/languages.ini", c.allowed);
        installation.folder.write("settings.txt", c.settings);
        const ProgramRun run = installation.start({{"KLW_SETTINGS", "settings.txt"}});
        EXPECT_THAT(run.errors, HasSubstr(profileLine(c.profile, c.data))) << c.name;
        EXPECT_EQ(run.exitCode, Installation::kStarted) << c.name;
    }
}

TEST(Profile, AGivenFolderBringsItsOwnLanguageOrElseTheOther)
{
    const Installation installation;
    addSpanishSet(installation);
    installation.folder.write("settings.txt", "game_language=\"es\"\n");
    const std::string data = installation.folder / "gamedata";
    const std::map<std::string, std::string> environment = {{"KLW_DATA", data}, {"KLW_SETTINGS", "settings.txt"}};
    // The settings ask for Spanish, but the given folder has a set of its own, and that one
    // counts.
    EXPECT_THAT(installation.start(environment).errors, HasSubstr(profileLine("English", data)));

    // Without this file the folder no longer passes for the English set, and the program goes on
    // to the Spanish one below it. The first start has to come before this.
    std::filesystem::remove(data + "/disc/BIN/QXRP.BIN");
    EXPECT_THAT(installation.start(environment).errors, HasSubstr(profileLine("Spanish", data + "/languages/es")));
}

TEST(Profile, TheLanguagePickerSpeaksAndSavesTheChoice)
{
    // Either button must confirm. Each gets a fresh installation, because the first round leaves
    // Spanish in the settings and the second would then prove nothing.
    for (const auto confirm : {kPadCross, kPadStart}) {
        const Installation installation;
        addSpanishSet(installation);
        // The wait after the last press gives the program 60 frames to save the choice before the
        // end of the input ends it.
        const std::string pads =
            PadTape().wait(150).press(kPadLeft).wait(30).press(confirm).wait(60).write(installation.folder / "pads");
        runProgram({.program = installation.folder / "Klexane",
                    .environment = {{"KLW_SETTINGS", "settings.txt"},
                                    {"KLW_PAD_PLAY", pads},
                                    {"KLW_GS", "none"},
                                    {"KLW_NOSOUND", "1"},
                                    {"KLW_A11Y_LOG", "spoken.txt"},
                                    {"KLX_PROFILE_PICKER_TEST", "1"},
                                    {"KLX_PROFILE_NO_SPAWN_TEST", "1"}},
                    .folder = installation.folder.path(),
                    .until = "the recorded input has ended"});
        EXPECT_THAT(installation.folder.read("spoken.txt"), HasSubstr("Español. Textos y voces."));
        EXPECT_THAT(installation.folder.read("settings.txt"), HasSubstr("game_language=\"es\"")) << confirm;
    }
}

// Also after an earlier choice, as who chose in the setup has made one.
TEST(Profile, TheLanguageIsAskedForAtEachStart)
{
    const Installation installation;
    addSpanishSet(installation);
    installation.folder.write("settings.txt", "game_language=\"en\"\n");
    // The speech goes to the standard output, where runProgram() also listens for the last words.
    // The question itself thus ends the run, and no pad is needed.
    const ProgramRun run = runProgram({.program = installation.folder / "Klexane",
                                       .environment = {{"KLW_SETTINGS", "settings.txt"},
                                                       {"KLW_GS", "soft"},
                                                       {"KLW_NOSOUND", "1"},
                                                       {"KLW_A11Y_LOG", "/dev/stdout"}},
                                       .folder = installation.folder.path(),
                                       .until = "Select the game language"});
    EXPECT_THAT(run.output, HasSubstr("Select the game language. English."));
}

TEST(Profile, PortugueseChosenInTheSetupCountsOnce)
{
    const Installation installation;
    installation.folder.write("qvo/languages.ini", "7");
    installation.folder.write("qvo/setup/selected-game-language", "pt-BR");
    installation.folder.write("PTBR/game-text/translations/labels/pt-BR.json", "{}");
    installation.start({{"KLW_SETTINGS", ""}});
    EXPECT_TRUE(installation.folder.has("qvo/setup/selected-game-language")) << "left to the player's own start";
    // This start takes the choice over into the settings and removes the setup's file, so the
    // check that the first start left it alone has to stand between the two.
    installation.start({{"KLW_SETTINGS", "settings.txt"}});
    EXPECT_EQ(installation.folder.read("settings.txt"), "game_language=\"pt-BR\"\n");
    EXPECT_FALSE(installation.folder.has("qvo/setup/selected-game-language"));
}

TEST(Profile, TheMusicToolRunsUntilItsWorkIsDone)
{
    const Installation installation;
    // The script notes its arguments under another name and then renames the file. Whoever sees
    // "started" therefore finds it complete.
    const std::string tool = installation.folder.write("qvo/tools/KLX-Music.exe", "#!/bin/sh\n"
                                                                                  "echo \"$@\" > started.tmp\n"
                                                                                  "mv started.tmp started\n");
    // A file that isn't executable could not be started as a program.
    std::filesystem::permissions(tool, std::filesystem::perms::owner_all);
    installation.start({{"KLX_MUSIC_NO_CACHE", "1"}});
    installation.start();
    // The tool can outlast the program that started it, so its file may appear only after start()
    // has returned.
    comesTrue([&] { return installation.folder.has("started"); });
    EXPECT_EQ(installation.folder.read("started"), "--library gamedata qvo/music/v1 en\n");
    EXPECT_TRUE(installation.folder.has("qvo/music/v1"));
}

} // namespace
