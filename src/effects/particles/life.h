// How pieces change over their life, and the random values that they get at its beginning: of quads, links, rings and
// lightning.
#pragma once

#include "effects/particles/keys.h"

// The base and a random part of what may be added.
Real EftPick(Real base, Real extra);
Real EftPick(const EftKeys &keys, const Real (&base)[3], const Real (&extra)[3]);
EftLifeCurve EftPick(const EftLifeCurve &base, const EftLifeCurve &extra);

// Red, green and blue. The alpha stays the base's, since hardly any is drawn for the end of a life.
Vec4 EftPick_Colour(const EftKeys &keys, const Vec4 (&base)[3], const Vec4 (&spread)[3]);
Real EftPick_Alpha(const EftKeys &keys, const Vec4 (&base)[3], const Vec4 (&spread)[3]);

bool EftPick_Half(); // of all pieces

// A value with a slope for each part of a life.
struct EftSlope {
    Real value, first, later;
};

EftSlope EftSlope_Start(const EftLifeCurve &curve, Real life, Real middleAt); // a fraction of the life

inline void EftSlope_Step(EftSlope *slope, bool isLater)
{
    slope->value += isLater ? slope->later : slope->first;
}

// Pieces fade in until a fraction of their life, and out from another one.
Real EftLife_GetLight(Real age, Real life, Real fadeInUntil, Real fadeOutFrom);

// A factor that goes up and down. Without a period it is at its highest.
struct EftWave {
    Real period; // frames
    EftPulse pulse;
};

Real EftWave_Get(const EftWave &wave, const EftRange &range);
void EftWave_Step(EftWave *wave);

// A colour that becomes another one between two moments of a life. It can also glow in waves.
struct EftTint {
    Vec4 start, change;          // change.w is 0
    Real changeStart, changeEnd; // fractions of the life
    Real changeFrame, changeFrames;
    EftRange red, green, blue;
    EftWave wave;
};

void EftTint_Start(EftTint *tint, const EftKeys &keys, const EftPieceColours &colours, Real life, bool glows);
Vec4 EftTint_Step(EftTint *tint, Real lived); // the colour at a fraction of the life, with the first one's alpha
