// The battle memory pools.
#pragma once

#include "sys/types.h"

struct BtlPool;

BtlPool *BtlPool_GetCurrent();
void *BtlPool_Alloc(BtlPool *pool, u32 size);
void BtlPool_Free(BtlPool *pool, void *address);
