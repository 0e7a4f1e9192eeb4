/*
 * Collects small drawing packets in rows by depth and sends them from far to near. Ot_Reserve cuts
 * packets from one area, and Ot_Append hangs them behind the fixed head of a row's layer. Ot_Draw
 * then joins all filled lists into one chain, has Ot_Send copy it to the DMA buffer, and empties
 * the table for the next round. The globals repeat places in gOt and are valid only between
 * Ot_Init and Ot_Term.
 */
#include "sys/gfx/ordering_table.h"

#include "cameras/view.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstring>

Ref<OtWork> gOt;
Ref<u8> gOtCur;
Ref<OtRow> gOtFirst;
Ref<OtRow> gOtZ;
Ref<OtRow> gOtLast;
Ref<OtPacket> gOtHead;
Ref<OtPacket> gOtTail;

namespace {

constexpr u32 kDepthRows = 4096;
// One row before the depth rows and one after them, for what has to be drawn first or last
// whatever its depth.
constexpr u32 kRows = kDepthRows + 2;
constexpr u32 kPacketsSize = 471040;
// 16 bytes of packet header and a payload of 3 quadwords: a GIF tag and two registers.
constexpr u32 kHeadSize = 64;
constexpr u16 kTagNext = 0x2000, kTagCnt = 0x1000;

// Two VIF codes in one word. The lower waits for the running VU program to end, the upper hands
// the quadwords to the GIF: 3 of them give 0x5000000310000000.
constexpr u64 vifDirect(u32 quadwords)
{
    constexpr u64 kFlushE = 0x10000000, kDirect = 0x50000000;
    return (kDirect | quadwords) << 32 | kFlushE;
}

void setRowGlobals()
{
    gOtFirst = gOt->firstRow;
    gOtZ = gOt->depthRows;
    gOtLast = gOt->lastRow;
}

// Goes through the rows upwards, and through layer 0 before layer 1 in each. As larger depths are
// nearer, this is the drawing order from far to near.
template <class Visit>
void forEntries(Visit visit)
{
    for (u32 row = 0; row < kRows; row++) {
        for (OtEntry &entry : gOt->firstRow[row].layers)
            visit(&entry);
    }
}

void reset()
{
    setRowGlobals();
    // A list is empty when its tail is its head. The head's old link may stay: link() skips such
    // an entry, and the next Ot_Append overwrites it.
    forEntries([](OtEntry *entry) { entry->tail = entry->head; });
    gOtCur = gOt->packets;
}

// With one packet each in rows 5 and 9, the chain is head 5, packet 5, head 9, packet 9. It ends
// there because Ot_Reserve left the last packet's link null.
void link()
{
    gOtHead = gOtTail = nullptr;
    forEntries([](OtEntry *entry) {
        if (entry->tail == entry->head)
            return;
        if (gOtTail)
            gOtTail->next = entry->head;
        else
            gOtHead = entry->head;
        gOtTail = entry->tail;
    });
}

// A packet that the DMA channel walks by itself.
void addTagged(std::initializer_list<GifRegister> registers)
{
    const u32 quadwords = static_cast<u32>(registers.size()) + 1;
    // Room for the tag with its VIF codes, the GIF tag and 21 registers. Ot_AddEnv uses all of it,
    // so a longer list needs a larger array.
    u64 packet[2 * 23];
    packet[0] = u64{kTagCnt} << 16 | quadwords;
    packet[1] = vifDirect(quadwords);
    u64 *out = packet + 2;
    Gif_PutRegisters(&out, true, registers);
    Dma_AddData(packet, static_cast<i32>((quadwords + 1) * 16));
}

} // namespace

void Ot_Init()
{
    constexpr u32 kTableSize = kRows * sizeof(OtRow);
    gOt = Heap_New<OtWork>();
    gOt->packetsSize = kPacketsSize;
    gOt->packets = static_cast<u8 *>(Heap_Alloc((kPacketsSize + kTableSize + 63) / 64 * 64, 32, 0, kHeapAnyRegion));
    std::memset(gOt->packets, 0, 4);
    // The rows share the allocation of the packets and start right behind them, so freeing the
    // packets frees the rows too.
    gOt->firstRow = reinterpret_cast<OtRow *>(gOt->packets + kPacketsSize);
    gOt->depthRows = gOt->firstRow + 1;
    gOt->lastRow = gOt->depthRows + kDepthRows;
    // The heads have to exist before reset(), which makes each of them the tail of its list.
    Ot_InitLayers();
    reset();
}

void Ot_Term()
{
    // gOt holds the pointers to everything else, so it goes last.
    for (const Ref<u8> &heads : gOt->heads)
        Heap_Free(heads);
    Heap_Free(gOt->packets);
    Heap_Free(gOt);
    gOt = nullptr;
}

void Ot_InitLayers()
{
    const u64 alpha[4] = {kGfxBlend, kGfxAdd, kGfxTakeAway, 0x49};
    std::copy_n(alpha, 4, gOt->alpha);
    for (i32 layer = 0; layer < kOtLayers; layer++) {
        u8 *heads = Heap_New<u8>(kRows * kHeadSize);
        gOt->heads[layer] = heads;
        for (u32 row = 0; row < kRows; row++) {
            auto *head = reinterpret_cast<OtPacket *>(heads + row * kHeadSize);
            head->quadwords = 3;
            head->id = kTagNext;
            head->vifCodes = vifDirect(3);
            u64 *out = head->payload;
            // Layer 0 takes values 0 and 2, layer 1 takes 1 and 3: one for each of the two drawing
            // contexts.
            Gif_PutRegisters(&out, true, {{kGsAlpha_1, gOt->alpha[layer]}, {kGsAlpha_2, gOt->alpha[2 + layer]}});
            gOt->firstRow[row].layers[layer].head = head;
        }
    }
}

// Without a stage nothing of the table reaches the screen, but it starts anew all the same.
i32 Ot_Draw()
{
    link();
    if (BtlStage_IsReady())
        Ot_Send();
    // Ot_Send has copied the payloads by now, so the packet area can be reused at once.
    reset();
    return 1;
}

// Needs the chain that link() made. Returns 0 and leaves the environment alone when the table is
// empty.
i32 Ot_Send()
{
    if (!gOtTail)
        return 0;
    Ot_AddEnv(0);
    u64 *out = Dma_BeginDirect();
    // Only the payloads are copied. They follow each other in a single direct transfer, so the
    // packets' own tags are left out.
    for (const OtPacket *packet = gOtHead; packet; packet = packet->next)
        out = std::copy_n(packet->payload, packet->quadwords * 2, out);
    Dma_EndDirect(out);
    Ot_AddRestoreEnv();
    return 1;
}

void Ot_AddEnv(u32 testBits)
{
    const u64 frame = Gfx_FrameRegister();
    const View *view = gBtlCamView;
    // Each edge gets 11 bits of the scissor register: a right edge of 511 becomes 0x1FF0000.
    const auto edge = [](i32 value, i32 shift) { return static_cast<u64>(value & 0x7FF) << shift; };
    const u64 scissor = edge(view->scissorMinX, 0) | edge(view->scissorMaxX, 16) | edge(view->scissorMinY, 32) |
                        edge(view->scissorMaxY, 48);
    const u64 test = 0x5000C | testBits;
    // ZBUF is set twice, and the later value stays: the table's primitives leave the depth buffer
    // as it is.
    addTagged({
        {kGsFrame_1, frame},
        {kGsFrame_2, frame},
        {kGsZbuf_1, kGfxWriteDepth},
        {kGsZbuf_2, kGfxWriteDepth},
        {kGsXyoffset_1, kGfxScreenOffset},
        {kGsXyoffset_2, kGfxScreenOffset},
        {kGsScissor_1, scissor},
        {kGsScissor_2, scissor},
        {kGsAlpha_1, kGfxBlend},
        {kGsAlpha_2, kGfxBlend},
        {kGsTest_1, test},
        {kGsTest_2, test},
        {kGsTex1_1, kGfxBilinear},
        {kGsTex1_2, kGfxBilinear},
        {kGsClamp_1, 0},
        {kGsClamp_2, 0},
        {kGsZbuf_1, kGfxKeepDepth},
        {kGsZbuf_2, kGfxKeepDepth},
        {kGsFba_1, 0},
        {kGsFba_2, 0},
        {kGsColclamp, 1},
    });
}

// The view's scissor and the ban on depth writes stay in force. Whoever draws next has to set them
// if it needs others.
void Ot_AddRestoreEnv()
{
    addTagged({
        {kGsAlpha_1, kGfxBlend},
        {kGsAlpha_2, kGfxBlend},
        {kGsZbuf_1, kGfxKeepDepth},
        {kGsTest_1, kGfxDrawNearer},
        {kGsTex1_1, 0},
        {kGsColclamp, 1},
        {kGsClamp_1, kGfxClampBoth},
    });
}

OtPacket *Ot_Reserve(u32 payloadQuadwords)
{
    const u32 size = (payloadQuadwords + 1) * 16;
    // The size includes the header: a payload of 3 quadwords takes 64 bytes, and 7360 of those
    // fill the area. A refused request leaves the cursor alone, so a smaller one may still fit.
    if (gOtCur - gOt->packets + size > gOt->packetsSize)
        return nullptr;
    auto *packet = reinterpret_cast<OtPacket *>(gOtCur.get());
    gOtCur = gOtCur + size;
    packet->quadwords = static_cast<u16>(payloadQuadwords);
    packet->id = kTagNext;
    packet->next = nullptr;
    packet->vifCodes = vifDirect(payloadQuadwords);
    return packet;
}

// Packets of the same row and layer are drawn in the order they were appended. Append a packet
// only once: a second time in a row would link it to itself, and the chain would never end.
void Ot_Append(OtRow *row, i32 layer, OtPacket *packet)
{
    OtEntry *entry = &row->layers[layer];
    entry->tail->next = packet;
    entry->tail = packet;
}

OtRow *Ot_DepthRow(i32 z)
{
    // Each row covers 256 depth steps: 0x12345 goes to row 0x123. Negative depths land in row 0
    // and those from 0x100000 up in row 4095, never in the two outer rows.
    return gOtZ + std::clamp(z >> 8, 0, static_cast<i32>(kDepthRows) - 1);
}
