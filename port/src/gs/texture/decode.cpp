/*
 * Turns a texture's texels in GS memory into rows of RGBA words, looking indexed ones up in the
 * palette that the job brings along. Texture_Decode runs small jobs itself and shares large ones
 * with detached workers, which are started on the first call. Caller and workers take groups of
 * rows from sDecNext until none are left, and the caller then waits for the last worker. gWorkers
 * and sDecNext hold one job at a time, so calls must not overlap.
 */
#include "gs/texture/decode.h"

#include "core/environment.h"
#include "gs/memory/memory.h"
#include "gs/memory/swizzle.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <system_error>
#include <thread>

namespace {

constexpr i32 kWorkersPay = 16384; // texels
constexpr i32 kRowsAtOnce = 16;
constexpr i32 kMostWorkers = 7;

// -1 until the workers are started, which is tried once; 0 means that the caller decodes alone.
i32 sDecWorkers = -1;
std::atomic<i32> sDecNext; // row

// Never destroyed: the workers wait on these until the process ends.
struct Workers {
    std::mutex sDecLock;
    std::condition_variable sDecWake;
    std::condition_variable sDecDone;
    const GsTexDecodeJob *sDecJob;
    u32 sDecGen;
    i32 sDecBusy;
};
Workers &gWorkers = *new Workers{};

// Calls texel(x, place) along a row, `place` being where the texel lies in GS memory, counted in texels.
template <u32 kBlockTexels, u32 kPageWidth, u32 kPageHeight, class Texel>
void forEachTexel(const GsTexDecodeJob &job, const GsPageTable<kPageWidth, kPageHeight> &table, u32 y, Texel texel)
{
    constexpr u32 kMemoryTexels = kGsPages * kGsBlocksPerPage * kBlockTexels;
    const GsPageShape shape = Gs_PageShape(static_cast<u32>(job.psm), static_cast<u32>(job.tbw));
    const u32 width = static_cast<u32>(job.width);
    const u16 *places = table[y % kPageHeight];
    // Pages follow each other in rows. With 2 columns, row 70 in pages 64 high lies in the second
    // row of pages, which begins 2 * 32 = 64 blocks after tbp0.
    u32 block = static_cast<u32>(job.tbp0) + y / kPageHeight * shape.columns * kGsBlocksPerPage;
    // The table holds offsets inside one page, so only the block moves on from page to page. The
    // remainder lets a texture that runs past the end of memory go on at its start.
    for (u32 x = 0; x < width; x += kPageWidth, block += kGsBlocksPerPage) {
        const u32 end = std::min(kPageWidth, width - x);
        for (u32 i = 0; i < end; i++)
            texel(x + i, (block * kBlockTexels + places[i]) % kMemoryTexels);
    }
}

void decodeRow(const GsTexDecodeJob &job, u32 y, u32 *out)
{
    const u32 psm = static_cast<u32>(job.psm);
    // For indices that lie in the top byte of 32-bit words, so the places are those of the 32-bit
    // format.
    const auto upperBits = [&](u32 shift, u32 mask) {
        forEachTexel<64>(job, sIn32, y, [&](u32 x, u32 place) { out[x] = job.palette[sVram[place] >> shift & mask]; });
    };
    const auto expanded16 = [&](u32 x, u32 place) {
        out[x] = Gs_Expand(reinterpret_cast<const u16 *>(sVram)[place], psm);
    };
    switch (psm) {
    case kGsT8:
        return forEachTexel<256>(
            job, sIn8, y, [&](u32 x, u32 place) { out[x] = job.palette[reinterpret_cast<const u8 *>(sVram)[place]]; });
    case kGsT4:
        return forEachTexel<512>(job, sIn4, y, [&](u32 x, u32 place) {
            // Two texels share a byte, the lower half first: place 5 is the upper half of byte 2.
            out[x] = job.palette[reinterpret_cast<const u8 *>(sVram)[place / 2] >> place % 2 * 4 & 15];
        });
    case kGsCt32:
        return forEachTexel<64>(job, sIn32, y, [&](u32 x, u32 place) { out[x] = sVram[place]; });
    case kGsCt24:
        return forEachTexel<64>(job, sIn32, y, [&](u32 x, u32 place) { out[x] = Gs_Expand(sVram[place], psm); });
    case kGsCt16:
        return forEachTexel<128>(job, sIn16, y, expanded16);
    case kGsCt16S:
        return forEachTexel<128>(job, sIn16S, y, expanded16);
    case kGsT8H:
        return upperBits(24, 0xFF);
    case kGsT4HL:
        return upperBits(24, 0xF);
    case kGsT4HH:
        return upperBits(28, 0xF);
    default:
        break;
    }
    for (u32 x = 0; x < static_cast<u32>(job.width); x++) {
        const u32 value = Gs_VramRead(static_cast<u32>(job.tbp0), static_cast<u32>(job.tbw), psm, x, y);
        out[x] = Gs_Expand(value, psm);
    }
}

void decodeShare(const GsTexDecodeJob &job)
{
    // A fetch_add claims 16 rows for one thread, so no two threads write the same output. With 40
    // rows the shares begin at 0, 16 and 32, the last one cut to 8 rows; a claim at 48 or beyond
    // ends the loop.
    for (i32 row; (row = sDecNext.fetch_add(kRowsAtOnce)) < job.height;)
        tex_decode_rows(job, row, std::min(row + kRowsAtOnce, job.height));
}

void tex_decode_worker()
{
    Workers &w = gWorkers;
    u32 served = 0;
    std::unique_lock lock(w.sDecLock);
    for (;;) {
        // The generation tells a new job from the one already served, even after a stray wake-up.
        // A worker that gets here only after a job was posted still takes it, and has to, since
        // sDecBusy counts it.
        w.sDecWake.wait(lock, [&] { return w.sDecGen != served; });
        served = w.sDecGen;
        const GsTexDecodeJob &job = *w.sDecJob;
        // Unlocked while decoding, so the workers run side by side. The job stays valid because
        // the caller doesn't return before sDecBusy is 0.
        lock.unlock();
        decodeShare(job);
        lock.lock();
        if (--w.sDecBusy == 0)
            w.sDecDone.notify_one();
    }
}

void startWorkers()
{
    const char *text = Port_GetEnv("KLW_TEX_THREADS");
    // Two processors are left free: 8 give 6 workers. hardware_concurrency may answer 0, and the
    // clamp then turns -2 into no workers.
    const i32 wanted = text ? std::atoi(text) : static_cast<i32>(std::thread::hardware_concurrency()) - 2;
    sDecWorkers = 0;
    try {
        while (sDecWorkers < std::clamp(wanted, 0, kMostWorkers)) {
            std::thread(tex_decode_worker).detach();
            // Counted only after the start succeeded, because Texture_Decode waits for exactly
            // this many.
            sDecWorkers++;
        }
    } catch (const std::system_error &) {
        // Those that started do the work.
    }
}

} // namespace

void Texture_ReadPalette(u32 clutBase, u32 clutPsm, i32 bits, u32 *palette)
{
    const u32 count = bits == 8 ? 256 : 16;
    const u32 columns = bits == 8 ? 16 : 8;
    for (u32 k = 0; k < count; k++) {
        // A palette of 256 colours is stored in another order than its indices, so Gs_ClutPlace
        // finds colour k in the 16 by 16 square. 16 colours lie in order, 8 to a row.
        const u32 place = bits == 8 ? Gs_ClutPlace(k) : k;
        palette[k] = Gs_Expand(Gs_VramRead(clutBase, 1, clutPsm, place % columns, place / columns), clutPsm);
    }
}

void tex_decode_rows(const GsTexDecodeJob &job, i32 firstRow, i32 endRow)
{
    for (i32 y = firstRow; y < endRow; y++)
        decodeRow(job, static_cast<u32>(y), job.output + static_cast<std::size_t>(y) * static_cast<u32>(job.width));
}

void Texture_Decode(const GsTexDecodeJob &job)
{
    if (sDecWorkers < 0)
        startWorkers();
    if (!sDecWorkers || job.width * job.height < kWorkersPay)
        return tex_decode_rows(job, 0, job.height);

    Workers &w = gWorkers;
    {
        // The job, the first row and the busy count are set under the lock, so a worker that sees
        // the new generation sees them too.
        std::lock_guard lock(w.sDecLock);
        w.sDecJob = &job;
        sDecNext = 0;
        w.sDecGen++;
        w.sDecBusy = sDecWorkers;
        w.sDecWake.notify_all();
    }
    decodeShare(job);
    std::unique_lock lock(w.sDecLock);
    w.sDecDone.wait(lock, [&] { return w.sDecBusy == 0; });
}
