// Linked particles: a row of squares between two points, as many as its length has room for.
#pragma once

#include "effects/particles/squares/square.h"

struct LinkDef {
    // Of flags.
    static constexpr u8 kInFront = 1 << 1, kClipped = 1 << 2, kMirrors = 1 << 3, kFacesCamera = 1 << 4,
                        kKeepsColour = 1 << 5, kSomeChangeColour = 1 << 6, kBeginsAnywhere = 1 << 7;
    // Of flags2.
    static constexpr u8 kReversesSome = 1 << 0, kGrows = 1 << 1, kKeyed = 1 << 2, kPulses = 1 << 3, kGlows = 1 << 4,
                        kKeepsOffset = 1 << 5;

    Real tilt[3], extraTilt[3]; // whole turns; extra: a random part of it is added
    Real roll[3], extraRoll[3];
    Real way[3], extraWay[3];   // of its offset, in turns about the row
    Real spin[3], extraSpin[3]; // half-turns a frame
    Real twist[3];              // turns from one link to the next
    Real pivotX[3], pivotY[3];
    Real shiftLow[3], shiftHigh[3]; // along the row
    Real radius[3], extraRadius[3], innerRadius[3];
    EftLifeCurve sizes[3], extraSizes[3];
    Real life[3], extraLife[3], wait[3], extraWait[3]; // seconds
    SquareWave wave;
    SquareTimes times;
    Real middleOfGrowth, growth; // a fraction, seconds
    EftLifeCurve spacing;
    EftLifeCurve scale, extraScale;
    SquareSheet sheet;
    u8 flags, flags2;
    u8 unused418[2];
};
static_assert(sizeof(LinkDef) == 420);

struct Link : Square {
    Vec4 position, offset; // the offset goes across the row
    Real tilt, roll, twist, spin;
};
static_assert(sizeof(Link) <= 336);

struct LinkEmitter : EftPieceEmitter {
    Mtx aim; // turns Z along the row
    EftSlope spacing, scale;

    const LinkDef &definition() const { return *reinterpret_cast<const LinkDef *>(request.definition.get()); }
};
static_assert(sizeof(LinkEmitter) <= 944);
