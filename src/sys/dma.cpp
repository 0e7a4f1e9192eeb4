/*
 * Builds a frame's drawing commands as a chain of DMA tags and starts the channels that carry data
 * to the graphics hardware. The appending functions write at gDmaCur and then move it on through
 * Dma_Alloc, so a packet joins the chain only when the cursor passes it. Dma_Flush ends the chain,
 * starts it on VIF1 and turns to the other buffer. Dma_InitBuffers has to run before anything is
 * appended. The Dma_Send functions take data from elsewhere and leave the buffers and the cursor
 * alone.
 */
#include "sys/dma.h"

#include "console/console.h"
#include "core/memory_map.h"
#include "core/real.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"

#include <algorithm>
#include <cstring>

Ref<u8> gDmaBuf[2];
Ref<u8> gDmaBufEnd[2];
i32 gDmaBufSize;
i32 gDmaBufIdx;
Ref<u8> gDmaCur;

namespace {

constexpr i32 kBufferSize = 0x400000;
constexpr i32 kSizeWhileLent = 331776;
constexpr i32 kLentSize = 716800;

constexpr i32 kLargestPacket = 0x100000; // its tag counts the quadwords in 16 bits

enum DmaTag : u64 {
    kDmaCnt = 0x10000000,
    kDmaNext = 0x20000000,
    kDmaRef = 0x30000000,
    kDmaEnd = 0x70000000,
};

constexpr u64 kVifFlushe = 0x10000000;
constexpr u64 kVifDirect = 0x50000000;

enum HardwareRegister : u32 {
    kGifStatus = 0x10003020,
    kVif1Status = 0x10003C00,
    kVif1Quadwords = 0x10009020,
    kVif1TagAddress = 0x10009030,
    kGifMemoryAddress = 0x1000A010,
    kGifQuadwords = 0x1000A020,
    kGifTagAddress = 0x1000A030,
    kDmaControl = 0x1000E000,
    kDmaStatus = 0x1000E010,
    kDmaPriority = 0x1000E020,
};

constexpr i32 kVif1Channel = 1;
constexpr i32 kGifChannel = 2;
constexpr u32 kStartChain = 0x145;
constexpr u32 kStartNormal = 0x101;
constexpr u32 kBusy = 0x100;
constexpr u32 kInScratchpad = 0x80000000;

volatile u32 &hardware(HardwareRegister reg)
{
    return *reinterpret_cast<volatile u32 *>(std::uintptr_t{reg});
}

bool gifWorks()
{
    return hardware(kGifStatus) & 0xC00;
}

void waitForVif1()
{
    while (hardware(kVif1Status) & 0x1F000003 || gifWorks())
        ;
}

void startVif1(u32 list)
{
    waitForVif1();
    // With a count left over from before, the channel would first move that much data instead of
    // starting with the tag.
    hardware(kVif1Quadwords) = 0;
    hardware(kVif1TagAddress) = list;
    hardware(kDmaStatus) = 1 << kVif1Channel;
    // The channel reads main memory, so what the processor's cache still holds must be written
    // back before the start.
    FlushCache(0);
    *Port_DmaChcr(kVif1Channel) = kStartChain;
}

u64 *cursor()
{
    return reinterpret_cast<u64 *>(gDmaCur.get());
}

void addTag(u64 tag, const void *address)
{
    // The address goes in the upper word. The second half of the quadword is read by the VIF, to
    // which zeros mean no operation.
    cursor()[0] = tag | u64{Ref<const void>(address).address()} << 32;
    cursor()[1] = 0;
    Dma_Alloc(16);
}

void setBufferSize(i32 size)
{
    gDmaBufSize = size;
    for (i32 i = 0; i < 2; i++)
        gDmaBufEnd[i] = gDmaBuf[i] + size;
}

} // namespace

void Dma_InitBuffers()
{
    // The slack takes two largest packets: one that begins just before the end, and those written
    // over each other behind it.
    for (Ref<u8> &buffer : gDmaBuf)
        buffer = static_cast<u8 *>(Port_GameBigAlloc(kBufferSize + 2 * kLargestPacket));
    setBufferSize(kBufferSize);
    gDmaBufIdx = 0;
    gDmaCur = gDmaBuf[0];
}

void Dma_ResetBuffers()
{
    for (Ref<u8> &buffer : gDmaBuf) {
        gDmaCur = buffer;
        addTag(kDmaEnd, nullptr);
    }
    gDmaCur = gDmaBuf[gDmaBufIdx];
}

void Dma_Flush()
{
    // The GS signals FINISH only after the drawing before it, so this must come last.
    Dma_AddRegisters({{kGsFinish, 0}});
    addTag(kDmaEnd, nullptr);

    // The channel runs what was started before when it is asked for its register, and by then it points at this buffer.
    // So each frame is drawn in here, except the very first.
    startVif1(gDmaBuf[gDmaBufIdx].address());
    gDmaBufIdx ^= 1;
    gDmaCur = gDmaBuf[gDmaBufIdx];
}

i32 Dma_GetBufSize()
{
    return gDmaBufSize;
}

i32 Dma_GetUsedSize()
{
    return static_cast<i32>(gDmaCur - gDmaBuf[gDmaBufIdx]);
}

i32 Dma_GetFreeSize()
{
    return gDmaBufSize - Dma_GetUsedSize();
}

void Dma_LendBufferTails(void **first, void **second, i32 *len)
{
    setBufferSize(kSizeWhileLent);
    *first = gDmaBufEnd[0];
    *second = gDmaBufEnd[1];
    *len = kLentSize;
}

void Dma_ReclaimBufferTails()
{
    setBufferSize(kBufferSize);
}

void Dma_AddData(const void *src, i32 len)
{
    std::memcpy(gDmaCur, src, len);
    Dma_Alloc(len);
}

void Dma_AddRef(const void *data, i32 len)
{
    // The data is not copied and must stay in place until the channel has read it. The count has
    // 16 bits, so 0x100000 bytes would wrap to 0.
    addTag(kDmaRef | static_cast<u16>(len / 16), data);
}

void Dma_AddNext(const void *address, Ref<u8> record[2])
{
    addTag(kDmaNext, address);
    record[1] = gDmaCur;
}

// Whoever writes a packet knows its size only afterwards. So the one that reaches the buffer's end is the frame's last,
// and all that follow are written over each other behind it.
void *Dma_Alloc(i32 len)
{
    u8 *space = gDmaCur;
    // With 16 bytes free a packet of 4096 is still taken, which leaves -4080. Lengths round down:
    // 40 bytes move the cursor by 32, so pass whole quadwords.
    if (Dma_GetFreeSize() > 0)
        gDmaCur = space + len / 16 * 16;
    return space;
}

u64 *Dma_BeginDirect()
{
    // Room for the header that Dma_EndDirect fills in. The cursor stays put, so nothing else may
    // be appended before the packet is closed.
    cursor()[0] = 0;
    cursor()[1] = 0;
    return cursor() + 2;
}

void *Dma_EndDirect(const u64 *end)
{
    u64 *header = cursor();
    // Four u64 of data put `end` six behind the header: 6 / 2 - 1 = 2 quadwords, the header not
    // counted.
    const u64 quadwords = (end - header) / 2 - 1;
    // A DIRECT with a count of 0 would mean 65536 quadwords to the VIF, so an empty packet is
    // dropped.
    if (quadwords == 0)
        return header;
    header[0] = kDmaCnt | quadwords;
    // FLUSHE waits for the vector unit's program, then DIRECT passes the quadwords to the GIF.
    header[1] = kVifFlushe | (kVifDirect | quadwords) << 32;
    Dma_Alloc(static_cast<i32>(quadwords + 1) * 16);
    return header;
}

void *Dma_AddRegisters(std::initializer_list<GifRegister> registers)
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true, registers);
    return Dma_EndDirect(out);
}

void Dma_AddTexFlush()
{
    Dma_AddRegisters({{kGsTexflush, 0}});
}

void Dma_AddFrame(u32 base, u32 width, u32 mask)
{
    // Both drawing contexts get the same value, so primitives are treated alike whichever one they
    // use.
    const u64 value = u64{mask} << 32 | (base | width << 16);
    Dma_AddRegisters({{kGsFrame_1, value}, {kGsFrame_2, value}});
}

void Dma_AddClamp(u32 modeU, u32 modeV, u32 minU, u32 maxU, u32 minV, u32 maxV)
{
    // minV starts at bit 24 and has 10 bits, which passes bit 32, hence the wider type.
    const u64 value = modeU | modeV << 2 | minU << 4 | maxU << 14 | u64{minV} << 24 | u64{maxV} << 34;
    Dma_AddRegisters({{kGsClamp_1, value}, {kGsClamp_2, value}});
}

void Dma_AddScissor(i32 x0, i32 x1, i32 y0, i32 y1)
{
    // Both bounds lie inside the area: 640 pixels are 0 to 639.
    const u64 value =
        static_cast<u64>(x0) | static_cast<u64>(x1) << 16 | static_cast<u64>(y0) << 32 | static_cast<u64>(y1) << 48;
    Dma_AddRegisters({{kGsScissor_1, value}, {kGsScissor_2, value}});
}

void Dma_AddXyOffset(u32 x, u32 y)
{
    const u64 value = u64{y * 16} << 32 | x * 16;
    Dma_AddRegisters({{kGsXyoffset_1, value}, {kGsXyoffset_2, value}});
}

void Dma_AddZbuf(u32 base, u32 mask)
{
    constexpr u32 k24Bits = 0x31 << 24;
    Dma_AddRegisters({{kGsZbuf_1, u64{mask} << 32 | k24Bits | base}});
}

void Dma_AddTex0(u64 value)
{
    Dma_AddRegisters({{kGsTex0_1, value}});
}

void Dma_AddTex1(u64 value)
{
    Dma_AddRegisters({{kGsTex1_1, value}});
}

void Dma_AddFba(i32 value)
{
    Dma_AddRegisters({{kGsFba_1, static_cast<u64>(i64{value})}});
}

void Dma_AddColClamp(u64 value)
{
    Dma_AddRegisters({{kGsColclamp, value}});
}

void Dma_AddAlpha(u64 value)
{
    // Unlike all others it does not wait for the vector unit.
    auto *header = static_cast<u64 *>(Dma_AddRegisters({{kGsAlpha_1, value}}));
    // The mask has 64 bits, so DIRECT in the upper word keeps its own equal bit.
    header[1] &= ~kVifFlushe;
}

void Dma_AddFillRect(i32 x, i32 y, i32 w, i32 h, u32 rgba)
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {{kGsAlpha_1, kGfxBlend},
                      {kGsTest_1, kGfxDrawAlways},
                      {kGsFba_1, 0},
                      {kGsPrim, kGfxPlainSprite},
                      {kGsRgbaq, Gif_Rgbaq(rgba)}});
    // A width of 100 gives 3 strips, 96 pixels. Below 32, negative widths included, only the
    // registers are set.
    const i32 strips = std::max(w / 32, 0);
    Gif_PutListTag(&out, true, strips, {kGsXyz2, kGsXyz2});
    for (i32 i = 0; i < strips; i++) {
        const i32 left = x + 32 * i;
        *out++ = Gif_Xyz2(left * 16, y * 16);
        *out++ = Gif_Xyz2((left + 32) * 16, (y + h) * 16);
    }
    Dma_EndDirect(out);
}

void Dma_PutTexStrips(u64 **cursor, i32 sx0, i32 sy0, i32 sx1, i32 sy1, i32 sxFrac, i32 syFrac, i32 tu0, i32 tv0,
                      i32 tu1, i32 tv1, i32 tuFrac, i32 tvFrac, u32 rgba, i32 blend)
{
    constexpr u64 kBlend = 0x40;
    Gif_PutRegisters(cursor, false, {{kGsPrim, kGfxCopySprite | (blend ? kBlend : 0)}, {kGsRgbaq, Gif_Rgbaq(rgba)}});
    const i32 strips = std::max((tu1 - tu0) / 32, 0);
    Gif_PutListTag(cursor, true, strips, {kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    // The divisions below need at least one strip. The list's tag is already written, with a count
    // of 0.
    if (strips == 0)
        return;

    const i32 width = sx1 - sx0;
    const Real step = Real(width * 16) / Real(strips);
    const auto left = [&](i32 strip) {
        // In sixteenths: 100 pixels in 3 strips put the second at 533 and the third at 1066. Each
        // strip ends where the next begins, so rounding leaves no gap.
        const i32 offset = width % strips ? static_cast<i32>(step * Real(strip)) : width / strips * strip * 16;
        return kScreenX + sx0 * 16 + sxFrac + offset;
    };
    const i32 top = kScreenY + sy0 * 16 + syFrac;
    const i32 bottom = kScreenY + sy1 * 16 + syFrac;
    u64 *out = *cursor;
    for (i32 i = 0; i < strips; i++) {
        const i32 u = tu0 * 16 + tuFrac + 512 * i;
        *out++ = Gif_Uv(u, tv0 * 16 + tvFrac);
        *out++ = Gif_Xyz2(left(i), top);
        *out++ = Gif_Uv(u + 512, tv1 * 16 + tvFrac);
        *out++ = Gif_Xyz2(left(i + 1), bottom);
    }
    *cursor = out;
}

void Dma_SendVif1(const void *list)
{
    startVif1(Ref<const void>(list).address());
}

void Dma_SendVif1Sync(const void *list)
{
    Dma_SendVif1(list);
    waitForVif1();
}

void Dma_SendVif1Spr(u32 address)
{
    startVif1(address | kInScratchpad);
}

void Dma_SendVif1SprSync(u32 address)
{
    Dma_SendVif1Spr(address);
    waitForVif1();
}

void Dma_SendGifChain(const void *list)
{
    Dma_WaitGif();
    hardware(kGifQuadwords) = 0;
    hardware(kGifTagAddress) = Ref<const void>(list).address();
    hardware(kDmaStatus) = 1 << kGifChannel;
    FlushCache(0);
    *Port_DmaChcr(kGifChannel) = kStartChain;
}

void Dma_SendGifChainSync(const void *list)
{
    Dma_SendGifChain(list);
    Dma_WaitGif();
}

void Dma_SendGifNoWait(const void *data, i32 quadwords)
{
    // Waits only for the transfer before; `data` must stay unchanged until Dma_WaitGif.
    Dma_WaitGif();
    hardware(kGifQuadwords) = quadwords;
    hardware(kGifMemoryAddress) = Ref<const void>(data).address();
    FlushCache(0);
    *Port_DmaChcr(kGifChannel) = kStartNormal;
}

void Dma_SendGif(const void *data, i32 quadwords)
{
    Dma_SendGifNoWait(data, quadwords);
    Dma_WaitGif();
}

void Dma_WaitGif()
{
    while (*Port_DmaChcr(kGifChannel) & kBusy || gifWorks())
        ;
}

void Dma_SendToIop(void *dest, const void *src, i32 len)
{
    const SifDmaEntry transfer = {src, dest, len, 0};
    FlushCache(0);
    const u32 id = sceSifSetDma(&transfer, 1);
    // The status turns negative once the transfer is done, so `src` may be reused on return.
    while (sceSifDmaStat(id) >= 0)
        ;
}

void Dma_InitController()
{
    hardware(kDmaControl) = 1;
    hardware(kDmaPriority) = 0x83FF0002;
    hardware(kDmaStatus) = 0;
}
