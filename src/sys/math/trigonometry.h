// Sines and their relatives for any angle in radians.
#pragma once

#include "core/real.h"

Real Mathf_Sin(Real angle);
Real Mathf_Cos(Real angle);
void Mathf_SinCos(Real out[2], Real angle);
Real Mathf_CosFast(Real angle);
Real Mathf_ToHalfTurns(Real angle); // the same angle from -pi to pi
Real Mathf_Tan(Real angle);
Real Mathf_Asin(Real x); // x is clamped to [-1, 1], also for the arc cosine
Real Mathf_Acos(Real x);
Real Mathf_Atan(Real x);
