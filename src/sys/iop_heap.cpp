/*
 * Passes requests for the sound processor's memory straight on to the console's sceSif calls and
 * keeps no record of the blocks itself.
 */
#include "sys/iop_heap.h"

#include "console/console.h"

void Sys_InitIopHeap()
{
    sceSifInitIopHeap();
}

void *IopHeap_Alloc(i32 size)
{
    return sceSifAllocIopHeap(size);
}

void IopHeap_Free(void *address)
{
    sceSifFreeIopHeap(address);
}

i32 IopHeap_GetTotalFree()
{
    return sceSifQueryTotalFreeMemSize();
}

i32 IopHeap_GetMaxFree()
{
    return sceSifQueryMaxFreeMemSize();
}

void IopHeap_PrintFree()
{
    sceSifQueryTotalFreeMemSize();
    sceSifQueryMaxFreeMemSize();
}
