// Bands of light along a row of points: a quad from each point to the next, which share an edge.
#pragma once

#include "effects/primitives.h"
#include "sys/math/clip.h"

struct EftBandEdge {
    Vec4 minus, plus;
};

struct EftBandQuad {
    EftBandEdge from, to;
    Vec4 fromColour, toColour;
    EftTexRect part; // from s0 to s1, across from t0 to t1
};

// The way across a band that is seen from a point.
Vec4 EftBand_GetSide(const Vec4 &from, const Vec4 &to, const Vec4 &seenFrom);

EftBandEdge EftBand_GetEdge(const Vec4 &point, const Vec4 &side, Real minus, Real plus); // widths
void EftBand_GetCorners(ClipVtx corners[4], const EftBandQuad &quad);
