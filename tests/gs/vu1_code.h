// Writes programs for the second vector unit, as the words that its memory takes.
#pragma once

#include "platform/types.h"

#include <initializer_list>
#include <vector>

// The lanes that an instruction writes.
enum VuLanes : u32 { kW = 1, kZ = 2, kY = 4, kXy = 0xC, kX = 8, kXyz = 0xE, kXyzw = 0xF };

constexpr u32 kVuUpperNop = 0x000002FF;
constexpr u32 kVuLowerNop = 0x8000033C;
constexpr u32 kVuEnd = 1u << 30;       // the program ends after the next instruction
constexpr u32 kVuImmediate = 1u << 31; // the lower half is a number for the I register

constexpr u32 vuUpper(u32 op, u32 lanes, u32 fd, u32 fs, u32 ft)
{
    return lanes << 21 | ft << 16 | fs << 11 | fd << 6 | op;
}

// Codes from 0 on that the table of special instructions counts.
constexpr u32 vuUpperSpecial(u32 code, u32 lanes, u32 fs, u32 ft)
{
    return vuUpper(0x3C | (code & 3), lanes, code >> 2, fs, ft);
}

constexpr u32 vuLower(u32 op, u32 lanes, u32 it, u32 is, i32 immediate)
{
    return op << 25 | lanes << 21 | it << 16 | is << 11 | (static_cast<u32>(immediate) & 0x7FF);
}

constexpr u32 vuLowerSpecial(u32 code, u32 lanes, u32 it, u32 is)
{
    return 0x40u << 25 | lanes << 21 | it << 16 | is << 11 | code >> 2 << 6 | 0x3C | (code & 3);
}

struct VuInstruction {
    u32 lower = kVuLowerNop;
    u32 upper = kVuUpperNop;
};

inline std::vector<u32> vuProgram(std::initializer_list<VuInstruction> instructions)
{
    std::vector<u32> words;
    for (const VuInstruction &instruction : instructions) {
        words.push_back(instruction.lower);
        words.push_back(instruction.upper);
    }
    return words;
}
