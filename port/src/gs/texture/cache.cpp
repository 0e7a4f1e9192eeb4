/*
 * Finds or makes the back-end texture for a context's registers, and bounds how many textures stay
 * and how much memory they take. texture_get gets a content key from ContentKey_Describe, tries
 * the last entry, then the hash table, and hands a miss to Picture_Make. Entries lie packed in
 * sTex and sTexBucket holds their places, so a removal that destroys something ends in a reindex
 * and clears sLast. Pointers to entries are therefore good only until the next removal.
 */
#include "gs/texture/cache.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/draw/statistics.h"
#include "gs/texture/content_key.h"
#include "gs/texture/packs/packs.h"
#include "gs/texture/picture.h"
#include "platform/clock.h"

#include <cstdio>
#include <cstdlib>

i32 gsTexCount;
u64 sTextureBytes;
i32 sToonWanted;

namespace {

constexpr i32 kMostTextures = 8192;
constexpr u32 kBuckets = 32768;
constexpr u32 kBusyFrames = 4; // what was used since may still be in a list that is being drawn

GsTexCacheEntry sTex[kMostTextures];
// Zero marks an empty bucket. At most 8192 of the 32768 are taken, so a probe meets an empty one
// and ends, and the largest value, 8192, fits 16 bits.
u16 sTexBucket[kBuckets]; // index plus 1
GsTexCacheEntry *sLast;

bool matches(const GsTexCacheEntry &entry, u64 tex0, u64 texa, u32 key)
{
    return entry.tex0 == tex0 && entry.texa == texa && entry.key == key;
}

// The bucket that holds the texture, or the empty one where it belongs.
u32 findBucket(u64 tex0, u64 texa, u32 key)
{
    const u64 mixed = (texa * 0x9E3779B97F4A7C15 ^ tex0 ^ static_cast<u64>(key) << 17) * 0xD6E8FEB86659FD93;
    u32 bucket = static_cast<u32>(mixed >> 40) % kBuckets;
    while (sTexBucket[bucket] && !matches(sTex[sTexBucket[bucket] - 1], tex0, texa, key))
        bucket = (bucket + 1) % kBuckets;
    return bucket;
}

// Packing moves entries to other places, so old buckets and sLast would point at the wrong ones.
// The buckets are rebuilt from sTex as a whole, because clearing single ones would break the
// chains of linear probing.
void texture_cache_reindex()
{
    sLast = nullptr;
    sTextureBytes = 0;
    for (u16 &bucket : sTexBucket)
        bucket = 0;
    for (i32 i = 0; i < gsTexCount; i++) {
        sTexBucket[findBucket(sTex[i].tex0, sTex[i].texa, sTex[i].key)] = static_cast<u16>(i + 1);
        sTextureBytes += sTex[i].bytes;
    }
}

// Destroys the entries that retire(entry) names; returns how many.
template <class Retire>
i32 removeEntries(Retire retire)
{
    i32 kept = 0;
    for (i32 i = 0; i < gsTexCount; i++) {
        if (retire(sTex[i]))
            sBackend->tex_destroy(sTex[i].handle);
        else
            sTex[kept++] = sTex[i];
    }
    const i32 removed = gsTexCount - kept;
    gsTexCount = kept;
    if (removed)
        texture_cache_reindex();
    return removed;
}

bool makeRoom()
{
    for (const u32 frames : {120u, kBusyFrames}) {
        if (gsTexCount < kMostTextures)
            return true;
        // At frame 1000 the first pass drops what was last used before frame 880, the second what
        // was last used before 996. Early on the limit is 0, which keeps the entries instead of
        // wrapping around.
        const u32 oldest = gGsFrame > frames ? gGsFrame - frames : 0;
        removeEntries([&](const GsTexCacheEntry &entry) { return entry.lastFrame < oldest; });
    }
    return gsTexCount < kMostTextures;
}

GsTexture makeEntry(const GsTexRequest &request)
{
    if (sBackend->slots() < 1 || !makeRoom())
        return gsWhite;
    const u64 start = Clock_Now();
    GsTexCacheEntry entry{};
    const bool made = Picture_Make(request, &entry);
    const u64 took = Clock_Now() - start;
    gGpuTexNs += took;
    gDrawTexNs += took;
    if (!made)
        return gsWhite;

    entry.tex0 = request.word;
    entry.texa = gGs.texa;
    entry.key = request.key;
    entry.lastFrame = gGsFrame;
    entry.gsWidth = request.width;
    entry.gsHeight = request.height;
    // Looked up only now, since makeRoom may have rebuilt the buckets. The count has already grown
    // when it is stored there, so it equals the index plus 1.
    const u32 bucket = findBucket(entry.tex0, entry.texa, entry.key);
    sLast = &sTex[gsTexCount++];
    *sLast = entry;
    sTexBucket[bucket] = static_cast<u16>(gsTexCount);
    sTextureBytes += entry.bytes;
    gGpuNewTex++;
    gDrawNewTex++;
    gGpuNewTexPixels += static_cast<u32>(entry.width * entry.height);
    return entry.handle;
}

u64 budget()
{
    static const u64 bytes = [] {
        const char *text = Port_GetEnv("KLW_TEXTURE_CACHE_MB");
        const i32 megabytes = text ? std::atoi(text) : 0;
        return static_cast<u64>(megabytes >= 32 && megabytes <= 2048 ? megabytes : 192) << 20;
    }();
    return bytes;
}

} // namespace

GsTexCacheEntry *TextureCache_Last()
{
    return sLast;
}

GsTexture texture_get(i32 context)
{
    const GsTexRequest &request = ContentKey_Describe(context);
    // Most draws have the texture of the one before: found in less time than a look at the clock takes.
    if (!sLast || !matches(*sLast, request.word, gGs.texa, request.key)) {
        const u64 start = Clock_Now();
        const u32 place = sTexBucket[findBucket(request.word, gGs.texa, request.key)];
        if (place)
            sLast = &sTex[place - 1];
        const GsTexture made = place ? 0 : makeEntry(request);
        gDrawLookNs += Clock_Now() - start;
        if (!place)
            return made;
    }
    // An entry that waits for a pack's image asks at most once a frame, because lastFrame is set
    // right after.
    if (sLast->packIndex >= 0 && sLast->lastFrame != gGsFrame)
        pack_arrived(sLast);
    sLast->lastFrame = gGsFrame;
    return sLast->handle;
}

void TextureCache_MemoryReplaced()
{
    sLast = nullptr;
    ContentKey_Forget();
}

void TextureCache_Trim()
{
    if (sTextureBytes <= budget())
        return;
    // Trimming goes down to seven eighths, 168 of 192 MiB, so that the next few textures don't set
    // it off again.
    const u64 goal = budget() - budget() / 8;
    u64 bytes = sTextureBytes;
    // Entries are visited in the order they were made, not by last use. bytes is counted down here
    // because sTextureBytes is only recomputed after the removal.
    const i32 retired = removeEntries([&](const GsTexCacheEntry &entry) {
        if (bytes <= goal || gGsFrame - entry.lastFrame <= kBusyFrames)
            return false;
        bytes -= entry.bytes;
        return true;
    });
    if (Port_GetEnv("KLW_MEMORY_LOG"))
        std::fprintf(stderr, "texture working set: frame=%u MiB=%llu entries=%d retired=%d\n", gGsFrame.load(),
                     static_cast<unsigned long long>(sTextureBytes >> 20), gsTexCount, retired);
}
