// Steam that hisses out of the ground.
#pragma once

#include "core/math/types.h"

struct BtlTask;

struct StgSteamPlace {
    Vec3 position;
    Real speed;
    Real lift; // added to the fall in each frame: heights grow downwards
    Real size;
    u16 life; // frames
    u8 colour[4];
    u8 unused30[18];
};
static_assert(sizeof(StgSteamPlace) == 48);

struct EftSteamReq {
    Vec4 position;
    Vec4 colour;
    Real speed;
    Real lift;
    Real size;
    i32 life;
    Real speedRange; // either way
    Real spread;     // aside, as the camera sees it
    Real lean;
};

// Null when the stage has no steam of its own. Handles stay valid, also when the steam has ended.
BtlTask *EftSteam_Create(const EftSteamReq *request);
void EftSteam_Stop(BtlTask *steam); // lets what there is drift away
void EftSteam_SetPaused(BtlTask *steam, i32 paused);

u64 EftSteam_GetWantedMemory(); // of the stage's arena
