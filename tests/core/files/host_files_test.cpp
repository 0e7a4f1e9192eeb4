/*
 * Checks how keys, disc names and partition numbers are turned into files on the host, and how
 * those files are read. Each test gets a folder of its own, which the fixture names in KLW_DATA
 * before the body runs. Tests write small files there, then compare either the path that is chosen
 * or the bytes that come back. The two can differ, because a file that has been read stays open
 * under its key while a path is looked up anew.
 */
#include "core/files/host_files.h"

#include "tests/run/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <vector>

namespace {

using testing::Each;

class HostFiles : public testing::Test {
protected:
    HostFiles() { setenv("KLW_DATA", data.path().c_str(), 1); }

    static std::string content(const char *key)
    {
        std::string text(100, '\0');
        // The result of the read becomes the length, so a short file gives a short string and an
        // empty one gives "".
        text.resize(Port_FileReadAt(key, 0, text.data(), text.size()));
        return text;
    }

    static std::string pathOf(u32 partition, i32 index, const char *name = nullptr)
    {
        char path[512];
        // On failure the buffer still holds the path that was tried, and the prefix lets one
        // comparison check both.
        return Port_FilePath(partition, index, name, path, sizeof(path)) ? path : std::string("no ") + path;
    }

    TestFolder data;
};

TEST_F(HostFiles, ReadsWholeSectorsAndPadsTheLast)
{
    data.write("zuq4us1/00007.bin", std::string(5000, 'x'));
    AdxFile *file = ADXF_OpenAfs(9, 7); // the partition's number counts to eight
    ASSERT_TRUE(file);
    EXPECT_EQ(ADXF_GetFsizeSct(file), 3);
    std::vector<char> buffer(4 * kSectorSize, '?');
    EXPECT_EQ(ADXF_ReadNw(file, 1, buffer.data()), 1);
    EXPECT_EQ(ADXF_Tell(file), 1);
    // Nine sectors are asked for, but only two are left after the first, so the count stops at the
    // end of the file.
    EXPECT_EQ(ADXF_ReadNw(file, 9, buffer.data() + kSectorSize), 2);
    EXPECT_THAT(std::vector(buffer.begin(), buffer.begin() + 5000), Each('x'));
    EXPECT_THAT(std::vector(buffer.begin() + 5000, buffer.begin() + 3 * kSectorSize), Each('\0'));
    // The fourth sector of the buffer must stay untouched: padding ends with the file's last
    // sector.
    EXPECT_EQ(buffer[3 * kSectorSize], '?');
    EXPECT_EQ(ADXF_GetStat(file), AdxFile::kReadEnded);
    EXPECT_EQ(ADXF_ReadNw(file, 1, buffer.data()), 0);
    ADXF_Close(file);
}

TEST_F(HostFiles, NamesBecomePathsOfTheDisc)
{
    data.write("disc/DATA/WQ4USOP.PSS", "movie");
    data.write("disc/DATA//SUB/A.ADX", "music");
    ADXF_Close(ADXF_Open("wq4usop.pss", nullptr));
    EXPECT_EQ(gPortMoviePath, data / "disc/DATA/WQ4USOP.PSS");
    AdxFile *music = ADXF_Open("\\sub\\a.adx;1", nullptr);
    ASSERT_TRUE(music);
    // The backslashes became slashes, the letters capitals, and ";1" was dropped. The leading
    // separator is kept, hence the double slash.
    EXPECT_STREQ(music->key, "disc/DATA//SUB/A.ADX");
    EXPECT_FALSE(ADXF_Open("sub", nullptr)); // a folder is no file
}

TEST_F(HostFiles, PartitionsTakeTheirFolderFromTheirName)
{
    EXPECT_EQ(ADXF_GetPtStat(5), 1);
    ADXF_LoadPartitionNw(5, "disc\\Dir/Other5.AFS;1", nullptr, nullptr);
    EXPECT_EQ(ADXF_GetPtStat(5), 3);
    data.write("other5/00001.bin", "x");
    EXPECT_EQ(pathOf(5, 1), data / "other5/00001.bin");
}

TEST_F(HostFiles, TranslationsComeBeforeModsAndThoseBeforeTheDisc)
{
    const char *key = "zuq4us1/00001.bin";
    const TestFolder translation;
    data.write(key, "disc");
    EXPECT_EQ(pathOf(1, 1), data / key);
    data.write(std::string("mods/") + key, "mod");
    EXPECT_EQ(pathOf(1, 1), data / (std::string("mods/") + key));
    EXPECT_EQ(content(key), "mod");

    translation.write(std::string("gamedata/mods/") + key, "translation");
    setenv("KLX_PTBR_ROOT", translation.path().c_str(), 1);
    EXPECT_EQ(pathOf(1, 1), translation / (std::string("gamedata/mods/") + key));
    // The read above opened the mod under this key, so the translation changes the path but not
    // the content.
    EXPECT_EQ(content(key), "mod"); // it stays open
}

TEST_F(HostFiles, AListedAliasAnswersForItsExactKey)
{
    data.write("zuq4us1/00001.bin", "disc");
    data.write("other.bin", "");
    const std::string other = data / "other.bin";
    // The entry without "=" is skipped, the one for another key does not match, and of the two for
    // file 1 the first wins.
    setenv("KLW_FILE_ALIAS", ("junk;zuq4us1/00002.bin=no;zuq4us1/00001.bin=" + other + ";zuq4us1/00001.bin=no").c_str(),
           1);
    EXPECT_EQ(pathOf(1, 1), other);
    EXPECT_EQ(pathOf(1, 2), "no " + (data / "no"));
    // A target that isn't there is looked for among the data.
    setenv("KLW_FILE_ALIAS", "zuq4us1/00002.bin=other.bin", 1);
    EXPECT_EQ(pathOf(1, 2), other);
    EXPECT_EQ(content("zuq4us1/00002.bin"), "");
}

TEST_F(HostFiles, TheFileThatWasUsedLongestAgoMakesRoom)
{
    const auto key = [](i32 index) { return "zuq4us1/" + std::to_string(10000 + index) + ".bin"; };
    for (i32 i = 0; i <= 32; i++)
        data.write(key(i), "old");
    for (i32 i = 0; i < 32; i++)
        content(key(i).c_str());
    // Reading file 0 again makes file 1 the one used longest ago, so file 32 pushes out file 1 and
    // file 0 keeps its old content.
    content(key(0).c_str());
    content(key(32).c_str()); // takes the place of file 1
    for (i32 i = 0; i < 32; i++)
        data.write(key(i), "new");
    EXPECT_EQ(content(key(0).c_str()), "old");
    EXPECT_EQ(content(key(1).c_str()), "new");
}

TEST_F(HostFiles, AMissingFileIsReportedWithItsPath)
{
    testing::internal::CaptureStderr();
    EXPECT_FALSE(ADXF_OpenAfs(2, 5));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "klw: file not found: " + (data / "zuq4us2/00005.bin") + "\n");
}

TEST_F(HostFiles, AStageThatIsTooLargeEndsTheProgram)
{
    const std::string path = data.write("zuq4us1/01522.bin", "");
    // One byte above the limit. Resizing gives the file its length without writing seven
    // megabytes.
    std::filesystem::resize_file(path, 7124993);
    EXPECT_EXIT(
        Port_FileSize("zuq4us1/01522.bin"), testing::ExitedWithCode(2),
        "klw: the stage file .*01522.bin is 7124993 bytes; the game has room for 7124992. It cannot be loaded.\n");
}

} // namespace
