// The shader programs of all renderers, written once in GLSL 4.50: their texts, and the same compiled to SPIR-V.
//
// The build makes both from the files in this folder. Samplers and blocks are found by name where there are no
// bindings: the block of every fragment program is "Params", that of the vector unit's programs "U".
#pragma once

#include "platform/types.h"

#include <span>

extern const char kGsVertGlsl[];
extern const char kVu0VertGlsl[];
extern const char kVu4VertGlsl[];
extern const char kVu6VertGlsl[];
extern const char kFxVertGlsl[];
extern const char kGsFragGlsl[];
extern const char kGsnzFragGlsl[];  // writes no depth of its own
extern const char kGswbFragGlsl[];  // the same, and reads work buffers as the console does
extern const char kPlainFragGlsl[]; // for textures of the game in 3D
extern const char kPlainnzFragGlsl[];
extern const char kColourFragGlsl[]; // for what has no texture
extern const char kColournzFragGlsl[];
extern const char kOutlineFragGlsl[];
extern const char kDclutFragGlsl[];
extern const char kGradeFragGlsl[];
extern const char kAvgFragGlsl[];

extern const std::span<const u32> kGsVertSpv;
extern const std::span<const u32> kVu0VertSpv;
extern const std::span<const u32> kVu4VertSpv;
extern const std::span<const u32> kVu6VertSpv;
extern const std::span<const u32> kFxVertSpv;
extern const std::span<const u32> kGsFragSpv;
extern const std::span<const u32> kGsnzFragSpv;
extern const std::span<const u32> kGswbFragSpv;
extern const std::span<const u32> kPlainFragSpv;
extern const std::span<const u32> kPlainnzFragSpv;
extern const std::span<const u32> kColourFragSpv;
extern const std::span<const u32> kColournzFragSpv;
extern const std::span<const u32> kOutlineFragSpv;
extern const std::span<const u32> kDclutFragSpv;
extern const std::span<const u32> kGradeFragSpv;
extern const std::span<const u32> kAvgFragSpv;
