/*
 * Keeps decoded pack pictures in memory under a byte budget and loads them on request. TexPack_Get
 * marks an entry as used and queues it when it isn't loaded; the reader thread takes the queue
 * from the front, loads without the lock and stores the result under it. In sync mode the load
 * happens within the call instead. Pictures are freed only by trim, which only TexPack_Get calls,
 * and that is why the pixels last until its next call.
 */
#include "gs/texture/packs/pack_store.h"

#include "core/environment.h"
#include "gs/texture/packs/pack_files.h"
#include "gs/texture/packs/pack_image.h"

#include <SDL3/SDL_thread.h>
#include <algorithm>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <mutex>

namespace {

constexpr std::size_t kMostRequests = 4096;

// An entry goes from kNotLoaded through kQueued, which sync mode skips, to kLoaded or kFailed.
// trim takes kLoaded back to kNotLoaded. kFailed is final, so a bad file is read and reported
// once.
enum State { kNotLoaded, kQueued, kLoaded, kFailed };

struct Entry {
    State state = kNotLoaded;
    u32 lastUse = 0;
    u64 bytes = 0;
    TexPackImage image{};
};

struct Store {
    const TexPackFile *files;
    bool started = false;
    bool sync = false; // pictures load on the thread that asks for them
    u64 budget;

    // Guards all below.
    std::mutex lock;
    std::condition_variable wake;
    std::vector<Entry> entries;
    std::deque<i32> queue;
    std::vector<i32> held; // entries with a picture in memory
    u64 heldBytes = 0;
    u32 tick = 0;
};
// Never destroyed, so the detached reader can still use the lock and the queue while the process
// exits.
Store &gStore = *new Store;

bool load(i32 index, TexPackImage *image)
{
    const TexPackFile &file = gStore.files[index];
    // Bit 0x20 makes the letter small, so PNG and png both end in g.
    const bool png = (file.path.back() | 0x20) == 'g'; // only .png and .dds get this far
    u64 bytes = 0;
    u8 *content = PackFiles_Read(file, &bytes);
    if (content && (png ? PackImage_ReadPng : PackImage_ReadDds)(content, bytes, image))
        return true;
    std::fprintf(stderr, "klw: texture pack: %s can't be used: it is damaged, or of another kind than its name says\n",
                 file.path.c_str());
    return false;
}

// The caller holds the lock: the reader takes it again after loading, and in sync mode TexPack_Get
// has it all along.
void storeResult(i32 index, bool loaded, const TexPackImage &image)
{
    Entry &entry = gStore.entries[static_cast<u32>(index)];
    entry.state = loaded ? kLoaded : kFailed;
    if (!loaded)
        return;
    entry.image = image;
    entry.bytes = Packs_Bytes(image);
    gStore.heldBytes += entry.bytes;
    gStore.held.push_back(index);
}

int readPictures(void *)
{
    SDL_SetCurrentThreadPriority(SDL_THREAD_PRIORITY_LOW);
    std::unique_lock lock(gStore.lock);
    for (;;) {
        // The budget is checked before a load, when the picture's size isn't known yet, so
        // heldBytes can pass it by one picture.
        gStore.wake.wait(lock, [] { return !gStore.queue.empty() && gStore.heldBytes <= gStore.budget; });
        const i32 index = gStore.queue.front();
        gStore.queue.pop_front();
        // Loading is slow, so others get the lock meanwhile. The entry stays kQueued, which keeps
        // it from being queued twice.
        lock.unlock();
        TexPackImage image;
        const bool loaded = load(index, &image);
        lock.lock();
        storeResult(index, loaded, image);
    }
}

void start()
{
    gStore.started = true;
    const char *sync = Port_GetEnv("KLW_PACK_SYNC");
    const char *megabytes = Port_GetEnv("KLW_PACK_MB");
    gStore.sync = sync && std::atoi(sync) != 0;
    gStore.budget = static_cast<u64>(megabytes && std::atoi(megabytes) > 0 ? std::atoi(megabytes) : 512) << 20;
    if (gStore.sync)
        return;
    SDL_Thread *reader = SDL_CreateThread(readPictures, "klw-texpack", nullptr);
    if (reader)
        SDL_DetachThread(reader);
    else
        gStore.sync = true;
}

// Lets go of the pictures that were asked for least recently, but not of the one asked for now.
void trim(i32 keep)
{
    if (gStore.heldBytes <= gStore.budget)
        return;
    // Goes down to three quarters, so that not every new picture causes another trim: a budget of
    // 512 MB is cut back to 384 MB.
    while (gStore.heldBytes > gStore.budget / 4 * 3) {
        auto oldest = gStore.held.end();
        for (auto held = gStore.held.begin(); held != gStore.held.end(); held++) {
            const auto lastUse = [](i32 index) { return gStore.entries[static_cast<u32>(index)].lastUse; };
            if (*held != keep && (oldest == gStore.held.end() || lastUse(*held) < lastUse(*oldest)))
                oldest = held;
        }
        // Only the picture to keep is left, and it stays even when it exceeds the budget alone.
        if (oldest == gStore.held.end())
            break;
        Entry &entry = gStore.entries[static_cast<u32>(*oldest)];
        std::free(entry.image.block);
        gStore.heldBytes -= entry.bytes;
        entry.state = kNotLoaded;
        entry.bytes = 0;
        *oldest = gStore.held.back();
        gStore.held.pop_back();
    }
    // The reader stands still while too much is held.
    if (gStore.heldBytes <= gStore.budget)
        gStore.wake.notify_one();
}

void request(i32 index)
{
    Entry &entry = gStore.entries[static_cast<u32>(index)];
    if (gStore.sync) {
        TexPackImage image;
        const bool loaded = load(index, &image);
        storeResult(index, loaded, image);
    } else if (gStore.queue.size() < kMostRequests) {
        // With a full queue the entry stays kNotLoaded instead, and a later TexPack_Get asks
        // again.
        entry.state = kQueued;
        gStore.queue.push_back(index);
        gStore.wake.notify_one();
    }
}

} // namespace

void PackStore_Init(const std::vector<TexPackFile> &files)
{
    gStore.files = files.data();
    gStore.entries.resize(files.size());
}

i32 TexPack_Get(i32 index, TexPackImage *image)
{
    if (index < 0 || static_cast<u32>(index) >= gStore.entries.size())
        return -1;
    if (!gStore.started)
        start();

    std::lock_guard lock(gStore.lock);
    // Before the request, so that a reader stopped by the budget can go on.
    trim(index);
    Entry &entry = gStore.entries[static_cast<u32>(index)];
    entry.lastUse = ++gStore.tick;
    if (entry.state == kNotLoaded)
        request(index);
    if (entry.state == kFailed)
        return -1;
    if (entry.state != kLoaded)
        return 0;
    *image = entry.image;
    // The load may have passed the budget. The picture just handed out is spared, so its pointers
    // stay good.
    trim(index);
    return 1;
}
