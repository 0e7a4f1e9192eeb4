#include "setup/install/installed.h"
#include "tests/places.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

namespace {

TEST(Installed, WithoutMarksTheProgramsTell)
{
    const TestFolder folder;
    const std::string root = folder.path() / "";
    EXPECT_FALSE(Native_Installed(root));
    folder.link(std::string(kSampleFolder) + "/disc", "gamedata/disc");
    EXPECT_TRUE(Native_Installed(root));
    EXPECT_TRUE(base_english(root));
    EXPECT_TRUE(installed_language(root, true));
    EXPECT_TRUE(Native_EnglishInstalled(root)) << "its test can be repeated without a disc";

    folder.write("gamedata/disc/BIN/QXRP.BIN", "damaged");
    EXPECT_FALSE(Native_Installed(root));
    EXPECT_FALSE(installed_language(root, true));
    EXPECT_TRUE(base_english(root)) << "its disc repairs it where it lies";
    folder.write("gamedata/.installed-klx-w93rev2", kEnglishEdition.marker);
    EXPECT_TRUE(Native_Installed(root));
    EXPECT_FALSE(installed_language(root, true));
}

TEST(Installed, TheSecondEditionCountsWhenItIsMarked)
{
    const TestFolder folder;
    const std::string root = folder.path() / "";
    folder.write("gamedata/.klx-language", "es");
    folder.link(std::string(kSampleFolder) + "/disc", "gamedata/languages/en/disc");
    EXPECT_FALSE(installed_language(root, true));
    ASSERT_TRUE(Installed_Mark(Installed_LanguageFolder(root, true), kEnglishEdition));
    EXPECT_TRUE(installed_language(root, true));
    EXPECT_TRUE(Native_EnglishInstalled(root));
    EXPECT_FALSE(Native_SpanishInstalled(root));
}

} // namespace
