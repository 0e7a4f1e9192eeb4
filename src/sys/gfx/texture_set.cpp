/*
 * Turns the offsets of a texture set into pointers and queues its pictures and palettes for
 * transfer to GS memory. A set must be bound before anything is uploaded from it, since the
 * uploads read the pointers that Tex_Bind stores in each record. The upload functions differ in
 * how they find the destination: as given, relative to the record's own place, or behind the
 * records before it. All of them end in one helper that fills a shared header packet. A palette
 * computed at run time has its own self-contained packet.
 */
#include "sys/gfx/texture_set.h"

#include "gs/registers.h"
#include "sys/disc_table.h"
#include "sys/dma.h"
#include "sys/files/binder.h"
#include "sys/heap.h"

#include <algorithm>

// Precedes every transfer: GIF data that writes `destination` to BITBLTBUF. The rest comes from the disc.
struct TexBltPacket {
    u32 start[8];
    u64 destination;
    u64 reg;
};
static_assert(sizeof(TexBltPacket) == 48);

DISC_TABLE TexBltPacket gTexBltPacket;

namespace {

// The header has to precede the data, because the GS must know the destination before the pixels
// arrive. The block lands in bits 32 and up of BITBLTBUF, the record's 16 bits of width and format
// from bit 48.
void upload(const u8 *data, u32 size, u32 transferWord, i32 block)
{
    gTexBltPacket.destination = static_cast<u64>(block) << 32 | u64{transferWord} << 48;
    Dma_AddData(&gTexBltPacket, sizeof gTexBltPacket);
    Dma_AddRef(data, static_cast<i32>(size));
}

// The sign test is on the base alone, before the record's place is added.
void uploadPlaced(const TexRecord *record, i32 image, i32 clut)
{
    if (image >= 0 && record->imageSize && record->imageOffset)
        Tex_UploadPixels(record, image + record->imagePlace);
    if (clut >= 0 && record->clutSize && record->clutOffset)
        Tex_UploadClut(record, clut + record->clutPlace);
}

// Where a range ends that the set may lack in part.
i32 endOf(const TexSet *set, i32 first, i32 count)
{
    // Added in 64 bits so that a huge count cannot overflow. In a set of 8, first 6 and count 5
    // end at 8.
    return static_cast<i32>(std::min(i64{first} + count, i64{set->count}));
}

} // namespace

// The offsets stay untouched and only the pointers are written, which is why binding again gives
// the same result.
void Tex_Bind(Binder *file, TexRecord *record, u32 unit)
{
    const auto bind = [=](Ref<u8> *data, u32 offset, u32 size) {
        *data = nullptr;
        if (!offset) // of nothing, any size
            return;
        const std::span<u8> rest = file->rest(u64{offset} * unit);
        file->check(size <= rest.size() || Heap_Holds(rest.data() + size));
        *data = rest.data();
    };
    bind(&record->image, record->imageOffset, record->imageSize);
    bind(&record->clut, record->clutOffset, record->clutSize);
}

bool TexSet_Bind(void *base, TexSet *set)
{
    Binder file(base);
    // The header must fit before its count and offset can be read.
    if (File_GetRoom(set) < sizeof *set)
        return false;
    const auto records = file.list<TexRecord>(u64{set->recordOffset} * 4, set->count);
    set->records = records.data();
    for (TexRecord &record : records)
        Tex_Bind(&file, &record, 4);
    return file.isSound();
}

void Res_RelocateOffsets(Ref<TexSet> *holder, void *base, TexSet *set)
{
    // The holder changes only once the set has been bound.
    if (!TexSet_Bind(base, set))
        File_Refuse(set);
    *holder = set;
}

TexSet *TexSet_Open(void *data)
{
    Ref<TexSet> set;
    Res_RelocateOffsets(&set, data, static_cast<TexSet *>(data));
    return set;
}

TexRecord *TexSet_Get(const TexSet *set, i32 index)
{
    return set && index >= 0 && static_cast<u32>(index) < set->count ? set->records + index : nullptr;
}

void Tex_UploadPixels(const TexRecord *record, i32 block)
{
    if (record->imageOffset && record->image)
        upload(record->image, record->imageSize, record->imageTransfer, block);
}

void Tex_UploadClut(const TexRecord *record, i32 block)
{
    if (record->clutOffset && record->clut)
        upload(record->clut, record->clutSize, record->clutTransfer, block);
}

void Tex_Upload(const TexRecord *record, i32 image, i32 clut)
{
    if (image >= 0)
        Tex_UploadPixels(record, image);
    if (clut >= 0)
        Tex_UploadClut(record, clut);
}

void TexFile_UploadOne(const TexSet *set, i32 index, i32 image, i32 clut)
{
    if (const TexRecord *record = TexSet_Get(set, index))
        Tex_Upload(record, image, clut);
}

void TexFile_UploadAt(const TexSet *set, i32 index, i32 image, i32 clut)
{
    if (const TexRecord *record = TexSet_Get(set, index))
        uploadPlaced(record, image, clut);
}

// Reads the count at once, so unlike TexFile_UploadOne it needs a set that is not null.
void TexFile_UploadAll(const TexSet *set, i32 image, i32 clut)
{
    TexFile_UploadRange(set, 0, static_cast<i32>(set->count), image, clut);
}

void TexFile_UploadRange(const TexSet *set, i32 first, i32 count, i32 image, i32 clut)
{
    for (i32 i = std::max(first, 0); i < endOf(set, first, count); i++)
        uploadPlaced(set->records + i, image, clut);
}

void TexFile_UploadPacked(const TexSet *set, i32 image, i32 clut)
{
    TexFile_UploadRangePacked(set, 0, static_cast<i32>(set->count), image, clut);
}

void TexFile_UploadRangePacked(const TexSet *set, i32 first, i32 count, i32 image, i32 clut)
{
    // Starts at 0 even when the range does not, because the skipped records still take up room. If
    // each advances by 64 blocks, record 2 goes to image + 128. A negative place is never
    // advanced, so that half stays left out.
    for (i32 i = 0; i < endOf(set, first, count); i++) {
        const TexRecord *record = set->records + i;
        if (i >= first)
            Tex_Upload(record, image, clut);
        if (image >= 0)
            image += static_cast<i32>(record->imageAdvance);
        if (clut >= 0)
            clut += static_cast<i32>(record->clutAdvance);
    }
}

// The span points into the palette data itself, so changes show with its next upload.
std::span<TexColour> TexSet_GetColours(const TexSet *set, u32 index, u32 count)
{
    constexpr u32 kStart = 96; // in its transfer
    if (index >= set->count || !set->records[index].clutOffset)
        return {};
    u8 *begin = set->records[index].clut + kStart, *end = begin + count * sizeof(TexColour);
    const auto *records = reinterpret_cast<const u8 *>(set->records.get());
    // Colours that overlap the records would let a palette change overwrite offsets and pointers.
    const bool isApart = end <= records || begin >= records + set->count * sizeof(TexRecord);
    if (!isApart || File_GetRoom(begin) < count * sizeof(TexColour))
        return {};
    return {reinterpret_cast<TexColour *>(begin), count};
}

// Sizes between powers of two take the next one up: 640 gives 10, for 1024.
i32 Tex_Log2Size(i32 size)
{
    switch (size) {
    case 4:
        return 2;
    case 8:
        return 3;
    case 16:
        return 4;
    case 32:
        return 5;
    case 64:
        return 6;
    case 112:
    case 128:
        return 7;
    case 224:
    case 256:
        return 8;
    case 448:
    case 512:
        return 9;
    case 640:
        return 10;
    default:
        return 1;
    }
}

// The caller fills the colours afterwards. The packet stores its own address in the chain and in
// entries, so it must not be moved or copied once set up.
GfxClutPacket *GfxClut_InitPacket(GfxClutPacket *packet, u16 block)
{
    constexpr u32 kDirect = 0x50000000, kRef = 0x30000000, kEnd = 0x70000000;
    // One quadword of VIF codes, 5 of setup, 1 image tag, 64 of colours and 2 of flush. DIRECT
    // counts only the 72 behind its own quadword.
    constexpr u32 kBodyQuadwords = 73;
    constexpr u64 kAdWrites4 = 0x1000000000008004, kAdWrites1 = 0x1000000000008001, kImage64 = 0x0800000000008040;

    const u32 vifCodes[4] = {0, 0, 0, kDirect | (kBodyQuadwords - 1)};
    // The transfer is 16 by 16 pixels of 4 bytes: 256 colours in 1024 bytes, the 64 quadwords that
    // the image tag announces.
    const u64 setup[10] = {
        kAdWrites4, kGsAd, u64{block} << 32, kGsBitbltbuf, 0, kGsTrxpos, 0x1000000010, kGsTrxreg, 0, kGsTrxdir,
    };
    const u64 flush[4] = {kAdWrites1, kGsAd, 0, kGsTexflush};
    std::copy_n(vifCodes, 4, packet->vifCodes);
    std::copy_n(setup, 10, packet->setup);
    packet->imageTag[0] = kImage64;
    packet->imageTag[1] = 0;
    std::copy_n(flush, 4, packet->flush);
    packet->entries = packet->colours;
    packet->chain[0] = u64{Ref(packet->vifCodes).address()} << 32 | kRef | kBodyQuadwords;
    packet->chain[1] = 0;
    packet->end[0] = kEnd;
    packet->end[1] = 0;
    packet->block = block;
    return packet;
}
