// Alignment steps and loads from packed game data.
#pragma once

#include "core/real.h"
#include "platform/types.h"

#include <cstring>

// For each n: what v exceeds a multiple of n by, the bytes that bring it to the next one, and that next multiple.
#define MEM_ALIGN(n)                                                                                                   \
    constexpr u32 Mem_Align##n##Rem(u32 v)                                                                             \
    {                                                                                                                  \
        return v % n;                                                                                                  \
    }                                                                                                                  \
    constexpr u32 Mem_Align##n##Pad(u32 v)                                                                             \
    {                                                                                                                  \
        return (n - v % n) % n;                                                                                        \
    }                                                                                                                  \
    constexpr u32 Mem_Align##n##Up(u32 v)                                                                              \
    {                                                                                                                  \
        return v + Mem_Align##n##Pad(v);                                                                               \
    }
// With n = 16, v = 20 gives a remainder of 4, a pad of 12 and a next multiple of 32. The outer
// remainder in Pad makes an aligned v need 0 bytes instead of n, so 32 stays 32. Sums wrap at 32
// bits: rounding 0xFFFFFFF9 up gives 0.
MEM_ALIGN(4)
MEM_ALIGN(8)
MEM_ALIGN(16)
MEM_ALIGN(32)
MEM_ALIGN(64)
MEM_ALIGN(128)
#undef MEM_ALIGN

template <class T>
T Mem_Read(const void *address)
{
    T value;
    // Copying bytes allows an address of any alignment and avoids reading through a pointer of the
    // wrong type. T must be trivially copyable, sizeof(T) bytes must be readable, and they are
    // taken in the machine's own byte order.
    std::memcpy(&value, address, sizeof(T));
    return value;
}

inline u32 Mem_LoadWord(const void *address)
{
    return Mem_Read<u32>(address);
}
inline u32 Mem_ReadU32(const void *address)
{
    return Mem_Read<u32>(address);
}
inline i32 Mem_ReadS32(const void *address)
{
    return Mem_Read<i32>(address);
}
// Takes the four bytes as a bit pattern; no integer is converted.
inline Real Mem_LoadFloat(const void *address)
{
    return Mem_Read<Real>(address);
}
inline Real Mem_ReadF32(const void *address)
{
    return Mem_Read<Real>(address);
}
// Widened with zeros: two bytes of 0xFF give 65535.
inline u32 Mem_LoadHalf(const void *address)
{
    return Mem_Read<u16>(address);
}
inline u32 Mem_ReadU16(const void *address)
{
    return Mem_Read<u16>(address);
}
// Widened with the sign, so the same two bytes give -1 here.
inline i32 Mem_ReadS16(const void *address)
{
    return Mem_Read<i16>(address);
}
