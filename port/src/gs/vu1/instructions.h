// One instruction of the second vector unit: an upper half that calculates and a lower half that does the rest.
//
// Both halves read the registers as they were before the instruction. So the upper half returns what it wants written,
// and that is done after the lower half.
#pragma once

#include "gs/vu1/state.h"

// The lanes to write for the four mask bits, of which the highest means x.
inline const Vu1Words kVu1Lanes[16] = {
    {0, 0, 0, 0},     {0, 0, 0, ~0u},     {0, 0, ~0u, 0},     {0, 0, ~0u, ~0u},
    {0, ~0u, 0, 0},   {0, ~0u, 0, ~0u},   {0, ~0u, ~0u, 0},   {0, ~0u, ~0u, ~0u},
    {~0u, 0, 0, 0},   {~0u, 0, 0, ~0u},   {~0u, 0, ~0u, 0},   {~0u, 0, ~0u, ~0u},
    {~0u, ~0u, 0, 0}, {~0u, ~0u, 0, ~0u}, {~0u, ~0u, ~0u, 0}, {~0u, ~0u, ~0u, ~0u},
};

struct Vu1Write {
    Vu1Vector *to;
    Vu1Vector value;
    u32 mask;
};

template <class Vector>
void Vu1_Write(Vector *to, Vector value, u32 mask)
{
    const Vu1Words &lanes = kVu1Lanes[mask];
    *to = reinterpret_cast<Vector>((reinterpret_cast<Vu1Words>(value) & lanes) |
                                   (reinterpret_cast<Vu1Words>(*to) & ~lanes));
}

// Infinity and numbers that are none become the greatest number of the same sign.
float Vu1_Finite(float value);

Vu1Write Vu1_Upper(u32 word);

// Returns the instruction to branch to after the next one, or -1.
i32 Vu1_Lower(u32 word, u32 pc);

// Sends the GIF packets that a program has built in memory.
void kick(u32 address);
