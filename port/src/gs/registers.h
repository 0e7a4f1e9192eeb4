// GsRegs: the registers of the Graphics Synthesizer as the last packets left them.
//
// Registers keep their 64 bits. To read fields, copy one into its layout:
//     const auto tex = std::bit_cast<GsTex0>(gGs.tex0[context]);
#pragma once

#include "platform/types.h"

#include <bit>

enum GsRegister : u32 {
    kGsPrim = 0x00,
    kGsRgbaq = 0x01,
    kGsSt = 0x02,
    kGsUv = 0x03,
    kGsXyzf2 = 0x04,
    kGsXyz2 = 0x05,
    kGsTex0_1 = 0x06,
    kGsTex0_2 = 0x07,
    kGsClamp_1 = 0x08,
    kGsClamp_2 = 0x09,
    kGsXyzf3 = 0x0C,
    kGsXyz3 = 0x0D,
    kGsAd = 0x0E, // only as a descriptor in a tag: the quadword names its register itself
    kGsNop = 0x0F,
    kGsTex1_1 = 0x14,
    kGsTex1_2 = 0x15,
    kGsTex2_1 = 0x16,
    kGsTex2_2 = 0x17,
    kGsXyoffset_1 = 0x18,
    kGsXyoffset_2 = 0x19,
    kGsPrmodecont = 0x1A,
    kGsPrmode = 0x1B,
    kGsScanmsk = 0x22,
    kGsTexa = 0x3B,
    kGsTexflush = 0x3F,
    kGsScissor_1 = 0x40,
    kGsScissor_2 = 0x41,
    kGsAlpha_1 = 0x42,
    kGsAlpha_2 = 0x43,
    kGsDthe = 0x45,
    kGsColclamp = 0x46,
    kGsTest_1 = 0x47,
    kGsTest_2 = 0x48,
    kGsPabe = 0x49,
    kGsFba_1 = 0x4A,
    kGsFba_2 = 0x4B,
    kGsFrame_1 = 0x4C,
    kGsFrame_2 = 0x4D,
    kGsZbuf_1 = 0x4E,
    kGsZbuf_2 = 0x4F,
    kGsBitbltbuf = 0x50,
    kGsTrxpos = 0x51,
    kGsTrxreg = 0x52,
    kGsTrxdir = 0x53,
    kGsFinish = 0x61,
    kGsMarker = 0x7F, // no register of the console: tells the renderer what is being drawn
};

enum GsPrimitive : i32 {
    kGsPoint = 0,
    kGsLine = 1,
    kGsLineStrip = 2,
    kGsTriangle = 3,
    kGsTriangleStrip = 4,
    kGsTriangleFan = 5,
    kGsSprite = 6,
};

struct GsPrim {
    u64 type : 3;
    u64 gouraud : 1;
    u64 textured : 1;
    u64 fog : 1;
    u64 blend : 1;
    u64 antialias : 1;
    u64 uv : 1; // texture coordinates come from UV, not from ST
    u64 context : 1;
    u64 fixedFragment : 1;
    u64 : 21;
    u64 marks : 3; // the game's own, read by the draw writer: stage wall, portrait, portrait's side
    u64 : 29;
};

// The marks pass through with the primitive's type, whatever selects the attributes.
constexpr u64 kGsPrimMarks = 0x7'0000'0000;

struct GsTex0 {
    u64 base : 14;
    u64 width : 6;
    u64 psm : 6;
    u64 log2Width : 4;
    u64 log2Height : 4;
    u64 hasAlpha : 1;
    u64 function : 2;
    u64 clutBase : 14;
    u64 clutPsm : 4;
    u64 clutMode : 1;
    u64 clutOffset : 5;
    u64 clutLoad : 3;
};

struct GsTex1 {
    u64 fixedLod : 1;
    u64 : 1;
    u64 maxLevel : 3;
    u64 magnifyLinear : 1;
    u64 minify : 3;
    u64 : 55;
};

struct GsClamp {
    u64 modeU : 2; // 0 repeat, 1 clamp, 2 clamp to a region, 3 repeat a region
    u64 modeV : 2;
    u64 minU : 10;
    u64 maxU : 10;
    u64 minV : 10;
    u64 maxV : 10;
    u64 : 20;
};

struct GsTexa {
    u64 alpha0 : 8;
    u64 : 7;
    u64 blackIsClear : 1;
    u64 : 16;
    u64 alpha1 : 8;
    u64 : 24;
};

// In sixteenths of a pixel.
struct GsXyoffset {
    u64 x : 16;
    u64 : 16;
    u64 y : 16;
    u64 : 16;
};

// Both ends belong to the rectangle.
struct GsScissor {
    u64 x0 : 11;
    u64 : 5;
    u64 x1 : 11;
    u64 : 5;
    u64 y0 : 11;
    u64 : 5;
    u64 y1 : 11;
    u64 : 5;
};

// Colour = (a - b) * c + d.
struct GsAlpha {
    u64 a : 2;
    u64 b : 2;
    u64 c : 2;
    u64 d : 2;
    u64 : 24;
    u64 fix : 8;
    u64 : 24;
};

struct GsTest {
    u64 alphaTest : 1;
    u64 alphaMethod : 3;
    u64 alphaReference : 8;
    u64 alphaFail : 2;
    u64 destinationAlphaTest : 1;
    u64 destinationAlphaValue : 1;
    u64 depthTest : 1;
    u64 depthMethod : 2;
    u64 : 45;
};

struct GsFrame {
    u64 page : 9;
    u64 : 7;
    u64 width : 6;
    u64 : 2;
    u64 psm : 6;
    u64 : 2;
    u64 mask : 32; // bits that keep what the frame holds
};

struct GsZbuf {
    u64 page : 9;
    u64 : 15;
    u64 psm : 4;
    u64 : 4;
    u64 readOnly : 1;
    u64 : 31;
};

struct GsBitbltbuf {
    u64 sourceBase : 14;
    u64 : 2;
    u64 sourceWidth : 6;
    u64 : 2;
    u64 sourcePsm : 6;
    u64 : 2;
    u64 base : 14;
    u64 : 2;
    u64 width : 6;
    u64 : 2;
    u64 psm : 6;
    u64 : 2;
};

struct GsTrxpos {
    u64 sourceX : 11;
    u64 : 5;
    u64 sourceY : 11;
    u64 : 5;
    u64 x : 11;
    u64 : 5;
    u64 y : 11;
    u64 : 5;
};

struct GsTrxreg {
    u64 width : 12;
    u64 : 20;
    u64 height : 12;
    u64 : 20;
};

struct GsVertex {
    float x, y; // pixels
    u32 z;
    float s, t, q;
    i32 u, v; // sixteenths of a texel
    u32 rgba;
};

// Registers in pairs belong to the two drawing contexts; PRIM selects one.
struct GsRegs {
    u64 prim; // type and attributes in effect
    u64 primReg;
    u64 rgbaq;
    u64 st;
    u64 uv;
    u64 texa;
    u64 prmodecont;
    u64 prmode;
    u64 tex0[2];
    u64 tex1[2];
    u64 clamp[2];
    u64 xyoffset[2];
    u64 scissor[2];
    u64 alpha[2];
    u64 test[2];
    u64 frame[2];
    u64 zbuf[2];
    u64 fba[2];
    u64 bitbltbuf;
    u64 trxpos;
    u64 trxreg;
    u64 trxdir;
    float q;

    GsVertex vtx[3]; // the vertices queued for the next primitive
    i32 count;

    // The image transfer under way.
    i32 upload;
    i32 dsax, dsay, rrw, rrh;
    i32 done;       // pixels
    u8 cutPixel[4]; // the first bytes of a pixel that the last chunk cut in two
    u32 cutBytes;
};

extern GsRegs gGs;
