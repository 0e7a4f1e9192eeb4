/*
 * Poses a list of nodes from their key tracks and draws those that have a mesh. Vu1Node_Animate
 * walks the list with the matrix stack and leaves each node's matrices and pivots in the node;
 * Vu1Node_Draw later copies them into the packets, so it must come second. Nodes and tracks are
 * both found by stepping over bytes, in the same order.
 */
#include "sys/gfx/vu1_node.h"

#include "sys/gfx/vu1_packets.h"
#include "sys/math/matrix_stack.h"

namespace {

template <class Record>
Record *further(Record *record, i32 bytes)
{
    using Byte = std::conditional_t<std::is_const_v<Record>, const u8, u8>;
    return reinterpret_cast<Record *>(reinterpret_cast<Byte *>(record) + bytes);
}

Real mix(Real from, Real to, Real t)
{
    return from + (to - from) * t;
}

void pose(Vu1Node *node, const Vu1NodeTrack::Key &key)
{
    node->position = {key.position.x, key.position.y, key.position.z, node->position.w};
    node->rotation = key.rotation;
}

// Each component is mixed by itself, rotation angles included, so a turn runs straight from one
// key's number to the other's.
void pose(Vu1Node *node, const Vu1NodeTrack::Key &a, const Vu1NodeTrack::Key &b, Real t)
{
    node->position = {mix(a.position.x, b.position.x, t), mix(a.position.y, b.position.y, t),
                      mix(a.position.z, b.position.z, t), node->position.w};
    node->rotation = {mix(a.rotation.x, b.rotation.x, t), mix(a.rotation.y, b.rotation.y, t),
                      mix(a.rotation.z, b.rotation.z, t), node->rotation.w};
}

// Looks for the pair of keys around the frame. Between keys at 10 and 30, frame 15 gives t = 0.25.
// Exact hits are taken first, and the strict comparisons keep the divisor above zero.
void poseAt(Vu1Node *node, const Vu1NodeTrack *track, Real frame)
{
    for (i32 i = 0; i + 1 < track->count; i++) {
        const Vu1NodeTrack::Key &a = track->keys[i], &b = track->keys[i + 1];
        const Real from = Real(static_cast<i32>(a.frame)), to = Real(static_cast<i32>(b.frame));
        if (frame == from)
            return pose(node, a);
        if (frame > from && frame < to)
            return pose(node, a, b, (frame - from) / (to - from));
        if (frame == to)
            return pose(node, b);
    }
}

// Visits before testing isLast, so the list must hold at least one node.
template <class Node, class Visit>
void forNodes(Node *nodes, Visit visit)
{
    for (Node *node = nodes;; node = further(node, node->next)) {
        visit(node);
        if (node->isLast)
            return;
    }
}

} // namespace

void Vu1Node_Animate(Vu1Node *nodes, const Vu1NodeTrack *keys, const Mtx *base, Real frame)
{
    Vu0Cur_ResetStack();
    Vu0Cur_LoadMtx(base);
    forNodes(nodes, [&](Vu1Node *node) {
        Vu0Cur_Push();
        if (keys) {
            poseAt(node, keys, frame);
            // Tracks vary in length: one with 3 keys takes 16 + 3 * 32 = 112 bytes.
            keys = further(keys, static_cast<i32>(sizeof *keys + keys->count * sizeof keys->keys[0]));
        }
        // Replaces whatever w a key's rotation brought along.
        node->position.w = node->rotation.w = 1.0_r;
        Vu0Cur_StoreMtx(&node->parent);
        Vu0Cur_TranslateLocal(&node->position);
        Vu0Cur_RotateYXZ(&node->rotation);
        Vu0Cur_StoreMtx(&node->world);
        node->sentPivots[0] = node->pivots[0];
        node->sentPivots[1] = node->pivots[1];
        // With 0 pops the next node inherits this one's matrix as its child; with 1 it becomes a
        // sibling.
        Vu0Cur_PopN(node->pops);
    });
}

// The two matrices and two pivots fill the 10 quadwords of a program 8 call. That program must
// have been loaded before.
void Vu1Node_Draw(const Vu1Node *nodes)
{
    forNodes(nodes, [](const Vu1Node *node) {
        if (!node->hasMesh)
            return;
        Vu1Packet *packet = Vu1Pkt_CallProg8(node);
        packet->matrix(0) = node->world;
        packet->matrix(4) = node->parent;
        packet->data[8] = node->sentPivots[0];
        packet->data[9] = node->sentPivots[1];
    });
}

// Bits are only added, so this may run once per loaded mesh: 0x2000 followed by 0x1000 would leave
// 0x3000. The shift by 5 puts the palette where TEX0's upper word holds it.
void Vu1Node_OrFlags(Vu1Node *nodes, u32 image, u32 clut)
{
    constexpr u32 kUnpackTexture = 0x6C038000;
    forNodes(nodes, [=](Vu1Node *node) {
        if (!node->hasMesh)
            return;
        Vu1Pkt_ForCodes(node->mesh, kUnpackTexture, [=](u32 *word) {
            word[5] |= image;
            word[6] |= clut << 5;
        });
    });
}
