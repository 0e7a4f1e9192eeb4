#include "platform/memory.h"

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
