// GIF data, as the game writes it into its packets: a tag, then values for the registers that it names.
#pragma once

#include "gs/registers.h"
#include "platform/types.h"

#include <initializer_list>

struct GifRegister {
    GsRegister reg;
    u64 value;
};

// Sets registers, each named by its own quadword. `end` closes the GIF packet.
inline void Gif_PutRegisters(u64 **cursor, bool end, std::initializer_list<GifRegister> registers)
{
    u64 *out = *cursor;
    *out++ = 1ull << 60 | u64{end} << 15 | registers.size();
    *out++ = kGsAd;
    for (const GifRegister &r : registers) {
        *out++ = r.value;
        *out++ = r.reg;
    }
    *cursor = out;
}

inline u64 Gif_Descriptors(std::initializer_list<GsRegister> registers)
{
    u64 descriptors = 0;
    u32 shift = 0;
    for (const GsRegister reg : registers) {
        descriptors |= u64{reg} << shift;
        shift += 4;
    }
    return descriptors;
}

// Announces `loops` lists of bare values for the same registers; the caller writes the values.
inline void Gif_PutListTag(u64 **cursor, bool end, u32 loops, std::initializer_list<GsRegister> registers)
{
    u64 *out = *cursor;
    *out++ = u64{registers.size()} << 60 | 1ull << 58 | u64{end} << 15 | loops;
    *out++ = Gif_Descriptors(registers);
    *cursor = out;
}

// The same for values of a quadword each, whose fields lie further apart.
inline void Gif_PutPackedTag(u64 **cursor, bool end, u32 loops, std::initializer_list<GsRegister> registers)
{
    u64 *out = *cursor;
    *out++ = u64{registers.size()} << 60 | u64{end} << 15 | loops;
    *out++ = Gif_Descriptors(registers);
    *cursor = out;
}

// Sixteenths of a pixel, from the top left of the drawing space. The screen begins at kScreenX, kScreenY.
constexpr u64 Gif_Xyz2(u32 x, u32 y)
{
    return u64{y & 0xFFFF} << 16 | (x & 0xFFFF);
}
// Sixteenths of a texel.
constexpr u64 Gif_Uv(u32 u, u32 v)
{
    return u64{v & 0xFFFF} << 16 | (u & 0xFFFF);
}

constexpr i32 kScreenLeft = 1792, kScreenTop = 1824;
constexpr i32 kScreenX = kScreenLeft * 16, kScreenY = kScreenTop * 16;
constexpr i32 kScreenWidth = 512;
constexpr i32 kScreenHeight = 448;

constexpr u64 Gif_Rgbaq(u32 rgba)
{
    return 0x3F800000ull << 32 | rgba;
}
