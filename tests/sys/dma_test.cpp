/*
 * Checks how drawing commands are gathered in two alternating buffers and what a flush does with
 * them. The Dma_Add calls append packets at gDmaCur, and Dma_Flush draws the filled buffer through
 * the software renderer and moves on to the other one. The tests look at the result either in the
 * drawn state gGs or directly in the packet words behind the cursor.
 */
#include "sys/dma.h"

#include "core/memory_map.h"
#include "gs/chain.h"
#include "sys/gif.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

class Dma : public testing::Test {
protected:
    // Starts each test with fresh buffers, so cursor positions do not depend on the test before.
    Dma() { Dma_InitBuffers(); }

    static const u64 *cursor() { return reinterpret_cast<const u64 *>(gDmaCur.get()); }
};

TEST_F(Dma, DrawsEachFrameWithItsFlushButTheFirst)
{
    setenv("KLW_GS", "software", 1);
    for (u32 frame = 1; frame <= 4; frame++) {
        Dma_AddTex1(frame);
        const u8 *filled = gDmaBuf[gDmaBufIdx];
        Dma_Flush();
        // The first flush draws nothing, so the register is still 0 and the frame count lags by
        // one. From then on a flush shows the value added just before it.
        EXPECT_EQ(gGs.tex1[0], frame == 1 ? 0 : frame);
        EXPECT_EQ(gGsFrame, frame - 1);
        EXPECT_NE(gDmaCur, filled);
        EXPECT_EQ(gDmaCur, gDmaBuf[frame % 2]);
    }

    Dma_AddTex1(9);
    // Resetting throws away what was added since the last flush, so the 9 is not drawn and the 4
    // remains.
    Dma_ResetBuffers();
    Dma_Flush();
    EXPECT_EQ(gGs.tex1[0], 4u);
}

TEST_F(Dma, CountsWholeQuadwords)
{
    const u64 *start = cursor();
    // The 20 bytes include the closing zero. The cursor moves by one quadword of 16 bytes; the
    // other four are copied behind it but not counted, so the next packet overwrites them.
    Dma_AddData("twenty letters long", 20);
    EXPECT_EQ(cursor(), start + 2);
    EXPECT_EQ(std::memcmp(cursor(), "ong", 4), 0);

    // A packet without content leaves no trace.
    Dma_EndDirect(Dma_BeginDirect());
    EXPECT_EQ(cursor(), start + 2);

    const i32 free = Dma_GetFreeSize();
    void *tails[2];
    i32 len;
    Dma_LendBufferTails(&tails[0], &tails[1], &len);
    EXPECT_EQ(len, 716800);
    // While the tails are lent, a buffer ends at 331776, and with the lent 716800 bytes that makes
    // 1 MB. The 16 subtracted below are the quadword added above.
    EXPECT_EQ(tails[1], gDmaBuf[1] + 331776);
    EXPECT_EQ(Dma_GetFreeSize(), 331776 - 16);
    Dma_ReclaimBufferTails();
    EXPECT_EQ(Dma_GetFreeSize(), free);
}

// Each in its own buffer.
TEST_F(Dma, LeavesOutWhatAFrameHasNoRoomFor)
{
    constexpr i32 kMostQuadwords = 0xFFFF, kPackets = 20, kBehind = 1 << 20;

    setenv("KLW_GS", "software", 1);
    // Zeroed memory allocated to notice writes beyond the buffers.
    const auto *behind = static_cast<const u8 *>(Port_GameBigAlloc(kBehind));
    // Uses up the first flush, which draws nothing, so the three frames below are all drawn.
    Dma_Flush();
    for (const u32 frame : {1, 2, 3}) {
        Dma_AddTex1(frame);
        for (i32 i = 0; i < kPackets; i++) {
            u64 *out = Dma_BeginDirect();
            std::fill_n(out, 2 * kMostQuadwords, 0);
            Gif_PutRegisters(&out, true, {{kGsTex1_2, static_cast<u64>(i + 1)}});
            // The tag and its register have moved out by two quadwords, so the packet has exactly
            // 65535 of them, nearly 1 MB.
            Dma_EndDirect(out + 2 * (kMostQuadwords - 2));
        }
        // Once a frame is full, even this small packet is left out, so the register keeps the
        // frame's first value. The number in tex1[1] tells how many large packets were drawn.
        Dma_AddTex1(9);
        Dma_Flush();
        EXPECT_EQ(gGs.tex1[0], frame);
        EXPECT_GE(gGs.tex1[1], 4u) << "4 MB of it are drawn";
        EXPECT_LT(gGs.tex1[1], u64{kPackets});
        EXPECT_EQ(std::count(behind, behind + kBehind, 0), kBehind);
    }
}

TEST_F(Dma, WritesRegistersInTheConsolesFormat)
{
    struct Case {
        void (*add)();
        u64 value;
        GsRegister reg;
    };
    // Offsets are stored in sixteenths: 1792 * 16 = 0x7000. The -1 for Fba is extended to all 64
    // bits.
    const Case cases[] = {
        {[] { Dma_AddFrame(0x8C, 8, 0xFF000000); }, 0xFF0000000008008C, kGsFrame_1},
        {[] { Dma_AddClamp(2, 3, 1, 2, 3, 4); }, 0x100300801E | 4ull << 34, kGsClamp_1},
        {[] { Dma_AddScissor(1, 2, 3, 4); }, 0x0004000300020001, kGsScissor_1},
        {[] { Dma_AddXyOffset(1792, 1824); }, 0x0000720000007000, kGsXyoffset_1},
        {[] { Dma_AddZbuf(0x1C0, 1); }, 0x00000001310001C0, kGsZbuf_1},
        {[] { Dma_AddFba(-1); }, 0xFFFFFFFFFFFFFFFF, kGsFba_1},
    };
    for (const Case &c : cases) {
        const u64 *packet = cursor();
        c.add();
        const u64 registers = packet[2] & 0x7FFF;
        // Two words of DMA tag and two of GIF tag come before the registers, which take a value
        // and an address each. The counts in both halves of the header include the GIF tag.
        EXPECT_EQ(cursor() - packet, static_cast<i64>(4 + 2 * registers));
        EXPECT_EQ(packet[0], 0x10000000 | (1 + registers));
        EXPECT_EQ(packet[1], 0x5000000010000000 | (1 + registers) << 32);
        EXPECT_EQ(packet[4], c.value) << c.reg;
        EXPECT_EQ(packet[5], c.reg);
    }
    const u64 *packet = cursor();
    Dma_AddAlpha(0x44);
    // The low half is 0 here, where the packets above have 0x10000000.
    EXPECT_EQ(packet[1], 0x5000000200000000u);
}

TEST_F(Dma, FillsWholeColumnsOnly)
{
    const u64 *packet = cursor();
    // Columns are 32 wide, so a width of 80 gives two and the last 16 are not filled. Each has two
    // corners of one word.
    Dma_AddFillRect(1792, 1824, 80, 10, 0x80000000);
    const u64 *list = packet + 2 + 12;
    EXPECT_EQ(list[0] & 0xFFFF, 0x8002u);
    EXPECT_EQ(cursor(), list + 2 + 4);
    EXPECT_EQ(list[4], Gif_Xyz2(kScreenX + 32 * 16, kScreenY));
    EXPECT_EQ(list[5], Gif_Xyz2(kScreenX + 64 * 16, kScreenY + 10 * 16));

    packet = cursor();
    // A width below 32 still writes the registers and the list's tag, but no corners.
    Dma_AddFillRect(0, 0, 16, 10, 0);
    EXPECT_EQ(cursor(), packet + 2 + 12 + 2);
}

TEST_F(Dma, CutsTexturesIntoStrips)
{
    struct Case {
        i32 width, texels;
        i32 strips;
        i32 secondLeft, lastRight; // in sixteenths
    };
    // A strip covers 32 texels, and a rest below that is dropped. With 224 texels seven strips
    // share 500 * 16 = 8000 sixteenths: the second begins at 8000 / 7 = 1142, rounded down, yet
    // the last ends at exactly 8000, so rounding does not add up.
    for (const Case &c : {Case{512, 512, 16, 512, 8192},
                          {256, 512, 16, 256, 4096},
                          {500, 256, 8, 1000, 8000},
                          {500, 224, 7, 1142, 8000},
                          {100, 31, 0, 0, 0}}) {
        u64 data[100];
        u64 *out = data;
        Dma_PutTexStrips(&out, 0, 0, c.width, 448, 0, 0, 0, 0, c.texels, 256, 8, 8, 0x80808080, 1);
        const u64 *strips = data + 6 + 2;
        ASSERT_EQ(out - strips, 4 * c.strips);
        EXPECT_EQ(data[2], 0x156u);
        if (c.strips == 0)
            continue;
        EXPECT_EQ(strips[0], Gif_Uv(8, 8));
        EXPECT_EQ(strips[5], Gif_Xyz2(kScreenX + c.secondLeft, kScreenY));
        EXPECT_EQ(out[-1], Gif_Xyz2(kScreenX + c.lastRight, kScreenY + 448 * 16));
    }
}

} // namespace
