/*
 * Puts marked packets into the ordering table and reads them back from the chain that drawing
 * links together. A mark is the first payload word, so a list of marks shows the drawing order.
 * The heap and the DMA buffers are set up before the table for each test.
 */
#include "sys/gfx/ordering_table.h"

#include "cameras/view.h"
#include "sys/dma.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class OrderingTable : public testing::Test {
protected:
    void SetUp() override
    {
        Heap_Init();
        Dma_InitBuffers();
        gBtlCamView = Heap_New<View>();
        Ot_Init();
    }

    void add(OtRow *row, i32 layer, u64 mark)
    {
        OtPacket *packet = Ot_Reserve(1);
        ASSERT_NE(packet, nullptr);
        packet->payload[0] = mark;
        packet->payload[1] = 0;
        Ot_Append(row, layer, packet);
    }

    // The marks in the order in which the frame's stream has them.
    std::vector<u64> send()
    {
        const u8 *start = gDmaCur;
        Ot_Draw();
        // Without a stage nothing is sent; the chain is complete all the same.
        std::vector<u64> marks;
        for (const OtPacket *packet = gOtHead; packet; packet = packet->next) {
            // The marked packets are one quadword long; chain members of other sizes are passed
            // over.
            if (packet->quadwords == 1)
                marks.push_back(packet->payload[0]);
        }
        EXPECT_EQ(gDmaCur.get(), start);
        return marks;
    }
};

// The marks are the expected places in the stream, added out of order. In the row of 5 << 8, mark
// 5 goes in first but has layer 1, so it follows 3 and 4 of layer 0, which keep the order of their
// adding. The second send finds the table emptied.
TEST_F(OrderingTable, DrawsRowsFromFarToNearAndLayersInOrder)
{
    add(gOtLast, 0, 9);
    add(Ot_DepthRow(6 << 8), 0, 6);
    add(Ot_DepthRow(5 << 8), 1, 5);
    add(Ot_DepthRow(5 << 8), 0, 3);
    add(Ot_DepthRow(5 << 8), 0, 4);
    add(Ot_DepthRow(-1), 0, 1);
    add(Ot_DepthRow(255), 0, 2);
    add(Ot_DepthRow(0xFFFFF), 0, 7);
    add(Ot_DepthRow(0x7FFFFFFF), 0, 8);
    EXPECT_EQ(send(), (std::vector<u64>{1, 2, 3, 4, 5, 6, 7, 8, 9}));
    EXPECT_EQ(send(), std::vector<u64>());
}

TEST_F(OrderingTable, AFullAreaTakesNoMorePackets)
{
    u32 packets = 0;
    while (Ot_Reserve(63))
        packets++;
    // 63 quadwords are 1008 bytes; with 16 more for the packet's own header that makes 1024.
    EXPECT_EQ(packets, gOt->packetsSize / 1024);
    // Reserving alone links nothing into a row.
    EXPECT_EQ(gOt->firstRow->layers[0].head, gOt->firstRow->layers[0].tail);
    // Drawing gives the whole area back.
    send();
    EXPECT_NE(Ot_Reserve(63), nullptr);
}

} // namespace
