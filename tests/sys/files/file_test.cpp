/*
 * Checks loading of numbered disc files, directly and through the request queue, together with the
 * archives inside them, the numbering of the disc and the wait for a frame. Each file test gets a
 * temporary folder, a fresh heap and a fresh file system. Most failures end the program with code
 * 2 and a message naming the file, so they are checked with EXPECT_EXIT, which runs the statement
 * in a child process and leaves the test's own state as it was.
 */
#include "sys/files/file.h"

#include "core/files/content.h"
#include "core/pace.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/vsync.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

namespace {

// File 1 has 5000 bytes, file 2 a single one and file 4 none.
class Files : public testing::Test {
protected:
    // File numbers start at 1 and names at 00000, so file 3 would be 00002.bin, which is not
    // written. The folder has to be set before File_Init, and the blocks that Init itself takes
    // are left out of later counts.
    Files()
    {
        folder.write("zuq4us1/00000.bin", std::string(5000, 'x'));
        folder.write("zuq4us1/00001.bin", "y");
        folder.write("zuq4us1/00003.bin", "");
        setenv("KLW_DATA", folder.path().c_str(), 1);
        Heap_Init();
        File_Init();
        usedAtStart = Heap_CountUsedBlocks(0);
    }

    i32 usedBlocks() const { return Heap_CountUsedBlocks(0) - usedAtStart; }

    TestFolder folder;
    i32 usedAtStart;
};

TEST_F(Files, AreLoadedInWholeSectors)
{
    // 5000 bytes need three sectors of 2048, and the rest of the last one is zero. A caller's
    // buffer therefore needs room for whole sectors, even for a file of one byte.
    EXPECT_EQ(File_GetSize(1), 6144);
    const char *data = static_cast<const char *>(File_LoadSync(1, nullptr));
    EXPECT_EQ(data[4999], 'x');
    EXPECT_EQ(data[5000], 0);
    char buffer[2048];
    EXPECT_EQ(File_LoadSync(2, buffer), buffer);
    EXPECT_EQ(buffer[0], 'y');
    // Only the load without a buffer took a heap block.
    EXPECT_EQ(usedBlocks(), 1);
}

// The loading screens count frames, so the number of steps is part of the game's state.
TEST_F(Files, TakeFourStepsInTheQueue)
{
    char own[2048] = {};
    const char *first = static_cast<const char *>(File_Request(1, nullptr));
    File_Request(2, own);
    // A request alone starts nothing; work begins with the first update.
    EXPECT_EQ(File_IsBusy(), 0);
    // Two files of four steps each: seven updates return 0 and the eighth 1, which stays the
    // answer while the queue is empty.
    for (i32 step = 1; step < 8; step++)
        ASSERT_EQ(File_UpdateRequests(), 0) << step;
    EXPECT_EQ(File_UpdateRequests(), 1);
    EXPECT_EQ(first[0], 'x');
    EXPECT_EQ(own[0], 'y');
    const FileRequestQueue *queue = File_GetRequestQueue();
    EXPECT_TRUE(queue->requests[0].flags & queue->requests[1].flags & FileRequest::kDone);
    EXPECT_EQ(File_UpdateRequests(), 1);

    // After a finished queue the next request begins again at the first place, and its old mark
    // has to be gone.
    File_Request(2, own);
    File_UpdateRequests();
    EXPECT_FALSE(queue->requests[0].flags & FileRequest::kDone);
}

TEST_F(Files, GiveTheQueuesBuffersBackWhenCancelled)
{
    char own[2048];
    // Cancels before the first step and after one, two and three, so that each state of a running
    // request is met.
    for (i32 steps = 0; steps < 4; steps++) {
        File_Request(1, nullptr);
        File_Request(2, own);
        File_Request(2, nullptr);
        // The two requests without a buffer take their blocks at once, and own is none of them.
        EXPECT_EQ(usedBlocks(), 2);
        for (i32 i = 0; i < steps; i++)
            File_UpdateRequests();
        File_CancelRequests();
        EXPECT_EQ(usedBlocks(), 0) << steps;
        EXPECT_EQ(File_GetPendingCount(), 0);
        EXPECT_EQ(File_UpdateRequests(), 1);
    }
    // The queue holds 32 requests, and one more ends the program with a code of its own.
    for (i32 i = 0; i < 32; i++)
        File_Request(2, own);
    EXPECT_EXIT(File_Request(2, own), testing::ExitedWithCode(4), "");
}

TEST_F(Files, ThatAreMissingEndTheProgram)
{
    const char *line = "disc file 3: it is missing";
    EXPECT_EXIT(File_LoadSync(3, nullptr), testing::ExitedWithCode(2), line);
    EXPECT_EXIT(File_Request(3, nullptr), testing::ExitedWithCode(2), line);
    EXPECT_EXIT(File_GetSize(3), testing::ExitedWithCode(2), line);
    EXPECT_EXIT(File_LoadSyncByName("none.pss", nullptr), testing::ExitedWithCode(2), "disc file none.pss");
}

// Their drive may have been unplugged.
TEST_F(Files, ThatVanishBeforeTheirTurnEndTheProgram)
{
    constexpr i32 kKeptOpen = 32;
    File_Request(1, nullptr);
    std::filesystem::remove(folder / "zuq4us1/00000.bin");
    // Asking for 32 other files pushes file 1 out of those kept open, as an open file could still
    // be read after its removal. Numbers from 10 on keep the names at five digits; file 3410 is
    // number 10 of the second folder.
    for (i32 i = 0; i < kKeptOpen; i++) {
        folder.write("zuq4us2/000" + std::to_string(10 + i) + ".bin", "z");
        File_GetSize(3410 + i);
    }
    EXPECT_EXIT(File_UpdateRequests(), testing::ExitedWithCode(2), "disc file 1: it is missing");
}

// A full disk leaves such files.
TEST_F(Files, ThatAreEmptyEndTheProgramToo)
{
    const char *line = "disc file 4: it is empty \\(.*/zuq4us1/00003.bin\\)\n.*Run the setup";
    EXPECT_EXIT(File_LoadSync(4, nullptr), testing::ExitedWithCode(2), line);
    EXPECT_EXIT(File_Request(4, nullptr), testing::ExitedWithCode(2), line);
    // Unlike a file that is not there, an empty one may be asked for its size. IsOnDisc tells
    // beforehand that it cannot be loaded.
    EXPECT_EQ(File_GetSize(4), 0);
    EXPECT_FALSE(File_IsOnDisc(4));
    EXPECT_TRUE(File_IsOnDisc(1));
}

// The disc has empty files, too. What counts frames while it loads counts as many.
TEST_F(Files, ThatNeedNotBeThereTakeTheirStepsInTheQueue)
{
    constexpr i32 kSmall = 2048;

    u8 *small = Heap_New<u8>(kSmall);
    // The third pair is a file that exists but needs 6144 bytes, more than the buffer has. It is
    // turned down in the same way.
    for (const auto &[lacking, buffer] : {std::pair<i32, u8 *>(3, nullptr), {4, nullptr}, {1, small}}) {
        EXPECT_EQ(File_TryRequest(lacking, buffer), nullptr);
        const char *next = static_cast<const char *>(File_TryRequest(1));
        // The refused request still takes four steps, so the file behind it is ready at the eighth
        // and not at the fourth.
        for (i32 step = 1; step < 8; step++)
            ASSERT_EQ(File_UpdateRequests(), 0) << step;
        EXPECT_EQ(File_UpdateRequests(), 1);
        EXPECT_EQ(next[0], 'x');
        // Such a request must also be cancellable halfway.
        File_TryRequest(lacking, buffer);
        File_UpdateRequests();
        File_CancelRequests();
        EXPECT_EQ(File_GetPendingCount(), 0);
    }
}

// Nobody knows how large all of a disc's files are.
TEST_F(Files, FindRoomOutsideAFullHeap)
{
    // Leaves about 1000 bytes, too few for the 6144 of the file.
    void *heap = Heap_Alloc(Heap_GetLargestFree() - 1000, 64, 0, kHeapAnyRegion);
    u8 *loaded = static_cast<u8 *>(File_LoadSync(1, nullptr)), *queued = static_cast<u8 *>(File_Request(1, nullptr));
    while (!File_UpdateRequests())
        ;
    for (u8 *data : {loaded, queued}) {
        EXPECT_EQ(data[4999], 'x');
        // Room is counted from any address inside the data to their end. After Heap_Free, which
        // takes these blocks like its own, it is 0.
        EXPECT_EQ(File_GetRoom(data + 100), 6144 - 100u);
        Heap_Free(data);
        EXPECT_EQ(File_GetRoom(data), 0u);
    }
    Heap_Free(heap);
    EXPECT_EQ(usedBlocks(), 0);
}

TEST_F(Files, AreKnownByTheirData)
{
    const u8 *data = static_cast<const u8 *>(File_LoadSync(1, nullptr));
    EXPECT_EQ(File_GetRoom(data + 100), 6144 - 100u);
    u8 *unpacked = Heap_New<u8>(10);
    // Ties unpacked memory to the file it came from, so that an error found there, even in its
    // last byte, names the file. Data of unknown origin end the program as well, without a number.
    File_SetOrigin(unpacked, data + 5);
    EXPECT_EXIT(File_Refuse(unpacked + 9), testing::ExitedWithCode(2), "disc file 1: it is damaged");
    EXPECT_EXIT(File_Refuse("a text of the program"), testing::ExitedWithCode(2), "it is damaged");
}

TEST_F(Files, ThatThePlayerAddedAreNamedAsHeKnowsThem)
{
    constexpr i32 kAddedStage = 0x30000;
    // The folder has to be known before PortStages_Init looks for stages.
    setenv("KLW_STAGES", (folder / "stages").c_str(), 1);
    folder.write("stages/Harbour.unk", "cut");
    // A file of the same name under mods takes the place of file 2, and the message names that
    // path.
    folder.write("mods/zuq4us1/00001.bin", "cut, too");
    PortStages_Init();
    EXPECT_EXIT(File_Refuse(File_LoadSync(kAddedStage, nullptr)), testing::ExitedWithCode(2),
                "it is damaged \\(.*/stages/Harbour.unk\\)\n.*Take this file away");
    EXPECT_EXIT(File_Refuse(File_LoadSync(2, nullptr)), testing::ExitedWithCode(2),
                "it is damaged \\(.*/mods/zuq4us1/00001.bin\\)");
}

TEST_F(Files, WithEntriesOutsideThemselvesEndTheProgram)
{
    u8 *archive = static_cast<u8 *>(File_LoadSync(2, nullptr));
    // A count, then the offsets and the end. The file has one sector of 2048 bytes, so entry 1 at
    // 16 fits and entry 2 at 2052 begins outside.
    const u32 offsets[] = {2, 16, 2052, 0xFFFFFFF0};
    std::memcpy(archive, offsets, sizeof offsets);
    EXPECT_EQ(Archive_GetEntry(archive, 1), archive + 16);
    EXPECT_EXIT(Archive_GetEntry(archive, 2), testing::ExitedWithCode(2), "disc file 2: it is damaged");
}

// Some readers write into what they get.
TEST_F(Files, HaveZerosInPlaceOfAMissingEntry)
{
    u8 *archive = static_cast<u8 *>(File_LoadSync(2, nullptr));
    for (const i32 missing : {-1, 0, 1, 2, 1000000}) {
        // A count of 0 makes each of these indices a missing one.
        std::memset(archive, 0, 64);
        // The zeros must be fresh on each call: the 5 written below may not show in the next
        // round. They also remember their file, as the refusal proves, whereas Pack_Find answers
        // null.
        u32 *entry = Archive_GetEntry<u32>(archive, missing);
        EXPECT_EQ(*entry, 0u) << missing;
        *entry = 5;
        EXPECT_EQ(Pack_Find(archive, missing), nullptr);
        EXPECT_EXIT(File_Refuse(entry), testing::ExitedWithCode(2), "disc file 2: it is damaged");
    }
}

TEST_F(Files, MayHaveTextsInAnyOrderAndWithoutTheEndOfTheLastOne)
{
    struct Case {
        u32 words[4]; // a count and offsets; the last one's end or the first text
        i32 first, second;
    };
    u8 *archive = static_cast<u8 *>(File_LoadSync(2, nullptr));
    // In the first case the text begins at 12, right behind two offsets, where an end would stand.
    // In the second the entries are in descending order. The fourth word makes no third entry in
    // either.
    for (const Case &c : {Case{{2, 12, 16, 0x41FEFF}, 12, 16}, Case{{2, 20, 16, 24}, 20, 16}}) {
        std::memcpy(archive, c.words, sizeof c.words);
        EXPECT_EQ(Pack_Find(archive, 1), archive + c.first);
        EXPECT_EQ(Pack_Find(archive, 2), archive + c.second);
        EXPECT_EQ(Pack_Find(archive, 3), nullptr);
    }
}

TEST_F(Files, MayHaveEmptyEntriesBehindTheirEnd)
{
    u8 *archive = static_cast<u8 *>(File_LoadSync(2, nullptr));
    // Entry 2 begins and ends at the same place far outside. As it is empty, it gives null and
    // does not end the program.
    const u32 offsets[] = {2, 16, 0xFFFFFFF0, 0xFFFFFFF0};
    std::memcpy(archive, offsets, sizeof offsets);
    EXPECT_EQ(Pack_Find(archive, 2), nullptr);
}

TEST(DiscPlaces, FollowTheDiscsNumbers)
{
    struct Case {
        i32 file, partition, index;
    };
    // Partition 1 begins at file 1, partition 2 at 3400 and partition 0 at 68800, and the index
    // counts from there: 0x1FFFF is 131071 - 68800 = 62271. From 0x20000 on it is partition 3.
    for (const Case &c : {Case{1, 1, 0},
                          {3399, 1, 3398},
                          {3400, 2, 0},
                          {68799, 2, 65399},
                          {68800, 0, 0},
                          {0x1FFFF, 0, 62271},
                          {0x20000, 3, 0}}) {
        EXPECT_EQ(File_GetPlace(c.file).partition, c.partition) << c.file;
        EXPECT_EQ(File_GetPlace(c.file).index, c.index) << c.file;
    }
}

TEST(Vsync, WaitsForTheRestOfAFrameButAtLeastOnce)
{
    Vsync_InstallHandler();
    struct Case {
        i32 passed, frame, waited;
    };
    // Blanks since the last wait count towards the frame: with 2 of 4 passed, two are left. When
    // none are left, as with 5 of 2, one is still waited for.
    for (const Case &c : {Case{0, 1, 1}, {0, 2, 2}, {1, 2, 1}, {5, 2, 1}, {0, 0, 1}, {2, 4, 2}}) {
        for (i32 i = 0; i < c.passed; i++)
            Vsync_Handler(0);
        // Read after the simulated blanks, so that only those during the wait are counted.
        const i32 before = gPortVBlanks;
        Vsync_Wait(c.frame);
        EXPECT_EQ(gPortVBlanks - before, c.waited) << c.passed << " of " << c.frame;
    }
}

} // namespace
