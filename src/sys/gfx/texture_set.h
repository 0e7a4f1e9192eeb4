// Texture sets: pictures and palettes of a data file, bound in place and sent to GS memory just before they are drawn.
//
// The file holds each picture as a ready image transfer. Addresses in GS memory are blocks of 256 bytes.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

#include <span>

class Binder;

struct TexRecord {
    u32 imageOffset; // in words from what the set is bound to; 0 for none
    u32 clutOffset;
    u32 imageSize;
    u32 clutSize;
    u32 imageAdvance; // in blocks: where the next picture goes when several are packed
    u32 clutAdvance;
    u32 imageTransfer; // the upper 16 bits of BITBLTBUF
    u32 clutTransfer;
    i32 imagePlace;
    i32 clutPlace;
    u32 isUploaded; // in this frame; the battle's display marks it
    u8 material;    // of a battle model, and how strongly it glows
    u8 glow;
    u8 unused46[2];
    u64 tex0; // without the two addresses
    Ref<u8> image;
    Ref<u8> clut;
};
static_assert(sizeof(TexRecord) == 64);

struct TexSet {
    u32 count;
    u32 recordOffset; // in words
    u32 unused[2];
    Ref<TexRecord> records;
};
static_assert(sizeof(TexSet) == 20);

// Menus and screens show one picture at a time and send it here.
constexpr i32 kStagingBlock = 0x3000;

// What TEX0 needs besides the record's own bits: the places of picture and palette, colour with alpha.
constexpr u64 Tex_Places(i32 image, i32 clut)
{
    return static_cast<u64>(image) | 1ull << 34 | static_cast<u64>(clut) << 37;
}

// Makes a set ready for drawing; its offsets count from a base. Doing so twice is harmless. False for a damaged one.
bool TexSet_Bind(void *base, TexSet *set);

// The same, but ends the program for a damaged one.
void Res_RelocateOffsets(Ref<TexSet> *holder, void *base, TexSet *set);

// For a set at the start of its data.
TexSet *TexSet_Open(void *data);

// Null for a record that the set lacks.
TexRecord *TexSet_Get(const TexSet *set, i32 index);

// The record's offsets count units. A picture must begin in the file. Its end need only be memory: a cut one looks cut.
void Tex_Bind(Binder *file, TexRecord *record, u32 unit);

// A negative place leaves that half out.
void Tex_Upload(const TexRecord *record, i32 image, i32 clut);
void Tex_UploadPixels(const TexRecord *record, i32 block);
void Tex_UploadClut(const TexRecord *record, i32 block);
void TexFile_UploadOne(const TexSet *set, i32 index, i32 image, i32 clut);

// To the places that the records name, counted from a base.
void TexFile_UploadAt(const TexSet *set, i32 index, i32 image, i32 clut);
void TexFile_UploadAll(const TexSet *set, i32 image, i32 clut);
void TexFile_UploadRange(const TexSet *set, i32 first, i32 count, i32 image, i32 clut);

// One behind another. The places of a range are those that it has among all.
void TexFile_UploadPacked(const TexSet *set, i32 image, i32 clut);
void TexFile_UploadRangePacked(const TexSet *set, i32 first, i32 count, i32 image, i32 clut);

struct TexColour {
    u8 r, g, b, a;
};
// The first colours of a picture's palette, for changes. None when the file lacks some, or has the set's records there.
std::span<TexColour> TexSet_GetColours(const TexSet *set, u32 index, u32 count);

// The exponent that TEX0 gives for a size in texels.
i32 Tex_Log2Size(i32 size);

// A palette that a screen effect computes itself. Its chain quadword, added to the frame, loads it.
struct alignas(8) GfxClutPacket {
    u32 vifCodes[4];
    u64 setup[10];
    u64 imageTag[2];
    u32 colours[256];
    u64 flush[4];
    Ref<u32> entries;
    u64 chain[2];
    u64 end[2];
    u16 block;
};
static_assert(sizeof(GfxClutPacket) == 1216);

GfxClutPacket *GfxClut_InitPacket(GfxClutPacket *packet, u16 block);
