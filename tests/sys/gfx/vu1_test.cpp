/*
 * Checks how stage nodes get their matrices and what drawing them sends. Vu1Node_Animate places a
 * node by its key track and by the node above it, and Vu1Node_Draw puts the resulting world matrix
 * into the packets. The records have variable data behind them, so the tests allocate both in one
 * block. Each test starts with a fresh heap, DMA buffers, VU0 state and an identity base matrix.
 */
#include "sys/gfx/vu1_node.h"
#include "sys/gfx/vu1_packets.h"

#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/vu0.h"
#include "tests/sys/drawn.h"

#include <gtest/gtest.h>

namespace {

// A record with what its file has behind it.
template <class T>
T *recordWith(u32 bytes)
{
    return reinterpret_cast<T *>(Heap_New<u8>(sizeof(T) + bytes));
}

Vu1NodeTrack::Key key(u32 frame, float x, float turn)
{
    return {{Real(x), 0.0_r, 0.0_r}, frame, {Real(turn), 0.0_r, 0.0_r, 0.0_r}};
}

class StageNodes : public testing::Test {
protected:
    StageNodes()
    {
        Heap_Init();
        Dma_InitBuffers();
        Vu0_Init();
        Mtx_StoreIdentity(&base);
    }
    Mtx base;
};

TEST_F(StageNodes, StandWhereTheirKeysSay)
{
    auto *track = recordWith<Vu1NodeTrack>(3 * sizeof(Vu1NodeTrack::Key));
    track->count = 3;
    track->keys[0] = key(10, 0, 0);
    track->keys[1] = key(20, 100, 0.5f);
    track->keys[2] = key(40, 200, 0.1f);
    Vu1Node node{};
    node.isLast = 1;
    // Between two keys the position is linear: frame 25 is 5 of the 20 frames from key 20 to key
    // 40, so x is 100 + 100 / 4 = 125. After the last key the node stays there. The order matters
    // for the last case: frame 0 leaves the node where the one before put it, at 200.
    const struct {
        float frame, x;
    } cases[] = {{5, 0}, {10, 0}, {15, 50}, {20, 100}, {25, 125}, {40, 200}, {41, 200}, {0, 200}};
    for (const auto &c : cases) {
        Vu1Node_Animate(&node, track, &base, Real(c.frame));
        EXPECT_EQ(static_cast<float>(node.world.row[3].x), c.x) << c.frame;
        EXPECT_EQ(node.position.w, 1.0_r);
    }
    // A track with a single key doesn't move the node either, so it is still at 200 and not at the
    // key's 0.
    track->count = 1;
    Vu1Node_Animate(&node, track, &base, 10.0_r);
    EXPECT_EQ(node.position.x, 200.0_r);
}

TEST_F(StageNodes, HangOnTheNodeAboveThem)
{
    // The third stands beside the first again.
    Vu1Node nodes[3] = {};
    for (Vu1Node &node : nodes) {
        // The distance to the next node is in bytes.
        node.next = sizeof node;
        node.position.x = 10.0_r;
    }
    // After the second node two levels are left, so the third hangs on the base again and stands
    // at 10. Without this it would be at 30.
    nodes[1].pops = 2;
    nodes[2].isLast = 1;
    Vu1Node_Animate(nodes, nullptr, &base, 0.0_r);
    EXPECT_EQ(nodes[1].parent.row[3].x, 10.0_r);
    EXPECT_EQ(nodes[1].world.row[3].x, 20.0_r);
    EXPECT_EQ(nodes[2].world.row[3].x, 10.0_r);
}

TEST_F(StageNodes, CallTheirProgramWithTheirMatrices)
{
    auto *first = recordWith<Vu1Node>(sizeof(Vu1Node));
    Vu1Node *second = first + 1;
    first->next = sizeof(Vu1Node);
    second->isLast = second->hasMesh = 1;
    second->world.row[0].x = 7.0_r;
    const std::vector<u64> packets = drawnBy([=] { Vu1Node_Draw(first); });
    // Twelve quadwords for one node: the first has no mesh and sends nothing.
    ASSERT_EQ(packets.size(), 2u * 12);
    EXPECT_EQ(packets[0], u64{Ref(second->mesh).address()} << 32 | 0x5000000B);
    EXPECT_EQ(packets[1], 0x6C0A0000'10000000u); // wait, then ten quadwords
    // The world matrix leads the ten quadwords, which fill words 2 to 21; the program's call comes
    // after them.
    EXPECT_EQ(packets[2] & 0xFFFFFFFF, (7.0_r).bits());
    EXPECT_EQ(packets[22], 0x03000012'15000000u);
    EXPECT_EQ(packets[23], 0x020001F7u);
}

TEST_F(StageNodes, MoveTheTexturesOfTheirMeshes)
{
    auto *node = recordWith<Vu1Node>(64);
    node->isLast = node->hasMesh = 1;
    u32 *mesh = node->mesh;
    mesh[2] = 0x6C038000;
    mesh[7] = 1;
    mesh[10] = 0x70000000;
    mesh[11] = 0x6C038000; // behind the end
    // The flags are added to those that are set, so 1 becomes 0x3481. The last argument arrives 32
    // times as large: 3 gives 96.
    Vu1Node_OrFlags(node, 0x3480, 3);
    EXPECT_EQ(mesh[7], 0x3481u);
    EXPECT_EQ(mesh[8], 96u);
    EXPECT_EQ(mesh[13], 0u);
}

} // namespace
