/*
 * Drives the memory card calls against a folder on the host and checks both their answers and the
 * files they leave. A call only accepts a request; its answer is fetched afterwards with
 * Port_CardSync, and the fixture's helpers wrap that pair. The later tests deal with saving: what
 * is written reaches the real file when the handle is closed, so a kill or a full disk leaves the
 * old save whole.
 */
#include "core/files/memory_card.h"

#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <sys/resource.h>

namespace {

class MemoryCard : public testing::Test {
protected:
    MemoryCard() { setenv("KLW_SAVES", saves.path().c_str(), 1); }

    // What the console's call answers, once the game has asked for it.
    static i32 result(i32 accepted)
    {
        EXPECT_EQ(accepted, 0);
        i32 command, value;
        // The first sync hands over the answer and the second finds nothing pending, so an answer
        // can be fetched only once.
        EXPECT_EQ(Port_CardSync(0, &command, &value), 1);
        EXPECT_EQ(Port_CardSync(0, &command, &value), -1);
        return value;
    }

    static i32 open(const char *path, i32 mode) { return result(Port_CardOpen(0, 0, path, mode)); }
    static i32 write(i32 handle, std::string_view text)
    {
        return result(Port_CardWrite(handle, text.data(), static_cast<i32>(text.size())));
    }
    static i32 close(i32 handle) { return result(Port_CardClose(handle)); }

    TestFolder saves;
};

TEST_F(MemoryCard, OnlyTheFirstSlotHoldsACard)
{
    i32 type, free, format;
    // The first question about the card answers -1 although the details are filled in; the next
    // one answers 0.
    EXPECT_EQ(result(Port_CardInfo(0, 0, &type, &free, &format)), -1);
    EXPECT_EQ(type, 2);
    EXPECT_EQ(free, 8000);
    EXPECT_EQ(format, 1);
    EXPECT_EQ(result(Port_CardInfo(0, 0, nullptr, nullptr, nullptr)), 0);
    for (const auto &[port, slot] : {std::pair(1, 0), std::pair(0, 1)}) {
        EXPECT_EQ(result(Port_CardInfo(port, slot, &type, &free, &format)), -10);
        EXPECT_EQ(type + free + format, 0);
        EXPECT_EQ(result(Port_CardOpen(port, slot, "save", kCardWrite | kCardCreate)), -10);
        EXPECT_EQ(result(Port_CardMakeFolder(port, slot, "folder")), -10);
        EXPECT_EQ(result(Port_CardQuery(port, slot, "*")), -10);
    }
    // A path that climbs out of the card's folder is refused like a missing card.
    EXPECT_EQ(open("/../outside", kCardWrite | kCardCreate), -10);
}

TEST_F(MemoryCard, KeepsWhatIsWritten)
{
    EXPECT_EQ(result(Port_CardMakeFolder(0, 0, "folder")), 0);
    EXPECT_EQ(result(Port_CardMakeFolder(0, 0, "folder")), -4);
    EXPECT_EQ(open("/folder/save", kCardWrite), -4);
    const i32 save = open("/folder/save", kCardWrite | kCardCreate);
    EXPECT_EQ(save, 0);
    EXPECT_EQ(write(save, "a longer text"), 13);
    // From the end, 13 - 4 = 9; from there, 9 - 7 = 2. A further step of -3 would land at -1, so
    // it is refused and the position stays 2. "LONG" then covers bytes 2 to 5, which leaves 7 to
    // read.
    EXPECT_EQ(result(Port_CardSeek(save, -4, 2)), 9);
    EXPECT_EQ(result(Port_CardSeek(save, -7, 1)), 2);
    EXPECT_EQ(result(Port_CardSeek(save, -3, 1)), -4);
    EXPECT_EQ(write(save, "LONG"), 4);
    char text[20] = {};
    EXPECT_EQ(result(Port_CardRead(save, text, 20)), 7);
    EXPECT_STREQ(text, "er text");
    EXPECT_EQ(close(save), 0);
    EXPECT_EQ(close(save), -4);
    EXPECT_EQ(saves.read("card1/folder/save"), "a LONGer text");
}

TEST_F(MemoryCard, CountsItsEntries)
{
    saves.write("card1/one/x", "");
    saves.write("card1/two/x", "");
    saves.write("card1/file", "");
    saves.write("card1/.hidden", "");
    // The two folders and the file count; the name that begins with a dot does not.
    EXPECT_EQ(result(Port_CardQuery(0, 0, "*")), 3);
    EXPECT_EQ(result(Port_CardQuery(0, 0, "/one")), 1);
    EXPECT_EQ(result(Port_CardQuery(0, 0, "three")), 0);
}

TEST_F(MemoryCard, AnEmptyFolderNameIsNone)
{
    setenv("KLW_SAVES", "", 1);
    // With no folder named, saves go below the current one, so the test moves into its own folder
    // first.
    std::filesystem::current_path(saves.path());
    close(open("save", kCardWrite | kCardCreate));
    EXPECT_TRUE(saves.has("saves/card1/save"));
}

TEST_F(MemoryCard, HasEightHandles)
{
    saves.write("card1/save", "");
    for (i32 i = 0; i < 8; i++)
        EXPECT_EQ(open("save", 1), i);
    EXPECT_EQ(open("save", 1), -7);
    close(3);
    // The handle just freed is given out again.
    EXPECT_EQ(open("save", 1), 3);
}

TEST_F(MemoryCard, AKillWhileSavingLeavesTheOldSave)
{
    saves.write("card1/save", "the old save");
    EXPECT_EXIT(
        {
            write(open("save", kCardWrite), "half");
            std::raise(SIGKILL);
        },
        testing::KilledBySignal(SIGKILL), "");
    EXPECT_EQ(saves.read("card1/save"), "the old save");
}

TEST_F(MemoryCard, TwoCopiesOfTheGameMaySaveAtOnce)
{
    saves.write("card1/save", "the old save");
    const i32 save = open("save", kCardWrite);
    EXPECT_EQ(write(save, "ours"), 4);
    EXPECT_EXIT(
        {
            const i32 other = open("save", kCardWrite);
            std::_Exit(write(other, "them") != 4 || close(other) != 0);
        },
        testing::ExitedWithCode(0), "");
    EXPECT_EQ(saves.read("card1/save"), "themold save");
    EXPECT_EQ(close(save), 0);
    EXPECT_EQ(saves.read("card1/save"), "oursold save");
}

TEST_F(MemoryCard, AFullDiskFailsTheWriteAndLeavesTheOldSave)
{
    saves.write("card1/save", "the old save");
    const i32 save = open("save", kCardWrite);
    // Exceeding the limit raises SIGXFSZ, which would end the process. Ignored, it lets the write
    // fail as on a full disk: 25 bytes do not fit into 20.
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full = {20, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_EQ(write(save, "a new save that is longer"), 0);
    // Close reports the failed write as well and must not put the incomplete copy in place.
    EXPECT_EQ(close(save), -4);
    EXPECT_EQ(saves.read("card1/save"), "the old save");
    const rlimit empty = {RLIM_INFINITY, RLIM_INFINITY};
    // Only the soft limit was lowered, so it may be raised again.
    setrlimit(RLIMIT_FSIZE, &empty);
}

} // namespace
