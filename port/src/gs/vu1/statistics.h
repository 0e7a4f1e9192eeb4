// What the second vector unit did in this frame.
#pragma once

#include "platform/types.h"

extern u32 sStatRuns; // interpreted
extern u32 sStatInstr;
extern u32 sStatKicks;
extern u32 sHle; // calls that the renderer's shaders served

struct Vu1ProgramStatistics {
    u32 size; // 0 is unused
    u32 runs;
    u32 instructions;
    u32 kicks;
};

// The last one collects all programs that found no place.
constexpr u32 kVu1Programs = 16;
extern Vu1ProgramStatistics sProg[kVu1Programs];

// Instructions that the interpreter doesn't know, by group and code.
enum Vu1UnknownGroup : u32 { kUnknownUpper, kUnknownUpperSpecial, kUnknownLower, kUnknownLowerSpecial };
extern u32 sUnknown[4][64];
