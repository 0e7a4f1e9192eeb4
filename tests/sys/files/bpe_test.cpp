/*
 * Checks the byte pair decoder with small hand-made files, with a packed and restored larger one,
 * and with damaged data. A file is a header of two sizes followed by blocks, each a pair table and
 * then a count with its codes. Bpe_Decode writes to the given buffer or, without one, to a new
 * heap block, and returns null when the data contradict themselves. The damaged cases also compare
 * the output, to see where decoding stopped.
 */
#include "sys/files/bpe.h"

#include "sys/heap.h"

#include "tests/disc/byte_pairs.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

namespace {

// Leaves every code literal.
const std::vector<u8> kNoPairs = {255, 128, 254};

std::vector<u8> packed(i32 unpackedSize, std::initializer_list<std::vector<u8>> parts)
{
    std::vector<u8> data(8);
    for (const std::vector<u8> &part : parts)
        data.insert(data.end(), part.begin(), part.end());
    // The header holds the unpacked size and the number of bytes behind the header.
    const i32 sizes[] = {unpackedSize, static_cast<i32>(data.size()) - 8};
    std::memcpy(data.data(), sizes, sizeof sizes);
    return data;
}

std::string decode(const std::vector<u8> &data, bool isSound = true)
{
    char buffer[64];
    // The dots show how far the decoder wrote. The buffer is larger than the 20 characters
    // returned.
    std::memset(buffer, '.', sizeof buffer);
    i32 size = 0;
    EXPECT_EQ(Bpe_Decode(data.data(), buffer, &size), isSound ? buffer : nullptr);
    return {buffer, strnlen(buffer, 20)};
}

TEST(Bpe, ExpandsNestedPairsLeftPartFirst)
{
    // 'A' stands for (B, c) and 'B' for (a, b).
    const std::vector<u8> pairs = {192, 'B', 'c', 0, 'a', 'b', 255, 195, 187};
    const std::vector<u8> data = packed(8, {kNoPairs, {0, 2, 'h', 'i'}, pairs, {0, 4, 'A', 'x', 'y', 'z'}});
    // A becomes B and c, and B becomes a and b, so four codes give six letters. The other block
    // has its own table.
    EXPECT_EQ(decode(data), "hiabcxyz............");
    // A file without content is sound and writes nothing.
    EXPECT_EQ(decode(packed(0, {})), "....................");
}

TEST(Bpe, RestoresWhatWasPacked)
{
    std::vector<u8> data;
    // Short runs that repeat pack well; the squares after them give varied bytes.
    for (u32 i = 0; i < 20000; i++)
        data.push_back(static_cast<u8>(i < 6000 ? i / 7 % 5 : i * i >> 9));
    const std::vector<u8> small = packBytePairs(data);
    EXPECT_LT(small.size(), data.size());

    std::vector<u8> restored(data.size());
    i32 size = 0;
    Bpe_Decode(small.data(), restored.data(), &size);
    EXPECT_EQ(size, static_cast<i32>(data.size()));
    EXPECT_EQ(restored, data);
}

TEST(Bpe, TakesItsBufferFromTheHeap)
{
    Heap_Init();
    i32 size = 0;
    const std::vector<u8> data = packed(3, {kNoPairs, {0, 3, 'o', 'n', 'e'}});
    EXPECT_EQ(std::memcmp(Bpe_Decode(data.data(), nullptr, &size), "one", 3), 0);
    EXPECT_EQ(size, 3);
    // A block of this size cannot be had, and the decoder returns null instead of writing.
    EXPECT_EQ(Bpe_Decode(packed(INT32_MAX, {}).data(), nullptr, &size), nullptr);
}

// Players replace disc files. None of these may write past the unpacked size, read past the data or run on for ever.
TEST(Bpe, StopsAtTheFirstContradiction)
{
    struct Case {
        const char *what;
        std::vector<u8> data;
        const char *output;
    };
    std::vector<u8> negativeLength = packed(4, {kNoPairs, {0, 1, 'a'}});
    // Sets the sign bit of the packed length, whose highest byte is the last of the header.
    negativeLength[7] = 0x80;
    const std::vector<u8> endless = {192, 'a', 'A', 255, 194, 188};
    const std::vector<u8> circle = {192, 'B', 'x', 0, 'A', 'y', 255, 195, 187};
    const Case cases[] = {
        {"more output than announced", packed(2, {kNoPairs, {0, 4, 'a', 'b', 'c', 'd'}}), "ab.................."},
        {"a pair without end", packed(9, {endless, {0, 1, 'A'}}), "aaaaaaaaa..........."},
        {"pairs in a circle", packed(9, {circle, {0, 1, 'A'}}), "...................."},
        {"a count past the end", packed(9, {kNoPairs, {0, 9, 'a'}}), "...................."},
        {"a cut count", packed(9, {kNoPairs, {0}}), "...................."},
        {"a cut table", packed(9, {{255}}), "...................."},
        {"a skip past the last code", packed(9, {{255, 128, 255, 0, 1, 'a'}}), "...................."},
        {"entries past the last code", packed(9, {{255, 128, 127, 0, 0, 0}}), "...................."},
        {"a negative packed length", negativeLength, "...................."},
        {"a negative unpacked size", packed(INT32_MIN, {kNoPairs, {0, 1, 'a'}}), "...................."},
    };
    for (const Case &c : cases)
        EXPECT_EQ(decode(c.data, false), c.output) << c.what;
}

TEST(Bpe, DataMayBeShorterThanTheySay)
{
    const std::vector<u8> data = packed(5, {kNoPairs, {0, 2, 'a', 'b'}});
    char buffer[8] = "_______";
    i32 size = 0;
    EXPECT_EQ(Bpe_Decode(data.data(), buffer, &size), buffer);
    EXPECT_EQ(size, 5);
    // The announced size is reported though two letters came. The three bytes up to it are zeroed
    // and the two underscores behind it stay; the final zero belongs to the array's text.
    EXPECT_EQ(std::string(buffer, sizeof buffer), std::string("ab\0\0\0__\0", 8));
}

TEST(Bpe, DamagedDataKeepsNoMemory)
{
    Heap_Init();
    const std::vector<u8> data = packed(1, {kNoPairs, {0, 2, 'a', 'b'}});
    // The output exceeds the announced size after the heap block was taken, so the failure has to
    // free that block.
    EXPECT_EQ(Bpe_Decode(data.data(), nullptr, nullptr), nullptr);
    EXPECT_EQ(Heap_GetUsedSize(), 0);
}

// The rest of the heap is no part of a file, even where it would go on well.
TEST(Bpe, ReadsNothingBehindAFile)
{
    Heap_Init();
    const std::vector<u8> data = packed(4, {kNoPairs, {0, 4, 'a', 'b', 'c', 'd'}});
    u8 *whole = static_cast<u8 *>(Heap_Alloc(static_cast<i32>(data.size()), 32, 0, kHeapAnyRegion));
    std::ranges::copy(data, whole);
    char buffer[4];
    EXPECT_EQ(Bpe_Decode(whole, buffer, nullptr), buffer);
    // Shortens the recorded size of the block by one. The last letter is still in memory but no
    // longer part of the file, so the same call now fails.
    Heap_FindBlock(whole)->content.size--;
    EXPECT_EQ(Bpe_Decode(whole, buffer, nullptr), nullptr);
}

} // namespace
