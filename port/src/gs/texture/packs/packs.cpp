/*
 * Finds the replacement for a GS texture and turns it into a GPU texture. TexPack_Lookup hashes
 * the texture's raw blocks, and its palette if it has one, and looks the result up in a hash table
 * that TexPack_Init builds from the packs' files. The number found leads to the picture through
 * TexPack_Get; pack_budget_take limits the bytes that go up in a frame, and pack_texture uploads
 * the levels. pack_arrived goes the second half of this path later, for a cached texture whose
 * replacement had to wait.
 */
#include "gs/texture/packs/packs.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/settings.h"
#include "gs/draw/statistics.h"
#include "gs/memory/memory.h"
#include "gs/texture/cache.h"
#include "gs/texture/decode.h"
#include "gs/texture/packs/pack_files.h"
#include "gs/texture/packs/pack_store.h"
#include "gs/texture/retired.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <xxhash.h>

namespace {

constexpr u32 kHasAlpha = 1 << 14; // in the key of a name
constexpr u32 kBlockBytes = 256;

// Files and an index over their names. Made at the start and only read afterwards, also by the reader thread.
struct Index {
    std::vector<TexPackFile> files;
    std::vector<i32> buckets; // number plus 1, 0 is empty
};
Index &gIndex = *new Index;

u32 bucketOf(const TexPackName &name)
{
    // hasPalette is left out of the mix, which costs a longer probe at worst, as findBucket
    // compares whole names. The mask below needs a power of two as the table's size.
    const u64 mixed = (name.key ^ name.palHash * 0x9E3779B97F4A7C15 ^ name.texHash) * 0x9FB21C651E98DF25;
    return static_cast<u32>(mixed >> 40) & static_cast<u32>(gIndex.buckets.size() - 1);
}

// The bucket that holds the name, or the empty one where it belongs.
i32 &findBucket(const TexPackName &name)
{
    // Linear probing that wraps at the end of the table. It comes to an end because TexPack_Init
    // makes at least twice as many buckets as there are files, so some are empty.
    u32 bucket = bucketOf(name);
    while (gIndex.buckets[bucket] && !(gIndex.files[static_cast<u32>(gIndex.buckets[bucket] - 1)].name == name))
        bucket = (bucket + 1) & static_cast<u32>(gIndex.buckets.size() - 1);
    return gIndex.buckets[bucket];
}

i32 find(const TexPackName &name)
{
    return findBucket(name) - 1;
}

// Packs don't agree on whether a texture's alpha counts.
i32 findEitherAlpha(TexPackName name)
{
    const i32 index = find(name);
    // The name as asked for goes first, so of two files that differ only in this bit the exact one
    // is taken.
    name.key ^= kHasAlpha;
    return index >= 0 ? index : find(name);
}

struct Texture {
    u32 tbp0, tbw, psm, width, height;
};

// The texture's blocks as they lie in GS memory.
std::vector<u8> &readBlocks(const Texture &t, u32 blockWidth, u32 blockHeight)
{
    // One buffer serves all calls, so the blocks returned last only until the next call. A 64 by
    // 64 kGsT8 texture gives 4 * 4 blocks of 256 bytes, 4096 in all.
    static std::vector<u8> blocks;
    blocks.resize(u64{(t.height + blockHeight - 1) / blockHeight} * ((t.width + blockWidth - 1) / blockWidth) *
                  kBlockBytes);
    u8 *out = blocks.data();
    for (u32 y = 0; y < t.height; y += blockHeight)
        for (u32 x = 0; x < t.width; x += blockWidth, out += kBlockBytes)
            std::memcpy(out, Gs_BlockPtr(t.tbp0, t.tbw, t.psm, x, y), kBlockBytes);
    return blocks;
}

struct UsedColours {
    // The ends start crossed, so the first index added sets both. TexPack_Lookup refuses textures
    // smaller than a block, so at least one is added.
    u32 first = 255, last = 0;

    void add(u32 index)
    {
        first = std::min(first, index);
        last = std::max(last, index);
    }
};

UsedColours usedColours(const std::vector<u8> &blocks, u32 psm)
{
    UsedColours used;
    for (const u8 byte : blocks) {
        if (psm == kGsT8) {
            used.add(byte);
        } else {
            // Two texels share a byte: 0x52 adds 2 and 5.
            used.add(byte & 15);
            used.add(byte >> 4);
        }
    }
    return used;
}

i32 findPaletted(const Texture &t, const std::vector<u8> &blocks, u64 texHash, u32 key, u32 cbp, i32 *alphaMax)
{
    const i32 bits = t.psm == kGsT8 ? 8 : 4;
    u32 palette[256];
    Texture_ReadPalette(cbp, kGsCt32, bits, palette);
    const UsedColours used = usedColours(blocks, t.psm);
    u32 alpha = 0;
    for (u32 i = used.first; i <= used.last; i++)
        alpha = std::max(alpha, palette[i] >> 24);
    *alphaMax = static_cast<i32>(alpha);

    // Hashes only the palette from the first to the last colour in use, so entries outside that
    // range can change without losing the match. Indices 1 to 5 make 5 * 4 = 20 bytes, starting at
    // entry 1; unused entries in between count too.
    const u64 usedHash = XXH3_64bits(palette + used.first, (used.last - used.first + 1) * 4);
    i32 index = findEitherAlpha({texHash, usedHash, key, true});
    // Second try with the whole palette: 256 * 4 = 1024 bytes, or 16 * 4 = 64.
    if (index < 0)
        index = findEitherAlpha({texHash, XXH3_64bits(palette, bits == 8 ? 1024 : 64), key, true});

    if (Port_GetEnv("KLW_TEX_LOG"))
        std::fprintf(stderr, "texpack: %s %ux%u %u-bit %llx-%llx-%08x%s%s\n", index >= 0 ? "found  " : "missing",
                     t.width, t.height, static_cast<u32>(bits), static_cast<unsigned long long>(texHash),
                     static_cast<unsigned long long>(usedHash), key, index >= 0 ? " " : "",
                     index >= 0 ? gIndex.files[static_cast<u32>(index)].path.c_str() : "");
    return index;
}

} // namespace

void TexPack_Init()
{
    std::string root;
    gIndex.files = PackFiles_Find(&root);
    if (root.empty())
        return;
    // Twice the number of files, rounded up to a power of two: 600 files get 2048 buckets.
    gIndex.buckets.assign(std::max<std::size_t>(1024, std::bit_ceil(gIndex.files.size() * 2)), 0);
    u32 inserted = 0;
    for (std::size_t i = 0; i < gIndex.files.size(); i++) {
        i32 &bucket = findBucket(gIndex.files[i].name);
        // The later file keeps its place in the list, since numbers are positions there, but no
        // name leads to it.
        if (bucket)
            continue;
        bucket = static_cast<i32>(i + 1);
        inserted++;
    }
    // The store keeps a pointer into this list, so it must not grow or move from here on.
    PackStore_Init(gIndex.files);
    std::fprintf(stderr, "klw: texture pack: %u replacement textures in %s (%u more with a name already seen)\n",
                 inserted, root.c_str(), static_cast<u32>(gIndex.files.size()) - inserted);
}

i32 TexPack_Count()
{
    return static_cast<i32>(gIndex.files.size());
}

i32 TexPack_Lookup(u32 tbp0, u32 tbw, u32 psm, u32 width, u32 height, u32 tcc, u32 cbp, u32 cpsm, i32 *alphaMax)
{
    *alphaMax = 255;
    const bool paletted = psm == kGsT8 || psm == kGsT4;
    if (gIndex.files.empty() || (psm != kGsCt32 && !paletted))
        return -1;
    // A block has 256 bytes in each format: 8 * 8 * 4, 16 * 16 or 32 * 16 / 2.
    const u32 blockWidth = psm == kGsCt32 ? 8 : psm == kGsT8 ? 16 : 32;
    const u32 blockHeight = psm == kGsCt32 ? 8 : 16;
    if (width < blockWidth || height < blockHeight || (paletted && cpsm != kGsCt32))
        return -1;

    const Texture texture{tbp0, tbw, psm, width, height};
    const std::vector<u8> &blocks = readBlocks(texture, blockWidth, blockHeight);
    const u64 texHash = XXH3_64bits(blocks.data(), blocks.size());
    // The format starts at bit 0, the sides at bits 6 and 10 as powers of two: 256 by 128 adds 8
    // << 6 and 7 << 10.
    const u32 key = psm | static_cast<u32>(std::countr_zero(width)) << 6 |
                    static_cast<u32>(std::countr_zero(height)) << 10 | (tcc ? kHasAlpha : 0);
    if (paletted)
        return findPaletted(texture, blocks, texHash, key, cbp, alphaMax);
    return findEitherAlpha({texHash, 0, key, false});
}

u64 Packs_Bytes(const TexPackImage &image)
{
    u64 bytes = 0;
    for (i32 i = 0; i < image.levels; i++)
        bytes += image.size[i];
    return bytes;
}

i32 pack_budget_take(const TexPackImage &image)
{
    static const u64 budget = [] {
        const char *text = Port_GetEnv("KLW_PACK_FRAME_MB");
        return static_cast<u64>(text ? std::max(std::atoi(text), 0) : 4) << 20;
    }();
    static u32 frame;
    static u64 taken;
    if (frame != gGsFrame) {
        frame = gGsFrame;
        taken = 0;
    }
    const u64 bytes = Packs_Bytes(image);
    // The first picture of a frame passes whatever its size, or one above the budget would never
    // go up. With 4 MB, a 1024 by 1024 RGBA picture with all its mipmaps, 5592404 bytes, goes up
    // alone and the others wait for the next frame. A budget of 0 lifts the limit.
    if (budget && taken && taken + bytes > budget)
        return 0;
    taken += bytes;
    return 1;
}

GsTexture pack_texture(const TexPackImage &image)
{
    if (image.levels < 1 || image.levels > kPackLevels)
        return 0;
    const GsTexture texture = sBackend->tex_create(image.width, image.height, image.format, image.levels);
    if (!texture)
        return 0;
    for (i32 i = 0; i < image.levels; i++) {
        // The level itself belongs to the store, which may free it in a later TexPack_Get. So a
        // copy is handed over to the backend.
        void *copy = std::malloc(image.size[i]);
        if (copy)
            std::memcpy(copy, image.level[i], image.size[i]);
        if (!copy || !sBackend->tex_upload(texture, i, std::max(image.width >> i, 1u), std::max(image.height >> i, 1u),
                                           image.format, copy, image.size[i])) {
            sBackend->tex_destroy(texture);
            return 0;
        }
    }
    return texture;
}

void pack_arrived(GsTexCacheEntry *entry)
{
    const i32 canRetire = Texture_CanRetire();
    TexPackImage image;
    // Asked for even when nothing can be retired now: it marks the picture as used, and loads it
    // again if the store has let go of it.
    const i32 state = sTexPackOn ? TexPack_Get(entry->packIndex, &image) : -1;
    if (state < 0)
        entry->packIndex = -1;
    // The budget comes last because asking it books the bytes. While the state isn't negative,
    // packIndex stays and a later call tries again.
    if (state <= 0 || !canRetire || sBackend->slots() < image.levels || !pack_budget_take(image))
        return;
    const GsTexture texture = pack_texture(image);
    if (!texture)
        return;

    // The old texture goes only after the new one is complete, so a failed upload leaves the entry
    // as it was.
    Texture_Retire(entry->handle);
    const u64 bytes = Packs_Bytes(image);
    // Needs the old size, so it has to come before entry->bytes is set.
    sTextureBytes += bytes - entry->bytes;
    entry->handle = texture;
    entry->width = static_cast<i32>(image.width);
    entry->height = static_cast<i32>(image.height);
    entry->kind = kTexPack;
    entry->bytes = bytes;
    entry->alphaMax = entry->packAlpha;
    entry->packIndex = -1;
    gGpuTexReplaced++;
}
