// The battle's arenas: each takes the records of one layer of the battle, and all of them are given back at once.
#pragma once

#include "platform/types.h"

constexpr i32 kBtlPools = 25; // those from 9 on are there in battles of three and more

void BtlPool_Init(i32 unused);
void BtlPool_Term();

// What is allocated for the battle comes from the current arena. Blocks are not cleared.
i32 BtlPool_GetCurrent();
void BtlPool_SetCurrent(i32 pool);

// In steps of 32 bytes. What no longer fits lies elsewhere until the arena is emptied. Single blocks are not given
// back.
void *BtlPool_Alloc(i32 pool, u32 size);
u32 BtlPool_GetRoom(i32 pool); // bytes that can still be had at least
void BtlPool_Reset(i32 pool);
