#include "core/version.h"
#include "platform/file.h"
#include "platform/file_lock.h"
#include "platform/process.h"
#include "setup/install/installed.h"
#include "setup/install/progress.h"
#include "setup/install/worker.h"
#include "tests/places.h"
#include "tests/setup/pack_service.h"
#include "tests/setup/release_folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

// Cancels when a line begins like this.
std::vector<std::string> runWorker(const InstallRequest &request, const std::string &last = "@stopped")
{
    Native_Start(request);
    std::vector<std::string> lines;
    for (bool isRunning = true; isRunning; std::this_thread::yield()) {
        isRunning = Native_Running();
        for (std::string line; Native_Poll(&line);) {
            lines.push_back(line);
            if (line.starts_with(last))
                Native_Cancel();
        }
    }
    Native_Join();
    return lines;
}

// Kills the setup as soon as this file is there.
void setUpUntil(const ReleaseFolder &release, const std::string &file)
{
    ChildProcess setup;
    ASSERT_EQ(setup.start({.arguments = {release.folder / "Klexane-setup", "--install", kEnglishDisc}}), 0);
    for (std::string output; !release.folder.has(file) && !setup.exitCode();)
        setup.wait(5, &output);
    EXPECT_FALSE(setup.exitCode());
}

// The only test that unpacks a whole disc and plays on it.
TEST(Installer, AKilledInstallationGoesOnAndTheGameRunsInBothLanguages)
{
    Progress_Clear();
    const ReleaseFolder release(true);
    const TestFolder &folder = release.folder;
    const std::string early = "gamedata/zuq4us1/00001.bin";
    setUpUntil(release, "gamedata/zuq4us2/00000.bin");
    EXPECT_FALSE(Native_Installed(release.root()));
    const auto written = std::filesystem::last_write_time(folder / early);

    const ProgramRun run =
        release.setUp({"--install", kEnglishDisc, "--language", "both"}, PackService::start().environment());
    EXPECT_EQ(run.exitCode, 0) << run.output.substr(run.output.size() - std::min<std::size_t>(run.output.size(), 1000));
    EXPECT_THAT(run.output, StartsWith("@step 1 6 Disc image\n@note checking\n"
                                       "@ok KLX W93 Rev2 English: verified programs\n@step 2 6 Game data\n"));
    EXPECT_THAT(run.output, HasSubstr("@ok the demo fight ran to its end\n@step 5 6 Language package\n"));
    EXPECT_THAT(run.output, EndsWith("@ok the demo fight ran to its end\n@package 100\n@activity finalize\n@done " +
                                     release.root() + "Klexane\n"));
    EXPECT_EQ(std::filesystem::last_write_time(folder / early), written);
    EXPECT_EQ(folder.read(early), File_ReadWhole((kSampleData + "/zuq4us1/00001.bin").c_str()));
    EXPECT_EQ(folder.read("qvo/languages.ini"), "3\n");
    EXPECT_EQ(folder.read("KLX_VERSION.txt"), "KLX-v" KLEXANE_VERSION "|KLX-W93-Rev2|54540009");

    EXPECT_TRUE(Native_Installed(release.root()));
    EXPECT_TRUE(Native_EnglishInstalled(release.root()));
    EXPECT_TRUE(Native_SpanishInstalled(release.root()));

    const std::vector<std::string> lines = runWorker(
        {.root = release.root(), .languages = kInstallEnglish, .textures = kDownload, .portuguese = kDownload});
    EXPECT_EQ(lines.back(), "@done " + release.root() + "Klexane");
    EXPECT_THAT(lines, Contains("@step 4 4 Portuguese (Brazil) language pack"));
    EXPECT_EQ(folder.read("qvo/languages.ini"), "6\n");
    EXPECT_EQ(folder.read("qvo/setup/selected-game-language"), "pt-BR");
    EXPECT_TRUE(folder.has("textures/KLX-HD-Light-v1.0.zip"));
    EXPECT_TRUE(std::filesystem::is_empty(folder / "qvo/setup/cache"));

    // Neither a repair nor its test fight is a choice of language.
    EXPECT_EQ(release.setUp({"--install", kEnglishDisc}).exitCode, 0);
    EXPECT_EQ(folder.read("qvo/setup/selected-game-language"), "pt-BR");

    // The player chooses again before he has played.
    runWorker({.root = release.root(), .languages = kInstallSpanish});
    EXPECT_EQ(folder.read("qvo/languages.ini"), "5\n");
    EXPECT_FALSE(folder.has("qvo/setup/selected-game-language"));

    // And again after he has played in Portuguese.
    const auto play = [&release] {
        return runProgram({.program = release.folder / "Klexane",
                           .environment = {{"KLW_CRASH_TEST", "1"}, {"KLW_SETTINGS", "klw_settings.txt"}},
                           .folder = release.folder.path()})
            .errors;
    };
    folder.write("klw_settings.txt", "game_language=\"pt-BR\"\nvolume=7\n");
    EXPECT_THAT(play(), HasSubstr("data=gamedata\n"));
    runWorker({.root = release.root(), .languages = kInstallSpanish});
    EXPECT_THAT(play(), HasSubstr("data=gamedata/languages/es\n"));
    EXPECT_THAT(folder.read("klw_settings.txt"), HasSubstr("volume=7\n"));

    // What he had installed before comes back without a disc or a download.
    EXPECT_THAT(runWorker({.root = release.root(), .languages = kInstallBoth}),
                Contains("@skip verified language is installed"));
    EXPECT_EQ(folder.read("qvo/languages.ini"), "7\n");

    // The disk has damaged a file of both languages. One disc mends them.
    std::filesystem::remove(folder / "Klexane");
    release.writeGame();
    const std::string spanish = "gamedata/languages/es/zuq4us1/00001.bin", whole = folder.read(early);
    folder.write(early, "damaged");
    folder.write(spanish, "damaged");
    const std::vector<std::string> repair =
        runWorker({.root = release.root(), .image = kEnglishDisc, .languages = kInstallBoth});
    EXPECT_THAT(repair.back(), StartsWith("@done "));
    const std::string step = "@step 5 6 Language package";
    const auto check = std::ranges::find(repair, step);
    ASSERT_NE(check, repair.end());
    const auto download = std::find(check + 1, repair.end(), step); // its bar begins anew
    EXPECT_NE(download, repair.end());
    EXPECT_THAT(std::vector(check, download), Contains("@package 10"));
    EXPECT_TRUE(folder.read(early) == whole);
    EXPECT_TRUE(folder.read(spanish) == whole);
}

TEST(Installer, WhatHasNotPassedItsTestIsTestedAgain)
{
    Progress_Clear();
    const ReleaseFolder release;
    release.folder.link(kSampleData + "/disc", "gamedata/disc");
    release.writeGame("echo no fight");
    const InstallRequest again = {.root = release.root(), .languages = kInstallEnglish};
    EXPECT_THAT(runWorker(again), Contains(StartsWith("@stopped The game's demo fight did not finish.")));
    release.writeGame();
    const std::vector<std::string> lines = runWorker(again);
    EXPECT_EQ(lines.front(), "@step 1 1 Self-test");
    EXPECT_EQ(lines.back(), "@done " + release.root() + "Klexane");
    EXPECT_THAT(runWorker(again), ElementsAre("@activity finalize", "@done " + release.root() + "Klexane"));

    std::filesystem::remove(release.folder / "gamedata/disc/BIN/QXRP.BIN");
    EXPECT_EQ(runWorker({.root = release.root(), .languages = kInstallBoth}).back(), "@stopped ISO_REQUIRED");
}

// Who only adds a pack goes on in his language.
TEST(Installer, KeepsTheLanguageThatNobodyChanged)
{
    Progress_Clear();
    const ReleaseFolder release;
    release.folder.link(kSampleData + "/disc", "gamedata/disc");
    for (const bool keeps : {true, false}) {
        release.folder.write("klw_settings.txt", "game_language=\"pt-BR\"\n");
        runWorker({.root = release.root(), .languages = kInstallEnglish, .keepsLanguage = keeps});
        EXPECT_EQ(release.folder.read("klw_settings.txt").find("pt-BR") != std::string::npos, keeps);
    }
}

TEST(Installer, ACancelledOneEndsAtOnceAndLeavesQuestionsAlone)
{
    Progress_Clear();
    const ReleaseFolder release;
    const std::vector<std::string> lines = runWorker({.root = release.root(), .image = kEnglishDisc}, "@activity");
    EXPECT_EQ(lines.back(), "@stopped INSTALL_CANCELLED");
    release.folder.link(kSampleData + "/disc", "gamedata/disc");
    EXPECT_TRUE(Native_Installed(release.root()));
}

TEST(Installer, ARefusalIsTheLastLineAndInTheLog)
{
    const ReleaseFolder release;
    const std::string text = release.folder.write("text.iso", "no image");
    const struct {
        std::vector<std::string> arguments;
        std::string reason;
    } cases[] = {
        {{"--install", text}, "This file is not a disc image (.iso)."},
        {{"--install", kEnglishDisc, "--language", "en", "--language", "es"}, "LANGUAGE_ISO_MISMATCH"},
        {{"--install", kSpanishDisc, "--language", "en"}, "LANGUAGE_ISO_MISMATCH"},
    };
    for (const auto &c : cases) {
        const ProgramRun run = release.setUp(c.arguments);
        EXPECT_EQ(run.exitCode, 1);
        EXPECT_THAT(run.output, HasSubstr("\n@fail\n@stopped " + c.reason));
        EXPECT_THAT(release.folder.read("qvo/setup/install.log"), StartsWith(c.reason));
    }
    EXPECT_FALSE(release.folder.has("gamedata"));
}

TEST(Installer, EveryRunHasALastLine)
{
    const ReleaseFolder release;
    Worker_Start(release.root(), [] { throw Stop{"first\nsecond"}; });
    Worker_Start(release.root(), [] { throw std::bad_alloc(); });
    EXPECT_THAT(runWorker({.root = release.root()}),
                ElementsAre("@fail", "@stopped first\\nsecond", "@fail", "@stopped INSTALL_FAILED", "@fail",
                            "@stopped ISO_REQUIRED"));
}

TEST(Installer, OnlyOneWorksOnAFolder)
{
    const ReleaseFolder release;
    const FileLock other(release.folder.write("qvo/setup/lock", "").c_str());
    EXPECT_THAT(runWorker({.root = release.root(), .image = kEnglishDisc}),
                ElementsAre("@fail", "@stopped INSTALL_BUSY"));
}

TEST(Installer, AFolderThatCantBeWrittenIsNamed)
{
    const ReleaseFolder release;
    release.folder.write("qvo", "a file");
    EXPECT_THAT(runWorker({.root = release.root(), .image = kEnglishDisc}),
                ElementsAre("@fail", "@stopped FOLDER_NOT_WRITABLE: " + release.root() + "qvo/setup/lock"));
}

TEST(Installer, OtherArgumentsAreRefused)
{
    const ReleaseFolder release;
    const ProgramRun run = release.setUp({"--install", kEnglishDisc, "--language", "fr"});
    EXPECT_EQ(run.exitCode, 2);
    EXPECT_EQ(run.errors, "--language must be es, en or both.\n");

    std::filesystem::remove(release.folder / "Klexane.dat");
    const ProgramRun elsewhere = release.setUp({"--install", kEnglishDisc});
    EXPECT_EQ(elsewhere.exitCode, 2);
    EXPECT_THAT(elsewhere.errors, StartsWith("Klexane-setup --install works in a release folder"));
}

} // namespace
