/*
 * Turns pixel coordinates into a word, shift and mask of the emulated memory, and keeps a hash of
 * each page so that changed content can be told. Single pixels are read and written through
 * placeOf and vram_rw. A writer must also raise gGsPageGen for the pages it touched: vram_rw
 * doesn't, and Gs_PageHash goes on returning the old hash while that number stays the same.
 */
#include "gs/memory/memory.h"

#include "gs/memory/swizzle.h"
#include "gs/registers.h"

#include <bit>
#include <cstring>

alignas(64) u32 sVram[kGsVramWords];
u32 gGsPageGen[kGsPages];

namespace {

// Depth buffers exchange the blocks of a page so that they can share pages with frame buffers.
constexpr u32 kDepthBlocks = 24;

// The mask applies after the shift to the right, so it starts at bit 0.
struct PixelPlace {
    u32 word;
    u32 shift;
    u32 mask;
};

struct PageHash {
    u32 hash;
    u32 generation;
    bool valid;
};
PageHash sPageHashes[kGsPages];

PixelPlace placeOf(u32 base, u32 width, u32 psm, u32 x, u32 y)
{
    const u32 columns = Gs_PageShape(psm, width).columns;
    // Inverting the upper two of a block number's five bits puts block 0 of a page at 24 and block
    // 8 at 16.
    const u32 exchangedBlocks = Gs_IsDepthFormat(psm) ? kDepthBlocks : 0;
    const auto in32 = [&](u32 shift, u32 mask) -> PixelPlace {
        return {Gs_PixelPlace(sIn32, base, columns, x, y, exchangedBlocks * 64), shift, mask};
    };
    const auto in16 = [&](const auto &table) -> PixelPlace {
        const u32 half = Gs_PixelPlace(table, base, columns, x, y, exchangedBlocks * 128);
        return {half / 2, half % 2 * 16, 0xFFFF};
    };

    // Only depth formats lose their upper bits here, which turns 0x32 into 0x02. kGsT8H would lose
    // the bits that tell it from others.
    switch (exchangedBlocks ? psm & 0xF : psm) {
    case kGsCt16:
        return in16(sIn16);
    case kGsCt16S:
        return in16(sIn16S);
    case kGsT8: {
        const u32 byte = Gs_PixelPlace(sIn8, base, columns, x, y);
        return {byte / 4, byte % 4 * 8, 0xFF};
    }
    case kGsT4: {
        const u32 nibble = Gs_PixelPlace(sIn4, base, columns, x, y);
        return {nibble / 8, nibble % 8 * 4, 0xF};
    }
    // Pixels of 24 bits leave a word's top byte alone, where the next three formats keep theirs.
    case kGsCt24:
        return in32(0, 0xFFFFFF);
    case kGsT8H:
        return in32(24, 0xFF);
    case kGsT4HL:
        return in32(24, 0xF);
    case kGsT4HH:
        return in32(28, 0xF);
    default:
        return in32(0, 0xFFFFFFFF);
    }
}

u32 hashOf(const u8 *page)
{
    constexpr u64 kMul[4] = {0xA0761D6478BD642F, 0xE7037ED1A0B428DB, 0x8EBC6AF09C88C6E3, 0x589965CC75374CC3};
    u64 lanes[4] = {0x9E3779B97F4A7C15, 0xC2B2AE3D27D4EB4F, 0x165667B19E3779F9, 0x27D4EB2F165667C5};
    for (u32 piece = 0; piece < 8192; piece += 64) {
        for (u32 i = 0; i < 4; i++) {
            u64 a, b;
            std::memcpy(&a, page + piece + i * 16, 8);
            std::memcpy(&b, page + piece + i * 16 + 8, 8);
            const auto product = static_cast<unsigned __int128>(kMul[i] ^ b) * (lanes[i] ^ a);
            // Folds both halves of the product together; a goes in again, so that a zero factor
            // doesn't wipe out the lane.
            lanes[i] = a ^ static_cast<u64>(product) ^ static_cast<u64>(product >> 64);
        }
    }
    // Different rotations keep equal lanes from cancelling each other out.
    const u64 mixed = lanes[0] ^ std::rotl(lanes[1], 13) ^ std::rotl(lanes[2], 29) ^ std::rotl(lanes[3], 47);
    const u64 hash = mixed * 0x9FB21C651E98DF25;
    return static_cast<u32>(hash) ^ static_cast<u32>(hash >> 32);
}

} // namespace

u32 vram_rw(u32 base, u32 width, u32 psm, u32 x, u32 y, i32 write, u32 value)
{
    const PixelPlace place = placeOf(base, width, psm, x, y);
    u32 &word = sVram[place.word];
    if (!write)
        return word >> place.shift & place.mask;
    word = (word & ~(place.mask << place.shift)) | (value & place.mask) << place.shift;
    return 0;
}

u32 Gs_VramRead(u32 base, u32 width, u32 psm, u32 x, u32 y)
{
    return vram_rw(base, width, psm, x, y, 0, 0);
}

const u8 *Gs_BlockPtr(u32 base, u32 width, u32 psm, u32 x, u32 y)
{
    // Depth formats and those in the upper bits of a word are found like plain 32-bit pixels.
    const u32 geometry = psm == kGsT8 || psm == kGsT4 ? psm : u32{kGsCt32};
    return reinterpret_cast<const u8 *>(sVram + placeOf(base, width, geometry, x, y).word / 64 * 64);
}

u32 Gs_PsmBits(u32 psm)
{
    if (Gs_IsDepthFormat(psm))
        psm &= 0xF;
    switch (psm) {
    case kGsCt24:
        return 24;
    case kGsCt16:
    case kGsCt16S:
        return 16;
    case kGsT8:
    case kGsT8H:
        return 8;
    case kGsT4:
    case kGsT4HL:
    case kGsT4HH:
        return 4;
    default:
        return 32;
    }
}

u32 Gs_Expand(u32 value, u32 psm)
{
    if (Gs_IsDepthFormat(psm))
        psm &= 0xF;
    if (psm == kGsCt32)
        return value;

    const auto texa = std::bit_cast<GsTexa>(gGs.texa);
    if (psm == kGsCt24) {
        const u32 colour = value & 0xFFFFFF;
        return texa.blackIsClear && !colour ? 0 : static_cast<u32>(texa.alpha0) << 24 | colour;
    }
    // Five bits become the upper five of eight, so 31 gives 248 and not 255.
    const u32 colour = (value & 31) << 3 | (value >> 5 & 31) << 11 | (value >> 10 & 31) << 19;
    // With the top bit set, black gets alpha1 too, even when blackIsClear is on.
    if (value & 0x8000)
        return static_cast<u32>(texa.alpha1) << 24 | colour;
    return texa.blackIsClear && !colour ? 0 : static_cast<u32>(texa.alpha0) << 24 | colour;
}

u32 Gs_PageHash(u32 page)
{
    page %= kGsPages;
    PageHash &known = sPageHashes[page];
    // Goes through the page's 8192 bytes only if its generation has moved since the last hash or
    // the hash was forgotten.
    if (!known.valid || known.generation != gGsPageGen[page])
        known = {hashOf(reinterpret_cast<const u8 *>(sVram + page * 2048)), gGsPageGen[page], true};
    return known.hash;
}

void Gs_ForgetPageHashes()
{
    // Clearing the flag forces new hashes even where a page's generation is the same as before.
    for (PageHash &known : sPageHashes)
        known.valid = false;
}
