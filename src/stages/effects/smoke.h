// Columns of smoke. The side towards the sun has another colour.
#pragma once

#include "core/math/types.h"

struct BtlTask;

struct StgSmokePlace {
    Vec3 position;
    Real drag;
    Real size;
    Real speed;
    u16 life; // frames
    u16 rarity;
    u8 colour[4];
    u8 light[4];
    u8 unused36[12];
};
static_assert(sizeof(StgSmokePlace) == 48);

struct EftSmokeReq {
    Vec4 position;
    Vec4 colour, light; // the second is added where the sun shines
    Real size;
    Real alpha;
    Real speed;
    Real drag; // what is left of the movement aside after a frame
    i32 life;
    i32 rarity; // a puff comes in one of so many frames
};

// Null when the stage has no smoke of its own. Handles stay valid, also when the smoke has ended.
BtlTask *EftSmoke_Create(const EftSmokeReq *request);
void EftSmoke_Stop(BtlTask *smoke); // lets what there is drift away
