/*
 * Creates the game's textures and gathers their pixels until the next copy pass. tex_upload only
 * queues; Textures_Upload packs the whole queue into one staging buffer, records the copies and
 * empties the queue. Plain textures of usual sizes come from a pool, which tex_create draws from
 * and teaches its demand, and which Textures_FillPool refills in quick frames. Pictures from GS
 * memory go a separate way, with a lasting texture each and a bit mask that says which to send.
 */
#include "gs/backends/sdl/textures.h"

#include "core/environment.h"
#include "gs/backends/memory_picture.h"
#include "gs/backends/sdl/device.h"
#include "gs/chain.h"
#include "gs/draw/statistics.h"
#include "gs/memory/memory.h"
#include "platform/clock.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <iterator>

namespace sdlgpu {

namespace {

struct GpuPendingUpload {
    SDL_GPUTexture *texture;
    u32 width, height;
    void *pixels; // from malloc, freed here
    u32 bytes;    // 0: width * height * 4
    u32 level;

    u32 size() const { return bytes ? bytes : width * height * 4; }
    // Space in the staging buffer, rounded up to 16 so that each upload starts at an aligned
    // offset: 20 bytes take 32, and 16 take 16.
    u32 room() const { return (size() + 15) & ~15U; }
};

GpuPendingUpload sPending[4096];
i32 sPendingCount;

SDL_GPUTransferBuffer *sStaging;
u32 sStagingSize;

// Textures of one size that are made ahead, because making one during play is slow.
struct GpuPoolClass {
    static constexpr i32 kMost = 32;

    u32 width, height;
    // A stack: the first readyCount entries are textures that nobody holds yet.
    SDL_GPUTexture *ready[kMost];
    i32 readyCount;
    i32 wanted;
    i32 taken; // in the frame below
    u32 frame;

    u32 bytes() const { return width * height * 4; }
};

// Bounds the ready textures only, as one that is taken leaves the count. A 1024 by 1024 texture
// takes 4 MiB, so 24 of them fill it.
constexpr u32 kMostPoolBytes = 96 << 20;

GpuPoolClass sPool[24];
i32 sPoolCount;
u32 sPoolBytes;

SDL_GPUTexture *sFbTex[kMemoryPictures];

bool poolOn()
{
    return !Port_EnvIsZero("KLW_TEX_POOL");
}

// Finds the class of a size or adds it. Classes are never removed, so once the table is full a new
// size gets null and its textures are made directly.
GpuPoolClass *poolClass(u32 width, u32 height)
{
    for (i32 i = 0; i < sPoolCount; i++) {
        if (sPool[i].width == width && sPool[i].height == height)
            return &sPool[i];
    }
    if (sPoolCount == static_cast<i32>(std::size(sPool)))
        return nullptr;
    GpuPoolClass *added = &sPool[sPoolCount++];
    added->width = width;
    added->height = height;
    return added;
}

// Small textures are cheap to keep. Of the others a few more than one frame took are.
void noteDemand(GpuPoolClass *pool)
{
    constexpr i32 kSpare = 4;
    if (pool->frame != gGsFrame) {
        pool->frame = gGsFrame;
        pool->taken = 0;
    }
    // At four bytes a texel these take at most 256 KiB each, so a full class of 32 is no more than
    // 8 MiB.
    if (pool->width * pool->height <= 256 * 256) {
        pool->wanted = GpuPoolClass::kMost;
        return;
    }
    const i32 before = pool->taken++;
    // Wanted follows the most taken in one frame, plus four, and never falls. The first take sets
    // it to 5, a second in the same frame to 6; a single take in the next frame leaves 6. The cap
    // makes 32 the highest, which is the size of the ready array.
    if (before + kSpare >= pool->wanted)
        pool->wanted = std::min(before + 1, GpuPoolClass::kMost - kSpare) + kSpare;
}

SDL_GPUTexture *takeFromPool(u32 width, u32 height)
{
    // Only powers of two up to 1024 are pooled, which keeps odd sizes from using up the classes. A
    // side of zero has no bit set and is turned away too.
    if (!poolOn() || std::max(width, height) > 1024 || !std::has_single_bit(width) || !std::has_single_bit(height))
        return nullptr;
    GpuPoolClass *pool = poolClass(width, height);
    if (!pool)
        return nullptr;
    // Counted before looking for a ready texture, because a miss is what tells Textures_FillPool
    // to make some.
    noteDemand(pool);
    if (!pool->readyCount)
        return nullptr;
    sPoolBytes -= pool->bytes();
    gDrawImgPooled++;
    return pool->ready[--pool->readyCount];
}

// Grows the staging buffer when needed and never shrinks it. SDL puts off freeing the old buffer
// until the GPU is done with it. After a failure sStaging is null, so the next call tries again
// whatever size is noted.
bool reserveStaging(u32 size)
{
    constexpr u32 kLeast = 4 << 20;
    constexpr u32 kStep = 1 << 20;
    if (sStaging && sStagingSize >= size)
        return true;
    SDL_ReleaseGPUTransferBuffer(sDev, sStaging);
    // Rounding up to whole MiB saves remaking the buffer for each small increase: 5,000,000 bytes
    // give 5 MiB, while anything up to 4 MiB gives 4.
    sStagingSize = std::max(kLeast, (size + kStep - 1) / kStep * kStep);
    sStaging = makeTransferBuffer(SDL_GPU_TRANSFERBUFFERUSAGE_UPLOAD, sStagingSize);
    return sStaging != nullptr;
}

void uploadWhole(SDL_GPUCopyPass *pass, SDL_GPUTransferBuffer *from, u32 offset, SDL_GPUTexture *to, u32 level,
                 u32 width, u32 height)
{
    const SDL_GPUTextureTransferInfo source{from, offset, 0, 0};
    const SDL_GPUTextureRegion region{to, level, 0, 0, 0, 0, width, height, 1};
    SDL_UploadToGPUTexture(pass, &source, &region, false);
}

} // namespace

GsTexture tex_create(u32 width, u32 height, int format, int levels)
{
    static constexpr SDL_GPUTextureFormat kTexFormat[] = {
        SDL_GPU_TEXTUREFORMAT_R8G8B8A8_UNORM, SDL_GPU_TEXTUREFORMAT_BC1_RGBA_UNORM,
        SDL_GPU_TEXTUREFORMAT_BC2_RGBA_UNORM, SDL_GPU_TEXTUREFORMAT_BC3_RGBA_UNORM};

    // Pool textures have one level and the plain colour format, so only such requests may use
    // them.
    if (levels <= 1 && format == 0) {
        if (SDL_GPUTexture *ready = takeFromPool(width, height))
            return handleOf(ready);
    }
    // The mask keeps the index inside the four entries.
    const SDL_GPUTextureFormat gpuFormat = kTexFormat[format & 3];
    if (!SDL_GPUTextureSupportsFormat(sDev, gpuFormat, SDL_GPU_TEXTURETYPE_2D, kSampled))
        return 0;
    const u64 start = Clock_Now();
    SDL_GPUTexture *texture = makeTexture(gpuFormat, kSampled, width, height, static_cast<u32>(std::max(levels, 1)));
    gDrawImgNs += Clock_Now() - start;
    gDrawImgMade++;
    return handleOf(texture);
}

// Takes ownership of the pixels, which must come from malloc, even when it returns 0. The copy
// happens later, in Textures_Upload, so the caller must not touch them again.
int tex_upload(GsTexture texture, int level, u32 width, u32 height, int, const void *pixels, u32 bytes)
{
    void *owned = const_cast<void *>(pixels);
    if (tex_slots_left() == 0) {
        std::free(owned);
        return 0;
    }
    sPending[sPendingCount++] = {textureOf(texture), width, height, owned, bytes, static_cast<u32>(level)};
    gDrawUpBytes += bytes;
    return 1;
}

// Waiting uploads go first, or Textures_Upload would copy into a released texture. The others keep
// their order, so that of two uploads to the same level the later still wins. A texture that came
// from the pool is released like the rest and does not return to it.
void tex_destroy(GsTexture texture)
{
    GpuPendingUpload *end = sPending + sPendingCount;
    GpuPendingUpload *kept = std::remove_if(sPending, end, [texture](const GpuPendingUpload &upload) {
        if (upload.texture != textureOf(texture))
            return false;
        std::free(upload.pixels);
        return true;
    });
    sPendingCount = static_cast<i32>(kept - sPending);
    gDrawImgFreed++;
    SDL_ReleaseGPUTexture(sDev, textureOf(texture));
}

int tex_slots_left()
{
    return static_cast<int>(std::size(sPending)) - sPendingCount;
}

// Needs an open copy pass. The queue is empty afterwards in every case, even if there was no
// staging memory and nothing was copied.
void Textures_Upload(SDL_GPUCopyPass *pass)
{
    u32 total = 0;
    for (i32 i = 0; i < sPendingCount; i++)
        total += sPending[i].room();
    // Mapping with cycling on lets SDL hand out other memory while the GPU still reads the last
    // frame's uploads.
    u8 *staging =
        total && reserveStaging(total) ? static_cast<u8 *>(SDL_MapGPUTransferBuffer(sDev, sStaging, true)) : nullptr;
    if (staging) {
        u32 offset = 0;
        for (i32 i = 0; i < sPendingCount; i++) {
            std::memcpy(staging + offset, sPending[i].pixels, sPending[i].size());
            offset += sPending[i].room();
        }
        SDL_UnmapGPUTransferBuffer(sDev, sStaging);
        // The second walk must add up the same offsets as the first, so both step by room() over
        // an unchanged queue.
        offset = 0;
        for (i32 i = 0; i < sPendingCount; i++) {
            const GpuPendingUpload &upload = sPending[i];
            uploadWhole(pass, sStaging, offset, upload.texture, upload.level, upload.width, upload.height);
            offset += upload.room();
        }
    }
    Textures_DropUploads();
}

void Textures_DropUploads()
{
    for (i32 i = 0; i < sPendingCount; i++)
        std::free(sPending[i].pixels);
    sPendingCount = 0;
}

// Runs only within 10 ms of the start of drawing. Classes are filled in the order in which their
// sizes first appeared, and what is left over waits for a later call.
void Textures_FillPool()
{
    const u64 start = Clock_Now();
    if (!poolOn() || !gDrawStartNs || start > gDrawStartNs + 10 * kNsPerMs)
        return;
    for (i32 i = 0; i < sPoolCount; i++) {
        GpuPoolClass &pool = sPool[i];
        while (pool.readyCount < pool.wanted && sPoolBytes + pool.bytes() <= kMostPoolBytes) {
            // Checked before each texture, so one slow creation can overrun the millisecond, but
            // no other follows it.
            if (Clock_Now() - start > kNsPerMs)
                return;
            SDL_GPUTexture *texture = makeTexture(kColourFormat, kSampled, pool.width, pool.height);
            if (!texture)
                return;
            pool.ready[pool.readyCount++] = texture;
            sPoolBytes += pool.bytes();
        }
    }
}

// Bit k of gGsFbUploads asks for picture k: a mask of 5 sends pictures 0 and 2. The mask is
// cleared at the end, so each request is handled once.
void MemoryPictures_Upload(SDL_GPUCopyPass *pass)
{
    constexpr u32 kSide = kMemoryPictureSide;
    for (u32 k = 0; k < kMemoryPictures; k++) {
        if (!(gGsFbUploads >> k & 1))
            continue;
        if (!sFbTex[k])
            sFbTex[k] = makeTexture(kColourFormat, kSampled, kSide, kSide);
        SDL_GPUTransferBuffer *transfer = makeTransferBuffer(SDL_GPU_TRANSFERBUFFERUSAGE_UPLOAD, kSide * kSide * 4);
        void *mapped = sFbTex[k] && transfer ? SDL_MapGPUTransferBuffer(sDev, transfer, false) : nullptr;
        if (mapped) {
            MemoryPicture_Read(k, static_cast<u32 *>(mapped));
            SDL_UnmapGPUTransferBuffer(sDev, transfer);
            uploadWhole(pass, transfer, 0, sFbTex[k], 0, kSide, kSide);
        }
        // Released straight after recording: SDL keeps the buffer until the commands that use it
        // have finished.
        SDL_ReleaseGPUTransferBuffer(sDev, transfer);
    }
    gGsFbUploads = 0;
}

// Null for a number out of range, and for a picture that was never uploaded.
SDL_GPUTexture *MemoryPictures_Get(i32 which)
{
    return which >= 0 && which < static_cast<i32>(kMemoryPictures) ? sFbTex[which] : nullptr;
}

} // namespace sdlgpu
