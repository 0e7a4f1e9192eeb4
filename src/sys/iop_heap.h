// Memory of the sound processor.
#pragma once

#include "platform/types.h"

void Sys_InitIopHeap();
void *IopHeap_Alloc(i32 size);
void IopHeap_Free(void *address);
i32 IopHeap_GetTotalFree();
i32 IopHeap_GetMaxFree();
void IopHeap_PrintFree();
