/*
 * Tests the card tasks that saving is built on, together with their checksum and error codes. A
 * task is called again and again, does a step each time and returns true when it is done; its
 * findings are then in gMcCardPort. Its progress is kept between calls, so a task that is to run
 * again from the start needs McCard_ResetStep first. The fixture describes a save of known sizes
 * in a folder of its own, and the tests compare the files there with the buffers.
 */
#include "modes/save/card.h"

#include "main/game_main.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

namespace {

constexpr i32 kIconSize = 40090;
constexpr i32 kDataSize = 16384;

class Cards : public testing::Test {
protected:
    Cards()
    {
        setenv("KLW_GS", "none", 1);
        setenv("KLW_SAVES", saves.path().c_str(), 1);
        Game_Init();
        files->iconData = icon;
        files->iconSize = kIconSize;
        files->titleBreak = 24;
        std::strcpy(files->title, "title");
        // With -1 the folder name gets no number. With 6, as in a later test, it ends in 06.
        McCardFile_SetNames(files, "QXRA5", -1, 0, 0);
    }

    // Returns the number of calls until a task is done, or 0 when it doesn't end.
    template <class Task>
    static i32 run(Task task)
    {
        // At most 39 calls, so a task that never finishes gives 0 instead of hanging the test.
        // Some tests expect that 0.
        for (i32 calls = 1; calls < 40; calls++) {
            if (task())
                return calls;
        }
        return 0;
    }

    i32 create()
    {
        return run([this] { return McCard_CreateSave(0, files); });
    }
    i32 write()
    {
        return run([this] { return McCard_WriteSave(0, data, kDataSize, files); });
    }

    TestFolder saves;
    const std::string folder = "card1/BASLUS-58203QXRA5/";
    // Static, so bytes that one test puts into the buffers are still there in the next. A test
    // sets the bytes that it checks.
    inline static McCardFile sFiles;
    inline static u8 sIcon[kIconSize];
    inline static u8 sData[kDataSize];
    McCardFile *files = &sFiles;
    u8 *icon = sIcon;
    u8 *data = sData;
};

TEST(CardSum, IsStoredInTheFirstEightBytes)
{
    // The nines stand where the sums go and must not count. Byte 9 has an odd place and gives the
    // first word, 2; bytes 8 and 10 have even places and give the second, 1 + 3 = 4. With a length
    // of 9 only byte 8 is left, so the second word becomes 1. A length of 0 is refused.
    u8 record[11] = {9, 9, 9, 9, 9, 9, 9, 9, 1, 2, 3};
    EXPECT_EQ(McCard_Checksum(record, 11, 1), 0);
    EXPECT_EQ(0, std::memcmp(record, "\x02\0\0\0\x04\0\0\0\x01\x02\x03", 11));
    McCard_Checksum(record, 9, 1);
    EXPECT_EQ(record[4], 1);
    EXPECT_EQ(McCard_Checksum(record, 0, 1), 1);
}

TEST(CardSum, RefusesARecordOnlyWhenBothWordsAreWrong)
{
    constexpr i32 kSize = 300;
    // Bytes 0 to 3 and 4 to 7 hold the two sums. {0, 4} spoils both and {0} just one; {100, 101}
    // changes an even and an odd place and so both results, where {100} changes one.
    const struct {
        std::vector<i32> changed;
        i32 refused;
    } cases[] = {{{}, 0}, {{0}, 0}, {{7}, 0}, {{100}, 0}, {{101}, 0}, {{0, 4}, 1}, {{3, 7}, 1}, {{100, 101}, 1}};
    for (const auto &c : cases) {
        u8 record[kSize] = {};
        McCard_Checksum(record, kSize, 1);
        for (const i32 place : c.changed)
            record[place] ^= 0x21;
        EXPECT_EQ(McCard_Checksum(record, kSize, 0), c.refused) << testing::PrintToString(c.changed);
    }
}

TEST(CardErrors, SomeEndADialogue)
{
    // The codes lie on both sides of each border: -11 to -19, -40 to -59 and -70 to -79 are fatal,
    // while -10, -20, -39, -60, -69 and -80 are not.
    for (const i32 code : {-11, -19, -40, -59, -70, -79})
        EXPECT_TRUE(McCard_IsFatalError(code)) << code;
    for (const i32 code : {1, 0, -1, -4, -8, -10, -20, -39, -60, -69, -80, -200})
        EXPECT_FALSE(McCard_IsFatalError(code)) << code;
}

TEST_F(Cards, ASaveIsThreeFilesInAFolder)
{
    icon[5] = 'i';
    data[9] = 'd';
    // With no save on the card the task never reports success. The reason is in syncResult.
    EXPECT_EQ(run([this] { return McCard_CheckFiles(0, files); }), 0);
    EXPECT_EQ(gMcCardPort[0].syncResult, kCardMissing);
    EXPECT_EQ(create(), 14);
    EXPECT_NE(write(), 0);
    EXPECT_NE(run([this] { return McCard_CheckFiles(0, files); }), 0);

    EXPECT_EQ(saves.read(folder + "BASLUS-58203QXRA5"), std::string(reinterpret_cast<char *>(data), kDataSize));
    EXPECT_EQ(saves.read(folder + "qxrsm.ico"), std::string(reinterpret_cast<char *>(icon), kIconSize));
    const std::string head = saves.read(folder + "icon.sys");
    EXPECT_EQ(head.size(), 964);
    EXPECT_EQ(head.substr(0, 8), std::string("PS2D\0\0\x18\0", 8));
    EXPECT_STREQ(head.c_str() + 192, "title");
    EXPECT_STREQ(head.c_str() + 388, "qxrsm.ico");
}

TEST_F(Cards, ASaveInItsPlaceIsWrittenAgain)
{
    create();
    write();
    saves.write(folder + "icon.sys", "damaged");
    saves.write(folder + "qxrsm.ico", "damaged");
    // Creating over an existing save takes the same 14 calls as on an empty card and replaces the
    // damaged files.
    EXPECT_EQ(create(), 14);
    EXPECT_EQ(saves.read(folder + "icon.sys").size(), 964);
    saves.write(folder + "qxrsm.ico", "damaged");
    data[9] = 'n';
    // Writing the data also renews the icon file, which was damaged again after create().
    EXPECT_NE(write(), 0);
    EXPECT_EQ(saves.read(folder + "BASLUS-58203QXRA5")[9], 'n');
    EXPECT_EQ(saves.read(folder + "qxrsm.ico").size(), kIconSize);
}

TEST_F(Cards, MeasuresWhatASaveLacks)
{
    create();
    write();
    const auto need = [this](i32 replay) {
        // The task runs several times here, and without the reset it would still be in the
        // finished state of the last run.
        McCard_ResetStep();
        EXPECT_NE(run([this, replay] { return McCard_CalcNeed(0, files, replay); }), 0);
        return gMcCardPort[0].sizeOrNeed;
    };
    EXPECT_EQ(need(0), 0);
    // In units of 1024 bytes: a replay's 107 of data instead of 16, and 48 of icon instead of 40,
    // make 99 more than the save already takes.
    EXPECT_EQ(need(1), 107 - 16 + 48 - 40);
    // 10'000 bytes round up to 10 units, which leaves 6 of the 16 missing.
    std::filesystem::resize_file(saves / (folder + "BASLUS-58203QXRA5"), 10'000);
    EXPECT_EQ(need(0), 6);
}

TEST_F(Cards, ReadsPartOfASaveOrAllOfIt)
{
    data[100] = 42;
    create();
    write();
    u8 buffer[kDataSize + 1] = {};
    EXPECT_NE(run([&] { return McCard_ReadFile(0, buffer, 101, files); }), 0);
    EXPECT_EQ(gMcCardPort[0].readFlags, McCardPort::kReadWhole);
    EXPECT_EQ(buffer[100], 42);
    // A finished read reports success at once until it is reset, which is why the next read resets
    // first.
    EXPECT_TRUE(McCard_ReadFile(0, buffer, 101, files));
    McCard_ResetStep();
    // One byte more than the file has. The task still finishes, and only readFlags tells that the
    // data ran short.
    EXPECT_NE(run([&] { return McCard_ReadFile(0, buffer, kDataSize + 1, files); }), 0);
    EXPECT_EQ(gMcCardPort[0].readFlags, McCardPort::kReadShort);

    EXPECT_NE(run([this] { return McCard_LoadFile(0, files); }), 0);
    EXPECT_EQ(gMcCardPort[0].sizeOrNeed, kDataSize);
    EXPECT_EQ(gMcCardPort[0].loadBuffer[100], 42);
}

TEST_F(Cards, AnAbandonedTaskLeavesNoFileOpen)
{
    create();
    write();
    // Breaks the writing off after 0 to 29 calls, so that each early step gets interrupted, and
    // drops it by a reset and by a probe in turn. The write at the end has to work in spite of
    // that.
    for (i32 calls = 0; calls < 30; calls++) {
        for (i32 i = 0; i < calls; i++)
            McCard_WriteSave(0, data, kDataSize, files);
        if (calls % 2)
            McCard_ResetStep();
        else
            McCard_Probe(0);
    }
    EXPECT_NE(write(), 0);
}

TEST_F(Cards, TellsOnceWhatIsOnTheCard)
{
    create();
    write();
    EXPECT_EQ(run([] { return McCard_FindSystemSave(0); }), 2);
    EXPECT_EQ(gMcCardPort[0].syncResult, 1);
    // The same question again gives no second answer.
    EXPECT_EQ(run([] { return McCard_FindSystemSave(0); }), 0);
    // Names a replay that was never written, so the search ends with 0 found, while the listing
    // after it still finds the one save.
    McCardFile_SetNames(files, "QXRA5R", 6, 0, 1);
    EXPECT_STREQ(files->folder, "BASLUS-58203QXRA5R06");
    EXPECT_STREQ(files->iconPath[2], "/BASLUS-58203QXRA5R06/qxrsmr.ico");
    McCard_ResetStep();
    EXPECT_EQ(run([this] { return McCard_FindSave(0, files); }), 2);
    EXPECT_EQ(gMcCardPort[0].syncResult, 0);
    EXPECT_EQ(run([] { return McCard_ReadDir(0); }), 2);
    EXPECT_EQ(gMcCardPort[0].syncResult, 1);
    EXPECT_EQ(run([] { return McCard_GetInfo(0); }), 2);
    EXPECT_EQ(gMcCardPort[0].cardType, McCardPort::kConsoleCard);
    EXPECT_EQ(gMcCardPort[0].freeKb, 8000);
}

} // namespace
