// The shaking of a camera: four shakes at once, each with its own length. The strongest shows.
#pragma once

#include "core/math/types.h"

struct CamShake {
    Real time[4]; // seconds left
    Real strength[4];
};
static_assert(sizeof(CamShake) == 32);

void CamShake_Add(CamShake *shake, Real strength, Real time);
void CamShake_Tick(CamShake *shake);
// This frame's share, out of the game's random numbers.
void CamShake_Calc(const CamShake *shake, Vec4 *offset, Vec4 *rotation);
Real CamShake_GetTime(const CamShake *shake);
