// The Graphics Synthesizer's local memory: 4 MiB that hold frame buffers, depth buffers, textures and palettes.
//
// Pixels lie in an order that depends on their format. Buffers begin at block addresses (256 bytes), memory is
// counted in pages (32 blocks), buffer widths in 64 pixels. Every address wraps at the end of memory.
#pragma once

#include "platform/types.h"

enum GsPixelFormat : u32 {
    kGsCt32 = 0x00,
    kGsCt24 = 0x01,
    kGsCt16 = 0x02,
    kGsCt16S = 0x0A,
    kGsT8 = 0x13,
    kGsT4 = 0x14,
    kGsT8H = 0x1B,
    kGsT4HL = 0x24,
    kGsT4HH = 0x2C,
    kGsZ32 = 0x30,
    kGsZ24 = 0x31,
    kGsZ16 = 0x32,
    kGsZ16S = 0x3A,
};

constexpr u32 kGsVramWords = 0x100000;
constexpr u32 kGsPages = 512;
constexpr u32 kGsBlocksPerPage = 32;

extern u32 sVram[kGsVramWords];

// How often each page was written; 0 is never. After a rollback all of them get values not seen before.
extern u32 gGsPageGen[kGsPages];

// Pictures that the game wrote straight into its frame buffers (bit 0 the first, bit 1 the second). The back end
// clears the bits once it has drawn them.
extern u32 gGsFbUploads;

constexpr bool Gs_IsDepthFormat(u32 psm)
{
    return (psm & 0x30) == 0x30;
}

// Reads a pixel, or with `write` 1 stores the low bits of `value` and returns 0.
u32 vram_rw(u32 base, u32 width, u32 psm, u32 x, u32 y, i32 write, u32 value);
u32 Gs_VramRead(u32 base, u32 width, u32 psm, u32 x, u32 y);

// The 256 bytes of the block that holds the pixel.
const u8 *Gs_BlockPtr(u32 base, u32 width, u32 psm, u32 x, u32 y);
u32 Gs_PsmBits(u32 psm);

// The colour (R in the low byte, alpha 0x80 is opaque) of a texel of 32, 24 or 16 bits, by the TEXA register.
u32 Gs_Expand(u32 value, u32 psm);

// Changes when the page's content does.
u32 Gs_PageHash(u32 page);

// After memory was replaced as a whole.
void Gs_ForgetPageHashes();

// One chunk of image data for the transfer that the last TRXDIR write began.
void Gs_ImageData(const void *data, u32 quadwords);

// Announces again what was written into the frame buffers while pictures were skipped; at the start of a list.
void Gs_ResumeFbUploads();

// Copies rows of a 512 pixels wide frame buffer out of the emulation, three bytes (R, G, B) a pixel.
// What cannot be read is black.
void Gs_StoreImage(u32 address, u32 width, u32 rows, void *destination);
