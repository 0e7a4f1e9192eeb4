// Ki that a fighter gathers: around him, and in his hand.
#pragma once

#include "core/math/types.h"

void EftCharge_Start(i32 fighter);
void EftCharge_Stop(i32 fighter);
void EftCharge_Burst(i32 fighter);
i32 EftCharge_IsActive(i32 fighter);

struct EftHeldReq {
    Vec4 aim;
    i32 actor;
    i32 node;
    i32 variant; // of the ki blast's record
    Real scale;
};
void EftBlastCharge_Start(const EftHeldReq *request);
void EftDisc_SpawnHeld(const EftHeldReq *request, i32 side); // BtlObjSide
