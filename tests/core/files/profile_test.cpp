/*
 * Tests the choice between language editions, the restart that a change of language needs, and the
 * borrowing of Spanish music by the English game. The fixture builds a folder with two editions,
 * makes it the current one and only then initialises the profiles. The restart tests run this test
 * program again: environment variables tell the new process which test to run and what to expect,
 * and files it leaves in the folder show the outcome.
 */
#include "core/files/profile.h"

#include "core/settings.h"
#include "tests/platform/threads.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <fstream>

namespace {

// A folder with both editions, in which the game starts.
class ProfileChoice : public testing::Test {
protected:
    void SetUp() override
    {
        folder.link(kSampleData, "gamedata");
        folder.link(kSampleData, "gamedata/languages/es");
        folder.write("gamedata/languages/es/.installed-klx-w93rev2", "");
        std::filesystem::current_path(folder.path());
        unsetenv("KLW_DATA");
        // Comes last, once the editions, the current folder and the environment are in place.
        Port_GameProfileInit();
    }
    // Runs before the member folder is destroyed, so the process no longer stands inside it by
    // then.
    void TearDown() override { std::filesystem::current_path("/"); }

    static std::string language()
    {
        char code[16];
        // The fallback "none" tells a language that was never stored from a stored one.
        Port_SettingText("game_language", "none", code, sizeof(code));
        return code;
    }

    TestFolder folder;
};

TEST_F(ProfileChoice, IsOfferedWhenThereIsOne)
{
    EXPECT_TRUE(Port_GameProfileAvailable(kSpanish) && Port_GameProfileAvailable(kEnglish));
    EXPECT_FALSE(Port_GameProfileAvailable(kPortuguese));
    EXPECT_EQ(Port_GameProfilePrompt(), 1);
    // Each step overrules the one before: this variable turns the prompt off, the picker test
    // turns it on again, and skipping once wins over both after a new initialisation.
    setenv("KLW_GS", "none", 1);
    EXPECT_EQ(Port_GameProfilePrompt(), 0);
    setenv("KLX_PROFILE_PICKER_TEST", "1", 1);
    EXPECT_EQ(Port_GameProfilePrompt(), 1);
    setenv("KLX_PROFILE_SKIP_ONCE", "1", 1);
    Port_GameProfileInit();
    EXPECT_EQ(Port_GameProfilePrompt(), 0);
}

TEST_F(ProfileChoice, TheSameLanguageNeedsNoRestart)
{
    EXPECT_EQ(Port_GameProfileChoose(kEnglish), 1);
    EXPECT_EQ(language(), "en");
    EXPECT_EQ(Port_GameProfileChoose(kPortuguese), 0);
    EXPECT_STREQ(Port_GameProfileError(), "Install the English ISO once using the launcher.");
    // A refused choice leaves the stored language as it was.
    EXPECT_EQ(language(), "en");
    EXPECT_EQ(Port_GameProfileChoose(3), 0);
}

// In a restarted program this shows that the one before has left nothing behind but the player's language.
TEST(ProfileRestart, StartsAfresh)
{
    EXPECT_FALSE(std::getenv("klw_menu_font"));
    std::error_code error;
    for (const auto &open : std::filesystem::directory_iterator("/proc/self/fd"))
        EXPECT_NE(std::filesystem::read_symlink(open, error).filename(), "held");
    const char *const chosen = std::getenv("KLX_TEST_LANGUAGE");
    char language[16];
    Port_SettingText("game_language", "", language, sizeof(language));
    // In an ordinary run the variable is absent and no language may be stored.
    EXPECT_STREQ(language, chosen ? chosen : "");
}

TEST_F(ProfileChoice, AnotherLanguageRestartsTheProgramEvenIfItCantBeWrittenDown)
{
    setenv("KLX_TEST_LANGUAGE", "es", 1);
    // GoogleTest reads its variables at startup, so these affect the restarted program and not the
    // one running now.
    setenv("GTEST_FILTER", "ProfileRestart.StartsAfresh", 1);
    setenv("GTEST_OUTPUT", "xml:report", 1);
    setenv("klw_menu_font", "old", 1);
    const std::ofstream held(folder / "held");
    EXPECT_EXIT(Port_GameProfileChoose(kSpanish), testing::ExitedWithCode(0), "");
    // The restarted program may still be at work when the first one has ended. Waiting for the
    // closing tag avoids reading half a report.
    comesTrue([&] { return folder.read("report").ends_with("</testsuites>\n"); });
    EXPECT_THAT(folder.read("report"), testing::HasSubstr("<testsuites tests=\"1\" failures=\"0\""));
}

// Runs a second time from a file of its own, which is replaced meanwhile.
TEST(ProfileRestart, StartsWhatAnUpdateHasPutInItsPlace)
{
    // Only the second run has this variable. It moves the script over the program it was started
    // from, and the restart must then run the script.
    if (const char *const update = std::getenv("KLX_TEST_UPDATE")) {
        std::filesystem::rename(update, "program");
        ASSERT_TRUE(Port_Restart({}));
        return;
    }
    const TestFolder folder;
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    for (const char *end : {"", ".dat", ".mem"})
        folder.link(self + end, std::string("program") + end);
    std::filesystem::permissions(folder.write("new", "#!/bin/sh\n: > started\n"), std::filesystem::perms(0700));
    runProgram({.program = folder / "program",
                .environment = {{"KLX_TEST_UPDATE", "new"},
                                {"GTEST_FILTER", "ProfileRestart.StartsWhatAnUpdateHasPutInItsPlace"}},
                .folder = folder.path()});
    // The script leaves this file behind, which shows that the new content ran and not the old
    // program.
    EXPECT_TRUE(comesTrue([&] { return folder.has("started"); }));
}

TEST_F(ProfileChoice, EnglishCanPlayTheSpanishMusic)
{
    char path[600];
    // The explicit length keeps the zero byte, at which the literal would otherwise end.
    folder.write("gamedata/languages/es/zuq4us1/02069.bin", std::string("\x80\x00music", 7));
    folder.write("gamedata/languages/es/zuq4us1/02070.bin", "other");
    EXPECT_EQ(Port_GameProfileAnimeMusicPath(1, 2069, path, sizeof(path)), 0);
    Port_SettingSave("anime_music", 1);
    EXPECT_EQ(Port_GameProfileAnimeMusicPath(1, 2069, path, sizeof(path)), 1);
    EXPECT_STREQ(path, "gamedata/languages/es/zuq4us1/02069.bin");
    EXPECT_EQ(Port_GameProfileAnimeMusicPath(1, 2070, path, sizeof(path)), 0);
    EXPECT_EQ(Port_GameProfileAnimeMusicPath(1, 2068, path, sizeof(path)), 0);
    // The path has 39 characters and cannot fit into 20 bytes, so it is refused rather than cut
    // short.
    EXPECT_EQ(Port_GameProfileAnimeMusicPath(1, 2069, path, 20), 0);
}

} // namespace
