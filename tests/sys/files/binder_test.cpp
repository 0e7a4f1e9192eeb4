/*
 * Checks that Binder hands out lists and addresses only inside the memory block of its file, whose
 * size it finds from the address alone. A request that does not fit gives an empty or null result
 * and makes isSound false instead of stopping at once.
 */
#include "sys/files/binder.h"

#include "core/memory_map.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kSize = 1024;

TEST(Binder, GivesOnlyListsThatAreThere)
{
    const void *data = Port_GameBigAlloc(kSize);
    constexpr struct {
        u64 offset;
        // An empty list may begin right at the end, but one element there is too many. The largest
        // counts must not overflow: 2^62 elements of four bytes would wrap to a size of 0. The
        // last list would begin at byte 0, yet its negative offset alone refuses it.
        i64 first, count;
        bool isThere;
    } kLists[] = {
        {0, 0, kSize / 4, true},
        {kSize - 4, 0, 1, true},
        {kSize, 0, 0, true},
        {0, kSize / 4 - 1, 1, true},
        {0, 0, kSize / 4 + 1, false},
        {kSize, 0, 1, false},
        {0, 0, -1, false},
        {0, -1, 1, false},
        {0, INT64_MAX, 1, false},
        {0, 0, INT64_MAX, false},
        {0, 0, i64{1} << 62, false}, // of four bytes each
        {~u64{0} - 3, 0, 2, false},  // a negative offset
        {~u64{0} - 3, 1, 1, false},
    };
    for (const auto &list : kLists) {
        // A new Binder for each list keeps one refusal from affecting the next result.
        Binder file(data);
        const auto found = file.list<u32>(list.offset, list.first, list.count);
        EXPECT_EQ(file.isSound(), list.isThere) << list.offset << " " << list.first << " " << list.count;
        EXPECT_EQ(found.size(), list.isThere ? static_cast<u64>(list.count) : 0);
    }
}

TEST(Binder, TurnsOffsetsIntoAddressesOnce)
{
    auto *data = static_cast<u8 *>(Port_GameBigAlloc(kSize));
    auto offset = Ref<u32>::at(20), nothing = Ref<u32>::at(0xFFFFFFFF), outside = Ref<u32>::at(kSize);
    // Offsets count units of 4 bytes, so 20 means byte 80. In the second round the reference
    // already holds its address and must not be converted again.
    for (i32 i = 0; i < 2; i++) {
        Binder file(data, 4);
        EXPECT_EQ(file.one(&offset), reinterpret_cast<u32 *>(data + 80));
        EXPECT_EQ(file.maybe(&nothing), nullptr);
        EXPECT_TRUE(file.isSound());
    }
    Binder file(data);
    EXPECT_EQ(file.one(&outside), nullptr);
    EXPECT_FALSE(file.isSound());
}

// A tree whose branches lead back to it would be walked for ever.
TEST(Binder, EndsListsThatLeadBackToThemselves)
{
    Binder file(Port_GameBigAlloc(kSize));
    i32 lists = 0;
    // Asks for the whole file again and again; after 64 times the answer is empty, which ends such
    // a walk.
    while (!file.list<u8>(u64{0}, kSize).empty())
        lists++;
    EXPECT_EQ(lists, 64);
}

} // namespace
