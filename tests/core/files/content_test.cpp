/*
 * Checks how added songs and stages are found in folders, named, ordered and put in place of the
 * game's own files. The Content fixture points KLW_SONGS and KLW_STAGES at the same folder, so
 * file extensions and the lists songs.txt and maps.txt keep the two apart. Stages also determine
 * the size of the buffer that they are loaded into, which the later tests measure at its limits.
 */
#include "core/files/content.h"

#include "tests/run/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using testing::ElementsAre;

// An empty disc stream that stands for a song in another format.
const std::string kMarker = std::string("\x80\x00", 2) + std::string(46, ' ') + "KLW:MP3\x01";

std::vector<std::string> songs()
{
    std::vector<std::string> names;
    for (i32 i = 0; i < PortSongs_Count(); i++)
        names.push_back(PortSongs_Name(i));
    return names;
}

std::vector<std::string> stages()
{
    std::vector<std::string> names;
    for (i32 i = 0; i < PortStages_Count(); i++)
        names.push_back(PortStages_Name(i));
    return names;
}

class Content : public testing::Test {
protected:
    Content()
    {
        setenv("KLW_SONGS", folder.path().c_str(), 1);
        setenv("KLW_STAGES", folder.path().c_str(), 1);
    }
    TestFolder folder;
};

TEST_F(Content, ListedSongsComeFirstAndTheOthersFollowByName)
{
    // One usable line remains: spaces around both parts are dropped, and a remark, a line without
    // a bar and files that don't exist add nothing. The files that aren't listed follow regardless
    // of upper and lower case, with underscores turned into spaces.
    folder.write("songs.txt", " last.wav |  The Last \n# no.mp3|No\nno bar\n\tindented.mp3|No\ngone.mp3|Gone\n");
    for (const char *file : {"last.wav", "Beta_two.mp3", "alpha.FLAC", "beta_one.adx", "notes.txt"})
        folder.write(file, "");
    EXPECT_THAT(songs(), ElementsAre("The Last", "alpha", "beta one", "Beta two"));
    EXPECT_EQ(PortSongs_Offset(1), 257);
    EXPECT_EQ(PortSongs_Offset(4), 0);
    char path[200];
    EXPECT_EQ(PortSongs_Alias("zuq4us3/73000.bin", path, sizeof(path)), 1);
    EXPECT_EQ(path, folder / "last.wav");
    EXPECT_EQ(PortSongs_Alias("zuq4us3/73005.bin", path, sizeof(path)), 0);
    EXPECT_TRUE(PortSongs_IsFile((folder / "alpha.FLAC").c_str()));
    EXPECT_FALSE(PortSongs_IsFile((folder / "notes.txt").c_str()));
}

TEST_F(Content, AListFromWindowsNamesItsFilesInItsOwnWay)
{
    // The list starts with a byte order mark, ends its lines with CR LF and spells the names in
    // other cases than the files. The mark must not become part of the first name, and the path
    // uses the file's real spelling.
    folder.write("songs.txt", "\xEF\xBB\xBF"
                              "theme.MP3|Theme\r\nBOSS.wav|The Boss\r\n");
    folder.write("maps.txt", "\xEF\xBB\xBF"
                             "Lake.UNK|The Lake\r\n");
    for (const char *file : {"Theme.mp3", "boss.wav", "lake.unk"})
        folder.write(file, "x");
    EXPECT_THAT(songs(), ElementsAre("Theme", "The Boss"));
    EXPECT_THAT(stages(), ElementsAre("The Lake"));
    char path[200];
    PortSongs_Alias("zuq4us3/73000.bin", path, sizeof(path));
    EXPECT_EQ(path, folder / "Theme.mp3");
}

TEST_F(Content, AConvertedSongIsPlayedFromItsOriginal)
{
    folder.write("songs.txt", "listed.adx|Listed\n");
    // The first two have an MP3 beside them, which is played in their place and doesn't appear as
    // a second song. The third has none and is still listed.
    for (const char *file : {"listed", "scanned", "alone"})
        folder.write(std::string(file) + ".adx", kMarker);
    folder.write("listed.mp3", "");
    folder.write("scanned.MP3", "");
    EXPECT_THAT(songs(), ElementsAre("Listed", "alone", "scanned"));
    char path[200];
    PortSongs_Alias("zuq4us3/73000.bin", path, sizeof(path));
    EXPECT_EQ(path, folder / "listed.mp3");
}

TEST_F(Content, ThereIsRoomForFortySongs)
{
    // Names from 100 to 140 all have three digits, so sorting them as text keeps the order of the
    // numbers and the last one is left out.
    for (i32 i = 0; i < 41; i++)
        folder.write(std::to_string(100 + i) + ".mp3", "");
    testing::internal::CaptureStderr();
    EXPECT_EQ(PortSongs_Count(), 40);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "klw: songs: more than 40 added, 140.mp3 is left out\nklw: songs: 40 added from " +
                  folder.path().string() + "\n");
}

TEST_F(Content, TheLargestStageDecidesTheStageBuffer)
{
    folder.write("my_big_map.unk", "x");
    folder.write("empty.unk", "");
    std::filesystem::resize_file(folder / "my_big_map.unk", 8000000);
    EXPECT_THAT(stages(), ElementsAre("my big map"));
    EXPECT_EQ(gPortExtraStages[0], 99);
    // Sizes are rounded up to a multiple of 2048: 8000000 / 2048 = 3906.25, so 3907 * 2048 =
    // 8001536.
    EXPECT_EQ(Port_StageBufSize(), 8001536);
    char path[200];
    // The picture's path is given although no such file exists. A buffer that is too short and a
    // stage that isn't there both give 0.
    EXPECT_EQ(PortStages_ImagePath(0, path, sizeof(path)), 1);
    EXPECT_EQ(path, folder / "my_big_map.png");
    EXPECT_EQ(PortStages_ImagePath(0, path, 10), 0);
    EXPECT_EQ(PortStages_ImagePath(1, path, sizeof(path)), 0);
    EXPECT_EQ(PortStages_Alias("zuq4us3/65536.bin", path, sizeof(path)), 1);
    EXPECT_EQ(path, folder / "my_big_map.unk");
}

TEST_F(Content, TheStageBufferCanBeGiven)
{
    const struct {
        const char *size;
        // 7124992 is the least and 67108864 the most that can be given. One byte above the least
        // is rounded up to the next 2048.
        i32 buffer;
    } cases[] = {{"100", 7124992}, {"7124993", 7127040}, {"0x5000000", 67108864}};
    for (const auto &c : cases) {
        setenv("KLW_STAGE_BUF", c.size, 1);
        EXPECT_EQ(Port_StageBufSize(), c.buffer) << c.size;
    }
    setenv("KLW_STAGE_BUF", "100", 1);
    // The size is one byte more than the buffer holds. The limit counts for stage files alone, and
    // the numbers next to their range, 01521 and 01720, must pass.
    for (const char *stage : {"zuq4us3/65536.bin", "zuq4us1/01522.bin", "zuq4us1/01719.bin"})
        EXPECT_FALSE(Port_StageFits(stage, 7124993)) << stage;
    for (const char *other : {"zuq4us3/65535.bin", "zuq4us3/73000.bin", "zuq4us1/01521.bin", "zuq4us1/01720.bin"})
        EXPECT_TRUE(Port_StageFits(other, 7124993)) << other;
}

TEST(ContentFolders, OldMapsServeWhenTheNewFolderHasNone)
{
    const TestFolder root;
    setenv("KLX_CONTENT_ROOT", root.path().c_str(), 1);
    // The new folder exists but holds no stage, so its mere presence must not keep the old one
    // from being used.
    root.write("stages/readme.txt", "");
    root.write("maps/old.unk", "x");
    EXPECT_THAT(stages(), ElementsAre("old"));
    EXPECT_EQ(PortStages_Dir(), root / "maps");
}

TEST(ContentFolders, StagesOfOtherMeansAreGivenByNumber)
{
    // Decimal and hexadecimal numbers are both read, so 0x30 gives 48. Nothing counts from the
    // word on, which leaves out the 5.
    setenv("KLW_EXTRA_STAGES", "40, 0x30,end 5", 1);
    PortStages_Init();
    ASSERT_EQ(gPortExtraStageCount, 2);
    EXPECT_EQ(gPortExtraStages[0], 40);
    EXPECT_EQ(gPortExtraStages[1], 48);
    EXPECT_STREQ(PortStages_Name(0), "");
}

} // namespace
