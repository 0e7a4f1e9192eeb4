// Pipeline keys: the GS registers that a renderer turns into blending, depth test and write masks, in 26 bits.
#pragma once

#include "platform/types.h"

constexpr u32 kKeyBlend = 1;
constexpr u32 kKeySourceFactorShift = 1;      // 3 bits, GsFactor
constexpr u32 kKeyDestinationFactorShift = 4; // 3 bits, GsFactor
constexpr u32 kKeyFactorAlphaShift = 7;       // 2 bits, GsFactorAlpha: the C of the factors
constexpr u32 kKeySourceAlpha = 1 << 9;       // C is the source alpha; the source is scaled and the destination is not
constexpr u32 kKeyDepthTestShift = 10;        // 2 bits: 0 never, 1 always, 2 greater or equal, 3 greater
constexpr u32 kKeyDepthWrite = 1 << 12;
constexpr u32 kKeyPrimitiveShift = 13;  // 3 bits, GsPrimitiveClass
constexpr u32 kKeyColourMaskShift = 16; // 4 bits: R, G, B and A are written
constexpr u32 kKeyProgramShift = 20;    // 3 bits, GsVertexSource or kKeyProgramDepthClut
constexpr u32 kKeyProgramDepthClut = 4;
constexpr u32 kKeyNoDepth = 1 << 23;      // neither tests "greater" nor writes depth
constexpr u32 kKeyAlphaVariant = 1 << 24; // what the caller of pipeline_get asked for
constexpr u32 kKeyBlockSample = 1 << 25;  // samples an enlarged render target block by block

// Renderers add these themselves.
constexpr u32 kKeyNoAux = 1 << 26;        // leaves the aux byte alone
constexpr u32 kKeyPlainTexture = 1 << 28; // needs nothing but the texture and its function
constexpr u32 kKeyNoTexture = 1 << 29;

// What a colour is multiplied with, C being a GsFactorAlpha.
enum GsFactor : u32 { kFactorZero, kFactorOne, kFactorC, kFactorMinusC, kFactorOneMinusC, kFactorOnePlusC };

enum GsFactorAlpha : u32 { kAlphaOfSource, kAlphaOfDestination, kAlphaFixed };

enum GsPrimitiveClass : i32 { kTriangles, kLines, kPoints };

// The back end's pipeline for the registers of a drawing context, negative when it has none.
i32 pipeline_get(i32 context, i32 primClass, i32 vuClass, i32 callerFlag);
