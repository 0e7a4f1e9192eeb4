/*
 * Finds the written pages of a region in one of three ways, which WriteWatch_Start chooses by
 * trying them. Best is a scan of write-protected pages, which can list and protect again in one
 * call. Next come the marks in /proc/self/pagemap, which can only be cleared for the whole
 * program, so sTaken remembers whose marks still count. Where neither works, all pages are listed.
 * Doubt and failure also end in listAll, so a caller may get too many pages but doesn't miss a
 * written one.
 */
#include "platform/write_watch.h"

#include <algorithm>
#include <fcntl.h>
#include <iterator>
#include <linux/userfaultfd.h>
#include <numeric>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <vector>

namespace {

int pageMap()
{
    static const int file = open("/proc/self/pagemap", O_RDONLY | O_CLOEXEC);
    return file;
}

u64 listAll(u64 size, u32 *pages)
{
    const u64 count = size / kPageSize;
    std::iota(pages, pages + count, u32{0});
    return count;
}

// The kernel's numbers that Debian 12's headers don't have yet.
constexpr u64 kAsynchronousProtection = 1 << 15;

struct PageRegion {
    u64 start;
    u64 end;
    u64 categories;
};

// The kernel reads this by position, so order and widths are fixed, and kScanPages contains the
// struct's size. kOnlyWatched and kWritten may both be 2 because they belong to different fields,
// flags and categories.
struct PageScan {
    static constexpr u64 kProtectFound = 1;
    static constexpr u64 kOnlyWatched = 2;
    static constexpr u64 kWritten = 2;

    u64 size;
    u64 flags;
    u64 start;
    u64 end;
    u64 walkEnd;
    PageRegion *found;
    u64 capacity;
    u64 maxPages;
    u64 invertedCategories;
    u64 requiredCategories;
    u64 anyCategory;
    u64 returnedCategories;
};

constexpr unsigned long kScanPages = _IOWR('f', 16, PageScan);

// Writes are noted without waking anybody, so the program never waits for a watcher.
int openWatch()
{
    // A kernel without the asynchronous feature refuses UFFDIO_API; the result is then -1, as when
    // the call itself fails.
    const int watch = static_cast<int>(syscall(SYS_userfaultfd, O_CLOEXEC | O_NONBLOCK | UFFD_USER_MODE_ONLY));
    uffdio_api api = {.api = UFFD_API, .features = kAsynchronousProtection, .ioctls = 0};
    if (watch < 0 || !ioctl(watch, UFFDIO_API, &api))
        return watch;
    close(watch);
    return -1;
}

u64 scan(void *base, u64 size, u32 *pages, u64 flags)
{
    const u64 first = reinterpret_cast<u64>(base);
    PageRegion found[512];
    PageScan scan = {};
    scan.size = sizeof(scan);
    scan.flags = flags | PageScan::kOnlyWatched;
    scan.end = first + size;
    scan.found = found;
    scan.capacity = std::size(found);
    scan.requiredCategories = scan.returnedCategories = PageScan::kWritten;

    u64 count = 0;
    // The kernel sets walkEnd to where it stopped, which is before the end if the 512 regions are
    // used up. The next round goes on from there.
    for (scan.start = first; scan.start < scan.end; scan.start = scan.walkEnd) {
        const int regions = ioctl(pageMap(), kScanPages, &scan);
        // Starting over is harmless here, since listAll fills pages from its beginning.
        if (regions < 0)
            return listAll(size, pages);
        // A region's end is exclusive: from first + 0x3000 to first + 0x5000 gives pages 3 and 4.
        for (int i = 0; i < regions; i++)
            for (u64 page = found[i].start; page < found[i].end; page += kPageSize)
                pages[count++] = static_cast<u32>((page - first) / kPageSize);
    }
    return count;
}

// Older kernels only tell what was written since they were asked to forget it, and forget it of the whole program.
void forgetWritten()
{
    static const int requests = open("/proc/self/clear_refs", O_WRONLY | O_CLOEXEC);
    constexpr char kWritten = '4';
    [[maybe_unused]] const ssize_t done = write(requests, &kWritten, 1);
}

u64 listSinceForgotten(void *base, u64 size, u32 *pages)
{
    constexpr u64 kWritten = u64{1} << 55;

    // The pagemap has one entry of eight bytes for each page of the address space, so a base of
    // 0x10000 is page 16 and its entry lies at byte 128.
    const u64 first = reinterpret_cast<u64>(base) / kPageSize, all = size / kPageSize;
    u64 entries[512], count = 0;
    for (u64 page = 0; page < all; page += std::size(entries)) {
        const u64 bytes = std::min(all - page, std::size(entries)) * sizeof(u64);
        if (pread(pageMap(), entries, bytes, static_cast<off_t>((first + page) * sizeof(u64))) !=
            static_cast<ssize_t>(bytes))
            return listAll(size, pages);
        for (u64 i = 0; i < bytes / sizeof(u64); i++)
            if (entries[i] & kWritten)
                pages[count++] = static_cast<u32>(page + i);
    }
    return count;
}

// Tries the marks on a page of its own: once everything is forgotten, a write must show up again.
// volatile keeps the compiler from dropping that write.
bool tellsWritten()
{
    alignas(kPageSize) static volatile u8 page[kPageSize];
    u32 pages[1];
    forgetWritten();
    page[0] = 1;
    return listSinceForgotten(const_cast<u8 *>(page), kPageSize, pages);
}

enum class Kernel { kScans, kTellsWritten, kTellsNothing } sKernel;

// Regions that were listed whole since an older kernel last forgot.
std::vector<void *> sTaken;

bool isTaken(void *base)
{
    return std::ranges::find(sTaken, base) != sTaken.end();
}

} // namespace

void WriteWatch_Start(void *base, u64 size)
{
    // Stays open as long as the program runs, since closing it would end the watch.
    static const int watch = openWatch();
    uffdio_register region = {};
    region.range = {.start = reinterpret_cast<u64>(base), .len = size};
    region.mode = UFFDIO_REGISTER_MODE_WP;
    if (watch >= 0 && !ioctl(watch, UFFDIO_REGISTER, &region)) {
        sKernel = Kernel::kScans;
        return;
    }
    madvise(base, size, MADV_NOHUGEPAGE); // each would count as 512 written ones
    sKernel = tellsWritten() ? Kernel::kTellsWritten : Kernel::kTellsNothing;
    // tellsWritten has just cleared the marks of the whole program, so regions taken earlier must
    // be listed whole until they are taken again.
    sTaken.clear();
}

u64 WriteWatch_Take(void *base, u64 size, u32 *pages)
{
    if (sKernel == Kernel::kScans)
        return scan(base, size, pages, PageScan::kProtectFound);
    // Forgetting for one region would lose the writes of the others, so it waits until a region
    // comes round again. Take A forgets, take B doesn't, the next take of A does; B then counts as
    // unknown until its own next take.
    if (sTaken.empty() || isTaken(base)) {
        forgetWritten();
        sTaken.clear();
    }
    sTaken.push_back(base);
    return listAll(size, pages);
}

u64 WriteWatch_List(void *base, u64 size, u32 *pages)
{
    if (sKernel == Kernel::kScans)
        return scan(base, size, pages, 0);
    const bool isKnown = sKernel == Kernel::kTellsWritten && isTaken(base);
    return isKnown ? listSinceForgotten(base, size, pages) : listAll(size, pages);
}
