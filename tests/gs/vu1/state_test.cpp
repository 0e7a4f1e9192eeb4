/*
 * Checks how packed data and programs get into the memories of the second vector unit. Each test
 * of unpacking begins with fresh state and memory full of kUntouched, so that quadwords and lanes
 * which nobody wrote can be told from zeros. The helper asks for the number of data words, unpacks
 * and copies the result out. Cycle, mask, mode and row stay in the global state between calls, so
 * the order within a test matters.
 */
#include "gs/vu1/state.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace {

using Quadword = std::array<u32, 4>;

constexpr u32 kUntouched = 0xEEEEEEEE;
// Narrow numbers are widened with zeros instead of their sign: 0xFFFF stays 0xFFFF and doesn't
// become ~0u.
constexpr u32 kUnsigned = 0x4000;
constexpr u32 kRelative = 0x8000;
constexpr u32 kMasked = 0x10;

// Bits 2 and 3 hold the count of numbers less one, bits 0 and 1 their width: 32, 16, 8 or 5 bits.
// So 0x6A is three numbers of 8 bits.
enum Format : u32 {
    kS32 = 0x60,
    kS16 = 0x61,
    kV2_32 = 0x64,
    kV2_16 = 0x65,
    kV3_32 = 0x68,
    kV3_8 = 0x6A,
    kV4_32 = 0x6C,
    kV4_16 = 0x6D,
    kV4_8 = 0x6E,
    kV4_5 = 0x6F,
};

class Unpack : public testing::Test {
protected:
    void SetUp() override
    {
        vu = Vu1State();
        std::fill(std::begin(vu.mem), std::end(vu.mem), Vu1Words{} + kUntouched);
        GsVu1_SetCycle(1, 1);
    }

    // What lies in memory from the address on afterwards.
    static std::vector<Quadword> unpack(u32 cmd, u32 num, u32 imm, std::vector<u32> data, u32 quadwords)
    {
        EXPECT_EQ(GsVu1_UnpackWords(cmd, num), data.size());
        data.push_back(0xBADBAD); // belongs to the next command
        GsVu1_Unpack(cmd, num, imm, data.data());
        std::vector<Quadword> result;
        for (u32 i = 0; i < quadwords; i++) {
            // The mask takes the flags off the address, and the remainder follows a write past the
            // end of memory.
            const Vu1Words &words = vu.mem[((imm & 0x3FF) + i) % kVu1Quadwords];
            result.push_back({words[0], words[1], words[2], words[3]});
        }
        return result;
    }
};
using Memory = std::vector<Quadword>;

constexpr Quadword kGap = {kUntouched, kUntouched, kUntouched, kUntouched};

TEST_F(Unpack, EveryFormat)
{
    struct Case {
        u32 cmd, flags;
        std::vector<u32> data; // for two vectors
        Quadword first, second;
    };
    // A single number goes to all four lanes, and lanes without data become 0. For kV4_5 the low
    // half is 0x83E1: red 1 becomes 8, green 31 becomes 0xF8, blue stays 0 and the top bit becomes
    // 0x80.
    const Case cases[] = {
        {kS32, 0, {7, 8}, {7, 7, 7, 7}, {8, 8, 8, 8}},
        {kS16, 0, {0x0005FFFF}, {~0u, ~0u, ~0u, ~0u}, {5, 5, 5, 5}},
        {kV2_32, 0, {1, 2, 3, 4}, {1, 2, 0, 0}, {3, 4, 0, 0}},
        {kV2_16, kUnsigned, {0x0002FFFF, 0x00040003}, {0xFFFF, 2, 0, 0}, {3, 4, 0, 0}},
        {kV3_32, 0, {1, 2, 3, 4, 5, 6}, {1, 2, 3, 0}, {4, 5, 6, 0}},
        {kV3_8, 0, {0x040302FF, 0x0605}, {~0u, 2, 3, 0}, {4, 5, 6, 0}},
        {kV4_32, 0, {1, 2, 3, 4, 5, 6, 7, 8}, {1, 2, 3, 4}, {5, 6, 7, 8}},
        {kV4_16, 0, {0x00028001, 0x00040003, 5, 0}, {0xFFFF8001, 2, 3, 4}, {5, 0, 0, 0}},
        {kV4_8, kUnsigned, {0x040302FF, 0x08070605}, {0xFF, 2, 3, 4}, {5, 6, 7, 8}},
        {kV4_5, 0, {0x7C008001 | 31 << 5}, {8, 0xF8, 0, 0x80}, {0, 0, 0xF8, 0}},
    };
    for (const Case &c : cases) {
        EXPECT_EQ(unpack(c.cmd, 2, 9 | c.flags, c.data, 3), (Memory{c.first, c.second, kGap})) << std::hex << c.cmd;
        // The slower way, which knows masks and modes, has to agree.
        vu.mask = 0;
        // Mode 3 must leave the data as it is, and a mask of 0 takes every lane from the data. The
        // mode is reset below, or the next case would begin with it.
        vu.mode = 3;
        EXPECT_EQ(unpack(c.cmd | kMasked, 2, 9 | c.flags, c.data, 3), (Memory{c.first, c.second, kGap}))
            << std::hex << c.cmd;
        vu.mode = 0;
    }
}

TEST_F(Unpack, MemoryWrapsAndBatchesAreRelativeToTheirBuffer)
{
    EXPECT_EQ(unpack(kV4_32, 2, 1023, {1, 2, 3, 4, 5, 6, 7, 8}, 2), (Memory{{1, 2, 3, 4}, {5, 6, 7, 8}}));
    vu.tops = 100;
    GsVu1_Unpack(kS32, 1, 5 | kRelative, std::vector<u32>{9}.data());
    EXPECT_EQ(vu.mem[105][0], 9u);
}

TEST_F(Unpack, WriteCycles)
{
    // Of every 4 addresses 2 are written, so the third vector lands at address 4.
    GsVu1_SetCycle(4, 2);
    EXPECT_EQ(unpack(kS32, 3, 0, {1, 2, 3}, 6), (Memory{{1, 1, 1, 1}, {2, 2, 2, 2}, kGap, kGap, {3, 3, 3, 3}, kGap}))
        << "skips";

    vu.row[0] = 50;
    // One vector of data serves two written quadwords: the count of 4 takes only 2 words.
    GsVu1_SetCycle(1, 2);
    // Two bits a lane, one byte for each write of the cycle. The second byte is 0xFD: 01 for x, 11
    // for the others. Address 1 therefore keeps the 2s of the first half of this test.
    GsVu1_SetMask(0x0000'0100 | 0xFC00); // of each second vector: x from ROW, the rest stays
    EXPECT_EQ(unpack(kS32 | kMasked, 4, 0, {1, 2}, 4),
              (Memory{{1, 1, 1, 1}, {50, 2, 2, 2}, {2, 2, 2, 2}, {50, kUntouched, kUntouched, kUntouched}}))
        << "fills";
}

// Nothing was announced, so nothing may be read.
TEST_F(Unpack, ACycleWithoutDataWritesZeros)
{
    GsVu1_SetCycle(0, 1);
    // The word that the helper puts behind the data would show up here if it were read.
    EXPECT_EQ(unpack(kV4_32, 2, 0, {}, 3), (Memory{{0, 0, 0, 0}, {0, 0, 0, 0}, kGap}));
}

TEST_F(Unpack, MasksChooseRowColumnOrNothing)
{
    const u32 row[] = {10, 11, 12, 13};
    const u32 col[] = {20, 21, 22, 23};
    GsVu1_SetRow(row);
    GsVu1_SetCol(col);
    GsVu1_SetCycle(2, 2);
    // From x to w the first byte says data, ROW, COL, nothing. ROW is picked by lane, but COL by
    // the write within the cycle: 20 for the first, 21 for the second.
    GsVu1_SetMask(0b11'10'01'00 | 0b10'10'10'10 << 8);
    EXPECT_EQ(unpack(kS32 | kMasked, 2, 0, {1, 2}, 2), (Memory{{1, 11, 20, kUntouched}, {21, 21, 21, 21}}));
}

TEST_F(Unpack, ModesAddRow)
{
    const u32 row[] = {10, 20, 30, 40};
    GsVu1_SetRow(row);
    GsVu1_SetMode(1);
    EXPECT_EQ(unpack(kS32, 2, 0, {1, 2}, 2), (Memory{{11, 21, 31, 41}, {12, 22, 32, 42}})) << "offset";
    // Mode 2 also stores each sum in ROW: 1 + 10 is 11, then 2 + 11 is 13. Mode 1 left ROW alone,
    // so this begins at 10 again.
    GsVu1_SetMode(2);
    EXPECT_EQ(unpack(kS32, 2, 0, {1, 2}, 2), (Memory{{11, 21, 31, 41}, {13, 23, 33, 43}})) << "difference";
    EXPECT_EQ(vu.row[3], 43u);
}

TEST(Vu1State, ProgramsAreMeasuredFromTheirFirstPart)
{
    const std::vector<u32> words(200, 5);
    GsVu1_Program(0, words.data(), 100);
    GsVu1_Program(50, words.data(), 40);
    // 100 words are 50 instructions, and the 20 that follow at 50 make it 70.
    EXPECT_EQ(sProgSize, 70u);
    // 20 instructions from 2040 on reach past the 2048 that the unit's program memory holds.
    GsVu1_Program(2040, words.data(), 40);
    EXPECT_EQ(vu.micro[2040 * 2], 5u);
    // A part at 0 begins a new program, so the old length no longer counts.
    GsVu1_Program(0, words.data(), 2);
    EXPECT_EQ(sProgSize, 1u);
}

} // namespace
