// Small routines that the console ran on its vector unit, and the random numbers that effects draw from there.
#pragma once

#include "core/real.h"

// Takes whole periods off an angle that is too large for steps of one period to change it.
Real Mathf_DropTurns(Real angle, Real period);

// Into (-half, half], by steps of twice half.
Real Mathf_WrapAngle(Real angle, Real half);
Real Mathf_SinFast(Real angle);
Real Mathf_Sqrt(Real x); // of the magnitude

// The vector unit's random register: a float in [1, 2). Without a bit set in its fraction it stays as it is.
extern Real gPortVu0R;
// Also seeds Port_Rand.
void Rand_SeedFloat(Real seed);
Real Rand_Float01(); // in [0, 1)

// The same for a register of the caller's.
void Vu0R_Init(Real *r, u32 seed);
Real Vu0R_Next(Real *r);
Real Rand_Float01_Model(Real *r);
