// What the commands of a compiled script read: the operands and options of the task that is being stepped.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct GscTask;

// Operands of the current command, in order. The `Or` readers take a default for operands that are left out.
void Gsc_ResetOperands();
i32 Gsc_HasOperand();
i32 Gsc_SkipOperand();
i32 Gsc_GetInt();
Real Gsc_GetFloat();
const char *Gsc_GetString();
i32 Gsc_GetIntOr(i32 value);
Real Gsc_GetFloatOr(Real value);
const char *Gsc_GetStringOr(const char *value);
const void *GscTask_NextOperand(GscTask *task);
const void *GscTask_PeekOperand(const GscTask *task);

// Option blocks: operands behind a letter. The first three move the cursor to the block's first operand.
i32 Gsc_FindOption(i32 id);
i32 Gsc_FindOptionN(i32 id, i32 n);
i32 Gsc_SeekOption(i32 n); // returns the id of the n-th block, 0 when there is none
i32 Gsc_CountOptions();
i32 Gsc_CountOption(i32 id);
