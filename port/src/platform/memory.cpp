#include "platform/memory.h"

#include <malloc.h>
#include <sys/mman.h>

bool Memory_Reserve(void *address, u64 size)
{
    constexpr int kind = MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_FIXED_NOREPLACE;
    return mmap(address, size, PROT_NONE, kind, -1, 0) == address;
}

bool Memory_Commit(void *address, u64 size)
{
    return mprotect(address, size, PROT_READ | PROT_WRITE) == 0;
}

void Memory_Release(void *address, u64 size)
{
    munmap(address, size);
}

void Memory_KeepFreed()
{
    constexpr int kMiB = 1 << 20;
    mallopt(M_TRIM_THRESHOLD, 256 * kMiB);
    // Where the C library puts this limit itself in the course of time, unless one of these values is set.
    mallopt(M_MMAP_THRESHOLD, 32 * kMiB);
}
