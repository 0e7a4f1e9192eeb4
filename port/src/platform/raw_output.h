// Writing without the heap and without buffers, for a program that may be damaged. Failures are ignored.
#pragma once

#include "platform/types.h"

inline constexpr i32 kNoOutput = -1;
inline constexpr i32 kErrorOutput = 2;

i32 RawOutput_Create(const char *path);
void RawOutput_Write(i32 output, const char *text, u64 length);
void RawOutput_Close(i32 output);
