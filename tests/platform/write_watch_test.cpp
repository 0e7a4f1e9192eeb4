/*
 * Checks which pages are reported as written, by comparing the listed page numbers with the places
 * that the tests have just written to. SetUp starts the watch on the heap and takes what was
 * written until then, so that a test begins with an empty list. Pages that were taken are missing
 * from later lists until something writes to them again.
 */
#include "platform/write_watch.h"

#include "core/memory_map.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fcntl.h>
#include <unistd.h>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

class WriteWatch : public testing::Test {
protected:
    void SetUp() override
    {
        u32 size;
        u64 start;
        Port_HeapRegion(&start, &size);
        base = reinterpret_cast<u8 *>(start);
        WriteWatch_Start(base, size);
        pageCount = size / kPageSize;
        // Needs pageCount, from which forget sizes its buffer.
        forget();
    }

    void forget()
    {
        std::vector<u32> pages(pageCount);
        WriteWatch_Take(base, pageCount * kPageSize, pages.data());
    }

    std::vector<u32> list()
    {
        std::vector<u32> pages(pageCount);
        // There is room for the whole region, as every page may have been written; then the buffer
        // is cut to the number returned.
        pages.resize(WriteWatch_List(base, pageCount * kPageSize, pages.data()));
        return pages;
    }

    u8 *base;
    u64 pageCount;
};

TEST_F(WriteWatch, ListsEachWrittenPageUntilItIsForgotten)
{
    EXPECT_THAT(list(), IsEmpty());
    base[5 * kPageSize] = 1;
    base[5 * kPageSize + 9] = 1;
    // The last byte before page 7000, thus page 6999. Both writes to page 5 make one entry.
    base[7000 * kPageSize - 1] = 1;
    EXPECT_THAT(list(), ElementsAre(5, 6999));
    forget();
    EXPECT_THAT(list(), IsEmpty());
    base[5 * kPageSize] = 2;
    EXPECT_THAT(list(), ElementsAre(5));
}

TEST_F(WriteWatch, SeesWhatTheSystemWrites)
{
    const int file = open("/dev/zero", O_RDONLY);
    // Here the kernel fills the pages, not a store of the program itself.
    EXPECT_EQ(read(file, base + 3 * kPageSize, 2 * kPageSize), static_cast<ssize_t>(2 * kPageSize));
    close(file);
    EXPECT_THAT(list(), ElementsAre(3, 4));
}

TEST_F(WriteWatch, ListsMorePagesThanOneQuestionHolds)
{
    // Every second page, so that no two written ones adjoin and could be told as one range. Of
    // seven pages 0, 2, 4 and 6 would be listed: four entries, the last one 6.
    for (u64 page = 0; page < pageCount; page += 2)
        base[page * kPageSize] = 1;
    const std::vector<u32> pages = list();
    EXPECT_EQ(pages.size(), (pageCount + 1) / 2);
    EXPECT_EQ(pages.back(), (pageCount - 1) / 2 * 2);
}

// Two regions are watched, and an older kernel forgets both at once.
TEST_F(WriteWatch, WhatIsForgottenOfOneRegionIsKeptOfTheOther)
{
    // Whole pages; of an odd number the last page belongs to neither half.
    const u64 half = pageCount / 2 * kPageSize;
    std::vector<u32> pages(pageCount);
    const auto listHalf = [&](u64 which) {
        const u64 count = WriteWatch_List(base + which * half, half, pages.data());
        return std::vector(pages.begin(), pages.begin() + static_cast<i64>(count));
    };
    for (const u64 which : {0, 1})
        WriteWatch_Start(base + which * half, half);
    for (i32 i = 0; i < 3; i++) {
        base[half + 9 * kPageSize]++;
        WriteWatch_Take(base, half, pages.data());
        // Page 9 was written before the first half was taken, and must outlast that. Numbers count
        // from the start of the half that is asked for, not from base.
        EXPECT_THAT(listHalf(1), Contains(9));
        WriteWatch_Take(base + half, half, pages.data());
        base[4 * kPageSize]++;
        EXPECT_THAT(listHalf(0), ElementsAre(4));
        EXPECT_THAT(listHalf(1), IsEmpty());
    }
}

TEST(WriteWatchOfLowMemory, FollowsTheRegionAsItGrows)
{
    void *addresses[4];
    u64 sizes[4];
    Port_LowAlloc(100);
    // The fourth address is used as the start of the low region; its size is asked for separately
    // each time.
    Port_StateExtra(addresses, sizes, 4);
    WriteWatch_Start(addresses[3], Port_LowRegionSize());
    std::vector<u32> pages(Port_LowRegionSize() / kPageSize);
    WriteWatch_Take(addresses[3], Port_LowRegionSize(), pages.data());

    // With its head, the block begins and ends within a page.
    constexpr u64 kBlockPages = 1280;
    auto *block = static_cast<u8 *>(Port_LowAlloc(kBlockPages * kPageSize));
    // Allocating alone has to mark 1282 pages, before the test itself writes to the block.
    EXPECT_EQ(WriteWatch_List(addresses[3], Port_LowRegionSize(), pages.data()), kBlockPages + 2);
    WriteWatch_Take(addresses[3], Port_LowRegionSize(), pages.data());
    block[kPageSize] = 1;
    EXPECT_EQ(WriteWatch_List(addresses[3], Port_LowRegionSize(), pages.data()), 1u);
}

} // namespace
