// Finds the blocks of a tick again in the tick before it.
#pragma once

#include "gs/draw/records.h"
#include "platform/types.h"

#include <cfloat>

// Words of a block: where its model stands (kModelWords of them), and the camera.
constexpr u32 kModelWords = 40;
constexpr u32 kCameraWord = 40;

constexpr i32 kNoPartner = -1;
extern i16 sInterpPair[kMaxVuBlocks]; // the partner's number in the previous tick
static_assert(kMaxVuBlocks <= 0x8000);
extern bool sInterpUsed[kMaxVuBlocks]; // of the previous tick's blocks

bool Interp_SameModel(const GsVuBlock &a, const GsVuBlock &b);

// The sum of all differences; once it has passed the limit, the rest is left out.
float Interp_Difference(const float *a, const float *b, u32 count, float limit = FLT_MAX);

void Interp_MatchBlocks();
