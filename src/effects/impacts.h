// Sparks and bursts where something hits.
#pragma once

#include "core/math/types.h"

struct EftImpactReq {
    Vec4 position;
    Vec4 direction;
    i32 set;   // of emitters
    i32 actor; // object
    u32 flags;
};

void EftImpact_SpawnHit(const EftImpactReq *request);
void EftImpact_SpawnHitScaled(const EftImpactReq *request, Real scale);
void EftImpact_SpawnBlast(const EftImpactReq *request, Real scale, Real rises); // units a frame
