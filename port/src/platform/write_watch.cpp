#include "platform/write_watch.h"

#include <fcntl.h>
#include <iterator>
#include <linux/userfaultfd.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// The kernel's numbers that Debian 12's headers don't have yet.
constexpr u64 kAsynchronousProtection = 1 << 15;

struct PageRegion {
    u64 start;
    u64 end;
    u64 categories;
};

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
int open_watch()
{
    const int watch = static_cast<int>(syscall(SYS_userfaultfd, O_CLOEXEC | O_NONBLOCK | UFFD_USER_MODE_ONLY));
    uffdio_api api = {.api = UFFD_API, .features = kAsynchronousProtection, .ioctls = 0};
    if (watch < 0 || !ioctl(watch, UFFDIO_API, &api))
        return watch;
    close(watch);
    return -1;
}

i64 listWritten(void *base, u64 size, u32 *pages, u64 flags)
{
    static const int pageMap = open("/proc/self/pagemap", O_RDONLY | O_CLOEXEC);
    const u64 first = reinterpret_cast<u64>(base);
    PageRegion found[512];
    PageScan scan = {};
    scan.size = sizeof(scan);
    scan.flags = flags | PageScan::kOnlyWatched;
    scan.end = first + size;
    scan.found = found;
    scan.capacity = std::size(found);
    scan.requiredCategories = scan.returnedCategories = PageScan::kWritten;

    i64 count = 0;
    for (scan.start = first; scan.start < scan.end; scan.start = scan.walkEnd) {
        const int regions = ioctl(pageMap, kScanPages, &scan);
        if (regions < 0)
            return -1;
        for (int i = 0; i < regions; i++)
            for (u64 page = found[i].start; page < found[i].end; page += kPageSize)
                pages[count++] = static_cast<u32>((page - first) / kPageSize);
    }
    return count;
}

} // namespace

bool WriteWatch_Start(void *base, u64 size)
{
    static const int watch = open_watch();
    uffdio_register region = {};
    region.range = {.start = reinterpret_cast<u64>(base), .len = size};
    region.mode = UFFDIO_REGISTER_MODE_WP;
    return watch >= 0 && !ioctl(watch, UFFDIO_REGISTER, &region);
}

i64 WriteWatch_Take(void *base, u64 size, u32 *pages)
{
    return listWritten(base, size, pages, PageScan::kProtectFound);
}

i64 WriteWatch_List(void *base, u64 size, u32 *pages)
{
    return listWritten(base, size, pages, 0);
}
