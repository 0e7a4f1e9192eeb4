// Reading the 2D animation files, in place and byte by byte: no field is aligned.
//
// A file is a list of records; a record holds sub-records; a timeline's sub-record holds frames, each with a label and
// a list of tags. Players can replace these files, so copies of names are cut to what their readers hold.
#pragma once

#include "platform/types.h"

struct FlashCxform;
struct FlashMatrix;

enum FlashRecordKind : u8 {
    kFlashEnd = 0,
    kFlashClipTable = 2,
    kFlashBitmaps = 3,
    kFlashShapes = 4,
    kFlashClips = 6,
    kFlashRoot = 7,
};

// Opens every record and sub-record. A timeline's count is its number of depths.
struct FlashRecordHeader {
    u8 kind;
    u8 unused;
    u16 count;
    u32 length;
};
static_assert(sizeof(FlashRecordHeader) == 8);

constexpr u32 kFlashMagicSize = 8; // the records follow
constexpr u32 kFlashNameSize = 64;
constexpr u32 kFlashLabelSize = 255;

bool Flash_CheckHeader(const void *file);

// Whether there is a root timeline and nothing that the readers step over leads out of the file.
bool Flash_IsSound(const void *file);
const u8 *Flash_FindTag(const u8 *records, u8 kind);
i32 Flash_GetRecordCount(const u8 *records, u8 kind);
const u8 *Flash_SkipRecords(const u8 *record, i32 index);

// An index that the file doesn't have gives an empty record.
const u8 *Flash_GetRecord(const u8 *records, u8 kind, i32 index);
FlashRecordHeader Flash_ReadHeader(const u8 *record);

// Entry index of a frame list; the end entry counts, past it there is none.
const u8 *Flash_SkipNamed(const u8 *frames, i32 index);
i32 Flash_FindName(const u8 *frames, const char *label);

// The tags of a frame entry, or none for the end entry.
const u8 *Flash_FrameTags(const u8 *entry);

// All readers advance the position behind what they read.
u16 Flash_ReadU16(const u8 *data, u32 *position);
void Flash_ReadString(char *out, u32 size, const u8 *data, u32 *position);
u32 Flash_ReadBits(const u8 *data, u32 *bitPosition, i32 width);
i32 Flash_ReadSBits(const u8 *data, u32 *bitPosition, i32 width);
u32 Flash_ReadMtx(const u8 *data, FlashMatrix *out, u32 *position);
void Flash_ReadCxform(const u8 *data, FlashCxform *out, u32 *position);

void Flash_MtxIdentity(FlashMatrix *out);
void Flash_CxformIdentity(FlashCxform *out);
