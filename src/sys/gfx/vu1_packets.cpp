/*
 * Builds the DMA packets that load programs into VU1 and run them over meshes. A load sends the
 * program and its constants without starting it; a call sends the constants that change, starts
 * the program and lets the DMA chain run through the mesh. The matching load must therefore come
 * before its calls. Several functions return a packet whose constants the caller still has to fill
 * in.
 */
#include "sys/gfx/vu1_packets.h"

#include "cameras/view.h"
#include "objects/model.h"
#include "sys/disc_table.h"
#include "sys/dma.h"
#include "sys/gfx/vu1_node.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"

#include <cstring>

// VIF data that brings each program into the unit's memory.
alignas(16) DISC_TABLE u8 gVu1Prog0[1024];
alignas(16) DISC_TABLE u8 gVu1Prog1[1008];
alignas(16) DISC_TABLE u8 gVu1Prog2A[800];
alignas(16) DISC_TABLE u8 gVu1Prog2B[816];
alignas(16) DISC_TABLE u8 gVu1Prog4[3216];
alignas(16) DISC_TABLE u8 gVu1Prog5[3456];
alignas(16) DISC_TABLE u8 gVu1Prog6[3632];
alignas(16) DISC_TABLE u8 gVu1Prog7[848];
alignas(16) DISC_TABLE u8 gVu1Prog8[768];

namespace {

constexpr u32 kFlushe = 0x10000000, kMscalf = 0x15000000, kNop = 0;
constexpr u32 kBase = 0x03000000, kOffset = 0x02000000, kUnpack = 0x6C000000;
constexpr u32 kTagCnt = 0x10000000, kTagCall = 0x50000000, kTagRet = 0x60000000;

// In quadwords: the constants that each packet brings, and the two buffers behind them that take the meshes in turns.
struct Vu1Program {
    u32 loadSize, callSize;
    u32 base, offset;
};

// The constants end at or before base, and base + 2 * offset stays within the 1024 quadwords of
// VU1 data memory: for program 2, 19 + 2 * 502 = 1023. A callSize below loadSize leaves the later
// constants as the load set them.
constexpr Vu1Program kProg0 = {34, 34, 34, 495};
constexpr Vu1Program kProg1 = {34, 34, 34, 495};
constexpr Vu1Program kProg2 = {19, 11, 19, 502};
constexpr Vu1Program kProg4 = {12, 0, 141, 436};
constexpr Vu1Program kProg5 = {16, 4, 141, 436};
constexpr Vu1Program kProg6 = {17, 0, 146, 434};
constexpr Vu1Program kProg7 = {13, 13, 13, 505};
constexpr Vu1Program kProg8 = {18, 10, 18, 503};

// The VIF reads the lower word first.
u64 codes(u32 first, u32 second)
{
    return u64{second} << 32 | first;
}

// Lays out tag and VIF codes, then the constants, then a closing quadword; the tag counts all but
// the first. FLUSHE waits for the running program, whose constants would otherwise change under
// it. With no constants a NOP stands in, because an UNPACK count of 0 means 256. BASE goes before
// OFFSET, which also resets the buffer swap to the first buffer.
Vu1Packet *addPacket(u64 tag, u32 size, u32 start, const Vu1Program &program)
{
    auto *packet = static_cast<Vu1Packet *>(Dma_Alloc(static_cast<i32>(size + 2) * 16));
    packet->tag = tag | (size + 1);
    packet->vifCodes = codes(kFlushe, size ? kUnpack | size << 16 : kNop);
    const u64 end[2] = {codes(start, kBase | program.base), codes(kOffset | program.offset, kNop)};
    std::memcpy(static_cast<void *>(&packet->data[size]), end, sizeof end);
    return packet;
}

// The array's size is the transfer length, so it must stay a multiple of 16: 1008 bytes are 63
// quadwords.
template <std::size_t kSize>
Vu1Packet *addLoad(const u8 (&image)[kSize], const Vu1Program &program)
{
    Dma_AddRef(image, kSize);
    return addPacket(kTagCnt, program.loadSize, kNop, program);
}

// The CALL tag sends this packet and then goes on at the mesh, whose RET tag leads back to the
// chain. A mesh without one would not return.
Vu1Packet *addCall(const void *mesh, const Vu1Program &program)
{
    const u64 address = Ref<const void>(mesh).address();
    return addPacket(address << 32 | kTagCall, program.callSize, kMscalf, program);
}

} // namespace

// Follows the tags from one to the next: any number of CNT, then a RET whose data still fits in
// the room. A CNT of 10 quadwords moves on by 44 words, its own tag included. Only the tags are
// checked, not the VIF codes between them.
bool Vu1Pkt_IsMesh(const void *mesh)
{
    constexpr u32 kKind = 0x70000000;
    const auto *words = static_cast<const u32 *>(mesh);
    const u32 room = File_GetRoom(mesh) / sizeof(u32);
    for (u32 end = 0; end < room;) {
        const u32 tag = words[end];
        end += 4 * ((tag & 0xFFFF) + 1);
        if ((tag & kKind) != kTagCnt)
            return (tag & kKind) == kTagRet && end <= room;
    }
    return false;
}

Vu1Packet *Vu1Pkt_LoadProg0()
{
    return addLoad(gVu1Prog0, kProg0);
}

Vu1Packet *Vu1Pkt_LoadProg1()
{
    return addLoad(gVu1Prog1, kProg1);
}

// Both variants share one layout, so Vu1Pkt_CallProg2 serves either.
Vu1Packet *Vu1Pkt_LoadProg2(i32 isSilhouette)
{
    return isSilhouette ? addLoad(gVu1Prog2B, kProg2) : addLoad(gVu1Prog2A, kProg2);
}

// Calls of program 4 bring no constants, so another model matrix or view needs another load.
Vu1Packet *Vu1Pkt_LoadProg4(const Mtx *model)
{
    Vu1Packet *packet = addLoad(gVu1Prog4, kProg4);
    Vu0Screen_StoreMtx(&packet->matrix(0));
    Vu0Clip_StoreMtx(&packet->matrix(4));
    packet->matrix(8) = *model;
    return packet;
}

// The identity only holds the place of the matrix that each Vu1Pkt_CallProg5 sends.
Vu1Packet *Vu1Pkt_LoadProg5(const Mtx *model)
{
    Vu1Packet *packet = addLoad(gVu1Prog5, kProg5);
    Mtx_StoreIdentity(&packet->matrix(0));
    Vu0Screen_StoreMtx(&packet->matrix(4));
    Vu0Clip_StoreMtx(&packet->matrix(8));
    packet->matrix(12) = *model;
    return packet;
}

// Four matrices and the scale fill the 17 quadwords. Calls bring none, so these hold until the
// next load.
Vu1Packet *Vu1Pkt_LoadProg6(const View *view, const Mtx *light, const Vec4 *scale)
{
    Vu1Packet *packet = addLoad(gVu1Prog6, kProg6);
    Mtx_Mul(&packet->matrix(0), &view->viewToScreen, &view->view);
    Mtx_Mul(&packet->matrix(4), &view->viewToClip, &view->view);
    packet->matrix(8) = view->clipToScreen;
    packet->matrix(12) = *light;
    packet->data[16] = *scale;
    return packet;
}

// Quadwords 0 to 3 and 12 are left unset here; Vu1Pkt_CallProg7 sends all 13 anew.
Vu1Packet *Vu1Pkt_LoadProg7()
{
    Vu1Packet *packet = addLoad(gVu1Prog7, kProg7);
    Vu0Screen_StoreMtx(&packet->matrix(4));
    Vu0Clip_StoreMtx(&packet->matrix(8));
    return packet;
}

Vu1Packet *Vu1Pkt_LoadProg8()
{
    return addLoad(gVu1Prog8, kProg8);
}

Vu1Packet *Vu1Pkt_CallProg0(const void *mesh)
{
    return addCall(mesh, kProg0);
}

Vu1Packet *Vu1Pkt_CallProg1(const ModelPart *part)
{
    return addCall(part->mesh, kProg1);
}

Vu1Packet *Vu1Pkt_CallProg2(const ModelPart *part)
{
    return addCall(part->mesh, kProg2);
}

Vu1Packet *Vu1Pkt_CallProg4(const void *mesh)
{
    return addCall(mesh, kProg4);
}

Vu1Packet *Vu1Pkt_CallProg5(const void *mesh, const Mtx *m)
{
    Vu1Packet *packet = addCall(mesh, kProg5);
    packet->matrix(0) = *m;
    return packet;
}

Vu1Packet *Vu1Pkt_CallProg6(const void *mesh)
{
    return addCall(mesh, kProg6);
}

Vu1Packet *Vu1Pkt_CallProg7(const void *mesh, Real value)
{
    Vu1Packet *packet = addCall(mesh, kProg7);
    Vu0Cur_StoreMtx(&packet->matrix(0));
    Vu0Screen_StoreMtx(&packet->matrix(4));
    Vu0Clip_StoreMtx(&packet->matrix(8));
    packet->data[12] = {0.0_r, 0.0_r, 0.0_r, value};
    return packet;
}

// Sends quadwords 0 to 9, which Vu1Node_Draw fills; 10 to 17 remain from the load.
Vu1Packet *Vu1Pkt_CallProg8(const Vu1Node *node)
{
    return addCall(node->mesh, kProg8);
}
