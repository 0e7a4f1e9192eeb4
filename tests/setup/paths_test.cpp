/*
 * Tests the installer's helpers for paths: creating folders, choosing names for backups, checking
 * names from archives and bringing paths into one form for comparison. The first two work on a
 * temporary folder and stop with a reason when they can't go on; the others only handle strings.
 */
#include "setup/install/paths.h"
#include "tests/run/folder.h"
#include "tests/setup/raised.h"

#include <gtest/gtest.h>

namespace {

TEST(SetupPaths, FoldersAreCreatedUnlessAFileIsInTheWay)
{
    const TestFolder folder;
    const std::string root = folder.path();
    // Backslashes, doubled slashes and one at the end are all accepted, and the second call shows
    // that existing folders are no error.
    ensure_directories(root + "/a\\b//c/");
    EXPECT_TRUE(std::filesystem::is_directory(root + "/a/b/c"));
    ensure_directories(root + "/a/b/c");
    folder.write("file", "");
    EXPECT_EQ(reasonOf([&] { ensure_directories(root + "/file/x"); }),
              "A file blocks the required directory " + root + "/file.");
    // The proc file system takes no new folders, not even from root, so this fails whoever runs
    // the test.
    EXPECT_EQ(reasonOf([] { ensure_directories("/proc/none"); }),
              "Could not create directory /proc/none. Is the disk full or the folder read-only?");
}

TEST(SetupPaths, NoBackupReplacesAnother)
{
    const TestFolder folder;
    const std::string root = folder.path() / "", first = root + "qvo/setup/old/fonts/a.ttf";
    // Choosing a path creates nothing: the name stays free until the test writes a file there.
    EXPECT_EQ(unique_backup_path(root, "fonts/a.ttf", "old"), first);
    folder.write("qvo/setup/old/fonts/a.ttf", "");
    EXPECT_EQ(unique_backup_path(root, "fonts/a.ttf", "old"), first + ".backup-1");
    // Numbers go up to 999. Once the plain name and all of these are taken, the call stops instead
    // of giving a name that is in use.
    for (i32 i = 1; i < 1000; i++)
        folder.write("qvo/setup/old/fonts/a.ttf.backup-" + std::to_string(i), "");
    EXPECT_EQ(reasonOf([&] { unique_backup_path(root, "fonts/a.ttf", "old"); }),
              "Could not choose a safe backup path for fonts/a.ttf.");
}

TEST(SetupPaths, AnArchivesNamesStayInItsFolder)
{
    // Dots are refused only as a whole part of the path: "..a/b.." passes, "a/.." doesn't. Slashes
    // at the end are cut from a folder's name but refused in a file's, and 500 characters are the
    // most that a name may have.
    const struct {
        std::string name;
        bool isDirectory;
        std::string result; // empty when it is refused
    } cases[] = {
        {"a/b.txt", false, "a/b.txt"},
        {"a\\b.txt", false, "a/b.txt"},
        {"..a/b..", false, "..a/b.."},
        {"a/b//", true, "a/b"},
        {std::string(500, 'a'), false, std::string(500, 'a')},
        {std::string(501, 'a'), false, ""},
        {"", false, ""},
        {"/", true, ""},
        {"/a", false, ""},
        {"\\a", false, ""},
        {"a/", false, ""},
        {"a//b", true, ""},
        {"./a", false, ""},
        {"a/..", true, ""},
        {"a\\..\\b", false, ""},
        {"D:a", false, ""},
        {"a\nb", false, ""},
    };
    for (const auto &c : cases) {
        // A copy, since the function rewrites the name in place, as when "a\\b.txt" becomes
        // "a/b.txt".
        std::string name = c.name;
        EXPECT_EQ(valid_zip_relative_path(&name, c.isDirectory) ? name : "", c.result) << c.name;
    }
}

TEST(SetupPaths, PathsAreComparedWithoutLetterCase)
{
    EXPECT_EQ(normalized_path("D:\\Games\\Textures\\"), "d:/games/textures");
    // The slash at the end goes, but a path of nothing but slashes keeps one.
    EXPECT_EQ(normalized_path("//"), "/");
}

} // namespace
