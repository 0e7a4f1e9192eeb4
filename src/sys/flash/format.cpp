/*
 * Finds records, frames and tags in an animation file and decodes the numbers, strings, matrices
 * and colour transforms in them. Flash_IsSound walks the whole record list once with the file's
 * end at hand. The other readers get no end pointer and trust the counts, lengths and terminators
 * in the data, so that walk has to succeed before they are used. A search leads from a kind to a
 * record, from an index to a sub-record and on to its frames, while the caller owns the position
 * and hands it from one reader to the next.
 */
#include "sys/flash/format.h"

#include "sys/files/file.h"
#include "sys/flash/player.h"
#include "sys/flash/quad.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr u8 kMagic[kFlashMagicSize] = {'F', 'O', 'D', 0x11, 'L', 'I', 'T', 0};
constexpr u32 kHeaderSize = sizeof(FlashRecordHeader);

// As a shape it has no parts, as a timeline no depths and no frames.
constexpr u8 kEmptyRecord[2 * kHeaderSize] = {};

const u8 *frameBody(const u8 *entry)
{
    return entry + std::strlen(reinterpret_cast<const char *>(entry)) + 1;
}

// An entry is a label with its zero, a 16-bit size and that many bytes of tags. The zero and the
// size take three bytes, so these must be there before the size is read. Size 0 marks the end
// entry, and a list without one runs into the end and fails.
bool framesFit(const u8 *entry, const u8 *end)
{
    for (;;) {
        const u8 *label = std::find(entry, end, u8{0});
        if (end - label < 3)
            return false;
        u32 position = 1;
        const u16 size = Flash_ReadU16(label, &position);
        if (size == 0)
            return true;
        entry = label + position + size;
        if (entry >= end)
            return false;
    }
}

// A count of 3 needs 2 + 3 * 24 = 74 bytes. The first test keeps the count itself from being read
// past the end.
bool partsFit(const u8 *shape, const u8 *end)
{
    u32 position = 0;
    return end - shape >= 2 && end - shape >= 2 + Flash_ReadU16(shape, &position) * i64{kFlashPartSize};
}

// The caller has made sure that the record's own header can be read. Kinds without sub-records
// pass at once.
bool subRecordsFit(const u8 *record, const u8 *end)
{
    constexpr u32 kKinds =
        1 << kFlashClipTable | 1 << kFlashBitmaps | 1 << kFlashShapes | 1 << kFlashClips | 1 << kFlashRoot;
    const FlashRecordHeader header = Flash_ReadHeader(record);
    // The comparison has to come first: a kind can be as high as 255, and a shift that wide is
    // undefined.
    if (header.kind > kFlashRoot || !(kKinds >> header.kind & 1))
        return true;
    const u8 *sub = record + kHeaderSize;
    // A root record holds one timeline, whatever its count says.
    for (i32 left = header.kind == kFlashRoot ? 1 : header.count; left > 0; left--) {
        const u8 *content = sub + kHeaderSize;
        if (content >= end)
            return false;
        if (header.kind == kFlashShapes && !partsFit(content, end))
            return false;
        if ((header.kind == kFlashClips || header.kind == kFlashRoot) && !framesFit(content, end))
            return false;
        // A length that leads too far is caught by the content test of the next round.
        sub = content + Flash_ReadHeader(sub).length;
    }
    return true;
}

} // namespace

bool Flash_CheckHeader(const void *file)
{
    return std::memcmp(file, kMagic, sizeof kMagic) == 0;
}

// Succeeds only if the walk stops on an end record inside the file and has passed a root on the
// way. Flash_FindTag depends on that end record, as it has no other bound.
bool Flash_IsSound(const void *file)
{
    const u8 *start = static_cast<const u8 *>(file), *end = start + File_GetRoom(file);
    bool hasRoot = false;
    for (const u8 *record = start + kFlashMagicSize; record < end && *record != kFlashEnd;) {
        if (end - record < i64{kHeaderSize} || !subRecordsFit(record, end))
            return false;
        hasRoot |= *record == kFlashRoot;
        record += kHeaderSize + Flash_ReadHeader(record).length;
        if (record >= end)
            return false;
    }
    return hasRoot;
}

FlashRecordHeader Flash_ReadHeader(const u8 *record)
{
    FlashRecordHeader header;
    std::memcpy(&header, record, sizeof header);
    return header;
}

// Gives the first record of the kind. The length leaves out the header, so after a length of 20
// the next record starts 28 bytes on.
const u8 *Flash_FindTag(const u8 *records, u8 kind)
{
    for (const u8 *record = records;; record += kHeaderSize + Flash_ReadHeader(record).length) {
        const u8 found = Flash_ReadHeader(record).kind;
        if (found == kFlashEnd)
            return nullptr;
        if (found == kind)
            return record;
    }
}

i32 Flash_GetRecordCount(const u8 *records, u8 kind)
{
    const u8 *record = Flash_FindTag(records, kind);
    return record ? Flash_ReadHeader(record).count : 0;
}

// Index 0 gives the header of the first sub-record, not its content. The index is not compared
// with the count here; Flash_GetRecord does that beforehand.
const u8 *Flash_SkipRecords(const u8 *record, i32 index)
{
    const u8 *sub = record + kHeaderSize;
    for (; index > 0; index--)
        sub += kHeaderSize + Flash_ReadHeader(sub).length;
    return sub;
}

const u8 *Flash_GetRecord(const u8 *records, u8 kind, i32 index)
{
    // A negative index becomes 0, and this still has to be below the count, so a missing or empty
    // record leads to kEmptyRecord.
    const i32 known = std::max(index, 0);
    return known < Flash_GetRecordCount(records, kind) ? Flash_SkipRecords(Flash_FindTag(records, kind), known)
                                                       : kEmptyRecord;
}

const u8 *Flash_FrameTags(const u8 *entry)
{
    const u8 *body = frameBody(entry);
    u32 position = 0;
    return Flash_ReadU16(body, &position) ? body + position : nullptr;
}

// With three frames, index 3 gives the end entry and index 4 gives null, since nothing follows a
// size of 0.
const u8 *Flash_SkipNamed(const u8 *frames, i32 index)
{
    const u8 *entry = frames;
    for (; index > 0; index--) {
        const u8 *body = frameBody(entry);
        u32 position = 0;
        const u16 size = Flash_ReadU16(body, &position);
        if (size == 0)
            return nullptr;
        entry = body + position + size;
    }
    return entry;
}

// The first of several equal labels wins. The end entry's label is compared too.
i32 Flash_FindName(const u8 *frames, const char *label)
{
    i32 index = 0;
    for (const u8 *entry = frames; entry; entry = Flash_SkipNamed(entry, 1), index++) {
        if (std::strcmp(reinterpret_cast<const char *>(entry), label) == 0)
            return index;
    }
    return -1;
}

// Low byte first: the bytes 34 12 give 0x1234.
u16 Flash_ReadU16(const u8 *data, u32 *position)
{
    const u8 *at = data + *position;
    *position += 2;
    return static_cast<u16>(at[0] | at[1] << 8);
}

void Flash_ReadString(char *out, u32 size, const u8 *data, u32 *position)
{
    const char *text = reinterpret_cast<const char *>(data) + *position;
    const u32 length = static_cast<u32>(std::strlen(text));
    // The size must be at least 1, or the subtraction wraps. Of 70 characters a buffer of 64 gets
    // 63 and a zero, but the position still moves by 71 so that the next read starts in the right
    // place.
    const u32 copied = std::min(length, size - 1);
    std::memcpy(out, text, copied);
    out[copied] = 0;
    *position += length + 1;
}

// The position counts bits, highest bit of each byte first: three bits from the start of 0xB0 give
// 101, which is 5.
u32 Flash_ReadBits(const u8 *data, u32 *bitPosition, i32 width)
{
    u32 value = 0;
    for (; width > 0; width--, ++*bitPosition)
        value = value << 1 | (data[*bitPosition / 8] >> (7 - *bitPosition % 8) & 1);
    return value;
}

// Shifting up and back down copies the sign bit: the five bits 11110 give -2. Width 0 is handled
// apart because a shift by 32 is undefined.
i32 Flash_ReadSBits(const u8 *data, u32 *bitPosition, i32 width)
{
    if (width == 0)
        return 0;
    return static_cast<i32>(Flash_ReadBits(data, bitPosition, width) << (32 - width)) >> (32 - width);
}

// Fields without a flag keep their identity value. Flags 0x04 with width 7 and value 40 use 12
// bits, so two bytes follow the flags, and tx becomes 40 / 20 = 2.
u32 Flash_ReadMtx(const u8 *data, FlashMatrix *out, u32 *position)
{
    constexpr Real kFixed = Real::fromBits(0x37800000); // 1/65536
    constexpr Real kTwentieth = 0.05_r;
    struct Pair {
        u8 firstFlag, secondFlag;
        Real *first, *second;
        Real unit;
    };
    // The order is that of the bit stream. Both values of a pair share one width, which is there
    // if either flag is set.
    const Pair pairs[] = {
        {0x01, 0x10, &out->a, &out->d, kFixed},
        {0x02, 0x08, &out->b, &out->c, kFixed},
        {0x04, 0x20, &out->tx, &out->ty, kTwentieth},
    };

    Flash_MtxIdentity(out);
    const u8 flags = data[(*position)++];
    const u8 *bits = data + *position;
    u32 bit = 0;
    for (const Pair &pair : pairs) {
        if (!(flags & (pair.firstFlag | pair.secondFlag)))
            continue;
        const i32 width = static_cast<i32>(Flash_ReadBits(bits, &bit, 5));
        if (flags & pair.firstFlag)
            *pair.first = Real(Flash_ReadSBits(bits, &bit, width)) * pair.unit;
        if (flags & pair.secondFlag)
            *pair.second = Real(Flash_ReadSBits(bits, &bit, width)) * pair.unit;
    }
    *position += (bit + 7) / 8;
    return *position;
}

// The low four flags choose multipliers, the high four addends, and one width serves them all. A
// multiplier of 128 becomes 0.5.
void Flash_ReadCxform(const u8 *data, FlashCxform *out, u32 *position)
{
    constexpr Real kFixed = Real::fromBits(0x3B800000); // 1/256

    Flash_CxformIdentity(out);
    const u8 flags = data[(*position)++];
    // Without flags there is no width either, so only the flag byte is consumed.
    if (flags == 0)
        return;
    const u8 *bits = data + *position;
    u32 bit = 0;
    const i32 width = static_cast<i32>(Flash_ReadBits(bits, &bit, 4));
    for (i32 i = 0; i < 4; i++) {
        if (flags & 0x01 << i)
            out->multiply[i] = Real(static_cast<i16>(Flash_ReadSBits(bits, &bit, width))) * kFixed;
    }
    for (i32 i = 0; i < 4; i++) {
        if (flags & 0x10 << i)
            out->add[i] = static_cast<i16>(Flash_ReadSBits(bits, &bit, width));
    }
    *position += (bit + 7) / 8;
}

void Flash_MtxIdentity(FlashMatrix *out)
{
    constexpr Real kOne = 1.0_r;
    *out = {kOne, {}, {}, {}, kOne, {}, {{}, {}, kOne}};
}

void Flash_CxformIdentity(FlashCxform *out)
{
    *out = {{1.0_r, 1.0_r, 1.0_r, 1.0_r}, {}};
}
