// Coming back to a moment: a call that returns once more after its stack has been put back.
#pragma once

#include "platform/types.h"

// Calls the function and returns 0. Before, *stack becomes the lowest address that the stack must be saved from.
extern "C" i32 Resume_Mark(void (*function)(void *), void *argument, void **stack);

// With the stack's bytes as the function found them, returns 1 from that Resume_Mark. It must be called on another
// stack.
extern "C" [[noreturn]] void Resume_At(void *stack);
