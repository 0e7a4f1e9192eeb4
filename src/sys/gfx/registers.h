// Values of the drawing registers, as most packets write them.
#pragma once

#include "core/real.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "platform/types.h"
#include "sys/gif.h"

// ALPHA. `Fixed` takes its strength from the register's upper half, 128 for full.
constexpr u64 kGfxBlend = 0x44;    // (source - frame) * source alpha + frame
constexpr u64 kGfxAdd = 0x48;      // source * source alpha + frame
constexpr u64 kGfxTakeAway = 0x42; // frame - source * source alpha
constexpr u64 kGfxAddFixed = 0x68;
constexpr u64 kGfxBlendFixed = 0x64;
constexpr u64 kGfxReplace = 0x8000000064;
constexpr u64 kGfxSubtract = 0x8000000062; // frame - source

// TEST, by depth.
constexpr u64 kGfxDrawAlways = 0x30000;
constexpr u64 kGfxDrawNear = 0x50000;
constexpr u64 kGfxDrawNearer = 0x70000;

// ZBUF.
constexpr u32 kGfxDepthPage = 224;
constexpr u32 kGfxDepthBlock = 7168;
constexpr u64 kGfxWriteDepth = 0x310000E0;
constexpr u64 kGfxKeepDepth = 0x1310000E0;

// FRAME masks.
constexpr u32 kGfxAlphaOnly = 0x00FFFFFF;
constexpr u32 kGfxColourOnly = 0xFF000000;

// PRIM for sprites whose texture is placed in texels.
constexpr u64 kGfxPlainSprite = 0x46;
constexpr u64 kGfxCopySprite = 0x116;
constexpr u64 kGfxBlendSprite = 0x156;

constexpr u32 kGfxPlain = 0x80808080; // leaves a texture's colours as they are

constexpr u64 kGfxClampBoth = 5;
constexpr u64 kGfxBilinear = 0x60;

constexpr u64 Gfx_Scissor(i32 x, i32 y, i32 width, i32 height)
{
    return static_cast<u64>(x) | static_cast<u64>(x + width - 1) << 16 | static_cast<u64>(y) << 32 |
           static_cast<u64>(y + height - 1) << 48;
}

constexpr u64 Gfx_Offset(i32 x, i32 y)
{
    return static_cast<u64>(x) * 16 | static_cast<u64>(y) * 16 << 32;
}

constexpr u64 kGfxScreenOffset = Gfx_Offset(kScreenLeft, kScreenTop);
constexpr u64 kGfxScreenScissor = Gfx_Scissor(0, 0, kScreenWidth, kScreenHeight);

// Texels outside repeat those at the edge.
constexpr u64 Gfx_ClampRegion(i32 minU, i32 maxU, i32 minV, i32 maxV)
{
    return 0xA | static_cast<u64>(minU) << 4 | static_cast<u64>(maxU) << 14 | static_cast<u64>(minV) << 24 |
           static_cast<u64>(maxV) << 34;
}

// Cut to whole numbers, not rounded.
inline u32 Gfx_Rgba(Real r, Real g, Real b, Real a)
{
    const auto byte = [](Real value) { return static_cast<u32>(i32(value)) & 0xFF; };
    return byte(r) | byte(g) << 8 | byte(b) << 16 | byte(a) << 24;
}
