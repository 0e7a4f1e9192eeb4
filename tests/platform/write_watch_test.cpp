#include "platform/write_watch.h"

#include "core/memory_map.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fcntl.h>
#include <unistd.h>

namespace {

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
        if (!WriteWatch_Start(base, size))
            GTEST_SKIP() << "this kernel cannot watch memory";
        pageCount = size / kPageSize;
        take();
    }

    std::vector<u32> take()
    {
        std::vector<u32> pages(pageCount);
        pages.resize(static_cast<u64>(WriteWatch_Take(base, pageCount * kPageSize, pages.data())));
        return pages;
    }

    u8 *base;
    u64 pageCount;
};

TEST_F(WriteWatch, ListsEachWrittenPageOnce)
{
    EXPECT_THAT(take(), IsEmpty());
    base[5 * kPageSize] = 1;
    base[5 * kPageSize + 9] = 1;
    base[7000 * kPageSize - 1] = 1;
    EXPECT_THAT(take(), ElementsAre(5, 6999));
    EXPECT_THAT(take(), IsEmpty());
    base[5 * kPageSize] = 2;
    EXPECT_THAT(take(), ElementsAre(5));
}

TEST_F(WriteWatch, SeesWhatTheSystemWrites)
{
    const int file = open("/dev/zero", O_RDONLY);
    EXPECT_EQ(read(file, base + 3 * kPageSize, 2 * kPageSize), static_cast<ssize_t>(2 * kPageSize));
    close(file);
    EXPECT_THAT(take(), ElementsAre(3, 4));
}

TEST_F(WriteWatch, ListsMorePagesThanOneQuestionHolds)
{
    for (u64 page = 0; page < pageCount; page += 2)
        base[page * kPageSize] = 1;
    const std::vector<u32> pages = take();
    EXPECT_EQ(pages.size(), (pageCount + 1) / 2);
    EXPECT_EQ(pages.back(), (pageCount - 1) / 2 * 2);
}

TEST(WriteWatchOfLowMemory, FollowsTheRegionAsItGrows)
{
    void *addresses[4];
    u64 sizes[4];
    Port_LowAlloc(100);
    Port_StateExtra(addresses, sizes, 4);
    if (!WriteWatch_Start(addresses[3], Port_LowRegionSize()))
        GTEST_SKIP() << "this kernel cannot watch memory";
    std::vector<u32> pages(Port_LowRegionSize() / kPageSize);
    WriteWatch_Take(addresses[3], Port_LowRegionSize(), pages.data());

    // With its head, the block begins and ends within a page.
    constexpr i64 kBlockPages = 1280;
    auto *block = static_cast<u8 *>(Port_LowAlloc(kBlockPages * kPageSize));
    EXPECT_EQ(WriteWatch_Take(addresses[3], Port_LowRegionSize(), pages.data()), kBlockPages + 2);
    block[kPageSize] = 1;
    EXPECT_EQ(WriteWatch_Take(addresses[3], Port_LowRegionSize(), pages.data()), 1);
}

} // namespace
